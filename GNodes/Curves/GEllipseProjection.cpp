// The nearest point of an ellipse, and the parameter of a point on it.
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/geometry/CurveParam.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Roots.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double quarter = std::numbers::pi / 2;

// The feet of the perpendiculars from a point: where the normal of the ellipse passes through it.
//
// Everything is mirrored so that the point lies in the first quadrant of the ellipse's axes. That quadrant has one
// foot, the nearest point, and the one opposite another, the farthest. The quadrant across the longer axis has two more
// when the point lies near the centre.
class FootOnEllipse : public BracketedRoot {
public:
  FootOnEllipse(double xLen, double yLen, double x, double y)
    : m_c(xLen * xLen - yLen * yLen), m_xIsNegative(x < 0), m_yIsNegative(y < 0) {
    // Never 0, so that a point on an axis has its feet between the axes like any other
    double const tiny = 1e-30 * std::max(xLen * xLen, yLen * yLen);
    m_a = std::max(std::abs(xLen * x), tiny);
    m_b = std::max(std::abs(yLen * y), tiny);
  }

  // The eccentric angles, the nearest foot first; answers how many.
  int findAll(double angles[4]) {
    double const middle = std::atan2(std::cbrt(m_b), std::cbrt(m_a));  // between the two that are close to each other
    int const side = m_c > 0 ? 1 : -1;
    struct {
      int xSign, ySign;
      double from, to;
    } const places[] = {
        {1, 1, 0, quarter}, {side, -side, 0, middle}, {side, -side, middle, quarter}, {-1, -1, 0, quarter}};
    int count = 0;
    for (auto const& place : places) {
      m_xSign = place.xSign;
      m_ySign = place.ySign;
      double t;
      if (solve(place.from, place.to, &t)) continue;
      double const x = m_xSign * std::sin(quarter - t), y = m_ySign * std::sin(t);
      angles[count++] = std::atan2(m_yIsNegative ? -y : y, m_xIsNegative ? -x : x);
    }
    return count;
  }

  Err evaluateFunction(double t, double* value) override {
    double const x = m_xSign * std::sin(quarter - t), y = m_ySign * std::sin(t);  // exactly 0 on the axes
    *value = m_c * x * y - m_a * y + m_b * x;
    return ErrNone;
  }

private:
  double m_a, m_b, m_c;
  bool m_xIsNegative, m_yIsNegative;
  int m_xSign = 1, m_ySign = 1;  // of the quadrant where it looks
};

}

Err GEllipse::invertPoint(double const* pnt, double* param, bool normalized, double* dist) const {
  if (param) *param = 0;
  if (dist) *dist = 0;
  if (!pnt) {
    dbgWarn(8, "GNodes/GEllipse", "Invalid input for GEllipse::invertPoint.");
    return ErrInvalidInput;
  }
  if (!(m_xLen > gfx::zeroTol && m_yLen > gfx::zeroTol)) return ErrDegenerate;
  XYZ const from(pnt), fromCenter = from - m_center;
  double const x = fromCenter.dot(m_xVec) / m_xLen, y = fromCenter.dot(m_yVec) / m_yLen;
  if (std::abs(x) <= gfx::zeroTol && std::abs(y) <= gfx::zeroTol) return ErrInvalidInput;
  double t = putInRange(std::atan2(y, x), windowCenter(), gfx::fullTurn);
  if (normalized) t = normalizeParam(t);
  if (param) *param = t;
  if (!dist) return ErrNone;
  XYZ reached;
  evaluate(normalized, t, reached.data(), nullptr, nullptr, nullptr);
  *dist = (from - reached).length();
  return ErrNone;
}

Err GEllipse::projectPoint(double const* pnt, double* projPnt, double* param, bool normalized, double* dist,
                           bool* within, bool) const {
  XYZ const from = pnt ? XYZ(pnt) : XYZ();  // projPnt may be the same array
  if (projPnt && projPnt != pnt) vecZero(projPnt);
  if (param) *param = 0;
  if (dist) *dist = gfx::noValue;
  if (within) *within = false;
  if (!pnt || (normalized && !isBound())) {
    dbgWarn(8, "GNodes/GEllipse", "Invalid input for GEllipse::projectPoint");
    return ErrInvalidInput;
  }

  double angles[4];
  int count = 1;
  double reached;
  bool const isOnCurve = !invertPoint(from.data(), &angles[0], false, &reached) && reached <= gfx::zeroTol;
  if (!isOnCurve) {
    XYZ const fromCenter = from - m_center;
    count = FootOnEllipse(m_xLen, m_yLen, fromCenter.dot(m_xVec), fromCenter.dot(m_yVec)).findAll(angles);
    if (count == 0) return ErrFailed;  // not even numbers
  }
  XYZ feet[4];
  for (int i = 0; i < count; ++i) ring().evaluate(angles[i], 1, feet[i].data(), nullptr, nullptr);
  double const smallest = (from - feet[0]).length(), eps = TessEpsCntrl().getVertexEps();
  if (dist) *dist = smallest;
  for (int i = 1; i < count; ++i)
    if ((from - feet[i]).length() <= smallest + gfx::zeroTol && (feet[i] - feet[0]).length() >= eps)
      return ErrDegenerate;

  if (projPnt) std::copy_n(feet[0].data(), 3, projPnt);
  if (within) *within = !isBound() || angleBetween(m_endParams[0], m_endParams[1], angles[0], gfx::zeroTol);
  if (normalized && m_endParams[1] - m_endParams[0] < gfx::zeroTol) return ErrEmptyRange;
  double const t = putInRange(angles[0], windowCenter(), gfx::fullTurn);
  if (param) *param = normalized ? normalizeParam(t) : t;
  return ErrNone;
}
