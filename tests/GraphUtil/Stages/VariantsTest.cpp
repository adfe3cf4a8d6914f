/*
 * Tests the special stages for hidden lines, lines only, temporary graphics and occlusion, and
 * with them the draw filters and the choice of stencil data. Most stage tests set describe, which
 * turns the state of the drawer into text; the layer's prepare hook calls it for each element in
 * each pass, so the text that run() returns lists the passes in order. run() also checks that the
 * layers asked for are the same after the stage as before.
 */
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "GraphUtil/Stages/GStageOcclusion.h"
#include "GraphUtil/Stages/GStageShowLinesOnly.h"
#include "GraphUtil/Stages/GStageTemp.h"
#include "GraphUtil/Stages/GStageVhlr.h"
#include "GraphUtil/Stages/GStencilData.h"
#include "GraphUtil/Stages/GStyleDrawFilters.h"
#include "GraphUtil/Traversal/OcclusionMgrBase.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GraphUtil/Stages/Stages.h"
#include "tests/support/HardwareContext.h"

namespace {

// Of the elements, 1 is never hidden, and hidden lines of 2 are drawn.
struct Provider : GDrawProvider {
  Provider() : GDrawProvider(nullptr) {}
  // Filters may ask about no node at all, which is then not always visible.
  bool isAlwaysVisible(DBView const*, GNode const* node) const override { return node && node->getTag() == 1; }
  bool isInHiddenLinePass(DBView const*, GRepHolder const& record) const override {
    return record.getGRep()->getTag() == 2;
  }
  // A fixed value, and below one that depends on the id, so that the log shows both arriving at
  // the drawer: element 2 gives 5 and 102.
  StructHiddenViewDisplayType getHiddenViewDisplayType(DBView const*, GRepHolder const&) const override {
    return StructHiddenViewDisplayType(5);
  }
  ElementId getHiddenGStyleId(DBView const*, GRepHolder const& record) const override {
    return ElementId(100 + record.getGRep()->getTag());
  }
};

struct Layer : LoggedLayer {
  using LoggedLayer::LoggedLayer;
  GLayerAlgoType type = LayerAlgo_Ordinary;
  GLayerAlgoType getLayerAlgoType() const override { return type; }
  // Goes past LoggedLayer's iterator to the one of GLayerAlgo. The isAborted flag therefore has no
  // effect here, and no "end run" is logged.
  Owner<GStageIterator> createStageIterator(GStage* stage) override { return GLayerAlgo::createStageIterator(stage); }
};

class StageVariantsTest : public StageTest {
protected:
  // The hook writes to the fixture's log, not to the layer's. A test must set describe before it
  // draws an element, because calling an empty std::function throws.
  StageVariantsTest() {
    layer.prepare = [this](Drawer* d, GRepHolder const& record) { log += describe(*d, record) + "\n"; };
    drawer.setSiftLayer(everything);
  }
  // Takes the records by value, as drawGReps needs a list it can change and callers may keep
  // theirs const. The layer's own log is dropped; only the descriptions count.
  std::string run(GStage& stage, Arr<GRepHolder> records) {
    EXPECT_EQ(stage.drawGReps(&drawer, records), GRR_GoOn);
    EXPECT_EQ(drawer.getSiftLayer(), everything);
    layer.take();
    return std::exchange(log, {});
  }
  static std::string hex(int number) { return AString::format("%X", number).toUtf8(); }

  static constexpr SiftLayer everything = SL_ModelDefault | SL_AllKinds;
  Layer layer{&viewport};
  std::string log;
  std::function<std::string(Drawer const&, GRepHolder const&)> describe;
};

}

