#include "GraphUtil/Views/GView.h"
#include "platform/foundation/Diagnostics.h"
#include "platform/foundation/Vec.h"
#include <algorithm>

namespace {

void copyOut(XYZ const& from, double* to) {
  if (to) std::copy_n(from.data(), 3, to);
}

}

void GView::getPageRect(double rect[2][3]) const { copyOut(m_pageRect[0], rect[0]), copyOut(m_pageRect[1], rect[1]); }
void GView::setPageRect(double const low[3], double const high[3]) { m_pageRect[0] = XYZ(low), m_pageRect[1] = XYZ(high); }
void GView::getProjectionPlaneOrigin(double* out) const { copyOut(m_projectionPlaneOrigin, out); }
void GView::getProjectionPlaneForward(double* out) const { copyOut(m_projectionPlaneForward, out); }
void GView::setProjectionPlane(double const origin[3], double const forward[3]) {
  m_projectionPlaneOrigin = XYZ(origin);
  m_projectionPlaneForward = XYZ(forward);
}

void GView::getViewVectors(double* right, double* up, double* dir) const {
  copyOut(m_viewVectors[0], right);
  copyOut(m_viewVectors[1], up);
  copyOut(m_viewVectors[2], dir);
}

void GView::getLocalEyePos(double* out) const { copyOut(m_localEyePos, out); }

void GView::getViewDirThruPointInLocalCoords(double const* point, double* out) const {
  if (getProjectionMethodType() != Projection_Perspective) copyOut(m_viewVectors[2], out);
  else if (vecAlmostEqual(point, m_localEyePos.data())) copyOut(XYZ(1, 0, 0), out);
  else vecUnit((m_localEyePos - XYZ(point)).data(), out);
}

void GView::getViewDirOrLocalEyePos(double* out) const {
  copyOut(getProjectionMethodType() == Projection_Perspective ? m_localEyePos : m_viewVectors[2], out);
}

void GView::localToPage(double const* in, double* out) const {
  GTransformStackEntry const& top = m_stack.top();
  if (!isViewBroken()) return top.localToPage.transformPoint(in, out);
  top.localToProj.transformPoint(in, out);
  if (m_viewRegionIndex == -1) m_viewLayout.wholeToBroken(top.globalToProj, m_boundedSpace, out, out);
  getProjToPageTrf().transformPoint(out, out);
}

void GView::pageToLocal(double const* in, double* out) const {
  GTransformStackEntry const& top = m_stack.top();
  if (!isViewBroken()) return top.pageToLocal.transformPoint(in, out);
  getPageToProjTrf().transformPoint(in, out);
  if (m_viewRegionIndex == -1) m_viewLayout.brokenToWhole(top.globalToProj, m_boundedSpace, out, out);
  top.projToLocal.transformPoint(out, out);
}

bool GView::computeScreenScale(ScaleControl control, XYZ const& point, double* scale, XYZ const* dir) const {
  double unused;
  if (!scale) scale = &unused;
  *scale = 1;
  if (control == ScaleControl_Model) return true;
  if (control == ScaleControl_Adaptive && m_scaleControls.back() == ScaleControl_Adaptive) {   // in here a unit is a foot of the sheet already
    *scale = m_pageToMMScale / 304.8;
    return true;
  }

  double unitOnPage = 0;
  if (getProjectionMethodType() == Projection_Parallel) unitOnPage = localToPageScale();
  else if (getProjectionMethodType() == Projection_Perspective) {
    XYZ along = dir && !dir->isZero() ? *dir : m_viewVectors[0], onPage;
    along.unit(&along);
    if (getLocalToPageTrf().transformPointAndAttachedVector(point.data(), along.data(), onPage.data(), along.data())) return false;
    unitOnPage = along.length();
  }
  if (!(unitOnPage >= 1e-9)) return false;

  switch (control) {
  case ScaleControl_Sheet: *scale = 1 / unitOnPage; return true;
  case ScaleControl_Adaptive: *scale = std::log(1 + 1 / unitOnPage); return *scale < maxAdaptiveScreenScale(m_modelSizeForAdaptiveScaling);
  default: return false;
  }
}

void GView::pushLocalTrf(Trf const& trf, double scale, bool flipMirror, ScaleControl control) {
  if (flipMirror) m_mirror = !m_mirror;
  m_scaleControls.append(control == ScaleControl_Adaptive ? control : m_scaleControls.back());
  m_stack.pushLocalTrf(trf, scale);
  setCombinedTrf();
}

void GView::popLocalTrf(bool flipMirror) {
  m_stack.popLocalTrf();
  if (m_scaleControls.size() > 1) m_scaleControls.removeLast();
  cacheViewVectors();
  if (flipMirror) m_mirror = !m_mirror;
}

void GView::appendLocalTrf(Trf const& trf) {
  m_stack.appendLocalTrf(trf);
  setCombinedTrf();
}

void GView::setCombinedTrf() {
  m_stack.initTransforms(m_parameters);
  cacheViewVectors();
}

void GView::cacheViewVectors() {
  Trf const& toGlobal = m_parameters.getViewFrameToGlobalTrfWithViewScale();
  for (int axis = 0; axis < 3; ++axis) {
    XYZ& v = m_viewVectors[axis];
    v = getGlobalToLocalTrf().transformVector(toGlobal.transformVector(getPageToProjTrf().getColumn(axis)));
    double const length = v.length();
    if (length > 0) v = 1 / length * v;
    else dbgWarn(8, "GraphUtil/GView", "makeUnit length is too short!");
  }
  m_localEyePos = getGlobalToLocalTrf().transformPoint(toGlobal.getTranslation());
}
