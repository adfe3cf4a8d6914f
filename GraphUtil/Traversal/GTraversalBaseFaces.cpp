/*
 * Draws bodies with their faces and edges. drawGBRep walks the faces twice within one bracket, for
 * interiors and for edges, and in both walks a face with regions hands the work on to them. An
 * edge passes the pick and visibility tests in drawGEdge, is cut into retouched ranges, and may
 * then be sent in two parts by drawGEdgeImpl. The variants of face drawing for each kind of
 * context differ only in the switches they give to drawGFaceImpl, except that the z-buffer one can
 * add normals and facet edges. Flags on the drawer, such as those about face regions, carry
 * decisions from the faces down to the edges.
 */
#include "GNodes/Faces/FacetCache.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GEdgeUtil.h"
#include "GNodes/Faces/GFaceIter.h"
#include "GraphUtil/Drawer/FaceDrawer.h"
#include "GraphUtil/Traversal/DrawingScopes.h"
#include "GraphUtil/Traversal/GTraversalBase.h"
#include "GraphUtil/Views/LODManager.h"
#include "gensrc/DebugModes.h"

// Bodies: first the surfaces, then the edges, which silhouettes may have divided meanwhile.

using gfx::Bracket;
using gfx::NodeDrawer;

void GTraversalBase::drawGBRep(GBRep const& brep) {
  if (!enter(GNodeType::GBRep)) return;
  NodeDrawer drawer(*this, &brep);
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  GraphicsAPIType const api = drawer.getAPIType();
  bool const dividesEdges = api == API_Vhlr || drawer.drawingSilhouettes();
  // The bracket is a local object, so it spans both walks and is also closed by the early returns
  // between them. It goes before the drawer does, being declared after it.
  Bracket<GBRepEndRenderNode> const bracket(drawer, GBRepRenderNode(&brep, dividesEdges, drawer.drawingSilhouettes()));
  for (ConstGFaceIter it(&brep, true, false); !it.isDone(); it.increment()) drawGFaceInterior(*it.data());

  bool const onlyWithLines = api == API_ZBuffer || api == API_Vhlr;
  // When the whole GRep is retouched, its edges wait for the time when retouched lines are drawn.
  if (drawer.getWholeCurrentGRepIsRetouched() && !drawer.getDrawRetouched()) return;
  // On z-buffer and VHLR contexts edges need hidden lines or the underlay to be on. Other
  // contexts, such as GDI, go on to the edges regardless.
  if (onlyWithLines && !drawer.getHlr() && !drawer.draw_Underlay()) return;
  for (ConstGFaceIter it(&brep, true, false); !it.isDone(); it.increment()) drawGFaceEdges(*it.data());
}

void GTraversalBase::drawGFaceInterior(GFace const& face) {
  // A face with regions is never drawn itself: its regions take its place, and each is asked about
  // exclusion separately.
  if (face.numFaceRegions() == 0) {
    if (!getDrawer().isExcluded(face)) drawGFace(face);
    return;
  }
  NodeDrawer drawer(*this, &face);
  drawer.setInFaceRegions(true);
  if (drawer.skipGNodeByPick()) return;
  for (ConstGFaceRegionIter it(&face); !it.isDone(); it.increment())
    if (it.data() && !drawer.isExcluded(*it.data())) drawGFace(*it.data());
}

// --- Edges

void GTraversalBase::drawGFaceEdges(GFace const& face) {
  for (ConstGEdgeIter it(&face); !it.isDone(); it.increment()) {
    GEdge const& edge = *it.data();
    // Two faces share an edge, and without this test it would be drawn twice. When a whole region
    // is selected the test is waived, for the region has to show its full outline even where a
    // neighbour owns the edge.
    bool const isOwn = edge.isPreferredFace(&face) && !getDrawer().skipGEdge(edge);  // else another face draws it
    if (isOwn || getDrawer().getWholeFaceRegionIsSelected()) drawGEdge(edge);
  }
  if (face.numFaceRegions() == 0) return;

  NodeDrawer drawer(*this, &face);
  drawer.setInFaceRegions(true);
  // drawGEdge reads this flag: if it is off, an edge in a region that has a face on one side only
  // is normally left out.
  drawer.setDrawAllFaceRegionEdges(!face.getHideSingleSidedEdges());
  for (ConstGFaceRegionIter it(&face); !it.isDone(); it.increment()) {
    if (!it.data()) continue;
    bool const isPicked = drawer.getKeepPicksInfo() && drawer.isTagNextInPickPath(it.data()->getTag());
    // The former value is put back after each region, so that the next one isn't taken for
    // selected, while a selection made further up stays in force.
    bool const before = drawer.getWholeFaceRegionIsSelected();
    if (isPicked) drawer.setWholeFaceRegionIsSelected(true);
    drawGFaceEdges(*it.data());
    drawer.setWholeFaceRegionIsSelected(before);
  }
}

