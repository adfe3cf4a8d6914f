/*
 * Gives a test a host in its initial state and puts the former state back at the end. Building
 * Saved swaps the state out, and the destructor of TestHost swaps it in again. In between, log
 * entries gather in a list from which takeReports and takeLog remove what they return. The clock
 * stands still, and pumpUntil moves it on instead of sleeping. Nested hosts must die in reverse
 * order, as each restores what it found.
 */
#include "platform/services/TestHost.h"
#include "platform/diagnostics/DebugMode.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Font.h"
#include "platform/services/HostState.h"
#include "platform/services/Options.h"
#include <mutex>
#include <utility>
#include <vector>

namespace gfx {

// The initialisers do the work: each stores a value and resets the original in one step. New host
// state needs a member here and a line in ~TestHost.
struct TestHost::Saved {
  Options options = std::exchange(getOptionsForWrite(), Options());
  host::Journal journal = host::exchangeJournal({});
  std::map<std::uintptr_t, host::Timer> timers = std::exchange(host::timers(), {});
  int traceLevel = host::trace().level.exchange(-1);
  std::uint32_t lastActivity = host::trace().lastActivity.exchange(0);
  // Starts a second before it wraps, so that comparisons which don't stand that fail in tests.
  std::int64_t clock = host::stoppedClock().exchange((std::int64_t(1) << 32) - 1000);
  Screen screen = std::exchange(gfx::screen(), Screen());
  Languages languages = std::exchange(gfx::languages(), Languages{0x409, 0x409});  // English, whoever runs the test
  int bitmapsToFail = std::exchange(gfx::bitmapsToFail, 0);
  std::vector<DebugModes::DebugMode*> modesOn;
  LogHandler handler;

  std::mutex lock;  // of the entries
  std::vector<LogEntry> entries;

  template<class Wanted> std::string take(Wanted wanted) {
    std::lock_guard const guard(lock);
    std::string text;
    // Entries of other kinds stay for a later call.
    std::erase_if(entries, [&](LogEntry const& entry) {
      if (wanted(entry.kind)) text += toString(entry) + "\n";
      return wanted(entry.kind);
    });
    return text;
  }
};

TestHost::TestHost() : m_saved(new Saved) {
  for (DebugModes::DebugMode* mode : debugModes())
    if (mode->isOn()) {
      m_saved->modesOn.push_back(mode);
      mode->set(false);
    }
  // Captures the Saved object, which outlives the handler because the destructor puts the former
  // one back. The lock lets several threads report at once.
  m_saved->handler = setLogHandler([saved = m_saved.get()](LogEntry const& entry) {
    std::lock_guard const guard(saved->lock);
    saved->entries.push_back(entry);
  });
}

TestHost::~TestHost() {
  // First, so that whatever the restoring below reports goes to the former handler.
  setLogHandler(std::move(m_saved->handler));
  // Modes that the test switched on go off before the saved ones come on again.
  for (DebugModes::DebugMode* mode : debugModes()) mode->set(false);
  for (DebugModes::DebugMode* mode : m_saved->modesOn) mode->set(true);
  gfx::bitmapsToFail = m_saved->bitmapsToFail;
  gfx::languages() = m_saved->languages;
  gfx::screen() = m_saved->screen;
  host::stoppedClock() = m_saved->clock;
  host::trace().lastActivity = m_saved->lastActivity;
  host::trace().level = m_saved->traceLevel;
  host::timers() = std::move(m_saved->timers);
  host::exchangeJournal(std::move(m_saved->journal));
  getOptionsForWrite() = std::move(m_saved->options);
}

std::string TestHost::takeReports() {
  // Relies on the order of the enumeration: a kind placed before MathProblem counts as a report.
  return m_saved->take([](LogEntry::Kind kind) { return kind <= LogEntry::MathProblem; });
}

std::string TestHost::takeLog(LogEntry::Kind kind) {
  return m_saved->take([kind](LogEntry::Kind other) { return other == kind; });
}

// From the start at 2^32 - 1000, a step of 1500 gives 2^32 + 500, of which 32 bits show 500.
void TestHost::advanceClock(std::uint32_t milliseconds) { host::stoppedClock() += milliseconds; }

bool TestHost::pumpUntil(std::function<bool()> const& done) {
  // The limit ends a test whose condition never comes true.
  for (int round = 0; round < 10000; ++round) {
    if (done()) return true;
    int const wait = pumpMessages();
    if (wait < 0) return done();
    // Asked again after pumping, so that the clock stays at the moment when the condition came
    // true.
    if (!done()) advanceClock(std::uint32_t(wait));
  }
  return done();
}

}
