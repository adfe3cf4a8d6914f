#include "GraphUtil/Progressive/GProgressiveDisplay.h"
#include "GraphUtil/Progressive/GIncrementalDrawTask.h"
#include "gensrc/DebugModes.h"

// null also while progressive display isn't allowed
static GIncrementalDrawTask* findTask() {
  return GProgressiveDisplay::isProgressiveDisplayAllowed() ? GIncrementalDrawTask::getGIncrementalDrawTask() : nullptr;
}

bool GProgressiveDisplay::isProgressiveDisplayAllowed() { return !DebugModes::GfxProgressiveDisplayDoNotUse.isOn(); }
bool GProgressiveDisplay::getDrawInterrupted() {
  GIncrementalDrawTask* const task = findTask();
  return task && task->getDrawInterrupted();
}
bool GProgressiveDisplay::isDrawingInBackgroundThread() {
  GIncrementalDrawTask* const task = findTask();
  return task && task->isDrawing();
}
void GProgressiveDisplay::invalidateDrawnCanvases() {
  if (GIncrementalDrawTask* const task = GIncrementalDrawTask::getGIncrementalDrawTask())
    task->invalidateDrawnCanvases();
}
