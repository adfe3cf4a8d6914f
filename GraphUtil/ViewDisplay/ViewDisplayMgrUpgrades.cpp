// What becomes of the members that older models have. Those that only changed their place stand in ViewDisplayMgr.def.
#include "GraphUtil/ViewDisplay/ViewDisplayMgr.h"
#include "GraphUtil/ViewDisplay/ViewDisplayMgrUpgradeCaches.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"

// Brings values stored under old member names into the present ones. Percentages are clamped and
// enumeration values checked before they reach the setters, so bad data in an old model costs a
// warning and not the upgrade. The sun switch for shading and the converted render settings aren't
// set here but put into maps of ViewDisplayMgrUpgradeCaches, under this object's address. The
// numbered upgrades and upgrade_any_ work on what the object holds by then.
static constexpr char s_source[] = "GraphUtil/ViewDisplayMgr";
using Caches = ViewDisplayMgrUpgradeCaches;

// --- Percentages

static int fixed(int percent, char const* what) {
  // The call changes percent itself and tells whether it had to: 130 comes back as 100 with a
  // warning, 70 stays as it is without one.
  if (ViewDisplayModel::fixPercentageValue(percent)) dbgWarn(5, s_source, "%s out of range. Fixed while upgrade", what);
  return percent;
}
void ViewDisplayMgr::upgrade_m_nFogStart_(int percent) { setFogStart(fixed(percent, "Fog Start")); }
void ViewDisplayMgr::upgrade_m_nFogEnd_(int percent) { setFogEnd(fixed(percent, "Fog End")); }
void ViewDisplayMgr::upgrade_m_nFogDensity_(int percent) { setFogDensity(fixed(percent, "Fog Density")); }
void ViewDisplayMgr::upgrade_m_nSunIntensity_(int percent) { setSunIntensity(fixed(percent, "Sunlight Intensity")); }
void ViewDisplayMgr::upgrade_m_nAmbientIntensity_(int percent) {
  setAmbientIntensity(fixed(percent, "Ambient Intensity"));
}
void ViewDisplayMgr::upgrade_m_nShadowIntensity_(int percent) {
  setShadowIntensity(fixed(percent, "Shadow Intensity"));
}
void ViewDisplayMgr::upgrade_m_nTransparencyIntensity_(int percent) {
  setTransparencyIntensity(fixed(percent, "Transparency Intensity"));
}

// --- Enumerations. Values that are none leave the default

static void warnOfUnknown(char const* what, int value) { dbgWarn(5, s_source, "Unknown %s %d", what, value); }

void ViewDisplayMgr::upgrade_m_backgroundType_(ViewDisplayBackgroundType::Enum type) {
  // The number comes from an old model and may match no enumerator; having a name is the test for
  // that.
  if (Enum::getNameAsConstChar(type)) setBackgroundType(type);
  else warnOfUnknown("background type", type);
}
void ViewDisplayMgr::upgrade_m_exposureSettingsType_(ViewDisplayExposureType::Enum type) {
  if (Enum::getNameAsConstChar(type)) setExposureSettingsType(type);
  else warnOfUnknown("exposure type", type);
}
void ViewDisplayMgr::upgrade_m_viewDisplayRenderType_(DisplayStyle::Enum style) {
  // A name alone isn't enough here: the style must also pass the check for display styles.
  if (Enum::getNameAsConstChar(style) && DisplayStyle::isValidDisplayStyleEnum(style)) setDisplayStyle(style);
  else warnOfUnknown("display style", style);
}

// --- Switches

void ViewDisplayMgr::upgrade_m_bUseSunForShading_(bool on) { Caches::getUpgradeUseSunForShadingMap()[this] = on; }
// The switch has become a percentage: on is 30, off is 0. It sets the same value as the upgrade of
// m_nTransparencyIntensity, so the later call of the two wins.
void ViewDisplayMgr::upgrade_m_bGhostSurfaces_(bool on) { setTransparencyIntensity(on ? 30 : 0); }
void ViewDisplayMgr::upgrade_m_bShowEdges_(bool on) { setShowEdges(on); }
void ViewDisplayMgr::upgrade_m_bCastShadows_(bool on) { setCastShadows(on); }
void ViewDisplayMgr::upgrade_m_idShadowsSettings_(ElementId id) { setSunAndShadowSettingsId(id); }

// --- Settings of a former renderer

void ViewDisplayMgr::upgrade_m_oRenderSettings_(Owner<GRenderSettings> const& old) {
  if (DebugModes::SkipLumeriaRenderSettingsUpgrade.isOn() || !old) return;
  // The old settings are const, so all changes go into a copy, which the map owns in the end.
  Owner<GRenderSettings> settings = old->clone();
  constexpr auto Low = RenderingQuality::Enum(12);  // a level that is gone
  RenderingQuality::Enum quality = settings->getQuality();
  if (!Enum::getNameAsConstChar(quality)) {
    // The level that is gone is expected and passes silently. It and truly unknown values both end
    // as Draft.
    if (quality != Low) warnOfUnknown("rendering quality", quality);
    quality = RenderingQuality::Draft;
  }
  RenderingQualitySettings qualitySettings(quality);
  if (quality == RenderingQuality::Custom) {
    qualitySettings.setRenderDuration(RenderDuration::ByLevel);
    qualitySettings.setLightAndMaterialAccuracyMode(LightAndMaterialAccuracyMode::Advanced);
    qualitySettings.setRenderLevel(10);
  }
  settings->setRenderingQualitySettings(qualitySettings);
  // Haze shrinks to 3 percent of its number: 500 becomes 15, 100 becomes 3.
  settings->setHaze(settings->getHaze() * 15 / 500);
  Caches::getUpgradeLumeriaRenderSettingsMap()[this] = std::move(settings);
}

// --- Repairs

void ViewDisplayMgr::upgrade_1_() {
  if (getDisplayStyle() == DisplayStyle::Rendering) setDisplayStyle(DisplayStyle::Shading);
}
// Writes the same map entry as the upgrade of m_bUseSunForShading and replaces what that one left.
void ViewDisplayMgr::upgrade_4_() { Caches::getUpgradeUseSunForShadingMap()[this] = false; }
void ViewDisplayMgr::upgrade_any_() {
  if (getDisplayStyle() == DisplayStyle::Raytrace)
    dbgWarn(8, s_source, "The file was saved with a ray-trace view active");
  m_useGDI = false;
  if (m_model.getSurfaces() == DisplayStyle::Wireframe) m_hlr = true;
}
