/*
 * Turns a curve kind into a readable name, written to the caller's string.
 */
#include "GNodes/Curves/CurveType.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/AString.h"

void getCurveTypeStr(CurveType type, AString& name) {
  switch (type) {
  case CurveType_Undefined: name = "Undefined"; return;
  case CurveType_Line: name = "Line"; return;
  case CurveType_Arc: name = "Arc"; return;
  case CurveType_Ellipse: name = "Ellipse"; return;
  case CurveType_HermiteSpline: name = "Hermite spline"; return;
  case CurveType_NurbsCurve: name = "Nurbs curve"; return;
  case CurveType_CylindricalHelix: name = "Cylindrical helix"; return;
  }
  // The cases return and there is no default, so a value outside the enumerators, such as 7, gets
  // here.
  dbgWarn(8, "GraphUtil/CurveType", "Unknown curve type for getCurveTypeStr.");
  name = "Unknown";
}
