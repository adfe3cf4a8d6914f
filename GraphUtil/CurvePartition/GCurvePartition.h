#pragma once
#include "platform/foundation/Err.h"
#include <functional>

class AProgressCtrl;
class GCurve;
class PolycurveParam;
template<class T> class Arr;

// Divide a curve, or a chain of curves that meet end to end, into pieces of given proportions.
//
// Piece i becomes k * relativeDists[i] + pShifts[i] long, with the same k for all. Its length is that of its chord (by
// 3D distance) or that along the curve. params receives the raw parameters of all points, both ends included, and is
// empty after a failure.
//
// paramBounds: a start and an end, or null for the whole curve. pShifts, progress and segmentLength may be null.
// 42: cancelled; only divisions by chords ask for it.

Err partitionCurveBy3DDists(GCurve const* curve, Arr<double> const& relativeDists, Arr<double>* params,
                            double const* paramBounds, Arr<double> const* pShifts, AProgressCtrl* progress);
Err partitionCurveByArcLength(GCurve const* curve, Arr<double> const& relativeDists, Arr<double>* params,
                              double const* paramBounds, Arr<double> const* pShifts);
// Equal pieces; the first and the last are longer by the end shifts, unless these are null.
Err equipartitionCurveWithEndShifts(GCurve const* curve, int numSegments, Arr<double>* params,
                                    double const* paramBounds, double const* endShifts, AProgressCtrl* progress,
                                    bool byChords);
Err equipartitionCurve(GCurve const* curve, int numSegments, Arr<double>* params, double const* paramBounds,
                       bool byChords, double* segmentLength = nullptr, AProgressCtrl* progress = nullptr);

Err partitionPolycurveBy3DDists(Arr<GCurve const*> const& curves, Arr<double> const& relativeDists,
                                Arr<PolycurveParam>* params, PolycurveParam const* paramBounds,
                                Arr<double> const* pShifts, AProgressCtrl* progress);
Err partitionPolycurveByArcLength(Arr<GCurve const*> const& curves, Arr<double> const& relativeDists,
                                  Arr<PolycurveParam>* params, PolycurveParam const* paramBounds,
                                  Arr<double> const* pShifts);
Err equipartitionPolycurveWithEndShifts(Arr<GCurve const*> const& curves, int numSegments, Arr<PolycurveParam>* params,
                                        PolycurveParam const* paramBounds, bool byChords, double const* endShifts,
                                        AProgressCtrl* progress);
Err equipartitionPolycurve(Arr<GCurve const*> const& curves, int numSegments, Arr<PolycurveParam>* params,
                           PolycurveParam const* paramBounds, bool byChords, double* segmentLength = nullptr,
                           AProgressCtrl* progress = nullptr);

inline constexpr int maxPieces = 16777216;  // more only fill the memory

// Into as few equal pieces as a largest length allows. 1: they would be more than maxPieces.
//
// How many there are when their length is that along the curve.
Err countEqualPieces(double length, double maxLength, int* count);
// By chords nobody knows that before. divide(n, &chord) makes n pieces; its last call is the answer.
Err findFewestPieces(double length, double maxChord, std::function<Err(int n, double* chord)> const& divide);
