#pragma once
#include <exception>
#include <mutex>
#include <tbb/blocked_range.h>
#include <tbb/partitioner.h>
#include <tbb/task_group.h>
#include <thread>
#include <vector>

// The thread sanitizer doesn't see how the threads of the packaged oneTBB wait for each other. Builds for it find this
// file first, run parallel loops on plain threads, and so learn of every race in a loop's body.
namespace tbb {

template<class Range, class Body, class... Rest>
requires std::is_class_v<Range>
void parallel_for(Range const& range, Body const& body, Rest&&...) {
  std::vector<Range> pieces{range};
  for (std::size_t i = 0; i < pieces.size() && pieces.size() < 8; ++i)
    if (pieces[i].is_divisible()) {
      Range const half(pieces[i], split());
      pieces.push_back(half);
    }

  std::mutex lock;
  std::exception_ptr thrown;
  std::vector<std::thread> threads;
  for (Range const& piece : pieces)
    threads.emplace_back([&] {
      try {
        body(piece);
      } catch (...) {
        std::lock_guard const guard(lock);
        thrown = std::current_exception();
      }
    });
  for (std::thread& thread : threads) thread.join();
  if (thrown) std::rethrow_exception(thrown);
}

template<class Index, class Function> void parallel_for(Index first, Index last, Function const& function) {
  parallel_for(blocked_range<Index>(first, last), [&](blocked_range<Index> const& range) {
    for (Index i = range.begin(); i != range.end(); ++i) function(i);
  });
}

}
