#pragma once
#include <cstddef>

namespace gfx {

std::size_t numAllocations();  // of this thread so far. Always 0 under sanitizers, which allocate in their own way

template<class F> std::size_t countAllocations(F const& call) {
  std::size_t const before = numAllocations();
  call();
  return numAllocations() - before;
}

}
