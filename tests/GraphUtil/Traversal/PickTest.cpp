/*
 * Checks that drawing can be limited to picked parts, and that retouched lines are divided between
 * two passes. A pick is a path of tags from the element down to a node, optionally ending in a
 * part of that node such as an end or a segment. While it walks the tree, the drawer keeps its own
 * path and compares it with the picks, or looks it up in the retouch table. The tags given to the
 * nodes must therefore match those pushed onto the picks.
 */
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Placement/GInstance.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Picking/RetouchTable.h"
#include "examples/house/views/ViewTraversal.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/Count.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestMeshes.h"

namespace {

// One element, number 7, of which only what the picks name is drawn
class PickTest : public TraversalTest {
protected:
  PickTest() {
    element.setTag(7);
    drawer.setKeepPicksInfo(true);
    drawer.setDrawNonPicks(false);
  }
  template<class Node> Node* add(int tag, Node* node) {
    node->setTag(tag);
    return fill(&element, {node}), node;
  }
  // A subTag of -1 means the node as a whole; other values name a part of it, such as 0 for the
  // start of a line and 1 for its end.
  static Pick pickOf(int tag, int subTag = -1) {
    Pick pick(ElementId(7));
    pick.pushTag(tag);
    if (subTag != -1) pick.setLinear(subTag, nullptr);
    return pick;
  }
  std::string drawPicks(Arr<Pick> picks) {
    Arr<Pick*> pointers;
    // The drawer gets pointers into the parameter, which lives until the draw below has finished.
    // The list must not grow once they are taken.
    for (Pick& pick : picks) pointers.append(&pick);
    drawer.setPicks(pointers);
    return draw(element);
  }
  GElement element;
};

}

TEST_F(PickTest, EndsOfLines) {
  add(3, line());
  add(4, line(5));
  EXPECT_EQ(drawPicks({pickOf(3)}), "Line ");
  EXPECT_EQ(drawPicks({pickOf(4, 0)}), "Line EndPoint(5,0,0) ");
  EXPECT_EQ(drawPicks({pickOf(4, 1)}), "Line EndPoint(6,0,0) ");
  EXPECT_EQ(drawPicks({pickOf(5)}), "");

  // Seen end-on, a line that follows the mouse is a point
  TestView fromTheSide(12, {1, 0, 0}, {0, 0, 1});
  drawer.swapGView(&fromTheSide);
  EXPECT_EQ(drawPicks({pickOf(3)}), "Line ");
  drawer.setRbDraw(true);
  EXPECT_EQ(drawPicks({pickOf(3)}), "EndPoint(0,0,0) Line ");
}

TEST_F(PickTest, PartsOfPolylines) {
  GPolyLine* const polyline = add(3, new GPolyLine);
  polyline->setCoord(Arr<XYZ>{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}});
  // With four points, 0 names the first vertex and 3 the segment from the second point to the
  // third. Only these parts are drawn, not the whole polyline.
  EXPECT_EQ(drawPicks({pickOf(3, 0), pickOf(3, 3)}), "EndPoint(0,0,0) RawLine(1,0,0)(2,0,0) ");
  // 9 and 10 lie beyond the polyline. They add no drawing and bring a single report between them,
  // while the valid parts are still drawn.
  EXPECT_EQ(drawPicks({pickOf(3, 0), pickOf(3, 3), pickOf(3, 9), pickOf(3, 10)}),
            "EndPoint(0,0,0) RawLine(1,0,0)(2,0,0) ");
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GTraversalBaseCurve: Attempt to hilite non-existing segment of GPolyLine\n");

  GPolyLine* const empty = add(4, new GPolyLine);
  EXPECT_EQ(empty->numPnts(), 0);
  EXPECT_EQ(drawPicks({pickOf(4, 0)}), "");
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GTraversalBaseCurve: Attempt to hilite non-existing vertex of GPolyLine\n");
}

TEST_F(PickTest, PartsOfMeshes) {
  GPolyMesh* const mesh = add(3, new GPolyMesh);
  addTo(*mesh, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}, {{0, 1, 2}});
  EXPECT_EQ(drawPicks({pickOf(3, 1), pickOf(3, 5), pickOf(3, 6)}),
            "PolymeshBoundary PolymeshInternalEdges RawLine(1,0,0)(1,1,0) EndPoint(1,1,0) ");
}

TEST_F(PickTest, GoesOnInSymbols) {
  GElement symbol;
  symbol.setTag(8);
  fill(&symbol, {line(1), line(2)});
  symbol.getSubNode(0)->setTag(1);
  symbol.getSubNode(1)->setTag(2);
  TestInstInfo const info(&symbol);
  add(3, new GInstance(&info));
  // The full path is the instance's tag 3, then the symbol's 8, then 2 for the line, so only one
  // of the symbol's two lines appears.
  Pick pick = pickOf(3);
  pick.setInstance();
  pick.pushTag(8);
  pick.pushTag(2);
  EXPECT_EQ(drawPicks({pick}), "MatrixGroup{ Instance{ Line } } ");
  // Each level has to take its tag off the path on leaving, or later nodes would be compared with
  // a wrong path.
  EXPECT_TRUE(drawer.getCurrentPick().empty());

  // Without a tag an instance has no place on the path, and leaves no mark on that of the nodes behind it.
  element.getSubNode(0)->setTag(-1);
  add(2, line());
  Pick inSymbol(ElementId(7));
  inSymbol.setInstance();
  inSymbol.pushTag(8);
  inSymbol.pushTag(2);
  EXPECT_EQ(drawPicks({inSymbol}), "MatrixGroup{ Instance{ Line } } ");
  // The symbol also holds a line tagged 2, but its path goes through 8, so the instance is entered
  // and stays empty. Only the element's own line matches.
  EXPECT_EQ(drawPicks({pickOf(2)}), "MatrixGroup{ Instance{ } } Line ");
}

