/*
 * Draws elements through a test context and compares what it reports to the host with what is
 * expected: coordinates at a limit, and boxes that are too large. The fixture's drawTwice wraps
 * the given nodes in one element, runs two complete draws and boils the report down to a short
 * word. Both tests work on the fixture's context, so its id stack and findings carry over from
 * step to step until clearAll. The second test feeds that context without any element node,
 * through its output and through a viewport.
 */
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "GraphUtil/Contexts/GContextTestData.h"
#include "GraphUtil/Contexts/GContextViewportInfo.h"
#include "GraphUtil/RenderNodes/RenderNodes.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestView.h"

namespace {

// A coordinate of exactly this size already counts as far, so the tests go 0.1 or 1 below it to
// stay inside.
constexpr double limit = 105602;

class TestDataTest : public HostTest {
protected:
  // An element with one command in it, in two draws: what is reported
  template<class... Nodes> std::string drawTwice(GRep const* graphics, Nodes const&... nodes) {
    RefPtr<GContextElementInfo> const info(new GContextElementInfo(graphics, nullptr));
    info->setElementId(ElementId(5));
    context.clearAll();
    for (int i = 0; i < 2; ++i) {
      // This runs before both draws, so in the second round it also proves that the first draw
      // ended without a report.
      EXPECT_EQ(host.takeReports(), "");
      context.drawBegin();
      context.drawRenderNode(GElementRenderNode(info.get()));
      (context.drawRenderNode(nodes), ...);
      context.drawRenderNode(GElementEndRenderNode());
      context.drawEnd();
    }
    std::string const reports = host.takeReports();
    if (reports.empty()) return "";
    bool const isFar = reports.find("large distance from origin: 5; \n") != std::string::npos;
    bool const isLarge = reports.find("Element ids are: 5; \n") != std::string::npos;
    // Without this check, a report of another kind or for another id would return "" and pass for
    // no finding.
    EXPECT_TRUE(isFar || isLarge) << reports;
    return std::string(isFar ? "far " : "") + (isLarge ? "large " : "");
  }
  TestView view;
  GContextTestData context{nullptr};
};

}

TEST_F(TestDataTest, FindsElementsThatNoModelCanHold) {
  auto const line = [](double x) {
    double const ends[2][3] = {{0, 0, 0}, {0, x, 0}};
    return GLine(ends, -1);
  };
  GLine const near = line(limit - 0.1), far = line(-limit);
  EXPECT_EQ(drawTwice(nullptr, GLineRenderNode(&near)), "");
  EXPECT_EQ(drawTwice(nullptr, GLineRenderNode(&far)), "far ");
  GPolyLine polyline;
  polyline.setCoord(Arr<XYZ>{{0, 0, 0}, {0, 0, limit}});
  EXPECT_EQ(drawTwice(nullptr, GPolylineRenderNode(&polyline)), "far ");
  GPolyMesh mesh;
  // A mesh without points has no extent, and must not be taken for one that is far away.
  EXPECT_EQ(drawTwice(nullptr, GPolymeshRenderNode(&mesh)), "");
  double const farPoint[3] = {limit, 0, 0}, up[3] = {0, 0, 1};
  mesh.getFacetedTopologyForWrite(0).addPoint(farPoint, up, false, nullptr, 1);
  EXPECT_EQ(drawTwice(nullptr, GPolymeshRenderNode(&mesh)), "far ");
  TestImageInfo info;
  info.getTrfForWrite()->setTranslation({limit, 0, 0});
  GImage const image(&info);
  EXPECT_EQ(drawTwice(nullptr, GImageRenderNode(&image)), "far ");

  GRep graphics;
  // Both corners stay one unit inside the limit in x and y, although they are about 149342 from
  // the origin. That "far" is not expected shows that coordinates are compared one by one. The box
  // is still 211202 wide, which is too large.
  double const wide[2][3] = {{-limit + 1, -limit + 1, 0}, {limit - 1, limit - 1, 0}};
  graphics.setBBox(wide);
  EXPECT_EQ(drawTwice(&graphics), "large ");
  // This box is 211205 long and also ends beyond the limit, so one report has to carry both
  // findings.
  double const long_[2][3] = {{0, 0, 0}, {2 * limit + 1, 0, 0}};
  graphics.setBBox(long_);
  EXPECT_EQ(drawTwice(&graphics), "far large ");
  // drawTwice has left its two draws in the context, which makes the next one the third.
  context.pushId(ElementId(6));
  context.drawBegin();  // a third draw finds it, but leaves the report to others
  EXPECT_FALSE(context.testPoint(farPoint));
  context.drawEnd();
  EXPECT_EQ(host.takeReports(), "");
  context.reportProblems();
  EXPECT_NE(host.takeReports().find("large distance from origin: 6; \n"), std::string::npos);
}

TEST_F(TestDataTest, ChecksWhatCommandsDraw) {
  context.pushId(ElementId(7));
  context.output()->drawLine(XYZ().data(), XYZ(limit, 0, 0).data(), nullptr);
  context.reportProblems();
  EXPECT_NE(host.takeReports().find("large distance from origin: 7; \n"), std::string::npos);
  EXPECT_EQ(context.popId(), ElementId(7));
  // The stack is empty by now. The pop returns an unset id, the point test below still answers
  // false, and the warning is expected twice.
  EXPECT_EQ(context.popId(), ElementId());
  EXPECT_FALSE(context.testPoint(XYZ(0, 0, limit).data()));
  std::string const warning = "8 GraphUtil/GContextTestData: Element ids stack messed up\n";
  EXPECT_EQ(host.takeReports(), warning + warning);

  context.clearAll();
  RefPtr<GContextViewportInfo> const viewport(new GContextViewportInfo(nullptr, CRect(), &view));
  viewport->setViewportId(ElementId(9));
  // Nothing is drawn in the viewport. Its matrix alone moves the origin to the limit, and that is
  // reported under the viewport's id.
  viewport->getModelMatrixFW()->setTranslation({0, -limit, 0});
  context.drawRenderNode(GViewportRenderNode(viewport.get()));
  EXPECT_EQ(context.peekId(), ElementId(9));
  context.drawRenderNode(GColorRenderNode(0x123456));
  EXPECT_EQ(context.getColorNode().getColor(), 0x123456u);
  context.drawRenderNode(GViewportEndRenderNode());
  context.reportProblems();
  EXPECT_NE(host.takeReports().find("large distance from origin: 9; \n"), std::string::npos);
}
