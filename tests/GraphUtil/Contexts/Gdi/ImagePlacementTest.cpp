/*
 * These tests call the static helpers of GContextUtil directly: cutting an image to its visible
 * part, rendering a turned image into an upright picture, and finding the corners and colors of a
 * background. The helpers hand back results through reference arguments, and some of these are
 * input as well, so they have to be filled again before a further call.
 */
#include "GNodes/Placement/GImage.h"
#include "GraphUtil/Contexts/GContextImageDrawInfo.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/ViewDisplay/ViewDisplayMgr.h"
#include "tests/GraphUtil/Contexts/Gdi/Sheet.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"

namespace {

using ImagePlacement = HostTest;

}

// The pixel rectangle has inclusive ends, so {0, 4, 9, 0} means 10 columns and 5 rows. The
// transform puts the image's middle at (50, 50) with y turned, so the small image covers 40 to 60
// across and 45 to 55 down. A clip of 30 by 30 misses it and empties both rectangles.
TEST_F(ImagePlacement, ClipsToWholePixels) {
  XFORM const middle{1, 0, 0, -1, 50, 50};
  double size[2] = {20, 10};
  CRect place, pixels{0, 4, 9, 0};
  GContextUtil::clipSrcAndDst(middle, {0, 0, 100, 100}, size, place, pixels);
  EXPECT_EQ(place, CRect(-10, 5, 10, -5));
  EXPECT_EQ(pixels, CRect(0, 4, 9, 0));
  GContextUtil::clipSrcAndDst(middle, {0, 0, 48, 100}, size, place, pixels);  // the left part: that isn't worth a cut
  EXPECT_EQ(place, CRect(-10, 5, 10, -5));
  EXPECT_EQ(pixels, CRect(0, 4, 9, 0));
  GContextUtil::clipSrcAndDst(middle, {0, 0, 30, 30}, size, place, pixels);
  EXPECT_TRUE(place == CRect() && pixels == CRect());
  // Each pixel is now 1e6 wide and high. The clip area touches columns 4 and 5 and row 2, and one
  // more pixel is kept on every side: columns 3 to 6 and rows 3 to 1, which makes the place 4e6 by
  // 3e6.
  double large[2] = {1e7, 5e6};
  pixels = {0, 4, 9, 0};
  GContextUtil::clipSrcAndDst(middle, {0, 0, 100, 100}, large, place, pixels);
  EXPECT_EQ(place, CRect(-2000000, 1500000, 2000000, -1500000));
  EXPECT_EQ(pixels, CRect(3, 3, 6, 1));
  pixels = {0, 4, 9, 0};
  GContextUtil::clipSrcAndDstGDI(middle, {0, -100, 100, 2000000}, large, place, pixels);
  // The tall clip area keeps four rows, 3 to 0, so the place is 4e6 high.
  EXPECT_EQ(place, CRect(-2000000, 2500000, 2000000, -1500000));
  EXPECT_EQ(pixels, CRect(3, 3, 6, 0));
  // One pixel is 1e11 wide here, more than an int can hold, so only a wide remaining place is
  // asked for and no exact edges.
  double huge[2] = {1e12, 1e12};
  pixels = {0, 4, 9, 0};
  GContextUtil::clipSrcAndDst(middle, {0, 0, 30, 30}, huge, place, pixels);
  EXPECT_GT(place.Width(), 1000000);

  double const corner[2] = {0.5, -1.5};
  int x, y, w, h, left, top, width, height;
  GContextUtil::calculateRectangles(size, corner, 0, 7, x, y, w, h, left, top, width, height);
  // Halves are rounded up, 0.5 to 1 and -1.5 to -1, and a pixel width of 0 is raised to 1.
  EXPECT_TRUE(x == 1 && y == -1 && w == 20 && h == -10 && width == 1 && height == 7);
}

