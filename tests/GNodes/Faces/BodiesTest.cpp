/*
 * Tests bodies as a whole, from extrusions, joined blocks and cylinders. Their facets must close
 * and enclose the volume worked out by hand, at each level of detail. Copies and stored bodies
 * must work without the original, and references between edges, faces and hatches must survive
 * storing or be reported. The last tests compare silhouettes and line hits on single faces with
 * plain geometry.
 */
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Tree/GGroup.h"
#include "GraphUtil/ViewDisplay/SilhouetteViewInfo.h"
#include "GraphUtil/Views/LODManager.h"
#include "examples/house/bodies/Blocks.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GNodes/Faces/Bodies.h"

namespace {

using Bodies = HostTest;
// The three axes are perpendicular, of length 1 and right-handed, so volumes stay as they are in
// the untilted drawing.
Trf const tilted({0.36, 0.48, -0.8}, {-0.8, 0.6, 0}, {0.48, 0.64, 0.6}, {7, -3, 11});

}

TEST_F(Bodies, FacetsCloseThemAndEncloseTheirVolume) {
  struct {
    Owner<Body> body;
    // The wall has 20 * 9 less the door of 3 * 7 and two windows of 3 * 4, which is 135, times a
    // thickness of 0.5. In the joined walls 72 and 36 are what the second and third block add
    // beyond the overlaps of 8 and 6; the window takes 6 and the door 21. The touching blocks
    // share no volume: 8 + 8 + 4. A top slanted about the axis leaves the cylinder's volume at pi
    // * 4 * 5.
    double volume;
    bool isRound;
  } const cases[] = {
      {extrude({unitSquare}, tilted, 3), 3, false},
      // a wall with two windows in a row and a door
      {extrude(
           {{{0, 0}, {3, 0}, {3, 7}, {6, 7}, {6, 0}, {20, 0}, {20, 9}, {0, 9}}, hole(8, 3, 11, 7), hole(13, 3, 16, 7)},
           tilted, 0.5),
       67.5, false},
      // two walls that meet and cross, with a window, and a door that leaves a lintel
      {join(std::vector<Block>{{{0, 0, 0}, {10, 1, 8}}, {{0, 0, 0}, {1, 10, 8}}, {{5, -3, 0}, {6, 4, 6}}},
            std::vector<Block>{{{2, 0, 3}, {4, 1, 6}}, {{0, 4, 0}, {1, 7, 7}}}, tilted),
       (80 + 72 + 36) - 6 - 21, false},
      // two blocks that touch in an edge, and one that touches both in a corner
      {join(std::vector<Block>{{{0, 0, 0}, {2, 2, 2}}, {{2, 2, 0}, {4, 4, 2}}, {{0, 2, 2}, {2, 4, 3}}}, {}, tilted), 20,
       false},
      {cylinder(tilted, 2, 5), 20 * pi, true},
      {cylinder(tilted, 2, 5, 0.75), 20 * pi, true},
  };
  for (auto const& c : cases) {
    // Starts so high that the first level of detail passes whatever its error is.
    double lastError = 1e30;
    for (int lod = -1; lod <= LODManager::getMaxLod(); ++lod) {
      Triangles const triangles = facetAll(*c.body, lod);
      EXPECT_TRUE(isClosed(triangles)) << lod;
      // Positive for round bodies, whose flat facets cut off a little of the curve. Flat-sided
      // bodies must match at all levels.
      double const error = c.volume - volume(triangles);
      EXPECT_TRUE(c.isRound || std::abs(error) < 1e-10);
      if (c.isRound && lod >= 0) {
        // A finer level may repeat the error of the one before but not exceed it, apart from
        // rounding.
        EXPECT_TRUE(error > 0 && error <= lastError + 1e-9) << lod << ": " << error;
        lastError = error;
      }
    }
    EXPECT_TRUE(!c.isRound || lastError < 2e-3 * c.volume);
  }
}

TEST_F(Bodies, EmptyLoopsBoundNothing) {
  // The empty loop stands between the outline and the window, so the window must still count after
  // it: 10 * 8 - 2 * 3 = 74.
  Owner<Body> const wall = extrude({rectangle(0, 0, 10, 8), {}, hole(4, 3, 6, 6)}, Trf(), 1);
  EXPECT_NEAR(volume(facetAll(*wall, -1)), 74, 1e-6);
}

TEST_F(Bodies, CopiesAndStoredOnesStandAlone) {
  Owner<Body> body = cylinder(tilted, 2, 5, 0.75);
  Owner<GBRep> const copy = body->copyBRep();
  Owner<Body> read;
  ASSERT_EQ(gfx::readObject(gfx::storeObject(*body), &read), ErrNone);
  // Has to be taken while the original still exists.
  double const expected = volume(facetAll(*body, 9));
  EXPECT_EQ(gfx::storeObject(*read), gfx::storeObject(*body));
  // Destroys the original before the others are asked for facets, so a pointer that still led to
  // its faces would show.
  body = nullptr;
  GBRep const* const others[] = {copy.get(), read.get()};
  for (GBRep const* other : others) {
    Triangles const triangles = facetAll(*other, 9);
    EXPECT_TRUE(isClosed(triangles));
    EXPECT_NEAR(volume(triangles), expected, 1e-10);
    // Two straight edges between the halves, and two arcs each at the top and at the bottom.
    EXPECT_EQ(other->allEdgeCount(), 6);
  }
}

