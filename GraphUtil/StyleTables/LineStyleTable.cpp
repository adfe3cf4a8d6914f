/*
 * Lists the stored members of old line styles and of their set, in which m_idx alone tells two
 * styles apart.
 */
#include "GraphUtil/StyleTables/LineStyleTable.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(LineStyle) {
  list.version(1);
  list.member("m_idx", &LineStyle::m_idx);
  list.member("m_name", &LineStyle::m_name);
  list.member("m_segs", &LineStyle::m_segs);
}

DEFINE_STORED_CLASS(LineStyleTable) {
  list.version(1);
  list.member("m_lineStyleSet", &LineStyleTable::m_lineStyleSet);
}
