/*
 * Gives geometry tests their constants, readable output of points, and a comparison within a
 * tolerance that prints both points when it fails.
 */
#pragma once
#include "platform/foundation/XYZ.h"
#include <gtest/gtest.h>
#include <limits>
#include <numbers>
#include <ostream>

inline constexpr double pi = std::numbers::pi;
inline constexpr double notANumber = std::numeric_limits<double>::quiet_NaN(), infinite = std::numeric_limits<double>::infinity();
inline constexpr XYZ xAxis{1, 0, 0}, yAxis{0, 1, 0}, zAxis{0, 0, 1};

inline std::ostream& operator<<(std::ostream& out, XYZ const& p) { return out << "(" << p.x << ", " << p.y << ", " << p.z << ")"; }
inline std::ostream& operator<<(std::ostream& out, UV const& p) { return out << "(" << p.u << ", " << p.v << ")"; }

inline testing::AssertionResult near(XYZ const& a, XYZ const& b, double tol = 1e-12) {
  /* A distance that is not a number fails this comparison, so such points are never near anything,
     not even themselves. */
  if ((a - b).length() <= tol) return testing::AssertionSuccess();
  return testing::AssertionFailure() << a << " instead of " << b;
}
inline testing::AssertionResult near(UV const& a, UV const& b, double tol = 1e-12) {
  /* Lifts both to z = 0, so the distance is the one in the plane. */
  return near(XYZ(a.u, a.v, 0), XYZ(b.u, b.v, 0), tol);
}
