/*
 * Keeps a pointer to the one registered object, which it doesn't own, and answers for it while
 * there is none.
 */
#include "Standard/GraphicsHigherDLLAccess.h"
#include "platform/diagnostics/Diagnostics.h"

namespace {
constinit DLLAccess_HaldorFoundation* s_instance = nullptr;
}

DLLAccess_HaldorFoundation* DLLAccess_HaldorFoundation::getInstance() { return s_instance; }

DLLAccess_HaldorFoundation::DLLAccess_HaldorFoundation() {
  if (s_instance)
    dbgWarn(10, "Standard/GraphicsHigherDLLAccess", "Multiple instances of DLLAccess_HaldorFoundation detected.");
  else s_instance = this;
}

DLLAccess_HaldorFoundation::~DLLAccess_HaldorFoundation() {
  // An object that was never registered, such as a copy, leaves the registered one in place.
  if (s_instance == this) s_instance = nullptr;
}

bool gfx::isNodeVisible(GNode const& node, DBView const* view) {
  return !view || !s_instance || s_instance->isNodeVisible(node, view);
}
