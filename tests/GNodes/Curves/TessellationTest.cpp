/*
 * Tests how curves become polylines: how many points a tolerance demands, where the points lie,
 * and what is answered or reported when the input can't be met. A count mostly follows from the
 * sagitta rule, by which a span h of a curve with second derivative M strays by at most M h^2 / 8
 * from its chord. The tests first go through the curve classes, with arcs and ellipses as known
 * shapes and TwistedCubic for the general code of the base class. The later ones call the free
 * functions for counts, integrals, line meetings, chains and splines directly. Reports pile up in
 * the host until they are taken, so a test takes them right after the calls that cause them.
 */
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Curves/TessellationTols.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "tests/GNodes/Curves/CurveTest.h"
#include <cmath>
#include <memory>
#include <numbers>

namespace {

using std::numbers::pi;

// The farthest that the curve strays from the polyline of equally spaced points, measured at 20 places of each span
double chordalError(GCurve const& curve, Arr<double[3]> const& pnts) {
  double ends[2], worst = 0;
  curve.getGeomParamRange(ends);
  int const spans = pnts.size() - 1;
  for (int i = 0; i < spans; ++i) {
    XYZ const chord = XYZ(pnts[i + 1]) - XYZ(pnts[i]);
    for (int j = 1; j < 20; ++j) {
      // Holds only for points equally spaced in the parameter: span i covers the i-th of the equal
      // parts of the range. The span's own ends are left out, since they lie on the polyline.
      XYZ const p = pointAt(curve, ends[0] + (i + j / 20.) * (ends[1] - ends[0]) / spans);
      worst = std::max(worst, linePntDist(pnts[i], chord.data(), p.data()));
    }
  }
  return worst;
}

TEST_F(CurveTest, TheToleranceIsKeptAndNotWasted) {
  double const origin[3] = {0, 0, 0}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0};
  TwistedCubic cubic;
  cubic.boundCurve(0, 2);
  GArc circle = makeArc(100, 0, 1);
  // Without bounds the arc is a full circle, so this also covers a closed polyline.
  circle.unBoundCurve();
  std::unique_ptr<GCurve> const curves[] = {std::make_unique<GArc>(makeArc(0.5, 1, 2)),
                                            std::make_unique<GArc>(makeArc(30, 0, 3)), std::make_unique<GArc>(circle),
                                            std::make_unique<GEllipse>(origin, 50, 2, x, y, 0, 5),
                                            std::make_unique<TwistedCubic>(cubic)};
  for (auto const& curve : curves) {
    for (double tol : {0.1, 0.005, 1e-5}) {
      Arr<double[3]> pnts;
      // The scale is the reciprocal of the tolerance.
      curve->evaluateTessPnts(1 / tol, &pnts, nullptr);
      double const error = chordalError(*curve, pnts);
      EXPECT_LE(error, tol * (1 + 1e-9)) << curve->debugGetClassName();
      // The error falls with the square of the number of spans. With few spans rounding up to a
      // whole number wastes much of the tolerance; from 50 on one span more changes the error by
      // about 4 percent at most, and a lower limit makes sense.
      if (pnts.size() > 50) {
        // its bound isn't tight
        EXPECT_GE(error, tol * (curve->curveType() == CurveType_NurbsCurve ? 0.1 : 0.9)) << curve->debugGetClassName();
      }
    }
  }
}

TEST_F(CurveTest, TolerancesThatAreTooSmallAreRaised) {
  // A tolerance of 0 is raised to 1e-9 with a report, while negative vertex and angle tolerances
  // switch these criteria off silently and read as 1e30.
  TessellationTols const tols(0, -1, -1);
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GCurve: Don't you think a tessellation tolerance of 0.000000e+00 is just a tad small, son?\n");
  EXPECT_TRUE(tols.getTessTol() == 1e-9 && !tols.useVertexTol() && tols.getVertexTol() == 1e30 && !tols.useAngleTol() &&
              tols.getAngleTol() == 1e30);
  TessellationTols const standard{TessEpsCntrl()};
  EXPECT_TRUE(standard.getTessTol() == 0.005233832795 && standard.useVertexTol() && !standard.useAngleTol());
  EXPECT_EQ(standard.getVertexTol(), 0.005233832795 / 10);
}

