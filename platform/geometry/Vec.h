#pragma once
#include "platform/geometry/XYZ.h"

namespace gfx {
inline constexpr double zeroTol = 1e-9;  // feet, parameters, radians
inline constexpr double noValue = 1e30;  // "none yet": corners of empty boxes, unset distances
}

// |a - b| <= 1e-9. Above 1e5 the tolerance is 1e-14 of the larger number, so that 1e10 survives a change of unit and
// back. False for NaN.
bool almostEqual(double a, double b);
bool almostEqual(XYZ const& a, XYZ const& b);  // every coordinate
bool falmostEqual(float a, float b);           // |a - b| <= 3e-5 * max(1, |a|, |b|)

// Vectors of three doubles. Arguments stand as in the formula, the result comes last and may be one of the arguments.
void vecZero(double* v);
void vecZero(float* v);
void vecAdd(double const* a, double const* b, double* out);               // a + b
void vecSub(double const* a, double const* b, double* out);               // a - b
void vecScale(double s, double const* v, double* out);                    // s * v
void vecLinCom(double const* p, double s, double const* v, double* out);  // p + s * v
void vecCross(double const* a, double const* b, double* out);             // a x b
double vecDot(double const* a, double const* b);
double vecVolume(double const* a, double const* b, double const* c);  // (a x b) . c
double vecLength(double const* v);
double vecDist(double const* a, double const* b);
double vecAngle(double const* a, double const* b);           // 0 to pi, exact near both; 0 for a null vector
double const* vecGetBasis(int axis);                         // (1,0,0), (0,1,0), (0,0,1); static storage
int vecMaxCompIdx(double const* v);                          // component of largest size, the first of equals
bool vecIsNull(double const* v, double tol = gfx::zeroTol);  // length at most tol
bool vecIsNull(float const* v, float tol = 3e-5f);
bool vecAlmostEqual(double const* a, double const* b);  // every coordinate almostEqual
bool vecAlmostEqual(float const* a, float const* b);    // every coordinate within 3e-5

// 0 and a vector of length 1. Or 6 and the ZERO vector, when v is 1e-9 long or less, or not finite. *length receives
// |v| either way. The float form keeps the 1e-9: triangles with edges of 0.01 mm still have a normal.
Err vecUnit(double const* v, double* out, double* length = nullptr);
Err vecUnit(float const* v, float* out, float* length = nullptr);
// unit(a x b). Or 2 and the zero vector, when the sine of their angle is 1e-9 or less, or one of them is null.
Err vecCrossUnit(double const* a, double const* b, double* out);

// 1 same sense, -1 opposite, 0 not parallel or one is null. The sine of the angle decides: up to 1e-6, or for Exact up
// to 1e-9.
int vecsAreParallel(double const* a, double const* b);
int vecsAreParallelExact(double const* a, double const* b);
inline int vecsAreParallelApprox(double const* a, double const* b) { return vecsAreParallel(a, b); }
bool vecsAreOrthogonal(double const* a, double const* b);  // |a.b| <= 9e-10 |a||b|; true for a null vector

// v = along + across. dir has any length; a null one gives along = 0. Both outputs may be null pointers.
void vecDecompose(double const* v, double const* dir, double* along, double* across);
// v ~ a*e1 + b*e2 by least squares. Parallel e1 and e2: 6, and the longer one takes all.
Err findVecComponents2(double const* v, double const* e1, double const* e2, double* a, double* b);
// Unit vector perpendicular to v, always the same one: unit(Z x v), which is level; for v within a degree of vertical
// unit(Y x v). Null v: X.
XYZ getOrientedOrthoVecFrom(XYZ const& v);

// Lines and planes come first, the point last. Directions have any length; a null one makes the line a point, and the
// plane all of space.
void projectOnLine(double const* linePnt, double const* lineDir, double const* p, double* foot);
void projectOnPlane(double const* planePnt, double const* normal, double const* p, double* foot);
double linePntDist(double const* linePnt, double const* lineDir, double const* p);  // the line is endless

// Vectors of two doubles.
double vecDot2d(double const* a, double const* b, double const (*metric)[2] = nullptr);  // a.b, or a.M.b
double vecDist2d(double const* a, double const* b);
bool vecIsNull2d(double const* v, double tol = gfx::zeroTol);
bool vecAlmostEqual2d(double const* a, double const* b);
Err vecUnit2d(double const* v, double* out);              // as vecUnit
int vecsAreParallel2d(double const* a, double const* b);  // as Exact; whole-number vectors up to 20,000 long stay apart
// The distance. The foot is linePnt + t * lineDir, t not clamped; null lineDir: t = 0.
double projectPointToLine2d(double const* linePnt, double const* lineDir, double const* p, double* t = nullptr);
