#pragma once

namespace gfx {

// The item whose scale is nearest; of two equally near the first. The items ascend by scale. Null when there are none.
template<class Items, class ScaleOf> auto const* findNearestScale(Items const& items, double scale, ScaleOf scaleOf) {
  decltype(&*items.begin()) nearest = nullptr;
  for (auto const& item : items) {
    bool const isBelow = scaleOf(item) < scale;
    if (isBelow || !nearest || scaleOf(item) - scale < scale - scaleOf(*nearest)) nearest = &item;
    if (!isBelow) break;
  }
  return nearest;
}

}
