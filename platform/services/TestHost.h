#pragma once
#include "platform/diagnostics/Log.h"
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace gfx {

class TestHost {
public:
  // Default options, an empty profile, no journal, debug modes off, no timers, tracing off, the default screen and
  // languages. The clock stands still. The log is collected.
  TestHost();
  ~TestHost();  // all of it back as it was
  TestHost(TestHost const&) = delete;

  // Collected entries of all threads since the last call, oldest first, each as toString and "\n"
  std::string takeReports();                 // warnings, crashes, math problems
  std::string takeLog(LogEntry::Kind kind);  // of one kind

  void advanceClock(std::uint32_t milliseconds);  // any thread: a drawing that should take long calls it
  // Moves the clock from timer to timer and pumps until the condition holds. False: no timer runs any more, or 10,000
  // rounds were not enough.
  bool pumpUntil(std::function<bool()> const& done);

private:
  struct Saved;
  std::unique_ptr<Saved> m_saved;
};

}
