/*
 * Checks, orders and prints places on a chain of curves.
 */
#include "GraphUtil/CurvePartition/PolycurveParam.h"
#include "GNodes/Curves/GCurve.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/Vec.h"

// The test for an unset place comes first, since it keeps a negative index from the array. Both
// bounds are widened by the tolerance.
bool PolycurveParam::isValid(Arr<GCurve const*> const& curves) const {
  if (isUnset() || m_curveIdx >= curves.size()) return false;
  GCurve const* const curve = curves[m_curveIdx];
  if (!curve || !curve->isBound()) {
    dbgWarn(8, "GraphUtil/PolycurveParam", "Called for an invalid polycurve");
    return false;
  }
  return m_curveParam > curve->getEndParam(0) - gfx::zeroTol && m_curveParam < curve->getEndParam(1) + gfx::zeroTol;
}

// Ignores orientation; GenPolyCurve::compare corrects for curves that run backwards.
bool PolycurveParam::operator<(PolycurveParam const& other) const {
  return m_curveIdx != other.m_curveIdx ? m_curveIdx < other.m_curveIdx : m_curveParam < other.m_curveParam;
}

void PolycurveParam::dump(ADumpContext& out) const {
  out.printf("PolycurveParam : idx=%d, param=%f.", m_curveIdx, m_curveParam);
}
