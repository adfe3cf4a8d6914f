#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/foundation/Owner.h"
#include "platform/foundation/RefPtr.h"
#include "platform/gdi/Rect.h"
#include "platform/services/Options.h"
#include <atomic>
#include <cstdint>

class CWnd;
class GCacheCleaner;
class GContext;
class GCustomViewportInfo;
class GDriverSpecificData;
class GLayerAlgoFactory;
class GOverlay;
class GOverlayImage;
class GOverlayManager;
class ElementId;

enum DisplayManagerType : std::int32_t { DisplayManager_Calbrin = 16, DisplayManager_ZBuffer = 19 };
enum OverlayMemoryType : std::int32_t { OverlayMemory_Cpu = 671, OverlayMemory_Video = 672 };  // others have no budget

struct AdditionalHardwareSupportDetails {  // filled by whoever tests the hardware
  AString adapter, driver, remarks;
};

// Puts views on the screen. Comes from a graphics extension or from the application. What all display managers of the
// process share is static: the screen's size, the overlay images with their memory budgets, the results of hardware
// tests. Main thread and drawing thread use it in turns.
class GDisplayManager {
public:
  virtual ~GDisplayManager();
  GDisplayManager(GDisplayManager const&) = delete;

  // Once when the application begins with graphics, and once at the end. Takes the factory over.
  static void open(GLayerAlgoFactory* factory);
  static void close();

  // What a display manager supplies
  virtual bool canValidateOverlays() = 0;  // asked before overlays are brought up to date; false: not now
  virtual bool isHardwareUsable() = 0;
  // Made for one drawing. Null: the overlay isn't drawn
  virtual Owner<GContext> createOverlayContext(GOverlay* overlay, GraphicsAPIType api, CWnd* window) = 0;
  virtual Owner<GOverlayImage> createOverlayImage(GOverlay* overlay, GraphicsAPIType api, bool useBitmap,
                                                  bool useDirectScreen, int width, int height) = 0;
  // For the application to call. The manager registers itself here when it is made
  virtual Owner<GOverlayManager> createOverlayManager(CRect const& rect, CWnd* window);
  virtual RefPtr<GCustomViewportInfo> createCustomViewportInfo(ElementId view);
  virtual bool getUseHardware();  // the switch, and isHardwareUsable
  virtual bool getUseBitmap() { return !getUseHardware(); }
  virtual bool canUseMSAA() { return true; }
  virtual bool isHardwareDevice() { return false; }
  virtual bool canUseGpuOcclusionCulling() { return false; }
  virtual GRenderResults getDeviceLost(GCacheCleaner* cleaner) { return GRR_GoOn; }
  // These three: false, nothing written
  virtual bool getCMUIDevice(void** device) { return false; }
  virtual bool getDeviceSafeDX(void** device) { return false; }
  virtual bool getHardwareSupportDetails(bool option, void** details, int* flags) { return false; }

  // Switches
  DisplayManagerType getDisplayManagerType() const { return m_type; }
  HardwareMode getHardwareMode() { return getUseHardware() ? HardwareMode_Hardware : HardwareMode_Software; }
  void setUseHardware(bool on) { m_useHardware = on; }
  void setCanUseHardware(bool on) { m_canUseHardware = on; }
  bool getDeviceCanUseHardware() const { return m_deviceCanUseHardware; }
  void setDeviceCanUseHardware(bool on) { m_deviceCanUseHardware = on; }
  bool getThinLines() const { return m_thinLines; }
  void setThinLines(bool on) { m_thinLines = on; }
  bool needUpdateRenderingWorld() const { return m_forceUpdateRenderingWorld; }
  void setForceUpdateRenderingWorld(bool on) { m_forceUpdateRenderingWorld = on; }
  bool useZBufferPrehilitedGraphics(bool force) const;
  bool useZBufferTemporaryGraphics(bool force) const;

  // The user turns or moves the view. With the optimisation small things may be left out meanwhile; once something was,
  // the view is drawn again when it stands still.
  bool getManipMode() const { return m_manipMode; }
  void setManipMode(bool on) { m_manipMode = on; }
  bool getManipModeOptimization() const { return m_manipModeOptimization; }
  void setManipModeOptimization(bool on) { m_manipModeOptimization = on; }
  bool getManipModeDrawing() const { return m_manipModeDrawing; }
  void setManipModeDrawing(bool on) { m_manipModeDrawing = on; }

