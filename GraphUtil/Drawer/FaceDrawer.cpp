/*
 * Draws one face: its surface, the lines of its pattern fillings and its silhouettes.
 * setupFillings has to come first, because the decisions on what is shown and the drawing itself
 * both read m_front and m_behind. draw then works on the flags drawsFace, drawsFillings and
 * drawsSilhouettes. It settles colour, decal, transparency and pass in this order, each step
 * building on m_surface as the former left it, and the choice of the pass may still clear flags.
 * What is left goes to the traversal as nodes, with the style and z-buffer switches put back
 * afterwards.
 */
#include "GraphUtil/Drawer/FaceDrawer.h"
#include "GNodes/Faces/FacetCntrl.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/Drawer/Drawer.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/Drawer/OrlixIni.h"
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/Picking/RetouchTable.h"
#include "GraphUtil/StyleTables/CategoryIds.h"
#include "GraphUtil/Traversal/DrawingScopes.h"
#include "GraphUtil/Views/GView.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"

namespace {

// Z-buffer contexts mark in the stencil buffer what stands in front, so that lines can be drawn later without being cut
// by fillings. Colour fills need one of the bits of lines.
constexpr unsigned upperLineBit = 0x80, lowerLineBit = 0x40;
// The surface and the lines of a colour fill both test the bit found here, so they have to agree
// on it: 0x80 for ColorFill_10, 0x40 for the other types.
unsigned findColorFillBit(ElementColorFillType type) { return type == ColorFill_10 ? upperLineBit : lowerLineBit; }

}

// Without a filling both answers are false, so "not solid" doesn't mean that there is a pattern.
bool FaceDrawer::Filling::isSolid() const { return get() && get()->isSolid(); }
bool FaceDrawer::Filling::isPattern() const { return get() && get()->isPattern(); }

// --- Fillings

bool FaceDrawer::isSkipped(GFilling const* filling) const {
  if (!filling || filling->isPlacement() || filling->isNone()) return true;
  if (filling->isSolid()) {
    // Solid fillings are kept for cut types 0 and 5. Cut type 1 is let through just for an
    // underlay on a canvas of type CanvasAlgo_Print; on another canvas the same face loses its
    // solid filling.
    bool const isPrintedUnderlay =
        m_drawer.draw_Underlay() && m_drawer.getCanvasAlgoType() == CanvasAlgo_Print && m_face.getCutType() == 1;
    if (m_face.getCutType() != 0 && m_face.getCutType() != 5 && !isPrintedUnderlay) return true;

    DisplayStyle::Enum const style = m_drawer.getDisplayStyle();
    bool const isRealistic = style == DisplayStyle::Realistic || style == DisplayStyle::RealisticWithEdges ||
                             style == DisplayStyle::Raytrace;
    bool const isInAnnotation = (m_drawer.getSiftLayer() & (SL_ViewportAnnotation | SL_Detail)) != 0;
    // Realistic styles do without solid fillings, and so do underlays unless they go to a vector
    // print. Worksharing display and the annotation and detail layers are exempt from both rules.
    if (!m_drawer.getIsWorksharingDisplay() && !isInAnnotation &&
        (isRealistic || (m_drawer.draw_Underlay() && m_drawer.getCanvasAlgoType() != CanvasAlgo_VectorPrint)))
      return true;
  }
  return m_drawer.isExcluded(*filling);
}

// Finds the filling of one side, for the cut or the projection style. Without askProvider the id
// stays as constructed, so no override comes in. A filling that is to be skipped leaves a result
// with its side set but no holder; callers test get().
FaceDrawer::Filling FaceDrawer::findFilling(FgOrBkg side, bool askProvider) const {
  bool const isBackground = side == FgOrBkg_Background;
  GDrawProvider const* const provider = m_drawer.getDrawProvider();
  GStyleType const type = m_face.isCut() ? GStyleType_Cut : GStyleType_Projection;
  ElementId id;
  if (askProvider)
    id = m_drawer.askDrawProvider().getFillingOverride(m_drawer.getDBView(), m_drawer.getCrGRep(),
                                                       m_drawer.getGStyleOverrider(), type, int(side));
  Filling filling;
  filling.side = side;
  filling.holder = isBackground ? m_face.getBackgroundFillingHolder(m_drawer.getDBView(), id, provider)
                                : m_face.getForegroundFillingHolder(m_drawer.getDBView(), id, provider);
  if (isSkipped(filling.get())) filling.holder = nullptr;
  return filling;
}

