#include "GraphUtil/Progressive/GIncrementalDrawTask.h"
#include "GraphUtil/Progressive/GProgressiveDisplay.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include "platform/foundation/Owner.h"
#include "platform/threads/MessageLoop.h"
#include <algorithm>
#include <cstdlib>
#include <exception>
#include <pthread.h>
#include <utility>

namespace {

constexpr char const source[] = "GraphUtil/GIncrementalDrawTask";
constexpr char const firstJournalWithTargets[] = "2.147";
constexpr std::uint32_t softwareException = 0xE0000001;

class TaskHolder {
public:
  Owner<GIncrementalDrawTask> task;
  std::atomic<bool> isMissed{false};  // somebody was told that there is none
  // The thread ends first: it works with what the application's class adds. What it has called on the main thread may
  // throw, and then the end has to be asked for again. Inside the drawing, or inside a function that it waits for, the
  // thread can't end first: it keeps the task then.
  void clear() {
    for (bool hasEnded = !task; !hasEnded;) {
      try {
        task->abortTask();
        hasEnded = true;
      } catch (std::exception const& exception) {
        dbgWarn(8, source, "Exception at the end of the drawing thread: %s", exception.what());
      } catch (...) { dbgWarn(8, source, "Exception at the end of the drawing thread"); }
    }
    if (task && task->isThreadAlive()) task.release();
    else task = nullptr;
  }
};

TaskHolder& holder() {
  static TaskHolder& holder = *new TaskHolder;
  // At the end of the program a drawing stands still for good: what it draws, and what it draws with, may be gone.
  [[maybe_unused]] static int const atExit = std::atexit([] {
    if (MainThreadInfo::isInMainThread() && holder.task && !holder.task->isDrawing()) holder.clear();
  });
  [[maybe_unused]] static int const atFork = pthread_atfork(nullptr, nullptr, [] {
    if (holder.task && holder.task->isLaunched()) holder.task.release();  // a child has no thread that it could end
  });
  return holder;
}

}

void GIncrementalDrawTask::setGIncrementalDrawTask(GIncrementalDrawTask* task) {
  if (!task) dbgWarn(8, source, "GIncrementalDrawTask::setGIncrementalDrawTask() was called with NULL");
  else if (holder().task) dbgWarn(8, source, "GIncrementalDrawTask is already initialized.");
  else holder().task = task;
}
void GIncrementalDrawTask::deleteGIncrementalDrawTask() { holder().clear(); }

GIncrementalDrawTask* GIncrementalDrawTask::getGIncrementalDrawTask() {
  if (!holder().task && !holder().isMissed.exchange(true)) dbgCrash(source, "There is no drawing task.");
  return holder().task.get();
}
bool GIncrementalDrawTask::hasGIncrementalDrawTask() { return bool(holder().task); }

Mux::ChannelSwitchingTask const* GIncrementalDrawTask::getChannelSwitchingTask() {
  static constexpr Mux::ChannelSwitchingTask onlyOne;
  return &onlyOne;
}
CostAccumulator& GIncrementalDrawTask::getCostAccumulator() const {
  static CostAccumulator cost("bGIncrementalDrawTask");
  return cost;
}

// Requests

void GIncrementalDrawTask::requestDrawingInBackgroundThread(Canvas* canvas, CRect const& rect, bool flag) {
  if (!pushDrawData(canvas, rect, flag) || m_isEnding) return;  // the timer begins it
  if (m_launched) switchToDrawingThreadAndBack();
  else launchTask();
}

bool GIncrementalDrawTask::pushDrawData(Canvas* canvas, CRect const& rect, bool flag) {
  CRect rest = rect;
  for (auto request = firstWaiting(); request != m_requests.end(); ++request) {
    if (request->canvas != canvas) continue;
    rest.SubtractRect(rest, request->rect);
    if (rest.IsRectEmpty()) return false;
  }
  m_requests.push_back({canvas, rest, flag});
  return true;
}

void GIncrementalDrawTask::popDrawData() {
  if (!m_requests.empty()) m_requests.pop_front();
}
void GIncrementalDrawTask::clearDrawDataQueue() { m_requests.erase(firstWaiting(), m_requests.end()); }
void GIncrementalDrawTask::clearDrawDataQueue(Canvas const* canvas) {
  if (!canvas) return;
  auto const isOfCanvas = [canvas](DrawData const& request) { return request.canvas == canvas; };
  m_requests.erase(std::remove_if(firstWaiting(), m_requests.end(), isOfCanvas), m_requests.end());
}
std::deque<GIncrementalDrawTask::DrawData>::iterator GIncrementalDrawTask::firstWaiting() {
  return m_requests.begin() + (m_drawing && !m_requests.empty());
}

