/*
 * Takes points and boxes from an element's local coordinates through global and projection
 * coordinates to the page and back, and derives from that what elements cover, how large things
 * get on screen and how near a pick must be. The transform stack holds the matrices of the current
 * level; view vectors and eye position are cached in local coordinates and must be renewed
 * whenever the level changes. The model clipper's planes are pushed, moved and popped along with
 * the stack, so both need to stay at the same depth.
 */
#include "GraphUtil/Views/GView.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "GraphUtil/Views/GViewPageClipper.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/Rect.h"
#include "platform/geometry/Finite.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/services/Options.h"
#include <algorithm>
#include <cstring>

namespace {

void copyOut(XYZ const& from, double* to) {
  if (to) std::memcpy(to, from.data(), sizeof from);
}

// Whole pixels, with one more on every side
CRect toPixels(double xMin, double yMin, double xMax, double yMax) {
  // The extra pixel makes up for truncation towards zero: 10.7 to 20.2 becomes 9 to 21, and a
  // lower bound of -3.5 becomes -4.
  return {gfx::truncToInt(xMin - 1), gfx::truncToInt(yMin - 1), gfx::truncToInt(xMax + 1), gfx::truncToInt(yMax + 1)};
}

}

void GView::getPageRect(double rect[2][3]) const {
  copyOut(m_pageRect[0], rect[0]);
  copyOut(m_pageRect[1], rect[1]);
}
void GView::setPageRect(double const low[3], double const high[3]) {
  m_pageRect[0] = XYZ(low);
  m_pageRect[1] = XYZ(high);
}
void GView::getLocalRect(double* low, double* high) const {
  // Each corner is mapped by itself, so in a turned view low may exceed high in some coordinate.
  pageToLocal(m_pageRect[0].data(), low);
  pageToLocal(m_pageRect[1].data(), high);
}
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
  // Points towards the viewer. In parallel views it is the same for every point; in perspective it
  // runs from the point to the eye, and a point at the eye gets the x axis, as there is no
  // direction to normalize.
  if (!isPerspective()) copyOut(m_viewVectors[2], out);
  else if (vecAlmostEqual(point, m_localEyePos.data())) copyOut(XYZ(1, 0, 0), out);
  else vecUnit((m_localEyePos - XYZ(point)).data(), out);
}

void GView::getViewDirOrLocalEyePos(double* out) const {
  copyOut(isPerspective() ? m_localEyePos : m_viewVectors[2], out);
}

void GView::getGlobalToViewFrameToPageWithoutPerspTrf(Trf& out) const {
  out = Trf::concatTrf(getProjToPageTrf(), getGlobalToViewFrameTrfWithViewScale());
}

// --- Between the model and the page

void GView::projToPageOrigin(double* out) const { copyOut(getProjToPageTrf().getTranslation(), out); }

void GView::projToDraft(double const* in, double* out) const {
  // Only the view as a whole, region -1, has its breaks applied; within a single region
  // coordinates pass unchanged.
  if (m_viewRegionIndex == -1) m_viewLayout.wholeToBroken(getGlobalToProjTrf(), m_boundedSpace, in, out);
  else std::copy_n(in, 3, out);
}

void GView::draftToProj(double const* in, double* out) const {
  if (m_viewRegionIndex == -1) m_viewLayout.brokenToWhole(getGlobalToProjTrf(), m_boundedSpace, in, out);
  else std::copy_n(in, 3, out);
}

void GView::localToBrokenPage(double const* in, double* out) const {
  getLocalToProjTrf().transformPoint(in, out);
  // From here on out is input and output at once.
  projToDraft(out, out);
  projToPage(out, out);
}

void GView::brokenPageToLocal(double const* in, double* out) const {
  // Undoes localToBrokenPage stage by stage in reverse order; breaks exist only in projection
  // coordinates, so they go between the two matrices.
  pageToProj(in, out);
  draftToProj(out, out);
  getProjToLocalTrf().transformPoint(out, out);
}

Err GView::localToPagePointAndAttatchedVector(double const* point, double const* vector, double* outPoint,
                                              double* outVector) const {
  return getLocalToPageTrf().transformPointAndAttachedVector(point, vector, outPoint, outVector);
}

void GView::localToGlobal(Outline const& in, Outline* out) const {
  *out = in;
  out->transform(getLocalToGlobalTrf());
}
void GView::globalToLocal(Outline const& in, Outline* out) const {
  *out = in;
  out->transform(getGlobalToLocalTrf());
}

