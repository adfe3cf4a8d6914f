#include "Mesh.h"
#include "platform/geometry/Vec.h"
#include <map>
#include <vector>

GPolyMesh* makeMesh(std::span<XYZ const> points, std::span<Triangle const> triangles) {
  constexpr double leastCosine = 0.9;  // where the surface turns by less than 25 degrees, it counts as smooth
  // The corners of all triangles are counted in a row, and the side that begins at each has its number.
  int const numCorners = 3 * int(triangles.size());
  auto const next = [](int corner) { return corner % 3 == 2 ? corner - 2 : corner + 1; };
  auto const pointAt = [&](int corner) { return triangles[corner / 3][corner % 3]; };

  std::vector<XYZ> normals;
  for (Triangle const& t : triangles)
    (points[t[1]] - points[t[0]]).cross(points[t[2]] - points[t[0]]).unit(&normals.emplace_back());
  std::map<std::pair<int, int>, int> sides;  // from point to point. The neighbour's runs the other way
  for (int side = 0; side < numCorners; ++side) sides[{pointAt(side), pointAt(next(side))}] = side;
  std::vector<int> neighbours(numCorners, -1);  // the same sides of the next triangles. -1: the surface ends or turns
  for (int side = 0; side < numCorners; ++side) {
    auto const found = sides.find({pointAt(next(side)), pointAt(side)});
    if (found != sides.end() && normals[side / 3].dot(normals[found->second / 3]) >= leastCosine)
      neighbours[side] = found->second;
  }

  GPolyMesh* const node = new GPolyMesh;
  int const size = numCorners > 65534 ? FTO_Big : 0;
  // In national coordinates neighbouring floats lie more than a foot apart.
  FacetedTopology& mesh = node->getFacetedTopologyForWrite(FTO_DoublePoints | FTO_EdgeVisFlags | size);

  // Where the surface is smooth, the corners round a point share it and its normal: light goes softly over them. Each
  // counts by its angle, so that it doesn't matter how a square is divided.
  std::vector<int> shared(numCorners, -1), fan;
  for (int first = 0; first < numCorners; ++first) {
    if (shared[first] >= 0) continue;
    XYZ const& p = points[pointAt(first)];
    XYZ normal;
    fan = {first};
    for (std::size_t i = 0; i < fan.size(); ++i) {
      int const corner = fan[i], after = next(corner), before = next(after);
      if (shared[corner] >= 0) continue;
      shared[corner] = mesh.numPoints();
      XYZ const toAfter = points[pointAt(after)] - p, toBefore = points[pointAt(before)] - p;
      normal = normal + vecAngle(toAfter.data(), toBefore.data()) * normals[corner / 3];
      if (int const side = neighbours[corner]; side >= 0) fan.push_back(next(side));
      if (int const side = neighbours[before]; side >= 0) fan.push_back(side);
    }
    mesh.addPoint({p.x, p.y, p.z}, normal.data(), true, nullptr, 2);
  }
  for (int corner = 0; corner < numCorners; corner += 3) {
    char visibleSides = 0;
    for (int i = 0; i < 3; ++i) visibleSides |= (neighbours[corner + i] < 0) << i;
    mesh.addFacet(&shared[corner], nullptr, &visibleSides);
  }
  return node;
}
