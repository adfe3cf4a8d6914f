#pragma once
#include "platform/foundation/Err.h"

class AProgressCtrl;
class GCurve;
class PolycurveParam;
template<class T> class Arr;

namespace PartitionPolyCurve {
enum JustifyType {  // where the row of points lies in a range that it doesn't fill
  JustifyStart = 0,
  JustifyCenter = 1,
  JustifyEnd = 2,
};
}

// Places at a given distance from each other on a chain of curves that meet end to end, from its start to its end.
// The distance is that along the chain, or straight (use3d). paramBounds: a start and an end, or null for the whole
// chain. progress may be null. params is an output.

// oddCount: an odd number of places; counts only for straight distances and JustifyCenter.
Err partitionPolycurveForFixedDistance(Arr<GCurve const*> const& curves, double dist, PolycurveParam const* paramBounds,
                                       Arr<PolycurveParam>* params, bool use3d, bool oddCount,
                                       PartitionPolyCurve::JustifyType justify, AProgressCtrl* progress);
// Answers 12 when no row lies in the middle; params then holds the best one. fastMode: exact to a hundredth of dist.
Err partitionPolycurveForFixed3DDistanceAndCenterJustification(Arr<GCurve const*> const& curves, double dist,
                                                               Arr<PolycurveParam>* params,
                                                               PolycurveParam const* paramBounds, bool oddCount,
                                                               bool fastMode);
// As few equal pieces as possible, none longer than maxLength. segmentLength, perhaps null, receives their length.
Err findMinimalEquipartitionOfPolyCurve(Arr<GCurve const*> const& curves, PolycurveParam const& start,
                                        PolycurveParam const& end, double maxLength, Arr<PolycurveParam>* params,
                                        double* segmentLength, bool byChords, bool excludeEnds,
                                        AProgressCtrl* progress);
