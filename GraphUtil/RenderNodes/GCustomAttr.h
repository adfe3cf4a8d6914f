#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/RefPtr.h"

class ADumpContext;

// Base of the application's own attributes among the drawing commands. Held by RefPtr.
class GCustomAttr {
public:
  CLASS_ALLOCATION;
  virtual ~GCustomAttr() = default;
  virtual bool compare(GCustomAttr const& other) const { return false; }
  virtual void dump(ADumpContext& out) const {}
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};
