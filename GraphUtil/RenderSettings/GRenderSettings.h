#pragma once
#include "GraphUtil/Lighting/LightScheme.h"
#include "GraphUtil/RenderSettings/BackgroundSettings.h"
#include "GraphUtil/RenderSettings/RenderingImageExposureSettings.h"
#include "GraphUtil/RenderSettings/RenderingQualitySettings.h"
#include "platform/foundation/Arr.h"
#include "platform/foundation/Closure.h"
#include "platform/geometry/Outline.h"

class UpdateForDeletionArgs;

// How a photo-realistic picture of a view is made: quality, lighting, background, exposure and resolution. Each view
// has two of them, in its ViewDisplayMgr.
class GRenderSettings : public AObject {
public:
  DECLARE_RUNTIME_CLASS(GRenderSettings);
  CLASS_ALLOCATION;
  GRenderSettings();
  // Copies all but the light scheme. Assigned settings take it over when they have one themselves
  GRenderSettings(GRenderSettings const& other) : AObject(other) { *this = other; }
  GRenderSettings& operator=(GRenderSettings const& other);
  virtual GRenderSettings* __cloneForAPIOnly() const { return new GRenderSettings(*this); }
  Owner<GRenderSettings> clone() const { return clone_(); }
  bool isEqual(GRenderSettings const& other) const;
  bool isEqualNoExposure(GRenderSettings const& other) const;  // compares skies only by their names

  // Quality
  RenderingQuality::Enum getQuality() const { return m_eQuality; }
  void setQuality(RenderingQuality::Enum value);
  RenderingQualitySettings getRenderingQualitySettings() const;
  void setRenderingQualitySettings(RenderingQualitySettings const& settings);
  RenderingAsset const& getCustomSettingsAsset() const { return m_customQualityAsset; }
  void setCustomSettingsAsset(RenderingAsset const& asset);

  // Lighting. Choosing one also sets the exposure that goes with it
  Lighting::Enum getLighting() const { return m_eLighting; }
  void setLighting(Lighting::Enum value);
  bool isInteriorLighting() const { return isLightingFrom(Lighting::InteriorSun); }
  bool isExteriorLighting() const { return isLightingFrom(Lighting::ExteriorSun); }
  bool isArtificialLighting() const;  // alone or with the sun
  bool isArtificialOnlyLighting() const;
  bool isEnvironmentLighting() const;                                      // from outside into a room
  void applyLightingSchemeExposureValue(RenderingAsset& asset) const;      // to an exposure
  LightScheme* getLightSchemePtr() const { return m_oLightScheme.get(); }  // of older models, or null

  // Exposure
  RenderingImageExposureSettings getRenderingImageExposureSettings() const {
    return RenderingImageExposureSettings(m_oExposureAssets);
  }
  void setRenderingImageExposureSettings(RenderingImageExposureSettings const& settings) {
    setExposureAsset(settings.getExposureAsset());
  }
  RenderingAsset const& getExposureAsset() const { return m_oExposureAssets; }
  void setExposureAsset(RenderingAsset const& asset);

  // Background. Its style is its kind, where each sky of the renderer is a style of its own
  Background::Enum getBackground() const { return m_eBackground; }
  void setBackground(Background::Enum value);
  BackgroundStyle::Enum getBackgroundStyle() const;
  void setBackgroundStyle(BackgroundStyle::Enum background);
  Owner<BackgroundSettings> getBackgroundSettings() const;           // of the class for the present kind
  void setBackgroundSettings(BackgroundSettings const* background);  // throws when they are for another kind
  // The same for one kind of background, whatever the present one is
  Owner<ColorBackgroundSettings> getColorBackgroundSettings() const;
  Owner<SkyBackgroundSettings> getSkyBackgroundSettings() const;
  Owner<ImageBackgroundSettings> getImageBackgroundSettings() const;
  void setColorBackgroundSettings(ColorBackgroundSettings const& settings) { m_clrBackground = settings.getColor(); }
  void setSkyBackgroundSettings(SkyBackgroundSettings const& settings) { m_fVisibilityDistance = settings.getHaze(); }
  void setImageBackgroundSettings(ImageBackgroundSettings const& settings) {
    m_BkIamgeSettings = settings.getBkImageSettings();
  }
  COLORREF getBackgroundColor() const { return m_clrBackground; }
  void setBackgroundColor(COLORREF color) { m_clrBackground = color; }
  float getHaze() const { return m_fVisibilityDistance; }  // of the sky
  void setHaze(float haze) { m_fVisibilityDistance = haze; }
  GBackgroundImageRenderSettings const& getBkImageSettings() const { return m_BkIamgeSettings; }
  void setBkImageSettings(GBackgroundImageRenderSettings const& settings) { m_BkIamgeSettings = settings; }
  RenderingAsset const& getEnvironmentAsset() const { return m_oEnvironmentAssets; }  // the sky
  void setEnvironmentAsset(RenderingAsset const& asset);
  // The renderer's skies, in the order of the styles. None without a renderer. Main thread
  static Arr<RenderingAsset const*> getAllEnviromentAssetsForRenderingSettings();
  int getActiveEnvironmentAssetIndex() const;  // place among them; 0, with a warning, when it isn't there

