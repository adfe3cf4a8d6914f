#pragma once
#include <cstdint>

enum SurfaceType : std::int32_t { Surf_Undefined, Surf_Plane, Surf_Cylinder, Surf_Cone, Surf_Revolution, Surf_Ruled, Surf_Hermite, Surf_Shared, Surf_Nurbs, Surf_Offset };  // 0 ... 9
