/*
 * Divides a chain of curves into places a given distance apart, or into as few equal pieces as a
 * longest length allows. Straight distances are walked place by place from one end; a row in the
 * middle comes from repeating that walk with other offsets until the gaps at both ends match.
 * Distances along the chain need no walk: the total length gives the count, the range is shortened
 * by the remainder, and equipartitionPolycurve divides what is left.
 */
#include "GraphUtil/CurvePartition/GPolycurvePartition.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/CurvePartition/GCurvePartition.h"
#include "GraphUtil/CurvePartition/GPolycurveUtils.h"
#include "GraphUtil/CurvePartition/GenCurve.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Roots.h"
#include <algorithm>
#include <cmath>

using gfx::zeroTol;

namespace {

Err warn(int severity, Err err, char const* text, gfx::SourcePlace where = "GraphUtil/GPolycurveUtils") {
  dbgWarn(severity, where, "%s", text);
  return err;
}

// Written so that NaN fails as well.
Err checkDistance(double dist) {
  return dist >= TessEpsCntrl().getVertexEps() ? ErrNone : warn(5, ErrFailed, "ERROR - segment length is nearly zero");
}

// Joining the calls with || turns whichever error comes up into 1, which is ErrFailed, and skips
// the calls after it.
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
  // A forward walk goes from range[0] to range[1], a backward one the other way. On a straight
  // chain of length 10 with dist 3, they give 0, 3, 6, 9 and 10, 7, 4, 1.
  PolycurveParam place = range[!forward];
  PolycurveParam const& target = range[forward];
  params->append(place);
  for (int side = -1; side < 0;) {
    // Fails as soon as there are 10001 places and the target still isn't reached.
    if (params->size() > maxSteps) return warn(5, ErrFailed, "Number of segments exceeds 10000.");
    Err const err = chain.findNextParamGivenDist(place, dist, forward, true, &place, false, true, true, 1e-6);
    if (err == ErrOutOfBounds) break;
    if (err) return ErrFailed;
    // In either direction, side is negative before the target, 0 on it and positive past it. A
    // place on the target still belongs to the row, one past it doesn't.
    side = forward ? chain.compare(place, target) : chain.compare(target, place);
    if (side <= 0) params->append(place);
  }
  // A lone first place is no partition, so a range without room for one step gives an empty result
  // and no error.
  if (params->size() < 2) params->clear();
  if (!forward) std::reverse(params->begin(), params->end());
  return ErrNone;
}

// A row of places with the same gap at both ends of the range.
class CenteredRow : public BracketedRoot {
public:
  // chain, range and params are only referred to and have to outlive the row. Trials overwrite
  // params.
  CenteredRow(GenPolyCurve const& chain, double dist, PolycurveParam const range[2], bool oddCount, double tol,
              Arr<PolycurveParam>* params)
    : m_chain(chain), m_dist(dist), m_range(range), m_oddCount(oddCount), m_tol(tol), m_bestOffset(dist),
      m_params(params) {}
  bool isCentered() const { return m_smallest < m_tol; }

  // The next row begins at the mean of both gaps. Nearly everywhere that settles soon.
  Err tryMeans() {
    // With a straight length of 10 and m_dist 3, offset 0 gives 0, 3, 6, 9 and a gap of 1 behind,
    // so the next offset is 0.5 and the gaps match. For an odd count, the difference 1 becomes 4
    // and the offset 2: 2, 5, 8.
    double offset = 0, difference;
    for (int i = 0; i < 20 && !isCentered(); ++i) {
      if (Err const err = place(offset)) return err;
      // No two places fit at this offset, and the empty array is the answer.
      if (m_params->empty()) return ErrNone;
      if (Err const err = compareGaps(offset, m_params->size(), &difference)) return err;
      if (!isRightCount(m_params->size())) difference += m_dist;  // half a step further it is
      offset += difference / 2;
      // More than a step in front would leave room for another place there.
      if (offset > m_dist) offset -= m_dist;
    }
    return ErrNone;
  }

