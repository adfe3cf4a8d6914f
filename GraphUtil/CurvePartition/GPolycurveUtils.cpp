/*
 * Finds, compares and measures places on chains of curves, a place being a curve index and a
 * parameter on that curve. For plain curve arrays, lengths over a range and steps are left to a
 * temporary GenPolyCurve. For intervals on owned curves, tightenPolycurveInterval first moves the
 * ends off the joints, findPartsOfInterval then cuts the interval into raw ranges, one for each
 * curve passed, and lengths and searches go through these parts in order.
 */
#include "GraphUtil/CurvePartition/GPolycurveUtils.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/CurvePartition/GenCurve.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

using gfx::zeroTol;

namespace {

Err warn(Err err, char const* text, gfx::SourcePlace where = "GraphUtil/GPolycurveUtils") {
  dbgWarn(8, where, "%s", text);
  return err;
}

bool hasCurve(Arr<GCurve const*> const& curves, PolycurveParam const& param) {
  int const i = param.getCurveIdx();
  return i >= 0 && i < curves.size() && curves[i];
}

// The end of one curve and the start of the next differ here, though they are one point;
// paramsAlmostEqual covers that case.
bool isSameParam(PolycurveParam const& p, PolycurveParam const& q) {
  return p.getCurveIdx() == q.getCurveIdx() && std::abs(p.getCurveParam() - q.getCurveParam()) < zeroTol;
}

int compareParams(PolycurveParam const& p, PolycurveParam const& q) { return isSameParam(p, q) ? 0 : p < q ? -1 : 1; }

}

// Collects bare pointers; owned keeps the curves and has to outlive the result.
Err makePolycurve(OwnerArr<GCurve> const& owned, Arr<GCurve const*>& curves) {
  if (owned.empty()) return ErrFailed;
  curves.clear();
  for (Owner<GCurve> const& curve : owned) curves.append(curve.get());
  // One missing curve voids the whole chain, since leaving it out would shift the indices that
  // places refer to.
  if (std::find(curves.begin(), curves.end(), nullptr) == curves.end()) return ErrNone;
  curves.clear();
  return ErrFailed;
}

Err evaluateConstituentCurve(Arr<GCurve const*> const& curves, PolycurveParam const& param, double pnt[3]) {
  // Zeroed before the checks, so that refused input leaves a defined point.
  if (pnt) vecZero(pnt);
  if (!hasCurve(curves, param) || !pnt) {
    dbgWarn(5, "GraphUtil/GPolycurveUtils", "Invalid input for evaluateConstituentCurve.");
    return ErrInvalidInput;
  }
  curves[param.getCurveIdx()]->evaluate(false, param.getCurveParam(), pnt, nullptr, nullptr, nullptr);
  return ErrNone;
}

Err invertPointOnPolycurve(Arr<GCurve const*> const* curves, double const pnt[3], PolycurveParam& result,
                           double* closest) {
  result.unset();
  if (closest) vecZero(closest);
  if (!curves || curves->empty() || !pnt) return warn(ErrInvalidInput, "Abused by bad parameters");
  double smallest = gfx::noValue;
  for (int i = 0; i < curves->size() && smallest >= zeroTol; ++i) {
    GCurve const* const curve = (*curves)[i];
    if (!curve) return warn(ErrInvalidInput, "A curve is missing in a polycurve");
    double nearest[3], param, dist;
    if (curve->closestPoint(pnt, nearest, &param, false, &dist, nullptr, nullptr, true))
      return warn(ErrFailed, "Did not manage to find a closest point on a curve");
    // Of curves that are equally near, the first wins: a point at the joint of curves 0 and 1 is
    // given on curve 0.
    if (!(dist < smallest)) continue;
    smallest = dist;
    result = PolycurveParam(i, param);
    if (closest) std::copy_n(nearest, 3, closest);
  }
  // result and closest are filled in for a distant point too; the error just says that it lies
  // more than ten vertex tolerances away.
  return smallest > 10 * TessEpsCntrl().getVertexEps() ? ErrNotListed : ErrNone;
}

