/*
 * Draws nodes that carry a larger object, namely point clouds, bitmaps and imposters, and checks
 * what reaches the output or the host's reports. The context collects the points of a cloud along
 * with the log, so tests can compare colours and places as well as text. View, context and
 * operations belong to the fixture, so a setting made within a test stays for its later drawings.
 * Clouds get their points from small access classes, some of which fail, never end or deliver
 * nothing.
 */
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Placement/GImposter.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "examples/house/views/ClipPlanes.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestView.h"
#include <cmath>
#include <set>
#include <stdexcept>

namespace {

// Remembers the points that arrive, and asks for a certain order of their colours
struct CloudContext : PlainContext {
  explicit CloudContext(GView* view) : canvas(nullptr, 800, 600, {0, 0, 800, 600}) {
    setViewportInfo(GContextViewportInfo(&canvas, {0, 0, 800, 600}, view));
  }
  struct Points : PrimitiveLog {
    // A large cloud arrives in several calls, so the points are appended; draw clears them before
    // the next node.
    void drawPointCloud(GContextPointCloudDrawInfo const& info) override {
      PrimitiveLog::drawPointCloud(info);
      all.append(info.points);
      cloud = info.pointCloud;
    }
    Arr<GColoredPoint> all;
    GPointCloud const* cloud = nullptr;
  } points;
  GOutput* output() override { return &points; }
  int getAuxOperations() const override { return operations; }
  GContextCanvasInfo canvas;
  // With 0x300 or 0x100 a colour arrives as the cloud in memory holds it, such as 0x112233; with 0
  // its red and blue bytes change places, giving 0x332211.
  int operations = 0x300;
};

// The origin in the middle of the page
struct PageView : TestView {
  PageView() {
    viewParameters().setProjToPageTrf(Trf({1152, 0, 0}, {0, 1152, 0}, {0, 0, 1152}, {400, -300, 0}));
    // Follows the change of the page transformation, on which the combined one depends.
    setCombinedTrf();
  }
};

struct Payload : HostTest {
  Payload() : context(&view) {}
  // The cloud is given a bare pointer, so the access must outlive it; tests declare the access
  // first. Null is allowed and yields a cloud that draws nothing.
  Owner<GPointCloud> makeCloud(IPointCloudAccess* access) {
    TestPointCloudInfo info;
    info.access = access;
    return Owner<GPointCloud>(new GPointCloud(&info, Outline(XYZ(-30, -20, 0), XYZ(30, 20, 0))));
  }
  std::string draw(GRenderNode const& node) {
    context.points.all.clear();
    context.drawRenderNode(node);
    return context.points.take();
  }
  std::vector<std::uint32_t> getColors() const {
    std::vector<std::uint32_t> colors;
    for (GColoredPoint const& point : context.points.all) colors.push_back(point.color);
    return colors;
  }
  PageView view;
  CloudContext context;
};

using Colors = std::vector<std::uint32_t>;

}

