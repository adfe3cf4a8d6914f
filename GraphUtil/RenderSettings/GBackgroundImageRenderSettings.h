/*
 * Keeps two groups of values for a background image. File name, offsets and fit are stored with
 * the model and decide equality; crop region, render area and pixel offset serve one rendering and
 * are neither stored nor compared. A value set in the second group therefore does not survive
 * saving and does not make two settings differ.
 */
#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Allor.h"
#include "platform/gdi/Rect.h"
#include "platform/objects/AObject.h"

// The image behind a rendered view, and how it is placed there.
class GBackgroundImageRenderSettings {
public:
  DECLARE_VALUE_CLASS(GBackgroundImageRenderSettings);
  CLASS_ALLOCATION;
  bool isEqual(GBackgroundImageRenderSettings const& other) const;  // by what is stored

  AString getImageFile() const { return m_ImageFileName; }
  void setImageFile(AString path) { m_ImageFileName = std::move(path); }
  BackgroundImageFit::Enum getFitType() const { return m_FitType; }
  void setFitType(BackgroundImageFit::Enum fitType);
  double getOffsetWidth() const { return m_OffsetWidth; }
  void setOffsetWidth(double width) { m_OffsetWidth = width; }
  double getOffsetHeight() const { return m_OffsetHeight; }
  void setOffsetHeight(double height) { m_OffsetHeight = height; }

  // For one rendering: in pixels, and not stored
  CRect const& getCropRegion() const { return m_cropRegion; }
  void setCropRegion(CRect const& rect) { m_cropRegion = rect; }
  CRect const& getRenderArea() const { return m_renderArea; }
  void setRenderArea(CRect const& rect) { m_renderArea = rect; }
  CSize const& getBkImageOffset() const { return m_imageOffset; }
  void setBkImageOffset(CSize const& offset) { m_imageOffset = offset; }

private:
  CRect m_cropRegion;
  CRect m_renderArea;
  CSize m_imageOffset;
  AString m_ImageFileName;
  // Kept apart from m_imageOffset, which holds whole pixels for the current rendering.
  double m_OffsetWidth = 0;
  double m_OffsetHeight = 0;
  // By default the image is stretched, with no offset.
  BackgroundImageFit::Enum m_FitType = BackgroundImageFit::Stretch;
};
