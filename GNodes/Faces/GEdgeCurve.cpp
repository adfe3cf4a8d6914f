/*
 * Evaluates an edge in the parameter plane of its faces, bounds it there, and tells straight and
 * degenerate edges from the rest. No curve is stored: hermiteCoefficients derives the cubic of a
 * segment from the edge points on demand, and evaluation and segment envelopes start from its four
 * numbers per coordinate. calculateEnvelope builds on lineOnFace and on the segment envelopes. The
 * edge itself isn't changed here, so the answers follow its points as they are at the call.
 */
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/HermitePiece.h"
#include "platform/numerics/Numbers.h"
#include "platform/numerics/SplineMath.h"
#include <algorithm>
#include <numeric>

// The edge's curve in the (u, v) of its faces: a cubic between each two edge points.

namespace {

struct Weights {  // of the coefficients of one segment, at one place. Derivatives are for the whole edge
  double value[4], d1[4], d2[4];
  Weights(double t, int numSegments) {
    evalHermitePolynomials(t, value, d1, d2);
    // By the chain rule, since a segment spans 1 / numSegments of t: with 4 segments first
    // derivatives grow by 4 and second ones by 16.
    for (double& weight : d1) weight *= numSegments;
    for (double& weight : d2) weight *= double(numSegments) * numSegments;
  }
};

double weightedSum(double const weights[4], double const coefficients[4]) {
  return std::inner_product(weights, weights + 4, coefficients, 0.0);
}

}

// The end comes first so that endOnly can stop there; out[0] and out[2] then keep what they held.
// The tangent depends on the point's index and not on the segment, so two neighbouring segments
// get the same one and join without a jump in the first derivative.
void GEdge::hermiteCoefficients(int seg, int side, int coord, double out[4], bool endOnly) const {
  int const n = numEdgePnts();
  auto const value = [&](int i) { return getEdgePnt(i).uv[side][coord]; };
  out[1] = value(seg + 1);
  out[3] = gfx::hermiteTangent(seg + 1, n, value);
  if (endOnly) return;
  out[0] = value(seg);
  out[2] = gfx::hermiteTangent(seg, n, value);
}

void GEdge::getHermiteGeometryVector(int seg, int side, double g[4][2]) const {
  for (int coord : {0, 1}) {
    double coefficients[4];
    hermiteCoefficients(seg, side, coord, coefficients);
    for (int i = 0; i < 4; ++i) g[i][coord] = coefficients[i];
  }
}

Err GEdge::evalUV(double t, EdgePnt* pnt, EdgePnt* d1, EdgePnt* d2) const {
  int const numSegments = numEdgePnts() - 1;
  if (numSegments < 1) {
    dbgWarn(8, "GNodes/GEdge", "Corrupt geometry in GEdge::evalUV.");
    return ErrInvalidInput;
  }
  // With 5 points, t = 0.6 gives 2.4: segment 2, at 0.4 within it. t = 1 gives 4, which the clamp
  // turns into the end of segment 3. A t outside [0, 1] continues the first or last segment.
  int const seg = std::clamp(gfx::truncToInt(numSegments * t), 0, numSegments - 1);
  Weights const weights(numSegments * t - seg, numSegments);
  for (int side : {0, 1})
    for (int coord : {0, 1}) {
      double c[4];
      hermiteCoefficients(seg, side, coord, c);
      bool const isLine = numSegments == 1;  // exactly
      if (pnt) pnt->uv[side][coord] = isLine ? (1 - t) * c[0] + t * c[1] : weightedSum(weights.value, c);
      if (d1) d1->uv[side][coord] = isLine ? c[2] : weightedSum(weights.d1, c);
      if (d2) d2->uv[side][coord] = isLine ? 0 : weightedSum(weights.d2, c);
    }
  return ErrNone;
}

// Here t runs within the one segment that g describes; the edge only supplies the number of
// segments, which scales the derivatives. g holds a single side, so the result is written to both
// and the caller may read either.
Err GEdge::evalUV(double const g[4][2], double t, EdgePnt* pnt, EdgePnt* d1, EdgePnt* d2) const {
  if (!g || numEdgePnts() < 2) {
    dbgWarn(8, "GNodes/GEdge", "Corrupt geometry or invalid input in GEdge::evalUV.");
    return ErrInvalidInput;
  }
  Weights const weights(t, numEdgePnts() - 1);
  for (int coord : {0, 1}) {
    double const c[4] = {g[0][coord], g[1][coord], g[2][coord], g[3][coord]};
    if (pnt) pnt->uv[0][coord] = pnt->uv[1][coord] = weightedSum(weights.value, c);
    if (d1) d1->uv[0][coord] = d1->uv[1][coord] = weightedSum(weights.d1, c);
    if (d2) d2->uv[0][coord] = d2->uv[1][coord] = weightedSum(weights.d2, c);
  }
  return ErrNone;
}

