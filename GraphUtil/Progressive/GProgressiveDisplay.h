#pragma once
#include <atomic>

// Switches of progressive display
struct GProgressiveDisplay {
  static bool getHideCropRegion() { return s_hideCropRegion; }  // the borders of crop regions aren't drawn now
  static void setHideCropRegion(bool on) { s_hideCropRegion = on; }
private:
  static inline std::atomic<bool> s_hideCropRegion{false};
};
