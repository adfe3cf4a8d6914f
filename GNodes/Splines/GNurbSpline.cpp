/*
 * Builds, checks and evaluates a spline curve that is held as control points, weights and knots.
 * Both making a spline and reading a stored one lead to dropUnsoundData, which empties what can't
 * be used, and the entry points to evaluation test hasFittingCounts before they look for a span.
 * Evaluation picks the knot span of the parameter, runs de Boor's scheme on the degree + 1
 * weighted points of that span and then divides by the weight. The same scheme also gives the
 * polynomial pieces for rows and lengths and the box of the curve beyond its knots.
 */
#include "GNodes/Splines/GNurbSpline.h"
#include "GNodes/Splines/SplinePiece.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/SplineMath.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>
#include <limits>

using gfx::Weighted;

static constexpr char sourceFile[] = "GNodes/GNurbSpline";

DEFINE_STORED_CLASS(WPoint) {
  list.version(1);
  list.member("m_w", &WPoint::m_w);
  list.member("m_Point", &WPoint::m_Point);
}

DEFINE_STORED_CLASS(GNurbSpline) {
  list.base<GCurve>();
  list.version(1);
  list.member("m_Degree", &GNurbSpline::m_Degree);
  list.member("m_Closed", &GNurbSpline::m_Closed);
  list.member("m_Rational", &GNurbSpline::m_Rational);
  list.member("m_ctrlPoints", &GNurbSpline::m_ctrlPoints);
  list.member("m_Knots", &GNurbSpline::m_Knots);
  // Reading fills the members directly, so the check that the public constructor makes is
  // registered here for stored data too.
  list.upgrade(gfx::anyVersion, &GNurbSpline::dropUnsoundData);
}

GNurbSpline::GNurbSpline(Arr<double[3]> const& ctrlPts, Arr<double> const& weights, Arr<double> const& knots,
                         int degree, bool closed, bool rational, int tag)
  : GCurve(tag), m_Degree(degree), m_Closed(closed), m_Rational(rational), m_Knots(knots) {
  if (m_Rational && weights.empty()) {
    dbgWarn(8, sourceFile, "Rational NURB without Weights: forced to non-rational ");
    m_Rational = false;
  }
  m_ctrlPoints.resize(ctrlPts.size());
  for (int i = 0; i < ctrlPts.size(); ++i) {
    // A rational spline with too few weights gets 0 for the rest, which isSound refuses: 4 points
    // with 3 weights end up as an empty spline.
    m_ctrlPoints[i].m_w = !m_Rational ? 1 : i < weights.size() ? weights[i] : 0;
    std::copy_n(ctrlPts[i], 3, m_ctrlPoints[i].m_Point);
  }
  // This has to come before the knots are used below, since it may clear them or add one.
  dropUnsoundData();
  if (m_Knots.empty()) return;
  // Equal knots are in order and so pass isSound, but such a curve has no parameter range.
  if (almostEqual(m_Knots[0], m_Knots.back())) dbgCrash(sourceFile);
  double ends[2];
  // Knots that are still here have passed isSound, so the counts fit and ends gets filled.
  getNaturalBounds(ends);
  boundCurve(ends);
}

bool GNurbSpline::hasFittingCounts() const {
  int const n = m_ctrlPoints.size();
  // Compares only counts, not values: degree 3 with 7 points needs 11 knots. More points than the
  // degree means that there is at least one span, from knot m_Degree to the next.
  return n >= 2 && m_Degree >= 0 && m_Degree <= maxDegree && m_Degree < n && m_Knots.size() - n == m_Degree + 1;
}

