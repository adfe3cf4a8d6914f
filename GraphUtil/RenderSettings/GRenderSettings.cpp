/*
 * Keeps the choices for rendering a view and the assets that go with them. The setters do more
 * than store a value: quality brings its own asset, while lighting and background write into the
 * exposure asset. The background is a kind plus separate data for each kind, so switching kinds
 * keeps the data of the others. Settings objects given out for it are copies and are taken back
 * only while their kind is current. Steps registered with the member list bring older models up to
 * date.
 */
#include "GraphUtil/RenderSettings/GRenderSettings.h"
#include "GraphUtil/Display/RenderManager.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/Exceptions.h"
#include "platform/objects/MemberList.h"
#include <algorithm>
#include <cmath>

static constexpr char s_source[] = "GraphUtil/GRenderSettings";

DEFINE_STORED_CLASS(GRenderSettings) {
  using gfx::Mark;
  list.base<AObject>();
  list.version(11);
  // NotCompared takes the outline out of the list's comparison; isEqualButAssets compares it
  // itself, with a tolerance.
  list.member("m_renderRegionOutline", &GRenderSettings::m_renderRegionOutline, Mark::NotCompared);
  list.member("m_fVisibilityDistance", &GRenderSettings::m_fVisibilityDistance);
  list.member("m_iResolution", &GRenderSettings::m_iResolution);
  list.member("m_iPrintPageWidth", &GRenderSettings::m_iPrintPageWidth);
  list.member("m_eQuality", &GRenderSettings::m_eQuality);
  list.member("m_eLighting", &GRenderSettings::m_eLighting);
  list.member("m_eBackground", &GRenderSettings::m_eBackground);
  list.member("m_clrBackground", &GRenderSettings::m_clrBackground);
  list.member("m_screenResolution", &GRenderSettings::m_screenResolution);
  list.member("m_regionRendering", &GRenderSettings::m_regionRendering, Mark::NotCompared);
  list.member("m_oEnvironmentAssets", &GRenderSettings::m_oEnvironmentAssets);
  list.member("m_customQualityAsset", &GRenderSettings::m_customQualityAsset);
  list.member("m_oExposureAssets", &GRenderSettings::m_oExposureAssets);
  list.member("m_oLightScheme", &GRenderSettings::m_oLightScheme);
  list.member("m_BkIamgeSettings", &GRenderSettings::m_BkIamgeSettings);

  // The resolution is taken from the custom quality asset if that has a value, otherwise it
  // becomes 150. Going through setResolution also sets m_fpResolution, which is not in this list.
  list.upgrade(1, [](GRenderSettings& settings) {
    int const* const resolution = settings.m_customQualityAsset.find<int>("kvo_Resolution");
    settings.setResolution(resolution ? *resolution : 150);
  });
  list.upgrade(7, &GRenderSettings::upgradeEnvironmentAsset);
  list.upgradeOnce("{F7E4A9BA-1B41-4720-9CB3-294D861330DD}", &GRenderSettings::upgradeExposureSettings);
}

// --- For older models

static RenderingAsset makeSky() { return RenderingAsset("SunAndSky-002", RenderingAssetType::Environment); }

// Replaces an environment by the manager's current version of it. An environment named
// "SunAndSky", one the manager has no counterpart for, or one whose counterpart has another type
// becomes "SunAndSky-002". Without a manager nothing changes.
void GRenderSettings::upgradeEnvironmentAsset() {
  RenderingAssetManager const* const manager = RenderManager::getRenderingAssetManager();
  if (!manager) return dbgWarn(5, s_source, "Can't find GRenderManagerCalbrin! Failed to get RenderingAssetManager");
  if (m_oEnvironmentAssets.getAssetType() != RenderingAssetType::Environment) return;
  Owner<RenderingAsset> current;
  // "SunAndSky" is not looked up at all: current stays null, which leads to makeSky below.
  if (m_oEnvironmentAssets.getName() != "SunAndSky") current = manager->getCurrentAsset(m_oEnvironmentAssets);
  bool const isSky = current && current->getAssetType() == RenderingAssetType::Environment;
  m_oEnvironmentAssets = isSky ? *current : makeSky();
}

// Brings the exposure value into 0 to 21: 25 becomes 21 and -3 becomes 0. A missing value is only
// reported, not added.
void GRenderSettings::upgradeExposureSettings() {
  if (double const* const value = m_oExposureAssets.find<double>("ExposureValue"))
    m_oExposureAssets.set("ExposureValue", std::clamp(*value, 0.0, 21.0));
  else dbgWarn(5, s_source, "Invaid exposure value.");
  // Done whether or not an exposure value was found.
  m_oExposureAssets.removeByName("Midtones");
}

