/*
 * Draws grids on small test faces and checks the segments that arrive at the receiving drawer. A
 * FillingGridDrawer is set up with a face, a tolerance, a view and a style; draw then covers the
 * whole face, while drawLine handles a single given piece. From there the path goes through
 * dashing, splitting on curved faces, dropping what faces away and lifting off the surface.
 * HatchLines collects the result and can write the pieces along one level line as text, which most
 * dash tests compare.
 */
#include "GraphUtil/FillPatterns/FillingGridDrawer.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Trf.h"
#include "tests/support/HatchLines.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestFace.h"
#include "tests/support/TestView.h"

class GridDrawing : public HostTest {
protected:
  static FillGrid grid(double offset, Arr<double> dashes, double shift = 0) {
    FillGrid grid(0, offset);
    grid.setSegments(dashes);
    grid.setShift(shift);
    return grid;
  }
  static HatchLines draw(GFace const& face, FillGrid const& grid, GView const* view = nullptr,
                         GFilling::DrawStyle style = GFilling::Draw_All, double eps = 1e-3) {
    HatchLines lines;
    FillingGridDrawer(&face, nullptr, eps, FillPatternTarget::Model, false, view, style, &lines)
        .draw(grid, view, nullptr);
    return lines;
  }
  // The piece isn't trimmed to the face, so tests may use points outside it, such as u = -0.7. The
  // cast of the null pointer picks the overload that takes a transformation.
  static HatchLines drawPiece(FillGrid const& grid, UV const& from, UV const& to) {
    TestFace const face({{{0, 0}, {9, 0}, {9, 9}, {0, 9}}});
    HatchLines lines;
    FillingGridDrawer(&face, nullptr, 1e-3, FillPatternTarget::Model, false, nullptr, GFilling::Draw_All, &lines)
        .drawLine(from.data(), to.data(), grid, static_cast<Trf const*>(nullptr));
    return lines;
  }
};

TEST_F(GridDrawing, DashesKeepTheirRhythm) {
  FillGrid const half = grid(1, {0.5, 0.5});
  // Dashes are counted from the grid's origin, not from the start of the piece. The period is 1
  // with dashes at 0..0.5 and 1..1.5, so a piece from 0.25 begins inside a dash and shows only its
  // rest, 0.25..0.5.
  EXPECT_EQ(drawPiece(half, {0.25, 0}, {2, 0}).along(0), "0.25..0.5 1..1.5");
  EXPECT_EQ(drawPiece(half, {1.25, 0}, {2, 0}).along(0), "1.25..1.5");
  EXPECT_EQ(drawPiece(half, {1.6, 0}, {1.9, 0}).along(0), "");
  EXPECT_EQ(drawPiece(half, {-0.7, 0}, {0.7, 0}).along(0), "-0.7..-0.5 0..0.5");
  EXPECT_EQ(drawPiece(grid(1, {0.5, 0.5}, 0.25), {0, -1}, {2, -1}).along(0), "0..0.25 0.75..1.25 1.75..2");
  // A negative offset and a piece given backwards leave the dashes in place.
  EXPECT_EQ(drawPiece(grid(-1, {0.5, 0.5}), {2, 0}, {0.25, 0}).along(0), "0.25..0.5 1..1.5");
  EXPECT_EQ(drawPiece(grid(1, {0, 0.5}), {0, 0}, {1.2, 0}).along(0), "0..0 0.5..0.5 1..1");
  EXPECT_EQ(drawPiece(grid(1, {0.2, 0.1, 0.4}), {0, 0}, {1, 0}).along(0),
            "0..0.2 0.3..0.7 0.7..0.9");  // a gap is missing
  // A period of 0 can't be stepped through, so the line is drawn unbroken, without a report.
  EXPECT_EQ(drawPiece(grid(1, {0, 0}), {0, 0}, {1, 0}).along(0), "0..1");
  // A period of 2e-8 would mean 450 million dashes on 9 units. The drawer falls back to an
  // unbroken line and reports it.
  EXPECT_EQ(drawPiece(grid(1, {1e-8, 1e-8}), {0, 0}, {9, 0}).along(0), "0..9");  // nobody could see them
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/FillingGridDrawer: Too many dashes, lines are drawn continuous\n");
  EXPECT_EQ(drawPiece(grid(1, {NAN, 1}), {0, 0}, {1, 0}).along(0), "0..1");
}

