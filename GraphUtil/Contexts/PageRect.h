#pragma once
#include "platform/gdi/Rect.h"
#include "platform/geometry/Outline2d.h"
#include "platform/numerics/Numbers.h"
#include <cmath>

namespace gfx {

// A rectangle of pixels as it lies on the page, where y points up
inline CRect toPage(CRect const& r) { return {r.left, -r.bottom, r.right, -r.top}; }
inline Outline2d toPageOutline(CRect const& r) {
  return {double(r.left), -double(r.bottom), double(r.right), -double(r.top)};
}

// Texts, pictures and symbols begin at whole pixels. They must look the same after scrolling by whole pixels: so places
// beside the window are rounded as those in it, and noise of computation doesn't count.
inline double roundDown(double place) { return std::floor(place + 1e-6); }
// The pixel that a point of the page lies in
inline CPoint findPixel(double x, double y) { return {truncToInt(roundDown(x)), truncToInt(roundDown(-y))}; }

}
