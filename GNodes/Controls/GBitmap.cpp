/*
 * Holds a bitmap's place, type, alignment and unscaled size, and works out from them the pixels it
 * covers on the screen. The constructor takes the size from the resource, while reading a file
 * restores the stored one. The hotspot builds on getSize, so both follow the same display scaling
 * and debug mode.
 */
#include "GNodes/Controls/GBitmap.h"
#include "gensrc/DebugModes.h"
#include "platform/gdi/Rect.h"
#include "platform/objects/MemberList.h"
#include "platform/services/Options.h"
#include "platform/services/Resources.h"
#include <algorithm>

namespace {

enum Alignment : unsigned { Left = 1, Right = 2, Top = 4, Bottom = 8 };

// Accepts at most one horizontal and one vertical bit: 5 (left, top) passes, but 3 (left and
// right) and 16 don't.
bool isValid(unsigned alignment) {
  return alignment < 16 && (alignment & (Left | Right)) != (Left | Right) &&
         (alignment & (Top | Bottom)) != (Top | Bottom);
}

}

DEFINE_STORED_CLASS(GBitmap) {
  list.base<GNode>();
  list.version(3);
  list.member("m_point", &GBitmap::m_point);
  list.member("m_size", &GBitmap::m_size);
  list.member("m_bitmapType", &GBitmap::m_bitmapType);
  list.member("m_alignment", &GBitmap::m_alignment);
  // Files with the old number get their type through the legacy table; an unknown number ends up
  // as None.
  list.removed<unsigned>("m_bitmapId",
                         [](GBitmap& bitmap, unsigned id) { bitmap.m_bitmapType = BitmapType::getTypeFromId(id); });
  // A contradictory alignment from a file becomes 0, which means centre and middle.
  list.upgrade(1, [](GBitmap& bitmap) {
    if (!isValid(bitmap.m_alignment)) bitmap.m_alignment = 0;
  });
}

GBitmap::GBitmap(BitmapType::Enum type, unsigned int alignment) : m_bitmapType(type), m_alignment(alignment) {
  ResourceSelector::getOriginalBitmapInfo(BitmapType::getIdFromType(type), &m_size[0], &m_size[1]);
}

void GBitmap::getCoord(double* out) const { std::copy_n(m_point, 3, out); }
void GBitmap::setCoord(double const* point) { std::copy_n(point, 3, m_point); }

void GBitmap::getSize(double* size) const {
  // In this debug mode four types have fixed sizes, which skip the display scaling. The other
  // types fall through to the normal computation.
  if (DebugModes::GfxUseOldColntolBitmapSize.isOn()) {
    switch (m_bitmapType) {
    case BitmapType::Bitmap_Graphics_Drag:
    case BitmapType::Bitmap_Graphics_OpenCircle:
      size[0] = 11;
      size[1] = 10;
      return;
    case BitmapType::Bitmap_Graphics_DragSmall:
    case BitmapType::Bitmap_Graphics_FilledSquare: size[0] = size[1] = 7; return;
    default: break;
    }
  }
  // MulDiv rounds to the nearest integer: 7 pixels at 150 % give 10.5 and so 11.
  for (int i = 0; i < 2; ++i) size[i] = MulDiv(m_size[i], getOptions().displayScalePercent, 100);
}

void GBitmap::getHotspot(double* hotspot) const {
  double size[2];
  getSize(size);
  // With neither bit set the factor is 0.5, so a bitmap 32 pixels wide has its hotspot at 16.
  hotspot[0] = size[0] * (m_alignment & Left ? 0 : m_alignment & Right ? 1 : 0.5);
  hotspot[1] = size[1] * (m_alignment & Top ? 0 : m_alignment & Bottom ? 1 : 0.5);
}
