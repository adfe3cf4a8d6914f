// In how many dimensions a Hermite spline lies, where it isn't smooth, and how fast it may be.
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/HermiteSegment.h"
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Roots.h"
#include <algorithm>
#include <cmath>

// Answers questions about the shape of a spline stored as nodes of parameter, point and tangent,
// with one cubic between neighbours. The dimension queries gather points and scaled tangents in an
// AffineSpan and watch its dimension rise; the partition cuts the curve where it does, and
// setFrames then lays frames along the pieces. The searches for singular and degenerate points
// hand pairs of nodes to one segment routine. Where the range of a periodic spline crosses the
// seam, unwind first makes a copy that runs straight on, and the method calls itself on that copy.
static constexpr char sourceFile[] = "GNodes/GHermiteSpline";

static Err fail(char const* message) {
  dbgWarn(5, sourceFile, "%s", message);
  return ErrFailed;
}
static Err refuse(char const* message) {
  dbgWarn(5, sourceFile, "%s", message);
  return ErrInvalidInput;
}

// --- Periodic splines that go on past their seam

bool GHermiteSpline::passesSeam(double const range[2]) const {
  // An open spline that is bound past its nodes goes on along its end spans, so only periodic ones
  // count here. The tolerance keeps a bound that misses the seam by rounding from causing a copy.
  double ends[2];
  getDefinitionBounds(ends);
  return m_Periodic && (range[0] < ends[0] - gfx::zeroTol || range[1] > ends[1] + gfx::zeroTol);
}

// Lays out whole turns of nodes until they cover the range, then bounds the copy to it. Parameters
// keep their values, so results from the copy need no mapping back. The copy's nodes reach both
// bounds, so passesSeam is false for it and a method that calls itself on it goes no deeper.
Err GHermiteSpline::unwind(double const range[2], GHermiteSpline* unwound) const {
  constexpr int maxSpans = 1 << 20;
  double ends[2];
  getDefinitionBounds(ends);
  double const period = ends[1] - ends[0];
  // With nodes from 0 to 4 and a range from 3 to 9, firstTurn is floor(3 / 4) = 0 and numTurns is
  // ceil(9 / 4) - 0 = 3, so the copy runs from 0 to 12. The tolerances keep a bound on a seam from
  // bringing in an extra turn.
  double const firstTurn = std::floor((range[0] + gfx::zeroTol - ends[0]) / period);
  double const numTurns = std::ceil((range[1] - gfx::zeroTol - ends[0]) / period) - firstTurn;
  int const numSpans = getNumParams() - 1;
  // The negated comparison also refuses the NaN that a period of zero can give.
  if (!(numTurns * numSpans <= maxSpans)) return refuse("Hermite spline goes round too many times.");
  // Later turns leave out node 0: it stands where the turn before ended, and taking both would
  // make a span of length zero.
  for (int turn = 0; turn < numTurns; ++turn)
    for (int i = turn == 0 ? 0 : 1; i <= numSpans; ++i) {
      unwound->m_NodeArray.append(m_NodeArray[i]);
      unwound->m_NodeArray.back().m_iParametr += (firstTurn + turn) * period;
    }
  unwound->boundCurve(range);
  return unwound->isValid() ? ErrNone : ErrFailed;
}

// --- Affine spans

// A tangent counts by how far it leads until the next node.
Err GHermiteSpline::addNodeToAffineSpan(int nodeIdx, TessEpsCntrl const& eps, AffineSpan& span) const {
  int const last = getNumParams() - 1;
  if (nodeIdx < 0 || nodeIdx > last || last < 1) return refuse("Invalid input for addNodeToAffineSpan.");
  SplineNode const& node = m_NodeArray[nodeIdx];
  if (span.addPointToSpan(eps.getVertexEps(), node.m_iPoint)) return ErrFailed;
  // The last node has no next one and takes the interval before it: nodes at 0, 1 and 3 give the
  // factors 1, 2 and 2. The scaled tangent is a length in space, so the tolerance for points fits
  // it too.
  int const next = std::min(nodeIdx + 1, last);
  double const h = m_NodeArray[next].m_iParametr - m_NodeArray[next - 1].m_iParametr;
  if (!(h > gfx::zeroTol)) return fail("Degenerate or inverted parameter interval.");
  double step[3];
  vecScale(h, node.m_iTangent, step);
  return span.addVectorToBasis(eps.getVertexEps(), step) ? ErrFailed : ErrNone;
}

