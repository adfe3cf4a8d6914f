/*
 * Turns derivative bounds into point counts for a tessellation, makes the tessellation, and
 * answers geometric questions about lines, splines and chains. A bound and a tolerance give a
 * step, and the step gives a count that is capped at maxTessPnts. tessellateCurve asks the curve
 * for its count, lays an even row of parameters over the range and lets addCorners work the
 * corners in; integrateCurve sums over the resulting points. The functions after that stand by
 * themselves and use end points, samples or derivatives directly.
 */
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/TessellationTols.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/AffineSpan.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr int maxTessPnts = 65536;

// Points for pieces no longer than step
double countForStep(double length, double step) { return std::max(2.0, std::ceil(length / step) + 1); }

// The count arrives as a double, since a small step can ask for more points than an int holds.
// clamped is set here but not reset, so the callers clear it first.
int clampCount(double count, bool* clamped) {
  if (count <= maxTessPnts) return int(count);
  dbgWarn(5, "GraphUtil/GCurveUtil", "Suspiciously large number of tessellation points; should be investigated.");
  if (clamped) *clamped = true;
  return maxTessPnts;
}

}

// A chord of parameter length h leaves the curve by at most h^2 deriv2Bound / 8.
Err getNumTessPntsFromDeriv2Bnd(double tol, double deriv2Bound, double length, int* count, bool* clamped) {
  if (count) *count = 2;
  if (clamped) *clamped = false;
  if (!(tol >= 0 && deriv2Bound >= 0 && length >= 0) || !count) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Invalid input to getNumTessPntsFromDeriv2Bnd.");
    return ErrInvalidInput;
  }
  // A single chord will do. This also covers a deriv2Bound of 0, by which the next line would
  // otherwise divide.
  if (8 * tol >= length * length * deriv2Bound) return ErrNone;
  // The chord formula solved for h: with tol 0.5, deriv2Bound 4 and length 5 the step is sqrt(8 *
  // 0.5 / 4) = 1, which makes 5 pieces and 6 points.
  double const step2 = 8 * tol / deriv2Bound, step = std::sqrt(step2);
  if (!std::isfinite(step2)) reportMathProblem();
  if (!std::isfinite(step2) || step <= gfx::zeroTol) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Cannot achieve curve tessellation tolerance.");
    return ErrFailed;
  }
  *count = clampCount(countForStep(length, step), clamped);
  return ErrNone;
}

// A cubic interpolation over a parameter length h leaves the curve by at most h^4 deriv4Bound / 384.
Err getNumTessPntsFromDeriv2And4Bnds(double tol, double cubicTol, double deriv2Bound, double deriv4Bound, double length,
                                     int* count, bool* clamped) {
  if (count) *count = 2;
  if (clamped) *clamped = false;
  // Bounds slightly below zero pass as rounding and are raised to 0 further on.
  if (!(tol >= 0 && deriv2Bound > -gfx::zeroTol && deriv4Bound > -gfx::zeroTol && length >= 0) || !count) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Invalid input to getNumTessPntsFromDeriv2And4Bnds.");
    return ErrInvalidInput;
  }
  int forChords;
  // This call resets clamped, so it has to come before clampCount may set it for the cubics.
  if (getNumTessPntsFromDeriv2Bnd(tol, std::max(0.0, deriv2Bound), length, &forChords, clamped)) return ErrFailed;

  deriv4Bound = std::max(0.0, deriv4Bound);
  double forCubics = 2;
  // A negative cubicTol switches the cubic demand off. A deriv4Bound of 0 fails the comparison, so
  // the division below is by a positive number.
  if (cubicTol >= 0 && 384 * cubicTol < std::pow(length, 4) * deriv4Bound) {
    double const step = std::pow(384 * cubicTol / deriv4Bound, 0.25);
    if (!(step > gfx::zeroTol)) {
      dbgWarn(5, "GraphUtil/GCurveUtil", "Cannot achieve curve cubic interpolation tolerance.");
      return ErrFailed;
    }
    forCubics = countForStep(length, step);
  }
  *count = std::max(forChords, clampCount(forCubics, clamped));
  return ErrNone;
}

