/*
 * Draws lines, areas, meshes, texts, images and point clouds with a depth context into a picture
 * of 800 x 600 pixels and checks what is seen, mostly by single pixels and by counts of a colour.
 * A test sets draw, and prepare where the viewport needs settings, calls update, which runs them,
 * and then reads the pixels. Many tests draw a scene twice, with and without something that should
 * make no difference, and compare the counts. Drawing colours have red in the lowest byte, pixels
 * have blue there. The last tests run in processes of their own, because they end the process or
 * need a device that isn't open yet.
 */
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/Text/GText.h"
#include "GNodes/Text/GTextHolder.h"
#include "GraphUtil/Contexts/GContextPointCloudDrawInfo.h"
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/Display/GOverlayImage.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "examples/house/views/ClipPlanes.h"
#include "platform/diagnostics/Log.h"
#include "platform/gdi/RasterImage.h"
#include "platform/geometry/Outline.h"
#include "platform/pointclouds/PointClouds.h"
#include "platform/services/HostState.h"
#include "platform/services/Options.h"
#include "tests/extensions/opengl/Drawing.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestMeshes.h"
#include "tests/support/TestTexts.h"
#include <cstdlib>
#include <iostream>
#include <numbers>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// The window shows 66.7 x 50 feet round the origin, 12 pixels a foot. Tests ask for pixels at known points: columns
// from the left, rows from the top.

namespace {

constexpr std::uint32_t white = 0xFFFFFF, red = 0xFF0000, green = 0x00FF00, blue = 0x0000FF;  // pixels: 0xTTRRGGBB

class GlContextTest : public HostTest {
protected:
  // Another name for the member of picture, so that assigning it changes what the next update
  // draws. Binding it before picture is constructed is fine, as nothing is read through it yet.
  std::function<void(GContextZBuffer&)>& draw = picture.draw;
  std::uint32_t pixel(int x, int y) { return picture.pixel(x, y); }

  WindowView view;
  // Comes after view, whose address it keeps: members are destroyed in reverse order, so the view
  // outlives it.
  DepthPicture picture{&view};
};

// Letters of two feet, from the origin on
Owner<GText> makeLargeText(char const* letters = "HHHHHHHH") {
  return Owner<GText>(new GText(letters, 2. / 96, 1. / 96, 0, nullptr, nullptr, 0, true, false, false, 0, 1));
}
void drawText(GContext& context, GText const& text) {
  // The reference keeps the holder alive until the node has been drawn.
  RefPtr<GTextHolder> const holder = new GTextHolderConst(&text);
  context.drawRenderNode(GTextRenderNode(holder.get(), nullptr));
}

TEST_F(GlContextTest, DrawsLinesAsWideAsTheirPen) {
  draw = [](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(redColor));
    line(context, {-10, 0, 0}, {10, 0, 0});
    context.drawRenderNode(GLineWidthRenderNode(5, true, false, false));
    line(context, {0, 10, 0}, {0, 20, 0});
    // Runs at 45 degrees, so a row cuts it along 5 times the square root of 2, about 7 pixels,
    // though across it is only 5 wide.
    line(context, {10, 5, 0}, {20, 15, 0});
    context.output()->drawPoint(XYZ(-20, 10, 0).data());
    context.drawRenderNode(GLineWidthRenderNode(1.6f, true, false, false));
    // They are 12.25 pixels apart, so they lie at 0, 0.25, 0.5 and 0.75 within their pixel rows.
    // Each must still give one red pixel in column 400, which makes the four that are counted.
    for (int i = 0; i < 4; ++i) line(context, {-10, -5 - i * 12.25 / 12, 0}, {10, -5 - i * 12.25 / 12, 0});

    GLineWidthRenderNode mayBeThin(5, true, false, false);
    // The pen only allows thin lines. The context decides: the line drawn before setThinLines
    // keeps its 5 pixels, the one after it shrinks to one.
    mayBeThin.setGlobalThin(true);
    context.drawRenderNode(mayBeThin);
    line(context, {20, -10, 0}, {20, -20, 0});
    context.setThinLines(true);
    line(context, {25, -10, 0}, {25, -20, 0});
  };
  picture.update();
  EXPECT_EQ(picture.count(red, {400, 350, 401, 600}), 4);  // wherever in a pixel they lie
  // between two pixels: the upper one
  for (int y : {298, 299, 300}) EXPECT_EQ(pixel(400, y), y == 299 ? red : white) << y;
  // The line reaches from column 280 to 520. A pixel or so at its ends is left open, but it
  // mustn't reach farther.
  EXPECT_EQ(pixel(281, 299), red);
  EXPECT_EQ(pixel(518, 299), red);
  EXPECT_EQ(pixel(278, 299), white);
  EXPECT_EQ(picture.count(red, {390, 120, 410, 121}), 5);
  EXPECT_EQ(picture.count(red, {570, 180, 590, 181}), 7);  // the diagonal one. Across it is 5 pixels wide, too
  EXPECT_EQ(picture.count(red, {150, 180, 170, 181}), 5);  // the point
  EXPECT_EQ(picture.count(red, {630, 480, 650, 481}), 5);  // may be thin
  EXPECT_EQ(picture.count(red, {690, 480, 710, 481}), 1);  // is
}

TEST_F(GlContextTest, DrawsThinLinesAsThinAtEverySlope) {
  XYZ const ends[] = {{10, 10, 0}, {-10, 10, 0}, {-9, 10, 0}, {10, 7, 0}, {4, -10, 0}};
  for (XYZ const& end : ends) {
    draw = [&](GContextZBuffer& context) {
      context.drawRenderNode(GColorRenderNode(redColor));
      line(context, {}, end);
      // A line without length still has to leave one pixel. It lies in column 160, left of the
      // others, which begin at column 280 at the earliest, so both can be counted apart.
      line(context, {-20, 0, 0}, {-20, 0, 0});  // a dot
    };
    picture.update();
    // One pixel for each column or row along the longer direction: the end (10, 7) gives 120
    // pixels, not the 146 of its true length.
    EXPECT_NEAR(picture.count(red, {200, 0, 800, 600}), 12 * std::max(std::abs(end.x), std::abs(end.y)), 1)
        << end.x << " " << end.y;
    EXPECT_EQ(picture.count(red, {0, 0, 200, 600}), 1);
  }
}

TEST_F(GlContextTest, DrawsCirclesThatLookRound) {
  constexpr double radius = 56;
  for (double const pixelsPerFoot : {23, 6144}) {  // the second: five times as large as they are
    WindowView near(pixelsPerFoot);
    DepthPicture other(&near);
    // The radius is given in feet but is 56 pixels in both views, so the same bounds hold however
    // large the scale is.
    GArc const circle(XYZ().data(), XYZ(0, 0, 1).data(), XYZ(1, 0, 0).data(), radius / pixelsPerFoot, -1);
    other.draw = [&](GContextZBuffer& context) { context.drawRenderNode(GArcRenderNode(&circle)); };
    other.update();
    double flattest = 0;  // how far a side lies inside the circle
    for (int y = 0; y < 600; ++y)
      for (int x = 0; x < 800; ++x)
        if (other.pixel(x, y) == 0) flattest = std::max(flattest, radius - std::hypot(x + 0.5 - 400, y + 0.5 - 300));
    // Would stay 0 if nothing had been drawn, and then the bound below would say nothing.
    EXPECT_GT(flattest, 0) << pixelsPerFoot;
    EXPECT_LT(flattest, 1) << pixelsPerFoot;
  }
}

TEST_F(GlContextTest, DrawsRectanglesToThePixelAsFlatContexts) {
  for (float const width : {1, 2, 3}) {
    auto const drawAll = [=](GContext& context) {
      context.drawRenderNode(GLineWidthRenderNode(width, true, false, false));
      // The ends are at columns -200 and 1000, so both contexts have to cut the line at the
      // borders.
      line(context, {-50, 22, 0}, {50, 22, 0});            // beyond the borders
      // Lies at row 600.3, just under the last row. Only a wide pen reaches into the picture from
      // there.
      line(context, {-30, -25.025, 0}, {30, -25.025, 0});  // half of them, if they are wide
      line(context, {33.358, -20, 0}, {33.358, 20, 0});
      // Only 0.12 pixels high: whether such a sliver shows at all depends on the rule for pixels
      // that are partly covered.
      Arr<double[3]> const hair = rectangle({-30, 23, 0}, {30, 23.01, 0});
      context.output()->drawPolyline(hair, nullptr, nullptr, true);
      for (int i = 0; i < 100; ++i) {
        constexpr double pixel = 1. / 12;  // their corners lie on the border between two, or somewhere in one
        // Ten by ten rectangles, moved by eighths of a pixel to the right and sevenths upwards. As
        // 8 and 7 have no common divisor, 56 different places within a pixel occur, those exactly
        // on a border among them.
        XYZ const low(i % 10 * 6 - 30 + i % 8 * pixel / 8, i / 10 * 4 - 20 + i % 7 * pixel / 7, 0),
            high = low + XYZ(4, 2.5, 0);
        XYZ const corners[] = {low, {high.x, low.y, 0}, high, {low.x, high.y, 0}};
        // Drawn as four separate lines, so it matters how each one ends in the corner it shares
        // with the next.
        for (int k = 0; k < 4; ++k) line(context, corners[k], corners[(k + 1) % 4]);
      }
    };
    draw = [&](GContextZBuffer& context) { drawAll(context); };
    picture.update();
    ARasterImage image(800, 600);
    GContextStdGdi flat(&image);
    flat.setViewRect(800, 600);
    // The flat context has no DepthPicture that would do this: it needs its begin and end, a white
    // ground and the same viewport, or the bytes couldn't be equal.
    flat.drawBegin();
    flat.clearBackground({0, 0, 800, 600}, white);
    RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(nullptr, {0, 0, 800, 600}, &view));
    flat.drawRenderNode(GViewportRenderNode(viewport.get()));
    drawAll(flat);
    flat.drawRenderNode(GViewportEndRenderNode());
    flat.drawEnd();
    EXPECT_TRUE(image.getBitmap()->bits == picture.window.picture.bits) << width;
  }
}

TEST_F(GlContextTest, DashesLinesAsOthersDo) {
  draw = [](GContextZBuffer& context) {
    // Dashes and gaps of 2 feet, 24 pixels each. The line of 30 feet begins with a dash and has
    // room for 8 of them, which makes 192 pixels.
    Arr<double> const feet{2, 2};
    context.drawRenderNode(GLinePatternRenderNode(ElementId(7), feet));
    line(context, {-15, 0, 0}, {15, 0, 0});
    // Half of the 16 bits are set, so about half of the 360 pixels should be black.
    context.drawRenderNode(GLinePatternRenderNode(ElementId(), {}, 0xF0F0));
    line(context, {-15, 5, 0}, {15, 5, 0});
  };
  picture.update();
  EXPECT_NEAR(picture.count(0, {220, 299, 580, 300}), 190, 15);
  EXPECT_NEAR(picture.count(0, {220, 239, 580, 240}), 180, 8);

  struct FineScreen : WindowView {  // its pixels are half as wide: what keeps its size has more of them
    FineScreen() { setPageToMMScale(25.4 / 192); }
  } fine;
  DepthPicture other(&fine);
  other.draw = [](GContextZBuffer& context) {
    for (bool const keepsSize : {false, true}) {
      // With keepsSize the dashes stay as long on the page. As the pixels here are half as wide, a
      // dash then has 48 of them instead of 24.
      context.drawRenderNode(GLinePatternRenderNode(ElementId(7), {2, 2}, 0, keepsSize));
      double const y = keepsSize ? 0 : 5;
      line(context, {-15, y, 0}, {15, y, 0});
      Arr<double[3]> row = rectangle({-15, y - 10, 0}, {15, y - 10, 0});
      // Leaves the first two corners, so an open polyline of one side runs just like the line
      // above, and the dashes must be the same for both.
      row.resize(2);
      context.output()->drawPolyline(row, nullptr, nullptr, false);
    }
  };
  other.update();
  // Column 256 is 36 pixels from the start of the lines. That is inside a dash of 48 pixels, but
  // in the gap after one of 24. Those that keep their size lie in rows 299 and 419.
  for (int const y : {239, 299, 359, 419}) EXPECT_EQ(other.pixel(256, y) == 0, y == 299 || y == 419) << y;
}

TEST_F(GlContextTest, ShowsWhatIsInFront) {
  draw = [](GContextZBuffer& context) {
    // The view looks down along z, so the greater z is nearer to the viewer.
    fill(context, redColor, {-10, -10, 5}, {10, 10, 5});
    fill(context, greenColor, {0, -5, 0}, {20, 5, 0});     // behind
    fill(context, blueColor, {-20, -5, 10}, {-5, 5, 10});  // before it
    // Sinks from 10 to 0 along its way. At y = 7 its height is 3.25, under the black line at 5. At
    // y = 3 it is 4.25, above the black line at 4. So each of them must win once, which compares
    // depth within a line.
    line(context, {-25, -20, 10}, {-25, 20, 0});           // between the next ones
    context.drawRenderNode(GColorRenderNode(0));
    line(context, {-30, 7, 5}, {30, 7, 5});  // on the red one
    line(context, {-30, 3, 4}, {30, 3, 4});  // under it
  };
  picture.prepare = [](GContextViewportInfo&) {};
  picture.update();
  EXPECT_EQ(pixel(400, 300), red);
  EXPECT_EQ(pixel(580, 300), green);
  EXPECT_EQ(pixel(300, 300), blue);
  EXPECT_EQ(pixel(400, 215), 0u);
  EXPECT_EQ(pixel(400, 263), red);
  // Beside the red square the lower black line is free, so its absence from row 263 of the square
  // comes from being hidden.
  EXPECT_EQ(pixel(700, 263), 0u);
  EXPECT_EQ(pixel(100, 215), 0u);
  EXPECT_EQ(pixel(100, 263), blue);
}

