/*
 * Checks how colors are packed, converted between color spaces, blended and taken from the user's
 * options. Packed values carry red in the lowest byte, then green, blue and, in
 * ColorWithTransparency, transparency on top. Conversions are first compared with known values and
 * then run there and back over a sample of colors, where hue costs some precision.
 */
#include "GraphUtil/StyleTables/ColorUtil.h"
#include "GraphUtil/StyleTables/ColorWithTransparency.h"
#include "platform/diagnostics/Journal.h"
#include "platform/foundation/Exceptions.h"
#include "platform/geometry/XYZ.h"
#include "platform/services/Options.h"
#include "tests/support/HostTest.h"
#include <cmath>
#include <memory>

using namespace ColorUtil;

TEST(ColorWithTransparency, PacksItsComponentsApart) {
  ColorWithTransparency color(1, 2, 3, 4);
  EXPECT_EQ(color.getColor(), 0x04030201u);
  color.setRed(255);
  EXPECT_EQ(color.getAColor(), 0x040302FFu);
  color.setTransparency(0);
  EXPECT_EQ(color.getColor(), 0x000302FFu);
  color.setColor(0x80112233);
  EXPECT_EQ(color.getTransparency(), 0x80u);
  EXPECT_EQ(color.getBlue(), 0x11u);
  EXPECT_EQ(color.getGreen(), 0x22u);
  EXPECT_EQ(color.getRed(), 0x33u);
  // The clone comes as a raw pointer that the caller has to delete.
  std::unique_ptr<ColorWithTransparency> clone(color.__cloneForAPIOnly());
  EXPECT_EQ(clone->getColor(), 0x80112233u);
  EXPECT_EQ(ColorWithTransparency().getColor(), 0u);
}

TEST(ColorWithTransparency, RefusesComponentsAbove255) {
  ColorWithTransparency color(255, 255, 255, 255);
  try {
    color.setBlue(256);
    FAIL();
  } catch (ArgumentOutOfRangeException const& e) {
    EXPECT_STREQ(e.getParameterName(), "blue");
    EXPECT_STREQ(e.what(), "The value is not valid. The valid range is 0 to 255.");
    EXPECT_STREQ(e.getFunctionId().getSignature(), "void ColorWithTransparency::setBlue(unsigned int)");
    EXPECT_TRUE(std::string(e.getFunctionId().getFile()).ends_with("gensrc/ColorWithTransparency.cpp"));
  }
  // The failed setter left the color as it was.
  EXPECT_EQ(color.getColor(), 0xFFFFFFFFu);
  try {
    ColorWithTransparency(0, 256, 256, 0);
    // Green and blue are both too large; the exception names green, so it is checked before blue.
    FAIL();
  } catch (ArgumentOutOfRangeException const& e) { EXPECT_STREQ(e.getParameterName(), "green"); }
}

TEST(ColorUtil, ConvertsBetweenColorSpaces) {
  struct {
    COLORREF color;
    // These hold hue in degrees, then saturation, then lightness or value. For 0x99CCFF red is
    // 255, green 204 and blue 153: the hue is 60 * 51 / 102 = 30, the lightness 408 / 510 = 0.8
    // and the HSV saturation 102 / 255 = 0.4.
    XYZ hsl, hsv;
  } const cases[] = {
      {0x000000, {0, 0, 0}, {0, 0, 0}},
      {0x0000FF, {0, 1, 0.5}, {0, 1, 1}},
      {0x00FF00, {120, 1, 0.5}, {120, 1, 1}},
      {0xFF0000, {240, 1, 0.5}, {240, 1, 1}},
      {0xFFFF00, {180, 1, 0.5}, {180, 1, 1}},
      {0x8000FF, {-30, 1, 0.5}, {-30, 1, 1}},  // more blue than green: below 0, in whole degrees
      {0x333333, {0, 0, 0.2}, {0, 0, 0.2}},
      {0x99CCFF, {30, 1, 0.8}, {30, 0.4, 1}},
  };
  for (auto const& c : cases)
    for (int i = 0; i < 3; ++i) {
      EXPECT_NEAR(convertAColorToHSL(c.color)[i], c.hsl[i], 1e-12) << std::hex << c.color;
      EXPECT_NEAR(convertAColorToHSV(c.color)[i], c.hsv[i], 1e-12) << std::hex << c.color;
    }
  // The hue would be -60 / 255, about -0.24, and becomes 0. It must not come out as negative zero.
  EXPECT_FALSE(std::signbit(convertAColorToHSL(0x0100FF)[0]));  // less than a degree below 0
  EXPECT_EQ(convertHSLToAColor(XYZ(-30, 1, 0.5)), 0x7F00FFu);
  EXPECT_EQ(convertHSVToAColor(XYZ(360, 0.5, 1)), convertHSVToAColor(XYZ(0, 0.5, 1)));
  EXPECT_EQ(convertXYZToAColor(XYZ(1, 1, 1)), 0xFFFFFFu);
  EXPECT_EQ(convertXYZToAColor(XYZ(0.5, 0.5, 0.5)), 0x7F7F7Fu);
  // Values above 1 aren't clamped: red runs over its byte and leaves 2, without spilling into
  // green.
  EXPECT_EQ(convertXYZToAColor(XYZ(1.01, 0, 0)), 0x000002u);
  // The second component is minus infinity. The mask ignores red, for which 1e300 gives no result
  // to rely on.
  EXPECT_EQ(convertXYZToAColor(XYZ(1e300, -1e300 * 1e300, 0)) & 0xFFFF00, 0u);
}

