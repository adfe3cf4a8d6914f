#pragma once
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "GraphUtil/Display/GOverlayManager.h"
#include "GraphUtil/Display/GraphicService.h"
#include "GraphUtil/Progressive/GIncrementalDrawTask.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "platform/gdi/Window.h"
#include "tests/support/TestView.h"
#include <functional>
#include <gtest/gtest.h>

// Looks at the origin, which lies in the middle of a window of 800 x 600 pixels.
class WindowView : public TestView {
public:
  explicit WindowView(double pixelsPerFoot = 12, XYZ toViewer = {0, 0, 1}, XYZ up = {0, 1, 0}, double eyeDistance = 0)
    : TestView(pixelsPerFoot, toViewer, up, eyeDistance) {
    viewParameters().setProjToPageTrf(Trf({1152, 0, 0}, {0, 1152, 0}, {0, 0, 1152}, {400, -300, 0}));
    double const low[3] = {0, -600, 0}, high[3] = {800, 0, 0};
    setPageRect(low, high);
    setCombinedTrf();
  }
};

// A picture with depth: the graphics extension is loaded by name, and draws an overlay of a window.
class DepthPicture : GOverlayDrawer {
public:
  // Between begin and end of the viewport. A drawer is made from view and viewport.
  std::function<void(GContextZBuffer&)> draw;
  std::function<void(GContextViewportInfo&)> prepare = [](GContextViewportInfo&) {};

  // view: borrowed
  explicit DepthPicture(GView* view) : m_view(view) {
    static bool const hasDrawTask = [] {
      GIncrementalDrawTask::setGIncrementalDrawTask(Owner<GIncrementalDrawTask>(new GIncrementalDrawTask));
      return true;
    }();
    EXPECT_TRUE(hasDrawTask);
    display = GraphicService::getGraphicService()->createDisplayManager(DisplayManager_ZBuffer);
    overlays = display->createOverlayManager({0, 0, 800, 600}, &window);
    overlays->addModelStaticOverlay(API_ZBuffer, nullptr);
  }

  // Draws everything anew
  void update() {
    overlays->invalidate();
    overlays->validateRect(this, {0, 0, 800, 600}, false);
  }
  // 0xTTRRGGBB
  std::uint32_t pixel(int x, int y) const { return window.picture.pixel(x, y); }

  CWnd window{800, 600};
  Owner<GDisplayManager> display;
  Owner<GOverlayManager> overlays;

private:
  COLORREF getOverlayBackgroundColor() override { return 0xFFFFFF; }
  void drawOverlayContent(GOverlay*, GContext* context, CRect const& rect, SiftLayer) override {
    GContextCanvasInfo canvas(nullptr, 800, 600, {0, 0, 800, 600});
    canvas.setBkColor(0xFFFFFF);
    RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(&canvas, rect, m_view));
    double const lo[2] = {-50, -50}, hi[2] = {50, 50}, eye = m_view->getProjDist();
    bool const isPerspective = m_view->getProjectionMethodType() == Projection_Perspective;
    viewport->setFrustum(lo, hi, isPerspective ? eye / 100 : -100, isPerspective ? 10 * eye : 100);
    prepare(*viewport);
    context->clearBackground(rect, 0xFFFFFF);
    context->drawRenderNode(GViewportRenderNode(viewport.get()));
    draw(dynamic_cast<GContextZBuffer&>(*context));
    context->drawRenderNode(GViewportEndRenderNode());
  }
  GView* m_view;
};
