/*
 * Tells whether a bitmap can be worked on; a failed check is reported and also returned, so that
 * the caller can stop before touching pixels.
 */
#pragma once
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/Bitmap.h"

namespace gfx {

inline bool hasPixels(CBitmap const* bitmap) { return bitmap && bitmap->width > 0; }

// What a function needs before it touches pixels
inline bool check(bool condition, SourcePlace where = "GraphUtil/DisplayUtil") {
  if (!condition) dbgCrash(where);
  return condition;
}

inline bool hasWords(CBitmap const& bitmap, CRect const& rect) {
  return bitmap.bitsPerPixel == 32 && bitmap.contains(rect);
}

}
