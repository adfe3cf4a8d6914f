/*
 * Lets overlays be drawn and managed without a window. The display gives each overlay an image in
 * memory and a GDI context that draws into it, while a flag and a counter let a test hold back
 * validation and see whether hardware was asked for. The manager below makes overlays under fresh
 * ids and collects the areas that it is told to present.
 */
#pragma once
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Display/GOverlayImage.h"
#include "GraphUtil/Display/GOverlayManager.h"

// The least that a display must have: it draws overlays into pictures in memory.
class TestDisplay : public GDisplayManager {
public:
  explicit TestDisplay(bool useHardware = false) : GDisplayManager(DisplayManager_Calbrin, useHardware) {}
  bool canValidateOverlays() override { return isReady; }
  bool isHardwareUsable() override { return ++numAskedForHardware, true; }
  Owner<GContext> createOverlayContext(GOverlay* overlay, GraphicsAPIType, CWnd*) override {
    // The context draws into the image that the overlay already has, so createOverlayImage must
    // have come first.
    return Owner<GContext>(new GContextStdGdi(overlay->getOverlayImage()->getImage()));
  }
  Owner<GOverlayImage> createOverlayImage(GOverlay* overlay, GraphicsAPIType, bool, bool, int width,
                                          int height) override {
    return Owner<GOverlayImage>(new GOverlayImageGdi(overlay, width, height));
  }
  using GDisplayManager::setScreenShotId;

  bool isReady = true;
  int numAskedForHardware = 0;
};

// Overlays of no window, when it is made without a display
struct TestOverlays : GOverlayManager {
  TestOverlays() = default;
  using GOverlayManager::GOverlayManager;
  void presentArea(CRect const& area, GOverlayDrawer*) override { presented.append(area); }
  GOverlay* add(GraphicsAPIType api = API_Gdi, bool useDirectScreen = false) {
    ElementId const id(genNewOverlayId());
    addOverlay(Owner<GOverlay>(new GOverlay(this, api, true, useDirectScreen, id, false)));
    // The manager has taken over the overlay, so the pointer returned is the manager's and must
    // not be deleted.
    return getOverlay(id);
  }
  Arr<CRect> presented;
};
