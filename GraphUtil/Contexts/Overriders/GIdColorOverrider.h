#pragma once
#include "GraphUtil/Contexts/Overriders/GNullOverrider.h"
#include "platform/foundation/RefPtr.h"

// Draws each element in a colour that is its number, with plain solid lines: who reads the picture knows which elements
// can be seen.
class GIdColorOverrider : public GNullOverrider {
public:
  using GNullOverrider::GNullOverrider;
  // Turns lighting off, and in layers other than the model's the depth, too. Call it once, before anything is drawn
  void initializeContext(SiftLayer layer);
  void setId(int id) { m_id = id; }  // of what comes next; 24 bits count
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

  GRenderResults drawColorNode(GColorRenderNode const& node) override;
  GRenderResults drawLineWidthNode(GLineWidthRenderNode const& node) override;
  GRenderResults drawLinePatternNode(GLinePatternRenderNode const& node) override;
  GRenderResults drawZBufferAttrNode(GZBufferAttrRenderNode const& node) override;

private:
  mutable ThreadSafeReferenceCount m_refCount;
  int m_id = 0;
};
