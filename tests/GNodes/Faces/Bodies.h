/*
 * Helpers with which the tests build outlines, pick faces and edges of a body by index, and judge
 * its facets. facetAll gathers the triangles of all faces into one list, which volume and isClosed
 * then examine as a single surface. Both rely on neighbouring faces using the same points along
 * their common edge and on triangles that are oriented alike.
 */
#pragma once
#include "GNodes/Faces/FacetCache.h"
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFaceIter.h"
#include "examples/house/bodies/Body.h"
#include "examples/house/bodies/BodyFace.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"
#include <array>
#include <map>
#include <numbers>

inline constexpr double pi = std::numbers::pi;
inline std::vector<UV> const unitSquare{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
inline std::vector<UV> rectangle(double x0, double y0, double x1, double y1) {
  return {{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}};
}
// Runs clockwise, against the direction of rectangle, so that the material lies to the left of
// both kinds of loop.
inline std::vector<UV> hole(double x0, double y0, double x1, double y1) {
  return {{x0, y0}, {x0, y1}, {x1, y1}, {x1, y0}};
}

// top, bottom, then the sides of an extrusion; the two halves, top and bottom of a cylinder
inline GFace& face(GBRep& body, int i) { return static_cast<GFace&>(*body.getSubNode(i)); }
inline GFace const& face(GBRep const& body, int i) { return static_cast<GFace const&>(*body.getSubNode(i)); }
// Counts along the face's iterator without looking for its end, so i must be less than the number
// of edges.
inline GEdge const& edge(GFace const& face, int i) {
  ConstGEdgeIter it(&face);
  for (; i > 0; --i) it.increment();
  return *it.data();
}

template<class Iter> std::vector<decltype(std::declval<Iter>().data())> all(Iter it) {
  std::vector<decltype(it.data())> result;
  // The limit of 100 turns an iterator that doesn't end into a wrong list instead of a test that
  // hangs.
  for (; !it.isDone() && result.size() < 100; it.increment()) result.push_back(it.data());
  return result;
}

// The facets of a whole body, as its faces keep them. lod below 0: without a level of detail
using Triangles = std::vector<std::array<XYZ, 3>>;
inline Triangles facetAll(GBRep const& body, int lod) {
  GLod request = GLod::ofFacets().setUseVhlr(true);  // in double precision
  if (lod >= 0) request.setUseLod(true).setLod(unsigned(lod));
  Triangles triangles;
  for (ConstGFaceIter it(&body, false, false); !it.isDone(); it.increment()) {
    auto const facets = it.data()->updateCachedFacets(&request);
    // The comma operator records the failure and then returns the triangles gathered so far.
    if (!facets) return ADD_FAILURE() << "a face without facets", triangles;
    FacetedTopology const& mesh = facets->getFacetedTopology();
    EXPECT_EQ(mesh.checkSanity(true), ErrNone);
    for (int i = 0; i < mesh.numFacets(); ++i) {
      double corners[3][3];
      mesh.getFacetData(i, nullptr, corners, nullptr, nullptr, nullptr);
      triangles.push_back({XYZ(corners[0]), XYZ(corners[1]), XYZ(corners[2])});
    }
  }
  return triangles;
}

// Adds up the signed tetrahedra between the origin and each triangle. The parts outside the body
// cancel if the surface is closed, wherever the origin lies, and the sum is positive if the
// triangles face outwards.
inline double volume(Triangles const& triangles) {
  double sum = 0;
  for (auto const& [a, b, c] : triangles) sum += a.dot(b.cross(c)) / 6;
  return sum;
}

// Each side of a triangle is run the other way by just one other triangle.
inline bool isClosed(Triangles const& triangles) {
  using Place = std::array<long long, 3>;
  auto const place = [](XYZ const& p) {
    // Points count as equal on a grid of 1e-7. The 0.3 keeps coordinates halfway between two grid
    // steps off the rounding limit: 0.5 becomes 0.8 and rounds to 1 despite small errors.
    return Place{std::llround(p.x * 1e7 + 0.3), std::llround(p.y * 1e7 + 0.3), std::llround(p.z * 1e7 + 0.3)};
  };
  std::map<std::pair<Place, Place>, int> runs;
  for (auto const& triangle : triangles)
    for (std::size_t i = 0; i < 3; ++i) {
      Place const a = place(triangle[i]), b = place(triangle[(i + 1) % 3]);
      // Counts the runs from a to b less those from b to a. An edge where two blocks touch has
      // four triangles and still balances, and a side whose ends share one place cancels itself.
      ++runs[{a, b}];
      --runs[{b, a}];
    }
  return std::all_of(runs.begin(), runs.end(), [](auto const& run) { return run.second == 0; });
}
