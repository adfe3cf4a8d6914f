#pragma once
#include "examples/house/views/PixelView.h"

// Looks at a point of the model, with z upwards.
class Camera : public PixelView {
public:
  // pixelsPerFoot: at the target. A parallel view sees everything in that size.
  Camera(int width, int height, XYZ const& eye, XYZ const& target, double pixelsPerFoot, bool isPerspective) {
    XYZ const distance = eye - target;
    XYZ toViewer, right;
    distance.unit(&toViewer);
    XYZ(0, 0, 1).cross(toViewer).unit(&right);
    Trf const frameToModel(right, toViewer.cross(right), toViewer, eye);
    Trf modelToFrame;
    frameToModel.invert(&modelToFrame);

    setViewType(VT_3d);  // others show no transparent materials
    setProjectionMethodType(isPerspective ? Projection_Perspective : Projection_Parallel);
    m_distance = distance.length();
    if (isPerspective) {  // nothing is seen before the projection plane, so it lies close to the eye
      constexpr double projDist = 1;
      setProjDist(projDist);
      setProjectionPlane((eye - projDist * toViewer).data(), (-toViewer).data());
      pixelsPerFoot *= m_distance / projDist;
    }
    viewParameters().setGlobalToViewFrameParams(modelToFrame, pixelsPerFoot / pixelsPerSheetFoot);
    setPage(width, height, XYZ());
  }
  double getDistance() const { return m_distance; }  // from the eye to the target

private:
  double m_distance;
};
