/*
 * Holds what the drawing operations share, and the operations of groups, filters, elements and
 * tags. Typically an operation calls enter to count its node, opens a NodeDrawer, lets picks skip
 * the node, adjusts the pen and draws the sub-nodes, which leads back into the operations through
 * directTraverse. The NodeDrawer is the current drawer until its block ends, so helpers that call
 * getDrawer work with the node's own settings. Lines leave through drawLines, which hands them to
 * a line-drawing algorithm.
 */
#include "GraphUtil/Traversal/GTraversalBase.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Placement/GComponentRef.h"
#include "GNodes/Placement/GLink.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GGTag.h"
#include "GNodes/Tree/GLinkFilter.h"
#include "GraphUtil/Contexts/GContextCategoryInfo.h"
#include "GraphUtil/Contexts/Overriders/GLineDrawingAlgorithm.h"
#include "GraphUtil/RenderNodes/CurveRenderNodes.h"
#include "GraphUtil/Traversal/DrawingScopes.h"

using gfx::Bracket;
using gfx::NodeDrawer;

// --- What all operations do

namespace {

// Bits, so that one node can raise several counters: Visited | Drawn is 3 and raises two. The
// operator below is needed because | on plain enums gives an int, which doesn't convert back.
enum Counts { None = 0, Visited = 1, Drawn = 2, Placed = 4, Rep = 8 };
constexpr Counts operator|(Counts a, Counts b) { return Counts(int(a) | int(b)); }
enum Layers { Always, Lines, Faces, Lights, NoLights };

struct Operation {
  GNodeType type;
  Counts counts;
  Layers layers;
};
// Built at compile time and indexed by node type. A type without a line in the table keeps zeros,
// which mean None and Always: it isn't counted, and enter answers true.
constexpr auto operations = [] {
  std::array<Operation, gfx::numGNodeTypes> all{};
#define DRAWING_OPERATION(way, Class, counts, layers, exported) \
  all[int(GNodeType::Class)] = {GNodeType::Class, counts, layers};
#include "GraphUtil/Traversal/DrawingOperations.def"
  return all;
}();

}

// Counting comes before the question about layers, so a node that they hide is counted all the
// same. Operations such as drawGGroup ignore the answer and go on to their sub-nodes.
bool GTraversalBase::enter(GNodeType type) const {
  Operation const& operation = operations[int(type)];
  if (operation.counts & Visited) count(VisitedGNodes);
  if (operation.counts & Drawn) count(DrawnGNodes);
  if (operation.counts & Placed) count(Trfs);
  if (operation.counts & Rep) count(GReps);
  Drawer const& drawer = getDrawer();
  switch (operation.layers) {
  case Lines: return drawer.draw_Lines();
  case Faces: return drawer.draw_Faces();
  case Lights: return drawer.draw_Lights();
  case NoLights: return !drawer.draw_Lights();
  default: return true;
  }
}

bool GTraversalBase::skipSubNode(GNode const& node) const { return getDrawer().skipSubNode(node); }
bool GTraversalBase::skipGNode(GNode const& node) const { return getDrawer().skipGNode(node); }

void GTraversalBase::drawSubnodes(GNode const& node) {
  Drawer& drawer = getDrawer();
  if (!drawer.needCategories()) return drawSubnodesImpl(node);
  // This reference keeps the parent's record alive during the walk, so that it can be put back
  // afterwards.
  RefPtr<GContextCategoryInfo> const parent(drawer.getParentCategoryInfo());
  drawer.preserveParentCategoryInfo();
  drawSubnodesImpl(node);
  drawer.restoreParentCategoryInfo(parent.get());
}

void GTraversalBase::drawSubnodesImpl(GNode const& node) {
  Drawer& drawer = getDrawer();
  int const count = node.numSubNodes();
  for (int i = 0; i < count; ++i) {
    GNode const* const sub = node.getSubNode(i);
    if (!sub || skipSubNode(*sub)) continue;
    if (!sub->isControl()) {
      directTraverse(*sub);
    } else if (!drawer.getSuppressControls()) {
      // drawn like any other graphics
      VisibleType const plain = drawer.getShowSecretNodes() ? VisType_ControlSecret : VisType_ControlPlain;
      // The flag holds for this control and what is under it, then returns to its former value for
      // the next sub-node.
      bool const before = drawer.getIgnoreControls();
      if (sub->getVisibleType() == plain) drawer.setIgnoreControls(true);
      directTraverse(*sub);
      drawer.setIgnoreControls(before);
    }
  }
}

