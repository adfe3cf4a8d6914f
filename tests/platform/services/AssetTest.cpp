/*
 * Checks typed property assets and the filtering and reading of point clouds. The asset tests
 * start from one sample with seven properties, the last an array with a nested asset, and follow
 * it through replacing, copying, comparing, storing and dumping. The point cloud tests turn planes
 * into a filter and pass it to a cloud in memory, whose iterator then fills the caller's buffer
 * batch by batch.
 */
#include "platform/objects/ObjectStore.h"
#include "platform/pointclouds/PointClouds.h"
#include "platform/services/RenderingAsset.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"
#include <cmath>

namespace {

class Assets : public HostTest {
protected:
  static RenderingAsset sample() {
    RenderingAsset texture(RenderingAsset::GENERIC, RenderingAssetType::Appearance);
    texture.set("file", AString("wood.png"));
    RenderingAsset asset("Wood", RenderingAssetType::Appearance);
    asset.set("shiny", true);
    asset.set("renderTime", 7);
    asset.set("renderLevels", 2.5f);
    asset.set("ExposureValue", 14.0);
    asset.set("offset", UV(1, 2));
    asset.set("category", ElementId(-200));
    Arr<RenderingAsset> connected;
    connected.append(texture);
    asset.set("texture", connected);
    return asset;
  }
};

TEST_F(Assets, APropertyHasOneValueOfOneType) {
  RenderingAsset asset = sample();
  EXPECT_EQ(asset.size(), 7);
  EXPECT_EQ(*asset.find<double>("ExposureValue"), 14);
  // A lookup needs the exact type: the literal 14.0 was stored as a double, so asking for a float
  // gives null rather than a conversion. Names are matched with their case.
  EXPECT_EQ(asset.find<float>("ExposureValue"), nullptr);
  EXPECT_EQ(asset.find<double>("exposurevalue"), nullptr);
  asset.set("ExposureValue", 3);  // now a whole number
  EXPECT_EQ(asset.find<double>("ExposureValue"), nullptr);
  // ExposureValue is the int 3 by now, so renderTime goes from 7 to 3 and the count stays at
  // seven.
  asset.set("renderTime", *asset.find<int>("ExposureValue"));
  asset.set("renderTime", *asset.find<int>("renderTime"));  // from the very place that is replaced
  EXPECT_EQ(*asset.find<int>("renderTime"), 3);
  EXPECT_EQ(asset.size(), 7);
  EXPECT_TRUE(asset.removeByName("renderTime"));
  EXPECT_FALSE(asset.removeByName("renderTime"));
}

TEST_F(Assets, CopiesAreDeepAndCompareByAllValues) {
  RenderingAsset const asset = sample();
  Owner<RenderingAsset> copy = asset.clone();
  EXPECT_TRUE(copy->isEqual(asset));
  // This is a copy of the array, so the new file name only reaches the cloned asset through the
  // set() below. The original must go on answering wood.png.
  Arr<RenderingAsset> connected = *copy->find<Arr<RenderingAsset>>("texture");
  connected[0].set("file", AString("stone.png"));
  copy->set("texture", connected);
  EXPECT_FALSE(copy->isEqual(asset));
  EXPECT_EQ((*asset.find<Arr<RenderingAsset>>("texture"))[0].find<AString>("file")->toUtf8(), "wood.png");

  *copy = (*copy->find<Arr<RenderingAsset>>("texture"))[0];  // from inside itself
  EXPECT_EQ(copy->getName(), AString("Generic"));
  EXPECT_EQ(copy->find<AString>("file")->toUtf8(), "stone.png");
  EXPECT_FALSE(
      RenderingAsset("a", RenderingAssetType::Light).isEqual(RenderingAsset("a", RenderingAssetType::Exposure)));
}

TEST_F(Assets, AreStoredWhole) {
  RenderingAsset const asset = sample();
  Owner<RenderingAsset> read;
  ASSERT_EQ(gfx::readObject(gfx::storeObject(asset), &read), ErrNone);
  EXPECT_TRUE(read->isEqual(asset));
  // The dump keeps the order of the set() calls in sample(), writes true as 1 and indents the
  // nested asset below its property.
  EXPECT_EQ(dumped(*read, 1),
            "RenderingAsset Wood, type 4\n  shiny = 1\n  renderTime = 7\n  renderLevels = 2.5\n  ExposureValue = 14\n  "
            "offset = (1, 2)\n"
            "  category = -200\n  texture = 1 connected asset(s)\n    RenderingAsset Generic, type 4\n      file = "
            "wood.png\n");
}

SimplePlane plane(XYZ const& point, XYZ const& normal) {
  SimplePlane plane;
  plane.point = point;
  plane.normal = normal;
  return plane;
}

class PointClouds : public HostTest {};

TEST_F(PointClouds, FiltersKeepWhatIsInsideAllPlanes) {
  Arr<SimplePlane> planes;
  planes.append(plane({1, 0, 0}, {1, 0, 0}));
  planes.append(plane({0, 5, 0}, {0, -3, 0}));  // any length
  Owner<MultiPlaneFilter> const filter = MultiPlaneFilter::createMultiPlaneFilter(planes);
  ASSERT_TRUE(filter);
  // The normal comes back as it was given, not scaled to length one.
  EXPECT_EQ(filter->getPlanes()[1].normal, XYZ(0, -3, 0));
  // The planes keep x >= 1 and y <= 5. This point lies exactly on both, with distances (1-1)*1 = 0
  // and (5-5)*-3 = 0, and still counts as inside.
  EXPECT_TRUE(filter->testPoint({1, 5, -100, 0}));
  EXPECT_FALSE(filter->testPoint({0.5f, 0, 0, 0}));
  EXPECT_FALSE(filter->testPoint({2, 5.001f, 0, 0}));
  // Comparisons with NaN are false, so the test has to be put so that a failed comparison rejects
  // the point.
  EXPECT_FALSE(filter->testPoint({NAN, 0, 0, 0}));  // scanners leave such points
  EXPECT_TRUE(MultiPlaneFilter().testPoint({1e30f, 0, 0, 0}));

  // A position that is no number, an infinite normal and a zero normal each make the factory
  // return an empty owner.
  for (SimplePlane const& bad :
       {plane({NAN, 0, 0}, {1, 0, 0}), plane({0, 0, 0}, {0, INFINITY, 0}), plane({0, 0, 0}, {0, 0, 0})}) {
    Arr<SimplePlane> list;
    list.append(bad);
    EXPECT_FALSE(MultiPlaneFilter::createMultiPlaneFilter(list));
  }
}

TEST_F(PointClouds, IteratorsReadInBatchesAndOutliveTheCloud) {
  Arr<GColoredPoint> points;
  for (int i = 0; i < 10; ++i) points.append({float(i), 0, 0, std::uint32_t(i)});
  Arr<SimplePlane> planes;
  planes.append(plane({3, 0, 0}, {1, 0, 0}));
  Owner<IPointSetIterator> iterator;
  {
    // The cloud ends with this block and the filter with its statement, so the iterator may depend
    // on neither when it reads below.
    gfx::PointCloudInMemory cloud(points);
    EXPECT_TRUE(gfx::isRedLowest(cloud.getColorEncoding()));
    iterator = cloud.createPointSetIterator(*MultiPlaneFilter::createMultiPlaneFilter(planes));
  }
  GColoredPoint read[5];
  // x >= 3 leaves the seven points 3 to 9. The first batch holds 3 to 7, the second 8 and 9, and
  // the third is empty.
  EXPECT_EQ(iterator->readPoints(read, 5), 5);
  EXPECT_EQ(read[4].color, 7u);
  EXPECT_EQ(iterator->readPoints(read, 5), 2);
  EXPECT_EQ(read[1].x, 9);
  EXPECT_EQ(iterator->readPoints(read, 5), 0);
}

TEST_F(PointClouds, LargeOnesComeInRoundsThroughAllOfThem) {
  constexpr int size = 100'000;
  Arr<GColoredPoint> points;
  for (int i = 0; i < size; ++i) points.append({float(i), 0, 0, 0});
  Arr<GColoredPoint> read(points);
  gfx::PointCloudInMemory(points).createPointSetIterator(MultiPlaneFilter())->readPoints(read.data(), size);
  auto const getPlace = [](GColoredPoint const& point) { return int(point.x); };
  // The first tenth read must already cover the whole cloud. 10,000 of 100,000 places lie 10 apart
  // on average, so a gap of 50 would mean a region left out.
  std::ranges::sort(read.begin(), read.begin() + size / 10, {}, getPlace);
  for (int i = 1; i < size / 10; ++i) ASSERT_LT(getPlace(read[i]) - getPlace(read[i - 1]), 50);
  // Sorted as a whole, place i must hold point i, which shows that no point was lost or delivered
  // twice.
  std::ranges::sort(read, {}, getPlace);
  for (int i = 0; i < size; ++i) ASSERT_EQ(getPlace(read[i]), i);
}

}