// Else a copy would go on with faces that are erased with the other body.
TEST_F(Bodies, OfDamagedFilesKnowNothingOfEachOther) {
  GGroup boxes;
  for (int i = 0; i < 2; ++i) boxes.attachSubNode(extrude({unitSquare}, Trf(), 1).release(), -1);
  gfx::StoredData data = gfx::storeObject(boxes);
  int const ofOther = 12;  // edges of a box
  // Exchanges a face reference between the first edge of one box and the first of the other. Each
  // of the two edges then has one face in the wrong body.
  std::swap(*data.part("GEdge").find("m_pFace"), *data.part("GEdge", ofOther).find("m_pFace"));
  Owner<GGroup> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  std::string const report = "5 platform/ObjectStore: A BodyEdge refers to a PlaneFace elsewhere.\n";
  // Two edges with two sides each give four reports, although reading as a whole succeeds.
  EXPECT_EQ(host.takeReports(), report + report + report + report);
}

TEST_F(Bodies, AreKnownToHatchesBesideThem) {
  GGroup group;
  Owner<Body> box = extrude({unitSquare}, Trf(), 1);
  // The hatch comes before the box in the group, so on reading it refers to a face of a node that
  // follows it. It is made while box still owns the body, since release() empties that pointer.
  group.attachSubNode(new GFilling(&face(*box, 2)), -1);
  group.attachSubNode(box.release(), 1);
  Owner<GGroup> read;
  ASSERT_EQ(gfx::readObject(gfx::storeObject(group), &read), ErrNone);
  EXPECT_EQ(static_cast<GFilling&>(*read->getSubNode(0)).getGFace(),
            &face(static_cast<GBRep&>(*read->getSubNode(1)), 2));
}

TEST_F(Bodies, CylindersKnowTheirSilhouettes) {
  Owner<Body> const body = cylinder(Trf(), 2, 5, 0.75);
  XYZ const eye(6, 8, 30);  // 10 from the axis
  struct {
    SilhouetteViewInfo view;
    // Seen in parallel, the outline lies a quarter turn to either side. From a point 10 away from
    // the axis of a cylinder of radius 2, the tangents touch at acos(2 / 10).
    double turn;  // from the direction to the viewer
  } const cases[] = {{SilhouetteViewInfo(eye.data(), Projection_Parallel, false, false, false, 2), pi / 2},
                     {SilhouetteViewInfo(eye.data(), Projection_Perspective, false, false, false, 2), std::acos(0.2)}};
  for (auto const& c : cases) {
    OwnerArr<GPolyLine> curves;
    Arr<GEdge*> edges;
    Arr<double> params;
    Arr<Arr<double[2]>> uvs;
    // Both halves add to the same arrays. Each curve brings two edges with their parameters, where
    // it ends at the bottom and at the top.
    for (int half : {0, 1}) face(*body, half).computeSilhouettes(c.view, &curves, &edges, &params, &uvs, nullptr);
    ASSERT_TRUE(curves.size() == 2 && uvs.size() == 2 && edges.size() == 4 && params.size() == 4);
    double const facing = std::atan2(8, 6);
    for (double const u : {facing - c.turn, facing + c.turn}) {
      // The top is slanted, so its height depends on y: 5 + 0.75 * y.
      XYZ const foot(2 * std::cos(u), 2 * std::sin(u), 0), top(foot.x, foot.y, 5 + 0.75 * foot.y);
      bool isThere = false;
      // Which of the two curves comes first is left open, so each expected line is looked for in
      // both.
      for (auto const& curve : curves) {
        double ends[2][3];
        for (int i : {0, 1}) curve->getPntXyz(i, ends[i]);
        isThere |= isNear(XYZ(ends[0]), foot, 1e-9) && isNear(XYZ(ends[1]), top, 1e-3);
      }
      EXPECT_TRUE(isThere) << u;
    }
    for (int i = 0; i < 4; ++i) {
      XYZ crossing;
      edges[i]->evalXyz(params[i], crossing.data());
      // Entries 0 and 1 belong to the first curve, 2 and 3 to the second. On the cylinder uv[0] is
      // the angle, which must lead to the same place as the edge's parameter.
      double const* const uv = uvs[i / 2][i % 2];
      EXPECT_NEAR(std::hypot(crossing.x - 2 * std::cos(uv[0]), crossing.y - 2 * std::sin(uv[0])), 0, 1e-9);
    }
  }
}

TEST_F(Bodies, LinesHitFacesWhereTheyHaveSubstance) {
  Owner<Body> const wall = extrude({rectangle(0, 0, 10, 8), hole(4, 3, 6, 6)}, Trf(), 1);
  struct {
    double x, y;
    // With insideOnly the window at (5, 4) is no hit, without it the plane of the face is enough.
    // A point on the rim of the window, as (4, 5), counts as inside and is flagged.
    bool insideOnly, hits, onBoundary;
  } const cases[] = {{1, 1, true, true, false},
                     {5, 4, true, false, false},
                     {5, 4, false, true, false},
                     {4, 5, true, true, true},
                     {11, 1, true, false, false}};
  for (auto const& c : cases) {
    double const ends[2][3] = {{c.x, c.y, -1}, {c.x, c.y, 5}};
    GLine const line(ends, -1);
    Arr<double[2]> uvs;
    bool onBoundary = false;
    EXPECT_EQ(
        intersectFaceWithLine(&face(*wall, 0), &line, &uvs, 1e-6, c.insideOnly, nullptr, nullptr, nullptr, &onBoundary),
        c.hits);
    EXPECT_EQ(onBoundary, c.onBoundary);
    ASSERT_EQ(uvs.size(), c.hits);
    // The wall isn't moved or turned, so (u, v) on its top equals (x, y) of the line exactly.
    EXPECT_TRUE(!c.hits || (uvs[0][0] == c.x && uvs[0][1] == c.y));
  }
}