// A roof, rafters close under it, a line across it, on which one of its halves ends, and a text above
TEST_F(GlContextTest, TellsFromAfarWhatLiesOnASurfaceFromWhatLiesUnderIt) {
  Owner<GText> const text = makeLargeText("H");
  text->setCoord(XYZ(0, 0, 30).data());
  struct Case {
    double distance;
    XYZ toViewer;
    double pixelsPerFoot;
  };
  for (Case const& c : {Case{60, {1, -1, 2}, 12}, Case{500, {1, -3, 4}, 3}, Case{500, {3, -1, 0.7}, 3}})
    for (bool const isSmooth : {false, true}) {
      // The distance makes depths coarse in the far cases, while the rafters are just 0.13 feet
      // below the roof.
      WindowView far(c.pixelsPerFoot, c.toViewer, {0, 0, 1}, c.distance);
      DepthPicture other(&far);
      other.prepare = [=](GContextViewportInfo& viewport) { viewport.setAntialiasing(isSmooth); };
      other.draw = [&](GContextZBuffer& context) {
        // One half of the roof comes before the rafters and the other at the very end, so they
        // must be hidden whichever is drawn first.
        fill(context, greenColor, {-15, 0, 0}, {15, 15, 0});
        context.drawRenderNode(GColorRenderNode(0));
        line(context, {-14, 0, 0}, {14, 0, 0});
        context.drawRenderNode(GColorRenderNode(redColor));
        for (int x = -12; x <= 12; x += 3) line(context, {double(x), -12, -0.13}, {double(x), 12, -0.13});
        fill(context, redColor, {-12, -12, -0.13}, {12, 12, -0.13});
        if (isSmooth) context.present({});  // what is there already is shown in between
        drawText(context, *text);
        fill(context, greenColor, {-15, -15, 0}, {15, 0, 0});
      };
      other.update();
      int numRed = 0, numGaps = 0;
      for (int y = 0; y < 600; ++y)
        for (int x = 0; x < 800; ++x) numRed += (other.pixel(x, y) >> 16 & 0xFF) > (other.pixel(x, y) >> 8 & 0xFF);
      // Leaves out the last foot at either end of the line, which runs from -14 to 14.
      for (double x = -13; x < 13; x += 0.25) {
        double page[3];
        far.localToPage(XYZ(x, 0, 0).data(), page);
        int const column = int(page[0]), row = int(-page[1]);
        // smooth lines share their darkness among neighbours
        int darkness = 0;
        for (int i = -1; i <= 1; ++i) darkness += 0xFF - int(other.pixel(column, row + i) >> 8 & 0xFF);
        // A black pixel alone gives 0xFF and passes. So do three neighbours that are each a
        // quarter dark, as 3 x 0x40 is just 0xC0. Less than that is a gap in the line.
        numGaps += darkness < 0xC0;
      }
      EXPECT_EQ(numRed, 0) << c.distance << " " << c.toViewer.z << " " << isSmooth;
      EXPECT_EQ(numGaps, 0) << c.distance << " " << c.toViewer.z << " " << isSmooth;
    }
}

TEST_F(GlContextTest, ShowsAllOfTheOutlineOfRoundThings) {
  constexpr int numSides = 32;  // of half a column
  // The two are perpendicular, as 0.8 x -12 + 0.6 x 16 is 0, so the sides are rectangles 20 feet
  // long.
  XYZ const across(0.8, 0.6, 0), length(-12, 16, 0);
  picture.prepare = [](GContextViewportInfo& viewport) { viewport.setAntialiasing(true); };
  for (float const width : {1, 3, 5})
    for (double const radius : {0.5, 4.0}) {
      int numWhite[2];
      for (bool const hasSurface : {false, true}) {
        picture.draw = [&](GContextZBuffer& context) {
          // Corner i of the half circle, at one end of the column. Corners 0 and 32 lie opposite
          // each other in the plane of the page, and the others bulge towards the viewer.
          auto const at = [&](int i) {
            double const angle = i * std::numbers::pi / numSides;
            return radius * (std::cos(angle) * across + std::sin(angle) * XYZ(0, 0, 1)) - 0.5 * length;
          };
          for (int i = 0; hasSurface && i < numSides; ++i)
            fill(context, 0xFFFFFF, {at(i), at(i + 1), at(i + 1) + length, at(i) + length});
          setPen(context, 0, width);
          // Just the two outermost edges are drawn. Half of a wide line lies over the surface,
          // which curves away steeply there and mustn't swallow it.
          for (int const i : {0, numSides}) line(context, at(i), at(i) + length);
        };
        picture.update();
        numWhite[hasSurface] = picture.count(white);
      }
      EXPECT_LT(numWhite[false], 800 * 600 - 400);
      // The surface is as white as the ground, so it shows only where it covers black. Equal
      // counts mean that it covers none of the lines.
      EXPECT_EQ(numWhite[true], numWhite[false]) << width << " " << radius;
    }
}

// A table before a wall, and lines behind it
TEST_F(GlContextTest, HidesWideLinesAlongTheOutlineOfWhatStandsBeforeThem) {
  for (double const side : {0.2, 0.5, 1.0}) {
    WindowView slanted(12, {side, 0.3, 1}, {0, 1, 0}, 60);
    DepthPicture other(&slanted);
    other.draw = [](GContextZBuffer& context) {
      fill(context, greenColor, {-10, -10, 5}, {10, 10, 5});
      // Reaches past the lines on all sides and lies a foot above them, so a red pixel anywhere is
      // an error. The hard place is the outline of the green area, where the depth jumps within
      // the width of a line.
      fill(context, blueColor, {-100, -100, 0}, {100, 100, 0});
      context.drawRenderNode(GColorRenderNode(redColor));
      context.drawRenderNode(GLineWidthRenderNode(7, true, false, false));
      for (int x = -30; x <= 30; ++x) line(context, {double(x), -30, -1}, {double(x), 30, -1});
    };
    other.update();
    EXPECT_EQ(other.count(red), 0) << side;
  }
}

// A ring close under a roof that is seen at a slant
TEST_F(GlContextTest, HidesTheSilhouettesOfMeshesUnderOthers) {
  GPolyMesh ring;
  addTorus(ring, 9, 40, 12);
  WindowView far(1, {3, -1, 0.7}, {0, 0, 1}, 500);
  DepthPicture other(&far);
  // The drawing function reads this by reference, so the next update sees the roof without a new
  // function.
  bool hasRoof = false;
  other.draw = [&](GContextZBuffer& context) {
    context.drawRenderNode(GPolymeshBoundaryRenderNode(&ring));
    if (hasRoof) fill(context, greenColor, {-60, -60, 3.05}, {60, 60, 3.05});
  };
  auto const countBlack = [&] {
    other.update();
    return other.count(0);
  };
  // First without the roof: the ring has to show lines at all, or their absence later would prove
  // nothing.
  EXPECT_GT(countBlack(), 10);
  hasRoof = true;
  EXPECT_EQ(countBlack(), 0);
}

TEST_F(GlContextTest, LetsLinesWinOnTheirSurface) {
  WindowView slanted(12, {1, 1, 1}, {0, 0, 1});
  DepthPicture other(&slanted);
  other.draw = [](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(0));
    context.drawRenderNode(GLineWidthRenderNode(3, true, false, false));
    // The black things come first and the green area follows in the same plane, so neither the
    // order nor a plain comparison of depth would let them win.
    line(context, {-10, 0, 0}, {10, 0, 0});
    context.output()->drawPolyline(rectangle({-10, 3, 0}, {10, 7, 0}), nullptr, nullptr, true);
    fill(context, greenColor, {-10, -10, 0}, {10, 10, 0});
  };
  other.update();
  // Along y = 0 lies the line, along y = 5 the middle of the black rectangle, which reaches from 3
  // to 7.
  for (int y : {0, 5}) {
    int black = 0;
    for (int i = -8; i <= 8; ++i) {
      double page[3];
      slanted.localToPage(XYZ(i, y, 0).data(), page);
      black += other.pixel(int(page[0]), int(-page[1])) == 0;
    }
    // One for each of the points from -8 to 8: the filled black rectangle has to win at them as
    // the line does.
    EXPECT_EQ(black, 17) << y;
  }
}

// On a floor, close over one, and where there is none
TEST_F(GlContextTest, ShowsAllThatLiesOnFilledAreas) {
  for (XYZ const& toViewer : {XYZ(1, 1, 1), {3, -1, 0.7}, {0.2, -1, 0.4}, {0, 0, 1}})
    for (double const distance : {0, 60})
      for (double const floor : {0., -0.03, -1e9}) {
        WindowView slanted(12, toViewer, {0, 1, 0}, distance);
        DepthPicture other(&slanted);
        int numRed[2];
        for (bool const hasArea : {false, true}) {
          other.draw = [=](GContextZBuffer& context) {
            auto const drawLines = [&](float width, double turn) {
              setPen(context, redColor, width);
              // Eight rays from the middle, 7 feet long. They stay within the green area, which
              // reaches 9 feet to each side, so the area could only take red away.
              for (int i = 0; i < 8; ++i)
                line(context, {0, 0, 0}, {7 * std::cos(i * 0.8 + turn), 7 * std::sin(i * 0.8 + turn), 0});
            };
            if (floor > -1e9) fill(context, blueColor, {-15, -15, floor}, {15, 15, floor});
            // Thin rays before the area and wide ones after it, turned so that they don't
            // coincide: neither may lose a pixel to it.
            drawLines(1, 0);
            setPen(context, greenColor, 1);
            if (hasArea) context.output()->drawPolyline(rectangle({-9, -9, 0}, {9, 9, 0}), nullptr, nullptr, true);
            drawLines(9, 0.4);
            context.output()->drawPolyline(rectangle({-8, -6, 0}, {-3, 7, 0}), nullptr, nullptr, true);
          };
          other.update();
          numRed[hasArea] = other.count(red);
        }
        EXPECT_EQ(numRed[true], numRed[false]) << toViewer.x << " " << distance << " " << floor;
      }
}

// On a floor and where there is none. The earlier lines have other ends, and run the other way.
TEST_F(GlContextTest, ShowsTheLastOfTheLinesThatHaveTheSamePlace) {
  for (XYZ const& toViewer : {XYZ(1, 1, 1), {3, -1, 0.7}, {0.2, -1, 0.1}})
    for (double const distance : {0, 30})
      for (bool const isSmooth : {false, true})
        for (bool const hasFloor : {false, true})
          for (auto const& [before, after] : {std::pair(1, 5), {3, 4}, {5, 2}, {7, 1}}) {
            WindowView slanted(12, toViewer, {0, 0, 1}, distance);
            DepthPicture other(&slanted);
            other.prepare = [=](GContextViewportInfo& viewport) { viewport.setAntialiasing(isSmooth); };
            int numRed[2];
            for (bool const isSecond : {false, true}) {
              other.draw = [=](GContextZBuffer& context) {
                if (hasFloor) fill(context, greenColor, {-8, -8, 0}, {8, 8, 0});
                // Three sides run round the square, and the fourth segment rises from its last
                // corner to a height of 20, so that lines off the floor are tested as well.
                XYZ const corners[] = {{-8, -8, 0}, {8, -8, 0}, {8, 8, 0}, {-8, 8, 0}, {-8, -8, 20}};
                auto const drawLines = [&](COLORREF color, float width, double from, double to) {
                  setPen(context, color, width);
                  for (int i = 0; i < 4; ++i) {
                    XYZ const along = corners[i + 1] - corners[i];
                    line(context, corners[i] + from * along, corners[i] + to * along);
                  }
                };
                // Blue covers only the part from 0.7 back to 0.2 of each segment. Its points thus
                // have other depths after rounding than those of the red line, although both lie
                // on the same straight line.
                if (isSecond) drawLines(blueColor, before, 0.7, 0.2);
                drawLines(redColor, after, 0, 1);
              };
              other.update();
              numRed[isSecond] = other.count(red);
            }
            EXPECT_EQ(numRed[true], numRed[false])
                << toViewer.x << " " << distance << " " << isSmooth << " " << hasFloor << " " << before;
          }
}

TEST_F(GlContextTest, ShowsLinesBehindSeeThroughAreas) {
  draw = [](GContextZBuffer& context) {
    setPen(context, greenColor, 1, 128);
    context.output()->drawPolyline(rectangle({-10, -10, 0}, {10, 10, 0}), nullptr, nullptr, true);
    setPen(context, redColor, 1);
    line(context, {-5, 0, -1}, {5, 0, -1});
  };
  picture.update();
  // The line comes after the glass and isn't tinted by it: 10 feet are 120 pixels, and with both
  // ends there are 121 of pure red.
  EXPECT_EQ(picture.count(red), 121);
}

// Glass hides nothing, so it leaves no depth.
TEST_F(GlContextTest, LetsLinesWinOnASurfaceAlsoWhenGlassFollowsIt) {
  WindowView slanted(12, {1, 1, 1}, {0, 0, 1});
  DepthPicture other(&slanted);
  int numBlack[2];
  for (bool const hasSurface : {false, true}) {
    other.draw = [=](GContextZBuffer& context) {
      // The attributes as they are now, kept so that depth is written again after the glass. They
      // differ from the glassy ones only in that.
      GZBufferAttrRenderNode const solid = context.getZBufferAttrNode();
      GZBufferAttrRenderNode glassy = solid;
      glassy.setEnableDepthMask(false);
      if (hasSurface) fill(context, greenColor, {-10, -10, 0}, {10, 10, 0});
      context.drawRenderNode(glassy);
      // Lies beside the surface, not on it. It only has to come between the surface and the lines,
      // which must not lose the depth of the surface because of it.
      fill(context, greenColor, {12, -10, 0}, {13, 10, 0}, 128);
      context.drawRenderNode(solid);
      setPen(context, 0, 1);
      for (int y = -9; y < 10; ++y) line(context, {-9, double(y), 0}, {9, double(y), 0});
    };
    other.update();
    numBlack[hasSurface] = other.count(0);
  }
  EXPECT_EQ(numBlack[true], numBlack[false]);
}

TEST_F(GlContextTest, LeavesHolesInRegions) {
  draw = [](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(greenColor));
    Arr<double[3]> points = rectangle({-10, -10, 0}, {10, 10, 0});
    // The second four corners are the hole. The list handed to drawRegion tells how many corners
    // each outline has.
    points.append(rectangle({-5, -5, 0}, {5, 5, 0}));
    context.output()->drawRegion({4, 4}, points);
    context.output()->drawPolyline(rectangle({15, -5, 0}, {20, 5, 0}), nullptr, nullptr, true);
    // Spoils one corner after the region was drawn. The second call must report this and leave
    // what is already there alone, the rectangle included.
    points[0][1] = NAN;
    context.output()->drawRegion({4, 4}, points);
  };
  picture.update();
  EXPECT_EQ(host.takeReports(), "8 extensions/GlOutput: A polygon has corners that are nowhere. It isn't drawn.\n");
  EXPECT_EQ(pixel(400, 300), white);
  EXPECT_EQ(pixel(490, 300), green);
  // The rectangle between the two regions is complete, so the damaged one after it hasn't spoilt
  // the picture.
  EXPECT_EQ(pixel(600, 300), green);
}

TEST_F(GlContextTest, FillsPolygonsThatCrossThemselves) {
  draw = [](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(greenColor));
    Arr<double[3]> bow = rectangle({-20, -5, 0}, {-10, 5, 0}), star;
    // Exchanging two neighbouring corners makes two sides cross in the middle. What remains is a
    // triangle on the left and one on the right, while above and below the crossing it stays
    // white.
    std::swap(bow[1], bow[2]);
    for (int i = 0; i < 5; ++i) {
      // Steps of 144 degrees visit every second corner of a pentagon, which makes a star in one
      // line. It goes round its middle twice, so the middle is hollow, but the tips are filled.
      double const angle = 0.8 * std::numbers::pi * i;
      std::copy_n(XYZ(15 + 10 * std::sin(angle), 10 * std::cos(angle), 0).data(), 3, *star.extend());
    }
    for (Arr<double[3]> const& each : {bow, star}) context.output()->drawPolyline(each, nullptr, nullptr, true);
  };
  picture.update();
  for (int const x : {172, 268}) EXPECT_EQ(pixel(x, 300), green) << x;
  for (int const y : {252, 348}) EXPECT_EQ(pixel(220, y), white) << y;
  EXPECT_EQ(pixel(580, 200), green);
  EXPECT_EQ(pixel(580, 300), white) << "the star is hollow, as in pictures without depth";
}

