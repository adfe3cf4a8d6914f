/*
 * Follows a material from its default state through changes, copies and comparisons to storage and
 * back. Changes are announced through a data access token to a listener, which writes them down as
 * text for the tests to compare. The shared brick is const, so tests clone it before changing
 * anything. For old models, a helper stores a material, alters the stored part to look older and
 * reads it back.
 */
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/StyleTables/AppearanceAsset.h"
#include "GraphUtil/StyleTables/ColorId.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"
#include "tests/support/Thrown.h"

namespace {

RenderingAsset appearance(char const* name) { return RenderingAsset(name, RenderingAssetType::Appearance); }

// Notes what its element hears: "before ", "79 "
class Listener : public gfx::ElementChanges {
public:
  // Serves only as a pointer that isn't null and can be recognized; there is no real Element
  // behind it.
  Element* getElement() override { return reinterpret_cast<Element*>(this); }
  void preTouchElement() override { heard += "before "; }
  // Any index but -1 leaves a question mark in the text, so that the comparison with the expected
  // string fails.
  void markAtomTouched(AtomType atom, int index) override {
    heard += std::to_string(atom) + (index == -1 ? " " : "? ");
  }
  std::string heard;
};

class MaterialTest : public HostTest {
protected:
  Material const brick{"Brick", 0x123456, 0.25f, true, 0.75f, 10};
  // The version is set before age runs, so age sees the part as it will be read unless it changes
  // more. A failed read is recorded as a test failure but doesn't end the test.
  static Owner<Material> readAged(Material const& material, int version, auto const& age) {
    gfx::StoredData data = gfx::storeObject(material);
    gfx::StoredPart& part = data.part("Material");
    part.version = version;
    age(part);
    Owner<Material> read;
    EXPECT_EQ(gfx::readObject(data, &read), ErrNone);
    return read;
  }
};

}

TEST_F(MaterialTest, BeginsUnassigned) {
  Material const material;
  EXPECT_EQ(material.getCategory(), "Unassigned");
  EXPECT_EQ(material.getMaterialClass(), "Unassigned");
  EXPECT_EQ(material.getSmoothness(), 0.5f);
  EXPECT_EQ(material.getShininess(), 64);
  EXPECT_FALSE(material.isSharedAppearanceAsset());
  EXPECT_EQ(material.getRenderingAsset()->getAssetType(), RenderingAssetType::Appearance);
  // The brick was built without naming an asset and still holds one, so getRenderingAsset can be
  // used right after construction.
  EXPECT_EQ(brick.getRenderingAsset()->getName(), RenderingAsset::GENERIC);
  // Colors are limited to 24 bits: 0xFFFFFF is the highest valid one and 0x1000000 the first
  // beyond it.
  EXPECT_TRUE(Material::isColorValid(0xFFFFFF));
  EXPECT_FALSE(Material::isColorValid(0x1000000));
}

