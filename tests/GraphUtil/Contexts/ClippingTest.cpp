/*
 * Cuts lines and polygons to a box and compares the results with points worked out by hand. The
 * lines are cut in place, the polygons into an output array that may also be the input. Besides
 * plain cases it tries the extremes: huge, NaN and overflowing coordinates, empty boxes and
 * rectangles with swapped sides.
 */
#include "GraphUtil/Contexts/GContextUtil.h"
#include "platform/foundation/Arr.h"
#include "platform/gdi/Rect.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/XYZ.h"
#include <climits>
#include <cmath>
#include <gtest/gtest.h>
#include <random>
#include <vector>

static Outline2d const box{0, 0, 10, 5};

TEST(Lines, AreCutToTheBox) {
  struct {
    XYZ p0, p1;
    bool inside;
    XYZ cut0, cut1;
  } const cases[] = {{{1, 1, 7}, {2, 2, 7}, true, {1, 1, 7}, {2, 2, 7}},
                     {{-2, 1, 7}, {-1, 4, 7}, false, {-2, 1, 7}, {-1, 4, 7}},  // on one side: as it was
                     {{5, 1, 7}, {15, 3, 7}, true, {5, 1, 7}, {10, 2, 0}},
                     {{-5, -5, 7}, {20, 20, 7}, true, {0, 0, 0}, {5, 5, 0}},
                     {{3, 9, 7}, {3, -9, 7}, true, {3, 5, 0}, {3, 0, 0}}};
  // Each line is cut in both directions, and the ends must come out swapped but otherwise equal.
  // An end that is moved gets z = 0, one that stays keeps its 7: from (5, 1) to (15, 3) the line
  // meets x = 10 at y = 1 + 2 * 5/10 = 2.
  for (auto const& c : cases)
    for (bool const back : {false, true}) {
      XYZ p0 = back ? c.p1 : c.p0, p1 = back ? c.p0 : c.p1;
      EXPECT_EQ(GContextUtil::clippedLine(box, p0.data(), p1.data()), c.inside) << &c - cases;
      EXPECT_EQ(p0, back ? c.cut1 : c.cut0) << &c - cases;
      EXPECT_EQ(p1, back ? c.cut0 : c.cut1) << &c - cases;
    }
  // One end is left of the box and the other above it, so no single side rules the line out. It
  // reaches x = 0 only at y = 6, above the top at 5.
  XYZ p0(-2, 4, 0), p1(2, 8, 0);  // past the corner
  EXPECT_FALSE(GContextUtil::clippedLine(box, p0.data(), p1.data()));
}

TEST(Lines, EndUpInsideWhateverComes) {
  std::minstd_rand random(1);
  std::uniform_real_distribution<double> any(-1, 1);
  for (int i = 0; i < 100000; ++i) {
    // Sizes run from 1 to 1e299, where the product of two coordinates no longer fits a double. The
    // fixed seed repeats the same lines in every run, and the bounds are checked without a
    // tolerance.
    double const size = std::pow(10, i % 300);
    XYZ p0(size * any(random), size * any(random), 0), p1(size * any(random), size * any(random), 0);
    if (!GContextUtil::clippedLine(box, p0.data(), p1.data())) continue;
    for (XYZ const& p : {p0, p1}) ASSERT_TRUE(p.x >= 0 && p.x <= 10 && p.y >= 0 && p.y <= 5) << i;
  }
  XYZ p0(NAN, 1, 0), p1(3, 1, 0), q0(1, 1, 0), q1(3, 1, 0);
  EXPECT_FALSE(GContextUtil::clippedLine(box, p0.data(), p1.data()));
  EXPECT_FALSE(GContextUtil::clippedLine(Outline2d(), q0.data(), q1.data()));
}

static Arr<double[3]> polygon(std::vector<XYZ> const& points) {
  Arr<double[3]> result;
  for (XYZ const& p : points) std::copy_n(p.data(), 3, *result.extend());
  return result;
}

