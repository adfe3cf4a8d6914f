#pragma once
#include "platform/geometry/XYZ.h"
class ADumpContext;
struct Frame;

// Affine transform: point -> m p + t, vector -> m v. A new one is the identity.
struct Trf {
  double m[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};  // row r gives coordinate r; column c is the image of axis c
  double t[3] = {0, 0, 0};

  Trf() = default;
  explicit Trf(XYZ const& translation);
  Trf(XYZ const& xAxis, XYZ const& yAxis, XYZ const& zAxis, XYZ const& origin);  // images of the axes and of the origin
  static Trf const& identity();

  // a after b: b is applied FIRST
  static Trf concatTrf(Trf const& a, Trf const& b);
  Err invert(Trf* out) const;  // out may be this. 1 and the identity when the columns are dependent
  // Takes one frame onto the other. 1 and the identity as in invert
  static Err findTrf(Frame const& from, Frame const& to, Trf* out);

  XYZ transformPoint(XYZ const& p) const;
  XYZ transformVector(XYZ const& v) const;                   // without translation, not made unit
  void transformPoint(double const* in, double* out) const;  // in may be out
  void transformVector(double const* in, double* out) const;
  XYZ getColumn(int i) const;
  XYZ getTranslation() const;
  void setColumn(int i, XYZ const& image);
  void setTranslation(XYZ const& origin);

  // True for a rotation with ONE scale, mirrored or not: columns perpendicular and equally long within 9e-10 of their
  // length. *mirror is always written (negative determinant), also with "false": meshes turn their triangles by it.
  // *scale is written only with "true" and is positive. Who goes on after "false" presets it to 1. Both may be null.
  bool isConformal(bool* mirror, double* scale) const;
  bool isEqual(Trf const& o) const;  // the same twelve numbers
  bool isIdentity() const;           // every number within 1e-9
  bool isTranslation() const;        // m within 1e-9 of the identity

  void scaleLeft(double s);  // scales the images: m AND t times s
  // About the origin, counter-clockwise seen from the axis's tip; null axis: identity
  void setToRotation(XYZ const& axis, double angle);
  void setToRotationAtPoint(XYZ const& axis, XYZ const& point, double angle);
};
static_assert(sizeof(Trf) == 96);
// "[%g %g %g] [%g %g %g] [%g %g %g] at [%g %g %g]\n": columns, translation
void dumpTrf(ADumpContext& out, Trf const& trf);

inline XYZ Trf::transformVector(XYZ const& v) const {
  return {m[0][0] * v.x + m[0][1] * v.y + m[0][2] * v.z, m[1][0] * v.x + m[1][1] * v.y + m[1][2] * v.z,
          m[2][0] * v.x + m[2][1] * v.y + m[2][2] * v.z};
}
inline XYZ Trf::transformPoint(XYZ const& p) const { return transformVector(p) + XYZ(t); }
inline void Trf::transformPoint(double const* in, double* out) const {
  XYZ const p = transformPoint(XYZ(in));
  out[0] = p.x;
  out[1] = p.y;
  out[2] = p.z;
}
inline void Trf::transformVector(double const* in, double* out) const {
  XYZ const v = transformVector(XYZ(in));
  out[0] = v.x;
  out[1] = v.y;
  out[2] = v.z;
}
