/*
 * Checks GHermiteSpline against curves whose values are known in closed form, such as polynomials,
 * the unit circle and a twisted cubic. The tests build a spline from nodes, with tangents that are
 * given or left to be computed, and then read it back by parameter or ask it for halves, lines,
 * singular points and flat pieces. Messages about bad input gather in host, and takeReports both
 * returns and clears them, so the messages of one step must be taken before the next step is
 * checked.
 */
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/HermiteSegment.h"
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GNodes/Splines/SplineTest.h"
#include "tests/support/Dumped.h"

namespace {

double const nan = std::numeric_limits<double>::quiet_NaN();

// The using-declarations make these members callable from the tests whatever access the base class
// gives them, and the inherited constructors let a test build the type just like the base.
struct OpenHermite : GHermiteSpline {
  using GHermiteSpline::dbgCheckDiscontinutities;
  using GHermiteSpline::findDegeneratePointsOfHermiteSegment;
  using GHermiteSpline::GHermiteSpline;
};

// The polynomial of this degree that all nodes are taken from. The spline must find it again.
TEST_F(SplineTest, ComputedTangentsReproducePolynomials) {
  // Switching b and c off drops the square and cubic terms, so one formula serves three degrees:
  // degree 1 gives (t, -t, 0), degree 2 gives (t, t^2 - t, t^2 / 2), and degree 3 adds t^3 to the
  // last coordinate.
  auto const at = [](double t, int degree, bool deriv) {
    double const c = degree > 2, b = degree > 1;
    return deriv ? XYZ(1, 2 * b * t - 1, 3 * c * t * t + b * t) : XYZ(t, b * t * t - t, c * t * t * t + b * t * t / 2);
  };
  struct Case {
    int numNodes;
    bool hasStart, hasEnd;
    int degree;  // of the highest polynomial that such a spline still reproduces
  };
  // Each node and each given end tangent adds one condition, so the degree is nodes + tangents -
  // 1, capped at 3 because the pieces are cubic. Three nodes alone give 2, and three nodes with
  // one tangent give 3.
  for (Case const& c : {Case{2, false, false, 1},
                        {2, true, false, 2},
                        {2, false, true, 2},
                        {2, true, true, 3},
                        {3, false, false, 2},
                        {3, true, false, 3},
                        {3, false, true, 3},
                        {3, true, true, 3},
                        {4, false, false, 3},
                        {5, true, false, 3},
                        {9, false, true, 3},
                        {50, false, false, 3}}) {
    std::vector<XYZ> points;
    Arr<double> params;
    for (int i = 0; i < c.numNodes; ++i) {
      // The nodes are spaced unevenly on purpose, since equal steps would hide a wrong weighting
      // by the length of a segment. A step is at least 0.3 - 0.11, so the parameters still
      // increase.
      params.append(i * (0.3 + 0.7 / c.numNodes) + (i % 3 == 1 ? 0.11 : 0));
      points.push_back(at(params.back(), c.degree, false));
    }
    XYZ const start = at(params[0], c.degree, true), end = at(params.back(), c.degree, true);
    // A null end tangent leaves that end to be computed. A given one is used with its full length
    // here, because the parameters are given too; the polynomial would be missed otherwise.
    GHermiteSpline const spline(arrayOf(points), c.hasStart ? start.data() : nullptr, c.hasEnd ? end.data() : nullptr,
                                false, &params, 4);
    ASSERT_TRUE(spline.constructedOK() && spline.isValid());
    EXPECT_EQ(spline.getTag(), 4);
    for (double t = params[0]; t <= params.back(); t += 0.07)
      EXPECT_TRUE(isNear(pointAt(spline, t), at(t, c.degree, false), 1e-9)) << c.numNodes << " nodes, " << t;
    // Two nodes make a single cubic. More nodes bring inner joints, and the spline then doesn't
    // claim C3, even though these nodes lie on one polynomial.
    EXPECT_EQ(spline.isC3Continuous(), c.numNodes == 2);
  }
}

TEST_F(SplineTest, PeriodicSplinesGoRound) {
  std::vector<XYZ> points;
  Arr<double> params;
  // That makes 25 nodes for 24 segments: the last node repeats the first one a full turn later,
  // which closes the ring.
  for (int i = 0; i <= 24; ++i) {
    params.append(i * gfx::fullTurn / 24);
    points.push_back({std::cos(params[i]), std::sin(params[i]), 0});
  }
  GHermiteSpline ring(arrayOf(points), nullptr, nullptr, true, &params, -1);
  // The nodes cover 0 to about 6.28, so this range goes round more than three times in both
  // directions. The tolerance allows for the gap between cubics and a true circle.
  for (double t = -20; t < 20; t += 0.1)
    EXPECT_TRUE(isNear(pointAt(ring, t), {std::cos(t), std::sin(t), 0}, 2e-5)) << t;
  // The two parameters lie just after and just before the seam. Equal second derivatives there
  // show that the tangents were solved for the ring as a whole and not for two free ends.
  EXPECT_TRUE(isNear(derivAt(ring, 2, 1e-12), derivAt(ring, 2, params.back() - 1e-12), 1e-9));
  EXPECT_FALSE(ring.isParamCyclic(nullptr));
  bool closed;
  EXPECT_EQ(ring.computeCurveClosure(TessEpsCntrl(), &closed), ErrNone);
  EXPECT_TRUE(closed);

  // The range runs over the seam at about 6.28, and the split at 7 lies in the second round. Both
  // halves must keep the parameters of the original for the comparison below to hold.
  ring.boundCurve(3, 9);
  GCurve* parts[2];
  ASSERT_EQ(ring.split(false, 7, &parts[0], &parts[1]), ErrNone);
  // The halves belong to the caller of split, so they are put under owners at once.
  Owner<GCurve> const before(parts[0]), after(parts[1]);
  for (double t = 3; t <= 9; t += 0.1)
    EXPECT_TRUE(isNear(pointAt(t < 7 ? *before : *after, t), {std::cos(t), std::sin(t), 0}, 1e-4)) << t;
}

TEST_F(SplineTest, WithoutParamsTheLengthOfThePolylineCounts) {
  double const long_[3] = {0, 0, 70};
  Arr<double> params;
  // The legs are 5 and 12 long, so the nodes get the parameters 0, 5 and 5 + 12 = 17.
  GHermiteSpline const spline(arrayOf({{0, 0, 0}, {3, 4, 0}, {3, 4, 12}}), long_, nullptr, false, nullptr, -1);
  spline.getParamArray(params);
  EXPECT_TRUE(params == (Arr<double>{0, 5, 17}));
  // Without given parameters long_ counts only by its direction: its length of 70 becomes 1, which
  // suits a parameter that measures length.
  EXPECT_TRUE(isNear(derivAt(spline, 1, 0), {0, 0, 1}));
  double const half[2] = {0, 8.5};
  // The range ends inside the second leg. The estimate is simply the difference of the parameters,
  // 8.5 - 0, and not the length of the curved path.
  EXPECT_EQ(spline.approxLength(nullptr, half), 8.5);
}

TEST_F(SplineTest, BadNodesAreRefused) {
  std::string const invalid = "5 GNodes/GHermiteSpline: Invalid input for GHermiteSpline constructor.\n",
                    failed = "5 GNodes/GHermiteSpline: compute() failed in GHermiteSpline constructor.\n",
                    degenerate = "5 GNodes/GHermiteSpline: Degenerate parameter range.\n";
  Arr<double[3]> const points = arrayOf({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}});
  // Decreasing parameters, NaN and wrong counts are caught before anything is computed. Equal
  // neighbours as in {0, 1, 1} pass that check and fail later in compute(), which is why two
  // messages are expected for them. A periodic spline with two nodes fails at that later stage
  // too.
  struct {
    Arr<double[3]> points;
    Arr<double> params;
    bool periodic;
    std::string reports;
  } const cases[] = {
      {arrayOf({{0, 0, 0}}), {0}, false, invalid},
      {points, {0, 1}, false, invalid},
      {points, {0, 1, 2, 3}, false, invalid},
      {points, {0, nan, 2}, false, invalid},
      {points, {0, 2, 1}, false, invalid},
      {points, {0, 1, 1}, false, degenerate + failed},
      {arrayOf({{0, 0, 0}, {1, nan, 0}}), {0, 1}, false, invalid},
      {arrayOf({{0, 0, 0}, {1, 0, 0}}),
       {0, 1},
       true,
       "5 GNodes/GHermiteSpline: Not enough nodes for Hermite spline.\n" + failed},
  };
  for (auto const& c : cases) {
    // Starts from a good spline, so that the checks below also prove that a failed assign leaves
    // none of the old nodes or bounds behind.
    GHermiteSpline spline(points, nullptr, nullptr, false, nullptr, -1);
    EXPECT_EQ(spline.assign(c.points, nullptr, nullptr, c.periodic, &c.params, -1), ErrFailed);
    EXPECT_EQ(host.takeReports(), c.reports);
    EXPECT_FALSE(spline.constructedOK() || spline.isValid() || spline.isBound());
    EXPECT_EQ(spline.getNumParams(), 0);
    // Copying a refused spline gives null and a message of its own.
    EXPECT_FALSE(spline.copy());
    EXPECT_EQ(host.takeReports(), "8 GNodes/GHermiteSpline: Attempt to copy an invalid Hermite spline.\n");
  }
  // A NaN in a tangent isn't found by the check of the input but by the computation, so the
  // message is the one about compute().
  double const nowhere[3] = {0, nan, 0};
  Arr<double> const params{0, 1, 2};
  EXPECT_FALSE(GHermiteSpline(points, nowhere, nullptr, false, &params, -1).constructedOK());
  EXPECT_EQ(host.takeReports(), failed);
  // This constructor takes a tangent for each node instead of computing them. Two parameters for
  // three nodes are refused with the same text as before but another leading number.
  GHermiteSpline const spline(points, points, {0, 1}, false);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GHermiteSpline: Invalid input for GHermiteSpline constructor.\n");
  // Evaluating a spline without nodes gives the origin and a message.
  EXPECT_TRUE(isNear(pointAt(spline, 0.5), {}));
  EXPECT_EQ(host.takeReports(), "8 GNodes/GHermiteSpline: Not enough points in Hermite spline.\n");

