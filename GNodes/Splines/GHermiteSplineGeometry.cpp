// Hermite splines moved, cut, measured and compared.
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/SplinePiece.h"
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/HermitePiece.h"
#include <algorithm>
#include <cmath>
#include <memory>

// Works directly on the node array: moving and flipping rewrite the nodes in place, while split
// and convertToLine make new curves and leave this one alone. Boxes are built span by span from
// the exact range of each cubic, whereas the length is just a sum of chords. Bounds may trim the
// nodes or reach past them, so methods that depend on the extent take both the curve's range and
// that of its nodes into account.
static constexpr char sourceFile[] = "GNodes/GHermiteSpline";

void GHermiteSpline::flip(TrfParam* map) {
  // Parameters must ascend, so reversing the nodes goes with negating them: 0, 1, 3 becomes -3,
  // -1, 0. Tangents are derivatives by the parameter and change sign with it. map receives the
  // factor -1 and offset 0.
  std::reverse(m_NodeArray.begin(), m_NodeArray.end());
  for (SplineNode& node : m_NodeArray) {
    node.m_iParametr = -node.m_iParametr;
    vecScale(-1, node.m_iTangent, node.m_iTangent);
  }
  if (isBound()) flipEndParams(0);
  if (map) map->setVectors(-1, 0);
}

Err GHermiteSpline::transform(Trf const& trf, TrfParam* map) {
  if (map) map->setToIdentity();
  for (SplineNode& node : m_NodeArray) node.transform(trf);
  return ErrNone;
}

void GHermiteSpline::move(double const* vec) {
  // Tangents and parameters don't depend on where the curve lies and stay as they are.
  for (SplineNode& node : m_NodeArray) vecAdd(node.m_iPoint, vec, node.m_iPoint);
}

Err GHermiteSpline::split(bool normalized, double t, GCurve** first, GCurve** second) const {
  if (m_NodeArray.empty()) {
    dbgWarn(5, sourceFile, "Not enough points for Hermite spline.");
    return ErrFailed;
  }
  if (isBound() && passesSeam(m_endParams)) {  // the parts don't go round
    // The parts take their tag from the spline that is split, so the copy needs this one's.
    GHermiteSpline unwound(getTag());
    return unwind(m_endParams, &unwound) ? ErrFailed : unwound.split(normalized, t, first, second);
  }
  double ends[2], nodeEnds[2];
  getGeomParamRange(ends);
  getDefinitionBounds(nodeEnds);
  if (normalized) t = (1 - t) * ends[0] + t * ends[1];
  // The cut must lie inside the nodes by more than the tolerance, or one part would have no span.
  // Bounds past the nodes don't widen this.
  if (!(t > nodeEnds[0] + gfx::zeroTol && t < nodeEnds[1] - gfx::zeroTol)) return ErrEmptyRange;

  SplineNode cut(t);
  evaluate(false, t, cut.m_iPoint, cut.m_iTangent, nullptr, nullptr);
  auto before = std::make_unique<GHermiteSpline>(getTag()), after = std::make_unique<GHermiteSpline>(getTag());
  after->m_NodeArray.append(cut);
  for (SplineNode const& node : m_NodeArray) {
    // A node within tolerance of t goes to neither side, as the cut replaces it; keeping it would
    // leave a span of almost no length.
    if (node.m_iParametr < t - gfx::zeroTol) before->m_NodeArray.append(node);
    if (node.m_iParametr > t + gfx::zeroTol) after->m_NodeArray.append(node);
  }
  before->m_NodeArray.append(cut);
  // With bounds from 1 to 6 and a cut at 4 the parts get 1 to 4 and 4 to 6.
  before->boundCurve(std::min(ends[0], t), std::min(ends[1], t));
  after->boundCurve(std::max(ends[0], t), std::max(ends[1], t));
  // The caller owns the parts it asked for. A part that isn't wanted is deleted on return.
  if (first) *first = before.release();
  if (second) *second = after.release();
  return ErrNone;
}

