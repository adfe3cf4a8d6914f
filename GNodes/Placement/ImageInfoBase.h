#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"
#include "platform/foundation/Owner.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/AObject.h"

class ARasterImage;
class MFCView;

// A raster image placed in the model: a rectangle about the origin of its own frame. Applications derive from it; each
// image node owns a copy.
class ImageInfoBase : public AObject {
public:
  DECLARE_RUNTIME_CLASS(ImageInfoBase);
  CLASS_ALLOCATION;
  ImageInfoBase() = default;
  ImageInfoBase& operator=(ImageInfoBase const&) = default;
  virtual Owner<ImageInfoBase> clone() const = 0;
  virtual void prepareImage(MFCView* view) const = 0;  // right before each getRasterImage
  virtual ARasterImage* getRasterImage() const = 0;    // null or without size: not drawn

  void getOrient(double* base, double* up) const;        // unit vectors along width and height, in the image's frame
  void setOrient(double const* base, double const* up);  // of any length
  double getWidth() const { return m_dWidth; }
  void setWidth(double width) { m_dWidth = width; }
  double getHeight() const { return m_dHeight; }
  void setHeight(double height) { m_dHeight = height; }
  Trf const& getTrf() const { return m_Trf; }  // from the image's frame to the model
  Trf* getTrfForWrite() { return &m_Trf; }
  ElementId getSymbolId() const { return m_symbolId; }  // the element that the image comes from
  void setSymbolId(ElementId id) { m_symbolId = id; }
  void getCorners(XYZ (&corners)[4]) const;  // in the model: top left, top right, bottom right, bottom left

protected:
  ImageInfoBase(ImageInfoBase const&) = default;
private:
  XYZ m_baseVec = {1, 0, 0};
  XYZ m_upVec = {0, 1, 0};
  double m_dWidth = 0;
  double m_dHeight = 0;
  Trf m_Trf;
  ElementId m_symbolId;
};
