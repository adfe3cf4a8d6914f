/*
 * Draws polygon meshes in three ways, chosen by the kind of context. GDI gets lines only, while
 * VHLR and z-buffer contexts first let findSurface work out material, colour and transparency,
 * then ask isDrawnInThisPass whether the surface is due now. The edges come after the surface, so
 * that they lie on it, and the marks of highlighted vertices and edges come last. The z-buffer way
 * changes the shared attribute node of the drawer and puts its flags back at the end.
 */
#include "GNodes/Meshes/GPolyMesh.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/Traversal/DrawingScopes.h"
#include "GraphUtil/Traversal/GTraversalBase.h"
#include "gensrc/DebugModes.h"

// Meshes: the surface, where the context draws surfaces, and then the edges.

using gfx::NodeDrawer;

namespace {

// What findSurface has worked out for one mesh, read by the drawing functions below. The material
// may be null, with the colour still to be used.
struct Surface {
  Material const* material = nullptr;
  ElementId materialId;
  COLORREF color = gfx::noColor;
  bool isAdvanced = false;    // drawn with all that the material says, not only in its colour
  bool isSeeThrough = false;  // so that what is highlighted doesn't hide the rest
  float transparency = 0;     // 0 opaque ... 1
};

Surface findSurface(Drawer const& drawer, GPolyMesh const& mesh) {
  bool const isZBuffer = drawer.getAPIType() == API_ZBuffer;
  ElementId gStyle = drawer.getGStyleId(&mesh);
  // A style that the drawer has for the mesh goes before the interior style of the mesh itself.
  if (!gStyle.isValid()) gStyle = mesh.getInteriorGStyleID();
  Surface surface;
  surface.material = drawer.getMaterial(mesh.getMaterialID(), gStyle, &surface.color, &surface.materialId);
  // Only a z-buffer context can draw a material in full, and it doesn't when only depth is asked
  // for or the material is a built-in one.
  if (isZBuffer)
    surface.isAdvanced = drawer.drawAdvancedMaterial() && drawer.getDrawingAlgorithm() != DA_DepthOnly &&
                         !Drawer::isBuiltinMaterial(surface.material ? surface.material->getRenderingAsset() : nullptr,
                                                    surface.materialId);

  float transparency = 0;
  // The transparency of the material counts in 3D views only. That of the element is added in any
  // view.
  if (drawer.getViewType() == VT_3d) {
    if (isZBuffer)
      transparency = drawer.getMaterialTransparency(surface.material, surface.materialId, surface.color,
                                                    surface.isAdvanced, nullptr);
    else if (surface.material) transparency = surface.material->getTransparency();
  }
  transparency += drawer.getExtTransp();
  // The small addition keeps the sum from being 0 for an opaque material, because
  // isDrawnInThisPass takes exactly 0 for opaque and would put the mesh in the wrong pass.
  if (mesh.getUseTransparency() && drawer.getUseNativeColors()) transparency += 0.001f;
  // A material at 0.7 and an element at 0.6 add up to 1.3, which is outside the range of the
  // field.
  surface.transparency = GContextUtil::toOne(transparency);
  surface.isSeeThrough = drawer.needTransparentHiliting(surface.isAdvanced);
  // The highlight replaces the sum: a surface that had 0.8 gets 0.5, an opaque one 0.3. Neither is
  // 0, so the mesh now counts as transparent.
  if (surface.isSeeThrough) surface.transparency = surface.transparency > 0 ? 0.5f : 0.3f;
  return surface;
}

// Opaque surfaces are drawn first, transparent ones in a pass of their own. Those that are put off have their element
// drawn again there.
bool isDrawnInThisPass(Drawer& drawer, Surface const& surface) {
  if (drawer.getDrawRetouched()) return false;  // only lines
  // Opaque surfaces are drawn in any pass but the transparent one.
  if (surface.transparency == 0) return !drawer.draw_Transparent();
  // A surface that is transparent only through its highlight doesn't wait in the ground and sun
  // algorithm, so that it isn't missing there.
  bool const isShadowOfHighlighted = drawer.getAPIType() == API_ZBuffer && surface.isSeeThrough &&
                                     drawer.getDrawingAlgorithm() == DA_GroundAndSun && drawer.getExtTransp() == 0;
  // If this pass has no opaque surfaces it is the transparent one's turn, and there is nothing to
  // wait for.
  if (!drawer.draw_Opaque() || isShadowOfHighlighted) return true;
  drawer.setTransparent(true);
  return false;
}

// The colour that an override fills surfaces with; gfx::noColor: there is none, or it isn't for this mesh
COLORREF findFillColor(Drawer const& drawer, GPolyMesh const& mesh) {
  COLORREF color = gfx::noColor;
  if (mesh.getAllowSolidFillPatternOverride())
    drawer.getGStyleOverrider().getFillPenColor(GStyleType_Projection, FgOrBkg_Foreground, &color);
  return gfx::isColor(color) ? color : gfx::noColor;
}

void drawMaterial(Drawer& drawer, Surface const& surface, COLORREF color, float transparency) {
  // The colour node isn't drawn; it serves to pack colour and transparency into one RGBA value.
  drawer.drawMaterialNode(surface.material, surface.materialId, GColorRenderNode(color, transparency).getColorRGBA(),
                          surface.isAdvanced, nullptr);
}

// On z-buffer contexts
void drawSurface(GTraversal& traversal, GPolyMesh const& mesh, Surface const& surface) {
  Drawer& drawer = traversal.getDrawer();
  GZBufferAttrRenderNode& state = *drawer.zBufferAttrNode();
  float const transparency = surface.transparency;
  COLORREF const fill = findFillColor(drawer, mesh);
  bool const isFilled = fill != gfx::noColor;
  if (drawer.getDisplayStyle() == DisplayStyle::Wireframe) {
    // A wireframe shows no surface unless an override fills it.
    if (!isFilled) return;
    drawer.drawColorNode(fill, transparency);
  } else {
    COLORREF color = surface.color;
    bool const isLit = drawer.getLighting(), isFlat = drawer.useFlatColors();
    if (isLit) {
      state.setEnableLighting(true);
      // An advanced material keeps its own look, so the fill replaces the colour only of simple
      // ones.
      if (isFilled && !drawer.drawAdvancedMaterial()) color = fill;
      // surface.transparency already includes what the material has. An advanced material is sent
      // with the part of the element alone.
      drawMaterial(drawer, surface, color, surface.isAdvanced ? drawer.getExtTransp() : transparency);
    }
    if (drawer.getHlr() || isFlat)
      drawer.drawColorNode(isFilled ? fill : isLit || isFlat ? color : drawer.getBkColor(), transparency);
  }

  bool const isDepthOnly = drawer.getDrawingAlgorithm() == DA_DepthOnly;
  state.blendByOpacity(!isDepthOnly && transparency > 0);
  // The depth-only algorithm writes depth and no colour. Otherwise a transparent surface writes no
  // depth, or it would block things behind it that are drawn later.
  if (isDepthOnly) {
    state.setEnableDepthMask(true);
    state.setEnableColorAndAlphaMask(false);
  } else if (transparency > 0) state.setEnableDepthMask(false);
  // what is behind it is seen through it, and may lie in its shadow
  state.setDrawSelfForShadowVolume(surface.isSeeThrough && drawer.getDrawingAlgorithm() == DA_GroundAndSun);
  // Read after the depth-only case above, so what is put back below keeps the masks that case has
  // set. In the underlay the mesh is drawn without colour.
  bool const colorMask = state.getEnableColorMask(), alphaMask = state.getEnableAlphaMask();
  if (drawer.draw_Underlay()) state.setEnableColorAndAlphaMask(false);
  traversal.drawMeshes(GPolymeshRenderNode(&mesh));
  state.setEnableColorMask(colorMask);
  state.setEnableAlphaMask(alphaMask);
}

void drawBoundaryAndSilhouettes(GTraversal& traversal, GPolyMesh const& mesh) {
  traversal.drawLines(GPolymeshBoundaryRenderNode(&mesh));
  if (DebugModes::EmulatePolymeshSilhouettesInstancing.isOn())  // else the command before does both
    traversal.drawLines(GPolymeshSilhouettesRenderNode(&mesh));
}

void drawInternalEdges(GTraversal& traversal, GPolyMesh const& mesh, bool withColor) {
  ElementId const gStyle = mesh.getInteriorGStyleID();
  // With no interior style the internal edges go out with the pen that is already set.
  if (!gStyle.isValid()) return traversal.drawLines(GPolymeshInternalEdgesRenderNode(&mesh));
  if (traversal.getDrawer().isGStyleExcluded(gStyle)) return;
  // The drawer keeps a pointer to this, so it has to be declared first. The drawer has no node: it
  // is there to hold another pen for the length of this function.
  GStyleInfo const info(gStyle);
  NodeDrawer drawer(traversal, nullptr);
  drawer.setDefaultNativeGStyleInfo(&info);
  drawer.adjustPen();
  // Contexts with surfaces need the pen colour as a colour node as well. GDI passes false and goes
  // by the pen.
  if (withColor) drawer.drawColorNode(drawer.getCrPen_PenColor(), 0);
  traversal.drawLines(GPolymeshInternalEdgesRenderNode(&mesh));
}

void drawEdgesOnSurface(GTraversal& traversal, GPolyMesh const& mesh) {
  Drawer& drawer = traversal.getDrawer();
  // Visibility data for single edges keeps the edges even in a mesh that asks for no boundary and
  // silhouettes.
  bool const hasEdges = !mesh.getDoNotDisplayBoundaryAndSilhouets() || mesh.getDoUseEdgeVisibilityData();
  if (!hasEdges || !drawer.getHlr() || !drawer.draw_Lines() || drawer.dontDrawLines()) return;
  // Transparency 0 keeps the lines opaque, whatever the surface under them was drawn with.
  drawer.drawColorNode(drawer.getCrPen_PenColor(), 0);
  drawBoundaryAndSilhouettes(traversal, mesh);
  drawInternalEdges(traversal, mesh, true);
}

}

