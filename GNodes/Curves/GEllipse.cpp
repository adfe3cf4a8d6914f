/*
 * Evaluates, measures, moves and offsets an ellipse kept as a centre, two perpendicular unit
 * directions and two half axis lengths. The constructors run setData() and then finish(), which
 * replaces bad axes and sets the bounds. For points, derivatives and boxes, ring() multiplies
 * directions by lengths and hands the work to gfx::Ring, after makeRaw() where a parameter may be
 * normalised. Methods that change the shape must keep the directions at length 1 and put scaling
 * into the lengths. The inherited end parameters decide which part of the ellipse exists, and
 * sweep() counts a full turn without them.
 */
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/CurveParam.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Integrate.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>

// Lists the members this class declares itself; the bounds are inherited and so don't appear here.
DEFINE_STORED_CLASS(GEllipse) {
  list.base<GCurve>();
  list.version(1);
  list.member("m_center", &GEllipse::m_center);
  list.member("m_xVec", &GEllipse::m_xVec);
  list.member("m_yVec", &GEllipse::m_yVec);
  list.member("m_xLen", &GEllipse::m_xLen);
  list.member("m_yLen", &GEllipse::m_yLen);
}

GEllipse::GEllipse(double const* center, double const* xVecLen, double const* yVecLen, double t0, double t1) {
  // setData() runs first as an argument, and finish() deals with its error, because a constructor
  // can't return one.
  finish(setData(center, xVecLen, yVecLen), center, t0, t1);
}

GEllipse::GEllipse(double const* center, double xLen, double yLen, double const* xDir, double const* yDir, double t0,
                   double t1) {
  finish(setData(xLen, yLen, center, xDir, yDir), center, t0, t1);
}

// Leaves a usable curve whatever the arguments were. The fallback axes are the first two basis
// vectors with length 1, around the given centre.
void GEllipse::finish(Err axes, double const* center, double t0, double t1) {
  if (axes) {
    dbgWarn(8, "GNodes/GEllipse", "Invalid input for GEllipse constructor!");
    setData(center, vecGetBasis(0), vecGetBasis(1));
  }
  // Equal ends pass; only a descending range is replaced by a full turn.
  if (t0 > t1) {
    dbgWarn(8, "GNodes/GEllipse", "Invalid input parameters for GEllipse.");
    t0 = 0;
    t1 = gfx::fullTurn;
  }
  boundCurve(t0, t1);
}

// Splits each vector into direction and length: (0, 3, 0) is stored as (0, 1, 0) and 3. Results go
// into locals until all tests have passed, which is what keeps the ellipse unchanged on an error.
Err GEllipse::setData(double const* center, double const* xVecLen, double const* yVecLen) {
  // The negations turn the pointers into booleans, so this is true if exactly one of them is null.
  if (!xVecLen != !yVecLen) {
    dbgWarn(5, "GNodes/GEllipse", "xVecLen and yVecLen must be both null or both non-null in GEllipse::setData.");
    return ErrInvalidInput;
  }
  if (xVecLen) {
    XYZ x, y;
    double xLen, yLen;
    if (vecUnit(xVecLen, x.data(), &xLen) || vecUnit(yVecLen, y.data(), &yLen)) {
      dbgWarn(5, "GNodes/GEllipse", "Invalid input for GEllipse::setData.");
      return ErrInvalidInput;
    }
    if (!vecsAreOrthogonal(x.data(), y.data())) {
      dbgWarn(5, "GNodes/GEllipse", "Non-orthogonal input vectors for GEllipse::setData.");
      return ErrInvalidInput;
    }
    m_xVec = x;
    m_yVec = y;
    m_xLen = xLen;
    m_yLen = yLen;
  }
  if (center) m_center = XYZ(center);
  return ErrNone;
}

// Unlike the other overload, this one requires both lengths on each call, even when the directions
// stay as they are.
Err GEllipse::setData(double xLen, double yLen, double const* center, double const* xDir, double const* yDir) {
  if (!xDir != !yDir) {
    dbgWarn(5, "GNodes/GEllipse", "xDir and yDir must be both null or both non-null in GEllipse::setData.");
    return ErrInvalidInput;
  }
  if (!(xLen > gfx::zeroTol && yLen > gfx::zeroTol)) {
    dbgWarn(5, "GNodes/GEllipse", "Invalid axis length for GEllipse::setData.");
    return ErrInvalidInput;
  }
  if (xDir) {
    // The directions are stored without normalising, so they must have length 1 already.
    if (!almostEqual(vecLength(xDir), 1) || !almostEqual(vecLength(yDir), 1) || !vecsAreOrthogonal(xDir, yDir)) {
      dbgWarn(5, "GNodes/GEllipse", "Invalid axis vectors for GEllipse::setData.");
      return ErrInvalidInput;
    }
    m_xVec = XYZ(xDir);
    m_yVec = XYZ(yDir);
  }
  m_xLen = xLen;
  m_yLen = yLen;
  if (center) m_center = XYZ(center);
  return ErrNone;
}

