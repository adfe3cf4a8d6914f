// Every kind of curve against closed-form results, and against itself.
#include "tests/GNodes/Curves/CurveTest.h"
#include "platform/foundation/AString.h"
#include "platform/geometry/Trf.h"
#include "tests/support/Dumped.h"
#include <cmath>
#include <functional>
#include <memory>
#include <numbers>

namespace {

using std::numbers::pi;

double const origin[3] = {0, 0, 0}, xAxis[3] = {1, 0, 0}, yAxis[3] = {0, 1, 0}, zAxis[3] = {0, 0, 1};
// The differences (3, 4, 0) and (2, 3, 6) have whole lengths, 5 and 7, which serve below as end
// parameters, since a line's raw parameter is its arc length.
double const lineEnds[2][3] = {{0, 0, 0}, {3, 4, 0}}, tiltedEnds[2][3] = {{1, 2, 3}, {3, 5, 9}};
double const c34[3] = {0.6, 0, 0.8};  // a direction in the xz plane

// One curve with the results known for it. Some tests change their curve, so a row holds a recipe
// instead of an object, and each test makes and owns a fresh one.
struct Expected {
  char const* name;
  std::function<GCurve*()> make;
  double t;  // a raw parameter, with what is there
  XYZ pnt, deriv1, deriv2;
  XYZ ends[2];
  double length;
  XYZ box[2];
};

// Returns the pointer it was given, so ownership passes through and a row can make and bound a
// curve in one expression.
GCurve* bounded(GCurve* curve, double start, double end) {
  curve->boundCurve(start, end);
  return curve;
}

// Has to stand before the table: variables of a file are initialised from top to bottom, and the
// table reads this one.
double const r2 = std::sqrt(0.5);
// The helix with radius 2, base height 1 and a climb of 3 per radian is at (0, 2, 1 + 1.5 pi) for
// pi / 2, and its speed sqrt(4 + 9) over pi radians gives the length. The ellipses cover half a
// turn, so their lengths are halves of whole perimeters.
Expected const curves[] = {
    {"segment",
     [] { return new GLine(lineEnds, -1); },
     2.5,
     {1.5, 2, 0},
     {0.6, 0.8, 0},
     {},
     {{0, 0, 0}, {3, 4, 0}},
     5,
     {{0, 0, 0}, {3, 4, 0}}},
    {"part of a line",
     [] { return bounded(new GLine(lineEnds, -1), 1, 3); },
     2.5,
     {1.5, 2, 0},
     {0.6, 0.8, 0},
     {},
     {{0.6, 0.8, 0}, {1.8, 2.4, 0}},
     2,
     {{0.6, 0.8, 0}, {1.8, 2.4, 0}}},
    {"segment in space",
     [] { return new GLine(tiltedEnds, -1); },
     7,
     {3, 5, 9},
     {2 / 7., 3 / 7., 6 / 7.},
     {},
     {{1, 2, 3}, {3, 5, 9}},
     7,
     {{1, 2, 3}, {3, 5, 9}}},
    {"quarter circle",
     [] { return new GArc(makeArc(2, 0, pi / 2)); },
     pi / 4,
     {2 * r2, 2 * r2, 0},
     {-2 * r2, 2 * r2, 0},
     {-2 * r2, -2 * r2, 0},
     {{2, 0, 0}, {0, 2, 0}},
     pi,
     {{0, 0, 0}, {2, 2, 0}}},
    {"arc over the top",
     [] {
       // From 45 to 180 degrees: the top at 90 degrees lies inside the range, so the box reaches y
       // = 1 although the ends have just 0.707 and 0.
       return new GArc(makeArc(1, pi / 4, pi, {10, 0, 5}));
     },
     pi / 2,
     {10, 1, 5},
     {-1, 0, 0},
     {0, -1, 0},
     {{10 + r2, r2, 5}, {9, 0, 5}},
     pi * 0.75,
     {{9, 0, 5}, {10 + r2, 1, 5}}},
    // y = normal x c34
    {"circle, tilted",
     [] { return bounded(new GArc(origin, yAxis, c34, 5, -1), 0, pi); },
     0,
     {3, 0, 4},
     {4, 0, -3},
     {-3, 0, -4},
     {{3, 0, 4}, {-3, 0, -4}},
     5 * pi,
     {{-3, 0, -5}, {5, 0, 4}}},
    {"half ellipse",
     [] { return new GEllipse(origin, 3, 1, xAxis, yAxis, 0, pi); },
     pi / 2,
     {0, 1, 0},
     {-3, 0, 0},
     {0, -1, 0},
     {{3, 0, 0}, {-3, 0, 0}},
     13.3648932205553 / 2,
     {{-3, 0, 0}, {3, 1, 0}}},
    {"ellipse through its seam",
     [] { return new GEllipse(origin, 1, 2, yAxis, zAxis, 3 * pi / 2, 5 * pi / 2); },
     2 * pi,
     {0, 1, 0},
     {0, 0, 2},
     {0, -1, 0},
     {{0, 0, -2}, {0, 0, 2}},
     9.68844822054768 / 2,
     {{0, 0, -2}, {0, 1, 2}}},
    {"helix",
     [] { return GCylindricalHelix::create(2, 0, pi, 1, 3, nullptr).release(); },
     pi / 2,
     {0, 2, 1 + 1.5 * pi},
     {-2, 0, 3},
     {0, -2, 0},
     {{2, 0, 1}, {-2, 0, 1 + 3 * pi}},
     pi* std::sqrt(13),
     {{-2, 0, 1}, {2, 2, 1 + 3 * pi}}},
    // round the x axis, left-handed, from pi back to 0: flipped
    {"helix that runs back",
     [] {
       // The parameter becomes the negated angle: start pi and end 0 turn into the bounds -pi and
       // 0, and -pi / 2 is the point at angle pi / 2.
       return GCylindricalHelix::create({}, {0, 1, 0}, {1, 0, 0}, 1, -1, pi, 0).release();
     },
     -pi / 2,
     {-pi / 2, 0, 1},
     {1, 1, 0},
     {0, 0, -1},
     {{-pi, -1, 0}, {0, 1, 0}},
     pi* std::sqrt(2),
     {{-pi, -1, 0}, {0, 1, 1}}},
};

class EveryCurve : public HostTest, public testing::WithParamInterface<Expected> {
protected:
  std::unique_ptr<GCurve> curve{GetParam().make()};
};

INSTANTIATE_TEST_SUITE_P(Curves, EveryCurve, testing::ValuesIn(curves), [](auto const& info) {
  std::string name = info.param.name;
  // GoogleTest accepts just letters, digits and underscores here, and the names must stay
  // different once the rest is gone.
  std::erase_if(name, [](char c) { return !std::isalnum(c); });
  return name;
});

TEST_P(EveryCurve, IsWhereItsFormulaSays) {
  Expected const& e = GetParam();
  XYZ p, d1, d2, tangent, ends[2], box[2];
  curve->evaluate(false, e.t, p.data(), d1.data(), d2.data(), tangent.data());
  EXPECT_TRUE(isNear(p, e.pnt));
  EXPECT_TRUE(isNear(d1, e.deriv1));
  EXPECT_TRUE(isNear(d2, e.deriv2));
  EXPECT_TRUE(isNear(e.deriv1.length() * tangent, e.deriv1));
  curve->getEnds(ends);
  EXPECT_TRUE(isNear(ends[0], e.ends[0]));
  EXPECT_TRUE(isNear(ends[1], e.ends[1]));
  EXPECT_NEAR(curve->exactLengthSlowlyComputed(), e.length, 1e-6);
  EXPECT_NEAR(curve->GCurve::lengthSlowlyComputed(nullptr, 1e-9), e.length, 1e-9);  // by integration
  EXPECT_TRUE(curve->computeSegmentBBox(curve->getEndParam(0), curve->getEndParam(1), box[0].data(), box[1].data()));
  double const boxTol = curve->curveType() == CurveType_CylindricalHelix ? 0.01 : 1e-12;  // from a polyline
  EXPECT_TRUE(isNear(box[0], e.box[0], boxTol));
  EXPECT_TRUE(isNear(box[1], e.box[1], boxTol));
  EXPECT_TRUE(curve->isValid());
}

TEST_P(EveryCurve, NormalisedDerivativesAreScaled) {
  double ends[2];
  curve->getEndParams(ends);
  double const k = ends[1] - ends[0];
  XYZ d1, d2, d3, n1, n2, n3;
  curve->evaluate(false, ends[0] + 0.3 * k, nullptr, d1.data(), d2.data(), nullptr);
  curve->evaluate(true, 0.3, nullptr, n1.data(), n2.data(), nullptr);
  EXPECT_EQ(curve->evaluateThirdDerivative(false, ends[0] + 0.3 * k, d3.data()), ErrNone);
  EXPECT_EQ(curve->evaluateThirdDerivative(true, 0.3, n3.data()), ErrNone);
  // The raw parameter is start + k * n, so by the chain rule the derivatives gain the factors k,
  // k^2 and k^3: on the segment from 0 to 5 these are 5, 25 and 125.
  EXPECT_TRUE(isNear(n1, k * d1));
  EXPECT_TRUE(isNear(n2, k * k * d2, 1e-11));
  EXPECT_TRUE(isNear(n3, k * k * k * d3, 1e-10));
  EXPECT_LE(std::max({d1.length() / curve->getDerivBound(1), d2.length() - curve->getDerivBound(2),
                      d3.length() - curve->getDerivBound(3)}),
            1 + 1e-12);
}

// Compares with start + i * step, computed afresh for each i, so an error that grows along the row
// would show. The last of 1000 points lies 6.993 after the start, far beyond the end of the
// quarter circle: bounds don't limit evaluation.
TEST_P(EveryCurve, ARowIsAsExactAsSinglePoints) {
  double pnts[1000][3], derivs[1000][3];
  double const start = curve->getEndParam(0), step = 0.007;
  for (int count : {1, 2, 65, 1000}) {
    curve->evaluateRow(start, step, count, pnts, derivs);
    for (int i = 0; i < count; ++i) {
      XYZ p, d;
      curve->evaluate(false, start + i * step, p.data(), d.data(), nullptr, nullptr);
      ASSERT_TRUE(isNear(XYZ(pnts[i]), p, 1e-14)) << count << ", " << i;
      ASSERT_TRUE(isNear(XYZ(derivs[i]), d, 1e-14));
    }
  }
}

// The map that flip and transform fill leads from the old parameter to the new one. One point is
// followed through both changes and looked up at its mapped parameter each time.
TEST_P(EveryCurve, FlipAndTransformTellTheNewParameter) {
  double const t = GetParam().t;
  XYZ const before = pointAt(*curve, t);
  TrfParam map;
  curve->flip(&map);
  EXPECT_TRUE(isNear(pointAt(*curve, map.transformPoint(t)), before));
  EXPECT_TRUE(isNear(curve->getEndXYZ(0), GetParam().ends[1]));
  EXPECT_TRUE(isNear(curve->getEndXYZ(1), GetParam().ends[0]));

  Trf trf(XYZ(0, -2, 0), XYZ(2, 0, 0), XYZ(0, 0, -2), XYZ(7, 8, 9));  // turned, mirrored and twice as large
  // The parameter between the two steps. It must be taken now, since transform writes its own map
  // over that of the flip.
  double const half = map.transformPoint(t);
  ASSERT_EQ(curve->transform(trf, &map), ErrNone);
  EXPECT_TRUE(isNear(pointAt(*curve, map.transformPoint(half)), trf.transformPoint(before)));
  EXPECT_TRUE(isNear(curve->getEndXYZ(1), trf.transformPoint(GetParam().ends[0])));
  EXPECT_NEAR(curve->exactLengthSlowlyComputed(), 2 * GetParam().length, 1e-6);
  EXPECT_TRUE(curve->isValid());

  double const by[3] = {1, 2, 3};
  curve->move(by);
  EXPECT_TRUE(isNear(curve->getEndXYZ(1), trf.transformPoint(GetParam().ends[0]) + XYZ(1, 2, 3)));
}

TEST_P(EveryCurve, CopiesLoseTheTagAndAssignedOnesTakeIt) {
  curve->setTag(7);
  curve->setGStyleId(ElementId(42));
  Owner<GCurve> const copy = curve->copy();
  EXPECT_EQ(copy->getTag(), -1);
  EXPECT_EQ(copy->getGStyleId(), ElementId(42));
  EXPECT_EQ(copy->getGNodeType(), curve->getGNodeType());
  EXPECT_TRUE(copy->isBound());
  EXPECT_TRUE(isNear(copy->getEndXYZ(1), GetParam().ends[1]));
  copy->setTag(7);
  EXPECT_EQ(dumped(*curve, 1), dumped(*copy, 1));
}

// Assignment takes the source's tag, bounds and fill but leaves the target's style, here 3. An
// unbound source unbinds the target.
TEST_F(CurveTest, AssignmentTakesGeometryBoundsAndTag) {
  GLine line(lineEnds, 5), other;
  other.setGStyleId(ElementId(3));
  other = line;
  EXPECT_EQ(other.getTag(), 5);
  EXPECT_EQ(other.getGStyleId(), ElementId(3));
  EXPECT_TRUE(isNear(other.getEndXYZ(1), {3, 4, 0}));
  line.unBoundCurve();
  other.assign(line);
  EXPECT_FALSE(other.isBound());
  GArc arc = makeArc(1, 0, 1), circle;
  arc.setFilled(true);
  circle = arc;
  EXPECT_TRUE(circle.isFilled() && circle.isBound());
}

// Bounds and parameters, with what is reported

TEST_F(CurveTest, BoundsKeepTheirOrder) {
  GLine line;
  // A clear reversal is reported and collapses both bounds to the start, 2.
  line.boundCurve(2, 1);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Reversed params.\n");
  double ends[2];
  line.getRawEndParams(ends);
  EXPECT_TRUE(ends[0] == 2 && ends[1] == 2);
  // A reversal of 5e-10 is within tolerance and kept as given, without a report.
  line.boundCurve(1, 1 - 5e-10);
  EXPECT_EQ(line.getEndParam(1), 1 - 5e-10);
  // The value comes first, then the end: this puts end 1 at 0, below the start at 1.
  line.setEndParam(0, 1);
  EXPECT_FALSE(line.isValid());
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Parameters out of order\n");
  line.unBoundCurve();
  line.getRawEndParams(ends);
  EXPECT_TRUE(ends[0] == 0 && ends[1] == 0);
  line.setEndParam(3, 0);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Unbound unexpected.\n");
  line.boundCurve(2, 6);
  line.setEndParam(1, 7);  // no such end: the start
  EXPECT_EQ(line.getEndParam(2), 1);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Invalid end.\n8 GNodes/GCurve: Invalid end.\n");
}

TEST_F(CurveTest, NaturalBoundsStandInForMissingOnes) {
  GLine line;
  GArc circle;
  double ends[2];
  bool unbounded, hasNone;
  line.getEndParams(ends, &unbounded, &hasNone);
  EXPECT_TRUE(unbounded && hasNone && ends[0] == 0 && ends[1] == 1);
  EXPECT_EQ(line.getGeomParamRange(ends), ErrFailed);
  EXPECT_EQ(circle.getGeomParamRange(ends), ErrNone);
  // Compared exactly: the literal has fewer digits than the double nearest to two pi, which would
  // not pass.
  EXPECT_EQ(ends[1], 6.28318530717958);
  EXPECT_EQ(host.takeReports(), "");
  line.getEndParams(ends);
  EXPECT_EQ(host.takeReports(),
            "10 GNodes/GCurve: Unbound unexpected\n8 GNodes/GCurve: NoParamOrNaturalBounds unexpected\n");
  EXPECT_FALSE(line.GCurve::isDegenerate(1));
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GCurve: GCurve::isDegenerate was called for a curve without any useful parameter bounds.\n");

  TwistedCubic cubic;  // natural bounds of its own
  cubic.boundCurve(1, 5);
  // Pretending to be unbounded passes over the bounds 1 and 5 and gives the natural 0 and 2.
  // Without a place for hasNone the request is reported, and the real bounds come back.
  cubic.getEndParams(ends, nullptr, &hasNone, true);
  EXPECT_TRUE(!hasNone && ends[0] == 0 && ends[1] == 2);
  cubic.getEndParams(ends, nullptr, nullptr, true);
  EXPECT_EQ(ends[1], 5);
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GCurve: Disallowed: pretendUnbounded is true but pNoParamOrNaturalBounds is null.\n");
}

// From 2 to 6 the raw parameter is 2 + 4 * n: 0.5 gives 4, and 5 gives back 3 / 4. Trimming by the
// normalised 0.25 and 0.5 leaves 3 to 4.
TEST_F(CurveTest, ParametersMapToTheBounds) {
  GLine line;
  line.boundCurve(2, 6);
  EXPECT_EQ(line.rawParam(0.5), 4);
  EXPECT_EQ(line.normalizeParam(5), 0.75);
  double const inner[2] = {0.25, 0.5};
  line.trim(true, inner);
  EXPECT_TRUE(line.getEndParam(0) == 3 && line.getEndParam(1) == 4);
  line.boundCurve(3, 3);
  // With an empty range the division by its length must not happen; the answer is 0.
  EXPECT_EQ(line.normalizeParam(9), 0);

  double const p = gfx::fullTurn;
  GArc arc = makeArc(1, 0, 1);
  arc.boundCurve(p / 2, 1.5 * p);
  // p / 4 lies before the start, so a full turn is added first: (1.25 p - 0.5 p) / p = 0.75.
  EXPECT_NEAR(arc.normalizeParam(p / 4), 0.75, 1e-14);
  double t;
  arc.adjustParamForPeriodicities(p / 4, &t);
  EXPECT_NEAR(t, 1.25 * p, 1e-14);

  line.boundCurve(2, 6);
  int end;
  struct {
    double t;
    bool within;
    int end;
  } const cases[] = {{2 - 5e-10, true, 0}, {6 + 5e-10, true, 1}, {4, true, -1}, {6 + 2e-9, false, -1}};
  // The tolerance at the ends lies between 5e-10 and 2e-9. A parameter well inside and one outside
  // both set end to -1, so it can't replace the return value.
  for (auto const& c : cases) {
    EXPECT_EQ(line.isParamWithin(c.t, &end), c.within) << c.t;
    EXPECT_EQ(end, c.end) << c.t;
  }
  EXPECT_EQ(line.getSpecPointTag(1e-10), CurvePoint_Start);
  EXPECT_EQ(line.getSpecPointTag(0.9999999995), CurvePoint_End);
  EXPECT_EQ(line.getSpecPointTag(0.5), CurvePoint_None);
  EXPECT_EQ(line.getSpecPointParam(CurvePoint_None), 0.5);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: GNode: invalid special point tag\n");
}

TEST_F(CurveTest, DumpsSayWhereItIs) {
  // Text is compared as printed, signed zeros included, so a rearranged formula that yields 0
  // instead of -0 fails here.
  EXPECT_EQ(dumped(makeArc(2, 0, 3), 1) + dumped(GLine(), 1),
            "GArc Tag: -1, model:0 ctrl:0 hndl:0 ref:0, snapRef:0, Vis.type:0, GStyle:-1\n"
            "  End0: 0 (2, 0, 0), End1: 3 (-1.97998, 0.28224, 0)\n"
            "     End 0: deriv1=<0 2 0>, deriv2=<-2 -0 -0>, unitTan=<0 1 0>\n"
            "     End 1: deriv1=<-0.28224 -1.97998 -0>, deriv2=<1.97998 -0.28224 -0>, unitTan=<-0.14112 -0.989992 -0>\n"
            "  xVec=(1, 0, 0)\n  yVec=(0, 1, 0)\n  center=(0, 0, 0)\n  radius=2\n"
            "GLine Tag: -1, model:0 ctrl:0 hndl:0 ref:0, snapRef:0, Vis.type:0, GStyle:-1\n"
            "  Curve is not bound.\n"
            "  origin=(0, 0, 0)\n  dirVec=(1, 0, 0)\n");
}

// Curvature and torsion

TEST_F(CurveTest, CurvatureHasASign) {
  GArc const arc = makeArc(4, 0, 1);
  double const up[3] = {0, 0, 1}, down[3] = {0, 0, -1}, slanted[3] = {0, r2, r2};
  double k;
  XYZ toCenter;
  EXPECT_EQ(arc.curvature(0.5, true, up, &k, toCenter.data()), ErrNone);
  EXPECT_NEAR(k, 0.25, 1e-15);
  // toCenter has the length of the curvature, 1 / 4, and points to the centre 4 away; 16 times it
  // covers that distance.
  EXPECT_TRUE(isNear(pointAt(arc, 0.5) + 16 * toCenter, {}));
  EXPECT_EQ(arc.curvature(0.5, false, down, &k, nullptr), ErrNone);
  EXPECT_NEAR(k, -0.25, 1e-15);
  // This binormal isn't perpendicular to the tangent, so it is reported and the curvature comes
  // back without a sign.
  EXPECT_EQ(arc.curvature(0.5, false, slanted, &k, nullptr), ErrNone);
  EXPECT_NEAR(k, 0.25, 1e-15);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Invalid binormal passed.\n");
  EXPECT_EQ(GCurve::curvature(xAxis, origin, nullptr, &k, nullptr), ErrNone);
  EXPECT_EQ(k, 0);
  EXPECT_EQ(GCurve::curvature(origin, xAxis, nullptr, &k, nullptr), ErrDegenerate);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Speed is zero.\n");
}

TEST_F(CurveTest, TorsionComesFromTheSideThatIsAsked) {
  TwistedCubic cubic;
  cubic.boundCurve(0, 2);
  // At t: 3 / (9 t^4 + 9 t^2 + 1)
  for (ParamSide side : {ParamSide_Both, ParamSide_Larger, ParamSide_Smaller}) {
    EXPECT_NEAR(cubic.torsion(0, side, false), 3, 1e-5);
    EXPECT_NEAR(cubic.torsion(1, side, false), 3. / 19, 1e-5);
    // Bounds 0 and 2 make the normalised 0.5 the raw parameter 1, hence 3 / (9 + 9 + 1).
    EXPECT_NEAR(cubic.torsion(0.5, side, true), 3. / 19, 1e-5);
  }
  EXPECT_EQ(makeArc(1, 0, 1).torsion(0.5, ParamSide_Both, false), 0);
  // The derivatives passed in are parallel, so their cross product is zero and torsion is
  // undefined; 0 comes back with a report.
  EXPECT_EQ(cubic.torsion(0, xAxis, xAxis, ParamSide_Both, false), 0);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCurve: Cannot compute torsion where curvature is zero.\n");
}

TEST_F(CurveTest, KindsHaveNames) {
  AString name;
  getCurveTypeStr(CurveType_HermiteSpline, name);
  EXPECT_EQ(name.toUtf8(), "Hermite spline");
  getCurveTypeStr(CurveType(7), name);
  EXPECT_EQ(name.toUtf8(), "Unknown");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/CurveType: Unknown curve type for getCurveTypeStr.\n");
}

}
