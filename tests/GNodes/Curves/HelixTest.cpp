/*
 * Covers what is special to the cylindrical helix: creating it in several ways, changing it,
 * finding parameters from points and distances, its span, comparing two of them and turning one
 * into other curves. A create that refuses its input returns an empty owner and leaves a report,
 * while createForAPI throws. Reports pile up in the host until takeReports empties them, so a test
 * has to take the earlier ones before it compares a new one.
 */
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "platform/geometry/Trf.h"
#include "tests/GNodes/Curves/CurveTest.h"
#include "tests/support/Dumped.h"
#include "tests/support/Thrown.h"
#include <cmath>
#include <functional>
#include <numbers>

namespace {

using std::numbers::pi;
using Helix = GCylindricalHelix;

XYZ const o, x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
double const fullTurn = gfx::fullTurn;

// Bounded helix round the z axis with angle t at (r cos t, r sin t, p t), where p is the climb per
// radian: 1 climbs two pi in a turn. The result is empty when create refuses the values.
Owner<Helix> makeHelix(double radius, double pitchOver2PI, double start, double end) {
  return Helix::create(o, x, z, radius, pitchOver2PI, start, end);
}

TEST_F(CurveTest, AHelixPassesItsStartPoint) {
  // The axis need not have unit length. The base point is the foot of the start point on it, (0,
  // 0, 5), and the radius their distance, 3.
  Owner<Helix> const helix = Helix::create(o, {0, 0, 2}, {3, 0, 5}, 1);
  ASSERT_TRUE(helix && helix->isValid() && !helix->isBound());
  EXPECT_TRUE(isNear(helix->getBasePnt(), {0, 0, 5}));
  EXPECT_TRUE(isNear(pointAt(*helix, 0), {3, 0, 5}));
  EXPECT_TRUE(isNear(pointAt(*helix, pi / 2), {0, 3, 5 + pi / 2}));
  EXPECT_EQ(helix->getTag(), -1);
  EXPECT_TRUE(
      dumped(*helix, 1).ends_with("  basePnt=(0, 0, 5)\n  xVec=(1, 0, 0)\n  yVec=(0, 1, 0)\n"
                                  "  zVec=(0, 0, 1)\n  radius=3\n  pitch=6.28319\n"));
}

TEST_F(CurveTest, HelicesRefuseBadInput) {
  // Doubles y alone, which would make an ellipse of the circle, so transform must refuse it.
  Trf const squeeze(x, 2 * y, z, o);
  double const nan = NAN;
  std::string const prefix = "8 GNodes/GCylindricalHelix: ";
  struct {
    std::function<Owner<Helix>()> make;
    std::string message;
  } const cases[] = {
      {[] { return Helix::create(o, z, x, 1e-9); }, "Invalid pitchOver2PI in GCylindricalHelix::create()"},
      {[] { return Helix::create(o, o, x, 1); }, "Invalid axis direction in GCylindricalHelix::create()"},
      {[] { return Helix::create(o, z, z, 1); }, "Invalid start point in GCylindricalHelix::create()"},
      {[] { return makeHelix(0, 1, 0, 1); }, "Error - Invalid radius or pitch in GCylindricalHelix::create()"},
      {[] { return makeHelix(1, 1, 1, 1); }, "Invalid start and end angles in GCylindricalHelix::create()"},
      {[=] { return makeHelix(1, nan, 0, 1); }, "Error - Invalid radius or pitch in GCylindricalHelix::create()"},
      {[] { return Helix::create(o, x, x + z, 1, 1, 0, 1); },
       "Non-orthogonal input vectors in convertVecsToOrthoNormalVecs().\n" + prefix +
           "Invalid set of x, y, z vectors in GCylindricalHelix::create()"},
      {[] { return Helix::create(1, 0, 1, 0, 0, nullptr); },
       "Error - Invalid radius or pitchOver2PI in GCylindricalHelix::create()"},
      {[&] { return Helix::create(1, 0, 1, 0, 1, &squeeze); },
       "Non-conformal transformation matrix in GCylindricalHelix::transform().\n" + prefix +
           "Failed to transform the new helix in GCylindricalHelix::create()"},
  };
  for (auto const& c : cases) {
    EXPECT_FALSE(c.make());
    EXPECT_EQ(host.takeReports(), prefix + c.message + "\n");
  }

  auto const thrown = [](XYZ const& xVec, XYZ const& zVec, double radius, double pitch, double end) {
    return thrownBy([&] { Helix::createForAPI(o, xVec, zVec, radius, pitch, 0, end); });
  };
  // The end angle equals the start in these six calls, yet other arguments are named first: the
  // end angle is checked last, and the radius before the pitch.
  EXPECT_EQ(thrown(x, z, 0, 0, 0), "argument radius: The radius is negative.");
  EXPECT_EQ(thrown(x, z, 1, 1e-9, 0), "argument pitch: The pitch is zero.");
  EXPECT_EQ(thrown(o, o, 1, 1, 0), "argument xVector: X Vector is zero.");
  EXPECT_EQ(thrown(x, o, 1, 1, 0), "argument zVector: Z Vector is zero.");
  EXPECT_EQ(thrown(x, x, 1, 1, 0), "argument zVector: Z Vector is not orthogonal to X Vector.");
  EXPECT_EQ(thrown(x, z, 1, 1, 0), "argument endAngle: End angle is equal to start angle.");
  // createForAPI takes the climb per turn, which is divided by the full turn to give 2.
  EXPECT_EQ(Helix::createForAPI(o, x, z, 1, 2 * fullTurn, 0, 1)->getPitchOver2PI(), 2);
}

TEST_F(CurveTest, HelicesAreChanged) {
  Owner<Helix> const helix = Helix::create(o, z, x, -0.5);
  EXPECT_FALSE(helix->isRightHanded());
  double height;
  EXPECT_EQ(helix->computeHeight(&height), ErrNotAvailable);
  EXPECT_EQ(height, 1e30);
  EXPECT_EQ(helix->setHeight(3), ErrNone);
  // Setting the height bounds an unbound helix: 3 at a climb of 0.5 per radian needs 6 radians.
  EXPECT_TRUE(helix->isBound() && helix->getEndParam(1) == 6);
  EXPECT_EQ(helix->setHeight(2), ErrNone);
  EXPECT_EQ(helix->computeHeight(&height), ErrNone);
  EXPECT_EQ(height, 2);
  for (double angle : {pi / 6, 1.5, 2.0, 3.0}) {
    EXPECT_EQ(helix->setAngleWithAxis(angle), ErrNone);
    EXPECT_NEAR(helix->getAngleWithAxis(), angle, 1e-14);
  }
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCylindricalHelix: Unbounded curve in GCylindricalHelix::computeHeight()\n");
  for (double angle : {0., pi / 2, pi}) EXPECT_EQ(helix->setAngleWithAxis(angle), ErrInvalidInput);
  EXPECT_EQ(helix->setHeight(0), ErrInvalidInput);
  EXPECT_EQ(helix->setRadius(-1), ErrInvalidInput);
  EXPECT_EQ(helix->setPitch(0), ErrInvalidInput);
  // Drops the texts of the refusals, which aren't compared; the angle afterwards shows that the
  // refused values changed nothing.
  host.takeReports();
  EXPECT_NEAR(helix->getAngleWithAxis(), 3, 1e-14);

  XYZ const down = -y, x2 = 2 * x;
  EXPECT_EQ(helix->setVecs(&x, &down, &z, nullptr), ErrInvalidInput);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GCylindricalHelix: Left handed vectors in GCylindricalHelix::setVecs.\n");
  EXPECT_EQ(helix->setVecs(&x, nullptr, nullptr, nullptr), ErrFailed);
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GCylindricalHelix: Atleast two vectors should be supplied for "
            "convertVecsToOrthoNormalVecs.\n");
  // The missing x vector is made from the other two as z cross x, and the doubled vector is
  // brought to unit length. The last argument is the new base point.
  EXPECT_EQ(helix->setVecs(nullptr, &z, &x2, &y), ErrNone);
  XYZ made;
  helix->getVecs(&made, nullptr, nullptr, nullptr);
  EXPECT_TRUE(isNear(made, z.cross(x)) && helix->getBasePnt() == y && helix->isValid());

