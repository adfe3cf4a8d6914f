/*
 * Checks how the graphic overrides of a view change the pens, colours, fillings and transparency
 * of categories. Setters on GraphicOverrides collect the values, and getCategoryGStyleOverrider()
 * turns those of one category into an overrider, which is pushed on a stack and asked about styles
 * from a GStyleInfoCache. The fixture has walls with the subcategory layers, and doors without a
 * style. Further tests remove overrides, compare two sets, follow the deletion of elements and
 * count allocations. The last one looks at the cache alone.
 */
#include "GraphUtil/Styles/GStyleCutOrProjOverrider.h"
#include "GraphUtil/Styles/GStyleInfoCache.h"
#include "GraphUtil/Styles/GStyleStackOverrider.h"
#include "GraphUtil/Styles/GraphicOverrides.h"
#include "GraphUtil/Styles/ThreadLocalGStyleOverriders.h"
#include "tests/support/Allocations.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/HostTest.h"
#include <thread>

constexpr ElementId walls(1), layers(2), doors(3), unknown(9);  // layers are a subcategory of walls
constexpr GStyleType projection = GStyleType_Projection, cut = GStyleType_Cut;
constexpr FgOrBkg foreground = FgOrBkg_Foreground, background = FgOrBkg_Background;

class Overrides : public HostTest {
protected:
  // Static because it runs while the members are still being initialized.
  static CategoryTable* makeTable() {
    CategoryTable* const table = new CategoryTable;
    table->addCategory(walls.asInteger());
    table->addCategory(layers.asInteger(), walls.asInteger());
    table->addCategory(doors.asInteger());
    table->addStyle(11, walls.asInteger(), 1, GStyle(1, 0x11, ElementId(), ElementId(), false));
    table->addStyle(12, layers.asInteger(), 1, GStyle(2, 0x22, ElementId(), ElementId(), false));
    return table;
  }
  StyleSettings styles = makeStyleSettings(makeTable());
  // Declared after styles, since it refers to the table that styles holds. The cast is valid
  // because makeTable() made that table.
  CategoryTable& table = static_cast<CategoryTable&>(*styles.getCategoryTable());
  GraphicOverrides overrides;
};

// The defaults stand for no override, so a case names just the values it sets. {3} is a pen
// without a colour, and {-1, 0x44} a colour without a pen.
struct Look {
  int pen = -1;
  COLORREF color = gfx::noColor;
  int transparency = 0;
  bool operator==(Look const&) const = default;
};
// GoogleTest finds this by its name and prints a Look with it when a comparison fails.
static void PrintTo(Look const& look, std::ostream* out) {
  *out << "pen " << look.pen << ", color " << look.color << ", transparency " << look.transparency;
}