// A cubic lies in the span of its two end points and end tangents, so adding both nodes is enough.
Err GHermiteSpline::findAffineSpanOfHermiteSegment(int segIdx, TessEpsCntrl const& eps, AffineSpan* span) const {
  if (segIdx < 0 || segIdx > getNumParams() - 2 || !span)
    return refuse("Invalid input for findAffineSpanOfHermiteSegment.");
  span->clear();
  return addNodeToAffineSpan(segIdx, eps, *span) || addNodeToAffineSpan(segIdx + 1, eps, *span) ? ErrFailed : ErrNone;
}

Err GHermiteSpline::findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const {
  if (dim) *dim = 0;
  if (origin) vecZero(origin);
  if (dirs) std::fill_n(dirs[0], 9, 0.0);
  int const last = getNumParams() - 1;
  if (last < 1) {
    dbgWarn(8, sourceFile, "Invalid GHermiteSpline.");
    return ErrInvalidInput;
  }
  if (isBound() && passesSeam(m_endParams)) {
    GHermiteSpline unwound;
    return unwind(m_endParams, &unwound) ? ErrFailed : unwound.findAffineSpan(dim, origin, dirs);
  }
  TessEpsCntrl const control;
  double const eps = control.getVertexEps();
  AffineSpan span;
  int range[2];
  if (findAffineSpanOfPoints(getConst3DPointAccessor(true), eps, &span) || getNodeRangeForBounds(range, true))
    return ErrFailed;
  for (int i = range[0]; i <= range[1] && span.dimension < 3; ++i) {
    // An inner tangent is scaled by the mean of the intervals beside it, an end tangent by its one
    // interval: nodes at 0, 1 and 3 give 1, 3 / 2 = 1.5 and 2. As last is at least 1, the divisor
    // isn't zero.
    int const before = std::max(i - 1, 0), after = std::min(i + 1, last);
    double step[3];
    vecScale((m_NodeArray[after].m_iParametr - m_NodeArray[before].m_iParametr) / (after - before),
             m_NodeArray[i].m_iTangent, step);
    if (span.addVectorToBasis(eps, step)) return ErrFailed;
  }
  if (span.dimension < 3 && addExtensionsToAffineSpan(this, &control, &span)) return ErrFailed;
  if (dim) *dim = span.dimension;
  if (origin) std::copy_n(span.frame.origin_, 3, origin);
  if (dirs) std::copy_n(span.frame.basis_[0], 9, dirs[0]);
  return ErrNone;
}

// Cuts the curve into consecutive segments, each with its own span; a null range means the curve's
// own bounds. With allowGrowth a segment may rise to dimension 2 as it goes on, and a cut comes
// only where it would rise to 3.
Err GHermiteSpline::findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                                 double const* range, bool wantFrames, bool allowGrowth) const {
  segments.clear();
  if (getNumParams() < 2) return refuse("Invalid Hermite spline curve.");
  double bounds[2], ends[2];
  if (range) std::copy_n(range, 2, bounds);
  else if (getGeomParamRange(bounds)) return ErrFailed;
  if (!(bounds[1] > bounds[0] + gfx::zeroTol)) return refuse("Inverted or degenerate curve bounds.");

  if (passesSeam(bounds)) {
    GHermiteSpline unwound;
    return unwind(bounds, &unwound)
               ? ErrFailed
               : unwound.findEquidimensionalPartition(eps, segments, nullptr, wantFrames, allowGrowth);
  }

  getDefinitionBounds(ends);
  bool const isBeyond[2] = {bounds[0]<ends[0] - gfx::zeroTol, bounds[1]> ends[1] + gfx::zeroTol};
  if (range && (isBeyond[0] || isBeyond[1])) {
    // The same curve with its first and last node moved out
    GHermiteSpline longer(*this);
    for (int end = 0; end < 2; ++end) {
      if (!isBeyond[end]) continue;
      SplineNode& node = end == 0 ? longer.m_NodeArray[0] : longer.m_NodeArray.back();
      node.m_iParametr = bounds[end];
      // Reads from this spline and writes to the copy, so moving the first node can't disturb the
      // reading for the last. The new end point and tangent lie on the same cubic, which just gets
      // a longer interval. The call below passes no range and so doesn't come back to this branch.
      evaluate(false, bounds[end], node.m_iPoint, node.m_iTangent, nullptr, nullptr);
    }
    longer.boundCurve(bounds);
    return longer.findEquidimensionalPartition(eps, segments, nullptr, wantFrames, allowGrowth);
  }

  int first, last;
  if (findSpanForParam(bounds[0], ParamSide_Larger, &first) || findSpanForParam(bounds[1], ParamSide_Smaller, &last))
    return ErrFailed;
  // Runs parallel to segments: entry k is the node where the first span of segment k begins.
  // setFrames relies on this.
  gfx::InlineArr<int, 16> startNodes;
  AffineSpan span;  // of the nodes since the current segment began
  auto const begin = [&](int node, double param) {
    startNodes.append(node);
    segments.extend()->startParam = param;
    span.clear();
    return addNodeToAffineSpan(node, eps, span);
  };
  if (begin(first, bounds[0])) return ErrFailed;
  // Span i joins nodes i and i + 1. If spans 0 and 1 are straight and span 2 bends in a plane, a
  // line ends at node 2 and a flat segment starts there; with allowGrowth all three make one flat
  // segment. The span only gathers within a segment, so a straight run after a bend in the same
  // plane starts nothing new.
  for (int i = first; i <= last; ++i) {
    SplineNode const& next = m_NodeArray[i + 1];
    if (addNodeToAffineSpan(i + 1, eps, span)) return ErrFailed;
    // A tangent that is too short to leave the span may still point out of it.
    double unitTan[3];
    // A unit vector says nothing about distance, so it is added with zeroTol instead of the vertex
    // tolerance. A tangent without direction is passed over.
    if (span.dimension < 3 && !vecUnit(next.m_iTangent, unitTan) &&
        !almostEqual(vecDot(unitTan, span[span.dimension]), 0) && span.addVectorToBasis(gfx::zeroTol, unitTan))
      return ErrFailed;

    EquidimensionalCurveSegment& segment = segments.back();
    bool const mayGrow = allowGrowth && segment.dimension() < span.dimension && span.dimension < 3;
    // The first span of a segment is taken whatever its dimension; otherwise the repeated step
    // below would cut at the same node forever. From the second span on, segment.span still holds
    // the state before span i, so a difference means that this span raised the dimension.
    if (i > startNodes.back() && span.dimension != segment.dimension() && !mayGrow) {
      if (begin(i, m_NodeArray[i].m_iParametr)) return ErrFailed;
      --i;  // once more, as the first span of the new segment
      continue;
    }
    segment.endParam = next.m_iParametr;
    segment.span = span;
  }
  segments.back().endParam = bounds[1];
  return wantFrames ? setFrames(segments.data(), startNodes, bounds[0]) : ErrNone;
}

