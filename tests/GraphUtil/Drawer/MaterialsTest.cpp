/*
 * Checks how the drawer finds the material of a node and which colour, name and decal come with
 * it. A lookup starts at the render style of the node and falls back on its graphics style;
 * overriders can replace the result and a forced colour can tint it. Decals come from a pool keyed
 * by document and then by pick. The fixtures fill small tables of materials, styles and
 * appearances, and ask() packs one lookup into a string to compare.
 */
#include "GNodes/Placement/ImageInfoBase.h"
#include "GraphUtil/StyleTables/AppearanceAsset.h"
#include "GraphUtil/StyleTables/AppearanceAssetTableInterface.h"
#include "examples/house/bodies/BodyFace.h"
#include "gensrc/DebugModes.h"
#include "tests/GraphUtil/Drawer/DrawerTest.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/TestMaterials.h"

namespace {

class TestAppearances : public AppearanceAssetTableInterface {
public:
  AppearanceAsset const* getAppearanceAsset(ElementId id) const override {
    // There is one appearance, under id 70; for other ids the answer is null.
    return id == ElementId(70) ? &m_glossy : nullptr;
  }
private:
  AppearanceAsset const m_glossy{"Glossy"};
};

class DrawerMaterialsTest : public DrawerTest {
protected:
  enum : int { Brick = 11, Oak = 12, BrickStyle = 21, PlainStyle = 22 };
  DrawerMaterialsTest() {
    materials->add(Brick, "Brick", 0x0000FF);
    materials->add(Oak, "Oak", 0x336699);
    // BrickStyle leads to a material and PlainStyle to none, which gives the fallback both
    // outcomes.
    categories->addStyle(BrickStyle, 1, 1, GStyle(1, 0, ElementId(), ElementId(Brick), false));
    categories->addStyle(PlainStyle, 1, 1, GStyle(1, 0, ElementId(), ElementId(), false));
    drawer.setStyleSettings(&settings);
    // The decal tests file their pool entry under this tag.
    rep.setTag(50);
  }
  // "Oak 336699 12"
  std::string ask(int renderStyle, int gStyle) {
    // Both outputs start at 1, a value no test expects, so one left unwritten would show in the
    // string.
    COLORREF color = 1;
    ElementId id(1);
    Material const* const material = drawer.getMaterial(ElementId(renderStyle), ElementId(gStyle), &color, &id);
    return AString::format("%s %06X %d", material ? material->getName().toUtf8().c_str() : "none", color,
                           id.asInteger())
        .toUtf8();
  }
  CategoryTable* const categories = new CategoryTable;
  TestMaterials* const materials = new TestMaterials;
  StyleSettings settings{categories, materials,           nullptr, nullptr, nullptr, nullptr,
                         nullptr,    new TestAppearances, nullptr};
  GRep rep;
};

class DecalsTest : public DrawerMaterialsTest {
protected:
  DecalsTest() {
    drawer.setADocument(document);
    // The drawer gets the address of the pool, so it also sees entries that a test adds later.
    drawer.setAssetPool(&pool);
    drawer.setDisplayStyle(DisplayStyle::Realistic);
  }
  ADocument const* const document = reinterpret_cast<ADocument const*>(8);  // known by address only
  AssetPool pool;
};

}

TEST_F(DrawerMaterialsTest, ComeFromTheNodeOrElseFromItsStyle) {
  EXPECT_EQ(ask(Oak, BrickStyle), "Oak 336699 12");
  EXPECT_EQ(ask(-1, BrickStyle), "Brick 0000FF 11");
  // An unknown id is not passed over in favour of the style: the default grey comes back, and the
  // id stays 99.
  EXPECT_EQ(ask(99, BrickStyle), "Default 808080 99");
  DebugModes::WarnOnMissingMaterials.set(true);
  EXPECT_EQ(ask(-1, PlainStyle), "Default 808080 -1");
  EXPECT_NE(host.takeReports().find("Missing material id when drawing element"), std::string::npos);
  // The count of table lookups is taken after the first miss; if the second went to the table
  // again, it would have grown.
  int const numLookups = materials->numLookups;
  EXPECT_EQ(ask(-1, PlainStyle), "Default 808080 -1");  // neither looked up nor reported again
  EXPECT_EQ(materials->numLookups, numLookups);
}

