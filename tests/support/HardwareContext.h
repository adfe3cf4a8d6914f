/*
 * Turns the calls that a renderer makes on a depth context into lines of text, so that a test can
 * compare which commands came and in what order. Normal and solid output share the one log, which
 * puts primitives between the commands that surround them.
 */
#pragma once
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "tests/support/TestContext.h"

// A context with depth that draws nothing: it writes down the commands, and what else it is asked.
class HardwareContext : public GContextZBuffer {
public:
  PrimitiveLog log;
// The included list expands this once for each operation: an override that logs its own name, but
// nothing of the node, and lets drawing go on.
#define DRAW_OPERATION(drawNode, Node)            \
  GRenderResults drawNode(Node const&) override { \
    log.write("%s\n", #drawNode);                 \
    return GRR_GoOn;                              \
  }
#include "GraphUtil/Contexts/OutputOperations.def"
  GOutput* output() override { return &log; }
  GOutput* solidOutput() override { return &log; }
  GraphicsAPIType getAPIType() override { return API_ZBuffer; }
  void clearBackground(CRect const&, COLORREF) override {}
  void drawBackground(ARasterImage*, CRect const&, CRect const&, VectorizationType) override {}
  void drawBegin() override {}
  void drawEnd() override {}
  void flush() override {}
  void reset() override {}
  CDC* getDC() override { return nullptr; }
  void updateMatrix3d() override { log.write("3d\n"); }
  void updateMatrix2d() override { log.write("2d\n"); }
  void updateMatrixAnn() override { log.write("annotation\n"); }
  void clearDepth(double depth) override { log.write("depth %g\n", depth); }
  void clearStencil(unsigned int value) override { log.write("stencil %u\n", value); }
  void clearColor(COLORREF color) override { log.write("color %X\n", color); }
  // Hands back the planes last set; neither call leaves a line in the log.
  void getClipPlanes(Arr<double[3]>& planes) override { planes = m_planes; }
  void setClipPlanes(Arr<double[3]> const& planes) override { m_planes = planes; }
private:
  Arr<double[3]> m_planes;
};
