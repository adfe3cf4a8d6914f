/*
 * Checks how the traversal goes down a tree of groups, filters, references and tags, and what it
 * leaves out. Nodes are dropped by visible type, object type, view conditions, pass or kind, and
 * the rest is logged with brackets that show the nesting. Some tests replace the drawer's
 * traversal or its context to watch states that the log can't show. The last one measures that a
 * large element is walked without allocating memory.
 */
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GLink.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GNodes/Tree/GGTag.h"
#include "GNodes/Tree/GLinkFilter.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/Allocations.h"
#include "tests/support/NodeInfos.h"

TEST_F(TraversalTest, GroupsBracketWhatTheyHold) {
  GElement element;
  // A filter adds no brackets of its own: the filled one shows just its group, and the empty one
  // nothing. A group keeps its brackets even without content, and null children are passed over.
  GLinkFilter* const filled = new GLinkFilter;
  filled->attachSubNode(fill(new GGroup, {line()}));
  fill(&element, {nullptr, fill(new GGroup, {line(), nullptr, fill(new GGroup, {})}),
                  fill(new GLink(ElementId(), ElementId(), ElementId()), {line()}), new GLinkFilter, filled});
  EXPECT_EQ(draw(element), "Group{ Line Group{ } } Link{ Line } Group{ Line } ");
}

TEST_F(TraversalTest, FiltersAskTheView) {
  GFilter filter;
  fill(&filter, {line()});
  filter.addCondition(GCT_ViewType, GC_Equal, VT_Plan);
  EXPECT_EQ(draw(filter), "Line ");  // nothing is known about the view
  drawer.acquireGFilterTestData(Owner<GFilterTestData>(
      new GFilterTestData(VT_Plan, nullptr, nullptr, false, ViewDetailLevel::Fine, nullptr, nullptr)));
  EXPECT_EQ(draw(filter), "Line ");
  // Removes the condition for plans first, so that the result rests on the one for elevations
  // alone. The view is a plan, so it fails.
  filter.nukeConditions();
  filter.addCondition(GCT_ViewType, GC_Equal, VT_Elevation);
  EXPECT_EQ(draw(filter), "");
}

TEST_F(TraversalTest, VisibleTypesLeaveNodesOut) {
  GGroup group;
  fill(&group, {line(), line()});
  GNode& first = *group.getSubNode(0);
  auto const linesWith = [&](VisibleType type) {
    first.setVisibleType(type);
    std::string const drawn = draw(group);
    // Each "Line" has one capital L and "Group" has none, so counting the letter counts the lines.
    return std::count(drawn.begin(), drawn.end(), 'L');
  };
  EXPECT_EQ(linesWith(VisType_Never), 1);
  EXPECT_EQ(linesWith(VisType_Secret), 1);
  drawer.setShowSecretNodes(true);
  EXPECT_EQ(linesWith(VisType_Secret), 2);
  first.setVisibleType(VisType_Never);
  EXPECT_EQ(draw(first), "");  // nor when it is asked for directly
}

// Controls have colours of their own, unless they stand for plain graphics.
TEST_F(TraversalTest, Controls) {
  struct ControlSeeker : LineTraversal {
    // Notes the state of the drawer at the moment the line is drawn, since it's put back
    // afterwards and could not be seen from outside.
    void drawGLine(GLine const& line) override { seen += getDrawer().getIgnoreControls() ? "plain " : "control "; }
    std::string seen;
  };
  RefPtr<ControlSeeker> const seeker(new ControlSeeker);
  drawer.setTraversal(seeker.get());
  GGroup group;
  // One control of each type, in this order, so the three words in seen can be matched to them.
  // Showing secret nodes swaps the last two: ControlPlain then counts as a control, and
  // ControlSecret stands for plain graphics.
  for (VisibleType type : {VisType_Ordinary, VisType_ControlPlain, VisType_ControlSecret}) {
    GLine* const control = line();
    control->setControlCommand(7, false);
    control->setVisibleType(type);
    group.attachSubNodes(Arr<GNode*>{control});
  }
  drawer.getTraversal()->directTraverse(group);
  // Empties the text in the same step, so that the next walk starts afresh.
  EXPECT_EQ(std::exchange(seeker->seen, ""), "control plain control ");
  EXPECT_FALSE(drawer.getIgnoreControls());
  drawer.setShowSecretNodes(true);
  drawer.getTraversal()->directTraverse(group);
  EXPECT_EQ(std::exchange(seeker->seen, ""), "control control plain ");
  drawer.setSuppressControls(true);
  drawer.getTraversal()->directTraverse(group);
  // Suppressed controls are not even visited, whatever their type.
  EXPECT_EQ(seeker->seen, "");
  drawer.setTraversal(nullptr);
}

