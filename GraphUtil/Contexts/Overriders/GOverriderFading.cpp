/*
 * Passes colours on faded, and keeps each node as it was sent, for the getters to return. Code
 * that reads an attribute and sends it again therefore has it faded once, not twice. Where the
 * owner context may change its attributes by itself, the kept nodes are read from it anew.
 */
#include "GraphUtil/Contexts/Overriders/GOverriderFading.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Drawer/Drawer.h"

GOverriderFading::GOverriderFading(Drawer* drawer) : GOverrider(drawer) { takeOwnersNodes(); }

void GOverriderFading::takeOwnersNodes() {
  m_color = getOwnerContext()->getColorNode();
  m_commAttr = getOwnerContext()->getCommAttrNode();
  m_material = getOwnerContext()->getMaterialNode();
}
void GOverriderFading::reset() {
  GOverrider::reset();
  // Only after the call to the base class, which is what changes the owner's attributes; read
  // earlier, they would be the old ones.
  takeOwnersNodes();
}
void GOverriderFading::drawBegin() {
  GOverrider::drawBegin();
  takeOwnersNodes();
}
void GOverriderFading::drawEnd() {
  GOverrider::drawEnd();
  takeOwnersNodes();
}
GRenderResults GOverriderFading::drawViewportNodeBegin(GViewportRenderNode const& node) {
  GRenderResults const result = GOverrider::drawViewportNodeBegin(node);
  takeOwnersNodes();
  return result;
}

COLORREF GOverriderFading::fade(COLORREF color) const {
  return GContextUtil::makeDimColor(getDrawer()->getViewDimLevel(), getDrawer()->getDimBrightnessPercent(), color,
                                    getDrawer()->getBkColor());
}

GRenderResults GOverriderFading::drawColorNode(GColorRenderNode const& node) {
  m_color = node;
  // Only the colour is faded; the transparency goes on as it came.
  return getOwnerContext()->drawColorNode(GColorRenderNode(fade(node.getColor()), node.getTransparency()));
}
GRenderResults GOverriderFading::drawCommAttrNode(GCommAttrRenderNode const& node) {
  m_commAttr = node;
  return getOwnerContext()->drawCommAttrNode(GCommAttrRenderNode(node, fade(node.getTextColor())));
}
GRenderResults GOverriderFading::drawMaterialNode(GMaterialRenderNode const& node) {
  m_material = node;
  // The top byte of a material colour is its transparency. For 0x80204060, 0x80000000 is set aside
  // and ORed onto the faded colour, so that fading can't lose it.
  COLORREF const color = node.getMaterialColor(), transparency = color & 0xFF000000;
  return getOwnerContext()->drawMaterialNode(GMaterialRenderNode(node, fade(color) | transparency));
}
