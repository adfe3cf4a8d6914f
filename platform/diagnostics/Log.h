#pragma once
#include <cstdarg>
#include <functional>
#include <new>
#include <string>

namespace gfx {

struct LogEntry {
  enum Kind { Warning, Crash, MathProblem, Journal, Debug, Profile, Trace };
  Kind kind = Debug;
  int severity = 0;  // of a warning: 5, 8 or 10
  std::string file;  // of a warning or crash: "GNodes/GLine"
  int line = 0;
  std::string text;  // UTF-8, placeholders filled in. Of a crash: empty for a plain failed assertion
};

// Warning      "8 GNodes/GLine: text"                  without the line: it moves with every edit
// Crash        "Assertion failed: line 193 of GNodes/GInstance", with a text "text at line 12 of GNodes/GFilter"
// MathProblem  "math problem"
// other kinds  the text
std::string toString(LogEntry const& entry);

using LogHandler = std::function<void(LogEntry const&)>;

// From now on the handler gets every entry of every thread, one call at a time. Answers the handler before.
// An empty one brings the default back: warnings and crashes go to standard error, with their lines; the rest is
// dropped. What a handler itself reports is dropped.
LogHandler setLogHandler(LogHandler handler);

void report(LogEntry const& entry);

// For functions that make up a report. Destructors and handlers of exceptions call them, too, so a report that there is
// no memory for is left out.
template<class Report> void tryToReport(Report const& makeUp) {
  try {
    makeUp();
  } catch (std::bad_alloc const&) {}
}

// Whether a handler listens. Without one only warnings and crashes are worth writing a text for.
bool hasLogHandler();

// As printf, into a string of any length
[[gnu::format(printf, 1, 0)]] std::string formatText(char const* format, std::va_list arguments);

}
