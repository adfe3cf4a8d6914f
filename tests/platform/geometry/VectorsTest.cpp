/*
 * Fixes the tolerances and fallbacks of the vector and number helpers. Tables put values just
 * inside and just outside each limit, so a changed limit shows up as a failed row. Degenerate
 * input is expected to give a defined result, such as a zero vector, together with an error code
 * where the function returns one. The number tests use the host fixture to tell silent rounding
 * repairs from reported ones.
 */
#include "platform/geometry/Vec.h"
#include "platform/numerics/Numbers.h"
#include "tests/platform/geometry/Values.h"
#include "tests/support/HostTest.h"
#include <climits>

TEST(Vectors, ComparesNumbersBySize) {
  struct {
    double a, b;
    bool equal;
  } const cases[] = {{0, 1e-9, true},
                     {0, 1.1e-9, false},
                     {1000, 1000 + 2e-9, false},
                     {1e10, 1e10 * (1 / 3.048) * 3.048, true},
                     {1e10, 1e10 + 9e-5, true},
                     {1e10, 1e10 + 2e-4, false},
                     {notANumber, notANumber, false},
                     {0, notANumber, false},
                     {infinite, 5, false},
                     {1e308, -1e308, false}};
  // The rows imply an absolute limit near 1e-9 and a relative one near 1e-14: at 1e10 a gap of
  // 9e-5 passes and 2e-4 doesn't. The difference of 1e308 and -1e308 overflows to infinity, which
  // must not pass against an infinite limit. Both orders are tried because the comparison has to
  // be symmetric.
  for (auto const& c : cases) {
    EXPECT_EQ(almostEqual(c.a, c.b), c.equal) << c.a << " and " << c.b;
    EXPECT_EQ(almostEqual(c.b, c.a), c.equal) << c.b << " and " << c.a;
  }
  EXPECT_TRUE(falmostEqual(1e6f, 1e6f + 20));
  EXPECT_FALSE(falmostEqual(0.1f, 0.1001f));
}

TEST(Vectors, WhatCantBeMadeUnitBecomesZero) {
  struct {
    XYZ v, unit;
    Err result;
  } const cases[] = {{{0, 0, 1e-9}, {}, ErrDegenerate},
                     {{0, 0, 2e-9}, zAxis, ErrNone},
                     {{3, 0, -4}, {0.6, 0, -0.8}, ErrNone},
                     {{notANumber, 0, 1}, {}, ErrDegenerate},
                     {{infinite, 0, 1}, {}, ErrDegenerate}};
  for (auto const& c : cases) {
    XYZ unit = c.v;
    EXPECT_EQ(vecUnit(unit.data(), unit.data()), c.result) << c.v;
    EXPECT_EQ(unit, c.unit);
  }
  float v[3] = {0, 3e-5f, 0}, length;  // the edge of a small triangle
  // The squared length is 9e-10, so a limit of 1e-9 put on the square instead of the length would
  // reject this edge.
  EXPECT_EQ(vecUnit(v, v, &length), ErrNone);
  EXPECT_FLOAT_EQ(v[1], 1);
  EXPECT_FLOAT_EQ(length, 3e-5f);

  XYZ normal;
  // The cross product is only 1e-12 long, so parallelism has to be judged relative to the lengths
  // of the inputs. Below, the sine is 4e-9 / 5 = 8e-10, which counts as parallel and clears the
  // normal.
  EXPECT_EQ(vecCrossUnit(XYZ(1e-6, 0, 0).data(), XYZ(0, 1e-6, 0).data(), normal.data()), ErrNone);
  EXPECT_EQ(normal, zAxis);
  EXPECT_EQ(vecCrossUnit(xAxis.data(), XYZ(5, 4e-9, 0).data(), normal.data()), ErrParallel);
  EXPECT_EQ(normal, XYZ());
}

TEST(Vectors, ParallelHasAWideAndANarrowForm) {
  struct {
    XYZ a, b;
    int wide, exact;
  } const cases[] = {{{1, 0, 0}, {1, 5e-7, 0}, 1, 0},
                     {{1, 0, 0}, {-7, 0, 0}, -1, -1},
                     {{1, 0, 0}, {1, 2e-6, 0}, 0, 0},
                     {{1, 0, 0}, {0, 0, 1e-10}, 0, 0},
                     {{notANumber, 0, 0}, {1, 0, 0}, 0, 0}};
  for (auto const& c : cases) {
    EXPECT_EQ(vecsAreParallel(c.a.data(), c.b.data()), c.wide) << c.b;
    EXPECT_EQ(vecsAreParallelExact(c.a.data(), c.b.data()), c.exact) << c.b;
  }
  double const a[2] = {14141, 14142}, b[2] = {14142, 14143};  // whole numbers as nearly parallel as they get
  // The cross product is -1 and the lengths multiply to about 4e8, so the sine is 2.5e-9: small,
  // but not parallel.
  EXPECT_EQ(vecsAreParallel2d(a, b), 0);
  EXPECT_TRUE(vecsAreOrthogonal(xAxis.data(), XYZ(8e-10, 1, 0).data()));
  EXPECT_FALSE(vecsAreOrthogonal(xAxis.data(), XYZ(1e-9, 1, 0).data()));
}

