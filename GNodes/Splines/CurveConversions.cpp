/*
 * Turns curves into NURBS, and simple NURBS into Hermite splines. convertCurveToGNurbSpline picks
 * a converter by the type of the curve, then gives the result the tag and style of the original.
 * Arcs and ellipses are converted by their angles or, if the caller wants an approximation, fitted
 * by a Hermite spline first. Helices are always fitted that way, and both then share the step from
 * Hermite to NURBS. Converters return null on failure, mostly with a warning.
 */
#include "GNodes/Splines/CurveConversions.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCylindricalHelix.h"
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/ConicSplines.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "GNodes/Splines/SplineApproximatorHelper.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

namespace {

constexpr char sourceFile[] = "GNodes/GNurbSpline";

// Returns nullptr so that a caller can warn and leave in one statement.
std::nullptr_t refuse(char const* message) {
  dbgWarn(8, sourceFile, "%s", message);
  return nullptr;
}

// Points count, tangents don't.
class ArcOrEllipseApproximatorHelper : public SplineApproximatorHelper {
public:
  // Keeps a reference, so the curve must outlive the helper. The fit starts with just the two ends
  // of the curve.
  explicit ArcOrEllipseApproximatorHelper(GCurve const& curve) : m_curve(curve) {
    double ends[2];
    curve.getEndParams(ends);
    setInitParams({ends[0], ends[1]});
  }
  Err evaluateFcn(double t, double* pnt, double* deriv) override {
    m_curve.evaluate(false, t, pnt, deriv, nullptr, nullptr);
    return ErrNone;
  }
  // Compares points only. The negated test also counts a distance that is not a number as bad.
  Err checkFcn(double t, double* pnt, double*, bool* pBad) override {
    double ownPnt[3];
    evaluateFcn(t, ownPnt, nullptr);
    *pBad = !(vecDist(pnt, ownPnt) <= getVertexTol());
    return ErrNone;
  }
private:
  GCurve const& m_curve;
};

Owner<GNurbSpline> convertGLineToGNurbSpline(GCurve const& line) {
  if (!line.isBound()) return refuse("Invalid or unbounded GLine.");
  Arr<double[3]> ends;
  line.getEnds(ends.extend(2));
  // Two control points give degree 1: a line of length 5 gets the knots 0, 0, 5, 5.
  return createSplineFromCtrlPnts(ends, {}, KnotsByChordLength, -1);
}

Owner<GNurbSpline> convertGArcToGNurbSpline(GCurve const& curve) {
  auto const* const arc = dynamic_cast<GArc const*>(&curve);
  if (!arc || !arc->isBound()) return refuse("Invalid or unbounded GArc.");
  if (!(arc->getRadius() > gfx::zeroTol)) return refuse("Failed to create an ellipse.");
  XYZ x, y, center;
  double range[2];
  arc->getVecs(x.data(), y.data(), nullptr, center.data());
  arc->getAngRange(range);
  return gfx::makeEllipticSpline(center, arc->getRadius() * x, arc->getRadius() * y, range[0], range[1]);
}

Owner<GNurbSpline> convertGEllipseToGNurbSpline(GCurve const& curve) {
  auto const* const ellipse = dynamic_cast<GEllipse const*>(&curve);
  if (!ellipse || !ellipse->isBound()) return refuse("Invalid or unbound pGEllipse");
  XYZ x, y, center;
  double xLen, yLen, range[2];
  ellipse->getVecs(x.data(), y.data(), center.data());
  ellipse->getRadii(&xLen, &yLen);
  ellipse->getEndParams(range);
  return gfx::makeEllipticSpline(center, xLen * x, yLen * y, range[0], range[1]);
}

// The control point that belongs to the three knots: the cubic from node to node, taken at one of them after the other.
XYZ findControlPoint(SplineNode const segment[2], double const knots[3]) {
  SplineNode const &from = segment[0], &to = segment[1];
  double const length = to.m_iParametr - from.m_iParametr;
  XYZ const start(from.m_iPoint), end(to.m_iPoint);
  // The cubic in Bezier form: the inner control points lie a third of the parameter length along
  // the tangents. The two nodes must differ in parameter, as the shares below are divided by that
  // length.
  XYZ p[4] = {start, start + (length / 3) * XYZ(from.m_iTangent), end - (length / 3) * XYZ(to.m_iTangent), end};
  // De Casteljau's scheme, but with a knot of its own for each step. For a segment from 0 to 3 and
  // the knots 0, 0, 3 the shares are 0, 0 and 1, which gives p[1].
  for (int step = 0; step < 3; ++step) {
    double const share = (knots[step] - from.m_iParametr) / length;
    for (int i = 0; i < 3 - step; ++i) p[i] = (1 - share) * p[i] + share * p[i + 1];
  }
  return p[0];
}

Owner<GNurbSpline> convertGHermiteSplineToGNurbSpline(GCurve const& curve) {
  auto const* const spline = dynamic_cast<GHermiteSpline const*>(&curve);
  if (!spline || !spline->isValid()) return nullptr;
  Arr<SplineNode> const& nodes = spline->getNodes();
  double ends[2], range[2];
  spline->getDefinitionBounds(ends);
  spline->getGeomParamRange(range);
  if (spline->isPeriodic() && (range[0] < ends[0] - gfx::zeroTol || range[1] > ends[1] + gfx::zeroTol))
    return nullptr;  // it goes round there, which the result wouldn't

  Arr<double> knots;
  Arr<int> segments;  // the one that begins at each knot
  auto const addKnots = [&](int node, int count) {
    for (; count > 0; --count) {
      knots.append(nodes[node].m_iParametr);
      segments.append(node);
    }
  };
  int const last = nodes.size() - 1;
  // Four equal knots at each end, one more than the degree, make the curve start and end at its
  // outer control points.
  addKnots(0, 4);
  for (int i = 1; i < last; ++i) {
    double const around[3] = {nodes[i - 1].m_iParametr, nodes[i].m_iParametr, nodes[i + 1].m_iParametr};
    // The same control point, computed from the segments on both sides of the node. The two agree
    // when the second derivative is continuous there, and then a single knot will do. Nodes at 0,
    // 1, 2 give 9 knots and 5 control points with a single knot in the middle, or 10 and 6 with a
    // double one.
    XYZ const before = findControlPoint(&nodes[i - 1], around), after = findControlPoint(&nodes[i], around);
    addKnots(i, (after - before).length() < gfx::zeroTol ? 1 : 2);  // the second derivative may jump at a double knot
  }
  addKnots(last, 4);

  Arr<double[3]> ctrlPnts;
  double(*ctrlPnt)[3] = ctrlPnts.extend(knots.size() - 4);
  // In a cubic, control point i belongs to the knots i + 1 to i + 3. i stops short of the last
  // four knots, so the segment that begins at knot i has a node after it.
  for (int i = 0; i < ctrlPnts.size(); ++i)
    std::copy_n(findControlPoint(&nodes[segments[i]], &knots[i + 1]).data(), 3, ctrlPnt[i]);
  XYZ const start = spline->getEndXYZ(0), end = spline->getEndXYZ(1);
  Owner<GNurbSpline> result(new GNurbSpline(ctrlPnts, {}, knots, 3, (start - end).length() < gfx::zeroTol, false, -1));
  // The knots span all the nodes, so the range in use has to be set afterwards.
  result->boundCurve(range);
  return result;
}

Owner<GNurbSpline> approximateArcOrEllipseByGNurbSpline(GCurve const& curve) {
  if (!curve.isBound()) return refuse("Invalid or unbound pGCurve");
  ArcOrEllipseApproximatorHelper approximator(curve);
  GHermiteSpline spline(-1);
  // A result other than 0 is an error.
  if (spline.approximateFcn(approximator, nullptr)) return nullptr;
  return convertGHermiteSplineToGNurbSpline(spline);
}

Owner<GNurbSpline> convertGCylindricalHelixToGNurbSpline(GCurve const& curve) {
  auto const* const helix = dynamic_cast<GCylindricalHelix const*>(&curve);
  // There is no exact way for a helix, so it is fitted even when the caller didn't ask for an
  // approximation.
  Owner<GHermiteSpline> const spline = helix ? helix->approximateByHermite(TessEpsCntrl()) : nullptr;
  return spline ? convertGHermiteSplineToGNurbSpline(*spline) : nullptr;
}

}