TEST_F(TraversalTest, ObjectTypesOfElementGraphics) {
  GRep rep;
  fill(&rep, {line()});
  rep.setObjectType(ObjType_Model);
  EXPECT_EQ(draw(rep), "");  // the drawer begins with drafting objects
  // The graphics pass if the drawer accepts any type or exactly theirs.
  drawer.setObjectType(ObjType_Any);
  EXPECT_EQ(draw(rep), "Line ");
  drawer.setObjectType(ObjType_Model);
  EXPECT_EQ(draw(rep), "Line ");
}

TEST_F(TraversalTest, ComponentsOnlyLightUp) {
  GRep component;
  fill(&component, {line()});
  TestInstInfo const info(&component);
  GComponentRef const reference(&info);
  // A reference adds nothing to a normal drawing. Its component is walked only while picks are
  // drawn.
  EXPECT_EQ(draw(reference), "");
  drawer.setDrawPicks(true, HiliteType_Prehilite);
  EXPECT_EQ(draw(reference), "Line ");
}

TEST_F(TraversalTest, Tags) {
  GElement element;
  GGTag* const tag = fill(new GGTag, {line()});
  fill(&element, {tag});
  // Sets API and passes together for each check, with all kinds allowed, so that an empty result
  // comes from the pass and not from the kind.
  auto const drawWith = [&](GraphicsAPIType api, int passes) {
    context.api = api;
    drawer.setSiftLayer(SL_AllKinds | SiftLayer(passes));
    return draw(element);
  };
  drawer.setDisplayStyle(DisplayStyle::HLR);
  EXPECT_EQ(drawWith(API_Gdi, SL_ModelDefault), "");  // only in passes for annotations
  EXPECT_EQ(drawWith(API_Gdi, 0x40), "Tag{ Line } ");
  // With a depth buffer a visibility test is put around the tag. The number in the bracket depends
  // on API and pass, while the content stays the same.
  EXPECT_EQ(drawWith(API_ZBuffer, 0x40), "Visi 10{ Tag{ Line } } ");
  EXPECT_EQ(drawWith(API_Vhlr, 0x800), "Visi 264{ Tag{ Line } } ");
  EXPECT_EQ(drawWith(API_Vhlr, 0x1000), "Visi 40{ Tag{ Line } } ");

  GGTag* const inner = fill(new GGTag, {line()});
  fill(tag, {inner});
  EXPECT_EQ(drawWith(API_ZBuffer, 0x40), "Visi 10{ Tag{ Line Tag{ Line } } } ");  // one test for both
  // Taken off again, as the checks below expect a single tag.
  EXPECT_TRUE(tag->detachSubNode(inner));

  // From here on one condition of the test is taken away at a time and then restored: draw order,
  // the model test point and the display style. Each removes the bracket for API_ZBuffer. With
  // draw order API_Vhlr still keeps it.
  drawer.setUseDrawOrder(true);
  EXPECT_EQ(drawWith(API_ZBuffer, 0x40), "Tag{ Line } ");
  EXPECT_EQ(drawWith(API_Vhlr, 0x40), "Visi 10{ Tag{ Line } } ");
  drawer.setUseDrawOrder(false);
  tag->setUseModelTestPoint(false);
  EXPECT_EQ(drawWith(API_ZBuffer, 0x40), "Tag{ Line } ");
  tag->setUseModelTestPoint(true);
  drawer.setDisplayStyle(DisplayStyle::Wireframe);
  EXPECT_EQ(drawWith(API_ZBuffer, 0x40), "Tag{ Line } ");
  drawer.setDisplayStyle(DisplayStyle::HLR);

  // The draws with a visibility test must not leave depth test or depth mask switched off for what
  // follows.
  EXPECT_TRUE(drawer.zBufferAttrNode()->getEnableDepthTest() && drawer.zBufferAttrNode()->getEnableDepthMask());
  drawer.setIsInDetailGRep(true);
  // Within a detail the tag comes in the default pass, and then as plain lines without its own
  // brackets.
  EXPECT_EQ(drawWith(API_ZBuffer, SL_ModelDefault), "Line ");
  drawer.setIsInDetailGRep(false);
  drawer.setSiftLayer(SL_ModelAnnotation | SL_Meshes);
  EXPECT_EQ(draw(element), "");  // tags are lines

  TestView distant(12, {0, 0, 1}, {0, 1, 0}, 10);
  drawer.swapGView(&distant);
  EXPECT_EQ(drawWith(API_Gdi, 0x40), enableEditingInPerspective() ? "Tag{ Line } " : "");
}

