/*
 * Times the replay of one recording of a million commands, and the copying of it. recording()
 * builds it on the first call, before any timed loop, and the benchmarks share it. drawStorage()
 * sends the commands to the draw methods of the output: CountingOutput only counts them, while
 * LineOutput asks geometry for its lines, which end up in its nested Lines. The difference between
 * the two shows what it costs to turn geometry into points.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GraphUtil/Contexts/GContextInfoGdi.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "tests/support/Allocations.cpp"  // counts those of this program
#include "tests/support/TestView.h"
#include <benchmark/benchmark.h>

// Replaying a recording: what happens at every redraw. "allocations" are those of one replay.

namespace {

// Counts what arrives and does nothing else.
class CountingOutput : public GRenderOutput {
public:
  int numCommands = 0;
// OutputOperations.def is included with these two macros set, and its entries become methods here.
// GRR_GoOn lets the replay continue with the next command.
#define DRAW_OPERATION(drawNode, Node)            \
  GRenderResults drawNode(Node const&) override { \
    ++numCommands;                                \
    return GRR_GoOn;                              \
  }
// Name is pasted into both the type and the method: Color would give getColorNode() with a
// GColorRenderNode. The other two parameters are not used.
#define ATTRIBUTE(Name, name, cacheBit) \
  G##Name##RenderNode const& get##Name##Node() const override { return m_attributes.get##Name##Node(); }
#include "GraphUtil/Contexts/OutputOperations.def"
  GOutput* output() override { return nullptr; }
  GOutput* solidOutput() override { return nullptr; }
  GView* getGView() const override { return &m_view; }
  GGeomContext* getGeomContext() override { return &m_geomContext; }
  GContextViewportPassInfo const* getViewportPassInfo() const override { return nullptr; }
private:
  GContextInfoZBuffer m_attributes;
  // Mutable, because getGView() is const but hands out a pointer to a view that can be changed.
  mutable TestView m_view;
  GGeomContext m_geomContext{nullptr};
};

// Asks geometry for its lines and counts their points.
class LineOutput : public CountingOutput {
public:
  // Replaces the counting method, so geometry commands add to numPoints and not to numCommands.
  GRenderResults drawGeomNode(GGeomRenderNode const& node) override {
    node._getDrawData_(this);
    return GRR_GoOn;
  }
  GOutput* output() override { return &lines; }
  struct Lines : GOutput {
    int numPoints = 0;
    void drawLine(double const*, double const*, double const*) override { numPoints += 2; }
    void drawPolyline(Arr<double[3]> const& points, double const*, double const*, bool) override {
      numPoints += points.size();
    }
  } lines;
};

// Like the walls of a plan: a pen now and then, lines, some arcs, and a bracket around each dozen
GRenderNodeStorage const& recording() {
  static GRenderNodeStorage const& storage = *[] {
    double const ends[2][3] = {{0, 0, 0}, {10, 0, 0}}, center[3] = {5, 5, 0}, normal[3] = {0, 0, 1},
                 right[3] = {1, 0, 0};
    GLine const& line = *new GLine(ends, -1);
    GArc const& arc = *new GArc(center, normal, right, 3, -1);
    auto* const storage = new GRenderNodeStorage;
    for (int i = 0; i < 1'000'000; ++i) {
      // 16 commands make a bracket: start, colour, width, ten lines, two arcs and end. A million
      // is 62,500 whole brackets, so the last one is closed too.
      int const place = i % 16;
      if (place == 0) storage->append(GGroupRenderNode(&line));
      else if (place == 1) storage->append(GColorRenderNode(COLORREF(i)));
      else if (place == 2) storage->append(GLineWidthRenderNode(float(i % 5)));
      else if (place == 7 || place == 11) storage->append(GArcRenderNode(&arc));
      else if (place == 15) storage->append(GGroupEndRenderNode());
      else storage->append(GLineRenderNode(&line));
    }
    return storage;
  }();
  return storage;
}

template<class Output> void replay(benchmark::State& state) {
  GRenderNodeStorage const& storage = recording();
  Output output;
  for (auto _ : state) output.drawStorage(&storage);
  state.SetItemsProcessed(state.iterations() * 1'000'000);
  // Counted in one more replay after the timed loop, so that counting does not slow the rounds.
  state.counters["allocations"] = double(gfx::countAllocations([&] { output.drawStorage(&storage); }));
}
BENCHMARK(replay<CountingOutput>)->Unit(benchmark::kMillisecond);
BENCHMARK(replay<LineOutput>)->Unit(benchmark::kMillisecond);

void record(benchmark::State& state) {
  GRenderNodeStorage const& storage = recording();
  for (auto _ : state) GRenderNodeStorage copy(storage);
  state.SetItemsProcessed(state.iterations() * 1'000'000);
}
BENCHMARK(record)->Unit(benchmark::kMillisecond);

}