// Its sides cross each other everywhere, but few of them in the picture.
TEST_F(GlContextTest, FillsAHugeOutlineThatGoesRoundThreeTimes) {
  draw = [](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(greenColor));
    Arr<double[3]> outline;
    constexpr int numPoints = 20000;
    for (int i = 0; i < numPoints; ++i) {
      // A round takes 6666.5 steps, so the corners of the second round lie midway between those of
      // the first and their sides cross.
      double const angle = 6 * std::numbers::pi * i / (numPoints - 0.5);
      // The circle touches the origin from the left. Three rounds are an odd number, so its inside
      // is filled: column 380 is 1.7 feet within it, column 420 as far outside.
      std::copy_n(XYZ(1e5 * std::cos(angle) - 1e5, 1e5 * std::sin(angle), 0).data(), 3, *outline.extend());
    }
    context.output()->drawPolyline(outline, nullptr, nullptr, true);
  };
  picture.update();
  EXPECT_EQ(pixel(380, 300), green);
  EXPECT_EQ(pixel(420, 300), white);
}

TEST_F(GlContextTest, MixesWhatIsTransparent) {
  draw = [](GContextZBuffer& context) {
    fill(context, redColor, {-10, -10, 0}, {10, 10, 0});
    fill(context, blueColor, {0, -5, 5}, {20, 5, 5}, 128);
  };
  picture.update();
  std::uint32_t const onRed = pixel(460, 300), onWhite = pixel(600, 300);
  // A transparency of 128 out of 255 lets 128 of the red through and adds 127 of blue. On white
  // the green channel keeps 128 in the same way.
  EXPECT_NEAR(int(onRed >> 16), 128, 1);
  EXPECT_NEAR(int(onRed & 0xFF), 127, 1);
  EXPECT_NEAR(int(onWhite >> 8 & 0xFF), 128, 1);
  EXPECT_EQ(onWhite >> 24, 0u);  // opaque again
}

// As what lights up under the mouse
TEST_F(GlContextTest, ShowsGlassyLinesAfterTextsWhereNothingHidesThem) {
  Owner<GText> const text = makeLargeText();
  draw = [&](GContextZBuffer& context) {
    GZBufferAttrRenderNode attributes;
    attributes.setEnableDepthTest(false);
    context.drawRenderNode(attributes);
    drawText(context, *text);
    setPen(context, redColor, 1, 128);
    // Ends up in row 419, away from the text, so the pixel checked there can only come from the
    // line.
    line(context, {-20, -10, 0}, {20, -10, 0});
  };
  picture.update();
  EXPECT_NE(pixel(400, 419), white);
}

TEST_F(GlContextTest, LetsLinesShineThroughOnceHoweverManyPiecesTheyHave) {
  draw = [](GContextZBuffer& context) {
    setPen(context, redColor, 9, 128);
    // Its four sides share corners, where two wide pieces overlap. If each were mixed for itself,
    // the corners would be darker.
    context.output()->drawPolyline(rectangle({-20, -10, 0}, {-5, 10, 0}), nullptr, nullptr, false);
    fill(context, greenColor, {5, -10, 0}, {20, 10, 0}, 128);
    setPen(context, blueColor, 9, 128);
    line(context, {-30, 0, 1}, {30, 0, 1});
  };
  picture.update();
  // One pixel of each colour that may occur: the two lines, the glass, and the blue line over
  // white, over red and over the glass.
  std::uint32_t const redLine = pixel(250, 420), glass = pixel(550, 250), blueLine = pixel(100, 300),
                      blueOverRed = pixel(340, 300), blueOverGlass = pixel(550, 300);
  int numPixels = 0;
  for (std::uint32_t const color : {white, redLine, glass, blueLine, blueOverRed, blueOverGlass})
    numPixels += picture.count(color);
  EXPECT_EQ(numPixels, 800 * 600) << "some are darker, as where corners are drawn twice";
}

TEST_F(GlContextTest, LightsMeshesInTheColorOfTheirMaterial) {
  Owner<FacetedTopology> mesh = makeSquare();
  // Read by prepare at each update, so changing it is enough to move the sun.
  XYZ sunDirection;
  draw = [&](GContextZBuffer& context) {
    GZBufferAttrRenderNode attributes;
    attributes.setEnableLighting(true);
    context.drawRenderNode(attributes);
    context.drawRenderNode(GMaterialRenderNode(nullptr, ElementId(), 0x0064C8, nullptr));
    context.output()->drawPolymesh(
        &static_cast<GFacetedTopology const&>(GFacetedTopologyRaw(mesh.get(), true, nullptr, nullptr)));
  };
  picture.prepare = [&](GContextViewportInfo& viewport) {
    SolarCalculatorImpl sun;
    sun.setSunDirection(sunDirection);
    viewport.setSolarInformation(sun);
  };
  struct {
    XYZ sunDirection;
    // Full sun gives the colour of the material with red and blue exchanged. Sun along the surface
    // or from below leaves 0.6 of it: 0xC8 is 200 and becomes 120, or 0x78.
    std::uint32_t expected;
  } const cases[] = {{{0, 0, -1}, 0xC86400}, {{1, 0, 0}, 0x783C00}, {{0, 0, 1}, 0x783C00}};
  for (double scale : {1.0, 0.1, 100.0}) {  // the mesh scales its normals, too
    // The scales multiply, as the same mesh is transformed each time: the square is first as it
    // was, then a tenth, then ten times its size. The middle of the picture stays covered.
    mesh->transform(Trf({scale, 0, 0}, {0, scale, 0}, {0, 0, scale}, {}));
    for (auto const& c : cases) {
      sunDirection = c.sunDirection;
      picture.update();
      EXPECT_EQ(pixel(400, 300), c.expected) << scale;
    }
  }

  // A slanted wall beside the eye. Only from there its back is seen, on which the sun shines.
  WindowView inside(12, {0, 0, 1}, {0, 1, 0}, 20);
  Trf slanted, turned;
  slanted.setToRotation({0, 1, 0}, 1.1);
  turned.setToRotation({0, 0, 1}, std::numbers::pi);
  // Light travels along the normal of the wall, so it falls on the back. The normal has to be
  // turned like the model, because the sun's direction is given outside the pushed transformation.
  sunDirection = turned.transformVector(slanted.getColumn(2));
  // The drawing function holds the variable by reference, so the copy that is made below draws the
  // new mesh.
  mesh = makeSquare();
  mesh->transform(Trf::concatTrf(Trf(XYZ(15, 0, 0)), slanted));
  inside.pushLocalTrf(turned, 1, false, ScaleControl_Model);
  DepthPicture other(&inside);
  other.draw = draw;
  other.prepare = picture.prepare;
  other.update();
  // Half a turn brings the middle of the wall from x = 15 to -15, which is column 220. It lies at
  // height 0, where a foot has 12 pixels in perspective, too.
  EXPECT_EQ(other.pixel(400 - 15 * 12, 300), 0xC86400u);
}

TEST_F(GlContextTest, HighlightsLinesAndTextsMoreThanSurfaces) {
  Owner<GText> const text(new GText("Hall", 1, 1, 0, nullptr, nullptr, 0, true, false, false, 1, 1));
  text->setCoord(XYZ(-20, 20, 0).data());
  Owner<GRichText> const rich = makeRichText("Hall");
  rich->transform(Trf({96, 0, 0}, {0, 96, 0}, {0, 0, 96}, {10, 20, 0}));
  gfx::PointCloudInMemory points(Arr<GColoredPoint>{{-15, -15, 0, redColor}});
  TestPointCloudInfo info;
  info.access = &points;
  GPointCloud const scan(&info, Outline({-20, -20, 0}, {-10, -10, 0}));
  for (bool const isUnderMouse : {false, true}) {
    draw = [&](GContextZBuffer& context) {
      // One of the two states is on in each round, and the expected colour follows from it.
      context.setHilited(!isUnderMouse);
      context.setPrehilited(isUnderMouse);
      context.drawRenderNode(GPointCloudRenderNode(&scan, true));
      fill(context, 0xFFFFFF, {-10, -10, 0}, {10, 10, 0});
      context.drawRenderNode(GColorRenderNode(redColor));
      line(context, {-20, 0, 1}, {20, 0, 1});
      drawText(context, *text);
      context.drawRenderNode(GRichTextRenderNode(rich.get(), HiliteCode_Hilite));
    };
    picture.update();
    std::uint32_t const color =
        gfx::swapRedAndBlue(isUnderMouse ? getOptions().preHiliteColor : getOptions().hiliteColor);
    EXPECT_EQ(pixel(400, 299), color);
    EXPECT_EQ(pixel(220, 479), color);
    // A surface is only tinted: it is neither white any more nor wholly in the colour that lines
    // get.
    EXPECT_TRUE(pixel(400, 350) != color && pixel(400, 350) != white);
    // The plain text stands on the left and the rich one on the right of the top rows, so each is
    // counted in its own half.
    EXPECT_GT(picture.count(color, {0, 0, 400, 170}), 20);
    EXPECT_GT(picture.count(color, {400, 0, 800, 170}), 5);
  }
}

TEST_F(GlContextTest, ShowsTheColorsOfMeshes) {
  Owner<FacetedTopology> const byFacet = makeSquare(FTO_Colors), byPoint = makeSquare(FTO_Colors),
                               byCorner = makeSquare(FTO_Colors);
  byFacet->setColorsFlag(CF_OneImmPerFacet);
  byFacet->setColor(0, COLORREF(redColor));
  byFacet->setColor(1, COLORREF(blueColor));
  byPoint->setColorsFlag(CF_OneImmPerPoint);
  // Corners 0 and 3, those on the left, become red and the others black. A quarter of the way to
  // the right 0.75 x 255, or 191, is left of the red.
  for (int i = 0; i < 4; ++i) byPoint->setColor(i, COLORREF(i % 3 ? 0 : redColor));
  byCorner->setColorsFlag(CF_ThreeImmPerFacet);
  // Only the first facet has a colour for each corner: red at the first and blue at the others.
  // The second one is green throughout.
  for (int i = 0; i < 3; ++i) byCorner->setColor(0, i, i ? blueColor : redColor);
  byCorner->setColor(1, COLORREF(greenColor));
  FacetedTopology const* mesh = byFacet.get();
  int transparency = 0;
  bool isHighlighted = false;
  draw = [&](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(0, transparency));
    context.setHilited(isHighlighted);
    GFacetedTopologyRaw const drawable(mesh, true, nullptr, nullptr);
    context.output()->drawPolymesh(&drawable);
  };
  picture.update();
  EXPECT_EQ(pixel(440, 340), red);
  EXPECT_EQ(pixel(360, 260), blue);
  mesh = byPoint.get();
  picture.update();
  EXPECT_NEAR(int(pixel(340, 300) >> 16), 191, 3);  // from red on the left to black on the right
  EXPECT_NEAR(int(pixel(460, 300) >> 16), 64, 3);
  mesh = byCorner.get();
  picture.update();
  EXPECT_NEAR(int(pixel(340, 410) >> 16), 191, 3);  // from red at its corner to blue on the other side
  EXPECT_NEAR(int(pixel(460, 410) & 0xFF), 191, 3);
  EXPECT_EQ(pixel(285, 405), green);  // the other facet, close to that corner
  // The mesh with colours by corners is still set, so the pixel asked for now lies on its green
  // facet: half of the white shines through in the red channel.
  transparency = 128;
  picture.update();
  std::uint32_t const onWhite = pixel(360, 260);
  EXPECT_NEAR(int(onWhite >> 16), 128, 1);
  isHighlighted = true;
  picture.update();
  EXPECT_NE(pixel(360, 260), onWhite);

  Owner<FacetedTopology> const damaged = makeSquare();
  // The square has four corners, so number 7 doesn't exist. The facet has to be left out instead
  // of reading past the points.
  int const lacksCorner[3] = {0, 1, 7};
  damaged->changeFacet(0, lacksCorner, nullptr, nullptr);
  mesh = damaged.get();
  picture.update();
  EXPECT_EQ(pixel(420, 340), white);
}

TEST_F(GlContextTest, KeepsToTheViewportAndTheClipPlanes) {
  // a device may have room for six planes: those round the picture don't count, though they lie a little within it
  Arr<double[3]> planes = ClipPlanes::box({-33.3, -24.96, -99}, {33.3, 24.96, 99});
  // Twelve planes in all. The second box cuts the picture only at x = -5, which is column 340. Its
  // other planes lie beyond the window.
  for (auto const& point : ClipPlanes::box({-5, -50, -50}, {50, 50, 50})) std::copy_n(point, 3, *planes.extend());
  view.setModelClipper(new GViewModelClipper({}, new ClipPlanes(planes)));
  bool isClipping = false, hasOtherPlanes = false;
  draw = [&](GContextZBuffer& context) {
    GClippingRenderNode clipping;
    clipping.setModelClipping(isClipping);
    context.drawRenderNode(clipping);
    if (hasOtherPlanes) {  // those of a symbol that is turned to the left: what is below there is on the right here
      // Drawn before the planes change, so it belongs to the former ones even if drawing is put
      // off.
      fill(context, redColor, {10, 15, 0}, {12, 17, 0});  // by the former ones
      Trf turned;
      turned.setToRotation({0, 0, 1}, std::numbers::pi / 2);
      // Planes are given in the coordinates that hold at the time of the call. So the
      // transformation is pushed around setClipPlanes alone, and the areas after it are drawn
      // unturned.
      view.pushLocalTrf(turned, 1, false, ScaleControl_Model);
      // Here y is at most 0. A quarter turn to the left carries that side to x of at least 0, so
      // column 398 is cut and column 402 isn't.
      context.setClipPlanes(ClipPlanes::box({-50, -50, -50}, {50, 0, 50}));
      view.popLocalTrf(false);
    }
    fill(context, greenColor, {-30, -20, 0}, {30, 20, 0});
    context.drawRenderNode(GColorRenderNode(redColor));
    context.drawRenderNode(GLineWidthRenderNode(5, true, false, false));
    line(context, {-5, 14, 0}, {-5, 16, 0});
  };
  // The right and bottom borders don't belong to the rectangle: row 299 is drawn, row 300 isn't.
  picture.prepare = [](GContextViewportInfo& viewport) { viewport.setViewClipRect({200, 100, 600, 300}); };
  picture.update();
  EXPECT_EQ(pixel(201, 101), green);
  EXPECT_EQ(pixel(199, 101), white);
  EXPECT_EQ(pixel(400, 299), green);
  EXPECT_EQ(pixel(400, 300), white);
  isClipping = true;
  picture.update();
  EXPECT_EQ(pixel(338, 200), white);
  EXPECT_EQ(pixel(342, 200), green);
  EXPECT_EQ(picture.count(red, {300, 120, 400, 121}), 5);  // on a plane lines keep both sides
  hasOtherPlanes = true;
  picture.update();
  EXPECT_EQ(pixel(398, 200), white);
  EXPECT_EQ(pixel(402, 200), green);
}

