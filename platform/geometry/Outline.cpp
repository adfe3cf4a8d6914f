/*
 * Grows, moves, cuts and measures axis-parallel boxes one axis at a time. Range refers straight to
 * the two numbers of an axis inside the box's corners, so points, margins and transforms change
 * the box through it. The distance and plane queries read the corners themselves and return early
 * for an empty box.
 */
#include "platform/geometry/Outline.h"
#include "platform/geometry/CurveParam.h"
#include "platform/geometry/Trf4.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

namespace {

// One axis of a box.
struct Range {
  double &lower, &upper;

  Range(XYZ* corner, int axis) : lower(corner[0].data()[axis]), upper(corner[1].data()[axis]) {}
  bool isEmpty() const { return !(lower <= upper); }
  void makeEmpty() {
    lower = gfx::noValue;
    upper = -gfx::noValue;
  }
  void add(double from, double to) {
    if (!(from <= to)) return;
    // An empty range is replaced, not widened, since its ends needn't be 1e30 and -1e30: widening
    // 5 to 2 by 10 would leave 5 to 10 instead of 10 to 10.
    bool const first = isEmpty();
    lower = first ? from : std::min(lower, from);
    upper = first ? to : std::max(upper, to);
  }
  // All that factors * p + shift comes to in a box. The ends are values at corners, to the last bit.
  void setToImage(XYZ const& low, XYZ const& high, double const* factors, double shift) {
    XYZ const a(factors[0] * low.x, factors[1] * low.y, factors[2] * low.z),
        b(factors[0] * high.x, factors[1] * high.y, factors[2] * high.z);
    // The smaller product is picked per axis, so a negative factor needs no case of its own.
    // Factors -2, 0, 0 with x from 1 to 3 and a shift of 10 give 4 to 8.
    lower = std::min(a.x, b.x) + std::min(a.y, b.y) + std::min(a.z, b.z) + shift;
    upper = std::max(a.x, b.x) + std::max(a.y, b.y) + std::max(a.z, b.z) + shift;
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
  // With a margin of -0.5, 0 to 1 shrinks to the point 0.5 and stays; with -0.6 it becomes 0.6 to
  // 0.4 and is reset.
  range.lower -= margin;
  range.upper += margin;
  if (range.isEmpty()) range.makeEmpty();  // a negative margin can use up the axis
}

void Outline::addMargin(double margin) {
  for (int axis = 0; axis < 3; ++axis) addMarginForCoord(axis, margin);
}

void Outline::transform(Trf const& trf) {
  // The rows overwrite m_corner one after another, so all must read from a copy.
  Outline const old = *this;
  XYZ low = old[0], high = old[1];
  if (!old.isNonEmpty())
    for (int axis = 0; axis < 3; ++axis)
      if (!(low[axis] <= high[axis])) low[axis] = high[axis] = 0;  // adds nothing
  for (int row = 0; row < 3; ++row) Range(m_corner, row).setToImage(low, high, trf.m[row], trf.t[row]);
  if (old.isNonEmpty()) return;
  // Empty axes went in as 0; now they empty the rows they feed. When a box without height turns
  // about z, x and y have a z factor of 0 and stay, while z is emptied.
  for (int row = 0; row < 3; ++row)
    for (int axis = 0; axis < 3; ++axis)
      if (!(old[0][axis] <= old[1][axis]) && std::abs(trf.m[row][axis]) > 1e-9) Range(m_corner, row).makeEmpty();
}

void Outline::transformAffinely(Trf4 const& trf) {
  // An empty axis must not come in here: 1e30 and -1e30 would leave as the huge range -1e30 to
  // 1e30.
  XYZ const low = m_corner[0], high = m_corner[1];
  for (int row = 0; row < 3; ++row) Range(m_corner, row).setToImage(low, high, trf.m[row], trf.m[row][3]);
}

bool Outline::setToIntersection(Outline const& a, Outline const& b, double tol, int numCoords) {
  // Gathered apart, because a or b may be this box and is still read for later axes.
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
  // The farther side of each axis together makes a corner: from the origin, a box reaching to 4,
  // 3, 0 gives 5.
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
  // Only the signs count, so the normal needn't be unit. A box that just touches the plane gets 0.
  return highest < 0 ? -1 : lowest > 0 ? 1 : 0;
}

Outline OutlineCorners::computeOutline() const {
  Outline box;
  for (int i = 0; i < std::min(numCorners, 8); ++i) box.addPoint(corners[i].data());
  return box;
}
