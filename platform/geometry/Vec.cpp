/*
 * Does vector arithmetic on raw arrays, with tolerances that decide what counts as equal, null or
 * parallel. Functions that calculate three doubles copy their inputs into XYZ values first and
 * write the finished result with put, so an output may overlap an input. Projections and distances
 * to lines and planes share partAlong, the parallel tests share parallelSense, and lengths in the
 * plane go through XYZ with z = 0.
 */
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();
constexpr double sinOneDegree = 0.0174524064372835;

void put(XYZ const& v, double* out) {
  out[0] = v.x;
  out[1] = v.y;
  out[2] = v.z;
}
XYZ wide(float const* v) { return {v[0], v[1], v[2]}; }

// The part of v along dir; none along a null vector.
XYZ partAlong(XYZ const& v, XYZ const& dir) { return dir.isZero() ? XYZ() : v.dot(dir) / dir.dot(dir) * dir; }

int parallelSense(XYZ const& a, XYZ const& b, double maxSine) {
  // |a x b| is |a||b| times the sine, so the lengths cancel and maxSine limits the angle alone.
  // The negation makes NaN answer 0.
  if (a.isZero() || b.isZero() || !(a.cross(b).length() <= maxSine * a.length() * b.length())) return 0;
  return a.dot(b) > 0 ? 1 : -1;
}

}

bool almostEqual(double a, double b) {
  double const difference = std::abs(a - b);
  // At 1e10 the tolerance is 1e-4. An infinite operand makes it infinite too, and only the second
  // test then keeps infinity from equalling a finite number.
  return difference <= std::max(1e-9, 1e-14 * std::max(std::abs(a), std::abs(b))) && difference < infinity;
}

bool almostEqual(XYZ const& a, XYZ const& b) {
  return almostEqual(a.x, b.x) && almostEqual(a.y, b.y) && almostEqual(a.z, b.z);
}

bool falmostEqual(float a, float b) {
  float const difference = std::abs(a - b);
  return difference <= 3e-5f * std::max({1.0f, std::abs(a), std::abs(b)}) && double(difference) < infinity;
}

void vecZero(double* v) { v[0] = v[1] = v[2] = 0; }
void vecZero(float* v) { v[0] = v[1] = v[2] = 0; }
void vecAdd(double const* a, double const* b, double* out) { put(XYZ(a) + XYZ(b), out); }
void vecSub(double const* a, double const* b, double* out) { put(XYZ(a) - XYZ(b), out); }
void vecScale(double s, double const* v, double* out) { put(s * XYZ(v), out); }
void vecLinCom(double const* p, double s, double const* v, double* out) { put(XYZ(p) + s * XYZ(v), out); }
void vecCross(double const* a, double const* b, double* out) { put(XYZ(a).cross(XYZ(b)), out); }
double vecDot(double const* a, double const* b) { return XYZ(a).dot(XYZ(b)); }
double vecVolume(double const* a, double const* b, double const* c) { return XYZ(a).cross(XYZ(b)).dot(XYZ(c)); }
double vecLength(double const* v) { return XYZ(v).length(); }
double vecDist(double const* a, double const* b) { return (XYZ(a) - XYZ(b)).length(); }

double vecAngle(double const* a, double const* b) {
  if (vecIsNull(a) || vecIsNull(b)) return 0;
  // acos would lose small angles: the cosine of 1e-9 rounds to 1, while the cross product keeps
  // the angle.
  return std::atan2(XYZ(a).cross(XYZ(b)).length(), vecDot(a, b));
}