TEST_F(GlContextTest, CropsToTheRegionOfTheViewport) {
  picture.prepare = [](GContextViewportInfo& viewport) {
    // In page coordinates y is negative below the top, so this is a triangle with its tip in row
    // 100 and its base in row 500. In row 300 it reaches from column 300 to 500.
    viewport.setNonRectCropRegion({{200, -500}, {600, -500}, {400, -100}});
  };
  int numTexts = 0;
  draw = [&](GContextZBuffer& context) {
    fill(context, greenColor, {-30, -20, 0}, {30, 10, 0});
    fill(context, blueColor, {-30, 10, 0}, {30, 20, 0});
    Owner<GText> const text = makeLargeText();
    for (int i = 0; i < numTexts; ++i) drawText(context, *text);
  };
  // Without a text and then with one, as texts mustn't change how the areas before them are
  // cropped.
  for (numTexts = 0; numTexts < 2; ++numTexts) {  // they come and go in between
    picture.update();
    EXPECT_EQ(pixel(400, 110), blue);
    for (int const x : {205, 594}) EXPECT_EQ(pixel(x, 498), green) << x;
    // Points just outside each side: above the tip, left and right at half the height, and under
    // the base.
    for (auto const& [x, y] : {std::pair(400, 95), {290, 300}, {510, 300}, {400, 501}}) EXPECT_EQ(pixel(x, y), white);
  }
  // Keeps a copy of the former function. Calling picture.prepare from within would call this one
  // again, without end.
  picture.prepare = [prepare = picture.prepare](GContextViewportInfo& viewport) {
    prepare(viewport);
    viewport.setSiftLayer(SL_ViewportAnnotation);  // notes may stand beside what is cropped
  };
  picture.update();
  EXPECT_EQ(pixel(290, 300), green);
}

TEST_F(GlContextTest, KeepsToTheRangeOfDepth) {
  draw = [](GContextZBuffer& context) {
    fill(context, greenColor, {-10, -10, 5}, {10, 10, 5});
    // The nearest tenth of the depth range goes to what follows. So the red area covers the green
    // one in spite of its z, and is seen in full, 120 pixels square.
    context.setDepthRange(0, 0.1);
    fill(context, redColor, {-5, -5, -5}, {5, 5, -5});  // behind the other one
  };
  picture.update();
  EXPECT_EQ(picture.count(red), 120 * 120);
}

TEST_F(GlContextTest, BeginsEachViewportWithFreshAttributes) {
  RefPtr<GContextViewportInfo> viewport;
  // Holds on to the viewport, so that the drawing function can begin it a second time.
  picture.prepare = [&](GContextViewportInfo& info) { viewport = &info; };
  draw = [&](GContextZBuffer& context) {
    GZBufferAttrRenderNode attributes;
    attributes.setEnableLighting(true);
    context.drawRenderNode(attributes);
    // This box doesn't contain the middle of the picture. If the planes outlived the viewport, the
    // green area would be cut away, as clipping is on in the next one.
    context.setClipPlanes(ClipPlanes::box({20, 20, -50}, {50, 50, 50}));
    context.drawRenderNode(GViewportEndRenderNode());
    GClippingRenderNode clipping;  // what is set between two viewports is meant for the next one
    clipping.setModelClipping(true);
    context.drawRenderNode(clipping);
    context.drawRenderNode(GViewportRenderNode(viewport.get()));
    // The node that was set in between has survived the beginning of the viewport, unlike lighting
    // and planes.
    EXPECT_TRUE(context.getClippingNode().getModelClipping());
    fill(context, greenColor, {-10, -10, 0}, {10, 10, 0});
  };
  picture.update();
  EXPECT_EQ(pixel(400, 300), green);
}

