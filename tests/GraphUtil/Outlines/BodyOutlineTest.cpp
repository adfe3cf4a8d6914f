/*
 * Measures the boxes around bodies, faces, edges and meshes, including damaged ones, and checks
 * when a stored box is discarded.
 */
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/GraphUtil/Outlines/Outlines.h"
#include "tests/support/TestFace.h"
#include "tests/support/TestMeshes.h"

TEST_F(Outlines, HoldAllFacesOfBodiesWhereverTheyBulge) {
  Trf const lying({0, 0.8, 0.6}, {0, -0.6, 0.8}, {1, 0, 0}, {5, 0, 0});  // no edge runs through the extremes
  // The axis runs along x from 5 to 5 + 7 = 12, and the radius reaches 2 to each side.
  EXPECT_TRUE(isBox(measure(*cylinder(lying, 2, 7)), {5, -2, -2}, {12, 2, 2}, 1e-9));
  Owner<Body> const box = extrude({unitSquare}, Trf(XYZ(1, 2, 3)), 4);
  EXPECT_TRUE(isBox(measure(*box), {1, 2, 3}, {2, 3, 7}));
  EXPECT_TRUE(isBox(measure(edge(face(*box, 0), 0)), {1, 2, 7}, {2, 2, 7}));
  // An inactive face adds nothing, although its edges are still there.
  face(*box, 0).setInactive(true);
  EXPECT_TRUE(isEmpty(measure(face(*box, 0))));
}

TEST_F(Outlines, UseSilhouettesWhenExtremesAreNotKnown) {
  struct Bulging : TestFace {
    using TestFace::TestFace;
    // Claims to bulge although the square is flat and offers no extremes, which forces the
    // outliner to report this and manage without them.
    Err mayHaveConvexities(bool* answer) const override { return *answer = true, ErrNone; }
  };
  EXPECT_TRUE(isBox(measure(Bulging({unitSquare})), {0, 0, 0}, {1, 1, 0}));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GOutliner: Invalid output from findInteriorExtremaInDirection.\n");
}

TEST_F(Outlines, OfDamagedFacesEndWhereTheirRingIsBroken) {
  TestFace face({{{4, 4}, {5, 4}, {5, 5}, {4, 5}}});
  // The walk around the ring stops at this edge. The two before it already reach from (4, 4) to
  // (5, 5), so the box is still complete.
  face.edge(2).setFace(0, nullptr);
  EXPECT_TRUE(isBox(measure(face), {4, 4, 0}, {5, 5, 0}));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GOutliner: Edge does not belong to this face!\n");
}

TEST_F(Outlines, HoldTheFacetsOfMeshes) {
  GPolyMesh mesh;
  EXPECT_TRUE(isEmpty(measure(mesh)));
  addTo(mesh, {{0, 0, 0}, {1, 0, 0}, {0, 2, 3}, {9, 9, 9}}, {{0, 1, 2}});  // nobody uses the last point
  EXPECT_TRUE(isBox(measure(mesh), {0, 0, 0}, {1, 2, 3}));
  GPolyMesh damaged;
  // Point 7 doesn't exist; the two valid corners still count.
  addTo(damaged, {{1, 1, 1}, {2, 2, 2}}, {{0, 1, 7}});
  EXPECT_TRUE(isBox(measure(damaged), {1, 1, 1}, {2, 2, 2}));
}

TEST_F(Outlines, AreForgottenByRegionsThatHaveOutgrownThem) {
  TestFace::Frame upright;
  // Turns v into height, which the change to v below depends on.
  upright.y = {0, 0, 1};
  TestFace wall({unitSquare}, upright);
  auto* const region = new TestFace({unitSquare}, upright);
  wall.acquireOneFaceRegion(region);
  GOutliner(nullptr, nullptr, true).traverse(wall);
  EXPECT_TRUE(region->getBoundingBox(nullptr));
  region->edge(0).getEdgePntForWrite(1).uv[0][1] = 600;  // higher than a rough box can be
  // The first pass stored a box for the region. This one must remove it rather than leave one that
  // no longer fits.
  GOutliner(nullptr, nullptr, true).traverse(wall);
  EXPECT_FALSE(region->getBoundingBox(nullptr));
}
