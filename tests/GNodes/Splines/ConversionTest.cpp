// Curves of each kind as splines, against the curves themselves.
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/ConicSplines.h"
#include "GNodes/Splines/CurveConversions.h"
#include "tests/GNodes/Splines/SplineTest.h"
#include <cmath>
#include <functional>
#include <numbers>

namespace {

using std::numbers::pi;

// The directions have length 1, c34 too as 0.36 + 0.64 = 1, and it is perpendicular to yAxis, so
// the two can be used together as the axes of an arc.
double const origin[3] = {0, 0, 0}, xAxis[3] = {1, 0, 0}, yAxis[3] = {0, 1, 0}, zAxis[3] = {0, 0, 1};
double const place[3] = {100, 200, 300}, c34[3] = {0.6, 0, 0.8};

// Nine points at uneven distances, with x going 0, 1, 4 up to 64, give nine nodes. The arguments
// are fractions of the natural range, so 0.2 and 0.7 trim both ends. The caller owns the result.
GCurve* makeHermite(double start, double end) {
  std::vector<XYZ> points;
  for (int i = 0; i < 9; ++i) points.push_back({1.0 * i * i, 5 * std::sin(i), i % 3 * 1.0});
  GHermiteSpline* const spline = new GHermiteSpline(arrayOf(points), nullptr, nullptr, false, nullptr, -1);
  double ends[2];
  spline->getEndParams(ends);
  spline->boundCurve(std::lerp(ends[0], ends[1], start), std::lerp(ends[0], ends[1], end));
  return spline;
}

// Hands back the curve it was given, so that a case can create and bound one in a single
// expression.
GCurve* bounded(GCurve* curve, double start, double end) {
  curve->boundCurve(start, end);
  return curve;
}

TEST_F(SplineTest, SplinesLieWhereTheCurveLies) {
  double const lineEnds[2][3] = {{1, 2, 3}, {4, 6, 3}};
  struct {
    char const* what;
    std::function<GCurve*()> make;
    // An arc takes one quadratic piece per quarter turn begun, and n pieces take 2n + 1 points: 3
    // radians need two pieces and 5 points, 6 radians four pieces and 9 points. The ellipse a mere
    // 4e-10 longer than a full turn must not get a fifth piece.
    int numCtrlPnts;  // exactly; 0: as many as it takes
    // Whether equal normalized parameters give equal points. A rational arc runs along the circle
    // at another pace, so for it only the distance from the curve can be checked.
    bool sameParameter;
  } const cases[] = {
      {"line", [&] { return new GLine(lineEnds, -1); }, 2, true},
      {"quarter circle", [] { return bounded(new GArc(place, yAxis, c34, 5, -1), 1, 1 + pi / 2); }, 3, false},
      {"most of a circle", [] { return bounded(new GArc(place, yAxis, c34, 5000, -1), -3, 3); }, 9, false},
      {"tiny arc", [] { return bounded(new GArc(origin, yAxis, c34, 1e-3, -1), 0, 3); }, 5, false},
      {"whole ellipse", [] { return new GEllipse(place, 2, 1, xAxis, zAxis, 0, gfx::fullTurn); }, 9, false},
      {"a little more than the whole",
       [] { return new GEllipse(place, 2, 1, xAxis, zAxis, pi - 2e-10, 3 * pi + 2e-10); }, 9, false},
      {"flat ellipse", [] { return new GEllipse(place, 0.1, 30, xAxis, yAxis, 3, 8); }, 9, false},
      {"Hermite spline", [] { return makeHermite(0, 1); }, 11, true},
      {"trimmed Hermite spline", [] { return makeHermite(0.2, 0.7); }, 11, true},
      {"Hermite spline with given tangents",
       [] {
         // With tangents given, the second derivative may jump at a node, which takes double knots
         // and two control points per node, 2 * 3 = 6. The splines above get by with single knots,
         // and nine nodes take 9 + 2 = 11.
         return bounded(new GHermiteSpline(arrayOf({{0, 0, 0}, {3, 1, 0}, {4, 5, 2}}),
                                           arrayOf({{1, 9, 0}, {2, -3, 4}, {0, 8, 1}}), {0, 1, 5}, false),
                        0.2, 5);
       },
       6, true},
      {"helix", [] { return GCylindricalHelix::create(2, 5, -4, 1, 0.3, nullptr).release(); }, 0, true},
  };
  double const tol = TessEpsCntrl().getVertexEps();
  for (auto const& c : cases) {
    Owner<GCurve> const curve(c.make());
    // Set before the conversion so that the spline can be seen to take over both.
    curve->setTag(8);
    curve->setGStyleId(ElementId(42));
    for (bool approximate : {false, true}) {
      Owner<GNurbSpline> const spline = convertCurveToGNurbSpline(curve.get(), approximate);
      ASSERT_TRUE(spline) << c.what;
      EXPECT_TRUE(spline->isValid() && spline->getTag() == 8 && spline->getGStyleId() == ElementId(42)) << c.what;
      // Asking for an approximation rules out rational splines, so arcs and ellipses are then only
      // followed within tol. Lines and Hermite splines are polynomial and stay exact either way.
      bool const isExact = c.numCtrlPnts > 0 && (!approximate || c.sameParameter);
      EXPECT_TRUE(!isExact || spline->getCtrlPoints().size() == c.numCtrlPnts) << c.what;
      EXPECT_FALSE(approximate && spline->isRational()) << c.what;
      // The exact tolerance grows with the speed of the curve: a derivative bound of 5000 gives
      // 5e-8.
      double const eps = isExact ? 1e-11 * std::max(1., curve->getDerivBound(1)) : tol;
      // The step is a power of two, so the sum has no rounding error and u reaches 1 exactly.
      for (double u = 0; u <= 1; u += 1 / 128.) {
        XYZ const pnt = pointAt(*spline, u, true);
        // An approximation has to keep the parameter even where the exact rational form doesn't.
        if (!isExact || c.sameParameter) {
          ASSERT_TRUE(isNear(pnt, pointAt(*curve, u, true), eps)) << c.what << " at " << u;
          continue;
        }
        double dist;
        bool within;
        // The point is projected onto the curve as bounded, and within makes sure that the spline
        // doesn't run on past the ends of the arc.
        ASSERT_EQ(curve->projectPoint(pnt.data(), nullptr, nullptr, false, &dist, &within, true), ErrNone) << c.what;
        ASSERT_TRUE(dist <= eps && within) << c.what << " at " << u << ": " << dist;
      }
      EXPECT_TRUE(isNear(spline->getEndXYZ(0), curve->getEndXYZ(0), eps)) << c.what;
      EXPECT_TRUE(isNear(spline->getEndXYZ(1), curve->getEndXYZ(1), eps)) << c.what;
    }
  }
}

TEST_F(SplineTest, WhatCannotBeConvertedIsReported) {
  // The arc is never bounded, which is why it is refused.
  GArc const circle(origin, zAxis, xAxis, 1, -1);
  // The Hermite spline is gone after this statement, so the result has to stand on its own when it
  // is used below.
  Owner<GNurbSpline> const spline = convertCurveToGNurbSpline(Owner<GCurve>(makeHermite(0, 1)).get(), false);
  struct {
    GCurve const* curve;
    char const* reports;
  } const cases[] = {
      {nullptr, "8 GNodes/GNurbSpline: Incoming GCurve is nullptr in convertCurveToGNurbSpline.\n"},
      {&circle,
       "8 GNodes/GNurbSpline: Invalid or unbounded GArc.\n"
       "8 GNodes/GNurbSpline: Could not convert the GArc to GNurbSpline.\n"},
      {spline.get(),
       "8 GNodes/GNurbSpline: Error - convertCurveToGNurbSpline does not take GNurbSpline curve as "
       "input\n"},
  };
  for (auto const& c : cases) {
    EXPECT_FALSE(convertCurveToGNurbSpline(c.curve, false));
    EXPECT_EQ(host.takeReports(), c.reports);
  }
}

// Two points make a line with knots of degree 1, and five a cubic with 5 + 3 + 1 = 9 knots, of
// which one is inside. Chords of 4 count as 2 by their square root, twice as much as chords of 1
// by length, so the knots 1 and 2 become 2 and 4.
TEST_F(SplineTest, KnotsFollowTheControlPolygon) {
  struct {
    std::vector<double> x;
    KnotSequenceType type;
    Arr<double> knots;
  } const cases[] = {
      {{0, 3}, KnotsByChordLength, {0, 0, 3, 3}},
      {{0, 1, 2, 3, 4}, KnotsByChordLength, {0, 0, 0, 0, 1, 2, 2, 2, 2}},
      {{0, 1, 2, 3, 4}, KnotsUniform, {0, 0, 0, 0, 2, 4, 4, 4, 4}},
      {{0, 4, 8, 12, 16}, KnotsBySqrtChordLength, {0, 0, 0, 0, 2, 4, 4, 4, 4}},
  };
  Arr<double[3]> points;
  for (auto const& c : cases) {
    points.clear();
    for (double x : c.x) (*points.extend(1))[0] = x;
    Arr<double> ones;
    // Equal weights cancel out, so the spline must come out as not rational although weights were
    // given.
    for (int i = 0; i < points.size(); ++i) ones.append(1.0);
    Owner<GNurbSpline> const spline = createSplineFromCtrlPnts(points, ones, c.type, 7);
    ASSERT_TRUE(spline);
    EXPECT_TRUE(spline->getKnots() == c.knots && !spline->isRational() && spline->getTag() == 7);
    EXPECT_EQ(spline->getEndParam(1), c.knots.back());
  }
  // The value 3 is none of the known knot sequences. The weights are empty here, which by itself
  // is allowed.
  EXPECT_FALSE(createSplineFromCtrlPnts(points, {}, KnotSequenceType(3), 7));
  points.clear();
  points.resize(2);  // the same point twice
  EXPECT_FALSE(createSplineFromCtrlPnts(points, {}, KnotsUniform, 7));
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GNurbSpline: Unrecognized KnotSequenceType argument.\n"
            "5 GNodes/GNurbSpline: Bad input to createSplineFromCtrlPnts.\n");
}

