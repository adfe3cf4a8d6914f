/*
 * Pins down the conventions of the affine, perspective and UV transforms with points that can be
 * followed by hand. The tests build a transform, push a point through it and compare the result
 * with a known image, or undo it with the inverse. Where input can't be handled, they fix both the
 * error code and what is left in the output. The perspective tests also read the reports gathered
 * by the host fixture.
 */
#include "platform/diagnostics/DumpContext.h"
#include "platform/geometry/AffineSpan.h"
#include "platform/geometry/SimplePlane.h"
#include "platform/geometry/Trf4.h"
#include "platform/geometry/TrfUV.h"
#include "tests/platform/geometry/Values.h"
#include "tests/support/HostTest.h"
#include <random>
#include <sstream>

static Trf quarterTurn() {
  Trf trf;
  trf.setToRotation(zAxis, pi / 2);
  return trf;
}

TEST(Transforms, ApplyTheRightOneFirst) {
  Trf const turn = quarterTurn(), move(xAxis);
  // The origin moves to (1, 0, 0) and the turn then takes it to (0, 1, 0). In the other order the
  // turn leaves the origin in place and only the move shows.
  EXPECT_TRUE(isNear(Trf::concatTrf(turn, move).transformPoint(XYZ()), yAxis));
  EXPECT_TRUE(isNear(Trf::concatTrf(move, turn).transformPoint(XYZ()), xAxis));
  EXPECT_TRUE(isNear(Trf4::concatTrf(turn, move).transformPoint(XYZ()), yAxis));

  TrfUV turnBack, moveUV, both;
  turnBack.setVectors({0, 1}, {-1, 0}, nullptr);
  EXPECT_EQ(turnBack.invert(), ErrNone);
  UV const origin(-2.25, -2.5);
  moveUV.setVectors({1, 0}, {0, 1}, &origin);
  both = TrfUV::concatTrfUV(turnBack, moveUV);
  UV p(2, 3);
  // (2, 3) moves to (-0.25, 0.5), and the inverse turn takes (x, y) to (y, -x), giving (0.5,
  // 0.25). Source and target are one array, so both coordinates must be read before either is
  // written.
  both.transformPoint(p.data(), p.data());
  EXPECT_TRUE(isNear(p, UV(0.5, 0.25)));
  EXPECT_EQ(both.invert(), ErrNone);
  both.transformPoint(p.data(), p.data());
  EXPECT_TRUE(isNear(p, UV(2, 3)));
}

TEST(Transforms, TurnAboutAPoint) {
  Trf trf;
  trf.setToRotationAtPoint(zAxis, {2, 1, 0}, pi / 2);
  EXPECT_TRUE(isNear(trf.transformPoint({3, 1, 0}), {2, 2, 0}));
  trf.setToRotation({}, 1);
  EXPECT_TRUE(trf.isEqual(Trf::identity()));
}

TEST(Transforms, ScaledLeftStillKnowsItsEye) {
  Trf trf(XYZ(-3, -4, -5));
  // Scaling on the left multiplies the translation too, to (-30, -40, -50), which is why the
  // inverse still gives (3, 4, 5).
  trf.scaleLeft(10);
  EXPECT_EQ(trf.invert(&trf), ErrNone);
  EXPECT_TRUE(isNear(trf.getTranslation(), {3, 4, 5}));
}

TEST(Transforms, InvertAndMapFrames) {
  std::minstd_rand random(1);
  std::uniform_real_distribution<double> any(-10, 10);
  auto const anyXYZ = [&] { return XYZ(any(random), any(random), any(random)); };
  for (int i = 0; i < 1000; ++i) {
    Trf const trf(anyXYZ(), anyXYZ(), anyXYZ(), anyXYZ());
    XYZ const p = anyXYZ();
    Trf inverse;
    ASSERT_EQ(trf.invert(&inverse), ErrNone);
    ASSERT_TRUE(isNear(inverse.transformPoint(trf.transformPoint(p)), p, 1e-8));
  }

  Frame const from({1, 0, 0}, yAxis, zAxis, xAxis), to({0, 0, 7}, xAxis, yAxis, zAxis);
  Trf trf;
  EXPECT_EQ(Trf::findTrf(from, to, &trf), ErrNone);
  EXPECT_TRUE(isNear(trf.transformPoint({1, 2, 0}), {2, 0, 7}));

  Trf const flat(xAxis, yAxis, {3, 5, 0}, {});
  // The third column lies in the plane of the first two, so there is no inverse, and the output
  // becomes the identity.
  EXPECT_EQ(flat.invert(&trf), ErrFailed);
  EXPECT_TRUE(trf.isIdentity());
  Trf const tiny(XYZ(1e-8, 0, 0), XYZ(0, 1e-8, 0), XYZ(0, 0, 1e-8), XYZ());
  // The determinant is only 1e-24, yet the columns are perpendicular and equally long. A fixed
  // limit on the determinant would refuse this matrix.
  EXPECT_EQ(tiny.invert(&trf), ErrNone);
  EXPECT_NEAR(trf.m[2][2], 1e8, 1e-6);
}

