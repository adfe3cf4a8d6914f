/*
 * Checks how a system of parallel lines is cut to the outline of a face, and how patterns are
 * converted to the face's own coordinates first. A FillPatternPlacer or convertToModelGrid turns a
 * pattern into a grid in u and v; its origin and hatching direction then go to trimLineSystem,
 * which fills an array with points. Two consecutive points are the ends of one piece. Expected
 * results are either short texts for simple outlines or measured areas, angles and lengths for
 * placed grids.
 */
#include "GraphUtil/FillPatterns/FillPatternPlacer.h"
#include "GraphUtil/FillPatterns/TrimmedLineSystem.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Trf.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestFace.h"
#include "tests/support/TestView.h"

using Target = FillPatternTarget;
using Polygon = TestFace::Polygon;

class Trimming : public HostTest {
protected:
  // "0: 0..2 3..4; 1: 0..2": the pieces of upright lines x = 0, 1, ...
  static std::string cut(GFace const& face, double firstLine = 0, Arr<double[2]> const* clip = nullptr) {
    // The hatch vector is the step from one line to the next, so (1, 0) gives upright lines one
    // unit apart. Pieces with the same first coordinate are written under one number.
    Arr<double[2]> points;
    double const origin[2] = {firstLine, 0}, hatch[2] = {1, 0};
    trimLineSystem(origin, hatch, &face, &points, false, clip, 1e-9);
    std::ostringstream text;
    for (int i = 0; i + 1 < points.size(); i += 2) {
      EXPECT_EQ(points[i][0], points[i + 1][0]);
      if (i == 0 || points[i][0] != points[i - 1][0]) text << (i == 0 ? "" : "; ") << points[i][0] << ":";
      text << " " << points[i][1] << ".." << points[i + 1][1];
    }
    return text.str();
  }
  // The length of all lines in feet times their spacing there
  static double hatchedArea(GFace const& face, FillGrid const& grid) {
    Arr<double[2]> points;
    trimLineSystem(grid.getOrigin(), grid.getHatchingDirection().data(), &face, &points, false, nullptr, 1e-9);
    XYZ d[2];
    // One pair of derivatives serves the whole face, which holds for planes and cylinders but not
    // for faces whose stretch changes from place to place.
    face.evaluateAtReferencePoint(nullptr, gfx::toArrays(d), nullptr);
    UV const hatch = grid.getHatchingDirection();
    double area = 0;
    for (int i = 0; i + 1 < points.size(); i += 2) {
      XYZ const line = (points[i + 1][0] - points[i][0]) * d[0] + (points[i + 1][1] - points[i][1]) * d[1];
      // The cross product is the area of the strip between a piece and its neighbour. It needs no
      // right angle between line and step, so skewed or stretched u and v are covered as well.
      area += line.cross(hatch.u * d[0] + hatch.v * d[1]).length();
    }
    return area;
  }
  Polygon const square{{0, 0}, {2, 0}, {2, 2}, {0, 2}};
};

TEST_F(Trimming, LinesThroughCornersAndAlongEdges) {
  TestFace face({square});
  EXPECT_EQ(cut(face), "1: 0..2");  // the edges are drawn already
  // Edge 3 runs along x = 0. Once it is no longer drawn itself, the hatch line on it has to
  // appear.
  face.edge(3).setVisibleType(VisType_Cleaned);
  EXPECT_EQ(cut(face), "0: 0..2; 1: 0..2");
  DebugModes::DontSkipCoincindentWithEdgesFillPatternLines.set(true);
  // Even with skipping switched off, the line at x = 2 stays away: a line on the left border
  // belongs to the face, one on the right border doesn't.
  EXPECT_EQ(cut(face), "0: 0..2; 1: 0..2");
  DebugModes::DontSkipCoincindentWithEdgesFillPatternLines.set(false);

  EXPECT_EQ(cut(TestFace({{{0, 0}, {2, 0}, {1, 1}}})), "1: 0..1");
  EXPECT_EQ(cut(TestFace({{{-1, 1}, {0, 0}, {1, 1}, {0, 2}}})), "0: 0..2");
  // steps along line 1: hole and corner, on both sides of it
  EXPECT_EQ(cut(TestFace({{{0.5, 0}, {1, 0}, {1, 1}, {1.5, 1}, {1.5, 3}, {0.5, 3}}})), "1: 1..3");
  EXPECT_EQ(cut(TestFace({{{0.5, 0}, {1.5, 0}, {1.5, 1}, {1, 1}, {1, 2}, {1.5, 2}, {1.5, 3}, {0.5, 3}}})),
            "1: 0..1 2..3");
  EXPECT_EQ(cut(TestFace({{{0.5, 0}, {3.5, 0}, {3.5, 3}, {0.5, 3}}, {{1, 1}, {1, 2}, {2.5, 2}, {2.5, 1}}})),
            "1: 0..1 2..3; 2: 0..1 2..3; 3: 0..3");
  // An empty outline is passed over, and the separate part is filled although its points run the
  // other way round.
  EXPECT_EQ(cut(TestFace({square, {}, {{7, 0}, {7, 1}, {9, 1}, {9, 0}}})), "1: 0..2; 8: 0..1");
  EXPECT_EQ(cut(TestFace(std::vector<Polygon>{})), "");
}

