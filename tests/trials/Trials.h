#pragma once
#include <cstdlib>
#include <gtest/gtest.h>

// Calls back with the number of each random trial. TRIALS=5000 tries so many instead of a few, FIRST_TRIAL=4711 begins
// with that one.
template<class Try> void forEachTrial(Try const& tryOne) {
  auto const environment = [](char const* name, int otherwise) {
    char const* const text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
  };
  int const first = environment("FIRST_TRIAL", 1), count = environment("TRIALS", 25);
  for (int trial = first; trial < first + count; ++trial) {
    SCOPED_TRACE("FIRST_TRIAL=" + std::to_string(trial));
    tryOne(unsigned(trial));
  }
}
