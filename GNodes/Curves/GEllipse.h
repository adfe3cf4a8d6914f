#pragma once
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Curves/Ring.h"

// An ellipse, or when bounded a part of it. The raw parameter is the eccentric angle: centre + xLen cos t x + yLen sin
// t y. The directions have length 1; either half axis may be the longer one.
class GEllipse : public GCurve {
public:
  DECLARE_GNODE_CLASS(GEllipse);

  GEllipse() = default;  // all zero, not valid
  // Bounded to [t0, t1]. Bad axes make a unit circle, a reversed range makes all of it.
  GEllipse(double const* center, double const* xVecLen, double const* yVecLen, double t0, double t1);
  GEllipse(double const* center, double xLen, double yLen, double const* xDir, double const* yDir, double t0,
           double t1);
  GEllipse& operator=(GEllipse const& other) = default;  // geometry, bounds and tag
  GEllipse& assign(GEllipse const& other) { return *this = other; }
  Owner<GEllipse> copy() const { return Owner<GEllipse>(copyVirtual()); }
  void dump(ADumpContext& out) const override;

  // Null axes, both of them, and a null centre stay as they are. 5 and unchanged for bad input.
  Err setData(double const* center, double const* xVecLen, double const* yVecLen);  // directions with their lengths
  // The same with directions of length 1
  Err setData(double xLen, double yLen, double const* center, double const* xDir, double const* yDir);
  void getVecs(double* x, double* y, double* center) const;
  void getRadii(double* xLen, double* yLen) const;
  void getNorm(double* normal) const;

  using GCurve::findAffineSpan;
  void evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2, double* unitTan) const override;
  Err evaluateThirdDerivative(bool normalized, double t, double* deriv3) const override;
  void evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const override;
  CurveType curveType() const override { return CurveType_Ellipse; }
  bool isValid() const override;
  bool isC3Continuous() const override { return true; }
  bool isParamCyclic(double* period) const override;
  bool isDegenerate(double tol) const override;
  bool computeSegmentBBox(double t0, double t1, double* min, double* max) const override;
  Err findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const override;
  double getDerivBound(int order) const override;
  double approxLength(bool* exact, double const* range) const override;  // never exact
  double lengthSlowlyComputed(double const* range, double tol) const override;
  double torsion(double, double const*, double const*, ParamSide, bool) const override { return 0; }
  double torsion(double, ParamSide, bool) const override { return 0; }
  void move(double const* vec) override;
  void flip(TrfParam* map) override;
  Err transform(Trf const& trf, TrfParam* map) override;  // 5 for a transform that isn't conformal
  // Onto the whole ellipse. 6, with the distance alone: another point is as near. The parameter is always the one
  // nearest to the middle of the bounds.
  Err projectPoint(double const* pnt, double* projPnt, double* param, bool normalized, double* dist, bool* within,
                   bool adjust) const override;
  Err invertPoint(double const* pnt, double* param, bool normalized, double* dist) const override;
  Err findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                   double const* range, bool localFrame, bool) const override;
  Err findSingularitiesAndSelfIntersections(bool* singular, bool* selfIntersecting, Arr<double>* params) const override;

protected:
  GEllipse(GEllipse const& other) = default;
  GEllipse* copyVirtual() const override { return new GEllipse(*this); }
  // A spline, outwards when the normal is the ellipse's own. 6: too far inwards, where it would get a cusp
  GCurve* offsetVirtual(double dist, double const* normal, Err* err) const override;

private:
  gfx::Ring ring() const { return {m_center, m_xLen * m_xVec, m_yLen * m_yVec}; }
  double sweep() const { return isBound() ? m_endParams[1] - m_endParams[0] : gfx::fullTurn; }
  void finish(Err axes, double const* center, double t0, double t1);
  double windowCenter() const { return isBound() ? (m_endParams[0] + m_endParams[1]) / 2 : gfx::halfTurn; }
  double leastRadiusOfCurvature() const;

  XYZ m_center, m_xVec, m_yVec;
  double m_xLen = 0, m_yLen = 0;
};
