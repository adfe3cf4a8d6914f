// Searches that know a curve only by its derivatives, against curves that have closed forms.
#include "tests/GNodes/Curves/CurveTest.h"
#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

// The qualified calls to GCurve skip the override in GArc, so the general search runs on a curve
// whose closed form supplies the expected answer.
TEST_F(CurveTest, GeneralProjectionFindsTheNearestPoint) {
  GArc const arc = makeArc(2, 0.5, 4);
  double const points[][3] = {{3, 3, 1}, {-1, -0.1, 0}, {5, -1, 0}, {0, -9, 2}, {0.3, 0.1, -7}};
  for (auto const& pnt : points) {
    XYZ expected, foot;
    double t, dist, u;
    bool within, isWithin;
    // With true as the last argument the foot may lie on the circle outside the arc, and within
    // tells so. The nearest point of the arc itself is then the nearer of its two ends; the
    // comparison below yields 1 when that is the second end.
    arc.projectPoint(pnt, expected.data(), &t, false, &dist, &within, true);
    if (!within)
      expected = arc.getEndXYZ((arc.getEndXYZ(0) - XYZ(pnt)).length() > (arc.getEndXYZ(1) - XYZ(pnt)).length());
    // With false as the last argument the search stays on the arc, so isWithin must hold even for
    // points whose foot on the full circle is elsewhere.
    EXPECT_EQ(arc.GCurve::projectPoint(pnt, foot.data(), &u, true, &dist, &isWithin, false), ErrNone);
    EXPECT_TRUE(isNear(foot, expected, 1e-8));
    EXPECT_TRUE(isNear(pointAt(arc, u, true), foot));
    EXPECT_TRUE(isWithin && std::abs(dist - (foot - XYZ(pnt)).length()) < 1e-12);
    int end;
    // end stays -1 when the nearest point is inside the curve and names an end otherwise, so it
    // has to agree with within from the closed form.
    EXPECT_EQ(arc.closestPoint(pnt, foot.data(), &t, false, nullptr, nullptr, &end, true), ErrNone);
    EXPECT_TRUE(isNear(foot, expected, 1e-8) && (end == -1) == within);
  }
  double t, dist;
  int end;
  // From the center of the arc the parameter is arbitrary, so only its range and the distance,
  // which is the radius, can be tested.
  EXPECT_EQ(arc.closestPoint(XYZ().data(), nullptr, &t, false, &dist, nullptr, &end, true), ErrNone);
  EXPECT_TRUE(arc.isParamWithin(t) && std::abs(dist - 2) < 1e-12);  // all of it is as near
  // The nearest point of the whole ellipse lies on the other side.
  double const center[3] = {}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0}, below[3] = {0, -0.5, 0};
  GEllipse const upperHalf(center, 6, 1, x, y, 0, pi);
  // The whole ellipse would answer (0, -1) at a distance of 0.5. On the upper half it is (0, 1) at
  // pi/2, 1.5 away, and not one of the ends, which are about 6 away.
  EXPECT_EQ(upperHalf.closestPoint(below, nullptr, &t, false, &dist, nullptr, &end, true), ErrNone);
  EXPECT_TRUE(end == -1 && std::abs(t - pi / 2) < 1e-6 && std::abs(dist - 1.5) < 1e-9) << t << " " << dist;
  EXPECT_EQ(TwistedCubic().invertPoint(points[0], &t, false, nullptr), ErrFailed);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Invalid input for GCurve::projectPoint\n");
}

