/*
 * Stores the fonts of old models and finds one by its number.
 */
#include "GraphUtil/StyleTables/FontTable.h"
#include "GraphUtil/StyleTables/ColorId.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(FontData) {
  list.version(4);
  list.member("m_name", &FontData::m_name);
  list.member("m_size", &FontData::m_size);
  list.member("m_idx", &FontData::m_idx);
  list.member("m_color", &FontData::m_color);
  // A color number that a file brings is kept as the COLORREF of the same integer value.
  list.removed<ColorId>("m_colorIdx",
                        [](FontData& font, ColorId color) { font.m_color = COLORREF(color.asInteger()); });
  list.upgrade(2, [](FontData& font) { font.m_color = gfx::noColor; });
}

DEFINE_STORED_CLASS(FontTable) {
  list.version(1);
  list.member("m_fontTableSet", &FontTable::m_fontTableSet);
}

FontData const* FontTable::getFontData(FontId id) const {
  // The set compares m_idx alone, so a key without name, size or color finds the font.
  FontData key;
  key.m_idx = id;
  auto const found = m_fontTableSet.find(key);
  return found != m_fontTableSet.end() ? &*found : nullptr;
}
