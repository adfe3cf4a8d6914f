#pragma once
#include "GNodes/Tree/GGroup.h"
#include "platform/geometry/Outline.h"
#include <algorithm>
#include <atomic>

class ClassUpgradeContext;
class DBView;
class GElement;
class GRepViewSpecificData;

namespace gfx {

inline bool isNonEmpty(double const box[2][3]) {
  return box[0][0] <= box[1][0] && box[0][1] <= box[1][1] && box[0][2] <= box[1][2];
}
inline bool copyBox(double const from[2][3], double to[2][3]) {  // false: it is empty
  std::copy_n(from[0], 3, to[0]);
  std::copy_n(from[1], 3, to[1]);
  return isNonEmpty(from);
}

// A box that few elements have: without one it takes no more room than a pointer.
class RareBox {
public:
  Outline const& get() const;
  void set(Outline const& box);
private:
  Owner<Outline> m_box;  // null: empty
};

}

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
  bool getBBox(double box[2][3]) const { return gfx::copyBox(m_bBox, box); }
  bool getTightBBox(double box[2][3]) const;
  void setBBox(double const box[2][3]);  // empties the tight box
  // Measures the tree, and empties the tight box. Symbols count by their own boxes: measure them first
  void setBBox(DBView const* view);
  void setTightBBox(double const box[2][3]);
  // For who goes through many elements: the box itself, null when it is empty, and a word to the processor that it will
  // be asked for soon.
  double const (*findBBox() const)[3] { return gfx::isNonEmpty(m_bBox) ? m_bBox : nullptr; }
  void prefetchBBox() const {
    __builtin_prefetch(&m_flags);
    __builtin_prefetch(&m_bBox[1][2]);
  }

  ObjectType getObjectType() const { return m_gElemType; }
  // ObjType_Drafting at first, or ObjType_Model. Each has pen widths of its own. Texts of the model itself show only in
  // layers for annotation, or in details
  void setObjectType(ObjectType type);
  bool showsTexts() const { return m_gElemType == ObjType_Drafting || isDetail(); }  // in all layers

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
  // Nodes are counted up to 4,194,303, and in large trees only until everything below has been found.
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

  // The box and what decides with it whether the element is drawn lie together: that is all a redraw reads of most.
  ObjectType m_gElemType = ObjType_Drafting;
  std::uint32_t m_flags = 0;
  double m_bBox[2][3];
  gfx::RareBox m_tightbBox;
  mutable Owner<GRepViewSpecificData> m_viewSpecificData;
  // 0: not computed. Several threads may compute it, they come to the same
  mutable std::atomic<std::uint32_t> m_cachedInfo{0};
};
