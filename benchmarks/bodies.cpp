// Making bodies and faceting them, which happens once for each level of detail; and the points of an edge, which are
// asked for in every picture, also by several threads that draw instances of one body.
#include "GNodes/Faces/FacetCntrl.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFaceIter.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "examples/house/bodies/Body.h"
#include "tests/support/Allocations.cpp"  // counts those of this program
#include <benchmark/benchmark.h>

// The numbers of the kinds are also the places in names: 0 the wall, 1 the column, 2 the cut one.
static Owner<Body> makeBody(int kind) {
  if (kind == 1) return cylinder(Trf(), 1, 10);
  if (kind == 2) return cylinder(Trf(), 1, 10, 0.5);
  return extrude({{{0, 0}, {3, 0}, {3, 7}, {6, 7}, {6, 0}, {20, 0}, {20, 9}, {0, 9}},
                  {{8, 3}, {8, 7}, {11, 7}, {11, 3}},
                  {{13, 3}, {13, 7}, {16, 7}, {16, 3}}},
                 Trf(), 0.5);
}
static char const* const names[] = {"wall with openings", "column", "column cut at a slant"};

static void make(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(makeBody(int(state.range(0))));
  state.SetLabel(names[state.range(0)]);
}
BENCHMARK(make)->DenseRange(0, 2);

static void facet(benchmark::State& state) {
  Owner<Body> const body = makeBody(int(state.range(0)));
  int numFacets = 0;
  for (auto _ : state) {
    // Starts again in each round, so that the counter tells the facets of one body and not of all
    // rounds.
    numFacets = 0;
    for (ConstGFaceIter it(body.get(), false, false); !it.isDone(); it.increment()) {
      FacetCntrl control;
      control.usesLod = true;
      control.faceLod = 12;
      // A new mesh for each face, so its making is part of the time.
      Owner<FacetedTopology> mesh(FacetedTopology::createFacetedTopology(0));
      it.data()->facet(control, mesh);
      numFacets += mesh->numFacets();
    }
  }
  state.SetLabel(names[state.range(0)]);
  state.counters["facets"] = numFacets;
}
BENCHMARK(facet)->DenseRange(0, 2);

static void edgePoints(benchmark::State& state) {
  // Static, so that all threads of a run ask the same body; the points go to an array of each
  // thread's own.
  static Owner<Body> const body = makeBody(2);
  GEdge const& rim = *ConstGEdgeIter(static_cast<GFace const*>(body->getSubNode(2))).data();
  Arr<double[3]> points;
  auto const call = [&] { rim.evaluatePnts2(&points, int(state.range(0))); };
  // Gives the array its size before the timing, so that the timed calls find storage to use again.
  call();
  for (auto _ : state) call();
  state.counters["allocations"] = benchmark::Counter(double(gfx::countAllocations(call)));
  // Counters of threads are added up. The average keeps this at the points of one call with 8
  // threads too, while the allocations above are the sum.
  state.counters["points"] = benchmark::Counter(points.size(), benchmark::Counter::kAvgThreads);
}
BENCHMARK(edgePoints)->Arg(4)->Arg(8)->Arg(12)->Threads(1)->Threads(8)->UseRealTime();
