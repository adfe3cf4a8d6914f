#include "GraphUtil/Progressive/GIncrementalDrawTask.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/threads/MessageLoop.h"

namespace {

constexpr std::uint32_t increment = 100;  // milliseconds
Owner<GIncrementalDrawTask>& theTask() {
  static Owner<GIncrementalDrawTask> task;
  return task;
}

}

void GIncrementalDrawTask::setGIncrementalDrawTask(Owner<GIncrementalDrawTask> task) { theTask() = std::move(task); }

GIncrementalDrawTask* GIncrementalDrawTask::getGIncrementalDrawTask() {
  static std::atomic<bool> isReported{false};
  if (!theTask() && !isReported.exchange(true)) dbgCrash("GraphUtil/GIncrementalDrawTask");
  return theTask().get();
}

bool GIncrementalDrawTask::isReadyToDisplayIncrement(bool* mayInterrupt) {
  bool isReady = false;
  if (!DebugModes::GfxProgressiveDisplayNoIncrementalDrawing.isOn()) {
    isReady = DebugModes::GfxProgressiveDisplayAlwaysReadyToDisplayIncrement.isOn() ||
              GetTickCount() - m_lastMarkTime > increment;
    if (isReady) m_lastMarkTime = GetTickCount();
  }
  if (mayInterrupt) *mayInterrupt = isReady;
  return isReady;
}

bool GIncrementalDrawTask::getInterruptibleDrawing() const {
  return m_interruptibleDrawing && !DebugModes::GfxProgressiveDisplayDontInterruptDrawing.isOn();
}
