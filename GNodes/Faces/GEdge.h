#pragma once
#include "GNodes/Faces/EdgePnt.h"
#include "GNodes/Faces/GEdgeBase.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"

class Envelope;
class GEdgeLoop;
class GFace;
class TessEpsCntrl;
class TrfUV;

// A piece of boundary, shared by at most two faces. Each of them sees it from its own side, 0 or 1, in its own (u, v).
//
// The edge is known by edge points. Point i of n lies at the parameter t = i / (n - 1); between two points the curve in
// a face's (u, v) is a cubic. Its shape in space is the application's.
class GEdge : public GEdgeBase {
public:
  DECLARE_GNODE_CLASS(GEdge);
  ~GEdge() override;
  bool isLoop() const override { return false; }
  // t from 0 at the first edge point to 1 at the last, where both faces agree
  virtual Err evalXyz(double t, double xyz[3]) const = 0;
  // May move both (u, v) pairs onto the true edge. The derivative of one side is given, the other is null. An error
  // ends refinement for good. Default: 0, unchanged.
  virtual Err evalRefinedEdgePointForGraphics(double uv0[2], double uv1[2], double const* duv0,
                                              double const* duv1) const {
    return ErrNone;
  }

  // --- Sides and neighbours
  GFace* getFace(int side);  // null: no face there
  GFace const* getFace(int side) const { return const_cast<GEdge*>(this)->getFace(side); }
  void setFace(int side, GFace* face);
  int whichFace(GFace const* face) const;  // its side; -1 for any other face, and for null
  GFace* getOtherFace(GFace const* face);  // null also when the face given isn't one of the edge's
  GFace const* getOtherFace(GFace const* face) const { return const_cast<GEdge*>(this)->getOtherFace(face); }
  GEdgeBase* nextPtr(int side);  // the next in the ring of that side's face
  GEdgeBase const* nextPtr(int side) const { return const_cast<GEdge*>(this)->nextPtr(side); }
  GEdgeBase* prevPtr(int side);
  GEdgeBase const* prevPtr(int side) const { return const_cast<GEdge*>(this)->prevPtr(side); }
  bool previousGEdgeBaseIsLoop(int side, GEdgeLoop const** loop = nullptr) const;
  void unsetEdgePntsAndNeighbors();
  void swapSides();

  // --- Edge points
  int numEdgePnts() const;
  EdgePnt const& getEdgePnt(int i) const;
  EdgePnt& getEdgePntForWrite(int i);
  void getEdgePnts(bool append, Arr<EdgePnt>* out) const;  // the two ends always, also when they aren't set
  void clearEdgePnts();
  Err transformEdgePnts(int side, TrfUV const* trf);
  Err reverseParametrization();
  // Counted in the direction of the face's loop. xyz receives the point in space, and may be null.
  EdgePnt const& getEdgePntAlongFaceLoop(GFace const* face, int i, double xyz[3] = nullptr) const;

  // --- Direction. An edge is flipped on a face when its own direction runs against the face's loop.
  void flip();
  bool flipped() const { return hasFlag(Flipped); }  // on side 0; on side 1 it is the other way round
  bool isFlippedOnFace(int side) const;
  bool isFlippedOnFace(GFace const* face) const { return isFlippedOnFace(whichFace(face)); }
  // An edge between two faces conventionally runs along the loop of the face with the smaller tag.
  bool needReverseToOrientConventionally() const;

  // --- What drawing and picking ask
  bool isActive() const;  // each of its faces is active, and the edge is linked there
  // True for one of its faces: whoever walks all faces meets the edge there
  bool isPreferredFace(GFace const* face) const;
  bool getUseFinerTesselation() const;
  int getCutType() const;           // the larger GFace::CutType of its faces
  bool lineOnFace(int side) const;  // straight in the face's (u, v)
  // May the edge be left out, because faces cover it as seen along dir? alongDir (may be null): the edge itself runs
  // along dir.
  bool isCoveredByFace(double const dir[3], bool* alongDir, bool allowSingleFace, bool strict) const;
  bool is3DArc() const { return hasFlag(Arc3D); }
  void setIs3DArc(bool on) { setFlag(Arc3D, on); }
  void markedActive() { setFlag(ActiveWhenMarked, true); }
  bool wasActiveWhenMarked() const { return hasFlag(ActiveWhenMarked); }
  void removeWasActiveWhenMarked() { setFlag(ActiveWhenMarked, false); }

