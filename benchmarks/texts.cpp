// Labels of 60 letters: measured, wrapped into lines, made into nodes and drawn. And a page of rich text.
#include "GraphUtil/Text/TextMeasuring.h"
#include "tests/support/TestTexts.h"
#include <benchmark/benchmark.h>

static AString const label("Living room with a fireplace, 24.50 m2, oak floor, height 3 m");

static void measure(benchmark::State& state) {
  double const lineWidth = state.range(0) ? 1. / 12 : 0;
  for (auto _ : state) {
    Arr<UniformTextFragment> lines;
    double width, height;
    computeSizes(label, "Arial", testTextSize, 0.01, lineWidth, 1. / 24, &width, &height, nullptr, nullptr, nullptr,
                 nullptr, nullptr, &lines, false, false, false, false, 1, false);
    benchmark::DoNotOptimize(width);
  }
}
BENCHMARK(measure)->ArgName("wrapped")->Arg(0)->Arg(1);

static void layOutRichText(benchmark::State& state) {
  std::string page;
  for (int i = 0; i < 40; ++i) page += label.toUtf8() + (i % 4 == 3 ? "\r" : " ");
  RtfData const rtf = makeRtf(page.c_str());
  for (auto _ : state) benchmark::DoNotOptimize(layOut(rtf, 15000));
}
BENCHMARK(layOutRichText);
