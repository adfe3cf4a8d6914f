#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"

class GCurve;

// Finds points of a curve by their distance from its start, measured along it.
class PartitionCurveByArcLengthSolver {
public:
  explicit PartitionCurveByArcLengthSolver(GCurve const& curve) : m_curve(curve) {}
  Err measure(double const range[2]);  // comes first
  double getLength() const { return m_passed.back(); }
  // To 1e-9. The lengths have to ascend from call to call.
  double findParam(double length);
private:
  GCurve const& m_curve;
  Arr<double> m_knots, m_passed;  // parameters along the curve, at equal steps, and the length up to each
  Arr<double[3]> m_derivs;
  int m_span = 0;  // where the last point was
};