bool GNurbSpline::isSound() const {
  auto const isGoodPoint = [](WPoint const& point) {
    // The length is finite only if all three coordinates are, and a weight that is not a number
    // fails the first test.
    return point.m_w > 0 && std::isfinite(point.m_w) && std::isfinite(vecLength(point.m_Point));
  };
  // Written as a negation so that a knot that is not a number counts as falling. An infinite knot
  // in the middle falls on one side of it, which is why only the first and last are tested for
  // being finite.
  auto const falls = [](double a, double b) { return !(a <= b + gfx::zeroTol); };  // by more than rounding does
  return hasFittingCounts() && std::all_of(m_ctrlPoints.begin(), m_ctrlPoints.end(), isGoodPoint) &&
         std::isfinite(m_Knots[0]) && std::isfinite(m_Knots.back()) &&
         std::adjacent_find(m_Knots.begin(), m_Knots.end(), falls) == m_Knots.end();
}

void GNurbSpline::dropUnsoundData() {
  // A spline without points and knots is merely unfilled, so it passes without a warning although
  // its counts don't fit.
  bool const isNew = m_ctrlPoints.empty() && m_Knots.empty();
  // More than half an ellipse in one piece has a negative weight in the middle. Another knot, where the weight of the
  // curve is lowest, leaves only positive ones.
  if (m_Degree == 2 && m_ctrlPoints.size() == 3 && hasFittingCounts() && m_ctrlPoints[1].m_w < 0) {
    // The weight is a parabola over the span, and its lowest point divides the span as start to
    // end. Weights 1, -0.5, 1 on the knots 0 0 0 1 1 1 give 1.5 and 1.5, so the new knot is 0.5
    // and the weights become 1, 0.25, 0.25, 1.
    double const start = m_ctrlPoints[0].m_w - m_ctrlPoints[1].m_w, end = m_ctrlPoints[2].m_w - m_ctrlPoints[1].m_w;
    refineKnotVector({std::lerp(m_Knots[2], m_Knots[3], start / (start + end))});
  }
  if (isNew || isSound()) return;
  dbgWarn(8, sourceFile, "The control points, weights or knots of a spline can't be used.");
  m_ctrlPoints.clear();
  m_Knots.clear();
  unBoundCurve();
}

void GNurbSpline::resize(int numCtrlPts, int degree) {
  m_Degree = degree;
  m_ctrlPoints.resize(numCtrlPts);
  m_Knots.resize(numCtrlPts + degree + 1);
}

// This can be wider than the natural bounds: degree 2 with 4 points and the knots 0 to 6 is
// defined from 0 to 6, but its natural bounds are 2 and 4.
void GNurbSpline::getDefinitionBounds(double bounds[2]) const {
  bounds[0] = m_Knots.empty() ? 0 : m_Knots[0];
  bounds[1] = m_Knots.empty() ? 0 : m_Knots.back();
}

bool GNurbSpline::getNaturalBounds(double ends[2]) const {
  if (!hasFittingCounts()) return false;
  ends[0] = m_Knots[m_Degree];
  ends[1] = m_Knots[m_ctrlPoints.size()];
  return true;
}

bool GNurbSpline::isValid() const { return hasFittingCounts() && GCurve::isValid(); }

bool GNurbSpline::isC3Continuous() const {
  return hasFittingCounts() && NURBSValidation::areKnotsValidForNurbSpline(m_Knots, m_Degree, 3);
}

// --- Knots

int GNurbSpline::findSpan(double u, bool fromBelow) const {
  // Only the inner knots are searched, so the result stays between m_Degree and the number of
  // points - 1, and a u beyond the ends gets the first or last span. With degree 2, 4 points and
  // the knots 0 0 0 1 2 2 2, u = 1 gives span 3, or 2 from below, and u = 5 gives 3. The counts
  // must fit.
  double const *first = m_Knots.begin() + m_Degree + 1, *end = m_Knots.begin() + m_ctrlPoints.size();
  double const* next = fromBelow ? std::lower_bound(first, end, u) : std::upper_bound(first, end, u);
  return int(next - m_Knots.begin()) - 1;
}

