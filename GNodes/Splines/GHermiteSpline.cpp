/*
 * Builds a piecewise cubic from nodes that hold a parameter, a point and a tangent, and evaluates
 * it. assign stores points and parameters first, since compute needs both to solve for the
 * tangents; a failure there empties the node array, and m_ConstructedOK keeps the outcome.
 * Evaluation takes a raw parameter through periodic wrapping and the span search to getPiece,
 * which turns two neighbouring nodes into the coefficients of one cubic. The row and length
 * routines use the same pieces without wrapping, so they ask hasPieces first and otherwise fall
 * back on GCurve.
 */
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/SplinePiece.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Matrix.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>
#include <limits>

static constexpr char sourceFile[] = "GNodes/GHermiteSpline";

DEFINE_STORED_CLASS(SplineNode) {
  list.version(3);
  list.member("m_iParametr", &SplineNode::m_iParametr);
  list.member("m_iPoint", &SplineNode::m_iPoint);
  list.member("m_iTangent", &SplineNode::m_iTangent);
}

// A null point or tangent leaves that array as its declaration sets it; otherwise three doubles
// are copied.
SplineNode::SplineNode(double parameter, double const* point, double const* tangent) : m_iParametr(parameter) {
  if (point) std::copy_n(point, 3, m_iPoint);
  if (tangent) std::copy_n(tangent, 3, m_iTangent);
}

// The tangent is a derivative by the parameter, so it goes through the vector transform and isn't
// made a unit vector again. The parameter stays as it is.
void SplineNode::transform(Trf const& trf) {
  trf.transformPoint(m_iPoint, m_iPoint);
  trf.transformVector(m_iTangent, m_iTangent);
}

DEFINE_STORED_CLASS(GHermiteSpline) {
  list.base<GCurve>();
  list.version(2);
  list.member("m_Periodic", &GHermiteSpline::m_Periodic);
  list.member("m_NodeArray", &GHermiteSpline::m_NodeArray);
  // Registered for any version, so the node check doesn't depend on which version was read.
  list.upgrade(gfx::anyVersion, &GHermiteSpline::dropBadNodes);
}

// --- Construction

GHermiteSpline::GHermiteSpline(int tag) : GCurve(tag) {}

// The three sizes must agree before anything is stored, because each put method resizes the node
// array to its own input. When they don't, the array stays empty, and that alone makes
// m_ConstructedOK false. Equal neighbouring parameters pass here, though isValid and compute
// reject them.
GHermiteSpline::GHermiteSpline(Arr<double[3]> const& points, Arr<double[3]> const& tangents, Arr<double> const& params,
                               bool periodic)
  : m_Periodic(periodic) {
  if (points.size() >= 2 && tangents.size() == points.size() && params.size() == points.size()) {
    putPointArray(points);
    putTangentArray(tangents);
    putParamArray(params);
  }
  m_ConstructedOK = !m_NodeArray.empty() && hasGoodNodes();
  if (m_ConstructedOK) return;
  dbgWarn(8, sourceFile, "Invalid input for GHermiteSpline constructor.");
  m_NodeArray.clear();
}

GHermiteSpline::GHermiteSpline(Arr<double[3]> const& points, double const* startTangent, double const* endTangent,
                               bool periodic, Arr<double> const* params, int tag) {
  // The returned error is dropped; m_ConstructedOK holds the same answer.
  GHermiteSpline::assign(points, startTangent, endTangent, periodic, params, tag);
}

GHermiteSpline* GHermiteSpline::copyVirtual() const {
  if (m_ConstructedOK) return new GHermiteSpline(*this);
  dbgWarn(8, sourceFile, "Attempt to copy an invalid Hermite spline.");
  return nullptr;
}

