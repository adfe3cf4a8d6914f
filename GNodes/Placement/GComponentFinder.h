#pragma once
#include "GraphUtil/Traversal/GVisitor.h"
#include "platform/foundation/Closure.h"
#include "platform/foundation/ElementId.h"

class GComponentRef;
class GKvoLink;

// Reports the components of a tree, those of symbols included, until the predicate answers true. Linked models are left out.
//   GComponentFinder([&](ElementId id) { ids.append(id); return false; }).traverse(tree);
class GComponentFinder : public GVisitorOf<GComponentFinder> {
public:
  using Predicate = crs::Closure1<ElementId, bool>;
  explicit GComponentFinder(Predicate predicate) : m_ownPredicate(std::move(predicate)), m_predicate(m_ownPredicate), m_found(m_ownFound) {}
  GComponentFinder(GComponentFinder const&) = delete;
  static GVisitorActionMap const _m_actionMap;
protected:
  friend class GVisitorOf<GComponentFinder>;
  GComponentFinder(GComponentFinder const& parent, GNode const& node) : GVisitorOf(parent, node), m_predicate(parent.m_predicate), m_found(parent.m_found) {}
private:
  bool isExcluded(GNode const&) const override { return m_found; }
  void visitGComponentRef(GComponentRef const& ref);
  void doNothing(GKvoLink const&) {}
  Predicate const m_ownPredicate;                                // these two only in the visitor that starts the walk; the others refer to them
  mutable bool m_ownFound = false;
  Predicate const& m_predicate;
  bool& m_found;
};
