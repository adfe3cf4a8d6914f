/*
 * Turns two nodes of a Hermite spline into a cubic over u from 0 to 1, then measures how large its
 * derivatives get and finds where it stalls, bends too sharply or meets itself. Both free
 * functions check the parameter range h first, because the constructor multiplies the tangents by
 * h and derivatives by the spline's parameter need a division by powers of h. Singular points are
 * found by speed and curvature at the ends and at the speed extremes, while findMeeting works from
 * the polynomial's coefficients alone.
 */
#include "GNodes/Splines/HermiteSegment.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/SplineNode.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "platform/numerics/Roots.h"
#include <algorithm>
#include <cmath>

static constexpr char sourceFile[] = "GNodes/GHermiteSpline";

using gfx::HermiteSegment;

HermiteSegment::HermiteSegment(double paramRange, double const* start, double const* end, double const* startTangent,
                               double const* endTangent) {
  for (int i = 0; i < 3; ++i) coords[i] = {start[i], end[i], paramRange * startTangent[i], paramRange * endTangent[i]};
  XYZ const chord = XYZ(end) - XYZ(start), m0 = paramRange * XYZ(startTangent), m1 = paramRange * XYZ(endTangent);
  c[0] = XYZ(start);
  c[1] = m0;
  // These two make the cubic arrive properly: at u = 1 the coefficients add up to start + chord,
  // and c[1] + 2 c[2] + 3 c[3] leaves just m1.
  c[2] = 3 * chord - 2 * m0 - m1;
  c[3] = m0 + m1 - 2 * chord;
}

double getDerivSegmentBound(SplineNode const& startNode, SplineNode const& endNode, int order) {
  if (order < 1) {
    dbgWarn(8, sourceFile, "Invalid input for getDerivSegmentBound.");
    return 0;
  }
  if (order > 3) return 0;
  double const h = endNode.m_iParametr - startNode.m_iParametr;
  // Written as a negation so that a NaN range is refused too.
  if (!(h > gfx::zeroTol)) {
    dbgWarn(8, sourceFile, "Invalid parameter range for Hermite spline.");
    return 0;
  }
  HermiteSegment const segment(h, startNode.m_iPoint, endNode.m_iPoint, startNode.m_iTangent, endNode.m_iTangent);
  // Each derivation by u brings in one factor h, so order n is divided by h to the n: with h = 2,
  // a third derivative of 24 by u is 3 by the parameter.
  if (order == 3) return segment.getDeriv3().length() / (h * h * h);
  // The second derivative is linear in u, so its length is greatest at one of the ends.
  if (order == 2) return std::max(segment.getDeriv2(0).length(), segment.getDeriv2(1).length()) / (h * h);

  if (h < 1e-8) dbgWarn(5, sourceFile, "Encountered paramRange < 1.0e-8 in getDerivSegmentBound");
  // Speed can also peak between the ends, so the extremes are compared as well; a negative count
  // just skips that loop.
  double bound = std::max(segment.getDeriv1(0).length(), segment.getDeriv1(1).length());
  double extremes[3];
  int const count = gfx::findSpeedExtremes(segment.coords, 3, extremes);
  if (count < 0) dbgWarn(5, sourceFile, "Cannot find local maxima of |C'(t)|; using only boundary values.");
  for (int i = 0; i < count; ++i) bound = std::max(bound, segment.getDeriv1(extremes[i]).length());
  return bound / h;
}

