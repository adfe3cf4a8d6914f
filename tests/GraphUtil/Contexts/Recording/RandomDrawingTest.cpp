/*
 * This test compares pictures drawn directly with pictures replayed from optimized recordings,
 * over 500 random drawings. RandomDrawing sends a sequence of nested brackets and lines that
 * depends only on the seed, so the same drawing can go first to a recorder and then to a log.
 * LineLog writes the state in which each line is drawn, and the texts of both ways must agree.
 * Brackets are hidden only at drawing time, so a recording has to keep what visibility depends on.
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GInstance.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"
#include <random>

namespace {

// Writes down each line with its colour, its text colour and its place. Some brackets are hidden.
class LineLog : public PlainContext {
public:
  LineLog(GView* view, unsigned hidden) : PlainContext(view), m_hidden(hidden) {}
  GRenderResults drawGeomNode(GGeomRenderNode const&) override {
    // The place and colours come from the state at the time of the line, so a replay that loses a
    // transform or an attribute gives another text.
    XYZ const place = getGView()->getLocalToGlobalTrf().getTranslation();
    log.write("%X %X at %g %g\n", getColorNode().getColor(), getCommAttrNode().getTextColor(), place.x, place.y);
    return GRR_GoOn;
  }
  GRenderResults drawVisiNode(GVisiRenderNode const& node) override {
    // Bit x of the mask hides the brackets whose test point has that x, from 0 to 7. With 0x55
    // these are 0, 2, 4 and 6, with 0xFF all eight, and with 0 none.
    return m_hidden >> int(node.getModelTestPoint().x) & 1 ? GRR_Stopped : GRR_GoOn;
  }
private:
  unsigned const m_hidden;
};

// Brackets in brackets, of all kinds that move or leave out what is inside
class RandomDrawing {
public:
  RandomDrawing() {
    for (int i = 0; i < 3; ++i) {
      // The arrays get 0, 1 and 2 instances, so the empty and the single case are drawn too. Their
      // step of 10 stands out from the shift of 1 that surrounds a bracket.
      m_arrays[i].setNumInstances(i);
      *m_arrays[i].getStepTrfForWrite() = Trf(XYZ(10, 0, 0));
    }
  }
  void draw(GRenderOutput& output, int seed) {
    // Seeding anew for each call is what makes drawings with equal seeds alike, whatever was drawn
    // before.
    m_random.seed(unsigned(seed));
    m_output = &output;
    drawSome(0);
  }
private:
  // Gives 0 to count - 1, so count must be above zero. Each call moves the generator on, and the
  // order of calls is part of the drawing.
  int choose(int count) { return int(m_random() % unsigned(count)); }
  template<class... Nodes> void send(Nodes const&... nodes) { (m_output->drawRenderNode(nodes), ...); }
  void drawSome(int depth) {
    // Sends none to five items. At depth 5 only lines are sent, which ends the recursion.
    for (int i = choose(6); i > 0; --i) {
      if (depth == 5 || choose(2)) {  // as the drawer does: with all attributes before each line
        send(GColorRenderNode(COLORREF(choose(3))), GCommAttrRenderNode({}, COLORREF(choose(3))),
             GRawLineRenderNode(XYZ().data(), XYZ().data()));
        continue;
      }
      int const which = choose(3);
      double const point[3] = {double(choose(8)), 0, 0};
      auto const bracket = [&](auto const& begin, auto const& end) {
        send(begin);
        drawSome(depth + 1);
        send(end);
      };
      // Moves the bracket and its contents one to the right, so that a place also shows how deep
      // the line lies.
      send(GMatrixGroupRenderNode(&m_right, 1, false));
      switch (choose(5)) {
      case 0: bracket(GGroupRenderNode(&m_group), GGroupEndRenderNode()); break;
      case 1: bracket(GVisiRenderNode(&m_group, point, SL_Detail), GVisiEndRenderNode()); break;
      case 2: bracket(GInstanceRenderNode(&m_instances[which], nullptr, false), GInstanceEndRenderNode()); break;
      case 3: bracket(GArrayRenderNode(&m_arrays[which]), GArrayEndRenderNode()); break;
      case 4: bracket(GScreenPlacerRenderNode(&m_placer), GScreenPlacerEndRenderNode()); break;
      }
      send(GMatrixGroupEndRenderNode(false));
    }
  }
  std::mt19937 m_random;
  GRenderOutput* m_output = nullptr;
  GGroup m_group;
  GScreenPlacer m_placer;
  Trf const m_right{XYZ(1, 0, 0)};
  TestInstInfo m_infos[3] = {TestInstInfo(nullptr, Trf(), 1), TestInstInfo(nullptr, Trf(), 2),
                             TestInstInfo(nullptr, Trf(), 3)};
  GInstance m_instances[3] = {GInstance(&m_infos[0]), GInstance(&m_infos[1]), GInstance(&m_infos[2])};
  GArray m_arrays[3] = {GArray(&m_infos[0]), GArray(&m_infos[1]), GArray(&m_infos[2])};
};

using RandomDrawingTest = HostTest;

// Recorded once, made smaller, and replayed while other things are hidden: the picture is that of drawing at once.
TEST_F(RandomDrawingTest, ReplaysShowTheSamePicture) {
  RandomDrawing drawing;
  TestView view;
  PlainContext context(&view);
  TestDrawer drawer(&view, &context);
  GRenderNodeStorageSymbolMap symbols;
  std::size_t numDrawn = 0, wordsBefore = 0, words = 0;
  for (int seed = 0; seed < 500; ++seed) {
    GRenderNodeStorage storage;
    GContextStorage recorder(&drawer, &storage, CacheAttr_Default);
    drawing.draw(recorder, seed);
    wordsBefore += std::size_t(storage.size());
    // Both passes run together, and the map outlives the storages, so later seeds may meet only
    // symbols still in use.
    storage.optimize(GCacheOptimizationType(CacheOptimization_EmptyGroups | CacheOptimization_Instances), &drawer,
                     SL_Detail, &symbols, nullptr);
    words += std::size_t(storage.size());
    for (unsigned const hidden : {0u, 0x55u, 0xFFu}) {
      LineLog atOnce(&view, hidden), replayed(&view, hidden);
      // The recording is made once and replayed under three masks, while the direct drawing is
      // generated again for each.
      drawing.draw(atOnce, seed);
      replayed.drawStorage(&storage);
      std::string const expected = atOnce.log.take();
      ASSERT_EQ(replayed.log.take(), expected) << seed << ", hidden " << hidden;
      numDrawn += expected.size();
    }
    // The view is used again for the next seed, so transforms left over here would shift its
    // lines.
    ASSERT_TRUE(view.getLocalToGlobalTrf().isIdentity());
  }
  // Counts characters of the log, so that empty pictures, which always agree, cannot make the test
  // pass.
  EXPECT_GT(numDrawn, 100000u);
  EXPECT_LT(words, wordsBefore);
  EXPECT_TRUE(symbols.empty());
}

}
