/*
 * Checks how a drawer narrows the picks while it goes down a tree of nodes. A pick is a path of
 * tags that starts with an element; a drawer made from its parent and a node keeps the paths that
 * go on through that node. Where a path ends, the node is picked exactly, and what lies below it
 * belongs to the picked subset. From this follow which nodes are skipped, which are highlighted
 * and what the filters are told. The later tests take the same paths into linked documents,
 * retouched lines and hidden analysis results, and look at a drawer that does not keep them.
 */
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Tree/GGroup.h"
#include "GraphUtil/Picking/RetouchTable.h"
#include "GraphUtil/Views/HiddenAVFPickTable.h"
#include "tests/GraphUtil/Drawer/DrawerTest.h"
#include "tests/support/Allocations.h"

namespace {

// A pick of an element, then tags of nodes
Pick pickOf(std::initializer_list<int> tags) {
  Pick pick;
  for (int tag : tags) pick.pushTag(tag);
  return pick;
}

// The base for all tests here: picks are followed and nodes off their paths are skipped, unless a
// test says otherwise. The rep carries the element's tag, so a drawer made from the fixture's
// drawer and the rep has used up the first tag of a path.
class DrawerPicksTest : public DrawerTest {
protected:
  static constexpr int element = 50;
  DrawerPicksTest() {
    drawer.setKeepPicksInfo(true);
    drawer.setDrawNonPicks(false);
    drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
    rep.setTag(element);
  }
  // The fixture owns the picks and the drawer gets bare pointers, so the picks have to live as
  // long as the drawer may look at them. A second call frees the earlier ones, and drawers made
  // before it must not be used again.
  void setPicks(std::initializer_list<std::initializer_list<int>> paths) {
    picks.clear();
    for (auto const& path : paths) picks.append(Owner<Pick>(new Pick(pickOf(path))));
    Arr<Pick*> pointers;
    for (Owner<Pick> const& pick : picks) pointers.append(pick.get());
    drawer.setPicks(pointers);
  }
  // Tag -1 makes a group without a tag.
  static Owner<GGroup> makeGroup(int tag) {
    Owner<GGroup> group(new GGroup);
    group->setTag(tag);
    return group;
  }
  GRep rep;
  OwnerArr<Pick> picks;
};

TEST_F(DrawerPicksTest, EachNodeSeesThePicksThroughIt) {
  // Three of the four paths start at element 50. Their next tags are 4, 1 and 1, while 2 and 3
  // come one step later; the path of element 51 drops out at once.
  setPicks({{element, 4}, {element, 1, 3}, {element + 1}, {element, 1, 2}});
  Drawer const atElement(drawer, &rep);
  EXPECT_FALSE(atElement.skipGNodeByPick());
  EXPECT_TRUE(atElement.isTagNextInPickPath(1) && atElement.isTagNextInPickPath(4) &&
              !atElement.isTagNextInPickPath(2));
  Owner<GGroup> const group = makeGroup(1), stranger = makeGroup(7), four = makeGroup(4);
  Owner<GLine> const line = makeLine(VisType_Ordinary, 3), part = makeLine(VisType_Ordinary, 99);
  EXPECT_TRUE(!atElement.skipSubNode(*group) && atElement.skipSubNode(*stranger));
  {
    Drawer const atGroup(atElement, group.get());
    // Tag 1 is used up, so the paths through this group go on with 3 and 2. The path with tag 4
    // went past it.
    EXPECT_TRUE(atGroup.isTagNextInPickPath(2) && atGroup.isTagNextInPickPath(3) && !atGroup.isTagNextInPickPath(4));
    // No path ends here, so the group is not picked itself, yet it must not be skipped, or the
    // picked lines below it would be lost.
    EXPECT_TRUE(!atGroup.getInPickedSubset() && !atGroup.skipGNodeByPick());
    Drawer const atLine(atGroup, line.get());
    EXPECT_TRUE(atLine.getInPickedSubset() && atLine.getInExactPickedSubset() && atLine.getThickenSelection());
    // Tag 99 is in no path. The part counts as picked because its parent is, but not exactly.
    Drawer const below(atLine, part.get());
    EXPECT_TRUE(below.getInPickedSubset() && !below.getInExactPickedSubset() && !below.skipGNodeByPick());
  }
  // The drawers of the block have added tags 1, 3 and 99 to the path. Once they are gone, the
  // element's drawer must see its own path again.
  EXPECT_TRUE(atElement.getCurrentPick().equalTo(pickOf({element})));
  EXPECT_TRUE(Drawer(atElement, stranger.get()).skipGNodeByPick());
  EXPECT_TRUE(Drawer(atElement, four.get()).getInExactPickedSubset());
  // Going down into a node must not touch the heap at all.
  EXPECT_EQ(gfx::countAllocations([&] { Drawer const again(atElement, group.get()); }), 0u);
}

TEST_F(DrawerPicksTest, NodesWithoutATagArePassedOver) {
  setPicks({{element, 1}});
  Drawer const atElement(drawer, &rep);
  GInstance const instance(nullptr);
  Owner<GGroup> const plain = makeGroup(-1), picked = makeGroup(1);
  Owner<GLine> const line = makeLine();
  // An instance or a group without a tag may still hold picked nodes, so it has to be entered. A
  // line has nothing below it and can be skipped at once.
  EXPECT_TRUE(!atElement.skipSubNode(instance) && !atElement.skipSubNode(*plain) && atElement.skipSubNode(*line));
  Drawer const atGroup(atElement, plain.get());
  // A node without a tag uses up no step of the path: 1 is still the next tag.
  EXPECT_TRUE(atGroup.isTagNextInPickPath(1) && !atGroup.getInExactPickedSubset());
  Drawer const atPicked(atGroup, picked.get());
  Drawer const inside(atPicked, line.get());
  EXPECT_TRUE(inside.getInPickedSubset() && !inside.getInExactPickedSubset() && !atPicked.skipSubNode(*line));
}

TEST_F(DrawerPicksTest, ANodeMayBePickedByOtherTags) {
  setPicks({{element, 8}});
  Drawer const atElement(drawer, &rep);
  Owner<GGroup> const group = makeGroup(5), untagged = makeGroup(-1);
  // The tags that the node answers to besides its own, of which -1 is none. The count is passed
  // along with them.
  int const tags[] = {-1, 7, 8};
  {
    Drawer const node(atElement, group.get(), 3, tags);
    // The path ends with 8, which is the third tag, but the current pick names the group by its
    // own tag, 5.
    EXPECT_TRUE(node.getInExactPickedSubset() && node.getCurrentPick().equalTo(pickOf({element, 5})));
  }
  {
    Drawer const node(atElement, untagged.get(), 3, tags);
    // Without a tag of its own the group is named by the first real one in the list. That is 7,
    // although 8 is the tag that matched.
    EXPECT_TRUE(node.getInExactPickedSubset() && node.getCurrentPick().equalTo(pickOf({element, 7})));
  }
  EXPECT_FALSE(Drawer(atElement, group.get()).getInPickedSubset());
  // not asked: the picks stay the parent's
  EXPECT_TRUE(Drawer(atElement, group.get(), -1, nullptr).isTagNextInPickPath(8));
  EXPECT_TRUE(atElement.getCurrentPick().equalTo(pickOf({element})));
}

TEST_F(DrawerPicksTest, PartsThatAreNoNodesArePickedByTagsToo) {
  setPicks({{element, 1}, {element, 2}});
  // Puts a part with tag 5 behind the end of the first path, so that path no longer ends at group
  // 1. The drawer points to this same pick, so the change has to come before a drawer goes down.
  picks[0]->setLinear(5, nullptr);
  Owner<GGroup> const group = makeGroup(1), other = makeGroup(2);
  Drawer const atElement(drawer, &rep);
  Arr<int> tags;
  {
    Drawer const atGroup(atElement, group.get());
    // What is left of the path names a part of the node and no node below it. The tags of such
    // parts are handed out for the caller to compare.
    EXPECT_TRUE(atGroup.getTagArr(&tags) && atGroup.isTagNextInPickPath(5) && !atGroup.getInExactPickedSubset());
    EXPECT_EQ(tags, Arr<int>{5});
  }
  // The second path ends at the group itself, so there are no parts to ask for.
  EXPECT_FALSE(Drawer(atElement, other.get()).getTagArr(&tags));
}

TEST_F(DrawerPicksTest, PickedNodesAreHighlighted) {
  setPicks({{element, 1}});
  Owner<GGroup> const group = makeGroup(1);
  drawer.acquireGFilterTestData(Owner<GFilterTestData>(new GFilterTestData));
  struct {
    HiliteType type;
    bool isRubberBand;
    HiliteCode code;
  } const cases[] = {{HiliteType_Hilite, false, HiliteCode_Hilite},
                     {HiliteType_Prehilite, true, HiliteCode_Prehilite},
                     {HiliteType_Prehilite, false, HiliteCode_None}};
  for (auto const& [type, isRubberBand, code] : cases) {
    drawer.setDrawPicks(true, type);
    drawer.setRbDraw(isRubberBand);
    // Made anew in each round, after the settings, so that it starts from them.
    Drawer const atElement(drawer, &rep);
    EXPECT_EQ(atElement.getHiliteCode(), HiliteCode_None);
    EXPECT_EQ(Drawer(atElement, group.get()).getHiliteCode(), code);
  }

  // Filters below a node ask about that node, not about the one that was drawn before.
  drawer.setDrawPicks(true, HiliteType_Hilite);
  Drawer const atElement(drawer, &rep);
  Owner<GGroup> const other = makeGroup(2);
  // The picked group comes before and after the other one. A value kept from the node before would
  // give the wrong code in the second or the third step.
  for (auto const& [node, code] :
       {std::pair(group.get(), HiliteCode_Hilite), {other.get(), HiliteCode_None}, {group.get(), HiliteCode_Hilite}})
    EXPECT_EQ(Drawer(atElement, node).getGFilterTestData()->getValue(GCT_HiliteCode), code);
  // With the drawers below it gone, the element gets its own answer back.
  EXPECT_EQ(atElement.getGFilterTestData()->getValue(GCT_HiliteCode), HiliteCode_None);
}

TEST_F(DrawerPicksTest, VisibleTypesDependOnPicks) {
  // Which nodes are drawn: while nothing is picked, inside a pick, just the picked one
  struct {
    VisibleType type;
    bool free, inside, exact;
  } const cases[] = {{VisType_Ordinary, true, true, true},
                     {VisType_PickedOrRetouched, false, true, true},
                     {VisType_PickedExactly, false, false, true},
                     {VisType_PrehilitedExactly, false, false, true},
                     {VisType_HiliteCleaned, false, true, true}};
  setPicks({{element, 1}});
  // Otherwise the nodes outside the pick would be skipped whatever their type, and the first
  // column would show nothing.
  drawer.setDrawNonPicks(true);
  drawer.setDrawPicks(true, HiliteType_Prehilite);
  Drawer const atElement(drawer, &rep);
  Owner<GGroup> const group = makeGroup(1), other = makeGroup(2);
  for (auto const& [type, free, inside, exact] : cases) {
    Owner<GLine> const line = makeLine(type), picked = makeLine(type, 1);
    {
      // The three parts below fill the three columns: a line under group 2, which is not picked, a
      // line under the picked group 1, and a line that has tag 1 itself.
      Drawer const parent(atElement, other.get());
      EXPECT_EQ(Drawer(parent, line.get()).skipGNodeByPick(), !free) << type;
    }
    {
      Drawer const parent(atElement, group.get());
      EXPECT_EQ(Drawer(parent, line.get()).skipGNodeByPick(), !inside) << type;
    }
    EXPECT_EQ(Drawer(atElement, picked.get()).skipGNodeByPick(), !exact) << type;
  }
  Owner<GLine> const secret = makeLine(VisType_Secret), never = makeLine(VisType_Never);
  EXPECT_TRUE(atElement.skipSubNode(*secret) && atElement.skipSubNode(*never));
  drawer.setShowSecretNodes(true);
  // Asks the fixture's drawer, on which the setting was just made, and not the one made from it
  // earlier. The setting reveals secret nodes, but nodes that are never visible stay skipped.
  EXPECT_TRUE(!drawer.skipSubNode(*secret) && drawer.skipSubNode(*never));

  drawer.setKeepPicksInfo(false);  // annotation layers draw what tags hold
  Owner<GLine> const line = makeLine();
  drawer.setSiftLayer(SL_ModelAnnotation);
  EXPECT_TRUE(Drawer(drawer, line.get()).skipGNodeByPick());
  drawer.setDrawModelElementInAnnotationPass(true);
  EXPECT_FALSE(Drawer(drawer, line.get()).skipGNodeByPick());
}

TEST_F(DrawerPicksTest, HiddenAnalysisResultsStayHidden) {
  struct Provider : GDrawProvider {
    using GDrawProvider::GDrawProvider;
    bool usesHiddenAVFPicks(DBView const*) const override { return true; }
  };
  HiddenAVFPickTable table;
  EXPECT_TRUE(table.empty() && !table.isPickHidden(pickOf({element})));
  crs::Set<Pick> hidden;
  hidden.insert(pickOf({element, 1}));
  crs::Set<ElementId> whole;
  whole.insert(ElementId(9));
  table.setPicks(hidden, whole);
  EXPECT_TRUE(table.isPickHidden(pickOf({element, 1})) && !table.isPickHidden(pickOf({element, 2})) &&
              table.elementHasHiddenPick(ElementId(element)));
  // Element 9 is hidden as a whole, so a pick of a part, such as 9 then 4, is hidden with it.
  // Element 8 is in neither set.
  EXPECT_TRUE(table.isPickHidden(pickOf({9, 4})) && !table.elementHasHiddenPick(ElementId(8)));

  Owner<GLine> const line = makeLine(VisType_Ordinary, 1), other = makeLine(VisType_Ordinary, 2);
  // There are no picks in this test. Nodes off the paths have to be drawn, so that a skipped line
  // can be put down to the hidden picks.
  drawer.setDrawNonPicks(true);
  drawer.setHiddenAVFPickTable(&table);
  drawer.setGRepHasHiddenAVFPick(true);
  Drawer const atElement(drawer, &rep);
  EXPECT_FALSE(Drawer(atElement, line.get()).skipGNodeByPick());  // no provider says that the view hides them
  drawer.setDrawProvider(new Provider(someView));
  EXPECT_TRUE(Drawer(atElement, line.get()).skipGNodeByPick());
  EXPECT_FALSE(Drawer(atElement, other.get()).skipGNodeByPick());
}

TEST_F(DrawerPicksTest, PicksGoOnInALinkedDocument) {
  Pick inLink = pickOf({element});
  inLink.setKvoLink(ElementId(3));
  Pick const link = inLink;
  // Three picks go through the link: node 1 of wall 7 in the linked document, door 8 there, and
  // the link itself, which is element 50 of the host.
  Pick wall = pickOf({7, 1});
  wall.makeForeign(link);
  Pick door = pickOf({8});
  door.makeForeign(link);
  Pick whole(ElementId{element});
  drawer.setPicks({&wall, &door, &whole});
  rep.setTag(element);
  // Has to outlive the drawer that goes into the link, as the picks made for the linked document
  // are kept here.
  OwnerArr<Pick> holder;
  {
    Drawer atLink(drawer, &rep);
    EXPECT_FALSE(atLink.skipGNodeByPick());
    atLink.descendIntoOtherDocument(holder);
    EXPECT_TRUE(atLink.getHasDescendedIntoOtherDocument() && !drawer.getHasDescendedIntoOtherDocument());
    // The wall and the door go on inside the link. The third pick ends at the link and has no path
    // left to follow there.
    ASSERT_EQ(holder.size(), 2);
    EXPECT_TRUE(atLink.getInPickedSubset()) << "the whole link is picked";
    GRep linkedWall;
    linkedWall.setTag(7);
    Drawer const atWall(atLink, &linkedWall);
    EXPECT_TRUE(atWall.isTagNextInPickPath(1) && !atWall.skipGNodeByPick());
    // The path starts again in the linked document: it names wall 7 and no longer the link.
    EXPECT_TRUE(atWall.getCurrentPick().equalTo(pickOf({7})));
  }
  // Going into the link has changed neither the path nor the picks of the outer drawer.
  EXPECT_TRUE(drawer.getCurrentPick().empty());
  EXPECT_EQ(drawer.getPicks().size(), 3);
}

// The same ids are other elements there.
TEST_F(DrawerPicksTest, RetouchedLinesInALinkedDocumentAreThoseOfTheLink) {
  ElementId const style(50);
  RetouchTable table(ElementId(51), ElementId(52));
  Pick inLink = pickOf({element}), wall = pickOf({7, 1});
  inLink.setKvoLink(ElementId(3));
  wall.makeForeign(inLink);
  // One key lies in the link, element 7 with node 1; the other is element 8 of the host. Inside
  // the link, 8 is a different element and must not take the host's style.
  table.setGStyleId(RetouchTableKey(wall), style);
  table.setGStyleId(RetouchTableKey(pickOf({8})), style);
  drawer.setRetouchTable(&table);
  rep.setTag(element);
  drawer.resetForNewGRep(&rep, nullptr);
  Drawer atLink(drawer, &rep);
  OwnerArr<Pick> holder;
  atLink.descendIntoOtherDocument(holder);
  GRep linked;
  for (int const id : {7, 8}) {
    linked.setTag(id);
    // Has to be called for each element before its nodes are drawn, as it finds out whether that
    // element is retouched.
    atLink.resetForNewGRep(&linked, nullptr);
    EXPECT_EQ(atLink.getCurrentGRepIsRetouched(), id == 7);
    Owner<GLine> const line = makeLine(VisType_Ordinary, 1);
    Drawer const atWall(atLink, &linked), atLine(atWall, line.get());
    EXPECT_EQ(atLine.getGStyleIdAndRetouchTableRec(nullptr, 0), id == 7 ? style : ElementId());
  }
  EXPECT_EQ(drawer.getRetouchTable(), &table);
}

// While elements are drawn in the colours of their numbers, nobody follows the picks; yet they are there.
TEST_F(DrawerPicksTest, CopiesOfTheStateHaveThePicksToo) {
  setPicks({{element, 1}, {element, 2}});
  // The picks are set first and the following is turned off afterwards, so they exist but have not
  // been traced.
  drawer.setKeepPicksInfo(false);
  Drawer const copy(&drawer, false);
  Drawer link(drawer, &rep);
  OwnerArr<Pick> holder;
  link.descendIntoOtherDocument(holder);
  Arr<int> tags;
  EXPECT_FALSE(copy.getTagArr(&tags) || link.getTagArr(&tags));
  link.resetForNewGRep(&rep, nullptr);
  // Both picks belong to the host, so nothing was moved to the holder. The rep has the number of
  // the picked element, but inside the link this does not make it picked.
  EXPECT_TRUE(link.getKeepPicksInfo() && !Drawer(link, &rep).getInPickedSubset() && holder.empty());
}

TEST_F(DrawerPicksTest, NobodyMayAskForThePathThatIsNotKept) {
  drawer.setKeepPicksInfo(false);
  EXPECT_TRUE(drawer.getCurrentPick().empty());
  EXPECT_NE(host.takeReports().find("Invalid call of Drawer::getCurrentPick()."), std::string::npos);
  Arr<int> tags{1, 2};
  // The tags passed in are cleared even on failure, so a caller cannot take old ones for an
  // answer.
  EXPECT_TRUE(!drawer.getTagArr(&tags) && tags.empty());
  EXPECT_TRUE(drawer.shouldDrawElement(&rep));
  // Each setting builds on those before. With picks alone wanted, an element is refused until
  // drawing picks is turned on; a pass for depth then refuses it again once it is half
  // transparent.
  drawer.setDrawJustPicks(true);
  EXPECT_FALSE(drawer.shouldDrawElement(&rep));
  drawer.setDrawPicks(true);
  EXPECT_TRUE(drawer.shouldDrawElement(&rep));
  drawer.setDrawingAlgorithm(DA_DepthOnly);
  drawer.setExtTransp(0.5f);
  EXPECT_FALSE(drawer.shouldDrawElement(&rep));
  EXPECT_TRUE(Drawer(drawer, &rep).shouldDrawElement(&rep));  // inside an element nothing else is asked
}

}
