/*
 * Converts a dot's length from feet to the caller's units; null units are reported, with feet as
 * the fallback.
 */
#include "GraphUtil/StyleTables/DotLength.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/HostTypes.h"

double getDotLength(AUnits const* units) {
  constexpr int feet = 3;
  constexpr double length = 1.0 / 576;  // 1/48 inch
  if (units) return units->getUniversalUnits(feet, length);
  dbgCrash({"GraphUtil/DotLength", 16});
  return length;
}
