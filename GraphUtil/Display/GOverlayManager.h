#pragma once

class GContext;

// The overlays of one window.
class GOverlayManager {
public:
  virtual ~GOverlayManager() = default;
  virtual void incrementalDisplay(GContext* context) {}  // show what a running draw has so far
};
