#pragma once
#include "platform/foundation/Arr.h"
#include "platform/numerics/NewtonSolver.h"

// Newton's method for as many equations as unknowns, of which each involves one unknown and its two neighbours. Time
// and memory grow with their number, not with its square.
class TridiagonalNewtonSolver : public NewtonSolver {
protected:
  using NewtonSolver::NewtonSolver;
  void shapeJacobian(Matrix*) const override {}  // stays empty: the derivatives are below
  Err solveLinearEquationSystem(Matrix const& jacobian, Arr<double> const& values, Arr<double>* deltas,
                                int* rank) override;

  static constexpr int maxDenseSize = 300;  // beyond it nobody waits for a full matrix
  void resizeDiagonals(int n);
  // the derivatives as rows of a full matrix, from the given column on
  void putDiagonals(Matrix* jacobian, int column) const;

  // Derivatives of each equation by the unknown before, its own, and the one after; evaluateEquations writes them.
  // Nobody reads the first of the first array and the last of the third.
  Arr<double> m_subDiag, m_diag, m_superDiag;
  Arr<double[3]> m_rhs;  // right-hand sides, then the solutions
};
