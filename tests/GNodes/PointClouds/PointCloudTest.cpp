/*
 * Checks how points of a cloud are read in batches, how many are wanted for a view, and how a
 * cloud is hit. The fixture holds a cloud over ten points in memory, and setAccess swaps in
 * another source. Source plays the part of the data being read: it notes what it was asked for,
 * and can fail or wait on demand. Engine stands for a cloud that answers hit tests itself and
 * records what it was given. Reading may run ahead in another thread, so a source has to outlive
 * the iterator that uses it.
 */
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/PointClouds/GPointCloudIterator.h"
#include "GNodes/PointClouds/PointCloudUtil.h"
#include "GraphUtil/Progressive/GProgressiveData.h"
#include "GraphUtil/Progressive/GProgressiveKey.h"
#include "GraphUtil/Progressive/GProgressiveManager.h"
#include "GraphUtil/Stages/GStageIterator.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Outline2d.h"
#include "platform/services/Options.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestView.h"
#include <future>
#include <stdexcept>

namespace {

using Encoding = PointCloudColorEncoding;

// Points 0, 1, 2 and so on along the x axis, with y and z at 0, so the hit tests below can tell by
// x which of them lie in a box.
Arr<GColoredPoint> makePoints(int count) {
  Arr<GColoredPoint> points;
  points.resize(count);
  for (int i = 0; i < count; ++i) points[i] = {float(i), 0, 0, 0xFF102030};
  return points;
}

// Remembers how many points it was asked for each time
struct Source : IPointSetIterator {
  explicit Source(int count) : left(count) {}
  int readPoints(GColoredPoint* points, int maxCount) override {
    // The number of earlier reads is the index of this one. A read that throws isn't noted in
    // asked.
    if (int(asked.size()) == throwsAt) throw std::runtime_error("unplugged");
    if (!asked.empty() && released.valid()) released.wait();
    asked.push_back(maxCount);
    int const count = std::min(maxCount, left);
    Arr<GColoredPoint> const all = makePoints(count);
    std::copy(all.begin(), all.end(), points);
    left -= count;
    return count;
  }
  // With -1 no read throws, as the number of reads never equals it.
  int left, throwsAt = -1;
  std::vector<int> asked;
  std::shared_future<void> released;  // reads after the first wait for it
};

class PointClouds : public HostTest {
protected:
  PointClouds() : m_access(makePoints(10)) { setAccess(&m_access); }
  // Builds a new cloud, so a filter or outline set on the one before is gone.
  void setAccess(IPointCloudAccess* access) {
    TestPointCloudInfo info;
    info.access = access;
    cloud.emplace(&info, Outline(XYZ(0, 0, 0), XYZ(10, 10, 0)));
  }
  Owner<GPointCloudIterator> read(IPointSetIterator& source, int maxPoints, int batchSize,
                                  GStageIterator* stage = nullptr, Encoding encoding = Encoding::RedLowest) {
    return PointCloudUtil::createIterator(&source, *cloud, stage, encoding, maxPoints, batchSize);
  }
  // The cloud points to it. Declared first, it is destroyed last.
  gfx::PointCloudInMemory m_access;
  std::optional<GPointCloud> cloud;
};

// The box from (x, -1, -1) to (x + 1, 1, 1)
Arr<SimplePlane> makeBox(double x) {
  XYZ const low(x, -1, -1), high(x + 1, 1, 1);
  return {{low, {1, 0, 0}},   {low, {0, 1, 0}},   {low, {0, 0, 1}},
          {high, {-1, 0, 0}}, {high, {0, -1, 0}}, {high, {0, 0, -1}}};
}

// A cloud with an engine of its own
struct Engine : PointCloudAccessKPX {
  Encoding getColorEncoding() const override { return Encoding::RedLowest; }
  Owner<IPointSetIterator> createPointSetIterator(MultiPlaneFilter const&) override { return nullptr; }
  bool isLegacyLargeOffset() const override { return isLegacy; }
  // Only a legacy engine gets its planes moved back by this offset.
  XYZ getToWorldFromGlobalOffset() const override { return {100, 0, 0}; }
  // Notes the planes and the tolerance for the test. The count it returns decides whether the
  // cloud is hit.
  int readPoints(Arr<AString> const&, Arr<SimplePlane> const& between, double reach) override {
    planes = between;
    tolerance = reach;
    return count;
  }
  bool hitTest(ZUVQuery* running, Trf4 const&, Outline2d const& box, XYZ const&, XYZ*) override {
    query = running;
    searched = box;
    return true;
  }
  bool isLegacy = false;
  int count = 1;
  Arr<SimplePlane> planes;
  double tolerance = 0;
  Outline2d searched;
  ZUVQuery* query = nullptr;
};

// Draws such a cloud, and has a query for it
struct EngineTask : GProgressiveTaskBase {
  // The key joins window and access, and by it the hit test finds the query for just that window.
  EngineTask(MFCView* window, PointCloudAccessKPX const* access, ZUVQuery* query) : key(window, access) {
    data.query = query;
  }
  GProgressiveKey const& getKey() const override { return key; }
  GProgressiveData* getData() override { return &data; }
  GProgressiveKeyImpl<PointCloudAccessKPX const*> key;
  GPointCloudProgressiveData data;
};

}