void GEllipse::getVecs(double* x, double* y, double* center) const {
  if (x) std::copy_n(m_xVec.data(), 3, x);
  if (y) std::copy_n(m_yVec.data(), 3, y);
  if (center) std::copy_n(m_center.data(), 3, center);
}

void GEllipse::getRadii(double* xLen, double* yLen) const {
  if (xLen) *xLen = m_xLen;
  if (yLen) *yLen = m_yLen;
}

// The result has length 1 because the directions are perpendicular unit vectors. It turns around
// with flip(), which negates y.
void GEllipse::getNorm(double* normal) const { vecCross(m_xVec.data(), m_yVec.data(), normal); }

void GEllipse::dump(ADumpContext& out) const {
  GCurve::dump(out);
  if (out.getVerbosity() <= 0) return;
  out.printf("  center=(%g, %g, %g)\n", m_center.x, m_center.y, m_center.z);
  out.printf("  xVec=(%g, %g, %g)\n", m_xVec.x, m_xVec.y, m_xVec.z);
  out.printf("  yVec=(%g, %g, %g)\n", m_yVec.x, m_yVec.y, m_yVec.z);
  out.printf("  xLen=%g\n", m_xLen);
  out.printf("  yLen=%g\n", m_yLen);
}

// makeRaw() changes t in place and returns the factor that the derivatives need by the chain rule
// when the parameter is normalised.
void GEllipse::evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2, double* unitTan) const {
  double const scale = makeRaw(normalized, &t);
  ring().evaluate(t, scale, pnt, deriv1, deriv2);
  if (!unitTan) return;
  // Evaluated again with factor 1, as the tangent's direction doesn't depend on the parameter's
  // scale and deriv1 may be null.
  ring().evaluate(t, 1, nullptr, unitTan, nullptr);
  if (!vecUnit(unitTan, unitTan)) return;
  dbgWarn(5, "GNodes/GEllipse", "Singular ellipse");
  // The raw derivative vanishes at the tips of a flat ellipse, for instance at t = 0 when yLen is
  // 0. There x is the direction of the line.
  std::copy_n(m_xVec.data(), 3, unitTan);
}

// Differentiating sine and cosine twice more only changes the sign, so this is the negated first
// derivative. The parameter's factor enters three times: a factor of 2 gives -8.
Err GEllipse::evaluateThirdDerivative(bool normalized, double t, double* deriv3) const {
  if (!deriv3) return ErrNone;
  double const scale = makeRaw(normalized, &t);
  evaluate(false, t, nullptr, deriv3, nullptr, nullptr);
  vecScale(-scale * scale * scale, deriv3, deriv3);
  return ErrNone;
}

void GEllipse::evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const {
  ring().evaluateRow(start, step, count, pnts, derivs);
}

// The full ellipse is the unbound one.
bool GEllipse::isValid() const {
  // Half axes of length 0 are allowed, so a flat ellipse or a point can be valid. A bounded one
  // must stay short of a full turn by more than zeroTol.
  return almostEqual(m_xVec.length(), 1) && almostEqual(m_yVec.length(), 1) &&
         std::abs(m_xVec.dot(m_yVec)) <= gfx::zeroTol && m_xLen >= -gfx::zeroTol && m_yLen >= -gfx::zeroTol &&
         !(isBound() && sweep() > gfx::fullTurn - gfx::zeroTol) && GCurve::isValid();
}

// True for a bounded piece too, since the formula repeats whatever the bounds are.
bool GEllipse::isParamCyclic(double* period) const {
  if (period) *period = gfx::fullTurn;
  return true;
}

bool GEllipse::isDegenerate(double tol) const {
  // Only the width of the range matters to approxLength(), so it may start at 0 whatever the real
  // bounds are.
  double const range[2] = {0, sweep()};
  return tol > approxLength(nullptr, range);
}

// The box is first set to min 1 and max 0, an inverted one, so a caller who ignores the false
// result doesn't take it for a real box.
bool GEllipse::computeSegmentBBox(double t0, double t1, double* min, double* max) const {
  if (min) std::fill_n(min, 3, 1.0);
  if (max) std::fill_n(max, 3, 0.0);
  if (!min || !max || !(t1 + gfx::zeroTol >= t0)) {
    dbgWarn(5, "GNodes/GEllipse", "Invalid input for GEllipse::computeSegmentBBox.");
    return false;
  }
  ring().computeBox(t0, t1, min, max);
  return true;
}