Err paramsAlmostEqual(Arr<GCurve const*> const& curves, bool open, PolycurveParam const& p, PolycurveParam const& q,
                      bool& equal, bool inModelSpace) {
  equal = false;
  if (!hasCurve(curves, p) || !hasCurve(curves, q)) return warn(ErrFailed, "Abused by bad parameters");
  if (!inModelSpace) return warn(ErrNotProvided, "InParamSpace mode is not implemented yet");
  // On one curve only the parameters count, so the start and end of a single closed curve aren't
  // equal.
  if (p.getCurveIdx() == q.getCurveIdx()) {
    equal = isSameParam(p, q);
    return ErrNone;
  }
  PolycurveParam const &low = std::min(p, q), &high = std::max(p, q);
  int const first = low.getCurveIdx(), last = high.getCurveIdx();
  // Both are true in a closed chain of two curves, which meet twice, so each joint is tested on
  // its own below.
  bool const meetInside = last == first + 1, meetAtSeam = !open && first == 0 && last == curves.size() - 1;
  if (!meetInside && !meetAtSeam) return ErrNone;
  double lowEnds[2], highEnds[2];
  curves[first]->getRawEndParams(lowEnds);
  curves[last]->getRawEndParams(highEnds);
  if (lowEnds[1] - lowEnds[0] < zeroTol || highEnds[1] - highEnds[0] < zeroTol)
    return warn(ErrFailed, "Polycurve includes too short curves");
  double const a = low.getCurveParam(), b = high.getCurveParam();
  // With raw ranges 0 to 1 and 0 to 2, parameter 1 on the first curve equals 0 on the second. At
  // the seam of a closed chain, 0 on the first equals 2 on the second.
  equal = (meetInside && a + zeroTol > lowEnds[1] && b - zeroTol < highEnds[0]) ||
          (meetAtSeam && a - zeroTol < lowEnds[0] && b + zeroTol > highEnds[1]);
  return ErrNone;
}

Err comparePolycurveParamsInsideInterval(PolycurveParam const& start, PolycurveParam const& end,
                                         PolycurveParam const& p, PolycurveParam const& q, int& result) {
  result = 0;
  // An end before the start means that the interval runs over the seam; what it leaves out lies
  // between end and start.
  bool const wraps = end < start;
  auto const isInside = [&](PolycurveParam const& place) {
    return wraps ? !(end < place && place < start) : !(place < start || end < place);
  };
  // Equal ends are refused, as they could mean a single point or a full round.
  if (start.isUnset() || end.isUnset() || p.isUnset() || q.isUnset() || isSameParam(start, end) || !isInside(p) ||
      !isInside(q))
    return warn(ErrInvalidInput, "Abused by bad arguments");
  // In an interval that wraps, what lies behind the start comes first.
  bool const pIsEarly = wraps && !(p < start), qIsEarly = wraps && !(q < start);
  // From (2, 0.5) to (0, 0.5), the place (2, 0.8) is early and (0, 0.2) isn't, so the former comes
  // first although its index is higher.
  result = pIsEarly == qIsEarly ? compareParams(p, q) : pIsEarly ? -1 : 1;
  return ErrNone;
}

Err polycurveExactLengthSlowlyComputed(Arr<GCurve const*> const& curves, double* length, PolycurveParam const* range) {
  if (!length) return ErrFailed;
  *length = 0;
  if (curves.empty()) return ErrFailed;
  if (!range) {
    for (GCurve const* curve : curves) {
      if (!curve) return ErrFailed;
      *length += curve->exactLengthSlowlyComputed();
    }
    return ErrNone;
  }
  if (!range[0].isValid(curves) || !range[1].isValid(curves)) return ErrFailed;
  GenPolyCurve const chain(curves, TessEpsCntrl());
  double ends[2];
  // The order is left to chain, because the raw parameter falls along a curve that runs backwards.
  // Equal places fail as well.
  if (!chain.isValid() || chain.compare(range[0], range[1]) != -1 || chain.getPolycurveParam(range[0], &ends[0]) ||
      chain.getPolycurveParam(range[1], &ends[1]))
    return ErrFailed;
  *length = chain.lengthSlowlyComputed(ends, 1e-6);
  return ErrNone;
}

