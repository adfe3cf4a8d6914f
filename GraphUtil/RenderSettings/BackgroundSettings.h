/*
 * Carries the data of one background kind between GRenderSettings and its callers. GRenderSettings
 * fills an object of the class that fits its current background, the caller changes it and hands
 * it back, and there the class is checked by dynamic_cast. That is why each kind has its own class
 * even where it holds a single value.
 */
#pragma once
#include "GraphUtil/RenderSettings/GBackgroundImageRenderSettings.h"
#include "platform/foundation/ColorRef.h"

// What GRenderSettings tells of its background, and takes back: one class for each kind. They are copies, changing them
// changes no settings. This one stands for a transparent background.
class BackgroundSettings : public AObject, public ReferenceableClass {
public:
  DECLARE_RUNTIME_CLASS(BackgroundSettings);
};

class ColorBackgroundSettings : public BackgroundSettings {
public:
  DECLARE_RUNTIME_CLASS(ColorBackgroundSettings);
  explicit ColorBackgroundSettings(COLORREF const& color) : m_color(color) {}
  COLORREF getColor() const { return m_color; }
  void setColor(COLORREF color) { m_color = color; }
private:
  COLORREF m_color;
};

class SkyBackgroundSettings : public BackgroundSettings {
public:
  DECLARE_RUNTIME_CLASS(SkyBackgroundSettings);
  // GRenderSettings passes its m_fVisibilityDistance here, so that member is the haze under
  // another name.
  explicit SkyBackgroundSettings(float haze) : m_haze(haze) {}
  float getHaze() const { return m_haze; }
  void setHaze(float haze);  // 0 to 15
private:
  float m_haze;
};

class GradientBackgroundSettings : public BackgroundSettings {
public:
  DECLARE_RUNTIME_CLASS(GradientBackgroundSettings);
  COLORREF getSkyColor() const { return m_skyColor; }
  void setSkyColor(COLORREF color) { m_skyColor = color; }
  COLORREF getHorizonColor() const { return m_horizonColor; }
  void setHorizonColor(COLORREF color) { m_horizonColor = color; }
  COLORREF getGroundColor() const { return m_groundColor; }
  void setGroundColor(COLORREF color) { m_groundColor = color; }
private:
  // A COLORREF has red in its lowest byte: 0xD0D1BD is red 189, green 209, blue 208. The two greys
  // below read the same either way.
  COLORREF m_skyColor = 0xD0D1BD;
  COLORREF m_horizonColor = 0xF2F2F2;
  COLORREF m_groundColor = 0xA5A5A5;
};

class ImageBackgroundSettings : public BackgroundSettings {
public:
  DECLARE_RUNTIME_CLASS(ImageBackgroundSettings);
  // Copies the whole image settings, including the pixel regions meant for one rendering.
  explicit ImageBackgroundSettings(GBackgroundImageRenderSettings const& settings) : m_settings(settings) {}
  GBackgroundImageRenderSettings getBkImageSettings() const { return m_settings; }
  // Follows isEqual, so the case of the file name and tiny offset differences do not count.
  bool Equals(GBackgroundImageRenderSettings const& settings) const { return m_settings.isEqual(settings); }

  AString getFilePath() const { return m_settings.getImageFile(); }
  void setFilePath(AString const& path);  // of an image that is there
  BackgroundImageFit::Enum getBackgroundImageFit() const { return m_settings.getFitType(); }
  void setBackgroundImageFit(BackgroundImageFit::Enum imageFit);
  double getOffsetWidth() const { return m_settings.getOffsetWidth(); }
  void setOffsetWidth(double width);
  double getOffsetHeight() const { return m_settings.getOffsetHeight(); }
  void setOffsetHeight(double height);

  static bool doesFileExist(AString const& path);
  static bool isImageFile(AString const& path);  // by its extension

private:
  GBackgroundImageRenderSettings m_settings;
};
