#pragma once
#include "GNodes/Faces/SurfaceType.h"
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"

class Edge;
class Envelope;
class FacetCntrl;
class FacetedTopology;
class GEdge;
class GEdgeLoop;
class GLine;
class GPolyLine;
class Plane;
struct SilhouetteViewInfo;

// One bounded surface of a body. The application's faces supply the geometry, the library keeps what is common to all.
class GFace : public GNode {
public:
  DECLARE_GNODE_CLASS(GFace);
  ~GFace() override;

  GEdgeLoop const* getFirstLoop() const { return m_pFirstLoop.get(); }  // null: no boundary
  bool isActive() const { return getGInfo().hasFlag(19); }
  // drawn from behind as well
  bool isTwoSidedForGraphics() const { return getGInfo().hasFlag(21) || getGInfo().hasFlag(26); }
  enum CutType : int { NotCut = 0 };  // 1, 2 and 3: where a view cuts the element. The application has more of its own
  CutType getCutType() const { return m_cutType; }
  void setCutType(CutType cutType) { m_cutType = cutType; }
  bool isCut() const { return m_cutType >= 1 && m_cutType <= 3; }
  ElementId getRenderStyleId() const { return m_renderStyleId; }
  void setRenderStyleId(ElementId id) { m_renderStyleId = id; }

  virtual SurfaceType getSurfaceType() const = 0;  // Surf_Plane exactly when isPlanar
  virtual bool isPlanar() const = 0;

  // The surface at (u, v), also outside the trimmed area. d1[0], d1[1]: derivatives along u and v. normal: unit,
  // outward, along d1[0] x d1[1]. Every output may be null.
  virtual Err evaluate(double const uv[2], double* point, double (*d1)[3], double* normal) const = 0;
  // the same at a fixed point of the face, e.g. the middle of its envelope
  virtual Err evaluateAtReferencePoint(double* point, double (*d1)[3], double* normal) const = 0;
  // of the trimmed face. An error makes the face count as too small to draw
  virtual Err getUVEnvelope(Envelope* envelope) const = 0;
  // inverse of evaluate, exact to 1e-9; a periodic u lies in the face's own range
  virtual Err projectPoint(double const point[3], double uv[2]) const = 0;

  // Triangles into a topology that already has the wanted storage. control.chordalEps on return: the tolerance reached.
  // false: failed, and not tried again until invalidateFacets. Planar faces with 3 or 4 straight edges are often
  // faceted by the library itself.
  virtual bool facet(FacetCntrl& control, Owner<FacetedTopology>& topology) const = 0;
  // seen from outside; an error counts as concave. Then facets are four times finer
  virtual Err isConcave(bool* concave) const = 0;

  // dir: unit, towards the viewer. Parallel views only.
  virtual bool isEdgeOn(double const dir[3]) const = 0;  // every normal is perpendicular to dir
  // every normal points away. false for two-sided faces. The library passes true
  virtual bool isCulledForDirection(double const dir[3], bool strict) const = 0;

  // APPENDS the curves along which the surface turns away from the viewer; every output may be null. uvCurves[i][j]
  // belongs to point j of curves[i]. edges and params: each edge of the face that a silhouette crosses, and where on it
  // (0 ... 1). pushedCurves may stay empty. Called by several threads at once.
  virtual void computeSilhouettes(SilhouetteViewInfo const& view, OwnerArr<GPolyLine>* curves, Arr<GEdge*>* edges,
                                  Arr<double>* params, Arr<Arr<double[2]>>* uvCurves,
                                  OwnerArr<GPolyLine>* pushedCurves) const = 0;
  // For moving silhouette points towards the viewer: the tangent direction in which the surface bends away (an error:
  // the point stays) and the curvature along it, 1/radius.
  virtual Err computeSilhouetteDirection(double const uv[2], double const dir[3], double out[3]) const = 0;
  virtual Err computeFaceNormalCurvature(double const uv[2], double const along[3], double* curvature) const = 0;

  // For bounding boxes: may the surface reach beyond its boundary? Then its extreme points inside the face; both
  // outputs end with ONE list (possibly empty) per direction, or the silhouettes are used instead.
  virtual Err mayHaveConvexities(bool* answer) const = 0;
  virtual Err findInteriorExtremaInDirection(Arr<double[3]> const& directions, Arr<Arr<double[2]>>* minima,
                                             Arr<Arr<double[2]>>* maxima) const = 0;

  // For hatching: a cylinder's angle parameter (0 u, 1 v; in radians), axis, a point on it, and the directions at 0 and
  // 90 degrees. Else false.
  virtual bool getCylinder(int* angleParam, double axis[3], double origin[3], double dir0[3],
                           double dir90[3]) const = 0;
  virtual Err isParamLineStraight(int fixedParam, double value, bool* straight) const = 0;

  // What intersectFaceWithLine answers. insideOnly false: hits of the unbounded line with the WHOLE surface. The
  // library leaves edges and the last two outputs null.
  virtual bool intersectWithLine(GLine const* line, Arr<double[2]>* uvs, double tol, bool insideOnly,
                                 Arr<Edge const*>* edges, Arr<double>* params, Arr<double>* edgeParams,
                                 bool* onBoundary) const = 0;
  // What attachGFaceEnvelope attaches: construction geometry around the face. The twelve arguments are the caller's
  // own. Default: none.
  virtual void createEnvelopeNodes(OwnerArr<GNode>& nodes, double const*, bool, double const*, double const*, bool,
                                   VisibleType, ElementId, bool, bool, Plane const*, bool, bool) const;

protected:
  GFace();
  GFace(GFace const&) = delete;
  Owner<GEdgeLoop> m_pFirstLoop;  // owns the loops after it
private:
  CutType m_cutType = NotCut;
  ElementId m_renderStyleId;
};
