#pragma once
#include "PixelView.h"

// Looks down on the model.
class PlanView : public PixelView {
public:
  // scale: 48 for 1:48. center: the point of the model in the middle of the page. dpi: pixels an inch
  PlanView(int width, int height, double scale, XYZ const& center, double dpi = pixelsPerInch) {
    setProjectionMethodType(Projection_Parallel);
    viewParameters().setGlobalToViewFrameParams(Trf(), 1 / scale);
    setPage(width, height, 12 * dpi / scale * center, dpi);
  }
};