TEST_F(PointClouds, AreReadBatchByBatch) {
  // A limit may be passed by up to 8192 points: 1000 + 8192 = 9192 are asked for at once, but
  // never more than a batch. After 8000 of 9000 another full batch follows, and 16000 are enough.
  // A limit of 0 reads nothing, and -1 means none. A short batch isn't taken for the end, so 10
  // points in fours need a fourth read that brings nothing. With the limit 0x7FFFFFFF, adding the
  // extra must not overflow.
  struct {
    int maxPoints, batchSize, available;
    std::vector<int> asked, batches;
  } const cases[] = {
      {-1, 4, 10, {4, 4, 4, 4}, {4, 4, 2}},
      {1000, 0x40000, 100000, {9192}, {9192}},  // a little more than wanted
      {9000, 8000, 100000, {8000, 8000}, {8000, 8000}},
      {0, 4, 10, {}, {}},
      {-1, 4, 0, {4}, {}},
      {0x7FFFFFFF, 4, 2, {4, 4}, {2}},
  };
  for (int workers : {-1, 0}) {  // without a free thread it is the caller who reads
    getOptionsForWrite().poolWorkers = workers;
    for (auto const& [maxPoints, batchSize, available, asked, batches] : cases) {
      Source source(available);
      std::vector<int> sizes;
      for (auto it = read(source, maxPoints, batchSize); !it->isDone(); it->advance()) {
        EXPECT_TRUE(it->hasPoints());
        sizes.push_back(it->getPoints().size());
      }
      EXPECT_EQ(sizes, batches) << maxPoints;
      EXPECT_EQ(source.asked, asked) << maxPoints;
    }
  }
}

TEST_F(PointClouds, HaveTheWantedColors) {
  Source first(1), second(1);
  EXPECT_EQ(read(first, -1, 1)->getPoints()[0].color, 0x102030u);
  // The top byte, 0xFF, is dropped in both cases. Without a known encoding the lowest and the
  // third byte also change places, 0x102030 to 0x302010.
  EXPECT_EQ(read(second, -1, 1, nullptr, Encoding::Unknown)->getPoints()[0].color, 0x302010u);
}

TEST_F(PointClouds, EndWhereReadingFails) {
  for (int throwsAt : {0, 1}) {
    Source source(100);
    source.throwsAt = throwsAt;
    auto const it = read(source, -1, 10);
    // A failure in the first read leaves nothing to show from the start. One in the second still
    // gives the first batch and ends at advance(), which may also be called when the iterator is
    // done.
    EXPECT_EQ(it->isDone(), throwsAt == 0);
    it->advance();
    EXPECT_TRUE(it->isDone() && !it->hasPoints());
  }
  EXPECT_EQ(
      host.takeReports(),
      "8 GraphUtil/PointCloudUtil: Exception encountered while reading initial points of Point Cloud <Cloud> from "
      "the engine <Engine>\n"
      "8 GraphUtil/PointCloudUtil: Exception encountered while iterating over Point Cloud <Cloud> from the engine "
      "<Engine>\n");
}

