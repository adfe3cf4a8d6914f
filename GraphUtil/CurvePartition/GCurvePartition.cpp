/*
 * Divides a curve or a chain of curves into pieces of wanted proportions, measured by chord or
 * along the curve. CurvePartitionSolver finds the points for chords, while the division by arc
 * length first turns the proportions into lengths and then looks up where these end. The equal
 * divisions build unit proportions and go through the same functions, except where a single curve
 * allows even parameter steps. Each division empties params before it checks its input, so an
 * early return leaves no old points behind. Two further functions choose the number of pieces from
 * a largest length.
 */
#include "GraphUtil/CurvePartition/GCurvePartition.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/CurvePartition/CurvePartitionSolver.h"
#include "GraphUtil/CurvePartition/GPolycurveUtils.h"
#include "GraphUtil/CurvePartition/GenCurve.h"
#include "GraphUtil/CurvePartition/PartitionCurveByArcLengthSolver.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/foundation/Reused.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

using gfx::zeroTol;

namespace {

Err warn(Err err, char const* text, gfx::SourcePlace where = "GraphUtil/GCurvePartition") {
  dbgWarn(5, where, "%s", text);
  return err;
}

Err checkProportions(Arr<double> const& relativeDists, Arr<double> const* shifts,
                     char const* sizesText = "Inputs arrays have different sizes.") {
  // The negated comparison also turns away NaN.
  for (double dist : relativeDists)
    if (!(dist > zeroTol)) return warn(ErrInvalidInput, "All entries of relativeDists must be positive.");
  if (shifts && shifts->size() != relativeDists.size()) return warn(ErrInvalidInput, sizesText);
  return ErrNone;
}

// range: the part of the curve that is to be divided.
Err checkCurveAndRange(GCurve const* curve, double const* paramBounds, bool isOtherwiseValid, char const* text,
                       char const* boundsText, double range[2]) {
  // An unbounded curve needs paramBounds, since it has no end parameters to fall back on.
  // isOtherwiseValid is the caller's verdict on its own arguments.
  if (!curve || (!curve->isBound() && !paramBounds) || !isOtherwiseValid) return warn(ErrInvalidInput, text);
  if (paramBounds ? !(paramBounds[1] - paramBounds[0] > zeroTol) : curve->isDegenerate(zeroTol))
    return warn(ErrInvalidInput, boundsText);
  if (paramBounds) std::copy_n(paramBounds, 2, range);
  else curve->getEndParams(range);
  return ErrNone;
}

Err checkChainAndRange(GenPolyCurve const& chain, PolycurveParam const* paramBounds, char const* text,
                       double range[2]) {
  if (!chain.isValid()) return warn(ErrFailed, "Cannot construct a GenPolyCurve.");
  // Polycurve parameters become single numbers along the chain, so that the later steps can work
  // on one ascending range.
  if (!paramBounds
          ? chain.getParamRange(range)
          : chain.getPolycurveParam(paramBounds[0], &range[0]) || chain.getPolycurveParam(paramBounds[1], &range[1]))
    return ErrFailed;
  return range[1] - range[0] > zeroTol ? ErrNone : warn(ErrInvalidInput, text);
}

// The length of each piece of a whole.
void partitionInterval(double total, Arr<double> const& relativeDists, Arr<double> const* shifts,
                       Arr<double>* lengths) {
  // The shifts are taken off the total, the remainder is shared out by the proportions, and each
  // piece gets its own shift back, so the lengths add up to total. For total 10, proportions 1, 1,
  // 2 and shifts 1, 0, 1 the factor is (10 - 2) / 4 = 2 and the lengths are 3, 2, 5. Shifts can
  // make a length zero or negative, which the callers have to check.
  double sumDists = 0, sumShifts = 0;
  for (double dist : relativeDists) sumDists += dist;
  if (shifts)
    for (double shift : *shifts) sumShifts += shift;
  lengths->resize(relativeDists.size());
  for (int i = 0; i < lengths->size(); ++i)
    (*lengths)[i] = (total - sumShifts) / sumDists * relativeDists[i] + (shifts ? (*shifts)[i] : 0);
}

// Expects params to be empty, as it appends n + 1 entries for n pieces. The solver delivers just
// the inner points; a single piece has none, so the solver is skipped.
Err divideByChords(GenCurve const& curve, double const range[2], Arr<double> const& relativeDists,
                   Arr<double> const* shifts, AProgressCtrl* progress, Arr<double>* params) {
  Arr<double> inner;
  if (relativeDists.size() > 1)
    if (Err const err = CurvePartitionSolver(curve, range, relativeDists, shifts).findParams(&inner, progress))
      return err;
  params->append(range[0]);
  params->append(inner);
  params->append(range[1]);
  return ErrNone;
}

// Equal pieces except for the ends. Curves ask for their division all the time, also while another one is divided: a
// progress control may let the application draw.
struct EqualPieces {
  Arr<double> relativeDists, shifts;
  // set() relies on this: without endShifts it leaves shifts as it is, and getShifts() would hand
  // out those of an earlier use.
  void clear() {
    relativeDists.clear();
    shifts.clear();
  }
  void set(int n, double const* endShifts) {
    relativeDists.resize(n);
    std::fill_n(relativeDists.data(), n, 1.0);
    if (!endShifts) return;
    shifts.resize(n);
    shifts[0] = endShifts[0];
    shifts.back() = endShifts[1];
  }
  Arr<double> const* getShifts() const { return shifts.empty() ? nullptr : &shifts; }
};

// Callers of the equal divisions gave no proportions, so errors about these become ErrFailed,
// while a cancellation stays recognizable.
Err failedOrCancelled(Err err) { return err && err != ErrCancelled ? ErrFailed : err; }

}