// Returns the curve's own bound unless refine is set for a NURBS curve. Then the curve is sampled,
// and the largest value found replaces that bound if it is smaller.
Err getSecondDerivBoundForCurve(GCurve const* curve, double tol, bool refine, double* bound) {
  if (bound) *bound = 0;
  if (!curve || !curve->isBound() || !(tol > 0) || !bound) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Invalid input for getSecondDerivBoundForCurve.");
    return ErrInvalidInput;
  }
  double const ownBound = curve->getDerivBound(2);
  if (!refine || curve->curveType() != CurveType_NurbsCurve) {
    *bound = ownBound;
    return ErrNone;
  }
  double ends[2];
  curve->getRawEndParams(ends);
  int count;
  // tol serves to choose how densely to sample. A count of 5 gives 8 spans and 9 samples, and even
  // the least count of 2 gives one sample inside the curve.
  if (getNumTessPntsFromDeriv2Bnd(tol, ownBound, ends[1] - ends[0], &count)) return ErrFailed;

  // Curvature times the square of the speed: the part of the second derivative that leaves the chord
  int const numSpans = 2 * (count - 1);
  double largest = -1;
  bool isSingular = false;  // reported
  for (int i = 0; i <= numSpans; ++i) {
    double deriv1[3], deriv2[3], curvature;
    curve->evaluate(false, ends[0] + i * (ends[1] - ends[0]) / numSpans, nullptr, deriv1, deriv2, nullptr);
    double const speed = vecLength(deriv1);
    // Curvature is undefined where the speed vanishes, so such samples are skipped. If this
    // happens to each of them, largest stays negative and the function fails.
    if (speed > gfx::zeroTol) {
      if (GCurve::curvature(deriv1, deriv2, nullptr, &curvature, nullptr)) return ErrFailed;
      largest = std::max(largest, curvature * speed * speed);
    } else if (i > 0 && i < numSpans && !std::exchange(isSingular, true)) {
      dbgWarn(8, "GraphUtil/GCurveUtil", "Singular point in interior of curve.");
    }
  }
  if (largest < 0) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "maxCurvatureTimesSpeedSquared is unset.");
    return ErrFailed;
  }
  *bound = std::min(largest, ownBound);
  return ErrNone;
}

// Either output may be null, but not both. Entry i of params belongs to entry i of pnts, because
// both rows use the same start and step and get the same corners.
Err tessellateCurve(GCurve const* curve, TessellationTols const& tols, Arr<double>* params, Arr<double[3]>* pnts,
                    double const* range, bool avoidOdd) {
  if (params) params->clear();
  if (pnts) pnts->clear();
  if (!curve || (!params && !pnts)) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Invalid input for tessellateCurve");
    return ErrInvalidInput;
  }
  int count;
  if (curve->getNumTessPnts(tols, &count, range, avoidOdd) || count < 2) return ErrFailed;
  double ends[2];
  if (range) std::copy_n(range, 2, ends);
  else if (curve->getGeomParamRange(ends)) return ErrFailed;
  double const step = (ends[1] - ends[0]) / (count - 1);
  if (!(step >= 0)) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Corruption in tessellateCurve");
    return ErrFailed;
  }
  if (params) {
    double* param = params->extend(count);
    for (int i = 0; i < count; ++i) param[i] = ends[0] + i * step;
  }
  if (pnts) curve->evaluateRow(ends[0], step, count, pnts->extend(count), nullptr);
  // Comes last, as it sorts the corners into rows that are already filled. With corners added, the
  // spacing is no longer even.
  addCorners(*curve, ends, ends[0] + step, step, params, pnts);
  return ErrNone;
}

