/*
 * Turns a display manager type into a library name, loads that library at first need and has it
 * create display and render managers. The create methods go through findExtension, which looks
 * among the loaded extensions under m_lock before it calls loadExtension. The service itself is
 * looked up by name in the default provider. Failures to find or load an extension come back as
 * null.
 */
#include "GraphUtil/Display/GraphicService.h"
#include "platform/diagnostics/Diagnostics.h"
#include <algorithm>

using namespace Quorvant::Platform::Core;

GraphicService::GraphicService() : ServiceBase(serviceName()) {}

GraphicService* GraphicService::getGraphicService() {
  static std::mutex lock;  // so that two threads don't make two
  std::lock_guard const guard(lock);
  IService* const service = ServiceProvider::defaultProvider().getService(serviceName());
  // A service of another type under this name gives null instead of a second service.
  return service ? dynamic_cast<GraphicService*>(service) : new GraphicService;
}
void GraphicService::deleteGraphicService() { OptionalFunctionalityManager::deleteService(serviceName()); }

// Empty, with a report: there is none for the type
static AString findLibraryName(DisplayManagerType type) {
  if (type == DisplayManager_Calbrin) return "GrphCalbrin2";
  if (type == DisplayManager_ZBuffer) return "GrphZEG3";
  dbgWarn(8, "GraphUtil/GraphicService", "The display manager type is not valid.");
  dbgWarn(8, "GraphUtil/GraphicService", "Invalid input argument");
  return {};
}

Owner<GDisplayManager> GraphicService::createDisplayManager(DisplayManagerType type) {
  IGraphicExtension* const extension = findExtension(type);
  return extension ? extension->createDisplayManager() : nullptr;
}
Owner<GRenderManager> GraphicService::createRenderManager(DisplayManagerType type) {
  IGraphicExtension* const extension = findExtension(type);
  return extension ? extension->createRenderManager() : nullptr;
}
bool GraphicService::isGraphicExtensionAvailable(DisplayManagerType type) const {
  // An invalid type is reported here as well, though the answer is just false.
  AString const name = findLibraryName(type);
  return !name.empty() && ExtensionManager::extensionExists(name);
}

IGraphicExtension* GraphicService::findExtension(DisplayManagerType type) {
  AString const name = findLibraryName(type);
  if (name.empty()) return nullptr;
  // Held through loading, so two threads that ask together don't load the library twice. It is
  // free again before the extension creates a manager.
  std::lock_guard const guard(m_lock);
  // An extension of another kind fails the cast too; loadExtension then meets AlreadyLoaded and
  // reports it.
  if (auto* const loaded = dynamic_cast<IGraphicExtension*>(m_manager.getExtension(name))) return loaded;
  return loadExtension(name);
}

// The caller must hold m_lock, as m_manager is used here without locking.
IGraphicExtension* GraphicService::loadExtension(AString const& name) {
  std::string const text = name.toUtf8();
  switch (m_manager.loadExtension(name)) {
  case ExtensionManager::Loaded: break;
  case ExtensionManager::AlreadyLoaded:  // as something else than a graphic extension
    dbgWarn(8, "GraphUtil/GraphicService", "%s library is already loaded.", text.c_str());
    return nullptr;
  case ExtensionManager::NotFound:
    dbgWarn(5, "GraphUtil/GraphicService", "Loading %s library fails.", text.c_str());
    return nullptr;
  case ExtensionManager::NoFactory:
    dbgWarn(8, "GraphUtil/GraphicService",
            "The %s library doesn't have export function 'NewExtenion' or 'creating extension fails'.", text.c_str());
    return nullptr;
  }
  auto* const extension = dynamic_cast<IGraphicExtension*>(m_manager.getExtension(name));
  // now the host can delete the service by its name
  std::vector<AString>& names = OptionalFunctionalityManager::getOptionalFunctionalityManager()->serviceNames();
  // The name is added once a graphic extension was really loaded, and not again when a second
  // library follows.
  if (extension && std::find(names.begin(), names.end(), this->name()) == names.end()) names.push_back(this->name());
  return extension;
}
