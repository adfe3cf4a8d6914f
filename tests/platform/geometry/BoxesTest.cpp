/*
 * Checks boxes in space, rectangles and envelopes. A box is kept as its smallest and largest
 * corner, and an empty axis holds 1e30 and -1e30, which the first coordinate added replaces. Axes
 * are empty one by one, so a box may have a width and a depth but no height. The tests add,
 * shrink, turn and intersect such boxes and expect empty axes to keep exactly these markers.
 */
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Trf.h"
#include "tests/platform/geometry/Values.h"
#include <limits>

static Outline const unitBox({0, 0, 0}, {1, 1, 1});

TEST(Boxes, AreEmptyAxisByAxis) {
  Trf turn;
  turn.setToRotation(zAxis, pi / 2);
  Outline heightless({0, 0, 1e30}, {2, 1, -1e30});
  heightless.transform(turn);
  EXPECT_FALSE(heightless.isNonEmpty());
  // The quarter turn maps (x, y) to (-y, x), so x runs from -1 to 0 and y from 0 to 2; the empty
  // height stays empty.
  EXPECT_TRUE(isBox(heightless, {-1, 0, 1e30}, {0, 2, -1e30}));
  heightless.addOutline(unitBox);
  EXPECT_TRUE(isBox(heightless, {-1, 0, 0}, {1, 2, 1}));

  Outline empty;
  empty.transform(turn);
  empty.addMargin(5);
  EXPECT_EQ(empty[0], XYZ(1e30, 1e30, 1e30));
  EXPECT_EQ(empty[1], XYZ(-1e30, -1e30, -1e30));

  Outline shrunk = unitBox;
  // Shrinking moves the ends of y to 0.6 and 0.4; ends that have crossed are replaced by the empty
  // markers.
  shrunk.addMarginForCoord(1, -0.6);
  EXPECT_TRUE(isBox(shrunk, {0, 1e30, 0}, {1, -1e30, 1}));
}

TEST(Boxes, HoldWhatWasAdded) {
  Outline box;
  double const p[3] = {1, std::numeric_limits<double>::quiet_NaN(), 3}, q[3] = {0, 7, 5};
  box.addPoint(p);
  // The NaN is skipped and y stays empty, so this point does not yet make a box.
  EXPECT_FALSE(box.isNonEmpty());
  box.addPoint(q);
  EXPECT_TRUE(isBox(box, {0, 7, 3}, {1, 7, 5}));
  EXPECT_EQ(box.getCorner(0), box[0]);
  // Bit 4 of the index picks the larger x, bit 1 the larger z.
  EXPECT_EQ(box.getCorner(4), XYZ(1, 7, 3));
  EXPECT_EQ(box.getCorner(1), XYZ(0, 7, 5));
  EXPECT_DOUBLE_EQ(unitBox.maximumDistanceFromPoint(XYZ(0, 0.25, -1).data()), std::sqrt(1 + 0.5625 + 4));
  EXPECT_EQ(Outline().maximumDistanceFromPoint(p), 0);
}

TEST(Boxes, TransformAsTheirCornersDo) {
  Trf trf(XYZ(1, 2, -3), XYZ(0.5, -1, 0), XYZ(0, 4, 1), XYZ(7, 8, 9));
  Outline const box({-1, 2, 3}, {4, 5, 6});
  OutlineCorners corners;
  corners.numCorners = 8;
  for (int i = 0; i < 8; ++i) corners.corners[i] = trf.transformPoint(box.getCorner(i));
  Outline moved = box;
  moved.transform(trf);
  EXPECT_TRUE(isBox(moved, corners.computeOutline()[0], corners.computeOutline()[1]));
}

TEST(Boxes, TouchingOnesHaveACommonPart) {
  Outline common;
  EXPECT_TRUE(common.setToIntersection(unitBox, Outline({1, 0, 0}, {2, 1, 1})));
  EXPECT_TRUE(isBox(common, {1, 0, 0}, {1, 1, 1}));
  EXPECT_FALSE(common.setToIntersection(unitBox, Outline({1.1, 0, 0}, {2, 1, 1})));
  EXPECT_EQ(common[0], XYZ(1e30, 1e30, 1e30));

  Outline const heightless({0.5, 0.5, 1e30}, {3, 3, -1e30});
  // With 2 as the last argument two common axes suffice; without it the empty z makes the call
  // fail.
  EXPECT_TRUE(common.setToIntersection(heightless, unitBox, 1e-9, 2));
  EXPECT_TRUE(isBox(common, {0.5, 0.5, 1e30}, {1, 1, -1e30}));
  EXPECT_FALSE(common.setToIntersection(heightless, unitBox));
}

