#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

class ADumpContext;
class GCurve;
template<class T> class Arr;

// A place on a chain of curves: one of the curves, and the raw parameter on it.
class PolycurveParam {
public:
  DECLARE_VALUE_CLASS(PolycurveParam);
  CLASS_ALLOCATION;
  PolycurveParam() = default;  // unset
  PolycurveParam(int curveIdx, double curveParam) : m_curveParam(curveParam), m_curveIdx(curveIdx) {}

  int getCurveIdx() const { return m_curveIdx; }
  void setCurveIdx(int curveIdx) { m_curveIdx = curveIdx; }
  double getCurveParam() const { return m_curveParam; }
  void setCurveParam(double curveParam) { m_curveParam = curveParam; }
  void unset() { *this = PolycurveParam(); }
  bool isUnset() const { return m_curveIdx < 0; }
  bool isValid(Arr<GCurve const*> const& curves) const;  // one of these curves, and within its bounds
  // By curve, then by parameter: the order along the chain as long as its curves run forward.
  bool operator<(PolycurveParam const& other) const;
  void dump(ADumpContext& out) const;

private:
  double m_curveParam = 0;
  int m_curveIdx = -1;
};