TEST_F(GlContextTest, SaysThatAPictureIsTooLarge) {
  // A single row, so the number of bytes is small. It's the width alone that is refused.
  DepthPicture large(&view, {100'000, 1});
  large.draw = [](GContextZBuffer&) {};
  // The failure reaches the caller as an exception, and the report names the size.
  EXPECT_THROW(large.update(), std::length_error);
  EXPECT_NE(host.takeReports().find("No picture of 100000 x 1 pixels can be drawn."), std::string::npos);
}

TEST_F(GlContextTest, LeavesOutDamagedFacets) {
  Owner<FacetedTopology> const mesh = makeSquare(FTO_Big);
  // The last number lies far beyond the points of the mesh. Only this facet may be dropped: the
  // square itself still covers 240 x 240 pixels.
  int const damaged[3] = {0, 1, 100'000'000};
  mesh->addFacet(damaged, nullptr, nullptr);
  draw = [&](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(greenColor));
    drawMesh(context, *mesh);
  };
  picture.update();
  EXPECT_EQ(picture.count(white), 800 * 600 - 240 * 240);
}

TEST_F(GlContextTest, ShowsFlatModels) {
  constexpr double height = 17.3;
  picture.prepare = [](GContextViewportInfo& viewport) {
    double const low[2] = {-50, -50}, high[2] = {50, 50};
    // The range of depth has no length here, and the area lies exactly in it. It has to be seen,
    // although there is nothing by which its depth could be scaled.
    viewport.setFrustum(low, high, -height, -height);  // depth ends where it begins
  };
  draw = [](GContextZBuffer& context) { fill(context, greenColor, {-10, -10, height}, {10, 10, height}); };
  picture.update();
  EXPECT_EQ(pixel(400, 300), green);
}

TEST_F(GlContextTest, ProjectsWhatIsFarAwaySmaller) {
  // The eye is 20 feet above the origin, where a foot has 12 pixels. At 40 feet from the eye it
  // has 6, at 10 feet 24.
  WindowView perspective(12, {0, 0, 1}, {0, 1, 0}, 20);
  DepthPicture other(&perspective);
  other.draw = [](GContextZBuffer& context) {
    fill(context, redColor, {-10, -10, -20}, {10, 10, -20});  // twice as far
    fill(context, greenColor, {-2, -2, 10}, {2, 2, 10});      // half as far
    // At 50 feet a foot has 4.8 pixels, so this one ends at column 448 and is wholly behind the
    // red area, which ends at 460.
    fill(context, blueColor, {-10, -10, -30}, {10, 10, -30});
    context.drawRenderNode(GColorRenderNode(0));
    // Must be cut before the eye, since points behind it would be projected to the wrong side. Row
    // 500 shows the part 3.6 feet before the eye, where 3 feet are 200 pixels.
    line(context, {0, -3, -30}, {0, -3, 100});  // ends behind the eye
  };
  other.update();
  EXPECT_EQ(other.pixel(400, 300), green);
  // The green area ends at 2 x 24 pixels from the middle, that is at column 448.
  EXPECT_EQ(other.pixel(447, 300), green);
  EXPECT_EQ(other.pixel(449, 300), red);
  EXPECT_EQ(other.pixel(459, 300), red);
  EXPECT_EQ(other.pixel(461, 300), white);
  EXPECT_EQ(other.pixel(400, 500), 0u);
}

TEST_F(GlContextTest, DarkensWhatTheStencilMarks) {
  view.setModelClipper(new GViewModelClipper({}, new ClipPlanes(ClipPlanes::box({-50, -50, -50}, {50, 50, 50}))));
  draw = [](GContextZBuffer& context) {
    GClippingRenderNode clipping;
    clipping.setModelClipping(true);
    context.drawRenderNode(clipping);
    fill(context, greenColor, {-20, -10, 0}, {20, 10, 0});
    // The marks need a known beginning, as the fill below only changes the stencil where it covers
    // something.
    context.clearStencil(0);
    GZBufferAttrRenderNode marking;
    marking.setEnableStencilTest(true);
    marking.setStencilMask(0x1F);
    marking.setStencilFunction(GStencilFunction(7), 0, 0);
    marking.setStencilOperation(GStencilOperation(0), GStencilOperation(0), GStencilOperation(3));
    // With colour and depth switched off the marking area leaves nothing but its marks.
    marking.setEnableColorAndAlphaMask(false);
    marking.setEnableDepthMask(false);
    context.drawRenderNode(marking);
    fill(context, 0, {0, -50, 1}, {50, 50, 1});
    // Back to ordinary attributes, or the shade wouldn't be visible either.
    context.drawRenderNode(GZBufferAttrRenderNode());
    context.drawRenderNode(GColorRenderNode(redColor, 128));
    context.drawStencilBuffer(ShadowStencil(), false, false, false);
  };
  picture.update();
  EXPECT_EQ(pixel(300, 300), green);
  // Transparency 128 leaves 128 of the green and adds 127 of red where the stencil is marked. At
  // column 300, left of the marks, the green is untouched.
  EXPECT_NEAR(int(pixel(500, 300) >> 8 & 0xFF), 128, 1);
  EXPECT_NEAR(int(pixel(500, 300) >> 16), 127, 1);
  EXPECT_EQ(pixel(700, 300), white);  // marked, but nothing was drawn there
}

// A square roof over the ground; the sun stands to the left of it, 45 degrees high.
TEST_F(GlContextTest, DarkensWhatLiesInTheSunsShadows) {
  Owner<FacetedTopology> const roof = makeSquare(0, 20);
  picture.prepare = [](GContextViewportInfo& viewport) { setSun(viewport, {1, 0, -1}); };
  draw = [&](GContextZBuffer& context) {
    fill(context, greenColor, {-33, -25, 0}, {33, 25, 0});
    context.drawRenderNode(GColorRenderNode(redColor));
    drawMesh(context, *roof);

    GZBufferAttrRenderNode const normal = context.getZBufferAttrNode();
    GZBufferAttrRenderNode marked = normal;  // that lines stay in front, or of other fillings
    // Puts the bit 0x40 wherever the green strip in front is drawn. Counting shadows uses the same
    // stencil and has to leave this bit as it is.
    gfx::StencilSetting{0x40, 0x40, 0, Stencil_Always, StencilOp_Replace}.applyTo(&marked);
    context.drawRenderNode(marked);
    fill(context, greenColor, {-33, -25, 0.1}, {33, -20, 0.1});
    context.drawRenderNode(normal);

    drawShadows(context, [&] {
      // Each of them lies above the same ground, so the count there rises 32 times. It mustn't run
      // over and come back to no shadow.
      for (int i = 0; i < 32; ++i) drawMesh(context, *roof);  // a tower has so many slabs
      line(context, {-30, 0, 50}, {30, 0, 50});               // no shadow, and isn't drawn
    });
    // A second round without bodies must neither darken the shaded ground again nor forget the
    // bit.
    drawShadows(context, [] {});  // no further ones

    gfx::StencilSetting{0, 0x40, 0x40, Stencil_Equal, StencilOp_Keep}.applyTo(&marked);
    // The blue area now appears only where the bit is set: in row 560, on the strip, but not above
    // the rest of the ground.
    context.drawRenderNode(marked);
    fill(context, blueColor, {0, -25, 1}, {33, 25, 1});
  };
  picture.update();
  // 12 pixels a foot: the shadow lies 20 feet to the right of the roof, from column 520 to 760
  EXPECT_EQ(pixel(400, 300), red);
  // Shade halves the colour: 255 becomes 128.
  for (int x : {525, 640, 755}) EXPECT_NEAR(int(pixel(x, 300) >> 8), 128, 1) << x;
  for (int x : {100, 270, 765}) EXPECT_EQ(pixel(x, 300), green) << x;
  for (int y : {100, 175, 425, 500}) EXPECT_EQ(pixel(640, y), green) << y;
  EXPECT_EQ(pixel(640, 560), blue) << "the mark is still there";
  EXPECT_EQ(pixel(100, 560), green) << "and no shadow";
}

// Closed; its poles are one point each. findRadius: at the angles from the pole and round it
static Owner<FacetedTopology> makeBall(int rings, int sectors, NormalsFlag normals,
                                       std::function<double(double, double)> const& findRadius) {
  Owner<FacetedTopology> mesh(FacetedTopology::createFacetedTopology(FTO_DoublePoints));
  mesh->setNormalsFlag(normals, XYZ(0, 0, 1).data(), false);
  for (int ring = 0; ring <= rings; ++ring)
    for (int sector = 0; sector < (ring % rings ? sectors : 1); ++sector) {
      double const a = std::numbers::pi * ring / rings, b = 2 * std::numbers::pi * sector / sectors;
      XYZ const outwards(std::sin(a) * std::cos(b), std::sin(a) * std::sin(b), std::cos(a)),
          p = findRadius(a, b) * outwards;
      mesh->addPoint({p.x, p.y, p.z}, outwards.data(), false, nullptr, 2);
    }
  auto const number = [&](int ring, int sector) {
    // Point numbers follow the order above: the first pole is 0, ring 1 begins at 1, and the last
    // pole comes after the full rings. The remainder joins the last sector to the first: with 32
    // sectors, sector 32 of ring 1 is point 1 again.
    return ring == 0 ? 0 : ring == rings ? 1 + (rings - 1) * sectors : 1 + (ring - 1) * sectors + sector % sectors;
  };
  auto const add = [&](int a, int b, int c) {
    int const facet[3] = {a, b, c};
    // At a pole two corners of a quadrangle are the same point, so one of its triangles has no
    // area and is left out. The others close the surface: 960 of them for 16 rings and 32 sectors.
    if (a != b && b != c && c != a) mesh->addFacet(facet, nullptr, nullptr);
  };
  for (int ring = 0; ring < rings; ++ring)
    for (int sector = 0; sector < sectors; ++sector) {
      int const a = number(ring, sector), b = number(ring + 1, sector), c = number(ring + 1, sector + 1),
                d = number(ring, sector + 1);
      add(a, b, c);
      add(a, c, d);
    }
  return mesh;
}

// So many that their shadows are counted in several rounds. Images come with the bodies that cast them.
TEST_F(GlContextTest, DarkensWhatLiesUnderThousandsOfTiles) {
  constexpr int numTiles = 120;  // along each side
  Owner<FacetedTopology> const tiles(FacetedTopology::createFacetedTopology(0));
  double const up[3] = {0, 0, 1};
  for (int i = 0; i < numTiles * numTiles; ++i) {
    // A tile is a sixth of a foot wide, 2 pixels. Together they fill the square from -10 to 10.
    double const x = i % numTiles, y = i / numTiles, size = 20.0 / numTiles;
    for (XYZ const& p : {XYZ(x, y, 0), {x + 1, y, 0}, {x + 1, y + 1, 0}, {x, y + 1, 0}})
      tiles->addPoint({p.x * size - 10, p.y * size - 10, 20}, up, false, nullptr, 1);
    // Each tile has four points of its own, so tile i begins at point 4 * i and shares no edge
    // with its neighbours. Each one thus casts a shadow for itself.
    int const facets[2][3] = {{4 * i, 4 * i + 1, 4 * i + 2}, {4 * i, 4 * i + 2, 4 * i + 3}};
    for (auto const& facet : facets) tiles->addFacet(facet, nullptr, nullptr);
  }
  picture.prepare = [](GContextViewportInfo& viewport) { setSun(viewport, {1, 0, -1}); };
  ARasterImage glass(4, 4);
  glass.getBitmap()->forEachPixel({0, 0, 4, 4}, [](std::uint32_t& pixel) { pixel = 0x80000000 | blue; });
  TestImageInfo info(&glass, 8, 4);
  info.getTrfForWrite()->setTranslation({-24, 20, 0});
  GImage const image(&info);
  draw = [&](GContextZBuffer& context) {
    fill(context, 0xFFFFFF, {-33, -25, 0}, {33, 25, 0});
    drawMesh(context, *tiles);
    context.drawRenderNode(GImageRenderNode(&image));
    drawShadows(context, [&] {
      for (int i = 0; i < 2; ++i) drawMesh(context, *tiles);
      context.drawRenderNode(GImageRenderNode(&image));
    });
  };
  picture.update();
  // The image is 8 x 4 feet, 96 x 48 pixels. Half of the white shines through its blue.
  EXPECT_EQ(picture.count(0x8080FF), 96 * 48);
  // The tiles are as white as the ground. What is missing is their shadow, 240 pixels square and
  // 20 feet to the right, and the image.
  EXPECT_EQ(picture.count(white), 800 * 600 - 240 * 240 - 96 * 48);
}

// A bumpy ball throws shadows on itself. Rays through a mesh of single triangles tell where.
TEST_F(GlContextTest, ShadesScansAsRaysDo) {
  Owner<FacetedTopology> const mesh = makeBall(40, 60, NF_OneForAll, [](double a, double b) {
    // The radius varies between 12 and 20 feet, enough for bumps to shade the hollows behind them.
    return 16 * (1 + 0.25 * std::sin(a) * std::sin(5 * a) * std::sin(4 * b));
  });
  Arr<double[3]> points;
  Arr<int[3]> facets;
  mesh->getPoints(points);
  mesh->getFacets(facets);
  std::vector<std::array<XYZ, 3>> triangles;
  for (auto const& [a, b, c] : facets) triangles.push_back({XYZ(points[a]), XYZ(points[b]), XYZ(points[c])});
  // how far along the ray it is to the first triangle; 0: there is none
  auto const findFirst = [&](XYZ const& from, XYZ const& along) {
    double first = 0;
    for (auto const& [a, b, c] : triangles) {
      // Writes the point that is hit as a + u * ab + v * ac. It lies in the triangle if u and v
      // aren't negative and their sum is at most 1, and t is the distance along the ray.
      XYZ const ab = b - a, ac = c - a, cross = along.cross(ac), offset = from - a, turned = offset.cross(ab);
      double const determinant = ab.dot(cross), u = offset.dot(cross) / determinant,
                   v = along.dot(turned) / determinant, t = ac.dot(turned) / determinant;
      // The small bound skips the triangle on which a ray to the sun begins. For a triangle
      // parallel to the ray the divisions give infinity or no number, and one of the comparisons
      // fails.
      if (u >= 0 && v >= 0 && u + v <= 1 && t > 1e-6 && (first == 0 || t < first)) first = t;
    }
    return first;
  };

  XYZ toSun(-2, 1, 1.5);
  toSun.unit(&toSun);
  WindowView slanted(12, {1, -2, 1}, {0, 0, 1});
  DepthPicture other(&slanted);
  // The viewport wants the direction in which the light travels, the opposite of the one towards
  // the sun.
  other.prepare = [&](GContextViewportInfo& viewport) { setSun(viewport, -toSun); };
  other.draw = [&](GContextZBuffer& context) {
    GZBufferAttrRenderNode attributes;
    attributes.setPolygonMode(PolygonMode_Fill, FaceSide_Both);
    context.drawRenderNode(attributes);
    context.drawRenderNode(GColorRenderNode(greenColor));
    drawMesh(context, *mesh);
    drawShadows(context, [&] { drawMesh(context, *mesh); });
  };
  other.update();
  XYZ right, above, toViewer;
  slanted.getViewVectors(right.data(), above.data(), toViewer.data());
  int numLit = 0, numShaded = 0, numWrong = 0;
  for (int y = 4; y < 600; y += 9)
    for (int x = 4; x < 800; x += 9) {
      // The middle of the pixel. Rows grow downwards, so y is negative on the page.
      XYZ const page(x + 0.5, -y - 0.5, 0);
      XYZ eye;
      slanted.pageToLocal(page.data(), eye.data());
      // Starts 100 feet nearer to the viewer, outside the ball, which is nowhere thicker than 20
      // feet from its centre. So the first hit is the surface that is seen.
      eye = eye + 100 * toViewer;
      double const distance = findFirst(eye, -1 * toViewer);
      if (distance == 0) continue;
      XYZ const seen = eye - distance * toViewer;
      // A second ray from the seen point: if anything lies between it and the sun, the point is in
      // shade.
      bool const isShaded = findFirst(seen, toSun) != 0;
      ++(isShaded ? numShaded : numLit);
      // Shade halves the green of 255 to 128, and 0xC0 lies midway. Ray and picture disagree if
      // just one of them says shaded.
      numWrong += isShaded != (other.pixel(x, y) >> 8 < 0xC0);
    }
  EXPECT_GT(numLit, 300);
  EXPECT_GT(numShaded, 500);
  // A few samples may fall on the very edge of a shadow, where rounding decides.
  EXPECT_LE(numWrong, 3);
}

// Light fades on a ball: nothing tells where its facets begin to lie in their own shadow, nor where they end. Its far
// side is cut off.
TEST_F(GlContextTest, BallsTurnSmoothlyFromTheSun) {
  Owner<FacetedTopology> const ball = makeBall(16, 32, NF_OnePerPoint, [](double, double) { return 20; });
  WindowView slanted(12, {1, -1.1, 0.9}, {0, 0, 1});
  DepthPicture other(&slanted);
  other.prepare = [](GContextViewportInfo& viewport) { setSun(viewport, {2, 1, -1}); };
  for (bool const hasShadows : {true, false}) {
    other.draw = [&](GContextZBuffer& context) {
      GZBufferAttrRenderNode attributes;
      attributes.setEnableLighting(true);
      context.drawRenderNode(attributes);
      context.drawRenderNode(GMaterialRenderNode(nullptr, ElementId(), 0xC8C8C8, nullptr));
      context.setClipPlanes(ClipPlanes::box({-50, -50, -50}, {50, 1.3, 50}));
      GClippingRenderNode clipping;
      clipping.setModelClipping(true);
      context.drawRenderNode(clipping);
      drawMesh(context, *ball);
      // The first round draws shadows, the second stops here, with the ball lit in the same way.
      // Both must fade as evenly.
      if (!hasShadows) return;
      drawShadows(context, [&] {
        drawMesh(context, *ball);
        context.drawRenderNode(GClippingRenderNode());  // nothing else is cut
      });
      drawShadows(context, [] {});  // no further ones
    };
    other.update();
    int steepest = 0, darkest = 255, brightest = 0;
    for (int y = 0; y < 600; ++y)
      for (int x = 1; x < 800; ++x) {
        // Compares neighbours within the ball only: the step to the white ground would be far
        // steeper than anything on it.
        if (other.pixel(x - 1, y) == white || other.pixel(x, y) == white) continue;
        int const before = int(other.pixel(x - 1, y) & 0xFF), here = int(other.pixel(x, y) & 0xFF);
        steepest = std::max(steepest, std::abs(here - before));
        darkest = std::min(darkest, here);
        brightest = std::max(brightest, here);
      }
    EXPECT_LE(steepest, 12);
    // Without shadows the darkest parts keep 0.6 of 200, which is 120. Shade halves that to 60.
    EXPECT_NEAR(darkest, hasShadows ? 60 : 120, 1);
    EXPECT_GT(brightest, 170);
  }

  // one that isn't seen itself, as glass is drawn later
  other.draw = [&](GContextZBuffer& context) { drawShadows(context, [&] { drawMesh(context, *ball); }); };
  other.update();
  // Without the ball there is no surface in the picture for a shadow to fall on.
  for (int x = 0; x < 800; ++x) ASSERT_EQ(other.pixel(x, 300), white) << x;
}

// Like round things it has a normal at each point. The evening sun hardly touches it.
TEST_F(GlContextTest, LowSunLeavesLevelGroundBright) {
  Owner<FacetedTopology> const ground(FacetedTopology::createFacetedTopology(0));
  ground->setNormalsFlag(NF_OnePerPoint, nullptr, false);
  double const up[3] = {0, 0, 1};
  for (XYZ const& p : {XYZ(-20, -20, 0), XYZ(20, -20, 0), XYZ(0, 20, 0)})
    ground->addPoint({p.x, p.y, p.z}, up, true, nullptr, 1);
  int const facet[3] = {0, 1, 2};
  ground->addFacet(facet, nullptr, nullptr);
  // The sun stands about 6 degrees above the horizon, so a tiny error in depth would be enough to
  // let the ground shade itself.
  picture.prepare = [](GContextViewportInfo& viewport) { setSun(viewport, {1, 0, -0.1}); };
  std::uint32_t colors[2];
  for (bool const hasShadows : {false, true}) {
    draw = [&](GContextZBuffer& context) {
      GZBufferAttrRenderNode attributes;
      attributes.setEnableLighting(true);
      context.drawRenderNode(attributes);
      context.drawRenderNode(GMaterialRenderNode(nullptr, ElementId(), 0xC8C8C8, nullptr));
      drawMesh(context, *ground);
      if (hasShadows) drawShadows(context, [&] { drawMesh(context, *ground); });
    };
    picture.update();
    colors[hasShadows] = pixel(400, 300);
  }
  // The ground is the only body that casts a shadow, and nothing lies under it. So its colour must
  // be the same with and without shadows.
  EXPECT_EQ(colors[1], colors[0]);
}

TEST_F(GlContextTest, ClearsInTheOrderOfDrawing) {
  draw = [](GContextZBuffer& context) {
    fill(context, greenColor, {-30, -10, 5}, {30, 10, 5});
    // Wipes colours only. The green area disappears, but its depth would remain without the next
    // line.
    context.clearColor(blueColor);
    context.clearDepth(1);
    fill(context, redColor, {-10, -10, 5}, {10, 10, 5});
    // Needed for the next green area: it is at height 0, below the red one at 5, and would be
    // hidden by the depth that was left there.
    context.clearDepth(1);
    fill(context, greenColor, {-5, -5, 0}, {5, 5, 0});
    fill(context, blueColor, {10, -10, 0}, {20, 10, 0});
    // Affects its rectangle alone: at column 600 row 290 becomes red, while row 310 keeps the
    // blue.
    context.clearBackground({500, 0, 800, 300}, redColor);
  };
  picture.update();
  EXPECT_EQ(pixel(400, 300), green);
  EXPECT_EQ(pixel(300, 300), red);
  EXPECT_EQ(pixel(200, 300), blue);
  EXPECT_EQ(pixel(600, 310), blue);
  EXPECT_EQ(pixel(600, 290), red);
}

TEST_F(GlContextTest, TellsWhatIsHidden) {
  GRenderResults results[3];
  draw = [&](GContextZBuffer& context) {
    fill(context, redColor, {-10, -10, 5}, {10, 10, 5});
    // Under the red area, on it, and beside it at the same height as the first. Only the first one
    // is hidden.
    XYZ const points[] = {{0, 0, 0}, {0, 0, 5}, {20, 0, 0}};
    for (int i = 0; i < 3; ++i)
      results[i] = context.drawVisiNode(GVisiRenderNode(nullptr, points[i].data(), SL_ModelDefault));
  };
  picture.update();
  EXPECT_NE(results[0], GRR_GoOn);
  EXPECT_EQ(results[1], GRR_GoOn);
  EXPECT_EQ(results[2], GRR_GoOn);
  EXPECT_EQ(pixel(640, 300), white);  // asking leaves no trace
}

TEST_F(GlContextTest, HidesTextsLikeAnythingElse) {
  constexpr COLORREF letterColor = 0x000080;
  Owner<GText> const text = makeLargeText();
  for (GBackgroundMode const mode : {BackgroundMode_Transparent, BackgroundMode_Opaque})
    for (COLORREF const ground : {redColor, COLORREF(0xFFFFFF)}) {  // opaque texts fill theirs with the second
      draw = [&](GContextZBuffer& context) {
        // Lies half a foot above the text's plane and left of its start, so whatever the text adds
        // there must stay hidden.
        fill(context, greenColor, {-30, -10, 0.5}, {0, 10, 0.5});
        fill(context, ground, {0, -10, -5}, {30, 10, -5});
        GCommAttrRenderNode attributes(context.getCommAttrNode(), letterColor);
        attributes.setBackgroundMode(mode);
        context.drawRenderNode(attributes);
        drawText(context, *text);
        // Takes the place of the ground around the letters. Where a text wrote depth without
        // covering the pixel, the red ground would remain as a hole.
        fill(context, blueColor, {0, -10, -0.5}, {30, 10, -0.5});  // later, but behind the text
      };
      picture.update();
      int onGreen = 0, letters = 0, holes = 0, paper = 0, fringes = 0;
      for (int x = 200; x < 600; ++x)
        for (int y = 200; y < 400; ++y) {
          onGreen += x < 400 && pixel(x, y) != green;
          // Dark red as a pixel. It has no green part, nor has blue, so green to the right of
          // column 400 betrays a mix with white paper.
          letters += pixel(x, y) == gfx::swapRedAndBlue(letterColor);
          holes += pixel(x, y) == red;
          paper += pixel(x, y) == white;
          fringes += x >= 400 && (pixel(x, y) & green) != 0;  // soft edges mix with what lies behind: blue
        }
      EXPECT_EQ(onGreen, 0);
      EXPECT_GT(letters, 100);
      EXPECT_EQ(holes, 0);
      // Only opaque texts bring their white ground with them. A white ground below mustn't be left
      // over round transparent ones.
      EXPECT_EQ(paper > 100, mode == BackgroundMode_Opaque);
      EXPECT_EQ(fringes > 0, mode == BackgroundMode_Opaque);
      EXPECT_EQ(pixel(590, 390), blue);
    }
}

// Also where so much comes between them that the queue is full
TEST_F(GlContextTest, MixesSoftEdgesOfLettersWithLinesThatComeLater) {
  Owner<GText> const text = makeLargeText();
  auto const drawWith = [&](int numPoints) {
    Arr<GColoredPoint> points;
    points.resize(numPoints);
    // They are all in one place, in a lower corner far from the text. They add nothing to the
    // picture but bulk between the text and the line.
    for (GColoredPoint& point : points) point = {-20, -20, 0, redColor};
    draw = [&](GContextZBuffer& context) {
      GCommAttrRenderNode attributes(context.getCommAttrNode(), 0);
      attributes.setBackgroundMode(BackgroundMode_Transparent);
      context.drawRenderNode(attributes);
      drawText(context, *text);
      context.output()->drawPointCloud({Outline(), points});
      setPen(context, redColor, 150);
      // Lies behind the letters and comes after them, so their soft edges have to be mixed with
      // its red and not with the white that was there before.
      line(context, {-20, 1, -1}, {20, 1, -1});
    };
    picture.update();
    return picture.window.picture.bits;
  };
  // With 300,000 points or a single one, the pictures have to agree in each byte.
  EXPECT_TRUE(drawWith(300'000) == drawWith(1));
}

// A pixel that isn't an element's number would be that of another one.
TEST_F(GlContextTest, NumbersTextsAndBitmapsByWholePixels) {
  constexpr COLORREF number = 0x000007;
  Owner<GRichText> const rich = makeRichText("Hall");
  rich->transform(Trf({96, 0, 0}, {0, 96, 0}, {0, 0, 96}, {10, 20, 0}));
  GBitmap bitmap(BitmapType::Bitmap_Graphics_Equal, 0);
  bitmap.setCoord(XYZ(-10, 0, 0).data());
  // This algorithm draws elements in colours that are their numbers, so no edge may be smoothed
  // and no colour mixed.
  picture.prepare = [](GContextViewportInfo& viewport) { viewport.setDrawingAlgorithm(DA_OcclusionCulling); };
  draw = [&](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(number));
    context.drawRenderNode(GRichTextRenderNode(rich.get(), HiliteCode_None));
    context.drawRenderNode(GBitmapRenderNode(&bitmap));
  };
  picture.update();
  for (CRect const& half : {CRect(0, 0, 400, 600), CRect(400, 0, 800, 600)}) {
    int const numPixels = picture.count(gfx::swapRedAndBlue(number), half);
    EXPECT_GT(numPixels, 20);
    // Each pixel of a half is either exactly the number or white. The bitmap is on the left and
    // the rich text on the right, and both have to be there.
    EXPECT_EQ(numPixels + picture.count(white, half), 400 * 600);
  }
}

// Trees are found by their leaves, and what stands behind them between these.
TEST_F(GlContextTest, NumbersImagesWhereTheyAreMoreThanHalfOpaque) {
  ARasterImage pixels(4, 4);
  TestImageInfo info(&pixels, 8, 4);
  info.getTrfForWrite()->setTranslation({0, 0, 5});
  GImage const image(&info);
  picture.prepare = [](GContextViewportInfo& viewport) { viewport.setDrawingAlgorithm(DA_OcclusionCulling); };
  draw = [&](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(redColor));
    context.drawRenderNode(GImageRenderNode(&image));
    fill(context, greenColor, {-10, -10, 0}, {10, 10, 0});
  };
  // 0x70 is just less than half transparent, so the image still counts and hides the green area.
  // 0x90 is just more, and the area is found behind it.
  for (auto const& [transparency, seen] : {std::pair(0u, red), {0x70u, red}, {0x90u, green}, {0xFFu, green}}) {
    pixels.getBitmap()->forEachPixel({0, 0, 4, 4}, [&](std::uint32_t& pixel) { pixel = transparency << 24 | blue; });
    picture.update();
    EXPECT_EQ(pixel(400, 300), seen) << transparency;
  }
}

TEST_F(GlContextTest, LetsAllShineThroughGlassyImages) {
  ARasterImage glass(4, 4);
  glass.getBitmap()->forEachPixel({0, 0, 4, 4}, [](std::uint32_t& pixel) { pixel = 0x80000000 | blue; });
  TestImageInfo info(&glass, 8, 4);
  info.getTrfForWrite()->setTranslation({0, 0, 5});
  GImage const image(&info);
  draw = [&](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(redColor));
    line(context, {-10, 0, 0}, {10, 0, 0});
    context.drawRenderNode(GImageRenderNode(&image));
    // Comes after the image but lies under it, so the image has to be mixed with it all the same.
    fill(context, greenColor, {-10, -10, -1}, {10, 0, -1});
  };
  picture.update();
  EXPECT_EQ(pixel(400, 290), 0x8080FFu);
  EXPECT_EQ(pixel(400, 299), 0x80007Fu);
  EXPECT_EQ(pixel(400, 310), 0x00807Fu);

  // Through each other, too
  ARasterImage redGlass(4, 4);
  redGlass.getBitmap()->forEachPixel({0, 0, 4, 4}, [](std::uint32_t& pixel) { pixel = 0x80000000 | red; });
  info.image = &redGlass;
  info.getTrfForWrite()->setTranslation({0, 0, 6});
  GImage const nearer(&info);
  for (bool const isFirst : {false, true}) {
    draw = [&](GContextZBuffer& context) {
      // Exchanges the order of the two, which must not matter: the one that is nearer is always
      // mixed last.
      for (GImage const* each : {isFirst ? &nearer : &image, isFirst ? &image : &nearer})
        context.drawRenderNode(GImageRenderNode(each));
    };
    picture.update();
    // The blue glass turns white into 0x8080FF. The red one above it halves that again and adds
    // 127 of red: 64 + 127 is 0xBF, then 0x40 and 0x80.
    EXPECT_EQ(pixel(400, 310), 0xBF4080u) << isFirst;
  }
}

