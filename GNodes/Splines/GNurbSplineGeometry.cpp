// NURBS splines moved, cut and measured.
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "GNodes/Splines/SplinePiece.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Integrate.h"
#include <algorithm>
#include <cmath>
#include <memory>

static constexpr char sourceFile[] = "GNodes/GNurbSpline";

void GNurbSpline::flip(TrfParam* map) {
  double bounds[2];
  getDefinitionBounds(bounds);
  double const sum = bounds[0] + bounds[1];
  std::reverse(m_ctrlPoints.begin(), m_ctrlPoints.end());
  std::reverse(m_Knots.begin(), m_Knots.end());
  // Reversed knots fall; taking them from the sum makes them rise again over the same range. With
  // the sum 3, 0 0 0 1 3 3 3 becomes 0 0 0 2 3 3 3. The end parameters and the map have to use the
  // same sum to stay in step with the knots.
  for (double& knot : m_Knots) knot = sum - knot;
  if (isBound()) flipEndParams(sum);
  if (map) map->setVectors(-1, sum);
}

Err GNurbSpline::transform(Trf const& trf, TrfParam* map) {
  if (map) map->setToIdentity();
  // The coordinates aren't multiplied by the weights, so moving the points is enough. Weights and
  // knots stay, and with them the parameter of each place on the curve, hence the identity map.
  for (WPoint& point : m_ctrlPoints) trf.transformPoint(point.m_Point, point.m_Point);
  return ErrNone;
}

void GNurbSpline::move(double const* vec) {
  for (WPoint& point : m_ctrlPoints) vecAdd(point.m_Point, vec, point.m_Point);
}

// Knot by knot. Each one has an influence on `degree` control points, which move towards those before them.
void GNurbSpline::refineKnotVector(Arr<double> const& newKnots) {
  if (!hasFittingCounts()) return;
  for (double const u : newKnots) {
    // Knots outside the natural bounds, or that are not numbers, are skipped without a warning.
    if (!(u >= m_Knots[m_Degree] && u <= m_Knots[m_ctrlPoints.size()])) continue;
    // Looked up anew for each knot, because the one before has shifted the indices.
    int const span = findSpan(u, false);
    m_ctrlPoints.insert(span + 1);
    m_ctrlPoints[span + 1] = m_ctrlPoints[span];
    // Goes downwards because each point is mixed with the old value of the one before it. With
    // degree 2, the knots 0 0 0 1 1 1 and equal weights, u = 0.5 turns the points 0, 1, 2 into 0,
    // 0.5, 1.5, 2. The lengths refer to the old knots, so u is inserted only after this loop.
    for (int i = span; i > span - m_Degree; --i) {
      WPoint const& before = m_ctrlPoints[i - 1];
      WPoint& point = m_ctrlPoints[i];
      double const length = m_Knots[i + m_Degree] - m_Knots[i];
      double const share = length > gfx::zeroTol ? (u - m_Knots[i]) / length : 0;
      // The weights are mixed by share, and the points by share times weight, which leaves a
      // rational curve unchanged. With positive weights and a share from 0 to 1, w can't be zero.
      double const own = share * point.m_w, w = own + (1 - share) * before.m_w;
      for (int c = 0; c < 3; ++c)
        point.m_Point[c] = before.m_Point[c] + own / w * (point.m_Point[c] - before.m_Point[c]);
      point.m_w = w;
    }
    *m_Knots.insert(span + 1) = u;
  }
}

Err GNurbSpline::split(bool normalized, double t, GCurve** first, GCurve** second) const {
  if (!hasFittingCounts()) return ErrEmptyRange;
  double ends[2];
  getGeomParamRange(ends);
  // Normalized means relative to the bounds of the curve, while isInside below tests against the
  // natural bounds.
  if (normalized) t = (1 - t) * ends[0] + t * ends[1];
  auto const isInside = [this](double u) {
    return u > m_Knots[m_Degree] + gfx::zeroTol && u < m_Knots[m_ctrlPoints.size()] - gfx::zeroTol;
  };
  if (!isInside(t)) return ErrEmptyRange;

  // A knot so near that no piece is left between it and t. At a cusp the speed alone would say so of any knot.
  double const eps = TessEpsCntrl().getVertexEps();
  int span = findSpan(t, false);
  double pnt[3], deriv[3], knotPnt[3];
  evaluate(false, t, pnt, deriv, nullptr, nullptr);
  for (double const knot : {m_Knots[span], m_Knots[span + 1]}) {
    evaluate(false, knot, knotPnt, nullptr, nullptr, nullptr);
    // Both tests must pass: a curve that returns to the same place also has a small distance,
    // though a whole loop lies in between.
    if (std::abs(t - knot) * vecLength(deriv) >= eps || vecDist(pnt, knotPnt) >= eps) continue;
    t = knot;
    break;
  }
  // Tested again because t may have moved to the first or last knot, where one part would be
  // empty.
  if (!isInside(t)) return ErrEmptyRange;

  // A knot that occurs degree + 1 times parts the curve.
  std::unique_ptr<GNurbSpline> parts[2] = {std::unique_ptr<GNurbSpline>(copyVirtual()),
                                           std::unique_ptr<GNurbSpline>(copyVirtual())};
  GNurbSpline &before = *parts[0], &after = *parts[1];
  span = findSpan(t, false);
  // findSpan gives the last of several equal knots, so counting backwards from it finds them all.
  // With degree 3 and a knot that is there once, three are added to make four.
  int const numThere = t == m_Knots[span] ? findMult(span) : 0;
  Arr<double> newKnots;
  for (int i = numThere; i <= m_Degree; ++i) newKnots.append(t);
  before.refineKnotVector(newKnots);
  after = before;
  // This is the index of the first knot at t and also the number of points before the cut. Degree
  // 2 with 0 0 0 1 1 1 cut at 0.5 has the knots 0 0 0 0.5 0.5 0.5 1 1 1 and 6 points; the span is
  // 5, so each part gets 3 points, and both keep the three knots at 0.5.
  int const numBefore = before.findSpan(t, false) - m_Degree;
  after.m_ctrlPoints.remove(0, numBefore);
  after.m_Knots.remove(0, numBefore);
  before.resize(numBefore, m_Degree);
  // Each part keeps its share of the old bounds: 0 to 4 cut at 1 gives 0 to 1 and 1 to 4.
  before.boundCurve(std::min(ends[0], t), std::min(ends[1], t));
  after.boundCurve(std::max(ends[0], t), std::max(ends[1], t));
  GCurve** const results[2] = {first, second};
  for (int i = 0; i < 2; ++i) {
    parts[i]->m_Closed = false;
    // The caller owns what is released here; a part that nobody asked for is deleted with parts.
    if (results[i]) *results[i] = parts[i].release();
  }
  return ErrNone;
}

