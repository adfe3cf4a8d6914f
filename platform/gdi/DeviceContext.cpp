/*
 * Carries out the calls of a CDC: each drawing or changing call is recorded, then alters the state
 * in Device or maps its logical coordinates and hands pixels to Device's painting methods.
 * Selected pens, brushes and fonts are copied, while a bitmap is only pointed to. Between
 * BeginPath and EndPath lines and polygons are gathered in pixels instead of painted, and the
 * finished path is then filled or made into a clip region. The map is rebuilt whenever the
 * transform or the viewport origin changes.
 */
#include "platform/gdi/Device.h"
#include "platform/gdi/RegionPixels.h"
#include "platform/gdi/Window.h"
#include <cmath>

using gfx::Device;

namespace {

// The corners of a rectangle, one after the other around it
std::array<CPoint, 4> getCorners(CRect const& r) {
  return {{{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}}};
}

}

namespace gfx {

Map::Map(XFORM const& transform, CPoint origin)
  : xx(transform.eM11), xy(transform.eM12), yx(transform.eM21), yy(transform.eM22),
    dx(double(transform.eDx) + origin.x), dy(double(transform.eDy) + origin.y) {
  // The bound of 2 to the 30th leaves room in an int for the shift and the 1 that a flip adds to
  // it.
  auto const isWholeNumber = [](double shift) { return std::abs(shift) < 0x1p30 && shift == std::floor(shift); };
  isWhole = xy == 0 && yx == 0 && std::abs(xx) == 1 && std::abs(yy) == 1 && isWholeNumber(dx) && isWholeNumber(dy);
  if (isWhole) {
    flipX = xx < 0 ? -1 : 0;
    flipY = yy < 0 ? -1 : 0;
    // A flip by x ^ -1 gives -x - 1, and the shift makes up for the 1. With xx = -1 and dx = 10
    // the shift is 11, and x = 5 becomes -6 + 11 = 5.
    shiftX = int(dx) - flipX;
    shiftY = int(dy) - flipY;
  }
}

void Device::mapPoints(CPoint const* points, std::size_t count) {
  // Only grows, to save allocations. Behind count there may be points of earlier calls, so users
  // must pass their own count along.
  if (mapped.size() < count) mapped.resize(count);
  for (std::size_t i = 0; i < count; ++i) mapped[i] = map(points[i]);
}

// The start is stored only for a new figure; later it is the point already there. MoveTo(0, 0),
// LineTo(5, 0), LineTo(5, 5) makes one figure of 3 points.
void Device::Path::addLine(CPoint from, CPoint to) {
  if (!hasOpenFigure) addFigure(&from, 1);
  // Has to follow addFigure, which closes the figure.
  hasOpenFigure = true;
  points.push_back(to);
  ++counts.back();
}

void Device::Path::addFigure(CPoint const* corners, int count) {
  points.insert(points.end(), corners, corners + count);
  counts.push_back(count);
  hasOpenFigure = false;
}

Screen& screen() {
  // Made at the first call, so it is ready even for a CDC constructed before main.
  static Screen screen;
  return screen;
}

}

CPen::CPen(COLORREF color, std::span<int const> lengths) : width(1), color(color) {
  // Lengths beyond the room in the pen are dropped.
  for (int length : lengths.first(std::min(lengths.size(), this->lengths.size()))) this->lengths[count++] = length;
}

CDC::CDC() : dpi(gfx::screen().dpi), m_device(new Device) {}
CDC::~CDC() = default;

// Points at the window's own picture, so painting goes straight into it. Without a window there is
// no bitmap and nothing gets painted.
CClientDC::CClientDC(CWnd* window) { Device::of(*this).bitmap = window ? &window->picture : nullptr; }

// ---- Selected objects ----

