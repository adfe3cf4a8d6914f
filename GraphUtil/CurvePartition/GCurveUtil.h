#pragma once
#include "platform/foundation/Err.h"

class GCurve;
class GLine;
class TessellationTols;
class TessEpsCntrl;
struct AffineSpan;
template<class T> class Arr;

// Services over curves. Parameters are raw; outputs may be null unless a comment says otherwise.

// How many points, equally spaced over the parameter length, follow a curve whose second derivative is nowhere longer
// than deriv2Bound: from 2 up to 65,536, which *clamped tells. Beside the chords, a cubic interpolation through the
// points can be asked to keep cubicTol. *count, not null, is 2 after a failure.
Err getNumTessPntsFromDeriv2Bnd(double tol, double deriv2Bound, double length, int* count, bool* clamped = nullptr);
Err getNumTessPntsFromDeriv2And4Bnds(double tol, double cubicTol, double deriv2Bound, double deriv4Bound, double length,
                                     int* count, bool* clamped = nullptr);

// The curve's own bound of its second derivative. refine: a sharper one from samples, for NURBS curves. bound isn't
// null.
Err getSecondDerivBoundForCurve(GCurve const* curve, double tol, bool refine, double* bound);

// Points at equal steps of the raw parameter and in corners, over the given range or all of the curve. Empty arrays
// after a failure. One of them may be null.
Err tessellateCurve(GCurve const* curve, TessellationTols const& tols, Arr<double>* params, Arr<double[3]>* pnts,
                    double const* range, bool avoidOdd);

// Adds the corners that such a row has cut off. The row begins and ends with the range; the points between lie at equal
// steps from firstInner on.
void addCorners(GCurve const& curve, double const range[2], double firstInner, double step, Arr<double>* params,
                Arr<double[3]>* pnts);

// Minus the integral of (coordinate j - offset) over coordinate i: the area inside a closed, counter-clockwise curve.
Err integrateCurve(GCurve const* curve, TessellationTols const& tols, double* value, int i, int j, double offset);

// Where two endless lines come closest. 2 for parallel ones, with only their distance.
Err lineXline(GLine const* line1, GLine const* line2, double* param1, double* param2, double* dist, double* midpoint);

// Answers 7 for a curve that isn't a straight spline.
Err convertSplineToLine(GCurve const* curve, GLine& line);

// For each curve of a chain, whether it runs forward along the chain.
Err determineCurveOrientationsForPolycurve(Arr<GCurve const*> const& curves, TessEpsCntrl const& eps,
                                           Arr<bool>& forward);

// Adds what lies beyond the natural ends of a spline that is bounded farther than that.
Err addExtensionsToAffineSpan(GCurve const* curve, TessEpsCntrl const* eps, AffineSpan* span);

// Answers 6, and a torsion of 0, where the curvature is zero.
Err computeTorsionFromDerivs(double const* deriv1, double const* deriv2, double const* deriv3, double* torsion);
