#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/PixelPattern.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr double tolerance = 1e-9;  // of lengths
// Of the pattern, and of its dashes and gaps: a line with more is solid
constexpr double mostRepetitions = 131072, mostStretches = 1e6;

void drawLine(double const* from, double const* to, GOutput* out) { out->drawLine(from, to, GOutput::g_params); }

void drawSolid(Arr<double[3]> const& points, GOutput* out) {
  for (int i = points.size() - 1; i > 0; --i) drawLine(points[i - 1], points[i], out);
}

// Between which two lengths from its start a line lies near the page. Where it isn't mapped evenly: all of it.
struct Part {
  double from, to;
};
Part findPartNearPage(GView const& view, double const* start, double const* end, double length) {
  Part const all{0, length}, none{length, length};
  double pageRect[2][3];
  view.getPageRect(pageRect);
  bool const hasPage = pageRect[0][0] < pageRect[1][0] && pageRect[0][1] < pageRect[1][1];
  if (!hasPage || view.getProjectionMethodType() != Projection_Parallel) return all;
  double farthestShift = 0;  // of the regions of a broken view: its lines are looked at before they are moved
  for (ViewLayout::Region const& region : view.getViewLayout().regions)
    farthestShift = std::max(farthestShift, std::hypot(region.shift.u, region.shift.v));
  constexpr double widestPen = 300;  // pixels
  double const margin = widestPen + farthestShift * view.globalToProjScale() * view.projToPageScale();
  double page0[3], page1[3], near0[3], near1[3];
  view.getLocalToPageTrf().transformPoint(start, page0);
  view.getLocalToPageTrf().transformPoint(end, page1);
  std::copy_n(page0, 3, near0);
  std::copy_n(page1, 3, near1);
  if (!GContextUtil::clippedLine(
          {pageRect[0][0] - margin, pageRect[0][1] - margin, pageRect[1][0] + margin, pageRect[1][1] + margin}, near0,
          near1))
    return none;
  auto const getDistance = [&](double const* p) { return std::hypot(p[0] - page0[0], p[1] - page0[1]); };
  double const pageLength = getDistance(page1);
  if (!(pageLength > tolerance)) return all;
  return {length * getDistance(near0) / pageLength, length * getDistance(near1) / pageLength};
}

struct Period {  // of a pattern
  int numStretches;
  double length;
};

// Goes along the polyline in stretches, of which every second one is drawn: those with an even number. The first one is
// given with what is left of it, getLength(number) tells the others. A dash that reaches round a corner becomes two
// lines. Far from the page, most are passed over.
template<class GetLength> void drawStretches(GView const& view, Arr<double[3]> const& points, Period const& period,
                                             int number, double firstLength, GetLength const& getLength, GOutput* out) {
  double end = firstLength;  // of the stretch, from the beginning of the segment
  for (int i = 1; i < points.size(); ++i) {
    double const* const corner = points[i - 1];
    double dir[3], length;
    vecSub(points[i], corner, dir);
    if (vecUnit(dir, dir, &length) != ErrNone) continue;
    auto const draw = [&](double from, double to) {
      if (number % 2 != 0) return;
      double p0[3], p1[3];
      vecLinCom(corner, from, dir, p0);
      vecLinCom(corner, to, dir, p1);
      drawLine(p0, p1, out);
    };
    double begin = 0;
    // By whole pairs of patterns, so that dashes stay dashes. One pair is left: the last stretches of a line may
    // differ.
    auto const passOver = [&](double place) {
      int const pairs = int((place - end) / (2 * period.length)) - 1;
      if (pairs <= 0) return;
      number += 2 * pairs * period.numStretches;
      end += 2 * pairs * period.length;
      begin = std::max(end - getLength(number), 0.0);
    };
    Part const near = length > 10 * period.length ? findPartNearPage(view, corner, points[i], length) : Part{0, length};
    passOver(near.from);
    for (; end <= length + tolerance; begin = end, end += getLength(++number)) {
      draw(begin, end);
      if (end > near.to) passOver(length);
    }
    if (length - begin > tolerance) draw(begin, length);
    end -= length;
  }
}

// The line starts and ends with equal dashes, between them are whole repetitions.
void drawCentered(GView const& view, Arr<double[3]> const& points, Arr<double> const& pattern, int longestDash,
                  int repetitions, double length, double patternLength, GOutput* out) {
  int const last = repetitions * pattern.size();
  double const rest = length - repetitions * patternLength, endDash = (rest + pattern[longestDash]) / 2;
  drawStretches(
      view, points, {pattern.size(), patternLength}, 0, endDash,
      [&](int i) { return i == last ? endDash : pattern[(longestDash + i) % pattern.size()]; }, out);
}

