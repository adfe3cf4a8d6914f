/*
 * Tests drawing in a thread that takes turns with the main thread. A request queues a rectangle
 * and lets the drawing thread run until an increment is ready; then the caller goes on, and a
 * timer or the next request continues the picture. The fixture installs a task whose draw function
 * moves the host's clock by hand and writes each step into text, so the tests can read the exact
 * order of turns. They cover queueing, aborting, exceptions, calls to the main thread, and the end
 * of the thread or the program.
 */
#include "GraphUtil/Progressive/GProgressiveDisplay.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Journal.h"
#include "platform/services/HostState.h"
#include "tests/support/HostTest.h"
#include "tests/support/NoThreads.h"
#include "tests/support/TestDrawTask.h"
#include <cstdlib>
#include <iostream>
#include <sstream>
#include <thread>

namespace {

// A made-up address: it only has to differ from testCanvas, and nothing here reads through it.
Canvas* const otherCanvas = reinterpret_cast<Canvas*>(16);

// Each request draws ten things of 30 milliseconds and offers an increment after each.
class DrawTaskTest : public HostTest {
protected:
  DrawTaskTest() {
    GIncrementalDrawTask::setGIncrementalDrawTask(task);
    task->draw = [this](Canvas* canvas, CRect const& rect) {
      text << (canvas == testCanvas ? "one " : "other ") << rect.left << '-' << rect.right;
      // An abort is noticed only between two things, so a drawing has to keep asking.
      for (int i = 0; i < 10 && !task->getDrawInterrupted(); ++i) {
        // An increment is ready after more than 100 milliseconds. Four things take 120, so the
        // first comes at i3 and, as the time starts anew, the next at i7.
        host.advanceClock(30);
        // Counted before the increment is offered, so thing i has progress i + 1; a played journal
        // compares its targets with this.
        ++task->getDrawingProgress();
        drawThing();
        bool mayInterrupt;
        if (!task->isReadyToDisplayIncrement(&mayInterrupt)) continue;
        text << " i" << i;
        if (mayInterrupt && task->getInterruptibleDrawing()) task->switchToMainThreadAndBack();
      }
      text << (task->getDrawInterrupted() ? " stopped\n" : " done\n");
    };
  }
  // Ends the drawing thread while text and drawThing still exist, which a half finished drawing
  // goes on using.
  ~DrawTaskTest() override { GIncrementalDrawTask::deleteGIncrementalDrawTask(); }

  void request(int left, int right, Canvas* canvas = testCanvas) {
    GProgressiveDisplay::requestDrawingInBackgroundThread(canvas, {left, 0, right, 100}, false);
  }
  std::string take() {
    std::string const taken = text.str();
    text.str("");
    return taken;
  }
  bool finishAll() {
    return host.pumpUntil([this] { return !task->getDrawData(); });
  }
  static std::size_t numTimers() { return gfx::host::timers().size(); }

