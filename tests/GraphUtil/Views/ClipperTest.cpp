/*
 * Checks how GViewModelClipper cuts lines, polylines, filled areas and regions at the planes of a
 * box, and how it passes or drops points, outlines and point clouds. The fixture joins the clipper
 * to a Recorder, so drawing calls go into the clipper and what survives comes out as text. Calling
 * take() hands out that text and empties it, which lets one test compare several calls in turn.
 * The last tests cover a clipper built without a clipping interface and a page clipper that was
 * given no output.
 */
#include "GraphUtil/Contexts/GContextPointCloudDrawInfo.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "GraphUtil/Views/GViewPageClipper.h"
#include "examples/house/views/ClipPlanes.h"
#include "platform/geometry/Outline.h"
#include "tests/support/HostTest.h"
#include <sstream>

namespace {

// Writes down what reaches it: x coordinates, and parameters in brackets.
class Recorder : public GOutput {
public:
  void drawPolyline(Arr<double[3]> const& points, double const* params, double const* range, bool filled) override {
    m_text << (filled ? "filled" : "polyline") << xs(points) << pair(params) << pair(range) << "; ";
  }
  void drawRegion(Arr<int> const& loopSizes, Arr<double[3]> const& points) override {
    m_text << "region";
    for (int size : loopSizes) m_text << ' ' << size;
    m_text << " of" << xs(points) << "; ";
  }
  void drawLine(double const* p0, double const* p1, double const* params) override {
    m_text << "line " << p0[0] << ' ' << p1[0] << pair(params) << "; ";
  }
  void drawPoint(double const* p) override { m_text << "point " << p[0] << "; "; }
  void drawOutline(Outline const& box) override { m_text << "box " << box[0].x << "; "; }
  void drawPointCloud(GContextPointCloudDrawInfo const& info) override {
    m_text << "cloud " << info.outline[0].x << "; ";
  }
  std::string take() {
    std::string const text = m_text.str();
    // Emptied so that the next expectation sees just what was drawn since this call.
    m_text.str("");
    return text;
  }
private:
  static std::string xs(Arr<double[3]> const& points) {
    std::ostringstream out;
    for (auto const& p : points) out << ' ' << p[0];
    return out.str();
  }
  static std::string pair(double const* values) {
    std::ostringstream out;
    // Null leaves no brackets, so a missing pair can be told from one that holds zeros.
    if (values) out << " [" << values[0] << ' ' << values[1] << ']';
    return out.str();
  }
  std::ostringstream m_text;
};

class Clipper : public HostTest {
protected:
  static Arr<double[3]> points(std::initializer_list<XYZ> list) {
    Arr<double[3]> result;
    for (XYZ const& p : list) std::copy_n(p.data(), 3, *result.extend());
    return result;
  }
  Clipper() { clipper.setOwnerOutput(&output); }
  Arr<double[3]> const planes = ClipPlanes::box({0, 0, -1}, {10, 10, 1});
  // Reads planes and so has to stay declared after it: members are initialised in order of
  // declaration.
  GViewModelClipper clipper{planes, new ClipPlanes(planes)};
  Recorder output;
  double const params[2] = {0, 40}, whole[2] = {0, 1};
};

}