  // Screen shots: who wants one sets the switch; the display manager makes it and leaves its id, which is read once.
  bool getCreateSreenShot() const { return m_createScreenShot; }
  void setCreateSreenShot(bool on);
  std::uint32_t getScreenShotId();  // 0, with a report: there is none

  void registerOverlayManager(GOverlayManager* manager);  // borrowed; this and the next ignore null
  void unregisterOverlayManager(GOverlayManager* manager);

  // Images of overlays stay in memory until it gets short: then those that were used longest ago go first. Locked ones
  // and those of forced overlays stay. Null is ignored.
  static void registerOverlayImage(GOverlayImage* image);  // borrowed
  static void unregisterOverlayImage(GOverlayImage* image);
  static void allocOverlayImage(GOverlayImage* image);  // and locks it
  static void releaseOverlayImage(GOverlayImage* image);
  static void releaseOverlayImages();  // all but those in use
  static void changeMemorySize(OverlayMemoryType type, int bytes);
  static void getMemorySizeAndLimit(OverlayMemoryType type, int* size, int* limit);

  // The screen
  static int getDisplayWidth() { return m_displayWidth; }
  static int getDisplayHeight() { return m_displayHeight; }
  static int getDisplayBpp() { return m_displayBpp; }

  // Results of the last hardware test
  static void saveHardwareTestingResults(bool canUseHardware, int flags);
  static bool hardwareTestingIsWarranted();
  static AdditionalHardwareSupportDetails const& getAdditionalHardwareSupportDetails() {
    return s_additionalHardwareSupportDetails;
  }

  // Asks for software even where there is hardware, for as long as the answer lives. It is the caller's. Call it before
  // the first drawing: a device that is open already stays as it is.
  struct SetResetSoftwareRasterizer {
    ~SetResetSoftwareRasterizer() { s_useSoftwareRasterizer = false; }
  };
  static SetResetSoftwareRasterizer* enableSoftwareRasterizer();
  static bool getUseSoftwareRasterizer() { return s_useSoftwareRasterizer; }

  static void setDriverSpecificData(GDriverSpecificData* data);  // takes it over
  static GDriverSpecificData* getDriverSpecificData();
  static bool getStartup() { return m_bUseStartupLogic; }
  static void setStartup(bool on) { m_bUseStartupLogic = on; }

protected:
  GDisplayManager(DisplayManagerType type, bool useHardware);
  void setScreenShotId(std::uint32_t id) { m_screenShotId = id; }
  static void initializeScreenAttr();
  static void calculateMemoryAttr();
  static bool getDisplayAttr(int* width, int* height, int* bitsPerPixel);
  static void allocateMemory(OverlayMemoryType type, int bytes);  // makes room for them, as far as it can
  static bool getSavedCanUseHardware() { return s_canUseHardware; }
  static int getSavedHardwareSupportFlags() { return s_nHardwareSupportFlags; }

private:
  static std::int64_t* findMemorySize(OverlayMemoryType type);  // null: it has no budget

  bool m_useHardware;
  bool m_canUseHardware = false;
  bool m_deviceCanUseHardware = false;
  std::uint32_t m_screenShotId = 0;
  crs::Set<GOverlayManager*> m_overlayManagers;
  DisplayManagerType m_type;
  bool m_createScreenShot = false;
  bool m_thinLines = false;
  bool m_manipMode = false;
  bool m_manipModeOptimization = false;
  std::atomic<bool> m_manipModeDrawing{false};  // workers set it, too
  bool m_forceUpdateRenderingWorld = true;

  static inline int m_displayWidth = 0, m_displayHeight = 0, m_displayBpp = 0;
  static inline int m_memoryLimitCpu = 0, m_memoryLimitVideo = 0;  // bytes; this and the next
  static inline std::int64_t m_memorySizeCpu = 0, m_memorySizeVideo = 0;
  static crs::Set<GOverlayImage*> m_images;
  static Owner<GLayerAlgoFactory> m_pLayerAlgoFactory;
  static Owner<GDriverSpecificData> m_pDriverSpecificData;
  static inline bool m_bUseStartupLogic = false;
  static inline bool s_bHardwareTestedAtLeastOnce = false, s_canUseHardware = false;
  static inline int s_nHardwareSupportFlags = 0;
  static inline bool s_useSoftwareRasterizer = false;
  static AdditionalHardwareSupportDetails s_additionalHardwareSupportDetails;
};

bool getUseZBufferPrehilitedGraphics();  // the debug mode alone
