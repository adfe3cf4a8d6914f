// Searches along a curve, for kinds without a closed form: the nearest point, the next point at a distance, stretches
// without singular points.
#include "GNodes/Curves/ConstVecAccessorFromArray.h"
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Curves/TessellationTols.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/NewtonSolver.h"
#include "platform/numerics/Roots.h"
#include <algorithm>
#include <cmath>

using gfx::zeroTol;

namespace {

XYZ pointAt(GCurve const& curve, double t, bool normalized = false) {
  XYZ pnt;
  curve.evaluate(normalized, t, pnt.data(), nullptr, nullptr, nullptr);
  return pnt;
}

double distAt(GCurve const& curve, double t, XYZ const& from) { return (pointAt(curve, t) - from).length(); }

// Zero where the curve runs across the direction to a point. Positive while it comes nearer.
class FootOfPerpendicular : public BracketedRoot {
public:
  FootOfPerpendicular(GCurve const& curve, XYZ const& pnt, bool normalized)
    : m_curve(curve), m_pnt(pnt), m_normalized(normalized) {}
  // This is half the rate at which the squared distance shrinks. For a line along x with unit
  // speed and a point at x = 3 it is 2 at t = 1 and -2 at t = 5. A change from plus to minus thus
  // marks a nearest point, and one from minus to plus a farthest.
  double approach(double t) const {
    XYZ pnt, deriv;
    m_curve.evaluate(m_normalized, t, pnt.data(), deriv.data(), nullptr, nullptr);
    return (m_pnt - pnt).dot(deriv);
  }
  Err evaluateFunction(double t, double* value) override {
    *value = approach(t);
    return ErrNone;
  }
private:
  // Only a reference: the curve must outlive the search.
  GCurve const& m_curve;
  XYZ m_pnt;
  bool m_normalized;
};

// The parameter at a straight distance from a point, between one that is nearer and one that is farther
class StraightDistance : public BracketedRoot {
public:
  StraightDistance(GCurve const& curve, XYZ const& from, double dist) : m_curve(curve), m_from(from), m_dist(dist) {}
  Err evaluateFunction(double t, double* value) override {
    *value = distAt(m_curve, t, m_from) - m_dist;
    return ErrNone;
  }
private:
  GCurve const& m_curve;
  XYZ m_from;
  double m_dist;
};

// The same along the curve, between the start and a parameter that is farther
class LengthFromStart : public BracketedRoot {
public:
  LengthFromStart(GCurve const& curve, double start, double length, double tol)
    : m_curve(curve), m_start(start), m_length(length), m_tol(tol) {}
  Err evaluateFunction(double t, double* value) override {
    // Sorted because t lies below the start in a search backwards, and a reversed range would
    // measure as 0.
    double const range[2] = {std::min(t, m_start), std::max(t, m_start)};
    *value = m_curve.lengthSlowlyComputed(range, m_tol) - m_length;
    return ErrNone;
  }
private:
  GCurve const& m_curve;
  double m_start, m_length, m_tol;
};

// Newton's method suits this well, as the derivative of the length by the parameter is simply the
// speed. It has no bracket to hold it, though, so the caller falls back on LengthFromStart when it
// fails.
class ParamAtArcLength : public NewtonSolver {  // the same from a good guess
public:
  ParamAtArcLength(GCurve const& curve, double start, double length, double tol)
    : NewtonSolver(1, 1, 10), m_curve(curve), m_start(start), m_length(length), m_tol(tol) {}
  Err solveFrom(double guess, double* t) {
    Arr<double> vars{guess};
    if (Err const err = solve(vars, &vars)) return err;
    *t = vars[0];
    return ErrNone;
  }
  Err evaluateEquations(Arr<double> const& vars, Arr<double>* values, Matrix* jacobian, double* scale) override {
    double const t = vars[0], range[2] = {std::min(t, m_start), std::max(t, m_start)};
    // The length gets the sign of the side on which t lies. If t is 2 before the start and -5 is
    // wanted, the residual is -2 + 5 = 3, and with a positive speed the next step goes further
    // back, as it should.
    double const length = std::copysign(m_curve.lengthSlowlyComputed(range, m_tol), t - m_start);
    XYZ deriv;
    m_curve.evaluate(false, t, nullptr, deriv.data(), nullptr, nullptr);
    (*values)[0] = length - m_length;
    (*jacobian)[0][0] = deriv.length();
    *scale = std::max(std::abs(length), std::abs(m_length));
    return ErrNone;
  }
private:
  GCurve const& m_curve;
  double m_start, m_length, m_tol;  // the length is negative for a search backwards
};

// The next parameter at a straight distance from a point; the start is nearer to it. Steps along the curve until it is
// too far away. Where it turns back within a step, it may just have been far enough before. end: of the curve, or null
Err findAtStraightDistance(GCurve const& curve, double start, double step, double const* end, XYZ const& from,
                           double dist, double* result) {
  constexpr int maxSteps = 10000;
  // The growth is gentle: after 1000 rounds a step is about 2.7 times the first one.
  constexpr double growth = 1.001;  // most of a curve may be much slower than its derivative bound
  if (!(dist < gfx::noValue)) {
    dbgWarn(5, "GNodes/GCurve", "findNextParamGivenDist cannot determine an approximate solution.");
    return ErrFailed;
  }
  FootOfPerpendicular foot(curve, from, false);
  // The near end of the bracket. It is still too near to the point: the start by precondition, a
  // later one because the round before found nothing far enough.
  double last = start;
  for (int i = 0; i < maxSteps; ++i, step *= growth) {
    double t = last + step;
    // A negative step searches backwards, where the end is the lower bound.
    bool const isEnd = end && (step > 0 ? t >= *end : t <= *end);
    if (isEnd) t = *end;
    double farthest = t;
    // The sign of the step turns the test round for a search backwards, so that it tells whether
    // the distance shrinks in the direction of travel.
    bool const comesNearer = step * foot.approach(t) > 0;
    // On a circle of radius 1, seen from a point on it, the distance peaks at 2. A step from half
    // a radian before the peak to half a radian after it has only 1.94 at both ends, so a search
    // for 1.999 would miss it without looking at the peak itself. If no peak is found, the end of
    // the step has to do.
    if (comesNearer && foot.solve(last, t, &farthest)) farthest = t;
    double const reached = distAt(curve, farthest, from);
    if (reached >= dist) return StraightDistance(curve, from, dist).solve(last, farthest, result);
    // At a peak or at the curve's end there is nothing farther to step to. A distance that falls
    // short by no more than rounding, such as the full diameter of a circle, is accepted there.
    if (reached > dist - zeroTol && (comesNearer || isEnd)) {
      *result = farthest;
      return ErrNone;
    }
    // The distance was still growing at the end, so the solution may lie beyond it; otherwise the
    // curve was already on its way back.
    if (isEnd) return comesNearer ? ErrFailed : ErrOutOfBounds;
    last = t;
  }
  return ErrFailed;
}

// The point of the curve's polyline that lies at the distance along it, or the last one before the end.
Err guessAtArcLength(GCurve const& curve, double const ends[2], double start, double dist, bool forward,
                     double* guess) {
  // Only a starting value for Newton's method is needed, so the chords of a polyline are good
  // enough as lengths.
  Arr<double> params;
  Arr<double[3]> pnts;
  if (tessellateCurve(&curve, TessellationTols(TessEpsCntrl()), &params, &pnts, ends, false)) {
    dbgWarn(5, "GNodes/GCurve", "tessellateCurve failed in findNextParamGivenArcLengthDist.");
    return ErrFailed;
  }
  int i;
  // When the start is itself a point of the polyline, the side picks the span that lies ahead in
  // the direction of the search.
  if (findSpanForParameter(start, forward ? ParamSide_Larger : ParamSide_Smaller,
                           ConstVecAccessorFromArray<double>(params), &i)) {
    dbgWarn(5, "GNodes/GCurve", "findSpanForParameter failed in findNextParamGivenArcLengthDist.");
    return ErrFailed;
  }
  // The index names the lower end of the span. That is the next point for a search backwards,
  // while a search forwards needs the upper end.
  if (forward) ++i;
  int const last = forward ? pnts.size() - 1 : 0, step = forward ? 1 : -1;
  double sum = (pointAt(curve, start) - XYZ(pnts[i])).length();
  // sum is the length from the start to point i. With points 1 apart, a start 0.25 into its span
  // and a distance of 2, it runs 0.75, 1.75, 2.75 and stops at the third point ahead.
  for (; sum < dist && i != last; i += step) sum += vecDist(pnts[i], pnts[i + step]);
  *guess = params[i];
  return ErrNone;
}

// Whether a solution lies in the direction of the search, and within the bounds where that is asked.
Err acceptParam(GCurve const& curve, double start, bool forward, bool stayWithin, double t, double* result) {
  if (stayWithin && !curve.isParamWithin(t)) return ErrOutOfBounds;
  // A solver may come back to the start or land behind it; that isn't a next point. The result is
  // written only after both tests.
  if (!(forward ? t >= start + zeroTol : t <= start - zeroTol)) return ErrFailed;
  if (result) *result = t;
  return ErrNone;
}

}

