/*
 * Evaluates, measures and changes a helix through closed formulas. Positions and derivatives are
 * made in two parts: ring() supplies the circle, and the rise along m_zVec is added to it. Since
 * the speed is the same at every parameter, length, angle with the axis and torsion need no
 * integration. The sign of m_pitchOver2PI carries the handedness, so measurements of size take its
 * absolute value, and flip and transform have to keep the three directions right-handed. End
 * parameters are angles, so changing the radius or pitch leaves them alone but changes the length.
 */
#include "GNodes/Curves/GCylindricalHelix.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/AffineSpan.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/objects/MemberList.h"
#include <cmath>

static constexpr char sourceFile[] = "GNodes/GCylindricalHelix";

// The pitch is stored as the rise per radian; the rise per turn is derived from it by getPitch.
DEFINE_STORED_CLASS(GCylindricalHelix) {
  list.base<GCurve>();
  list.version(0);
  list.member("m_radius", &GCylindricalHelix::m_radius);
  list.member("m_pitchOver2PI", &GCylindricalHelix::m_pitchOver2PI);
  list.member("m_basePnt", &GCylindricalHelix::m_basePnt);
  list.member("m_xVec", &GCylindricalHelix::m_xVec);
  list.member("m_yVec", &GCylindricalHelix::m_yVec);
  list.member("m_zVec", &GCylindricalHelix::m_zVec);
}

// Bad bounds or bad geometry only raise a warning, and the object exists all the same, so validity
// has to be asked for afterwards. Null bounds leave the helix endless.
GCylindricalHelix::GCylindricalHelix(XYZ const& basePnt, double radius, double pitchOver2PI, XYZ const& xVec,
                                     XYZ const& yVec, XYZ const& zVec, double const* paramBounds, int tag)
  : GCurve(tag), m_radius(radius), m_pitchOver2PI(pitchOver2PI), m_basePnt(basePnt), m_xVec(xVec), m_yVec(yVec),
    m_zVec(zVec) {
  if (paramBounds && !(paramBounds[1] - paramBounds[0] > gfx::zeroTol))
    dbgWarn(8, sourceFile, "Invalid paramBounds in GCylindricalHelix constructor. The helix is kept unbounded.");
  else if (paramBounds) boundCurve(paramBounds);
  if (!parametersAreValid()) dbgWarn(8, sourceFile, "Invalid curve created in GCylindricalHelix constructor");
}

// A left-handed helix has a negative pitch, hence the absolute value. A pitch of zero would be a
// circle and is refused, and so is a left-handed frame, which would reverse the meaning of the
// sign.
bool GCylindricalHelix::parametersAreValid() const {
  Frame const frame(m_basePnt, m_xVec, m_yVec, m_zVec);
  return m_radius >= gfx::zeroTol && std::abs(m_pitchOver2PI) >= gfx::zeroTol && frame.isOrthonormal() &&
         frame.isRightHanded();
}

bool GCylindricalHelix::isValid() const { return parametersAreValid() && GCurve::isValid(); }

void GCylindricalHelix::dump(ADumpContext& out) const {
  GCurve::dump(out);
  // At verbosity 0 or less only the part of the base class is printed.
  if (out.getVerbosity() <= 0) return;
  out.printf("  basePnt=(%g, %g, %g)\n", m_basePnt.x, m_basePnt.y, m_basePnt.z);
  out.printf("  xVec=(%g, %g, %g)\n", m_xVec.x, m_xVec.y, m_xVec.z);
  out.printf("  yVec=(%g, %g, %g)\n", m_yVec.x, m_yVec.y, m_yVec.z);
  out.printf("  zVec=(%g, %g, %g)\n", m_zVec.x, m_zVec.y, m_zVec.z);
  out.printf("  radius=%g\n", m_radius);
  out.printf("  pitch=%g\n", getPitch());
}

