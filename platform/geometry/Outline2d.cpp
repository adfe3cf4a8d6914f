/*
 * Handles flat rectangles in two ways. Outline2d lifts itself into a box with z from 0 to 0, lets
 * Outline do the work and drops z again, except for the intersection, which works on the two
 * intervals directly. Envelope keeps its own pair of corners, and its operations ask isSet before
 * they use them.
 */
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/CurveParam.h"
#include "platform/geometry/Outline.h"
#include <algorithm>

namespace {

// A rectangle is a box that is flat in z.
Outline toBox(Outline2d const& r) { return {{r.xMin, r.yMin, 0}, {r.xMax, r.yMax, 0}}; }
Outline2d toRectangle(Outline const& box) { return {box[0].x, box[0].y, box[1].x, box[1].y}; }

}

void Outline2d::addPoint(double const* xy) {
  Outline box = toBox(*this);
  box.addPoint(XYZ(xy[0], xy[1], 0).data());
  *this = toRectangle(box);
}

void Outline2d::addMargin(double margin) {
  Outline box = toBox(*this);
  box.addMarginForCoord(0, margin);
  box.addMarginForCoord(1, margin);
  *this = toRectangle(box);
}

// Both intervals are found before this is written, so a or b may be this. A miss in one direction
// empties both.
bool Outline2d::setToIntersection(Outline2d const& a, Outline2d const& b, double tol) {
  double x[2], y[2];
  bool const isCommon = intersectTwoIntervals(a.xMin, a.xMax, b.xMin, b.xMax, tol, x) &&
                        intersectTwoIntervals(a.yMin, a.yMax, b.yMin, b.yMax, tol, y);
  *this = isCommon ? Outline2d{x[0], y[0], x[1], y[1]} : Outline2d();
  return isCommon;
}

bool Outline2d::containsOtherOutline(Outline2d const& o, double tol) const {
  return toBox(*this).containsOtherOutline(toBox(o), tol);
}

bool Envelope::isSet() const { return m_lower[0] <= m_upper[0] && m_lower[1] <= m_upper[1]; }
void Envelope::unset() { *this = Envelope(); }

void Envelope::set(double const* lower, double const* upper) {
  std::copy_n(lower, 2, m_lower);
  std::copy_n(upper, 2, m_upper);
}

// A point is a rectangle without size. If one coordinate is NaN, it counts as unset and neither
// direction changes.
void Envelope::updateEnvelopeForPnt(double const* uv) {
  Envelope point;
  point.set(uv, uv);
  updateEnvelopeForEnv(point);
}

bool Envelope::updateEnvelopeForEnv(Envelope const& other) {
  // With both corners of other inside, the union would change nothing. An unset rectangle contains
  // no point, so it goes on and takes other over.
  if (!other.isSet() || (pntInside(other.m_lower, 0) && pntInside(other.m_upper, 0))) return false;
  bool const first = !isSet();
  for (int i = 0; i < 2; ++i) {
    m_lower[i] = first ? other.m_lower[i] : std::min(m_lower[i], other.m_lower[i]);
    m_upper[i] = first ? other.m_upper[i] : std::max(m_upper[i], other.m_upper[i]);
  }
  return true;
}

Err Envelope::getCenter(double* uv) const {
  if (!isSet()) return ErrFailed;
  for (int i = 0; i < 2; ++i) uv[i] = (m_lower[i] + m_upper[i]) / 2;
  return ErrNone;
}

Err Envelope::getDimensions(double* du, double* dv) const {
  if (!isSet()) return ErrFailed;
  *du = m_upper[0] - m_lower[0];
  *dv = m_upper[1] - m_lower[1];
  return ErrNone;
}

Err Envelope::getCorner(int i, double* uv) const {
  if (!isSet()) return ErrFailed;
  if (i < 0 || i > 3) return ErrInvalidInput;
  uv[0] = i == 1 || i == 2 ? m_upper[0] : m_lower[0];
  uv[1] = i >= 2 ? m_upper[1] : m_lower[1];
  return ErrNone;
}

Err Envelope::inflate(double factor) {
  double center[2];
  // The centre must be fixed first, as the loop overwrites the corners it comes from. With factor
  // 1.5, 0 to 4 has centre 2 and becomes -1 to 5.
  if (getCenter(center) != ErrNone) return ErrFailed;
  // A negative factor would swap the ends and so unset the rectangle; the negated test also turns
  // NaN away.
  if (!(factor >= 0)) return ErrInvalidInput;
  for (int i = 0; i < 2; ++i) {
    m_lower[i] = center[i] + factor * (m_lower[i] - center[i]);
    m_upper[i] = center[i] + factor * (m_upper[i] - center[i]);
  }
  return ErrNone;
}

bool Envelope::pntInside(double const* uv, double tol) const {
  // Without isSet, a tolerance could open a reversed range: 1 to 0.9 with tol 0.5 would accept 1.
  return isSet() && m_lower[0] - tol <= uv[0] && uv[0] <= m_upper[0] + tol && m_lower[1] - tol <= uv[1] &&
         uv[1] <= m_upper[1] + tol;
}
