/*
 * Checks the primitives that curves, polylines and points send to the output, by drawing render
 * nodes into a context that logs each primitive as text. The tests compare this log with exact
 * strings, or with parts of it where the number of points depends on the view. They cover the
 * fineness of arcs, trimmed and chained curves, point sizes and the offset of curves on faces. The
 * last test replays a storage into a silent context to count allocations.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GraphUtil/RenderNodes/UniversalGraphicsDrawer.h"
#include "GraphUtil/Traversal/LinearInterpolationOfNormals.h"
#include "platform/geometry/Vec.h"
#include "tests/GraphUtil/RenderNodes/LoggedContext.h"
#include "tests/support/Allocations.h"

// What curves, lines and points hand to the output. A pixel is a twelfth of a foot.
class CurvePrimitivesTest : public ReplayTest {
protected:
  void SetUp() override { context.getsPrimitives = true; }
  static GArc arc(double radius, double start, double end, bool filled = false) {
    // Angles are in radians and run from the x axis towards the y axis.
    double const center[3] = {0, 0, 0}, vecs[2][3] = {{1, 0, 0}, {0, 1, 0}}, range[2] = {start, end};
    GArc result(center, radius, vecs, range, -1);
    result.setFilled(filled);
    return result;
  }
  static GLine lineBetween(XYZ const& from, XYZ const& to) {
    double const ends[2][3] = {{from.x, from.y, from.z}, {to.x, to.y, to.z}};
    return GLine(ends, -1);
  }
};
static double const pi = 3.14159265358979;

TEST_F(CurvePrimitivesTest, ArcsAreAsFineAsTheViewNeeds) {
  GArc const half = arc(1, 0, pi, true), small = arc(0.08, 1, 2, true), flat = arc(10, 0, 0.005);
  // A filled arc logs its polygon first and its polyline second, so all that follows the word
  // "polyline", 8 letters long, is the outline.
  std::string const log = draw(GArcRenderNode(&half)), outline = log.substr(log.find("polyline") + 8);
  std::string sector = outline;
  // The filled shape is a sector: the points of the outline followed by the center, which goes in
  // just before the parameters.
  sector.insert(sector.find(" at"), " (0, 0, 0)");  // its tip
  EXPECT_EQ(log, "polygon" + sector + "polyline" + outline);
  EXPECT_EQ(outline.substr(0, 10), " (1, 0, 0)");
  EXPECT_GE(std::count(outline.begin(), outline.end(), '('), 5);
  // Smaller than a pixel: a line from end to end, never filled
  EXPECT_EQ(draw(GArcRenderNode(&small)), "line (0.0432242, 0.0673177, 0) (-0.0332917, 0.0727438, 0) at 0 1\n");
  // The size on the screen counts, not the radius: 10 feet times 0.005 is 0.05 feet, or 0.6 of a
  // pixel.
  EXPECT_EQ(draw(GArcRenderNode(&flat)), "line (10, 0, 0) (9.99988, 0.0499998, 0) at 0 1\n");
  double const center[3] = {0, 0, 0}, normal[3] = {0, 0, 1}, right[3] = {1, 0, 0};
  GArc const dot(center, normal, right, 0.08, -1);
  // A full circle ends where it starts, so a line from end to end would have no length; it leads
  // to the opposite point instead.
  EXPECT_EQ(draw(GArcRenderNode(&dot)).substr(0, 25), "line (0.08, 0, 0) (-0.08,");
}

TEST_F(CurvePrimitivesTest, PartsOfCurvesEndWhereTheyShould) {
  double const center[3] = {0, 0, 0}, normal[3] = {0, 0, 1}, right[3] = {1, 0, 0}, range[2] = {0.25, 0.75};
  GArc const half = arc(1, 0, pi), circle(center, normal, right, 1, -1);
  // Keeps the first point and everything from the last one on, because the number of points
  // between them isn't fixed.
  auto const ends = [&](GCurve const& curve) {
    std::string const log = draw(GTrimmedCurveRenderNode(&curve, range));
    return log.substr(0, log.find(')') + 1) + log.substr(log.rfind(" ("));
  };
  // The range is a share of the curve, not an angle: a quarter of the half circle is 45 degrees,
  // three quarters are 135.
  EXPECT_EQ(ends(half), "polyline (0.707107, 0.707107, 0) (-0.707107, 0.707107, 0) at 0.25 0.75 range 0 1\n");
  EXPECT_EQ(ends(circle).substr(0, 9), "polyline ");
  XYZ point;
  EXPECT_EQ(std::sscanf(ends(circle).c_str(), "polyline (%lf, %lf, %lf)", &point.x, &point.y, &point.z), 3);
  // A quarter of the full circle ends at the top. Numbers are compared rather than text, since a
  // rounding error could be printed in place of 0.
  EXPECT_TRUE(almostEqual(point, XYZ(0, 1, 0)));
}

TEST_F(CurvePrimitivesTest, ChainsShareTheirJoints) {
  GPolyCurve chain;
  EXPECT_EQ(draw(GPolyCurveRenderNode(&chain)), "");
  // The chain is given a copy because lineBetween returns a temporary that is gone after this
  // statement.
  chain.curves().append(lineBetween({0, 0, 0}, {1, 0, 0}).copy());
  chain.curves().append(lineBetween({1, 0, 0}, {1, 1, 0}).copy());
  // The joint (1, 0, 0) belongs to both lines but appears once, and the whole chain has a single
  // range from 0 to 1.
  EXPECT_EQ(draw(GPolyCurveRenderNode(&chain)), "polyline (0, 0, 0) (1, 0, 0) (1, 1, 0) at 0 1 range 0 1\n");
  chain.setFilled(true);
  EXPECT_EQ(draw(GPolyCurveRenderNode(&chain)), "polygon (0, 0, 0) (1, 0, 0) (1, 1, 0) at 0 1 range 0 1\n");

  double const corners[3][3] = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}};
  GPolyLine polyline;
  polyline.setCoord(3, corners);
  polyline.setFilled(true);
  EXPECT_EQ(draw(GPolylineRenderNode(&polyline)), "polygon (0, 0, 0) (2, 0, 0) (2, 2, 0) at 0 1 range 0 1\n");
  // A trimmed polyline is drawn as a line even though the polyline it comes from is filled.
  EXPECT_EQ(draw(GTrimmedPolylineRenderNode(&polyline, polyline.getCoord())),
            "polyline (0, 0, 0) (2, 0, 0) (2, 2, 0) at 0 1 range 0 1\n");
  EXPECT_EQ(draw(line()), "line (0, 0, 0) (1, 0, 0) at 0 1\n");
  EXPECT_EQ(draw(GRawOutlineRenderNode(Outline({0, 0, 0}, {1, 2, 3}))), "outline (0, 0, 0) (1, 2, 3)\n");
}

TEST_F(CurvePrimitivesTest, PointsKeepTheirSize) {
  double const place[3] = {1, 2, 3};
  GPoint point(place);
  point.setPointSize(2);
  point.setDrawCircle(true);
  draw(GColorRenderNode(0x112233));
  // In the last case the pen counts as 3, which exceeds the point size of 2: 1.5 times 3 is 4.5,
  // and 4 more make 8.5.
  struct {
    GLineWidthRenderNode pen;
    char const* width;
  } const cases[] = {
      {GLineWidthRenderNode(1, true, false, false), "3"},  // 1.5 times the larger one of size and pen
      {GLineWidthRenderNode(3, true, false, false), "4.5"},
      {GLineWidthRenderNode(1, true, true, false), "8.5"},  // thick lines are 3 wide, and points grow by 4
  };
  for (auto const& [pen, width] : cases) {
    // Drawing the pen alone gives the text that must follow the point as well, which shows that
    // the pen is put back.
    std::string const before = draw(pen);
    EXPECT_EQ(draw(GPointRenderNode(&point)),
              "drawLineWidthNode " + std::string(width) + " on the screen\npoint (1, 2, 3)\n" + before);
  }
  draw(GLineWidthRenderNode(1));
  point.setColor(0xFF0000FF);
  point.setDrawCircle(false);
  draw(GLineWidthRenderNode(1, true, false, false));
  // The point sets its width and color, then restores both in reverse order: first the color
  // 112233 from above, then the pen. Without the circle, the ends are square.
  EXPECT_EQ(draw(GPointRenderNode(&point)),
            "drawLineWidthNode 3 on the screen, square ends\ndrawColorNode 0000FF, transparency 0\npoint (1, 2, 3)\n"
            "drawColorNode 112233, transparency 0\ndrawLineWidthNode 1 on the screen\n");
  EXPECT_EQ(draw(GEndPointRenderNode(place)),
            "drawLineWidthNode 9 on the screen\npoint (1, 2, 3)\ndrawLineWidthNode 1 on the screen\n");
  PlainContext unready;  // no view yet
  // Without a view no width is set, so there is none to restore either, but the point itself is
  // still drawn.
  unready.drawRenderNode(GEndPointRenderNode(place));
  EXPECT_EQ(unready.log.take(), "point (1, 2, 3)\n");
}

TEST_F(CurvePrimitivesTest, CurvesOnFacesLieAPixelOffThem) {
  GCurveDisplayOffset offset;
  // The offset takes over the normals allocated here. Both point along z, so a pixel away from the
  // face means z = 1/12, logged as 0.0833333.
  offset.acquireCurveNormalData(new LinearInterpolationOfNormals({0, 1}, {XYZ(0, 0, 1), XYZ(0, 0, 1)}));
  GLine const along = lineBetween({0, 0, 0}, {1, 0, 0});
  GArc const half = arc(1, 0, pi);
  std::string const lying = draw(GLineRenderNode(&along));
  EXPECT_EQ(lying, "line (0, 0, 0) (1, 0, 0) at 0 1\n");
  // The same line is drawn inside and after the group to show that the offset ends with it. The
  // trimmed arc starts and ends at 0.25, so even a piece without length gives two equal points.
  EXPECT_EQ(
      draw(GCurveDisplayOffsetRenderNode(&offset), GLineRenderNode(&along), GTrimmedCurveRenderNode(&half, 0.25, 0.25),
           GCurveDisplayOffsetEndRenderNode(), GLineRenderNode(&along)),
      "drawGroupNodeBegin CurveOffset\nline (0, 0, 0.0833333) (1, 0, 0.0833333) at 0 1\n"
      "polyline (0.707107, 0.707107, 0.0833333) (0.707107, 0.707107, 0.0833333) at 0.25 0.25 range 0 "
      "1\ndrawGroupNodeEnd CurveOffset\n" +
          lying);
}

TEST_F(CurvePrimitivesTest, OtherCommandsHaveNoGeometry) {
  GColorRenderNode().getDrawData(&context);
  EXPECT_NE(host.takeReports().find("Not implemented."), std::string::npos);
  GGroupEndRenderNode().getDrawData(&context);
  GLinkRenderNode(nullptr).getDrawData(&context);
  EXPECT_EQ(context.log.take(), "");
}

TEST_F(CurvePrimitivesTest, FillPatternsAreDrawnLineByLine) {
  // The drawer writes straight to the log. Three announced points, the first of them given at the
  // start, become two separate lines that meet at (1, 0, 0).
  UniversalGraphicsDrawer drawer(&context.log);
  drawer.startPolyline(XYZ(0, 0, 0).data(), 3);
  drawer.addPolylinePoint(XYZ(1, 0, 0).data());
  drawer.addPolylinePoint(XYZ(1, 1, 0).data());
  drawer.finishPolyline();
  EXPECT_EQ(context.log.take(), "line (0, 0, 0) (1, 0, 0) at 0 1\nline (1, 0, 0) (1, 1, 0) at 0 1\n");
}

TEST_F(CurvePrimitivesTest, NothingIsAllocated) {
  SilentContext silent(&view);
  // With a radius of 60 pixels the arc needs many points, so the replay has to use its buffers.
  GArc const half = arc(5, 0, pi);
  GLine const along = lineBetween({0, 0, 0}, {1, 0, 0});
  GRenderNodeStorage storage;
  storage.append(GGroupRenderNode(nullptr));
  storage.append(GLineRenderNode(&along));
  storage.append(GArcRenderNode(&half));
  storage.append(GTrimmedCurveRenderNode(&half, 0.1, 0.2));
  storage.append(GGroupEndRenderNode());
  silent.drawStorage(&storage);  // makes room
  // Only the second replay is measured: the same storage needs no more room than the first one has
  // already made.
  EXPECT_EQ(gfx::countAllocations([&] { silent.drawStorage(&storage); }), 0u);
}
