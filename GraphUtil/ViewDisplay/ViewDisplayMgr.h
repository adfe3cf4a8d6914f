#pragma once
#include "GraphUtil/RenderSettings/GRenderSettings.h"
#include "GraphUtil/ViewDisplay/ViewDisplayBackground.h"
#include "GraphUtil/ViewDisplay/ViewDisplayDepthCueing.h"
#include "GraphUtil/ViewDisplay/ViewDisplayExposure.h"
#include "GraphUtil/ViewDisplay/ViewDisplayFog.h"
#include "GraphUtil/ViewDisplay/ViewDisplayLighting.h"
#include "GraphUtil/ViewDisplay/ViewDisplayModel.h"
#include "GraphUtil/ViewDisplay/ViewDisplayShadows.h"
#include "GraphUtil/ViewDisplay/ViewDisplaySketchyLines.h"

// How a view shows the model: its display style, the switches that follow from it, and the settings of all that is
// seen. Stored with the view.
//
// A temporary view mode has a style and switches of its own, marked (*) below. While it is on, these are what is read
// and set; the view's own come back with its end, and so do the edges that the temporary style changed.
class ViewDisplayMgr {
public:
  DECLARE_VALUE_CLASS(ViewDisplayMgr);
  CLASS_ALLOCATION;
  ViewDisplayMgr();
  ViewDisplayMgr(ViewDisplayMgr const& other) { assign(other, true); }
  void assign(ViewDisplayMgr const& other, bool copyStaticSettings);  // false: keeps its getRenderSettings
  bool isEqual(ViewDisplayMgr const& other, bool compareStaticSettings) const;
  bool serializedFieldsAreEqual(ViewDisplayMgr const& other, bool compareStaticSettings) const;
  // Whether graphics that were recorded with one are good for the other
  bool graphicCacheRelatedFieldsAreEqual(ViewDisplayMgr const& other) const;

  // The style. Setting it also sets lighting, hidden lines, GDI and edges as they usually are in it
  DisplayStyle::Enum getDisplayStyle() const {  // (*)
    return m_bUseTempViewModeSettings ? m_viewDisplayRenderTypeTempViewMode : m_model.getSurfaces();
  }
  void setDisplayStyle(DisplayStyle::Enum vdrt);
  bool useTempViewModeSettings() const { return m_bUseTempViewModeSettings; }
  void setUseTempViewModeSettings(bool on);  // begins as a wireframe without shadows

  // Switches
  bool getHLR() const { return m_bUseTempViewModeSettings ? m_hlrTempViewMode : m_hlr; }  // (*)
  void setHLR(bool on) { (m_bUseTempViewModeSettings ? m_hlrTempViewMode : m_hlr) = on; }
  bool getLighting() const { return m_bUseTempViewModeSettings ? m_lightingTempViewMode : m_lighting; }  // (*)
  void setLighting(bool on) { (m_bUseTempViewModeSettings ? m_lightingTempViewMode : m_lighting) = on; }
  bool getUseGDI() const { return m_bUseTempViewModeSettings ? m_useGDITempViewMode : m_useGDI; }  // (*)
  void setUseGDI(bool on) { (m_bUseTempViewModeSettings ? m_useGDITempViewMode : m_useGDI) = on; }
  bool getCastShadows() const;  // (*) in most styles as set; some always or never have them
  void setCastShadows(bool on) {
    (m_bUseTempViewModeSettings ? m_bCastShadowsTempViewMode : m_shadows.m_castShadows) = on;
  }
  bool getAmbientShadows() const { return m_shadows.getAmbientShadows(); }
  void setAmbientShadows(bool on) { m_shadows.setAmbientShadows(on); }
  bool getCameraControlActive() const;  // in realistic styles without artificial light as set
  void setCameraControlActive(bool on) { m_bCameraControlActive = on; }
  bool getDrawPolyNormals() const { return m_normals; }
  void setDrawPolyNormals(bool on) { m_normals = on; }
  bool getIsRendering() const { return m_isRendering; }
  void setIsRendering(bool on) { m_isRendering = on; }
  WaterColorType::Enum getWaterColorType() const { return m_waterColorType; }
  void setWaterColorType(WaterColorType::Enum waterColorType);
  bool dontSupportPartialUpdate() const;  // a change in one place of the view changes its surroundings

