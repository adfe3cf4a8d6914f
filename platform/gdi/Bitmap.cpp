#include "platform/gdi/Bitmap.h"
#include <cstring>
#include <new>

bool CBitmap::CreateDIBSection(int newWidth, int newHeight, int newBitsPerPixel) {
  *this = CBitmap();
  if (gfx::bitmapsToFail > 0) {
    --gfx::bitmapsToFail;
    return false;
  }
  if (newWidth < 1 || newHeight < 1 || (newBitsPerPixel != 16 && newBitsPerPixel != 24 && newBitsPerPixel != 32)) return false;
  std::int64_t const newBytesPerRow = (std::int64_t(newWidth) * newBitsPerPixel + 31) / 32 * 4;
  if (newBytesPerRow > 0x7FFFFFFF / newHeight) return false;
  try {
    bits.resize(std::size_t(newBytesPerRow) * newHeight);
  } catch (std::bad_alloc const&) {
    return false;
  }
  width = newWidth;
  height = newHeight;
  bitsPerPixel = newBitsPerPixel;
  bytesPerRow = int(newBytesPerRow);
  return true;
}

std::uint32_t CBitmap::pixel(int x, int y) const {
  std::uint8_t const* const place = row(y) + std::size_t(x) * (bitsPerPixel / 8);
  if (bitsPerPixel == 24) return place[0] | place[1] << 8 | place[2] << 16;
  if (bitsPerPixel == 32) {
    std::uint32_t word;
    std::memcpy(&word, place, sizeof word);
    return word;
  }
  // 5-6-5: the high bits are repeated below, so that white stays white
  std::uint32_t const word = place[0] | place[1] << 8, red = word >> 11, green = word >> 5 & 0x3F, blue = word & 0x1F;
  return (red << 3 | red >> 2) << 16 | (green << 2 | green >> 4) << 8 | (blue << 3 | blue >> 2);
}