void GTraversalBase::adjustGStyle(ElementId gStyle) {
  getDrawer().setLineworkGStyleIdOverride(gStyle);
  getDrawer().adjustPen();
}

// --- Ways out

void GTraversalBase::drawLines(GGeomRenderNode const& node) {
  Drawer& drawer = getDrawer();
  if (drawer.draw_Lights()) return;
  // An algorithm set on the drawer takes precedence; without one, a regular one is made for this
  // single call.
  if (GLineDrawingAlgorithm* algorithm = drawer.getGLineDrawingAlgorithm()) algorithm->drawLines(node, &drawer);
  else GLineDrawingAlgorithmRegular().drawLines(node, &drawer);
}
void GTraversalBase::drawFillingLines(GGeomRenderNode const& node) {
  if (!getDrawer().draw_Lights()) GLineDrawingAlgorithmRegularFilling().drawLines(node, &getDrawer());
}
void GTraversalBase::drawMeshes(GGeomRenderNode const& node) {
  if (!getDrawer().draw_Lights()) getDrawer().drawGeomNode(node);
}

void GTraversalBase::drawLineNode(GNode const& node, GGeomRenderNode const& command) {
  // Opened first because the tests are asked of the node's own drawer. drawLines finds the same
  // one through getDrawer.
  NodeDrawer drawer(*this, &node);
  if (drawer.skipGNodeByPick() || drawer.dontDrawLines()) return;
  drawer.adjustPen();
  drawLines(command);
}

// --- Marks

bool GTraversalBase::hasMarks(GNode const& node) const { return getDrawer().getKeepPicksInfo() && node.hasValidTag(); }

void GTraversalBase::drawEndPoint(double const* point, int tag) {
  GPoint mark(point);
  mark.setTag(tag);
  if (getDrawer().draw_Lines()) drawLineNode(mark, GEndPointRenderNode(point));
}
void GTraversalBase::drawRawLine(double const (*ends)[3], int tag) {
  if (getDrawer().draw_Lines()) drawLineNode(GLine(ends, tag), GRawLineRenderNode(ends[0], ends[1]));
}

void GTraversalBase::drawEndPoints(GCurve const& curve) {
  for (int end : {0, 1}) {
    // The number of the end serves three times: as tag in the pick path, as point tag of the curve
    // and as tag of the mark. If the pick goes on with 1, the curve's point 1 is drawn as mark 1.
    if (!getDrawer().isTagNextInPickPath(end)) continue;
    double point[3];
    curve.evaluate(true, curve.getSpecPointParam(CurvePointTag(end)), point, nullptr, nullptr, nullptr);
    drawEndPoint(point, end);
  }
}
void GTraversalBase::drawEndPoints(GEdge const& edge) {
  for (int end : {0, 1}) {
    double point[3];
    // The order matters: point is used only after evalXyz has succeeded, and an end that can't be
    // evaluated gets no mark.
    if (getDrawer().isEdgePicked(edge, end) && edge.evalXyz(end, point) == ErrNone) drawEndPoint(point, end);
  }
}

// --- Groups

void GTraversalBase::drawGGroup(GGroup const& group) {
  enter(GNodeType::GGroup);
  NodeDrawer drawer(*this, &group);
  if (drawer.skipGNodeByPick()) return;
  // Comes after the pick test, so a skipped group sends neither command. Being declared after the
  // drawer, it closes first, and the end command still goes through the group's drawer.
  Bracket<GGroupEndRenderNode> const bracket(drawer, GGroupRenderNode(&group));
  drawer.adjustPen();
  drawSubnodes(group);
}

void GTraversalBase::drawGLink(GLink const& link) {
  enter(GNodeType::GLink);
  NodeDrawer drawer(*this, &link);
  if (drawer.skipGNodeByPick()) return;
  Bracket<GLinkEndRenderNode> const bracket(drawer, GLinkRenderNode(&link));
  drawer.adjustPen();
  drawSubnodes(link);
}

void GTraversalBase::drawGLinkFilter(GLinkFilter const& filter) {
  enter(GNodeType::GLinkFilter);
  NodeDrawer const drawer(*this, &filter);  // picks go through filters
  // Only the first sub-node is followed; an empty filter or a null entry draws nothing.
  GNode const* const node = filter.numSubNodes() > 0 ? filter.getSubNode(0) : nullptr;
  if (node) directTraverse(*node);
}