TEST_F(StageVariantsTest, HiddenLinesAreDrawnAfterTheRest) {
  GStageVhlr stage(&layer, everything);
  drawer.setDrawProvider(new Provider);
  drawer.setRejectBackEdges(true);
  // Writes the id, the algorithm and the layers, and adds words only for what is unusual, such as
  // a hidden style or a filter. As no expected line ends in "with back edges", these must stay
  // rejected in every pass.
  describe = [](Drawer const& d, GRepHolder const& record) {
    std::string text = std::to_string(record.getGRep()->getTag()) + ": " + std::to_string(d.getDrawingAlgorithm()) +
                       " " + hex(d.getSiftLayer());
    if (d.getHiddenGStyleId().isValid())
      text += " hidden " + std::to_string(d.getHiddenGStyleId().asInteger()) + " " +
              std::to_string(d.getHiddenViewDisplayType());
    return text + (d.getRejectBackEdges() ? "" : " with back edges") + (d.getDrawFilters().empty() ? "" : " filtered");
  };
  Arr<GRepHolder> records;
  for (int i = 0; i < 4; ++i) records.append(addElement());
  // Makes element 4 one that belongs to all layers, which brings it into the second pass.
  lastElement().setAllLayers(true);
  std::string const ordinary = "1: 12 530002\n2: 12 530002\n3: 12 530002\n4: 12 530002\n";
  // All four are drawn first, and then some again with filters. 1 comes again because it is never
  // hidden, 2 for its hidden lines, with fewer layers and style 102, and 4 because of its layers.
  // 3 is none of these and appears once.
  EXPECT_EQ(run(stage, records), ordinary +
                                     "1: 1 530002 filtered\n2: 1 114002 hidden 102 5 filtered\n"
                                     "4: 13 530002 filtered\n");
  EXPECT_TRUE(drawer.getDrawFilters().empty() && drawer.getRejectBackEdges());
  EXPECT_EQ(drawer.getDrawingAlgorithm(), DA_Default);
}

TEST_F(StageVariantsTest, LinesOnlyDrawsEachElementInPasses) {
  // Remembers the depth range. It starts with 0.25 to 0.5, which no pass would set by chance, so
  // its return at the end can be seen.
  struct Context : PlainContext {
    using PlainContext::PlainContext;
    void getDepthRange(double* nearDepth, double* farDepth) override { *nearDepth = depths[0], *farDepth = depths[1]; }
    void setDepthRange(double nearDepth, double farDepth) override { depths[0] = nearDepth, depths[1] = farDepth; }
    double depths[2] = {0.25, 0.5};
  } depthContext(&view);
  drawer.setContext(&depthContext);
  drawer.setPreserveLines(true);
  GStageShowLinesOnly stage(&layer, everything);
  // "overridden" means that another context lies on top of depthContext, "far" that the near depth
  // has been pushed to 1.
  describe = [&](Drawer const& d, GRepHolder const&) {
    return hex(d.getSiftLayer()) + (d.getContext() == &depthContext ? "" : " overridden") +
           (depthContext.depths[0] == 1 ? " far" : "") + (d.getPreserveLines() ? " preserves" : "");
  };
  Arr<GRepHolder> const records{addElement()};
  drawer.setDisplayStyle(DisplayStyle::HLR);
  // One element goes through five passes, the second with other layers and the fourth at the far
  // end of the depth range. None of them preserves lines, although the drawer was set to; that and
  // the depths are back afterwards.
  EXPECT_EQ(run(stage, records),
            "510002 overridden\n20002 overridden\n510002 overridden\n510002 overridden far\n"
            "510002 overridden\n");
  EXPECT_TRUE(drawer.getPreserveLines() && depthContext.depths[0] == 0.25 && depthContext.depths[1] == 0.5);
  // The passes belong to the style with hidden lines. In wireframe there is one ordinary pass, and
  // in shading nothing is drawn except elements of all layers.
  drawer.setDisplayStyle(DisplayStyle::Wireframe);
  EXPECT_EQ(run(stage, records), "530002 preserves\n");
  drawer.setDisplayStyle(DisplayStyle::Shading);
  EXPECT_EQ(run(stage, records), "");
  lastElement().setAllLayers(true);
  EXPECT_EQ(run(stage, records), "530002 preserves\n");
  EXPECT_EQ(stage.getDrawAgent()->getStage(), &stage);
  // The drawer belongs to the fixture and outlives the local context, so it must let go of it
  // here.
  drawer.setContext(&context);
}

TEST_F(StageVariantsTest, TemporaryGraphicsHaveAMatrixOfTheirOwn) {
  HardwareContext hardware;
  TestView perspective(12, {0, 0, 1}, {0, 1, 0}, 100);
  // The first line of each result is the matrix for the temporary graphics, the second the 3d
  // matrix that is put back. Region -1 gives annotation and region 0 gives 2d, but a perspective
  // view keeps 3d throughout. In another document the matrix is left alone.
  struct {
    TestView& view;
    int region;
    bool isInOtherDocument;
    char const* matrices;
  } const cases[] = {{view, -1, false, "annotation\n3d\n"},
                     {view, 0, false, "2d\n3d\n"},
                     {perspective, 0, false, "3d\n3d\n"},
                     {view, 0, true, ""}};
  for (auto const& c : cases) {
    GStageTemp stage(&layer, everything);
    c.view.setViewRegionIndex(c.region);
    TestDrawer hardwareDrawer(&c.view, &hardware);
    hardwareDrawer.setHasDescendedIntoOtherDocument(c.isInOtherDocument);
    Arr<GRepHolder> records{addElement()};
    // Drops what setting up the drawer may have logged, so that only the begin and the end of the
    // run count.
    hardware.log.take();
    stage.drawGRepsBegin(&hardwareDrawer, records, 1);
    stage.drawGRepsEnd(&hardwareDrawer, records);
    EXPECT_EQ(hardware.log.take(), c.matrices);
  }
}

