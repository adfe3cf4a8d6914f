/*
 * Stores the model's fonts, repairs the sizes and names of old ones while upgrading, and keeps
 * names within maxNameLength.
 */
#include "GraphUtil/Text/Font.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(Font) {
  list.version(3);
  list.member("m_name", &Font::m_name);
  list.member("m_size", &Font::m_size);
  list.member("m_color", &Font::m_color);
  list.upgrade(1, [](Font& font) {
    if (font.m_size < 1e-9) font.m_size = smallestSize;
  });
  list.upgrade(2, [](Font& font) { font.m_name = font.m_name.left(maxNameLength); });
}

void Font::setName(AString const& name) {
  if (name.size() > maxNameLength) dbgWarn(5, "GraphUtil/Font", "Invalid Font Name");
  m_name = name.left(maxNameLength);
}

// Sizes that differ only by rounding count as equal; colour and name must match exactly.
bool Font::isEqual(Font const& other) const {
  return almostEqual(m_size, other.m_size) && m_color == other.m_color && m_name == other.m_name;
}
