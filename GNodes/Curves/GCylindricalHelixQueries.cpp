// Searches along a helix, comparisons, and what it becomes as another kind of curve.
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCylindricalHelix.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

static constexpr char sourceFile[] = "GNodes/GCylindricalHelix";

// Only guards against a null point; the search itself is the general one of GCurve.
Err GCylindricalHelix::projectPoint(double const* pnt, double* projPnt, double* param, bool normalized, double* dist,
                                    bool* within, bool adjust) const {
  if (pnt) return GCurve::projectPoint(pnt, projPnt, param, normalized, dist, within, adjust);
  dbgWarn(8, sourceFile, "Invalid input point GCylindricalHelix::projectPoint.");
  return ErrInvalidInput;
}

// Finds the parameter from the height along the axis alone, which grows evenly with the angle. The
// point is taken to lie on the helix: one beside it gets the parameter of the same height, and
// dist tells how far off it is.
Err GCylindricalHelix::invertPoint(double const* pnt, double* param, bool normalized, double* dist) const {
  if (!pnt || !param) {
    dbgWarn(8, sourceFile, "Invalid input in GCylindricalHelix::projectPoint.");
    return ErrInvalidInput;
  }
  // The height is divided by this value below, so a flat helix has no answer.
  if (!(std::abs(m_pitchOver2PI) > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Invalid pitchOver2PI in GCylindricalHelix::projectPoint.");
    return ErrFailed;
  }
  // A normalised parameter is relative to the bounds, so it doesn't exist without them.
  if (normalized && !isBound()) {
    dbgWarn(8, sourceFile, "Unbounded Helix in GCylindricalHelix::projectPoint.");
    return ErrFailed;
  }
  // With a rise of 2 per radian, a point 6 above the base gets t = 3.
  double const t = (XYZ(pnt) - m_basePnt).dot(m_zVec) / m_pitchOver2PI;
  *param = normalized ? normalizeParam(t) : t;
  if (!dist) return ErrNone;
  // *param is already normalised if that was asked for, so evaluate() must get the same flag to
  // land on the same point.
  XYZ reached;
  evaluate(normalized, *param, reached.data(), nullptr, nullptr, nullptr);
  *dist = (reached - XYZ(pnt)).length();
  return ErrNone;
}

// A helix has constant speed, so a step in arc length is a step in the parameter divided by that
// speed. At speed 5, going 10 forward from 1 gives 3 and going backward gives -1.
Err GCylindricalHelix::findNextParamGivenDist(double start, double dist, bool forward, bool stayWithin, double* result,
                                              bool beyondDiameter, bool use3d, double tol) const {
  // Cleared before the checks, so the caller finds 0 after any failure detected in this method.
  if (result) *result = 0;
  if (!(dist > gfx::zeroTol) || (stayWithin && !isBound()) || !result) {
    dbgWarn(5, sourceFile, "Invalid input for GCylindricalHelix::findNextParamGivenDist.");
    return ErrInvalidInput;
  }
  // The division by the speed holds for lengths along the curve only, so use3d goes to the general
  // search.
  if (use3d)
    return GCurve::findNextParamGivenDist(start, dist, forward, stayWithin, result, beyondDiameter, use3d, tol);
  if (!(speed() > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "magnitudeDeriv1 is zero in GCylindricalHelix::findNextParamGivenDist.");
    return ErrFailed;
  }
  double const t = start + (forward ? dist : -dist) / speed();
  // The target is not clamped to the bounds; *result stays 0 when it lies outside.
  if (stayWithin && !isParamWithin(t)) return ErrOutOfBounds;
  *result = t;
  return ErrNone;
}

// Equal steps in the parameter are equal steps in length here, so the division needs just the
// total length, which is the parameter range times the speed. The range must ascend by more than
// zeroTol.
Err GCylindricalHelix::findEqualDistMaxDispersedParams(double start, double end, double maxDist, Arr<double>* params,
                                                       bool use3d) const {
  if (!(start < end - gfx::zeroTol) || !params || !(maxDist > gfx::zeroTol)) {
    dbgWarn(5, sourceFile, "Invalid input for GCylindricalHelix::findEqualDistMaxDispersedParams.");
    return ErrInvalidInput;
  }
  if (use3d) return GCurve::findEqualDistMaxDispersedParams(start, end, maxDist, params, use3d);
  return appendEqualDivision(start, end, (end - start) * speed(), maxDist, params);
}

// A helix fills three dimensions unless it is bounded and shorter than the vertex tolerance; then
// it counts as a point.
Err GCylindricalHelix::findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const {
  bool const isPoint = isBound() && exactLengthSlowlyComputed() < TessEpsCntrl().getVertexEps();
  if (dim) *dim = isPoint ? 0 : 3;
  // For a point the origin must be on the curve, so it is the start. Otherwise it is the base
  // point, which lies on the axis.
  if (origin) std::copy_n((isPoint ? getEndXYZ(0) : m_basePnt).data(), 3, origin);
  XYZ const axes[3] = {m_xVec, m_yVec, m_zVec};
  // The three axes are written for a point too; a null dirs ends the loop at once.
  for (int i = 0; dirs && i < 3; ++i) std::copy_n(axes[i].data(), 3, dirs[i]);
  return ErrNone;
}

// Yields a single segment for the whole range, with dimension 0 or 3. An explicit range takes
// precedence over the bounds and is required when there are none.
Err GCylindricalHelix::findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                                    double const* range, bool localFrame, bool) const {
  segments.clear();
  if (!range && !isBound()) {
    dbgWarn(5, sourceFile, "No curve bounds and unbounded.");
    return ErrInvalidInput;
  }
  if (!range) range = m_endParams;
  EquidimensionalCurveSegment segment;
  segment.startParam = range[0];
  segment.endParam = range[1];
  int const dimension = exactLengthSlowlyComputed(range) < eps.getVertexEps() ? 0 : 3;
  XYZ start, tangent, bend, axes[3] = {m_xVec, m_yVec, m_zVec};
  // Passing false keeps range[0] a raw parameter. bend receives the second derivative.
  evaluate(false, range[0], start.data(), nullptr, bend.data(), tangent.data());
  // At constant speed the second derivative is perpendicular to the tangent, so tangent, bend and
  // their cross product make a perpendicular frame at the start. A segment that counts as a point
  // keeps the helix's own axes.
  if (localFrame && dimension == 3) {
    axes[0] = tangent;
    if (bend.unit(&axes[1]) || tangent.cross(bend).unit(&axes[2])) {
      dbgWarn(8, sourceFile, "Invalid normal or biNormal");
      return ErrFailed;
    }
  }
  // The segment is appended only once its span is set, so a failure leaves the list empty.
  if (segment.span.set(dimension, start.data(), gfx::toArrays(axes))) return ErrFailed;
  segments.append(segment);
  return ErrNone;
}