// Dots every 1/32 inch on a large sheet
TEST_F(GridDrawing, FineDotsCoverLargeSheets) {
  struct : AbstractGraphicsDrawer {
    int drawLineSegment(double const* from, double const* to) override {
      ++count;
      // Looking at the first coordinate is enough, since the lines are level. A fall back to
      // unbroken lines would show up here as long segments.
      longest = std::max(longest, std::abs(to[0] - from[0]));
      return 0;
    }
    int count = 0;
    double longest = 0;
  } dots;
  double const step = 1.0 / 12 / 32;
  TestFace const sheet({{{0, 0}, {4, 0}, {4, 2.75}, {0, 2.75}}});
  FillingGridDrawer(&sheet, nullptr, 1e-3, FillPatternTarget::Model, false, nullptr, GFilling::Draw_All, &dots)
      .draw(grid(step, {0, step}), static_cast<Trf const*>(nullptr));
  // 1536 dots on each of 1056 lines are 1622016. The tolerance leaves room for a row and a column
  // more or less at the edges, at most about 2600 dots.
  EXPECT_NEAR(dots.count, 4 * 2.75 / (step * step), 5000);
  EXPECT_LT(dots.longest, 1e-9);
}

TEST_F(GridDrawing, LinesFollowTheSurface) {
  // u is an angle in radians and v a length, on a radius of 5 around the y axis.
  TestFace const cylinder({{{0, 0}, {3, 0}, {3, 2}, {0, 2}}}, {{}, {1, 0, 0}, {0, 1, 0}, 5});
  HatchLines const around = draw(cylinder, grid(0.5, {}));
  // The lines at v = 0.5, 1 and 1.5 remain; those at 0 and 2 lie on edges. Each runs over 3
  // radians, that is 3 * 5 in length.
  EXPECT_EQ(around.numPolylines, 3);
  EXPECT_NEAR(around.length, 3 * 3 * 5, 0.01);
  for (auto const& [from, to] : around.segments) {
    EXPECT_NEAR(std::hypot(from.x, from.z), 5 + 1e-3, 1e-9);  // lifted off the facets
    // The middle of a chord lies deeper than its ends. It may dip below the surface by no more
    // than the tolerance.
    EXPECT_GT(std::hypot(from.x + to.x, from.z + to.z) / 2, 5 - 1e-3);
  }
  FillGrid upright(gfx::quarterTurn, 0.5);
  // Lines parallel to the axis are straight, so each of the five needs just one segment.
  EXPECT_EQ(draw(cylinder, upright).segments.size(), 5u);

  double const u[2] = {1, 0};
  TestFace const unit({{{0, 0}, {1, 0}, {1, 1}}}, {{}, {1, 0, 0}, {0, 1, 0}, 1});
  // The density is the number of pieces per unit of the direction. On radius 1 a chord over the
  // angle a sags by about a * a / 8; for 0.001 that gives a = 0.0894 and 1 / a = 11.18. A
  // direction of zero length gives 0 and a report.
  EXPECT_NEAR(FillingGridDrawer::getTessDensity(&unit, u, 0.001), 0.5 * std::sqrt(500), 1e-6);
  EXPECT_EQ(FillingGridDrawer::getTessDensity(&unit, UV().data(), 0.001), 0);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/FillingGridDrawer: Invalid input for getTessDensity.\n");
}

TEST_F(GridDrawing, LinesStayNearDoublyCurvedSurfaces) {
  struct Ball : TestFace {  // of radius 1; (longitude, latitude)
    // The geometry stays the same while the reported type changes, so both ways of handling a
    // doubly curved face are measured against one known ball. Latitudes end at 1 and -1, away from
    // the poles, where the derivative by longitude vanishes.
    explicit Ball(SurfaceType type)
      : TestFace({{{0, -1}, {2, -1}, {2, 1}, {0, 1}}}, {{}, {1, 0, 0}, {0, 1, 0}, 1}), type(type) {}
    SurfaceType getSurfaceType() const override { return type; }
    Err evaluate(double const uv[2], double* point, double (*d1)[3], double* normal) const override {
      double const cu = std::cos(uv[0]), su = std::sin(uv[0]), cv = std::cos(uv[1]), sv = std::sin(uv[1]);
      XYZ const p(cu * cv, su * cv, sv), du(-su * cv, cu * cv, 0), dv(-cu * sv, -su * sv, cv);
      // Each output may be null. On a unit ball around the origin the normal equals the point.
      for (double* out : {point, normal})
        if (out) std::copy_n(p.data(), 3, out);
      if (d1) std::copy_n(du.data(), 3, d1[0]), std::copy_n(dv.data(), 3, d1[1]);
      return ErrNone;
    }
    SurfaceType type;
  };
  double const eps = 1e-3;
  for (SurfaceType type : {Surf_Revolution, Surf_Ruled})
    for (double angle : {0.0, 0.7, gfx::quarterTurn}) {
      HatchLines const lines = draw(Ball(type), FillGrid(angle, 0.3), nullptr, GFilling::Draw_All, eps);
      EXPECT_GT(lines.segments.size(), 50u);
      for (auto const& [from, to] : lines.segments) {
        EXPECT_NEAR(from.length(), 1 + eps, 1e-9);
        // The ends are lifted by eps. If the middle is still outside the ball, the chord sags by
        // less than eps and isn't hidden by the surface.
        EXPECT_GT((0.5 * (from + to)).length(), 1);
      }
    }
}

