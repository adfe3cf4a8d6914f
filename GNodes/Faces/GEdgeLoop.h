#pragma once
#include "GNodes/Faces/GEdgeBase.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Outline2d.h"

class GEdge;
class GFace;
class TriInputBndInfo;

// The head of one closed ring of a face's edges, and the polygon that they make in the face's (u, v). Geometric
// questions to an empty loop are answered by the next one that isn't.
class GEdgeLoop : public GEdgeBase {
public:
  DECLARE_GNODE_CLASS(GEdgeLoop);
  ~GEdgeLoop() override;
  bool isLoop() const override { return true; }
  // 0 outside, 1 inside, else on the boundary: pntOnPolygon(uv, tol) ? 2 : pntInsidePolygon(uv, nullptr, nullptr,
  // nullptr)
  virtual int classifyPnt(double const uv[2], double tol) const = 0;
  virtual void unsetChainsWithEnvelopes() {}  // the loop's envelope is being dropped

  GFace* getFace() { return m_pFace; }
  GFace const* getFace() const { return m_pFace; }
  GEdgeBase* next() { return m_next; }  // the first edge; the loop itself when it is empty
  GEdgeBase const* next() const { return m_next; }
  GEdgeBase* prev() { return m_prev; }  // the last
  GEdgeBase const* prev() const { return m_prev; }
  GEdgeLoop* getNextLoop() { return m_nextLoop.get(); }  // of the same face
  GEdgeLoop const* getNextLoop() const { return m_nextLoop.get(); }
  GEdge* getFirstEdge();  // of a loop that isn't empty
  GEdge const* getFirstEdge() const { return const_cast<GEdgeLoop*>(this)->getFirstEdge(); }
  bool isEmpty() const { return m_next == this; }
  bool isOpen() const { return m_open; }

  // The stored rectangle of the loop, which the application sets
  Err getEnvelope(Envelope* env) const;  // 1: there is none
  Envelope const& getEnvelope() const { return m_Envelope; }
  bool isEnvelopeSet() const { return m_Envelope.isSet(); }
  void unsetEnvelope();
  void calculateEnvelope(Envelope* env) const;  // from the edges

  void getFirstPnt(double uv[2]) const;
  // box (may be null) is a rectangle round pnt. It is cut down until no edge runs through it, so that all of it lies on
  // the same side as pnt. offset (may be null) is a distance to keep from curved edges, in lengths of metric: the
  // face's [[Su.Su, Su.Sv], [Su.Sv, Sv.Sv]], or null.
  bool pntInsidePolygon(double const pnt[2], double (*box)[2], double const* offset, double const (*metric)[2]) const;
  bool pntOnPolygon(double const pnt[2], double tol) const;
  double signedAreaOfPolygonWRTCoordSys() const;  // positive when counter-clockwise
  // The first point of the other loop that doesn't lie on this one's boundary decides. ErrUndecided: all do.
  Err containsLoop(GEdgeLoop const* other, double tol, bool* contains) const;

  // The polygon for triangulating the face, each point once. Appends; answers how many points. lod: a level of detail.
  // info (may be null) receives where each point comes from.
  int appendPnts2(Arr<double[2]>* pnts, int lod, bool adjustShortEdges, TriInputBndInfo* info) const;

protected:
  explicit GEdgeLoop(GFace* face, bool open = false);
  GEdgeLoop(GEdgeLoop const& other, GFace* face);  // without its edges and the loops after it
  void invalidateFacets();                         // those of the face
  Owner<GEdgeLoop> m_nextLoop;
  GFace* m_pFace = nullptr;
  GEdgeBase* m_next = this;
  GEdgeBase* m_prev = this;
  Envelope m_Envelope;
  bool m_open = false;
private:
  template<class Visit> bool forEachSide(Visit const& visit) const;
};
