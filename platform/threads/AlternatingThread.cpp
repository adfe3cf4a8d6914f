#include "platform/threads/AlternatingThread.h"
#include "platform/diagnostics/Diagnostics.h"
#include <exception>
#include <pthread.h>
#include <string>
#include <utility>

namespace gfx {
namespace {

void reportException(char const* what, char const* text) {
  dbgWarn(10, "Tasks/AlternatingThread", "%s ended with an exception: %s", what, text);
}

// Runs the function. What it throws is reported.
template<class F> void runReporting(char const* what, F const& function) {
  try {
    function();
  } catch (std::exception const& exception) { reportException(what, exception.what()); } catch (...) {
    reportException(what, "of an unknown type");
  }
}

}

AlternatingThread::~AlternatingThread() {
  do runReporting("A function called by a thread", [this] { finish(); });
  while (isAlive());
}

bool AlternatingThread::start(char const* name, std::function<void()> body) {
  if (isAlive()) return false;
  if (m_thread.joinable()) m_thread.join();  // an earlier one that ended by itself

  auto const setEnded = [this](bool ended) {
    std::lock_guard const guard(m_lock);
    m_ended = m_ownersTurn = ended;
    m_finishing = false;
    m_turn.notify_all();
  };
  setEnded(false);
  try {
    m_thread = std::thread([setEnded, name = std::string(name).substr(0, 15), body = std::move(body)]() mutable {
      pthread_setname_np(pthread_self(), name.c_str());
      runReporting("A thread", std::exchange(body, nullptr));  // what the body holds is gone before the end is seen
      setEnded(true);
    });
  } catch (std::exception const&) {  // no memory or no more threads
    setEnded(true);
    return false;
  }
  waitForTurn();
  return true;
}

bool AlternatingThread::resume() {
  {
    std::lock_guard const guard(m_lock);
    if (m_ended || m_calling) return false;
    m_ownersTurn = false;
    m_turn.notify_all();
  }
  waitForTurn();
  return true;
}

void AlternatingThread::finish() {
  {
    std::lock_guard const guard(m_lock);
    m_finishing = true;
    if (m_calling) return;
  }
  resume();
  if (m_thread.joinable()) m_thread.join();
}

bool AlternatingThread::isAlive() const {
  std::lock_guard const guard(m_lock);
  return !m_ended;
}

// The owner's side: waits until the thread has yielded or ended, and runs the functions that it hands over meanwhile.
void AlternatingThread::waitForTurn() {
  std::unique_lock guard(m_lock);
  for (;;) {
    m_turn.wait(guard, [this] { return m_ownersTurn; });
    if (!m_function) return;

    std::function<void()> const& function = *std::exchange(m_function, nullptr);
    m_calling = true;
    guard.unlock();
    struct Called {  // also when the function throws; the turn then stays with the owner
      AlternatingThread& thread;
      std::unique_lock<std::mutex>& guard;
      ~Called() {
        guard.lock();
        thread.m_calling = false;
      }
    };
    {
      Called const called{*this, guard};
      function();
    }
    m_ownersTurn = false;
    m_turn.notify_all();
  }
}

bool AlternatingThread::yield() {
  std::unique_lock guard(m_lock);
  if (m_finishing) return false;
  m_ownersTurn = true;
  m_turn.notify_all();
  m_turn.wait(guard, [this] { return !m_ownersTurn; });
  return !m_finishing;
}

void AlternatingThread::call(std::function<void()> const& function) {
  std::unique_lock guard(m_lock);
  m_function = &function;
  m_ownersTurn = true;
  m_turn.notify_all();
  m_turn.wait(guard, [this] { return !m_ownersTurn; });
}

}
