#pragma once
#include "GraphUtil/Contexts/Overriders/GOverrider.h"

// Draws in colours faded towards the background, as far as the drawer's view is dimmed.
class GOverriderFading : public GOverrider {
public:
  using GOverrider::GOverrider;
  GRenderResults drawColorNode(GColorRenderNode const& node) override;
  GRenderResults drawCommAttrNode(GCommAttrRenderNode const& node) override;     // the colour of texts
  GRenderResults drawMaterialNode(GMaterialRenderNode const& node) override;
private:
  COLORREF fade(COLORREF color) const;
};
