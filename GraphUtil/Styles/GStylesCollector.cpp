/*
 * Walks the graphics of an element and looks at the style of each node that counts. The four
 * public questions come down to two walks: one gathers all styles, the other stops at the first
 * one that is wanted. A Search carries the input and the outcome, and all visitors of a walk share
 * it. Questions about categories are translated to styles, before the walk when checking and after
 * it when collecting.
 */
#include "GraphUtil/Styles/GStylesCollector.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/StyleTables/CategoryTableInterface.h"
#include "GraphUtil/Styles/GStylesCollectorExclusionMgr.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include "Standard/GraphicsHigherDLLAccess.h"
#include "platform/objects/MemberList.h"

DEFINE_RUNTIME_CLASS(GStylesCollectorExclusionMgr, AObject);

namespace {

struct Search {
  DBView const* view;
  GStylesCollectorExclusionMgr const* exclusions;
  // Exactly one of the two pointers is set. addStyle relies on it and uses wanted without a test
  // when found is null.
  crs::Set<ElementId>* found;         // either collects styles,
  crs::Set<ElementId> const* wanted;  // or stops at the first of these
  // Set by a hit or by a link to another model. Which of them it was can't be told afterwards.
  bool isStopped = false;
};

class StyleVisitor : public GVisitorOf<StyleVisitor> {
public:
  explicit StyleVisitor(Search& search) : m_search(search) {}
  // The visitor for a lower node refers to the same Search, so that a stop deep in the tree
  // reaches the nodes beside it and the caller.
  StyleVisitor(StyleVisitor const& parent, GNode const& node) : GVisitorOf(parent, node), m_search(parent.m_search) {}
  static GVisitorActionMap const _m_actionMap;
  DBView const* getDBView() const override { return m_search.view; }

protected:
  bool isExcluded(GNode const& node) const override {
    // After a stop every further node counts as excluded, which brings the walk to its end without
    // an exception.
    if (m_search.isStopped || node.getVisibleType() == VisType_Never) return true;
    GStylesCollectorVisTypeMask::convertToMask(node.getVisibleType());  // reports one that it doesn't know
    return (m_search.exclusions && !m_search.exclusions->isIncluded(node)) || !gfx::isNodeVisible(node, m_search.view);
  }

private:
  void addStyle(GNode const& node) {
    ElementId const id = node.getGStyleId();
    // Nodes without a style of their own add nothing, but visitNode still goes on to what is below
    // them.
    if (!id.isValid()) return;
    if (m_search.found) m_search.found->insert(id);
    else if (m_search.wanted->contains(id)) m_search.isStopped = true;
  }
  void visitNode(GNode const& node) {
    addStyle(node);
    traverseSubnodesOf(node);
  }
  void visitFace(GFace const& face) {
    // An inactive face is left out with its edges and everything below it.
    if (!face.isActive()) return;
    // Edges are reached through the face here, and isExcluded isn't asked about them.
    for (ConstGEdgeIter edge(&face); !edge.isDone(); edge.increment()) addStyle(*edge.data());
    visitNode(face);
  }
  void visitLinkedModel(GNode const&) {
    dbgWarn(8, "GraphUtil/GStylesCollector", "GStylesCollector::addGKvoLink() not implemented");
    m_search.isStopped = true;
  }

  Search& m_search;
};

constinit GVisitorActionMap const StyleVisitor::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&StyleVisitor::visitNode>();
  map.add<&StyleVisitor::visitFace>();
  // Takes a plain GNode just as visitNode does, so its parameter can't tell which nodes it is for
  // and the type has to be named.
  map.addAction(GNodeType::GKvoLink, GVisitorActionMap::actionOf<&StyleVisitor::visitLinkedModel>());
});

}

std::uint32_t GStylesCollectorVisTypeMask::convertToMask(VisibleType type) {
  if (type == VisType_Ordinary || type == VisType_Cleaned || type == VisType_HiliteCleaned) return 1;
  // The value of the type is the number of its bit: a type of value n gives 1 << n. Bit 0 is taken
  // by the ordinary ones above.
  if (type > VisType_Ordinary && type < VisType_Cleaned) return 1u << type;
  dbgWarn(8, "GraphUtil/GStylesCollector",
          "GStylesCollectorVisTypeMask::convertToMask not implemented for VisibleType");
  return 512;
}

bool GStylesCollector::collectGStyles(GRep const* graphics, crs::Set<ElementId>& gStyleIds, DBView const* view,
                                      GStylesCollectorExclusionMgr const* exclusions) {
  if (!graphics) return false;
  // Collected apart from the caller's set, as a link may turn up after some styles were already
  // found.
  crs::Set<ElementId> found;
  Search search{view, exclusions, &found, nullptr};
  StyleVisitor(search).traverse(*graphics);
  // While collecting, addStyle never stops the walk, so only a link can have done it.
  if (search.isStopped) return false;
  gStyleIds.swap(found);
  return true;
}

bool GStylesCollector::checkGStyles(GRep const* graphics, crs::Set<ElementId> const& gStyleIds, DBView const* view,
                                    GStylesCollectorExclusionMgr const* exclusions) {
  if (!graphics) return false;
  Search search{view, exclusions, nullptr, &gStyleIds};
  StyleVisitor(search).traverse(*graphics);
  return search.isStopped;
}

bool GStylesCollector::collectCategories(GRep const* graphics, CategoryTableInterface const* table,
                                         crs::Set<ElementId>& categoryIds, DBView const* view,
                                         GStylesCollectorExclusionMgr const* exclusions) {
  crs::Set<ElementId> gStyleIds;
  if (!table || !collectGStyles(graphics, gStyleIds, view, exclusions)) return false;
  categoryIds.clear();
  // Styles of the same category fall together in the set.
  for (ElementId const id : gStyleIds) categoryIds.insert(table->getCategoryIdOfGStyle(id, nullptr, nullptr));
  return true;
}

bool GStylesCollector::checkCategories(GRep const* graphics, CategoryTableInterface const* table,
                                       crs::Set<ElementId> const& categoryIds, DBView const* view,
                                       GStylesCollectorExclusionMgr const* exclusions) {
  if (!table) return false;
  crs::Set<ElementId> gStyleIds;
  // Done beforehand so that the walk can end at the first hit. If the categories have no styles,
  // only a link can still make the answer true.
  for (ElementId const id : categoryIds) table->collectGStyleIdsOfCategory(id, &gStyleIds);
  return checkGStyles(graphics, gStyleIds, view, exclusions);
}
