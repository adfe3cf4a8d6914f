#pragma once
#include "GNodes/Tree/GNode.h"

// What stands in the ring of a face's loop: edges, and the head of the loop.
class GEdgeBase : public GNode {
public:
  DECLARE_GNODE_CLASS(GEdgeBase);
  virtual bool isLoop() const = 0;
protected:
  GEdgeBase() = default;
  GEdgeBase(GEdgeBase const&) = default;
};
