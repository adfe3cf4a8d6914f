#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/RefPtr.h"

// The element that is being drawn, for exports. Held by RefPtr.
class GContextElementInfo {
public:
  CLASS_ALLOCATION;
  virtual ~GContextElementInfo() = default;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};
