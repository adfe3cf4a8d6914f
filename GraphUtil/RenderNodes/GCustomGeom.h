#pragma once
#include "platform/foundation/Allor.h"
#include "platform/foundation/RefPtr.h"

class ADumpContext;

// Base of the application's own geometry among the drawing commands. Held by RefPtr.
class GCustomGeom {
public:
  CLASS_ALLOCATION;
  virtual ~GCustomGeom() = default;
  virtual bool compare(GCustomGeom const& other) const { return false; }
  virtual void dump(ADumpContext& out) const {}
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};
