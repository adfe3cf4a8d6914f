/*
 * Keeps a straight line as an origin and a unit direction, with optional bounds as raw parameters
 * in the base class. Since the direction has length 1, a difference between raw parameters is a
 * length, and length, distance and projection come down to subtractions and dot products. Whatever
 * changes the direction must restore that length, and must adjust the origin or the bounds too if
 * an end is to stay in place. setEnd relies on projectPoint to find the parameter of the end it
 * moves.
 */
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/diagnostics/DebugMode.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Trf.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>

namespace {

// Makes dir the direction of v, or of the z axis when v has none.
void setDirection(double* dir, double const* v) {
  // vecUnit answers nonzero when it fails, so the z axis is copied only then. The upgrade below
  // passes the same array as dir and v.
  if (vecUnit(v, dir)) std::copy_n(vecGetBasis(2), 3, dir);
}

}

DEFINE_STORED_CLASS(GLine) {
  list.base<GCurve>();
  list.version(4);
  list.member("m_origin", &GLine::m_origin);
  list.member("m_dirVec", &GLine::m_dirVec);
  list.upgrade(3, [](GLine& line) {  // the direction had a length once, and the parameter counted in it
    // Read the length first, because setDirection overwrites the vector. Direction (0, 0, 2) with
    // bounds 0 and 5 becomes (0, 0, 1) with bounds 0 and 10, so both ends stay where they were.
    double const length = vecLength(line.m_dirVec);
    setDirection(line.m_dirVec, line.m_dirVec);
    if (line.isBound()) {
      line.m_endParams[0] *= length;
      line.m_endParams[1] *= length;
    }
  });
}

GLine::GLine(double const (*ends)[3], int tag) : GCurve(tag) { setEnds(ends); }

GLine::GLine(XYZ const* ends, int tag) : GCurve(tag) { setEnds(ends[0].data(), ends[1].data()); }

GLine::GLine(bool bound, double const* p, double const* v, int tag) : GCurve(tag) {
  if (bound) {
    setEnds(p, v);
    return;
  }
  setOrigin(p);
  // Success returns here. A vector without a direction gives the x axis, whereas changeVec gives
  // the z axis.
  if (!vecUnit(v, m_dirVec)) return;
  std::copy_n(vecGetBasis(0), 3, m_dirVec);
  if (!DebugModes::nullGLineDirVecWarning.isOn())
    dbgWarn(8, "GNodes/GLine",
            "Zero direction vector passed to GLine constructor; please file a SPR. Using (1, 0, 0) as the direction "
            "vector.");
}

void GLine::dump(ADumpContext& out) const {
  GCurve::dump(out);
  if (out.getVerbosity() <= 0) return;
  out.printf("  origin=(%.12g, %.12g, %.12g)\n", m_origin[0], m_origin[1], m_origin[2]);
  out.printf("  dirVec=(%.12g, %.12g, %.12g)\n", m_dirVec[0], m_dirVec[1], m_dirVec[2]);
}

void GLine::setOrigin(double const* p) { std::copy_n(p, 3, m_origin); }

void GLine::changeVec(double const* v) { setDirection(m_dirVec, v); }

void GLine::setEnds(double const* p0, double const* p1) {
  double along[3];
  vecSub(p1, p0, along);
  // Equal points skip this, or setDirection would put the z axis in place of the present
  // direction. From (1, 0, 0) to (4, 4, 0) the direction is (0.6, 0.8, 0) and the bounds are 0 and
  // 5.
  if (!vecIsNull(along)) setDirection(m_dirVec, along);
  setOrigin(p0);
  boundCurve(0, vecLength(along));
}

void GLine::setEnd(int end, double const* p) {
  if (end != 0 && end != 1) {
    dbgWarn(8, "GNodes/GLine", "Invalid end.");
    end = 0;
  }
  if (!isBound()) {
    // An endless line has no other end to hold on to, so both ends go to p and the length is 0.
    setEnds(p, p);
    return;
  }
  int const other = 1 - end;
  double fixedPnt[3], along[3];
  getEnd(other, fixedPnt);
  vecSub(p, fixedPnt, along);
  // The vector runs from the fixed end to p, but the direction must run from end 0 to end 1.
  if (end == 0) vecScale(-1, along, along);
  if (vecIsNull(along)) {
    m_endParams[end] = m_endParams[other];
    return;
  }
  setDirection(m_dirVec, along);
  // The origin shifts so that the fixed end keeps its parameter. Take the x axis with bounds 2 and
  // 5, and move end 1 to (2, 4, 0): the fixed end is (2, 0, 0), the direction becomes (0, 1, 0),
  // the origin (2, -2, 0), and p projects to 6.
  vecLinCom(fixedPnt, -m_endParams[other], m_dirVec, m_origin);
  projectPoint(p, nullptr, &m_endParams[end], false, nullptr, nullptr, false);
}