  // A move this short is ignored, so the base point stays exactly equal.
  double const tiny[3] = {1e-10, 0, 0};
  helix->move(tiny);
  EXPECT_TRUE(helix->getBasePnt() == y);
}

TEST_F(CurveTest, PointsOnAHelixHaveAParameter) {
  Owner<Helix> const helix = makeHelix(1, 1, 0, 4 * pi);
  double t, dist;
  EXPECT_EQ(helix->invertPoint(pointAt(*helix, 5).data(), &t, false, &dist), ErrNone);
  EXPECT_TRUE(std::abs(t - 5) < 1e-14 && dist < 1e-14);
  // From the axis the whole circle is equally far, so the angle says nothing: height 5 at a climb
  // of 1 gives t = 5, and the distance is the radius.
  EXPECT_EQ(helix->invertPoint(XYZ(0, 0, 5).data(), &t, true, &dist), ErrNone);  // by its height alone
  EXPECT_NEAR(t, 5 / (4 * pi), 1e-14);
  EXPECT_NEAR(dist, 1, 1e-14);

  // Farther out, one turn up or down is nearer than the same height.
  for (XYZ const& pnt : {XYZ(2, 0, 6), XYZ(-0.3, 0.2, 9), XYZ(0, -3, 20), XYZ(5, 5, -5)}) {
    double nearest = 1e30;
    // The search can't get below the true distance, so the projection may not be farther than it.
    // The last two points lie above and below the helix, whose heights run from 0 to 12.57.
    for (int i = 0; i <= 4000; ++i) nearest = std::min(nearest, (pointAt(*helix, i / 4000., true) - pnt).length());
    EXPECT_EQ(helix->projectPoint(pnt.data(), nullptr, &t, false, &dist, nullptr, false), ErrNone);
    EXPECT_LE(dist, nearest + 1e-9);
    EXPECT_NEAR(dist, (pointAt(*helix, t) - pnt).length(), 1e-12);
  }

  // The speed is sqrt(1 + 1), so a way of sqrt(2) * pi takes pi radians.
  EXPECT_EQ(helix->findNextParamGivenDist(0, std::sqrt(2) * pi, true, true, &t, false, false, 0), ErrNone);
  EXPECT_NEAR(t, pi, 1e-14);
  // Backwards from 1, a way of 2 needs 1.41 radians and would pass the start at 0.
  EXPECT_EQ(helix->findNextParamGivenDist(1, 2, false, true, &t, false, false, 0), ErrOutOfBounds);
  EXPECT_EQ(helix->findNextParamGivenDist(0, 2, true, true, &t, false, true, 1e-9), ErrNone);  // straight
  EXPECT_NEAR((pointAt(*helix, t) - x).length(), 2, 1e-9);
  Arr<double> params;
  // The turn is 8.89 long. Four parts would be 2.22 each, above the 2 asked for, so five are made;
  // the four inner parameters are returned, the last at 4 * 2 pi / 5.
  EXPECT_EQ(helix->findEqualDistMaxDispersedParams(0, 2 * pi, 2, &params, false), ErrNone);
  ASSERT_EQ(params.size(), 4);
  EXPECT_NEAR(params[3], 8 * pi / 5, 1e-14);
}