// An application's traversal may also be used on its own, by traverse: each drawer still follows from the one before.
TEST_F(TraversalTest, NestingWithoutTheDrawKnowing) {
  // Static because the member functions of a local class can't use the ordinary variables of the
  // function around it.
  static GNode const* above = nullptr;
  struct ParentTraversal : GVisitorOf<ParentTraversal, GTraversalBase> {
    ParentTraversal() = default;
    ParentTraversal(GTraversalBase const& parent, GNode const& node) : GVisitorOf(parent, node) {}
    void drawGFace(GFace const&) override {}
    void drawGFilling(GFilling const&) override {}
    void drawGLine(GLine const& line) override { above = getDrawer().getCrNode(); }
  } traversal;
  GGroup outer;
  GGroup* const inner = fill(new GGroup, {line()});
  fill(&outer, {inner});
  drawer.setTraversal(nullptr);
  traversal.setDrawer(&drawer);
  traversal.traverse(outer);
  // The node above the line is the inner group and not the outer one, so the drawers were nested
  // step by step down the tree.
  EXPECT_EQ(above, inner);
  EXPECT_EQ(&traversal.getDrawer(), &drawer);
}

TEST_F(TraversalTest, LargeElementsAreWalkedWithoutAllocation) {
  GElement element;
  for (int i = 0; i < 1000; ++i) {
    GGroup* const group = new GGroup;
    for (int j = 0; j < 99; ++j) group->attachSubNode(line(j), -1);
    element.attachSubNode(group, -1);
  }
  // Counts lines where the context of the other tests would write text, as growing a text would
  // itself allocate.
  struct Sink : PlainContext {
    using PlainContext::PlainContext;
    GRenderResults drawRenderNode(GRenderNode const& node) override {
      // The comma adds to the count first and then returns GRR_GoOn, so the walk goes on after
      // each node.
      return numLines += node.getType() == RNT_Line, GRR_GoOn;
    }
    int numLines = 0;
  } sink(&view);
  drawer.setContext(&sink);
  GTraversal const& traversal = *drawer.getTraversal();
  // A first walk lets anything that is set up once allocate its memory before the measurement. The
  // sink counts this walk too, hence the factor 2 below, while the traversal's counters are
  // cleared after it.
  traversal.directTraverse(element);
  GTraversal::clearNumVisitedGNodes();
  GTraversal::clearNumDrawnGNodes();
  GTraversal::clearNumGReps();
  EXPECT_EQ(gfx::countAllocations([&] { traversal.directTraverse(element); }), 0u);
  EXPECT_EQ(sink.numLines, 2 * 99000);
  // One element, 1000 groups and 99 lines in each group: 1 + 1000 + 99000 = 100001 nodes. Only the
  // 99000 lines count as drawn.
  EXPECT_EQ(GTraversal::getNumVisitedGNodes(), 100001);
  EXPECT_EQ(GTraversal::getNumDrawnGNodes(), 99000);
  EXPECT_EQ(GTraversal::getNumGReps(), 1);
}
