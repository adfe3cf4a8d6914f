/*
 * Lists the stored members of the colour table and its entries, and turns the entries into a map
 * from colour number to COLORREF.
 */
#include "GraphUtil/StyleTables/ColorTable.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(ColorData) {
  list.version(2);
  list.member("m_colorName", &ColorData::m_colorName);
  list.member("m_idx", &ColorData::m_idx);
  list.member("m_colorVal", &ColorData::m_colorVal);
  list.member("m_pantoneNumber", &ColorData::m_pantoneNumber);
}

DEFINE_STORED_CLASS(ColorTable) {
  list.version(1);
  list.member("m_colorTableSet", &ColorTable::m_colorTableSet);
}

void ColorTable::fillOldColorMap(crs::Map<ColorId, COLORREF>* colors) const {
  colors->clear();
  // The mask clears the top byte: a stored -1 becomes 0xFFFFFF, which is white.
  for (ColorData const& color : m_colorTableSet) (*colors)[color.getIdx()] = COLORREF(color.getColorVal()) & 0xFFFFFF;
}
