/*
 * Checks the flags, comparison, name lookup and fixed ids of categories, and the asset held by an
 * AppearanceAsset. Flags are tested against the raw bits, so a change in their layout shows up
 * even if getters and setters still agree. The lookup test fills a table, builds a cache from it
 * and then searches only the cache. Several tests also make a call fail and then look whether the
 * object kept its former value.
 */
#include "GraphUtil/StyleTables/AppearanceAsset.h"
#include "GraphUtil/StyleTables/Category.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/StyleTables/ObjectStyles.h"
#include "platform/foundation/Exceptions.h"
#include "tests/support/Allocations.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/HostTest.h"
#include <set>
#include <string_view>

namespace {

class CategoryTest : public HostTest {};

}

TEST_F(CategoryTest, KeepsEachFlagInABitOfItsOwn) {
  struct Flag {
    int bit;
    // What the query returns while the bit is set. It is false for permissions, which are stored
    // as prohibitions, so a flag word of 0 allows them.
    bool whenSet;
    bool (Category::*query)() const;
    void (Category::*set)(bool);
  };
  Flag const flags[] = {
      {0, false, &Category::allowRename, &Category::setAllowRename},
      {1, false, &Category::allowDelete, &Category::setAllowDelete},
      {2, false, &Category::visibleToUser, &Category::setVisibleToUser},
      {3, false, &Category::categoryVisible, &Category::setCategoryVisible},
      {4, false, &Category::isGStyle, &Category::setIsGStyle},
      {5, false, &Category::allowHalftone, &Category::setAllowHalftone},
      {6, false, &Category::allowOverride, &Category::setAllowOverride},
      {7, false, &Category::visibleToUserInFam, &Category::setVisibleToUserInFam},
      {9, true, &Category::isScreenSize, &Category::setIsScreenSize},
      {10, false, &Category::allowSurfacesOverrides, &Category::setAllowSurfacesOverrides},
      {11, false, &Category::allowProjectionOverride, &Category::setAllowProjectionOverride},
      {12, true, &Category::allowHalftoneMaterial, &Category::setAllowHalftoneMaterial},
  };
  for (Flag const& flag : flags)
    for (int others : {0, 0x10000}) {
      // Bit 16 in others stands for flags that a setter must not touch. For bit 0,
      // setAllowRename(false) turns 0x10000 into 0x10001, and setAllowRename(true) brings 0x10000
      // back.
      Category category("Walls", CategoryType::Model, others);
      EXPECT_EQ((category.*flag.query)(), !flag.whenSet) << flag.bit;
      (category.*flag.set)(flag.whenSet);
      EXPECT_EQ(category.getFlags(), others | 1 << flag.bit);
      EXPECT_EQ((category.*flag.query)(), flag.whenSet) << flag.bit;
      (category.*flag.set)(!flag.whenSet);
      EXPECT_EQ(category.getFlags(), others);
    }
}

TEST_F(CategoryTest, ForbidsByBitsThatItsSettersLeaveAlone) {
  EXPECT_TRUE(Category("", CategoryType::Model, 0x6000).allowProjectionOverride());
  // 0xE000 is 0x6000 with bit 15 added. That bit makes the difference: the override stays
  // forbidden even after the setter allows it.
  Category category("", CategoryType::Model, 0xE000);
  category.setAllowProjectionOverride(true);
  EXPECT_FALSE(category.allowProjectionOverride());
  // The argument true selects the flag for families, false the general one. Clearing one therefore
  // leaves the answer for the other as it was.
  category.setVisibleToUserInFam(false);
  EXPECT_TRUE(category.visibleToUserInEnv(false));
  EXPECT_FALSE(category.visibleToUserInEnv(true));
  category.setVisibleToUser(false);
  EXPECT_FALSE(category.visibleToUserInEnv(false));
}

TEST_F(CategoryTest, ComparesAndChecksItsMembers) {
  Category const top;
  EXPECT_TRUE(top.isCategory());
  EXPECT_EQ(top.getCategoryType(), CategoryType::Model);
  // The id given first is the parent's, which makes this a subcategory. Without the parent it
  // equals a default category.
  Category category(OST_Walls, "", CategoryType::Model, 0);
  EXPECT_TRUE(category.isSubcategory());
  EXPECT_FALSE(category == top);
  category.setParentCategoryId(ElementId());
  EXPECT_TRUE(category == top);
  category.setDisciplines(-1);
  // -1 has all bits set, of which the lowest six remain: 63.
  EXPECT_EQ(category.getDisciplines(), 63);
  category.setDisciplines(1);
  EXPECT_FALSE(category == top);
  category.setCategoryType(CategoryType::AnalyticalModel);
  // The value is checked before it is stored, so the former type survives the exception.
  EXPECT_THROW(category.setCategoryType(CategoryType::Enum(3)), ArgumentOutOfRangeException);
  EXPECT_EQ(category.getCategoryType(), CategoryType::AnalyticalModel);
}

