/*
 * Evaluates polynomial pieces of a spline and measures them. evaluate handles one parameter,
 * evaluateRow repeats it along evenly spaced ones until the piece ends, and computeLength
 * integrates the speed it yields. The two free functions scale finished derivatives and estimate a
 * share of length from parameters alone.
 */
#include "GNodes/Splines/SplinePiece.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Integrate.h"
#include <algorithm>
#include <cmath>

namespace gfx {

inline void SplinePiece::evaluate(double t, XYZ* pnt, XYZ* deriv) const {
  double const x = t - start;
  XYZ sum = coeffs[degree].sum, sumDeriv;
  for (int k = degree - 1; k >= 0; --k) {
    // The derivative goes first because it needs sum as it was before this step. With coefficients
    // 1, 2, 3 and x = 2, sum runs 3, 8, 17 and sumDeriv 0, 3, 14.
    sumDeriv = x * sumDeriv + sum;
    sum = x * sum + coeffs[k].sum;
  }
  if (isRational) {
    double weight = coeffs[degree].weight, weightDeriv = 0;
    for (int k = degree - 1; k >= 0; --k) {
      weightDeriv = x * weightDeriv + weight;
      weight = x * weight + coeffs[k].weight;
    }
    double const inverse = 1 / weight;
    sum = inverse * sum;
    // The quotient rule, written for a sum that is already divided by the weight.
    sumDeriv = inverse * (sumDeriv - weightDeriv * sum);
  }
  *pnt = sum + origin;
  *deriv = sumDeriv;
}

int SplinePiece::evaluateRow(double rowStart, double step, int i, int count, double (*pnts)[3],
                             double (*derivs)[3]) const {
  double t = rowStart + i * step;
  do {
    XYZ pnt, deriv;
    evaluate(t, &pnt, &deriv);
    if (pnts) std::copy_n(pnt.data(), 3, pnts[i]);
    if (derivs) std::copy_n(deriv.data(), 3, derivs[i]);
    // Taken afresh from the index, so that rounding errors don't add up along the row.
    t = rowStart + ++i * step;
  } while (i < count && t >= from && t < to);
  return i;
}

double SplinePiece::computeLength(double t0, double t1, double tol) const {
  auto const speed = [this](double t) {
    XYZ pnt, deriv;
    evaluate(t, &pnt, &deriv);
    return deriv.length();
  };
  double length;
  if (integrate(speed, t0, t1, tol, &length))
    dbgWarn(8, "GNodes/GCurve", "GCurve::lengthSlowlyComputed encountered a problem");
  return length;
}

void putDerivs(XYZ const* derivs, double scale, double* pnt, double* deriv1, double* deriv2, double* deriv3) {
  double factor = 1;
  for (double* const out : {pnt, deriv1, deriv2, deriv3}) {
    if (out) std::copy_n((factor * *derivs).data(), 3, out);
    factor *= scale;
    ++derivs;
  }
}

double getShareOfLength(SourcePlace where, char const* kind, double const range[2], double const knots[2]) {
  double const part = range[1] - range[0], whole = knots[1] - knots[0];
  if (part < -zeroTol) dbgWarn(8, where, "Curve has inverted parameters.");
  if (whole < 0) dbgWarn(8, where, "%s has an invalid knot span.", kind);
  if (!(std::abs(whole) > zeroTol)) return 1;
  // A range of 2 to 5 over knots 0 to 10 gives 0.3, and so does 5 to 2, after a warning.
  return part < 0 && part >= -zeroTol ? 0 : std::abs(part / whole);
}

}
