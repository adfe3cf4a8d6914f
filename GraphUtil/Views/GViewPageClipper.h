#pragma once
#include "GraphUtil/Contexts/GOutput.h"
#include "platform/geometry/Outline2d.h"
#include <optional>

// The rectangles of the page in which a view is drawn. Nothing can be drawn into it.
class GViewPageClipper : public GOutput {
public:
  GViewPageClipper() = default;
  GViewPageClipper(GViewPageClipper const& other);  // holds empty rectangles for those that aren't set
  Outline2d const* getCurPageClipRect() const { return m_current ? &*m_current : nullptr; }  // null until it is set
  void setCurPageClipRect(Outline2d const& rect) { m_current = rect; }
  Outline2d const* getDisplayClipRect() const { return m_display ? &*m_display : nullptr; }  // likewise
  void setDisplayClipRect(Outline2d const& rect) { m_display = rect; }
  OwnerArr<Outline2d> const& getAllPageClipRects() const { return m_all; }
  void addPageClipRect(Outline2d const& rect) { m_all.append(Owner<Outline2d>(new Outline2d(rect))); }
  void clearAllPageClipRects() { m_all.clear(); }

  void drawPolymesh(GFacetedTopology const* mesh) override;
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) override;
  void drawLine(double const* p0, double const* p1, double const* params) override;
  void drawPoint(double const* p) override;
  void drawBitmap(GContextBitmapDrawInfo const& info) override;
  void drawPointCloud(GContextPointCloudDrawInfo const& info) override;

private:
  std::optional<Outline2d> m_current, m_display;
  OwnerArr<Outline2d> m_all;
};