// Parameters may stay equal or fall by up to zeroTol, which is looser than isValid. Starting from
// minus infinity lets the first node pass with any finite parameter. An empty array passes too, so
// callers that need nodes test for that themselves.
bool GHermiteSpline::hasGoodNodes() const {
  double last = -std::numeric_limits<double>::infinity();
  for (SplineNode const& node : m_NodeArray) {
    if (!std::isfinite(node.m_iParametr) || node.m_iParametr < last - gfx::zeroTol) return false;
    // One length covers three coordinates, as a NaN or an infinity in any of them carries over
    // into it.
    if (!std::isfinite(vecLength(node.m_iPoint)) || !std::isfinite(vecLength(node.m_iTangent))) return false;
    last = node.m_iParametr;
  }
  return true;
}

// The bounds go together with the nodes, since they are parameters on a curve that no longer has
// any. What remains is an empty spline, for which evaluation returns ErrInvalidInput and zeros.
void GHermiteSpline::dropBadNodes() {
  if (hasGoodNodes()) return;
  dbgWarn(8, sourceFile, "The nodes of a stored Hermite spline can't be used.");
  m_NodeArray.clear();
  unBoundCurve();
}

Err GHermiteSpline::assign(Arr<double[3]> const& points, double const* startTangent, double const* endTangent,
                           bool periodic, Arr<double> const* params, int tag) {
  setTag(tag);
  unBoundCurve();
  m_Periodic = periodic;
  m_ConstructedOK = false;
  // Emptied before the points go in, so that no tangent or parameter of the former curve survives
  // in a reused node.
  m_NodeArray.clear();
  putPointArray(points);
  if (params && params->size() == points.size()) putParamArray(*params);
  // Tests the input before compute runs. A params array of the wrong length is a failure, not a
  // reason to fall back on chord lengths.
  if (points.size() < 2 || (params && params->size() != points.size()) || !hasGoodNodes()) {
    m_NodeArray.clear();
    dbgWarn(5, sourceFile, "Invalid input for GHermiteSpline constructor.");
    return ErrFailed;
  }

  double directions[2][3];
  // With chord lengths as parameters the curve runs at a speed of about 1, so given end tangents
  // are cut to unit length to match. With the caller's own params they are used at full length.
  // The unit vectors live in directions, which must outlast the call of compute.
  if (!params) {
    setSplineParams();
    if (startTangent) {
      vecUnit(startTangent, directions[0]);
      startTangent = directions[0];
    }
    if (endTangent) {
      vecUnit(endTangent, directions[1]);
      endTangent = directions[1];
    }
  }
  // An Err of zero means success. The nodes are tested again because the solved tangents can
  // overflow even when points and parameters are finite.
  m_ConstructedOK = !compute(startTangent, endTangent) && hasGoodNodes();
  if (m_ConstructedOK) return ErrNone;
  m_NodeArray.clear();
  // compute may have bound the curve already before the second node test failed.
  unBoundCurve();
  dbgWarn(5, sourceFile, "compute() failed in GHermiteSpline constructor.");
  return ErrFailed;
}

// Sums up the chords: points (0,0,0), (3,4,0) and (3,4,2) get the parameters 0, 5 and 7.
// Coincident neighbours only cause a warning here, but they get the same parameter, and compute
// then refuses the empty span.
void GHermiteSpline::setSplineParams() {
  double length = 0;
  for (int i = 0; i < getNumParams(); ++i) {
    double const chord = i == 0 ? 0 : vecDist(m_NodeArray[i - 1].m_iPoint, m_NodeArray[i].m_iPoint);
    if (i > 0 && chord <= gfx::zeroTol)
      dbgWarn(5, sourceFile, "setSplineParams: Degenerate segment in Hermite spline domain.");
    length += chord;
    m_NodeArray[i].m_iParametr = length;
  }
}

