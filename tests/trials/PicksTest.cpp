/*
 * Walks through random elements, notes a pick for each node on the way, and holds three others to
 * these picks: the search that follows a pick, the upgrade that renews one, and the drawer, which
 * keeps its own pick while it draws. For the drawer, an observer serves as its traversal and is
 * called as lines are drawn. It looks up the drawer's current pick among the noted ones, and
 * compares the highlight with a few picks chosen at random.
 */
#include "GNodes/Faces/GEdgeIter.h"
#include "GraphUtil/Picking/GPick.h"
#include "GraphUtil/Traversal/PickFinder.h"
#include "examples/house/views/ViewTraversal.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"
#include "tests/trials/RandomModel.h"
#include "tests/trials/Trials.h"
#include <set>

// A pick names a node by the tags on the way to it. Whoever builds, finds, renews or follows picks has to count the
// same tags.

namespace {

class Way : public GPick {
public:
  using GPick::popGNode;
  using GPick::pushGNode;
};

// Notes the picks of all nodes of an element, as an application makes them from what it has found. Linked models are
// left out.
class PickCollector : public GVisitorOf<PickCollector> {
public:
  PickCollector(Way& way, Arr<Pick>& picks) : m_way(way), m_picks(picks) {}
  // Visitors for nodes further down share one way and one list with the first.
  PickCollector(PickCollector const& parent, GNode const& node)
    : GVisitorOf(parent, node), m_way(parent.m_way), m_picks(parent.m_picks) {}
  static GVisitorActionMap const _m_actionMap;

private:
  // The way has to be as before when this returns, or the picks of the nodes that follow would
  // carry this one's tag, too.
  void visitNode(GNode const& node) {
    m_way.pushGNode(&node);
    m_picks.append(Pick(m_way));
    traverseSubnodes();
    m_way.popGNode();
  }
  void visitPlacer(GScreenPlacer const& placer) {
    m_way.pushGNode(&placer);
    m_picks.append(Pick(m_way));
    if (placer.getGNode()) traverse(*placer.getGNode());
    m_way.popGNode();
  }
  // Edges come before the face is pushed, so their picks name them beside the face and not inside
  // it.
  void visitFace(GFace const& face) {
    for (ConstGEdgeIter it(&face); !it.isDone(); it.increment()) traverse(*it.data());
    visitNode(face);
  }
  void visitLink(GKvoLink const&) {}
  Way& m_way;
  Arr<Pick>& m_picks;
};
constinit GVisitorActionMap const PickCollector::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&PickCollector::visitNode>();
  map.add<&PickCollector::visitPlacer>();
  map.add<&PickCollector::visitFace>();
  map.add<&PickCollector::visitLink>();
});

// Notes what becomes of the lines that are drawn
class LineObserver : public GVisitorOf<LineObserver, ViewTraversal> {
public:
  LineObserver() = default;
  LineObserver(LineObserver const& parent, GNode const& node) : GVisitorOf(parent, node) {}
  void drawGKvoLink(GKvoLink const&) override {}
  void drawLines(GGeomRenderNode const& line) override {
    bool const isMark = line.getType() == RNT_EndPoint || line.getType() == RNT_RawLine;
    if (!isMark) observe(getDrawer());
  }
  std::function<void(Drawer const&)> observe;
};

// Links and instances with the same tag can't be told apart.
bool areLike(Pick const& a, Pick const& b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](ElemPick const& x, ElemPick const& y) { return x.compareLoose(y, false) == 0; });
}
// True for the picked node and for what lies below it. If the pick has two parts, the first has to
// be equal, and the second equal or deeper. The pick needs at least one part.
bool isInside(Pick const& path, Pick const& pick) {
  int const last = pick.numElements() - 1;
  for (int i = 0; i < last; ++i)
    if (path.getElemPick(i).compare(pick.getElemPick(i)) != 0) return false;
  return path.getElemPick(last).compareSet(pick.getElemPick(last)) & (CompareSet_Equal | CompareSet_Deeper);
}

class PickTrials : public HostTest {};

}

TEST_F(PickTrials, AllCountTheSameTags) {
  forEachTrial([&](unsigned trial) {
    RandomModel const model(trial);
    Random random(trial);
    for (Owner<GElement> const& element : model.elements) {
      Way way;
      Arr<Pick> picks;
      PickCollector(way, picks).traverse(*element);
      for (Pick const& pick : picks) {
        SCOPED_TRACE(pick.toString().toUtf8());
        Arr<GNode const*> path;
        EXPECT_TRUE(findPickInGRep(*element, pick, path, nullptr, nullptr, true));
        // A copy, because upgrade() works on the pick itself and the result is compared with the
        // old one.
        Pick upgraded = pick;
        EXPECT_TRUE(upgraded.upgrade(element.get()) && areLike(upgraded, pick));
      }

      TestView view;
      PlainContext context{&view};
      TestDrawer drawer{&view, &context};
      LineObserver* const lines = new LineObserver;
      drawer.setTraversal(lines);
      drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
      drawer.setKeepPicksInfo(true);
      drawer.setDrawPicks(true);
      std::set<Pick> const all(picks.begin(), picks.end());
      Arr<Pick*> some;
      // The drawer gets addresses inside picks, so that list mustn't grow from here on. The same
      // pick may be chosen twice.
      for (int i = 0; i < 4; ++i) some.append(&picks[random.below(picks.size())]);
      drawer.setPicks(some);
      lines->observe = [&](Drawer const& line) {
        Pick const& path = line.getCurrentPick();
        EXPECT_TRUE(all.contains(path)) << path.toString().toUtf8();
        // An edge's path doesn't lead through its face, so isInside() couldn't tell that a picked
        // face lights it up.
        if (line.getCrNode()->getGNodeType() == GNodeType::GEdge) return;  // they light up with their faces, too
        bool const isPicked = std::ranges::any_of(some, [&](Pick const* pick) { return isInside(path, *pick); });
        EXPECT_EQ(line.getHiliteCode() == HiliteCode_Hilite, isPicked) << path.toString().toUtf8();
      };
      lines->directTraverse(*element);
    }
    host.takeReports();
  });
}
