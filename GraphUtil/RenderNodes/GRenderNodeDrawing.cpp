/*
 * Carries out drawing commands on an output. Both tables at the end lead to drawInContext, where
 * the class of the command selects a form of begin, end or draw. A begin puts its command on the
 * context's stack of groups, and the matching end works with that stacked command rather than with
 * the one that closes it. What a begin changes in the view or the context holds for the commands
 * in between and is taken back by the end, so the two must come in pairs.
 */
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GNodes/Controls/GViewportLabel.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Placement/GArray.h"
#include "GNodes/Placement/GLink.h"
#include "GNodes/Placement/ViewportInfoBase.h"
#include "GNodes/Text/GSystem.h"
#include "GNodes/Tree/GRep.h"
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GContextAuxInfoProvider.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextViewportPassInfo.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageSymbol.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "GraphUtil/RenderNodes/GInstanceTrfBuffer.h"
#include "GraphUtil/RenderNodes/RenderNodeDrawing.h"
#include "GraphUtil/RenderNodes/RenderNodePrimitives.h"
#include "GraphUtil/Text/Font.h"
#include "GraphUtil/Text/TextPlacement.h"
#include "GraphUtil/Traversal/LinearInterpolationOfNormals.h"
#include "GraphUtil/Traversal/WalkLevel.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"

// How commands of each kind are drawn. Whether they are drawn at all, or skipped or recorded instead, is decided in one
// place, at the end.

