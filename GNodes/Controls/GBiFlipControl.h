/*
 * Declares a clickable double arrow that hands out its geometry through getters and leaves drawing
 * to its callers.
 */
#pragma once
#include "GNodes/Controls/GControl.h"

// Two arrows that point away from each other. Its length is in pixels.
class GBiFlipControl : public GControl {
public:
  DECLARE_GNODE_CLASS(GBiFlipControl);
  GBiFlipControl(double const* origin, double const* base, ElementId styleId, CoreId command, double pixelLength,
                 bool dblClk);
  // The copy constructor is protected, so outside code duplicates a control through this method,
  // which passes the new object to the caller.
  Owner<GControl> copy() const override { return Owner<GControl>(new GBiFlipControl(*this)); }
  void transform(Trf const& trf) override;
  void getOrigin(double* out) const;
  void getBase(double* out) const;
  double getPixelLength() const { return m_length; }
protected:
  GBiFlipControl() = default;
  GBiFlipControl(GBiFlipControl const&) = default;
private:
  double m_origin[3] = {};
  double m_base[3] = {};
  double m_length = 0;
};