// Two helices are parallel here if shifting one gives the other: equal radius and pitch, and x and
// y axes pointing the same way. The z axis isn't compared because x and y settle it in a
// right-handed frame.
Err cylindricalHelixesAreParallel(GCylindricalHelix const& a, GCylindricalHelix const& b, bool* parallel,
                                  XYZ* translation, bool compareBounds) {
  // Stays zero if the helices turn out not to be parallel.
  if (translation) *translation = XYZ();
  if (!parallel) {
    dbgWarn(8, sourceFile, "Invalid input in cylindricalHelixesAreParallel");
    return ErrInvalidInput;
  }
  XYZ x[2], y[2];
  a.getVecs(&x[0], &y[0], nullptr, nullptr);
  b.getVecs(&x[1], &y[1], nullptr, nullptr);
  auto const haveSameBounds = [&] {
    // Two unbounded helices agree; a bounded and an unbounded one don't.
    if (!a.isBound() || !b.isBound()) return a.isBound() == b.isBound();
    return almostEqual(a.getEndParam(0), b.getEndParam(0)) && almostEqual(a.getEndParam(1), b.getEndParam(1));
  };
  *parallel = almostEqual(a.getRadius(), b.getRadius()) && almostEqual(a.getPitch(), b.getPitch()) &&
              vecsAreParallelApprox(x[0].data(), x[1].data()) == 1 &&
              vecsAreParallelApprox(y[0].data(), y[1].data()) == 1 && (!compareBounds || haveSameBounds());
  // Leads from a to b, base point to base point.
  if (*parallel && translation) *translation = b.getBasePnt() - a.getBasePnt();
  return ErrNone;
}

