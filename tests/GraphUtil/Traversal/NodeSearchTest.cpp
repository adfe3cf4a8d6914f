/*
 * Searches a small tree of lines, a group and an instanced symbol, and compares the tags of the
 * nodes found, in the order of the visit. A filter function decides at each node whether it is
 * taken and whether the search goes below it; transforms and instances come back in lists parallel
 * to the nodes. Further tests cover filters that depend on the view, the search for curves to
 * adjust, symbols that contain themselves and the lines made for a box.
 */
#include "GNodes/Curves/GLine.h"
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GraphUtil/Traversal/ConstructionGeometry.h"
#include "GraphUtil/Traversal/NodeSearch.h"
#include "platform/geometry/Trf.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/support/NodeInfos.h"
#include <set>

namespace {

Trf const quarterTurn({0, 1, 0}, {-1, 0, 0}, {0, 0, 1}, {10, 0, 0});  // about z, then along x

// Line 1; an instance (2) of a symbol with line 3, which turns it and moves it; line 4 in a group (5)
class NodeSearchTest : public HostTest {
protected:
  NodeSearchTest() {
    add(element, 1, new GLine);
    add(symbol, 3, new GLine);
    TestInstInfo const info(&symbol, quarterTurn);
    add(element, 2, new GInstance(&info));
    add(*add(element, 5, new GGroup), 4, new GLine);
  }
  // Tags and attaches in one step and hands the node back with its own type, so that a group can
  // be filled in the same expression.
  template<class Node> static Node* add(GGroup& group, int tag, Node* node) {
    node->setTag(tag);
    attach(group, node);
    return node;
  }
  template<class Node> static std::string tags(Arr<Node> const& nodes) {
    std::string text;
    for (GNode const* node : nodes) text += std::to_string(node->getTag()) + " ";
    return text;
  }
  GElement symbol, element;
};

}

TEST_F(NodeSearchTest, FollowsTheFiltersAnswers) {
  // The -1 is the symbol itself, which has no tag and is offered to the filter between its
  // instance and its line. The element where the search starts is not offered.
  std::string const all = "1 2 -1 3 5 4 ", lines = "1 3 4 ";
  struct {
    // In the last case -1 % 2 is -1, which counts as true, so the symbol is taken along with 1, 3
    // and 5. Nodes 2 and 4 are passed over, yet the search still goes through 2 to reach 3.
    std::function<int(GNode const*)> filter;
    std::string expected;
  } const cases[] = {
      {[](GNode const*) { return Parse_TakeAndDescend; }, all},
      {[](GNode const*) { return Parse_Descend; }, ""},
      {[](GNode const*) { return Parse_Take; }, "1 2 5 "},
      {[](GNode const*) { return 3; }, ""},
      {[](GNode const* node) { return node->getTag() % 2 ? Parse_TakeAndDescend : Parse_Descend; }, "1 -1 3 5 "}};
  for (auto const& c : cases) {
    Arr<GNode const*> nodes;
    parseForGNodes(&std::as_const(element), &nodes, c.filter);
    EXPECT_EQ(tags(nodes), c.expected);
  }
  Arr<GNode*> nodes;
  Arr<Trf> trfs;
  Arr<int> instances;
  Trf const start(XYZ(0, 0, 5));
  parseForGNodes(
      &element, &nodes,
      [](GNode const* node) { return node->getGNodeType() == GNodeType::GLine ? Parse_Take : Parse_Descend; }, nullptr,
      &trfs, &instances, &start);
  EXPECT_EQ(tags(nodes), lines);
  // The second line comes through the instance tagged 2; the others have none above them and get
  // -1.
  EXPECT_EQ(instances, (Arr<int>{-1, 2, -1}));
  EXPECT_EQ(trfs[0].getTranslation(), XYZ(0, 0, 5));
  // The start transform applies on top of the instance's: (10, 0, 0) raised by 5.
  EXPECT_EQ(trfs[1].getTranslation(), XYZ(10, 0, 5));
  EXPECT_EQ(trfs[2].getTranslation(), XYZ(0, 0, 5));
}