TEST(Polygons, AreCutToTheBox) {
  struct {
    std::vector<XYZ> in;
    double margin;
    std::vector<XYZ> out;
  } const cases[] = {
      {{{1, 1, 7}, {3, 1, 7}, {3, 3, 7}}, 0, {{1, 1, 7}, {3, 1, 7}, {3, 3, 7}}},
      {{{1, 6, 7}, {3, 6, 7}, {3, 9, 7}}, 0, {}},
      {{{11, 1, 7}, {3, 1, 7}, {3, 3, 7}}, 2, {{11, 1, 7}, {3, 1, 7}, {3, 3, 7}}},
      {{{8, 1, 7}, {12, 1, 7}, {12, 3, 7}, {8, 3, 7}}, 0, {{10, 1, 0}, {10, 3, 0}, {8, 3, 7}, {8, 1, 7}}},
      // Across the whole box: out on one side, back on the other
      {{{-5, 1, 7}, {15, 1, 7}, {15, 3, 7}, {-5, 3, 7}}, 0, {{10, 1, 0}, {10, 3, 0}, {0, 3, 0}, {0, 1, 0}}},
      {{{1, 1, 7}}, 0, {}},
      {{}, 0, {}}};
  for (auto const& c : cases) {
    // The point put in beforehand must be gone afterwards, even when nothing of the polygon is
    // left.
    Arr<double[3]> out = polygon({{9, 9, 9}});
    EXPECT_EQ(GContextUtil::clipPolygonDouble(box, polygon(c.in), &out, c.margin), !c.out.empty()) << &c - cases;
    EXPECT_TRUE(out == polygon(c.out)) << &c - cases;
  }
  // A box with xMin above xMax is refused whatever the margin, and then the output keeps its old
  // point.
  Arr<double[3]> out = polygon({{9, 9, 9}});
  EXPECT_FALSE(GContextUtil::clipPolygonDouble({10, 0, 0, 5}, polygon(cases[0].in), &out, 99));
  EXPECT_EQ(out.size(), 1);
}

TEST(Polygons, OfWholeNumbersToo) {
  auto const clip = [](CRect const& rect, std::vector<CPoint> const& points, int margin) {
    Arr<CPoint> ring;
    for (CPoint const& p : points) ring.append(p);
    GContextUtil::clipPolygon(rect, ring, &ring, margin);  // in may be out
    return std::vector<CPoint>(ring.begin(), ring.end());
  };
  using Points = std::vector<CPoint>;
  // Left and right are swapped here, and so are top and bottom, yet it cuts like 0 to 10 by 0 to
  // 5. With a margin of 2 the vertex at x = 12 still counts as inside, and the whole ring stays as
  // it was.
  CRect const turned{10, 5, 0, 0};
  EXPECT_EQ(clip(turned, {{1, 1}, {12, 1}, {1, 4}}, 2), (Points{{1, 1}, {12, 1}, {1, 4}}));
  // 3 * 2/11 and -3 * 9/11, cut off
  EXPECT_EQ(clip(turned, {{1, 1}, {12, 1}, {1, 4}}, 0), (Points{{10, 1}, {10, 1}, {1, 4}, {1, 1}}));
  // The edges are longer than an int can hold, so their lengths have to be worked out in a wider
  // type.
  EXPECT_EQ(clip(turned, {{INT_MIN, INT_MIN}, {INT_MAX, INT_MIN}, {INT_MAX, INT_MAX}, {INT_MIN, INT_MAX}}, 0),
            (Points{{10, 5}, {0, 5}, {0, 0}, {10, 0}}));
  // Neither the width of this rectangle nor its right side plus the margin fits an int.
  EXPECT_EQ(clip({INT_MIN, 0, INT_MAX, 5}, {{1, 1}, {2, 1}, {2, 2}}, INT_MAX), (Points{{1, 1}, {2, 1}, {2, 2}}));
}