// Each segment's frame stands at its start, with x along the curve and, where the curve is flat or straight, z across.
Err GHermiteSpline::setFrames(EquidimensionalCurveSegment* segments, Arr<int> const& startNodes, double start) const {
  for (int i = 0; i < startNodes.size(); ++i) {
    SplineNode const& node = m_NodeArray[startNodes[i]];
    // Only the first segment can begin between two nodes. A start within tolerance of its node
    // gives way to the node's parameter.
    double const param = i == 0 && std::abs(start - node.m_iParametr) >= gfx::zeroTol ? start : node.m_iParametr;
    Frame& frame = segments[i].span.frame;
    double deriv1[3], deriv2[3];
    evaluateInternal(false, param, ParamSide_Larger, frame.origin_, deriv1, deriv2, nullptr, nullptr);
    double(&x)[3] = frame.basis_[0], (&y)[3] = frame.basis_[1], (&z)[3] = frame.basis_[2];
    double unitTan[3];
    if (vecUnit(deriv1, unitTan)) return fail("Singular Hermite spline curve.");
    if (segments[i].dimension() == 0) continue;
    std::copy_n(unitTan, 3, x);
    // In space z is at right angles to the first two derivatives, and there is none if they are
    // parallel. A line or plane keeps the z of its span, which is already across x. Then y = z
    // cross x completes a right-handed frame: x = (1, 0, 0) and z = (0, 0, 1) give y = (0, 1, 0).
    if (segments[i].dimension() == 3 && vecCrossUnit(x, deriv2, z))
      return fail("Inconsistency in GHermiteSpline::findEquidimensionalPartition.");
    vecCross(z, x, y);
  }
  return ErrNone;
}

// --- Singular points

