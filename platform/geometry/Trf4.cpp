/*
 * Carries out projective transforms on 4x4 matrices and makes the perspective matrix and its
 * inverse. Affine transforms enter through the constructor, which leaves the last row at (0, 0, 0,
 * 1). Points are divided by w, the result of the last row, so scaling and moving vectors must
 * treat that row with care.
 */
#include "platform/geometry/Trf4.h"
#include "platform/diagnostics/Diagnostics.h"
#include <algorithm>

Trf4::Trf4(Trf const& trf) {
  for (int r = 0; r < 3; ++r) {
    std::copy_n(trf.m[r], 3, m[r]);
    m[r][3] = trf.t[r];
  }
}

void Trf4::setMatrix(double const* m16) {
  for (int r = 0; r < 4; ++r) std::copy_n(m16 + 4 * r, 4, m[r]);
}

void Trf4::getMatrix(double* m16) const {
  for (int r = 0; r < 4; ++r) std::copy_n(m[r], 4, m16 + 4 * r);
}

Trf4 Trf4::concatTrf(Trf4 const& a, Trf4 const& b) {
  Trf4 product;
  for (int r = 0; r < 4; ++r)
    for (int c = 0; c < 4; ++c)
      product.m[r][c] = a.m[r][0] * b.m[0][c] + a.m[r][1] * b.m[1][c] + a.m[r][2] * b.m[2][c] + a.m[r][3] * b.m[3][c];
  return product;
}

void Trf4::scaleLeft(double s) {
  // The last row stays, or the division by w would cancel the scale.
  for (int r = 0; r < 3; ++r)
    for (double& factor : m[r]) factor *= s;
}

void Trf4::scaleRight(double s) {
  // The last row is scaled too, since w also depends on what goes in; the translation column
  // doesn't.
  for (auto& row : m)
    for (int c = 0; c < 3; ++c) row[c] *= s;
}

void Trf4::transformVector(double const* in, double* out) const {
  if (!isAffine()) dbgWarn(8, "platform/Trf4", "Nonsense attempt to perform perspective transform of vector.");
  XYZ const v(in);
  for (int r = 0; r < 3; ++r) out[r] = XYZ(m[r]).dot(v);
}

Err Trf4::transformPointAndAttachedVector(double const* p, double const* vec, double* outP, double* outVec) const {
  XYZ const point(p), v(vec);
  double w = XYZ(m[3]).dot(point) + m[3][3];
  bool const divisible = std::abs(w) > 1e-9;
  if (!divisible) w = 1;
  double const change = XYZ(m[3]).dot(v);  // of w along v
  for (int r = 0; r < 3; ++r) {
    outP[r] = (XYZ(m[r]).dot(point) + m[r][3]) / w;
    // The quotient rule, with outP already divided. If w is 1 and grows by 1 along v, a point at x
    // = 1 with v.x = 0 gets outVec x = -1.
    outVec[r] = (XYZ(m[r]).dot(v) - outP[r] * change) / w;
  }
  return divisible ? ErrNone : ErrDegenerate;
}

static bool isProjDist(double d) {
  // NaN fails the comparison, infinity the second test.
  bool const ok = d > 1e-9 && std::isfinite(d);
  if (!ok) reportMathProblem();
  return ok;
}

Trf4 generatePerspectiveMatrix(double projDist) {
  Trf4 trf;
  if (!isProjDist(projDist)) return trf;
  // With a distance of 10, (4, 0, -20) gets w = 2 and lands on (2, 0, -5).
  trf.m[2][3] = projDist;
  trf.m[3][2] = -1 / projDist;
  trf.m[3][3] = 0;
  return trf;
}

Trf4 generatePerspectiveMatrixInverse(double projDist) {
  Trf4 trf;
  if (!isProjDist(projDist)) return trf;
  // Takes (2, 0, -5) back for a distance of 10: w = 0.5 and z = -10 before division, so (4, 0,
  // -20).
  trf.m[2][2] = 0;
  trf.m[2][3] = -projDist;
  trf.m[3][2] = 1 / projDist;
  return trf;
}
