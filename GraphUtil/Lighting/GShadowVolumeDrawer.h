#pragma once

class GZBufferAttrRenderNode;

// Receives the triangles of shadow volumes in place of the context, for one that draws many at once. The eye looks at
// back sides where its ray enters the shadow, and at front sides where it leaves. So a point lies in shadow when more
// back than front sides stand between it and the eye.
class GShadowVolumeDrawer {
public:
  virtual ~GShadowVolumeDrawer() = default;
  virtual void drawBackFacingTriangle(double const* a, double const* b, double const* c,
                                      GZBufferAttrRenderNode const* attributes) = 0;
  virtual void drawFrontFacingTriangle(double const* a, double const* b, double const* c,
                                       GZBufferAttrRenderNode const* attributes) = 0;
};
