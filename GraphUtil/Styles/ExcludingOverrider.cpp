/*
 * Each question goes through getInnerOverrider, which finds the inner overrider or gives null.
 * Null makes the answer false, so nothing is overridden; otherwise the inner overrider's own
 * answer is returned.
 */
#include "GraphUtil/Styles/ExcludingOverrider.h"
#include "GraphUtil/Styles/GStyleInfo.h"

bool ExcludingOverrider::exclude(GNode const*, GStyleInfo const* info) const {
  // Without info the category is unknown, and the node counts as not excluded.
  return info && m_exclusionSet.contains(info->getCategoryId());
}

GStyleOverrider const* ExcludingOverrider::getInnerOverrider(GNode const* node, GStyleInfo const* info) const {
  // Both the pointer to the owner and the owner itself may be empty. exclude is virtual, so it
  // gets the node too, though the version here ignores it.
  return m_inner && *m_inner && !exclude(node, info) ? m_inner->get() : nullptr;
}

bool ExcludingOverrider::getPenColor(GNode const* node, GStyleInfo const* info, COLORREF* color) const {
  GStyleOverrider const* inner = getInnerOverrider(node, info);
  return inner && inner->getPenColor(node, info, color);
}
bool ExcludingOverrider::getPenNumber(GNode const* node, GStyleInfo const* info, int* penNumber) const {
  GStyleOverrider const* inner = getInnerOverrider(node, info);
  return inner && inner->getPenNumber(node, info, penNumber);
}
bool ExcludingOverrider::getLinePatternId(GNode const* node, GStyleInfo const* info, ElementId* linePatternId) const {
  GStyleOverrider const* inner = getInnerOverrider(node, info);
  return inner && inner->getLinePatternId(node, info, linePatternId);
}
bool ExcludingOverrider::getMaterialId(GNode const* node, GStyleInfo const* info, ElementId* materialId) const {
  GStyleOverrider const* inner = getInnerOverrider(node, info);
  return inner && inner->getMaterialId(node, info, materialId);
}
