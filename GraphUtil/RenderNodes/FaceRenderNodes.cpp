#include "GraphUtil/RenderNodes/FaceRenderNodes.h"
#include "GNodes/Faces/GEdge.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GRenderOutput.h"
#include "GraphUtil/FacetedTopology/FacetedTopology.h"
#include "GraphUtil/Views/GView.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Vec.h"
#include <cmath>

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
    if (view->isSeenFromBehind()) toViewer = -toViewer;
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
  face.evaluate(middle, point.data(), gfx::toArrays(derivatives), nullptr);
  XYZ origin;
  view->localToPage(point.data(), origin.data());
  for (int i = 0; i < 2; ++i) {
    XYZ end = point + size[i] * derivatives[i];
    view->localToPage(end.data(), end.data());
    if ((end - origin).dot(end - origin) >= 1) return true;
  }
  return false;
}

void gfx::getFacePageEnvelope(GFace const& face, GView const& view, Envelope& envelope) {
  if (!face.isActive()) return;
  Outline box;
  for (ConstGEdgeIter it(&face); !it.isDone(); it.increment()) {
    XYZ point;
    int const side = it.data()->whichFace(&face);
    for (int i = 0; i < it.data()->numEdgePnts(); ++i) {
      it.data()->getEdgePntXyz(i, point.data(), side);
      box.addPoint(point.data());
    }
  }
  for (int i = 0; i < 8; ++i) {
    XYZ onPage;
    view.localToPage(box.getCorner(i).data(), onPage.data());
    envelope.updateEnvelopeForPnt(onPage.data());
  }
}

// In perspective views faces far away have hatches that nobody could see.
bool GFaceFillingRenderNode::prepareDraw(GRenderOutput* output) const {
  GGeomContext const& context = *output->getGeomContext();
  if (context.getTooSmall() || context.getBackOriented()) return false;
  GFace const* const face = getFace();
  GView const* const view = output->getGView();
  if (!face || !view || !view->isPerspective() || face->getSurfaceType() == Surf_Revolution) return true;
  Envelope onPage;
  gfx::getFacePageEnvelope(*face, *view, onPage);
  double width = 0, height = 0;
  onPage.getDimensions(&width, &height);
  return !(std::hypot(width, height) < 2);
}

void GFaceFillingRenderNode::getLnColor(GRenderOutput* output, COLORREF* color) const {
  GGeomContext const& context = *output->getGeomContext();
  GFillingGroupRenderNode const& group = context.getGroups().getGFillingGroupRenderNode();
  COLORREF const lines = getIsBackground() ? group.getBgLnColor() : group.getLnColor();
  double const weight = getFilling().getLineColorWeight(output->getGView(), context.getRealPageLineWidth());
  if (weight >= 1) {
    *color = lines == output->getColorNode().getColor() ? gfx::noColor : lines;
    return;
  }
  bool const isOnFilling = !getIsBackground() && group.getBackgroundFilling();
  *color = getFilling().getBlendedColor(weight, lines,
                                        isOnFilling ? context.getBgColorDueToBgFilling() : group.getBgColor());
}

GFaceFillingLineRenderNode::GFaceFillingLineRenderNode(GFillingHolder* holder, int tag)
  : Command(RNT_FaceFillingLine, gfx::NodePtr<GFilling>(holder->getFilling())), m_holder(holder), m_tag(tag) {}