bool GNurbSpline::computeSegmentBBox(double t0, double t1, double* min, double* max) const {
  bool const isCurve = hasFittingCounts();
  Outline box;
  if (isCurve) {
    // A span is shaped by the m_Degree points before it and the one with its own index. With
    // degree 3, the spans 4 to 5 need the points 1 to 5, and with positive weights the curve stays
    // within their box.
    int const first = findSpan(t0, false) - m_Degree, last = findSpan(t1, false);
    if (first > last) return true;
    for (int i = first; i <= last; ++i) box.addPoint(m_ctrlPoints[i].m_Point);
    if (t0 < m_Knots[m_Degree]) addExtensionToBox(0, t0, &box);
    if (t1 > m_Knots[m_ctrlPoints.size()]) addExtensionToBox(1, t1, &box);
  }
  std::copy_n(box[0].data(), 3, min);
  std::copy_n(box[1].data(), 3, max);
  return isCurve;
}

Err GNurbSpline::getCtrlPtRangeForBounds(int range[2]) const {
  // All points are the answer for a curve without bounds, and also what remains in range after a
  // failure, so getConst3DPointAccessor can go on with them.
  range[0] = 0;
  range[1] = m_ctrlPoints.size() - 1;
  if (!isBound()) return ErrNone;
  if (!hasFittingCounts()) {
    dbgWarn(5, sourceFile, "Invalid indices in GNurbSpline::getCtrlPtRangeForBounds.");
    return ErrFailed;
  }
  int const spans[2] = {findSpan(m_endParams[0], false), findSpan(m_endParams[1], false)};
  if (spans[0] > spans[1]) {
    dbgWarn(5, sourceFile, "GNurbSpline has bad bounds, or findSpan failed.");
    return ErrFailed;
  }
  range[0] = spans[0] - m_Degree;
  range[1] = spans[1];
  return ErrNone;
}

GNurbSpline::ConstPoint3DAccessor GNurbSpline::getConst3DPointAccessor(bool restrictToBounds) const {
  int range[2] = {0, m_ctrlPoints.size() - 1};
  if (restrictToBounds && getCtrlPtRangeForBounds(range))
    dbgWarn(8, sourceFile, "getCtrlPtRangeForBounds failed in GNurbSpline::getConst3DPointAccessor.");
  return {&m_ctrlPoints, &WPoint::getPoint, range[0], range[1]};
}

double GNurbSpline::approxLength(bool* exact, double const* range) const {
  constexpr double accuracy = 0.01;
  if (exact) *exact = false;
  if (range && range[1] - range[0] < gfx::zeroTol) {
    dbgWarn(8, sourceFile, "Invalid input for GNurbSpline::approxLength.");
    return 0;
  }
  if (!hasFittingCounts()) return 0;
  double polygon = 0, length = 0;  // the curve isn't longer than the polygon of its control points
  int const numPoints = m_ctrlPoints.size();
  for (int i = 1; i < numPoints; ++i) polygon += vecDist(m_ctrlPoints[i - 1].m_Point, m_ctrlPoints[i].m_Point);
  // The tolerance is shared among the spans, so that their errors add up to a hundredth of the
  // polygon at most: a polygon of 10 with 7 points and degree 3 has 4 spans with 0.025 each.
  double const tol = accuracy * polygon / (numPoints - m_Degree);
  auto const speed = [this](double t) {
    double deriv[3];
    evaluate(false, t, nullptr, deriv, nullptr, nullptr);
    return vecLength(deriv);
  };
  for (int span = m_Degree; span < numPoints; ++span) {
    double const start = m_Knots[span], end = m_Knots[span + 1];
    double piece = 0;
    // Repeated knots leave spans without length, which add nothing. Degrees too high for a
    // SplinePiece are integrated from the speed instead.
    if (start < end && m_Degree <= gfx::SplinePiece::maxDegree) piece = getPiece(span).computeLength(start, end, tol);
    else if (start < end) integrate(speed, start, end, tol, &piece);
    length += piece;
  }
  if (!isBound()) return length;
  double knots[2];
  getNaturalBounds(knots);
  // The whole natural range has been measured, and only a share of it is returned, whereas
  // lengthSlowlyComputed measures the range itself.
  return length * gfx::getShareOfLength(sourceFile, "GNurbSpline", range ? range : m_endParams, knots);
}
