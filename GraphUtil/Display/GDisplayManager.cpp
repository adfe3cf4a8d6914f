/*
 * Keeps what display managers share: the screen's size, the budgets for overlay images and the
 * results of hardware tests. open() measures the screen and derives the budgets from it. An image
 * registers, is allocated and locked for use, and is unlocked afterwards but mostly keeps its
 * memory. When a new allocation would exceed the budget, idle images are released, the longest
 * unused first.
 */
#include "GraphUtil/Display/GDisplayManager.h"
#include "GraphUtil/Contexts/GCustomViewportInfo.h"
#include "GraphUtil/Display/GDriverSpecificData.h"
#include "GraphUtil/Display/GLayerAlgoFactory.h"
#include "GraphUtil/Display/GOverlay.h"
#include "GraphUtil/Display/GOverlayImage.h"
#include "GraphUtil/Display/GOverlayManager.h"
#include "GraphUtil/Progressive/GProgressiveManager.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Journal.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/threads/MessageLoop.h"
#include <algorithm>
#include <functional>
#include <limits>
#include <vector>

crs::Set<GOverlayImage*> GDisplayManager::m_images;
Owner<GLayerAlgoFactory> GDisplayManager::m_pLayerAlgoFactory;
Owner<GDriverSpecificData> GDisplayManager::m_pDriverSpecificData;
AdditionalHardwareSupportDetails GDisplayManager::s_additionalHardwareSupportDetails;

GDisplayManager::GDisplayManager(DisplayManagerType type, bool useHardware) : m_useHardware(useHardware), m_type(type) {
  Options& options = getOptionsForWrite();
  // In regression or playback the option itself is set to hardware, for the whole process, and the
  // debug mode isn't asked. Otherwise the debug mode can only switch hardware on for this manager,
  // never off.
  if (JournalData::isInRegressionOrPlayback()) options.useGraphicsHardware = HardwareMode_Hardware;
  else if (DebugModes::GfxUseZBufferTemporaryGraphics.isOn()) m_useHardware = true;

  JournalData::fyiComment("Orlix Graphics Information");
  JournalData::fyiComment("\tCurrent Mode : %s", options.useGraphicsHardware == HardwareMode_Hardware
                                                     ? "DirectX Hardware"
                                                     : "DirectX Software");
  JournalData::fyiComment("\tUse Hardware: %s", m_useHardware ? "ON" : "OFF");
  JournalData::fyiComment("\tUse Overlays : %s", "ON");
}

GDisplayManager::~GDisplayManager() = default;

Owner<GOverlayManager> GDisplayManager::createOverlayManager(CRect const&, CWnd*) { return nullptr; }
RefPtr<GCustomViewportInfo> GDisplayManager::createCustomViewportInfo(ElementId) { return nullptr; }

// The switch comes first: while it is off, the virtual isHardwareUsable isn't called.
bool GDisplayManager::getUseHardware() { return m_useHardware && isHardwareUsable(); }

bool getUseZBufferPrehilitedGraphics() { return DebugModes::GfxUseZBufferPrehilitedGraphics.isOn(); }

// force replaces only the hardware switch. Playback and the debug mode can still say no.
bool GDisplayManager::useZBufferPrehilitedGraphics(bool force) const {
  return (force || m_useHardware) && !JournalData::isInRegressionOrPlayback() && getUseZBufferPrehilitedGraphics();
}
bool GDisplayManager::useZBufferTemporaryGraphics(bool force) const {
  return (force || m_useHardware) && !JournalData::isInRegressionOrPlayback() &&
         DebugModes::GfxUseZBufferTemporaryGraphics.isOn();
}

// An id that wasn't fetched brings only a warning: the switch is set all the same, and the old id
// stays until it is read or replaced.
void GDisplayManager::setCreateSreenShot(bool on) {
  if (on && m_screenShotId != 0)
    dbgWarn(8, "GraphUtil/GDisplayManager", "The previous screen shot is not yet consumed!");
  m_createScreenShot = on;
}
std::uint32_t GDisplayManager::getScreenShotId() {
  if (m_screenShotId == 0) dbgWarn(5, "GraphUtil/GDisplayManager", "Screen shot id is invalid!");
  // Reading empties it: with id 7 the first call answers 7, the next one 0 with a warning.
  return std::exchange(m_screenShotId, 0);
}

