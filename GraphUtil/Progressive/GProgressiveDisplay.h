#pragma once
#include "platform/foundation/HostTypes.h"
#include "platform/gdi/Rect.h"
#include <functional>

// The way to the application's drawing task (GIncrementalDrawTask.h says what each operation does). Without a task the
// answers are false, 0 or null; whoever needs one gets a report.
struct GProgressiveDisplay {
  // Drawing on the drawing thread is allowed, wanted, and may show increments
  static bool isProgressiveDisplayAllowed();
  static bool useBackgroundThreadForDrawing();
  static bool useIncrementalDisplay();

  static void requestDrawingInBackgroundThread(Canvas* canvas, CRect const& rect, bool flag);
  static void abortTask();
  static void executeInMainThread(std::function<void()> function);
  static void markTime();
  static void invalidateDrawnCanvases();  // what was drawn so far must be drawn again
  static Canvas* getActiveCanvas();
  static bool getProgressiveDisplay();
  static void setProgressiveDisplay(bool on);
  static int getIncrement();
  static void setIncrement(int milliseconds);
  static int getPartialDrawThreshold();
  static void setPartialDrawThreshold(int threshold);
  static int getRedrawRequest();
  static void setRedrawRequest(int value);

  // What is drawn there now. It can be stopped also when progressive display was switched off in the middle of it.
  // Where that isn't allowed, these do nothing and answer false
  static void abortAllDrawings();
  static void abortAllDrawings(Canvas const* canvas);
  static void abortAllDrawings(DBView const* view);
  static void abortCurrentDrawing();
  static void abortCurrentDrawing(Canvas const* canvas);
  static void abortCurrentDrawing(DBView const* view);
  static void finishCurrentDrawingWithoutInterruptions();
  static bool getDrawInterrupted();           // it is wanted no more. Any thread
  static bool isDrawingInBackgroundThread();  // a picture is in hand, perhaps half of it

  // These do nothing and answer false unless useBackgroundThreadForDrawing()
  static void journalExecuteProgressiveDisplay(int drawingNumber, int progress);
  static bool getHideCropRegion();  // any thread
  static void setHideCropRegion(bool on);
  static bool getIncrementalDrawing();
  static void setIncrementalDrawing(bool on);
};