// Counts backwards and stops short of knot m_Degree, so only inner knots are counted. It compares
// with >= because isSound lets knots fall by as much as rounding does. In 0 0 0 0 1 1 2 2 2 2 with
// degree 3, index 5 gives 2.
int GNurbSpline::findMult(int knotIndex) const {
  int count = 1;
  while (knotIndex - count > m_Degree && m_Knots[knotIndex - count] >= m_Knots[knotIndex]) ++count;
  return count;
}

// Where a knot occurs as often as the degree says, only the points on both sides meet.
double GNurbSpline::findNextCorner(double start, double end) const {
  if (!hasFittingCounts() || m_Degree == 0) return end;
  // Corners within the tolerance of start or end don't count, so a caller that goes on from one
  // corner doesn't get it again.
  double const low = start + gfx::zeroTol, high = end - gfx::zeroTol;
  double const *const first = m_Knots.data() + m_Degree + 1, *const last = m_Knots.data() + m_ctrlPoints.size();
  // With degree 3 and the knots 0 0 0 0 1 1 1 2 2 2 2, the search from 0 to 2 stops at 1, which
  // occurs three times. With degree 1 every inner knot passes the comparison. The index stays in
  // range because m_Degree + 1 knots follow the last inner one.
  for (double const* knot = std::upper_bound(first, last, low); knot < last; ++knot)
    if (knot[0] == knot[m_Degree - 1] && knot[0] > low) return knot[0] < high ? knot[0] : end;
  return end;
}

// --- Evaluation

namespace {

// The weight is treated like a fourth coordinate, so that one scheme serves rational and other
// splines, and the slopes carry the derivatives of the weight as well.
Weighted operator-(Weighted const& a, Weighted const& b) { return {a.sum - b.sum, a.weight - b.weight}; }
Weighted operator*(double s, Weighted const& a) { return {s * a.sum, s * a.weight}; }
Weighted operator+(Weighted const& a, Weighted const& b) { return {a.sum + b.sum, a.weight + b.weight}; }

// The weighted curve and its derivatives up to the order, by de Boor's scheme. points are the degree + 1 control points
// of the span, and knots[degree] is the knot where it begins.
void findWeightedDerivs(int degree, WPoint const* points, double const* knots, XYZ const& origin, double u, int order,
                        Weighted* derivs) {
  thread_local Arr<Weighted> s_points;
  thread_local Arr<double> s_rates;
  int const count = degree + 1;
  // Both buffers grow together and never shrink, so testing one is enough, and repeated evaluation
  // on a thread doesn't allocate.
  if (s_points.size() < 2 * count) {
    s_points.resize(2 * count);
    s_rates.resize(count * count);
  }
  Weighted *column = s_points.data(), *slopes = column + count;
  // Coordinates relative to a nearby origin keep their precision when the curve lies far from
  // zero. The caller has to add the origin to the point again.
  for (int i = 0; i < count; ++i) column[i] = {points[i].m_w * (XYZ(points[i].m_Point) - origin), points[i].m_w};
  // 1 / the distance between two knots on either side of the span
  double* const rates = s_rates.data();
  for (int step = 1; step <= degree; ++step)
    for (int i = 0; i <= degree - step; ++i) {
      // The first knot lies at or after the end of the span and the second at or before its start,
      // so a length is at least that of the span. A rate of 0 for an empty one avoids the division
      // and leaves the earlier point as it is.
      double const length = knots[i + count] - knots[i + step];
      rates[step * count + i] = length > 1e-13 ? 1 / length : 0;
    }

  // Each step leaves one point less. The k + 1 that are left before the last k steps give the k-th derivative, as
  // slopes of slopes.
  for (int step = 0; step <= degree; ++step) {
    int const k = degree - step;
    if (k <= order) {
      Weighted const* from = column;
      for (int n = 1; n <= k; ++n) {
        // The first round reads column and writes slopes, so column stays intact for the next
        // step. Later rounds overwrite slopes in place, which works because i rises and entry i +
        // 1 is still the old one. The factors multiply to degree! / (degree - k)!, such as 2 * 3
        // for the second derivative of a cubic.
        for (int i = 0; i <= k - n; ++i)
          slopes[i] = ((step + n) * rates[(step + n) * count + i]) * (from[i + 1] - from[i]);
        from = slopes;
      }
      derivs[k] = from[0];
    }
    for (int i = 0; i < k; ++i) {
      // Outside the span the share leaves the range from 0 to 1, and the same polynomial simply
      // goes on.
      double const share = (u - knots[i + step + 1]) * rates[(step + 1) * count + i];
      column[i] = column[i] + share * (column[i + 1] - column[i]);
    }
  }
  // The weighted curve has no derivatives beyond its degree, but the quotient can have them, so
  // these must be true zeros.
  for (int k = degree + 1; k <= order; ++k) derivs[k] = {};
}

}

