#pragma once
#include "platform/foundation/Events.h"
#include "platform/objects/AObject.h"

// Raised when lighting that was computed before can't be used any more: a view begins to show ray-traced pictures.
class ClearLightingCacheEvent : public AObject {
public:
  DECLARE_RUNTIME_CLASS(ClearLightingCacheEvent);
  void raise() const { getDispatcherStatic().raise(*this); }
  static EventDispatcher<ClearLightingCacheEvent>& getDispatcherStatic();
};
