/*
 * Manages the parameter range of a curve and supplies defaults that derived curves can override.
 * The range is two raw parameters plus a bounded flag, which boundCurve and unBoundCurve change
 * together. Readers such as rawParam and normalizeParam go through getEndParams, which falls back
 * on the natural range of an unbound curve. The defaults for points, rows and degeneracy build on
 * the virtual evaluate, isParamCyclic and approxLength.
 */
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/Display/GraphDebug.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/CostAccumulator.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/Vec.h"
#include "platform/objects/MemberList.h"
#include <cmath>

DEFINE_STORED_CLASS(GCurve) {
  list.base<GNode>();
  list.version(3);
  list.member("m_endParams", &GCurve::m_endParams);
  // The flag isn't a field of this class, so a value read under this name is passed to
  // setBoundedFlag.
  list.removed<bool>("m_bounded", [](GCurve& curve, bool bounded) { curve.setBoundedFlag(bounded); });
}

GCurve::GCurve(int tag) { setTag(tag); }

GCurve::GCurve(GCurve const& other) : GNode(other) {
  // A copy starts without the tag of its source, whereas assignment takes the tag over.
  setTag(-1);
  other.getRawEndParams(m_endParams);
}

GCurve& GCurve::operator=(GCurve const& other) {
  setTag(other.getTag());
  // Going through boundCurve applies its checks, so a reversed range in the source arrives as an
  // empty one.
  if (other.isBound()) boundCurve(other.m_endParams);
  else unBoundCurve();
  return *this;
}

void GCurve::boundCurve(double start, double end) {
  if (!std::isfinite(start) || !std::isfinite(end)) dbgWarn(8, "GNodes/GCurve", "A curve ends nowhere.");
  if (end < start - gfx::zeroTol) {
    dbgWarn(8, "GNodes/GCurve", "Reversed params.");
    // A reversed range collapses onto its start: 2 to 1 becomes 2 to 2. A reversal within zeroTol
    // is kept as it is.
    end = start;
  }
  m_endParams[0] = start;
  m_endParams[1] = end;
  setBoundedFlag(true);
}

void GCurve::unBoundCurve() {
  m_endParams[0] = m_endParams[1] = 0;
  setBoundedFlag(false);
}

void GCurve::trim(bool normalized, double const params[2]) {
  // Both values are converted before boundCurve runs, so they refer to the old range.
  if (normalized) boundCurve(rawParam(params[0]), rawParam(params[1]));
  else boundCurve(params);
}

namespace {

int checkedEnd(int end) {
  if (end == 0 || end == 1) return end;
  dbgWarn(8, "GNodes/GCurve", "Invalid end.");
  return 0;
}

void checkOrder(double const ends[2]) {
  if (ends[0] - gfx::zeroTol > ends[1]) dbgWarn(8, "GNodes/GCurve", "Parameters out of order");
}

}

void GCurve::setEndParam(double value, int end) {
  if (!isBound()) {
    dbgWarn(8, "GNodes/GCurve", "Unbound unexpected.");
    return;
  }
  // The value is stored even if the ends are then out of order. Moving 0 to 1 onto 2 to 3 start
  // first passes through 2 to 1 and warns; boundCurve sets both at once.
  m_endParams[checkedEnd(end)] = value;
  checkOrder(m_endParams);
}

bool GCurve::getNaturalBounds(double ends[2]) const {
  ends[0] = 0;
  // A cyclic curve runs from 0 to its period. For others the answer is false and the caller
  // mustn't rely on the second end.
  return isParamCyclic(&ends[1]);
}

