/*
 * Produces the points in space with which edges are drawn, and the (u, v) polygon from which a
 * face is triangulated. Where a level of detail is given, GEdgeViewSpecificData turns it into a
 * step: below -1 it also supplies points between those of the edge, otherwise ChosenPoints thins
 * the edge's points out. GEdgeLoop::appendPnts2 strings the (u, v) points of its edges together,
 * drops the point that two neighbours share and has GapFiller bridge the jumps.
 */
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GEdgeViewSpecificData.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Faces/TriInputBndInfo.h"
#include "GraphUtil/Views/LODManager.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>
#include <optional>

// The points that edges and loops hand out for drawing and triangulation.

namespace {

// Which of an edge's n points are used when every incr-th is enough: evenly spread, and always both ends.
class ChosenPoints {
public:
  ChosenPoints(int n, int incr) : m_n(n) {
    // Few points or a step below 2 leave every point in use. Otherwise n = 10 and incr = 4 give 3
    // parts, so the points 0, 3, 6 and 9.
    if (n < 3 || incr < 2) m_numParts = std::max(n - 1, 0);
    else if (n - 3 <= incr) m_numParts = 2;
    else m_numParts = n / incr + (n % incr != 0);
  }
  int size() const { return m_n > 0 ? m_numParts + 1 : 0; }
  // The last index is treated apart because j * m_n / m_numParts would be m_n there, one past the
  // end, and would divide by 0 when there is a single point.
  int operator[](int j) const { return j == m_numParts ? m_n - 1 : int(std::int64_t(j) * m_n / m_numParts); }
private:
  int m_n, m_numParts;
};

// A stretch [t0, t1] of an edge with numSegments segments
struct Stretch {
  // Ends that miss 0 or 1 by rounding are snapped, so t1 can be compared with 1 exactly.
  Stretch(double start, double end, int numSegments)
    : t0(almostEqual(start, 0) ? 0 : start), t1(almostEqual(end, 1) ? 1 : end), h(1.0 / numSegments) {}
  double t0, t1;
  double h;  // length of a segment
  void setWithinOne(double outer[2], double frac[2]) const { set(outer, frac, t0, t1, 0, 1); }
  static void set(double outer[2], double frac[2], double outer0, double outer1, double frac0, double frac1) {
    if (!outer || !frac) return;
    outer[0] = outer0;
    outer[1] = outer1;
    frac[0] = frac0;
    frac[1] = frac1;
  }
};

}

// The stretch begins in segment `first` and ends before point `last`.
static void evaluateStretch(GEdge const& edge, Stretch const& stretch, int first, int last, int incr,
                            Arr<double[3]>* pts, double outer[2], double frac[2]) {
  ChosenPoints const chosen(edge.numEdgePnts(), incr);
  // Of the chosen points 0, 3, 6 and 9, first = 4 and last = 8 give before = 1 and end = 3: only
  // point 6 lies inside.
  int before = 0, end = 0;  // the chosen points on both sides of the stretch
  while (before + 1 < chosen.size() && chosen[before + 1] <= first) ++before;
  for (end = before + 1; end + 1 < chosen.size() && chosen[end] < last;) ++end;

  int const numInside = end - before - 1;
  pts->clear();
  pts->resize(numInside + 2);
  edge.evalXyz(stretch.t0, (*pts)[0]);
  for (int i = 1; i <= numInside; ++i) edge.getEdgePntXyz(chosen[before + i], (*pts)[i], 0);
  edge.evalXyz(stretch.t1, pts->back());

  if (numInside == 0) return stretch.setWithinOne(outer, frac);
  // With 9 segments, incr = 1, t0 = 0.4 and t1 = 0.7, the ends lie at 3.6 and 6.3 segments: outer
  // becomes 3/9 and 7/9, frac 0.6 and 0.3.
  double const start = chosen[before] * stretch.h, startOfLast = chosen[end - 1] * stretch.h;
  double const unit = std::max(incr, 1) * stretch.h;
  Stretch::set(outer, frac, start, chosen[end] * stretch.h, (stretch.t0 - start) / unit,
               (stretch.t1 - startOfLast) / unit);
}

void GEdge::evaluatePnts(Arr<double[3]>* pts) const {
  pts->clear();
  pts->resize(numEdgePnts());
  for (int i = 0; i < pts->size(); ++i) getEdgePntXyz(i, (*pts)[i], 0);
}

void GEdge::evaluatePnts(Arr<double[3]>* pts, double t0, double t1, double outer[2], double frac[2]) const {
  int const numSegments = std::max(numEdgePnts() - 1, 1);
  Stretch const stretch(t0, t1, numSegments);
  // The tolerance keeps ends that fall on edge points from being listed twice: from 3/9 to 6/9,
  // first is 3 and last is 6, so only 4 and 5 lie inside.
  int const first = gfx::truncToInt(numSegments * stretch.t0 + gfx::zeroTol);
  int const last = std::max(first, gfx::truncToInt(numSegments * stretch.t1 - gfx::zeroTol)) + 1;
  evaluateStretch(*this, stretch, first, last, 1, pts, outer, frac);
}

