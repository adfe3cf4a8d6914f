#include "GraphUtil/Stages/GRepSubstitute.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "platform/geometry/Outline.h"

namespace {

// Lines that are about so many pixels wide at any scale. Global: the switch for thin lines makes them thin as well.
GLineWidthRenderNode lineWidth(float width) {
  GLineWidthRenderNode node(width);
  node.setGlobalThin(true);
  return node;
}

GLineWidthRenderNode pointSize(GView const& view, double lineWidth, bool isThin, ObjectType type) {
  bool const isDrafting = type == ObjType_Drafting;
  if (isThin) return GLineWidthRenderNode(float(0.003 * (isDrafting ? 0.3 : 1)), true, false, false);
  return GLineWidthRenderNode(float(std::max(4 / view.projToPageScale(), lineWidth) * (isDrafting ? 0.5 : 1)));
}

}

void gfx::drawGRepSubstitute(Drawer& drawer, GRepHolder const& record, SubstituteShape shape, unsigned axis,
                             COLORREF color) {
  GView const* const view = drawer.getGView();
  double corners[2][3];
  if (!view || !record.getGRep() || !record.getGRep()->getBBox(corners)) return;
  Outline const box{XYZ(corners[0]), XYZ(corners[1])};
  XYZ const center = 0.5 * (box[0] + box[1]);
  double const width = 3 / view->localToPageScale();

  GContext& context = *drawer.getContext();
  GColorRenderNode const formerColor(context.getColorNode());
  GZBufferAttrRenderNode const formerZBufferAttr(context.getZBufferAttrNode());
  GLineWidthRenderNode const formerLineWidth(context.getLineWidthNode());
  context.drawRenderNode(GColorRenderNode(drawer.getDrawingAlgorithm() == DA_GroundAndSun ? 0x00FF00 : color));
  context.drawRenderNode(GZBufferAttrRenderNode());
  switch (shape) {
  case SubstituteShape::Box:
    context.drawRenderNode(lineWidth(float(width / 2)));
    context.output()->drawOutline(box);
    break;
  case SubstituteShape::Line: {
    XYZ ends[2] = {center, center};
    for (int i : {0, 1}) ends[i][axis] = box[i][axis];
    context.drawRenderNode(lineWidth(float(width)));
    context.output()->drawLine(ends[0].data(), ends[1].data(), GOutput::getDefParams());
    break;
  }
  case SubstituteShape::Point:
    context.drawRenderNode(pointSize(*view, width, context.getThinLines(), record.getGRep()->getObjectType()));
    context.output()->drawPoint(center.data());
    break;
  }
  context.drawRenderNode(formerLineWidth);
  context.drawRenderNode(formerZBufferAttr);
  context.drawRenderNode(formerColor);
}