// By Leibniz's rule: the weighted curve is the curve times the weight.
static void computeRationalCurveDerivatives(Weighted const* weighted, int order, XYZ* derivs) {
  // Where the weight vanishes, the result is multiplied by that tiny number instead of divided by
  // it, which keeps it finite.
  double const w = weighted[0].weight, factor = std::abs(w) > gfx::zeroTol ? 1 / w : w;
  for (int k = 0; k <= order; ++k) {
    XYZ sum = weighted[k].sum;
    double binomial = 1;
    for (int i = 1; i <= k; ++i) {
      // Builds the binomial coefficients one from the other: for k = 3 they are 3, 3 and 1. The
      // lower derivatives are needed here, so k has to rise.
      binomial *= double(k - i + 1) / i;
      sum = sum - (binomial * weighted[i].weight) * derivs[k - i];
    }
    derivs[k] = factor * sum;
  }
}

void GNurbSpline::evalSpan(int span, double u, int order, XYZ* derivs) const {
  int const first = span - m_Degree;
  XYZ const origin(m_ctrlPoints[first].m_Point);
  gfx::InlineArr<Weighted, 8> weighted;
  weighted.resize(order + 1);
  findWeightedDerivs(m_Degree, &m_ctrlPoints[first], &m_Knots[first], origin, u, order, weighted.data());
  computeRationalCurveDerivatives(weighted.data(), order, derivs);
  // The origin is constant, so it belongs to the point alone and not to the derivatives.
  derivs[0] = derivs[0] + origin;
}

void GNurbSpline::eval(bool normalized, double t, bool fromBelow, double* pnt, double* deriv1, double* deriv2,
                       double* unitTan, double* deriv3) const {
  if (!hasFittingCounts()) return;
  double const scale = makeRaw(normalized, &t);
  XYZ derivs[4];
  // Only as many orders are worked out as the highest output asked for needs.
  evalSpan(findSpan(t, fromBelow), t, deriv3 ? 3 : deriv2 ? 2 : deriv1 || unitTan ? 1 : 0, derivs);
  gfx::putDerivs(derivs, scale, pnt, deriv1, deriv2, deriv3);
  if (!unitTan || !vecUnit((scale * derivs[1]).data(), unitTan)) return;
  // Here t is already raw. The second derivative is put into unitTan and then made a unit vector;
  // as no tangent is asked for, the call can't repeat itself. For (t * t, t * t * t) at 0 the
  // speed is zero, but the second derivative (2, 0) gives the direction (1, 0).
  eval(false, t, false, nullptr, nullptr, unitTan, nullptr, nullptr);  // at a cusp the second derivative tells
  if (vecUnit(unitTan, unitTan)) dbgWarn(5, sourceFile, "Singular point of spline: cannot evaluate unit tangent.");
}

void GNurbSpline::evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2,
                           double* unitTan) const {
  // Without a curve, eval writes nothing, so the zeros set here are then the result.
  for (double* const out : {pnt, deriv1, deriv2, unitTan})
    if (out) vecZero(out);
  eval(normalized, t, false, pnt, deriv1, deriv2, unitTan, nullptr);
}

