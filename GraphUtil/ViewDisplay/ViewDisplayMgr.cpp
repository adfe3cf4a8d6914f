/*
 * Derives what a view shows from its display style and keeps the values that depend on it in step.
 * setDisplayStyle_ writes the view's own fields or those of the temporary view mode, and getters
 * such as getCastShadows combine the style in force with the switches and the ray-trace lighting.
 * The edges exist only once, in m_model, so m_edgesBeforeTempViewMode holds the view's own until
 * setUseTempViewModeSettings puts them back. Copies and comparisons name the fields one by one, so
 * a new field has to be added there too.
 */
#include "GraphUtil/ViewDisplay/ViewDisplayMgr.h"
#include "GraphUtil/Lighting/ClearLightingCacheEvent.h"
#include "platform/diagnostics/Diagnostics.h"

static constexpr char s_source[] = "GraphUtil/ViewDisplayMgr";

// Both settings exist from the start; they become null when a setter gets null or when a manager
// without them is copied.
ViewDisplayMgr::ViewDisplayMgr()
  : m_oRaytraceSettings(new GRenderSettings), m_oStaticLumeriaRenderSettings(new GRenderSettings) {}

// --- Copies

Owner<GRenderSettings> ViewDisplayMgr::cloneOf(GRenderSettings const* settings) {
  // A clone for each manager, so that changing the settings of one view leaves those of its copy
  // alone.
  return settings ? settings->clone() : nullptr;
}

void ViewDisplayMgr::assign(ViewDisplayMgr const& other, bool copyStaticSettings) {
  m_bCastShadowsTempViewMode = other.m_bCastShadowsTempViewMode;
  m_bUseTempViewModeSettings = other.m_bUseTempViewModeSettings;
  m_isRendering = other.m_isRendering;
  m_background = other.m_background;
  m_exposure = other.m_exposure;
  m_fog = other.m_fog;
  m_hlrTempViewMode = other.m_hlrTempViewMode;
  m_lightingTempViewMode = other.m_lightingTempViewMode;
  m_model = other.m_model;
  setRaytraceSettings(other.getRaytraceSettings());
  m_sketchyLines = other.m_sketchyLines;
  if (copyStaticSettings) setRenderSettings(other.getRenderSettings());
  m_useGDITempViewMode = other.m_useGDITempViewMode;
  m_viewDisplayRenderTypeTempViewMode = other.m_viewDisplayRenderTypeTempViewMode;
  // Belongs with m_model and m_bUseTempViewModeSettings: without it, a copy made during a
  // temporary view mode would keep the temporary edges for good.
  m_edgesBeforeTempViewMode = other.m_edgesBeforeTempViewMode;
  m_lights = other.m_lights;
  m_waterColorType = other.m_waterColorType;
  m_bCameraControlActive = other.m_bCameraControlActive;
  m_hlr = other.m_hlr;
  m_lighting = other.m_lighting;
  m_normals = other.m_normals;
  m_shadows = other.m_shadows;
  m_useGDI = other.m_useGDI;
}

bool ViewDisplayMgr::compareRenderingSettings(GRenderSettings const* a, GRenderSettings const* b) {
  // The pointers themselves are compared only if at least one is null, so two nulls are equal and
  // a null never equals settings.
  return a && b ? a->isEqual(*b) : a == b;
}

// as it is again when the temporary view mode ends
ViewDisplayModel ViewDisplayMgr::modelOfView() const {
  ViewDisplayModel model = m_model;
  if (m_edgesBeforeTempViewMode != noneRemembered) model.m_edges = m_edgesBeforeTempViewMode;
  return model;
}

