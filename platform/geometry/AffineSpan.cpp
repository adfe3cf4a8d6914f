/*
 * Grows a point into a line, a plane and space, and keeps a full frame of axes at each stage.
 * addPointToSpan turns a point into a vector from the origin, addVectorToBasis takes off what the
 * span holds already, and set has completeBasis fill in the remaining axes. Measuring what lies
 * outside needs spanning axes that are perpendicular and of length 1.
 */
#include "platform/geometry/AffineSpan.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Finite.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

namespace {

XYZ partOutside(AffineSpan const& span, XYZ v) {
  if (span.dimension >= 3) return {};
  for (int i = 0; i < span.dimension; ++i) v = v - v.dot(XYZ(span[i])) * XYZ(span[i]);
  return v;
}

}

Frame::Frame(XYZ const& origin, XYZ const& x, XYZ const& y, XYZ const& z) {
  std::copy_n(origin.data(), 3, origin_);
  std::copy_n(x.data(), 3, basis_[0]);
  std::copy_n(y.data(), 3, basis_[1]);
  std::copy_n(z.data(), 3, basis_[2]);
}

bool Frame::isOrthonormal() const {
  // The test is negated so that NaN fails too. The pairs are 0 and 1, 1 and 2, 2 and 0.
  for (int i = 0; i < 3; ++i)
    if (!(std::abs(vecLength(basis_[i]) - 1) <= 1e-9 && std::abs(vecDot(basis_[i], basis_[(i + 1) % 3])) <= 1e-9))
      return false;
  return true;
}

bool Frame::isRightHanded() const { return vecVolume(basis_[0], basis_[1], basis_[2]) > 0; }

Err completeBasis(int dim, double (*basis)[3]) {
  if (dim < 0 || dim > 3) return ErrInvalidInput;
  XYZ const first = dim >= 1 ? XYZ(basis[0]) : XYZ(1, 0, 0);
  XYZ const second = dim >= 2 ? XYZ(basis[1]) : getOrientedOrthoVecFrom(first);
  XYZ normal;
  if (vecCrossUnit(first.data(), second.data(), normal.data()) != ErrNone) return ErrFailed;
  XYZ const third = dim == 3 ? XYZ(basis[2]) : normal;
  // The third must leave the plane of the first two, measured against its own length; a null
  // vector gives 0 > 0 and fails. Its side is free, so three given vectors may be left-handed.
  if (!(std::abs(third.dot(normal)) > 1e-9 * third.length())) return ErrFailed;

  XYZ const all[3] = {first, second, third};
  // Written only now, so that a failure above leaves basis as it was.
  for (int i = dim; i < 3; ++i) std::copy_n(all[i].data(), 3, basis[i]);
  return ErrNone;
}

void AffineSpan::clear() { *this = AffineSpan(); }

Err AffineSpan::set(int dim, double const* origin, double const (*basis)[3]) {
  if (dim < 0 || dim > 3) return ErrInvalidInput;
  // A copy, so that a failing completeBasis changes neither dimension nor frame.
  Frame changed = frame;
  if (origin) std::copy_n(origin, 3, changed.origin_);
  for (int i = 0; basis && i < dim; ++i) std::copy_n(basis[i], 3, changed.basis_[i]);
  if (Err const result = completeBasis(dim, changed.basis_)) return result;
  dimension = dim;
  frame = changed;
  return ErrNone;
}

Err AffineSpan::addPointToSpan(double eps, double const* p) {
  if (!gfx::isFinite(p)) return ErrInvalidInput;
  if (dimension < 0) return set(0, p, nullptr);
  return addVectorToBasis(eps, (XYZ(p) - XYZ(frame.origin_)).data());
}

Err AffineSpan::addVectorToBasis(double eps, double const* v) {
  if (dimension < 0 || !gfx::isFinite(v)) return ErrInvalidInput;
  XYZ outside = partOutside(*this, XYZ(v));
  if (!(outside.length() > eps) || outside.unit(&outside) != ErrNone) return ErrNone;

  // A short part of a long vector is made of rounding errors too: once more makes it perpendicular.
  partOutside(*this, outside).unit(&outside);
  // Axis 2 of a plane is its normal already. It stays, since outside may point the other way and
  // would make the frame left-handed.
  if (dimension < 2) std::copy_n(outside.data(), 3, frame.basis_[dimension]);
  return set(dimension + 1, nullptr, nullptr);
}

double AffineSpan::outsideLength(double const* v) const { return partOutside(*this, XYZ(v)).length(); }

Err findAffineSpanOfPoints(ConstVecAccessor<double[3]> const& points, double eps, AffineSpan* span) {
  span->clear();
  int const n = points.numElements();
  for (int i = 0; i < n; ++i)
    if (!gfx::isFinite(*points.getElement(i))) return ErrInvalidInput;
  if (n == 0) return ErrInvalidInput;

  // The farthest point gives the most exact direction: first from the first point, then from the line, then from the
  // plane.
  XYZ const origin(*points.getElement(0));
  span->addPointToSpan(eps, origin.data());
  for (int round = 0; round < 3; ++round) {
    XYZ farthest;
    double distance = 0;
    for (int i = 0; i < n; ++i) {
      XYZ const v = XYZ(*points.getElement(i)) - origin;
      double const d = span->outsideLength(v.data());
      if (d > distance) {
        distance = d;
        farthest = v;
      }
    }
    // With a small eps, (0, 0, 0), (1, 0, 0), (10, 0, 0) and (0, 2, 0) give a plane: the rounds
    // add (10, 0, 0), then (0, 2, 0), then a null vector, which changes nothing.
    span->addVectorToBasis(eps, farthest.data());
  }
  return ErrNone;
}
