#pragma once
#include "GraphUtil/Views/GView.h"

// Looks at the origin from anywhere. The page is 800 x 600 pixels at 96 dpi, with the origin in its middle and y
// upwards.
class TestView : public GView {
public:
  // toViewer: from the model towards the viewer, not vertical unless up isn't. eyeDistance: a perspective view from so
  // far away; there the projection plane goes through the origin. On it the scale holds, and what lies before it has no
  // page outline.
  explicit TestView(double pixelsPerFoot = 12, XYZ toViewer = {0, 0, 1}, XYZ up = {0, 1, 0}, double eyeDistance = 0) {
    toViewer.unit(&toViewer);
    XYZ right = up.cross(toViewer);
    right.unit(&right);
    bool const isPerspective = eyeDistance > 0;
    XYZ const eye = eyeDistance * toViewer;
    Trf frameToGlobal(right, toViewer.cross(right), toViewer, eye), globalToFrame;
    frameToGlobal.invert(&globalToFrame);
    setProjectionMethodType(isPerspective ? Projection_Perspective : Projection_Parallel);
    if (isPerspective) {
      setProjDist(eyeDistance);
      setProjectionPlane(XYZ().data(), (-1 * toViewer).data());
    }
    double const pixelsPerSheetFoot = 12 * 96, viewScale = pixelsPerFoot / pixelsPerSheetFoot;
    viewParameters().setGlobalToViewFrameParams(globalToFrame, viewScale);
    viewParameters().setProjToPageTrf(
        Trf({pixelsPerSheetFoot, 0, 0}, {0, pixelsPerSheetFoot, 0}, {0, 0, pixelsPerSheetFoot}, {400, 300, 0}));
    viewParameters().setProjToPageScale(pixelsPerSheetFoot);
    setPageToMMScale(25.4 / 96);
    double const low[3] = {0, 0, 0}, high[3] = {800, 600, 0};
    setPageRect(low, high);
    setCombinedTrf();
  }
  void turnOnSheet(double angle) {  // about the origin of the view
    Trf turned;
    turned.setToRotation({0, 0, 1}, angle);
    viewParameters().setProjToPageTrf(Trf::concatTrf(getProjToPageTrf(), turned));
    setCombinedTrf();
  }
  using GView::setModelSizeForAdaptiveScaling;
  using GView::setViewRegionIndex;
};
