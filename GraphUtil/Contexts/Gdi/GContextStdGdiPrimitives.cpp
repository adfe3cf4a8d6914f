#include "GNodes/Curves/GArc.h"
#include "GraphUtil/Contexts/GContextArcDrawInfo.h"
#include "GraphUtil/Contexts/GContextPointCloudDrawInfo.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Selected.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>
#include <numbers>

// Lines, polygons, points and arcs: from the model to the page, cut to what lies near the view, and to the device.

namespace {

Outline2d getClipBox(GContextViewportInfo const& viewport, double margin) {
  Outline2d box;
  viewport.getPageViewRect(&box);
  return {box.xMin - margin, box.yMin - margin, box.xMax + margin, box.yMax + margin};
}
// Lines may reach out of the view so far that their ends and wide pens aren't seen.
Outline2d getLineClipBox(GContextViewportInfo const& viewport) { return getClipBox(viewport, 300); }

bool hasPlace(double const* p) { return std::isfinite(p[0]) && std::isfinite(p[1]); }
bool havePlaces(Arr<double[3]> const& polygon) {
  bool const all = std::all_of(polygon.begin(), polygon.end(), hasPlace);
  if (!all) dbgWarn(8, "GraphUtil/GContextStdGdi", "A polygon has corners that are nowhere. It isn't drawn.");
  return all;
}

// Rounding noise below a whole number doesn't move a line. What is too large was clipped.
int toPixel(double page) { return int(page + 1e-9); }

// Where points of the model lie on the page. A matrix tells it when asked, but not in perspective and broken views:
// there they are mapped beforehand, into the room that is given for it.
class PagePoints {
public:
  PagePoints(GView const& view, double const (*points)[3], int count, Arr<double[3]>* room) : m_points(points) {
    if (!view.isViewBroken() && view.getLocalToPageTrf().isAffine()) {
      m_toPage = view.getLocalToPageTrf();
      return;
    }
    room->resize(count);
    for (int i = 0; i < count; ++i) view.localToPage(points[i], (*room)[i]);
    m_points = room->data();
  }
  XYZ operator[](int i) const {  // z is 0: nobody asks for it
    auto const [x, y, z] = m_points[i];
    auto const& m = m_toPage.m;
    return {m[0][0] * x + m[0][1] * y + m[0][2] * z + m[0][3], m[1][0] * x + m[1][1] * y + m[1][2] * z + m[1][3], 0};
  }

private:
  double const (*m_points)[3];
  Trf4 m_toPage;
};

void toPage(GView const& view, Arr<double[3]> const& points, int first, int count, Arr<double[3]>* page) {
  page->resize(count);
  PagePoints const mapped(view, points.data() + first, count, page);
  for (int i = 0; i < count; ++i) std::copy_n(mapped[i].data(), 3, (*page)[i]);
}

}

// Lines

void GContextStdGdi::_moveTo(double const* p) { m_dc->MoveTo(toPixel(p[0]), toPixel(p[1])); }
void GContextStdGdi::_lineTo(double const* p) { m_dc->LineTo(toPixel(p[0]), toPixel(p[1])); }

void GContextStdGdi::_drawLine(double const* p0, double const* p1, Outline2d const& clipBox) {
  double from[3] = {p0[0], p0[1], p0[2]}, to[3] = {p1[0], p1[1], p1[2]};
  if (!GContextUtil::clippedLine(clipBox, from, to) || !hasPlace(from) || !hasPlace(to)) return;
  _moveTo(from);
  _lineTo(to);
}

void GContextStdGdi::drawSolidLine(double const* p0, double const* p1) {
  addNumDrawnLines(1);
  if (!selectPen()) return;
  try {
    GContextViewportInfo const& viewport = getViewportInfo();
    double from[3], to[3];
    viewport.getGView()->localToPage(p0, from);
    viewport.getGView()->localToPage(p1, to);
    if (vecAlmostEqual(from, to)) ++to[0];  // a dot of a hatch
    _drawLine(from, to, getLineClipBox(viewport));
  } catch (std::exception const&) {
    dbgWarn(5, "GraphUtil/GContextStdGdi", "Exception in GContextStdGdi::drawSolidLine().");
  }
}

