#pragma once
#include <cstdint>

class AString;

enum CurveType : std::int32_t {
  CurveType_Undefined = 0,
  CurveType_Line = 1,
  CurveType_Arc = 2,
  CurveType_Ellipse = 3,
  CurveType_HermiteSpline = 4,
  CurveType_NurbsCurve = 5,
  CurveType_CylindricalHelix = 6,
};
void getCurveTypeStr(CurveType type, AString& name);  // "Hermite spline". An unknown kind gives a warning and "Unknown"

enum CurvePointTag : std::int32_t { CurvePoint_None = -1, CurvePoint_Start = 0, CurvePoint_End = 1 };
