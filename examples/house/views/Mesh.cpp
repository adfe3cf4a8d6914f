#include "Mesh.h"
#include "platform/geometry/Vec.h"
#include <cmath>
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
  // The same sides of the next triangles, or that the surface ends or turns there. Some triangles have no area.
  constexpr int ends = -1, turns = -2;
  std::vector<int> neighbours(numCorners, ends);
  auto const hasArea = [&](int corner) { return !normals[corner / 3].isZero(); };
  auto const join = [&](auto const& cornerAt) {
    std::multimap<std::pair<decltype(cornerAt(0)), decltype(cornerAt(0))>, int> sides;  // the neighbour's runs back
    for (int side = 0; side < numCorners; ++side)
      if (neighbours[side] == ends && hasArea(side)) sides.insert({{cornerAt(side), cornerAt(next(side))}, side});
    std::vector<bool> isTaken(numCorners);
    for (int side = 0; side < numCorners; ++side) {
      if (neighbours[side] != ends || !hasArea(side)) continue;
      // Of several the surface goes on where it turns least: thin sheets are often given from both sides. Of those that
      // are given twice each goes on by itself. There are more than a few in damaged files only.
      double highest = -2;
      int numLeft = 8;
      auto const [first, last] = sides.equal_range({cornerAt(next(side)), cornerAt(side)});
      for (auto other = first; other != last && numLeft-- > 0; ++other) {
        double const cosine = normals[side / 3].dot(normals[other->second / 3]) - 1e-6 * isTaken[other->second];
        if (cosine <= highest) continue;
        highest = cosine;
        neighbours[side] = cosine >= leastCosine ? other->second : turns;
      }
      if (neighbours[side] >= 0) isTaken[neighbours[side]] = true;
    }
  };
  join(pointAt);
  // Many files repeat points, some for each triangle. What ends at one goes on at the others in the same place.
  join([&](int corner) {
    XYZ const p = 65536 * points[pointAt(corner)];
    return std::array{std::round(p.x), std::round(p.y), std::round(p.z)};
  });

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
    for (int i = 0; i < 3; ++i) visibleSides |= (neighbours[corner + i] < 0 && hasArea(corner)) << i;
    mesh.addFacet(&shared[corner], nullptr, &visibleSides);
  }
  return node;
}
