/*
 * Repairs arguments that rounding pushed slightly out of a function's domain, reports those
 * farther out, and converts doubles to int without overflow.
 */
#include "platform/numerics/Numbers.h"
#include "platform/diagnostics/Diagnostics.h"
#include <algorithm>
#include <climits>
#include <cmath>

namespace gfx {

double guardedSqrt(double x) {
  if (x >= 0 && std::isfinite(x)) return std::sqrt(x);
  if (!(x >= -1e-9) || !std::isfinite(x)) reportMathProblem();
  return 0;
}

// A sine or cosine, put right.
static double clampToUnit(double x) {
  // Written as a negation so that NaN is reported too; std::clamp then hands it on, and the
  // callers turn it into 0.
  if (!(std::abs(x) <= 1 + 1e-9)) reportMathProblem();
  return std::clamp(x, -1.0, 1.0);
}

double guardedAcos(double x) {
  double const c = clampToUnit(x);
  return std::isnan(c) ? 0 : std::acos(c);
}

double guardedAsin(double x) {
  double const s = clampToUnit(x);
  return std::isnan(s) ? 0 : std::asin(s);
}

int truncToInt(double x) { return std::isnan(x) ? 0 : int(std::clamp(x, double(INT_MIN), double(INT_MAX))); }

int roundToInt(double x) { return truncToInt(std::round(x)); }

}
