/*
 * Solves a system of equations by Newton's method. Each iteration shapes the jacobian, has the
 * derived class fill in values and derivatives, solves the linear system for a step and subtracts
 * it from a working copy of the unknowns. The caller's result is written only after convergence,
 * and a failure of either virtual call ends the iteration with that code.
 */
#include "platform/numerics/NewtonSolver.h"
#include "platform/foundation/Arr.h"
#include <algorithm>
#include <cmath>

NewtonSolver::NewtonSolver(int numEqs, int numVars, int maxNumIts)
  : m_numEqs(numEqs), m_numVars(numVars), m_maxNumIts(maxNumIts) {}

Err NewtonSolver::solveLinearEquationSystem(Matrix const& jacobian, Arr<double> const& values, Arr<double>* deltas,
                                            int* rank) {
  int found = 0;
  // One equation in one unknown is a plain division, without the QR work. A slope of 0 means rank
  // 0 and gives delta 0 with ErrDegenerate.
  if (jacobian.numRows() == 1 && jacobian.numCols() == 1 && values.size() == 1) {
    double const slope = jacobian[0][0], value = values[0];
    found = slope != 0;
    deltas->resize(1);
    (*deltas)[0] = found ? value / slope : 0;
  } else if (Err const result = lsqCompleteQR(jacobian, values, deltas, &found)) {
    return result;
  }
  if (rank) *rank = found;
  return found < std::min(jacobian.numRows(), jacobian.numCols()) ? ErrDegenerate : ErrNone;
}

Err NewtonSolver::solve(Arr<double> const& start, Arr<double>* result) {
  if (m_numEqs < 0 || start.size() != m_numVars) return ErrInvalidInput;
  auto const isFinite = [](double x) { return std::isfinite(x); };

  Arr<double> vars(start), values, deltas;
  Matrix jacobian;
  for (int step = 1; step <= m_maxNumIts; ++step) {
    double scale = 0;
    values.clear();
    values.resize(m_numEqs);
    shapeJacobian(&jacobian);
    if (Err const failure = evaluateEquations(vars, &values, &jacobian, &scale)) return failure;
    if (!std::all_of(values.begin(), values.end(), isFinite)) return ErrFailed;
    // With scale still 0 only exact zeros pass. A scale of 100 accepts values up to 4e-14.
    bool converged =
        std::all_of(values.begin(), values.end(), [scale](double v) { return std::abs(v) <= 4e-16 * scale; });

    if (!converged) {
      if (Err const failure = solveLinearEquationSystem(jacobian, values, &deltas, nullptr)) return failure;
      double longest = 0;  // relative to unknowns above 1
      for (int i = 0; i < m_numVars; ++i) {
        vars[i] -= deltas[i];
        if (!std::isfinite(vars[i])) return ErrFailed;
        // A delta of 1e-9 on an unknown of 2000 counts as 5e-13 and passes; on an unknown of 0.5
        // it counts as 1e-9 and passes in the last iteration only.
        longest = std::max(longest, std::abs(deltas[i]) / std::max(1.0, std::abs(vars[i])));
      }
      converged = longest <= (step == m_maxNumIts ? 1e-9 : 1e-12);
    }
    if (converged) {
      *result = std::move(vars);
      return ErrNone;
    }
  }
  return ErrNoConvergence;
}

double NewtonSolver::maxScaledCoordinateOfVectors(double const* a, double const* b, int numCoords,
                                                  double const* deriv) {
  double largest = 0, square = 0;
  for (int i = 0; i < numCoords; ++i) {
    largest = std::max({largest, std::abs(a[i]), std::abs(b[i])});
    if (deriv) square += deriv[i] * deriv[i];
  }
  return deriv ? largest * std::sqrt(square) : largest;
}
