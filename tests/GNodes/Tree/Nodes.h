#pragma once
#include "GNodes/Faces/GBRep.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeLoop.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Tree/GElement.h"
#include "tests/support/HostTest.h"

// A node of any type without sub-nodes.
class Leaf : public GNode {
public:
  explicit Leaf(GNodeType type = GNodeType::GLine, int tag = -1) : m_type(type) { setTag(tag); }
  GNodeType getGNodeType() const override { return m_type; }
private:
  GNodeType m_type;
};

// A body of two faces with one loop each, which share one edge. The geometry is left out.
class TestEdge : public GEdge {
public:
  Err evalXyz(double, double*) const override { return ErrNotAvailable; }
  void join(int side, GFace* face, GEdgeBase* next) {
    m_pFace[side] = face;
    m_next[side] = next;
  }
};

class TestLoop : public GEdgeLoop {
public:
  explicit TestLoop(GFace* face) : GEdgeLoop(face) {}
  int classifyPnt(double const*, double) const override { return 0; }
  void setFirst(GEdgeBase* edge) { m_next = edge; }
  void setNextLoop(GEdgeLoop* loop) { m_nextLoop = loop; }
};

class TestFace : public GFace {
public:
  void setFirstLoop(GEdgeLoop* loop) { m_pFirstLoop = loop; }
  SurfaceType getSurfaceType() const override { return Surf_Plane; }
  bool isPlanar() const override { return true; }
  Err evaluate(double const*, double*, double (*)[3], double*) const override { return ErrNotAvailable; }
  Err evaluateAtReferencePoint(double*, double (*)[3], double*) const override { return ErrNotAvailable; }
  Err getUVEnvelope(Envelope*) const override { return ErrNotAvailable; }
  Err projectPoint(double const*, double*) const override { return ErrNotAvailable; }
  bool facet(FacetCntrl&, Owner<FacetedTopology>&) const override { return false; }
  Err isConcave(bool*) const override { return ErrNotAvailable; }
  bool isEdgeOn(double const*) const override { return false; }
  bool isCulledForDirection(double const*, bool) const override { return false; }
  void computeSilhouettes(SilhouetteViewInfo const&, OwnerArr<GPolyLine>*, Arr<GEdge*>*, Arr<double>*,
                          Arr<Arr<double[2]>>*, OwnerArr<GPolyLine>*) const override {}
  Err computeSilhouetteDirection(double const*, double const*, double*) const override { return ErrNotAvailable; }
  Err computeFaceNormalCurvature(double const*, double const*, double*) const override { return ErrNotAvailable; }
  Err mayHaveConvexities(bool*) const override { return ErrNotAvailable; }
  Err findInteriorExtremaInDirection(Arr<double[3]> const&, Arr<Arr<double[2]>>*, Arr<Arr<double[2]>>*) const override {
    return ErrNotAvailable;
  }
  bool getCylinder(int*, double*, double*, double*, double*) const override { return false; }
  Err isParamLineStraight(int, double, bool*) const override { return ErrNotAvailable; }
  bool intersectWithLine(GLine const*, Arr<double[2]>*, double, bool, Arr<Edge const*>*, Arr<double>*, Arr<double>*,
                         bool*) const override {
    return false;
  }
};

class TestBRep : public GBRep {
public:
  TestBRep() {
    for (int i = 0; i < 2; ++i) {
      TestFace* face = new TestFace;
      m_pFaces.append(Owner<GFace>(face));
      TestLoop* loop = new TestLoop(face);
      face->setFirstLoop(loop);
      loop->setFirst(&edge);
      edge.join(i, face, loop);
    }
  }
  GFace& face(int i) { return *m_pFaces[i]; }
  Owner<GBRep> copyBRep() const override { return isCopied ? Owner<GBRep>(new TestBRep) : nullptr; }
  void unsetGeometryTag() override { hasGeometryTag = false; }
  int allEdgeCount() const override { return 1; }
  TestEdge edge;
  bool hasGeometryTag = true;
  bool isCopied = true;
private:
  GEdge* getEdgeForIdx_DO_NOT_USE(int) override { return &edge; }
};

inline GNode* attach(GGroup& group, GNode* node) {
  group.attachSubNode(node, group.numSubNodes());
  return node;
}