TEST_F(CategoryTest, IsFoundByNameAndParent) {
  CategoryTable table;
  table.addCategory(21, OST_Doors.asInteger(), "Frame");
  table.addCategory(22, OST_Windows.asInteger(), "Frame");
  CategoryByNameCache cache;
  // Both strings are made before the allocations are counted; building them inside findAll could
  // add to the count.
  AString const frame("Frame"), other("Other");
  // A cache that hasn't been built finds nothing and returns the default id instead of failing.
  EXPECT_EQ(cache.findCategoryByName(OST_Doors, frame), ElementId());
  // Added before the build to show that buildCache discards earlier entries: "Former" is no longer
  // found below.
  cache.addCategory("Former", ElementId(), ElementId(1));
  cache.buildCache(&table, true, false, false);
  ElementId found[4];
  auto const findAll = [&] {
    found[0] = cache.findCategoryByName(OST_Doors, frame);
    found[1] = cache.findCategoryByName(OST_Windows, frame);
    found[2] = cache.findCategoryByName(ElementId(), frame);
    found[3] = cache.findCategoryByName(OST_Doors, other);
  };
  findAll();  // the first look at any map of a kind makes something once
  EXPECT_EQ(gfx::countAllocations(findAll), 0u);
  EXPECT_EQ(found[0], ElementId(21));
  EXPECT_EQ(found[1], ElementId(22));
  EXPECT_EQ(found[2], ElementId());
  EXPECT_EQ(found[3], ElementId());
  EXPECT_EQ(cache.findCategoryByName(ElementId(), "Former"), ElementId());
  // With all three switches off the build only reports the mistake; the cache is still filled and
  // finds 21.
  cache.buildCache(&table, false, false, false);
  EXPECT_EQ(cache.findCategoryByName(OST_Doors, frame), ElementId(21));
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/CategoryTableInterface: allowBuiltIn and allowNonBuiltIn shouldn't both be false.\n");
}

TEST_F(CategoryTest, HasAFixedIdWhenItIsBuiltIn) {
  // The list is made by expanding each CATEGORY entry into its name as text and the constant of
  // that name. The value in the entry is ignored here, so the ids come from the constants
  // themselves.
  struct {
    std::string_view name;
    ElementId id;
  } const categories[] = {
#define CATEGORY(name, value) {#name, name},
#include "GraphUtil/StyleTables/CategoryIds.def"
#undef CATEGORY
  };
  std::set<ElementId> ids;
  int numObsolete = 0;
  for (auto const& [name, id] : categories) {
    ids.insert(id);
    bool const isObsolete = id < ElementId(-20000000);
    numObsolete += isObsolete;
    // Checked in both directions: an id below -20000000 needs the suffix, and the suffix needs
    // such an id.
    EXPECT_EQ(name.ends_with("_Obsolete_IdInWrongRange"), isObsolete) << name;
  }
  // Equal ids would collapse in the set, so a duplicate lowers this number. Adding or removing a
  // category changes it too.
  EXPECT_EQ(ids.size(), 1022u);
  EXPECT_EQ(numObsolete, 8);
  EXPECT_EQ(OST_Walls.asInteger(), -2000011);
  EXPECT_EQ(OST_PointClouds.asInteger(), -2010001);

  // Small negative ids are moved down by 2000000: -11 becomes -2000011. As the next line shows, -1
  // stays as it is, like 0 and positive ids.
  EXPECT_EQ(categoryIdFromObjectStyleId(ObjectStyleId(-11)), OST_Walls);
  for (int id : {-1, 0, 500}) EXPECT_EQ(categoryIdFromObjectStyleId(ObjectStyleId(id)).asInteger(), id);
  // Moving INT_MIN further down would leave the range of int; the result is the default id.
  EXPECT_EQ(categoryIdFromObjectStyleId(ObjectStyleId(INT_MIN)), ElementId());
  EXPECT_TRUE(isZeroPenAllowedInCategory(OST_IOSGhost));
  EXPECT_TRUE(isZeroPenAllowedInCategory(OST_MultistoryStairs));
  EXPECT_FALSE(isZeroPenAllowedInCategory(OST_Walls));
  EXPECT_FALSE(isZeroPenAllowedInCategory(ElementId()));
}

TEST_F(CategoryTest, OfAssetsDecidesWhetherTheyAreAppearances) {
  AppearanceAsset asset("Brick");
  RenderingAsset const light("Lamp", RenderingAssetType::Light);
  RenderingAsset clay("Clay", RenderingAssetType::Appearance);
  // Passing the object its own asset must work, so the old asset can't be destroyed before the new
  // one has been read.
  asset.setAsset(asset.getAsset());
  EXPECT_THROW(asset.setAsset(nullptr), ArgumentNullException);
  try {
    asset.setAsset(&light);
    FAIL();
  } catch (ArgumentOutOfRangeException const& e) { EXPECT_STREQ(e.what(), "The Asset is not an AppearanceAsset."); }
  // Neither the self-assignment nor the two refused calls changed the asset.
  EXPECT_EQ(asset.getAsset()->getName(), RenderingAsset::GENERIC);

  Owner<PropertySetBase> copy = static_cast<PropertySetBase&>(asset).copy();
  EXPECT_TRUE(copy->equals(&asset));
  EXPECT_THROW(copy->equals(nullptr), ArgumentNullException);
  asset.setAsset(&clay);
  EXPECT_FALSE(copy->equals(&asset));
  // A fresh copy holds clay as well, so the difference found below comes from the transparency
  // alone.
  copy = asset.copy();
  asset.setTransparency(0.5f);
  EXPECT_FALSE(copy->equals(&asset));
}
