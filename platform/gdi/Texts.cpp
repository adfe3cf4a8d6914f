/*
 * Measures and draws text in the font that is selected in the device context. Measuring adds up
 * advances; drawing first has the letters ordered for display, then steps along a base line that
 * may be turned. Background, letters and underline are painted in this order, so that each covers
 * the one before. All places are reckoned from a single mapped point.
 */
#include "platform/foundation/AString.h"
#include "platform/gdi/Device.h"
#include "platform/gdi/LetterOrder.h"
#include <algorithm>
#include <cmath>
#include <numbers>

using gfx::Device;

namespace {

// Calls use(advance) for each unit of a text.
template<class Use> void forEachAdvance(CFont const& font, std::u16string_view text, Use const& use) {
  // One Arabic letter sends the whole text through joinLetters, because a joined shape may have
  // another advance than the letter alone.
  if (std::any_of(text.begin(), text.end(), gfx::isArabic)) {
    for (char32_t const shape : gfx::joinLetters(text)) use(font.advance(shape));
  } else {
    for (std::size_t i = 0; i < text.size(); ++i) use(font.advance(gfx::getLetter(text, i)));
  }
}

}

LOGFONTW const& CDC::getLogFont() const { return m_device->font.current.getLogFont(); }
TEXTMETRICW const& CDC::GetTextMetricsW() const { return m_device->font.current.getMetrics(); }

CSize CDC::GetTextExtentPoint32W(std::u16string_view text) const {
  CFont const& font = m_device->font.current;
  CSize size{0, font.getMetrics().tmHeight};
  forEachAdvance(font, text, [&](int advance) { size.cx += advance; });
  return size;
}

void CDC::GetTextExtentExPointW(std::u16string_view text, int* cumulative) const {
  int width = 0;
  // cumulative needs room for one number per advance: 5, 7 and 4 give 5, 12 and 16.
  forEachAdvance(m_device->font.current, text, [&](int advance) { *cumulative++ = width += advance; });
}

void CDC::ExtTextOutW(int x, int y, std::u16string_view text, int const* advances) {
  if (Device::callRecord)
    Device::record("ExtTextOutW", x, y, "\"" + AString(std::u16string(text)).toUtf8() + "\"",
                   std::span(advances, advances ? text.size() : 0));
  Device& device = *m_device;
  if (text.empty() || device.getVisibleBox().IsRectEmpty()) return;
  CFont const& font = device.font.current;
  TEXTMETRICW const& metrics = font.getMetrics();
  std::vector<gfx::PlacedLetter> const letters = gfx::orderLetters(text, device.textAlignment & TA_RTLREADING);
  auto const getAdvance = [&](gfx::PlacedLetter const& letter) {
    // The caller's advances follow the text, the letters follow the display order; index leads
    // back to the right one.
    return advances ? advances[letter.index] : font.advance(letter.shape);
  };
  double width = 0;
  for (gfx::PlacedLetter const& letter : letters) width += getAdvance(letter);

  // The start of the base line, and the places along it and below it
  double const angle = font.getLogFont().lfEscapement * std::numbers::pi / 1800, cosine = std::cos(angle),
               sine = std::sin(angle);
  CPoint const point = device.map({x, y});
  int const sideways = device.textAlignment & TA_CENTER;
  // TA_CENTER contains the bit of TA_RIGHT, so the masked value is compared as a whole. A centred
  // width of 35 starts at -18, as std::round goes away from zero.
  double const left = sideways == TA_CENTER ? std::round(-width / 2) : sideways == TA_RIGHT ? -width : 0;
  double const baseline = (device.textAlignment & TA_BASELINE) == TA_BASELINE ? 0 : metrics.tmAscent;
  auto const getPlace = [&](double along, double below) {
    along += left;
    below += baseline;
    // y grows downwards, hence the minus: with lfEscapement 900, 10 along goes 10 pixels up, and
    // 10 below goes 10 to the right.
    return gfx::Point{point.x + along * cosine + below * sine, point.y - along * sine + below * cosine};
  };
  auto const paintBar = [&](double top, double bottom, COLORREF color) {
    CPoint corners[4];
    gfx::Point const exact[] = {getPlace(0, top), getPlace(width, top), getPlace(width, bottom), getPlace(0, bottom)};
    for (int i = 0; i < 4; ++i) corners[i] = {gfx::Map::toNearest(exact[i].x), gfx::Map::toNearest(exact[i].y)};
    int const count = 4;
    device.paintArea(corners, &count, 1, WINDING, color, R2_COPYPEN);
  };

  if (device.backgroundMode == OPAQUE) paintBar(-metrics.tmAscent, metrics.tmDescent, device.background);
  // Such a colour draws neither letters nor underline, but an opaque background is painted by now.
  if (device.textColor > 0xFFFFFF) return;
  // The same turn as in getPlace, for outlines whose y grows upwards, hence the minus at both
  // m_scaleY. At angle 0 only m_scaleX and -m_scaleY are left.
  double const matrix[] = {font.m_scaleX * cosine, -font.m_scaleY * sine, -font.m_scaleX * sine,
                           -font.m_scaleY * cosine};
  double along = 0;
  for (gfx::PlacedLetter const& letter : letters) {
    gfx::Point const place = getPlace(along, 0);
    font.m_face->draw(this, letter.shape, place.x, place.y, matrix, device.textColor);
    along += getAdvance(letter);
  }
  if (font.getLogFont().lfUnderline) {
    double const top = std::round(font.m_face->underlineTop * font.m_scaleY);
    // A thickness of 0.3 would round to nothing, so the bar gets at least one pixel.
    paintBar(top, top + std::max(std::round(font.m_face->underlineThickness * font.m_scaleY), 1.), device.textColor);
  }
}
