#pragma once
#include <cstdint>

// What a face lies on. The numbers, from 0 on, are stored
enum SurfaceType : std::int32_t {
  Surf_Undefined,
  Surf_Plane,
  Surf_Cylinder,
  Surf_Cone,
  Surf_Revolution,
  Surf_Ruled,
  Surf_Hermite,
  Surf_Shared,
  Surf_Nurbs,
  Surf_Offset
};

class AString;
void getSurfTypeStr(SurfaceType type, AString& name);  // "Surface of revolution". Others: a report, and "Unknown"
