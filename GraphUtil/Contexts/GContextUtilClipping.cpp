/*
 * Clips segments and closed polygons to a box. A segment has its ends moved onto the bounds one at
 * a time, steered by the outcodes. A polygon is cut to a vertical slab first and that result to a
 * horizontal one, by one template that serves pixel and double points through the coord and
 * setCoords overloads.
 */
#include "GraphUtil/Contexts/GContextUtil.h"
#include "platform/foundation/Arr.h"
#include "platform/gdi/Rect.h"
#include "platform/geometry/Outline2d.h"
#include <algorithm>
#include <cmath>

namespace {

// Single bits, so that a common bit in the codes of two points means that both lie beyond the same
// bound, and nothing between them can be inside.
enum { LeftOf = 1, RightOf = 2, Below = 4, Above = 8 };

// Where a point lies outside the box. What isn't a number never gets in.
int outcode(Outline2d const& box, double const* p) {
  return (!(p[0] >= box.xMin)   ? LeftOf
          : !(p[0] <= box.xMax) ? RightOf
                                : 0) |
         (!(p[1] >= box.yMin)   ? Below
          : !(p[1] <= box.yMax) ? Above
                                : 0);
}

// The other end must not lie beyond the same bound, or the divisor could be 0. With x up to 10, p
// (20, 10) and other (0, 0), p becomes (10, 5).
void moveOntoBound(Outline2d const& box, int code, double* p, double const* other) {
  int const axis = code & (LeftOf | RightOf) ? 0 : 1, across = 1 - axis;
  double const bound = code & LeftOf ? box.xMin : code & RightOf ? box.xMax : code & Below ? box.yMin : box.yMax;
  // Comes before p[axis] is overwritten, as it needs the old value.
  p[across] = (p[across] - other[across]) * (bound - other[axis]) / (p[axis] - other[axis]) + other[across];
  p[axis] = bound;
  p[2] = 0;
}

int coord(CPoint const& p, int axis) { return axis == 0 ? p.x : p.y; }
double coord(double const (&p)[3], int axis) { return p[axis]; }

void setCoords(CPoint& p, int axis, double value, double start, double change) {
  (axis == 0 ? p.x : p.y) = int(value);
  (axis == 0 ? p.y : p.x) = int(start + std::trunc(change));
}
void setCoords(double (&p)[3], int axis, double value, double start, double change) {
  p[axis] = value;
  p[1 - axis] = start + change;
}

// Each run of points on one side of the slab is replaced by the two points where the polygon leaves the slab and comes
// back.
template<class Point> bool clipToSlab(Arr<Point> const& in, int axis, double lower, double upper, Arr<Point>* out) {
  // Cleared before `in` is read, so the two must be different arrays.
  out->clear();
  int const n = in.size();
  if (n < 2) return false;
  auto const side = [&](int i) {
    double const value = coord(in[i % n], axis);
    return value < lower ? -1 : value > upper ? 1 : 0;
  };
  auto const appendCrossing = [&](int i, double bound) {  // of the edge that begins at point i
    Point const &a = in[i % n], &b = in[(i + 1) % n];
    double const from = coord(a, axis), start = coord(a, 1 - axis);
    double const t = (bound - from) / (coord(b, axis) - from);
    setCoords(*out->extend(), axis, bound, start, (coord(b, 1 - axis) - start) * t);
  };

  // Starts at the first point that lies on another side than point 0, so the loop below never
  // enters a run in its middle. Indices run past n and wrap round.
  int begin = 1;  // of a run
  while (begin < n && side(begin) == side(0)) ++begin;
  if (begin == n) {
    if (side(0) == 0) out->append(in);
    return side(0) == 0;
  }
  // With a slab from 0 to 10 in x, (5,0) (15,0) (15,5) (5,5) begins at point 1 and gives (10,0)
  // (10,5) (5,5) (5,0).
  for (int i = begin; i < begin + n; ++i) {
    int const where = side(i);
    if (where == 0) {
      out->append(in[i % n]);
      continue;
    }
    double const bound = where < 0 ? lower : upper;
    // Point i - 1 is on another side, so this edge does cross the bound and the divisor in
    // appendCrossing isn't 0.
    appendCrossing(i - 1, bound);
    while (side(i + 1) == where) ++i;
    appendCrossing(i, bound);
  }
  return true;
}

template<class Point> bool clipToBox(Outline2d const& box, Arr<Point> const& in, Arr<Point>* out, double margin) {
  // Kept for each thread to spare allocations. As it stands between the passes, callers may pass
  // the same array for `in` and `out`.
  thread_local Arr<Point> column;
  if (clipToSlab(in, 0, box.xMin - margin, box.xMax + margin, &column))
    return clipToSlab(column, 1, box.yMin - margin, box.yMax + margin, out);
  out->clear();
  return false;
}

}

// Ends beyond different bounds can still miss the box: from (-4, 8) to (4, 16) with a box from 0
// to 10, the first end moves to (0, 12), both are then above, and the loop stops.
bool GContextUtil::clippedLine(Outline2d const& box, double* p0, double* p1) {
  int code0 = outcode(box, p0), code1 = outcode(box, p1);
  // Each end moves at most twice. After that only rounding errors at a corner, or what isn't a number, are left
  // outside.
  for (int moves = 0; (code0 & code1) == 0 && moves < 4; ++moves) {
    if (code0 != 0) {
      moveOntoBound(box, code0, p0, p1);
      code0 = outcode(box, p0);
    } else if (code1 != 0) {
      moveOntoBound(box, code1, p1, p0);
      code1 = outcode(box, p1);
    } else {
      return true;
    }
  }
  return code0 == 0 && code1 == 0;
}

bool GContextUtil::clipPolygon(CRect const& rect, Arr<CPoint> const& in, Arr<CPoint>* out, int margin) {
  // Ordered first, as a rectangle with y upwards may have its top below its bottom in value, and
  // clipToBox needs the minimum first.
  auto const [left, right] = std::minmax(rect.left, rect.right);
  auto const [top, bottom] = std::minmax(rect.top, rect.bottom);
  return clipToBox({double(left), double(top), double(right), double(bottom)}, in, out, margin);
}

bool GContextUtil::clipPolygonDouble(Outline2d const& box, Arr<double[3]> const& in, Arr<double[3]>* out,
                                     double margin) {
  return box.isNonEmpty() && clipToBox(box, in, out, margin);
}
