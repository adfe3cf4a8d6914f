/*
 * Builds the parameter assets of the quality levels and chooses between two of them: one for the
 * fixed level and one for the custom level. The chosen quality decides which asset the getters
 * read. Changing to the custom level leaves the fixed asset as it was.
 */
#include "GraphUtil/RenderSettings/RenderingQualitySettings.h"
#include "GraphUtil/RenderSettings/GRenderSettings.h"
#include "gensrc/DebugModes.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>

namespace {

struct Preset {
  RenderingQuality::Enum quality;
  LightAndMaterialAccuracyMode::Enum accuracy;
  float noiseLevel, levels;
};
// Custom has to stay last, because the search below takes the last row for a quality that it
// doesn't find.
constexpr Preset s_presets[] = {
    {RenderingQuality::Draft, LightAndMaterialAccuracyMode::Simplified, 20, 1},
    {RenderingQuality::Medium, LightAndMaterialAccuracyMode::Simplified, 28, 5},
    {RenderingQuality::High, LightAndMaterialAccuracyMode::Advanced, 33, 10},
    {RenderingQuality::VeryHigh, LightAndMaterialAccuracyMode::Advanced, 37, 20},
    {RenderingQuality::Custom, LightAndMaterialAccuracyMode::Simplified, 1, 1},
};

}

RenderingAsset RenderingQualitySettings::buildRenderingQualityAsset(RenderingQuality::Enum quality) {
  Preset const& preset = *std::find_if(std::begin(s_presets), std::end(s_presets) - 1,
                                       [&](Preset const& p) { return p.quality == quality; });
  // Asked while the asset is built; an asset that exists already keeps its duration mode.
  bool const isByNoise = DebugModes::GfxEnableRenderByNoiseLevel.isOn();
  RenderingAsset asset(RenderingAsset::GENERIC, RenderingAssetType::RenderQuality);
  asset.set(LIGHT_AND_MATERIAL_ACCURACY_NAME, int(preset.accuracy));
  asset.set(RENDER_DURATION_NAME, int(isByNoise ? RenderDuration::ByNoiseLevel : RenderDuration::ByLevel));
  asset.set(RENDER_NOISE_LEVEL_NAME, preset.noiseLevel);
  asset.set(RENDER_LEVEL_NAME, preset.levels);
  asset.set(RENDER_TIME_NAME, 1);
  return asset;
}

void RenderingQualitySettings::constructor_(GRenderSettings const* settings) {
  m_custom = settings->getCustomSettingsAsset();
  setRenderingQuality(settings->getQuality());  // a stored one may have no name
}

// Custom leaves m_preset alone, so after High and then Custom, copyToCustom still copies High's 33
// and 10.
void RenderingQualitySettings::setRenderingQuality_(RenderingQuality::Enum quality) {
  m_quality = quality;
  if (!isCustomQuality()) m_preset = buildRenderingQualityAsset(quality);
}

int RenderingQualitySettings::getRenderLevel() const { return gfx::truncToInt(get<float>(RENDER_LEVEL_NAME)); }

// A rendering that ends by noise level gets its level here too: Medium answers 5 in either mode.
float RenderingQualitySettings::getActualRenderLevel() const {
  RenderDuration::Enum const duration = getRenderDuration();
  bool const endsOtherwise = duration == RenderDuration::ByTime || duration == RenderDuration::UntilSatisfactory;
  return endsOtherwise ? 0 : float(getRenderLevel());
}