void GContextStdGdi::drawLine(double const* p0, double const* p1) {
  GLinePatternRenderNode const& pattern = getLinePatternNode();
  if (!pattern.getLinePatternId().isValid()) return drawSolidLine(p0, p1);
  if (selectPen())
    GContextUtil::drawDashedPolyLine(getGView(), p0, p1, pattern.getLinePatternSegments(), pattern.getScreenSized(),
                                     _solidOutput());
}

void GContextStdGdi::drawPolyline(Arr<double[3]> const& points, bool filled) {
  if (points.size() < 2 || !selectPen()) return;
  GLinePatternRenderNode const& pattern = getLinePatternNode();
  if (filled) drawFilledPolygon(points);
  else if (!pattern.getLinePatternId().isValid()) drawSolidPolyline(points);
  else
    GContextUtil::drawDashedPolyLine(getGView(), points, pattern.getLinePatternSegments(), pattern.getScreenSized(),
                                     _solidOutput());
}

// Lines between points near the view go to the device together; only the others have to be cut.
void GContextStdGdi::drawSolidPolyline(Arr<double[3]> const& points) {
  try {
    Outline2d const clipBox = getLineClipBox(getViewportInfo());
    int const count = points.size();
    PagePoints const page(*getGView(), points.data(), count, &m_pagePoints);
    auto const cutLineTo = [&](int i) { _drawLine(page[i - 1].data(), page[i].data(), clipBox); };
    if (m_pixels.size() < count) m_pixels.resize(count);
    CPoint* const pixels = m_pixels.data();
    for (int begin = 0, end = 0; begin < count; begin = ++end) {
      // Points from begin on are near the view, the one at end isn't. Their pixels:
      int numPixels = 0;
      CPoint last{INT_MIN, INT_MIN};
      for (; end < count; ++end) {
        XYZ const point = page[end];
        if (!clipBox.containsPoint(point.data())) break;
        CPoint const pixel{toPixel(point.x), toPixel(point.y)};
        pixels[numPixels] = pixel;
        // From afar most points fall on the pixel of the one before. The processor can't guess which ones, so no branch
        // depends on it.
        numPixels += (pixel.x != last.x) | (pixel.y != last.y);
        last = pixel;
      }
      if (begin > 0 && begin < end) cutLineTo(begin);
      m_dc->DrawLines(pixels, std::max(numPixels, std::min(end - begin, 2)));  // two at least, else a dot is lost
      if (end > 0 && end < count) cutLineTo(end);
    }
  } catch (std::exception const&) {
    dbgWarn(5, "GraphUtil/GContextStdGdi", "Exception in GContextStdGdi::drawPolyLine().");
  }
}

// Areas

void GContextStdGdi::drawFilledPolygon(Arr<double[3]> const& points) {
  toPage(*getGView(), points, 0, points.size(), &m_pagePoints);
  if (!GContextUtil::clipPolygonDouble(getLineClipBox(getViewportInfo()), m_pagePoints, &m_clippedPoints, 0) ||
      m_clippedPoints.size() < 2 || !havePlaces(m_clippedPoints))
    return;
  m_dc->BeginPath();
  _moveTo(m_clippedPoints[0]);
  for (int i = 1; i < m_clippedPoints.size(); ++i) _lineTo(m_clippedPoints[i]);
  m_dc->EndPath();
  CBrush brush(getColorNode().getColor());
  gfx::Selected const selected(m_dc, &brush);
  m_dc->StrokeAndFillPath();
}