// The tangents m solve a tridiagonal system, a row for each node: lower m(i-1) + diagonal m(i) + upper m(i+1) = right.
Err GHermiteSpline::compute(double const* startTangent, double const* endTangent) {
  int const n = getNumParams(), last = n - 1;
  // A periodic curve repeats its first point in its last node, so it takes three nodes to have two
  // different points.
  if (n < (m_Periodic ? 3 : 2)) {
    dbgWarn(5, sourceFile, "Not enough nodes for Hermite spline.");
    return ErrInvalidInput;
  }
  auto const point = [this](int i) { return XYZ(m_NodeArray[i].m_iPoint); };
  auto const length = [this](int span) { return m_NodeArray[span + 1].m_iParametr - m_NodeArray[span].m_iParametr; };
  auto const slope = [&](int span) { return (1 / length(span)) * (point(span + 1) - point(span)); };
  // Checks the length of each span before any row is set up, because slope and the rows divide by
  // it. When this fails, the tangents and bounds are still those from before the call.
  for (int span = 0; span < last; ++span) {
    if (length(span) > gfx::zeroTol) continue;
    dbgWarn(5, sourceFile, "Degenerate parameter range.");
    if (n == 2 && !startTangent != !endTangent)
      dbgWarn(5, sourceFile, "boundaryConditionsForSplineCompute failed in GHermiteSpline::compute.");
    return ErrFailed;
  }

  Arr<double> lower, diagonal, upper;
  Arr<double[3]> right;
  lower.resize(n);
  diagonal.resize(n);
  upper.resize(n);
  right.resize(n);
  auto const setRow = [&](int i, double l, double d, double u, XYZ const& r) {
    lower[i] = l;
    diagonal[i] = d;
    upper[i] = u;
    std::copy_n(r.data(), 3, right[i]);
  };
  // The second derivative is the same on both sides of node i, where the two spans meet.
  auto const setSmoothRow = [&](int i, int before, int after) {
    // At the end of the span before, the second derivative is a * (2 m(i-1) + 4 m(i) - 6 slope);
    // at the start of the one after, it is b * (6 slope - 4 m(i) - 2 m(i+1)). Setting them equal
    // and halving gives this row.
    double const a = 1 / length(before), b = 1 / length(after);
    setRow(i, a, 2 * (a + b), b, 3 * (a * slope(before) + b * slope(after)));
  };
  // Both tangents of the span add up to twice its slope, so that it is a parabola.
  auto const setParabolaRow = [&](int i, int span) {
    if (i == 0) setRow(i, 0, 1, 1, 2 * slope(span));
    else setRow(i, 1, 1, 0, 2 * slope(span));
  };
  // The third derivative is the same on both sides of the node next to the end: two spans are one cubic. That says
  // something of three tangents; the row of the neighbour takes the farthest of them out.
  auto const setSingleCubicRow = [&](int i, int neighbour, int span, int nextSpan) {
    // Equal third derivatives mean (m0 + m1 - 2 slope) / h² = (m1 + m2 - 2 nextSlope) / k², with
    // m0 at the end node. Multiplied by k, the farthest tangent m2 has the factor -1/k, which
    // cancels the 1/k it has in the neighbour's smooth row once the two are added. That leaves two
    // unknowns and keeps the system tridiagonal.
    double const h = length(span), k = length(nextSpan);
    XYZ const rightSide = XYZ(right[neighbour]) + (2 * k / (h * h)) * slope(span) - (2 / k) * slope(nextSpan);
    double const own = 1 / h + k / (h * h), other = diagonal[neighbour] + k / (h * h) - 1 / k;
    if (i == 0) setRow(i, 0, own, other, rightSide);
    else setRow(i, other, own, 0, rightSide);
  };

  // The inner rows come first, because setSingleCubicRow reads the diagonal and right side of its
  // neighbour.
  for (int i = 1; i < last; ++i) setSmoothRow(i, i - 1, i);
  // The given end tangents aren't read for a periodic curve.
  if (m_Periodic) {
    setRow(0, -1, 1, 0, XYZ());  // the same tangent as at the end
    setSmoothRow(last, last - 1, 0);
  } else {
    // With three nodes and both ends free, the single cubic condition would be the same equation
    // at either end and leave the system singular. Parabola rows give one parabola through all
    // three points instead: parameters 0, 1, 2 with values 0, 1, 4 have slopes 1 and 3 and yield
    // the tangents 0, 2, 4, those of x².
    bool const isParabola = n == 2 || (n == 3 && !startTangent && !endTangent);
    if (startTangent) setRow(0, 0, 1, 0, XYZ(startTangent));
    else if (isParabola) setParabolaRow(0, 0);
    else setSingleCubicRow(0, 1, 0, 1);
    // With two nodes and no tangents, this end gets the slope itself, and the parabola row at the
    // start then gives the same for the other. With one tangent given, the free end is 2 * slope
    // minus that tangent.
    if (endTangent) setRow(last, 0, 1, 0, XYZ(endTangent));
    else if (n == 2 && !startTangent) setRow(last, 0, 1, 0, slope(0));  // a straight line
    else if (isParabola) setParabolaRow(last, last - 1);
    else setSingleCubicRow(last, last - 1, last - 1, last - 2);
  }
  // The solution replaces the right sides in place, and the solver takes upper before lower.
  if (!solve3DiagoLin(diagonal, upper, lower, !m_Periodic, right)) {
    dbgWarn(5, sourceFile, "solve3DiagoLinfailed in GHermiteSpline::compute");
    return ErrFailed;
  }
  putTangentArray(right);
  // Bounds are set only after success, and they replace earlier ones.
  boundCurve(m_NodeArray[0].m_iParametr, m_NodeArray[last].m_iParametr);
  return ErrNone;
}

