/*
 * Answers what the graphics hardware can do by asking a display manager of the ZBuffer type. The
 * static helpers fetch the service and create the manager, and a null from either passes through
 * to the question, which then has a fixed answer: yes for MSAA and occlusion culling, no for the
 * others.
 */
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "GraphUtil/Display/GraphicService.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include "platform/foundation/TemporaryValueSetter.h"

// Each question is put to a display manager that is made for it.

static GraphicService* findService() {
  GraphicService* const service = GraphicService::getGraphicService();
  if (!service) dbgWarn(8, "GraphUtil/DisplayUtil", "Create Graphic Service Fail!");
  return service;
}
static Owner<GDisplayManager> makeDisplayManager(GraphicService* service) {
  return service ? service->createDisplayManager(DisplayManager_ZBuffer) : nullptr;
}

bool DisplayUtil::canInitGraphics() {
  GraphicService* const service = findService();
  // No manager is made here; it is enough that the extension can be had, and asking loads it.
  return service && service->findExtension(DisplayManager_ZBuffer);
}

bool DisplayUtil::canUseHardware(int* flags, void** details) {
  // Cleared first, so the caller finds null on the paths that fail early.
  if (details) *details = nullptr;
  int unusedFlags = 0;
  // Set before the manager is made and put back on return, after an exception as well.
  TemporaryValueSetter const hardware(getOptionsForWrite().useGraphicsHardware, HardwareMode_Hardware);
  try {
    Owner<GDisplayManager> const display = makeDisplayManager(findService());
    if (!display) return false;
    bool const isUsable = display->isHardwareUsable();
    // Details are fetched for unusable hardware too. If no manager could be made, flags is left
    // untouched.
    display->getHardwareSupportDetails(false, details, flags ? flags : &unusedFlags);
    return isUsable;
  } catch (...) {
    JournalData::fyiComment("DisplayUtil::canUseHardware: exception");
    return false;
  }
}

// These two can be had until a display manager denies them.
bool DisplayUtil::canUseMSAA() {
  // Doesn't go through findService, so a missing service gives true without that report.
  Owner<GDisplayManager> const display = makeDisplayManager(GraphicService::getGraphicService());
  return !display || display->canUseMSAA();
}
bool DisplayUtil::canUseGpuOcclusionCulling() {
  Owner<GDisplayManager> const display = makeDisplayManager(GraphicService::getGraphicService());
  return !display || display->canUseGpuOcclusionCulling();
}

bool DisplayUtil::getCMUIDevice(void** device) {
  if (device) *device = nullptr;
  Owner<GDisplayManager> const display = makeDisplayManager(findService());
  return display && display->getCMUIDevice(device);
}
bool DisplayUtil::getDeviceSafeDX(void** device) {
  Owner<GDisplayManager> const display = makeDisplayManager(findService());
  return display && display->getDeviceSafeDX(device);
}
