#pragma once
#include <atomic>

// Puts views on the screen.
class GDisplayManager {
public:
  virtual ~GDisplayManager() = default;
  // the user turns or moves the view: small things may be left out meanwhile
  bool getManipModeOptimization() const { return m_manipModeOptimization; }
  void setManipModeOptimization(bool on) { m_manipModeOptimization = on; }
  // something was: draw again when the view stands still
  bool getManipModeDrawing() const { return m_manipModeDrawing; }
  void setManipModeDrawing(bool on) { m_manipModeDrawing = on; }
private:
  bool m_manipModeOptimization = false;
  std::atomic<bool> m_manipModeDrawing{false};  // workers set it, too
};
