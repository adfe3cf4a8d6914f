#include "GraphUtil/CurvePartition/GPolycurvePartition.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/CurvePartition/GCurvePartition.h"
#include "GraphUtil/CurvePartition/GPolycurveUtils.h"
#include "GraphUtil/CurvePartition/GenCurve.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

using gfx::zeroTol;

namespace {

Err warn(int severity, Err err, char const* text, gfx::SourcePlace where = "GraphUtil/GPolycurveUtils") {
  dbgWarn(severity, where, "%s", text);
  return err;
}

Err checkDistance(double dist) {
  return dist >= TessEpsCntrl().getVertexEps() ? ErrNone : warn(5, ErrFailed, "ERROR - segment length is nearly zero");
}

Err findRange(GenPolyCurve const& chain, PolycurveParam const* paramBounds, PolycurveParam range[2]) {
  if (!paramBounds) {
    double ends[2];
    return chain.getParamRange(ends) || chain.getCurveIndexAndParam(ends[0], ParamSide_Both, &range[0]) ||
           chain.getCurveIndexAndParam(ends[1], ParamSide_Both, &range[1]);
  }
  std::copy_n(paramBounds, 2, range);
  if (chain.compare(range[0], range[1]) < 0) return ErrNone;
  return warn(5, ErrFailed, "paramBounds[0] is not less than paramBounds[1]");
}

// Steps of the same straight length from one end of the range towards the other.
Err partitionGenPolyCurveFor3DDistance(GenPolyCurve const& chain, double dist, PolycurveParam const range[2],
                                       Arr<PolycurveParam>* params, bool forward) {
  constexpr int maxSteps = 10000;
  params->clear();
  PolycurveParam place = range[!forward];
  PolycurveParam const& target = range[forward];
  params->append(place);
  for (int side = -1; side < 0;) {
    if (params->size() > maxSteps) return warn(5, ErrFailed, "Number of segments exceeds 10000.");
    Err const err = chain.findNextParamGivenDist(place, dist, forward, true, &place, false, true, true, 1e-6);
    if (err == ErrOutOfBounds) break;
    if (err) return ErrFailed;
    side = forward ? chain.compare(place, target) : chain.compare(target, place);
    if (side <= 0) params->append(place);
  }
  if (params->size() < 2) params->clear();
  if (!forward) std::reverse(params->begin(), params->end());
  return ErrNone;
}

// Moves the ends of the range so that it is shorter by rest.
Err shortenRange(Arr<GCurve const*> const& curves, double rest, PartitionPolyCurve::JustifyType justify,
                 PolycurveParam range[2]) {
  using namespace PartitionPolyCurve;
  double const share = justify == JustifyCenter ? 0.5 : 1;
  bool const moves[2] = {justify != JustifyStart, justify == JustifyStart || justify == JustifyCenter};
  for (int end = 0; end < 2; ++end) {
    if (moves[end] && polycurveFindNextParamGivenDist(curves, range[end], share * rest, end == 0, true, &range[end],
                                                      false, false, true))
      return warn(8, ErrFailed, "Failed to call polycurveFindNextParamGivenDist.");
  }
  return ErrNone;
}

}

Err partitionPolycurveForFixedDistance(Arr<GCurve const*> const& curves, double dist, PolycurveParam const* paramBounds,
                                       Arr<PolycurveParam>* params, bool use3d, bool oddCount,
                                       PartitionPolyCurve::JustifyType justify, AProgressCtrl* progress) {
  if (params) params->clear();
  if (curves.empty() || !params) return warn(8, ErrInvalidInput, "Invalid arguments.");
  if (checkDistance(dist)) return ErrFailed;
  if (use3d && justify == PartitionPolyCurve::JustifyCenter)
    return partitionPolycurveForFixed3DDistanceAndCenterJustification(curves, dist, params, paramBounds, oddCount,
                                                                      false);
  GenPolyCurve const chain(curves, TessEpsCntrl());
  if (!chain.isValid())
    return warn(8, ErrFailed, "Cannot construct a GenPolyCurve for partitionPolycurveForFixedDistance().");
  PolycurveParam range[2];
  if (findRange(chain, paramBounds, range)) return ErrFailed;
  if (use3d)
    return partitionGenPolyCurveFor3DDistance(chain, dist, range, params, justify == PartitionPolyCurve::JustifyStart);

  double total;
  if (polycurveExactLengthSlowlyComputed(curves, &total, paramBounds)) return ErrFailed;
  double const count = std::floor(total / dist + zeroTol), rest = total - count * dist;
  if (!(count < INT_MAX)) return ErrFailed;
  constexpr double lengthTol = 1e-6;  // lengths aren't measured more closely, and less can't be stepped
  if (count > 0 && rest > lengthTol && shortenRange(curves, rest, justify, range)) return ErrFailed;
  return equipartitionPolycurve(curves, int(count), params, range, false, nullptr, progress);
}