Err partitionCurveBy3DDists(GCurve const* curve, Arr<double> const& relativeDists, Arr<double>* params,
                            double const* paramBounds, Arr<double> const* pShifts, AProgressCtrl* progress) {
  if (params) params->clear();
  double range[2];
  if (checkCurveAndRange(curve, paramBounds, !relativeDists.empty() && params,
                         "Invalid input for partitionCurveBy3DDists.",
                         "Invalid paramBounds input for partitionCurveBy3DDists.", range) ||
      checkProportions(relativeDists, pShifts))
    return ErrInvalidInput;
  GenSingleCurve const whole(*curve, range);
  double const ends[2] = {0, whole.getLength()};
  if (Err const err = divideByChords(whole, ends, relativeDists, pShifts, progress, params)) return err;
  // The solver worked on lengths from 0 to whole.getLength(), so the inner points are converted
  // back. The ends are taken from range, where rounding cannot move them.
  for (int i = 1; i + 1 < params->size(); ++i) (*params)[i] = whole.getCurveParam((*params)[i]);
  (*params)[0] = range[0];
  params->back() = range[1];
  return ErrNone;
}

Err partitionCurveByArcLength(GCurve const* curve, Arr<double> const& relativeDists, Arr<double>* params,
                              double const* paramBounds, Arr<double> const* pShifts) {
  if (params) params->clear();
  double range[2];
  if (checkCurveAndRange(curve, paramBounds, !relativeDists.empty() && params,
                         "Invalid input for partitionCurveByArcLength.",
                         "Invalid paramBounds input for partitionCurveByArcLength.", range) ||
      checkProportions(relativeDists, pShifts))
    return ErrInvalidInput;

  PartitionCurveByArcLengthSolver solver(*curve);
  if (solver.measure(range)) return warn(ErrFailed, "tessellateCurve failed in partitionCurveByArcLength.");
  Arr<double> pieces;
  partitionInterval(solver.getLength(), relativeDists, pShifts, &pieces);
  // Shifts that are too large or negative show up here: a piece without length would put two
  // points on one spot or out of order.
  for (double piece : pieces)
    if (!(piece > zeroTol)) return warn(ErrFailed, "findNextParamGivenDist failed in partitionCurveByArcLength.");
  params->append(range[0]);
  double passed = 0;
  // findParam() takes the distance from the start, hence the running sum: pieces 3, 2, 5 ask for 3
  // and 5. The last piece ends at range[1] and needs no search.
  for (int i = 0; i + 1 < pieces.size(); ++i) params->append(solver.findParam(passed += pieces[i]));
  params->append(range[1]);
  return ErrNone;
}

