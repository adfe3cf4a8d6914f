/*
 * Compares and copies exposure settings value by value, and converts between an exposure value and
 * a pair of shutter speed and f-number.
 */
#include "GraphUtil/ViewDisplay/ViewDisplayExposure.h"
#include "gensrc/DebugModes.h"
#include <cmath>

bool ViewDisplayExposure::isEqual(ViewDisplayExposure const& other) const {
  // Exact, without a tolerance: a value that was calculated anew may differ in its last bit and
  // then counts as changed.
  return m_exposureDouble == other.m_exposureDouble && m_burnHighlights == other.m_burnHighlights &&
         m_crushBlacks == other.m_crushBlacks && m_saturation == other.m_saturation &&
         m_whitePoint == other.m_whitePoint && m_vignetting == other.m_vignetting &&
         m_physicalScale == other.m_physicalScale && m_gamma == other.m_gamma;
}

void ViewDisplayExposure::assign(ViewDisplayExposure const& other) {
  setExposure(other.m_exposureDouble);
  setBurnHighlights(other.m_burnHighlights);
  setCrushBlacks(other.m_crushBlacks);
  setSaturation(other.m_saturation);
  setWhitePoint(other.m_whitePoint);
  setVignetting(other.m_vignetting);
  setPhysicalScale(other.m_physicalScale);
  setGamma(other.m_gamma);
}

double ViewDisplayExposure::getAutomaticExposure_(DisplayStyle::Enum style, Lighting::Enum lighting) {
  // Artificial light alone gives 8 in every style. InteriorSun gives 9 in Raytrace, but in
  // Realistic it falls through to the last line.
  if (lighting == Lighting::ExteriorArtificial || lighting == Lighting::InteriorArtificial) return 8;
  bool const isSunInside = lighting == Lighting::InteriorSun || lighting == Lighting::InteriorSunAndArtificial;
  if (isSunInside && style == DisplayStyle::Raytrace) return 9;
  return DebugModes::GfxUseCanonToneMapping.isOn() ? 9 : 14;
}

bool ViewDisplayExposure::calculateExposureFromShutterSpeedAndFNumber_(double shutterSpeed, double fNumber,
                                                                       double* exposure) {
  *exposure = std::log2(fNumber * fNumber / shutterSpeed);
  return true;
}
// Many pairs give the same exposure, so the f-number is fixed at 16. An exposure of 14 gives 16384
// / 256 = 64, which means 1/64 s; the function above needs 1.0 / 64 to get back to 14.
bool ViewDisplayExposure::calculateShutterSpeedAndFNumberFromExposure_(double exposure, double* shutterSpeed,
                                                                       double* fNumber) {
  *fNumber = 16;
  *shutterSpeed = std::exp2(exposure) / (16 * 16);
  return true;
}
