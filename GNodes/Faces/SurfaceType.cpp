/*
 * Turns a surface type into a readable name by using its number as an index into a table.
 */
#include "GNodes/Faces/SurfaceType.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/AString.h"
#include <iterator>

void getSurfTypeStr(SurfaceType type, AString& name) {
  // In the order of the enum, which counts from 0: Surf_Revolution is 4 and finds names[4]. A new
  // type needs its name at the same place.
  constexpr char const* names[] = {"Undefined",
                                   "Plane",
                                   "Cylinder",
                                   "Cone",
                                   "Surface of revolution",
                                   "Ruled surface",
                                   "Hermite surface",
                                   "Shared surface (internal)",
                                   "Nurbs surface (internal)",
                                   "Offset surface"};
  bool const isKnown = type >= 0 && type < int(std::size(names));
  if (!isKnown) dbgWarn(8, "GraphUtil/SurfaceType", "Unknown surface type for getSurfTypeStr.");
  name = isKnown ? names[type] : "Unknown";
}
