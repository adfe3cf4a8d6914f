#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/RenderNodes/RenderNodePrimitives.h"
#include "platform/diagnostics/Diagnostics.h"

// Meshes are handed over as they are, with what their texture needs.

void gfx::getPrimitives(GRawTopolRenderNode const& node, GRenderOutput* output) {
  GTextureWrappingType const type = output->getGeomContext()->getLod().getTextureWrapperType();
  if (type != TextureWrapping_None) dbgWarn(8, "GraphUtil/GRenderNode", "Invalid texture wrapper type");
  GFacetedTopologyRaw const mesh(&node.getFacetedTopology(), node.getDoubleSided(), nullptr, nullptr);
  if (mesh.isValid()) output->output()->drawPolymesh(&mesh);
}
