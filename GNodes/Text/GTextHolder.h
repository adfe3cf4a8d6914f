#pragma once
#include "platform/foundation/RefPtr.h"

class GText;

// Keeps a text for the drawing commands that refer to it. Held by RefPtr.
class GTextHolder {
public:
  virtual ~GTextHolder() = default;
  virtual GText const* getText() const = 0;
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
};
