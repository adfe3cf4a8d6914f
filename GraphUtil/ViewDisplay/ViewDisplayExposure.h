#pragma once
#include "gensrc/Enumerations.h"
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"

// Exposure and tones of realistic views.
class ViewDisplayExposure {
public:
  DECLARE_VALUE_CLASS(ViewDisplayExposure);
  CLASS_ALLOCATION;
  bool isEqual(ViewDisplayExposure const& other) const;  // whatever their types are
  // Everything but the type. Throws at the first value that a setter refuses; those before it have changed then
  void assign(ViewDisplayExposure const& other);

  ViewDisplayExposureType::Enum getType() const { return m_type; }
  void setType(ViewDisplayExposureType::Enum type);

  double getExposure() const { return m_exposureDouble; }
  void setExposure(double exposure);  // 0 to 21
  double getBurnHighlights() const { return m_burnHighlights; }
  void setBurnHighlights(double burnHighlights);  // 0 to 1
  double getCrushBlacks() const { return m_crushBlacks; }
  void setCrushBlacks(double crushBlacks);  // 0 to 4
  double getGamma() const { return m_gamma; }
  void setGamma(double gamma);  // 1 to 3
  double getPhysicalScale() const { return m_physicalScale; }
  void setPhysicalScale(double physicalScale);  // 0 or more
  double getSaturation() const { return m_saturation; }
  void setSaturation(double saturation);  // 0 to 5
  double getVignetting() const { return m_vignetting; }
  void setVignetting(double vignetting);  // 0 to 25
  double getWhitePoint() const { return m_whitePoint; }
  void setWhitePoint(double whitePoint);  // 100 to 100000

  static double getAutomaticExposure(DisplayStyle::Enum displayStyle, Lighting::Enum lightingSchemeType);
  // Mind that the first takes seconds, and the second answers one divided by seconds
  static bool calculateExposureFromShutterSpeedAndFNumber(double shutterSpeed, double fNumber, double* exposure);
  static bool calculateShutterSpeedAndFNumberFromExposure(double exposure, double* shutterSpeed, double* fNumber);

private:
  static double getAutomaticExposure_(DisplayStyle::Enum style, Lighting::Enum lighting);
  static bool calculateExposureFromShutterSpeedAndFNumber_(double shutterSpeed, double fNumber, double* exposure);
  static bool calculateShutterSpeedAndFNumberFromExposure_(double exposure, double* shutterSpeed, double* fNumber);

  double m_burnHighlights = 0.25;
  double m_crushBlacks = 0.2;
  double m_gamma = 2.2;
  double m_exposureDouble = 14;
  double m_physicalScale = 1;
  double m_saturation = 1;
  double m_vignetting = 0;
  double m_whitePoint = 6500;
  ViewDisplayExposureType::Enum m_type = ViewDisplayExposureType::Automatic;
};