// A hatch line of a face is a part of the face, as the end of an edge is one of the edge.
TEST_F(PickTest, PartsOfFacesAndEdges) {
  Body* const body = add(3, extrude({unitSquare}, Trf(), 1).release());
  GFace& top = const_cast<GFace&>(face(*body, 0));
  // The qualified name is needed because the variable being declared already hides the function
  // edge in its own initializer.
  GEdge& edge = const_cast<GEdge&>(::edge(top, 0));
  top.setTag(30);
  edge.setTag(31);
  drawer.setTraversal(new ViewTraversal);
  auto const countEndPoints = [&](int tag, auto const& setPart) {
    Pick pick = pickOf(3);
    pick.pushTag(tag);
    setPart(pick);
    return count(drawPicks({pick}), "EndPoint");
  };
  // Part 0 here is a hatch line, so it must not be mistaken for an end of an edge although the
  // number is the same as in the next check.
  EXPECT_EQ(countEndPoints(30, [](Pick& pick) { pick.setSurface(0, nullptr); }), 0);
  EXPECT_EQ(countEndPoints(31, [](Pick& pick) { pick.setLinear(0, nullptr); }), 1);
  edge.setTag(-1);  // as where a body is cut: picks name the face, and the edge by its place there
  EXPECT_EQ(countEndPoints(30, [](Pick& pick) { pick.setCutEdge(0, nullptr, 0); }), 1);
}

// The element's lines are drawn in two passes: those that keep their style, then the others.
TEST_F(TraversalTest, RetouchedLines) {
  GElement element;
  element.setTag(7);
  GLine* const whole = line();
  whole->setTag(3);
  fill(&element, {whole});

  ElementId const invisible(100), style(200);
  RetouchTable table(invisible, ElementId(101));
  Pick pick(ElementId(7));
  pick.pushTag(3);
  drawer.setKeepPicksInfo(true);
  drawer.setRetouchTable(&table);
  drawer.setCurrentElementId(ElementId(7));
  // False draws what keeps its style, true what has been given another one. A line without a
  // record belongs to the first pass.
  auto const drawPass = [&](bool retouched) {
    drawer.setCurrentGRepIsRetouched(true);
    drawer.setDrawRetouched(retouched);
    return draw(element);
  };
  EXPECT_EQ(drawPass(false), "Curve ");
  EXPECT_EQ(drawPass(true), "");
  table.setGStyleId(pick, style);
  EXPECT_EQ(drawPass(false), "");
  EXPECT_EQ(drawPass(true), "Curve ");
  table.setGStyleId(pick, invisible);
  // An invisible line falls out of both passes, hence the joined text is empty.
  EXPECT_EQ(drawPass(false) + drawPass(true), "");

  // The reference stays good for the rest of the test: setGStyleId with the same pick changes this
  // very record, and clear() takes the change back.
  RetouchTableRec& record = table.getOrCreateRec(pick);
  record.clear();
  double const part[2] = {0.25, 0.5};
  record.newSegment(style, part, nullptr, nullptr);
  // The segment from 0.25 to 0.5 cuts the line in three. Its two outer pieces keep their style,
  // and the middle goes to the second pass.
  EXPECT_EQ(drawPass(false), "TrimmedCurve[0,0.25] TrimmedCurve[0.5,1] ");
  EXPECT_EQ(drawPass(true), "TrimmedCurve[0.25,0.5] ");
  // Polycurves, polylines and meshes follow the same rule as a whole: first pass without a style,
  // second with one, neither when invisible.
  for (GNode* node : std::initializer_list<GNode*>{new GPolyCurve, new GPolyLine, new GPolyMesh}) {
    GElement other;
    other.setTag(7);
    fill(&other, {node});
    node->setTag(3);
    auto const drawOther = [&](bool retouched) { return drawer.setDrawRetouched(retouched), draw(other); };
    record.clear();
    EXPECT_TRUE(!drawOther(false).empty() && drawOther(true).empty());
    table.setGStyleId(pick, style);
    EXPECT_TRUE(drawOther(false).empty() && !drawOther(true).empty());
    table.setGStyleId(pick, invisible);
    EXPECT_TRUE(drawOther(false).empty() && drawOther(true).empty());
  }
  record.clear();
  record.newSegment(style, part, nullptr, nullptr);
  // With VHLR the first pass leaves out even the untouched pieces, until paper space VHLR brings
  // them back.
  drawer.setIsVHLR(true);
  EXPECT_EQ(drawPass(false), "");
  drawer.setUsePaperSpaceVhlr(true);
  EXPECT_EQ(drawPass(false), "TrimmedCurve[0,0.25] TrimmedCurve[0.5,1] ");
}
