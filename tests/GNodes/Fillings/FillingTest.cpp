/*
 * Checks hatchings of faces from placement to output: a pattern is set on a filling by default or
 * by model vectors, then drawn into a recorder, measured for density, turned into curves or stored
 * and read again. Model patterns are spaced in units of the model, drafting patterns in units of
 * the page, and many tests compare the two through the factor 96. The fixture's helpers make a
 * one-grid pattern, put it on a face and collect the drawn segments. Faces are flat, rolled or
 * twisted, and views parallel or in perspective.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/Allocations.h"
#include "tests/support/DamagedData.h"
#include "tests/support/HatchLines.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestFace.h"
#include "tests/support/TestView.h"
#include <functional>

using Target = FillPatternTarget;
using Orientation = FillPatternHostOrientation;

class Fillings : public HostTest {
protected:
  // One grid of parallel lines at angle 0, offset apart.
  static FillPattern pattern(Target::Enum target, double offset) {
    return {"lines", target, Orientation::ToHost, 0, offset};
  }
  // a pattern that lies as the face's own (u, v)
  static GFilling filled(GFace const& face, FillPattern const& pattern, double scale = 1) {
    GFilling filling(&face);
    filling.initFaceHatching(FillPatternPlacer(nullptr, nullptr, scale, false, false), &pattern, ElementId(7), 0xFF);
    return filling;
  }
  static HatchLines draw(GFilling const& filling, GView const& view, Outline2d const& rect = {0, 0, 800, 600},
                         GFilling::DrawStyle style = GFilling::Draw_Facing) {
    HatchLines lines;
    filling.drawFaceHatching(nullptr, filling.getTessEps(&view), style, &view, rect, false, &lines);
    return lines;
  }
  // in perspective, 20 feet before the origin
  struct BoundedView : TestView {
    // The active bound is what sets this apart from a plain TestView with the same arguments.
    // FloorInPerspective draws with both and expects shorter lines here.
    explicit BoundedView(XYZ const& toViewer, XYZ const& up = {0, 0, 1}) : TestView(40, toViewer, up, 20) {
      BoundedSpace space;
      space.setBoundActive(0, 0, true);
      setBoundedSpace(space);
    }
  };
  // Lies in the plane z = 0. With spacing 1 it gets the lines y = -4 to 4, nine of length 10, as
  // the two at the border don't count.
  TestFace const square{{{{-5, -5}, {5, -5}, {5, 5}, {-5, 5}}}};
};

TEST_F(Fillings, States) {
  GFilling filling(&square);
  EXPECT_EQ(filling.getTarget(), Target::None);
  EXPECT_FALSE(filling.isSolid() || filling.isPattern() || filling.isPlacement() || filling.isNone());
  EXPECT_EQ(filling.getViewSpecificFillColor(5), 5u);

  FillPattern const model = pattern(Target::Model, 2), solid;
  filling.initFaceHatching(FillPatternPlacer(nullptr, nullptr, 2, false, false), &model, ElementId(7), 0xFF);
  EXPECT_TRUE(filling.isPattern() && filling.isHandle() && filling.isReference() && filling.isSelectable());
  // The placer's scale of 2 multiplies the pattern's offset of 2.
  EXPECT_EQ(filling.getGrid(0).getOffset(), 4);
  double const line[2] = {1, 2};
  filling.addFillingLine(0, line, line);
  EXPECT_EQ(filling.getFillingLines()->size(), 1);
  // A copy takes the pattern over, but not the lines added by hand.
  GFilling const copy(filling);
  EXPECT_EQ(copy.getGrid(0).getOffset(), 4);
  EXPECT_EQ(copy.getFillingLines(), nullptr);
  EXPECT_EQ(copy.getFillColor(), 0xFFu);

  filling.initFaceHatching({}, &solid, ElementId(8), 0xFF00);
  EXPECT_TRUE(filling.isSolid());
  // A solid filling has no grid. Asking for one is reported, and a grid with offset 1 and angle 0
  // stands in. These two calls give the first two reports below, the index 1 on the copy gives the
  // third.
  EXPECT_EQ(filling.getGrid(0).getOffset(), 1);
  EXPECT_EQ(filling.getGrid(0).getAngle(), 0);
  // Without a pattern just the placement is left: the id and the colour passed here are dropped.
  filling.initFaceHatching({}, nullptr, ElementId(8), 0xFF00);
  EXPECT_TRUE(filling.isPlacement() && !filling.isSolid());
  EXPECT_EQ(filling.getPatternId(), ElementId());
  EXPECT_EQ(filling.getFillColor(), gfx::noColor);
  copy.getGrid(1);
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GFilling: GFilling::getGrid) called for empty GFilling.\n"
            "8 GNodes/GFilling: GFilling::getGrid) called for empty GFilling.\n"
            "8 GNodes/GFilling: Invalid grid index in GFilling::getGrid().\n");
}

// A round trip: start and direction go in as model vectors, are kept in the face's (u, v), and
// must come out as the same vectors.
TEST_F(Fillings, PlacedByModelVectors) {
  TestFace const turned({{{0, 0}, {4, 0}, {4, 4}, {0, 4}}}, {{1, 2, 3}, {0, 2, 0}, {0, 0, 2}});
  TestFace const rolled({{{0, 0}, {1, 0}, {1, 4}, {0, 4}}}, {{1, 2, 3}, {0, 1, 0}, {0, 0, 1}, 5});
  FillPattern const model = pattern(Target::Model, 1);
  for (TestFace const* face : {&turned, &rolled}) {
    XYZ start, dir, found[2];
    double const uv[2] = {0.5, 1};
    double scale, uvOrigin[2];
    bool isMirrored;
    face->evaluate(uv, start.data(), gfx::toArrays(found), nullptr);
    // Made from both derivatives, so it is tangent to the face. On the first face start is (1, 3,
    // 5) and dir is (0, 0.6, 0.8).
    dir = 0.3 * found[0] + 0.4 * found[1];
    GFilling filling(face);
    filling.placeFaceHatching(start.data(), dir.data(), 3, true, &model, ElementId(7), 0, false);
    EXPECT_EQ(filling.getFaceHatchingPlacement(found[0].data(), found[1].data(), &scale, &isMirrored, uvOrigin),
              ErrNone);
    EXPECT_TRUE(vecAlmostEqual(found[0].data(), start.data()));
    EXPECT_TRUE(vecAlmostEqual(found[1].data(), dir.data()));
    EXPECT_TRUE(isMirrored && scale == 3 && vecAlmostEqual2d(uvOrigin, uv));

    XYZ normal;
    face->evaluate(uv, nullptr, nullptr, normal.data());
    // A vector along the normal has no direction in (u, v). It is reported and replaced by one
    // along u.
    filling.placeFaceHatching(start.data(), normal.data(), 3, true, &model, ElementId(7), 0, false);
    EXPECT_EQ(host.takeReports(), "5 GNodes/GFilling: Hatching direction vector is normal to the surface\n");
    EXPECT_EQ(filling.getPatternPlacer().getDir()[0], 1);
    // Without a direction the given scale of 3 isn't used either, and the pattern lies at scale 1.
    filling.placeFaceHatching(start.data(), nullptr, 3, true, &model, ElementId(7), 0, false);
    EXPECT_EQ(filling.getPatternPlacer().getScale(), 1);
  }
}

// Which way the (u, v) of a face run doesn't show.
TEST_F(Fillings, LieTheSameOnMirroredFaces) {
  struct Mirrored : TestFace {  // seen from outside, v lies to the right of u
    using TestFace::TestFace;
    Err evaluate(double const uv[2], double* point, double (*d1)[3], double* normal) const override {
      TestFace::evaluate(uv, point, d1, normal);
      // Here u runs along y and v along x, so their cross product points to -z. Turning the normal
      // round makes this face look to +z like the plain one.
      if (normal) vecScale(-1, normal, normal);
      return ErrNone;
    }
  };
  TestFace const plain({{{0, 0}, {6, 0}, {6, 4}, {0, 4}}});
  // Sides and axes are both swapped: 4 by 6 in (u, v) covers the same 6 by 4 rectangle in the
  // model as the plain face.
  Mirrored const mirrored({{{0, 0}, {4, 0}, {4, 6}, {0, 6}}}, {{}, {0, 1, 0}, {1, 0, 0}});
  // A slant, a shifted start and a shift from line to line leave no symmetry in the pattern, so a
  // wrong hand would show.
  double const start[2] = {0.1, 0.3}, deltas[2] = {0.2, 0.7};
  Arr<double> dashes{0.5, 0.25};
  OwnerArr<FillGrid> grids;
  grids.append(Owner(new FillGrid(0.5, start, deltas, dashes)));
  FillPattern const slanted("", Target::Model, 1, grids, 1, Orientation::ToHost);
  for (bool const isMirrored : {false, true}) {
    auto const lines = [&](GFace const& face) {
      GFilling filling(&face);
      filling.placeFaceHatching(XYZ(1, 2, 0).data(), XYZ(2, 1, 0).data(), 1, isMirrored, &slanted, ElementId(7), 0,
                                false);
      bool found;
      EXPECT_EQ(filling.getFaceHatchingPlacement(nullptr, nullptr, nullptr, &found, nullptr), ErrNone);
      // The flag must come back as it was given, whichever way the face's own (u, v) run.
      EXPECT_EQ(found, isMirrored);
      return draw(filling, TestView(12)).segments;
    };
    auto const expected = lines(plain), drawn = lines(mirrored);
    EXPECT_GT(expected.size(), 20u);
    // The sum of both ends is the same whichever end comes first, and two faces may run along a
    // line in opposite directions. The order of the lines may differ too, hence the permutation.
    auto const haveSameMiddle = [](auto const& a, auto const& b) {
      return almostEqual(a.first + a.second, b.first + b.second);
    };
    EXPECT_TRUE(std::is_permutation(expected.begin(), expected.end(), drawn.begin(), drawn.end(), haveSameMiddle));
  }
}

// Faces of other kinds are hatched as if they were flat round their middle.
TEST_F(Fillings, PlacedOnTwistedFaces) {
  // The last vector twists the face: its derivatives change from point to point, so it matters
  // that those at the middle are used.
  TestFace const twisted({{{0, 0}, {4, 0}, {4, 4}, {0, 4}}}, {{1, 2, 3}, {0, 2, 0}, {0, 1, 2}, 0, {0.5, 0, 0}});
  FillPattern const model = pattern(Target::Model, 1);
  double const middle[2] = {2, 2}, expected[2] = {2.5, 1.75};
  XYZ point, d[2], normal;
  twisted.evaluate(middle, point.data(), gfx::toArrays(d), normal.data());
  // In the plane that touches the face at (2, 2) this start has the coordinates (2 + 0.5, 2 -
  // 0.25). The 7 along the normal must drop out, since a point beside the face is projected onto
  // that plane.
  XYZ const start = point + 0.5 * d[0] - 0.25 * d[1], beside = start + 7 * normal, dir = 0.3 * d[0] + 0.4 * d[1];

  GFilling filling(&twisted);
  filling.placeFaceHatching(beside.data(), dir.data(), 3, true, &model, ElementId(7), 0, false);
  EXPECT_TRUE(vecAlmostEqual2d(filling.getPatternPlacer().getOrigin(), expected));
  XYZ foundStart, foundDir;
  double scale, uvOrigin[2];
  bool isMirrored;
  // What comes back is the start within the touching plane, without the 7, while uvOrigin names
  // the middle where that plane touches.
  EXPECT_EQ(filling.getFaceHatchingPlacement(foundStart.data(), foundDir.data(), &scale, &isMirrored, uvOrigin),
            ErrNone);
  EXPECT_TRUE(vecAlmostEqual(foundStart.data(), start.data()));
  EXPECT_TRUE(vecAlmostEqual(foundDir.data(), dir.data()));
  EXPECT_TRUE(isMirrored && scale == 3 && vecAlmostEqual2d(uvOrigin, middle));
  EXPECT_FALSE(filling.isReference());

  // In this mode a start too far from the face is refused, and the middle of the face takes its
  // place.
  DebugModes::DontUseImprovedFillPatternPlacement.set(true);
  XYZ const farOff = start + 9 * d[0];
  filling.placeFaceHatching(farOff.data(), dir.data(), 3, true, &model, ElementId(7), 0, false);
  EXPECT_EQ(host.takeReports(), "5 GNodes/GFilling: Bad placement point\n");
  EXPECT_TRUE(vecAlmostEqual2d(filling.getPatternPlacer().getOrigin(), middle));
}

TEST_F(Fillings, PlacementCarriedToAnotherFace) {
  // The point at (u, v) is (1 - v, 2 + u, 0). The origin (3, 4) of the square is therefore u = 2,
  // v = -2 here, and the direction (1, 0) becomes (0, -1).
  TestFace const turned({{{0, 0}, {4, 0}, {4, 4}}}, {{1, 2, 0}, {0, 1, 0}, {-1, 0, 0}});
  double const origin[2] = {3, 4}, dir[2] = {1, 0}, turnedOrigin[2] = {2, -2}, turnedDir[2] = {0, -1};
  FillPatternPlacer const placer(origin, dir, 3, true, false), carried(placer, &square, &turned);
  EXPECT_TRUE(vecAlmostEqual2d(carried.getOrigin(), turnedOrigin));
  EXPECT_TRUE(vecAlmostEqual2d(carried.getDir(), turnedDir));
  EXPECT_TRUE(carried.isMirrored() && carried.getScale() == 3);
  // With no face to carry it to, the placement stays as it was.
  EXPECT_TRUE(vecAlmostEqual2d(FillPatternPlacer(placer, &square, nullptr).getOrigin(), origin));
}

TEST_F(Fillings, DrawnWhereTheyAreSeen) {
  TestView const view(12);
  GFilling const filling = filled(square, pattern(Target::Model, 1));
  EXPECT_EQ(draw(filling, view).segments.size(), 9u);
  EXPECT_NEAR(draw(filling, view).length, 90, 1e-9);
  // One unit is 12 pixels and the origin lies at pixel 400, so the rectangle runs from (394 - 400)
  // / 12 = -0.5 to (430 - 400) / 12 = 2.5. Three lines cross it, cut at both sides.
  EXPECT_EQ(draw(filling, view, {394, 294, 430, 330}).along(0), "-0.5..2.5 -0.5..2.5 -0.5..2.5");
  // Seen from behind, a face gets no lines unless Draw_All asks for them.
  EXPECT_EQ(draw(filling, TestView(12, {0, 0, -1}, {0, 1, 0})).segments.size(), 0u);
  EXPECT_EQ(draw(filling, TestView(12, {0, 0, -1}, {0, 1, 0}), {0, 0, 800, 600}, GFilling::Draw_All).segments.size(),
            9u);
  // Reflecting a parallel view turns its viewing direction round, so the face is seen from behind.
  // In perspective the eye stays on the same side and the lines remain.
  for (double const eyeDistance : {0, 100}) {
    TestView reflected(12, {0, 0, 1}, {0, 1, 0}, eyeDistance);
    reflected.setReflected(true);
    EXPECT_EQ(draw(filling, reflected).segments.size(), eyeDistance > 0 ? 9u : 0u);
  }

  HatchLines one;
  int grid, line;
  for (int number : {0, 1, 2, -1, -3}) {
    // Lines are numbered to both sides of the origin, so negative numbers have to survive the way
    // through the tag.
    EXPECT_EQ(filling.getDirAndLineNumFromTag(filling.getTagByDirAndLineNum(0, number), &grid, &line), ErrNone);
    EXPECT_EQ(line, number);
  }
  filling.drawFaceHatchingLine(0, 3, nullptr, 0.001, GFilling::Draw_All, &view, &one);
  ASSERT_EQ(one.segments.size(), 1u);
  EXPECT_NEAR(one.segments[0].first.y, -3, 1e-12);
  EXPECT_EQ(GFilling(&square).getDirAndLineNumFromTag(5, &grid, &line), ErrFailed);

  OwnerArr<FillGrid> grids;  // tags of several grids
  for (int i = 0; i < 3; ++i) grids.append(Owner(new FillGrid(i, 1)));
  FillPattern const triangles("", Target::Model, 1, grids, 1, Orientation::ToHost);
  GFilling const three = filled(square, triangles);
  // The three tags fit grid + 3 * k, where k is 1, 2, 3 for the line numbers 0, 1, -1: 2 + 3, 0 +
  // 6 and 1 + 9. Grids and both signs are interleaved, so tags need no limit on the number of
  // lines.
  EXPECT_EQ(three.getTagByDirAndLineNum(2, 0), 5);
  EXPECT_EQ(three.getTagByDirAndLineNum(0, 1), 6);
  EXPECT_EQ(three.getTagByDirAndLineNum(1, -1), 10);

  GFilling withLines = filling;
  double const from[2] = {1, 1}, to[2] = {3, 1};
  // Lines added by hand are drawn in place of the nine from the pattern, even one without length.
  withLines.addFillingLine(0, from, to);
  withLines.addFillingLine(0, to, to);
  EXPECT_EQ(draw(withLines, view).along(0), "3..3 1..3");  // the last one first
}

TEST_F(Fillings, DrawingAllocatesNothing) {
  // Drops the segments, because a recorder that grows its array would be counted as well.
  struct : AbstractGraphicsDrawer {
    int drawLineSegment(double const*, double const*) override { return 0; }
  } nowhere;
  TestView const view(12);
  TestFace const cylinder({{{-1, -5}, {1, -5}, {1, 5}, {-1, 5}}}, {{}, {1, 0, 0}, {0, 1, 0}, 5});
  for (Target::Enum target : {Target::Drafting, Target::Model})
    for (GFace const* face : {&square, &cylinder}) {
      FillPattern dashed = pattern(target, target == Target::Model ? 1 : 0.01);
      FillGrid grid = dashed.getFillGridByRef(0);
      grid.setSegments({0.5, 0.25});
      dashed.setFillGrid(0, grid);
      GFilling const filling = filled(*face, dashed);
      auto const draw = [&] {
        filling.drawFaceHatching(nullptr, 0.01, GFilling::Draw_Facing, &view, {0, 0, 800, 600}, false, &nowhere);
        filling.isTooDense(&view, 1, 0);
      };
      // The first run may set up what is kept between calls. The count applies to the second.
      draw();
      EXPECT_EQ(gfx::countAllocations(draw), 0u);
    }
}

// Drafting patterns keep their lengths and their angle on the page, also in mirrored instances, ...
TEST_F(Fillings, DraftingPatternsLieAsOnThePage) {
  GFilling const filling =
      filled(square, {"", Target::Drafting, Orientation::ToView, gfx::quarterTurn / 2, 0.1});  // 115.2 pixels
  // Plain, mirrored, and mirrored at half size.
  for (double const side : {1.0, -1.0, -0.5})
    for (double const eyeDistance : {0, 40}) {
      double const scale = std::abs(side);
      TestView view(48, {0, 0, 1}, {0, 1, 0}, eyeDistance);
      // The view is told the scale and the mirroring separately, so both have to agree with the
      // matrix.
      view.pushLocalTrf(Trf({side, 0, 0}, {0, scale, 0}, {0, 0, scale}, {}), scale, side < 0, ScaleControl_Model);
      HatchLines const lines = draw(filling, view);
      // The square is 480 pixels wide, so its diagonal reaches 339 pixels to either side of the
      // origin. At 115.2 pixels apart two lines fit on each side and one in the middle, 5 in all.
      // At half size it is 170 pixels, which makes 3.
      ASSERT_EQ(lines.segments.size(), scale < 1 ? 3u : 5u);
      for (auto const& [from, to] : lines.segments) {
        XYZ start, end;
        view.localToPage(from.data(), start.data());
        view.localToPage(to.data(), end.data());
        // At an eighth of a full turn the lines rise as fast as they run, whatever the instance
        // does to the face.
        EXPECT_NEAR((end.y - start.y) / (end.x - start.x), 1, 1e-6);
      }
    }
}

// ... unless they are placed on the face. Then they are like model patterns.
TEST_F(Fillings, PlacedDraftingPatternsLieOnTheFace) {
  double const start[3] = {0, 0, 0}, dir[3] = {1, 0, 0};
  auto const dashed = [](Target::Enum target, double offset) {
    FillPattern lines = pattern(target, offset);
    FillGrid grid = lines.getFillGridByRef(0);
    // A dash of 29 and a gap of 1 offset scale with the spacing, so wrong lengths along the line
    // show up as well as wrong distances between lines.
    grid.setSegments({29 * offset, offset});
    lines.setFillGrid(0, grid);
    return lines;
  };
  for (double const eyeDistance : {0, 40}) {
    TestView const view(12, {0, 0, 1}, {0, 1, 0}, eyeDistance);
    for (double const offset : {0.01, 0.0015}) {
      // Placed at scale 96, an offset of 0.01 on the page is 0.96 in the model, which is the
      // offset of the model pattern at scale 1.
      FillPattern const drafting = dashed(Target::Drafting, offset), model = dashed(Target::Model, offset * 96);
      GFilling placed(&square), other(&square);
      placed.placeFaceHatching(start, dir, 96, false, &drafting, ElementId(7), 0, true);
      other.placeFaceHatching(start, dir, 1, false, &model, ElementId(7), 0, false);
      EXPECT_EQ(draw(placed, view).along(1), draw(other, view).along(1));
      // The offset 0.0015 gives 0.0015 * 96 * 12 = 1.7 pixels between lines, below the limit of 2.
      // With 0.01 it is 11.5.
      EXPECT_EQ(placed.isTooDense(&view, 1, 0), offset < 0.01);
      EXPECT_DOUBLE_EQ(placed.getSolidColorWeight(&view, 1), other.getSolidColorWeight(&view, 1));
      EXPECT_EQ(placed.computeApproximateSegmentsNumber(&view, 0), other.computeApproximateSegmentsNumber(&view, 0));
      // The conversion must put in the same factor of 96 that the placement had, so the weights
      // still agree.
      placed.convertToModelFilling(Trf({96, 0, 0}, {0, 96, 0}, {0, 0, 96}, {}));
      EXPECT_DOUBLE_EQ(placed.computeWeight(&view, 1, 0, 0), other.computeWeight(&view, 1, 0, 0));
    }
  }
  FillPattern const asOnThePage("", Target::Drafting, Orientation::ToView, 0, 0.01);
  GFilling filling(&square);
  filling.placeFaceHatching(start, dir, 96, false, &asOnThePage, ElementId(7), 0, true);
  // A pattern oriented to the view can't also lie fixed on the face, so the request to place it is
  // not followed.
  EXPECT_FALSE(filling.getPatternPlacer().placedDraft());
}

// What receives the lines may hatch something itself.
TEST_F(Fillings, DrawnWhileOthersAreDrawn) {
  TestView const view(12);
  TestFace const large({{{-500, -500}, {500, -500}, {500, 500}, {-500, 500}}});
  GFilling const inner = filled(large, pattern(Target::Drafting, 0.01)),
                 outer = filled(square, pattern(Target::Drafting, 0.01));
  struct Nested : HatchLines {
    std::function<void()> drawInner;
    int drawLineSegment(double const* from, double const* to) override {
      // Runs before the ends are read: from and to must still hold the outer line after a whole
      // other hatching has been drawn. Work space kept between calls and shared by both would
      // break this.
      drawInner();
      return HatchLines::drawLineSegment(from, to);
    }
  } lines;
  lines.drawInner = [&] { draw(inner, view, {}); };
  outer.drawFaceHatching(nullptr, 0.01, GFilling::Draw_All, &view, {0, 0, 800, 600}, false, &lines);
  EXPECT_EQ(lines.along(1), draw(outer, view).along(1));
  lines.segments.clear();
  // The way that draws a single line has to bear the nesting too.
  outer.drawFaceHatchingLine(0, 1, nullptr, 0.01, GFilling::Draw_All, &view, &lines);
  EXPECT_EQ(lines.segments.size(), 1u);
}

TEST_F(Fillings, DraftingPatternsKeepTheirSpacingOnThePage) {
  TestView const view(12, {0, 0, 1}, {0, 1, 0}, 10);
  for (double const depth : {0, 10, 30}) {
    // The deeper the face, the wider the lines must lie on it. At depth 30 a unit shrinks to 10 /
    // 40 of its size on the page, so the 23.04 pixels asked for below take 7.68 units instead of
    // 1.92.
    TestFace const face({{{-20, -20}, {20, -20}, {20, 20}, {-20, 20}}}, {{0, 0, -depth}});
    auto const lines = draw(filled(face, pattern(Target::Drafting, 0.02)), view).segments;
    ASSERT_GT(lines.size(), 1u) << depth;
    XYZ first, next;
    view.localToPage(lines[0].first.data(), first.data());
    view.localToPage(lines[1].first.data(), next.data());
    EXPECT_NEAR(std::abs(next.y - first.y), 0.02 * 12 * 96, 1e-6) << depth;
  }
}

// A floor up to the horizon. Only lines near the seen part are cut.
TEST_F(Fillings, FloorInPerspective) {
  TestFace const floor({{{-1000, -1000}, {1000, -1000}, {1000, 1000}, {-1000, 1000}}});
  GFilling const filling = filled(floor, pattern(Target::Model, 1));
  Outline2d const page{0, 0, 800, 600};
  auto const isSeen = [&](GView const& view, XYZ const& point) {
    XYZ onPage;
    view.localToPage(point.data(), onPage.data());
    // A point behind the eye can be projected onto the page as well, so its depth is tested first.
    // The outline of no size stands for the point.
    return view.getLocalToViewFrameTrf().transformPoint(point).z < 0 &&
           page.containsOtherOutline({onPage.x, onPage.y, onPage.x, onPage.y}, 0);
  };
  struct {
    XYZ toViewer;
    bool isMirrored = false;
  } const cases[] = {{{0, -1, 0.2}}, {{0.3, -1, 0.15}}, {{0, -1, 1}}, {{0, -1, 0.2}, true}, {{0.3, -1, 0.15}, true}};
  for (auto const& [toViewer, isMirrored] : cases) {
    BoundedView view(toViewer);
    if (isMirrored) view.pushLocalTrf(Trf({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}), 1, true, ScaleControl_Model);
    HatchLines const all = draw(filling, TestView(40, toViewer, {0, 0, 1}, 20)), seen = draw(filling, view);
    // Spacing 1 gives the lines y = -999 to 999.
    EXPECT_EQ(all.segments.size(), 1999u);
    EXPECT_LT(seen.length, 0.8 * all.length);
    // every seen point of a line is drawn
    int numSeen = 0;
    // Whole values of y lie on lines of the pattern, so each seen point must be covered by one.
    // Steps of 3 and 20 keep the number of points small.
    for (int y = -999; y < 1000; y += 3)
      for (int x = -999; x < 1000; x += 20) {
        XYZ const point(x, y, 0);
        if (!isSeen(view, point)) continue;
        ++numSeen;
        EXPECT_TRUE(std::any_of(seen.segments.begin(), seen.segments.end(),
                                [&](auto const& line) {
                                  return std::abs(line.first.y - y) < 1e-6 &&
                                         std::min(line.first.x, line.second.x) <= x &&
                                         x <= std::max(line.first.x, line.second.x);
                                }))
            << x << " " << y;
      }
    // Without a seen point the loop above would have checked nothing.
    EXPECT_GT(numSeen, 0);
  }
  EXPECT_EQ(draw(filling, BoundedView({0, -1, -3})).segments.size(), 0u);  // the sky
}

TEST_F(Fillings, FacesBesideThePage) {
  TestFace const pipe({{{-1, -5}, {1, -5}, {1, 5}, {-1, 5}}}, {{}, {1, 0, 0}, {0, 1, 0}, 5});
  GFilling const filling = filled(pipe, pattern(Target::Model, 1));
  TestView const view(12);
  // Pixel 440 is (440 - 400) / 12 = 3.3 units right of the middle, which the pipe of radius 5
  // still reaches. Pixel 600 is 16.7 units away, and no line is left there.
  EXPECT_GT(draw(filling, view, {440, 0, 800, 600}).segments.size(), 0u);
  EXPECT_EQ(draw(filling, view, {600, 0, 800, 600}).segments.size(), 0u);

  // a wall to the right that begins behind the eye
  TestFace const wall({{{1.4, -30}, {1.7, -30}, {1.7, 40}, {1.4, 40}}}, {{}, {1, 0, 0}, {0, 0, 1}, 5});
  BoundedView const beside({0, 0, 1}, {0, 1, 0});
  // The eye is at z = 20 and the wall runs from z = -30 to 40. Corners behind the eye have no
  // usable place on the page, so they mustn't lead to the wall being taken as lying beside it.
  EXPECT_GT(
      draw(filled(wall, pattern(Target::Model, 1)), beside, {700, 250, 800, 350}, GFilling::Draw_All).segments.size(),
      0u);
  // The same span in z, but on a flat face.
  TestFace const flat({{{-1, -30}, {1, -30}, {1, 40}, {-1, 40}}}, {{5, 0, 0}, {0, 1, 0}, {0, 0, 1}});
  EXPECT_GT(
      draw(filled(flat, pattern(Target::Model, 1)), beside, {300, 340, 800, 400}, GFilling::Draw_All).segments.size(),
      0u);

  // With the check off, the strip that got nothing above gets lines: the outline check is what had
  // left them out.
  DebugModes::DontCheckNonPlanarFillPatternsOutlines.set(true);
  EXPECT_GT(draw(filling, view, {600, 0, 800, 600}).segments.size(), 0u);
}

TEST_F(Fillings, Dense) {
  TestView const view(12);
  auto const weight = [&](double penWidth) {
    return filled(square, pattern(Target::Model, 1)).computeWeight(&view, penWidth, 0, 0);
  };
  // The weight is the share of the 12 pixels between lines that the pen covers. Its width is
  // rounded to whole pixels, but is at least 1: 0.2 counts as 1, 2.4 as 2 and 2.5 as 3.
  EXPECT_NEAR(weight(0.2), 1.0 / 12, 1e-9);
  EXPECT_NEAR(weight(2.4), 2.0 / 12, 1e-9);
  EXPECT_NEAR(weight(2.5), 3.0 / 12, 1e-9);
  // A pen wider than the spacing covers everything, and the share stops at 1.
  EXPECT_EQ(weight(30), 1);
  // 1 / 1200 would hardly be visible, so the weight doesn't fall below 0.04.
  EXPECT_EQ(filled(square, pattern(Target::Model, 100)).computeWeight(&view, 1, 0, 0), 0.04);

  // The limit is 2 pixels between lines: 0.17 * 12 = 2.04 is enough, 0.16 * 12 = 1.92 isn't.
  // Drafting patterns divided by 96 meet the same limit.
  EXPECT_FALSE(filled(square, pattern(Target::Model, 0.17)).isTooDense(&view, 1, 0));
  EXPECT_TRUE(filled(square, pattern(Target::Model, 0.16)).isTooDense(&view, 1, 0));
  EXPECT_FALSE(filled(square, pattern(Target::Drafting, 0.17 / 96)).isTooDense(&view, 1, 0));
  EXPECT_TRUE(filled(square, pattern(Target::Drafting, 0.16 / 96)).isTooDense(&view, 1, 0));
  EXPECT_FALSE(GFilling(&square).isTooDense(&view, 1, 0));
  // Seen edge-on, the lines of the square fall together.
  EXPECT_TRUE(filled(square, pattern(Target::Model, 1))
                  .isTooDense(std::make_unique<TestView>(12, XYZ(1, 0, 0), XYZ(0, 0, 1)).get(), 1, 0));
  // Comparisons with NAN are false, so a plain test for being below the limit would let it
  // through.
  for (double offset : {0.0, 1e-300, double(NAN)})
    EXPECT_TRUE(filled(square, pattern(Target::Model, offset)).isTooDense(&view, 1, 0)) << offset;

  TestFace datum({{{-5, -5}, {5, -5}, {5, 5}}});
  datum.setDatumSurface(true);
  EXPECT_TRUE(filled(datum, pattern(Target::Model, 1)).isTooDense(&view, 1, 0));
  EXPECT_EQ(filled(datum, pattern(Target::Model, 1)).getLineColorWeight(&view, 1), 1);
  // 10 / 1e-12 lines don't fit into an int. The number is capped instead of overflowing.
  EXPECT_EQ(filled(square, pattern(Target::Model, 1e-12)).computeApproximateSegmentsNumber(&view, 1), INT_MAX);

  // drafting patterns in perspective views: near the projection plane a colour, farther off lines
  FillPattern const drafting = pattern(Target::Drafting, 0.1);
  TestView const perspective(12, {0, 0, 1}, {0, 1, 0}, 10);
  TestFace const below({{{-5, -5}, {5, -5}, {5, 5}}}, {{0, 0, -30}});
  EXPECT_TRUE(filled(square, drafting).isTooDense(&perspective, 1, 0));
  EXPECT_FALSE(filled(below, drafting).isTooDense(&perspective, 1, 0));
  // The eye is 10 before the projection plane and the face 30 behind it.
  EXPECT_NEAR(GFilling::getPerspectiveViewScale(&below, &perspective), 10.0 / 40, 1e-9);
}

TEST_F(Fillings, ColorsAreBlended) {
  GFilling const filling;
  // Each channel is mixed by itself: 0 and 255 give 127.5, cut to 0x7F, and the lowest stays 0xFF.
  EXPECT_EQ(filling.getBlendedColor(0.5, 0x0000FF, 0xFFFFFF), 0x7F7FFFu);
  EXPECT_EQ(filling.getBlendedColor(1, 0x123456, 0xFFFFFF), 0x123456u);
  // A missing colour is reported even where its weight is 0, and the other one is taken as it is.
  EXPECT_EQ(filling.getBlendedColor(0, gfx::noColor, 0x123456), 0x123456u);
  EXPECT_EQ(filling.getBlendedColor(1, 0x123456, gfx::noColor), 0x123456u);
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GFilling: Invalid penColor data detected\n"
            "8 GNodes/GFilling: Invalid backgroundColor data detected\n");
}

TEST_F(Fillings, TurnedIntoCurves) {
  TestView const view(12);
  GFilling const filling = filled(square, pattern(Target::Model, 1));
  // The nine lines of the square don't pass a limit of 9, but do pass 10.
  EXPECT_FALSE(filling.canBeExploded(&view, nullptr, nullptr, 0.01, 9));
  EXPECT_TRUE(filling.canBeExploded(&view, nullptr, nullptr, 0.01, 10));
  EXPECT_TRUE(GFilling(&square).canBeExploded(&view, nullptr, nullptr, 0.01, 0));
  FillPattern dust = pattern(Target::Model, 1);
  FillGrid grid = dust.getFillGridByRef(0);
  // A dash and a gap take 2e-8, so one line of length 10 would have 5e8 dashes, far beyond the
  // limit of ten million.
  grid.setSegments({1e-8, 1e-8});
  dust.setFillGrid(0, grid);
  EXPECT_FALSE(filled(square, dust).canBeExploded(&view, nullptr, nullptr, 0.01, 10'000'000));
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/FillingGridDrawer: Too many dashes, lines are drawn continuous\n");

  Arr<OwnerArr<GNode>> nodes;
  EXPECT_TRUE(convertModelFillingToLines(&filling, 0.01, Trf(), nodes));
  ASSERT_EQ(nodes.size(), 1);
  ASSERT_EQ(nodes[0].size(), 9);
  for (Owner<GNode> const& node : nodes[0]) EXPECT_EQ(node->getGNodeType(), GNodeType::GLine);
  // 10 / 1e-4 makes about 100000 lines. The conversion refuses and leaves no nodes behind.
  GFilling const fine = filled(square, pattern(Target::Model, 1e-4));
  nodes.clear();
  EXPECT_FALSE(convertModelFillingToLines(&fine, 0.01, Trf(), nodes));
  EXPECT_TRUE(nodes.empty());
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/FillPatternCompute: Pattern is too dense, will be skipped\n");

  TestFace const cylinder({{{0, 0}, {3, 0}, {3, 2}, {0, 2}}}, {{1, 2, 3}, {1, 0, 0}, {0, 1, 0}, 5});
  // On a cylinder, lines round the axis are arcs and lines along it are straight. Those at a slant
  // are helices, for which a polyline has to do.
  struct {
    double angle;
    GNodeType type;
  } const cases[] = {{0, GNodeType::GArc},
                     {gfx::halfTurn, GNodeType::GArc},
                     {gfx::quarterTurn, GNodeType::GLine},
                     {0.5, GNodeType::GPolyLine}};
  for (auto const& one : cases) {
    nodes.clear();
    GFilling const hatch = filled(cylinder, {"", Target::Model, Orientation::ToHost, one.angle, 0.4});
    ASSERT_TRUE(convertModelFillingToLines(&hatch, 0.001, Trf(), nodes));
    ASSERT_GT(nodes[0].size(), 2);
    for (Owner<GNode> const& node : nodes[0]) EXPECT_EQ(node->getGNodeType(), one.type);
    if (one.type != GNodeType::GArc) continue;
    auto const& arc = static_cast<GArc const&>(*nodes[0][0]);
    // The face spans 3 radians at radius 5.
    EXPECT_NEAR(arc.approxLength(nullptr, nullptr), 15, 1e-9);
    XYZ middle;
    arc.evaluate(true, 0.5, middle.data(), nullptr, nullptr, nullptr);
    // Half of the arc is u = 1.5. The axis runs along y from 2, which gives v. Comparing with the
    // face's own point shows that the arc bends to the right side, which its length can't tell.
    double const uv[2] = {1.5, middle.y - 2};
    XYZ expected;
    cylinder.evaluate(uv, expected.data(), nullptr, nullptr);
    EXPECT_TRUE(vecAlmostEqual(middle.data(), expected.data()));
  }

  GFilling drafting = filled(square, pattern(Target::Drafting, 0.01));
  drafting.convertToModelFilling(Trf({96, 0, 0}, {0, 96, 0}, {0, 0, 96}, {}));
  EXPECT_EQ(drafting.getTarget(), Target::Model);
  EXPECT_NEAR(drafting.getGrid(0).getOffset(), 0.96, 1e-12);
  // Without a view the given 10 pixels per unit count: 1 / (0.96 * 10).
  EXPECT_NEAR(drafting.computeWeight(nullptr, 1, 10, 0), 0.1 / 0.96, 1e-9);
  GFilling onSheet = filled(square, pattern(Target::Drafting, 0.01));
  onSheet.convertToModelFilling(&view);
  EXPECT_NEAR(onSheet.getGrid(0).getOffset(), 0.96, 1e-12);
}

TEST_F(Fillings, ReadFromFiles) {
  GFilling const filling = filled(square, pattern(Target::Model, 0.5), 4);
  // Stores the filling, lets the caller alter the stored fields and the version, and reads the
  // result back, so older layouts can be tried without files of that age.
  auto const read = [&](int version, auto const& change) {
    gfx::StoredData data = gfx::storeObject(filling);
    gfx::StoredPart& part = data.part("GFilling");
    part.version = version;
    change(part);
    Owner<GFilling> result;
    EXPECT_EQ(gfx::readObject(data, &result), ErrNone);
    return result;
  };
  // The scale is part of what is stored: 0.5 * 4 = 2.
  EXPECT_EQ(read(6, [](gfx::StoredPart&) {})->getGrid(0).getOffset(), 2);

  // grids and numbers of their own, once in the filling itself
  OwnerArr<FillGrid> grids;
  for (int i = 0; i < 3; ++i) grids.append(Owner(new FillGrid(i, 1)));
  // Without m_data the values must be gathered from the separate fields of version 3.
  Owner<GFilling> const old = read(3, [&](gfx::StoredPart& part) {
    part.remove("m_data");
    part.set("m_grids", grids);
    part.set("m_target", 1);
    part.set("m_flags", 2u);
    part.set("m_lengthPerArea", 0.5);
  });
  EXPECT_TRUE(old->isPattern());
  EXPECT_EQ(old->getNumHatchDirs(), 3);
  EXPECT_EQ(old->getTarget(), Target::Model);
  // With neither m_data nor the old grids there is no pattern to restore, and the filling is read
  // as solid.
  EXPECT_TRUE(read(5, [](gfx::StoredPart& part) { part.remove("m_data"); })->isSolid());

  GFilling forNothingKnown(&square);
  forNothingKnown.assign(*read(6, [](gfx::StoredPart& part) { part.set("m_flags", 11u); }));
  Arr<OwnerArr<GNode>> nodes;
  EXPECT_TRUE(convertModelFillingToLines(&forNothingKnown, 0.01, Trf(), nodes));

  TestView const view(12);
  EXPECT_GT(useDamaged(
                filling,
                [&](GFilling& damaged) {
                  // Drawing and the density estimate both use the stored numbers, so both have to
                  // cope with damaged ones.
                  draw(damaged, view);
                  damaged.isTooDense(&view, 1, 0);
                },
                1000),
            100);
}
