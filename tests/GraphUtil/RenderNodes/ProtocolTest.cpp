/*
 * One sample of each command is kept in a storage, and the tests send these samples through the
 * context in its different states. A command can be drawn, put into a recording, or passed over
 * while just its brackets are counted. The tests check the logged operation, the stack of open
 * groups and the counters of the context together, because a begin and its end must match in all
 * of these states. Streams that break this pairing, or hold words that are no command, must be
 * reported and must not disturb what comes after them.
 */
#include "gensrc/DebugModes.h"
#include "tests/GraphUtil/RenderNodes/LoggedContext.h"
#include "tests/support/AllRenderNodes.h"
#include "tests/support/TestContext.h"

// What becomes of commands: they are skipped, recorded or drawn.

class ProtocolTest : public ReplayTest {
protected:
  // Fills the storage before each test. The commands refer to the objects in nodes.
  void SetUp() override {
    nodes.forEach([&](GRenderNode const& node) { all.append(node); });
  }
  // Searches from the front and returns the first sample of the kind. The kind has to be among the
  // samples, because the loop has no other way out. The reference points to the stored command, so
  // all must not be changed while it is in use.
  GRenderNode const& command(GRenderNodeType type) {
    ConstGRenderNodeIterator iterator(all);
    while (true)
      if (GRenderNode const* const node = iterator.next(); node->getType() == type) return *node;
  }
  // that of the fillings, whose lines have the current colour
  void openFillingGroup() {
    // The group is pushed straight onto the stack, so nothing is logged. Whoever calls this has to
    // pop it again.
    COLORREF const color = context.getColorNode().getColor();
    geomContext.getGroups().pushGFillingGroupRenderNode({nullptr, nullptr, nullptr, color, color, 0, false, false});
  }
  // Must stay ahead of all: members end in reverse order, and the stored commands refer to these
  // nodes.
  AllRenderNodes nodes;
  GRenderNodeStorage all;
};

TEST_F(ProtocolTest, LinksAndInstancesArePlainBracketsWhereThereIsNoView) {
  TestContext outside;
  // Each of the four logs a plain bracket without the name of its kind, unlike the brackets drawn
  // with a view.
  for (GRenderNodeType const type : {RNT_Link, RNT_LinkEnd, RNT_Instance, RNT_InstanceEnd})
    outside.drawRenderNode(command(type));
  EXPECT_EQ(outside.log.take(), "drawGroupNodeBegin\ndrawGroupNodeEnd\ndrawGroupNodeBegin\ndrawGroupNodeEnd\n");
}