void GView::localToPage(Outline const& in, Outline* out) const {
  // Works on a copy, since in and out may be the same object, as in calculateOutline.
  Outline box = gfx::makeFinite(in);
  box.transform(getLocalToGlobalTrf());
  transformOutlineFromGlobalToProjFast(getProjectionMethodType(), m_projectionPlaneOrigin.data(),
                                       m_projectionPlaneForward.data(), getGlobalToProjTrf(), box);
  out->makeEmpty();
  if (!box.isNonEmpty()) return;
  for (int i : {0, 1}) {
    double corner[3];
    // Only the low and high corners go through the breaks; addPoint then sorts their coordinates
    // into a box again.
    projToDraft(box[i].data(), corner);
    out->addPoint(corner);
  }
  out->transform(getProjToPageTrf());  // all corners: the viewport may be turned on its sheet
}

void GView::transformOrthoOutlineFromGlobalToProjFast(Trf4 const& globalToProj, Outline& box) {
  Outline const from = box;
  // The quick way for affine matrices. If its result is empty although the input wasn't, the eight
  // corners are mapped one by one below.
  if (globalToProj.isAffine() && from.isNonEmpty()) {
    box.transformAffinely(globalToProj);
    if (box.isNonEmpty()) return;  // else it reaches farther than numbers do
  }
  box.makeEmpty();
  if (!from.isNonEmpty()) return;
  for (int i = 0; i < 8; ++i) box.addPoint(globalToProj.transformPoint(from.getCorner(i)).data());
}

void GView::transformOutlineFromGlobalToProjFast(ProjectionMethodType method, double const* planeOrigin,
                                                 double const* planeForward, Trf4 const& globalToProj, Outline& box) {
  if (method == Projection_Parallel) return transformOrthoOutlineFromGlobalToProjFast(globalToProj, box);
  Outline const from = box;
  box.makeEmpty();
  // Other methods leave the box empty.
  if (method != Projection_Perspective) return dbgCrash("GraphUtil/GView");
  if (!from.isNonEmpty()) return;

  // What lies in front of the plane has its extremes in corners of the box and where its edges cross the plane.
  XYZ const origin(planeOrigin), forward(planeForward);
  // Signed distance from the projection plane along forward; corners with a negative one are left
  // out.
  double depth[8];
  for (int i = 0; i < 8; ++i) {
    depth[i] = (from.getCorner(i) - origin).dot(forward);
    if (depth[i] >= 0) box.addPoint(globalToProj.transformPoint(from.getCorner(i)).data());
  }
  for (int a = 0; a < 8; ++a) {
    for (int axis = 1; axis < 8; axis *= 2) {
      // The bits of a corner's number stand for its axes. Setting a bit that was clear leads to
      // the other end of an edge, so each of the twelve edges comes up once; those with both ends
      // on one side are skipped.
      int const b = a | axis;
      if (b == a || (depth[a] < 0) == (depth[b] < 0)) continue;
      // The weight of corner a. With depths -1 at a and 3 at b it is 3 / 4, and 0.75 * -1 + 0.25 *
      // 3 = 0 lies on the plane.
      double const t = depth[b] / (depth[b] - depth[a]);
      box.addPoint(globalToProj.transformPoint(t * from.getCorner(a) + (1 - t) * from.getCorner(b)).data());
    }
  }
}

// --- What an element covers

bool GView::getPageOutline(GRep const* rep, Outline* out) const {
  double box[2][3];
  // The box is in local coordinates. An element without one covers nothing, which gives false.
  return rep && rep->getBBox(box) && getPageOutline(rep, Outline(XYZ(box[0]), XYZ(box[1])), false, out);
}

bool GView::getPageOutline(GRep const* rep, Outline const& box, bool skipModelClip, Outline* out) const {
  return rep && getPageOutline(box, rep->getObjectType() == ObjType_Model, rep->isDetail(), skipModelClip, out);
}

bool GView::findsClipped(GRep const& rep, Outline const& box) const {
  return rep.getObjectType() == ObjType_Model && !rep.isDetail() &&
         m_clippers.model->checkNodeBox(gfx::makeFinite(box)) == Clip_Outside;
}

