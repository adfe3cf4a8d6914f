/*
 * Keeps the widths of a pen by scale, in a list that setModelWidth keeps ascending, since the
 * search for the nearest scale stops at the first one not below. The exact methods share find and
 * change nothing when the scale isn't listed.
 */
#include "GraphUtil/StyleTables/PenInfo.h"
#include "GraphUtil/StyleTables/NearestScale.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(PenScaleInfo) {
  list.version(1);
  list.member("m_scale", &PenScaleInfo::m_scale);
  list.member("m_width", &PenScaleInfo::m_width);
}

DEFINE_STORED_CLASS(PenInfo) {
  list.version(1);
  list.member("m_penScaleInfo", &PenInfo::m_penScaleInfo);
  list.member("m_draftWidth", &PenInfo::m_draftWidth);
}

double PenInfo::getModelWidth(double scale) const {
  PenScaleInfo const* nearest =
      gfx::findNearestScale(m_penScaleInfo, scale, [](PenScaleInfo const& info) { return info.m_scale; });
  return nearest ? nearest->m_width : -1;
}

void PenInfo::setModelWidth(double scale, double width) {
  // The new entry goes before the first larger scale, so behind an equal one; find then still
  // returns the earlier entry.
  auto const above = std::find_if(m_penScaleInfo.begin(), m_penScaleInfo.end(),
                                  [&](PenScaleInfo const& info) { return info.m_scale > scale; });
  PenScaleInfo* added = m_penScaleInfo.insert(int(above - m_penScaleInfo.begin()));
  added->m_scale = scale;
  added->m_width = width;
}

PenScaleInfo const* PenInfo::find(double scale) const {
  // Almost equal, because scales such as 1.0 / 96 are rounded.
  auto const found = std::find_if(m_penScaleInfo.begin(), m_penScaleInfo.end(),
                                  [&](PenScaleInfo const& info) { return almostEqual(info.m_scale, scale); });
  return found != m_penScaleInfo.end() ? found : nullptr;
}

Err PenInfo::getModelWidthExact(double scale, double* width) const {
  PenScaleInfo const* info = find(scale);
  if (!info) return ErrNotListed;
  *width = info->m_width;
  return ErrNone;
}

Err PenInfo::setModelWidthExact(double scale, double width) {
  PenScaleInfo const* info = find(scale);
  if (!info) return ErrNotListed;
  // find returns a pointer to const, so its index leads back to the entry to change.
  m_penScaleInfo[int(info - m_penScaleInfo.begin())].m_width = width;
  return ErrNone;
}
