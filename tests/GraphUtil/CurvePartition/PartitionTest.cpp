/*
 * Divides curves of many kinds into pieces and measures the pieces independently, either along the
 * curve or straight from point to point. makeCurves supplies the curves, pieceOf measures one
 * piece, and expectProportions compares the pieces with the ratios asked for. Later tests cover
 * refused input, progress and cancelling, nested calls, single steps and the fewest pieces under a
 * maximum length. Two of them switch a global debug mode on and must switch it off again, or the
 * tests after them would run by another method.
 */
#include "tests/GraphUtil/CurvePartition/PartitionTest.h"
#include "gensrc/DebugModes.h"
#include "platform/threads/Progress.h"
#include <cmath>

namespace {

std::vector<NamedCurve> makeCurves() {
  std::vector<NamedCurve> curves = makeSplines();
  // The list takes ownership at once, so the callers below may pass bare new expressions.
  auto const add = [&](char const* name, GCurve* curve) { curves.emplace_back(name, std::unique_ptr<GCurve>(curve)); };
  double const x[3] = {1, 0, 0}, y[3] = {0, 1, 0}, center[3] = {5, 6, 7};
  add("line", new GLine(makeLine({1, 2, 3}, {4, 6, 3})));
  add("arc", new GArc(makeArc(3, 1, 5)));
  add("ellipse", new GEllipse(center, 10, 4, x, y, 0.3, 5));
  add("closed ellipse", new GEllipse(center, 10, 1, x, y, 0, gfx::fullTurn));
  add("helix", GCylindricalHelix::create(2, 0, 20, 0, 0.3, nullptr).release());
  return curves;
}

// Piece i lies between parameters i and i + 1, so i must be less than the number of pieces.
double pieceOf(GCurve const& curve, Arr<double> const& params, int i, bool byChords) {
  return byChords ? (pointAt(curve, params[i + 1]) - pointAt(curve, params[i])).length()
                  : measure(curve, params[i], params[i + 1]);
}

// The lengths less their shifts are in proportion, and the whole range is divided in order.
void expectProportions(GCurve const& curve, Arr<double> const& params, Arr<double> const& dists,
                       Arr<double> const* shifts, double const range[2], bool byChords) {
  ASSERT_EQ(params.size(), dists.size() + 1);
  EXPECT_EQ(params[0], range[0]);
  EXPECT_EQ(params.back(), range[1]);
  // Chords follow directly from two points, while lengths come from measure, which is itself an
  // approximation and needs more room.
  double const tol = byChords ? 1e-9 : 1e-6;
  // Solves piece = dist * unit + shift for the unit, which must be the same for all pieces. With
  // distances 1 and 2 and shifts 0.2 and 0, a unit of 3 means pieces of 3.2 and 6.
  auto const unit = [&](int i) {
    return (pieceOf(curve, params, i, byChords) - (shifts ? (*shifts)[i] : 0)) / dists[i];
  };
  for (int i = 0; i < dists.size(); ++i) {
    // Strict order matters on curves that return to a place: chords of the right length could also
    // be had by stepping backwards.
    EXPECT_LT(params[i], params[i + 1]);
    EXPECT_NEAR(unit(i), unit(0), tol) << "piece " << i;
  }
}

}

TEST_F(PartitionTest, PiecesHaveTheProportionsAskedFor) {
  // The distances add up to 7.5 and the shifts to 0.1, so by length the unit is (total - 0.1) /
  // 7.5. The negative shift makes the fourth piece shorter than its share.
  Arr<double> const dists{1, 2, 0.5, 1, 3}, shifts{0.2, 0, 0, -0.1, 0};
  for (auto const& [name, curve] : makeCurves()) {
    double ends[2];
    curve->getEndParams(ends);
    // From a tenth to seven tenths of the parameter range, so that neither end is an end of the
    // curve. Ends of 0.3 and 5 give 0.77 and 3.59.
    double const part[2] = {0.9 * ends[0] + 0.1 * ends[1], 0.3 * ends[0] + 0.7 * ends[1]};
    for (bool byChords : {false, true}) {
      SCOPED_TRACE(std::string(name) + (byChords ? " by chords" : " by length"));
      // A null range stands for the whole curve, so the result is then compared with the curve's
      // own ends.
      auto const divide = [&](double const* range, Arr<double> const* s) {
        Arr<double> params;
        EXPECT_EQ(byChords ? partitionCurveBy3DDists(curve.get(), dists, &params, range, s, nullptr)
                           : partitionCurveByArcLength(curve.get(), dists, &params, range, s),
                  0);
        expectProportions(*curve, params, dists, s, range ? range : ends, byChords);
      };
      divide(nullptr, nullptr);
      divide(part, nullptr);
      divide(part, &shifts);
    }
  }
  host.takeReports();  // of first attempts that failed
}

