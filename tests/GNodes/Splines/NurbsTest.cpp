/*
 * Checks GNurbSpline and NurbsCurveDataAccessor against shapes with known answers: circles built
 * from rational arcs, Bezier curves and parabolas joined at a double knot. Control points,
 * weights, knots and degree go in together and must fit each other; refused data leaves an empty
 * spline and a message in host, which takeReports returns and clears. Later tests spoil the arrays
 * of an accepted spline or accessor on purpose, to see how evaluation, comparison and construction
 * cope with it.
 */
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/NurbsCurveDataAccessor.h"
#include "GNodes/Splines/SplineContinuity.h"
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GNodes/Splines/SplineTest.h"
#include "tests/support/Dumped.h"
#include <thread>

namespace {

double const nan = std::numeric_limits<double>::quiet_NaN(), half = std::sqrt(0.5);

// About (5, 0, 0), as arcs of a quarter
GNurbSpline makeCircle(int numQuarters, double yScale = 1) {
  // The even entries lie on the unit circle, the odd ones where the tangents of two neighbours
  // meet.
  XYZ const corners[] = {{1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {-1, 1, 0}, {-1, 0, 0}, {-1, -1, 0}, {0, -1, 0}, {1, -1, 0}};
  std::vector<XYZ> points;
  Arr<double> weights, knots{0};
  // Neighbouring arcs share a point, so n arcs need 2n + 1. The index wraps at 8, which brings
  // four arcs back to the first point. The outer corners weigh cos 45 degrees, the value that
  // turns a quadratic into an exact quarter of a circle.
  for (int i = 0; i <= 2 * numQuarters; ++i) {
    points.push_back(XYZ(5 + corners[i % 8].x, yScale * corners[i % 8].y, 0));
    weights.append(i % 2 ? half : 1);
  }
  // The integer division gives each value twice, and the single knots before and after the loop
  // make the ends triple. One arc gets 0 0 0 1 1 1, and two get 0 0 0 0.5 0.5 1 1 1.
  for (int i = 0; i <= 2 * numQuarters + 1; ++i) knots.append(double(i / 2) / numQuarters);
  knots.append(1);
  return GNurbSpline(arrayOf(points), weights, knots, 2, numQuarters == 4, true, -1);
}

TEST_F(SplineTest, RationalParabolasAreCircles) {
  GNurbSpline const circle = makeCircle(4), quarter = makeCircle(1);
  for (double t = 0; t <= 1; t += 0.01) {
    XYZ const p = pointAt(circle, t) - XYZ(5, 0, 0), d = derivAt(circle, 1, t);
    EXPECT_NEAR(p.length(), 1, 1e-14);
    // On a circle the derivative is at right angles to the radius, whatever the speed of the
    // parameter.
    EXPECT_NEAR(p.dot(d), 0, 1e-13);
    double curvature;
    EXPECT_EQ(circle.curvature(t, false, nullptr, &curvature, nullptr), ErrNone);
    EXPECT_NEAR(curvature, 1, 1e-12);
  }
  EXPECT_NEAR(quarter.approxLength(nullptr, nullptr), gfx::quarterTurn, 1e-4);
  // The largest second derivative is 2.746, wherever the circle lies.
  EXPECT_GE(quarter.getDerivBound(2), 2.746);
  // A lower limit alone would accept a uselessly large bound, so this one keeps it close to the
  // true maximum.
  EXPECT_LE(quarter.getDerivBound(2), 3.1);
  Arr<double[3]> pnts;
  circle.evaluateTessPnts(1000, &pnts, nullptr);
  // The middle of a chord lies inside the circle by the distance between chord and arc. At 1000
  // the largest such distance must stay within 0.001, and the lower limit shows that the points
  // aren't far more numerous than needed.
  double largest = 0;
  for (int i = 1; i < pnts.size(); ++i)
    largest = std::max(largest, 1 - (0.5 * (XYZ(pnts[i]) + XYZ(pnts[i - 1])) - XYZ(5, 0, 0)).length());
  EXPECT_LE(largest, 0.001);
  EXPECT_GE(largest, 0.0003);
}

TEST_F(SplineTest, ClampedCubicIsABezierCurve) {
  std::vector<XYZ> const p{{0, 0, 0}, {1, 3, 0}, {4, 3, 1}, {5, 0, 2}};
  OpenNurbs const curve = makeNurbs(p, 3);
  // Equal weights cancel in the quotient, so this must be the same curve as the one without
  // weights.
  OpenNurbs const same = makeNurbs(p, 3, {4, 4, 4, 4});
  // The knots reach from 0 to 1. The steps outside show that the end polynomial is continued and
  // not held at the end point.
  for (double t = -0.2; t < 1.2; t += 0.1) {
    double const s = 1 - t;
    XYZ const at = s * s * s * p[0] + 3 * s * s * t * p[1] + 3 * s * t * t * p[2] + t * t * t * p[3];
    EXPECT_TRUE(isNear(pointAt(curve, t), at, 1e-13));
    EXPECT_TRUE(isNear(pointAt(same, t), at, 1e-13));
  }
  EXPECT_TRUE(curve.isC3Continuous());
  // The third derivative of a cubic Bezier curve is constant: 6(p3 - 3 p2 + 3 p1 - p0), regrouped
  // here.
  EXPECT_TRUE(isNear(derivAt(curve, 3, 0.3), 6 * (p[3] - p[0]) + 18 * (p[1] - p[2]), 1e-12));
  // A fifth point brings an inner knot, where the third derivative may jump.
  EXPECT_FALSE(makeNurbs({p[0], p[1], p[2], p[3], p[0]}, 3).isC3Continuous());
}

TEST_F(SplineTest, SpansBeginAtTheirKnots) {
  OpenNurbs const curve = makeNurbs({{}, {1, 0, 0}, {2, 1, 0}, {3, 1, 0}, {4, 1, 0}}, 2);  // 0 0 0 1 2 3 3 3
  // A span is named by the index of the knot it starts at. At an inner knot the flag chooses the
  // side: t = 1 gives span 3, or span 2 from below. Parameters outside stay in the first or last
  // span with a length, so 3 and 9 both give 4 and never one of the empty spans at the end.
  struct {
    double t;
    int span, fromBelow;
  } const cases[] = {{-1, 2, 2}, {0, 2, 2}, {0.5, 2, 2}, {1, 3, 2}, {2, 4, 3}, {2.5, 4, 4}, {3, 4, 4}, {9, 4, 4}};
  for (auto const& c : cases) {
    EXPECT_EQ(curve.findSpan(c.t, false), c.span) << c.t;
    EXPECT_EQ(curve.findSpan(c.t, true), c.fromBelow) << c.t;
  }
}

TEST_F(SplineTest, MoreKnotsLeaveTheCurveWhereItIs) {
  for (auto const& [name, curve] : makeSplines()) {
    auto const* spline = dynamic_cast<GNurbSpline const*>(curve.get());
    if (!spline) continue;
    // The first values are just a placeholder. The assignment through the base type then fills in
    // the spline under test, while the object keeps the opened members of OpenNurbs.
    OpenNurbs finer(arrayOf({{}, {}}), {}, {0, 0, 1, 1}, 1, false, false, -1);
    static_cast<GNurbSpline&>(finer) = *spline;
    double ends[2];
    spline->getEndParams(ends);
    double const inside = ends[0] + 0.3 * (ends[1] - ends[0]);
    // The value inside is listed twice, so a double knot has to work too, and 0.1 from the ends
    // tests the outermost spans.
    Arr<double> const knots{ends[0] + 0.1, 1, inside, inside, ends[1] - 0.1};
    finer.refineKnotVector(knots);
    // An inserted knot brings exactly one more control point. Counts and path are checked
    // together, since either could be right alone.
    EXPECT_EQ(finer.getCtrlPoints().size(), spline->getCtrlPoints().size() + 5) << name;
    EXPECT_EQ(finer.getKnots().size(), spline->getKnots().size() + 5) << name;
    for (double t = ends[0]; t <= ends[1]; t += 0.021)
      EXPECT_TRUE(isNear(pointAt(finer, t), pointAt(*spline, t), 1e-11)) << name << t;
  }
}

TEST_F(SplineTest, SplitsAtAKnotThatIsNear) {
  OpenNurbs const curve = makeNurbs({{}, {1, 3, 0}, {2, 0, 0}, {3, 1, 0}, {4, 0, 0}, {5, 2, 0}}, 3);
  double const eps = TessEpsCntrl().getVertexEps();
  GCurve* parts[2];
  // The split takes the knot at 1 instead of the parameter close by. Otherwise the second part
  // would begin with a span of almost no length.
  ASSERT_EQ(curve.split(false, 1 + eps / 10, &parts[0], &parts[1]), ErrNone);
  std::unique_ptr<GCurve> const owners[2] = {std::unique_ptr<GCurve>(parts[0]), std::unique_ptr<GCurve>(parts[1])};
  EXPECT_TRUE(static_cast<GNurbSpline*>(parts[0])->getKnots() == (Arr<double>{0, 0, 0, 0, 1, 1, 1, 1}));
  EXPECT_TRUE(static_cast<GNurbSpline*>(parts[1])->getKnots() == (Arr<double>{1, 1, 1, 1, 2, 3, 3, 3, 3}));
  // This parameter counts as the start of the curve, so one half would be empty and the split is
  // refused.
  EXPECT_EQ(curve.split(false, eps / 20, nullptr, nullptr), ErrEmptyRange);
  EXPECT_EQ(curve.split(true, 1, nullptr, nullptr), ErrEmptyRange);

  // Outside the curve, though inside its knots
  OpenNurbs const open(arrayOf({{}, {1, 0, 0}, {2, 1, 0}}), {}, {0, 1, 2, 3, 4, 5}, 2, false, false, -1);
  EXPECT_EQ(open.split(false, 1.5, nullptr, nullptr), ErrEmptyRange);

  // At a cusp the speed is zero, but the knots are still far.
  OpenNurbs const cusp = makeNurbs({{0, 0, 0}, {3, 3, 0}, {-2, 3, 0}, {1, 0, 0}}, 3);
  XYZ const at = pointAt(cusp, 0.5);
  // Null instead of a place for the second half is accepted when just the first is wanted.
  ASSERT_EQ(cusp.split(false, 0.5, &parts[0], nullptr), ErrNone);
  EXPECT_TRUE(isNear(std::unique_ptr<GCurve>(parts[0])->getEndXYZ(1), at));
}

TEST_F(SplineTest, BadCurveDataIsRefused) {
  std::string const refused = "8 GNodes/GNurbSpline: The control points, weights or knots of a spline can't be used.\n";
  std::vector<XYZ> const good{{0, 0, 0}, {1, 1, 0}, {2, 0, 0}};
  // The number of knots must be points + degree + 1, which is 6 for most of these. Each entry
  // breaks one rule: count, order, NaN, weights that aren't positive, or too few points for the
  // degree. For degree -2 the count 3 - 2 + 1 = 2 fits, so that entry proves that the degree
  // itself is checked.
  struct {
    std::vector<XYZ> points;
    Arr<double> weights, knots;
    int degree;
  } const cases[] = {
      {good, {1, 1, 1}, {0, 0, 0, 1, 1}, 2},
      {good, {1, 1, 1}, {0, 0, 0, 1, 1, 1, 1}, 2},
      {good, {1, 1, 1}, {0, 0, 1, 0.5, 2, 2}, 2},
      {good, {1, 1, 1}, {0, 0, 0, nan, 1, 1}, 2},
      {good, {1, 0, 1}, {0, 0, 0, 1, 1, 1}, 2},
      {good, {1, -1, 1}, {0, 0, 0, 1, 1, 1}, 2},
      {good, {1, nan, 1}, {0, 0, 0, 1, 1, 1}, 2},
      {good, {1, 1}, {0, 0, 0, 1, 1, 1}, 2},
      {good, {1, 1, 1}, {0, 0, 0, 1, 1, 1, 1}, 3},
      {good, {1, 1, 1}, {0, 1}, -2},
      {{{0, 0, 0}, {0, nan, 0}}, {1, 1}, {0, 0, 1, 1}, 1},
  };
  for (auto const& c : cases) {
    GNurbSpline const spline(arrayOf(c.points), c.weights, c.knots, c.degree, false, true, -1);
    EXPECT_EQ(host.takeReports(), refused);
    EXPECT_TRUE(spline.getCtrlPoints().empty() && !spline.isValid() && !spline.isBound());
    // An empty spline gives the origin without a message. The next round would notice an extra
    // one, because it compares the whole text.
    EXPECT_TRUE(isNear(pointAt(spline, 0.5), {}));
  }
  gfx::StoredData data = gfx::storeObject(makeNurbs(good, 2));
  // With degree 7 the three points would need 11 knots, and 6 are stored. Reading still returns
  // ErrNone, so the empty spline is the sign of the failure.
  data.part("GNurbSpline").set("m_Degree", 7);
  Owner<GNurbSpline> read;
  EXPECT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(host.takeReports(), refused);
  EXPECT_TRUE(read->getCtrlPoints().empty());

  // Changed behind its back
  OpenNurbs spline = makeNurbs(good, 2);
  // A NaN parameter comes out as NaN here and isn't turned into the origin.
  EXPECT_TRUE(std::isnan(pointAt(spline, nan).x));
  // Knots out of order that were written after the check have no right value, so nothing is
  // expected of the result. The search for the span must merely come to an end and stay within the
  // arrays.
  spline.getKnotsForWrite() = {0, 3, 1, nan, -2, 0};
  pointAt(spline, 0.4);
  // Now the count is wrong as well, which evaluation does notice.
  spline.getKnotsForWrite().resize(2);
  EXPECT_TRUE(isNear(pointAt(spline, 0.4), {}));
  EXPECT_FALSE(spline.isValid());

  // A spline that is called rational but has no weights is kept as a plain one, with a message,
  // and not refused.
  GNurbSpline const plain(arrayOf(good), {}, {0, 0, 0, 1, 1, 1}, 2, false, true, -1);
  EXPECT_FALSE(plain.isRational());
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNurbSpline: Rational NURB without Weights: forced to non-rational \n");
}

TEST_F(SplineTest, KnowsHowSmoothItIsAtMultipleKnots) {
  // A smooth curve must give an empty list and the value 2. Any other curve has one entry, at the
  // joint, and its degree must be the worst one. With checkG2 the geometry is compared and not the
  // speed of the parameter.
  auto const find = [](GNurbSpline const& spline, bool checkG2, SplineContinuityToleranceInfo const* info = nullptr) {
    Arr<ContinuityInfo> found;
    int worst;
    EXPECT_EQ(spline.findC2Discontinuities(&found, &worst, nullptr, info, checkG2), ErrNone);
    EXPECT_TRUE(found.empty() ? worst == 2 : found.size() == 1 && found[0].getDegreeOfContinuity() == worst);
    EXPECT_TRUE(found.empty() || found[0].getParam() == 1);
    return worst;
  };
  // Three points on each side of the joint at 1, which are those of two parabolas
  auto const join = [](XYZ const& before, XYZ const& joint, XYZ const& after, XYZ const& end) {
    // The knot 1 is double, so the curve passes through joint, and the two parabolas share nothing
    // else. The slopes there are 2(joint - before) and 2(after - joint).
    return GNurbSpline(arrayOf({{-2, 0, 0}, before, joint, after, end}), {}, {0, 0, 0, 1, 1, 2, 2, 2}, 2, false, false,
                       -1);
  };
  GNurbSpline const smooth = join({-1, 0, 0}, {0, 0, 0}, {1, 0, 0}, {2, 0, 0});
  EXPECT_EQ(find(smooth, false), 2);
  EXPECT_EQ(find(join({-1, 1, 0}, {0, 0, 0}, {1, 1, 0}, {2, 0, 0}), true), 0);
  // The speed jumps from 2 to 4, so the derivatives don't agree, but the path is a straight line
  // and therefore smooth as geometry.
  GNurbSpline const uneven = join({-1, 0, 0}, {0, 0, 0}, {2, 0, 0}, {4, 0, 0});
  EXPECT_EQ(find(uneven, false), 0);
  EXPECT_EQ(find(uneven, true), 2);
  // The slopes agree at 2, while the second derivative goes from 0 to (0, 2, 0). The curvature
  // jumps from 0 to 2 / 2^2 = 0.5.
  EXPECT_EQ(find(join({-1, 0, 0}, {0, 0, 0}, {1, 0, 0}, {2, 1, 0}), true), 1);
  EXPECT_EQ(find(join({-1, 0, 0}, {0, 0, 0}, {-1, 0, 0}, {-2, 0, 0}), true), 0);  // turns back
  // An S: the curvature is the same, but to the other side
  GNurbSpline const s(arrayOf({{-2, -1, 0}, {-1, 0, 0}, {0, 0, 0}, {1, 0, 0}, {2, 1, 0}}), {}, {0, 0, 0, 1, 1, 2, 2, 2},
                      2, false, false, -1);
  EXPECT_EQ(find(s, true), 1);
  // Begins at a double knot
  GNurbSpline const unclamped(arrayOf({{}, {1, 1, 0}, {2, 0, 0}, {3, 1, 0}, {4, 0, 0}}), {}, {0, 1, 1, 2, 3, 4, 5, 6},
                              2, false, false, -1);
  EXPECT_EQ(find(unclamped, false), 2);

  // A knot that was put in twice changes nothing.
  OpenNurbs cubic = makeNurbs({{}, {1, 3, 0}, {2, 0, 0}, {3, 1, 0}, {4, 0, 0}}, 3);
  cubic.refineKnotVector({1});
  EXPECT_EQ(find(cubic, false), 2);
  // A double knot in a cubic always keeps the first derivative continuous. Moving one point, even
  // by 1e-8, can break only the second, so the result is 1.
  cubic.getCtrlPointsForWrite()[2].m_Point[2] += 1e-8;
  EXPECT_EQ(find(cubic, false), 1);
  // Tolerances a hundred times larger accept that small jump again.
  struct Lenient : SplineContinuityToleranceInfo {
    double getDerivTolMultiplier() const override { return 100; }
    double getDeriv2TolMultiplier() const override { return 100; }
  } const lenient;
  EXPECT_EQ(find(cubic, false, &lenient), 2);

  Arr<double> values;
  Arr<int> mults, first;
  Arr<double> const knots{0, 0, 0, 0, 1, 1, 2, 2, 2, 2};
  double const range[2] = {1.5, 2}, wrong[2] = {2, 1};
  EXPECT_EQ(findMultipleInteriorKnots(knots, nullptr, values, mults, first), ErrNone);
  // The results are parallel arrays: the value 1 occurs twice, starting at index 4. The repeated
  // knots at both ends aren't interior and stay out.
  EXPECT_TRUE(values == Arr<double>{1} && mults == Arr<int>{2} && first == Arr<int>{4});
  // The range starts after the double knot and ends at the last value, so nothing is left. A range
  // that runs backwards is an error and not an empty result.
  EXPECT_EQ(findMultipleInteriorKnots(knots, range, values, mults, first), ErrNone);
  EXPECT_TRUE(values.empty());
  EXPECT_EQ(findMultipleInteriorKnots(knots, wrong, values, mults, first), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNurbSpline: Invalid input for findMultipleInteriorKnots.\n");
}

TEST_F(SplineTest, NurbsPartitionsAndSingularities) {
  Arr<EquidimensionalCurveSegment> segments;
  TessEpsCntrl const eps;
  // All three points lie on one line, so the inner knot at 1 must not split the result.
  OpenNurbs const straight = makeNurbs({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}, 1);
  EXPECT_EQ(straight.findEquidimensionalPartition(eps, segments, nullptr, true, false), ErrNone);
  ASSERT_EQ(segments.size(), 1);
  EXPECT_EQ(segments[0].dimension(), 1);
  EXPECT_TRUE(isNear(XYZ(segments[0].span.frame.origin_), {0, 0, 0}) && isNear(XYZ(segments[0].span[0]), {1, 0, 0}));
  OpenNurbs const flat = makeNurbs({{0, 0, 0}, {1, 2, 0}, {2, 0, 0}, {3, 5, 0}}, 3);
  EXPECT_EQ(flat.findEquidimensionalPartition(eps, segments, nullptr, false, true), ErrNone);
  EXPECT_EQ(segments[0].dimension(), 2);
  EXPECT_EQ(flat.findEquidimensionalPartition(eps, segments, nullptr, false, false), ErrFailed);
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GNurbSpline: Unimplemented case of GNurbSpline::findEquidimensionalPartition.\n");

  // Ends that meet don't count as a crossing: the second curve starts and ends at the origin and
  // is still expected not to meet itself. Whatever is found, the call returns ErrNone, and the
  // answer is in the flags and parameters.
  struct {
    std::vector<XYZ> points;
    int degree;
    bool singular, meetsItself;
    Arr<double> params;
  } const cases[] = {
      {{{0, 0, 0}, {2, 0, 0}, {2, 1, 0}, {1, -1, 0}}, 3, false, true, {}},
      {{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 0, 0}}, 3, false, false, {}},
      {{{0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {0, 3, 0}, {0, 4, 0}, {0, 5, 0}}, 3, true, false, {2}},
      {{{0, 0, 0}, {1, 0, 0}, {2, 1, 0}, {1, 0, 0}, {2, -1, 0}}, 3, true, true, {1}},
  };
  for (auto const& c : cases) {
    bool singular, meetsItself;
    Arr<double> params;
    EXPECT_EQ(makeNurbs(c.points, c.degree).findSingularitiesAndSelfIntersections(&singular, &meetsItself, &params),
              ErrNone);
    EXPECT_TRUE(singular == c.singular && meetsItself == c.meetsItself && params == c.params);
  }
  GLine line;
  EXPECT_EQ(convertSplineToLine(&straight, line), ErrNone);
  EXPECT_TRUE(isNear(line.getEndXYZ(1), {2, 0, 0}));
  double bound;
  EXPECT_EQ(getSecondDerivBoundForCurve(&flat, 0.01, true, &bound), ErrNone);
  // The free function may find a closer bound than the method of the curve but never a larger one.
  EXPECT_LE(bound, flat.getDerivBound(2));
}

TEST_F(SplineTest, MovedNurbsAreRecognised) {
  GNurbSpline const circle = makeCircle(2);
  Owner<GNurbSpline> const other = circle.copy();
  XYZ const shift(1, 2, 3);
  other->move(shift.data());
  bool parallel;
  XYZ offset;
  EXPECT_EQ(nurbSplinesAreParallel(&circle, other.get(), &parallel, offset.data(), true), ErrNone);
  EXPECT_TRUE(parallel && isNear(offset, shift));
  // All points are still in place, so this proves that the weights are compared as well.
  other->getCtrlPointsForWrite()[1].m_w += 1e-6;
  EXPECT_EQ(nurbSplinesAreParallel(&circle, other.get(), &parallel, nullptr, true), ErrNone);
  EXPECT_FALSE(parallel);
}

// As an application would keep it
struct Access : NurbsCurveDataAccessor {
  explicit Access(GNurbSpline const& spline)
    : rational(spline.isRational()), degree(spline.getDegree()), points(spline.getCtrlPoints()),
      knots(spline.getKnots()) {}
  bool isRational() const override { return rational; }
  int getDegree() const override { return degree; }
  int getNumKnots() const override { return knots.size(); }
  int getNumCtrlPoints() const override { return points.size(); }
  WPoint const& getCtrlPoint(int i) const override { return points[i]; }
  double getKnot(int i) const override { return knots[i]; }
  bool rational;
  int degree;
  Arr<WPoint> points;
  Arr<double> knots;
};

TEST_F(SplineTest, AccessorRecognisesCirclesAndEllipses) {
  for (int quarters = 1; quarters <= 4; ++quarters)
    for (double const yScale : {1.0, 2.0}) {
      // The x axis is expected to point at the start of the arc and not along the longer axis, so
      // stretching y by 2 gives a ratio above 1. The range is an angle from that axis, three
      // quarters ending at 270 degrees.
      XYZ center, normal, x;
      double ratio, range[2];
      EXPECT_TRUE(Access(makeCircle(quarters, yScale)).isCircularOrElliptical(&center, &normal, &x, &ratio, range));
      EXPECT_TRUE(isNear(center, {5, 0, 0}, 1e-9) && isNear(normal, {0, 0, 1}, 1e-9) && isNear(x, {1, 0, 0}, 1e-9));
      EXPECT_NEAR(ratio, yScale, 1e-9);
      EXPECT_NEAR(range[1], quarters * gfx::quarterTurn, 1e-9);
    }
  double const s = std::sqrt(0.75);
  // The end tangents meet at distance 1 / cos 60 = 2 from the origin, in the point (1, 2s), and
  // the middle weight is cos 60 = 0.5.
  Access third(makeNurbs({{1, 0, 0}, {1, 2 * s, 0}, {-0.5, s, 0}}, 2, {1, 0.5, 1}));  // 120 degrees
  double range[2];
  EXPECT_TRUE(third.isCircularOrElliptical(nullptr, nullptr, nullptr, nullptr, range));
  EXPECT_NEAR(range[1], 2 * gfx::fullTurn / 6, 1e-9);
  // Stretched like this the arc is part of an ellipse, but unlike the quarter arcs above it isn't
  // recognised.
  for (WPoint& point : third.points) point.m_Point[1] *= 2;
  EXPECT_FALSE(third.isCircularOrElliptical(nullptr, nullptr, nullptr, nullptr, nullptr));
  Access plain(makeCircle(1));
  // The weights of the circle are still there. The flag alone decides that they don't count, and
  // without them the curve is a parabola.
  plain.rational = false;
  EXPECT_FALSE(plain.isCircularOrElliptical(nullptr, nullptr, nullptr, nullptr, nullptr));
}

TEST_F(SplineTest, AccessorMakesCurves) {
  GNurbSpline const circle = makeCircle(3);
  Access access(circle);
  Owner<GNurbSpline> const copy = access.constructCurve();
  ASSERT_TRUE(copy);
  // Comparing the stored form covers all that is saved, so a flag or knot lost on the way through
  // the accessor would show.
  EXPECT_EQ(gfx::storeObject(*copy), gfx::storeObject(circle));
  double bounds[2];
  access.getDefinitionBounds(bounds);
  EXPECT_TRUE(bounds[0] == 0 && bounds[1] == 1);

  // One knot too few breaks the rule of points + degree + 1, so no curve is made and the result is
  // empty.
  access.knots.removeLast();
  EXPECT_FALSE(access.constructCurve());
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GNurbSpline: Invalid NurbsCurveDataAccessor in "
            "NurbsCurveDataAccessor::constructCurve.\n");
  // With equal knots the range has no length. The bounds are then set to zero and not to 2, and
  // the message is the only sign of it.
  std::fill(access.knots.begin(), access.knots.end(), 2);
  access.getDefinitionBounds(bounds);
  EXPECT_TRUE(bounds[0] == 0 && bounds[1] == 0);
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GNurbSpline: Invalid input for NurbsCurveDataAccessor::getDefinitionBounds: "
            "inverted knot sequence?\n");
  XYZ center;
  // This asks about the control points and not the knots: the range is empty, but the points still
  // differ.
  EXPECT_FALSE(access.isDegenerate(&center));
  // Setting x and y to 3 makes all points equal, as z was 0 throughout. That common point is what
  // comes back as the center.
  for (WPoint& point : access.points) point.m_Point[0] = point.m_Point[1] = 3;
  EXPECT_TRUE(access.isDegenerate(&center) && isNear(center, {3, 3, 0}));
}

TEST_F(SplineTest, ThreadsEvaluateOneSplineTogether) {
  GNurbSpline const low = makeCircle(4);
  // With equal control points the result is that point for any set of basis values that add up to
  // 1. A value that another thread overwrites would disturb the sum and show at once.
  OpenNurbs const high = makeNurbs(std::vector<XYZ>(30, XYZ(1, 2, 3)), 25);
  // Declared after both splines, so it is destroyed first. Each jthread joins then, which keeps
  // the references held by the threads valid to the end.
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i)
    threads.emplace_back([&] {
      for (double t = 0; t < 1; t += 0.001) {
        EXPECT_NEAR((pointAt(low, t) - XYZ(5, 0, 0)).length(), 1, 1e-13);
        EXPECT_TRUE(isNear(pointAt(high, t), {1, 2, 3}));
      }
    });
}

TEST_F(SplineTest, DumpsControlPointsAndKnots) {
  // The weight appears as 1 in the text even though this spline isn't rational.
  std::string const text = dumped(makeNurbs({{0, 0, 0}, {3, 4, 0}}, 1), 1);
  EXPECT_NE(text.find("   Nurb Spline degree = 1.\n   Nurb Spline is not closed.\n   Nurb Spline is not rational.\n    "
                      "Nurb Spline has 2 control points.\n  Weight = 1.0000000000\n"),
            std::string::npos)
      << text;
}

}
