#pragma once
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/XYZ.h"
#include <algorithm>

namespace gfx {

struct Weighted {  // a point multiplied by its weight, and the weight; or a derivative of such
  XYZ sum;
  double weight = 0;
};

// One piece of a spline as a polynomial of t - start, for many points at once.
struct SplinePiece {
  static constexpr int maxDegree = 7;  // higher ones lose digits in this form

  double from, to;  // where it holds; infinite at the ends of the spline
  double start;     // coeffs[0] belongs to this parameter
  XYZ origin;       // the coordinates are relative to it, so that far from 0 they keep their digits
  int degree;       // 0 to maxDegree
  bool isRational;  // else the weight is 1 everywhere
  Weighted coeffs[maxDegree + 1];

  void evaluate(double t, XYZ* pnt, XYZ* deriv) const;
  double computeLength(double t0, double t1, double tol) const;
  // The points i, i + 1 ... of a row, as far as the piece holds but at least one. Answers the first that is left.
  int evaluateRow(double rowStart, double step, int i, int count, double (*pnts)[3], double (*derivs)[3]) const;
};

// getPiece(t) answers the piece at t.
template<class GetPiece> void evaluateSplineRow(double start, double step, int count, double (*pnts)[3],
                                                double (*derivs)[3], GetPiece const& getPiece) {
  for (int i = 0; i < count;) i = getPiece(start + i * step).evaluateRow(start, step, i, count, pnts, derivs);
}

// The length of a spline between two parameters. At its knots the speed isn't smooth, so each piece is measured by
// itself.
template<class GetPiece> double measureSpline(double t0, double t1, double tol, GetPiece const& getPiece) {
  double length = 0;
  while (t0 < t1) {
    SplinePiece const piece = getPiece(t0);
    double const end = piece.to > t0 ? std::min(piece.to, t1) : t1;
    length += piece.computeLength(t0, end, tol);
    t0 = end;
  }
  return length;
}

// Hands out the point and the derivatives, the k-th multiplied by scale^k. Outputs may be null.
void putDerivs(XYZ const* derivs, double scale, double* pnt, double* deriv1, double* deriv2, double* deriv3);

// Which share of a spline's length a range has, as if the length were spread evenly over the knots. kind stands in the
// warnings.
double getShareOfLength(SourcePlace where, char const* kind, double const range[2], double const knots[2]);

}
