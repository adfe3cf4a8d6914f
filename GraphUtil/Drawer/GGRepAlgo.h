#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/RefPtr.h"

class GLayerAlgo;

// How the application draws one element of a layer. Held by RefPtr; the library only carries it.
class GGRepAlgo {
public:
  CLASS_ALLOCATION;
  explicit GGRepAlgo(GLayerAlgo* layer) : m_layerAlgo(layer) {}  // borrowed
  virtual ~GGRepAlgo() = default;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
  GLayerAlgo* getLayerAlgo() const { return m_layerAlgo; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
  GLayerAlgo* m_layerAlgo;
};