void GCurve::getEndParams(double ends[2], bool* unbounded, bool* pNoParamOrNaturalBounds, bool pretendUnbounded) const {
  // A caller that ignores the bounds has to be able to learn that there are no natural ones
  // either, so without that output the real bounds are used.
  if (pretendUnbounded && !pNoParamOrNaturalBounds) {
    dbgWarn(8, "GNodes/GCurve", "Disallowed: pretendUnbounded is true but pNoParamOrNaturalBounds is null.");
    pretendUnbounded = false;
  }
  bool const isUnbounded = pretendUnbounded || !isBound();
  bool hasNone = false;
  if (!isUnbounded) {
    getRawEndParams(ends);
    checkOrder(ends);
  } else if (!getNaturalBounds(ends)) {
    // 0 to 1 is a placeholder that keeps the array defined; hasNone marks it as meaningless.
    ends[0] = 0;
    ends[1] = 1;
    hasNone = true;
  }
  // Asking for a flag shows that the caller handles that case, so the warnings go to those who
  // passed null.
  if (unbounded) *unbounded = isUnbounded;
  else if (isUnbounded && !pretendUnbounded) dbgWarn(10, "GNodes/GCurve", "Unbound unexpected");
  if (pNoParamOrNaturalBounds) *pNoParamOrNaturalBounds = hasNone;
  else if (hasNone) dbgWarn(8, "GNodes/GCurve", "NoParamOrNaturalBounds unexpected");
}

double GCurve::getEndParam(int end) const {
  end = checkedEnd(end);
  double ends[2];
  getEndParams(ends);
  return ends[end];
}

Err GCurve::getGeomParamRange(double range[2]) const {
  bool unbounded, hasNone;
  // Asks for both flags, so an unbound curve gives no warning here and a lack of bounds comes back
  // as an error.
  getEndParams(range, &unbounded, &hasNone);
  return hasNone ? ErrFailed : ErrNone;
}

double GCurve::normalizeParam(double t) const {
  double ends[2], period;
  getEndParams(ends);
  double const length = ends[1] - ends[0];
  // Avoids dividing by an empty range; any parameter then counts as the start.
  if (length <= gfx::zeroTol) return 0;
  // The wrap comes first, so that a parameter one period off still matches. With the range 6 to 7
  // and period 2π, 0.2 becomes about 6.48 and the result about 0.48.
  if (isParamCyclic(&period)) t = putInRange(t, (ends[0] + ends[1]) / 2, period);
  return (t - ends[0]) / length;
}

double GCurve::rawParam(double u) const {
  double ends[2];
  getEndParams(ends);
  // Values of u outside 0 to 1 aren't clamped and continue past the ends.
  return ends[0] + u * (ends[1] - ends[0]);
}

void GCurve::adjustParamForPeriodicities(double t, double* pAdjustedParam) const {
  double period;
  if (!pAdjustedParam) dbgWarn(8, "GNodes/GCurve", "Null pAdjustedParam.");
  else if (!isParamCyclic(&period)) *pAdjustedParam = t;
  else *pAdjustedParam = putInRange(t, (isBound() ? m_endParams[0] + m_endParams[1] : period) / 2, period);
}

bool GCurve::isParamWithin(double t, int* end) const {
  if (end) *end = -1;
  if (!isBound()) return true;
  // No period is applied here, so callers with a cyclic parameter adjust it first. A NaN counts as
  // outside.
  if (!(t >= m_endParams[0] - gfx::zeroTol && t <= m_endParams[1] + gfx::zeroTol)) return false;
  // On a range so short that both ends match, the start wins.
  if (end && t < m_endParams[0] + gfx::zeroTol) *end = 0;
  else if (end && t > m_endParams[1] - gfx::zeroTol) *end = 1;
  return true;
}

// These are normalized parameters, the inverse of getSpecPointTag.
double GCurve::getSpecPointParam(CurvePointTag tag) const {
  if (tag == CurvePoint_Start) return 0;
  if (tag == CurvePoint_End) return 1;
  dbgWarn(8, "GNodes/GCurve", "GNode: invalid special point tag");
  return 0.5;
}

