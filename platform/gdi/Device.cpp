/*
 * Turns lines, areas, ellipses and shades into changed pixels of the selected bitmap. Figures
 * mostly become runs first, stretches of pixels in one row, which are cut to the visible area
 * before a loop made for the pixel size and raster operation writes them. Thin solid lines skip
 * the runs where the view is a single rectangle. Painting rests on what findVisible remembers of
 * the bitmap and the clip region, so getVisibleBox has to come before anything that reads
 * m_visible or touches pixels. m_inside and m_outline are scratch space that one figure at a time
 * may use, and dashPosition carries a dash pattern from line to line.
 */
#include "platform/gdi/Device.h"
#include "platform/gdi/Areas.h"
#include "platform/gdi/RegionPixels.h"
#include "platform/numerics/Numbers.h"
#include <cmath>
#include <cstring>
#include <numbers>

namespace gfx {
namespace {

// Whether a pixel is at the border of a figure is seen from those next to it.
CRect withNeighbours(CRect const& box) { return {box.left - 1, box.top - 1, box.right + 1, box.bottom + 1}; }

// The count must be at least 1: the short path for copying writes pixel[count - 1] without asking.
template<RasterOp operation, class Pixel>
[[gnu::always_inline]] inline void paintPixels(Pixel* pixel, int count, std::uint32_t color) {
  if constexpr (operation == R2_COPYPEN && std::is_same_v<Pixel, Pixel32>) {
    // Most runs are short, and the processor can't guess their lengths. So up to 16 pixels take the same path: some are
    // written twice.
    if (count < 4) {
      // These three places cover each short length: 0, 0, 0 for one pixel, 0, 1, 1 for two and 0,
      // 1, 2 for three.
      pixel[0] = pixel[count / 2] = pixel[count - 1] = color;
      return;
    }
    std::uint32_t const four[] = {color, color, color, color};
    // Blocks of four are held back at last, so none reaches past the end. With 21 pixels last is
    // 17: the first round writes 0 to 15, the second starts blocks at 16, 17, 17 and 17.
    for (Pixel* const last = pixel + count - 4;; pixel += 16) {
      for (int i = 0; i < 16; i += 4) std::memcpy(std::min(pixel + i, last), four, sizeof four);
      if (last - pixel <= 12) return;
    }
  } else
    for (int i = 0; i < count; ++i) pixel[i] = combine<operation>(pixel[i], color);
}

// Calls use(begin, end) for the steps of a range that a dashed pen paints. The pattern began at step -offset.
template<class Use>
void withDashes(CPen const& pen, std::int64_t offset, std::int64_t begin, std::int64_t end, Use use) {
  std::int64_t length = 0;
  for (int i = 0; i < pen.count; ++i) length += pen.lengths[i];
  // Without any length the loop below could not advance, so such a pen paints a solid line.
  // Lengths can't be negative here, because selecting the pen raises them to 0.
  if (length == 0) return use(begin, end);
  // Goes back to where the pattern last began, at or before begin. With lengths 3 and 2, offset 0
  // and begin 7 that is step 5; the dash then covers 5 to 8, of which 7 and 8 are still to be
  // painted.
  std::int64_t dash = begin - (begin + offset) % length;
  while (dash < end)
    for (int i = 0; i < pen.count; i += 2) {
      // A dash of d steps ends with the pixel after them. Where no gap follows, that one is the next dash's first.
      std::int64_t const gap = dash + pen.lengths[i], last = std::min(gap + 1, end);
      if (begin < last) use(std::max(begin, dash), last);
      // Keeps a pixel shared by two dashes from being painted twice, which would show with
      // R2_NOTXORPEN.
      begin = std::max(begin, last);
      dash = gap + (i + 1 < pen.count ? pen.lengths[i + 1] : 0);
    }
}

// The pixels of a closed line that a dashed pen paints. getPlace(column, row) gives their order.
template<class GetPlace> void addDashes(Runs& dashes, CPen const& pen, Runs const& line, GetPlace getPlace) {
  // The runs come row by row, but dashes follow the line. So each pixel gets its place along the
  // line, and after sorting its index serves as the step number.
  std::vector<std::pair<double, Run>> pixels;
  for (Run const& run : line)
    for (int x = run.left; x < run.right; ++x) pixels.push_back({getPlace(x, run.row), {run.row, x, x + 1}});
  std::sort(pixels.begin(), pixels.end(), [](auto const& a, auto const& b) { return a.first < b.first; });
  withDashes(pen, 0, 0, std::int64_t(pixels.size()), [&](std::int64_t begin, std::int64_t end) {
    for (; begin < end; ++begin) dashes.push_back(pixels[begin].second);
  });
}

}

// ---- What can be seen ----

void Device::setClipRegion(CRgn region) {
  // A new region leaves the bitmap's data as they were, so the comparison in getVisibleBox
  // wouldn't notice it. The impossible width forces findVisible at the next call.
  clipRegion = std::move(region);
  m_surface.width = -1;  // unlike any bitmap
}

// Remembers where the pixels are and which of them may be painted. Bitmaps that have neither 24
// nor 32 bits per pixel get an empty box, so the painting methods leave them alone.
void Device::findVisible() {
  Surface const surface = getSurface();
  m_surface = surface;
  // The bottom row comes first in memory, so the top one is the last and going down means going
  // back. With 3 rows of 8 bytes row 0 starts at byte 16 and row 2 at byte 0.
  m_topRow = surface.bits + std::ptrdiff_t(surface.height - 1) * surface.bytesPerRow;
  m_nextRow = -surface.bytesPerRow;
  m_visible =
      surface.bitsPerPixel == 24 || surface.bitsPerPixel == 32 ? CRect{0, 0, surface.width, surface.height} : CRect();
  m_visibleRects.clear();
  m_firstRects.clear();
  if (clipRegion && !m_visible.IsRectEmpty()) {
    PixelSet const pixels = clipRegion.m_region->getPixels(m_visible);
    m_visible = pixels.getBox();
    // A single rectangle equals m_visible, and the empty list says so. That keeps the fast paths
    // open.
    if (pixels.getRects().size() > 1)
      for (pixman_box32_t const& box : pixels.getRects()) {
        // Only rows that no earlier rectangle reached get this index, so neighbours in the same
        // rows leave the leftmost one in place. If the view starts at row 10, a box down to 12
        // fills entries 0 and 1, and the next one down to 15 fills 2 to 4.
        m_firstRects.resize(box.y2 - m_visible.top, int(m_visibleRects.size()));
        m_visibleRects.push_back({box.x1, box.y1, box.x2, box.y2});
      }
  }
}

// ---- Pixels ----

void Device::mix(std::span<Shade const> shades, int column, int row, COLORREF color) {
  // Asking for the box also refreshes the row pointers that getPixel uses, so this has to stay
  // ahead of withPixels.
  if (!isColor(color) || getVisibleBox().IsRectEmpty()) return;
  std::uint32_t const word = swapRedAndBlue(color);
  withPixels(R2_COPYPEN, [&]<class Pixel, RasterOp>() {
    for (Shade const& shade : shades)
      withVisible({row + shade.row, column + shade.left, column + shade.right}, [&](int left, int right) {
        // Points to column 0 of the row, since left and right are already columns of the bitmap.
        Pixel* const pixels = getPixel<Pixel>(0, row + shade.row);
        for (int x = left; x < right; ++x) pixels[x] = mixColors(pixels[x], word, shade.coverage);
      });
  });
}

void Device::paint(Runs const& runs, COLORREF color, RasterOp rasterOperation) {
  // A pen or brush without a colour ends here, so callers may pass it on unasked.
  if (!isColor(color) || getVisibleBox().IsRectEmpty()) return;
  std::uint32_t const word = swapRedAndBlue(color);
  withPixels(rasterOperation, [&]<class Pixel, RasterOp known>() {
    for (Run const& run : runs)
      withVisible(run,
                  [&](int left, int right) { paintPixels<known>(getPixel<Pixel>(left, run.row), right - left, word); });
  });
}

// Calls forEachRun with what paints a run. All runs lie in m_visible.
template<class ForEachRun>
void Device::paintRuns(COLORREF color, RasterOp rasterOperation, ForEachRun const& forEachRun) {
  if (!isColor(color) || getVisibleBox().IsRectEmpty()) return;
  std::uint32_t const word = swapRedAndBlue(color);
  withPixels(rasterOperation, [&]<class Pixel, RasterOp known>() {
    // Copies: pixels could otherwise overwrite them, as far as the compiler sees.
    auto const paintRun =
        [ word, topRow = m_topRow, nextRow = m_nextRow ](int row, int left, int right) __attribute__((always_inline)) {
      paintPixels<known>(reinterpret_cast<Pixel*>(topRow + row * nextRow) + left, right - left, word);
    };
    // Decided once for all runs: in a view of one rectangle they need no further cutting, since
    // they already lie inside m_visible.
    if (m_visibleRects.empty()) return forEachRun(paintRun);
    forEachRun([&](int row, int left, int right) {
      withVisible({row, left, right}, [&](int from, int to) { paintRun(row, from, to); });
    });
  });
}

// ---- Areas and lines ----

void Device::paintArea(CPoint const* points, int const* counts, int polygons, PolyFillMode mode, COLORREF color,
                       RasterOp rasterOperation) {
  // The lambda reads m_visible only when paintRuns calls it, after the box was brought up to date.
  paintRuns(color, rasterOperation,
            [&](auto const& use) { forEachRunInside(points, counts, polygons, mode, m_visible, use); });
}

// Finds the area of the rectangle and keeps its border. The area is cut one pixel outside the
// view; cut at the view itself, its edge would pass for a border and a line would appear there.
void Device::paintFrame(CPoint const* corners, COLORREF color) {
  CRect const& visible = getVisibleBox();
  int const count = 4;
  m_inside.clear();
  addArea(m_inside, corners, &count, 1, WINDING, withNeighbours(visible));
  keepBorder(m_inside);
  paint(m_inside, color, operation);
}

bool Device::paintsLinesDirectly() {
  // Called for its effect: m_visibleRects may still belong to an earlier bitmap or region.
  getVisibleBox();
  return pen.current.width <= 1 && pen.current.count == 0 && m_visibleRects.empty();
}

// Paints the steps from begin up to, but without, end. They must already be clipped, because no
// pixel is checked here.
template<RasterOp known, class Pixel, class Numbers>
void Device::paintSteps(ThinLine<Numbers> const& line, std::int64_t begin, std::int64_t end, std::uint32_t word) const {
  if (begin >= end) return;
  if (!line.isSteep && line.slope == 0) {
    // A level line is one run. It may go leftwards, so the smaller column of both ends is where it
    // starts.
    std::int64_t const left = std::min(line.getAlong(begin), line.getAlong(end - 1));
    return paintPixels<known>(getPixel<Pixel>(left, line.getAcross(0)), int(end - begin), word);
  }
  std::ptrdiff_t const nextColumn = sizeof(Pixel), nextRow = m_nextRow;
  std::ptrdiff_t const along = line.direction * (line.isSteep ? nextRow : nextColumn),
                       across = line.isSteep ? nextColumn : nextRow;
  std::int64_t const start = line.getAlong(begin);
  // Stands at the right place along the line but at row or column 0 across it. The whole part of
  // position then says how far to go across at each step.
  auto* place = reinterpret_cast<std::uint8_t*>(line.isSteep ? getPixel<Pixel>(0, start) : getPixel<Pixel>(start, 0));
  auto position = line.start + begin * line.slope;
  for (std::int64_t count = end - begin;;) {
    Pixel& pixel = *reinterpret_cast<Pixel*>(place + std::ptrdiff_t(position >> line.fraction) * across);
    pixel = combine<known>(pixel, word);
    // Leaves before the next move, so neither place nor position goes on beyond the last pixel.
    if (--count == 0) break;
    place += along;
    position += line.slope;
  }
}

template<RasterOp known, class Pixel> void Device::paintLongLine(CPoint from, CPoint to, std::uint32_t word) const {
  // With both ends in the view the whole line is inside and needs no clipping. Otherwise a line
  // wholly to one side is dropped before the costlier setup.
  bool const isInside = isVisible(from) && isVisible(to);
  if (!isInside && (std::max(from.x, to.x) < m_visible.left || std::min(from.x, to.x) >= m_visible.right ||
                    std::max(from.y, to.y) < m_visible.top || std::min(from.y, to.y) >= m_visible.bottom))
    return;
  withThinLine(from, to, [&](auto const& line) {
    std::int64_t begin = 0, end = line.steps;
    if (!isInside) line.clip(m_visible, begin, end);
    paintSteps<known, Pixel>(line, begin, end, word);
  });
}

// Handles lines of at most one step itself. From column 5 to 4 the sum is 0 and passes; to column
// 3 it wraps to 4294967295 and takes the long way.
template<RasterOp known, class Pixel>
[[gnu::always_inline]] inline void Device::paintThinLine(CPoint from, CPoint to, std::uint32_t word) const {
  // At most one pixel apart: as unsigned numbers, distances below -1 are large, too.
  bool const isShort = isVisible(from) && to.x + 1u - from.x <= 2 && to.y + 1u - from.y <= 2;
  if (!isShort) return paintLongLine<known, Pixel>(from, to, word);
  Pixel& pixel = *getPixel<Pixel>(from.x, from.y);  // the only one, as in most lines of maps
  // The end pixel is left to the line that follows, so joints are painted once. A line from a
  // pixel to itself therefore paints nothing.
  if (from != to) pixel = combine<known>(pixel, word);
}

// Wide or dashed pens and views of several rectangles take the way over runs, where paint does the
// cutting.
void Device::paintLine(CPoint from, CPoint to) {
  COLORREF const color = pen.current.color;
  if (!paintsLinesDirectly()) {
    m_outline.clear();
    addLine(m_outline, from, to, false);
    paint(m_outline, color, operation);
  } else if (isColor(color))
    withPixels(operation,
               [&]<class Pixel, RasterOp known>() { paintThinLine<known, Pixel>(from, to, swapRedAndBlue(color)); });
}

// Unlike its neighbours this takes logical points and maps them itself, each just once. The direct
// way also picks the pixel kind only once for the whole list.
void Device::paintLines(std::span<CPoint const> points) {
  COLORREF const color = pen.current.color;
  dashPosition = 0;
  CPoint from = map(points[0]);
  if (!paintsLinesDirectly()) {
    for (CPoint const& point : points.subspan(1)) {
      CPoint const to = map(point);
      dashPosition = 0;
      paintLine(from, to);
      from = to;
    }
  } else if (isColor(color))
    withPixels(operation, [&]<class Pixel, RasterOp known>() {
      std::uint32_t const word = swapRedAndBlue(color);
      for (CPoint const& point : points.subspan(1)) {
        CPoint const to = map(point);
        paintThinLine<known, Pixel>(from, to, word);
        from = to;
      }
    });
}

// Adds the pixels of one line with the current pen. Wide pens count only while solid: a dashed one
// draws lines one pixel wide. With isSolid a dashed pen's gaps are filled in and dashPosition
// stays.
void Device::addLine(Runs& runs, CPoint from, CPoint to, bool isSolid) {
  CPen const& with = pen.current;
  CRect const& visible = getVisibleBox();
  if (with.width > 1 && with.count == 0)
    return addWideLine(runs, {double(from.x), double(from.y)}, {double(to.x), double(to.y)}, with.width, visible);
  withThinLine(from, to, [&](auto const& line) {
    std::int64_t begin = 0, end = line.steps;
    line.clip(visible, begin, end);
    if (isSolid || with.count == 0) return addSteps(runs, line, begin, end);
    if (begin < end)
      withDashes(with, dashPosition, begin, end,
                 [&](std::int64_t dash, std::int64_t gap) { addSteps(runs, line, dash, gap); });
    // Counts the clipped steps too, so the pattern doesn't depend on the view. After a line of 7
    // steps with lengths 3 and 2, the next one starts 2 steps into a dash.
    dashPosition += line.steps;
  });
}

void Device::addOutline(Runs& runs, CPoint const* points, int const* counts, int polygons, bool isSolid) {
  // A negative count is taken as 0, as in PolyPolygon, so that the points of later polygons are
  // still found.
  for (int k = 0; k < polygons; points += std::max(counts[k++], 0)) {
    dashPosition = 0;
    // After the last point comes the first again, which closes the polygon.
    for (int i = 0; i < counts[k]; ++i) addLine(runs, points[i], points[i + 1 < counts[k] ? i + 1 : 0], isSolid);
  }
}

void Device::paintFigures(CPoint const* points, int const* counts, int polygons) {
  CPen const& with = pen.current;
  // Here painting a pixel twice does no harm: copying gives the same result, and a pen without
  // colour paints nothing. R2_NOTXORPEN would undo itself where the brush and outline overlap in
  // one colour, and dashes need the brush kept out of their gaps.
  if (!isColor(with.color) || (operation == R2_COPYPEN && with.count == 0)) {
    // The outline simply comes last.
    paintArea(points, counts, polygons, fillMode, brush.current.color, operation);
    for (int k = 0; k < polygons; points += std::max(counts[k++], 0))
      for (int i = 0; i < counts[k]; ++i) paintLine(points[i], points[i + 1 < counts[k] ? i + 1 : 0]);
    return;
  }
  m_inside.clear();
  m_outline.clear();
  addArea(m_inside, points, counts, polygons, fillMode, getVisibleBox());
  // The solid outline is needed even for dashes, as it is what the brush must leave out.
  addOutline(m_outline, points, counts, polygons, true);
  Runs dashes;
  if (with.count > 0) addOutline(dashes, points, counts, polygons, false);
  paintInsideAndOutline(dashes);
}

// Paints each pixel once: the brush leaves the outline out, also the gaps between its dashes.
void Device::paintInsideAndOutline(Runs& dashes) {
  CPen const& with = pen.current;
  // Without a pen the brush also gets the pixels under the outline.
  if (!isColor(with.color)) m_outline.clear();
  // Lines of an outline can cross or overlap, and a pixel in two runs would be painted twice.
  merge(m_outline);
  subtract(m_inside, m_outline);
  paint(m_inside, brush.current.color, operation);
  if (with.count > 0) {
    merge(dashes);
    // The solid outline has done its work in the subtraction; only the dashes are painted.
    m_outline.swap(dashes);
  }
  paint(m_outline, with.color, operation);
}

// ---- Ellipses ----

void Device::fillOval(Oval const& oval, COLORREF color) {
  paintRuns(color, operation, [&](auto const& use) { oval.forEachRun(m_visible, use); });
}

void Device::paintOval(Oval const& oval, OvalPart part, CPoint start, CPoint end) {
  CPen const& with = pen.current;
  // A thin outline is the border of the same area, so with equal colours one fill does both.
  if (part == OvalPart::Whole && with.width <= 1 && with.count == 0 && with.color == brush.current.color)
    return fillOval(oval, with.color);
  if (getVisibleBox().IsRectEmpty()) return;
  CRect const box = withNeighbours(m_visible);

  // The sign of this cross product tells to which side b lies from a.
  auto const turn = [](Point a, Point b) { return a.x * b.y - a.y * b.x; };
  auto const fromCenter = [&](double x, double y) { return Point{x - oval.center.x, y - oval.center.y}; };
  Point const from = fromCenter(start.x, start.y), to = fromCenter(end.x, end.y);
  // Mirroring by the map turns the direction of arcs around. The factor makes positive mean "from
  // the first half diameter towards the second" in either case.
  double const sense = turn(oval.first, oval.second) < 0 ? -1 : 1;
  bool const isHalfOrMore = turn(from, to) * sense <= 0;  // also for the same ray twice
  auto const isBetween = [&](int x, int row) {
    bool const isAfterStart = turn(from, fromCenter(x, row)) * sense >= 0,
               isBeforeEnd = turn(fromCenter(x, row), to) * sense >= 0;
    // Less than half a turn is where both conditions hold, more is where at least one does. For
    // three quarters of a turn, demanding both would lose most of the arc.
    return isHalfOrMore ? isAfterStart || isBeforeEnd : isAfterStart && isBeforeEnd;
  };
  double const startAngle = part == OvalPart::Whole ? 0 : oval.angleOf({double(start.x), double(start.y)});
  double sweep = part == OvalPart::Whole ? 0 : oval.angleOf({double(end.x), double(end.y)}) - startAngle;
  // Brings the sweep above 0. Equal start and end angles, as for a whole oval, give a full turn.
  if (sweep <= 0) sweep += 2 * std::numbers::pi;

  m_inside.clear();
  if (part != OvalPart::Arc) oval.addArea(m_inside, box);
  if (part == OvalPart::Pie) filter(m_inside, isBetween);

  m_outline.clear();
  if (with.width > 1 && with.count == 0) {
    // Short lines that stay within a fiftieth of a pixel
    double const radius = std::max(std::hypot(oval.first.x, oval.first.y), std::hypot(oval.second.x, oval.second.y));
    // A chord over the angle a strays from a circle of radius r by about r * a * a / 8, which is
    // 0.02 for a = sqrt(0.16 / r). A full circle of radius 100 gets 157 + 1 lines.
    int const lines = truncToInt(std::clamp(sweep * std::sqrt(radius / 0.16), 1., 4096.)) + 1;
    auto const getCorner = [&](int i) { return oval.at(startAngle + sweep * i / lines); };
    for (int i = 0; i < lines; ++i) addWideLine(m_outline, getCorner(i), getCorner(i + 1), with.width, box);
  } else {
    oval.addArea(m_outline, box);
    // The area was cut one pixel outside the view, so its cut edge isn't taken for the oval's
    // border where it could be seen.
    keepBorder(m_outline);
    if (part != OvalPart::Whole) filter(m_outline, isBetween);
  }
  Runs dashes;
  if (with.count > 0)
    addDashes(dashes, with, m_outline, [&](int x, int row) {
      double const angle = oval.angleOf({double(x), double(row)}) - startAngle;
      // Angles are counted from the start of the arc, so the pattern begins there and not where
      // angleOf has its zero.
      return angle < 0 ? angle + 2 * std::numbers::pi : angle;
    });

  if (part == OvalPart::Pie) {
    auto const toPixel = [](Point p) { return CPoint{Map::toNearest(p.x), Map::toNearest(p.y)}; };
    CPoint const corners[] = {toPixel(oval.at(startAngle)), toPixel(oval.center), toPixel(oval.at(startAngle + sweep))};
    // One line runs from the start of the arc to the centre, the other from there to its end.
    for (int i : {0, 1}) addLine(m_outline, corners[i], corners[i + 1], true);
    // The dashes start anew at the arc's start and run on around the corner at the centre, as
    // addLine moves dashPosition on.
    dashPosition = 0;
    if (with.count > 0)
      for (int i : {0, 1}) addLine(dashes, corners[i], corners[i + 1], false);
  }
  paintInsideAndOutline(dashes);
}

}
