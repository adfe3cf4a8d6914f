#pragma once
#include "GNodes/Meshes/GPolyMesh.h"
#include "platform/geometry/XYZ.h"
#include <array>
#include <span>

using Triangle = std::array<int, 3>;  // numbers of points, counter-clockwise seen from outside

// An imported shape, in the first material until another one is set (setMaterialID). Of its triangles only those sides
// are drawn where the surface ends or turns; elsewhere it looks round.
GPolyMesh* makeMesh(std::span<XYZ const> points, std::span<Triangle const> triangles);
