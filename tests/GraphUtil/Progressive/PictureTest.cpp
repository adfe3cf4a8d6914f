/*
 * Draws a slow picture of red bars in the drawing thread and checks what is visible at each pause.
 * Each bar moves the test clock on; once an increment is due, drawBars displays it and hands
 * control to the main thread, where the test counts bars by their pixels. Pumping messages resumes
 * the drawing, and a finished one must equal, bit for bit, the picture drawn by update on the main
 * thread.
 */
#include "GraphUtil/Contexts/GOutput.h"
#include "platform/threads/MessageLoop.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/HostTest.h"

namespace {

constexpr std::uint32_t red = 0xFF0000;  // pixels: 0xTTRRGGBB

// Thirty bars side by side, each of which takes 10 milliseconds. After each the user may see what there is.
class ProgressivePictureTest : public HostTest {
protected:
  ProgressivePictureTest() {
    GIncrementalDrawTask::setGIncrementalDrawTask(task);
    task->draw = [this](Canvas*, CRect const&) { picture->drawInvalid(); };
    picture = std::make_unique<DepthPicture>(&view);
    picture->draw = [this](GContextZBuffer& context) { drawBars(context); };
  }
  ~ProgressivePictureTest() override {
    GIncrementalDrawTask::deleteGIncrementalDrawTask();  // before what it draws with
  }

  void drawBars(GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(0x0000FF));
    for (int i = 0; i < 30 && !task->getDrawInterrupted(); ++i) {
      // Bars are one unit wide with gaps of one unit, from -30 for the first to 28 for the last.
      double const left = 2 * i - 30;
      Arr<double[3]> bar;
      for (XYZ const& p : {XYZ(left, -10, 0), {left + 1, -10, 0}, {left + 1, 10, 0}, {left, 10, 0}})
        std::copy_n(p.data(), 3, *bar.extend());
      context.output()->drawRegion({4}, bar);
      host.advanceClock(10);
      // On the main thread the loop runs straight through, which makes the picture in one go.
      if (!MainThreadInfo::isInDrawingThread() || !task->isReadyToDisplayIncrement(nullptr)) continue;
      picture->overlays->incrementalDisplay(&context);
      task->switchToMainThreadAndBack();
    }
  }
  int countBars() {
    int numBars = 0;
    // Looks at the middle of each bar: 12 pixels a unit around column 400, so bar 0 is found at 46
    // and bar 29 at 742.
    for (int i = 0; i < 30; ++i) numBars += picture->pixel(400 + 12 * (2 * i - 30) + 6, 300) == red;
    return numBars;
  }

  TestDrawTask* const task = new TestDrawTask;
  WindowView view;
  std::unique_ptr<DepthPicture> picture;
};

TEST_F(ProgressivePictureTest, GrowsAndBecomesThatOfADrawingInOneGo) {
  picture->update();
  EXPECT_EQ(countBars(), 30);
  std::vector<std::uint8_t> const inOneGo = picture->window.picture.bits;

  picture->overlays->invalidate();
  auto const request = [&] { task->requestDrawingInBackgroundThread(testCanvas, {0, 0, 800, 600}, false); };
  request();
  // The first increment is due after 11 bars, at 110 milliseconds; the next stretch brings 11
  // more.
  EXPECT_EQ(countBars(), 11);
  host.advanceClock(10);
  gfx::pumpMessages();
  EXPECT_EQ(countBars(), 22);
  task->abortCurrentDrawing();
  EXPECT_EQ(countBars(), 22);

  request();  // it was never finished, so it begins again
  EXPECT_EQ(countBars(), 11);
  EXPECT_TRUE(host.pumpUntil([&] { return !task->isDrawing(); }));
  EXPECT_EQ(picture->window.picture.bits, inOneGo);
  request();  // nothing is left to do
  EXPECT_FALSE(task->isDrawing());
}

}