// The end of drawings

// null: any canvas
bool GIncrementalDrawTask::isDrawingFor(Canvas const* canvas) const {
  if (!MainThreadInfo::isInMainThread() || m_mainThreadFunction || !m_drawing || m_requests.empty()) return false;
  Canvas const* const current = m_requests.front().canvas;
  return current && (!canvas || current == canvas);
}

// The handler of an exception may ask for the picture again. It isn't begun before the caller has done what it needs
// the end for.
void GIncrementalDrawTask::endCurrentDrawing() {
  struct End {
    bool& isEnding;
    ~End() { isEnding = false; }
  } const end{m_isEnding};
  m_isEnding = true;
  switchToDrawingThreadAndBack();
}

void GIncrementalDrawTask::abortCurrentDrawing() {
  if (!isDrawingFor(nullptr)) return;
  setDrawInterrupted(true);
  m_incrementalDrawing = false;
  endCurrentDrawing();
}
void GIncrementalDrawTask::abortCurrentDrawing(Canvas const* canvas) {
  if (!canvas) dbgWarn(8, source, "GIncrementalDrawTask::abortCurrentDrawing() was called with pCanvas == NULL");
  else if (isDrawingFor(canvas)) abortCurrentDrawing();
}

void GIncrementalDrawTask::abortAllDrawings() {
  if (!m_launched || !MainThreadInfo::isInMainThread() || m_mainThreadFunction) return;
  clearDrawDataQueue();
  abortCurrentDrawing();
  clearDrawDataQueue();  // it may have been asked for again
}
void GIncrementalDrawTask::abortAllDrawings(Canvas const* canvas) {
  if (!canvas) {
    dbgWarn(8, source, "GIncrementalDrawTask::abortAllDrawings() was called with pCanvas == NULL");
    return;
  }
  if (!m_launched || !MainThreadInfo::isInMainThread() || m_mainThreadFunction) return;
  clearDrawDataQueue(canvas);
  abortCurrentDrawing(canvas);
  clearDrawDataQueue(canvas);
}

void GIncrementalDrawTask::finishCurrentDrawingWithoutInterruptions() {
  if (!isDrawingFor(nullptr)) return;
  m_interruptibleDrawing = false;
  endCurrentDrawing();
}

void GIncrementalDrawTask::abortTask() {
  if (!m_launched) return;
  m_taskAbort = true;
  m_incrementalDrawing = false;
  if (m_drawing) setDrawInterrupted(true);
  if (MainThreadInfo::isInDrawingThread()) return;  // it ends by itself
  takeTurns([this] { m_thread.finish(); });
}

// Turns, on the main thread

void GIncrementalDrawTask::launchTask() {
  if (!std::exchange(m_initialized, true)) initializeTask();
  m_launched = true;
  bool isStarted = false;
  takeTurns([&] { isStarted = m_thread.start("Drawing Thread", [this] { produceResults(); }); });
  if (isStarted) return;
  m_launched = false;  // the next request tries again
  dbgWarn(8, source, "GIncrementalDrawTask::launchTask() failed");
  dbgCrash(source);
}

void GIncrementalDrawTask::switchToDrawingThreadAndBack() {
  // the drawing thread waits for that, and goes on afterwards; or it has the turn already
  if (m_mainThreadFunction || MainThreadInfo::isInDrawingThread()) return;
  bool hadTurn = false;
  takeTurns([&] { hadTurn = m_thread.resume(); });
  if (!hadTurn) dbgWarn(8, source, "The drawing thread has ended. Nothing is drawn there any more.");
}

// Gives the drawing thread a turn, which ends when it hands back or is no more. Then looks what has become of it, also
// when a function that it called here has thrown.
template<class F> void GIncrementalDrawTask::takeTurns(F const& giveTurn) {
  m_activeCanvas = findActiveCanvas();
  try {
    giveTurn();
    if (std::exchange(m_hasException, false)) reportException();  // its handler may take turns, too
  } catch (...) {
    updateTimer();  // not in a destructor: a timer needs memory
    throw;
  }
  updateTimer();
}

void GIncrementalDrawTask::waitForMainThreadWithExceptions() {
  if (m_launched) takeTurns([] {});  // whoever calls this has the turn, so there is nothing to wait for
}

void GIncrementalDrawTask::reportException() {
  constexpr char const format[] = "ExceptionCode=0x%08x";
  if (DebugModes::GfxProgressiveDisplayWarnAboutExceptionInDrawingThread.isOn())
    dbgWarn(8, source, format, softwareException);
  else JournalData::fyiComment(format, softwareException);
  clearDrawDataQueue();  // first: the application may ask for the picture again, drawn in a simpler way
  struct End {           // also when its handler throws
    GIncrementalDrawTask& task;
    ~End() { task.forgetException(); }
  } const end{*this};
  handleDrawingException();
}

