/*
 * Checks polygon offsetting, orientation, crossings, containment, overlap and triangulation, and
 * segments against rectangles. Most cases are tables of points, and &c - cases prints the index of
 * one that fails. The overlap questions are asked both ways round, so that the answer cannot
 * depend on the order of the arguments. Contact counts as overlap, but a point on an edge shared
 * by two triangles belongs to just one of them.
 */
#include "platform/foundation/Arr.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Polygon.h"
#include "tests/platform/geometry/Values.h"
#include <cmath>
#include <vector>

using Points = std::vector<UV>;

// Copies the points into the array type of the functions under test: extend() adds an element and
// returns its address, through which the coordinates are written.
static Arr<double[2]> polygon(Points const& points) {
  Arr<double[2]> result;
  for (UV const& p : points) {
    double* at = *result.extend();
    at[0] = p.u;
    at[1] = p.v;
  }
  return result;
}

TEST(Polygons, ShrinkByAPositiveOffset) {
  Arr<double[2]> out;
  ASSERT_TRUE(offsetPolygon(polygon({{0, 0}, {2, 0}, {4, 0}, {4, 2}, {0, 2}}), 0.5, &out));
  // Counter-clockwise loops move inwards. (2, 0) lies on a straight side and moves straight up to
  // (2, 0.5).
  Points const expected{{0.5, 0.5}, {2, 0.5}, {3.5, 0.5}, {3.5, 1.5}, {0.5, 1.5}};
  for (int i = 0; i < 5; ++i) EXPECT_TRUE(isNear(UV(out[i][0], out[i][1]), expected[i]));
  // An edge without length, or one that runs back over the last, gives no corner to move to; out
  // then keeps its five earlier points.
  EXPECT_FALSE(offsetPolygon(polygon({{0, 0}, {0, 0}, {4, 2}}), 0.5, &out));
  EXPECT_FALSE(offsetPolygon(polygon({{0, 0}, {4, 0}, {2, 0}}), 0.5, &out));
  EXPECT_EQ(out.size(), 5);
}

TEST(Polygons, KnowTheirTurnAndTheirCrossings) {
  // The halves of the bow tie cancel to area 0, which counts as not clockwise. A corner 1e-6 above
  // an edge is already clear of it, while two points run out and back over the same edge and so
  // cross.
  struct {
    Points points;
    bool clockwise, crosses;
  } const cases[] = {{{{0, 0}, {4, 0}, {4, 2}, {0, 2}}, false, false},
                     {{{0, 2}, {4, 2}, {4, 0}, {0, 0}}, true, false},
                     {{{0, 0}, {4, 0}, {0, 2}, {4, 2}}, false, true},          // a bow tie, without area
                     {{{0, 0}, {2, 0}, {4, 0}, {4, 2}}, false, false},         // straight on
                     {{{0, 0}, {4, 0}, {2, 0}, {2, 2}}, false, true},          // back
                     {{{0, 0}, {4, 0}, {4, 2}, {2, 0}, {0, 2}}, false, true},  // a corner touches an edge
                     {{{0, 0}, {4, 0}, {4, 2}, {2, 1e-6}, {0, 2}}, false, false},
                     {{{0, 0}, {4, 0}}, false, true},
                     {{}, false, false}};
  for (auto const& c : cases) {
    EXPECT_EQ(isPolygonClockwise(polygon(c.points)), c.clockwise) << &c - cases;
    EXPECT_EQ(polygonSelfIntersects(polygon(c.points)), c.crosses) << &c - cases;
  }
}

TEST(Polygons, ShareNoPointWithTheirNeighbours) {
  // Two triangles on both sides of a slanted edge, and random points of the square that they fill
  Arr<UV> const lower{{0.1, 0.1}, {0.9, 0.1}, {0.9, 0.9}}, upper{{0.1, 0.1}, {0.9, 0.9}, {0.1, 0.9}};
  // This is a grid of 8 by 8 points, and those with i == j lie on the shared edge: exactly one
  // triangle must claim each point. The left and lower sides thus count as inside, while the right
  // and upper ones, checked below, do not.
  for (int i = 1; i < 9; ++i)
    for (int j = 1; j < 9; ++j) {
      double const p[2] = {i / 10.0, j / 10.0};
      EXPECT_NE(pntInsidePolygon(p, lower), pntInsidePolygon(p, upper)) << i << " " << j;
    }
  double const right[2] = {0.9, 0.5}, top[2] = {0.5, 0.9};
  EXPECT_FALSE(pntInsidePolygon(right, lower));
  EXPECT_FALSE(pntInsidePolygon(top, upper));
}

