#pragma once
#include "GraphUtil/CurvePartition/PolycurveParam.h"
#include "platform/foundation/Arr.h"
#include "platform/geometry/CurveParam.h"

class GCurve;
class TessEpsCntrl;

// One continuous parameter over a single curve, or over a chain of curves that meet end to end, for what treats both
// alike. It grows by about the length. The curves stay the caller's. Outputs may be null unless a comment says
// otherwise.
class GenCurve {
public:
  virtual ~GenCurve() = default;
  virtual Err evaluate(double t, double* pnt, double* deriv) const = 0;  // 1: nothing is there
};

// From 0, over a range of the curve's own parameter. Between two corners the two are in proportion.
class GenSingleCurve final : public GenCurve {
public:
  GenSingleCurve(GCurve const& curve, double const range[2]);
  double getLength() const { return m_divisions.back(); }
  double getCurveParam(double t, double* rate = nullptr) const;  // and how fast it grows there
  Err evaluate(double t, double* pnt, double* deriv) const override;
private:
  GCurve const& m_curve;
  Arr<double> m_divisions, m_curveParams;  // at the ends and the corners
};

// The parameter grows along the chain, also where a curve runs backwards, by each curve's approximate length. It begins
// with the raw parameter at which the first curve starts.
class GenPolyCurve final : public GenCurve {
public:
  GenPolyCurve(Arr<GCurve const*> const& curves, TessEpsCntrl const& eps);  // keeps the array by reference
  bool isValid() const { return m_valid; }  // the curves form a chain. Otherwise everything below reports an error
  Err evaluate(double t, double* pnt, double* deriv) const override;
  double lengthSlowlyComputed(double const* range, double tol) const;
  Err getParamRange(double range[2]) const;  // an error without bounds

  // From the chain's parameter to a place, and back.
  Err getCurveIndexAndParam(double t, ParamSide side, PolycurveParam* place) const;
  Err getPolycurveParam(PolycurveParam const& place, double* t) const;
  bool getComponentCurveOrientation(int curveIdx) const { return m_components[curveIdx].forward; }  // along the chain
  // -1, 0 or 1: a comes before b along the chain, is the same place, or comes after it.
  int compare(PolycurveParam const& a, PolycurveParam const& b) const;
  // The raw range of a curve that lies between two places, which may be on others.
  void getPartBetween(PolycurveParam const& start, PolycurveParam const& end, int curveIdx, double part[2]) const;
  Err evaluatePolycurveParam(PolycurveParam const& param, double* pnt) const;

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
