#include "GraphUtil/Views/GViewParameters.h"
#include "GraphUtil/Views/GTransformStack.h"

void GViewParameters::setGlobalToViewFrameParams(Trf const& trf, double viewScale) {
  m_globalToViewFrame = trf;
  trf.invert(&m_viewFrameToGlobal);
  m_viewScale = viewScale;
  m_globalToScaledViewFrame = trf;
  m_globalToScaledViewFrame.scaleLeft(viewScale);
  m_globalToScaledViewFrame.invert(&m_scaledViewFrameToGlobal);
  deriveProjection();
}

void GViewParameters::setProjToPageTrf(Trf const& trf) {
  m_projToPage = trf;
  trf.invert(&m_pageToProj);
}

void GViewParameters::setProjectionMethodType(ProjectionMethodType type) {
  m_projectionMethodType = type;
  deriveProjection();
}

void GViewParameters::setProjDist(double distance) {
  m_projDist = distance;
  deriveProjection();
}

void GViewParameters::deriveProjection() {
  bool const isPerspective = m_projectionMethodType == Projection_Perspective;
  m_viewFrameToProj = isPerspective ? generatePerspectiveMatrix(m_projDist) : Trf4();
  m_viewFrameToProj.scaleLeft(m_viewScale);
  m_projToViewFrame = isPerspective ? generatePerspectiveMatrixInverse(m_projDist) : Trf4();
  m_projToViewFrame.scaleRight(1 / m_viewScale);
}

void GTransformStack::pushLocalTrf(Trf const& trf, double scale) {
  GTransformStackEntry entry;
  entry.localToGlobal = Trf::concatTrf(top().localToGlobal, trf);
  entry.localScale = scale * top().localScale;
  m_entries.append(entry);
}

void GTransformStack::popLocalTrf() {
  if (m_entries.size() > 1) m_entries.removeLast();
}

void GTransformStack::appendLocalTrf(Trf const& trf) {
  GTransformStackEntry& entry = m_entries.back();
  entry.localToGlobal = Trf::concatTrf(entry.localToGlobal, trf);
}

void GTransformStack::initTransforms(GViewParameters const& p) {
  GTransformStackEntry& e = m_entries.back();
  e.globalToProj = Trf4::concatTrf(p.getViewFrameToProjTrf(), p.getGlobalToViewFrameTrf());
  e.localToProj = Trf4::concatTrf(e.globalToProj, e.localToGlobal);
  e.localToPage = Trf4::concatTrf(p.getProjToPageTrf(), e.localToProj);
  e.localToProjScale = e.localScale * p.getGlobalToProjScale();
  e.localToPageScale = e.localToProjScale * p.getProjToPageScale();
  e.localToGlobal.invert(&e.globalToLocal);
  e.projToGlobal = Trf4::concatTrf(p.getViewFrameToGlobalTrf(), p.getProjToViewFrameTrf());
  e.projToLocal = Trf4::concatTrf(e.globalToLocal, e.projToGlobal);
  e.pageToLocal = Trf4::concatTrf(e.projToLocal, p.getPageToProjTrf());
  e.localToViewFrame = Trf::concatTrf(p.getGlobalToViewFrameTrf(), e.localToGlobal);
  e.localToViewFrame.invert(&e.viewFrameToLocal);
}
