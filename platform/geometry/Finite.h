#pragma once
#include "platform/geometry/Outline.h"
#include <algorithm>
#include <cmath>

// Coordinates from damaged data may be infinite, or no numbers at all.
namespace gfx {

inline bool isFinite(double const* p) { return std::isfinite(p[0]) && std::isfinite(p[1]) && std::isfinite(p[2]); }

// A box whose axes end where transforms still give numbers: far beyond any model
inline Outline makeFinite(Outline box) {
  constexpr double farthest = 1e15;
  for (int axis = 0; axis < 3; ++axis) {
    if (!(box[0][axis] <= box[1][axis])) continue;  // empty
    for (int corner : {0, 1}) box[corner][axis] = std::clamp(box[corner][axis], -farthest, farthest);
  }
  return box;
}

}
