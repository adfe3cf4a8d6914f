/*
 * Fills meshes from plain lists of points and triangles. The torus works out a grid of points,
 * splits each cell into two triangles and hands both lists to the general function.
 */
#pragma once
#include "GNodes/Meshes/GPolyMesh.h"
#include "platform/geometry/XYZ.h"
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

using Facets = std::vector<std::array<int, 3>>;

// Appends to the mesh. visFlags: for each facet, or none
inline void addTo(GPolyMesh& mesh, std::vector<XYZ> const& points, Facets const& facets,
                  std::vector<char> const& visFlags = {}) {
  FacetedTopology& topology = mesh.getFacetedTopologyForWrite(visFlags.empty() ? 0 : FTO_EdgeVisFlags);
  if (topology.numPoints() == 0) topology.setNormalsFlag(NF_OnePerFacet, nullptr, false);
  for (XYZ const& p : points) {
    double const point[3] = {p.x, p.y, p.z}, uv[2] = {p.x, p.y};
    topology.addPoint(point, nullptr, false, uv, 2);
  }
  // The indices go on as they are; the number of points already in the mesh is not added.
  // visFlags, if given, needs an entry for each facet.
  for (std::size_t i = 0; i < facets.size(); ++i)
    topology.addFacet(facets[i].data(), nullptr, visFlags.empty() ? nullptr : &visFlags[i]);
}

// Round the z axis, the tube as thick as the hole in its middle is wide
inline void addTorus(GPolyMesh& mesh, double radius, int numRound, int numAcross) {
  std::vector<XYZ> points;
  Facets facets;
  for (int i = 0; i < numRound; ++i)
    for (int k = 0; k < numAcross; ++k) {
      double const a = 2 * std::numbers::pi * i / numRound, b = 2 * std::numbers::pi * k / numAcross;
      // With a radius of 3 the tube has a radius of 1, and r goes from 4 on the outside to 2 on
      // the inside.
      double const r = radius * (1 + std::cos(b) / 3);
      points.emplace_back(r * std::cos(a), r * std::sin(a), radius * std::sin(b) / 3);
      // Wraps in both directions, so the last ring joins the first without doubled points. With 4
      // round and 3 across, at(1, 1) of the last cell is 4 % 4 * 3 + 3 % 3 = 0.
      auto const at = [&](int di, int dk) { return (i + di) % numRound * numAcross + (k + dk) % numAcross; };
      facets.push_back({at(0, 0), at(1, 0), at(1, 1)});
      facets.push_back({at(0, 0), at(1, 1), at(0, 1)});
    }
  addTo(mesh, points, facets);
}