// firstInner is the parameter at index 1, and the inner points lie step apart from there. The
// first and last pieces may have other lengths.
void addCorners(GCurve const& curve, double const range[2], double firstInner, double step, Arr<double>* params,
                Arr<double[3]>* pnts) {
  int const size = params ? params->size() : pnts->size();
  // use: with the parameter of the corner, and how much of the row lies before it
  auto const forEachNewCorner = [&](auto const& use) {
    for (double t = range[0]; (t = curve.findNextCorner(t, range[1])) < range[1];) {
      // place is the position of the corner as an index into the row. For a row 0, 1, 2, 3, 4 and
      // a corner at 2.5 it is 2.5, which rounds up to 3 points before the corner. The clamp keeps
      // the corner between the first and last points. One that coincides with an inner point is
      // left out, or the row would hold it twice.
      double const place = (t - firstInner) / step + 1, nearest = std::round(place);
      bool const isInRow = nearest > 0 && nearest < size - 1 && almostEqual(place, nearest);
      if (!isInRow) use(t, int(std::clamp(std::ceil(place), 1.0, size - 1.0)));
    }
  };
  int numCorners = 0;
  forEachNewCorner([&](double, int) { ++numCorners; });
  if (numCorners == 0) return;

  // The row makes room, and comes back piece by piece.
  if (params) params->insert(0, numCorners);
  if (pnts) pnts->insert(0, numCorners);
  // The row now starts at numCorners. Writing cannot overtake reading, because to is ahead of from
  // by just the corners placed so far. After the last corner both positions are equal, so the tail
  // is already in place.
  int from = 0, to = 0;
  forEachNewCorner([&](double corner, int numBefore) {
    for (; from < numBefore; ++from, ++to) {
      if (params) (*params)[to] = (*params)[numCorners + from];
      if (pnts) std::copy_n((*pnts)[numCorners + from], 3, (*pnts)[to]);
    }
    if (params) (*params)[to] = corner;
    if (pnts) curve.evaluate(false, corner, (*pnts)[to], nullptr, nullptr, nullptr);
    ++to;
  });
}

// Computes minus the integral of (coordinate j - offset) over coordinate i, with a trapezoid for
// each chord. For i = 0, j = 1 and offset 0, a chord from (0, 1) to (2, 3) adds (1 + 3) * 2 = 8 to
// sum and so -4 to value. Around a closed curve offset cancels out.
Err integrateCurve(GCurve const* curve, TessellationTols const& tols, double* value, int i, int j, double offset) {
  auto const isAxis = [](int axis) { return axis >= 0 && axis < 3; };
  if (!curve || !value || !isAxis(i) || !isAxis(j)) return ErrFailed;
  Arr<double[3]> pnts;
  if (tessellateCurve(curve, tols, nullptr, &pnts, nullptr, false)) return ErrFailed;
  double sum = 0;
  for (int k = pnts.size() - 2; k >= 0; --k)
    sum += (pnts[k][j] + pnts[k + 1][j] - 2 * offset) * (pnts[k + 1][i] - pnts[k][i]);
  *value = -sum / 2;
  return ErrNone;
}

