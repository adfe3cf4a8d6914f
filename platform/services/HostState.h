#pragma once
#include "platform/threads/MessageLoop.h"
#include <atomic>
#include <cstdint>
#include <map>
#include <string>

// State of the host that a test replaces and puts back (platform/services/TestHost.h). Each lives with the code that
// reads it.
namespace gfx::host {

struct Journal {
  bool playing = false, regression = false;
  std::string version;
};
Journal exchangeJournal(Journal journal);  // answers the one before

struct Timer {
  std::int64_t due;
  std::uint32_t period;
  TIMERPROC callback;
};
std::map<std::uintptr_t, Timer>& timers();  // by id. Main thread

std::atomic<std::int64_t>& stoppedClock();  // milliseconds; -1 while the clock runs

struct Trace {
  std::atomic<int> level{-1};
  std::atomic<std::uint32_t> lastActivity{0};
};
Trace& trace();

}