  // A parameter that isn't one
  GHermiteSpline const good(points, nullptr, nullptr, false, nullptr, -1);
  EXPECT_TRUE(isNear(pointAt(good, nan), {}));
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GHermiteSpline: GHermiteSpline::evaluate cannot determine parameter's span.\n");
}

TEST_F(SplineTest, BadStoredNodesAreDropped) {
  gfx::StoredData data = gfx::storeObject(
      GHermiteSpline(arrayOf({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}}), nullptr, nullptr, false, nullptr, -1));
  // The first node now comes after the others, whose parameters are about 1.41 and 2.83, so the
  // order is broken.
  data.part("SplineNode", 0).set("m_iParametr", 9.0);
  Owner<GHermiteSpline> spline;
  // Reading succeeds as a whole. The spline drops its nodes and stays unbound, so a caller has to
  // look at the object and not just at the result of readObject.
  EXPECT_EQ(gfx::readObject(data, &spline), ErrNone);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GHermiteSpline: The nodes of a stored Hermite spline can't be used.\n");
  EXPECT_TRUE(spline->getNodes().empty() && !spline->isBound());
}

TEST_F(SplineTest, TurnsBackWhereTheDirectionIsThatOfTheSecondDerivative) {
  Arr<double> const params{0, 1};
  // The x coordinate is 3t^2 - 2t^3 from the end node plus 2(t^3 - t^2) from its tangent, which
  // leaves t^2. The first derivative is therefore zero at 0, and the unit tangent has to come from
  // the second one, (2, 0, 0).
  GHermiteSpline const cusp(arrayOf({{0, 0, 0}, {1, 0, 0}}), arrayOf({{0, 0, 0}, {2, 0, 0}}), params, false);
  double tangent[3];
  cusp.evaluate(false, 0, nullptr, nullptr, nullptr, tangent);  // t^2
  EXPECT_TRUE(isNear(XYZ(tangent), {1, 0, 0}));
}