TEST_F(SplineTest, NurbsBecomeHermiteSplinesAgain) {
  auto const convert = [](GNurbSpline const* spline) {
    return Owner<GHermiteSpline>(convertGNurbSplineToHermiteSpline(spline));
  };
  Owner<GCurve> const curve(makeHermite(0.2, 0.7));
  Owner<GNurbSpline> const nurbs = convertCurveToGNurbSpline(curve.get(), false);
  Owner<GHermiteSpline> const back = convert(nurbs.get());
  ASSERT_TRUE(back);
  // The trimmed curve was converted whole and then bounded, so the way back finds the nine nodes
  // again, not just those between 0.2 and 0.7.
  EXPECT_EQ(back->getNumParams(), 9);
  for (double u = 0; u <= 1; u += 0.01) EXPECT_TRUE(isNear(pointAt(*back, u, true), pointAt(*curve, u, true), 1e-11));

  Arr<double[3]> points;
  for (int i = 0; i < 5; ++i) (*points.extend(1))[i % 3] = i;
  auto const make = [&](int degree, Arr<double> const& knots) {
    return Owner<GNurbSpline>(new GNurbSpline(points, {}, knots, degree, false, false, -1));
  };
  // A parabola is also a cubic, so these pieces must survive the way to a Hermite spline and back
  // unchanged, with their parameters. Five points of degree 2 need 5 + 2 + 1 = 8 knots.
  Owner<GNurbSpline> const parabolas = make(2, {0, 0, 0, 1, 2, 3, 3, 3});
  Owner<GNurbSpline> const cubics = convertCurveToGNurbSpline(convert(parabolas.get()).get(), false);
  ASSERT_TRUE(cubics);
  for (double t = 0; t <= 3; t += 0.1) EXPECT_TRUE(isNear(pointAt(*cubics, t), pointAt(*parabolas, t), 1e-11));
  // A double knot in degree 2 leaves only the position continuous, while a Hermite spline has a
  // single tangent at each node.
  EXPECT_FALSE(convert(make(2, {0, 0, 0, 1, 1, 3, 3, 3}).get()));  // corners
  EXPECT_FALSE(convert(make(1, {0, 0, 1, 2, 3, 4, 4}).get()));
  EXPECT_FALSE(convert(make(4, {0, 0, 0, 0, 0, 1, 1, 1, 1, 1}).get()));  // no cubic
  EXPECT_FALSE(convert(nullptr));
  // Just one of the four refusals leaves a report.
  EXPECT_EQ(host.takeReports(), "5 GNodes/GHermiteSpline: Invalid input for convertGNurbSplineToHermiteSpline.\n");
}

