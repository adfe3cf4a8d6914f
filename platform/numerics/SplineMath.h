#pragma once
#include "platform/foundation/Err.h"
template<class T> class Arr;

// Weights at u of START VALUE, END VALUE, START TANGENT, END TANGENT, and their derivatives where asked for. u may lie
// outside [0, 1].
//   2u^3 - 3u^2 + 1,   -2u^3 + 3u^2,   u^3 - 2u^2 + u,   u^3 - u^2
void evalHermitePolynomials(double u, double h[4], double* d1 = nullptr, double* d2 = nullptr, double* d3 = nullptr);

struct NURBSValidation {
  // Whether the knots make every spline of this degree continuous up to this derivative: they ascend, and none strictly
  // inside the spline's range occurs more than degree - continuity times (knots within 1e-9 are one). Without inner
  // knots true for every degree. False for fewer than 2 * degree + 2 knots.
  static bool areKnotsValidForNurbSpline(Arr<double> const& knots, int degree, int continuity);
};

// Smallest and largest stretch of a surface at a point: the roots of the eigenvalues of its metric [[Su.Su, Su.Sv],
// [Su.Sv, Sv.Sv]]. Outputs may be null. 6 and zeros when the smaller is 1e-9 or less of the larger, or something isn't
// finite.
Err getMinMaxSurfScaleAtPoint(double const metric[2][2], double* minScale, double* maxScale);
