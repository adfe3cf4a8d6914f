/*
 * Plays random user and application actions against three windows that share one drawing task,
 * then checks that every window ends up with the right picture. The task calls Window::validate,
 * which leads to drawOverlayContent; after each bar, offerIncrement may show the unfinished
 * picture and let the main thread run the next action. The bars stored in each Window are the
 * truth: at the end they are drawn in a fresh window without interruptions and both pictures are
 * compared. Failures, repeated requests and removals may strike in the middle of a drawing.
 */
#include "GNodes/Placement/GDirectContext3D.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/DirectContext3D/DirectContext3D.h"
#include "GraphUtil/DirectContext3D/DirectContext3DEffectInstance.h"
#include "GraphUtil/DirectContext3D/DirectContext3DIndexBuffer.h"
#include "GraphUtil/DirectContext3D/DirectContext3DVertexBuffer.h"
#include "GraphUtil/Display/GOverlayImage.h"
#include "platform/threads/MessageLoop.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/HostTest.h"
#include "tests/support/OutsideCode.h"
#include <array>
#include <map>
#include <random>

namespace {

class Random {
public:
  explicit Random(unsigned seed) : m_engine(seed) {}
  // Uses the engine's numbers directly because the standard fixes them for a given seed, whereas
  // its distributions may differ between libraries. The result lies from 0 to end - 1, so end must
  // be positive.
  int below(int end) { return int(m_engine() % unsigned(end)); }
  bool oneIn(int n) { return below(n) == 0; }
private:
  std::mt19937 m_engine;
};

constexpr int barWidth = 12, numBars = 8, outsideBar = 3;  // late enough for a hand-over in the middle of it
using Bars = std::array<COLORREF, numBars>;                // from left to right. 0: nothing is drawn there

// Each overlay shows bars, flat or in depth. Outside code draws one of those in depth. After each bar the user
// may see what there is, and do anything.
class Window : GOverlayDrawer {
public:
  Window(CSize size, gfx::TestHost& host)
    : window(size.cx, size.cy),
      display(GraphicService::getGraphicService()->createDisplayManager(DisplayManager_ZBuffer)),
      overlays(display->createOverlayManager(getRect(), &window)), m_host(host) {}

  // The window itself in disguise, so that the task can carry it around as a canvas. The draw
  // function and handleDrawingException cast it back; it must never be used as a real canvas, nor
  // after the window is gone.
  Canvas* canvas() { return reinterpret_cast<Canvas*>(this); }
  CRect getRect() const { return {0, 0, window.picture.width, window.picture.height}; }
  void add(GraphicsAPIType api, Bars const& shown) {
    ElementId id;
    overlays->addModelStaticOverlay(api, &id);
    bars[id] = shown;
  }
  void validate(CRect const& rect) { overlays->validateRect(this, rect, false); }
  void resize(CSize size) {
    window.resize(size.cx, size.cy);
    overlays->onChangeSize(size.cx, size.cy);
  }