// In a view along y, a filter for that direction shows its lines. The symbol is turned: there it is x.
TEST_F(NodeSearchTest, ViewFiltersSeeTheViewFromTheirOwnFrame) {
  double const x[3] = {1, 0, 0}, y[3] = {0, 1, 0}, origin[3] = {};
  int tag = 10;
  for (GElement* const where : {&symbol, &element}) {
    for (double const* direction : {x, y}) {
      // Tags run on in pairs of filter and line: 10 to 13 in the symbol, 14 to 17 in the element,
      // x before y each time.
      GFilter* const filter = add(*where, tag++, new GFilter);
      filter->addDirCondition(GCT_Direction, GC_Parallel, direction, false);
      add(*filter, tag++, new GLine);
    }
  }
  GFilterTestData const data(VT_Elevation, y, origin, false, ViewDetailLevel::Fine, nullptr, nullptr);
  Arr<GNode const*> nodes;
  parseForGNodes(
      &std::as_const(element), &nodes,
      [](GNode const* node) {
        // The lower bound leaves out the fixture's own lines, which stand under no filter.
        return node->getGNodeType() == GNodeType::GLine && node->getTag() >= 10 ? Parse_Take : Parse_Descend;
      },
      &data);
  EXPECT_EQ(tags(nodes), "11 17 ");
}

TEST_F(NodeSearchTest, FindsCurvesToAdjust) {
  GNode* const snapOnly = add(element, 6, new GLine);
  snapOnly->setSnappingRef(true);
  Arr<GCurve*> curves;
  Arr<Trf> trfs;
  Arr<GGroup*> groups;
  parseForGRepCurvesToAdjust(&element, &curves, &trfs, &groups);
  EXPECT_EQ(tags(curves), "1 3 4 ");
  EXPECT_EQ(trfs[1].getTranslation(), XYZ(10, 0, 0));
  EXPECT_EQ(groups, (Arr<GGroup*>{&element, &symbol, static_cast<GGroup*>(element.getSubNode(2))}));
  parseForGRepCurvesToAdjust(nullptr, &curves, nullptr, nullptr);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/NodeSearch: NULL input to function parseForGRepCurvesToAdjust()\n");
}

TEST_F(NodeSearchTest, SymbolsInThemselvesEnd) {
  TestInstInfo const info(&symbol);
  add(symbol, 7, new GInstance(&info));
  Arr<GNode const*> nodes;
  // The filter always descends, so nothing but the visitor's own check can end this search. It
  // reports once and returns.
  parseForGNodes(&std::as_const(symbol), &nodes, [](GNode const*) { return Parse_Descend; });
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GVisitor: A symbol contains itself.\n");
  parseForGRepCurvesToAdjust(&symbol, nullptr, nullptr, nullptr);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GVisitor: A symbol contains itself.\n");
}

TEST_F(NodeSearchTest, BoxesHaveEachEdgeOnce) {
  double const center[3] = {1, 1, 1}, edges[3][3] = {{2, 0, 0}, {0, 2, 0}, {0, 0, 2}};
  for (bool const isRectangle : {true, false}) {
    GGroup group;
    // A node that is already there must keep its place, with the new lines behind it; hence the
    // loop starts at 1.
    add(group, 5, new GGroup);
    attachBox(group, center, edges, isRectangle);
    ASSERT_EQ(group.getSubNode(0)->getTag(), 5);
    std::set<std::string> lines;
    for (int i = 1; i < group.numSubNodes(); ++i) {
      double ends[2][3];
      static_cast<GLine const*>(group.getSubNode(i))->getEnds(ends);
      XYZ const a(ends[0]), b(ends[1]), middle = 0.5 * (a + b);
      EXPECT_EQ((b - a).length(), 2);
      lines.insert(AString::format("%g %g %g", middle.x, middle.y, middle.z).toUtf8());
    }
    EXPECT_EQ(lines.size(), isRectangle ? 4u : 12u);
    // The box reaches from 0 to 2 on each axis. The rectangle uses the first two edges and lies
    // through the centre, so its middles have z = 1, as in (0, 1, 1).
    EXPECT_TRUE(lines.contains(isRectangle ? "0 1 1" : "0 0 1") && lines.contains(isRectangle ? "1 2 1" : "2 1 2"));
  }
}
