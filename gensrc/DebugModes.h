#pragma once
#include "platform/diagnostics/DebugMode.h"

// To ask one: if (DebugModes::GfxDrawBBoxes.isOn()) ...
namespace DebugModes {

#define DEBUG_MODE(name, category, description) extern DebugMode name;
#include "gensrc/DebugModes.def"
#undef DEBUG_MODE

}