TEST_F(StageVariantsTest, OcclusionDrawsNumbersAsColors) {
  struct Manager : OcclusionMgrBase {
    // Collects the ids that are reported as visible, in the order in which they come.
    void recordVisibleElement(int, int id) override { ids.append(id); }
    Arr<int> ids;
  } manager;
  drawer.setOcclusionMgr(&manager);
  // The last argument decides whether ids are drawn as colours; with false, further down, elements
  // keep their own.
  GStageOcclusion stage(&layer, everything, true);
  describe = [](Drawer const& d, GRepHolder const& record) {
    return std::to_string(record.getId()) + " " + hex(d.getSiftLayer());
  };
  std::string colors;
  // Reads the colour while an element is recorded. It is the id itself, so 1, 2 and 3 come out.
  layer.record = [&](Drawer*, GRepHolder const&) { colors += hex(drawer.getRGBOcclusionCull()) + " "; };
  Arr<GRepHolder> const records{addElement(), addElement(), addElement()};
  EXPECT_EQ(run(stage, records), "1 130002\n2 130002\n3 130002\n");
  EXPECT_EQ(colors, "1 2 3 ");
  EXPECT_EQ(context.getColorNode().getColor(), 0u) << "nothing sent a colour";
  // Reports each id that was handed out in the run, from 1 to 3.
  EXPECT_TRUE(manager.recordAllAsVisible(0));
  EXPECT_EQ(manager.ids, (Arr<int>{1, 2, 3}));

  // Whatever colour an element has, its number arrives
  struct ColoredLayer : Layer {
    using Layer::Layer;
    void recordGRep(Drawer*, GRepHolder const&, GRenderNodeStorage* storage) override {
      storage->append(GColorRenderNode(0x123456));
    }
    // Asks the bottom context, beneath any overrider, so what is noted is the colour that was
    // really sent and not the one the element recorded.
    void drawGRepEnd(Drawer* d, GRepHolder const&) override {
      seen += hex(d->getBottomContext()->getColorNode().getColor()) + " ";
    }
    std::string seen;
  } colored(&viewport);
  Arr<GRepHolder> again = records;
  // A new stage counts from 1 again. The recorded 0x123456 must be replaced by 1, 2 and 3 here,
  // but come through unchanged in the run after it.
  GStageOcclusion(&colored, everything, true).drawGReps(&drawer, again);
  EXPECT_EQ(std::exchange(colored.seen, {}), "1 2 3 ");
  GStageOcclusion(&colored, everything, false).drawGReps(&drawer, again);
  EXPECT_EQ(colored.seen, "123456 123456 123456 ");
  drawer.setSiftLayer(SL_Numbering);  // numbers them, and draws nothing
  layer.take();
  stage.drawGReps(&drawer, again);
  EXPECT_EQ(layer.take(), "");
}

TEST_F(StageVariantsTest, FiltersGoByWhatIsNeverHidden) {
  // Tag 1 is what the provider calls always visible. One element and one group have it, the other
  // two don't.
  GElement visible, other;
  visible.setTag(1);
  GGroup visibleGroup, group;
  visibleGroup.setTag(1);
  RefPtr<GDrawProvider> const provider(new Provider);
  Owner<DrawFilter> allow, dontAllow;
  {
    // The filters end with this block and the clones are used after it, so a clone must not depend
    // on the filter it was made from.
    AllowGStyleDrawFilter const first(provider.get());
    DontAllowGStyleDrawFilter const second(provider.get());
    allow = first.clone();
    dontAllow = second.clone();
  }
  // For groups the two filters are opposites: the first lets through what is always visible, the
  // second everything else.
  EXPECT_TRUE(allow->allowGNode(&visibleGroup, nullptr) && !dontAllow->allowGNode(&visibleGroup, nullptr));
  EXPECT_TRUE(!allow->allowGNode(&group, nullptr) && dontAllow->allowGNode(&group, nullptr));
  // An element passes both filters although it isn't always visible; the decision falls at the
  // groups. A null node is treated like a group that may be hidden.
  EXPECT_TRUE(allow->allowGNode(&other, nullptr) && dontAllow->allowGNode(&other, nullptr));
  EXPECT_TRUE(!allow->allowGNode(nullptr, nullptr) && dontAllow->allowGNode(nullptr, nullptr));
  EXPECT_TRUE(DontAllowGStyleDrawFilter().allowGNode(&visible, nullptr)) << "nobody says so";
}

