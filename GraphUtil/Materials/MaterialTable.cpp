/*
 * Lists the members of old materials and of their table that are stored, each under a fixed name,
 * with a version for each class.
 */
#include "GraphUtil/Materials/MaterialTable.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(MaterialData) {
  list.version(2);
  list.member("m_name", &MaterialData::m_name);
  list.member("m_transparency", &MaterialData::m_transparency);
  list.member("m_smoothness", &MaterialData::m_smoothness);
  // Also the sort key of MaterialTable's set.
  list.member("m_idx", &MaterialData::m_idx);
  list.member("m_colorId", &MaterialData::m_colorId);
  list.member("m_shininess", &MaterialData::m_shininess);
  list.member("m_glow", &MaterialData::m_glow);
}

DEFINE_STORED_CLASS(MaterialTable) {
  list.version(1);
  list.member("m_materialTableSet", &MaterialTable::m_materialTableSet);
}
