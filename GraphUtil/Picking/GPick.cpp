/*
 * Works out what the last node of a pick path counts as, and whether that fits a wanted set of
 * targets. computeTarget builds the full set from the node's type, its parent and its flags, but
 * only returns it; the caller stores it with setTarget. isInTargetSet goes by the stored set if
 * there is one, and otherwise tests the node against a looser table.
 */
#include "GraphUtil/Picking/GPick.h"
#include "GNodes/Tree/GNode.h"
#include "platform/diagnostics/Diagnostics.h"

GPick& GPick::assign(GPick const& other, bool onlyPath) {
  if (!onlyPath) return *this = other;
  // Both values are copied before reset(), because other may be this same pick and would be
  // emptied by it.
  Arr<GNode const*> const path = other.m_path;
  ElementId const ownerDBView = other.m_ownerDBView;
  reset();
  m_path = path;
  m_ownerDBView = ownerDBView;
  return *this;
}

ElementId GPick::getElemId() const { return getGRep() ? ElementId(getGRep()->getTag()) : ElementId(); }
bool GPick::isControl() const { return getLastNode() && getLastNode()->isControl(); }

// What a node counts as by its own type, whatever it is derived from
static GTarget targetOfType(GNodeType type, bool isRoot, GNode const* parent) {
  switch (type) {
  case GNodeType::GArc:
  case GNodeType::GCurve:
  case GNodeType::GEllipse:
  case GNodeType::GHermiteSpline:
  case GNodeType::GLine:
  case GNodeType::GNurbSpline: return GTargetType::CURVE;
  case GNodeType::GEdge: return GTargetType::EDGE;
  case GNodeType::GElement: return isRoot ? GTargetType::ELEMENT : GTargetType::EMBEDDED_ELEMENT;
  case GNodeType::GFace:
    return parent && parent->getGNodeType() == GNodeType::GFace ? GTargetType::FACE_REGION : GTargetType::FACE;
  default: return {};
  }
}

GTarget GPick::computeTarget(GNode const* extra) const {
  if (m_path.empty() && !extra) return {};
  GNode const* const node = extra ? extra : m_path.back();
  if (!node) {
    dbgWarn(8, "GraphUtil/GPickBase", "NULL in GPick");
    return {};
  }
  if (!node->isPickable()) return {};
  // A cut edge is recognised by being an edge without a valid tag, and counts as nothing else: the
  // general targets and flags below aren't added.
  if (!node->hasValidTag())
    return node->getGNodeType() == GNodeType::GEdge ? GTarget(GTargetType::CUT_EDGE) : GTarget();
  // The index of the parent in the path. With three nodes the last is at 2 and its parent at 3 - 2
  // = 1; an extra node hangs below the last, so its parent is at 3 - 1 = 2. A negative result
  // means the node is the root.
  int const parent = m_path.size() - (extra ? 1 : 2);
  GTarget target = targetOfType(node->getGNodeType(), parent < 0, parent < 0 ? nullptr : m_path[parent]) |
                   GTargetType::ANYPOINT | GTargetType::ANY_LEAF;
  if (node->isControl()) target.addTarget(GTargetType::CONTROL);
  if (node->isReference()) target.addTarget(GTargetType::REFERENCE);
  if (node->isHandle()) target.addTarget(GTargetType::HANDLE);
  if (node->isSnappingRef()) target.addTarget(GTargetType::SNAPPING_REF);
  return target;
}

bool GPick::isInTargetSet(GTarget const& wanted) const {
  // A stored set must lie wholly within wanted: for FACE and ANYPOINT, a wanted set of FACE alone
  // isn't enough. The rules below need just one match, so a control that is a curve passes for
  // either kind.
  if (!m_target.empty()) return wanted.contains(m_target);
  GNode const* const node = getLastNode();
  if (!node) return false;
  auto const isKind = [node](GNodeType kind) { return gfx::isOfType(node->getGNodeType(), kind); };
  struct {
    bool holds;
    GTarget targets;
  } const rules[] = {
      {node->isControl(), GTargetType::CONTROL},
      {node->isReference(), GTargetType::REFERENCE},
      {node->isHandle(), GTargetType::HANDLE},
      {node->isSnappingRef(), GTargetType::SNAPPING_REF},
      {isSpecPointPick(), GTargetType::REFERENCE | GTargetType::HANDLE},
      {isKind(GNodeType::GElement), GTargetType::ELEMENT},
      {isKind(GNodeType::GEdge), GTargetType::EDGE | GTargetType::CUT_EDGE},
      {isKind(GNodeType::GCurve), GTargetType::CURVE},
      {isKind(GNodeType::GFace), GTargetType::FACE},
  };
  return std::any_of(std::begin(rules), std::end(rules),
                     [&](auto const& rule) { return rule.holds && wanted.overlapsWith(rule.targets); });
}