TEST_F(Payload, PointCloudsComeInTheirColorsOrThoseOfTheStyle) {
  gfx::PointCloudInMemory access(Arr<GColoredPoint>{{1, 0, 0, 0x112233}, {2, 0, 0, 0x445566}, {9, 0, 0, 0x778899}});
  Owner<GPointCloud> const cloud = makeCloud(&access);
  EXPECT_EQ(draw(GPointCloudRenderNode(cloud.get(), true)), "point cloud 3\n");
  EXPECT_EQ(getColors(), (Colors{0x112233, 0x445566, 0x778899}));
  context.operations = 0;
  draw(GPointCloudRenderNode(cloud.get(), true));
  EXPECT_EQ(getColors(), (Colors{0x332211, 0x665544, 0x998877}));

  // Parts of it: highlighted, cut away by the cloud, by the view
  cloud->setHiliteFilter(
      MultiPlaneFilter::createMultiPlaneFilter(Arr<SimplePlane>{{{1.5, 0, 0}, {1, 0, 0}}}).release());
  // Keeps the side its normal points to, x below 8, so the point at 9 goes. By the same rule the
  // highlighting plane at 1.5 picks the point at 2, which then arrives in the highlight colour
  // instead of its own.
  cloud->setClipFilter(MultiPlaneFilter::createMultiPlaneFilter(Arr<SimplePlane>{{{8, 0, 0}, {-1, 0, 0}}}).release());
  draw(GPointCloudRenderNode(cloud.get(), true));
  EXPECT_EQ(getColors(), (Colors{0x332211, 0x0000FF}));
  context.operations = 0x100;
  draw(GPointCloudRenderNode(cloud.get(), true));
  EXPECT_EQ(getColors(), (Colors{0x112233, 0xFF0000}));
  // Starts at x = 1.5 and so cuts away the point at 1; with 9 already gone, only the one at 2 is
  // left.
  Arr<double[3]> const planes = ClipPlanes::box({1.5, -1, -1}, {20, 1, 1});
  view.setModelClipper(new GViewModelClipper(planes, new ClipPlanes(planes)));
  // Stays in force for the next node. With false the cloud takes this style for its points, the
  // transparency 7 in the top byte above the colour, and the highlight no longer shows.
  context.drawRenderNode(GColorRenderNode(0x123456, 7));
  draw(GPointCloudRenderNode(cloud.get(), false));
  EXPECT_EQ(getColors(), Colors{0x07123456});
}

// A wall in the order of its scanner, with far more points than it has pixels: from afar, close by, and in a view that
// shows what stands 200 feet aside.
TEST_F(Payload, ScansShowAllThatIsInTheWindow) {
  // The 100000 points are spread evenly, so a foot holds 2000, 20 or 200 of them. The case with
  // firstShown comes last because its layout stays in the view.
  struct {
    double length, firstShown = 0;
  } const cases[] = {{50}, {5000}, {500, 200}};
  for (auto const& [length, firstShown] : cases) {
    Arr<GColoredPoint> points;
    for (int i = 0; i < 100000; ++i) points.append({float(i * length / 100000 - 25), 0, 0, 0});
    gfx::PointCloudInMemory access(points);
    TestPointCloudInfo info;
    info.access = &access;
    GPointCloud const cloud(&info, Outline({-25, -0.1, 0}, {length - 25, 0.1, 0}));
    if (firstShown > 0) {
      double const sheet = 1. / 96, aside = firstShown * sheet;
      ViewLayout layout;
      // The second region begins at foot 200 of the scan, x = 175, and is shifted back by 200
      // feet, to where foot 0 would otherwise be. The first region is pushed 9 units aside, out of
      // the window.
      layout.regions = {{{-1, -1, aside / 2, 1}, {-9, 0}}, {{aside - 25 * sheet, -1, 99, 1}, {-aside, 0}}};
      view.setViewLayout(layout);
      view.setViewRegionIndex(-1);
    }
    draw(GPointCloudRenderNode(&cloud, true));
    std::set<int> feet;
    // Counts feet from the first one shown: x = -25 is foot 0, or with firstShown 200, x = 175 is.
    for (GColoredPoint const& point : context.points.all) feet.insert(int(std::floor(point.x + 25 - firstShown)));
    for (int foot = 0; foot < 50; ++foot) EXPECT_TRUE(feet.contains(foot)) << length << " feet: " << foot;
  }
}

