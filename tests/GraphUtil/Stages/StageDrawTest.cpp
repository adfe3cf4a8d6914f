/*
 * Draws single elements through a GStageBase and checks what reaches the layer and the context.
 * The StageTest fixture joins drawer, context, logging layer and stage; a test sets up the drawer,
 * view or record, calls drawGRep and then empties the logs with take(). The layer's log shows
 * which steps the stage went through, the context's log which geometry came out, so together they
 * tell a replayed recording from a new one. Many checks after a draw concern state the stage
 * changes for one element and must put back, also when something throws. Local contexts and layers
 * hide the fixture's members of the same name.
 */
#include "GNodes/Meshes/GPolyMesh.h"
#include "GraphUtil/Contexts/GSilhouettesDrawInfo.h"
#include "GraphUtil/Stages/GDrawGRepConsolidationDataBase.h"
#include "GraphUtil/StyleTables/ColorUtil.h"
#include "examples/house/bodies/Body.h"
#include "tests/GraphUtil/Stages/Stages.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/TestDisplay.h"
#include "tests/support/TestFace.h"
#include "tests/support/TestMaterials.h"

// The line's end tells where it came from: the stored recording ends at x = 7, while LoggedLayer
// would record one that ends at the element's id, 1. The first draw therefore replays what the
// layer knows, and "record 1" is missing from its log.
TEST_F(StageTest, RecordsAnElementOnce) {
  GRepHolder const record = addElement();
  layer.skipsBBoxTest = true;
  GRenderNodeStorageElement stored;
  stored.append(GRawLineRenderNode(XYZ().data(), XYZ(7, 0, 0).data()));
  layer.known = &stored;
  stage.drawGRep(&drawer, record);
  EXPECT_EQ(layer.take(), "prepare 1\nbegin 1\nend 1\n");
  EXPECT_EQ(context.log.take(), "line (0, 0, 0) (7, 0, 0) at 0 1\n");
  // The layer still offers the stored recording, but one that is not reusable is passed over, so
  // the element is recorded anew and its line ends at 1.
  stored.setNotReusable(true);
  stage.drawGRep(&drawer, record);
  EXPECT_EQ(layer.take(), "prepare 1\nbegin 1\nrecord 1\nend 1\n");
  EXPECT_EQ(context.log.take(), "line (0, 0, 0) (1, 0, 0) at 0 1\n");
}

TEST_F(StageTest, DrawsWhatWorkersHavePrepared) {
  GRepHolder const record = addElement();
  // Each setting goes to the drawer and to the record, because only the record carries it over to
  // the second draw. There the record counts as prepared, so this hook isn't called again and the
  // drawer has to get its settings from the record.
  layer.prepare = [](Drawer* d, GRepHolder const& r) {
    d->setShowSecretNodes(true);
    d->setPreserveLines(true);
    d->resetViewDimLevel(0);
    r.setPrepared(true);
    r.setShowSecretNodes(true);
    r.setPreserveLines(true);
  };
  // Traversing records the element but sends nothing to the context, hence the empty log. The
  // geometry comes out in the second call, in draw mode.
  drawer.setDrawMode(DrawMode_Traverse);
  stage.drawGRep(&drawer, record);
  EXPECT_EQ(layer.take(), "prepare 1\nbegin 1\nrecord 1\nend 1\n");
  EXPECT_EQ(context.log.take(), "");
  // Switched off between the two draws, so that the true value found at the end can only have come
  // from the record.
  drawer.setShowSecretNodes(false);
  drawer.setDrawMode(DrawMode_Draw);
  stage.drawGRep(&drawer, record);
  EXPECT_EQ(layer.take(), "begin 1\nrecord 1\nend 1\n");
  EXPECT_TRUE(drawer.getShowSecretNodes());
  EXPECT_NE(context.log.take(), "");
}

