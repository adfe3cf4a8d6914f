#include "GraphUtil/Contexts/Overriders/GOverriderShowLinesOnly.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/Drawer/Drawer.h"

namespace gfx {

namespace {

using enum ZBufferSetting::Switch;

constexpr ZBufferSetting passes[] = {
    // stencil: mask, reference, function mask, function, pass   colors depth test  depth function
    // clang-format off
  {StencilSetting{0xC0, 0xC0, 0xC0, 7, 2},                     Off,   Keep, Keep},
  {StencilSetting{0xC0, 0xC0, 0xC0, 7, 1},                     Off,   Off,  Keep},
  {StencilSetting{0xC0, 0xC0, 0xC0, 5, 2},                     On,    Off,  Keep, 2},
  {std::nullopt,                                               Off,   On,   On,   4},
  {StencilSetting{0xC0, 0xC0, 0xC0, 5, 1},                     Off,   On,   On,   1},
    // clang-format on
};

}

LinesOnlyPass::LinesOnlyPass(Drawer* drawer, int pass)
  : GOverrider(drawer), m_pass(pass), m_former(drawer->getBottomContext()->getZBufferAttrNode()) {}
LinesOnlyPass::~LinesOnlyPass() { getDrawer()->getBottomContext()->drawZBufferAttrNode(m_former); }

GRenderResults LinesOnlyPass::drawZBufferAttrNode(GZBufferAttrRenderNode const& node) {
  GZBufferAttrRenderNode changed = node;
  passes[m_pass].applyTo(&changed);
  return GOverrider::drawZBufferAttrNode(changed);
}

}