// Compares both ends with each foot of a perpendicular found between them and keeps the nearest.
// The feet are found by stepping through the normalised parameter and watching for changes of
// sign.
Err GCurve::projectPoint(double const* pnt, double* projPnt, double* param, bool normalized, double* dist, bool* within,
                         bool adjust) const {
  if (!isBound()) {
    dbgWarn(8, "GNodes/GCurve", "Invalid input for GCurve::projectPoint");
    return ErrInvalidInput;
  }
  XYZ const from(pnt);  // projPnt may be the same array
  double best = 0, smallest = gfx::noValue;
  auto const consider = [&](double u) {
    XYZ const candidate = pointAt(*this, u, true);
    double const distance = (candidate - from).length();
    // Strictly nearer, so among equals the first one considered wins: for a point equally far from
    // both ends, and nearer to nothing else, that is the start.
    if (!(distance < smallest)) return;
    smallest = distance;
    best = u;
    if (projPnt) std::copy_n(candidate.data(), 3, projPnt);
  };
  // The ends come first because the nearest point may be one of them without any perpendicular
  // there. They also give best and projPnt a value when no foot exists.
  consider(0);
  consider(1);

  int count;
  if (getNumTessPnts(TessellationTols(TessEpsCntrl()), &count, nullptr, false)) {
    dbgWarn(8, "GNodes/GCurve", "getNumTessPnts failed in projectPoint.");
    count = 3;
  }
  FootOfPerpendicular foot(*this, from, true);
  double last = 0, before = foot.approach(0);
  auto const lookUpTo = [&](double u) {
    // Keeps the stretches ascending. For a corner at 0.5 that is also a regular step, the search
    // has already got to just beyond 0.5, and the step itself is passed over.
    if (u <= last) return ErrNone;
    double const after = foot.approach(u);
    double nearest;
    // Only a change from approaching to receding is a nearest point; the opposite change is a
    // farthest one and is ignored. Zero counts as approaching, so a foot right at the beginning of
    // a stretch is not lost.
    if (before >= 0 && after < 0) {
      if (foot.solve(last, u, &nearest)) return ErrFailed;
      consider(nearest);
    }
    last = u;
    before = after;
    return ErrNone;
  };
  double ends[2];
  getEndParams(ends);
  // Corners are raw parameters and ascend together with the steps. One that lies beyond the
  // current step waits in this variable for a later one.
  double corner = findNextCorner(ends[0], ends[1]);
  for (int i = 1; i < count; ++i) {
    double const next = double(i) / (count - 1);
    for (; corner < ends[1]; corner = findNextCorner(corner, ends[1])) {
      double const u = (corner - ends[0]) / (ends[1] - ends[0]), beside = 1e-12;
      if (u > next) break;
      // The direction jumps in a corner, so the sign may change there with no perpendicular on
      // either side. Sampling closely before and after it encloses such a change in a tiny stretch
      // of its own, and the corner becomes a candidate.
      if (lookUpTo(u - beside) || lookUpTo(u + beside)) return ErrFailed;  // both directions count
    }
    if (lookUpTo(next)) return ErrFailed;
  }

  // The shift by whole periods concerns the raw parameter alone; a normalised answer is best
  // itself.
  double t = rawParam(best);
  if (within) *within = isParamWithin(t);
  if (adjust) adjustParamForPeriodicities(t, &t);
  if (param) *param = normalized ? best : t;
  if (dist) *dist = smallest;
  return ErrNone;
}

