// The division of a curve into equal pieces that are as long as possible.
#include "GNodes/Curves/GCurve.h"
#include "GraphUtil/CurvePartition/GCurvePartition.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Vec.h"

Err GCurve::findEqualDistMaxDispersedParams(double start, double end, double maxDist, Arr<double>* params,
                                            bool use3d) const {
  // The comparisons are negated so that a NaN fails them too.
  if (!(start <= end - gfx::zeroTol) || !params || !(maxDist >= gfx::zeroTol)) return ErrFailed;
  double const range[2] = {start, end}, length = exactLengthSlowlyComputed(range);
  Arr<double> points;
  if (use3d) {
    // Chords are shorter than the curve between their ends, so the count can't be had from the
    // length alone. Each trial writes its division to points, which the loop below reads.
    auto const divide = [&](int n, double* chord) { return equipartitionCurve(this, n, &points, range, true, chord); };
    if (findFewestPieces(length, maxDist, divide)) return ErrFailed;
  } else {
    int count;
    if (countEqualPieces(length, maxDist, &count) || equipartitionCurve(this, count, &points, range, false))
      return ErrFailed;
  }
  // Leaves out the first and the last point, so only the inner divisions are appended.
  for (int i = 1; i + 1 < points.size(); ++i) params->append(points[i]);
  return ErrNone;
}

Err GCurve::appendEqualDivision(double start, double end, double length, double maxDist, Arr<double>* params) {
  int count;
  if (countEqualPieces(length, maxDist, &count)) return ErrFailed;
  // From 0 to 10 with a count of 4 this appends 2.5, 5 and 7.5; a count of 1 appends nothing.
  for (int i = 1; i < count; ++i) params->append(start + i * (end - start) / count);
  return ErrNone;
}
