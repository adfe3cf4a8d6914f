// Helices from points, directions and angles.
#include "GNodes/Curves/GCylindricalHelix.h"
#include "platform/foundation/Exceptions.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

namespace {

// The nullptr_t result converts to an empty Owner, so a factory can log and give up in a single
// return statement.
std::nullptr_t refuse(char const* message) {
  dbgWarn(8, "GNodes/GCylindricalHelix", "%s", message);
  return nullptr;
}

bool isZero(double value) { return !(std::abs(value) > gfx::zeroTol); }  // also what isn't a number

// Makes three right-handed directions of length 1 from two or three perpendicular vectors.
Err convertVecsToOrthoNormalVecs(XYZ const* x, XYZ const* y, XYZ const* z, XYZ (&out)[3]) {
  // At most one of the three may be null, and it is derived from the other two. Handedness isn't
  // tested here when all three are given; setVecs() does that itself.
  XYZ const* const in[3] = {x, y, z};
  auto const fail = [](char const* message) {
    refuse(message);
    return ErrInvalidInput;
  };
  if (std::count(in, in + 3, nullptr) > 1)
    return fail("Atleast two vectors should be supplied for convertVecsToOrthoNormalVecs.");
  // The pairs run x-y, y-z, z-x, so each combination is met once. A pair with a null in it is
  // skipped.
  for (int i = 0; i < 3; ++i) {
    XYZ const *const a = in[i], *const b = in[(i + 1) % 3];
    if (a && b && !vecsAreOrthogonal(a->data(), b->data()))
      return fail("Non-orthogonal input vectors in convertVecsToOrthoNormalVecs().");
  }
  // All the given vectors must be normalised before the next loop, which takes its cross products
  // from out.
  for (int i = 0; i < 3; ++i)
    if (in[i] && in[i]->unit(&out[i])) return fail("Degenerate basis vector in convertVecsToOrthoNormalVecs");
  // Following the cyclic order keeps the result right-handed: a missing y, i = 1, becomes z cross
  // x and not x cross z. The factors are perpendicular and of length 1, so the product needs no
  // normalising.
  for (int i = 0; i < 3; ++i)
    if (!in[i]) out[i] = out[(i + 1) % 3].cross(out[(i + 2) % 3]);
  return ErrNone;
}

}

// Last step of the factories that build a helix directly. It takes ownership before the validity
// test, so a rejected helix is deleted on return.
Owner<GCylindricalHelix> GCylindricalHelix::finish(GCylindricalHelix* helix, bool reversed) {
  Owner<GCylindricalHelix> owner(helix);
  if (!helix->isValid()) return refuse("Invalid new helix in GCylindricalHelix::create()");
  if (reversed) helix->flip(nullptr);
  return owner;
}

// Puts the base point at the foot of startPnt on the axis and lets x point from there to startPnt.
// With the z axis through the origin and a start point (3, 4, 5), the base is (0, 0, 5), the
// radius 5 and x (0.6, 0.8, 0). The helix gets no bounds.
Owner<GCylindricalHelix> GCylindricalHelix::create(XYZ const& axisPnt, XYZ const& axisDir, XYZ const& startPnt,
                                                   double pitchOver2PI) {
  if (isZero(pitchOver2PI)) return refuse("Invalid pitchOver2PI in GCylindricalHelix::create()");
  XYZ x, z, basePnt;
  if (axisDir.unit(&z)) return refuse("Invalid axis direction in GCylindricalHelix::create()");
  projectOnLine(axisPnt.data(), z.data(), startPnt.data(), basePnt.data());
  XYZ const outwards = startPnt - basePnt;
  // A start point on the axis leaves no direction for x and no radius, so it ends here.
  if (outwards.unit(&x)) return refuse("Invalid start point in GCylindricalHelix::create()");
  return finish(new GCylindricalHelix(basePnt, outwards.length(), pitchOver2PI, x, z.cross(x), z, nullptr, -1), false);
}

