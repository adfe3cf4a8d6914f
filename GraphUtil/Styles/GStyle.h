#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/ElementId.h"

namespace gfx {
// The built-in pattern of solid lines. -1 is drawn solid, too
inline constexpr ElementId solidLinePatternId(-3000010);
}

// How lines are drawn: pen, colour, line pattern and material. Nodes name a style by its id; the category table has the
// styles. Perspective views draw solid lines whatever the pattern, with pens of their own: see PenWidthTable.
class GStyle {
public:
  DECLARE_VALUE_CLASS(GStyle);
  CLASS_ALLOCATION;
  GStyle() = default;
  GStyle(int penNumber, COLORREF color, ElementId linePatternId, ElementId materialId, bool isScreenSized);
  void assign(GStyle const& other) { *this = other; }
  bool operator==(GStyle const&) const = default;
  bool equalData(GStyle const& other) const;  // without line pattern and material

  int getPenNumber() const { return m_penNumber; }  // 1 to 16 in the pen-width table, 0 has width 0, -1: none
  void setPenNumber(int penNumber);                 // other numbers are reported, and stored
  COLORREF getPenColor() const { return m_color; }
  void setPenColor(COLORREF color) { m_color = color; }
  ElementId getLinePatternId() const { return m_linePatternId; }
  void setLinePatternId(ElementId id) { m_linePatternId = id; }
  ElementId getMaterialId() const { return m_materialElemId; }
  void setMaterialId(ElementId id) { m_materialElemId = id; }
  bool isDefaultScreenSized() const { return m_isScreenSized; }
  void setDefIsScreenSized(bool on) { m_isScreenSized = on; }

private:
  int m_penNumber = -1;
  COLORREF m_color = 0;
  ElementId m_linePatternId;
  ElementId m_materialElemId;
  bool m_isScreenSized = false;
};