  // Deleted by deleteGIncrementalDrawTask, not by the fixture. After that call this pointer is
  // dead, so tests that install another task use a pointer of their own.
  TestDrawTask* const task = new TestDrawTask;
  std::function<void()> drawThing = [] {};
  std::ostringstream text;
};

TEST_F(DrawTaskTest, ShowsIncrementsUntilThePictureIsDone) {
  request(0, 100);
  EXPECT_EQ(take(), "one 0-100 i3");  // the caller goes on after more than 100 milliseconds
  EXPECT_TRUE(GProgressiveDisplay::isDrawingInBackgroundThread());
  EXPECT_EQ(numTimers(), 1u);
  EXPECT_TRUE(finishAll());
  EXPECT_EQ(take(), " i7 done\n");
  EXPECT_EQ(numTimers(), 0u);
  EXPECT_FALSE(task->isDrawing());
  EXPECT_EQ(task->getDrawingNumber(), 1);
  request(0, 100);  // the same thread draws the next one
  task->finishCurrentDrawingWithoutInterruptions();
  EXPECT_EQ(take(), "one 0-100 i3 i7 done\n");
  EXPECT_EQ(task->getDrawingNumber(), 2);
  // pushDrawData only queues. Nothing is drawn until messages are pumped.
  task->pushDrawData(testCanvas, {0, 0, 50, 100}, false);
  task->waitForMainThreadWithExceptions();  // left to the timer
  EXPECT_EQ(take(), "");
  EXPECT_TRUE(finishAll());
  EXPECT_EQ(take(), "one 0-50 i3 i7 done\n");
}

TEST_F(DrawTaskTest, LeavesOutWhatWaitingRequestsCover) {
  request(0, 100);  // is being drawn, so it covers nothing
  take();
  for (auto [left, right] : {std::pair(0, 50), {10, 40}, {20, 80}, {-10, 60}, {50, 80}}) request(left, right);
  // An equal rectangle on another canvas: coverage counts per canvas, so this one must be drawn
  // too.
  request(0, 50, otherCanvas);
  EXPECT_TRUE(finishAll());
  std::string const drawn = take();
  std::string starts;
  // Every drawing that was begun must also run to its end; being covered may only keep one from
  // starting.
  for (std::istringstream lines(drawn); std::getline(lines, starts, '\n');) EXPECT_TRUE(starts.ends_with("done"));
  EXPECT_NE(drawn.find("one 0-50"), std::string::npos);
  // 10-40 lies within 0-50, which was already waiting.
  EXPECT_EQ(drawn.find("one 10-40"), std::string::npos);
  EXPECT_NE(drawn.find("one 50-80"), std::string::npos);
  EXPECT_NE(drawn.find("other 0-50"), std::string::npos);
}

TEST_F(DrawTaskTest, StopsDrawingsThatAreWantedNoMore) {
  request(0, 100);
  task->pushDrawData(testCanvas, {100, 0, 200, 100}, false);
  task->pushDrawData(otherCanvas, {0, 0, 50, 100}, false);
  // What is being drawn belongs to testCanvas, so this does nothing, and the waiting drawing of
  // otherCanvas stays as well.
  GProgressiveDisplay::abortCurrentDrawing(otherCanvas);
  EXPECT_EQ(take(), "one 0-100 i3");
  GProgressiveDisplay::abortAllDrawings(otherCanvas);  // the one that waits, not the one that is drawn
  EXPECT_EQ(take(), "");
  // The abort returns only after the drawing has left its loop, so " stopped" is there at once.
  // The flag is reset for the next drawing, and what waits stays in the queue.
  task->abortCurrentDrawing(testCanvas);
  EXPECT_EQ(take(), " stopped\n");
  EXPECT_FALSE(task->getDrawInterrupted());
  ASSERT_TRUE(task->getDrawData());
  EXPECT_EQ(task->getDrawData()->rect.left, 100);
  // A request lets the first in the queue go on, not necessarily its own: 100-200 begins and 0-300
  // waits.
  request(0, 300);
  EXPECT_EQ(take(), "one 100-200 i3");
  // Without a canvas everything goes, the current drawing and the queue, and with the queue empty
  // the timer is stopped too.
  task->abortAllDrawings();
  EXPECT_EQ(take(), " stopped\n");
  EXPECT_FALSE(task->getDrawData());
  EXPECT_EQ(numTimers(), 0u);

  // A null canvas is reported and does nothing else; to abort for all canvases, call without an
  // argument.
  task->abortCurrentDrawing(static_cast<Canvas const*>(nullptr));
  task->abortAllDrawings(static_cast<Canvas const*>(nullptr));
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GIncrementalDrawTask: GIncrementalDrawTask::abortCurrentDrawing() was called with pCanvas == "
            "NULL\n"
            "8 GraphUtil/GIncrementalDrawTask: GIncrementalDrawTask::abortAllDrawings() was called with pCanvas == "
            "NULL\n");
}

