#pragma once
#include "GNodes/Controls/BitmapType.h"
#include "gensrc/Enumerations.h"
#include "platform/gdi/RasterImage.h"
#include "platform/geometry/XYZ.h"

class GBitmap;

// A bitmap that keeps its size in pixels, at a point of the model. Holds the pixels when it loads them itself. Lives on
// the stack.
class GContextBitmapDrawInfo : public ARasterImage {
public:
  GContextBitmapDrawInfo(GBitmap const& bitmap, ViewportRotation::Enum rotation);  // loads one of the built-in images
  GContextBitmapDrawInfo(ARasterImage* image, double const* position, double const* offset, double const* size,
                         ViewportRotation::Enum rotation)
    : m_image(image), m_position(position), m_offset(offset[0], offset[1]), m_size(size[0], size[1]),
      m_rotation(rotation) {}
  GContextBitmapDrawInfo(GContextBitmapDrawInfo const&) = delete;

  ARasterImage* getImage() const { return m_image; }  // null: it couldn't be loaded, nothing is drawn
  XYZ const& getPosition() const { return m_position; }
  UV getOffset() const { return m_offset; }  // where in the bitmap the position lies, in pixels
  UV getSize() const { return m_size; }      // in pixels
  ViewportRotation::Enum getRotation() const { return m_rotation; }
  bool isSpecialType() const { return m_specialType; }
  static bool isSpecialType(BitmapType::Enum type);  // a handle or sign that must show on any background
  bool hasFullAlpha() const { return m_fullAlpha; }  // the built-in image has 32 bits a pixel

private:
  ARasterImage* m_image = nullptr;
  XYZ m_position;
  UV m_offset, m_size;
  ViewportRotation::Enum m_rotation;
  bool m_specialType = false, m_fullAlpha = false;
};
