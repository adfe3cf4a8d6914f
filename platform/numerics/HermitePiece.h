#pragma once

namespace gfx {

// One coordinate of a cubic between two points. It is given by the values there and the tangents, which are for a step
// of 1 from the one to the other.
struct HermitePiece {
  double start = 0, end = 0, startTangent = 0, endTangent = 0;

  // Its derivative is c[0] + c[1] t + c[2] t^2.
  void getDerivative(double c[3]) const;
  // Where in between it has a minimum or maximum. Answers how many, at most 2
  int findExtremes(double t[2]) const;
  void getRange(double* min, double* max) const;  // of all its values, exactly
};

// Where a curve, a piece for each of its coordinates, is slowest or fastest between its ends or at them. Answers how
// many, at most 3. -1: the equation has no answer
int findSpeedExtremes(HermitePiece const* coords, int numCoords, double t[3]);

// The tangent at point i of n, at least 2, so that the pieces join smoothly. value(k) is the coordinate of point k.
template<class Value> double hermiteTangent(int i, int n, Value const& value) {
  if (n == 2) return value(1) - value(0);
  if (i == 0) return (4 * value(1) - 3 * value(0) - value(2)) / 2;
  if (i == n - 1) return (3 * value(n - 1) - 4 * value(n - 2) + value(n - 3)) / 2;
  return (value(i + 1) - value(i - 1)) / 2;
}

}