TEST(Polygons, Overlap) {
  Points const square{{0, 0}, {4, 0}, {4, 4}, {0, 4}};
  struct {
    Points other;
    bool overlap;
  } const cases[] = {{{{1, 1}, {2, 1}, {2, 2}}, true},           {{{-9, -9}, {99, -9}, {0, 99}}, true},
                     {{{4, 0}, {8, 0}, {8, 4}}, true},           {{{4.1, 0}, {8, 0}, {8, 4}}, false},
                     {{{-1, 2}, {5, 2}, {5, 3}, {-1, 3}}, true}, {{}, false}};
  for (auto const& c : cases) {
    EXPECT_EQ(gfx::polygonsOverlap(polygon(square), polygon(c.other)), c.overlap) << &c - cases;
    EXPECT_EQ(gfx::polygonsOverlap(polygon(c.other), polygon(square)), c.overlap) << &c - cases;
  }
}

TEST(Segments, OverlapBoxes) {
  Outline2d const box{0, 0, 4, 2};
  // Overlapping bounds are not enough: the line from (-2, 1) to (1, 4) passes x = 0 at y = 3,
  // above the box. The one from (3.5, 3) to (4.5, 1) meets the corner (4, 2) exactly.
  struct {
    UV a, b;
    bool overlap;
  } const cases[] = {{{1, 1}, {2, 1}, true},      {{-1, 1}, {5, 1}, true}, {{-1, 1}, {1, 3}, true},
                     {{-2, 1}, {1, 4}, false},    {{4, 2}, {5, 5}, true},  {{3.5, 3}, {4.5, 1}, true},
                     {{3.6, 3}, {4.6, 1}, false}, {{1, 1}, {1, 1}, true},  {{9, 9}, {9, 9}, false}};
  for (auto const& c : cases) {
    EXPECT_EQ(lineSegmentOverlapsBoxIn2D(c.a.data(), c.b.data(), box), c.overlap) << c.a << c.b;
    EXPECT_EQ(lineSegmentOverlapsBoxIn2D(c.b.data(), c.a.data(), box), c.overlap) << c.b << c.a;
  }
  EXPECT_FALSE(lineSegmentOverlapsBoxIn2D(UV(0, 0).data(), UV(1, 1).data(), Outline2d()));
}

TEST(Polygons, ComeFromWholeNumbers) {
  Arr<int[2]> in;
  in.resize(2);
  in[1][0] = -7;
  Arr<double[2]> out;
  makeVec2dPolyFromInt(in, &out);
  ASSERT_EQ(out.size(), 2);
  EXPECT_EQ(out[1][0], -7);
}

TEST(Polygons, AreFilledWithTriangles) {
  struct {
    std::vector<Points> loops;
    // A loop of n points gives n - 2 triangles, and a hole adds its points and 2 more: 4 - 2 + 2 *
    // (4 + 2) = 14. -1 leaves the count open.
    int numTriangles;
    double area;  // negative: they turn clockwise, as the first loop does
  } const cases[] = {
      {{{{0, 0}, {4, 0}, {4, 2}, {0, 2}}}, 2, 8},
      {{{{0, 2}, {4, 2}, {4, 0}, {0, 0}}}, 2, -8},
      {{{{0, 0}, {9, 0}, {9, 3}, {0, 3}}, {{1, 1}, {1, 2}, {2, 2}, {2, 1}}, {{4, 1}, {4, 2}, {5, 2}, {5, 1}}}, 14, 25},
      {{{{0, 0}, {4, 0}, {4, 2}, {0, 2}}, {{1, 1}, {2, 1}, {2, 0}}}, -1, 7.5},  // a hole touches the border
      {{{{0, 0}, {2, 0}, {4, 0}, {4, 2}, {0, 2}}}, 3, 8},                       // a point on a side
      {{{{0, 0}, {4, 0}, {0, 2}, {4, 2}}}, 0, 0},
      {{{{0, 0}, {4, 0}, {4, 2}, {0, 2}}, {{3, 1}, {5, 1}, {5, 3}}}, 0, 0},  // they cross
      {{{{0, 0}, {4, NAN}, {4, 2}, {INFINITY, 2}, {0, 2}}}, 0, 0},
      {{}, 0, 0},
  };
  for (auto const& c : cases) {
    Points all;
    Arr<int> sizes;
    for (Points const& loop : c.loops) {
      sizes.append(int(loop.size()));
      all.insert(all.end(), loop.begin(), loop.end());
    }
    Arr<int[3]> const triangles = gfx::triangulate(sizes, polygon(all));
    EXPECT_TRUE(c.numTriangles < 0 || triangles.size() == c.numTriangles);
    double area = 0;
    for (int const(&t)[3] : triangles) {
      UV const a = all[t[1]] - all[t[0]], b = all[t[2]] - all[t[0]];
      double const part = (a.u * b.v - a.v * b.u) / 2;
      // With parts of one sign nothing cancels in the sum, so ground covered twice shows up as too
      // much area.
      EXPECT_GE(part * c.area, 0);
      area += part;
    }
    EXPECT_NEAR(area, c.area, 1e-12);
  }
}
