#include "GNodes/Splines/ConicSplines.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include <algorithm>
#include <cmath>

namespace {

constexpr char sourceFile[] = "GNodes/GNurbSpline";
constexpr double rounding = 1e-13;  // what is made of coefficients up to 1 and smaller than this counts as 0

// Pieces of a conic, end to end: each adds its middle control point and the point where it ends.
class ConicPieces {
public:
  explicit ConicPieces(XYZ const& start) { add(start, 1); }
  void add(XYZ const& middle, double weight, XYZ const& end) {
    add(middle, weight);
    add(end, 1);
  }
  Owner<GNurbSpline> makeSpline() const {
    int const num = m_pnts.size() / 2;
    Arr<double> knots{0, 0, 0};
    for (int i = 1; i < num; ++i) {
      knots.append(double(i) / num);
      knots.append(double(i) / num);
    }
    knots.append(Arr<double>{1, 1, 1});
    bool const closed = num == 4 && vecDist(m_pnts[0], m_pnts.back()) < gfx::zeroTol;
    Owner<GNurbSpline> spline(new GNurbSpline(m_pnts, m_weights, knots, 2, closed, true, -1));
    return spline->getCtrlPoints().empty() ? nullptr : std::move(spline);
  }
private:
  void add(XYZ const& pnt, double weight) {
    std::copy_n(pnt.data(), 3, *m_pnts.extend(1));
    m_weights.append(weight);
  }
  Arr<double[3]> m_pnts;
  Arr<double> m_weights;
};

// A full turn between angles that are the same
double turnTo(double start, double end) {
  double turn = std::fmod(end - start, gfx::fullTurn);
  if (turn < 0) turn += gfx::fullTurn;
  return turn < gfx::zeroTol ? turn + gfx::fullTurn : turn;
}

struct Conic {
  double A, B, C, D, E, F;

  double value(XYZ const& p) const { return p.x * (A * p.x + B * p.y + D) + p.y * (C * p.y + E) + F; }
  XYZ gradient(XYZ const& p) const { return {2 * A * p.x + B * p.y + D, B * p.x + 2 * C * p.y + E, 0}; }

  CONIC_TYPE classify() const {
    double const b = B / 2, minor = A * C - b * b;
    if (std::abs(minor) <= std::max(rounding, rounding * (std::abs(A) + 2 * std::abs(b) + std::abs(C))))
      return CONIC_PARABOLA;
    double const m[3][3] = {{A, b, D / 2}, {b, C, E / 2}, {D / 2, E / 2, F}};
    double const det = vecVolume(m[0], m[1], m[2]);
    // how far rounding of one row may change the determinant, for all three rows
    double error = 0;
    for (int row = 0; row < 3; ++row)
      for (int col = 0; col < 3; ++col) {
        double const *const next = m[(row + 1) % 3], *const last = m[(row + 2) % 3];
        int const i = (col + 1) % 3, j = (col + 2) % 3;
        error += rounding * (std::abs(next[i] * last[j]) + std::abs(next[j] * last[i]));
      }
    error = std::max(rounding, error);
    if (std::abs(det) <= error) return CONIC_UNDEFINED;  // two lines, or a point
    if (minor < 0) return CONIC_HYPERBOLA;
    double const margin = std::abs(det) * std::max(rounding, rounding * std::max(std::abs(A), std::abs(C)));
    bool const isReal = (A + C) * det < -(margin + std::abs(A + C) * error);
    return isReal ? CONIC_ELLIPSE : CONIC_UNDEFINED;
  }

