#pragma once
#include "platform/geometry/XYZ.h"
struct Trf;
class Plane;  // the application's own; only its pointer passes through

// Clip plane: what lies on the side of the normal is kept. Two entries of an Arr<double[3]> are the same memory
struct SimplePlane {
  XYZ point, normal;  // the normal has length 1
  // The moved plane. Its normal is unit again and shows to the image of the kept side, after mirrored and uneven
  // transforms too.
  void transform(Trf const& trf);
};
static_assert(sizeof(SimplePlane) == 48);
