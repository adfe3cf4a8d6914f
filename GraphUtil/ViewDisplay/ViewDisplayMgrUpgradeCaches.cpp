/*
 * Holds two maps for the whole program and has them emptied before each document load, through
 * callbacks that are registered when the program starts.
 */
#include "GraphUtil/ViewDisplay/ViewDisplayMgrUpgradeCaches.h"
#include "GraphUtil/RenderSettings/GRenderSettings.h"
#include "platform/objects/ObjectStore.h"

ViewDisplayMgrUpgradeCaches::SunSwitches& ViewDisplayMgrUpgradeCaches::getUpgradeUseSunForShadingMap() {
  // Created at the first call, so it also exists for code that runs during static initialization.
  static SunSwitches map;
  return map;
}
void ViewDisplayMgrUpgradeCaches::clearUpgradeUseSunForShadingMap() { getUpgradeUseSunForShadingMap().clear(); }

ViewDisplayMgrUpgradeCaches::RenderSettings& ViewDisplayMgrUpgradeCaches::getUpgradeLumeriaRenderSettingsMap() {
  static RenderSettings map;
  return map;
}
void ViewDisplayMgrUpgradeCaches::clearUpgradeLumeriaRenderSettingsMap() {
  getUpgradeLumeriaRenderSettingsMap().clear();
}

// The variable exists only for its initializer: the comma expression makes both registrations and
// then yields true.
[[maybe_unused]] static bool const s_isRegistered =
    (RegisterPreDocLoadCallback(&ViewDisplayMgrUpgradeCaches::clearUpgradeUseSunForShadingMap),
     RegisterPreDocLoadCallback(&ViewDisplayMgrUpgradeCaches::clearUpgradeLumeriaRenderSettingsMap), true);
