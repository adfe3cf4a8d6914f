#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"

class ConstGFaceIter;
class GEdge;
class GFace;
class GFaceIter;

// A solid or surface body. It owns its faces; the application's bodies also own the edges between them.
class GBRep : public GNode {
public:
  DECLARE_GNODE_CLASS(GBRep);
  ~GBRep() override;
  int numSubNodes() const override { return m_pFaces.size(); }
  GNode* getSubNode(int index) override;
  GNode const* getSubNode(int index) const override;

  virtual Owner<GBRep> copyBRep() const = 0;      // independent; null: the copied graphics lack this body
  virtual void unsetGeometryTag() {}              // the body's nodes are losing their tags
  virtual int allEdgeCount() const { return 0; }  // override both, or edges never learn that they belong to a model

  // Points the iterator at a face, and answers it.
  GFaceIter* initIter(GFaceIter* iter, int startIndex, bool withRegions);
  ConstGFaceIter* initIter(ConstGFaceIter* iter, int startIndex, bool withRegions) const;
  static Err getPntNearGeom(GBRep const* brep, double point[3]);  // some point on the body

protected:
  GBRep();
  GBRep(GBRep const& other);  // copies no faces
  OwnerArr<GFace> m_pFaces;
private:
  friend class ConstGFaceIter;
  friend class ModelGNodeSetter;
  virtual GEdge* getEdgeForIdx_DO_NOT_USE(int i) { return nullptr; }
};
