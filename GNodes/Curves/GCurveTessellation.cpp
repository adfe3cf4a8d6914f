// Polylines that follow a curve, and the questions answered with them: boxes, spans, closure.
#include "GNodes/Curves/ConstVecAccessorFromArray.h"
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Curves/TessellationTols.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>

namespace {

// A double, because counts are compared with it before they are narrowed to int.
constexpr double maxTessPnts = 16777216;

// For a curve whose derivative bound asks for more points than anything real: the bound is far too large, or the curve
// is broken.
int countForSuspiciousCurve(GCurve const& curve, double const range[2], double tol, int clampedCount) {
  double bound;
  int count;
  // A zero Err means success, so the newly computed bound is used only if both calls succeed and
  // it asks for less than a tenth of the clamped count: against 1000000 it must stay below 100000.
  // The factor 10.0 makes the product a double, which can't overflow an int.
  if (!getSecondDerivBoundForCurve(&curve, tol, true, &bound) &&
      !getNumTessPntsFromDeriv2Bnd(tol, bound, range[1] - range[0], &count) && 10.0 * count < clampedCount) {
    return count;
  }
  // Otherwise the length is estimated from 19 chords through 20 evenly spaced parameters.
  double pnts[20][3], length = 0;
  curve.evaluateRow(range[0], (range[1] - range[0]) / 19, 20, pnts, nullptr);
  for (int i = 1; i < 20; ++i) length += vecDist(pnts[i - 1], pnts[i]);
  // The square root is the larger spacing for tolerances below 0.25. With a tolerance of 0.01 the
  // points are 0.1 apart, so a length of 50 gives 500 + 2 points.
  double const estimate = std::ceil(length / std::max(2 * tol, gfx::guardedSqrt(tol))) + 2;
  // A NaN estimate fails this comparison too and ends at the fixed count below, so int() only sees
  // values that fit.
  if (10 * estimate < clampedCount) return int(estimate);
  dbgWarn(8, "GNodes/GCurve",
          "GCurve::getNumTessPnts: very suspcious curve; using a hard-coded number of tessellation points. Please file "
          "a bug report.");
  return 1000;
}

// The count that keeps the tangent from turning by more than the tolerance from point to point, if that takes more than
// there are.
double countForAngle(GCurve const& curve, double const range[2], double angleTol, double deriv2Bound, double count,
                     bool avoidOdd) {
  double const length = range[1] - range[0];
  // The mean speed at 10, 50 and 90 percent of the range stands for the whole curve, so a single
  // point where the derivative vanishes doesn't spoil it.
  double speed = 0;
  for (double t : {range[0] + 0.1 * length, (range[0] + range[1]) / 2, range[1] - 0.1 * length}) {
    double deriv[3];
    curve.evaluate(false, t, nullptr, deriv, nullptr, nullptr);
    speed += vecLength(deriv) / 3;
  }
  if (speed <= gfx::zeroTol) {
    dbgWarn(5, "GNodes/GCurve", "Curve is singular at three points.");
    return count;
  }
  // The tangent turns by at most the second derivative over the speed per unit of parameter. The
  // cap of one full turn over the range limits what a huge bound can ask for: bound 3, speed 1.5
  // and length 2 give 2 rather than pi, and with an angle tolerance of 0.1 that makes 40 pieces.
  double const turningRate = std::min(deriv2Bound / speed, gfx::fullTurn / length);
  if (!(turningRate > gfx::zeroTol)) return count;
  double const step = angleTol / turningRate;
  if (length / (count - 1) <= step) return count;
  if (step <= gfx::zeroTol) {
    dbgWarn(5, "GNodes/GCurve", "Angle constraint is too restrictive");
    return count;
  }
  double const pieces = length / step;
  // Subtracting the tolerance keeps rounding noise just above 40 pieces from becoming 41. One is
  // added because n pieces have n + 1 points.
  count = std::max(3.0, std::ceil(pieces - gfx::zeroTol) + 1);
  // Only an odd count that comes from a nearly whole number of pieces is raised: 40 pieces give 41
  // points and then 42, while 39.5 pieces stay at 41.
  if (avoidOdd && std::fmod(count, 2) == 1 && std::abs(count - 1 - pieces) < gfx::zeroTol) ++count;
  return count;
}

}

