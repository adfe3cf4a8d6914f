// Hermite splines that follow a function.
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/SplineApproximatorHelper.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Vec.h"
#include <algorithm>
#include <cmath>

// Builds a spline from samples and lets compute find the tangents between the two end ones. For a
// general function, approximateFcn samples the initial parameters, refines by halving segments
// that stray, and drops nodes that coincide. The nodes live in m_NodeArray throughout, so compute
// has to run again after each change to them before the curve is evaluated. A helix needs no such
// loop, as its number of nodes follows from the tolerance.
static constexpr char sourceFile[] = "GNodes/GHermiteSpline";

Err GHermiteSpline::approximateFcn(SplineApproximatorHelper& approximator, Err* pEvalErr) {
  if (pEvalErr) *pEvalErr = ErrNone;
  approximator.setEvalErr(ErrNone);  // it may have served before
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
  double endTangents[2][3];
  Err err = sampleFcn(approximator, endTangents);
  if (!err) err = refineToFcn(approximator, endTangents);
  if (!err && dropCoincidentNodes()) err = compute(endTangents[0], endTangents[1]);
  if (!err) return ErrNone;
  // Tells an error of the function itself, which setNodeOfFcn left in the approximator, from one
  // of the fitting. pEvalErr gets the former alone.
  Err const evalErr = approximator.getEvalErr();
  if (pEvalErr) *pEvalErr = evalErr;
  return err == ErrDegenerate || evalErr == ErrDegenerate ? ErrDegenerate : ErrFailed;
}

static Err setNodeOfFcn(SplineApproximatorHelper& approximator, double t, SplineNode* node, double* tangent = nullptr) {
  node->m_iParametr = t;
  Err const err = approximator.evaluateFcn(t, node->m_iPoint, tangent);
  if (err) approximator.setEvalErr(err);
  return err;
}

// Takes tangents from the function at the two ends only. Whether it is closed is known only after
// the check below, so a closed one may arrive with two parameters; 0 and 6 then get a third node
// at 3.
Err GHermiteSpline::sampleFcn(SplineApproximatorHelper& approximator, double (*endTangents)[3]) {
  Arr<double> const& params = approximator.getInitParams();
  int const last = params.size() - 1;
  m_NodeArray.resize(last + 1);
  for (int i = 0; i <= last; ++i) {
    double* const tangent = i == 0 ? endTangents[0] : i == last ? endTangents[1] : nullptr;
    if (Err const err = setNodeOfFcn(approximator, params[i], &m_NodeArray[i], tangent)) return err;
  }
  if (Err const err = approximator.periodicityCheckFcn(&m_Periodic)) return err;
  if (!m_Periodic || last > 1) return ErrNone;
  return setNodeOfFcn(approximator, (params[0] + params[last]) / 2, m_NodeArray.insert(1));  // a closed one takes three
}

Err GHermiteSpline::isSegmentOffFcn(SplineApproximatorHelper& approximator, int segment, bool* isOff) const {
  *isOff = false;
  SplineNode const &from = m_NodeArray[segment], &to = m_NodeArray[segment + 1];
  double const length = to.m_iParametr - from.m_iParametr;
  // Segments this short count as good, which puts an end to halving where the function jumps or
  // has a kink.
  if (length < 2e-9 || (length < 1e-8 && vecDist(from.m_iPoint, to.m_iPoint) < gfx::zeroTol)) return ErrNone;
  // The share belongs to the start node, so a segment from 0 to 3 is tested at 2.001, 1.5 and
  // 0.999. The first miss settles it.
  for (double share : {0.333, 0.5, 0.667}) {
    double const t = (1 - share) * to.m_iParametr + share * from.m_iParametr;
    double pnt[3], deriv[3];
    evaluate(false, t, pnt, deriv, nullptr, nullptr);
    Err const err = approximator.checkFcn(t, pnt, deriv, isOff);
    if (err || *isOff) return err;
  }
  return ErrNone;
}

