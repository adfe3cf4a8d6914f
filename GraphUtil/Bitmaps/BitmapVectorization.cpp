/*
 * Draws a bitmap on a device without its transparent pixels. Rows are scanned for runs of opaque
 * pixels; each run is drawn as a filled rectangle or a small 24 bit image and then marked
 * transparent in the bitmap itself. Drawing as one image skips the scan and leaves the bitmap
 * unchanged.
 */
#include "GraphUtil/Bitmaps/BitmapChecks.h"
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "GraphUtil/Contexts/GContext.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>

namespace {

void drawPixels(CDC& dc, CBitmap const& bitmap, CRect const& part, CRect const& place) {
  Owner<CBitmap> const opaque = DisplayUtil::createBitmap(part.Width(), part.Height(), 24);
  if (!gfx::hasPixels(opaque.get())) return;
  DisplayUtil::copyBitmap32to24(&bitmap, opaque.get(), part);
  dc.StretchBlt(place.left, place.top, place.Width(), place.Height(), *opaque, {0, 0, part.Width(), part.Height()});
}

}

void DisplayUtil::vectorizeTransparentBitmap(CDC* dc, CBitmap* bitmap, CRect const& source, CRect const& destination,
                                             VectorizationType type) {
  // The test for emptiness also checks bitmap and rectangle for the direct access below, and rules
  // out a source width or height of 0 in the divisions.
  if (!gfx::check(dc != nullptr) || isBitmapEmpty(bitmap, source)) return;
  CRect const whole{destination.left, -destination.top, destination.right, -destination.bottom};
  if (type == Vectorize_Polygons)
    return dbgWarn(8, "GraphUtil/DisplayUtil", "Polygonal vectorization is not supported now.");
  if (type == Vectorize_OneImage) return drawPixels(*dc, *bitmap, source, whole);

  double const width = double(std::abs(destination.Width())) / source.Width(),
               height = double(std::abs(destination.Height())) / source.Height();
  // A run's end and the next one's start are rounded alike, so neighbours meet without gap or
  // overlap: 3 pixels stretched over 10 have edges at 0, 3, 7 and 10.
  auto const toColumn = [&](int x) { return whole.left + gfx::roundToInt((x - source.left) * width); };
  auto const toRow = [&](int y) { return whole.top - gfx::roundToInt((y - source.top) * height); };
  for (int y = source.top; y < source.bottom; ++y) {
    auto* const words = reinterpret_cast<std::uint32_t*>(bitmap->row(y));
    for (int x = source.left, end; x < source.right; x = end) {
      std::uint32_t const first = words[x];
      end = x + 1;
      if (!gfx::isOpaque(first)) continue;
      while (end < source.right && (type == Vectorize_Strips ? gfx::isOpaque(words[end]) : words[end] == first)) ++end;
      CRect const place{toColumn(x), toRow(y), toColumn(end), toRow(y + 1)};
      if (type == Vectorize_Strips) drawPixels(*dc, *bitmap, {x, y, end, y + 1}, place);
      else dc->FillSolidRect(place, gfx::swapRedAndBlue(first));
      // This wipes the colours too, so it has to come after drawPixels has read them.
      std::fill(words + x, words + end, 0xFF000000);
    }
  }
}
