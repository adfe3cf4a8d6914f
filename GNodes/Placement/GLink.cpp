/*
 * Stores a clickable group: what GGroup stores comes first, then the three ids.
 */
#include "GNodes/Placement/GLink.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GLink) {
  list.base<GGroup>();
  list.version(2);
  list.member("m_targetDBViewId", &GLink::m_targetDBViewId);
  list.member("m_targetSheetId", &GLink::m_targetSheetId);
  list.member("m_viewportId", &GLink::m_viewportId);
}