// m_front is the foreground filling or, if there is none, the background one, so m_behind is
// filled only when m_front is. A foreground pattern over a solid background gives a pattern in
// front and a solid behind. With no foreground, the same solid background moves to m_front and
// m_behind stays empty.
void FaceDrawer::setupFillings(bool askProvider) {
  m_front = findFilling(FgOrBkg_Foreground, askProvider);
  m_behind = Filling();
  if (m_front.isSolid()) return;  // hides the other
  (m_front.get() ? m_behind : m_front) = findFilling(FgOrBkg_Background, askProvider);
}

// --- What is drawn

bool FaceDrawer::showsPattern() const {
  // Looks at m_front alone: a pattern behind counts only together with one in front. While
  // occluders are drawn, patterns matter just in style HLR with added transparency.
  if (!m_front.isPattern() || m_drawer.getDrawRetouched()) return false;
  return !m_drawer.getOcclusionCullingMode() ||
         (m_drawer.getDisplayStyle() == DisplayStyle::HLR && m_drawer.getExtTransp() > 0);
}

bool FaceDrawer::shouldDrawFace() const {
  if ((!m_drawer.draw_Faces() && !m_drawer.draw_ModelAnnotation()) || m_drawer.getDrawRetouched()) return false;
  // Temporary drawing, as for a highlight that changes, leaves the surfaces alone unless the whole
  // picture is redrawn. Outside occlusion culling it may still draw them if the z-buffer is used
  // for temporary graphics.
  if (m_drawer.getOcclusionCullingMode()) {
    if ((m_drawer.getRbDraw() || m_drawer.getChangingHilite()) && !m_drawer.getDynamicFullRedraw()) return false;
  } else if (m_drawer.getRbDraw() &&
             !(m_drawer.getUseZBufferTemporaryGraphics() && m_drawer.getAPIType() == API_ZBuffer)) {
    return false;
  }
  DisplayStyle::Enum const style = m_drawer.getDisplayStyle();
  bool const showsLines =
      style == DisplayStyle::Wireframe || (m_drawer.getIsVHLR() && !m_drawer.getUsePaperSpaceVhlr());
  // From here on the order of the tests decides. A solid filling is shown even in line styles,
  // except on a masking face; without one, a line style shows a surface only in detail elements
  // whose filling doesn't appear as a pattern.
  if (hasSolidFilling()) return !m_face.isMasking() || !showsLines;
  if (showsLines) return m_front.get() && m_drawer.getIsInDetailGRep() && !showsPattern();
  // isTransparent() is a property of the face and has nothing to do with m_surface.transparency,
  // which isn't known yet. Such a face is still drawn if pattern lines are wanted and one of the
  // three conditions holds.
  return !m_face.isTransparent() || (m_drawer.draw_PatternLines() && (showsPattern() || m_drawer.getIsInDetailGRep() ||
                                                                      style != DisplayStyle::Shading));
}

// force passes over the rules of style and highlighting, but not over showsPattern(): where no
// pattern is to be seen, nothing can force one.
bool FaceDrawer::shouldDrawFillings(bool force) const {
  if (!showsPattern()) return false;
  if (force) return true;
  DisplayStyle::Enum const style = m_drawer.getDisplayStyle();
  if (style == DisplayStyle::RealisticWithEdges || style == DisplayStyle::Raytrace) return false;
  if (!m_drawer.draw_PatternLines() && !m_drawer.getOcclusionCullingMode()) return false;
  // Prehighlighting is let through here, though drawPatternLines then leaves out the pattern as a
  // whole and draws just the lines that picks name, unless there is a dynamic full redraw.
  if (m_drawer.getRbDraw()) return m_drawer.getPicksHiliteType() == HiliteType_Prehilite;
  if (DebugModes::GfxDontDrawFillPatternsOnSelection.isOn() && m_drawer.getHiliteCode() == HiliteCode_Hilite)
    return false;
  return !m_drawer.getChangingHilite() || m_face.getDatumSurface() || m_drawer.getDynamicFullRedraw();
}

