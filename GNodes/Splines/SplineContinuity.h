#pragma once
#include "platform/foundation/Err.h"
#include "platform/objects/AObject.h"
template<class T> class Arr;

// How far the two sides of a knot may differ and still count as smooth. Derive from it for tolerances of your own.
class SplineContinuityToleranceInfo : public AObject {
public:
  virtual double getTol() const { return 1e-9; }  // of points; those of the derivatives follow from it
  virtual double getDerivTolMultiplier() const { return 1; }
  virtual double getDeriv2TolMultiplier() const { return 1; }
};

// How smooth a spline is at a knot. -1: it jumps there. 0: it has a corner. 1: its second derivative jumps. 2: neither
class ContinuityInfo {
public:
  ContinuityInfo() = default;
  double getParam() const { return m_param; }
  int getDegreeOfContinuity() const { return m_degreeOfContinuity; }
private:
  friend class GNurbSpline;
  ContinuityInfo(double param, int degreeOfContinuity) : m_param(param), m_degreeOfContinuity(degreeOfContinuity) {}
  double m_param = 0;
  int m_degreeOfContinuity = 0;
};

// What the tolerance of points becomes for the first and second derivatives at a knot: the closer the knots around it,
// the larger. A null info stands for the default one. 5 for knots that aren't there
Err computeNurbsDerivTolerances(Arr<double> const& knots, int degree, int knotIndex, double& derivTol,
                                double& deriv2Tol, SplineContinuityToleranceInfo const* info);

// The values strictly inside the range, or without one inside all knots, that occur more than once: each with how often
// it occurs and the index of the first of them.
Err findMultipleInteriorKnots(Arr<double> const& knots, double const* range, Arr<double>& multKnots, Arr<int>& mults,
                              Arr<int>& firstIndices);