Err GHermiteSpline::findSingularitiesAndSelfIntersections(bool* singular, bool* selfIntersecting,
                                                          Arr<double>* params) const {
  // Looks at one segment at a time, so selfIntersecting tells of a segment that meets itself, not
  // of two that cross. The outputs may be null and are reset before anything can fail.
  if (singular) *singular = false;
  if (selfIntersecting) *selfIntersecting = false;
  if (params) params->clear();
  if (isDegenerate(TessEpsCntrl().getVertexEps())) return ErrDegenerate;
  if (getNumParams() < 2) return fail("Invalid GHermiteSpline.");
  if (isBound() && passesSeam(m_endParams)) {
    GHermiteSpline unwound;
    return unwind(m_endParams, &unwound)
               ? ErrFailed
               : unwound.findSingularitiesAndSelfIntersections(singular, selfIntersecting, params);
  }

  // ErrDegenerate from a single segment doesn't stop the search, as a curve that is degenerate as
  // a whole has already been sent back above.
  auto const examine = [&](SplineNode const& a, SplineNode const& b) {
    bool isSingular, meetsItself;
    Err const err =
        findSegmentSingularitiesAndSelfIntersections(a.m_iParametr, b.m_iParametr, a.m_iPoint, b.m_iPoint, a.m_iTangent,
                                                     b.m_iTangent, &isSingular, &meetsItself, params, true);
    if (singular && isSingular) *singular = true;
    if (selfIntersecting && meetsItself) *selfIntersecting = true;
    return err == ErrNone || err == ErrDegenerate;
  };
  for (int i = 1; i < getNumParams(); ++i)
    if (!examine(m_NodeArray[i - 1], m_NodeArray[i])) return ErrFailed;
  // Beyond the nodes
  for (int end = 0; end < 2 && isBound(); ++end) {
    SplineNode const& node = end == 0 ? m_NodeArray[0] : m_NodeArray.back();
    SplineNode outer(m_endParams[end]);
    double const length = end == 0 ? node.m_iParametr - outer.m_iParametr : outer.m_iParametr - node.m_iParametr;
    if (length <= gfx::zeroTol) continue;
    evaluate(false, outer.m_iParametr, outer.m_iPoint, outer.m_iTangent, nullptr, nullptr);
    if (!(end == 0 ? examine(outer, node) : examine(node, outer))) return ErrFailed;
  }
  if (params) {
    // A point at a node may be found from both sides. unique compares neighbours only, so the
    // values must be sorted first.
    std::sort(params->begin(), params->end());
    double* const end =
        std::unique(params->begin(), params->end(), [](double a, double b) { return b - a < gfx::zeroTol; });
    params->removeLast(int(params->end() - end));
  }
  return ErrNone;
}

// Finds the parameters, two at most, where a flat segment has no curvature. ErrNotAvailable means
// that there are none to give: the segment isn't flat, is straight, or bends one way throughout.
// span is filled in these cases too.
Err GHermiteSpline::findDegeneratePointsOfHermiteSegment(int segIdx, TessEpsCntrl const& eps,
                                                         BoundedArr<double, 2>& params, AffineSpan* span) const {
  params.clear();
  if (segIdx < 0 || segIdx > getNumParams() - 2)
    return refuse("Invalid input for findDegeneratePointsOfHermiteSegment.");
  SplineNode const &a = m_NodeArray[segIdx], &b = m_NodeArray[segIdx + 1];
  double const h = b.m_iParametr - a.m_iParametr;
  if (!(h > gfx::zeroTol)) return refuse("Inverted or degenerate parameter range.");
  AffineSpan own;
  if (findAffineSpanOfHermiteSegment(segIdx, eps, &own)) return ErrFailed;
  if (span) *span = own;
  if (own.dimension == 0) return ErrDegenerate;
  if (own.dimension != 2) return ErrNotAvailable;
  bool singular, meetsItself;
  if (findSegmentSingularitiesAndSelfIntersections(a.m_iParametr, b.m_iParametr, a.m_iPoint, b.m_iPoint, a.m_iTangent,
                                                   b.m_iTangent, &singular, &meetsItself, nullptr, false))
    return singular ? ErrDegenerate : ErrFailed;

  // It bends neither way where the first derivative has the direction of the second.
  gfx::HermiteSegment const segment(h, a.m_iPoint, b.m_iPoint, a.m_iTangent, b.m_iTangent);
  auto const volume = [&](int i, int k) { return vecVolume(segment.c[i].data(), segment.c[k].data(), own[2]); };
  // With p = c0 + c1 u + c2 u^2 + c3 u^3 and [ik] for volume(i, k), p' cross p'' along the normal
  // is 2[12] + 6[13] u + 6[23] u^2; the last term is 12[23] - 6[23]. For c1 = (1, 0.5), c2 = (0,
  // -1.5) and c3 = (0, 1) the coefficients are -3, 6 and 0, so u = 0.5.
  double const coeffs[3] = {2 * volume(1, 2), 6 * volume(1, 3), 6 * volume(2, 3)};
  double roots[2];
  // The factor h measures the tolerance in the spline's parameter instead of u. On a segment from
  // 4 to 6, u = 0.5 gives 4 + 2 * 0.5 = 5.
  for (int i = 0, n = quadraticEqnRoots(coeffs, roots); i < n; ++i)
    if (std::abs(roots[i] - 0.5) * h <= h / 2 + gfx::zeroTol) params.append(a.m_iParametr + h * roots[i]);
  return params.empty() ? ErrNotAvailable : ErrNone;
}

