#pragma once
#include "platform/numerics/Matrix.h"

class NewtonSolver {  // derive, and give the equations. One solve at a time
public:
  NewtonSolver(int numEqs, int numVars, int maxNumIts);
  virtual ~NewtonSolver() = default;

  // solve asks for all outputs in ONE call an iteration, in their right size and filled with zeros; other callers may
  // leave some null. *scale is the size that the values' rounding errors refer to; 0, as it arrives, means unknown.
  // Anything but 0 ends solve with that result.
  virtual Err evaluateEquations(Arr<double> const& vars, Arr<double>* values, Matrix* jacobian, double* scale) = 0;
  // jacobian * deltas = values. This body takes any shape; with fewer equations than unknowns it gives the shortest
  // step. 6 when the rank is below both sizes. rank may be null.
  virtual Err solveLinearEquationSystem(Matrix const& jacobian, Arr<double> const& values, Arr<double>* deltas,
                                        int* rank);
  // Gives the jacobian its size. Who keeps the few derivatives that aren't 0 himself leaves it empty, and overrides
  // solveLinearEquationSystem.
  virtual void shapeJacobian(Matrix* jacobian) const { jacobian->resize(m_numEqs, m_numVars); }

  // Converged (0): every value is 4e-16 * scale or less; or a step was 1e-12 or less, relative to unknowns above 1; or
  // the LAST allowed step was 1e-9 or less. Otherwise 12; 1 when a number isn't finite; 5 for a start of the wrong
  // size. result is written only with 0, and may be start.
  Err solve(Arr<double> const& start, Arr<double>* result);

  int getNumEqs() const { return m_numEqs; }
  int getNumVars() const { return m_numVars; }
  int getMaxNumIts() const { return m_maxNumIts; }
  void setNumEqs(int n) { m_numEqs = n; }
  void setNumVars(int n) { m_numVars = n; }
  void setMaxNumIts(int n) { m_maxNumIts = n; }

  // For *scale: the largest coordinate of a and b in size, times |deriv| when it is given, as for the value (a - b) .
  // deriv.
  static double maxScaledCoordinateOfVectors(double const* a, double const* b, int numCoords,
                                             double const* deriv = nullptr);
private:
  int m_numEqs, m_numVars, m_maxNumIts;
};
