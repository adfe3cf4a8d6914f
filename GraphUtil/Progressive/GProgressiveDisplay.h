#pragma once
#include <atomic>

// Asks the application's drawing task. Without one the answers are false, and that is reported once.
struct GProgressiveDisplay {
  static bool isProgressiveDisplayAllowed();
  static bool getDrawInterrupted();           // what is drawn now is wanted no more
  static bool isDrawingInBackgroundThread();  // a picture is in hand there, perhaps half of it
  static void invalidateDrawnCanvases();      // what was drawn so far must be drawn again

  static bool getHideCropRegion() { return s_hideCropRegion; }  // the borders of crop regions aren't drawn now
  static void setHideCropRegion(bool on) { s_hideCropRegion = on; }
private:
  static inline std::atomic<bool> s_hideCropRegion{false};
};
