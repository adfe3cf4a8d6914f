/*
 * Replaces colours by the current id and strips line styles before they reach the owner context.
 * initializeContext() sets the starting state there; afterwards each node passes through its
 * override.
 */
#include "GraphUtil/Contexts/Overriders/GIdColorOverrider.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "GraphUtil/Styles/GStyle.h"

void GIdColorOverrider::initializeContext(SiftLayer layer) {
  getOwnerContext()->drawLinePatternNode(GLinePatternRenderNode(gfx::solidLinePatternId, {}));
  // A changed copy of the current attributes, so settings not touched below keep their values.
  GZBufferAttrRenderNode attributes = getOwnerContext()->getZBufferAttrNode();
  bool const hasDepth = (layer & (SL_ModelDefault | SL_ModelTransparent)) != 0;
  attributes.setEnableLighting(false);
  attributes.setPolygonOffsetFill(PolygonOffset_Back);
  attributes.setEnableDepthTest(hasDepth);
  attributes.setEnableDepthMask(hasDepth);
  getOwnerContext()->drawZBufferAttrNode(attributes);
}

GRenderResults GIdColorOverrider::drawColorNode(GColorRenderNode const&) {
  // The id reaches the context only here, so setId() has no effect until a colour node follows. Id
  // 258, or 0x102, gives red 2, green 1 and blue 0.
  getOwnerContext()->drawColorNode(GColorRenderNode(COLORREF(m_id)));
  return GRR_GoOn;
}

GRenderResults GIdColorOverrider::drawLineWidthNode(GLineWidthRenderNode const& node) {
  return getOwnerContext()->drawLineWidthNode(
      GLineWidthRenderNode(node.getLineWidth(), node.getScreenSized(), false, false));
}

GRenderResults GIdColorOverrider::drawLinePatternNode(GLinePatternRenderNode const&) {
  return getOwnerContext()->drawLinePatternNode(GLinePatternRenderNode());
}

GRenderResults GIdColorOverrider::drawZBufferAttrNode(GZBufferAttrRenderNode const& node) {
  getOwnerContext()->drawZBufferAttrNode(node);
  return GRR_GoOn;
}
