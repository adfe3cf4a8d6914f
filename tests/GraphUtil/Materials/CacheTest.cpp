#include "GraphUtil/Materials/MaterialCache.h"
#include "GraphUtil/Materials/MaterialTableInterface.h"
#include "platform/foundation/AString.h"
#include "tests/support/HostTest.h"
#include <map>

namespace {

class NamedMaterials : public MaterialTableInterface {
public:
  explicit NamedMaterials(std::map<int, char const*> names) : m_names(std::move(names)) {
    for (auto const& [id, name] : m_names) m_ids.insert(ElementId(id));
  }
  Material const* getMaterial(ElementId) const override { return nullptr; }
  Material const* getDefaultMaterial() const override { return nullptr; }
  Err getMaterialName(ElementId id, AString* name) const override {
    char const* const text = m_names.at(id.asInteger());
    if (!text) return ErrFailed;
    *name = text;
    return ErrNone;
  }
  crs::Set<ElementId> const* getMaterialIds() const override { return &m_ids; }
private:
  std::map<int, char const*> m_names;
  crs::Set<ElementId> m_ids;
};

class MaterialCacheTest : public HostTest {};

}

TEST_F(MaterialCacheTest, findsMaterialsByName) {
  NamedMaterials const table({{11, "Brick"}, {12, "brick"}, {13, nullptr}, {14, "Glass"}, {15, "Glass"}});
  MaterialByNameCache const cache(&table);
  EXPECT_NE(host.takeReports().find("Couldn't find material 13"), std::string::npos);
  EXPECT_EQ(cache.findMaterialByName("Brick"), ElementId(11));
  EXPECT_EQ(cache.findMaterialByName("brick"), ElementId(12));
  EXPECT_EQ(cache.findMaterialByName("Glass"), ElementId(15));
  EXPECT_EQ(cache.findMaterialByName("Wood"), ElementId());
  EXPECT_EQ(MaterialByNameCache(nullptr).findMaterialByName("Brick"), ElementId());
}

TEST_F(MaterialCacheTest, knowsAQuestionByAllItsParts) {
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
  EXPECT_EQ(cache.begin()->getRenderStyleId(), ElementId(-1));
}