TEST_F(MaterialTest, TellsItsElementOfChanges) {
  RenderingAsset const shiny = appearance("Shiny");
  // The text expected from the first call of the setter; a repeat with the same value must add
  // nothing to it.
  struct Case {
    std::function<void(Material&)> change;
    char const* heard;
  };
  // Setters for the name, the patterns and the rendering asset announce an atom after the warning:
  // 79, 69 for cut patterns, 68 for surface patterns, 1057. Those expecting just "before " warn
  // without marking an atom. The last three rows stay silent: a transparency of 1e-7 is too small
  // a change on a new material, and the two structural ids are set without telling the element.
  Case const cases[] = {
      {[](Material& m) { m.setName("A"); }, "before 79 "},
      {[](Material& m) { m.setCutForegroundPatternId(ElementId(1)); }, "before 69 "},
      {[](Material& m) { m.setCutForegroundPatternColor(1); }, "before 69 "},
      {[](Material& m) { m.setCutBackgroundPatternId(ElementId(1)); }, "before 69 "},
      {[](Material& m) { m.setCutBackgroundPatternColor(1); }, "before 69 "},
      {[](Material& m) { m.setSurfaceForegroundPatternId(ElementId(1)); }, "before 68 "},
      {[](Material& m) { m.setSurfaceForegroundPatternColor(1); }, "before 68 "},
      {[](Material& m) { m.setSurfaceBackgroundPatternId(ElementId(1)); }, "before 68 "},
      {[](Material& m) { m.setSurfaceBackgroundPatternColor(1); }, "before 68 "},
      {[&](Material& m) { m.setRenderingAsset(&shiny); }, "before 1057 "},
      {[](Material& m) { m.setColor(0xFF000001); }, "before "},
      {[](Material& m) { m.setTransparency(7); }, "before "},
      {[](Material& m) { m.setSmoothness(1); }, "before "},
      {[](Material& m) { m.setShininess(1); }, "before "},
      {[](Material& m) { m.setGlow(true); }, "before "},
      {[](Material& m) { m.setUseRenderAppearanceForShadedColor(true); }, "before "},
      {[](Material& m) { m.setAppearanceAssetId(ElementId(1)); }, "before "},
      {[](Material& m) { m.setMaterialClass("A"); }, "before "},
      {[](Material& m) { m.setCategory("A"); }, "before "},
      {[](Material& m) { m.setKeywords("A"); }, "before "},
      {[](Material& m) { m.setAccuRenderLib("A"); }, "before "},
      {[](Material& m) { m.setAccuRenderName("A"); }, "before "},
      {[](Material& m) { m.setTransparency(1e-7f); }, ""},
      {[](Material& m) { m.setDeprecatedStructuralPropertySetId(ElementId(1)); }, ""},
      {[](Material& m) { m.setStructuralPropertySetId(ElementId(1)); }, ""},
  };
  for (Case const& c : cases) {
    SCOPED_TRACE(&c - cases);
    Listener listener;
    Material material;
    c.change(material);  // nobody listens
    Material watched;
    watched._setDataAccessToken(DataAccessToken(&listener));
    c.change(watched);
    EXPECT_EQ(listener.heard, c.heard);
    // Emptied so that only the repeat is heard. Setters must compare with what they have stored,
    // even for a color such as 0xFF000001 that is above the valid range.
    listener.heard.clear();
    c.change(watched);  // the same again
    EXPECT_EQ(listener.heard, "");
    // Having a listener, and being changed twice, must not lead to another state than one unheard
    // change.
    EXPECT_TRUE(gfx::sameMembers(material, watched));
  }
}

TEST_F(MaterialTest, TakesOnlyAppearances) {
  Material material;
  // The two refusals differ: null throws, while an asset of the wrong type is only reported. In
  // both cases the material keeps the asset it had.
  EXPECT_EQ(thrownBy([&] { material.setRenderingAsset(nullptr); }), "null asset");
  RenderingAsset const light("Lamp", RenderingAssetType::Light);
  material.setRenderingAsset(&light);
  EXPECT_NE(host.takeReports().find("Incorrect type of assets"), std::string::npos);
  EXPECT_EQ(material.getRenderingAsset()->getName(), RenderingAsset::GENERIC);
}

