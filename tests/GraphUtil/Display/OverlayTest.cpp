/*
 * Checks that overlays are redrawn just where they are invalid, that their pictures stay within
 * the memory limit, and that display manager and graphic options keep their settings. The fixture
 * is the drawer itself: update() calls validateRect, which calls back drawOverlayContent for an
 * overlay and a rectangle, and each call adds a line such as "1: 10 10 50 50" (id, left, top,
 * right, bottom) to a log that the tests compare. Validated areas stay valid from one update to
 * the next, so the steps of a test build on each other. Draw task, display manager and screen are
 * global and are set up before each test.
 */
#include "GraphUtil/Display/AmbrelInterface.h"
#include "GraphUtil/Display/GLayerAlgoFactory.h"
#include "GraphUtil/Display/GraphicOptions.h"
#include "gensrc/DebugModes.h"
#include "platform/gdi/RasterImage.h"
#include "platform/gdi/Window.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestDisplay.h"
#include "tests/support/TestDrawTask.h"
#include <optional>
#include <sstream>
#include <stdexcept>

namespace {

std::string toString(CRect const& r) {
  std::ostringstream text;
  text << r.left << ' ' << r.top << ' ' << r.right << ' ' << r.bottom;
  return text.str();
}

class OverlayTest : public HostTest, protected GOverlayDrawer {
protected:
  // The members, overlays included, exist before this body runs. The screen size has to be set
  // before the display manager is opened, because the memory limits come from it.
  OverlayTest() {
    GIncrementalDrawTask::setGIncrementalDrawTask(task);
    gfx::screen().width = 1024;
    gfx::screen().height = 768;
    GDisplayManager::open(new GLayerAlgoFactory);
  }
  ~OverlayTest() override {
    // Must come before close(): the pictures are counted by the display manager, and the member
    // overlays would otherwise be destroyed only after this body, when the manager is already
    // closed.
    overlays.removeOverlays();
    GDisplayManager::close();
    GIncrementalDrawTask::deleteGIncrementalDrawTask();
  }
  COLORREF getOverlayBackgroundColor() override { return 0xFFFFFF; }
  void drawOverlayContent(GOverlay* overlay, GContext* context, CRect const& rect, SiftLayer) override {
    drawn += std::to_string(overlay->getOverlayId().asInteger()) + ": " + toString(rect) + "\n";
    context->clearBackground(rect, 0x0000FF);
    // Asks for a stop once the log is longer than the threshold. With 0 that is after the first
    // overlay, as its line already has some characters; 1000 is more than these tests log. The
    // flag is never taken back here, so a test has to clear it before it goes on.
    if (drawn.size() > interruptedAfter) task->setDrawInterrupted(true);
  }
  std::string update(CRect const& rect = {0, 0, 100, 80}, bool exceptHardware = false) {
    // Makes the result cover this run alone. Tests that call validateRect directly find new lines
    // behind the old ones.
    drawn.clear();
    overlays.validateRect(this, rect, exceptHardware);
    return drawn;
  }
  static int used(OverlayMemoryType type = OverlayMemory_Cpu) {
    int size, limit;
    GDisplayManager::getMemorySizeAndLimit(type, &size, &limit);
    return size;
  }

