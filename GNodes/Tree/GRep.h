#pragma once
#include "GNodes/Tree/GGroup.h"
#include <atomic>

class ClassUpgradeContext;
class DBView;
class GElement;
class GRepViewSpecificData;

// The root of one element's graphics; its tag is the element's id. Beside the tree it keeps the element's boxes, flags,
// and a summary of what the tree contains, so that drawing needn't walk it.
class GRep : public GGroup {
public:
  DECLARE_GNODE_CLASS(GRep);

  GRep();
  GRep(GRep const& other);  // flags and object type, but no boxes and no sub-nodes
  ~GRep() override;
  virtual Owner<GRep> copy() const;  // the same
  GRep& operator=(GRep const&) = delete;

  // Lower and upper corner. False: the box is empty.
  bool getBBox(double box[2][3]) const;
  bool getTightBBox(double box[2][3]) const;
  void setBBox(double const box[2][3]);  // empties the tight box
  void setBBox(DBView const* view);      // measures the tree; both boxes were empty before
  void setTightBBox(double const box[2][3]);

  ObjectType getObjectType() const { return m_gElemType; }
  // ObjType_Drafting at first, or ObjType_Model. Each has pen widths of its own
  void setObjectType(ObjectType type);

#define FLAG(get, set, bit)                                  \
  bool get() const { return gfx::getBits(m_flags, bit, 1); } \
  void set(bool on) { gfx::setBits(m_flags, bit, 1, on); }
  FLAG(getBlockPrehilite, setBlockPrehilite, 0)
  FLAG(getAllLayers, setAllLayers, 2)  // drawn on all layers
  FLAG(isAssembly, setIsAssembly, 3)
  FLAG(isComponent, setIsComponent, 4)
  FLAG(useEndPointsAsHandles, setEndPointsAsHandles, 5)
  FLAG(dontPickSubNodes, setDontPickSubNodes, 6)
  FLAG(ignoreBBoxBecauseOfScreenGraphics, setIgnoreBBoxBecauseOfScreenGraphics, 7)
  FLAG(directTraverse, setDirectTraverse, 8)  // never as an instance
  FLAG(getDoNotCastShadow, setDoNotCastShadow, 9)
  FLAG(getContainsOversizedWideLine, setContainsOversizedWideLine, 10)
#undef FLAG
  bool isGSymbol() const { return gfx::getBits(m_flags, 1, 1); }
  GRep* makeItGSymbol();  // answers this

  // The first sub-node that is a body, or null.
  GNode* getGeometry();
  GNode const* getGeometry() const;
  [[nodiscard]] Owner<GNode> relinquishGeometry();  // gives it up

  // The summary. It is made by the first question and stays as it is when the tree changes later.
  // at most 4,194,303; short for large trees that have everything
  int nodeCount() const { return int(gfx::getBits(getCachedInfo(), 0, 22)); }
  bool hasMixedObjectType() const { return gfx::getBits(getCachedInfo(), 23, 2) == 1; }  // model graphics with texts
  bool hasTrf() const { return gfx::getBits(getCachedInfo(), 25, 1); }
  bool hasHilited() const { return gfx::getBits(getCachedInfo(), 26, 1); }
  bool hasNonSymbolicPart() const { return gfx::getBits(getCachedInfo(), 28, 1); }  // a part that shows in 3D views
  bool hasNonSymbolicInstance() const { return gfx::getBits(getCachedInfo(), 29, 1); }
  bool isInstanced() const { return gfx::getBits(getCachedInfo(), 30, 1); }  // can be drawn by instancing
  bool hasNonInstancedPart() const { return gfx::getBits(getCachedInfo(), 31, 1); }

  GNodeViewSpecificData* getViewSpecificData() const override;
  void internalAllocViewSpecificData() const override;  // also replaces it

  // For upgrades: the object that is being read, when it is a GElement; else null.
  static GElement* getTopLevelObjectAsGElement(ClassUpgradeContext const& context);

protected:
  void internalFreeViewSpecificData() const override;

private:
  friend class GRepCachedInfoUpdater;
  std::uint32_t getCachedInfo() const {
    if (!m_cachedInfo) updateCachedInfo();
    return m_cachedInfo;
  }
  void updateCachedInfo() const;

  double m_bBox[2][3];
  double m_tightbBox[2][3];
  ObjectType m_gElemType = ObjType_Drafting;
  std::uint32_t m_flags = 0;
  // 0: not computed. Several threads may compute it, they come to the same
  mutable std::atomic<std::uint32_t> m_cachedInfo{0};
  mutable Owner<GRepViewSpecificData> m_viewSpecificData;
};