Err GNurbSpline::evaluateThirdDerivative(bool normalized, double t, double* deriv3) const {
  if (deriv3) vecZero(deriv3);
  // Judged for the whole spline, not for t: one knot that isn't smooth enough refuses the third
  // derivative everywhere.
  if (!isC3Continuous()) return ErrNotAvailable;
  eval(normalized, t, false, nullptr, nullptr, nullptr, nullptr, deriv3);
  return ErrNone;
}

// The counts must fit and the degree must not exceed SplinePiece::maxDegree, which the callers
// test, since coeffs receives degree + 1 entries.
gfx::SplinePiece GNurbSpline::getPiece(int span) const {
  constexpr double infinity = std::numeric_limits<double>::infinity();
  WPoint const* const points = &m_ctrlPoints[span - m_Degree];
  gfx::SplinePiece piece;
  // The first and last pieces have no outer limit, because the curve goes on as the same
  // polynomial there.
  piece.from = span == m_Degree ? -infinity : m_Knots[span];
  piece.to = span == m_ctrlPoints.size() - 1 ? infinity : m_Knots[span + 1];
  piece.start = m_Knots[span];
  piece.origin = XYZ(points[0].m_Point);
  piece.degree = m_Degree;
  piece.isRational = false;
  for (int i = 0; i <= m_Degree; ++i) piece.isRational |= points[i].m_w != 1;
  findWeightedDerivs(m_Degree, points, &m_Knots[span - m_Degree], piece.origin, piece.start, m_Degree, piece.coeffs);
  double factor = 1;
  for (int k = 2; k <= m_Degree; ++k) {
    // Derivatives divided by k! are the coefficients of the powers of the distance from start; the
    // third one is divided by 6.
    factor /= k;
    piece.coeffs[k] = factor * piece.coeffs[k];
  }
  return piece;
}

void GNurbSpline::evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const {
  if (!hasFittingCounts() || m_Degree > gfx::SplinePiece::maxDegree)
    return GCurve::evaluateRow(start, step, count, pnts, derivs);
  gfx::evaluateSplineRow(start, step, count, pnts, derivs, [this](double t) { return getPiece(findSpan(t, false)); });
}

double GNurbSpline::lengthSlowlyComputed(double const* range, double tol) const {
  double ends[2];
  if (range) std::copy_n(range, 2, ends);
  else getGeomParamRange(ends);
  // The sum is finite only if both ends are, so one test covers an infinite range on either side.
  if (!hasFittingCounts() || m_Degree > gfx::SplinePiece::maxDegree || !std::isfinite(ends[0] + ends[1]))
    return GCurve::lengthSlowlyComputed(range, tol);
  return gfx::measureSpline(ends[0], ends[1], tol, [this](double t) { return getPiece(findSpan(t, false)); });
}

