/*
 * Holds the process's one provider of render managers, makes the default when none is registered,
 * and passes asset queries on to it.
 */
#include "GraphUtil/Display/RenderManager.h"
#include "GraphUtil/Display/DefaultRenderManager.h"

Owner<IRenderManagersInterface> RenderManager::m_oRenderManagersInterface;

IRenderManagersInterface* RenderManager::getRenderManagers() {
  if (!m_oRenderManagersInterface) m_oRenderManagersInterface = new DefaultRenderManager(true);
  return m_oRenderManagersInterface.get();
}

void RenderManager::setRenderManagers(IRenderManagersInterface* provider) {
  IRenderManagersInterface* const registered = m_oRenderManagersInterface.get();
  // The same provider is left initialised, because the assignment below then throws and it stays
  // registered.
  if (registered && registered != provider && registered->initialised()) registered->uninitialise();
  m_oRenderManagersInterface = provider;
}

RenderingAssetManager const* RenderManager::getRenderingAssetManager() {
  GRenderManager const* const manager = getRenderManagers()->getRenderManager();
  return manager ? manager->getRenderingAssetManager() : nullptr;
}