// Parameters are shared out by segment, not by length. In the five-point case each of the four
// segments takes 10 of the 40. The first leaves the box halfway, at 5 and 0.125; the third spans
// 20 to 30 and comes back halfway, at 25 and 0.625.
TEST_F(Clipper, CutsLines) {
  auto const draw = [&](std::initializer_list<XYZ> list) {
    clipper.drawPolyline(points(list), params, whole, false);
    return output.take();
  };
  EXPECT_EQ(draw({{5, 5, 0}}), "");
  EXPECT_EQ(draw({{1, 5, 0}, {3, 5, 0}}), "line 1 3 [0 40]; ");
  EXPECT_EQ(draw({{-10, 5, 0}, {10, 5, 0}}), "line 0 10 [20 40]; ");
  EXPECT_EQ(draw({{-10, 5, 0}, {-1, 5, 0}}), "");
  EXPECT_EQ(draw({{1, 1, 0}, {2, 2, 0}, {3, 1, 0}}), "polyline 1 2 3 [0 40] [0 1]; ");
  // last piece first
  EXPECT_EQ(draw({{2, 5, 0}, {2, 15, 0}, {8, 15, 0}, {8, 5, 0}, {9, 5, 0}}),
            "polyline 8 8 9 [25 40] [0.625 1]; polyline 2 2 [0 5] [0 0.125]; ");
  EXPECT_EQ(draw({{-1, 5, 0}, {-1, 15, 0}, {-8, 15, 0}}), "");
}

TEST_F(Clipper, CutsAreas) {
  clipper.drawPolyline(points({{1, 1, 0}, {2, 1, 0}, {2, 2, 0}}), params, whole, true);
  // One bracket pair is left, the values of whole: a filled polyline loses its curve parameters on
  // the way.
  EXPECT_EQ(output.take(), "filled 1 2 2 [0 1]; ");
  clipper.drawPolyline(points({{5, 1, 0}, {15, 1, 0}, {15, 2, 0}, {5, 2, 0}}), params, whole, true);
  EXPECT_EQ(output.take(), "filled 5 10 10 5 [0 1]; ");
  Arr<double[3]> const loops = points({{1, 1, 0},
                                       {2, 1, 0},
                                       {2, 2, 0},
                                       {21, 1, 0},
                                       {22, 1, 0},
                                       {22, 2, 0},
                                       {5, 1, 0},
                                       {15, 1, 0},
                                       {15, 2, 0},
                                       {5, 2, 0}});
  // The second loop lies beyond x = 10 and the third is empty, so both vanish from the sizes too;
  // the last is cut at x = 10.
  clipper.drawRegion({3, 3, 0, 4}, loops);
  EXPECT_EQ(output.take(), "region 3 4 of 1 2 2 5 10 10 5; ");
  // With no loop left, drawRegion is not passed on at all, not even with empty lists.
  clipper.drawRegion({3}, points({{21, 1, 0}, {22, 1, 0}, {22, 2, 0}}));
  clipper.drawRegion({}, {});
  EXPECT_EQ(output.take(), "");
}

TEST_F(Clipper, LetsThroughWhatIsInside) {
  Arr<GColoredPoint> const noPoints;
  for (double x : {3, 33}) {
    clipper.drawPoint(XYZ(x, 5, 0).data());
    Outline const box({x, 5, 0}, {x + 1, 5, 0});
    clipper.drawOutline(box);
    clipper.drawPointCloud({.outline = box, .points = noPoints});
  }
  EXPECT_EQ(output.take(), "point 3; box 3; cloud 3; ");
}

TEST_F(Clipper, WithoutInterfaceCutsNothing) {
  GViewModelClipper unclipped(planes, nullptr);
  EXPECT_NE(host.takeReports().find("Assertion failed"), std::string::npos);
  unclipped.setOwnerOutput(&output);
  // Both ends lie outside the box, so unchanged coordinates prove that no plane was applied.
  unclipped.drawLine(XYZ(-9, 0, 0).data(), XYZ(99, 0, 0).data(), params);
  unclipped.drawPolyline(points({{-9, 0, 0}, {99, 0, 0}, {0, 0, 0}}), params, whole, false);
  EXPECT_EQ(output.take(), "line -9 99 [0 40]; polyline -9 99 0 [0 40] [0 1]; ");
}

TEST_F(Clipper, OfThePageDrawsNothing) {
  GViewPageClipper page;
  page.drawPoint(XYZ().data());
  EXPECT_NE(host.takeReports().find("GraphUtil/GView"), std::string::npos);
}
