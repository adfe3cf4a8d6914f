#include "GraphUtil/Stages/GRepSubstitute.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "platform/geometry/Outline.h"

namespace {

// So many pixels wide at any scale of the view: widths are feet of the sheet.
GLineWidthRenderNode pixelWidth(GView const& view, double pixels) {
  return GLineWidthRenderNode(float(pixels / view.projToPageScale()));
}
// The switch for thin lines makes them thin as well.
GLineWidthRenderNode lineWidth(GView const& view, double pixels) {
  GLineWidthRenderNode node = pixelWidth(view, pixels);
  node.setGlobalThin(true);
  return node;
}
GLineWidthRenderNode pointSize(GView const& view, bool isThin, ObjectType type) {
  bool const isDrafting = type == ObjType_Drafting;
  if (isThin) return GLineWidthRenderNode(float(0.003 * (isDrafting ? 0.3 : 1)), true, false, false);
  return pixelWidth(view, isDrafting ? 2 : 4);
}

}

void gfx::drawGRepSubstitute(Drawer& drawer, GRepHolder const& record, SubstituteShape shape, unsigned axis,
                             COLORREF color) {
  GView const* const view = drawer.getGView();
  double corners[2][3];
  if (!view || !record.getGRep() || !record.getGRep()->getBBox(corners)) return;
  Outline const box{XYZ(corners[0]), XYZ(corners[1])};
  XYZ const center = 0.5 * (box[0] + box[1]);

  GContext& context = *drawer.getContext();
  GColorRenderNode const formerColor(context.getColorNode());
  GZBufferAttrRenderNode const formerZBufferAttr(context.getZBufferAttrNode());
  GLineWidthRenderNode const formerLineWidth(context.getLineWidthNode());
  context.drawRenderNode(GColorRenderNode(drawer.getDrawingAlgorithm() == DA_GroundAndSun ? 0x00FF00 : color));
  context.drawRenderNode(GZBufferAttrRenderNode());
  switch (shape) {
  case SubstituteShape::Box:
    context.drawRenderNode(lineWidth(*view, 1.5));
    context.output()->drawOutline(box);
    break;
  case SubstituteShape::Line: {
    XYZ ends[2] = {center, center};
    for (int i : {0, 1}) ends[i][axis] = box[i][axis];
    context.drawRenderNode(lineWidth(*view, 3));
    context.output()->drawLine(ends[0].data(), ends[1].data(), GOutput::getDefParams());
    break;
  }
  case SubstituteShape::Point:
    context.drawRenderNode(pointSize(*view, context.getThinLines(), record.getGRep()->getObjectType()));
    context.output()->drawPoint(center.data());
    break;
  }
  context.drawRenderNode(formerLineWidth);
  context.drawRenderNode(formerZBufferAttr);
  context.drawRenderNode(formerColor);
}