bool GView::getPageOutline(Outline const& box, bool isModel, bool isDetail, bool skipModelClip, Outline* out) const {
  if (!box.isNonEmpty()) return false;
  // Details and whatever isn't part of the model are never cut by the model's clip planes, so they
  // aren't tested against them.
  GViewModelClipper const* clipper = isModel && !isDetail && !skipModelClip ? getModelClipper() : nullptr;
  if (clipper && clipper->checkNodeBox(box) == Clip_Outside) return false;
  Outline covered = box;
  return calculateOutline(covered, out);
}

bool GView::calculateOutline(Outline& box, Outline* out) const {
  localToPage(box, &box);
  if (!box.isNonEmpty()) return false;
  // Adds to what out holds, so that outlines of several elements can be gathered; the caller must
  // start with an empty one. If the result is false, out is unchanged.
  out->addOutline(box);
  return true;
}

bool GView::getPageClippedRect(GRep const* rep, CRect& rect) const {
  Outline2d const* clip = getCurPageClipRect();
  Outline page;
  if (!clip || !getPageOutline(rep, &page)) return false;
  // True doesn't mean that something is visible: an outline beside the clip rectangle gives an
  // empty rect and still true.
  rect.IntersectRect(toPixels(page[0].x, page[0].y, page[1].x, page[1].y),
                     toPixels(clip->xMin, clip->yMin, clip->xMax, clip->yMax));
  return true;
}

void GView::setTesselationScale(GRep const* rep) {
  double box[2][3];
  bool const mayDiffer = isPerspective() && rep && rep->getBBox(box);
  // Outside perspective, or without a box, nothing shrinks with distance and the scale is 1.
  m_tesselationScale = mayDiffer ? getOutlineTesselationScale(Outline(XYZ(box[0]), XYZ(box[1]))) : 1;
}

double GView::getOutlineTesselationScale(Outline const& box) const {
  if (!isPerspective()) return 1;
  auto const depth = [&](XYZ const& local) {
    return (getLocalToGlobalTrf().transformPoint(local) - m_projectionPlaneOrigin).dot(m_projectionPlaneForward);
  };
  // Depth is measured at the centre of the box. With the eye 10 from the plane and the centre 30
  // behind it, the scale is 10 / (30 + 10) = 0.25.
  double const behindPlane = depth(0.5 * (box[0] + box[1])), toEye = std::abs(depth(m_localEyePos));
  // On the plane or before it no refinement is made. Written this way round, the test catches NaN
  // too.
  if (!(behindPlane > 0)) return 1;
  if (toEye > gfx::zeroTol) return toEye / (behindPlane + toEye);
  dbgWarn(8, "GraphUtil/GView", "Strange projection plane position.");
  return 1;
}

// --- Sizes that follow the screen

double GView::getPenReach() const {
  // Grows with the page scale while the symbols' part follows the display scale. At 100 percent
  // that part is 48, so pens decide once projToPageScale is above 2400.
  double const ofPens = 0.02 * projToPageScale();
  double const ofSymbols = 0.48 * getOptions().displayScalePercent;  // 48 pixels: the largest ones need 35
  return std::max(ofPens, ofSymbols);
}

double GView::localToPageScaleAt(XYZ const& point) const {
  if (!isPerspective()) return localToPageScale();
  double scale;
  // The third view vector points to the viewer, so a positive product means that the eye is still
  // ahead of the point. Behind the eye the answer is 0, as it is when no scale can be found.
  bool const isInFront = (m_localEyePos - point).dot(m_viewVectors[2]) > 0;
  return isInFront && computeScreenScale(ScaleControl_Sheet, point, &scale) ? 1 / scale : 0;
}

bool GView::computeScreenScale(ScaleControl control, XYZ const& point, double* scale, XYZ const* dir) const {
  // Without a usable direction the size is measured along the view's first vector, which is
  // parallel to the page.
  return findScreenScale(control, getLocalToPageTrf(), localToPageScale(), point,
                         dir && !dir->isZero() ? *dir : m_viewVectors[0], scale);
}

bool GView::computeScreenGlobalScale(ScaleControl control, XYZ const& point, double* scale, XYZ const& dir) const {
  // The same search in global coordinates: the matrix and the scale leave out the local level, and
  // the default direction has to be taken from local to global first.
  return findScreenScale(control, Trf4::concatTrf(getProjToPageTrf(), getGlobalToProjTrf()),
                         projToPageScale() * globalToProjScale(), point,
                         dir.isZero() ? getLocalToGlobalTrf().transformVector(m_viewVectors[0]) : dir, scale);
}

