/*
 * Checks the test host and the diagnostics, options, traces and timers that it captures or
 * controls. A test provokes some output and then takes it with takeReports() or takeLog(), which
 * hand out each text once. Time stands still until a test advances the clock or pumps until a
 * condition holds, so timer results are exact. The host also shields global state, which a second
 * host inside the first one demonstrates.
 */
#include "tests/support/HostTest.h"
#include "platform/diagnostics/DebugMode.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/diagnostics/DumpContext.h"
#include "platform/diagnostics/Journal.h"
#include "platform/services/Options.h"
#include "platform/services/Trace.h"
#include "platform/threads/MessageLoop.h"
#include <sstream>
#include <stdexcept>
#include <thread>

namespace {

class Host : public HostTest {};

TEST_F(Host, ReportsAreCollectedInOrderAndTakenOnce) {
  dbgWarn(8, "GNodes/GLine", "Invalid end %d.", 7);
  dbgCrash({"GNodes/GInstance", 193});
  dbgCrash({"GNodes/GFilter", 12}, "Unimplemented GCondition");
  reportMathProblem();
  // Journal comments go into the log and don't count as reports.
  JournalData::fyiComment("%s", "no report");
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GLine: Invalid end 7.\n"
            "Assertion failed: line 193 of GNodes/GInstance\n"
            "Unimplemented GCondition at line 12 of GNodes/GFilter\n"
            "math problem\n");
  EXPECT_EQ(host.takeReports(), "");
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Journal), "no report\n");
}

TEST_F(Host, WarningsKnowTheirLineAndHaveAnyLength) {
  int line = 0;
  std::string text;
  // The handler warns from inside itself. That warning has to be dropped, or it would call the
  // handler again without end. The earlier handler must be put back before the test ends, because
  // this one refers to local variables.
  gfx::LogHandler const before = gfx::setLogHandler([&](gfx::LogEntry const& entry) {
    line = entry.line;
    text = entry.text;
    dbgWarn(10, "GNodes/GLine", "dropped: from inside a handler");
  });
  dbgWarn(5, "GNodes/GLine", "%s", std::string(100000, 'x').c_str());
  // This has to stay directly below the warning, since it computes that line's number from its
  // own.
  int const expected = __LINE__ - 1;
  gfx::setLogHandler(before);
  EXPECT_EQ(line, expected);
  EXPECT_EQ(text, std::string(100000, 'x'));
}

TEST_F(Host, DebugOutputIsOneEntryALine) {
  // Text is held back until its line ends. The two calls join into "two words", and "rest" only
  // becomes an entry with the newline printed later.
  dbgPrintf("two ");
  dbgPrintf("words\nnext\nrest");
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Debug), "two words\nnext\n");
  dbgPrintf("\n");
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Debug), "rest\n");
}

TEST_F(Host, EntriesOfAllThreadsArrive) {
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i)
    threads.emplace_back([] {
      for (int k = 0; k < 100; ++k) reportMathProblem();
    });
  // All threads must have ended before the reports are taken. As the texts are equal, the total
  // length is enough to notice a lost entry among the 4 * 100.
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(host.takeReports().size(), 400 * std::string("math problem\n").size());
}

TEST_F(Host, DumpsIndentLines) {
  std::ostringstream text;
  ADumpContext out(text, 1);
  out.printf("two ");
  {
    // The indent applies to lines that begin while it lives. "words" continues an open line and
    // gets none, the blank line stays without spaces, and "end" comes after the scope.
    auto indent = out.addIndent(2);
    out.printf("words\nnext\n\n");
  }
  out.printf("%s", "end");
  EXPECT_EQ(text.str(), "two words\n  next\n\nend");
  EXPECT_EQ(out.getVerbosity(), 1);
}

TEST_F(Host, JournalVersionsCompareByNumbers) {
  EXPECT_FALSE(JournalData::filePlayingIsOlderThan("2.147"));  // nothing is played
  struct {
    char const *playing, *version;
    // The parts compare as whole numbers from the left: 2.9 is older than 2.147 as 9 < 147, and
    // 1.2000 is older than 2.1 as 1 < 2. A missing part counts as zero, so 2 equals 2.0.
    bool older;
  } const cases[] = {{"2.146", "2.147", true}, {"2.147", "2.147", false}, {"2.9", "2.147", true},
                     {"2.147", "2.9", false},  {"1.2000", "2.1", true},   {"2", "2.0", false},
                     {"2", "2.1", true},       {"2.1.3", "2.1", false}};
  for (auto const& c : cases) {
    JournalData::setPlaying(c.playing);
    EXPECT_EQ(JournalData::filePlayingIsOlderThan(c.version), c.older) << c.playing << " " << c.version;
  }
  EXPECT_TRUE(JournalData::isInRegressionOrPlayback());
  JournalData::setPlaying(nullptr);
  EXPECT_FALSE(JournalData::isPlaying() || JournalData::isInRegressionOrPlayback());
  JournalData::setRegression(true);
  EXPECT_TRUE(JournalData::isInRegressionOrPlayback());
  ManageProgressiveDisplay::progressTargetUsed(40);
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Journal), "ProgressiveDisplay target 40\n");
}

