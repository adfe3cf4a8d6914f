#pragma once
#include "GNodes/Faces/GEdgeBase.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Outline2d.h"

class GFace;

// The head of one closed ring of a face's edges.
class GEdgeLoop : public GEdgeBase {
public:
  DECLARE_GNODE_CLASS(GEdgeLoop);
  ~GEdgeLoop() override;
  bool isLoop() const override { return true; }
  // 0 outside, 1 inside, else on the boundary: pntOnPolygon(uv, tol) ? 2 : pntInsidePolygon(uv, nullptr, nullptr,
  // nullptr)
  virtual int classifyPnt(double const uv[2], double tol) const = 0;
  virtual void unsetChainsWithEnvelopes() {}  // the loop's envelope is being dropped

  GFace const* getFace() const { return m_pFace; }
  GEdgeBase const* next() const { return m_next; }  // the first edge; the loop itself when it is empty
  GEdgeBase const* prev() const { return m_prev; }
  GEdgeLoop const* getNextLoop() const { return m_nextLoop.get(); }
  bool isEmpty() const { return m_next == this; }
  bool isOpen() const { return m_open; }

protected:
  explicit GEdgeLoop(GFace* face, bool open = false) : m_pFace(face), m_open(open) {}
  GEdgeLoop(GEdgeLoop const&) = delete;
  Owner<GEdgeLoop> m_nextLoop;
  GFace* m_pFace;
  GEdgeBase* m_next = this;
  GEdgeBase* m_prev = this;
  Envelope m_Envelope;
  bool m_open;
};
