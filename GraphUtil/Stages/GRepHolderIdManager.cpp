/*
 * Counts on over several runs until reset; remembering has to be on from number 1, so numbers
 * match indices.
 */
#include "GraphUtil/Stages/GRepHolderIdManager.h"

void GRepHolderIdManager::reset() {
  m_lastId = 0;
  m_owners.clear();
}
void GRepHolderIdManager::number(Arr<GRepHolder>& records, ElementId element) {
  if (m_remember && m_owners.empty()) m_owners.extend();
  for (GRepHolder& record : records) {
    record.setId(++m_lastId);
    if (m_remember) m_owners.append({element, record.getViewElemRec()});
  }
}
