/*
 * Holds the single dispatcher that raise() and the observers share, built the first time it is
 * asked for.
 */
#include "GraphUtil/Lighting/ClearLightingCacheEvent.h"
#include "platform/objects/MemberList.h"

DEFINE_RUNTIME_CLASS(ClearLightingCacheEvent, AObject);

EventDispatcher<ClearLightingCacheEvent>& ClearLightingCacheEvent::getDispatcherStatic() {
  static auto& dispatcher = *new EventDispatcher<ClearLightingCacheEvent>;  // for ever: observers leave late
  return dispatcher;
}
