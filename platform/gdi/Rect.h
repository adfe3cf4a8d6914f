#pragma once
#include <cstdint>

struct CPoint {
  int x = 0, y = 0;
  bool operator==(CPoint const&) const = default;
};

struct CSize {
  int cx = 0, cy = 0;
  bool operator==(CSize const&) const = default;
};

struct CRect {  // right and bottom lie outside
  int left = 0, top = 0, right = 0, bottom = 0;
  constexpr CRect() = default;
  constexpr CRect(int l, int t, int r, int b) : left(l), top(t), right(r), bottom(b) {}
  bool operator==(CRect const&) const = default;

  int Width() const { return right - left; }  // below 0 when the corners come in another order
  int Height() const { return bottom - top; }
  bool IsRectEmpty() const { return right <= left || bottom <= top; }
  void SetRect(int l, int t, int r, int b) { *this = CRect{l, t, r, b}; }
  void OffsetRect(int dx, int dy) { *this = CRect{left + dx, top + dy, right + dx, bottom + dy}; }

  // This becomes the common part. Without common area (touching isn't enough) all four are 0 and the answer is false.
  bool IntersectRect(CRect const& a, CRect const& b);
  // This becomes a without b when that is a rectangle, else a. Nothing left: all four 0, false.
  bool SubtractRect(CRect const& a, CRect const& b);
};

using POINT = CPoint;
using RECT = CRect;

struct XFORM {  // x' = x * eM11 + y * eM21 + eDx, y' = x * eM12 + y * eM22 + eDy
  float eM11 = 1, eM12 = 0, eM21 = 0, eM22 = 1, eDx = 0, eDy = 0;
  bool operator==(XFORM const&) const = default;
};

XFORM operator*(XFORM const& first, XFORM const& then);

// number * numerator / denominator, halves away from zero: MulDiv(10, 96, 72) is 13. -1 for a divisor of 0 or a result
// that doesn't fit.
int MulDiv(int number, int numerator, int denominator);
