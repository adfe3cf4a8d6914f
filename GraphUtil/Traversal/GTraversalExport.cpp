/*
 * Draws edges, faces and meshes for an export. Each method makes a NodeDrawer for its node, finds
 * the style, colour or material, and hands the geometry on: edges by stretches to drawGEdgeImpl,
 * faces to a FaceDrawer, meshes as one render node. How far a node gets depends on m_fullDraw and
 * on the passes that the drawer is in.
 */
#include "GraphUtil/Traversal/GTraversalExport.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GraphUtil/Drawer/FaceDrawer.h"
#include "GraphUtil/Materials/Material.h"
#include "GraphUtil/Traversal/DrawingScopes.h"

using gfx::NodeDrawer;

// All of them, wherever they are seen from
void GTraversalExport::drawGEdge(GEdge const& edge) {
  if (!m_fullDraw) return;
  enter(GNodeType::GEdge);
  gfx::FaceTags const tags(edge);
  NodeDrawer drawer(*this, &edge, tags.count, tags.tags);
  RetouchTableRec const* record = nullptr;
  ElementId const gStyle = drawer.getGStyleIdAndRetouchTableRec(&record, RetouchTableKey::getPartFromEdge(&edge));
  // The style may change along an edge, so drawGEdgeImpl runs once for each stretch, with its
  // style and range.
  gfx::forEachStretch(drawer, gStyle, record,
                      [&](ElementId style, double const* range) { drawGEdgeImpl(edge, style, range); });
}

void GTraversalExport::drawGFace(GFace const& face) {
  enter(GNodeType::GFace);
  if (!GFace::isFaceVisible(&face)) return;
  NodeDrawer drawer(*this, &face);
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  FaceDrawer faceDrawer(face, &drawer);
  faceDrawer.setupFillings(!drawer.getIsVHLR());
  faceDrawer.drawsFace = true;
  // Without getHlr only the face itself is drawn, and shouldDrawFillings and shouldDrawSilhouettes
  // aren't even asked.
  faceDrawer.drawsFillings = drawer.getHlr() && faceDrawer.shouldDrawFillings(false);
  faceDrawer.drawsSilhouettes = drawer.getHlr() && faceDrawer.shouldDrawSilhouettes();
  faceDrawer.draw(drawer.needGStyles());
}

void GTraversalExport::drawGPolyMesh(GPolyMesh const& mesh) {
  enter(GNodeType::GPolyMesh);
  NodeDrawer drawer(*this, &mesh);
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  ElementId gStyle = drawer.getGStyleId(&mesh), materialId;
  if (!gStyle.isValid()) gStyle = mesh.getInteriorGStyleID();
  COLORREF color = gfx::noColor, fillColor = gfx::noColor;
  Material const* const material = drawer.getMaterial(mesh.getMaterialID(), gStyle, &color, &materialId);
  if (mesh.getAllowSolidFillPatternOverride() && !drawer.drawAdvancedMaterial())
    drawer.getGStyleOverrider().getFillPenColor(GStyleType_Projection, FgOrBkg_Foreground, &fillColor);
  if (gfx::isColor(fillColor)) color = fillColor;

  // Transparent meshes wait for their own pass
  float const transparency = material ? material->getTransparency() : 0;
  // No material counts as transparency 0. A mesh with 0.4 only sets the drawer's transparent flag
  // in the default pass and returns; one with 0 returns in the transparent pass.
  if (transparency == 0 && drawer.draw_ModelTransparent()) return;
  if (transparency != 0 && drawer.draw_ModelDefault()) {
    drawer.setTransparent(true);
    return;
  }
  if (!drawer.draw_Faces()) return;
  if (drawer.getLighting() || m_fullDraw) drawer.drawMaterialNode(material, materialId, color, false, nullptr);
  drawer.drawColorNode(color, transparency);
  drawMeshes(GPolymeshRenderNode(&mesh));
}
