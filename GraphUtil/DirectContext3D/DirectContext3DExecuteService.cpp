/*
 * Keeps the one registered service, and lets a setter object switch rendering for as long as it
 * lives. The setter reads and writes through the static operations of the service, so it acts on
 * whichever one is registered at that moment.
 */
#include "GraphUtil/DirectContext3D/DirectContext3DExecuteService.h"
#include "platform/diagnostics/Diagnostics.h"
#include <exception>
#include <utility>

static constexpr char const source[] = "GraphUtil/DirectContext3DExecuteService";

static Owner<DirectContext3DExecuteService>& theService() {
  // Made at the first call, so it is ready even for a caller that runs during static
  // initialisation.
  static Owner<DirectContext3DExecuteService> service;
  return service;
}

void DirectContext3DExecuteService::setDirectContext3DExecuteService(Owner<DirectContext3DExecuteService> service) {
  theService() = std::move(service);
}

DirectContext3DExecuteService* DirectContext3DExecuteService::findService() {
  DirectContext3DExecuteService* const service = theService().get();
  if (!service) dbgWarn(8, source, "DirectContext3DExecuteService isn't instantiated");
  return service;
}

void DirectContext3DEnableRenderingSetter::constructor_(bool enable, DirectContext3DServerType serverType) {
  // Both states are read before the switch below, which may change them.
  m_withHandle = DirectContext3DExecuteService::isRenderingEnabled(WithHandle);
  m_withoutHandle = DirectContext3DExecuteService::isRenderingEnabled(WithoutHandle);
  DirectContext3DExecuteService::enableRendering(enable, serverType);
}

// An exception that leaves a destructor would end the program.
DirectContext3DEnableRenderingSetter::~DirectContext3DEnableRenderingSetter() {
  auto const putBack = [this](bool enable, DirectContext3DServerType kind) {
    // A setter for WithHandle leaves WithoutHandle alone; one for All puts back both, each to its
    // own former value.
    if (m_serverType != kind && m_serverType != All) return;
    // Caught for each kind separately, so that a failure with the first doesn't keep the second
    // from being put back.
    try {
      DirectContext3DExecuteService::enableRendering(enable, kind);
    } catch (std::exception const& exception) {
      dbgWarn(8, source, "Rendering wasn't put back: %s", exception.what());
    } catch (...) { dbgWarn(8, source, "Rendering wasn't put back"); }
  };
  putBack(m_withHandle, WithHandle);
  putBack(m_withoutHandle, WithoutHandle);
}
