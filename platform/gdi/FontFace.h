#pragma once
#include "platform/foundation/ColorRef.h"
#include <string_view>
#include <vector>

class CDC;

namespace gfx {

// One installed font file. Lengths are in font units. Made once, never deleted; every operation may be called on any
// thread.
class FontFace {
public:
  // Arial and Helvetica are Liberation Sans, Times New Roman and Times Liberation Serif, Courier New and Courier
  // Liberation Mono: same widths, on every machine. Other names: the installed font of exactly that name, else
  // Liberation Sans. Never fails.
  static FontFace const& find(std::u16string_view name, bool bold, bool italic);

  int unitsPerEm = 2048;
  int ascent = 1638, descent = 410;  // both positive; together the cell
  int externalLeading = 0;           // between the cells of two lines
  int capHeight = 1434;
  int underlineTop = 100, underlineThickness = 100;  // below the baseline
  double averageWidth = 1024;                        // of the letters a-z and A-Z
  int maxWidth = 1024;                               // of the characters 32 to 126

  // 0 for control characters. Characters that the font lacks: that of another font that has them
  int advance(char32_t c) const;
  // From the pen's position to the glyph's edges; italic letters reach past their advance
  void getInk(char32_t c, int* left, int* right) const;

  // Draws one glyph with its origin at (x, y) in pixels. matrix: font units, y up, to pixels, {xx, xy, yx, yy}. Smooth
  // edges.
  void draw(CDC* dc, char32_t c, double x, double y, double const (&matrix)[4], COLORREF color) const;

private:
  friend struct FontFiles;
  std::vector<std::int16_t> m_advances;  // of the letters of 16 bits, -1: not in this font
  void* m_file = nullptr;
};

}
