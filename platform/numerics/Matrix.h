#pragma once
#include "platform/foundation/Err.h"
#include <cstddef>
#include <vector>
template<class T> class Arr;

class Matrix {  // dense, row by row
public:
  explicit Matrix(int rows = 0, int cols = 0);
  Err resize(int rows, int cols);  // all zero afterwards; 5 and unchanged for a negative size
  int numRows() const { return m_rows; }
  int numCols() const { return m_cols; }
  double* operator[](int row) { return m_values.data() + std::size_t(row) * m_cols; }
  double const* operator[](int row) const { return m_values.data() + std::size_t(row) * m_cols; }
private:
  int m_rows = 0, m_cols = 0;
  std::vector<double> m_values;
};

// A x = b by least squares, and of several answers the shortest: for any shape, singular ones too. rank may be null.
// 5 for sizes that don't fit, 1 for values that aren't finite.
Err lsqCompleteQR(Matrix const& A, Arr<double> const& b, Arr<double>* x, int* rank);

// Q, resized to rows x rows, becomes orthonormal: its first *rank columns span A's columns, the others what is
// perpendicular to them. Columns are dependent below 1e-10 of the longest. 1 for values that aren't finite.
Err rangeAndComplement(Matrix const& A, Matrix* Q, int* rank);

// lower[i] x[i-1] + diag[i] x[i] + upper[i] x[i+1] = rhs[i], for three right-hand sides at once; the solution replaces
// rhs. open: lower[0] and upper[n-1] aren't read. Not open (n >= 3): the last unknown is the first one AGAIN, as in a
// closed curve that stores its first point twice. The two rows that wrap round are
//   lower[0] x[n-1] + diag[0] x[0] + upper[0] x[1] = rhs[0]
//   lower[n-1] x[n-2] + diag[n-1] x[n-1] + upper[n-1] x[1] = rhs[n-1]          x[1], not x[0]
// False, with rhs unchanged, when a pivot is 1e-14 or less of its row, or sizes differ. Never a division by zero.
bool solve3DiagoLin(Arr<double> const& diag, Arr<double> const& upper, Arr<double> const& lower, bool open,
                    Arr<double[3]>& rhs);
