#pragma once
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Curves/Ring.h"

// A circle, or when bounded an arc. The raw parameter is the angle from the x towards the y direction; both have
// length 1.
class GArc : public GCurve {
public:
  DECLARE_GNODE_CLASS(GArc);

  explicit GArc(int tag = -1) : GCurve(tag) {}                                                   // radius 0
  GArc(double const* center, double const* normal, double const* xDir, double radius, int tag);  // a circle
  // An arc. The start is moved to within half a turn of 0; a range of more than a turn is cut to one.
  GArc(double const* center, double radius, double const vecs[2][3], double const* angRange, int tag);
  GArc(XYZ const& center, double radius, XYZ const vecs[2], double const* angRange, int tag);
  GArc(GArc const& other);
  GArc& operator=(GArc const& other);  // geometry, bounds and tag
  GArc& assign(GArc const& other) { return *this = other; }
  Owner<GArc> copy() const { return Owner<GArc>(copyVirtual()); }
  Owner<GArc> offset(double dist, double const* normal, Err* err) const {
    return Owner<GArc>(offsetVirtual(dist, normal, err));
  }
  void dump(ADumpContext& out) const override;

  double getRadius() const { return m_radius; }
  void getCenter(double* center) const;
  void getVecs(double* x, double* y, double* normal, double* center) const;
  void getPlaneNormal(double* normal) const;
  void getAngRange(double range[2]) const { getEndParams(range); }
  double getOpeningAngle() const;
  bool isFilled() const { return m_bFilled; }  // stands for the sector between arc and centre
  void setRadius(double radius);               // a negative one counts as 0
  void setCenter(double const* center);
  void setVecs(double const* x, double const* y, double const* center);  // unchecked
  void setFilled(bool filled) { m_bFilled = filled; }
  void changeAngle(double delta);  // of an arc, half of it at each end
  void invert();                   // the rest of the circle, between the same two ends

  using GCurve::findAffineSpan;
  void evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2, double* unitTan) const override;
  Err evaluateThirdDerivative(bool normalized, double t, double* deriv3) const override;
  void evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const override;
  double* getEnd(int endIdx, double* pnt) const override;
  CurveType curveType() const override { return CurveType_Arc; }
  bool isValid() const override;
  bool isC3Continuous() const override { return true; }
  bool isParamCyclic(double* period) const override;
  bool isDegenerate(double tol) const override;
  bool computeSegmentBBox(double t0, double t1, double* min, double* max) const override;
  Err findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const override;
  double getDerivBound(int order) const override;
  double approxLength(bool* exact, double const* range) const override;
  double lengthSlowlyComputed(double const* range, double tol) const override;
  double torsion(double, double const*, double const*, ParamSide, bool) const override { return 0; }
  double torsion(double, ParamSide, bool) const override { return 0; }
  void move(double const* vec) override;
  void flip(TrfParam* map) override;
  Err transform(Trf const& trf, TrfParam* map) override;  // 5 for a transform that would make an ellipse of it
  Err projectPoint(double const* pnt, double* projPnt, double* param, bool normalized, double* dist, bool* within,
                   bool adjust) const override;
  Err findNextParamGivenDist(double start, double dist, bool forward, bool stayWithin, double* result,
                             bool beyondDiameter, bool use3d, double tol) const override;
  Err findEqualDistMaxDispersedParams(double start, double end, double maxDist, Arr<double>* params,
                                      bool use3d) const override;
  Err findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                   double const* range, bool localFrame, bool) const override;
  Err findSingularitiesAndSelfIntersections(bool* singular, bool* selfIntersecting,
                                            Arr<double>* params) const override {
    return GCurve::findSingularitiesAndSelfIntersections(singular, selfIntersecting, params);
  }

protected:
  GArc* copyVirtual() const override { return new GArc(*this); }
  // A dist above 0 leads outwards when the normal is the arc's own
  GArc* offsetVirtual(double dist, double const* normal, Err* err) const override;
  bool getBoundingBoxDirectly(Outline* box) const override;  // of small circles only

private:
  gfx::Ring ring() const { return {m_center, m_radius * m_xVec, m_radius * m_yVec}; }
  double sweep() const { return isBound() ? m_endParams[1] - m_endParams[0] : gfx::fullTurn; }

  XYZ m_xVec{1, 0, 0}, m_yVec{0, 1, 0};
  double m_radius = 0;
  XYZ m_center;
  bool m_bFilled = false;
};
