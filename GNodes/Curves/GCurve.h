#pragma once
#include "GNodes/Curves/CurveType.h"
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/CurveParam.h"
#include "platform/geometry/XYZ.h"

struct AffineSpan;
struct EquidimensionalCurveSegment;
struct Trf;
class TessellationTols;
class TessEpsCntrl;
template<class T> class Arr;

// Base of all parametric curves.
//
// A curve has a raw parameter of its own kind (an angle, a length, a knot value) and may be bounded to a range of it.
// Its current ends are that range, or else its natural bounds: the knots of a spline, the full turn of an arc. A line
// has none and counts as [0, 1]. The normalised parameter runs from 0 to 1 between the current ends, and derivatives by
// it are scaled accordingly.
//
// Points and vectors are three doubles. Outputs may be null unless a comment says otherwise.
class GCurve : public GNode {
public:
  DECLARE_GNODE_CLASS(GCurve);

  Owner<GCurve> copy() const { return Owner<GCurve>(copyVirtual()); }  // with tag -1
  // To the right, seen from where the normal points: its length doesn't matter. Null: upwards
  Owner<GCurve> offset(double dist, double const* normal, Err* err) const {
    return Owner<GCurve>(offsetVirtual(dist, normal, err));
  }
  void dump(ADumpContext& out) const override;

  // Bounds
  bool isBound() const { return getGInfo().isCurveBounded(); }
  void boundCurve(double start, double end);
  void boundCurve(double const ends[2]) { boundCurve(ends[0], ends[1]); }
  void unBoundCurve();
  void trim(bool normalized, double const params[2]);
  void setEndParam(double value, int end);  // of a bound curve

  // The current ends. Who gives no flags says that the curve is expected to be bound, and is warned otherwise.
  // pretendUnbounded: the natural bounds of a bound curve, too; needs the second flag.
  void getEndParams(double ends[2], bool* unbounded = nullptr, bool* pNoParamOrNaturalBounds = nullptr,
                    bool pretendUnbounded = false) const;
  double getEndParam(int end) const;
  // The stored ends. They mean nothing while the curve is unbound
  void getRawEndParams(double ends[2]) const {
    ends[0] = m_endParams[0];
    ends[1] = m_endParams[1];
  }
  Err getGeomParamRange(double range[2]) const;  // the current ends, silently. 1 and [0, 1]: the curve has none
  double normalizeParam(double t) const;
  double rawParam(double u) const;
  // The parameter, moved by whole periods to the curve's bounds
  void adjustParamForPeriodicities(double t, double* pAdjustedParam) const;
  bool isParamWithin(double t, int* end = nullptr) const;  // *end: 0 or 1 when t is that end, else -1
  double getSpecPointParam(CurvePointTag tag) const;       // normalised
  CurvePointTag getSpecPointTag(double u) const;

