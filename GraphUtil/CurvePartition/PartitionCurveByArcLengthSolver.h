#pragma once
#include "GraphUtil/CurvePartition/TridiagonalNewtonSolver.h"

class GCurve;

// The unknowns are the parameters that divide a range of a curve. In the solution the lengths of the pieces along the
// curve, each without its shift, stand in the given proportions.
class PartitionCurveByArcLengthSolver final : public TridiagonalNewtonSolver {
public:
  // At least two pieces. The curve and the arrays are kept by reference; shifts may be null.
  PartitionCurveByArcLengthSolver(GCurve const& curve, double const range[2], Arr<double> const& relativeDists,
                                  Arr<double> const* shifts, double lengthTol);
  Err evaluateEquations(Arr<double> const& params, Arr<double>* values, Matrix* jacobian, double* scale) override;
private:
  GCurve const& m_curve;
  double m_range[2];
  Arr<double> const& m_relativeDists;
  Arr<double> const* m_shifts;
  double m_sumRelativeDists = 0, m_lengthTol;
};
