/*
 * Measures single curves and chains of curves and compares their boxes with ones worked out by
 * hand, with densely sampled points or with the box of another curve. Arcs and helices must match
 * within a small tolerance, while ellipses and splines may get a box that is a little too large
 * but must not stick out of it. measure() walks the node and gives back its outline; where boxes
 * stored in nodes matter, a test runs GOutliner itself. Unbounded curves must leave the box empty
 * and put a message into host, which takeReports() hands over and clears.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GCylindricalHelix.h"
#include "GNodes/Curves/GEllipse.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Splines/GNurbSpline.h"
#include "platform/geometry/Trf.h"
#include "tests/GraphUtil/Outlines/Outlines.h"
#include <cmath>

namespace {

// A right angle in radians, so 4 * quarter is a full turn.
double const quarter = std::acos(0);

// Radius 2 about (10, 0, 0), with angles running from x towards y: 0 to quarter goes from (12, 0,
// 0) to (10, 2, 0).
GArc arcFromTo(double start, double end, XYZ const& x = {1, 0, 0}, XYZ const& y = {0, 1, 0}) {
  XYZ const directions[2] = {x, y};
  double const range[2] = {start, end};
  return GArc(XYZ(10, 0, 0), 2, directions, range, -1);
}

// Half axes 3 and 1 about the origin
Outline measureEllipse(XYZ const& x, XYZ const& y) {
  GEllipse ellipse;
  ellipse.setData(3, 1, XYZ().data(), x.data(), y.data());
  return measure(ellipse);
}

}

TEST_F(Outlines, OfArcsAreExact) {
  double const axis[3] = {0, 0, 1}, xAxis[3] = {1, 0, 0}, center[3] = {10, 0, 0};
  double const s = std::sqrt(0.5);
  EXPECT_TRUE(isBox(measure(GArc(center, axis, xAxis, 2, -1)), {8, -2, 0}, {12, 2, 0}));
  EXPECT_TRUE(isBox(measure(arcFromTo(0, quarter)), {10, 0, 0}, {12, 2, 0}));
  // Both ends lie at x = 10 + 2 * s, about 11.41, but the arc reaches 12 between them, so a box of
  // the ends alone would be too small.
  EXPECT_TRUE(isBox(measure(arcFromTo(-quarter / 2, quarter / 2)), {10 + 2 * s, -2 * s, 0}, {12, 2 * s, 0}));
  // In this upright plane y is 2 * s * (cos t - sin t) and z is 2 * s * (cos t + sin t). Over the
  // half turn z peaks at 2 after an eighth of a turn, and y falls to -2 after three eighths.
  EXPECT_TRUE(isBox(measure(arcFromTo(0, 2 * quarter, {0, s, s}, {0, -s, s})), {10, -2, -2 * s}, {10, 2 * s, 2}));
  GArc sector = arcFromTo(-quarter / 2, quarter / 2);
  // The filled sector includes the centre, which pulls the low x from 11.41 to 10.
  sector.setFilled(true);
  EXPECT_TRUE(isBox(measure(sector), {10, -2 * s, 0}, {12, 2 * s, 0}));
}

TEST_F(Outlines, OfOtherCurvesContainThemWithALittleMargin) {
  // A chord strays from its curve by at most the second derivative times the squared step over 8.
  // With 3 and nine steps a turn that is about 0.18.
  double const margin = 3 * std::pow(4 * quarter / 9, 2) / 8;  // second derivative, step
  Outline const flat = measureEllipse({1, 0, 0}, {0, 1, 0});
  EXPECT_TRUE(flat.containsOtherOutline(Outline({-3, -1, 0}, {3, 1, 0}), 1e-9));
  EXPECT_TRUE(Outline({-3 - margin, -1 - margin, 0}, {3 + margin, 1 + margin, 0}).containsOtherOutline(flat, 1e-9));

  double const s = std::sqrt(0.5);
  // The long axis leans halfway between x and z, so its half length of 3 shows as 3 * s, about
  // 2.12, in both.
  Outline const tilted = measureEllipse({s, 0, s}, {0, 1, 0});
  EXPECT_TRUE(tilted.containsOtherOutline(Outline({-3 * s, -1, -3 * s}, {3 * s, 1, 3 * s}), 1e-9));
  EXPECT_TRUE(Outline({-3 * s - margin, -1 - margin, -3 * s - margin}, {3 * s + margin, 1 + margin, 3 * s + margin})
                  .containsOtherOutline(tilted, 1e-9));
}

TEST_F(Outlines, OfHelicesAreExact) {
  Trf tilted;
  for (double turns : {0.1, 0.6, 1.0, 1.4, 7.3}) {
    for (double angle : {0.0, 0.3, 1.0, 2.0}) {
      tilted.setToRotation({1, 2, 0}, angle);
      Owner<GCylindricalHelix> const helix = GCylindricalHelix::create(2, 1, 1 + 4 * quarter * turns, 3, -0.4, &tilted);
      Outline sampled;
      double points[5001][3];
      // Makes 5000 steps from parameter 1 to the end. The widest step, at 7.3 turns, is about
      // 0.0092, so samples miss an extreme by about 1e-5 of the radius, well within the 1e-4
      // allowed below.
      helix->evaluateRow(1, 4 * quarter * turns / 5000, 5001, points, nullptr);
      for (double const(&point)[3] : points) sampled.addPoint(point);
      EXPECT_TRUE(isBox(measure(*helix), sampled[0], sampled[1], 1e-4)) << turns << " turns at " << angle;
    }
  }
  EXPECT_TRUE(isEmpty(measure(*GCylindricalHelix::create({}, {0, 0, 1}, {1, 0, 0}, 1))));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GOutliner: No bounding box for unbounded helix\n");
}

TEST_F(Outlines, OfSplinesHoldAllOfThem) {
  Arr<double[3]> points;
  for (int i = 0; i < 30; ++i) {
    double(&p)[3] = *points.extend();
    p[0] = i;
    p[1] = i % 2;
  }
  Arr<double> knots;
  // Gives 0, 0, 1, 2 and so on to 28, 29, 29, the 32 knots that degree 1 needs for 30 points. The
  // NURBS curve is thus the zigzag itself and has an exact box.
  for (int i = 0; i < 32; ++i) knots.append(std::clamp(i - 1, 0, 29));
  GHermiteSpline hermite(points, nullptr, nullptr, false, nullptr, -1);
  GNurbSpline nurbs(points, {}, knots, 1, false, false, -1);
  EXPECT_TRUE(isBox(measure(nurbs), {0, 0, 0}, {29, 1, 0}));
  EXPECT_TRUE(measure(hermite).containsOtherOutline(measure(nurbs), 1e-9));
  for (GCurve* curve : std::initializer_list<GCurve*>{&hermite, &nurbs}) {
    Outline const all = measure(*curve);
    double ends[2];
    curve->getEndParams(ends);
    curve->boundCurve(ends[0] + 1, ends[1] - 1);  // only a part is seen
    EXPECT_TRUE(measure(*curve)[0] == all[0] && measure(*curve)[1] == all[1]);
    curve->boundCurve(ends[0] - 1, ends[1]);
    EXPECT_TRUE(measure(*curve).containsOtherOutline(Outline(curve->getEndXYZ(0), curve->getEndXYZ(0)), 1e-9));
    // Shows that the lengthened start really lies beyond the points, which begin at x = 0;
    // otherwise the check above would prove little.
    EXPECT_LT(curve->getEndXYZ(0).x, 0);
  }
}

TEST_F(Outlines, OfEndlessLinesAreReported) {
  EXPECT_TRUE(isEmpty(measure(GLine())));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GOutliner: Attempting to compute bounding box of unbounded line.\n");
  GOutliner().addGCurve(GLine());
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GOutliner: computeGCurveOutline: Attempting to compute bounding box of unbounded curve.\n");
}

TEST_F(Outlines, OfChainsAndPointsHoldAllTheirParts) {
  Arr<XYZ> points;
  for (int i = 0; i < 30; ++i) points.append(XYZ(i, -i, i % 3));
  GPolyLine polyLine;
  EXPECT_TRUE(isEmpty(measure(polyLine)));
  polyLine.setCoord(points);
  EXPECT_TRUE(isBox(measure(polyLine), {0, -29, 0}, {29, 0, 2}));
  EXPECT_TRUE(isBox(measure(GPoint(XYZ(1, 2, 3).data())), {1, 2, 3}, {1, 2, 3}));

  GCurveDisplayOffset offset;
  EXPECT_TRUE(isEmpty(measure(offset)));
  offset.acquireGCurve(arcFromTo(0, quarter).copy().release());
  EXPECT_TRUE(isBox(measure(offset), {10, 0, 0}, {12, 2, 0}));

  auto* const coil = new GArc(XYZ().data(), XYZ(0, 0, 1).data(), XYZ(1, 0, 0).data(), 5, -1);
  coil->boundCurve(0, 99);  // large by its turns
  offset.acquireGCurve(coil);
  // The first pass stores a box in the coil. Then the coil moves away, and the second pass must
  // leave it without a box instead of keeping the stale one.
  for (bool isNear : {true, false}) {
    GOutliner(nullptr, nullptr, true).traverse(offset);
    EXPECT_EQ(coil->getBoundingBox(nullptr), isNear);
    coil->move(XYZ(1e9, 0, 0).data());  // farther than a rough box can be
  }
}

TEST_F(Outlines, OfPolyCurvesAreMeasuredForTheFirstThatTakesThem) {
  GPolyCurve polyCurve;
  EXPECT_TRUE(isEmpty(measure(polyCurve)));
  for (int i = 0; i < 25; ++i) polyCurve.curves().append(Owner<GCurve>(lineFromTo({double(i), 0, 0}, {i + 1.0, 1, 0})));
  polyCurve.curves().append(nullptr);
  polyCurve.setVisibleType(VisType_Secret);
  DBView const* const someView = reinterpret_cast<DBView const*>(&polyCurve);
  GOutliner outliner(nullptr, nullptr, true);
  // Mask 1 stands for ordinary nodes, so the secret polycurve passes the first accumulator by. The
  // two added below keep their default and take it.
  outliner.setTraverseVisTypes(1, 0);  // not the polycurve
  for (DBView const* view : {(DBView const*)nullptr, someView}) outliner.addAccumulator(new GOutlinerAccumulator(view));
  outliner.traverse(polyCurve);
  EXPECT_TRUE(isEmpty(outliner.getOutline(0)));
  for (int i : {1, 2}) EXPECT_TRUE(isBox(outliner.getOutline(i), {0, 0, 0}, {25, 1, 0}));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GOutliner: GOutliner does not support multiple DBViews\n");
  EXPECT_FALSE(polyCurve.getBoundingBox(nullptr));  // only what the first accumulator finds is stored
  GOutliner(nullptr, nullptr, true).traverse(polyCurve);
  EXPECT_TRUE(polyCurve.getBoundingBox(nullptr));
}
