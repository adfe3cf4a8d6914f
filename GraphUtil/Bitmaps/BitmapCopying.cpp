/*
 * Creates, copies, fills, combines, crops and scales bitmaps in memory. The copying functions
 * first test bitmaps and rectangles, warn or assert when something doesn't fit, and then work
 * directly on rows or on 32 bit words. New bitmaps come from createBitmap, whose result has to be
 * tested with hasPixels, since it may be null or empty. The top byte of a 32 bit word holds
 * transparency, 0 for opaque and 255 for transparent.
 */
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "GraphUtil/Bitmaps/BitmapChecks.h"
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "platform/gdi/DeviceContext.h"
#include <cstring>
#include <utility>

using gfx::check, gfx::hasPixels, gfx::hasWords;

namespace {

// Relies on the callers for rectangles of one size inside their bitmaps and for equal depths.
// Columns are turned into bytes: at 24 bits column 10 starts 30 bytes into its row.
void copyRows(CBitmap& to, CRect const& toRect, CBitmap const& from, CRect const& fromRect) {
  int const bytesPerPixel = from.bitsPerPixel / 8;
  for (int row = fromRect.Height() - 1; row >= 0; --row)
    std::memmove(to.row(toRect.top + row) + std::size_t(toRect.left) * bytesPerPixel,
                 from.row(fromRect.top + row) + std::size_t(fromRect.left) * bytesPerPixel,
                 std::size_t(fromRect.Width()) * bytesPerPixel);
}

// The largest rectangle of the picture's proportions in the middle of the frame
CRect fitInto(int width, int height, CBitmap const& picture) {
  double const fittingWidth = height * (double(picture.width) / picture.height),
               fittingHeight = width * (double(picture.height) / picture.width);
  // The slack of 1 goes with the truncation below: a side less than a pixel too long is still cut
  // to the frame's size. A 200x100 picture in a 100x100 frame has a fitting height of 50, under
  // 101, so it takes the full width and gets {0, 25, 100, 75}; a 100x200 picture gets {25, 0, 75,
  // 100}.
  bool const fillHeight = picture.width < picture.height ? fittingWidth < width + 1. : fittingHeight >= height + 1.;
  int const w = fillHeight ? int(fittingWidth) : width, h = fillHeight ? height : int(fittingHeight);
  int const x = (width - w) / 2, y = (height - h) / 2;
  return {x, y, x + w, y + h};
}

}