Err GCurve::closestPoint(double const* pnt, double* nearest, double* param, bool normalized, double* dist, bool* within,
                         int* endIdx, bool adjust) const {
  if (normalized && !isBound()) {
    dbgWarn(8, "GNodes/GCurve", "Requested normalized param from unbound curve.");
    return ErrInvalidInput;
  }
  if (endIdx) *endIdx = -1;
  // A copy, because nearest may be the same array as pnt, and the second projection below needs
  // the point as it was.
  XYZ const from(pnt);
  bool isWithin = false;
  Err err = projectPoint(pnt, nearest, param, normalized, dist, &isWithin, adjust);
  if (isBound() && (err == ErrDegenerate || (!err && !isWithin))) {
    // All of the kind's whole curve is equally near, or its nearest point lies beyond the ends.
    double u;
    // The call is qualified on purpose: a kind's own override would give the same unusable answer
    // again. The general search keeps to the current ends and considers them as well.
    err = GCurve::projectPoint(from.data(), nearest, &u, true, dist, nullptr, false);
    // An end that wins is exactly 0 or 1, as those values are passed in literally. They count as
    // not within, and the conversion below turns them into the index of the end.
    isWithin = u > 0 && u < 1;
    if (param) *param = normalized ? u : rawParam(u);
    if (endIdx && !isWithin) *endIdx = int(u);
  }
  if (within) *within = isWithin;
  return err;
}