void GDisplayManager::registerOverlayManager(GOverlayManager* manager) {
  if (manager) m_overlayManagers.insert(manager);
}
void GDisplayManager::unregisterOverlayManager(GOverlayManager* manager) { m_overlayManagers.erase(manager); }

// Start and end

void GDisplayManager::open(GLayerAlgoFactory* factory) {
  if (!factory) dbgCrash("GraphUtil/GDisplayManager");
  m_pLayerAlgoFactory = factory;
  initializeScreenAttr();
}

// The progressive manager shuts down first, while the factory and the driver data still exist. The
// images are borrowed, so clearing the set only forgets them.
void GDisplayManager::close() {
  getProgressiveManagerForWrite()->shutdown();
  m_pLayerAlgoFactory = nullptr;
  m_pDriverSpecificData = nullptr;
  m_images.clear();
}

void GDisplayManager::setDriverSpecificData(GDriverSpecificData* data) { m_pDriverSpecificData = data; }
GDriverSpecificData* GDisplayManager::getDriverSpecificData() { return m_pDriverSpecificData.get(); }

// The screen

bool GDisplayManager::getDisplayAttr(int* width, int* height, int* bitsPerPixel) {
  gfx::Screen const& screen = gfx::screen();
  // Without a screen the outputs still get usable values, 1024 x 768 with 24 bits, so the budgets
  // can be worked out. The result tells whether they were measured.
  if (!screen.present) dbgWarn(8, "GraphUtil/GDisplayManager", "Invalid screen attributes.");
  *width = screen.present ? screen.width : 1024;
  *height = screen.present ? screen.height : 768;
  *bitsPerPixel = screen.present ? screen.bitsPerPixel : 24;
  return screen.present;
}

void GDisplayManager::initializeScreenAttr() {
  getDisplayAttr(&m_displayWidth, &m_displayHeight, &m_displayBpp);
  // The budgets depend on width and height, so they must be worked out again after each
  // measurement.
  calculateMemoryAttr();
}

// Memory for overlay images: eight pictures of the screen's size, in video memory seven, but 32 MB at least

void GDisplayManager::calculateMemoryAttr() {
  auto const findLimit = [](std::int64_t bytesPerPixel) {
    // The product starts with a 64-bit factor, so it can't overflow an int before it is clamped.
    std::int64_t const bytes = bytesPerPixel * m_displayWidth * m_displayHeight;
    return int(std::clamp<std::int64_t>(bytes, 0x2000000, std::numeric_limits<int>::max()));
  };
  // 32 bytes per pixel are eight pictures of 4 bytes each, 28 are seven. A screen of 1920 x 1080
  // gives 66,355,200 and 58,060,800 bytes; one of 1024 x 768 would give 25,165,824 and 22,020,096,
  // so both are raised to 33,554,432.
  m_memoryLimitCpu = findLimit(32);
  m_memoryLimitVideo = findLimit(28);
}

std::int64_t* GDisplayManager::findMemorySize(OverlayMemoryType type) {
  return type == OverlayMemory_Cpu ? &m_memorySizeCpu : type == OverlayMemory_Video ? &m_memorySizeVideo : nullptr;
}

// bytes is negative when memory is given back. Types without a budget aren't counted.
void GDisplayManager::changeMemorySize(OverlayMemoryType type, int bytes) {
  if (std::int64_t* const size = findMemorySize(type)) *size += bytes;
}

// The counter has 64 bits but the answer is an int, so a larger sum is reported as the greatest
// int. A type without a budget gets 0 for both.
void GDisplayManager::getMemorySizeAndLimit(OverlayMemoryType type, int* size, int* limit) {
  std::int64_t const* const used = findMemorySize(type);
  *size = used ? int(std::min<std::int64_t>(*used, std::numeric_limits<int>::max())) : 0;
  *limit = !used ? 0 : type == OverlayMemory_Cpu ? m_memoryLimitCpu : m_memoryLimitVideo;
}

