/*
 * Checks how curves, points and point clouds turn into render nodes. Lines, arcs, polylines and
 * polycurves have kinds of their own, while the other curves come as a general "Curve". The tests
 * then vary pass, API, hidden-line display, retouching and highlight, and look at the log or at
 * the attribute nodes that the drawer last set. Curves with unusable bounds are left out and
 * reported to the host.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "gensrc/DebugModes.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/NodeInfos.h"

namespace {

double const origin[3] = {0, 0, 0}, up[3] = {0, 0, 1}, right[3] = {1, 0, 0};

}

TEST_F(TraversalTest, Curves) {
  GArc arc(origin, up, right, 1, -1);
  GPolyLine polyline;
  polyline.setCoord(Arr<XYZ>{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}});
  GPolyCurve polycurve;
  polycurve.curves().append(Owner<GCurve>(line()));
  GPoint const point(origin);
  GEllipse const ellipse;
  Arr<double[3]> ends;
  // Adds two points and moves the second along x, so that the curve has a length.
  ends.extend(2)[1][0] = 3;
  GHermiteSpline const hermite(ends, nullptr, nullptr, false, nullptr, -1);
  // Two control points of degree 1 need 2 + 1 + 1 = 4 knots. Doubling 0 and 1 makes the curve
  // start and end at its points.
  GNurbSpline const nurbs(ends, {}, {0, 0, 1, 1}, 1, false, false, -1);
  struct {
    GNode const& node;
    std::string drawn;
  } const cases[] = {{arc, "Arc "},           {ellipse, "Curve "},       {hermite, "Curve "}, {nurbs, "Curve "},
                     {polyline, "Polyline "}, {polycurve, "PolyCurve "}, {point, "Point "}};
  for (auto const& [node, drawn] : cases) {
    EXPECT_EQ(draw(node), drawn);
    // Each filter fails for its own reason: the first lets only meshes through, and the second
    // allows all kinds but names the pass for lights. The normal setting is put back for the next
    // case.
    drawer.setSiftLayer(SL_ModelDefault | SL_Meshes);
    EXPECT_EQ(draw(node), "") << drawn;
    drawer.setSiftLayer(SL_AllKinds | SL_Lights);
    EXPECT_EQ(draw(node), "") << drawn;
    drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
  }

  // Hidden lines leave fillings out
  arc.setFilled(true);
  polyline.setFilled(true);
  polycurve.setFilled(true);
  // Being filled alone changes nothing. Only with the hidden display type set below do all three
  // vanish.
  EXPECT_EQ(draw(arc) + draw(polyline) + draw(polycurve), "Arc Polyline PolyCurve ");
  drawer.setHiddenViewDisplayType(StructHiddenViewDisplayType(0));
  EXPECT_EQ(draw(arc) + draw(polyline) + draw(polycurve), "");
}

TEST_F(TraversalTest, BadCurvesAreReported) {
  // A line made without bounds has no ends to draw between, so it's reported instead.
  GLine const endless;
  EXPECT_EQ(draw(endless), "");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GTraversalBaseCurve: Unbound unexpected.\n");
  GArc arc(origin, up, right, 1, -1);
  arc.boundCurve(0, 1);
  // The curve runs from 0 to 1, and moving its start to 2 puts it behind the end.
  arc.setEndParam(2, 0);
  // Clears whatever setting the parameter has reported, so that the check below sees the report of
  // the draw alone.
  host.takeReports();
  EXPECT_EQ(draw(arc), "");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GTraversalBaseCurve: Params out of order\n");
}

TEST_F(TraversalTest, LinesDependOnTheContext) {
  Owner<GLine> const node(line());
  for (int api = 0; api < 8; ++api) {
    // Four of the eight APIs get the line. The others have to draw nothing at all.
    context.api = GraphicsAPIType(api);
    EXPECT_EQ(draw(*node), api == API_Gdi || api == API_ZBuffer || api == API_Vhlr || api == API_Export ? "Line " : "")
        << api;
  }
}

// Lines that were retouched are drawn as curves, which may come in pieces.
TEST_F(TraversalTest, RetouchedElements) {
  drawer.setCurrentGRepIsRetouched(true);
  Owner<GLine> const node(line());
  GArc const arc(origin, up, right, 1, -1);
  // With retouching on, neither keeps its own kind: the log says "Curve" where it would otherwise
  // say "Line" and "Arc".
  EXPECT_EQ(draw(*node) + draw(arc), "Curve Curve ");
}

TEST_F(TraversalTest, PolylinesAndPointsMayHaveTheirOwnColor) {
  GPolyLine polyline;
  polyline.setCoord(Arr<XYZ>{{0, 0, 0}, {1, 0, 0}});
  polyline.setColor(0x123456);
  GPoint const point(origin, 0x123456);
  for (GNode const* node : std::initializer_list<GNode const*>{&polyline, &point}) {
    drawer.setHiliteCode(HiliteCode_None);
    draw(*node);
    EXPECT_EQ(drawer.colorNode()->getColorRGBA(), 0x123456u);
    // Wipes the colour of the first draw, so that the comparison after the highlighted draw can't
    // be misled by a leftover value.
    drawer.colorNode()->setColor(0);
    drawer.setHiliteCode(HiliteCode_Hilite);
    draw(*node);
    EXPECT_NE(drawer.colorNode()->getColorRGBA(), 0x123456u);
  }
}

TEST_F(TraversalTest, PointClouds) {
  TestPointCloudInfo const info;
  GPointCloud const cloud(&info, Outline(XYZ(0, 0, 0), XYZ(1, 2, 3)));
  EXPECT_EQ(draw(cloud), "PointCloud ");
  // Drawing the cloud also sets the line width node, so its state is checked here, before other
  // draws touch it.
  EXPECT_EQ(drawer.lineWidthNode()->getLineWidth(), 1);
  EXPECT_TRUE(drawer.lineWidthNode()->getScreenSized() && drawer.lineWidthNode()->getThin() &&
              !drawer.lineWidthNode()->getThick());

  DebugModes::GfxDrawPointCloudOutlineNotPoints.set(true);
  std::string const box = draw(cloud);
  // The mode is shared by the whole program, so it's switched off right after the one draw that
  // needs it.
  DebugModes::GfxDrawPointCloudOutlineNotPoints.set(false);
  // The box of 1 by 2 by 3 has 12 edges: for each of the four sides the lower edge and then the
  // upper one, and at the end the four uprights.
  EXPECT_EQ(box,
            "RawLine(0,0,0)(1,0,0) RawLine(0,0,3)(1,0,3) RawLine(1,0,0)(1,2,0) RawLine(1,0,3)(1,2,3) "
            "RawLine(1,2,0)(0,2,0) RawLine(1,2,3)(0,2,3) RawLine(0,2,0)(0,0,0) RawLine(0,2,3)(0,0,3) "
            "RawLine(0,0,0)(0,0,3) RawLine(1,0,0)(1,0,3) RawLine(1,2,0)(1,2,3) RawLine(0,2,0)(0,2,3) ");
}
