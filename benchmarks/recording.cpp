// How fast drawing commands are recorded, and how much room a recorded curve takes.
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GGroup.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"
#include <benchmark/benchmark.h>

namespace {

// The order of the members matters: context is built from the address of view, and drawer from
// those of view and context.
struct Scene {
  TestView view;
  PlainContext context{&view};
  TestDrawer drawer{&view, &context};
  GLine line{std::array{XYZ(0, 0, 0), XYZ(1, 0, 0)}.data(), -1};
};

// The drawer sends colour and width before every curve, though they seldom change.
void sendCurves(GContextStorage& recorder, GLine const& line, int count) {
  for (int i = 0; i < count; ++i) {
    // The colour changes after every 20 curves: 0 to 19 get 0, 20 to 39 get 0xFF, 40 to 59 get 0
    // again. The width is the same each time.
    recorder.drawRenderNode(GColorRenderNode(i / 20 % 2 ? 0xFF : 0));
    recorder.drawRenderNode(GLineWidthRenderNode(1.f));
    recorder.drawRenderNode(GLineRenderNode(&line));
  }
}

void recordCurves(benchmark::State& state) {
  Scene scene;
  int const count = int(state.range(0));
  int bytes = 0;
  for (auto _ : state) {
    GRenderNodeStorage storage;
    GContextStorage recorder(&scene.drawer, &storage, CacheAttr_Default);
    sendCurves(recorder, scene.line, count);
    bytes = storage.size() * 4;
  }
  state.SetItemsProcessed(state.iterations() * count);
  // Counters of several threads are added up; the average keeps this the size of one curve,
  // however many threads run.
  state.counters["bytes/curve"] = benchmark::Counter(double(bytes) / count, benchmark::Counter::kAvgThreads);
}
BENCHMARK(recordCurves)->Arg(20)->Arg(100000);

// Each thread calls recordCurves for itself and so has its own scene, storage and recorder.
void recordOnThreads(benchmark::State& state) { recordCurves(state); }
BENCHMARK(recordOnThreads)->Arg(20)->ThreadRange(1, 8)->UseRealTime();

// An element with ten instances of a symbol with 20 curves, recorded and shared with other elements
void recordAndShare(benchmark::State& state) {
  Scene scene;
  // Shared by all threads and rounds, so that a recording can find the symbol that another one
  // left here.
  static GRenderNodeStorageSymbolMap symbols;
  static struct : GGroup {
    ElementId getSymbolId() const { return ElementId(1); }
  } const chair;
  static GLine const line(std::array{XYZ(0, 0, 0), XYZ(1, 0, 0)}.data(), -1);
  auto const record = [&](GRenderNodeStorage& storage) {
    GContextStorage recorder(&scene.drawer, &storage, CacheAttr_Default);
    for (int i = 0; i < 10; ++i) {
      recorder.drawRenderNode(GInstanceRenderNode(&chair, nullptr, false));
      sendCurves(recorder, line, 20);
      recorder.drawRenderNode(GInstanceEndRenderNode());
    }
    // Runs inside record(), so the time of a round includes the search for shared symbols as well
    // as the recording.
    storage.optimize(GCacheOptimizationType(CacheOptimization_EmptyGroups | CacheOptimization_Instances), &scene.drawer,
                     SL_Detail, &symbols, nullptr);
  };
  GRenderNodeStorage first;  // keeps the symbol
  record(first);
  int bytes = 0;
  for (auto _ : state) {
    GRenderNodeStorage storage;
    record(storage);
    bytes = storage.size() * 4;
  }
  // Ten instances with 20 curves each: 200 curves a round.
  state.SetItemsProcessed(state.iterations() * 200);
  state.counters["bytes/curve"] = benchmark::Counter(bytes / 200.0, benchmark::Counter::kAvgThreads);
}
BENCHMARK(recordAndShare)->ThreadRange(1, 8)->UseRealTime();

// Symbols without a number of their own, or one that looks different in each instance
void shareDifferent(benchmark::State& state) {
  static GLine const line(std::array{XYZ(0, 0, 0), XYZ(1, 0, 0)}.data(), -1);
  int const count = int(state.range(0));
  for (auto _ : state) {
    // A new map each round, so every round starts without symbols.
    GRenderNodeStorageSymbolMap symbols;
    // Holds what each search returned until the round ends. Declared after the map, it is
    // destroyed first, so the references go before the map does.
    std::vector<RefPtr<GRenderNodeStorageSymbol>> found;
    for (int i = 0; i < count; ++i) {
      GRenderNodeStorage recording;
      // The colour makes each recording differ from the others, though all are filed under the id
      // 1.
      recording.append(GColorRenderNode(COLORREF(i)));
      recording.append(GLineRenderNode(&line));
      found.push_back(symbols.findSymbolAndInsertStorage(ElementId(1), SL_Detail, DA_Default, API_Gdi,
                                                         LayerAlgo_Ordinary, recording));
    }
  }
  state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(shareDifferent)->Arg(20000)->Unit(benchmark::kMillisecond);

}
