#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/Owner.h"
#include "platform/objects/AObject.h"

// The details of what was picked in a graphic node: which part of it, and where. Belongs to one step of a pick. This
// base has none.
class SubPick : public AObject {
public:
  DECLARE_RUNTIME_CLASS(SubPick);
  CLASS_ALLOCATION;
  void dump(ADumpContext& out) const override;
  virtual Owner<SubPick> copy() const { return Owner<SubPick>(new SubPick(*this)); }
  virtual int getSubTag(int i) const { return -1; }  // of a part that is no node of its own; -1: the whole node
  virtual int getCutEdgeIndex() const { return -1; }
  virtual double getParam(int i) const { return 0; }  // where on the curve or surface it was picked. Not stored
  virtual bool hasParam(int i) const { return false; }
  virtual ElementId getReferencedElemId() const { return ElementId(); }
};

namespace gfx {

// A part by its tag, and where on it.
template<int numParams> class PartPick : public SubPick {
public:
  int getSubTag(int i) const override { return i == 0 ? m_subTag : -1; }
  double getParam(int i) const override { return isParam(i) ? m_params[i] : 0; }
  bool hasParam(int i) const override { return isParam(i) && m_hasParams; }
protected:
  PartPick() = default;
  PartPick(int subTag, double const* params) : m_subTag(subTag), m_hasParams(params) {  // params may be null
    for (int i = 0; params && i < numParams; ++i) m_params[i] = params[i];
  }
  static bool isParam(int i) { return i >= 0 && i < numParams; }
  int m_subTag = -1;
  double m_params[numParams] = {};
  bool m_hasParams = false;
};

}

class LinearSubPick : public gfx::PartPick<1> {
public:
  DECLARE_RUNTIME_CLASS(LinearSubPick);
  LinearSubPick() = default;
  LinearSubPick(int subTag, double const* param) : PartPick(subTag, param) {}
  void dump(ADumpContext& out) const override;
  Owner<SubPick> copy() const override { return Owner<SubPick>(new LinearSubPick(*this)); }
};

// An edge without a tag, where a face is cut: the face's tag stands in the step, this is the place of the edge among
// the face's edges.
class CutEdgeSubPick : public LinearSubPick {
public:
  DECLARE_RUNTIME_CLASS(CutEdgeSubPick);
  CutEdgeSubPick() = default;
  CutEdgeSubPick(int subTag, double const* param, int edgeIndex)
    : LinearSubPick(subTag, param), m_edgeIndex(edgeIndex) {}
  void dump(ADumpContext& out) const override;
  Owner<SubPick> copy() const override { return Owner<SubPick>(new CutEdgeSubPick(*this)); }
  int getCutEdgeIndex() const override { return m_edgeIndex; }
private:
  int m_edgeIndex = -1;
};

class MeshSubPick : public gfx::PartPick<1> {
public:
  DECLARE_RUNTIME_CLASS(MeshSubPick);
  void dump(ADumpContext& out) const override;
  Owner<SubPick> copy() const override { return Owner<SubPick>(new MeshSubPick(*this)); }
};

class SurfaceSubPick : public gfx::PartPick<2> {
public:
  DECLARE_RUNTIME_CLASS(SurfaceSubPick);
  SurfaceSubPick() = default;
  SurfaceSubPick(int subTag, double const* uv) : PartPick(subTag, uv) {}
  void dump(ADumpContext& out) const override;
  Owner<SubPick> copy() const override { return Owner<SubPick>(new SurfaceSubPick(*this)); }
};

// The symbol through which another document is linked.
class KvoLinkSubPick : public SubPick {
public:
  DECLARE_RUNTIME_CLASS(KvoLinkSubPick);
  explicit KvoLinkSubPick(ElementId symbolId = ElementId()) : m_symbolId(symbolId) {}
  void dump(ADumpContext& out) const override;
  Owner<SubPick> copy() const override { return Owner<SubPick>(new KvoLinkSubPick(*this)); }
  ElementId getReferencedElemId() const override { return m_symbolId; }
private:
  ElementId m_symbolId;
};