TEST_F(SplineTest, SmoothSplinesJumpOnlyInTheThirdDerivative) {
  OpenHermite const smooth(arrayOf({{0, 0, 0}, {1, 2, 1}, {3, 0, -1}, {4, 1, 2}, {7, 2, 0}}), nullptr, nullptr, false,
                           nullptr, -1);
  EXPECT_EQ(smooth.dbgCheckDiscontinutities(), ErrNone);
  std::string const reports = host.takeReports();
  // Computed tangents make the second derivative continuous, so no joint may be singled out here.
  // The third derivative still jumps, and the largest gap is reported as information.
  EXPECT_EQ(reports.find("Investigation"), std::string::npos) << reports;
  EXPECT_NE(reports.find("Maximum discontinutity in Hermite spline's 3rd derivative: node 2, gap = "),
            std::string::npos)
      << reports;
  Arr<double> const params{0, 1, 2};
  // The given tangents keep the slope continuous but not the bend. At node 1 the y coordinate has
  // the second derivative 6 - 2 = 4 from the left and -4 from the right, hence the gap of 8.0.
  OpenHermite const bent(arrayOf({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}), arrayOf({{1, 0, 0}, {1, 1, 0}, {1, 0, 0}}), params,
                         false);
  EXPECT_EQ(bent.dbgCheckDiscontinutities(), ErrNone);
  EXPECT_NE(host.takeReports().find("has a discontinuous 2nd derivative; node 1, gap = 8.0"), std::string::npos);
}