TEST(StencilData, IsChosenByKindAndFlags) {
  using Helper = GStencilingOverriderFuncHelper;
  // Turns the data into numbers: the operation on a pass, the write mask, the function, the
  // reference and the compare mask, the masks and the reference in hexadecimal. No data gives an
  // empty text.
  auto const describe = [](GStencilData const* data) -> std::string {
    if (!data) return "";
    GZBufferAttrRenderNode node;
    // Fills all three operations with 3 first. setData must then overwrite each of them, since the
    // checks below want 0 for the two failures and the table never has a 3 for the pass.
    node.setStencilOperation(GStencilOperation(3), GStencilOperation(3), GStencilOperation(3));
    data->setData(node);
    unsigned reference, mask;
    int const function = node.getStencilFunction(&reference, &mask);
    GStencilOperation depthFail, pass;
    int const fail = node.getStencilOperation(&depthFail, &pass);
    EXPECT_TRUE(node.getEnableStencilTest() && fail == 0 && depthFail == 0);
    return AString::format("%d %X %d %X %X", pass, node.getStencilMask(), function, reference, mask).toUtf8();
  };
  double const ends[2][3] = {};
  GRawLineRenderNode const line(ends[0], ends[1]);
  // The nodes differ only in their trailing flags, by which the helper tells patterns, fills and
  // back faces from ordinary meshes.
  GCustomGeomRenderNode const mesh(nullptr, false, false, false), pattern(nullptr, false, false, true),
      fill(nullptr, false, false, false, true), back(nullptr, false, false, false, false, true),
      both(nullptr, false, false, false, false, true, true);
  // "1 C0 6 E0 20" reads as pass operation 1, write mask C0, function 6, reference E0 and compare
  // mask 20. The reference and the stored value are both cut down to the compare mask, so E0
  // counts as 20 here. With a compare mask of 0 the stored value plays no part, and with a write
  // mask of 0 the stencil stays as it is.
  struct {
    GStencilData const* data;
    char const* expected;
  } const cases[] = {
      {Helper::getStencilData(mesh, ColorFill_None, false, false, false), "1 C0 6 E0 20"},
      {Helper::getStencilData(mesh, ColorFill_None, false, true, false), "0 0 6 60 20"},
      {Helper::getStencilData(both, ColorFill_None, false, false, false), "2 C0 6 E0 20"},
      {Helper::getStencilData(back, ColorFill_None, false, false, true), "2 C0 7 60 0"},
      {Helper::getStencilData(line, ColorFill_None, false, true, true), "2 C0 7 E0 0"},
      {Helper::getStencilData(fill, ColorFill_10, false, false, false), "0 0 6 E0 40"},
      {Helper::getStencilData(fill, ColorFill_10, true, false, false), "0 0 5 10 50"},
      {Helper::getStencilData(fill, ColorFill_11, true, false, false), "0 0 5 10 90"},
      {Helper::getStencilData(fill, ColorFill_None, true, false, false), "0 0 6 E0 40"},
      {Helper::getStencilData(pattern, ColorFill_11, false, false, false), "0 0 6 E0 80"},
      {Helper::getStencilData(GColorRenderNode(), ColorFill_None, false, false, false), "2 C0 7 E0 0"},
      {Helper::getExternalGapStencilData(line), "1 C0 7 E0 0"},
      {Helper::getExternalGapStencilData(mesh), ""},
      {Helper::getTransparentStencilData(mesh), "0 0 6 60 20"},
      {Helper::getUnderlayStencilData(line, false), "2 E0 7 E0 0"},
      {Helper::getUnderlayStencilData(line, true), "2 E0 6 E0 80"},
      {Helper::getUnderlayStencilData(mesh, false), "0 0 7 0 0"},
  };
  // The index is printed with a failure, as the texts alone don't tell which row it was.
  for (int i = 0; i < int(std::size(cases)); ++i) EXPECT_EQ(describe(cases[i].data), cases[i].expected) << i;
}