Err GEdge::evalUVAlongFaceLoop(double t, int side, double uv[2], double duv[2], double d2uv[2]) const {
  if (side < 0 || side > 1) {
    dbgWarn(5, "GNodes/GEdge", "Invalid input for GEdge::evalUVAlongFaceLoop.");
    return ErrInvalidInput;
  }
  if (!firstEdgePntIsSet() || !lastEdgePntIsSet()) {
    dbgWarn(5, "GNodes/GEdge", "Corrupt geometry in GEdge::evalUVAlongFaceLoop.");
    return ErrInvalidInput;
  }
  bool const reversed = isFlippedOnFace(side);
  EdgePnt pnt, d1, d2;
  // Against the edge's direction, t = 0.25 is read at 0.75. The first derivative then changes its
  // sign; the second changes it twice and so keeps it.
  if (evalUV(reversed ? 1 - t : t, &pnt, &d1, &d2) != ErrNone) return ErrFailed;
  for (int coord : {0, 1}) {
    if (uv) uv[coord] = pnt.uv[side][coord];
    if (duv) duv[coord] = reversed ? -d1.uv[side][coord] : d1.uv[side][coord];
    if (d2uv) d2uv[coord] = d2.uv[side][coord];
  }
  return ErrNone;
}

bool GEdge::computeSegmentEnvelope(double const g[4][2], int side, Envelope* env) const {
  env->unset();
  env->updateEnvelopeForPnt(g[0]);
  env->updateEnvelopeForPnt(g[1]);
  for (int coord : {0, 1}) {
    double t[2];
    // Besides the ends, only places where u or v turns can touch the box. Each is added as a whole
    // point, whose other coordinate is on the curve too and can't make the box too large.
    int const n = gfx::HermitePiece{g[0][coord], g[1][coord], g[2][coord], g[3][coord]}.findExtremes(t);
    for (int i = 0; i < n; ++i) {
      EdgePnt extreme;
      if (evalUV(g, t[i], &extreme) != ErrNone) return false;
      env->updateEnvelopeForPnt(extreme.uv[side]);
    }
  }
  return true;
}

bool GEdge::computeSegmentEnvelope(int seg, int side, Envelope* env) const {
  if (seg < 0 || seg > numEdgePnts() - 2 || side < 0 || side > 1 || !env) {
    dbgWarn(5, "GNodes/GEdge", "Invalid input for GEdge::computeSegmentEnvelope.");
    return false;
  }
  double g[4][2];
  getHermiteGeometryVector(seg, side, g);
  return computeSegmentEnvelope(g, side, env);
}

// The vertex tolerance in the (u, v) of a face
static double getVertexEpsInUV(GFace const& face, double const uv[2]) {
  double d[2][3] = {}, minScale = 0;
  face.evaluate(uv, nullptr, d, nullptr);
  double const metric[2][2] = {{vecDot(d[0], d[0]), vecDot(d[0], d[1])}, {vecDot(d[0], d[1]), vecDot(d[1], d[1])}};
  // The smallest scale gives the widest tolerance: where it is 0.5, a length of 0.001 in space
  // becomes 0.002 in (u, v). A scale near zero would blow up the quotient, so 1 takes its place.
  if (getMinMaxSurfScaleAtPoint(metric, &minScale, nullptr) != ErrNone || minScale < gfx::zeroTol) {
    dbgWarn(8, "GNodes/GEdge", "Cannot obtain minimum scale factor; using a unit scale factor.");
    minScale = 1;
  }
  return TessEpsCntrl().getVertexEps() / minScale;
}

