/*
 * Checks the direction and the display scale that SilhouetteViewInfo hands to the search for
 * silhouettes. It can be built from a view, from a direction or eye point, or from nothing.
 * Directions are unit vectors pointing from the model towards the viewer, and wrong input must
 * give one harmless default together with a report.
 */
#include "GraphUtil/ViewDisplay/SilhouetteViewInfo.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"
#include "tests/support/TestView.h"

namespace {

using Silhouettes = HostTest;

XYZ dirThrough(SilhouetteViewInfo const& info, XYZ const& point) {
  XYZ dir;
  info.getViewDirThroughPoint(point.data(), dir.data());
  return dir;
}
double distance(SilhouetteViewInfo const& info, XYZ const& a, XYZ const& b) {
  return info.getDisplayDistance(a.data(), b.data());
}

}

TEST_F(Silhouettes, AreLookedForFromTheView) {
  TestView const parallel(12, {0, 3, 4}), perspective(12, {0, 3, 4}, {0, 1, 0}, 10);
  for (GView const* view : {&parallel, &perspective}) {
    bool const isPerspective = view == &perspective;
    SilhouetteViewInfo const plain(view), withLod(view, 12, true, false, true, 9);
    // For perspective the vector from (0, -2, 2) to the eye is (0, 8, 6), of length 10. For
    // parallel views the point does not matter and (0, 3, 4) / 5 is left.
    XYZ const expected = isPerspective ? XYZ(0, 0.8, 0.6) : XYZ(0, 0.6, 0.8);  // the eye is at (0, 6, 8)
    EXPECT_TRUE(isNear(dirThrough(plain, {0, -2, 2}), expected) && isNear(dirThrough(withLod, {0, -2, 2}), expected));
    EXPECT_NEAR(distance(plain, {0, 0, 0}, {1, 0, 0}), 12, 1e-9);
    // twice as far away: half as large on the page, but not by the scale
    EXPECT_NEAR(distance(plain, {0, -6, -8}, {1, -6, -8}), isPerspective ? 6 : 12, 1e-9);
    // With a level of detail given, the depth is ignored even in perspective.
    EXPECT_NEAR(distance(withLod, {0, -6, -8}, {1, -6, -8}), 12, 1e-9);
    EXPECT_TRUE(withLod.skipLocallyHiddenSils() && withLod.skipSmallSils() && withLod.pushSils() && withLod.lod() == 9);
  }
  // The point is the eye itself, so no direction exists and the x axis stands in.
  EXPECT_TRUE(isNear(dirThrough(SilhouetteViewInfo(&perspective), {0, 6, 8}), {1, 0, 0}));
  TestView reflected(12, {0, 3, 4});
  reflected.setReflected(true);
  EXPECT_TRUE(isNear(dirThrough(SilhouetteViewInfo(&reflected), {}), {0, -0.6, -0.8}));
}

TEST_F(Silhouettes, AreLookedForFromAPointOrDirection) {
  // Read as a direction in parallel projection, where its length of 5 is taken out. In perspective
  // it is the eye: from (0, 0, 9) to (0, 0, 5) one looks along -z.
  double const up[3] = {0, 0, 5}, none[3] = {0, 0, 0};
  SilhouetteViewInfo const parallel(up, Projection_Parallel, true, true, true, 3);
  EXPECT_TRUE(isNear(dirThrough(parallel, {7, 8, 9}), {0, 0, 1}) && parallel.getMinSilDisplayLen() == 3);
  EXPECT_TRUE(
      isNear(dirThrough(SilhouetteViewInfo(up, Projection_Perspective, true, false, true, 3), {0, 0, 9}), {0, 0, -1}));

  // A direction of zero length, skipping small silhouettes in perspective, and no projection at
  // all. Each falls back to a parallel view along x, with the other options reset as well.
  SilhouetteViewInfo const wrong[] = {SilhouetteViewInfo(none, Projection_Parallel, true, false, true, 3),
                                      SilhouetteViewInfo(up, Projection_Perspective, true, true, true, 3),
                                      SilhouetteViewInfo(up, Projection_None, true, false, true, 3)};
  for (SilhouetteViewInfo const& info : wrong) {
    EXPECT_TRUE(isNear(dirThrough(info, {}), {1, 0, 0}) && info.getProjectionType() == Projection_Parallel);
    EXPECT_TRUE(info.getMinSilDisplayLen() == 0 && !info.skipLocallyHiddenSils() && !info.skipSmallSils() &&
                info.pushSils());
  }
  // Without a view the scale is 1, so this is the plain length of (0, 3, 4).
  EXPECT_EQ(distance(SilhouetteViewInfo(), {}, {0, 3, 4}), 5);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/SilhouetteViewInfo: Invalid input for SilhouetteViewInfo constructor.\n"
            "8 GraphUtil/SilhouetteViewInfo: skipSmallSils must be false for a perspective view in this "
            "SilhouetteViewInfo constructor.\n"
            "8 GraphUtil/SilhouetteViewInfo: Invalid projType input for SilhouetteViewInfo constructor.\n"
            "8 GraphUtil/SilhouetteViewInfo: Invalid input for SilhouetteViewInfo constructor.\n");
}
