/*
 * Reports an unbalanced reference count, which keeps the diagnostics header out of RefPtr.h.
 */
#include "platform/foundation/RefPtr.h"
#include "platform/diagnostics/Diagnostics.h"

void gfx::reportNegativeCount() { dbgCrash("Tasks/ThreadSafe", "A reference count fell below 0."); }
