#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/RefPtr.h"

// A viewport: what it shows, and where on its canvas. Held by RefPtr.
class GContextViewportInfo {
public:
  CLASS_ALLOCATION;
  virtual ~GContextViewportInfo() = default;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};
