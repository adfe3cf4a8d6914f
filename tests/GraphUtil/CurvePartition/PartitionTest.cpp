#include "tests/GraphUtil/CurvePartition/PartitionTest.h"
#include "gensrc/DebugModes.h"
#include "platform/foundation/TemporaryValueSetter.h"
#include "platform/threads/Progress.h"
#include <chrono>
#include <cmath>

namespace {

std::vector<NamedCurve> makeCurves() {
  std::vector<NamedCurve> curves = makeSplines();
  auto const add = [&](char const* name, GCurve* curve) { curves.emplace_back(name, std::unique_ptr<GCurve>(curve)); };
  double const x[3] = {1, 0, 0}, y[3] = {0, 1, 0}, center[3] = {5, 6, 7};
  add("line", new GLine(makeLine({1, 2, 3}, {4, 6, 3})));
  add("arc", new GArc(makeArc(3, 1, 5)));
  add("ellipse", new GEllipse(center, 10, 4, x, y, 0.3, 5));
  add("closed ellipse", new GEllipse(center, 10, 1, x, y, 0, gfx::fullTurn));
  add("helix", GCylindricalHelix::create(2, 0, 20, 0, 0.3, nullptr).release());
  return curves;
}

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
  double const tol = byChords ? 1e-9 : 1e-6;
  auto const unit = [&](int i) { return (pieceOf(curve, params, i, byChords) - (shifts ? (*shifts)[i] : 0)) / dists[i]; };
  for (int i = 0; i < dists.size(); ++i) {
    EXPECT_LT(params[i], params[i + 1]);
    EXPECT_NEAR(unit(i), unit(0), tol) << "piece " << i;
  }
}

}

TEST_F(PartitionTest, PiecesHaveTheProportionsAskedFor) {
  Arr<double> const dists{1, 2, 0.5, 1, 3}, shifts{0.2, 0, 0, -0.1, 0};
  for (auto const& [name, curve] : makeCurves()) {
    double ends[2];
    curve->getEndParams(ends);
    double const part[2] = {0.9 * ends[0] + 0.1 * ends[1], 0.3 * ends[0] + 0.7 * ends[1]};
    for (bool byChords : {false, true}) {
      SCOPED_TRACE(std::string(name) + (byChords ? " by chords" : " by length"));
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
        EXPECT_NEAR(piece, pieceOf(*curve, params, n / 2, byChords), 1e-6);
      }
  }
}