// In parallel views an edge can lie behind a face that is seen edge-on, or be seen as a point itself.
bool GTraversalBase::isEdgeHidden(GEdge const& edge) {
  Drawer const& drawer = getDrawer();
  GView const& view = *getGView();
  if (view.getProjectionMethodType() != Projection_Parallel) return false;
  // Drawing that follows the mouse counts as temporary, unless a z-buffer context handles
  // temporary graphics itself.
  bool const isTemporary =
      drawer.getRbDraw() && !(drawer.getUseZBufferTemporaryGraphics() && drawer.getAPIType() == API_ZBuffer);
  bool const showsFarEdges =
      !drawer.getRejectBackEdges() && !isTemporary && drawer.getDrawFarEdgesOnFaceParallelToViewDir();
  bool const isTransparent = !drawer.getCurrentGRepIsRetouched() && drawer.getExtTransp() != 0;
  // A covered edge stays visible if far edges are asked for, if retouched lines are being drawn,
  // or if the element is see-through. The last doesn't count for a retouched GRep.
  bool const hidesCovered = !showsFarEdges && !drawer.getDrawRetouched() && !isTransparent;
  // With no picks to look after and nothing to hide, the answer is known without the geometric
  // test.
  if (!drawer.getKeepPicksInfo() && !hidesCovered) return false;

  XYZ toViewer;
  view.getViewVectors(nullptr, nullptr, toViewer.data());
  // From behind, the view's own vector points away from the viewer, and the test for cover would
  // ask about the wrong side.
  if (view.isSeenFromBehind()) toViewer = -toViewer;
  bool isDot = false;
  bool const isCovered = edge.isCoveredByFace(toViewer.data(), &isDot, isTemporary, true);
  if (isDot && drawer.getKeepPicksInfo() && drawer.isEdgePicked(edge)) {
    XYZ point;
    edge.getEdgePntXyz(0, point.data(), 0);
    drawEndPoint(point.data(), -1);
    return true;
  }
  // What covers it is seen through in a wireframe. There is still nothing to see of a dot at the end of other edges.
  return isCovered && hidesCovered && (isDot || drawer.getDisplayStyle() != DisplayStyle::Wireframe);
}

void GTraversalBase::drawGEdge(GEdge const& edge) {
  // isEdgeHidden may read point 0 of the edge, so an edge without points must not get that far.
  if (!enter(GNodeType::GEdge) || edge.numEdgePnts() == 0) return;
  // The drawer is given the tags of this object, so it is declared first and outlives the drawer.
  gfx::FaceTags const faces(edge);
  NodeDrawer drawer(*this, &edge, faces.count, faces.tags);
  // In a region selected as a whole, the edges needn't be picked one by one. Otherwise an edge
  // within face regions needs a face on both sides, the flag for all edges, or a place in the
  // exact picked subset.
  if (!drawer.getWholeFaceRegionIsSelected()) {
    bool const isWanted = !drawer.getInFaceRegions() || drawer.getDrawAllFaceRegionEdges() ||
                          (edge.getFace(0) && edge.getFace(1)) || drawer.getInExactPickedSubset();
    if (drawer.skipGNodeByPick() || !isWanted) return;
  }
  if (isEdgeHidden(edge)) return;

  bool const isLit =
      drawer.getHiliteCode() != HiliteCode_None || (drawer.draw_Retouched() && drawer.getCurrentGRepIsRetouched());
  // Some edges exist only to be picked or retouched and show only when lit. Those cleaned of their
  // highlight are left out in the same way.
  if (!isLit && (edge.getVisibleType() == VisType_PickedOrRetouched || drawer.isGNodeHiliteCleaned(edge))) return;

  RetouchTableRec const* record = nullptr;
  ElementId const gStyle = drawer.getGStyleIdAndRetouchTableRec(&record, RetouchTableKey::getPartFromEdge(&edge));
  gfx::drawRetouched(drawer, gStyle, record,
                     [&](ElementId style, double const* range) { drawGEdgeImpl(edge, style, range); });
  if (drawer.getKeepPicksInfo()) drawEndPoints(edge);
}

