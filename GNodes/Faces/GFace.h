#pragma once
#include "GNodes/Faces/SurfaceType.h"
#include "GNodes/Fillings/GFillingHolder.h"
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/Err.h"
#include "platform/foundation/RefPtr.h"
#include <atomic>

class DBView;
class Drawer;
class Edge;
class Envelope;
struct FacetCntrl;
class FaceFacets;
class FacetedTopology;
class GDrawProvider;
class GEdge;
class GEdgeLoop;
class GFaceSilhouetteInfo;
class GFilling;
class GLine;
class GLod;
class GPolyLine;
class GView;
class Material;
class Plane;
class SilhouetteViewInfo;
class TessEpsCntrl;

// One bounded surface of a body. The application's faces supply the geometry, the library keeps what is common to all,
// and what it has made of them for drawing: who changes the geometry calls freeViewSpecificData().
//
// Threads draw at the same time. One that asks a face something may hold what is kept for this face or an edge of it,
// but nothing that threads with other faces wait for. So an application may have a lock of its own in these functions,
// if it doesn't ask the library about the same body while it has it.
class GFace : public GNode {
public:
  DECLARE_GNODE_CLASS(GFace);
  ~GFace() override;

  virtual SurfaceType getSurfaceType() const = 0;  // Surf_Plane exactly when isPlanar
  virtual bool isPlanar() const = 0;

  // The surface at (u, v), also outside the trimmed area. d1[0], d1[1]: derivatives along u and v. normal: unit,
  // outward, along d1[0] x d1[1]. Every output may be null.
  virtual Err evaluate(double const uv[2], double* point, double (*d1)[3], double* normal) const = 0;
  // The same at a fixed point of the face, e.g. the middle of its envelope
  virtual Err evaluateAtReferencePoint(double* point, double (*d1)[3], double* normal) const = 0;
  // The box of the trimmed face in (u, v). An error makes the face count as too small to draw
  virtual Err getUVEnvelope(Envelope* envelope) const = 0;
  // The inverse of evaluate, exact to 1e-9; a periodic u lies in the face's own range
  virtual Err projectPoint(double const point[3], double uv[2]) const = 0;

  // Triangles into a topology that already has the wanted storage. control.chordalEps on return: the tolerance reached.
  // false: failed, and not tried again until invalidateFacets. Planar faces with 3 or 4 straight edges are often
  // faceted by the library itself. The face may be asked for its silhouettes meanwhile, but no other one: a thread that
  // has that face's data may be waiting for this one's.
  virtual bool facet(FacetCntrl& control, Owner<FacetedTopology>& topology) const = 0;
  // Whether it is concave, seen from outside: its facets are then four times finer. An error counts as concave
  virtual Err isConcave(bool* concave) const = 0;

  // dir: unit, towards the viewer. Parallel views only.
  virtual bool isEdgeOn(double const dir[3]) const = 0;  // every normal is perpendicular to dir
  // Every normal points away from the viewer. False for two-sided faces. strict: the library passes true
  virtual bool isCulledForDirection(double const dir[3], bool strict) const = 0;

  // APPENDS the curves along which the surface turns away from the viewer; every output may be null. uvCurves[i][j]
  // belongs to point j of curves[i]. edges and params: each edge of the face that a silhouette crosses, and where on it
  // (0 ... 1). pushedCurves may stay empty. Called by several threads at once. The face, but no other one, may be
  // asked for facets that it has already.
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

  // --- The boundary. GEdgeIter walks the edges.
  GEdgeLoop* getFirstLoop() { return m_pFirstLoop.get(); }  // null: no boundary
  GEdgeLoop const* getFirstLoop() const { return m_pFirstLoop.get(); }
  int numLoops() const;
  void clearEdgeTags();
  void setEdgesVisibleType(VisibleType type);

  // --- Regions: parts of the face that are painted or picked on their own
  void acquireOneFaceRegion(GFace* region);  // takes it over
  void acquireFaceRegions(OwnerArr<GFace>&& regions) { m_faceRegions.swap(regions); }
  OwnerArr<GFace> relinquishFaceRegions() { return std::move(m_faceRegions); }
  int numFaceRegions() const { return m_faceRegions.size(); }
  void traverseSubnodes(FriendOf<GVisitor>, GVisitor const& visitor) const override;

