/*
 * Does arithmetic on coordinate arrays of any length and checks the dimensions before each
 * operation. Misuse is reported through warn and answered with an error or a harmless value, so a
 * caller can go on. normalize builds on norm and scale, and shares their idea of a zero vector.
 */
#include "GraphUtil/CurvePartition/GenVec.h"
#include "platform/diagnostics/Diagnostics.h"
#include "platform/geometry/Vec.h"
#include <cmath>

namespace {

// Functions that return an Err report with severity 5; the constructor and those that return a
// number use 8, as their callers get no error code.
Err warn(int severity, char const* text, gfx::SourcePlace where = "GraphUtil/GCurvePartition") {
  dbgWarn(severity, where, "%s", text);
  return ErrInvalidInput;
}

}

GenVec::GenVec(Arr<double> const& coords) : m_coords(coords) {
  if (coords.empty()) warn(8, "Empty coordinate array passed to GenVec constructor.");
}

Err GenVec::setDimension(int n) {
  if (n < 1) return warn(5, "Invalid input for GenVec::setDimension.");
  m_coords.resize(n);
  return ErrNone;
}

double GenVec::operator[](int i) const {
  if (i >= 0 && i < getDimension()) return m_coords[i];
  warn(8, "Invalid GenVec or index for operator [].");
  return 0;
}

double& GenVec::operator[](int i) {
  if (i >= 0 && i < getDimension()) return m_coords[i];
  warn(8, "Invalid GenVec or index for operator [].");
  // A write with a bad index lands here and is lost. The value is cleared at each such call, and
  // each thread has its own.
  thread_local double nowhere;
  return nowhere = 0;
}

// The tolerance applies to the sum of squares, so (1e-5, 2e-5), about 2.2e-5 long, counts as zero.
// A coordinate like 1e200 overflows when squared; that is reported and gives 0.
double GenVec::norm() const {
  if (m_coords.empty()) return warn(8, "Invalid GenVec."), 0;
  double square = 0;
  for (double x : m_coords) square += x * x;
  if (std::isfinite(square)) return square > gfx::zeroTol ? std::sqrt(square) : 0;
  reportMathProblem();
  return 0;
}

// (3, 4) becomes (0.6, 0.8) and the old norm is 5.
Err GenVec::normalize(double* pOldNorm) {
  if (pOldNorm) *pOldNorm = 0;
  if (m_coords.empty()) return warn(5, "Invalid GenVec.");
  double const length = norm();
  if (pOldNorm) *pOldNorm = length;
  return length > gfx::zeroTol ? scale(1 / length, *this, this) : ErrFailed;
}

// Compares coordinate by coordinate, not by distance. Two vectors without coordinates are equal;
// NaN equals nothing.
bool GenVec::isAlmostEqual(GenVec const& v) const {
  if (getDimension() != v.getDimension()) return false;
  for (int i = 0; i < getDimension(); ++i)
    if (!(std::abs(m_coords[i] - v.m_coords[i]) <= gfx::zeroTol)) return false;
  return true;
}

Err GenVec::innerProd(GenVec const& a, GenVec const& b, double* result) {
  if (result) *result = 0;
  if (a.m_coords.empty() || a.getDimension() != b.getDimension() || !result)
    return warn(5, "Invalid input for GenVec::innerProd.");
  for (int i = 0; i < a.getDimension(); ++i) *result += a.m_coords[i] * b.m_coords[i];
  return ErrNone;
}

Err GenVec::linCom(double s, GenVec const& u, double t, GenVec const& v, GenVec* result) {
  if (u.m_coords.empty() || u.getDimension() != v.getDimension()) return warn(5, "Invalid input for GenVec::linCom.");
  result->setDimension(u.getDimension());
  // Each coordinate is read before the same one is written, which lets result be u or v.
  for (int i = 0; i < u.getDimension(); ++i) result->m_coords[i] = s * u.m_coords[i] + t * v.m_coords[i];
  return ErrNone;
}

Err GenVec::scale(double s, GenVec const& v, GenVec* result) {
  if (v.m_coords.empty()) return warn(5, "Invalid input for GenVec::scale.");
  result->setDimension(v.getDimension());
  for (int i = 0; i < v.getDimension(); ++i) result->m_coords[i] = s * v.m_coords[i];
  return ErrNone;
}