TEST_F(GlContextTest, DrawsBackgroundsOverWhatIsThere) {
  for (VectorizationType const type : {Vectorize_OneImage, Vectorize_Strips}) {
    ARasterImage image(40, 40);
    image.clean({0, 0, 20, 40}, false, 0xFFFFFF);
    // The right half is transparent, the left half is white and covers what lies under it.
    image.clean({20, 0, 40, 40}, true, 0);
    draw = [&](GContextZBuffer& context) {
      fill(context, greenColor, {-30, -20, 0}, {30, 20, 0});
      setPen(context, redColor, 5);
      line(context, {-20, 6.7, 0}, {20, 6.7, 0});
      context.drawBackground(&image, {0, 0, 40, 40}, {300, 200, 340, 240}, type);
    };
    picture.update();
    EXPECT_EQ(pixel(310, 220), white);
    // Strips leave the transparent half open, so the red line shows. As one image the transparent
    // pixels are drawn as well, in black.
    EXPECT_EQ(pixel(330, 220), type == Vectorize_Strips ? red : 0);
    EXPECT_EQ(pixel(290, 220), red);
  }
}

TEST_F(GlContextTest, ShowsTextsThatLieOnTheFloorFromAside) {
  // Looks along the floor, so a text that lay flat would be seen from its edge, as a line at most.
  WindowView front(12, {0, -1, 0}, {0, 0, 1});
  DepthPicture other(&front);
  Owner<GText> const text = makeLargeText();
  other.draw = [&](GContextZBuffer& context) { drawText(context, *text); };
  other.update();
  int letters = 0, topRow = 600, lastRow = 0;
  for (int y = 0; y < 600; ++y)
    for (int x = 0; x < 800; ++x)
      if (other.pixel(x, y) == 0) {
        ++letters;
        topRow = std::min(topRow, y);
        // Rows are visited from the top, so the last one found is the lowest.
        lastRow = y;
      }
  EXPECT_GT(letters, 100);
  // More than a foot from top to bottom: the letters have been turned towards the viewer.
  EXPECT_GT(lastRow - topRow, 12);

  other.draw = [&](GContextZBuffer& context) {  // unless they belong to the model
    context.drawRenderNode(GTextVisiRenderNode(text.get(), XYZ().data(), SL_ModelDefault));
    drawText(context, *text);
    context.drawRenderNode(GTextVisiEndRenderNode());
  };
  other.update();
  // Between these two nodes the text keeps its place in the model, lies flat and can't be seen
  // from the side.
  EXPECT_EQ(other.count(white), 800 * 600);
}

// It lies on the floor, runs through a slanted wall, and is seen exactly from its edge, but for rounding.
TEST_F(GlContextTest, HidesThatHalfOfATextWhichIsBehindAWall) {
  Owner<GText> const text = makeLargeText();
  text->setTextAlignAndJustifyDirectlyForImport(TextAlign_Center);
  text->setCoord(XYZ(0, 0, 0.3).data());
  for (double angle = 0; angle < 6; angle += 0.3) {
    XYZ const toViewer(std::cos(angle), std::sin(angle), 0), right(-toViewer.y, toViewer.x, 0), up(0, 0, 50);
    // Reads across the page and lies on the floor, with its top pointing away from the viewer, at
    // each of the angles.
    text->setOrient(right.data(), (-toViewer).data());
    WindowView aside(12, toViewer, up);
    DepthPicture other(&aside);
    int numLetterPixels[2];
    for (bool const hasWall : {false, true}) {
      other.draw = [&](GContextZBuffer& context) {
        // The wall stands upright and runs from the far left to the near right through the middle
        // of the text, at 45 degrees to the view. So it is before the right half and behind the
        // left one.
        XYZ const along = 20 * (right + toViewer);
        Arr<double[3]> wall;
        for (XYZ const& corner : {-along - up, along - up, along + up, up - along})
          std::copy_n(corner.data(), 3, *wall.extend());
        // White like the ground: the wall isn't seen itself, but takes away the letters it hides.
        context.drawRenderNode(GColorRenderNode(0xFFFFFF));
        if (hasWall) context.output()->drawRegion({4}, wall);
        context.drawRenderNode(GColorRenderNode(0));
        drawText(context, *text);
      };
      other.update();
      numLetterPixels[hasWall] = 800 * 600 - other.count(white);
    }
    EXPECT_NEAR(numLetterPixels[true], numLetterPixels[false] / 2, 250) << angle;  // some letters more or less
  }
}

TEST_F(GlContextTest, ShowsAllOfATextThatReachesBehindTheEye) {
  // Sixteen letters run from the origin towards the viewer, and in perspective the eye is only 4
  // feet from there. So part of the text is behind it and has no place on the page.
  Owner<GText> const text = makeLargeText("HHHHHHHHHHHHHHHH");
  for (double const eyeDistance : {0, 4}) {
    WindowView along(12, {1, 0, 1}, {0, 1, 0}, eyeDistance);
    DepthPicture other(&along);
    other.draw = [&](GContextZBuffer& context) { drawText(context, *text); };
    other.update();
    // The bound is high enough that a text that is dropped because of one corner, or cut short,
    // fails.
    EXPECT_GT(800 * 600 - other.count(white), 3900) << eyeDistance;
  }
}

TEST_F(GlContextTest, ShowsAllOfATextOnTheFloorOrWallThatCarriesIt) {
  Owner<GText> const text = makeLargeText();
  RtfData const rtf = makeRtf("HHHHHHHH");
  for (auto const& [eyeDistance, isNote] : {std::pair(0., false), {60., false}, {0., true}, {60., true}}) {
    WindowView slanted(12, {0.6, -1, 0.7}, {0, 0, 1}, eyeDistance);
    DepthPicture other(&slanted);
    for (XYZ const& up : {XYZ(0, 1, 0), XYZ(0, 0, 1)}) {
      text->setOrient(XYZ(1, 0, 0).data(), up.data());
      Owner<GRichText> const note = makeRichText(rtf, 0, {.y = up});
      note->transform(Trf({192, 0, 0}, {0, 192, 0}, {0, 0, 192}, {}));
      int numWhite[3];
      for (int const numSurfaces : {0, 1, 2}) {
        other.draw = [&](GContextZBuffer& context) {
          // Lies in the plane of the text itself, as a floor or as a wall. Being white, it would
          // show only by covering letters.
          if (numSurfaces > 0) fill(context, 0xFFFFFF, -20 * (XYZ(1, 0, 0) + up), 20 * (XYZ(1, 0, 0) + up));
          // The direction from the surface towards the viewer: up from the floor, or to -y from
          // the wall.
          XYZ const before = XYZ(1, 0, 0).cross(up);  // a smaller one, which hides the middle
          if (numSurfaces > 1) fill(context, 0xFFFFFF, before - XYZ(3, 0, 0) - 9 * up, before + XYZ(3, 0, 0) + 9 * up);
          context.drawRenderNode(GColorRenderNode(0));
          if (isNote) context.drawRenderNode(GRichTextRenderNode(note.get(), HiliteCode_None));
          else drawText(context, *text);
        };
        other.update();
        numWhite[numSurfaces] = other.count(white);
      }
      EXPECT_LT(numWhite[0], 800 * 600 - 100);
      // The surface that carries a text mustn't cover any of it.
      EXPECT_EQ(numWhite[1], numWhite[0]) << eyeDistance << " " << up.z;
      // Shows that the text still has depth: what stands a foot before it hides its middle. For
      // notes it is only asked that no more of them is seen.
      EXPECT_GE(numWhite[2], numWhite[1] + (isNote ? 0 : 100)) << eyeDistance << " " << up.z;
    }
  }
}

TEST_F(GlContextTest, ShowsAllOfATextToWhoStandsOnTheFloorThatCarriesIt) {
  Owner<GText> const text = makeLargeText();
  // The order counts: those from HasLines on get lines, and the values are indices into numWhite.
  enum Floor { None, Endless, ALittleLower, EndsUnderTheLetters, HasLines, HasLinesAndShade };
  auto const drawFloor = [](GContext& context, Floor floor) {  // white, as what is behind the text otherwise
    if (floor == None) return;
    double const height = floor == ALittleLower ? -0.3 : 0, front = floor == EndsUnderTheLetters ? -1 : -50;
    // The second fill closes the floor downwards at its front edge, so that one can't look under
    // it.
    fill(context, 0xFFFFFF, {-50, front, height}, {50, 50, height});
    fill(context, 0xFFFFFF, {{-50, front, -30}, {50, front, -30}, {50, front, height}, {-50, front, height}});
    setPen(context, 0xFFFFFF, 3);
    // The lines are white, too, and cross under the letters. They would show if lines, which win
    // on their surface, also won over the text.
    for (int i = -30; i <= 30 && floor >= HasLines; i += 3) {
      line(context, XYZ(i, -30, 0), XYZ(i, 30, 0));
      line(context, XYZ(-30, i, 0), XYZ(30, i, 0));
    }
  };
  for (XYZ const& toViewer : {XYZ(0, -1, 0.3), {-1, -0.6, 0.3}, {-1, -0.6, 0.1}})
    for (double const eyeDistance : {0, 60})
      for (bool const isSmooth : {false, true}) {
        WindowView low(12, toViewer, {0, 0, 1}, eyeDistance);
        DepthPicture other(&low);
        other.prepare = [=](GContextViewportInfo& viewport) { viewport.setAntialiasing(isSmooth); };
        int numWhite[6];
        // None has to be the first, as each of the others is compared with its count.
        for (Floor const floor : {None, Endless, ALittleLower, EndsUnderTheLetters, HasLines, HasLinesAndShade}) {
          other.draw = [&](GContextZBuffer& context) {
            drawFloor(context, floor);
            context.drawRenderNode(GColorRenderNode(0));
            drawText(context, *text);
            if (floor == HasLinesAndShade) drawShadows(context, [] {});  // of nothing, but the text comes after it
          };
          other.update();
          numWhite[floor] = other.count(white);
          EXPECT_EQ(numWhite[floor], numWhite[None]) << floor << " " << toViewer.z << " " << eyeDistance << isSmooth;
        }
        // Some thousand pixels of letters at least, or equal counts would mean nothing.
        EXPECT_LT(numWhite[None], 800 * 600 - 1000);
      }
}

TEST_F(GlContextTest, HidesTextsBehindAWallAlsoWhereTheirFloorIsSeenNearlyFromItsEdge) {
  Owner<GText> const text = makeLargeText();
  for (double const eyeDistance : {0, 60}) {
    // Only a thousandth off the level of the floor, so depth changes enormously from one row to
    // the next. A correction for texts on their floor mustn't lift them over the wall.
    WindowView level(12, {0, -1, 0.001}, {0, 0, 1}, eyeDistance);
    DepthPicture other(&level);
    other.draw = [&](GContextZBuffer& context) {
      fill(context, 0xFFFFFF, {-50, -50, 0}, {50, 50, 0});
      // Stands 20 feet before the text and covers it in full. As it is white, the whole picture
      // has to stay white.
      fill(context, 0xFFFFFF, {{-40, -20, -30}, {40, -20, -30}, {40, -20, 30}, {-40, -20, 30}});
      context.drawRenderNode(GColorRenderNode(0));
      drawText(context, *text);
    };
    other.update();
    EXPECT_EQ(other.count(white), 800 * 600) << eyeDistance;
  }
}

