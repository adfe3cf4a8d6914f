/*
 * Checks how GraphicService loads a graphics extension and how DisplayUtil and the render managers
 * get along with or without one. A test registers a fake extension under a library name and holds
 * that registration in a local variable while it uses the service. The registered factory counts
 * how often it runs; Extension then hands out a test display and, if told to, a Materials object,
 * whose living instances are counted. Service, render managers and Extension::fails are shared by
 * the whole process, so the fixture's destructor puts them back after each test.
 */
#include "GNodes/Faces/SurfaceType.h"
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "GraphUtil/Display/DefaultRenderManager.h"
#include "GraphUtil/Display/GraphicService.h"
#include "gensrc/DebugModes.h"
#include "platform/services/RenderingAsset.h"
#include "platform/services/Trace.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestDisplay.h"

namespace {

// Serves as render manager and as its own asset manager. The destructor lowers numAlive, but the
// matching increment is in Extension::createRenderManager, so an instance made elsewhere would
// drive the count below zero.
struct Materials : GRenderManager, RenderingAssetManager {
  ~Materials() override { --numAlive; }
  RenderingAssetManager const* getRenderingAssetManager() const override { return this; }
  void getAssets(RenderingAssetType, Arr<RenderingAsset const*>*) const override {}
  Owner<RenderingAsset> getCurrentAsset(RenderingAsset const&) const override { return nullptr; }
  static inline int numAlive = 0;
};

struct Extension : IGraphicExtension {
  explicit Extension(bool hasRenderer) : hasRenderer(hasRenderer) {}
  Owner<GDisplayManager> createDisplayManager() override {
    // Static, since tests never hold the Extension itself: the service makes it through the
    // registered factory.
    if (fails) throw std::runtime_error("no device");
    return Owner<GDisplayManager>(new TestDisplay(true));
  }
  Owner<GRenderManager> createRenderManager() override {
    // Falls back on what the interface does by itself, which the tests expect to end in a null
    // asset manager and no material library.
    if (!hasRenderer) return IGraphicExtension::createRenderManager();
    ++Materials::numAlive;
    return Owner<GRenderManager>(new Materials);
  }
  bool hasRenderer;
  static inline bool fails = false;
};

class GraphicServiceTest : public HostTest {
protected:
  // The render managers go before the service through which they were made. The flag has to be
  // cleared too, or createDisplayManager would throw in later tests.
  ~GraphicServiceTest() override {
    RenderManager::setRenderManagers(nullptr);
    GraphicService::deleteGraphicService();
    delete GraphicService::getGraphicService();  // when no extension was loaded, the host doesn't know it
    Extension::fails = false;
  }
  gfx::ExtensionRegistration offer(bool hasRenderer = true) {
    // The comma counts the call before the extension is made, so numLoaded tells how often the
    // factory ran. The lambda holds this, so the registration must not outlive the fixture.
    return {"GrphZEG3", [this, hasRenderer] { return ++numLoaded, Owner<IExtension>(new Extension(hasRenderer)); }};
  }
  int numLoaded = 0;
};

TEST_F(GraphicServiceTest, LoadsAnExtensionOnceAndIsThenKnownToItsHost) {
  auto const extension = offer();
  GraphicService* const service = GraphicService::getGraphicService();
  EXPECT_EQ(GraphicService::getGraphicService(), service);
  // Asking for availability has to be answered without loading, hence the count of 0 after it. Two
  // display managers then share one load.
  EXPECT_TRUE(service->isGraphicExtensionAvailable(DisplayManager_ZBuffer));
  EXPECT_EQ(numLoaded, 0);
  EXPECT_TRUE(service->createDisplayManager(DisplayManager_ZBuffer));
  EXPECT_TRUE(service->createDisplayManager(DisplayManager_ZBuffer));
  EXPECT_EQ(numLoaded, 1);
  // Creating two display managers must still leave a single entry under the service's name, and
  // deleting the service must take it out of the provider.
  std::vector<AString> const& names = OptionalFunctionalityManager::getOptionalFunctionalityManager()->serviceNames();
  EXPECT_EQ(std::count(names.begin(), names.end(), AString("Graphic Service")), 1);
  GraphicService::deleteGraphicService();
  EXPECT_EQ(Quorvant::Platform::Core::ServiceProvider::defaultProvider().getService("Graphic Service"), nullptr);
}

TEST_F(GraphicServiceTest, SaysWhatIsMissing) {
  GraphicService* const service = GraphicService::getGraphicService();
  EXPECT_FALSE(service->createDisplayManager(DisplayManagerType(17)));
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GraphicService: The display manager type is not valid.\n"
            "8 GraphUtil/GraphicService: Invalid input argument\n");
  // Two questions about a library nobody registered, but a single report for both together.
  EXPECT_FALSE(service->isGraphicExtensionAvailable(DisplayManager_Calbrin));
  EXPECT_FALSE(service->createRenderManager(DisplayManager_Calbrin));
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/GraphicService: Loading GrphCalbrin2 library fails.\n");
  // The earlier failure isn't remembered: with a registration present the library is reached, and
  // the report changes from a failed load to a factory that returns nothing.
  gfx::ExtensionRegistration const broken("GrphCalbrin2", [] { return nullptr; });
  EXPECT_FALSE(service->createDisplayManager(DisplayManager_Calbrin));
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GraphicService: The GrphCalbrin2 library doesn't have export function "
            "'NewExtenion' or 'creating extension fails'.\n");
}

