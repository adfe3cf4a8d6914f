// Curves whose offset is a spline.
#include "GNodes/Faces/TessEpsCntrl.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "tests/GNodes/Curves/CurveTest.h"
#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

// origin doubles as the zero vector, a normal that can't give a direction. farUp points the same
// way as zAxis with a length of 7, so an offset that scaled with the normal's length would miss
// its place.
double const origin[3] = {0, 0, 0}, xAxis[3] = {1, 0, 0}, yAxis[3] = {0, 1, 0}, zAxis[3] = {0, 0, 1},
             down[3] = {0, 0, -1}, farUp[3] = {0, 0, 7};

// (t, t^2, 0) from -1 to 1. Its least radius of curvature is 1/2.
class Parabola : public TwistedCubic {
public:
  Parabola() { boundCurve(-1, 1); }
  // Dropping z leaves the cubic's unit tangent shorter than 1 wherever its z wasn't zero, so the
  // last step brings it back to unit length. Each output may be null and is then left out.
  void evaluate(bool normalized, double t, double* pnt, double* d1, double* d2, double* unitTan) const override {
    TwistedCubic::evaluate(normalized, t, pnt, d1, d2, unitTan);
    for (double* out : {pnt, d1, d2, unitTan})
      if (out) out[2] = 0;
    if (unitTan) vecUnit(unitTan, unitTan);
  }
  // Good for t from -1 to 1 only: the first derivative (1, 2t) is no longer than the root of 5,
  // about 2.24, the second is (0, 2) and the higher ones vanish.
  double getDerivBound(int order) const override { return order == 1 ? 3 : order == 2 ? 2 : 0; }
};

TEST_F(CurveTest, OffsetsKeepTheirDistance) {
  Parabola const parabola;
  GEllipse const half(origin, 3, 1, xAxis, yAxis, 0, pi), whole(origin, 3, 1, xAxis, yAxis, 0, 2 * pi),
      flat(origin, 50, 2, xAxis, yAxis, 1, 2), large(origin, 444, 460, xAxis, yAxis, 0, 6);
  Arr<double[3]> wavePoints;
  for (int i = 0; i < 12; ++i) {
    double(&point)[3] = *wavePoints.extend();
    point[0] = 4 * i;
    point[1] = std::sin(i);
  }
  GHermiteSpline const wave(wavePoints, nullptr, nullptr, false, nullptr, -1);
  GEllipse const huge(origin, 1e6, 2e6, xAxis, yAxis, 0, 6);
  Owner<GCylindricalHelix> const helix = GCylindricalHelix::create(2, 0, 9, 0, 1, nullptr);
  // Inward distances have to stay below the least radius of curvature of their curve: 0.4 against
  // 1/2 for the parabola, 0.3 against 1/3 for the ellipse with half axes 3 and 1.
  struct {
    char const* what;
    GCurve const& curve;
    double dist;
    double const* normal;
    double side;  // the sign of the distance, to the right of the curve as seen from above
  } const cases[] = {
      {"parabola, outside", parabola, 2, zAxis, 1},
      {"parabola, inside", parabola, -0.4, nullptr, -1},
      {"half ellipse", half, 5, nullptr, 1},
      {"half ellipse from below", half, 0.3, down, -1},
      {"half ellipse inwards", half, -0.3, zAxis, -1},
      {"whole ellipse", whole, 0.1, zAxis, 1},
      {"large ellipse", large, -2, nullptr, -1},
      {"huge ellipse", huge, 100, nullptr, 1},
      {"wave", wave, 1.5, zAxis, 1},
      {"flat ellipse", flat, -3, zAxis, -1},
      {"helix", *helix, 0.5, zAxis, 1},
      {"parabola with a long normal", parabola, 2, farUp, 1},
      {"helix with a long normal", *helix, 0.5, farUp, 1},
  };
  double const tol = TessEpsCntrl().getVertexEps();
  for (auto const& c : cases) {
    Err err = ErrFailed;
    Owner<GCurve> const offset = c.curve.offset(c.dist, c.normal, &err);
    ASSERT_TRUE(offset && !err) << c.what;
    EXPECT_TRUE(offset->isBound() && offset->isValid()) << c.what;
    // A step of 1/512 adds up without rounding, so the last of the 513 samples is exactly the end
    // of the curve.
    for (double u = 0; u <= 1; u += 1 / 512.) {
      XYZ pnt, tangent;
      c.curve.evaluate(true, u, pnt.data(), tangent.data(), nullptr, nullptr);
      // The product with z turns a tangent to the right: (1, 0, 0) gives (0, -1, 0). On the helix
      // the tangent also climbs, so the product is shorter than the tangent, and the division by
      // the full length moves the point by less than the distance.
      XYZ aside = tangent.cross(XYZ(0, 0, 1));
      pnt = pnt + (c.side * std::abs(c.dist) / tangent.length()) * aside;
      ASSERT_TRUE(isNear(pointAt(*offset, u, true), pnt, tol)) << c.what << " at " << u;
    }
  }
}

