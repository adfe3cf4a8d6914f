/*
 * Keeps the relation between tweaking children and their parents as two sets of pairs, one the
 * mirror of the other, so that a question from either side is a search in a sorted set. Questions
 * go through findPartner(), and whatever changes one set has to change the other in the same way.
 * Separately, it keeps uncleaned nodes twice, by element and all together. TweakTableAccess passes
 * a limited part of this on.
 */
#include "GraphUtil/Picking/TweakTable.h"
#include "GraphUtil/Picking/MergeIdMaps.h"
#include "platform/diagnostics/Diagnostics.h"

namespace {

constexpr char const* source = "GraphUtil/TweakTable";

// Hands over the partners of an element, ascending, until the visitor has seen enough and answers true. Answers whether
// it has.
template<class Pairs, class Visit> bool findPartner(Pairs const& pairs, ElementId element, Visit const& visit) {
  // Pairs are sorted by their first id, then by the second, so the partners of an element stand
  // side by side. The walk begins at the default id; a partner that sorts before it would be
  // passed over.
  for (auto place = pairs.lower_bound({element, ElementId()}); place != pairs.end() && place->first == element; ++place)
    if (visit(place->second)) return true;
  return false;
}

template<class Pairs> bool hasPartner(Pairs const& pairs, ElementId element, bool ofAnother) {
  // With the pair {5, 5} alone, 5 has a partner, but none of another. With {5, 8} added, the walk
  // passes 5 and stops at 8.
  return findPartner(pairs, element, [&](ElementId partner) { return !ofAnother || partner != element; });
}

template<class Pairs> void addPartners(Pairs const& pairs, ElementId element, TweakTable::Ids* out) {
  findPartner(pairs, element, [&](ElementId partner) {
    out->insert(partner);
    return false;
  });
}

// Builds a new set because new ids change the order. Pairs that become equal merge: when 3 and 4
// both turn into 7, {3, 9} and {4, 9} leave one {7, 9}.
template<class Pairs> Pairs remapped(Pairs const& pairs, MergeIdMaps const& maps) {
  Pairs result;
  for (auto const& [first, second] : pairs) result.insert({maps.mapElementId(first), maps.mapElementId(second)});
  return result;
}

}

void TweakTable::insert(ElementId child, ElementId parent) {
  m_childToParent.insert({child, parent});
  m_parentToChild.insert({parent, child});
}

bool TweakTable::isAChild(ElementId element, bool ofAnother) const {
  return hasPartner(m_childToParent, element, ofAnother);
}
bool TweakTable::isAParent(ElementId element, bool ofAnother) const {
  return hasPartner(m_parentToChild, element, ofAnother);
}
void TweakTable::getChildren(ElementId parent, Ids* children) const { addPartners(m_parentToChild, parent, children); }
void TweakTable::getParents(ElementId child, Ids* parents) const { addPartners(m_childToParent, child, parents); }

void TweakTable::getParents(ElementId child, Arr<ElementId>* parents) const {
  if (!parents->empty()) dbgCrash({source, 65});
  findPartner(m_childToParent, child, [&](ElementId parent) {
    parents->append(parent);
    return false;
  });
}

// With one set for both, what it gains on the walk is visited as well.
void TweakTable::getParents(Ids const& children, Ids* parents) const {
  if (&children == parents) dbgCrash({source, 96});
  // Goes up one step only: the parents of these parents aren't looked for.
  for (ElementId child : children) getParents(child, parents);
}
void TweakTable::getChildren(Ids const& parents, Ids* children) const {
  if (&parents == children) dbgCrash({source, 107});
  for (ElementId parent : parents) getChildren(parent, children);
}

// For each pair that goes, the mirrored one goes first, while place can still be read; then
// erase() gives the next place. Removing child 3 with the pairs {3, 8} and {3, 9} takes {8, 3} and
// {9, 3} out of the other set.
void TweakTable::removeFirsts(Ids const& firsts, Pairs& pairs, Pairs& mirrored) {
  for (ElementId first : firsts)
    for (auto place = std::as_const(pairs).lower_bound({first, ElementId()});
         place != pairs.end() && place->first == first; place = pairs.erase(place))
      mirrored.erase({place->second, first});
}
void TweakTable::removeChildren(Ids const& children) { removeFirsts(children, m_childToParent, m_parentToChild); }
void TweakTable::removeParents(Ids const& parents) { removeFirsts(parents, m_parentToChild, m_childToParent); }

void TweakTable::clear() {
  m_childToParent.clear();
  m_parentToChild.clear();
}

void TweakTable::remapIds(MergeIdMaps const& maps) {
  m_childToParent = remapped(m_childToParent, maps);
  m_parentToChild = remapped(m_parentToChild, maps);
}

void TweakTable::setUncleaned(GNode const* node, ElementId element) {
  // Negative ids are refused because isUncleaned() takes them to mean any element.
  if (!node || element.asInteger() < 0)
    return dbgWarn(8, {source, 220}, "Insufficient data for GNode uncleaning - node & element id required.");
  m_uncleanedGNodesByElemId[element].insert(node);
  m_uncleanedGNodes.insert(node);
}

bool TweakTable::isUncleaned(GNode const* node, ElementId element) const {
  if (element.asInteger() < 0) return m_uncleanedGNodes.contains(node);
  Nodes const* const nodes = m_uncleanedGNodesByElemId.get(element);
  return nodes && nodes->contains(node);
}

void TweakTable::clearUncleaned(ElementId element) {
  Nodes const* const nodes = m_uncleanedGNodesByElemId.get(element);
  if (!nodes) return;
  // A node set for elements 4 and 6 leaves the common set when 4 is cleared: asked with a negative
  // id it no longer counts, but asked for 6 it still does.
  for (GNode const* node : *nodes) m_uncleanedGNodes.erase(node);
  // Comes last, because the loop above still reads the nodes of this entry.
  m_uncleanedGNodesByElemId.erase(element);
}
void TweakTable::clearUncleaned(Ids const& elements) {
  for (ElementId element : elements) clearUncleaned(element);
}

TweakTableAccess TweakTable::giveAccess(Ids const& elements) { return {*this, elements}; }

void TweakTable::dbgPrint() const {
  dbgPrintf("\n<child, parent>=========\n");
  // One direction is enough, as the other set holds the same pairs turned round.
  for (auto const& [child, parent] : m_childToParent) dbgPrintf("<%d, %d> ", child.asInteger(), parent.asInteger());
}

void TweakTableAccess::addTweakingChildren(ElementId parent, TweakTable::Ids* children) const {
  // Collected apart first, so that children outside m_elements never get into the caller's set.
  TweakTable::Ids all;
  m_table.getChildren(parent, &all);
  for (ElementId child : all)
    if (m_elements.contains(child)) children->insert(child);
}
