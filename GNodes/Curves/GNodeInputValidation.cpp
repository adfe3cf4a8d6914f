/*
 * Answers yes or no questions about curves, lengths and angles before they are used as arguments.
 * The questions about arrays run a test over the elements, so an empty array passes them. The
 * helpers whose names end in an underscore do the work for a single curve; some take null as an
 * answerable case, others dereference the pointer at once and need a real curve. Numeric limits
 * come from gfx::zeroTol or TessEpsCntrl.
 */
#include "GNodes/Curves/GNodeInputValidation.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

bool GNodeInputValidation::allCurvesArePresent(Arr<GCurve const*> const& curves) {
  return std::none_of(curves.begin(), curves.end(), [](GCurve const* curve) { return !curve; });
}

bool GNodeInputValidation::areBoundLineArcCurves(Arr<GCurve const*> const& curves) {
  return std::all_of(curves.begin(), curves.end(), [](GCurve const* curve) {
    // A null element fails in isBoundCurve_, before its type is asked for.
    return isBoundCurve_(curve) && (curve->curveType() == CurveType_Line || curve->curveType() == CurveType_Arc);
  });
}

bool GNodeInputValidation::hasNoHelicalCurves(Arr<GCurve const*> const& curves) {
  return std::all_of(curves.begin(), curves.end(), isNonHelicalCurve_);
}
bool GNodeInputValidation::hasNoHelicalCurves(OwnerArr<GCurve> const& curves) {
  return std::all_of(curves.begin(), curves.end(),
                     [](Owner<GCurve> const& curve) { return isNonHelicalCurve_(curve.get()); });
}

bool GNodeInputValidation::isBoundCurve_(GCurve const* curve) { return curve && curve->isBound(); }

bool GNodeInputValidation::isCurveNotDegenerate_(GCurve const* curve) { return !curve->isDegenerate(gfx::zeroTol); }

bool GNodeInputValidation::isCurveOpen_(GCurve const* curve) {
  bool isClosed;
  // Nonzero means the closure could not be computed; such a curve gets a warning and counts as not
  // open.
  if (!curve->computeCurveClosure(TessEpsCntrl(), &isClosed)) return !isClosed;
  dbgWarn(8, "GNodes/GNodeInputValidation",
          "GCurve::computeCurveClosure failed in GNodeInputValidation::isCurveOpen_.");
  return false;
}

bool GNodeInputValidation::isCurveOpenOrShort_(GCurve const* curve) {
  // Length comes first, so a short curve passes even if it is closed.
  return curve->isTooShort(nullptr) || isCurveOpen_(curve);
}

bool GNodeInputValidation::isLineOrArcOnHorizontalPlane_(GCurve const* curve) {
  double const* const up = vecGetBasis(2);
  switch (curve->curveType()) {
  case CurveType_Line: {
    auto const* const line = dynamic_cast<GLine const*>(curve);
    // The dot product with the z axis is the slope of the unit direction, which is 0 for a
    // horizontal line.
    return line && std::abs(vecDot(line->getDirVec(), up)) <= gfx::zeroTol;
  }
  case CurveType_Arc: {
    auto const* const arc = dynamic_cast<GArc const*>(curve);
    double normal[3];
    if (arc) arc->getPlaneNormal(normal);
    // normal is filled in only when the cast succeeded, so arc has to be tested before it.
    return arc && vecsAreParallel(normal, up);
  }
  default: dbgWarn(8, "GNodes/GNodeInputValidation", "The curve is not line or arc"); return false;
  }
}

bool GNodeInputValidation::isNonHelicalCurve_(GCurve const* curve) {
  // Null passes, so hasNoHelicalCurves doesn't reject an array for its empty places.
  return !curve || curve->curveType() != CurveType_CylindricalHelix;
}

bool GNodeInputValidation::isNotTooShortLengthForCurve(double length) {
  return length > TessEpsCntrl().getShortCurveTol();
}

bool GNodeCreationValidation::areHermiteControlPointsValid(Arr<XYZ> const& points) { return points.size() >= 2; }

bool GNodeCreationValidation::areStartEndAnglesValid(double start, double end) { return end - gfx::zeroTol > start; }

bool GNodeCreationValidation::areStartEndAnglesValidForArc(double start, double end) {
  // The tolerance lets exactly one full turn through: from 0 to gfx::fullTurn passes, from 0 to
  // twice that doesn't.
  return areStartEndAnglesValid(start, end) && start + gfx::fullTurn + gfx::zeroTol > end;
}