Err equipartitionCurveWithEndShifts(GCurve const* curve, int numSegments, Arr<double>* params,
                                    double const* paramBounds, double const* endShifts, AProgressCtrl* progress,
                                    bool byChords) {
  if (params) params->clear();
  double range[2];
  if (checkCurveAndRange(curve, paramBounds, numSegments >= 1 && params,
                         "Invalid input for equipartitionCurveWithEndShifts.",
                         "Invalid paramBounds input for equipartitionCurveWithEndShifts.", range))
    return ErrInvalidInput;
  CurveType const type = curve->curveType();
  // On lines and arcs even parameter steps give equal lengths and equal chords, so no solver is
  // needed unless end shifts make the pieces unequal. A single piece is just the two ends,
  // whatever its shifts.
  if (numSegments == 1 || (!endShifts && (type == CurveType_Line || type == CurveType_Arc))) {
    double* const param = params->extend(numSegments + 1);
    double const step = (range[1] - range[0]) / numSegments;
    for (int i = 0; i < numSegments; ++i) param[i] = range[0] + i * step;
    param[numSegments] = range[1];
    return ErrNone;
  }
  gfx::Reused<EqualPieces> pieces;
  pieces->set(numSegments, endShifts);
  return failedOrCancelled(
      byChords ? partitionCurveBy3DDists(curve, pieces->relativeDists, params, range, pieces->getShifts(), progress)
               : partitionCurveByArcLength(curve, pieces->relativeDists, params, range, pieces->getShifts()));
}

Err equipartitionCurve(GCurve const* curve, int numSegments, Arr<double>* params, double const* paramBounds,
                       bool byChords, double* segmentLength, AProgressCtrl* progress) {
  if (segmentLength) *segmentLength = 0;
  if (Err const err =
          equipartitionCurveWithEndShifts(curve, numSegments, params, paramBounds, nullptr, progress, byChords))
    return err;
  if (!segmentLength) return ErrNone;
  // The pieces are equal, so the first one is measured. Its two points exist after a success, as n
  // pieces have n + 1 points.
  if (byChords) {
    XYZ ends[2];
    for (int i = 0; i < 2; ++i) curve->evaluate(false, (*params)[i], ends[i].data(), nullptr, nullptr, nullptr);
    *segmentLength = (ends[1] - ends[0]).length();
  } else {
    *segmentLength = curve->exactLengthSlowlyComputed(params->data());
  }
  return ErrNone;
}

Err partitionPolycurveBy3DDists(Arr<GCurve const*> const& curves, Arr<double> const& relativeDists,
                                Arr<PolycurveParam>* params, PolycurveParam const* paramBounds,
                                Arr<double> const* pShifts, AProgressCtrl* progress) {
  constexpr char invalidInput[] = "Invalid input for partitionPolycurveBy3DDists.";
  if (params) params->clear();
  if (relativeDists.empty() || !params) return warn(ErrInvalidInput, invalidInput);
  if (Err const err = checkProportions(relativeDists, pShifts)) return err;
  GenPolyCurve const chain(curves, TessEpsCntrl());
  double range[2];
  if (Err const err = checkChainAndRange(chain, paramBounds, invalidInput, range)) return err;

  Arr<double> chainParams;
  if (Err const err = divideByChords(chain, range, relativeDists, pShifts, progress, &chainParams)) return err;
  params->resize(chainParams.size());
  for (int i = 0; i < chainParams.size(); ++i) {
    // A failed conversion empties params again, so that no half-filled result gets out.
    if (!chain.getCurveIndexAndParam(chainParams[i], ParamSide_Both, &(*params)[i])) continue;
    params->clear();
    return ErrFailed;
  }
  return ErrNone;
}

