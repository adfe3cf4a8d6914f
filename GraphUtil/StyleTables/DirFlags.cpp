/*
 * Lists the stored members of both types and finds the axes of a direction.
 */
#include "GraphUtil/StyleTables/DirFlags.h"
#include "platform/objects/MemberList.h"
#include <cmath>

DEFINE_STORED_CLASS(DirFlags) {
  list.version(1);
  list.member("m_flags", &DirFlags::m_flags);
}

DEFINE_STORED_CLASS(GTagDirFlagsPair) {
  list.version(1);
  list.member("m_tag", &GTagDirFlagsPair::m_tag);
  list.member("m_flags", &GTagDirFlagsPair::m_flags);
}

DirFlags::DirFlags(double const* dir) {
  // The limit is absolute: (0, 1e-10, 1) sets z alone.
  for (int axis = 0; axis < 3; ++axis) m_flags[axis] = !(std::abs(dir[axis]) <= 1e-9);  // also for what isn't a number
}
