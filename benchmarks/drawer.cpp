// What it costs to enter a node: a drawer of its own, and with picks the search for those that go through it.
#include "GNodes/Tree/GGroup.h"
#include "GNodes/Tree/GRep.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"
#include <benchmark/benchmark.h>

namespace {

void enterNode(benchmark::State& state) {
  TestView view;
  PlainContext context(&view);
  TestDrawer drawer(&view, &context);
  GRep rep;
  rep.setTag(1);
  GGroup group;
  group.setTag(500);
  OwnerArr<Pick> picks;
  Arr<Pick*> pointers;
  for (int tag = 0; tag < state.range(0); ++tag) {
    picks.append(Owner<Pick>(new Pick(ElementId(1))));
    picks.back()->pushTag(tag);
    pointers.append(picks.back().get());
  }
  drawer.setPicks(pointers);
  drawer.setKeepPicksInfo(!pointers.empty());
  Drawer const element(drawer, &rep);
  for (auto _ : state) {
    Drawer const node(element, &group);
    benchmark::DoNotOptimize(node.skipGNodeByPick());
  }
}
BENCHMARK(enterNode)->Name("a node, by the number of picks")->Arg(0)->Arg(1)->Arg(1000);

}