// --- Nodes

void GHermiteSpline::putPointArray(Arr<double[3]> const& points) {
  // Only the points change; nodes that remain keep their parameters and tangents. A shorter array
  // drops nodes at the end, as in the two methods below.
  m_NodeArray.resize(points.size());
  for (int i = 0; i < points.size(); ++i) std::copy_n(points[i], 3, m_NodeArray[i].m_iPoint);
}
void GHermiteSpline::putTangentArray(Arr<double[3]> const& tangents) {
  m_NodeArray.resize(tangents.size());
  for (int i = 0; i < tangents.size(); ++i) std::copy_n(tangents[i], 3, m_NodeArray[i].m_iTangent);
}
void GHermiteSpline::putParamArray(Arr<double> const& params) {
  m_NodeArray.resize(params.size());
  for (int i = 0; i < params.size(); ++i) m_NodeArray[i].m_iParametr = params[i];
}

void GHermiteSpline::getPointArray(Arr<double[3]>& points) const {
  points.resize(getNumParams());
  for (int i = 0; i < points.size(); ++i) std::copy_n(m_NodeArray[i].m_iPoint, 3, points[i]);
}
void GHermiteSpline::getTangentArray(Arr<double[3]>& tangents) const {
  tangents.resize(getNumParams());
  for (int i = 0; i < tangents.size(); ++i) std::copy_n(m_NodeArray[i].m_iTangent, 3, tangents[i]);
}
void GHermiteSpline::getParamArray(Arr<double>& params) const {
  params.resize(getNumParams());
  for (int i = 0; i < params.size(); ++i) params[i] = m_NodeArray[i].m_iParametr;
}

// Either pointer may be null. Without nodes both ends are 0, so getNaturalBounds tells separately
// whether they mean anything.
void GHermiteSpline::getBoundaryParams(double* start, double* end) const {
  bool const hasNodes = !m_NodeArray.empty();
  if (start) *start = hasNodes ? m_NodeArray[0].m_iParametr : 0;
  if (end) *end = hasNodes ? m_NodeArray.back().m_iParametr : 0;
}

bool GHermiteSpline::getNaturalBounds(double ends[2]) const {
  getDefinitionBounds(ends);
  return !m_NodeArray.empty();
}