// It runs away from the viewer: there it is farther away than the text, and letters reach over it.
TEST_F(GlContextTest, HidesAllOfATextBehindASlantedWall) {
  Owner<GText> const text = makeLargeText();
  for (double const eyeDistance : {0, 30})
    for (double const x : {-12, -4, 4}) {
      WindowView slanted(12, {-1, -0.4, 0.2}, {0, 0, 1}, eyeDistance);
      DepthPicture other(&slanted);
      text->setCoord(XYZ(x, 6, 0).data());
      other.draw = [&](GContextZBuffer& context) {
        fill(context, 0xFFFFFF, {-50, -50, 0}, {50, 50, 0});
        fill(context, 0xFFFFFF, {{-50, 0, 0}, {50, 0, 0}, {50, 0, 20}, {-50, 0, 20}});
        drawText(context, *text);
      };
      other.update();
      EXPECT_EQ(other.count(white), 800 * 600) << eyeDistance << " " << x;
    }
}

TEST_F(GlContextTest, HidesTextsOnTheOtherSideOfAFloor) {
  Owner<GText> const text = makeLargeText();
  for (double const thickness : {0.6, 0.13})
    for (double const eyeDistance : {0, 60}) {
      WindowView slanted(12, {-1, -0.6, 0.5}, {0, 0, 1}, eyeDistance);
      DepthPicture other(&slanted);
      other.draw = [&](GContextZBuffer& context) {
        // Lies above the text, and the view comes from above. Even 0.13 feet have to be enough to
        // hide it, though texts win on a floor in their own plane.
        fill(context, 0xFFFFFF, {-50, -50, thickness}, {50, 50, thickness});
        context.drawRenderNode(GColorRenderNode(0));
        drawText(context, *text);
      };
      other.update();
      EXPECT_EQ(other.count(white), 800 * 600) << thickness << " " << eyeDistance;
    }
}

// Texts, notes and images on a floor, in all directions
TEST_F(GlContextTest, ShowsTheSameWhereAPartIsDrawnAnew) {
  RtfData const rtf = makeRtf("HHHH");
  ARasterImage pixels(4, 4);
  pixels.clean({0, 0, 4, 4}, false, blueColor);
  for (double const eyeDistance : {0, 40}) {
    WindowView low(12, {-1, -0.6, 0.3}, {0, 0, 1}, eyeDistance);
    DepthPicture other(&low);
    other.draw = [&](GContextZBuffer& context) {
      fill(context, 0xC0C0C0, {-50, -50, 0}, {50, 50, 0});
      context.drawRenderNode(GColorRenderNode(0));
      for (int i = 0; i < 12; ++i) {
        // The angle is i in radians, so the twelve directions spread round the circle. Each y is x
        // turned by a quarter, and the places move outwards by a foot each time.
        XYZ const x(std::cos(i), std::sin(i), 0), y(-x.y, x.x, 0), place = (2. + i) * x;
        Owner<GText> const text = makeLargeText();
        text->setOrient(x.data(), y.data());
        text->setCoord(place.data());
        drawText(context, *text);
        Owner<GRichText> const note = makeRichText(rtf, 0, {x, y});
        note->transform(Trf({192, 0, 0}, {0, 192, 0}, {0, 0, 192}, -place));
        context.drawRenderNode(GRichTextRenderNode(note.get(), HiliteCode_None));
        TestImageInfo info(&pixels, 3, 1);
        *info.getTrfForWrite() = Trf(x, y, {0, 0, 1}, 15 * y);
        GImage const image(&info);
        context.drawRenderNode(GImageRenderNode(&image));
      }
    };
    other.update();
    // A copy, as the parts are drawn into the same bits below.
    std::vector<std::uint8_t> const whole = other.window.picture.bits;
    // The steps are as wide as the parts, so together they cover the window. The last ones reach
    // over its border: 798 + 133 is more than 800.
    for (int x = 0; x < 800; x += 133)
      for (int y = 0; y < 600; y += 99) {
        // Without this the part could be taken from the kept picture, and nothing would be drawn
        // anew.
        other.overlays->invalidate();
        other.drawInvalid({x, y, x + 133, y + 99});
        // Compares the whole window, so a part must neither differ within its rectangle nor touch
        // what lies round it.
        EXPECT_TRUE(other.window.picture.bits == whole) << eyeDistance << " " << x << " " << y;
      }
  }
}

// Also where the middle of the image is nearer to the eye
TEST_F(GlContextTest, ShowsAllOfATextOnAnImage) {
  ARasterImage pixels(4, 4);
  pixels.clean({0, 0, 4, 4}, false, 0xFFFFFF);
  // The image covers the middle of the floor in the same plane, and both are white. Each of the
  // places for the text lies on it.
  TestImageInfo info(&pixels, 40, 40);
  GImage const image(&info);
  Owner<GText> const text = makeLargeText("HHHH");
  for (XYZ const& toViewer : {XYZ(0.6, -1, 0.7), {-0.6, -1, 0.7}, {1, 1, 0.7}})
    for (XYZ const& place : {XYZ(-8, -8, 0), {-8, 8, 0}, {8, 8, 0}}) {
      WindowView slanted(8, toViewer, {0, 0, 1}, 80);
      DepthPicture other(&slanted);
      text->setCoord(place.data());
      int numWhite[2];
      for (bool const hasImage : {false, true}) {
        other.draw = [&](GContextZBuffer& context) {
          fill(context, 0xFFFFFF, {-50, -50, 0}, {50, 50, 0});
          if (hasImage) context.drawRenderNode(GImageRenderNode(&image));
          context.drawRenderNode(GColorRenderNode(0));
          drawText(context, *text);
        };
        other.update();
        numWhite[hasImage] = other.count(white);
      }
      EXPECT_LT(numWhite[0], 800 * 600 - 100);
      // The image may change nothing: it is white on white, and the text lies on both.
      EXPECT_EQ(numWhite[1], numWhite[0]) << toViewer.x << " " << place.x << " " << place.y;
    }
}

// It lets something through in one pixel, beside the picture.
TEST_F(GlContextTest, ShowsTextsOnASeeThroughImageAsOnOthers) {
  ARasterImage pixels(100, 100);
  TestImageInfo info(&pixels, 100, 100);
  GImage const image(&info);
  Owner<GText> const text = makeLargeText();
  // High above the scene under a sun that shines straight down, so its shadow falls on the middle
  // of the image and the texts there.
  Owner<FacetedTopology> const roof = makeSquare(0, 60);
  WindowView slanted(12, {0.6, -1, 1}, {0, 0, 1}, 80);
  DepthPicture other(&slanted);
  other.prepare = [](GContextViewportInfo& viewport) { setSun(viewport, {0, 0, -1}); };
  other.draw = [&](GContextZBuffer& context) {
    fill(context, blueColor, {-50, -50, 0}, {50, 0, 0});  // texts lie on the image alone, too
    context.drawRenderNode(GImageRenderNode(&image));
    GCommAttrRenderNode attributes(context.getCommAttrNode(), redColor);
    attributes.setBackgroundMode(BackgroundMode_Transparent);
    context.drawRenderNode(attributes);
    for (double const y : {-8, 0, 8}) {
      text->setCoord(XYZ(-6, y, 0).data());
      drawText(context, *text);
    }
    context.clearStencil(0);  // as applications may do before they count shadows
    drawShadows(context, [&] { drawMesh(context, *roof); });
  };
  std::vector<std::uint8_t> pictures[2];
  for (bool const isSeeThrough : {false, true}) {
    pixels.clean({0, 0, 100, 100}, false, 0xFFFFFF);
    // Makes the pixel in the corner fully transparent. One is enough to make the whole image count
    // as see-through, which is drawn in another way.
    if (isSeeThrough) pixels.getBitmap()->forEachPixel({0, 0, 1, 1}, [](std::uint32_t& pixel) { pixel = 0xFF000000; });
    other.update();
    pictures[isSeeThrough] = other.window.picture.bits;
  }
  EXPECT_GT(other.count(red), 1000);
  EXPECT_GT(other.count(0x808080), 1000);  // the shade
  // The corner is outside the window, so the two ways of drawing have to give the same bytes,
  // texts and shadows included.
  EXPECT_TRUE(pictures[0] == pictures[1]);
}

TEST_F(GlContextTest, ShowsATextBehindTheNearHalfOfASeeThroughImage) {
  ARasterImage glass(4, 4);
  glass.getBitmap()->forEachPixel({0, 0, 4, 4}, [](std::uint32_t& pixel) { pixel = 0x80000000 | blue; });
  TestImageInfo info(&glass, 40, 20);
  *info.getTrfForWrite() = Trf({1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {});
  GImage const image(&info);
  Owner<GText> const text = makeLargeText();
  // Five feet behind the upright image. The view is at a slant, so the near part of the image is
  // closer to the viewer than its middle, and parts of the text seem to lie before it if only
  // middles are compared.
  text->setCoord(XYZ(-15, 5, 0).data());
  WindowView slanted(12, {-1, -1, 0.5}, {0, 0, 1}, 80);
  DepthPicture other(&slanted);
  other.draw = [&](GContextZBuffer& context) {
    drawText(context, *text);
    context.drawRenderNode(GImageRenderNode(&image));
  };
  other.update();
  // Black letters seen through the glass: nothing is left of the black, and 127 of blue is added.
  // Letters that were drawn over the glass would be pure black.
  EXPECT_GT(other.count(0x00007F), 500);
}

// The eye is close to the plane through its middle, where things look endlessly large.
TEST_F(GlContextTest, KeepsANoteAtTheViewersFeetOutOfTheSky) {
  WindowView level(12, {-1, 0, 0}, {0, 0, 1}, 5);
  DepthPicture other(&level);
  Owner<GRichText> const note = makeRichText("HHHHHHHH");
  note->transform(Trf({192, 0, 0}, {0, 192, 0}, {0, 0, 192}, {-9, 3, -5}));
  other.draw = [&](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(0));
    context.drawRenderNode(GRichTextRenderNode(note.get(), HiliteCode_None));
  };
  other.update();
  // The view is level, so the horizon lies between rows 299 and 300. What is below the eye can't
  // appear above it.
  EXPECT_EQ(other.count(white, {0, 0, 800, 300}), 800 * 300);
}

TEST_F(GlContextTest, DrawsNothingOfTextsBesideThem) {
  Owner<GText> const text = makeLargeText();
  // Turned, so the edges of the letters run across the pixels and any widening by smoothing would
  // show.
  text->setOrient(XYZ(0.8, 0.6, 0).data(), XYZ(-0.6, 0.8, 0).data());
  int numWhite[2];
  for (bool const isSmooth : {false, true}) {
    picture.prepare = [=](GContextViewportInfo& viewport) { viewport.setAntialiasing(isSmooth); };
    picture.draw = [&](GContextZBuffer& context) {
      GCommAttrRenderNode attributes;
      attributes.setBackgroundMode(BackgroundMode_Transparent);
      context.drawRenderNode(attributes);
      drawText(context, *text);
    };
    picture.update();
    numWhite[isSmooth] = picture.count(white);
  }
  EXPECT_LT(numWhite[false], 800 * 600 - 100);
  // Texts have soft edges already. Smoothing the picture mustn't spread them to pixels that were
  // white before.
  EXPECT_EQ(numWhite[true], numWhite[false]);
}

TEST_F(GlContextTest, ShowsAllOfAnImageOnTheFloorHoweverSmallItIs) {
  ARasterImage pixels(4, 4);
  pixels.clean({0, 0, 4, 4}, false, blueColor);
  TestImageInfo info;
  info.image = &pixels;
  for (double const size : {10.0, 0.1}) {
    info.setWidth(size);
    info.setHeight(size);
    GImage const image(&info);
    // Scaled so that the image is 100 pixels wide in both rounds. Only the numbers in the model
    // become a hundred times smaller.
    WindowView slanted(100 / size, {0.6, -1, 0.7}, {0, 0, 1});
    DepthPicture other(&slanted);
    auto const countBlue = [&](bool hasFloor) {
      other.draw = [&](GContextZBuffer& context) {
        if (hasFloor) fill(context, greenColor, {-size, -size, 0}, {size, size, 0});
        context.drawRenderNode(GImageRenderNode(&image));
      };
      other.update();
      return other.count(blue);
    };
    EXPECT_GT(countBlue(false), 100);
    // The floor lies in the plane of the image, which is drawn later and has to win completely.
    EXPECT_EQ(countBlue(true), countBlue(false)) << size;
  }
}

