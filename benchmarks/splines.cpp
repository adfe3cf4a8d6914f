// Cubic splines through 50 points: points a second with derivatives, singly and in rows; and tessellations for drawing.
// "allocations" are those of one call.
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "benchmarks/CurvePoints.h"
#include <cmath>
#include <memory>

namespace {

enum Kind { Hermite, Nurbs, RationalNurbs };

// A wave, 49 feet long and 2 feet high
std::unique_ptr<GCurve> makeCurve(Kind kind) {
  constexpr int n = 50, degree = 3;
  Arr<double[3]> points;
  for (int i = 0; i < n; ++i) {
    double(&p)[3] = *points.extend();
    p[0] = i;
    p[1] = std::sin(0.7 * i);
  }
  if (kind == Hermite) return std::make_unique<GHermiteSpline>(points, nullptr, nullptr, false, nullptr, -1);
  Arr<double> weights, knots;
  for (int i = 0; i < n; ++i) weights.append(1 + 0.5 * (i % 2));
  for (int i = 0; i < n + degree + 1; ++i) knots.append(std::clamp(i - degree, 0, n - degree));
  return std::make_unique<GNurbSpline>(points, weights, knots, degree, false, kind == RationalNurbs, -1);
}

void evaluate(benchmark::State& state, Kind kind) { evaluatePoints(state, *makeCurve(kind), 0.047); }

void evaluateRow(benchmark::State& state, Kind kind) { evaluateRowOfPoints(state, *makeCurve(kind), 0.047); }

// To 0.0052 feet, a sixteenth of an inch
void tessellate(benchmark::State& state, Kind kind) { tessellateCurve(state, *makeCurve(kind), 1 / 0.0052); }

BENCHMARK_CAPTURE(evaluate, hermite, Hermite);
BENCHMARK_CAPTURE(evaluate, nurbs, Nurbs);
BENCHMARK_CAPTURE(evaluate, rational, RationalNurbs);
BENCHMARK_CAPTURE(evaluateRow, hermite, Hermite);
BENCHMARK_CAPTURE(evaluateRow, nurbs, Nurbs);
BENCHMARK_CAPTURE(evaluateRow, rational, RationalNurbs);
BENCHMARK_CAPTURE(tessellate, hermite, Hermite);
BENCHMARK_CAPTURE(tessellate, nurbs, Nurbs);
BENCHMARK_CAPTURE(tessellate, rational, RationalNurbs);

}