Owner<GNurbSpline> createSplineFromCtrlPnts(Arr<double[3]> const& ctrlPnts, Arr<double> const& weights,
                                            KnotSequenceType type, int tag) {
  // Cubic from four points on; fewer points lower the degree, so three give a quadratic.
  int const num = ctrlPnts.size(), degree = std::min(num - 1, 3);
  auto const chord = [&](int i) { return vecDist(ctrlPnts[i], ctrlPnts[i + 1]); };
  double total = 0;
  for (int i = 0; i + 1 < num; ++i) total += chord(i);
  // Also turns away fewer than two points, whose total is 0, and lengths that are not a number.
  // Past this check the degree is at least 1, so the divisions below are sound.
  if (!(total > gfx::zeroTol)) {
    dbgWarn(5, sourceFile, "Bad input to createSplineFromCtrlPnts.");
    return nullptr;
  }
  if (type < KnotsByChordLength || type > KnotsUniform) return refuse("Unrecognized KnotSequenceType argument.");
  auto const spacing = [&](int i) {  // between the knots that control points i and i + 1 end with
    if (type == KnotsUniform) return total / (num - degree);
    double sum = 0;
    for (int k = 0; k < degree; ++k) sum += chord(i + k);
    // The mean of the chords that the span touches, or its square root. For five points with
    // chords 3, 3, 3, 6 the means are 9 / 3 = 3 and 12 / 3 = 4, so the knots are 0 four times, 3,
    // and 7 four times. Uniform spacing would be 15 / 2 = 7.5 for both spans.
    return type == KnotsByChordLength ? sum / degree : std::sqrt(sum / degree);
  };
  Arr<double> knots;
  double last = 0;
  for (int i = 0; i <= degree; ++i) knots.append(0.0);
  for (int i = 0; i < num - degree; ++i) {
    last += spacing(i);
    // The last spacing isn't an inner knot: it only moves the end, which is added below with its
    // repeats.
    if (i < num - degree - 1) knots.append(last);
  }
  for (int i = 0; i <= degree; ++i) knots.append(last);

  // No weights, or weights that are all about 1, make a plain spline.
  bool const isRational = std::any_of(weights.begin(), weights.end(), [](double w) { return !almostEqual(w, 1); });
  Owner<GNurbSpline> spline(new GNurbSpline(ctrlPnts, weights, knots, degree, false, isRational, tag));
  // An empty list of control points is how the constructor's failure shows.
  return spline->getCtrlPoints().empty() ? nullptr : std::move(spline);
}

