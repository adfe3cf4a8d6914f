#pragma once
#include "GraphUtil/Contexts/GContext.h"
#include "PixelView.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Trf4.h"

// Looks at a point of the model, with z upwards; straight down with y upwards.
class Camera : public PixelView {
public:
  // pixelsPerFoot: at the target. A parallel view sees everything in that size. dpi: pixels an inch, for the pens
  Camera(int width, int height, XYZ const& eye, XYZ const& target, double pixelsPerFoot, bool isPerspective,
         double dpi = pixelsPerInch) {
    XYZ const distance = eye - target;
    XYZ toViewer, right;
    distance.unit(&toViewer);
    if (XYZ(0, 0, 1).cross(toViewer).unit(&right) != ErrNone) right = XYZ(0, 1, 0).cross(toViewer);
    Trf const frameToModel(right, toViewer.cross(right), toViewer, eye);
    Trf modelToFrame;
    frameToModel.invert(&modelToFrame);

    setViewType(VT_3d);  // others show no transparent materials
    setProjectionMethodType(isPerspective ? Projection_Perspective : Projection_Parallel);
    m_distance = distance.length();
    m_corner = {(width + 1) / 2 / pixelsPerFoot, (height + 1) / 2 / pixelsPerFoot};  // odd sizes have a longer half
    if (isPerspective) {
      // In depth nothing is seen before the projection plane, so it lies close to the eye. Flat pictures show what lies
      // there, too, and even what lies behind the eye.
      constexpr double projDist = 0.1;
      setProjDist(projDist);
      setProjectionPlane((eye - projDist * toViewer).data(), (-toViewer).data());
      pixelsPerFoot *= m_distance / projDist;
    }
    viewParameters().setGlobalToViewFrameParams(modelToFrame, pixelsPerFoot / (12 * dpi));
    setPage(width, height, XYZ(), dpi);
  }

  // The part of a box that may be seen, in the frame of the view: the eye looks along -z. Perspectives widen without
  // end.
  Outline findSeen(Outline box) const {
    XYZ const corner = isPerspective() ? XYZ(1e30, 1e30, 0) : XYZ(m_corner.u, m_corner.v, 0);
    box.transform(getGlobalToViewFrameTrf());
    box.setToIntersection(box, {{-corner.x, -corner.y, -1e30}, corner});
    return box;
  }
  // Closer to the eye than where a perspective shows a single foot, nobody can make anything out.
  double getLeastDepth() const { return isPerspective() ? 0.5 * m_distance / m_corner.u : 0; }
  double getDistance() const { return m_distance; }

  // The planes round what is seen between two distances from the eye, as a model clipper wants them
  Arr<double[3]> findPlanes(GContext const& context, double nearDist, double farDist) const {
    Trf4 projection;
    if (isPerspective()) {
      double const length = farDist - nearDist, x = m_distance / m_corner.u, y = m_distance / m_corner.v;
      double const toUnitCube[16] = {
          x, 0, 0, 0, 0, y, 0, 0, 0, 0, -(farDist + nearDist) / length, -2 * farDist * nearDist / length, 0, 0, -1, 0};
      projection.setMatrix(toUnitCube);
    } else {
      double const low[2] = {-m_corner.u, -m_corner.v}, high[2] = {m_corner.u, m_corner.v};
      context.createProjectMatrix(low, high, nearDist, farDist, &projection);
    }
    Arr<double[3]> planes;
    context.calculateViewPlanes(getGlobalToViewFrameTrf(), projection, planes);
    return planes;
  }

private:
  double m_distance;  // from the eye to the target
  UV m_corner;        // of the picture at the target, in feet from its middle
};
