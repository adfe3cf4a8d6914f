/*
 * Checks nodes for images, imposters, outside geometry, points and point clouds: how a transform
 * reaches the corners or the box they report, whose copy of an asset or filter they hold, and what
 * their dumps end with. Nodes that need data from the application are built from a test info,
 * which is filled in first and then passed by pointer. After that the node is changed through its
 * own methods and asked for the result. Box queries report both by their return value and by the
 * outline they fill.
 */
#include "GNodes/Placement/GDirectContext3D.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/GImposter.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "platform/pointclouds/PointClouds.h"
#include "platform/services/RenderingAsset.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"

using Placed = HostTest;

TEST_F(Placed, ImagesLieAboutTheirOrigin) {
  TestImageInfo info;
  // Both are directions, not points. Their lengths of 5 and 0.1 don't matter, as the corners still
  // span exactly 4 by 2.
  double const base[3] = {0, 5, 0}, up[3] = {-0.1, 0, 0};
  info.setOrient(base, up);
  info.setWidth(4);
  info.setHeight(2);
  GImage image(&info);
  image.transform(Trf(XYZ(10, 0, 0)));
  Trf turn;
  // A quarter turn clockwise, (x, y) to (y, -x). The base direction (0, 1) becomes (1, 0), and up,
  // (-1, 0), becomes (0, 1).
  turn.setToRotation({0, 0, 1}, -std::acos(0));
  image.transform(turn);  // about the model's origin: (10, 0) comes to (0, -10), and the image stands upright

  XYZ corners[4];
  image.getImageInfo().getCorners(corners);
  // Clockwise from the upper left: the centre (0, -10), plus or minus half the width, 2, and half
  // the height, 1.
  XYZ const expected[4] = {{-2, -9, 0}, {2, -9, 0}, {2, -11, 0}, {-2, -11, 0}};
  // The cosine of a quarter turn isn't exactly 0 in floating point, hence a tolerance.
  for (int i = 0; i < 4; ++i)
    for (int k = 0; k < 3; ++k) EXPECT_NEAR(corners[i][k], expected[i][k], 1e-12) << i;
  // The transforms went into the node's own info, and the one it was made from hasn't moved.
  EXPECT_TRUE(info.getTrf().isIdentity());
}

TEST_F(Placed, ImpostersHaveAnAssetOrNone) {
  GImposter imposter;
  RenderingAsset const oak("Oak", RenderingAssetType::Appearance);
  imposter.setAsset(&oak);
  // The imposter holds an equal asset of its own, not the one passed in.
  EXPECT_TRUE(imposter.getAsset().get() != &oak && *imposter.getAsset() == oak);
  // Hands the imposter its own asset, so setAsset must not drop the old one before it has taken
  // over the new.
  imposter.setAsset(imposter.getAsset().get());
  EXPECT_TRUE(*imposter.getAsset() == oak);
  EXPECT_NE(dumped(imposter).find("\nRenderingAsset"), std::string::npos) << dumped(imposter);
  imposter.setAsset(nullptr);
  EXPECT_TRUE(dumped(imposter).ends_with("\nAsset is NULL"));
  // The transform is left out of the plain dump and appears only with the 1 passed below.
  EXPECT_EQ(dumped(imposter).find("Trf"), std::string::npos);
  EXPECT_NE(dumped(imposter, 1).find("\nGImposter Trf: ["), std::string::npos);
}

TEST_F(Placed, OutsideGeometryHasABoxInTheModel) {
  GDirectContext3D node("application", "source", Outline({0, 0, 0}, {1, 1, 1}), nullptr);
  node.transform(Trf(XYZ(5, 0, 0)));
  Outline box;
  EXPECT_TRUE(node.getOutline(&box));
  EXPECT_TRUE(box[0] == XYZ(5, 0, 0) && box[1] == XYZ(6, 1, 1));
  // The box still holds the result from above, so this also shows that a node without geometry
  // empties it instead of leaving it as it was.
  EXPECT_FALSE(GDirectContext3D().getOutline(&box));
  EXPECT_FALSE(box.isNonEmpty());
}

TEST_F(Placed, PointsKeepOtherFlagsThanTheCircle) {
  double const place[3] = {1, 2.5, 3};
  GPoint point(place);
  point.setDrawCircle(true);
  // Switching the circle on must not make the point look as if it had a color.
  EXPECT_TRUE(point.getDrawCircle() && point.getColor() == GPoint::noColor);
  EXPECT_TRUE(dumped(point).ends_with("\n   coord= (1, 2.5, 3)\n"));
}

TEST_F(Placed, PointCloudsOwnTheirFilters) {
  TestPointCloudInfo info;
  gfx::PointCloudInMemory points({});
  info.access = &points;
  GPointCloud cloud(&info, Outline({0, 0, 0}, {1, 1, 1}));
  EXPECT_EQ(cloud.getAccess(), &points);
  EXPECT_EQ(cloud.getEngineId() + cloud.getCloudId(), "EngineCloud");
  MultiPlaneFilter* const filter = new MultiPlaneFilter;
  cloud.setClipFilter(filter);
  // The cloud owns the filter since the line before, and taking it a second time would lead to
  // freeing it twice. The throw leaves the filter in place, as the copy below still gets one.
  EXPECT_THROW(cloud.setClipFilter(filter), DualOwnership);
  Owner<GPointCloud> const copy = cloud.copy();
  EXPECT_TRUE(copy->getClipFilter() && copy->getClipFilter() != filter && !copy->getHiliteFilter());
  cloud.transform(Trf(XYZ(0, 0, 2)));
  Outline box;
  EXPECT_TRUE(cloud.getOutline(&box) && box[1].z == 3);
  // The copy was made before the move, so its box still ends at z = 1, while the cloud's ends at 1
  // + 2 = 3.
  EXPECT_TRUE(copy->getOutline(&box) && box[1].z == 1);
}
