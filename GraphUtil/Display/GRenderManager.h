#pragma once
#include "platform/foundation/Owner.h"
#include "platform/foundation/RefPtr.h"

class RenderingAssetManager;

// The renderer of a graphics extension, and its stock of materials. The library keeps one a process; ask for it through
// RenderManager. Never hold it in a RefPtr: the count is the extension's own.
class GRenderManager {
public:
  virtual ~GRenderManager() = default;
  virtual RenderingAssetManager const* getRenderingAssetManager() const = 0;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }

private:
  friend class DefaultRenderManager;
  static void open();
  static void close();
  static GRenderManager* getRenderManager();  // made on first use; null when there is none
  static bool isMaterialLibraryAvailable() { return m_isMaterialLibraryAvailable; }
  static void setMaterialLibraryAvailable(bool available) { m_isMaterialLibraryAvailable = available; }

  mutable ThreadSafeReferenceCount m_refCount;
  static Owner<GRenderManager> m_pRenderManager;
  static inline bool m_isMaterialLibraryAvailable = false;
};