// Treats each coordinate as a cubic over 0 to 1, hence the tangents times h. For values 0 and 0,
// tangents 1 and -1 and h = 4 it is 4u - 4u^2, so the range is 0 to 1 though both ends are 0. On
// bad input a box that is given stays inside out, with min above max.
void GHermiteSpline::segmentBBox(SplineNode const& a, SplineNode const& b, double* min, double* max) {
  if (min) std::fill_n(min, 3, gfx::noValue);
  if (max) std::fill_n(max, 3, -gfx::noValue);
  if (!min || !max) {
    dbgWarn(8, sourceFile, "Invalid input for GHermiteSpline::segmentBBox.");
    return;
  }
  double const length = b.m_iParametr - a.m_iParametr;
  double const h = length < gfx::zeroTol ? 0 : length;  // then only the two points count
  for (int i = 0; i < 3; ++i)
    gfx::HermitePiece{a.m_iPoint[i], b.m_iPoint[i], h * a.m_iTangent[i], h * b.m_iTangent[i]}.getRange(&min[i],
                                                                                                       &max[i]);
}

bool GHermiteSpline::computeSegmentBBox(double t0, double t1, double* min, double* max) const {
  if (min) std::fill_n(min, 3, gfx::noValue);
  if (max) std::fill_n(max, 3, -gfx::noValue);
  if (!min || !max || !(t1 > t0)) {
    dbgWarn(5, sourceFile, "Invalid input for GHermiteSpline::computeSegmentBBox.");
    return false;
  }
  if (getNumParams() < 2) {
    dbgWarn(5, sourceFile, "Not enough points for Hermite spline.");
    return false;
  }
  double ends[2];
  getDefinitionBounds(ends);
  if (m_Periodic && (t0 < ends[0] || t1 > ends[1])) {  // goes round: take all of it
    t0 = ends[0];
    t1 = ends[1];
  }
  // Node by node. What lies beyond the first and last one belongs to their spans.
  Outline box;
  // start moves on to the end of each piece. With nodes at 0, 1 and 3 the range -1 to 4 falls into
  // -1 to 1 and 1 to 4; for 1.5 to 2 the first span is skipped, as it ends before start.
  double start = t0;
  for (int i = 1; i < getNumParams() && start < t1; ++i) {
    bool const isLast = i == getNumParams() - 1;
    double const end = isLast ? t1 : std::min(t1, m_NodeArray[i].m_iParametr);
    if (!(end > start)) continue;
    SplineNode nodes[2];
    double corners[2][3];
    for (int k = 0; k < 2; ++k) {
      nodes[k].m_iParametr = k == 0 ? start : end;
      // The sides face inwards, so at a node both ends are evaluated on the piece being measured
      // and not on its neighbour.
      evaluateInternal(false, nodes[k].m_iParametr, k == 0 ? ParamSide_Larger : ParamSide_Smaller, nodes[k].m_iPoint,
                       nodes[k].m_iTangent, nullptr, nullptr, nullptr);
    }
    segmentBBox(nodes[0], nodes[1], corners[0], corners[1]);
    box.addPoint(corners[0]);
    box.addPoint(corners[1]);
    start = end;
  }
  std::copy_n(box[0].data(), 3, min);
  std::copy_n(box[1].data(), 3, max);
  return true;
}

double GHermiteSpline::approxLength(bool* exact, double const* range) const {
  if (exact) *exact = false;
  if (range && range[1] - range[0] < gfx::zeroTol) return 0;
  if (getNumParams() < 2) {
    dbgWarn(8, sourceFile, "Not enough points for Hermite spline.");
    return 0;
  }
  double length = 0;
  // Chords are never longer than the curve, so this is a lower estimate, and exact stays false.
  for (int i = 1; i < getNumParams(); ++i) length += vecDist(m_NodeArray[i - 1].m_iPoint, m_NodeArray[i].m_iPoint);
  if (!isBound()) return length;

  double ends[2];
  getDefinitionBounds(ends);
  return length * gfx::getShareOfLength(sourceFile, "Hermite spline", range ? range : m_endParams, ends);
}

