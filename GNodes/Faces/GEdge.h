#pragma once
#include "GNodes/Faces/GEdgeBase.h"
#include "platform/foundation/Err.h"

class GFace;

// A piece of boundary, shared by at most two faces. Each of them sees it from its own side, 0 or 1.
class GEdge : public GEdgeBase {
public:
  DECLARE_GNODE_CLASS(GEdge);
  bool isLoop() const override { return false; }
  // t from 0 at the first edge point to 1 at the last; point i of n lies at i/(n-1), where both faces agree
  virtual Err evalXyz(double t, double xyz[3]) const = 0;
  // May move both (u, v) pairs onto the true edge. The derivative of one side is given, the other is null. An error
  // ends refinement for good. Default: 0, unchanged.
  virtual Err evalRefinedEdgePointForGraphics(double uv0[2], double uv1[2], double const* duv0,
                                              double const* duv1) const {
    return ErrNone;
  }

  GFace const* getFace(int side) const { return m_pFace[side]; }  // null: no face there
  void setFace(int side, GFace* face) { m_pFace[side] = face; }
  int getCutType() const;                                            // the larger GFace::CutType of its faces
  int whichFace(GFace const* face) const;                            // its side; -1 for any other face, and for null
  GEdgeBase const* nextPtr(int side) const { return m_next[side]; }  // the next in the ring of that side's face
  GEdgeBase const* prevPtr(int side) const { return m_prev[side]; }
  // true for one of its faces: whoever walks all faces meets the edge there
  bool isPreferredFace(GFace const* face) const;

protected:
  GEdge() { setReference(true); }
  GEdge(GEdge const&) = delete;
  GFace* m_pFace[2] = {};
  GEdgeBase* m_next[2] = {};
  GEdgeBase* m_prev[2] = {};
};
