#include "GraphUtil/Contexts/Overriders/GOverriderFading.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Drawer/Drawer.h"

COLORREF GOverriderFading::fade(COLORREF color) const {
  return GContextUtil::makeDimColor(getDrawer()->getViewDimLevel(), getDrawer()->getDimBrightnessPercent(), color, getDrawer()->getBkColor());
}

GRenderResults GOverriderFading::drawColorNode(GColorRenderNode const& node) {
  return getOwnerContext()->drawColorNode(GColorRenderNode(fade(node.getColor()), node.getTransparency()));
}
GRenderResults GOverriderFading::drawCommAttrNode(GCommAttrRenderNode const& node) {
  return getOwnerContext()->drawCommAttrNode(GCommAttrRenderNode(node, fade(node.getTextColor())));
}
GRenderResults GOverriderFading::drawMaterialNode(GMaterialRenderNode const& node) {
  return getOwnerContext()->drawMaterialNode(GMaterialRenderNode(node, fade(node.getMaterialColor())));
}