void GContextStdGdi::drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) {
  if (loopSizes.empty() || !selectPen()) return;
  // Areas forgive noise on both sides of zero, as they are cut a little outside of the view. Else there were gaps
  // between them and their outlines.
  auto const toCorner = [](double page) { return int(page + std::copysign(1e-9, page)); };
  Outline2d const clipBox = getClipBox(getViewportInfo(), 0);
  m_pixels.clear();
  m_polygonSizes.clear();
  int first = 0;
  for (int size : loopSizes) {
    toPage(*getGView(), points, first, size, &m_pagePoints);
    first += size;
    if (!GContextUtil::clipPolygonDouble(clipBox, m_pagePoints, &m_clippedPoints, 2) || !havePlaces(m_clippedPoints))
      continue;
    m_polygonSizes.append(m_clippedPoints.size());
    for (double const(&p)[3] : m_clippedPoints) m_pixels.append({toCorner(p[0]), toCorner(p[1])});
  }
  if (m_polygonSizes.empty()) return;

  CBrush brush(getColorNode().getColor());
  if (!DebugModes::GfxUseNewMethodForPolygonsDrawing.isOn()) {
    m_dc->FillRgn(CRgn(m_pixels.data(), m_polygonSizes.data(), m_polygonSizes.size(), ALTERNATE), brush);
    return;
  }
  CPen pen(1, brush.color);
  gfx::Selected const selectedPen(m_dc, &pen);
  gfx::Selected const selectedBrush(m_dc, &brush);
  m_dc->PolyPolygon(m_pixels.data(), m_polygonSizes.data(), m_polygonSizes.size());
}

void GContextStdGdi::drawOutline(Outline const& box) {
  if (!box.isNonEmpty() || !selectPen()) return;
  Outline page;
  getGView()->localToPage(box, &page);
  Outline2d visible;
  if (!visible.setToIntersection({page[0].x, page[0].y, page[1].x, page[1].y}, getLineClipBox(getViewportInfo())))
    return;
  int const left = int(visible.xMin), bottom = int(visible.yMin), right = int(visible.xMax), top = int(visible.yMax);
  CPoint const corners[] = {{left, bottom}, {right, bottom}, {right, top}, {left, top}, {left, bottom}};
  m_dc->Polyline(corners, int(std::size(corners)));
}

// A dot as large as the line is wide
void GContextStdGdi::drawPoint(double const* p) {
  GContextViewportInfo const& viewport = getViewportInfo();
  GView const* const view = viewport.getGView();
  if (!m_dc || !view) return;
  double page[3];
  view->localToPage(p, page);
  double const half = m_pageLineWidth.getLineWidth() * 0.5;
  Outline2d visible;
  if (!visible.setToIntersection({page[0] - half, page[1] - half, page[0] + half, page[1] + half},
                                 getClipBox(viewport, 0)))
    return;
  auto const round = [](double page) { return int(page + std::copysign(0.5, page)); };  // faster than std::round
  CRect const dot{round(visible.xMin), round(visible.yMin), round(visible.xMax), round(visible.yMax)};
  CBrush brush(getColorNode().getColor());
  if (m_pageLineWidth.getRoundLinesEnd()) return m_dc->FillEllipse(dot, brush.color);
  CPen pen(0, brush.color);
  gfx::Selected const selectedBrush(m_dc, &brush);
  gfx::Selected const selectedPen(m_dc, &pen);
  m_dc->Rectangle(dot);
}

// A dab of the pen for each point. Clouds that are sorted by colour need few pens.
void GContextStdGdi::drawPointCloud(GContextPointCloudDrawInfo const& info) {
  if (!m_dc || !getGView()) return;
  deselectPen();
  CPen pen(gfx::truncToInt(m_pageLineWidth.getLineWidth()));
  gfx::Selected const selected(m_dc, &pen);
  GView const& view = *getGView();
  Outline2d const clipBox = getClipBox(getViewportInfo(), 0);
  bool const isSwapped = !gfx::isRedLowest(info.colorEncoding);
  for (GColoredPoint const& point : info.points) {
    double page[3] = {point.x, point.y, point.z};
    view.localToPage(page, page);
    if (!clipBox.containsPoint(page)) continue;
    COLORREF const color = (isSwapped ? gfx::swapRedAndBlue(point.color) : point.color) & 0xFFFFFF;
    if (color != pen.color) {
      pen.color = color;
      m_dc->SelectObject(&pen);
    }
    int const x = toPixel(page[0]), y = toPixel(page[1]);
    m_dc->MoveTo(x, y);
    m_dc->LineTo(x + 1, y);
  }
}