TEST(Transforms, TellTheMirrorAlwaysAndTheScaleOfAConformalOne) {
  struct {
    XYZ x, y, z;
    bool conformal, mirror;
    double scale;
  } const cases[] = {{{-2, 0, 0}, {0, 2, 0}, {0, 0, 2}, true, true, 2},
                     {{-1, 0, 0}, {0, 2, 0}, {0, 0, 1}, false, true, 99},
                     {{1, 0, 0}, {8e-10, 1, 0}, {0, 0, 1}, true, false, 1},
                     {{1, 0, 0}, {1e-9, 1, 0}, {0, 0, 1}, false, false, 99},
                     {{}, {}, {}, false, false, 99}};
  for (auto const& c : cases) {
    // Starting from the opposite value shows that mirror is written in each case; the 99 shows
    // that scale is left alone unless the transform is conformal.
    bool mirror = !c.mirror;
    double scale = 99;
    EXPECT_EQ(Trf(c.x, c.y, c.z, {}).isConformal(&mirror, &scale), c.conformal) << c.x << c.y;
    EXPECT_EQ(mirror, c.mirror);
    EXPECT_EQ(scale, c.scale);
  }
}

TEST(Transforms, PrintTheirColumns) {
  std::ostringstream text;
  ADumpContext out(text);
  dumpTrf(out, Trf(xAxis, {0, 2, 0.5}, zAxis, {7, 8, 9}));
  EXPECT_EQ(text.str(), "[1 0 0] [0 2 0.5] [0 0 1] at [7 8 9]\n");
}

TEST(Planes, KeepTheirSide) {
  struct {
    XYZ x, y, z;
  } const transforms[] = {{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                          {{3, 0, 0}, {0, 1, 0}, {0, 5, 1}},
                          {{1e-6, 0, 0}, {0, 0, 1e-6}, {0, 1e-6, 0}}};
  for (auto const& t : transforms) {
    Trf const trf(t.x, t.y, t.z, {1, 2, 3});
    SimplePlane plane{{1, 1, 1}, {0.6, 0, 0.8}};
    // From the plane's point, the first offset (0.1, 4, 0) gives 0.06 along the normal and the
    // second (0.8, -10, -0.6) gives 0. The shear would tilt a normal mapped like an ordinary
    // vector, and the mirrors could flip its side.
    XYZ const kept = trf.transformPoint({1.1, 5, 1}), inPlane = trf.transformPoint({1.8, -9, 0.4});
    plane.transform(trf);
    EXPECT_NEAR(plane.normal.length(), 1, 1e-15);
    EXPECT_GT((kept - plane.point).dot(plane.normal), 0);
    EXPECT_NEAR((inPlane - plane.point).dot(plane.normal), 0, 1e-12);
  }
}

using Perspective = HostTest;

TEST_F(Perspective, KeepsThePlaneAtItsDistance) {
  Trf4 const to = generatePerspectiveMatrix(2), back = generatePerspectiveMatrixInverse(2);
  struct {
    XYZ p, image;
  } const cases[] = {{{1, 1, -4}, {0.5, 0.5, -1}}, {{7, -3, -2}, {7, -3, 0}}, {{1, 1, -1e12}, {0, 0, -2}}};
  // The images fit a divisor of -z / 2 and a depth of z + 2 before division: at z = -4 that is -2
  // / 2 = -1. The far point is still 2e-12 off its limit, hence the wider tolerance.
  for (auto const& c : cases) EXPECT_TRUE(isNear(to.transformPoint(c.p), c.image, 1e-11));
  EXPECT_TRUE(isNear(back.transformPoint({0.5, 0.5, -1}), {1, 1, -4}));
  EXPECT_EQ(to.transformPoint({1, 1, 0}), XYZ(1, 1, 2));  // not divided

  XYZ p(1, 1, -4), arrow = zAxis;
  EXPECT_EQ(to.transformPointAndAttachedVector(p.data(), arrow.data(), p.data(), arrow.data()), ErrNone);
  EXPECT_TRUE(isNear(p, {0.5, 0.5, -1}));
  // The arrow follows the derivative along z at the point: 2 / 16 = 0.125 for x and y, and 4 / 16
  // = 0.25 for z.
  EXPECT_TRUE(isNear(arrow, {0.125, 0.125, 0.25}));
  // At z = 0 the divisor vanishes, so the call fails but still writes the undivided point.
  EXPECT_EQ(to.transformPointAndAttachedVector(xAxis.data(), zAxis.data(), p.data(), arrow.data()), ErrDegenerate);
  EXPECT_EQ(p, XYZ(1, 0, 2));
}

TEST_F(Perspective, ScaledLeftIsUndoneByTheInverseScaledRight) {
  Trf4 to = generatePerspectiveMatrix(2), back = generatePerspectiveMatrixInverse(2);
  to.scaleLeft(3);
  back.scaleRight(1.0 / 3);
  EXPECT_TRUE(isNear(to.transformPoint({1, 1, -4}), {1.5, 1.5, -3}));
  EXPECT_TRUE(isNear(back.transformPoint({1.5, 1.5, -3}), {1, 1, -4}));
}

TEST_F(Perspective, ReportsNonsense) {
  XYZ v(1, 2, 3);
  generatePerspectiveMatrix(2).transformVector(v.data(), v.data());
  EXPECT_EQ(v, XYZ(1, 2, 3));
  EXPECT_EQ(host.takeReports(), "8 platform/Trf4: Nonsense attempt to perform perspective transform of vector.\n");

  // A distance that isn't positive yields the identity and one report.
  EXPECT_EQ(generatePerspectiveMatrix(0).transformPoint({1, 1, -4}), XYZ(1, 1, -4));
  EXPECT_EQ(generatePerspectiveMatrixInverse(-1).transformPoint({1, 1, -4}), XYZ(1, 1, -4));
  EXPECT_EQ(host.takeReports(), "math problem\nmath problem\n");
}
