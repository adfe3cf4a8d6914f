/*
 * Finds real or complex roots by the method that suits each equation. Quadratics and a cos t + b
 * sin t + c are solved in closed form, with care for cancellation. Polynomials are stripped of
 * zero coefficients and scaled, their roots taken as eigenvalues of a companion matrix, then
 * sharpened by Newton steps and, for nearly real pairs, joined on the real axis. A function known
 * only by its values is searched inside a bracket that keeps a change of sign between its ends.
 */
#include "platform/numerics/Roots.h"
#include "platform/foundation/Arr.h"
#include <Eigen/Eigenvalues>
#include <algorithm>
#include <cfloat>
#include <cmath>
#include <complex>
#include <numbers>

namespace {

using Complex = std::complex<double>;

constexpr int maxDegree = 8;

struct PolyValue {
  Complex value, derivative;
};
PolyValue evaluate(int degree, double const* c, Complex z) {
  PolyValue p{c[degree], 0};
  for (int i = degree - 1; i >= 0; --i) {
    // The derivative must be updated before the value, since it uses the value of the step before.
    // For 1 + 2z + 3z^2 at z = 2, value and derivative go from (3, 0) to (8, 3) to (17, 14).
    p.derivative = p.derivative * z + p.value;
    p.value = p.value * z + c[i];
  }
  return p;
}

// A few Newton steps, as long as they get nearer.
Complex improveRoot(int degree, double const* c, Complex z) {
  PolyValue p = evaluate(degree, c, z);
  for (int step = 0; step < 5 && p.value != 0.0 && p.derivative != 0.0; ++step) {
    Complex const next = z - p.value / p.derivative;
    PolyValue const q = evaluate(degree, c, next);
    // The negated test also stops at NaN, so a step that doesn't shrink the value is dropped and z
    // stays as it was.
    if (!(std::abs(q.value) < std::abs(p.value))) break;
    z = next;
    p = q;
  }
  return z;
}

// Rounding splits a double root into two that stand beside the real axis. Both belong where the polynomial has its
// extreme, provided that it vanishes there.
Complex joinDoubleRoot(int degree, double const* c, Complex z) {
  constexpr double near = 1e-3;
  if (z.imag() == 0 || std::abs(z.imag()) >= near) return z;

  double derivative[maxDegree];
  for (int i = 0; i < degree; ++i) derivative[i] = (i + 1) * c[i + 1];
  double const extreme = improveRoot(degree - 1, derivative, z.real()).real();

  double termSizes = 0;
  for (int i = degree; i >= 0; --i) termSizes = termSizes * std::abs(extreme) + std::abs(c[i]);
  // Vanishing is measured against the sum of the terms' sizes: for z^2 - 2z + 1 at 1 that sum is
  // 4, so 4e-14 still counts as 0.
  bool const vanishes = std::abs(evaluate(degree, c, extreme).value) <= 1e-14 * termSizes;
  return vanishes && std::abs(extreme - z.real()) < near ? extreme : z;
}

}

int quadraticEqnRoots(double const c[3], double roots[2]) {
  double const a = c[2], b = c[1];
  if (a == 0) {
    roots[0] = -c[0] / b;
    return b != 0 && std::isfinite(roots[0]) ? 1 : 0;
  }

  // b^2 - 4ac, with the rounding errors of both products where they nearly cancel.
  double const square = b * b, product = 4 * a * c[0];
  double discriminant = square - product;
  // fma gives what rounding took from each product, so the digits lost in the subtraction come
  // back.
  if (std::abs(discriminant) < square / 2) discriminant += std::fma(b, b, -square) - std::fma(4 * a, c[0], -product);
  if (std::abs(discriminant) <= 2 * DBL_EPSILON * square) {  // what four roundings of the coefficients can do
    roots[0] = -b / (2 * a);
    return 1;
  }
  if (!(discriminant > 0)) return 0;

  // The square root takes the sign of b, so the sum can't cancel. For 2 - 3x + x^2 the
  // discriminant is 1, q is 2, and the roots are 2 / 2 = 1 and 2 / 1 = 2.
  double const q = -(b + std::copysign(std::sqrt(discriminant), b)) / 2;
  roots[0] = c[0] / q;
  roots[1] = q / a;
  // A tiny a can push the far root to infinity; then only the near one is returned.
  if (!std::isfinite(roots[1])) return std::isfinite(roots[0]) ? 1 : 0;
  if (roots[0] > roots[1]) std::swap(roots[0], roots[1]);
  return 2;
}

