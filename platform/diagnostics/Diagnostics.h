#pragma once

namespace gfx {

// Where a message comes from. "GNodes/GLine" converts to it, and takes the line of the call along. A message that has
// to keep its line number, wherever the call moves, gives it: {"GNodes/GNode", 651}.
struct SourcePlace {
  // "GNodes/GLine", with a forward slash. Part of the message: it stays the same wherever the file lies
  char const* file;
  int line;
  SourcePlace(char const* sourceFile, int sourceLine = __builtin_LINE()) : file(sourceFile), line(sourceLine) {}
};

}

// severity 5: a fallback was taken. 8: the caller's mistake or bad data. 10: graver. Any thread.
[[gnu::format(printf, 3, 4)]] void dbgWarn(int severity, gfx::SourcePlace where, char const* format, ...);

// A failed assertion: if (index != 0) dbgCrash("GNodes/GInstance");
void dbgCrash(gfx::SourcePlace where, char const* text = "");

// A root of a negative number, a cosine beyond 1, a value that isn't finite. Any thread, cheap enough for inner loops.
void reportMathProblem();

// Debug output. Lines end where the text has "\n".
[[gnu::format(printf, 1, 2)]] void dbgPrintf(char const* format, ...);