// Compares the general stepping of GCurve with the overrides for arcs and lines, by length along
// the curve and by straight distance, and then its refusals.
TEST_F(CurveTest, GeneralStepsReachTheirDistance) {
  GArc const arc = makeArc(2, 0, 3);
  double const ends[2][3] = {{0, 0, 0}, {10, 0, 0}};
  GLine const line(ends, -1);
  for (GCurve const* curve : std::initializer_list<GCurve const*>{&arc, &line}) {
    for (bool use3d : {false, true}) {
      for (bool forward : {false, true}) {
        double expected, t;
        // On the arc of radius 2 a length of 2.5 is 1.25 radians, and a chord of 2.5 is about
        // 1.35, so both directions from 1.6 stay between 0 and 3. The line steps back to -0.9,
        // before its start, which the false in fourth place permits.
        ASSERT_EQ(curve->findNextParamGivenDist(1.6, 2.5, forward, false, &expected, false, use3d, 1e-9), ErrNone);
        EXPECT_EQ(curve->GCurve::findNextParamGivenDist(1.6, 2.5, forward, false, &t, false, use3d, 1e-9), ErrNone);
        EXPECT_NEAR(t, expected, 1e-8);
      }
    }
    // Set to something other than 0, because a step that leaves the bounds has to write 0.
    double t = 1;
    EXPECT_EQ(curve->GCurve::findNextParamGivenDist(curve->getEndParam(1) - 0.1, 2, true, true, &t, false, true, 1e-9),
              ErrOutOfBounds);
    EXPECT_EQ(t, 0);
    // A distance no larger than the tolerance is refused as input instead of being answered with
    // the start.
    EXPECT_EQ(curve->GCurve::findNextParamGivenDist(0, 1e-9, true, true, &t, false, true, 1e-9), ErrInvalidInput);
    EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Invalid input for GCurve::findNextParamGivenDist.\n");
  }
  // The diameter is the farthest that a circle gets: the distance only touches it there.
  double t;
  EXPECT_EQ(makeArc(2, 0, 6).GCurve::findNextParamGivenDist(0, 4, true, true, &t, false, true, 1e-9), ErrNone);
  // The chord near the diameter is about 4 - d^2 / 2 for an angle d away from pi. A distance error
  // of 1e-9 thus allows d to be about 4.5e-5, and a tighter tolerance here could fail for a
  // correct search.
  EXPECT_NEAR(t, pi, 1e-4);
  EXPECT_EQ(makeArc(2, 0, 6).GCurve::findNextParamGivenDist(0, 4.1, true, true, &t, false, true, 1e-9), ErrFailed);
  EXPECT_EQ(arc.GCurve::findNextParamGivenDist(0, gfx::noValue, true, true, &t, false, true, 1e-9), ErrFailed);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GCurve: findNextParamGivenDist cannot determine an approximate solution.\n");

  // The point is 4 away from the line, beside parameter 3. A distance of 5 is therefore met 3
  // further on either side, at 6 and at 0.
  double const aside[3] = {3, 4, 0};
  EXPECT_EQ(line.findNextParamGiven3dDistFromAPoint(3, aside, 5, true, true, &t, true), ErrNone);
  EXPECT_NEAR(t, 6, 1e-9);
  EXPECT_EQ(line.findNextParamGiven3dDistFromAPoint(3, aside, 5, false, true, &t, true), ErrNone);
  EXPECT_NEAR(t, 0, 1e-9);
  // it is there already
  EXPECT_EQ(line.findNextParamGiven3dDistFromAPoint(3, aside, 4, false, true, &t, true), ErrNone);
  EXPECT_EQ(t, 3);
  // At the start the point is already 4 away, more than the 3 asked for.
  EXPECT_EQ(line.findNextParamGiven3dDistFromAPoint(3, aside, 3, false, true, &t, true), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GCurve: Origin distance is greater than the given distance.\n");
}

// A parabola that stands still at its vertex, where t is 1.
class SlowAtTheVertex : public TwistedCubic {
public:
  void evaluate(bool normalized, double t, double* pnt, double* d1, double* d2, double*) const override {
    // makeRaw turns t into the curve's own parameter and returns the factor k between the two
    // scales, so the first derivative takes k and the second k * k. With u = t - 1 the point is
    // (u^3, u^6), on y = x^2, and the first derivative is zero at u = 0.
    double const k = makeRaw(normalized, &t), u = t - 1;
    XYZ const values[3] = {{u * u * u, std::pow(u, 6), 0},
                           {k * 3 * u * u, k * 6 * std::pow(u, 5), 0},
                           {k * k * 6 * u, k * k * 30 * std::pow(u, 4), 0}};
    double* const outputs[3] = {pnt, d1, d2};
    for (int i = 0; i < 3; ++i)
      if (outputs[i]) std::copy_n(values[i].data(), 3, outputs[i]);
  }
  // For t from 0 to 2: the first derivative reaches the root of 9 + 36, about 6.7, and the second
  // the root of 36 + 900, about 30.6.
  double getDerivBound(int order) const override { return order == 1 ? 7 : 31; }
};

TEST_F(CurveTest, ALengthIsFoundWhereTheCurveStandsStill) {
  SlowAtTheVertex const curve;
  // The two halves mirror each other, so this length leads from 0 forward and from 2 backward to
  // the same vertex.
  double const half[2] = {0, 1}, length = curve.exactLengthSlowlyComputed(half);
  double t;
  EXPECT_EQ(curve.findNextParamGivenDist(0, length, true, false, &t, false, false, 1e-9), ErrNone);
  // Close to the vertex the length grows as u^3, so a length error of 1e-9 already moves the
  // parameter by 1e-3.
  EXPECT_NEAR(t, 1, 1e-2);
  EXPECT_EQ(curve.findNextParamGivenDist(2, length, false, false, &t, false, false, 1e-9), ErrNone);
  EXPECT_NEAR(t, 1, 1e-2);
}

TEST_F(CurveTest, ALengthMayReachBeyondTheEnd) {
  double const origin[3] = {0, 0, 0}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0};
  GEllipse const ellipse(origin, 3, 1, x, y, 0, 3);
  double t;
  // The full ellipse measures about 13.4, so up to t = 3 there is less than 10. The fourth
  // argument decides whether that is an error or the step runs on past the bound.
  EXPECT_EQ(ellipse.findNextParamGivenDist(0, 10, true, true, &t, false, false, 1e-6), ErrOutOfBounds);
  EXPECT_EQ(ellipse.findNextParamGivenDist(0, 10, true, false, &t, false, false, 1e-6), ErrNone);
  double const range[2] = {0, t};
  EXPECT_NEAR(ellipse.exactLengthSlowlyComputed(range), 10, 1e-5);
}

