#pragma once
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "platform/gdi/RasterImage.h"
#include "tests/support/TestView.h"

// A foot of the model is a pixel: for whole numbers the point (x, y) comes into column x and the row above -y: 19 for
// y = -20.
class SheetView : public TestView {
public:
  explicit SheetView(double pixelsPerFoot = 1, XYZ toViewer = {0, 0, 1}, double eyeDistance = 0, XYZ up = {0, 1, 0})
    : TestView(pixelsPerFoot, toViewer, up, eyeDistance) {
    viewParameters().setProjToPageTrf(Trf({1152, 0, 0}, {0, 1152, 0}, {0, 0, 1152}, {0, 0, 0}));
    double const low[3] = {0, -200, 0}, high[3] = {200, 0, 0};
    setPageRect(low, high);
    setCombinedTrf();
  }
  using GView::setPageToMMScale;
};

// A white picture with a viewport over all of it, ready to be drawn into
struct Sheet {
  explicit Sheet(int width = 200, int height = 200, GView* otherView = nullptr, CRect clip = {0, 0, 4000, 4000})
    : image(width, height), canvas(nullptr, width, height, {0, 0, width, height}), context(&image) {
    canvas.setBkColor(0xFFFFFF);
    viewport = new GContextViewportInfo(&canvas, clip, otherView ? otherView : &view);
    context.drawBegin();
    context.clearBackground({0, 0, width, height}, 0xFFFFFF);
    context.drawRenderNode(GViewportRenderNode(viewport.get()));
  }
  ~Sheet() {
    context.drawRenderNode(GViewportEndRenderNode());
    context.drawEnd();
  }
  void drawLine(XYZ const& p0, XYZ const& p1) { context.drawRenderNode(GRawLineRenderNode(p0.data(), p1.data())); }

  int countInk() {
    return count([](std::uint32_t pixel) { return pixel != 0xFFFFFF; });
  }
  template<class Is> int count(Is const& is) {
    int result = 0;
    image.getBitmap()->forEachPixel({0, 0, image.getWidth(), image.getHeight()},
                                    [&](std::uint32_t pixel) { result += is(pixel & 0xFFFFFF); });
    return result;
  }

  ARasterImage image;
  SheetView view;
  GContextCanvasInfo canvas;
  RefPtr<GContextViewportInfo> viewport;
  GContextStdGdi context;
};
