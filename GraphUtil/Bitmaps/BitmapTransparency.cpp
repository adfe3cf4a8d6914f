/*
 * Changes and tests the transparency of 32 bit pixels and turns colours into grey. The top byte of
 * a word is the transparency, 0 for opaque and 255 for transparent. Functions that take a
 * rectangle first make sure that it lies in a 32 bit bitmap and touch no pixel otherwise.
 */
#include "GraphUtil/Bitmaps/BitmapChecks.h"
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include <algorithm>

using gfx::check, gfx::hasPixels, gfx::hasWords, gfx::isOpaque, gfx::swapRedAndBlue;

namespace {

constexpr COLORREF keyColor = 0x808000, keyColorOf16Bits = 0x848200;

// The weights add up to 1, so the result stays within a byte; the fraction is cut off. Pure red,
// 255, gives 76.
std::uint8_t getGrey(int red, int green, int blue) { return std::uint8_t(0.299 * red + 0.587 * green + 0.114 * blue); }

// False, after a report, when there is nothing to work on
bool isUsable(CBitmap const* bitmap, CRect const& rect) {
  if (!hasPixels(bitmap)) dbgWarn(8, "GraphUtil/DisplayUtil", bitmap ? "Invalid 32 bitmap." : "Invalid bitmap.");
  return hasPixels(bitmap) && check(hasWords(*bitmap, rect) && rect.top < bitmap->height);
}

}

namespace DisplayUtil {

Owner<CBitmap> makeTransparentBitmap(CBitmap const* bitmap, COLORREF keyReplacement, COLORREF orValue) {
  if (!check(bitmap != nullptr) || !hasPixels(bitmap)) return nullptr;
  Owner<CBitmap> result = createBitmap(bitmap->width, bitmap->height, 32);
  if (!hasPixels(result.get())) return nullptr;
  std::uint32_t const key = swapRedAndBlue(bitmap->bitsPerPixel == 16 ? keyColorOf16Bits : keyColor);
  std::uint32_t const replacement = swapRedAndBlue(keyReplacement), added = swapRedAndBlue(orValue);
  for (int y = 0; y < bitmap->height; ++y) {
    auto* words = reinterpret_cast<std::uint32_t*>(result->row(y));
    for (int x = 0; x < bitmap->width; ++x) {
      std::uint32_t const word = bitmap->pixel(x, y);
      // The whole word is compared, its top byte included. The replacement goes in as it is,
      // without the added bits.
      words[x] = word == key ? replacement : word | added;
    }
  }
  return result;
}

void prepareTranspBitmap(CBitmap* bitmap, CRect const& rect, COLORREF color, std::uint32_t addedTransparency) {
  if (!hasPixels(bitmap) || !check(hasWords(*bitmap, rect))) return;
  std::uint32_t const newColor = swapRedAndBlue(color), added = std::min(addedTransparency, 255u);
  bitmap->forEachPixel(rect, [=](std::uint32_t& word) {
    std::uint32_t const grey = word & 0xFF;
    // Grey 64 with 10 added gives 10 + 255 - 64 = 201 as transparency; white with 0 added gives 0.
    // The cap at 255 keeps the sum inside the top byte. The colour is or-ed in, so bits in its own
    // top byte would change the transparency.
    if (isOpaque(word) && word != 0) word = std::min(added + 255 - grey, 255u) << 24 | newColor;
  });
}

void invertBitmapTransparency(CBitmap* bitmap, CRect const& rect) {
  if (isUsable(bitmap, rect)) bitmap->forEachPixel(rect, [](std::uint32_t& word) { word |= 0xFF000000; });
}

bool isBitmapEmpty(CBitmap const* bitmap, CRect const& rect) {
  // An unusable bitmap counts as empty, so a caller that draws only when something is opaque stops
  // there too.
  if (!isUsable(bitmap, rect)) return true;
  for (int y = rect.bottom - 1; y >= rect.top; --y) {
    auto const* words = reinterpret_cast<std::uint32_t const*>(bitmap->row(y));
    if (std::any_of(words + rect.left, words + rect.right, isOpaque)) return false;
  }
  return true;
}

std::uint8_t convertColorToMonochrome(COLORREF color) {
  return getGrey(color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF);
}

void convertToMonochrome(CBitmap* bitmap) {
  if (!hasPixels(bitmap) || bitmap->bitsPerPixel != 24) return;
  for (int y = 0; y < bitmap->height; ++y) {
    std::uint8_t* pixel = bitmap->row(y);
    for (int x = 0; x < bitmap->width; ++x, pixel += 3) std::fill_n(pixel, 3, getGrey(pixel[2], pixel[1], pixel[0]));
  }
}

}