namespace {

// The view's local coordinates

// Before the first viewport there is none. Commands that need one are left out then.
bool hasView(GRenderOutput* output) {
  // The answer counts even after the report: callers leave their work undone when it is false.
  if (!output->getGView()) dbgCrash("GraphUtil/GRenderNode", "A drawing command needs a view.");
  return output->getGView();
}

// Has to follow a push, pop or append of a local transform, so that the output learns of it.
void tellTransformChanged(GRenderOutput* output) { output->drawMatrixNode(GMatrixRenderNode()); }

constexpr ScaleControl sameScaleControl = ScaleControl_Model;  // any but the adaptive one leaves the view's as it is

// Needs a leaveLocalTrf with the same mirror value later, because the view is given it again when
// the transform is popped.
void enterLocalTrf(GRenderOutput* output, Trf const& trf, double scale, bool mirror,
                   ScaleControl control = sameScaleControl) {
  output->getGView()->pushLocalTrf(trf, scale, mirror, control);
  tellTransformChanged(output);
}
void leaveLocalTrf(GRenderOutput* output, bool mirror) {
  output->getGView()->popLocalTrf(mirror);
  tellTransformChanged(output);
}

// While all instances of a symbol are drawn at once, the back end applies their transforms.
bool drawsAllInstances(GInstanceTrfData const* data) {
  // Per-frame data gives false even while it draws instanced geometry; transforms then go through
  // the view as usual.
  return data && !data->isPerFrame() && data->getDrawInstancedGeometry();
}
// Asked at the begin and again at the end of a matrix group. The answer must not change in
// between, or the view's pushes and pops no longer match.
bool isTrfLeftToBackEnd(GGeomContext const& context) {
  return !DebugModes::DontEmulateSilhouettesInstancing.isOn() && drawsAllInstances(context.getInstanceTrfData());
}

// The two corners of the projected box become minimum and maximum; their depth is dropped.
Outline2d findPageRect(GView const& view, Outline const& box) {
  Outline page;
  view.localToPage(box, &page);
  return {page[0].x, page[0].y, page[1].x, page[1].y};
}

// Attributes and geometry: one operation of the output each. The form for the nearest base class counts.

#define DRAWN_BY(Node, drawNode) \
  GRenderResults draw(Node const& node, GRenderOutput* output, GGeomContext&) { return output->drawNode(node); }
// The context goes unused here, but the parameter lets drawInContext call the forms of draw all
// alike.
DRAWN_BY(GColorRenderNode, drawColorNode)
DRAWN_BY(GLineWidthRenderNode, drawLineWidthNode)
DRAWN_BY(GLinePatternRenderNode, drawLinePatternNode)
DRAWN_BY(GCommAttrRenderNode, drawCommAttrNode)
DRAWN_BY(GZBufferAttrRenderNode, drawZBufferAttrNode)
DRAWN_BY(GMaterialRenderNode, drawMaterialNode)
DRAWN_BY(GMatrixRenderNode, drawMatrixNode)
DRAWN_BY(GClippingRenderNode, drawClippingNode)
DRAWN_BY(GStyleRenderNode, drawStyleNode)
DRAWN_BY(GCustomAttrRenderNode, drawCustomAttrNode)
DRAWN_BY(GTextRenderNode, drawTextNode)
DRAWN_BY(GRichTextRenderNode, drawRichTextNode)
DRAWN_BY(GImposterRenderNode, drawImposterNode)
DRAWN_BY(GDirectContext3DRenderNode, drawDirectContext3DNode)
DRAWN_BY(GCustomGeomRenderNode, drawCustomGeomNode)
#undef DRAWN_BY

template<class Node, class... Others> constexpr bool isOneOf = (std::is_same_v<Node, Others> || ...);

GRenderResults draw(GImageRenderNode const& node, GRenderOutput* output, GGeomContext&) {
  constexpr int workOfImage = 1000;
  // A fixed amount, as much as 200 curves at 5 each in countWork.
  gfx::addWork(workOfImage);
  return output->drawImageNode(node);
}

// Curves and large meshes take far longer than other commands. The points of curves are counted when they are known.
template<class Node> void countWork(Node const& node) {
  // A curve counts 5 and a mesh a quarter of its facets, so 400 facets give 100. Less than 5 isn't
  // reported: a mesh of 19 facets gives 4 and adds nothing, one of 20 gives 5 and is counted.
  constexpr int workOfCurve = 5, facetsAtOnce = 4;
  int work = 0;
  if constexpr (isOneOf<Node, GCurveRenderNode, GArcRenderNode, GPolyCurveRenderNode>) work = workOfCurve;
  if constexpr (isOneOf<Node, GPolymeshRenderNode, GPolymeshSilhouettesRenderNode, GPolymeshBoundaryRenderNode,
                        GPolymeshInternalEdgesRenderNode>)
    work = node.getPolyMesh().getFacetedTopology().numFacets() / facetsAtOnce;
  if (work >= workOfCurve) gfx::addWork(work);
}

// Serves geometry commands without a form of their own. For exactly the same class a plain
// function goes before this template, but for a class derived from that one the template fits
// better, so such a class needs its own form if it is to be drawn differently.
template<std::derived_from<GGeomRenderNode> Node>
GRenderResults draw(Node const& node, GRenderOutput* output, GGeomContext& context) {
  static_assert(
      requires { gfx::getPrimitives(node, output); }, "outputs ask this command for its primitives");
  countWork(node);
  if constexpr (isOneOf<Node, GPolymeshSilhouettesRenderNode, GPolymeshBoundaryRenderNode,
                        GPolymeshInternalEdgesRenderNode, GFaceSilhouettesRenderNode>) {
    if (DebugModes::GfxDontDrawSilhouettes.isOn()) return GRR_GoOn;
  }
  // The face group around these commands has set both flags. A face that is too small loses its
  // interior, silhouettes and edges; one that is turned away loses just the interior.
  if constexpr (isOneOf<Node, GFaceRenderNode, GFaceSilhouettesRenderNode, GFaceEdgeRenderNode>) {
    if (context.getTooSmall()) return GRR_GoOn;
  }
  if constexpr (isOneOf<Node, GFaceRenderNode>) {
    if (context.getBackOriented()) return GRR_GoOn;
  }
  return output->drawGeomNode(node);
}

// What a system text shows now
AString fillIn(GSystem const& text, GRenderOutput const& output) {
  if (text.getParameterType() == SystemParameter_DateAndTime)
    return GSystem::useConstantDateTimeStamp() ? GSystem::getConstantDateTimeStamp() : GSystem::getCurrentTime();
  // Every parameter other than date and time ends here. The document name comes from the canvas of
  // the current viewport pass; without a pass or a canvas the current file path takes its place.
  GContextViewportPassInfo const* const pass = output.getViewportPassInfo();
  GContextCanvasInfo const* const canvas = pass ? pass->getCanvasInfo() : nullptr;
  return canvas ? canvas->getDocName() : GSystem::getCurrentFilePath();
}
GRenderResults draw(GSystemRenderNode const& node, GRenderOutput* output, GGeomContext&) {
  GSystem const& system = node.getSystem();
  double const viewScale = output->getGView()->globalToViewFrameScale();
  AString name;
  // Used when the command brings no font. Its height follows the view: a model height of 0.5 at a
  // view scale of 48 gives 24.
  Font const ownFont(node.getFontName(&name), system.getModelLineHeightMinusAscender() * viewScale, gfx::noColor);
  XYZ base, up, point;
  system.getOrient(base.data(), up.data());
  system.getAttachmentPoint(point.data());
  // An ordinary text is built anew at each drawing, since the string may have changed since the
  // last one. Place, style and alignment are taken from the system text.
  Owner<GText> text(new GText(fillIn(system, *output), nullptr, system.getFontId(), viewScale, system.getFlags(),
                              base.data(), up.data(), system.getLineWidth(), system.getBold(), system.getItalic(),
                              system.getUnderline(), system.getBackGround(), 1,
                              node.getFont() ? node.getFont() : &ownFont));
  text->setCoord(point.data());
  text->setTextAlign(system.getTextAlign());
  text->setTextJustify(system.getTextJustify());
  text->setGStyleId(system.getGStyleId());
  // From here on the holder has the text, and the RefPtr keeps the holder until the output has
  // returned.
  RefPtr<GTextHolder> const holder = new GTextHolderOwner(text.release());
  return output->drawTextNode(GTextRenderNode(holder.get(), node.getFont()));
}
GRenderResults draw(GFlipControlRenderNode const& node, GRenderOutput* output, GGeomContext&) {
  gfx::drawFlipControl(node.getFlipControl(), output);
  return GRR_GoOn;
}
GRenderResults draw(GBiFlipControlRenderNode const& node, GRenderOutput* output, GGeomContext&) {
  gfx::drawBiFlipControl(node.getBiFlipControl(), output);
  return GRR_GoOn;
}

// Lets the surface shine through pale lines. Light makes it darker than its material, with whose colour theirs could be
// mixed.
GRenderResults drawTransparent(GFaceFillingRenderNode const& node, double weight, GRenderOutput* output) {
  // The line colours are those of the filling group on top of this command, not its own, so the
  // command has to be drawn inside such a group.
  GFillingGroupRenderNode const& group = output->getGeomContext()->getGroups().getGFillingGroupRenderNode();
  // Copies, because the calls below replace what the output holds now. Both are put back after
  // drawing, or later commands would be blended too.
  GColorRenderNode const colorBefore = output->getColorNode();
  GZBufferAttrRenderNode const stateBefore = output->getZBufferAttrNode();
  GZBufferAttrRenderNode state = stateBefore;
  state.blendByOpacity(true);
  output->drawZBufferAttrNode(state);
  // The lower the weight, the more of the surface is seen: a weight of 0.3 makes this value 0.7.
  output->drawColorNode(
      GColorRenderNode(node.getIsBackground() ? group.getBgLnColor() : group.getLnColor(), 1 - weight));
  GRenderResults const result = output->drawGeomNode(node);
  output->drawColorNode(colorBefore);
  output->drawZBufferAttrNode(stateBefore);
  return result;
}

// The lines of a filling may have a colour of their own. Where many lie close together, they are pale.
GRenderResults draw(GFaceFillingRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  if (!node.prepareDraw(output)) return GRR_GoOn;
  // Pale lines are drawn for this interface alone. A weight of 1 or more means full strength and
  // goes on to the ordinary way below.
  if (context.getContext()->getAPIType() == API_ZBuffer) {
    double const weight = node.getFilling().getLineColorWeight(output->getGView(), context.getRealPageLineWidth());
    if (weight < 1) return drawTransparent(node, weight, output);
  }
  COLORREF lineColor = gfx::noColor;
  node.getLnColor(output, &lineColor);
  // Without a line colour of its own the filling takes the output's current one, and nothing has
  // to be restored.
  if (lineColor == gfx::noColor) return output->drawGeomNode(node);
  GColorRenderNode const before = output->getColorNode();
  output->drawColorNode(GColorRenderNode(lineColor));
  GRenderResults const result = output->drawGeomNode(node);
  output->drawColorNode(before);
  return result;
}

// Matrix groups

GRenderResults draw(GMatrixGroupRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  // Pushed even when the back end applies the transform, because the end pops it in both cases.
  context.pushMirrorAndInstanceNum(node.getMirror(), output->getNumEnt());
  if (!isTrfLeftToBackEnd(context)) enterLocalTrf(output, node.getTrf(), node.getScale(), node.getMirror());
  return GRR_GoOn;
}
// Unlike the brackets below, a matrix group isn't kept on the stack of groups, so the end command
// itself has to know whether the group mirrors.
GRenderResults draw(GMatrixGroupEndRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  context.popMirrorAndInstanceNum();
  if (!isTrfLeftToBackEnd(context)) leaveLocalTrf(output, node.getMirror());
  return GRR_GoOn;
}

// Brackets. The command that begins one stays on the context's stack of groups until the end, and is handed to the
// output once more then. Whoever wants the contents left out adds an end to pass over.

void begin(GGroupRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  // The output finds the group on the stack already when it is told of the begin.
  context.getGroups().append(node);
  output->drawGroupNodeBegin(node);
}
// The group stays on the stack during this call; drawInContext takes it off afterwards.
void end(GGroupRenderNode const& node, GRenderOutput* output, GGeomContext&) { output->drawGroupNodeEnd(node); }

#define CONTEXT_BRACKET(Node, drawNodeBegin, drawNodeEnd)                      \
  void begin(Node const& node, GRenderOutput* output, GGeomContext& context) { \
    context.getGroups().append(node);                                          \
    output->drawNodeBegin(node);                                               \
  }                                                                            \
  void end(Node const& node, GRenderOutput* output, GGeomContext&) { output->drawNodeEnd(node); }
CONTEXT_BRACKET(GElementRenderNode, drawElementNodeBegin, drawElementNodeEnd)
CONTEXT_BRACKET(GViewportPassRenderNode, drawViewportPassNodeBegin, drawViewportPassNodeEnd)
CONTEXT_BRACKET(GCanvasRenderNode, drawCanvasNodeBegin, drawCanvasNodeEnd)
#undef CONTEXT_BRACKET
void begin(GViewportRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  // Entities are counted anew in each viewport, starting before the output begins it.
  output->setNumEnt(0);
  context.getGroups().append(node);
  output->drawViewportNodeBegin(node);
}
void end(GViewportRenderNode const& node, GRenderOutput* output, GGeomContext&) { output->drawViewportNodeEnd(node); }

void begin(GVisiRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  begin(static_cast<GGroupRenderNode const&>(node), output, context);
  // The group is begun even if its contents are left out, so that its end finds it on the stack.
  if (output->drawVisiNode(node) != GRR_GoOn) context.pushNumEnds();
}
void begin(GTextVisiRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  begin(static_cast<GGroupRenderNode const&>(node), output, context);
  XYZ base, up;
  node.getText().getOrient(base.data(), up.data());
  // A text that isn't parallel to the view is left out without asking the output about its
  // visibility.
  bool const isSeen =
      isTextPlaneParallelToView(output->getGView(), base.data(), up.data()) && output->drawVisiNode(node) == GRR_GoOn;
  if (!isSeen) context.pushNumEnds();
}

// Dropping the sorted mark, and emptying the map when forward division starts, keeps results of an
// earlier division out of the new one.
void setEdgeDivision(GGeomContext& context, bool forward, bool back) {
  context.setForwEdgeDivision(forward);
  context.setBackEdgeDivision(back);
  context.setAlreadySorted(false);
  if (forward) context.clearMap();
}
void begin(GBRepRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  context.getGroups().append(node);
  // Back edge division counts only together with forward division: with back alone, both are
  // switched off.
  setEdgeDivision(context, node.getForwEdgeDivision(), node.getForwEdgeDivision() && node.getBackEdgeDivision());
  context.setStoredNumEnt(output->getNumEnt());
  output->drawGroupNodeBegin(node);
}
void end(GBRepRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  bool const divided = node.getForwEdgeDivision();
  output->drawGroupNodeEnd(node);
  // Without forward division the begin has already switched both off, so there is nothing to take
  // back.
  if (!divided) return;
  context.clearMap();
  setEdgeDivision(context, false, false);
}

void begin(GCurveDisplayOffsetRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  context.getGroups().append(node);
  // Borrowed from the curve offset. Commands inside the group find it in the context until the end
  // sets it to null.
  context.setCurveNormalDataPtr(node.getCurveOffset().getCurveNormalData());
  output->drawGroupNodeBegin(node);
}
void end(GCurveDisplayOffsetRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  output->drawGroupNodeEnd(node);
  context.setCurveNormalDataPtr(nullptr);
}

// Whether any of it may be seen where the view stands now. Pens and texts reach out of its box, and shadows fall far
// away.
bool mayShow(GRep const* rep, GView const& view, GGeomContext const& context) {
  DrawingAlgorithm const algorithm = context.getContext()->getViewportInfo().getDrawingAlgorithm();
  double corners[2][3];
  // In doubt the answer is yes: a needless drawing costs time, while a wrong no would lose
  // graphics. The null test has to stand before the two calls on rep, and getBBox comes last
  // because it fills the corners used below.
  if (algorithm == DA_GroundAndSun || algorithm == DA_AllVisible || context.getInside() || !rep ||
      rep->ignoreBBoxBecauseOfScreenGraphics() || !rep->getBBox(corners))
    return true;
  Outline box{XYZ(corners[0]), XYZ(corners[1])}, page;
  // The reach of texts is added in model coordinates before the projection, that of pens on the
  // page after it.
  if (rep->showsTexts()) box.addMargin(gfx::findReachOfTexts(view, box));
  // A box without an outline on the page can't be judged and counts as seen.
  if (!view.getPageOutline(rep, box, false, &page)) return true;
  Outline2d clipRect;
  context.getPageClipRect(&clipRect);
  clipRect.addMargin(view.getPenReach());
  // Touching counts as seen. With a clip from 0 to 10 and a pen reach of 1, a box that ends at x =
  // -1 is drawn and one that ends at -1.5 isn't. A NaN makes its comparison false, so it never
  // puts a box outside.
  bool const isOutside =
      page[1].x < clipRect.xMin || page[0].x > clipRect.xMax || page[1].y < clipRect.yMin || page[0].y > clipRect.yMax;
  return !isOutside;
}

// What an array consists of is recorded, and replayed for each of its places that may be seen. The view stays at the
// last one: the matrix group around the array takes it back.
void begin(GArrayRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  begin(static_cast<GGroupRenderNode const&>(node), output, context);
  // From here on drawInContext records the commands instead of drawing them, until the end of this
  // array closes the storage.
  context.openSaveStorage(output);
}
void end(GArrayRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  // Taken before the replay, because node lies on the stack of groups, which the replay may move.
  GArray const& array = node.getArray();
  GRep const* const symbol = array.getSymbolGRep(context.getContext()->getViewportInfo().getDBView());
  Owner<GRenderNodeStorage> contents = context.closeSaveStorage(output);
  // Null contents end the loop at once, and the array shows nothing.
  for (int i = 0; contents && i < array.numInstances(); ++i) {
    gfx::WalkLevel const place(gfx::WalkLevel::Graphics);
    if (place.isTooFar()) break;
    // Steps add up, so one is appended even if the place before wasn't seen. Three places need two
    // steps: they lie at 0, 1 and 2 steps from the start.
    if (i > 0) {
      output->getGView()->appendLocalTrf(array.getStepTrf());
      tellTransformChanged(output);
    }
    if (mayShow(symbol, *output->getGView(), context)) output->drawStorage(contents.get());
  }
  context.reuseSaveStorage(std::move(contents));
  output->drawGroupNodeEnd(context.getGroups().getGArrayRenderNode());  // the replay may have moved the stack
}

void begin(GScreenPlacerRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  GScreenPlacer const& placer = node.getScreenPlacer();
  context.getGroups().append(node);
  Trf trf;
  // Without a transform the contents are left out, but the group is still entered in full, since
  // its end pops the mirror and the view's transform regardless.
  if (!placer.computeTrf(*output->getGView(), trf)) context.pushNumEnds();
  bool mirror = false;
  double scale = 1;
  // This also delivers the mirror and the scale, so it has to run before the pushes below.
  if (!trf.isConformal(&mirror, &scale))
    dbgWarn(8, "GraphUtil/GRenderNode", "GScreenPlacerRenderNode's local transformation is not correct!");
  context.pushMirrorAndInstanceNum(mirror, output->getNumEnt());
  enterLocalTrf(output, trf, scale, mirror, placer.getScaleControl());
  output->drawGroupNodeBegin(node);
}
void end(GScreenPlacerRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  output->drawGroupNodeEnd(node);
  // The mirror was found from a computed transform and isn't part of the command; the context has
  // kept it for this moment.
  leaveLocalTrf(output, context.popMirrorAndInstanceNum());
}
void begin(GViewportLabelRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  Trf trf;
  node.getViewportLabel().computeTrf(&trf);
  bool mirror = false;
  double scale = 1;
  // A label may be moved and turned but not scaled: 1.001 brings the warning. In this form of the
  // comparison a NaN is reported as well.
  if (!trf.isConformal(&mirror, &scale) || !(std::abs(scale - 1) < 1e-9)) {
    dbgWarn(8, "GraphUtil/GRenderNode", "GViewportLabelRenderNode local transformation is not correct!");
  }
  context.pushMirrorAndInstanceNum(mirror, output->getNumEnt());
  enterLocalTrf(output, trf, scale, mirror);
  begin(static_cast<GGroupRenderNode const&>(node), output, context);
}
void end(GViewportLabelRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  // The reverse of the begin: the output ends the group while the label's coordinates still apply.
  output->drawGroupNodeEnd(node);
  leaveLocalTrf(output, context.popMirrorAndInstanceNum());
}

// On printed sheets boxes are what links lead to.
void begin(GViewportBoxRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  GViewportBox const& box = node.getViewportBox();
  // The outline is computed first and then tested. An empty one gives neither destination nor
  // frame, but the group is begun all the same.
  if (Outline outline; box.computeOutline(&outline), outline.isNonEmpty()) {
    GContextAuxInfoProvider* const provider = GContext::getAuxInfoProvider();
    // The destination needs a provider and a viewport; the frame below is drawn without them too.
    if (provider && box.getViewportInfo())
      provider->destinationOut(findPageRect(*output->getGView(), outline), box.getViewportInfo()->getDestinationId());

    XYZ const &lower = outline[0], &upper = outline[1];
    // Starts and ends at the upper corner, which closes the frame with four lines. From (0, 0) to
    // (4, 3) they run (4, 3), (0, 3), (0, 0), (4, 0), (4, 3), all at the upper corner's z.
    XYZ previous = upper;
    for (XYZ const& corner :
         {XYZ(lower.x, upper.y, upper.z), XYZ(lower.x, lower.y, upper.z), XYZ(upper.x, lower.y, upper.z), upper}) {
      output->output()->drawLine(corner.data(), previous.data(), GOutput::getDefParams());
      previous = corner;
    }
  }
  begin(static_cast<GGroupRenderNode const&>(node), output, context);
}
void end(GLinkRenderNode const& node, GRenderOutput* output, GGeomContext&) {
  GLink const& link = node.getLink();
  output->drawGroupNodeEnd(node);
  GContextAuxInfoProvider* const provider = GContext::getAuxInfoProvider();
  Outline outline;
  // The view is asked for last, because hasView reports its absence: a link without provider or
  // outline needs none.
  if (!provider || !GOutliner::computeOutline(&link, nullptr, &outline) || !hasView(output)) return;
  provider->hyperlinkOut(findPageRect(*output->getGView(), outline), link.getTargetSheetId(), link.getTargetDBViewId(),
                         link.getViewportId());
}

// Faces that are too small or turned away are found once for all that belongs to them.
void begin(GFaceGroupRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  begin(static_cast<GGroupRenderNode const&>(node), output, context);
  // Size is judged only where the level of detail asks for it, and orientation only where the
  // command does. Otherwise the flags keep the false that the end of the last face group left.
  // Both checks answer whether the face may be drawn, hence the negations.
  if (context.getLod().getUseSizeRejection())
    context.setTooSmall(!GFaceRenderNode::checkFaceSize(node.getFace(), output->getGView()));
  if (node.getCheckOrientation())
    context.setBackOriented(!GFaceRenderNode::checkFaceOrientation(node.getFace(), output->getGView()));
}
void end(GFaceGroupRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  output->drawGroupNodeEnd(node);
  context.setTooSmall(false);
  context.setBackOriented(false);
}

void begin(GFillingGroupRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  context.getGroups().append(node);
  GView const& view = *output->getGView();
  double const lineWidth = context.getRealPageLineWidth();
  GFilling const* const background = node.getBackgroundFilling();
  // Judged once here for all commands of the group. A missing filling is not too dense, in front
  // as in the background.
  context.setOverScaled(node.getFilling() && node.getFilling()->isTooDense(&view, lineWidth, 0));
  context.setOverScaledBackground(background && background->isTooDense(&view, lineWidth, 0));
  context.setDoNotDrawFaceInterior(node.getDoNotDrawFaceInterior());
  context.setDrawTransparent(node.getDrawTransparent());
  // Without a background filling the colour remains noColor, as the end of the previous group left
  // it.
  if (background)
    context.setBgColorDueToBgFilling(
        background->getSolidFaceColor(&view, lineWidth, node.getBgLnColor(), node.getBgColor()));
  output->drawGroupNodeBegin(node);
}
void end(GFillingGroupRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  output->drawGroupNodeEnd(node);
  // Fixed values, not saved ones: the context holds the settings of one filling group at a time.
  context.setOverScaled(false);
  context.setOverScaledBackground(false);
  context.setDoNotDrawFaceInterior(false);
  context.setDrawTransparent(false);
  context.setBgColorDueToBgFilling(gfx::noColor);
}

// The recorded graphics of the symbol are replayed at the begin. The matrix group around the instance has its
// transform.
void begin(GInstanceRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  context.getGroups().pushGInstanceRenderNode(node);
  output->drawGroupNodeBegin(node);
  GRenderNodeStorageSymbol const* const symbol = node.getSymbolStorage();
  GInstanceTrfData* const data = context.getInstanceTrfData();
  // Returning early is harmless to the pairing: the group is already on the stack and its end
  // closes it.
  if (!symbol || (data && data->getDrawNonInstancedGeometry())) return;
  bool isInside;
  // When all instances are drawn at once, the place of this one says nothing about the others, so
  // it must not decide whether the symbol is replayed.
  if (!context.getInside() && !drawsAllInstances(data) &&
      !context.getGRepVisible(node.getGRep(), node.inDetailGRep(), nullptr, &isInside))
    return;
  if (!data) return output->drawStorage(symbol);

  // Lets record be a reference when the data has no current record.
  static GRepHolder const noRecord;
  GRepHolder const& record = data->getCurrentGRep() ? *data->getCurrentGRep() : noRecord;
  if (data->getCollectInstanceTrfs()) {
    if (!hasView(output)) return;
    data->pushCurrentSymbol(symbol);
    // The full transform is noted under the symbol. The replay that follows reaches instances
    // nested in this one, which are noted in the same way while this symbol is the current one.
    data->addInstanceTrf(symbol, &node, output->getGView()->getLocalToGlobalTrf(), record, false);
    output->drawStorage(symbol);
    data->popCurrentSymbol();
    return;
  }
  bool const instanced = data->getDrawInstancedGeometry();
  if (instanced) {
    GInstanceTrfBuffer* const buffer = data->getTrfBuffer(symbol);
    // One replay serves all instances: of 50, the first draws the symbol and marks the buffer, and
    // the other 49 return here. The mark is asked for and set with the record's choice about
    // picks.
    if (!buffer || buffer->isDrawn(record.getDrawPicks())) return;
    data->pushCurrentTrfBuffer(buffer);
  }
  data->pushInAnInstance(true);
  output->drawStorage(symbol);
  if (instanced) {
    // Marked after the replay, so the symbol doesn't count as drawn while it is still being drawn.
    if (GInstanceTrfBuffer* const buffer = data->getCurrentTrfBuffer()) buffer->setDrawn(record.getDrawPicks(), true);
    data->popCurrentTrfBuffer();
  }
  data->popInAnInstance();
}

// What becomes of a command: it is skipped, recorded or drawn.

template<GRenderNodeType> struct NodeOf;
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) \
  template<> struct NodeOf<RNT_##Name> { using Type = Class; };
