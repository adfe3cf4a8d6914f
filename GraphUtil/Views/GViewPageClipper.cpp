/*
 * Keeps page rectangles for a view and reports each drawing call defined here through dbgCrash,
 * passing nothing on.
 */
#include "GraphUtil/Views/GViewPageClipper.h"
#include "platform/diagnostics/Diagnostics.h"

GViewPageClipper::GViewPageClipper(GViewPageClipper const& other)
  : GOutput(other), m_current(other.m_current.value_or(Outline2d())), m_display(other.m_display.value_or(Outline2d())) {
  // The list owns its rectangles, so each is copied into a new object; sharing the pointers would
  // let two clippers delete the same one.
  for (Owner<Outline2d> const& rect : other.m_all) addPageClipRect(*rect);
}

void GViewPageClipper::drawPolymesh(GFacetedTopology const*) { dbgCrash("GraphUtil/GView"); }
void GViewPageClipper::drawPolyline(Arr<double[3]> const&, double const*, double const*, bool) {
  dbgCrash("GraphUtil/GView");
}
void GViewPageClipper::drawLine(double const*, double const*, double const*) { dbgCrash("GraphUtil/GView"); }
void GViewPageClipper::drawPoint(double const*) { dbgCrash("GraphUtil/GView"); }
void GViewPageClipper::drawBitmap(GContextBitmapDrawInfo const&) { dbgCrash("GraphUtil/GView"); }
void GViewPageClipper::drawPointCloud(GContextPointCloudDrawInfo const&) { dbgCrash("GraphUtil/GView"); }