namespace {

// Where a curve runs over itself or turns back: nowhere, only at an end, or in between.
enum class Meeting { None, AtEnd, Inside };

// Within zeroTol / 2 of 0 or 1 counts as an end: 0.3 is Inside, 1 is AtEnd, 1.2 is None.
Meeting classifyTurn(double u) {
  if (std::abs(u - 0.5) < 0.5 - gfx::zeroTol / 2) return Meeting::Inside;
  return std::abs(u - 0.5) <= 0.5 + gfx::zeroTol / 2 ? Meeting::AtEnd : Meeting::None;
}

// The segment isn't a point.
Meeting findMeeting(HermiteSegment const& segment) {
  constexpr double zeroTol2 = gfx::zeroTol * gfx::zeroTol;
  XYZ const* const c = segment.c;
  // The caller has returned already if the chord is tiny. As c[1] + c[2] + c[3] is the chord, one
  // of them isn't zero and the division holds.
  double const rate = 1 / std::max({c[1].length(), c[2].length(), c[3].length()});
  XYZ const m = rate * c[1], b = rate * c[2], a = rate * c[3];  // of size 1, whatever the curve's is
  double const aa = a.dot(a), bb = b.dot(b);
  if (aa < zeroTol2 && bb < zeroTol2) return Meeting::None;  // a line
  if (aa < zeroTol2)                                         // a parabola, or a straight one that turns back
    return b.cross(m).length() < gfx::zeroTol ? classifyTurn(-b.dot(m) / (2 * bb)) : Meeting::None;
  if (std::abs(a.cross(b).dot(m)) > gfx::zeroTol) return Meeting::None;  // spatial

  double const ab = a.dot(b), am = a.dot(m), bm = b.dot(m);
  double const bend = a.cross(b).length();
  // With a and b parallel, a different direction of m makes the curve advance steadily along it,
  // so it can't come back.
  if (bend < gfx::zeroTol) {
    if (a.cross(m).length() >= gfx::zeroTol) return Meeting::None;
    double const slowest = am - ab * ab / (3 * aa);  // on a line it turns back when this is negative
    if (slowest >= -gfx::zeroTol) return Meeting::None;
    // The turns are the roots of 3a u^2 + 2b u + m. With a = 1, b = -1, m = 0.25, slowest is
    // -0.083, middle 1/3 and toTurn 1/6, so it turns at 1/6 and 1/2.
    double const middle = -ab / (3 * aa), toTurn = gfx::guardedSqrt(-slowest / (3 * aa));
    // Meeting's values are in rising order, so max keeps the graver of the two; reordering them
    // would break this.
    return std::max(classifyTurn(middle - toTurn), classifyTurn(middle + toTurn));
  }
  // The two parameters of the crossing, by their sum and their product
  double const sum = (ab * am - aa * bm) / (bend * bend);
  double const coeffs[3] = {sum * sum + (am + sum * ab) / aa, -sum, 1};
  double u[2];
  bool const crosses = quadraticEqnRoots(coeffs, u) == 2 && u[0] >= 0 && u[1] <= 1 && u[1] - u[0] > gfx::zeroTol;
  return crosses ? Meeting::Inside : Meeting::None;
}

}

Err findSegmentSingularitiesAndSelfIntersections(double startParam, double endParam, double const* startPnt,
                                                 double const* endPnt, double const* startTangent,
                                                 double const* endTangent, bool* pSingular, bool* pSelfIntersect,
                                                 Arr<double>* params, bool append) {
  *pSingular = *pSelfIntersect = false;
  if (params && !append) params->clear();
  double const h = endParam - startParam;
  if (!(h > gfx::zeroTol)) {
    dbgWarn(5, sourceFile,
            h <= -gfx::zeroTol ? "Input parameters are inverted." : "Input parameter range is degenerate.");
    return ErrInvalidInput;
  }
  double const eps = TessEpsCntrl().getVertexEps();
  HermiteSegment const segment(h, startPnt, endPnt, startTangent, endTangent);
  double const chord = vecDist(startPnt, endPnt);
  if (chord < eps) *pSelfIntersect = true;

  // Room for two ends and three speed extremes.
  gfx::InlineArr<double, 5> singular;
  // Speed by u is h times the speed by the spline's parameter, hence eps * h.
  for (int end = 0; end < 2; ++end)
    if (segment.getDeriv1(end).length() < eps * h) singular.append(end);
  if (chord * chord <= gfx::zeroTol) {
    dbgWarn(5, sourceFile, "chordVec is nearly zero; this should have been caught earlier.");
    *pSingular = !singular.empty();
    return ErrFailed;
  }

  // It bends most sharply near where it is slowest.
  double slowest[3];
  int const count = gfx::findSpeedExtremes(segment.coords, 3, slowest);
  if (count < 0)
    dbgWarn(5, sourceFile, "Cannot determine points with minimal speed; proceeding with search for singular points.");
  for (int i = 0; i < count; ++i) {
    XYZ const deriv1 = segment.getDeriv1(slowest[i]);
    double const speed = deriv1.length(), bend = deriv1.cross(segment.getDeriv2(slowest[i])).length();
    // Curvature is bend / speed^3, so this asks for a radius below eps. With eps = 0.01 and speed
    // 0.5 the limit is 12.5; a bend of 20 means a radius of 0.00625 and is singular.
    if (speed < eps * h || (bend > gfx::zeroTol && bend > speed * speed * speed / eps)) singular.append(slowest[i]);
  }
  *pSingular = !singular.empty();
  Meeting const meeting = findMeeting(segment);
  if (meeting == Meeting::Inside) *pSelfIntersect = true;
  // Ends come before the extremes, so params needn't be ascending.
  for (double u : singular)
    if (params) params->append(startParam + h * u);
  // A turn exactly at an end gives ErrDegenerate even when both flags stay false.
  return *pSingular || *pSelfIntersect || meeting == Meeting::AtEnd ? ErrDegenerate : ErrNone;
}
