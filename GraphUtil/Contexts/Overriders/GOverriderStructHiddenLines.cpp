#include "GraphUtil/Contexts/Overriders/GOverriderStructHiddenLines.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"

namespace {

using enum gfx::ZBufferSetting::Switch;

// By buffer setting, from 1 on
constexpr gfx::ZBufferSetting settings[] = {
    // stencil: mask, reference, function mask, function, pass   colors depth test  depth function
    // clang-format off
  {std::nullopt,                                               Off,   On,   Keep, 4},
  {gfx::StencilSetting{0, 1, 1, 5, 0},                         Off,   On,   Keep, 1},
  {gfx::StencilSetting{2, 2, 2, 7, 1},                         Off,   Off,  On},
  {gfx::StencilSetting{0, 3, 3, 5, 0},                         On,    Off,  Off},
  {gfx::StencilSetting{1, 3, 3, 5, 1},                         Off,   Off,  Off},
  {gfx::StencilSetting{1, 3, 3, 5, 1},                         On,    Off,  Off},
  {gfx::StencilSetting{1, 1, 1, 7, 1},                         Off,   Off,  Off},
  {gfx::StencilSetting{0, 1, 3, 5, 0},                         On,    Off,  Off},
  {gfx::StencilSetting{1, 1, 3, 5, 1},                         Off,   Off,  Off},
  {gfx::StencilSetting{0xC0, 0, 0xC1, 5, 5},                   Off,   Off,  Off},
  {gfx::StencilSetting{0xC0, 3, 0xC3, 5, 1},                   Off,   Off,  Off},
  {gfx::StencilSetting{1, 1, 1, 7, 1},                         Off,   Off,  On},
    // clang-format on
};

}

GRenderResults GOverriderStructHiddenLines::drawZBufferAttrNode(GZBufferAttrRenderNode const& node) {
  unsigned const index = unsigned(m_bufferSetting) - 1;
  if (index >= std::size(settings)) return getOwnerContext()->drawZBufferAttrNode(node);
  GZBufferAttrRenderNode changed = node;
  settings[index].applyTo(&changed);
  return getOwnerContext()->drawZBufferAttrNode(changed);
}
