/*
 * Checks a map that holds, for each asset type, either its own copy of an asset or the id of a
 * shared one. Setting one kind replaces the other, so a type has at most one entry. The tests set
 * entries through own() or setAssetId and read the owned ones back as a string of names, then go
 * through deletion, comparison, copying and storage. The last test covers the order of the type
 * keys themselves.
 */
#include "GraphUtil/Materials/MaterialAssetMap.h"
#include "GraphUtil/StyleTables/AppearanceAsset.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"
#include "tests/support/Thrown.h"

namespace {

class AssetMapTest : public HostTest {
protected:
  static constexpr MaterialAssetType structural = BuiltInMaterialAssetTypes::Structural,
                                     thermal = BuiltInMaterialAssetTypes::Thermal;
  // A type besides the two built-in ones, as the map must take any key.
  inline static MaterialAssetType const other{GUIDvalue("{00000001-0000-0000-0000-000000000000}")};
  MaterialAssetMap map;

  static std::string nameOf(MaterialAssetMap const& assets, MaterialAssetType type) {
    // The cast turns null into null, so a type without an owned asset, shared ones included, gives
    // an empty name.
    auto const* asset = dynamic_cast<AppearanceAsset const*>(assets.getAssetPointer(type));
    return asset ? asset->getName().toUtf8() : "";
  }
  // Joined in a fixed order, structural, thermal, other, and missing ones vanish: "ADC" becomes
  // "DC" without the first.
  std::string names() const { return nameOf(map, structural) + nameOf(map, thermal) + nameOf(map, other); }
  void own(MaterialAssetType type, char const* name) {
    AppearanceAsset const asset(name);
    map.setAsset(type, &asset);
    // The map must keep a copy, because the local asset ends with this method.
    EXPECT_NE(map.getAssetPointer(type), &asset);
  }
};

}

TEST_F(AssetMapTest, OwnsOrSharesOneAssetOfEachType) {
  own(structural, "A");
  own(thermal, "B");
  own(other, "C");
  own(thermal, "D");
  EXPECT_EQ(names(), "ADC");
  map.clearAsset(structural);
  EXPECT_EQ(names(), "DC");
  map.setAssetId(thermal, ElementId(7));
  EXPECT_EQ(names(), "C");
  EXPECT_TRUE(map.isShared(thermal));
  EXPECT_FALSE(map.isOwned(thermal));
  EXPECT_FALSE(map.getAsset(thermal));
  EXPECT_EQ(map.getAssetId(thermal), ElementId(7));
  own(thermal, "E");
  EXPECT_FALSE(map.isShared(thermal));
  EXPECT_EQ(map.getAssetId(thermal), ElementId());
  EXPECT_EQ(names(), "EC");
  // A null asset is refused before anything changes, so E stays, as the next line checks.
  EXPECT_EQ(thrownBy([&] { map.setAsset(thermal, nullptr); }), "null asset");
  EXPECT_EQ(names(), "EC");
}

TEST_F(AssetMapTest, FollowsDeletedElements) {
  auto const isSeven = [](ElementId id) { return id == ElementId(7); };
  own(other, "A");
  EXPECT_FALSE(map.checkForDeletion(isSeven));
  map.setAssetId(structural, ElementId(7));
  // A default id still makes the entry shared, which is different from having no entry.
  map.setAssetId(thermal, ElementId());
  EXPECT_TRUE(map.isShared(thermal));
  EXPECT_TRUE(map.checkForDeletion(isSeven));
  crs::Set<ElementId> parents;
  map.addDeletionParents(nullptr, &parents);
  map.addDeletionParents(nullptr, nullptr);
  // One for each shared entry, the default id included. The call with a null set must simply do
  // nothing.
  EXPECT_EQ(parents.size(), 2);
  // Drops just the entry whose id matches. The default id and the owned asset stay.
  map.updateForDeletion(isSeven);
  EXPECT_FALSE(map.isShared(structural));
  EXPECT_TRUE(map.isShared(thermal));
  EXPECT_EQ(names(), "A");
}

TEST_F(AssetMapTest, ComparesAndCopiesDeeply) {
  own(structural, "A");
  map.setAssetId(thermal, ElementId(7));
  MaterialAssetMap copy;
  // An entry that map doesn't have: assigning must remove it, not merge the two.
  copy.setAssetId(other, ElementId(1));
  copy.assign(map);
  EXPECT_TRUE(copy.equals(map, false));
  EXPECT_NE(copy.getAssetPointer(structural), map.getAssetPointer(structural));
  EXPECT_EQ(copy.getAssetId(other), ElementId());
  copy.assign(copy);
  EXPECT_TRUE(copy.equals(map, false));

  map.setAssetId(thermal, ElementId(8));
  EXPECT_FALSE(copy.equals(map, false));
  // With true, shared ids may differ, here 7 and 8. Owned assets are still compared by content, as
  // the next step shows.
  EXPECT_TRUE(copy.equals(map, true));
  own(structural, "B");
  EXPECT_FALSE(copy.equals(map, true));
  map.clearAsset(structural);
  // The same asset under another type must not count as equal.
  own(thermal, "A");
  EXPECT_FALSE(copy.equals(map, true));
}

TEST_F(AssetMapTest, ComesBackAsStored) {
  own(structural, "A");
  own(other, "B");
  map.setAssetId(thermal, ElementId(7));
  gfx::StoredData data = gfx::storeObject(map);
  Owner<MaterialAssetMap> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_TRUE(read->equals(map, false));

  crs::Map<MaterialAssetType, int> places;
  // Two assets are stored, so index 5 points past them. Reading still succeeds, but reports the
  // index and leaves the type without an asset.
  places[structural] = 5;
  data.part("MaterialAssetMap").set("m_ownedAssetIndexMap", places);
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(read->getAssetPointer(structural), nullptr);
  EXPECT_NE(host.takeReports().find("Invalid owned-asset index 5"), std::string::npos);
}

TEST(MaterialAssetType, IsOrderedByItsStoredBytes) {
  // The first field is stored with its low byte first: 00000100 as 00 01 00 00 and 00000001 as 01
  // 00 00 00. By bytes the first is smaller, though its number is larger. Stored maps rely on this
  // order of keys.
  EXPECT_LT(MaterialAssetType(GUIDvalue("{00000100-0000-0000-0000-000000000000}")),
            MaterialAssetType(GUIDvalue("{00000001-0000-0000-0000-000000000000}")));
  EXPECT_FALSE(MaterialAssetType().isValid());
  EXPECT_TRUE(BuiltInMaterialAssetTypes::Thermal.isValid());
}