// Looks for the distance from the start to the first place that comes back as that from the last place to the end. At
// first the two are averaged, which is enough for chains that are nearly straight; then all distances are tried.
Err partitionPolycurveForFixed3DDistanceAndCenterJustification(Arr<GCurve const*> const& curves, double dist,
                                                               Arr<PolycurveParam>* params,
                                                               PolycurveParam const* paramBounds, bool oddCount,
                                                               bool fastMode) {
  constexpr int numAverages = 20;
  if (!params) return warn(8, ErrInvalidInput, "Expect a valid pointer to Arr<PolycurveParam>.");
  params->clear();
  if (curves.empty()) return warn(5, ErrFailed, "Invalid polycurve");
  if (checkDistance(dist)) return ErrFailed;
  GenPolyCurve const chain(curves, TessEpsCntrl());
  if (!chain.isValid())
    return warn(8, ErrFailed,
                "Cannot construct a GenPolyCurve for partitionPolycurveForFixedDistanceAndCenterJustification().");
  PolycurveParam range[2];
  if (findRange(chain, paramBounds, range)) return ErrFailed;
  XYZ end, last;
  if (chain.evaluatePolycurveParam(range[1], end.data(), nullptr, nullptr, nullptr)) return ErrFailed;

  int const numTries = fastMode ? 100 : 5000;
  double const tol = fastMode ? dist / 100 : TessEpsCntrl().getVertexEps(), step = dist / (numTries + 1);
  double offset = 0, bestOffset = dist, smallest = gfx::noValue;
  for (int i = 1; i <= numTries + numAverages; ++i) {
    params->clear();
    PolycurveParam from[2] = {range[0], range[1]};
    if (offset > zeroTol) {
      Err const err = chain.findNextParamGivenDist(range[0], offset, true, true, &from[0], false, true, true, 1e-6);
      if (err) return err == ErrOutOfBounds ? ErrNone : ErrFailed;
    }
    if (Err const err = partitionGenPolyCurveFor3DDistance(chain, dist, from, params, true)) return err;
    if (params->empty()) return ErrNone;
    if (chain.evaluatePolycurveParam(params->back(), last.data(), nullptr, nullptr, nullptr)) return ErrFailed;

    double const gap = (end - last).length(), difference = std::abs(offset - gap);
    bool const counts = !oddCount || params->size() % 2 == 1;
    if (counts && difference < tol) return ErrNone;
    if (counts && difference < smallest) {
      smallest = difference;
      bestOffset = offset;
    }
    if (i <= numAverages) offset = (offset + gap + (counts ? 0 : dist)) / 2;
    else if (i == numAverages + 1) offset = step;
    else offset += step;
    if (offset > dist) offset -= dist;
    if (i + 1 >= numTries + numAverages) offset = bestOffset;
  }
  return warn(5, ErrNoConvergence, "The partition process did not converge");
}

Err findMinimalEquipartitionOfPolyCurve(Arr<GCurve const*> const& curves, PolycurveParam const& start,
                                        PolycurveParam const& end, double maxLength, Arr<PolycurveParam>* params,
                                        double* segmentLength, bool byChords, bool excludeEnds,
                                        AProgressCtrl* progress) {
  if (!params || curves.empty()) return ErrInvalidInput;
  params->clear();
  GenPolyCurve const chain(curves, TessEpsCntrl());
  if (!chain.isValid())
    return warn(8, ErrFailed, "Cannot construct a GenPolyCurve for polycurveFindEqualDistMaxDispersedParams().");
  if (chain.compare(start, end) != -1 || !(maxLength >= zeroTol))
    return warn(5, ErrInvalidInput, "Invalid polycurve parameters of invalid range");
  PolycurveParam const range[2] = {start, end};
  double total, piece;
  if (polycurveExactLengthSlowlyComputed(curves, &total, range)) return ErrFailed;
  if (byChords) {
    auto const divide = [&](int n, double* chord) {
      Err const err = equipartitionPolycurve(curves, n, params, range, true, chord, progress);
      piece = *chord;
      return err;
    };
    if (Err const err = findFewestPieces(total, maxLength, divide)) return err;
  } else {
    int count;
    if (countEqualPieces(total, maxLength, zeroTol, &count)) return ErrFailed;
    if (Err const err = equipartitionPolycurve(curves, count, params, range, false)) return err;
    piece = total / count;
  }
  if (segmentLength) *segmentLength = piece;
  if (excludeEnds) {
    params->removeLast();
    params->remove(0);
  }
  return ErrNone;
}