TEST_F(Trimming, OnlyNearTheWantedPoints) {
  TestFace const face({{{-0.5, 0}, {9.5, 0}, {9.5, 9}, {-0.5, 9}}, {{4, 4}, {4, 6}, {6, 6}, {6, 4}}});
  Arr<double[2]> clip;
  for (UV const& p : {UV(2.5, 5), UV(4.5, 8)}) std::copy_n(p.data(), 2, *clip.extend());
  EXPECT_EQ(cut(face, 0, &clip), "3: 5..8; 4: 6..8");
  clip[0][0] = 4.5, clip[1][0] = 5.5;
  EXPECT_EQ(cut(face, 0, &clip), "5: 6..8");
  clip[0][0] = 20, clip[1][0] = 30;
  EXPECT_EQ(cut(face, 0, &clip), "");
}

TEST_F(Trimming, LinesTimesTheirSpacingAreTheArea) {
  Polygon star, hole;
  for (int i = 0; i < 14; ++i) {
    double const angle = i * std::numbers::pi / 7, r = i % 2 ? 3 : 7;
    star.push_back({r * std::cos(angle), r * std::sin(angle)});
    // Inserting at the front reverses the order, so the hole runs against the outer outline.
    hole.insert(hole.begin(), 0.3 * star.back());
  }
  // The star consists of 14 triangles with sides 3 and 7 and the angle pi / 7 between them. The
  // hole is the star scaled by 0.3 and takes away 0.3 * 0.3 = 0.09 of the area.
  double const area = 14 * 0.5 * 3 * 7 * std::sin(std::numbers::pi / 7) * (1 - 0.09);
  for (double radius : {0.0, 5.0})
    for (double angle : {0.0, 0.4, 1.0, gfx::quarterTurn, 2.5, -0.7})
      for (bool isMirrored : {false, true}) {
        TestFace::Frame frame{{3, 4, 5}, {0, 1, 0}, {0, 0, 1}, radius};
        TestFace const face({star, hole}, frame);
        double const dir[2] = {std::cos(angle), std::sin(angle)}, origin[2] = {0.1, 0.2};
        FillGrid const grid(&face, FillPatternPlacer(origin, dir, 0.5, isMirrored, false), FillGrid(0.3, 0.04));
        // On the cylinder u is an angle, so the area grows by the factor of the radius. Origin,
        // angle and mirroring mustn't matter.
        EXPECT_NEAR(hatchedArea(face, grid) / (area * (radius ? radius : 1)), 1, 5e-4) << radius << " " << angle;
      }
}

TEST_F(Trimming, PatternsKeepTheirSizeOnFaces) {
  // feet of the pattern: 0.02 along, across 0.01; on faces whose u and v have other lengths
  Arr<double> dashes{0.02, 0.02};
  // The first delta is the shift along the line, the second the spacing across. The placer's scale
  // of 2 doubles all sizes, so dashes of 0.04, a spacing of 0.02 and a shift of 0.01 are expected.
  double const zero[2] = {0, 0}, deltas[2] = {0.005, 0.01};
  FillGrid const pattern(0.3, zero, deltas, dashes);
  struct {
    TestFace::Frame frame;
    bool preservesAngles;
  } const cases[] = {
      {{{}, {1, 0, 0}, {0, 1, 0}}, true},
      {{{}, {1, 0, 0}, {0, 1, 0}, 4}, true},
      {{{}, {2, 0, 0}, {1, 3, 0}, 0, {0, 0, 1}}, true},  // u and v aren't at right angles
      {{{}, {2, 0, 0}, {0, 1, 0}, 0, {0, 0, 1e-6}}, false},
  };
  for (auto const& one : cases) {
    DebugModes::DontPreserveAnglesInFillPatternPlacement.set(!one.preservesAngles);
    TestFace const face({square}, one.frame);
    FillGrid const grid(&face, FillPatternPlacer(nullptr, nullptr, 2, false, false), pattern);
    XYZ d[2];
    face.evaluateAtReferencePoint(nullptr, gfx::toArrays(d), nullptr);
    // Angles and lengths mean nothing in u and v if these are stretched or skewed, so everything
    // is measured after conversion to feet.
    auto const inFeet = [&](UV const& v) { return v.u * d[0] + v.v * d[1]; };
    XYZ const along = inFeet(grid.getSegmentDirection()), across = inFeet(grid.getHatchingDirection());
    double const length = along.length();
    EXPECT_NEAR(std::acos(along.dot(d[0]) / (length * d[0].length())), 0.3, 1e-9);
    // The arc cosine loses the sign of the angle; this makes sure the lines turn from u towards v.
    EXPECT_GT(d[0].cross(along).dot(d[0].cross(d[1])), 0);
    // Segments are stored in units of the segment direction, so they have to be multiplied by its
    // length.
    EXPECT_NEAR(grid.getSegmentsByRef()[0] * length, 0.04, 1e-9);
    EXPECT_NEAR(along.cross(across).length() / length, 0.02, 1e-9);
    // the next line's dashes begin 0.01 earlier
    XYZ const next = inFeet(grid.getHatchingDirection() - grid.getShift() * grid.getSegmentDirection());
    EXPECT_NEAR(next.dot(along) / length, -0.01, 1e-9);
  }
}

