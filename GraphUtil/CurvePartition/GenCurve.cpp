/*
 * Lets callers move along one curve, or a chain of curves, by a single running parameter that
 * grows by length. Both constructors build a table of ascending divisions, and each span between
 * two of them has a linear map to the raw parameter of the curve beneath. To evaluate is to find
 * the span, map the parameter, ask the curve, and scale the derivative by the slope of the map.
 * For a chain the orientations are settled first, since a curve that runs backwards gets a falling
 * map. A chain that fails a check in its constructor keeps m_valid false, and evaluating,
 * measuring and walking then refuse it.
 */
#include "GraphUtil/CurvePartition/GenCurve.h"
#include "GNodes/Curves/ConstVecAccessorFromArray.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GraphUtil/CurvePartition/GCurveUtil.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include <cmath>

using gfx::zeroTol;

namespace {

// Returns the error it is given, so that a caller can report and leave in one statement.
Err warn(Err err, char const* text, gfx::SourcePlace where = "GraphUtil/GenCurve") {
  dbgWarn(5, where, "%s", text);
  return err;
}

}

// Cuts the range at its corners and notes the running length at each cut. For a range from 0 to 10
// with a corner at 4 and pieces 6 and 3 long, the divisions become 0, 6, 9 and the raw parameters
// 0, 4, 10. The loop relies on findNextCorner to go past part[1], and to answer range[1] when no
// corner is left.
GenSingleCurve::GenSingleCurve(GCurve const& curve, double const range[2])
  : m_curve(curve), m_divisions{0}, m_curveParams{range[0]} {
  for (double part[2] = {range[0], range[0]}; part[1] < range[1];) {
    part[1] = curve.findNextCorner(part[1], range[1]);
    double const length = curve.exactLengthSlowlyComputed(part);
    // A piece without length adds no division. part[0] stays behind, so the piece is measured
    // again together with the next one. This keeps the divisions strictly ascending, and
    // getCurveParam can divide by their differences. The negated test also catches NaN.
    if (!(length > zeroTol)) continue;
    m_divisions.append(getLength() + length);
    m_curveParams.append(part[1]);
    part[0] = part[1];
  }
}

// Interpolates linearly within the span that holds t. With divisions 0, 6, 9 and raw parameters 0,
// 4, 10, t = 7.5 falls into the second span, where the rate is 6 / 3 = 2 and the result 4 + 2 *
// 1.5 = 7.
double GenSingleCurve::getCurveParam(double t, double* rate) const {
  int i;
  findSpanForParameter(t, ParamSide_Both, ConstVecAccessorFromArray<double>(m_divisions), &i);
  double const scale = (m_curveParams[i + 1] - m_curveParams[i]) / (m_divisions[i + 1] - m_divisions[i]);
  if (rate) *rate = scale;
  return m_curveParams[i] + scale * (t - m_divisions[i]);
}

Err GenSingleCurve::evaluate(double t, double* pnt, double* deriv) const {
  double rate;
  double const curveParam = getCurveParam(t, &rate);
  m_curve.evaluate(false, curveParam, pnt, deriv, nullptr, nullptr);
  // Chain rule: the curve derives by its own parameter, the caller wants the derivative by t.
  if (deriv) vecScale(rate, deriv, deriv);
  return ErrNone;
}

// Every early return leaves m_valid false; it is set only when the tables are complete. m_curves
// refers to the caller's array, which therefore has to outlive this object and keep its content.
GenPolyCurve::GenPolyCurve(Arr<GCurve const*> const& curves, TessEpsCntrl const& eps) : m_curves(curves) {
  if (curves.empty()) {
    warn(ErrInvalidInput, "Invalid input for GenPolyCurve constructor.");
    return;
  }
  Arr<bool> forward;
  if (determineCurveOrientationsForPolycurve(curves, eps, forward)) return;
  int const n = curves.size();
  m_components.resize(n);
  // A lone unbounded curve has no length to build divisions from, so it is accepted before the
  // loop, which turns unbounded curves away.
  if (n == 1 && curves[0] && !curves[0]->isBound()) {
    m_bounded = false;
    m_components[0].forward = true;
    m_divisions = {-gfx::noValue, gfx::noValue};
    m_valid = true;
    return;
  }

  // The gap at a joint is judged by the default tolerance; eps serves only to find the
  // orientations.
  double const jointTol = TessEpsCntrl().getVertexEps();
  double ends[2];
  XYZ exit;
  for (int i = 0; i < n; ++i) {
    GCurve const* const curve = curves[i];
    if (!curve || !curve->isBound()) {
      warn(ErrInvalidInput, "Null or unbounded curve.");
      return;
    }
    curve->getEndParams(ends);
    double const span = ends[1] - ends[0];
    if (!(span > zeroTol)) {
      warn(ErrInvalidInput, "Degenerate curve domain.");
      return;
    }
    double const length = curve->approxLength(nullptr, nullptr);
    if (!(length > zeroTol)) {
      warn(ErrInvalidInput, "Degenerate curve.");
      return;
    }
    // The lower bound is taken even if the first curve runs backwards.
    if (i == 0) m_divisions.append(ends[0]);
    double const start = m_divisions[i];
    m_divisions.append(start + length);

    Component& component = m_components[i];
    component.forward = forward[i];
    // The map is raw = scale * t + offset, and ends[!forward[i]] is where the chain enters the
    // curve. A forward curve over 2 to 6 with length 8 gets divisions 2 and 10, scale 0.5 and
    // offset 1. A backward one over 0 to 3 with length 6 then reaches to 16 with scale -0.5 and
    // offset 8, so that 10 maps to 3 and 16 to 0.
    double const scale = forward[i] ? span / length : -span / length;
    component.toCurve.setVectors(scale, ends[!forward[i]] - scale * start);
    component.toChain = component.toCurve;
    if (component.toChain.invert()) {
      warn(ErrInvalidInput, "Cannot invert parameter transform for polycurve.");
      return;
    }
    XYZ entry;
    curve->evaluate(false, ends[!forward[i]], entry.data(), nullptr, nullptr, nullptr);
    if (i > 0 && (entry - exit).length() > jointTol) {
      warn(ErrInvalidInput, "Input curves for GenPolyCurve constructor do not form a continuous chain.");
      return;
    }
    // Kept for the next round, which compares it with the entry of the following curve.
    curve->evaluate(false, ends[forward[i]], exit.data(), nullptr, nullptr, nullptr);
  }
  m_valid = true;
}

