// In how many dimensions a NURBS spline lies, and whether it meets itself or stands still.
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

static constexpr char sourceFile[] = "GNodes/GNurbSpline";

// For a curve that the code can't deal with, whereas refuse is for arguments or data that don't
// meet the conditions. Both warn and hand back the error, so that a caller can return it directly.
static Err fail(char const* message) {
  dbgWarn(5, sourceFile, "%s", message);
  return ErrFailed;
}
static Err refuse(char const* message) {
  dbgWarn(5, sourceFile, "%s", message);
  return ErrInvalidInput;
}

Err GNurbSpline::findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const {
  // The results are zeroed first and filled only after both steps below have succeeded, so a
  // failure leaves dimension 0 and no directions.
  if (dim) *dim = 0;
  if (origin) vecZero(origin);
  if (dirs) std::fill_n(dirs[0], 9, 0.0);
  TessEpsCntrl const control;
  AffineSpan span;
  if (findAffineSpanOfPoints(getConst3DPointAccessor(true), control.getVertexEps(), &span) ||
      addExtensionsToAffineSpan(this, &control, &span))
    return ErrFailed;
  if (dim) *dim = span.dimension;
  if (origin) std::copy_n(span.frame.origin_, 3, origin);
  if (dirs) std::copy_n(span.frame.basis_[0], 9, dirs[0]);
  return ErrNone;
}

Err GNurbSpline::findEquidimensionalPartition(TessEpsCntrl const&, Arr<EquidimensionalCurveSegment>& segments,
                                              double const* range, bool wantFrames, bool allowPlanar) const {
  segments.clear();
  double ends[2];
  if (range) std::copy_n(range, 2, ends);
  else if (getGeomParamRange(ends)) return ErrFailed;
  // Written as a negation so that bounds that are not numbers are refused as well.
  if (!(ends[0] + gfx::zeroTol < ends[1])) return refuse("Inverted or degenerate curve bounds.");

  EquidimensionalCurveSegment segment;
  segment.startParam = ends[0];
  segment.endParam = ends[1];
  int dimension;
  Frame& frame = segment.span.frame;
  // This looks at the curve within its own bounds, not at the range. A straight stretch of a flat
  // curve therefore still has dimension 2 and needs allowPlanar.
  if (findAffineSpan(&dimension, frame.origin_, frame.basis_)) return ErrFailed;
  if (dimension == 0) return fail("Degenerate GNurbSpline.");
  if (dimension == 3 || (dimension == 2 && !allowPlanar))
    return fail("Unimplemented case of GNurbSpline::findEquidimensionalPartition.");
  segment.span.dimension = dimension;
  segments.append(segment);
  if (!wantFrames) return ErrNone;

  // At the start of the range, with x along the curve and z as it is
  Frame& own = segments[0].span.frame;
  double deriv[3];
  evaluate(false, ends[0], own.origin_, deriv, nullptr, nullptr);
  // The speed at the start gives the x axis, so a curve that stands still there can't have a
  // frame.
  if (vecUnit(deriv, deriv)) return fail("Singular GNurbSpline curve.");
  std::copy_n(deriv, 3, own.basis_[0]);
  // y is z cross x, which keeps the frame right-handed: x = (1, 0, 0) and z = (0, 0, 1) give y =
  // (0, 1, 0).
  vecCross(own.basis_[2], own.basis_[0], own.basis_[1]);
  return ErrNone;
}

// Whether two legs of a polygon meet, which aren't neighbours. Its end may lie on its start.
static bool doLegsCross(Arr<GLine> const& legs, double eps) {
  int const last = legs.size() - 1;
  for (int i = 0; i < last; ++i) {
    // Neighbours share a control point and would always meet, so k starts two further on. The work
    // grows with the square of the number of legs.
    for (int k = i + 2; k <= last; ++k) {
      double ti, tk, dist;
      Err const err = lineXline(&legs[i], &legs[k], &ti, &tk, &dist, nullptr);
      // Parallel legs are passed over silently. Other errors warn, but the search goes on with the
      // next pair.
      if (err && err != ErrParallel)
        fail("lineXline failed in findSingularitiesAndSelfIntersections; skipping segment.");
      if (err || dist > eps || !legs[i].isParamWithin(ti) || !legs[k].isParamWithin(tk)) continue;
      XYZ at;
      legs[i].evaluate(false, ti, at.data(), nullptr, nullptr, nullptr);
      // In a closed polygon the first and last legs touch where it closes. In a square, legs 0 and
      // 3 meet at the first corner, and that isn't a crossing. A meeting anywhere else on these
      // two legs still counts.
      bool const isClosingPoint = i == 0 && k == last && (at - legs[0].getEndXYZ(0)).length() < eps &&
                                  (at - legs[last].getEndXYZ(1)).length() < eps;
      if (!isClosingPoint) return true;
    }
  }
  return false;
}