void GTraversalBase::drawGFilter(GFilter const& filter) {
  enter(GNodeType::GFilter);
  NodeDrawer const drawer(*this, &filter);
  // without it, nothing is known against any group
  GFilterTestData const* const view = getDrawer().getGFilterTestData();
  if (!view || filter.isGoodView(*view)) drawSubnodes(filter);
}

void GTraversalBase::drawGRep(GRep const& rep) {
  enter(GNodeType::GRep);
  ObjectType const wanted = getDrawer().getObjectType();
  // Compared with the type of the surrounding drawer. The rep's own drawer then takes on the rep's
  // type, so even if ObjType_Any let this one in, a rep directly inside it must match that type.
  if (wanted != ObjType_Any && wanted != rep.getObjectType()) return;
  NodeDrawer drawer(*this, &rep);
  if (drawer.skipGNodeByPick()) return;
  drawer.setObjectType(rep.getObjectType());
  drawer.adjustPen();
  drawSubnodes(rep);
}

void GTraversalBase::drawGElement(GElement const& element) {
  enter(GNodeType::GElement);
  if (!getDrawer().shouldDrawElement(&element)) return;
  NodeDrawer drawer(*this, &element);
  // Narrows what drawGRep lets through below. An element with all layers keeps the type asked for
  // outside.
  if (!element.getAllLayers()) drawer.setObjectType(element.getObjectType());
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  drawSubnodes(element);
}

// Components belong to other elements, which draw them. They only light up together with this one.
void GTraversalBase::drawGComponentRef(GComponentRef const& component) {
  enter(GNodeType::GComponentRef);
  if (!getDrawer().getPrehiliting()) return;
  NodeDrawer drawer(*this, &component);
  drawer.setShowSecretNodes(false);
  if (drawer.skipGNodeByPick()) return;
  GRep const* const rep = component.getComponentGRep(drawer.getDBView());
  if (!rep) return;
  drawer.adjustPen();
  directTraverse(*rep);
}

// --- Tags on elements

void GTraversalBase::drawGGTag(GGTag const& tag) {
  if (!enter(GNodeType::GGTag)) return;
  if (getGView()->isPerspective() && !enableEditingInPerspective()) return;
  NodeDrawer drawer(*this, &tag);
  bool const isInsideAnother = drawer.setDrawModelElementInAnnotationPass(drawer.draw_ModelAnnotation());
  if (drawer.skipGNodeByPick()) return;
  // These two cases stand before the test of the pass, so they draw in whichever pass it is.
  if (drawer.getHiliteCode() == HiliteCode_Prehilite || drawer.getIsInDetailGRep()) return drawTagBody(tag);
  if (!drawer.draw_ModelAnnotation()) return;
  if (isInsideAnother || !drawer.shouldCheckVisibility() || !tag.shouldCheckVisibility()) return drawTagBody(tag);

  SiftLayer const passes = drawer.getSiftLayer();
  // The first match wins: passes with both default and variant annotation give SL_Detail2 |
  // SL_ModelDefault.
  SiftLayer const layer = SL_Detail2 | (passes & SL_DefaultAnnotation    ? SL_ModelDefault
                                        : passes & SL_VariantAnnotation  ? SL_OpaqueVariant
                                        : passes & SL_UnderlayAnnotation ? SL_Underlay
                                                                         : SL_None);
  Bracket<GVisiEndRenderNode> const bracket(drawer, GVisiRenderNode(&tag, tag.getModelTestPoint(), layer));
  drawTagBody(tag);
}

// In front of everything
void GTraversalBase::drawTagBody(GGTag const& tag) {
  if (getDrawer().getAPIType() != API_ZBuffer) return drawGGTagImpl(tag);
  GZBufferAttrRenderNode& state = *getDrawer().zBufferAttrNode();
  // Saved rather than taken to be on: a tag inside another finds both off, and must leave them off
  // for the rest of the outer one.
  bool const test = state.getEnableDepthTest(), mask = state.getEnableDepthMask();
  state.setEnableDepthTest(false);
  state.setEnableDepthMask(false);
  drawGGTagImpl(tag);
  state.setEnableDepthTest(test);
  state.setEnableDepthMask(mask);
}

void GTraversalBase::drawGGTagImpl(GGTag const& tag) {
  Drawer& drawer = getDrawer();
  // In a detail rep neither tag command is sent, but the sub-nodes are drawn as usual.
  Bracket<GTagEndRenderNode> const bracket(drawer, GTagRenderNode(&tag, drawer.getSiftLayer()),
                                           !drawer.getIsInDetailGRep());
  drawer.adjustPen();
  drawSubnodes(tag);
}
