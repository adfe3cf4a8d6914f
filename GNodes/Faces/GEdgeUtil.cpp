/*
 * Classifies an edge by its own data and by the faces on its two sides, either of which may be
 * missing.
 */
#include "GNodes/Faces/GEdgeUtil.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GFace.h"

GTargetType getEdgeTargetType(GEdge const* edge) {
  // cutting gives its faces and edges tags below -1
  bool isCutEdge = edge->getTag() < -1;
  for (int side : {0, 1})
    if (GFace const* face = edge->getFace(side)) isCutEdge |= face->isCut() && face->getTag() < -1;
  return isCutEdge ? GTargetType::CUT_EDGE : GTargetType::EDGE;
}

bool isLinearEdge(GEdge const* edge) {
  // Without any face, the number of points alone decides.
  for (int side : {0, 1})
    if (GFace const* face = edge->getFace(side); face && !face->isPlanar()) return false;
  return edge->numEdgePnts() == 2;
}
