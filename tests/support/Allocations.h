#pragma once
#include <cstddef>

namespace gfx {

std::size_t numAllocations();  // of this thread so far. Always 0 under sanitizers, which allocate in their own way

template<class F> std::size_t countAllocations(F const& call) {
  std::size_t const before = numAllocations();
  call();
  return numAllocations() - before;
}

// While it lives, one allocation of ours fails, on any thread, or all from that one on. Those of other libraries don't:
// some end the program then. Under sanitizers arrays (Arr) always get theirs.
class FailingAllocation {
public:
  explicit FailingAllocation(int number, bool isForGood = false);  // 1: the next one
  FailingAllocation(FailingAllocation const&) = delete;
  ~FailingAllocation();
  int numLeft() const;  // until it fails; 0 or less: it has
};

}