  // --- Points in space
  void getEdgePntXyz(int i, double xyz[3], int preferredSide) const;
  void getEndsXyz(double start[3], double end[3]) const;  // either may be null
  double approxLength(bool* exact) const;                 // of the polyline through the edge points

  // --- The curve in (u, v). t may lie outside [0, 1]; outputs may be null.
  Err evalUV(double t, EdgePnt* pnt, EdgePnt* d1 = nullptr, EdgePnt* d2 = nullptr) const;
  Err evalUVAlongFaceLoop(double t, int side, double uv[2], double duv[2], double d2uv[2]) const;
  bool computeSegmentEnvelope(int seg, int side, Envelope* env) const;  // exact
  void calculateEnvelope(int side, Envelope* env) const;

  // --- Points for drawing. lod is a level of detail: fewer points than the edge has, all, or finer ones between them.
  // Of a stretch [t0, t1] both ends are evaluated. outer receives where the first and last segments that it cuts begin
  // and end, frac where within them t0 and t1 lie. Both may be null.
  void evaluatePnts(Arr<double[3]>* pts) const;  // all edge points
  void evaluatePnts(Arr<double[3]>* pts, double t0, double t1, double outer[2], double frac[2]) const;
  void evaluatePnts2(Arr<double[3]>* pts, int lod) const;
  void evaluatePnts2(Arr<double[3]>* pts, double t0, double t1, int lod, double outer[2], double frac[2]) const;
  // The (u, v) of one side. adjustShortEdges: three points are enough for a very short edge.
  void appendPnts2(Arr<double[2]>* uvs, bool reverse, int lod, int side, bool adjustShortEdges) const;

  GNodeViewSpecificData* getViewSpecificData() const override;

protected:
  GEdge();
  GEdge(GEdge const&) = delete;
  void internalAllocViewSpecificData() const override;
  void internalFreeViewSpecificData() const override;

  void setFirstEdgePnt(EdgePnt const& pnt);
  void setLastEdgePnt(EdgePnt const& pnt);
  bool firstEdgePntIsSet() const { return hasFlag(FirstIsSet); }
  bool lastEdgePntIsSet() const { return hasFlag(LastIsSet); }
  void setFirstEdgePntIsSet(bool on) { setFlag(FirstIsSet, on); }
  void setLastEdgePntIsSet(bool on) { setFlag(LastIsSet, on); }
  bool pntsInNormalOrder(int side) const { return flipped() == (side != 0); }

  // Segment seg lies between the points seg and seg + 1. Tangents are for a step of 1 in each segment.
  // out: start value, end value, start tangent, end tangent; with endOnly the two of the end.
  void hermiteCoefficients(int seg, int side, int coord, double out[4], bool endOnly = false) const;
  void getHermiteGeometryVector(int seg, int side, double g[4][2]) const;
  Err evalUV(double const g[4][2], double t, EdgePnt* pnt, EdgePnt* d1 = nullptr, EdgePnt* d2 = nullptr) const;
  bool computeSegmentEnvelope(double const g[4][2], int side, Envelope* env) const;

  GFace* m_pFace[2] = {};
  GEdgeBase* m_next[2] = {};
  GEdgeBase* m_prev[2] = {};
  Arr<EdgePnt> m_interiorEdgePnts;
  EdgePnt m_firstAndLastEdgePnts[2];

private:
  enum Flag { Flipped, FirstIsSet, LastIsSet, Arc3D, ActiveWhenMarked };
  bool hasFlag(Flag flag) const { return m_flags >> flag & 1; }
  void setFlag(Flag flag, bool on) { m_flags = std::uint8_t((m_flags & ~(1 << flag)) | on << flag); }
  void upgradePoints(Arr<EdgePnt>& points);
  void beforeChange();  // of points or sides: tells the watcher, and lets go what was made for drawing them
  template<class Change> void changeEdgePnts(Change const& change);
  std::uint8_t m_flags = 0;
  mutable Owner<GNodeViewSpecificData> m_pViewSpecificData;
};

// All edge points lie within the vertex tolerance of the first.
bool edgeIsDegenerate(GEdge const* edge, TessEpsCntrl const& eps);
// The same in the (u, v) of one of its faces, within 1e-9
bool edgeIsDegenInFace(GEdge const* edge, GFace const* face);
