/*
 * Allocates the pixel memory of a bitmap and reads single pixels of different depths as one kind
 * of word. The size fields are set last, so a failed call leaves an empty bitmap.
 */
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Pixels.h"
#include <new>

bool CBitmap::CreateDIBSection(int newWidth, int newHeight, int newBitsPerPixel) {
  *this = CBitmap();
  if (gfx::bitmapsToFail > 0) {
    --gfx::bitmapsToFail;
    return false;
  }
  if (newWidth < 1 || newHeight < 1 || (newBitsPerPixel != 16 && newBitsPerPixel != 24 && newBitsPerPixel != 32))
    return false;
  // Rounds up to whole 32-bit words: 3 pixels of 24 bits give (72 + 31) / 32 = 3 words, 12 bytes.
  std::int64_t const newBytesPerRow = (std::int64_t(newWidth) * newBitsPerPixel + 31) / 32 * 4;
  // Divides because the product could overflow even 64 bits.
  if (newBytesPerRow > 0x7FFFFFFF / newHeight) return false;
  try {
    bits.resize(std::size_t(newBytesPerRow) * newHeight);
  } catch (std::bad_alloc const&) { return false; }
  width = newWidth;
  height = newHeight;
  bitsPerPixel = newBitsPerPixel;
  bytesPerRow = int(newBytesPerRow);
  return true;
}

std::uint32_t CBitmap::pixel(int x, int y) const {
  std::uint8_t const* const pixels = row(y);
  if (bitsPerPixel == 32) return reinterpret_cast<gfx::Pixel32 const*>(pixels)[x];
  if (bitsPerPixel == 24) return reinterpret_cast<gfx::Pixel24 const*>(pixels)[x];
  return reinterpret_cast<gfx::Pixel16 const*>(pixels)[x];
}
