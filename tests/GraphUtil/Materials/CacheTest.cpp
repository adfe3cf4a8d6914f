/*
 * Looks up material ids by name in a table that holds near-duplicates and an unreadable entry,
 * then checks that a cache tells its entries apart by each of their five parts.
 */
#include "GraphUtil/Materials/MaterialCache.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestMaterials.h"

namespace {

class MaterialCacheTest : public HostTest {};

}

TEST_F(MaterialCacheTest, FindsMaterialsByName) {
  TestMaterials table;
  table.add(11, "Brick");
  table.add(12, "brick");
  // An entry that can't be read is reported, and building goes on: the two added after it are
  // still taken in.
  table.addBroken(13);
  table.add(15, "Glass");
  // The first one added wins a shared name, not the lower id: 15 is found, not 14.
  table.add(14, "Glass");
  MaterialByNameCache const cache(&table);
  EXPECT_NE(host.takeReports().find("Couldn't find material 13"), std::string::npos);
  EXPECT_EQ(cache.findMaterialByName("Brick"), ElementId(11));
  EXPECT_EQ(cache.findMaterialByName("brick"), ElementId(12));
  EXPECT_EQ(cache.findMaterialByName("Glass"), ElementId(15));
  EXPECT_EQ(cache.findMaterialByName("Wood"), ElementId());
  EXPECT_EQ(MaterialByNameCache(nullptr).findMaterialByName("Brick"), ElementId());
}

TEST_F(MaterialCacheTest, KnowsAQuestionByAllItsParts) {
  // The ints lend only their addresses, so these documents can be compared but must not be
  // dereferenced.
  int const documents[2] = {};
  auto const* const first = reinterpret_cast<ADocument const*>(&documents[0]);
  auto const* const second = reinterpret_cast<ADocument const*>(&documents[1]);
  MaterialCache cache;
  auto const isNew = [&](int renderStyle, int gStyle, bool useColor, COLORREF color, ADocument const* document) {
    return cache.insert({ElementId(renderStyle), ElementId(gStyle), useColor, color, document}).second;
  };
  EXPECT_TRUE(isNew(5, 2, false, 0, first));
  EXPECT_TRUE(isNew(-1, 2, false, 0, first));
  EXPECT_TRUE(isNew(5, 3, false, 0, first));
  EXPECT_TRUE(isNew(5, 2, true, 0, first));
  EXPECT_TRUE(isNew(5, 2, true, 0xFF, first));
  EXPECT_TRUE(isNew(5, 2, false, 0, second));
  EXPECT_FALSE(isNew(5, 2, false, 0, first));
  // Iteration follows the order of the keys: -1 went in second yet comes out first.
  EXPECT_EQ(cache.begin()->getRenderStyleId(), ElementId(-1));
}