bool GHermiteSpline::isValid() const {
  if (getNumParams() < (m_Periodic ? 3 : 2)) return false;
  // Written as a negation so that a NaN parameter fails as well.
  for (int i = 1; i < getNumParams(); ++i)
    if (!(m_NodeArray[i - 1].m_iParametr + gfx::zeroTol <= m_NodeArray[i].m_iParametr)) return false;
  return GCurve::isValid();
}

Err GHermiteSpline::getNodeRangeForBounds(int range[2], bool widened) const {
  if (!range) {
    dbgWarn(5, sourceFile, "Invalid input for GHermiteSpline::getNodeRangeForBounds.");
    return ErrInvalidInput;
  }
  // The full range is stored before anything can fail, because the accessors go on with it after
  // an error.
  range[0] = 0;
  range[1] = getNumParams() - 1;
  if (getNumParams() < 2) {
    dbgWarn(5, sourceFile, "Not enough nodes in Hermite spline.");
    return ErrInvalidInput;
  }
  if (!isBound()) return ErrNone;
  // For nodes at 0, 1, 2, 3 and bounds 1 to 2, the narrow search looks inward from both bounds,
  // finds span 1 twice and answers the nodes 1 to 2.
  int first, last;
  if (findSpanForParam(m_endParams[0], widened ? ParamSide_Both : ParamSide_Larger, &first) ||
      findSpanForParam(m_endParams[1], widened ? ParamSide_Both : ParamSide_Smaller, &last))
    return ErrFailed;
  // first may be last + 1: when both bounds lie on node 1, the search to the larger side gives
  // span 1 and that to the smaller side span 0, and the range is that node alone.
  if (first > last + 1) {
    dbgWarn(5, sourceFile, "Invalid indices in GHermiteSpline::getNodeRangeForBounds.");
    return ErrFailed;
  }
  range[0] = first;
  range[1] = last + 1;
  return ErrNone;
}

// A failure is only reported; the accessor then covers all nodes. It points into m_NodeArray and
// copies nothing.
GHermiteSpline::ConstPoint3DAccessor GHermiteSpline::getConst3DPointAccessor(bool restrictToBounds) const {
  int range[2] = {0, getNumParams() - 1};
  if (getNumParams() < 2) dbgWarn(8, sourceFile, "Invalid GHermiteSpline in getConst3DPointAccessor.");
  else if (restrictToBounds && getNodeRangeForBounds(range, false))
    dbgWarn(8, sourceFile, "getNodeRangeForBounds failed in GHermiteSpline::getConst3DPointAccessor.");
  return {&m_NodeArray, &SplineNode::get3dPoint, range[0], range[1]};
}

GHermiteSpline::ConstNodeParamAccessor GHermiteSpline::getConstNodeParamAccessor(bool restrictToBounds) const {
  int range[2] = {0, getNumParams() - 1};
  if (restrictToBounds && getNodeRangeForBounds(range, false))
    dbgWarn(8, sourceFile, "getNodeRangeForBounds failed in GHermiteSpline::getConstNodeParamAccessor.");
  return {&m_NodeArray, &SplineNode::getParameter, range[0], range[1]};
}

// --- Evaluation

Err GHermiteSpline::findSpanForParam(double t, ParamSide side, int* span) const {
  if (!span) {
    dbgWarn(5, sourceFile, "Invalid input for GHermiteSpline::findSpanForParam.");
    return ErrInvalidInput;
  }
  // Beyond the ends the first and last span go on.
  Err const err = findSpanForParameter(t, side, getConstNodeParamAccessor(false), span);
  return err && err != ErrOutOfBounds ? ErrFailed : ErrNone;
}

// Shifts t by whole periods into the interval of the nodes: with nodes from 0 to 10, 12 becomes 2.
// A curve that isn't periodic gets t back unchanged, even beyond its ends.
Err GHermiteSpline::adjustParamForPeriodInternal(double t, double* adjusted) const {
  if (!adjusted) {
    dbgWarn(5, sourceFile, "Invalid input for GHermiteSpline::adjustParamForPeriodInternal.");
    return ErrInvalidInput;
  }
  *adjusted = t;
  if (!m_Periodic) return ErrNone;
  double ends[2];
  getDefinitionBounds(ends);
  if (!(ends[1] - ends[0] > gfx::zeroTol)) {
    dbgWarn(5, sourceFile, "Hermite spline has a degenerate domain.");
    return ErrFailed;
  }
  *adjusted = putInRange(t, (ends[0] + ends[1]) / 2, ends[1] - ends[0]);
  return ErrNone;
}

