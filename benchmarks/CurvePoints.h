#pragma once
#include "GNodes/Curves/GCurve.h"
#include "platform/foundation/Arr.h"
#include "tests/support/Allocations.cpp"  // counts those of this program
#include <benchmark/benchmark.h>

// What the benchmarks of curves measure with each kind: points with derivatives, one by one and in rows, and
// tessellations. "allocations" are those of one call.

constexpr int numPoints = 1000;

// Times the call, and then counts the allocations of one more.
template<class Call> void run(benchmark::State& state, long pointsPerCall, Call call) {
  for (auto _ : state) {
    call();
    benchmark::ClobberMemory();
  }
  state.counters["allocations"] = double(gfx::countAllocations(call));
  state.SetItemsProcessed(state.iterations() * pointsPerCall);
}

inline void evaluatePoints(benchmark::State& state, GCurve const& curve, double step) {
  double pnts[numPoints][3], derivs[numPoints][3];
  run(state, numPoints, [&] {
    for (int i = 0; i < numPoints; ++i) curve.evaluate(false, i * step, pnts[i], derivs[i], nullptr, nullptr);
  });
}

inline void evaluateRowOfPoints(benchmark::State& state, GCurve const& curve, double step) {
  double pnts[numPoints][3], derivs[numPoints][3];
  run(state, numPoints, [&] { curve.evaluateRow(0, step, numPoints, pnts, derivs); });
}

// fineness: one by the distance that the chords may keep from the curve
inline void tessellateCurve(benchmark::State& state, GCurve const& curve, double fineness) {
  Arr<double[3]> pnts;
  auto const call = [&] { curve.evaluateTessPnts(fineness, &pnts, nullptr); };
  call();
  run(state, pnts.size(), call);
  state.counters["points"] = pnts.size();
}
