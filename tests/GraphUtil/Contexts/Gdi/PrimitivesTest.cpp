/*
 * Checks which device calls the GDI context makes for lines, polylines, regions, boxes, points and
 * arcs, and how much ink they leave. The fixture's record() runs a drawing against one sheet and
 * returns the calls as text, so that an expectation can name them to the pixel; where the exact
 * calls don't matter, pixels are counted or two bitmaps compared. Color, width, line pattern,
 * clipping and view stay set in the context until something changes them, so the order of steps
 * within a test counts.
 */
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "examples/house/views/ClipPlanes.h"
#include "gensrc/DebugModes.h"
#include "platform/gdi/DeviceCallRecord.h"
#include "tests/GraphUtil/Contexts/Gdi/Sheet.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostTest.h"
#include <random>

namespace {

// A double[3] can't be assigned, so the three coordinates are copied into the element that
// extend() appends.
Arr<double[3]> points(std::initializer_list<XYZ> list) {
  Arr<double[3]> result;
  for (XYZ const& p : list) std::copy_n(p.data(), 3, *result.extend());
  return result;
}

// What the device is told to draw, without the selection of pens
class GdiPrimitives : public HostTest {
protected:
  // The record is set up before draw runs and emptied after it. Each call that is kept ends in a
  // line break, so a drawing that makes none gives an empty string.
  template<class Draw> std::string record(Draw const& draw) {
    gfx::DeviceCallRecord record;
    draw(*sheet.context.output());
    std::string calls;
    for (std::string const& call : record.take())
      if (!call.starts_with("SelectPen")) calls += call + "\n";
    return calls;
  }
  std::string recordLine(XYZ const& p0, XYZ const& p1) {
    return record([&](GOutput& output) { output.drawLine(p0.data(), p1.data(), nullptr); });
  }
  std::string recordPolyline(std::initializer_list<XYZ> list, bool filled) {
    return record([&](GOutput& output) { output.drawPolyline(points(list), nullptr, nullptr, filled); });
  }
  // Arcs go through the context and not its output, because the choice between one device call and
  // a row of points is part of what is tested.
  std::string recordArc(GArc const& arc) {
    return record([&](GOutput&) { sheet.context.drawRenderNode(GArcRenderNode(&arc)); });
  }
  // In the plane of the sheet, counter-clockwise
  static GArc arc(double x, double y, double radius, double from, double to, bool filled = false) {
    // Radians from the x axis towards the y axis: 0 to pi / 2 runs from the point right of the
    // centre to the one above it.
    double const range[2] = {from, to};
    XYZ const vecs[2] = {{1, 0, 0}, {0, 1, 0}};
    GArc result(XYZ(x, y, 0), radius, vecs, range, -1);
    result.setFilled(filled);
    return result;
  }
  static GArc circle(double x, double y, double radius, bool filled = false) {
    GArc result(XYZ(x, y, 0).data(), XYZ(0, 0, 1).data(), XYZ(1, 0, 0).data(), radius, -1);
    result.setFilled(filled);
    return result;
  }
  // The clip rectangle takes in the upper 100 of the 200 rows. The limits to which lines are cut
  // in the tests lie 300 pixels beyond the whole sheet: x from -300 to 500, y from -500 to 300.
  Sheet sheet{200, 200, nullptr, {0, 0, 200, 100}};
};

TEST_F(GdiPrimitives, DrawsLinesAsFarAsTheyAreNearTheView) {
  // The counter is static, so it has to be cleared first. It also counts the two lines below that
  // draw nothing, which is why four calls make 4.
  GContext::clearNumDrawnLines();
  // A point goes to the pixel that holds it: x is rounded down and y up, so -4.5 gives -4. A hair
  // below a whole number counts as that number: 2.9999999999 gives 3.
  EXPECT_EQ(recordLine({2.9999999999, -4.5, 0}, {20, -4.5, 7}), "MoveTo(3, -4)\nLineTo(20, -4)\n");
  // The line falls half a pixel over two million columns. In the part that is kept y is about
  // -50.25, so both ends come to -50.
  EXPECT_EQ(recordLine({-1e6, -50, 0}, {1e6, -50.5, 0}), "MoveTo(-299, -50)\nLineTo(500, -50)\n");
  EXPECT_EQ(recordLine({0, 301, 0}, {20, 301, 0}), "");
  EXPECT_EQ(recordLine({0, std::nan(""), 0}, {20, 10, 0}), "");
  EXPECT_EQ(GContext::getNumDrawnLines(), 4);
  // LineTo() leaves out its end point, so equal ends would show nothing. The end is therefore
  // moved one pixel on, from 7 to 8.
  EXPECT_EQ(recordLine({7, -4.5, 0}, {7, -4.5, 0}), "MoveTo(7, -4)\nLineTo(8, -4)\n");  // a dot
}

TEST_F(GdiPrimitives, DrawsEachSegmentOfAPolyline) {
  // The third side lies wholly above the limit of 300 and makes no call. Its neighbours are cut at
  // 300, so the last one has to begin with a MoveTo() of its own.
  EXPECT_EQ(recordPolyline({{1, 0, 0}, {5, 0, 0}, {5, 900, 0}, {9, 900, 0}, {9, 0, 0}}, false),
            "MoveTo(1, 0)\nLineTo(5, 0)\nMoveTo(5, 0)\nLineTo(5, 300)\nMoveTo(9, 300)\nLineTo(9, 0)\n");
  // Those within a pixel are left out, but not a dot.
  EXPECT_EQ(recordPolyline({{1, 0, 0}, {1.2, 0, 0}, {5, 0, 0}, {5, -0.3, 0}, {5.9, 0, 0}}, false),
            "MoveTo(1, 0)\nLineTo(5, 0)\n");
  // All three points fall into column 1, so no side would be left. One pair of calls to the same
  // pixel remains, or the polyline would vanish.
  EXPECT_EQ(recordPolyline({{1, 0, 0}, {1.2, 0, 0}, {1.9, 0, 0}}, false), "MoveTo(1, 0)\nLineTo(1, 0)\n");
  // Recorded without the fixture's record(), which would hide the selection of pens. The color
  // node makes no call either: a pen is selected when there is something to draw.
  gfx::DeviceCallRecord calls;
  sheet.context.drawRenderNode(GColorRenderNode(0x0000FF));
  sheet.context.output()->drawPolyline(points({{1, 2, 0}}), nullptr, nullptr, true);
  sheet.context.output()->drawPolyline({}, nullptr, nullptr, false);
  EXPECT_TRUE(calls.take().empty());  // not even a pen
}

// Sides run straight up, across or aslant; some are shorter than a pixel, others leave the sheet.
TEST_F(GdiPrimitives, DrawsAPolylineAsItsSides) {
  // The fixed seed gives the same polylines on every run, so the round named in a failure can be
  // repeated.
  std::mt19937 random(1);
  int numInked = 0;
  for (int round = 0; round < 300; ++round) {
    Sheet whole, sides;
    XYZ corner(random() % 200, -double(random() % 200), 0);
    Arr<double[3]> polyline = points({corner});
    for (int i = random() % 8; i >= 0; --i) {
      // Without the cast to int the subtraction would be unsigned and wrap below zero. Lengths run
      // from -200 to 199; about one in four is multiplied by 0.004 and so comes to 0.8 of a pixel
      // at most.
      double const length = (int(random() % 400) - 200) * (random() % 4 ? 1 : 0.004);
      constexpr XYZ directions[] = {{1, 0, 0}, {0, 1, 0}, {1, 0.3, 0}};
      XYZ const next = corner + length * directions[random() % 3];
      sides.drawLine(corner, next);
      std::copy_n(next.data(), 3, *polyline.extend());
      corner = next;
    }
    whole.context.output()->drawPolyline(polyline, nullptr, nullptr, false);
    // Two blank sheets would be equal as well, so the ink is summed up to prove that the
    // comparison had something to compare.
    numInked += whole.countInk();
    EXPECT_TRUE(whole.image.getBitmap()->bits == sides.image.getBitmap()->bits) << round;
  }
  EXPECT_GT(numInked, 30000);
}

TEST_F(GdiPrimitives, FillsPolygonsAndRegions) {
  sheet.context.drawRenderNode(GColorRenderNode(0x0000FF));
  auto const drawRegion = [](GOutput& output) {
    constexpr double noise = 1e-12;  // of a wall at whole inches, say
    // The first list says how many points each loop has: 4 for the outer square, 3 for the
    // triangle, 4 for the inner square.
    output.drawRegion({4, 3, 4}, points({{2, -2, 0},
                                         {30, -2, 0},
                                         {30 - noise, -30 + noise, 0},
                                         {2, -30, 0},
                                         {0, 99, 0},
                                         {5, 99, 0},
                                         {5, 90, 0},
                                         // the triangle lies outside
                                         {9, -9, 0},
                                         {20, -9, 0},
                                         {20, -20, 0},
                                         {9, -20, 0}}));
  };
  std::string const corners = "2, -2, 30, -2, 30, -30, 2, -30, 9, -9, 20, -9, 20, -20, 9, -20)\n";
  EXPECT_EQ(record(drawRegion), "FillRgn(255, " + corners);
  // The square from 2 to 30 less the one from 9 to 20: 784 - 121 = 663 pixels. Both loops run the
  // same way round, so the hole comes from counting crossings and not from their direction.
  EXPECT_EQ(sheet.countInk(), 28 * 28 - 11 * 11);
  // With this mode on the same corners go out as a PolyPolygon(), which needs its brush selected
  // first and white put back afterwards. The mode stays on for the rest of the test.
  DebugModes::GfxUseNewMethodForPolygonsDrawing.set(true);
  EXPECT_EQ(record(drawRegion), "SelectBrush(255)\nPolyPolygon(" + corners + "SelectBrush(16777215)\n");
  EXPECT_EQ(record([](GOutput& output) { output.drawRegion({3}, points({{0, 99, 0}, {5, 99, 0}, {5, 90, 0}})); }), "");
  // cut a little outside of the view, where its outline goes on
  EXPECT_EQ(record([](GOutput& output) {
              // The long side climbs one pixel for two across, so at the cut x = -2 it has come
              // from -50 to -50 + 48 / 2 = -26, which becomes a new corner.
              output.drawRegion({3}, points({{-50, -50, 0}, {50, -50, 0}, {50, 0, 0}}));
            }),
            "SelectBrush(255)\nPolyPolygon(50, -50, 50, 0, -2, -26, -2, -50)\nSelectBrush(16777215)\n");

  // A filled polyline goes through a path, whose points lie one row higher than those of a region:
  // -2 becomes -1. The last side needs no LineTo(), since StrokeAndFillPath() closes open figures.
  EXPECT_EQ(recordPolyline({{2, -2, 0}, {9, -2, 0}, {9, -8, 0}}, true),
            "BeginPath()\nMoveTo(2, -1)\nLineTo(9, -1)\nLineTo(9, "
            "-7)\nEndPath()\nSelectBrush(255)\nStrokeAndFillPath()\nSelectBrush(16777215)\n");
  EXPECT_EQ(recordPolyline({{2, 302, 0}, {9, 302, 0}, {9, 308, 0}}, true), "");
}

TEST_F(GdiPrimitives, DrawsBoxesAndPoints) {
  sheet.context.drawRenderNode(GColorRenderNode(0x0000FF));
  auto const drawBox = [&](Outline const& box) { return record([&](GOutput& output) { output.drawOutline(box); }); };
  EXPECT_EQ(drawBox({{2.5, -9.5, 0}, {8.5, -2.5, 3}}),
            "MoveTo(2, -9)\nLineTo(8, -9)\nLineTo(8, -2)\nLineTo(2, -2)\nLineTo(2, -9)\n");
  // A box that is too large is pulled in to the limits, so its outline stays closed and its
  // coordinates small.
  EXPECT_EQ(drawBox({{-1e5, -1e5, 0}, {1e5, 1e5, 3}}),
            "MoveTo(-300, -500)\nLineTo(500, -500)\nLineTo(500, 300)\nLineTo(-300, 300)\nLineTo(-300, -500)\n");
  EXPECT_EQ(drawBox(Outline()), "");

  auto const drawPoint = [&](XYZ const& p) { return record([&](GOutput& output) { output.drawPoint(p.data()); }); };
  GLineWidthRenderNode width(6, true, false, false);
  sheet.context.drawRenderNode(width);
  // A width of 6 reaches 3 pixels to either side of the point: 7 to 13 across.
  EXPECT_EQ(drawPoint({10, -10, 0}), "FillEllipse(7, -13, 13, -7, 255)\n");
  // Changing the node does nothing by itself; the context has to be given it again before it draws
  // square points.
  width.setRoundLinesEnd(false);
  sheet.context.drawRenderNode(width);
  // The square would begin at 1 - 3 = -2 and is cut to the edge of the sheet at 0. Around x = -9
  // it would end at -6, so nothing is left to draw.
  EXPECT_EQ(drawPoint({1, -10, 0}), "SelectBrush(255)\nRectangle(0, -13, 4, -7)\nSelectBrush(16777215)\n");
  EXPECT_EQ(drawPoint({-9, -10, 0}), "");
}

TEST_F(GdiPrimitives, DrawsArcsInOneCall) {
  sheet.context.drawRenderNode(GColorRenderNode(0x0000FF));
  double const pi = std::numbers::pi;
  auto const withBrush = [](std::string const& brush, std::string const& call) {
    return "SelectBrush(" + brush + ")\n" + call + "\nSelectBrush(16777215)\n";
  };
  std::string const hollow = "16777216";
  // The box is rounded to the nearest pixel: 89.8 to 90, 110.6 to 111, 60.4 to 60 and 39.6 to 40.
  EXPECT_EQ(recordArc(circle(100.2, 50, 10.4)), withBrush(hollow, "Ellipse(90, 60, 111, 40)"));
  EXPECT_EQ(recordArc(circle(100.2, 50, 10.4, true)), withBrush("255", "Ellipse(90, 60, 111, 40)"));
  // A sweep of one full turn counts as a circle wherever it starts, so no Pie() with two equal
  // ends is made.
  EXPECT_EQ(recordArc(arc(100, 50, 10, 1, 1 + 2 * pi, true)), withBrush("255", "Ellipse(90, 60, 110, 40)"));
  // Counter-clockwise on the page: the device turns the other way
  EXPECT_EQ(recordArc(arc(100, 50, 10, 0, pi / 2)), withBrush(hollow, "Arc(90, 60, 110, 40, 100, 60, 110, 50)"));
  // The quarter runs from (110, 50) to (100, 60), but its end is named first, which makes up for
  // the opposite sense of the device.
  EXPECT_EQ(recordArc(arc(100, 50, 10, 0, pi / 2, true)), withBrush("255", "Pie(90, 60, 110, 40, 100, 60, 110, 50)"));
  // The same seen from behind
  SheetView behind(1, {0, 0, -1});
  // From behind x is mirrored, so the centre at -100 shows at 100 and the arc runs clockwise on
  // the page. Its start (90, 50) then comes first, without a swap.
  sheet.viewport->setGView(&behind);
  EXPECT_EQ(recordArc(arc(-100, 50, 10, 0, pi / 2)), withBrush(hollow, "Arc(90, 60, 110, 40, 90, 50, 100, 60)"));
  sheet.viewport->setGView(&sheet.view);
  EXPECT_EQ(recordArc(circle(1600, 50, 10)), "");  // too far away
  GArc damaged = arc(100, 50, 10, 0, 2);           // its ends lie beyond all pixels, on both sides
  // Axes of this length times the radius of 10 give coordinates near 1e16, far more than an int
  // holds. The test asks no more than that something is still drawn.
  damaged.setVecs(XYZ(1e15, 0, 0).data(), XYZ(0, 1e15, 0).data(), nullptr);
  EXPECT_NE(recordArc(damaged), "");
}

TEST_F(GdiPrimitives, DrawsOtherArcsFromPoints) {
  sheet.context.drawRenderNode(GColorRenderNode(0x0000FF));
  auto const startsWith = [](std::string const& text, std::string const& start) { return text.starts_with(start); };
  // A radius of 1.5 is too small for a call of its own, and the one of 1100 below too large.
  EXPECT_PRED2(startsWith, recordArc(circle(100, -50, 1.5)), "MoveTo");
  EXPECT_PRED2(startsWith, recordArc(arc(100, -50, 1100, 0, 1, true)), "FillRgn(255");
  // Seen along this direction the circle becomes an ellipse with slanting axes, which Ellipse()
  // can't draw, as its box is upright.
  SheetView oblique(1, {1, 1, 1});
  sheet.viewport->setGView(&oblique);
  EXPECT_PRED2(startsWith, recordArc(circle(0, 0, 10)), "MoveTo");
  EXPECT_TRUE(recordArc(arc(0, 0, 10, 0, 1, true)).ends_with(", 0, 0)\n")) << "a sector has its tip in the centre";
  sheet.viewport->setGView(&sheet.view);
  sheet.context.drawRenderNode(GLinePatternRenderNode(ElementId(7), {5, 5}));
  EXPECT_PRED2(startsWith, recordArc(circle(100, -50, 10)), "MoveTo");
  // A filled circle has no use for the dashes, so it still goes out as one Ellipse().
  EXPECT_PRED2(startsWith, recordArc(circle(100, -50, 10, true)), "SelectBrush(255)\nEllipse");
  sheet.view.setTesselationScale(1e-10);
  // The calls are ignored here; what counts is that the scale is refused with a report.
  recordArc(circle(100, -50, 1e11, true));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GContextStdGdi: Invalid GView\n");
}

// Their ends fall into one pixel, or next to each other: the device alone would draw all of the circle, or nearly
// nothing.
TEST_F(GdiPrimitives, TellsShortArcsFromNearlyWholeCircles) {
  for (double from = 0; from < 6.2; from += 0.1) {
    // The sheet is cleared before every arc, so the count is that of one arc alone.
    auto const count = [&](double sweep, bool filled) {
      sheet.context.clearBackground({0, 0, 200, 200}, 0xFFFFFF);
      recordArc(arc(50.3, -50.4, 40, from, from + sweep, filled));
      return sheet.countInk();
    };
    // A sweep of 0.03 at a radius of 40 is 1.2 pixels long. Its counterpart covers nearly all of
    // the circle.
    EXPECT_LE(count(0.03, false), 4) << from;
    EXPECT_GE(count(2 * std::numbers::pi - 0.03, false), 220) << from;
    // The sector itself has about 24 pixels of area, but its two sides of 40 pixels leave ink as
    // well.
    EXPECT_LE(count(0.03, true), 130) << from;
    EXPECT_GE(count(2 * std::numbers::pi - 0.03, true), 4800) << from;
  }
}

// By the device alone, from points, and as all contexts get them
TEST_F(GdiPrimitives, FillsSectorsAndFromOneTurnOnTheWholeCircle) {
  SheetView facing, oblique(1, {0, -1, 2}), clipped;
  // The box holds the whole sheet, so nothing is cut away, yet the arcs have to take the way
  // through the clipper.
  Arr<double[3]> const planes = ClipPlanes::box({0, -200, -1}, {200, 0, 1});
  clipped.setModelClipper(new GViewModelClipper(planes, new ClipPlanes(planes)));
  constexpr double radius = 40;
  for (SheetView* const view : {&facing, &oblique, &clipped}) {
    sheet.viewport->setGView(view);
    GClippingRenderNode clipping;
    clipping.setModelClipping(view == &clipped);
    sheet.context.drawRenderNode(clipping);
    // The view leans by an angle whose cosine is 2 / sqrt(5) = sqrt(0.8), and the visible area
    // shrinks by that factor.
    double const slant = view == &oblique ? std::sqrt(0.8) : 1;
    for (double const sweep : {1.5, 4.5, 9.0, 15.0}) {
      sheet.context.clearBackground({0, 0, 200, 200}, 0xFFFFFF);
      GArc sector = arc(100, -50, radius, 1, 2, true);
      // The sector starts with a sweep of 1, so adding sweep - 1 gives the one wanted, also beyond
      // a full turn: 9 and 15 have to fill the circle once.
      sector.changeAngle(sweep - 1);
      recordArc(sector);
      // The area of a sector is sweep * radius * radius / 2, so dividing the ink by the rest gives
      // back the sweep.
      EXPECT_NEAR(sheet.countInk() / (slant * radius * radius / 2), std::min(sweep, 2 * std::numbers::pi), 0.3)
          << slant;
    }
  }
  sheet.viewport->setGView(&sheet.view);
}

TEST_F(GdiPrimitives, KeepsTheDashesOfScreenSizedPens) {
  sheet.view.setPageToMMScale(25.4 / 48);  // the sheet is shown twice as large as it is
  auto const drawDashes = [&](double length, bool isScreenSized) {
    sheet.context.drawRenderNode(GLinePatternRenderNode(ElementId(7), {length, length}, 0, isScreenSized));
    // Single lines and polylines are both drawn, as their dashes have to agree on either way.
    return recordLine({0, -50, 0}, {150, -50, 0}) + recordPolyline({{0, -50, 0}, {50, -50, 0}, {150, -50, 0}}, false);
  };
  // Twenty pixels of the screen are ten of the sheet when it is shown at twice its size.
  EXPECT_EQ(drawDashes(20, true), drawDashes(10, false));
}

TEST_F(GdiPrimitives, DrawsSmallerWhatIsFartherAway) {
  SheetView perspective(1, {0, 0, 1}, 1000);
  sheet.viewport->setGView(&perspective);
  GArc distant = circle(0, 0, 40);
  // Halved by the distance, the centre comes to x = 50 and the radius to 20, hence 30 to 70
  // across.
  distant.setCenter(XYZ(100, -100, -1000).data());  // twice as far away as the plane where a foot is a pixel
  EXPECT_EQ(recordArc(distant), "SelectBrush(16777216)\nEllipse(30, -29, 70, -69)\nSelectBrush(16777215)\n");
  EXPECT_EQ(recordPolyline({{20, -20.5, 0}, {100, -101, -1000}}, false), "MoveTo(20, -20)\nLineTo(50, -50)\n");
}

TEST_F(GdiPrimitives, ClipsLinesAndArcsWithTheModel) {
  Arr<double[3]> const planes = ClipPlanes::box({10, -90, -1}, {60, -10, 1});
  sheet.view.setModelClipper(new GViewModelClipper(planes, new ClipPlanes(planes)));
  GClippingRenderNode clipping;
  clipping.setModelClipping(true);
  auto const drawBoth = [&] {
    sheet.context.clearBackground({0, 0, 200, 200}, 0xFFFFFF);
    GArc const round = circle(60, -50, 20);
    sheet.context.drawRenderNode(GArcRenderNode(&round));
    sheet.drawLine({0, -50, 0}, {150, -50, 0});
    int rightOfBox = 0;
    for (int y = 0; y < 200; ++y)
      for (int x = 61; x < 200; ++x) rightOfBox += (sheet.image.getBitmap()->pixel(x, y) & 0xFFFFFF) == 0;
    return rightOfBox;
  };
  // The clipper in the view has no effect until the clipping node below turns it on.
  EXPECT_GT(drawBoth(), 100);
  sheet.context.drawRenderNode(clipping);
  EXPECT_EQ(drawBoth(), 0);
  EXPECT_GT(sheet.countInk(), 80);
}

TEST_F(GdiPrimitives, LeavesOutLinesThatFail) {
  // Throws as soon as the viewport is asked for. The exception must not leave the output, but end
  // in one report per primitive.
  struct Failing : GContextStdGdi {
    Failing(CDC* dc, GView* view) : GContextStdGdi(dc), view(view) {}
    GView* getGView() const override { return view; }
    GContextViewportInfo const& getViewportInfo() const override { throw std::bad_alloc(); }
    GView* view;
  } failing(sheet.context.getDC(), &sheet.view);
  XYZ const ends[2] = {{0, 0, 0}, {9, -9, 0}};
  failing.output()->drawLine(ends[0].data(), ends[1].data(), nullptr);
  failing.output()->drawPolyline(points({ends[0], ends[1]}), nullptr, nullptr, false);
  EXPECT_EQ(host.takeReports(),
            "5 GraphUtil/GContextStdGdi: Exception in GContextStdGdi::drawSolidLine().\n"
            "5 GraphUtil/GContextStdGdi: Exception in GContextStdGdi::drawPolyLine().\n");
}

TEST_F(GdiPrimitives, DrawsTheSameFromARecording) {
  double const pi = std::numbers::pi;
  GArc const arcs[] = {circle(50, -50, 30), arc(80, -60, 20, 1, 4, true), arc(120, -60, 30, 0, pi)};
  XYZ const ends[2] = {{3, -4, 0}, {180, -90, 0}};
  GLine const line(ends, -1);
  auto const draw = [&](GContext& context) {
    context.drawRenderNode(GLineRenderNode(&line));
    context.drawRenderNode(GColorRenderNode(0x0000FF));
    context.drawRenderNode(GLineWidthRenderNode(3, true, false, false));
    for (GArc const& each : arcs) context.drawRenderNode(GArcRenderNode(&each));
    context.drawRenderNode(GLinePatternRenderNode(ElementId(7), {10, 4, 2, 4}));
    context.drawRenderNode(GLineRenderNode(&line));
  };
  draw(sheet.context);
  // It needs the same size and clip rectangle as the fixture's sheet, or the bitmaps could differ
  // for other reasons.
  Sheet replayed(200, 200, nullptr, {0, 0, 200, 100});
  replayed.context.getGeomContext()->openSaveStorage(&replayed.context);
  draw(replayed.context);
  Owner<GRenderNodeStorage> const recording = replayed.context.getGeomContext()->closeSaveStorage(&replayed.context);
  // While the storage is open the nodes are kept and not drawn, so the sheet is still white.
  EXPECT_EQ(replayed.countInk(), 0);
  replayed.context.drawStorage(recording.get());
  EXPECT_GT(sheet.countInk(), 1000);
  EXPECT_EQ(replayed.image.getBitmap()->bits, sheet.image.getBitmap()->bits);
}

TEST_F(GdiPrimitives, DrawsLinesAndArcsWithoutAllocation) {
  GArc const open = arc(50, -50, 20, 0, 2), pie = arc(60, -50, 20, 1, 5, true), whole = circle(50, -50, 20);
  auto const draw = [&] {
    // The colors alternate so that changing pens and brushes is part of what is measured.
    for (COLORREF color : {0, 255, 0, 255}) {
      sheet.context.drawRenderNode(GColorRenderNode(color));
      sheet.drawLine({0, -50, 0}, {150, -70, 0});
      for (GArc const* each : {&open, &pie, &whole}) sheet.context.drawRenderNode(GArcRenderNode(each));
    }
  };
  // The first run may allocate what is kept for later; the second must do without. A new line
  // pattern needs such a first run again.
  draw();
  EXPECT_EQ(gfx::countAllocations(draw), 0u);
  sheet.context.drawRenderNode(GLinePatternRenderNode(ElementId(7), {10, 4, 2, 4}));
  draw();
  EXPECT_EQ(gfx::countAllocations(draw), 0u);
}

}
