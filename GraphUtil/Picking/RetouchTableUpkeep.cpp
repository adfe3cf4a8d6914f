/*
 * Walks a retouch table and its records to report which elements and styles they refer to, to drop
 * what refers to deleted ones, to replace style ids and to copy a link's records to another table.
 * The table's methods go through the map and look after the keys; the styles and segments inside
 * are left to the record's method of the same name. Deletion works at two levels: a whole record
 * can go, or single segments of it.
 */
#include "GraphUtil/Picking/PickUtil.h"
#include "GraphUtil/Picking/RetouchTable.h"
#include "platform/diagnostics/Diagnostics.h"

// Keeps the table in step with the rest of the model: with styles and elements that go, and with styles that get other
// ids.

// --- One line

void RetouchTableRec::addDeletionParents(DeletionParentsArgs*, crs::Set<ElementId>* ids) const {
  if (!ids) return;
  if (m_gStyleId.isValid()) ids->insert(m_gStyleId);
  for (SegmentTableRec const& place : m_table) {
    getAllElementIdsFromPick(place.m_otherPick, ids);
    if (place.m_gStyleId.isValid()) ids->insert(place.m_gStyleId);
  }
}

void RetouchTableRec::updateForDeletion(UpdateForDeletionArgs*, crs::Closure1<ElementId, bool> const& isDeleted) {
  // Goes from the last break to the first, so that taking one out doesn't move those still to be
  // tested.
  for (int i = numBreaks() - 1; i >= 0; --i)
    if (pickContainsElementIds(m_table[i].m_otherPick, isDeleted) || isDeleted(m_table[i].m_gStyleId))
      deleteSegmentEnd(i);
}

void RetouchTableRec::remapGStyleIds(crs::Map<ElementId, ElementId>& map) {
  m_gStyleId = map[m_gStyleId];
  for (SegmentTableRec& place : m_table) place.m_gStyleId = map[place.m_gStyleId];
}

void RetouchTableRec::getAllGStyleIds(crs::Set<ElementId>* styles) const {
  // Unlike in addDeletionParents(), validity isn't tested, so an invalid id gets into the set,
  // too.
  styles->insert(m_gStyleId);
  for (SegmentTableRec const& place : m_table) styles->insert(place.m_gStyleId);
}

void RetouchTableRec::getAllRetouchedOrSnappedTo(crs::Set<ElementId>* elements) const {
  for (SegmentTableRec const& place : m_table) elements->insert(place.m_otherPick.getLocalOrForeignElemId(0));
}

// --- The table

void RetouchTable::insert(const_iterator first, const_iterator last) {
  for (; first != last; ++first) m_lineworkMap4.insert(*first);
}

void RetouchTable::addDeletionParents(DeletionParentsArgs* args, crs::Set<ElementId>* styles,
                                      crs::Set<ElementId>* others) const {
  // These two are reported even when others is null. The styles of the records go into others, not
  // here.
  styles->insert(m_invisibleGStyleId);
  styles->insert(m_notSilhouetteGStyleId);
  if (!others) return;
  for (auto const& [key, record] : m_lineworkMap4) {
    getAllElementIdsFromPick(key.getPick(), others);
    record.addDeletionParents(args, others);
  }
}

bool RetouchTable::updateForDeletion(UpdateForDeletionArgs* args, crs::Closure1<ElementId, bool> const& isDeleted,
                                     bool checkOnly) {
  if (isDeleted(m_invisibleGStyleId) || isDeleted(m_notSilhouetteGStyleId)) dbgCrash({"GraphUtil/RetouchTable", 451});
  if (checkOnly) return !m_lineworkMap4.empty();
  // There is no step in the loop head: both branches set the next place, since an erased one can't
  // be advanced.
  for (auto place = begin(); place != end();) {
    auto& [key, record] = *place;
    if (pickContainsElementIds(key.getPick(), isDeleted) || isDeleted(record.getGStyleId(-1))) {
      place = erase(place);
    } else {
      record.updateForDeletion(args, isDeleted);
      place = cleanUpRecAndAdvance(place);
    }
  }
  return false;
}

void RetouchTable::remapGStyleIds(crs::Map<ElementId, ElementId>& map) {
  for (auto& [key, record] : m_lineworkMap4) record.remapGStyleIds(map);
}

void RetouchTable::getAllGStyleIds(crs::Set<ElementId>* styles) const {
  for (auto const& [key, record] : m_lineworkMap4) record.getAllGStyleIds(styles);
}

void RetouchTable::getAllRetouchedOrSnappedTo(crs::Set<ElementId>* elements) const {
  for (auto const& [key, record] : m_lineworkMap4) {
    elements->insert(key.getElementId());
    record.getAllRetouchedOrSnappedTo(elements);
  }
}

void RetouchTable::injectForeignRecs(RetouchTable& target, ElementId linkId) const {
  for (auto const& [key, record] : m_lineworkMap4) {
    if (!key.getPick().isForeign() || key.getElementId() != linkId) continue;
    // The change is made on a copy, as the key in this table has to stay. A record that the target
    // already holds under the local key is overwritten.
    Pick inside = key.getPick();
    inside.makeLocal(true);
    target.getOrCreateRec({inside, key.getPart()}) = record;
  }
}