// Conics

TEST_F(SplineTest, ConicsAreExact) {
  // The middle weight of a circular piece is the cosine of half its angle, so s belongs to a
  // quarter turn. From 30 to 180 degrees there are two pieces of 75 degrees, with the cosine of
  // 37.5 degrees, which is pi / 4.8.
  double const s = std::sqrt(0.5), r3 = std::sqrt(3) / 2;
  struct {
    char const* what;
    // The factors of x^2, x y, y^2, x, y and 1, in this order; the curve is where the sum is zero.
    double c[6];
    XYZ start, end;
    CONIC_TYPE type;
    // A weight of 0 in the list is not compared, only its control point counted.
    std::vector<double> weights;  // empty: no spline
    char const* reports;
  } const cases[] = {
      {"circle", {1, 0, 1, 0, 0, -1}, {1, 0, 0}, {1, 0, 0}, CONIC_ELLIPSE, {1, s, 1, s, 1, s, 1, s, 1}, ""},
      {"end just after the start",
       {1, 0, 1, 0, 0, -1},
       {1, 0, 0},
       {1, 5e-10, 0},
       CONIC_UNDEFINED,
       {1, s, 1, s, 1, s, 1, s, 1},
       ""},
      {"half a turn on",
       {1, 0, 1, 0, 0, -1},
       {-1, 1e-10, 0},
       {-1, -1e-10, 0},
       CONIC_UNDEFINED,
       {1, s, 1, s, 1, s, 1, s, 1},
       ""},
      {"quarter", {2, 0, 2, 0, 0, -2}, {1, 0, 4}, {0, 1, 4}, CONIC_UNDEFINED, {1, s, 1}, ""},
      {"30 to 180 degrees",
       {1, 0, 1, 0, 0, -1},
       {r3, 0.5, 0},
       {-1, 0, 0},
       CONIC_UNDEFINED,
       {1, std::cos(pi / 4.8), 1, std::cos(pi / 4.8), 1},
       ""},
      // x^2 + x y + y^2 - 3 x = 0: centre (2, -1)
      {"slanted ellipse", {1, 1, 1, -3, 0, 0}, {0, 0, 0}, {3, 0, 0}, CONIC_UNDEFINED, {1, 0, 1, 0, 1, 0, 1}, ""},
      {"hyperbola", {0, 1, 0, 0, 0, -1}, {4, 0.25, 2}, {0.5, 2, 2}, CONIC_UNDEFINED, {1, 0, 1}, ""},
      {"both branches", {0, 1, 0, 0, 0, -1}, {4, 0.25, 0}, {-1, -1, 0}, CONIC_UNDEFINED, {}, ""},
      {"beside a hyperbola",
       {1, 0, -1, 0, 0, -1},
       {0, 1, 0},
       {1, 0, 0},
       CONIC_UNDEFINED,
       {},
       "8 GNodes/GNurbSpline: Division by zero in findOtherConicParameters.\n"},
      {"parabola", {1, 0, 0, 0, -1, 0}, {-1, 1, 0}, {2, 4, 0}, CONIC_UNDEFINED, {1, 1, 1}, ""},
      {"slanted parabola", {1, -2, 1, -1, -1, 0}, {0, 0, 0}, {0, 1, 0}, CONIC_UNDEFINED, {1, 1, 1}, ""},
      {"no length",
       {1, 0, 0, 0, -1, 0},
       {2, 4, 0},
       {2, 4, 0},
       CONIC_PARABOLA,
       {},
       "8 GNodes/GNurbSpline: Division by zero in convertConicToNurbSpline.\n"},
      {"large ellipse, small numbers",
       {1e-9, 0, 4e-9, 0, 0, -1e-3},
       {1e3, 0, 0},
       {0, 500, 0},
       CONIC_UNDEFINED,
       {1, s, 1},
       ""},
      {"parabola, large numbers",
       {9e6, 24e6, 16e6, 4e6, -3e6, 0},
       {0, 0, 0},
       {-3.4, 3.8, 0},
       CONIC_UNDEFINED,
       {1, 1, 1},
       ""},
      {"imaginary", {1, 0, 1, 0, 0, 1}, {1, 0, 0}, {0, 1, 0}, CONIC_UNDEFINED, {}, ""},
      {"two lines", {1, 0, -1, 0, 0, 0}, {1, 1, 0}, {2, 2, 0}, CONIC_UNDEFINED, {}, ""},
  };
  for (auto const& c : cases) {
    Owner<GNurbSpline> const spline = convertConicToNurbSpline(c.c, c.start.data(), c.end.data(), c.type);
    // Reports are taken before anything can end the test or skip the case, and also where a spline
    // is expected, so an unexpected one shows.
    EXPECT_EQ(host.takeReports(), c.reports) << c.what;
    ASSERT_EQ(bool(spline), !c.weights.empty()) << c.what;
    if (!spline) continue;
    // A multiple of the equation describes the same curve, so the value is divided by the largest
    // quadratic factor, which ranges from 4e-9 to 24e6 in these cases.
    double const scale = std::max({std::abs(c.c[0]), std::abs(c.c[1]), std::abs(c.c[2])});
    Arr<WPoint> const& ctrlPnts = spline->getCtrlPoints();
    ASSERT_EQ(ctrlPnts.size(), int(c.weights.size())) << c.what;
    for (int i = 0; i < ctrlPnts.size(); ++i)
      EXPECT_TRUE(c.weights[i] == 0 || std::abs(ctrlPnts[i].m_w - c.weights[i]) < 1e-9) << c.what;
    // Ends only 5e-10 apart count as the same point and give the whole ellipse with nine control
    // points, not a tiny arc. The end may therefore miss the given one by that much, hence the
    // 1e-9 below.
    EXPECT_EQ(spline->isClosed(), c.weights.size() == 9) << c.what;
    EXPECT_TRUE(isNear(spline->getEndXYZ(0), c.start) && isNear(spline->getEndXYZ(1), c.end, 1e-9)) << c.what;
    for (double t = 0; t <= 1; t += 1 / 64.) {
      XYZ const p = pointAt(*spline, t);
      double const value = p.x * (c.c[0] * p.x + c.c[1] * p.y + c.c[3]) + p.y * (c.c[2] * p.y + c.c[4]) + c.c[5];
      // The terms grow with the square of the coordinates, and so does their rounding error.
      EXPECT_NEAR(value / scale, 0, 1e-12 * (1 + p.dot(p))) << c.what << " at " << t;
      // The conic is given in x and y only; z comes unchanged from the start point.
      EXPECT_EQ(p.z, c.start.z);
    }
  }
  EXPECT_FALSE(convertConicToNurbSpline(nullptr, origin, origin, CONIC_ELLIPSE));
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNurbSpline: Invalid input for convertConicToNurbSpline.\n");
}

