// Walking an element of 100,000 nodes into a context that ignores all commands.
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Traversal/GTraversalExport.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"
#include <benchmark/benchmark.h>

static void drawElement(benchmark::State& state) {
  struct Sink : PlainContext {
    using PlainContext::PlainContext;
    GRenderResults drawRenderNode(GRenderNode const&) override { return GRR_GoOn; }
  };
  GElement element;
  for (int i = 0; i < 1000; ++i) {
    GGroup* const group = new GGroup;
    double const ends[2][3] = {{0, 0, 0}, {1, 0, 0}};
    for (int j = 0; j < 99; ++j) group->attachSubNode(new GLine(ends, -1), -1);
    element.attachSubNode(group, -1);
  }
  TestView view;
  Sink sink(&view);
  TestDrawer drawer(&view, &sink);
  drawer.setGLineDrawingAlgorithm(new GLineDrawingAlgorithmRegular);
  drawer.setTraversal(new GTraversalExport);
  drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
  for (auto _ : state) drawer.getTraversal()->directTraverse(element);
  state.SetItemsProcessed(state.iterations() * 100001);
}
BENCHMARK(drawElement)->Unit(benchmark::kMillisecond);
