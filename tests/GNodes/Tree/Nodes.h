#pragma once
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Tree/GElement.h"
#include "examples/house/bodies/Body.h"
#include "examples/house/bodies/BodyFace.h"
#include "tests/support/HostTest.h"

// A node of any type without sub-nodes.
class Leaf : public GNode {
public:
  explicit Leaf(GNodeType type = GNodeType::GLine, int tag = -1) : m_type(type) { setTag(tag); }
  GNodeType getGNodeType() const override { return m_type; }
private:
  GNodeType m_type;
};

// Two faces with one loop each, which share one edge without a tag.
class TwoFaces : public Body {
public:
  TwoFaces()
    : Body({{{0, 0, 0}, {1, 0, 0}}}, {{new PlaneFace, {{0}}}, {new PlaneFace, {{~0}}}}),
      edge(*GEdgeIter(&face(0)).data()) {
    edge.setTag(-1);
  }
  GFace& face(int i) { return *m_pFaces[i]; }
  void unsetGeometryTag() override { hasGeometryTag = false; }
  GEdge& edge;
  bool hasGeometryTag = true;
};

inline GNode* attach(GGroup& group, GNode* node) {
  group.attachSubNode(node, group.numSubNodes());
  return node;
}
