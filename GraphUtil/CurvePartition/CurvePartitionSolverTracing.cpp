// The walk along the path of solutions, from proportional steps of the parameter to proportional chords.
#include "GraphUtil/CurvePartition/CurvePartitionSolver.h"
#include "GraphUtil/CurvePartition/GenCurve.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include "platform/threads/Progress.h"
#include <algorithm>
#include <cmath>

using gfx::zeroTol;

namespace {

Err fail(char const* text, gfx::SourcePlace where = "GraphUtil/GCurvePartition") {
  dbgWarn(5, where, "%s", text);
  return ErrFailed;
}

}

struct CurvePartitionSolver::Walk {
  GenVec pnt, dir;
  double step = 0.1, prevStep = 0;
};

// Moves a point onto the path, the shortest way.
Err CurvePartitionSolver::correctPoint(GenVec* pnt, double* dist) {
  setIsOnPath(true);
  Arr<double> corrected;
  if (solve(pnt->getCoords(), &corrected)) return ErrFailed;
  double square = 0;
  for (int i = 0; i < m_numSegments; ++i) square += (corrected[i] - (*pnt)[i]) * (corrected[i] - (*pnt)[i]);
  *dist = std::sqrt(square);
  *pnt = GenVec(corrected);
  return ErrNone;
}

// The tangent of the path, in the sense of the walk. At first lambda grows; it turns back wherever the determinant of
// the equations changes its sign, which holds in corners too.
Err CurvePartitionSolver::computeStepDirection(GenVec const& pnt, GenVec const* prevDir, GenVec* dir) {
  setIsOnPath(true);
  Arr<double> values;
  values.resize(getNumEqs());
  double size = 0;
  if (evaluateEquations(pnt.getCoords(), &values, nullptr, &size)) return ErrFailed;
  int const n = m_rhs.size();
  for (int i = 0; i < n; ++i) m_rhs[i][0] = -m_lambdaColumn[i];
  if (!solve3DiagoLin(m_diag, m_superDiag, m_subDiag, true, m_rhs)) return findSingularDirection(prevDir, dir);

  dir->setDimension(n + 1);
  (*dir)[0] = 1;
  for (int i = 0; i < n; ++i) (*dir)[i + 1] = m_rhs[i][0];
  dir->normalize(nullptr);
  bool isNegative = false;
  double pivot = 1;
  for (int i = 0; i < n; ++i) {
    pivot = m_diag[i] - (i > 0 ? m_subDiag[i] * m_superDiag[i - 1] / pivot : 0);
    if (pivot < 0) isNegative = !isNegative;
  }
  if (!prevDir) m_startIsNegative = isNegative;
  return isNegative == m_startIsNegative ? ErrNone : GenVec::scale(-1, *dir, dir);
}

// The same right where lambda turns back, or where paths cross. There the walk goes straight on.
Err CurvePartitionSolver::findSingularDirection(GenVec const* prevDir, GenVec* dir) const {
  int const n = m_numSegments;
  Matrix full, transposed, basis;
  if (fillJacobian(&full)) return fail("Cannot determine step direction.");
  transposed.resize(n, n - 1);
  for (int i = 0; i < n; ++i)
    for (int j = 0; j < n - 1; ++j) transposed[i][j] = full[j][i];
  int rank;
  if (rangeAndComplement(transposed, &basis, &rank)) return fail("Cannot determine step direction.");
  auto const getColumn = [&](int column) {
    GenVec vec;
    vec.setDimension(n);
    for (int i = 0; i < n; ++i) vec[i] = basis[i][column];
    return vec;
  };
  *dir = getColumn(n - 1);
  if (rank < n - 1) {
    if (!prevDir)
      return fail(
          "Singular point without previous step direction; not implemented for the Newton homotopy tracing method.");
    GenVec::scale(0, *dir, dir);
    for (int column = rank; column < n; ++column) {
      GenVec const vec = getColumn(column);
      double along;
      GenVec::innerProd(vec, *prevDir, &along);
      GenVec::linCom(1, *dir, along, vec, dir);
    }
    if (dir->normalize(nullptr))
      return fail("Solution path in homotopy space takes a ninety degree turn: not implemented.");
  }
  double sense = (*dir)[0];
  if (prevDir) GenVec::innerProd(*prevDir, *dir, &sense);
  if (!(std::abs(sense) > zeroTol))
    return fail(prevDir ? "Step direction is orthogonal to previous step direction: aborting."
                        : "Initial (?) step direction is orthogonal to homotopy direction.");
  return sense > 0 ? ErrNone : GenVec::scale(-1, *dir, dir);
}

