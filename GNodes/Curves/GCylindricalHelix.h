#pragma once
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Curves/Ring.h"

class GArc;
class GHermiteSpline;

// A curve that winds round a straight axis at a constant distance and rises evenly along it.
//
// The raw parameter is an angle, from the x towards the y direction: basePnt + radius (cos t x + sin t y) +
// pitchOver2PI t z. The directions have length 1 and are right-handed, so that the sign of the pitch alone makes the
// helix right-handed or left-handed. An unbound one is endless.
class GCylindricalHelix : public GCurve {
public:
  DECLARE_GNODE_CLASS(GCylindricalHelix);

  // These answer null, after a warning, when no valid helix comes of it.
  // Endless, through the start point at parameter 0
  static Owner<GCylindricalHelix> create(XYZ const& axisPnt, XYZ const& axisDir, XYZ const& startPnt,
                                         double pitchOver2PI);
  // From one angle to the other, whichever is larger
  static Owner<GCylindricalHelix> create(XYZ const& basePnt, XYZ const& xVec, XYZ const& zVec, double radius,
                                         double pitchOver2PI, double startAngle, double endAngle);
  // The same round the z axis of the world, and then transformed; trf may be null
  static Owner<GCylindricalHelix> create(double radius, double startAngle, double endAngle, double baseHeight,
                                         double pitchOver2PI, Trf const* trf);
  // For applications: bad input throws an ArgumentException. pitch: the rise of a full turn
  static Owner<GCylindricalHelix> createForAPI(XYZ const& basePnt, XYZ const& xVector, XYZ const& zVector,
                                               double radius, double pitch, double startAngle, double endAngle);

  GCylindricalHelix(GCylindricalHelix const& other) = default;
  GCylindricalHelix& operator=(GCylindricalHelix const& other) = default;  // geometry, bounds and tag
  GCylindricalHelix& assign(GCylindricalHelix const& other) { return *this = other; }
  Owner<GCylindricalHelix> copy() const { return Owner<GCylindricalHelix>(copyVirtual()); }
  void dump(ADumpContext& out) const override;

  double getRadius() const { return m_radius; }
  double getPitchOver2PI() const { return m_pitchOver2PI; }
  double getPitch() const { return gfx::fullTurn * m_pitchOver2PI; }
  XYZ const& getBasePnt() const { return m_basePnt; }
  void getVecs(XYZ* x, XYZ* y, XYZ* z, XYZ* basePnt) const;
  bool isRightHanded() const;
  Err computeHeight(double* height) const;  // from end to end along the axis. 7 and 1e30 for an endless one
  double getAngleWithAxis() const;          // of the curve's direction, 0 to pi

  // After an error nothing has changed.
  Err setRadius(double radius);
  Err setPitchOver2PI(double pitchOver2PI);
  Err setPitch(double pitch) { return setPitchOver2PI(pitch / gfx::fullTurn); }
  Err setAngleWithAxis(double angle);  // changes the pitch
  Err setHeight(double height);        // moves the end
  void setBasePnt(XYZ const& basePnt) { m_basePnt = basePnt; }
  // Two or three perpendicular vectors of any length, and perhaps a base point
  Err setVecs(XYZ const* x, XYZ const* y, XYZ const* z, XYZ const* basePnt);

  using GCurve::findAffineSpan;
  void evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2, double* unitTan) const override;
  Err evaluateThirdDerivative(bool normalized, double t, double* deriv3) const override;
  void evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const override;
  CurveType curveType() const override { return CurveType_CylindricalHelix; }
  bool isValid() const override;
  bool isC3Continuous() const override { return true; }
  bool isParamCyclic(double* period) const override;
  bool isDegenerate(double tol) const override;
  Err findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const override;
  double getDerivBound(int order) const override;
  double approxLength(bool* exact, double const* range) const override;
  double lengthSlowlyComputed(double const* range, double tol) const override;
  double torsion(double t, double const*, double const*, ParamSide side, bool) const override {
    return torsion(t, side, false);
  }
  double torsion(double t, ParamSide side, bool normalized) const override;
  void move(double const* vec) override;
  void flip(TrfParam* map) override;
  Err transform(Trf const& trf, TrfParam* map) override;  // 5 for a transform that isn't conformal
  Err projectPoint(double const* pnt, double* projPnt, double* param, bool normalized, double* dist, bool* within,
                   bool adjust) const override;
  Err invertPoint(double const* pnt, double* param, bool normalized, double* dist) const override;  // by its height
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

  // A new spline with the same parameter, to half the vertex tolerance. Null for an unbound helix
  Owner<GHermiteSpline> approximateByHermite(TessEpsCntrl const& eps) const;

protected:
  GCylindricalHelix* copyVirtual() const override { return new GCylindricalHelix(*this); }

private:
  explicit GCylindricalHelix(int tag = -1) : GCurve(tag) {}  // without radius and pitch, not valid
  GCylindricalHelix(XYZ const& basePnt, double radius, double pitchOver2PI, XYZ const& xVec, XYZ const& yVec,
                    XYZ const& zVec, double const* paramBounds, int tag);
  // Takes the helix over, and answers it when it is valid. reversed: it runs from its end to its start.
  static Owner<GCylindricalHelix> finish(GCylindricalHelix* helix, bool reversed);

  bool parametersAreValid() const;
  gfx::Ring ring() const { return {m_basePnt, m_radius * m_xVec, m_radius * m_yVec}; }
  double speed() const { return std::hypot(m_radius, m_pitchOver2PI); }  // the same everywhere
  // As makeRaw, but an unbound helix is evaluated by its raw parameter
  double makeRawIfBound(bool normalized, double* t, char const* caller) const;

  double m_radius = 0, m_pitchOver2PI = 0;
  XYZ m_basePnt, m_xVec{1, 0, 0}, m_yVec{0, 1, 0}, m_zVec{0, 0, 1};
};

// Whether b is a copy of a that was moved by *translation, perhaps null. compareBounds: with the same bounds
Err cylindricalHelixesAreParallel(GCylindricalHelix const& a, GCylindricalHelix const& b, bool* parallel,
                                  XYZ* translation, bool compareBounds);

// Whether a, after the transform, runs along the same endless curve as b: within the vertex tolerance of eps, or 1e-9.
// map: from the parameters of b to those of a. exact: everything agrees within 1e-9. All pointers may be null;
// *coincident is written only when it becomes true.
bool cylindricalHelixesAreCoincident(GCylindricalHelix const& a, GCylindricalHelix const& b, Trf const* trf,
                                     TessEpsCntrl const* eps, bool* coincident, TrfParam* map, bool* exact);

// The circle below the helix, with the same parameter: only the part that the helix covers, if that is less than a turn
// and fullCircle isn't set.
Owner<GArc> projectCylindricalHelixOntoBasePlane(GCylindricalHelix const& helix, bool fullCircle);