// An element of the walls, drawn with overrides of its own and of the view. Its lines have styles of the category and
// of a subcategory.
TEST_F(Overrides, OfElementCategoryAndSubcategory) {
  struct Case {
    Look element, category, subcategory, ofCategory, ofSubcategory;
  };
  // The columns are the overrides of the element, the category and the subcategory, then the
  // expected look of a line of style 11 and one of style 12. Take {5}, {3, 0x33, 30}, {4, 0x44}:
  // the element's pen 5 wins for both lines, but it has no colour, so they keep 0x33 and 0x44 from
  // the view, and both get the category's transparency 30.
  Case const cases[] = {
      // clang-format off
    {{},             {},             {},             {1, 0x11},      {2, 0x22}},
    // transparency passes to subcategories, styles don't
    {{},             {3, 0x33, 30},  {},             {3, 0x33, 30},  {2, 0x22, 30}},
    {{},             {},             {4, 0x44},      {1, 0x11},      {4, 0x44}},
    {{},             {3, 0x33, 30},  {4, 0x44},      {3, 0x33, 30},  {4, 0x44, 30}},
    {{},             {3},            {-1, 0x44},     {3, 0x11},      {2, 0x44}},  // each value for itself
    {{5},            {3, 0x33, 30},  {4, 0x44},      {5, 0x33, 30},  {5, 0x44, 30}},
    {{5, 0x55, 50},  {3, 0x33, 30},  {4, 0x44},      {5, 0x55, 50},  {5, 0x55, 50}},
    {{5, 0x55, 50},  {},             {},             {5, 0x55, 50},  {5, 0x55, 50}},
      // clang-format on
  };
  // One cache serves all cases, as it holds the styles of the table and nothing of the overrides.
  GStyleInfoCache cache(&table);
  for (Case const& c : cases) {
    SCOPED_TRACE(&c - cases);
    GraphicOverrides view;
    for (auto const& [id, look] : {std::pair(walls, c.category), std::pair(layers, c.subcategory)}) {
      GStyle const style(look.pen, look.color, ElementId(), ElementId(), false);
      view.setGStyle(id, &style, projection);
      // For layers this has no effect, so it doesn't disturb the value just set for walls.
      view.setSurfacesTransparency(id, look.transparency, styles);
    }
    GMultiStyleOverrider elementPen;
    elementPen.setPenNumber(c.element.pen);
    elementPen.setColor(c.element.color);
    GSurfacesTransparencyOverrider const elementSurfaces(c.element.transparency);

    // The result must not depend on which of the two the element belongs to: what counts for a
    // line is the category of its own style.
    for (ElementId const categoryOfElement : {walls, layers}) {
      GStyleStackOverrider stack;
      // The order matters, because what is pushed later wins. The view comes first so that the
      // element can override it.
      stack.push(view.getCategoryGStyleOverrider(categoryOfElement, styles));
      stack.push(&elementPen);
      // An element without a transparency of its own adds nothing here, and that of the view comes
      // through.
      if (c.element.transparency) stack.push(&elementSurfaces);
      for (auto const& [gStyleId, expected] : {std::pair(11, c.ofCategory), std::pair(12, c.ofSubcategory)}) {
        GStyleInfo const* const info = cache.find(ElementId(gStyleId));
        // The look starts with the values of the style itself. The stack writes to them only where
        // something overrides them, so the untouched ones remain as expected values.
        Look look{info->getGStyle()->getPenNumber(), info->getGStyle()->getPenColor()};
        stack.getPenNumber(nullptr, info, &look.pen);
        stack.getPenColor(nullptr, info, &look.color);
        stack.getSurfacesTransparency(&look.transparency);
        EXPECT_EQ(look, expected) << gStyleId;
      }
    }
  }
}

TEST_F(Overrides, OfCutsAndFillings) {
  GStyle const ofCuts(3, 0x33, ElementId(), ElementId(), false);
  // Set for cuts alone, so the projected edge below must find no colour.
  overrides.setGStyle(walls, &ofCuts, cut);
  overrides.setFillPattern(walls, ElementId(70), projection, background);
  overrides.setFillColor(walls, 0x77, cut, foreground);
  overrides.setFillPattern(walls, ElementId(71), cut, background);
  overrides.setFillHidden(walls, true, cut, foreground);
  GStyleCutOrProjOverrider const* const overrider = overrides.getCategoryGStyleOverrider(walls, styles);
  // Gives -1 if nothing overrides the pattern. A hidden filling does override it, with the id -2.
  auto const pattern = [&](GStyleType type, FgOrBkg side) {
    ElementId id;
    return overrider->getFillPatternId(type, side, &id) ? id.asInteger() : -1;
  };
  COLORREF color = 0;
  GStyleInfo const edge(ElementId(11), nullptr, walls, projection), cutEdge(ElementId(12), nullptr, walls, cut);
  EXPECT_FALSE(overrider->getPenColor(nullptr, &edge, &color));
  EXPECT_TRUE(overrider->getPenColor(nullptr, &cutEdge, &color) && color == 0x33);
  EXPECT_EQ(pattern(projection, foreground), -1);
  EXPECT_EQ(pattern(projection, background), 70);
  EXPECT_EQ(pattern(cut, foreground), -2);  // hidden, and then it has no colour either
  EXPECT_FALSE(overrider->getFillPenColor(cut, foreground, &color));
  EXPECT_EQ(pattern(cut, background), 71);

  // The overrider is reused by the next call on the same thread. After this line the pointer from
  // above describes layers, for which no filling is set, so whoever needs the answers for walls
  // has to ask before fetching another category.
  EXPECT_EQ(overrides.getCategoryGStyleOverrider(layers, styles), overrider);  // the same object, newly filled
  EXPECT_EQ(pattern(cut, background), -1);

  ThreadLocalGStyleOverriders* other = nullptr;
  std::thread([&] {
    other = &getThreadLocalGStyleOverriders();
    // Another thread has slots of its own, and they are empty until that thread asks for an
    // overrider.
    for (Owner<GStyleOverrider> const& slot : other->slots) EXPECT_FALSE(slot);
  }).join();
  EXPECT_NE(other, &getThreadLocalGStyleOverriders());
}

