#pragma once
#include "platform/foundation/RefPtr.h"

class GFilling;

// Keeps a filling for the drawing commands that refer to it. Held by RefPtr.
class GFillingHolder {
public:
  virtual ~GFillingHolder() = default;
  virtual GFilling const* getFilling() const = 0;  // null: none
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};