TEST_F(StageTest, DrawsSmallElementsAsSimpleShapes) {
  struct Context : PlainContext {  // with depth
    using PlainContext::PlainContext;
    // Keeps the depth attributes that were sent last. The comma operator stores the node first and
    // then returns GRR_GoOn.
    GRenderResults drawZBufferAttrNode(GZBufferAttrRenderNode const& node) override { return state = node, GRR_GoOn; }
    GZBufferAttrRenderNode const& getZBufferAttrNode() const override { return state; }
    GZBufferAttrRenderNode state;
  } context(&view);
  TestDrawer drawer(&view, &context);
  // Each case marks a new element whose box runs from (0, 0, 0) to (10, 10, 10). The line follows
  // the axis given to setMaxDim, here 1 for y, through the middle of the other two: x = z = 5, y
  // from 0 to 10. The point is the centre, (5, 5, 5). Where several marks are set, a line goes
  // before the box and a point before a line.
  struct {
    void (*mark)(GRepHolder const&);
    char const* expected;
  } const cases[] = {
      {[](GRepHolder const& r) { r.setDrawBBox(true); }, "outline (0, 0, 0) (10, 10, 10)\n"},
      {[](GRepHolder const& r) {
         r.setDrawBBox(true);
         r.setDrawLine(true);
         r.setMaxDim(1);
       },
       "line (5, 0, 5) (5, 10, 5) at 0 1\n"},
      {[](GRepHolder const& r) {
         r.setDrawLine(true);
         r.setDrawPoint(true);
       },
       "point (5, 5, 5)\n"},
  };
  // Colour, width and depth mask are set once before the loop and compared after it. The shapes
  // may change them while they are drawn, but what comes next must find them as they were.
  context.drawRenderNode(GColorRenderNode(0x123456));
  context.drawRenderNode(GLineWidthRenderNode(7));
  context.state.setEnableDepthMask(false);
  for (auto const& [mark, expected] : cases) {
    GRepHolder const record = addElement();
    mark(record);
    stage.drawGRep(&drawer, record);
    EXPECT_EQ(context.log.take(), expected);
    // A traversal must not draw the shape either, as it would then appear twice: once now and once
    // in the draw that follows.
    drawer.setDrawMode(DrawMode_Traverse);
    stage.drawGRep(&drawer, record);
    EXPECT_EQ(context.log.take(), "");
    drawer.setDrawMode(DrawMode_Full);
  }
  EXPECT_EQ(context.getColorNode().getColor(), 0x123456u);
  EXPECT_EQ(context.getLineWidthNode().getLineWidth(), 7);
  EXPECT_FALSE(context.state.getEnableDepthMask());
  // The shape stands in for the element in both modes, so the layer is never asked to record it.
  EXPECT_EQ(layer.take().find("record"), std::string::npos);
}

