/*
 * Defines a DebugMode for each entry of DebugModes.def and hands a list of pointers to them to a
 * static DebugModeTable.
 */
#include "gensrc/DebugModes.h"

namespace DebugModes {

#define DEBUG_MODE(name, category, description) constinit DebugMode name(#name, category, description);
#include "gensrc/DebugModes.def"
#undef DEBUG_MODE

}

namespace {

constinit DebugModes::DebugMode* const all[] = {
#define DEBUG_MODE(name, category, description) &DebugModes::name,
#include "gensrc/DebugModes.def"
#undef DEBUG_MODE
};

gfx::DebugModeTable const table(all);

}
