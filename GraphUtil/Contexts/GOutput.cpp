/*
 * Gives the nine drawing operations a default that draws nothing and passes through one helper, so
 * an output overrides just those it supports; the warning is the same for all and doesn't tell
 * which operation was called.
 */
#include "GraphUtil/Contexts/GOutput.h"
#include "platform/diagnostics/Diagnostics.h"

static void reportMissing() { dbgWarn(8, "GraphUtil/GContext", "Non implemented in GOutput."); }

void GOutput::drawPolymesh(GFacetedTopology const*) { reportMissing(); }
void GOutput::drawTriangle(double const*, double const*, double const*) { reportMissing(); }
void GOutput::drawPolyline(Arr<double[3]> const&, double const*, double const*, bool) { reportMissing(); }
void GOutput::drawRegion(Arr<int> const&, Arr<double[3]> const&) { reportMissing(); }
void GOutput::drawLine(double const*, double const*, double const*) { reportMissing(); }
void GOutput::drawPoint(double const*) { reportMissing(); }
void GOutput::drawOutline(Outline const&) { reportMissing(); }
void GOutput::drawBitmap(GContextBitmapDrawInfo const&) { reportMissing(); }
void GOutput::drawPointCloud(GContextPointCloudDrawInfo const&) { reportMissing(); }
