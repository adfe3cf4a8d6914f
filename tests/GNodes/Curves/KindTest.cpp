// What is special to lines, arcs, ellipses, polylines, polycurves and display offsets.
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GPolyCurve.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Faces/GFace.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GraphUtil/Traversal/LinearInterpolationOfNormals.h"
#include "examples/house/bodies/Body.h"
#include "platform/diagnostics/DebugMode.h"
#include "platform/geometry/Outline.h"
#include "platform/geometry/Trf.h"
#include "tests/GNodes/Curves/CurveTest.h"
#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

double const origin[3] = {0, 0, 0}, xAxis[3] = {1, 0, 0}, yAxis[3] = {0, 1, 0}, zAxis[3] = {0, 0, 1};
// Doubles y and keeps x and z, so circles would become ellipses; arcs and ellipses must refuse it.
Trf const squeeze(XYZ(1, 0, 0), XYZ(0, 2, 0), XYZ(0, 0, 1), XYZ());

// Starts at the origin and runs along x, so a parameter equals the x coordinate. Length 0 gives a
// line whose ends coincide.
GLine segment(double length) {
  double const ends[2][3] = {{0, 0, 0}, {length, 0, 0}};
  return GLine(ends, -1);
}

// Lines

TEST_F(CurveTest, LinesWithoutDirectionGetOne) {
  // Coinciding ends are no error: the line silently takes (1, 0, 0) and ends at parameter 0. An
  // explicit zero direction, as below, is reported.
  double const p[3] = {1, 2, 3}, two[2][3] = {{1, 2, 3}, {1, 2, 3}};
  GLine const point(two, -1);
  EXPECT_TRUE(XYZ(point.getDirVec()) == XYZ(1, 0, 0) && point.getEndParam(1) == 0);
  GLine line(false, p, origin, -1);
  EXPECT_EQ(
      host.takeReports(),
      "8 GNodes/GLine: Zero direction vector passed to GLine constructor; please file a SPR. Using (1, 0, 0) as the "
      "direction vector.\n");
  EXPECT_TRUE(XYZ(line.getDirVec()) == XYZ(1, 0, 0));
  // With this mode on, the zero direction passes without a report, as the last check of the test
  // shows. changeVec falls back to (0, 0, 1), not to the constructor's (1, 0, 0).
  DebugModes::nullGLineDirVecWarning.set(true);
  GLine(false, p, origin, -1);
  line.changeVec(origin);
  EXPECT_TRUE(XYZ(line.getDirVec()) == XYZ(0, 0, 1));
  // Maps z to zero and so would wipe out the line's direction (0, 0, 1). The transform must fail
  // and leave the direction as it was.
  Trf const flat(XYZ(1, 0, 0), XYZ(0, 1, 0), XYZ(), XYZ());
  EXPECT_EQ(line.transform(flat, nullptr), ErrFailed);
  EXPECT_TRUE(XYZ(line.getDirVec()) == XYZ(0, 0, 1));
  EXPECT_EQ(host.takeReports(), "8 GNodes/GLine: Singular transform in GLine::transform.\n");
}

TEST_F(CurveTest, LineEndsMoveOneByOne) {
  GLine line;
  double const a[3] = {5, 0, 0}, b[3] = {5, 3, 0};
  line.setEnd(1, a);  // unbounded: both ends
  EXPECT_TRUE(line.isBound() && line.exactLengthSlowlyComputed() == 0);
  line = segment(4);
  line.boundCurve(1, 4);
  // Moving the start from (1, 0, 0) to (5, 3, 0) turns the line, but the other end keeps both its
  // point and its parameter 4.
  line.setEnd(0, b);
  EXPECT_TRUE(isNear(line.getEndXYZ(0), XYZ(b)));
  EXPECT_TRUE(isNear(line.getEndXYZ(1), {4, 0, 0}));
  EXPECT_EQ(line.getEndParam(1), 4);
  line.setEnd(1, b);
  EXPECT_EQ(line.getEndParam(0), line.getEndParam(1));
  // An end other than 0 or 1 is reported, and the start moves to the point all the same.
  line.setEnd(2, a);
  EXPECT_TRUE(isNear(line.getEndXYZ(0), XYZ(a)));
  EXPECT_EQ(host.takeReports(), "8 GNodes/GLine: Invalid end.\n");

  line = segment(5);
  line.boundCurve(2, 5);
  // Extending moves an end outwards: the start goes from 2 to 1, the end from 5 to 7.
  line.extendEnd(0, 1);
  line.extendEnd(1, 2);
  EXPECT_TRUE(line.getEndParam(0) == 1 && line.getEndParam(1) == 7);
  line.boundCurve(2, 5);
  // The direction turns round while the parameters 2 and 5 stay, so the origin must move to 2 + 5
  // = 7. The start then lies at 7 - 2 = 5, where the end was.
  line.flipWithOrigin();
  EXPECT_TRUE(line.getEndParam(0) == 2 && line.getEndParam(1) == 5 && XYZ(line.getOrigin()) == XYZ(7, 0, 0));
  EXPECT_TRUE(isNear(line.getEndXYZ(0), {5, 0, 0}));
  // Plain flip keeps the origin and instead negates and swaps the parameters: 2 and 5 become -5
  // and -2.
  line.flip(nullptr);
  EXPECT_TRUE(line.getEndParam(0) == -5 && line.getEndParam(1) == -2);
}

