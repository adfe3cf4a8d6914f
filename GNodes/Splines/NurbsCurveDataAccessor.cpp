/*
 * Does the library's work on a NURBS curve that is known just through the accessor's virtual
 * questions: copies it into a GNurbSpline, reads its range, and tests whether it collapses to a
 * point or is a circular or elliptical arc. The methods are independent of each other and keep no
 * state, so each asks for the counts anew and checks them before it indexes knots or points.
 * Outputs are reset at the start, which leaves zeros in them when the answer is no.
 */
#include "GNodes/Splines/NurbsCurveDataAccessor.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Vec.h"
#include <cmath>

static constexpr char sourceFile[] = "GNodes/GNurbSpline";

Owner<GNurbSpline> NurbsCurveDataAccessor::constructCurve() const {
  int const degree = getDegree(), numKnots = getNumKnots(), numPoints = getNumCtrlPoints();
  // A cubic with 4 control points needs 8 knots; other counts would make the spline's basis
  // functions read knots that don't exist.
  if (degree < 0 || numPoints < 2 || numPoints <= degree || numKnots - numPoints != degree + 1) {
    dbgWarn(8, sourceFile, "Invalid NurbsCurveDataAccessor in NurbsCurveDataAccessor::constructCurve.");
    return {};
  }
  Arr<double> knots, weights;
  Arr<double[3]> points;
  for (int i = 0; i < numKnots; ++i) knots.append(getKnot(i));
  for (int i = 0; i < numPoints; ++i) {
    WPoint const& point = getCtrlPoint(i);
    points.append(point.m_Point);
    weights.append(point.m_w);
  }
  Owner<GNurbSpline> curve(new GNurbSpline(points, weights, knots, degree, false, isRational(), -1));
  // The constructor can't return an error, so a spline left without control points is taken as its
  // refusal, and the caller gets null.
  if (curve->getCtrlPoints().empty()) return {};
  return curve;
}

void NurbsCurveDataAccessor::getDefinitionBounds(double* bounds) const {
  if (!bounds) return dbgWarn(8, sourceFile, "Invalid input for NurbsCurveDataAccessor::getDefinitionBounds.");
  bounds[0] = bounds[1] = 0;
  int const numKnots = getNumKnots();
  if (numKnots < 2)
    return dbgWarn(8, sourceFile, "Invalid input for NurbsCurveDataAccessor::getDefinitionBounds: too few knots.");
  double const first = getKnot(0), last = getKnot(numKnots - 1);
  // Negated so that NaN knots are refused as well; bounds are zeros by then.
  if (!(first + gfx::zeroTol < last))
    return dbgWarn(8, sourceFile,
                   "Invalid input for NurbsCurveDataAccessor::getDefinitionBounds: inverted knot sequence?");
  bounds[0] = first;
  bounds[1] = last;
}

bool NurbsCurveDataAccessor::isDegenerate(XYZ* center) const {
  if (center) *center = XYZ();
  int const numPoints = getNumCtrlPoints();
  if (numPoints < 2) {
    dbgWarn(8, sourceFile,
            "Invalid NurbsCurveDataAccessor for NurbsCurveDataAccessor::isDegenerate - too few control points.");
    return false;
  }
  double const eps = TessEpsCntrl().getVertexEps();
  XYZ const first(getCtrlPoint(0).m_Point);
  XYZ sum;
  for (int i = 0; i < numPoints; ++i) {
    // Offsets from the first point are summed rather than the points, which keeps digits when the
    // curve lies far from the origin.
    XYZ const offset = XYZ(getCtrlPoint(i).m_Point) - first;
    if (!(offset.length() <= eps)) return false;
    sum = sum + offset;
  }
  // Offsets of 0, 0.2 and 0.4 along a line put the centre 0.2 from the first point.
  if (center) *center = first + (1.0 / numPoints) * sum;
  return true;
}

