/*
 * Checks that Pick::upgrade finds a path of plain tags again in an element built by hand, and adds
 * the kind of the node at its end, such as LINE, FACE or INST. A path that leads nowhere must give
 * false. The second test gives nodes at several depths the same tag, then checks that upgrade and
 * findPickInGRep agree on which one a pick means.
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Placement/GInstance.h"
#include "GraphUtil/Traversal/PickFinder.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/GraphUtil/Picking/Picks.h"
#include "tests/support/NodeInfos.h"

// Element 5: group 10 with line 20 in an untagged group, and an instance (11) of symbol 40 with line 3; then two faces,
// 30 and 31, that share edge 25.
class PickUpgradeTest : public HostTest {
protected:
  PickUpgradeTest() {
    element.setTag(5);
    symbol.setTag(40);
    GGroup* const group = add(element, 10, new GGroup);
    add(*add(*group, -1, new GGroup), 20, new GLine);
    add(symbol, 3, new GLine);
    TestInstInfo const info(&symbol);
    add(*group, 11, new GInstance(&info));
    attach(element, &body);
    body.face(0).setTag(30);
    body.face(1).setTag(31);
    body.edge.setTag(25);
  }
  template<class Node> static Node* add(GGroup& group, int tag, Node* node) {
    node->setTag(tag);
    attach(group, node);
    return node;
  }
  // "" when it can't be upgraded, and is as before
  std::string upgraded(Pick pick) const {
    Pick const before = pick;
    if (pick.upgrade(&element)) return pick.toString().toUtf8();
    EXPECT_EQ(pick.toString(), before.toString());
    return "";
  }
  GElement element, symbol;
  TwoFaces& body = *new TwoFaces;
};

TEST_F(PickUpgradeTest, FindsTheWayAgain) {
  // unmarked is copied before the loop below marks instance, so it stays the plain path 5-10-11
  // and upgrade has to add INST by itself.
  Pick instance = pickOf({5, 10, 11}), part = pickOf({5, 10, 20}), inHost = pickOf({4, 1}), unmarked = instance;
  // The 3 is held as a linear part here, while another case pushes it as a tag; both must become
  // 5-10-20-LINE-3.
  part.setLinear(3, nullptr);
  for (Pick* pick : {&instance, &inHost}) pick->setInstance();
  instance.pushTag(40);
  instance.pushTag(3);
  // Element 5 stands inside instance 4-1. Upgrading against element 5 must leave that outer level
  // alone and complete the inner one.
  for (int const tag : {5, 10, 20}) inHost.pushTag(tag);
  struct {
    Pick old;
    char const* upgraded;
  } const cases[] = {
      {pickOf({5}), "5"},
      {pickOf({5, 10}), "5-10"},
      {pickOf({5, 10, 20}), "5-10-20-LINE"},
      {pickOf({5, 10, 20, 3}), "5-10-20-LINE-3"},  // the part was a tag
      {part, "5-10-20-LINE-3"},
      {pickOf({5, 10, 21}), ""},
      {pickOf({5, 10, 20, 3, 4}), ""},
      {pickOf({5, 10, -7}), "5-10--7"},  // names no node
      {pickOf({5, 30}), "5-30-FACE"},
      {pickOf({5, 30, 4}), "5-30-FACE-4"},
      {pickOf({5, 25}), "5-25-LINE"},  // the edge stands where its face would
      {unmarked, "5-10-11-INST"},
      {instance, "5-10-11-INST=40-3-LINE"},
      {inHost, "4-1-INST=5-10-20-LINE"},
      {pickOf({6, 10, 20}), ""},
      {Pick(), ""},
  };
  for (auto const& c : cases) EXPECT_EQ(upgraded(c.old), c.upgraded) << c.old.toString().toUtf8();
  EXPECT_FALSE(Pick(ElementId(5)).upgrade(nullptr));
}

// What stands in a symbol may have the same tags as the element that places it.
TEST_F(PickUpgradeTest, TagsCountAsWhenAPickIsBuilt) {
  GElement host;
  host.setTag(7);
  TestInstInfo const info(&symbol);
  add(host, -1, new GInstance(&info));
  add(host, 3, new GLine);
  GLine* const placed = new GLine;
  placed->setTag(3);
  add(host, 4, new GScreenPlacer)->acquireGNode(placed);
  ObsoleteGElementAttaching const allowed;
  add(*add(host, 9, new GElement), 3, new GLine);
  Pick inSymbol = pickOf({7});
  inSymbol.setInstance();
  for (int const tag : {40, 3}) inSymbol.pushTag(tag);
  for (Pick const& pick : {pickOf({7, 3}), pickOf({7, 4, 3}), pickOf({7, 9, 3}), inSymbol}) {
    Pick upgraded = pick;
    // equalTo has to hold although the first test shows that upgrade adds the node's kind to the
    // text of a pick.
    EXPECT_TRUE(upgraded.upgrade(&host) && upgraded.equalTo(pick)) << pick.toString().toUtf8();
    Arr<GNode const*> path;
    EXPECT_TRUE(findPickInGRep(host, pick, path) && path.back()->getTag() == 3) << pick.toString().toUtf8();
    // path[1] is the node directly below the host. For 7-4-3 it has tag 4, the first tag after the
    // element; inSymbol has no tag at level 0, so its way leads through the untagged instance,
    // which gives -1.
    EXPECT_EQ(path[1]->getTag(), pick.numTags(0) ? pick.getTag(0, 0) : -1);
  }
}
