#pragma once
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Region.h"
#include <vector>

// What is behind a CDC. For those who paint what the CDC has no call for: letters.
namespace gfx {

struct Device {
  static Device& of(CDC& dc) { return *dc.m_device; }

  // No pixel outside can be painted. Empty without a bitmap.
  CRect getVisibleBox();
  // Mixes a colour into the pixels left ... right - 1 of a row: coverage 0 leaves them, 255 replaces them. What is outside or clipped stays.
  // Rows and columns are pixels of the bitmap, row 0 at the top.
  void mix(int row, int left, int right, COLORREF colour, int coverage);
};

}