// start is a copy, so result may point to the very place that the caller passed as start.
Err polycurveFindNextParamGivenDist(Arr<GCurve const*> const& curves, PolycurveParam start, double dist, bool forward,
                                    bool boundedResult, PolycurveParam* result, bool beyondDiameter, bool use3d,
                                    bool startInRange) {
  GenPolyCurve const chain(curves, TessEpsCntrl());
  if (!chain.isValid())
    return warn(ErrFailed, "Cannot construct a GenPolyCurve for polycurveFindNextParamGivenDist().");
  return chain.findNextParamGivenDist(start, dist, forward, boundedResult, result, beyondDiameter, use3d, startInRange,
                                      1e-6);
}

// The place where the walk begins isn't in params, and a walk backwards lists its places from the
// end towards the start.
Err polycurveFindSeveralNextParamsGivenDist(Arr<GCurve const*> const& curves, PolycurveParam start, PolycurveParam end,
                                            double dist, bool forward, int maxCount, Arr<PolycurveParam>& params,
                                            bool beyondDiameter, bool use3d) {
  params.clear();
  if (start.isUnset() || end.getCurveIdx() < start.getCurveIdx() || end.getCurveIdx() >= curves.size() ||
      maxCount < 0 || !(dist >= zeroTol))
    return ErrInvalidInput;
  GenPolyCurve const chain(curves, TessEpsCntrl());
  if (!chain.isValid())
    return warn(ErrFailed, "Cannot construct a GenPolyCurve for polycurveFindNextParamGivenDist().");
  if (chain.compare(end, start) < 0) return ErrInvalidInput;
  PolycurveParam place = forward ? start : end;
  while (params.size() < maxCount) {
    Err const err = chain.findNextParamGivenDist(place, dist, forward, true, &place, beyondDiameter, use3d, true, 1e-6);
    // On a straight chain of length 10 with dist 4, an interval over all of it gives 4 and 8, then
    // the chain ends: no error. One that ends at 6 gives 4; 8 is still on the chain but past the
    // end: 83.
    if (err == ErrOutOfBounds) return ErrNone;
    if (err) return err == ErrFailed ? err : warn(ErrFailed, "Unexpected return value");
    if (forward ? chain.compare(place, end) > 0 : chain.compare(place, start) < 0) return ErrOutOfBounds;
    params.append(place);
  }
  return ErrNone;
}