TEST_F(Overrides, SettingTheNeutralValueTakesThemAway) {
  GStyle const style, empty(-1, gfx::noColor, ElementId(), ElementId(), false);
  for (GStyleType const type : {projection, cut}) {
    overrides.setGStyle(walls, &style, type);  // black, so it isn't empty
    EXPECT_EQ(*overrides.lookupGStyle(walls, type), style);
    for (FgOrBkg const side : {foreground, background}) {
      // Id 0 is a real value here and is kept. The neutral one that a lookup gives back is the
      // default ElementId.
      overrides.setFillPattern(walls, ElementId(0), type, side);
      overrides.setFillColor(walls, 0xFF, type, side);
      overrides.setFillHidden(walls, true, type, side);
      EXPECT_EQ(overrides.lookupFillPattern(walls, type, side), ElementId(0));
      EXPECT_EQ(overrides.lookupFillColor(walls, type, side), 0xFFu);
      EXPECT_TRUE(overrides.isFillHidden(walls, type, side));
    }
  }
  overrides.setHalftone(walls, true, styles);
  overrides.setSurfacesTransparency(walls, 40, styles);
  overrides.setDetailLevel(walls, ViewDetailLevel::Fine, styles);

  // Subcategories can't have these, and follow their category.
  overrides.setHalftone(layers, false, styles);
  overrides.setSurfacesTransparency(layers, 70, styles);
  overrides.setDetailLevel(layers, ViewDetailLevel::Coarse, styles);
  EXPECT_TRUE(overrides.isHalftone(layers, styles));
  EXPECT_EQ(overrides.getSurfacesTransparency(layers, styles), 40);
  EXPECT_EQ(overrides.lookupDetailLevel(layers, styles), ViewDetailLevel::Fine);
  // This overload starts from a style: 12 belongs to layers, and layers follows walls, which is
  // set to Fine. With an invalid style the level is undefined.
  EXPECT_EQ(overrides.lookupDetailLevel(styles, ElementId(12)), ViewDetailLevel::Fine);
  EXPECT_EQ(overrides.lookupDetailLevel(styles, ElementId()), ViewDetailLevel::Undefined);
  EXPECT_FALSE(overrides.isHalftone(doors, styles));
  EXPECT_FALSE(overrides.categoryHasOverrides(doors, styles));
  // Layers has nothing of its own, and the overrides of its category count for it.
  EXPECT_TRUE(overrides.categoryHasOverrides(layers, styles));

  // Taken while everything is set, to show later that clearing the original leaves the copy alone.
  Owner<GraphicOverrides> const copy = overrides.clone();
  for (GStyleType const type : {projection, cut}) {
    // A style can be taken away in two ways, with a null pointer or with a style in which nothing
    // is set. Each is used for one type.
    overrides.setGStyle(walls, type == cut ? nullptr : &empty, type);
    EXPECT_EQ(overrides.lookupGStyle(walls, type), nullptr);
    for (FgOrBkg const side : {foreground, background}) {
      overrides.setFillPattern(walls, ElementId(-2), type, side);
      overrides.setFillColor(walls, gfx::noColor, type, side);
      overrides.setFillHidden(walls, false, type, side);
      EXPECT_EQ(overrides.lookupFillPattern(walls, type, side), ElementId());
      EXPECT_EQ(overrides.lookupFillColor(walls, type, side), gfx::noColor);
    }
  }
  overrides.setHalftone(walls, false, styles);
  overrides.setSurfacesTransparency(walls, 0, styles);
  EXPECT_FALSE(overrides.categoryHasOverrides(walls, styles));  // the detail level doesn't count
  // The detail level is still there. categoryHasOverrides() passes over it, but isEqual() doesn't.
  EXPECT_FALSE(overrides.isEqual(GraphicOverrides()));
  overrides.setDetailLevel(walls, ViewDetailLevel::Undefined, styles);
  // Equal to a new object, so no empty entry for walls may stay behind.
  EXPECT_TRUE(overrides.isEqual(GraphicOverrides()));
  EXPECT_TRUE(copy->isHalftone(walls, styles));  // shares nothing
}

