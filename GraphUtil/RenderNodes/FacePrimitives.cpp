/*
 * Draws faces, edges and silhouettes through an output. The draw type of the level of detail
 * decides whether a face is sent as a region or as a mesh; if its filling is too dense, colour and
 * material are replaced for that one face. Edges are passed to the geometry context, and the
 * drawEdgeImpl methods draw a whole edge or a part of it. Silhouettes are drawn at once or put on
 * a list with the current attributes, and they may also supply the parameters at which edges are
 * divided. Point arrays are shared and hold their contents only until the next use.
 */
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/GFaceSilhouetteInfo.h"
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/RenderNodes/GInstanceTrfBuffer.h"
#include "GraphUtil/RenderNodes/RenderNodePrimitives.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"

// Faces as polygons or triangles, their edges and silhouettes as lines.

// --- Faces

void gfx::drawFaceRegion(GFace const& face, GOutput* output) {
  // References to the shared arrays, so what an earlier primitive left there has to be cleared
  // first.
  auto& [points, piece, loopSizes] = primitiveArrays();
  points.clear();
  loopSizes.clear();
  for (GEdgeLoop const* loop = face.getFirstLoop(); loop; loop = loop->getNextLoop()) {
    // All loops go into one array, and their sizes tell where each one ends: loops of 4 and 3
    // points give 7 points and the sizes 4 and 3.
    int const before = points.size();
    if (!loop->isEmpty())  // damaged ones end at an edge of other faces
      for (ConstGEdgeIter it(loop); !it.isDone() && it.data()->whichFace(&face) >= 0; it.increment())
        for (int i = 0; i < it.data()->numEdgePnts(); ++i)
          it.data()->getEdgePntAlongFaceLoop(&face, i, *points.extend());
    // Added for empty loops, too, with size 0, so that there is one size for each loop.
    loopSizes.append(points.size() - before);
  }
  output->drawRegion(loopSizes, points);
}

void gfx::drawFaceMesh(GFace const& face, GFilling const* filling, GRenderOutput* output) {
  // The mesh gets a pointer to the wrapper, so the wrapper has to be declared first and live
  // longer. Without one, the mesh gets null.
  auto const wrapper = wrapTexture(output, &face, filling);
  GFacetedTopologyFace const mesh(&face, output->getGeomContext()->getLod(), wrapper ? &*wrapper : nullptr, nullptr);
  // A face that can't be triangulated is left out without a message.
  if (mesh.isValid()) output->output()->drawPolymesh(&mesh);
}

// A filling too dense to be drawn: the face gets the colour that its lines would give from a distance.
static void drawInColorOfFilling(GFace const& face, GRenderOutput* output) {
  GGeomContext const& context = *output->getGeomContext();
  GFillingGroupRenderNode const& group = context.getGroups().getGFillingGroupRenderNode();
  GFilling const* const filling = group.getFilling();
  bool const hasBackground = group.getBackgroundFilling();
  // The colour behind the lines: that of the background filling if there is one, otherwise the
  // group's background colour.
  COLORREF color = hasBackground ? context.getBgColorDueToBgFilling() : group.getBgColor();
  // The lines of the filling are mixed in, except if there is a background filling and just that
  // one is too dense; then the colour found above is used alone.
  if (filling && !(hasBackground && !context.getOverScaled()))
    color = filling->getSolidFaceColor(output->getGView(), context.getRealPageLineWidth(), group.getLnColor(), color);

  GContext* const top = context.getContext()->getTopContext();  // overriders fade this colour, too
  // Taken as copies, because the two draw calls below replace the current commands of the top
  // context.
  GColorRenderNode const colorBefore = top->getColorNode();
  GMaterialRenderNode const materialBefore = top->getMaterialNode();
  // The transparency has to be passed on; a colour alone would make a transparent face opaque.
  top->drawColorNode(GColorRenderNode(color, colorBefore.getTransparency()));
  top->drawMaterialNode(GMaterialRenderNode(materialBefore, color));
  if (context.getLod().getDrawType() == LodDraw_Region) gfx::drawFaceRegion(face, output->output());
  else gfx::drawFaceMesh(face, filling, output);
  // Has to be reached on every path through this function, or later geometry would get the colour
  // of this face.
  top->drawMaterialNode(materialBefore);
  top->drawColorNode(colorBefore);
}