bool FaceDrawer::shouldDrawSilhouettes() const {
  GraphicsAPIType const api = m_drawer.getAPIType();
  // A flat face has no silhouette beyond its edges, so the look into the retouch table is spared.
  if (m_face.isPlanar() || m_face.getSurfaceType() == Surf_Plane || DebugModes::SuppressSilhouettes.isOn() ||
      api == API_Export || !m_drawer.draw_Lines())
    return false;
  if (RetouchTable const* const table = m_drawer.getRetouchTable()) {
    ElementId const style = m_drawer.getGStyleIdAndRetouchTableRec(nullptr, RetouchTableKey::Silhouette);
    if (style == table->getInvisibleGStyleId()) return false;
    bool const isRetouched = style.isValid() && style != table->getNotSilhouetteGStyleId();
    // Splits silhouettes between two passes. With a valid style other than the "not silhouette"
    // one, isRetouched is true and they wait for the retouched pass; otherwise they belong to the
    // ordinary pass and are left out of the retouched one. So they don't appear in both.
    if (m_drawer.getDrawRetouched() != isRetouched) return false;
  }
  if (m_face.getDoNotDisplaySilhouetsEXCEPTION() || FacetCntrl::useSilhouetteEdgesForTesselation()) return false;
  // This has to stand before the next test, which would turn away silhouettes in VHLR drawing
  // outside the retouched pass. In the z-buffer they are drawn only with hidden line removal.
  if (api == API_Vhlr) return true;
  if (m_drawer.getIsVHLR() && !m_drawer.draw_Retouched()) return false;
  return api != API_ZBuffer || m_drawer.getHlr();
}

// --- Colours

void FaceDrawer::findLineColors() {
  // Has to run before takeColorFromFilling, which reads the colour, and before choosePen, which
  // reads both flags.
  for (Filling* const filling : {&m_front, &m_behind})
    if (filling->get())
      filling->color =
          m_drawer.getFillingPenColor(*filling->get(), filling->side, &filling->isOverridden, &filling->hasOwnColor);
}

// A solid filling is drawn as the face in its colour.
bool FaceDrawer::takeColorFromFilling() {
  Filling const& filling = getColorFilling();
  // With two fillings both have to be patterns. A pattern in front of a solid gives false, so the
  // face takes the filling's colour; a lone pattern gives true, and the face keeps its own colour
  // unless retouched linework is drawn.
  bool const hasOnlyPatterns = m_behind.get() ? hasTwoPatterns() : m_front.isPattern();
  if (!drawsFace || m_drawer.getOcclusionCullingMode() || !filling.get() ||
      (hasOnlyPatterns && !m_drawer.getDrawRetouched()))
    return false;
  m_surface.color = GContextUtil::makeDimColor(m_drawer.getElementDimLevel(), m_drawer.getDimBrightnessPercent(),
                                               filling.color, m_drawer.getBkColor());
  return true;
}

// Its pen says in which colour the lines are drawn in the end.
void FaceDrawer::choosePen(Filling& filling) const {
  if (!filling.get()) return;
  Drawer drawer(m_drawer, filling.get());
  // The pen is set up twice if the filling's colour takes precedence: first by the rules for the
  // filling, then again while the overriding colour is in force, so that the pen takes it up.
  drawer.adjustPen();
  if (filling.isOverridden || filling.hasOwnColor) {
    gfx::OverridingColor const color(drawer, filling.color);
    drawer.adjustPen();
  }
  // From here on the colour is that of the pen, no longer the one that the surface was coloured
  // with. So this must not run before takeColorFromFilling.
  filling.color = drawer.getCrPen_PenColor();
}

// --- Transparency

bool FaceDrawer::isSurfaceOfItsOwn() const { return m_face.getDatumSurface() || m_face.getTransparentSurface(); }

void FaceDrawer::findDecal(bool hasFillingsColor) {
  Surface& surface = m_surface;
  DrawingAlgorithm const algorithm = m_drawer.getDrawingAlgorithm();
  surface.hasDecal = !hasFillingsColor && m_drawer.drawAdvancedMaterial() && algorithm != DA_DepthOnly;
  // hasDecal can be true without a decal: in the ground and sun pass none is looked up, and
  // elsewhere a material that isn't built in is enough. Code that uses the decal has to reckon
  // with null.
  if (surface.hasDecal && algorithm != DA_GroundAndSun) {
    surface.decal = m_drawer.getDecalAsset(m_face, surface.material, surface.materialId);
    if (!surface.decal)
      surface.hasDecal =
          surface.material && !Drawer::isBuiltinMaterial(surface.material->getRenderingAsset(), surface.materialId);
  }
  GStyleInfo const* const inherited = m_drawer.getDefaultNativeGStyleInfo();
  if (inherited && inherited->getCategoryId() == OST_LightingFixtureSource) surface.hasDecal = false;
}