// --- Derivatives

double GHermiteSpline::getDerivBound(int order) const {
  if (order < 1) {
    dbgWarn(8, sourceFile, "Invalid input for GHermiteSpline::getDerivBound");
    return 0;
  }
  // Derivatives of a cubic above the third vanish, so this 0 is a true bound; the zeros returned
  // with a warning mean that there is no answer.
  if (order > 3) return 0;
  if (getNumParams() < 2) {
    dbgWarn(8, sourceFile, "Invalid GHermiteSpline in getDerivBound");
    return 0;
  }
  // Segments that begin and end at one point count only when the others stand still.
  double bound = 0, boundOfAll = 0;
  for (int i = 1; i < getNumParams(); ++i) {
    SplineNode const &a = m_NodeArray[i - 1], &b = m_NodeArray[i];
    double const own = getDerivSegmentBound(a, b, order);
    boundOfAll = std::max(boundOfAll, own);
    if (vecDist(a.m_iPoint, b.m_iPoint) > gfx::zeroTol) bound = std::max(bound, own);
  }
  // Without this a curve whose nodes all share one point would seem to stand still, though its
  // segments may leave that point and return.
  if (bound < gfx::zeroTol && boundOfAll > gfx::zeroTol) {
    dbgWarn(5, sourceFile, "Nearly zero derivative bound for Hermite spline; should be investigated.");
    bound = boundOfAll;
  }
  if (bound > 10000)
    dbgWarn(5, sourceFile, "Suspiciously large derivative bound for Hermite spline; should be investigated.");
  return bound;
}

// Compares both sides of each node and logs the largest jumps. They don't affect the result: past
// the two checks it returns ErrNone, even if nodes were skipped.
Err GHermiteSpline::dbgCheckDiscontinutities() const {
  if (!m_ConstructedOK) return refuse("Invalid input for GHermiteSpline::dbgCheckDiscontinutities.");
  if (getNumParams() < 2) return refuse("Not enough nodes in GHermiteSpline::dbgCheckDiscontinutities.");
  // The largest jump of one quantity so far and the node where it is; a size still at 0 isn't
  // printed.
  struct Gap {
    char const* what;
    int node = -1;
    double size = 0;
  };
  // of the point, the three derivatives, and the torsion
  Gap gaps[] = {{"Investigation needed: Hermite spline is discontinuous;"},
                {"Investigation needed: Hermite spline has a discontinuous 1st derivative;"},
                {"Investigation needed: Hermite spline has a discontinuous 2nd derivative;"},
                {"Maximum discontinutity in Hermite spline's 3rd derivative:"},
                {"Maximum discontinutity in Hermite spline's torsion:"}};
  for (int i = 0; i < getNumParams(); ++i) {
    double const t = m_NodeArray[i].m_iParametr;
    double derivs[2][4][3], torsions[2];
    bool failed = false, differ = false;
    for (int side = 0; side < 2; ++side) {
      ParamSide const paramSide = side == 0 ? ParamSide_Smaller : ParamSide_Larger;
      auto& d = derivs[side];
      failed |= evaluateInternal(false, t, paramSide, d[0], d[1], d[2], nullptr, d[3]) != ErrNone;
      // Torsion counts as 0 where it can't be computed. torsion() does the same, so the comparison
      // below raises no alarm there.
      if (failed || computeTorsionFromDerivs(d[1], d[2], d[3], &torsions[side])) torsions[side] = 0;
      differ |= !failed && std::abs(torsions[side] - torsion(t, paramSide, false)) >= gfx::zeroTol;
    }
    if (failed) {
      fail("evaluateInternal failed in GHermiteSpline::dbgCheckDiscontinutities; skipping this node.");
      continue;
    }
    if (differ) fail("Two versions of torsion differ in debugging code; investigation needed.");
    for (int k = 0; k < 5; ++k) {
      double const size = k < 4 ? vecDist(derivs[0][k], derivs[1][k]) : std::abs(torsions[0] - torsions[1]);
      if (size > gaps[k].size) gaps[k] = {gaps[k].what, i, size};
    }
  }
  for (Gap const& gap : gaps)
    if (gap.size > gfx::zeroTol) dbgWarn(5, sourceFile, "%s node %d, gap = %.12lf\n", gap.what, gap.node, gap.size);
  return ErrNone;
}
