/*
 * Tests where a point projects onto an ellipse, first against a search over sampled points and
 * then against cases worked out by hand. Both go through project, which gathers the results of one
 * call in a Foot. Projection regards the whole ellipse, not just the part within the bounds, and
 * tells separately whether the foot lies within them. Where no single point is nearest it gives an
 * error but still a distance.
 */
#include "tests/GNodes/Curves/CurveTest.h"
#include <cmath>
#include <numbers>
#include <random>

namespace {

using std::numbers::pi;

double const origin[3] = {0, 0, 0}, xAxis[3] = {1, 0, 0}, yAxis[3] = {0, 1, 0};

struct Foot {
  XYZ pnt;
  double t, dist;
  bool within;
  Err err;
};
Foot project(GCurve const& curve, XYZ const& pnt, bool normalized = false) {
  Foot foot;
  foot.err = curve.projectPoint(pnt.data(), foot.pnt.data(), &foot.t, normalized, &foot.dist, &foot.within, true);
  return foot;
}

// Flat and round, large and small, points everywhere: also on the axes, and where the curve's centres of curvature lie
TEST_F(CurveTest, NoPointOfAnEllipseIsNearerThanTheProjection) {
  // A fixed seed gives the same 300 cases on each run, so the i in a message is enough to find one
  // again.
  std::minstd_rand random(7);
  auto const between = [&](double a, double b) { return a + (b - a) * double(random()) / double(random.max()); };
  for (int i = 0; i < 300; ++i) {
    double const a = std::pow(10, between(-1, 3)), b = i % 5 ? a * std::pow(10, between(-1.5, 1)) : a;
    GEllipse const ellipse(origin, a, b, xAxis, yAxis, 0, 1);
    // A third of the angles are multiples of pi / 2, where the sine or the cosine vanishes but for
    // rounding.
    double const angle = i % 3 ? between(-4, 4) : pi / 2 * int(between(-3, 3));
    XYZ pnt(between(0, 2) * a * std::cos(angle), between(0, 2) * b * std::sin(angle), i % 2 ? 0 : between(-a, a));
    // A centre of curvature of the ellipse, where neighbouring points of the curve are almost
    // equally near; for a circle this is its centre.
    if (i % 4 == 0)
      pnt = XYZ((a * a - b * b) / a * std::pow(std::cos(angle), 3), (b * b - a * a) / b * std::pow(std::sin(angle), 3),
                0);
    Foot const foot = project(ellipse, pnt);
    double nearest = 1e30;
    for (int k = 0; k < 2000; ++k) nearest = std::min(nearest, (pointAt(ellipse, k * pi / 1000) - pnt).length());
    EXPECT_LE(foot.dist, nearest + 1e-9 * a) << i;
    // Samples are pi / 1000 apart, at most 0.0032 of the larger radius, so the search misses the
    // true minimum by far less than 0.01 of it.
    EXPECT_GE(foot.dist, nearest - 0.01 * std::max(a, b)) << i;
    if (foot.err) continue;
    EXPECT_TRUE(isNear(pointAt(ellipse, foot.t), foot.pnt, 1e-12 * std::max(a, b)));
    EXPECT_NEAR((foot.pnt - pnt).length(), foot.dist, 1e-12 * a);
  }
}

TEST_F(CurveTest, PointsProjectOntoTheWholeEllipse) {
  GEllipse const half(origin, 3, 1, xAxis, yAxis, 0, pi), round(origin, 2, 2, xAxis, yAxis, 0, pi);
  Owner<GCurve> const whole = GEllipse(origin, 3, 1, xAxis, yAxis, 0, 1).copy();
  whole->unBoundCurve();
  struct {
    char const* what;
    GCurve const& curve;
    XYZ from;
    Err err;
    double dist, t;
    bool within;
  } const cases[] = {
      {"on the curve", half, pointAt(half, 1), ErrNone, 0, 1, true},
      {"beside the curve", half, pointAt(half, 1) + XYZ(0, 0, 1e-5), ErrNone, 1e-5, 1, true},
      {"beyond the bounds", half, {0, -5, 0}, ErrNone, 4, -pi / 2, false},
      {"an unbound one", *whole, {0, -5, 0}, ErrNone, 4, 3 * pi / 2, true},
      {"far out", half, {100, 0, 0}, ErrNone, 97, 0, true},
      {"the centre", half, {}, ErrDegenerate, 1, 0, false},
      {"near the centre", half, {0.5, 0, 0}, ErrDegenerate, std::sqrt(1 - 0.25 / 8), 0, false},
      {"the centre of a circle", round, {0, 0, 1.5}, ErrDegenerate, 2.5, 0, false},
  };
  // From (0.5, 0, 0) the squared distance at cosine c is 8 c^2 - 3 c + 1.25, least at c = 3 / 16
  // with 1 - 0.25 / 8. Two mirrored points share it, hence the error.
  for (auto const& c : cases) {
    Foot const foot = project(c.curve, c.from);
    EXPECT_EQ(foot.err, c.err) << c.what;
    EXPECT_NEAR(foot.dist, c.dist, 1e-12) << c.what;
    EXPECT_NEAR(foot.t, c.t, 1e-12) << c.what;
    EXPECT_EQ(foot.within, c.within) << c.what;
  }
  EXPECT_NEAR(project(half, {0, 7, 0}, true).t, 0.5, 1e-14);
  // In an empty range no normalised parameter exists, yet the foot (0, 1, 0) and its distance 7 -
  // 1 are still given.
  Foot const foot = project(GEllipse(origin, 3, 1, xAxis, yAxis, 2, 2), {0, 7, 0}, true);
  EXPECT_TRUE(foot.err == ErrEmptyRange && isNear(foot.pnt, {0, 1, 0}) && std::abs(foot.dist - 6) < 1e-12);
  EXPECT_EQ(project(*whole, {0, 7, 0}, true).err, ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GEllipse: Invalid input for GEllipse::projectPoint\n");
  EXPECT_EQ(half.projectPoint(nullptr, nullptr, nullptr, false, nullptr, nullptr, false), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GEllipse: Invalid input for GEllipse::projectPoint\n");
  EXPECT_EQ(project(half, {NAN, 0, 0}).err, ErrFailed);

  double t;
  EXPECT_EQ(half.invertPoint(origin, &t, false, nullptr), ErrInvalidInput);
  EXPECT_EQ(GEllipse().invertPoint(xAxis, &t, false, nullptr), ErrDegenerate);
  EXPECT_EQ(half.invertPoint(pointAt(half, 2).data(), &t, true, nullptr), ErrNone);
  EXPECT_NEAR(t, 2 / pi, 1e-14);
}

}
