/*
 * Two adapters let code that knows only GOutput draw through a GContextStdGdi. The first passes on
 * what the context can draw; the second takes lines alone and sends them to the solid line method,
 * so it can receive the pieces of a dashed line. Neither holds drawing state of its own: pen,
 * colour and pattern come from the context at the time of the call.
 */
#pragma once
#include "GraphUtil/Contexts/GOutput.h"

class GContextStdGdi;

// Draws lines, points and filled areas into a device context. Meshes and triangles have nothing to draw there: faces
// send their lines and regions.
class GOutputGdi : public GOutput {
public:
  explicit GOutputGdi(GContextStdGdi* context) : m_context(context) {}
  void drawPolymesh(GFacetedTopology const*) override {}
  void drawTriangle(double const*, double const*, double const*) override {}
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) override;
  void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) override;
  void drawLine(double const* p0, double const* p1, double const* params) override;
  void drawPoint(double const* p) override;
  void drawOutline(Outline const& box) override;
  void drawBitmap(GContextBitmapDrawInfo const& info) override;
  void drawPointCloud(GContextPointCloudDrawInfo const& info) override;
private:
  // Not owned and not checked for null before use, so the context must outlive this object.
  GContextStdGdi* m_context;
};

// Draws single lines, always solid, and nothing else
class GSolidOutputGdi : public GOutput {
public:
  explicit GSolidOutputGdi(GContextStdGdi* context) : m_context(context) {}
  void drawLine(double const* p0, double const* p1, double const* params) override;
  void drawPolymesh(GFacetedTopology const*) override {}
  void drawTriangle(double const*, double const*, double const*) override {}
  // A polyline sent here vanishes; callers have to break it into single lines.
  void drawPolyline(Arr<double[3]> const&, double const*, double const*, bool) override {}
  void drawRegion(Arr<int> const&, Arr<double[3]> const&) override {}
  void drawPoint(double const*) override {}
  void drawOutline(Outline const&) override {}
  void drawBitmap(GContextBitmapDrawInfo const&) override {}
  void drawPointCloud(GContextPointCloudDrawInfo const&) override {}
private:
  GContextStdGdi* m_context;
};