TEST_F(CurveTest, PointsProjectOntoTheEndlessLine) {
  GLine const line = segment(5);
  double const beyond[3] = {7, 3, 4}, justBeyond[3] = {5 + 4e-9, 0, 0};
  XYZ foot;
  double t, dist;
  bool within;
  EXPECT_EQ(line.projectPoint(beyond, foot.data(), &t, false, &dist, &within, false), ErrNone);
  // The foot may lie past the end at 5; the flag tells that it does. The distance is the root of 3
  // * 3 + 4 * 4.
  EXPECT_TRUE(foot == XYZ(7, 0, 0) && t == 7 && dist == 5 && !within);
  // Here the parameter is normalized to the bounds, so the end is 1, not 5. A point 4e-9 past the
  // end still counts as within.
  EXPECT_EQ(line.projectPoint(justBeyond, nullptr, &t, true, nullptr, &within, false), ErrNone);
  EXPECT_TRUE(within && std::abs(t - 1) < 1e-8);
  GLine part = line;
  part.boundCurve(1, 3);
  part.projectPoint(XYZ(0.5, 0, 0).data(), nullptr, nullptr, false, nullptr, &within, false);
  EXPECT_FALSE(within);
  EXPECT_EQ(line.pntLineDist(beyond), 5);
  EXPECT_EQ(line.invertPoint(beyond, &t, false, nullptr), ErrNone);
  // A normalized parameter needs bounds with some length: coinciding ends give ErrEmptyRange, an
  // unbounded line ErrInvalidInput and a report.
  EXPECT_EQ(segment(0).projectPoint(beyond, nullptr, &t, true, nullptr, nullptr, false), ErrEmptyRange);
  EXPECT_EQ(GLine().projectPoint(beyond, nullptr, &t, true, nullptr, nullptr, false), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GLine: Bad args in GLine::projectPoint \n");
}

TEST_F(CurveTest, LinesAreOffsetAndDivided) {
  GLine const line = segment(10);
  Err err;
  // Without a normal the z axis is taken, and the line moves towards direction x normal: x cross z
  // is -y.
  EXPECT_TRUE(isNear(line.offset(1, nullptr, &err)->getEndXYZ(1), {10, -1, 0}));
  EXPECT_EQ(err, ErrNone);
  // The normal runs along the line, so their cross product is zero.
  EXPECT_FALSE(line.offset(1, xAxis, &err));  // no side to go to
  EXPECT_EQ(err, ErrInvalidInput);

  Arr<double> params;
  // Steps of at most 3 need four equal pieces of 2.5 on a length of 10. The ends themselves are
  // not listed.
  EXPECT_EQ(line.findEqualDistMaxDispersedParams(0, 10, 3, &params, false), ErrNone);
  EXPECT_TRUE(params == (Arr<double>{2.5, 5, 7.5}));
  // A step as long as the range needs no division, so nothing is added. The failing call after it
  // adds nothing either, and the three earlier parameters remain.
  EXPECT_EQ(line.findEqualDistMaxDispersedParams(0, 10, 10, &params, false), ErrNone);
  EXPECT_EQ(line.findEqualDistMaxDispersedParams(0, 1e9, 1e-9, &params, false), ErrFailed);  // a billion billions
  EXPECT_EQ(params.size(), 3);

  double t;
  // 9.5 + 1 lies past the end at 10. The fourth argument decides whether that is an error, which
  // sets the result to 0, or whether 10.5 is returned.
  EXPECT_EQ(line.findNextParamGivenDist(9.5, 1, true, true, &t, false, false, 0), ErrOutOfBounds);
  EXPECT_EQ(t, 0);
  EXPECT_EQ(line.findNextParamGivenDist(9.5, 1, true, false, &t, false, false, 0), ErrNone);
  EXPECT_EQ(t, 10.5);
  EXPECT_EQ(line.findNextParamGivenDist(9.5, 0, true, false, &t, false, false, 0), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GLine: Invalid input for GLine::findNextParamGivenDist.\n");
}

// The dimension, and whether the curve has singularities or is too short to tell

TEST_F(CurveTest, SpansFollowTheShape) {
  // The difference is 1e-4 up to rounding and serves as the end angle of the short ellipse below.
  double const big[2] = {100, 100 + 1e-4};
  // Dimension 0 stands for too short, 1 for straight within tolerance, 2 for truly planar. The
  // flat arc is 1e-3 long but strays from its chord by about 1e-3 * 1e-3 / 8, roughly 1e-7, so it
  // counts as straight. The flat ellipse has a half axis of 1e-4 and is the one case said to
  // intersect itself.
  struct {
    char const* what;
    Owner<GCurve> curve;
    int dim;
    Err singular;
    bool selfIntersecting;
  } const cases[] = {
      {"line", Owner<GCurve>(segment(1).copy()), 1, ErrNone, false},
      {"short line", Owner<GCurve>(segment(1e-4).copy()), 0, ErrDegenerate, false},
      {"endless line", Owner<GCurve>(GLine().copy()), 1, ErrNone, false},
      {"half circle", Owner<GCurve>(makeArc(1, 0, pi).copy()), 2, ErrNone, false},
      {"flat arc", Owner<GCurve>(makeArc(1, 0, 1e-3).copy()), 1, ErrNone, false},
      {"short arc", Owner<GCurve>(makeArc(1, 0, 1e-4).copy()), 0, ErrDegenerate, false},
      {"tiny circle", Owner<GCurve>(makeArc(1e-4, 0, 1).copy()), 0, ErrDegenerate, false},
      {"ellipse", Owner<GCurve>(GEllipse(origin, 3, 1, xAxis, yAxis, 0, pi).copy()), 2, ErrNone, false},
      {"flat ellipse", Owner<GCurve>(GEllipse(origin, 3, 1e-4, xAxis, yAxis, 0, pi).copy()), 1, ErrNone, true},
      {"flat part", Owner<GCurve>(GEllipse(origin, 3, 1, xAxis, yAxis, 0, 1e-2).copy()), 1, ErrNone, false},
      {"short ellipse", Owner<GCurve>(GEllipse(origin, 3, 1, xAxis, yAxis, 0, big[1] - big[0]).copy()), 0,
       ErrDegenerate, false},
  };
  for (auto const& c : cases) {
    AffineSpan span;
    EXPECT_EQ(c.curve->findAffineSpan(span), ErrNone) << c.what;
    EXPECT_EQ(span.dimension, c.dim) << c.what;
    // The frame must be complete even where the curve spans fewer directions than it has axes.
    EXPECT_TRUE(span.frame.isOrthonormal() && span.frame.isRightHanded()) << c.what;
    // Start values opposite to most expected results, and a leftover parameter, show that the call
    // writes its outputs even when it returns ErrDegenerate.
    bool singular = true, selfIntersecting = true;
    Arr<double> params{1};
    EXPECT_EQ(c.curve->findSingularitiesAndSelfIntersections(&singular, &selfIntersecting, &params), c.singular)
        << c.what;
    EXPECT_TRUE(!singular && params.empty() && selfIntersecting == c.selfIntersecting) << c.what;

    Arr<EquidimensionalCurveSegment> segments;
    double const range[2] = {0, 0.5};
    EXPECT_EQ(c.curve->findEquidimensionalPartition(TessEpsCntrl(), segments, range, false, false), ErrNone);
    ASSERT_EQ(segments.size(), 1);
    // The partition goes by the kind of curve, not by the span found above: a flat or short arc
    // still gets 2, and a line of 1e-4 gets 1 on the range given here.
    EXPECT_EQ(segments[0].dimension(), c.curve->curveType() == CurveType_Line ? 1 : 2) << c.what;
    EXPECT_EQ(segments[0].endParam, 0.5);
  }
  Arr<EquidimensionalCurveSegment> segments;
  // Without a range the curve's own bounds are used. The line of length 0 then gives dimension 0,
  // and the unbound arc has nothing to offer and fails.
  EXPECT_EQ(segment(0).findEquidimensionalPartition(TessEpsCntrl(), segments, nullptr, false, false), ErrNone);
  EXPECT_EQ(segments[0].dimension(), 0);
  EXPECT_EQ(GArc().findEquidimensionalPartition(TessEpsCntrl(), segments, nullptr, false, false), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GArc: No curve bounds.\n");
}

// Arcs

TEST_F(CurveTest, ArcAnglesStartNearZero) {
  // Angles move by whole turns: 3/2 pi to 5/2 pi becomes -pi/2 to pi/2. From 7 to 17 is more than
  // a turn, so the end becomes 7 and the start 7 - 2 pi, about 0.717. A reversed pair is kept as
  // given and makes the arc invalid.
  struct {
    double from, to, start, end;
    bool valid;
  } const cases[] = {
      {3 * pi / 2, 5 * pi / 2, -pi / 2, pi / 2, true},
      {7, 17, 7 - 2 * pi, 7, false},  // more than a turn is a full one; but the full circle is the unbound arc
      {1, 0, 1, 0, false},
      {-1, 1, -1, 1, true},
  };
  for (auto const& c : cases) {
    GArc const arc = makeArc(1, c.from, c.to);
    double ends[2];
    arc.getRawEndParams(ends);
    EXPECT_NEAR(ends[0], c.start, 1e-13);
    EXPECT_NEAR(ends[1], c.end, 1e-13);
    EXPECT_EQ(arc.isValid(), c.valid);
  }
  GArc reversed = makeArc(1, 1, 0);
  // Flipping turns an angle a into 2 pi - a and swaps the ends, so 1 and 0 become 2 pi and 2 pi -
  // 1, still in reversed order.
  reversed.flip(nullptr);  // stays as it is, also without a report
  double ends[2];
  reversed.getRawEndParams(ends);
  EXPECT_NEAR(ends[0], 2 * pi, 1e-13);
  EXPECT_NEAR(ends[1], 2 * pi - 1, 1e-13);
}

TEST_F(CurveTest, ArcsAreChanged) {
  // A radius this little below zero becomes 0 without a report; -1e-8 is reported.
  GArc arc = makeArc(-5e-10, 0, pi);
  EXPECT_EQ(arc.getRadius(), 0);
  arc.setRadius(-1e-8);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GArc: Negative radius for GArc.\n");
  arc.setRadius(2);
  // The extra pi/2 is shared by both ends: 0 to pi grows to -pi/4 to 5/4 pi.
  arc.changeAngle(pi / 2);
  EXPECT_NEAR(arc.getOpeningAngle(), 1.5 * pi, 1e-14);
  EXPECT_NEAR(arc.getEndParam(0), -pi / 4, 1e-14);

  GArc quarter = makeArc(1, 0, pi / 2);
  // Inverting takes the rest of the circle, 2 pi - pi/2, between the same end points in the same
  // order.
  quarter.invert();
  EXPECT_NEAR(quarter.getOpeningAngle(), 1.5 * pi, 1e-13);
  EXPECT_TRUE(isNear(quarter.getEndXYZ(0), {1, 0, 0}));
  EXPECT_TRUE(isNear(quarter.getEndXYZ(1), {0, 1, 0}));

  GArc circle(origin, zAxis, xAxis, 1, 3);
  // The unbound circle gives this constant, a little below 2 pi, and the comparison is exact.
  EXPECT_EQ(circle.getOpeningAngle(), 6.28318530717958);
  circle.changeAngle(1);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GArc: Unbound unexpected.\n");
  EXPECT_EQ(circle.transform(squeeze, nullptr), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GArc: Non-conformal transformation matrix in GArc::transform.\n");
  // The refused calls must leave the circle as it was.
  EXPECT_TRUE(isNear(pointAt(circle, 2), {std::cos(2), std::sin(2), 0}));
  // Both axes have length 1, but their dot product is 0.6, so they are not perpendicular.
  double const skew[2][3] = {{1, 0, 0}, {0.6, 0.8, 0}}, range[2] = {0, 1};
  EXPECT_FALSE(GArc(origin, 1, skew, range, -1).isValid());
  EXPECT_EQ(host.takeReports(), "8 GNodes/GArc: Invalid input parameters for GArc\n");
}

TEST_F(CurveTest, FlatArcsCountAsStraight) {
  XYZ axes[2], dirs[3];
  XYZ(1, 1, 1).unit(&axes[0]);
  XYZ(1, -1, 0).unit(&axes[1]);
  double const range[2] = {0, 0.01};
  // The two arcs differ in their centre alone. Near 1e8 neighbouring doubles are about 1.5e-8
  // apart, so points on the far arc lose most of the digits that tell its direction.
  GArc const near({}, 1, axes, range, -1), far({1e8, 0, -1e8}, 1, axes, range, -1);
  int dimension;
  EXPECT_EQ(far.findAffineSpan(&dimension, nullptr, nullptr), ErrNone);
  EXPECT_EQ(dimension, 1);
  EXPECT_EQ(near.findAffineSpan(&dimension, nullptr, gfx::toArrays(dirs)), ErrNone);
  // The far arc has been asked for its dimension without directions, which raises no report;
  // asking for the directions does.
  EXPECT_EQ(host.takeReports(), "");
  EXPECT_EQ(far.findAffineSpan(&dimension, nullptr, gfx::toArrays(dirs)), ErrNone);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GArc: Inaccuracy in GArc::findAffineSpan merits investigation.\n");
  // In spite of the report the three directions must still be unit vectors at right angles to each
  // other.
  for (int i = 0; i < 3; ++i) {
    EXPECT_NEAR(dirs[i].length(), 1, 1e-14);
    EXPECT_NEAR(dirs[i].dot(dirs[(i + 1) % 3]), 0, 1e-14);
  }
}

TEST_F(CurveTest, ArcBoxes) {
  Outline box;
  // An arc of radius 4 gets no box from this call, one of 3.9 does.
  EXPECT_FALSE(makeArc(4, 0, 1).getBoundingBox(&box));
  EXPECT_TRUE(makeArc(3.9, 0, 1).getBoundingBox(&box));  // of the whole circle, turned any way
  EXPECT_TRUE(isNear(box[1], {3.9, 3.9, 3.9}, 2e-9));
  GArc sector = makeArc(1, pi / 8, pi / 4);
  sector.setFilled(true);
  XYZ low, high;
  sector.computeSegmentBBox(pi / 8, pi / 4, low.data(), high.data());
  // A filled arc includes its centre. The curve alone would start at x = cos(pi/4), about 0.707,
  // and y = sin(pi/8), about 0.383.
  EXPECT_TRUE(isNear(low, {}));
  // The opposite range lies in the third quadrant, so the centre is now the upper corner.
  sector.computeSegmentBBox(pi * 9 / 8, pi * 5 / 4, low.data(), high.data());
  EXPECT_TRUE(isNear(high, {}));
  // A range that begins far from the first turn
  sector.setFilled(false);
  // From 45 to about 286 degrees the arc passes 90, 180 and 270, but not 360. So y reaches 1, both
  // lower bounds reach -1, and the largest x is that of the start, the root of 0.5.
  sector.computeSegmentBBox(20 * pi + pi / 4, 20 * pi + 5, low.data(), high.data());
  EXPECT_TRUE(isNear(low, {-1, -1, 0}));
  EXPECT_TRUE(isNear(high, {std::sqrt(0.5), 1, 0}));
}

TEST_F(CurveTest, PointsProjectOntoArcs) {
  GArc circle = makeArc(1, 0, 1), lower = circle;
  circle.unBoundCurve();
  lower.boundCurve(-pi, 0);
  double const below[3] = {0, -3, 4};
  XYZ foot;
  double t, dist;
  bool within;
  EXPECT_EQ(circle.projectPoint(below, foot.data(), &t, false, &dist, &within, false), ErrNone);
  // The foot lies 2 away in y and 4 in z, hence the root of 20. The unbound circle gives the angle
  // as 3/2 pi, while the arc from -pi to 0 below gives the same place as -pi/2, inside its own
  // bounds.
  EXPECT_TRUE(isNear(foot, {0, -1, 0}) && std::abs(t - 1.5 * pi) < 1e-13 && std::abs(dist - std::sqrt(20)) < 1e-14 &&
              within);
  EXPECT_EQ(lower.projectPoint(below, nullptr, &t, false, nullptr, nullptr, true), ErrNone);
  EXPECT_NEAR(t, -pi / 2, 1e-13);
  // All points of the circle are equally far from its centre. The error comes with usable results
  // all the same: angle 0 and the point there.
  EXPECT_EQ(circle.projectPoint(origin, foot.data(), &t, false, &dist, nullptr, false), ErrDegenerate);
  EXPECT_TRUE(t == 0 && dist == 1 && foot == XYZ(1, 0, 0));
  // An arc without extent has no normalized parameter, but the foot is still filled in.
  EXPECT_EQ(makeArc(1, 1, 1).projectPoint(below, foot.data(), &t, true, &dist, nullptr, false), ErrEmptyRange);
  EXPECT_TRUE(isNear(foot, {0, -1, 0}));
  EXPECT_EQ(circle.projectPoint(below, nullptr, &t, true, nullptr, nullptr, false), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GArc: Bad args in GArc::projectPoint\n");
}

TEST_F(CurveTest, ArcsAreOffsetAndDivided) {
  GArc const arc = makeArc(1, 0, pi);
  double const down[3] = {0, 0, -1};
  // Without a normal the arc grows outwards, 1 + 0.5, and a reversed normal shrinks it to 0.5. A
  // distance of 5e-10 is too small to matter, so even a zero normal passes. -2 would make the
  // radius negative; the last two normals lie in the arc's plane or have no direction.
  struct {
    double dist;
    double const* normal;
    double radius;
    Err err;
  } const offsets[] = {{0.5, nullptr, 1.5, ErrNone},   {0.5, down, 0.5, ErrNone},
                       {5e-10, origin, 1, ErrNone},    {-2, zAxis, 0, ErrInvalidInput},
                       {1, xAxis, 0, ErrInvalidInput}, {1, origin, 0, ErrInvalidInput}};
  for (auto const& c : offsets) {
    Err err;
    Owner<GArc> const offset = arc.offset(c.dist, c.normal, &err);
    EXPECT_EQ(err, c.err);
    EXPECT_EQ(bool(offset), !err);
    if (offset) { EXPECT_EQ(offset->getRadius(), c.radius); }
  }
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GArc: Invalid input to GArc::offset\n5 GNodes/GArc: Invalid direction vector for GArc::offset\n"
            "5 GNodes/GArc: Invalid direction vector passed to GArc::offset\n");

  // With use3d the distance is a chord: 2 is the diameter and gives pi, 1 gives 2 * asin(1/2) =
  // pi/3. A chord of 3 does not fit the circle; it fails unless beyond is set, which gives 3/2 of
  // the half turn.
  struct {
    double dist;
    bool use3d, beyond;
    double t;
    Err err;
  } const steps[] = {{1, false, false, 1, ErrNone},
                     {2, true, false, pi, ErrNone},
                     {1, true, false, pi / 3, ErrNone},
                     {3, true, true, 1.5 * pi, ErrNone},
                     {3, true, false, 0, ErrFailed}};
  for (auto const& c : steps) {
    double t;
    // The call takes beyond before use3d, the reverse of their order in the table. The result may
    // pass the arc's end at pi, as 3/2 pi does.
    EXPECT_EQ(arc.findNextParamGivenDist(0, c.dist, true, false, &t, c.beyond, c.use3d, 0), c.err);
    EXPECT_NEAR(t, c.t, 1e-7);
  }
  Arr<double> params;
  // Measured along the arc, pi needs four pieces of at most 1, which leaves three dividing angles,
  // the first at pi/4.
  EXPECT_EQ(arc.findEqualDistMaxDispersedParams(0, pi, 1, &params, false), ErrNone);
  ASSERT_EQ(params.size(), 3);
  EXPECT_NEAR(params[0], pi / 4, 1e-15);
  // chords as long as the radius: 60 degrees
  EXPECT_EQ(arc.findEqualDistMaxDispersedParams(0, pi, 1, &params, true), ErrNone);
  // Results are appended: three pieces of 60 degrees add two angles to the three already there.
  EXPECT_EQ(params.size(), 5);
  EXPECT_EQ(arc.findEqualDistMaxDispersedParams(0, 1e-10, 1, &params, true), ErrFailed);
  for (double const radius : {1000.0, 5000.0}) {
    GArc const road = makeArc(radius, 0, 1);
    params.clear();
    EXPECT_EQ(road.findEqualDistMaxDispersedParams(0, 1, 5, &params, true), ErrNone);
    // The arc is as long as its radius, so 1000 / 5 = 200 pieces have 199 divisions between them,
    // and 5000 gives 999. No chord may exceed the step of 5.
    ASSERT_EQ(params.size(), radius / 5 - 1);
    EXPECT_LE((pointAt(road, params[0]) - pointAt(road, 0)).length(), 5 + 1e-9);
  }
}

// Ellipses

TEST_F(CurveTest, EllipsesRefuseBadAxes) {
  double const x3[3] = {3, 0, 0}, y2[3] = {0, 2, 0}, skew[3] = {1, 1, 0};
  GEllipse ellipse;
  EXPECT_FALSE(ellipse.isValid());
  // The radii are the lengths of the two axis vectors.
  EXPECT_EQ(ellipse.setData(origin, x3, y2), ErrNone);
  double a, b;
  ellipse.getRadii(&a, &b);
  EXPECT_TRUE(a == 3 && b == 2 && ellipse.isValid());
  // The refusals in turn: axes not perpendicular, one axis missing, a radius of 1e-10, and an axis
  // of length 3 where the radii are given apart and unit vectors are expected.
  EXPECT_EQ(ellipse.setData(nullptr, x3, skew), ErrInvalidInput);
  EXPECT_EQ(ellipse.setData(nullptr, x3, nullptr), ErrInvalidInput);
  EXPECT_EQ(ellipse.setData(1e-10, 1, nullptr, xAxis, yAxis), ErrInvalidInput);
  EXPECT_EQ(ellipse.setData(1, 1, nullptr, x3, yAxis), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GEllipse: Non-orthogonal input vectors for GEllipse::setData.\n"
            "5 GNodes/GEllipse: xVecLen and yVecLen must be both null or both non-null in GEllipse::setData.\n"
            "5 GNodes/GEllipse: Invalid axis length for GEllipse::setData.\n"
            "5 GNodes/GEllipse: Invalid axis vectors for GEllipse::setData.\n");
  ellipse.getRadii(&a, &b);
  // Failed calls keep the earlier radii.
  EXPECT_TRUE(a == 3 && b == 2);
  EXPECT_EQ(ellipse.transform(squeeze, nullptr), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GEllipse: Non-conformal transformation matrix in GEllipse::transform.\n");

  // A zero normal makes the constructor drop the axes and radii but keep the centre (1, 1, 0).
  // Angle 0 then lies at (2, 1, 0), one unit along x, instead of two units along y.
  GEllipse const fallback(skew, origin, yAxis, 2, 1);
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GEllipse: Invalid input for GEllipse::setData.\n8 GNodes/GEllipse: Invalid input for GEllipse "
            "constructor!\n"
            "8 GNodes/GEllipse: Invalid input parameters for GEllipse.\n");
  EXPECT_TRUE(isNear(pointAt(fallback, 0), {2, 1, 0}));
  EXPECT_TRUE(fallback.getEndParam(1) == 6.28318530717958 && !fallback.isValid());  // the full one is unbound
}

TEST_F(CurveTest, EllipseLengthsAreEstimated) {
  GEllipse ellipse(origin, 3, 1, xAxis, yAxis, 0, 1);
  ellipse.unBoundCurve();
  bool exact = true;
  double const tiny[2] = {0, 5e-10};
  // The estimate for the whole ellipse is 4 * (3 + 1), well above the true length of about 13.36,
  // so the flag must be cleared.
  EXPECT_NEAR(ellipse.approxLength(&exact, nullptr), 16, 1e-13);
  EXPECT_FALSE(exact);
  // A range of 5e-10 counts as empty.
  EXPECT_EQ(ellipse.approxLength(nullptr, tiny), 0);
  EXPECT_NEAR(ellipse.exactLengthSlowlyComputed(), 13.3648932205553, 1e-6);
  XYZ tangent;
  GEllipse().evaluate(false, 0, nullptr, nullptr, nullptr, tangent.data());
  EXPECT_EQ(host.takeReports(), "5 GNodes/GEllipse: Singular ellipse\n");
}

// Polylines, polycurves, display offsets

TEST_F(CurveTest, PolylinesShareTheirParameterEvenly) {
  GPolyLine chain;
  double const points[3][3] = {{0, 0, 0}, {1, 0, 0}, {1, 2, 0}};
  XYZ p, d;
  double box[2][3];
  // Fewer than two points give no outline, a report when evaluated, and a report when set.
  EXPECT_FALSE(chain.getOutline(box));
  chain.evaluate(0.5, p.data());
  chain.setCoord(1, points);
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GPolyLine: Can't evaluate GPolyLine with less than 2 points.\n"
            "8 GNodes/GPolyLine: GPolyLine must have at least 2 points.\n");
  chain.setCoord(3, points);
  // Each piece gets an equal share of 0 to 1, whatever its length: 0.75 is the middle of the
  // second piece. The derivative is the piece's whole vector, not scaled by the number of pieces.
  // Parameters outside 0 to 1 are held at the ends.
  struct {
    double u;
    XYZ p, d;
  } const cases[] = {{0.25, {0.5, 0, 0}, {1, 0, 0}},
                     {0.75, {1, 1, 0}, {0, 2, 0}},
                     {1, {1, 2, 0}, {0, 2, 0}},
                     {1.5, {1, 2, 0}, {0, 2, 0}},
                     {-3, {0, 0, 0}, {1, 0, 0}}};
  for (auto const& c : cases) {
    chain.evaluate(c.u, p.data(), d.data());
    EXPECT_TRUE(p == c.p && d == c.d) << c.u;
  }
  // Index 3 is past the last point and gives zeros.
  chain.getPntXyz(3, p.data());
  EXPECT_TRUE(p == XYZ());

  chain.setColor(0xFF);
  chain.setFilled(true);
  chain.setTag(9);
  // Setting a chain from its own coordinates must not lose them.
  chain.setCoord(chain.getCoord());
  chain.setVisibleType(VisType_Never);  // seen by nobody who measures, and measured all the same
  // Taken before the move, so the copy stays at z = 0 while the original goes to z = 5.
  Owner<GPolyLine> const copy = chain.copy();
  chain.transform(Trf(XYZ(0, 0, 5)));
  EXPECT_TRUE(chain.getOutline(box));
  EXPECT_TRUE(XYZ(box[0]) == XYZ(0, 0, 5) && XYZ(box[1]) == XYZ(1, 2, 5));
  EXPECT_TRUE(copy->getColor() == 0xFF && copy->getFilled() && copy->getTag() == 9 && copy->numPnts() == 3);
  copy->setCoord(2, copy->getCoord().data() + 1);  // a part of itself
  copy->getOutline(box);
  EXPECT_TRUE(XYZ(box[0]) == XYZ(1, 0, 0) && XYZ(box[1]) == XYZ(1, 2, 0));
  // Stepping from 1e6 by the rounded difference would miss 0.1 by a tiny amount, as doubles near
  // 1e6 are about 1e-10 apart.
  double const farAway[2][3] = {{1e6, 0, 0}, {0.1, 0, 0}};
  copy->setCoord(2, farAway);
  copy->evaluate(1, p.data());
  EXPECT_EQ(p.x, 0.1);  // its end exactly
}

TEST_F(CurveTest, PolycurvesCopyTheirPieces) {
  GPolyCurve chain;
  chain.setFilled(true);
  chain.curves().append(Owner<GCurve>(makeArc(1, 0, 1).copy()));
  chain.curves().append(Owner<GCurve>(segment(2).copy()));
  chain.curves()[0]->setTag(5);
  Owner<GPolyCurve> const copy = chain.copy();
  // Bounding the copied arc must not reach the original, whose end stays at 1.
  copy->curves()[0]->boundCurve(0, 2);
  EXPECT_TRUE(copy->getFilled() && copy->curves().size() == 2 && copy->numSubNodes() == 0);
  // The pieces lose their tags when copied. A GPolyLine, by contrast, keeps its own tag in the
  // test above.
  EXPECT_EQ(copy->curves()[0]->getTag(), -1);
  EXPECT_EQ(copy->curves()[1]->curveType(), CurveType_Line);
  EXPECT_EQ(chain.curves()[0]->getEndParam(1), 1);
}

TEST_F(CurveTest, DisplayOffsetsOwnCurveAndNormals) {
  GCurveDisplayOffset node;
  // Without a curve there is nothing to refuse the uneven scaling.
  EXPECT_EQ(node.transform(squeeze, nullptr), ErrNone);
  // The node takes over both raw pointers, so handing it the curve it already owns must throw
  // rather than lead to two owners.
  node.acquireGCurve(new GArc(makeArc(1, 0, 1)));
  node.acquireCurveNormalData(new LinearInterpolationOfNormals({0, 1}, {XYZ(0, 0, 1), XYZ(0, 1, 0)}));
  node.setTag(4);
  EXPECT_THROW(node.acquireGCurve(node.getGCurveForWrite()), DualOwnership);

  Owner<GCurveDisplayOffset> const copy = node.copy();
  copy->getGCurveForWrite()->boundCurve(0, 0.5);
  EXPECT_TRUE(copy->getTag() == -1 && node.getGCurve()->getEndParam(1) == 1);
  EXPECT_EQ(node.transform(squeeze, nullptr), ErrInvalidInput);  // refused by the arc, so the normals stay
  XYZ normal;
  EXPECT_EQ(node.getCurveNormalData()->evaluate(false, 0.5, normal), ErrNone);
  // Midway between z and y, brought back to unit length. Doubling y would have tilted it.
  EXPECT_TRUE(isNear(normal, {0, std::sqrt(0.5), std::sqrt(0.5)}));
  EXPECT_EQ(host.takeReports(), "8 GNodes/GArc: Non-conformal transformation matrix in GArc::transform.\n");
  // Turns x to y, y to z and z to x, so the normal at the start, formerly z, becomes x.
  EXPECT_EQ(node.transform(Trf(XYZ(0, 1, 0), XYZ(0, 0, 1), XYZ(1, 0, 0), XYZ()), nullptr), ErrNone);
  EXPECT_EQ(node.getCurveNormalData()->evaluate(true, 0, normal), ErrNone);
  EXPECT_TRUE(isNear(normal, {1, 0, 0}));

  copy->acquireCurveNormalData(nullptr);
  // Assigning also takes over what the source lacks: the normals go, and the tag 4 becomes -1.
  node.assign(*copy);
  EXPECT_FALSE(node.getCurveNormalData());
  EXPECT_EQ(node.getTag(), -1);
}

TEST_F(CurveTest, NormalsAreInterpolated) {
  // The repeated parameter 1 makes a jump: at 1 itself the earlier normal counts, just after it
  // the later one. Between 1 and 3 the normals are opposite, so at 2 they cancel and there is no
  // direction; at 1.5 the sum (0, 0, 0.5) is stretched to unit length. Parameters outside the
  // range take the nearest end.
  LinearInterpolationOfNormals normals({0, 1, 1, 3}, {XYZ(1, 0, 0), XYZ(0, 1, 0), XYZ(0, 0, 1), XYZ(0, 0, -1)});
  struct {
    double t;
    Err err;
    XYZ normal;
  } const cases[] = {{-1, ErrNone, {1, 0, 0}},
                     {1, ErrNone, {0, 1, 0}},
                     {9, ErrNone, {0, 0, -1}},
                     {2, ErrDegenerate, {}},
                     {1.5, ErrNone, {0, 0, 1}}};
  XYZ normal;
  for (auto const& c : cases) {
    EXPECT_EQ(normals.evaluate(false, c.t, normal), c.err) << c.t;
    EXPECT_TRUE(isNear(normal, c.normal)) << c.t;
  }

  // Along a circle on a cylinder, which stands aside
  Trf const place({0, 1, 0}, {0, 0, 1}, {1, 0, 0}, {5, 6, 7});
  Owner<Body> const body = cylinder(Trf(), 2, 3);
  // The cast is unchecked and relies on the cylinder's first sub node being its side face.
  auto const& side = static_cast<GFace const&>(*body->getSubNode(0));
  double uv[2];
  XYZ outwards;
  GArc arc(origin, zAxis, xAxis, 2, -1);
  arc.boundCurve(0.5, 1);
  arc.setCenter(XYZ(0, 0, 1).data());
  // The expected normal must be read before the arc is moved, while its points still lie on the
  // face.
  side.projectPoint(pointAt(arc, 0.7).data(), uv);
  side.evaluate(uv, nullptr, nullptr, outwards.data());
  EXPECT_EQ(arc.transform(place, nullptr), ErrNone);
  // The arc has been moved but the face has not; the last argument gives the move between them, so
  // the normals come out turned along with the arc.
  LinearInterpolationOfNormals const onFace(&arc, &side, TessEpsCntrl(), &place);
  EXPECT_EQ(onFace.evaluate(false, 0.7, normal), ErrNone);
  EXPECT_TRUE(isNear(normal, place.transformVector(outwards), 1e-3));

  // A single normal spans no range, so evaluating it fails, and assigning it leaves the four
  // earlier normals in use.
  LinearInterpolationOfNormals const one({0}, {XYZ(1, 0, 0)});
  normals = one;  // an empty one changes nothing
  EXPECT_EQ(normals.evaluate(true, 1, normal), ErrNone);
  EXPECT_EQ(one.evaluate(true, 1, normal), ErrFailed);
  LinearInterpolationOfNormals(nullptr, nullptr, TessEpsCntrl(), nullptr);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/LinearInterpolationOfNormals: Invalid curve or face\n");
  // A spline without points reports when it is made and again when the interpolation tries to copy
  // it. What results holds no normals, so evaluating it fails.
  GHermiteSpline const unmade({}, {}, {}, false);
  LinearInterpolationOfNormals const ofUnmade(&unmade, &side, TessEpsCntrl(), &place);
  EXPECT_EQ(ofUnmade.evaluate(true, 0, normal), ErrFailed);
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GHermiteSpline: Invalid input for GHermiteSpline constructor.\n"
            "8 GNodes/GHermiteSpline: Attempt to copy an invalid Hermite spline.\n");
}

}