#include "GraphUtil/RenderNodes/RenderNodes.def"
#undef RENDER_NODE

template<GRenderNodeType type>
GRenderResults drawInContext(GRenderNode const& node, GRenderOutput* output, GGeomContext& context) {
  // Known while compiling, so each entry of the tables contains just the branches for its own
  // kind.
  constexpr gfx::RenderNodeKind kind = gfx::renderNodeKinds[type];
  constexpr bool begins = kind.role == gfx::RenderNodeRole::Begin, ends = kind.role == gfx::RenderNodeRole::End;
  using Node = typename NodeOf<type>::Type;

  // Nested brackets are counted so that the right end is found. A hidden group sets 1, a group
  // inside it makes 2 and its end 1 again, and both are passed over. The hidden group's own end
  // makes 0 and goes on below, where it is carried out.
  if (context.getNumEnds() != 0) {
    if constexpr (begins) context.pushNumEnds();
    if constexpr (ends) context.popNumEnds();
    // the last end belongs to the bracket that left its contents out: it was drawn itself
    if (!ends || context.getNumEnds() != 0) return GRR_GoOn;
  }
  // the array that opened the recording also closes it
  if (context.getSaving() && (type != RNT_ArrayEnd || context.isSavingArray())) {
    // An array inside the recorded one goes in with its begin and end, and is worked out at the
    // replay.
    context.appendSaveStorage(node);
    return GRR_GoOn;
  }
  // Asked after the recording, since a command can be recorded before there is a view.
  if constexpr (kind.has(gfx::RenderNodeTraits::AsksView)) {
    if (!hasView(output)) return GRR_GoOn;
  }
  if constexpr (begins) begin(static_cast<Node const&>(node), output, context);
  else if constexpr (ends) {
    using Begin = typename NodeOf<kind.partner>::Type;
    // Null when the begin was left out, for instance for want of a view. Its end then does nothing
    // either.
    if (Begin const* const opened = context.getGroups().findOpen<Begin>(kind.partner)) {
      end(*opened, output, context);
      // By kind and not through the pointer: the end may have replayed a recording, which can move
      // the stack.
      context.getGroups().closeOpen(kind.partner);
    }
  } else return draw(static_cast<Node const&>(node), output, context);
  return GRR_GoOn;
}
template<GRenderNodeType type> GRenderResults drawNode(GRenderNode const& node, GRenderOutput* output) {
  return drawInContext<type>(node, output, *output->getGeomContext());
}

}

#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) drawInContext<RNT_##Name>,
// For callers that have the context at hand. The table after it fetches the context from the
// output and comes to the same function.
GRenderResults (*const gfx::drawRenderNode[gfx::numRenderNodeTypes])(GRenderNode const&, GRenderOutput*,
                                                                     GGeomContext&) = {
    nullptr,
#include "GraphUtil/RenderNodes/RenderNodes.def"
};
#undef RENDER_NODE
#define RENDER_NODE(number, Name, Class, words, bits, role, partner, traits) drawNode<RNT_##Name>,
GRenderResults (*const g_GRenderNode_draw[gfx::numRenderNodeTypes])(GRenderNode const&, GRenderOutput*) = {
    nullptr,
#include "GraphUtil/RenderNodes/RenderNodes.def"
};
#undef RENDER_NODE

GRenderResults GRenderNode::draw(GRenderOutput* output) const {
  GGeomContext& context = *output->getGeomContext();
  // Contents that are being left out aren't recorded either.
  if (context.getNumEnds() == 0 && context.getSaving()) context.appendSaveStorage(*this);
  return GRR_GoOn;
}
