/*
 * Does the arithmetic of curve parameters: renaming them linearly, moving them by whole periods,
 * finding the span one lies in and intersecting intervals. The functions share no state and work
 * on plain numbers.
 */
#include "platform/geometry/CurveParam.h"
#include "platform/foundation/Arr.h"
#include <algorithm>
#include <cmath>
#include <numbers>

void TrfParam::setToIdentity() { *this = TrfParam(); }

void TrfParam::setVectors(double scale, double offset) {
  m_scale = scale;
  m_offset = offset;
}

void TrfParam::getVectors(double* scale, double* offset) const {
  *scale = m_scale;
  *offset = m_offset;
}

Err TrfParam::invert() {
  if (m_scale == 0) return ErrFailed;
  // Solves new = scale * old + offset for old: scale 2 and offset 3 become 0.5 and -1.5.
  setVectors(1 / m_scale, -m_offset / m_scale);
  return ErrNone;
}

double TrfParam::transformPoint(double t) const { return m_scale * t + m_offset; }

double putInRange(double t, double center, double period) {
  // The 1e-9 keeps the ends of a full turn apart: rounding often puts one of them just outside the window.
  if (!(period > 0) || std::abs(t - center) <= period / 2 + 1e-9) return t;
  // For t = 27, center 0 and period 10, 2.7 rounds to 3 and moved is -3. std::fma rounds just
  // once, at the end.
  double const moved = std::fma(-std::round((t - center) / period), period, t);
  return std::isfinite(moved) ? moved : t;
}

bool angleBetween(double a0, double a1, double t, double tol) {
  double const turn = 2 * std::numbers::pi;
  // The smallest copy of t from a0 - tol on: if it lies beyond a1 + tol, the larger ones do too.
  // In degrees, 5 becomes 365 for 350 to 370.
  double const firstFromA0 = t + turn * std::ceil((a0 - tol - t) / turn);
  return firstFromA0 <= a1 + tol;
}

Err findSpanForParameter(double t, ParamSide side, ConstVecAccessor<double> const& params, int* span) {
  *span = 0;
  int const last = params.numElements() - 1;
  if (last < 1 || std::isnan(t)) return ErrInvalidInput;
  double const first = *params.getElement(0), end = *params.getElement(last);
  if (std::isnan(first) || std::isnan(end)) return ErrInvalidInput;

  // The span begins at the last value that lies before t, or at t unless the one that ends there is wanted.
  auto const isBefore = [&](int i) {
    double const value = *params.getElement(i);
    return side == ParamSide_Smaller ? value < t - 1e-9 : side == ParamSide_Larger ? value <= t + 1e-9 : value <= t;
  };
  // Counts the values before t by halving. In 0, 1, 1, 2 with t = 1, ParamSide_Smaller counts 1
  // and gives span 0; the other two count 3 and give span 2, past the span without length.
  int numBefore = 0;
  for (int stop = last + 1; numBefore < stop;) {
    int const middle = (numBefore + stop) / 2;
    if (isBefore(middle)) numBefore = middle + 1;
    else stop = middle;
  }
  *span = std::clamp(numBefore - 1, 0, last - 1);
  return t < first - 1e-9 || t > end + 1e-9 ? ErrOutOfBounds : ErrNone;
}

bool intersectTwoIntervals(double a0, double a1, double b0, double b1, double tol, double out[2]) {
  double const lower = std::max(a0, b0), upper = std::min(a1, b1);
  if (!(lower - upper <= tol)) return false;
  bool const apart = lower > upper;
  // 0 to 1 and 1.2 to 3 with tol 0.5 give 1.1 twice, the middle of the gap.
  out[0] = apart ? (lower + upper) / 2 : lower;
  out[1] = apart ? out[0] : upper;
  return true;
}
