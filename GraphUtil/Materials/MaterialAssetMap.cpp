/*
 * Keeps the assets of a material by type, in two tables: one leads to property sets that the map
 * owns, the other to ids of shared elements. Setting an asset of one kind removes the other kind
 * for that type, so a type is in one table at most. The owned sets lie in an array without gaps,
 * and the index table must follow when one is removed.
 */
#include "GraphUtil/Materials/MaterialAssetMap.h"
#include "platform/diagnostics/Diagnostics.h"

// --- Own assets

int MaterialAssetMap::getOwnedAssetIndex(MaterialAssetType type) const {
  // A type without an entry and an entry that points outside the array both give -1, but only the
  // second warns. isOwned still answers true for the second.
  int const* const index = m_ownedAssetIndexMap.get(type);
  if (!index || (*index >= 0 && *index < m_ownedAssets.size())) return index ? *index : -1;
  dbgWarn(8, {"GraphUtil/MaterialAssetMap", 228}, "Invalid owned-asset index %d", *index);
  return -1;
}
PropertySetBase* MaterialAssetMap::getAssetPointerForWrite(MaterialAssetType type) {
  int const index = getOwnedAssetIndex(type);
  return index == -1 ? nullptr : m_ownedAssets[index].get();
}
PropertySetBase const* MaterialAssetMap::getAssetPointer(MaterialAssetType type) const {
  // The cast only shares the lookup, which changes nothing in the map.
  return const_cast<MaterialAssetMap*>(this)->getAssetPointerForWrite(type);
}
Owner<PropertySetBase> MaterialAssetMap::getAsset(MaterialAssetType type) const {
  PropertySetBase const* const asset = getAssetPointer(type);
  return asset ? asset->copy() : nullptr;
}

void MaterialAssetMap::setAsset_(MaterialAssetType type, PropertySetBase const* asset) {
  // The copy is made before anything is changed, so the asset may be the very one that this map
  // holds.
  Owner<PropertySetBase> copy = asset->copy();
  m_sharedAssetIdMap.erase(type);
  int const index = getOwnedAssetIndex(type);
  if (index != -1) {
    m_ownedAssets[index] = std::move(copy);
  } else {
    // The size before appending is the place of the new set. This also replaces an entry that
    // pointed outside the array.
    m_ownedAssetIndexMap[type] = m_ownedAssets.size();
    m_ownedAssets.append(std::move(copy));
  }
}
bool MaterialAssetMap::deleteOwnedAsset(MaterialAssetType type) {
  int const index = getOwnedAssetIndex(type);
  // The index was read first because the entry goes now, even when it was invalid.
  m_ownedAssetIndexMap.erase(type);
  if (index == -1) return false;
  m_ownedAssets.remove(index);
  // The sets behind the removed one move up: of the places 0, 1 and 2, removing 1 turns 2 into 1.
  for (auto& [otherType, place] : m_ownedAssetIndexMap)
    if (place > index) --place;
  return true;
}

// --- Shared assets

ElementId MaterialAssetMap::getAssetId(MaterialAssetType type) const {
  ElementId const* const id = m_sharedAssetIdMap.get(type);
  return id ? *id : ElementId();
}
void MaterialAssetMap::setAssetId(MaterialAssetType type, ElementId id) {
  deleteOwnedAsset(type);
  m_sharedAssetIdMap[type] = id;
}
void MaterialAssetMap::clearAsset(MaterialAssetType type) {
  m_sharedAssetIdMap.erase(type);
  deleteOwnedAsset(type);
}

bool MaterialAssetMap::checkForDeletion(crs::Closure1<ElementId, bool> const& isDeleted) const {
  for (auto const& [type, id] : m_sharedAssetIdMap)
    if (isDeleted(id)) return true;
  return false;
}
void MaterialAssetMap::updateForDeletion(crs::Closure1<ElementId, bool> const& isDeleted) {
  // Erasing invalidates the place, so the loop goes on from the one that erase returns.
  for (auto place = m_sharedAssetIdMap.begin(); place != m_sharedAssetIdMap.end();)
    place = isDeleted(place->second) ? m_sharedAssetIdMap.erase(place) : std::next(place);
}
void MaterialAssetMap::addDeletionParents(crs::Set<ElementId>*, crs::Set<ElementId>* parents) const {
  if (!parents) return;
  for (auto const& [type, id] : m_sharedAssetIdMap) parents->insert(id);
}

// --- Both

bool MaterialAssetMap::equals(MaterialAssetMap const& other, bool ignoreIds) const {
  // With equal sizes, finding each type of this map in the other proves that both have the same
  // types.
  if (m_ownedAssetIndexMap.size() != other.m_ownedAssetIndexMap.size()) return false;
  for (auto const& [type, index] : m_ownedAssetIndexMap) {
    PropertySetBase const *const mine = getAssetPointer(type), *const theirs = other.getAssetPointer(type);
    if (!other.isOwned(type) || !mine != !theirs || (mine && !mine->equals(theirs))) return false;
  }
  if (ignoreIds) return true;
  if (m_sharedAssetIdMap.size() != other.m_sharedAssetIdMap.size()) return false;
  for (auto const& [type, id] : m_sharedAssetIdMap)
    if (other.getAssetId(type) != id) return false;
  return true;
}

void MaterialAssetMap::assign(MaterialAssetMap const& other) {
  // Clearing would otherwise destroy the source before it is copied.
  if (&other == this) return;
  m_sharedAssetIdMap.clear();
  m_ownedAssetIndexMap.clear();
  m_ownedAssets.clear();
  // The sets are appended anew, so their places may differ from those in the other map. Entries
  // that lead to no set are left out.
  for (auto const& [type, index] : other.m_ownedAssetIndexMap)
    if (PropertySetBase const* asset = other.getAssetPointer(type)) setAsset(type, asset);
  for (auto const& [type, id] : other.m_sharedAssetIdMap) setAssetId(type, id);
}
