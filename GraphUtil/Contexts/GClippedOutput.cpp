/*
 * Turns a drawing call into the same call on the view's clipper, whose owner output is the target
 * for just that time. The methods all go through clip, which picks the clipper or, without one,
 * the target, so the lambda they give it needn't know which of the two it draws into.
 */
#include "GraphUtil/Contexts/GClippedOutput.h"
#include "GraphUtil/Contexts/GContext.h"
#include "GraphUtil/Views/GView.h"
#include "GraphUtil/Views/GViewModelClipper.h"

// The clipper is taken once, here: an output made before the context has its view stays unclipped
// for its whole life.
GClippedOutput::GClippedOutput(GContext* context, GOutput* target)
  : m_clipper(context->getGView() ? context->getGView()->getModelClipperForWrite() : nullptr), m_target(target) {}

template<class Draw> void GClippedOutput::clip(Draw const& draw) {
  if (!m_clipper) return draw(m_target);
  struct Receiver {  // the clipper belongs to the view and outlives the target, also after an exception
    // Keeps the previous receiver, so calls that nest over one clipper put theirs back in reverse
    // order.
    Receiver(GOutput* clipper, GOutput* owner) : clipper(clipper), before(clipper->getOwnerOutput()) {
      clipper->setOwnerOutput(owner);
    }
    ~Receiver() { clipper->setOwnerOutput(before); }
    GOutput *clipper, *before;
  } const receiver(m_clipper, m_target);
  // The receiver is a named object and so lasts until this call has returned.
  draw(m_clipper);
}

void GClippedOutput::drawPolymesh(GFacetedTopology const* mesh) {
  clip([&](GOutput* output) { output->drawPolymesh(mesh); });
}
void GClippedOutput::drawTriangle(double const* p0, double const* p1, double const* p2) {
  clip([&](GOutput* output) { output->drawTriangle(p0, p1, p2); });
}
void GClippedOutput::drawPolyline(Arr<double[3]> const& points, double const* params, double const* range,
                                  bool filled) {
  clip([&](GOutput* output) { output->drawPolyline(points, params, range, filled); });
}
void GClippedOutput::drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) {
  clip([&](GOutput* output) { output->drawRegion(loopSizes, points); });
}
void GClippedOutput::drawLine(double const* p0, double const* p1, double const* params) {
  clip([&](GOutput* output) { output->drawLine(p0, p1, params); });
}
void GClippedOutput::drawPoint(double const* p) {
  clip([&](GOutput* output) { output->drawPoint(p); });
}
void GClippedOutput::drawOutline(Outline const& box) {
  clip([&](GOutput* output) { output->drawOutline(box); });
}
void GClippedOutput::drawBitmap(GContextBitmapDrawInfo const& info) {
  clip([&](GOutput* output) { output->drawBitmap(info); });
}
void GClippedOutput::drawPointCloud(GContextPointCloudDrawInfo const& info) {
  clip([&](GOutput* output) { output->drawPointCloud(info); });
}
