#pragma once
#include "GraphUtil/DrawingEnums.h"
#include "platform/foundation/RefPtr.h"

// What the application hangs on a layer and finds there again. Held by RefPtr.
class GCustomLayerInfo {
public:
  explicit GCustomLayerInfo(SiftLayer layer) : m_siftLayer(layer) {}
  virtual ~GCustomLayerInfo() = default;
  SiftLayer getSiftLayer() const { return m_siftLayer; }
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
  SiftLayer m_siftLayer;
};
