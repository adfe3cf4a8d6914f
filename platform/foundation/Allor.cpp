#include "platform/foundation/Allor.h"
#include <new>

// Kind, hint and place are for hosts that sort their memory or note who asked. This one takes everything from the
// common heap.
void* Allor::Native::allo(int, std::size_t size, void*) { return ::operator new(size); }
void* Allor::Native::dbg_allo(int kind, std::size_t size, void* hint, char const*, int) {
  return allo(kind, size, hint);
}
void Allor::Native::deallo(void* memory) { ::operator delete(memory); }
