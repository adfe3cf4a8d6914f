#pragma once
#include "platform/geometry/Outline.h"
#include <algorithm>
#include <cmath>

// Coordinates from damaged data may be infinite, or no numbers at all.
namespace gfx {

inline bool isFinite(double const* p) { return std::isfinite(p[0]) && std::isfinite(p[1]) && std::isfinite(p[2]); }

// A box whose axes end where transforms still give numbers: far beyond any model
inline Outline makeFinite(Outline const& box) {
  auto const limit = [](double x) {
    constexpr double farthest = 1e15;
    return std::max(std::min(x, farthest), -farthest);
  };
  XYZ const &low = box[0], &high = box[1];
  return {{limit(low.x), limit(low.y), limit(low.z)}, {limit(high.x), limit(high.y), limit(high.z)}};
}

}