// Drops the entries whose own element or whose group is being deleted, and returns how many were
// dropped. No light scheme counts as 0.
int GRenderSettings::cleanupLightSchemeDuringUpgrade(UpdateForDeletionArgs*,
                                                     crs::Closure1<ElementId, bool> const& isDeleted) {
  if (!m_oLightScheme) return 0;
  // The ids are gathered first, so that the map is not changed while the loop walks over it.
  Arr<ElementId> deleted;
  for (auto const& [id, entry] : m_oLightScheme->getLightSchemeMap())
    if (isDeleted(id) || isDeleted(entry.getGroupId())) deleted.append(id);
  for (ElementId const id : deleted) m_oLightScheme->removeLightSchemeEntry(id);
  return deleted.size();
}

// --- Copies

GRenderSettings::GRenderSettings()
  : m_oEnvironmentAssets(makeSky()), m_oExposureAssets(RenderingAsset::GENERIC, RenderingAssetType::Exposure) {
  // Passing m_eQuality through its setter also fills m_customQualityAsset, which the initializers
  // above do not set.
  setRenderingQualitySettings(RenderingQualitySettings(m_eQuality));
  setLighting(m_eLighting);
}

GRenderSettings& GRenderSettings::operator=(GRenderSettings const& other) {
  m_renderRegionOutline = other.m_renderRegionOutline;
  m_fVisibilityDistance = other.m_fVisibilityDistance;
  m_iResolution = other.m_iResolution;
  m_iPrintPageWidth = other.m_iPrintPageWidth;
  m_eQuality = other.m_eQuality;
  m_eLighting = other.m_eLighting;
  m_eBackground = other.m_eBackground;
  m_clrBackground = other.m_clrBackground;
  m_screenResolution = other.m_screenResolution;
  m_regionRendering = other.m_regionRendering;
  m_oEnvironmentAssets = other.m_oEnvironmentAssets;
  m_customQualityAsset = other.m_customQualityAsset;
  m_oExposureAssets = other.m_oExposureAssets;
  if (!other.m_oLightScheme) m_oLightScheme = nullptr;
  else if (m_oLightScheme) *m_oLightScheme = *other.m_oLightScheme;
  m_BkIamgeSettings = other.m_BkIamgeSettings;
  // setResolution sets this together with m_iResolution, so a copy takes both.
  m_fpResolution = other.m_fpResolution;
  return *this;
}

// The tolerance grows with the larger value: at 10, a difference up to 0.0003 counts as the same.
// Two zeros are equal because the comparison includes the limit.
static bool isSameHaze(float a, float b) { return std::abs(a - b) <= 3e-5f * std::abs(std::max(a, b)); }

// The part shared by isEqual and isEqualNoExposure, which add their own tests of the assets. A
// missing light scheme counts as an empty one, so null and a scheme equal to a new one do not
// differ.
bool GRenderSettings::isEqualButAssets(GRenderSettings const& other) const {
  static LightScheme const none;
  LightScheme const& lights = m_oLightScheme ? *m_oLightScheme : none;
  LightScheme const& otherLights = other.m_oLightScheme ? *other.m_oLightScheme : none;
  // Containment works in one direction only, a large outline contains a smaller one, so equality
  // needs both tests.
  return m_renderRegionOutline.containsOtherOutline(other.m_renderRegionOutline, 1e-9) &&
         other.m_renderRegionOutline.containsOtherOutline(m_renderRegionOutline, 1e-9) &&
         m_eQuality == other.m_eQuality && m_eLighting == other.m_eLighting && m_eBackground == other.m_eBackground &&
         m_clrBackground == other.m_clrBackground && m_regionRendering == other.m_regionRendering &&
         m_screenResolution == other.m_screenResolution && m_iResolution == other.m_iResolution &&
         m_iPrintPageWidth == other.m_iPrintPageWidth &&
         isSameHaze(m_fVisibilityDistance, other.m_fVisibilityDistance) && lights.isEqual(otherLights) &&
         m_BkIamgeSettings.isEqual(other.m_BkIamgeSettings);
}
bool GRenderSettings::isEqual(GRenderSettings const& other) const {
  return isEqualButAssets(other) && m_oEnvironmentAssets == other.m_oEnvironmentAssets &&
         m_customQualityAsset == other.m_customQualityAsset && m_oExposureAssets == other.m_oExposureAssets;
}
// Besides leaving out the exposure asset, this compares environments by name only and without
// case. Two skies of the same name with different properties are equal here but not in isEqual.
bool GRenderSettings::isEqualNoExposure(GRenderSettings const& other) const {
  return isEqualButAssets(other) &&
         m_oEnvironmentAssets.getName().compareNoCase(other.m_oEnvironmentAssets.getName()) == 0 &&
         m_customQualityAsset == other.m_customQualityAsset;
}

