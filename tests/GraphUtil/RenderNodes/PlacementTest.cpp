/*
 * Streams of placement commands go through a logging context, and the text it writes is compared
 * with where the contents should end up. Where a stream is given to both draw and replay, the two
 * must leave the same places. The fixture's view and geomContext keep their state from one call to
 * the next, so a begin drawn alone stays in force until its end is drawn. Links and instances also
 * call objects outside the drawing. LinkLog and LoggedInstancing write those calls into the same
 * log, so that their order among the drawing operations is checked too.
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GLink.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/GContextAuxInfoProvider.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/RenderNodes/GInstanceTrfBuffer.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include "tests/GraphUtil/RenderNodes/LoggedContext.h"
#include "tests/support/Allocations.h"
#include "tests/support/NodeInfos.h"
#include <numbers>

// Commands that move what is inside them: matrix groups, arrays, screen placers, instances.

class PlacementTest : public ReplayTest {
protected:
  // The numbers are the translation in force when the line is drawn, not its end points. They are
  // whole, since std::to_string of an int has no decimals, and the z is expected to stay 0.
  static std::string lineAt(int x, int y) {
    return "drawGeomNode RawLine at " + std::to_string(x) + " " + std::to_string(y) + " 0\n";
  }
  // Recurses once for each repetition. A count of 0 or less gives an empty string.
  static std::string times(int n, std::string const& text) { return n > 0 ? text + times(n - 1, text) : ""; }
};

// A matrix node is logged when a group opens and again when it closes, so a balanced pair leaves
// moved twice.
static std::string const begin = "drawGroupNodeBegin Array\n", end = "drawGroupNodeEnd Array\n",
                         moved = "drawMatrixNode\n";

TEST_F(PlacementTest, MatrixGroupsNest) {
  Trf const right(XYZ(1, 0, 0)), up(XYZ(0, 1, 0));
  Trf mirrored;
  // Turns the x axis round. The true given to this group's begin and end below goes with such a
  // mirroring transform.
  mirrored.m[0][0] = -1;
  // Takes the function that runs the commands, so that one list serves for drawing and for
  // replaying.
  auto const stream = [&](auto const& run) {
    return run(GMatrixGroupRenderNode(&right, 1, false), GMatrixGroupRenderNode(&mirrored, 1, true), line(),
               GMatrixGroupRenderNode(&up, 1, false), line(), GMatrixGroupEndRenderNode(false),
               GMatrixGroupEndRenderNode(true), GMatrixGroupEndRenderNode(false), line());
  };
  // The group to the right leads to (1, 0). The mirrored one turns the x axis but leaves the
  // origin there, so the first line stays at (1, 0). The step up leads to (1, 1), three ends undo
  // all of it, and the last line is back at (0, 0).
  std::string const expected =
      moved + moved + lineAt(1, 0) + moved + lineAt(1, 1) + moved + moved + moved + lineAt(0, 0);
  EXPECT_EQ(stream([&](auto const&... nodes) { return draw(nodes...); }), expected);
  EXPECT_EQ(stream([&](auto const&... nodes) { return replay(nodes...); }), expected);
  EXPECT_FALSE(view.getMirror());
  // This group is left open on purpose, so that the view can be asked while the mirror is in
  // force. The end two lines on closes it.
  draw(GMatrixGroupRenderNode(&mirrored, 1, true));
  EXPECT_TRUE(view.getMirror());
  draw(GMatrixGroupEndRenderNode(true));
}

TEST_F(PlacementTest, ArraysReplayTheirContents) {
  TestInstInfo const info;
  GArray row(&info), column(&info);
  *row.getStepTrfForWrite() = Trf(XYZ(1, 0, 0));
  *column.getStepTrfForWrite() = Trf(XYZ(0, 1, 0));
  Trf const none;
  GMatrixGroupRenderNode const keep(&none, 1, false);  // takes back where the array has left the view
  GMatrixGroupEndRenderNode const back(false);

  // Counts below 1 must leave an empty pair of brackets: places stays empty for -1 and 0.
  for (int const count : {-1, 0, 1, 3}) {
    row.setNumInstances(count);
    std::string places;
    // Each instance sets the eight attributes afresh, so that what one leaves behind doesn't
    // colour the next. The first one stands where the array stands and needs no matrix node. A
    // count of 3 gives lines at 0, 1 and 2 with two moves between them.
    for (int i = 0; i < count; ++i) places += (i ? moved : "") + times(8, "attribute\n") + lineAt(i, 0);
    std::string log = draw(keep, GArrayRenderNode(&row), line(), GArrayEndRenderNode(), back);
    // The eight attribute entries are all turned into one word, so the test demands their number
    // but not their order.
    for (char const* attribute :
         {"drawZBufferAttrNode", "drawColorNode 000000, transparency 0", "drawLineWidthNode 0", "drawLinePatternNode",
          "drawMaterialNode", "drawCommAttrNode", "drawClippingNode", "drawStyleNode"}) {
      std::string const text = attribute + std::string("\n");
      // The search starts from the front each time. It comes to an end because the word put in
      // contains none of the texts looked for.
      for (std::size_t at; (at = log.find(text)) != std::string::npos;) log.replace(at, text.size(), "attribute\n");
    }
    // The outer two moves belong to keep and back, not to the array.
    EXPECT_EQ(log, moved + begin + places + end + moved) << count;
  }

  // An array of arrays, drawn and replayed
  row.setNumInstances(3);
  column.setNumInstances(2);
  // Keeps just the entries of drawn geometry, so the comparison rests on the places and their
  // order and not on attributes or brackets.
  auto const lines = [](std::string const& log) {
    std::string result;
    // Stepping one character on from a match is enough to keep the next search from finding the
    // same entry again.
    for (std::size_t at = 0; (at = log.find("drawGeomNode", at)) != std::string::npos; ++at)
      result += log.substr(at, log.find('\n', at) + 1 - at);
    return result;
  };
  // The inner array runs fastest: x goes from 0 to 2 at y 0, then again at y 1.
  std::string const grid = lineAt(0, 0) + lineAt(1, 0) + lineAt(2, 0) + lineAt(0, 1) + lineAt(1, 1) + lineAt(2, 1);
  auto const stream = [&](auto const& run) {
    // The row has a keep and back of its own inside the column's contents. Without them the
    // column's second pass would start from where the row's last instance left the view, instead
    // of from its own place.
    return lines(run(keep, GArrayRenderNode(&column), keep, GArrayRenderNode(&row), line(), GArrayEndRenderNode(), back,
                     GArrayEndRenderNode(), back));
  };
  EXPECT_EQ(stream([&](auto const&... nodes) { return draw(nodes...); }), grid);
  EXPECT_EQ(stream([&](auto const&... nodes) { return replay(nodes...); }), grid);
  EXPECT_TRUE(view.getLocalToGlobalTrf().isIdentity());
}

TEST_F(PlacementTest, ScreenPlacersMoveTheirContents) {
  GScreenPlacer placer;
  placer.setPositionControl(Position_Model);
  placer.setOrientationControl(Orientation_Model);
  placer.setScaleControl(ScaleControl_Model);
  // Index 1 is y, so the contents are expected at (0, 5).
  placer.getPositionForWrite()[1] = 5;
  // The node reads the placer when it is drawn. The change of orientation control further down
  // therefore works on this same node.
  GScreenPlacerRenderNode const node(&placer);
  std::string const opened = moved + "drawGroupNodeBegin ScreenPlacer\n",
                    closed = "drawGroupNodeEnd ScreenPlacer\n" + moved;
  EXPECT_EQ(draw(node, line(), GScreenPlacerEndRenderNode(), line()), opened + lineAt(0, 5) + closed + lineAt(0, 0));

  // Without a place its contents are left out, but everything is undone.
  placer.setOrientationControl(OrientationControl(5));
  // The line inside is missing, while both moves and both brackets are still there and the line
  // after the end is back at the origin.
  EXPECT_EQ(draw(node, line(), GScreenPlacerEndRenderNode(), line()), opened + closed + lineAt(0, 0));
  // The control value 5 must also have been reported. Taking the reports shows that the contents
  // were not dropped silently.
  EXPECT_NE(host.takeReports(), "");
}

TEST_F(PlacementTest, ViewportLabelsTurnWithTheirViewport) {
  // The quarter turn takes the origin (2, 0, 0) to (0, 2, 0), which is the translation expected
  // while the label is open.
  double const offset[3] = {0, 0, 0}, origin[3] = {2, 0, 0};
  SheetViewport viewport;
  viewport.m_rotation = ViewportRotation::Counterclockwise;
  GViewportLabel const label(viewport, offset, 1, origin, 1);
  // Begin and end are drawn in separate calls so that the view's transform can be read between
  // them.
  EXPECT_EQ(draw(GViewportLabelRenderNode(&label)), moved + "drawGroupNodeBegin ViewportLabel\n");
  EXPECT_TRUE(almostEqual(view.getLocalToGlobalTrf().getTranslation(), XYZ(0, 2, 0)));
  EXPECT_EQ(draw(GViewportLabelEndRenderNode()), "drawGroupNodeEnd ViewportLabel\n" + moved);
  EXPECT_TRUE(view.getLocalToGlobalTrf().isIdentity());
}

// Writes down the links of a printed sheet.
struct LinkLog : GContextAuxInfoProvider {
  // The provider is set for GContext as a whole, not for one context, so one LinkLog at a time can
  // listen.
  explicit LinkLog(PrimitiveLog& log) : log(log) { GContext::setAuxInfoProvider(this, nullptr); }
  // Takes the provider away again, since GContext would otherwise keep a pointer to an object that
  // has ended.
  ~LinkLog() override { GContext::setAuxInfoProvider(nullptr, nullptr); }
  // The ids are written in the order sheet, view, viewport. A link made from 1, 2, 3 shows up as 3
  // 2 1.
  void hyperlinkOut(Outline2d const& rect, ElementId sheet, ElementId view, ElementId viewport) override {
    log.write("link to %d %d %d", sheet.asInteger(), view.asInteger(), viewport.asInteger());
    write(rect);
  }
  void destinationOut(Outline2d const& rect, ElementId id) override {
    log.write("place %d", id.asInteger());
    write(rect);
  }
  // The %g format gives up to six digits and drops trailing zeros, so 400 is written without
  // decimals and 391.5147 as 391.515.
  void write(Outline2d const& rect) { log.write(" (%g, %g) (%g, %g)\n", rect.xMin, rect.yMin, rect.xMax, rect.yMax); }
  PrimitiveLog& log;
};

TEST_F(PlacementTest, SheetsTellWhatTheirLinksLeadTo) {
  double const offset[3] = {0, 0, 0}, ends[2][3] = {{0, 0, 0}, {1, 1, 0}};
  GViewportBox const box(SheetViewport(), offset, false, 1, Outline());
  // The link called nothing gets no sub node and so covers no area. With the same ids as the other
  // one, it must send out no rectangle.
  GLink link(ElementId(1), ElementId(2), ElementId(3)), nothing(ElementId(1), ElementId(2), ElementId(3));
  link.attachSubNode(new GLine(ends, -1), -1);
  auto const drawBoth = [&] {
    return draw(GViewportBoxRenderNode(&box), GViewportBoxEndRenderNode(), GLinkRenderNode(&link),
                GLinkEndRenderNode());
  };
  // The frame is drawn 0.01 outside the box and 0.01 in front of it, hence -0.01 to 4.01 and -0.01
  // to 2.01.
  std::string const frame =
      "line (-0.01, 2.01, 0.01) (4.01, 2.01, 0.01) at 0 1\nline (-0.01, -0.01, 0.01) (-0.01, 2.01, 0.01) at 0 1\n"
      "line (4.01, -0.01, 0.01) (-0.01, -0.01, 0.01) at 0 1\nline (4.01, 2.01, 0.01) (4.01, -0.01, 0.01) at 0 1\n"
      "drawGroupNodeBegin ViewportBox\ndrawGroupNodeEnd ViewportBox\n";
  std::string const group = "drawGroupNodeBegin Link\ndrawGroupNodeEnd Link\n";
  // With no provider set, the same commands draw the frame and the groups and tell nobody about
  // links.
  EXPECT_EQ(drawBoth(), frame + group);
  LinkLog const links(context.log);
  // The rectangles are in pixels, with the origin at (400, 300) and 12 pixels to a unit. The
  // frame's 4.01 becomes 400 + 48.12 = 448.12, and the link's unit square ends at 412 and 312. The
  // place comes before the frame, the link after its group.
  EXPECT_EQ(drawBoth(),
            "place 3 (399.88, 299.88) (448.12, 324.12)\n" + frame + group + "link to 3 2 1 (400, 300) (412, 312)\n");
  EXPECT_EQ(draw(GLinkRenderNode(&nothing), GLinkEndRenderNode()), group);
  view.turnOnSheet(std::numbers::pi / 4);  // as the mark of a slanted section
  // All corners of the link's box have to be turned, not just the ends of its line, which would
  // give no width. The side corners land 12 * 0.7071 = 8.485 to the left and right of 400, the far
  // one 12 * 1.4142 = 16.971 above 300.
  EXPECT_EQ(draw(GLinkRenderNode(&link), GLinkEndRenderNode()),
            group + "link to 3 2 1 (391.515, 300) (408.485, 316.971)\n");
}

// Logs what the instances tell it.
class LoggedInstancing : public GInstanceTrfData, private GInstanceTrfBuffer {
public:
  // The object serves as transform data and as the buffer that data hands out, so the calls to
  // both land in one log in their true order.
  explicit LoggedInstancing(PrimitiveLog& log) : m_log(log) {}
  // The test sets these between draws, and the getters below answer with them. Nothing in this
  // class changes them by itself.
  bool perFrame = false, collects = false, drawsInstanced = false, drawsOthers = false, hasBuffer = true,
       wasDrawn = false;
  GRepHolder record;

  bool isPerFrame() const override { return perFrame; }
  bool getCollectInstanceTrfs() const override { return collects; }
  bool getDrawInstancedGeometry() const override { return drawsInstanced; }
  bool getDrawNonInstancedGeometry() const override { return drawsOthers; }
  GRepHolder const* getCurrentGRep() const override { return &record; }
  void pushCurrentSymbol(GRenderNodeStorageSymbol const*) override { m_log.write("symbol\n"); }
  void popCurrentSymbol() override { m_log.write("symbol ends\n"); }
  using GInstanceTrfData::addInstanceTrf;
  void addInstanceTrf(GRenderNodeStorageSymbol const*, GInstanceRenderNode const*, Trf const& trf, GRepHolder const&,
                      bool) override {
    // Only the x of the translation is written, which is enough to tell the instances of these
    // tests apart.
    m_log.write("instance at %g\n", trf.t[0]);
  }
  GInstanceTrfBuffer* getTrfBuffer(GRenderNodeStorageSymbol const*) const override {
    // The getter is const but has to hand out a buffer that can be changed, hence the cast. Null
    // stands for a symbol without a buffer.
    return hasBuffer ? const_cast<LoggedInstancing*>(this) : nullptr;
  }
  void pushCurrentTrfBuffer(GInstanceTrfBuffer*) override { m_log.write("buffer\n"); }
  GInstanceTrfBuffer* getCurrentTrfBuffer() const override { return const_cast<LoggedInstancing*>(this); }
  void popCurrentTrfBuffer() override { m_log.write("buffer ends\n"); }
  void pushInAnInstance(bool) override { m_log.write("instance\n"); }
  void popInAnInstance() override { m_log.write("instance ends\n"); }
private:
  bool isDrawn(bool withPicks) const override { return wasDrawn; }
  // Writes the call down but leaves wasDrawn alone, so the test decides when a symbol counts as
  // drawn.
  void setDrawn(bool withPicks, bool) override { m_log.write("drawn%s\n", withPicks ? " with picks" : ""); }
  double const* getInstanceTrf() const override { return nullptr; }
  PrimitiveLog& m_log;
};

TEST_F(PlacementTest, InstancesReplayTheirSymbol) {
  TestInstInfo const info(nullptr, Trf(), 42);
  GInstance const instance(&info);
  // Declared before the node because the node is given its address: locals end in reverse order,
  // so the map outlives it.
  GRenderNodeStorageSymbolMap symbols;
  RefPtr<GRenderNodeStorageSymbol> symbol = new GRenderNodeStorageSymbol;
  symbol->append(line());
  GInstanceRenderNode node(&instance, nullptr, false);
  Trf const right(XYZ(1, 0, 0));
  auto const drawInstance = [&] {
    return draw(GMatrixGroupRenderNode(&right, 1, false), node, GInstanceEndRenderNode(),
                GMatrixGroupEndRenderNode(false));
  };
  std::string const opened = "drawGroupNodeBegin Instance\n", closed = "drawGroupNodeEnd Instance\n";
  EXPECT_EQ(drawInstance(), moved + opened + closed + moved);  // not recorded yet
  node.setSymbolStorage(symbol.get(), SL_Detail, DA_Default, API_Gdi, LayerAlgo_Ordinary, &symbols);
  EXPECT_EQ(drawInstance(), moved + opened + lineAt(1, 0) + closed + moved);
  // The two holders are the variable here and the node. Drawing must not leave a further one
  // behind.
  EXPECT_EQ(symbol->getRefCt().get(), 2);

  RefPtr<LoggedInstancing> const data = new LoggedInstancing(context.log);
  geomContext.pushInstanceTrfData(data.get());
  EXPECT_EQ(drawInstance(), moved + opened + "instance\n" + lineAt(1, 0) + "instance ends\n" + closed + moved);
  data->collects = true;
  // While transforms are collected, the instance hands in its place, x = 1, and its contents are
  // still drawn there.
  EXPECT_EQ(drawInstance(),
            moved + opened + "symbol\ninstance at 1\n" + lineAt(1, 0) + "symbol ends\n" + closed + moved);
  data->collects = false;

  // All instances at once: the back end has their transforms.
  data->drawsInstanced = true;
  data->record.setDrawPicks(true);
  // The line is at 0 because the contents are drawn once in the symbol's own coordinates. For the
  // same reason no matrix nodes surround the group. The buffer ends before the instance does,
  // though it was opened first.
  std::string const drawn = "buffer\ninstance\n" + lineAt(0, 0) + "drawn with picks\nbuffer ends\ninstance ends\n";
  EXPECT_EQ(drawInstance(), opened + drawn + closed);
  // Once the buffer counts as drawn, further instances of the symbol leave just their brackets.
  data->wasDrawn = true;
  EXPECT_EQ(drawInstance(), opened + closed);
  data->wasDrawn = data->hasBuffer = false;
  EXPECT_EQ(drawInstance(), opened + closed);
  DebugModes::DontEmulateSilhouettesInstancing.set(true);
  // With this debug mode the matrix nodes are back, but the contents are still left out.
  EXPECT_EQ(drawInstance(), moved + opened + closed + moved);
  DebugModes::DontEmulateSilhouettesInstancing.set(false);
  data->perFrame = true;
  EXPECT_EQ(drawInstance(), moved + opened + closed + moved);
  data->drawsOthers = data->hasBuffer = true;  // this pass draws what isn't instanced
  EXPECT_EQ(drawInstance(), moved + opened + closed + moved);
  geomContext.popInstanceTrfData();
}

TEST_F(PlacementTest, WhatLiesOffThePageIsLeftOut) {
  GContextViewportInfo viewport(nullptr, CRect(0, -600, 800, 0), &view);
  context.setViewportInfo(viewport);
  TestInstInfo const info(nullptr, Trf(), 42);
  GInstance const instance(&info);
  GElement graphics;
  // Far smaller than the picture, so the instance is either well inside or well outside.
  double const box[2][3] = {{0, 0, 0}, {1, 1, 1}};
  graphics.setBBox(box);
  GRenderNodeStorageSymbolMap symbols;
  RefPtr<GRenderNodeStorageSymbol> const symbol = new GRenderNodeStorageSymbol;
  symbol->append(line());
  GInstanceRenderNode node(&instance, &graphics, false);
  node.setSymbolStorage(symbol.get(), SL_Detail, DA_Default, API_Gdi, LayerAlgo_Ordinary, &symbols);
  auto const drawAt = [&](double x) {
    Trf const place(XYZ(x, 0, 0));
    return draw(GMatrixGroupRenderNode(&place, 1, false), node, GInstanceEndRenderNode(),
                GMatrixGroupEndRenderNode(false));
  };
  std::string const opened = moved + "drawGroupNodeBegin Instance\n", closed = "drawGroupNodeEnd Instance\n" + moved;
  // With 12 pixels to a unit, as in the links above, x = 30 lies 360 pixels right of the middle
  // and within the 400 on that side. At x = 40 it would be 480, which is outside.
  EXPECT_EQ(drawAt(30), opened + lineAt(30, 0) + closed);
  // Leaving out concerns the contents. Matrix nodes and brackets still come in pairs.
  EXPECT_EQ(drawAt(40), opened + closed);
  geomContext.setInside(true);  // all of it is known to be seen
  EXPECT_EQ(drawAt(40), opened + lineAt(40, 0) + closed);
  geomContext.setInside(false);

  double const large[2][3] = {{-50, -50, 0}, {50, 50, 1}};  // reaches out of the picture on all sides
  graphics.setBBox(large);
  TestInstInfo const post(&graphics);
  GArray row(&post);
  *row.getStepTrfForWrite() = Trf(XYZ(85, 0, 0));  // the second one stands just outside: its pens may be wide
  // The instances start at x = -50, 35 and 120. The second is 35 * 12 = 420 pixels from the
  // middle, 20 beyond the edge, and is kept. The third is 1440 pixels away and can be dropped.
  row.setNumInstances(3);
  auto const drawRow = [&](DrawingAlgorithm algorithm) {
    viewport.setDrawingAlgorithm(algorithm);
    context.setViewportInfo(viewport);
    Trf const none;
    return draw(GMatrixGroupRenderNode(&none, 1, false), GArrayRenderNode(&row), line(), GArrayEndRenderNode(),
                GMatrixGroupEndRenderNode(false));
  };
  for (DrawingAlgorithm const algorithm : {DA_Default, DA_GroundAndSun, DA_AllVisible}) {
    std::string const log = drawRow(algorithm);
    for (int x : {0, 85}) EXPECT_NE(log.find(lineAt(x, 0)), std::string::npos) << x;
    // Comparing the two truth values checks both ways: the third instance is missing with
    // DA_Default and present with the other two algorithms.
    EXPECT_EQ(log.find(lineAt(170, 0)) == std::string::npos, algorithm == DA_Default) << "its shadow may be seen";
  }
  // The same footprint as before but 200 high. For a model this changes nothing seen from above,
  // while for a drafting object the third instance must be kept.
  double const tall[2][3] = {{-50, -50, 0}, {50, 50, 200}};
  graphics.setBBox(tall);
  for (ObjectType const type : {ObjType_Model, ObjType_Drafting}) {
    graphics.setObjectType(type);
    EXPECT_EQ(drawRow(DA_Default).find(lineAt(170, 0)) == std::string::npos, type == ObjType_Model)
        << "texts that run towards the eye have their full length";
  }
}

TEST_F(PlacementTest, ReplayingAllocatesNothing) {
  TestInstInfo const info(nullptr, Trf(), 42);
  GInstance const instance(&info);
  GRenderNodeStorageSymbolMap symbols;
  RefPtr<GRenderNodeStorageSymbol> const symbol = new GRenderNodeStorageSymbol;
  // Several lines, so that an allocation made for each command would show in the count.
  for (int i = 0; i < 10; ++i) symbol->append(line());
  GInstanceRenderNode node(&instance, nullptr, false);
  node.setSymbolStorage(symbol.get(), SL_Detail, DA_Default, API_Gdi, LayerAlgo_Ordinary, &symbols);
  GArray row(&info);
  row.setNumInstances(3);
  Trf const right(XYZ(1, 0, 0));
  GRenderNodeStorage storage;
  storage.append(GMatrixGroupRenderNode(&right, 1, false));
  storage.append(node);
  storage.append(GInstanceEndRenderNode());
  storage.append(GArrayRenderNode(&row));
  storage.append(line());
  storage.append(GArrayEndRenderNode());
  storage.append(GMatrixGroupEndRenderNode(false));
  SilentContext silent(&view);
  silent.drawStorage(&storage);  // makes room on the stacks
  // The second replay runs through a matrix group, an instance with its symbol and an array of
  // three, and must find all the room it needs already there.
  EXPECT_EQ(gfx::countAllocations([&] { silent.drawStorage(&storage); }), 0u);
}