// From the air, and where the eye is close above it
TEST_F(GlContextTest, ShowsAnImageInPerspectiveAsTheAreasThatAreItsPixels) {
  constexpr double size = 10;  // of a pixel
  ARasterImage pixels(8, 6);
  TestImageInfo info(&pixels, 8 * size, 6 * size);
  GImage const image(&info);
  for (auto const& [toViewer, eyeDistance] : {std::pair(XYZ(-1, -2, 2), 80), {{-1, -2, 0.5}, 12}}) {
    WindowView perspective(12, toViewer, {0, 0, 1}, eyeDistance);
    DepthPicture asAreas(&perspective), asImage(&perspective);
    auto const drawOnIt = [](GContext& context) {
      context.drawRenderNode(GColorRenderNode(0));
      // Something black on top, so that the depth of the image is compared as well and not just
      // its colours.
      context.output()->drawPolyline(rectangle({-7, -7, 0}, {7, 7, 0}), nullptr, nullptr, true);
    };
    asAreas.draw = [&](GContextZBuffer& context) {
      for (int x = 0; x < 8; ++x)
        for (int y = 0; y < 6; ++y) {
          // The first pixel is green, unlike the others, so an image that is mirrored or turned
          // would be noticed.
          COLORREF const color = x + y == 0 ? greenColor : (x + y) % 2 ? redColor : blueColor;
          // Row 0 of the image is at the top, so it covers y from 20 to 30, and row 5 covers -30
          // to -20.
          XYZ const corner(size * (x - 4), size * (2 - y), 0);
          fill(context, color, corner, corner + XYZ(size, size, 0));
          // Fills the image while the areas are drawn. So asAreas has to be updated before
          // asImage.
          pixels.clean({x, y, x + 1, y + 1}, false, color);
        }
      drawOnIt(context);
    };
    asImage.draw = [&](GContextZBuffer& context) {
      context.drawRenderNode(GImageRenderNode(&image));
      drawOnIt(context);
    };
    asAreas.update();
    asImage.update();
    int numDifferent = 0;
    for (int x = 0; x < 800; ++x)
      for (int y = 0; y < 600; ++y) numDifferent += asImage.pixel(x, y) != asAreas.pixel(x, y);
    EXPECT_GT(asAreas.count(red), 50'000);
    EXPECT_LT(numDifferent, 500) << eyeDistance;  // where two colours meet
  }
}

// As when the view comes close to an aerial photograph
TEST_F(GlContextTest, ShowsEachPixelOfALargeImageWhereFewAreSeen) {
  constexpr int width = 4000;
  ARasterImage strip(width, 1);
  for (int x = 0; x < width; ++x) strip.clean({x, 0, x + 1, 1}, false, x % 2 ? blueColor : redColor);
  // One pixel of the image is a foot wide, which is 12 pixels of the window, so about 67 of the
  // 4000 are seen.
  TestImageInfo info(&strip, width, 60);
  GImage const image(&info);
  draw = [&](GContextZBuffer& context) { context.drawRenderNode(GImageRenderNode(&image)); };
  picture.update();
  // Foot x shows pixel 2000 + x of the image, whose middle is at column 406 + 12 * x. As 2000 is
  // even, x alone tells the colour, also where it is negative.
  for (int x = -33; x < 33; ++x) EXPECT_EQ(pixel(406 + 12 * x, 300), x % 2 ? blue : red) << x;
}

// As where one lies on the floor and is seen from its end
TEST_F(GlContextTest, ShowsEachRowOfAnImageThatIsSqueezedTogether) {
  ARasterImage strip(1000, 4);
  for (int y = 0; y < 4; ++y) strip.clean({0, y, 1000, y + 1}, false, y % 2 ? blueColor : redColor);
  // A thousand pixels share 96 columns, while the four rows are 48 pixels high each. Shrinking the
  // width mustn't blend the rows.
  TestImageInfo info(&strip, 8, 16);
  GImage const image(&info);
  draw = [&](GContextZBuffer& context) { context.drawRenderNode(GImageRenderNode(&image)); };
  picture.update();
  // The image begins at row 204, so the middle of its first row is at 228.
  for (int y = 0; y < 4; ++y) EXPECT_EQ(pixel(400, 228 + 48 * y), y % 2 ? blue : red) << y;
}

TEST_F(GlContextTest, ShowsTheNewPixelsOfAWideImageOf24Bits) {
  ARasterImage pixels;
  pixels.getBitmap()->CreateDIBSection(4000, 500, 24);
  TestImageInfo info(&pixels, 10, 10);
  GImage const image(&info);
  draw = [&](GContextZBuffer& context) { context.drawRenderNode(GImageRenderNode(&image)); };
  for (auto const& [value, seen] : {std::pair(0xFF, white), {0, 0u}}) {
    // Changes only columns 2048 to 2647, at three bytes each. The image covers window columns 340
    // to 460, so column 404 shows its pixel 2150, which is among them.
    for (int y = 0; y < 500; ++y) std::fill_n(pixels.getBitmap()->row(y) + 3 * 2048, 3 * 600, value);
    picture.update();
    EXPECT_EQ(pixel(404, 300), seen);
  }
}

// What is kept from picture to picture
TEST_F(GlContextTest, ShowsTheNewPixelsOfAnImage) {
  ARasterImage pixels(10, 10);
  TestImageInfo info(&pixels, 10, 10);
  GImage const image(&info);
  draw = [&](GContextZBuffer& context) { context.drawRenderNode(GImageRenderNode(&image)); };
  // The same image object with other pixels each time, and at last the first colour again: a copy
  // kept from an earlier picture mustn't be shown.
  for (auto const& [color, seen] : {std::pair(redColor, red), {blueColor, blue}, {redColor, red}}) {
    pixels.clean({0, 0, 10, 10}, false, color);
    picture.update();
    EXPECT_EQ(pixel(400, 300), seen);
  }
  // Now the right half becomes transparent, so the kept copy has to change from solid to
  // see-through, too.
  pixels.clean({5, 0, 10, 10}, true, 0);
  picture.update();
  EXPECT_EQ(pixel(390, 300), red);
  EXPECT_EQ(pixel(410, 300), white);
}

// From so far away that in the model it covers a pixel
TEST_F(GlContextTest, ShowsAllOfATextThatKeepsItsSize) {
  WindowView far(0.1);
  DepthPicture other(&far);
  Owner<GText> const text = makeText("HHHHHHHH");
  // Its size belongs to the screen, while a pixel of this view is 10 feet wide. Choosing what is
  // worth drawing by its size in the model would leave it out.
  text->setTextFixedScreenSize(TextSize_Screen);
  other.draw = [&](GContextZBuffer& context) { drawText(context, *text); };
  other.update();
  int left = 800, right = 0;
  for (int y = 0; y < 600; ++y)
    for (int x = 0; x < 800; ++x)
      if (other.pixel(x, y) != white) {
        left = std::min(left, x);
        right = std::max(right, x);
      }
  EXPECT_GT(right - left, 50);
}

TEST_F(GlContextTest, HidesImagesAndPointsLikeAnythingElse) {
  ARasterImage pixels(4, 4);
  pixels.clean({0, 0, 4, 4}, false, blueColor);
  draw = [&](GContextZBuffer& context) {
    fill(context, greenColor, {0, -20, 0}, {20, 20, 0});
    for (double height : {-5, 5}) {
      TestImageInfo info(&pixels, 8, 4);
      // The lower image goes to the lower part of the window, round row 420, and the upper one
      // round row 180. Each is half over the green area, which begins at x = 0.
      info.getTrfForWrite()->setTranslation({0, 2 * height, height});
      GImage const image(&info);
      context.drawRenderNode(GImageRenderNode(&image));
      // Two points for each height, at columns 280 and 520. Only the second is over the green
      // area, which hides it when it lies below.
      gfx::PointCloudInMemory scan(Arr<GColoredPoint>{{-10, float(height), float(height), redColor},
                                                      {10, float(height), float(height), redColor}});
      TestPointCloudInfo scanInfo;
      scanInfo.access = &scan;
      GPointCloud const cloud(&scanInfo, Outline({-10, -5, -5}, {10, 5, 5}));
      context.drawRenderNode(GPointCloudRenderNode(&cloud, true));
    }
  };
  picture.update();
  // Of the lower image the left half is left, 48 x 48 pixels. The upper one is seen in full, 96 x
  // 48.
  EXPECT_EQ(picture.count(blue), 48 * 48 + 96 * 48);
  EXPECT_TRUE(pixel(370, 420) == blue && pixel(430, 420) == green);
  EXPECT_TRUE(pixel(370, 180) == blue && pixel(430, 180) == blue);
  EXPECT_TRUE(pixel(280, 359) == red && pixel(520, 359) == green);
  EXPECT_TRUE(pixel(280, 239) == red && pixel(520, 239) == red);
}

// The drawing thread goes on with what the main thread has begun, and the other way round.
TEST_F(GlContextTest, MayBeUsedByThreadsInTurns) {
  draw = [](GContextZBuffer& context) {
    fill(context, redColor, {-10, -10, 0}, {10, 10, 0});
    context.present({0, 0, 800, 600});
    // Joined at once, so the threads never draw at the same time. What is tested is that the
    // context can be handed over and back in the middle of a picture.
    std::thread([&] {
      fill(context, greenColor, {0, -10, 5}, {10, 10, 5});
      context.present({0, 0, 800, 600});
    }).join();
    fill(context, blueColor, {-10, -10, 10}, {-5, 10, 10});
  };
  picture.update();
  EXPECT_EQ(pixel(310, 300), blue);
  // The first area has survived both changes of thread, except where the later and nearer ones
  // cover it.
  EXPECT_EQ(pixel(380, 300), red);
  EXPECT_EQ(pixel(420, 300), green);
}

TEST_F(GlContextTest, BeginsAnewAfterAnException) {
  draw = [](GContextZBuffer&) {};
  picture.update();
  GOverlay& overlay = *picture.overlays->getOverlay(ElementId(1));
  // A second context on the same overlay. It is kept through all the drawings below, so anything
  // left over from the one that fails would show up in the next.
  Owner<GContext> const context = overlay.createContext(&picture.window);
  auto const drawAgain = [&] {
    context->drawBegin();
    try {
      picture.drawContent(context.get(), {0, 0, 800, 600});
    } catch (int) {}
    // Reached after an exception, too, so that each beginning has its end.
    context->drawEnd();
  };
  draw = [](GContextZBuffer&) { throw 1; };
  drawAgain();
  draw = [](GContextZBuffer& context) { fill(context, redColor, {-10, -10, 0}, {10, 10, 0}); };
  picture.update();
  draw = [](GContextZBuffer&) {};
  // Draws nothing, after the red square was drawn through another context. The image has to be
  // white, with neither the square nor remains of the broken drawing.
  drawAgain();
  EXPECT_EQ(overlay.getOverlayImage()->getImage()->getBitmap()->pixel(400, 300), white);
}

// The rest of its picture may have been dropped since the window was painted.
TEST_F(GlContextTest, ShowsOnlyWhatItDrawsMeanwhile) {
  draw = [&](GContextZBuffer& context) {
    fill(context, greenColor, {-30, -20, 0}, {30, 20, 0});
    // Shows the unfinished picture. The checks below then read the window while drawing is still
    // going on.
    picture.overlays->incrementalDisplay(&context);
    picture.drawInvalid();  // the whole window asks to be painted
    EXPECT_EQ(pixel(400, 300), green);
    EXPECT_EQ(pixel(300, 300), green);
  };
  picture.update();
  // Without its kept image the overlay can only restore what is drawn anew, which is the small
  // rectangle.
  GDisplayManager::releaseOverlayImages();
  picture.drawInvalid({380, 280, 420, 320});
  // Lies outside that rectangle, so the window has to keep the pixel it had.
  EXPECT_EQ(pixel(300, 300), green);
}

// The stage asks for it every few elements.
TEST_F(GlContextTest, ShowsUnfinishedPicturesOnlyNowAndThen) {
  gfx::host::stoppedClock() = -1;  // it runs
  picture.prepare = [](GContextViewportInfo& viewport) { viewport.setAntialiasing(true); };
  int numShown = 0;
  draw = [&](GContextZBuffer& context) {
    ARasterImage& image = *picture.overlays->getOverlay(ElementId(1))->getOverlayImage()->getImage();
    // A hundred shades of green. Green is the middle byte, so the numbers are the same as drawing
    // colours and as pixels.
    for (unsigned color = 0x100; color <= 0x6400; color += 0x100) {
      fill(context, color, {-10, -10, 0}, {10, 10, 0});
      context.present({});
      // The image has this very colour only if present has just brought it up to date. Otherwise
      // it still shows an older one.
      numShown += image.getBitmap()->pixel(400, 300) == color;
    }
  };
  picture.update();
  EXPECT_GT(numShown, 0);
  EXPECT_LT(numShown, 50) << "of 100";
}

TEST_F(GlContextTest, SmoothsEdgesWhenAskedTo) {
  draw = [](GContextZBuffer& context) {
    context.drawRenderNode(GColorRenderNode(0));
    context.output()->drawTriangle(XYZ(-10, -10, 0).data(), XYZ(10, -10, 0).data(), XYZ(7, 10, 0).data());
  };
  auto const countShades = [&] {
    // Row 300 cuts the two slanted sides of the triangle. What is neither white nor black there is
    // a shade of an edge.
    CRect const row{100, 300, 700, 301};
    return row.Width() - picture.count(white, row) - picture.count(0, row);
  };
  picture.update();
  // Smoothing is off unless it is asked for, so each pixel is either black or white.
  EXPECT_EQ(countShades(), 0);
  picture.prepare = [](GContextViewportInfo& viewport) { viewport.setAntialiasing(true); };
  picture.update();
  EXPECT_GT(countShades(), 0);
}

// The drawing thread waits for its next turn, which comes only when a window that closes asks for the end of its
// picture.
TEST_F(HostTest, LetsTheProgramEndInTheMiddleOfAPicture) {
  // In this style a fresh process runs the test again up to the statement that should exit,
  // instead of going on from a fork of this one, whose other threads would be missing.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto const quit = [](bool asksForTheEnd) {
    TestDrawTask* const task = new TestDrawTask;
    GIncrementalDrawTask::setGIncrementalDrawTask(task);
    if (asksForTheEnd)
      std::atexit([] { GIncrementalDrawTask::getGIncrementalDrawTask()->GIncrementalDrawTask::abortAllDrawings(); });
    WindowView view;
    DepthPicture picture(&view);
    picture.draw = [&](GContextZBuffer& context) {
      for (int i = 0; i < 2; ++i) {
        fill(context, redColor, {-10, -10, 0}, {10, 10, 0});
        context.present({});
        // Hands control back to the main thread in the middle of a picture, after something was
        // drawn and shown.
        task->switchToMainThreadAndBack();
      }
    };
    task->draw = [&](Canvas*, CRect const&) {
      // Two pictures with two switches each, so the drawing thread is still busy when the program
      // ends.
      for (int i = 0; i < 2; ++i) picture.update();
    };
    task->requestDrawingInBackgroundThread(testCanvas, {0, 0, 1, 1}, false);
    // Exit handlers and the destructors of static objects run now, but not those of view and
    // picture. The waiting thread can therefore still use them.
    std::exit(0);
  };
  for (bool const asksForTheEnd : {false, true})
    EXPECT_EXIT(quit(asksForTheEnd), testing::ExitedWithCode(0), "") << asksForTheEnd;
}

// As the drawing thread may hold it. Here a warning comes while it is held.
TEST_F(GlContextTest, LetsChildProcessesEndWhoeverHoldsTheDevice) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto const beParent = [this] {
    int status = -1;
    // Called for the warning about the size, while the device is held. The child inherits that
    // state without the thread that could let go of it.
    gfx::setLogHandler([&](gfx::LogEntry const&) {
      pid_t const child = fork();
      if (child == 0) {
        // Ends the child by a signal if its exit waits for the device, so that a hang becomes a
        // failure after ten seconds.
        alarm(10);
        std::exit(0);
      }
      waitpid(child, &status, 0);
    });
    DepthPicture tooLarge(&view, {100'000, 1});
    EXPECT_THROW(tooLarge.update(), std::length_error);
    // A child killed by the alarm hasn't exited by itself, which gives 1. So does the first value,
    // -1, if no warning came and no child was made. The parent leaves without running its own exit
    // handlers.
    std::_Exit(WIFEXITED(status) ? 0 : 1);
  };
  EXPECT_EXIT(beParent(), testing::ExitedWithCode(0), "");
}

// The device is opened once in a process, so this needs one of its own.
TEST_F(HostTest, SaysWhatDriverIsMissing) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto const drawWith = [this](char const* variable, char const* value) {
    // Has to be set before the first picture, as the driver is looked up when the device is
    // opened.
    setenv(variable, value, 1);
    setenv("MESA_SHADER_CACHE_DISABLE", "1", 1);  // it knows what the whole driver could do
    WindowView view;
    DepthPicture picture(&view);
    picture.update();
    // The death test compares what is written to the error stream, so the reports are passed on
    // there. The patterns run from beginning to end and allow no other output.
    std::cerr << host.takeReports();
    std::_Exit(0);
  };
  EXPECT_EXIT(drawWith("__EGL_VENDOR_LIBRARY_DIRS", "/nowhere"), testing::ExitedWithCode(0),
              "^5 extensions/GlDevice: There is no OpenGL driver: views with depth can't be drawn.\n$");
  // Takes a single extension away from a working driver, which is enough to make it count as too
  // old. The message names the version that is needed.
  EXPECT_EXIT(drawWith("MESA_EXTENSION_OVERRIDE", "-GL_ARB_gpu_shader5"), testing::ExitedWithCode(0),
              "^5 extensions/GlDevice: The driver lacks OpenGL 4.0 with its compatibility profile: views with depth "
              "can't be drawn.\n$");
  EXPECT_EXIT(
      drawWith("MESA_EXTENSION_OVERRIDE", "-GL_ARB_stencil_texturing"), testing::ExitedWithCode(0),
      "^5 extensions/GlDevice: The driver lacks OpenGL 4.3 or GL_ARB_stencil_texturing: views with depth can't be "
      "drawn.\n$");
}

}
