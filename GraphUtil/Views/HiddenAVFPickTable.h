#pragma once
#include "GraphUtil/Picking/Pick.h"
#include "platform/foundation/MapAndSet.h"

// Which graphics of analysis results the user has hidden: single parts, or whole elements. Filled before a draw; any
// number of threads may ask.
class HiddenAVFPickTable {
public:
  void setPicks(crs::Set<Pick> const& picks, crs::Set<ElementId> const& wholeElements) {
    m_picks = picks;
    m_elements.clear();
    for (Pick const& pick : picks) m_elements[pick.getElemId()] = false;
    for (ElementId element : wholeElements) m_elements[element] = true;
  }
  bool isPickHidden(Pick const& pick) const {
    bool const* const isWhole = m_elements.get(pick.getElemId());
    return isWhole && (*isWhole || m_picks.contains(pick));
  }
  bool elementHasHiddenPick(ElementId element) const { return m_elements.contains(element); }
  bool empty() const { return m_elements.empty(); }
private:
  crs::Set<Pick> m_picks;
  crs::Map<ElementId, bool> m_elements;  // with hidden parts. True: hidden as a whole
};