TEST_F(Trimming, DraftingPatternsLieInTheirFrame) {
  // The face's v runs against the model's x, so lines that are level on the sheet run along v
  // here.
  TestFace const face({square}, {{5, 0, 0}, {0, 1, 0}, {-1, 0, 0}});
  FillGrid const pattern(0, 0.01);  // level lines on the sheet
  TestView const view(12);          // an inch of the model is a pixel
  FillGrid onSheet = pattern, inFrame = pattern, model = pattern;
  onSheet.convertToModelGrid(&face, Target::Drafting, false, &view);
  EXPECT_NEAR(onSheet.getOffset(), 0.96, 1e-9);  // 1:96
  EXPECT_NEAR(std::abs(onSheet.getSegmentDirection().v), 1, 1e-9);
  inFrame.convertToModelGrid(&face, Target::Drafting, false, Trf({48, 0, 0}, {0, 48, 0}, {0, 0, 48}, {}));
  EXPECT_NEAR(inFrame.getOffset(), 0.48, 1e-9);
  model.convertToModelGrid(&face, Target::Model, false, &view);
  EXPECT_TRUE(model.isEqual(pattern));

  Arr<double[2]> lines;
  pattern.exportTrimSegments(&face, Target::Drafting, false, Trf({48, 0, 0}, {0, 48, 0}, {0, 0, 48}, {}), &lines);
  EXPECT_EQ(lines.size(), 2 * 4);
  // Line -1 lies at v = 0.5, inside the face. The array's old content is replaced, not added to.
  FillGrid(0, 0.5).getIntervalsByNum(&face, -1, &lines, true);
  EXPECT_EQ(lines.size(), 2);
  FillGrid(0, 0.5).getIntervalsByNum(&face, 9, &lines, true);
  EXPECT_EQ(lines.size(), 0);
  FillGrid(0, 0.5).getIntervalsByNum(&face, 9, &lines, false);  // across the envelope
  ASSERT_EQ(lines.size(), 2);
  EXPECT_NEAR(lines[0][1], -4.5, 1e-12);
  EXPECT_NEAR(std::abs(lines[0][0] - lines[1][0]), 2, 1e-12);
}

TEST_F(Trimming, LinesWithoutEndAreRefused) {
  TestFace const huge({{{0, 0}, {1e6, 0}, {1e6, 1e6}, {0, 1e6}}}), far({{{1e300, 0}, {1e301, 0}, {1e301, 1}}}),
      broken({{{0, 0}, {NAN, 0}, {1, 1}}});
  std::string const warning = "8 GraphUtil/FillPatternCompute: Pattern is too dense, will be skipped\n";
  // Besides spacings that are zero, tiny or not finite, an ordinary 1.0 is refused too, because it
  // would need about a million lines on this face.
  for (double offset : {0.0, 1e-300, double(NAN), double(INFINITY), 1e-7, 1.0}) {
    Arr<double[2]> points;
    // Filled beforehand to show that a refused call empties the array instead of leaving old
    // points in it.
    points.extend(2);
    trimLineSystem(FillGrid().getOrigin(), FillGrid(0.1, offset).getHatchingDirection().data(), &huge, &points, false,
                   nullptr, 1e-9);
    EXPECT_TRUE(points.empty());
    EXPECT_EQ(host.takeReports(), warning) << offset;
  }
  // Here the spacing is an ordinary 1, and the coordinates of the face make the number of lines
  // unusable.
  for (GFace const* face : {&far, &broken}) {
    cut(*face);
    EXPECT_EQ(host.takeReports(), warning);
  }
}