TEST_F(PartitionTest, EqualPiecesAreEqual) {
  for (auto const& [name, curve] : makeCurves()) {
    double ends[2];
    curve->getEndParams(ends);
    for (int n : {1, 2, 7, 100})
      for (bool byChords : {false, true}) {
        SCOPED_TRACE(std::string(name) + (byChords ? " by chords " : " by length ") + std::to_string(n));
        Arr<double> params, ones;
        for (int i = 0; i < n; ++i) ones.append(1);
        double piece;
        ASSERT_EQ(equipartitionCurve(curve.get(), n, &params, nullptr, byChords, &piece), 0);
        expectProportions(*curve, params, ones, nullptr, ends, byChords);
        // The length handed back is compared with a piece near the middle, for example index 3 of
        // 7, and with the whole curve when n is 1.
        EXPECT_NEAR(piece, pieceOf(*curve, params, n / 2, byChords), 1e-6);
      }
  }
  host.takeReports();
}

// Splines through points that lie anywhere turn sharply and cross themselves. Some have corners, or knots as from a
// drawing in millimetres.
TEST_F(PartitionTest, WildCurvesAreDividedToo) {
  // A fixed seed gives the same curves in each run, so a failure can be repeated from the trace of
  // i and n.
  std::mt19937 random(5);
  auto const number = [&] { return 10.0 * (random() % 65536) / 65536; };
  for (int i = 0; i < 20; ++i) {
    std::vector<XYZ> points;
    // From 4 to 11 points, and a cubic needs at least 4. Braces evaluate the three calls from left
    // to right, which keeps the coordinates repeatable.
    for (int k = 0; k < 4 + i % 8; ++k) points.push_back({number(), number(), number()});
    GHermiteSpline const smooth(arrayOf(points), nullptr, nullptr, false, nullptr, -1);
    OpenNurbs const polyline = makeNurbs(points, 1), cubic = makeNurbs(points, 3);
    Arr<double> knots = cubic.getKnots();
    // One factor on all knots stretches the parameter range and leaves the shape alone. Tolerances
    // measured in parameters would then mean something else, while the chords must still agree
    // within 1e-9. The cubic itself is not divided; it only lends its knots.
    for (double& knot : knots) knot *= 3048;
    GNurbSpline const imported(arrayOf(points), {}, knots, 3, false, false, -1);
    for (GCurve const* curve : std::initializer_list<GCurve const*>{&smooth, &polyline, &imported})
      for (int n : {3, 20, 100}) {
        SCOPED_TRACE(std::to_string(i) + ": " + std::to_string(n));
        Arr<double> params;
        ASSERT_EQ(equipartitionCurve(curve, n, &params, nullptr, true), 0);
        double const first = pieceOf(*curve, params, 0, true);
        // Stops at the first bad piece, since the others would mostly repeat the same failure.
        for (int k = 1; k < n; ++k) ASSERT_NEAR(pieceOf(*curve, params, k, true), first, 1e-9);
      }
  }
  host.takeReports();
}

TEST_F(PartitionTest, WhatCannotBeDividedEndsWithAnError) {
  double const center[3] = {}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0};
  GEllipse const closed(center, 3, 1, x, y, 0, gfx::fullTurn);
  // Filled beforehand, so that the check for an empty array proves that a failure clears old
  // results.
  Arr<double> params{7};
  // The two chords are the same line.
  EXPECT_EQ(partitionCurveBy3DDists(&closed, {1, 10}, &params, nullptr, nullptr, nullptr), 1);
  EXPECT_TRUE(params.empty());
  EXPECT_NE(host.takeReports(), "");
  // More is asked for than there is.
  Arr<double> const shifts{20, 0};
  EXPECT_EQ(partitionCurveByArcLength(&closed, {1, 1}, &params, nullptr, &shifts), 1);
  EXPECT_EQ(host.takeReports(),
            "5 GraphUtil/GCurvePartition: findNextParamGivenDist failed in partitionCurveByArcLength.\n");
}

