/*
 * Holds a curve together with the normals interpolated along it, and keeps the two in step. Either
 * part may be missing, so each is checked before it is used. A copy duplicates both parts deeply,
 * while a visitor gets to see the curve but not the normals.
 */
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include "GraphUtil/Traversal/LinearInterpolationOfNormals.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GCurveDisplayOffset) {
  list.base<GNode>();
  list.version(2);
  list.member("m_oGCurve", &GCurveDisplayOffset::m_oGCurve);
  list.member("m_oCurveNormals", &GCurveDisplayOffset::m_oCurveNormals);
}

GCurveDisplayOffset::GCurveDisplayOffset() = default;
GCurveDisplayOffset::~GCurveDisplayOffset() = default;

GCurveDisplayOffset::GCurveDisplayOffset(GCurve* curve, GFace const* face, Trf const* trf)
  : m_oGCurve(curve), m_oCurveNormals(new LinearInterpolationOfNormals(curve, face, TessEpsCntrl(), trf)) {}

GCurveDisplayOffset::GCurveDisplayOffset(GCurveDisplayOffset const& other) : GNode(other) {
  *this = other;
  // The assignment above has just taken over the other node's tag, which a copy must not keep.
  setTag(-1);
}

GCurveDisplayOffset& GCurveDisplayOffset::operator=(GCurveDisplayOffset const& other) {
  // Without this test a self-assignment would replace both parts by copies of themselves, and
  // pointers handed out by the getters would dangle.
  if (this == &other) return *this;
  m_oGCurve = other.m_oGCurve ? other.m_oGCurve->copy() : nullptr;
  m_oCurveNormals = other.m_oCurveNormals ? other.m_oCurveNormals->copy() : nullptr;
  setTag(other.getTag());
  return *this;
}

void GCurveDisplayOffset::acquireGCurve(GCurve* curve) { m_oGCurve = curve; }
void GCurveDisplayOffset::acquireCurveNormalData(LinearInterpolationOfNormals* normals) { m_oCurveNormals = normals; }

void GCurveDisplayOffset::dump(ADumpContext& out) const {
  GNode::dump(out);
  auto const indent = out.addIndent(2);
  if (m_oGCurve) m_oGCurve->dump(out);
  if (m_oCurveNormals) m_oCurveNormals->dump(out);
}

void GCurveDisplayOffset::traverseSubnodes(FriendOf<GVisitor>, GVisitor const& visitor) const {
  if (m_oGCurve) visitor.traverse(*m_oGCurve);
}

Err GCurveDisplayOffset::transform(Trf const& trf, TrfParam* map) {
  Err const err = m_oGCurve ? m_oGCurve->transform(trf, map) : ErrNone;
  // The curve goes first because it is the part that can refuse. Were the normals turned before
  // it, a failure would leave them at odds with the curve.
  if (!err && m_oCurveNormals) m_oCurveNormals->transform(trf);
  return err;
}
