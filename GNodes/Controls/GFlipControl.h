#pragma once
#include "GNodes/Controls/GControl.h"
#include "platform/foundation/ColorRef.h"

class GOutput;
class GView;

enum ArrowStyle : std::int32_t {
  Arrow_Line = 0,  // 1 and unknown styles too
  Arrow_Triangle = 2,
  Arrow_TrianglesNear = 3,  // two, pointing away from each other
  Arrow_TrianglesFar = 4,
  Arrow_Solid = 5,   // lies in the model: it shortens as the view turns
  Arrow_Corner = 6,  // an L between two directions
  Arrow_Shaft = 7,   // Arrow_Solid without its head
  Arrow_Ring = 8,
  Arrow_Circle = 9,
  Arrow_Block = 10,
  Arrow_GripOut = 11,  // a square with an arrow
  Arrow_GripIn = 12,
  Arrow_GripBoth = 13,
};

// A small symbol on an element that turns or flips it. It has a place and a direction in the model, but its size is in
// pixels, at 100 % display scaling.
class GFlipControl : public GControl {
public:
  DECLARE_GNODE_CLASS(GFlipControl);

  // An arrow. The offset is its distance from the origin.
  GFlipControl(double const* origin, double const* base, ElementId styleId, CoreId command, double length, bool dblClk,
               bool offsetByHalf);
  GFlipControl(double const* origin, double const* base, ElementId styleId, CoreId command, ArrowStyle style,
               double length, double offset, bool dblClk);
  // A corner, whose sides run along the two directions
  GFlipControl(CoreId command, double const* origin, double const* dir1, double const* dir2, double length,
               double offset);
  GFlipControl(CoreId command, double const* origin, double radius);                           // a circle
  GFlipControl(CoreId command, double const* origin, double outerRadius, double innerRadius);  // a ring

  Owner<GControl> copy() const override { return Owner<GControl>(new GFlipControl(*this)); }
  void transform(Trf const& trf) override;

  void getOrigin(double* out) const;
  void getBase(double* out) const;
  void getAdjOrigin(double* out, double scale) const;  // the far end of the symbol, at so many pixels a foot
  ArrowStyle getArrowStyle() const { return m_arrowStyle; }
  void setColorOverride(COLORREF color) {
    m_colorOverride = color;
    m_hasColorOverride = true;
  }
  void clearColorOverride() { m_hasColorOverride = false; }
  bool getHasColorOverride() const { return m_hasColorOverride; }
  COLORREF getColorOverride() const { return m_colorOverride; }
  // Whether it has the colour of its style. Else it has that of controls
  bool useGStyleForColor() const { return m_arrowStyle >= Arrow_Solid && m_arrowStyle <= Arrow_Circle; }
  bool useBestHit() const { return useGStyleForColor(); }

  // Draws the symbol as the view shows it. False: nothing is to be seen of it.
  bool drawSegs(GOutput& out, GView const& view) const;

  // The directions of an arrow on the screen and across it, as vectors of length 1 in the model, and the lengths there
  // of so many pixels. False when it points at the viewer. The last two may be null.
  static bool computeModelParam(GView const& view, double const* origin, double const* dir, double pixelLength,
                                double pixelOffset, double* side, double* screenDir, double* modelLength,
                                double* modelOffset);

protected:
  GFlipControl() = default;
  GFlipControl(GFlipControl const&) = default;
private:
  double m_origin[3] = {};
  double m_base[3] = {};
  double m_otherBase[3] = {};     // second direction of a corner
  double m_length = 0;            // of circle and ring: the outer radius
  double m_offsetFromOrigin = 0;  // of a ring: the inner radius
  ArrowStyle m_arrowStyle = Arrow_Line;
  COLORREF m_colorOverride = 0;
  bool m_hasColorOverride = false;
};