bool NurbsCurveDataAccessor::isCircularOrElliptical(XYZ* center, XYZ* normal, XYZ* xVec, double* ratio,
                                                    double* range) const {
  for (XYZ* const out : {center, normal, xVec})
    if (out) *out = XYZ();
  if (ratio) *ratio = 0;
  if (range) range[0] = range[1] = 0;
  // Neighbouring arcs share an end point, so 9 control points are 4 arcs and need 12 knots, such
  // as 0 0 0 1 1 2 2 3 3 4 4 4.
  int const numPoints = getNumCtrlPoints(), numArcs = (numPoints - 1) / 2;
  if (!isRational() || getDegree() != 2 || numPoints != 2 * numArcs + 1 || numArcs < 1 || numArcs > 4 ||
      getNumKnots() != numPoints + 3 || !almostEqual(getKnot(0), 0) || !almostEqual(getKnot(1), 0))
    return false;

  XYZ firstCenter, firstNormal, firstVec;
  double firstRatio = 1, anglePerParam = 0, end = 0;
  for (int arc = 0; arc < numArcs; ++arc) {
    // Copies, because getCtrlPoint gives a reference and an accessor may answer the next call from
    // the same place.
    WPoint const points[3] = {getCtrlPoint(2 * arc), getCtrlPoint(2 * arc + 1), getCtrlPoint(2 * arc + 2)};
    XYZ const p0(points[0].m_Point), p1(points[1].m_Point), p2(points[2].m_Point);
    XYZ const back = p0 - p1, on = p2 - p1;
    // The sweep of the arc is what the two legs lack to a straight line: legs at a right angle
    // make a quarter turn.
    double const angle = gfx::halfTurn - vecAngle(back.data(), on.data());
    double const length = getKnot(2 * arc + 3) - getKnot(2 * arc + 2);
    // A circular arc's middle weight is the cosine of half its sweep, about 0.7071 for a quarter.
    // The knot that opens this arc must repeat the one that closed the last.
    if (back.isZero() || on.isZero() || std::abs(angle) <= gfx::zeroTol || std::abs(length) <= gfx::zeroTol ||
        !almostEqual(points[1].m_w / points[0].m_w, std::cos(angle / 2)) || !almostEqual(getKnot(2 * arc + 2), end))
      return false;
    // The angle must grow at one rate through the arcs, or range couldn't be had from the last
    // knot.
    if (arc == 0) anglePerParam = angle / length;
    else if (!almostEqual(anglePerParam, angle / length)) return false;
    end += length;

    // The centre lies on the line from the middle control point through the middle of the chord.
    double const tangent = std::tan(angle / 2), factor = 1 / (tangent * tangent);
    // For a quarter, factor is 1: (1, 0), (1, 1), (0, 1) give (1, 1) - (1, 1), the origin.
    XYZ const at = ((factor + 1) / 2) * (p0 + p2) - factor * p1, x = p0 - at, y = p2 - at;
    XYZ across;
    vecCrossUnit(x.data(), y.data(), across.data());
    double const arcRatio = y.length() / x.length();
    if (arc == 0) {
      firstCenter = at;
      firstNormal = across;
      firstVec = x;
      // Unequal half axes are accepted just for quarters; with another sweep firstRatio stays 1,
      // and later arcs are held to it.
      if (almostEqual(angle, gfx::quarterTurn)) firstRatio = arcRatio;
      else if (!almostEqual(arcRatio, 1)) return false;
    } else if (!almostEqual(at, firstCenter) || !almostEqual(across, firstNormal) ||
               !almostEqual(arc % 2 == 1 ? 1 / arcRatio : arcRatio, firstRatio)) {
      return false;
    }
  }
  if (!almostEqual(getKnot(numPoints + 1), end) || !almostEqual(getKnot(numPoints + 2), end)) return false;
  if (center) *center = firstCenter;
  if (normal) *normal = firstNormal;
  if (xVec) *xVec = firstVec;
  if (ratio) *ratio = firstRatio;
  // Two quarters over knots from 0 to 2 have a rate of a quarter turn per unit, which makes a half
  // turn.
  if (range) range[1] = anglePerParam * end;
  return true;
}