void GLine::extendEnd(int end, double dist) {
  // Outwards is up for end 1 and down for end 0; a negative dist shortens the line.
  if (!isBound()) dbgWarn(8, "GNodes/GLine", "Unbound unexpected.");
  else setEndParam(getEndParam(end) + (end == 1 ? dist : -dist), end);
}

void GLine::flipWithOrigin() {
  // The new parameter t reaches the old point at the sum of the bounds minus t. With bounds 2 and
  // 5 the origin moves by 7, so 2 now gives the point that 5 gave.
  if (isBound()) vecLinCom(m_origin, m_endParams[0] + m_endParams[1], m_dirVec, m_origin);
  vecScale(-1, m_dirVec, m_dirVec);
}

double GLine::pntLineDist(double const* p) const { return linePntDist(m_origin, m_dirVec, p); }

void GLine::evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2, double* unitTan) const {
  // makeRaw converts t in place. Its answer scales deriv1 only, because unitTan has length 1 for
  // either kind of parameter.
  double const scale = makeRaw(normalized, &t);
  for (int i = 0; pnt && i < 3; ++i) pnt[i] = m_origin[i] + t * m_dirVec[i];
  for (int i = 0; deriv1 && i < 3; ++i) deriv1[i] = scale * m_dirVec[i];
  for (int i = 0; deriv2 && i < 3; ++i) deriv2[i] = 0;
  for (int i = 0; unitTan && i < 3; ++i) unitTan[i] = m_dirVec[i];
}

Err GLine::evaluateThirdDerivative(bool, double, double* deriv3) const {
  if (deriv3) vecZero(deriv3);
  return ErrNone;
}

void GLine::evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const {
  XYZ const origin(m_origin), dir(m_dirVec);
  for (int i = 0; pnts && i < count; ++i) {
    // Multiplying anew for each point keeps rounding errors from adding up along the row.
    double const t = start + i * step;
    pnts[i][0] = origin.x + t * dir.x;
    pnts[i][1] = origin.y + t * dir.y;
    pnts[i][2] = origin.z + t * dir.z;
  }
  for (int i = 0; derivs && i < count; ++i) {
    derivs[i][0] = dir.x;
    derivs[i][1] = dir.y;
    derivs[i][2] = dir.z;
  }
}

double* GLine::getEnd(int endIdx, double* pnt) const {
  if (endIdx != 0 && endIdx != 1) {
    dbgWarn(8, "GNodes/GLine", "Invalid endIdx");
    endIdx = 0;
  }
  double ends[2];
  getEndParams(ends);
  vecLinCom(m_origin, ends[endIdx], m_dirVec, pnt);
  return pnt;
}

bool GLine::isValid() const { return almostEqual(1, vecLength(m_dirVec)) && GCurve::isValid(); }

bool GLine::isDegenerate(double tol) const { return isBound() && tol > exactLengthSlowlyComputed(); }

bool GLine::computeSegmentBBox(double t0, double t1, double* min, double* max) const {
  for (int i = 0; i < 3; ++i) {
    // Taking the smaller and larger value per axis makes the order of t0 and t1 irrelevant, as
    // well as the sign of the direction.
    double const a = m_origin[i] + t0 * m_dirVec[i], b = m_origin[i] + t1 * m_dirVec[i];
    min[i] = std::min(a, b);
    max[i] = std::max(a, b);
  }
  return true;
}

Err GLine::findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const {
  // A bounded line shorter than the vertex tolerance counts as a point. The origin handed out is
  // m_origin, which may lie outside the bounds.
  int const dimension = isBound() && exactLengthSlowlyComputed() < TessEpsCntrl().getVertexEps() ? 0 : 1;
  if (dim) *dim = dimension;
  if (origin) std::copy_n(m_origin, 3, origin);
  if (!dirs) return ErrNone;
  // dirs needs room for three vectors, whatever the dimension.
  std::fill_n(dirs[0], 9, 0.0);
  std::copy_n(m_dirVec, 3, dirs[0]);
  return completeBasis(dimension, dirs) ? ErrFailed : ErrNone;
}

double GLine::getDerivBound(int order) const {
  if (order < 1) dbgCrash("GNodes/GLine");
  return order == 1 ? 1 : 0;
}

double GLine::approxLength(bool* exact, double const* range) const {
  if (exact) *exact = true;
  return exactLengthSlowlyComputed(range);
}

