#pragma once
#include "GNodes/Curves/ConstVecAccessorFromArray.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Splines/SplineNode.h"

class SplineApproximatorHelper;
namespace gfx {
struct SplinePiece;
}

// A smooth curve through points: between two nodes it is the cubic that has their points and tangents.
//
// The raw parameter is that of the nodes. The tangents are given, or computed so that the second derivative is
// continuous too. Bounded beyond its nodes, the curve goes on as the first or last cubic. A periodic one goes round
// instead; its last node lies on the first.
class GHermiteSpline : public GCurve {
public:
  DECLARE_GNODE_CLASS(GHermiteSpline);
  using ConstPoint3DAccessor = ConstVecAccessorFromArrayOfOther<double[3], SplineNode>;
  using ConstNodeParamAccessor = ConstVecAccessorFromArrayOfOther<double, SplineNode>;

  explicit GHermiteSpline(int tag = -1);  // without nodes
  // Takes the nodes as they are, and leaves the curve unbound.
  GHermiteSpline(Arr<double[3]> const& points, Arr<double[3]> const& tangents, Arr<double> const& params,
                 bool periodic);
  // As assign; constructedOK tells how it went
  GHermiteSpline(Arr<double[3]> const& points, double const* startTangent, double const* endTangent, bool periodic,
                 Arr<double> const* params, int tag);
  bool constructedOK() const { return m_ConstructedOK; }
  Owner<GHermiteSpline> copy() const { return Owner<GHermiteSpline>(copyVirtual()); }  // null when it isn't
  void dump(ADumpContext& out) const override;

  // A new curve through the points, with computed tangents, bounded to its nodes. Without params the parameter is the
  // length of the polyline, and of the given end tangents only the direction counts; null ones are chosen. After a
  // failure there are no nodes.
  virtual Err assign(Arr<double[3]> const& points, double const* startTangent, double const* endTangent, bool periodic,
                     Arr<double> const* params, int tag);
  Err compute(double const* startTangent, double const* endTangent);  // the tangents, for the nodes that are there
  void putPointArray(Arr<double[3]> const& points);                   // as many nodes as points. Computes nothing
  // Replace the nodes by those of a function, to within its tolerance, or of a helix round the z axis.
  Err approximateFcn(SplineApproximatorHelper& approximator, Err* pEvalErr);
  Err approximateHelix(double radius, double risePerRadian, double startAngle, double endAngle, double tol);

  // Nodes
  Arr<SplineNode> const& getNodes() const { return m_NodeArray; }
  int getNumParams() const { return m_NodeArray.size(); }
  void getPointArray(Arr<double[3]>& points) const;
  void getTangentArray(Arr<double[3]>& tangents) const;
  void getParamArray(Arr<double>& params) const;
  bool isPeriodic() const { return m_Periodic; }
  void getBoundaryParams(double* start, double* end) const;  // of the first and last node
  void getDefinitionBounds(double bounds[2]) const { getBoundaryParams(&bounds[0], &bounds[1]); }
  // All nodes, or only those that shape the curve within its bounds. Valid until the nodes change
  ConstPoint3DAccessor getConst3DPointAccessor(bool restrictToBounds) const;
  ConstNodeParamAccessor getConstNodeParamAccessor(bool restrictToBounds) const;
  // The span *span lies between the nodes *span and *span + 1.
  Err findSpanForParam(double t, ParamSide side, int* span) const;

