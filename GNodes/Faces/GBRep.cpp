/*
 * Gives access to the faces of a body, as sub-nodes by index and through iterators, and finds one
 * point on the body. The iterators work on m_pFaces itself, not on a copy.
 */
#include "GNodes/Faces/GBRep.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFaceIter.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GBRep) {
  list.base<GNode>();
  list.version(1);
  list.member("m_pFaces", &GBRep::m_pFaces, gfx::Mark::Inside);
}

GBRep::GBRep() = default;
GBRep::GBRep(GBRep const& other) : GNode(other) {}
GBRep::~GBRep() = default;
GNode* GBRep::getSubNode(int index) { return m_pFaces[index].get(); }
GNode const* GBRep::getSubNode(int index) const { return m_pFaces[index].get(); }

GFaceIter* GBRep::initIter(GFaceIter* iter, int startIndex, bool withRegions) {
  iter->init(&m_pFaces, startIndex, withRegions);
  return iter;
}
ConstGFaceIter* GBRep::initIter(ConstGFaceIter* iter, int startIndex, bool withRegions) const {
  iter->init(&m_pFaces, startIndex, withRegions);
  return iter;
}

// Evaluates the first edge of the first active face at 0. Inactive faces are passed over, but a
// null face or an active one without edges ends the search with an error.
Err GBRep::getPntNearGeom(GBRep const* brep, double point[3]) {
  auto const fail = [](char const* message, Err err) {
    dbgWarn(5, "GNodes/GBRep", "%s", message);
    return err;
  };
  // Done before the checks, so that a failure leaves zeros in the caller's point.
  if (point) vecZero(point);
  if (!brep || !point) return fail("Invalid input for  GBRep::getPntNearGeom.", ErrInvalidInput);
  for (Owner<GFace> const& face : brep->m_pFaces) {
    if (!face) return fail("Null face.", ErrFailed);
    if (!face->isActive()) continue;
    ConstGEdgeIter const first(face.get());
    if (first.isDone()) return fail("Empty face.", ErrFailed);
    // A local result keeps a failed evaluation from leaving partial values in point.
    double result[3];
    if (first.data()->evalXyz(0, result) != ErrNone) return ErrFailed;
    std::copy_n(result, 3, point);
    return ErrNone;
  }
  return fail("Empty GBrep.", ErrFailed);
}
