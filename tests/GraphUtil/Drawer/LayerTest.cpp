/*
 * Checks what surrounds the drawer: canvas and viewport data, the layout of tiles, how a layer
 * picks its way of drawing and gets its stages, the search for elements by object type, and the
 * time statistics. The fixture puts a viewport on a canvas of 800 by 600 whose window and port are
 * bare addresses, to be compared but not dereferenced. Expected failures are read from the reports
 * of the host.
 */
#include "GraphUtil/Drawer/DrawCountMgr.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "tests/GraphUtil/Drawer/DrawerTest.h"
#include "tests/support/CategoryTable.h"

namespace {

class LayerTest : public DrawerTest {
protected:
  static constexpr int clipWidth = 300;
  static inline Canvas* const window = reinterpret_cast<Canvas*>(8);
  static inline Viewport* const port = reinterpret_cast<Viewport*>(8);
  // The clip is narrower than the canvas, 300 against 800, so a mix-up of the two widths would
  // show. The viewport takes the address of the canvas, which therefore comes first.
  GCanvasAlgo canvas{window, nullptr, nullptr, nullptr, 800, 600, CRect(0, 0, clipWidth, 600), CanvasAlgo_Screen};
  GViewportAlgo viewport{&canvas, API_Gdi, someView, port, 3};
};

TEST_F(LayerTest, CanvasAndViewportKnowTheirPlace) {
  EXPECT_TRUE(canvas.getViewWidth() == 800 && canvas.getViewHeight() == 600 &&
              canvas.getViewClipRect().Width() == clipWidth && canvas.getNumTilesX() == 1);
  EXPECT_TRUE(viewport.getCanvas() == window && viewport.getDBView() == someView && viewport.getViewportIdx() == 3);
  EXPECT_EQ(viewport.getViewportInfo().getCanvasInfo(), &canvas.getCanvasInfo());
  EXPECT_EQ(host.takeReports(), "");
  // A viewport without a canvas is reported but still built, and it answers with a null canvas.
  GViewportAlgo const lost(nullptr, API_Gdi, nullptr, nullptr, 0);
  EXPECT_NE(host.takeReports().find("Assertion failed"), std::string::npos);
  EXPECT_EQ(lost.getCanvas(), nullptr);
}

TEST_F(LayerTest, TilesCoverTheView) {
  CRect view, tile;
  // A tile of the view measures 1000 / 2 by 800 / 2, and row 0 is the lowest, so it spans 400 to
  // 800 downwards. The other rectangle is 1000 by 500, centred in 1200 by 600 with margins of 100
  // and 50.
  GCanvasAlgo::mapTileToView(1000, 800, 2, 2, 0, 0, 1200, 600, &view, &tile);
  EXPECT_EQ(view, CRect(0, 400, 500, 800));  // rows count from below
  EXPECT_EQ(tile, CRect(100, 50, 1100, 550));
  GCanvasAlgo::mapTileToView(1000, 800, 2, 2, 0, 0, 1200, 600, nullptr, &tile);
  EXPECT_NE(host.takeReports(), "");
}

TEST_F(LayerTest, DrawsWithADrawerOfItsOwn) {
  // The two ways of drawing return different numbers, so the result tells which was taken: 7 + 100
  // with ZEG, plain 7 once the viewport is set to VHLR.
  struct Layer : TestLayer {
    using TestLayer::TestLayer;
    bool supportZEG(Drawer*) const override { return true; }
    GRenderResults drawLayerImpl(Drawer* drawer, int n, SiftLayer) override {
      EXPECT_FALSE(drawer->getUseZEG());
      return GRenderResults(n);
    }
    GRenderResults drawLayer2(Drawer* drawer, int n, SiftLayer) override {
      EXPECT_TRUE(drawer->getUseZEG());
      return GRenderResults(n + 100);
    }
  } layer(&viewport);
  EXPECT_EQ(layer.drawLayer(&drawer, 7, SL_ModelDefault), 107);
  viewport.setVhlr(true);
  EXPECT_EQ(layer.drawLayer(&drawer, 7, SL_ModelDefault), 7);
  // The drawer passed in is left as it was, although drawLayer2 saw ZEG switched on.
  EXPECT_FALSE(drawer.getUseZEG());

  EXPECT_FALSE(layer.createStage(&drawer, SL_ModelDefault));
  EXPECT_NE(host.takeReports().find("Invalid stage factory."), std::string::npos);
  EXPECT_FALSE(layer.createTraversal(&drawer, SL_ModelDefault));
  EXPECT_NE(host.takeReports().find("Invalid traversal factory."), std::string::npos);
  struct Stages : GStageFactory {
    Owner<GStage> createStage(GLayerAlgo* algo, Drawer*, SiftLayer sift) override {
      return Owner<GStage>(new TestStage(algo, sift));
    }
  };
  Stages* const stages = new Stages;
  layer.setStageFactory(stages);
  // The layer owns the factory after the first call. Handing it over again throws, and the first
  // one stays in use, as the stage below shows.
  EXPECT_THROW(layer.setStageFactory(stages), DualOwnership);
  EXPECT_EQ(layer.createStage(&drawer, SL_Detail)->getSiftLayer(), SL_Detail);
}

TEST_F(LayerTest, FindsElementsByObjectType) {
  // The object type is set for model alone, so the other two show that a new GRep counts as
  // drafting. The empty holder among the records has to be skipped.
  GRep drafting, model, last;
  model.setObjectType(ObjType_Model);
  Arr<GRepHolder> records{GRepHolder(&drafting), GRepHolder(&model), GRepHolder(), GRepHolder(&last)}, found;
  EXPECT_TRUE(GLayerAlgo::getGRepsByObjectType(records, ObjType_Drafting, &found));
  ASSERT_EQ(found.size(), 2);
  EXPECT_TRUE(found[0].getGRep() == &last && found[1].getGRep() == &drafting);  // the last one first
  // A search that finds nothing also clears what the previous one left in found.
  EXPECT_FALSE(GLayerAlgo::getGRepsByObjectType(records, ObjType_Any, &found));
  EXPECT_TRUE(found.empty());
}

TEST_F(LayerTest, CountsWhereTheTimeGoes) {
  DrawCountMgr counts;
  DrawCountMgr::setVerboseByCategory(true);
  DrawCountMgr::setVerbose(true);
  counts.init("Plan");
  auto const work = [&](DrawCountType type, int milliseconds, int amount) {
    // The ticket measures its own lifetime, so the clock has to advance before it goes out of
    // scope.
    DrawCountTicket ticket(&counts, type);
    ticket.inc(amount);
    host.advanceClock(std::uint32_t(milliseconds));
  };
  // This work comes before a category is set, so it counts towards the total of 50 + 30 + 5 + 1 =
  // 86 ms but not towards category 7.
  work(DrawCount_GRep, 50, 1);
  counts.setCategoryId(7);
  work(DrawCount_GFace, 30, 4);
  work(DrawCount_GFace, 5, 1);
  work(DrawCount_Other, 1, 1);
  // Empties the journal, so the report below holds nothing but the dump.
  host.takeLog(gfx::LogEntry::Journal);
  counts.dump(nullptr);
  std::string const report = host.takeLog(gfx::LogEntry::Journal);
  for (char const* line :
       {"### DrawCountMgr : ::: MAIN ::: Plan  #############################",
        "### GFace               : 2 instances : 5 counts : 35 ms",
        "### DrawCountMgr dump --------------------------------------------------- Total Span = 86 ms",
        "### Span - GRep = 86 - 50 = 36 ms",
        "### GFace - (GFaceTriangle + Silhouette Calc + Silhouette Draw + GFilling) = 35 - 0 = 35 ms",
        "### DrawCountMgr : categoryid = 7 ###"})
    EXPECT_NE(report.find(line), std::string::npos) << line << "\n" << report;
  DrawCountMgr::setVerbose(false);
  DrawCountMgr::setVerboseByCategory(false);
  // Quiet counters still count: the total of faces rises from 5 to 6, while that of category 7
  // stays at 5.
  work(DrawCount_GFace, 5, 1);
  counts.dump(nullptr);
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Journal), "");
  EXPECT_EQ(counts.getDrawCountData().counts[DrawCount_GFace], 6);
  EXPECT_EQ(counts.getDrawCountDataMap().get(7)->counts[DrawCount_GFace], 5);
}

}