TEST_F(ProtocolTest, EachKindHasItsOperation) {
  struct {
    char const* operation;
    std::vector<int> kinds;
  } const leaves[] = {{"drawGeomNode", {1,  2,  3,  4,  5,  8,  9,  10, 11, 12, 13, 14, 15, 16, 17,
                                        18, 19, 20, 21, 22, 23, 24, 25, 26, 47, 56, 57, 58, 60, 87}},
                      {"drawImageNode", {6}},
                      {"drawTextNode", {7}},
                      {"drawImposterNode", {27}},
                      {"drawColorNode", {33}},
                      {"drawLineWidthNode", {34}},
                      {"drawLinePatternNode", {35}},
                      {"drawCommAttrNode", {36}},
                      {"drawZBufferAttrNode", {37}},
                      {"drawMaterialNode", {38}},
                      {"drawMatrixNode", {39}},
                      {"drawClippingNode", {40}},
                      {"drawStyleNode", {41}},
                      {"drawCustomGeomNode", {83}},
                      {"drawCustomAttrNode", {84}},
                      {"drawRichTextNode", {88}},
                      {"drawDirectContext3DNode", {89}}};
  // The face fillings among the leaves need an open filling group to be drawn in.
  openFillingGroup();
  for (auto const& [operation, kinds] : leaves) {
    for (int const kind : kinds) {
      GRenderResults const result = context.drawRenderNode(command(GRenderNodeType(kind)));
      // The logging drawGeomNode returns the kind it was given, the others return 0. This shows
      // that drawRenderNode passes on the operation's result unchanged.
      EXPECT_EQ(result, operation == std::string("drawGeomNode") ? kind : 0) << kind;  // the operation's own
      std::string const log = context.log.take();
      // The first word of the log is the operation. What follows it differs from kind to kind and
      // is not compared here.
      EXPECT_EQ(log.substr(0, log.find_first_of(" \n")), operation) << kind;
    }
  }

  // The stack must be empty again, since the next loop expects it to hold exactly one command at a
  // time.
  geomContext.getGroups().popGFillingGroupRenderNode();

  int const numReferences = nodes.numReferences();
  struct {
    char const* operation;
    std::vector<int> kinds;
  } const brackets[] = {{"Group", {28, 29, 30, 32, 46, 52, 62}},
                        {"Element", {31}},
                        {"Viewport", {42}},
                        {"ViewportPass", {43}},
                        {"Canvas", {44}}};
  for (auto const& [operation, kinds] : brackets) {
    for (int const kind : kinds) {
      GRenderNodeType const type = GRenderNodeType(kind);
      // The log has the kind's name without the first four characters it has in the table.
      std::string const name = gfx::renderNodeKinds[type].name + 4, node = std::string("draw") + operation + "Node";
      EXPECT_EQ(context.drawRenderNode(command(type)), GRR_GoOn);
      // Sizes are in words. While the bracket is open, the stack holds this one command and
      // nothing else.
      EXPECT_EQ(geomContext.getGroups().size(), command(type).getSize());
      EXPECT_EQ(context.drawRenderNode(command(gfx::renderNodeKinds[type].partner)), GRR_GoOn);
      // the begin command comes again at the end
      EXPECT_EQ(context.log.take(), node + "Begin " + name + "\n" + node + "End " + name + "\n");
      // Kind 42 is the viewport. The kinds after it are to be drawn with the fixture's view again.
      if (kind == 42) context.setViewportInfo(GContextViewportInfo(nullptr, CRect(), &view));
    }
  }
  EXPECT_LE(nodes.numReferences(), numReferences + 2);  // the context keeps viewport and pass
}

TEST_F(ProtocolTest, SkippedCommandsOnlyCountTheirBrackets) {
  geomContext.pushNumEnds();
  geomContext.pushNumEnds();
  context.drawStorage(&all);
  // A complete stream has as many ends as begins, so it leaves the number as it was. The lone
  // group then makes it 3, its end makes it 2 again, and the matrix pair cancels itself out.
  EXPECT_EQ(geomContext.getNumEnds(), 2);
  EXPECT_EQ(draw(GGroupRenderNode(nullptr)), "");
  EXPECT_EQ(geomContext.getNumEnds(), 3);
  EXPECT_EQ(draw(GGroupEndRenderNode(), GMatrixGroupRenderNode(&nodes.trf, 1, false), GMatrixGroupEndRenderNode(false)),
            "");
  EXPECT_EQ(geomContext.getNumEnds(), 2);
  // One pop for each push, after which commands are drawn again.
  geomContext.popNumEnds();
  geomContext.popNumEnds();
}

TEST_F(ProtocolTest, RecordedCommandsDontReachTheOutput) {
  // A layer other than the usual 15, to show that closing the recording gives back the value it
  // found.
  context.setSiftLayerCode(2);
  geomContext.openSaveStorage(&context);
  context.drawStorage(&all);
  EXPECT_EQ(context.log.take(), "");
  // Recorded brackets are not opened in the context, so its own stack stays empty.
  EXPECT_EQ(geomContext.getGroups().size(), 0);
  Owner<GRenderNodeStorage> const recorded = geomContext.closeSaveStorage(&context);
  EXPECT_EQ(context.getSiftLayerCode(), 2);
  context.setSiftLayerCode(15);

  GRenderNodeStorage expected;
// The list in the .def file expands this once for each attribute, so expected holds the context's
// current value of each of them.
#define ATTRIBUTE(Name, name, cacheBit) expected.append(context.get##Name##Node());
#include "GraphUtil/Contexts/OutputOperations.def"
  // A recording starts from the attributes in force and then takes in every command, although
  // layer 2 was set. The sizes alone are compared, not the contents.
  EXPECT_EQ(recorded->size(), expected.size() + all.size());
}