// toPage, toPageScale: from the coordinates that point and dir are in
bool GView::findScreenScale(ScaleControl control, Trf4 const& toPage, double toPageScale, XYZ const& point, XYZ dir,
                            double* scale) const {
  double unused;
  // Callers that only want to know whether a scale exists pass null.
  if (!scale) scale = &unused;
  *scale = 1;
  if (control == ScaleControl_Model) return true;
  // in here a unit is a foot of the sheet already
  if (control == ScaleControl_Adaptive && m_stack.getScaleControl() == ScaleControl_Adaptive) {
    *scale = m_pageToMMScale / 304.8;
    return true;
  }

  // How long one unit at the point is on the page. It is constant in parallel views; in
  // perspective it depends on place and direction, so a unit vector attached to the point is
  // projected and its length taken.
  double unitOnPage = 0;
  if (getProjectionMethodType() == Projection_Parallel) unitOnPage = toPageScale;
  else if (isPerspective()) {
    XYZ onPage;
    dir.unit(&dir);
    // Overwrites dir with its image on the page. A result other than zero is a failure.
    if (toPage.transformPointAndAttachedVector(point.data(), dir.data(), onPage.data(), dir.data())) return false;
    unitOnPage = dir.length();
  }
  // Also stops NaN and projection methods that left the length at 0, before it is divided by.
  if (!(unitOnPage >= 1e-9)) return false;

  switch (control) {
  // If a unit covers 0.25 of the page's units, the scale is 4, so that what is drawn with it keeps
  // its size on the page.
  case ScaleControl_Sheet: *scale = 1 / unitOnPage; return true;
  // The logarithm lets sizes grow far more slowly than the view shrinks: for 0.01 on the page it
  // gives about 4.6 where the sheet scale gives 100.
  case ScaleControl_Adaptive:
    *scale = std::log(1 + 1 / unitOnPage);
    // Beyond the limit the scale is written all the same, but the result is false and it shouldn't
    // be used.
    return *scale < maxAdaptiveScreenScale(m_modelSizeForAdaptiveScaling);
  default: return false;
  }
}

double GView::getGlobalPickEps(XYZ const& point, XYZ const* dir) const {
  return isPerspective() ? getGlobalPickEpsPerspective(point, dir) : getGlobalPickEps_NON_PERSPECTIVE();
}
double GView::getGlobalPickEpsPerspective(XYZ const& point, XYZ const* dir) const {
  double scale;
  // A point at the origin counts as not given, and the tolerance is then the one for parallel
  // views.
  bool const isFound =
      !point.isZero() && computeScreenGlobalScale(ScaleControl_Sheet, point, &scale, dir ? *dir : XYZ());
  return isFound ? getPagePickEps() * scale : getGlobalPickEps_NON_PERSPECTIVE();
}

double GView::getLocalPickEps(XYZ const* point, XYZ const* dir) const {
  // The tolerance is constant on the page, so it shrinks in local units as the view is enlarged: 5
  // on the page at a scale of 20 is 0.25.
  return isPerspective() ? getLocalPickEpsPerspective(point, dir) : getPagePickEps() / localToPageScale();
}
double GView::getLocalPickEpsPerspective(XYZ const* point, XYZ const* dir) const {
  double scale;
  bool const isFound = point && !point->isZero() && computeScreenScale(ScaleControl_Sheet, *point, &scale, dir);
  return isFound ? getPagePickEps() * scale : getPagePickEps() / localToPageScale();
}

// --- Nested coordinates

void GView::pushLocalTrf(Trf const& trf, double scale, bool flipMirror, ScaleControl control) {
  // Only Adaptive can be switched on by a level. Any other value inherits the current one, so
  // everything nested within an adaptive level stays adaptive.
  m_stack.pushLocalTrf(trf, scale, flipMirror, control == ScaleControl_Adaptive ? control : m_stack.getScaleControl());
  // Must come before the clipper is told, which needs the new level's global to local matrix.
  setCombinedTrf();
  try {
    if (m_clippers.model) m_clippers.model->pushClipPlanes(getGlobalToLocalTrf());
  } catch (...) {
    // Takes the level off again, so that a failed push leaves the stack as deep as the clipper's
    // planes.
    m_stack.popLocalTrf();
    cacheViewVectors();
    throw;
  }
}

