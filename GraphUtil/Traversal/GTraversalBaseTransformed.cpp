/*
 * Draws the nodes that show other content at a place of its own: symbols at instances and arrays,
 * linked models, things on the screen, and curves moved off their faces. Each method makes a
 * NodeDrawer for the node and asks it whether the pick leaves the node out. Then come the
 * placement, where there is one, a Bracket and the pen, and at last the content. These helpers are
 * locals, so they end in the reverse of the order in which they were made, and an early return
 * closes just what was opened by then.
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GKvoLink.h"
#include "GNodes/Placement/InstInfoBase.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/RenderNodes/CurveRenderNodes.h"
#include "GraphUtil/RenderNodes/GInstanceRenderNode.h"
#include "GraphUtil/Traversal/DrawingScopes.h"
#include "GraphUtil/Traversal/GTraversalBase.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/AString.h"
#include "platform/geometry/Finite.h"

using gfx::Bracket;
using gfx::LocalTrf;
using gfx::MatrixGroup;
using gfx::NodeDrawer;
using gfx::Placement;

static constexpr char sourceFile[] = "GraphUtil/GTraversalBase";

// --- Symbols

namespace {

// While it lives, picks go on in the symbol. An instance without a tag has no place of its own on the path: the mark
// stands at the node above, for which it ends here.
class [[nodiscard]] PathIntoSymbol {
public:
  // When picks aren't kept, m_before stays empty, and that tells the destructor to leave the
  // drawer's pick alone.
  explicit PathIntoSymbol(Drawer& drawer) : m_drawer(drawer) {
    if (!drawer.getKeepPicksInfo()) return;
    m_before = drawer.getCurrentPick();
    if (m_before.empty()) dbgWarn(8, sourceFile, "Pick is empty when we need it");
    else drawer.getCurrentPick().setInstance();
  }
  ~PathIntoSymbol() {
    // Puts back the whole pick and not just the instance mark, so whatever was added to it inside
    // the symbol goes too. In a destructor this also happens on the early returns.
    if (!m_before.empty()) m_drawer.getCurrentPick() = std::move(m_before);
  }
  PathIntoSymbol(PathIntoSymbol const&) = delete;
private:
  Drawer& m_drawer;
  Pick m_before;
};

}

void GTraversalBase::drawGInstance(GInstance const& instance) {
  enter(GNodeType::GInstance);
  if (getDrawer().getSkipInstances()) return;
  NodeDrawer drawer(*this, &instance);
  if (drawer.skipGNodeByPick()) return;
  // Comes after the pick test, which so sees the path still without the instance mark.
  PathIntoSymbol const path(drawer);

  GRep const* const symbol = GContextUtil::getSymbolGRep(drawer.getDBView(), instance);
  if (!symbol) return;
  // A symbol is left out only if it has neither a part nor a nested instance that is non-symbolic.
  // One of either is enough for the whole symbol to be walked.
  if (drawer.getSkipSymbolicInstances() && !symbol->hasNonSymbolicPart() && !symbol->hasNonSymbolicInstance()) return;
  // Has to be set before directTraverse, since that is what reaches the controls inside the
  // symbol.
  if (instance.getForbiddenTarget().contains(GTargetType::CONTROL)) drawer.setSuppressControls(true);

  Placement const placement(drawer, instance.getTrf(),
                            symbol->getObjectType() == ObjType_Drafting || instance.getHasScale());
  // Only reports: the symbol is still walked with this placement. The instance info may be null,
  // and then the message carries an empty name.
  if (!placement.isValid) {
    InstInfoBase const* const info = instance.getInstanceInfo();
    dbgWarn(8, sourceFile,
            "Transformation of instance (Symbol ElemId : %d) is incorect. Symbol name is %s. Please reassign to the "
            "symbol owner",
            instance.getSymbolId().asInteger(), info ? info->getSymbolName().toUtf8().c_str() : "");
  }
  MatrixGroup const matrix(drawer, placement);
  // Made after the matrix group and so ended before it, which keeps the bracket wholly within the
  // group.
  Bracket<GInstanceEndRenderNode> const bracket(drawer,
                                                GInstanceRenderNode(&instance, symbol, drawer.getIsInDetailGRep()));
  drawer.adjustPen();
  LocalTrf const local(drawer, placement);
  directTraverse(*symbol);
}

// Looks at four vectors, the translation and the three columns. The first that fails settles the
// answer, because && then leaves out the remaining tests.
static bool isFinite(Trf const& trf) {
  bool all = gfx::isFinite(trf.getTranslation().data());
  for (int axis = 0; axis < 3; ++axis) all = all && gfx::isFinite(trf.getColumn(axis).data());
  return all;
}

void GTraversalBase::drawGArray(GArray const& array) {
  enter(GNodeType::GArray);
  // Tested before there is a drawer, so that nothing is drawn of an array with such a step, not
  // even its first place.
  if (!isFinite(array.getStepTrf())) return dbgWarn(8, sourceFile, "The step of an array leads nowhere.");
  NodeDrawer drawer(*this, &array);
  if (drawer.skipGNodeByPick()) return;
  // An edge that a face covers here can be seen at the other places.
  if (!array.getStepTrf().isTranslation()) drawer.setDrawFarEdgesOnFaceParallelToViewDir(true);
  PathIntoSymbol const path(drawer);

  GRep const* const symbol = array.getSymbolGRep(drawer.getDBView());
  if (!symbol) return;
  Placement const placement(drawer, array.getTrf(), symbol->getObjectType() == ObjType_Drafting || array.getHasScale());
  if (!placement.isValid)
    dbgWarn(8, sourceFile, "Array Transformation is incorect. Please reassign to the owner of array functionality");
  MatrixGroup const matrix(drawer, placement);
  Bracket<GArrayEndRenderNode> const bracket(drawer, GArrayRenderNode(&array));
  drawer.adjustPen();
  LocalTrf const local(drawer, placement);
  // Walks the symbol once, however many places the array has. The repetition isn't done here: the
  // array itself goes out with the GArrayRenderNode that opened the bracket.
  directTraverse(*symbol);
}

// The application draws the linked model itself, with a view of its own.
void GTraversalBase::drawGKvoLink(GKvoLink const& link) {
  enter(GNodeType::GKvoLink);
  NodeDrawer drawer(*this, &link);
  // else the pass would leave out a node without sub-nodes
  drawer.setDrawModelElementInAnnotationPass(drawer.draw_ModelAnnotation());
  if (drawer.skipGNodeByPick()) return;
  // The flag was for the pick test alone; the linked model is drawn with it off.
  drawer.setDrawModelElementInAnnotationPass(false);

  InstInfoBase const* const info = link.getInstanceInfo();
  // Tested before any scope is opened, because without the info there is nothing that could draw
  // the source.
  if (!info) return dbgWarn(8, sourceFile, "Invalid instance info for kvo-link.");
  Placement const placement(drawer, link.getTrf());
  if (!placement.isValid) dbgWarn(8, sourceFile, " kvo-link's local transformation is not correct!");
  MatrixGroup const matrix(drawer, placement);
  Bracket<GKvoLinkEndRenderNode> const bracket(drawer, GKvoLinkRenderNode(&link));
  drawer.adjustPen();
  // There is no LocalTrf and no directTraverse here, as this visitor doesn't walk the linked
  // model. The source draws into the drawer, between the two ends of the bracket.
  info->drawSource(drawer);
}

// --- Things on the screen or sheet

void GTraversalBase::drawGScreenPlacer(GScreenPlacer const& placer) {
  enter(GNodeType::GScreenPlacer);
  NodeDrawer drawer(*this, &placer);
  Trf trf;
  // The order of the tests matters: the transformation is computed only for a node that the pick
  // keeps and that has content. If computeTrf fails, trf isn't used.
  if (drawer.skipGNodeByPick() || !placer.getGNode() || !placer.computeTrf(*drawer.getGView(), trf)) return;

  Placement const placement(drawer, trf, true);
  if (!placement.isValid && !drawer.getDirectTraverse())
    dbgWarn(8, sourceFile, "ScreenPlacer's local transformation is not correct!");
  Bracket<GScreenPlacerEndRenderNode> const bracket(drawer, GScreenPlacerRenderNode(&placer));
  drawer.adjustPen();
  // No MatrixGroup is opened for a placer, unlike for an instance; the placement reaches the
  // content through this scope, together with the placer's scale control.
  LocalTrf const local(drawer, placement, placer.getScaleControl());
  directTraverse(*placer.getGNode());
}

void GTraversalBase::drawGViewportLabel(GViewportLabel const& label) {
  if (!enter(GNodeType::GViewportLabel) || !label.showLabel()) return;
  NodeDrawer drawer(*this, &label);
  if (drawer.skipGNodeByPick()) return;

  Trf trf;
  label.computeTrf(&trf);
  Placement const placement(drawer, trf);
  if (!placement.isValid && !drawer.getDirectTraverse())
    dbgWarn(8, sourceFile, "ViewportLabel's local transformation is not correct!");
  Bracket<GViewportLabelEndRenderNode> const bracket(drawer, GViewportLabelRenderNode(&label));
  drawer.adjustPen();
  LocalTrf const local(drawer, placement);
  drawSubnodes(label);
  if (!label.showExtensionLine()) return;

  // The label's bracket and LocalTrf are still open here, so the extension line is drawn within
  // them. The line is a local node that must outlive lineDrawer, hence it is declared first.
  GLine line;
  label.getExtensionLine(&line);
  double ends[2][3];
  line.getEnds(ends);
  // With a drawer of its own the line gets its own pen instead of that of the label.
  NodeDrawer lineDrawer(*this, &line);
  lineDrawer.adjustPen();
  drawLines(GRawLineRenderNode(ends[0], ends[1]));
}

void GTraversalBase::drawGViewportBox(GViewportBox const& box) {
  if (!enter(GNodeType::GViewportBox) || !box.showOutline()) return;
  NodeDrawer drawer(*this, &box);
  // Here the pick alone doesn't end the method: with getRbDraw on, a box that the pick would leave
  // out is drawn all the same.
  if (drawer.skipGNodeByPick() && !drawer.getRbDraw()) return;
  // The bracket draws the frame: with the pen of the box, not with that of whatever came before.
  drawer.adjustPen();
  drawer.drawRenderNode(*drawer.colorNode());
  Bracket<GViewportBoxEndRenderNode> const bracket(drawer, GViewportBoxRenderNode(&box));
  drawSubnodes(box);
}

// --- Curves that are moved off their faces

void GTraversalBase::drawGCurveDisplayOffset(GCurveDisplayOffset const& node) {
  enter(GNodeType::GCurveDisplayOffset);
  NodeDrawer drawer(*this, &node);
  if (drawer.skipGNodeByPick() || !node.getGCurve()) return;
  Bracket<GCurveDisplayOffsetEndRenderNode> const bracket(drawer, GCurveDisplayOffsetRenderNode(&node));
  drawer.adjustPen();
  // The curve is walked as it stands. The offset isn't applied here but goes with the node given
  // to the bracket.
  directTraverse(*node.getGCurve());
}
