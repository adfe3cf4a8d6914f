#pragma once
#include "GraphUtil/Display/RenderManager.h"
#include <future>

// Opens the render manager of the graphics extension on first use, or ahead of it in the background.
class DefaultRenderManager : public IRenderManagersInterface {
public:
  // Opens in the background only under the debug mode PerformanceStartupEnableParallelRenderInit
  explicit DefaultRenderManager(bool mayOpenInBackground = true);
  ~DefaultRenderManager() override;  // reports it when it is still initialised

  GRenderManager* getRenderManager() override;  // this and the next two initialise it
  bool isMaterialLibraryAvailable() override;
  void setMaterialLibraryAvailable(bool available) override;
  void initialise() override;
  void uninitialise() override;
  bool initialised() override { return m_initialised; }

private:
  bool waitForBackground();  // true: it was opened there

  bool m_initialised = false;
  std::future<void> m_opening;  // in the background
  bool m_wasOpenedInBackground = false;
};