// span must lie between 0 and the number of nodes minus 2; it isn't checked.
gfx::SplinePiece GHermiteSpline::getPiece(int span) const {
  constexpr double infinity = std::numeric_limits<double>::infinity();
  SplineNode const &a = m_NodeArray[span], &b = m_NodeArray[span + 1];
  double h = b.m_iParametr - a.m_iParametr;
  if (!(h >= gfx::zeroTol)) {
    dbgWarn(5, sourceFile, "Degenerate domain for Hermite spline.");
    // Any nonzero length avoids the division by zero below.
    h = 1;
  }
  gfx::SplinePiece piece;
  // The outer pieces reach to infinity, which lets the curve go on beyond its nodes.
  piece.from = span == 0 ? -infinity : a.m_iParametr;
  piece.to = span == getNumParams() - 2 ? infinity : b.m_iParametr;
  piece.start = a.m_iParametr;
  piece.origin = XYZ(a.m_iPoint);
  piece.degree = 3;
  piece.isRational = false;
  XYZ const tangents[2] = {XYZ(a.m_iTangent), XYZ(b.m_iTangent)};
  // The coefficients belong to powers of t - start in raw units, not of a fraction from 0 to 1,
  // and origin is the constant term. For x³ on a span from 0 to 2, the slope is 4 and the tangents
  // are 0 and 12: the square term is (12 - 0 - 12) / 2 = 0 and the cubic one (0 + 12 - 8) / 4 = 1.
  double const rate = 1 / h;
  XYZ const slope = rate * (XYZ(b.m_iPoint) - piece.origin);
  piece.coeffs[1].sum = tangents[0];
  piece.coeffs[2].sum = rate * (3 * slope - 2 * tangents[0] - tangents[1]);
  piece.coeffs[3].sum = rate * rate * (tangents[0] + tangents[1] - 2 * slope);
  return piece;
}

Err GHermiteSpline::evaluateInternal(bool normalized, double t, ParamSide side, double* pnt, double* deriv1,
                                     double* deriv2, double* unitTan, double* deriv3) const {
  // Zeroed first, so that the early failures below leave zeros in each output.
  for (double* const out : {pnt, deriv1, deriv2, unitTan, deriv3})
    if (out) vecZero(out);
  if (getNumParams() < 2) {
    dbgWarn(8, sourceFile, "Not enough points in Hermite spline.");
    return ErrInvalidInput;
  }
  // From here on t is raw; scale carries the derivatives back to the caller's parameter.
  double const scale = makeRaw(normalized, &t);
  if (adjustParamForPeriodInternal(t, &t)) {
    dbgWarn(5, sourceFile, "GHermiteSpline::evaluate cannot adjust parameter for periodicity");
    return ErrFailed;
  }
  int span;
  if (findSpanForParam(t, side, &span)) {
    dbgWarn(5, sourceFile, "GHermiteSpline::evaluate cannot determine parameter's span.");
    return ErrFailed;
  }
  gfx::SplinePiece const piece = getPiece(span);
  double const x = t - piece.start;
  XYZ const &c1 = piece.coeffs[1].sum, &c2 = piece.coeffs[2].sum, &c3 = piece.coeffs[3].sum;
  XYZ const derivs[4] = {piece.origin + x * (c1 + x * (c2 + x * c3)), c1 + x * (2 * c2 + (3 * x) * c3),
                         2 * c2 + (6 * x) * c3, 6 * c3};
  gfx::putDerivs(derivs, scale, pnt, deriv1, deriv2, deriv3);
  // vecUnit answers nonzero when the vector has no direction, so the usual case returns here.
  if (!unitTan || !vecUnit((scale * derivs[1]).data(), unitTan)) return ErrNone;
  // Just after a point where the first derivative vanishes, the curve sets off along its second
  // derivative. t is already raw and wrapped, hence false, and the null unitTan keeps this from
  // calling itself again.
  evaluate(false, t, nullptr, nullptr, unitTan, nullptr);  // at a cusp the second derivative tells
  if (vecUnit(unitTan, unitTan))
    dbgWarn(5, sourceFile, "Singular point of Hermite spline: cannot evaluate unit tangent.");
  return ErrNone;
}

