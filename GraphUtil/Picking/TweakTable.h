#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/MapAndSet.h"
#include <utility>

class GNode;
class MergeIdMaps;
class TweakTableAccess;

// What the application tells the drawing of a view about elements that change others. It is never stored.
// Two things that don't touch each other: which element (a child) tweaks which other (its parent); and for each element
// the nodes that are drawn for it although their visible type says that they are cleaned away. Any number of threads
// may ask while nobody changes it. Asking allocates nothing.
class TweakTable {
public:
  using Ids = crs::Set<ElementId>;

  void insert(ElementId child, ElementId parent);
  bool isAChild(ElementId element, bool ofAnother) const;  // ofAnother: tweaking itself doesn't count
  bool isAParent(ElementId element, bool ofAnother) const;
  // These add to what the output holds. Outputs are other sets than the inputs.
  void getChildren(ElementId parent, Ids* children) const;
  void getChildren(Ids const& parents, Ids* children) const;
  void getParents(ElementId child, Ids* parents) const;
  void getParents(ElementId child, Arr<ElementId>* parents) const;  // ascending. The array comes in empty
  void getParents(Ids const& children, Ids* parents) const;
  void removeChildren(Ids const& children);  // they tweak nothing any more
  void removeParents(Ids const& parents);    // nothing tweaks them any more
  void clear();                              // uncleaned nodes stay
  void remapIds(MergeIdMaps const& maps);    // those of uncleaned nodes stay, too

  void setUncleaned(GNode const* node, ElementId element);       // the node is never looked into
  bool isUncleaned(GNode const* node, ElementId element) const;  // a negative id: for any element
  // Its nodes then don't count as uncleaned for any element, unless they are set again
  void clearUncleaned(ElementId element);
  void clearUncleaned(Ids const& elements);

  TweakTableAccess giveAccess(Ids const& elements);  // for code that may do no more than a handle can
  void dbgPrint() const;

private:
  using Pairs = crs::Set<std::pair<ElementId, ElementId>>;
  using Nodes = crs::Set<GNode const*>;
  static void removeFirsts(Ids const& firsts, Pairs& pairs, Pairs& mirrored);

  Pairs m_childToParent;  // each relation stands in both, to be found from either side
  Pairs m_parentToChild;
  crs::Map<ElementId, Nodes> m_uncleanedGNodesByElemId;
  Nodes m_uncleanedGNodes;
};

// A handle that can mark uncleaned nodes, and sees only some elements as children. Table and elements outlive it.
class TweakTableAccess {
public:
  void addTweakingChildren(ElementId parent, TweakTable::Ids* children) const;
  void setUncleaned(GNode const* node, ElementId element) { m_table.setUncleaned(node, element); }
  void clearUncleaned(ElementId element) { m_table.clearUncleaned(element); }
private:
  friend class TweakTable;
  TweakTableAccess(TweakTable& table, TweakTable::Ids const& elements) : m_table(table), m_elements(elements) {}
  TweakTable& m_table;
  TweakTable::Ids const& m_elements;
};
