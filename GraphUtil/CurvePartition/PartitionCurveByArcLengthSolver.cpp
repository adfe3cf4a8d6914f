#include "GraphUtil/CurvePartition/PartitionCurveByArcLengthSolver.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Curves/TessellationTols.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/SplineMath.h"
#include <algorithm>
#include <cmath>

Err PartitionCurveByArcLengthSolver::measure(double const range[2]) {
  int n;
  if (m_curve.getNumTessPnts(TessellationTols(TessEpsCntrl()), &n, range, false)) return ErrFailed;
  double const step = (range[1] - range[0]) / (n - 1);
  m_knots.resize(n);
  m_passed.resize(n);
  for (int i = 0; i < n; ++i) m_knots[i] = range[0] + i * step;
  for (int i = 1; i < n; ++i)
    m_passed[i] = m_passed[i - 1] + m_curve.lengthSlowlyComputed(&m_knots[i - 1], gfx::zeroTol);
  m_curve.evaluateRow(range[0], step, n, nullptr, m_derivs.extend(n));
  return ErrNone;
}

// Newton's method, kept between two bounds: where the speed jumps it would step to and fro for ever.
double PartitionCurveByArcLengthSolver::findParam(double length) {
  constexpr int maxSteps = 100;
  while (m_span + 2 < m_knots.size() && m_passed[m_span + 1] < length) ++m_span;
  double const start = m_knots[m_span], end = m_knots[m_span + 1], step = end - start;
  double const whole = m_passed[m_span + 1] - m_passed[m_span], wanted = length - m_passed[m_span];
  double const speeds[2] = {vecLength(m_derivs[m_span]), vecLength(m_derivs[m_span + 1])};

  // The guess: within a span the parameter is nearly a cubic of the length, with the slopes 1 / speed. Slopes above
  // three times the mean would overshoot.
  double weights[4];
  evalHermitePolynomials(wanted / whole, weights);
  double t = start + weights[1] * step + weights[2] * std::min(whole / speeds[0], 3 * step) +
             weights[3] * std::min(whole / speeds[1], 3 * step);

  double low = start, high = end;
  for (int i = 0; i < maxSteps && t > low && t < high; ++i) {
    double const range[2] = {start, t}, excess = m_curve.lengthSlowlyComputed(range, gfx::zeroTol) - wanted;
    (excess > 0 ? high : low) = t;
    double const next = t - excess / std::lerp(speeds[0], speeds[1], (t - start) / step);
    bool const isBetween = next > low && next < high;
    if (std::abs(excess) <= gfx::zeroTol) return isBetween ? next : t;
    t = isBetween && i < maxSteps / 2 ? next : (low + high) / 2;
  }
  return t;
}
