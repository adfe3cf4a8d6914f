/*
 * Passes static calls on to the one drawing task, and decides for each operation which conditions
 * must hold first. Four lookups carry these conditions: anyTask reports a missing task,
 * presentTask stays silent, allowedTask also yields null where the debug mode forbids progressive
 * display, and taskInUse further requires useBackgroundThreadForDrawing. Setters and commands drop
 * the call on null, while most getters go through ask, which turns null into R().
 */
#include "GraphUtil/Progressive/GProgressiveDisplay.h"
#include "GraphUtil/Progressive/GIncrementalDrawTask.h"
#include "gensrc/DebugModes.h"
#include <utility>

namespace {

using DrawTask = GIncrementalDrawTask;

// null, with a report: there is none
DrawTask* anyTask() { return DrawTask::getGIncrementalDrawTask(); }
// null: there is none. Pictures can be drawn without, and those who draw them ask what it does
DrawTask* presentTask() { return DrawTask::hasGIncrementalDrawTask() ? anyTask() : nullptr; }
// null also where it isn't allowed
DrawTask* allowedTask() { return GProgressiveDisplay::isProgressiveDisplayAllowed() ? presentTask() : nullptr; }
// null also while it isn't wanted
DrawTask* taskInUse() { return GProgressiveDisplay::useBackgroundThreadForDrawing() ? presentTask() : nullptr; }

// What the task answers; false, 0 or null without one
template<class R, class C> R ask(DrawTask* task, R (C::*question)()) { return task ? (task->*question)() : R(); }
// The constness of the member function picks the overload, so both kinds of getter fit. A virtual
// one, such as getRedrawRequest, still reaches the application's override through the pointer.
template<class R, class C> R ask(DrawTask* task, R (C::*question)() const) { return task ? (task->*question)() : R(); }

}

bool GProgressiveDisplay::isProgressiveDisplayAllowed() { return !DebugModes::GfxProgressiveDisplayDoNotUse.isOn(); }
bool GProgressiveDisplay::useBackgroundThreadForDrawing() {
  // The second debug mode makes this true even when no task exists. taskInUse therefore still
  // looks the task up with presentTask: with that mode on and no task, getHideCropRegion gets null
  // and answers false.
  return isProgressiveDisplayAllowed() &&
         (DebugModes::GfxProgressiveDisplayDontUseMainThreadForLegacyDrawing.isOn() || getProgressiveDisplay());
}
bool GProgressiveDisplay::useIncrementalDisplay() {
  // True implies that a task exists, because getProgressiveDisplay answers false without one.
  // markTime relies on this.
  return isProgressiveDisplayAllowed() && getProgressiveDisplay() &&
         !DebugModes::GfxProgressiveDisplayNoIncrementalDrawing.isOn();
}

void GProgressiveDisplay::requestDrawingInBackgroundThread(Canvas* canvas, CRect const& rect, bool flag) {
  if (DrawTask* const task = anyTask()) task->requestDrawingInBackgroundThread(canvas, rect, flag);
}
void GProgressiveDisplay::abortTask() {
  if (DrawTask* const task = allowedTask()) task->abortTask();
}
void GProgressiveDisplay::executeInMainThread(std::function<void()> function) {
  // Needs no lookup here, since the task's function is static.
  DrawTask::executeInMainThread(std::move(function));
}
void GProgressiveDisplay::markTime() {
  // No null check is needed: the condition holds only with a task present.
  if (useIncrementalDisplay()) anyTask()->markTime();
}
void GProgressiveDisplay::invalidateDrawnCanvases() {
  if (DrawTask* const task = anyTask()) task->invalidateDrawnCanvases();
}
Canvas* GProgressiveDisplay::getActiveCanvas() { return ask(anyTask(), &DrawTask::getActiveCanvas); }
// Must not use taskInUse, which asks this function through useBackgroundThreadForDrawing and would
// recurse without end. With presentTask, merely asking for the mode reports nothing.
bool GProgressiveDisplay::getProgressiveDisplay() { return ask(presentTask(), &DrawTask::getProgressiveDisplay); }
void GProgressiveDisplay::setProgressiveDisplay(bool on) {
  if (DrawTask* const task = anyTask()) task->setProgressiveDisplay(on);
}
int GProgressiveDisplay::getIncrement() { return ask(anyTask(), &DrawTask::getIncrement); }
void GProgressiveDisplay::setIncrement(int milliseconds) {
  if (DrawTask* const task = anyTask()) task->setIncrement(milliseconds);
}
int GProgressiveDisplay::getPartialDrawThreshold() { return ask(anyTask(), &DrawTask::getPartialDrawThreshold); }
void GProgressiveDisplay::setPartialDrawThreshold(int threshold) {
  if (DrawTask* const task = anyTask()) task->setPartialDrawThreshold(threshold);
}
int GProgressiveDisplay::getRedrawRequest() { return ask(anyTask(), &DrawTask::getRedrawRequest); }
void GProgressiveDisplay::setRedrawRequest(int value) {
  if (DrawTask* const task = anyTask()) task->setRedrawRequest(value);
}

void GProgressiveDisplay::abortAllDrawings() {
  if (DrawTask* const task = allowedTask()) task->abortAllDrawings();
}
void GProgressiveDisplay::abortAllDrawings(Canvas const* canvas) {
  if (DrawTask* const task = allowedTask()) task->abortAllDrawings(canvas);
}
void GProgressiveDisplay::abortAllDrawings(DBView const* view) {
  // The canvas overload is the task's own work; this one is pure virtual there, so the
  // application's class finds the canvases of the view.
  if (DrawTask* const task = allowedTask()) task->abortAllDrawings(view);
}
void GProgressiveDisplay::abortCurrentDrawing() {
  if (DrawTask* const task = allowedTask()) task->abortCurrentDrawing();
}
void GProgressiveDisplay::abortCurrentDrawing(Canvas const* canvas) {
  if (DrawTask* const task = allowedTask()) task->abortCurrentDrawing(canvas);
}
void GProgressiveDisplay::abortCurrentDrawing(DBView const* view) {
  if (DrawTask* const task = allowedTask()) task->abortCurrentDrawing(view);
}
void GProgressiveDisplay::finishCurrentDrawingWithoutInterruptions() {
  if (DrawTask* const task = allowedTask()) task->finishCurrentDrawingWithoutInterruptions();
}
void GProgressiveDisplay::journalExecuteProgressiveDisplay(int drawingNumber, int progress) {
  if (DrawTask* const task = taskInUse()) task->journalExecuteProgressiveDisplay(drawingNumber, progress);
}
// Without a task this is false, so code that draws without one is never told to stop.
bool GProgressiveDisplay::getDrawInterrupted() { return ask(allowedTask(), &DrawTask::getDrawInterrupted); }
bool GProgressiveDisplay::isDrawingInBackgroundThread() { return ask(allowedTask(), &DrawTask::isDrawing); }
bool GProgressiveDisplay::getHideCropRegion() { return ask(taskInUse(), &DrawTask::getHideCropRegion); }
// The task keeps its flag while background drawing is out of use: set to true, it reads false
// during that time and true again afterwards. A call made meanwhile changes nothing.
void GProgressiveDisplay::setHideCropRegion(bool on) {
  if (DrawTask* const task = taskInUse()) task->setHideCropRegion(on);
}
bool GProgressiveDisplay::getIncrementalDrawing() { return ask(taskInUse(), &DrawTask::getIncrementalDrawing); }
void GProgressiveDisplay::setIncrementalDrawing(bool on) {
  if (DrawTask* const task = taskInUse()) task->setIncrementalDrawing(on);
}