// With equal weights each derivative is a spline that lies among its control points, which are the slopes between those
// of the one before. With others it has no such bounds that are any use, so it is sampled; the margin is for what lies
// between the samples.
double GNurbSpline::getDerivBound(int order) const {
  if (!isBound() || order < 1) dbgCrash(sourceFile);
  if (!hasFittingCounts() || order < 1 || order >= m_ctrlPoints.size()) return 0;
  double bound = 0;
  auto const [lightest, heaviest] = std::minmax_element(m_ctrlPoints.begin(), m_ctrlPoints.end(),
                                                        [](WPoint const& a, WPoint const& b) { return a.m_w < b.m_w; });
  if (lightest->m_w != heaviest->m_w) {
    // The more the weights differ, the more suddenly the speed changes, and most so near the knots.
    int const numSteps = 8 + int(std::min(24.0, 2 * heaviest->m_w / lightest->m_w));
    constexpr double margin = 1.1;
    gfx::InlineArr<XYZ, 8> derivs;
    derivs.resize(order + 1);
    for (int span = m_Degree; span < m_ctrlPoints.size(); ++span) {
      double const from = m_Knots[span], length = m_Knots[span + 1] - from;
      for (int i = 0; i <= numSteps && length > 0; ++i) {
        // The cosine crowds the samples towards both knots: with 10 steps the first one after a
        // knot lies at about 0.024 of the span instead of 0.1. Naming the span samples both sides
        // of a knot where the derivative jumps.
        evalSpan(span, from + length * (1 - std::cos(i * gfx::halfTurn / numSteps)) / 2, order, derivs.data());
        bound = std::max(bound, margin * derivs[order].length());
      }
    }
    return bound;
  }
  thread_local Arr<XYZ> s_points;
  s_points.resize(std::max(s_points.size(), m_ctrlPoints.size()));
  XYZ* const points = s_points.data();
  int count = m_ctrlPoints.size();
  for (int i = 0; i < count; ++i) points[i] = XYZ(m_ctrlPoints[i].m_Point);
  for (int k = 1; k <= order; ++k) {
    --count;
    for (int i = 0; i < count; ++i) {
      // Points 0, 1, 3 on a line with degree 2 and the knots 0 0 0 1 1 1 give the slopes 2 and 4,
      // and then 2 for the second order. Rising i allows this to happen in place.
      double const length = m_Knots[i + m_Degree + 1] - m_Knots[i + k];
      points[i] = (length > gfx::zeroTol ? (m_Degree - k + 1) / length : 0) * (points[i + 1] - points[i]);
    }
  }
  for (int i = 0; i < count; ++i) bound = std::max(bound, points[i].length());
  return bound;
}

void GNurbSpline::addExtensionToBox(int end, double t, Outline* box) const {
  int const span = end == 0 ? m_Degree : m_ctrlPoints.size() - 1;
  double const knot = m_Knots[span + end];
  WPoint const* const points = &m_ctrlPoints[span - m_Degree];
  XYZ const origin(points[0].m_Point);
  Arr<Weighted> own;
  own.resize(m_Degree + 1);
  findWeightedDerivs(m_Degree, points, &m_Knots[span - m_Degree], origin, knot, m_Degree, own.data());
  // Derivatives at the start are differences between the control points there, and these add up to the points.
  double factor = 1;
  for (int k = 1; k <= m_Degree; ++k) {
    // The factor becomes (t - knot)^k * (m_Degree - k)! / m_Degree!, which turns the k-th
    // derivative into the k-th difference between the control points of the stretch from knot to
    // t.
    factor *= (t - knot) / (m_Degree - k + 1);
    own[k] = factor * own[k];
  }
  // Undoes the differences one order at a time. For degree 2, the entries a, b, c become a, a + b
  // and a + 2b + c.
  for (int k = m_Degree; k > 0; --k)
    for (int i = k; i <= m_Degree; ++i) own[i] = own[i] + own[i - 1];
  for (Weighted const& point : own)
    if (point.weight > 0) box->addPoint((origin + (1 / point.weight) * point.sum).data());
}

void GNurbSpline::dump(ADumpContext& out) const {
  GCurve::dump(out);
  if (out.getVerbosity() <= 0) return;
  out.printf("   Nurb Spline degree = %d.\n", m_Degree);
  out.printf(m_Closed ? "   Nurb Spline is closed.\n" : "   Nurb Spline is not closed.\n");
  out.printf(m_Rational ? "   Nurb Spline is rational.\n" : "   Nurb Spline is not rational.\n");
  out.printf("    Nurb Spline has %d control points.\n", m_ctrlPoints.size());
  for (WPoint const& point : m_ctrlPoints) {
    double const* p = point.m_Point;
    out.printf("  Weight = %.10lf\n", point.m_w);
    out.printf("  Point    = (%.10lf,%.10lf,%.10lf)\n", p[0], p[1], p[2]);
  }
  out.printf("    Nurb Spline has %d knots.\n", m_Knots.size());
  for (double const knot : m_Knots) out.printf("  = %.10lf\n", knot);
}