  CWnd window;
  Owner<GDisplayManager> display;
  Owner<GOverlayManager> overlays;
  std::map<ElementId, Bars> bars;
  ElementId drawn;                        // the overlay that is being drawn
  bool fails = false, asksAgain = false;  // in the middle of the next picture
  bool hasFailed = false;
  // Shared by all windows, so a window drawn during a hand-over can replace it while the earlier
  // function is still running.
  static inline std::function<void()> drawOutside;

private:
  COLORREF getOverlayBackgroundColor() override { return 0xFFFFFF; }
  void drawOverlayContent(GOverlay* overlay, GContext* context, CRect const& rect, SiftLayer) override {
    // Clears the mark on every way out, also when the drawing throws. removeOverlay relies on it
    // to know whether it must abort first.
    struct Drawn {
      ElementId& id;
      Drawn(ElementId& id, ElementId now) : id(id) { id = now; }
      ~Drawn() { id = ElementId(); }
    } const now(drawn, overlay->getOverlayId());
    CSize const size{overlay->getOverlayImage()->getWidth(), overlay->getOverlayImage()->getHeight()};
    WindowView view(12, {0, 0, 1}, {0, 1, 0}, 0, size);
    GContextCanvasInfo canvasInfo(nullptr, size.cx, size.cy, {0, 0, size.cx, size.cy});
    RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(&canvasInfo, rect, &view));
    DepthPicture::setDepths(*viewport, view);
    viewport->setDBView(reinterpret_cast<DBView const*>(8));
    context->drawRenderNode(GViewportRenderNode(viewport.get()));
    for (int i = 0; i < numBars && !GIncrementalDrawTask::getGIncrementalDrawTask()->getDrawInterrupted(); ++i) {
      if (COLORREF const color = bars[now.id][i]) drawBar(*context, view, i, color);
      // The flag is cleared before the throw, so the drawing that handleDrawingException requests
      // doesn't fail again for the same reason. hasFailed tells that handler the exception was
      // expected.
      if (std::exchange(fails, false)) {
        hasFailed = true;
        throw std::runtime_error("no ink");
      }
      if (std::exchange(asksAgain, false))
        GIncrementalDrawTask::getGIncrementalDrawTask()->requestDrawingInBackgroundThread(canvas(), rect, false);
      offerIncrement(context);
    }
    context->drawRenderNode(GViewportEndRenderNode());
  }
  void drawBar(GContext& context, GView const& view, int number, COLORREF color) {
    // Page coordinates grow upwards, so a bar hangs down from 0 to -1000, far below the lowest
    // window. Bar 3 covers columns 36 to 48.
    double const left = number * barWidth, bottom = -1000;
    Arr<double[3]> corners;
    for (XYZ const& p : {XYZ(left, bottom, 0), {left + barWidth, bottom, 0}, {left + barWidth, 0, 0}, {left, 0, 0}})
      view.pageToLocal(p.data(), *corners.extend());
    // Only a depth context gets this bar from outside code; a flat overlay draws the same bar
    // itself, and the pictures must look alike.
    if (number != outsideBar || context.getAPIType() != API_ZBuffer) {
      context.drawRenderNode(GColorRenderNode(color));
      context.output()->drawRegion({4}, corners);
      return;
    }
    // Corners and color are copied into the function, as it must not depend on what other windows
    // draw in the meantime.
    drawOutside = [this, corners, color] {
      offerIncrement(nullptr);  // another window may be drawn now, with outside code too
      drawFromOutside(corners, color);
    };
    GDirectContext3D const node("application", "source", Outline(), nullptr);
    context.drawRenderNode(GDirectContext3DRenderNode(&node));
  }
  static void drawFromOutside(Arr<double[3]> const& corners, COLORREF color) {
    constexpr auto bits = DirectContext3DVertexFormatBits::Position;
    // Four corners with three coordinates each make 12 numbers, and two triangles with three
    // corners each make 6 indices.
    DirectContext3DVertexBuffer vertices(12);
    vertices.map(12);
    for (auto const& corner : corners)
      vertices.getVertexStreamPosition().addVertex(DirectContext3DVertexPosition(XYZ(corner)));
    vertices.unmap();
    DirectContext3DIndexBuffer indices(6);
    indices.map(6);
    indices.getIndexStreamTriangle().addTriangles({{0, 1, 2}, {0, 2, 3}});
    indices.unmap();
    DirectContext3DVertexFormat format(bits);
    DirectContext3DEffectInstance effect(bits);
    effect.setColor(color);
    DirectContext3D::flushBuffer(&vertices, 4, &indices, 6, &format, &effect,
                                 DirectContext3DPrimitiveType::TriangleList, 0, 2);
  }
  void offerIncrement(GContext* context) {
    GIncrementalDrawTask& task = *GIncrementalDrawTask::getGIncrementalDrawTask();
    // At 30 milliseconds a bar, three bars pass before the outside one, whose own offer then comes
    // 120 milliseconds after the start of the overlay.
    m_host.advanceClock(30);
    if (!MainThreadInfo::isInDrawingThread() || !task.isReadyToDisplayIncrement(nullptr)) return;
    // Outside code passes null: it has no context to display from, but can still hand over the
    // thread.
    if (context) overlays->incrementalDisplay(context);
    // A drawing that may not be interrupted can show its increment but keeps the thread until it
    // is done.
    if (task.getInterruptibleDrawing()) task.switchToMainThreadAndBack();
  }
  gfx::TestHost& m_host;
};

// What a user and an application do while pictures are half drawn, at random
class WindowsTest : public HostTest {
protected:
  WindowsTest() {
    GIncrementalDrawTask::setGIncrementalDrawTask(task);
    task->draw = [](Canvas* canvas, CRect const& rect) { reinterpret_cast<Window*>(canvas)->validate(rect); };
  }
  ~WindowsTest() override { GIncrementalDrawTask::deleteGIncrementalDrawTask(); }

  // Windows are 20 to 119 pixels wide and 20 to 59 high, so the 96 pixels of bars are often cut
  // off.
  CSize randomSize() { return {20 + random.below(100), 20 + random.below(40)}; }
  // One bar in three is left out. The added 1 keeps the others from becoming 0, which would mean
  // the same.
  COLORREF randomColor() { return random.oneIn(3) ? 0 : 1 + random.below(0xFFFFFF); }
  CRect randomRect() {
    int const left = random.below(80), top = random.below(40);
    // Half of the rectangles are larger than any window and so cover all of it; the rest leave
    // parts for later.
    return random.oneIn(2) ? CRect(0, 0, 200, 200) : CRect(left, top, left + 50, top + 30);
  }
  void addOverlay(Window& window) {
    Bars bars;
    for (COLORREF& color : bars) color = randomColor();
    window.add(random.oneIn(2) ? API_ZBuffer : API_Gdi, bars);
  }
  void giveTurn() {  // to the drawing thread
    host.advanceClock(10);
    gfx::pumpMessages();
  }
  void removeOverlay(Window& window, ElementId id) {
    // A window keeps at least one overlay, since randomOverlay can't choose from none and the
    // final check reads the first.
    if (window.bars.size() == 1) return;
    if (window.drawn == id) task->abortCurrentDrawing();
    window.overlays->removeOverlay(id);
    window.bars.erase(id);
  }
  std::unique_ptr<Window> openWindow() {
    auto window = std::make_unique<Window>(randomSize(), host);
    addOverlay(*window);
    return window;
  }

