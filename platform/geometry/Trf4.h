#pragma once
#include "platform/geometry/Trf.h"

// Projective transform: rows times (x, y, z, 1). A new one is the identity.
struct Trf4 {
  double m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

  Trf4() = default;
  Trf4(Trf const& trf);               // implicit: concatTrf takes a Trf on either side
  void setMatrix(double const* m16);  // sixteen numbers, row by row
  void getMatrix(double* m16) const;
  static Trf4 concatTrf(Trf4 const& a, Trf4 const& b);  // b is applied first
  void scaleLeft(double s);                             // diag(s, s, s, 1) after this: scales what comes out
  void scaleRight(double s);                            // diag(s, s, s, 1) before this: scales what goes in

  // Without perspective
  bool isAffine() const { return m[3][0] == 0 && m[3][1] == 0 && m[3][2] == 0 && m[3][3] == 1; }
  // Divided by w when |w| > 1e-9, else as it is. in may be out
  void transformPoint(double const* in, double* out) const;
  XYZ transformPoint(XYZ const& p) const;
  // Upper left 3x3. With a last row other than (0, 0, 0, 1) the same, and a warning (8): "Nonsense attempt to perform
  // perspective transform of vector."
  void transformVector(double const* in, double* out) const;
  // Image of a short arrow: outVec is how the image of p moves when p moves along vec. Without perspective the same as
  // transformVector. 6 when |w| <= 1e-9; the outputs are then those for w = 1. Outputs may be the inputs.
  Err transformPointAndAttachedVector(double const* p, double const* vec, double* outP, double* outVec) const;
};

// The eye at the origin looks along -z. The plane z = -d keeps x and y and gets z = 0; far away z tends to -d.
//   rows (1 0 0 0) (0 1 0 0) (0 0 1 d) (0 0 -1/d 0)       the exact inverse: (1 0 0 0) (0 1 0 0) (0 0 0 -d) (0 0 1/d 1)
// d of 1e-9 or less: reportMathProblem and the identity.
Trf4 generatePerspectiveMatrix(double projDist);
Trf4 generatePerspectiveMatrixInverse(double projDist);

inline XYZ Trf4::transformPoint(XYZ const& p) const {
  double out[4];
  for (int r = 0; r < 4; ++r) out[r] = m[r][0] * p.x + m[r][1] * p.y + m[r][2] * p.z + m[r][3];
  double const w = std::abs(out[3]) > 1e-9 ? out[3] : 1;
  return {out[0] / w, out[1] / w, out[2] / w};
}
inline void Trf4::transformPoint(double const* in, double* out) const {
  XYZ const p = transformPoint(XYZ(in));
  out[0] = p.x;
  out[1] = p.y;
  out[2] = p.z;
}