bool ViewDisplayMgr::serializedFieldsAreEqual(ViewDisplayMgr const& other, bool compareStaticSettings) const {
  // The fields of the temporary view mode don't count here, and modelOfView takes its edges out of
  // the model. So a view that merely entered that mode and changed its style there still equals
  // its former self, though isEqual tells them apart.
  return m_lights == other.m_lights && modelOfView() == other.modelOfView() && m_lighting == other.m_lighting &&
         m_normals == other.m_normals && m_hlr == other.m_hlr && m_useGDI == other.m_useGDI &&
         m_shadows == other.m_shadows && m_fog == other.m_fog && m_background == other.m_background &&
         compareRenderingSettings(getRaytraceSettings(), other.getRaytraceSettings()) &&
         m_exposure.isEqual(other.m_exposure) && m_sketchyLines == other.m_sketchyLines &&
         m_bCameraControlActive == other.m_bCameraControlActive && m_waterColorType == other.m_waterColorType &&
         (!compareStaticSettings || compareRenderingSettings(getRenderSettings(), other.getRenderSettings()));
}
bool ViewDisplayMgr::isEqual(ViewDisplayMgr const& other, bool compareStaticSettings) const {
  // m_model is compared once more as it stands, because the check before it sees only the edges
  // that will come back, not those shown now.
  return serializedFieldsAreEqual(other, compareStaticSettings) && m_model == other.m_model &&
         m_bUseTempViewModeSettings == other.m_bUseTempViewModeSettings &&
         m_bCastShadowsTempViewMode == other.m_bCastShadowsTempViewMode &&
         m_viewDisplayRenderTypeTempViewMode == other.m_viewDisplayRenderTypeTempViewMode &&
         m_useGDITempViewMode == other.m_useGDITempViewMode && m_lightingTempViewMode == other.m_lightingTempViewMode &&
         m_hlrTempViewMode == other.m_hlrTempViewMode && m_isRendering == other.m_isRendering;
}
bool ViewDisplayMgr::graphicCacheRelatedFieldsAreEqual(ViewDisplayMgr const& other) const {
  // The style is the one in force, so switching to a temporary style counts as a difference even
  // if the models are equal.
  return getDisplayStyle() == other.getDisplayStyle() && m_model.graphicCacheRelatedFieldsAreEqual(other.m_model);
}

// --- Style

void ViewDisplayMgr::setUseTempViewModeSettings(bool on) {
  // Switching on twice must not throw away the style and shadows that were set in the temporary
  // view mode meanwhile.
  if (on == m_bUseTempViewModeSettings) return;
  m_bUseTempViewModeSettings = on;
  m_bCastShadowsTempViewMode = false;
  m_viewDisplayRenderTypeTempViewMode = DisplayStyle::Wireframe;
  // Gives the edges back and forgets them in one step, so the next temporary view mode remembers
  // afresh.
  if (m_edgesBeforeTempViewMode != noneRemembered)
    m_model.m_edges = std::exchange(m_edgesBeforeTempViewMode, noneRemembered);
}

void ViewDisplayMgr::setDisplayStyle_(DisplayStyle::Enum style) {
  if (m_bUseTempViewModeSettings) m_viewDisplayRenderTypeTempViewMode = style;
  else m_model.setSurfaces(style);

  // These setters choose between the view's own fields and the temporary ones by the same flag as
  // the style above, so all of them land on the same side.
  auto const set = [&](bool lighting, bool hlr) {
    setUseGDI(false);
    setLighting(lighting);
    setHLR(hlr);
  };
  switch (style) {
  case DisplayStyle::Wireframe:
  case DisplayStyle::HLR:
  case DisplayStyle::FlatColors: set(false, true); return setEdgesOfStyle(ViewDisplayEdges::Simple);
  case DisplayStyle::Shading:
  case DisplayStyle::Realistic: set(true, false); return setEdgesOfStyle(ViewDisplayEdges::None);
  case DisplayStyle::ShadingWithEdges:
  case DisplayStyle::RealisticWithEdges: set(true, true); return setEdgesOfStyle(ViewDisplayEdges::Simple);
  // Ray tracing leaves the edges as they are and lets hidden lines follow them: with edges None,
  // HLR goes off.
  case DisplayStyle::Raytrace: set(true, getShowEdges()); return ClearLightingCacheEvent().raise();
  // Keeps the switches and edges of the style before it.
  case DisplayStyle::Rendering: return;
  case DisplayStyle::Undefined:
  case DisplayStyle::OutOfRangeValue: dbgCrash({s_source, 400});
  }
}