TEST_F(ProtocolTest, HiddenBracketsAreClosedButEmpty) {
  double const point[3] = {0, 0, 0};
  GVisiRenderNode const visible(nullptr, point, SL_Detail);
  // The context is asked by drawVisiNode, inside the bracket that is already open.
  EXPECT_EQ(draw(visible, line(), GVisiEndRenderNode()),
            "drawGroupNodeBegin Visi\ndrawVisiNode Visi\ndrawGeomNode RawLine at 0 0 0\ndrawGroupNodeEnd Visi\n");
  context.isVisible = false;
  // The ends inside the hidden part must be matched with their own begins. The group and the inner
  // Visi open two levels, the next two ends close them, and only the last end closes the outer
  // bracket. The line after it is drawn again.
  EXPECT_EQ(draw(visible, line(), GGroupRenderNode(nullptr), line(), visible, GVisiEndRenderNode(),
                 GGroupEndRenderNode(), GVisiEndRenderNode(), line()),
            "drawGroupNodeBegin Visi\ndrawVisiNode Visi\ndrawGroupNodeEnd Visi\ndrawGeomNode RawLine at 0 0 0\n");
}

TEST_F(ProtocolTest, SilhouettesCanBeSwitchedOff) {
  DebugModes::GfxDontDrawSilhouettes.set(true);
  for (int const kind : {10, 11, 12, 18}) EXPECT_EQ(draw(command(GRenderNodeType(kind))), "") << kind;
  // The neighbouring kinds must not be affected by the switch.
  for (int const kind : {13, 14, 15, 19}) EXPECT_NE(draw(command(GRenderNodeType(kind))), "") << kind;
}

TEST_F(ProtocolTest, SmallAndHiddenFacesAreLeftOut) {
  geomContext.setTooSmall(true);
  for (int const kind : {16, 18, 19, 21}) EXPECT_EQ(draw(command(GRenderNodeType(kind))), "") << kind;
  for (int const kind : {17, 20, 22}) EXPECT_NE(draw(command(GRenderNodeType(kind))), "") << kind;
  // Switched off before the next flag is set, so that each one is seen to work alone. Kinds 18 and
  // 19 tell them apart: they are dropped when too small but drawn when turned away.
  geomContext.setTooSmall(false);
  geomContext.setBackOriented(true);
  for (int const kind : {16, 21}) EXPECT_EQ(draw(command(GRenderNodeType(kind))), "") << kind;
  for (int const kind : {18, 19}) EXPECT_NE(draw(command(GRenderNodeType(kind))), "") << kind;
}

TEST_F(ProtocolTest, BracketsTellTheContext) {
  context.setNumEnt(7);
  geomContext.setAlreadySorted(true);
  draw(GBRepRenderNode(nullptr, true, true));
  EXPECT_TRUE(geomContext.getForwEdgeDivision() && geomContext.getBackEdgeDivision() &&
              !geomContext.getAlreadySorted());
  // The begin keeps the number of entities it found, here the 7 set above.
  EXPECT_EQ(geomContext.getStoredNumEnt(), 7);
  draw(GBRepEndRenderNode());
  EXPECT_FALSE(geomContext.getForwEdgeDivision() || geomContext.getBackEdgeDivision());
  draw(GBRepRenderNode(nullptr, false, true));
  // The back edges are not divided when the first flag is off, even though the second one is on.
  EXPECT_FALSE(geomContext.getBackEdgeDivision());
  draw(GBRepEndRenderNode());

  draw(GFillingGroupRenderNode(nullptr, nullptr, nullptr, 1, 2, 3, true, true));
  EXPECT_TRUE(geomContext.getDoNotDrawFaceInterior() && geomContext.getDrawTransparent());
  EXPECT_FALSE(geomContext.getOverScaled() || geomContext.getOverScaledBackground());
  draw(GFillingGroupEndRenderNode());
  EXPECT_FALSE(geomContext.getDoNotDrawFaceInterior() || geomContext.getDrawTransparent());
  // The end must also take back the background colour, or later fillings would be drawn as if they
  // still lay on this one.
  EXPECT_EQ(geomContext.getBgColorDueToBgFilling(), gfx::noColor);

  draw(command(RNT_Viewport));
  // A viewport starts counting afresh; the number was set to 7 at the top.
  EXPECT_EQ(context.getNumEnt(), 0);
  draw(GViewportEndRenderNode());
}

