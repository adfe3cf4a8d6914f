#pragma once
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Region.h"
#include <functional>
#include <string>

// A white bitmap with a context under the flip, as drawing contexts use it: page point (x, y) is column x, row -y.
struct Canvas {
  explicit Canvas(int width = 120, int height = 120, int bitsPerPixel = 32) {
    bitmap.CreateDIBSection(width, height, bitsPerPixel);
    dc.SelectObject(&bitmap);
    clear();
    dc.SetWorldTransform({1, 0, 0, -1, 0, 0});
  }
  void clear() { std::fill(bitmap.bits.begin(), bitmap.bits.end(), 0xFF); }

  int count(COLORREF color) const {
    int result = 0;
    for (int y = 0; y < bitmap.height; ++y)
      for (int x = 0; x < bitmap.width; ++x) result += (bitmap.pixel(x, y) & 0xFFFFFF) == gfx::swapRedAndBlue(color);
    return result;
  }

  // Smallest rectangle around all pixels that aren't white
  CRect getInkBox() const {
    CRect box{bitmap.width, bitmap.height, 0, 0};
    for (int y = 0; y < bitmap.height; ++y)
      for (int x = 0; x < bitmap.width; ++x)
        if ((bitmap.pixel(x, y) & 0xFFFFFF) != 0xFFFFFF)
          box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1), std::max(box.bottom, y + 1)};
    return box.IsRectEmpty() ? CRect() : box;
  }

  // A row's pixels from a column on: # black, . white, ? anything else
  std::string getRow(int y, int x, int length) const {
    std::string result;
    for (int end = x + length; x < end; ++x) {
      std::uint32_t const color = bitmap.pixel(x, y) & 0xFFFFFF;
      result += color == 0 ? '#' : color == 0xFFFFFF ? '.' : '?';
    }
    return result;
  }

  CBitmap bitmap;
  CDC dc;
};