CPen* CDC::SelectObject(CPen* pen) {
  // A null pen changes nothing and gives null back.
  CPen* const before = m_device->pen.select(pen);
  if (!pen) return nullptr;
  CPen& current = m_device->pen.current;
  // Corrects only the copy; the caller's pen stays as it is. withDashes relies on this: it reads
  // count lengths unchecked, and negative ones could keep it from advancing.
  current.count = std::clamp(current.count, 0, int(current.lengths.size()));
  for (int& length : std::span(current.lengths).first(std::size_t(current.count))) length = std::max(length, 0);
  Device::record("SelectPen", pen->width, pen->color, std::span(pen->lengths).first(current.count));
  return before;
}

CPen* CDC::GetCurrentPen() const { return m_device->pen.given; }

CBrush* CDC::SelectObject(CBrush* brush) {
  if (brush) Device::record("SelectBrush", brush->color);
  return m_device->brush.select(brush);
}

CFont* CDC::SelectObject(CFont* font) {
  if (font) {
    LOGFONTW const& f = font->getLogFont();
    Device::record("SelectFont", f.lfHeight, f.lfWidth, f.lfEscapement, f.lfWeight, int(f.lfItalic),
                   int(f.lfUnderline));
  }
  return m_device->font.select(font);
}

CBitmap* CDC::SelectObject(CBitmap* bitmap) {
  if (bitmap) Device::record("SelectBitmap", bitmap->width, bitmap->height);
  else Device::record("SelectBitmap");
  // Unlike with pens, null does take effect here: it detaches the bitmap, and the result is then
  // null and not the earlier one.
  CBitmap* const before = std::exchange(m_device->bitmap, bitmap);
  return bitmap ? before : nullptr;
}

CBrush* CDC::SelectStockObject() {
  Device::record("SelectStockObject");
  // The brush has no colour, so figures painted with it keep only their outline.
  return m_device->brush.select(&m_device->hollowBrush);
}

// ---- State ----

void CDC::SetWorldTransform(XFORM const& transform) {
  Device::record("SetWorldTransform", transform.eM11, transform.eM12, transform.eM21, transform.eM22, transform.eDx,
                 transform.eDy);
  m_device->transform = transform;
  m_device->map = {m_device->transform, m_device->viewportOrigin};
}

XFORM const& CDC::GetWorldTransform() const { return m_device->transform; }

void CDC::SetViewportOrg(CPoint origin) {
  Device::record("SetViewportOrg", origin);
  m_device->viewportOrigin = origin;
  m_device->map = {m_device->transform, m_device->viewportOrigin};
}

CPoint CDC::GetViewportOrg() const { return m_device->viewportOrigin; }

void CDC::LPtoDP(CPoint* points, int count) const {
  for (int i = 0; i < count; ++i) points[i] = m_device->map(points[i]);
}

void CDC::LPtoDP(CRect* rect) const {
  // The corners aren't sorted: where the map flips an axis, left may end up greater than right.
  CPoint const topLeft = m_device->map({rect->left, rect->top}),
               bottomRight = m_device->map({rect->right, rect->bottom});
  *rect = {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y};
}

void CDC::SetROP2(RasterOp operation) {
  Device::record("SetROP2", operation);
  m_device->operation = operation;
}

void CDC::SetPolyFillMode(PolyFillMode mode) {
  Device::record("SetPolyFillMode", mode);
  m_device->fillMode = mode;
}

void CDC::SetBkColor(COLORREF color) {
  Device::record("SetBkColor", color);
  m_device->background = color;
}

void CDC::SetTextColor(COLORREF color) {
  Device::record("SetTextColor", color);
  m_device->textColor = color;
}

void CDC::SetBkMode(BackgroundMode mode) {
  Device::record("SetBkMode", mode);
  m_device->backgroundMode = mode;
}

void CDC::SetTextAlign(int alignment) {
  Device::record("SetTextAlign", alignment);
  m_device->textAlignment = alignment;
}

int CDC::GetTextAlign() const { return m_device->textAlignment; }

void CDC::SelectClipRgn(CRgn region) {
  // Asked first so that the region's box is worked out only for a record. It must also happen
  // before the region is moved away.
  if (Device::callRecord)
    region ? Device::record("SelectClipRgn", region.GetRgnBox()) : Device::record("SelectClipRgn");
  m_device->setClipRegion(std::move(region));
}