TEST_F(SplineTest, QuadraticFunctionsKeepTheirParameter) {
  // Row k of c holds the factors of t^k for the three coordinates, and the weights likewise for
  // the divisor: w gives -3 - t^2, which is negative throughout but never zero.
  double c[3][3] = {{1, 0, 2}, {3, 1, 0}, {0, 1, -1}}, w[3] = {-3, 0, -1}, crossing[3] = {0, 1, 0}, none[3] = {0, 0, 0};
  // The divisor 1 + t^2 stays positive, yet as a single quadratic piece from -1 to 2 its middle
  // weight would be 1 + (-1) * 2 = -1.
  double dips[3] = {1, 0, 1};  // between the ends, so that the curve is more than half an ellipse
  Owner<GNurbSpline> spline;
  for (double* weights : {static_cast<double*>(nullptr), w, dips}) {
    ASSERT_EQ(constructRationalQuadraticSplineCurve(c, weights, -1, 2, &spline), ErrNone);
    EXPECT_EQ(spline->isRational(), weights != nullptr);
    for (double t = -1; t <= 2; t += 0.125) {
      // The factor of t is left out because it is zero in both sets of weights; a set with a
      // linear term would need it here.
      double const divisor = weights ? weights[0] + t * t * weights[2] : 1;
      EXPECT_TRUE(isNear(pointAt(*spline, t), (1 / divisor) * XYZ(1 + 3 * t, t + t * t, 2 - t * t), 1e-13)) << t;
    }
  }
  EXPECT_EQ(constructRationalQuadraticSplineCurve(c, none, 0, 1, &spline), ErrInvalidInput);
  // The spline of the last successful call must be gone after a refusal, so a caller can't take it
  // for the result.
  EXPECT_FALSE(spline);
  EXPECT_EQ(constructRationalQuadraticSplineCurve(c, nullptr, 1, 1, &spline), ErrInvalidInput);
  // The divisor is t, zero at the start of the range, while the numerator there is (1, 0, 2), so
  // the curve runs off to infinity.
  EXPECT_EQ(constructRationalQuadraticSplineCurve(c, crossing, 0, 1, &spline), ErrFailed);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GNurbSpline: Zero weight with non-zero control point.\n");
}

}