namespace DisplayUtil {

Owner<CBitmap> createBitmap(int width, int height, int bitsPerPixel) {
  if (width < 1 || height < 1) {
    dbgWarn(8, "GraphUtil/DisplayUtil", "Invalid size of bitmap.");
    return nullptr;
  }
  Owner<CBitmap> bitmap(new CBitmap);
  if (!bitmap->CreateDIBSection(width, height, bitsPerPixel)) {
    dbgWarn(8, "GraphUtil/DisplayUtil",
            "Could not create a %dx%dx%d bitmap. Probably memory is low. Trying to free triangles memory.", width,
            height, bitsPerPixel);
    GNodeViewSpecificDataManager::clear();
    bitmap->CreateDIBSection(width, height, bitsPerPixel);
  }
  return bitmap;
}

// The pointer leads into the bitmap's own storage and can't outlive it. When the answer is null,
// the outputs keep their old values.
std::uint8_t const* getBitmapInfo(CBitmap const* bitmap, int* width, int* height, BITMAPINFO* info) {
  if (!hasPixels(bitmap)) return nullptr;
  if (width) *width = bitmap->width;
  if (height) *height = bitmap->height;
  if (info)
    *info = {.biWidth = bitmap->width,
             .biHeight = bitmap->height,
             .biBitCount = std::uint16_t(bitmap->bitsPerPixel),
             .biSizeImage = std::uint32_t(bitmap->bits.size())};
  return bitmap->bits.data();
}

Owner<CBitmap> duplicateBitmap(CBitmap const* bitmap) {
  char const* fault = nullptr;
  Owner<CBitmap> copy;
  if (!hasPixels(bitmap)) fault = "Invalid bitmap.";
  else if (bitmap->bitsPerPixel != 24 && bitmap->bitsPerPixel != 32) fault = "Invalid format of bitmap to copy.";
  else if (copy = createBitmap(bitmap->width, bitmap->height, bitmap->bitsPerPixel); !hasPixels(copy.get()))
    fault = "Unable to create copy of bitmap.";
  if (fault) {
    dbgWarn(8, "GraphUtil/DisplayUtil", "%s", fault);
    return nullptr;
  }
  copy->bits = bitmap->bits;
  return copy;
}

void copyBitmap(CBitmap* to, CRect const& toRect, CBitmap const* from, CRect const& fromRect) {
  if (!hasPixels(to) || !hasPixels(from)) return dbgWarn(8, "GraphUtil/DisplayUtil", "Invalid bitmap to copy.");
  if (check(to->bitsPerPixel == from->bitsPerPixel && from->bitsPerPixel >= 24) &&
      check(to->contains(toRect) && from->contains(fromRect)) &&
      check(toRect.Width() == fromRect.Width() && toRect.Height() == fromRect.Height()))
    copyRows(*to, toRect, *from, fromRect);
}

void copyBitmap32to24(CBitmap const* from, CBitmap* to, CRect const& rect) {
  if (!hasPixels(to) || !hasPixels(from)) return dbgWarn(8, "GraphUtil/DisplayUtil", "Invalid bitmap to copy.");
  // Of the rectangle just the left and bottom edges are used; the size comes from the target. With
  // rect.bottom 40 and a target of 10 rows, rows 30 to 39 are read, so a bottom below the target's
  // height would give negative rows.
  bool const fits = rect.left >= 0 && rect.left <= from->width - to->width && rect.bottom <= from->height &&
                    rect.bottom >= to->height;
  if (!check(from->bitsPerPixel == 32 && to->bitsPerPixel == 24) || !check(fits)) return;
  for (int y = 0; y < to->height; ++y) {
    std::uint8_t const* source = from->row(rect.bottom - to->height + y) + std::size_t(rect.left) * 4;
    std::uint8_t* target = to->row(y);
    // The first three bytes are the colour; the fourth, the transparency, is left behind.
    for (int x = 0; x < to->width; ++x, source += 4, target += 3) std::memcpy(target, source, 3);
  }
}

void copyBitmapToRawData(CBitmap const* bitmap, CRect const& rect, std::uint32_t* data, GRasterOperation operation) {
  if (!hasPixels(bitmap)) return dbgWarn(8, "GraphUtil/DisplayUtil", "Invalid bitmap to copy.");
  if (!check(hasWords(*bitmap, rect))) return;
  for (int y = rect.bottom - 1; y >= rect.top; --y) {
    auto const* words = reinterpret_cast<std::uint32_t const*>(bitmap->row(y));
    // Flipping the top byte turns transparency into alpha: 0x00112233 becomes 0xFF112233, and
    // 0xFF112233 becomes 0x00112233. With Xor both end as 0xFF112233.
    for (int x = rect.left; x < rect.right; ++x)
      *data++ = operation == GRasterOperation_Xor ? words[x] | 0xFF000000 : words[x] ^ 0xFF000000;
  }
}

void copyRawDataToBitmap(CBitmap* bitmap, CRect const& rect, std::uint32_t const* data) {
  if (!hasPixels(bitmap)) return dbgWarn(8, "GraphUtil/DisplayUtil", "Invalid bitmap to copy.");
  if (check(hasWords(*bitmap, rect))) bitmap->forEachPixel(rect, [&](std::uint32_t& word) { word = *data++; });
}

void updateBitmap32(CBitmap* bitmap, CRect const& rect, std::uint32_t word, bool replace) {
  if (!check(bitmap != nullptr)) return;
  if (!hasPixels(bitmap)) return dbgWarn(8, "GraphUtil/DisplayUtil", "Invalid 32 bitmap.");
  if (!check(hasWords(*bitmap, rect) && rect.top < bitmap->height)) return;
  if (replace) bitmap->forEachPixel(rect, [=](std::uint32_t& pixel) { pixel = word; });
  else bitmap->forEachPixel(rect, [=](std::uint32_t& pixel) { pixel |= word; });
}

void cleanBitmap32(CBitmap* bitmap, CRect const& rect, bool transparent, COLORREF color) {
  // COLORREF keeps red in the lowest byte, bitmap words keep blue there. Red, 0x0000FF, is written
  // as 0x00FF0000, or as 0xFFFF0000 when transparent.
  updateBitmap32(bitmap, rect, gfx::swapRedAndBlue(color) | (transparent ? 0xFF000000 : 0), true);
}

void cleanBitmap32Transparent(CBitmap* bitmap, CRect const& rect) { updateBitmap32(bitmap, rect, 0xFF000000, false); }

void combineBitmaps(CBitmap* to, CBitmap const* from, CRect const& rect, GRasterOperation operation) {
  if (!hasPixels(to) || !hasPixels(from)) return dbgWarn(8, "GraphUtil/DisplayUtil", "Invalid bitmap to combine.");
  if (!check(hasWords(*to, rect) && hasWords(*from, rect)) ||
      !check(to->width == from->width && to->height == from->height))
    return;
  // A pixel's distance from the first word serves as its index in the other bitmap. That finds the
  // same place because both were checked to have the same width, height and depth.
  auto const* source = reinterpret_cast<std::uint32_t const*>(from->bits.data());
  auto* const first = reinterpret_cast<std::uint32_t*>(to->bits.data());
  if (operation == GRasterOperation_Copy) {
    to->forEachPixel(rect, [=](std::uint32_t& word) {
      if (gfx::isOpaque(source[&word - first])) word = source[&word - first];
    });
  }
  if (operation == GRasterOperation_Xor)
    to->forEachPixel(rect, [=](std::uint32_t& word) { word ^= source[&word - first]; });
}

bool cropBitmap(CBitmap* bitmap, CRect const& rect) {
  if (!hasPixels(bitmap)) {
    dbgWarn(8, "GraphUtil/DisplayUtil", "Invalid bitmap to crop.");
    return false;
  }
  if (!check(bitmap->contains(rect))) return false;
  // The part is built apart from the original, so a failure here leaves the bitmap as it was. A
  // rectangle without width or height ends here too, as createBitmap then answers null.
  Owner<CBitmap> const part = createBitmap(rect.Width(), rect.Height(), bitmap->bitsPerPixel);
  if (!hasPixels(part.get())) return false;
  copyRows(*part, {0, 0, part->width, part->height}, *bitmap, rect);
  // After the swap `part` owns the old pixels and frees them at return; the caller's pointer stays
  // valid.
  std::swap(*bitmap, *part);
  return true;
}

Owner<CBitmap> resizeBitmap(CBitmap const* bitmap, int width, int height, bool keepAspect, bool markImage) {
  char const* fault = nullptr;
  Owner<CBitmap> result;
  if (width < 1 || height < 1) fault = "Invalid Arguments";
  else if (!hasPixels(bitmap) || bitmap->bitsPerPixel < 24) fault = "Invalid bitmap to copy.";
  else if (result = createBitmap(width, height, bitmap->bitsPerPixel); !hasPixels(result.get()))
    fault = "Couldn't create resulting image";
  if (fault) {
    dbgWarn(8, "GraphUtil/DisplayUtil", "%s", fault);
    return nullptr;
  }
  CRect const target = keepAspect ? fitInto(width, height, *bitmap) : CRect{0, 0, width, height};
  {
    // The context lives in a block of its own, so that it lets go of the result before the pixels
    // are changed directly below.
    CDC dc;
    dc.SelectObject(result.get());
    dc.StretchBlt(target.left, target.top, target.Width(), target.Height(), *bitmap,
                  {0, 0, bitmap->width, bitmap->height});
  }
  // Or-ing sets the top byte and keeps the colours. Bitmaps of 24 bits have no such byte, and
  // without keepAspect nothing lies beside the picture to tell it from.
  if (keepAspect && markImage && result->bitsPerPixel == 32) updateBitmap32(result.get(), target, 0xFF000000, false);
  return result;
}

}
