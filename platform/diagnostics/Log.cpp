#include "platform/diagnostics/Log.h"
#include <atomic>
#include <cstdio>
#include <mutex>

namespace gfx {
namespace {

struct Log {
  std::mutex lock;
  LogHandler handler;
};

// Never destroyed: static destructors report too.
Log& theLog() {
  static Log& log = *new Log;
  return log;
}

constinit std::atomic<bool> s_hasHandler{false};
constinit thread_local bool t_insideHandler = false;

bool isAlwaysShown(LogEntry::Kind kind) { return kind == LogEntry::Warning || kind == LogEntry::Crash; }

void writeToErrorOutput(LogEntry const& entry) {
  std::string const text = toString(entry);
  if (entry.kind == LogEntry::Warning) std::fprintf(stderr, "%s (line %d)\n", text.c_str(), entry.line);
  else std::fprintf(stderr, "%s\n", text.c_str());
}

}

std::string toString(LogEntry const& entry) {
  std::string const place = "line " + std::to_string(entry.line) + " of " + entry.file;
  switch (entry.kind) {
  case LogEntry::Warning: return std::to_string(entry.severity) + " " + entry.file + ": " + entry.text;
  case LogEntry::Crash: return entry.text.empty() ? "Assertion failed: " + place : entry.text + " at " + place;
  case LogEntry::MathProblem: return "math problem";
  default: return entry.text;
  }
}

LogHandler setLogHandler(LogHandler handler) {
  std::lock_guard const guard(theLog().lock);
  s_hasHandler = bool(handler);
  std::swap(theLog().handler, handler);
  return handler;
}

bool hasLogHandler() { return s_hasHandler.load(std::memory_order_relaxed); }

void report(LogEntry const& entry) {
  if (t_insideHandler || (!hasLogHandler() && !isAlwaysShown(entry.kind))) return;

  std::lock_guard const guard(theLog().lock);
  if (!theLog().handler) {
    if (isAlwaysShown(entry.kind)) writeToErrorOutput(entry);
    return;
  }
  struct Inside {
    Inside() { t_insideHandler = true; }
    ~Inside() { t_insideHandler = false; }
  } const inside;
  theLog().handler(entry);
}

std::string formatText(char const* format, std::va_list arguments) {
  std::va_list again;
  va_copy(again, arguments);
  int const length = std::vsnprintf(nullptr, 0, format, arguments);
  std::string text(length > 0 ? std::size_t(length) : 0, '\0');
  if (length > 0) std::vsnprintf(text.data(), text.size() + 1, format, again);
  va_end(again);
  return text;
}

}
