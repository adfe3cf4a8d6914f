/*
 * Defines how a line style is stored, which pen numbers it accepts without a report, and how two
 * styles are compared by their plain data. Members that older versions stored as table ids are put
 * into today's members as bare numbers.
 */
#include "GraphUtil/Styles/GStyle.h"
#include "GraphUtil/StyleTables/ColorId.h"
#include "GraphUtil/StyleTables/LineStyleId.h"
#include "GraphUtil/StyleTables/MaterialId.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GStyle) {
  list.version(4);
  list.member("m_penNumber", &GStyle::m_penNumber);
  list.member("m_color", &GStyle::m_color);
  list.member("m_linePatternId", &GStyle::m_linePatternId);
  list.member("m_materialElemId", &GStyle::m_materialElemId);
  list.member("m_isScreenSized", &GStyle::m_isScreenSized);
  // Numbers in the tables of older models. They are kept: whoever reads the model has those tables and translates them.
  list.removed<MaterialId>("m_materialId",
                           [](GStyle& style, MaterialId id) { style.m_materialElemId = ElementId(id.asInteger()); });
  // Until it is translated, the colour is really a table number: ColorId 5 becomes COLORREF(5).
  list.removed<ColorId>("m_penColor", [](GStyle& style, ColorId id) { style.m_color = COLORREF(id.asInteger()); });
  list.removed<LineStyleId>("m_lineStyleId",
                            [](GStyle& style, LineStyleId id) { style.m_linePatternId = ElementId(id.asInteger()); });
}

// Both ends are included: -1 for no pen, and 16 for the last one.
static bool isPenNumber(int number) { return -1 <= number && number <= 16; }

GStyle::GStyle(int penNumber, COLORREF color, ElementId linePatternId, ElementId materialId, bool isScreenSized)
  : m_penNumber(penNumber), m_color(color), m_linePatternId(linePatternId), m_materialElemId(materialId),
    m_isScreenSized(isScreenSized) {
  if (!isPenNumber(penNumber)) dbgCrash("GraphUtil/GStyle");
}

void GStyle::setPenNumber(int penNumber) {
  if (!isPenNumber(penNumber)) dbgCrash("GraphUtil/GStyle");
  m_penNumber = penNumber;
}

// Styles that differ only in line pattern or material are equal here, but not for operator==.
bool GStyle::equalData(GStyle const& other) const {
  return m_penNumber == other.m_penNumber && m_color == other.m_color && m_isScreenSized == other.m_isScreenSized;
}
