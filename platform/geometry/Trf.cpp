/*
 * Builds, chains, inverts and classifies affine transforms, with the matrix mostly seen as three
 * columns, the images of the axes. Chaining sends the columns and origin of one transform through
 * the other, and findTrf combines this with invert. Rotations are written column by column. The
 * conformal test measures against the column lengths, while the identity and translation tests use
 * a fixed tolerance.
 */
#include "platform/geometry/Trf.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/AffineSpan.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

Trf::Trf(XYZ const& translation) { setTranslation(translation); }

Trf::Trf(XYZ const& xAxis, XYZ const& yAxis, XYZ const& zAxis, XYZ const& origin) {
  setColumn(0, xAxis);
  setColumn(1, yAxis);
  setColumn(2, zAxis);
  setTranslation(origin);
}

Trf const& Trf::identity() {
  static Trf const trf;
  return trf;
}

Trf Trf::concatTrf(Trf const& a, Trf const& b) {
  // Columns are directions and must not pick up a's translation; b's origin is a point and must.
  return {a.transformVector(b.getColumn(0)), a.transformVector(b.getColumn(1)), a.transformVector(b.getColumn(2)),
          a.transformPoint(b.getTranslation())};
}

Err Trf::invert(Trf* out) const {
  // All parts are copied out before the first write, which lets out be this.
  XYZ const x = getColumn(0), y = getColumn(1), z = getColumn(2), origin = getTranslation();
  XYZ const yz = y.cross(z);
  double const volume = x.dot(yz);
  // Relative to the column lengths, so a tiny even scale still inverts. A null column gives 0 > 0
  // and fails, and so does NaN.
  if (!(std::abs(volume) > 1e-12 * x.length() * y.length() * z.length()) || !std::isfinite(volume)) {
    *out = Trf();
    return ErrFailed;
  }
  XYZ const rows[3] = {yz, z.cross(x), x.cross(y)};
  for (int r = 0; r < 3; ++r) {
    for (int c = 0; c < 3; ++c) out->m[r][c] = rows[r][c] / volume;
    // Undoes the translation after the matrix: for scale 2 and t = (4, 0, 0), the first row is (4,
    // 0, 0), the volume 8 and the result -16 / 8 = -2.
    out->t[r] = -rows[r].dot(origin) / volume;
  }
  return ErrNone;
}

Err Trf::findTrf(Frame const& from, Frame const& to, Trf* out) {
  auto const trf = [](Frame const& f) {
    return Trf(XYZ(f.basis_[0]), XYZ(f.basis_[1]), XYZ(f.basis_[2]), XYZ(f.origin_));
  };
  Trf back;
  // Goes from the first frame back to plain coordinates, then out through the second. Only the
  // first has to be invertible.
  Err const result = trf(from).invert(&back);
  *out = result == ErrNone ? concatTrf(trf(to), back) : Trf();
  return result;
}

XYZ Trf::getColumn(int i) const { return {m[0][i], m[1][i], m[2][i]}; }
XYZ Trf::getTranslation() const { return XYZ(t); }
void Trf::setColumn(int i, XYZ const& image) {
  m[0][i] = image.x;
  m[1][i] = image.y;
  m[2][i] = image.z;
}
void Trf::setTranslation(XYZ const& origin) {
  t[0] = origin.x;
  t[1] = origin.y;
  t[2] = origin.z;
}

bool Trf::isConformal(bool* mirror, double* scale) const {
  XYZ const x = getColumn(0), y = getColumn(1), z = getColumn(2);
  if (mirror) *mirror = x.cross(y).dot(z) < 0;

  auto const [shortest, longest] = std::minmax({x.length(), y.length(), z.length()});
  // Dot products grow with the square of the length, hence tol times longest below. Columns of
  // length 2 may differ by 1.8e-9 in length and have dot products up to 3.6e-9.
  double const tol = 9e-10 * longest;
  bool const conformal = shortest > 0 && longest - shortest <= tol && std::abs(x.dot(y)) <= tol * longest &&
                         std::abs(y.dot(z)) <= tol * longest && std::abs(z.dot(x)) <= tol * longest;
  if (conformal && scale) *scale = x.length();
  return conformal;
}

bool Trf::isEqual(Trf const& o) const {
  for (int r = 0; r < 3; ++r)
    if (!std::equal(m[r], m[r] + 3, o.m[r])) return false;
  return std::equal(t, t + 3, o.t);
}

bool Trf::isIdentity() const {
  return isTranslation() && std::all_of(t, t + 3, [](double value) { return std::abs(value) <= 1e-9; });
}

bool Trf::isTranslation() const {
  // The comparison r == c serves as the 1 or 0 of the identity. Written negated, so that NaN
  // fails.
  for (int r = 0; r < 3; ++r)
    for (int c = 0; c < 3; ++c)
      if (!(std::abs(m[r][c] - (r == c)) <= 1e-9)) return false;
  return true;
}

void Trf::scaleLeft(double s) {
  for (int r = 0; r < 3; ++r) {
    for (double& factor : m[r]) factor *= s;
    t[r] *= s;
  }
}

void Trf::setToRotation(XYZ const& axis, double angle) {
  *this = Trf();
  XYZ unit;
  if (axis.unit(&unit) != ErrNone) return;
  double const c = std::cos(angle), s = std::sin(angle);
  for (int i = 0; i < 3; ++i) {
    XYZ const e(vecGetBasis(i));
    // Rodrigues' formula applied to one axis. About z by a quarter turn, x gives c = 0 and z cross
    // x, so column 0 becomes y.
    setColumn(i, c * e + s * unit.cross(e) + (1 - c) * unit[i] * unit);
  }
}

void Trf::setToRotationAtPoint(XYZ const& axis, XYZ const& point, double angle) {
  setToRotation(axis, angle);
  // Must follow the rotation, which resets the translation. It keeps point in place: half a turn
  // about z at (1, 0, 0) sends it to (-1, 0, 0), so t is (2, 0, 0).
  setTranslation(point - transformVector(point));
}

void dumpTrf(ADumpContext& out, Trf const& trf) {
  XYZ const x = trf.getColumn(0), y = trf.getColumn(1), z = trf.getColumn(2);
  out.printf("[%g %g %g] [%g %g %g] [%g %g %g] at [%g %g %g]\n", x.x, x.y, x.z, y.x, y.y, y.z, z.x, z.y, z.z, trf.t[0],
             trf.t[1], trf.t[2]);
}
