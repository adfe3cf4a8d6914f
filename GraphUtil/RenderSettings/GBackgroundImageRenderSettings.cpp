/*
 * Lists the stored members of the background image settings and compares two of them.
 */
#include "GraphUtil/RenderSettings/GBackgroundImageRenderSettings.h"
#include "platform/objects/MemberList.h"
#include <cmath>

DEFINE_STORED_CLASS(GBackgroundImageRenderSettings) {
  list.version(1);
  list.member("m_ImageFileName", &GBackgroundImageRenderSettings::m_ImageFileName);
  list.member("m_OffsetWidth", &GBackgroundImageRenderSettings::m_OffsetWidth);
  list.member("m_OffsetHeight", &GBackgroundImageRenderSettings::m_OffsetHeight);
  list.member("m_FitType", &GBackgroundImageRenderSettings::m_FitType);
}

// Pixel regions are left out. "Sky.png" equals "sky.PNG", and offsets may differ by up to 1e-9, so
// rounding does not make settings look changed.
bool GBackgroundImageRenderSettings::isEqual(GBackgroundImageRenderSettings const& other) const {
  return m_ImageFileName.compareNoCase(other.m_ImageFileName) == 0 &&
         std::abs(m_OffsetWidth - other.m_OffsetWidth) <= 1e-9 &&
         std::abs(m_OffsetHeight - other.m_OffsetHeight) <= 1e-9 && m_FitType == other.m_FitType;
}
