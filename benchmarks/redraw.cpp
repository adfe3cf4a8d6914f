/*
 * Times repeated drawing of a plan after one kind of change, and of bodies seen through a camera.
 * HousePlan draws once when it is built, so the first timed round already meets an earlier
 * drawing. redraw() applies the change, sets the counters to zero and draws, all within the round;
 * the counts it reports are therefore those of the last round alone. redrawBodies() also draws
 * once before timing and clears its counters in each round.
 */
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageStats.h"
#include "examples/house/model/House.h"
#include "examples/house/model/HouseBodies.h"
#include "examples/house/views/Camera.h"
#include "examples/house/views/ModelPicture.h"
#include "tests/support/TestPlan.h"
#include <benchmark/benchmark.h>

// Why is a redraw slow? The plan of the house is drawn again and again, and each row tells what that took: elements
// that were left out, replayed and recorded anew, the commands in their recordings, and what was drawn of them. Two
// rows that differ in one step tell what the step costs.

namespace {

struct HousePlan : TestPlan {
  HousePlan() {
    addHouse(model, Trf(XYZ(10, -40, 0)));
    // Element numbers start at 1 and include numElements().
    for (int i = 1; i <= model.numElements(); ++i)
      records.append(GRepHolder(model.getElement(i), layer.getSiftLayer()));
    draw();
  }
  int numCommands() {
    GRenderNodeStorageStats stats;
    stats.init(layer.getSiftLayer());
    for (GRepHolder const& record : records) {
      // An element without a recording gives null and adds nothing to the count.
      GRenderNodeStorage const* const recording = layer.getStorage(nullptr, record, SL_None, 0, false);
      if (!recording) continue;
      ConstGRenderNodeIterator commands(*recording);
      while (GRenderNode const* command = commands.next()) stats.addNode(*command, false);
    }
    return stats.numNodes();
  }
};

void redraw(benchmark::State& state, void (*change)(HousePlan&)) {
  HousePlan plan;
  int const elements = plan.records.size();
  for (auto _ : state) {
    change(plan);
    plan.layer.numDrawn = plan.layer.numRecorded = 0;
    GContext::clearNumDrawnLines();
    plan.draw();
  }
  int const drawn = plan.layer.numDrawn, recorded = plan.layer.numRecorded;
  // With 100 elements, 60 drawn and 10 of those recorded, the rows say 40 left out, 50 replayed
  // and 10 recorded: together the 100 again.
  state.counters["left out"] = elements - drawn;
  state.counters["replayed"] = drawn - recorded;
  state.counters["recorded"] = recorded;
  state.counters["commands"] = plan.numCommands();
  state.counters["lines"] = GContext::getNumDrawnLines();
}

BENCHMARK_CAPTURE(redraw, nothingChanged, [](HousePlan&) {})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(redraw, oneElementChanged, [](HousePlan& plan) {
  plan.layer.update(1);
})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(redraw, allChanged, [](HousePlan& plan) { plan.layer.forget(); })->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(redraw, anotherScale, [](HousePlan& plan) {
  // Static, so that the scale goes on alternating from call to call: 96, 48, 96. A plain local
  // would give 96 each time, and from the second round on the scale would no longer change.
  static double scale = 48;
  scale = 144 - scale;  // 48 and 96 in turn
  plan.view = new PlanView(800, 600, scale, XYZ(33, -25, 0));
})->Unit(benchmark::kMillisecond);

void redrawBodies(benchmark::State& state, ModelPicture::Style style) {
  Model bodies;
  addBodies(bodies);
  Camera const camera(1600, 900, XYZ(-21, -29, 13), XYZ(20, 11, 5), 21, true);
  ModelPicture view(bodies, camera, 1600, 900, style);
  ARasterImage picture(1600, 900);
  view.draw(&picture);
  for (auto _ : state) {
    GContext::clearNumDrawnLines();
    GContext::clearNumDrawnTriangles();
    view.draw(&picture);
  }
  state.counters["lines"] = GContext::getNumDrawnLines();
  state.counters["triangles"] = GContext::getNumDrawnTriangles();
}
BENCHMARK_CAPTURE(redrawBodies, hiddenLines, ModelPicture::HiddenLines)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(redrawBodies, shaded, ModelPicture::Shaded)->Unit(benchmark::kMillisecond)->UseRealTime();

}
