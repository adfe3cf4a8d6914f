/*
 * Loads two graphics switches from the profile and writes both back as soon as a setter changes
 * one. Navigation during redraw also depends on whether progressive display is allowed, which is
 * asked anew at each call.
 */
#include "GraphUtil/Display/GraphicOptions.h"
#include "GraphUtil/Progressive/GProgressiveDisplay.h"
#include "platform/objects/MemberList.h"
#include "platform/services/Options.h"

DEFINE_RUNTIME_CLASS(GraphicOptions, AObject);

static constexpr char section[] = "Graphics";
static constexpr char navigationKey[] = "AllowNavigationDuringRedraw";
static constexpr char occlusionKey[] = "UseGpuOcclusionCulling";

void GraphicOptions::readProfileData_() {
  Options const& options = getOptions();
  // The present value serves as the default, so a missing entry changes nothing; any number but 0
  // means on.
  m_allowNavigationDuringRedraw = options.getProfileInt(section, navigationKey, m_allowNavigationDuringRedraw) != 0;
  m_useGpuOcclusionCulling = options.getProfileInt(section, occlusionKey, m_useGpuOcclusionCulling) != 0;
}
void GraphicOptions::writeProfileData() const {
  getOptionsForWrite().writeProfileInt(section, navigationKey, m_allowNavigationDuringRedraw);
  getOptionsForWrite().writeProfileInt(section, occlusionKey, m_useGpuOcclusionCulling);
}

bool GraphicOptions::getAllowNavigationDuringRedraw() const {
  // The stored choice stays as it is while progressive display isn't allowed, and counts again
  // afterwards.
  return m_allowNavigationDuringRedraw && GProgressiveDisplay::isProgressiveDisplayAllowed();
}
void GraphicOptions::setAllowNavigationDuringRedraw(bool on) {
  if (!GProgressiveDisplay::isProgressiveDisplayAllowed() || on == m_allowNavigationDuringRedraw) return;
  if (!on) GProgressiveDisplay::invalidateDrawnCanvases();
  m_allowNavigationDuringRedraw = on;
  writeProfileData();
}
void GraphicOptions::setUseGpuOcclusionCulling(bool on) {
  if (on == m_useGpuOcclusionCulling) return;
  m_useGpuOcclusionCulling = on;
  writeProfileData();
}