  // Where the last place leaps over bends, means may leap with it for ever. So each stretch of offsets is searched.
  Err tryStretches() {
    constexpr int numStretches = 100;
    double const stretch = m_dist / numStretches;
    for (int i = 0; i < numStretches && !isCentered(); ++i) {
      if (Err const err = place(i * stretch)) return err;
      // The count stays fixed while solve works on the stretch, so the gap is measured behind the
      // same place even if another drops off the end.
      m_count = m_params->size();
      if (!isRightCount(m_count)) --m_count;  // the last place may soon be beyond the end
      double offset;
      // The offset found isn't needed: compareGaps has recorded the best one during the trials.
      if (m_count > 1) solve(i * stretch, (i + 1) * stretch, &offset);
    }
    // params holds the last trial by now, so the best row, which may stem from tryMeans, has to be
    // made again.
    return place(m_bestOffset);
  }

private:
  // Fills m_params with the row that begins at the straight distance offset from the start of the
  // range. An offset that leads off the chain gives an empty row, not an error.
  Err place(double offset) {
    PolycurveParam range[2] = {m_range[0], m_range[1]};
    if (offset > zeroTol) {
      Err const err = m_chain.findNextParamGivenDist(range[0], offset, true, true, &range[0], false, true, true, 1e-6);
      if (err) return err == ErrOutOfBounds ? m_params->clear(), ErrNone : ErrFailed;
    }
    return partitionGenPolyCurveFor3DDistance(m_chain, m_dist, range, m_params, true);
  }
  // How much wider the gap behind so many places is than the one before them
  Err compareGaps(double offset, int count, double* difference) {
    XYZ last, end;
    if (m_chain.evaluatePolycurveParam((*m_params)[count - 1], last.data()) ||
        m_chain.evaluatePolycurveParam(m_range[1], end.data()))
      return ErrFailed;
    *difference = (end - last).length() - offset;
    // Only a complete row with an allowed count may become the best. With a smaller count, places
    // are left over behind the measured one.
    if (count < m_params->size() || !isRightCount(count) || std::abs(*difference) >= m_smallest) return ErrNone;
    m_smallest = std::abs(*difference);
    m_bestOffset = offset;
    return ErrNone;
  }
  // Once the last place has dropped off the end, the gap behind it counts as 0, so the value
  // doesn't jump. With length 10, m_dist 3 and four places, it nears -1 as offset nears 1, and is
  // -1.01 at 1.01.
  Err evaluateFunction(double offset, double* value) override {
    if (Err const err = place(offset)) return err;
    *value = -offset;
    return m_params->size() < m_count ? ErrNone : compareGaps(offset, m_count, value);
  }
  bool isRightCount(int count) const { return !m_oddCount || count % 2 == 1; }

  GenPolyCurve const& m_chain;
  double m_dist;
  PolycurveParam const* m_range;
  bool m_oddCount;
  int m_count = 0;  // of the places that a row of the stretch is to have
  double m_tol, m_smallest = gfx::noValue, m_bestOffset;
  Arr<PolycurveParam>* m_params;
};

// Moves the ends of the range so that it is shorter by rest.
Err shortenRange(Arr<GCurve const*> const& curves, double rest, PartitionPolyCurve::JustifyType justify,
                 PolycurveParam range[2]) {
  using namespace PartitionPolyCurve;
  double const share = justify == JustifyCenter ? 0.5 : 1;
  // A total of 10 and a dist of 3 leave a rest of 1: JustifyStart keeps 0 to 9, JustifyCenter 0.5
  // to 9.5, JustifyEnd 1 to 10.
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
  // A walk has a place exactly where it begins, so JustifyEnd is a walk backwards from the end.
  if (use3d)
    return partitionGenPolyCurveFor3DDistance(chain, dist, range, params, justify == PartitionPolyCurve::JustifyStart);

  double total;
  if (polycurveExactLengthSlowlyComputed(curves, &total, paramBounds)) return ErrFailed;
  // zeroTol keeps a total that rounding left just short of a multiple from losing a piece. rest
  // may then be slightly negative, and the range stays as it is.
  double const count = std::floor(total / dist + zeroTol), rest = total - count * dist;
  if (!(count <= maxPieces)) return ErrFailed;
  constexpr double lengthTol = 1e-6;  // lengths aren't measured more closely, and less can't be stepped
  // Without a whole piece, rest is the entire total, and taking it off would collapse the range.
  if (count > 0 && rest > lengthTol && shortenRange(curves, rest, justify, range)) return ErrFailed;
  return equipartitionPolycurve(curves, int(count), params, range, false, nullptr, progress);
}

Err partitionPolycurveForFixed3DDistanceAndCenterJustification(Arr<GCurve const*> const& curves, double dist,
                                                               Arr<PolycurveParam>* params,
                                                               PolycurveParam const* paramBounds, bool oddCount,
                                                               bool fastMode) {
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
  CenteredRow row(chain, dist, range, oddCount, fastMode ? dist / 100 : TessEpsCntrl().getVertexEps(), params);
  if (Err const err = row.tryMeans()) return err;
  // An empty row is a valid answer; the slower search is only for rows that the means couldn't
  // center.
  if (row.isCentered() || params->empty()) return ErrNone;
  if (Err const err = row.tryStretches()) return err;
  return row.isCentered() ? ErrNone : warn(5, ErrNoConvergence, "The partition process did not converge");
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
    // findFewestPieces tries counts through this function, and piece keeps the chord of the last
    // try.
    auto const divide = [&](int n, double* chord) {
      Err const err = equipartitionPolycurve(curves, n, params, range, true, chord, progress);
      piece = *chord;
      return err;
    };
    if (Err const err = findFewestPieces(total, maxLength, divide)) return err;
  } else {
    int count;
    // Along the chain, the count follows from the length alone: 10 with a maxLength of 4 takes 3
    // pieces of 3.33.
    if (countEqualPieces(total, maxLength, &count)) return ErrFailed;
    if (Err const err = equipartitionPolycurve(curves, count, params, range, false)) return err;
    piece = total / count;
  }
  (*params)[0] = start;  // at a joint, the next curve has the same point
  params->back() = end;
  if (segmentLength) *segmentLength = piece;
  // If there are just two places, none remain, yet segmentLength is set.
  if (excludeEnds) {
    params->removeLast();
    params->remove(0);
  }
  return ErrNone;
}
