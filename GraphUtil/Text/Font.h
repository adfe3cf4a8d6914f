#pragma once
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ColorRef.h"
#include "platform/objects/AObject.h"

// A font of the model: a face, a size on the sheet, and perhaps a colour.
class Font {
public:
  DECLARE_VALUE_CLASS(Font);
  CLASS_ALLOCATION;
  static constexpr int maxNameLength = 31;          // of longer names the beginning is kept, with a warning
  static constexpr double smallestSize = 1. / 128;  // stands for sizes that are no use

  Font() = default;
  Font(AString const& name, double size, COLORREF color) : m_size(size), m_color(color) { setName(name); }
  AString const& getName() const { return m_name; }
  void setName(AString const& name);
  double getFontSize() const { return m_size; }
  void setFontSize(double size) { m_size = size; }
  // gfx::noColor: none of its own. Shows in texts that have a style
  COLORREF getFontColor() const { return m_color; }
  void setFontColor(COLORREF color) { m_color = color; }
  void assign(Font const& other) { *this = other; }
  bool isEqual(Font const& other) const;

private:
  AString m_name;
  double m_size = 5;
  COLORREF m_color = gfx::noColor;
};
