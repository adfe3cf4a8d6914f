#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/RefPtr.h"

// One pass over a viewport. Held by RefPtr.
class GContextViewportPassInfo {
public:
  CLASS_ALLOCATION;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};