TEST_F(MaterialTest, CopiesAllButItsElementAndDeprecatedMembers) {
  Listener listener;
  Owner<Material> material = brick.clone("Old brick");
  material->_setDataAccessToken(DataAccessToken(&listener));
  EXPECT_NE(material->getElementFromToken(), nullptr);
  // A token made for a child leads to the same element, so that changes in the child reach it too.
  EXPECT_EQ(material->_generateDataAccessTokenForChild().getElement(), material->getElementFromToken());
  StructuralPropertySet strong;
  strong.setYoungModulus(5);
  material->setStructuralPropertySet(&strong);
  AppearanceAsset const asset("Asset");
  material->setStructuralPropertySetNew(&asset);
  material->setSurfaceForegroundPatternId(ElementId(5));

  Owner<Material> copy = material->clone();
  EXPECT_TRUE(gfx::sameMembers(*copy, *material));
  // The copy belongs to no element until it is given a token, so changing it can't notify the
  // element of the source.
  EXPECT_EQ(copy->getElementFromToken(), nullptr);
  // Each material has its own structural set. With a shared one, changing or deleting either
  // material would affect the other.
  EXPECT_NE(copy->getStructuralPropertySet(), material->getStructuralPropertySet());
  // Assigning to itself must not lose the members it owns by clearing them before they are copied.
  copy->assign(*copy);
  EXPECT_TRUE(gfx::sameMembers(*copy, *material));

  material->setDeprecatedStructuralPropertySetId(ElementId(9));
  // This id is left behind by clone: the source has 9, the copy has none.
  EXPECT_EQ(material->clone()->getDeprecatedStructuralPropertySetId(), ElementId());
  // The id and the set held directly exclude each other. Setting the id to 3 leaves no set, and
  // setting the set, even to null, clears the 3 again.
  material->setStructuralPropertySetId(ElementId(3));
  EXPECT_EQ(material->getStructuralPropertySetNew(), nullptr);
  material->setStructuralPropertySetNew(nullptr);
  EXPECT_EQ(material->getStructuralPropertySetId(), ElementId());

  // A semi-clone takes over the name, color, transparency and patterns. Other members begin anew,
  // so shininess is the default 64 rather than the brick's 10, and the structural set is left out.
  copy = material->semiClone();
  EXPECT_EQ(copy->getName(), "Old brick");
  EXPECT_EQ(copy->getColor(), 0x123456u);
  EXPECT_EQ(copy->getTransparency(), 0.25f);
  EXPECT_EQ(copy->getSurfaceForegroundPatternId(), ElementId(5));
  EXPECT_EQ(copy->getShininess(), 64);
  EXPECT_FALSE(copy->getGlow());
  EXPECT_EQ(copy->getStructuralPropertySet(), nullptr);
}

TEST_F(MaterialTest, IsAlmostEqual) {
  // How a row compares: never equal, equal only when ids are ignored, or equal either way.
  enum { Never, WithoutIds, Always };
  RenderingAsset const shiny = appearance("Shiny");
  struct Case {
    std::function<void(Material&)> change;
    int equal;
  };
  // Category doesn't count, the class is compared without regard to case, and smoothness has a
  // tolerance that covers 0.75 against 0.750001. Names do depend on case. With ids ignored,
  // appearance assets 3 and 4 are alike, but having one still differs from having none, which is
  // why the row that clears the id expects Never.
  Case const cases[] = {
      {[](Material& m) {}, Always},
      {[](Material& m) { m.setCategory("Other"); }, Always},
      {[](Material& m) { m.setMaterialClass("WOOD"); }, Always},
      {[](Material& m) { m.setSmoothness(0.750001f); }, Always},
      {[](Material& m) { m.setCutForegroundPatternId(ElementId(4)); }, WithoutIds},
      {[](Material& m) { m.setAppearanceAssetId(ElementId(4)); }, WithoutIds},
      {[](Material& m) { m.setStructuralPropertySetId(ElementId(4)); }, WithoutIds},
      {[](Material& m) { m.setAppearanceAssetId(ElementId()); }, Never},
      {[](Material& m) { m.setCutForegroundPatternColor(4); }, Never},
      {[](Material& m) { m.setName("brick"); }, Never},
      {[](Material& m) { m.setKeywords("red"); }, Never},
      {[](Material& m) { m.setShininess(11); }, Never},
      {[&](Material& m) { m.setRenderingAsset(&shiny); }, Never},
  };
  for (Case const& c : cases) {
    SCOPED_TRACE(&c - cases);
    Owner<Material> const material = brick.clone();
    // Both are set before cloning, so that the rows for "WOOD" and for the cleared appearance id
    // have something to differ from.
    material->setMaterialClass("Wood");
    material->setAppearanceAssetId(ElementId(3));
    Owner<Material> const changed = material->clone();
    c.change(*changed);
    // The second argument tells isAlmostEqual to ignore ids.
    EXPECT_EQ(material->isAlmostEqual(*changed, false), c.equal == Always);
    EXPECT_EQ(material->isAlmostEqual(*changed, true), c.equal != Never);
  }
}

