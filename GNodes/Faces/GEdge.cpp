#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GFace.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_RUNTIME_CLASS(GEdgeBase, GNode);
DEFINE_RUNTIME_CLASS(GEdge, GEdgeBase);

int GEdge::getCutType() const {
  int result = 0;
  for (GFace const* face : m_pFace)
    if (face) result = std::max<int>(result, face->getCutType());
  return result;
}

int GEdge::whichFace(GFace const* face) const {
  if (!face) return -1;
  return face == m_pFace[0] ? 0 : face == m_pFace[1] ? 1 : -1;
}

bool GEdge::isPreferredFace(GFace const* face) const {
  if (!face) {
    dbgWarn(8, "GNodes/GEdge", "NULL pFace passed in");
    return false;
  }
  int const side = whichFace(face);
  if (side < 0) {
    dbgWarn(8, "GNodes/GEdge", "Edge does not belong to this pFace");
    return false;
  }
  bool const firstIsPreferred = m_pFace[0] && (m_pFace[0]->isActive() || !m_pFace[1] || !m_pFace[1]->isActive());
  return firstIsPreferred == (side == 0);
}
