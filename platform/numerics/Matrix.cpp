/*
 * Solves linear systems and finds the space a matrix spans. lsqCompleteQR and rangeAndComplement
 * show a Matrix to Eigen through view, turn down values that aren't finite and let a threshold
 * decide the rank. solve3DiagoLin does without Eigen and works on the three diagonals alone,
 * eliminating downwards and substituting back upwards.
 */
#include "platform/numerics/Matrix.h"
#include "platform/foundation/Arr.h"
#include <Eigen/QR>
#include <algorithm>
#include <array>
#include <cmath>

namespace {

using RowMajor = Eigen::Matrix<double, Eigen::Dynamic, Eigen::Dynamic, Eigen::RowMajor>;

// Owns nothing: A mustn't be resized while the map is in use.
Eigen::Map<RowMajor const> view(Matrix const& A) { return {A[0], A.numRows(), A.numCols()}; }

}

Matrix::Matrix(int rows, int cols) { resize(rows, cols); }

Err Matrix::resize(int rows, int cols) {
  if (rows < 0 || cols < 0) return ErrInvalidInput;
  // Old values aren't carried over. The cast comes first so that the product isn't formed in int.
  m_values.assign(std::size_t(rows) * cols, 0);
  m_rows = rows;
  m_cols = cols;
  return ErrNone;
}

Err lsqCompleteQR(Matrix const& A, Arr<double> const& b, Arr<double>* x, int* rank) {
  if (b.size() != A.numRows()) return ErrInvalidInput;
  Eigen::Map<Eigen::VectorXd const> const rhs(b.data(), b.size());
  if (!view(A).allFinite() || !rhs.allFinite()) return ErrFailed;

  Eigen::VectorXd solution = Eigen::VectorXd::Zero(A.numCols());
  int found = 0;
  if (A.numRows() > 0 && A.numCols() > 0) {
    Eigen::CompleteOrthogonalDecomposition<Eigen::MatrixXd> decomposition;
    // Set before compute, which already needs the rank. Pivots up to 1e-12 of the largest count as
    // 0. Where many solutions fit equally well, solve gives the shortest: x + y = 2 yields (1, 1).
    decomposition.setThreshold(1e-12);
    decomposition.compute(view(A));
    solution = decomposition.solve(rhs);
    found = int(decomposition.rank());
  }
  // x is first touched here, so it may be b itself.
  x->resize(A.numCols());
  std::copy(solution.begin(), solution.end(), x->begin());
  if (rank) *rank = found;
  return ErrNone;
}

Err rangeAndComplement(Matrix const& A, Matrix* Q, int* rank) {
  if (!view(A).allFinite()) return ErrFailed;
  int const n = A.numRows();
  RowMajor basis = RowMajor::Identity(n, n);
  int found = 0;
  if (n > 0 && A.numCols() > 0) {
    Eigen::ColPivHouseholderQR<Eigen::MatrixXd> decomposition;
    decomposition.setThreshold(1e-10);
    decomposition.compute(view(A));
    // All n columns are kept: the first rank ones span A's columns, the others are perpendicular
    // to them. For the single column (0, 2, 0) the first is Y up to sign, and the other two span X
    // and Z.
    basis = decomposition.householderQ();
    found = int(decomposition.rank());
  }
  Q->resize(n, n);
  std::copy_n(basis.data(), basis.size(), (*Q)[0]);
  *rank = found;
  return ErrNone;
}

bool solve3DiagoLin(Arr<double> const& diag, Arr<double> const& upper, Arr<double> const& lower, bool open,
                    Arr<double[3]>& rhs) {
  int const n = rhs.size();
  if (diag.size() != n || upper.size() != n || lower.size() != n || (!open && n < 3)) return false;

  // Rows aren't exchanged, so a pivot that is negligible beside its row ends the solve with false.
  // rhs is still untouched then.
  auto const isPivot = [](double pivot, double a, double b, double c) {
    return std::abs(pivot) > 1e-14 * std::max({std::abs(a), std::abs(b), std::abs(c)});
  };

  // Rows after elimination: x[i] + next * x[i+1] = side. In a closed system the last unknown stands on the right, as a
  // fourth side.
  struct Row {
    double next;
    std::array<double, 4> side;
  };
  int const numRows = open ? n : n - 1;
  std::vector<Row> rows(numRows);
  for (int i = 0; i < numRows; ++i) {
    bool const first = i == 0, last = i == numRows - 1;
    double const before = first && open ? 0 : lower[i], after = last && open ? 0 : upper[i];
    // An open system with diag 2, 2, neighbors 1 and sides 3, 3: row 0 gets next 0.5 and side 1.5,
    // row 1 pivot 1.5 and side 1, and substituting back gives 1 and 1.
    double const pivot = first ? diag[i] : diag[i] - before * rows[i - 1].next;
    if (!isPivot(pivot, before, diag[i], after)) return false;

    std::array<double, 4> side{rhs[i][0], rhs[i][1], rhs[i][2], 0};
    // In a closed system lower[0] and upper[n - 2] are the factors of the last unknown; in an open
    // one both additions are 0.
    if (first) side[3] += before;
    if (last) side[3] += after;
    for (int k = 0; k < 4; ++k) rows[i].side[k] = (first ? side[k] : side[k] - before * rows[i - 1].side[k]) / pivot;
    rows[i].next = last ? 0 : after / pivot;
  }
  for (int i = numRows - 2; i >= 0; --i)
    for (int k = 0; k < 4; ++k) rows[i].side[k] -= rows[i].next * rows[i + 1].side[k];

  double end[3] = {};  // the last unknown of a closed system
  if (!open) {
    double const before = lower[n - 1], after = upper[n - 1];
    auto const& x = rows[n - 2].side;
    auto const& x1 = rows[1].side;
    double const pivot = diag[n - 1] - before * x[3] - after * x1[3];
    if (!isPivot(pivot, before, diag[n - 1], after)) return false;
    for (int k = 0; k < 3; ++k) rhs[n - 1][k] = end[k] = (rhs[n - 1][k] - before * x[k] - after * x1[k]) / pivot;
  }
  for (int i = 0; i < numRows; ++i)
    for (int k = 0; k < 3; ++k) rhs[i][k] = open ? rows[i].side[k] : rows[i].side[k] - rows[i].side[3] * end[k];
  return true;
}
