#pragma once
#include "GraphUtil/Display/IGraphicExtension.h"
#include "platform/services/Services.h"
#include <mutex>

// Knows the graphics extensions and loads them when they are first asked for. Found under the name "Graphic Service".
class GraphicService : public Quorvant::Platform::Core::ServiceBase {
public:
  static GraphicService* getGraphicService();  // made on first use. Null: something else has its name
  static void deleteGraphicService();

  // New each time. Null, mostly with a report: no extension for the type, or it has none to offer
  Owner<GDisplayManager> createDisplayManager(DisplayManagerType type);
  Owner<GRenderManager> createRenderManager(DisplayManagerType type);
  bool isGraphicExtensionAvailable(DisplayManagerType type) const;  // loads nothing
  IGraphicExtension* findExtension(DisplayManagerType type);        // loads it if need be. Null: it can't be had

private:
  GraphicService();
  static char const* serviceName() { return "Graphic Service"; }
  IGraphicExtension* loadExtension(AString const& name);

  std::mutex m_lock;  // of the manager: the render manager may be opened in the background
  ExtensionManager m_manager;
};
