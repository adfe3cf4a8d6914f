/*
 * Opens and closes the process's render manager once per use, whether the opening ran in the
 * background or on the caller's thread. Each access initialises first, and that waits for a
 * background opening before it decides whether to open itself.
 */
#include "GraphUtil/Display/DefaultRenderManager.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Diagnostics.h"

DefaultRenderManager::DefaultRenderManager(bool mayOpenInBackground) {
  if (mayOpenInBackground && DebugModes::PerformanceStartupEnableParallelRenderInit.isOn() &&
      !DebugModes::StableAllocationSequence.isOn())
    m_opening = std::async(std::launch::async, GRenderManager::open);
}

DefaultRenderManager::~DefaultRenderManager() {
  if (m_initialised)
    dbgWarn(8, "GraphUtil/DefaultRenderManager", "The render manager was shut down with being uninitialised");
  // Closes what was opened in the background but never uninitialised. The wait keeps close from
  // running while open is still at work.
  if (waitForBackground()) GRenderManager::close();
}

bool DefaultRenderManager::waitForBackground() {
  // get() leaves the future invalid, so later calls skip this and answer the remembered flag.
  if (m_opening.valid()) {
    try {
      m_opening.get();
      m_wasOpenedInBackground = true;
    } catch (std::exception const& exception) { dbgPrintf("%s\n", exception.what()); } catch (...) {
      // A failure is only printed. The flag stays false, so initialise tries again on its own
      // thread, where an exception reaches the caller.
      dbgPrintf("The render manager could not be opened.\n");
    }
  }
  return m_wasOpenedInBackground;
}

void DefaultRenderManager::initialise() {
  if (m_initialised) return;
  if (!waitForBackground()) GRenderManager::open();
  m_initialised = true;
}

void DefaultRenderManager::uninitialise() {
  if (!m_initialised) return;
  GRenderManager::close();
  // Without this the destructor would close a second time, and the next initialise would take the
  // manager for open.
  m_wasOpenedInBackground = false;
  m_initialised = false;
}

GRenderManager* DefaultRenderManager::getRenderManager() {
  if (!initialised()) initialise();
  return GRenderManager::getRenderManager();
}
bool DefaultRenderManager::isMaterialLibraryAvailable() {
  if (!initialised()) initialise();
  return GRenderManager::isMaterialLibraryAvailable();
}
void DefaultRenderManager::setMaterialLibraryAvailable(bool available) {
  if (!initialised()) initialise();
  GRenderManager::setMaterialLibraryAvailable(available);
}