// There is only one set of edges. The temporary view mode gives it back at its end, unless somebody else set it.
void ViewDisplayMgr::setEdgesOfStyle(ViewDisplayEdges::Enum edges) {
  // Only the first change is remembered. If the view has Simple edges and the temporary style goes
  // to Shading and then Realistic, a second look would find None and lose the Simple that must
  // come back.
  if (m_bUseTempViewModeSettings && m_edgesBeforeTempViewMode == noneRemembered)
    m_edgesBeforeTempViewMode = m_model.getEdges();
  m_model.setEdges(edges);
}
void ViewDisplayMgr::setShowEdges(bool on) {
  m_model.setEdges(on ? ViewDisplayEdges::Simple : ViewDisplayEdges::None);
  // The edges are now the user's choice for the view itself; a remembered value would overwrite
  // them when the temporary view mode ends.
  m_edgesBeforeTempViewMode = noneRemembered;
}
void ViewDisplayMgr::setModel(ViewDisplayModel const& model) {
  // Must come before the assignment, after which both would be equal. A model with the same edges
  // was changed in something else, so what is remembered stays valid.
  if (model.getEdges() != m_model.getEdges()) m_edgesBeforeTempViewMode = noneRemembered;
  m_model = model;
}

// --- What follows from the style

bool ViewDisplayMgr::isRealistic() const {
  return getDisplayStyle() == DisplayStyle::Realistic || getDisplayStyle() == DisplayStyle::RealisticWithEdges;
}

bool ViewDisplayMgr::getCastShadows() const {
  DisplayStyle::Enum const style = getDisplayStyle();
  if (style == DisplayStyle::Wireframe) return false;
  if (style == DisplayStyle::Raytrace) return true;
  Lighting::Enum const lighting = getRaytraceLighting();
  bool const hasSun = lighting != Lighting::ExteriorArtificial && lighting != Lighting::InteriorArtificial;
  bool const isOn = m_bUseTempViewModeSettings ? m_bCastShadowsTempViewMode : m_shadows.getCastShadows();
  // Only realistic styles need a sun for their shadows: with InteriorArtificial and the switch on,
  // Shading casts them and Realistic doesn't.
  return isOn && (hasSun || !isRealistic());
}

bool ViewDisplayMgr::getCameraControlActive() const {
  if (getDisplayStyle() == DisplayStyle::Raytrace) return true;
  Lighting::Enum const lighting = getRaytraceLighting();
  bool const isSunOnly = lighting == Lighting::ExteriorSun || lighting == Lighting::InteriorSun;
  // Artificial light turns it on whatever the switch says: Realistic with InteriorSunAndArtificial
  // answers true even if m_bCameraControlActive is false. The styles that are neither realistic
  // nor Raytrace answer false.
  return isRealistic() && (m_bCameraControlActive || !isSunOnly);
}

bool ViewDisplayMgr::dontSupportPartialUpdate() const {
  DisplayStyle::Enum const style = m_model.getSurfaces();
  return getAmbientShadows() && style != DisplayStyle::Wireframe && style != DisplayStyle::Raytrace;
}

int ViewDisplayMgr::getTransparencyIntensity() const {
  // Goes by the surfaces of the model, which are the view's own style even during a temporary view
  // mode.
  return m_model.getSurfaces() == DisplayStyle::Wireframe ? 0 : m_model.getTransparency();
}

ElementId ViewDisplayMgr::getSilhouetteEdgesGStyleId() const {
  DisplayStyle::Enum const style = m_model.getSurfaces();
  bool const showsEdges = style == DisplayStyle::HLR || style == DisplayStyle::ShadingWithEdges ||
                          style == DisplayStyle::FlatColors || style == DisplayStyle::RealisticWithEdges;
  return getEnableSilhouettes() && showsEdges ? m_model.getSilhouetteEdgesGStyleId() : ElementId();
}

void ViewDisplayMgr::setSunAndShadowSettingsId(ElementId id) {
  m_lights.setSunAndShadowSettingsId(id);
  // A valid id doesn't turn the shadows on again. During a temporary view mode this clears the
  // temporary switch, not the view's own.
  if (id < ElementId(0)) setCastShadows(false);
}

