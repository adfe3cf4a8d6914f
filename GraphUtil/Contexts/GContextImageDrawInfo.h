#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "gensrc/Enumerations.h"
#include "platform/geometry/XYZ.h"

class ARasterImage;
class GImage;
class MFCView;
struct Trf;

// An image that lies in the model. Lives on the stack.
class GContextImageDrawInfo {
public:
  GContextImageDrawInfo(GImage const& image, MFCView* view, ObjectType type, ViewportRotation::Enum rotation);
  GContextImageDrawInfo(GContextImageDrawInfo const&) = delete;

  // Null: it can't be read, nothing is drawn. This and the next are the image's own
  ARasterImage* getImage() const { return m_image; }
  Trf const* getTrf() const { return m_trf; }
  XYZ const& getBaseVector() const { return m_baseVector; }  // its x direction
  XYZ const& getUpVector() const { return m_upVector; }
  double getWidth() const { return m_width; }
  double getHeight() const { return m_height; }
  ObjectType getObjectType() const { return m_objectType; }
  ViewportRotation::Enum getRotation() const { return m_rotation; }

private:
  ARasterImage* m_image = nullptr;
  Trf const* m_trf = nullptr;
  XYZ m_baseVector, m_upVector;
  double m_width = 0, m_height = 0;
  ObjectType m_objectType;
  ViewportRotation::Enum m_rotation;
};