TEST_F(DrawTaskTest, EndsWhatItHasBegunAfterItWasSwitchedOff) {
  // The second request gives the first drawing another turn, which takes it from i3 to i7. One
  // drawing is then half done and one waits when the display is switched off.
  auto const beginTwo = [this] {
    task->setProgressiveDisplay(true);
    request(0, 100);
    request(100, 200, otherCanvas);
    task->setProgressiveDisplay(false);
    EXPECT_EQ(take(), "one 0-100 i3 i7");
  };
  beginTwo();
  EXPECT_TRUE(GProgressiveDisplay::isDrawingInBackgroundThread());
  EXPECT_TRUE(finishAll());
  EXPECT_EQ(take(), " done\nother 100-200 i3 i7 done\n");
  beginTwo();
  GProgressiveDisplay::abortAllDrawings(otherCanvas);  // these canvases are closed now
  GProgressiveDisplay::abortAllDrawings(testCanvas);
  EXPECT_EQ(take(), " stopped\n");
  EXPECT_FALSE(task->getDrawData());

  JournalData::setPlaying("2.147");  // tells no turns any more
  // With progressive display off a drawing runs through in one turn. The request finishes the one
  // that was queued first, and its own follows when messages are pumped.
  task->pushDrawData(testCanvas, {0, 0, 100, 100}, false);
  request(100, 200, otherCanvas);
  EXPECT_EQ(take(), "one 0-100 done\n");
  EXPECT_TRUE(finishAll());
  EXPECT_EQ(take(), "other 100-200 done\n");
}

TEST_F(DrawTaskTest, DrawsInALoopOfTheApplication) {
  struct Task : TestDrawTask {
    void produceResults() override {
      // Each drawing stays at the front of the queue until it is done, so the loop has to pop it
      // itself.
      for (; getDrawData(); popDrawData()) drawWithExceptions();
      // With an empty queue this must draw nothing and not count: the drawing number stays 2.
      drawWithExceptions();  // nothing waits
    }
  };
  // The fixture's task has to go first, because setGIncrementalDrawTask refuses a second one.
  GIncrementalDrawTask::deleteGIncrementalDrawTask();
  auto* const other = new Task;
  GIncrementalDrawTask::setGIncrementalDrawTask(other);
  other->draw = [&](Canvas*, CRect const& rect) { text << rect.left << ' '; };
  other->pushDrawData(testCanvas, {5, 0, 10, 10}, false);
  request(20, 30);
  EXPECT_EQ(take(), "5 20 ");
  EXPECT_EQ(other->getDrawingNumber(), 2);
}

TEST_F(DrawTaskTest, SurvivesWhatADrawingThrows) {
  struct Task : TestDrawTask {
    void handleDrawingException() override {
      failed = getExceptionCanvas();
      if (handlerThrows) throw std::logic_error("no handler");
    }
    Canvas* failed = nullptr;
    bool handlerThrows = false;
  };
  GIncrementalDrawTask::deleteGIncrementalDrawTask();
  auto* const failing = new Task;
  GIncrementalDrawTask::setGIncrementalDrawTask(failing);
  int numDrawn = 0;
  failing->draw = [&](Canvas*, CRect const&) {
    // Odd drawings throw, even ones don't, so the first one fails.
    if (++numDrawn % 2) throw std::runtime_error("no ink");
  };
  failing->pushDrawData(testCanvas, {0, 0, 10, 10}, false);
  failing->pushDrawData(testCanvas, {10, 0, 20, 10}, false);
  // The first of three drawings fails, and the other two are dropped with it: numDrawn is 2 only
  // after one more request.
  request(20, 30);
  EXPECT_EQ(failing->failed, testCanvas);
  EXPECT_EQ(failing->getExceptionCanvas(), nullptr);
  EXPECT_FALSE(failing->getDrawData());
  EXPECT_EQ(numTimers(), 0u);
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Journal), "ProgressiveDisplay drawing 1\nExceptionCode=0xe0000001\n");
  request(0, 10);
  EXPECT_EQ(numDrawn, 2);
  // If the handler throws as well, its exception comes out of request, on the caller's side. The
  // canvas of the failed drawing must be forgotten even then.
  failing->handlerThrows = true;
  EXPECT_THROW(request(0, 10), std::logic_error);
  EXPECT_EQ(failing->getExceptionCanvas(), nullptr);
  request(0, 10);  // the old exception isn't told again
  EXPECT_EQ(numDrawn, 4);
}