// Finds where two lines come closest, which presumes direction vectors of length 1. Parallel lines
// have no single closest pair, so just dist is set for them.
Err lineXline(GLine const* line1, GLine const* line2, double* param1, double* param2, double* dist, double* midpoint) {
  if (!line1 || !line2) return ErrFailed;
  double const *d1 = line1->getDirVec(), *d2 = line2->getDirVec();
  if (vecsAreParallel(d1, d2)) {
    if (dist) *dist = linePntDist(line1->getOrigin(), d1, line2->getOrigin());
    return ErrParallel;
  }
  double const cosine = vecDot(d1, d2), sine2 = 1 - cosine * cosine;
  if (!(sine2 > 1e-18)) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Something slipped through lineXline.");
    return ErrFailed;
  }
  double between[3];
  vecSub(line2->getOrigin(), line1->getOrigin(), between);
  double const along1 = vecDot(between, d1), along2 = vecDot(between, d2);
  // Follows from the connecting segment being at right angles to both lines. With line1 along x
  // from the origin and line2 along y from (3, -2, 5), cosine is 0, t1 is 3 and t2 is 2; the
  // points (3, 0, 0) and (3, 0, 5) are 5 apart.
  double const t1 = (along1 - cosine * along2) / sine2, t2 = (cosine * along1 - along2) / sine2;
  if (param1) *param1 = t1;
  if (param2) *param2 = t2;
  XYZ p1, p2;
  line1->evaluate(false, t1, p1.data(), nullptr, nullptr, nullptr);
  line2->evaluate(false, t2, p2.data(), nullptr, nullptr, nullptr);
  if (dist) *dist = (p1 - p2).length();
  if (midpoint) std::copy_n((0.5 * p1 + 0.5 * p2).data(), 3, midpoint);
  return ErrNone;
}

Err convertSplineToLine(GCurve const* curve, GLine& line) {
  if (!curve) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Invalid input for convertSplineToLine.");
    return ErrInvalidInput;
  }
  if (curve->curveType() != CurveType_HermiteSpline && curve->curveType() != CurveType_NurbsCurve)
    return ErrNotAvailable;
  int dimension;
  if (curve->findAffineSpan(&dimension, nullptr, nullptr)) return ErrFailed;
  // Dimension 1 means that the points lie on one straight line. ErrNotAvailable tells the caller
  // that the curve is no such line, unlike ErrFailed.
  if (dimension != 1) return ErrNotAvailable;
  double params[2], ends[2][3];
  if (curve->getGeomParamRange(params)) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Expected spline curve to be bounded or to have natural bounds.");
    return ErrFailed;
  }
  for (int end = 0; end < 2; ++end) curve->evaluate(false, params[end], ends[end], nullptr, nullptr, nullptr);
  line.setEnds(ends);
  return ErrNone;
}

// Tells for each curve whether the chain runs through it from start to end. Curves A-B, C-B and
// C-D give true, false, true. The array counts only after a success.
Err determineCurveOrientationsForPolycurve(Arr<GCurve const*> const& curves, TessEpsCntrl const& eps,
                                           Arr<bool>& forward) {
  forward.clear();
  if (curves.empty()) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Invalid input for determineCurveOrientationsForPolycurve.");
    return ErrInvalidInput;
  }
  forward.resize(curves.size());
  if (curves.size() == 1) {
    forward[0] = true;
    return ErrNone;
  }
  auto const readEnds = [](GCurve const* curve, double(*ends)[3]) {
    if (!curve || !curve->isBound()) {
      dbgWarn(5, "GraphUtil/GCurveUtil", "Null or unbounded curve.");
      return false;
    }
    curve->getEnds(ends);
    return true;
  };
  double ends[2][3], nextEnds[2][3];
  if (!readEnds(curves[0], ends)) return ErrInvalidInput;
  for (int i = 0; i + 1 < curves.size(); ++i) {
    if (!readEnds(curves[i + 1], nextEnds)) return ErrInvalidInput;
    bool touches[2][2];
    int numTouching = 0;
    for (int a = 0; a < 2; ++a)
      for (int b = 0; b < 2; ++b) numTouching += touches[a][b] = vecDist(ends[a], nextEnds[b]) < eps.getVertexEps();
    if (i == 0) forward[0] = touches[1][0] || touches[1][1];
    // The row for the end at which the chain leaves this curve: index 1 if forward, else 0.
    bool const(&joins)[2] = touches[forward[i]];
    bool const isJoint = numTouching == 1 || (numTouching == 2 && curves.size() == 2);  // two curves may close a ring
    // Exactly one end of the next curve must meet the leaving end. Neither does if the next curve
    // touches the end where the chain came in.
    if (!isJoint || joins[0] == joins[1]) {
      dbgWarn(5, "GraphUtil/GCurveUtil", "Curves do not form a valid polycurve.");
      return ErrInvalidInput;
    }
    forward[i + 1] = joins[0];
    std::copy_n(nextEnds[0], 6, ends[0]);
  }
  return ErrNone;
}

