#include "GraphUtil/Styles/GStyleStackOverrider.h"
#include "platform/foundation/Diagnostics.h"
#include "platform/foundation/MemberList.h"

DEFINE_STORED_CLASS(GStyleStackOverrider) {}

void GStyleStackOverrider::push(GStyleOverrider const* overrider) {
  if (overrider) m_overriders.append(overrider);
  else dbgWarn(8, "GraphUtil/GStyleOverrider", "Invalid overrider to push.");
}

void GStyleStackOverrider::pop() {
  if (!isEmpty()) m_overriders.removeLast();
  else dbgWarn(8, "GraphUtil/GStyleOverrider", "There is no overriders to pop.");
}

template<class... Arguments>
bool GStyleStackOverrider::askFromTop(bool (GStyleOverrider::*question)(Arguments...) const, std::type_identity_t<Arguments>... arguments) const {
  for (int i = size() - 1; i >= 0; --i)
    if ((m_overriders[i]->*question)(arguments...)) return true;
  return false;
}

bool GStyleStackOverrider::getPenColor(GNode const* node, GStyleInfo const* info, COLORREF* color) const {
  return askFromTop(&GStyleOverrider::getPenColor, node, info, color);
}
bool GStyleStackOverrider::getPenNumber(GNode const* node, GStyleInfo const* info, int* penNumber) const {
  return askFromTop(&GStyleOverrider::getPenNumber, node, info, penNumber);
}
bool GStyleStackOverrider::getLinePatternId(GNode const* node, GStyleInfo const* info, ElementId* linePatternId) const {
  return askFromTop(&GStyleOverrider::getLinePatternId, node, info, linePatternId);
}
bool GStyleStackOverrider::getMaterialId(GNode const* node, GStyleInfo const* info, ElementId* materialId) const {
  return askFromTop(&GStyleOverrider::getMaterialId, node, info, materialId);
}
bool GStyleStackOverrider::getFillPatternId(GStyleType type, FgOrBkg side, ElementId* fillPatternId) const {
  return askFromTop(&GStyleOverrider::getFillPatternId, type, side, fillPatternId);
}
bool GStyleStackOverrider::getFillPenColor(GStyleType type, FgOrBkg side, COLORREF* color) const {
  return askFromTop(&GStyleOverrider::getFillPenColor, type, side, color);
}
bool GStyleStackOverrider::getSurfacesTransparency(int* transparency) const { return askFromTop(&GStyleOverrider::getSurfacesTransparency, transparency); }
bool GStyleStackOverrider::getEnforceTransparency() const { return askFromTop(&GStyleOverrider::getEnforceTransparency); }

// All of them add names, so the topmost one that has a name decides on its style.
void GStyleStackOverrider::getPointCloudOverrides(crs::Map<AString, GPointCloudStyle>& scanStyles, crs::Map<AString, GPointCloudStyle>& regionStyles) const {
  for (int i = size() - 1; i >= 0; --i) m_overriders[i]->getPointCloudOverrides(scanStyles, regionStyles);
}
