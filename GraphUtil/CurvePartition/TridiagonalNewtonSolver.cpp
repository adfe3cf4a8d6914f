/*
 * Solves the linear system of a Newton step from three diagonals, and falls back on a full matrix
 * when that fails and the system is small enough.
 */
#include "GraphUtil/CurvePartition/TridiagonalNewtonSolver.h"

void TridiagonalNewtonSolver::resizeDiagonals(int n) {
  for (Arr<double>* diag : {&m_subDiag, &m_diag, &m_superDiag}) diag->resize(n);
  m_rhs.resize(n);
}

// Row 1 of three gets m_subDiag[1], m_diag[1] and m_superDiag[1] in its first three columns,
// shifted by column. The other entries aren't written and have to be zero already.
void TridiagonalNewtonSolver::putDiagonals(Matrix* jacobian, int column) const {
  int const n = m_diag.size();
  for (int i = 0; i < n; ++i) {
    double* const row = (*jacobian)[i] + column;
    if (i > 0) row[i - 1] = m_subDiag[i];
    row[i] = m_diag[i];
    if (i + 1 < n) row[i + 1] = m_superDiag[i];
  }
}

Err TridiagonalNewtonSolver::solveLinearEquationSystem(Matrix const&, Arr<double> const& values, Arr<double>* deltas,
                                                       int* rank) {
  int const n = m_diag.size();
  // Only the first of the three columns carries data.
  for (int i = 0; i < n; ++i) m_rhs[i][0] = values[i];
  if (solve3DiagoLin(m_diag, m_superDiag, m_subDiag, true, m_rhs)) {
    deltas->resize(n);
    for (int i = 0; i < n; ++i) (*deltas)[i] = m_rhs[i][0];
    if (rank) *rank = n;
    return ErrNone;
  }
  // A pivot vanished. That doesn't mean that there is no solution.
  if (n > maxDenseSize) return ErrFailed;
  Matrix full(n, n);
  putDiagonals(&full, 0);
  return lsqCompleteQR(full, values, deltas, rank);
}
