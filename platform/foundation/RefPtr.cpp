#include "platform/foundation/RefPtr.h"
#include "platform/foundation/Diagnostics.h"

void gfx::reportNegativeCount() { dbgCrash("Tasks/ThreadSafe", "A reference count fell below 0."); }