// Doesn't test whether the point really lies on the curve: the distance is there for the caller to
// judge. Every error of the projection becomes the same one.
Err GCurve::invertPoint(double const* pnt, double* param, bool normalized, double* dist) const {
  return projectPoint(pnt, nullptr, param, normalized, dist, nullptr, true) ? ErrFailed : ErrNone;
}

Err GCurve::findNextParamGivenDist(double start, double dist, bool forward, bool stayWithin, double* result, bool,
                                   bool use3d, double tol) const {
  if (result) *result = 0;
  if (!(dist > zeroTol) || (stayWithin && !isBound()) || !result) {
    dbgWarn(8, "GNodes/GCurve", "Invalid input for GCurve::findNextParamGivenDist.");
    return ErrInvalidInput;
  }
  // An upper bound on the speed, used below as a divisor.
  double const speedBound = getDerivBound(1);
  if (!(speedBound > zeroTol)) {
    dbgWarn(5, "GNodes/GCurve", "Constant curve for GCurve::findNextParamGivenDist.");
    return ErrFailed;
  }
  double ends[2];
  if (getGeomParamRange(ends)) {
    dbgWarn(5, "GNodes/GCurve", "findNextParamGivenDist needs curve bounds.");
    return ErrFailed;
  }
  if (!(start > ends[0] - zeroTol && start < ends[1] + zeroTol)) {
    dbgWarn(5, "GNodes/GCurve", "Input parameter lies outside curve's range.");
    return ErrFailed;
  }
  XYZ const from = pointAt(*this, start);
  // With a distance of 4 and a speed of at most 2, the step is 1 and moves the point by no more
  // than 2. The first step thus covers at most half the distance and can't jump over the solution.
  double const step = (forward ? 0.5 : -0.5) * dist / speedBound;
  double guess, t;
  if (use3d) {
    // forward serves as an index: 1, the upper end, or 0, the lower one. Null lets the search run
    // on past the bounds.
    double const* const end = stayWithin ? &ends[forward] : nullptr;
    if (Err const err = findAtStraightDistance(*this, start, step, end, from, dist, &t)) return err;
  } else {
    if (guessAtArcLength(*this, ends, start, dist, forward, &guess)) return ErrFailed;
    // Newton's method takes a signed length, whereas the bracketed search after it takes a
    // positive one and gets its direction from far.
    if (ParamAtArcLength(*this, start, forward ? dist : -dist, tol).solveFrom(guess, &t)) {
      LengthFromStart search(*this, start, dist, tol);
      double far = ends[forward];
      // With ends 0 and 10, a search forwards tries as far as 10, then 20, 40 and so on up to
      // 1280. Backwards it tries 0, then -10, -30, -70.
      Err err = search.solve(start, far, &t);
      // The curve goes on beyond its end: try twice as far, and again
      for (int i = 0; err && !stayWithin && i < 7; ++i) err = search.solve(start, far += far - ends[!forward], &t);
      if (err) return stayWithin ? ErrOutOfBounds : ErrFailed;
    }
  }
  return acceptParam(*this, start, forward, stayWithin, t, result);
}