void gfx::getPrimitives(GFaceRenderNode const& node, GRenderOutput* output) {
  GGeomContext const& context = *output->getGeomContext();
  GFace const& face = node.getFace();
  // When drawing transparent faces, dense fillings and the switch against interiors are both
  // passed over.
  if (!context.getDrawTransparent()) {
    // Comes before the next test, so a face with a filling that is too dense is drawn even if
    // interiors are switched off.
    if (context.getOverScaled() || context.getOverScaledBackground()) return drawInColorOfFilling(face, output);
    if (context.getDoNotDrawFaceInterior()) return;
  }
  switch (context.getLod().getDrawType()) {
  case LodDraw_Region: return drawFaceRegion(face, output->output());
  case LodDraw_Mesh: return drawFaceMesh(face, face.getForegroundFilling(), output);
  default: dbgWarn(8, "GraphUtil/GRenderNode", "Line output for faces is not supported.");
  }
}

void gfx::getPrimitives(GTrimmedFaceRenderNode const& node, GRenderOutput* output) {
  // The node supplies its own points to the output; other draw types give a warning and draw
  // nothing.
  if (output->getGeomContext()->getLod().getDrawType() == LodDraw_Region) node.getTrimmedXYZ(output->output());
  else dbgWarn(8, "GraphUtil/GRenderNode", "Just region type of output is implemented.");
}

// --- Edges

bool GFaceEdgeRenderNode::isSilhPoint(EdgePnt const& point, GView const* view) const {
  XYZ xyz, toViewer;
  // A side without a face keeps 0, which counts as not facing. With face 0 alone, the point is on
  // the silhouette if that face has a slope above the limit.
  double slopes[2] = {};
  for (int side : {0, 1}) {
    GFace const* const face = getEdge().getFace(side);
    if (!face) continue;
    XYZ normal;
    // Position and view direction are found on side 0 and used again for side 1, as both faces
    // meet at this point; only the normal differs.
    face->evaluate(point.uv[side], side == 0 ? xyz.data() : nullptr, nullptr, normal.data());
    if (side == 0) view->getViewDirThruPointInLocalCoords(xyz.data(), toViewer.data());
    slopes[side] = normal.dot(toViewer);
  }
  // True if just one of the two faces is turned the right way: 0.3 and -0.2 give true, 0.3 and 0.4
  // false. The small limit makes a slope of about 0 count as not facing.
  return (slopes[0] > 1e-9) != (slopes[1] > 1e-9);
}

bool GFaceEdgeRenderNode::isLeftOut(EdgePnt const& point, GView const* view) const {
  // With neither flag the edge isn't split by silhouette, and the costly evaluation of the faces
  // is saved.
  if (!getSilhPart() && !getNotSilhPart()) return false;
  // If silhouette parts are wanted, the others are left out. If only the others are wanted,
  // getSilhPart is false and silhouette points are left out.
  return isSilhPoint(point, view) != getSilhPart();
}

void GFaceEdgeRenderNode::drawEdgeImpl(GRenderOutput* output) const {
  GEdge const& edge = getEdge();
  // The whole edge is judged by its first point, so the test for an empty edge has to come first.
  if (edge.numEdgePnts() == 0 || isLeftOut(edge.getEdgePnt(0), output->getGView())) return;
  // Two ends are enough for a straight edge, whatever the level of detail.
  if (getLinear()) {
    XYZ start, end;
    edge.getEndsXyz(start.data(), end.data());
    return output->output()->drawLine(start.data(), end.data(), GOutput::getDefParams());
  }
  GLod const& lod = output->getGeomContext()->getLod();
  Arr<double[3]>& points = gfx::primitiveArrays().points;
  // Either a number of points to suit the level of detail, or the edge's own points.
  if (lod.getUseLod()) edge.evaluatePnts2(&points, int(lod.getLod()));
  else edge.evaluatePnts(&points);
  output->output()->drawPolyline(points, GOutput::getDefParams(), GOutput::getDefParams(), false);
}