Err addExtensionsToAffineSpan(GCurve const* curve, TessEpsCntrl const* eps, AffineSpan* span) {
  if (!curve || !eps || !span || span->dimension < 0) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Invalid input for addExtensionsToAffineSpan.");
    return ErrInvalidInput;
  }
  // A span of dimension 3 cannot grow any further.
  if (span->dimension == 3 || !curve->isBound()) return ErrNone;
  double ends[2], natural[2];
  bool unbounded, hasNone;
  curve->getRawEndParams(ends);
  curve->getEndParams(natural, &unbounded, &hasNone, true);
  if (hasNone) return ErrFailed;
  bool const isExtended[2] = {natural[0] - gfx::zeroTol > ends[0], ends[1] > natural[1] + gfx::zeroTol};
  if (!isExtended[0] && !isExtended[1]) return ErrNone;

  if (curve->curveType() != CurveType_HermiteSpline && curve->curveType() != CurveType_NurbsCurve) {
    dbgWarn(5, "GraphUtil/GCurveUtil",
            "addExtensionsToAffineSpan is only implemented for the GHermiteSpline and GNurbSpline classes.");
    return ErrFailed;
  }
  auto const* const nurbs = dynamic_cast<GNurbSpline const*>(curve);
  if (!nurbs && !curve->isKindOf(GHermiteSpline::s_GetARunTimeClass())) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Inconsistency between curveType() and downcast().");
    return ErrFailed;
  }
  // A degree of 0 passes: the loop below then does not run, so nothing is divided by it.
  int const degree = nurbs ? nurbs->getDegree() : 3;
  if (degree < 0) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Negative degree.");
    return ErrFailed;
  }
  // As many more points as the polynomial has degrees settle where it goes.
  for (int end = 0; end < 2; ++end) {
    // With degree 3, a natural end at 1 and a raw end at 4, the samples lie at 2, 3 and 4. The
    // natural part is not sampled, so the span should cover it already.
    for (int i = 1; isExtended[end] && i <= degree && span->dimension < 3; ++i) {
      double pnt[3];
      curve->evaluate(false, natural[end] + i * (ends[end] - natural[end]) / degree, pnt, nullptr, nullptr, nullptr);
      if (span->addPointToSpan(eps->getVertexEps(), pnt)) return ErrFailed;
    }
  }
  return ErrNone;
}

// Torsion is the product of deriv3 with deriv1 x deriv2, divided by the squared length of that
// cross product. For the helix (cos t, sin t, t) at t = 0 the cross product is (0, -1, 1) and
// deriv3 is (0, -1, 0), which gives 1 / 2.
Err computeTorsionFromDerivs(double const* deriv1, double const* deriv2, double const* deriv3, double* torsion) {
  if (torsion) *torsion = 0;
  if (!deriv1 || !deriv2 || !deriv3 || !torsion) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Invalid input for computeTorsionFromDerivs.");
    return ErrInvalidInput;
  }
  double cross[3];
  vecCross(deriv1, deriv2, cross);
  double const size2 = vecDot(cross, cross);
  // The cross product vanishes where the curve stands still or does not bend, and torsion stays 0
  // then.
  if (size2 < gfx::zeroTol) {
    dbgWarn(5, "GraphUtil/GCurveUtil", "Torsion requested at a point where it's undefined.");
    return ErrDegenerate;
  }
  *torsion = vecDot(cross, deriv3) / size2;
  return ErrNone;
}
