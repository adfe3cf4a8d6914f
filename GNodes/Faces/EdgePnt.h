#pragma once
#include "platform/foundation/Allor.h"
#include "platform/objects/AObject.h"
#include <utility>

// A point of an edge, in the (u, v) of the face on each of its sides. Where there is no face the values mean nothing.
class EdgePnt {
public:
  DECLARE_VALUE_CLASS(EdgePnt);
  CLASS_ALLOCATION;
  EdgePnt() = default;
  void swapSides() { std::swap(uv[0], uv[1]); }
  double uv[2][2] = {};
};

// An edge point and how fast it moves along the edge: d(u, v)/dt on each side.
class EdgePntVec : public EdgePnt {
public:
  EdgePntVec() = default;
  void set(EdgePnt const& pnt, double const deriv[2][2]);
  void swapSides();
  void reverseDir();
  double deriv[2][2] = {};
};
