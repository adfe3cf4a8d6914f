#include "GraphUtil/RenderNodes/RenderNodePrimitives.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"

gfx::PrimitiveArrays& gfx::primitiveArrays() {
  static thread_local PrimitiveArrays arrays;
  return arrays;
}

namespace {

// Asking these for geometry is a mistake, but for some brackets and controls it has always been tolerated.
constexpr bool mayBeAsked(GRenderNodeType type) {
  gfx::RenderNodeRole const role = gfx::renderNodeKinds[type].role;
  if (role == gfx::RenderNodeRole::End || role == gfx::RenderNodeRole::Matrix) return true;
  for (GRenderNodeType const one : {RNT_Array, RNT_ScreenPlacer, RNT_ViewportLabel, RNT_TextVisi, RNT_Link,
                                    RNT_ViewportBox, RNT_FlipControl, RNT_BiFlipControl, RNT_CurveOffset}) {
    if (type == one) return true;
  }
  return false;
}

template<GRenderNodeType type, class Node> void getDrawData(GRenderNode const& node, GRenderOutput* output) {
  if constexpr (requires { gfx::getPrimitives(static_cast<Node const&>(node), output); })
    gfx::getPrimitives(static_cast<Node const&>(node), output);
  else if constexpr (!mayBeAsked(type)) dbgWarn(8, "GraphUtil/GRenderNode", "Not implemented.");
}

}

#define RENDER_NODE(number, Name, Class, words, bits, role, partner) getDrawData<RNT_##Name, Class>,
void (*const g_GRenderNode_getDrawData[gfx::numRenderNodeTypes])(GRenderNode const&, GRenderOutput*) = {
    nullptr,
#include "GraphUtil/RenderNodes/RenderNodes.def"
};
#undef RENDER_NODE
