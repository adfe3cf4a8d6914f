#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "gensrc/Enumerations.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Bits.h"

class GRep;
struct ViewElemRec;

// Applications hand over arrays of these, one for each element of a large model: without gaps.
#pragma pack(push, 4)

// One element's graphics during one draw: what is drawn, in which layer, and the marks that stages and traversals leave
// on it. The graphics and the view's record belong to others.
class GRepHolder {
public:
  GRepHolder() = default;
  explicit GRepHolder(GRep const* grep, SiftLayer layer = SL_None) : m_grep(grep), m_siftLayer(layer) {}
  GRepHolder(GRep const* grep, ViewElemRec const* record, SiftLayer layer, bool drawAfterInstanced, bool cropBoundary);
  GRepHolder(GRepHolder const& other) = default;
  GRepHolder(GRepHolder&& other) = default;
  GRepHolder(GRepHolder const& other, bool withConsolidated) { assign(other, withConsolidated); }
  GRepHolder(GRepHolder const& other, bool inside, ViewDetailLevel::Enum level, bool drawBBox, bool drawPoint,
             bool dropFaces, bool drawLine, unsigned maxDim);
  GRepHolder& operator=(GRepHolder const& other) = default;
  GRepHolder& operator=(GRepHolder&& other) = default;
  void assign(GRepHolder const& other, bool withConsolidated);  // without them, the list here stays as it is

  GRep const* getGRep() const { return m_grep; }  // null: an empty place
  ViewElemRec const* getViewElemRec() const { return m_viewElemRec; }
  SiftLayer getSiftLayer() const { return m_siftLayer; }
  SiftLayer getNonTransparentSiftLayer() const { return m_nonTransparentSiftLayer; }
  void setNonTransparentSiftLayer(SiftLayer layer) const { m_nonTransparentSiftLayer = layer; }
  // Elements that are drawn together with this one
  Arr<GRepHolder>& getConsolidatedGReps() const { return m_consolidated; }
  std::uint32_t getId() const { return m_id; }  // number in the stage's run
  void setId(std::uint32_t id) { m_id = id; }

#define FLAG(Name, word, bit)                                   \
  bool get##Name() const { return gfx::getBits(word, bit, 1); } \
  void set##Name(bool on) const { gfx::setBits(word, bit, 1, on); }

  // How it is drawn. An application may consolidate elements, that is, draw several from one recording. The record that
  // stands for them lists them; the library's own stages leave it out.
  FLAG(DrawAfterInstanced, m_drawFlags, 1)       // the application draws it after what is drawn by instancing
  FLAG(CropBoundary, m_drawFlags, 2)             // the border of a crop region: GProgressiveDisplay may hide it
  FLAG(Consolidated, m_drawFlags, 3)             // it stands for others, or is one of them
  FLAG(ConsolidatedSlave, m_drawFlags, 4)        // it is one of them
  FLAG(ConsolidatedCachePicked, m_drawFlags, 5)  // they are recorded together with their picks
  FLAG(DrawUnconsolidated, m_drawFlags, 6)       // for the application
  FLAG(Outside, m_drawFlags, 7)                  // outside the view: not drawn
  FLAG(Inside, m_drawFlags, 8)                   // nothing of it has to be clipped
  FLAG(OcclusionCullingVisible, m_drawFlags, 9)  // for the application: seen in this frame, ...
  FLAG(OcclusionCullingPreviouslyVisible, m_drawFlags, 10)  // ... in the frame before
  ViewDetailLevel::Enum getViewDetailLevel() const { return ViewDetailLevel::Enum(gfx::getBits(m_drawFlags, 11, 2)); }
  void setViewDetailLevel(ViewDetailLevel::Enum level) const { gfx::setBits(m_drawFlags, 11, 2, level); }
  FLAG(DrawBBox, m_drawFlags, 13)   // it is so small that a box will do, ...
  FLAG(DrawPoint, m_drawFlags, 14)  // ... a point, ...
  FLAG(DropFaces, m_drawFlags, 15)  // ... its lines, ...
  FLAG(DrawLine, m_drawFlags, 16)   // ... or a line along the axis MaxDim
  unsigned getMaxDim() const { return gfx::getBits(m_drawFlags, 17, 2); }
  void setMaxDim(unsigned dimension) const { gfx::setBits(m_drawFlags, 17, 2, dimension); }

  // What the traversal does with it
  FLAG(Traversed, m_traversalFlags, 0)         // a worker thread has recorded it
  FLAG(Prepared, m_traversalFlags, 1)          // the drawer takes its switches from here, without prepareDrawerForGRep
  FLAG(DirectTraverse, m_traversalFlags, 2)    // drawn at once, without recording
  FLAG(DrawConsolidated, m_traversalFlags, 3)  // drawn as one of several
  FLAG(DrawInstanced, m_traversalFlags, 4)     // for the application
  FLAG(DrawPicks, m_traversalFlags, 5)         // as the drawer has it; so are the next three
  FLAG(ShowSecretNodes, m_traversalFlags, 6)
  int getViewDimLevel() const { return int(gfx::getBits(m_traversalFlags, 7, 8)); }
  void setViewDimLevel(int level) const { gfx::setBits(m_traversalFlags, 7, 8, std::uint32_t(level)); }
  FLAG(PreserveLines, m_traversalFlags, 15)
  FLAG(TransparentPart, m_traversalFlags, 16)  // drawn in the transparent pass, too
  FLAG(NonInstanceable, m_traversalFlags, 17)  // its recording can't be drawn by instancing
  void clearTraversalFlags() const { m_traversalFlags = 0; }
  void takeMarks(GRepHolder const& copy) const {  // that were left on a copy
    m_nonTransparentSiftLayer = copy.m_nonTransparentSiftLayer;
    m_drawFlags = copy.m_drawFlags;
    m_traversalFlags = copy.m_traversalFlags;
  }
#undef FLAG

private:
  GRep const* m_grep = nullptr;
  ViewElemRec const* m_viewElemRec = nullptr;
  SiftLayer m_siftLayer = SL_None;
  mutable SiftLayer m_nonTransparentSiftLayer = SL_None;
  std::uint32_t m_id = 0;
  mutable std::uint32_t m_drawFlags = 0;
  mutable std::uint32_t m_traversalFlags = 0;
  mutable Arr<GRepHolder> m_consolidated;  // assigned last: the record that is being copied may stand in it
};

#pragma pack(pop)