void FaceDrawer::findTransparency() {
  Surface& surface = m_surface;
  GraphicsAPIType const api = m_drawer.getAPIType();
  bool const isVhlrOfModel = api == API_Vhlr && !m_drawer.draw_ModelAnnotation();
  // The z-buffer's answer depends on colour and decal, so both have to be settled by now.
  if (api == API_ZBuffer)
    surface.transparency = m_drawer.getMaterialTransparency(surface.material, surface.materialId, surface.color,
                                                            surface.hasDecal, surface.decal.get());
  else if ((isVhlrOfModel || api == API_Export) && surface.material)
    surface.transparency = surface.material->getTransparency();
  // In views that aren't 3D an ordinary face loses the transparency of its material, unless the
  // z-buffer is told to enforce it.
  bool const mayBeTransparent = isSurfaceOfItsOwn() || m_drawer.getViewType() == VT_3d ||
                                (api == API_ZBuffer && m_drawer.getGStyleOverrider().getEnforceTransparency());
  if (!mayBeTransparent) surface.transparency = 0;

  if (api != API_ZBuffer && !isVhlrOfModel && api != API_Export) return;
  // Added after the material's share may have been set to 0, so it counts in every view type. For
  // an ordinary face outside 3D, with material 0.4 and 0.3 added, the sum is 0.3; in 3D it is 0.7.
  surface.transparency = GContextUtil::toOne(surface.transparency + m_drawer.getExtTransp());
  if (api == API_Export) return;
  surface.isSeeThrough = m_drawer.needTransparentHiliting(surface.hasDecal);
  // Replaces the sum by a fixed value that is above 0 in both cases. So even an opaque face that
  // is highlighted this way counts as transparent in choosePass.
  if (surface.isSeeThrough) surface.transparency = surface.transparency > 0 ? 0.5f : 0.3f;
}

// Opaque surfaces are drawn first, transparent ones in a pass of their own. Those that are put off have their element
// drawn again there.
void FaceDrawer::choosePass() {
  bool const isTransparent = m_surface.transparency != 0;
  // At most one of the two holds, since one needs a transparent surface and the other an opaque
  // one. setTransparent(true) below notes on the drawer that something is left for the later pass;
  // a surface that comes too late needs no such note, having had its turn in the opaque pass.
  bool const isPutOff = isTransparent && m_drawer.draw_Opaque(),
             isTooLate = !isTransparent && m_drawer.draw_Transparent();
  switch (m_drawer.getAPIType()) {
  case API_ZBuffer:
    if (m_drawer.getOcclusionCullingMode()) {
      // What can't serve as an occluder is dropped: surfaces that stand for themselves, and faces
      // in draws of lines only or of a colour fill. Transparent ones are noted for their own pass.
      if (isSurfaceOfItsOwn() || m_drawer.getShowLinesOnly() || m_drawer.getShowColorFill() != ColorFill_None)
        drawsFace = false;
      if (drawsFace && isTransparent && m_drawer.draw_ModelDefault()) {
        m_drawer.setTransparent(true);
        drawsFace = false;
      }
      return;
    }
    // A face that is transparent only because of its highlighting stays in the opaque pass here.
    // drawSurfaceZBuffer relies on this case when it sets the switch for shadow volumes.
    if (isPutOff && m_surface.isSeeThrough && m_drawer.getDrawingAlgorithm() == DA_GroundAndSun &&
        m_drawer.getExtTransp() == 0)
      return;
    if (isPutOff) m_drawer.setTransparent(true);
    // In the z-buffer the pattern lines go with their surface, whereas in VHLR below they stay.
    // Silhouettes keep their flag in both, which is why draw tests all three flags again
    // afterwards.
    if (isPutOff || isTooLate) drawsFace = drawsFillings = false;
    return;
  case API_Vhlr:
    if (m_drawer.draw_ModelAnnotation()) return;
    // Returns with drawsFace still set: a patterned face in a flat vector print is drawn at once
    // instead of being put off.
    if (isPutOff && m_front.isPattern() && m_drawer.getCanvasAlgoType() == CanvasAlgo_VectorPrint &&
        m_drawer.getViewType() != VT_3d)
      return;
    if (isPutOff) m_drawer.setTransparent(true);
    if (isPutOff || isTooLate) drawsFace = false;
    return;
  case API_Export:
    // An export isn't split here: the surface is noted as transparent and drawn all the same.
    if (isTransparent) m_drawer.setTransparent(true);
    return;
  default: return;
  }
}

