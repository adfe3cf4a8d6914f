/*
 * Stores, copies and measures a placeholder node; its outline is kept untransformed and is moved
 * into the model on request.
 */
#include "GNodes/Placement/GDirectContext3D.h"
#include "platform/objects/MemberList.h"

DEFINE_STORED_CLASS(GDirectContext3D) {
  list.base<GNode>();
  list.version(2);
  list.member("m_applicationId", &GDirectContext3D::m_applicationId);
  list.member("m_sourceId", &GDirectContext3D::m_sourceId);
  list.member("m_outline", &GDirectContext3D::m_outline);
  list.member("m_trf", &GDirectContext3D::m_trf);
}

Owner<GDirectContext3D> GDirectContext3D::copy() const {
  return Owner<GDirectContext3D>(new GDirectContext3D(m_applicationId, m_sourceId, m_outline, &m_trf));
}

bool GDirectContext3D::getOutline(Outline* out) const {
  *out = m_outline;
  // The box has already been written to out, so the caller gets the empty one; transforming it
  // would serve no purpose.
  if (!m_outline.isNonEmpty()) return false;
  out->transform(m_trf);
  return true;
}