// Finds the smallest space that holds the curve within the vertex tolerance: a point, a line or
// the plane. The cases go from the smallest size up, and each relies on the earlier ones having
// failed.
Err GEllipse::findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const {
  double const eps = TessEpsCntrl().getVertexEps();
  bool const xIsSmall = eps >= m_xLen, yIsSmall = eps >= m_yLen;
  XYZ point = m_center, axes[3];
  int dimension = 2;
  if (xIsSmall && yIsSmall) {
    dimension = 0;
  } else if (eps >= approxLength(nullptr, nullptr)) {
    dimension = 0;
    // A short piece of a large ellipse is far from the centre, so its start becomes the origin.
    if (isBound()) getEnd(0, point.data());
  } else if (xIsSmall || yIsSmall) {
    // Just one half axis is small here, so the curve is a line through the centre along the other
    // one.
    dimension = 1;
    axes[0] = xIsSmall ? m_yVec : m_xVec;
  } else {
    axes[0] = m_xVec;
    axes[1] = m_yVec;
    XYZ ends[2], chord;
    // Without bounds the chord stays zero, which skips the test for straightness and leaves
    // dimension 2.
    if (isBound()) {
      getEnds(ends);
      chord = ends[1] - ends[0];
    }
    if (chord.length() > eps) {
      XYZ middle;  // no point is farther from the chord
      // Halfway between the end angles the tangent is parallel to the chord. On a circle of radius
      // 10 from -0.1 to 0.1 this point is about 0.05 off the chord, so the piece counts as a line
      // if the tolerance is larger than that.
      evaluate(true, 0.5, middle.data(), nullptr, nullptr, nullptr);
      if (linePntDist(ends[0].data(), chord.data(), middle.data()) < eps) {
        dimension = 1;
        // The centre isn't on this line, so the origin has to move to the curve.
        point = ends[0];
        chord.unit(&axes[0]);
      }
    }
  }
  if (dim) *dim = dimension;
  if (origin) std::copy_n(point.data(), 3, origin);
  if (!dirs) return ErrNone;
  for (int i = 0; i < 3; ++i) std::copy_n(axes[i].data(), 3, dirs[i]);
  // Supplies the directions that the cases above left at zero. dim and origin have been written
  // even if this fails.
  return completeBasis(dimension, dirs) ? ErrFailed : ErrNone;
}

// One bound fits each order from 1 up, as every raw derivative is again the two half axes weighted
// with a sine and a cosine.
double GEllipse::getDerivBound(int order) const {
  if (order < 1) dbgCrash("GNodes/GEllipse");
  return std::max(m_xLen, m_yLen);
}

// Exact for a flat ellipse, 27 % too long for a circle.
double GEllipse::approxLength(bool* exact, double const* range) const {
  if (exact) *exact = false;
  double const angle = range ? range[1] - range[0] : sweep();
  // A full turn gives 4 * (xLen + yLen). With half axes 3 and 0 that is 12, the way along the line
  // and back; a unit circle gives 8 instead of 6.28.
  return angle < gfx::zeroTol ? 0 : (m_xLen + m_yLen) * 2 * angle / gfx::halfTurn;
}

// What GCurve computes too, but without the detour over points and vectors.
double GEllipse::lengthSlowlyComputed(double const* range, double tol) const {
  double ends[2], length;
  if (range) std::copy_n(range, 2, ends);
  else getGeomParamRange(ends);
  // A reversed range has length 0, as has one narrower than zeroTol or with an end that isn't a
  // number.
  if (!(ends[1] - ends[0] >= gfx::zeroTol)) return 0;
  double const x2 = m_xLen * m_xLen, y2 = m_yLen * m_yLen;
  // The squared speed is x2 sin² t + y2 cos² t, rearranged so that one cosine is enough.
  auto const speed = [=](double t) {
    double const cosine = std::cos(t);
    return std::sqrt(x2 + (y2 - x2) * cosine * cosine);
  };
  if (integrate(speed, ends[0], ends[1], tol, &length))
    dbgWarn(8, "GNodes/GCurve", "GCurve::lengthSlowlyComputed encountered a problem");
  return length;
}

void GEllipse::move(double const* vec) { m_center = m_center + XYZ(vec); }

// Negating y makes the point at t reappear at a full turn minus t. The bounds must be mirrored by
// the same rule, or they would cut out another part: 1 to 2 becomes about 4.28 to 5.28.
void GEllipse::flip(TrfParam* map) {
  m_yVec = -m_yVec;
  if (isBound()) flipEndParams(gfx::fullTurn);
  if (map) map->setVectors(-1, gfx::fullTurn);
}