Err tightenPolycurveInterval(OwnerArr<GCurve> const& curves, bool open, bool normalized, PolycurveParam& start,
                             PolycurveParam& end, bool* degenerate, bool* changed) {
  bool unused;
  if (!degenerate) degenerate = &unused;
  if (!changed) changed = &unused;
  *degenerate = *changed = false;
  auto const isThere = [&](PolycurveParam const& place) {
    return place.getCurveIdx() >= 0 && place.getCurveIdx() < curves.size();
  };
  auto const checkCurves = [&](int startIdx, int endIdx) {
    return curves[startIdx] && curves[endIdx] ? ErrNone
                                              : warn(ErrInvalidInput, "Polycurve curve array misses some curves");
  };
  auto const getBounds = [&](PolycurveParam const& place, double bounds[2]) {
    bounds[0] = 0;
    bounds[1] = 1;
    if (!normalized) curves[place.getCurveIdx()]->getRawEndParams(bounds);
  };
  auto const isWithin = [](PolycurveParam const& place, double const bounds[2]) {
    return place.getCurveParam() >= bounds[0] - zeroTol && place.getCurveParam() <= bounds[1] + zeroTol;
  };
  auto const collapse = [&] {
    start.setCurveParam((start.getCurveParam() + end.getCurveParam()) / 2);
    end = start;
    *changed = *degenerate = true;
    return ErrNone;
  };
  if (!isThere(start) || !isThere(end)) return warn(ErrInvalidInput, "Abused by bad arguments");
  // Has to come before getBounds, which uses the curves.
  if (Err const err = checkCurves(start.getCurveIdx(), end.getCurveIdx())) return err;
  double startBounds[2], endBounds[2];
  getBounds(start, startBounds);
  getBounds(end, endBounds);
  if (!isWithin(start, startBounds) || !isWithin(end, endBounds))
    return warn(ErrInvalidInput, "Abused by bad arguments");
  // isWithin lets the ends stray by zeroTol, and only the outer sides are cut back here. A start
  // at the far end of its curve, or an end at the near one, is treated as a joint below.
  if (start.getCurveParam() < startBounds[0]) {
    start.setCurveParam(startBounds[0]);
    *changed = true;
  }
  if (end.getCurveParam() > endBounds[1]) {
    end.setCurveParam(endBounds[1]);
    *changed = true;
  }
  // Asked before the order, since ends that rounding has swapped are a point, not a reversed
  // interval.
  if (isSameParam(start, end)) return collapse();
  if (open && !(start < end)) return ErrInvalidInput;

  // From the end of a curve to the start of the next, and from a start to the end before it
  int const n = curves.size();
  // On normalized curves, start (0, 1) and end (2, 0) become (1, 0) and (1, 1), which is all of
  // curve 1.
  bool const startMoves = start.getCurveParam() > startBounds[1] - zeroTol;
  bool const endMoves = end.getCurveParam() < endBounds[0] + zeroTol;
  if (!startMoves && !endMoves) return ErrNone;
  if (open && ((startMoves && start.getCurveIdx() == n - 1) || (endMoves && end.getCurveIdx() == 0)))
    return warn(ErrInvalidInput, "Unexpected development");
  // With three curves, a start on curve 2 moves on to 0, and an end on curve 0 back to (0 + 3 - 1)
  // % 3 = 2. Adding n keeps the remainder from being negative.
  int const startIdx = (start.getCurveIdx() + startMoves) % n, endIdx = (end.getCurveIdx() + n - endMoves) % n;
  if (Err const err = checkCurves(startIdx, endIdx)) return err;
  // Start (0, 1) and end (1, 0) name the same joint. Moving both gives (1, 0) and (0, 1), which
  // would read as nearly a full round, so the end is then set to the start. Worked out here
  // because the indices change next.
  bool const wasJoint = startMoves && endMoves && startIdx == end.getCurveIdx();
  if (startMoves) {
    start.setCurveIdx(startIdx);
    getBounds(start, startBounds);
    start.setCurveParam(startBounds[0]);
  }
  if (endMoves) {
    end.setCurveIdx(endIdx);
    getBounds(end, endBounds);
    end.setCurveParam(endBounds[1]);
  }
  *changed = true;
  if (isSameParam(start, end)) return collapse();
  if (wasJoint) {
    end = start;
    *degenerate = true;
  }
  return ErrNone;
}