void GIncrementalDrawTask::forgetException() {
  m_hasException = false;
  m_exceptionCanvas = nullptr;
}

// It runs while requests wait. None do when nobody is left to draw them.
void GIncrementalDrawTask::updateTimer() {
  if (!m_thread.isAlive()) {
    m_drawing = false;
    m_requests.clear();
  }
  if (m_requests.empty()) {
    if (m_timer) KillTimer(nullptr, m_timer);
    m_timer = 0;
  } else if (!m_timer) m_timer = SetTimer(nullptr, 0, 10, timerCallback);
}

void GIncrementalDrawTask::timerCallback(void* window, std::uint32_t, std::uintptr_t id, std::uint32_t) {
  GIncrementalDrawTask* const task = getGIncrementalDrawTask();
  if (!task) return;
  if (window || id != task->m_timer) {
    dbgWarn(8, source,
            "GIncrementalDrawTask::timerCallback() was called with hwnd = %ld instead of 0, idTimer = %ld  instead of "
            "%ld",
            long(reinterpret_cast<std::intptr_t>(window)), long(id), long(task->m_timer));
    return;
  }
  if (!MainThreadInfo::isInMainThread() || task->m_mainThreadFunction) return;
  // A newer journal tells itself when to take turns. When progressive display was switched off meanwhile, nobody else
  // does: what was asked for before is still drawn to its end.
  bool const journalTells = GProgressiveDisplay::useBackgroundThreadForDrawing() &&
                            !DebugModes::GfxProgressiveDisplayDontUseJournalProgressDirectives.isOn() &&
                            JournalData::isPlaying() && !JournalData::filePlayingIsOlderThan(firstJournalWithTargets);
  if (!journalTells) task->switchToDrawingThreadAndBack();
}

// The drawing thread

void GIncrementalDrawTask::produceResults() {
  Mux::ChannelSwitchingTask const* const channel = getChannelSwitchingTask();
  if (!channel) dbgWarn(8, source, "pChannelSwitchingTask is NULL in GIncrementalDrawTask::produceResults() ");
  Mux::ThreadSafeChannelAccess const access(channel);
  MainThreadInfo::setDrawThreadId();
  while (!m_taskAbort) {
    if (!m_requests.empty()) {
      m_drawing = true;
      prepareDrawingThread();
      markTime();
      drawWithExceptions();
      m_drawing = false;
      popDrawData();
    }
    switchToMainThreadAndBack();
  }
}

void GIncrementalDrawTask::drawWithExceptions() {
  if (m_requests.empty()) return;
  m_incrementalDrawing = m_interruptibleDrawing = true;
  forgetException();
  resyncProgressTargets();
  ManageProgressiveDisplay::drawingNumberUsed(m_drawingNumber);
  DrawData const request = m_requests.front();
  auto const fail = [&](char const* reason) {
    dbgPrintf("The drawing thread caught an exception: %s\n", reason);
    m_hasException = true;
    m_exceptionCanvas = request.canvas;
  };
  try {
    CostAccumulator::Scope const cost(getCostAccumulator());
    drawRequest(request.canvas, request.rect, request.flag);
  } catch (std::exception const& exception) { fail(exception.what()); } catch (...) {
    fail("of an unknown type");
  }
  setDrawInterrupted(false);
}

// Once interrupted, a drawing stays so, whatever the main thread does in its turn.
template<class F> void GIncrementalDrawTask::handOver(F const& giveTurn) {
  bool const wasInterrupted = getDrawInterrupted();
  giveTurn();
  setDrawInterrupted(wasInterrupted || getDrawInterrupted());
  prepareDrawingThread();
  markTime();
}

void GIncrementalDrawTask::switchToMainThreadAndBack() {
  handOver([this] { m_thread.yield(); });
}

void GIncrementalDrawTask::executeInMainThread(std::function<void()> function) {
  if (!MainThreadInfo::isInDrawingThread()) {
    if (!MainThreadInfo::isInMainThread())
      dbgWarn(8, source, "GIncrementalDrawTask::executeInMainThread() called from unexpected thread");
    return function();
  }
  GIncrementalDrawTask* const task = getGIncrementalDrawTask();
  if (!task) return;
  task->m_mainThreadFunction = &function;
  task->handOver([&] {
    task->m_thread.call([&] {
      struct End {  // also when it throws
        GIncrementalDrawTask* task;
        ~End() { task->m_mainThreadFunction = nullptr; }
      } const end{task};
      function();
    });
  });
}

