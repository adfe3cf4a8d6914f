/*
 * Lists which members of the sub picks are stored, and prints them for diagnostics. The lists
 * follow the class hierarchy: a cut edge names LinearSubPick as its base and so gets the tag from
 * there, while the others build on SubPick directly. Params are in none of the lists, so only the
 * dumps show them.
 */
#include "GraphUtil/Picking/SubPick.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(SubPick) { list.base<AObject>(); }
DEFINE_STORED_CLASS(LinearSubPick) {
  list.base<SubPick>();
  list.version(1);
  // The member is inherited from the PartPick template, so its address has the type of a member of
  // that base. The cast makes it one of this class.
  list.member("m_subTag", static_cast<int LinearSubPick::*>(&LinearSubPick::m_subTag));
}
DEFINE_STORED_CLASS(CutEdgeSubPick) {
  list.base<LinearSubPick>();
  list.version(1);
  list.member("m_edgeIndex", &CutEdgeSubPick::m_edgeIndex);
}
DEFINE_STORED_CLASS(MeshSubPick) {
  list.base<SubPick>();
  list.version(1);
  list.member("m_subTag", static_cast<int MeshSubPick::*>(&MeshSubPick::m_subTag));
}
DEFINE_STORED_CLASS(SurfaceSubPick) {
  list.base<SubPick>();
  list.version(1);
  list.member("m_subTag", static_cast<int SurfaceSubPick::*>(&SurfaceSubPick::m_subTag));
}
DEFINE_STORED_CLASS(KvoLinkSubPick) {
  list.base<SubPick>();
  list.version(1);
  list.member("m_symbolId", &KvoLinkSubPick::m_symbolId);
}

void SubPick::dump(ADumpContext& out) const { out.printf("SubPick\n"); }
void LinearSubPick::dump(ADumpContext& out) const {
  // The param is printed even when there is none: tag 7 with a null param gives m_subTag=7
  // m_hasParam=0 m_param=0.000000.
  out.printf("LinearSubPick: m_subTag=%d m_hasParam=%d m_param=%f \n", m_subTag, m_hasParams, m_params[0]);
}
void MeshSubPick::dump(ADumpContext& out) const {
  out.printf("MeshSubPick: m_subTag=%d m_hasParam=%d m_param=%f\n", m_subTag, m_hasParams, m_params[0]);
}
void SurfaceSubPick::dump(ADumpContext& out) const {
  out.printf("SurfaceSubPick: m_subTag=%d m_hasParams=%d m_params=<%f %f>\n", m_subTag, m_hasParams, m_params[0],
             m_params[1]);
}
void KvoLinkSubPick::dump(ADumpContext& out) const {
  out.printf("KvoLinkSubPick: m_symbolId=%d\n", m_symbolId.asInteger());
}
void CutEdgeSubPick::dump(ADumpContext& out) const {
  out.printf("CutEdgeSubPick: m_subTag=%d m_hasParam=%d m_param=%f m_edgeIndex=%d \n", m_subTag, m_hasParams,
             m_params[0], m_edgeIndex);
}
