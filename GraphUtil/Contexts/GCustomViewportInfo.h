#pragma once
#include "platform/foundation/ElementId.h"
#include "platform/foundation/RefPtr.h"

// What the application hangs on a viewport and finds there again. Held by RefPtr.
class GCustomViewportInfo {
public:
  explicit GCustomViewportInfo(ElementId view) : m_dbViewId(view) {}
  virtual ~GCustomViewportInfo() = default;
  ElementId getDBViewId() const { return m_dbViewId; }
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
private:
  mutable ThreadSafeReferenceCount m_refCount;
  ElementId m_dbViewId;
};
