/*
 * Composes the coordinates of nested levels. A push or append changes only the top level's basic
 * values; initTransforms then derives the other matrices from them and the view's parameters.
 */
#include "GraphUtil/Views/GTransformStack.h"
#include "GraphUtil/Views/GViewParameters.h"

void GTransformStack::pushLocalTrf(Trf const& trf, double scale, bool isMirroring, ScaleControl control) {
  // Saves the derived matrices too, so that after a pop they are right again without
  // initTransforms.
  m_below.append(m_top);
  appendLocalTrf(trf, scale, isMirroring);
  m_top.scaleControl = control;
}

void GTransformStack::popLocalTrf() {
  if (m_below.empty()) return;
  m_top = m_below.back();
  m_below.removeLast();
}

void GTransformStack::appendLocalTrf(Trf const& trf, double scale, bool isMirroring) {
  // The new trf acts first on a point, then the levels above it.
  m_top.localToGlobal = Trf::concatTrf(m_top.localToGlobal, trf);
  m_top.localScale *= scale;
  // Two mirroring levels cancel each other.
  m_top.isMirrored ^= isMirroring;
}

void GTransformStack::initTransforms(GViewParameters const& p) {
  GTransformStackEntry& e = m_top;
  e.globalToProj = Trf4::concatTrf(p.getViewFrameToProjTrf(), p.getGlobalToViewFrameTrf());
  // The order matters: many of the products below use results of the lines before them.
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
  e.boxToPage = BoxToPage(e.localToGlobal, e.globalToProj, p.getProjToPageTrf());
}
