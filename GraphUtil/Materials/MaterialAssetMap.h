#pragma once
#include "GraphUtil/Materials/PropertySetBase.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Closure.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/GUIDvalue.h"
#include "platform/foundation/MapAndSet.h"

// What an asset of a material is about.
class MaterialAssetType {
public:
  DECLARE_VALUE_CLASS(MaterialAssetType);
  CLASS_ALLOCATION;
  constexpr MaterialAssetType() = default;
  constexpr explicit MaterialAssetType(GUIDvalue const& guid) : m_value(guid) {}
  GUIDvalue getGUID() const { return m_value; }
  bool isValid() const { return m_value != GUIDvalue(); }
  auto operator<=>(MaterialAssetType const&) const = default;
private:
  GUIDvalue m_value;
};

namespace BuiltInMaterialAssetTypes {
inline constexpr MaterialAssetType Structural(GUIDvalue("{EDC9F62D-48E4-4A9E-ABB9-22C8664C012C}"));
inline constexpr MaterialAssetType Thermal(GUIDvalue("{164800EC-0722-4B26-A235-04FFC53660D5}"));
}

// The assets of a material, at most one of each type: a property set of its own, or the id of an element that several
// materials share.
class MaterialAssetMap {
public:
  DECLARE_VALUE_CLASS(MaterialAssetMap);
  CLASS_ALLOCATION;
  MaterialAssetMap() = default;
  MaterialAssetMap(MaterialAssetMap const&) = delete;  // use assign
  void assign(MaterialAssetMap const& other);
  bool equals(MaterialAssetMap const& other, bool ignoreIds) const;  // ignoreIds: shared assets don't count

  bool isOwned(MaterialAssetType type) const { return m_ownedAssetIndexMap.contains(type); }
  bool isShared(MaterialAssetType type) const { return m_sharedAssetIdMap.contains(type); }
  Owner<PropertySetBase> getAsset(MaterialAssetType type) const;  // a copy of the own one, or null
  PropertySetBase const* getAssetPointer(MaterialAssetType type) const;
  PropertySetBase* getAssetPointerForWrite(MaterialAssetType type);
  void setAsset(MaterialAssetType type, PropertySetBase const* asset);  // keeps a copy
  ElementId getAssetId(MaterialAssetType type) const;                   // -1: not shared
  void setAssetId(MaterialAssetType type, ElementId id);                // shared from now on, also with -1
  void clearAsset(MaterialAssetType type);

  // When elements are deleted: is a shared asset among them, forget those that are, and which ones the material needs
  bool checkForDeletion(crs::Closure1<ElementId, bool> const& isDeleted) const;
  void updateForDeletion(crs::Closure1<ElementId, bool> const& isDeleted);
  void addDeletionParents(crs::Set<ElementId>* unused, crs::Set<ElementId>* parents) const;  // parents may be null

private:
  void setAsset_(MaterialAssetType type, PropertySetBase const* asset);
  int getOwnedAssetIndex(MaterialAssetType type) const;  // -1: none
  bool deleteOwnedAsset(MaterialAssetType type);         // false: there was none

  crs::Map<MaterialAssetType, int> m_ownedAssetIndexMap;  // places in the next
  OwnerArr<PropertySetBase> m_ownedAssets;
  crs::Map<MaterialAssetType, ElementId> m_sharedAssetIdMap;
};
