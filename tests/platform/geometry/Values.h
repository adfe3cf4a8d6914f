/*
 * Gives the tests shared constants, a printer for UV, and a UV comparison that sets z to zero and
 * hands over to the XYZ one, with 1e-12 as default tolerance.
 */
#pragma once
#include "tests/support/Near.h"
#include <limits>
#include <numbers>

inline constexpr double pi = std::numbers::pi;
inline constexpr double notANumber = std::numeric_limits<double>::quiet_NaN(),
                        infinite = std::numeric_limits<double>::infinity();
inline constexpr XYZ xAxis{1, 0, 0}, yAxis{0, 1, 0}, zAxis{0, 0, 1};

inline std::ostream& operator<<(std::ostream& out, UV const& p) { return out << "(" << p.u << ", " << p.v << ")"; }
inline testing::AssertionResult isNear(UV const& a, UV const& b, double tol = 1e-12) {
  return isNear(XYZ(a.u, a.v, 0), XYZ(b.u, b.v, 0), tol);
}