// --- Drawing

void FaceDrawer::drawStyle(bool overFillPenColor) const {
  // The switch stays on the shared style node, so whoever passes true has to call again with
  // false.
  m_drawer.styleNode()->setOverFillPenColor(overFillPenColor);
  m_drawer.drawStyleNode();
}

void FaceDrawer::draw(bool styleNodes) {
  if (!drawsFace && !drawsFillings && !drawsSilhouettes) return;
  // Silhouettes alone need neither colour nor material of the surface.
  if (drawsFace || drawsFillings)
    m_surface.color = m_face.getBGColor(m_drawer, &m_surface.material, &m_surface.materialId);
  findLineColors();
  bool const hasFillingsColor = takeColorFromFilling();
  if (drawsFace) {
    if (!hasFillingsColor && useColorsFromOrlixIni() && m_drawer.getHiliteType() == HiliteType_Prehilite)
      m_surface.color = getTrianglesPrehiliteColorFromOrlixIni();
    if (m_drawer.getAPIType() == API_ZBuffer) findDecal(hasFillingsColor);
    findTransparency();
    choosePass();
    if (!drawsFace && !drawsFillings && !drawsSilhouettes) return;
  }

  GStyleRenderNode& style = *m_drawer.styleNode();
  if (styleNodes) {
    // Only for a plane seen without perspective; on other faces the style node isn't told of a
    // pattern, though its lines may still be drawn.
    style.setFillPattern(m_front.isPattern() && m_face.getSurfaceType() == Surf_Plane &&
                         !m_drawer.getGView()->isPerspective());
    style.setSolidFill(hasSolidFilling());
    m_drawer.drawStyleNode();
  }
  gfx::ReturnAfterException const back(m_drawer);
  bool const checksOrientation = m_drawer.getCullBackFaces() && m_drawer.getDrawingAlgorithm() != DA_GroundAndSun;
  m_drawer.drawGroupNodeBegin(GFaceGroupRenderNode(&m_face, checksOrientation));
  if (drawsFillings) {
    // The group node below takes the colours of the pens, so they are chosen before it is opened.
    // m_surface.color is final by now and isn't touched by this.
    choosePen(m_front);
    choosePen(m_behind);
    bool const hidesInterior = m_front.isPattern() && !hasSolidFilling() && m_face.isTransparent();
    m_drawer.drawGroupNodeBegin(GFillingGroupRenderNode(
        &m_face, m_front.holder.get(), hasTwoPatterns() ? m_behind.holder.get() : nullptr, m_front.color,
        m_behind.color, m_surface.color, hidesInterior, m_drawer.getCanvasAlgoType() == CanvasAlgo_VectorPrint));
  }
  if (drawsFace) drawSurface(styleNodes);
  if (drawsFillings) drawPatternLines(styleNodes);
  if (drawsSilhouettes) drawSilhouettes();
  // The groups are nested, so the fillings close before the face. choosePass is done, and the flag
  // is the same as when the group was opened.
  if (drawsFillings) m_drawer.drawGroupNodeEnd(GFillingGroupEndRenderNode());
  m_drawer.drawGroupNodeEnd(GFaceGroupEndRenderNode());
  if (!styleNodes) return;
  style.setSolidFill(false);
  style.setFillPattern(false);
  m_drawer.drawStyleNode();
}

void FaceDrawer::drawMaterial(float transparency, bool advanced, RenderingAssetHolder* decal) const {
  // The node serves only to join colour and transparency into one RGBA value; it isn't drawn
  // itself.
  GColorRenderNode const color(m_surface.color, transparency);
  m_drawer.drawMaterialNode(m_surface.material, m_surface.materialId, color.getColorRGBA(), advanced, decal);
}