void GHermiteSpline::evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2,
                              double* unitTan) const {
  evaluateInternal(normalized, t, ParamSide_Both, pnt, deriv1, deriv2, unitTan, nullptr);
}

Err GHermiteSpline::evaluateThirdDerivative(bool normalized, double t, double* deriv3) const {
  if (deriv3) vecZero(deriv3);
  // The third derivative is constant within a span and may jump at inner nodes, so only a curve of
  // one span has it everywhere.
  if (!isC3Continuous()) return ErrNotAvailable;
  return evaluateInternal(normalized, t, ParamSide_Both, nullptr, nullptr, nullptr, nullptr, deriv3);
}

// A periodic one goes round beyond its ends.
bool GHermiteSpline::hasPieces(double t0, double t1) const {
  // The sum is finite only if both parameters are; opposite infinities add up to NaN. Either order
  // of t0 and t1 works, as a row may have a negative step.
  if (getNumParams() < 2 || !std::isfinite(t0 + t1)) return false;
  double ends[2];
  getDefinitionBounds(ends);
  return !m_Periodic || (std::min(t0, t1) >= ends[0] && std::max(t0, t1) <= ends[1]);
}

// Needs a true answer from hasPieces for a range that holds t, since the result of the search
// isn't checked here and t isn't wrapped.
gfx::SplinePiece GHermiteSpline::getPieceAt(double t) const {
  int span;
  findSpanForParam(t, ParamSide_Both, &span);
  return getPiece(span);
}

void GHermiteSpline::evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const {
  // The last parameter is count - 1 steps on: from 0 with step 0.5, five points end at 2. A
  // periodic curve that leaves its nodes on the way is left to the base class.
  if (!hasPieces(start, start + (count - 1) * step)) return GCurve::evaluateRow(start, step, count, pnts, derivs);
  gfx::evaluateSplineRow(start, step, count, pnts, derivs, [this](double t) { return getPieceAt(t); });
}

double GHermiteSpline::lengthSlowlyComputed(double const* range, double tol) const {
  double ends[2];
  if (range) std::copy_n(range, 2, ends);
  else getGeomParamRange(ends);
  // The base class gets the original range, so a null one keeps its meaning there.
  if (!hasPieces(ends[0], ends[1])) return GCurve::lengthSlowlyComputed(range, tol);
  return gfx::measureSpline(ends[0], ends[1], tol, [this](double t) { return getPieceAt(t); });
}

void GHermiteSpline::dump(ADumpContext& out) const {
  GCurve::dump(out);
  // Without verbosity only the part of the base class is printed.
  if (out.getVerbosity() <= 0) return;
  out.printf(m_Periodic ? "   Spline periodic.\n" : "   Spline not periodic.\n");
  out.printf("    Spline has %d nodes.\n", getNumParams());
  for (SplineNode const& node : m_NodeArray) {
    double const *p = node.m_iPoint, *d = node.m_iTangent;
    out.printf("  parametr = %.2f\n", node.m_iParametr);
    out.printf("  Point    = (%.2f,%.2f,%.2f)\n", p[0], p[1], p[2]);
    out.printf("  Tangent  = (%.2f,%.2f,%.2f)\n", d[0], d[1], d[2]);
  }
}
