#include "platform/diagnostics/Journal.h"
#include "platform/diagnostics/Log.h"
#include "platform/services/HostState.h"
#include <atomic>
#include <cstdlib>
#include <mutex>
#include <utility>

namespace {

struct State {
  std::atomic<bool> playing{false}, regression{false};  // asked while drawing
  std::mutex lock;
  std::string version;
};

State& state() {
  static State& state = *new State;
  return state;
}

// The number before the next dot; moves on behind that dot. 0 at the end of the text.
long nextNumber(char const** text) {
  char* end;
  long const number = std::strtol(*text, &end, 10);
  while (*end && *end != '.') ++end;
  *text = *end ? end + 1 : end;
  return number;
}

bool isOlder(char const* version, char const* other) {
  while (*version || *other) {
    long const a = nextNumber(&version), b = nextNumber(&other);
    if (a != b) return a < b;
  }
  return false;
}

}

void JournalData::fyiComment(char const* format, ...) {
  if (!gfx::hasLogHandler()) return;
  std::va_list arguments;
  va_start(arguments, format);
  gfx::tryToReport([&] { gfx::report({gfx::LogEntry::Journal, 0, {}, 0, gfx::formatText(format, arguments)}); });
  va_end(arguments);
}

bool JournalData::isPlaying() { return state().playing; }
bool JournalData::isInRegressionOrPlayback() { return state().playing || state().regression; }

bool JournalData::filePlayingIsOlderThan(char const* version) {
  if (!state().playing) return false;
  std::lock_guard const guard(state().lock);
  return isOlder(state().version.c_str(), version);
}

void JournalData::setPlaying(char const* fileVersion) {
  std::lock_guard const guard(state().lock);
  state().version = fileVersion ? fileVersion : "";
  state().playing = fileVersion;
}

void JournalData::setRegression(bool on) { state().regression = on; }

gfx::host::Journal gfx::host::exchangeJournal(Journal journal) {
  std::lock_guard const guard(state().lock);
  std::swap(state().version, journal.version);
  journal.playing = state().playing.exchange(journal.playing);
  journal.regression = state().regression.exchange(journal.regression);
  return journal;
}

void ManageProgressiveDisplay::drawingNumberUsed(int number) {
  JournalData::fyiComment("ProgressiveDisplay drawing %d", number);
}
void ManageProgressiveDisplay::progressTargetUsed(int progress) {
  JournalData::fyiComment("ProgressiveDisplay target %d", progress);
}
void ManageProgressiveDisplay::drawingInterruptionMade(int progress) {
  JournalData::fyiComment("ProgressiveDisplay interruption %d", progress);
}
