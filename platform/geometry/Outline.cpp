#include "platform/geometry/Outline.h"
#include "platform/geometry/CurveParam.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

namespace {

// One axis of a box.
struct Range {
  double &lower, &upper;

  Range(XYZ* corner, int axis) : lower(corner[0][axis]), upper(corner[1][axis]) {}
  bool isEmpty() const { return !(lower <= upper); }
  void makeEmpty() {
    lower = gfx::noValue;
    upper = -gfx::noValue;
  }
  void add(double from, double to) {
    if (!(from <= to)) return;
    bool const first = isEmpty();
    lower = first ? from : std::min(lower, from);
    upper = first ? to : std::max(upper, to);
  }
};

}

void Outline::makeEmpty() { *this = Outline(); }

XYZ Outline::getCorner(int i) const { return {m_corner[i >> 2 & 1].x, m_corner[i >> 1 & 1].y, m_corner[i & 1].z}; }

void Outline::addPoint(double const* p) {
  for (int axis = 0; axis < 3; ++axis) Range(m_corner, axis).add(p[axis], p[axis]);
}

void Outline::addOutline(Outline const& o) {
  for (int axis = 0; axis < 3; ++axis) Range(m_corner, axis).add(o[0][axis], o[1][axis]);
}

void Outline::addMarginForCoord(int axis, double margin) {
  Range range(m_corner, axis);
  if (range.isEmpty()) return;
  range.lower -= margin;
  range.upper += margin;
  if (range.isEmpty()) range.makeEmpty();  // a negative margin can use up the axis
}

void Outline::addMargin(double margin) {
  for (int axis = 0; axis < 3; ++axis) addMarginForCoord(axis, margin);
}

void Outline::transform(Trf const& trf) {
  Outline const old = *this;
  for (int row = 0; row < 3; ++row) {
    Range range(m_corner, row);
    range.lower = range.upper = trf.t[row];
    for (int axis = 0; axis < 3; ++axis) {
      double const factor = trf.m[row][axis], a = old[0][axis], b = old[1][axis];
      if (a <= b) {
        range.lower += std::min(factor * a, factor * b);
        range.upper += std::max(factor * a, factor * b);
      } else if (std::abs(factor) > 1e-9) {
        range.makeEmpty();
        break;
      }
    }
  }
}

bool Outline::setToIntersection(Outline const& a, Outline const& b, double tol, int numCoords) {
  Outline common = a;
  for (int axis = 0; axis < numCoords; ++axis) {
    double range[2];
    if (!intersectTwoIntervals(a[0][axis], a[1][axis], b[0][axis], b[1][axis], tol, range)) {
      makeEmpty();
      return false;
    }
    common[0][axis] = range[0];
    common[1][axis] = range[1];
  }
  *this = common;
  return true;
}

bool Outline::containsOtherOutline(Outline const& o, double tol) const {
  for (int axis = 0; axis < 3; ++axis) {
    double const lower = m_corner[0][axis], upper = m_corner[1][axis], from = o[0][axis], to = o[1][axis];
    if (from <= to && !(lower <= upper && lower - tol <= from && to <= upper + tol)) return false;
  }
  return true;
}

double Outline::maximumDistanceFromPoint(double const* p) const {
  if (!isNonEmpty()) return 0;
  XYZ farthest;
  for (int axis = 0; axis < 3; ++axis)
    farthest[axis] = std::max(std::abs(m_corner[0][axis] - p[axis]), std::abs(m_corner[1][axis] - p[axis]));
  return farthest.length();
}

int bboxPositionWithRespectToPlane(Outline const& box, double const* planePnt, double const* normal) {
  if (!box.isNonEmpty()) return 0;
  double lowest = 0, highest = 0;  // of the corners, along the normal
  for (int axis = 0; axis < 3; ++axis) {
    double const a = (box[0][axis] - planePnt[axis]) * normal[axis], b = (box[1][axis] - planePnt[axis]) * normal[axis];
    lowest += std::min(a, b);
    highest += std::max(a, b);
  }
  return highest < 0 ? -1 : lowest > 0 ? 1 : 0;
}

Outline OutlineCorners::computeOutline() const {
  Outline box;
  for (int i = 0; i < std::min(numCorners, 8); ++i) box.addPoint(corners[i].data());
  return box;
}
