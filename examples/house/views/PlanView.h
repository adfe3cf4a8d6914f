#pragma once
#include "PixelView.h"

// Looks down on the model.
class PlanView : public PixelView {
public:
  // scale: 48 for 1:48. center: the point of the model in the middle of the page
  PlanView(int width, int height, double scale, XYZ const& center) {
    setProjectionMethodType(Projection_Parallel);
    viewParameters().setGlobalToViewFrameParams(Trf(), 1 / scale);
    setPage(width, height, pixelsPerSheetFoot / scale * center);
  }
};
