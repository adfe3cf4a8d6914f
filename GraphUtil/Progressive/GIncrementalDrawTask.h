#pragma once
#include "platform/diagnostics/CostAccumulator.h"
#include "platform/foundation/HostTypes.h"
#include "platform/gdi/Rect.h"
#include "platform/threads/AlternatingThread.h"
#include "platform/threads/Tasks.h"
#include "platform/threads/Threads.h"
#include <atomic>
#include <cstdint>
#include <deque>
#include <functional>
#include <utility>

// Draws on a thread of its own, and lets the user see the picture grow. Drawing thread and main thread take turns: one
// of them always stands still, so they share everything and lock nothing. While requests wait, a timer of the main
// thread gives the drawing thread a turn every 10 milliseconds. It gives it back after a time slice, where the stage
// offers to show what there is (GStage::setDrawIncremental), and after each request.
// The application derives its one task from this class. What has no other remark is for the main thread.
class GIncrementalDrawTask : public Task {
public:
  struct DrawData {  // a request
    Canvas* canvas;
    CRect rect;
    bool flag;  // for drawRequest
  };
  using ProgressTarget = std::pair<int, int>;  // number of the drawing, and how many increments it had been offered

  // Takes the task over; there can be one. It goes at the end of the program, or earlier by deleteGIncrementalDrawTask,
  // which ends a drawing that is under way.
  static void setGIncrementalDrawTask(GIncrementalDrawTask* task);
  static void deleteGIncrementalDrawTask();
  static GIncrementalDrawTask* getGIncrementalDrawTask();  // null: there is none, which is reported once
  static bool hasGIncrementalDrawTask();

  // What the application adds
  virtual void abortAllDrawings(DBView const* view) = 0;  // requests of the canvases that show the view
  virtual void abortCurrentDrawing(DBView const* view) = 0;
  virtual void prepareDrawingThread() {}       // on the drawing thread, before a request and at the start of each turn
  virtual void invalidateDrawnCanvases() = 0;  // what was drawn so far must be drawn again
  // On the drawing thread. What it throws ends this request, and those that wait
  virtual void drawRequest(Canvas* canvas, CRect const& rect, bool flag) = 0;
  virtual void handleDrawingException() {}   // getExceptionCanvas() tells where it happened
  virtual void readProgressTargets() {}      // calls pushProgressTarget for those of the journal that is played
  virtual void prepareIncrementDisplay() {}  // on the drawing thread, before the main thread shows an increment
  virtual int getRedrawRequest() { return m_redrawRequest; }  // the application's number
  virtual void setRedrawRequest(int value) { m_redrawRequest = value; }
  virtual void setDrawInterrupted(bool on) { m_drawInterrupted = on; }
  virtual bool getDrawInterrupted() { return m_drawInterrupted; }  // any thread. Whoever draws stops with GRR_Stopped
  virtual void initializeTask() {}                                 // before the thread starts
  virtual Mux::ChannelSwitchingTask const* getChannelSwitchingTask();
  virtual Canvas* findActiveCanvas() = 0;  // may be null

  // Requests. What waiting requests of the canvas cover already is left out.
  // Returns after the first time slice, or when the request is done; on the drawing thread at once
  void requestDrawingInBackgroundThread(Canvas* canvas, CRect const& rect, bool flag);
  bool pushDrawData(Canvas* canvas, CRect const& rect, bool flag);  // false: nothing was left
  void popDrawData();
  void clearDrawDataQueue();  // but for the one that is being drawn; this and the next
  void clearDrawDataQueue(Canvas const* canvas);
  DrawData const* getDrawData() const { return m_requests.empty() ? nullptr : &m_requests.front(); }

  // Each returns when the drawing has ended, and none has begun. They do nothing inside a function that the drawing
  // thread has called.
  void abortAllDrawings();
  void abortAllDrawings(Canvas const* canvas);
  void abortCurrentDrawing();
  void abortCurrentDrawing(Canvas const* canvas);
  void finishCurrentDrawingWithoutInterruptions();
  // Ends the thread for good. Call it before closing what is drawn with. Later requests are dropped with a warning.
  // On the drawing thread, and inside a function that it has called, it only asks for the end: that thread still draws
  // afterwards
  void abortTask();

  // Turns
  void launchTask();
  void switchToDrawingThreadAndBack();
  // What follows each turn of the drawing thread: tells what it has thrown, and sees that the timer runs while requests
  // wait. Call it after pushDrawData to leave the request to the timer. Does nothing before launchTask
  void waitForMainThreadWithExceptions();
  void switchToMainThreadAndBack();  // on the drawing thread
  // On the drawing thread, for a produceResults of your own: draws the first request, and leaves it in the queue
  void drawWithExceptions();
  static void timerCallback(void* window, std::uint32_t message, std::uintptr_t id, std::uint32_t time);
  // On the drawing thread: the main thread runs the function, then the drawing goes on. Other threads run it themselves
  static void executeInMainThread(std::function<void()> function);
  std::function<void()> const* getExecuteInMainThreadFunction() const { return m_mainThreadFunction; }  // null: none