  // Model
  ViewDisplayModel const& getModel() const { return m_model; }
  void setModel(ViewDisplayModel const& model);
  bool getShowEdges() const { return m_model.getEdges() == ViewDisplayEdges::Simple; }
  void setShowEdges(bool on);
  bool getSmoothEdges() const { return m_model.getSmoothEdges(); }
  void setSmoothEdges(bool on) { m_model.setSmoothEdges(on); }
  ShowHiddenLinesValues::Enum getShowHiddenLines() const { return m_model.getShowHiddenLinesVal(); }
  void setShowHiddenLines(ShowHiddenLinesValues::Enum showHiddenLines);
  bool getShowSurfacePatterns() const { return m_model.getShowSurfacePatterns(); }
  void setShowSurfacePatterns(bool on) { m_model.setShowSurfacePatterns(on); }
  int getTransparencyIntensity() const;  // in percent; 0 in wireframes
  void setTransparencyIntensity(int percent) { m_model.setTransparency(percent); }
  bool getEnableSilhouettes() const { return m_model.getEnableSilhouettes(); }
  void enableSilhouettes(bool on) { m_model.setEnableSilhouettes(on); }
  ElementId getSilhouetteEdgesGStyleId() const;  // -1: none are shown, also because of the style
  ElementId getSilhouetteEdgesGStyleIdForUpdate() const { return m_model.getSilhouetteEdgesGStyleId(); }  // as set
  void setSilhouetteEdgesGStyleId(ElementId id) { m_model.setSilhouetteEdgesGStyleId(id); }
  ViewDetailLevel::Enum getTemporaryViewDetailLevel() const { return m_model.getTemporaryViewDetailLevel(); }
  TemporaryValueSetter<ViewDetailLevel::Enum> setTemporaryViewDetailLevel(
      ViewDetailLevel::Enum temporaryViewDetailLevel);
  ViewDisplaySketchyLines const& getSketchyLines() const { return m_sketchyLines; }
  void setSketchyLines(ViewDisplaySketchyLines const& lines) { m_sketchyLines = lines; }

  // Background. An image also becomes that of the ray-trace settings
  ViewDisplayBackground getBackground() const { return m_background; }
  void setBackground(ViewDisplayBackground const& background);
  ViewDisplayBackgroundType::Enum getBackgroundType() const { return m_background.getType(); }
  void setBackgroundType(ViewDisplayBackgroundType::Enum type);
  COLORREF getSkyColor() const { return m_background.getSkyColor(); }
  void setSkyColor(COLORREF color) { m_background.setSkyColor(color); }
  COLORREF getBackgroundColor() const { return m_background.getBackgroundColor(); }
  void setBackgroundColor(COLORREF color) { m_background.setBackgroundColor(color); }
  COLORREF getGroundColor() const { return m_background.getGroundColor(); }
  void setGroundColor(COLORREF color) { m_background.setGroundColor(color); }
  ViewDisplayBackgroundImageFlags::Enum getBkImageFlags() const { return m_background.getImageFlags(); }
  void setBkImageFlags(ViewDisplayBackgroundImageFlags::Enum flags);
  AString getBackgroundImage() const;  // its file; that of the render settings in a rendering
  void setBackgroundImage(AString const& path) { m_background.setImagePath(path); }

  // Fog, all in percent but its colour. Depth cueing is the same seen from the other end: what it leaves, the fog takes
  bool getEnableFog() const { return m_fog.getEnable(); }
  void setEnableFog(bool on) { m_fog.setEnable(on); }
  COLORREF getFogColor() const { return m_fog.getColor(); }
  void setFogColor(COLORREF color) { m_fog.setColor(color); }
  int getFogStart() const { return m_fog.getStart(); }
  void setFogStart(int percent) { m_fog.setStart(percent); }
  int getFogEnd() const { return m_fog.getEnd(); }
  void setFogEnd(int percent) { m_fog.setEnd(percent); }
  int getFogDensity() const { return m_fog.getDensity(); }
  void setFogDensity(int percent) { m_fog.setDensity(percent); }
  ViewDisplayDepthCueing getDepthCueing() const;  // throws for a fog that starts behind its end
  void setDepthCueing(ViewDisplayDepthCueing const& cueing);