// Arcs

bool GContextStdGdi::drawArc(GArc const& arc) {
  GView const* const view = getGView();
  bool const isClipped = getClippingNode().getModelClipping() && view->getModelClipper();
  int dir = 0;
  if (isClipped || !GContextUtil::canUseGdiArc(arc, view, getLinePatternNode().getLinePatternId(), &dir)) return false;
  drawArc(GContextArcDrawInfo(arc, view, dir, &m_arcPoints));
  return true;
}

// In perspective views circles shrink with their distance.
static double getPageRadius(GView const& view, GContextArcDrawInfo const& info, double const* pageCenter) {
  if (!view.isPerspective()) return view.localToPageScale() * info.getRadius();
  double right[3], side[3];
  view.getViewVectors(right, nullptr, nullptr);
  vecLinCom(info.getCenter().data(), info.getRadius(), right, side);
  view.localToPage(side, side);
  return std::hypot(side[0] - pageCenter[0], side[1] - pageCenter[1]);
}

void GContextStdGdi::drawArc(GContextArcDrawInfo const& info) {
  if (!selectPen()) return;
  GView const& view = *getGView();
  if (view.getTesselationScale() <= 1e-9) return dbgWarn(8, "GraphUtil/GContextStdGdi", "Invalid GView");
  Outline2d const clipBox = getClipBox(getViewportInfo(), 1000 / view.getTesselationScale() + 300);
  double center[3];
  view.localToPage(info.getCenter().data(), center);
  toPage(view, *info.getPoints(), 0, info.getPoints()->size(), &m_pagePoints);
  double const sweep = info.isBounded() ? info.getEndParams()[1] - info.getEndParams()[0] : 2 * std::numbers::pi;
  bool const isWhole = sweep > 2 * std::numbers::pi - gfx::zeroTol;
  auto const toPixel = [](double page) { return gfx::truncToInt(page + 0.5); };
  auto const toPixels = [&](double const* p) { return CPoint{toPixel(p[0]), toPixel(p[1])}; };
  COLORREF const color = getColorNode().getColor();

  if (info.getMode() == 0) {  // filled, with points all along the arc
    GContextUtil::toFilledArea(sweep, center, &m_pagePoints);
    if (!GContextUtil::clipPolygonDouble(clipBox, m_pagePoints, &m_clippedPoints, 0) || m_clippedPoints.size() < 3)
      return;
    m_pixels.clear();
    for (double const(&p)[3] : m_clippedPoints) m_pixels.append(toPixels(p));
    int const size = m_pixels.size();
    m_dc->FillRgn(CRgn(m_pixels.data(), &size, 1, ALTERNATE), CBrush(color));
    return;
  }

  if (!clipBox.containsPoint(center)) return;
  CBrush brush(info.isFilled() ? color : gfx::noColor);
  gfx::Selected const selected(m_dc, &brush);
  double const radius = getPageRadius(view, info, center);
  CRect const box{toPixel(center[0] - radius), toPixel(center[1] + radius), toPixel(center[0] + radius),
                  toPixel(center[1] - radius)};
  if (isWhole) return m_dc->Ellipse(box);

  CPoint start = toPixels(m_pagePoints[0]), end = toPixels(m_pagePoints[1]);
  if (info.getMode() == 1) std::swap(start, end);  // the device turns clockwise on the page
  auto const areNear = [](int a, int b) { return std::abs(double(a) - b) <= 1; };
  if (areNear(start.x, end.x) && areNear(start.y, end.y)) {
    // So close together, the ends don't tell the device whether a little or nearly all of the circle is meant.
    if (sweep > std::numbers::pi) return m_dc->Ellipse(box);
    CPoint const corners[] = {start, end, toPixels(center)};
    return m_dc->Polygon(corners, info.isFilled() ? 3 : 2);
  }
  if (info.isFilled()) m_dc->Pie(box, start, end);
  else m_dc->Arc(box, start, end);
}