namespace {

// range holds raw parameters even for a normalized interval, and runs upwards whichever way a
// search goes.
struct CurvePart {
  int curveIdx;
  GCurve const* curve;  // null: the chain has a gap there
  double range[2];
};

// What an interval consists of, in order. One that goes round a closed chain may begin and end on the same curve, which
// then gives two parts. Nothing for a degenerate interval.
Err findPartsOfInterval(OwnerArr<GCurve> const& curves, bool open, bool normalized, PolycurveParam start,
                        PolycurveParam end, Arr<CurvePart>* parts) {
  bool degenerate;
  // After success the curves of start and end exist, which getRaw relies on; those between may
  // still be missing.
  if (tightenPolycurveInterval(curves, open, normalized, start, end, &degenerate, nullptr)) return ErrInvalidInput;
  if (degenerate) return ErrNone;
  int const n = curves.size(), first = start.getCurveIdx();
  // An end before the start adds a round: with three curves, (1, 0.8) to (1, 0.2) counts from 1 to
  // 4, through curves 1, 2, 0 and 1.
  int const last = end.getCurveIdx() + (end < start ? n : 0);
  auto const getRaw = [&](PolycurveParam const& place) {
    double const t = place.getCurveParam();
    return normalized ? curves[place.getCurveIdx()]->rawParam(t) : t;
  };
  for (int i = first; i <= last; ++i) {
    CurvePart& part = *parts->extend();
    part.curveIdx = i % n;
    part.curve = curves[i % n].get();
    if (part.curve) part.curve->getRawEndParams(part.range);
    if (i == first) part.range[0] = getRaw(start);
    if (i == last) part.range[1] = getRaw(end);
  }
  return ErrNone;
}

Err reportGap() { return warn(ErrInvalidInput, "Missing curve - failing"); }

}

// An interval that is a single point has no parts and gives 0 without an error.
Err getPolycurveLength(OwnerArr<GCurve> const& curves, bool open, bool normalized, PolycurveParam start,
                       PolycurveParam end, double& length, bool approximate, bool* exact) {
  if (exact) *exact = true;
  length = 0;
  Arr<CurvePart> parts;
  if (findPartsOfInterval(curves, open, normalized, start, end, &parts))
    return warn(ErrInvalidInput, "Abused by bad arguments");
  for (CurvePart const& part : parts) {
    if (!part.curve) return reportGap();
    GCurve const& curve = *part.curve;
    bool isExact = true;
    length += approximate ? curve.approxLength(&isExact, part.range) : curve.exactLengthSlowlyComputed(part.range);
    if (exact && !isExact) *exact = false;
  }
  return ErrNone;
}

Err findNextParamInPolycurveInterval(OwnerArr<GCurve> const& curves, bool open, bool normalized, PolycurveParam start,
                                     PolycurveParam end, bool forward, double dist, PolycurveParam& result,
                                     bool alongChords) {
  result.unset();
  if (alongChords) return warn(ErrNotProvided, "Not implemented yet. Feel free to do it yourself");
  Arr<CurvePart> parts;
  if (findPartsOfInterval(curves, open, normalized, start, end, &parts) || !(dist >= TessEpsCntrl().getVertexEps()))
    return warn(ErrInvalidInput, "Abused by bad arguments");
  // Only the order of the parts is reversed. The walk enters a part at range[!forward] and leaves
  // it at range[forward].
  if (!forward) std::reverse(parts.begin(), parts.end());
  for (CurvePart const& part : parts) {
    if (!part.curve) return reportGap();
    GCurve const& curve = *part.curve;
    double const length = curve.exactLengthSlowlyComputed(part.range);
    // With parts of length 2 and 3 and a dist of 4, the first is passed and 2 remain for the
    // second. A dist equal to the length ends on this part, not on the next.
    if (dist - zeroTol > length) {
      dist -= length;
      continue;
    }
    // Within zeroTol of the part's length, its far end is the answer without a search, which
    // rounding could carry past it.
    double t = part.range[forward];
    if (dist + zeroTol <= length &&
        curve.findNextParamGivenDist(part.range[!forward], dist, forward, true, &t, false, false, 1e-6))
      return warn(ErrFailed, "Unexpected utility failure - propagating it");
    result = PolycurveParam(part.curveIdx, normalized ? curve.normalizeParam(t) : t);
    return ErrNone;
  }
  return ErrOutOfBounds;
}