TEST_F(CurveTest, CountsFollowToleranceAngleAndCaps) {
  GArc const half = makeArc(1, 0, gfx::halfTurn);
  // n starts at -1, which no valid count equals, so a call that leaves it unset is noticed.
  auto const count = [](GCurve const& curve, TessellationTols const& tols, bool avoidOdd = false) {
    int n = -1;
    EXPECT_EQ(curve.getNumTessPnts(tols, &n, nullptr, avoidOdd), ErrNone);
    return n;
  };
  // A tolerance of 1 on radius 1 allows spans up to the root of 8, about 2.83. The half circle of
  // 3.14 needs two of them, thus 3 points.
  EXPECT_EQ(count(half, TessellationTols(1)), 3);
  // The angle is now the stricter limit: pi in steps of pi / 4 makes 4 spans and 5 points, and
  // avoiding odd counts adds one more.
  EXPECT_EQ(count(half, TessellationTols(1, 0, pi / 4)), 5);
  EXPECT_EQ(count(half, TessellationTols(1, 0, pi / 4), true), 6);
  // the cubic interpolation needs more
  EXPECT_GT(count(half, TessellationTols(1e-3, 1e-8)), count(half, TessellationTols(1e-3)));
  double const ends[2][3] = {{0, 0, 0}, {1e6, 0, 0}};
  // A line needs no points between its ends, however long it is and however small the tolerances.
  EXPECT_EQ(count(GLine(ends, -1), TessellationTols(1e-8, 1e-8, 1e-8)), 2);
  EXPECT_EQ(host.takeReports(), "");

  // An arc of the size of the Earth to a thousandth of a foot is beyond 65,536 points; its polyline answers instead.
  EXPECT_EQ(count(makeArc(2e7, 0, 6), TessellationTols(1e-3)), 1000);
  EXPECT_EQ(host.takeReports(),
            "5 GraphUtil/GCurveUtil: Suspiciously large number of tessellation points; should be investigated.\n"
            "5 GraphUtil/GCurveUtil: Suspiciously large number of tessellation points; should be investigated.\n"
            "8 GNodes/GCurve: GCurve::getNumTessPnts: very suspcious curve; using a hard-coded number of tessellation "
            "points. Please "
            "file a bug report.\n");
  // An angle of 1e-8 would ask for some 314 million spans; the count stops at 2^24.
  EXPECT_EQ(count(half, TessellationTols(1, 0, 1e-8)), 16777216);
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GCurve: Reducing number of tessellation points to avoid array overflow; tessellation may be "
            "inaccurate.\n");

  EXPECT_EQ(half.getNumTessPnts(TessellationTols(1), nullptr, nullptr, false), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Invalid input for GCurve::getNumTessPnts.\n");
}

// Pieces of a curve are drawn with the points that the whole curve has, plus the ends of the
// piece. Otherwise a piece wouldn't lie on the polyline of the whole.
TEST_F(CurveTest, PiecesJoinTheWholePolyline) {
  Arr<double[3]> whole, piece;
  GArc const quarter = makeArc(1, 0, 1);
  for (double tol = 1e-2; tol > 1e-6; tol *= 0.9) {  // many counts, also those whose reciprocal rounds the wrong way
    quarter.evaluateTessPnts(1 / tol, &whole, nullptr);
    int const spans = whole.size() - 1;
    double const all[2] = {0, 1};
    quarter.evaluateTessPnts(1 / tol, &piece, all);
    ASSERT_EQ(piece.size(), whole.size());
    for (int i = 0; i <= spans; ++i) ASSERT_TRUE(isNear(XYZ(piece[i]), XYZ(whole[i]), 1e-14));

    // inner starts between two points of the whole polyline, as a rule, and onPoints starts and
    // ends on such points.
    double const inner[2] = {0.31, 2. / spans + 0.31}, onPoints[2] = {1. / spans, 3. / spans};
    quarter.evaluateTessPnts(1 / tol, &piece, inner);
    // The first whole point after 0.31. With 4 spans 0.31 * 4 is 1.24, so it is point 2, at 0.5.
    int const first = int(0.31 * spans) + 1;
    ASSERT_TRUE(isNear(XYZ(piece[0]), pointAt(quarter, 0.31)));
    ASSERT_TRUE(isNear(XYZ(piece[1]), XYZ(whole[first]), 1e-14));
    // With fewer than 3 spans the end of onPoints would lie past the end of the arc.
    if (spans < 3) continue;
    quarter.evaluateTessPnts(1 / tol, &piece, onPoints);
    // Points 1, 2 and 3 of the whole. A rounding error in 1 / spans could otherwise add an end
    // right beside a point that is already there.
    ASSERT_EQ(piece.size(), 3);  // and no point twice
  }
}

