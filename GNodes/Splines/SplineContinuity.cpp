/*
 * Finds the repeated interior knots of a NURBS curve where it isn't smooth to the second order,
 * and grades each break. findC2Discontinuities lists the repeated knots, drops those outside the
 * curve's own range and has each graded by isC2ContinuousAtMultipleKnot. That one evaluates the
 * curve on both sides of the knot and compares within tolerances derived from the surrounding
 * knots. Levels are -1 for a gap, 0 for matching points, 1 for matching tangents and 2 for
 * matching second order.
 */
#include "GNodes/Splines/SplineContinuity.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

static constexpr char sourceFile[] = "GNodes/GNurbSpline";

static Err refuse(char const* message) {
  dbgWarn(8, sourceFile, "%s", message);
  return ErrInvalidInput;
}

// Two control points that are off by the tolerance each put their slope off by so much, and a derivative is a mix of
// such slopes.
Err computeNurbsDerivTolerances(Arr<double> const& knots, int degree, int knotIndex, double& derivTol,
                                double& deriv2Tol, SplineContinuityToleranceInfo const* info) {
  SplineContinuityToleranceInfo const standard;
  if (!info) info = &standard;
  double const tol = info->getTol();
  // Set before the check, so after a refusal both hold the plain tolerance.
  derivTol = deriv2Tol = tol;
  // The sums below read degree knots to either side of knotIndex, and this keeps these reads
  // inside the array.
  if (degree < 0 || knotIndex < degree || knots.size() - degree <= knotIndex)
    return refuse("Invalid input for computeNurbsDerivTolerances.");

  double const* const at = &knots[knotIndex];
  auto const slopeTol = [&](int i) {
    double const from = at[i - degree], to = at[i];
    // Both control points may err by tol, hence the 2: degree 3, tol 0.001 and a span of 2 give
    // 0.003. A span of zero adds nothing instead of dividing by zero.
    return almostEqual(from, to) ? 0 : 2 * degree * tol / std::abs(to - from);
  };
  auto const slope2Tol = [&](int i) {
    double const from = at[i - degree + 1], to = at[i];
    // The same step once more: the errors of two neighbouring slopes add up, over a span that is
    // one knot shorter.
    return almostEqual(from, to) ? 0 : (slopeTol(i + 1) + slopeTol(i)) * (degree - 1) / std::abs(to - from);
  };
  // Adding all the slopes that take part gives a generous limit, not a tight one.
  for (int i = 0; i < degree; ++i) derivTol += slopeTol(i) + slopeTol(i + 1);
  for (int i = 0; i < degree - 1; ++i) deriv2Tol += slope2Tol(i) + slope2Tol(i + 1);
  derivTol *= info->getDerivTolMultiplier();
  deriv2Tol *= info->getDeriv2TolMultiplier();
  return ErrNone;
}

Err findMultipleInteriorKnots(Arr<double> const& knots, double const* range, Arr<double>& multKnots, Arr<int>& mults,
                              Arr<int>& firstIndices) {
  multKnots.clear();
  mults.clear();
  firstIndices.clear();
  if ((range && !(range[1] > range[0])) || knots.size() < 2)
    return refuse("Invalid input for findMultipleInteriorKnots.");
  // Knots at the outer ends don't count as interior, so their repetition isn't reported.
  double low = knots[0], high = knots.back();
  if (range) {
    low = std::max(low, range[0]);
    high = std::min(high, range[1]);
  }
  for (int i = 1; i < knots.size(); ++i) {
    // Compares with the knot before, so a run shows from its second member on and single knots
    // aren't listed.
    if (!almostEqual(knots[i], knots[i - 1]) || !(knots[i] > low + gfx::zeroTol && knots[i] < high - gfx::zeroTol))
      continue;
    if (!multKnots.empty() && almostEqual(knots[i], multKnots.back())) {
      ++mults.back();
    } else {
      // For 0 0 0 1 1 2 2 2 the match at index 4 records knot 1, multiplicity 2 and first index 3.
      // A third 1 would raise the multiplicity.
      multKnots.append(knots[i - 1]);
      mults.append(2);
      firstIndices.append(i - 1);
    }
  }
  return ErrNone;
}

