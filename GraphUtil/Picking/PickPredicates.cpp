/*
 * Answers whether a pick lies inside a selection, either by comparing with each pick or by sorting
 * the selection once into whole elements and parts and searching there. Lists for callers are made
 * on request and kept in mutable members, where empty stands for not made yet. The fast lookup
 * reads its sorted data through two accessors that call init first.
 */
#include "GraphUtil/Picking/PickPredicates.h"
#include "platform/diagnostics/Diagnostics.h"

// Works one way only: a pick deeper than other counts, but one that lies around other doesn't.
static bool isInside(Pick const& pick, Pick const& other) {
  CompareSetResult const result = pick.compareSet(other);
  return result == CompareSet_Equal || result == CompareSet_Deeper;
}

static Arr<ElementId> const& listOnce(crs::Set<ElementId> const& elements, Arr<ElementId>& list) {
  if (list.empty())
    for (ElementId const element : elements) list.append(element);
  return list;
}

bool PickOrTotalPickIsInArrSlowLookup::operator()(Pick const& pick) const {
  return std::any_of(m_picks.begin(), m_picks.end(), [&](Pick const* other) { return isInside(pick, *other); });
}

Arr<ElementId> const& PickIsMemberOfElementIdSet::getElementIdArr_deprecated() const {
  return listOnce(m_set, m_elements);
}

// --- One or the other

Arr<Pick*> const& DisjunctionMovePickPredicate::getPicks_deprecated() const {
  if (!m_picks.empty()) return m_picks;
  Arr<Pick*> const& first = m_first.getPicks_deprecated();
  Arr<Pick*> const& second = m_second.getPicks_deprecated();
  m_picks = first;
  // Two lists of just A give A, but a list A, B and a list A give A, B, A.
  bool const isSame = first.size() == 1 && second.size() == 1 && first[0]->equalTo(*second[0]);
  if (!isSame) m_picks.append(second);
  return m_picks;
}

crs::Set<ElementId> const& DisjunctionMovePickPredicate::getWholeElemPickIds_deprecated() const {
  if (m_wholeElements.empty()) {
    for (MovePickPredicate const* each : {&m_first, &m_second})
      for (ElementId const element : each->getWholeElemPickIds_deprecated()) m_wholeElements.insert(element);
  }
  return m_wholeElements;
}

Arr<ElementId> const& DisjunctionMovePickPredicate::getElementIdArr_deprecated() const {
  return listOnce(getWholeElemPickIds_deprecated(), m_elements);
}

// --- Large selections

void PickOrTotalPickIsInArrFastLookup::init() const {
  if (m_isInitialized) return;
  m_isInitialized = true;
  if (m_sourceElements) {
    if (!m_givenElements)
      for (ElementId const element : *m_sourceElements) m_wholeElements.insert(element);
    return;
  }
  int numWhole = 0, numMissing = 0;
  for (Pick const* pick : *m_sourcePicks) {
    if (!pick->isElement()) {
      m_partialPicks.insert(*pick);
    } else if (m_givenElements) {
      ++numWhole;
      numMissing += !m_givenElements->contains(pick->getElemId());
    } else {
      m_wholeElements.insert(pick->getElemId());
    }
  }
  // Repeated picks count each time, so the set may be smaller: whole picks of 5, 5 and 7 with a
  // set of 5 and 7 give 3 counted, 0 missing and 2 <= 3, so no warning. After a warning the given
  // set is used all the same.
  if (!m_givenElements || (numMissing == 0 && m_givenElements->size() <= numWhole)) return;
  dbgPrintf("PickOrTotalPickIsInArrFastLookup:inconsistent input: elems in missing picks:%d, arr:%d, set size:%d\n",
            numMissing, numWhole, m_givenElements->size());
  dbgWarn(8, "GraphUtil/PickPredicates",
          "PickOrTotalPickIsInArrFastLookup:inconsistent input. See journal for details");
}

crs::Set<ElementId> const& PickOrTotalPickIsInArrFastLookup::wholeElemPickIds() const {
  init();
  return m_givenElements ? *m_givenElements : m_wholeElements;
}
crs::Set<Pick> const& PickOrTotalPickIsInArrFastLookup::partialPicks() const {
  init();
  return m_partialPicks;
}

bool PickOrTotalPickIsInArrFastLookup::operator()(Pick const& pick) const {
  if (wholeElemPickIds().contains(pick.getElemId())) return true;
  // Only the whole element could lie around it, and that was just ruled out.
  if (pick.isElement()) return false;
  // What lies around the pick comes before it, and after all other elements.
  crs::Set<Pick> const& picks = partialPicks();
  // upper_bound lets an equal pick be found too. Siblings may stand in between: with 5-1, 5-1-2
  // and 5-1-3 stored and 5-1-4 sorting after them, the walk passes two and accepts at 5-1.
  for (auto place = picks.upper_bound(pick); place != picks.begin();) {
    --place;
    if (place->getElemId() != pick.getElemId()) return false;
    if (isInside(pick, *place)) return true;
  }
  return false;
}

Arr<ElementId> const& PickOrTotalPickIsInArrFastLookup::getElementIdArr_deprecated() const {
  // A source array comes back in its own order, repeats included.
  return m_sourceElements ? *m_sourceElements : listOnce(wholeElemPickIds(), m_elements);
}