void GFaceEdgeRenderNode::drawEdgeImpl(double const* range, GRenderOutput* output) const {
  GEdge const& edge = getEdge();
  if (edge.numEdgePnts() == 0) return;
  if (getSilhPart() || getNotSilhPart()) {
    // The middle stands for the whole part: 0.2 to 0.6 is judged at 0.4. The ends may be where a
    // silhouette meets the edge, and there the answer could go either way. A part whose middle
    // can't be evaluated isn't drawn.
    EdgePnt middle;
    if (edge.evalUV((range[0] + range[1]) * 0.5, &middle) != ErrNone || isLeftOut(middle, output->getGView())) return;
  }
  GLod const& lod = output->getGeomContext()->getLod();
  Arr<double[3]>& points = gfx::primitiveArrays().points;
  // Filled in by evaluatePnts and handed to the output instead of the defaults, as this is just a
  // part of the edge.
  double outer[2], parts[2];
  if (lod.getUseLod()) edge.evaluatePnts2(&points, range[0], range[1], int(lod.getLod()), outer, parts);
  else edge.evaluatePnts(&points, range[0], range[1], outer, parts);
  output->output()->drawPolyline(points, outer, parts, false);
}

void gfx::getPrimitives(GFaceEdgeRenderNode const& node, GRenderOutput* output) {
  // The context knows where edges are divided, so it gets the edge first.
  output->getGeomContext()->drawEdgeDivision(node, output);
}
void gfx::getPrimitives(GTrimmedFaceEdgeRenderNode const& node, GRenderOutput* output) {
  output->getGeomContext()->drawEdgeDivision(node, node.getParams().data(), output);
}

// --- Silhouettes

double const* gfx::findInstanceTrf(GGeomContext const& context) {
  GInstanceTrfData const* const data = context.getInstanceTrfData();
  // Null tells the caller to leave the points alone.
  if (!data || data->isPerFrame() || !data->getDrawInstancedGeometry()) return nullptr;
  GInstanceTrfBuffer const* const buffer = data->getCurrentTrfBuffer();
  // Only an emulation without rotations needs its points transformed here.
  bool const isEmulated = data->getEmulateInstancedGeometry() && !data->getEmulateInstancedRotations();
  return buffer && isEmulated ? buffer->getInstanceTrf() : nullptr;
}

void gfx::transformPoints(double const* trf, Arr<double[3]>& points) {
  for (double(&point)[3] : points) {
    // A copy, since all three old coordinates are needed while the point is being overwritten.
    // Entries 0 to 8 are three rows and 9 to 11 the shift: with unit rows and a shift of 5, 0, 0,
    // the point 1, 2, 3 becomes 6, 2, 3.
    XYZ const p(point);
    for (int i = 0; i < 3; ++i) point[i] = XYZ(trf + 3 * i).dot(p) + trf[9 + i];
  }
}

void copyOutputAttributes(GRenderOutput const& output, GContextInfoZBuffer& attributes) {
  // Silhouettes that are put off are drawn after the output has moved on to other attributes, so
  // the current ones go with them. A further kind of attribute has to be added here to reach them.
  attributes.setColorNode(output.getColorNode());
  attributes.setLineWidthNode(output.getLineWidthNode());
  attributes.setLinePatternNode(output.getLinePatternNode());
  attributes.setCommAttrNode(output.getCommAttrNode());
  attributes.setMaterialNode(output.getMaterialNode());
  attributes.setClippingNode(output.getClippingNode());
  attributes.setStyleNode(output.getStyleNode());
  attributes.setZBufferAttrNode(output.getZBufferAttrNode());
}

// Hidden parts are left out, unless somebody wants to see all hidden lines.
static bool skipsLocallyHidden(GFaceSilhouettesRenderNode const& node, GRenderOutput* output) {
  // Not every output is a context; for the others the cast gives null, and nobody asks for all
  // hidden lines.
  auto const* const context = dynamic_cast<GContext const*>(output);
  bool const showsAll = context && context->getShowAllHiddenLines();
  bool const dontSkip = output->getGeomContext()->getDontSkipLocallyHidden();
  if (DebugModes::GfxVerifySkipLocallyHiddenSetting.isOn() && showsAll && !dontSkip)
    dbgWarn(8, "GraphUtil/GRenderNode", "GeomContext::dontSkipLocallyHidden isn't set properly");
  return node.getSkipLocallyHidden() && !dontSkip && !showsAll;
}

