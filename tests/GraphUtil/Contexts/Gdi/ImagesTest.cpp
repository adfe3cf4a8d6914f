/*
 * Each test draws into a fresh Sheet and then reads its image, single pixels with at() and the
 * number of painted ones with countInk(). Together they pin down both place and extent: the count
 * catches stray or missing pixels that a few samples would overlook. A model point (x, -y) lies at
 * pixel (x, y), so the tests place things at negative y.
 */
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GraphUtil/Contexts/GContextPointCloudDrawInfo.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "platform/geometry/Outline.h"
#include "platform/pointclouds/PointClouds.h"
#include "tests/GraphUtil/Contexts/Gdi/Sheet.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include <numbers>

// Bitmaps, images, point clouds and backgrounds, pixel by pixel

namespace {

// These are COLORREFs, with red in the lowest byte. Pixels of a bitmap that have the key color are
// left out when it is drawn.
constexpr COLORREF red = 0x0000FF, blue = 0xFF0000, white = 0xFFFFFF, key = 0x808000;

// The image stores red and blue the other way round and has a further byte on top. Both are evened
// out here, so results can be compared with the constants above; tests that look at raw pixels
// must write red as 0xFF0000.
COLORREF at(Sheet& sheet, int x, int y) { return gfx::swapRedAndBlue(sheet.image.getBitmap()->pixel(x, y)) & 0xFFFFFF; }

// Red on the left, blue on the right
struct Flag : ARasterImage {
  Flag(int width, int height) : ARasterImage(width, height) {
    clean({0, 0, width / 2, height}, false, red);
    clean({width / 2, 0, width, height}, false, blue);
  }
};

// Width and height are the size in the model and don't depend on the number of pixels. The
// transform places the middle of the image, not a corner.
void drawImage(Sheet& sheet, ARasterImage& pixels, double width, double height, Trf const& trf) {
  TestImageInfo info(&pixels, width, height);
  *info.getTrfForWrite() = trf;
  GImage const image(&info);
  sheet.context.drawRenderNode(GImageRenderNode(&image));
}

Trf turned(double angle, XYZ const& center) {
  Trf trf;
  trf.setToRotation({0, 0, 1}, angle);
  trf.setTranslation(center);
  return trf;
}

using Images = HostTest;

}

// The anchor turns with the figure. Unturned, the 6 by 4 figure stands on (50, 50), so its upper
// left pixel is at y = 50 - 4 = 46. Clockwise it is 4 wide and 6 high and that pixel becomes the
// upper right one, at (53, 44); an anchor 3 from the left then lowers it to 47.
TEST_F(Images, BitmapsKeepTheirSizeAndWhatIsAroundThem) {
  struct {
    ViewportRotation::Enum rotation;
    double anchor[2];  // from the left, and from below
    int x, y;          // of the only pixel that isn't the key colour: the upper left one
  } const cases[] = {{ViewportRotation::None, {0, 0}, 50, 46},
                     {ViewportRotation::None, {2, 2}, 48, 48},
                     {ViewportRotation::Clockwise, {0, 0}, 53, 44},
                     {ViewportRotation::Clockwise, {3, 0}, 53, 47},  // above its point, and then at its right
                     {ViewportRotation::Counterclockwise, {0, 0}, 50, 49},
                     {ViewportRotation::Counterclockwise, {0, 2}, 48, 49}};  // at its right, and then above it
  for (auto const& [rotation, anchor, x, y] : cases) {
    Sheet sheet;
    ARasterImage figure(6, 4);
    figure.clean({0, 0, 6, 4}, false, key);
    figure.clean({0, 0, 1, 1}, false, 0);
    // The black pixel of the figure is painted in the current color, which is why red is expected
    // below.
    sheet.context.drawRenderNode(GColorRenderNode(red));
    double const place[3] = {50, -50, 0}, size[2] = {6, 4};
    sheet.context.output()->drawBitmap(GContextBitmapDrawInfo(&figure, place, anchor, size, rotation));
    EXPECT_EQ(at(sheet, x, y), red) << rotation;
    EXPECT_EQ(sheet.countInk(), 1);
    EXPECT_EQ(figure.getWidth(), 6);  // it isn't turned itself
  }
}

