#pragma once
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include <optional>

// Ways to set up the z-buffer, to be kept in tables.
namespace gfx {

// What the stencil marks: lines in front have both upper bits, shadows the next
inline constexpr unsigned lineBits = 0xC0, shadowBit = 0x20;

// Turns the stencil test on. Where a pixel fails, the stencil stays as it is.
struct StencilSetting {
  unsigned mask;  // what may be written
  unsigned reference;
  unsigned functionMask;
  GStencilFunction function;
  GStencilOperation passOperation;  // where the pixel is in front
  void applyTo(GZBufferAttrRenderNode* node) const {
    node->setEnableStencilTest(true);
    node->setStencilMask(mask);
    node->setStencilFunction(function, reference, functionMask);
    node->setStencilOperation(StencilOp_Keep, StencilOp_Keep, passOperation);
  }
};

// Marks lines, so that fillings drawn later leave them alone
inline constexpr StencilSetting preservedLines = {lineBits, lineBits, lineBits, Stencil_Always, StencilOp_Replace};

// The setting of one pass. What is kept stays as the command has it.
struct ZBufferSetting {
  enum Switch { Keep, Off, On };
  std::optional<StencilSetting> stencil;  // none: the stencil test is off
  Switch colors;                          // colour and transparency are written
  Switch depth;                           // so is the depth
  Switch depthTest;
  std::optional<GDepthFunction> depthFunction = std::nullopt;  // none: keep
  void applyTo(GZBufferAttrRenderNode* node) const {
    if (stencil) stencil->applyTo(node);
    else node->setEnableStencilTest(false);
    if (colors != Keep) node->setEnableColorAndAlphaMask(colors == On);
    if (depth != Keep) node->setEnableDepthMask(depth == On);
    if (depthTest != Keep) node->setEnableDepthTest(depthTest == On);
    if (depthFunction) node->setDepthFunction(*depthFunction);
  }
};

}