TEST_F(Host, ProfileAnswersDefaultsForWhatIsNoNumber) {
  Options& options = getOptionsForWrite();
  options.writeProfileInt("Graphics", "Level", -5);
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Profile), "Graphics/Level=-5\n");
  EXPECT_EQ(getOptions().getProfileInt("Graphics", "Level", 1), -5);
  // Empty text, letters, a number with something behind it and a number beyond the range of int
  // all lead to the default 1.
  for (char const* text : {"", "x", "5x", "99999999999"}) {
    options.profile["Graphics/Level"] = text;
    EXPECT_EQ(getOptions().getProfileInt("Graphics", "Level", 1), 1) << text;
  }
}

TEST_F(Host, TraceMarksActivitiesUpToTheLevel) {
  // The activity needs a name: it then lives to the end of the call and marks both start and stop.
  auto const open = [](int level) { gfx::TraceActivity activity(level, "Provider", "Open", "Task=A"); };
  open(1);
  gfx::setTraceLevel(4);
  open(5);
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Trace), "");
  open(4);
  // Level 0 lets all levels pass, so the activity of level 5 below is marked, while -1 switches
  // tracing off. The skipped activities used up no number, which is why this one is the second.
  gfx::setTraceLevel(0);
  try {
    gfx::TraceActivity activity(5, "Provider", "Open", "Task=A");
    gfx::setTraceLevel(-1);  // who has seen the start sees the stop
    throw std::runtime_error("");
  } catch (std::runtime_error const&) {}
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Trace),
            "Provider Open start 1 Task=A\nProvider Open stop 1 Task=A\n"
            "Provider Open start 2 Task=A\nProvider Open stop 2 Task=A\n");
}

TEST_F(Host, ATestLeavesNoTrace) {
  DebugModes::useMTextHeight.set(true);
  getOptionsForWrite().facetCacheSize = 7;
  JournalData::setPlaying("1.5");
  std::uintptr_t const timer = SetTimer(nullptr, 0, 10, [](void*, std::uint32_t, std::uintptr_t, std::uint32_t) {});
  std::uint32_t const time = GetTickCount();
  {
    // The inner host starts from defaults and sees none of the outer one's timers, hence the -1.
    // When it ends, the modes, options, played version and clock of the outer host must be back,
    // and its timer must still exist to be killed.
    gfx::TestHost inner;
    EXPECT_FALSE(DebugModes::useMTextHeight.isOn());
    EXPECT_EQ(getOptions().facetCacheSize, 4);
    EXPECT_FALSE(JournalData::isPlaying());
    EXPECT_EQ(gfx::pumpMessages(), -1);
    DebugModes::nullGLineDirVecWarning.set(true);
    inner.advanceClock(1000000);
    dbgWarn(8, "GNodes/GLine", "for the inner host");
  }
  EXPECT_TRUE(DebugModes::useMTextHeight.isOn());
  EXPECT_FALSE(DebugModes::nullGLineDirVecWarning.isOn());
  EXPECT_EQ(getOptions().facetCacheSize, 7);
  EXPECT_TRUE(JournalData::filePlayingIsOlderThan("1.6"));
  EXPECT_EQ(GetTickCount(), time);
  EXPECT_TRUE(KillTimer(nullptr, timer));
}

// Timers are plain functions, so what they do and saw is global.
std::string s_ticks;
std::uintptr_t s_first, s_second;
void firstTimer(void* window, std::uint32_t message, std::uintptr_t id, std::uint32_t) {
  EXPECT_TRUE(!window && message == 0x113 && id == s_first);
  s_ticks += "a";
  gfx::pumpMessages();  // does nothing here
}
// Replaces itself by a timer of 5 ms before it throws, so the new one already exists when the
// exception leaves the pump.
void secondTimer(void*, std::uint32_t, std::uintptr_t id, std::uint32_t) {
  s_ticks += "b";
  KillTimer(nullptr, id);
  s_second = SetTimer(nullptr, 0, 5, secondTimer);
  throw std::runtime_error("from a timer");
}

TEST_F(Host, TimersFireOnceAPumpAndSurviveWhatTheyThrow) {
  s_ticks.clear();
  s_first = SetTimer(nullptr, 0, 10, firstTimer);
  EXPECT_EQ(gfx::pumpMessages(), 10);
  // The periods at 10, 20 and 30 have passed, but the timer fires once. The next call is due 10
  // after this pump, at 45, and not at 40.
  host.advanceClock(35);  // late by several periods: once
  EXPECT_EQ(gfx::pumpMessages(), 10);
  EXPECT_EQ(s_ticks, "a");

  s_second = SetTimer(nullptr, 0, 10, secondTimer);
  // Both timers are due at 45. The first adds its "a", then the second adds "b" and throws through
  // the pump.
  host.advanceClock(10);
  EXPECT_THROW(gfx::pumpMessages(), std::runtime_error);
  EXPECT_EQ(gfx::pumpMessages(), 5);  // the new timer, and pumping works again
  EXPECT_EQ(s_ticks, "aab");
  EXPECT_TRUE(KillTimer(nullptr, s_second));
  EXPECT_FALSE(KillTimer(nullptr, s_second));

  std::uint32_t const start = GetTickCount();
  // Only the first timer is left, so three more calls take exactly 30 ms of the host's clock.
  EXPECT_TRUE(host.pumpUntil([] { return s_ticks == "aabaaa"; }));
  EXPECT_EQ(GetTickCount() - start, 30u);
  KillTimer(nullptr, s_first);
  // With no timer left nothing can change the condition, so this gives up instead of waiting
  // forever.
  EXPECT_FALSE(host.pumpUntil([] { return false; }));
}

}
