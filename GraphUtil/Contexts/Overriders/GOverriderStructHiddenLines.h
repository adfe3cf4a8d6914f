#pragma once
#include "GraphUtil/Contexts/Overriders/GLineDrawingAlgorithm.h"
#include "GraphUtil/Contexts/Overriders/GOverrider.h"
#include "GraphUtil/Styles/GStyleOverrider.h"

// Draws the hidden lines of structural elements: sets up the z-buffer for each of the passes in which that is done, and
// keeps what the passes need.
class GOverriderStructHiddenLines : public GOverrider {
public:
  enum BufferSetting : std::int32_t {  // how the z-buffer is set up; see the table in the source file
    Buffer_Unchanged = 0,
    // Only the application sets these
    Buffer_Depth = 1,
    Buffer_DepthByStencil = 2,
    Buffer_MarkSecondBit = 3,
    Buffer_MarkFirstBit = 12,
    Buffer_BySelf = 4,
    Buffer_BySelfMark = 5,  // and the line-drawing algorithms the others
    Buffer_AllEdges = 6,
    Buffer_AllEdgesMark = 7,
    Buffer_ByOther = 8,
    Buffer_ByOtherMark = 9,
    Buffer_Preserve = 10,
    Buffer_PreserveBySelf = 11,
  };
  using GOverrider::GOverrider;
  void setBufferSetting(BufferSetting setting) { m_bufferSetting = setting; }  // stays until the next one

  // Shared with whoever else holds them. They point back to this overrider.
  void setLineDrawingAlgorithms(GLineDrawingAlgorithmStructInvisibleLinesAllEdges* allEdges,
                                GLineDrawingAlgorithmStructInvisibleLinesBySelf* bySelf,
                                GLineDrawingAlgorithmStructInvisibleLinesByOther* byOther) {
    m_allEdges = allEdges;
    m_bySelf = bySelf;
    m_byOther = byOther;
  }
  GLineDrawingAlgorithmStructInvisibleLinesAllEdges* getDrawingAlgorithmAllEdges() const { return m_allEdges.get(); }
  GLineDrawingAlgorithmStructInvisibleLinesBySelf* getDrawingAlgorithmBySelf() const { return m_bySelf.get(); }
  GLineDrawingAlgorithmStructInvisibleLinesByOther* getDrawingAlgorithmByOther() const { return m_byOther.get(); }

  // Kept for the application, may be null
  GPenNumberOverrider* getSolidPenNumber() const { return m_solidPenNumber.get(); }
  // Takes it over; the one already held: DualOwnership
  void setSolidPenNumber(GPenNumberOverrider* overrider) { m_solidPenNumber = overrider; }

  GRenderResults drawZBufferAttrNode(GZBufferAttrRenderNode const& node) override;

private:
  BufferSetting m_bufferSetting = Buffer_Unchanged;
  Owner<GPenNumberOverrider> m_solidPenNumber;
  RefPtr<GLineDrawingAlgorithmStructInvisibleLinesAllEdges> m_allEdges;
  RefPtr<GLineDrawingAlgorithmStructInvisibleLinesBySelf> m_bySelf;
  RefPtr<GLineDrawingAlgorithmStructInvisibleLinesByOther> m_byOther;
};