  // --- Fillings. Null: none; ForWrite makes an empty one then.
  GFilling const* getForegroundFilling() const { return m_pGFilling.get(); }
  GFilling const* getBackgroundFilling() const { return m_oBackgroundFilling.get(); }
  GFilling* getForegroundFillingForWrite();
  GFilling* getBackgroundFillingForWrite();
  // What is drawn instead of them: id -1 the face's own, -2 none, others what the provider makes for the view
  RefPtr<GFillingHolder> getForegroundFillingHolder(DBView const* view, ElementId id,
                                                    GDrawProvider const* provider) const {
    return getFillingHolder(view, id, provider, false);
  }
  RefPtr<GFillingHolder> getBackgroundFillingHolder(DBView const* view, ElementId id,
                                                    GDrawProvider const* provider) const {
    return getFillingHolder(view, id, provider, true);
  }
  void clearForegroundFilling();
  void clearBackgroundFilling();
  void clearFilling();

  // --- State
  bool isActive() const { return getGInfo().hasFlag(19); }
  void setInactive(bool inactive);  // true reaches all regions, false only the face itself
  void setFaceRegionsInactive();    // the face itself stays
  static bool isFaceVisible(GFace const* face);
  bool isInvisible() const { return getVisibleType() != 0; }
  void setInvisible(bool on) { setVisibleType(VisibleType(on)); }
  bool isNoGraphics() const { return getVisibleType() == 7; }
  void setNoGraphics(bool on) {  // to show the face again, give it the visible type that it had
    if (on) setVisibleType(VisibleType(7));
  }
  bool shouldDrawBasedOnEnvelope() const { return getGInfo().hasFlag(20); }
  void setShouldDrawBasedOnEnvelope(bool on) { getGInfo().setFlag(20, on); }
  // Drawn from behind as well: because the geometry has no inside, or only in pictures
  bool isTwoSidedGeometry() const { return getGInfo().hasFlag(21); }
  void setTwoSidedGeometry(bool on) { getGInfo().setFlag(21, on); }
  bool isTwoSidedGraphicsOnly() const { return getGInfo().hasFlag(26); }
  void setTwoSidedGraphicsOnly(bool on) { getGInfo().setFlag(26, on); }
  bool isTwoSidedForGraphics() const { return isTwoSidedGeometry() || isTwoSidedGraphicsOnly(); }

  enum CutType : int { NotCut = 0 };  // 1, 2 and 3: where a view cuts the element. The application has more of its own
  CutType getCutType() const { return m_cutType; }
  void setCutType(CutType cutType) { m_cutType = cutType; }
  bool isCut() const { return m_cutType >= 1 && m_cutType <= 3; }
  ElementId const& getRenderStyleId() const { return m_renderStyleId; }
  void setRenderStyleId(ElementId id) { m_renderStyleId = id; }

  BIT_FLAG(m_faceFlags_v9, 0, HideSingleSidedEdges)
  BIT_FLAG(m_faceFlags_v9, 3, UseFinerTesselation)
  enum PickFaceInteriorType : int {};  // 0 to 3, the application's
  PickFaceInteriorType getPickFaceInterior() const { return PickFaceInteriorType(gfx::getBits(m_faceFlags_v9, 4, 2)); }
  void setPickFaceInterior(PickFaceInteriorType type) { gfx::setBits(m_faceFlags_v9, 4, 2, type); }
  BIT_FLAG(m_faceFlags_v9, 6, DoNotDrawFaceInterior)
  BIT_FLAG(m_faceFlags_v9, 7, EnvelopeIsBoundary)
  BIT_FLAG(m_faceFlags_v9, 8, DoNotDisplaySilhouetsEXCEPTION)
  bool hasLoopsWithChainsWithEnvelopes() const { return gfx::getBits(m_faceFlags_v9, 9, 1); }
  void setHasLoopsWithChainsWithEnvelopes(bool on) { gfx::setBits(m_faceFlags_v9, 9, 1, on); }

