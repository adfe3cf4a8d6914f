// A curve divided into equal pieces, by their length along it and by their chords. Wanted for 100 pieces of equal
// length: 200 us for a cubic through 50 points, 90 us for an ellipse.
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "GraphUtil/CurvePartition/GCurvePartition.h"
#include "GraphUtil/CurvePartition/PolycurveParam.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <cmath>
#include <memory>

namespace {

enum Kind { Ellipse, Hermite, Nurbs };

// The splines are a wave, 49 feet long and 2 feet high.
std::unique_ptr<GCurve> makeCurve(Kind kind) {
  constexpr int n = 50, degree = 3;
  double const center[3] = {1, 2, 3}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0};
  if (kind == Ellipse) return std::make_unique<GEllipse>(center, 10, 4, x, y, 0, 6);
  Arr<double[3]> points;
  Arr<double> weights, knots;
  for (int i = 0; i < n; ++i) {
    double(&p)[3] = *points.extend();
    p[0] = i;
    p[1] = std::sin(0.7 * i);
    weights.append(1);
  }
  if (kind == Hermite) return std::make_unique<GHermiteSpline>(points, nullptr, nullptr, false, nullptr, -1);
  for (int i = 0; i < n + degree + 1; ++i) knots.append(std::clamp(i - degree, 0, n - degree));
  return std::make_unique<GNurbSpline>(points, weights, knots, degree, false, false, -1);
}

void divide(benchmark::State& state, Kind kind, bool byChords) {
  auto const curve = makeCurve(kind);
  Arr<double> params;
  for (auto _ : state)
    if (equipartitionCurve(curve.get(), int(state.range(0)), &params, nullptr, byChords)) state.SkipWithError("failed");
}

// Two waves, the second of which runs backwards
void divideChain(benchmark::State& state, bool byChords) {
  auto const first = makeCurve(Hermite), second = makeCurve(Hermite);
  XYZ const gap = first->getEndXYZ(1) - second->getEndXYZ(0);
  second->move(gap.data());
  second->flip(nullptr);
  Arr<GCurve const*> const curves{first.get(), second.get()};
  Arr<PolycurveParam> params;
  for (auto _ : state)
    if (equipartitionPolycurve(curves, int(state.range(0)), &params, nullptr, byChords)) state.SkipWithError("failed");
}

BENCHMARK_CAPTURE(divide, ellipse_by_length, Ellipse, false)->Arg(100);
BENCHMARK_CAPTURE(divide, hermite_by_length, Hermite, false)->Arg(100)->Arg(10000);
BENCHMARK_CAPTURE(divide, nurbs_by_length, Nurbs, false)->Arg(100);
BENCHMARK_CAPTURE(divide, ellipse_by_chords, Ellipse, true)->Arg(100);
BENCHMARK_CAPTURE(divide, hermite_by_chords, Hermite, true)->Arg(100)->Arg(10000);
BENCHMARK_CAPTURE(divide, nurbs_by_chords, Nurbs, true)->Arg(100);
BENCHMARK_CAPTURE(divideChain, by_length, false)->Arg(100);
BENCHMARK_CAPTURE(divideChain, by_chords, true)->Arg(100);

}
