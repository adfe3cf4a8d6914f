/*
 * Judges how well a spline follows a function of one parameter, thins out the parameters at which
 * the function is first sampled, and supplies such a function for a curve's sideways offset. The
 * base class compares points and directions with tolerances and reaches the function through
 * evaluateFcn. The offset class implements that from a curve's point and first two derivatives,
 * which a derived class delivers through evaluateFcnWSecondDer, and collects singular parameters
 * as a side effect of evaluation. A failure of the evaluator is kept in m_evalErr, since callers
 * mostly get a plain ErrFailed.
 */
#include "GNodes/Splines/SplineApproximatorHelper.h"
#include "GNodes/Curves/GCurve.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

static constexpr char sourceFile[] = "GNodes/GHermiteSpline";

SplineApproximatorHelper::SplineApproximatorHelper() : m_vertexTol(TessEpsCntrl().getVertexEps()) {}

// Answers whether they differ.
bool SplineApproximatorHelper::checkPntsDerivs(double const* pntA, double const* pntB, double const* derivA,
                                               double const* derivB) const {
  // Negated so that a NaN distance counts as a difference.
  if (!(vecDist(pntA, pntB) <= m_distTolFactor * m_vertexTol)) return true;
  // Without two usable directions the points alone decide. Lengths of derivatives aren't compared
  // at all.
  if (!derivA || !derivB || vecIsNull(derivA) || vecIsNull(derivB)) return false;
  // The default factor 1 allows 0.1 degrees, the greatest one, 5, allows 0.5.
  return vecAngle(derivA, derivB) > m_tangencyTolFactor * gfx::degree / 10;
}

Err SplineApproximatorHelper::checkFcn(double t, double* pnt, double* deriv, bool* pBad) {
  if (!pBad) {
    dbgWarn(5, sourceFile, "Invalid input for SplineApproximatorHelper::checkFcn.");
    return ErrInvalidInput;
  }
  *pBad = true;
  double ownPnt[3], ownDeriv[3];
  if (Err const err = evaluateFcn(t, ownPnt, ownDeriv)) {
    dbgWarn(5, sourceFile, "Evaluator failed in SplineApproximatorHelper::checkFcn.");
    // The evaluator's own code is kept here; the return value says just that it failed.
    m_evalErr = err;
    return ErrFailed;
  }
  *pBad = checkPntsDerivs(pnt, ownPnt, deriv, ownDeriv);
  return ErrNone;
}

Err SplineApproximatorHelper::periodicityCheckFcn(bool* pPeriodic) {
  if (pPeriodic) *pPeriodic = false;
  if (!pPeriodic || m_initParams.size() < 2) {
    dbgWarn(5, sourceFile, "Invalid input for SplineApproximatorHelper::periodicityCheckFcn.");
    return ErrInvalidInput;
  }
  double const start = m_initParams[0], end = m_initParams.back();
  double pnts[3][3], derivs[2][3];
  // ErrDegenerate is passed on as it is, other errors become ErrFailed; both are remembered in
  // m_evalErr.
  auto const evaluate = [this](double t, double* pnt, double* deriv) {
    Err const err = evaluateFcn(t, pnt, deriv);
    if (err) m_evalErr = err;
    return err == ErrDegenerate || !err ? err : ErrFailed;
  };
  if (Err const err = evaluate(start, pnts[0], derivs[0])) return err;
  if (Err const err = evaluate(end, pnts[1], derivs[1])) return err;
  if (checkPntsDerivs(pnts[0], pnts[1], derivs[0], derivs[1])) return ErrNone;
  // Ends that agree are also what a single point would show, so the middle must lie away from the
  // start.
  if (Err const err = evaluate((start + end) / 2, pnts[2], nullptr)) return err;
  *pPeriodic = vecDist(pnts[0], pnts[2]) > m_distTolFactor * m_vertexTol;
  return *pPeriodic ? ErrNone : ErrDegenerate;
}

Err SplineApproximatorHelper::setTangencyTolFactor(double factor) {
  // The negated range test refuses NaN too.
  if (!(factor >= 0.1 && factor <= 5)) {
    dbgWarn(5, sourceFile, "Invalid input for SplineApproximatorHelper::setTangencyTolFactor.");
    return ErrInvalidInput;
  }
  m_tangencyTolFactor = factor;
  return ErrNone;
}

// Whether the function hardly changes its bend from neighbour to neighbour, and the gap that parameter i would leave
// isn't too wide for the ones beside it.
bool SplineApproximatorHelper::isDispensable(int i, Arr<double[3]> const& unitTangents,
                                             Arr<double> const& curvatures) const {
  constexpr double maxRatio = 1.5;
  int const last = m_initParams.size() - 1;
  if (i <= 0 || i >= last) return false;
  auto const param = [this](int k) { return m_initParams[k]; };
  for (int neighbour : {i - 1, i + 1}) {
    // Unit tangents with a dot product below 0.5 are more than 60 degrees apart.
    if (vecDot(unitTangents[i], unitTangents[neighbour]) < 0.5) return false;
    // Keeps nearly straight places, and keeps the division below away from zero.
    if (std::min(std::abs(curvatures[i]), std::abs(curvatures[neighbour])) < gfx::zeroTol) return false;
    double const ratio = curvatures[i] / curvatures[neighbour];
    // Accepts ratios from 2/3 to 1.5. Curvatures of opposite sign give a negative ratio and fail
    // the second test, so a parameter beside a change of bend stays.
    if (ratio > maxRatio || ratio * maxRatio < 1) return false;
  }
  // With parameters 0, 1, 3, 4, dropping 1 would leave a gap of 3 beside a length of 1; 3 is more
  // than 2.25, so it stays.
  auto const isTooWideBeside = [gap = param(i + 1) - param(i - 1)](double length) {
    return length < gfx::zeroTol || gap / length > maxRatio * maxRatio;
  };
  // The outermost intervals have nothing beyond them, so that side isn't asked.
  return !(i > 1 && isTooWideBeside(param(i - 1) - param(i - 2))) &&
         !(i < last - 1 && isTooWideBeside(param(i + 2) - param(i + 1)));
}