TEST_F(GridDrawing, WhatIsSeenFromBehindIsLeftOut) {
  TestView const view(12);  // from above
  TestFace const cylinder({{{-3, 0}, {3, 0}, {3, 1}, {-3, 1}}}, {{}, {1, 0, 0}, {0, 1, 0}, 5});
  HatchLines const half = draw(cylinder, grid(0.5, {}), &view, GFilling::Draw_Facing);
  // The one line at v = 0.5 spans 6 radians, of which the upper half of the cylinder, pi radians,
  // faces the view. The tolerance allows for the pieces at the silhouette.
  EXPECT_NEAR(half.length, std::numbers::pi * 5, 0.3);
  for (auto const& [from, to] : half.segments) EXPECT_GT(std::min(from.z, to.z), 0);
  // Mirroring changes which side is kept: at eye distance 0 it is the lower half, at 100 the
  // upper. The length check keeps the loop from passing on an empty result.
  for (double const eyeDistance : {0, 100}) {
    TestView reflected(12, {0, 0, 1}, {0, 1, 0}, eyeDistance);
    reflected.setReflected(true);
    HatchLines const lines = draw(cylinder, grid(0.5, {}), &reflected, GFilling::Draw_Facing);
    EXPECT_GT(lines.length, 10);
    for (auto const& [from, to] : lines.segments) EXPECT_EQ(from.z + to.z > 0, eyeDistance > 0);
  }

  std::vector<TestFace::Polygon> const square{{{0, 0}, {2, 0}, {2, 2}, {0, 2}}};
  EXPECT_EQ(draw(TestFace(square), grid(1, {}), &view, GFilling::Draw_Facing).segments.size(), 1u);
  // Swapping the two axes turns the normal downwards, so the same square is now seen from behind.
  EXPECT_EQ(
      draw(TestFace(square, {{}, {0, 1, 0}, {1, 0, 0}}), grid(1, {}), &view, GFilling::Draw_Facing).segments.size(),
      0u);
}

// Far away, floats are coarse.
TEST_F(GridDrawing, TiltedPlanesGetAnOffset) {
  std::vector<TestFace::Polygon> const square{{{0, 0}, {2, 0}, {2, 2}, {0, 2}}};
  // The tilted square lies in the plane x + z = 20000. Near 10000 neighbouring floats are about
  // 0.00098 apart, so its lines are moved by 1.2e-3 in both x and z, more than one such step. The
  // level square keeps z = 5 exactly.
  TestFace const level(square, {{10000, 10000, 5}}), tilted(square, {{10000, 0, 10000}, {0, 1, 0}, {-1, 0, 1}});
  EXPECT_EQ(draw(level, grid(1, {})).segments.at(0).first.z, 5);
  XYZ const point = draw(tilted, grid(1, {})).segments.at(0).first;
  EXPECT_NEAR(point.x + point.z, 20000 + 2 * 1.2e-3, 5e-4);
  DebugModes::DontUseFillPatternsFloatAccuracyCorrection.set(true);
  XYZ const plain = draw(tilted, grid(1, {})).segments.at(0).first;
  EXPECT_NEAR(plain.x + plain.z, 20000, 1e-9);
}

TEST_F(GridDrawing, ScreenSizedDashes) {
  TestView const view(12);
  TestFace const face({{{0, -1}, {9, -1}, {9, 1}, {0, 1}}});
  HatchLines lines;
  FillingGridDrawer drawer(&face, nullptr, 1e-3, FillPatternTarget::Model, false, &view, GFilling::Draw_All, &lines);
  drawer.setIsScreenSized(true);
  // Dashes of 4 become 2 long with gaps of 2, and the last one is cut off at the face's end, 9.
  // Only the line at v = 0 crosses this face.
  drawer.draw(grid(2, {4, 4}), &view, nullptr);  // 12 pixels a foot: half the length
  EXPECT_EQ(lines.along(0), "0..2 4..6 8..9");
}