TEST_F(ProtocolTest, AReplayCountsAllButDrawsItsLayers) {
  GRenderNodeStorage storage;
  for (GRenderNodeType const type : {RNT_Line, RNT_Polymesh, RNT_FaceEdge, RNT_FaceFilling, RNT_Color})
    storage.append(command(type));
  // Each operation writes one line, so the line breaks are the number of operations. Taking the
  // log empties it for the next case.
  auto const numDrawn = [&] {
    std::string const log = context.log.take();
    return std::count(log.begin(), log.end(), '\n');
  };
  struct {
    SiftLayer layer;
    int numDrawn;
  } const cases[] = {
      {SL_AllKinds, 5}, {SL_CurveLines, 2}, {SL_Meshes, 2}, {SL_FaceLines | SL_PatternLines, 3}, {SL_Detail, 0}};
  int count = 0;
  // Sets the colour first, because the filling group opened next takes the context's current one.
  draw(command(RNT_Color));
  openFillingGroup();
  for (auto const& [layer, expected] : cases) {
    context.drawStorage(&storage, layer);
    EXPECT_EQ(numDrawn(), expected);
    // The count rises by all five commands even when none is drawn: 5, 10, 15, 20, 25.
    EXPECT_EQ(context.getNumEnt(), count += 5);
    EXPECT_EQ(context.getSiftLayerCode(), 15);
  }
  geomContext.getGroups().popGFillingGroupRenderNode();
}

TEST_F(ProtocolTest, DamagedStreamsAreReported) {
  // Counts one report per line and takes them away, so each check sees just what came since the
  // last one.
  auto const numReports = [&] {
    std::string const log = host.takeReports();
    return std::count(log.begin(), log.end(), '\n');
  };
  // An end without its begin, or with another one open
  for (GRenderNodeType type = RNT_Curve; type < gfx::numRenderNodeTypes; type = GRenderNodeType(type + 1)) {
    if (gfx::renderNodeKinds[type].role != gfx::RenderNodeRole::End) continue;
    EXPECT_EQ(draw(command(type)), "");
    EXPECT_EQ(numReports(), 1) << type;
    // The end of a tag would fit the tag opened below, so it is tried without one only.
    if (type == RNT_TagEnd) continue;
    draw(command(RNT_Tag));
    EXPECT_EQ(draw(command(type)), "");
    EXPECT_EQ(numReports(), 1) << type;
    // The wrong end must have left the tag open, otherwise its own end would be reported instead
    // of drawn.
    EXPECT_EQ(draw(GTagEndRenderNode()), "drawGroupNodeEnd Tag\n");
  }

  // A recording with a word that is no command ends there
  GRenderNodeStorage storage;
  storage.append(line());
  storage.append(line());
  // The low eight bits are the kind and the six above them the size. In turn these are no kind,
  // size 0, a size of 63 that runs past the end, a kind beyond the last one, and all bits set.
  for (std::uint32_t const word : {0u, 57u, 57u | 63u << 8, 90u | 1u << 8, 0xFFFFFFFFu}) {
    // This index is the header of the second command, so the first line stays whole and is still
    // drawn.
    storage.getData()[line().getSize()] = int(word);
    context.drawStorage(&storage);
    EXPECT_EQ(context.log.take(), "drawGeomNode RawLine at 0 0 0\n");
    EXPECT_EQ(numReports(), 1);
  }
  // Both commands are of the same kind, so the first header mends the second and the storage ends
  // with whole commands.
  storage.getData()[line().getSize()] = storage.getData()[0];

  // Before any viewport there is no view to move
  LoggedContext unready;
  unready.drawRenderNode(GMatrixGroupRenderNode(&nodes.trf, 1, false));
  EXPECT_EQ(unready.log.take(), "");
  EXPECT_EQ(numReports(), 1);
}