Err GEllipse::transform(Trf const& trf, TrfParam* map) {
  // Parameters keep their meaning, because the change goes into the centre, the directions and the
  // lengths.
  if (map) map->setToIdentity();
  double scale;
  Err const err = gfx::transformRing("GNodes/GEllipse", "ellipse", trf, &m_center, &m_xVec, &m_yVec, &scale);
  if (!err) {
    // One factor serves both half axes, which is why the transform must scale equally in all
    // directions. The lengths are left alone on an error.
    m_xLen *= scale;
    m_yLen *= scale;
  }
  return err;
}

Err GEllipse::findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                           double const* range, bool, bool) const {
  return partitionIntoOne("GNodes/GEllipse", eps, segments, range, m_xVec.cross(m_yVec).data());
}

Err GEllipse::findSingularitiesAndSelfIntersections(bool* singular, bool* selfIntersecting, Arr<double>* params) const {
  if (Err const err = GCurve::findSingularitiesAndSelfIntersections(singular, selfIntersecting, params)) return err;
  // Replaces the base class's answer on self-intersection; its singularities and params are kept.
  double const eps = TessEpsCntrl().getVertexEps();
  if (selfIntersecting) *selfIntersecting = m_xLen < eps || m_yLen < eps;  // a flat one runs back over itself
  return ErrNone;
}

// The radius of curvature is the speed cubed over xLen * yLen, and is least at the two ends of the
// longer axis. Half axes 4 and 2 give 2 * 2 / 4 = 1 there and 8 at the ends of the shorter one. It
// reads the end parameters directly, so the ellipse must be bounded.
double GEllipse::leastRadiusOfCurvature() const {
  double const longer = std::max(m_xLen, m_yLen), shorter = std::min(m_xLen, m_yLen);
  double const sharpest = m_xLen >= m_yLen ? 0 : gfx::quarterTurn;  // and half a turn on
  for (double t : {sharpest, sharpest + gfx::halfTurn})
    if (angleBetween(m_endParams[0], m_endParams[1], t, gfx::zeroTol)) return shorter * shorter / longer;
  // With neither of those points in the range, the radius has no minimum inside it, so the least
  // value is at one of the two ends.
  double least = gfx::noValue;
  for (double t : m_endParams) {
    double const speed = std::hypot(m_xLen * std::sin(t), m_yLen * std::cos(t));
    if (speed * speed > gfx::zeroTol) least = std::min(least, speed * speed * speed / (m_xLen * m_yLen));
  }
  return least;
}

// Brings the distance to the ellipse's own normal, refuses what would collapse, and leaves the
// construction to GCurve. The caller receives a new object, or null with the reason in err.
GCurve* GEllipse::offsetVirtual(double dist, double const* normal, Err* err) const {
  if (err) *err = ErrNone;
  auto const refuse = [err](Err code, char const* message) {
    if (message) dbgWarn(5, "GNodes/GEllipse", "%s", message);
    if (err) *err = code;
    return nullptr;
  };
  // Tested before the bounds, so a full ellipse can be copied with distance 0 although it can't be
  // offset.
  if (std::abs(dist) < gfx::zeroTol) return new GEllipse(*this);
  if (!isBound()) return refuse(ErrInvalidInput, "Invalid input for GEllipse::offset.");
  if (!normal) normal = vecGetBasis(2);
  // If even the largest component is near zero, the vector has no direction.
  if (std::abs(normal[vecMaxCompIdx(normal)]) < gfx::zeroTol)
    return refuse(ErrInvalidInput, "Invalid direction vector passed to GEllipse::offset");
  XYZ const ownNormal = m_xVec.cross(m_yVec);
  if (vecsAreOrthogonal(normal, ownNormal.data()))
    return refuse(ErrInvalidInput, "Invalid direction vector for GEllipse::offset");
  // A normal on the other side of the plane swaps inwards and outwards, so the sign changes and
  // ownNormal can be passed on below.
  double const outwards = vecDot(normal, ownNormal.data()) > 0 ? dist : -dist;
  if (outwards < 0 && m_xLen <= gfx::zeroTol && m_yLen <= gfx::zeroTol) return refuse(ErrFailed, "Degenerate ellipse.");
  // Going inwards is limited by the sharpest bend. With half axes 4 and 2 and an end of the longer
  // one within the bounds, 0.9 is accepted and 1.2 refused. This case sets only the error code and
  // logs nothing.
  if (-outwards > leastRadiusOfCurvature() - gfx::zeroTol) return refuse(ErrDegenerate, nullptr);
  return GCurve::offsetVirtual(outwards, ownNormal.data(), err);
}