double GLine::lengthSlowlyComputed(double const* range, double) const {
  // A range that runs backwards has length 0, so 5 to 2 gives 0 and not 3.
  if (range) return range[1] - range[0] < gfx::zeroTol ? 0 : range[1] - range[0];
  double ends[2];
  getEndParams(ends);
  return std::abs(ends[1] - ends[0]);
}

void GLine::move(double const* vec) { vecAdd(m_origin, vec, m_origin); }

void GLine::flip(TrfParam* map) {
  vecScale(-1, m_dirVec, m_dirVec);
  // The origin stays, so the point at t is now at -t: bounds 2 and 5 have to become -5 and -2.
  if (isBound()) flipEndParams(0);
  if (map) map->setVectors(-1, 0);
}

Err GLine::transform(Trf const& trf, TrfParam* map) {
  if (map) map->setToIdentity();
  double along[3], dir[3], scale;
  trf.transformVector(m_dirVec, along);
  // Checked before any member changes, so a failure leaves the line as it was and the map as
  // identity.
  if (vecUnit(along, dir, &scale)) {
    dbgWarn(8, "GNodes/GLine", "Singular transform in GLine::transform.");
    return ErrFailed;
  }
  trf.transformPoint(m_origin, m_origin);
  std::copy_n(dir, 3, m_dirVec);
  if (almostEqual(scale, 1)) return ErrNone;
  if (isBound()) {
    // The direction is back at length 1, so the bounds take up the scale: with scale 2, bounds 1
    // and 3 become 2 and 6.
    m_endParams[0] *= scale;
    m_endParams[1] *= scale;
  }
  if (map) map->setVectors(scale, 0);
  return ErrNone;
}

GLine* GLine::offsetVirtual(double dist, double const* normal, Err* err) const {
  double across[3];
  // The shift is perpendicular to both the direction and the normal, so a line along the normal
  // has no side to go to. A negative dist goes to the opposite side.
  bool const hasSide = !vecCrossUnit(m_dirVec, normal ? normal : vecGetBasis(2), across);  // not along the normal
  bool const isThere = hasSide && std::isfinite(dist);
  if (err) *err = isThere ? ErrNone : ErrInvalidInput;
  if (!isThere) return nullptr;
  vecScale(dist, across, across);
  GLine* const line = new GLine(*this);
  line->move(across);
  return line;
}

// Onto the endless line: the answer may lie beyond the ends.
Err GLine::projectPoint(double const* pnt, double* projPnt, double* param, bool normalized, double* dist, bool* within,
                        bool) const {
  if (normalized && !isBound()) {
    dbgWarn(8, "GNodes/GLine", "Bad args in GLine::projectPoint ");
    return ErrInvalidInput;
  }
  double v[3], across[3];
  vecSub(pnt, m_origin, v);
  vecDecompose(v, m_dirVec, nullptr, across);
  // The dot product is the raw parameter only because the direction has length 1.
  double const t = vecDot(v, m_dirVec);
  if (projPnt) vecSub(pnt, across, projPnt);
  if (dist) *dist = vecLength(across);
  if (within) {
    // The slack grows with the length of the line, and is 0 for a line of length 0.
    double const slack = isBound() ? gfx::zeroTol * exactLengthSlowlyComputed() : 0;
    *within = !isBound() || (t >= m_endParams[0] - slack && t <= m_endParams[1] + slack);
  }
  // A line this short can't be normalized. By now projPnt, dist and within are filled in, but
  // param is left untouched.
  if (normalized && m_endParams[1] - m_endParams[0] < gfx::zeroTol) return ErrEmptyRange;
  if (param) *param = normalized ? normalizeParam(t) : t;
  return ErrNone;
}

Err GLine::findNextParamGivenDist(double start, double dist, bool forward, bool stayWithin, double* result, bool, bool,
                                  double) const {
  if (result) *result = 0;
  // Written as a negated comparison so that a dist that is not a number is refused too.
  if (!(dist > gfx::zeroTol) || !result || (stayWithin && !isBound())) {
    dbgWarn(5, "GNodes/GLine", "Invalid input for GLine::findNextParamGivenDist.");
    return ErrInvalidInput;
  }
  double const t = forward ? start + dist : start - dist;
  if (stayWithin && !isParamWithin(t)) return ErrOutOfBounds;
  *result = t;
  return ErrNone;
}

Err GLine::findEqualDistMaxDispersedParams(double start, double end, double maxDist, Arr<double>* params, bool) const {
  if (!(start <= end - gfx::zeroTol) || !params || !(maxDist >= gfx::zeroTol)) return ErrFailed;
  // The parameter span doubles as the length to divide.
  return appendEqualDivision(start, end, end - start, maxDist, params);
}

Err GLine::findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                        double const* range, bool, bool) const {
  return partitionIntoOne("GNodes/GLine", eps, segments, range, nullptr);
}
