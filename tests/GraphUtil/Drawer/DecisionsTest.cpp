/*
 * Checks the yes-or-no decisions a Drawer takes while drawing: which layers count, which nodes are
 * left out, when visibility is checked, when highlighting is transparent and which pass draws
 * retouched lines. Nothing is drawn; a test changes one piece of the fixture drawer's state and
 * asks again. Earlier settings stay in force within a test, so the order of its lines matters.
 */
#include "GraphUtil/Picking/RetouchTable.h"
#include "GraphUtil/Picking/TweakTable.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "tests/GraphUtil/Drawer/DrawerTest.h"
#include "tests/support/CategoryTable.h"

namespace {

using DecisionsTest = DrawerTest;

TEST_F(DecisionsTest, LayersSayWhatIsDrawn) {
  struct {
    char const* name;
    bool (Drawer::*asks)() const;
    // yes and no are whole layer masks, not single bits. Many a no contains the bits of its yes
    // and one more: 0x20000 draws faces, while 0x1020000 doesn't and draws lights instead. A plain
    // test for one bit would fail here.
    int yes, no;
  } const cases[] = {
      {"Detail", &Drawer::draw_Detail, 0x8, 0x2},
      {"FaceLines_PatternLines", &Drawer::draw_FaceLines_PatternLines, 0x400000, 0x10000},
      {"Faces", &Drawer::draw_Faces, 0x20000, 0x1020000},
      {"Lights", &Drawer::draw_Lights, 0x1020000, 0x20000},
      {"Lines", &Drawer::draw_Lines, 0x100000, 0x1100000},
      {"ModelAnnotation", &Drawer::draw_ModelAnnotation, 0x800, 0x80},
      {"ModelDefault", &Drawer::draw_ModelDefault, 0x530002, 0x6},
      {"ModelTransparent", &Drawer::draw_ModelTransparent, 0x24000, 0xC000},
      {"Opaque", &Drawer::draw_Opaque, 0x10020, 0x22},
      {"PatternLines", &Drawer::draw_PatternLines, 0x400000, 0x100000},
      {"Retouched", &Drawer::draw_Retouched, 0x12, 0x2},
      {"Transparent", &Drawer::draw_Transparent, 0x2000000, 0x2008000},
      {"Underlay", &Drawer::draw_Underlay, 0x22, 0x2},
  };
  for (auto const& [name, asks, yes, no] : cases) {
    drawer.setSiftLayer(SiftLayer(yes));
    EXPECT_TRUE((drawer.*asks)()) << name;
    drawer.setSiftLayer(SiftLayer(no));
    EXPECT_FALSE((drawer.*asks)()) << name;
  }
  // Indexed by object type, whose values combine as bits: the entry for 3 is the union of those
  // for 1 and 2, 0x273DF7E | 0x530001 = 0x273DF7F.
  int const layers[] = {0, 0x273DF7E, 0x530001, 0x273DF7F};
  for (int type = 0; type < 4; ++type) EXPECT_EQ(Drawer::getModelSiftLayersToDraw(ModelObjectType(type)), layers[type]);
}

TEST_F(DecisionsTest, FiltersLeaveNodesOut) {
  Owner<GLine> const line = makeLine(), other = makeLine(), never = makeLine(VisType_Never);
  EXPECT_TRUE(!drawer.skipGNode(*line) && drawer.skipGNode(*never));
  {
    // Both filters end with this scope, yet the expectations after it rely on them. The drawer
    // therefore has to keep copies and not the pointers it was given.
    TestFilter const filter(line.get()), second(other.get());
    drawer.setExclusionMgr(&filter);
    drawer.setDrawFilters({&filter, &second});
    EXPECT_FALSE(drawer.isGStyleExcluded(ElementId(9)));
    drawer.setViewsExclusionMgr(&filter);
  }
  EXPECT_TRUE(drawer.skipGNode(*line) && drawer.skipGNode(*other));
  EXPECT_TRUE(drawer.isGStyleExcluded(ElementId(9)) && !drawer.isGStyleExcluded(ElementId(8)));
  // Lifts the rule for edges that are never visible, but a filter still leaves its edge out.
  drawer.setDrawAllEdges(true);
  EXPECT_TRUE(drawer.skipGEdge(*line) && !drawer.skipGEdge(*never));
  drawer.acquireExclusionMgr(nullptr);
  drawer.setDrawFilters({});
  // The exclusion manager for views wasn't cleared here. The node must count as not excluded all
  // the same.
  EXPECT_FALSE(drawer.isExcluded(*line));

  TestFilter const a(nullptr, 0), b(nullptr, 2), c(nullptr, 1), d(nullptr, 2);
  Arr<DrawFilter const*> filters{&a, &b, &c, &d};
  prioritizeDrawFilterArray(&filters);
  // Highest priority first: 2, 2, 1, 0. b and d are equal and keep their order, so the sort has to
  // be stable.
  EXPECT_EQ(filters, (Arr<DrawFilter const*>{&b, &d, &c, &a}));
}

TEST_F(DecisionsTest, CleanedNodesNeedTheTableOfTheView) {
  struct Provider : GDrawProvider {
    using GDrawProvider::GDrawProvider;
    TweakTable const* getTweakTable(DBView const*) const override { return table; }
    TweakTable const* table = nullptr;
  };
  RefPtr<Provider> const provider(new Provider(someView));
  Owner<GLine> const cleaned = makeLine(VisType_Cleaned), hilited = makeLine(VisType_HiliteCleaned), line = makeLine();
  TweakTable table;
  // Says that this node isn't cleaned for element 5, the one the drawer is set to next.
  table.setUncleaned(cleaned.get(), ElementId(5));
  drawer.setElementID(ElementId(5));
  auto const isCleaned = [&] {
    // Asked on each use, so that skipping a cleaned node and calling it cleaned can't drift apart.
    EXPECT_EQ(drawer.skipGNode(*cleaned), drawer.isGNodeCleaned(*cleaned));
    return drawer.isGNodeCleaned(*cleaned);
  };
  // The table is reached through view and provider. As long as a link of that chain is missing,
  // the node stays cleaned, and the steps below add one link at a time.
  EXPECT_TRUE(isCleaned());  // no view
  drawer.setDBView(someView, ElementId(1));
  EXPECT_TRUE(isCleaned());  // no provider
  drawer.setDrawProvider(provider.get());
  EXPECT_TRUE(isCleaned());  // no table
  provider->table = &table;
  EXPECT_FALSE(isCleaned());
  EXPECT_TRUE(drawer.isGNodeHiliteCleaned(*hilited) && !drawer.isGNodeHiliteCleaned(*cleaned) &&
              !drawer.isGNodeCleaned(*line));
  drawer.setHiddenViewDisplayType(StructHiddenViewDisplayType(0));
  // The table is still there and still lists the node, but with this display type it no longer
  // counts.
  EXPECT_TRUE(isCleaned());
}

TEST_F(DecisionsTest, VisibilityIsCheckedWhereSomethingMayHide) {
  auto const checks = [&](GraphicsAPIType api) {
    context.api = api;
    return drawer.shouldCheckVisibility();
  };
  EXPECT_FALSE(checks(API_ZBuffer));  // wireframe
  drawer.setDisplayStyle(DisplayStyle::Shading);
  // Shading is needed for a check at all, and even then not with API_Gdi.
  EXPECT_TRUE(checks(API_ZBuffer) && checks(API_Vhlr) && !checks(API_Gdi));
  drawer.setUseDrawOrder(true);
  EXPECT_TRUE(!checks(API_ZBuffer) && checks(API_Vhlr));
  // Taken back, so that the next result is due to setIsVHLR alone. Both settings stop the check
  // for API_ZBuffer but not for API_Vhlr.
  drawer.setUseDrawOrder(false);
  drawer.setIsVHLR(true);
  EXPECT_TRUE(!checks(API_ZBuffer) && checks(API_Vhlr));
  drawer.setDrawingAlgorithm(DA_OcclusionCulling);
  EXPECT_FALSE(checks(API_Vhlr));
}

TEST_F(DecisionsTest, HighlightingIsTransparentInSomeDraws) {
  CategoryTable* const categories = new CategoryTable;
  categories->addStyle(5, OST_Coordination_Model.asInteger(), 1, GStyle());
  StyleSettings const styles = makeStyleSettings(categories);
  drawer.setStyleSettings(&styles);
  // Semi-transparent alone isn't enough, a highlight has to be set as well.
  drawer.setSemiTransparent(true);
  EXPECT_FALSE(drawer.needTransparentHiliting(false));
  drawer.setHiliteCode(HiliteCode_Hilite);
  EXPECT_TRUE(drawer.needTransparentHiliting(false) && !drawer.needTransparentHiliting(true));
  drawer.setDrawingAlgorithm(DA_Coordination10);
  EXPECT_FALSE(drawer.needTransparentHiliting(false));
  // With DA_Coordination10 the answer depends on the current style: style 5 belongs to the
  // coordination model category, which makes it true. With algorithm 7 the same style doesn't
  // help.
  drawer.setDefaultNativeGStyleInfo(drawer.findGStyleInfo(ElementId(5)));
  EXPECT_TRUE(drawer.needTransparentHiliting(false));
  drawer.setDrawingAlgorithm(DrawingAlgorithm(7));
  EXPECT_FALSE(drawer.needTransparentHiliting(false));
}

TEST_F(DecisionsTest, RetouchedLineworkHasAPassOfItsOwn) {
  // Without a table nothing is held back.
  EXPECT_FALSE(drawer.dontDraw(ElementId()));
  RetouchTable table(ElementId(1), ElementId(2));
  table.setGStyleId(RetouchTableKey(ElementId(7)), ElementId(3));
  drawer.setRetouchTable(&table);
  // Style 1 is drawn in neither pass. No style and style 2 belong to the ordinary pass, style 3,
  // which the table assigns to an element, to the retouch pass. So what is visible is drawn in
  // exactly one of the two.
  for (bool isRetouchPass : {false, true}) {
    drawer.setDrawRetouched(isRetouchPass);
    EXPECT_TRUE(drawer.dontDraw(ElementId(1)));  // invisible
    EXPECT_EQ(drawer.dontDraw(ElementId()), isRetouchPass);
    EXPECT_EQ(drawer.dontDraw(ElementId(2)), isRetouchPass);
    EXPECT_EQ(drawer.dontDraw(ElementId(3)), !isRetouchPass);
  }
  GRep rep;
  rep.setTag(7);
  drawer.resetForNewGRep(&rep, nullptr);
  EXPECT_TRUE(drawer.getCurrentGRepIsRetouched() && drawer.getWholeCurrentGRepIsRetouched() &&
              drawer.getKeepPicksInfo());
  // 7 has an entry in the table and 8 has none, so both flags must be taken back for the next
  // element and not stay set.
  rep.setTag(8);
  drawer.resetForNewGRep(&rep, nullptr);
  EXPECT_FALSE(drawer.getCurrentGRepIsRetouched() || drawer.getWholeCurrentGRepIsRetouched());

  EXPECT_TRUE(drawer.useGStyleOverrider());
  // Style 3 is a retouched one: with it as override the overrider is used in the retouched layer
  // but not in the default one.
  drawer.setLineworkGStyleIdOverride(ElementId(3));
  drawer.setSiftLayer(SL_ModelDefault);
  EXPECT_FALSE(drawer.useGStyleOverrider());
  drawer.setSiftLayer(SL_Retouched);
  EXPECT_TRUE(drawer.useGStyleOverrider());
  GStyle const style;
  drawer.setOverrideGStyle(&style);
  // A complete override style wins even in the layer where the overrider was just in use.
  EXPECT_FALSE(drawer.useGStyleOverrider());
}

}