bool GenPolyCurve::checkIsValid() const {
  if (!m_valid) warn(ErrInvalidInput, "Invalid GenPolyCurve object.");
  return m_valid;
}

// The place is unset first and stays so on an error. A single curve skips the search, so the
// parameter isn't held to the divisions and an unbounded curve works too.
Err GenPolyCurve::getCurveIndexAndParam(double t, ParamSide side, PolycurveParam* place) const {
  place->unset();
  if (!checkIsValid()) return ErrInvalidInput;
  int i = 0;
  if (m_curves.size() > 1 && findSpanForParameter(t, side, ConstVecAccessorFromArray<double>(m_divisions), &i))
    return ErrFailed;
  *place = PolycurveParam(i, m_components[i].toCurve.transformPoint(t));
  return ErrNone;
}

Err GenPolyCurve::getPolycurveParam(PolycurveParam const& place, double* t) const {
  *t = 0;
  if (!checkIsValid()) return ErrInvalidInput;
  int const curveIdx = place.getCurveIdx();
  double const curveParam = place.getCurveParam();
  bool isThere = curveIdx >= 0 && curveIdx < m_curves.size();
  // An unbounded curve has no ends to compare with, so there any parameter will do.
  if (isThere && m_bounded) {
    double ends[2];
    m_curves[curveIdx]->getEndParams(ends);
    isThere = curveParam >= ends[0] - zeroTol && curveParam <= ends[1] + zeroTol;
  }
  if (!isThere) return warn(ErrInvalidInput, "Invalid input for GenPolyCurve::getPolycurveParam.");
  *t = m_components[curveIdx].toChain.transformPoint(curveParam);
  return ErrNone;
}

// Places on different curves are ordered by index alone, so the end of one curve comes before the
// start of the next although they meet. On a backward curve the raw order is turned round: 3 comes
// before 1.
int GenPolyCurve::compare(PolycurveParam const& a, PolycurveParam const& b) const {
  int const i = a.getCurveIdx();
  if (i != b.getCurveIdx() || i < 0 || i >= m_components.size()) return a < b ? -1 : 1;
  if (std::abs(a.getCurveParam() - b.getCurveParam()) < zeroTol) return 0;
  return (a.getCurveParam() < b.getCurveParam()) == getComponentCurveOrientation(i) ? -1 : 1;
}

Err GenPolyCurve::evaluate(double t, double* pnt, double* deriv) const {
  PolycurveParam place;
  if (Err const err = getCurveIndexAndParam(t, ParamSide_Both, &place)) return err;
  int const i = place.getCurveIdx();
  double scale, offset;
  m_curves[i]->evaluate(false, place.getCurveParam(), pnt, deriv, nullptr, nullptr);
  m_components[i].toCurve.getVectors(&scale, &offset);
  // The scale is negative on a backward curve, which turns the derivative into the direction of
  // the chain.
  if (deriv) vecScale(scale, deriv, deriv);
  return ErrNone;
}

// The detour over the chain's parameter brings in the checks of getPolycurveParam.
Err GenPolyCurve::evaluatePolycurveParam(PolycurveParam const& param, double* pnt) const {
  double t;
  return getPolycurveParam(param, &t) ? ErrFailed : evaluate(t, pnt, nullptr);
}