// Each curve is divided by itself, in the proportions that its part of the whole has.
Err partitionPolycurveByArcLength(Arr<GCurve const*> const& curves, Arr<double> const& relativeDists,
                                  Arr<PolycurveParam>* params, PolycurveParam const* paramBounds,
                                  Arr<double> const* pShifts) {
  constexpr char invalidInput[] = "Invalid input for partitionPolycurveByArcLength.";
  constexpr double jointTol = 1e-8;  // a point so near to a joint lies on it
  if (params) params->clear();
  if (relativeDists.empty() || !params) return warn(ErrInvalidInput, invalidInput);
  if (Err const err = checkProportions(relativeDists, pShifts,
                                       "Inputs arrays for pShifts have different size with input numSegments."))
    return err;
  GenPolyCurve const chain(curves, TessEpsCntrl());
  double range[2];
  if (Err const err = checkChainAndRange(chain, paramBounds, invalidInput, range)) return err;
  PolycurveParam start, end;
  if (chain.getCurveIndexAndParam(range[0], ParamSide_Both, &start) ||
      chain.getCurveIndexAndParam(range[1], ParamSide_Both, &end))
    return ErrFailed;

  struct Part {
    double range[2], length;
  };
  Arr<Part> parts;
  double total = 0;
  for (int i = start.getCurveIdx(); i <= end.getCurveIdx(); ++i) {
    Part& part = *parts.extend();
    chain.getPartBetween(start, end, i, part.range);
    total += part.length = curves[i]->lengthSlowlyComputed(part.range, zeroTol);
  }
  Arr<double> pieces;
  partitionInterval(total, relativeDists, pShifts, &pieces);
  for (double piece : pieces)
    if (!(piece > zeroTol))
      return warn(ErrInvalidInput, "Input conditions for partitionPolycurveByArcLength cannot be achieved.");

  Arr<PolycurveParam> places{start};
  Arr<double> steps, curveParams;
  // toNext is the distance still to go to the next point, and next is the index of the piece that
  // begins there. Once next reaches pieces.size(), the inner points are placed.
  double toNext = pieces[0];
  // With curves of length 4 and 6 and pieces 3, 3, 4, the first curve gets a point after 3 and
  // keeps a rest of 1, so toNext becomes 3 - 1 = 2. The second curve gets its point after 2, and
  // the last piece runs on to end.
  for (int i = 0, next = 1; i < parts.size() && next < pieces.size(); ++i) {
    int const curveIdx = start.getCurveIdx() + i;
    bool const forward = chain.getComponentCurveOrientation(curveIdx);
    double rest = parts[i].length;
    steps.clear();
    // The tolerance puts a point that falls just past this curve onto the joint, so that the next
    // curve does not begin with a tiny step. rest may become slightly negative by this, and toNext
    // then grows accordingly.
    for (; next < pieces.size() && toNext < rest + jointTol; toNext = pieces[next++]) {
      steps.append(toNext);
      rest -= toNext;
    }
    toNext -= rest;
    if (steps.empty()) continue;
    int const numPoints = steps.size();
    // The stretch behind the last point must be among the proportions, or the points would be
    // spread over the whole part. numPoints does not count it.
    if (rest > jointTol) steps.append(rest);
    if (!forward) std::reverse(steps.begin(), steps.end());
    // The steps go in as proportions, which evens out small differences between the length
    // measured above and the one the solver finds.
    if (partitionCurveByArcLength(curves[curveIdx], steps, &curveParams, parts[i].range, nullptr)) return ErrFailed;
    // Entry 0 is the start of the part and is skipped. A reversed curve is read from the back:
    // steps 2 and 4 in chain order give three entries, and the one point is at 3 - 1 - 1 = 1.
    for (int k = 1; k <= numPoints; ++k)
      places.append(PolycurveParam(curveIdx, curveParams[forward ? k : curveParams.size() - 1 - k]));
  }
  // params is filled only now, so it is still empty after the failures above.
  places.append(end);
  *params = std::move(places);
  return ErrNone;
}