Owner<GCylindricalHelix> GCylindricalHelix::create(XYZ const& basePnt, XYZ const& xVec, XYZ const& zVec, double radius,
                                                   double pitchOver2PI, double startAngle, double endAngle) {
  // Written as a negated comparison so that a radius that isn't a number is refused as well.
  if (!(radius > gfx::zeroTol) || isZero(pitchOver2PI))
    return refuse("Error - Invalid radius or pitch in GCylindricalHelix::create()");
  XYZ axes[3];
  if (convertVecsToOrthoNormalVecs(&xVec, nullptr, &zVec, axes))
    return refuse("Invalid set of x, y, z vectors in GCylindricalHelix::create()");
  if (isZero(endAngle - startAngle)) return refuse("Invalid start and end angles in GCylindricalHelix::create()");
  // The constructor gets its bounds in ascending order; the direction travels separately as the
  // reversed flag. Angles 3 to 1 give the bounds {1, 3} and a flip in finish().
  double const bounds[2] = {std::min(startAngle, endAngle), std::max(startAngle, endAngle)};
  return finish(new GCylindricalHelix(basePnt, radius, pitchOver2PI, axes[0], axes[1], axes[2], bounds, -1),
                endAngle < startAngle);
}

// Builds the helix around the global z axis with its base at baseHeight, then carries it to its
// place with trf. Without trf it stays there.
Owner<GCylindricalHelix> GCylindricalHelix::create(double radius, double startAngle, double endAngle, double baseHeight,
                                                   double pitchOver2PI, Trf const* trf) {
  if (!(radius > gfx::zeroTol) || isZero(pitchOver2PI))
    return refuse("Error - Invalid radius or pitchOver2PI in GCylindricalHelix::create()");
  Owner<GCylindricalHelix> helix =
      create(XYZ(0, 0, baseHeight), XYZ(1, 0, 0), XYZ(0, 0, 1), radius, pitchOver2PI, startAngle, endAngle);
  // The transform comes after any flip for descending angles. If it fails, the Owner deletes the
  // helix on return.
  if (helix && trf && helix->transform(*trf, nullptr))
    return refuse("Failed to transform the new helix in GCylindricalHelix::create()");
  return helix;
}

// Differs from the create() overloads in throwing instead of returning null. The checks run in
// order, so the first bad argument decides which exception the caller sees.
Owner<GCylindricalHelix> GCylindricalHelix::createForAPI(XYZ const& basePnt, XYZ const& xVector, XYZ const& zVector,
                                                         double radius, double pitch, double startAngle,
                                                         double endAngle) {
  auto const check = [where = FUNCTION_ID](bool isGood, char const* parameter, char const* message) {
    if (!isGood) throw ArgumentException(where, parameter, message);
  };
  // From here on the pitch is the rise per radian instead of the rise per full turn.
  double const pitchOver2PI = pitch / gfx::fullTurn;
  // A radius of 0 is turned down too, and so is a positive one below zeroTol.
  check(radius >= gfx::zeroTol, "radius", "The radius is negative.");
  check(std::abs(pitchOver2PI) >= gfx::zeroTol, "pitch", "The pitch is zero.");
  check(!xVector.isZero(), "xVector", "X Vector is zero.");
  check(!zVector.isZero(), "zVector", "Z Vector is zero.");
  check(vecsAreOrthogonal(xVector.data(), zVector.data()), "zVector", "Z Vector is not orthogonal to X Vector.");
  // Only the difference counts: an end angle below the start angle is accepted and makes create()
  // flip the helix.
  check(std::abs(endAngle - startAngle) >= gfx::zeroTol, "endAngle", "End angle is equal to start angle.");
  Owner<GCylindricalHelix> helix = create(basePnt, xVector, zVector, radius, pitchOver2PI, startAngle, endAngle);
  // Reached when create() refuses something that passed the checks above, such as a helix that
  // fails isValid().
  if (!helix) throw InternalException(FUNCTION_ID, "Unable to create a valid helix.");
  return helix;
}

// Replaces the axes, and the base point if one is given. The members are written only after both
// tests, so a failed call leaves the helix as it was.
Err GCylindricalHelix::setVecs(XYZ const* x, XYZ const* y, XYZ const* z, XYZ const* basePnt) {
  XYZ axes[3];
  if (convertVecsToOrthoNormalVecs(x, y, z, axes)) return ErrFailed;
  // The triple product is 1 for right-handed and -1 for left-handed unit axes. Only three given
  // vectors can fail here, since a derived one is right-handed by construction.
  if (!(axes[0].dot(axes[1].cross(axes[2])) > gfx::zeroTol)) {
    refuse("Left handed vectors in GCylindricalHelix::setVecs.");
    return ErrInvalidInput;
  }
  m_xVec = axes[0];
  m_yVec = axes[1];
  m_zVec = axes[2];
  if (basePnt) m_basePnt = *basePnt;
  return ErrNone;
}