// In shaded views without edges they are as their surfaces in the light, in others as their lines.
TEST_F(StageTest, SmallElementsKeepTheirColorUntilTheyArePicked) {
  struct Context : PlainContext {
    using PlainContext::PlainContext;
    // Notes each colour that is sent. The checks below look at the first one after a draw, which
    // is the colour the small element starts with.
    GRenderResults drawColorNode(GColorRenderNode const& node) override {
      colors.push_back(node.getColor());
      return PlainContext::drawColorNode(node);
    }
    std::vector<COLORREF> colors;
  } context(&view);
  CategoryTable* const categories = new CategoryTable;
  // Style and material get different colours, so the result shows which was used. In a COLORREF
  // red is the lowest byte: 0x0000FF is the red of the style's lines, 0x00FF00 the green of the
  // material.
  categories->addStyle(5, 1, GStyleType_Projection, GStyle(1, 0x0000FF, ElementId(), ElementId(), false));
  TestMaterials* const materials = new TestMaterials;
  materials->add(6, "Roof", 0x00FF00);
  StyleSettings const settings(categories, materials, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
  TestDrawer drawer(&view, &context, &settings);
  GRepHolder const record = addElement();
  record.setDrawPoint(true);
  GPolyMesh* const roof = new GPolyMesh;
  // The mesh has both a material and a style, and lies one level down in a group. The stage must
  // therefore search below the element's direct children to find a colour.
  roof->setMaterialID(ElementId(6));
  roof->setGStyleId(ElementId(5));
  GGroup* const group = new GGroup;
  group->attachSubNode(roof, -1);
  lastElement().attachSubNode(group, -1);
  lastElement().attachSubNode(new GPolyMesh, 1);
  // ASSERT_FALSE leaves only this lambda, not the test, and keeps colors[0] from being read when
  // no colour was sent. The list is cleared before each draw, so colours of an earlier check can't
  // count.
  auto const checkColor = [&](DisplayStyle::Enum style, bool isLit, bool hasEdges, COLORREF expected) {
    drawer.setDisplayStyle(style);
    drawer.setLighting(isLit);
    drawer.setHlr(hasEdges);
    context.colors.clear();
    stage.drawGRep(&drawer, record);
    ASSERT_FALSE(context.colors.empty());
    EXPECT_EQ(context.colors[0], expected);
  };
  // With edges, lit or not, the style's line colour is expected. Without them it is the material's
  // green in the light: 0xFF becomes 0xCC, that is 255 * 0.8 = 204.
  checkColor(DisplayStyle::HLR, false, true, 0x0000FF);
  checkColor(DisplayStyle::ShadingWithEdges, true, true, 0x0000FF);
  checkColor(DisplayStyle::Shading, true, false, 0x00CC00);
  TestFace *const wall = new TestFace({}), *const paint = new TestFace({});  // the paint covers it
  // The wall gets no material of its own, only the region on it does. What is seen of the wall is
  // this region, so the expected colour is again the lit green of material 6.
  paint->setRenderStyleId(ElementId(6));
  wall->acquireOneFaceRegion(paint);
  group->attachSubNode(wall, 0);
  checkColor(DisplayStyle::Shading, true, false, 0x00CC00);
  // An overrider on the drawer goes before the colour in the style table: the lines change from
  // 0x0000FF to 0x0000AA.
  GStyleColorOverrider const red(0x0000AA);
  drawer.pushGStyleOverrider(&red);
  checkColor(DisplayStyle::HLR, false, true, 0x0000AA);
  // Picking wins over the material as well as over the overrider, which is still pushed here.
  drawer.setDrawPicks(true);
  checkColor(DisplayStyle::Shading, true, false, crsGetHiliteColor());
}

TEST_F(StageTest, DrawsOnlyTheLayersThatAreAskedFor) {
  // Draws straight to the drawer, without a recording, so the layers must be sifted while the line
  // is on its way. The line counts among the curve lines: it comes through when SL_CurveLines is
  // asked for and is held back for SL_Meshes.
  struct Direct : LoggedLayer {
    void drawGRepDirect(Drawer* drawer, GRepHolder const&) override {
      drawer->drawRenderNode(GRawLineRenderNode(XYZ().data(), XYZ(1, 0, 0).data()));
    }
  } layer;
  GStageBase stage(&layer, SL_ModelDefault);
  drawer.setDirectTraverse(true);
  // This and setInside below give the geometry context something to change for the element. The
  // checks at the end of the loop see that neither flag stays on and that all four bits of the
  // layer code, 15 = 8 + 4 + 2 + 1, are set again.
  context.setShowAllHiddenLines(true);
  for (SiftLayer const kind : {SL_CurveLines, SL_Meshes}) {
    GRepHolder const record = addElement();
    record.setInside(true);
    drawer.setSiftLayer(SL_ModelDefault | kind);
    stage.drawGRep(&drawer, record);
    EXPECT_EQ(context.log.take().empty(), kind == SL_Meshes);
    EXPECT_EQ(context.getSiftLayerCode(), 15);  // the next one may lie elsewhere, and show other lines
    EXPECT_FALSE(context.getGeomContext()->getInside() || context.getGeomContext()->getDontSkipLocallyHidden());
  }
}

TEST_F(StageTest, TessellatesFarElementsLess) {
  TestView perspective(12, {0, 0, 1}, {0, 1, 0}, 100);
  struct Context : PlainContext {
    using PlainContext::PlainContext;
    // The scale holds only while the element is drawn, so it has to be read here; after drawGRep
    // the view has its old one again.
    void flush() override { scale = getGView()->getTesselationScale(); }
    double scale = 0;
  } context(&perspective);
  TestDrawer drawer(&perspective, &context);
  GRepHolder const record = addElement();
  // twice as far behind the projection plane as the eye is in front of it
  double const box[2][3] = {{0, 0, -210}, {10, 10, -190}};
  lastElement().setBBox(box);
  stage.drawGRep(&drawer, record);
  // The middle of the box is at z = -200 and the eye 100 in front of the plane, so the scale is
  // 100 / (100 + 200) = 1 / 3.
  EXPECT_NEAR(context.scale, 1.0 / 3, 1e-9);
  EXPECT_EQ(perspective.getTesselationScale(), 1);
}

TEST_F(StageTest, CollectsTransparentElementsForLater) {
  GRenderNodeStorageElement const stored(SL_ModelDefault, DA_Default, API_Gdi, LayerAlgo_Ordinary,
                                         ViewDetailLevel::Fine, false, true, false, false);
  layer.known = &stored;
  GRepHolder const record = addElement();
  stage.drawGRep(&drawer, record);
  // The record is marked from its recording even when nobody collects transparent elements. The
  // list of the drawer is filled only after setFindTransparent(true).
  EXPECT_TRUE(record.getTransparentPart());
  EXPECT_EQ(drawer.getTransparentGReps().size(), 0);
  drawer.setFindTransparent(true);
  stage.drawGRep(&drawer, record);
  EXPECT_EQ(drawer.getTransparentGReps().size(), 1);
  EXPECT_FALSE(drawer.getTransparent());
  // Inside a linked document the element isn't added to the list, which stays at 1. Instead the
  // drawer notes that the host is transparent.
  drawer.setHasDescendedIntoOtherDocument(true);
  stage.drawGRep(&drawer, record);
  EXPECT_EQ(drawer.getTransparentGReps().size(), 1);
  EXPECT_TRUE(drawer.getHostTransparent());
}

// Where a context highlights by itself, an element is recorded as if it weren't picked.
class HiliteTest : public StageTest {
protected:
  struct Context : PlainContext {
    using PlainContext::PlainContext;
    GraphicsAPIType getAPIType() override { return API_Export; }
    // Copies the highlight flags as they are in the middle of a draw, since the stage takes them
    // back before drawGRep returns. The exception comes only while the context is highlighted, so
    // a test that sees it knows that the highlight had begun.
    void flush() override {
      wasHilited = getHilited();
      wasPrehilited = getPrehilited();
      if (fails && wasHilited) throw std::runtime_error("no memory");
    }
    bool wasHilited = false, wasPrehilited = false, fails = false;
  };
  struct PickingLayer : LoggedLayer {
    using LoggedLayer::LoggedLayer;
    GLayerAlgoType getLayerAlgoType() const override { return type; }
    // Answers by the layers asked for: SL_None gets the ordinary recording, anything else the
    // opaque part. Each request is logged, the layers in hexadecimal, which shows how many were
    // made and in what order.
    GRenderNodeStorageElement const* getStorage(Drawer*, GRepHolder const&, SiftLayer asked, int kind,
                                                bool cachePicked) override {
      log += AString::format("ask %x %d %d\n", unsigned(asked), kind, cachePicked).toUtf8();
      return asked == SL_None ? known : opaquePart;
    }
    GLayerAlgoType type = LayerAlgo_Ordinary;
    GRenderNodeStorageElement const* opaquePart = nullptr;
  };
  HiliteTest() {
    // Every element of these tests is picked, by the drawer as well as by its record.
    layer.prepare = [](Drawer* d, GRepHolder const& r) {
      d->setDrawPicks(true);
      r.setDrawPicks(true);
    };
  }
  // These hide the fixture's members of the same names, while view and viewport remain the base's
  // and exist before them. The order matters: the drawer takes the address of the context, the
  // stage that of the layer.
  Context context{&view};
  TestDrawer drawer{&view, &context};
  PickingLayer layer{&viewport};
  GStageBase stage{&layer, SL_ModelDefault};
};

TEST_F(HiliteTest, EndsAlsoByAnException) {
  drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
  context.fails = true;
  EXPECT_THROW(stage.drawGRep(&drawer, addElement()), std::runtime_error);
  EXPECT_TRUE(context.wasHilited);
  EXPECT_FALSE(context.getHilited());
}

TEST_F(HiliteTest, IsLeftToTheContext) {
  // Starts as true, so that false at the end also proves that the hook was called.
  bool drewPicks = true;
  layer.record = [&](Drawer* d, GRepHolder const&) { drewPicks = d->getDrawPicks(); };
  drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
  drawer.setFindPicked(true);
  GRepHolder const record = addElement();
  stage.drawGRep(&drawer, record);
  // No recording is known yet: the one request, without layers, gets null and the element is
  // recorded.
  EXPECT_EQ(layer.take(), "prepare 1\nbegin 1\nask 0 0 0\nrecord 1\nend 1\n");
  EXPECT_FALSE(drewPicks);
  EXPECT_TRUE(record.getDrawPicks());  // as who draws it after a worker must know
  EXPECT_TRUE(context.wasHilited);
  EXPECT_FALSE(context.getHilited());
  EXPECT_EQ(drawer.getPickedGReps().size(), 1);

  // Its opaque part was drawn in an earlier pass; now it is replayed before the transparent one.
  GRenderNodeStorageElement opaque(SL_ModelDefault, DA_Default, API_Export, LayerAlgo_Ordinary, ViewDetailLevel::Fine,
                                   false, true, false, false),
      transparent;
  opaque.append(GRawLineRenderNode(XYZ().data(), XYZ(1, 0, 0).data()));
  transparent.append(GRawLineRenderNode(XYZ().data(), XYZ(2, 0, 0).data()));
  layer.opaquePart = &opaque;
  layer.known = &transparent;
  drawer.setSiftLayer(SL_ModelTransparent | SL_AllKinds);
  // Drops the line of the first draw. The two recordings end at x = 1 and x = 2, so the log below
  // shows their order.
  context.log.take();
  stage.drawGRep(&drawer, record);
  // Two requests, one for the opaque part by its layers and one for the transparent part with
  // none. Both are answered, so nothing is recorded.
  EXPECT_EQ(layer.take(), "prepare 1\nbegin 1\nask 530002 0 0\nask 0 0 0\nend 1\n");
  EXPECT_EQ(context.log.take(), "line (0, 0, 0) (1, 0, 0) at 0 1\nline (0, 0, 0) (2, 0, 0) at 0 1\n");

  layer.type = LayerAlgo_Prehilite;  // asks for the whole element
  // A single request now, with kind 3 instead of 0, and the context is prehighlighted but not
  // highlighted.
  stage.drawGRep(&drawer, record);
  EXPECT_EQ(layer.take(), "prepare 1\nbegin 1\nask 530002 3 0\nend 1\n");
  EXPECT_TRUE(context.wasPrehilited);
  EXPECT_FALSE(context.wasHilited);
}

TEST_F(StageTest, LeavesFacesOutOfSmallElements) {
  GRenderNodeStorageElement stored;
  stored.append(GRawLineRenderNode(XYZ().data(), XYZ(1, 0, 0).data()));
  layer.known = &stored;
  int drawnLayers = 0;
  struct Context : PlainContext {
    Context(GView* view, int& layers) : PlainContext(view), m_layers(layers) {}
    // The layer code must be read during the draw. It is kept through a reference, so that the
    // lambda below can work out what was missing.
    GRenderResults drawGeomNode(GGeomRenderNode const&) override {
      m_layers = getSiftLayerCode();
      return GRR_GoOn;
    }
    int& m_layers;
  } context(&view, drawnLayers);
  TestDisplay display;
  // A canvas of its own, because the layer has to reach the display, whose optimization is
  // switched on later.
  GCanvasAlgo canvas(reinterpret_cast<Canvas*>(8), &display, nullptr, nullptr, 800, 600, CRect(0, 0, 800, 600),
                     CanvasAlgo_Screen);
  GViewportAlgo viewport(&canvas, API_Gdi, nullptr, reinterpret_cast<Viewport*>(8), 0);
  LoggedLayer layer(&viewport);
  layer.known = &stored;
  GStageBase stage(&layer, SL_ModelDefault);
  TestDrawer drawer(&view, &context);
  drawer.setLighting(true);
  GRepHolder const record = addElement();
  // The code has all four bits when nothing is left out, so 15 minus the code gives the missing
  // ones. A code of 14 means no meshes; 3 means that 12 = 8 + 4, the lines of faces and patterns,
  // are gone.
  constexpr int faceLines = 8, patternLines = 4, meshes = 1;
  auto const draw = [&](DisplayStyle::Enum style) {
    drawer.setDisplayStyle(style);
    stage.drawGRep(&drawer, record);
    return 15 - drawnLayers;
  };
  EXPECT_EQ(draw(DisplayStyle::ShadingWithEdges), 0);
  // Dropping faces takes the meshes away only where edges are drawn too. With plain shading
  // everything stays.
  record.setDropFaces(true);
  EXPECT_EQ(draw(DisplayStyle::ShadingWithEdges), meshes);
  EXPECT_EQ(draw(DisplayStyle::Shading), 0);
  display.setManipModeOptimization(true);
  EXPECT_EQ(draw(DisplayStyle::Shading), 0);
  EXPECT_FALSE(display.getManipModeDrawing());
  // With the optimization on, the meshes stay and the lines go instead: both kinds in shading with
  // edges, only the patterns with hidden lines. The display is told that it shows such a reduced
  // picture, but not by the plain shading before, which left nothing out.
  EXPECT_EQ(draw(DisplayStyle::ShadingWithEdges), faceLines | patternLines);
  EXPECT_EQ(draw(DisplayStyle::HLR), patternLines);
  EXPECT_TRUE(display.getManipModeDrawing());
}

TEST_F(StageTest, DrawsGroupsWhenTheyAreComplete) {
  // The stage asks the group whether it is complete and tells it when a member turns out to be
  // transparent. The test sets and reads the fields directly.
  struct Group : GDrawGRepConsolidationDataBase {
    bool isComplete() override { return complete; }
    bool isTransparent() override { return transparent; }
    void setTransparent(bool value) override { transparent = value; }
    bool complete = false, transparent = false;
  } group;
  // The using declaration makes drawGRepImpl callable from here, as drawGRep takes no group.
  struct Stage : GStageBase {
    using GStageBase::drawGRepImpl;
    using GStageBase::GStageBase;
  } stage(&layer, SL_ModelDefault);
  GRepHolder const record = addElement();
  layer.record = [](Drawer* d, GRepHolder const&) { d->setTransparent(true); };
  stage.drawGRepImpl(&drawer, record, &group);
  EXPECT_TRUE(group.transparent);
  EXPECT_NE(context.log.take(), "");  // once, and not to be reused
  GRenderNodeStorageElement const whole;
  layer.known = &whole;
  stage.drawGRepImpl(&drawer, record, &group);
  EXPECT_EQ(context.log.take(), "");  // the group has a recording
  group.complete = true;
  // Without the hook nothing makes the drawer transparent any more. The record still gets into the
  // list, because the group remembers it from the first draw.
  layer.record = nullptr;
  drawer.setFindTransparent(true);
  stage.drawGRepImpl(&drawer, record, &group);
  EXPECT_NE(context.log.take(), "");
  EXPECT_EQ(drawer.getTransparentGReps().size(), 1);
}

TEST_F(StageTest, LeavesTheDrawerAsItWasAfterAnException) {
  // Preparing turns the direct way off, so the element is recorded and the hook below is reached.
  // Afterwards the drawer must have it on again.
  layer.prepare = [](Drawer* d, GRepHolder const&) { d->setDirectTraverse(false); };
  drawer.setDirectTraverse(true);
  drawer.setCacheAttributeType(CacheAttr_Vhlr);
  PlainContext recorder(&view);
  // Throws at the worst moment: the drawer points to another context and has no layers. The stage
  // must undo both on the way out, and the layer still gets its "end 1".
  layer.record = [&](Drawer* d, GRepHolder const&) {
    d->setContext(&recorder);
    d->setSiftLayer(SL_None);
    throw std::runtime_error("no memory");
  };
  GRepHolder const record = addElement();
  drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
  EXPECT_THROW(stage.drawGRep(&drawer, record), std::runtime_error);
  EXPECT_EQ(layer.take(), "prepare 1\nbegin 1\nrecord 1\nend 1\n");
  EXPECT_EQ(drawer.getContext(), &context);
  EXPECT_EQ(drawer.getSiftLayer(), SL_ModelDefault | SL_AllKinds);
  EXPECT_EQ(drawer.getStage(), nullptr);
  EXPECT_TRUE(drawer.getDirectTraverse() && drawer.getCacheAttributeType() == CacheAttr_Vhlr);
}

TEST_F(StageTest, DrawsSilhouettesThatWerePutOff) {
  // a column that lies along x, seen from above
  Owner<Body> const column = cylinder(Trf({0, 0.8, 0.6}, {0, -0.6, 0.8}, {1, 0, 0}, {}), 1, 7);
  // Silhouettes wait in this list while the geometry context has its address. drawSilhouettes
  // draws them and empties it, so each round of the loop starts with none.
  OwnerArr<GSilhouettesDrawInfo> infos;
  context.getGeomContext()->pushSilhouettesDrawInfo(&infos);
  for (bool const isReflected : {false, true}) {  // then from below
    view.setReflected(isReflected);
    // The column's surface consists of two halves, and each is put off as an entry of its own with
    // its own transform.
    for (int half : {0, 1})
      infos.append(Owner(new GSilhouettesDrawInfo(
          Trf(XYZ(1, 0, 0)), false, 1, GFaceSilhouettesRenderNode(gfx::NodePtr<GFace>(column->getSubNode(half)), false),
          context.getGeomContext()->getLod(), 5)));
    GRepsTraverse::drawSilhouettes(&drawer, nullptr);
    std::string const log = context.log.take();
    int numLines = 0;
    // A silhouette runs along the column, which has radius 1 and length 7. It may start at either
    // end, x = 0 or 7, and lies on either side, y = 1 or -1. Two of the four beginnings must be
    // found, whichever way the lines run.
    for (std::string const line : {"polyline (0, 1, ", "polyline (0, -1, ", "polyline (7, 1, ", "polyline (7, -1, "}) {
      std::size_t const found = log.find(line);
      if (found == std::string::npos) continue;
      ++numLines;
      // The character after the prefix is the first of z. A minus sign there means that the line
      // was moved down, which is towards the viewer only when the view is reflected.
      EXPECT_EQ(log[found + line.size()] == '-', isReflected) << "it moves towards the viewer: " << log;
    }
    EXPECT_EQ(numLines, 2) << log;
    EXPECT_TRUE(infos.empty());
    // Each entry is drawn with its own transform, which must not stay behind in the view.
    EXPECT_TRUE(view.getLocalToGlobalTrf().isIdentity());
  }
}