Canvas* GIncrementalDrawTask::getActiveCanvas() const {
  return m_drawing && MainThreadInfo::isInDrawingThread() ? m_activeCanvas : nullptr;
}

// Time slices

bool GIncrementalDrawTask::getIncrementalDrawing() const {
  return m_incrementalDrawing && !DebugModes::GfxProgressiveDisplayNoIncrementalDrawing.isOn();
}
bool GIncrementalDrawTask::getInterruptibleDrawing() const {
  return m_interruptibleDrawing && !DebugModes::GfxProgressiveDisplayDontInterruptDrawing.isOn();
}

void GIncrementalDrawTask::markTime() { m_lastMarkTime = GetTickCount(); }

bool GIncrementalDrawTask::isReadyToDisplayIncrement(bool* mayInterrupt) {
  auto const answer = [=](bool isReady, bool interrupts) {
    if (mayInterrupt) *mayInterrupt = interrupts;
    return isReady;
  };
  if (!getIncrementalDrawing()) return answer(false, false);
  bool const isAlwaysReady = DebugModes::GfxProgressiveDisplayAlwaysReadyToDisplayIncrement.isOn();
  bool const testsReaction = DebugModes::GfxProgressiveDisplayReactionTesting.isOn();
  if (isAlwaysReady && !testsReaction) return answer(true, true);

  if (!DebugModes::GfxProgressiveDisplayDontUseJournalProgressDirectives.isOn() && JournalData::isPlaying()) {
    if (!followsJournal()) return answer(false, false);
    if (!hasProgressTarget()) readProgressTargets();
    auto const [number, progress] = getProgressTarget();
    if (!hasProgressTarget() || m_drawingNumber != number || m_drawingProgress < progress) return answer(false, false);
    if (DebugModes::GfxProgressiveDisplayVerboseJournalProgressDirectives.isOn())
      JournalData::fyiComment("GIncrementalDrawTask::isReadyToDrawNext(): %d, %d >= %d", number, m_drawingProgress,
                              progress);
    popProgressTarget();
    ManageProgressiveDisplay::progressTargetUsed(m_drawingProgress);
    return answer(true, !hasProgressTarget());
  }

  std::int64_t const elapsed = GetTickCount() - m_lastMarkTime;
  if (elapsed > m_increment) {
    if (testsReaction && elapsed > 100)
      dbgWarn(8, source, "Incremental drawing reaction too big (%ld msec)", long(elapsed));
    markTime();
    return answer(true, true);
  }
  return answer(isAlwaysReady, isAlwaysReady);
}

// Turns that a journal tells

bool GIncrementalDrawTask::followsJournal() const {
  return !DebugModes::GfxProgressiveDisplayDontUseJournalProgressDirectives.isOn() && JournalData::isPlaying() &&
         m_useJournalDirectives && !JournalData::filePlayingIsOlderThan(firstJournalWithTargets);
}

void GIncrementalDrawTask::pushProgressTarget(int drawingNumber, int progress) {
  m_progressTargets.emplace_back(drawingNumber, progress);
  m_useJournalDirectives = true;
}
void GIncrementalDrawTask::popProgressTarget() {
  if (hasProgressTarget()) m_progressTargets.pop_front();
}
GIncrementalDrawTask::ProgressTarget GIncrementalDrawTask::getProgressTarget() const {
  return hasProgressTarget() ? m_progressTargets.front() : ProgressTarget(-1, -1);
}

// A drawing begins. The last target tells which one of the journal's it is; targets of earlier ones were missed.
void GIncrementalDrawTask::resyncProgressTargets() {
  m_drawingProgress = 0;
  if (!followsJournal()) {
    ++m_drawingNumber;
    return;
  }
  readProgressTargets();
  if (!hasProgressTarget() || m_drawingNumber == m_progressTargets.back().first) return;
  m_drawingNumber = m_progressTargets.back().first;
  while (m_progressTargets.front().first != m_drawingNumber) m_progressTargets.pop_front();
}

void GIncrementalDrawTask::journalExecuteProgressiveDisplay(int drawingNumber, int progress) {
  if (!GProgressiveDisplay::useBackgroundThreadForDrawing()) return;
  pushProgressTarget(drawingNumber, progress);
  if (DebugModes::GfxProgressiveDisplayVerboseJournalProgressDirectives.isOn())
    JournalData::fyiComment(
        "GIncrementalDrawTask::journalExecuteProgressiveDisplay(): nDrawingNumber = %d, m_nValue2 = %d", drawingNumber,
        progress);
  if (MainThreadInfo::isInMainThread() && m_drawing) switchToDrawingThreadAndBack();
}
