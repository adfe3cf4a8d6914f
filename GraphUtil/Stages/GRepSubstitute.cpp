#include "GraphUtil/Stages/GRepSubstitute.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Styles/GStyle.h"
#include "GraphUtil/Traversal/GVisitor.h"
#include "platform/geometry/Outline.h"

namespace {

// The style and material of the first thing in an element: from afar it looks like that.
struct Look {
  ElementId gStyle, material;
  bool isFound = false;
};
class LookFinder : public GVisitorOf<LookFinder> {
public:
  explicit LookFinder(Look& look) : m_look(look) {}
  LookFinder(LookFinder const& parent, GNode const& node) : GVisitorOf(parent, node), m_look(parent.m_look) {}
  static GVisitorActionMap const _m_actionMap;
private:
  bool isExcluded(GNode const&) const override { return m_look.isFound; }
  void visitNode(GNode const& node) {
    if (node.getGStyleId().isValid()) m_look.gStyle = node.getGStyleId();
    traverseSubnodes();
    m_look.isFound = true;
  }
  void visitFace(GFace const& face) {
    m_look.material = face.getRenderStyleId();
    visitNode(face);
  }
  void visitMesh(GPolyMesh const& mesh) {
    m_look.material = mesh.getMaterialID();
    visitNode(mesh);
  }
  Look& m_look;
};
constinit GVisitorActionMap const LookFinder::_m_actionMap([](GVisitorActionMap& map) {
  map.add<&LookFinder::visitNode>();
  map.add<&LookFinder::visitFace>();
  map.add<&LookFinder::visitMesh>();
});

// In shaded views its surfaces are seen, in others its lines.
COLORREF findColor(Drawer const& drawer, GRep const& element) {
  Look look;
  LookFinder(look).traverse(element);
  GStyle const* style = drawer.getOverrideGStyle();
  if (!style) style = drawer.getGStyleFromGStyleId(look.gStyle);
  COLORREF color = style->getPenColor();
  if (drawer.useGStyleOverrider())
    drawer.getGStyleOverrider().getPenColor(&element, drawer.findGStyleInfo(look.gStyle), &color);
  if (drawer.getDisplayStyle() != DisplayStyle::Wireframe && (drawer.getLighting() || drawer.useFlatColors()))
    drawer.getMaterial(look.material, look.gStyle, &color, nullptr);
  return gfx::isColor(color) ? color : 0;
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
  GColorRenderNode const formerColor(context.getColorNode());
  GZBufferAttrRenderNode const formerZBufferAttr(context.getZBufferAttrNode());
  GLineWidthRenderNode const formerLineWidth(context.getLineWidthNode());
  GLinePatternRenderNode const formerLinePattern(context.getLinePatternNode());
  bool const isDashed = !formerLinePattern.equals(GLinePatternRenderNode());
  if (!gfx::isColor(color)) color = findColor(drawer, *record.getGRep());
  context.drawRenderNode(GColorRenderNode(drawer.getDrawingAlgorithm() == DA_GroundAndSun ? 0x00FF00 : color));
  context.drawRenderNode(GZBufferAttrRenderNode());
  if (isDashed) context.drawRenderNode(GLinePatternRenderNode());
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
  if (isDashed) context.drawRenderNode(formerLinePattern);
  context.drawRenderNode(formerLineWidth);
  context.drawRenderNode(formerZBufferAttr);
  context.drawRenderNode(formerColor);
}
