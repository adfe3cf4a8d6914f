#pragma once
#include <cstddef>
#include <cstring>

struct WithFill {};  // new (WithFill()) T: the memory is 0xCD before the constructor runs. createObject uses it

namespace Allor {
struct Native {
  // The library always passes 1 as kind and null as hint. std::bad_alloc when there is no memory
  static void* allo(int kind, std::size_t size, void* hint);
  static void* dbg_allo(int kind, std::size_t size, void* hint, char const* file, int line);
  static void deallo(void* memory);  // null is ignored
};
}

#define CLASS_ALLOCATION                                                                         \
  static void* operator new(std::size_t size) { return Allor::Native::allo(1, size, nullptr); }  \
  static void* operator new(std::size_t size, WithFill const&) {                                 \
    return std::memset(Allor::Native::allo(1, size, nullptr), 0xCD, size);                       \
  }                                                                                              \
  static void* operator new(std::size_t, void* place) { return place; }                          \
  static void* operator new(std::size_t size, char const* file, int line) {                      \
    return Allor::Native::dbg_allo(1, size, nullptr, file, line);                                \
  }                                                                                              \
  static void operator delete(void* memory) { Allor::Native::deallo(memory); }                   \
  static void operator delete(void* memory, WithFill const&) { Allor::Native::deallo(memory); }  \
  static void operator delete(void*, void*) {}                                                   \
  static void operator delete(void* memory, char const*, int) { Allor::Native::deallo(memory); } \
  static_assert(true)