CurvePointTag GCurve::getSpecPointTag(double u) const {
  if (std::abs(u) <= gfx::zeroTol) return CurvePoint_Start;
  return std::abs(1 - u) <= gfx::zeroTol ? CurvePoint_End : CurvePoint_None;
}

Err GCurve::evaluateThirdDerivative(bool, double, double*) const { return ErrNotAvailable; }

void GCurve::evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const {
  // Multiplying by i instead of adding up steps keeps rounding errors from growing along the row.
  for (int i = 0; i < count; ++i)
    evaluate(false, start + i * step, pnts ? pnts[i] : nullptr, derivs ? derivs[i] : nullptr, nullptr, nullptr);
}

double* GCurve::getEnd(int endIdx, double* pnt) const {
  if (endIdx != 0 && endIdx != 1) {
    dbgWarn(8, "GNodes/GCurve", "Invalid endIdx");
    endIdx = 0;
  }
  // Normalized 0 and 1 are the ends whatever the raw range is.
  evaluate(true, endIdx, pnt, nullptr, nullptr, nullptr);
  return pnt;
}

void GCurve::getEnds(double (*ends)[3]) const {
  getEnd(0, ends[0]);
  getEnd(1, ends[1]);
}

void GCurve::getEnds(XYZ* ends) const {
  getEnd(0, ends[0].data());
  getEnd(1, ends[1].data());
}

XYZ GCurve::getEndXYZ(int end) const {
  XYZ pnt;
  getEnd(end, pnt.data());
  return pnt;
}

CurveType GCurve::curveType() const { return CurveType_Undefined; }

bool GCurve::isValid() const { return !isBound() || m_endParams[0] - gfx::zeroTol <= m_endParams[1]; }

bool GCurve::isC3Continuous() const { return false; }

bool GCurve::isDegenerate(double tol) const {
  double range[2];
  // A nonzero answer means there is no range to measure, and such a curve isn't called degenerate.
  if (getGeomParamRange(range)) {
    dbgWarn(8, "GNodes/GCurve", "GCurve::isDegenerate was called for a curve without any useful parameter bounds.");
    return false;
  }
  return range[1] - range[0] < gfx::zeroTol || tol > approxLength(nullptr, range);
}

bool GCurve::isTooShort(double const* range) const {
  // A reversed range counts as too short, so the caller gets true along with the warning.
  if (range && range[0] - gfx::zeroTol > range[1]) {
    dbgWarn(8, "GNodes/GCurve", "Range parameters invalid");
    return true;
  }
  bool exact;
  return approxLength(&exact, range) < TessEpsCntrl().getShortCurveTol();
}

void GCurve::dump(ADumpContext& out) const {
  static constinit CostAccumulator s_cost("GCurve::Dump");
  CostAccumulator::Scope const scope(s_cost);

  GNode::dump(out);
  auto const indent = out.addIndent(2);
  if (!isBound()) {
    out.printf("Curve is not bound.\n");
  } else {
    double t[2], ends[2][3];
    // Safe from the unbound warning, as this branch is for bound curves.
    getEndParams(t);
    getEnds(ends);
    out.printf("End0: %g (%g, %g, %g), ", t[0], ends[0][0], ends[0][1], ends[0][2]);
    out.printf("End1: %g (%g, %g, %g)\n", t[1], ends[1][0], ends[1][1], ends[1][2]);
    for (int end = 0; end < 2; ++end) {
      XYZ p, d1, d2, tangent;
      evaluate(false, t[end], p.data(), d1.data(), d2.data(), tangent.data());
      out.printf("   End %d: deriv1=<%g %g %g>, deriv2=<%g %g %g>, unitTan=<%g %g %g>\n", end, d1.x, d1.y, d1.z, d2.x,
                 d2.y, d2.z, tangent.x, tangent.y, tangent.z);
    }
  }
  if (DebugModes::DumpOpt_ShowCurves.isOn()) dbgDrawCurveInternal(this, 0);
}
