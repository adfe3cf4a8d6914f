#pragma once
#include "GraphUtil/CurvePartition/GenVec.h"
#include "platform/geometry/XYZ.h"
#include "platform/numerics/NewtonSolver.h"

class AProgressCtrl;
class GenCurve;

// The unknowns are the parameters that divide a range of a curve. In the solution the chords between the points, each
// shortened by its shift, stand in the given proportions. Inside the solver the parameter runs from 0 to a fixed span,
// so that the size of the curve makes no difference.
//
// Newton's method finds them from a good guess. Where the guess isn't good enough, the equations are changed little by
// little: lambda = 0 asks for proportional steps of the parameter, which are known, and lambda = 1 for proportional
// chords. The solutions between the two form a path through the space of the points (lambda, parameters), and
// findApproximateSolutionByNewtonTracing walks along it.
class CurvePartitionSolver final : public NewtonSolver {
public:
  // At least two pieces. Everything is kept by reference; shifts may be null.
  CurvePartitionSolver(GenCurve const& curve, double const range[2], Arr<double> const& relativeDists,
                       Arr<double> const* shifts);
  // Those between the ends of the range. progress may be null; 42: cancelled
  Err findParams(Arr<double>* params, AProgressCtrl* progress);

  Err evaluateEquations(Arr<double> const& vars, Arr<double>* values, Matrix* jacobian, double* scale) override;
  Err solveLinearEquationSystem(Matrix const& jacobian, Arr<double> const& values, Arr<double>* deltas,
                                int* rank) override;
  void shapeJacobian(Matrix*) const override {}  // stays empty: m_subDiag to m_lambdaColumn hold the derivatives

private:
  struct Point {
    double param;
    XYZ pnt, deriv;
  };
  struct Walk;

  Err findApproximateSolutionUsingInitialGuess(Arr<double>* params);
  Err findApproximateSolutionByNewtonTracing(Arr<double>* params, AProgressCtrl* progress);
  Err refineSolution(Arr<double> const& guess, Arr<double>* params);  // params may be guess
  double toCurveParam(double param) const { return m_range[0] + param / span * (m_range[1] - m_range[0]); }
  Err evaluateAt(double param, Point* point) const;
  void setIsOnPath(bool isOnPath);
  Err fillJacobian(Matrix* full) const;
  Err initializePntInHSpace(GenVec* pnt) const;
  bool paramsAreValid(GenVec const& pnt) const;
  Err correctPoint(GenVec* pnt, double* dist);
  Err computeStepDirection(GenVec const& pnt, GenVec const* prevDir, GenVec* dir);
  Err findSingularDirection(GenVec const* prevDir, GenVec* dir) const;
  void passCorner(Walk const& walk, GenVec* next, GenVec* nextDir);
  Err findNextPoint(Walk& walk, GenVec* next, GenVec* nextDir, bool* cornerAccepted);

  static constexpr double span = 100;  // of the parameter, large beside that of lambda
  GenCurve const& m_curve;
  double const* m_range;
  Arr<double> const& m_relativeDists;
  Arr<double> const* m_shifts;
  int m_numSegments;
  double m_sumRelativeDists = 0, m_sumShifts = 0;
  double m_initialMapScale;  // length for each unit of the parameter while lambda is 0
  Point m_start, m_end;
  bool m_isOnPath = false;  // lambda is an unknown too, which leaves one equation less. Else it is 1
  // Each equation involves only the parameter before it, its own, the one after it, and lambda: its derivatives by
  // them. Nobody reads the first of m_subDiag and the last of m_superDiag.
  Arr<double> m_subDiag, m_diag, m_superDiag, m_lambdaColumn;
  Arr<double[3]> m_rhs;            // right-hand sides, then the solutions
  bool m_startIsNegative = false;  // the determinant of the equations where the walk began
  bool m_isValid = false;
};
