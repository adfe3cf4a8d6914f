#pragma once
#include "platform/foundation/Arr.h"
#include "platform/foundation/Err.h"

class GCurve;
class PolycurveParam;

// Places on chains of curves. The curves of a chain meet end to end, and each may run forward or backwards along it.
// Parameters are raw.

Err makePolycurve(OwnerArr<GCurve> const& owned, Arr<GCurve const*>& curves);  // 1 and empty when one is missing
Err evaluateConstituentCurve(Arr<GCurve const*> const& curves, PolycurveParam const& param, double pnt[3]);
// The place nearest to a point. 11: the point isn't on the chain
Err invertPointOnPolycurve(Arr<GCurve const*> const* curves, double const pnt[3], PolycurveParam& result,
                           double* closest);
// Whether two places are the same point: also the end of a curve and the start of the next, when the curves run
// forward. open: the last curve doesn't lead to the first. inModelSpace has to be true; 87 otherwise.
Err paramsAlmostEqual(Arr<GCurve const*> const& curves, bool open, PolycurveParam const& p, PolycurveParam const& q,
                      bool& equal, bool inModelSpace);
// -1, 0, 1: p comes before q, is the same, or comes after it, on the way from start to end. That may lead past the end
// of the chain, and on from its beginning.
Err comparePolycurveParamsInsideInterval(PolycurveParam const& start, PolycurveParam const& end,
                                         PolycurveParam const& p, PolycurveParam const& q, int& result);

// The length along the chain, of all of it or between two places.
Err polycurveExactLengthSlowlyComputed(Arr<GCurve const*> const& curves, double* length, PolycurveParam const* range);
// The place at a distance from another; see GenPolyCurve::findNextParamGivenDist.
Err polycurveFindNextParamGivenDist(Arr<GCurve const*> const& curves, PolycurveParam start, double dist, bool forward,
                                    bool boundedResult, PolycurveParam* result, bool beyondDiameter, bool use3d,
                                    bool startInRange);
// Up to maxCount places between start and end, each at the distance from the one before. 83: the next one would lie
// beyond them.
Err polycurveFindSeveralNextParamsGivenDist(Arr<GCurve const*> const& curves, PolycurveParam start, PolycurveParam end,
                                            double dist, bool forward, int maxCount, Arr<PolycurveParam>& params,
                                            bool beyondDiameter, bool use3d);

// Intervals of chains whose curves are owned, and all run forward. Those of a closed chain (not open) may lead past its
// end, and on from its beginning. normalized: parameters run from 0 to 1 on each curve.
//
// Moves ends that lie at a joint to the curve that the interval is on.
Err tightenPolycurveInterval(OwnerArr<GCurve> const& curves, bool open, bool normalized, PolycurveParam& start,
                             PolycurveParam& end, bool* degenerate, bool* changed);
Err getPolycurveLength(OwnerArr<GCurve> const& curves, bool open, bool normalized, PolycurveParam start,
                       PolycurveParam end, double& length, bool approximate, bool* exact);
// The place at a distance from the start, or for a search backwards from the end. 83: the interval is shorter.
// alongChords has to be false; 87 otherwise.
Err findNextParamInPolycurveInterval(OwnerArr<GCurve> const& curves, bool open, bool normalized, PolycurveParam start,
                                     PolycurveParam end, bool forward, double dist, PolycurveParam& result,
                                     bool alongChords);
