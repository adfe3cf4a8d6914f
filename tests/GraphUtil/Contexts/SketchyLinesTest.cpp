/*
 * These tests check how createSketchyLine turns a straight line into strokes that overshoot its
 * ends and waver about it. The fixture sets extension, jitter and the switch, and returns the
 * points, which come in pairs, one pair for each segment. No random state is carried from call to
 * call: equal input gives equal points.
 */
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/ViewDisplay/ViewDisplaySketchyLines.h"
#include "platform/foundation/Exceptions.h"
#include "platform/geometry/XYZ.h"
#include "tests/support/HostTest.h"
#include <set>

namespace {

struct SketchyLinesTest : HostTest {
  Arr<double[3]> draw(int extension, int jitter, XYZ const& a, XYZ const& b, bool on = true) {
    ViewDisplaySketchyLines settings;
    settings.setExtension(extension);
    settings.setJitter(jitter);
    settings.setEnableSketchyLines(on);
    Arr<double[3]> points;
    GOutput().createSketchyLine(a.data(), b.data(), &settings, &points);
    return points;
  }
};

TEST_F(SketchyLinesTest, PlainLines) {
  XYZ const a(1, 2, 3), b(4, 5, 6);
  Arr<double[3]> line;
  for (XYZ const& p : {a, b}) std::copy_n(p.data(), 3, *line.extend());
  EXPECT_EQ(draw(10, 10, a, b, false), line);
  EXPECT_EQ(draw(0, 0, a, b), line);
  // A line of no length still gives one pair, even with extension and jitter on.
  EXPECT_EQ(draw(10, 10, a, a).size(), 2);
}

TEST_F(SketchyLinesTest, BothEndsReachEquallyFar) {
  Arr<double[3]> const line = draw(10, 0, {0, 0, 0}, {50, 0, 0});
  ASSERT_EQ(line.size(), 2);
  EXPECT_LE(0.8, -line[0][0]);
  EXPECT_LE(-line[0][0], 1.0);
  EXPECT_NEAR(line[1][0] - 50, -line[0][0], 1e-12);
}

TEST_F(SketchyLinesTest, StrokesWaverAroundTheLine) {
  Arr<double[3]> const points = draw(0, 1, {0, 0, 0}, {5, 0, 0});
  ASSERT_EQ(points.size(), 12);
  for (int i = 0; i < 12; ++i) {
    // Six points make a stroke of three segments, with inner joints listed twice. The integer
    // division gives thirds 0, 1, 1, 2, 2, 3, so points 1 and 2 both belong near 5 / 3. Only the
    // stroke's ends lie exactly on the line.
    double const onLine = 5.0 * ((i % 6 + 1) / 2) / 3;
    double const wave = i % 6 == 0 || i % 6 == 5 ? 0 : 0.0167;
    EXPECT_NEAR(points[i][0], onLine, wave) << i;
    EXPECT_NEAR(points[i][2], 0, wave) << i;
  }
}

TEST_F(SketchyLinesTest, NumberOfPoints) {
  struct {
    int jitter;
    double length;
    int points;
  } const cases[] = {{1, 19.9, 2 * 2 * 3}, {3, 20, 2 * 2 * 6}, {4, 5, 2 * 3 * 4},
                     {5, 5, 2 * 3 * 4},    {6, 5, 2 * 4 * 4},  {8, 5, 2 * 5 * 5},
                     {9, 5, 2 * 6 * 6},    {10, 45, 216},      {1, 1e12, 2 * 2 * 100000}};
  for (auto const& c : cases)
    EXPECT_EQ(draw(0, c.jitter, {0, 0, 0}, {0, c.length, 0}).size(), c.points) << c.jitter << " " << c.length;
}

TEST_F(SketchyLinesTest, TheStartDecidesTheStrokes) {
  XYZ const b(30, 30, 30);
  EXPECT_EQ(draw(5, 5, {1, 0, 0}, b), draw(5, 5, {1, 0, 0}, b));
  std::set<double> strokes;
  // Takes the y of the second point, an inner joint, from five parallel lines; five different
  // values mean five different strokes.
  for (double x : {-2, -1, 0, 1, 2}) strokes.insert(draw(0, 5, {x, 0, 0}, {x, 9, 0})[1][1]);
  EXPECT_EQ(strokes.size(), 5u);
  // The square of 1e300 is beyond the range of a double, and the number of segments still stops at
  // its limit.
  EXPECT_EQ(draw(5, 5, {1e300, 0, 0}, b).size(), 2 * 3 * 100000);
}

TEST_F(SketchyLinesTest, SettingsHaveARange) {
  ViewDisplaySketchyLines settings;
  EXPECT_THROW(settings.setJitter(11), ArgumentOutOfRangeException);
  EXPECT_THROW(settings.setExtension(-1), ArgumentOutOfRangeException);
  // The upper end of the range, 10, is itself allowed.
  settings.setJitter(10);
  EXPECT_EQ(settings.getJitter(), 10);
}

}
