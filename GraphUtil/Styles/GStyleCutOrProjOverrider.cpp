/*
 * Sends each question to the cut or the projection overrider, chosen by the graphics style type.
 * Line and material questions take the type from the info, while fill questions bring it along. If
 * no overrider is chosen the answer is false, otherwise the chosen one's answer is returned.
 */
#include "GraphUtil/Styles/GStyleCutOrProjOverrider.h"
#include "GraphUtil/Styles/GStyleInfo.h"
#include "platform/objects/MemberList.h"

// No members are listed, so neither overrider is stored with the object.
DEFINE_STORED_CLASS(GStyleCutOrProjOverrider) {}

GStyleOverrider* GStyleCutOrProjOverrider::getCutOrProjOverrider(GStyleInfo const* info) const {
  // Without info there is no type to choose by, so nothing is overridden.
  return info ? getCutOrProjOverrider(info->getGStyleType()) : nullptr;
}

GStyleOverrider* GStyleCutOrProjOverrider::getCutOrProjOverrider(GStyleType type) const {
  // Any type other than projection and cut, such as 0 for unknown, gets null, even when both
  // overriders are set.
  return type == GStyleType_Projection ? m_projOverrider : type == GStyleType_Cut ? m_cutOverrider : nullptr;
}

bool GStyleCutOrProjOverrider::getPenColor(GNode const* node, GStyleInfo const* info, COLORREF* color) const {
  GStyleOverrider const* chosen = getCutOrProjOverrider(info);
  return chosen && chosen->getPenColor(node, info, color);
}
bool GStyleCutOrProjOverrider::getPenNumber(GNode const* node, GStyleInfo const* info, int* penNumber) const {
  GStyleOverrider const* chosen = getCutOrProjOverrider(info);
  return chosen && chosen->getPenNumber(node, info, penNumber);
}
bool GStyleCutOrProjOverrider::getLinePatternId(GNode const* node, GStyleInfo const* info,
                                                ElementId* linePatternId) const {
  GStyleOverrider const* chosen = getCutOrProjOverrider(info);
  return chosen && chosen->getLinePatternId(node, info, linePatternId);
}
bool GStyleCutOrProjOverrider::getMaterialId(GNode const* node, GStyleInfo const* info, ElementId* materialId) const {
  GStyleOverrider const* chosen = getCutOrProjOverrider(info);
  return chosen && chosen->getMaterialId(node, info, materialId);
}
bool GStyleCutOrProjOverrider::getFillPatternId(GStyleType type, FgOrBkg side, ElementId* fillPatternId) const {
  GStyleOverrider const* chosen = getCutOrProjOverrider(type);
  return chosen && chosen->getFillPatternId(type, side, fillPatternId);
}
bool GStyleCutOrProjOverrider::getFillPenColor(GStyleType type, FgOrBkg side, COLORREF* color) const {
  GStyleOverrider const* chosen = getCutOrProjOverrider(type);
  return chosen && chosen->getFillPenColor(type, side, color);
}
bool GStyleCutOrProjOverrider::getSurfacesTransparency(int* transparency) const {
  // The choice depends on which overrider is set, not on what it answers: if the projection
  // overrider says false, the cut one isn't asked.
  GStyleOverrider const* chosen = m_projOverrider ? m_projOverrider : m_cutOverrider;
  return chosen && chosen->getSurfacesTransparency(transparency);
}