Err polyEqnRoots(int degree, double const* coeffs, double (*roots)[2], int* numRoots) {
  *numRoots = 0;
  if (degree < 0 || degree > maxDegree ||
      !std::all_of(coeffs, coeffs + degree + 1, [](double c) { return std::isfinite(c); }))
    return ErrInvalidInput;
  while (degree >= 0 && coeffs[degree] == 0) --degree;
  if (degree < 0) return ErrNothingToSolve;

  Complex found[maxDegree];
  int n = 0;
  // Ends at the leading coefficient at the latest, which isn't 0. What remains has a nonzero
  // constant term, which the scaling needs.
  for (; *coeffs == 0; ++coeffs, --degree) found[n++] = 0;

  if (degree > 0) {
    // The unknown is scaled so that the roots' product has size 1.
    double const highest = coeffs[degree];
    // z^2 - 100 gets scale 10 and becomes z^2 - 1; its roots 1 and -1 are multiplied by 10 again
    // at the end.
    double const scale = std::pow(std::abs(coeffs[0]), 1.0 / degree) / std::pow(std::abs(highest), 1.0 / degree);
    double c[maxDegree + 1];
    for (int i = 0; i <= degree; ++i) c[i] = coeffs[i] / highest * std::pow(scale, i - degree);

    Eigen::Matrix<double, Eigen::Dynamic, Eigen::Dynamic, 0, maxDegree, maxDegree> companion;
    companion.setZero(degree, degree);
    for (int i = 0; i < degree; ++i) {
      companion(i, degree - 1) = -c[i];
      if (i > 0) companion(i, i - 1) = 1;
    }
    if (!companion.allFinite()) return ErrFailed;
    Eigen::EigenSolver<decltype(companion)> const solver(companion, false);
    if (solver.info() != Eigen::Success) return ErrFailed;
    for (int i = 0; i < degree; ++i)
      found[n++] = scale * joinDoubleRoot(degree, c, improveRoot(degree, c, solver.eigenvalues()[i]));
  }

  std::sort(found, found + n,
            [](Complex a, Complex b) { return a.real() != b.real() ? a.real() < b.real() : a.imag() < b.imag(); });
  for (int i = 0; i < n; ++i) {
    roots[i][0] = found[i].real();
    roots[i][1] = found[i].imag();
  }
  *numRoots = n;
  return ErrNone;
}

bool linearTrigonometricEqnRoots(double a, double b, double c, Arr<double>* roots) {
  // r cos(t - middle) = -c
  double const r = std::hypot(a, b), middle = std::atan2(b, a);
  double const square = (r - c) * (r + c);
  if (!(r > 0) || !(square >= -2 * DBL_EPSILON * r * r)) return false;

  auto const append = [roots](double t) {
    double const inTurn = std::remainder(t, 2 * std::numbers::pi);
    roots->append(inTurn <= -std::numbers::pi ? std::numbers::pi : inTurn);
  };
  bool const meet = square <= 2 * DBL_EPSILON * r * r;
  double const half = std::atan2(meet ? 0 : std::sqrt(square), -c);
  append(middle - half);
  if (!meet) append(middle + half);
  return true;
}

Err BracketedRoot::solve(double a, double b, double* root) {
  double fa, fb;
  if (Err const result = evaluateFunction(a, &fa)) return result;
  if (fa == 0) return *root = a, ErrNone;
  if (Err const result = evaluateFunction(b, &fb)) return result;
  if (fb == 0) return *root = b, ErrNone;
  if (!std::isfinite(fa) || !std::isfinite(fb) || (fa > 0) == (fb > 0)) return ErrFailed;

  // Brent's method. b is the best value so far, a the one before it, and the root lies between b and c.
  double c = a, fc = fa, step = b - a, stepBefore = step;
  while (fb != 0) {
    // b has crossed to c's side, so the previous point a becomes the other end of the bracket.
    if ((fb > 0) == (fc > 0)) {
      c = a;
      fc = fa;
      step = stepBefore = b - a;
    }
    if (std::abs(fc) < std::abs(fb)) {
      a = b;
      b = c;
      c = a;
      fa = fb;
      fb = fc;
      fc = fa;
    }
    double const smallest = DBL_EPSILON * std::abs(b) + 1e-30, half = (c - b) / 2;
    if (std::abs(half) <= smallest) break;

    bool interpolated = false;
    if (std::abs(stepBefore) >= smallest && std::abs(fa) > std::abs(fb)) {
      double const s = fb / fa;
      double p = 2 * half * s, q = 1 - s;  // a straight line through two points, or an inverse parabola through three
      if (a != c) {
        double const r = fb / fc, t = fa / fc;
        p = s * (2 * half * t * (t - r) - (b - a) * (r - 1));
        q = (t - 1) * (r - 1) * (s - 1);
      }
      if (p > 0) q = -q;
      p = std::abs(p);
      // Accepted only when the step p / q goes less than three quarters of the way to c and is
      // shorter than half the step before last; otherwise the interval is halved. For t^2 - 2 on
      // [1, 2] the first step is 0.5 / 1.5 from 1, which gives 1.333.
      if (2 * p < std::min(3 * half * q - std::abs(smallest * q), std::abs(stepBefore * q))) {
        stepBefore = step;
        step = p / q;
        interpolated = true;
      }
    }
    if (!interpolated) step = stepBefore = half;

    a = b;
    fa = fb;
    b += std::abs(step) > smallest ? step : std::copysign(smallest, half);
    if (Err const result = evaluateFunction(b, &fb)) return result;
    if (!std::isfinite(fb)) return ErrFailed;
  }
  *root = b;
  return ErrNone;
}
