#include "Mesh.h"
#include <map>
#include <vector>

GPolyMesh* makeMesh(std::span<XYZ const> points, std::span<Triangle const> triangles) {
  constexpr double leastCosine = 0.9;  // where the surface turns by less than 25 degrees, it counts as smooth
  std::vector<XYZ> normals;
  std::map<std::pair<int, int>, int> sides;  // from point to point: whose it is. The neighbour's runs the other way
  for (Triangle const& t : triangles) {
    for (int i = 0; i < 3; ++i) sides[{t[i], t[(i + 1) % 3]}] = int(normals.size());
    (points[t[1]] - points[t[0]]).cross(points[t[2]] - points[t[0]]).unit(&normals.emplace_back());
  }
  auto const isCrease = [&](XYZ const& normal, int from, int to) {
    auto const neighbour = sides.find({to, from});
    return neighbour == sides.end() || normal.dot(normals[neighbour->second]) < leastCosine;
  };

  GPolyMesh* const node = new GPolyMesh;
  int const size = points.size() > 65534 ? FTO_Big : 0;
  // In national coordinates neighbouring floats lie more than a foot apart.
  FacetedTopology& mesh = node->getFacetedTopologyForWrite(FTO_DoublePoints | FTO_EdgeVisFlags | size);
  mesh.setNormalsFlag(NF_OnePerFacet, nullptr, false);
  for (XYZ const& p : points) mesh.addPoint({p.x, p.y, p.z}, nullptr, false, nullptr, 2);
  for (std::size_t k = 0; k < triangles.size(); ++k) {
    Triangle const& t = triangles[k];
    char visibleSides = 0;
    for (int i = 0; i < 3; ++i) visibleSides |= isCrease(normals[k], t[i], t[(i + 1) % 3]) << i;
    mesh.addFacet(t.data(), normals[k].data(), &visibleSides);
  }
  return node;
}
