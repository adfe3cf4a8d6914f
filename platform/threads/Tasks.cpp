#include "platform/threads/Tasks.h"
#include "platform/diagnostics/CostAccumulator.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/services/Options.h"
#include <algorithm>
#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <pthread.h>
#include <string>
#include <tbb/global_control.h>
#include <tbb/info.h>
#include <thread>

namespace {

int availableWorkers() { return std::max(tbb::info::default_concurrency() - 1, 1); }

void reportError(std::exception_ptr const& error) {
  if (!error) return;
  std::string text = "of an unknown type";
  try {
    std::rethrow_exception(error);
  } catch (std::exception const& exception) { text = exception.what(); } catch (...) {
  }
  dbgWarn(8, "Tasks/Task", "A background task ended with an exception: %s", text.c_str());
}

}

// Shared by the handle and the worker. Has a plain pointer to the task: the last reference to that must not die on a
// worker, after its owner believed that all was over.
struct TaskRunHandle::Run {
  struct Pool {
    std::mutex lock;
    std::condition_variable filled;
    std::deque<std::shared_ptr<Run>> queue;
    int accepted = 0;    // runs that haven't ended
    int numThreads = 0;  // never fewer than accepted runs

    void work() {
      for (;;) {
        std::unique_lock guard(lock);
        filled.wait(guard, [this] { return !queue.empty(); });
        std::shared_ptr<Run> const next = std::move(queue.front());
        queue.pop_front();
        guard.unlock();
        next->work();
      }
    }
  };
  static Pool& pool() {
    static Pool* pool = new Pool;  // never destroyed: static destructors end tasks too
    // A child process has none of the threads, and whoever held the lock may be one of them. It begins a new pool.
    [[maybe_unused]] static int const registered = pthread_atfork(nullptr, nullptr, [] { pool = new Pool; });
    return *pool;
  }

  explicit Run(Task* toRun) : task(toRun) {}

  // False: no worker is free.
  static bool enqueue(std::shared_ptr<Run> const& run) {
    std::lock_guard const guard(pool().lock);
    if (pool().accepted >= ManageThreadPool::getNumWorkers()) return false;
    if (pool().accepted == pool().numThreads) {
      try {
        std::thread([] { pool().work(); }).detach();
      } catch (std::exception const&) {  // no memory or no more threads
        // TBB would end the program when its loops are refused one, too.
        static tbb::global_control const alone(tbb::global_control::max_allowed_parallelism, 1);
        return false;
      }
      ++pool().numThreads;
    }
    pool().queue.push_back(run);
    ++pool().accepted;
    pool().filled.notify_one();
    return true;
  }

  // Whoever comes first does the work: a worker, or a thread that waits for it.
  void work() {
    {
      std::lock_guard const guard(lock);
      if (state != Waiting) return;
      state = Running;
    }
    std::exception_ptr thrown;
    try {
      CostAccumulator::Scope const scope(task->getCostAccumulator());
      task->produceResults();
    } catch (...) { thrown = std::current_exception(); }
    std::lock_guard const guard(lock);
    error = std::move(thrown);
    end();
  }

  // Needs the lock.
  void end() {
    {
      // Counted down before the end is seen, or a task that is started again at once would be refused.
      std::lock_guard const guard(ownPool.lock);
      --ownPool.accepted;
    }
    state = Ended;
    ended.notify_all();
  }

  Task* const task;
  Pool& ownPool = pool();  // a child process that drops the run has another one
  std::mutex lock;
  std::condition_variable ended;
  enum { Waiting, Running, Ended } state = Waiting;
  std::exception_ptr error;  // for the next who waits
};

TaskRunHandle::TaskRunHandle() noexcept = default;
TaskRunHandle::TaskRunHandle(TaskRunHandle&&) noexcept = default;

TaskRunHandle& TaskRunHandle::operator=(TaskRunHandle&& other) noexcept {
  TaskRunHandle const old(std::move(*this));  // cancelled and waited for at the end of this function
  m_task = std::move(other.m_task);
  m_run = std::move(other.m_run);
  return *this;
}

TaskRunHandle::~TaskRunHandle() {
  cancel();
  wait();
}

TaskRunHandle::operator bool() const { return m_run != nullptr; }

void TaskRunHandle::cancel() {
  if (!m_run) return;
  std::lock_guard const guard(m_run->lock);
  if (m_run->state == Run::Ended) return;  // the task may have another run by now
  m_task->m_cancelled = true;
  if (m_run->state == Run::Waiting) m_run->end();
}

void TaskRunHandle::wait() {
  if (!m_run) return;
  m_run->work();
  std::unique_lock guard(m_run->lock);
  m_run->ended.wait(guard, [this] { return m_run->state == Run::Ended; });
  std::exception_ptr const error = std::exchange(m_run->error, nullptr);
  guard.unlock();
  reportError(error);
}

bool TaskRunHandle::wait(std::chrono::milliseconds limit) {
  if (!m_run) return true;
  {
    std::unique_lock guard(m_run->lock);
    if (!m_run->ended.wait_for(guard, limit, [this] { return m_run->state == Run::Ended; })) return false;
  }
  wait();  // reports what the task threw
  return true;
}

TaskRunHandle ManageThreadPool::tryInhabitWorker(std::shared_ptr<Task> task) {
  TaskRunHandle handle;
  if (!task) return handle;
  auto run = std::make_shared<TaskRunHandle::Run>(task.get());
  task->m_cancelled = false;
  if (!TaskRunHandle::Run::enqueue(run)) return handle;
  handle.m_task = std::move(task);
  handle.m_run = std::move(run);
  return handle;
}

int ManageThreadPool::getNumWorkers() {
  int const atMost = getOptions().poolWorkers;
  return atMost < 0 ? availableWorkers() : std::min(availableWorkers(), atMost);
}
