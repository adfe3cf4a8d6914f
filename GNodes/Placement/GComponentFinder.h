#pragma once
#include "GraphUtil/Traversal/GVisitor.h"
#include "platform/foundation/Closure.h"
#include "platform/foundation/ElementId.h"

class GComponentRef;
class GKvoLink;

// Reports the components of a tree, those of symbols included, until the predicate answers true. Linked models are left
// out.
//   GComponentFinder([&](ElementId id) { ids.append(id); return false; }).traverse(tree);
class GComponentFinder : public GVisitorOf<GComponentFinder> {
public:
  using Predicate = crs::Closure1<ElementId, bool>;
  explicit GComponentFinder(Predicate predicate) : m_predicate(std::move(predicate)), m_first(*this) {}
  GComponentFinder(GComponentFinder const&) = delete;
  static GVisitorActionMap const _m_actionMap;
protected:
  friend class GVisitorOf<GComponentFinder>;
  GComponentFinder(GComponentFinder const& parent, GNode const& node)
    : GVisitorOf(parent, node), m_first(parent.m_first) {}
private:
  bool isExcluded(GNode const&) const override { return m_first.m_found; }
  void visitGComponentRef(GComponentRef const& ref);
  void doNothing(GKvoLink const&) {}
  Predicate const m_predicate;
  mutable bool m_found = false;
  GComponentFinder const& m_first;  // the visitor that started the walk. The two above count only there
};