double const* vecGetBasis(int axis) {
  static constexpr double basis[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  return basis[axis];
}

int vecMaxCompIdx(double const* v) {
  return int(std::max_element(v, v + 3, [](double a, double b) { return std::abs(a) < std::abs(b); }) - v);
}

bool vecIsNull(double const* v, double tol) { return vecLength(v) <= tol; }
bool vecIsNull(float const* v, float tol) { return wide(v).length() <= tol; }
bool vecAlmostEqual(double const* a, double const* b) { return almostEqual(XYZ(a), XYZ(b)); }
bool vecAlmostEqual(float const* a, float const* b) {
  return std::equal(a, a + 3, b, [](float x, float y) { return std::abs(x - y) <= 3e-5f; });
}

Err vecUnit(double const* v, double* out, double* length) {
  XYZ unit(v);
  // Read before unit is overwritten with its own normalized form.
  if (length) *length = unit.length();
  Err const result = unit.unit(&unit);
  put(unit, out);
  return result;
}

Err vecUnit(float const* v, float* out, float* length) {
  XYZ unit = wide(v);
  if (length) *length = float(unit.length());
  Err const result = unit.unit(&unit);
  for (int i = 0; i < 3; ++i) out[i] = float(unit[i]);
  return result;
}

Err vecCrossUnit(double const* a, double const* b, double* out) {
  // From unit vectors, so that short ones have a normal too.
  XYZ a1, b1;
  XYZ(a).unit(&a1);
  XYZ(b).unit(&b1);
  // A null a or b has become the zero vector, so the product is zero and vecUnit fails just as it
  // does for parallel ones.
  return vecUnit(a1.cross(b1).data(), out) == ErrNone ? ErrNone : ErrParallel;
}

int vecsAreParallel(double const* a, double const* b) { return parallelSense(XYZ(a), XYZ(b), 1e-6); }
int vecsAreParallelExact(double const* a, double const* b) { return parallelSense(XYZ(a), XYZ(b), 1e-9); }

bool vecsAreOrthogonal(double const* a, double const* b) {
  return vecIsNull(a) || vecIsNull(b) || std::abs(vecDot(a, b)) <= 9e-10 * vecLength(a) * vecLength(b);
}

void vecDecompose(double const* v, double const* dir, double* along, double* across) {
  XYZ const whole(v), part = partAlong(whole, XYZ(dir));
  if (along) put(part, along);
  if (across) put(whole - part, across);
}

Err findVecComponents2(double const* v, double const* e1, double const* e2, double* a, double* b) {
  XYZ const w(v), d1(e1), d2(e2), normal = d1.cross(d2);
  if (normal.length() > 1e-6 * d1.length() * d2.length()) {
    // From w = a*d1 + b*d2 follows w x d2 = a * normal; a part of w off the plane drops out in the
    // dot product. For d1 = (1, 0, 0), d2 = (1, 1, 0), w = (3, 2, 5) the normal is (0, 0, 1), w x
    // d2 is (-5, 5, 1) and d1 x w is (0, -5, 2), so a = 1 and b = 2.
    double const square = normal.dot(normal);
    *a = w.cross(d2).dot(normal) / square;
    *b = d1.cross(w).dot(normal) / square;
    return ErrNone;
  }
  bool const first = d1.length() >= d2.length();
  XYZ const& longer = first ? d1 : d2;
  // The longer one is null only if both are; a share of 0 then avoids 0 / 0.
  double const share = longer.isZero() ? 0 : w.dot(longer) / longer.dot(longer);
  *a = first ? share : 0;
  *b = first ? 0 : share;
  return ErrDegenerate;
}

XYZ getOrientedOrthoVecFrom(XYZ const& v) {
  bool const vertical = std::hypot(v.x, v.y) <= sinOneDegree * v.length();
  // (3, 4, 0) gives (-4, 3, 0) and so (-0.8, 0.6, 0). Near vertical that form shrinks towards zero
  // and its direction hangs on tiny changes of x and y, so the other one takes over.
  XYZ ortho = vertical ? XYZ(v.z, 0, -v.x) : XYZ(-v.y, v.x, 0);
  return ortho.unit(&ortho) == ErrNone ? ortho : XYZ(1, 0, 0);
}

void projectOnLine(double const* linePnt, double const* lineDir, double const* p, double* foot) {
  put(XYZ(linePnt) + partAlong(XYZ(p) - XYZ(linePnt), XYZ(lineDir)), foot);
}

void projectOnPlane(double const* planePnt, double const* normal, double const* p, double* foot) {
  put(XYZ(p) - partAlong(XYZ(p) - XYZ(planePnt), XYZ(normal)), foot);
}

double linePntDist(double const* linePnt, double const* lineDir, double const* p) {
  XYZ const away = XYZ(p) - XYZ(linePnt);
  return (away - partAlong(away, XYZ(lineDir))).length();
}

double vecDot2d(double const* a, double const* b, double const (*metric)[2]) {
  if (!metric) return a[0] * b[0] + a[1] * b[1];
  // Each row of the metric times b, by this function without a metric, then weighted by a. Rows
  // (2, 0) and (0, 3), a = (1, 1), b = (4, 5): 8 + 15 = 23.
  return a[0] * vecDot2d(metric[0], b) + a[1] * vecDot2d(metric[1], b);
}

double vecDist2d(double const* a, double const* b) { return XYZ(a[0] - b[0], a[1] - b[1], 0).length(); }
bool vecIsNull2d(double const* v, double tol) { return XYZ(v[0], v[1], 0).length() <= tol; }
bool vecAlmostEqual2d(double const* a, double const* b) { return almostEqual(a[0], b[0]) && almostEqual(a[1], b[1]); }

Err vecUnit2d(double const* v, double* out) {
  XYZ unit(v[0], v[1], 0);
  Err const result = unit.unit(&unit);
  out[0] = unit.x;
  out[1] = unit.y;
  return result;
}

int vecsAreParallel2d(double const* a, double const* b) {
  // Whole-number vectors that aren't parallel have |a x b| of at least 1; at 20,000 long each, the
  // sine is then at least 1 / 4e8 = 2.5e-9, above the limit.
  return parallelSense(XYZ(a[0], a[1], 0), XYZ(b[0], b[1], 0), 1e-9);
}

double projectPointToLine2d(double const* linePnt, double const* lineDir, double const* p, double* t) {
  double const away[2] = {p[0] - linePnt[0], p[1] - linePnt[1]};
  double const param = vecIsNull2d(lineDir) ? 0 : vecDot2d(away, lineDir) / vecDot2d(lineDir, lineDir);
  // Measured from linePnt, like away. Line (1, 1) along (2, 0) and p = (5, 4): away is (4, 3), t =
  // 8 / 4 = 2, foot (4, 0), distance 3.
  double const foot[2] = {param * lineDir[0], param * lineDir[1]};
  if (t) *t = param;
  return vecDist2d(away, foot);
}
