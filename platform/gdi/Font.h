#pragma once
#include "platform/gdi/FontFace.h"

class AString;

struct LOGFONTW {
  // above 0: height of the cell; below 0: of the characters, the cell without internal leading; 0: 16
  int lfHeight = 0;
  int lfWidth = 0;  // above 0: average character width, all advances in proportion; 0: the font's own
  // Direction of the line in tenths of a degree, counter-clockwise on the device; both the same
  int lfEscapement = 0, lfOrientation = 0;
  int lfWeight = 400;  // 700 bold
  bool lfItalic = false, lfUnderline = false;
  char16_t lfFaceName[32] = {};  // ends with 0
};

struct TEXTMETRICW {                              // device units
  int tmHeight = 0, tmAscent = 0, tmDescent = 0;  // height = ascent + descent
  int tmInternalLeading = 0;                      // part of the ascent
  int tmExternalLeading = 0;                      // not part of the height
  int tmAveCharWidth = 0, tmMaxCharWidth = 0, tmOverhang = 0;
};

// A font made for one size. A value: copy and assign it freely.
class CFont {
public:
  CFont() : CFont(LOGFONTW()) {}
  explicit CFont(LOGFONTW const& description);  // never fails
  LOGFONTW const& getLogFont() const { return m_description; }
  TEXTMETRICW const& getMetrics() const { return m_metrics; }
  int advance(char32_t c) const;  // device units, rounded for each character; no kerning, no hinting

private:
  friend class CDC;
  LOGFONTW m_description;
  TEXTMETRICW m_metrics;
  gfx::FontFace const* m_face;
  double m_scaleX, m_scaleY;  // device units per font unit
};

struct StockFont {
  static AString getStockFontFaceName();  // "Arial"
};

// From the size of a text on the sheet to a device font, for measuring
struct OldFontUtil {
  // Regular, upright, horizontal, of its own width; the name is cut to 31 characters. lfHeight is the caller's to set.
  static void setLogFontToDefault(LOGFONTW& font, AString const& face);
  // The same with the styles and a cell of 2048 units.
  static void populateLogFontStructure(LOGFONTW& font, AString const& face, bool bold, bool italic, bool underline);
  // Device units per sheet length: 2048 / sheetSize. A size below 1e-9 counts as 1/128.
  static double getSheetToPageScaleForTextMetricsCalculations(double sheetSize);
  // The device height that stands for the size of a text: tmAscent - tmInternalLeading, at least 1.
  static int getReferenceHeight(TEXTMETRICW const& metrics);
  // The em against that height: 1.27 for Arial. Formatted texts count in ems.
  static double getEmToAscentRatio(AString const& face);
  // Capital M against that height: 0.873 for Arial.
  static double getCapMHeightToAscentRatio(AString const& face);
};

namespace gfx {

// Language ids: the low 10 bits are the language (4 Chinese, 0x11 Japanese, 0x12 Korean), the high 6 its variety
// (Chinese 2: simplified). At start both follow LC_ALL, LC_CTYPE or LANG. Tests assign them.
struct Languages {
  std::uint16_t system, user;
};
Languages& languages();

}