TEST_F(PointClouds, CanBeAbandonedWhileTheyAreRead) {
  struct Impatient : GStageIterator {
    Impatient() : GStageIterator(nullptr) {}
    bool stopAtGRep(Drawer*, int) override { return true; }
  } stage;
  std::promise<void> release;
  Source source(100);
  source.released = release.get_future().share();
  auto it = read(source, -1, 10, &stage);
  EXPECT_TRUE(it->hasPoints());
  // The second read is held up until release is set. If advance() waited for it instead of asking
  // the stage first, the test would hang here.
  it->advance();
  EXPECT_TRUE(it->isDone());
  // Must come before the iterator goes, which waits for the pending read.
  release.set_value();
  it = nullptr;  // waits for the read
  // The first read and at most one ahead. Nothing is read after the stop.
  EXPECT_LE(source.asked.size(), 2u);
}

TEST_F(PointClouds, NeedAsManyPointsAsTheyCoverPixels) {
  TestView const view(12);
  auto const getSize = [&](Outline2d const& clip) {
    return PointCloudUtil::calculatePointCloudMaxSize(*cloud, &view, clip);
  };
  // The cloud measures 10 by 10 and the view shows 12 pixels per unit, so it covers 120 by 120.
  EXPECT_EQ(getSize({0, 0, 800, 600}), 120 * 120);
  // The cloud begins at pixel 400 across, so a clip that ends at 410 leaves 10 columns.
  EXPECT_EQ(getSize({0, 0, 410, 600}), 10 * 120);
  EXPECT_EQ(getSize({0, 0, 100, 100}), 0);
  cloud->setOutline(Outline());
  // No outline, no estimate: -1, which the iterator takes as no limit.
  EXPECT_EQ(getSize({0, 0, 800, 600}), -1);
}

TEST_F(PointClouds, AreHitWhereTheyHavePoints) {
  TestView const view(12);
  auto const isHit = [&](Arr<SimplePlane> const& planes) {
    return PointCloudUtil::hitTest(*cloud, view, planes, XYZ(1, 1, 0), nullptr, {});
  };
  // The box reaches from 2.5 to 3.5 and holds the point at x = 3.
  EXPECT_TRUE(isHit(makeBox(2.5)));
  EXPECT_FALSE(isHit(makeBox(20)));
  cloud->setClipFilter(MultiPlaneFilter::createMultiPlaneFilter(makeBox(6)).release());
  // The clip filter leaves only the points at 6 and 7, none of them in this box.
  EXPECT_FALSE(isHit(makeBox(2.5)));
  setAccess(nullptr);
  // The new cloud has no clip filter any more, so it is the missing access that makes this a miss.
  EXPECT_FALSE(isHit(makeBox(2.5)));

  Engine engine;
  setAccess(&engine);
  EXPECT_TRUE(isHit(makeBox(2)));
  EXPECT_EQ(engine.planes[0].point, XYZ(2, -1, -1));
  // Two pixels, at 12 pixels per unit.
  EXPECT_NEAR(engine.tolerance, 2 / 12., 1e-9);
  engine.isLegacy = true;
  engine.count = 0;
  EXPECT_FALSE(isHit(makeBox(2)));
  // The plane at x = 2 less the offset of 100.
  EXPECT_EQ(engine.planes[0].point, XYZ(-98, -1, -1));

  // Or by what is on the screen: its engine asks the query that draws it in that window
  auto* const window = reinterpret_cast<MFCView*>(8);
  auto* const query = reinterpret_cast<ZUVQuery*>(16);
  // The task without a window has no query, so the engine sees the right one only if the task is
  // looked up by window.
  for (MFCView* view : {static_cast<MFCView*>(nullptr), window})
    getProgressiveManagerForWrite()->addTask(new EngineTask(view, &engine, view ? query : nullptr));
  DebugModes::KPXpickingByHitTest.set(true);
  EXPECT_TRUE(PointCloudUtil::hitTest(*cloud, view, makeBox(2), XYZ(1, 1, 0), window, {}));
  // The mode is shared by the whole program and must not stay on for later tests.
  DebugModes::KPXpickingByHitTest.set(false);
  EXPECT_EQ(engine.query, query);
  // The point (1, 1, 0) is at (412, -312) on the screen, and the search reaches 100 to each side.
  EXPECT_EQ(engine.searched.xMin, 412 - 100);
  EXPECT_EQ(engine.searched.yMax, -312 + 100);
  // The manager outlives this test, but its tasks are keyed by the address of the local engine, so
  // they have to go first.
  getProgressiveManagerForWrite()->shutdown();
}