Owner<GNurbSpline> convertCurveToGNurbSpline(GCurve const* curve, bool approximate) {
  if (!curve) return refuse("Incoming GCurve is nullptr in convertCurveToGNurbSpline.");
  struct Way {
    CurveType type;
    Owner<GNurbSpline> (*convert)(GCurve const& curve);
    char const* className;
  };
  static constexpr Way ways[] = {
      {CurveType_Line, convertGLineToGNurbSpline, "GLine"},
      {CurveType_Arc, convertGArcToGNurbSpline, "GArc"},
      {CurveType_Ellipse, convertGEllipseToGNurbSpline, "GEllipse"},
      {CurveType_HermiteSpline, convertGHermiteSplineToGNurbSpline, "GHermiteSpline"},
      {CurveType_CylindricalHelix, convertGCylindricalHelixToGNurbSpline, "GCylindricalHelix"},
  };
  CurveType const type = curve->curveType();
  // Caught before the search, since the table has no entry for it and the message at the end would
  // be misleading.
  if (type == CurveType_NurbsCurve)
    return refuse("Error - convertCurveToGNurbSpline does not take GNurbSpline curve as input");
  for (Way const& way : ways) {
    if (way.type != type) continue;
    bool const isRound = type == CurveType_Arc || type == CurveType_Ellipse;
    // approximate matters only for arcs and ellipses; the other types go through the table either
    // way.
    Owner<GNurbSpline> spline =
        approximate && isRound ? approximateArcOrEllipseByGNurbSpline(*curve) : way.convert(*curve);
    if (!spline) {
      dbgWarn(8, sourceFile, "Could not convert the %s to GNurbSpline.", way.className);
      return nullptr;
    }
    spline->setTag(curve->getTag());
    spline->setGStyleId(curve->getGStyleId());
    return spline;
  }
  return refuse("Invalid type of the GCurve in the convertCurveToGNurbSpline function.");
}

// The caller owns the result. The conversion is exact: on each span a polynomial of degree 3 or
// less is fixed by the points and derivatives at its two ends, so it is enough to evaluate the
// spline at its knots.
GHermiteSpline* convertGNurbSplineToHermiteSpline(GNurbSpline const* spline) {
  auto const fail = [](char const* message) {
    dbgWarn(5, "GNodes/GHermiteSpline", "%s", message);
    return nullptr;
  };
  if (!spline) return fail("Invalid input for convertGNurbSplineToHermiteSpline.");
  int const degree = spline->getDegree();
  // Hermite pieces are plain cubics, which can't express weights or higher degrees.
  if (spline->isRational() || degree > 3) return nullptr;
  Arr<double> const& knots = spline->getKnots();
  // Leaves out the extra repeats at both ends. A cubic with the 9 knots 0, 0, 0, 0, 3, 7, 7, 7, 7
  // has 9 - 6 = 3 nodes, at 0, 3 and 7.
  int const numNodes = knots.size() - 2 * degree;
  if (numNodes < 2) return fail("Expected degree+1 knots at each end of nurb spline.");
  if (degree < 2 && numNodes > 2) return nullptr;  // has a corner at each knot

  Arr<double[3]> points, tangents;
  Arr<double> params;
  for (int i = degree; i < degree + numNodes; ++i) {
    // A repeated inner knot would put two nodes at one parameter, and the tangent may jump there.
    if (!params.empty() && knots[i] - params.back() <= gfx::zeroTol) return nullptr;
    params.append(knots[i]);
    spline->evaluate(false, knots[i], *points.extend(1), *tangents.extend(1), nullptr, nullptr);
  }
  Owner<GHermiteSpline> result(new GHermiteSpline(points, tangents, params, false));
  if (!result->constructedOK()) return fail("Cannot make a new Hermite spline.");
  // The nodes cover the whole knot range, so a bound spline has to pass its narrower range on.
  if (spline->isBound()) {
    double ends[2];
    spline->getEndParams(ends);
    result->boundCurve(ends);
  }
  return result.release();
}