  // --- Facets: made when they are first wanted, and kept (GFaceFacets.cpp). lod: for what; null: GLod::ofFacets()
  // null: the face can't be faceted. Nobody tries again until invalidateFacets.
  RefPtr<FaceFacets const> updateCachedFacets(GLod const* lod) const;
  RefPtr<FaceFacets const> getFacetedTopology(GLod const* lod) const;  // only those there are; null: none
  // How far these may lie from the surface; 0 also for none. estimate: then as far as new ones would
  double getFacetEps(GLod const* lod) const;
  double estimateFacetEps(GLod const* lod) const;
  void invalidateFacets();
  void getTessInfo(GLod const& lod, FacetCntrl& control) const;  // how finely it is to be faceted

  // --- Silhouettes (GFaceSilhouettes.cpp). Those of parallel views are kept, too.
  RefPtr<GFaceSilhouetteInfo const> getSilhouetteEdges(GView const& view, GLod const& lod,
                                                       bool skipLocallyHidden) const;
  // Facets would hide them in part. So their points are moved towards the viewer: by what facets may be off (eps), but
  // no farther than the face is deep (maxDist). uv: where the point lies on the face
  void pushPointTowardViewSrc(GView const& view, double eps, double maxDist, double const* pnt, double const* uv,
                              double* out) const;
  void pushPointTowardViewSrc(double const* dir, double eps, double maxDist, double const* pnt, double const* uv,
                              double* out) const;
  double calculatePushPointEps(GLod const& lod) const;
  double calculateMaxPushDist(GView const& view) const;
  double calculateMaxPushDist(double const* dir) const;

  GNodeViewSpecificData* getViewSpecificData() const override;

  // The colour behind the face: that of the view, or of the face's material. The outputs may be null.
  COLORREF getBGColor(Drawer const& drawer, Material const** material, ElementId* materialId) const;

protected:
  GFace();
  GFace(GFace const& other);  // with its fillings; without loops and regions
  void clearFaceRegions() { m_faceRegions.clear(); }
  void internalAllocViewSpecificData() const override;
  void internalFreeViewSpecificData() const override;
  Owner<GEdgeLoop> m_pFirstLoop;  // owns the loops after it
private:
  RefPtr<GFillingHolder> getFillingHolder(DBView const* view, ElementId id, GDrawProvider const* provider,
                                          bool background) const;
  friend class ConstGFaceIter;
  friend class ConstGFaceRegionIter;
  OwnerArr<GFace> m_faceRegions;
  Owner<GFilling> m_pGFilling;
  Owner<GFilling> m_oBackgroundFilling;
  CutType m_cutType = NotCut;
  std::uint32_t m_faceFlags_v9 = 0;
  ElementId m_renderStyleId;
  mutable Owner<GNodeViewSpecificData> m_pViewSpecificData;
};

// The style that most of the faces around it have; of several the smallest id. -1: none has one.
ElementId getFaceRenderStyleIdFromNeighborFaces(GFace const* face, bool skipTwoSided);

// GFace::intersectWithLine. With a TessEpsCntrl: within its vertex tolerance
bool intersectFaceWithLine(GFace const* face, GLine const* line, Arr<double[2]>* uvs, double tol, bool insideOnly,
                           Arr<Edge const*>* edges, Arr<double>* params, Arr<double>* edgeParams, bool* onBoundary);
bool intersectFaceWithLine(GFace const* face, GLine const* line, Arr<double[2]>* uvs, TessEpsCntrl const& eps,
                           bool insideOnly, Arr<Edge const*>* edges, Arr<double>* params, Arr<double>* edgeParams,
                           bool* onBoundary);

// Facets made since the start, and of how many faces; by SurfaceType, too. For diagnostics
extern std::atomic<int> g_dbgGFaceCount, g_dbgTriangleCount, g_dbgPerSurfGFaces[10], g_dbgPerSurfTriangles[10];
extern double g_dbgSilhouetteFudge;  // factor by which silhouettes are moved
bool betterTesselationOfConcaveSurfaces();
