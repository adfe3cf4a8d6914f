/*
 * Computes the transform that keeps a node at a chosen size, place and orientation while the view
 * changes. computeTrf sets the rotation, brings the position into the model, asks the view for the
 * scale there and lets partialComputeTrf combine them. The position has to be converted before the
 * scale is asked for, as the scale is taken at that point.
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GraphUtil/Views/GView.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/objects/MemberList.h"
#include <algorithm>

DEFINE_STORED_CLASS(GScreenPlacer) {
  list.base<GNode>();
  list.version(3);
  list.member("m_oGNode", &GScreenPlacer::m_oGNode);
  list.member("m_position", &GScreenPlacer::m_position);
  list.member("m_modelSizeForAdaptiveScaling", &GScreenPlacer::m_modelSizeForAdaptiveScaling);
  list.member("m_positionControl", &GScreenPlacer::m_positionControl);
  list.member("m_orientationControl", &GScreenPlacer::m_orientationControl);
  list.member("m_scaleControl", &GScreenPlacer::m_scaleControl);
}

// The owned node stays behind, so a copy holds null until acquireGNode gives it one.
GScreenPlacer::GScreenPlacer(GScreenPlacer const& other)
  : GNode(other), m_modelSizeForAdaptiveScaling(other.m_modelSizeForAdaptiveScaling),
    m_positionControl(other.m_positionControl), m_orientationControl(other.m_orientationControl),
    m_scaleControl(other.m_scaleControl) {
  std::copy_n(other.m_position, 3, m_position);
}

void GScreenPlacer::dump(ADumpContext& out) const {
  GNode::dump(out);
  auto indent = out.addIndent(2);
  if (m_oGNode) m_oGNode->dump(out);
}

// trf is overwritten from the start and may be half built when the result is false.
bool GScreenPlacer::computeTrf(GView const& view, Trf& trf) const {
  trf = Trf();
  if (m_orientationControl == Orientation_Screen) {
    XYZ right, up, toViewer;
    view.getViewVectors(right.data(), up.data(), toViewer.data());
    trf = Trf(right, up, toViewer, XYZ());
  } else if (m_orientationControl != Orientation_Model) {
    dbgWarn(8, "GNodes/GScreenPlacer", "Invalid OrientationControl!");
    return false;
  }

  XYZ position(m_position);
  double const footOfSheet = view.screenFtToPageScale();
  if (m_positionControl == Position_Sheet) {
    double page[2][3];
    view.getPageRect(page);
    // The sign picks the corner of the page: at 96 page units to a foot, -0.5 becomes 48 units
    // below the second corner's coordinate, and 0.5 lies 48 above the first's.
    for (int i = 0; i < 3; ++i) position[i] = position[i] * footOfSheet + page[position[i] < 0][i];
    view.pageToLocal(position.data(), position.data());
  }

  double scale;
  if (!view.computeScreenScale(m_scaleControl, position, &scale)) return false;
  if (m_scaleControl != ScaleControl_Model) scale *= footOfSheet;  // the node is drawn in feet of the sheet
  return partialComputeTrf(position, scale, trf);
}

bool GScreenPlacer::partialComputeTrf(XYZ const& position, double scale, Trf& trf) const {
  // Scaling comes before the translation because Position_Center derives its translation from the
  // scaled transform.
  trf.scaleLeft(scale);
  switch (m_positionControl) {
  case Position_Sheet:
  case Position_Model: trf.setTranslation(position); return true;
  // With scale 2 and no rotation, a point at 3 maps to 6, so the translation is -3 and the point
  // lands on 3 again.
  case Position_Center: trf.setTranslation(position - trf.transformVector(position)); return true;  // that point stays
  }
  dbgWarn(8, "GNodes/GScreenPlacer", "Invalid PositionControl!");
  return false;
}
