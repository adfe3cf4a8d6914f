/*
 * Keeps the view's transforms together with their inverses, so that each setter renews both
 * directions; the projection depends on method, distance and view scale, and is derived again
 * whenever one of them is set.
 */
#include "GraphUtil/Views/GViewParameters.h"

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
  // The inverse undoes the steps in reverse order: at view scale 0.5 the projection's result is
  // halved, so here the input is doubled first.
  m_projToViewFrame.scaleRight(1 / m_viewScale);
}
