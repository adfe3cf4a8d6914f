/*
 * Checks tasks on the worker pool and a thread that takes turns with its owner. A Job wraps a
 * function as a task, tryInhabitWorker() either starts it or refuses at once, and the returned
 * handle waits for it, cancels it or ends it by being dropped. An AlternatingThread runs only
 * while its owner waits in start(), resume() or finish(), and the owner runs again at a yield(), a
 * call() or the end. Some tests also take threads away, by a ban on new ones or by a fork.
 */
#include "platform/diagnostics/CostAccumulator.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/services/Options.h"
#include "platform/threads/AlternatingThread.h"
#include "platform/threads/Tasks.h"
#include "platform/threads/Threads.h"
#include "tests/support/HostTest.h"
#include "tests/support/NoThreads.h"
#include <functional>
#include <latch>
#include <optional>
#include <stdexcept>
#include <sys/wait.h>
#include <tbb/global_control.h>
#include <tbb/parallel_for.h>
#include <unistd.h>

namespace {

// All jobs share this account and hand out a reference to it, so it has to outlive them.
CostAccumulator s_account("Test::Task");

class Job : public Task {
public:
  explicit Job(std::function<void(Job&)> work) : m_work(std::move(work)) {}
  // Notes the thread that gave up the last reference, so a test can see where the task was
  // destroyed.
  ~Job() override {
    if (destroyedOn) *destroyedOn = std::this_thread::get_id();
  }
  void produceResults() override { m_work(*this); }
  CostAccumulator& getCostAccumulator() const override { return s_account; }
  std::thread::id* destroyedOn = nullptr;
private:
  std::function<void(Job&)> m_work;
};

std::shared_ptr<Job> job(std::function<void(Job&)> work) { return std::make_shared<Job>(std::move(work)); }

// Runs until it is cancelled. The latch opens when it has begun.
std::shared_ptr<Job> endlessJob(std::latch& begun) {
  // The latch is captured by reference and must outlive the job. The work ends only by
  // cancellation, so a plain wait() without cancel() would never return.
  return job([&begun](Job& self) {
    begun.count_down();
    while (!self.isCancelled()) std::this_thread::yield();
  });
}

class Tasks : public HostTest {};

TEST_F(Tasks, ResultsAreThereAfterWaiting) {
  int result = 0;
  auto const task = job([&](Job&) { ++result; });
  // The counter is a plain int. So wait() must make the worker's write visible here, and the pool
  // must be done with the task when it returns, or the next start would collide with the last run.
  for (int round = 1; round <= 1000; ++round) {  // the same task again, each time at once
    TaskRunHandle run = ManageThreadPool::tryInhabitWorker(task);
    ASSERT_TRUE(run);
    run.wait();
    ASSERT_EQ(result, round);
  }
}

TEST_F(Tasks, RefusesMoreThanThereAreWorkers) {
  getOptionsForWrite().poolWorkers = 1;
  ASSERT_EQ(ManageThreadPool::getNumWorkers(), 1);
  std::latch begun(1);
  TaskRunHandle first = ManageThreadPool::tryInhabitWorker(endlessJob(begun));
  ASSERT_TRUE(first);
  // The only worker is taken, even if its job hasn't begun yet. The pool refuses the second task
  // rather than queueing it.
  EXPECT_FALSE(ManageThreadPool::tryInhabitWorker(job([](Job&) {})));
  begun.wait();
  EXPECT_FALSE(first.wait(std::chrono::milliseconds(1)));
  first.cancel();
  first.wait();
  EXPECT_TRUE(first.wait(std::chrono::milliseconds(0)));
  // The finished job has given its place back, so a new task is accepted.
  EXPECT_TRUE(ManageThreadPool::tryInhabitWorker(job([](Job&) {})));

  getOptionsForWrite().poolWorkers = 0;
  // A refused start gives an empty handle. Cancelling and waiting do nothing on it, and the timed
  // wait returns true at once instead of after 1000 seconds.
  TaskRunHandle none = ManageThreadPool::tryInhabitWorker(job([](Job&) {}));
  EXPECT_FALSE(none);
  none.cancel();
  none.wait();
  EXPECT_TRUE(none.wait(std::chrono::milliseconds(1000000)));
}

// In a process of its own, where none has started yet.
TEST_F(Tasks, AreRefusedWhenTheSystemGivesNoThreads) {
  // This style runs the test program anew for the statement, so no worker from an earlier test is
  // there to take the task.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto const tryOnce = [] {
    // The optional lets the ban on threads end in the middle of the function: the first attempt
    // must be refused, the second accepted.
    std::optional<NoThreads> none(std::in_place);
    bool const isRefused = !ManageThreadPool::tryInhabitWorker(job([](Job&) {}));
    none.reset();
    bool const isAccepted(ManageThreadPool::tryInhabitWorker(job([](Job&) {})));
    // TBB asks the system for no more threads, as it wouldn't survive a refusal.
    auto const numInLoops = tbb::global_control::active_value(tbb::global_control::max_allowed_parallelism);
    std::exit(isRefused && isAccepted && numInLoops == 1 ? 0 : 1);
  };
  EXPECT_EXIT(tryOnce(), testing::ExitedWithCode(0), "");
}

