#pragma once
#include "platform/foundation/Owner.h"
#include <cstdint>

class GCurve;
class GHermiteSpline;
class GNurbSpline;
template<class T> class Arr;

// New curves from others. A null result stands for failure.

enum KnotSequenceType : std::int32_t {  // how far the knots inside lie apart
  KnotsByChordLength = 0,               // as long as the lines between the control points, on average
  KnotsBySqrtChordLength = 1,
  KnotsUniform = 2,
};

// A curve that begins in the first control point and ends in the last: a cubic one, if there are enough points. Without
// weights, or when all are 1, it isn't rational.
Owner<GNurbSpline> createSplineFromCtrlPnts(Arr<double[3]> const& ctrlPnts, Arr<double> const& weights,
                                            KnotSequenceType type, int tag);

// With the tag and the style of the curve, which is bound and not a NURBS itself. Exact, but for helices, which become
// cubics to within the vertex tolerance. approximate: arcs and ellipses, too, so that the result isn't rational.
Owner<GNurbSpline> convertCurveToGNurbSpline(GCurve const* curve, bool approximate);

// The same curve; the caller owns it. Null for what has no such form: rational splines, degrees above 3, and corners.
GHermiteSpline* convertGNurbSplineToHermiteSpline(GNurbSpline const* spline);