Err GNurbSpline::isC2ContinuousAtMultipleKnot(int knotIndex, int multiplicity, bool checkG2, bool* isC2, int* level,
                                              SplineContinuityToleranceInfo const* info) const {
  if (isC2) *isC2 = false;
  if (level) *level = -1;
  if (knotIndex < 0 || multiplicity < 1 || !isC2 || knotIndex >= m_Knots.size())
    return refuse("Invalid input for GNurbSpline::isC2ContinuousAtMultipleKnot.");
  // At a knot of multiplicity m the curve has degree - m continuous derivatives, so two are
  // certain here. Degree 5 with a triple knot passes unevaluated; a cubic with a double one must
  // be measured.
  if (multiplicity < m_Degree - 1) {
    *isC2 = true;
    if (level) *level = 2;
    return ErrNone;
  }
  SplineContinuityToleranceInfo const standard;
  double derivTol, deriv2Tol;
  if (computeNurbsDerivTolerances(m_Knots, m_Degree, knotIndex, derivTol, deriv2Tol, info)) return ErrFailed;

  XYZ point[2], deriv1[2], deriv2[2];  // after the knot and before it
  for (int side = 0; side < 2; ++side)
    eval(false, m_Knots[knotIndex], side == 1, point[side].data(), deriv1[side].data(), deriv2[side].data(), nullptr,
         nullptr);
  int reached = -1;
  if ((point[0] - point[1]).length() < (info ? info : &standard)->getTol()) {
    reached = 0;
    // Derivatives must agree in size and point the same way; second derivatives matter just after
    // that.
    if ((deriv1[0] - deriv1[1]).length() < derivTol && vecsAreParallel(deriv1[0].data(), deriv1[1].data()) == 1)
      reached = (deriv2[0] - deriv2[1]).length() < deriv2Tol ? 2 : 1;
    // The geometric test restarts the level from 0 and its result replaces the one above, so with
    // checkG2 isC2 can also mean agreement in shape alone.
    if (checkG2 && reached < 2) isG2ContinuousAtMultipleKnot(deriv1, deriv2, &reached);
  }
  *isC2 = reached == 2;
  if (level) *level = reached;
  return ErrNone;
}

// Compares tangent direction and curvature, which don't depend on how fast each side is run
// through. Speeds of 1 and 2 in the same direction still reach level 1. The level keeps how far it
// got when the answer is false.
bool GNurbSpline::isG2ContinuousAtMultipleKnot(XYZ const deriv1[2], XYZ const deriv2[2], int* level) {
  *level = 0;
  XYZ tangents[2], normals[2];
  if (deriv1[0].unit(&tangents[0]) || deriv1[1].unit(&tangents[1])) {
    dbgWarn(5, sourceFile, "GNurbSpline::isG2ContinuousAtMultipleKnot: the curve is singular at an interior point.");
    return false;
  }
  if (vecsAreParallel(tangents[0].data(), tangents[1].data()) != 1) return false;
  *level = 1;
  double curvatures[2];
  for (int side = 0; side < 2; ++side)
    if (GCurve::curvature(deriv1[side].data(), deriv2[side].data(), nullptr, &curvatures[side], normals[side].data()))
      return false;
  if (!(std::abs(curvatures[0] - curvatures[1]) <= gfx::zeroTol)) return false;
  // A normal that can't be made a unit vector marks a straight side. Two straight sides agree, a
  // straight and a bent one don't.
  bool const isStraight[2] = {normals[0].unit(&normals[0]) != ErrNone, normals[1].unit(&normals[1]) != ErrNone};
  if (isStraight[0] != isStraight[1]) return false;
  if (!isStraight[0] && vecsAreParallel(normals[0].data(), normals[1].data()) != 1) return false;  // an S
  *level = 2;
  return true;
}

Err GNurbSpline::findC2Discontinuities(Arr<ContinuityInfo>* discontinuities, int* minLevel, double const* range,
                                       SplineContinuityToleranceInfo const* info, bool checkG2) const {
  if (discontinuities) discontinuities->clear();
  if (minLevel) *minLevel = 0;
  if (!discontinuities) return refuse("Invalid input for GNurbSpline::findC2Discontinuities.");
  Arr<double> knots;
  Arr<int> mults, firstIndices;
  // The checks before this leave minLevel at 0, and it stays so on a failure further down, where
  // the list may already hold some entries.
  if (findMultipleInteriorKnots(m_Knots, range, knots, mults, firstIndices)) return ErrFailed;
  // The curve runs from the knot at index degree to the one at the number of control points. These
  // two can be looked up just when the counts fit together; otherwise every knot is let through.
  auto const isInside = [this](double u) {
    return !hasFittingCounts() ||
           (u > m_Knots[m_Degree] + gfx::zeroTol && u < m_Knots[m_ctrlPoints.size()] - gfx::zeroTol);
  };
  // Stays 2 when no break is found, and can fall to -1 at a gap.
  int worst = 2;
  for (int i = 0; i < knots.size(); ++i) {
    if (!isInside(knots[i])) continue;  // beside the curve, or at its end
    bool isC2;
    int level;
    if (isC2ContinuousAtMultipleKnot(firstIndices[i], mults[i], checkG2, &isC2, &level, info)) return ErrFailed;
    if (isC2) continue;
    discontinuities->append(ContinuityInfo(knots[i], level));
    worst = std::min(worst, level);
  }
  if (minLevel) *minLevel = worst;
  return ErrNone;
}
