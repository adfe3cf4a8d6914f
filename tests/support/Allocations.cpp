/*
 * Replaces operator new and, without address or thread sanitizers, malloc, calloc and realloc, to
 * count allocations per thread and make chosen ones fail. FailingAllocation sets a countdown
 * shared by all threads, and isToFail consults it.
 */
#include "tests/support/Allocations.h"
#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <dlfcn.h>
#include <link.h>
#include <new>
#include <string_view>

static thread_local std::size_t t_numAllocations = 0;
// Initialized at compile time, since allocations can come before other statics are set up.
static constinit std::atomic<int> s_numUntilFailure{0};
static constinit std::atomic<bool> s_isForGood{false};

std::size_t gfx::numAllocations() { return t_numAllocations; }

gfx::FailingAllocation::FailingAllocation(int number, bool isForGood) {
  // Set before the number, which arms the countdown for all threads.
  s_isForGood = isForGood;
  s_numUntilFailure = number;
}
gfx::FailingAllocation::~FailingAllocation() { s_numUntilFailure = 0; }
int gfx::FailingAllocation::numLeft() const { return s_numUntilFailure; }

// Others don't expect it, and some end the program then. Not pixman: regions have to hear of it.
static bool isOurs(void* caller) {
  dl_find_object found;
  if (_dl_find_object(caller, &found) != 0) return false;
  std::string_view const library = found.dlfo_link_map->l_name;
  bool const isInstalled = library.starts_with("/lib") || library.starts_with("/usr/lib");
  return !isInstalled || library.find("pixman") != library.npos;
}
static bool isToFail(void* caller) {
  // Allocations of others are let through without using up the countdown.
  if (s_numUntilFailure <= 0 || !isOurs(caller)) return false;
  if (s_isForGood && s_numUntilFailure == 1) return true;
  // From 3, two allocations succeed and the third finds 1 and fails. With isForGood the number
  // stays at 1, so later ones fail too.
  return s_numUntilFailure-- == 1;
}

// The program's own functions come before those of the libraries, for all of them.
void* operator new(std::size_t size) {
  static auto* const next = reinterpret_cast<void* (*)(std::size_t)>(dlsym(RTLD_NEXT, "_Znwm"));
  if (isToFail(__builtin_return_address(0))) throw std::bad_alloc();
  return next(size);
}

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)

extern "C" {
void* __libc_malloc(std::size_t size);
void* __libc_calloc(std::size_t count, std::size_t size);
void* __libc_realloc(void* memory, std::size_t size);
void* malloc(std::size_t size) {
  ++t_numAllocations;
  return isToFail(__builtin_return_address(0)) ? nullptr : __libc_malloc(size);
}
void* calloc(std::size_t number, std::size_t size) {
  // Counted, but never made to fail.
  ++t_numAllocations;
  return __libc_calloc(number, size);
}
void* realloc(void* memory, std::size_t size) {
  ++t_numAllocations;
  return isToFail(__builtin_return_address(0)) ? nullptr : __libc_realloc(memory, size);
}
}

#endif