void GTraversalBase::drawGPolyMesh(GPolyMesh const& mesh) {
  bool const isShown = enter(GNodeType::GPolyMesh);
  bool const isPrehilited = getDrawer().getHiliteCode() == HiliteCode_Prehilite;
  if (!isShown || (mesh.getDoNotPrehighlight() && isPrehilited)) return;
  NodeDrawer drawer(*this, &mesh);
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  switch (drawer.getAPIType()) {
  case API_ZBuffer: drawGPolyMeshZBuffer(mesh); break;
  case API_Vhlr: drawGPolyMeshVhlr(mesh); break;
  default: drawGPolyMeshGdi(mesh);
  }
  if (!hasMarks(mesh)) return;
  Arr<int> tags;
  drawer.getTagArr(&tags);
  // A tag that is neither vertex nor edge is passed over without a warning, and the remaining ones
  // are still marked.
  for (int const tag : tags) {
    double ends[2][3];
    if (mesh.isVertex(tag)) {
      mesh.getVertex(tag, ends[0]);
      drawEndPoint(ends[0], tag);
    } else if (mesh.isEdge(tag)) {
      mesh.getEdge(tag, ends[0], ends[1]);
      drawRawLine(ends, tag);
    }
  }
}

void GTraversalBase::drawGPolyMeshGdi(GPolyMesh const& mesh) {
  if (mesh.getDoNotDisplayBoundaryAndSilhouets() || getDrawer().dontDrawLines()) return;
  drawBoundaryAndSilhouettes(*this, mesh);
  // A prehighlighted mesh shows only its outline on GDI.
  if (getDrawer().getHiliteCode() != HiliteCode_Prehilite) drawInternalEdges(*this, mesh, false);
}