// --- Assets

static void replaceAsset(RenderingAsset& place, RenderingAsset const& asset, RenderingAssetType type) {
  // An asset of another type is reported and the old one stays, so each place keeps the type it
  // was created for.
  if (asset.getAssetType() == type) place = asset;
  else dbgWarn(8, s_source, "Incorrect type of assets");
}
void GRenderSettings::setEnvironmentAsset(RenderingAsset const& asset) {
  replaceAsset(m_oEnvironmentAssets, asset, RenderingAssetType::Environment);
}
void GRenderSettings::setCustomSettingsAsset(RenderingAsset const& asset) {
  replaceAsset(m_customQualityAsset, asset, RenderingAssetType::RenderQuality);
}
void GRenderSettings::setExposureAsset(RenderingAsset const& asset) {
  replaceAsset(m_oExposureAssets, asset, RenderingAssetType::Exposure);
}

// Sets quality and asset together, so that the asset always comes from the same settings object as
// the quality.
void GRenderSettings::setRenderingQualitySettings(RenderingQualitySettings const& settings) {
  m_eQuality = settings.getRenderingQuality();
  setCustomSettingsAsset(settings.getCustomQualityAsset());
}

// --- Lighting

bool GRenderSettings::isArtificialLighting() const {
  return m_eLighting == Lighting::ExteriorSunAndArtificial || m_eLighting == Lighting::InteriorSunAndArtificial ||
         isArtificialOnlyLighting();
}
bool GRenderSettings::isArtificialOnlyLighting() const {
  return m_eLighting == Lighting::ExteriorArtificial || m_eLighting == Lighting::InteriorArtificial;
}
// True for the two interior schemes that include the sun; InteriorArtificial is not one of them.
bool GRenderSettings::isEnvironmentLighting() const {
  return m_eLighting == Lighting::InteriorSun || m_eLighting == Lighting::InteriorSunAndArtificial;
}

// Writes the exposure value for the current lighting into the given asset: 8 for artificial light
// alone, 9 for interiors with sun, 14 for the rest. InteriorSunAndArtificial gives 9,
// ExteriorSunAndArtificial 14.
void GRenderSettings::applyLightingSchemeExposureValue(RenderingAsset& asset) const {
  asset.set("ExposureValue", isArtificialOnlyLighting() ? 8.0 : isEnvironmentLighting() ? 9.0 : 14.0);
}
// Overwrites the exposure value, so a value of the caller's own has to be set after the lighting.
// The lighting is stored first because the exposure is chosen from m_eLighting.
void GRenderSettings::setLighting_(Lighting::Enum lighting) {
  m_eLighting = lighting;
  applyLightingSchemeExposureValue(m_oExposureAssets);
}

// --- Background

static constexpr char s_invalidBackground[] = "Invalid background value.";

// The exposure asset carries a flag that is true for a plain color background only, so it has to
// be written at every change of the background.
void GRenderSettings::setBackground_(Background::Enum background) {
  m_eBackground = background;
  m_oExposureAssets.set("CompositedBackground", background == Background::Color);
}

// The order of this list matters: sky styles are positions in it. Without a manager the list is
// empty.
Arr<RenderingAsset const*> GRenderSettings::getAllEnviromentAssetsForRenderingSettings() {
  Arr<RenderingAsset const*> skies;
  if (RenderingAssetManager const* const manager = RenderManager::getRenderingAssetManager())
    manager->getAssets(RenderingAssetType::Environment, &skies);
  return skies;
}

// Finds the current environment by name, without case. If it is not in the list, this warns and
// answers 0, the same as for the first sky.
int GRenderSettings::getActiveEnvironmentAssetIndex() const {
  Arr<RenderingAsset const*> const skies = getAllEnviromentAssetsForRenderingSettings();
  auto const found = std::find_if(skies.begin(), skies.end(), [&](RenderingAsset const* sky) {
    return sky && sky->getName().compareNoCase(m_oEnvironmentAssets.getName()) == 0;
  });
  if (found != skies.end()) return int(found - skies.begin());
  dbgWarn(8, s_source, "Environment asset is empty");
  return 0;
}

// A sky has no enumerator of its own here: its position in the list becomes the style, so the
// third sky gives style 2.
BackgroundStyle::Enum GRenderSettings::getBackgroundStyle() const {
  switch (m_eBackground) {
  case Background::Color: return BackgroundStyle::Color;
  case Background::SkyClouds: return BackgroundStyle::Enum(getActiveEnvironmentAssetIndex());
  case Background::Image: return BackgroundStyle::Image;
  case Background::Transparent: return BackgroundStyle::Transparent;
  }
  throw InternalException(FUNCTION_ID, s_invalidBackground);
}

