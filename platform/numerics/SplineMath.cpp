/*
 * Three independent calculations for splines and surfaces: the cubic Hermite weights with their
 * derivatives, a check of how often knots repeat, and the stretch of a surface from its metric.
 * None keeps state.
 */
#include "platform/numerics/SplineMath.h"
#include "platform/foundation/Arr.h"
#include <cmath>

void evalHermitePolynomials(double u, double h[4], double* d1, double* d2, double* d3) {
  auto const put = [](double* out, double startValue, double endValue, double startTangent, double endTangent) {
    out[0] = startValue;
    out[1] = endValue;
    out[2] = startTangent;
    out[3] = endTangent;
  };
  put(h, (2 * u - 3) * u * u + 1, (3 - 2 * u) * u * u, ((u - 2) * u + 1) * u, (u - 1) * u * u);
  if (d1) put(d1, 6 * u * (u - 1), 6 * u * (1 - u), (3 * u - 4) * u + 1, (3 * u - 2) * u);
  if (d2) put(d2, 12 * u - 6, 6 - 12 * u, 6 * u - 4, 6 * u - 2);
  if (d3) put(d3, 12, -12, 6, 6);
}

bool NURBSValidation::areKnotsValidForNurbSpline(Arr<double> const& knots, int degree, int continuity) {
  int const n = knots.size();
  // Halving n as an integer demands 2 * degree + 2 knots. The test must come first, as the next
  // line indexes with degree.
  if (degree < 0 || n / 2 <= degree) return false;
  double const begin = knots[degree], end = knots[n - 1 - degree];
  int timesInside = 0;
  for (int i = 0; i < n; ++i) {
    double const step = i == 0 ? 0 : knots[i] - knots[i - 1];
    if (!std::isfinite(knots[i]) || step < -1e-9) return false;
    bool const inside = knots[i] > begin + 1e-9 && knots[i] < end - 1e-9;
    timesInside = !inside ? 0 : step <= 1e-9 ? timesInside + 1 : 1;
    // With degree 3 and continuity 1, the inner knot of 0 0 0 0 1 1 2 2 2 2 may occur twice; a
    // third 1 fails.
    if (timesInside > 0 && timesInside > degree - continuity) return false;
  }
  return true;
}

Err getMinMaxSurfScaleAtPoint(double const metric[2][2], double* minScale, double* maxScale) {
  double const uu = metric[0][0], uv = metric[0][1], vv = metric[1][1];
  double const larger = (uu + vv) / 2 + std::hypot((uu - vv) / 2, uv);
  // The product of both eigenvalues. Parallel directions leave rounding errors there instead of 0.
  double const product = uu * vv - uv * uv;
  // Dividing the product by the larger eigenvalue avoids a difference of nearly equal numbers.
  // [[4, 0], [0, 1]] gives 4 and 4 / 4 = 1, so the stretches are 2 and 1.
  double const smaller = product > 1e-15 * uu * vv ? product / larger : 0;
  bool const ok = std::isfinite(larger) && smaller > 1e-18 * larger;
  if (minScale) *minScale = ok ? std::sqrt(smaller) : 0;
  if (maxScale) *maxScale = ok ? std::sqrt(larger) : 0;
  return ok ? ErrNone : ErrDegenerate;
}
