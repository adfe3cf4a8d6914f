/*
 * Measures building, copying, changing and checking a FacetedTopology, and finding its
 * silhouettes. torus() supplies plain arrays of points and facets, make() turns them into a mesh
 * with the wanted options and kind of normals, and the benchmarks work on such meshes. Most build
 * theirs ahead of the timed loop; build() is the one that times the making itself. The normals of
 * points are also computed on plain arrays, as a measure for the same work done through the mesh.
 */
#include "GNodes/Meshes/FacetedTopolSilhouettesCalculator.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Meshes/GPolyMeshViewSpecificData.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "tests/support/TestView.h"
#include <benchmark/benchmark.h>
#include <cmath>
#include <numbers>
#include <vector>

// A closed mesh of a million triangles: a torus.

namespace {

// Gives 1000 * 500 points, each the start of two triangles.
constexpr int numRound = 1000, numAcross = 500;

struct Arrays {
  Arr<double[3]> points;
  Arr<int[3]> facets;
};
Arrays const& torus() {
  static Arrays const arrays = [] {
    Arrays made;
    for (int i = 0; i < numRound; ++i)
      for (int k = 0; k < numAcross; ++k) {
        // a runs around the ring and b around the tube, whose center is 10 from the axis. With a
        // tube of radius 3, r lies between 7 and 13.
        double const a = 2 * std::numbers::pi * i / numRound, b = 2 * std::numbers::pi * k / numAcross;
        double const r = 10 + 3 * std::cos(b);
        made.points.append({r * std::cos(a), r * std::sin(a), 3 * std::sin(b)});
        // Index of a neighbor, wrapped in both directions so that the surface closes. It matches
        // the order in which points are appended: for i = 999 and k = 499, at(1, 1) is 0.
        auto const at = [&](int di, int dk) { return (i + di) % numRound * numAcross + (k + dk) % numAcross; };
        // Both triangles share the diagonal from at(0, 0) to at(1, 1) and turn the same way, so
        // that their normals point outward.
        made.facets.append({at(0, 0), at(1, 0), at(1, 1)});
        made.facets.append({at(0, 0), at(1, 1), at(0, 1)});
      }
    return made;
  }();
  return arrays;
}

Owner<FacetedTopology> make(int options, NormalsFlag flag) {
  Owner<FacetedTopology> mesh(FacetedTopology::createFacetedTopology(options));
  double const up[3] = {0, 0, 1};
  mesh->setNormalsFlag(flag, up, false);
  mesh->addPoints(torus().points, up, false, nullptr);
  mesh->addFacets(torus().facets, nullptr, nullptr);
  return mesh;
}

void build(benchmark::State& state, NormalsFlag flag) {
  // Makes the arrays now, or the first iteration would pay for them.
  torus();
  for (auto _ : state) benchmark::DoNotOptimize(make(FTO_Big, flag));
  // One more mesh, made outside the timed loop, divided by its million triangles.
  state.counters["bytes/triangle"] = make(FTO_Big, flag)->getMemorySize(true) / 1e6;
}

// The loop that both of the next two run.
template<class Real, class Facets>
void addFacetNormals(Real const (*points)[3], Facets const& facets, Real (*normals)[3]) {
  // Adds to normals without clearing them, so the caller has to pass zeros.
  for (auto const& f : facets) {
    Real u[3], v[3];
    for (int k = 0; k < 3; ++k) {
      u[k] = points[f[1]][k] - points[f[0]][k];
      v[k] = points[f[2]][k] - points[f[0]][k];
    }
    // Left at its length, which is twice the area of the facet, so large facets weigh more in the
    // sum at a corner. Legs of 1 along x and y give (0, 0, 1) for an area of 1/2.
    Real const n[3] = {u[1] * v[2] - u[2] * v[1], u[2] * v[0] - u[0] * v[2], u[0] * v[1] - u[1] * v[0]};
    for (int const corner : f)
      for (int k = 0; k < 3; ++k) normals[corner][k] += n[k];
  }
}

void vertexNormalsOfPlainArrays(benchmark::State& state) {
  std::vector<std::array<float, 3>> points, normals;
  for (auto const& p : torus().points) points.push_back({float(p[0]), float(p[1]), float(p[2])});
  normals.resize(points.size());
  auto* const out = reinterpret_cast<float(*)[3]>(normals.data());
  for (auto _ : state) {
    std::fill(normals.begin(), normals.end(), std::array<float, 3>());
    addFacetNormals(reinterpret_cast<float const(*)[3]>(points.data()), torus().facets, out);
    for (std::size_t i = 0; i < normals.size(); ++i) vecUnit(out[i], out[i]);
    // Makes the compiler assume that the normals are read, so it can't drop the writes.
    benchmark::ClobberMemory();
  }
}

// Read, computed, and put back into the mesh.
void vertexNormals(benchmark::State& state) {
  Owner<FacetedTopology> const mesh = make(FTO_Big, NF_OnePerPoint);
  Arr<float[3]> points, normals;
  Arr<int[3]> facets;
  for (auto _ : state) {
    mesh->getPoints(points);
    mesh->getFacets(facets);
    // Without this, resize() to the same size would keep the sums of the iteration before.
    normals.clear();
    normals.resize(points.size());
    addFacetNormals(points.data(), facets, normals.data());
    for (int i = 0; i < normals.size(); ++i) {
      double const normal[3] = {normals[i][0], normals[i][1], normals[i][2]};
      mesh->changePoint(i, nullptr, normal, true, nullptr);
    }
  }
}

void assignTo(benchmark::State& state, int options) {
  Owner<FacetedTopology> const source = make(FTO_Big, NF_OnePerPoint), target = make(options, NF_OnePerPoint);
  for (auto _ : state) target->assign(*source);
}

// The same mesh serves all iterations, so each run gets what the last one left behind. Making it
// is not timed.
template<class Run> void whole(benchmark::State& state, NormalsFlag flag, Run run) {
  Owner<FacetedTopology> const mesh = make(FTO_Big, flag);
  for (auto _ : state) run(*mesh);
}
void removeUnused(benchmark::State& state) {
  // Every point of the torus is a corner of some facet, so there are no unused points to find.
  whole(state, NF_OnePerPoint, [](FacetedTopology& mesh) { mesh.removeUnusedData(); });
}
void checkSanity(benchmark::State& state) {
  whole(state, NF_OnePerFacet, [](FacetedTopology& mesh) { benchmark::DoNotOptimize(mesh.checkSanity(true)); });
}

int countEdges(FacetedTopolSilhouettesCalculator const& calculator) {
  int count = 0;
  // Walks through all edges, so that a benchmark pays for finding each of them and not just for
  // the setup.
  for (FacetedTopolBoundaryOrSilhouetteEdgeIterator it(&calculator, false); !it.isDone(); it.increment()) ++count;
  return count;
}
void neighborsAndBoundary(benchmark::State& state) {
  whole(state, NF_OneForAll, [](FacetedTopology& mesh) {
    double const up[3] = {0, 0, 1};
    // The calculator is made anew in each iteration, so its setup is timed, unlike in
    // silhouettesFromElsewhere, which makes one ahead of the loop and then just moves the view.
    benchmark::DoNotOptimize(countEdges({&mesh, Projection_Parallel, up, 3e-5}));
  });
}
void silhouettesFromElsewhere(benchmark::State& state, ProjectionMethodType projection) {
  Owner<FacetedTopology> const mesh = make(FTO_Big, NF_OneForAll);
  double from[3] = {30, 20, 10};
  FacetedTopolSilhouettesCalculator calculator(mesh.get(), projection, from, 3e-5);
  for (auto _ : state) {
    // A new position each time, so that no result for the same view can be used again.
    from[0] += 0.1;
    calculator.setView(projection, from);
    benchmark::DoNotOptimize(countEdges(calculator));
  }
}
// As a node of the tree is asked for them, each time for a new view
void linesInView(benchmark::State& state) {
  GPolyMesh mesh;
  // The mesh from make() is a temporary that lives until assign() has returned.
  mesh.getFacetedTopologyForWrite(FTO_Big).assign(*make(FTO_Big, NF_OneForAll));
  double angle = 0;
  auto const look = [&] {
    angle += 0.01;
    benchmark::DoNotOptimize(mesh.getSilhouetteInfo(TestView(12, {std::cos(angle), std::sin(angle), 1})));
  };
  look();  // which facets are neighbors is found once
  for (auto _ : state) look();
}
void transform(benchmark::State& state) {
  // A tiny step, because the shifts add up in the one mesh: 1000 iterations move it by 1.
  Trf const trf(XYZ(0, 0, 1e-3));
  whole(state, NF_OnePerPoint, [&trf](FacetedTopology& mesh) { mesh.transform(trf); });
}

}

BENCHMARK_CAPTURE(build, oneNormal, NF_OneForAll)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(build, normalsOfFacets, NF_OnePerFacet)->Unit(benchmark::kMillisecond);
BENCHMARK(vertexNormalsOfPlainArrays)->Unit(benchmark::kMillisecond);
BENCHMARK(vertexNormals)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(assignTo, same, FTO_Big)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(assignTo, doubles, FTO_Big | FTO_DoublePoints)->Unit(benchmark::kMillisecond);
BENCHMARK(removeUnused)->Unit(benchmark::kMillisecond);
BENCHMARK(checkSanity)->Unit(benchmark::kMillisecond);
BENCHMARK(transform)->Unit(benchmark::kMillisecond);
BENCHMARK(neighborsAndBoundary)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(silhouettesFromElsewhere, parallel, Projection_Parallel)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(silhouettesFromElsewhere, perspective, Projection_Perspective)->Unit(benchmark::kMillisecond);
BENCHMARK(linesInView)->Unit(benchmark::kMillisecond);
