/*
 * Checks that objects stored by older models are read into today's form. At the centre is
 * readOld(), which stores an object, lets the test change the version and the members of its
 * stored part, and reads it back. The table classes play the tables of a model that is being read:
 * StyleSettings hands the old tables to their setters, and several of these note in one shared
 * string what they got. Pens and colours are checked by their values instead. Other tests look at
 * damaged data, at missing tables and at the order in which tables are destroyed.
 */
#include "GraphUtil/Materials/MaterialTable.h"
#include "GraphUtil/Materials/MaterialTableInterface.h"
#include "GraphUtil/StyleTables/AppearanceAsset.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/StyleTables/ColorTable.h"
#include "GraphUtil/StyleTables/FontTable.h"
#include "GraphUtil/StyleTables/LinePatternTableInterface.h"
#include "GraphUtil/StyleTables/LineStyleTable.h"
#include "GraphUtil/StyleTables/ObjectStyles.h"
#include "GraphUtil/StyleTables/PenInfo.h"
#include "GraphUtil/StyleTables/PenWidthTable.h"
#include "GraphUtil/StyleTables/PenWidthTableGetterInterface.h"
#include "GraphUtil/Text/FontTableInterface.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/HostTest.h"

// Tables that a model is read with. Each notes what it is given of an old one.
namespace {

// The setters append to this in the order in which they are called, so one comparison checks both
// the contents and the order. It outlives a single read, so a test has to clear it before the read
// it wants to look at.
std::string given;

class CategoriesOfModel : public CategoryTable {
public:
  DECLARE_RUNTIME_CLASS(CategoriesOfModel);
  void setOldObjectStyles(ObjectStyles* old) override {
    given += "styles " + std::to_string(old->m_objectStylesSet.size()) + " ";
  }
};
class MaterialsOfModel : public MaterialTableInterface {
public:
  DECLARE_RUNTIME_CLASS(MaterialsOfModel);
  Material const* getMaterial(ElementId) const override { return nullptr; }
  Material const* getDefaultMaterial() const override { return nullptr; }
  Err getMaterialName(ElementId, AString*) const override { return ErrFailed; }
  crs::Set<ElementId> const* getMaterialIds() const override { return nullptr; }
  void setOldMaterialTable(MaterialTable* old) override {
    given += "materials " + std::to_string(old->m_materialTableSet.size()) + " ";
  }
};
// Old widths wait in m_old until upgradeOldPenWidthTable() copies them to m_table. That lets a
// test tell the handing over from the upgrade.
class PensOfModel : public PenWidthTableGetterInterface {
public:
  DECLARE_RUNTIME_CLASS(PensOfModel);
  PenWidthTable const* getPenWidthTable() const override { return &m_table; }
  PenWidthTable* getPenWidthTableForWrite() override { return &m_table; }
  void setOldPenWidthTable(PenWidthTable* old) override { m_old.assign(*old); }
  void upgradeOldPenWidthTable() override { m_table.assign(m_old); }
  PenWidthTable m_table, m_old;
};
class LinePatternsOfModel : public LinePatternTableInterface {
public:
  DECLARE_RUNTIME_CLASS(LinePatternsOfModel);
  LinePattern const* getLinePattern(ElementId) const override { return nullptr; }
  void getAllLinePatternIds(Arr<ElementId>&) const override {}
  void setOldLineStyleTable(LineStyleTable* old) override {
    given += "lines " + std::to_string(old->m_lineStyleSet.size()) + " ";
  }
};
class FontsOfModel : public FontTableInterface {
public:
  DECLARE_RUNTIME_CLASS(FontsOfModel);
  Font const* getFont(int) const override { return nullptr; }
  void setOldFontTable(FontTable* old) override {
    // Font 4 must be in the old table, as the result of the lookup is used at once.
    given += "font " + old->getFontData(FontId(4))->m_name.toUtf8() + " ";
  }
};
DEFINE_STORED_CLASS(CategoriesOfModel) { list.base<CategoryTableInterface>(); }
DEFINE_STORED_CLASS(MaterialsOfModel) { list.base<MaterialTableInterface>(); }
DEFINE_STORED_CLASS(PensOfModel) {
  list.base<PenWidthTableGetterInterface>();
  // m_old isn't listed here, so it isn't stored, and a table that was just read has old widths
  // only if setOldPenWidthTable() was called.
  list.member("m_table", &PensOfModel::m_table);
}
DEFINE_STORED_CLASS(LinePatternsOfModel) { list.base<LinePatternTableInterface>(); }
DEFINE_STORED_CLASS(FontsOfModel) { list.base<FontTableInterface>(); }

// The object as it comes back from a model in which `age` changed its part.
template<class T, class F> Owner<T> readOld(T const& object, F const& age) {
  gfx::StoredData data = gfx::storeObject(object);
  // The part is looked up by the run-time class name of T, so the change applies to what was
  // stored under that name.
  age(data.part(T::s_GetARunTimeClass()->getName()));
  Owner<T> read;
  // ASSERT_EQ can't be used here, because it returns without a value and this function has to
  // return one.
  EXPECT_EQ(gfx::readObject(data, &read), ErrNone);
  return read;
}

class OldModelsTest : public HostTest {};

}