TEST_F(MaterialTest, ComesBackFromEveryVersion) {
  Owner<Material> const wood = brick.clone();
  wood->setMaterialClass("Wood");
  wood->setCategory("Metal");
  wood->setCutForegroundPatternId(ElementId(1));
  wood->setSurfaceForegroundPatternColor(2);
  // What is expected of members that are younger than the stored version. Version 1 yields no
  // pattern id, and up to version 4 the pattern color is 0. Through version 12 the category is
  // taken from the class, giving "Wood" although "Metal" was stored.
  struct {
    int version, patternId;
    COLORREF patternColor;
    char const* category;
  } const cases[] = {{1, -1, 0, "Wood"}, {2, 1, 0, "Wood"}, {4, 1, 0, "Wood"}, {5, 1, 2, "Wood"}, {12, 1, 2, "Wood"}};
  EXPECT_TRUE(gfx::sameMembers(*wood, *readAged(*wood, 13, [](gfx::StoredPart&) {})));
  for (auto const& c : cases) {
    SCOPED_TRACE(c.version);
    // Only the version number changes and the newer members stay in the data, so the reader has to
    // decide by version and not by what it finds.
    Owner<Material> const read = readAged(*wood, c.version, [](gfx::StoredPart&) {});
    EXPECT_EQ(read->getCutForegroundPatternId(), ElementId(c.patternId));
    EXPECT_EQ(read->getSurfaceForegroundPatternColor(), c.patternColor);
    EXPECT_EQ(read->getCategory(), c.category);
  }
}

TEST_F(MaterialTest, OnceHeldItsStructuralData) {
  Owner<Material> const read = readAged(brick, 13, [](gfx::StoredPart& part) {
    // With m_color gone, the color has to come from m_colorId, here 255.
    part.remove("m_color");
    part.set("m_colorId", ColorId(255));
    part.set("m_materialUsage", 3);
    part.set("m_bSharedAppearanceAsset", true);
    // Old data has a member for each axis. This one fills the second axis and leaves the others 0,
    // giving (0, 2e10, 0); the next fills the third.
    part.set("m_youngModulus2", 2e10);
    part.set("m_thermalExpCoeff3", 3.0);
    part.set("m_shearParallel", 4.0);
    part.set("m_species", AString("Oak"));
    // Stored as a number here; 2 counts as true like any value but 0.
    part.set("m_lightWeight", 2);
    part.set("m_behavior", 2);
    part.set("m_materialType", mtConcrete);
  });
  EXPECT_EQ(read->getColor(), 255u);
  StructuralPropertySet const* const set = read->getStructuralPropertySet();
  // The brick was never given a structural set, so the old members alone must create one. The test
  // has to stop here if they don't, as the checks below dereference it.
  ASSERT_NE(set, nullptr);
  EXPECT_EQ(set->getYoungModulus(), XYZ(0, 2e10, 0));
  EXPECT_EQ(set->getThermalExpansionCoefficient(), XYZ(0, 0, 3));
  EXPECT_EQ(set->getWoodParallelShearStrength(), 4);
  EXPECT_EQ(set->getWoodSpecies(), "Oak");
  EXPECT_TRUE(set->getLightweight());
  EXPECT_EQ(set->getBehavior(), StructuralBehavior::TransverseIsotropic);
  EXPECT_EQ(set->getMaterialType(), StructuralMaterialType::Concrete);
}