// Where a point of the division comes to a corner of the chain, the path turns so sharply that the nearest point of it
// may be behind. So this looks which way it takes beyond the corner, and goes there. Otherwise next stays.
void CurvePartitionSolver::passCorner(Walk const& walk, GenVec* next, GenVec* nextDir) {
  GenVec ahead, dir;
  double dist;
  GenVec::linCom(1, walk.pnt, 2 * walk.step, walk.dir, &ahead);
  if (!paramsAreValid(ahead) || computeStepDirection(ahead, &walk.dir, &dir)) return;
  GenVec::linCom(1, walk.pnt, 4 * walk.step, dir, &ahead);
  if (!paramsAreValid(ahead) || correctPoint(&ahead, &dist) || !paramsAreValid(ahead) ||
      computeStepDirection(ahead, &walk.dir, &dir))
    return;
  *next = std::move(ahead);
  *nextDir = std::move(dir);
}

// Steps ahead and corrects. The step is halved while that leads too far from the path, and grows where it is straight.
Err CurvePartitionSolver::findNextPoint(Walk& walk, GenVec* next, GenVec* nextDir, bool* cornerAccepted) {
  constexpr int maxAttempts = 10;
  constexpr double maxTurn = 0.17632698070846498, smallTurn = 0.008726867790758789;  // tangents of 10 and 0.5 degrees
  double const maxStep = span / 100;
  bool boundaryHit = false;
  int numRejected = 0;
  for (int attempt = 1; attempt <= maxAttempts; ++attempt) {
    GenVec::linCom(1, walk.pnt, walk.step, walk.dir, next);
    double const lambda = (*next)[0];
    if (!paramsAreValid(*next) || lambda < -zeroTol) {
      boundaryHit = true;
      walk.step /= 2;
      continue;
    }
    if (lambda > 1 + zeroTol) {  // half the way to 1
      boundaryHit = true;
      walk.step *= (1 - walk.pnt[0]) / (lambda - walk.pnt[0]) / 2;
      continue;
    }
    double dist;
    if (correctPoint(next, &dist) || computeStepDirection(*next, &walk.dir, nextDir)) {
      walk.step /= 2;
      continue;
    }
    double const turn = dist / walk.step;
    if (!(turn > maxTurn)) {
      if (turn < smallTurn && !boundaryHit) walk.step = std::min(2 * walk.step, maxStep);
    } else if (attempt < maxAttempts) {
      ++numRejected;
      walk.step /= 2;
      continue;
    } else {
      *cornerAccepted = true;
      passCorner(walk, next, nextDir);
    }
    for (; numRejected > 0; --numRejected) walk.step = std::min(2 * walk.step, maxStep);
    return ErrNone;
  }
  return fail("Repeated attempts a stepping failed.");
}

Err CurvePartitionSolver::findApproximateSolutionByNewtonTracing(Arr<double>* params, AProgressCtrl* progress) {
  constexpr int maxSteps = 1000, progressRange = 10;
  params->clear();
  Walk walk;
  if (initializePntInHSpace(&walk.pnt) || computeStepDirection(walk.pnt, nullptr, &walk.dir)) return ErrFailed;
  if (progress) {
    progress->setRange(0, progressRange);
    progress->setPosition(0, nullptr);
  }
  for (int i = 0; i < maxSteps; ++i) {
    bool cancelled = false;
    if (progress) progress->setPosition(int(progressRange * walk.pnt[0]), &cancelled);
    if (cancelled) return ErrCancelled;
    if (!(walk.step > zeroTol)) return fail("Step size is too small.");

    GenVec next, nextDir;
    bool cornerAccepted = false;
    if (findNextPoint(walk, &next, &nextDir, &cornerAccepted)) return ErrFailed;
    if (next[0] > 1 - zeroTol) {  // exactly at 1, on the line between the last two points
      double const step = next[0] - walk.pnt[0];
      if (step > zeroTol) GenVec::linCom((next[0] - 1) / step, walk.pnt, (1 - walk.pnt[0]) / step, next, &next);
      *params = next.getCoords();
      params->remove(0);
      return ErrNone;
    }
    if (cornerAccepted && next.isAlmostEqual(walk.pnt) && nextDir.isAlmostEqual(walk.dir) &&
        almostEqual(walk.prevStep, walk.step))
      return fail(
          "CurvePartitionSolver::findApproximateSolutionByNewtonTracing got stuck, probably at a discontinuity such as "
          "a corner of a polycurve.");
    walk.dir = std::move(nextDir);
    walk.pnt = std::move(next);
    walk.prevStep = walk.step;
  }
  return fail("Newton homotopy tracing did not converge.");
}