TEST_F(OldModelsTest, ComeBackAsTheyWere) {
  auto check = [](auto const& object) {
    // Nothing is changed in the stored part, so a difference can only come from storing or reading
    // itself.
    EXPECT_TRUE(gfx::sameMembers(object, *readOld(object, [](gfx::StoredPart&) {})));
  };
  AppearanceAsset asset("Brick");
  asset.setColor(0x123456);
  check(asset);
  check(Category(OST_Doors, "Frame", CategoryType::Annotation, 5));
  LinePattern pattern("Dots");
  pattern.setSegments({{LineSegType::Dot, 0}, {LineSegType::Space, 0.5}});
  pattern.setPixelPattern(0xAAAA);
  check(pattern);
  MaterialTable materials;
  for (int id : {5, -1, 2}) {
    MaterialData material;
    material.m_idx = MaterialId(id);
    materials.m_materialTableSet.insert(material);
  }
  check(materials);
  LineStyleTable lines;
  lines.m_lineStyleSet.insert(LineStyle());
  check(lines);
}

TEST_F(OldModelsTest, HadCategoriesWithOtherFlags) {
  Category const category("Walls", CategoryType::Internal, 0x25);
  // The flags 0x25 are stored, but at version 1 they have another meaning and are read as 0.
  EXPECT_EQ(readOld(category, [](gfx::StoredPart& part) { part.version = 1; })->getFlags(), 0);
}

TEST_F(OldModelsTest, HadFontsWithColorNumbers) {
  FontData font;
  font.m_idx = FontId(7);
  font.m_color = 0x0000FF;
  auto withNumber = [](int version) {
    // The version is captured by value, since the inner function is called after withNumber() has
    // returned.
    return [=](gfx::StoredPart& part) {
      part.version = version;
      part.remove("m_color");
      part.set("m_colorIdx", ColorId(5));
    };
  };
  // At version 3 the number 5 itself becomes the colour, while at version 2 the same number gives
  // 0x1000000. The last check leaves m_color in the part, and then its value is kept although the
  // version is 3.
  EXPECT_EQ(readOld(font, withNumber(3))->m_color, 5u);
  EXPECT_EQ(readOld(font, withNumber(2))->m_color, 0x1000000u);
  EXPECT_EQ(readOld(font, [](gfx::StoredPart& part) { part.version = 3; })->m_color, 0x0000FFu);
}

TEST_F(OldModelsTest, HadObjectStylesOfOtherTypes) {
  struct Case {
    int version;
    char const* category;
    int id, type, flags, pen;
    char const* expected;
  };
  // The expected text is type, flags and pen. Older versions lose more: at version 2, type 3 with
  // flags -1 turns into type 1 with flags 0, while type 2 with flags 0 stays as it is. At version
  // 3 the type stays, but the flags 0x13 are dropped and pen 0 becomes 1. At version 4 the flags
  // survive as 19 and only the pen is changed, and at version 5 pen 0 is left alone too.
  Case const cases[] = {
      {1, "Walls", -11, 2, 0x13, 0, "1 0 1"},
      {1, "internal object styles", -71, 3, 0x0F, 0, "4 15 0"},  // OST_IOSGhost may keep pen 0
      {2, "Walls", -11, 3, -1, 5, "1 0 5"},
      {2, "Walls", -11, 2, 0, 5, "2 0 5"},
      {3, "Walls", -11, 3, 0x13, 0, "3 0 1"},
      {4, "Walls", INT_MIN, 3, 0x13, 0, "3 19 1"},
      {5, "Walls", -11, 3, 0x13, 0, "3 19 0"},
  };
  for (Case const& c : cases) {
    ObjectStyle style;
    style.m_key.m_category = c.category;
    style.m_idx = ObjectStyleId(c.id);
    style.m_objectStyleType = c.type;
    style.m_flags = c.flags;
    style.m_penNumber = c.pen;
    Owner<ObjectStyle> read = readOld(style, [&](gfx::StoredPart& part) { part.version = c.version; });
    EXPECT_EQ(std::to_string(read->m_objectStyleType) + " " + std::to_string(read->m_flags) + " " +
                  std::to_string(read->m_penNumber),
              c.expected)
        << &c - cases;
  }
}