  // Lights, in percent, and exposure
  int getAmbientIntensity() const { return m_lights.getAmbientLightIntensity(); }
  void setAmbientIntensity(int percent) { m_lights.setAmbientLightIntensity(percent); }
  int getShadowIntensity() const { return m_lights.getShadowIntensity(); }
  void setShadowIntensity(int percent) { m_lights.setShadowIntensity(percent); }
  int getSunIntensity() const { return m_lights.getSunlightIntensity(); }
  void setSunIntensity(int percent) { m_lights.setSunlightIntensity(percent); }
  ElementId getSunAndShadowSettingsId() const { return m_lights.getSunAndShadowSettingsId(); }
  void setSunAndShadowSettingsId(ElementId id);  // -1 also turns cast shadows off
  ViewDisplayExposure const& getExposure() const { return m_exposure; }
  void setExposure(ViewDisplayExposure const& exposure) { m_exposure = exposure; }
  ViewDisplayExposureType::Enum getExposureSettingsType() const { return m_exposure.getType(); }
  void setExposureSettingsType(ViewDisplayExposureType::Enum exposureSettingsType);

  // Settings for rendering, null for none: of the ray-trace style, and of pictures that are rendered once. Both keep a
  // copy
  GRenderSettings* getRaytraceSettings() const { return m_oRaytraceSettings.get(); }
  void setRaytraceSettings(GRenderSettings const* settings) { m_oRaytraceSettings = cloneOf(settings); }
  GRenderSettings* getRenderSettings() const { return m_oStaticLumeriaRenderSettings.get(); }
  void setRenderSettings(GRenderSettings const* settings) { m_oStaticLumeriaRenderSettings = cloneOf(settings); }
  static bool compareRenderingSettings(GRenderSettings const* a, GRenderSettings const* b);
  // The lighting of the ray-trace settings. Without settings it is that of new ones, and setting it only warns
  Lighting::Enum getRaytraceLighting() const;
  void setRaytraceLighting(Lighting::Enum value);
  GBackgroundImageRenderSettings getRaytraceBkImageSettings() const;
  void setRaytraceBkImageSettings(GBackgroundImageRenderSettings const& settings);  // the background must be an image

private:
  static Owner<GRenderSettings> cloneOf(GRenderSettings const* settings);
  ViewDisplayModel modelOfView() const;
  bool isRealistic() const;
  void setEdgesOfStyle(ViewDisplayEdges::Enum edges);
  void setDisplayStyle_(DisplayStyle::Enum style);
  void setRaytraceLighting_(Lighting::Enum lighting);

  // Members that older models have, and repairs
  void upgrade_m_bUseSunForShading_(bool on);
  void upgrade_m_bGhostSurfaces_(bool on);
  void upgrade_m_nFogStart_(int percent);
  void upgrade_m_nFogEnd_(int percent);
  void upgrade_m_nFogDensity_(int percent);
  void upgrade_m_backgroundType_(ViewDisplayBackgroundType::Enum type);
  void upgrade_m_exposureSettingsType_(ViewDisplayExposureType::Enum type);
  void upgrade_m_bCastShadows_(bool on);
  void upgrade_m_nTransparencyIntensity_(int percent);
  void upgrade_m_viewDisplayRenderType_(DisplayStyle::Enum style);
  void upgrade_m_bShowEdges_(bool on);
  void upgrade_m_nSunIntensity_(int percent);
  void upgrade_m_nAmbientIntensity_(int percent);
  void upgrade_m_nShadowIntensity_(int percent);
  void upgrade_m_idShadowsSettings_(ElementId id);
  void upgrade_m_oRenderSettings_(Owner<GRenderSettings> const& settings);
  void upgrade_1_();
  void upgrade_4_();
  void upgrade_any_();

  bool m_bCastShadowsTempViewMode = false;
  bool m_bUseTempViewModeSettings = false;
  bool m_isRendering = false;
  ViewDisplayBackground m_background;
  ViewDisplayExposure m_exposure;
  ViewDisplayFog m_fog;
  bool m_hlrTempViewMode = true;
  bool m_lightingTempViewMode = false;
  ViewDisplayModel m_model;
  Owner<GRenderSettings> m_oRaytraceSettings;
  ViewDisplaySketchyLines m_sketchyLines;
  Owner<GRenderSettings> m_oStaticLumeriaRenderSettings;
  bool m_useGDITempViewMode = false;
  DisplayStyle::Enum m_viewDisplayRenderTypeTempViewMode = DisplayStyle::Wireframe;
  // The model's edges before the temporary style changed them
  static constexpr ViewDisplayEdges::Enum noneRemembered{-1};  // it didn't: the model has them
  ViewDisplayEdges::Enum m_edgesBeforeTempViewMode = noneRemembered;
  ViewDisplayLighting m_lights;
  WaterColorType::Enum m_waterColorType = WaterColorType::None;
  bool m_bCameraControlActive = false;
  bool m_hlr = true;
  bool m_lighting = false;
  bool m_normals = false;
  ViewDisplayShadows m_shadows;
  bool m_useGDI = false;
};
