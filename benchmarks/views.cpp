#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Views/GView.h"
#include "platform/geometry/Outline.h"
#include "tests/support/TestView.h"
#include <benchmark/benchmark.h>

// What a view does for every point, instance and element that is drawn. Argument 1: in perspective

static TestView makeView(benchmark::State& state) {
  return TestView(12, {1, -2, 1}, {0, 0, 1}, state.range(0) ? 200 : 0);
}

static void mapPoints(benchmark::State& state) {
  TestView const view = makeView(state);
  Arr<double[3]> points;
  points.extend(1000);
  for (int i = 0; i < points.size(); ++i) points[i][0] = i;
  for (auto _ : state) {
    double sum = 0;
    for (auto const& p : points) {
      double page[3];
      view.localToPage(p, page);
      sum += page[0] + page[1];
    }
    benchmark::DoNotOptimize(sum);
  }
  state.SetItemsProcessed(state.iterations() * points.size());
}

static void enterInstance(benchmark::State& state) {
  TestView view = makeView(state);
  for (auto _ : state) {
    view.pushLocalTrf(Trf(XYZ(1, 2, 3)), 1, false, ScaleControl_Model);
    view.popLocalTrf(false);
  }
}

static void findPageOutline(benchmark::State& state) {
  TestView const view = makeView(state);
  GElement element;
  double const box[2][3] = {{-1, -2, -3}, {4, 5, 6}};
  element.setBBox(box);
  for (auto _ : state) {
    Outline page;
    benchmark::DoNotOptimize(view.getPageOutline(&element, &page));
  }
}

BENCHMARK(mapPoints)->Arg(0)->Arg(1);
BENCHMARK(enterInstance)->Arg(0)->Arg(1);
BENCHMARK(findPageOutline)->Arg(0)->Arg(1);