double GenPolyCurve::lengthSlowlyComputed(double const* range, double tol) const {
  if (!checkIsValid()) return 0;
  double length = 0;
  if (!range) {
    for (GCurve const* curve : m_curves) length += curve->lengthSlowlyComputed(nullptr, tol);
    return length;
  }
  if (!(range[1] >= range[0])) {
    warn(ErrInvalidInput, "Invalid range");
    return 0;
  }
  PolycurveParam start, end;
  // The sides make a range that starts or ends at a joint take the curve inside it, not an empty
  // part of the neighbour.
  if (getCurveIndexAndParam(range[0], ParamSide_Larger, &start) ||
      getCurveIndexAndParam(range[1], ParamSide_Smaller, &end)) {
    warn(ErrFailed, "Error in computing polycurve parameters");
    return 0;
  }
  for (int i = start.getCurveIdx(); i <= end.getCurveIdx(); ++i) {
    double part[2];
    getPartBetween(start, end, i, part);
    length += m_curves[i]->lengthSlowlyComputed(part, tol);
  }
  return length;
}

// The start replaces the upper bound of a backward curve and the end its lower one, so the part
// stays ascending as long as start doesn't come after end. A curve between the two keeps its whole
// range.
void GenPolyCurve::getPartBetween(PolycurveParam const& start, PolycurveParam const& end, int curveIdx,
                                  double part[2]) const {
  bool const forward = m_components[curveIdx].forward;
  m_curves[curveIdx]->getGeomParamRange(part);
  if (curveIdx == start.getCurveIdx()) part[!forward] = start.getCurveParam();
  if (curveIdx == end.getCurveIdx()) part[forward] = end.getCurveParam();
}

Err GenPolyCurve::getParamRange(double range[2]) const {
  // On an error the caller is left with an unlimited range.
  range[0] = -gfx::noValue;
  range[1] = gfx::noValue;
  if (!m_valid || !m_bounded) return warn(ErrInvalidInput, "Invalid GenPolyCurve object.");
  range[0] = m_divisions[0];
  range[1] = m_divisions.back();
  return ErrNone;
}

// Whether a walk can start there. ends receives the curve's bounds.
Err GenPolyCurve::checkPlace(PolycurveParam const& place, bool inRange, double ends[2]) const {
  int const i = place.getCurveIdx();
  if (i < 0 || i >= m_curves.size()) return warn(ErrFailed, "Invalid curve index");
  bool isThere = m_bounded;
  if (isThere) {
    m_curves[i]->getEndParams(ends);
    double const t = place.getCurveParam();
    bool const isOutermost = i == 0 || i == m_curves.size() - 1;
    // Without inRange, a start on the first or last curve may lie on its extension; on the curves
    // between, the bounds hold in any case.
    isThere = (!inRange && isOutermost) || (t >= ends[0] - zeroTol && t <= ends[1] + zeroTol);
  }
  return isThere ? ErrNone : warn(ErrFailed, "Invalid curve parameter/ range");
}

// Walks curve by curve until the distance is used up. Take a forward curve over 2 to 6 and a
// backward one over 0 to 3, both with speed 2: from 4 on the first, a distance of 7 uses up 4
// there, enters the second at 3 and stops 3 further on, at 1.5.
Err GenPolyCurve::findNextParamGivenDist(PolycurveParam const& start, double dist, bool forward, bool boundedResult,
                                         PolycurveParam* result, bool beyondDiameter, bool use3d, bool startInRange,
                                         double tol) const {
  if (!m_valid) return warn(ErrFailed, "Invalid GenPolyCurve.");
  if (!result) return warn(ErrFailed, "Invalid pointer to next parameter");
  double ends[2];
  if (checkPlace(start, startInRange, ends)) return ErrFailed;
  int i = start.getCurveIdx();
  double t = start.getCurveParam(), next;
  XYZ from;
  m_curves[i]->evaluate(false, t, from.data(), nullptr, nullptr, nullptr);
  for (;;) {
    GCurve const& curve = *m_curves[i];
    bool const alongCurve = forward == m_components[i].forward, isLast = i == (forward ? m_curves.size() - 1 : 0);
    if (use3d) {
      // Only the last curve in the walking direction may be left by its extension; on the others
      // the search has to fail, so that the next curve gets its turn. The distance isn't reduced
      // here, because it is measured straight from the fixed point.
      bool const stayWithin = !isLast || boundedResult, checkStart = !isLast || startInRange;
      if (!curve.findNextParamGiven3dDistFromAPoint(t, from.data(), dist, alongCurve, stayWithin, &next, checkStart)) {
        *result = PolycurveParam(i, next);
        return ErrNone;
      }
    } else {
      double const part[2] = {alongCurve ? t : ends[0], alongCurve ? ends[1] : t};
      double const rest = curve.lengthSlowlyComputed(part, tol);
      if (isLast || rest + zeroTol > dist) {
        result->setCurveIdx(i);
        Err const err =
            curve.findNextParamGivenDist(t, dist, alongCurve, boundedResult, &next, beyondDiameter, false, tol);
        if (!err) result->setCurveParam(next);
        return err;
      }
      dist -= rest;
      // The caller's tolerance holds for the first curve of the walk only.
      tol = 1e-6;
    }
    // Reached only with use3d, as the other branch returns on the last curve.
    if (isLast) return ErrOutOfBounds;
    i += forward ? 1 : -1;
    m_curves[i]->getEndParams(ends);
    // The end at which the walk enters: the lower bound if walk and curve run the same way, else
    // the upper.
    t = ends[forward != m_components[i].forward];
  }
}
