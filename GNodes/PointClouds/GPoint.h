#pragma once
#include "GNodes/Tree/GNode.h"
#include "platform/foundation/ColorRef.h"
#include "platform/foundation/Owner.h"

// A point of the model, drawn as a small mark.
class GPoint : public GNode {
public:
  DECLARE_GNODE_CLASS(GPoint);
  static constexpr COLORREF noColor = gfx::noColor;  // drawn in the colour of its style
  GPoint() = default;
  explicit GPoint(double const* xyz, COLORREF color = noColor);
  Owner<GPoint> copy() const { return Owner<GPoint>(new GPoint(*this)); }
  void dump(ADumpContext& out) const override;

  double const* getCoord() const { return m_coord; }
  void setCoord(double const* xyz);
  int getPointSize() const { return m_size; }  // in pixels
  void setPointSize(int size) { m_size = size; }
  COLORREF getColor() const { return m_color; }  // isn't stored
  void setColor(COLORREF color) { m_color = color; }
  bool getDrawCircle() const { return m_pointFlags >> 31; }  // a circle instead of a filled mark
  void setDrawCircle(bool on) { gfx::setBits(m_pointFlags, 31, 1, on); }

protected:
  GPoint(GPoint const&) = default;
private:
  double m_coord[3] = {};
  int m_size = 6;
  std::uint32_t m_pointFlags = 0;
  COLORREF m_color = noColor;
};