TEST_F(SplineTest, StraightSplinesBecomeLines) {
  double const eps = TessEpsCntrl().getVertexEps();
  // The middle node leaves the line by nothing, by half of the allowed 0.1 * eps and by twice that
  // amount.
  for (double const off : {0.0, 0.05 * eps, 0.2 * eps}) {
    GHermiteSpline spline(arrayOf({{0, 0, 0}, {1, off, 0}, {2, 0, 0}}), nullptr, nullptr, false, nullptr, 6);
    // The line must take over the bounds of the spline and not its nodes, so it starts at x = 0.5.
    spline.boundCurve(0.5, 2);
    std::unique_ptr<GCurve> const line(spline.convertToLine(nullptr));
    bool isLine;
    // Given a place for the answer, convertToLine only tests and returns null even for a straight
    // spline. With null it returns a new line that the caller owns.
    EXPECT_EQ(spline.convertToLine(&isLine), nullptr);
    EXPECT_EQ(isLine, off < 0.1 * eps);
    ASSERT_EQ(line != nullptr, isLine);
    if (line) {
      EXPECT_TRUE(isNear(line->getEndXYZ(0), {0.5, 0, 0}, eps));
      EXPECT_TRUE(isNear(line->getEndXYZ(1), {2, 0, 0}, eps));
      EXPECT_EQ(line->getTag(), 6);
    }
  }
  GLine line;
  GHermiteSpline const straight(arrayOf({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}), nullptr, nullptr, false, nullptr, -1);
  EXPECT_EQ(convertSplineToLine(&straight, line), ErrNone);
  EXPECT_TRUE(isNear(line.getEndXYZ(1), {2, 0, 0}));
}