// Nobody but a worker does the task here, and the parent's workers aren't there.
TEST_F(Tasks, AreDoneInAChildProcess) {
  // Makes sure the parent has a worker before the fork. Only the forking thread exists in the
  // child, so the pool must start new workers there.
  ManageThreadPool::tryInhabitWorker(job([](Job&) {})).wait();
  pid_t const child = fork();
  if (child == 0) {
    TaskRunHandle run = ManageThreadPool::tryInhabitWorker(job([](Job&) {}));
    // The time limit turns a task that nobody does into a failure instead of a hang. _Exit skips
    // the exit handlers and static destructors inherited from the parent.
    std::_Exit(run && run.wait(std::chrono::seconds(10)) ? 0 : 1);
  }
  int status = -1;
  waitpid(child, &status, 0);
  EXPECT_EQ(status, 0);
}

TEST_F(Tasks, DroppedHandlesCancelAndDestroyTheTaskHere) {
  std::thread::id destroyedOn;
  std::latch begun(1);
  auto task = endlessJob(begun);
  task->destroyedOn = &destroyedOn;
  {
    // The task has to be moved in. A pointer kept here would hold the task alive beyond the end of
    // its handle.
    TaskRunHandle run = ManageThreadPool::tryInhabitWorker(std::move(task));
    begun.wait();
    // Replacing the handle cancels the endless job, waits for it and destroys it, all on this
    // thread and before the next line.
    run = TaskRunHandle();
    EXPECT_EQ(destroyedOn, std::this_thread::get_id());
  }
}

TEST_F(Tasks, ExceptionsAreReportedOnceByWhoWaits) {
  int written = 0;
  auto const task = job([&](Job&) {
    written = 5;
    throw std::runtime_error("no more points");
  });
  TaskRunHandle run = ManageThreadPool::tryInhabitWorker(task);
  // The timed wait reports the exception as well, once the task has ended. A later wait must not
  // report it again.
  while (!run.wait(std::chrono::milliseconds(1000))) {}
  std::string const report = "8 Tasks/Task: A background task ended with an exception: no more points\n";
  EXPECT_EQ(host.takeReports(), report);
  EXPECT_EQ(written, 5);
  run.wait();
  EXPECT_EQ(host.takeReports(), "");

  std::latch begun(1);
  {
    TaskRunHandle const dropped = ManageThreadPool::tryInhabitWorker(job([&](Job&) {
      begun.count_down();
      throw std::runtime_error("no more points");
    }));
    // The job must have begun before its handle is dropped, so that it surely throws. The handle's
    // destructor then makes the report.
    begun.wait();
  }
  EXPECT_EQ(host.takeReports(), report);
}

// All workers stand in a loop and wait for tasks, so nobody is left to do those but the waiting threads themselves.
TEST_F(Tasks, WorkersMayWaitForTasks) {
  int const threads = ManageThreadPool::getNumWorkers() + 1;
  std::atomic<int> arrived{0}, expected{0}, done{0};
  // The simple partitioner splits the range down to single numbers, so the body runs once for
  // each. Every thread that arrives is held until all are there or 200 ms have passed. Then the
  // workers start tasks while none of them is idle, and each wait() has to do the work itself.
  // Refused tasks aren't counted in expected.
  tbb::parallel_for(
      tbb::blocked_range<int>(0, threads),
      [&](tbb::blocked_range<int> const&) {
        ++arrived;
        // the system may lend us fewer threads
        auto const end = std::chrono::steady_clock::now() + std::chrono::milliseconds(200);
        while (arrived < threads && std::chrono::steady_clock::now() < end) std::this_thread::yield();
        if (MainThreadInfo::isInMainThread()) return;
        TaskRunHandle run = ManageThreadPool::tryInhabitWorker(job([&](Job&) { ++done; }));
        if (run) ++expected;
        run.wait();
      },
      tbb::simple_partitioner());
  EXPECT_EQ(done, expected);
}

TEST_F(Tasks, BookTheirTime) {
  CostAccumulator& account = *new CostAccumulator("Test::Account");  // stays in the list for good
  // 1.5 and 0.5 seconds add up to 2 seconds in 2 hits, which averages 1 second.
  account.add(std::chrono::milliseconds(1500));
  account.add(std::chrono::milliseconds(500));
  CostAccumulator::reportAll();
  EXPECT_NE(
      host.takeLog(gfx::LogEntry::Journal)
          .find("Journal Timer: Test::Account used 2.000000 seconds averaging 1.000000 seconds/hit for 2 hits.\n"),
      std::string::npos);
}

