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

namespace {

struct Upgrade {
  Pick& pick;                 // receives the way when it is found
  ElemPick const* const end;  // of the old steps
  bool isDone = false;
};

// Each visitor knows how far its node has come along the old pick, and what the new one says of the node. The visitors
// of all nodes above are still there when the last one arrives, and write the pick together.
class PickUpgrader : public GVisitorOf<PickUpgrader> {
public:
  PickUpgrader(Upgrade& upgrade, ElemPick const* step) : m_upgrade(upgrade), m_way{step} {}
  PickUpgrader(PickUpgrader const& parent, GNode const& node)
    : GVisitorOf(parent, node), m_upgrade(parent.m_upgrade), m_parent(&parent), m_way(parent.m_way),
      m_tag(node.getTag()) {}
  static GVisitorActionMap const _m_actionMap;

private:
  bool isExcluded(GNode const&) const override { return m_upgrade.isDone; }

  // --- along the old pick
  void completeStep() {
    if (!m_way.completeStep() || m_way.step != m_upgrade.end) return;
    m_upgrade.isDone = true;
    write();
  }
  enum Match { No, PassedOver, Yes };
  Match match(GNode const& node) {
    if (m_way.numTags() > 0 && m_way.step->getTag(m_way.position) < -1) {
      // names no node: it stays as it is, in place of the node's tag
      m_tag = m_way.step->getTag(m_way.position++);
      completeStep();
      return No;
    }
    if (!node.hasValidTag()) return PassedOver;
    if (!m_way.leadsTo(node)) return No;
    m_way.pass();
    return Yes;
  }
  // of a part that is no node: one more tag, or already what it is now
  int takeSubTag(bool isNext) { return isNext ? m_way.step->getTag(m_way.position++) : m_way.step->getSubTag(0); }

  // --- the new pick, from the root down
  void write() const {
    if (!m_parent) return;
    m_parent->write();
    Pick& pick = m_upgrade.pick;
    pick.pushTag(m_tag);
    switch (m_kind) {
    case ElemPick_Linear: return pick.setLinear(m_subTag, nullptr);
    case ElemPick_Surface: return pick.setSurface(m_subTag, nullptr);
    case ElemPick_Instance: return pick.setInstance();
    case ElemPick_KvoLink: return pick.setKvoLink(static_cast<GKvoLink const&>(getCurrentGNode()).getSymbolId());
    default: return;
    }
  }

  // --- nodes
  void visitNode(GNode const& node) {
    if (arriveAt(node)) traverseSubnodes();
  }
  void visitInstance(GInstance const& instance) { visitOther(instance, ElemPick_Instance); }
  void visitLink(GKvoLink const& link) { visitOther(link, ElemPick_KvoLink); }
  void visitOther(GNode const& node, ElemPickType kind) {
    m_kind = kind;
    if (arriveAt(node) && m_way.enterInstance()) traverseSubnodes();
  }
  void visitScreenPlacer(GScreenPlacer const& placer) {
    if (arriveAt(placer) && placer.getGNode()) traverse(*placer.getGNode());
  }
  bool arriveAt(GNode const& node) {
    Match const found = match(node);
    if (found == Yes) completeStep();
    return found != No && !m_upgrade.isDone;
  }
  void visitCurve(GNode const& curve) {
    if (match(curve) != Yes) return;
    m_kind = ElemPick_Linear;
    m_subTag = takeSubTag(m_way.numTags() == 1);
    completeStep();
  }
  void visitFace(GFace const& face) {
    m_tag = -1;  // its edges stand where it stands
    for (ConstGEdgeIter it(&face); !it.isDone() && !m_upgrade.isDone; it.increment()) traverse(*it.data());
    m_tag = face.getTag();
    if (m_upgrade.isDone || match(face) != Yes) return;
    if (m_way.numTags() > 0) traverseSubnodes();
    if (m_upgrade.isDone) return;
    m_kind = ElemPick_Surface;
    m_subTag = takeSubTag(m_way.numTags() > 0);
    completeStep();
  }

  Upgrade& m_upgrade;
  PickUpgrader const* m_parent = nullptr;
  gfx::PickWay m_way;  // along the old pick
  int m_tag = -1;      // that the new pick gets for this node
  int m_subTag = -1;
  ElemPickType m_kind = ElemPick_None;
};

constinit GVisitorActionMap const PickUpgrader::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&PickUpgrader::visitNode>();
  map.add<&PickUpgrader::visitInstance>();
  map.add<&PickUpgrader::visitLink>();
  map.add<&PickUpgrader::visitScreenPlacer>();
  map.add<&PickUpgrader::visitFace>();
  for (GNodeType type : {GNodeType::GCurve, GNodeType::GEdge, GNodeType::GPolyCurve, GNodeType::GPolyLine})
    map.addAction(type, GVisitorActionMap::actionOf<&PickUpgrader::visitCurve>());
});

}

bool Pick::upgrade(GRep const* graphics) {
  if (!graphics || !graphics->hasValidTag()) return false;
  ElementId const element(graphics->getTag());
  ElemPick const* const first =
      std::find_if(begin(), end(), [&](ElemPick const& step) { return step.getElemId() == element; });
  if (first == end()) return false;
  Pick upgraded;
  for (ElemPick const* step = begin(); step != first; ++step) upgraded.m_elemPicks.append(*step);
  Upgrade upgrade{upgraded, end()};
  PickUpgrader(upgrade, first).traverse(*graphics);
  if (upgrade.isDone) m_elemPicks.swap(upgraded.m_elemPicks);
  return upgrade.isDone;
}
