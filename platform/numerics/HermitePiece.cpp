/*
 * Finds where a cubic turns back, what range it covers and where a curve is slowest or fastest, by
 * solving for the zeros of a derivative. getDerivative turns end values and tangents into the
 * coefficients that the rest builds on.
 */
#include "platform/numerics/HermitePiece.h"
#include "platform/numerics/Roots.h"
#include <algorithm>
#include <cmath>

namespace gfx {

void HermitePiece::getDerivative(double c[3]) const {
  double const climb = 6 * (end - start);
  c[0] = startTangent;
  c[1] = climb - 4 * startTangent - 2 * endTangent;
  c[2] = 3 * (startTangent + endTangent) - climb;
}

int HermitePiece::findExtremes(double t[2]) const {
  double derivative[3], roots[2];
  getDerivative(derivative);
  int count = 0;
  // Roots within 1e-9 of an end are left out; getRange counts the ends anyway.
  for (int i = 0, n = quadraticEqnRoots(derivative, roots); i < n; ++i)
    if (std::abs(roots[i] - 0.5) < 0.499999999) t[count++] = roots[i];
  return count;
}

void HermitePiece::getRange(double* min, double* max) const {
  *min = std::min(start, end);
  *max = std::max(start, end);
  double c[3], t[2];
  getDerivative(c);
  for (int i = 0, n = findExtremes(t); i < n; ++i) {
    // The derivative integrated from 0. With both values 0 and both tangents 1, c is (1, -6, 6),
    // the extremes lie at 0.211 and 0.789, and the range is -0.096 to 0.096.
    double const value = start + t[i] * (c[0] + t[i] * (c[1] / 2 + t[i] * c[2] / 3));
    *min = std::min(*min, value);
    *max = std::max(*max, value);
  }
}

// Half the derivative of the squared speed
int findSpeedExtremes(HermitePiece const* coords, int numCoords, double t[3]) {
  double sum[4] = {};
  for (int i = 0; i < numCoords; ++i) {
    double c[3];
    coords[i].getDerivative(c);
    // Each coordinate adds (c0 + c1 t + c2 t^2)(c1 + 2 c2 t), sorted by powers of t.
    sum[0] += c[0] * c[1];
    sum[1] += c[1] * c[1] + 2 * c[0] * c[2];
    sum[2] += 3 * c[1] * c[2];
    sum[3] += 2 * c[2] * c[2];
  }
  double roots[3][2];
  int numRoots = 0, count = 0;
  Err const err = polyEqnRoots(3, sum, roots, &numRoots);
  if (err && err != ErrNothingToSolve) return -1;  // else the speed is the same everywhere
  for (int i = 0; i < numRoots; ++i)
    if (std::abs(roots[i][1]) <= 1e-9 && std::abs(roots[i][0] - 0.5) <= 0.500000001) t[count++] = roots[i][0];
  return count;
}

}
