/*
 * Keeps numbered picks and looks them up from either side. Both sets sort their pairs by one half
 * only, so a search by key builds a pair whose other half is a filler that isn't compared. A
 * search by the other half walks the entries from the lowest key on. The Err of a lookup tells
 * whether anything was found.
 */
#include "GraphUtil/Picking/PickIndexSets.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(IndexPlusPick) {
  list.version(1);
  list.member("m_index", &IndexPlusPick::m_index);
  list.member("m_pick", &IndexPlusPick::m_pick);
}
DEFINE_STORED_CLASS(PickPlusIndex) {
  list.version(1);
  list.member("m_pick", &PickPlusIndex::m_pick);
  list.member("m_index", &PickPlusIndex::m_index);
}
DEFINE_STORED_CLASS(IndexPickPairSet) {
  list.version(1);
  // The member belongs to the base template, so its pointer has the base's type and is cast to one
  // of this class.
  list.member("m_data", static_cast<crs::Set<IndexPlusPick> IndexPickPairSet::*>(&IndexPickPairSet::m_data));
}
DEFINE_STORED_CLASS(PickIndexPairSet) {
  list.version(1);
  list.member("m_data", static_cast<crs::Set<PickPlusIndex> PickIndexPairSet::*>(&PickIndexPairSet::m_data));
}

namespace gfx {

// Numbers come in key order. With picks as keys they need not ascend, and a number can appear
// twice.
template<class Pair> void PickIndexSet<Pair>::getIndices(Arr<int>* indices) const {
  indices->clear();
  for (Pair const& pair : m_data) indices->append(pair.getIndex());
}

template<class Pair> void PickIndexSet<Pair>::dump(ADumpContext& out, char const* name) const {
  out.printf("%s::dump() size=%d\n", name, m_data.size());
  int i = 0;
  for (Pair const& pair : m_data) {
    out.printf("   %d) index=%d\n", i++, pair.getIndex());
    auto const indent = out.addIndent(9);
    pair.getPick().dump(out);
  }
}

template<class Set> void PickIndexSetIter<Set>::assign(PickIndexSetIter const& other) {
  // The set is a reference and can't be exchanged, and a place in another set doesn't fit the end
  // that isDone compares with.
  if (&other.m_set != &m_set) return dbgCrash("GraphUtil/PickUtil");
  m_place = other.m_place;
}

template class PickIndexSet<IndexPlusPick>;
template class PickIndexSet<PickPlusIndex>;
template class PickIndexSetIter<IndexPickPairSet>;
template class PickIndexSetIter<PickIndexPairSet>;

}

// A failed search leaves the caller's pick as it was.
template<class Pair> static Err answerPick(Pair const* found, Pick* pick) {
  if (found && pick) *pick = found->getPick();
  return found ? ErrNone : ErrFailed;
}

Err IndexPickPairSet::lookupPick(int index, Pick* pick) const {
  return answerPick(find(IndexPlusPick(index, Pick())), pick);
}
Err IndexPickPairSet::lookupIndex(Pick const& pick, int* index) const {
  IndexPlusPick const* const found = findFirst([&](IndexPlusPick const& pair) { return pair.getPick().equalTo(pick); });
  // Writes 0 on failure too, and 0 can also be a stored number, so only the Err tells the two
  // apart.
  if (index) *index = found ? found->getIndex() : 0;
  return found ? ErrNone : ErrFailed;
}
void IndexPickPairSet::getPicks(Arr<Pick>* picks, bool onlyValid) const {
  picks->clear();
  for (IndexPlusPick const& pair : m_data)
    if (!onlyValid || pair.getPick().getElemId().isValid()) picks->append(pair.getPick());
}
void IndexPickPairSet::appendPicks(crs::Set<Pick>* picks, bool onlyValid) const {
  for (IndexPlusPick const& pair : m_data)
    if (!onlyValid || pair.getPick().getElemId().isValid()) picks->insert(pair.getPick());
}

void PickIndexPairSet::setOrInsert(Pick const& pick, int index) {
  // Picks that compare equal may differ in their owner view. The stored pick is copied into the
  // new pair before set erases its entry, so the pointer isn't used afterwards.
  PickPlusIndex const* const present = find(PickPlusIndex(pick, -1));
  set(PickPlusIndex(present ? present->getPick() : pick, index));
}
Err PickIndexPairSet::lookupIndex(Pick const& pick, int* index) const {
  PickPlusIndex const* const found = find(PickPlusIndex(pick, -1));
  if (found && index) *index = found->getIndex();
  return found ? ErrNone : ErrFailed;
}
Err PickIndexPairSet::lookupId(int index, Pick* pick) const {
  return answerPick(findFirst([&](PickPlusIndex const& pair) { return pair.getIndex() == index; }), pick);
}
void PickIndexPairSet::getPicks(Arr<Pick>* picks) const {
  picks->clear();
  for (PickPlusIndex const& pair : m_data) picks->append(pair.getPick());
}
void PickIndexPairSet::appendPicks(crs::Set<Pick>* picks) const {
  for (PickPlusIndex const& pair : m_data) picks->insert(pair.getPick());
}
