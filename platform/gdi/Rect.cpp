/*
 * Cuts rectangles, chains transforms and scales integers with rounding. Both rectangle methods
 * finish reading their arguments before they write the result, so the object itself may be passed
 * as one of them.
 */
#include "platform/gdi/Rect.h"
#include <algorithm>
#include <limits>

bool CRect::IntersectRect(CRect const& a, CRect const& b) {
  *this =
      CRect{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
  if (IsRectEmpty()) *this = CRect();
  return !IsRectEmpty();
}

bool CRect::SubtractRect(CRect const& a, CRect const& b) {
  CRect rest = a, common;
  if (common.IntersectRect(a, b)) {
    // A rectangle is left only if b spans all rows or all columns and reaches an edge: {0, 0, 10,
    // 10} without {6, -5, 20, 20} has the common part {6, 0, 10, 10} and leaves {0, 0, 6, 10}.
    bool const allRows = common.top == a.top && common.bottom == a.bottom;
    bool const allColumns = common.left == a.left && common.right == a.right;
    if (allRows && common.left == a.left) rest.left = common.right;
    else if (allRows && common.right == a.right) rest.right = common.left;
    else if (allColumns && common.top == a.top) rest.top = common.bottom;
    else if (allColumns && common.bottom == a.bottom) rest.bottom = common.top;
  }
  *this = rest.IsRectEmpty() ? CRect() : rest;
  return !IsRectEmpty();
}

XFORM operator*(XFORM const& first, XFORM const& then) {
  // Computed in double and rounded to float once. The order counts: a shift by 10 and then a scale
  // of 2 shifts by 20, the other way round by 10.
  auto const product = [](double a, double b, double c, double d, double e = 0) { return float(a * b + c * d + e); };
  return {product(first.eM11, then.eM11, first.eM12, then.eM21),
          product(first.eM11, then.eM12, first.eM12, then.eM22),
          product(first.eM21, then.eM11, first.eM22, then.eM21),
          product(first.eM21, then.eM12, first.eM22, then.eM22),
          product(first.eDx, then.eM11, first.eDy, then.eM21, then.eDx),
          product(first.eDx, then.eM12, first.eDy, then.eM22, then.eDy)};
}

int MulDiv(int number, int numerator, int denominator) {
  if (denominator == 0) return -1;
  std::int64_t const product = std::int64_t(number) * numerator, divisor = denominator;
  // Division cuts towards 0, so half the divisor is added with the sign of the product: for -10 *
  // 96 / 72 that is (-960 - 36) / 72 = -13.
  std::int64_t const half = (divisor < 0 ? -divisor : divisor) / 2;
  std::int64_t const result = (product + (product < 0 ? -half : half)) / divisor;
  return result < std::numeric_limits<int>::min() || result > std::numeric_limits<int>::max() ? -1 : int(result);
}