TEST_F(PartitionTest, BadInputIsRefused) {
  GLine const line = makeLine({}, {8, 0, 0});
  // A range of 1e-9 is refused as empty, while 2e-9 is just long enough and is divided further
  // down.
  double const axis[3] = {1, 0, 0}, tooShort[2] = {0, 1e-9}, shortest[2] = {0, 2e-9};
  GLine const endless(false, axis, axis, -1);
  // An entry of 1e-9 counts as zero here, and a single shift does not match two distances.
  Arr<double> const ones{1, 1}, zero{1, 1e-9}, shifts{1};
  struct {
    GCurve const* curve;
    // A reference may be bound to the empty array written in the table below, because brace
    // initialization of an aggregate keeps that temporary alive as long as the table.
    Arr<double> const& dists;
    double const* range;
    Arr<double> const* shifts;
    char const* report;
  } const cases[] = {
      {nullptr, ones, nullptr, nullptr, "Invalid input for partitionCurveBy3DDists."},
      {&endless, ones, nullptr, nullptr, "Invalid input for partitionCurveBy3DDists."},
      {&line, {}, nullptr, nullptr, "Invalid input for partitionCurveBy3DDists."},
      {&line, ones, tooShort, nullptr, "Invalid paramBounds input for partitionCurveBy3DDists."},
      {&line, zero, nullptr, nullptr, "All entries of relativeDists must be positive."},
      {&line, ones, nullptr, &shifts, "Inputs arrays have different sizes."},
  };
  Arr<double> params;
  for (auto const& c : cases) {
    // Set anew for each case, because the call before has emptied it.
    params = {7};
    EXPECT_EQ(partitionCurveBy3DDists(c.curve, c.dists, &params, c.range, c.shifts, nullptr), 5);
    EXPECT_TRUE(params.empty());
    EXPECT_EQ(host.takeReports(), std::string("5 GraphUtil/GCurvePartition: ") + c.report + "\n");
  }
  EXPECT_EQ(equipartitionCurve(&line, 1, &params, shortest, true), 0);
  // An endless line is refused only while no range bounds it. Between 0 and 9, pieces of 1 to 2
  // meet at 3, and a chain of that one line must give the same.
  double const range[2] = {0, 9};
  EXPECT_EQ(partitionCurveBy3DDists(&endless, {1, 2}, &params, range, nullptr, nullptr), 0);
  EXPECT_NEAR(params[1], 3, 1e-9);
  PolycurveParam const places[2] = {{0, 0}, {0, 9}};
  Arr<PolycurveParam> found;
  EXPECT_EQ(partitionPolycurveByArcLength({&endless}, {1, 2}, &found, places, nullptr), 0);
  EXPECT_NEAR(found[1].getCurveParam(), 3, 1e-9);
  // The report names the function with end shifts, so the plain call passes its input on to that
  // one.
  EXPECT_EQ(equipartitionCurve(&line, 0, &params, nullptr, true), 5);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/GCurvePartition: Invalid input for equipartitionCurveWithEndShifts.\n");
}

TEST_F(PartitionTest, EndPiecesAreLongerByTheirShifts) {
  GLine const line = makeLine({}, {9, 0, 0});
  // With a unit of 3 the pieces are 3 + 1, 3 and 3 - 1, which puts the cuts at 4 and 7 and still
  // fills the 9.
  double const shifts[2] = {1, -1};
  for (bool byChords : {false, true}) {
    Arr<double> params;
    ASSERT_EQ(equipartitionCurveWithEndShifts(&line, 3, &params, nullptr, shifts, nullptr, byChords), 0);
    ASSERT_EQ(params.size(), 4);
    EXPECT_NEAR(params[1], 4, 1e-9);
    EXPECT_NEAR(params[2], 7, 1e-9);
  }
}

TEST_F(PartitionTest, TracingFindsTheSameAndCanBeCancelled) {
  struct Progress : AProgressCtrl {
    void setRange(int, int) override {}
    void setPosition(int position, bool* cancelled) override {
      // The flag is optional for the caller, so it is written only where there is one.
      if (cancelled) *cancelled = position >= cancelAt;
    }
    // Dividing into 12 pieces must succeed with this value, so no position that asks for
    // cancelling may reach 11.
    int cancelAt = 11;
  } progress;
  double const center[3] = {}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0};
  GEllipse const ellipse(center, 30, 10, x, y, 0, 5);
  Arr<double> direct, traced;
  EXPECT_EQ(equipartitionCurve(&ellipse, 12, &direct, nullptr, true), 0);
  // The mode is global. From here on the checks are EXPECT and not ASSERT, since an early return
  // would leave it on for later tests.
  DebugModes::CurvePartitionAlwaysUseNewtonTracing.set(true);
  EXPECT_EQ(equipartitionCurve(&ellipse, 12, &traced, nullptr, true, nullptr, &progress), 0);
  for (int i = 0; i <= 12; ++i) EXPECT_NEAR(direct[i], traced[i], 1e-9);
  // Now the first position reported already cancels, which has its own error code and leaves no
  // partial result.
  progress.cancelAt = 0;
  EXPECT_EQ(equipartitionCurve(&ellipse, 12, &traced, nullptr, true, nullptr, &progress), 42);
  EXPECT_TRUE(traced.empty());
  DebugModes::CurvePartitionAlwaysUseNewtonTracing.set(false);
}

