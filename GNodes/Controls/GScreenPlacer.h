#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/XYZ.h"

class GView;
struct Trf;

enum PositionControl : std::int32_t {
  // In feet of the sheet from the corner of the page: the first one, or for negative coordinates the second
  Position_Sheet = 0,
  Position_Model = 1,
  Position_Center = 2,  // a point of the model that stays where it is while the node is scaled about it
};
enum OrientationControl : std::int32_t { Orientation_Screen = 0, Orientation_Model = 1 };

// Shows one node at a size or place that doesn't follow the view, such as a north arrow in a corner of the page.
class GScreenPlacer : public GNode {
public:
  DECLARE_GNODE_CLASS(GScreenPlacer);
  GScreenPlacer() = default;
  GScreenPlacer(GScreenPlacer const& other);  // without the node
  Owner<GScreenPlacer> copy() const { return Owner<GScreenPlacer>(new GScreenPlacer(*this)); }
  void dump(ADumpContext& out) const override;

  // Takes it over, in place of the one before. The same one: DualOwnership
  void acquireGNode(GNode const* node) { m_oGNode = const_cast<GNode*>(node); }
  GNode const* getGNode() const { return m_oGNode.get(); }  // not a sub-node: visitors ask for it

  double const* getPosition() const { return m_position; }
  double* getPositionForWrite() { return m_position; }
  PositionControl getPositionControl() const { return m_positionControl; }
  void setPositionControl(PositionControl control) { m_positionControl = control; }
  OrientationControl getOrientationControl() const { return m_orientationControl; }
  void setOrientationControl(OrientationControl control) { m_orientationControl = control; }
  ScaleControl getScaleControl() const { return m_scaleControl; }
  void setScaleControl(ScaleControl control) { m_scaleControl = control; }
  double getModelSizeForAdaptiveScaling() const { return m_modelSizeForAdaptiveScaling; }
  void setModelSizeForAdaptiveScaling(double size) { m_modelSizeForAdaptiveScaling = size; }

  // The transform from the node to the model. False: the view has no place for it
  bool computeTrf(GView const& view, Trf& trf) const;
  // The last step of computeTrf: scales trf and puts it at the position
  bool partialComputeTrf(XYZ const& position, double scale, Trf& trf) const;

private:
  Owner<GNode> m_oGNode;
  double m_position[3] = {};
  double m_modelSizeForAdaptiveScaling = 1000;  // bounds the adaptive scale, and so the node's largest extent
  PositionControl m_positionControl = Position_Sheet;
  OrientationControl m_orientationControl = Orientation_Screen;
  ScaleControl m_scaleControl = ScaleControl_Sheet;
};
