/*
 * Forwards output calls to the context, dropping the curve parameters it doesn't take. The context
 * chooses between solid and dashed lines.
 */
#include "GraphUtil/Contexts/Gdi/GOutputGdi.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"

void GOutputGdi::drawPolyline(Arr<double[3]> const& points, double const*, double const*, bool filled) {
  m_context->drawPolyline(points, filled);
}
void GOutputGdi::drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) {
  m_context->drawRegion(loopSizes, points);
}
void GOutputGdi::drawLine(double const* p0, double const* p1, double const*) { m_context->drawLine(p0, p1); }
void GOutputGdi::drawPoint(double const* p) { m_context->drawPoint(p); }
void GOutputGdi::drawOutline(Outline const& box) { m_context->drawOutline(box); }
void GOutputGdi::drawBitmap(GContextBitmapDrawInfo const& info) { m_context->drawBitmap(info); }
void GOutputGdi::drawPointCloud(GContextPointCloudDrawInfo const& info) { m_context->drawPointCloud(info); }
// Goes past GContextStdGdi::drawLine(), which would look at the line pattern again and could cut
// each dash into dashes.
void GSolidOutputGdi::drawLine(double const* p0, double const* p1, double const*) { m_context->drawSolidLine(p0, p1); }
