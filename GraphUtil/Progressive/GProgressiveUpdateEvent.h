/*
 * Carries a view to the listeners of one shared dispatcher; GProgressiveManager raises it, at most
 * once per cooldown of a view.
 */
#pragma once
#include "platform/foundation/Events.h"
#include "platform/foundation/HostTypes.h"
#include "platform/objects/AObject.h"

// New results came in for a view: show them.
class GProgressiveUpdateEvent : public AObject {
public:
  DECLARE_RUNTIME_CLASS(GProgressiveUpdateEvent);
  explicit GProgressiveUpdateEvent(MFCView* view) : m_viewTag(view) {}
  MFCView* getViewTag() const { return m_viewTag; }
  void raise() const { getDispatcherStatic().raise(*this); }
  // A function-local static holds it, so it is built at first use.
  static EventDispatcher<GProgressiveUpdateEvent>& getDispatcherStatic();
private:
  MFCView* m_viewTag;
};
