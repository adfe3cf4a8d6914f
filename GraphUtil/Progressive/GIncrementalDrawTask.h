#pragma once
#include "platform/foundation/Owner.h"
#include "platform/threads/AlternatingThread.h"
#include <atomic>
#include <cstdint>

// Draws in the background while the user goes on working, and shows the picture grow. The application has one.
class GIncrementalDrawTask {
public:
  virtual ~GIncrementalDrawTask() = default;
  static void setGIncrementalDrawTask(Owner<GIncrementalDrawTask> task);
  static GIncrementalDrawTask* getGIncrementalDrawTask();  // null when there is none; that is reported once

  // Asked by whoever draws
  virtual bool getDrawInterrupted() { return m_interrupted; }  // then stop with GRR_Stopped
  virtual void setDrawInterrupted(bool on) { m_interrupted = on; }
  bool isDrawing() const { return m_drawing; }  // the drawing thread has a picture in hand, perhaps half of it
  virtual void invalidateDrawnCanvases() {}     // what was drawn so far must be drawn again
  int& getDrawingProgress() { return m_drawingProgress; }  // how often an increment was offered during this draw
  // it is time to show one; mayInterrupt: the main thread may have a turn then
  bool isReadyToDisplayIncrement(bool* mayInterrupt);
  virtual void prepareIncrementDisplay() {}  // right before that
  bool getInterruptibleDrawing() const;
  void setInterruptibleDrawing(bool on) { m_interruptibleDrawing = on; }
  void switchToMainThreadAndBack() { m_thread.yield(); }  // on the drawing thread

protected:
  gfx::AlternatingThread m_thread;
  std::atomic<bool> m_drawing{false};
private:
  std::atomic<bool> m_interrupted{false};
  int m_drawingProgress = 0;
  bool m_interruptibleDrawing = true;
  std::uint32_t m_lastMarkTime = 0;  // when the present time slice began
};
