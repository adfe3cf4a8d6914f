/*
 * Times first drawing, redrawing, selecting, changing and picking in one large plan. town() builds
 * the model on first use and keeps it, so the benchmarks share it and its raster image. Those that
 * select, change or pick make a plan of their own and use it once before the timed loop, so that
 * their rounds start from a plan already in use.
 */
#include "GraphUtil/Picking/Pick.h"
#include "benchmarks/PlanDrawing.h"
#include "examples/house/model/PlanStyles.h"

// A town of 10,000 cottages, in a picture of 2000 x 2000 pixels. Each is an element of 20 curves.

static constexpr Shape walls[] = {box(0, 0, 8, 7), box(0.5, 0.5, 7.5, 6.5)};
// With the two boxes of the walls, four boxes of four sides make 16 curves; two lines, an arc and
// a circle make up the 20.
static constexpr Shape fittings[] = {box(1, 6.5, 3, 7),       box(5, 6.5, 7, 7),    line(2, 0.5, 2, 3),
                                     arc(2, 0.5, 2.5, 0, 90), line(0.5, 4, 7.5, 4), circle(6, 2, 0.6)};

struct Town {
  Town() {
    for (int i = 0; i < 10000; ++i) {
      GElement* const element = model.addElement();
      // A grid of 100 by 100, ten units apart, going right and down: for i = 250 the cottage
      // stands at (500, -20).
      Trf const place(XYZ(i % 100 * 10, i / 100 * -10, 0));
      draw(*element, walls, place, styleOf(OST_Walls));
      draw(*element, fittings, place, styleOf(OST_Doors));
      element->setBBox(static_cast<DBView const*>(nullptr));
    }
  }
  Model model;
  ARasterImage picture{2000, 2000};
  // The point is the middle of the town: the cottages reach from 0 to 998 in x and from -990 to 7
  // in y, which gives 499 and about -491.
  PlanPicture makePlan() const { return PlanPicture(model, 2000, 2000, 600, XYZ(499, -491, 0)); }
};

static Town& town() {
  static Town theTown;
  return theTown;
}

static void firstDraw(benchmark::State& state) { drawFirst(state, town()); }
BENCHMARK(firstDraw)->ArgName("workers")->Arg(0)->Arg(1)->Arg(7)->Unit(benchmark::kMillisecond)->UseRealTime();

static void redraw(benchmark::State& state) { drawAgain(state, town().makePlan(), town().picture); }
BENCHMARK(redraw)->ArgName("workers")->Arg(0)->Arg(7)->Unit(benchmark::kMillisecond)->UseRealTime();

static void select(benchmark::State& state) {  // all at once, or the last one beside all others
  PlanPicture plan = town().makePlan();
  plan.draw(&town().picture);
  OwnerArr<Pick> picks;
  Arr<Pick*> all;
  for (GElement const* element : town().model.getElements()) {
    picks.append(Owner<Pick>(new Pick(ElementId(element->getTag()))));
    all.append(picks.back().get());
  }
  Arr<Pick*> before = all;
  // With the argument 1 nothing is selected beforehand and the timed part selects all 10,000; with
  // 0, 9,999 are selected already and one is added.
  before.resize(state.range(0) ? 0 : all.size() - 1);
  for (auto _ : state) {
    // Going back to the earlier selection is not timed, but it must be drawn too, so that the
    // timed drawing starts from that state.
    state.PauseTiming();
    plan.setPicks(before);
    plan.draw(&town().picture);
    state.ResumeTiming();
    plan.setPicks(all);
    plan.draw(&town().picture);
  }
}
BENCHMARK(select)->ArgName("all")->Arg(1)->Arg(0)->Unit(benchmark::kMillisecond)->UseRealTime();

static void redrawChanges(benchmark::State& state) {
  PlanPicture plan = town().makePlan();
  plan.draw(&town().picture);
  for (auto _ : state) {
    for (int i = 1; i <= state.range(0); ++i) plan.invalidate(i);
    plan.redraw(&town().picture);
  }
}
BENCHMARK(redrawChanges)
    ->ArgName("elements")
    ->Arg(1)
    ->Arg(100)
    ->Arg(1000)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

static void pick(benchmark::State& state) {
  PlanPicture plan = town().makePlan();
  plan.pick({0, 0, 1, 1});
  for (auto _ : state) {
    if (state.range(0)) plan.invalidate(1);
    plan.pick({1000, 1000, 1005, 1005});
  }
}
BENCHMARK(pick)->ArgName("changed")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();
