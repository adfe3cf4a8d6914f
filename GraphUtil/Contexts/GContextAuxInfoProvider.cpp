/*
 * Finds sheets and views by linear search in m_sheets, where the first match wins and an invalid
 * id matches nothing.
 */
#include "GraphUtil/Contexts/GContextAuxInfoProvider.h"

bool GContextAuxInfoProvider::getSheetAndViewIndex(ElementId view, int& sheetIndex, int& viewIndex) const {
  if (!view.isValid()) return false;
  for (int sheet = 0; sheet < m_sheets.size(); ++sheet) {
    Arr<View> const& views = m_sheets[sheet].views;
    for (int i = 0; i < views.size(); ++i) {
      if (views[i].id != view) continue;
      sheetIndex = sheet;
      viewIndex = i;
      return true;
    }
  }
  return false;
}

int GContextAuxInfoProvider::getTargetIndex(ElementId first, ElementId second, bool& isFirst) const {
  // The order sets the preference: with first at index 4 and second at index 1 the answer is 4.
  // Equal ids count as first.
  for (ElementId id : {first, second}) {
    int const index = findSheet(id);
    if (index < 0) continue;
    isFirst = id == first;
    return index;
  }
  return -1;
}

int GContextAuxInfoProvider::findSheet(ElementId id) const {
  if (id.isValid()) {
    for (int i = 0; i < m_sheets.size(); ++i) {
      if (m_sheets[i].id == id) return i;
    }
  }
  return -1;
}
