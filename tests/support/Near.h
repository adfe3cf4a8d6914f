/*
 * Compares points and boxes by distance for tests, with failures that print both points. isBox
 * checks the low corner first and reports only the first one that is off.
 */
#pragma once
#include "platform/geometry/Outline.h"
#include <gtest/gtest.h>
#include <ostream>

inline std::ostream& operator<<(std::ostream& out, XYZ const& p) {
  return out << "(" << p.x << ", " << p.y << ", " << p.z << ")";
}

// EXPECT_TRUE(isNear(point, {1, 2, 3})) says where the point is when it isn't there.
inline testing::AssertionResult isNear(XYZ const& a, XYZ const& b, double tol = 1e-12) {
  // A NaN coordinate fails here, since it compares false.
  if ((a - b).length() <= tol) return testing::AssertionSuccess();
  return testing::AssertionFailure() << a << " instead of " << b;
}
inline testing::AssertionResult isBox(Outline const& box, XYZ const& low, XYZ const& high, double tol = 1e-12) {
  auto const result = isNear(box[0], low, tol);
  return result ? isNear(box[1], high, tol) : result;
}