// Pass by pass: computes the spline, checks the segments near those that changed, and halves those that are off.
Err GHermiteSpline::refineToFcn(SplineApproximatorHelper& approximator, double const (*endTangents)[3]) {
  constexpr int maxNodes = 65536;  // far from the origin no number of them is enough
  Arr<int> toCheck, toHalve;       // segments, ascending
  for (int i = 0; i + 1 < getNumParams(); ++i) toCheck.append(i);
  int maxPasses = 15;
  for (int pass = 0; pass < maxPasses; ++pass) {
    if (Err const err = compute(endTangents[0], endTangents[1])) return err;
    int const numNodes = getNumParams();
    bool const isSmall = maxPasses < 20 ? numNodes < 600 : maxPasses < 50 && numNodes < 300;
    // A small spline earns more passes, five at a time: from 15 to 20 below 600 nodes, then up to
    // 50 below 300.
    if (pass == maxPasses - 1 && isSmall) maxPasses += 5;

    // Beside short segments a long one follows less well. So that halving doesn't creep along the spline, a segment in
    // each pass, later passes take more and more neighbours along.
    int const reach = pass / 5;
    toHalve.clear();
    for (int segment : toCheck) {
      bool isOff;
      // The list may name segments past the end, as it is filled without regard to the last node.
      // It ascends, so the rest can be skipped.
      if (segment >= numNodes - 1) break;
      if (Err const err = isSegmentOffFcn(approximator, segment, &isOff)) return err;
      for (int near = std::max(0, segment - reach); isOff && near <= std::min(segment + reach, numNodes - 2); ++near) {
        bool const isLong = m_NodeArray[near + 1].m_iParametr - m_NodeArray[near].m_iParametr > 1e-8;
        // Neighbourhoods overlap; taking only numbers above the last one keeps toHalve ascending
        // and free of duplicates, which the walk with next below needs. A segment that is off is
        // halved even if short, a neighbour only if long.
        if ((near == segment || isLong) && (toHalve.empty() || near > toHalve.back())) toHalve.append(near);
      }
    }
    if (toHalve.empty()) return ErrNone;

    if (numNodes + toHalve.size() > maxNodes) break;

    toCheck.clear();
    Arr<SplineNode> nodes;
    int const* next = toHalve.begin();
    for (int i = 0; i < numNodes; ++i) {
      nodes.append(m_NodeArray[i]);
      if (next == toHalve.end() || *next != i) continue;
      ++next;
      // Counted in the new array, where the halves are segment and segment + 1. Two segments on
      // either side are checked with them: halves 5 and 6 put 3 to 8 on the list. Those farther
      // away count as settled.
      int const segment = nodes.size() - 1;
      double const middle = (m_NodeArray[i].m_iParametr + m_NodeArray[i + 1].m_iParametr) / 2;
      if (Err const err = setNodeOfFcn(approximator, middle, nodes.extend())) return err;
      for (int near = std::max(0, segment - 2); near <= segment + 3; ++near)
        if (toCheck.empty() || near > toCheck.back()) toCheck.append(near);
    }
    m_NodeArray = std::move(nodes);
  }
  dbgWarn(5, sourceFile, "GHermiteSpline::approximateFcn failed to converge with desired accuracy.");
  return ErrFailed;
}

bool GHermiteSpline::dropCoincidentNodes() {
  double const eps = TessEpsCntrl().getVertexEps();
  int const numNodes = getNumParams();
  // The index stays put after a removal, so the next node is held against the one that was kept.
  // If the pair includes the last node, the one before it goes, so both ends of the curve survive.
  // Two nodes are left at least.
  for (int i = 0; i + 1 < getNumParams() && getNumParams() > 2;) {
    if (vecDist(m_NodeArray[i].m_iPoint, m_NodeArray[i + 1].m_iPoint) >= eps) ++i;
    else m_NodeArray.remove(i + 2 < getNumParams() ? i + 1 : i, 1);
  }
  return getNumParams() < numNodes;
}

Err GHermiteSpline::approximateHelix(double radius, double risePerRadian, double startAngle, double endAngle,
                                     double tol) {
  constexpr double maxNodes = 16777216;
  // A radius of zero is allowed if the helix rises; it gives a straight line with two nodes. The
  // negated comparisons refuse NaN as well.
  if (!(endAngle >= startAngle + gfx::zeroTol) || !(radius >= 0) ||
      !(radius > gfx::zeroTol || std::abs(risePerRadian) > gfx::zeroTol)) {
    dbgWarn(5, sourceFile, "Invalid input for GHermiteSpline::approximateHelix.");
    return ErrInvalidInput;
  }
  if (radius < gfx::zeroTol) radius = 0;
  double const sweep = endAngle - startAngle;
  m_Periodic = almostEqual(sweep, gfx::fullTurn) && std::abs(risePerRadian) <= gfx::zeroTol;

  double numNodes = m_Periodic ? 3 : 2;
  // The step in angle is at most the fourth root of 24 * tol / radius. With radius 24, tol 0.0016
  // and a sweep of 0.9 the step is 0.2, and ceil(4.5) + 1 makes 6 nodes.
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
  // The derivative by the angle, which is the parameter here: (r cos, r sin, c * angle) gives (-y,
  // x, c).
  auto const tangentAt = [&](int node) {
    double const(&pnt)[3] = m_NodeArray[node].m_iPoint;
    return XYZ(-pnt[1], pnt[0], risePerRadian);
  };
  return compute(tangentAt(0).data(), tangentAt(last).data()) ? ErrFailed : ErrNone;
}