// The pattern is stretched until it fits.
void drawClosed(GView const& view, Arr<double[3]> const& points, Arr<double> const& pattern, int longestDash,
                int repetitions, double length, double patternLength, GOutput* out) {
  double const stretch = length / (repetitions * patternLength);
  auto const getLength = [&](int i) { return stretch * pattern[(longestDash + i) % pattern.size()]; };
  drawStretches(view, points, {pattern.size(), length / repetitions}, 0, getLength(0), getLength, out);
}

// place: how far into the pattern the line begins
void drawFrom(double place, GView const& view, Arr<double[3]> const& points, Arr<double> const& pattern,
              double patternLength, GOutput* out) {
  int i = 0;
  while (i < pattern.size() && place >= pattern[i]) place -= pattern[i++];
  auto const getLength = [&](int k) { return pattern[k % pattern.size()]; };
  drawStretches(view, points, {pattern.size(), patternLength}, i,
                i < pattern.size() ? pattern[i] - place : getLength(i), getLength, out);
}

// Single lines and small things stay whole: a row of lines has gaps only from where it is longer than the pattern. It
// may be drawn from its end to its beginning, and lines in it may point back.
void drawShort(GView const& view, Arr<double[3]> const& points, Arr<double> const& pattern, double length,
               double patternLength, GOutput* out) {
  GOutput::DashedRow& row = out->getDashedRow();
  XYZ start, end;
  view.localToPage(points[0], start.data());
  view.localToPage(points.back(), end.data());
  auto const meet = [](XYZ const& a, XYZ const& b) {
    constexpr double samePlace = 0.01;  // pixels
    return vecDist2d(a.data(), b.data()) < samePlace;
  };
  bool const pointsAlong = meet(start, row.end) || meet(end, row.start);
  bool const pointsBack = !pointsAlong && (meet(end, row.end) || meet(start, row.start));
  if (pointsBack) std::swap(start, end);
  double place = 0;  // of the line's start in the dashes, which begin with the first line of the row
  if (meet(start, row.end)) {
    place = row.endPlace;
    row.end = end;
    row.endPlace += length;
  } else if (meet(end, row.start)) {
    place = row.startPlace -= length;
    row.start = start;
  } else row = {start, end, 0, length};
  if (row.endPlace - row.startPlace < patternLength) return drawSolid(points, out);
  thread_local Arr<double[3]> turned;
  if (pointsBack) {
    turned = points;
    std::reverse(turned.begin(), turned.end());
  }
  drawFrom(place - std::floor(place / patternLength) * patternLength, view, pointsBack ? turned : points, pattern,
           patternLength, out);
}

// The dashes of parallel lines lie side by side: all patterns begin at 0 of the axis that the line follows most.
void drawFromGlobalStart(GView const& view, Arr<double[3]> const& points, Arr<double> const& pattern,
                         double patternLength, GOutput* out) {
  double const *from = points[0], *to = points[1];
  double dir[3];
  vecSub(to, from, dir);
  if (vecUnit(dir, dir) != ErrNone) return;
  int const axis = vecMaxCompIdx(dir);
  if (dir[axis] < 0) std::swap(from, to);
  double const period = patternLength * std::abs(dir[axis]);
  BoundedArr<double[3], 2> ends;
  std::copy_n(from, 3, *ends.extend());
  std::copy_n(to, 3, *ends.extend());
  double const place = (from[axis] / period - std::floor(from[axis] / period)) * patternLength;
  drawFrom(place, view, ends, pattern, patternLength, out);
}

}

void GContextUtil::setLocalLinePattern(GView const* view, Arr<double> const& pattern, Arr<double>* out,
                                       bool paperPattern) {
  double factor = view->globalToProjScale() / view->localToProjScale();
  if (paperPattern) factor *= view->screenFtToPageScale() / view->projToPageScale();
  out->resize(pattern.size());
  std::transform(pattern.begin(), pattern.end(), out->begin(), [=](double length) { return factor * length; });
}

void GContextUtil::setLocalLinePatternPerspective(GView const* view, Arr<double> const& pattern, Arr<double>* out,
                                                  Arr<double[3]> const& points) {
  if (points.empty()) return;
  XYZ middle;
  for (double const(&point)[3] : points) vecLinCom(middle.data(), 1.0 / points.size(), point, middle.data());
  double scale = 1;  // local units a page unit
  view->computeScreenScale(ScaleControl_Sheet, middle, &scale);
  double const factor = view->screenFtToPageScale() * scale;
  out->resize(pattern.size());
  std::transform(pattern.begin(), pattern.end(), out->begin(), [=](double length) { return factor * length; });
}

