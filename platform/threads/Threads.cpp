/*
 * Tells whether the calling thread is the main or the drawing thread, and counts the open
 * multi-threaded scopes.
 */
#include "platform/threads/Threads.h"
#include <atomic>
#include <thread>

namespace {

std::thread::id mainThread() {
  static std::thread::id const id = std::this_thread::get_id();
  return id;
}
// Fixes the id while the library loads; otherwise the first thread to ask would count as the main
// one.
[[maybe_unused]] std::thread::id const s_askedAtLoad = mainThread();

// The drawing thread carries the newest number. Thread ids won't do: the system gives them away again.
constinit std::atomic<unsigned> s_newestDrawingThread{0};
constinit thread_local unsigned t_drawingThread = 0;

constinit std::atomic<int> s_multiThreadedScopes{0};

}

bool MainThreadInfo::isInMainThread() { return std::this_thread::get_id() == mainThread(); }
// Without the test for 0, threads that never took the role would pass before the first
// setDrawThreadId.
bool MainThreadInfo::isInDrawingThread() { return t_drawingThread > 0 && t_drawingThread == s_newestDrawingThread; }
void MainThreadInfo::setDrawThreadId() { t_drawingThread = ++s_newestDrawingThread; }

MultiThreadedScope::MultiThreadedScope() { ++s_multiThreadedScopes; }
MultiThreadedScope::~MultiThreadedScope() { --s_multiThreadedScopes; }
bool MultiThreadedScope::isActive() { return s_multiThreadedScopes > 0; }