TEST_F(Overrides, TellWhatChanged) {
  overrides.setHalftone(walls, true, styles);
  overrides.setFillColor(walls, 0x11, cut, background);
  overrides.setFillColor(doors, 0x22, cut, background);
  auto const changed = [&](GraphicOverrides const& other, bool withTable) {
    crs::Set<ElementId> ids;
    overrides.getChangedCategories(other, ids, withTable ? &table : nullptr);
    return std::vector<ElementId>(ids.begin(), ids.end());
  };
  using Ids = std::vector<ElementId>;
  GraphicOverrides other = overrides;
  EXPECT_EQ(changed(other, true), Ids());
  other.setFillColor(walls, 0x12, cut, background);
  // Matching is weaker than being equal: the colours 0x11 and 0x12 of a filling may differ.
  EXPECT_TRUE(overrides.isMatching(other));
  EXPECT_FALSE(overrides.isEqual(other));
  EXPECT_EQ(changed(other, true), (Ids{walls}));  // fillings are no matter of subcategories
  other.setHalftone(walls, false, styles);
  other.setFillColor(unknown, 0x33, cut, background);
  EXPECT_FALSE(overrides.isMatching(other));
  // A change of halftone reaches the subcategories, so layers is listed with walls. That takes the
  // table; without it only the categories that differ themselves are found. Doors is the same in
  // both and is left out. Unknown is listed although the table doesn't have it.
  EXPECT_EQ(changed(other, true), (Ids{walls, layers, unknown}));
  EXPECT_EQ(changed(other, false), (Ids{walls, unknown}));
}

TEST_F(Overrides, ForgetDeletedElements) {
  constexpr ElementId linePattern(100), material(101), hatch(102);
  GStyle const style(3, 0, linePattern, material, false);
  overrides.setGStyle(walls, &style, cut);
  overrides.setFillPattern(walls, hatch, projection, foreground);
  // The number equals the id of the hatch. Deleting the hatch must not touch this colour.
  overrides.setFillColor(doors, 102, projection, foreground);  // a colour, not the hatch
  overrides.setHalftone(doors, true, styles);

  crs::Set<ElementId> ids;
  // Without a set to fill, the call has to do nothing.
  overrides.addDeletionParents(nullptr, nullptr);
  overrides.addDeletionParents(nullptr, &ids);
  // Both the categories with overrides and the elements that their styles and fillings refer to
  // are listed.
  EXPECT_EQ(std::vector<ElementId>(ids.begin(), ids.end()), (std::vector{walls, doors, linePattern, material, hatch}));

  // With checkOnly the result says whether the deletion would change something, and nothing is
  // changed. Without it the change is made and the result is false.
  auto const update = [&](ElementId deleted, bool checkOnly) {
    return overrides.updateForDeletion(
        nullptr, [deleted](ElementId id) { return id == deleted; }, checkOnly);
  };
  GraphicOverrides const before = overrides;
  EXPECT_FALSE(update(unknown, true));
  for (ElementId const id : {material, hatch, doors}) EXPECT_TRUE(update(id, true));
  EXPECT_TRUE(overrides.isEqual(before));

  EXPECT_FALSE(update(material, false));
  // Only the reference to the material is cleared; pen, colour and line pattern stay.
  EXPECT_EQ(*overrides.lookupGStyle(walls, cut), GStyle(3, 0, linePattern, ElementId(), false));
  EXPECT_FALSE(update(hatch, false));
  EXPECT_EQ(overrides.lookupFillPattern(walls, projection, foreground), ElementId());
  EXPECT_TRUE(overrides.categoryHasOverrides(doors, styles));
  // Here the deleted element is the category itself, so its whole entry goes, halftone and colour
  // included.
  EXPECT_FALSE(update(doors, false));
  EXPECT_FALSE(overrides.categoryHasOverrides(doors, styles));
  EXPECT_FALSE(update(walls, false));
  EXPECT_TRUE(overrides.isEqual(GraphicOverrides()));

  overrides.setHalftone(unknown, true, styles);
  overrides.setDetailLevel(doors, ViewDetailLevel::Fine, styles);
  StyleSettings const noTables = makeStyleSettings(nullptr);
  // Without a category table it can't be known which categories exist, so nothing may be removed.
  overrides.upgradeCleanupSubcategories(noTables);
  EXPECT_TRUE(overrides.isHalftone(unknown, noTables));
  overrides.upgradeCleanupSubcategories(styles);
  EXPECT_FALSE(overrides.isHalftone(unknown, styles));
  EXPECT_EQ(overrides.lookupDetailLevel(doors, styles), ViewDetailLevel::Fine);
}

