#pragma once
#include <atomic>
#include <chrono>
#include <memory>
class CostAccumulator;

class Task {
public:
  virtual ~Task() = default;
  virtual void produceResults() = 0;                                                // the work
  virtual CostAccumulator& getCostAccumulator() const = 0;                          // books the time of each run
  bool isCancelled() const { return m_cancelled.load(std::memory_order_relaxed); }  // ask it between steps, and return
private:
  friend class TaskRunHandle;
  friend struct ManageThreadPool;
  std::atomic<bool> m_cancelled{false};
};

// One run of a task, held by whoever needs it to end. The destructor (and assigning over it) cancels and waits, on
// every path, exceptions included.
class TaskRunHandle {
public:
  TaskRunHandle() noexcept;  // no run
  TaskRunHandle(TaskRunHandle&&) noexcept;
  TaskRunHandle& operator=(TaskRunHandle&&) noexcept;
  ~TaskRunHandle();

  explicit operator bool() const;  // holds a run, also one that has ended
  void cancel();                   // isCancelled() is true from now on; a run that hasn't begun never begins
  // For its end, without cancelling. Afterwards all that the task wrote is visible here.
  // A run that hasn't begun yet is done by the waiting thread: workers that wait for each other's tasks would leave
  // nobody to do them.
  void wait();
  // False: still running. Real time. An empty handle never makes anybody wait
  bool wait(std::chrono::milliseconds limit);

private:
  friend struct ManageThreadPool;
  struct Run;
  std::shared_ptr<Task> m_task;
  std::shared_ptr<Run> m_run;
};

struct ManageThreadPool {
  // Starts the task on a free worker. Empty handle: none is free, do the work yourself. One run of a task at a time; it
  // may run again after its end.
  static TaskRunHandle tryInhabitWorker(std::shared_ptr<Task> task);
  static int getNumWorkers();  // processors - 1, at least 1; at most Options::poolWorkers
};
