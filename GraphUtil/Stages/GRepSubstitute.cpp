#include "GraphUtil/Stages/GRepSubstitute.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/GFaceIter.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/StyleTables/ColorUtil.h"
#include "GraphUtil/Styles/GStyle.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include "platform/geometry/Outline.h"
#include <optional>

namespace {

// What is drawn first of a node's parts; null: it is drawn as a whole. Linked models count as a whole: their styles
// stand in other tables.
GNode const* findFirstPart(GNode const& node) {
  switch (node.getGNodeType()) {
  case GNodeType::GFace: {
    ConstGFaceRegionIter const region(static_cast<GFace const*>(&node));
    return region.isDone() ? nullptr : region.data();
  }
  case GNodeType::GCurveDisplayOffset: return static_cast<GCurveDisplayOffset const&>(node).getGCurve();
  default:
    for (int i = 0; i < node.numSubNodes(); ++i)
      if (GNode const* const part = node.getSubNode(i)) return part;
    return nullptr;
  }
}

// The style and material of the first thing in an element: from afar it looks like that.
struct Look {
  explicit Look(GNode const* node) {
    for (int depth = 0; node && depth < gfx::deepestWalk; ++depth) {  // a damaged symbol may contain itself
      GNodeType const type = node->getGNodeType();
      if (node->getGStyleId().isValid()) gStyle = node->getGStyleId();
      if (type == GNodeType::GFace) material = static_cast<GFace const*>(node)->getRenderStyleId();
      if (type == GNodeType::GPolyMesh) material = static_cast<GPolyMesh const*>(node)->getMaterialID();
      node = findFirstPart(*node);
    }
  }
  ElementId gStyle, material;
};

// So small, an element is all edges where the view draws them. Elsewhere its surfaces are seen, some of them turned
// from the light.
COLORREF findColor(Drawer const& drawer, GRep const& element) {
  if (drawer.getDrawPicks()) return drawer.getPrehiliting() ? crsGetPreHiliteColor() : crsGetHiliteColor();
  Look const look(&element);
  GStyle const* style = drawer.getOverrideGStyle();
  if (!style) style = drawer.getGStyleFromGStyleId(look.gStyle);
  COLORREF color = style->getPenColor();
  if (drawer.useGStyleOverrider())
    drawer.getGStyleOverrider().getPenColor(&element, drawer.findGStyleInfo(look.gStyle), &color);
  bool const showsSurfaces = drawer.getDisplayStyle() != DisplayStyle::Wireframe && !drawer.getHlr() &&
                             (drawer.getLighting() || drawer.useFlatColors());
  if (showsSurfaces) drawer.getMaterial(look.material, look.gStyle, &color, nullptr);
  if (!gfx::isColor(color)) return 0;
  return showsSurfaces && drawer.getLighting() ? ColorUtil::interpolateColors(color, 0, 0.2) : color;
}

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
  GColorRenderNode const formerColor = context.getColorNode();
  GZBufferAttrRenderNode const formerZBufferAttr = context.getZBufferAttrNode();
  GLineWidthRenderNode const formerLineWidth = context.getLineWidthNode();
  std::optional<GLinePatternRenderNode> formerLinePattern;  // nearly all lines are solid anyway
  if (GLinePatternRenderNode const solid; !solid.equals(context.getLinePatternNode())) {
    formerLinePattern = context.getLinePatternNode();
    context.drawLinePatternNode(solid);
  }
  if (!gfx::isColor(color)) color = findColor(drawer, *record.getGRep());
  context.drawColorNode(GColorRenderNode(drawer.getDrawingAlgorithm() == DA_GroundAndSun ? 0x00FF00 : color));
  context.drawZBufferAttrNode(GZBufferAttrRenderNode());
  switch (shape) {
  case SubstituteShape::Box:
    context.drawLineWidthNode(lineWidth(*view, 1.5));
    context.output()->drawOutline(box);
    break;
  case SubstituteShape::Line: {
    XYZ ends[2] = {center, center};
    for (int i : {0, 1}) ends[i][axis] = box[i][axis];
    context.drawLineWidthNode(lineWidth(*view, 3));
    context.output()->drawLine(ends[0].data(), ends[1].data(), GOutput::getDefParams());
    break;
  }
  case SubstituteShape::Point:
    context.drawLineWidthNode(pointSize(*view, context.getThinLines(), record.getGRep()->getObjectType()));
    context.output()->drawPoint(center.data());
    break;
  }
  if (formerLinePattern) context.drawLinePatternNode(*formerLinePattern);
  context.drawLineWidthNode(formerLineWidth);
  context.drawZBufferAttrNode(formerZBufferAttr);
  context.drawColorNode(formerColor);
}
