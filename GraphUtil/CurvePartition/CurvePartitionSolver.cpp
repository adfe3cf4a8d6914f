/*
 * Sets up and solves the equations for dividing a curve's range, in a parameter from 0 to span
 * that findParams turns back into the curve's own at the end. The constructor evaluates both ends
 * and sets m_isValid, without which findParams gives up at once. An evaluation fills m_subDiag to
 * m_lambdaColumn, and solveLinearEquationSystem reads them from there, so it has to follow
 * evaluateEquations at the same point. setIsOnPath decides whether lambda comes first among the
 * unknowns, and has to be called before solving.
 */
#include "GraphUtil/CurvePartition/CurvePartitionSolver.h"
#include "GraphUtil/CurvePartition/GenCurve.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

using gfx::zeroTol;

CurvePartitionSolver::CurvePartitionSolver(GenCurve const& curve, double const range[2],
                                           Arr<double> const& relativeDists, Arr<double> const* shifts)
  : NewtonSolver(0, 0, 50), m_curve(curve), m_range(range), m_relativeDists(relativeDists), m_shifts(shifts),
    m_numSegments(relativeDists.size()), m_initialMapScale((range[1] - range[0]) / span) {
  if (!(range[1] - range[0] > zeroTol)) {
    dbgWarn(8, "GraphUtil/GCurvePartition", "Invalid value for m_initialMapScale.");
    return;
  }
  for (double dist : relativeDists) m_sumRelativeDists += dist;
  if (shifts) {  // every step of the start has to go forward
    for (double shift : *shifts) m_sumShifts += shift;
    for (int i = 0; i < m_numSegments; ++i) {
      // Step i of the start, times the scale, is (scale * span - m_sumShifts) * dist /
      // m_sumRelativeDists + shift. Here that is solved for the scale at which it reaches zeroTol,
      // which takes positive distances. With a range of 10, distances 1 and 1 and shifts -12 and
      // 0, least is about 12 * 2 - 12 = 12, so the scale rises from 0.1 to 0.12.
      double const least = (zeroTol - (*shifts)[i]) * m_sumRelativeDists / relativeDists[i] + m_sumShifts;
      m_initialMapScale = std::max(m_initialMapScale, least / span);
    }
    m_initialMapScale = std::max(m_initialMapScale, (m_sumShifts + zeroTol) / span);
  }
  for (Arr<double>* column : {&m_subDiag, &m_diag, &m_superDiag, &m_lambdaColumn}) column->resize(m_numSegments - 1);
  m_rhs.resize(m_numSegments - 1);
  m_isValid = !evaluateAt(0, &m_start) && !evaluateAt(span, &m_end);
}

// Newton's method from proportional steps of the parameter, and where that fails the long way.
Err CurvePartitionSolver::findParams(Arr<double>* params, AProgressCtrl* progress) {
  if (!m_isValid) return ErrFailed;
  // An error from either function leads to the walk, which clears params and starts afresh.
  // Cancelling is passed on as its own error. After a failure params isn't converted to the
  // curve's parameter.
  if (DebugModes::CurvePartitionAlwaysUseNewtonTracing.isOn() || findApproximateSolutionUsingInitialGuess(params) ||
      refineSolution(*params, params)) {
    if (Err const err = findApproximateSolutionByNewtonTracing(params, progress)) return err;
    if (refineSolution(*params, params)) {
      dbgWarn(5, "GraphUtil/GCurvePartition", "Cannot refine solution for curve partition.");
      return ErrFailed;
    }
  }
  for (double& param : *params) param = toCurveParam(param);
  return ErrNone;
}

Err CurvePartitionSolver::evaluateAt(double param, Point* point) const {
  point->param = param;
  Err const err = m_curve.evaluate(toCurveParam(param), point->pnt.data(), point->deriv.data());
  // Chain rule: with a range of 10, one unit of the inner parameter is 0.1 of the curve's.
  point->deriv = (m_range[1] - m_range[0]) / span * point->deriv;
  return err;
}

void CurvePartitionSolver::setIsOnPath(bool isOnPath) {
  m_isOnPath = isOnPath;
  setNumVars(m_numSegments - 1 + isOnPath);
  setNumEqs(m_numSegments - 1);
}

// For neighbouring segments a and b: dist(a) * length(b) = dist(b) * length(a), where a length is mixed from the step
// of the parameter and the chord as lambda says, and shortened by its shift.
Err CurvePartitionSolver::evaluateEquations(Arr<double> const& vars, Arr<double>* values, Matrix*, double* scale) {
  struct Segment {
    double length, byStart, byEnd, byLambda;  // and its derivatives
  };
  double const lambda = m_isOnPath ? vars[0] : 1, mapScale = (1 - lambda) * m_initialMapScale;
  Point start = m_start, end;
  Segment before{};
  for (int i = 0; i < m_numSegments; ++i) {
    if (i + 1 == m_numSegments) end = m_end;
    else if (evaluateAt(vars[i + m_isOnPath], &end)) return ErrFailed;
    XYZ const chord = end.pnt - start.pnt;
    double const length = chord.length(), step = end.param - start.param;
    // The derivatives below divide by the length, and a chord without length has no direction.
    if (length <= zeroTol) {
      dbgWarn(5, "GraphUtil/GCurvePartition", "Homotopy tracing hit boundary.");
      return ErrFailed;
    }
    Segment const segment{mapScale * step + lambda * length - (m_shifts ? (*m_shifts)[i] : 0),
                          -mapScale - lambda * start.deriv.dot(chord) / length,
                          mapScale + lambda * end.deriv.dot(chord) / length, length - m_initialMapScale * step};
    if (i > 0) {
      // Distances 1 and 2 with lengths 3 and 6 give 1 * 6 - 2 * 3 = 0, so they are in proportion.
      // Written as products, the equation needs no division by a distance.
      double const a = m_relativeDists[i - 1], b = m_relativeDists[i];
      (*values)[i - 1] = a * segment.length - b * before.length;
      m_lambdaColumn[i - 1] = a * segment.byLambda - b * before.byLambda;
      m_subDiag[i - 1] = -b * before.byStart;
      m_diag[i - 1] = a * segment.byStart - b * before.byEnd;
      m_superDiag[i - 1] = a * segment.byEnd;
      *scale = std::max({*scale, std::abs(a * segment.length), std::abs(b * before.length)});
    }
    before = segment;
    start = end;
  }
  return ErrNone;
}

