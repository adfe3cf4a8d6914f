#pragma once

class JournalData {
public:
  [[gnu::format(printf, 1, 2)]] static void fyiComment(char const* format, ...);  // a log entry of kind Journal

  static bool isPlaying();
  static bool isInRegressionOrPlayback();
  // False when nothing is played. Numbers between the dots count: 2.9 is older than 2.147
  static bool filePlayingIsOlderThan(char const* version);

  // For whoever plays journals, and for tests
  static void setPlaying(char const* fileVersion);  // "2.147"; null: no journal is played
  static void setRegression(bool on);
};

// Notes at which points the threads changed over, so that a playback can do the same. Each is a journal comment:
struct ManageProgressiveDisplay {
  static void drawingNumberUsed(int number);          // "ProgressiveDisplay drawing 7"
  static void progressTargetUsed(int progress);       // "ProgressiveDisplay target 40"
  static void drawingInterruptionMade(int progress);  // "ProgressiveDisplay interruption 40"
};