  // Resolution, in dots an inch: that of the screen, or one for the printer
  ResolutionTarget::Enum getResolutionTarget() const {
    return m_screenResolution ? ResolutionTarget::Screen : ResolutionTarget::Printer;
  }
  void setResolutionTarget(ResolutionTarget::Enum value);
  bool getScreenResolution() const { return m_screenResolution; }
  void setScreenResolution(bool on) { m_screenResolution = on; }
  bool usesPrinterResolution() const { return !m_screenResolution; }
  int getResolution() const;
  void setResolution(int resolution);
  double getFPResolution() const { return m_fpResolution != 0 ? m_fpResolution : getResolution(); }
  void setFPResolution(double resolution) { m_fpResolution = resolution; }
  static constexpr int s_printerResolutionValues[] = {75, 150, 300, 600};  // by PrinterResolution
  static int getPrinterResolutionValuesCount() { return int(std::size(s_printerResolutionValues)); }
  PrinterResolution::Enum getPrinterResolution() const;
  void setPrinterResolution(PrinterResolution::Enum value);
  int getPrintPageWidth() const { return m_iPrintPageWidth; }
  void setPrintPageWidth(int width) { m_iPrintPageWidth = width; }

  // Rendering only a part of the view
  bool getRegionRendering() const { return m_regionRendering; }
  void setRegionRendering(bool on) { m_regionRendering = on; }
  Outline const& getRenderRegionOutline() const { return m_renderRegionOutline; }
  void setRenderRegionOutline(Outline const& outline) { m_renderRegionOutline = outline; }
  Outline getRenderingRegionOutline() const;  // throws when all of the view is rendered

  // For older models
  void upgradeExposureSettings();
  // Drops the lights that are deleted, or whose groups are, from the light scheme. Answers how many
  int cleanupLightSchemeDuringUpgrade(UpdateForDeletionArgs* args, crs::Closure1<ElementId, bool> const& isDeleted);

private:
  friend class LightSchemeCleaner;
  virtual Owner<GRenderSettings> clone_() const { return Owner<GRenderSettings>(new GRenderSettings(*this)); }
  bool isLightingFrom(Lighting::Enum first) const { return m_eLighting >= first && m_eLighting < first + 3; }
  bool isEqualButAssets(GRenderSettings const& other) const;
  void setLighting_(Lighting::Enum lighting);
  void setBackground_(Background::Enum background);
  void setBackgroundStyle_(BackgroundStyle::Enum style);
  void setBackgroundSettings_(BackgroundSettings const* settings);
  PrinterResolution::Enum getPrinterResolution_() const;
  void upgradeEnvironmentAsset();

  Outline m_renderRegionOutline;
  float m_fVisibilityDistance = 0;
  int m_iResolution = 150;
  int m_iPrintPageWidth = 6;
  RenderingQuality::Enum m_eQuality = RenderingQuality::Draft;
  Lighting::Enum m_eLighting = Lighting::ExteriorSun;
  Background::Enum m_eBackground = Background::SkyClouds;
  COLORREF m_clrBackground = 0xFFC480;
  bool m_screenResolution = true;
  bool m_regionRendering = false;
  RenderingAsset m_oEnvironmentAssets;
  RenderingAsset m_customQualityAsset;
  RenderingAsset m_oExposureAssets;
  Owner<LightScheme> m_oLightScheme;
  GBackgroundImageRenderSettings m_BkIamgeSettings;
  double m_fpResolution = 0;  // 0: as the others say
};

// Takes the light scheme of an older model away.
class LightSchemeCleaner {
public:
  static void perform(GRenderSettings* settings) { settings->m_oLightScheme = nullptr; }
};
