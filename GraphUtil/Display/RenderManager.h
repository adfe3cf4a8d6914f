#pragma once
#include "GraphUtil/Display/GRenderManager.h"

// Gives the process its render manager. An application may register one of its own.
class IRenderManagersInterface {
public:
  virtual ~IRenderManagersInterface() = default;
  virtual GRenderManager* getRenderManager() = 0;  // null: materials have no rendering assets
  virtual bool isMaterialLibraryAvailable() = 0;
  virtual void setMaterialLibraryAvailable(bool available) = 0;
  virtual void initialise() = 0;
  virtual void uninitialise() = 0;  // called before an initialised provider is replaced
  virtual bool initialised() = 0;
};

// Where it is registered. Main thread
struct RenderManager {
  static IRenderManagersInterface* getRenderManagers();  // a DefaultRenderManager when there is none
  // Takes it over. Null: none. The registered one again throws DualOwnership.
  static void setRenderManagers(IRenderManagersInterface* provider);
  static RenderingAssetManager const* getRenderingAssetManager();  // null: there is none
private:
  static Owner<IRenderManagersInterface> m_oRenderManagersInterface;
};
