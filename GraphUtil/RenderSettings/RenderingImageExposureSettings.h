#pragma once
#include "platform/foundation/Owner.h"
#include "platform/services/RenderingAsset.h"

class ViewDisplayExposure;

// The exposure of a rendered image, in a copy of the asset that GRenderSettings has for it. What the asset lacks gets
// its usual value.
class RenderingImageExposureSettings {
public:
  explicit RenderingImageExposureSettings(RenderingAsset const& asset);
  RenderingImageExposureSettings* __cloneForAPIOnly() const { return new RenderingImageExposureSettings(*this); }
  RenderingAsset getExposureAsset() const { return m_asset; }

  double getExposureValue() const { return get(ExposureValue); }
  void setExposureValue(double exposureValue);  // 0 to 21
  double getHighlights() const { return get(Highlights); }
  void setHighlights(double highlights);  // 0 to 1
  double getShadows() const { return get(Shadows); }
  void setShadows(double shadows);  // 0.1 to 4
  double getWhitePoint() const { return get(WhitePoint); }
  void setWhitePoint(double whitePoint);  // 1800 to 15000
  double getSaturation() const { return get(Saturation); }
  void setSaturation(double saturation);  // 0 to 5

  // The exposure of views that aren't rendered. Its ranges are wider: what lies outside is moved in, with a warning
  void setValuesFromViewDisplayExposure(ViewDisplayExposure const* exposure);
  Owner<ViewDisplayExposure> toViewDisplayExposure() const;

private:
  enum Property : int { ExposureValue, Highlights, Shadows, WhitePoint, Saturation };
  void setValuesFromViewDisplayExposure_(ViewDisplayExposure const* exposure);
  double get(Property property) const;
  void set(Property property, double value);
  RenderingAsset m_asset;
};
