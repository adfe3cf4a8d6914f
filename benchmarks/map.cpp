#include "GNodes/Curves/GPolyLine.h"
#include "benchmarks/PlanDrawing.h"
#include "examples/house/model/PlanStyles.h"
#include "platform/geometry/Outline2d.h"
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <random>
#include <vector>

// A map: 900,000 elements of one polyline each, with 8 million points in all. Most are a few pixels large.
//   benchmark_map [--benchmark_...] [number of elements]

static int numElements = 900'000;
static constexpr int width = 2000, height = 1000;  // pixels, and feet of the whole map

namespace {

struct Kind {
  double share;                 // of all elements
  int leastPoints, mostPoints;  // of a polyline
  double step, turn;            // from point to point, in feet; up to so many radians to either side
  ElementId category;
} constexpr kinds[] = {
    {0.90, 3, 9, 0.8, 0.8, OST_Furniture},  // lanes
    {0.08, 10, 30, 1, 0.5, OST_Parking},    // roads
    {0.02, 50, 150, 1, 0.3, OST_Planting},  // streams
};

struct Map {
  Map() {
    std::size_t const before = bytesInUse();
    std::mt19937 random(1);
    auto const pick = [&](double from, double to) { return from + (to - from) * random() / 0x1p32; };
    int const columns = int(std::sqrt(numElements * double(width) / height)) + 1;
    double const distance = double(width) / columns;
    Arr<XYZ> points;
    for (int i = 0; i < numElements; ++i) {
      double share = pick(0, 1);
      Kind const* kind = kinds;
      while (share > kind->share && kind + 1 < std::end(kinds)) share -= (kind++)->share;
      XYZ point((i % columns + pick(0, 1)) * distance, -(i / columns + pick(0, 1)) * distance, 0);
      double direction = pick(0, 2 * std::numbers::pi);
      points.resize(int(pick(kind->leastPoints, kind->mostPoints + 1)));
      for (XYZ& each : points) {
        each = point;
        point = point + pick(0.5, 1.5) * kind->step * XYZ(std::cos(direction), std::sin(direction), 0);
        direction += kind->turn * pick(-1, 1);
      }
      addPolyline(points, kind->category);
    }
    bytes = bytesInUse() - before;
  }
  void addPolyline(Arr<XYZ> const& points, ElementId category) {
    auto* const line = new GPolyLine;
    line->setCoord(points);
    line->setGStyleId(styleOf(category));
    GElement* const element = model.addElement();
    element->attachSubNode(line, -1);
    element->setBBox(static_cast<DBView const*>(nullptr));
  }

  Model model;
  std::size_t bytes;  // that it takes
  ARasterImage picture{width, height};
  // zoom: pixels a foot
  PlanPicture makePlan(double zoom = 1) const {
    return PlanPicture(model, width, height, 1152 / zoom, XYZ(width / 2, -height / 2, 0));
  }
};

// 60 elements begin in view, and as many reach into it
double zoomedIn() { return std::sqrt(numElements / 60.0); }

Map& map() {
  static Map theMap;
  return theMap;
}

void firstDraw(benchmark::State& state) {
  drawFirst(state, map());
  state.counters["bytes of its graphics"] = double(map().bytes) / numElements;
}
BENCHMARK(firstDraw)->ArgName("workers")->Arg(0)->Arg(7)->Unit(benchmark::kMillisecond)->UseRealTime();

void redraw(benchmark::State& state) { drawAgain(state, map().makePlan(), map().picture); }
BENCHMARK(redraw)->ArgName("workers")->Arg(0)->Arg(7)->Unit(benchmark::kMillisecond)->UseRealTime();

// Most points fall on the pixel of the one before, as on real maps.
void redrawFromAfar(benchmark::State& state) { drawAgain(state, map().makePlan(0.3), map().picture); }
BENCHMARK(redrawFromAfar)->ArgName("workers")->Arg(0)->Unit(benchmark::kMillisecond)->UseRealTime();

void redrawZoomedIn(benchmark::State& state) { drawAgain(state, map().makePlan(zoomedIn()), map().picture); }
BENCHMARK(redrawZoomedIn)->ArgName("workers")->Arg(0)->Arg(7)->Unit(benchmark::kMillisecond)->UseRealTime();

// The measure: all that has to happen for an element out of view
void testBoxes(benchmark::State& state) {
  std::vector<Outline2d> boxes;
  for (GElement const* element : map().model.getElements()) {
    double box[2][3];
    element->getBBox(box);
    boxes.push_back({box[0][0], box[0][1], box[1][0], box[1][1]});
  }
  double const zoom = zoomedIn(), x = width / 2 / zoom, y = height / 2 / zoom;
  Outline2d const view{width / 2 - x, -height / 2 - y, width / 2 + x, -height / 2 + y};
  int numVisible = 0;
  for (auto _ : state) {
    numVisible = 0;
    for (Outline2d const& box : boxes)
      numVisible += box.xMin <= view.xMax && box.xMax >= view.xMin && box.yMin <= view.yMax && box.yMax >= view.yMin;
    benchmark::DoNotOptimize(numVisible);
  }
  state.counters["visible"] = numVisible;
}
BENCHMARK(testBoxes)->Unit(benchmark::kMillisecond);

}

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  if (argc > 1) numElements = std::max(1, std::atoi(argv[1]));
  benchmark::RunSpecifiedBenchmarks();
}
