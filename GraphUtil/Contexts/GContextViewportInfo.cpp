/*
 * Keeps the rectangles, visible ranges and cropping of one viewport, and turns its pixel
 * rectangles into page ones. Clip and map rectangles that come in through setters are cut to the
 * canvas's view or tile, so without a canvas they end up empty. The page getters convert anew at
 * each call and so follow later changes. A new crop outline drops the old triangles: set the
 * outline first, then its topology.
 */
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "GraphUtil/Contexts/PageRect.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"

// The canvas pointer is declared ahead of the rectangles, so it is set before getViewRect() and
// getTileRect() read it here. The clip rectangles take the argument uncut, unlike in their
// setters.
GContextViewportInfo::GContextViewportInfo(GContextCanvasInfo const* canvas, CRect const& rect, GView* view)
  : m_GView(view), m_canvasInfo(canvas), m_viewClipRect(rect), m_tileClipRect(rect), m_viewMapRect(getViewRect()),
    m_tileMapRect(getTileRect()) {}
GContextViewportInfo::GContextViewportInfo(GContextViewportInfo const& other) = default;
GContextViewportInfo& GContextViewportInfo::operator=(GContextViewportInfo const& other) = default;
GContextViewportInfo::~GContextViewportInfo() = default;

void GContextViewportInfo::getFrustum(double* lo, double* hi, double* nearDist, double* farDist) const {
  double unused;
  getFrustum(lo, hi, nearDist, farDist, &unused, &unused);
}
void GContextViewportInfo::getFrustum(double* lo, double* hi, double* nearDist, double* farDist, double* nearDist2,
                                      double* farDist2) const {
  std::copy_n(m_frustumLo, 2, lo);
  std::copy_n(m_frustumHi, 2, hi);
  *nearDist = m_near;
  *farDist = m_far;
  *nearDist2 = m_near2;
  *farDist2 = m_far2;
}
void GContextViewportInfo::setFrustum(double const* lo, double const* hi, double nearDist, double farDist,
                                      double nearDist2, double farDist2) {
  std::copy_n(lo, 2, m_frustumLo);
  std::copy_n(hi, 2, m_frustumHi);
  m_near = nearDist;
  m_far = farDist;
  m_near2 = nearDist2;
  m_far2 = farDist2;
}

static CRect const empty;
CRect const& GContextViewportInfo::getViewRect() const { return m_canvasInfo ? m_canvasInfo->getViewRect() : empty; }
CRect const& GContextViewportInfo::getTileRect() const { return m_canvasInfo ? m_canvasInfo->getTileRect() : empty; }
// Works on its own copy of the rectangle. For example, a width from 10 to 200 cut to a view from 0
// to 100 leaves 10 to 100.
static CRect cut(CRect rect, CRect const& to) {
  rect.IntersectRect(rect, to);
  return rect;
}
CRect GContextViewportInfo::cutToView(CRect const& rect) const { return cut(rect, getViewRect()); }
CRect GContextViewportInfo::cutToTile(CRect const& rect) const { return cut(rect, getTileRect()); }

void GContextViewportInfo::getPageClipRect(CRect* rect) const { *rect = gfx::toPage(m_viewClipRect); }
void GContextViewportInfo::getPageClipRect(Outline2d* rect) const { *rect = gfx::toPageOutline(m_viewClipRect); }
void GContextViewportInfo::getPageViewBoundRect(Outline2d* rect) const {
  *rect = gfx::toPageOutline(getViewBoundRect());
}
void GContextViewportInfo::getPageViewRect(Outline2d* rect) const {
  // Without a canvas the view rectangle is empty, so this test has to come before the print mode
  // is read through the pointer.
  bool const isRedrawn = !getViewRect().IsRectEmpty() && m_canvasInfo->getPrintMode() == PrintMode_Screen;
  *rect = gfx::toPageOutline(isRedrawn ? getViewRect() : m_viewClipRect);
}

void GContextViewportInfo::setDrawProvider(GDrawProvider* provider) { m_drawProvider = provider; }
void GContextViewportInfo::setElementInfo(GContextElementInfo* info) { m_elementInfo = info; }
void GContextViewportInfo::setCameraInfo(RenderingAsset const* asset) {
  // Handing back the record's own copy changes nothing, and so the copy is never assigned to
  // itself.
  if (asset == getCameraInfo()) return;
  if (asset) m_cameraInfo = *asset;
  else m_cameraInfo.reset();
}
void GContextViewportInfo::setNonRectCropRegion(Arr<UV> const& vertices) {
  m_cropRegion = vertices;
  setNonRectCropRegionTopology(nullptr);
}
void GContextViewportInfo::setNonRectCropRegionTopology(FacetedTopology* topology) { m_cropTopology = topology; }