Err equipartitionPolycurveWithEndShifts(Arr<GCurve const*> const& curves, int numSegments, Arr<PolycurveParam>* params,
                                        PolycurveParam const* paramBounds, bool byChords, double const* endShifts,
                                        AProgressCtrl* progress) {
  if (params) params->clear();
  if (curves.empty() || numSegments < 1 || !params)
    return warn(ErrInvalidInput, "Invalid input for equipartitionPolycurveWithEndShifts.");
  gfx::Reused<EqualPieces> pieces;
  pieces->set(numSegments, endShifts);
  return failedOrCancelled(byChords ? partitionPolycurveBy3DDists(curves, pieces->relativeDists, params, paramBounds,
                                                                  pieces->getShifts(), progress)
                                    : partitionPolycurveByArcLength(curves, pieces->relativeDists, params, paramBounds,
                                                                    pieces->getShifts()));
}

Err equipartitionPolycurve(Arr<GCurve const*> const& curves, int numSegments, Arr<PolycurveParam>* params,
                           PolycurveParam const* paramBounds, bool byChords, double* segmentLength,
                           AProgressCtrl* progress) {
  if (segmentLength) *segmentLength = 0;
  if (params) params->clear();
  if (numSegments < 1 || !params) return warn(ErrInvalidInput, "Invalid input for equipartitionPolycurve.");
  if (Err const err =
          equipartitionPolycurveWithEndShifts(curves, numSegments, params, paramBounds, byChords, nullptr, progress))
    return err;
  if (!segmentLength) return ErrNone;
  if (!byChords) return polycurveExactLengthSlowlyComputed(curves, segmentLength, params->data());
  XYZ ends[2];
  for (int i = 0; i < 2; ++i) evaluateConstituentCurve(curves, (*params)[i], ends[i].data());
  *segmentLength = (ends[1] - ends[0]).length();
  return ErrNone;
}

Err countEqualPieces(double length, double maxLength, int* count) {
  // The tolerance keeps a length that is over by rounding from costing a further piece. With
  // maxLength 3, length 9 gets 3 pieces, while length 10 would have pieces of 3.33 and so gets 4.
  double num = std::max(1.0, std::floor((length + zeroTol) / maxLength));
  if (length / num > maxLength + zeroTol) ++num;
  // num stays a double until here, because a tiny maxLength can ask for more pieces than an int
  // holds.
  if (!(num <= maxPieces)) return ErrFailed;
  *count = int(num);
  return ErrNone;
}

Err findFewestPieces(double length, double maxChord, std::function<Err(int n, double* chord)> const& divide) {
  constexpr int many = 64;
  if (!(length / maxChord <= maxPieces)) return ErrFailed;
  int tooFew = 0, enough = 0;  // 0: not known yet
  // Doubles n until the chord is short enough, then narrows the gap between tooFew and enough. If
  // 12 is the answer, the calls are for 2, 4, 8, 16, 12, 10, 11 and 12 again. If 2 is already
  // enough, 1 is tried next.
  for (int n = 2, tries = 1; n <= maxPieces; ++tries) {
    double chord;
    if (Err const err = divide(n, &chord)) return err;
    if (std::abs(chord - maxChord) < zeroTol) return ErrNone;
    if (chord < maxChord) {
      if (n == tooFew + 1) return ErrNone;
      enough = n;
    } else {
      // The last call made too few pieces, so the division is repeated to leave the caller with
      // the right one.
      if (n + 1 == enough) return divide(enough, &chord);
      tooFew = n;
    }
    // The chords of many pieces are as short as their number says, so the answer is near. Halving now and then makes
    // sure that the search ends.
    double const expected = std::ceil(n * chord / maxChord), most = enough ? enough - 1 : maxPieces + 1;
    // With 64 pieces of chord 2 and a limit of 1.5, 64 * 2 / 1.5 = 85.3 suggests 86. The clamp
    // keeps n between tooFew and enough, so the gap shrinks each time. If even maxPieces is too
    // few, n passes it and the loop ends.
    if (n >= many && tries % 4) n = int(std::clamp(expected, tooFew + 1.0, most));
    else n = enough ? (tooFew + enough) / 2 : 2 * n;
  }
  return ErrFailed;
}
