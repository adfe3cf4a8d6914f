#pragma once
#include <cstdint>

enum CurveType : std::int32_t {
  CurveType_Undefined = 0,
  CurveType_Line = 1,
  CurveType_Arc = 2,
  CurveType_Ellipse = 3,
  CurveType_HermiteSpline = 4,
  CurveType_NurbsCurve = 5,
  CurveType_CylindricalHelix = 6,
};

enum CurvePointTag : std::int32_t { CurvePoint_None = -1, CurvePoint_Start = 0, CurvePoint_End = 1 };

namespace gfx {

// The angles of arcs, ellipses and helices: a little short of 2 pi and pi, and stored data rest on these very numbers.
inline constexpr double fullTurn = 6.28318530717958;
inline constexpr double halfTurn = 3.14159265358979;

}