TEST_F(Overrides, AllocateNothingWhileDrawing) {
  GStyle const style(3, 0x33, ElementId(), ElementId(), false);
  overrides.setGStyle(walls, &style, projection);
  overrides.setFillHidden(walls, true, cut, background);
  overrides.setSurfacesTransparency(walls, 30, styles);
  GStyleInfoCache cache(&table);
  GStyleStackOverrider stack;
  auto const draw = [&] {
    stack.push(overrides.getCategoryGStyleOverrider(walls, styles));
    int pen = 0;
    // Only 11 and 12 of these ids have a style. The others are there because looking up an unknown
    // style mustn't allocate again either. The pen isn't reset in between, so the 3 from style 11
    // is still there at the end.
    for (int id = 10; id < 20; ++id) stack.getPenNumber(nullptr, cache.find(ElementId(id)), &pen);
    // Leaves the stack as it was, so that the second run starts like the first.
    stack.pop();
    EXPECT_EQ(pen, 3);
  };
  // The first run fills the cache and makes the overrider of this thread. Only the second one is
  // counted.
  draw();
  EXPECT_EQ(gfx::countAllocations(draw), 0u);
}

TEST(StyleCache, AsksTheTableOncePerStyle) {
  CategoryTable table, other;
  // Each style gets a category of its own, 10 more than its id, and the sixth another type, so a
  // mixed-up entry would be noticed.
  for (int id = 1; id <= 6; ++id) table.addStyle(id, 10 + id, id == 6 ? 3 : 2, GStyle());
  GStyleInfoCache cache(&table);
  EXPECT_EQ(cache.find(ElementId())->getGStyle(), nullptr);
  // An invalid id is answered without asking the table.
  EXPECT_EQ(table.numLookups, 0);

  GStyleInfo const* found[7];
  for (int round = 0; round < 3; ++round) {
    for (int id = 1; id <= 6; ++id) {
      GStyleInfo const* const info = cache.find(ElementId(id));
      // The pointers of the first round must hold in the later ones, so entries may neither move
      // nor be replaced when others are added.
      if (round == 0) found[id] = info;
      EXPECT_EQ(info, found[id]);
      EXPECT_EQ(info->getGStyleId(), ElementId(id));
      EXPECT_EQ(info->getCategoryId(), ElementId(10 + id));
      EXPECT_EQ(info->getGStyleType(), id == 6 ? GStyleType_Projection : GStyleType_Cut);
      EXPECT_EQ(cache.find(ElementId(id)), info);
    }
  }
  EXPECT_EQ(cache.find(ElementId(99))->getGStyle(), nullptr);  // unknown styles are remembered too
  EXPECT_EQ(cache.find(ElementId(99))->getGStyleType(), 0);
  // Six styles and the unknown 99, which was asked for twice but looked up once.
  EXPECT_EQ(table.numLookups, 7);

  GStyleInfoCache copy(cache);
  // The entries that were copied stay in use: style 1 still has category 11, though the other
  // table doesn't know it. They are separate objects, so their addresses differ. Only style 7 is
  // looked up in the new table.
  copy.setCategoryTable(&other);
  EXPECT_EQ(copy.find(ElementId(1))->getCategoryId(), ElementId(11));
  EXPECT_NE(copy.find(ElementId(1)), found[1]);
  EXPECT_FALSE(copy.find(ElementId(7))->getCategoryId().isValid());
  EXPECT_EQ(other.numLookups, 1);

  copy.setCategoryTable(nullptr);
  // Each answer given without a table needs its own entry, because the one for 8 must still say 8
  // after 9 was asked for.
  GStyleInfo const* const unknown = copy.find(ElementId(8));
  EXPECT_EQ(copy.find(ElementId(9))->getGStyleId(), ElementId(9));
  EXPECT_EQ(unknown->getGStyleId(), ElementId(8));
  copy.setCategoryTable(&table);
  copy.find(ElementId(8));
  EXPECT_EQ(table.numLookups, 8);  // what it said without a table isn't remembered
}