TEST_F(Images, BitmapsWithTransparencyKeepTheirColors) {
  GBitmap warning(BitmapType::Bitmap_Graphics_Warning, 0);
  warning.setCoord(XYZ(50, -50, 0).data());
  std::vector<std::uint8_t> before;
  for (GCanvasAlgoType canvas : {CanvasAlgo_View, CanvasAlgo_Screen}) {
    Sheet sheet;
    sheet.context.setCanvasAlgoType(canvas);
    sheet.context.drawRenderNode(GBitmapRenderNode(&warning));
    EXPECT_GT(sheet.countInk(), 20);
    EXPECT_EQ(at(sheet, 42, 42), white);
    // In the first round there is nothing to compare with yet, so the check only counts in the
    // second, when the two canvas types must differ.
    EXPECT_NE(sheet.image.getBitmap()->bits, before);  // faded on screens
    before = sheet.image.getBitmap()->bits;
  }
  Sheet sheet;
  warning.setCoord(XYZ(-20, -50, 0).data());
  sheet.context.drawRenderNode(GBitmapRenderNode(&warning));
  EXPECT_EQ(sheet.countInk(), 0);
}

// 40 by 20 around (100, 50) covers 80 to 119 and 40 to 59, with the change from red to blue at
// 100. After a quarter turn the red left half is below, and the image is only 20 wide, so (85, 50)
// stays white.
TEST_F(Images, LieInTheModel) {
  Flag flag(10, 4);
  Sheet sheet;
  drawImage(sheet, flag, 40, 20, turned(0, {100, -50, 0}));
  EXPECT_EQ(sheet.countInk(), 40 * 20);
  EXPECT_TRUE(at(sheet, 80, 40) == red && at(sheet, 99, 59) == red && at(sheet, 100, 40) == blue &&
              at(sheet, 119, 59) == blue);

  Sheet other;
  drawImage(other, flag, 40, 20, turned(std::numbers::pi / 2, {100, -50, 0}));
  EXPECT_TRUE(at(other, 95, 65) == red && at(other, 105, 35) == blue && at(other, 85, 50) == white);
  drawImage(other, flag, 40, 20, Trf({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {100, -150, 0}));
  EXPECT_TRUE(at(other, 85, 150) == blue && at(other, 115, 150) == red);
  // Turned and mirrored images must leave the device's transform as it was after the upright one.
  EXPECT_EQ(other.context.getDC()->GetWorldTransform(), sheet.context.getDC()->GetWorldTransform());

  Sheet third;  // too small, beside the page, on edge, without pixels
  drawImage(third, flag, 0.9, 100, turned(0, {100, -50, 0}));
  drawImage(third, flag, 40, 20, turned(0, {-50, -50, 0}));
  // The image's x axis points along the line of sight here, so it has no width on the page.
  drawImage(third, flag, 40, 20, Trf({0, 0, 1}, {0, 1, 0}, {-1, 0, 0}, {100, -50, 0}));
  EXPECT_EQ(third.countInk(), 0);
}

// In this layer 40 / 1152 comes out as 40 pixels. Only the size is treated so: the middle still
// lies at (100, -50).
TEST_F(Images, HaveTheirSizeOnPaperAmongAnnotations) {
  Flag flag(10, 4);
  Sheet sheet;
  sheet.viewport->setSiftLayer(SL_ModelAnnotation);
  constexpr double scale = 1. / 1152;
  drawImage(sheet, flag, 40 * scale, 20 * scale, turned(0, {100, -50, 0}));
  EXPECT_EQ(sheet.countInk(), 40 * 20);
}

// Each drawn pixel joins a red column with a transparent one, which over white gives 0x8080FF. Red
// must stay at FF: if the black behind the transparent pixels were averaged in, the result would
// be darker.
TEST_F(Images, KeepTheirColorsWhenTheyShrink) {
  ARasterImage fence(40, 20);  // one can see through every other column
  fence.clean({0, 0, 40, 20}, true, 0);
  for (int x = 0; x < 40; x += 2) fence.clean({x, 0, x + 1, 20}, false, red);
  Sheet sheet;
  drawImage(sheet, fence, 20, 10, turned(0, {100, -50, 0}));
  EXPECT_EQ(sheet.countInk(), 20 * 10);
  EXPECT_EQ(at(sheet, 100, 50), 0x8080FFu);
}

// The size grows with 200 / distance: at 100 the image is 80 by 40, at 400 it is 20 by 10. Its
// middle is at distance / 2, which the same factor always brings to 100. At -100 it is behind the
// eye, and nothing may be drawn.
TEST_F(Images, AreSmallerWhereTheyAreFartherAway) {
  Flag flag(10, 4);
  for (double distance : {100, 200, 400, -100}) {  // from the eye; the sheet is at 200
    SheetView view(1, {0, 0, 1}, 200);
    Sheet sheet(200, 200, &view);
    drawImage(sheet, flag, 40, 20, turned(0, {distance / 2, -distance / 2, 200 - distance}));
    double const scale = distance > 0 ? 200 / distance : 0;
    EXPECT_EQ(sheet.countInk(), 40 * scale * 20 * scale) << distance;
    EXPECT_TRUE(scale == 0 || (at(sheet, 99, 100) == red && at(sheet, 100, 100) == blue)) << distance;
  }
}

// Only a part of the enlarged image is on the page. If its pixels were cut without moving the
// place to match, the edge between red and blue would jump; it has to stay at 100 + shift.
TEST_F(Images, StandStillWhereOnlyAPartIsSeen) {
  Flag flag(8, 8);
  for (int shift : {0, 30, 77}) {  // each pixel is 100 wide
    Sheet sheet;
    drawImage(sheet, flag, 800, 800, turned(0, {100.0 + shift, -100, 0}));
    EXPECT_TRUE(at(sheet, 99 + shift, 5) == red && at(sheet, 100 + shift, 5) == blue) << shift;
    EXPECT_EQ(sheet.countInk(), 200 * 200);
  }
  // One pixel is 10000 wide, and the page lies up to 3000 left of the middle, so all of it is red.
  Sheet sheet;  // all of the page lies in one pixel
  drawImage(sheet, flag, 80000, 80000, turned(0, {3000, -3000, 0}));
  EXPECT_EQ(sheet.count([](std::uint32_t pixel) { return pixel == 0xFF0000; }), 200 * 200);
  // Scaled by 0.1 the image is 200 wide and just fills the page, with blue on the right half.
  drawImage(sheet, flag, 2000, 2000, Trf({0.1, 0, 0}, {0, 0.1, 0}, {0, 0, 1}, {100, -100, 0}));  // also when it shrinks
  EXPECT_EQ(sheet.count([](std::uint32_t pixel) { return pixel == 0x0000FF; }), 100 * 200);
}

// The viewport is clipped at x = 10, so the point at 10 is drawn and the one at 9 is not: 5 pixels
// of the line and 3 points. Reading the same words in the other encoding swaps red and blue.
TEST_F(Images, PointCloudsAreDabsOfThePen) {
  Sheet sheet(200, 200, nullptr, {10, 10, 100, 100});
  Arr<GColoredPoint> const points{{20, -20.5, 0, red}, {30, -20.5, 0, 0}, {10, -30.5, 0, blue}, {9, -40.5, 0, red}};
  Outline const box;
  // This line makes the pen current before the points are drawn, so the last line can show whether
  // it came back afterwards.
  sheet.drawLine({15, -90, 0}, {20, -90, 0});
  sheet.context.output()->drawPointCloud(
      {.outline = box, .points = points, .colorEncoding = PointCloudColorEncoding::RedLowest});
  EXPECT_TRUE(at(sheet, 20, 20) == red && at(sheet, 30, 20) == 0 && at(sheet, 10, 30) == blue);
  EXPECT_EQ(sheet.countInk(), 5 + 3);
  sheet.context.output()->drawPointCloud(
      {.outline = box, .points = points, .colorEncoding = PointCloudColorEncoding::BlueLowest});
  EXPECT_TRUE(at(sheet, 20, 20) == blue && at(sheet, 10, 30) == red);
  // Each word means red in its own encoding, so both clouds must give a red pixel.
  for (auto const& [encoding, word] :
       {std::pair(PointCloudColorEncoding::RedLowest, red), {PointCloudColorEncoding::BlueLowest, blue}}) {
    gfx::PointCloudInMemory scan({{50, -20.5, 0, word}}, encoding);
    TestPointCloudInfo info;
    info.access = &scan;
    GPointCloud const cloud(&info, Outline({0, -100, 0}, {100, 0, 0}));
    sheet.context.drawRenderNode(GPointCloudRenderNode(&cloud, true));
    EXPECT_EQ(at(sheet, 50, 20), red);
  }
  sheet.drawLine({15, -80.5, 0}, {20, -80.5, 0});  // the pen is there again
  EXPECT_EQ(at(sheet, 17, 80), 0u);
}

// The picture is drawn at twice its size. Its two opaque pixels become 4 by 2, from (52, 60) to
// (55, 61), and the transparent blue around them leaves the page untouched.
TEST_F(Images, BackgroundsShowWhatIsOpaque) {
  ARasterImage picture(4, 2);
  picture.clean({0, 0, 4, 2}, true, blue);
  picture.clean({1, 0, 3, 1}, false, red);
  Sheet sheet;
  sheet.context.drawBackground(&picture, {0, 0, 4, 2}, {50, 60, 58, 64}, VectorizationType(402));
  EXPECT_EQ(sheet.countInk(), 4 * 2);
  EXPECT_TRUE(at(sheet, 52, 60) == red && at(sheet, 55, 61) == red);
}
