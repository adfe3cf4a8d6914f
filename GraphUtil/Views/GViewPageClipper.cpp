#include "GraphUtil/Views/GViewPageClipper.h"
#include "platform/diagnostics/Diagnostics.h"

void GViewPageClipper::drawPolymesh(GFacetedTopology const*) { dbgCrash("GraphUtil/GView"); }
void GViewPageClipper::drawPolyline(Arr<double[3]> const&, double const*, double const*, bool) {
  dbgCrash("GraphUtil/GView");
}
void GViewPageClipper::drawLine(double const*, double const*, double const*) { dbgCrash("GraphUtil/GView"); }
void GViewPageClipper::drawPoint(double const*) { dbgCrash("GraphUtil/GView"); }
void GViewPageClipper::drawBitmap(GContextBitmapDrawInfo const&) { dbgCrash("GraphUtil/GView"); }
void GViewPageClipper::drawPointCloud(GContextPointCloudDrawInfo const&) { dbgCrash("GraphUtil/GView"); }