  TestDrawTask* const task = new TestDrawTask;
  std::string drawn;
  std::size_t interruptedAfter = 1000;
  // Window and display are declared before the overlays, which are built with their addresses and
  // have to be destroyed first.
  CWnd window{100, 80};
  TestDisplay display;
  TestOverlays overlays{&display, CRect(0, 0, 100, 80), &window, nullptr};
};

TEST_F(OverlayTest, AreDrawnWhereTheyAreInvalid) {
  overlays.add();
  overlays.add();
  EXPECT_EQ(update({10, 10, 50, 50}), "1: 10 10 50 50\n2: 10 10 50 50\n");
  EXPECT_EQ(update({10, 10, 50, 50}), "");
  // 10 to 50 is valid from the first update, so of the wider request just the strip from 50 to 60
  // is left to draw.
  EXPECT_EQ(update({10, 10, 60, 50}), "1: 50 10 60 50\n2: 50 10 60 50\n");
  overlays.getOverlay(ElementId(2))->invalidateRect({20, 20, 30, 30});
  EXPECT_EQ(update({10, 10, 60, 50}), "2: 20 20 30 30\n");
  overlays.invalidateRect({200, 0, 300, 80});  // not in the window
  EXPECT_EQ(update({10, 10, 60, 50}), "");
  // Setting the frame it already has is no change and must not cause a redraw. A different one, as
  // below, invalidates all overlays.
  overlays.setFrame(overlays.getFrameColor(), overlays.getFrameSize());
  EXPECT_EQ(update({10, 10, 60, 50}), "");
  overlays.setFrame(0, 2);
  EXPECT_EQ(update({10, 10, 60, 50}), "1: 10 10 60 50\n2: 10 10 60 50\n");
  // The request is still 100 wide, but the drawing is cut to the new width of 90.
  overlays.onChangeSize(90, 80);
  EXPECT_EQ(update(), "1: 0 0 90 80\n2: 0 0 90 80\n");
  overlays.presented.clear();
  // Lies right of the window, so nothing is drawn and nothing is presented either.
  EXPECT_EQ(update({100, 0, 300, 80}), "");
  EXPECT_TRUE(overlays.presented.empty());
  // A display that isn't ready gets no drawing, even though everything was just invalidated.
  display.isReady = false;
  overlays.invalidate();
  EXPECT_EQ(update(), "");
}

TEST_F(OverlayTest, StayValidBesideManyChanges) {
  overlays.add();
  update();
  // Single pixels, 40 in a row: i = 999 gives column 39 and row 24, so together they fill 0 0 40
  // 25. They have to be joined to one rectangle, of which the next two updates take the left and
  // the right half.
  for (int i = 0; i < 1000; ++i) overlays.invalidateRect({i % 40, i / 40, i % 40 + 1, i / 40 + 1});
  EXPECT_EQ(update({0, 0, 20, 80}), "1: 0 0 20 25\n");
  EXPECT_EQ(update(), "1: 20 0 40 25\n");
  EXPECT_EQ(update(), "");

  std::optional<gfx::FailingAllocation> failing(1);
  overlays.invalidateRect({0, 0, 10, 10});
  // Memory must work again before update(), which builds strings. Just the invalidation is meant
  // to suffer.
  failing.reset();
  EXPECT_EQ(update(), "1: 0 0 100 80\n");  // nobody could tell which part

  overlays.invalidateRect({0, 0, 10, 10});
  failing.emplace(1, true);
  // Here a first part is already noted when memory runs out for the second. Keeping just the first
  // would lose a change, so everything becomes invalid.
  overlays.invalidateRect({20, 0, 30, 10});
  failing.reset();
  EXPECT_EQ(update(), "1: 0 0 100 80\n");
}

TEST_F(OverlayTest, AreDrawnAgainWhenTheyWereInterrupted) {
  overlays.add();
  overlays.add();
  interruptedAfter = 0;
  // The log isn't empty after overlay 1, so the drawing stops before overlay 2. Overlay 1 counts
  // as unfinished as well, which is why the next update draws both.
  EXPECT_EQ(update(), "1: 0 0 100 80\n");
  task->setDrawInterrupted(false);
  interruptedAfter = 1000;
  EXPECT_EQ(update(), "1: 0 0 100 80\n2: 0 0 100 80\n");

  overlays.removeOverlay(ElementId(2));
  overlays.invalidate();
  interruptedAfter = 0;
  task->setProgressiveDisplay(false);  // in the middle of the drawing that is stopped then
  update();
  task->setDrawInterrupted(false);
  interruptedAfter = 1000;
  // Turning progressive display off must not make a stopped drawing pass for a finished one.
  EXPECT_EQ(update(), "1: 0 0 100 80\n");

  // What lies between two invalid parts is cleaned with them, so it is drawn again with them, too.
  overlays.invalidateRect({0, 0, 10, 80});
  overlays.invalidateRect({90, 0, 100, 80});
  interruptedAfter = 0;
  update();
  task->setDrawInterrupted(false);
  interruptedAfter = 1000;
  // The request touches neither of the two strips, 0 to 10 and 90 to 100, and would return an
  // empty log had the stopped run not covered the space between them.
  EXPECT_EQ(update({40, 0, 60, 80}), "1: 40 0 60 80\n");
}

TEST_F(OverlayTest, LetGoOfTheirPicturesWhenADrawingThrows) {
  struct Failing : GOverlayDrawer {
    COLORREF getOverlayBackgroundColor() override { return 0; }
    void drawOverlayContent(GOverlay*, GContext*, CRect const&, SiftLayer) override {
      throw std::runtime_error("no ink");
    }
  } failing;
  // With force set, a picture that is still allocated afterwards would mean that the exception
  // skipped giving up its use.
  overlays.add()->setForce(true);  // keeps its picture only while that is in use
  EXPECT_THROW(overlays.validateRect(&failing, {0, 0, 100, 80}, false), std::runtime_error);
  EXPECT_FALSE(overlays.getOverlay(ElementId(1))->getOverlayImage()->isAllocated());
}

TEST_F(OverlayTest, OfHardwareMayStayInvalid) {
  display.setUseHardware(true);
  overlays.add(API_ZBuffer);
  // With exceptHardware the overlay is drawn but stays invalid, so the same rectangle is drawn
  // once more without it. Only after that is it valid.
  EXPECT_EQ(update({0, 0, 10, 10}, true), "1: 0 0 10 10\n");
  EXPECT_EQ(update({0, 0, 10, 10}, false), "1: 0 0 10 10\n");
  EXPECT_EQ(update({0, 0, 10, 10}, false), "");
}

TEST_F(OverlayTest, ThatChangeAllTheTimeAreDrawnOverTheOthers) {
  overlays.add();
  overlays.add()->setDynamic(true);
  // A dynamic overlay is drawn on top of the pictures of the others. As long as one of those is
  // missing, nothing is drawn and no memory is taken.
  overlays.validateDynamicOverlays(this);
  EXPECT_EQ(drawn, "");  // the first one has no picture yet
  EXPECT_EQ(used(), 0);
  update();
  // Twice, because a dynamic overlay never becomes valid: each run draws it whole. Overlay 1 isn't
  // drawn again, its picture is reused.
  for (int i = 0; i < 2; ++i) {
    drawn.clear();
    overlays.validateDynamicOverlays(this);
    EXPECT_EQ(drawn, "2: 0 0 100 80\n");
  }
  // Goes back to the main thread from within the drawing, so the request below returns while the
  // background drawing is unfinished. Dynamic overlays have to wait during that time.
  task->draw = [this](Canvas*, CRect const&) { task->switchToMainThreadAndBack(); };
  task->requestDrawingInBackgroundThread(testCanvas, {0, 0, 100, 80}, false);  // and is in the middle of it now
  drawn.clear();
  overlays.validateDynamicOverlays(this);
  EXPECT_EQ(drawn, "");
  Arr<CRect> rects;
  overlays.getUpdateRects({0, 0, 100, 80}, rects);
  // The list isn't empty but holds one default rectangle, so its size alone doesn't tell that
  // there is something to update.
  ASSERT_EQ(rects.size(), 1);
  EXPECT_EQ(rects[0], CRect());
}

TEST_F(OverlayTest, GetIdsThatAreFree) {
  EXPECT_EQ(overlays.add()->getOverlayId(), ElementId(1));
  overlays.add();
  overlays.removeOverlay(ElementId(1));
  // 1 is free again, but 2 is still in use, and the new id is 3: gaps aren't filled.
  EXPECT_EQ(overlays.add()->getOverlayId(), ElementId(3));
  EXPECT_EQ(overlays.getOverlay(ElementId(1)), nullptr);
  EXPECT_EQ(overlays.getNumOverlays(), 2);
}

TEST_F(OverlayTest, GiveUpTheirPicturesWhenMemoryIsShort) {
  constexpr int limit = 0x2000000;
  int size, found;
  GDisplayManager::getMemorySizeAndLimit(OverlayMemory_Cpu, &size, &found);
  EXPECT_EQ(found, limit);
  // 2048 x 1024 pixels at 4 bytes are 8388608 bytes, and four times that is exactly the limit of
  // 33554432.
  overlays.onChangeSize(2048, 1024);  // 8 MB each: four of them fit
  for (int i = 0; i < 4; ++i) {
    GOverlay* const overlay = overlays.add();
    overlay->allocOverlayImage();
    // Releasing ends the use but keeps the picture, which from now on may be taken away. The clock
    // moves on after each one, so that it's clear which was unused for longest.
    overlay->releaseOverlayImage();
    host.advanceClock(1);
  }
  EXPECT_EQ(used(), limit);
  GOverlay* const oldest = overlays.getOverlay(ElementId(1));
  oldest->allocOverlayImage();  // in use again
  GOverlay* const forced = overlays.add();
  forced->setForce(true);
  forced->allocOverlayImage();
  EXPECT_EQ(used(), limit);  // doesn't count
  // A sixth picture needs 8 MB while the limit is reached. Overlay 1 is the oldest but in use, so
  // overlay 2 has to give way: 8 MB less and 8 MB more leave the total unchanged.
  overlays.add()->allocOverlayImage();
  EXPECT_EQ(used(), limit);
  EXPECT_TRUE(oldest->getOverlayImage()->isAllocated());
  EXPECT_FALSE(overlays.getOverlay(ElementId(2))->getOverlayImage()->isAllocated());
  // Force is cleared before the release on purpose: whether the picture was counted has to be
  // remembered from its allocation. Going by the present flag would take off 8 MB too much, and
  // the total wouldn't end at 0.
  forced->setForce(false);  // what wasn't counted isn't given back
  forced->releaseOverlayImage();
  overlays.removeOverlays();
  EXPECT_EQ(used(), 0);
}

TEST_F(OverlayTest, AreDrawnAnewWhenTheyHadToGiveUpTheirPictures) {
  GOverlay* const forced = overlays.add();
  forced->setForce(true);
  overlays.validateRect(this, {0, 0, 100, 80}, false);
  // Takes the first log and empties it in one step, so the second run can be compared with it. The
  // forced overlay lost its picture after the first run and has to be drawn in full again.
  std::string const first = std::exchange(drawn, "");
  EXPECT_NE(first, "");
  overlays.validateRect(this, {0, 0, 100, 80}, false);
  EXPECT_EQ(drawn, first);
}

TEST_F(OverlayTest, WithoutMemoryCountNothing) {
  GOverlay* const overlay = overlays.add();
  // Lets the next bitmap fail. If its size were counted all the same, it would never be given back
  // and would narrow the limit for the other overlays.
  gfx::bitmapsToFail = 1;
  overlay->allocOverlayImage();
  EXPECT_FALSE(overlay->getOverlayImage()->isAllocated());
  EXPECT_EQ(used(), 0);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GOverlayImageGdi: There is no memory for an overlay.\n");
}

TEST_F(OverlayTest, WithoutAContextHideNothingAndAreDrawnLater) {
  // A display that can't provide a context until isLost is cleared.
  struct Display : TestDisplay {
    Owner<GContext> createOverlayContext(GOverlay* overlay, GraphicsAPIType api, CWnd* wnd) override {
      return isLost ? nullptr : TestDisplay::createOverlayContext(overlay, api, wnd);
    }
    bool isLost = true;
  } changing;
  TestOverlays others(&changing, CRect(0, 0, 100, 80), &window, nullptr);
  GOverlay* const overlay = others.add();
  others.validateRect(this, {0, 0, 100, 80}, false);
  EXPECT_EQ(drawn, "");
  ARasterImage below(100, 80);
  below.clean({0, 0, 100, 80}, false, 0x0000FF);
  auto const color = below.getBitmap()->pixel(50, 40);
  // The background must differ from 0, or the comparison below couldn't show that the overlay left
  // it alone.
  EXPECT_NE(color, 0u);
  // The overlay has no content yet, so combining it must not change the picture below.
  overlay->combineWithImage(&below, {0, 0, 100, 80});
  EXPECT_EQ(below.getBitmap()->pixel(50, 40), color);
  changing.isLost = false;
  // The failed attempt must not have marked anything as valid, so now the whole area is drawn.
  others.validateRect(this, {0, 0, 100, 80}, false);
  EXPECT_EQ(drawn, "1: 0 0 100 80\n");
}

// --- The display manager

TEST_F(OverlayTest, TheScreenDecidesHowMuchMemoryThereIs) {
  struct {
    int width, height;
    bool isPresent;
    // 1920 x 1080 x 4 bytes are 8294400: eight screens give 66355200 for cpu, seven give 58060800
    // for video. Without a screen both are 33554432. For 20000 x 10000 the product, 6400000000,
    // doesn't fit into an int, so the limit stops at 2147483647. The fixture's 1024 x 768 would
    // give 25165824, yet its limit is 33554432, so that is the least as well.
    int cpu, video;
  } const cases[] = {{1920, 1080, true, 66355200, 58060800},
                     {1920, 1080, false, 33554432, 33554432},
                     {20000, 10000, true, 2147483647, 2147483647}};
  for (auto const& c : cases) {
    gfx::screen().width = c.width;
    gfx::screen().height = c.height;
    gfx::screen().present = c.isPresent;
    // Opened again after each change of the screen, replacing the manager of the case before.
    GDisplayManager::open(new GLayerAlgoFactory);
    int size, cpu, video;
    GDisplayManager::getMemorySizeAndLimit(OverlayMemory_Cpu, &size, &cpu);
    GDisplayManager::getMemorySizeAndLimit(OverlayMemory_Video, &size, &video);
    EXPECT_EQ(cpu, c.cpu);
    EXPECT_EQ(video, c.video);
  }
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GDisplayManager: Invalid screen attributes.\n");
}

TEST_F(OverlayTest, TheDisplayAsksForHardwareOnlyWhenItIsWanted) {
  EXPECT_FALSE(display.getUseHardware());
  // While hardware isn't wanted, the answer has to come without asking the device.
  EXPECT_EQ(display.numAskedForHardware, 0);
  display.setUseHardware(true);
  EXPECT_EQ(display.getHardwareMode(), HardwareMode_Hardware);
  EXPECT_FALSE(display.getUseBitmap());
  DebugModes::GfxUseZBufferTemporaryGraphics.set(true);
  // Each answer is the opposite of the argument, so neither can be the argument handed back.
  EXPECT_TRUE(display.useZBufferTemporaryGraphics(false));
  EXPECT_FALSE(display.useZBufferPrehilitedGraphics(true));

  EXPECT_TRUE(GDisplayManager::hardwareTestingIsWarranted());
  GDisplayManager::saveHardwareTestingResults(false, 0);
  EXPECT_FALSE(GDisplayManager::hardwareTestingIsWarranted());
  // Saved results hold for the settings they were made with: changing this one calls for a new
  // test, until results are saved again.
  getOptionsForWrite().useGraphicsHardwarePersistent = true;
  EXPECT_TRUE(GDisplayManager::hardwareTestingIsWarranted());
  GDisplayManager::saveHardwareTestingResults(false, 0x20);
  EXPECT_FALSE(GDisplayManager::hardwareTestingIsWarranted());
}

TEST_F(OverlayTest, ScreenShotsAreReadOnce) {
  // Reading with no id set gives 0 and the first report. The second one comes from the setters,
  // which run without a read between them, but the values they set are kept.
  EXPECT_EQ(display.getScreenShotId(), 0u);
  display.setScreenShotId(7);
  display.setCreateSreenShot(true);
  EXPECT_EQ(host.takeReports(),
            "5 GraphUtil/GDisplayManager: Screen shot id is invalid!\n"
            "8 GraphUtil/GDisplayManager: The previous screen shot is not yet consumed!\n");
  EXPECT_TRUE(display.getCreateSreenShot());
  EXPECT_EQ(display.getScreenShotId(), 7u);
}

// --- The user's settings

TEST_F(OverlayTest, SettingsAreKeptInTheProfile) {
  GraphicOptions options;
  // Any number other than 0 should read as true, and it's written back as 1 further down.
  getOptionsForWrite().profile["Graphics/UseGpuOcclusionCulling"] = "5";
  options.readProfileData();
  EXPECT_TRUE(options.getAllowNavigationDuringRedraw() && options.getUseGpuOcclusionCulling());
  // True already, so nothing is written.
  options.setUseGpuOcclusionCulling(true);
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Profile), "");
  // A real change writes both settings and invalidates the drawing. Turning it on again below is
  // written too, but doesn't invalidate, so the count stays 1.
  options.setAllowNavigationDuringRedraw(false);
  EXPECT_EQ(task->numInvalidated, 1);
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Profile),
            "Graphics/AllowNavigationDuringRedraw=0\nGraphics/UseGpuOcclusionCulling=1\n");
  options.setAllowNavigationDuringRedraw(true);
  EXPECT_EQ(task->numInvalidated, 1);
  host.takeLog(gfx::LogEntry::Profile);
  DebugModes::GfxProgressiveDisplayDoNotUse.set(true);
  EXPECT_FALSE(options.getAllowNavigationDuringRedraw());
  // True was set last, but the debug mode makes the value in force false. Setting false is then no
  // change, and the profile isn't touched.
  options.setAllowNavigationDuringRedraw(false);
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Profile), "");
}

}
