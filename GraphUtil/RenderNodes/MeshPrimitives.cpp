/*
 * Hands raw facet meshes to the output without copying them into primitives, and supplies the
 * texture wrapper that mesh drawing shares.
 */
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/RenderNodes/AttributeRenderNodes.h"
#include "GraphUtil/RenderNodes/RenderNodePrimitives.h"
#include "platform/diagnostics/Diagnostics.h"

// Meshes are handed over as they are, with what their texture needs.

std::optional<GTextureWrapperParametric> gfx::wrapTexture(GRenderOutput* output, GFace const* face,
                                                          GFilling const* filling) {
  GTextureWrappingType const type = output->getGeomContext()->getLod().getTextureWrapperType();
  if (type == TextureWrapping_Parametric)
    return GTextureWrapperParametric(type, face, filling, output->getMaterialNode().getMaterial());
  // An unknown type is reported and then treated like None, so the mesh is still drawn, without a
  // wrapper.
  if (type != TextureWrapping_None) dbgWarn(8, "GraphUtil/GRenderNode", "Invalid texture wrapper type");
  return std::nullopt;
}

void gfx::getPrimitives(GRawTopolRenderNode const& node, GRenderOutput* output) {
  auto const wrapper = wrapTexture(output);
  GUVCalculator const calculator;
  // Wrapper and calculator are given together or not at all. The mesh gets pointers to these
  // locals, so it has to be used before they go.
  GFacetedTopologyRaw const mesh(&node.getFacetedTopology(), node.getDoubleSided(), wrapper ? &*wrapper : nullptr,
                                 wrapper ? &calculator : nullptr);
  if (mesh.isValid()) output->output()->drawPolymesh(&mesh);
}
