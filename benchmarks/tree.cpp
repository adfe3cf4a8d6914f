#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GRepViewSpecificData.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include "platform/objects/ObjectStore.h"
#include <benchmark/benchmark.h>

// Element graphics of 100,000 nodes: 1,000 groups in groups of ten.

static GNode* newGroup() { return new GGroup; }
static GNode* newLine() {
  double const ends[2][3] = {{0, 0, 0}, {1, 2, 3}};
  return new GLine(ends, -1);
}

static Owner<GElement> buildTree(GNode* (*newLeaf)() = newGroup) {
  Owner<GElement> element(new GElement);
  Arr<GNode*> outer;
  for (int i = 0; i < 100; ++i) {
    GGroup* middle = new GGroup;
    Arr<GNode*> inner;
    for (int j = 0; j < 10; ++j) {
      GGroup* group = new GGroup;
      Arr<GNode*> leaves;
      for (int k = 0; k < 99; ++k) leaves.append(newLeaf());
      group->attachSubNodes(leaves);
      inner.append(group);
    }
    middle->attachSubNodes(inner);
    outer.append(middle);
  }
  element->attachSubNodes(outer);
  return element;
}

static void buildAndFree(benchmark::State& state) {
  for (auto _ : state) buildTree();
}

static void attachOneByOne(benchmark::State& state) {
  for (auto _ : state) {
    GElement element;
    for (int i = 0; i < 100000; ++i) element.attachSubNode(new GGroup, -1);
  }
}

static void walk(benchmark::State& state) {
  Owner<GElement> const element = buildTree();
  for (auto _ : state) benchmark::DoNotOptimize(GRepViewSpecificData(element.get()).getNodeCount());
}

static void measure(benchmark::State& state, GNode* (*newLeaf)()) {
  Owner<GElement> const element = buildTree(newLeaf);
  for (auto _ : state) element->setBBox(static_cast<DBView const*>(nullptr));
}

static void copy(benchmark::State& state) {
  Owner<GElement> const element = buildTree();
  for (auto _ : state) benchmark::DoNotOptimize(copyObject(element.get()));
}

BENCHMARK(buildAndFree)->Unit(benchmark::kMillisecond);
BENCHMARK(attachOneByOne)->Unit(benchmark::kMillisecond);
BENCHMARK(walk)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(measure, groups, newGroup)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(measure, lines, newLine)->Unit(benchmark::kMillisecond);
BENCHMARK(copy)->Unit(benchmark::kMillisecond);
