#pragma once
#include "examples/house/model/Model.h"
#include "examples/house/views/PlanPicture.h"
#include "platform/gdi/RasterImage.h"
#include "platform/services/Options.h"
#include <benchmark/benchmark.h>
#include <malloc.h>

// What is measured of every large plan. The benchmark's argument is the number of workers.

inline std::size_t bytesInUse() {
  auto const memory = mallinfo2();
  return memory.uordblks + memory.hblkhd;
}

class Workers {
public:
  explicit Workers(benchmark::State const& state) : m_count(int(state.range(0))) {
    getOptionsForWrite().poolWorkers = m_count;
  }
  Workers(Workers const&) = delete;
  ~Workers() { getOptionsForWrite().poolWorkers = -1; }
  void draw(PlanPicture& plan, ARasterImage& picture) const {
    plan.setParallel(m_count > 0);
    plan.draw(&picture);
  }
private:
  int const m_count;
};

// Site: has a model, a picture, and makePlan() for a new plan of it
template<class Site> void drawFirst(benchmark::State& state, Site& site) {
  Workers const workers(state);
  std::size_t bytes = 0;
  for (auto _ : state) {
    std::size_t const before = bytesInUse();
    PlanPicture plan = site.makePlan();
    workers.draw(plan, site.picture);
    bytes = bytesInUse() - before;
  }
  state.counters["bytes an element"] = double(bytes) / site.model.numElements();
}

inline void drawAgain(benchmark::State& state, PlanPicture plan, ARasterImage& picture) {
  Workers const workers(state);
  workers.draw(plan, picture);
  for (auto _ : state) workers.draw(plan, picture);
}
