#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/ElementId.h"

// How strong the lights and shadows of a view are, in percent, and the element that tells where its sun stands.
class ViewDisplayLighting {
public:
  DECLARE_VALUE_CLASS(ViewDisplayLighting);
  CLASS_ALLOCATION;
  bool operator==(ViewDisplayLighting const& other) const = default;

  int getAmbientLightIntensity() const { return m_ambientLightIntensity; }
  void setAmbientLightIntensity(int ambientLightIntensity);
  int getShadowIntensity() const { return m_shadowIntensity; }
  void setShadowIntensity(int shadowIntensity);
  int getSunlightIntensity() const { return m_sunlightIntensity; }
  void setSunlightIntensity(int sunlightIntensity);
  ElementId getSunAndShadowSettingsId() const { return m_sunAndShadowSettingsId; }
  void setSunAndShadowSettingsId(ElementId id) { m_sunAndShadowSettingsId = id; }

private:
  int m_ambientLightIntensity = 0;
  int m_shadowIntensity = 50;
  ElementId m_sunAndShadowSettingsId;
  int m_sunlightIntensity = 30;
};
