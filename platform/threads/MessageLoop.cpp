/*
 * Keeps timers in a map and runs them on the thread that pumps, by the steady clock or by the time
 * held in stoppedClock. SetTimer files a due time under a growing id. pumpMessages calls what is
 * due, then answers how long the caller may sleep.
 */
#include "platform/services/HostState.h"
#include <algorithm>
#include <chrono>

namespace {

constexpr std::uint32_t TIMER_MESSAGE = 0x113;
bool s_insideCallback = false;

std::int64_t milliseconds() {
  std::int64_t const stopped = gfx::host::stoppedClock().load(std::memory_order_relaxed);
  if (stopped >= 0) return stopped;
  return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now().time_since_epoch())
      .count();
}

}

namespace gfx::host {

std::atomic<std::int64_t>& stoppedClock() {
  static constinit std::atomic<std::int64_t> clock{-1};
  return clock;
}

std::map<std::uintptr_t, Timer>& timers() {
  static std::map<std::uintptr_t, Timer>& timers = *new std::map<std::uintptr_t, Timer>;
  return timers;
}

}

std::uint32_t GetTickCount() { return std::uint32_t(milliseconds()); }

std::uintptr_t SetTimer(void*, std::uintptr_t, std::uint32_t period, TIMERPROC callback) {
  static std::uintptr_t lastId = 0;
  period = std::max(period, 1u);  // with 0 it would be due forever
  gfx::host::timers()[++lastId] = {milliseconds() + period, period, callback};
  return lastId;
}

bool KillTimer(void*, std::uintptr_t id) { return gfx::host::timers().erase(id) > 0; }

int gfx::pumpMessages() {
  auto& timers = host::timers();
  if (!s_insideCallback) {
    struct Inside {
      Inside() { s_insideCallback = true; }
      ~Inside() { s_insideCallback = false; }
    } const inside;
    std::int64_t const now = milliseconds();
    // Callbacks may set and kill timers, so the way on is found by the last id.
    for (auto timer = timers.begin(); timer != timers.end();) {
      std::uintptr_t const id = timer->first;
      if (timer->second.due <= now) {
        // Set before the call, because the callback may kill the timer or throw. Counted from now,
        // so missed periods are dropped: with period 100, due at 100 and pumped at 350, it is next
        // due at 450.
        timer->second.due = now + timer->second.period;
        timer->second.callback(nullptr, TIMER_MESSAGE, id, std::uint32_t(now));
      }
      // A timer set by a callback has a higher id and is still reached, but its due time lies
      // after now, so it waits for a later pump.
      timer = timers.upper_bound(id);
    }
  }

  if (timers.empty()) return -1;
  std::int64_t next = INT64_MAX;
  for (auto const& [id, timer] : timers) next = std::min(next, timer.due);
  return int(std::clamp<std::int64_t>(next - milliseconds(), 0, INT32_MAX));
}