  // Of an ellipse or hyperbola: its centre, the directions of its axes, and the squares of half their lengths. The
  // square is negative where the conic doesn't meet the axis. False when it has no centre
  bool findAxes(XYZ* center, XYZ axes[2], double squares[2]) const {
    double const q = 4 * A * C - B * B;
    if (!(std::abs(q) >= 1e-18)) return false;
    *center = XYZ((B * E - 2 * C * D) / q, (B * D - 2 * A * E) / q, 0);
    double const angle = std::atan2(B, A - C) / 2, c = std::cos(angle), s = std::sin(angle), atCenter = value(*center);
    axes[0] = XYZ(c, s, 0);
    axes[1] = XYZ(-s, c, 0);
    for (int i = 0; i < 2; ++i) {
      double const x = axes[i].x, y = axes[i].y, bend = A * x * x + B * x * y + C * y * y;
      if (!(std::abs(bend) > rounding)) return false;
      squares[i] = -atCenter / bend;
    }
    return true;
  }
};

Owner<GNurbSpline> convertEllipse(Conic const& conic, XYZ const& start, XYZ const& end) {
  XYZ center, axes[2];
  double squares[2];
  if (!conic.findAxes(&center, axes, squares) || !(squares[0] > 0 && squares[1] > 0)) return nullptr;
  for (int i = 0; i < 2; ++i) axes[i] = std::sqrt(squares[i]) * axes[i];
  center.z = start.z;
  auto const angleOf = [&](XYZ const& p) {
    return std::atan2((p - center).dot(axes[1]) / squares[1], (p - center).dot(axes[0]) / squares[0]);
  };
  return gfx::makeEllipticSpline(center, axes[0], axes[1], angleOf(start), angleOf(end));
}

// Hyperbolas and parabolas are one piece. Its middle control point lies where the tangents at the ends meet.
Owner<GNurbSpline> convertOpenConic(Conic const& conic, CONIC_TYPE type, XYZ const& start, XYZ const& end) {
  XYZ center, axes[2];
  double squares[2];
  if (type == CONIC_HYPERBOLA && conic.findAxes(&center, axes, squares)) {
    XYZ const& axis = axes[squares[0] > 0 ? 0 : 1];  // from branch to branch
    for (XYZ const& p : {start, end}) {
      if (std::abs((p - center).dot(axis)) > gfx::zeroTol) continue;
      dbgWarn(8, sourceFile, "Division by zero in findOtherConicParameters.");
      return nullptr;
    }
  }
  XYZ const normals[2] = {conic.gradient(start), conic.gradient(end)};
  double const cross = normals[0].cross(normals[1]).z;
  if (!(std::abs(cross) > rounding * normals[0].length() * normals[1].length())) {
    dbgWarn(8, sourceFile, "Division by zero in convertConicToNurbSpline.");
    return nullptr;
  }
  double const a = normals[0].dot(start), b = normals[1].dot(end);
  XYZ const corner((a * normals[1].y - b * normals[0].y) / cross, (b * normals[0].x - a * normals[1].x) / cross,
                   start.z);
  // The conic meets the line from the middle of the chord to the corner at the share w / (1 + w).
  double const weight2 = -conic.value(0.5 * (start + end)) / conic.value(corner);
  if (!(weight2 > 0 && std::isfinite(weight2))) return nullptr;  // not on one branch
  ConicPieces pieces(start);
  pieces.add(corner, std::sqrt(weight2), end);
  return pieces.makeSpline();
}

}

Owner<GNurbSpline> gfx::makeEllipticSpline(XYZ const& center, XYZ const& xAxis, XYZ const& yAxis, double startAngle,
                                           double endAngle) {
  if (xAxis.isZero() || yAxis.isZero()) return nullptr;
  auto const pointAt = [&](double t) { return std::cos(t) * xAxis + std::sin(t) * yAxis; };
  // A piece for each quarter turn, as seen from the centre
  auto const directionOf = [&, x = xAxis.length(), y = yAxis.length()](double t) {
    return std::atan2(y * std::sin(t), x * std::cos(t));
  };
  double const turn = turnTo(startAngle, endAngle), seenTurn = turnTo(directionOf(startAngle), directionOf(endAngle));
  int const num = std::clamp(truncToInt(std::ceil((seenTurn - zeroTol) / quarterTurn)), 1, 4);
  double const half = turn / num / 2, weight = std::cos(half);
  if (!(weight > zeroTol)) return nullptr;
  ConicPieces pieces(center + pointAt(startAngle));
  for (int i = 1; i <= num; ++i)
    pieces.add(center + (1 / weight) * pointAt(startAngle + (2 * i - 1) * half), weight,
               center + pointAt(startAngle + 2 * i * half));
  return pieces.makeSpline();
}

