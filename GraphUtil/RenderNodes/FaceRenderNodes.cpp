#include "GraphUtil/RenderNodes/FaceRenderNodes.h"
#include "GNodes/Faces/GFace.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "GraphUtil/Views/GView.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"

gfx::SharedMesh::SharedMesh(FacetedTopology const& mesh)
  : m_mesh(FacetedTopology::createFacetedTopology(mesh.getOptions())) {
  m_mesh->assign(mesh);
}
gfx::SharedMesh::~SharedMesh() = default;

bool GFaceRenderNode::checkFaceOrientation(GFace const& face, GView const* view) {
  if (!view) return true;
  if (view->getProjectionMethodType() == Projection_Parallel) {
    XYZ toViewer;
    view->getViewVectors(nullptr, nullptr, toViewer.data());
    if (view->getReflected()) toViewer = -toViewer;
    return !face.isCulledForDirection(toViewer.data(), true) && !face.isEdgeOn(toViewer.data());
  }
  if (!face.isPlanar() || face.isTwoSidedForGraphics()) return true;
  XYZ point, normal, toEye;
  if (face.evaluateAtReferencePoint(point.data(), nullptr, normal.data()) != ErrNone) return true;
  view->getViewDirThruPointInLocalCoords(point.data(), toEye.data());
  return !(normal.dot(toEye) < 1e-9);
}

bool GFaceRenderNode::checkFaceSize(GFace const& face, GView const* view) {
  Envelope envelope;
  double middle[2], size[2];
  if (face.getUVEnvelope(&envelope) != ErrNone || envelope.getCenter(middle) != ErrNone ||
      envelope.getDimensions(&size[0], &size[1]) != ErrNone)
    return false;
  if (!view) return true;
  XYZ point, derivatives[2];
  face.evaluate(middle, point.data(), reinterpret_cast<double(*)[3]>(derivatives), nullptr);
  XYZ origin;
  view->localToPage(point.data(), origin.data());
  for (int i = 0; i < 2; ++i) {
    XYZ end = point + size[i] * derivatives[i];
    view->localToPage(end.data(), end.data());
    if ((end - origin).dot(end - origin) >= 1) return true;
  }
  return false;
}

bool GFaceFillingRenderNode::prepareDraw(GRenderOutput* output) const {
  GGeomContext const& context = *output->getGeomContext();
  // GFilling and its face: small ones in perspective views
  return !context.getTooSmall() && !context.getBackOriented();
}
// GFilling: the colour blended for its density
void GFaceFillingRenderNode::getLnColor(GRenderOutput*, COLORREF* color) const { *color = gfx::noColor; }
