#include "GraphUtil/Picking/PickUtil.h"
#include "GNodes/Tree/GNode.h"

ElemPickType getElemPickTypeFromGNode(GNode const* node) {
  if (node->isSubelement()) return ElemPick_Subelement;
  switch (node->getGNodeType()) {
    case GNodeType::GArc: case GNodeType::GCurve: case GNodeType::GEdge: case GNodeType::GEllipse: case GNodeType::GHermiteSpline:
    case GNodeType::GLine: case GNodeType::GNurbSpline: case GNodeType::GPolyCurve: case GNodeType::GPolyLine: return ElemPick_Linear;
    case GNodeType::GFace: return ElemPick_Surface;
    case GNodeType::GKvoLink: return ElemPick_KvoLink;
    case GNodeType::GArray: case GNodeType::GInstance: return ElemPick_Instance;
    default: return ElemPick_None;
  }
}