// Given isLine, it only answers the question and returns null; otherwise the caller gets a new
// line to own, or null if the curve isn't straight. A curve whose ends meet has no direction and
// doesn't qualify.
GCurve* GHermiteSpline::convertToLine(bool* isLine) const {
  constexpr double tenthDegreeCosine = 0.9999984769129011;
  if (isLine) *isLine = false;
  if (m_Periodic || getNumParams() < 2) return nullptr;
  double const eps = TessEpsCntrl().getVertexEps();
  XYZ const ends[2] = {XYZ(m_NodeArray[0].m_iPoint), XYZ(m_NodeArray.back().m_iPoint)};
  XYZ direction, tangent;
  if ((ends[1] - ends[0]).unit(&direction)) return nullptr;
  for (SplineNode const& node : m_NodeArray) {
    bool const isInner = &node != m_NodeArray.begin() && &node != &m_NodeArray.back();
    if (isInner && linePntDist(ends[0].data(), direction.data(), node.m_iPoint) > eps / 10) return nullptr;
    // The tangent must also point forwards, within a tenth of a degree, so a curve that doubles
    // back along its own line is turned down.
    if (vecUnit(node.m_iTangent, tangent.data()) || tangent.dot(direction) < tenthDegreeCosine) return nullptr;
  }
  if (isLine) {
    *isLine = true;
    return nullptr;
  }
  double range[2];
  XYZ lineEnds[2];
  getGeomParamRange(range);
  // The line runs between the curve's bounds, which needn't be its end nodes.
  for (int i = 0; i < 2; ++i) evaluate(false, range[i], lineEnds[i].data(), nullptr, nullptr, nullptr);
  return new GLine(lineEnds, getTag());
}

// The third derivative of a cubic is constant within a span and may jump at a node, so side
// matters there. The result is 0 where torsion can't be computed.
double GHermiteSpline::torsion(double t, double const* deriv1, double const* deriv2, ParamSide side,
                               bool normalized) const {
  double deriv3[3], result;
  evaluateInternal(normalized, t, side, nullptr, nullptr, nullptr, nullptr, deriv3);
  return computeTorsionFromDerivs(deriv1, deriv2, deriv3, &result) ? 0 : result;
}

double GHermiteSpline::torsion(double t, ParamSide side, bool normalized) const {
  double deriv1[3], deriv2[3];
  evaluateInternal(normalized, t, side, nullptr, deriv1, deriv2, nullptr, nullptr);
  return torsion(t, deriv1, deriv2, side, normalized);
}

// Tells whether b is a shifted by one vector, with the same parameters and tangents node by node.
// ErrNone with parallel false is a proper no, not a failure. offset leads from a to b and stays
// zero unless the answer is yes.
Err hermiteSplinesAreParallel(GHermiteSpline const* a, GHermiteSpline const* b, bool* parallel, double offset[3],
                              bool compareBounds) {
  if (parallel) *parallel = false;
  if (offset) vecZero(offset);
  if (!a || !b || !parallel || (compareBounds && !(a->isBound() && b->isBound()))) {
    dbgWarn(5, sourceFile, "Invalid input for hermiteSplinesAreParallel.");
    return ErrInvalidInput;
  }
  Arr<SplineNode> const &nodes = a->getNodes(), &others = b->getNodes();
  if (nodes.size() != others.size() || a->isPeriodic() != b->isPeriodic() || nodes.empty()) return ErrNone;
  auto const agree = [](double x, double y) { return std::abs(x - y) <= gfx::zeroTol; };
  // The first pair of nodes fixes the shift and the others have to confirm it: if a starts at (0,
  // 0, 0) and b at (0, 0, 5), all of b's points must lie 5 higher.
  XYZ const shift = XYZ(others[0].m_iPoint) - XYZ(nodes[0].m_iPoint);
  for (int i = 0; i < nodes.size(); ++i) {
    XYZ const point = XYZ(nodes[i].m_iPoint) + shift, tangent(nodes[i].m_iTangent);
    if (!agree(nodes[i].m_iParametr, others[i].m_iParametr) || !(XYZ(others[i].m_iPoint) - point).isZero() ||
        !(XYZ(others[i].m_iTangent) - tangent).isZero())
      return ErrNone;
  }
  for (int end = 0; compareBounds && end < 2; ++end)
    if (!agree(a->getEndParam(end), b->getEndParam(end))) return ErrNone;
  if (offset) std::copy_n(shift.data(), 3, offset);
  *parallel = true;
  return ErrNone;
}
