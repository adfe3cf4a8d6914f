/*
 * Checks the small objects that work out, from a geometry node and a view, what is needed to draw
 * an arc, a bitmap or an image. The work is done in their constructors, which is why some are
 * created just for the points that they fill in or the report that they cause.
 */
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Placement/GImage.h"
#include "GraphUtil/Contexts/GContextArcDrawInfo.h"
#include "GraphUtil/Contexts/GContextBitmapDrawInfo.h"
#include "GraphUtil/Contexts/GContextImageDrawInfo.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestView.h"

namespace {

struct DrawInfoTest : HostTest {};

TEST_F(DrawInfoTest, Arcs) {
  XYZ const axes[2] = {{1, 0, 0}, {0, 1, 0}};
  double const quarter[2] = {0, std::acos(0.0)}, center[3] = {1, 2, 0}, normal[3] = {0, 0, 1}, right[3] = {1, 0, 0};
  GArc const arc({1, 2, 0}, 3, axes, quarter, -1), circle(center, normal, right, 3, -1);
  TestView coarse(12), fine(1200);
  Arr<double[3]> points, finer;
  GContextArcDrawInfo const info(arc, &coarse, 0, &points);
  EXPECT_EQ(info.getCenter(), XYZ(1, 2, 0));
  EXPECT_EQ(info.getRadius(), 3);
  EXPECT_EQ(info.getEndParams()[1], quarter[1]);
  EXPECT_TRUE(info.isBounded());
  // The finer view needs more points for the same arc.
  GContextArcDrawInfo(arc, &fine, 0, &finer);
  EXPECT_GT(finer.size(), points.size());
  // With 1 instead of 0 only the two ends are delivered, and they replace the earlier points. The
  // arc starts at x = 1 + 3 * cos(0) = 4.
  GContextArcDrawInfo(arc, &coarse, 1, &points);
  ASSERT_EQ(points.size(), 2);
  EXPECT_EQ(points[0][0], 4);
  // A full circle has no ends.
  GContextArcDrawInfo(circle, &coarse, 1, &points);
  EXPECT_TRUE(points.empty());
}

TEST_F(DrawInfoTest, Bitmaps) {
  GBitmap drag(BitmapType::Bitmap_Graphics_DragSmall, 2 | 8);
  drag.setCoord(XYZ(1, 2, 3).data());
  GContextBitmapDrawInfo const info(drag, ViewportRotation::Clockwise);
  ASSERT_TRUE(info.getImage());
  EXPECT_EQ(info.getPosition(), XYZ(1, 2, 3));
  EXPECT_EQ(info.getOffset(), info.getSize());
  // Makes sure that the offset and the size above aren't equal just because both are zero.
  EXPECT_GT(info.getSize().u, 0);
  EXPECT_TRUE(info.isSpecialType());
  EXPECT_FALSE(
      GContextBitmapDrawInfo(GBitmap(BitmapType::Bitmap_Graphics_Equal, 0), ViewportRotation::None).isSpecialType());
}

TEST_F(DrawInfoTest, Images) {
  ARasterImage pixels(4, 3), empty;
  TestImageInfo placed;
  placed.setWidth(8);
  placed.image = &pixels;
  GImage image(&placed);
  GContextImageDrawInfo const info(image, nullptr, ObjType_Model, ViewportRotation::None);
  // Raster and transform are passed on by address, so both must outlive the info.
  EXPECT_EQ(info.getImage(), &pixels);
  EXPECT_EQ(info.getTrf(), &image.getImageInfo().getTrf());
  EXPECT_EQ(info.getUpVector(), XYZ(0, 1, 0));
  EXPECT_EQ(info.getWidth(), 8);

  // A raster without pixels counts as no image, and that is reported.
  placed.image = &empty;
  EXPECT_EQ(GContextImageDrawInfo(GImage(&placed), nullptr, ObjType_Model, ViewportRotation::None).getImage(), nullptr);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GContextDefs: Can not access image.  Image will not display\n");
}

}