// --- Depth cueing

ViewDisplayDepthCueing ViewDisplayMgr::getDepthCueing() const {
  ViewDisplayDepthCueing cueing;
  cueing.setEnableDepthCueing(m_fog.getEnable());
  cueing.setStartEndPercentages(m_fog.getStart(), m_fog.getEnd());
  // A density of 30 leaves 70. The subtraction is done in 64 bits because 100 minus the lowest int
  // would overflow an int, which is undefined.
  cueing.setFadeTo(int(100 - std::int64_t(m_fog.getDensity())));  // a damaged file may hold any density
  return cueing;
}
void ViewDisplayMgr::setDepthCueing(ViewDisplayDepthCueing const& cueing) {
  // Overwrites the fog itself, except for its colour. Since a fog may start behind its end, start
  // and end can be set one after the other in either order.
  m_fog.setEnable(cueing.getEnableDepthCueing());
  m_fog.setStart(cueing.getStartPercentage());
  m_fog.setEnd(cueing.getEndPercentage());
  m_fog.setDensity(100 - cueing.getFadeTo());
}

// --- Background and render settings

void ViewDisplayMgr::setBackground(ViewDisplayBackground const& background) {
  // Stored first, because setRaytraceBkImageSettings at the end refuses unless m_background is
  // already an image.
  m_background = background;
  if (m_background.getType() != ViewDisplayBackgroundType::Image) return;
  // Begins with fresh settings, so nothing of an earlier image survives in the ray-trace settings.
  GBackgroundImageRenderSettings image;
  image.setImageFile(m_background.getImagePath());
  ViewDisplayBackgroundImageFlags::Enum const flags = m_background.getImageFlags();
  // These two flags rule out stretching the image to the view; with others the fit type stays at
  // its default.
  if (flags == ViewDisplayBackgroundImageFlags::FixedAspectRatio || flags == ViewDisplayBackgroundImageFlags::UseTiling)
    image.setFitType(BackgroundImageFit::None);
  image.setOffsetWidth(m_background.getHorizontalOffset());
  image.setOffsetHeight(m_background.getVerticalOffset());
  setRaytraceBkImageSettings(image);
}

AString ViewDisplayMgr::getBackgroundImage() const {
  // A rendering without render settings falls back to the image of the background.
  bool const isRendered = m_model.getSurfaces() == DisplayStyle::Rendering && getRenderSettings();
  return isRendered ? getRenderSettings()->getBkImageSettings().getImageFile() : m_background.getImagePath();
}

static constexpr char s_noSettings[] = "The view has no ray-trace settings";

Lighting::Enum ViewDisplayMgr::getRaytraceLighting() const {
  // The fallback counts as sun only, so without settings a realistic view has cast shadows and
  // camera control just as their switches say.
  return m_oRaytraceSettings ? m_oRaytraceSettings->getLighting() : Lighting::ExteriorSun;
}
void ViewDisplayMgr::setRaytraceLighting_(Lighting::Enum lighting) {
  // Without settings there is nowhere to keep the value: it is dropped, and getRaytraceLighting
  // goes on answering ExteriorSun.
  if (m_oRaytraceSettings) m_oRaytraceSettings->setLighting(lighting);
  else dbgWarn(8, s_source, "%s", s_noSettings);
}

GBackgroundImageRenderSettings ViewDisplayMgr::getRaytraceBkImageSettings() const {
  return m_oRaytraceSettings ? m_oRaytraceSettings->getBkImageSettings() : GBackgroundImageRenderSettings();
}
void ViewDisplayMgr::setRaytraceBkImageSettings(GBackgroundImageRenderSettings const& settings) {
  if (m_background.getType() != ViewDisplayBackgroundType::Image)
    dbgWarn(8, s_source,
            "Attempting to set background image render settings without the background type set to 'Image'");
  else if (m_oRaytraceSettings) m_oRaytraceSettings->setBkImageSettings(settings);
  else dbgWarn(8, s_source, "%s", s_noSettings);
}