// The search may stop at any length between the two limits and reports which one it reached; the
// number after the limits is its budget.
TEST_F(CurveTest, ALengthMayLandInAWindow) {
  double const origin[3] = {0, 0, 0}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0};
  GEllipse const ellipse(origin, 3, 1, x, y, 0, 6);
  for (bool forward : {true, false}) {
    double const start = forward ? 0.5 : 5;
    double t, reached;
    EXPECT_EQ(ellipse.findNextParamGivenCurveDist(start, 4, 3.9, 4.1, 20, forward, true, &t, false, &reached), ErrNone);
    // A backward search ends before its start, while the range wants the smaller parameter first.
    double const range[2] = {std::min(start, t), std::max(start, t)};
    EXPECT_NEAR(ellipse.exactLengthSlowlyComputed(range), reached, 1e-5);
    EXPECT_TRUE(reached > 3.9 - 1e-6 && reached < 4.1 + 1e-6 && (t > start) == forward);
    // A window this narrow can't be hit with a budget of 3. The search then gives up with the
    // length it has, which is still short of the goal.
    EXPECT_EQ(
        ellipse.findNextParamGivenCurveDist(start, 4, 4 - 1e-12, 4 + 1e-12, 3, forward, true, &t, false, &reached),
        ErrBudgetSpent);
    EXPECT_TRUE(reached < 4);
    EXPECT_EQ(ellipse.findNextParamGivenCurveDist(start, 40, 39, 41, 9, forward, true, &t, false, &reached),
              ErrOutOfBounds);
  }
}

// A curve with singular points where a test wants them
class Cusps : public TwistedCubic {
public:
  explicit Cusps(Arr<double> params) : m_params(std::move(params)) {}
  // Hands out the given parameters as they are, even those outside the range that is asked about,
  // and leaves both flags alone.
  Err findSingularitiesAndSelfIntersections(bool*, bool*, Arr<double>* params) const override {
    *params = m_params;
    return ErrNone;
  }
  Arr<double> m_params;
};

TEST_F(CurveTest, TheLongestFreeStretchIsFound) {
  // The gap runs between neighboring singular points or ends of the range; of two equal stretches
  // the first wins. A point 5e-10 past the end still counts as singular, points at -1 and 2 don't
  // but still limit the gap.
  struct {
    Arr<double> params;
    double a, b;
    Err err;
    double gap[2];
  } const cases[] = {
      {{}, 0, 1, ErrNone, {-1, -1}},  // nothing to tell
      {{0.5}, 1, 0, ErrSingular, {0, 0.5}},   {{0.25, 0.5}, 0, 1, ErrSingular, {0.5, 1}},
      {{-1, 2}, 0, 1, ErrNone, {-1, 2}},      {{1 + 5e-10}, 0, 1, ErrSingular, {0, 1 + 5e-10}},
      {{0.5}, 1, 1, ErrDegenerate, {-1, -1}},
  };
  for (auto const& c : cases) {
    // The -1 values show whether the gap was written: it isn't when there are no singular points
    // or when the range is empty.
    double gap[2] = {-1, -1};
    EXPECT_EQ(Cusps(c.params).checkParameterRangeForSingularitiesAndSelfIntersections(c.a, c.b, gap), c.err);
    EXPECT_TRUE(gap[0] == c.gap[0] && gap[1] == c.gap[1]) << gap[0] << " " << gap[1];
  }
}

}