TEST(Boxes, AnEmptyOneLiesInEveryOne) {
  EXPECT_TRUE(Outline().containsOtherOutline(Outline(), 0));
  EXPECT_TRUE(unitBox.containsOtherOutline(Outline(), 0));
  EXPECT_FALSE(Outline().containsOtherOutline(unitBox, 1e-9));
  EXPECT_TRUE(unitBox.containsOtherOutline(Outline({0, 0, 0}, {1, 1, 1.1}), 0.2));
  EXPECT_FALSE(unitBox.containsOtherOutline(Outline({0, 0, 0}, {1, 1, 1.1}), 0));
}

TEST(Boxes, KnowTheirSideOfAPlane) {
  struct {
    double x;
    int side;
  } const cases[] = {{-0.1, 1}, {0, 0}, {0.5, 0}, {1.1, -1}};
  // The plane passes through x with its normal along the x axis. A box wholly on the side of the
  // normal gives 1, one behind it -1, and mere contact counts as 0.
  for (auto const& c : cases)
    EXPECT_EQ(bboxPositionWithRespectToPlane(unitBox, XYZ(c.x, 9, 9).data(), xAxis.data()), c.side) << c.x;
  EXPECT_EQ(bboxPositionWithRespectToPlane(Outline(), xAxis.data(), xAxis.data()), 0);
}

TEST(Rectangles, WorkLikeBoxes) {
  Outline2d r, common;
  r.addMargin(1);
  EXPECT_FALSE(r.isNonEmpty());
  EXPECT_EQ(r.width(), 0);
  r.addPoint(UV(2, 3).data());
  r.addPoint(UV(4, 9).data());
  r.addMargin(1);
  EXPECT_EQ(r.width(), 4);
  EXPECT_EQ(r.height(), 8);
  EXPECT_TRUE(common.setToIntersection(r, {5, 0, 9, 9}));
  EXPECT_EQ(common.width(), 0);
  EXPECT_EQ(common.height(), 7);
  EXPECT_FALSE(common.setToIntersection(r, {6, 0, 9, 9}));
  EXPECT_TRUE(r.containsOtherOutline(common, 0));
}

TEST(Envelopes, AnswerOnlyWhenSet) {
  Envelope e, other;
  double p[2] = {7, 7}, q[2];
  EXPECT_EQ(e.getCenter(p), ErrFailed);
  EXPECT_EQ(e.getCorner(0, p), ErrFailed);
  EXPECT_EQ(e.inflate(2), ErrFailed);
  EXPECT_EQ(p[0], 7);
  EXPECT_FALSE(e.pntInside(p, 1e9));
  EXPECT_FALSE(e.updateEnvelopeForEnv(other));

  e.updateEnvelopeForPnt(UV(1, 2).data());
  e.updateEnvelopeForPnt(UV(3, 6).data());
  // The factor works from the centre (2, 4): the half sizes 1 and 2 grow to 1.5 and 3.
  EXPECT_EQ(e.inflate(1.5), ErrNone);
  double const corners[4][2] = {{0.5, 1}, {3.5, 1}, {3.5, 7}, {0.5, 7}};
  for (int i = 0; i < 4; ++i) {
    EXPECT_EQ(e.getCorner(i, p), ErrNone);
    EXPECT_TRUE(isNear(UV(p[0], p[1]), UV(corners[i][0], corners[i][1])));
  }
  EXPECT_EQ(e.getDimensions(&q[0], &q[1]), ErrNone);
  EXPECT_EQ(q[0], 3);
  EXPECT_EQ(q[1], 6);

  other.updateEnvelopeForPnt(UV(2, 2).data());
  // The result tells whether the envelope grew; (2, 2) already lies within e.
  EXPECT_FALSE(e.updateEnvelopeForEnv(other));
  EXPECT_TRUE(other.updateEnvelopeForEnv(e));
  // p still holds corner 3, (0.5, 7), which lies on the border.
  EXPECT_TRUE(other.pntInside(p, 0));
}
