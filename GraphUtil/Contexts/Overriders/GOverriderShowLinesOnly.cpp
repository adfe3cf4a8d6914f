/*
 * Finds the visible parts of lines by means of the stencil. The first pass marks the pixels of the
 * lines with 0xC0, the second clears the marks where faces pass the depth test, and the third
 * writes colours only where a mark is left. The last two write depth without colours, and the
 * fifth also clears the marks.
 */
#include "GraphUtil/Contexts/Overriders/GOverriderShowLinesOnly.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/Drawer/Drawer.h"

namespace gfx {

namespace {

using enum ZBufferSetting::Switch;

constexpr ZBufferSetting passes[] = {
    // clang-format off
    // stencil: mask, reference, function mask, function, pass                       colors depth test  depth function
    {StencilSetting{lineBits, lineBits, lineBits, Stencil_Always, StencilOp_Replace}, Off,   Keep, Keep},
    {StencilSetting{lineBits, lineBits, lineBits, Stencil_Always, StencilOp_Zero},    Off,   Off,  Keep},
    {StencilSetting{lineBits, lineBits, lineBits, Stencil_Equal,  StencilOp_Replace}, On,    Off,  Keep,  Depth_Equal},
    {std::nullopt,                                                                    Off,   On,   On,    Depth_Always},
    {StencilSetting{lineBits, lineBits, lineBits, Stencil_Equal,  StencilOp_Zero},    Off,   On,   On,    Depth_LessOrEqual},
    // clang-format on
};

}

// The state is taken from the bottom context, where it is what arrived after any overriders had
// changed it.
LinesOnlyPass::LinesOnlyPass(Drawer* drawer, int pass)
  : GOverrider(drawer), m_pass(pass), m_former(drawer->getBottomContext()->getZBufferAttrNode()) {}
// Goes straight to the bottom context: sent through the drawer's context, the former state would
// be changed by this pass again.
LinesOnlyPass::~LinesOnlyPass() { getDrawer()->getBottomContext()->drawZBufferAttrNode(m_former); }

GRenderResults LinesOnlyPass::drawZBufferAttrNode(GZBufferAttrRenderNode const& node) {
  GZBufferAttrRenderNode changed = node;
  passes[m_pass].applyTo(&changed);
  return GOverrider::drawZBufferAttrNode(changed);
}

}