// A square of 20 turned by 45 degrees reaches 14.1 from its middle, so around (100, -50) it covers
// 86 to 114 across and up to -36. In the upright picture the middle (14, 14) and the upper tip are
// red, while the corner (1, 1) lies outside the square and keeps the background color.
TEST_F(ImagePlacement, DrawsTurnedImages) {
  ARasterImage pixels(10, 10);
  pixels.clean({0, 0, 10, 10}, false, 0x0000FF);
  TestImageInfo placed;
  placed.image = &pixels;
  placed.getTrfForWrite()->setToRotation({0, 0, 1}, 0.785398);
  placed.getTrfForWrite()->setTranslation({100, -50, 0});
  GImage const image(&placed);
  GContextImageDrawInfo const info(image, nullptr, ObjType_Model, ViewportRotation::None);
  SheetView const view;
  double size[2] = {20, 20};
  CRect covered, same;
  Owner<ARasterImage> const picture = GContextUtil::createImageToDraw(&view, info, size, 0xFFFFFF, covered);
  GContextUtil::calculateDstRect(&view, info, size, same);
  EXPECT_EQ(covered, same);
  EXPECT_NEAR(covered.left, 86, 1);
  EXPECT_NEAR(covered.bottom, -36, 1);
  ASSERT_TRUE(picture->getValid() && picture->getWidth() == covered.Width());
  EXPECT_EQ(picture->getBitmap()->pixel(14, 14), 0xFF0000u);
  EXPECT_EQ(picture->getBitmap()->pixel(14, 2), 0xFF0000u);
  EXPECT_EQ(picture->getBitmap()->pixel(1, 1), 0xFFFFFFFF);
}

// Four colors make one quad, its lower two corners first. With the horizon in sight there are two
// quads: plain ground up to it, then a blend from background to sky. The page is 200 high and
// corners run from -1 to 1, so a ground height of -50 gives 1 - 50 / 100 = 0.5.
TEST_F(ImagePlacement, BackgroundsFollowTheHorizon) {
  ViewDisplayMgr colors;
  colors.setSkyColor(1);
  colors.setBackgroundColor(2);
  colors.setGroundColor(3);
  struct {
    XYZ toViewer;
    double groundHeight;
    Arr<COLORREF> colors;
  } const cases[] = {
      {{0, 0, 1}, 0, {3, 3, 3, 3}},       {{0, 0, -1}, 0, {1, 1, 1, 1}}, {{0, -1, 0}, -50, {3, 3, 3, 3, 2, 2, 1, 1}},
      {{0, -1, 0}, 10, {3, 3, 2, 2}},     // the horizon lies above the picture ...
      {{0, -1, 0}, -300, {2, 2, 1, 1}},   // ... or below
      {{0, -1, 0.1}, -50, {3, 3, 2, 2}},  // parallel views that look down never reach it
      {{0, -1, -0.1}, -50, {2, 2, 1, 1}},
  };
  for (auto const& [toViewer, groundHeight, expected] : cases) {
    // A view along z can't use z as its other direction too, because the two would be parallel.
    bool const isVertical = toViewer.x == 0 && toViewer.y == 0;
    SheetView const view(1, toViewer, 0, isVertical ? XYZ(0, 1, 0) : XYZ(0, 0, 1));
    Sheet sheet;
    sheet.viewport->setViewDisplayMgr(&colors);
    sheet.viewport->setGroundHeight(groundHeight);
    Arr<double[2]> corners;
    Arr<COLORREF> found;
    GContextUtil::calcQuadCoordinates(*sheet.viewport, &view, corners, found);
    EXPECT_TRUE(found == expected) << groundHeight << " " << found.size();
    ASSERT_EQ(corners.size(), found.size());
    for (int i : {0, 1}) EXPECT_NEAR(corners[i][1], -1, 1e-6);
    if (found.size() == 8) { EXPECT_NEAR(corners[2][1], 0.5, 1e-6); }
    EXPECT_NEAR(corners[0][0], -1, 1e-6);
  }
  Sheet sheet;
  Arr<double[2]> corners;
  // The array starts with one entry, so that being left alone can be told from being emptied.
  Arr<COLORREF> found{7};
  GContextUtil::calcQuadCoordinates(*sheet.viewport, nullptr, corners, found);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GContextUtil: Inalid Input: pGView is NULL\n");
  EXPECT_EQ(found.size(), 1);

  GContextCanvasInfo const canvas(nullptr, 100, 100, {0, 10, 50, 30});
  CRect rect;
  GContextUtil::calcUpdateRectAndBackgroundRect(GContextViewportInfo(&canvas, {0, 0, 100, 100}, nullptr), rect);
  // The rectangle is measured from the other edge of the canvas, which is 100 high: 10 to 30
  // becomes 70 to 90.
  EXPECT_EQ(rect, CRect(0, 70, 50, 90));
}
