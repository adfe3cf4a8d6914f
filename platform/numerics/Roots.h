#pragma once
#include "platform/foundation/Err.h"
template<class T> class Arr;

// Real roots of c[0] + c[1] x + c[2] x^2, ascending; returns their number. A double root counts once, also when
// rounding makes the discriminant slightly negative. c[2] = 0 or rounding noise is ordinary: the near root stays exact,
// the far one is huge or missing. A constant has no roots.
int quadraticEqnRoots(double const c[3], double roots[2]);

// All roots (real, imaginary) of coeffs[0] + ... + coeffs[degree] z^degree, degree up to 8, sorted by their real part.
// ZERO LEADING COEFFICIENTS are ordinary: *numRoots is the degree that is left, and the result is 0, also for a
// constant without roots. Real roots, DOUBLE ones too, have an imaginary part of exactly 0; a double root comes twice.
// 3 and no roots when every coefficient is 0; 5 for another degree or a coefficient that isn't finite; 1 when the
// iteration fails.
Err polyEqnRoots(int degree, double const* coeffs, double (*roots)[2], int* numRoots);

// Angles in (-pi, pi] with a cos t + b sin t + c = 0, appended to roots: two, or one where they meet. False when there
// are none, or a = b = 0.
bool linearTrigonometricEqnRoots(double a, double b, double c, Arr<double>* roots);

class BracketedRoot {  // root of a function that changes its sign between a and b
public:
  virtual ~BracketedRoot() = default;
  virtual Err evaluateFunction(double t, double* value) = 0;  // anything but 0 ends the search with that result
  // b may lie below a. An end where the value is exactly 0 is the root, a before b. Exact to the last digits of t.
  // 1 when both ends have the same sign or a value isn't finite.
  Err solve(double a, double b, double* root);
};