void FaceDrawer::drawSurface(bool styleNodes) {
  GraphicsAPIType const api = m_drawer.getAPIType();
  // The same condition guards the reset at the end. If the two came apart, the style node would
  // keep the colour of the filling for whatever is drawn next.
  bool const marksStyle = styleNodes && api != API_Export && m_front.get();
  if (marksStyle) {
    Drawer(m_drawer, m_front.get()).adjustPen();
    if (hasSolidFilling()) drawStyle(getColorFilling().isOverridden);
  }
  GFaceRenderNode const surface(&m_face);
  switch (api) {
  case API_ZBuffer: drawSurfaceZBuffer(); break;
  case API_Render: m_drawer.getTraversal()->drawMeshes(surface); break;
  case API_Vhlr:
  case API_Export: {
    // Annotation in VHLR is drawn opaque and without a material. choosePass returns early for it
    // too, so its transparency has no effect on either the pass or the colour.
    bool const isPlain = api == API_Vhlr && m_drawer.draw_ModelAnnotation();
    if (!isPlain && (api == API_Export || m_drawer.getLighting())) drawMaterial(m_surface.transparency, false, nullptr);
    m_drawer.drawColorNode(m_surface.color, isPlain ? 0 : m_surface.transparency);
    m_drawer.getTraversal()->drawMeshes(surface);
    break;
  }
  default: m_drawer.drawColorNode(m_surface.color); m_drawer.getTraversal()->drawMeshes(surface);
  }
  if (marksStyle && hasSolidFilling()) drawStyle(false);
}

void FaceDrawer::drawSurfaceZBuffer() {
  GZBufferAttrRenderNode& state = *m_drawer.zBufferAttrNode();
  float const transparency = m_surface.transparency;
  bool const isWireframe = m_drawer.getDisplayStyle() == DisplayStyle::Wireframe;
  bool const isOcclusion = m_drawer.getOcclusionCullingMode();
  if (isSurfaceOfItsOwn())
    state.setPolygonOffsetFill(transparency != 0 ? PolygonOffset_FarBack
                               : isWireframe     ? PolygonOffset_None
                                                 : PolygonOffset_Back);
  else
    state.setPolygonOffsetFill(!isOcclusion && (isWireframe || m_face.isTransparent()) ? PolygonOffset_None
                                                                                       : PolygonOffset_Back);
  // Read after the polygon offset is chosen and written back at the end, so the switches that are
  // set in between don't reach the next face.
  std::uint32_t const flags = state.getFlags();

  if (m_drawer.draw_Underlay()) state.setEnableColorAndAlphaMask(false);
  if (m_face.isTwoSidedForGraphics()) {
    // Both sides of such a face can be seen, so culling would tear holes in it, and its back needs
    // light of its own.
    state.setEnableCullFace(false);
    state.setEnableLightTwoSided(true);
  }
  state.setPolygonMode(PolygonMode_Fill, m_face.isTwoSidedForGraphics() ? FaceSide_Both : FaceSide_Front);

  if (isOcclusion) {
    m_drawer.drawColorNode(m_drawer.getRGBOcclusionCull());
    m_drawer.getTraversal()->drawMeshes(GFaceRenderNode(&m_face));
  } else {
    if (m_drawer.getLighting()) {
      state.setEnableLighting(!m_face.isMasking());
      // With a decal, only the added transparency is passed on instead of the sum. For material
      // 0.4 and 0.2 added, without transparent highlighting, that is 0.2 with a decal and 0.6
      // without; the colour node gets 0.6 in both cases.
      drawMaterial(m_surface.hasDecal ? m_drawer.getExtTransp() : transparency, m_surface.hasDecal,
                   m_surface.decal.get());
    }
    m_drawer.drawColorNode(m_surface.color, transparency);
    if (m_drawer.getDrawingAlgorithm() == DA_DepthOnly) {
      // Fills the depth buffer and nothing else: later draws are hidden by this face although it
      // leaves no colour.
      state.blendByOpacity(false);
      state.setEnableColorAndAlphaMask(false);
      state.setEnableDepthMask(true);
    } else {
      state.blendByOpacity(transparency > 0);
      state.setDrawSelfForShadowVolume(m_surface.isSeeThrough && m_drawer.getDrawingAlgorithm() == DA_GroundAndSun);
      // Tested against depth but not written to it; otherwise things behind the face that are
      // drawn later would be cut away instead of showing through.
      if (transparency > 0 || m_face.isTransparent()) state.setEnableDepthMask(false);
    }
    drawWithStencil();
  }
  state.setFlags(flags);
}