void GEdge::evaluatePnts2(Arr<double[3]>* pts, int lod) const {
  int const incr = GEdgeViewSpecificData::calcEdgeTessIncr(*this, lod, false);
  if (incr < -1) return GEdgeViewSpecificData::getTessellationPointsXYZ(*this, -incr, *pts);
  ChosenPoints const chosen(numEdgePnts(), incr);
  pts->clear();
  pts->resize(chosen.size());
  for (int j = 0; j < chosen.size(); ++j) getEdgePntXyz(chosen[j], (*pts)[j], 0);
}

void GEdge::evaluatePnts2(Arr<double[3]>* pts, double t0, double t1, int lod, double outer[2], double frac[2]) const {
  int const numSegments = std::max(numEdgePnts() - 1, 1);
  Stretch const stretch(t0, t1, numSegments);
  int const incr = GEdgeViewSpecificData::calcEdgeTessIncr(*this, lod, false);
  if (incr >= -1) {
    int const first = gfx::truncToInt(stretch.t0 / stretch.h);
    int const last = stretch.t1 == 1 ? numSegments : gfx::truncToInt(stretch.t1 / stretch.h) + 1;
    return evaluateStretch(*this, stretch, first, last, incr, pts, outer, frac);
  }
  GEdgeViewSpecificData::getTessellationPointsXYZ(*this, -incr, stretch.t0, stretch.t1, *pts);
  // Counts in refined segments: 9 segments and incr = -2 make h = 1/18. If both ends fall into the
  // same one, no point lies between them.
  double const h = stretch.h / -incr;
  int const first = gfx::truncToInt(stretch.t0 / h), last = gfx::truncToInt(stretch.t1 / h);
  if (first >= last) return stretch.setWithinOne(outer, frac);
  Stretch::set(outer, frac, first * h, (last + 1) * h, (stretch.t0 - first * h) / h, (stretch.t1 - last * h) / h);
}

void GEdge::appendPnts2(Arr<double[2]>* uvs, bool reverse, int lod, int side, bool adjustShortEdges) const {
  if (side < 0 || side > 1) return dbgWarn(5, "GNodes/GEdge", "Invalid input for GEdge::appendPnts2.");
  static double const shortLength = 60 * TessEpsCntrl().getVertexEps();
  int const n = numEdgePnts();
  int incr = GEdgeViewSpecificData::calcEdgeTessIncr(*this, lod, true);
  // A short edge keeps its ends and one point between them, whatever the level: this step makes
  // ChosenPoints form 2 parts for any n from 4 on, such as 0, 5 and 9 for n = 10.
  if (adjustShortEdges && n >= 4 && approxLength(nullptr) < shortLength) incr = n / 2 + 1;
  if (incr < -1) return GEdgeViewSpecificData::getTessellationPointsUV(*this, side, -incr, *uvs, reverse);
  ChosenPoints const chosen(n, incr);
  int const count = chosen.size();
  double(*const to)[2] = uvs->extend(count);
  for (int j = 0; j < count; ++j) std::copy_n(getEdgePnt(chosen[j]).uv[side], 2, to[reverse ? count - 1 - j : j]);
}

// The boundary polygon

namespace {

// Closes the gap between two edges that meet in space but not in (u, v).
class GapFiller {
public:
  GapFiller(GFace const& face, int lod) : m_face(face), m_lod(lod) {
    double d[2][3] = {};
    double const eps = TessEpsCntrl().getVertexEps();
    face.evaluateAtReferencePoint(nullptr, d, nullptr);
    // The lengths of the derivatives turn the tolerance in space into one for u and one for v;
    // zeroTol prevents a division by zero.
    for (int c : {0, 1}) m_eps[c] = eps / (vecLength(d[c]) + gfx::zeroTol);
  }

