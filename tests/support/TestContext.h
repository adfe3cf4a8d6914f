/*
 * Turns what is drawn into text that a test can compare. The context passes itself to each
 * geometry node, and the primitives arrive at its output, where each one becomes a line of text.
 * Both outputs are the same log, so solid and other primitives stay in the order in which they
 * came. The derived context first writes the name of the operation into that log, then lets the
 * plain one do the work. The text grows until a test takes it.
 */
#pragma once
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GraphUtil/Contexts/GContextGdi.h"
#include "GraphUtil/Contexts/GContextPointCloudDrawInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "platform/geometry/Outline.h"
#include <cstdarg>
#include <string>

// An output that writes down which primitives arrive, one a line:
//   line (0, 0, 0) (1, 0, 0) at 0 1
//   polyline (0, 0, 0) (1, 0, 0) (1, 1, 0) at 0 1 range 0 1          or: polygon ...
//   region 3 3: (0, 0, 0) ...                                        sizes of the loops, then all points
//   triangle, point, outline, polymesh, bitmap, point cloud
class PrimitiveLog : public GOutput {
public:
  // The exchange leaves an empty string behind, so a second call right after the first gives "".
  std::string take() { return std::exchange(m_text, {}); }  // what came since the last call

  void drawPolymesh(GFacetedTopology const*) override { write("polymesh\n"); }
  void drawTriangle(double const* p0, double const* p1, double const* p2) override {
    write("triangle");
    point(p0);
    point(p1);
    point(p2);
    write("\n");
  }
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) override {
    write(filled ? "polygon" : "polyline");
    for (auto const& p : points) point(p);
    pair("at", params);
    pair("range", range);
    write("\n");
  }
  void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) override {
    // The points of all loops come in one array, so only the sizes tell two triangles, "region 3
    // 3:", from one hexagon, "region 6:".
    write("region");
    for (int size : loopSizes) write(" %d", size);
    write(":");
    for (auto const& p : points) point(p);
    write("\n");
  }
  void drawLine(double const* p0, double const* p1, double const* params) override {
    write("line");
    point(p0);
    point(p1);
    pair("at", params);
    write("\n");
  }
  void drawPoint(double const* p) override {
    write("point");
    point(p);
    write("\n");
  }
  void drawOutline(Outline const& box) override {
    write("outline");
    point(box[0].data());
    point(box[1].data());
    write("\n");
  }
  void drawBitmap(GContextBitmapDrawInfo const& info) override {
    write("bitmap");
    point(info.getPosition().data());
    write("\n");
  }
  void drawPointCloud(GContextPointCloudDrawInfo const& info) override {
    write("point cloud %d\n", info.points.size());
  }

  // The attribute counts the hidden this as argument 1, which makes the format number 2 and the
  // first value number 3.
  [[gnu::format(printf, 2, 3)]] void write(char const* format, ...) {
    // One call adds at most 399 characters; vsnprintf cuts off the rest and still ends the text
    // with a zero. Primitives are written point by point, so a polyline of any length comes
    // through whole.
    char text[400];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    m_text += text;
  }

private:
  // %g keeps six significant digits: 1/3 reads 0.333333, and rounding noise beyond that doesn't
  // show. Noise around zero does, as 1e-17 stays 1e-17.
  void point(double const* p) { write(" (%g, %g, %g)", p[0] + 0.0, p[1] + 0.0, p[2] + 0.0); }  // + 0.0: no -0
  void pair(char const* name, double const* values) {
    // Null leaves out the name together with the numbers, so a line without parameters ends after
    // its second point.
    if (values) write(" %s %g %g", name, values[0], values[1]);
  }
  std::string m_text;
};

// The least that a context must have: it keeps the attributes, asks geometry for its primitives, and writes these down.
class PlainContext : public GContextGdi {
public:
  explicit PlainContext(GView* view = nullptr) {
    // The info carries the view but no canvas info, and its rectangle is left at the default.
    // Without a view, no info is set here.
    if (view) setViewportInfo(GContextViewportInfo(nullptr, CRect(), view));
  }
  PrimitiveLog log;
  GOutput* output() override { return &log; }
  GOutput* solidOutput() override { return &log; }

  // The result says nothing about what was drawn: it is GRR_GoOn also for a node without
  // primitives. Only the log tells.
  GRenderResults drawGeomNode(GGeomRenderNode const& node) override {
    node._getDrawData_(this);
    return GRR_GoOn;
  }
  // The matrix is not applied here, and the log writes points just as they reach it.
  GRenderResults drawMatrixNode(GMatrixRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawVisiNode(GVisiRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawTextNode(GTextRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawRichTextNode(GRichTextRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawImageNode(GImageRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawImposterNode(GImposterRenderNode const&) override { return GRR_GoOn; }
  GRenderResults drawDirectContext3DNode(GDirectContext3DRenderNode const&) override { return GRR_GoOn; }

  GraphicsAPIType getAPIType() override { return API_Gdi; }
  void clearBackground(CRect const&, COLORREF) override {}
  void drawBackground(ARasterImage*, CRect const&, CRect const&, VectorizationType) override {}
  void drawBegin() override {}
  void drawEnd() override {}
  void flush() override {}
  // Resets the attributes only. Text that is already in the log stays.
  void reset() override { crInfo()->reset(); }
  CDC* getDC() override { return nullptr; }
};

// Also writes down the operations by which commands arrive: "drawColorNode\n"
class TestContext : public PlainContext {
public:
  using PlainContext::PlainContext;
// The included list expands this once for each operation. The name is written before the call, so
// the primitives of a geometry node follow the line of their operation. The call names
// PlainContext explicitly; a plain virtual call would come back here without end.
#define DRAW_OPERATION(drawNode, Node)                 \
  GRenderResults drawNode(Node const& node) override { \
    log.write("%s\n", #drawNode);                      \
    return PlainContext::drawNode(node);               \
  }
#include "GraphUtil/Contexts/OutputOperations.def"
};
