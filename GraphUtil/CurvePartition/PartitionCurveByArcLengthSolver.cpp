#include "GraphUtil/CurvePartition/PartitionCurveByArcLengthSolver.h"
#include "GNodes/Curves/GCurve.h"
#include "platform/geometry/XYZ.h"
#include <algorithm>
#include <cmath>

PartitionCurveByArcLengthSolver::PartitionCurveByArcLengthSolver(GCurve const& curve, double const range[2],
                                                                 Arr<double> const& relativeDists,
                                                                 Arr<double> const* shifts, double lengthTol)
  : TridiagonalNewtonSolver(relativeDists.size() - 1, relativeDists.size() - 1, 10), m_curve(curve),
    m_range{range[0], range[1]}, m_relativeDists(relativeDists), m_shifts(shifts), m_lengthTol(lengthTol) {
  for (double dist : relativeDists) m_sumRelativeDists += dist;
  resizeDiagonals(getNumVars());
}

// Each piece tells how long the whole curve would be if all were in proportion to it. Neighbours have to agree.
Err PartitionCurveByArcLengthSolver::evaluateEquations(Arr<double> const& params, Arr<double>* values, Matrix*,
                                                       double* scale) {
  int const n = params.size();
  double start = m_range[0], startSpeed = 0, wholeBefore = 0;
  for (int i = 0; i <= n; ++i) {
    double const end = i < n ? params[i] : m_range[1];
    double const range[2] = {std::min(start, end), std::max(start, end)};
    // a piece that runs backwards has a negative length
    double const length = std::copysign(m_curve.lengthSlowlyComputed(range, m_lengthTol), end - start);
    double const factor = m_sumRelativeDists / m_relativeDists[i];
    double const whole = (length - (m_shifts ? (*m_shifts)[i] : 0)) * factor;
    XYZ deriv;
    if (i < n) m_curve.evaluate(false, end, nullptr, deriv.data(), nullptr, nullptr);
    double const endSpeed = deriv.length();

    if (i > 0) {  // the equation between this piece and the one before
      (*values)[i - 1] = whole - wholeBefore;
      m_diag[i - 1] -= startSpeed * factor;
      m_superDiag[i - 1] = endSpeed * factor;
    }
    if (i < n) {
      m_subDiag[i] = startSpeed * factor;
      m_diag[i] = -endSpeed * factor;
    }
    *scale = std::max(*scale, std::abs(whole));
    start = end;
    startSpeed = endSpeed;
    wholeBefore = whole;
  }
  return ErrNone;
}
