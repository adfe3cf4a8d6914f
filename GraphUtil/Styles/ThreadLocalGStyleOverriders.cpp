/*
 * Gives each thread its own overriders, made on the first call.
 */
#include "GraphUtil/Styles/ThreadLocalGStyleOverriders.h"

ThreadLocalGStyleOverriders& getThreadLocalGStyleOverriders() {
  thread_local ThreadLocalGStyleOverriders overriders;
  return overriders;
}
