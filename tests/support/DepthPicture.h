#pragma once
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/Contexts/GContextZBuffer.h"
#include "GraphUtil/Display/GOverlayManager.h"
#include "GraphUtil/Display/GraphicService.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "platform/gdi/Window.h"
#include "tests/support/TestDrawTask.h"
#include "tests/support/TestView.h"
#include <functional>

// Looks at the origin, which lies in the middle of the window.
class WindowView : public TestView {
public:
  explicit WindowView(double pixelsPerFoot = 12, XYZ toViewer = {0, 0, 1}, XYZ up = {0, 1, 0}, double eyeDistance = 0,
                      CSize size = {800, 600})
    : TestView(pixelsPerFoot, toViewer, up, eyeDistance) {
    viewParameters().setProjToPageTrf(
        Trf({1152, 0, 0}, {0, 1152, 0}, {0, 0, 1152}, {size.cx / 2.0, -size.cy / 2.0, 0}));
    double const low[3] = {0, -double(size.cy), 0}, high[3] = {double(size.cx), 0, 0};
    setPageRect(low, high);
    setCombinedTrf();
  }
};

// A window that is drawn in depth: the graphics extension is loaded by name, and draws an overlay of it.
class DepthWindow : GOverlayDrawer {
public:
  explicit DepthWindow(CSize size = {800, 600}) : window(size.cx, size.cy) {
    if (!GIncrementalDrawTask::hasGIncrementalDrawTask())
      GIncrementalDrawTask::setGIncrementalDrawTask(new TestDrawTask);
    display = GraphicService::getGraphicService()->createDisplayManager(DisplayManager_ZBuffer);
    overlays = display->createOverlayManager(getRect(), &window);
    overlays->addModelStaticOverlay(API_ZBuffer, nullptr);
  }

  // Draws everything anew
  void update() {
    overlays->invalidate();
    drawInvalid();
  }
  void drawInvalid() { drawInvalid(getRect()); }
  void drawInvalid(CRect const& rect) { overlays->validateRect(this, rect, false); }
  // 0xTTRRGGBB
  std::uint32_t pixel(int x, int y) const { return window.picture.pixel(x, y); }
  // How many pixels have the color, in all of it or a part
  int count(std::uint32_t color) const { return count(color, getRect()); }
  int count(std::uint32_t color, CRect const& part) const {
    int result = 0;
    for (int y = part.top; y < part.bottom; ++y)
      for (int x = part.left; x < part.right; ++x) result += pixel(x, y) == color;
    return result;
  }

  std::function<void(GContext*, CRect const&)> drawContent;
  CWnd window;
  Owner<GDisplayManager> display;
  Owner<GOverlayManager> overlays;

protected:
  CRect getRect() const { return {0, 0, window.picture.width, window.picture.height}; }
private:
  COLORREF getOverlayBackgroundColor() override { return 0xFFFFFF; }
  void drawOverlayContent(GOverlay*, GContext* context, CRect const& rect, SiftLayer) override {
    drawContent(context, rect);
  }
};

// A picture of one view in it
class DepthPicture : public DepthWindow {
public:
  // Between begin and end of the viewport. A drawer is made from view and viewport.
  std::function<void(GContextZBuffer&)> draw;
  std::function<void(GContextViewportInfo&)> prepare = [](GContextViewportInfo&) {};

  // view: borrowed
  explicit DepthPicture(GView* view, CSize size = {800, 600}) : DepthWindow(size) {
    drawContent = [this, view](GContext* context, CRect const& rect) {
      GContextCanvasInfo canvas(nullptr, getRect().right, getRect().bottom, getRect());
      canvas.setBkColor(0xFFFFFF);
      RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(&canvas, rect, view));
      setDepths(*viewport, *view);
      prepare(*viewport);
      context->clearBackground(rect, 0xFFFFFF);
      context->drawRenderNode(GViewportRenderNode(viewport.get()));
      draw(dynamic_cast<GContextZBuffer&>(*context));
      context->drawRenderNode(GViewportEndRenderNode());
    };
  }
  // Between which the view shows things, at 100 feet around the origin
  static void setDepths(GContextViewportInfo& viewport, GView const& view) {
    double const lo[2] = {-50, -50}, hi[2] = {50, 50}, eye = view.getProjDist();
    bool const isPerspective = view.isPerspective();
    viewport.setFrustum(lo, hi, isPerspective ? eye / 100 : -100, isPerspective ? 10 * eye : 100);
  }
};