  // Time slices, on the drawing thread
  bool isReadyToDisplayIncrement(bool* mayInterrupt);      // mayInterrupt: the main thread may have a turn; may be null
  void markTime();                                         // a slice begins
  int& getDrawingProgress() { return m_drawingProgress; }  // how often this drawing was offered an increment
  int& getDrawingNumber() { return m_drawingNumber; }

  // A journal can tell at which points the threads took turns. While it is played, they do so there again.
  void journalExecuteProgressiveDisplay(int drawingNumber, int progress);
  void pushProgressTarget(int drawingNumber, int progress);
  void popProgressTarget();
  void resyncProgressTargets();  // on the drawing thread: a drawing begins. drawWithExceptions calls it
  bool hasProgressTarget() const { return !m_progressTargets.empty(); }
  ProgressTarget getProgressTarget() const;  // the next one; (-1, -1) without any
  bool getUseJournalDirectives() const { return m_useJournalDirectives; }
  void setUseJournalDirectives(bool on) { m_useJournalDirectives = on; }

  // State
  bool isLaunched() const { return m_launched; }
  bool isDrawing() const { return m_drawing; }  // a picture is in hand, perhaps half of it
  bool isThreadAlive() const { return m_thread.isAlive(); }
  Canvas* getActiveCanvas() const;  // null except on the drawing thread while it draws
  Canvas* getExceptionCanvas() const { return m_exceptionCanvas; }
  bool getIncrementalDrawing() const;  // increments may be shown
  void setIncrementalDrawing(bool on) { m_incrementalDrawing = on; }
  bool getInterruptibleDrawing() const;  // the main thread may have a turn then
  void setInterruptibleDrawing(bool on) { m_interruptibleDrawing = on; }

  // Settings
  bool getProgressiveDisplay() const { return m_progressiveDisplay; }  // any thread
  void setProgressiveDisplay(bool on) { m_progressiveDisplay = on; }
  // Any thread. The borders of crop regions aren't drawn now
  bool getHideCropRegion() const { return m_hideCropRegion; }
  void setHideCropRegion(bool on) { m_hideCropRegion = on; }
  int getIncrement() const { return m_increment; }  // the length of a time slice in milliseconds
  void setIncrement(int milliseconds) { m_increment = milliseconds; }
  static int getDefaultIncrement() { return m_nDefaultIncrement; }
  int getPartialDrawThreshold() const { return m_partialDrawThreshold; }  // for the application
  void setPartialDrawThreshold(int threshold) { m_partialDrawThreshold = threshold; }

  void produceResults() override;  // what the thread does
  CostAccumulator& getCostAccumulator() const override;

private:
  static constexpr int m_nDefaultIncrement = 100;
  static constexpr int m_nDefaultPartialDrawThreshold = 25;

  std::deque<DrawData>::iterator firstWaiting();
  bool followsJournal() const;
  bool isDrawingFor(Canvas const* canvas) const;
  void endCurrentDrawing();
  template<class F> void handOver(F const& giveTurn);
  template<class F> void takeTurns(F const& giveTurn);
  void reportException();
  void forgetException();
  void updateTimer();

  std::deque<DrawData> m_requests;  // the first one is being drawn, or is the next
  std::deque<ProgressTarget> m_progressTargets;
  std::function<void()> const* m_mainThreadFunction = nullptr;  // the drawing thread waits for it
  Canvas* m_activeCanvas = nullptr;
  Canvas* m_exceptionCanvas = nullptr;
  bool m_hasException = false;  // the last drawing ended with one
  std::uintptr_t m_timer = 0;
  std::uint32_t m_lastMarkTime = 0;  // when the present time slice began
  int m_drawingNumber = 0;
  int m_drawingProgress = 0;
  int m_increment = m_nDefaultIncrement;
  int m_partialDrawThreshold = m_nDefaultPartialDrawThreshold;
  int m_redrawRequest = 0;
  bool m_initialized = false;
  bool m_launched = false;
  bool m_taskAbort = false;
  bool m_drawing = false;
  bool m_isEnding = false;  // the main thread waits for the end of the drawing
  bool m_useJournalDirectives = false;
  bool m_incrementalDrawing = true;
  bool m_interruptibleDrawing = true;
  std::atomic<bool> m_progressiveDisplay{true};
  std::atomic<bool> m_hideCropRegion{false};
  std::atomic<bool> m_drawInterrupted{false};
  gfx::AlternatingThread m_thread;
};