TEST_F(GraphicServiceTest, TellsWhatTheHardwareCanDo) {
  getOptionsForWrite().useGraphicsHardware = HardwareMode_Software;
  // Points to itself just to be non-null, so that the check for nullptr below proves that
  // canUseHardware cleared it.
  void* details = &details;
  {
    gfx::ExtensionRegistration const broken("GrphZEG3", [] { return nullptr; });
    EXPECT_FALSE(DisplayUtil::canInitGraphics());
    EXPECT_FALSE(DisplayUtil::canUseHardware(nullptr, &details));
    EXPECT_EQ(details, nullptr);
    // With an extension that can't be made, both answers are still true. Once the test display can
    // be asked, occlusion culling becomes false.
    EXPECT_TRUE(DisplayUtil::canUseMSAA() && DisplayUtil::canUseGpuOcclusionCulling());
    host.takeReports();
  }
  auto const extension = offer();
  EXPECT_TRUE(DisplayUtil::canInitGraphics());
  EXPECT_TRUE(DisplayUtil::canUseHardware(nullptr, nullptr));
  EXPECT_FALSE(DisplayUtil::canUseGpuOcclusionCulling());
  EXPECT_FALSE(DisplayUtil::getCMUIDevice(&details));
  Extension::fails = true;
  // Empties the journal, so that the comparison below sees only what the exception adds.
  host.takeLog(gfx::LogEntry::Journal);
  EXPECT_FALSE(DisplayUtil::canUseHardware(nullptr, nullptr));
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Journal), "DisplayUtil::canUseHardware: exception\n");
  // Neither the questions nor the exception may change the mode that was set at the start.
  EXPECT_EQ(getOptions().useGraphicsHardware, HardwareMode_Software);
}

// --- Render managers

TEST_F(GraphicServiceTest, OpensTheRenderManagerOnFirstUse) {
  auto const extension = offer();
  // Has to precede the first use of the asset manager, as the trace of that loading is searched
  // below.
  gfx::setTraceLevel(5);
  IRenderManagersInterface* const provider = RenderManager::getRenderManagers();
  EXPECT_EQ(RenderManager::getRenderManagers(), provider);
  EXPECT_EQ(numLoaded, 0);
  // This is the call that loads: getting the provider twice left the count at 0.
  EXPECT_NE(RenderManager::getRenderingAssetManager(), nullptr);
  EXPECT_TRUE(provider->isMaterialLibraryAvailable());
  EXPECT_EQ(Materials::numAlive, 1);
  std::string const trace = host.takeLog(gfx::LogEntry::Trace);
  EXPECT_NE(trace.find("Quorvant_Orlix_Graphics LoadMaterialLibrary start"), std::string::npos) << trace;
  // The provider is already owned, so setting it again is refused with an exception, and the
  // manager it holds survives. Setting nullptr is what destroys it.
  EXPECT_THROW(RenderManager::setRenderManagers(provider), DualOwnership);
  EXPECT_EQ(Materials::numAlive, 1);
  RenderManager::setRenderManagers(nullptr);
  EXPECT_EQ(Materials::numAlive, 0);
}

TEST_F(GraphicServiceTest, WorksWithoutARenderManager) {
  auto const extension = offer(false);
  EXPECT_EQ(RenderManager::getRenderingAssetManager(), nullptr);
  EXPECT_FALSE(RenderManager::getRenderManagers()->isMaterialLibraryAvailable());
}

TEST_F(GraphicServiceTest, MayOpenTheRenderManagerAheadInTheBackground) {
  auto const extension = offer();
  DebugModes::PerformanceStartupEnableParallelRenderInit.set(true);
  {
    DefaultRenderManager manager;
    // Even if the work is done in the background, the counts are read straight after this call, so
    // extension and manager must be there when it returns.
    manager.initialise();
    EXPECT_EQ(numLoaded, 1);
    EXPECT_EQ(Materials::numAlive, 1);
    manager.uninitialise();
    // One call too many: it leaves the count at 0 and causes the report expected below.
    manager.uninitialise();
    EXPECT_EQ(Materials::numAlive, 0);
    // Still initialised when the scope ends, so the destructor has to release the manager.
    // Otherwise the last count of this test would be 1, not 0.
    manager.initialise();  // here this time
    EXPECT_EQ(Materials::numAlive, 1);
  }
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/DefaultRenderManager: The render manager was shut down with being uninitialised\n");
  DefaultRenderManager manager(false);
  manager.initialise();
  manager.uninitialise();
  EXPECT_EQ(Materials::numAlive, 0);
}

TEST_F(GraphicServiceTest, NamesSurfaces) {
  AString name;
  getSurfTypeStr(Surf_Hermite, name);
  EXPECT_EQ(name, "Hermite surface");
  // A value without a name of its own overwrites the earlier text with a fallback and is reported.
  getSurfTypeStr(SurfaceType(10), name);
  EXPECT_EQ(name, "Unknown");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/SurfaceType: Unknown surface type for getSurfTypeStr.\n");
}

}