Err GNurbSpline::findSingularitiesAndSelfIntersections(bool* singular, bool* selfIntersecting,
                                                       Arr<double>* params) const {
  if (singular) *singular = false;
  if (selfIntersecting) *selfIntersecting = false;
  if (params) params->clear();
  if (m_Knots.size() < 2) return refuse("Nurb spline should have at least two knots.");
  if (m_ctrlPoints.size() < 2) return refuse("Nurb spline should have at least two control points.");
  // The loops below use knots up to m_Degree + the number of points - 1, which exist only when the
  // counts fit.
  if (!hasFittingCounts()) return fail("Invalid knot index.");

  double const eps = TessEpsCntrl().getVertexEps();
  Arr<GLine> legs;
  for (int i = 1; i < m_ctrlPoints.size(); ++i) {
    XYZ const ends[2] = {XYZ(m_ctrlPoints[i - 1].m_Point), XYZ(m_ctrlPoints[i].m_Point)};
    if ((ends[1] - ends[0]).length() < eps) {  // two control points in one place
      if (singular) *singular = true;
      if (params) params->append(m_Knots[m_Degree + i]);
      // The search ends with the first such pair: params then holds one value, and
      // selfIntersecting stays false because the legs were never compared.
      return ErrNone;
    }
    legs.append(GLine(ends, -1));
  }
  if (selfIntersecting) *selfIntersecting = doLegsCross(legs, eps);

  // The walk over the knots serves only these two results, so it is left out when neither is
  // wanted.
  if (!singular && !params) return ErrNone;
  double last = -gfx::noValue;
  // From the first to the last natural bound. Knots that repeat within the tolerance are evaluated
  // once, so params doesn't get the same value twice.
  for (int i = m_Degree; i <= m_ctrlPoints.size(); ++i) {
    double const knot = m_Knots[i];
    if (knot <= last + gfx::zeroTol) continue;
    last = knot;
    double deriv[3];
    // At an inner knot this is the speed of the piece that begins there, not of the one that ends.
    evaluate(false, knot, nullptr, deriv, nullptr, nullptr);
    if (!vecIsNull(deriv)) continue;
    if (singular) *singular = true;
    if (params) params->append(knot);
  }
  return ErrNone;
}

Err nurbSplinesAreParallel(GNurbSpline const* a, GNurbSpline const* b, bool* parallel, double offset[3],
                           bool compareBounds) {
  if (parallel) *parallel = false;
  if (offset) vecZero(offset);
  // offset may be null, but parallel may not, as it carries the answer.
  if (!a || !b || !parallel || (compareBounds && !(a->isBound() && b->isBound())))
    return refuse("Invalid input for nurbSplinesAreParallel.");
  Arr<WPoint> const &points = a->getCtrlPoints(), &others = b->getCtrlPoints();
  // A difference in form is an answer and not an error, hence ErrNone with parallel still false.
  // The same shape with other knots or another degree doesn't count as a copy. Equal sizes are
  // also what lets the comparisons below run over both arrays, and points[0] needs at least one
  // point.
  if (a->getDegree() != b->getDegree() || a->isRational() != b->isRational() || a->isClosed() != b->isClosed() ||
      a->getKnots().size() != b->getKnots().size() || points.size() != others.size() || points.empty())
    return ErrNone;
  auto const agree = [](double x, double y) { return std::abs(x - y) <= gfx::zeroTol; };
  if (!std::equal(a->getKnots().begin(), a->getKnots().end(), b->getKnots().begin(), agree)) return ErrNone;
  // The first pair fixes the shift and the others must agree with it. Points (0, 0, 0), (1, 0, 0)
  // and (2, 5, 0), (3, 5, 0) give the shift (2, 5, 0).
  XYZ const shift = XYZ(others[0].m_Point) - XYZ(points[0].m_Point);
  for (int i = 0; i < points.size(); ++i) {
    XYZ const gap = XYZ(others[i].m_Point) - (XYZ(points[i].m_Point) + shift);
    if (!agree(points[i].m_w, others[i].m_w) || !gap.isZero()) return ErrNone;
  }
  for (int end = 0; compareBounds && end < 2; ++end)
    if (!agree(a->getEndParam(end), b->getEndParam(end))) return ErrNone;
  // Written only on success, so offset stays zero when the curves aren't parallel.
  if (offset) std::copy_n(shift.data(), 3, offset);
  *parallel = true;
  return ErrNone;
}