void GEdge::calculateEnvelope(int side, Envelope* env) const {
  if (env) env->unset();
  if (side < 0 || side > 1 || !env) return dbgWarn(5, "GNodes/GEdge", "Invalid input for GEdge::calculateEnvelope.");
  int const n = numEdgePnts();
  for (int i = 0; i < n; ++i) env->updateEnvelopeForPnt(getEdgePnt(i).uv[side]);
  if (n < 3 || lineOnFace(side)) return;
  if (!m_pFace[side]) return dbgWarn(5, "GNodes/GEdge", "Null face in GEdge::calculateEnvelope.");

  double center[2];
  env->getCenter(center);
  double const eps = getVertexEpsInUV(*m_pFace[side], center);
  auto const isNearBorder = [&](int i) {
    double const* const uv = getEdgePnt(i).uv[side];
    for (int c : {0, 1})
      if (uv[c] <= env->lower()[c] + eps || uv[c] >= env->upper()[c] - eps) return true;
    return false;
  };
  for (int seg = 0; seg < n - 1; ++seg) {
    // Segments with neither end within eps of the border are skipped. The box may grow during the
    // loop, and later segments are held against the larger one.
    if (!isNearBorder(seg) && !isNearBorder(seg + 1)) continue;
    double g[4][2];
    getHermiteGeometryVector(seg, side, g);
    // The curve lies in the hull of its Bezier points.
    Envelope hull, grown(*env), exact;
    double const inner[2][2] = {{g[0][0] + g[2][0] / 3, g[0][1] + g[2][1] / 3},
                                {g[1][0] - g[3][0] / 3, g[1][1] - g[3][1] / 3}};
    double const* const points[] = {g[0], inner[0], inner[1], g[1]};
    for (double const* point : points) hull.updateEnvelopeForPnt(point);
    // A hull that doesn't enlarge the box spares the search for extremes, as the curve can't
    // enlarge it either. With u from 0 to 1 and tangents 3 and 0, both inner points have u = 1, so
    // the hull adds nothing in u.
    if (!grown.updateEnvelopeForEnv(hull)) continue;
    if (computeSegmentEnvelope(g, side, &exact)) env->updateEnvelopeForEnv(exact);
    else dbgWarn(8, "GNodes/GEdge", "Unable to determine envelope of curve segment.");
  }
}

bool GEdge::lineOnFace(int side) const {
  int const n = numEdgePnts();
  if (!getFace(side) || n < 2) return false;
  if (n == 2) return true;
  double const *const first = getEdgePnt(0).uv[side], *const last = getEdgePnt(n - 1).uv[side];
  double const chord[2] = {last[0] - first[0], last[1] - first[1]};
  // Interior points are measured against the endless line through both ends. Ends that coincide
  // give no line; the edge then counts as straight only if it shrinks to a point, in (u, v) or in
  // space.
  if (!vecIsNull2d(chord)) {
    for (EdgePnt const& point : m_interiorEdgePnts)
      if (projectPointToLine2d(first, chord, point.uv[side]) > gfx::zeroTol) return false;
    return true;
  }
  if (edgeIsDegenInFace(this, m_pFace[side]) || edgeIsDegenerate(this, TessEpsCntrl())) return true;
  dbgWarn(8, "GNodes/GEdge", "GEdge::lineOnFace encountered closed edge.");
  return false;
}

bool edgeIsDegenerate(GEdge const* edge, TessEpsCntrl const& eps) {
  if (!edge || eps.getVertexEps() < 0) {
    dbgWarn(8, "GraphUtil/GEdgeUtil", "Invalid input for edgeIsDegenerate.");
    return false;
  }
  int const side = edge->getFace(0) ? 0 : 1;
  if (!edge->getFace(side)) {
    dbgWarn(5, "GraphUtil/GEdgeUtil", "Edge has no faces.");
    return false;
  }
  double first[3] = {}, other[3] = {};
  edge->getEdgePntXyz(0, first, side);
  // Points are compared with the first, not with each other, so two of them may be twice the
  // tolerance apart. Beginning at the last rejects an edge with distant ends at once.
  for (int i = edge->numEdgePnts() - 1; i > 0; --i) {
    edge->getEdgePntXyz(i, other, side);
    if (vecDist(first, other) > eps.getVertexEps()) return false;
  }
  return true;
}

bool edgeIsDegenInFace(GEdge const* edge, GFace const* face) {
  int const side = edge && face ? edge->whichFace(face) : -1;
  if (side < 0) {
    dbgWarn(5, "GraphUtil/GEdgeUtil", "Invalid input for edgeIsDegenOnFace.");
    return false;
  }
  int const n = edge->numEdgePnts();
  if (n < 2) {
    dbgWarn(5, "GraphUtil/GEdgeUtil", "Not enough EdgePnts.");
    return false;
  }
  for (int i = 1; i < n; ++i)
    if (vecDist2d(edge->getEdgePnt(0).uv[side], edge->getEdgePnt(i).uv[side]) > gfx::zeroTol) return false;
  return true;
}
