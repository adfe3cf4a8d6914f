// Hermite splines that follow a function.
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/SplineApproximatorHelper.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

static constexpr char sourceFile[] = "GNodes/GHermiteSpline";

// Pass by pass: computes the spline, checks the segments near those that changed, and halves those that fail.
Err GHermiteSpline::approximateFcn(SplineApproximatorHelper& approximator, Err* pEvalErr) {
  if (pEvalErr) *pEvalErr = ErrNone;
  Arr<double> const& params = approximator.getInitParams();
  if (params.size() < 2) return ErrFailed;
  if (m_Periodic && params.size() < 3) {
    dbgWarn(5, sourceFile, "Not enough initial nodes for Hermite spline.");
    return ErrInvalidInput;
  }
  if (!(params.back() - params[0] > gfx::zeroTol)) {
    dbgWarn(5, sourceFile, "Degenerate parameter range for Hermite spline.");
    return ErrInvalidInput;
  }

  auto const fail = [&](Err err) {
    Err const evalErr = approximator.getEvalErr();
    if (pEvalErr && evalErr) *pEvalErr = evalErr;
    return err == ErrDegenerate || evalErr == ErrDegenerate ? ErrDegenerate : ErrFailed;
  };
  auto const insertNode = [&](int at, double t, double* tangent) {
    SplineNode node(t);
    Err const err = approximator.evaluateFcn(t, node.m_iPoint, tangent);
    if (err) approximator.setEvalErr(err);
    else *m_NodeArray.insert(at, 1) = node;
    return err;
  };
  double tangents[2][3];
  m_NodeArray.clear();
  for (int i = 0, last = params.size() - 1; i <= last; ++i)
    if (Err const err = insertNode(i, params[i], i == 0 ? tangents[0] : i == last ? tangents[1] : nullptr))
      return fail(err);
  if (Err const err = approximator.periodicityCheckFcn(&m_Periodic)) return fail(err);
  if (m_Periodic && getNumParams() == 2)  // a closed spline takes three
    if (Err const err = insertNode(1, (params[0] + params.back()) / 2, nullptr)) return fail(err);

  auto const isBad = [&](int segment, bool* bad) {
    *bad = false;
    SplineNode const &from = m_NodeArray[segment], &to = m_NodeArray[segment + 1];
    double const length = std::abs(to.m_iParametr - from.m_iParametr);
    if (length < 2e-9 || (length < 1e-8 && vecDist(from.m_iPoint, to.m_iPoint) < gfx::zeroTol)) return ErrNone;
    for (double share : {0.333, 0.5, 0.667}) {
      double const t = (1 - share) * to.m_iParametr + share * from.m_iParametr;
      double pnt[3], deriv[3];
      evaluate(false, t, pnt, deriv, nullptr, nullptr);
      Err const err = approximator.checkFcn(t, pnt, deriv, bad);
      if (err || *bad) return err;
    }
    return ErrNone;
  };

  Arr<int> toCheck, toHalve;  // segments, ascending
  for (int i = 0; i + 1 < getNumParams(); ++i) toCheck.append(i);
  // A spline that is still small gets more passes.
  for (int pass = 0, maxPasses = 15;;) {
    if (compute(tangents[0], tangents[1])) return ErrFailed;
    if (pass == maxPasses - 1 && ((getNumParams() < 300 && maxPasses < 50) || (getNumParams() < 600 && maxPasses < 20)))
      maxPasses += 5;

    toHalve.clear();
    for (int segment : toCheck) {
      bool bad;
      if (segment >= getNumParams() - 1) break;
      if (Err const err = isBad(segment, &bad)) return fail(err);
      if (bad) toHalve.append(segment);
    }
    if (toHalve.empty()) break;

    toCheck.clear();
    for (int i = 0; i < toHalve.size(); ++i) {
      int const segment = toHalve[i] + i;  // those before it have become two
      double const middle = (m_NodeArray[segment].m_iParametr + m_NodeArray[segment + 1].m_iParametr) / 2;
      if (Err const err = insertNode(segment + 1, middle, nullptr)) return fail(err);
      for (int near = std::max(0, segment - 2); near <= segment + 3; ++near)
        if (toCheck.empty() || near > toCheck.back()) toCheck.append(near);
    }
    if (++pass < maxPasses) continue;
    dbgWarn(5, sourceFile, "GHermiteSpline::approximateFcn failed to converge with desired accuracy.");
    return ErrFailed;
  }

  // Nodes that count as one point
  double const eps = TessEpsCntrl().getVertexEps();
  int const numNodes = getNumParams();
  for (int i = 0; i + 1 < getNumParams() && getNumParams() > 2;) {
    if (vecDist(m_NodeArray[i].m_iPoint, m_NodeArray[i + 1].m_iPoint) >= eps) ++i;
    else m_NodeArray.remove(i + 2 < getNumParams() ? i + 1 : i, 1);
  }
  return getNumParams() < numNodes && compute(tangents[0], tangents[1]) ? ErrFailed : ErrNone;
}

Err GHermiteSpline::approximateHelix(double radius, double risePerRadian, double startAngle, double endAngle,
                                     double tol) {
  constexpr double maxNodes = 16777216;
  if (!(endAngle >= startAngle + gfx::zeroTol) || !(radius >= 0) ||
      !(radius > gfx::zeroTol || std::abs(risePerRadian) > gfx::zeroTol)) {
    dbgWarn(5, sourceFile, "Invalid input for GHermiteSpline::approximateHelix.");
    return ErrInvalidInput;
  }
  if (radius < gfx::zeroTol) radius = 0;
  double const sweep = endAngle - startAngle;
  m_Periodic = almostEqual(sweep, gfx::fullTurn) && std::abs(risePerRadian) <= gfx::zeroTol;

  double numNodes = m_Periodic ? 3 : 2;
  if (radius > gfx::zeroTol)
    numNodes = std::max(numNodes, std::ceil(sweep / std::pow(24 * std::max(gfx::zeroTol, tol) / radius, 0.25)) + 1);
  if (!(numNodes <= maxNodes)) return ErrFailed;
  int const last = int(numNodes) - 1;
  m_NodeArray.clear();
  m_NodeArray.reserve(last + 1);
  for (int i = 0; i <= last; ++i) {
    double const angle = i == last ? endAngle : startAngle + i * (sweep / last);
    double const pnt[3] = {radius * std::cos(angle), radius * std::sin(angle), risePerRadian * angle};
    m_NodeArray.append(SplineNode(angle, pnt));
  }
  auto const tangentAt = [&](int node) {
    double const(&pnt)[3] = m_NodeArray[node].m_iPoint;
    return XYZ(-pnt[1], pnt[0], risePerRadian);
  };
  return compute(tangentAt(0).data(), tangentAt(last).data()) ? ErrFailed : ErrNone;
}