TEST(Vectors, SplitsAndProjects) {
  XYZ const v(3, 4, 5);
  XYZ along, across, foot;
  // The direction needn't be a unit vector: 8 / 4 = 2 times (0, 2, 0) gives (0, 4, 0).
  vecDecompose(v.data(), XYZ(0, 2, 0).data(), along.data(), across.data());
  EXPECT_EQ(along, XYZ(0, 4, 0));
  EXPECT_EQ(across, XYZ(3, 0, 5));
  vecDecompose(v.data(), XYZ().data(), along.data(), nullptr);
  EXPECT_EQ(along, XYZ());

  projectOnLine(xAxis.data(), XYZ(0, 0, 9).data(), v.data(), foot.data());
  EXPECT_EQ(foot, XYZ(1, 0, 5));
  projectOnPlane(xAxis.data(), XYZ(0, 0, 9).data(), v.data(), foot.data());
  EXPECT_EQ(foot, XYZ(3, 4, 0));
  projectOnPlane(xAxis.data(), XYZ().data(), v.data(), foot.data());
  EXPECT_EQ(foot, v);
  EXPECT_DOUBLE_EQ(linePntDist(XYZ(3, 4, -7).data(), XYZ(3, 4, 0).data(), v.data()), 12);
  // With no direction the line shrinks to its point, and the distance is that between two points,
  // here 5.
  EXPECT_DOUBLE_EQ(linePntDist(XYZ(3, 4, -7).data(), XYZ().data(), XYZ(3, 8, -4).data()), 5);

  double a, b;
  XYZ const e1(1, 1, 0), e2(0, 3, 0), twice(2, 2, 0);
  EXPECT_EQ(findVecComponents2(v.data(), e1.data(), e2.data(), &a, &b), ErrNone);
  EXPECT_TRUE(isNear(a * e1 + b * e2, XYZ(3, 4, 0)));
  // Dependent vectors are reported, yet the components are still usable: 1.75 * (2, 2, 0) is the
  // projection (3.5, 3.5, 0) of v.
  EXPECT_EQ(findVecComponents2(v.data(), e1.data(), twice.data(), &a, &b), ErrDegenerate);
  EXPECT_EQ(a, 0);
  EXPECT_DOUBLE_EQ(b, 1.75);

  double const point[2] = {5, 2}, line[2] = {1, 1}, direction[2] = {2, 0};
  double t;
  EXPECT_DOUBLE_EQ(projectPointToLine2d(line, direction, point, &t), 1);
  EXPECT_DOUBLE_EQ(t, 2);
}

TEST(Vectors, PerpendicularIsLevel) {
  EXPECT_EQ(getOrientedOrthoVecFrom({0, 0, 5}), xAxis);
  EXPECT_EQ(getOrientedOrthoVecFrom({1, 0, 0}), yAxis);
  EXPECT_EQ(getOrientedOrthoVecFrom({}), xAxis);
  EXPECT_EQ(getOrientedOrthoVecFrom({0.02, 0, 1}), yAxis);
  // This close to vertical the result switches from a level vector to x tilted until it is
  // perpendicular; at 0.02 it is still level.
  EXPECT_TRUE(isNear(getOrientedOrthoVecFrom({0.01, 0, 1}), {1, 0, -0.01}, 1e-4));
  // The cosine differs from -1 by about 5e-25, which a double can't hold, so an arc cosine would
  // return pi itself.
  EXPECT_DOUBLE_EQ(vecAngle(xAxis.data(), XYZ(-1, 1e-12, 0).data()), pi - 1e-12);
}

using Numbers = HostTest;

TEST_F(Numbers, GuardsSurviveRounding) {
  EXPECT_EQ(gfx::guardedSqrt(-1e-10), 0);
  EXPECT_EQ(gfx::guardedAcos(1 + 1e-10), 0);
  EXPECT_DOUBLE_EQ(gfx::guardedAsin(-1 - 1e-10), -pi / 2);
  EXPECT_EQ(host.takeReports(), "");

  // Beyond rounding error the result is still finite, but each call leaves one report.
  EXPECT_EQ(gfx::guardedSqrt(-1), 0);
  EXPECT_EQ(gfx::guardedSqrt(infinite), 0);
  EXPECT_DOUBLE_EQ(gfx::guardedAcos(-2), pi);
  EXPECT_EQ(gfx::guardedAsin(notANumber), 0);
  EXPECT_EQ(host.takeReports(), "math problem\nmath problem\nmath problem\nmath problem\n");
}

TEST_F(Numbers, BecomeIntegersWithoutOverflow) {
  struct {
    double x;
    int truncated, rounded;
  } const cases[] = {
      {2.5, 2, 3},       {-2.5, -2, -3}, {-0.4, 0, 0}, {3e9, INT_MAX, INT_MAX}, {-infinite, INT_MIN, INT_MIN},
      {notANumber, 0, 0}};
  // Halves round away from zero, values out of range stop at the nearest int, and NaN becomes 0.
  for (auto const& c : cases) {
    EXPECT_EQ(gfx::truncToInt(c.x), c.truncated) << c.x;
    EXPECT_EQ(gfx::roundToInt(c.x), c.rounded) << c.x;
  }
  gfx::SmallRandom random(7);
  // The exact sequence is part of the contract: a seed must keep giving the same numbers.
  EXPECT_EQ(random.next(), 5);
  EXPECT_EQ(random.next(), 19504);
  EXPECT_EQ(random.next(), 6863);
}
