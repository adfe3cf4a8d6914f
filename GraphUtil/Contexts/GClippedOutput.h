#pragma once
#include "GraphUtil/Contexts/GOutput.h"

class GContext;

// Sends everything through the model clipper of the context's view before it reaches the target; without a clipper,
// straight to it. Ends before the context, its view and the target. Outputs over one view share its clipper: one thread
// at a time.
class GClippedOutput : public GOutput {
public:
  GClippedOutput(GContext* context, GOutput* target);

  void drawPolymesh(GFacetedTopology const* mesh) override;
  void drawTriangle(double const* p0, double const* p1, double const* p2) override;
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) override;
  void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) override;
  void drawLine(double const* p0, double const* p1, double const* params) override;
  void drawPoint(double const* p) override;
  void drawOutline(Outline const& box) override;
  void drawBitmap(GContextBitmapDrawInfo const& info) override;
  void drawPointCloud(GContextPointCloudDrawInfo const& info) override;

protected:
  GOutput* getTarget() const { return m_target; }
private:
  template<class Draw> void clip(Draw const& draw);
  GOutput* m_clipper;
  GOutput* m_target;
};