// The way back loses at most one step of a channel, and nothing where the hue is a whole number.
TEST(ColorUtil, ComesBackFromOtherSpaces) {
  // The odd step changes all three channels at once and visits 254 colors instead of 16 million.
  for (COLORREF color = 0; color < 0x1000000; color += 0x010305) {
    COLORREF const rgb = convertXYZToAColor(convertAColorToXYZ(color));
    EXPECT_EQ(rgb, color);
    // Hue is kept in whole degrees, and one degree can move a channel by 255 / 60 = 4.25 steps,
    // hence the tolerance of 5.
    for (COLORREF back : {convertHSLToAColor(convertAColorToHSL(color)), convertHSVToAColor(convertAColorToHSV(color))})
      for (int bit : {0, 8, 16}) ASSERT_NEAR(int(back >> bit & 0xFF), int(color >> bit & 0xFF), 5) << std::hex << color;
  }
}

TEST(ColorUtil, BlendsWithoutTransparency) {
  EXPECT_EQ(interpolateColors(0xAA102030, 0xBB405060, 0), 0x102030u);
  EXPECT_EQ(interpolateColors(0xAA102030, 0xBB405060, 1), 0x405060u);
  EXPECT_EQ(interpolateColors(0x000000, 0xFF00FF, 0.5), 0x7F007Fu);
  // A weight outside 0 to 1 gives the nearer end, so 2 acts like 1 and -1 like 0.
  EXPECT_EQ(interpolateColors(0x000000, 0xFF00FF, 2), 0xFF00FFu);
  EXPECT_EQ(interpolateColors(0x000000, 0xFF00FF, -1), 0u);
}

class UserColors : public HostTest {};

TEST_F(UserColors, ComeFromTheOptions) {
  // Four different values, so that a function reading the wrong option is noticed.
  getOptionsForWrite().hiliteColor = 0x010101;
  getOptionsForWrite().preHiliteColor = 0x020202;
  getOptionsForWrite().alarmHiliteColor = 0x030303;
  getOptionsForWrite().controlColor = 0x040404;
  EXPECT_EQ(crsGetHiliteColor(), 0x010101u);
  EXPECT_EQ(crsGetPreHiliteColor(), 0x020202u);
  EXPECT_EQ(crsGetControlHiliteColor(), 0x020202u);
  EXPECT_EQ(crsGetAlarmHiliteColor(), 0x030303u);
  EXPECT_EQ(crsGetControlColor(false), 0x040404u);
  JournalData::setPlaying("1.821");
  // While a "1.821" journal is playing, fixed colors replace the option; from "1.822" the option
  // counts again.
  EXPECT_EQ(crsGetControlColor(false), 0xFF0000u);
  EXPECT_EQ(crsGetControlColor(true), 0x7F7F7Fu);
  JournalData::setPlaying("1.822");
  EXPECT_EQ(crsGetControlColor(false), 0x040404u);
}