void GContextUtil::drawDashedPolyLine(GView const* view, double const* p0, double const* p1, Arr<double> const& pattern,
                                      bool paperPattern, GOutput* out) {
  BoundedArr<double[3], 2> ends;
  std::copy_n(p0, 3, *ends.extend());
  std::copy_n(p1, 3, *ends.extend());
  drawDashedPolyLine(view, ends, pattern, paperPattern, out);
}

void GContextUtil::drawDashedPolyLine(GView const* view, Arr<double[3]> const& points, Arr<double> const& modelPattern,
                                      bool paperPattern, GOutput* out) {
  if (modelPattern.size() < 2) return drawSolid(points, out);
  thread_local Arr<double> pattern;
  if (view->isPerspective()) setLocalLinePatternPerspective(view, modelPattern, &pattern, points);
  else setLocalLinePattern(view, modelPattern, &pattern, paperPattern);

  int longestDash = 0, longestGap = 1;
  for (int i = 2; i < pattern.size(); ++i) {
    int& longest = i % 2 == 0 ? longestDash : longestGap;
    if (pattern[i] > pattern[longest]) longest = i;
  }
  // its pictures have dashes that simply begin at the start
  bool const isOldJournal = JournalData::filePlayingIsOlderThan("1.564");
  if (points.empty() || (!isOldJournal && pattern[longestGap] < 1 / view->localToPageScale()))
    return drawSolid(points, out);

  double length = 0;
  for (int i = 1; i < points.size(); ++i) length += vecDist(points[i - 1], points[i]);
  double const patternLength = std::accumulate(pattern.begin(), pattern.end(), 0.0);
  bool const isClosed =
      !DebugModes::DontStretchPatternOnClosedCurves.isOn() && vecAlmostEqual(points[0], points.back());
  double const repetitions = std::floor((length + tolerance) / patternLength + (isClosed ? 0.5 : 0));
  // also for a pattern without length
  if (!(0 <= repetitions && repetitions <= mostRepetitions && repetitions * pattern.size() < mostStretches)) {
    dbgWarn(5, "GraphUtil/GContextUtil", "Too many segments in dashed lines. Use solid one instead.");
    return drawSolid(points, out);
  }

  if (isOldJournal)
    drawStretches(
        *view, points, {pattern.size(), patternLength}, 0, pattern[0],
        [&](int i) { return pattern[i % pattern.size()]; }, out);
  else if (DebugModes::UseGlobalDashedLines.isOn() && points.size() == 2)
    drawFromGlobalStart(*view, points, pattern, patternLength, out);
  else if (repetitions < 1) drawShort(*view, points, pattern, length, patternLength, out);
  else if (isClosed) drawClosed(*view, points, pattern, longestDash, int(repetitions), length, patternLength, out);
  else drawCentered(*view, points, pattern, longestDash, int(repetitions), length, patternLength, out);
}

void GContextUtil::drawLineWithPixelPattern(GView const* view, double const* p0, double const* p1,
                                            unsigned short pattern, GOutput* out) {
  if (!view || !out) return;
  double page0[3], page1[3], pageRect[2][3];
  view->localToPage(p0, page0);
  view->localToPage(p1, page1);
  view->getPageRect(pageRect);
  double visible0[3], visible1[3];
  std::copy_n(page0, 3, visible0);
  std::copy_n(page1, 3, visible1);
  if (!clippedLine({pageRect[0][0], pageRect[0][1], pageRect[1][0], pageRect[1][1]}, visible0, visible1)) return;

  auto const getDistance = [&](double const* p) { return std::hypot(p[0] - page0[0], p[1] - page0[1]); };
  double place = getDistance(visible0);
  double const end = getDistance(visible1);
  if (!(end - place >= tolerance)) return;
  double dir[3];  // a pixel further on the page; its depth leads back to the line
  vecSub(page1, page0, dir);
  vecScale(1 / getDistance(page1), dir, dir);

  BoundedArr<int, 18> const runs = gfx::getPatternRuns(pattern);
  XYZ start(p0);
  for (int i = 0;; ++i) {
    place += runs[i % runs.size()];
    bool const isLast = end - place <= tolerance;
    XYZ stop(p1);
    if (!isLast) {
      vecLinCom(page0, place, dir, stop.data());
      view->pageToLocal(stop.data(), stop.data());
    }
    if (i % runs.size() % 2 == 0) drawLine(start.data(), stop.data(), out);
    if (isLast) return;
    start = stop;
  }
}
