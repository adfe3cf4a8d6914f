#include "Mesh.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>
#include <vector>

GPolyMesh* makeMesh(std::span<XYZ const> points, std::span<Triangle const> triangles) {
  constexpr double leastCosine = 0.9;  // where the surface turns by less than 25 degrees, it counts as smooth
  // The corners of all triangles are counted in a row, and the side that begins at each has its number.
  int const numCorners = 3 * int(triangles.size());
  auto const next = [](int corner) { return corner % 3 == 2 ? corner - 2 : corner + 1; };
  auto const pointAt = [&](int corner) -> XYZ const& { return points[triangles[corner / 3][corner % 3]]; };

  std::vector<XYZ> normals;  // zero for triangles without an area
  for (Triangle const& t : triangles)
    (points[t[1]] - points[t[0]]).cross(points[t[2]] - points[t[0]]).unit(&normals.emplace_back());
  auto const hasArea = [&](int corner) { return !normals[corner / 3].isZero(); };

  // Many files repeat points, some for each triangle: neighbours are found by the places of their sides, but for noise.
  using Place = std::array<double, 3>;
  auto const placeAt = [&](int corner) -> Place {
    XYZ const p = 65536 * pointAt(corner);
    return {std::round(p.x), std::round(p.y), std::round(p.z)};
  };
  std::vector<std::pair<std::pair<Place, Place>, int>> sides;  // with the places of both ends
  for (int side = 0; side < numCorners; ++side)
    if (hasArea(side)) sides.push_back({std::minmax({placeAt(side), placeAt(next(side))}), side});
  std::ranges::sort(sides);

  constexpr int ends = -1, turns = -2;            // the surface, at a side
  std::vector<int> neighbours(numCorners, ends);  // the same sides of the next triangles
  auto const join = [&](int side, int other) {
    double const cosine = normals[side / 3].dot(normals[other / 3]);
    bool const runsTheSameWay = placeAt(side) == placeAt(other), isBackOfSheet = cosine <= -leastCosine;
    if (neighbours[side] != ends || neighbours[other] != ends || runsTheSameWay || isBackOfSheet) return;
    neighbours[side] = cosine >= leastCosine ? other : turns;
    neighbours[other] = cosine >= leastCosine ? side : turns;
  };
  // There are four where thin sheets are given from both sides, or shapes touch: each goes on in the next one of the
  // file. Damaged files have any number.
  for (auto a = sides.begin(); a != sides.end(); ++a)
    for (auto b = a + 1; b != sides.end() && b->first == a->first && b < a + 8; ++b) join(a->second, b->second);

  GPolyMesh* const node = new GPolyMesh;
  int const size = numCorners > 65534 ? FTO_Big : 0;
  // In national coordinates neighbouring floats lie more than a foot apart.
  FacetedTopology& mesh = node->getFacetedTopologyForWrite(FTO_DoublePoints | FTO_EdgeVisFlags | size);

  // Where the surface is smooth, the corners round a point share it and its normal: light goes softly over them. Each
  // counts by its angle, so that it doesn't matter how a square is divided.
  std::vector<int> shared(numCorners, -1), fan;
  for (int first = 0; first < numCorners; ++first) {
    if (shared[first] >= 0) continue;
    XYZ const& p = pointAt(first);
    XYZ normal;
    fan = {first};
    for (std::size_t i = 0; i < fan.size(); ++i) {
      int const corner = fan[i], after = next(corner), before = next(after);
      if (shared[corner] >= 0) continue;
      shared[corner] = mesh.numPoints();
      XYZ const toAfter = pointAt(after) - p, toBefore = pointAt(before) - p;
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
