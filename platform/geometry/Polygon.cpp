/*
 * Answers questions about closed polygons, mostly from the sign of one small determinant, side. It
 * gives the turning sense, counts crossings for the inside test and tells whether two edges cross;
 * a distance test adds the cases where they merely touch. The self-intersection and overlap tests
 * are built on these. Offsetting works apart from them, on unit edge directions.
 */
#include "platform/geometry/Polygon.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include <algorithm>

namespace {

// The two overloads let the templates below read either kind of point.
double const* coords(UV const& p) { return p.data(); }
double const* coords(double const (&p)[2]) { return p; }

// Twice the area of the triangle a, b, c: positive when c lies to the left of the line from a to b.
double side(double const* a, double const* b, double const* c) {
  return (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);
}

template<class T> bool isClockwise(Arr<T> const& polygon) {
  double area = 0;
  // A fan of triangles from the first point; those outside a concave polygon count with the
  // opposite sign and cancel. Fewer than three points leave 0.
  for (int i = 2; i < polygon.size(); ++i) area += side(coords(polygon[0]), coords(polygon[i - 1]), coords(polygon[i]));
  return area < 0;
}

template<class T> bool isInside(double const* p, Arr<T> const& polygon) {
  bool inside = false;
  int const n = polygon.size();
  for (int i = 0; i < n; ++i) {
    // Always taken upwards: neighbours then agree to whom a point on their common edge belongs.
    double const *lower = coords(polygon[i]), *upper = coords(polygon[(i + 1) % n]);
    if (lower[1] > upper[1]) std::swap(lower, upper);
    // Counts the edges to the right of p. The upper end is left out, so a corner passed at its own
    // height isn't counted twice, and a level edge never counts.
    if (lower[1] <= p[1] && p[1] < upper[1] && side(lower, upper, p) > 0) inside = !inside;
  }
  return inside;
}

bool isOnEdge(double const* p, double const* a, double const* b) {
  double const edge[2] = {b[0] - a[0], b[1] - a[1]};
  double t;
  projectPointToLine2d(a, edge, p, &t);
  // Keeps the foot on the edge, not just on its line: for (0, 0) to (4, 0), the point (5, 0) gets
  // t = 1.25, is held at 1 and lies 1 away.
  t = std::clamp(t, 0.0, 1.0);
  double const foot[2] = {a[0] + t * edge[0], a[1] + t * edge[1]};
  return vecDist2d(p, foot) <= gfx::zeroTol;
}

bool edgesMeet(double const* a0, double const* a1, double const* b0, double const* b1) {
  // Strict crossing only. An end on the other line makes a product 0, so touching and overlapping
  // edges are left to the four end tests.
  bool const cross = side(a0, a1, b0) * side(a0, a1, b1) < 0 && side(b0, b1, a0) * side(b0, b1, a1) < 0;
  return cross || isOnEdge(a0, b0, b1) || isOnEdge(a1, b0, b1) || isOnEdge(b0, a0, a1) || isOnEdge(b1, a0, a1);
}

}

void makeVec2dPolyFromInt(Arr<int[2]> const& in, Arr<double[2]>* out) {
  out->resize(in.size());
  for (int i = 0; i < in.size(); ++i) std::copy_n(in[i], 2, (*out)[i]);
}

bool isPolygonClockwise(Arr<double[2]> const& polygon) { return isClockwise(polygon); }
bool isPolygonClockwise(Arr<UV> const& polygon) { return isClockwise(polygon); }
bool pntInsidePolygon(double const* p, Arr<UV> const& polygon) { return isInside(p, polygon); }

bool polygonSelfIntersects(Arr<double[2]> const& polygon) {
  int const n = polygon.size();
  for (int i = 0; i < n; ++i)
    for (int j = i + 1; j < n; ++j) {
      // i + 1 needs no wrap: for the last i the inner loop doesn't run.
      double const *a0 = polygon[i], *a1 = polygon[i + 1], *b0 = polygon[j], *b1 = polygon[(j + 1) % n];
      // Neighbours share a corner and would always seem to meet, so they are only tested for
      // running back.
      bool const follows = j == i + 1, closes = i == 0 && j == n - 1;
      if (!follows && !closes) {
        if (edgesMeet(a0, a1, b0, b1)) return true;
        continue;
      }
      double const a[2] = {a1[0] - a0[0], a1[1] - a0[1]}, b[2] = {b1[0] - b0[0], b1[1] - b0[1]};
      if (vecsAreParallel2d(a, b) < 0) return true;
    }
  return false;
}

bool offsetPolygon(Arr<double[2]> const& in, double dist, Arr<double[2]>* out) {
  int const n = in.size();
  // Written to a copy: out may be in, and stays as it was when the answer is false.
  Arr<double[2]> moved(in);
  for (int i = 0; i < n; ++i) {
    double const *before = in[(i + n - 1) % n], *corner = in[i], *after = in[(i + 1) % n];
    double a[2] = {corner[0] - before[0], corner[1] - before[1]}, b[2] = {after[0] - corner[0], after[1] - corner[1]};
    if (vecUnit2d(a, a) != ErrNone || vecUnit2d(b, b) != ErrNone) return false;
    double const bend = 1 + vecDot2d(a, b);  // 2 straight on, 0 back
    if (!(bend > 1e-12)) return false;
    // Moves the corner to where both shifted edges meet. At the corner (0, 0) between directions
    // (0, -1) and (1, 0), bend is 1 and the corner goes to (dist, dist).
    moved[i][0] -= dist * (a[1] + b[1]) / bend;
    moved[i][1] += dist * (a[0] + b[0]) / bend;
  }
  out->swap(moved);
  return true;
}

bool lineSegmentOverlapsBoxIn2D(double const* p0, double const* p1, Outline2d const& box) {
  Outline2d segment, common;
  segment.addPoint(p0);
  segment.addPoint(p1);
  if (!common.setToIntersection(segment, box, 0)) return false;
  double const corners[4][2] = {{box.xMin, box.yMin}, {box.xMax, box.yMin}, {box.xMax, box.yMax}, {box.xMin, box.yMax}};
  // The bounds can overlap while the segment passes a corner by. From (0, 3) to (3, 0), the
  // corners of the box 0 to 1 give -9, -6, -3, -6: all on one side, so no overlap.
  auto const [right, left] = std::minmax(
      {side(p0, p1, corners[0]), side(p0, p1, corners[1]), side(p0, p1, corners[2]), side(p0, p1, corners[3])});
  return right <= 0 && left >= 0;
}

namespace gfx {

bool polygonsOverlap(Arr<double[2]> const& a, Arr<double[2]> const& b) {
  if (a.empty() || b.empty()) return false;
  for (int i = 0; i < a.size(); ++i)
    for (int j = 0; j < b.size(); ++j)
      if (edgesMeet(a[i], a[(i + 1) % a.size()], b[j], b[(j + 1) % b.size()])) return true;
  // With no edges meeting, the polygons are apart or one holds the other whole, so one point of
  // each decides.
  return isInside(a[0], b) || isInside(b[0], a);
}

}
