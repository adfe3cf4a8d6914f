#pragma once
#include "GraphUtil/Views/GView.h"

// Looks down on the model. The page counts in pixels; its upper left corner is the origin, and y points upwards.
class PlanView : public GView {
public:
  // scale: 48 for 1:48, at 96 pixels an inch. centre: the point of the model in the middle of the page
  PlanView(int width, int height, double scale, XYZ const& center) {
    constexpr double pixelsPerInch = 96, pixelsPerFoot = 12 * pixelsPerInch;  // of the sheet
    setProjectionMethodType(Projection_Parallel);
    viewParameters().setGlobalToViewFrameParams(Trf(), 1 / scale);
    XYZ const corner(width / 2 - center.x * pixelsPerFoot / scale, -height / 2 - center.y * pixelsPerFoot / scale, 0);
    viewParameters().setProjToPageTrf(Trf({pixelsPerFoot, 0, 0}, {0, pixelsPerFoot, 0}, {0, 0, pixelsPerFoot}, corner));
    viewParameters().setProjToPageScale(pixelsPerFoot);
    setPageToMMScale(25.4 / pixelsPerInch);
    double const low[3] = {0, -double(height), 0}, high[3] = {double(width), 0, 0};
    setPageRect(low, high);
    setCombinedTrf();
  }
};
