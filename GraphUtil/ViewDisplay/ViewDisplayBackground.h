/*
 * Describes a background by plain values: a type, and beside it the colours and image settings of
 * every kind at once. The create functions give an object whose type and fields fit together. The
 * setters of colours, path, offsets and scales change just their own field and leave the type
 * alone, so a sky colour given to an image background is stored but doesn't make it a gradient.
 * Whoever reads the fields should therefore look at the type first.
 */
#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/foundation/ColorRef.h"
#include "platform/geometry/XYZ.h"
#include "platform/objects/AObject.h"

// What lies behind the model in a view that isn't rendered: nothing, a gradient of three colours, an image or a sky.
class ViewDisplayBackground {
public:
  DECLARE_VALUE_CLASS(ViewDisplayBackground);
  CLASS_ALLOCATION;
  ViewDisplayBackground() = default;
  static ViewDisplayBackground createGradient(COLORREF sky, COLORREF horizon, COLORREF ground);
  // Offsets and scales come horizontal first, then vertical
  static ViewDisplayBackground createImage(AString const& imagePath, ViewDisplayBackgroundImageFlags::Enum flags,
                                           UV offsets, UV scales);
  static ViewDisplayBackground createSky();
  static ViewDisplayBackground createSky(double) { return createSky(); }  // the number means nothing any more
  // Made with new: the caller owns the copy and has to delete it.
  ViewDisplayBackground* __cloneForAPIOnly() const { return new ViewDisplayBackground(*this); }
  // Compares every field, also those that the type doesn't use. Two skies differ if one of them
  // was given another ground colour.
  bool operator==(ViewDisplayBackground const& other) const = default;
  bool isEqual(ViewDisplayBackground const& other) const { return *this == other; }

  ViewDisplayBackgroundType::Enum getType() const { return m_type; }
  void setType(ViewDisplayBackgroundType::Enum type);

  COLORREF getSkyColor() const { return m_skyColor; }
  void setSkyColor(COLORREF color) { m_skyColor = color; }
  COLORREF getBackgroundColor() const { return m_backgroundColor; }  // of a gradient: at the horizon
  void setBackgroundColor(COLORREF color) { m_backgroundColor = color; }
  COLORREF getGroundColor() const { return m_groundColor; }
  void setGroundColor(COLORREF color) { m_groundColor = color; }

  AString getImagePath() const { return m_imagePath; }
  void setImagePath(AString path) { m_imagePath = std::move(path); }
  ViewDisplayBackgroundImageFlags::Enum getImageFlags() const { return m_imageFlags; }
  void setImageFlags(ViewDisplayBackgroundImageFlags::Enum imageFlags);
  UV getImageOffsets() const { return m_bkImageOffsets; }
  void setImageOffsets(UV offsets) { m_bkImageOffsets = offsets; }
  double getHorizontalOffset() const { return m_bkImageOffsets.u; }
  void setHorizontalOffset(double offset) { m_bkImageOffsets.u = offset; }
  double getVerticalOffset() const { return m_bkImageOffsets.v; }
  void setVerticalOffset(double offset) { m_bkImageOffsets.v = offset; }
  UV getImageScales() const { return m_bkImageScales; }
  void setImageScales(UV scales) { m_bkImageScales = scales; }
  double getHorizontalScale() const { return m_bkImageScales.u; }
  void setHorizontalScale(double scale) { m_bkImageScales.u = scale; }
  double getVerticalScale() const { return m_bkImageScales.v; }
  void setVerticalScale(double scale) { m_bkImageScales.v = scale; }

private:
  friend class ViewDisplayMgr;  // reads colours of older models
  // Stores path, flags and numbers as they come, without checking them.
  static ViewDisplayBackground createImage_(AString const& path, ViewDisplayBackgroundImageFlags::Enum flags,
                                            UV offsets, UV scales);
  AString m_imagePath;
  // In both pairs u is the horizontal part and v the vertical one. The setters for a single part
  // leave the other as it was.
  UV m_bkImageOffsets;
  UV m_bkImageScales;
  // COLORREF has red in its lowest byte and blue in the third. It makes no difference for the two
  // greys, but the sky colour 0xD0D1BD is red 189, green 209, blue 208.
  COLORREF m_backgroundColor = 0xF2F2F2;
  COLORREF m_groundColor = 0xA5A5A5;
  ViewDisplayBackgroundImageFlags::Enum m_imageFlags = ViewDisplayBackgroundImageFlags::None;
  COLORREF m_skyColor = 0xD0D1BD;
  // A default object has colours for a gradient but is of type None, so they mean nothing until
  // the type changes.
  ViewDisplayBackgroundType::Enum m_type = ViewDisplayBackgroundType::None;
};