Err GCurve::findNextParamGiven3dDistFromAPoint(double start, double const* pnt, double dist, bool forward,
                                               bool stayWithin, double* result, bool checkStart) const {
  if (result) *result = 0;
  if (!(dist > zeroTol)) {
    dbgWarn(8, "GNodes/GCurve", "Invalid input");
    return ErrInvalidInput;
  }
  XYZ const from(pnt);
  double const startDist = distAt(*this, start, from);
  // The two tests on the start distance leave only starts that are truly nearer than dist, which
  // findAtStraightDistance relies on. A start that is already at the distance is itself the
  // answer, in either direction.
  if (startDist > dist + zeroTol) {
    dbgWarn(5, "GNodes/GCurve", "Origin distance is greater than the given distance.");
    return ErrInvalidInput;
  }
  if (startDist > dist - zeroTol) {
    if (result) *result = start;
    return ErrNone;
  }
  double const speedBound = getDerivBound(1);
  if (!(speedBound > zeroTol)) {
    dbgWarn(5, "GNodes/GCurve", "Constant curve");
    return ErrFailed;
  }
  double ends[2];
  if (getGeomParamRange(ends)) {
    dbgWarn(5, "GNodes/GCurve", "Failure in getting curve bounds.");
    return ErrFailed;
  }
  // Without checkStart the search may begin outside the curve's range.
  if (checkStart && !(start > ends[0] - zeroTol && start < ends[1] + zeroTol)) {
    dbgWarn(8, "GNodes/GCurve", "Input parameter lies outside curve's range.");
    return ErrFailed;
  }
  double const step = (forward ? 0.5 : -0.5) * dist / speedBound;
  double t;
  if (Err const err = findAtStraightDistance(*this, start, step, stayWithin ? &ends[forward] : nullptr, from, dist, &t))
    return err;
  return acceptParam(*this, start, forward, stayWithin, t, result);
}

Err GCurve::findNextParamGivenCurveDist(double start, double dist, double minDist, double maxDist, int maxTries,
                                        bool forward, bool stayWithin, double* result, bool,
                                        double* reachedDist) const {
  if (result) *result = 0;
  // dist must lie strictly between the two limits, so that there is room for a hit on either side
  // of it.
  if (!result || !(dist > zeroTol) || (stayWithin && !isBound()) || !(dist > minDist) || !(maxDist > dist) ||
      maxTries < 3) {
    dbgWarn(8, "GNodes/GCurve", "Invalid input for GCurve::findNextParamGivenCurveDist.");
    return ErrInvalidInput;
  }
  double ends[2];
  if (getGeomParamRange(ends)) {
    dbgWarn(5, "GNodes/GCurve", "findNextParamGivenCurveDist needs curve bounds.");
    return ErrFailed;
  }
  if (!(start >= ends[0] - zeroTol && start <= ends[1] + zeroTol)) {
    dbgWarn(8, "GNodes/GCurve", "findNextParamGivenCurveDist needs an orig param with a reasonable value.");
    return ErrFailed;
  }
  // The search goes from near to far; passed is the length up to near, and length that from there to far.
  double near = std::clamp(start, ends[0], ends[1]), far = ends[forward], passed = 0;
  // Measures from the present near, which moves during the search, so a result holds only until
  // near changes.
  auto const lengthTo = [&](double t) {
    double const range[2] = {std::min(near, t), std::max(near, t)};
    return exactLengthSlowlyComputed(range);
  };
  auto const answer = [&](double t, double reached, Err err) {
    *result = t;
    if (reachedDist) *reachedDist = reached;
    return err;
  };
  double length = lengthTo(far);
  if (std::abs(length - dist) < zeroTol) return answer(far, length, ErrNone);
  // This search never goes past the curve's end, not even without stayWithin; only the error
  // differs.
  if (dist > length) return stayWithin ? ErrOutOfBounds : ErrFailed;
  while (maxTries-- > 0) {
    // Alternates between two guesses. One assumes that length grows evenly: for dist 4 with 2
    // passed and 6 remaining, it goes a third of the way. The other halves the parameter range,
    // which ensures progress where the speed is very uneven.
    double const share = maxTries % 2 ? (dist - passed) / length : 0.5;
    double const middle = near + share * (far - near), toMiddle = lengthTo(middle);
    if (passed + toMiddle > minDist - zeroTol && passed + toMiddle < maxDist + zeroTol)
      return answer(middle, passed + toMiddle, ErrNone);
    // Keeps the wanted distance between passed and passed + length. Only the piece from near to
    // the middle has been measured; when near moves, the rest follows by subtraction.
    if (passed + toMiddle < dist) {
      near = middle;
      length -= toMiddle;
      passed += toMiddle;
    } else {
      far = middle;
      length = toMiddle;
    }
  }
  // The lower end of the bracket is handed out along with the error, so a caller can still use a
  // result that is a little short.
  return answer(near, passed, ErrBudgetSpent);
}

