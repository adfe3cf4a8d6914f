#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"
#include "platform/geometry/XYZ.h"

class GCurve;

// A function of one parameter that a Hermite spline shall follow, and the judgement whether it does. Points and
// derivatives are three doubles; null pointers stand for what isn't wanted.
//
// Lives for one call of GHermiteSpline::approximateFcn, which samples the function at the initial parameters first.
class SplineApproximatorHelper {
public:
  SplineApproximatorHelper();
  virtual ~SplineApproximatorHelper() = default;
  virtual Err evaluateFcn(double t, double* pnt, double* deriv) = 0;
  // Whether the spline, which has this point and derivative at t, departs too far from the function
  virtual Err checkFcn(double t, double* pnt, double* deriv, bool* pBad);
  // Whether the function is closed over the initial parameters. 6: it is nothing but a point
  virtual Err periodicityCheckFcn(bool* pPeriodic);

  Arr<double> const& getInitParams() const { return m_initParams; }
  void setInitParams(Arr<double> params) { m_initParams = std::move(params); }  // ascending, at least two
  // Leaves out initial parameters where the function bends evenly. The unit tangents and curvatures at the parameters
  // stay with theirs.
  void reduceInitParamSet(Arr<double[3]>& unitTangents, Arr<double>& curvatures);

  double getVertexTol() const { return m_vertexTol; }
  // How far directions may differ, in tenths of a degree: 0.1 to 5, else 5 and unchanged
  Err setTangencyTolFactor(double factor);
  Err getEvalErr() const { return m_evalErr; }  // of the last evaluation that failed
  void setEvalErr(Err err) { m_evalErr = err; }

private:
  bool checkPntsDerivs(double const* pntA, double const* pntB, double const* derivA, double const* derivB) const;
  bool isDispensable(int i, Arr<double[3]> const& unitTangents, Arr<double> const& curvatures) const;

  double m_vertexTol;
  double m_distTolFactor = 0.1;  // points may differ by this share of m_vertexTol
  double m_tangencyTolFactor = 1;
  Err m_evalErr = ErrNone;
  Arr<double> m_initParams;
};

// A curve moved sideways: to the right of its direction for who looks from the normal's tip.
class OffsetApproximatorHelper : public SplineApproximatorHelper {
public:
  Err evaluateFcn(double t, double* pnt, double* deriv) override;
  virtual void evaluateFcnWSecondDer(double t, double* pnt, double* deriv1, double* deriv2) = 0;  // of the curve itself
  // Somewhere the curve stands still, or its offset does or turns back.
  bool hasSingularPoints() const { return m_hasSingularPoints; }
  Arr<double> const& getSingularParams() const { return m_singularParams; }  // the first 500 that were met

protected:
  void defaultInit(double offset, double const* normal);  // null: (0, 0, 1)

private:
  void addSingularParam(double t);

  XYZ m_normal;
  double m_offsetDist = 0;
  bool m_hasSingularPoints = false;
  int m_maxNumSingularParams = 500;
  Arr<double> m_singularParams;
};

class OffsetCurveApproximator : public OffsetApproximatorHelper {
public:
  OffsetCurveApproximator(double offset, double const* normal, GCurve const* curve);  // the curve stays the caller's
  void evaluateFcnWSecondDer(double t, double* pnt, double* deriv1, double* deriv2) override;
private:
  GCurve const* m_curve;
};