TEST_F(DrawerMaterialsTest, ColorFacesWhereTheViewShowsThem) {
  constexpr COLORREF background = 0xFFFFFF, oak = 0x336699;
  // Each row is a view and a face with the expected background. With API_Gdi, wireframe and
  // masking give the plain background without finding a material. With API_ZBuffer a masking face
  // has that background too, yet its material is still found. Hidden lines there hide the colour
  // as well, unless the face is a datum surface, while API_Export keeps it.
  struct {
    GraphicsAPIType api;
    DisplayStyle::Enum style;
    bool lighting, hilited, masking, datum;
    COLORREF color;
    bool findsMaterial;
  } const cases[] = {
      {API_Gdi, DisplayStyle::Wireframe, true, false, false, false, background, false},
      {API_Gdi, DisplayStyle::FlatColors, false, false, false, false, oak, true},
      {API_Gdi, DisplayStyle::FlatColors, false, false, true, false, background, false},
      {API_Gdi, DisplayStyle::HLR, false, true, false, false, oak, true},
      {API_ZBuffer, DisplayStyle::Shading, true, false, false, false, oak, true},
      {API_ZBuffer, DisplayStyle::Shading, true, false, true, false, background, true},
      {API_ZBuffer, DisplayStyle::HLR, false, false, false, false, background, true},
      {API_ZBuffer, DisplayStyle::HLR, false, false, false, true, oak, true},
      {API_Export, DisplayStyle::HLR, false, false, false, false, oak, true},
  };
  PlaneFace face;
  face.setRenderStyleId(ElementId(Oak));
  drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
  for (auto const& c : cases) {
    // Each setting is written for each row, so none carries over from the row before. A failure
    // prints the index of its row.
    context.api = c.api;
    drawer.setDisplayStyle(c.style);
    drawer.setLighting(c.lighting);
    drawer.setHiliteCode(c.hilited ? HiliteCode_Hilite : HiliteCode_None);
    face.setMasking(c.masking);
    face.setDatumSurface(c.datum);
    Material const* material;
    EXPECT_EQ(face.getBGColor(drawer, &material, nullptr), c.color) << &c - cases;
    EXPECT_EQ(material != nullptr, c.findsMaterial) << &c - cases;
  }
}

TEST_F(DrawerMaterialsTest, AreReplacedByOverriders) {
  GMaterialOverrider oak;
  oak.setDefaultMaterialId(ElementId(Oak));
  AString name;
  EXPECT_EQ(ask(-1, BrickStyle), "Brick 0000FF 11");
  drawer.pushGStyleOverrider(&oak);
  EXPECT_EQ(ask(-1, BrickStyle), "Oak 336699 12");
  // The name is replaced along with the material: asked about Brick, the drawer answers for Oak.
  EXPECT_EQ(drawer.getMaterialName(ElementId(Brick), &name), ErrNone);
  EXPECT_EQ(name, "Oak");
  drawer.popGStyleOverrider();
  EXPECT_EQ(ask(-1, BrickStyle), "Brick 0000FF 11");
}

TEST_F(DrawerMaterialsTest, ArePaleInForcedColors) {
  EXPECT_EQ(ask(Oak, BrickStyle), "Oak 336699 12");
  drawer.setOverrideColor(0xFF0000);
  // The colour of Oak is gone, but its name and id stay. The result matches 0.7 of the forced
  // colour plus 0.3 of white, each part cut to a whole number: 178 + 76 = 254 is FE, and 0 + 76 is
  // 4C.
  EXPECT_EQ(ask(Oak, BrickStyle), "Oak FE4C4C 12");
  drawer.setOverrideColor(gfx::noColor);
  EXPECT_EQ(ask(Oak, BrickStyle), "Oak 336699 12");
}

TEST_F(DrawerMaterialsTest, HaveTheNameOfASharedAppearance) {
  AString name = "before";
  // For a material that is not listed, the name passed in stays untouched.
  EXPECT_EQ(drawer.getMaterialAppearanceName(ElementId(99), &name), ErrNotListed);
  EXPECT_EQ(name, "before");
  Material* const glass = materials->add(13, "Glass");
  // Without an appearance (-1), or with one the table does not know (71), the name of the material
  // itself is used.
  for (auto const& [appearance, expected] : std::map<int, char const*>{{-1, "Glass"}, {70, "Glossy"}, {71, "Glass"}}) {
    glass->setAppearanceAssetId(ElementId(appearance));
    EXPECT_EQ(drawer.getMaterialAppearanceName(ElementId(13), &name), ErrNone);
    EXPECT_EQ(name, expected);
  }
}

