#pragma once
#include "GraphUtil/CurvePartition/PolycurveParam.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/CurveParam.h"

class GCurve;
class TessEpsCntrl;

// One continuous parameter over a single curve, or over a chain of curves that meet end to end, for what treats both
// alike. The curves stay the caller's. Outputs may be null unless a comment says otherwise.
class GenCurve {
public:
  virtual ~GenCurve() = default;
  virtual int getGenCurveType() const = 0;  // 1 single curve, 2 chain
  // side: which curve counts where two meet. 1: nothing is there
  virtual Err evaluate(double t, ParamSide side, double* pnt, double* deriv1, double* deriv2,
                       double* unitTan) const = 0;
  virtual double approxLength(bool* exact, double const* range) const = 0;
  virtual double lengthSlowlyComputed(double const* range, double tol) const = 0;
  virtual Err getParamRange(double range[2]) const = 0;  // an error without bounds
};

class GenSingleCurve final : public GenCurve {  // the parameter is the curve's own
public:
  explicit GenSingleCurve(GCurve const& curve) : m_curve(curve) {}
  int getGenCurveType() const override { return 1; }
  Err evaluate(double t, ParamSide side, double* pnt, double* deriv1, double* deriv2, double* unitTan) const override;
  double approxLength(bool* exact, double const* range) const override;
  double lengthSlowlyComputed(double const* range, double tol) const override;
  Err getParamRange(double range[2]) const override;
private:
  GCurve const& m_curve;
};

// The parameter grows along the chain, also where a curve runs backwards, by each curve's approximate length. It begins
// with the raw parameter at which the first curve starts.
class GenPolyCurve final : public GenCurve {
public:
  GenPolyCurve(Arr<GCurve const*> const& curves, TessEpsCntrl const& eps);  // keeps the array by reference
  bool isValid() const { return m_valid; }  // the curves form a chain. Otherwise everything below reports an error
  int getGenCurveType() const override { return 2; }
  Err evaluate(double t, ParamSide side, double* pnt, double* deriv1, double* deriv2, double* unitTan) const override;
  double approxLength(bool* exact, double const* range) const override;  // only without a range
  double lengthSlowlyComputed(double const* range, double tol) const override;
  Err getParamRange(double range[2]) const override;

  // From the chain's parameter to a place, and back.
  Err getCurveIndexAndParam(double t, ParamSide side, PolycurveParam* place) const;
  Err getPolycurveParam(PolycurveParam const& place, double* t) const;
  bool getComponentCurveOrientation(int curveIdx) const { return m_components[curveIdx].forward; }  // along the chain
  // -1, 0 or 1: a comes before b along the chain, is the same place, or comes after it.
  int compare(PolycurveParam const& a, PolycurveParam const& b) const;
  // The raw range of a curve that lies between two places, which may be on others.
  void getPartBetween(PolycurveParam const& start, PolycurveParam const& end, int curveIdx, double part[2]) const;
  Err evaluatePolycurveParam(PolycurveParam const& param, double* pnt, double* deriv1, double* deriv2,
                             double* unitTan) const;

  // The place at a distance from start: along the chain, or straight (use3d). 83: the chain ends before that.
  // boundedResult: not on the extension of its last curve. startInRange: start lies within its curve's bounds.
  // beyondDiameter: see GCurve::findNextParamGivenDist.
  Err findNextParamGivenDist(PolycurveParam const& start, double dist, bool forward, bool boundedResult,
                             PolycurveParam* result, bool beyondDiameter, bool use3d, bool startInRange,
                             double tol) const;

private:
  struct Component {
    TrfParam toCurve, toChain;
    bool forward;
  };
  bool checkIsValid() const;
  Err checkPlace(PolycurveParam const& place, bool inRange, double ends[2]) const;

  Arr<GCurve const*> const& m_curves;
  Arr<Component> m_components;
  Arr<double> m_divisions;  // where the curves begin, and the end of the last
  bool m_bounded = true, m_valid = false;
};
