#include "platform/diagnostics/DebugMode.h"

namespace DebugModes {
constinit DebugMode StableAllocationSequence("StableAllocationSequence", 0, "Nothing is opened in the background.");
constinit DebugMode useMTextHeight("useMTextHeight", 0, "Text heights are measured on the capital M.");
constinit DebugMode nullGLineDirVecWarning("nullGLineDirVecWarning", 0,
                                           "No warning about lines with a zero direction.");
}

namespace gfx {
namespace {

std::vector<DebugModes::DebugMode*>& allModes() {
  static std::vector<DebugModes::DebugMode*>& modes = *new std::vector<DebugModes::DebugMode*>;
  return modes;
}

DebugModes::DebugMode* const s_hostModes[] = {&DebugModes::StableAllocationSequence, &DebugModes::useMTextHeight,
                                              &DebugModes::nullGLineDirVecWarning};
DebugModeTable const s_table(s_hostModes);

}

DebugModeTable::DebugModeTable(std::span<DebugModes::DebugMode* const> modes) {
  allModes().insert(allModes().end(), modes.begin(), modes.end());
}

std::vector<DebugModes::DebugMode*> debugModes() { return allModes(); }

}