// The reverse of getBackgroundStyle. The three styles that are not skies must be tested first,
// since whatever is left is used as a position in the list of skies.
void GRenderSettings::setBackgroundStyle_(BackgroundStyle::Enum style) {
  if (style == BackgroundStyle::Color) return setBackground(Background::Color);
  if (style == BackgroundStyle::Image) return setBackground(Background::Image);
  if (style == BackgroundStyle::Transparent) return setBackground(Background::Transparent);
  setBackground(Background::SkyClouds);
  Arr<RenderingAsset const*> const skies = getAllEnviromentAssetsForRenderingSettings();
  // With four skies, style 4 or above ends here: the background is now a sky, but the environment
  // asset stays as it was.
  if (style >= skies.size()) return;
  if (!skies[style]) throw InternalException(FUNCTION_ID, "Invalid sky asset.");
  setEnvironmentAsset(*skies[style]);
}

Owner<ColorBackgroundSettings> GRenderSettings::getColorBackgroundSettings() const {
  return Owner<ColorBackgroundSettings>(new ColorBackgroundSettings(m_clrBackground));
}
Owner<SkyBackgroundSettings> GRenderSettings::getSkyBackgroundSettings() const {
  return Owner<SkyBackgroundSettings>(new SkyBackgroundSettings(m_fVisibilityDistance));
}
Owner<ImageBackgroundSettings> GRenderSettings::getImageBackgroundSettings() const {
  return Owner<ImageBackgroundSettings>(new ImageBackgroundSettings(m_BkIamgeSettings));
}

// The class of the result follows m_eBackground, and setBackgroundSettings_ expects that same
// class back. The caller owns the object.
Owner<BackgroundSettings> GRenderSettings::getBackgroundSettings() const {
  switch (m_eBackground) {
  case Background::Color: return getColorBackgroundSettings();
  case Background::SkyClouds: return getSkyBackgroundSettings();
  case Background::Image: return getImageBackgroundSettings();
  case Background::Transparent: return Owner<BackgroundSettings>(new BackgroundSettings);
  }
  throw InternalException(FUNCTION_ID, s_invalidBackground);
}

// Takes settings only if their class fits the current background. Null fails the dynamic_cast just
// as a wrong class does, so both end in the exception. To change the kind, set the background
// first and then its settings.
void GRenderSettings::setBackgroundSettings_(BackgroundSettings const* settings) {
  // Each case that reaches the exception below fills this in: color settings given to an image
  // background ask for "image style".
  char const* expected = "";
  switch (m_eBackground) {
  case Background::Color:
    if (auto const* color = dynamic_cast<ColorBackgroundSettings const*>(settings))
      return setColorBackgroundSettings(*color);
    expected = "color style";
    break;
  case Background::SkyClouds:
    if (auto const* sky = dynamic_cast<SkyBackgroundSettings const*>(settings)) return setSkyBackgroundSettings(*sky);
    expected = "sky styles";
    break;
  case Background::Image:
    if (auto const* image = dynamic_cast<ImageBackgroundSettings const*>(settings))
      return setImageBackgroundSettings(*image);
    expected = "image style";
    break;
  // A transparent background has no data, so whatever is passed, even null, is ignored.
  case Background::Transparent: return;
  default: throw InternalException(FUNCTION_ID, s_invalidBackground);
  }
  throw InvalidOperationException(FUNCTION_ID,
                                  std::string("The setting is not applicable for current background style, "
                                              "please change the back ground style to ") +
                                      expected + " firstly.");
}

// --- Resolution

int GRenderSettings::getResolution() const {
  // Screen resolution means 96, whatever is stored, unless the debug mode turns this off. The
  // stored number is kept: 300 comes back once m_screenResolution is false.
  return m_screenResolution && !DebugModes::DontUseLODInCalbrin.isOn() ? 96 : m_iResolution;
}
void GRenderSettings::setResolution(int resolution) {
  m_iResolution = resolution;
  m_fpResolution = resolution;
}

// The position of the resolution in s_printerResolutionValues is the enumerator, so table and
// enumeration must keep the same order: the third value gives enumerator 2. It starts from
// getResolution, so with screen resolution on it is 96 that is looked up, not the stored number.
PrinterResolution::Enum GRenderSettings::getPrinterResolution_() const {
  auto const found =
      std::find(std::begin(s_printerResolutionValues), std::end(s_printerResolutionValues), getResolution());
  // Only exact values of the table can be expressed; any other resolution throws instead of being
  // rounded to a neighbour.
  if (found == std::end(s_printerResolutionValues))
    throw InternalException(FUNCTION_ID, "Cannot retrieve a valid value for printer resolution.");
  return PrinterResolution::Enum(found - std::begin(s_printerResolutionValues));
}