// Takes the count from the derivative bounds first, replaces it if it was clamped, and then lets
// the angle tolerance raise it. The range is in raw parameters; null means the whole curve. After
// a failure the count is 0.
Err GCurve::getNumTessPnts(TessellationTols const& tols, int* count, double const* range, bool avoidOdd) const {
  if (!count) {
    dbgWarn(8, "GNodes/GCurve", "Invalid input for GCurve::getNumTessPnts.");
    return ErrInvalidInput;
  }
  *count = 0;
  // Answered before the range is looked up, so a line needs no bounds here.
  if (curveType() == CurveType_Line) {
    *count = 2;
    return ErrNone;
  }
  double ends[2];
  if (range) std::copy_n(range, 2, ends);
  else if (getGeomParamRange(ends)) return ErrFailed;

  double const length = ends[1] - ends[0], tol = tols.getTessTol(), deriv2Bound = getDerivBound(2);
  int fromBounds;
  bool clamped;
  Err const err = tols.useVertexTol()
                      ? getNumTessPntsFromDeriv2And4Bnds(tol, tols.getVertexTol(), deriv2Bound, getDerivBound(4),
                                                         length, &fromBounds, &clamped)
                      : getNumTessPntsFromDeriv2Bnd(tol, deriv2Bound, length, &fromBounds, &clamped);
  if (err) return ErrFailed;
  if (clamped) fromBounds = countForSuspiciousCurve(*this, ends, tol, fromBounds);

  // At least three points even for a nearly straight curve. The angle step is skipped for an empty
  // range, because it divides by the length.
  double n = std::max(3, fromBounds);
  if (tols.useAngleTol() && length > gfx::zeroTol)
    n = countForAngle(*this, ends, tols.getAngleTol(), deriv2Bound, n, avoidOdd);
  // This must come before the conversion, since a double too large for an int has no defined
  // result.
  if (n > maxTessPnts) {
    dbgWarn(5, "GNodes/GCurve",
            "Reducing number of tessellation points to avoid array overflow; tessellation may be inaccurate.");
    n = maxTessPnts;
  }
  *count = int(n);
  return ErrNone;
}

// The range here is normalized, 0 to 1 over the whole curve, unlike the raw one of getNumTessPnts.
// The count is always taken for the whole curve, so that a piece reuses the points of the full
// polyline.
void GCurve::evaluateTessPnts(double localToPageScale, Arr<double[3]>* pnts, double const* range) const {
  pnts->clear();
  // Written as a negation so that NaN is caught as well; the scale is a divisor below.
  if (!(localToPageScale >= gfx::zeroTol)) {
    dbgWarn(8, "GNodes/GCurve",
            "Invalid value of localToPageScale in GCurve::evaluateTessPnts; setting to 1.0 and proceeding. This "
            "usually comes from elements that lie "
            "very far from the origin, or from huge elements. The code which set the scale must be corrected.");
    localToPageScale = 1;
  }
  int n;
  if (getNumTessPnts(TessellationTols(1 / localToPageScale), &n, nullptr, false)) {
    dbgWarn(5, "GNodes/GCurve", "getNumTessPnts failed: using an arbitrary number of points.");
    n = 3;
  }

  double ends[2];
  bool const hasRange = !getGeomParamRange(ends);
  if (hasRange && !range) {
    double const step = (ends[1] - ends[0]) / (n - 1);
    evaluateRow(ends[0], step, n, pnts->extend(n), nullptr);
    return addCorners(*this, ends, ends[0] + step, step, nullptr, pnts);
  }
  if (!isBound()) {
    dbgWarn(8, "GNodes/GCurve", "Unbound unexpected.");
    return;
  }

  // The ends of the piece, and the points of the whole curve's polyline strictly between them
  int const spans = n - 1;
  // With 11 points there are 10 spans, and the range 0.25 to 0.6 gives first = 3 and last = 5.
  // Point 6 is the end itself and, thanks to the tolerance, isn't added twice. The clamps keep the
  // values within what an int can hold.
  int const first = gfx::truncToInt(std::clamp(range[0] * spans + gfx::zeroTol, -maxTessPnts, maxTessPnts)) + 1;
  int const last =
      gfx::truncToInt(std::ceil(std::clamp(range[1] * spans - gfx::zeroTol, -maxTessPnts, maxTessPnts))) - 1;
  // Both ends may lie in one span: 0.21 to 0.28 gives first 3 and last 2, hence no inner points.
  int const numInner = std::max(0, last - first + 1);
  double const length = ends[1] - ends[0], step = length / spans;
  double(*p)[3] = pnts->extend(numInner + 2);
  // Snapping to exactly 0 or 1 makes the piece end where the whole curve ends.
  evaluate(true, almostEqual(range[0], 0) ? 0 : range[0], p[0], nullptr, nullptr, nullptr);
  evaluateRow(ends[0] + first * step, step, numInner, p + 1, nullptr);
  evaluate(true, almostEqual(range[1], 1) ? 1 : range[1], p[numInner + 1], nullptr, nullptr, nullptr);
  double const rawRange[2] = {rawParam(range[0]), rawParam(range[1])};
  addCorners(*this, rawRange, ends[0] + first * step, step, nullptr, pnts);
}