TEST_F(CurveTest, ImpossibleOffsetsAreRefused) {
  Parabola const parabola;
  Owner<GCurve> const unbound = GEllipse(origin, 3, 1, xAxis, yAxis, 0, 1).copy();
  unbound->unBoundCurve();
  GEllipse const half(origin, 3, 1, xAxis, yAxis, 0, pi), top(origin, 3, 1, xAxis, yAxis, 1, 2);
  GArc const arc = makeArc(2, 0, 1);
  GLine const line(true, origin, xAxis, -1);
  Owner<GCylindricalHelix> const endless = GCylindricalHelix::create(XYZ(), XYZ(zAxis), XYZ(xAxis), 1);
  // Radius of curvature at t = 1, (9 sin^2 t + cos^2 t)^1.5 / 3, about 5.74. From 1 to 2 the curve
  // is sharpest at t = 1, the end farther from pi/2, so this is the limit for an inward offset of
  // top.
  double const topRadius = std::pow(9 * std::pow(std::sin(1), 2) + std::pow(std::cos(1), 2), 1.5) / 3;
  struct {
    char const* what;
    GCurve const& curve;
    double dist;
    double const* normal;
    Err err;
    char const* reports;
  } const cases[] = {
      {"parabola", parabola, -0.6, zAxis, ErrFailed, ""},
      {"ellipse", half, -0.4, zAxis, ErrDegenerate, ""},
      {"top of an ellipse", top, -topRadius - 0.01, zAxis, ErrDegenerate, ""},
      {"unbound", *unbound, 1, zAxis, ErrInvalidInput, "5 GNodes/GEllipse: Invalid input for GEllipse::offset.\n"},
      {"no normal", half, 1, origin, ErrInvalidInput,
       "5 GNodes/GEllipse: Invalid direction vector passed to GEllipse::offset\n"},
      {"normal in the plane", half, 1, xAxis, ErrInvalidInput,
       "5 GNodes/GEllipse: Invalid direction vector for GEllipse::offset\n"},
      {"parabola without a normal", parabola, 1, origin, ErrInvalidInput, ""},
      {"unbound helix", *endless, 1, zAxis, ErrInvalidInput,
       "8 GNodes/GCurve: Offset generic unbound curve not implemented\n"},
      {"parabola, nowhere", parabola, std::nan(""), zAxis, ErrInvalidInput, ""},
      {"ellipse, nowhere", half, HUGE_VAL, zAxis, ErrInvalidInput, ""},
      {"line, nowhere", line, HUGE_VAL, zAxis, ErrInvalidInput, ""},
      {"arc, nowhere", arc, HUGE_VAL, zAxis, ErrInvalidInput, "5 GNodes/GArc: Invalid input to GArc::offset\n"},
      {"parabola, so far that rounding exceeds the tolerance", parabola, 1e14, zAxis, ErrFailed,
       "5 GNodes/GHermiteSpline: GHermiteSpline::approximateFcn failed to converge with desired accuracy.\n"},
  };
  for (auto const& c : cases) {
    // Starts as success, so that the expected code can only come from the call.
    Err err = ErrNone;
    EXPECT_FALSE(c.curve.offset(c.dist, c.normal, &err)) << c.what;
    EXPECT_EQ(err, c.err) << c.what;
    EXPECT_EQ(host.takeReports(), c.reports) << c.what;
  }
  Err err;
  // The same curve and the same zero normal were refused above at a distance of 1. At a distance
  // this close to zero neither is held against the call.
  EXPECT_EQ(unbound->offset(1e-10, origin, &err)->curveType(), CurveType_Ellipse);  // a copy
  // The other side of the limit: 0.01 beyond the radius was refused in the table, 0.1 short of it
  // works.
  EXPECT_TRUE(top.offset(-topRadius + 0.1, zAxis, &err));
}

}