// All derivatives as a full matrix, for what the quick way can't solve. 1: too large for that
Err CurvePartitionSolver::fillJacobian(Matrix* full) const {
  constexpr int maxSize = 300;
  int const n = m_diag.size(), first = m_isOnPath;
  if (n > maxSize) return ErrFailed;
  full->resize(getNumEqs(), getNumVars());
  for (int i = 0; i < n; ++i) {
    double* const row = (*full)[i];
    if (first) row[0] = m_lambdaColumn[i];
    if (i > 0) row[first + i - 1] = m_subDiag[i];
    row[first + i] = m_diag[i];
    if (i + 1 < n) row[first + i + 1] = m_superDiag[i];
  }
  return ErrNone;
}

// The parameters' changes follow from that of lambda, as a + lambda * b. The step is the shortest one, across (1, b).
Err CurvePartitionSolver::solveLinearEquationSystem(Matrix const&, Arr<double> const& values, Arr<double>* deltas,
                                                    int* rank) {
  int const n = m_diag.size();
  for (int i = 0; i < n; ++i) {
    m_rhs[i][0] = values[i];
    m_rhs[i][1] = -m_lambdaColumn[i];
  }
  if (!solve3DiagoLin(m_diag, m_superDiag, m_subDiag, true, m_rhs)) {
    Matrix full;
    if (fillJacobian(&full)) return ErrFailed;
    // Starts again from values, since m_rhs was given to the attempt that failed.
    return lsqCompleteQR(full, values, deltas, rank);
  }
  double lambda = 0;
  if (m_isOnPath) {
    double rest = 0, slope = 1;
    for (int i = 0; i < n; ++i) {
      rest -= m_rhs[i][1] * m_rhs[i][0];
      slope += m_rhs[i][1] * m_rhs[i][1];
    }
    // Makes the sum of the squares of lambda and of all a + lambda * b least. For one parameter
    // with a = 2 and b = 1, lambda is -2 / 2 = -1, and the parameter changes by 1 instead of 2.
    lambda = rest / slope;
  }
  deltas->resize(getNumVars());
  if (m_isOnPath) (*deltas)[0] = lambda;
  for (int i = 0; i < n; ++i) (*deltas)[i + m_isOnPath] = m_rhs[i][0] + lambda * m_rhs[i][1];
  if (rank) *rank = getNumEqs();
  return ErrNone;
}

// The point with lambda = 0: every step of the parameter is in proportion.
Err CurvePartitionSolver::initializePntInHSpace(GenVec* pnt) const {
  // Without shifts and with distances 1 and 3, ratio is 100 / 4 = 25 and the dividing point lies
  // at 25. What the shifts take up is set aside here and given back below, each to its own step.
  double const ratio = (m_end.param - m_start.param - m_sumShifts / m_initialMapScale) / m_sumRelativeDists;
  if (!(ratio > zeroTol)) {
    dbgWarn(5, "GraphUtil/GCurvePartition", "Invalid ratio; m_initialMapScale is probably too small.");
    return ErrFailed;
  }
  pnt->setDimension(m_numSegments);
  (*pnt)[0] = 0;
  double param = m_start.param;
  for (int i = 1; i < m_numSegments; ++i) {
    param += ratio * m_relativeDists[i - 1] + (m_shifts ? (*m_shifts)[i - 1] / m_initialMapScale : 0);
    (*pnt)[i] = param;
  }
  return ErrNone;
}

Err CurvePartitionSolver::findApproximateSolutionUsingInitialGuess(Arr<double>* params) {
  GenVec pnt;
  params->clear();
  if (initializePntInHSpace(&pnt)) return ErrFailed;
  *params = pnt.getCoords();
  params->remove(0);
  return ErrNone;
}

// Whether the parameters ascend inside the range.
bool CurvePartitionSolver::paramsAreValid(GenVec const& pnt) const {
  // Index 0 is lambda, which isn't checked here. The negated comparisons also turn down NaN.
  for (int i = 1; i < m_numSegments; ++i) {
    if (!(pnt[i] > m_start.param + zeroTol && pnt[i] < m_end.param - zeroTol)) return false;
    if (i > 1 && !(pnt[i] > pnt[i - 1])) return false;
  }
  return true;
}

Err CurvePartitionSolver::refineSolution(Arr<double> const& guess, Arr<double>* params) {
  // The walk leaves lambda among the unknowns, so this has to come before solve.
  setIsOnPath(false);
  if (solve(guess, params)) return ErrFailed;
  GenVec pnt;
  pnt.setDimension(m_numSegments);
  pnt[0] = 1;
  for (int i = 1; i < m_numSegments; ++i) pnt[i] = (*params)[i - 1];
  // Newton's method can also converge to points out of order or outside the range; those count as
  // a failure.
  return paramsAreValid(pnt) ? ErrNone : ErrFailed;
}
