// Points a second, with derivatives, of single evaluations and of whole rows; points a second of tessellations for
// drawing; projections and offsets a second. "allocations" are those of one call: none for points, because the result's
// storage is used again.
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCylindricalHelix.h"
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/GLine.h"
#include "benchmarks/CurvePoints.h"
#include <cmath>
#include <memory>

namespace {

std::unique_ptr<GCurve> makeCurve(CurveType type) {
  double const o[3] = {1, 2, 3}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0}, z[3] = {0, 0, 1};
  std::unique_ptr<GCurve> curve;
  if (type == CurveType_CylindricalHelix)
    curve.reset(GCylindricalHelix::create(XYZ(o), XYZ(x), XYZ(z), 10, 1, 0, 6).release());
  else if (type == CurveType_Line) curve = std::make_unique<GLine>(false, o, x, -1);
  else if (type == CurveType_Arc) curve = std::make_unique<GArc>(o, z, x, 10, -1);
  else curve = std::make_unique<GEllipse>(o, 10, 4, x, y, 0, 1);
  curve->boundCurve(0, 6);
  return curve;
}

void evaluate(benchmark::State& state, CurveType type) { evaluatePoints(state, *makeCurve(type), 0.006); }

void evaluateRow(benchmark::State& state, CurveType type) { evaluateRowOfPoints(state, *makeCurve(type), 0.006); }

// As a view does it: a curve of some 10 feet, to 1/100 or 1/10,000 foot
void tessellate(benchmark::State& state, CurveType type) {
  tessellateCurve(state, *makeCurve(type), double(state.range(0)));
}

// Onto the whole curve, from points all around
void project(benchmark::State& state, CurveType type) {
  auto const curve = makeCurve(type);
  double dist;
  run(state, numPoints, [&] {
    for (int i = 0; i < numPoints; ++i) {
      double const pnt[3] = {20 * std::sin(i), 20 * std::cos(1.7 * i), 1.0 * (i % 7)};
      curve->projectPoint(pnt, nullptr, nullptr, false, &dist, nullptr, true);
    }
  });
}

void offset(benchmark::State& state, CurveType type) {
  auto const curve = makeCurve(type);
  run(state, 1, [&] { curve->offset(1, nullptr, nullptr); });
}

BENCHMARK_CAPTURE(evaluate, line, CurveType_Line);
BENCHMARK_CAPTURE(evaluate, arc, CurveType_Arc);
BENCHMARK_CAPTURE(evaluate, ellipse, CurveType_Ellipse);
BENCHMARK_CAPTURE(evaluate, helix, CurveType_CylindricalHelix);
BENCHMARK_CAPTURE(evaluateRow, line, CurveType_Line);
BENCHMARK_CAPTURE(evaluateRow, arc, CurveType_Arc);
BENCHMARK_CAPTURE(evaluateRow, ellipse, CurveType_Ellipse);
BENCHMARK_CAPTURE(evaluateRow, helix, CurveType_CylindricalHelix);
BENCHMARK_CAPTURE(tessellate, line, CurveType_Line)->Arg(100);
BENCHMARK_CAPTURE(tessellate, arc, CurveType_Arc)->Arg(100)->Arg(10000);
BENCHMARK_CAPTURE(tessellate, ellipse, CurveType_Ellipse)->Arg(100)->Arg(10000);
BENCHMARK_CAPTURE(tessellate, helix, CurveType_CylindricalHelix)->Arg(100)->Arg(10000);
BENCHMARK_CAPTURE(project, arc, CurveType_Arc);
BENCHMARK_CAPTURE(project, ellipse, CurveType_Ellipse);
BENCHMARK_CAPTURE(project, helix, CurveType_CylindricalHelix);
BENCHMARK_CAPTURE(offset, ellipse, CurveType_Ellipse);
BENCHMARK_CAPTURE(offset, helix, CurveType_CylindricalHelix);

}
