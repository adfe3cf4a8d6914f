/*
 * Draws what a photo renderer needs: faces and meshes with their materials, imposters, and a light
 * for an element's first line. drawGElement sets the state that the other methods read while the
 * element's content is walked: whether polygons are unwanted, and whether the light was already
 * drawn. For surfaces the material goes to the drawer apart from the geometry.
 */
#include "GraphUtil/Traversal/GTraversalRender.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Placement/GImposter.h"
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Drawer/FaceDrawer.h"
#include "GraphUtil/Traversal/DrawingScopes.h"
#include "platform/foundation/TemporaryValueSetter.h"

using gfx::NodeDrawer;

void GTraversalRender::drawGElement(GElement const& element) {
  // The wish is handed down: an element inside one without polygons is without them too, whatever
  // it says itself. The setter limits this to the walk below.
  bool const isWithout = m_noPolygonsInPhotoRenderer || element.getNoPolygonsInPhotoRenderer();
  TemporaryValueSetter<bool> const inside(m_noPolygonsInPhotoRenderer, isWithout);
  // Must be cleared before the content is walked, or the light of an earlier element would
  // suppress this one's.
  m_lightSourceDrawn = false;
  GTraversalBase::drawGElement(element);
}

// The mark may come from an element around or from the node itself; the drawer's
// ignoreNoPolygonsInPhotoRenderer overrules both.
bool GTraversalRender::isLeftOut(GNode const& node) const {
  return (m_noPolygonsInPhotoRenderer || node.getNoPolygonsInPhotoRenderer()) &&
         !getDrawer().ignoreNoPolygonsInPhotoRenderer();
}

// --- Surfaces

void GTraversalRender::drawGFace(GFace const& face) {
  enter(GNodeType::GFace);
  if (!GFace::isFaceVisible(&face) || face.getDatumSurface()) return;
  NodeDrawer drawer(*this, &face);
  if (drawer.skipGNodeByPick() || isLeftOut(face)) return;
  drawer.adjustPen();
  COLORREF color = gfx::noColor;
  ElementId materialId;
  Material const* const material =
      drawer.getMaterial(face.getRenderStyleId(), drawer.getGStyleId(&face), &color, &materialId);
  ElementId decalsMaterialId;  // not used here: the decal lies on the face's own
  auto const decal = drawer.getDecalAsset(face, material, decalsMaterialId);
  // Goes out before the face, so that the material and decal are in force when the FaceDrawer
  // draws.
  drawer.drawMaterialNode(material, materialId, color, false, decal.get());

  FaceDrawer faceDrawer(face, &drawer);
  faceDrawer.setupFillings(true);
  faceDrawer.drawsFace = true;
  faceDrawer.drawsFillings = faceDrawer.shouldDrawFillings(true);
  faceDrawer.draw(false);
}

void GTraversalRender::drawGPolyMesh(GPolyMesh const& mesh) {
  enter(GNodeType::GPolyMesh);
  NodeDrawer drawer(*this, &mesh);
  if (drawer.skipGNodeByPick() || isLeftOut(mesh)) return;
  drawer.adjustPen();
  ElementId gStyle = drawer.getGStyleId(&mesh), materialId;
  // The mesh's interior style steps in only when the drawer finds no valid one. The material is
  // looked up with the result, so this has to come first.
  if (!gStyle.isValid()) gStyle = mesh.getInteriorGStyleID();
  COLORREF color = gfx::noColor;
  Material const* const material = drawer.getMaterial(mesh.getMaterialID(), gStyle, &color, &materialId);
  drawer.drawColorNode(color);
  drawer.drawMaterialNode(material, materialId, color, false, nullptr);
  drawer.drawGeomNode(GRawTopolRenderNode(mesh.getFacetedTopology(), true));
}

// --- Lights and imposters

void GTraversalRender::drawGLine(GLine const& line) {
  NodeDrawer drawer(*this, &line);
  drawer.adjustPen();
  // Of an element with three lines, the first draws the light and sets m_lightSourceDrawn; the
  // other two end here.
  if (!drawer.getDrawLightSource() || m_lightSourceDrawn) return;
  enter(GNodeType::GLine);
  // There is no imposter node for a light, so the first argument is null, and the asset and the
  // place, the line's origin, are made here. drawGImposter does the reverse: it gives the node and
  // leaves these null.
  drawer.drawImposterNode(GImposterRenderNode(nullptr,
                                              new RenderingAsset("GenericPhotometricLight", RenderingAssetType::Light),
                                              new Trf(XYZ(line.getOrigin())), ElementId()));
  m_lightSourceDrawn = true;
}

void GTraversalRender::drawGImposter(GImposter const& imposter) {
  if (!imposter.getAsset()) return;
  // Adds to both counts itself instead of calling enter, and only once the imposter is known to
  // have an asset.
  count(VisitedGNodes);
  count(DrawnGNodes);
  NodeDrawer drawer(*this, &imposter);
  if (drawer.skipGNodeByPick()) return;
  drawer.adjustPen();
  drawer.drawImposterNode(GImposterRenderNode(&imposter, nullptr, nullptr, ElementId()));
}
