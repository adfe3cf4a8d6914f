#pragma once
#include "platform/foundation/ColorRef.h"
#include "platform/gdi/Rect.h"
#include <cstddef>
#include <vector>

// Pixels in memory: bottom row first, each row padded to 4 bytes.
//   32 bits  the word 0xTTRRGGBB. T is the transparency: 0 opaque (drawn), 255 clear
//   24 bits  the bytes blue, green, red
//   16 bits  5-6-5, only as a source
class CBitmap {
public:
  int width = 0, height = 0, bitsPerPixel = 0, bytesPerRow = 0;  // all 0: it holds no pixels
  std::vector<std::uint8_t> bits;

  // New pixels, all 0. False, and no pixels, for a size below 1, more than 2 GB, another depth, or when memory is
  // short.
  bool CreateDIBSection(int newWidth, int newHeight, int newBitsPerPixel);

  // y counts from the top row; nothing is checked
  std::uint8_t* row(int y) { return bits.data() + std::size_t(height - 1 - y) * bytesPerRow; }
  std::uint8_t const* row(int y) const { return bits.data() + std::size_t(height - 1 - y) * bytesPerRow; }
  std::uint32_t pixel(int x, int y) const;  // 0xTTRRGGBB, whatever the depth

  // Ordered corners, all inside. Ask before touching pixels.
  bool contains(CRect const& r) const {
    return 0 <= r.left && r.left <= r.right && r.right <= width && 0 <= r.top && r.top <= r.bottom &&
           r.bottom <= height;
  }

  // Calls change(word) for each pixel of a 32-bit bitmap, bottom row first, each row from the left. The rectangle must
  // be contained.
  template<class Change> void forEachPixel(CRect const& r, Change change) {
    for (int y = r.bottom - 1; y >= r.top; --y) {
      auto* words = reinterpret_cast<std::uint32_t*>(row(y));
      for (int x = r.left; x < r.right; ++x) change(words[x]);
    }
  }
};

struct BITMAPINFO {  // the 40 bytes before the pixels of a BMP file
  std::uint32_t biSize = 40;
  std::int32_t biWidth = 0, biHeight = 0;  // height above 0: bottom row first
  std::uint16_t biPlanes = 1, biBitCount = 0;
  std::uint32_t biCompression = 0, biSizeImage = 0;
  std::int32_t unused[4] = {};
};

namespace gfx {

constexpr bool isOpaque(std::uint32_t word) { return word < 0x1000000; }  // a pixel of 32 bits

// COLORREF to pixel word and back: red and blue change places, the top byte stays.
constexpr std::uint32_t swapRedAndBlue(std::uint32_t c) {
  return (c & 0xFF00FF00) | (c & 0xFF) << 16 | (c >> 16 & 0xFF);
}

inline int bitmapsToFail = 0;  // for tests: so many of the next CreateDIBSection calls fail

}
