#pragma once
#include "gensrc/Enumerations.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/services/RenderingAsset.h"

class GRenderSettings;

// How good a rendering gets, and how long it may take: one of the levels with fixed parameters, or a custom one. Only
// the parameters of the custom level can be set; they stay when another level is chosen meanwhile.
class RenderingQualitySettings {
public:
  // Names of the parameters in the assets
  static constexpr char const *LIGHT_AND_MATERIAL_ACCURACY_NAME = "lightAndMaterialAccuracy",
                              *RENDER_DURATION_NAME = "renderDuration", *RENDER_NOISE_LEVEL_NAME = "renderNoiseLevel",
                              *RENDER_LEVEL_NAME = "renderLevels", *RENDER_TIME_NAME = "renderTime",
                              *QUALITY_NAME = "kvo_Quality";

  RenderingQualitySettings() : RenderingQualitySettings(RenderingQuality::Draft) {}
  explicit RenderingQualitySettings(RenderingQuality::Enum quality);
  explicit RenderingQualitySettings(GRenderSettings const* renderingSettings);
  RenderingQualitySettings* __cloneForAPIOnly() const { return new RenderingQualitySettings(*this); }

  RenderingQuality::Enum getRenderingQuality() const { return m_quality; }
  void setRenderingQuality(RenderingQuality::Enum value);
  bool isCustomQuality() const { return m_quality == RenderingQuality::Custom; }
  RenderingAsset const& getQualityAsset() const { return isCustomQuality() ? m_custom : m_preset; }
  RenderingAsset getCustomQualityAsset() const { return m_custom; }
  void copyToCustom() { m_custom = m_preset; }  // the custom level begins with the parameters of the present one

  LightAndMaterialAccuracyMode::Enum getLightAndMaterialAccuracyMode() const {
    return LightAndMaterialAccuracyMode::Enum(get<int>(LIGHT_AND_MATERIAL_ACCURACY_NAME));
  }
  void setLightAndMaterialAccuracyMode(LightAndMaterialAccuracyMode::Enum value);
  RenderDuration::Enum getRenderDuration() const { return RenderDuration::Enum(get<int>(RENDER_DURATION_NAME)); }
  void setRenderDuration(RenderDuration::Enum value);

  // What ends a rendering
  static bool isValidRenderLevel(int value) { return value >= 1 && value <= 40; }
  int getRenderLevel() const;
  void setRenderLevel(int value);
  float getActualRenderLevel() const;  // 0 when something else ends it
  static bool isValidRenderNoiseLevel(float value) { return value >= 1 && value <= 99; }
  float getRenderNoiseLevel() const { return get<float>(RENDER_NOISE_LEVEL_NAME); }
  void setRenderNoiseLevel(float value);
  static bool isValidRenderTime(int value) { return value >= 1 && value <= 32768; }
  int getRenderTime() const { return get<int>(RENDER_TIME_NAME); }
  void setRenderTime(int value);

private:
  static RenderingAsset buildRenderingQualityAsset(RenderingQuality::Enum quality);
  void constructor_(GRenderSettings const* settings);
  void setRenderingQuality_(RenderingQuality::Enum quality);
  // Parameters of the level. An asset from outside may lack some: warns, and answers 0 or changes nothing
  template<class T> T get(AString const& name) const;
  template<class T> void set(AString const& name, T value);

  RenderingQuality::Enum m_quality = RenderingQuality::Draft;
  RenderingAsset m_preset = buildRenderingQualityAsset(RenderingQuality::Draft);
  RenderingAsset m_custom = buildRenderingQualityAsset(RenderingQuality::Custom);
};

template<class T> T RenderingQualitySettings::get(AString const& name) const {
  T const* const value = getQualityAsset().find<T>(name);
  if (!value) dbgWarn(8, "GraphUtil/RenderingQualitySettings", "Unspported name.");
  return value ? *value : T();
}

template<class T> void RenderingQualitySettings::set(AString const& name, T value) {
  RenderingAsset& asset = isCustomQuality() ? m_custom : m_preset;
  if (asset.find<T>(name)) asset.set(name, value);
  else dbgWarn(8, "GraphUtil/RenderingQualitySettings", "Unspported name.");
}