  // from: the end of one edge, before: the point before it; to: the start of the next edge, after: the point after it
  void fill(double const before[2], double const from[2], double const to[2], double const after[2],
            Arr<double[2]>* pnts, TriInputBndInfo* info) const {
    double const du = std::abs(from[0] - to[0]), dv = std::abs(from[1] - to[1]);
    if (du < m_eps[0] && dv < m_eps[1]) return;
    // Has to precede the first extend(), because before may point into pnts itself, whose points
    // can move when it grows.
    int const count = countPoints(before, after, du <= dv ? 1 : 0);
    // Writes from but not to, which the next edge supplies. From u = 0 to u = 4 with count = 4, u
    // becomes 0, 1, 2, 3.
    for (int j = 0; j < count; ++j) {
      double* const uv = *pnts->extend();
      for (int c : {0, 1}) uv[c] = from[c] + j * (to[c] - from[c]) / count;
    }
    if (!info) return;
    if (du >= gfx::zeroTol && dv >= gfx::zeroTol)
      dbgWarn(8, "GNodes/GEdge", "Unexpected: non-isoparametric singular edge; please file a SPR.");
    int const isoCoord = du >= gfx::zeroTol && dv < gfx::zeroTol ? 1 : 0;
    for (int j = 0; j < count; ++j)
      info->m_triInputEdgeSegsOnFace.append({true, 0, nullptr, isoCoord, from[isoCoord], j});
    info->m_hasSingularPoints = true;
  }

private:
  // As many as the surface turns along the gap, seen from the edges on its two sides
  int countPoints(double const before[2], double const after[2], int coord) const {
    double const middle[2] = {(before[0] + after[0]) / 2, (before[1] + after[1]) / 2};
    double d[3][2][3] = {};
    double const* const at[3] = {before, middle, after};
    for (int i = 0; i < 3; ++i) m_face.evaluate(at[i], nullptr, d[i], nullptr);
    // One angle can't exceed half a turn, so 270 degrees would come out as 90. Two halves of 135
    // add up correctly.
    double const angle = vecAngle(d[0][coord], d[1][coord]) + vecAngle(d[1][coord], d[2][coord]);
    int const all = gfx::truncToInt(std::ceil((angle + gfx::zeroTol) / TessEpsCntrl().getTessAngleTol()));
    int const incr = LODManager::findEdgeTessIncr(std::min(m_lod, LODManager::getDefaultEdgeLodMax()));
    // At least 1, so that fill can divide by it and puts back the point from, which appendPnts2
    // has taken off.
    return std::max(incr > 0 ? all / incr : all * -incr, 1);
  }
  GFace const& m_face;
  int m_lod;
  double m_eps[2];  // the vertex tolerance in u and v
};

}

int GEdgeLoop::appendPnts2(Arr<double[2]>* pnts, int lod, bool adjustShortEdges, TriInputBndInfo* info) const {
  if (!pnts) {
    dbgWarn(5, "GNodes/GEdge", "Corrupt geometry or invalid input in GEdgeLoop::appendPnts2.");
    return 0;
  }
  int const sizeBefore = pnts->size();
  // Entry i of info describes point i, so both arrays must start equally long. Otherwise the
  // points are still made, but without info.
  if (info && info->m_triInputEdgeSegsOnFace.size() != sizeBefore) {
    dbgWarn(8, "GNodes/GEdge",
            "pTriInputBndInfo->m_triInputEdgeSegsOnFace and pPnts have different sizes on input to "
            "GEdgeLoop::appendPnts2().");
    info = nullptr;
  }
  if (!m_pFace) {
    dbgWarn(5, "GNodes/GEdge", "Null facein GEdgeLoop::appendPnts2.");
    return 0;
  }
  std::optional<GapFiller> gaps;
  // On a plane, edges that meet in space also meet in (u, v), so nothing needs bridging.
  if (m_pFace->getSurfaceType() != Surf_Plane) gaps.emplace(*m_pFace, lod);

  ConstGEdgeIter it(this);
  GEdge const* const first = it.data();
  while (!it.isDone()) {
    GEdge const& edge = *it.data();
    int const side = edge.whichFace(m_pFace);
    if (side < 0) {
      dbgWarn(8, "GNodes/GEdge", "Topological inconsistency.");
      // Takes back the points of the earlier edges, so the caller never gets part of a polygon.
      pnts->resize(sizeBefore);
      if (info) info->m_triInputEdgeSegsOnFace.resize(sizeBefore);
      return 0;
    }
    // Moves on before the edge is used, to know its successor; after the last edge that is the
    // first one again.
    it.increment();
    GEdge const& next = it.isDone() ? *first : *it.data();

    int const start = pnts->size();
    edge.appendPnts2(pnts, edge.isFlippedOnFace(side), lod, side, adjustShortEdges);
    int const count = pnts->size() - start;
    if (count == 0) continue;
    // the last point is also the first of the next edge
    double const last[2] = {pnts->back()[0], pnts->back()[1]};
    // Three edges of 5 points thus make a polygon of 12.
    pnts->removeLast();
    if (info)
      for (int i = 0; i < count - 1; ++i) info->m_triInputEdgeSegsOnFace.append({false, side, &edge, 0, 0, i});
    int const nextSide = next.whichFace(m_pFace);
    // The corner needs a point before and after it. With count = 1, pnts->back() would belong to
    // another edge or not exist.
    if (gaps && nextSide >= 0 && next.numEdgePnts() > 1 && count > 1)
      gaps->fill(pnts->back(), last, next.getEdgePntAlongFaceLoop(m_pFace, 0).uv[nextSide],
                 next.getEdgePntAlongFaceLoop(m_pFace, 1).uv[nextSide], pnts, info);
  }
  return pnts->size() - sizeBefore;
}
