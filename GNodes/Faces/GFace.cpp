#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/GEdgeLoop.h"
#include "platform/objects/MemberList.h"

DEFINE_RUNTIME_CLASS(GFace, GNode);
DEFINE_RUNTIME_CLASS(GEdgeLoop, GEdgeBase);

GFace::GFace() { setReference(true); }
GFace::~GFace() = default;

void GFace::createEnvelopeNodes(OwnerArr<GNode>&, double const*, bool, double const*, double const*, bool, VisibleType,
                                ElementId, bool, bool, Plane const*, bool, bool) const {}

// A face may have any number of loops, so the chain is taken apart without recursion.
GEdgeLoop::~GEdgeLoop() {
  for (Owner<GEdgeLoop> loop = std::move(m_nextLoop); loop;) {
    Owner<GEdgeLoop> next = std::move(loop->m_nextLoop);
    loop = std::move(next);
  }
}
