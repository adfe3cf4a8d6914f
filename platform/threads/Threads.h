#pragma once

struct MainThreadInfo {
  static bool isInMainThread();  // the thread that loaded the platform library
  static bool isInDrawingThread();
  static void setDrawThreadId();  // the calling thread is the drawing thread from now on
};

// Lives while drawing code runs on several threads. The drawing thread doesn't hand over to the main thread meanwhile.
class MultiThreadedScope {
public:
  MultiThreadedScope();
  ~MultiThreadedScope();
  MultiThreadedScope(MultiThreadedScope const&) = delete;
  static bool isActive();  // in any thread
};

// A channel is what a thread takes over from the one that gave it its work. There is only one, so these just mark the
// places.
namespace Mux {
class ChannelSwitchingTask {};
// Null is fine
struct ThreadSafeChannelAccess {
  explicit ThreadSafeChannelAccess(ChannelSwitchingTask const*) {}
};
}
