#pragma once
#include "platform/foundation/Arr.h"
#include <cstdint>

namespace gfx {

// The 16 bits of a pixel pattern, from the highest on, as lengths: drawn, left out, drawn ... The first is 0 when the
// pattern begins with a clear bit.
inline BoundedArr<int, 18> getPatternRuns(std::uint16_t pattern) {
  BoundedArr<int, 18> runs;
  runs.append(0);
  for (int bit = 15; bit >= 0; --bit) {
    bool const isDrawn = pattern >> bit & 1, isInDrawnRun = runs.size() % 2 == 1;
    if (isDrawn != isInDrawnRun) runs.append(0);
    ++runs.back();
  }
  return runs;
}

}