// A progress control may let the application draw, which divides other curves.
TEST_F(PartitionTest, OthersMayBeDividedMeanwhile) {
  double const center[3] = {}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0};
  GEllipse const ellipse(center, 30, 10, x, y, 0, 5);
  struct Progress : AProgressCtrl {
    explicit Progress(GCurve const& other) : other(other) {}
    void setRange(int, int) override {}
    void setPosition(int, bool*) override {
      // Other shifts than those of the outer call, so that values left behind in shared storage
      // would change its result.
      double const shifts[2] = {1e-3, -1e-3};
      Arr<double> params;
      if (!isNested) {
        isNested = true;
        // One count is below the outer 12 and one far above it, so storage shared between the
        // calls would be both reused and made to grow.
        for (int n : {3, 5000}) equipartitionCurveWithEndShifts(&other, n, &params, nullptr, shifts, nullptr, false);
        isNested = false;
      }
    }
    GCurve const& other;
    bool isNested = false;
  } progress(ellipse);
  double const shifts[2] = {1, 2};
  Arr<double> alone, disturbed;
  DebugModes::CurvePartitionAlwaysUseNewtonTracing.set(true);
  EXPECT_EQ(equipartitionCurveWithEndShifts(&ellipse, 12, &alone, nullptr, shifts, nullptr, true), 0);
  EXPECT_EQ(equipartitionCurveWithEndShifts(&ellipse, 12, &disturbed, nullptr, shifts, &progress, true), 0);
  DebugModes::CurvePartitionAlwaysUseNewtonTracing.set(false);
  // Compared exactly: a nested call may not change even the last digit.
  EXPECT_TRUE(disturbed == alone);
}

// Whatever distance there is along the curve, or straight, is found.
TEST_F(PartitionTest, StepsAreAsLongAsWanted) {
  std::mt19937 random(3);
  for (auto const& [name, curve] : makeCurves()) {
    double ends[2];
    curve->getEndParams(ends);
    double const length = measure(*curve, ends[0], ends[1]);
    for (int i = 0; i < 200; ++i) {
      // One step in ten is measured along the curve, the others straight.
      bool const forward = random() % 2, use3d = i % 10 != 0;
      double const start = std::lerp(ends[0], ends[1], random() % 1000 / 1000.0);
      // Between a thousandth and three tenths of the whole length, so some steps lead past the
      // end.
      double const wanted = length * (1 + random() % 300) / 1000;
      auto const distTo = [&, curve = curve.get()](double t) {
        return use3d ? (pointAt(*curve, t) - pointAt(*curve, start)).length()
                     : measure(*curve, std::min(start, t), std::max(start, t));
      };
      // The farthest distance seen on the way to the end. Straight distances may rise and fall
      // again, so the end alone says too little and 99 places between are tried as well.
      double reach = distTo(ends[forward]), t;
      for (int k = 1; use3d && k < 100; ++k)
        reach = std::max(reach, distTo(std::lerp(start, ends[forward], k / 100.0)));
      Err const err = curve->findNextParamGivenDist(start, wanted, forward, true, &t, false, use3d, 1e-9);
      // Distance grows without jumps from zero, so whatever a sampled place exceeds must be
      // attainable. An error is accepted only where no sample got clearly beyond the wanted
      // distance.
      EXPECT_TRUE(!err || reach < wanted + 1e-6) << name << " " << start << " " << wanted;
      if (err) continue;
      EXPECT_NEAR(distTo(t), wanted, 1e-5) << name;
      EXPECT_EQ(t > start, forward) << name;
    }
  }
  host.takeReports();
}

// The fewest equal pieces that aren't too long
TEST_F(PartitionTest, PiecesAreAsLongAsAllowed) {
  double const center[3] = {}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0};
  GEllipse const curve(center, 10, 8, x, y, 0, 3);
  double const chord = (pointAt(curve, 3) - pointAt(curve, 0)).length(), length = measure(curve, 0, 3);
  struct {
    double maxDist;
    bool use3d;
    int numPieces;
  } const cases[] = {
      {length + 1, false, 1},        {length - 0.1, false, 2}, {length / 5, false, 5},
      {length / 5 - 0.01, false, 6}, {chord + 0.1, true, 1},  // longer than that chord, though not than the curve
      {chord - 0.1, true, 2},        {length / 50, true, 50},
  };
  for (auto const& c : cases) {
    Arr<double> params;
    EXPECT_EQ(curve.findEqualDistMaxDispersedParams(0, 3, c.maxDist, &params, c.use3d), 0);
    // The ends of the range are not in the result, so one piece gives an empty array.
    EXPECT_EQ(params.size(), c.numPieces - 1) << c.maxDist;
  }
  // The curve is about 27 long, which at 1e-9 makes some 27 billion pieces. That has to end with
  // an error before storage is asked for.
  for (bool use3d : {false, true}) {  // billions of pieces
    Arr<double> params;
    EXPECT_EQ(curve.findEqualDistMaxDispersedParams(0, 3, 1e-9, &params, use3d), 1);
    EXPECT_TRUE(params.empty());
  }
}