void FaceDrawer::drawWithStencil() const {
  GTraversal& traversal = *m_drawer.getTraversal();
  ElementColorFillType const fill = m_drawer.getShowColorFill();
  // Only an opaque surface marks where it hides or keeps lines. Colour fills have their own test
  // below and don't use this mark when shaders aren't in use.
  bool const marksLines = m_drawer.getPreserveLines() && !m_drawer.getShowLinesOnly() && !m_drawer.draw_Underlay() &&
                          m_surface.transparency == 0 && m_drawer.getDrawingAlgorithm() != DA_GroundAndSun;
  bool const isPseudoTransparent = m_drawer.getIsPseudoTransparent();
  // Here the node carries the wish for a stencil and the settings below are skipped.
  if (m_drawer.getUseHW()) {
    ElementColorFillStencilType const stencil = !marksLines           ? ColorFillStencil_None
                                                : hasSolidFilling()   ? ColorFillStencil_Foreground
                                                : isPseudoTransparent ? ColorFillStencil_None
                                                                      : ColorFillStencil_Background;
    return traversal.drawMeshes(GFaceRenderNode(&m_face, fill, stencil));
  }

  GZBufferAttrRenderNode& state = *m_drawer.zBufferAttrNode();
  GFaceRenderNode const surface(&m_face);
  if (fill == ColorFill_None) {
    if (marksLines) {
      // A pseudo-transparent face without a solid filling wipes the line bits where it is drawn.
      // Otherwise a solid filling writes all of lineBits, and a face without one just the upper
      // bit.
      bool const clears = !hasSolidFilling() && isPseudoTransparent;
      unsigned const mark = clears ? 0 : hasSolidFilling() ? gfx::lineBits : upperLineBit;
      GStencilOperation const operation = clears ? StencilOp_Zero : StencilOp_Replace;
      gfx::StencilSetting{gfx::lineBits, mark, 0, Stencil_Always, operation}.applyTo(&state);
    }
    return traversal.drawMeshes(surface);
  }
  // once as it is, and once darker where shadows lie
  float const light = 1 - m_drawer.getShadowIntensity();
  // For ColorFill_10 and shadow intensity 0.5 the mask is 0x80 plus the shadow bit. The first draw
  // reaches pixels where both are clear; the second, where 0x80 is clear and the shadow bit set,
  // with a channel of 200 lowered to 100. At intensity 1 the shadow bit is left out of the mask
  // and one draw covers lit and shaded pixels alike.
  unsigned const mask = findColorFillBit(fill) | (light != 0 ? gfx::shadowBit : 0);
  gfx::StencilSetting{mask, 0, mask, Stencil_Equal, StencilOp_Keep}.applyTo(&state);
  traversal.drawMeshes(surface);
  if (light == 0) return;
  GColorRenderNode const color = *m_drawer.colorNode();
  auto const darken = [light](int channel) { return COLORREF(float(channel) * light); };
  // COLORREF holds red in the lowest byte. Each product is cut to a whole number before it is
  // shifted, so no fraction spills into the neighbouring channel.
  m_drawer.drawColorNode(darken(color.getR()) | darken(color.getG()) << 8 | darken(color.getB()) << 16);
  state.setStencilFunction(Stencil_Equal, gfx::shadowBit, mask);
  traversal.drawMeshes(surface);
}

