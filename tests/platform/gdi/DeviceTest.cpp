/*
 * Draws into small bitmaps through device contexts and checks the pixels, by counts, by rows as
 * text or against rules computed in whole numbers. A Canvas turns y round, so most points have a
 * negative y while rows are counted downwards from 0; tests that set an empty transform use rows
 * directly. Random tests have fixed seeds and therefore repeat. The last test looks at the record
 * of calls and not at pixels.
 */
#include "platform/gdi/DeviceCallRecord.h"
#include "platform/gdi/Window.h"
#include "tests/platform/gdi/Canvas.h"
#include <algorithm>
#include <climits>
#include <cmath>
#include <gtest/gtest.h>
#include <random>

namespace {

// These have red in the lowest byte, while the pixels of a bitmap have blue there. Comparisons
// with raw pixels must swap the two.
constexpr COLORREF black = 0, white = 0xFFFFFF, red = 0x0000FF, blue = 0xFF0000;

void drawLines(CDC& dc, std::vector<CPoint> const& points) {
  dc.MoveTo(points[0].x, points[0].y);
  // The first step goes to the starting point itself. A thin pen paints nothing there, and a wide
  // one a dot that the line covers anyway. The list must not be empty.
  for (CPoint p : points) dc.LineTo(p.x, p.y);
}

TEST(Device, PaintsOnePixelForEachStepOfAThinLine) {
  Canvas canvas;
  drawLines(canvas.dc, {{2, -2}, {3, -2}});
  // A thin line leaves out its last pixel. Hence a closed outline paints each corner once, below 2
  // * (7 + 5) = 24 pixels.
  EXPECT_EQ(canvas.count(black), 1);
  EXPECT_EQ(canvas.getInkBox(), (CRect{2, 2, 3, 3}));

  canvas.clear();
  drawLines(canvas.dc, {{2, -2}, {9, -2}, {9, -7}, {2, -7}, {2, -2}});
  EXPECT_EQ(canvas.count(black), 24);

  canvas.clear();
  drawLines(canvas.dc, {{0, 0}, {10, -5}});
  // The line sinks by half a row per column. At column 1 it is midway between rows 0 and 1 and
  // goes to the upper one, so row r has the columns 2r and 2r + 1.
  for (int row = 0; row < 5; ++row)
    EXPECT_EQ(canvas.getRow(row, 0, 10), std::string(2 * row, '.') + "##" + std::string(8 - 2 * row, '.'));

  canvas.clear();
  drawLines(canvas.dc, {{5, -5}, {5, -5}});
  EXPECT_EQ(canvas.count(black), 0);
}

TEST(Device, PaintsWideLinesAndDashes) {
  Canvas canvas;
  // The ends are round and reach beyond the end points. With width 3 there are 11 columns of 3
  // pixels and 3 more at either end, 39 in all.
  for (auto [width, pixels] : {std::pair(2, 24), {3, 39}, {4, 52}, {5, 71}}) {
    CPen pen(width);
    canvas.dc.SelectObject(&pen);
    canvas.clear();
    drawLines(canvas.dc, {{5, -5}, {15, -5}});
    EXPECT_EQ(canvas.count(black), pixels) << width;
  }
  // A dash of length n paints n + 1 pixels and the gap behind it has one less: 3 and 5 give four
  // of each, and a dash of length 0 is a dot.
  struct {
    std::vector<int> lengths;
    char const* pixels;
  } const patterns[] = {{{3, 5, 3, 5}, "####....####....#"},
                        {{0, 4, 12, 0}, "#...#############"},
                        {{7, 4, 1, 4}, "########...##...#"},
                        {{16, 0}, "#################"}};
  for (auto const& pattern : patterns) {
    CPen pen(black, pattern.lengths);
    canvas.dc.SelectObject(&pen);
    canvas.clear();
    drawLines(canvas.dc, {{5, -5}, {9, -5}, {22, -5}});  // the pattern goes on from line to line
    // The 17 steps from column 5 to 22 paint 17 pixels, and the dot in the text stands for the end
    // point, which stays white.
    EXPECT_EQ(canvas.getRow(5, 5, 18), std::string(pattern.pixels) + ".");
  }
}

TEST(Device, PaintsChainsLikeSingleLines) {
  std::mt19937 random(1);
  CPoint const triangle[] = {{-5, -5}, {70, 0}, {0, 60}};
  int const three = 3, lengths[] = {3, 2};
  CRgn const regions[] = {CRgn(), CRgn(CRect{5, 5, 30, 25}), CRgn(triangle, &three, 1, WINDING)};
  CPen pens[] = {CPen(1, red), CPen(4, red), CPen(red, lengths), CPen(1, gfx::noColor)};
  for (int depth : {24, 32})
    for (CRgn const& region : regions)
      for (CPen& pen : pens)
        for (int step : {2, 9, 200}) {
          Canvas single(40, 30, depth), chain(40, 30, depth);
          std::vector<CPoint> points{{20, -15}};
          while (points.size() < 60)
            points.push_back({points.back().x + int(random() % (2 * step + 1)) - step,
                              points.back().y + int(random() % (2 * step + 1)) - step});
          for (CDC* dc : {&single.dc, &chain.dc}) {
            dc->SelectClipRgn(region);
            dc->SelectObject(&pen);
            dc->SetROP2(R2_NOTXORPEN);  // shows what is painted twice
          }
          for (std::size_t i = 1; i < points.size(); ++i) {
            single.dc.MoveTo(points[i - 1].x, points[i - 1].y);
            single.dc.LineTo(points[i].x, points[i].y);
          }
          chain.dc.DrawLines(points.data(), int(points.size()));
          // One more line from wherever the pen is now shows that DrawLines leaves the current
          // position where the single lines do.
          for (Canvas* canvas : {&single, &chain}) canvas->dc.LineTo(20, -15);
          EXPECT_EQ(single.bitmap.bits, chain.bitmap.bits) << depth << ' ' << &pen - pens << ' ' << step;
        }
}

TEST(Device, PaintsAllPixelsWithinHalfTheWidthOfALine) {
  Canvas canvas(40, 40);
  CPoint const from{20, 20};
  for (CPoint to :
       {CPoint{20, 20}, {31, 20}, {9, 20}, {20, 33}, {20, -5}, {26, 28}, {12, 26}, {21, 9}, {50, 24}, {-7, 19}})
    for (int width : {2, 3, 4, 5, 10}) {
      CPen pen(width);
      canvas.dc.SelectObject(&pen);
      canvas.clear();
      drawLines(canvas.dc, {{from.x, -from.y}, {to.x, -to.y}});
      // In half pixels, and times the square of the length: all numbers are whole.
      std::int64_t const shift = width % 2 == 0, dx = 2 * (to.x - from.x), dy = 2 * (to.y - from.y),
                         square = std::max<std::int64_t>(dx * dx + dy * dy, 1);
      for (int row = 0; row < 40; ++row) {
        std::string expected;
        for (int column = 0; column < 40; ++column) {
          std::int64_t const x = 2 * (column - from.x) + shift, y = 2 * (row - from.y) + shift,
                             along = std::clamp<std::int64_t>(x * dx + y * dy, 0, square);
          std::int64_t const awayX = x * square - along * dx, awayY = y * square - along * dy;
          // Half the width in pixels is the width in half pixels. Both sides are squared and carry
          // the factor square * square, so neither a root nor a division is needed.
          expected += awayX * awayX + awayY * awayY <= width * width * square * square ? '#' : '.';
        }
        EXPECT_EQ(canvas.getRow(row, 0, 40), expected)
            << "row " << row << ", width " << width << ", to " << to.x << ' ' << to.y;
      }
    }
}

TEST(Device, AreasHaveTheirLeftAndTopEdges) {
  Canvas canvas;
  canvas.dc.FillSolidRect({10, -20, 110, -70}, red);
  EXPECT_EQ(canvas.getInkBox(), (CRect{10, 20, 110, 70}));
  EXPECT_EQ(canvas.count(red), 5000);

  canvas.clear();
  CPoint const triangle[] = {{2, -2}, {12, -2}, {2, -12}};
  int const three = 3;
  canvas.dc.FillRgn(CRgn(triangle, &three, 1, ALTERNATE), CBrush(blue));
  // The right and lower edges don't belong to the area, which leaves rows of 10, 9, ... 1 pixels,
  // together 55.
  EXPECT_EQ(canvas.count(blue), 55);

  canvas.clear();
  CBrush brush(blue);
  canvas.dc.SelectObject(&brush);
  canvas.dc.Polygon(triangle, 3);
  // The outline does include those edges: 10 pixels for each side. Inside remain rows of 8, 7, ...
  // 1 pixels, together 36.
  EXPECT_EQ(canvas.count(black), 30);
  EXPECT_EQ(canvas.count(blue), 36);

  canvas.clear();
  CPoint const squares[] = {{0, 0}, {10, 0}, {10, -10}, {0, -10}, {3, -3}, {7, -3}, {7, -7}, {3, -7}};
  int const fours[] = {4, 4};
  canvas.dc.FillRgn(CRgn(squares, fours, 2, ALTERNATE), brush);
  // Alternate filling leaves the inner square of 4 by 4 open, 100 - 16. Both squares run in the
  // same direction, so winding fills it.
  EXPECT_EQ(canvas.count(blue), 84);
  canvas.dc.FillRgn(CRgn(squares, fours, 2, WINDING), brush);
  EXPECT_EQ(canvas.count(blue), 100);

  canvas.clear();
  canvas.dc.FrameRect({3, -3, 8, -13}, red);
  // The frame lies inside its rectangle of 5 by 10: 2 * (5 + 10) pixels less the four corners that
  // would count twice.
  EXPECT_EQ(canvas.count(red), 26);
  EXPECT_EQ(canvas.getInkBox(), (CRect{3, 3, 8, 13}));
}

TEST(Device, EllipsesTouchTheOuterSidesOfTheirBox) {
  Canvas canvas;
  CBrush brush(blue);
  canvas.dc.SelectObject(&brush);
  canvas.dc.Ellipse({2, -2, 23, -22});
  // The right and bottom coordinates are painted too, so the box is one pixel larger each way than
  // that of a filled rectangle with the same numbers.
  EXPECT_EQ(canvas.getInkBox(), (CRect{2, 2, 24, 23}));
  EXPECT_EQ(canvas.count(black), 58);
  EXPECT_EQ(canvas.count(blue), 308);

  canvas.clear();
  canvas.dc.Arc({30, -30, 70, -70}, {50, -30}, {70, -50});
  EXPECT_EQ(canvas.count(black), 29);
  EXPECT_EQ(canvas.getInkBox(), (CRect{50, 30, 71, 51}));
  // Equal start and end mean the whole ellipse, not nothing. Four quarters of 29 pixels share
  // their four end points, which gives 112.
  canvas.dc.Arc({30, -30, 70, -70}, {50, -30}, {50, -30});
  EXPECT_EQ(canvas.count(black), 112);
  EXPECT_EQ(canvas.count(blue), 0);

  // The quarter's inside, its arc and the two lines to the middle
  canvas.clear();
  canvas.dc.Pie({30, -30, 70, -70}, {50, -30}, {70, -50});
  EXPECT_EQ(canvas.getInkBox(), (CRect{50, 30, 71, 51}));
  // Each line from the middle to the arc has 21 pixels. Together they have 41, as they share the
  // middle, and two of these belong to the arc already.
  EXPECT_EQ(canvas.count(black), 29 + 39);
  EXPECT_NEAR(canvas.count(black) + canvas.count(blue), std::numbers::pi * 100 + 41, 12);
}

TEST(Device, RasterOperations) {
  for (int depth : {24, 32}) {
    Canvas canvas(10, 10, depth);
    CPen pen(0, 0xF0F0F0);
    canvas.dc.SelectObject(&pen);
    // For the highest byte, 12 and F0 give 10 when masked, while their exclusive or is E2 and its
    // inverse 1D.
    for (auto [operation, result] :
         {std::pair(R2_MASKPEN, 0x103050u), {R2_NOTXORPEN, 0x1D3B59u}, {R2_COPYPEN, 0xF0F0F0u}}) {
      canvas.dc.FillSolidRect({0, 0, 10, -10}, 0x123456);
      canvas.dc.SetROP2(operation);
      drawLines(canvas.dc, {{0, 0}, {10, 0}, {9, -7}, {2, -3}});
      EXPECT_EQ(gfx::swapRedAndBlue(canvas.bitmap.pixel(3, 0)), result);
    }
  }
}

// Every kind of figure, with every kind of pen, leaves no trace when it is drawn twice.
TEST(Device, PaintsEachPixelOnceInOneCall) {
  Canvas canvas;
  canvas.dc.FillSolidRect({0, 0, 120, -120}, 0x123456);
  // Applying this operation twice with one color gives the former pixel back: not (not (p xor c)
  // xor c) is p.
  canvas.dc.SetROP2(R2_NOTXORPEN);
  CBrush brush(0x00FF7F);
  canvas.dc.SelectObject(&brush);
  int const dashes[] = {3, 4, 0, 2};
  CPen pens[] = {CPen(0, red), CPen(4, red), CPen(7, red), CPen(red, dashes)};
  CPoint const star[] = {{60, -5}, {90, -110}, {5, -40}, {115, -35}, {30, -100}};
  int const five = 5;
  std::function<void(CDC&)> const figures[] = {
      [&](CDC& dc) {
        drawLines(dc, {{3, -100}, {111, -9}});
      },
      [&](CDC& dc) { dc.Polygon(star, 5); },
      [&](CDC& dc) { dc.FillRgn(CRgn(star, &five, 1, WINDING), CBrush(blue)); },
      [&](CDC& dc) {
        dc.Rectangle({10, -100, 80, -20});
      },
      [&](CDC& dc) {
        dc.Ellipse({10, -100, 80, -20});
      },
      [&](CDC& dc) {
        dc.Arc({10, -100, 80, -20}, {0, 0}, {100, -20});
      },
      [&](CDC& dc) {
        dc.Pie({10, -100, 80, -20}, {0, 0}, {100, -20});
      },
      [&](CDC& dc) {
        dc.FrameRect({10, -100, 80, -20}, red);
      },
      [&](CDC& dc) {
        dc.BeginPath();
        dc.Polygon(star, 5);
        drawLines(dc, {{3, -100}, {111, -9}, {50, -50}});
        dc.EndPath();
        dc.StrokeAndFillPath();
      },
  };
  std::vector<std::uint8_t> const before = canvas.bitmap.bits;
  for (std::size_t figure = 0; figure < std::size(figures); ++figure)
    for (CPen& pen : pens) {
      canvas.dc.SelectObject(&pen);
      figures[figure](canvas.dc);
      // Without this check a figure that paints nothing would pass the next one.
      EXPECT_NE(canvas.bitmap.bits, before) << figure;
      figures[figure](canvas.dc);
      EXPECT_EQ(canvas.bitmap.bits, before) << figure;
    }
}

TEST(Device, PathsAreClippedAgainstTheRegion) {
  Canvas canvas;
  canvas.dc.SetWorldTransform({});
  // The rectangle has top and bottom exchanged, and the region takes it as the rows 2 to 7.
  canvas.dc.SelectClipRgn(CRgn(CRect{5, 8, 15, 2}));
  canvas.dc.BeginPath();
  drawLines(canvas.dc, {{4, 1}, {11, 1}, {4, 8}});
  canvas.dc.EndPath();
  // Between BeginPath and EndPath lines are only collected, so nothing has been painted.
  EXPECT_EQ(canvas.count(white), 120 * 120);
  canvas.dc.SelectClipPath();
  // The path is closed by itself and cut with the region selected before. In the rows 2 to 6 this
  // leaves 5, 4, 3, 2 and 1 pixels, the 15 that are counted below.
  EXPECT_EQ(canvas.dc.GetClipRgn().GetRgnBox(), (CRect{5, 2, 10, 7}));
  canvas.dc.FillSolidRect({0, 0, 120, 120}, red);
  EXPECT_EQ(canvas.count(red), 15);
  for (int x = 0; x < 20; ++x) drawLines(canvas.dc, {{x, 0}, {x, 20}});  // lines under a region of many rectangles
  EXPECT_EQ(canvas.count(black), 15);
  canvas.dc.SelectClipRgn(CRgn());
  EXPECT_FALSE(canvas.dc.GetClipRgn());
}

// Against the rules themselves, with numbers too large for shortcuts
TEST(Device, LinesAndAreasAreExactAtAnySize) {
  std::mt19937 random(1);
  Canvas canvas(40, 40);
  canvas.dc.SetWorldTransform({});
  for (int round = 0; round < 3000; ++round) {
    // Points near the bitmap, some far outside, and some so far that products of their differences
    // need 64 bits.
    int const reach = round % 3 == 0 ? 60 : round % 3 == 1 ? 5000 : 1 << 28;
    auto const pick = [&] {
      return CPoint{int(random() % reach) - reach / 2 + 20, int(random() % reach) - reach / 2 + 20};
    };
    CPoint const a = pick(), b = pick(), c = pick();
    canvas.clear();
    drawLines(canvas.dc, {a, b});
    std::int64_t const dx = std::int64_t(b.x) - a.x, dy = std::int64_t(b.y) - a.y;
    auto const isOnLine = [&](std::int64_t x, std::int64_t y) {
      bool const isSteep = std::abs(dy) > std::abs(dx);
      if (!isSteep) std::swap(x, y);  // y runs along the line, x across
      std::int64_t const along = isSteep ? dy : dx, across = isSteep ? dx : dy;
      // Counts the steps from a in the direction of the line. The pixel at the last step, b
      // itself, isn't painted.
      std::int64_t const step = (y - (isSteep ? a.y : a.x)) * (along < 0 ? -1 : 1), steps = std::abs(along);
      if (step < 0 || step >= steps) return false;
      // twice the distance, times the steps
      std::int64_t const off = 2 * ((x - (isSteep ? a.x : a.y)) * steps - step * across);
      // Half a pixel away counts on one side only, so each step has exactly one pixel and a tie
      // goes to the smaller coordinate.
      return -steps <= off && off < steps;
    };
    for (int y = 0; y < 40; ++y)
      for (int x = 0; x < 40; ++x) ASSERT_EQ(canvas.bitmap.pixel(x, y) == 0, isOnLine(x, y)) << x << ' ' << y;

    canvas.clear();
    CPoint const corners[] = {a, b, c, pick(), pick()};  // the outline may cross itself
    // Gives 3, 4, 5 and again 3 corners in turn, and only that many of the five are used.
    int const count = 3 + round % 4 % 3;
    canvas.dc.FillRgn(CRgn(corners, &count, 1, ALTERNATE), CBrush(black));
    auto const isInside = [&](std::int64_t x, std::int64_t y) {
      bool inside = false;
      for (int i = 0; i < count; ++i) {
        CPoint p = corners[i], q = corners[(i + 1) % count];
        if (p.y > q.y) std::swap(p, q);
        // Counts the edges at or to the left of the pixel; an odd number means inside. An edge
        // covers its upper row but not its lower one, so a corner between two edges isn't counted
        // twice and level edges don't count. A pixel right on an edge has passed it, and thus left
        // edges belong to the area and right ones don't.
        if (p.y <= y && y < q.y && (x - p.x) * (std::int64_t(q.y) - p.y) >= (y - p.y) * (std::int64_t(q.x) - p.x))
          inside = !inside;
      }
      return inside;
    };
    for (int y = 0; y < 40; ++y)
      for (int x = 0; x < 40; ++x) ASSERT_EQ(canvas.bitmap.pixel(x, y) == 0, isInside(x, y)) << x << ' ' << y;
  }
}

TEST(Device, KeepsWhatDoesntFitAtTheLastNumberThatDoes) {
  CDC dc;
  dc.SetWorldTransform({1, 0, 0, -1, 0, 0});
  dc.SetViewportOrg({10, -10});
  CPoint points[] = {{3, 4}, {INT_MAX, INT_MIN}, {INT_MIN, INT_MAX}};
  dc.LPtoDP(points, 3);
  EXPECT_EQ(points[0], (CPoint{13, -14}));
  // Turned round, INT_MIN is one more than an int can hold, but with the origin's -10 it fits:
  // INT_MAX + 1 - 10. So only the final sum may be cut off, not the steps before it.
  EXPECT_EQ(points[1], (CPoint{INT_MAX, INT_MAX - 9}));
  EXPECT_EQ(points[2], (CPoint{INT_MIN + 10, INT_MIN}));
}

// Nothing here has a picture worth checking; it must end, and stay inside the bitmap.
TEST(Device, SurvivesExtremeNumbers) {
  Canvas canvas(50, 30);
  int const numbers[] = {INT_MIN, INT_MIN + 1, -100000, -1, 0, 7, 100000, INT_MAX - 1, INT_MAX};
  std::mt19937 random(2);
  auto const pick = [&] { return numbers[random() % std::size(numbers)]; };
  auto const pickPoint = [&] { return CPoint{pick(), pick()}; };
  int const dashes[] = {INT_MAX, 1, 0, INT_MAX}, negative[] = {-5, -5};
  CPen pens[] = {CPen(), CPen(-3), CPen(2), CPen(INT_MAX), CPen(black, dashes), CPen(black, negative)};
  // Includes a scale that leaves the range of int, one that makes everything a point, and a turned
  // one whose offset isn't a number.
  XFORM const transforms[] = {
      {}, {1, 0, 0, -1, 0, 0}, {1e30f, 0, 0, -1e30f, 0, 0}, {0, 0, 0, 0, 0, 0}, {0.7f, 0.7f, -0.7f, 0.7f, 3, NAN}};
  for (int round = 0; round < 2000; ++round) {
    CDC& dc = canvas.dc;
    dc.SelectObject(&pens[random() % std::size(pens)]);
    dc.SetWorldTransform(transforms[random() % std::size(transforms)]);
    dc.SetViewportOrg(random() % 4 ? CPoint() : pickPoint());
    dc.SetROP2(random() % 2 ? R2_COPYPEN : R2_NOTXORPEN);
    CPoint const points[] = {pickPoint(), pickPoint(), pickPoint(), pickPoint(), pickPoint(), pickPoint()};
    CRect const rect{pick(), pick(), pick(), pick()};
    // Polygons with no corners and with a negative number of them stand between usable ones, whose
    // counts add up to the six points.
    int const counts[] = {3, 0, -1, 1, 2};
    drawLines(dc, {points[0], points[1], points[2]});
    dc.PolyPolygon(points, counts, 5);
    dc.Rectangle(rect);
    dc.Ellipse(rect);
    dc.Arc(rect, points[0], points[1]);
    dc.Pie(rect, points[0], points[1]);
    dc.FillSolidRect(rect, red);
    dc.FrameRect(rect, red);
    dc.FillRgn(CRgn(rect), CBrush(blue));
    // The bitmap is copied onto itself, so source and target may overlap.
    dc.StretchBlt(points[0].x, points[0].y, points[1].x, points[1].y, canvas.bitmap, rect,
                  random() % 2 ? SRCMIX : SRCAND);
    // The two letters take two widths from the pointer on. Starting at index 7 at most, they stay
    // within the nine numbers.
    dc.ExtTextOutW(points[0].x, points[0].y, u"ab", &numbers[random() % 8]);
    // The clip region changes in every fiftieth round and holds for the rounds between.
    if (round % 50) continue;
    CRgn region(points, counts, 5, ALTERNATE);
    region.CombineRgn(CRgn(rect), RGN_OR);
    dc.SelectClipRgn(region);
  }
}

TEST(Device, GivesBackWhatWasSelected) {
  Canvas canvas;
  CPen first(1, red), second(1, blue);
  CPen* const own = canvas.dc.SelectObject(&first);
  ASSERT_TRUE(own);
  EXPECT_EQ(canvas.dc.SelectObject(&second), &first);
  // Selecting no pen changes nothing: the next call still gives back the second one.
  EXPECT_EQ(canvas.dc.SelectObject(static_cast<CPen*>(nullptr)), nullptr);
  EXPECT_EQ(canvas.dc.SelectObject(own), &second);
  drawLines(canvas.dc, {{0, 0}, {5, 0}});
  EXPECT_EQ(canvas.count(black), 5);

  // A window may get another size while somebody draws into it.
  CWnd window(30, 30);
  CClientDC dc(&window);
  window.resize(10, 10);
  // The context must follow the window to its new size. The rectangle still has the old one and
  // has to be cut at 10 by 10.
  dc.FillSolidRect({0, 0, 30, 30}, red);
  EXPECT_EQ(window.picture.pixel(9, 9), 0xFF0000u);
  EXPECT_EQ(dc.SelectObject(&canvas.bitmap), &window.picture);
  // Unlike a pen, a bitmap can be taken away like this. The line that follows has nowhere to go,
  // and the canvas keeps its five black pixels.
  dc.SelectObject(static_cast<CBitmap*>(nullptr));
  dc.LineTo(50, 50);
  EXPECT_EQ(canvas.count(black), 5);
}

TEST(Device, RecordsCalls) {
  // While the inner record exists it takes the calls, and the outer one gets only those made after
  // its end.
  gfx::DeviceCallRecord outer;
  CDC dc;
  CPoint const points[] = {{1, 2}, {3, 4}, {5, 6}};
  int const three = 3, lengths[] = {3, 5, 3, 5};
  {
    gfx::DeviceCallRecord record;
    CPen pen(0x0000FF, lengths);
    dc.SelectObject(&pen);
    dc.MoveTo(10, -20);
    dc.LineTo(90, -20);
    dc.Polygon(points, 3);
    dc.GetWorldTransform();
    // Asking for the transform leaves no entry, and a single polygon appears as a PolyPolygon.
    EXPECT_EQ(record.take(), (std::vector<std::string>{"SelectPen(1, 255, 3, 5, 3, 5)", "MoveTo(10, -20)",
                                                       "LineTo(90, -20)", "PolyPolygon(1, 2, 3, 4, 5, 6)"}));
  }
  dc.SetWorldTransform({0.01f, 0, 0, -1, 0, 2.5f});
  dc.FillRgn(CRgn(points, &three, 1, ALTERNATE), CBrush(7));
  dc.SelectClipRgn(CRgn(CRect{5, 8, 1, 2}));
  dc.SelectClipRgn(CRgn());
  dc.SetROP2(R2_MASKPEN);
  // Numbers appear in their short form, 0.01 and not the float's exact value, and the clip
  // rectangle with its corners in order.
  EXPECT_EQ(outer.take(),
            (std::vector<std::string>{"SetWorldTransform(0.01, 0, 0, -1, 0, 2.5)", "FillRgn(7, 1, 2, 3, 4, 5, 6)",
                                      "SelectClipRgn(1, 2, 5, 8)", "SelectClipRgn()", "SetROP2(9)"}));
}

}