// Leaves the silhouettes for later, when those of many faces can be computed at once.
static void putOff(GFaceSilhouettesRenderNode const& node, bool skipLocallyHidden, GRenderOutput* output,
                   OwnerArr<GSilhouettesDrawInfo>& later) {
  GView const& view = *output->getGView();
  GGeomContext const& context = *output->getGeomContext();
  // The node is built anew with the decision about hidden parts already made, next to the
  // transform, scale, level of detail and instance of this moment.
  Owner<GSilhouettesDrawInfo> info(new GSilhouettesDrawInfo(
      view.getLocalToGlobalTrf(), view.getMirror(), view.localToProjScale() / view.globalToProjScale(),
      GFaceSilhouettesRenderNode(&node.getFace(), skipLocallyHidden), context.getLod(), context.getLastInstanceNum()));
  copyOutputAttributes(*output, *info);
  // The list owns the record from here on.
  later.append(std::move(info));
}

static void divideEdges(GFaceSilhouetteInfo const& silhouettes, GGeomContext& context) {
  // The two arrays belong together by index. If their sizes differ, no edge is divided at all.
  if (silhouettes.edges.size() != silhouettes.params.size())
    return dbgWarn(8, "GraphUtil/GRenderNode", "Invalid params on edges in silhouettes calculation.");
  for (int i = 0; i < silhouettes.edges.size(); ++i)
    if (GEdge const* const edge = silhouettes.edges[i]) context.addEdgeDivision(*edge, silhouettes.params[i]);
}

void gfx::getPrimitives(GFaceSilhouettesRenderNode const& node, GRenderOutput* output) {
  GGeomContext& context = *output->getGeomContext();
  bool const skipHidden = skipsLocallyHidden(node, output);
  OwnerArr<GSilhouettesDrawInfo>* const later = context.getSilhouettesDrawInfo();
  // Edge division needs the silhouettes right now, so it rules out putting them off. Without a
  // list there is nowhere to put them, and they are drawn here.
  if (!context.getForwEdgeDivision() && context.getUseParallelCalculationForSilhouetts() && later &&
      !DebugModes::GfxDontUseParallelSilhouettesCalculation.isOn())
    return putOff(node, skipHidden, output, *later);

  GFace const& face = node.getFace();
  GView const& view = *output->getGView();
  auto const silhouettes = face.getSilhouetteEdges(view, context.getLod(), skipHidden);
  if (context.getForwEdgeDivision()) {
    // hidden silhouettes divide edges, too, when these are drawn in two styles
    bool const needsHidden = skipHidden && context.getBackEdgeDivision();
    // The second set serves the division alone; the lines below are still made from the first one,
    // without hidden parts.
    divideEdges(needsHidden ? *face.getSilhouetteEdges(view, context.getLod(), false) : *silhouettes, context);
  }
  GFaceSilhouetteLines const lines(face, view, context.getLod(), silhouettes);
  double const* const trf = findInstanceTrf(context);
  Arr<double[3]>& room = primitiveArrays().points;
  // Counts down from the last line to 0 and does nothing if there are none.
  for (int i = lines.size(); i-- > 0;) {
    // The line may be an array kept elsewhere or be written to room, so the address tells which
    // one it is.
    Arr<double[3]> const* points = &lines.getLine(i, room);
    if (trf) {
      // Points kept elsewhere must not be transformed in place, or they would move again at the
      // next drawing. They are copied to room first; those already there needn't be.
      if (points != &room) room = *points;
      transformPoints(trf, room);
      points = &room;
    }
    output->output()->drawPolyline(*points, GFaceSilhouetteLines::findRange(i, lines.size()).data(),
                                   GOutput::getDefParams(), false);
  }
}
