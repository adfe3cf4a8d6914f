/*
 * Checks how points and vectors span a point, line, plane or space, and how points are carried
 * between a whole view and its broken layout. A span has a dimension, -1 before the first point,
 * and a frame that must stay orthonormal as it grows. It measures vectors, not points, so a point
 * of the span is subtracted first. A call that fails must leave the dimension as it was.
 */
#include "platform/foundation/Arr.h"
#include "platform/geometry/AffineSpan.h"
#include "platform/geometry/Trf4.h"
#include "platform/geometry/Vec.h"
#include "platform/geometry/ViewLayout.h"
#include "tests/platform/geometry/Values.h"
#include <algorithm>
#include <random>
#include <vector>

// Keeps its own copy of the points and hands them out as double[3], the form in which the
// functions read them.
struct Points : ConstVecAccessor<double[3]> {
  using Point = double[3];
  std::vector<XYZ> points;
  Points(std::vector<XYZ> p) : points(std::move(p)) {}
  int numElements() const override { return int(points.size()); }
  Point const* getElement(int i) const override { return reinterpret_cast<Point const*>(points[i].data()); }
};

TEST(Spans, CompleteABasis) {
  // One or two given vectors are completed to a right-handed basis: z is followed by x and y, and
  // y, x by their cross product -z. Three are just checked for independence, so a left-handed
  // triple passes unchanged.
  struct {
    int dim;
    XYZ in[3];
    Err result;
    XYZ out[3];
  } const cases[] = {{0, {}, 0, {xAxis, yAxis, zAxis}},
                     {1, {zAxis}, 0, {zAxis, xAxis, yAxis}},
                     {2, {yAxis, xAxis}, 0, {yAxis, xAxis, {0, 0, -1}}},
                     {3, {yAxis, xAxis, zAxis}, 0, {yAxis, xAxis, zAxis}},
                     {1, {}, ErrFailed, {}},
                     {2, {xAxis, xAxis}, ErrFailed, {xAxis, xAxis}},
                     {3, {xAxis, yAxis, xAxis}, ErrFailed, {xAxis, yAxis, xAxis}}};
  for (auto const& c : cases) {
    double basis[3][3];
    for (int i = 0; i < 3; ++i) std::copy_n(c.in[i].data(), 3, basis[i]);
    EXPECT_EQ(completeBasis(c.dim, basis), c.result) << &c - cases;
    for (int i = 0; i < 3; ++i) EXPECT_EQ(XYZ(basis[i]), c.out[i]) << &c - cases;
  }
}

TEST(Spans, HoldPointsInAnyOrder) {
  std::minstd_rand random(5);
  std::uniform_real_distribution<double> any(-50, 50), noise(-3e-7, 3e-7);
  for (int round = 0; round < 2000; ++round) {
    int const dimension = round % 4;
    XYZ const origin(any(random), any(random), any(random));
    XYZ axes[3];
    for (XYZ& axis : axes) XYZ(any(random), any(random), any(random)).unit(&axis);
    if (dimension > 1 && std::abs(axes[0].cross(axes[1]).dot(axes[2])) < 0.1) continue;  // too flat to tell
    std::vector<XYZ> points;
    for (int i = 0; i < 12; ++i) {
      // Noise of up to 3e-7 per axis stays well within the tolerance of 3e-6 and must not raise
      // the dimension.
      XYZ p = origin + XYZ(noise(random), noise(random), noise(random));
      for (int k = 0; k < dimension; ++k) p = p + any(random) * axes[k];
      points.push_back(p);
    }
    AffineSpan span;
    ASSERT_EQ(findAffineSpanOfPoints(Points(points), 3e-6, &span), ErrNone);
    ASSERT_EQ(span.dimension, dimension) << round;
    ASSERT_TRUE(span.frame.isOrthonormal());
    ASSERT_TRUE(span.frame.isRightHanded());
    for (XYZ const& p : points) ASSERT_LE(span.outsideLength((p - points[0]).data()), 3e-6);
  }
  AffineSpan span;
  EXPECT_EQ(findAffineSpanOfPoints(Points({}), 1, &span), ErrInvalidInput);
  EXPECT_EQ(findAffineSpanOfPoints(Points({{}, {0, infinite, 0}}), 1, &span), ErrInvalidInput);
  EXPECT_EQ(span.dimension, -1);
}

TEST(Spans, GrowByPointsAndVectors) {
  AffineSpan span;
  EXPECT_EQ(span.addVectorToBasis(1e-9, xAxis.data()), ErrInvalidInput);
  EXPECT_EQ(span.addPointToSpan(1e-9, XYZ(1, 2, 3).data()), ErrNone);
  // A span of dimension 0 has no directions, so the full length of (3, 4, 0) lies outside.
  EXPECT_EQ(span.outsideLength(XYZ(3, 4, 0).data()), 5);
  EXPECT_EQ(span.addPointToSpan(1e-9, XYZ(1, 2, 3).data()), ErrNone);
  EXPECT_EQ(span.dimension, 0);
  EXPECT_EQ(span.addVectorToBasis(1e-9, XYZ(100, 0, 0).data()), ErrNone);
  EXPECT_EQ(span.addVectorToBasis(1e-9, XYZ(100, 1e-7, 1e-7).data()), ErrNone);  // hardly outside: still perpendicular
  EXPECT_EQ(span.dimension, 2);
  EXPECT_TRUE(span.frame.isOrthonormal());
  EXPECT_EQ(span.addPointToSpan(1e-9, XYZ(1, 2, notANumber).data()), ErrInvalidInput);

  double const parallel[2][3] = {{1, 0, 0}, {1, 0, 0}};
  EXPECT_EQ(span.set(2, nullptr, parallel), ErrFailed);
  EXPECT_EQ(span.set(4, nullptr, nullptr), ErrInvalidInput);
  EXPECT_EQ(span.dimension, 2);
  EXPECT_EQ(span.set(3, xAxis.data(), nullptr), ErrNone);
  EXPECT_EQ(span.outsideLength(XYZ(3, 4, 0).data()), 0);
}

TEST(BrokenViews, MovePointsWithTheirRegion) {
  ViewLayout layout;
  // The second region moves by -18, which is 72 at the scale of 4. Points in the gap go with the
  // nearer region: 79 / 4 = 19.75 is below the middle, 20, and stays, while 81 / 4 = 20.25 is
  // above it, so 81 becomes 9.
  layout.regions = {{{0, 0, 10, 5}, {0, 0}}, {{30, 0, 40, 5}, {-18, 0}}};
  Trf4 quadruple;
  quadruple.scaleLeft(4);
  BoundedSpace const space;
  struct {
    XYZ whole, broken;
  } const cases[] = {
      {{140, 4, 7}, {68, 4, 7}}, {{20, 4, 7}, {20, 4, 7}}, {{79, 99, 0}, {79, 99, 0}}, {{81, 99, 0}, {9, 99, 0}}};
  for (auto const& c : cases) {
    XYZ p = c.whole;
    // Input and output may be the same array.
    layout.wholeToBroken(quadruple, space, p.data(), p.data());
    EXPECT_TRUE(isNear(p, c.broken)) << c.whole;
  }
  XYZ p(68, 4, 7);
  layout.brokenToWhole(quadruple, space, p.data(), p.data());
  EXPECT_TRUE(isNear(p, {140, 4, 7}));

  // The remaining region still has its shift of -18, yet p must not move.
  layout.regions.erase(layout.regions.begin());  // one region: not broken
  layout.wholeToBroken(quadruple, space, p.data(), p.data());
  EXPECT_TRUE(isNear(p, {140, 4, 7}));
}
