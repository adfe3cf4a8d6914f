#include "GNodes/Faces/GFace.h"
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/RenderNodes/RenderNodePrimitives.h"
#include "GraphUtil/RenderNodes/UniversalGraphicsDrawer.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Outline2d.h"
#include <algorithm>

// The lines of hatches, and the faces themselves where a context fills them.

void gfx::TrimmedSurface::drawXyzs(GOutput* output) const { output->drawRegion(numPoints, xyzs); }
void gfx::TrimmedSurface::drawUvs(GOutput* output) const {
  if (uvs.empty()) return;
  Arr<double[3]>& points = primitiveArrays().points;
  points.clear();
  for (auto const& uv : uvs) std::copy_n(uv, 2, *points.extend());
  output->drawRegion(numPoints, points);
}

bool GFaceFillingRenderNode::prepareGetDrawData(GRenderOutput* output) const {
  GGeomContext const& context = *output->getGeomContext();
  return context.getLod().getDrawType() != LodDraw_Lines ||
         !(context.getOverScaled() || (context.getOverScaledBackground() && getIsBackground()));
}

void gfx::getPrimitives(GFaceFillingRenderNode const& node, GRenderOutput* output) {
  GFilling const& filling = node.getFilling();
  GFace const* const face = filling.getGFace();
  if (!face || !node.prepareGetDrawData(output)) return;
  GGeomContext const& context = *output->getGeomContext();
  GLod const& lod = context.getLod();
  switch (lod.getDrawType()) {
  case LodDraw_Lines: {
    Outline2d rect;
    if (lod.getClip()) context.getPageViewRect(&rect);
    else context.getPageViewBoundRect(&rect);
    UniversalGraphicsDrawer drawer(output->solidOutput());
    GView const* const view = output->getGView();
    filling.drawFaceHatching(&lod, filling.getTessEps(view),
                             face->isTwoSidedForGraphics() ? GFilling::Draw_All : GFilling::Draw_Facing, view, rect,
                             node.getScreenSized(), &drawer);
    break;
  }
  case LodDraw_Region: return drawFaceRegion(*face, output->solidOutput());
  case LodDraw_Mesh: return drawFaceMesh(*face, &filling, output);
  default: dbgWarn(8, "GraphUtil/GRenderNode", "Invalid lod draw type.");
  }
}

void gfx::getPrimitives(GTrimmedFaceFillingRenderNode const& node, GRenderOutput* output) {
  switch (output->getGeomContext()->getLod().getDrawType()) {
  case LodDraw_Lines:
    dbgWarn(8, "GraphUtil/GRenderNode", "Line output for trimmed fill pattern is not implemented.");
    break;
  case LodDraw_Region: return node.getTrimmedXYZ(output->solidOutput());
  case LodDraw_Mesh:
    if (GFace const* const face = node.getFace()) drawFaceMesh(*face, &node.getFilling(), output);
    break;
  default: dbgWarn(8, "GraphUtil/GRenderNode", "Invalid lod draw type.");
  }
}

void gfx::getPrimitives(GFaceFillingLineRenderNode const& node, GRenderOutput* output) {
  GFilling const& filling = node.getFilling();
  int grid = -1, line = 0;
  if (filling.getDirAndLineNumFromTag(node.getTag(), &grid, &line) != ErrNone || grid < 0) return;
  UniversalGraphicsDrawer drawer(output->solidOutput());
  GView const* const view = output->getGView();
  filling.drawFaceHatchingLine(grid, line, &output->getGeomContext()->getLod(), filling.getTessEps(view),
                               GFilling::Draw_All, view, &drawer);
}