TEST_F(CurveTest, DrawingNeverStaysWithoutPoints) {
  Arr<double[3]> pnts;
  GArc circle = makeArc(1, 0, 1);
  circle.unBoundCurve();
  double const range[2] = {0, 0.5};
  // A part of a curve without bounds is refused and leaves no points, unlike the whole circle
  // below.
  circle.evaluateTessPnts(100, &pnts, range);
  EXPECT_TRUE(pnts.empty());
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Unbound unexpected.\n");
  circle.evaluateTessPnts(0, &pnts, nullptr);
  // The largest span is again about 2.83, so 6.28 takes 3 spans; the fourth point closes the
  // circle on the first.
  EXPECT_EQ(pnts.size(), 4);  // as for a tolerance of 1
  // Only the first 80 characters are compared; what follows them isn't fixed by this test.
  EXPECT_EQ(host.takeReports().substr(0, 80),
            "8 GNodes/GCurve: Invalid value of localToPageScale in GCurve::evaluateTessPnts; ");
  EXPECT_TRUE(isNear(XYZ(pnts[0]), XYZ(pnts[3])));
}

// What the base class answers for a kind that knows only its derivatives

TEST_F(CurveTest, SpansAndBoxesComeFromThePolyline) {
  TwistedCubic cubic;
  int dim;
  XYZ low, high;
  EXPECT_EQ(cubic.findAffineSpan(&dim, nullptr, nullptr), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GCurve: GCurve::findAffineSpan called on an unbounded curve.\n");
  cubic.boundCurve(0, 2);
  AffineSpan span;
  EXPECT_EQ(cubic.findAffineSpan(span), ErrNone);
  EXPECT_EQ(span.dimension, 3);
  EXPECT_TRUE(cubic.computeSegmentBBox(0, 2, low.data(), high.data()));
  // The box must contain the curve from (0, 0, 0) to (2, 4, 8), so it may be too large but not too
  // small.
  EXPECT_TRUE(low.x <= 0 && low.z <= 0 && high.x >= 2 && high.y >= 4 && high.z >= 8);
  EXPECT_TRUE(isNear(low, {}, 0.02) && isNear(high, {2, 4, 8}, 0.02));
  // A range may run backward by less than about 1e-9, as rounding does. Beyond that the call fails
  // and leaves an inverted box, with -1e30 as its upper limit.
  EXPECT_TRUE(cubic.computeSegmentBBox(1, 1 - 5e-10, low.data(), high.data()));
  EXPECT_FALSE(cubic.computeSegmentBBox(1, 1 - 2e-9, low.data(), high.data()));
  EXPECT_EQ(high.x, -1e30);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GCurve: Invalid input for GCurve::computeSegmentBBox.\n");

  GArc arc = makeArc(1, 0, 1, {0, 0, 2});  // the same for a flat curve: its height stays exact
  EXPECT_EQ(arc.GCurve::findAffineSpan(&dim, nullptr, nullptr), ErrNone);
  EXPECT_EQ(dim, 2);
  // The range may exceed the bounds of the arc, here 0 to 1. The box is widened within the plane,
  // which shows in low.y below 0, but not across it.
  EXPECT_TRUE(arc.GCurve::computeSegmentBBox(0, pi, low.data(), high.data()));
  EXPECT_TRUE(low.z == 2 && high.z == 2 && high.y >= 1 && high.y < 1.01 && low.y < 0);

  Arr<EquidimensionalCurveSegment> segments;
  EXPECT_EQ(cubic.findEquidimensionalPartition(TessEpsCntrl(), segments, nullptr, false, false), ErrFailed);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GCurve: GCurve::findEquidimensionalPartition is unimplemented.\n");
}

TEST_F(CurveTest, ClosureGoesByTheEnds) {
  TessEpsCntrl const eps;
  double const gap = eps.getVertexEps();
  bool closed, cyclic;
  // On radius 1 a small angle left open is as long as the gap between the ends, so the two cases
  // lie just inside and just outside the tolerance. Only closed depends on it; cyclic stays true
  // for both.
  struct {
    double gap;
    bool closed;
  } const cases[] = {{0.9 * gap, true}, {1.1 * gap, false}};
  for (auto const& c : cases) {
    EXPECT_EQ(makeArc(1, 0, 2 * pi - c.gap).computeCurveClosure(eps, &closed, &cyclic), ErrNone);
    EXPECT_TRUE(closed == c.closed && cyclic);
  }
  // An arc without bounds is a full circle, so it is closed although it has no ends to compare.
  EXPECT_EQ(GArc().computeCurveClosure(eps, &closed), ErrNone);
  EXPECT_TRUE(closed);
  EXPECT_EQ(GLine().computeCurveClosure(eps, &closed, &cyclic), ErrNone);
  EXPECT_TRUE(!closed && !cyclic);
  EXPECT_EQ(GLine().computeCurveClosure(eps, nullptr, &cyclic), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Invalid input for GCurve::computeCurveClosure.\n");
}

// The utilities

TEST_F(CurveTest, PointCountsFromDerivativeBounds) {
  int n;
  bool clamped;
  // A tolerance of 0.125 with a bound of 1 gives spans of length 1, so a length of 10 takes 11
  // points. Length 65535 meets the cap of 65536 exactly and isn't clamped; one more is. A
  // tolerance of 0 is fine only when the bound is 0 as well.
  struct {
    double tol, bound, length;
    int count;
    Err err;
    bool clamped;
  } const cases[] = {
      // clang-format off
    {1, 1, 0, 2, ErrNone, false},                    {0, 0, 1, 2, ErrNone, false},
    {0.125, 1, 10, 11, ErrNone, false},              {0.125, 1, 65535, 65536, ErrNone, false},
    {0.125, 1, 65536, 65536, ErrNone, true},         {0.125, 1, 1e12, 65536, ErrNone, true},
    {0, 1, 1, 2, ErrFailed, false},                  {1, -5e-10, 1, 2, ErrInvalidInput, false},
    {NAN, 1, 1, 2, ErrInvalidInput, false},
      // clang-format on
  };
  for (auto const& c : cases) {
    EXPECT_EQ(getNumTessPntsFromDeriv2Bnd(c.tol, c.bound, c.length, &n, &clamped), c.err) << c.length;
    EXPECT_TRUE(n == c.count && clamped == c.clamped) << c.length << ": " << n;
    // A clamped count is still a success but is reported, as errors are.
    EXPECT_EQ(host.takeReports().empty(), c.err == ErrNone && !c.clamped);
  }
  // 384 * tol = bound * h^4
  EXPECT_EQ(getNumTessPntsFromDeriv2And4Bnds(1, 1 / 384., -5e-10, 1, 10, &n), ErrNone);
  EXPECT_EQ(n, 11);
  // Here the second derivative decides: it allows spans of length 1, while the fourth would allow
  // 10.
  EXPECT_EQ(getNumTessPntsFromDeriv2And4Bnds(0.125, 1 / 384., 1, 1e-4, 10, &n), ErrNone);
  EXPECT_EQ(n, 11);
  // A negative cubic tolerance switches that criterion off, and 1000 for the other one leaves a
  // single span.
  EXPECT_EQ(getNumTessPntsFromDeriv2And4Bnds(1000, -1, 1, 1, 10, &n), ErrNone);
  EXPECT_EQ(n, 2);
  EXPECT_EQ(getNumTessPntsFromDeriv2And4Bnds(1, 0, 0, 1, 1, &n), ErrFailed);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/GCurveUtil: Cannot achieve curve cubic interpolation tolerance.\n");
}

TEST_F(CurveTest, SampledBoundIsSharper) {
  TwistedCubic cubic;
  double bound;
  EXPECT_EQ(getSecondDerivBoundForCurve(&cubic, 0.01, true, &bound), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/GCurveUtil: Invalid input for getSecondDerivBoundForCurve.\n");
  cubic.boundCurve(0, 2);
  EXPECT_EQ(getSecondDerivBoundForCurve(&cubic, 0.01, false, &bound), ErrNone);
  EXPECT_EQ(bound, cubic.getDerivBound(2));
  EXPECT_EQ(getSecondDerivBoundForCurve(&cubic, 0.01, true, &bound), ErrNone);
  // Sampling has to bring the bound below half of what the class states, or the flag would gain
  // nothing.
  EXPECT_TRUE(bound > 1 && bound < 0.5 * cubic.getDerivBound(2)) << bound;
}

TEST_F(CurveTest, TessellationHasTheParametersOfItsPoints) {
  GArc const arc = makeArc(1, 0, 1);
  Arr<double> params;
  Arr<double[3]> pnts;
  double const range[2] = {0, 0.5}, reversed[2] = {0.5, 0};
  EXPECT_EQ(tessellateCurve(&arc, TessellationTols(1e-4), &params, &pnts, range, false), ErrNone);
  EXPECT_TRUE(params[0] == 0 && std::abs(params.back() - 0.5) < 1e-15 && params.size() == pnts.size());
  for (int i = 0; i < pnts.size(); ++i) EXPECT_TRUE(isNear(XYZ(pnts[i]), pointAt(arc, params[i])));
  // The arrays still hold the points of the first call, so being empty now proves that a failure
  // clears them.
  EXPECT_EQ(tessellateCurve(&arc, TessellationTols(1), &params, &pnts, reversed, false), ErrFailed);
  EXPECT_TRUE(params.empty() && pnts.empty());
  EXPECT_EQ(tessellateCurve(&arc, TessellationTols(1), nullptr, nullptr, nullptr, false), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(),
            "5 GraphUtil/GCurveUtil: Invalid input to getNumTessPntsFromDeriv2Bnd.\n"
            "5 GraphUtil/GCurveUtil: Invalid input for tessellateCurve\n");
  double const ends[2][3] = {{0, 0, 0}, {1, 1, 0}};
  GLine const line(ends, -1);
  // A line takes a path of its own for the same reversed range, and so it gives another report
  // than the arc.
  EXPECT_EQ(tessellateCurve(&line, TessellationTols(1), nullptr, &pnts, reversed, false), ErrFailed);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/GCurveUtil: Corruption in tessellateCurve\n");

  double area;
  // Along y = x from 0 to 1 the values fit minus the integral of y dx for a last argument of 0 and
  // the integral of x dy for 1.
  EXPECT_EQ(integrateCurve(&line, TessellationTols(1), &area, 0, 1, 0), ErrNone);
  EXPECT_NEAR(area, -0.5, 1e-15);
  EXPECT_EQ(integrateCurve(&line, TessellationTols(1), &area, 0, 1, 1), ErrNone);
  EXPECT_NEAR(area, 0.5, 1e-15);
  GArc circle = makeArc(2, 0, 1, {5, 5, 5});
  circle.unBoundCurve();
  // For a closed curve the position cancels out, so the center at (5, 5, 5) doesn't matter and the
  // area of radius 2 remains, 4 pi.
  EXPECT_EQ(integrateCurve(&circle, TessellationTols(1e-7), &area, 0, 1, 3), ErrNone);
  EXPECT_NEAR(area, 4 * pi, 1e-5);
  // 3 isn't the index of a coordinate.
  EXPECT_EQ(integrateCurve(&circle, TessellationTols(1), &area, 0, 3, 0), ErrFailed);
}

TEST_F(CurveTest, LinesMeet) {
  double const o[3] = {0, 0, 0}, x[3] = {1, 0, 0}, p[3] = {0, 1, 1}, y[3] = {0, 1, 0};
  GLine const line1(false, o, x, -1), line2(false, p, y, -1), line3(false, p, x, -1);
  double t1, t2, dist = 0;
  XYZ middle;
  EXPECT_EQ(lineXline(&line1, &line2, &t1, &t2, &dist, middle.data()), ErrNone);
  // The lines pass each other at (0, 0, 0) and (0, 0, 1), and the second gets there one step back
  // from its origin.
  EXPECT_TRUE(t1 == 0 && t2 == -1 && dist == 1 && middle == XYZ(0, 0, 0.5));
  EXPECT_EQ(lineXline(&line1, &line3, &t1, &t2, &dist, middle.data()), ErrParallel);
  // Parallel lines have no single nearest pair, so t2 still holds the -1 of the previous call,
  // while the distance is computed.
  EXPECT_TRUE(t2 == -1 && std::abs(dist - std::sqrt(2)) < 1e-15);
}

TEST_F(CurveTest, ChainsTellWhichWayEachCurveRuns) {
  double const square[5][3] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 0}};
  // b and d run against the order of the corners, so a chain through b has to turn it around: a
  // ends at corner 1, where b ends too.
  GLine const a(true, square[0], square[1], -1), b(true, square[2], square[1], -1), c(true, square[2], square[3], -1),
      d(true, square[3], square[1], -1);
  // The halves touch at both ends, so either direction would connect them; running forward is
  // preferred.
  GArc const upper = makeArc(1, 0, pi), lower = makeArc(1, pi, 2 * pi), unbound;
  struct {
    Arr<GCurve const*> curves;
    Err err;
    Arr<bool> forward;
  } const cases[] = {
      {{&a}, ErrNone, {true}},
      {{&a, &b, &c}, ErrNone, {true, false, true}},
      {{&b, &a}, ErrNone, {true, false}},
      {{&upper, &lower}, ErrNone, {true, true}},
      {{}, ErrInvalidInput, {}},
      {{&a, &c}, ErrInvalidInput, {}},
      {{&a, nullptr}, ErrInvalidInput, {}},
      {{&a, &unbound}, ErrInvalidInput, {}},
      {{&a, &b, &d}, ErrInvalidInput, {}},  // the third comes back to where the first two meet
      {{&upper, &lower, &a}, ErrInvalidInput, {}},
  };
  for (auto const& test : cases) {
    Arr<bool> forward;
    EXPECT_EQ(determineCurveOrientationsForPolycurve(test.curves, TessEpsCntrl(), forward), test.err);
    // The directions are compared only on success; after a refusal their content isn't specified
    // here.
    if (!test.err) { EXPECT_TRUE(forward == test.forward); }
    EXPECT_EQ(host.takeReports().empty(), test.err == ErrNone);
  }
}

TEST_F(CurveTest, SplineServices) {
  TessEpsCntrl const eps;
  TwistedCubic cubic;
  AffineSpan span;
  double const p[3] = {0, 0, 0};
  // The span needs a first point before extensions can be added, which the refusal after clear()
  // shows.
  span.addPointToSpan(1e-3, p);
  cubic.boundCurve(0, 2);
  EXPECT_EQ(addExtensionsToAffineSpan(&cubic, &eps, &span), ErrNone);
  EXPECT_EQ(span.dimension, 0);  // nothing lies beyond the natural ends
  cubic.boundCurve(-1, 2);
  // From -1 there is a part before the natural start, so the spline itself is needed. The test
  // curve claims a spline's type without being one, and the downcast fails.
  EXPECT_EQ(addExtensionsToAffineSpan(&cubic, &eps, &span), ErrFailed);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/GCurveUtil: Inconsistency between curveType() and downcast().\n");
  span.clear();
  EXPECT_EQ(addExtensionsToAffineSpan(&cubic, &eps, &span), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/GCurveUtil: Invalid input for addExtensionsToAffineSpan.\n");

  GLine line;
  EXPECT_EQ(convertSplineToLine(&cubic, line), ErrNotAvailable);
  EXPECT_EQ(convertSplineToLine(&line, line), ErrNotAvailable);

  double const d1[3] = {1, 0, 0}, d2[3] = {0, 2, 0}, d3[3] = {5, 5, 6};
  double torsion;
  // The product of d1 and d2 is (0, 0, 2). Its product with d3 is 12, and divided by its squared
  // length 4 that makes 3.
  EXPECT_EQ(computeTorsionFromDerivs(d1, d2, d3, &torsion), ErrNone);
  EXPECT_EQ(torsion, 3);
  // Parallel derivatives give a zero product to divide by; the 3 from before must be overwritten
  // with 0.
  EXPECT_EQ(computeTorsionFromDerivs(d1, d1, d3, &torsion), ErrDegenerate);
  EXPECT_EQ(torsion, 0);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/GCurveUtil: Torsion requested at a point where it's undefined.\n");
}

}