Owner<GNurbSpline> convertConicToNurbSpline(double const* coefficients, double const* startPnt, double const* endPnt,
                                            CONIC_TYPE type) {
  if (!coefficients || !startPnt || !endPnt) {
    dbgWarn(8, sourceFile, "Invalid input for convertConicToNurbSpline.");
    return nullptr;
  }
  // Multiplied by any number, the equation says the same. This way its coefficients can be compared with rounding.
  double const* const c = coefficients;
  double const scale = 1 / std::max({std::abs(c[0]), std::abs(c[1]), std::abs(c[2])});
  Conic const conic{scale * c[0], scale * c[1], scale * c[2], scale * c[3], scale * c[4], scale * c[5]};
  XYZ const start(startPnt), end(endPnt);
  if (type == CONIC_UNDEFINED) type = conic.classify();
  switch (type) {
  case CONIC_ELLIPSE: return convertEllipse(conic, start, end);
  case CONIC_HYPERBOLA:
  case CONIC_PARABOLA: return convertOpenConic(conic, type, start, end);
  default: return nullptr;
  }
}

Err constructRationalQuadraticSplineCurve(double (*pntCoefficients)[3], double* weightCoefficients, double start,
                                          double end, Owner<GNurbSpline>* result) {
  if (result) *result = nullptr;
  if (!pntCoefficients || !result || !(end - gfx::zeroTol > start)) return ErrInvalidInput;

  // The control values of a quadratic function: its ends, and where the tangents there meet
  auto const getControls = [&](double const c[3], double out[3]) {
    out[0] = c[0] + start * (c[1] + start * c[2]);
    out[1] = c[0] + (start + end) / 2 * c[1] + start * end * c[2];
    out[2] = c[0] + end * (c[1] + end * c[2]);
  };
  auto const isZero = [](double value) { return std::abs(value) <= gfx::zeroTol; };
  double weights[3] = {1, 1, 1}, coords[3][3];
  if (weightCoefficients) {
    if (std::all_of(weightCoefficients, weightCoefficients + 3, isZero)) return ErrInvalidInput;
    getControls(weightCoefficients, weights);
    if (std::all_of(weights, weights + 3, isZero)) return ErrInvalidInput;
  }
  for (int axis = 0; axis < 3; ++axis) {
    double const c[3] = {pntCoefficients[0][axis], pntCoefficients[1][axis], pntCoefficients[2][axis]};
    getControls(c, coords[axis]);
  }
  Arr<double[3]> pnts;
  Arr<double> weightArr;
  for (int i = 0; i < 3; ++i) {
    double* const pnt = *pnts.extend(1);
    for (int axis = 0; axis < 3; ++axis) pnt[axis] = coords[axis][i];
    if (!isZero(weights[i])) {
      vecScale(1 / weights[i], pnt, pnt);
    } else if (!vecIsNull(pnt)) {
      dbgWarn(5, sourceFile, "Zero weight with non-zero control point.");
      return ErrFailed;
    }
    weightArr.append(weights[0] < 0 ? -weights[i] : weights[i]);  // only their ratios count
  }
  Arr<double> const knots{start, start, start, end, end, end};
  Owner<GNurbSpline> spline(new GNurbSpline(pnts, weightArr, knots, 2, false, weightCoefficients != nullptr, -1));
  if (spline->getCtrlPoints().empty()) {
    dbgWarn(5, sourceFile, "Failed to create new spline.");
    return ErrFailed;
  }
  *result = std::move(spline);
  return ErrNone;
}
