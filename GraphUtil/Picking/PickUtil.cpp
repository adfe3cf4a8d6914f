/*
 * Classifies nodes and picks, finds the nodes that a pick names in given graphics, and walks the
 * element ids of a pick up to the first link. Collecting the ids is a search that never succeeds,
 * so both cover the same ids.
 */
#include "GraphUtil/Picking/PickUtil.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Picking/GPick.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Traversal/PickFinder.h"

ElemPickType getElemPickTypeFromGNode(GNode const* node) {
  // Asked first, so that a subelement counts as one whatever its node type is.
  if (node->isSubelement()) return ElemPick_Subelement;
  switch (node->getGNodeType()) {
  case GNodeType::GArc:
  case GNodeType::GCurve:
  case GNodeType::GEdge:
  case GNodeType::GEllipse:
  case GNodeType::GHermiteSpline:
  case GNodeType::GLine:
  case GNodeType::GNurbSpline:
  case GNodeType::GPolyCurve:
  case GNodeType::GPolyLine: return ElemPick_Linear;
  case GNodeType::GFace: return ElemPick_Surface;
  case GNodeType::GKvoLink: return ElemPick_KvoLink;
  case GNodeType::GArray:
  case GNodeType::GInstance: return ElemPick_Instance;
  default: return ElemPick_None;
  }
}

bool constructGPickFromPickInGRep(Pick const& pick, GRep const& graphics, GPick& result) {
  Arr<GNode const*> path;
  // The nodes are gathered in a path of their own, so on failure the result keeps what it had.
  if (!findPickInGRep(graphics, pick, path)) return false;
  result.m_path.append(path);
  return true;
}

bool isFillPatternPick(Pick const& pick) {
  return pick.getElemPickType(0, true) == ElemPick_Surface && pick.getSubTag(0, 0, true) != -1;
}
bool isSymbolPick(Pick const& pick) { return pick.getElemPickType(1, true) == ElemPick_Instance; }

bool pickContainsElementIds(Pick const& pick, crs::Closure1<ElementId, bool> const& test) {
  for (ElemPick const& step : pick) {
    // A link's own element and symbol are tested here, before the walk ends at it.
    if (test(step.getElemId()) || test(step.getReferencedElemId())) return true;
    if (step.getElemPickType() == ElemPick_KvoLink) break;  // the rest is in another document
  }
  return test(pick.getOwnerDBView());
}

void getAllElementIdsFromPick(Pick const& pick, crs::Set<ElementId>* ids) {
  pickContainsElementIds(pick, [ids](ElementId id) {
    if (id.isValid()) ids->insert(id);
    return false;
  });
}
