#pragma once
#include "GraphUtil/Contexts/Overriders/GOverrider.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"

// Draws in colours faded towards the background, as far as the drawer's view is dimmed.
class GOverriderFading : public GOverrider {
public:
  explicit GOverriderFading(Drawer* drawer);
  using GOverrider::getDrawer;
  GRenderResults drawColorNode(GColorRenderNode const& node) override;
  GRenderResults drawCommAttrNode(GCommAttrRenderNode const& node) override;  // the colour of texts
  GRenderResults drawMaterialNode(GMaterialRenderNode const& node) override;
  // As they were sent, not faded: who changes an attribute for a while sends these again.
  GColorRenderNode const& getColorNode() const override { return m_color; }
  GCommAttrRenderNode const& getCommAttrNode() const override { return m_commAttr; }
  GMaterialRenderNode const& getMaterialNode() const override { return m_material; }
  // These change the attributes of the owner context by themselves: the ones above are taken from it again
  void reset() override;
  void drawBegin() override;
  void drawEnd() override;
  GRenderResults drawViewportNodeBegin(GViewportRenderNode const& node) override;

private:
  COLORREF fade(COLORREF color) const;
  void takeOwnersNodes();
  GColorRenderNode m_color;
  GCommAttrRenderNode m_commAttr;
  GMaterialRenderNode m_material;
};
