/*
 * Implements a circle or arc in closed form around a centre, two axes and a radius. Evaluation,
 * ends, boxes and projection build a short-lived Ring from these fields, so a change to them takes
 * effect at once. The angular range lives in the base class, and sweep() counts an unbound arc as
 * a full turn. The formulas rely on perpendicular axes of length 1, which callers of setVecs must
 * keep up. The normal is x cross y, so flip and invert, which negate y, turn it over too.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Finite.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>

DEFINE_STORED_CLASS(GArc) {
  list.base<GCurve>();
  list.version(5);
  list.member("m_xVec", &GArc::m_xVec);
  list.member("m_yVec", &GArc::m_yVec);
  list.member("m_radius", &GArc::m_radius);
  list.member("m_center", &GArc::m_center);
  list.member("m_bFilled", &GArc::m_bFilled);
}

GArc::GArc(double const* center, double const* normal, double const* xDir, double radius, int tag)
  : GCurve(tag), m_xVec(xDir) {
  // The y axis gets length 1 when normal and xDir are perpendicular unit vectors, which the caller
  // must ensure. No bounds are set, so the result is a full circle.
  vecCross(normal, xDir, m_yVec.data());
  if (center) setCenter(center);
  setRadius(radius);
}

GArc::GArc(double const* center, double radius, double const vecs[2][3], double const* angRange, int tag)
  : GCurve(tag), m_xVec(vecs[0]), m_yVec(vecs[1]) {
  if (center) setCenter(center);
  setRadius(radius);
  if (!std::isfinite(angRange[0]) || !std::isfinite(angRange[1])) dbgWarn(8, "GNodes/GArc", "An arc ends nowhere.");

  using gfx::fullTurn;
  // The floor brings the start into 0 to a full turn, and the next line moves the upper half below
  // 0. The range 3π/2 to 2π has a sweep of π/2 and so becomes -π/2 to 0.
  double start = angRange[0] - std::floor(angRange[0] / fullTurn) * fullTurn;
  if (start > gfx::halfTurn) start -= fullTurn;
  double const sweep = angRange[1] - angRange[0];
  m_endParams[0] = start;
  // a reversed range is kept, and isn't valid
  m_endParams[1] = start + (std::abs(sweep) >= fullTurn ? fullTurn : sweep);
  // The flag is set directly because boundCurve would replace the end of a reversed range by its
  // start.
  setBoundedFlag(true);

  // These tests are written as negated comparisons so that a NaN in an axis gives a warning too.
  if (!(std::abs(m_xVec.dot(m_yVec)) < gfx::zeroTol)) dbgWarn(8, "GNodes/GArc", "Invalid input parameters for GArc");
  if (!(std::abs(m_xVec.dot(m_xVec) - 1) < gfx::zeroTol))
    dbgWarn(8, "GNodes/GArc", "Invalid input parameters for GArc");
  if (!(std::abs(m_yVec.dot(m_yVec) - 1) < gfx::zeroTol))
    dbgWarn(8, "GNodes/GArc", "Invalid input parameters for GArc");
}

GArc::GArc(XYZ const& center, double radius, XYZ const vecs[2], double const* angRange, int tag)
  : GArc(center.data(), radius, gfx::toArrays(vecs), angRange, tag) {}

GArc::GArc(GArc const& other)
  : GCurve(other), m_xVec(other.m_xVec), m_yVec(other.m_yVec), m_center(other.m_center), m_bFilled(other.m_bFilled) {
  setRadius(other.m_radius);  // one that was read may be negative
}

GArc& GArc::operator=(GArc const& other) {
  GCurve::operator=(other);
  setVecs(other.m_xVec.data(), other.m_yVec.data(), other.m_center.data());
  setRadius(other.m_radius);
  m_bFilled = other.m_bFilled;
  return *this;
}

void GArc::dump(ADumpContext& out) const {
  GCurve::dump(out);
  if (out.getVerbosity() <= 0) return;
  out.printf("  xVec=(%g, %g, %g)\n", m_xVec.x, m_xVec.y, m_xVec.z);
  out.printf("  yVec=(%g, %g, %g)\n", m_yVec.x, m_yVec.y, m_yVec.z);
  out.printf("  center=(%g, %g, %g)\n", m_center.x, m_center.y, m_center.z);
  out.printf("  radius=%g\n", m_radius);
}

void GArc::getCenter(double* center) const { getVecs(nullptr, nullptr, nullptr, center); }

void GArc::getVecs(double* x, double* y, double* normal, double* center) const {
  if (x) std::copy_n(m_xVec.data(), 3, x);
  if (y) std::copy_n(m_yVec.data(), 3, y);
  if (normal) vecCross(m_xVec.data(), m_yVec.data(), normal);
  if (center) std::copy_n(m_center.data(), 3, center);
}

void GArc::getPlaneNormal(double* normal) const { getVecs(nullptr, nullptr, normal, nullptr); }

double GArc::getOpeningAngle() const { return sweep(); }

void GArc::setRadius(double radius) {
  // A value less than zeroTol below 0 counts as rounding and becomes 0 without a warning.
  if (radius < -gfx::zeroTol) dbgWarn(8, "GNodes/GArc", "Negative radius for GArc.");
  m_radius = radius < 0 ? 0 : radius;
}

void GArc::setCenter(double const* center) {
  if (!gfx::isFinite(center)) dbgWarn(8, "GNodes/GArc", "The center of an arc is nowhere.");
  m_center = XYZ(center);
}

void GArc::setVecs(double const* x, double const* y, double const* center) {
  if (x) m_xVec = XYZ(x);
  if (y) m_yVec = XYZ(y);
  if (center) m_center = XYZ(center);
}

// The middle of the arc stays put: 0 to 1 with a delta of 0.2 becomes -0.1 to 1.1. A negative
// delta shortens the arc.
void GArc::changeAngle(double delta) {
  if (!isBound()) {
    dbgWarn(8, "GNodes/GArc", "Unbound unexpected.");
    return;
  }
  m_endParams[0] -= delta / 2;
  m_endParams[1] += delta / 2;
}

// With y negated, the point at angle t is found at -t. The start therefore changes sign, and the
// end is also moved on by a full turn so that the range covers the rest. The arc 0 to π/2 becomes
// 0 to 3π/2, which is the old end point seen with the new y.
void GArc::invert() {
  m_yVec = -m_yVec;
  if (!isBound()) return;
  m_endParams[0] = -m_endParams[0];
  m_endParams[1] = gfx::fullTurn - m_endParams[1];
}

void GArc::evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2, double* unitTan) const {
  // makeRaw turns t into an angle and returns the factor that the derivatives need for the
  // caller's kind of parameter.
  double const scale = makeRaw(normalized, &t);
  ring().evaluate(t, scale, pnt, deriv1, deriv2);
  // A ring with the bare axes has radius 1, so the tangent has length 1 even when the arc's radius
  // is 0.
  if (unitTan) gfx::Ring{{}, m_xVec, m_yVec}.evaluate(t, 1, nullptr, unitTan, nullptr);
}

Err GArc::evaluateThirdDerivative(bool normalized, double t, double* deriv3) const {
  if (!deriv3) return ErrNone;
  double const scale = makeRaw(normalized, &t);
  // The third derivative of a circle is minus the first. Since t is raw by now, the first is
  // fetched unscaled and the factor is applied three times below: a scale of 2 gives -8.
  evaluate(false, t, nullptr, deriv3, nullptr, nullptr);
  vecScale(-scale * scale * scale, deriv3, deriv3);
  return ErrNone;
}

void GArc::evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const {
  ring().evaluateRow(start, step, count, pnts, derivs);
}

double* GArc::getEnd(int endIdx, double* pnt) const {
  // Uses the raw end angle directly. On an unbound circle the ends are at 0 and a full turn, so
  // both give the same point.
  ring().evaluate(getEndParam(endIdx), 1, pnt, nullptr, nullptr);
  return pnt;
}

// The full circle is the unbound arc.
bool GArc::isValid() const {
  // A bound arc of a whole turn, which the angRange constructor can produce, is refused here. A
  // reversed range is left to the base class to refuse.
  return std::abs(m_xVec.dot(m_yVec)) <= gfx::zeroTol && m_radius >= -gfx::zeroTol &&
         !(isBound() && sweep() > gfx::fullTurn - gfx::zeroTol) && GCurve::isValid();
}

bool GArc::isParamCyclic(double* period) const {
  // The period holds for bounded arcs too, and the base class takes it as the natural range of an
  // unbound circle.
  if (period) *period = gfx::fullTurn;
  return true;
}

bool GArc::isDegenerate(double tol) const { return tol > sweep() * m_radius; }

bool GArc::computeSegmentBBox(double t0, double t1, double* min, double* max) const {
  ring().computeBox(t0, t1, min, max);
  // A filled arc also covers its centre, which the curve's own box can miss. With radius 1 and
  // angles -0.1 to 0.1, x runs from about 0.995 to 1, and from 0 once the centre is included.
  for (int i = 0; m_bFilled && i < 3; ++i) {
    min[i] = std::min(min[i], m_center[i]);
    max[i] = std::max(max[i], m_center[i]);
  }
  return true;
}

bool GArc::getBoundingBoxDirectly(Outline* box) const {
  if (!(m_radius <= 3.999999999)) return false;
  if (box) {
    // The cube encloses the whole circle in any plane, so bounds and axes needn't be looked at; a
    // short arc gets more room than it fills.
    double const reach = m_radius + gfx::zeroTol;
    XYZ const corner(reach, reach, reach);
    *box = Outline(m_center - corner, m_center + corner);
  }
  return true;
}

Err GArc::findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const {
  XYZ const normal = m_xVec.cross(m_yVec);
  auto const answer = [&](int dimension, XYZ const& point, XYZ const& x, XYZ const& y) {
    if (dim) *dim = dimension;
    if (origin) std::copy_n(point.data(), 3, origin);
    XYZ const axes[3] = {x, y, normal};
    for (int i = 0; dirs && i < 3; ++i) std::copy_n(axes[i].data(), 3, dirs[i]);
    return ErrNone;
  };
  double const eps = TessEpsCntrl().getVertexEps();
  // The tests run from the smallest shape up. A circle no larger than the tolerance is a point at
  // its centre, whatever its bounds.
  if (eps >= m_radius) return answer(0, m_center, m_xVec, m_yVec);
  if (!isBound()) return answer(2, m_center, m_xVec, m_yVec);
  XYZ ends[2];
  getEnds(ends);
  // An arc whose length is within the tolerance is a point too, but located at its start rather
  // than at the centre.
  if (eps >= m_radius * sweep()) return answer(0, ends[0], m_xVec, m_yVec);
  // The right side is the height of the arc above its chord. With radius 10 and a sweep of 0.2 it
  // is about 0.05, so a smaller tolerance makes the arc planar and a larger one lets it pass as
  // straight.
  if (eps <= (1 - std::cos(sweep() / 2)) * m_radius) return answer(2, m_center, m_xVec, m_yVec);

  // So flat that it counts as straight
  if (!dirs) return answer(1, ends[0], m_xVec, m_yVec);
  XYZ chord;
  // unit answers true when it fails. The outputs are still filled with the arc's own axes before
  // the error is returned.
  if ((ends[1] - ends[0]).unit(&chord)) {
    dbgWarn(5, "GNodes/GArc", "Inconsistency in GArc::findAffineSpan.");
    answer(1, ends[0], m_xVec, m_yVec);
    return ErrFailed;
  }
  if (!vecsAreOrthogonal(chord.data(), normal.data())) {  // very far from the origin
    // Takes out the part of the chord along the normal, so that it lies in the arc's plane again.
    if ((chord - chord.dot(normal) * normal).unit(&chord)) {
      dbgWarn(5, "GNodes/GArc", "Gross inaccuracy in GArc::findAffineSpan.");
      answer(1, ends[0], m_xVec, m_yVec);
      return ErrFailed;
    }
    dbgWarn(5, "GNodes/GArc", "Inaccuracy in GArc::findAffineSpan merits investigation.");
  }
  // Normal cross chord completes a right-handed frame whose third direction is still the arc's
  // normal.
  return answer(1, ends[0], chord, normal.cross(chord));
}

double GArc::getDerivBound(int order) const {
  if (order < 1) dbgCrash("GNodes/GArc");
  // By the raw angle, each derivative of a circle has the radius as its length, whatever the
  // order.
  return m_radius;
}

double GArc::approxLength(bool* exact, double const* range) const {
  if (exact) *exact = true;
  return exactLengthSlowlyComputed(range);
}

double GArc::lengthSlowlyComputed(double const* range, double) const {
  double const angle = range ? range[1] - range[0] : sweep();
  // The range is in raw angles. A reversed or nearly empty one has length 0, not a negative
  // length.
  return angle < gfx::zeroTol ? 0 : angle * m_radius;
}

void GArc::move(double const* vec) { m_center = m_center + XYZ(vec); }

// Reverses the direction but keeps the same points, unlike invert. An old angle t becomes a full
// turn minus t, so 1 becomes about 5.28, and the map tells the caller this.
void GArc::flip(TrfParam* map) {
  m_yVec = -m_yVec;
  if (isBound()) flipEndParams(gfx::fullTurn);
  if (map) map->setVectors(-1, gfx::fullTurn);
}

Err GArc::transform(Trf const& trf, TrfParam* map) {
  // The axes are transformed along with the curve, so a point keeps its angle and the map stays
  // the identity.
  if (map) map->setToIdentity();
  double scale;
  Err const err = gfx::transformRing("GNodes/GArc", "arc", trf, &m_center, &m_xVec, &m_yVec, &scale);
  if (!err) m_radius *= scale;
  return err;
}

GArc* GArc::offsetVirtual(double dist, double const* normal, Err* err) const {
  if (err) *err = ErrNone;
  auto const refuse = [err](char const* message) {
    dbgWarn(5, "GNodes/GArc", "%s", message);
    if (err) *err = ErrInvalidInput;
    return nullptr;
  };
  // This comes before the checks of the direction, so a tiny distance gives a plain copy whatever
  // the normal.
  if (std::abs(dist) < gfx::zeroTol) return new GArc(*this);
  if (!normal) normal = vecGetBasis(2);
  if (std::abs(normal[vecMaxCompIdx(normal)]) < gfx::zeroTol)
    return refuse("Invalid direction vector passed to GArc::offset");
  XYZ const ownNormal = m_xVec.cross(m_yVec);
  if (vecsAreOrthogonal(normal, ownNormal.data())) return refuse("Invalid direction vector for GArc::offset");
  // For radius 5 and distance 2, a normal on the arc's own side gives 7 and one on the opposite
  // side gives 3.
  double const radius = vecDot(normal, ownNormal.data()) > 0 ? m_radius + dist : m_radius - dist;
  // Checked before setRadius, which would turn a negative radius into 0 instead of reporting it.
  if (!(radius >= 0 && std::isfinite(radius))) return refuse("Invalid input to GArc::offset");
  GArc* const arc = new GArc(*this);
  arc->setRadius(radius);
  return arc;
}

Err GArc::projectPoint(double const* pnt, double* projPnt, double* param, bool normalized, double* dist, bool* within,
                       bool adjust) const {
  XYZ const from(pnt);  // projPnt may be the same array
  // The outputs get defined values before the first return. When projPnt is the input array it
  // keeps the point until the foot is known.
  if (projPnt && projPnt != pnt) vecZero(projPnt);
  if (param) *param = 0;
  if (dist) *dist = gfx::noValue;
  if (within) *within = false;
  if (normalized && !isBound()) {
    dbgWarn(5, "GNodes/GArc", "Bad args in GArc::projectPoint");
    return ErrInvalidInput;
  }
  double const x = (from - m_center).dot(m_xVec), y = (from - m_center).dot(m_yVec);
  // then every point is as near as any other
  bool const isOnAxis = std::abs(x) <= gfx::zeroTol && std::abs(y) <= gfx::zeroTol;
  double t = 0;
  // With adjust, the angle is taken within half a turn of the arc's middle. On an arc from 3 to 4,
  // atan2 may give -2.78, which becomes about 3.5. Otherwise it lies between 0 and a full turn.
  if (!isOnAxis)
    t = putInRange(std::atan2(y, x), adjust && isBound() ? (m_endParams[0] + m_endParams[1]) / 2 : gfx::halfTurn,
                   gfx::fullTurn);
  XYZ foot;
  // The foot lies on the full circle and isn't moved to the nearer end of an arc; within tells
  // whether the arc reaches it.
  ring().evaluate(t, 1, foot.data(), nullptr, nullptr);
  if (projPnt) std::copy_n(foot.data(), 3, projPnt);
  if (dist) *dist = (from - foot).length();
  if (within) *within = !isBound() || angleBetween(m_endParams[0], m_endParams[1], t, gfx::zeroTol);
  // Point, distance and within are already set here; param stays 0, as an empty range can't be
  // normalized.
  if (normalized && m_endParams[1] - m_endParams[0] < gfx::zeroTol) return ErrEmptyRange;
  if (param) *param = normalized ? normalizeParam(t) : t;
  // On the axis the outputs describe the point at angle 0, and the error tells the caller that
  // this choice is arbitrary.
  return isOnAxis ? ErrDegenerate : ErrNone;
}

Err GArc::findNextParamGivenDist(double start, double dist, bool forward, bool stayWithin, double* result,
                                 bool beyondDiameter, bool use3d, double) const {
  if (result) *result = 0;
  if (!(dist > gfx::zeroTol) || (stayWithin && !isBound()) || !result) {
    dbgWarn(5, "GNodes/GArc", "Invalid input for GArc::findNextParamGivenDist.");
    return ErrInvalidInput;
  }
  if (!(m_radius > gfx::zeroTol)) {
    dbgWarn(5, "GNodes/GArc", "findNextParamGivenDist called for a degenerate arc.");
    return ErrInvalidInput;
  }
  double step = dist / m_radius;
  // With use3d, dist is a chord instead of a length along the arc. A chord is 2r·sin(step/2), so
  // radius 1 and chord 1 give a step of π/3.
  if (use3d) {
    double const share = dist / (2 * m_radius);  // of the diameter
    bool const isBeyond = dist > 2 * m_radius + gfx::zeroTol;
    if (isBeyond && (stayWithin || !beyondDiameter)) return ErrFailed;
    // No chord is longer than the diameter, so beyond it half a turn is counted per diameter,
    // which meets the other formula at half a turn. The min keeps rounding from taking asin above
    // 1.
    step = isBeyond ? gfx::halfTurn * share : 2 * std::asin(std::min(share, 1.0));
  }
  double const t = forward ? start + step : start - step;
  // The angle is compared as it stands, without wrapping. Outside the arc the result stays 0.
  if (stayWithin && !isParamWithin(t)) return ErrOutOfBounds;
  *result = t;
  return ErrNone;
}

Err GArc::findEqualDistMaxDispersedParams(double start, double end, double maxDist, Arr<double>* params,
                                          bool use3d) const {
  double const length = (end - start) * m_radius;
  if (!(length >= gfx::zeroTol) || !params || !(maxDist >= gfx::zeroTol)) return ErrFailed;
  // Points on the circle are hardly ever that far apart, so this succeeds without adding a
  // parameter.
  if (use3d && maxDist > 2 * m_radius - gfx::zeroTol) return ErrNone;
  // Turns the largest chord into the arc length it spans, because the division below measures
  // along the arc.
  if (use3d) maxDist = 2 * m_radius * std::asin(maxDist / (2 * m_radius));
  return appendEqualDivision(start, end, length, maxDist, params);
}

Err GArc::findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                       double const* range, bool, bool) const {
  // A circle lies in one plane throughout, so a single segment with that normal is enough.
  return partitionIntoOne("GNodes/GArc", eps, segments, range, m_xVec.cross(m_yVec).data());
}
