#pragma once
#include "GraphUtil/Contexts/ForwardingContext.h"
#include "GraphUtil/Contexts/GClippedOutput.h"
#include "platform/diagnostics/DumpContext.h"
#include <fstream>

class GContextBitmapDrawInfo;
class GFacetedTopology;
class Outline;

// Writes down what is drawn: elements, geometry and its primitives, into a new text file among the journals. Draw into
// it in place of the context that it wraps; that one still gets everything. Geometry asks the wrapped context for its
// outputs, so only primitives that are sent to this context's own outputs are written. The wrapped context's outputs
// clip, where that is asked for.
class GContextDebug : public gfx::ForwardingContext {
public:
  explicit GContextDebug(GContext* context);  // throws std::ios_base::failure when no file can be made
  ~GContextDebug() override;

  GRenderResults drawElementNodeBegin(GElementRenderNode const& node) override;
  GRenderResults drawElementNodeEnd(GElementRenderNode const& node) override;
  GRenderResults drawGeomNode(GGeomRenderNode const& node) override;
  GOutput* output() override;
  GOutput* solidOutput() override;
  int getNumEnt() const override { return getOwnerContext()->getNumEnt(); }
  void incNumEnt() override { getOwnerContext()->incNumEnt(); }
  void setNumEnt(int count) override { getOwnerContext()->setNumEnt(count); }
  CDC* getDC() override { return getOwnerContext()->getDC(); }

  // What its outputs write. Each adds the graphic node that is being drawn.
  void drawLine(double const* p0, double const* p1, double const* params);
  void drawPoint(double const* p);
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled);
  void drawTriangle(double const* p0, double const* p1, double const* p2);
  // Nothing is written about these.
  void drawPolymesh(GFacetedTopology const*) {}
  void drawRegion(Arr<int> const&, Arr<double[3]> const&) {}
  void drawOutline(Outline const&) {}
  void drawBitmap(GContextBitmapDrawInfo const&) {}

private:
  void dump(GNode const* node);  // null: nothing
  std::ofstream m_file;
  ADumpContext m_dump{m_file};
};

// Its output: writes down what it can and hands everything to the wrapped context's output.
class GDebugOutput : public GOutput {
public:
  explicit GDebugOutput(GContextDebug* context) : m_context(context) {}
  void drawPolymesh(GFacetedTopology const* mesh) override;
  void drawTriangle(double const* p0, double const* p1, double const* p2) override;
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) override;
  void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) override;
  void drawLine(double const* p0, double const* p1, double const* params) override;
  void drawPoint(double const* p) override;
  void drawOutline(Outline const& box) override;
  void drawBitmap(GContextBitmapDrawInfo const& info) override;
protected:
  GContextDebug* getDebugContext() const { return m_context; }
private:
  virtual GOutput* getTarget() const;
  GContextDebug* m_context;
};

// The same for solid lines
class GDebugSolidOutput : public GDebugOutput {
public:
  using GDebugOutput::GDebugOutput;
private:
  GOutput* getTarget() const override;
};

// Where model clipping is on. Clips nothing itself: the wrapped context's outputs do.
class GDebugClippedOutput : public GClippedOutput {
public:
  using GClippedOutput::GClippedOutput;
  void drawPolymesh(GFacetedTopology const* mesh) override;
  void drawTriangle(double const* p0, double const* p1, double const* p2) override;
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) override;
  void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) override;
  void drawLine(double const* p0, double const* p1, double const* params) override;
  void drawPoint(double const* p) override;
  void drawOutline(Outline const& box) override;
  void drawBitmap(GContextBitmapDrawInfo const& info) override;
  void drawPointCloud(GContextPointCloudDrawInfo const& info) override;
};
