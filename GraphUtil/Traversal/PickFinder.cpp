/*
 * Follows the steps of a pick down a tree of graphics until the last one is matched.
 * findPickInGRep puts its inputs and outputs into one Search, which the visitors of the walk
 * share, and starts with a visitor at the first step. A visitor made for a node below copies the
 * progress of its parent, so a branch that leads nowhere doesn't disturb the next one. The match
 * that completes the pick writes the outputs and sets isFound, by which isExcluded then turns down
 * further nodes.
 */
#include "GraphUtil/Traversal/PickFinder.h"
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Picking/PickWay.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include "platform/geometry/Trf.h"

namespace {

struct Search {
  Pick const& pick;
  Arr<GNode const*>& path;  // to the node that is being visited
  bool* inInstance;
  Trf* trf;
  bool findEdges;
  DBView const* view;
  GView const* gView;
  bool isFound = false;
};

// Each visitor knows how far its node has come along the pick.
class PickFinder : public GVisitorOf<PickFinder> {
public:
  explicit PickFinder(Search& search) : m_search(search), m_way{search.pick.begin()} {}
  PickFinder(PickFinder const& parent, GNode const& node)
    : GVisitorOf(parent, node), m_search(parent.m_search), m_trf(parent.m_trf), m_way(parent.m_way),
      m_isInInstance(parent.m_isInInstance) {
    // The path is shared, so what an earlier branch left in it has to go first. With 5 nodes in it
    // and a depth of 2, three are removed and this node becomes the third.
    m_search.path.removeLast(m_search.path.size() - getDepth());
    m_search.path.append(&node);
  }
  DBView const* getDBView() const override { return m_search.view; }
  static GVisitorActionMap const _m_actionMap;

private:
  bool isExcluded(GNode const&) const override { return m_search.isFound; }

  // Called when a tag has matched. The outputs are written at once, while m_trf and m_isInInstance
  // still describe the place of the match.
  void advance() {
    m_way.pass();
    if (!m_way.completeStep() || m_way.step != m_search.pick.end()) return;
    m_search.isFound = true;
    if (m_search.inInstance) *m_search.inInstance = m_isInInstance;
    if (m_search.trf) *m_search.trf = m_trf ? *m_trf : Trf();
  }
  bool matches(GNode const& node) {
    // A pick can't name a node without a valid tag, so the walk goes through it without progress.
    if (!node.hasValidTag()) return true;
    if (!m_way.leadsTo(node)) return false;
    advance();
    return true;
  }

  void visitNode(GNode const& node) {
    if (matches(node)) traverseSubnodes();
  }
  void visitInstance(GInstance const& instance) {
    if (!matches(instance) || !m_way.enterInstance()) return;
    // Set only after matches: a pick that ends at the instance itself gets the flag and the trf of
    // what surrounds the instance.
    m_isInInstance = true;
    visitPlaced(instance.getTrf(), [this] { traverseSubnodes(); });
  }
  void visitLink(GKvoLink const& link) {
    if (matches(link) && m_way.enterInstance()) visitPlaced(link.getTrf(), [this] { traverseSubnodes(); });
  }
  void visitScreenPlacer(GScreenPlacer const& placer) {
    if (!matches(placer) || !placer.getGNode()) return;
    Trf trf;
    if (m_search.gView) placer.computeTrf(*m_search.gView, trf);
    visitPlaced(trf, [&] { traverse(*placer.getGNode()); });
  }
  // m_trf points to a local of this call, and the visitors below copy that pointer. So the whole
  // descent has to take place inside visit.
  template<class Visit> void visitPlaced(Trf const& trf, Visit const& visit) {
    Trf const placed = m_trf ? Trf::concatTrf(*m_trf, trf) : trf;
    m_trf = &placed;  // this is the visitor's last act
    visit();
  }
  void visitFace(GFace const& face) {
    for (ConstGEdgeIter it(m_search.findEdges ? &face : nullptr); !it.isDone(); it.increment()) {
      if (!it.data()->hasValidTag() || !m_way.leadsTo(*it.data())) continue;
      gfx::PickWay const before = m_way;
      advance();
      // The constructor has put the face at the end of the path; the edge takes its place.
      if (m_search.isFound) m_search.path.back() = it.data();
      if (m_search.isFound) return;
      // The edge matched a tag but didn't end the pick. The next edge, and then the face itself,
      // must start from the same progress.
      m_way = before;
    }
    visitNode(face);
  }

  Search& m_search;
  Trf const* m_trf = nullptr;  // from here to the model; null: none
  gfx::PickWay m_way;
  bool m_isInInstance = false;
};

constinit GVisitorActionMap const PickFinder::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&PickFinder::visitNode>();
  map.add<&PickFinder::visitInstance>();
  map.add<&PickFinder::visitLink>();
  map.add<&PickFinder::visitScreenPlacer>();
  map.add<&PickFinder::visitFace>();
});

}

bool findPickInGRep(GRep const& graphics, Pick const& pick, Arr<GNode const*>& path, bool* inInstance, Trf* trf,
                    bool findEdges, DBView const* view, GView const* gView) {
  if (pick.empty()) return false;
  path.clear();
  Search search{pick, path, inInstance, trf, findEdges, view, gView};
  PickFinder(search).traverse(graphics);
  // If nothing was found, path may still hold the branch tried last, and inInstance and trf
  // haven't been written.
  return search.isFound;
}