void FaceDrawer::setupStencilOfLines(GZBufferAttrRenderNode& state) const {
  state.setEnableLighting(false);
  // Lines lie on the surface that has just been drawn, so its depth is kept. Surfaces of their own
  // and draws of lines only leave the depth mask as it was.
  if (!isSurfaceOfItsOwn() && !m_drawer.getShowLinesOnly()) state.setEnableDepthMask(false);
  if (m_drawer.getUseHW() && !m_drawer.getViewportInfo().getShadows()) return;
  if (ElementColorFillType const fill = m_drawer.getShowColorFill(); fill != ColorFill_None) {
    unsigned const mask = findColorFillBit(fill);
    gfx::StencilSetting{mask, 0, mask, Stencil_Equal, StencilOp_Keep}.applyTo(&state);
  } else if (m_drawer.getPreserveLines()) {
    GStencilOperation depthFail, depthPass;
    // Read before preservedLines is applied, so that the earlier operation for a failed depth test
    // can be carried over whatever that setting brings along. Lines that pass both tests leave
    // their mark by Replace.
    state.getStencilOperation(&depthFail, &depthPass);
    gfx::preservedLines.applyTo(&state);
    state.setStencilOperation(StencilOp_Keep, depthFail, StencilOp_Replace);
  }
}

void FaceDrawer::drawPatternLines(bool styleNodes) {
  bool const isZBuffer = m_drawer.getAPIType() == API_ZBuffer;
  GZBufferAttrRenderNode& state = *m_drawer.zBufferAttrNode();
  std::uint32_t const flags = state.getFlags();
  if (isZBuffer) setupStencilOfLines(state);
  {
    Drawer drawer(m_drawer, m_front.get());
    drawer.adjustPen();
    if (styleNodes) drawStyle(m_front.isOverridden);
    if (isZBuffer) drawer.drawLineWidthNodeRoundLinesEnd(false);

    // If this is false and there is no dynamic full redraw, the pattern as a whole is left as it
    // stands and only the lines that are picked are drawn over it.
    bool const isStill = !m_drawer.getRbDraw() && (!m_drawer.getChangingHilite() || m_face.getDatumSurface());
    if (isStill || m_drawer.getDynamicFullRedraw()) {
      auto const drawLines = [&](Filling const& filling, bool isBackground) {
        m_drawer.getTraversal()->drawFillingLines(
            GFaceFillingRenderNode(filling.get(), drawer.getCrPen_ScreenSized(), isBackground));
      };
      // The pattern behind goes first, so that lines of the front one come to lie on it.
      if (hasTwoPatterns()) drawLines(m_behind, true);
      drawLines(m_front, false);
    }
    drawPickedLines();
    if (isZBuffer) drawer.drawLineWidthNodeRoundLinesEnd(true);
    if (styleNodes) drawStyle(false);
  }
  if (isZBuffer) state.setFlags(flags);
}

// Single lines that picks name
void FaceDrawer::drawPickedLines() {
  Arr<int> tags;
  // getTagArr looks at the current stretch of picks, so it is asked only when picks are kept, and
  // it gives false if they name no line. A face without a valid tag can't be on a pick's path.
  if (!m_drawer.getKeepPicksInfo() || m_face.getTag() < 0 || !m_drawer.getTagArr(&tags)) return;
  for (int const tag : tags) {
    if (tag < 0) return dbgWarn(8, {"GraphUtil/FaceDrawer", 959}, "Negative tag received by GFilling");
    // A drawer for each line, built with the line's tag, so the pen can differ from that of the
    // rest of the pattern, as for a highlighted line. Only lines of m_front are looked for.
    Drawer drawer(m_drawer, m_front.get(), 1, &tag);
    drawer.adjustPen();
    drawer.drawColorNode(drawer.getCrPen_PenColor());
    m_drawer.getTraversal()->drawFillingLines(GFaceFillingLineRenderNode(m_front.holder.get(), tag));
  }
}

void FaceDrawer::drawSilhouettes() {
  Drawer drawer(m_drawer);
  // Has to be set before the pen is adjusted, since the pen is to be that of a silhouette and not
  // of the face. It is set on a drawer of its own, so m_drawer stays as it is.
  drawer.setNodeIsLocalSilhouette(true);
  drawer.adjustPen();
  constexpr ElementId styleWithHiddenSilhouettes(-4000010);
  // Wireframe hides nothing, and a two-sided face can be seen from behind, so their hidden
  // silhouettes are drawn too. The node takes the opposite: true to leave the hidden ones out.
  bool const showsHidden = m_drawer.getDisplayStyle() == DisplayStyle::Wireframe || m_face.isTwoSidedForGraphics() ||
                           m_face.getRenderStyleId() == styleWithHiddenSilhouettes;
  m_drawer.getTraversal()->drawLines(GFaceSilhouettesRenderNode(&m_face, !showsHidden));
}
