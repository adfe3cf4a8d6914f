#include "GNodes/Curves/Ring.h"
#include "platform/geometry/CurveParam.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

void store(XYZ const& v, double* out) {
  out[0] = v.x;
  out[1] = v.y;
  out[2] = v.z;
}

}

void gfx::Ring::evaluate(double t, double scale, double* pnt, double* deriv1, double* deriv2) const {
  double const c = std::cos(t), s = std::sin(t);
  if (pnt) store(center + c * u + s * v, pnt);
  if (deriv1) store(scale * (c * v - s * u), deriv1);
  if (deriv2) store(-scale * scale * (c * u + s * v), deriv2);
}

// The angle of each point is the sum of a block's first angle and one of a few small ones, so most points need no sine
// or cosine of their own. Nothing adds up from point to point: each is as exact as a single evaluation.
void gfx::Ring::evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const {
  constexpr int maxBlock = 64;
  int const block = std::min(maxBlock, int(std::sqrt(std::max(0, count))) + 1);
  double cosines[maxBlock], sines[maxBlock];
  for (int j = 0; j < block; ++j) {
    cosines[j] = std::cos(j * step);
    sines[j] = std::sin(j * step);
  }

  for (int i = 0; i < count; i += block) {
    double const c = std::cos(start + i * step), s = std::sin(start + i * step);
    XYZ const a = c * u + s * v, b = c * v - s * u;
    int const num = std::min(block, count - i);
    for (int j = 0; pnts && j < num; ++j) store(center + cosines[j] * a + sines[j] * b, pnts[i + j]);
    for (int j = 0; derivs && j < num; ++j) store(cosines[j] * b - sines[j] * a, derivs[i + j]);
  }
}

void gfx::Ring::computeBox(double t0, double t1, double* min, double* max) const {
  double p0[3], p1[3];
  evaluate(t0, 1, p0, nullptr, nullptr);
  evaluate(t1, 1, p1, nullptr, nullptr);
  for (int axis = 0; axis < 3; ++axis) {
    min[axis] = std::min(p0[axis], p1[axis]);
    max[axis] = std::max(p0[axis], p1[axis]);
    if (t0 + zeroTol > t1) continue;
    // The coordinate is largest at one angle and smallest half a turn on.
    double const highest = std::atan2(v[axis], u[axis]), reach = std::hypot(u[axis], v[axis]);
    auto const isPassed = [&](double t) {
      t = putInRange(t, (t0 + t1) / 2, fullTurn);
      return t >= t0 - zeroTol && t <= t1 + zeroTol;
    };
    if (isPassed(highest)) max[axis] = std::max(max[axis], center[axis] + reach);
    if (isPassed(highest + halfTurn)) min[axis] = std::min(min[axis], center[axis] - reach);
  }
}

Err gfx::transformRing(SourcePlace where, char const* kind, Trf const& trf, XYZ* center, XYZ* xDir, XYZ* yDir,
                       double* scale) {
  char const* const cls = std::strrchr(where.file, '/') + 1;
  bool mirror;
  *scale = 1;
  if (!trf.isConformal(&mirror, scale)) {
    dbgWarn(8, where, "Non-conformal transformation matrix in %s::transform.", cls);
    return ErrInvalidInput;
  }
  XYZ x, y;
  if (trf.transformVector(*xDir).unit(&x) || trf.transformVector(*yDir).unit(&y)) {
    dbgWarn(8, where, "Zero %s directions after transformation.", kind);
    return ErrFailed;
  }
  if (almostEqual(*scale, 1)) *scale = 1;
  *center = trf.transformPoint(*center);
  *xDir = x;
  *yDir = y;
  return ErrNone;
}