  using GCurve::findAffineSpan;
  void evaluate(bool normalized, double t, double* pnt, double* deriv1, double* deriv2, double* unitTan) const override;
  Err evaluateThirdDerivative(bool normalized, double t, double* deriv3) const override;  // 7 with more than 2 nodes
  void evaluateRow(double start, double step, int count, double (*pnts)[3], double (*derivs)[3]) const override;
  CurveType curveType() const override { return CurveType_HermiteSpline; }
  bool isValid() const override;
  bool isC3Continuous() const override { return getNumParams() == 2; }
  bool isParamCyclic(double* period) const override { return false; }  // a periodic one wraps only when evaluated
  bool computeSegmentBBox(double t0, double t1, double* min, double* max) const override;  // exact
  static void segmentBBox(SplineNode const& a, SplineNode const& b, double* min, double* max);
  Err findAffineSpan(int* dim, double* origin, double (*dirs)[3]) const override;
  double getDerivBound(int order) const override;
  double approxLength(bool* exact, double const* range) const override;  // of the polyline through the nodes
  double lengthSlowlyComputed(double const* range, double tol) const override;
  double torsion(double t, double const* deriv1, double const* deriv2, ParamSide side, bool normalized) const override;
  double torsion(double t, ParamSide side, bool normalized) const override;
  void move(double const* vec) override;
  void flip(TrfParam* map) override;
  Err transform(Trf const& trf, TrfParam* map) override;
  // Two new curves, for what lies before and after t. Either may be null. 9: t isn't inside
  Err split(bool normalized, double t, GCurve** first, GCurve** second) const;
  // A new line, or null when the curve isn't straight. With isLine it only tells.
  GCurve* convertToLine(bool* isLine) const;
  // allowGrowth: a straight piece may go on as a flat one
  Err findEquidimensionalPartition(TessEpsCntrl const& eps, Arr<EquidimensionalCurveSegment>& segments,
                                   double const* range, bool wantFrames, bool allowGrowth) const override;
  // Counts as such also where it bends more sharply than the vertex tolerance
  Err findSingularitiesAndSelfIntersections(bool* singular, bool* selfIntersecting, Arr<double>* params) const override;

protected:
  GHermiteSpline(GHermiteSpline const& other) = default;
  GHermiteSpline* copyVirtual() const override;
  bool getNaturalBounds(double ends[2]) const override;

  void setSplineParams();  // the length of the polyline up to each node
  void putTangentArray(Arr<double[3]> const& tangents);
  void putParamArray(Arr<double> const& params);
  // side: where to look when a derivative jumps at t
  Err evaluateInternal(bool normalized, double t, ParamSide side, double* pnt, double* deriv1, double* deriv2,
                       double* unitTan, double* deriv3) const;
  Err adjustParamForPeriodInternal(double t, double* adjusted) const;
  // The first and last node that the bounds reach. widened: a bound that lies on a node takes in the next span too.
  Err getNodeRangeForBounds(int range[2], bool widened) const;

  Err addNodeToAffineSpan(int nodeIdx, TessEpsCntrl const& eps, AffineSpan& span) const;
  Err findAffineSpanOfHermiteSegment(int segIdx, TessEpsCntrl const& eps, AffineSpan* span) const;
  // Where a flat piece changes from bending left to bending right. 7: nowhere, or it isn't flat
  Err findDegeneratePointsOfHermiteSegment(int segIdx, TessEpsCntrl const& eps, BoundedArr<double, 2>& params,
                                           AffineSpan* span) const;
  Err dbgCheckDiscontinutities() const;  // reports what isn't smooth at the nodes

private:
  bool hasPieces(double t0, double t1) const;  // getPieceAt answers all between them
  gfx::SplinePiece getPieceAt(double t) const;
  gfx::SplinePiece getPiece(int span) const;
  bool hasGoodNodes() const;  // finite, and the parameters don't fall
  void dropBadNodes();
  bool passesSeam(double const range[2]) const;  // a periodic one: it goes round there
  // The same curve as one that isn't periodic, with all nodes that it passes in the range
  Err unwind(double const range[2], GHermiteSpline* unwound) const;
  Err setFrames(EquidimensionalCurveSegment* segments, Arr<int> const& startNodes, double start) const;

  // The steps of approximateFcn
  Err sampleFcn(SplineApproximatorHelper& approximator, double (*endTangents)[3]);  // at its initial parameters
  Err isSegmentOffFcn(SplineApproximatorHelper& approximator, int segment, bool* isOff) const;
  Err refineToFcn(SplineApproximatorHelper& approximator, double const (*endTangents)[3]);
  bool dropCoincidentNodes();  // those that the vertex tolerance takes for one. Answers whether there were any

  bool m_Periodic = false;
  Arr<SplineNode> m_NodeArray;
  bool m_ConstructedOK = true;  // not stored
};

// Whether b is a copy of a that was moved by *offset, perhaps null. compareBounds: with the same bounds
Err hermiteSplinesAreParallel(GHermiteSpline const* a, GHermiteSpline const* b, bool* parallel, double offset[3],
                              bool compareBounds);
