#pragma once
#include "GraphUtil/Contexts/Overriders/GOverrider.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"

// Can keep what follows from writing colours, so that it only fills the rest of the z-buffer.
class GOverriderColorMaskControl : public GOverrider {
public:
  using GOverrider::GOverrider;
  void disableColorMask(bool disable) { m_isDisabled = disable; }
  GRenderResults drawZBufferAttrNode(GZBufferAttrRenderNode const& node) override {
    if (!m_isDisabled) return GOverrider::drawZBufferAttrNode(node);
    GZBufferAttrRenderNode changed = node;
    changed.setEnableColorAndAlphaMask(false);
    return GOverrider::drawZBufferAttrNode(changed);
  }
private:
  bool m_isDisabled = false;
};