class Alternating : public HostTest {
protected:
  std::string steps;  // written by both threads, without a lock
  // Declared after steps, so it is destroyed first, while its function may still write to the
  // string.
  gfx::AlternatingThread thread;
};

TEST_F(Alternating, ThreadsTakeTurns) {
  EXPECT_FALSE(thread.resume());
  ASSERT_TRUE(thread.start("Drawing Thread with a long name", [&] {
    MainThreadInfo::setDrawThreadId();
    steps += MainThreadInfo::isInDrawingThread() && !MainThreadInfo::isInMainThread() ? "a" : "?";
    // yield() returns true after a resume() and false once the owner asks for the end.
    while (thread.yield()) {
      steps += "b";
      // The function runs on the owner's thread while this one waits for it, so a resume() from
      // inside is refused.
      thread.call([&] {
        steps += MainThreadInfo::isInMainThread() && !MainThreadInfo::isInDrawingThread() ? "c" : "?";
        EXPECT_FALSE(thread.resume());
      });
      steps += "d";
    }
    EXPECT_FALSE(thread.yield());  // returns at once
    // After the request to end, yield() no longer gives up the turn, but call() still reaches the
    // owner, which is waiting in finish().
    thread.call([&] { steps += "e"; });
  }));
  EXPECT_EQ(steps, "a");
  EXPECT_FALSE(thread.start("second", [] {}));
  EXPECT_TRUE(thread.resume());
  EXPECT_EQ(steps, "abcd");
  thread.finish();
  EXPECT_EQ(steps, "abcde");
  EXPECT_FALSE(thread.isAlive() || thread.resume());

  // The object can be used again after its thread has ended. The new thread must not inherit the
  // mark of the drawing thread from the old one.
  ASSERT_TRUE(thread.start("again", [&] { steps = MainThreadInfo::isInDrawingThread() ? "?" : "new"; }));
  EXPECT_EQ(steps, "new");
  EXPECT_FALSE(thread.isAlive());
}

TEST_F(Alternating, WhatAFunctionThrowsLeavesTheOwnersCall) {
  auto const fail = [] { throw std::runtime_error("no window"); };
  // Each exception leaves whichever owner's call is waiting at that moment: start(), the second
  // resume(), then finish(). The thread itself stays alive inside call() and goes on at the next
  // turn. So "a" comes with the first resume(), "b" with the third, and "c" and "d" with the
  // destructor.
  EXPECT_THROW(thread.start("thread",
                            [&] {
                              thread.call(fail);
                              steps += "a";
                              thread.yield();
                              thread.call(fail);
                              steps += "b";
                              thread.yield();
                              thread.call(fail);  // finish() gets this one, and the destructor the next
                              steps += "c";
                              thread.call(fail);
                              steps += "d";
                            }),
               std::runtime_error);
  EXPECT_TRUE(thread.isAlive());
  EXPECT_TRUE(thread.resume());
  EXPECT_EQ(steps, "a");
  EXPECT_THROW(thread.resume(), std::runtime_error);
  EXPECT_TRUE(thread.resume());
  EXPECT_EQ(steps, "ab");
  EXPECT_THROW(thread.finish(), std::runtime_error);
  EXPECT_TRUE(thread.isAlive());
  // Called by hand so that its effects can be checked within the test. A destructor can't pass on
  // the exception, so it makes a report instead.
  thread.~AlternatingThread();
  EXPECT_EQ(steps, "abcd");
  EXPECT_EQ(host.takeReports(),
            "10 Tasks/AlternatingThread: A function called by a thread ended with an exception: no window\n");
  // The fixture destroys its member again at the end, so there must be a live object in its place.
  new (&thread) gfx::AlternatingThread;
}

TEST_F(Alternating, FinishInsideAFunctionOnlyAsks) {
  thread.start("thread", [&] {
    thread.call([&] {
      // The thread is waiting for this function to return, so finish() can't wait for the thread
      // here. It only leaves the request, and the following yield() returns false. What the
      // thread's own function throws is reported and doesn't leave start().
      thread.finish();
      steps += "a";
    });
    steps += thread.yield() ? "?" : "b";
    throw std::runtime_error("at the end");
  });
  EXPECT_EQ(steps, "ab");
  EXPECT_FALSE(thread.isAlive());
  EXPECT_EQ(host.takeReports(), "10 Tasks/AlternatingThread: A thread ended with an exception: at the end\n");
}

TEST_F(Alternating, SurvivesASystemWithoutThreads) {
  {
    NoThreads const none;
    EXPECT_FALSE(thread.start("thread", [&] { steps += "?"; }));
  }
  EXPECT_FALSE(thread.isAlive() || thread.resume());
  // The failed start must leave the object usable and its function uncalled, so steps holds
  // nothing but the "a" of this one.
  EXPECT_TRUE(thread.start("thread", [&] { steps += "a"; }));
  EXPECT_EQ(steps, "a");
}

}