void GView::popLocalTrf(bool) {
  m_stack.popLocalTrf();
  // The matrices come back with the saved level, but the view vectors and the eye aren't kept on
  // the stack and have to be computed anew.
  cacheViewVectors();
  if (m_clippers.model) m_clippers.model->popClipPlanes();
}

// Pops the clip planes along with each level. Does nothing if the stack is already at that level
// or above it.
void GView::returnToLevel(int level) {
  while (getLevel() > level) popLocalTrf(false);
}

void GView::appendLocalTrf(Trf const& trf) {
  bool isMirroring = false;
  double scale = 1;
  trf.isConformal(&isMirroring, &scale);
  m_stack.appendLocalTrf(trf, scale, isMirroring);
  setCombinedTrf();
  if (!m_clippers.model) return;
  Trf back;
  // trf leads from the new local coordinates to the former ones, so planes go the opposite way:
  // after a shift by 5 along x, a plane at x = 8 is at x = 3.
  trf.invert(&back);
  m_clippers.model->transformClipPlanes(back);
}

bool GView::validateTrf(Trf const& trf, bool allowScaling, double* scale, bool* mirrored) {
  double found = 1;
  if (!trf.isConformal(mirrored, &found)) return false;
  if (scale) *scale = found;
  // The scale found is handed out even if it is the reason for refusing.
  return allowScaling || std::abs(found - 1) < gfx::zeroTol;
}

void GView::setCombinedTrf() {
  m_stack.initTransforms(m_parameters);
  cacheViewVectors();
}

void GView::cacheViewVectors() {
  Trf const& toGlobal = m_parameters.getViewFrameToGlobalTrfWithViewScale();
  for (int axis = 0; axis < 3; ++axis) {
    XYZ& v = m_viewVectors[axis];
    // Takes each page axis through projection and global to local coordinates. Scales on the way
    // change its length, hence the normalizing below; a vector of length zero stays zero.
    v = getGlobalToLocalTrf().transformVector(toGlobal.transformVector(getPageToProjTrf().getColumn(axis)));
    double const length = v.length();
    if (length > 0) v = 1 / length * v;
    else dbgWarn(8, "GraphUtil/GView", "makeUnit length is too short!");
  }
  // The eye is the origin of the view frame.
  m_localEyePos = getGlobalToLocalTrf().transformPoint(toGlobal.getTranslation());
}

// --- Clippers

GView::Clippers::Clippers(Clippers const& other) : model(other.model ? new GViewModelClipper(*other.model) : nullptr) {
  // A copied set has clippers of its own. Its page clipper exists even if the other had none,
  // whereas a missing model clipper stays missing.
  GViewPageClipper const none;
  page = new GViewPageClipper(other.page ? *other.page : none);
}
GView::Clippers::Clippers() = default;
GView::Clippers::~Clippers() = default;

// The caller becomes the owner, even though the view is const.
Owner<GViewModelClipper> GView::acquireModelClipper() const { return std::move(m_clippers.model); }
void GView::setModelClipper(GViewModelClipper* clipper) { m_clippers.model = clipper; }
void GView::setPageClipper(GViewPageClipper* clipper) { m_clippers.page = clipper; }
GViewPageClipper* GView::getPageClipperForWrite() const {
  // Made on first demand; until then getCurPageClipRect answers null, which getPageClippedRect
  // takes as nothing to find.
  if (!m_clippers.page) m_clippers.page = new GViewPageClipper;
  return m_clippers.page.get();
}
Outline2d const* GView::getCurPageClipRect() const {
  return m_clippers.page ? m_clippers.page->getCurPageClipRect() : nullptr;
}
void GView::setCurPageClipRect(Outline2d const& rect) { getPageClipperForWrite()->setCurPageClipRect(rect); }

// --- Commands in perspective views

bool enableWorkInPerspective() { return DebugModes::EnableAllCommandsInPerspective.isOn(); }
// On unless the debug mode turns it off, the reverse of enableWorkInPerspective. Editing needs
// just one of the three switches, so it is on by default as well.
bool enableValidWorkInPerspective() { return !DebugModes::DisableValidCommandsInPerspective.isOn(); }
bool enableEditingInPerspective() {
  return enableWorkInPerspective() || enableValidWorkInPerspective() || DebugModes::EnableEditingInPerspective.isOn();
}
