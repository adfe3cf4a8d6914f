#include "tests/support/Allocations.h"

static thread_local std::size_t t_numAllocations = 0;

std::size_t gfx::numAllocations() { return t_numAllocations; }

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)

// The program's own functions come before those of the C library, for all libraries too.
extern "C" {
void* __libc_malloc(std::size_t size);
void* __libc_calloc(std::size_t count, std::size_t size);
void* __libc_realloc(void* memory, std::size_t size);
void* malloc(std::size_t size) {
  ++t_numAllocations;
  return __libc_malloc(size);
}
void* calloc(std::size_t count, std::size_t size) {
  ++t_numAllocations;
  return __libc_calloc(count, size);
}
void* realloc(void* memory, std::size_t size) {
  ++t_numAllocations;
  return __libc_realloc(memory, size);
}
}

#endif
