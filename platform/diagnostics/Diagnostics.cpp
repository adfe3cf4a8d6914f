#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/Log.h"
#include <mutex>
#include <vector>

using gfx::LogEntry, gfx::report, gfx::tryToReport;

void dbgWarn(int severity, gfx::SourcePlace where, char const* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  tryToReport([&] {
    report({LogEntry::Warning, severity, where.file, where.line, gfx::formatText(format, arguments)});
  });
  va_end(arguments);
}

void dbgCrash(gfx::SourcePlace where, char const* text) {
  tryToReport([&] { report({LogEntry::Crash, 0, where.file, where.line, text}); });
}

void reportMathProblem() {
  if (gfx::hasLogHandler()) tryToReport([] { report({LogEntry::MathProblem, 0, {}, 0, {}}); });
}

// One entry a line
static void reportLines(std::string const& text) {
  // The start of a line waits here for its end; never destroyed, as the log.
  static std::mutex& lock = *new std::mutex;
  static std::string& unfinished = *new std::string;
  std::vector<std::string> lines;
  {
    std::lock_guard const guard(lock);
    unfinished += text;
    std::size_t start = 0;
    for (std::size_t end; (end = unfinished.find('\n', start)) != std::string::npos; start = end + 1)
      lines.push_back(unfinished.substr(start, end - start));
    unfinished.erase(0, start);
  }
  for (std::string& line : lines) report({LogEntry::Debug, 0, {}, 0, std::move(line)});
}

void dbgPrintf(char const* format, ...) {
  if (!gfx::hasLogHandler()) return;
  std::va_list arguments;
  va_start(arguments, format);
  tryToReport([&] { reportLines(gfx::formatText(format, arguments)); });
  va_end(arguments);
}