// Who aborts a drawing goes on to remove what it draws with.
TEST_F(DrawTaskTest, BeginsNothingWhileADrawingIsAborted) {
  struct Task : TestDrawTask {
    void handleDrawingException() override {
      // Asks for a new drawing from inside the handler, which runs while an abort waits for the
      // failed drawing to end.
      requestDrawingInBackgroundThread(getExceptionCanvas(), {0, 0, 10, 10}, false);
    }
  };
  GIncrementalDrawTask::deleteGIncrementalDrawTask();
  auto* const failing = new Task;
  GIncrementalDrawTask::setGIncrementalDrawTask(failing);
  int numDrawn = 0;
  failing->draw = [&](Canvas*, CRect const&) {
    ++numDrawn;
    // Hands the turn back, so each request returns with its drawing half done. Once resumed by an
    // abort, the drawing throws and thereby calls the handler.
    failing->switchToMainThreadAndBack();
    if (failing->getDrawInterrupted()) throw std::runtime_error("no ink");
  };
  request(0, 10);
  // The handler's new request is queued but not begun, as the caller may be about to remove what
  // it would draw with. It begins with the next turn of the drawing thread.
  failing->abortCurrentDrawing(testCanvas);
  EXPECT_EQ(numDrawn, 1);
  failing->switchToDrawingThreadAndBack();
  EXPECT_EQ(numDrawn, 2);
  // This drops the request that the handler makes during the abort, too.
  failing->abortAllDrawings(testCanvas);
  EXPECT_EQ(numDrawn, 2);
  EXPECT_FALSE(failing->getDrawData());
  request(0, 10);
  // The thread is at its end when the handler makes its request, which is therefore refused and
  // reported.
  failing->abortTask();
  EXPECT_EQ(numDrawn, 3);
  EXPECT_FALSE(failing->getDrawData());
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GIncrementalDrawTask: The drawing thread has ended. Nothing is drawn there any more.\n");
}

TEST_F(DrawTaskTest, RunsFunctionsOnTheMainThread) {
  std::thread::id const main = std::this_thread::get_id();
  task->activeCanvas = testCanvas;
  drawThing = [&, isFirst = true]() mutable {
    // Only the first of the ten things calls the main thread; the flag lives in the lambda, hence
    // mutable.
    if (!std::exchange(isFirst, false)) return;
    EXPECT_EQ(GProgressiveDisplay::getActiveCanvas(), testCanvas);
    GProgressiveDisplay::executeInMainThread([&] {
      EXPECT_EQ(std::this_thread::get_id(), main);
      EXPECT_EQ(GProgressiveDisplay::getActiveCanvas(), nullptr);
      task->abortCurrentDrawing();  // these wait for the function, so they do nothing
      request(200, 300);
      // Lets the timer come due inside the function. The drawing is waiting for this function, so
      // the timer must not resume it.
      host.advanceClock(20);
      gfx::pumpMessages();
      text << " called";
    });
    // An exception from such a function goes to whoever holds the main thread, here the caller of
    // request, and not into the drawing.
    GProgressiveDisplay::executeInMainThread([] { throw std::runtime_error("no window"); });
    text << " on";
  };
  EXPECT_THROW(request(0, 100), std::runtime_error);
  // " on" is missing because the drawing waits where it was; it goes on only when finishAll gives
  // it the next turn.
  EXPECT_EQ(take(), "one 0-100 called");
  EXPECT_EQ(task->getExecuteInMainThreadFunction(), nullptr);
  EXPECT_TRUE(finishAll());
  EXPECT_EQ(take().substr(0, 3), " on");

  bool isCalled = false;
  // A thread that is neither the main nor the drawing one gets its function run all the same, with
  // a report.
  std::thread([&] { GProgressiveDisplay::executeInMainThread([&] { isCalled = true; }); }).join();
  EXPECT_TRUE(isCalled);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GIncrementalDrawTask: GIncrementalDrawTask::executeInMainThread() called "
            "from unexpected thread\n");
}

