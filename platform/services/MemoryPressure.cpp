/*
 * Asks the registered hooks, through one dispatcher they share, to give memory back.
 */
#include "platform/services/MemoryPressure.h"
#include "platform/foundation/Events.h"

namespace {

struct Pressure {
  int code;
  // Points to a local variable of raiseMemoryPressure. It starts true and hooks only clear it, so
  // without hooks the answer is true.
  bool* nothingLeft;
};

// Never destroyed: hooks are static objects too.
EventDispatcher<Pressure>& dispatcher() {
  static EventDispatcher<Pressure>& dispatcher = *new EventDispatcher<Pressure>;
  return dispatcher;
}

}

Hook::Hook()
  : m_id(dispatcher().registerObserver([this](Pressure const& pressure) {
      if (!handleMemoryPressure(pressure.code)) *pressure.nothingLeft = false;
    })) {}

Hook::~Hook() { dispatcher().unregisterObserver(m_id); }

bool Hook::raiseMemoryPressure(int code) {
  bool nothingLeft = true;
  dispatcher().raise({code, &nothingLeft});
  return nothingLeft;
}