void GDisplayManager::allocateMemory(OverlayMemoryType type, int bytes) {
  // Reads the counter anew at each call, because the loop below relies on release() having lowered
  // it.
  auto const fits = [=] {
    int size, limit;
    getMemorySizeAndLimit(type, &size, &limit);
    // Added in 64 bits, since a size near the greatest int plus bytes would overflow.
    return std::int64_t(size) + bytes <= limit;
  };
  if (fits()) return;
  // Collected apart from m_images, so that they can be sorted by age and releasing them doesn't
  // disturb the walk through the set.
  std::vector<GOverlayImage*> candidates;
  for (GOverlayImage* image : m_images)
    if (image->getMemoryType() == type && !image->isForced() && !image->isLocked()) candidates.push_back(image);
  // The clock is read once, so all ages refer to the same moment. Ages also keep their order when
  // the tick counter wraps round to 0, which raw times would not.
  auto const findAge = [now = GetTickCount()](GOverlayImage const* image) { return now - image->getLastUseTime(); };
  std::ranges::sort(candidates, std::greater(), findAge);
  for (GOverlayImage* image : candidates) {
    image->release();
    // Stops at the first image that makes enough room. If all candidates are gone and it still
    // doesn't fit, the function returns without an error, and the caller allocates nevertheless.
    if (fits()) return;
  }
}

// Overlay images

void GDisplayManager::registerOverlayImage(GOverlayImage* image) {
  if (image) m_images.insert(image);
}
void GDisplayManager::unregisterOverlayImage(GOverlayImage* image) {
  if (!image) return;
  // Released even if it is locked, while the pointer is still registered. Afterwards the owner may
  // destroy the image.
  image->release();
  m_images.erase(image);
}

void GDisplayManager::allocOverlayImage(GOverlayImage* image) {
  if (!image) return;
  if (!image->isAllocated()) {
    // Room is made before allocate(), so the new image can't be among those given up for it.
    // Forced images skip this and may go beyond the budget.
    if (!image->isForced()) allocateMemory(image->getMemoryType(), image->getMemorySize());
    image->allocate();
  }
  // An image that was allocated already is locked and gets a new time, too. The lock keeps
  // allocateMemory from releasing it during use, so each call needs its releaseOverlayImage.
  image->lockMemory();
  image->updateLastUseTime();
}
void GDisplayManager::releaseOverlayImage(GOverlayImage* image) {
  if (!image) return;
  image->unlockMemory();
  // Other images keep their memory for the next drawing. A forced one must go now, because
  // allocateMemory never picks it.
  if (image->isForced()) image->release();
}
void GDisplayManager::releaseOverlayImages() {
  // Unlike allocateMemory, this also releases forced images, as long as they aren't locked.
  for (GOverlayImage* image : m_images)
    if (!image->isLocked()) image->release();
}

// Hardware tests

void GDisplayManager::saveHardwareTestingResults(bool canUseHardware, int flags) {
  s_bHardwareTestedAtLeastOnce = true;
  s_canUseHardware = canUseHardware;
  s_nHardwareSupportFlags = flags;
}
bool GDisplayManager::hardwareTestingIsWarranted() {
  if (!s_bHardwareTestedAtLeastOnce) return true;
  // After a first test, another needs three things: the last one failed, bit 0x20 is clear and the
  // persistent option is on. With the option on, a failure with flags 0x01 is tested again, one
  // with 0x21 is not.
  return !s_canUseHardware && !(s_nHardwareSupportFlags & 0x20) && getOptions().useGraphicsHardwarePersistent;
}
GDisplayManager::SetResetSoftwareRasterizer* GDisplayManager::enableSoftwareRasterizer() {
  auto* const marker = new SetResetSoftwareRasterizer;
  // One flag serves the whole process and markers aren't counted, so hold only one at a time:
  // deleting it clears the flag.
  s_useSoftwareRasterizer = true;
  return marker;
}
