/*
 * Declares the straight line among the curves: an origin, a unit direction, and bounds inherited
 * from GCurve. The inline copy and offset wrap what the virtual functions allocate in an Owner, so
 * callers never handle the bare pointer. The setters change the geometry in place and keep the
 * direction at length 1, which evaluation, projection and length all count on. Several answers,
 * such as zero torsion, are constants because the curve is straight.
 */
#pragma once
#include "GNodes/Curves/GCurve.h"

// A straight line. Its direction has length 1, so the raw parameter is the distance from the origin.
class GLine : public GCurve {
public:
  DECLARE_GNODE_CLASS(GLine);

  explicit GLine(int tag = -1) : GCurve(tag) {}  // the x axis, unbounded
  GLine(double const (*ends)[3], int tag);
  GLine(XYZ const* ends, int tag);
  // bound: from p to v. Otherwise endless, through p along v
  GLine(bool bound, double const* p, double const* v, int tag);
  GLine(GLine const& other) = default;
  GLine& operator=(GLine const& other) = default;  // geometry, bounds and tag
  GLine& assign(GLine const& other) { return *this = other; }
  Owner<GLine> copy() const { return Owner<GLine>(copyVirtual()); }
  // The Owner is empty when there is no offset: the normal runs along the line, or dist is not
  // finite.
  Owner<GLine> offset(double dist, double const* normal, Err* err) const {
    return Owner<GLine>(offsetVirtual(dist, normal, err));
  }
  void dump(ADumpContext& out) const override;

  // Points into the line itself, so the numbers change with it and the pointer must not outlive
  // it.
  double const* getOrigin() const { return m_origin; }
  double const* getDirVec() const { return m_dirVec; }
  // Moves the whole line, bounded or not, since the bounds are counted from the origin.
  void setOrigin(double const* p);
  // The origin and the bounds keep their numbers, so the ends of a bounded line swing around the
  // origin.
  void changeVec(double const* v);                   // any length; null: (0, 0, 1)
  void setEnds(double const* p0, double const* p1);  // equal points keep the direction
  void setEnds(double const (*ends)[3]) { setEnds(ends[0], ends[1]); }
  void setEnd(int end, double const* p);      // the other end stays where it is
  void extendEnd(int end, double dist);       // of a bounded line, outwards
  void flipWithOrigin();                      // like flip, but the bounds keep their numbers
  double pntLineDist(double const* p) const;  // to the endless line

  using GCurve::findAffineSpan;
  using GCurve::torsion;
  void evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2, double* unitTan) const override;
  Err evaluateThirdDerivative(bool normalized, double t, double* deriv3) const override;
  void evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const override;
  double* getEnd(int endIdx, double* pnt) const override;
  CurveType curveType() const override { return CurveType_Line; }
  bool isValid() const override;
  bool isC3Continuous() const override { return true; }
  // Always false, and period is not written.
  bool isParamCyclic(double* period) const override { return false; }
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
  Err transform(Trf const& trf, TrfParam* map) override;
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
  GLine* copyVirtual() const override { return new GLine(*this); }
  GLine* offsetVirtual(double dist, double const* normal, Err* err) const override;

private:
  // Where the raw parameter is 0. It is end 0 right after setEnds, but setEnd, extendEnd or flip
  // can leave it elsewhere, even outside the bounds.
  double m_origin[3] = {0, 0, 0};
  // Must have length 1, or raw parameters stop being distances; isValid checks this.
  double m_dirVec[3] = {1, 0, 0};
};
