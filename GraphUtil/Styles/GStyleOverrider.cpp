/*
 * Names, for each simple overrider, the members that are stored with it, together with a version
 * number for that class. Each block stands alone and ties a stored name to one field. A name
 * belongs to the stored form, so renaming a field in C++ must leave its string as it is.
 */
#include "GraphUtil/Styles/GStyleOverrider.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GPenNumberOverrider) {
  list.version(1);
  list.member("m_penNumber", &GPenNumberOverrider::m_penNumber);
}
DEFINE_STORED_CLASS(GStyleColorOverrider) {
  list.version(1);
  list.member("m_color", &GStyleColorOverrider::m_color);
}
DEFINE_STORED_CLASS(GLinePatternOverrider) {
  list.version(1);
  list.member("m_linePatternId", &GLinePatternOverrider::m_linePatternId);
}
DEFINE_STORED_CLASS(GMaterialOverrider) {
  list.version(1);
  list.member("m_materialId", &GMaterialOverrider::m_materialId);
}
DEFINE_STORED_CLASS(GFillPatternOverrider) {
  // The side is stored with the pattern, because a default-constructed overrider stands for the
  // foreground and one for the background would lose its meaning.
  list.version(3);
  list.member("m_fillPatternId", &GFillPatternOverrider::m_fillPatternId);
  list.member("m_isForeground", &GFillPatternOverrider::m_isForeground);
}
DEFINE_STORED_CLASS(GFillColorOverrider) {
  list.version(3);
  list.member("m_color", &GFillColorOverrider::m_color);
  list.member("m_isForeground", &GFillColorOverrider::m_isForeground);
}
DEFINE_STORED_CLASS(GSurfacesTransparencyOverrider) {
  list.version(1);
  list.member("m_transparency", &GSurfacesTransparencyOverrider::m_transparency);
}
DEFINE_STORED_CLASS(GGhostSurfacesOverrider) {
  list.version(1);
  list.member("m_ghostSurfaces", &GGhostSurfacesOverrider::m_ghostSurfaces);
}
DEFINE_STORED_CLASS(GShowLinesOnlyOverrider) {
  list.version(1);
  list.member("m_showLinesOnly", &GShowLinesOnlyOverrider::m_showLinesOnly);
}