TEST_F(CurveTest, HelicesFillSpace) {
  // The short one is 1.4e-5 long, little enough to count as a point, so its dimension is 0 below.
  Owner<Helix> const helix = makeHelix(1, 1, 0, 1), shortOne = makeHelix(1, 1, 0, 1e-5);
  TessEpsCntrl const eps;
  AffineSpan span;
  EXPECT_EQ(helix->findAffineSpan(span), ErrNone);
  EXPECT_EQ(span.dimension, 3);
  EXPECT_EQ(shortOne->findAffineSpan(span), ErrNone);
  EXPECT_TRUE(span.dimension == 0 && isNear(XYZ(span.frame.origin_), x));
  bool singular, selfIntersecting;
  EXPECT_EQ(helix->findSingularitiesAndSelfIntersections(&singular, &selfIntersecting, nullptr), ErrNone);
  EXPECT_EQ(shortOne->findSingularitiesAndSelfIntersections(&singular, &selfIntersecting, nullptr), ErrDegenerate);

  Arr<EquidimensionalCurveSegment> segments;
  double const range[2] = {0.5, 1};
  XYZ tangent;
  helix->evaluate(false, 0.5, nullptr, nullptr, nullptr, tangent.data());
  for (bool localFrame : {false, true}) {
    EXPECT_EQ(helix->findEquidimensionalPartition(eps, segments, range, localFrame, false), ErrNone);
    ASSERT_EQ(segments.size(), 1);
    EXPECT_TRUE(segments[0].dimension() == 3 && segments[0].startParam == 0.5);
    // With a local frame the first axis is the tangent at the start of the range, 0.5, otherwise
    // the helix's own x vector.
    EXPECT_TRUE(isNear(XYZ(segments[0].span[0]), localFrame ? tangent : x));
    EXPECT_TRUE(segments[0].span.frame.isOrthonormal() && segments[0].span.frame.isRightHanded());
  }
  EXPECT_EQ(shortOne->findEquidimensionalPartition(eps, segments, nullptr, true, false), ErrNone);
  EXPECT_EQ(segments[0].dimension(), 0);
}

