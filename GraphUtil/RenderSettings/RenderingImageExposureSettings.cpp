/*
 * Keeps the five numbers of a rendering exposure as named doubles in an asset of its own and
 * trades them with a ViewDisplayExposure. The constructor fills the gaps first, and get relies on
 * that. Values that come from a view are moved into range before the setters see them.
 */
#include "GraphUtil/RenderSettings/RenderingImageExposureSettings.h"
#include "GraphUtil/ViewDisplay/ViewDisplayExposure.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/Exceptions.h"
#include <algorithm>
#include <cmath>

namespace {

struct ExposureProperty {
  char const* name;
  double usualValue;
  char const* missing;
};
// get and set use a Property as the index into this table, without a check, so a new property
// needs its row at the same place.
constexpr ExposureProperty s_properties[] = {
    // in the order of their enumeration
    {"ExposureValue", 8, "Cannot retrieve rendering image exposure."},
    {"Highlights", 0.25, "Cannot retrieve rendering image highlights."},
    {"Shadows", 0.2, "Cannot retrieve rendering image shadows."},
    {"WhitePoint", 6500, "Cannot retrieve rendering image white point."},
    {"Saturation", 1, "Cannot retrieve saturation value."},
};

// Warns about a value outside the range, then answers the nearest end: 25 in 0 to 21 becomes 21.
double movedInto(double lowest, double highest, double value, char const* warning) {
  if (value < lowest || value > highest) dbgWarn(8, "GraphUtil/RenderingImageExposureSettings", "%s", warning);
  return std::clamp(value, lowest, highest);
}

}

RenderingImageExposureSettings::RenderingImageExposureSettings(RenderingAsset const& asset) : m_asset(asset) {
  for (ExposureProperty const& property : s_properties)
    if (!m_asset.find<double>(property.name)) m_asset.set(property.name, property.usualValue);
}

// Throws with the property's own message instead of falling back on the usual value.
double RenderingImageExposureSettings::get(Property property) const {
  double const* const value = m_asset.find<double>(s_properties[property].name);
  if (!value) throw InternalException(FUNCTION_ID, s_properties[property].missing);
  return *value;
}
void RenderingImageExposureSettings::set(Property property, double value) {
  m_asset.set(s_properties[property].name, value);
}

void RenderingImageExposureSettings::setValuesFromViewDisplayExposure_(ViewDisplayExposure const* exposure) {
  double const value = movedInto(0, 21, exposure->getExposure(), "Invalid exposure value.");
  double const whitePoint = movedInto(1800, 15000, exposure->getWhitePoint(), "Invalid white point value.");
  // The upper end is open: 0.05 becomes 0.1, while larger values pass unchanged.
  double const shadows = movedInto(0.1, INFINITY, exposure->getCrushBlacks(), "Invalid shadows value.");
  setExposureValue(value);
  setHighlights(exposure->getBurnHighlights());
  setShadows(shadows);
  setWhitePoint(whitePoint);
  setSaturation(exposure->getSaturation());
}

// The reverse way, where highlights become burn highlights and shadows become crush blacks. The
// caller owns the result.
Owner<ViewDisplayExposure> RenderingImageExposureSettings::toViewDisplayExposure() const {
  Owner<ViewDisplayExposure> exposure(new ViewDisplayExposure);
  exposure->setExposure(getExposureValue());
  exposure->setBurnHighlights(getHighlights());
  exposure->setWhitePoint(getWhitePoint());
  exposure->setCrushBlacks(getShadows());
  exposure->setSaturation(getSaturation());
  return exposure;
}