// Compares the curves without regard to their bounds, after applying trf to a copy of a. The axes
// may point in opposite directions. *coincident and map are written only on success, so the caller
// must go by the return value.
bool cylindricalHelixesAreCoincident(GCylindricalHelix const& a, GCylindricalHelix const& b, Trf const* trf,
                                     TessEpsCntrl const* eps, bool* coincident, TrfParam* map, bool* exact) {
  if (exact) *exact = false;
  GCylindricalHelix moved(a);
  if (trf && moved.transform(*trf, nullptr)) return false;

  XYZ movedAxis, axis;
  moved.getVecs(nullptr, nullptr, &movedAxis, nullptr);
  b.getVecs(nullptr, nullptr, &axis, nullptr);
  int const sense = vecsAreParallelExact(movedAxis.data(), axis.data());
  double const pitch = b.getPitchOver2PI(), tol = eps ? eps->getVertexEps() : gfx::zeroTol;
  // Keeps the worst of the deviations in one number, which is held against tol first and against
  // the stricter zeroTol for exact at the end.
  double difference = std::max({std::abs(b.getRadius() - moved.getRadius()), std::abs(pitch - moved.getPitchOver2PI()),
                                linePntDist(moved.getBasePnt().data(), movedAxis.data(), b.getBasePnt().data())});
  if (!(difference <= tol) || sense == 0) return false;
  if (!(std::abs(pitch) > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Invalid pitch");
    return false;
  }

  // The parameter of b at the height where the other one has 0
  double const shift = (moved.getBasePnt() - b.getBasePnt()).dot(axis) / pitch;
  XYZ pnts[2];
  // Axis, radius and pitch already agree, so what can still differ is the rotation about the axis.
  // Comparing one point of each at the same height settles that.
  moved.evaluate(false, 0, pnts[0].data(), nullptr, nullptr, nullptr);
  b.evaluate(false, shift, pnts[1].data(), nullptr, nullptr, nullptr);
  difference = std::max(difference, (pnts[0] - pnts[1]).length());
  if (!(difference <= tol)) return false;
  if (exact) *exact = difference <= gfx::zeroTol;
  if (coincident) *coincident = true;
  // The moved helix has 0 where b has shift, and runs the other way if sense is -1. Its parameter
  // is therefore sense * (t - shift) for a parameter t of b. With shift 2, b's 3 corresponds to 1,
  // or to -1 for opposite axes.
  if (map) map->setVectors(sense, -sense * shift);
  return true;
}

// Needs a bounded helix, as the spline covers just the range between the end parameters.
Owner<GHermiteSpline> GCylindricalHelix::approximateByHermite(TessEpsCntrl const& eps) const {
  if (!isValid() || !isBound()) {
    dbgWarn(5, sourceFile, "Invalid or unbounded helix in GCylindricalHelix::approximateByHermite");
    return nullptr;
  }
  Owner<GHermiteSpline> spline(new GHermiteSpline(-1));
  // The spline is first fitted in the helix's own frame, with radius, pitch and angles only, to
  // half the vertex tolerance. The transform then takes it from that frame into place, so the
  // order can't be swapped; it is skipped if the fit fails.
  if (spline->approximateHelix(m_radius, m_pitchOver2PI, m_endParams[0], m_endParams[1], 0.5 * eps.getVertexEps()) ||
      spline->transform(Trf(m_xVec, m_yVec, m_zVec, m_basePnt), nullptr))
    return nullptr;
  return spline;
}

// Seen along its axis a helix is a circle about the base point with the same radius. The arc takes
// over x and z, so the helix's parameters serve as its angles.
Owner<GArc> projectCylindricalHelixOntoBasePlane(GCylindricalHelix const& helix, bool fullCircle) {
  if (!helix.isValid()) {
    dbgWarn(8, sourceFile, "Invalid helix in projectCylindricalHelixOntoBasePlane");
    return nullptr;
  }
  XYZ x, z;
  helix.getVecs(&x, nullptr, &z, nullptr);
  Owner<GArc> arc(new GArc(helix.getBasePnt().data(), z.data(), x.data(), helix.getRadius(), -1));
  if (fullCircle || !helix.isBound()) return arc;
  double ends[2];
  helix.getEndParams(ends);
  // Only less than a full turn leaves a gap in the circle. Bounds of 0 and 5 make an arc, while 0
  // and 7 cover the circle and leave it unbounded.
  if (ends[0] + gfx::fullTurn - gfx::zeroTol > ends[1]) arc->boundCurve(ends);
  return arc;
}