CRgn const& CDC::GetClipRgn() const { return m_device->clipRegion; }

// ---- Lines ----

void CDC::MoveTo(int x, int y) {
  Device::record("MoveTo", x, y);
  m_device->position = {x, y};
  // A dash pattern starts at each MoveTo and runs on through the LineTo calls after it.
  m_device->dashPosition = 0;
  if (m_device->isCollecting) m_device->path.hasOpenFigure = false;
}

void CDC::LineTo(int x, int y) {
  Device::record("LineTo", x, y);
  Device& device = *m_device;
  // Both ends go through the map as it is now, so a transform set since the last call also moves
  // the start.
  CPoint const from = device.map(device.position), to = device.map({x, y});
  device.position = {x, y};
  if (device.isCollecting) device.path.addLine(from, to);
  else device.paintLine(from, to);
}

void CDC::DrawLines(CPoint const* points, int count) {
  Device& device = *m_device;
  if (count < 2) return;
  // Each pair is passed on as a MoveTo and a LineTo. So a path gets a separate figure for each
  // line, and a record shows the plain calls.
  if (device.isCollecting || Device::isRecording()) {
    for (int i = 1; i < count; ++i) {
      MoveTo(points[i - 1].x, points[i - 1].y);
      LineTo(points[i].x, points[i].y);
    }
    return;
  }
  // Leaves the position where the single calls would have left it.
  device.position = points[count - 1];
  device.paintLines({points, std::size_t(count)});
}

void CDC::Polyline(CPoint const* points, int count) {
  bool const isDashed = m_device->pen.current.count > 0;
  // DrawLines starts the dashes anew at each point and splits a path into single lines. So dashed
  // pens, paths and records take the loop below, which keeps the polyline in one piece. That loop
  // needs at least one point.
  if (!isDashed && !m_device->isCollecting && !Device::isRecording()) return DrawLines(points, count);
  MoveTo(points[0].x, points[0].y);
  for (int i = 1; i < count; ++i) LineTo(points[i].x, points[i].y);
}

// ---- Figures ----

void CDC::PolyPolygon(CPoint const* points, int const* counts, int polygons) {
  Device& device = *m_device;
  std::size_t count = 0;
  // Must count as the painting does, where negative numbers are 0, so that all points in use get
  // mapped.
  for (int i = 0; i < polygons; ++i) count += std::max(counts[i], 0);
  Device::record("PolyPolygon", std::span(points, count));
  device.mapPoints(points, count);
  if (!device.isCollecting) return device.paintFigures(device.mapped.data(), counts, polygons);
  CPoint const* figure = device.mapped.data();
  for (int i = 0; i < polygons; figure += std::max(counts[i++], 0))
    device.path.addFigure(figure, std::max(counts[i], 0));
}

// Painted at once even while a path is being collected; only lines and polygons go there.
void CDC::Rectangle(CRect const& box) {
  Device::record("Rectangle", box);
  int const count = 4;
  // The temporary array lives until the end of this statement, long enough for mapPoints to copy
  // from it.
  m_device->mapPoints(getCorners(box).data(), count);
  m_device->paintFigures(m_device->mapped.data(), &count, 1);
}

// The first half diameter points to +x, the second to -y: so an arc runs from the first to the second.
static gfx::Oval makeOval(gfx::Map const& map, CRect const& box) {
  // Sorted first, so a box given with swapped edges draws the same arc.
  int const left = std::min(box.left, box.right), right = std::max(box.left, box.right);
  int const low = std::min(box.top, box.bottom), high = std::max(box.top, box.bottom);
  return {map({left, high}), map({right, high}), map({left, low})};
}

void CDC::Ellipse(CRect const& box) {
  Device::record("Ellipse", box);
  m_device->paintOval(makeOval(m_device->map, box));
}

