#pragma once
#include "GNodes/Curves/ConstVecAccessorFromArray.h"
#include "GNodes/Curves/GCurve.h"

class ContinuityInfo;
class SplineContinuityToleranceInfo;
namespace gfx {
struct SplinePiece;
}

struct WPoint {  // a control point; the coordinates aren't multiplied by the weight
  DECLARE_VALUE_CLASS(WPoint);
  double const (&getPoint() const)[3] { return m_Point; }
  double m_w = 0;
  double m_Point[3] = {};
};

// A rational B-spline curve of any degree up to 255.
//
// Degree p and n control points have n + p + 1 knots. The raw parameter runs from knot p to knot n, which are the
// natural bounds; the first and last knots usually occur p + 1 times, so that the curve begins and ends in control
// points. Beyond that it goes on as the first or last polynomial. Knots that fall, weights that aren't positive,
// numbers that aren't finite and counts that don't fit are refused when the spline is made or read: it then has no
// control points. Only a single conic may have a negative weight in the middle. It gets another knot.
class GNurbSpline : public GCurve {
public:
  DECLARE_GNODE_CLASS(GNurbSpline);
  using ConstPoint3DAccessor = ConstVecAccessorFromArrayOfOther<double[3], WPoint>;

  // Bounded to its natural bounds. Weights count only when it is rational.
  GNurbSpline(Arr<double[3]> const& ctrlPts, Arr<double> const& weights, Arr<double> const& knots, int degree,
              bool closed, bool rational, int tag);
  Owner<GNurbSpline> copy() const { return Owner<GNurbSpline>(copyVirtual()); }
  void dump(ADumpContext& out) const override;

  int getDegree() const { return m_Degree; }
  bool isRational() const { return m_Rational; }
  bool isClosed() const { return m_Closed; }  // as its maker said
  void setClosed(bool closed) { m_Closed = closed; }
  Arr<WPoint> const& getCtrlPoints() const { return m_ctrlPoints; }
  Arr<double> const& getKnots() const { return m_Knots; }
  // Changes count at once, but nothing checks them: keep weights positive and knots in order.
  Arr<WPoint>& getCtrlPointsForWrite() { return m_ctrlPoints; }
  Arr<double>& getKnotsForWrite() { return m_Knots; }
  void getDefinitionBounds(double bounds[2]) const;  // first and last knot, or zeros
  // All control points, or only those that shape the curve within its bounds
  ConstPoint3DAccessor getConst3DPointAccessor(bool restrictToBounds) const;

  using GCurve::findAffineSpan;
  void evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2, double* unitTan) const override;
  Err evaluateThirdDerivative(bool normalized, double t, double* deriv3) const override;  // 7 when it may jump
  void evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const override;
  CurveType curveType() const override { return CurveType_NurbsCurve; }
  bool isValid() const override;
  bool isC3Continuous() const override;
  bool isParamCyclic(double* period) const override { return false; }
  double findNextCorner(double start, double end) const override;
  // The box of the control points, and of such as the curve would have beyond its knots
  bool computeSegmentBBox(double t0, double t1, double* min, double* max) const override;
  Err findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const override;
  double getDerivBound(int order) const override;
  double approxLength(bool* exact, double const* range) const override;  // to a hundredth
  double lengthSlowlyComputed(double const* range, double tol) const override;
  void move(double const* vec) override;
  void flip(TrfParam* map) override;
  Err transform(Trf const& trf, TrfParam* map) override;
  // Two new curves, for what lies before and after t. Either may be null. 9: t isn't inside
  Err split(bool normalized, double t, GCurve** first, GCurve** second) const;
  // One piece: only for straight curves and, with allowPlanar, for flat ones
  Err findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                   double const* range, bool wantFrames, bool allowPlanar) const override;
  // Looks for zero speed at the knots only, and for crossings between the lines from control point to control point.
  Err findSingularitiesAndSelfIntersections(bool* singular, bool* selfIntersecting, Arr<double>* params) const override;

  // The knots where the second derivative jumps or worse, in order, and how smooth the worst one is. range and
  // minLevel may be null. checkG2: it is enough when direction and curvature agree.
  Err findC2Discontinuities(Arr<ContinuityInfo>* discontinuities, int* minLevel, double const* range,
                            SplineContinuityToleranceInfo const* info, bool checkG2) const;

protected:
  explicit GNurbSpline(int tag = -1) : GCurve(tag) {}  // without control points
  GNurbSpline(GNurbSpline const& other) = default;
  GNurbSpline* copyVirtual() const override { return new GNurbSpline(*this); }
  bool getNaturalBounds(double ends[2]) const override;

  void resize(int numCtrlPts, int degree);  // with as many knots as that takes
  // The span i lies between the knots i and i + 1. fromBelow: at a knot the span that ends there
  int findSpan(double u, bool fromBelow) const;
  int findMult(int knotIndex) const;  // how often the knot occurs, up to this index
  void eval(bool normalized, double t, bool fromBelow, double* pnt, double* deriv1, double* deriv2, double* unitTan,
            double* deriv3) const;
  void refineKnotVector(Arr<double> const& newKnots);  // adds knots and leaves the curve as it is
  Err getCtrlPtRangeForBounds(int range[2]) const;     // first and last
  Err isC2ContinuousAtMultipleKnot(int knotIndex, int multiplicity, bool checkG2, bool* isC2, int* level,
                                   SplineContinuityToleranceInfo const* info) const;
  // Judges by the derivatives on both sides
  static bool isG2ContinuousAtMultipleKnot(XYZ const deriv1[2], XYZ const deriv2[2], int* level);

private:
  static constexpr int maxDegree = 255;  // the work for a point grows with its square
  bool hasFittingCounts() const;         // else there is no curve
  bool isSound() const;
  void dropUnsoundData();
  // The point and the derivatives up to the order, of the piece that belongs to the span
  void evalSpan(int span, double u, int order, XYZ* derivs) const;
  gfx::SplinePiece getPiece(int span) const;
  // The control points of the piece between the first (end 0) or last knot of the curve and t, which lies beyond it
  void addExtensionToBox(int end, double t, Outline* box) const;

  int m_Degree = 0;
  bool m_Closed = false, m_Rational = false;
  Arr<WPoint> m_ctrlPoints;
  Arr<double> m_Knots;
};

// Whether b is a copy of a that was moved by *offset, perhaps null. compareBounds: with the same bounds
Err nurbSplinesAreParallel(GNurbSpline const* a, GNurbSpline const* b, bool* parallel, double offset[3],
                           bool compareBounds);