TEST_F(DrawerMaterialsTest, AreMissedWithoutATable) {
  drawer.setStyleSettings(nullptr);
  AString name;
  // Without settings there is no material and the colour is 0, but the id asked for is still
  // handed back.
  EXPECT_EQ(ask(Oak, BrickStyle), "none 000000 12");
  EXPECT_NE(drawer.getMaterialName(ElementId(Oak), &name), ErrNone);
  EXPECT_EQ(drawer.getMaterialAppearanceName(ElementId(Oak), &name), ErrNotListed);
  host.takeReports();  // of missing styles
}

TEST_F(DecalsTest, NeedPicksWhereTheyAreSeen) {
  struct Case {
    DisplayStyle::Enum style;
    GraphicsAPIType api;
    DrawingAlgorithm algorithm;
    bool keepsPicks, drawsDirectly;
  };
  using Style = DisplayStyle;
  Case const cases[] = {
      {Style::Realistic, API_Gdi, DA_Default, true, true},
      {Style::Realistic, API_Gdi, DA_GroundAndSun, false, true},
      {Style::RealisticWithEdges, API_Gdi, DA_Default, true, true},
      {Style::RealisticWithEdges, API_Gdi, DA_GroundAndSun, false, false},
      {Style::Raytrace, API_Gdi, DA_Default, true, false},
      {Style::Wireframe, API_Gdi, DA_Default, false, false},
      {Style::Wireframe, API_Render, DA_Default, true, true},
  };
  // The round without decals comes first, while the pool is still empty, and expects false for
  // each row. An entry with no asset in it is enough to change the answers.
  for (bool const hasDecals : {false, true}) {
    if (hasDecals) pool[document][Pick(ElementId(50))];
    for (Case const& c : cases) {
      SCOPED_TRACE(&c - cases);
      drawer.setDisplayStyle(c.style);
      drawer.setDrawingAlgorithm(c.algorithm);
      context.api = c.api;
      // Cleared for each row, because resetForNewGRep() has to turn it on by itself; a value left
      // from the row before would hide a failure.
      drawer.setKeepPicksInfo(false);
      drawer.resetForNewGRep(&rep, nullptr);
      EXPECT_EQ(drawer.getKeepPicksInfo(), hasDecals && c.keepsPicks);
      EXPECT_EQ(drawer.isDecalHostNeedDirectTraverse(&rep), hasDecals && c.drawsDirectly);
    }
  }
  context.api = API_Gdi;
  drawer.setDisplayStyle(DisplayStyle::Realistic);
  // The pool has no entry for tag 51, so the same view no longer asks for direct traversal.
  rep.setTag(51);
  EXPECT_FALSE(drawer.isDecalHostNeedDirectTraverse(&rep));
}

TEST_F(DecalsTest, AreOnlyLookedFor) {
  // Gives the document a place in the pool with no decals in it, so the lookup gets as far as
  // searching for the pick.
  pool[document];
  drawer.setKeepPicksInfo(true);
  drawer.getCurrentPick() = Pick(ElementId(50));
  ElementId id(Oak);
  // Finding no decal leaves the id of the material as it was.
  EXPECT_FALSE(drawer.getDecalAsset(PlaneFace(), materials->getMaterial(id), id));
  EXPECT_EQ(id, ElementId(Oak));
  EXPECT_TRUE(pool[document].empty()) << "one that comes later would land in a place made for another face";
  EXPECT_FALSE(drawer.isDecalHostNeedDirectTraverse(&rep));
}

TEST_F(DecalsTest, LieOnTheMaterialOfTheFace) {
  PlaneFace const face;
  Owner<RenderingAsset> poster(new RenderingAsset("Poster", RenderingAssetType::Appearance));
  // The poster names a material of its own, and getDecalAsset() passes that on through id: Oak
  // goes in and Brick comes out.
  poster->set("materialId", ElementId(Brick));
  drawer.setKeepPicksInfo(true);
  {
    AssetPool original;
    // Filed under the pick where the drawer stands now, which is where the lookup searches.
    original[document][drawer.getCurrentPick()] = new RenderingAssetHolder(std::move(poster));
    // The original dies at the closing brace, so the copy has to keep the holder alive by itself.
    pool = original;  // and outlives it
  }
  Material const* const oak = materials->getMaterial(ElementId(Oak));
  ElementId id(Oak);
  RefPtr<RenderingAssetHolder> const decal = drawer.getDecalAsset(face, oak, id);
  ASSERT_TRUE(decal);
  EXPECT_EQ(id, ElementId(Brick));
  // The decal carries the asset of the material beneath it as a list with one entry, equal to that
  // of Oak.
  auto const* const below = decal->getAsset()->find<Arr<RenderingAsset>>("surface_material");
  ASSERT_TRUE(below && below->size() == 1);
  EXPECT_EQ((*below)[0], *oak->getRenderingAsset());
}