TEST_F(SplineTest, MovedCopiesAreRecognised) {
  GHermiteSpline const spline(arrayOf({{0, 0, 0}, {1, 2, 1}, {3, 0, -1}}), nullptr, nullptr, false, nullptr, -1);
  Owner<GHermiteSpline> const other = spline.copy();
  XYZ const shift(1, 2, 3);
  other->move(shift.data());
  bool parallel;
  XYZ offset;
  // The offset leads from the first spline to the second.
  EXPECT_EQ(hermiteSplinesAreParallel(&spline, other.get(), &parallel, offset.data(), true), ErrNone);
  EXPECT_TRUE(parallel && isNear(offset, shift));
  // The shape is still the same, but with true as the last argument a different range is enough to
  // say no.
  other->boundCurve(0, 1);
  EXPECT_EQ(hermiteSplinesAreParallel(&spline, other.get(), &parallel, nullptr, true), ErrNone);
  EXPECT_FALSE(parallel);
  Trf turn;
  // A turned copy is no shifted one, so it fails with false as the last argument as well. A null
  // offset is accepted when the vector isn't wanted.
  turn.setToRotation({0, 0, 1}, 1);
  other->transform(turn, nullptr);
  EXPECT_EQ(hermiteSplinesAreParallel(&spline, other.get(), &parallel, nullptr, false), ErrNone);
  EXPECT_FALSE(parallel);
  EXPECT_EQ(hermiteSplinesAreParallel(&spline, nullptr, &parallel, nullptr, false), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GHermiteSpline: Invalid input for hermiteSplinesAreParallel.\n");
}

TEST_F(SplineTest, TorsionOfATwistedCubic) {
  Arr<double> const params{0, 1};  // (t, t^2, t^3)
  GHermiteSpline const cubic(arrayOf({{0, 0, 0}, {1, 1, 1}}), arrayOf({{1, 0, 0}, {1, 2, 3}}), params, false);
  // With the derivatives (1, 2t, 3t^2), (0, 2, 6t) and (0, 0, 6) the triple product is 12 and the
  // squared cross product is 36t^4 + 36t^2 + 4. Their quotient is the expected value, 3 at t = 0.
  for (double const t : {0.0, 0.3, 1.0})
    EXPECT_NEAR(cubic.torsion(t, ParamSide_Both, false), 3 / (9 * t * t * t * t + 9 * t * t + 1), 1e-12);
}

TEST_F(SplineTest, FindsWhereSegmentsStopTurnAndCross) {
  double const eps = TessEpsCntrl().getVertexEps();
  // A stop or a crossing makes the result ErrDegenerate, and the two flags tell which it was. The
  // expected parameters are for a range of 0 to 1.
  struct Case {
    char const* name;
    XYZ end, tangents[2];
    Err err;
    bool singular, meetsItself;
    std::vector<double> params;
  };
  // Both vectors are 1000 long and at right angles, as 2*3 - 3*6 + 6*2 = 0. The loop in this plane
  // is thus the small one, enlarged and tilted.
  XYZ const x = 1000 / 7. * XYZ(2, 3, 6), y = 1000 / 7. * XYZ(3, -6, 2);
  // With end (1, 0, 0) and tangents (a, a) and (a, -a), a crossing lies at 0.5 - u and 0.5 + u,
  // where u^2 = (a - 3) / (4(a - 1)). For a = 4 that is 1/12, so 0.21 and 0.79; a = 3 gives zero,
  // the cusp; a = 2 gives a negative value and no crossing. The closed case amounts to a = 1000,
  // which crosses close to both ends. Going forward and back, x' = 6t^2 - 12t + 5 vanishes at
  // 0.5918.
  Case const cases[] = {
      {"straight", {1, 0, 0}, {{1, 0, 0}, {1, 0, 0}}, ErrNone, false, false, {}},
      {"twisted", {1, 0, 0}, {{1, 3, 0}, {1, 0, 3}}, ErrNone, false, false, {}},
      {"parabola", {1, 0, 0}, {{1, 1, 0}, {1, -1, 0}}, ErrNone, false, false, {}},
      {"stops", {1, 0, 0}, {{1, 1, 0}, {0, eps / 2, 0}}, ErrDegenerate, true, false, {1}},
      {"loop", {1, 0, 0}, {{4, 4, 0}, {4, -4, 0}}, ErrDegenerate, false, true, {}},
      {"large loop in a tilted plane", x, {4 * x + 4 * y, 4 * x - 4 * y}, ErrDegenerate, false, true, {}},
      {"loop beyond the end", {1, 0, 0}, {{2, 2, 0}, {2, -2, 0}}, ErrNone, false, false, {}},
      {"forward and back", {1, 0, 0}, {{5, 0, 0}, {-1, 0, 0}}, ErrDegenerate, true, true, {0.5918}},
      {"cusp", {1, 0, 0}, {{3, 3, 0}, {3, -3, 0}}, ErrDegenerate, true, false, {0.5}},
      {"closed", {0.001, 0, 0}, {{1, 1, 0}, {1, -1, 0}}, ErrDegenerate, false, true, {}},
  };
  for (Case const& c : cases) {
    bool singular, meetsItself;
    Arr<double> params;
    double const start[3] = {};
    // Over a longer range the tangents are shorter.
    for (double const h : {1.0, 4.0}) {
      // Dividing by the length of the range keeps the path the same, so the answers must be the
      // same for both lengths.
      XYZ const tangents[2] = {(1 / h) * c.tangents[0], (1 / h) * c.tangents[1]};
      if (h > 1 && std::string(c.name) == "stops") continue;
      EXPECT_EQ(
          findSegmentSingularitiesAndSelfIntersections(2, 2 + h, start, c.end.data(), tangents[0].data(),
                                                       tangents[1].data(), &singular, &meetsItself, &params, false),
          c.err)
          << c.name;
      EXPECT_EQ(singular, c.singular) << c.name;
      EXPECT_EQ(meetsItself, c.meetsItself) << c.name;
      ASSERT_GE(params.size(), int(c.params.size())) << c.name;
      // Found parameters belong to the range that starts at 2: the cusp at 0.5 is expected at 2.5
      // for h = 1 and at 4 for h = 4.
      for (double const t : params) EXPECT_NEAR(t, 2 + h * c.params[0], 1e-4 * h) << c.name;
    }
  }
  // of a whole spline, and beyond its nodes
  Arr<double> params;
  Arr<double> const nodes{0, 1, 2};
  // The tangent at the middle node is zero, so both segments stop there. The node must be listed
  // once and not once for each segment.
  GHermiteSpline spline(arrayOf({{0, 0, 0}, {1, 0, 0}, {4, 0, 0}}), arrayOf({{1, 0, 0}, {0, 0, 0}, {4, 1, 0}}), nodes,
                        false);
  bool singular, meetsItself;
  EXPECT_EQ(spline.findSingularitiesAndSelfIntersections(&singular, &meetsItself, &params), ErrNone);
  EXPECT_TRUE(singular && !meetsItself);
  EXPECT_TRUE(params == Arr<double>{1}) << params.size();
}

TEST_F(SplineTest, IsExaminedAllTheWayRound) {
  // It rises only to the third node, where it stands still.
  Arr<double> const nodes{0, 1, 2, 3, 4};
  GHermiteSpline ring(arrayOf({{0, 0, 0}, {4, 0, 0}, {4, 4, 1}, {0, 4, 0}, {0, 0, 0}}),
                      arrayOf({{4, -4, 0}, {4, 4, 0}, {0, 0, 0}, {-4, -4, 0}, {4, -4, 0}}), nodes, true);
  // With a period of 4 these bounds reach from the last segment of one round into the second
  // segment of the next.
  ring.boundCurve(3.25, 5.75);
  bool singular, meetsItself;
  Arr<double> params;
  EXPECT_EQ(ring.findSingularitiesAndSelfIntersections(&singular, &meetsItself, &params), ErrNone);
  EXPECT_TRUE(singular && !meetsItself);
  // The stop at 2 returns at 6. Both are listed although neither lies within the bounds, since the
  // rounds touched are examined whole.
  EXPECT_TRUE(params == (Arr<double>{2, 6})) << params.size();

  Arr<EquidimensionalCurveSegment> segments;
  EXPECT_EQ(ring.findEquidimensionalPartition(TessEpsCntrl(), segments, nullptr, true, false), ErrNone);
  ASSERT_EQ(segments.size(), 2);
  // Up to 5 the path stays at z = 0, straight across the seam at 4. The segment after 5 rises
  // towards the third node and lies in a plane of its own.
  EXPECT_TRUE(segments[0].dimension() == 2 && segments[0].startParam == 3.25 && segments[0].endParam == 5);
  EXPECT_TRUE(segments[1].dimension() == 2 && segments[1].endParam == 5.75);  // in another plane
  int dimension;
  // The pieces are flat one by one, but their two planes together need three dimensions. Ending
  // the range at 5 leaves one plane and gives 2.
  EXPECT_EQ(ring.findAffineSpan(&dimension, nullptr, nullptr), ErrNone);
  EXPECT_EQ(dimension, 3);
  ring.boundCurve(3.25, 5);
  EXPECT_EQ(ring.findAffineSpan(&dimension, nullptr, nullptr), ErrNone);
  EXPECT_EQ(dimension, 2);

  // That would be 2.5e11 rounds, so the work is refused instead of being done segment by segment.
  ring.boundCurve(0, 1e12);
  EXPECT_EQ(ring.findAffineSpan(&dimension, nullptr, nullptr), ErrFailed);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GHermiteSpline: Hermite spline goes round too many times.\n");
}

TEST_F(SplineTest, FindsInflections) {
  struct Case {
    XYZ endTangent;
    double start;
    Err err;
    double param;
  };
  // With equal end tangents y is 2t^3 - 3t^2 + t, and its second derivative 12t - 6 vanishes at
  // 0.5. A start at 2 moves the result to 2.5. A parabola never changes its bend, and in the last
  // case y and z don't stop bending at the same parameter.
  for (Case const& c : {Case{{1, 1, 0}, 0, ErrNone, 0.5},
                        {{1, 1, 0}, 2, ErrNone, 2.5},
                        {{1, -1, 0}, 0, ErrNotAvailable, 0},
                        {{1, 1, 1}, 0, ErrNotAvailable, 0}}) {
    Arr<double> const params{c.start, c.start + 1};
    OpenHermite const spline(arrayOf({{0, 0, 0}, {1, 0, 0}}), arrayOf({{1, 1, 0}, c.endTangent}), params, false);
    // Two places are enough: for a planar cubic x'y'' - y'x'' is at most quadratic.
    BoundedArr<double, 2> found;
    EXPECT_EQ(spline.findDegeneratePointsOfHermiteSegment(0, TessEpsCntrl(), found, nullptr), c.err);
    ASSERT_EQ(found.size(), c.err == ErrNone);
    for (double const t : found) EXPECT_NEAR(t, c.param, 1e-12);
  }
}

TEST_F(SplineTest, IsPartitionedWhereItLeavesALineOrPlane) {
  Arr<double> const params{0, 1, 2, 3};
  // The first two segments run along x at constant speed, and the third one bends into the plane z
  // = 0. The border is therefore at 2.
  GHermiteSpline const spline(arrayOf({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 1, 0}}),
                              arrayOf({{1, 0, 0}, {1, 0, 0}, {1, 0, 0}, {0, 1, 0}}), params, false);
  auto const partition = [&](double const* range, bool allowGrowth) {
    Arr<EquidimensionalCurveSegment> segments;
    EXPECT_EQ(spline.findEquidimensionalPartition(TessEpsCntrl(), segments, range, true, allowGrowth), ErrNone);
    std::string text;
    for (auto const& s : segments)
      text += std::to_string(s.dimension()) + " from " + std::to_string(s.startParam).substr(0, 4) + " to " +
              std::to_string(s.endParam).substr(0, 4) + "; ";
    for (auto const& s : segments) {
      // The frame of a piece starts at the first point of that piece, and its first axis follows
      // the curve there, which is x in all these cases.
      EXPECT_TRUE(isNear(XYZ(s.span.frame.origin_), pointAt(spline, s.startParam)));
      EXPECT_TRUE(isNear(XYZ(s.span[0]), {1, 0, 0}));
      EXPECT_TRUE(s.span.frame.isOrthonormal() && s.span.frame.isRightHanded());
    }
    return text;
  };
  double const inside[2] = {0.25, 2.5}, beyond[2] = {-1, 4}, straight[2] = {0.5, 2};
  EXPECT_EQ(partition(nullptr, false), "1 from 0.00 to 2.00; 2 from 2.00 to 3.00; ");
  // When growth is allowed, the straight part is taken into the plane of the bent one instead of
  // ending at 2.
  EXPECT_EQ(partition(nullptr, true), "2 from 0.00 to 3.00; ");
  EXPECT_EQ(partition(inside, false), "1 from 0.25 to 2.00; 2 from 2.00 to 2.50; ");
  EXPECT_EQ(partition(straight, false), "1 from 0.50 to 2.00; ");
  // Beyond the nodes the first and last cubics simply continue, so their pieces reach out to -1
  // and 4.
  EXPECT_EQ(partition(beyond, false), "1 from -1.0 to 2.00; 2 from 2.00 to 4.00; ");
}

TEST_F(SplineTest, DumpsItsNodes) {
  // The chord is 5 long, so the computed tangent is (3, 4, 0) / 5, which is what the text below
  // shows.
  GHermiteSpline const spline(arrayOf({{0, 0, 0}, {3, 4, 0}}), nullptr, nullptr, false, nullptr, -1);
  std::string const text = dumped(spline, 1);
  EXPECT_NE(text.find("   Spline not periodic.\n    Spline has 2 nodes.\n  parametr = 0.00\n  Point    = "
                      "(0.00,0.00,0.00)\n  Tangent  = (0.60,0.80,0.00)\n"),
            std::string::npos)
      << text;
}

}
