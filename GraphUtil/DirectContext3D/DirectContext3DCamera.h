#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Trf.h"

// How a view is seen. Values are kept as they are given: directions needn't have length 1, distances may be negative.
class DirectContext3DCamera {
public:
  Owner<DirectContext3DCamera> copy() const { return Owner<DirectContext3DCamera>(new DirectContext3DCamera(*this)); }

  // In the model
  XYZ getEyePosition() const { return m_eyePosition; }
  void setEyePosition(XYZ position) { m_eyePosition = position; }
  XYZ getViewDirection() const { return m_viewDirection; }
  void setViewDirection(XYZ direction) { m_viewDirection = direction; }
  XYZ getUpDirection() const { return m_upDirection; }
  void setUpDirection(XYZ direction) { m_upDirection = direction; }

  DirectContext3DProjectionMethod::Enum getProjectionMethod() const { return m_projectionMethod; }
  void setProjectionMethod(DirectContext3DProjectionMethod::Enum projectionMethod);  // throws for one without a name

  // From the eye
  double getTargetDistance() const { return m_targetDistance; }
  void setTargetDistance(double distance) { m_targetDistance = distance; }
  double getNearDistance() const { return m_nearDistance; }
  void setNearDistance(double distance) { m_nearDistance = distance; }
  double getFarDistance() const { return m_farDistance; }
  void setFarDistance(double distance) { m_farDistance = distance; }

  // What is visible at the target: its size, and how far its middle lies from the direction of view
  double getHorizontalExtent() const { return m_horizontalExtent; }
  void setHorizontalExtent(double extent) { m_horizontalExtent = extent; }
  double getHorizontalOffset() const { return m_horizontalOffset; }
  void setHorizontalOffset(double offset) { m_horizontalOffset = offset; }
  double getVerticalExtent() const { return m_verticalExtent; }
  void setVerticalExtent(double extent) { m_verticalExtent = extent; }
  double getVerticalOffset() const { return m_verticalOffset; }
  void setVerticalOffset(double offset) { m_verticalOffset = offset; }

  void transform(Trf const& trf);  // moves the camera, and scales what it sees

private:
  void setProjectionMethod_(DirectContext3DProjectionMethod::Enum method) { m_projectionMethod = method; }

  XYZ m_eyePosition;
  XYZ m_viewDirection{1, 0, 0};
  XYZ m_upDirection{0, 0, 1};
  DirectContext3DProjectionMethod::Enum m_projectionMethod = DirectContext3DProjectionMethod::Orthographic;
  double m_targetDistance = 10;
  double m_horizontalExtent = 1e30;
  double m_horizontalOffset = 0;
  double m_verticalExtent = 1e30;
  double m_verticalOffset = 0;
  double m_nearDistance = 0;
  double m_farDistance = 1e30;
};

class ClipPlane {
public:
  ClipPlane(XYZ origin, XYZ normal) : m_origin(origin), m_normal(normal) {}
  Owner<ClipPlane> copy() const { return Owner<ClipPlane>(new ClipPlane(*this)); }
  XYZ getOrigin() const { return m_origin; }
  void setOrigin(XYZ origin) { m_origin = origin; }
  XYZ getNormal() const { return m_normal; }  // of any length. What lies on its side is seen
  void setNormal(XYZ normal) { m_normal = normal; }
private:
  XYZ m_origin;
  XYZ m_normal;
};
