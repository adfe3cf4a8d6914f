/*
 * Hands out the geometry of drawing commands: a table indexed by command type leads to one
 * generated function each, which calls the matching getPrimitives form or warns that there is
 * none.
 */
#include "GraphUtil/RenderNodes/RenderNodePrimitives.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"

gfx::PrimitiveArrays& gfx::primitiveArrays() {
  static thread_local PrimitiveArrays arrays;
  return arrays;
}

namespace {

// Asking these for geometry is a mistake, but for some brackets and controls it has always been tolerated.
constexpr bool mayBeAsked(GRenderNodeType type) {
  // A constant expression, so the choice between silence and warning is made per type while
  // compiling.
  gfx::RenderNodeKind const& kind = gfx::renderNodeKinds[type];
  return kind.role == gfx::RenderNodeRole::End || kind.role == gfx::RenderNodeRole::Matrix ||
         kind.has(gfx::RenderNodeTraits::Silent);
}

template<GRenderNodeType type, class Node> void getDrawData(GRenderNode const& node, GRenderOutput* output) {
  // Overload resolution decides: a class without a getPrimitives form of its own also takes one
  // declared for its base.
  if constexpr (requires { gfx::getPrimitives(static_cast<Node const&>(node), output); })
    gfx::getPrimitives(static_cast<Node const&>(node), output);
  else if constexpr (!mayBeAsked(type)) dbgWarn(8, "GraphUtil/GRenderNode", "Not implemented.");
}

}

#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) getDrawData<RNT_##Name, Class>,
// Entry 0 is null, so a command must have a real type before it is asked.
void (*const g_GRenderNode_getDrawData[gfx::numRenderNodeTypes])(GRenderNode const&, GRenderOutput*) = {
    nullptr,
#include "GraphUtil/RenderNodes/RenderNodes.def"
};
#undef RENDER_NODE
