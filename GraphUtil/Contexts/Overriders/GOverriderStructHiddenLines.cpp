/*
 * Rewrites each z-buffer node on its way to the owner context by the setting in force, so that the
 * same drawing commands can serve several passes. In the two lowest stencil bits, a pixel is
 * marked by clearing a bit; the two highest belong to preserved lines.
 */
#include "GraphUtil/Contexts/Overriders/GOverriderStructHiddenLines.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"

namespace {

using gfx::StencilSetting;
using enum gfx::ZBufferSetting::Switch;

// By buffer setting, from 1 on
constexpr gfx::ZBufferSetting settings[] = {
    // clang-format off
    // stencil: mask, reference, function mask, function, pass          colors depth test  depth function
    {std::nullopt,                                                       Off,   On,   Keep,  Depth_Always},
    {StencilSetting{0x00, 0x01, 0x01, Stencil_Equal,  StencilOp_Keep},   Off,   On,   Keep,  Depth_LessOrEqual},
    {StencilSetting{0x02, 0x02, 0x02, Stencil_Always, StencilOp_Zero},   Off,   Off,  On},
    {StencilSetting{0x00, 0x03, 0x03, Stencil_Equal,  StencilOp_Keep},   On,    Off,  Off},
    {StencilSetting{0x01, 0x03, 0x03, Stencil_Equal,  StencilOp_Zero},   Off,   Off,  Off},
    {StencilSetting{0x01, 0x03, 0x03, Stencil_Equal,  StencilOp_Zero},   On,    Off,  Off},
    {StencilSetting{0x01, 0x01, 0x01, Stencil_Always, StencilOp_Zero},   Off,   Off,  Off},
    {StencilSetting{0x00, 0x01, 0x03, Stencil_Equal,  StencilOp_Keep},   On,    Off,  Off},
    {StencilSetting{0x01, 0x01, 0x03, Stencil_Equal,  StencilOp_Zero},   Off,   Off,  Off},
    {StencilSetting{0xC0, 0x00, 0xC1, Stencil_Equal,  StencilOp_Invert}, Off,   Off,  Off},
    {StencilSetting{0xC0, 0x03, 0xC3, Stencil_Equal,  StencilOp_Zero},   Off,   Off,  Off},
    {StencilSetting{0x01, 0x01, 0x01, Stencil_Always, StencilOp_Zero},   Off,   Off,  On},
    // clang-format on
};

}

GRenderResults GOverriderStructHiddenLines::drawZBufferAttrNode(GZBufferAttrRenderNode const& node) {
  // Buffer_Unchanged is 0 and wraps round to the largest unsigned value, so the one comparison
  // below lets it through unaltered, like anything beyond the table.
  unsigned const index = unsigned(m_bufferSetting) - 1;
  if (index >= std::size(settings)) return getOwnerContext()->drawZBufferAttrNode(node);
  GZBufferAttrRenderNode changed = node;
  // Buffer_AllEdges is 6, so the index is 5: a pixel with stencil 0x03 passes, gets its colour and
  // becomes 0x02, and a second line across it fails there. Buffer_Preserve can later turn 0x02
  // into 0xC2; its function mask 0xC1 then keeps an overlapping line from inverting that back.
  settings[index].applyTo(&changed);
  return getOwnerContext()->drawZBufferAttrNode(changed);
}
