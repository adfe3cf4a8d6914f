/*
 * Tests the camera arithmetic of VNU: fitting a bounded space so that a set of corners fills the
 * field of view, reading the tangents of half the view angles, and projecting a flat outline onto
 * another plane. The fit is judged by its effect, by projecting the corners from the eye it
 * returns, and not against stored positions. Bad input has to come back as an error code.
 */
#include "GraphUtil/Views/VNU.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/ViewLayout.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestView.h"

namespace {

class VNUTest : public HostTest {
protected:
  VNUTest() {
    // Side 0 is the upper bound and side 1 the lower: x runs from -1 to 3, y from -2 to 2, z from
    // 0 to 50. The middle of x is 1, so a fit has to recentre it.
    for (int side : {0, 1}) {
      space.setBoundOffset(0, side, side ? -1 : 3);
      space.setBoundOffset(1, side, side ? -2 : 2);
      space.setBoundOffset(2, side, side ? 0 : 50);
    }
  }
  // Relies on a new OutlineCorners counting from zero, and does not check the list against the
  // size of the array.
  static OutlineCorners corners(std::initializer_list<XYZ> points) {
    OutlineCorners corners;
    for (XYZ const& point : points) corners.corners[corners.numCorners++] = point;
    return corners;
  }
  BoundedSpace space, fitted;
};

}

TEST_F(VNUTest, SeesAllCornersFromFarEnough) {
  OutlineCorners const sets[] = {
      corners({{-10, 0, 0}, {10, 0, 0}, {0, 0, 10}}),  // straight before the eye
      corners({{5, 5, -3}, {8, 1, -20}, {-2, 6, 4}, {0, 0, 0}}),
      corners({{1, 2, -3}}),
  };
  for (OutlineCorners const& set : sets)
    for (double const minDist : {0.0, 5.0, 100.0})
      for (bool const extendFar : {false, true}) {
        double eyeDistance, nearDistance, farDistance;
        ASSERT_EQ(VNU::fitBoundedSpaceToOutlineInViewSpace(space, set, 1, minDist, 0.5, 0.4, extendFar, fitted,
                                                           &eyeDistance, &nearDistance, &farDistance),
                  ErrNone);
        Trf toModel, toView;
        VNU::getViewToModelSpaceTrf(space, toModel);
        toModel.invert(&toView);
        // The eye is the origin of the fitted space; the corners are in view space, so it is taken
        // there before they are compared.
        XYZ const eye = toView.transformPoint(fitted.getOrig());
        EXPECT_NEAR(eye.z, eyeDistance, 1e-9);
        EXPECT_GE(nearDistance, std::max(1.0, minDist) - 1e-9);
        // The upper z bound grows by the eye distance when asked to, but a negative distance does
        // not shrink it.
        EXPECT_NEAR(fitted.getBoundOffset(2, 0), 50 + (extendFar ? std::max(0.0, eyeDistance) : 0), 1e-9);
        Outline seen;  // on a plane 1 before the eye
        double farthest = 0;
        for (int i = 0; i < set.numCorners; ++i) {
          XYZ const offset = set.getCorner(i) - eye;
          // The eye looks along -z, so offset.z is negative for what it sees; dividing by
          // -offset.z gives the tangents to compare with 0.5 and 0.4.
          seen.addPoint((-1 / offset.z * offset).data());
          farthest = std::max(farthest, -offset.z);
        }
        EXPECT_NEAR(farDistance, farthest, 1e-9);
        EXPECT_LE(seen[1].x, 0.5 + 1e-9);
        EXPECT_LE(seen[1].y, 0.4 + 1e-9);
        for (int axis : {0, 1}) EXPECT_NEAR(seen[0][axis], -seen[1][axis], 1e-3) << "not in the middle";
      }
  // Looks at the last fit of the loops: the width of 4 is kept, but -1 to 3 has become -2 to 2.
  EXPECT_EQ(fitted.getBoundOffset(0, 0), 2);
  EXPECT_EQ(fitted.getBoundOffset(0, 1), -2);
  OutlineCorners const none;
  EXPECT_EQ(VNU::fitBoundedSpaceToOutlineInViewSpace(space, none, 1, 0, 1, 1, true, fitted, nullptr, nullptr, nullptr),
            ErrInvalidInput);
  EXPECT_EQ(
      VNU::fitBoundedSpaceToOutlineInViewSpace(space, sets[0], 1, 0, NAN, 1, true, fitted, nullptr, nullptr, nullptr),
      ErrInvalidInput);
}

TEST_F(VNUTest, KnowsTheFieldOfView) {
  double tanX = 7, tanY = 7;
  EXPECT_EQ(VNU::getCroppedFovTans(space, 4, tanX, tanY), ErrNone);
  // Half the width of 4, seen from a distance of 4, is 2 / 4.
  EXPECT_EQ(tanX, 0.5);
  EXPECT_EQ(tanY, 0.5);
  EXPECT_EQ(VNU::getCroppedFovTans(space, 0, tanX, tanY), ErrInvalidInput);
  // Upper and lower x now coincide at -1. A space without width fails, and tanX keeps its old
  // value.
  space.setBoundOffset(0, 0, -1);
  EXPECT_EQ(VNU::getCroppedFovTans(space, 4, tanX, tanY), ErrFailed);
  EXPECT_EQ(tanX, 0.5);

  class Page : public TestView {
  public:
    using TestView::setProjDist;
    Page() : TestView(12, {0, 0, 1}, {0, 1, 0}, 20) {
      double const low[3] = {0, -600, 0}, high[3] = {800, 0, 0};
      setPageRect(low, high);
    }
  } view;
  EXPECT_EQ(VNU::getUncroppedFovTans(&view, tanX, tanY), ErrNone);
  EXPECT_NEAR(tanX, 800.0 / 12 / 2 / 20, 1e-9);  // 12 pixels a foot, 20 feet away
  EXPECT_NEAR(tanY, 600.0 / 12 / 2 / 20, 1e-9);
  EXPECT_EQ(VNU::getUncroppedFovTans(nullptr, tanX, tanY), ErrInvalidInput);
  for (double const distance : {0.0, -20.0}) {
    view.setProjDist(distance);
    host.takeReports();  // 0 has no inverse, which the view tells
    EXPECT_EQ(VNU::getUncroppedFovTans(&view, tanX, tanY), ErrInvalidInput) << distance;
  }
}

TEST_F(VNUTest, ProjectsFlatOutlines) {
  Outline out;
  // The outline is 5 from the eye and the target plane 10, so its coordinates double.
  EXPECT_EQ(VNU::projOutlineToFlatViewOutline(Outline({-1, -2, 0}, {1, 2, 0}), 5, 1, -10, out), ErrNone);
  EXPECT_EQ(out[0], XYZ(-2, -4, -10));
  EXPECT_EQ(out[1], XYZ(2, 4, -10));
  // Refused because the outline has depth; the next call because its plane at 4 is nearer than the
  // outline. Neither touches out.
  EXPECT_EQ(VNU::projOutlineToFlatViewOutline(Outline({-1, -2, 0}, {1, 2, 1}), 5, 1, -10, out), ErrInvalidInput);
  EXPECT_EQ(VNU::projOutlineToFlatViewOutline(Outline({-1, -2, 0}, {1, 2, 0}), 5, 1, -4, out), ErrInvalidInput);
  EXPECT_EQ(out[1], XYZ(2, 4, -10));
}
