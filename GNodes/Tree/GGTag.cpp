/*
 * Stores a test point and two flags along with the group's members.
 */
#include "GNodes/Tree/GGTag.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(GGTag) {
  list.base<GGroup>();
  list.version(3);
  list.member("m_modelTestPoint", &GGTag::m_modelTestPoint);
  list.member("m_bUseModelTestPoint", &GGTag::m_bUseModelTestPoint);
  list.member("m_selectByModelTestPoint", &GGTag::m_selectByModelTestPoint);
}

// Reads three coordinates, so point must not be null. The flags stay as they are.
void GGTag::setModelTestPoint(double const* point) { std::copy_n(point, 3, m_modelTestPoint); }