TEST_F(OldModelsTest, HadAListOfScalesForEachPen) {
  Arr<PenInfo> pens;
  pens.resize(16);
  for (int pen = 1; pen <= 16; ++pen) {
    // The width names its pen and its scale, so a mix-up shows: pen 3 at 1/96 gets 3096. The
    // scales are added from the smallest up, the opposite of the order in which they are expected
    // back.
    for (int invertedScale : {384, 192, 100, 96, 48, 24, 12})
      pens[pen - 1].setModelWidth(1.0 / invertedScale, pen * 1000 + invertedScale);
    pens[pen - 1].setDraftWidth(pen);
  }
  auto withPens = [&](gfx::StoredPart& part) {
    // The members of today are removed and the old list is put in their place, so that the reader
    // has nothing but m_penInfo to build the table from.
    part.version = 1;
    for (char const* name : {"m_modelPenInfo", "m_perspectiveModelPenInfo", "m_draftPenInfo"}) part.remove(name);
    part.set("m_penInfo", pens);
  };
  Owner<PenWidthTable> table = readOld(PenWidthTable(), withPens);
  Arr<double> scales;
  table->getPenScales(&scales);
  // Seven scales went in and six come back, the largest first: 1/100 isn't taken over.
  EXPECT_EQ(scales, (Arr<double>{1 / 12.0, 1 / 24.0, 1 / 48.0, 1 / 96.0, 1 / 192.0, 1 / 384.0}));
  for (int pen = 1; pen <= 16; ++pen) {
    for (double scale : scales) EXPECT_EQ(table->getModelPen(pen, scale), pen * 1000 + std::round(1 / scale));
    EXPECT_EQ(table->getDraftPen(pen), pen);
    // The old list has no perspective widths, and the draft width of the pen is used for them.
    EXPECT_EQ(table->getPerspectiveModelPen(pen), pen);
  }

  pens.resize(2);  // damaged: pens and a scale are missing
  pens[1] = PenInfo();
  table = readOld(PenWidthTable(), withPens);
  // Pen 1 is intact and keeps 1000 + 96. Pen 2 has no scales and the others are gone, and they all
  // read as 0 instead of making the whole read fail.
  EXPECT_EQ(table->getModelPen(1, 1 / 96.0), 1096);
  for (int pen = 2; pen <= 16; ++pen) EXPECT_EQ(table->getModelPen(pen, 1 / 96.0), 0);
  std::string expected = "Assertion failed: line 139 of GraphUtil/PenWidthTable\n";
  // These six are as many as the scales that pen 1 has and pen 2 lacks.
  for (int i = 0; i < 6; ++i) expected += "Assertion failed: line 155 of GraphUtil/PenWidthTable\n";
  EXPECT_EQ(host.takeReports(), expected);
}

TEST_F(OldModelsTest, MayHaveLostPens) {
  PenWidthTable table;
  table.setDraftPen(1, 3);
  gfx::StoredData data = gfx::storeObject(table);
  // A list of one pen replaces the full one. Reading reports this once, fills up the rest, and the
  // result still equals the table in which draft pen 1 was set to 3.
  data.part("PenInfoForScale", 1).set("m_pens", Arr<double>{3});
  Owner<PenWidthTable> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(host.takeReports(), "Assertion failed: line 56 of GraphUtil/PenWidthTable\n");
  EXPECT_TRUE(read->isEqual(&table));
}