TEST_F(CurveTest, HelicesAreCompared) {
  Owner<Helix> const helix = makeHelix(2, 0.5, 0, 9);
  Trf quarter;
  quarter.setToRotation(z, pi / 2);
  Trf screwed = quarter, turned(x, -y, -z, o);  // half a turn round x
  // A quarter turn climbs 0.5 * pi / 2, so turning and lifting by that amount shifts the helix
  // along itself.
  screwed.setTranslation({0, 0, 0.5 * pi / 2});
  struct {
    char const* what;
    Trf trf;
    bool coincident, parallel;
  } const cases[] = {
      {"one turn up", Trf(XYZ(0, 0, pi)), true, true},
      {"half a turn up", Trf(XYZ(0, 0, pi / 2)), false, true},
      {"turned", quarter, false, false},
      {"screwed", screwed, true, false},
      {"upside down", turned, true, false},
      {"aside", Trf(XYZ(1, 0, 0)), false, true},
      {"mirrored", Trf(x, -y, z, o), false, false},
      {"upside down and up", Trf(x, -y, -z, 3 * pi * z), true, false},
  };
  // Coincident means the same endless helix, whatever the bounds: turned upside down, the piece
  // runs down from height 0 instead of up and still agrees. Parallel means moved without turning,
  // which a full turn up satisfies as well.
  for (auto const& c : cases) {
    Owner<Helix> const moved = helix->copy();
    ASSERT_EQ(moved->transform(c.trf, nullptr), ErrNone);
    bool coincident = false, exact, parallel;
    TrfParam map;
    XYZ by;
    EXPECT_EQ(cylindricalHelixesAreCoincident(*helix, *moved, nullptr, nullptr, &coincident, &map, &exact),
              c.coincident)
        << c.what;
    EXPECT_TRUE(coincident == c.coincident && exact == c.coincident) << c.what;
    // The map leads from the parameter of moved to that of helix, so it is applied on the first
    // side alone.
    for (double t : {0., 1., 7.})
      EXPECT_TRUE(!coincident || isNear(pointAt(*helix, map.transformPoint(t)), pointAt(*moved, t))) << c.what;
    EXPECT_TRUE(cylindricalHelixesAreCoincident(*helix, *moved, &c.trf, nullptr, nullptr, nullptr, nullptr));
    EXPECT_EQ(cylindricalHelixesAreParallel(*helix, *moved, &parallel, &by, true), ErrNone);
    EXPECT_EQ(parallel, c.parallel) << c.what;
    EXPECT_TRUE(isNear(by, c.parallel ? c.trf.getTranslation() : XYZ()));
  }
  bool parallel;
  // The last argument decides whether differing bounds, 9 against 8, count.
  cylindricalHelixesAreParallel(*helix, *makeHelix(2, 0.5, 0, 8), &parallel, nullptr, true);
  EXPECT_FALSE(parallel);
  cylindricalHelixesAreParallel(*helix, *makeHelix(2, 0.5, 0, 8), &parallel, nullptr, false);
  EXPECT_TRUE(parallel);
}

TEST_F(CurveTest, HelicesBecomeOtherCurves) {
  // Sends x to y, y to z and z to x, so it is a rotation with a shift and keeps shapes.
  Trf const place(y, z, x, {4, 5, 6});
  Owner<Helix> const helix = Helix::create(3, 1, 11, 0, -0.7, &place);
  TessEpsCntrl const eps;
  Owner<GHermiteSpline> const spline = helix->approximateByHermite(eps);
  ASSERT_TRUE(spline);
  // The spline keeps the helix's parameter, so both are compared at the same t.
  for (double t = 1; t <= 11; t += 0.01)
    ASSERT_TRUE(isNear(pointAt(*spline, t), pointAt(*helix, t), eps.getVertexEps())) << t;

  struct {
    double end;
    bool full, bound;
  } const cases[] = {{pi, false, true}, {3 * pi, false, false}, {pi, true, false}};
  // Half a turn gives a bounded arc; one and a half turns cover the circle, so it stays unbound,
  // as it does when full asks for it.
  for (auto const& c : cases) {
    Owner<GArc> const arc = projectCylindricalHelixOntoBasePlane(*makeHelix(2, 1, 0, c.end), c.full);
    EXPECT_EQ(arc->isBound(), c.bound);
    EXPECT_TRUE(isNear(pointAt(*arc, 1), {2 * std::cos(1), 2 * std::sin(1), 0}));
  }
  EXPECT_FALSE(Helix::create(o, z, x, 1)->approximateByHermite(eps));
  EXPECT_EQ(host.takeReports(),
            "5 GNodes/GCylindricalHelix: Invalid or unbounded helix in "
            "GCylindricalHelix::approximateByHermite\n");
}

}