TEST_F(Payload, PointCloudsThatCantBeReadAreReported) {
  struct Broken : IPointCloudAccess {
    struct Points : IPointSetIterator {
      // Claims a full buffer each time without writing to it, so reading ends only if the caller
      // sets a limit.
      int readPoints(GColoredPoint*, int maxCount) override { return maxCount; }
    };
    PointCloudColorEncoding getColorEncoding() const override { return PointCloudColorEncoding::RedLowest; }
    Owner<IPointSetIterator> createPointSetIterator(MultiPlaneFilter const&) override {
      if (isUnplugged) throw std::runtime_error("unplugged");
      return Owner<IPointSetIterator>(new Points);
    }
    bool isUnplugged = true;
  } access;
  Owner<GPointCloud> const cloud = makeCloud(&access);
  EXPECT_EQ(draw(GPointCloudRenderNode(cloud.get(), true)), "");
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GRenderNode: Exception encountered while trying to draw Point Cloud <Cloud> "
            "from the engine <Engine>\n");
  access.isUnplugged = false;  // endless: as many as there are pixels, and a few
  // The outline of 60 by 40 feet covers 720 by 480 pixels at 12 a foot, 345600 in all. The two
  // batches add up to 353792, which is 8192 more.
  EXPECT_EQ(draw(GPointCloudRenderNode(cloud.get(), true)), "point cloud 262144\npoint cloud 91648\n");
  cloud->setOutline(Outline());
  EXPECT_EQ(draw(GPointCloudRenderNode(cloud.get(), true)), "");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GRenderNode: GPointCloud does not have valid outline\n");
  // The temporary cloud lives until the whole expression is done, thus through the drawing.
  EXPECT_EQ(draw(GPointCloudRenderNode(makeCloud(nullptr).get(), true)), "");
}

TEST_F(Payload, PointCloudsOfOtherEnginesArriveAsAWhole) {
  // Has no iterator and reads no points, so an output that still receives the cloud must have got
  // it as an object, in one call with 0 points.
  struct Engine : PointCloudAccessKPX {
    PointCloudColorEncoding getColorEncoding() const override { return {}; }
    Owner<IPointSetIterator> createPointSetIterator(MultiPlaneFilter const&) override { return nullptr; }
    bool isLegacyLargeOffset() const override { return false; }
    XYZ getToWorldFromGlobalOffset() const override { return {}; }
    int readPoints(Arr<AString> const&, Arr<SimplePlane> const&, double) override { return 0; }
    bool hitTest(ZUVQuery*, Trf4 const&, Outline2d const&, XYZ const&, XYZ*) override { return false; }
  } engine;
  Owner<GPointCloud> const cloud = makeCloud(&engine);
  EXPECT_EQ(draw(GPointCloudRenderNode(cloud.get(), true)), "point cloud 0\n");
  EXPECT_EQ(context.points.cloud, cloud.get());
}

TEST_F(Payload, BitmapsAreLoadedAndHandedOn) {
  GBitmap bitmap(BitmapType::Bitmap_Graphics_Equal, 0);
  bitmap.setCoord(XYZ(1, 2, 3).data());
  EXPECT_EQ(draw(GBitmapRenderNode(&bitmap)), "bitmap (1, 2, 3)\n");
  // A bitmap of type None has nothing to load and leaves no line in the log.
  EXPECT_EQ(draw(GBitmapRenderNode(Owner<GBitmap>(new GBitmap(BitmapType::None, 0)).get())), "");
}

TEST_F(Payload, ImpostersHaveTheirOwnPlaceOrThatOfTheirNode) {
  GImposter imposter;
  imposter.setTrf(Trf(XYZ(1, 2, 3)));
  // Comparing addresses shows that the node refers to the imposter's own transformation and
  // doesn't copy it. One passed to the constructor takes precedence, and with neither the node
  // reports that and answers with the identity.
  EXPECT_EQ(&GImposterRenderNode(&imposter, nullptr, nullptr, ElementId()).getTrf(), &imposter.getTrf());
  EXPECT_EQ(GImposterRenderNode(&imposter, nullptr, new Trf(XYZ(4, 5, 6)), ElementId()).getTrf().t[0], 4);
  EXPECT_TRUE(GImposterRenderNode(nullptr, nullptr, nullptr, ElementId()).getTrf().isIdentity());
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GRenderNode: Invalid asset transformation.\n");
  imposter.setAsset(Owner<RenderingAsset>(new RenderingAsset("Tree", RenderingAssetType::Appearance)).get());
  EXPECT_EQ(GImposterRenderNode(&imposter, nullptr, nullptr, ElementId()).getAsset(), imposter.getAsset().get());
}
