/*
 * Measures hatching on a face with many holes: cutLines trims a bare system of parallel lines to
 * the face, and drawHatch takes a fill pattern through GFilling to the lines of a view. Both share
 * one face, built at first use.
 */
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "GraphUtil/FillPatterns/TrimmedLineSystem.h"
#include "tests/support/HatchLines.h"
#include "tests/support/TestFace.h"
#include "tests/support/TestView.h"
#include <benchmark/benchmark.h>

namespace {

// A square of 100 feet with 100 holes, each of 32 corners
TestFace const& faceWithHoles() {
  static TestFace const face = [] {
    std::vector<TestFace::Polygon> loops{{{0, 0}, {100, 0}, {100, 100}, {0, 100}}};
    for (int i = 0; i < 100; ++i) {
      TestFace::Polygon& hole = loops.emplace_back();
      // Runs clockwise, against the outer loop, because the sine is subtracted. Hole 23 has its
      // center at (35, 25).
      for (int k = 0; k < 32; ++k)
        hole.push_back({5 + i % 10 * 10 + 2 * std::cos(k * std::numbers::pi / 16),
                        5 + i / 10 * 10 - 2 * std::sin(k * std::numbers::pi / 16)});
    }
    return TestFace(loops);
  }();
  return face;
}

void cutLines(benchmark::State& state) {
  // The argument is thus the number of lines: 100 of them lie 1.31 feet apart. The width is 100 *
  // (cos 0.4 + sin 0.4) = 131.
  FillGrid const grid(0.4, 131.0 / double(state.range(0)));  // the face is 131 feet wide across them
  Arr<double[2]> points;
  for (auto _ : state) {
    points.clear();
    trimLineSystem(grid.getOrigin(), grid.getHatchingDirection().data(), &faceWithHoles(), &points, false, nullptr,
                   1e-9);
  }
  // Each piece has two end points.
  state.counters["pieces"] = points.size() / 2;
}
BENCHMARK(cutLines)->Arg(100)->Arg(10000)->Unit(benchmark::kMillisecond);

// with dashes, as they are drawn in a view
void drawHatch(benchmark::State& state) {
  FillPattern pattern("brick", FillPatternTarget::Model, FillPatternHostOrientation::ToHost, 0.4, 0.5);
  FillGrid grid = pattern.getFillGridByRef(0);
  if (state.range(0)) grid.setSegments({1, 0.5});
  // grid is a copy, so the dashes count only once it is put back.
  pattern.setFillGrid(0, grid);
  GFilling filling(&faceWithHoles());
  filling.initFaceHatching({}, &pattern, ElementId(), 0);
  TestView const view(4);
  for (auto _ : state) {
    HatchLines lines;
    filling.drawFaceHatching(nullptr, 0.01, GFilling::Draw_Facing, &view, {-1000, -1000, 1000, 1000}, false, &lines);
    state.counters["lines"] = double(lines.segments.size());
  }
}
BENCHMARK(drawHatch)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}
