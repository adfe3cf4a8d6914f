/*
 * Swallows the nodes it overrides: each of these methods returns GRR_GoOn without calling the
 * owner context, so the caller carries on as usual and the context's state stays as it was.
 * Geometry, clipping and visibility aren't overridden and take the inherited way to the owner
 * context.
 */
#pragma once
#include "GraphUtil/Contexts/Overriders/GOverrider.h"

// Leaves out attributes, texts and images: geometry is drawn with the attributes that were there before.
class GNullOverrider : public GOverrider {
public:
  using GOverrider::GOverrider;
  GRenderResults drawColorNode(GColorRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawLineWidthNode(GLineWidthRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawLinePatternNode(GLinePatternRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawCommAttrNode(GCommAttrRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawMaterialNode(GMaterialRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawZBufferAttrNode(GZBufferAttrRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawStyleNode(GStyleRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawTextNode(GTextRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawImageNode(GImageRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawCustomAttrNode(GCustomAttrRenderNode const&) override { return GRR_GoOn; }
};
