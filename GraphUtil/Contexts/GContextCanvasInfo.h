#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/RefPtr.h"

// The window or page that is drawn into. Held by RefPtr.
class GContextCanvasInfo {
public:
  CLASS_ALLOCATION;
  virtual ~GContextCanvasInfo() = default;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};