void CDC::FillEllipse(CRect const& box, COLORREF color) {
  Device::record("FillEllipse", box, color);
  m_device->fillOval(makeOval(m_device->map, box), color);
}

void CDC::Arc(CRect const& box, CPoint start, CPoint end) {
  Device::record("Arc", box, start, end);
  m_device->paintOval(makeOval(m_device->map, box), Device::OvalPart::Arc, m_device->map(start), m_device->map(end));
}

void CDC::Pie(CRect const& box, CPoint start, CPoint end) {
  Device::record("Pie", box, start, end);
  m_device->paintOval(makeOval(m_device->map, box), Device::OvalPart::Pie, m_device->map(start), m_device->map(end));
}

// ---- Areas ----

void CDC::FillSolidRect(CRect const& rect, COLORREF color) {
  Device::record("FillSolidRect", rect, color);
  int const count = 4;
  m_device->mapPoints(getCorners(rect).data(), count);
  // Replaces pixels whatever SetROP2 chose, whereas FrameRect follows the chosen operation.
  m_device->paintArea(m_device->mapped.data(), &count, 1, WINDING, color, R2_COPYPEN);
}

void CDC::FrameRect(CRect const& rect, COLORREF color) {
  Device::record("FrameRect", rect, color);
  m_device->mapPoints(getCorners(rect).data(), 4);
  m_device->paintFrame(m_device->mapped.data(), color);
}

void CDC::FillRgn(CRgn const& region, CBrush const& brush) {
  if (!region) return;
  Device& device = *m_device;
  gfx::Region const& of = *region.m_region;
  // A region that still has its polygons is mapped by their points, so slanted edges stay smooth
  // under a scaling transform. Otherwise its rectangles are painted as polygons of four corners.
  if (!of.counts.empty()) {
    Device::record("FillRgn", brush.color, of.points);
    device.mapPoints(of.points.data(), of.points.size());
    return device.paintArea(device.mapped.data(), of.counts.data(), int(of.counts.size()), of.mode, brush.color,
                            device.operation);
  }
  std::vector<CPoint> points;
  for (pixman_box32_t const& box : of.pixels.getRects())
    for (CPoint corner : getCorners({box.x1, box.y1, box.x2, box.y2})) points.push_back(corner);
  Device::record("FillRgn", brush.color, points);
  device.mapPoints(points.data(), points.size());
  // One entry of 4 for each rectangle: 12 points give 4, 4, 4.
  std::vector<int> const counts(points.size() / 4, 4);
  device.paintArea(device.mapped.data(), counts.data(), int(counts.size()), WINDING, brush.color, device.operation);
}

// ---- Paths ----

void CDC::BeginPath() {
  Device::record("BeginPath");
  m_device->path.points.clear();
  m_device->path.counts.clear();
  m_device->path.hasOpenFigure = false;
  // hasPath outlasts EndPath and tells that there is a path to use.
  m_device->hasPath = m_device->isCollecting = true;
}

void CDC::EndPath() {
  Device::record("EndPath");
  m_device->isCollecting = false;
}

void CDC::StrokeAndFillPath() {
  Device::record("StrokeAndFillPath");
  if (m_device->isCollecting || !m_device->hasPath) return;
  // Painting uses the path up; a second call does nothing until the next BeginPath. The points are
  // already pixels, so they aren't mapped again.
  m_device->hasPath = false;
  Device::Path const& path = m_device->path;
  m_device->paintFigures(path.points.data(), path.counts.data(), int(path.counts.size()));
}

void CDC::SelectClipPath() {
  Device::record("SelectClipPath");
  if (m_device->isCollecting || !m_device->hasPath) return;
  Device::Path const& path = m_device->path;
  CRgn region(path.points.data(), path.counts.data(), int(path.counts.size()), m_device->fillMode);
  // Narrows the present clip region and never widens it. The path stays usable, so it can still be
  // painted afterwards, within the new region.
  if (m_device->clipRegion) region.CombineRgn(m_device->clipRegion, RGN_AND);
  m_device->setClipRegion(std::move(region));
}
