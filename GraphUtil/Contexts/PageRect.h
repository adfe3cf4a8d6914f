#pragma once
#include "platform/gdi/Rect.h"
#include "platform/geometry/Outline2d.h"

namespace gfx {

// A rectangle of pixels as it lies on the page, where y points up
inline CRect toPage(CRect const& r) { return {r.left, -r.bottom, r.right, -r.top}; }
inline Outline2d toPageOutline(CRect const& r) {
  return {double(r.left), -double(r.bottom), double(r.right), -double(r.top)};
}

}