TEST_F(OldModelsTest, HandTheirTablesToTodays) {
  Owner<ObjectStyles> styles(new ObjectStyles);
  styles->m_objectStylesSet.insert(ObjectStyle());
  Owner<MaterialTable> materials(new MaterialTable);
  Owner<ColorTable> colors(new ColorTable);
  // The bits above the lower 24 don't reach the colour map, so 0x1FF0000 is expected there as
  // 0xFF0000.
  colors->m_colorTableSet.insert(ColorData(ColorId(7), 0x1FF0000, "Blue"));
  colors->m_colorTableSet.insert(ColorData(ColorId(3), 0x00FF00));
  Owner<PenWidthTable> pens(new PenWidthTable);
  pens->setDraftPen(1, 3);
  Owner<LineStyleTable> lines(new LineStyleTable);
  Owner<FontTable> fonts(new FontTable);
  FontData font;
  font.m_idx = FontId(4);
  font.m_name = "Arial";
  fonts->m_fontTableSet.insert(font);
  EXPECT_EQ(fonts->getFontData(FontId()), nullptr);
  // These are members of an old StyleSettings. They are added to a part that was stored from
  // today's object, so the reader meets old and new tables together.
  auto withTables = [&](gfx::StoredPart& part) {
    part.version = 6;
    part.set("m_objectStyles", styles);
    part.set("m_materialTable", materials);
    part.set("m_colorTable", colors);
    part.set("m_penWidthTable", pens);
    part.set("m_lineStyleTable", lines);
    part.set("m_fontTable", fonts);
  };

  StyleSettings settings(new CategoriesOfModel, new MaterialsOfModel, new PensOfModel, new LinePatternsOfModel,
                         new FontsOfModel, nullptr, nullptr, nullptr, nullptr);
  given.clear();
  Owner<StyleSettings> read = readOld(settings, withTables);
  // Neither pens nor colours appear here, since PensOfModel writes no note and the colours go to
  // the old colour map.
  EXPECT_EQ(given, "styles 1 materials 0 lines 0 font Arial ");
  crs::Map<ColorId, COLORREF> const& map = *read->getOldColorMap();
  ASSERT_EQ(map.size(), 2);
  EXPECT_EQ(*map.get(ColorId(3)), 0x00FF00u);
  EXPECT_EQ(*map.get(ColorId(7)), 0xFF0000u);
  // Reading alone has left today's widths untouched; the 3 arrives with the upgrade.
  EXPECT_EQ(read->getPenWidthTable()->getDraftPen(1), 0);
  read->upgradeOldPenWidthTable();
  EXPECT_EQ(read->getPenWidthTable()->getDraftPen(1), 3);

  given.clear();  // today's model has none of them
  read = readOld(settings, [](gfx::StoredPart&) {});
  EXPECT_EQ(given, "");
  // The map exists even when there was no old colour table, so callers may dereference it.
  EXPECT_TRUE(read->getOldColorMap()->empty());
  EXPECT_NE(read->getFontTable(), nullptr);
}

TEST_F(OldModelsTest, TablesMayAskForOthersWhileTheyGo) {
  struct Categories : CategoryTable {
    // Runs while the settings are being destroyed. The answer is written through a reference to a
    // variable of the test, because this object is gone by the time it is checked.
    ~Categories() override { fonts = settings->getFontTable(); }
    StyleSettings* settings;
    FontTableInterface const*& fonts;
    explicit Categories(FontTableInterface const*& seen) : fonts(seen) {}
  };
  FontTableInterface const* fonts;
  Categories* const categories = new Categories(fonts);
  {
    StyleSettings settings(categories, nullptr, nullptr, nullptr, new FontsOfModel, nullptr, nullptr, nullptr, nullptr);
    // Must be set before the block ends, as the destructor goes through this pointer.
    categories->settings = &settings;
    // Sets the variable to a real table first, so the null pointer expected below can only come
    // from the destructor.
    fonts = settings.getFontTable();
  }
  EXPECT_EQ(fonts, nullptr);
}

TEST_F(OldModelsTest, MovedRecordsKeepTheirNames) {
  LineStyle line;
  line.m_name = "Dash";
  line.m_segs.append(LineSeg(LineSegType::Dash, 1));
  LineStyle const movedLine(std::move(line));
  // Moving takes the segments but leaves the name, so a record that was moved from can still be
  // identified by it. The same goes for the category and the font name below.
  EXPECT_TRUE(line.m_name == "Dash" && line.m_segs.empty() && movedLine.m_segs.size() == 1);
  ObjectStyle style;
  style.m_key.m_category = "Walls";
  ObjectStyle const movedStyle(std::move(style));
  EXPECT_TRUE(style.m_key.m_category == "Walls" && movedStyle.m_key.m_category == "Walls");
  FontData font;
  font.m_name = "Arial";
  FontData const movedFont(std::move(font));
  EXPECT_TRUE(font.m_name == "Arial" && movedFont.m_name == "Arial");
}

TEST_F(OldModelsTest, MayBeReadWithoutTodaysTables) {
  StyleSettings settings(nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
  Owner<StyleSettings> read = readOld(settings, [](gfx::StoredPart& part) {
    // Two old tables have no table of today to go to, and the two below are null themselves. The
    // reader has to get past both kinds.
    part.set("m_objectStyles", Owner(new ObjectStyles));
    part.set("m_penWidthTable", Owner(new PenWidthTable));
    part.set("m_fontTable", Owner<FontTable>());
    part.set("m_colorTable", Owner<ColorTable>());
  });
  EXPECT_EQ(read->getCategoryTable(), nullptr);
  EXPECT_EQ(read->getPenWidthTable(), nullptr);
  EXPECT_EQ(read->getPenWidthTableForWrite(), nullptr);
  // With no pen table to upgrade, this must simply return.
  read->upgradeOldPenWidthTable();
}