TEST_F(DrawTaskTest, EndsItsThreadInTheMiddleOfADrawing) {
  request(0, 100);
  task->pushDrawData(testCanvas, {100, 0, 200, 100}, false);
  // Stops the current drawing, drops the waiting one and ends the thread, all before it returns.
  GProgressiveDisplay::abortTask();
  EXPECT_EQ(take(), "one 0-100 i3 stopped\n");
  EXPECT_FALSE(task->getDrawData() || task->isDrawing() || task->getDrawInterrupted());
  EXPECT_EQ(numTimers(), 0u);
  request(0, 100);  // nobody is left to draw it, and nobody waits
  EXPECT_FALSE(task->getDrawData());
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GIncrementalDrawTask: The drawing thread has ended. Nothing is drawn there any more.\n");
}

TEST_F(DrawTaskTest, EndsItsThreadFromInside) {
  // Called on the drawing thread itself, which can't wait for its own end. The loop has to stop
  // after the first thing, and the thread then ends.
  drawThing = [this] { task->abortTask(); };
  request(0, 100);
  EXPECT_EQ(take(), "one 0-100 stopped\n");
  request(0, 100);
  EXPECT_EQ(take(), "");
  EXPECT_FALSE(task->isThreadAlive());
}

// The program ends while a drawing is half done: the thread has ended when the application's part of the task goes.
TEST_F(DrawTaskTest, IsDeletedInTheMiddleOfADrawing) {
  request(0, 100);
  GIncrementalDrawTask::deleteGIncrementalDrawTask();
  EXPECT_EQ(take(), "one 0-100 i3 stopped\n");
  EXPECT_EQ(TestDrawTask::numAlive, 0);
  EXPECT_FALSE(GProgressiveDisplay::getDrawInterrupted());  // nobody need have a task to draw
  // Two requests without a task, but only one report, as the check for a single line break shows.
  for (int i = 0; i < 2; ++i) request(0, 100);
  std::string const report = host.takeReports();
  EXPECT_TRUE(report.starts_with("There is no drawing task. at line") && report.find('\n') == report.size() - 1);
  GIncrementalDrawTask::setGIncrementalDrawTask(nullptr);
  GIncrementalDrawTask::setGIncrementalDrawTask(new TestDrawTask);
  // Lives on the stack, so it must be refused: an accepted task would later be deleted by the
  // fixture.
  TestDrawTask second;
  GIncrementalDrawTask::setGIncrementalDrawTask(&second);
  EXPECT_NE(GIncrementalDrawTask::getGIncrementalDrawTask(), &second);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GIncrementalDrawTask: GIncrementalDrawTask::setGIncrementalDrawTask() was "
            "called with NULL\n"
            "8 GraphUtil/GIncrementalDrawTask: GIncrementalDrawTask is already initialized.\n");
}

TEST_F(DrawTaskTest, TriesAgainWhenItsThreadCantBeStarted) {
  {
    // While this object lives no thread can be started. The request is dropped with a report, but
    // the failure isn't remembered, and the next one starts the thread.
    NoThreads const none;
    request(0, 100);
  }
  EXPECT_TRUE(host.takeReports().starts_with(
      "8 GraphUtil/GIncrementalDrawTask: GIncrementalDrawTask::launchTask() failed\nAssertion failed"));
  EXPECT_FALSE(task->getDrawData());
  request(0, 100);
  EXPECT_EQ(take(), "one 0-100 i3");
}

TEST_F(DrawTaskTest, EndsWithTheProgram) {
  auto const endInTheMiddle = [this] {
    // Wraps the present draw function, copied before the new one replaces it. The message would
    // show that the drawing went on to its end after exit, and the pattern "^$" forbids any
    // output.
    task->draw = [draw = task->draw](Canvas* canvas, CRect const& rect) {
      draw(canvas, rect);
      std::cerr << "The drawing has ended.";
    };
    request(0, 100);
    std::exit(0);
  };
  EXPECT_EXIT(endInTheMiddle(), testing::ExitedWithCode(0), "^$") << "what it draws may be gone";

  // Here the drawing itself ends the program, either on its own thread or through a function on
  // the main thread while it waits.
  auto const endInside = [this](bool onMainThread) {
    drawThing = [=] {
      if (onMainThread) GProgressiveDisplay::executeInMainThread([] { std::exit(0); });
      else std::exit(0);
    };
    request(0, 100);
  };
  for (bool const onMainThread : {true, false}) EXPECT_EXIT(endInside(onMainThread), testing::ExitedWithCode(0), "^$");

  request(0, 100);
  EXPECT_EXIT(std::exit(0), testing::ExitedWithCode(0), "");  // a child, without the thread; sanitizers may miss it
}