void GCylindricalHelix::getVecs(XYZ* x, XYZ* y, XYZ* z, XYZ* basePnt) const {
  if (x) *x = m_xVec;
  if (y) *y = m_yVec;
  if (z) *z = m_zVec;
  if (basePnt) *basePnt = m_basePnt;
}

// A pitch within the tolerance of zero also answers false, so false alone doesn't prove a
// left-handed helix.
bool GCylindricalHelix::isRightHanded() const { return m_pitchOver2PI > gfx::zeroTol; }

// Height, radius, pitch

Err GCylindricalHelix::computeHeight(double* height) const {
  if (!height) {
    dbgWarn(8, sourceFile, "Invalid pHeight pointer in GCylindricalHelix::computeHeight()");
    return ErrInvalidInput;
  }
  // The height needs end parameters: with -0.5 per radian and an angle from 0 to 4 pi it is 2 pi,
  // positive for either hand.
  if (!isBound()) {
    dbgWarn(8, sourceFile, "Unbounded curve in GCylindricalHelix::computeHeight()");
    *height = gfx::noValue;
    return ErrNotAvailable;
  }
  *height = std::abs(m_pitchOver2PI) * (m_endParams[1] - m_endParams[0]);
  return ErrNone;
}

// The start stays where it is and the end moves; an endless helix becomes bound, starting at angle
// 0.
Err GCylindricalHelix::setHeight(double height) {
  if (!(height > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Invalid height in GCylindricalHelix::setHeight()");
    return ErrInvalidInput;
  }
  if (!(std::abs(m_pitchOver2PI) > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Invalid pitch in GCylindricalHelix::setHeight()");
    return ErrFailed;
  }
  // A height of 3 at 0.5 per radian takes an angle of 6, so a helix that starts at 1 then ends at
  // 7.
  double const angle = height / std::abs(m_pitchOver2PI);
  if (isBound()) setEndParam(m_endParams[0] + angle, 1);
  else boundCurve(0, angle);
  return ErrNone;
}

Err GCylindricalHelix::setRadius(double radius) {
  if (!(radius > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Error - Invalid radius in GCylindricalHelix::setRadius()");
    return ErrInvalidInput;
  }
  m_radius = radius;
  return ErrNone;
}

// The end angles stay, so the height of a bound helix changes with the pitch, and a change of sign
// changes its hand.
Err GCylindricalHelix::setPitchOver2PI(double pitchOver2PI) {
  if (!(std::abs(pitchOver2PI) > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Error - Invalid pitch in GCylindricalHelix::setPitch()");
    return ErrInvalidInput;
  }
  m_pitchOver2PI = pitchOver2PI;
  return ErrNone;
}

double GCylindricalHelix::getAngleWithAxis() const {
  if (!(m_radius > gfx::zeroTol && std::abs(m_pitchOver2PI) > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Invalid radius or pitch in GCylindricalHelix::getAngleWithAxis()");
    return 1;
  }
  // The cosine is the rise over the speed, with its sign: radius 1 and rise 1 give 45 degrees,
  // rise -1 gives 135.
  return gfx::guardedAcos(m_pitchOver2PI / speed());
}

Err GCylindricalHelix::setAngleWithAxis(double angle) {
  // At 0 and pi the pitch would be infinite, and at a quarter turn it would be zero. Angles beyond
  // a quarter turn have a negative tangent and make the helix left-handed: radius 1 and 135
  // degrees give -1.
  if (!(angle > gfx::zeroTol && angle < gfx::halfTurn - gfx::zeroTol &&
        std::abs(angle - gfx::quarterTurn) > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Invalid angle in GCylindricalHelix::setAngleWithAxis()");
    return ErrInvalidInput;
  }
  double const pitchOver2PI = m_radius / std::tan(angle);
  if (!(std::abs(pitchOver2PI) > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Invalid computed pitch in GCylindricalHelix::setAngleWithAxis()");
    return ErrFailed;
  }
  m_pitchOver2PI = pitchOver2PI;
  return ErrNone;
}

// Points and derivatives: a ring that is drawn out along the axis

double GCylindricalHelix::makeRawIfBound(bool normalized, double* t, char const* caller) const {
  // Turns t into a raw parameter in place and answers the factor by which a derivative must be
  // multiplied for the chain rule. An unbound helix keeps t and the factor 1, even if normalized
  // was asked for.
  if (isBound()) return makeRaw(normalized, t);
  if (normalized) dbgWarn(8, sourceFile, "normalized is true for an unbounded curve in GCylindricalHelix::%s", caller);
  return 1;
}

void GCylindricalHelix::evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2,
                                 double* unitTan) const {
  double const scale = makeRawIfBound(normalized, &t, "evaluate");
  // The second derivative is complete after this, because the rise is linear in t and adds nothing
  // to it.
  ring().evaluate(t, scale, pnt, deriv1, deriv2);
  if (pnt) vecLinCom(pnt, m_pitchOver2PI * t, m_zVec.data(), pnt);
  if (deriv1) vecLinCom(deriv1, m_pitchOver2PI * scale, m_zVec.data(), deriv1);
  if (!unitTan) return;
  // Worked out anew with factor 1, since deriv1 may be null and the length is divided out anyway.
  ring().evaluate(t, 1, nullptr, unitTan, nullptr);
  vecLinCom(unitTan, m_pitchOver2PI, m_zVec.data(), unitTan);
  vecUnit(unitTan, unitTan);
}

Err GCylindricalHelix::evaluateThirdDerivative(bool normalized, double t, double* deriv3) const {
  if (!deriv3) {
    dbgWarn(8, sourceFile, "NULL deriv3 pointer in GCylindricalHelix::evaluateThirdDerivative().");
    return ErrInvalidInput;
  }
  double const scale = makeRawIfBound(normalized, &t, "evaluateThirdDerivative");
  // The third derivative of a circle is its first with the sign reversed, and the rise has dropped
  // out. The chain rule brings in the factor three times.
  ring().evaluate(t, 1, nullptr, deriv3, nullptr);
  vecScale(-scale * scale * scale, deriv3, deriv3);
  return ErrNone;
}

void GCylindricalHelix::evaluateRow(double start, double step, int count, double (*pnts)[3],
                                    double (*derivs)[3]) const {
  ring().evaluateRow(start, step, count, pnts, derivs);
  // The row runs in raw parameters, so every derivative gets the same rise. The points take theirs
  // from start + i * step, which keeps rounding errors from adding up along the row.
  XYZ const rise = m_pitchOver2PI * m_zVec;
  for (int i = 0; pnts && i < count; ++i) vecLinCom(pnts[i], start + i * step, rise.data(), pnts[i]);
  for (int i = 0; derivs && i < count; ++i) vecAdd(derivs[i], rise.data(), derivs[i]);
}

double GCylindricalHelix::getDerivBound(int order) const {
  // From the second order on only the circle is left, and each further derivative of it has length
  // radius. These are exact values, per unit of the raw parameter.
  if (order >= 1) return order == 1 ? speed() : m_radius;
  dbgWarn(8, sourceFile, "Invalid deriv order in GCylindricalHelix::getDerivBound.");
  return 0;
}

double GCylindricalHelix::torsion(double, ParamSide, bool) const {
  if (m_radius > gfx::zeroTol && std::abs(m_pitchOver2PI) > gfx::zeroTol)
    return m_pitchOver2PI / (m_pitchOver2PI * m_pitchOver2PI + m_radius * m_radius);
  dbgWarn(8, sourceFile, "Zero radius and pitch in GCylindricalHelix::torsion.");
  return 0;
}

bool GCylindricalHelix::isParamCyclic(double* period) const {
  // A full turn ends higher up than it began, so no period exists, and closure tests on a bound
  // helix rest on the distance of its ends.
  if (period) *period = 0;
  return false;
}

double GCylindricalHelix::approxLength(bool* exact, double const* range) const {
  if (exact) *exact = true;
  return exactLengthSlowlyComputed(range);
}

double GCylindricalHelix::lengthSlowlyComputed(double const* range, double) const {
  if (!range && !isBound()) {
    dbgWarn(8, sourceFile, "Unbounded curve or no range in GCylindricalHelix::exactLengthSlowlyComputed().");
    return 0;
  }
  if (!range) range = m_endParams;
  // The range is in raw angles. Radius 3 and rise 4 give speed 5, so an angle of 2 has length 10.
  // A reversed or empty range answers 0, not a negative length.
  double const angle = range[1] - range[0];
  return angle < gfx::zeroTol ? 0 : angle * speed();
}

bool GCylindricalHelix::isDegenerate(double tol) const {
  // A smaller tolerance is raised to zeroTol. An endless helix is judged by its radius alone.
  tol = std::max(tol, gfx::zeroTol);
  return m_radius < tol || (isBound() && exactLengthSlowlyComputed() < tol);
}

// Changes

void GCylindricalHelix::move(double const* vec) {
  if (!vec) return dbgWarn(8, sourceFile, "NULL moveVec in GCylindricalHelix::move().");
  if (!vecIsNull(vec)) m_basePnt = m_basePnt + XYZ(vec);
}

void GCylindricalHelix::flip(TrfParam* map) {
  // Negating y and z turns the point at t into the one that was at -t, while the frame stays
  // right-handed and the pitch keeps its sign. The hand of the helix is therefore unchanged, and
  // the end parameters have to be flipped to match.
  m_yVec = -m_yVec;
  m_zVec = -m_zVec;
  if (isBound()) flipEndParams(0);
  if (map) map->setVectors(-1, 0);
}

// The parameter is an angle between directions that are transformed along with the curve, so the
// map is the identity. The members are written only after the last check, so a failure leaves the
// helix as it was.
Err GCylindricalHelix::transform(Trf const& trf, TrfParam* map) {
  if (map) map->setToIdentity();
  bool mirrors;
  double scale;
  // Anything else could turn the circle into an ellipse, which this class can't hold.
  if (!trf.isConformal(&mirrors, &scale) || !(scale > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Non-conformal transformation matrix in GCylindricalHelix::transform().");
    return ErrInvalidInput;
  }
  XYZ x, y, z;
  if (trf.transformVector(m_xVec).unit(&x) || trf.transformVector(m_yVec).unit(&y) ||
      trf.transformVector(m_zVec).unit(&z)) {
    dbgWarn(8, sourceFile, "Zero directions after transformation in GCylindricalHelix::transform().");
    return ErrFailed;
  }
  double radius = m_radius, pitchOver2PI = m_pitchOver2PI;
  // A scale that is almost 1 is left out, so repeated rigid motions don't make the radius and
  // pitch drift.
  if (!almostEqual(scale, 1)) {
    radius *= scale;
    pitchOver2PI *= scale;
    if (!(radius > gfx::zeroTol && std::abs(pitchOver2PI) > gfx::zeroTol)) {
      dbgWarn(8, sourceFile, "Invalid scale in GCylindricalHelix::transform().");
      return ErrFailed;
    }
  }
  // Reversing both z and the pitch leaves their product, and so the points, as they are. Mirrored
  // in the plane z = 0, a rise of 0.5 along (0, 0, 1) becomes -0.5 along the same direction, which
  // is a helix of the other hand.
  if (mirrors) {  // the directions stay right-handed
    z = -z;
    pitchOver2PI = -pitchOver2PI;
  }
  m_basePnt = trf.transformPoint(m_basePnt);
  m_xVec = x;
  m_yVec = y;
  m_zVec = z;
  m_radius = radius;
  m_pitchOver2PI = pitchOver2PI;
  return ErrNone;
}