Err GCurve::computeCurveClosureGivenTol(double tol, bool* closed, bool* cyclic) const {
  if (cyclic) *cyclic = false;
  if (!closed) {
    dbgWarn(8, "GNodes/GCurve", "Invalid input for GCurve::computeCurveClosureGivenTol.");
    return ErrInvalidInput;
  }
  bool const isCyclic = isParamCyclic(nullptr);
  *closed = isCyclic;
  // For a bound curve the distance of the ends decides, whatever the parameter does, so it can be
  // cyclic and yet not closed. An unbound one is closed only if it is cyclic.
  if (isBound()) {
    double ends[2][3];
    getEnds(ends);
    *closed = vecDist(ends[0], ends[1]) < tol;
  }
  if (cyclic) *cyclic = isCyclic;
  return ErrNone;
}

Err GCurve::computeCurveClosure(TessEpsCntrl const& eps, bool* closed, bool* cyclic) const {
  if (!closed) {
    if (cyclic) *cyclic = false;
    dbgWarn(8, "GNodes/GCurve", "Invalid input for GCurve::computeCurveClosure.");
    return ErrInvalidInput;
  }
  return computeCurveClosureGivenTol(eps.getVertexEps(), closed, cyclic) ? ErrFailed : ErrNone;
}

Err GCurve::findAffineSpan(AffineSpan& span) const {
  span.clear();
  return findAffineSpan(&span.dimension, span.frame.origin_, span.frame.basis_);
}

Err GCurve::findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const {
  // The outputs may each be null and are zeroed first, so a failure leaves no old values behind.
  if (dim) *dim = 0;
  if (origin) vecZero(origin);
  if (dirs) std::fill_n(dirs[0], 9, 0.0);
  if (!isBound()) {
    dbgWarn(5, "GNodes/GCurve", "GCurve::findAffineSpan called on an unbounded curve.");
    return ErrInvalidInput;
  }
  TessEpsCntrl const control;
  Arr<double[3]> pnts;
  AffineSpan span;
  // The span is that of the tessellated points, not of the exact curve, and is judged with the
  // vertex tolerance.
  if (tessellateCurve(this, TessellationTols(control), nullptr, &pnts, nullptr, false)) return ErrFailed;
  if (findAffineSpanOfPoints(ConstVecAccessorFromArray<double[3]>(pnts), control.getVertexEps(), &span))
    return ErrFailed;
  if (dim) *dim = span.dimension;
  if (origin) std::copy_n(span.frame.origin_, 3, origin);
  if (dirs) std::copy_n(span.frame.basis_[0], 9, dirs[0]);
  return ErrNone;
}

bool GCurve::computeSegmentBBox(double t0, double t1, double* min, double* max) const {
  // An inverted box, which is what the caller keeps after bad input or a failed tessellation.
  if (min) std::fill_n(min, 3, gfx::noValue);
  if (max) std::fill_n(max, 3, -gfx::noValue);
  if (!min || !max || !(t1 + gfx::zeroTol >= t0)) {
    dbgWarn(5, "GNodes/GCurve", "Invalid input for GCurve::computeSegmentBBox.");
    return false;
  }
  // t1 may lie below t0 by no more than the tolerance; the range is then put in order.
  double const range[2] = {std::min(t0, t1), t1};
  Arr<double[3]> pnts;
  if (tessellateCurve(this, TessellationTols(TessEpsCntrl()), nullptr, &pnts, range, false)) {
    dbgWarn(5, "GNodes/GCurve", "tessellateCurve failed in GCurve::computeSegmentBBox.");
    return false;
  }
  Outline box;
  for (double const(&p)[3] : pnts) box.addPoint(p);

  // Between two points the curve leaves the chord by at most this, but never the line or plane that it lies in.
  double const step = (range[1] - range[0]) / (pnts.size() - 1);
  // For a circle of radius 1 in steps of 0.1 this is 0.1 * 1 * 0.1 / 8 = 0.00125.
  double const fuzz = step * getDerivBound(2) * step / 8;
  AffineSpan span;
  bool const hasSpan = !findAffineSpan(span);
  if (!hasSpan) dbgWarn(5, "GNodes/GCurve", "findAffineSpan failed in GCurve::computeSegmentBBox.");
  // An axis gets the margin once, if some direction of the span has a part along it. A curve in
  // the plane z = 0 grows in x and y and stays flat in z. Without a span the box is still written,
  // but without margins, and the answer is false.
  for (int axis = 0; hasSpan && axis < 3; ++axis) {
    for (int i = 0; i < span.dimension; ++i) {
      if (vecsAreOrthogonal(span[i], vecGetBasis(axis))) continue;
      box.addMarginForCoord(axis, fuzz);
      break;
    }
  }
  std::copy_n(box[0].data(), 3, min);
  std::copy_n(box[1].data(), 3, max);
  return hasSpan;
}

// Each kind answers by its own; this is what is left for one that doesn't.
Err GCurve::findEquidimensionalPartition(TessEpsCntrl const&, Arr<EquidimensionalCurveSegment>& segments, double const*,
                                         bool, bool) const {
  segments.clear();
  dbgWarn(5, "GNodes/GCurve", "GCurve::findEquidimensionalPartition is unimplemented.");
  return ErrFailed;
}