  // Points
  virtual void evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2,
                        double* unitTan) const = 0;
  virtual Err evaluateThirdDerivative(bool normalized, double t, double* deriv3) const;  // 7: not for this kind
  // The points at the raw parameters start, start + step ... and the first derivatives there: what evaluate gives, but
  // much faster for a whole row.
  virtual void evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const;
  virtual double* getEnd(int endIdx, double* pnt) const;  // answers pnt, which isn't null
  void getEnds(double (*ends)[3]) const;
  void getEnds(XYZ* ends) const;
  XYZ getEndXYZ(int end) const;

  // Kind and shape
  virtual CurveType curveType() const;
  virtual bool isValid() const;
  virtual bool isC3Continuous() const;
  virtual bool isParamCyclic(double* period) const = 0;
  virtual bool isDegenerate(double tol) const;         // shorter than tol
  virtual bool isTooShort(double const* range) const;  // for the application: below the short-curve tolerance
  Err computeCurveClosure(TessEpsCntrl const& eps, bool* closed, bool* cyclic = nullptr) const;
  // The box of the part between two raw parameters. Neither output is null
  virtual bool computeSegmentBBox(double t0, double t1, double* min, double* max) const;
  Err findAffineSpan(AffineSpan& span) const;
  virtual Err findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const;
  virtual double getDerivBound(int order) const = 0;  // no derivative of that order is longer, by the raw parameter

  // Lengths, all over a raw range or, without one, over the current ends. Where *exact comes back false, approxLength
  // is no more than an estimate, a quarter too long for round ellipses: what users read is measured by the other two.
  virtual double approxLength(bool* exact, double const* range) const = 0;
  virtual double lengthSlowlyComputed(double const* range, double tol) const;
  double exactLengthSlowlyComputed(double const* range = nullptr) const { return lengthSlowlyComputed(range, 1e-6); }

  // Curvature is 1 / radius, negative when deriv1 x deriv2 points against the binormal. The vector points to the
  // centre. 6 where the speed is zero.
  Err curvature(double t, bool normalized, double const* binormal, double* curvature, double* curvatureVec) const;
  static Err curvature(double const* deriv1, double const* deriv2, double const* binormal, double* curvature,
                       double* curvatureVec);
  // The torsion, or 0 with a warning where the curvature is zero. side: where to look when the third derivative jumps.
  virtual double torsion(double t, double const* deriv1, double const* deriv2, ParamSide side, bool normalized) const;
  virtual double torsion(double t, ParamSide side, bool normalized) const;

  // Changes. flip and transform tell how the raw parameter has changed; after a failed transform the curve is as
  // before.
  virtual void move(double const* vec) = 0;
  virtual void flip(TrfParam* map) = 0;
  virtual Err transform(Trf const& trf, TrfParam* map) = 0;

  // Polylines that follow the curve, at equal steps of the raw parameter and in its corners.
  // The first raw parameter between the two where the direction may jump, or end
  virtual double findNextCorner(double start, double end) const { return end; }
  // The number of equal steps, plus 1. A line has 2 points, any other curve at least 3. avoidOdd: when the angle
  // decides and divides the range exactly, an odd count grows by 1.
  virtual Err getNumTessPnts(TessellationTols const& tols, int* count, double const* range, bool avoidOdd) const;
  // For drawing: no farther from the curve than 1 / localToPageScale. A normalised range gives a piece of the whole
  // curve's polyline, so that pieces join without a seam.
  void evaluateTessPnts(double localToPageScale, Arr<double[3]>* pnts, double const* range) const;

  // Nearest points. within: the answer lies within the bounds. adjust: raw parameters are moved by whole periods to the
  // curve's bounds.
  virtual Err projectPoint(double const* pnt, double* projPnt, double* param, bool normalized, double* dist,
                           bool* within, bool adjust) const;
  // The projection, or else the nearer end; *endIdx tells which, or -1.
  Err closestPoint(double const* pnt, double* nearest, double* param, bool normalized, double* dist, bool* within,
                   int* endIdx, bool adjust) const;
  // Finds the parameter of a point that lies on the curve
  virtual Err invertPoint(double const* pnt, double* param, bool normalized, double* dist) const;

  // The parameter at a distance from start: along the curve, or straight (use3d). 83: it lies beyond the bounds, and
  // stayWithin is asked. beyondDiameter: an arc may answer a straight distance that it can't reach.
  virtual Err findNextParamGivenDist(double start, double dist, bool forward, bool stayWithin, double* result,
                                     bool beyondDiameter, bool use3d, double tol) const;
  // At a straight distance from any point that is no farther than that from the start.
  Err findNextParamGiven3dDistFromAPoint(double start, double const* pnt, double dist, bool forward, bool stayWithin,
                                         double* result, bool checkStart) const;
  // At a distance along the curve of minDist to maxDist, best dist. 55: not found within the number of tries; the
  // result then falls short.
  Err findNextParamGivenCurveDist(double start, double dist, double minDist, double maxDist, int maxTries, bool forward,
                                  bool stayWithin, double* result, bool, double* reachedDist) const;
  // Appends the parameters that divide [start, end] into the fewest equal pieces no longer than maxDist.
  virtual Err findEqualDistMaxDispersedParams(double start, double end, double maxDist, Arr<double>* params,
                                              bool use3d) const;

  // Pieces that are straight, flat or spatial all along. localFrame: a spatial piece gets the curve's own frame at its
  // start.
  virtual Err findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                           double const* range, bool localFrame, bool) const = 0;
  // The raw parameters where the speed is zero or the curve meets itself, ascending. 6: the curve is too short to tell.
  virtual Err findSingularitiesAndSelfIntersections(bool* singular, bool* selfIntersecting,
                                                    Arr<double>* params) const = 0;
  // Answers 104 when there are some between a and b. freeRange: the longest stretch without them.
  Err checkParameterRangeForSingularitiesAndSelfIntersections(double a, double b, double freeRange[2]) const;

protected:
  explicit GCurve(int tag = -1);
  GCurve(GCurve const& other);              // loses the tag
  GCurve& operator=(GCurve const& other);   // tag and bounds, no other part of the node's record
  virtual GCurve* copyVirtual() const = 0;  // new
  // A new curve, or null and an error
  virtual GCurve* offsetVirtual(double dist, double const* normal, Err* err) const;
  virtual bool getNaturalBounds(double ends[2]) const;  // of the unbound curve; false: it has none. Here the period
  Err computeCurveClosureGivenTol(double tol, bool* closed, bool* cyclic) const;
  // findEquidimensionalPartition for a kind that is straight all along (null normal) or lies in the plane with that
  // normal
  Err partitionIntoOne(gfx::SourcePlace where, TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                       double const* range, double const* planeNormal) const;
  // findEqualDistMaxDispersedParams for a length that grows evenly from start to end. 1: far too many
  static Err appendEqualDivision(double start, double end, double length, double maxDist, Arr<double>* params);
  // For flip: parameter t becomes sum - t. The ends stay in the order they have.
  void flipEndParams(double sum) {
    double const end = sum - m_endParams[0];
    m_endParams[0] = sum - m_endParams[1];
    m_endParams[1] = end;
  }
  void setBoundedFlag(bool bound) { getGInfo().setIsCurveBounded(bound); }
  // For evaluate: makes a normalised *t raw, and answers how many times longer the first derivative becomes by it.
  double makeRaw(bool normalized, double* t) const {
    if (!normalized) return 1;
    double ends[2];
    getEndParams(ends);
    *t = (1 - *t) * ends[0] + *t * ends[1];
    return ends[1] - ends[0];
  }

  double m_endParams[2] = {0, 0};  // raw. Files may hold any numbers for an unbound curve
};
