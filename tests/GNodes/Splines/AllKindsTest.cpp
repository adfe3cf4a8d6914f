// What holds for every kind of spline, against differences, dense samples and the curve before a change.
#include "GNodes/Curves/EquidimensionalCurveSegment.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GNodes/Splines/SplineTest.h"
#include "tests/support/Allocations.h"

namespace {

// Parameters all over the curve, and the ends. None lies on a knot
template<class Use> void forEachParam(GCurve const& curve, Use const& use) {
  // The range is that of the geometry and not the bounds from getEndParams.
  double ends[2];
  curve.getGeomParamRange(ends);
  // The cases 0 and 97 give the factors 0 and 1, so both ends are included. The others run from
  // 1.137 / 97.5 = 0.0117 to 96.137 / 97.5 = 0.986; the odd offset keeps them off evenly spaced
  // knots, where a second derivative may have two values.
  for (int i = 0; i <= 97; ++i) use(ends[0] + (ends[1] - ends[0]) * (i == 0 ? 0 : i == 97 ? 1 : (i + 0.137) / 97.5));
}

// Each spline class has its own split, so the type decides which is called. Whatever is not a
// GNurbSpline is cast to GHermiteSpline unchecked; a third kind in makeSplines would need a branch
// here. On success the caller owns both parts.
Err split(GCurve const& curve, double t, GCurve** parts) {
  if (auto const* spline = dynamic_cast<GNurbSpline const*>(&curve))
    return spline->split(false, t, &parts[0], &parts[1]);
  return static_cast<GHermiteSpline const&>(curve).split(false, t, &parts[0], &parts[1]);
}

TEST_F(SplineTest, DerivativesAreThoseOfThePoints) {
  for (auto const& [name, curve] : makeSplines()) {
    double ends[2];
    curve->getEndParams(ends);
    double const length = ends[1] - ends[0], h = 1e-5;
    // Structured bindings get captures of their own, since not every compiler lets a lambda
    // capture them directly.
    forEachParam(*curve, [&, name = name, curve = curve.get()](double t) {
      // A central difference needs the curve on both sides of t, so the ends are left out. The
      // return only skips this one parameter.
      if (t < ends[0] + h || t > ends[1] - h) return;
      XYZ const d1 = derivAt(*curve, 1, t), d2 = derivAt(*curve, 2, t);
      // The error of the difference comes from the step squared and from rounding divided by the
      // step, so these tolerances are far wider than those for the exact relations below.
      EXPECT_TRUE(isNear((0.5 / h) * (pointAt(*curve, t + h) - pointAt(*curve, t - h)), d1, 1e-5)) << name << t;
      EXPECT_TRUE(isNear((0.5 / h) * (derivAt(*curve, 1, t + h) - derivAt(*curve, 1, t - h)), d2, 1e-3)) << name << t;
      double const u = (t - ends[0]) / length;
      // With t = ends[0] + length * u, each derivation by u brings in one factor length. Over a
      // range of 4, a first derivative of 2 becomes 8 and a second derivative of 3 becomes 48.
      EXPECT_TRUE(isNear(derivAt(*curve, 1, u, true), length * d1, 1e-9)) << name;
      EXPECT_TRUE(isNear(derivAt(*curve, 2, u, true), length * length * d2, 1e-7)) << name;
      XYZ tangent;
      curve->evaluate(false, t, nullptr, nullptr, nullptr, tangent.data());
      // The unit tangent is scaled up to the derivative instead of the derivative being divided by
      // its length, which might be zero.
      EXPECT_TRUE(isNear(d1.length() * tangent, d1)) << name;
    });
  }
}

TEST_F(SplineTest, RowsAreWhatEvaluateGives) {
  for (auto const& [name, curve] : makeSplines()) {
    double ends[2], pnts[300][3], derivs[300][3];
    curve->getEndParams(ends);
    for (bool const back : {false, true}) {
      // 300 points have 299 steps between them, and the row covers 1.2 times the range. For 0 to 1
      // it runs from -0.1 to 1.1, or from 1.1 down to -0.1 with a negative step.
      double const length = ends[1] - ends[0], step = (back ? -1.2 : 1.2) * length / 299;
      double const start = back ? ends[1] + 0.1 * length : ends[0] - 0.1 * length;  // and beyond both ends
      curve->evaluateRow(start, step, 300, pnts, derivs);
      for (int i = 0; i < 300; ++i) {
        XYZ const p = pointAt(*curve, start + i * step), d = derivAt(*curve, 1, start + i * step);
        // The tolerance grows with the size of the value, because a polynomial continued beyond
        // its ends can run far off.
        ASSERT_TRUE(isNear(XYZ(pnts[i]), p, 1e-11 * (1 + p.length()))) << name << " " << start + i * step;
        ASSERT_TRUE(isNear(XYZ(derivs[i]), d, 1e-10 * (1 + d.length()))) << name << " " << start + i * step;
      }
      // The same row has been evaluated just before, so this counts what a repeated call
      // allocates, here without derivatives.
      EXPECT_EQ(gfx::countAllocations([&] { curve->evaluateRow(start, step, 300, pnts, nullptr); }), 0u);
    }
  }
}

// Takes the nearest point of each leg by projecting onto its line and clamping to the leg. For the
// leg from 0 to 4 on the x axis and the point (5, 1, 0), the share is 20 / 16, clamped to 1, and
// the distance is the root of 2. With fewer than two points the result stays 1e30, which fails any
// sensible tolerance.
double distToPolyline(XYZ const& pnt, Arr<double[3]> const& polyline) {
  double nearest = 1e30;
  for (int i = 1; i < polyline.size(); ++i) {
    XYZ const start(polyline[i - 1]), leg = XYZ(polyline[i]) - start;
    // The lower limit on the divisor makes a leg without length give the share 0, and so its
    // start, instead of 0 / 0.
    double const share = std::clamp((pnt - start).dot(leg) / std::max(leg.dot(leg), 1e-30), 0.0, 1.0);
    nearest = std::min(nearest, (start + share * leg - pnt).length());
  }
  return nearest;
}

TEST_F(SplineTest, PolylinesFollowThem) {
  for (auto const& [name, curve] : makeSplines())
    for (double const tol : {0.05, 0.0005})
      for (auto const& range : {std::array{0.0, 1.0}, {0.23, 0.71}}) {
        Arr<double[3]> polyline;
        // The accuracy is passed as a reciprocal, 20 or 2000 here, and null stands for the whole
        // curve. The range is in normalized parameters, as are the samples compared with it below.
        curve->evaluateTessPnts(1 / tol, &polyline, range[0] > 0 ? range.data() : nullptr);
        for (int i = 0; i <= 500; ++i) {
          XYZ const pnt = pointAt(*curve, std::lerp(range[0], range[1], i / 500.), true);
          ASSERT_LE(distToPolyline(pnt, polyline), tol) << name << " " << i;
        }
      }
}

TEST_F(SplineTest, NoSampleIsNearerThanTheProjection) {
  // A fixed seed gives the same points on each run, so a failure can be repeated.
  std::mt19937 random(3);
  for (auto const& [name, curve] : makeSplines()) {
    Outline box;
    std::vector<XYZ> samples;
    for (int i = 0; i <= 500; ++i) box.addPoint(samples.emplace_back(pointAt(*curve, i / 500., true)).data());
    for (int i = 0; i < 100; ++i) {
      XYZ from, foot;
      // Each coordinate lies between -0.2 and 1.1986 of the box's extent, so that some points are
      // outside it. Where the box is flat, the coordinate is simply that of the plane.
      for (int k = 0; k < 3; ++k) from[k] = std::lerp(box[0][k], box[1][k], 1.4 * (random() % 1000) / 1000 - 0.2);
      double t, dist;
      ASSERT_EQ(curve->projectPoint(from.data(), foot.data(), &t, false, &dist, nullptr, false), ErrNone) << name;
      EXPECT_TRUE(isNear(pointAt(*curve, t), foot, 1e-9)) << name;
      EXPECT_NEAR((foot - from).length(), dist, 1e-9) << name;
      // The true nearest point can't be farther away than a sample. A projection caught in a
      // merely local minimum shows up here as soon as a sample on another part of the curve is
      // nearer.
      for (XYZ const& sample : samples) ASSERT_LE(dist, (sample - from).length() + 1e-9) << name << " " << i;
    }
  }
}

TEST_F(SplineTest, BoundsHoldForEverySample) {
  XYZ const far(1e4, -2e4, 500);
  for (auto const& [name, curve] : makeSplines()) {
    double ends[2];
    curve->getEndParams(ends);
    for (int order : {1, 2, 3}) {
      double largest = 0;
      double const h = 1e-4, bound = curve->getDerivBound(order);
      for (int i = 0; i <= 2000; ++i) {
        double const t = ends[0] + i * (ends[1] - ends[0]) / 2000;
        // There is no third derivative to ask for, so it is taken from differences of the second.
        // The smaller of the two sides counts: a jump of 5 at a knot would otherwise appear as 5 /
        // 1e-4 = 50000.
        if (order < 3) largest = std::max(largest, derivAt(*curve, order, t).length());
        else if (t > ends[0] + h && t < ends[1] - h)  // not across a knot, where the second derivative may jump
          largest = std::max(largest, std::min((derivAt(*curve, 2, t + h) - derivAt(*curve, 2, t)).length(),
                                               (derivAt(*curve, 2, t) - derivAt(*curve, 2, t - h)).length()) /
                                          h);
      }
      // The bound may not be below what was found; order 3 gets a little slack because its values
      // are differences.
      EXPECT_GE(bound, largest * (order < 3 ? 1 - 1e-12 : 0.999)) << name << order;
      // It must also be of use, at most four times the largest value. The 1e-6 is for derivatives
      // that vanish, where four times nothing would leave no room for rounding.
      EXPECT_LE(bound, std::max(largest * 4, 1e-6)) << name << order;
      // Derivatives don't depend on where the curve lies, so a bound taken from coordinates
      // instead of their differences would change here.
      curve->move(far.data());
      EXPECT_NEAR(curve->getDerivBound(order), bound, 1e-6 * bound) << name;
      curve->move((-far).data());
    }
  }
}

TEST_F(SplineTest, BoxesHoldTheCurve) {
  for (auto const& [name, curve] : makeSplines()) {
    double ends[2];
    curve->getEndParams(ends);
    for (double const from : {-0.01, 0.0, 0.31})
      for (double const to : {0.47, 1.0, 1.01}) {
        if ((from < 0 || to > 1) && std::string(name) == "degree 11") continue;  // its weight soon vanishes there
        // The fractions may lie just outside 0 to 1, so the box must also hold for a curve
        // continued past its ends.
        double const range[2] = {curve->rawParam(from), curve->rawParam(to)};
        Outline box, samples;
        ASSERT_TRUE(curve->computeSegmentBBox(range[0], range[1], box[0].data(), box[1].data()));
        for (int i = 0; i <= 1000; ++i)
          samples.addPoint(pointAt(*curve, range[0] + i * (range[1] - range[0]) / 1000).data());
        EXPECT_TRUE(box.containsOtherOutline(samples, 1e-9)) << name;
        // For Hermite splines the box must be tight too, not merely large enough. The box of the
        // samples is itself slightly small, since an extreme may fall between two of them, hence
        // the 1e-3.
        if (curve->curveType() == CurveType_HermiteSpline && std::string(name) != "periodic Hermite") {
          EXPECT_TRUE(isBox(box, samples[0], samples[1], 1e-3)) << name;
        }
      }
  }
}

TEST_F(SplineTest, LengthsAreAboutRight) {
  for (auto const& [name, curve] : makeSplines()) {
    double const exact = curve->lengthSlowlyComputed(nullptr, 1e-6);
    double const tol = curve->curveType() == CurveType_NurbsCurve ? 0.01 : 0.35;  // Hermite: of the polyline
    EXPECT_NEAR(curve->approxLength(nullptr, nullptr), exact, tol * exact) << name;
  }
}

TEST_F(SplineTest, PiecesAreTheWhole) {
  for (auto const& [name, curve] : makeSplines()) {
    double ends[2];
    curve->getEndParams(ends);
    double const length = ends[1] - ends[0];
    curve->boundCurve(ends[0] + 0.05 * length, ends[1] - 0.1 * length);
    // For a range of 0 to 10 the curve is bound to 0.5 to 9 and split at 3.7, 6 and 5. The rounded
    // value hits a knot where knots are whole numbers. A new curve in makeSplines needs a range
    // long enough for it: 0 to 1 would give 1, beyond the bound 0.9.
    for (double const t : {ends[0] + 0.37 * length, ends[0] + 0.6 * length, std::round(ends[0] + 0.5 * length)}) {
      GCurve* parts[2] = {};
      ASSERT_EQ(split(*curve, t, parts), ErrNone) << name;
      std::unique_ptr<GCurve> const owners[2] = {std::unique_ptr<GCurve>(parts[0]), std::unique_ptr<GCurve>(parts[1])};
      // These are compared exactly: a piece keeps the parameters of the curve it came from, which
      // also lets the points below be compared at the same parameter.
      EXPECT_EQ(parts[0]->getEndParam(0), ends[0] + 0.05 * length) << name;
      EXPECT_EQ(parts[0]->getEndParam(1), t) << name;
      EXPECT_EQ(parts[1]->getEndParam(0), t) << name;
      EXPECT_EQ(parts[1]->getEndParam(1), ends[1] - 0.1 * length) << name;
      for (GCurve const* part : parts)
        forEachParam(*part, [&, name = name, curve = curve.get()](double at) {
          EXPECT_TRUE(isNear(pointAt(*part, at), pointAt(*curve, at), 1e-9)) << name << " " << t << " " << at;
        });
    }
    GCurve* parts[2] = {};
    curve->boundCurve(ends);
    // Refused are parameters outside the range, one only zeroTol from the start, and NaN, for
    // which any comparison with the ends is false.
    for (double const t : {-1e9, ends[0] + gfx::zeroTol, 1e9, std::nan("")})
      EXPECT_EQ(split(*curve, t, parts), ErrEmptyRange) << name;
    EXPECT_TRUE(!parts[0] && !parts[1]);
  }
}

TEST_F(SplineTest, TurnedAndPlacedCurvesKeepTheirShape) {
  Trf trf;
  trf.setToRotation({0.6, 0, 0.8}, 1);
  trf.setTranslation({4, 5, 6});
  // The scaling makes the matrix no rotation any more, so a transform that relied on lengths or
  // angles being kept would fail.
  trf.m[0][0] *= 3;  // any affine transform will do
  for (auto const& [name, curve] : makeSplines()) {
    std::unique_ptr<GCurve> const turned(curve->copy().release()), placed(curve->copy().release());
    TrfParam map;
    turned->flip(&map);
    EXPECT_EQ(placed->transform(trf, nullptr), ErrNone);
    forEachParam(*curve, [&, name = name, curve = curve.get()](double t) {
      // Flipping reverses the direction and hence the parameter; map leads from the old parameter
      // to the one with the same point on the turned curve.
      double const other = map.transformPoint(t);
      EXPECT_TRUE(isNear(pointAt(*turned, other), pointAt(*curve, t), 1e-11)) << name;
      EXPECT_TRUE(isNear(pointAt(*placed, t), trf.transformPoint(pointAt(*curve, t)), 1e-11)) << name;
      EXPECT_TRUE(isNear(derivAt(*placed, 1, t), trf.transformVector(derivAt(*curve, 1, t)), 1e-9)) << name;
    });
    EXPECT_TRUE(isNear(turned->getEndXYZ(0), curve->getEndXYZ(1), 1e-11)) << name;
    turned->flip(nullptr);
    EXPECT_TRUE(isNear(turned->getEndXYZ(0), curve->getEndXYZ(0), 1e-11)) << name;
  }
}

TEST_F(SplineTest, EveryKindComesBackFromStorage) {
  for (auto const& [name, curve] : makeSplines()) {
    gfx::StoredData const data = gfx::storeObject(*curve);
    gfx::StoredData again;
    EXPECT_EQ(gfx::fromBytes(gfx::toBytes(data), &again), ErrNone);
    Owner<GCurve> back;
    ASSERT_EQ(gfx::readObject(again, &back), ErrNone);
    // Storing the object read back must give equal data, so nothing stored may be lost or altered
    // by reading.
    EXPECT_EQ(gfx::storeObject(*back), data) << name;
    EXPECT_TRUE(isNear(pointAt(*back, 0.4), pointAt(*curve, 0.4))) << name;
  }
}

TEST_F(SplineTest, UnboundOnesRunFromKnotToKnot) {
  for (auto const& [name, curve] : makeSplines()) {
    double ends[2], natural[2];
    curve->getEndParams(ends);
    curve->unBoundCurve();
    EXPECT_EQ(curve->getGeomParamRange(natural), ErrNone);
    // Compared exactly, as the ends of the unbound curve are to be the knots themselves and not
    // values computed from them.
    EXPECT_TRUE(ends[0] == natural[0] && ends[1] == natural[1]) << name;
    EXPECT_FALSE(curve->isParamCyclic(nullptr));
  }
}

TEST_F(SplineTest, AffineSpansGrowWithTheExtension) {
  // A straight cubic whose tangent at the end leads out of the line only beyond it
  double const e = 1e-4;
  Arr<double> const params{0, 1};
  // Here x = t and y = e (t^3 - t^2). Between 0 and 1 that strays by at most 4/27 e, about 1.5e-5,
  // which still counts as a line; at 100 it is 99.
  GHermiteSpline bent(arrayOf({{0, 0, 0}, {1, 0, 0}}), arrayOf({{1, 0, 0}, {1, e, 0}}), params, false);
  int dimension;
  bent.boundCurve(0, 1);
  EXPECT_EQ(bent.findAffineSpan(&dimension, nullptr, nullptr), ErrNone);
  EXPECT_EQ(dimension, 1);
  bent.boundCurve(0, 100);
  EXPECT_EQ(bent.findAffineSpan(&dimension, nullptr, nullptr), ErrNone);
  EXPECT_EQ(dimension, 2);

  // On clamped knots from 0 to 1, y = 3 e t (1 - t), at most 7.5e-5 within the range but about
  // -0.49 at -40.
  OpenNurbs flat = makeNurbs({{0, 0, 0}, {1, e, 0}, {2, e, 0}, {3, 0, 0}}, 3);
  flat.boundCurve(0, 1);
  EXPECT_EQ(flat.findAffineSpan(&dimension, nullptr, nullptr), ErrNone);
  EXPECT_EQ(dimension, 1);
  flat.boundCurve(-40, 1);
  EXPECT_EQ(flat.findAffineSpan(&dimension, nullptr, nullptr), ErrNone);
  EXPECT_EQ(dimension, 2);
}

}
