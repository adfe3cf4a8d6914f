/*
 * Packs red, green, blue and transparency into one word, from the lowest byte to the highest. The
 * component accessors that end in an underscore reach it through getByte and setByte and check no
 * range.
 */
#pragma once
#include "platform/foundation/ColorRef.h"

// A colour and its transparency in one word, each component 0 to 255. At first opaque black.
// What takes a component throws ArgumentOutOfRangeException for a larger value and then changes nothing.
class ColorWithTransparency {
public:
  ColorWithTransparency() = default;
  ColorWithTransparency(unsigned int red, unsigned int green, unsigned int blue, unsigned int transparency);
  // The copy is made with new and belongs to the caller.
  ColorWithTransparency* __cloneForAPIOnly() const { return new ColorWithTransparency(*this); }

  unsigned int getRed() const;
  unsigned int getGreen() const;
  unsigned int getBlue() const;
  unsigned int getTransparency() const;
  void setRed(unsigned int red);
  void setGreen(unsigned int green);
  void setBlue(unsigned int blue);
  void setTransparency(unsigned int transparency);
  static bool isValid(unsigned int value);

  // The whole word, 0xTTBBGGRR
  COLORREF getColor() const;
  void setColor(COLORREF color);
  COLORREF getAColor() const { return m_color; }
  // Replaces the transparency too: a plain 0xBBGGRR value has a zero top byte and makes the colour
  // opaque.
  void setAColor(COLORREF color) { m_color = color; }

private:
  void constructor_(unsigned int red, unsigned int green, unsigned int blue, unsigned int transparency) {
    setRed_(red);
    setGreen_(green);
    setBlue_(blue);
    setTransparency_(transparency);
  }
  unsigned int getRed_() const { return getByte(0); }
  unsigned int getGreen_() const { return getByte(8); }
  unsigned int getBlue_() const { return getByte(16); }
  unsigned int getTransparency_() const { return getByte(24); }
  void setRed_(unsigned int red) { setByte(0, red); }
  void setGreen_(unsigned int green) { setByte(8, green); }
  void setBlue_(unsigned int blue) { setByte(16, blue); }
  void setTransparency_(unsigned int transparency) { setByte(24, transparency); }
  static bool isValid_(unsigned int value) { return value <= 255; }
  COLORREF getColor_() const { return m_color; }
  void setColor_(COLORREF color) { m_color = color; }

  unsigned int getByte(int bit) const { return m_color >> bit & 0xFF; }
  // Clears one byte, then fills it: green 0x80 turns 0x00112233 into 0x00118033. The mask on the
  // value keeps a larger one out of the neighbouring bytes, so 256 would store 0.
  void setByte(int bit, unsigned int value) { m_color = (m_color & ~(0xFFu << bit)) | (value & 0xFF) << bit; }

  COLORREF m_color = 0;
};
