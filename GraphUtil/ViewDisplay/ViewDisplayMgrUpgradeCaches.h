#pragma once
#include "platform/foundation/MapAndSet.h"
#include "platform/foundation/Owner.h"

class GRenderSettings;
class ViewDisplayMgr;

// What older models have and a ViewDisplayMgr has no place for any more. The application moves it to where it belongs
// now, once the document is read: by the address of each manager, so these mustn't move before. Reading the next
// document empties both. Main thread.
class ViewDisplayMgrUpgradeCaches {
public:
  using SunSwitches = crs::Map<ViewDisplayMgr const*, bool>;
  static SunSwitches& getUpgradeUseSunForShadingMap();
  static void clearUpgradeUseSunForShadingMap();

  using RenderSettings = crs::Map<ViewDisplayMgr const*, Owner<GRenderSettings>>;  // of a former renderer
  static RenderSettings& getUpgradeLumeriaRenderSettingsMap();
  static void clearUpgradeLumeriaRenderSettingsMap();
};
