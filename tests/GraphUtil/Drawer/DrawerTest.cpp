/*
 * Checks the state a Drawer carries through a drawing: how it starts, what passes between nested
 * Drawers, what a copy shares and what is reset for each element. A Drawer built from a reference
 * is nested, as for a node, and hands part of its state back when it ends. One built from a
 * pointer and a flag is a copy that goes on by itself, in the same thread for false and in a
 * worker thread for true. A traversal always points to the innermost living Drawer, so nested ones
 * have to end in reverse order.
 */
#include "tests/GraphUtil/Drawer/DrawerTest.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "tests/support/Allocations.h"
#include "tests/support/CategoryTable.h"
#include <thread>

namespace {

using DrawerStateTest = DrawerTest;

TEST_F(DrawerStateTest, BeginsWithAWholeDraw) {
  TestDrawer const root(&view, &context);
  // The constructor already sends the common attributes to the context, before anything is drawn.
  EXPECT_EQ(context.log.take(), "drawCommAttrNode\n");
  EXPECT_EQ(context.getCommAttrNode().getBackgroundMode(), BackgroundMode_Transparent);
  EXPECT_TRUE(root.isBaseDrawer() && root.getDrawNonPicks() && root.getCullBackFaces() && root.getControlsInBlue() &&
              !root.getKeepPicksInfo());
  // -1 has all bits set, so at first no layer is left out.
  EXPECT_EQ(root.getSiftLayer(), SiftLayer(-1));
  EXPECT_EQ(root.getObjectType(), ObjType_Drafting);
  EXPECT_EQ(root.getHiliteCode(), HiliteCode_None);
  EXPECT_EQ(root.getOverrideColor(), gfx::noColor);
  EXPECT_EQ(root.getDrawMode(), DrawMode_Full);
  EXPECT_EQ(root.getViewportInfo().getGView(), &view);
}

TEST_F(DrawerStateTest, NodesInheritAndGiveBack) {
  Owner<GLine> const line = makeLine();
  drawer.setUseHW(true);
  drawer.setOverrideColor(0xFF);
  drawer.setSiftLayer(SL_Detail);
  {
    Drawer node(drawer, line.get());
    EXPECT_TRUE(node.getUseHW() && node.getCrNode() == line.get() && !node.isBaseDrawer());
    EXPECT_EQ(node.getSiftLayer(), SL_Detail);
    // Layer and hardware use are inherited, but the override color starts empty in each nested
    // Drawer.
    EXPECT_EQ(node.getOverrideColor(), gfx::noColor);
    EXPECT_EQ(Drawer(node).getCrNode(), line.get());
    // The setter returns the former value, here the inherited true. The change ends with the node,
    // as the check after the scope shows.
    EXPECT_TRUE(node.setUseHW(false));  // what it was
    node.setObjectType(ObjType_Model);
    node.setPreserveLines(true);
  }
  EXPECT_TRUE(drawer.getUseHW() && drawer.getObjectType() == ObjType_Drafting);  // the node's own
  EXPECT_TRUE(drawer.getPreserveLines());                                        // the draw's
  // Making and ending a nested Drawer must not touch the heap. A new member that allocates when it
  // is built would fail here.
  EXPECT_EQ(gfx::countAllocations([&] { Drawer const node(drawer, line.get()); }), 0u);
}

TEST_F(DrawerStateTest, TheTraversalFollowsTheNodes) {
  Owner<GLine> const line = makeLine();
  RefPtr<TestTraversal> traversal(new TestTraversal);
  {
    Drawer layer(drawer);
    layer.setTraversal(traversal.get());
    // Setting a traversal also makes it point back to the Drawer that got it.
    EXPECT_EQ(&traversal->getDrawer(), &layer);
    {
      Drawer group(layer, line.get());
      {
        Drawer const node(group, line.get());
        EXPECT_EQ(&traversal->getDrawer(), &node);
      }
      EXPECT_EQ(&traversal->getDrawer(), &group);
      group.beginDraw();  // once more changes nothing
    }
    EXPECT_EQ(&traversal->getDrawer(), &layer);
    layer.setTraversal(nullptr);
    // setDrawer returns the Drawer from before: null shows that taking the traversal away also cut
    // its way back. The count of 1 is the test's own reference.
    EXPECT_EQ(traversal->setDrawer(nullptr), nullptr);
    EXPECT_EQ(traversal->getRefCt().get(), 1);
    layer.setTraversal(traversal.get());
  }
  // Set in the nested Drawer but still there in the outer one: the traversal belongs to the draw
  // and is handed back when the layer ends.
  EXPECT_EQ(drawer.getTraversal(), traversal.get());
  // The drawer has to let go first, or its reference would keep the object alive and numAlive at
  // 1.
  drawer.setTraversal(nullptr);
  traversal = nullptr;
  EXPECT_EQ(TestTraversal::numAlive, 0);
}

TEST_F(DrawerStateTest, CopiesTakeOverWhatTheyMay) {
  struct Traversals : GTraversalFactory {
    RefPtr<GTraversal> createTraversal(Drawer*, SiftLayer) override { return RefPtr<GTraversal>(new TestTraversal); }
  };
  TestLayer layer;
  layer.setTraversalFactory(new Traversals);
  TestStage stage(&layer, SL_ModelDefault);
  drawer.setStage(&stage);
  drawer.setTraversal(layer.createTraversal(&drawer, SL_ModelDefault).get());
  // A made-up address that is only compared with null here. It must not be followed.
  drawer.setADocument(reinterpret_cast<ADocument const*>(16));
  drawer.setUsePickFaceInterior(true);
  drawer.setBeyound(true);
  drawer.setInAWalkthrough(true);
  drawer.setTransparent(true);
  drawer.addToPickedGReps(GRepHolder(), false);
  drawer.setOverrideColor(0xFF);
  drawer.colorNode()->setColor(0xFF00);
  Owner<GLine> const line = makeLine();
  TestFilter const filter(line.get());
  drawer.setExclusionMgr(&filter);
  drawer.setDrawFilters({&filter, nullptr, &filter});
  drawer.acquireGFilterTestData(Owner<GFilterTestData>(new GFilterTestData));
  // The local filter, the copy for the exclusion manager and two copies for the list; its null
  // entry adds nothing.
  EXPECT_EQ(TestFilter::numAlive, 4);
  {
    // Stays in the same thread, so view, traversal and color node may be the same objects.
    // Document, exclusions and filter data belong to the old document and are dropped.
    Drawer const linked(&drawer, false);  // as in a linked document
    EXPECT_TRUE(linked.getGView() == &view && linked.getTraversal() == drawer.getTraversal() &&
                linked.colorNode() == drawer.colorNode());
    EXPECT_TRUE(linked.getInAWalkthrough() && linked.getTransparent() && linked.getPickedGReps().size() == 1 &&
                linked.getOverrideColor() == 0xFF);
    EXPECT_TRUE(!linked.getADocument() && !linked.getUsePickFaceInterior() && !linked.getBeyound() &&
                !linked.isExcluded(*line) && !linked.getGFilterTestData());
    EXPECT_FALSE(linked.getRunInMultiThreading());
  }
  std::thread([&] {
    // A worker may not share what changes during drawing: it gets its own view, traversal, color
    // node and filter data, with the color copied over. Lists of collected elements start empty,
    // while document and exclusions are kept.
    Drawer worker(&drawer, true);
    EXPECT_TRUE(worker.getGView() != &view && worker.getGView()->projToPageScale() == view.projToPageScale());
    EXPECT_TRUE(worker.getTraversal() != drawer.getTraversal() && &worker.getTraversal()->getDrawer() == &worker);
    EXPECT_TRUE(worker.colorNode() != drawer.colorNode() && worker.colorNode()->getColor() == 0xFF00);
    EXPECT_TRUE(worker.getInAWalkthrough() && worker.getTransparent() && worker.getPickedGReps().empty() &&
                worker.getAfterInstancedDrawGReps().empty());
    EXPECT_TRUE(worker.getADocument() && worker.getUsePickFaceInterior() && !worker.getBeyound() &&
                worker.isExcluded(*line));
    EXPECT_TRUE(worker.getRunInMultiThreading() && worker.getGFilterTestData() != drawer.getGFilterTestData());
    // Four from before and three copies of the worker's own: its exclusion manager and two list
    // entries. All three are gone when it ends.
    EXPECT_EQ(TestFilter::numAlive, 7);
  }).join();
  EXPECT_EQ(TestFilter::numAlive, 4);
  // Stage and layer are local and end before the fixture's drawer does, so it must not go on
  // pointing to them.
  drawer.setStage(nullptr);
  drawer.setTraversal(nullptr);
}

// A drawer that turns to another document goes on with pen and style of the one before, though nobody else may hold
// that any more.
TEST_F(DrawerStateTest, CopiesKeepWhatTheyInherited) {
  StyleSettings const styles = makeStyleSettings(new CategoryTable);
  auto root = std::make_unique<TestDrawer>(&view, &context, &styles);
  root->setDefaultNativeGStyleInfo(root->findGStyleInfo(ElementId(7)));
  Drawer const copy(root.get(), false);
  // From here on just the copy can keep the style info alive that the last line reads.
  root = nullptr;
  EXPECT_EQ(copy.getDefaultNativeGStyleId(), ElementId(7));
}

TEST_F(DrawerStateTest, OneStageAtATime) {
  TestLayer layer;
  TestStage first(&layer, SL_ModelDefault), second(&layer, SL_ModelDefault);
  drawer.setStage(&first);
  EXPECT_EQ(host.takeReports(), "");
  drawer.setStage(&second);
  // The first stage was never taken back, so the second one is reported, but it is set all the
  // same.
  EXPECT_NE(host.takeReports().find("No recursive stage assignment allowed"), std::string::npos);
  EXPECT_EQ(drawer.getStage(), &second);
}

TEST_F(DrawerStateTest, EachElementBeginsAnew) {
  CategoryTable* const categories = new CategoryTable;
  categories->addCategory(OST_AnalysisResults.asInteger());
  categories->addStyle(5, OST_AnalysisResults.asInteger(), 1, GStyle());
  StyleSettings const styles = makeStyleSettings(categories);
  drawer.setStyleSettings(&styles);
  GRep rep;
  rep.setTag(12);
  rep.setDetail(true);
  // Any id but the empty one, to show that the reset clears it when the element has no category.
  ElementId category(3);
  drawer.setLookInGStyleForMaterial(true);
  drawer.setKeepPicksInfo(true);
  drawer.materialNode()->setMaterial(nullptr, ElementId(4), 0xFF, nullptr);
  // What an element before might have left behind: material, polygon offset and the look into the
  // style must not reach the next one, while the wish to keep picks stays.
  drawer.zBufferAttrNode()->setPolygonOffsetFill(PolygonOffset_Back);
  drawer.resetForNewGRep(&rep, &category);
  EXPECT_EQ(category, ElementId());
  EXPECT_EQ(drawer.getCurrentElementId(), ElementId(12));
  EXPECT_TRUE(drawer.getIsInDetailGRep() && !drawer.getLookInGStyleForMaterial() && drawer.getKeepPicksInfo());
  EXPECT_EQ(context.log.take(), "drawMaterialNode\n");
  EXPECT_EQ(context.getMaterialNode().getMaterialId(), ElementId());
  EXPECT_EQ(drawer.zBufferAttrNode()->getPolygonOffsetFill(), PolygonOffset_None);

  rep.setGStyleId(ElementId(5));
  // Inside a linked document elements have tags of their own. The current id therefore stays that
  // of the link, 12, although the tag is now 13.
  drawer.setHasDescendedIntoOtherDocument(true);
  rep.setTag(13);
  drawer.resetForNewGRep(&rep, &category);
  // The element names no category itself; it's found through style 5. This category also turns on
  // the false color checked below.
  EXPECT_EQ(category, OST_AnalysisResults);
  EXPECT_EQ(drawer.getCurrentElementId(), ElementId(12));  // of the link
  EXPECT_TRUE(context.getMaterialNode().getFalseColor());
  context.log.take();
  drawer.setDrawingAlgorithm(DA_GroundAndSun);
  drawer.resetForNewGRep(&rep, nullptr);
  // With this algorithm the same element gets no false color, and no material is sent to the
  // context. A null category is allowed, too.
  EXPECT_TRUE(!drawer.getFalseColorMaterial() && context.log.take().empty());
}

TEST_F(DrawerStateTest, FilterTestDataFollowsViewAndElement) {
  double origin[3] = {1, 2, 3};
  drawer.setCutPlaneOrigin(origin);  // without data: nothing
  drawer.setIsElementSelected(true);
  drawer.acquireGFilterTestData(Owner<GFilterTestData>(new GFilterTestData));
  drawer.setHiliteCode(HiliteCode_Hilite);
  drawer.setKnowSelection(true);
  drawer.setCutPlaneOriginBase(origin);
  GFilterTestData const& data = *drawer.getGFilterTestData();
  // Data acquired earlier takes in what is set on the drawer later. The origin's 3 comes from the
  // second call, as the first one had no data to go to.
  EXPECT_TRUE(data.isKnowSelection() && data.cutPlaneModifiedByElement() && data.getCutPlaneOrigin()[2] == 3 &&
              data.getViewDir()[2] == 1);
  EXPECT_EQ(host.takeReports(), "");
  // Passing null drops the data, but isn't accepted silently.
  drawer.acquireGFilterTestData(nullptr);
  EXPECT_NE(host.takeReports(), "");
  EXPECT_EQ(drawer.getGFilterTestData(), nullptr);
}

TEST_F(DrawerStateTest, DimsByLevels) {
  // Each call returns the level from before it. The view goes 0, 1, 3 and stays at 3, so the
  // second call adds 2 and the third nothing. For elements the same argument 1 adds 2 at once.
  EXPECT_EQ(drawer.incViewDimLevel(1), 0);
  EXPECT_EQ(drawer.incViewDimLevel(false, false), 1);
  EXPECT_EQ(drawer.incViewDimLevel(true, false), 3);
  EXPECT_EQ(drawer.getViewDimLevel(), 3);
  EXPECT_EQ(drawer.incElementDimLevel(1), 0);
  EXPECT_EQ(drawer.getElementDimLevel(), 2);
}

TEST_F(DrawerStateTest, CollectsElementsForLaterPasses) {
  GRepHolder record;
  record.setConsolidatedSlave(true);
  // The flag is cleared in the stored copy only, for the same record still has it when it's added
  // to the picked ones.
  drawer.addToTransparentGReps(record, true);
  drawer.addToPickedGReps(record, false);
  EXPECT_TRUE(!drawer.getTransparentGReps()[0].getConsolidatedSlave() &&
              drawer.getPickedGReps()[0].getConsolidatedSlave());
  drawer.getAfterInstancedDrawGReps().append(record);
  // Puts an empty list on top of the present one; popping brings back the list with its one
  // record.
  drawer.pushAfterInstancedDrawGReps();
  EXPECT_TRUE(drawer.getAfterInstancedDrawGReps().empty());
  drawer.popAfterInstancedDrawGReps();
  EXPECT_EQ(drawer.getAfterInstancedDrawGReps().size(), 1);
  drawer.popAfterInstancedDrawGReps();  // once too often: there is always a list
  EXPECT_TRUE(drawer.getAfterInstancedDrawGReps().empty());
}

}