  void doAnything(std::unique_ptr<Window>& window) {
    auto const randomOverlay = [&] { return std::next(window->bars.begin(), random.below(int(window->bars.size()))); };
    switch (random.below(16)) {
    case 0: return window->resize(randomSize());
    case 1:
      // A pending failure is left to a drawing by the task, whose handler expects it; nothing here
      // would catch it.
      if (!window->fails) window->validate(randomRect());
      return;
    case 2: return task->abortCurrentDrawing();
    case 3: return task->abortAllDrawings(window->canvas());
    case 4: return task->finishCurrentDrawingWithoutInterruptions();
    case 5: return GDisplayManager::releaseOverlayImages();
    case 6: return addOverlay(*window);
    case 7: return removeOverlay(*window, randomOverlay()->first);
    case 8:
      if (!random.oneIn(4)) return;
      // The task knows the window by its address, so its drawings must end before the window is
      // destroyed.
      task->abortAllDrawings(window->canvas());
      window = openWindow();
      return;
    case 9: (random.oneIn(2) ? window->fails : window->asksAgain) = random.oneIn(4); return;
    case 10:
    case 11: {
      auto const& [id, bars] = *randomOverlay();
      int const bar = random.below(numBars);
      window->bars[id][bar] = randomColor();
      // The stored color and the overlay's valid area must change together, or the old bar would
      // stay. Bar 2 invalidates columns 24 to 36 over the full height.
      return window->overlays->getOverlay(id)->invalidateRect({bar * barWidth, 0, (bar + 1) * barWidth, 1000});
    }
    // Four of the sixteen numbers come here, so requests and turns of the drawing thread each make
    // up about an eighth of the steps.
    default:
      if (random.oneIn(2)) return task->requestDrawingInBackgroundThread(window->canvas(), randomRect(), false);
      giveTurn();
    }
  }

  // The same in a new window, drawn in one go
  static std::vector<std::uint8_t> drawPlainly(Window const& window, gfx::TestHost& host) {
    Window plain({window.getRect().Width(), window.getRect().Height()}, host);
    for (auto const& [id, bars] : window.bars) plain.add(window.overlays->getOverlay(id)->getAPIType(), bars);
    plain.validate(plain.getRect());
    return plain.window.picture.bits;
  }

  struct Task : TestDrawTask {
    void handleDrawingException() override {
      // Any exception other than the planned one fails the test here. The exchange also resets the
      // flag for the next failure.
      EXPECT_TRUE(std::exchange(reinterpret_cast<Window*>(getExceptionCanvas())->hasFailed, false));
      requestDrawingInBackgroundThread(getExceptionCanvas(), {0, 0, 200, 200}, false);
    }
  };
  TestDrawTask* const task = new Task;
  // Calls a copy, because another window may assign drawOutside during the call, which would
  // destroy the running function and the corners it holds.
  OutsideCode const outside{[] { std::function<void()>(Window::drawOutside)(); }};
  Random random{1};
};

TEST_F(WindowsTest, ShowTheRightPictureWhateverHappensWhileTheyAreDrawn) {
  for (int session = 0; session < 40; ++session) {
    SCOPED_TRACE(session);
    // Seeding by session makes its sequence of random numbers independent of the sessions before
    // it.
    random = Random(unsigned(session));
    std::unique_ptr<Window> windows[3];
    for (auto& window : windows) window = openWindow();
    for (int step = 0; step < 200; ++step) doAnything(windows[random.below(3)]);
    auto const finishAll = [&] { return host.pumpUntil([&] { return !task->getDrawData(); }); };
    EXPECT_TRUE(finishAll());
    for (auto& window : windows) {
      // Flags that no drawing has used up yet would otherwise disturb the final picture.
      window->fails = window->asksAgain = false;
      window->overlays->invalidate();
      task->requestDrawingInBackgroundThread(window->canvas(), window->getRect(), false);
      // Up to five turns stop the drawing at varying places, perhaps between two increments or
      // already at its end.
      for (int i = random.below(6); i > 0; --i) giveTurn();
      ElementId const lowest = window->bars.begin()->first;
      // Removes an overlay while a different one is being drawn. As it isn't the drawn one,
      // removeOverlay doesn't abort, and the drawing under way has to cope with the loss.
      if (window->drawn.isValid() && window->drawn != lowest) removeOverlay(*window, lowest);
      EXPECT_TRUE(finishAll());
      // Compared inside EXPECT_TRUE so that a failure names the session without printing every
      // byte of both pictures.
      EXPECT_TRUE(window->window.picture.bits == drawPlainly(*window, host));
    }
  }
}

}
