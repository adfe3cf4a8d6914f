/*
 * Turns a LOGFONTW into a font of one size: the constructor looks up a face and derives two
 * scales, from which all metrics and advances follow. The helpers for measuring describe a font
 * with a large cell and give the factors between sheet sizes, ems and device units. The language
 * ids at the end are read from the environment once and then shared.
 */
#include "platform/gdi/Font.h"
#include "platform/foundation/AString.h"
#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

constexpr int cellForMeasuring = 2048;
constexpr double largestSize = 1e7;  // widths of single characters then stay far inside an int

// Negative lengths become 0, such as the internal leading of a face whose cell is smaller than its
// em.
int toDeviceUnits(double length) { return int(std::lround(std::max(length, 0.))); }

// Stops at the end of the array when the name has no 0.
std::u16string_view getFaceName(LOGFONTW const& font) {
  return {font.lfFaceName,
          std::size_t(std::find(std::begin(font.lfFaceName), std::end(font.lfFaceName), u'\0') - font.lfFaceName)};
}

}

// With ascent 1800, descent 500 and an em of 2000, lfHeight 23 (cell) and -20 (characters) both
// give the scale 0.01: height 23, ascent 18, descent 5, internal leading 3. A negative lfWidth
// counts like 0.
CFont::CFont(LOGFONTW const& description)
  : m_description(description),
    m_face(&gfx::FontFace::find(getFaceName(description), description.lfWeight >= 600, description.lfItalic)) {
  gfx::FontFace const& face = *m_face;
  int const cell = face.ascent + face.descent;
  double const height = std::clamp<double>(description.lfHeight, -largestSize, largestSize),
               width = std::min<double>(description.lfWidth, largestSize);
  m_scaleY = height > 0 ? height / cell : height < 0 ? -height / face.unitsPerEm : 16. / cell;
  m_scaleX = width > 0 ? width / face.averageWidth : m_scaleY;

  m_metrics.tmHeight = toDeviceUnits(cell * m_scaleY);
  m_metrics.tmAscent = toDeviceUnits(face.ascent * m_scaleY);
  // The difference, not rounded by itself, so that ascent and descent always add up to the height.
  m_metrics.tmDescent = m_metrics.tmHeight - m_metrics.tmAscent;
  m_metrics.tmInternalLeading = toDeviceUnits((cell - face.unitsPerEm) * m_scaleY);
  m_metrics.tmExternalLeading = toDeviceUnits(face.externalLeading * m_scaleY);
  m_metrics.tmAveCharWidth = toDeviceUnits(face.averageWidth * m_scaleX);
  m_metrics.tmMaxCharWidth = toDeviceUnits(face.maxWidth * m_scaleX);
}

int CFont::advance(char32_t c) const { return int(m_face->advance(c) * m_scaleX + 0.5); }

AString StockFont::getStockFontFaceName() { return "Arial"; }

void OldFontUtil::setLogFontToDefault(LOGFONTW& font, AString const& face) {
  int const height = font.lfHeight;
  font = LOGFONTW();
  font.lfHeight = height;
  // The last unit stays 0 from the fresh structure and ends the name.
  face.text().copy(font.lfFaceName, std::size(font.lfFaceName) - 1);
}

void OldFontUtil::populateLogFontStructure(LOGFONTW& font, AString const& face, bool bold, bool italic,
                                           bool underline) {
  // Must come first, as it resets weight and styles.
  setLogFontToDefault(font, face);
  font.lfHeight = cellForMeasuring;
  font.lfWeight = bold ? 700 : 400;
  font.lfItalic = italic;
  font.lfUnderline = underline;
}

double OldFontUtil::getSheetToPageScaleForTextMetricsCalculations(double sheetSize) {
  return cellForMeasuring / (sheetSize < 1e-9 ? 1. / 128 : sheetSize);
}

// Ascent minus internal leading is the em minus the descent, which getRatioToAscent uses in font
// units. The minimum of 1 keeps it fit as a divisor.
int OldFontUtil::getReferenceHeight(TEXTMETRICW const& metrics) {
  return std::max(metrics.tmAscent - metrics.tmInternalLeading, 1);
}

static double getRatioToAscent(AString const& face, int gfx::FontFace::*height) {
  gfx::FontFace const& font = gfx::FontFace::find(face.text(), false, false);
  return double(font.*height) / std::max(font.unitsPerEm - font.descent, 1);
}
double OldFontUtil::getEmToAscentRatio(AString const& face) {
  return getRatioToAscent(face, &gfx::FontFace::unitsPerEm);
}
double OldFontUtil::getCapMHeightToAscentRatio(AString const& face) {
  return getRatioToAscent(face, &gfx::FontFace::capHeight);
}

namespace gfx {
namespace {

// Texts only ask whether the language is written in Chinese, Japanese or Korean characters: all others count as
// English.
std::uint16_t readLanguage() {
  std::string_view locale;
  for (char const* name : {"LC_ALL", "LC_CTYPE", "LANG"}) {
    char const* const value = std::getenv(name);
    if (value && *value) {
      locale = value;
      break;
    }
  }
  // The first match wins, so "zh_" must stay behind the longer Chinese entries.
  constexpr struct {
    std::string_view locale;
    std::uint16_t id;
  } languages[] = {
      {"ja_", 0x411}, {"ko_", 0x412}, {"zh_TW", 0x404}, {"zh_HK", 0xC04}, {"zh_MO", 0x1404}, {"zh_", 0x804},
  };
  for (auto const& language : languages)
    if (locale.starts_with(language.locale)) return language.id;
  return 0x409;
}

}

Languages& languages() {
  static Languages languages{readLanguage(), readLanguage()};
  return languages;
}

}
