#pragma once
#include "GraphUtil/Views/GView.h"

// A view whose page counts in pixels. Its upper left corner is the origin, and y points upwards.
class PixelView : public GView {
protected:
  static constexpr double pixelsPerInch = 96;

  // To be called last. middle: what is shown in the middle of the page, in pixels from the frame's origin
  void setPage(int width, int height, XYZ const& middle, double dpi = pixelsPerInch) {
    double const p = 12 * dpi;
    XYZ const origin(width / 2 - middle.x, -height / 2 - middle.y, 0);
    viewParameters().setProjToPageTrf(Trf({p, 0, 0}, {0, p, 0}, {0, 0, p}, origin));
    viewParameters().setProjToPageScale(p);
    setPageToMMScale(25.4 / dpi);
    double const low[3] = {0, -double(height), 0}, high[3] = {double(width), 0, 0};
    setPageRect(low, high);
    setCombinedTrf();
  }
};