// The answer of kinds that have none
Err GCurve::findSingularitiesAndSelfIntersections(bool* singular, bool* selfIntersecting, Arr<double>* params) const {
  // The function is pure virtual, so a kind has to override it and call this body by its qualified
  // name.
  if (singular) *singular = false;
  if (selfIntersecting) *selfIntersecting = false;
  if (params) params->clear();
  return isDegenerate(TessEpsCntrl().getVertexEps()) ? ErrDegenerate : ErrNone;
}

// The two parameters may come in either order. freeRange is left as it was when the curve has no
// such points at all, or on an error.
Err GCurve::checkParameterRangeForSingularitiesAndSelfIntersections(double a, double b, double freeRange[2]) const {
  double const low = std::min(a, b), high = std::max(a, b);
  if (!(high - low >= zeroTol)) return ErrDegenerate;
  bool singular, selfIntersecting;
  Arr<double> params;
  if (Err const err = findSingularitiesAndSelfIntersections(&singular, &selfIntersecting, &params))
    return err == ErrDegenerate ? err : ErrFailed;
  if (params.empty()) return ErrNone;

  // The longest gap between singular parameters, as far as it lies in the range
  double longest = 0, gap[2] = {low, high}, before = low, clampedBefore = low;
  bool isFree = true;
  // Relies on ascending parameters. The extra round closes the last gap with the upper limit.
  for (int i = 0; i <= params.size(); ++i) {
    double const after = i < params.size() ? params[i] : high, clampedAfter = std::clamp(after, low, high);
    // A point right at either limit, within the tolerance, counts as inside.
    if (i < params.size() && after > low - zeroTol && after < high + zeroTol) isFree = false;
    // Gaps are compared by their part within the range but stored whole. For the range 0 to 10 and
    // points at 3 and 12, the gaps measure 3 and 7, and the answer is 3 to 12, beyond the range.
    if (clampedAfter - clampedBefore > longest) {
      longest = clampedAfter - clampedBefore;
      gap[0] = before;
      gap[1] = after;
    }
    before = after;
    clampedBefore = clampedAfter;
  }
  if (longest <= 0) {
    dbgWarn(5, "GNodes/GCurve", "Unexpected Error");
    return ErrFailed;
  }
  if (freeRange) std::copy_n(gap, 2, freeRange);
  return isFree ? ErrNone : ErrSingular;
}

// Gives exactly one segment on success. The list is cleared before anything is checked, so it
// doesn't keep old segments after an error.
Err GCurve::partitionIntoOne(gfx::SourcePlace where, TessEpsCntrl const& eps,
                             Arr<EquidimensionalCurveSegment>& segments, double const* range,
                             double const* planeNormal) const {
  segments.clear();
  if (!range && !isBound()) {
    dbgWarn(5, where, "No curve bounds.");
    return ErrInvalidInput;
  }
  if (!range) range = m_endParams;
  EquidimensionalCurveSegment segment;
  segment.startParam = range[0];
  segment.endParam = range[1];
  double const tol = eps.getVertexEps();
  double pnt[3], along[3], across[3];
  // The tangent at the start is enough, because the caller vouches that the curve is straight or
  // stays in the given plane.
  evaluate(false, range[0], pnt, nullptr, nullptr, along);
  if (segment.span.addPointToSpan(tol, pnt) || segment.span.addVectorToBasis(tol, along)) return ErrFailed;
  if (planeNormal) {
    // The second direction within the plane: normal (0, 0, 1) and tangent (1, 0, 0) give (0, 1,
    // 0).
    vecCross(planeNormal, along, across);
    if (segment.span.addVectorToBasis(tol, across)) return ErrFailed;
  }
  // Comes last, since it replaces the span gathered above when the curve is as good as a point.
  if (isDegenerate(zeroTol)) segment.span.set(0, nullptr, nullptr);
  segments.append(segment);
  return ErrNone;
}