// A null face answers false, so an edge with one face is never split into silhouette parts.
static bool mayHaveSilhouettes(GFace const* face) {
  return face && face->isActive() && !face->isTwoSidedForGraphics() && !face->isTransparent() && !face->isInvisible() &&
         face->hasValidTag();
}

// Where one of its faces is seen and the other one isn't, an edge may have a style of its own. Which parts these are is
// known when the commands are drawn: both are sent.
void GTraversalBase::drawGEdgeImpl(GEdge const& edge, ElementId gStyle, double const* range) {
  Drawer& drawer = getDrawer();
  bool const isLinear = isLinearEdge(&edge);
  // With both flags false the edge is sent undivided. A null range means its whole length.
  auto const draw = [&](bool silhPart, bool notSilhPart) {
    if (range) drawLines(GTrimmedFaceEdgeRenderNode(&edge, range, isLinear, silhPart, notSilhPart));
    else drawLines(GFaceEdgeRenderNode(&edge, isLinear, silhPart, notSilhPart));
  };
  adjustGStyle(gStyle);
  RetouchTable const* const table = drawer.getRetouchTable();
  bool const isNoSilhouette = table && table->isNotSilhouette(drawer.getLineworkGStyleIdOverride());
  // Splitting needs an ordinary edge with a valid tag between two faces that can each hide their
  // back, and isn't done for retouched lines.
  if (!drawer.drawingSilhouettes() || drawer.getDrawRetouched() || !edge.hasValidTag() ||
      edge.getVisibleType() != VisType_Ordinary || isNoSilhouette || !mayHaveSilhouettes(edge.getFace(0)) ||
      !mayHaveSilhouettes(edge.getFace(1)))
    return draw(false, false);
  draw(false, true);
  // The silhouette style stays set afterwards. That does no harm to the next piece, since each
  // call sets its own style before it draws.
  adjustGStyle(drawer.getSilhouetteGStyleId());
  draw(true, false);
}

// --- Faces

void GTraversalBase::drawGFaceImpl(GFace const& face, bool askProvider, bool withLines, bool styleNodes) {
  enter(GNodeType::GFace);
  FaceDrawer faceDrawer(face, &getDrawer());
  faceDrawer.setupFillings(askProvider);
  faceDrawer.drawsFace = faceDrawer.shouldDrawFace();
  // Without lines both fillings and silhouettes are off, but the surface is still asked about.
  faceDrawer.drawsFillings = withLines && faceDrawer.shouldDrawFillings(false);
  faceDrawer.drawsSilhouettes = withLines && faceDrawer.shouldDrawSilhouettes();
  faceDrawer.draw(styleNodes);
}

void GTraversalBase::drawGFaceGdi(GFace const& face) {
  // The provider is left out when GDI drawing serves VHLR.
  drawGFaceImpl(face, !getDrawer().getIsVHLR(), true, getDrawer().needGStyles());
}
void GTraversalBase::drawGFaceVhlr(GFace const& face) {
  drawGFaceImpl(face, true, getDrawer().getHlr(), getDrawer().needGStyles());
}
void GTraversalBase::drawGFaceZBuffer(GFace const& face) {
  Drawer& drawer = getDrawer();
  drawGFaceImpl(face, true, drawer.getHlr(), false);
  // What follows is a diagnostic view of the facets and needs a real z-buffer context.
  if ((!Drawer::getDrawPolyNormals() && !Drawer::getDrawTessEdges()) || !drawer._getContextZBuffer()) return;

  int const dpi = DebugModes::DontUseLODDpiCorrectionInDrawing.isOn() ? 0 : drawer.getContext()->getDpi();
  GLod lod = GLod::ofFacets(Facets_Lod, unsigned(LODManager::findLod(*getGView(), dpi)), false,
                            !DebugModes::DontUseLODInDrawing.isOn());
  lod.adjustForForcedLodSettings();
  // The normals and facet edges are taken from facets at the level of detail found for this view.
  // Without facets there is nothing to show.
  auto const facets = face.updateCachedFacets(&lod);
  if (!facets) return;
  if (Drawer::getDrawPolyNormals()) drawer.drawNormals(facets->getFacetedTopology());
  if (Drawer::getDrawTessEdges()) drawer.drawTessEdges(facets->getFacetedTopology());
}