void GTraversalBase::drawGPolyMeshVhlr(GPolyMesh const& mesh) {
  Drawer& drawer = getDrawer();
  Surface const surface = findSurface(drawer, mesh);
  // This says that the mesh allows a fill, not that there is one. If the override has no colour,
  // the background colour takes its place below.
  bool const isFilled = mesh.getAllowSolidFillPatternOverride();
  COLORREF color = surface.color;
  if (isFilled && !drawer.drawAdvancedMaterial()) {
    color = findFillColor(drawer, mesh);
    if (color == gfx::noColor) color = drawer.getBkColor();
  }
  bool const isWireframe = drawer.getDisplayStyle() == DisplayStyle::Wireframe;
  // isDrawnInThisPass stands first because it may have to put the surface off; after draw_Faces()
  // it could be skipped.
  if (isDrawnInThisPass(drawer, surface) && drawer.draw_Faces() && (!isWireframe || isFilled)) {
    if (!isWireframe && drawer.getLighting()) drawMaterial(drawer, surface, color, surface.transparency);
    // With neither fill, lighting nor flat colours the surface only covers what is behind it.
    if (!isWireframe && !isFilled && !drawer.getLighting() && !drawer.useFlatColors()) color = drawer.getBkColor();
    if (isWireframe || drawer.getHlr()) drawer.drawColorNode(color, surface.transparency);
    drawMeshes(GPolymeshRenderNode(&mesh));
  }
  drawEdgesOnSurface(*this, mesh);
}

void GTraversalBase::drawGPolyMeshZBuffer(GPolyMesh const& mesh) {
  Drawer& drawer = getDrawer();
  GZBufferAttrRenderNode& state = *drawer.zBufferAttrNode();
  state.setPolygonOffsetFill(PolygonOffset_Back);
  // Changes to the flags from here on are undone by the last line, so don't return in between.
  std::uint32_t const flags = state.getFlags();
  state.setEnableCullFace(false);
  state.setEnableLightTwoSided(true);
  state.setPolygonMode(PolygonMode_Fill, FaceSide_Both);
  // For occlusion culling the mesh is drawn in one plain colour, with no material, passes or
  // edges.
  if (drawer.getOcclusionCullingMode()) {
    drawer.drawColorNode(drawer.getRGBOcclusionCull(), 0);
    drawMeshes(GPolymeshRenderNode(&mesh));
  } else {
    Surface const surface = findSurface(drawer, mesh);
    // A mesh that follows the mouse shows only its edges, unless temporary graphics use the
    // z-buffer.
    bool const followsMouse = drawer.getRbDraw() && !drawer.getUseZBufferTemporaryGraphics();
    if (isDrawnInThisPass(drawer, surface) && !followsMouse && drawer.draw_Faces()) drawSurface(*this, mesh, surface);
    // drawSurface may have switched lighting on, which would shade the lines.
    state.setEnableLighting(false);
    drawEdgesOnSurface(*this, mesh);
  }
  if (Drawer::getDrawPolyNormals()) drawer.drawNormals(mesh.getFacetedTopology());
  state.setFlags(flags);
}
