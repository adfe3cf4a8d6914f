/*
 * Converts colours between packed COLORREF words, with red in the lowest byte, and HSL, HSV or RGB
 * triples, blends two colours, and answers the user's highlight colours from the options.
 * Conversions from a colour unpack it into Components, which run from 0 to 255. Conversions to a
 * colour compute with 0 to 1 and go through toByte.
 */
#include "GraphUtil/StyleTables/ColorUtil.h"
#include "platform/diagnostics/Journal.h"
#include "platform/geometry/XYZ.h"
#include "platform/services/Options.h"
#include <algorithm>
#include <cmath>

namespace {

struct Components {
  double red, green, blue;
  explicit Components(COLORREF color) : red(color & 0xFF), green(color >> 8 & 0xFF), blue(color >> 16 & 0xFF) {}
  double largest() const { return std::max({red, green, blue}); }
  double smallest() const { return std::min({red, green, blue}); }
};

COLORREF pack(unsigned int red, unsigned int green, unsigned int blue) { return red | green << 8 | blue << 16; }

// Too large components wrap around instead of being cut off.
unsigned int toByte(double component) {
  // Adding 0.49 before truncating rounds to the nearest step, with halves going down: 0.5 gives
  // 127.99 and so 127. 1.01 gives 258 and wraps to 2.
  double const remainder = std::fmod(std::trunc(component * 255 + 0.49), 256);
  // An infinite or undefined component leaves a remainder that isn't a number, which must not be
  // cast to int. The mask wraps negative remainders: -1 becomes 255.
  return std::isfinite(remainder) ? static_cast<int>(remainder) & 0xFF : 0;
}

COLORREF pack(double red, double green, double blue) { return pack(toByte(red), toByte(green), toByte(blue)); }

double hue(Components const& c) {
  double const range = c.largest() - c.smallest();
  // Greys have no hue, and would divide by zero below.
  if (range == 0) return 0;
  if (c.largest() == c.red) return std::trunc((c.green - c.blue) * 60 / range) + 0.0;  // whole degrees, never -0
  if (c.largest() == c.green) return (c.blue - c.red) * 60 / range + 120;
  return (c.red - c.green) * 60 / range + 240;
}

}

XYZ ColorUtil::convertAColorToHSL(COLORREF color) {
  Components const c(color);
  double const lightness = (c.largest() + c.smallest()) * 0.5 / 255;
  double const range = c.largest() - c.smallest();
  if (range == 0) return XYZ(0, 0, lightness);
  return XYZ(hue(c), range / (lightness <= 0.5 ? 2 * lightness : 2 - 2 * lightness) / 255, lightness);
}

XYZ ColorUtil::convertAColorToHSV(COLORREF color) {
  Components const c(color);
  return XYZ(hue(c), c.largest() == 0 ? 0 : 1 - c.smallest() / c.largest(), c.largest() / 255);
}

XYZ ColorUtil::convertAColorToXYZ(COLORREF color) {
  Components const c(color);
  constexpr double unit = 1.0 / 255;
  return XYZ(c.red * unit, c.green * unit, c.blue * unit);
}

COLORREF ColorUtil::convertHSLToAColor(XYZ const& hsl) {
  double const saturation = hsl[1], lightness = hsl[2];
  double const high = lightness < 0.5 ? lightness * (1 + saturation) : lightness + saturation - lightness * saturation;
  double const low = 2 * lightness - high;
  auto channel = [&](double t) {
    // Brings the thirds added or taken away below back into one turn: for red at hue 0, blue asks
    // for -1/3 and gets 2/3.
    if (t < 0 || t > 1) t -= std::floor(t);
    if (t < 1.0 / 6) return low + (high - low) * 6 * t;
    if (t < 0.5) return high;
    if (t < 2.0 / 3) return low + (high - low) * 6 * (2.0 / 3 - t);
    return low;
  };
  double const turn = hsl[0] / 360;
  return pack(channel(turn + 1.0 / 3), channel(turn), channel(turn - 1.0 / 3));
}

COLORREF ColorUtil::convertHSVToAColor(XYZ const& hsv) {
  double const saturation = hsv[1], value = hsv[2];
  double const sixth = std::floor(hsv[0] / 60), rest = hsv[0] / 60 - sixth;
  double const low = value * (1 - saturation), falling = value * (1 - rest * saturation),
               rising = value * (1 - (1 - rest) * saturation);
  // The remainder is taken with floor so that negative hues work: -30 has sixth -1 and lands in
  // sector 5, as 330 does.
  double const sector = sixth - 6 * std::floor(sixth / 6);
  if (sector == 0) return pack(value, rising, low);
  if (sector == 1) return pack(falling, value, low);
  if (sector == 2) return pack(low, value, rising);
  if (sector == 3) return pack(low, falling, value);
  if (sector == 4) return pack(rising, low, value);
  return pack(value, low, falling);
}

COLORREF ColorUtil::convertXYZToAColor(XYZ const& rgb) { return pack(rgb[0], rgb[1], rgb[2]); }

COLORREF ColorUtil::interpolateColors(COLORREF a, COLORREF b, double t) {
  Components const from(a), to(b);
  auto blend = [t](double x, double y) {
    double const value = x * (1 - t) + y * t;
    // Cuts off instead of wrapping when t lies outside 0 to 1, and drops fractions: halfway from 0
    // to 255 is 127. The result must stay an unsigned int, because the pack for doubles would
    // multiply by 255 again.
    return value > 0 ? static_cast<unsigned int>(std::min(value, 255.0)) : 0;
  };
  return pack(blend(from.red, to.red), blend(from.green, to.green), blend(from.blue, to.blue));
}

COLORREF crsGetHiliteColor() { return getOptions().hiliteColor; }
COLORREF crsGetPreHiliteColor() { return getOptions().preHiliteColor; }
COLORREF crsGetControlHiliteColor() { return getOptions().preHiliteColor; }
COLORREF crsGetAlarmHiliteColor() { return getOptions().alarmHiliteColor; }

COLORREF crsGetControlColor(bool isGrey) {
  if (isGrey) return 0x7F7F7F;
  return JournalData::filePlayingIsOlderThan("1.822") ? 0xFF0000 : getOptions().controlColor;
}