// Every second parameter is a candidate first. Each pass goes through the candidates once, and finds those for the next
// pass: the neighbours of what it took out.
void SplineApproximatorHelper::reduceInitParamSet(Arr<double[3]>& unitTangents, Arr<double>& curvatures) {
  constexpr int fewest = 5;
  Arr<int> candidates;
  // With an even count the last step would land on the end parameter, so it is moved to the one
  // before: 6 parameters give 1, 3, 4.
  for (int i = 1, n = m_initParams.size(); i < n; i += 2) candidates.append(std::min(i, n - 2));

  // The count is tested between passes, so one pass can go below fewest: 0 to 6 in even steps with
  // an even bend becomes 0, 2, 4, 6. It ends because new candidates arise just from removals.
  while (m_initParams.size() >= fewest && !candidates.empty()) {
    for (int at = 0; at < candidates.size();) {
      int const i = candidates[at];
      bool const wasLast = at == candidates.size() - 1;
      candidates.remove(at, 1);
      if (!isDispensable(i, unitTangents, curvatures)) continue;
      // The three arrays share their indices, so they must lose the same entry together.
      m_initParams.remove(i, 1);
      unitTangents.remove(i, 1);
      curvatures.remove(i, 1);
      // Candidates are ascending: those from at on lie behind the removed parameter and move down,
      // those before it are for the next pass and stay.
      for (int k = at; k < candidates.size(); ++k) --candidates[k];
      // The left neighbour is queued unless it or the one before it already is; index 0 is an end
      // and stays out.
      if (i >= 2 && !(at > 0 && candidates[at - 1] >= i - 2)) *candidates.insert(at++, 1) = i - 1;
      // After the removal, i is the right neighbour. It is queued here just for the last
      // candidate, as a later one that goes queues its own left side.
      if (wasLast && i < m_initParams.size() - 1) {
        candidates.append(i);
        ++at;
      }
    }
  }
}

void OffsetApproximatorHelper::defaultInit(double offset, double const* normal) {
  m_offsetDist = offset;
  // The normal is taken as it comes; the curve moves by exactly offset where it is of unit length
  // and perpendicular to the curve.
  m_normal = normal ? XYZ(normal) : XYZ(0, 0, 1);
  m_hasSingularPoints = false;
  m_maxNumSingularParams = 500;
}

void OffsetApproximatorHelper::addSingularParam(double t) {
  // The flag is set even when the list is full, so it can be relied on beyond the 500th.
  m_hasSingularPoints = true;
  if (m_singularParams.size() < m_maxNumSingularParams) m_singularParams.append(t);
}

Err OffsetApproximatorHelper::evaluateFcn(double t, double* pnt, double* deriv) {
  XYZ base, deriv1, deriv2;
  evaluateFcnWSecondDer(t, base.data(), deriv1.data(), deriv ? deriv2.data() : nullptr);
  double speed = deriv1.length();
  if (speed < gfx::zeroTol && !deriv) {  // where the curve stands still, it sets off along its second derivative
    evaluateFcnWSecondDer(t, nullptr, nullptr, deriv2.data());
    if (!deriv2.unit(&deriv1)) speed = 1;
  }
  auto const answer = [&](XYZ const& offsetPnt, XYZ const& offsetDeriv) {
    if (pnt) std::copy_n(offsetPnt.data(), 3, pnt);
    if (deriv) std::copy_n(offsetDeriv.data(), 3, deriv);
    return ErrNone;
  };
  if (speed < gfx::zeroTol) {
    addSingularParam(t);
    return answer(base, deriv1);
  }
  // Direction (4, 0, 0) with normal (0, 0, 1) gives (0, -4, 0); an offset of 2 over speed 4 then
  // moves the point by (0, -2, 0).
  XYZ const aside = deriv1.cross(m_normal);
  XYZ const offsetPnt = base + (m_offsetDist / speed) * aside;
  if (!deriv) return answer(offsetPnt, XYZ());
  // The quotient rule on aside / speed: the last term accounts for the speed changing along the
  // curve.
  XYZ const offsetDeriv = deriv1 + (m_offsetDist / speed) * deriv2.cross(m_normal) -
                          (m_offsetDist * deriv2.dot(deriv1) / (speed * speed * speed)) * aside;
  double const size = offsetDeriv.length();
  // Besides a standstill, this catches an offset that no longer runs along the curve. Moving a
  // unit circle inwards by 2 reverses the derivative, and the dot product turns negative.
  if (size < gfx::zeroTol || offsetDeriv.dot(deriv1) < speed * size * gfx::degree / 10) addSingularParam(t);
  return answer(offsetPnt, offsetDeriv);
}

// The curve is used through a bare pointer without a null test, so it must exist and outlive this
// object.
OffsetCurveApproximator::OffsetCurveApproximator(double offset, double const* normal, GCurve const* curve)
  : m_curve(curve) {
  defaultInit(offset, normal);
}

void OffsetCurveApproximator::evaluateFcnWSecondDer(double t, double* pnt, double* deriv1, double* deriv2) {
  m_curve->evaluate(false, t, pnt, deriv1, deriv2, nullptr);
}
