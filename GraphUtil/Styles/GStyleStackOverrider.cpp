/*
 * Passes each question to the overriders on the stack, from the last pushed down to the first,
 * until one answers true. The getters differ only in the question they hand to askFromTop. Point
 * cloud styles are the exception: there every overrider gets its turn, because each may add names
 * of its own. The stack itself never writes a value, so what the caller finds in its output comes
 * from the overriders.
 */
#include "GraphUtil/Styles/GStyleStackOverrider.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/objects/MemberList.h"

// No member is listed: the stack holds only pointers to overriders that belong to others.
DEFINE_STORED_CLASS(GStyleStackOverrider) {}

void GStyleStackOverrider::push(GStyleOverrider const* overrider) {
  // Keeping null out here is what lets askFromTop and getPointCloudOverrides dereference the
  // entries without a test.
  if (overrider) m_overriders.append(overrider);
  else dbgWarn(8, "GraphUtil/GStyleOverrider", "Invalid overrider to push.");
}

void GStyleStackOverrider::pop() {
  if (!isEmpty()) m_overriders.removeLast();
  else dbgWarn(8, "GraphUtil/GStyleOverrider", "There is no overriders to pop.");
}

// An overrider that writes and still answers false, as GFillPatternOverrider does with an invalid
// id, doesn't end the search. What it wrote stays unless one further down writes over it.
template<class Question> bool GStyleStackOverrider::askFromTop(Question const& question) const {
  for (int i = size() - 1; i >= 0; --i)
    if (question(*m_overriders[i])) return true;
  return false;
}

bool GStyleStackOverrider::getPenColor(GNode const* node, GStyleInfo const* info, COLORREF* color) const {
  return askFromTop([&](GStyleOverrider const& overrider) { return overrider.getPenColor(node, info, color); });
}
bool GStyleStackOverrider::getPenNumber(GNode const* node, GStyleInfo const* info, int* penNumber) const {
  return askFromTop([&](GStyleOverrider const& overrider) { return overrider.getPenNumber(node, info, penNumber); });
}
bool GStyleStackOverrider::getLinePatternId(GNode const* node, GStyleInfo const* info, ElementId* linePatternId) const {
  return askFromTop(
      [&](GStyleOverrider const& overrider) { return overrider.getLinePatternId(node, info, linePatternId); });
}
bool GStyleStackOverrider::getMaterialId(GNode const* node, GStyleInfo const* info, ElementId* materialId) const {
  return askFromTop([&](GStyleOverrider const& overrider) { return overrider.getMaterialId(node, info, materialId); });
}
bool GStyleStackOverrider::getFillPatternId(GStyleType type, FgOrBkg side, ElementId* fillPatternId) const {
  return askFromTop(
      [&](GStyleOverrider const& overrider) { return overrider.getFillPatternId(type, side, fillPatternId); });
}
bool GStyleStackOverrider::getFillPenColor(GStyleType type, FgOrBkg side, COLORREF* color) const {
  return askFromTop([&](GStyleOverrider const& overrider) { return overrider.getFillPenColor(type, side, color); });
}
bool GStyleStackOverrider::getSurfacesTransparency(int* transparency) const {
  return askFromTop([&](GStyleOverrider const& overrider) { return overrider.getSurfacesTransparency(transparency); });
}
// The answer is the value itself, so a single true anywhere in the stack is enough, and one on top
// can't turn it off.
bool GStyleStackOverrider::getEnforceTransparency() const {
  return askFromTop([&](GStyleOverrider const& overrider) { return overrider.getEnforceTransparency(); });
}

// All of them add names, so the topmost one that has a name decides on its style.
void GStyleStackOverrider::getPointCloudOverrides(crs::Map<AString, GPointCloudStyle>& scanStyles,
                                                  crs::Map<AString, GPointCloudStyle>& regionStyles) const {
  for (int i = size() - 1; i >= 0; --i) m_overriders[i]->getPointCloudOverrides(scanStyles, regionStyles);
}
