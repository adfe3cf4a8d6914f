#pragma once
#include "GNodes/Faces/GEdgeIter.h"
#include "GNodes/Faces/GFaceIter.h"
#include "examples/house/bodies/Body.h"
#include "examples/house/bodies/BodyFace.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"
#include <numbers>

inline constexpr double pi = std::numbers::pi;
inline std::vector<UV> const unitSquare{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
inline std::vector<UV> rectangle(double x0, double y0, double x1, double y1) {
  return {{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}};
}
inline std::vector<UV> hole(double x0, double y0, double x1, double y1) {
  return {{x0, y0}, {x0, y1}, {x1, y1}, {x1, y0}};
}

// top, bottom, then the sides of an extrusion; the two halves, top and bottom of a cylinder
inline GFace& face(GBRep& body, int i) { return static_cast<GFace&>(*body.getSubNode(i)); }
inline GFace const& face(GBRep const& body, int i) { return static_cast<GFace const&>(*body.getSubNode(i)); }
inline GEdge const& edge(GFace const& face, int i) {
  ConstGEdgeIter it(&face);
  for (; i > 0; --i) it.increment();
  return *it.data();
}

template<class Iter> std::vector<decltype(std::declval<Iter>().data())> all(Iter it) {
  std::vector<decltype(it.data())> result;
  for (; !it.isDone() && result.size() < 100; it.increment()) result.push_back(it.data());
  return result;
}
