#pragma once
#include "platform/foundation/Arr.h"

class GCurve;
struct XYZ;

// Questions about arguments, for those who call the library. A null pointer to a single curve throws
// ArgumentNullException; no other question throws.
class GNodeInputValidation {
public:
  static bool allCurvesArePresent(Arr<GCurve const*> const& curves);  // none is null
  static bool areBoundLineArcCurves(Arr<GCurve const*> const& curves);
  static bool hasNoHelicalCurves(Arr<GCurve const*> const& curves);
  static bool hasNoHelicalCurves(OwnerArr<GCurve> const& curves);
  static bool isNonEmptyGCurveArr(Arr<GCurve const*> const& curves) { return !curves.empty(); }

  static bool isBoundCurve(GCurve const* curve);
  static bool isCurveNotDegenerate(GCurve const* curve);
  static bool isCurveOpen(GCurve const* curve);
  static bool isCurveOpenOrShort(GCurve const* curve);
  static bool isLineOrArcOnHorizontalPlane(GCurve const* pCurve);  // other kinds get a warning, and false
  static bool isNonHelicalCurve(GCurve const* pCurve);
  static bool isNonHelicalCurve(Owner<GCurve> const& curve) { return isNonHelicalCurve_(curve.get()); }

  static bool isNotTooShortLengthForCurve(double length);

private:
  static bool isBoundCurve_(GCurve const* curve);
  static bool isCurveNotDegenerate_(GCurve const* curve);
  static bool isCurveOpen_(GCurve const* curve);
  static bool isCurveOpenOrShort_(GCurve const* curve);
  static bool isLineOrArcOnHorizontalPlane_(GCurve const* curve);
  static bool isNonHelicalCurve_(GCurve const* curve);
};

// The same for what curves are made of.
class GNodeCreationValidation {
public:
  static bool areHermiteControlPointsValid(Arr<XYZ> const& points);
  static bool areStartEndAnglesValid(double start, double end);
  static bool areStartEndParametersValid(double start, double end) { return areStartEndAnglesValid(start, end); }
  static bool areStartEndAnglesValidForArc(double start, double end);  // a full turn at most
};