TEST_F(DrawTaskTest, DebugModesDecideAboutIncrements) {
  bool may = false;
  auto const isReady = [&](int elapsed) {
    task->markTime();
    host.advanceClock(elapsed);
    bool const ready = task->isReadyToDisplayIncrement(&may);
    EXPECT_EQ(may, ready);
    return ready;
  };
  // Exactly 100 milliseconds aren't enough; the limit has to be passed.
  EXPECT_FALSE(isReady(100));
  EXPECT_TRUE(isReady(101));
  DebugModes::GfxProgressiveDisplayAlwaysReadyToDisplayIncrement.set(true);
  EXPECT_TRUE(isReady(0));
  DebugModes::GfxProgressiveDisplayReactionTesting.set(true);
  EXPECT_TRUE(isReady(0));
  EXPECT_TRUE(isReady(150));
  // The mode for testing reactions reports an increment that came too late: 150 is told, 0 is not.
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GIncrementalDrawTask: Incremental drawing reaction too big (150 msec)\n");
  // Stronger than the mode that is always ready, which is still set.
  DebugModes::GfxProgressiveDisplayNoIncrementalDrawing.set(true);
  EXPECT_FALSE(isReady(500));

  // Overrides the setting without changing it: the crop region is hidden again once the mode is
  // off.
  DebugModes::GfxProgressiveDisplayDoNotUse.set(true);
  task->setHideCropRegion(true);
  EXPECT_FALSE(GProgressiveDisplay::getHideCropRegion() || GProgressiveDisplay::useIncrementalDisplay());
  request(0, 100);  // still draws
  EXPECT_EQ(take(), "one 0-100 done\n");
  DebugModes::GfxProgressiveDisplayDoNotUse.set(false);
  EXPECT_TRUE(GProgressiveDisplay::getHideCropRegion());
  task->setProgressiveDisplay(false);
  EXPECT_FALSE(GProgressiveDisplay::getHideCropRegion());
  // Brings the hidden crop region back even though progressive display is switched off.
  DebugModes::GfxProgressiveDisplayDontUseMainThreadForLegacyDrawing.set(true);
  EXPECT_TRUE(GProgressiveDisplay::getHideCropRegion());
}

TEST_F(DrawTaskTest, FollowsAJournalThatIsPlayed) {
  JournalData::setPlaying("2.147");
  // Drawing 7 may turn to the main thread at progress 2 and then 5, which are i1 and i4. The
  // targets decide here, not the clock.
  GProgressiveDisplay::journalExecuteProgressiveDisplay(7, 2);
  GProgressiveDisplay::journalExecuteProgressiveDisplay(7, 5);
  host.takeLog(gfx::LogEntry::Journal);
  request(0, 100);
  EXPECT_EQ(take(), "one 0-100 i1 i4");  // may turn to the main thread only at the last target
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Journal),
            "ProgressiveDisplay drawing 7\nProgressiveDisplay target 2\nProgressiveDisplay target 5\n");
  host.advanceClock(20);
  gfx::pumpMessages();  // the timer leaves it to the journal
  EXPECT_EQ(take(), "");
  // Played while the drawing waits, the new target gives it a turn at once, up to progress 8. Once
  // reached, the target is cleared to -1, -1.
  GProgressiveDisplay::journalExecuteProgressiveDisplay(7, 8);
  EXPECT_EQ(take(), " i7");
  EXPECT_EQ(task->getProgressTarget(), std::pair(-1, -1));
}

TEST_F(DrawTaskTest, RefusesForeignTimers) {
  // Timer 5 isn't the task's own, so the call is only reported.
  GIncrementalDrawTask::timerCallback(nullptr, 0x113, 5, 0);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GIncrementalDrawTask: GIncrementalDrawTask::timerCallback() was called with hwnd = 0 instead "
            "of 0, idTimer = 5  instead of 0\n");
}

}
