/*
 * Makes the process's render manager through the graphic service at the first request and keeps it
 * until close.
 */
#include "GraphUtil/Display/GRenderManager.h"
#include "GraphUtil/Display/GraphicService.h"
#include "GraphUtil/Display/GraphicsLibrary.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/services/Trace.h"

Owner<GRenderManager> GRenderManager::m_pRenderManager;

GRenderManager* GRenderManager::getRenderManager() {
  if (m_pRenderManager) return m_pRenderManager.get();
  GraphicService* const service = GraphicService::getGraphicService();
  if (!service) {
    dbgWarn(8, "GraphUtil/GRenderManager", "Create Graphic Service Fail!");
    return nullptr;
  }
  // If the service returns nothing, nothing is kept, and the next request tries again.
  m_pRenderManager = service->createRenderManager(DisplayManager_ZBuffer);
  return m_pRenderManager.get();
}

void GRenderManager::open() {
  gfx::TraceActivity const activity(5, gfx::traceProvider, "LoadMaterialLibrary", "Task=OpenDocument");
  // Asking already makes the render manager, so the flag tells whether that really worked.
  m_isMaterialLibraryAvailable = getRenderManager() != nullptr;
}
// Destroys the render manager; a later request would make a new one.
void GRenderManager::close() { m_pRenderManager = nullptr; }
