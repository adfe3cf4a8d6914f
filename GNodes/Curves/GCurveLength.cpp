// Lengths, curvature and torsion, from nothing but a curve's derivatives.
#include "GNodes/Curves/GCurve.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Integrate.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>

// Integrates the speed, the length of the first derivative, over the raw range.
double GCurve::lengthSlowlyComputed(double const* range, double tol) const {
  double ends[2];
  if (range) {
    std::copy_n(range, 2, ends);
  } else if (getGeomParamRange(ends)) {
    dbgWarn(8, "GNodes/GCurve", "Failed to getGeomParamRange.");
    return 0;
  }
  // A reversed range counts as empty, so callers that search backwards must sort the two
  // parameters first.
  if (!(ends[1] - ends[0] >= gfx::zeroTol)) return 0;

  auto const speed = [this](double t) {
    double deriv[3];
    evaluate(false, t, nullptr, deriv, nullptr, nullptr);
    return gfx::guardedSqrt(vecDot(deriv, deriv));
  };
  double length;
  if (!integrate(speed, ends[0], ends[1], tol, &length)) return length;
  dbgWarn(8, "GNodes/GCurve", "GCurve::lengthSlowlyComputed encountered a problem");
  // The estimate stands in here; only the warning tells that the tolerance wasn't met.
  return approxLength(nullptr, ends);
}

Err GCurve::curvature(double t, bool normalized, double const* binormal, double* curvature,
                      double* curvatureVec) const {
  double deriv1[3], deriv2[3];
  evaluate(normalized, t, nullptr, deriv1, deriv2, nullptr);
  return GCurve::curvature(deriv1, deriv2, binormal, curvature, curvatureVec);
}

Err GCurve::curvature(double const* deriv1, double const* deriv2, double const* binormal, double* curvature,
                      double* curvatureVec) {
  if (curvature) *curvature = 0;
  if (curvatureVec) vecZero(curvatureVec);
  double cross[3];
  vecCross(deriv1, deriv2, cross);
  double const speed = vecLength(deriv1), size = vecLength(cross);
  // The first test compares without dividing, so it also catches a speed of exactly zero, as 0 >=
  // 0. The second protects the division by the squared speed below.
  if (size * gfx::zeroTol >= speed * speed * speed || (curvatureVec && speed * speed < gfx::zeroTol)) {
    dbgWarn(8, "GNodes/GCurve", "Speed is zero.");
    return ErrDegenerate;
  }
  if (curvatureVec) {
    // Only the part of the second derivative across the tangent bends the curve. On a circle of
    // radius 2, by angle, both derivatives have length 2 and are perpendicular: the vector gets
    // length 2 / 4 = 0.5, and the scalar below is 4 / 8 = 0.5.
    vecDecompose(deriv2, deriv1, nullptr, curvatureVec);
    vecScale(1 / (speed * speed), curvatureVec, curvatureVec);
  }
  if (!curvature) return ErrNone;
  *curvature = size / (speed * speed * speed);
  // On a straight stretch the cross product has no direction to compare. Elsewhere the binormal
  // must be a unit vector along it, or the value stays positive.
  if (binormal && size > gfx::zeroTol) {
    double const cosine = vecDot(cross, binormal) / size;
    if (std::abs(cosine) <= 0.99) dbgWarn(8, "GNodes/GCurve", "Invalid binormal passed.");
    else if (cosine < 0) *curvature = -*curvature;
  }
  return ErrNone;
}

// Takes the third derivative as a difference of second derivatives, then divides its product with
// deriv1 x deriv2 by the square of that vector. The derivatives passed in must belong to the same
// t and the same kind of parameter.
double GCurve::torsion(double t, double const* deriv1, double const* deriv2, ParamSide side, bool normalized) const {
  double const length = isBound() ? m_endParams[1] - m_endParams[0] : 1;
  double const step = 1e-10 * (length > 0 ? length : 1);
  // For one side, t itself is one of the two samples and the other lies on that side, so a jump at
  // t stays out of the difference. For both sides the samples are 2 * step apart.
  double const before = side == ParamSide_Larger ? t : t - step;
  double const after = side == ParamSide_Smaller ? t : t + step;
  double deriv2Before[3], deriv2After[3], deriv3[3], cross[3];
  evaluate(normalized, before, nullptr, nullptr, deriv2Before, nullptr);
  evaluate(normalized, after, nullptr, nullptr, deriv2After, nullptr);
  vecSub(deriv2After, deriv2Before, deriv3);
  vecScale(1 / (side == ParamSide_Both ? 2 * step : step), deriv3, deriv3);
  vecCross(deriv1, deriv2, cross);
  double const size2 = vecDot(cross, cross);
  if (size2 <= gfx::zeroTol) {
    dbgWarn(8, "GNodes/GCurve", "Cannot compute torsion where curvature is zero.");
    return 0;
  }
  return vecDot(cross, deriv3) / size2;
}

double GCurve::torsion(double t, ParamSide side, bool normalized) const {
  double deriv1[3], deriv2[3];
  evaluate(normalized, t, nullptr, deriv1, deriv2, nullptr);
  return torsion(t, deriv1, deriv2, side, normalized);
}
