#pragma once
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace gfx {

class AlternatingThread {
public:
  AlternatingThread() = default;
  AlternatingThread(AlternatingThread const&) = delete;
  ~AlternatingThread();  // finish()

  // For the owner, in practice the main thread.
  // Starts the thread and returns when it has yielded or ended. False, without any wait: it is alive already, or the
  // system gives no thread.
  bool start(char const* name, std::function<void()> body);  // name: 15 characters are kept
  // Gives the thread a turn and returns when it has yielded or ended. False, without any wait: it has ended, was never
  // started, or `call` is running a function.
  bool resume();
  // Lets the thread run to its end and joins it. Inside a function that `call` runs it only asks for the end.
  void finish();
  bool isAlive() const;

  // For the thread itself.
  // Gives the turn back and returns with the next resume. False: finish() was called, so end soon; from then on it
  // returns at once.
  bool yield();
  // The owner, which waits in start, resume or finish, runs the function; then the thread goes on. What the function
  // throws leaves that start, resume or finish (the destructor reports it instead), and the thread goes on with the
  // next resume.
  void call(std::function<void()> const& function);

private:
  void waitForTurn();
  mutable std::mutex m_lock;
  std::condition_variable m_turn;
  std::thread m_thread;
  std::function<void()> const* m_function = nullptr;  // to be run by the owner
  bool m_ownersTurn = true;
  bool m_ended = true;
  bool m_finishing = false;
  bool m_calling = false;
};

}
