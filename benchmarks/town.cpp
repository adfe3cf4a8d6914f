#include "examples/house/House.h"
#include "examples/house/PlanPicture.h"
#include "platform/foundation/Options.h"
#include "platform/gdi/RasterImage.h"
#include <benchmark/benchmark.h>
#include <malloc.h>

// A town of 10,000 elements with about 10 curves each, in a picture of 2000 x 2000 pixels.

static constexpr int numElements = 10000;

struct Town {
  Town() {
    for (int i = 0; model.getElements().size() < numElements; ++i) model.addHouse(Trf(XYZ(i % 13 * 70, i / 13 * -62, 0)));
  }
  Model model;
  ARasterImage picture{2000, 2000};
  PlanPicture makePlan() const { return PlanPicture(model, 2000, 2000, 520, XYZ(443, -359, 0)); }
};

static Town& town() {
  static Town theTown;
  return theTown;
}

static void firstDraw(benchmark::State& state) {
  getOptionsForWrite().poolWorkers = int(state.range(0));
  std::size_t bytes = 0;
  for (auto _ : state) {
    std::size_t const before = mallinfo2().uordblks;
    PlanPicture plan = town().makePlan();
    plan.setParallel(state.range(0) > 0);
    plan.draw(&town().picture);
    bytes = mallinfo2().uordblks - before;
  }
  state.counters["bytes an element"] = double(bytes) / town().model.getElements().size();
  getOptionsForWrite().poolWorkers = -1;
}
BENCHMARK(firstDraw)->ArgName("workers")->Arg(0)->Arg(1)->Arg(7)->Unit(benchmark::kMillisecond)->UseRealTime();

static void drawAgain(benchmark::State& state) {
  PlanPicture plan = town().makePlan();
  plan.draw(&town().picture);
  for (auto _ : state) plan.draw(&town().picture);
}
BENCHMARK(drawAgain)->Unit(benchmark::kMillisecond)->UseRealTime();

static void redrawChanges(benchmark::State& state) {
  PlanPicture plan = town().makePlan();
  plan.draw(&town().picture);
  Arr<GElement const*> const elements = town().model.getElements();
  for (auto _ : state) {
    for (int i = 0; i < state.range(0); ++i) plan.elementChanged(elements[i]);
    plan.redraw(&town().picture);
  }
}
BENCHMARK(redrawChanges)->ArgName("elements")->Arg(1)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond)->UseRealTime();
