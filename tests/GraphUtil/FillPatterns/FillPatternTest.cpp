/*
 * Checks the fill pattern classes through their public interface: the densities a grid derives
 * from its spacing and dashes, how patterns are built, changed and compared, which bad input
 * throws and which only leaves a report, how records of older versions become grids, and how
 * patterns are looked up by name. Small fixture helpers build the grids and turn a thrown refusal
 * into text. Reports gather in the fixture's host until takeReports fetches them, so the expected
 * texts list them in the order in which they arose.
 */
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "GraphUtil/FillPatterns/FillPatternTableInterface.h"
#include "GraphUtil/FillPatterns/LineInPattern.h"
#include "platform/foundation/Exceptions.h"
#include "platform/geometry/Angles.h"
#include "platform/geometry/Trf.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/DamagedData.h"
#include "tests/support/HostTest.h"
#include <cmath>

using Target = FillPatternTarget;
using Orientation = FillPatternHostOrientation;

class FillPatterns : public HostTest {
protected:
  // An initializer list hands out const elements that can't be moved from, so each grid is copied
  // into the owning array.
  static OwnerArr<FillGrid> grids(std::initializer_list<FillGrid> list) {
    OwnerArr<FillGrid> grids;
    for (FillGrid const& grid : list) grids.append(grid.copy());
    return grids;
  }
  // Dashes and gaps alternate in the segments, beginning with a dash; a dash of length 0 is a dot.
  static FillGrid dashed(double offset, Arr<double> segments, double shift = 0) {
    FillGrid grid(0, offset);
    grid.setShift(shift);
    grid.setSegments(segments);
    return grid;
  }
  // "parameter: message"
  template<class F> static std::string refusalOf(F const& call) {
    // Other exception types escape and fail the test. A call that throws nothing gives an empty
    // text, which differs from each expected message.
    try {
      call();
    } catch (ArgumentException const& e) { return std::string(e.getParameterName()) + ": " + e.what(); }
    return "";
  }
};

TEST_F(FillPatterns, GridsKnowTheirDensity) {
  // The spacing of -0.5 counts by its size, so there are 2 lines per unit. For {3, 1} the dash
  // covers 3 of 4 units: 2 * 3 / 4 = 1.5 of length and 2 / 4 = 0.5 strokes per area. In {1, 1, 2}
  // the first and last entries are dashes, so the length is again 2 * 3 / 4, while three entries
  // count as 1.5 strokes: 2 * 1.5 / 4 = 0.75. Lines per length are 0 as soon as there are dashes.
  struct {
    Arr<double> segments;
    double linesPerLength, lengthPerArea, strokesPerArea;
  } const cases[] = {
      {{}, 2, 2, 0}, {{1, 1}, 0, 1, 1}, {{3, 1}, 0, 1.5, 0.5}, {{0, 0.5}, 0, 0, 4}, {{1, 1, 2}, 0, 1.5, 0.75}};
  for (auto const& one : cases) {
    FillGrid const grid = dashed(-0.5, one.segments);
    EXPECT_DOUBLE_EQ(grid.calculateLinesPerLength(), one.linesPerLength);
    EXPECT_DOUBLE_EQ(grid.calculateLengthPerArea(), one.lengthPerArea);
    EXPECT_DOUBLE_EQ(grid.calculateStrokesPerArea(), one.strokesPerArea);
  }
}

TEST_F(FillPatterns, DotsGrowIntoTheirGaps) {
  // A dot takes its new length out of the gap behind it, so the period stays the same. A gap of
  // 0.05 is shorter than the wanted 0.1 and is used up whole.
  struct {
    Arr<double> before, after;
  } const cases[] = {{{0, 0.5}, {0.1, 0.4}},
                     {{0, 0.05}, {0.05, 0}},
                     {{0, 0.5, 0.3, 0}, {0, 0.5, 0.3, 0}},  // continues the last dash
                     {{0.2, 0.5, 0}, {0.2, 0.5, 0}}};       // no gap to grow into
  for (auto const& one : cases) {
    FillGrid grid = dashed(1, one.before);
    // The return value tells whether a segment was changed.
    EXPECT_EQ(grid.expandDots(0.1), !(one.before == one.after));
    ASSERT_EQ(grid.getSegments().size(), one.after.size());
    for (int i = 0; i < one.after.size(); ++i) EXPECT_NEAR(grid.getSegments()[i], one.after[i], 1e-15);
  }
}

TEST_F(FillPatterns, LinesAreNumberedAcross) {
  FillGrid grid(0.5, 0.25);
  grid.setOriginAsUV({3, 4});
  UV const hatch = grid.getHatchingDirection(), along = grid.getSegmentDirection();
  UV nearest;
  EXPECT_EQ(grid.getPointLineZoneAsUV(grid.getOriginAsUV() + 2.4 * hatch + 7 * along, &nearest), 2);
  UV const expected = grid.getOriginAsUV() + 2 * hatch + 7 * along;
  EXPECT_NEAR(nearest.u, expected.u, 1e-12);
  EXPECT_NEAR(nearest.v, expected.v, 1e-12);
  grid = FillGrid(0, 1);  // downwards
  EXPECT_EQ(grid.getPointLineZoneAsUV({9, -0.5}), 1);
  EXPECT_EQ(grid.getPointLineZoneAsUV({9, 0.5}), 0);
  EXPECT_EQ(FillGrid().getPointLineZoneAsUV({1, 1}), 0);  // no spacing, no lines
  double point[2], dir[2];
  FillGrid(gfx::quarterTurn, -2).getUVLineFromDirAndLineNum(3, point, dir);
  EXPECT_NEAR(point[0], -6, 1e-12);
  EXPECT_NEAR(dir[1], -2, 1e-12);
}

TEST_F(FillPatterns, MadeOfLines) {
  FillPattern const solid;
  EXPECT_TRUE(solid.isSolidFill());
  EXPECT_EQ(solid.getTarget(), Target::None);
  EXPECT_EQ(solid.getName(), "Solid fill");
  FillPattern const lines("lines", Target::Drafting, Orientation::ToView, 0.5, 0.1);
  EXPECT_EQ(lines.getNumGrids(), 1);
  EXPECT_EQ(lines.getWindowSize(), 0.1);
  // A negative second spacing makes the crossing grid use the first one, 0.1. A positive one, like
  // the 0.5 further down, is used as given.
  FillPattern const crossed("crossed", Target::Model, Orientation::ToHost, 0.5, 0.1, -1);
  // Compared exactly. The literal differs from pi / 2 in its last digits, so writing pi / 2 here
  // would give another double.
  EXPECT_EQ(crossed.getFillGridByRef(1).getAngle(), 0.5 + 1.570796326794895);
  EXPECT_EQ(crossed.getFillGridByRef(1).getOffset(), 0.1);
  EXPECT_EQ(FillPattern("", 0, 0.1, Target::Model, Orientation::ToHost, true, 0.5).getFillGridByRef(1).getOffset(),
            0.5);
  OwnerArr<FillGrid> three = grids({{0, 1}, {1, 1}, {2, 1}});
  FillPattern const triangles("triangles", Target::Model, 2, three, 3, Orientation::AsText);
  // The constructor takes the grids out of the array it is given, so the caller's array can't be
  // used again afterwards.
  EXPECT_TRUE(three.empty());
  EXPECT_EQ(triangles.getLengthPerArea(), 3);

  bool isCrossed = true;
  EXPECT_TRUE(lines.isSimpleFill(&isCrossed));
  EXPECT_FALSE(isCrossed);
  EXPECT_TRUE(crossed.isSimpleFill(&isCrossed));
  EXPECT_TRUE(isCrossed);
  // The flag was true before this call, so this shows that it is also written when the answer is
  // no. Callers may pass null if they don't need it.
  EXPECT_FALSE(triangles.isSimpleFill(&isCrossed));
  EXPECT_FALSE(isCrossed);
  EXPECT_FALSE(solid.isSimpleFill(nullptr));

  FillPattern copy(crossed);
  EXPECT_TRUE(copy.isEqual(crossed));
  // Index 2 is past the two grids, so nothing changes and nothing throws. The scale isn't part of
  // the comparison, so the copy still counts as equal.
  copy.setFillGrid(2, FillGrid(0, 9));
  copy.setScale(7);
  EXPECT_TRUE(copy.isEqual(crossed));
  copy.setFillGrid(1, FillGrid(0, 9));
  EXPECT_FALSE(copy.isEqual(crossed));
  // The pattern is handed pointers to grids it already owns. If it deleted its old grids before
  // taking over the new ones, the remaining pointer would dangle.
  Arr<FillGrid*> own;
  for (Owner<FillGrid> const& grid : copy.getFillGridsByRef()) own.append(grid.get());
  own.remove(0);
  copy.setFillGrids(own);  // those it has
  EXPECT_EQ(copy.getFillGridByRef(0).getOffset(), 9);
}

TEST_F(FillPatterns, WrongArguments) {
  FillPattern pattern("lines", Target::Drafting, Orientation::ToView, 0, 1);
  FillGrid const grid(0, 1);
  Arr<double[2]> points;
  // It only has to be non-null: the calls that get it throw on another argument before they would
  // read the face.
  GFace const* const face = reinterpret_cast<GFace const*>(&pattern);  // not looked at
  auto const target = Target::Enum(3);
  auto const orientation = Orientation::Enum(3);
  EXPECT_EQ(refusalOf([&] { pattern.setTarget(target); }), "target: Please refer to FillPatternTarget.");
  EXPECT_EQ(pattern.getTarget(), Target::Drafting);
  EXPECT_EQ(refusalOf([&] { FillPattern("", target, orientation); }), "target: Please refer to FillPatternTarget.");
  EXPECT_EQ(refusalOf([&] { pattern.setHostOrientation(orientation); }),
            "hostOrientation: Please refer to FillPatternHostOrientation.");
  EXPECT_EQ(refusalOf([&] { pattern.getFillGrid(1); }), "gridIdx: The index of the FillGrid is not valid.");
  EXPECT_EQ(refusalOf([&] { FillPattern::isTooBigStructure(target, {}); }),
            "target: Please refer to FillPatternTarget.");
  EXPECT_EQ(refusalOf([&] { grid.getPointLineZoneAsUV({}, nullptr); }), "nearestPoint: nearestPoint is null.");
  // The target is invalid in this call and the next, yet the pointers are named: face is checked
  // first, then arr, both ahead of the target.
  EXPECT_EQ(refusalOf([&] { grid.exportTrimSegments(nullptr, target, false, Trf(), nullptr); }), "face: face is null.");
  EXPECT_EQ(refusalOf([&] { grid.exportTrimSegments(face, target, false, Trf(), nullptr); }), "arr: arr is null.");
  EXPECT_EQ(refusalOf([&] { grid.getIntervalsByNum(face, 0, nullptr, false); }), "selArr: selArr is null.");
  EXPECT_EQ(refusalOf([&] { FillGrid().convertToModelGrid(face, target, false, Trf()); }),
            "patternTarget: Please refer to FillPatternTarget.");
  // Here a null face and a target of None are accepted; an exception would end the test.
  FillGrid().convertToModelGrid(nullptr, Target::None, true, Trf());

  // Unlike getFillGrid, which throws, this getter reports a bad index and still returns a usable
  // grid, here the only one. A solid fill has no grid at all, yet the call returns as well.
  EXPECT_EQ(pattern.getFillGridByRef(-1).getOffset(), 1);
  FillPattern().getFillGridByRef(0);
  FillPattern().setName("hatch");
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/FillPatterns: Invalid grid index in FillPattern::getGrid().\n"
            "8 GraphUtil/FillPatterns: FillPattern::getGrid() called for solid fill.\n"
            "8 GraphUtil/FillPatterns: Attempt to set the name of a solid fill\n");
}

TEST_F(FillPatterns, TooDenseOrTooBigToDraw) {
  EXPECT_TRUE(FillPattern::isTooDenseStructure(Target::Drafting, grids({{0, 0.0001}})));
  // The spacing is the same as above, but with dashes and a shift it is accepted.
  EXPECT_FALSE(FillPattern::isTooDenseStructure(Target::Drafting, grids({dashed(0.0001, {1, 1}, 0.0001)})));
  EXPECT_TRUE(FillPattern::isTooDenseStructure(Target::Model, grids({{0, 0}})));
  OwnerArr<FillGrid> many;
  // Each grid alone is harmless with one line per unit; the density is summed over the grids. The
  // limit lies between 2391 and 2401.
  for (int i = 0; i < 2401; ++i) many.append(Owner(new FillGrid(0, 1)));
  EXPECT_TRUE(FillPattern::isTooDenseStructure(Target::Model, many));
  many.removeLast(10);
  EXPECT_FALSE(FillPattern::isTooDenseStructure(Target::Model, many));
  // The size limit depends on the target: what is too big for a drafting pattern still passes for
  // a model pattern.
  OwnerArr<FillGrid> const large = grids({dashed(8, {4, 4})});
  EXPECT_TRUE(FillPattern::isTooBigStructure(Target::Drafting, large));
  EXPECT_FALSE(FillPattern::isTooBigStructure(Target::Model, large));
}

TEST_F(FillPatterns, ReadFromOldFiles) {
  // Old data is made from a current record: the version is set back, the current grid array
  // removed, and the change then adds the fields the old version had.
  auto const read = [](int version, auto const& change) {
    gfx::StoredData data = gfx::storeObject(FillPattern());
    gfx::StoredPart& part = data.part("FillPattern");
    part.version = version;
    part.remove("m_gridsArr");
    change(part);
    Owner<FillPattern> pattern;
    EXPECT_EQ(gfx::readObject(data, &pattern), ErrNone);
    return pattern;
  };
  double const angles[2] = {0, 1}, spacings[2] = {0.1, 0.2};
  // Two angles and two spacings are stored, so a count outside 0 to 2 is clamped. -1 and 3 each
  // leave a warning, which gives the two expected below.
  for (int count = -1; count <= 3; ++count) {
    Owner<FillPattern> const pattern = read(0, [&](gfx::StoredPart& part) {
      part.set("m_angles", angles);
      part.set("m_spacings", spacings);
      part.set("m_numHatchDirs", count);
    });
    ASSERT_EQ(pattern->getNumGrids(), std::clamp(count, 0, 2));
    EXPECT_EQ(pattern->getTarget(), Target::Drafting);
    for (int i = 0; i < pattern->getNumGrids(); ++i) {
      EXPECT_EQ(pattern->getFillGridByRef(i).getAngle(), angles[i]);
      EXPECT_EQ(pattern->getFillGridByRef(i).getOffset(), spacings[i]);
    }
  }
  std::string const warning = "8 GraphUtil/FillPatterns: Unexpected m_numHatchDirs\n";
  EXPECT_EQ(host.takeReports(), warning + warning);
  EXPECT_EQ(read(1, [](gfx::StoredPart& part) { part.set("m_numHatchDirs", 2); })->getLinesPerLength(),
            2);  // no lines given

  Arr<LineInPattern> lines;
  // The values are all different, so swapped fields would show. Mind the names: m_spacing becomes
  // the grid's offset, while m_offset becomes its shift, and m_starty the second coordinate of the
  // origin.
  lines.extend()->m_segs = {LineSeg(LineSegType::Dash, 3), LineSeg(LineSegType::Space, 4)};
  lines[0].m_spacing = 5;
  lines[0].m_offset = 6;
  lines[0].m_starty = 7;
  Owner<FillPattern> pattern = read(3, [&](gfx::StoredPart& part) { part.set("m_lines", lines); });
  FillGrid const& grid = pattern->getFillGridByRef(0);
  EXPECT_EQ(grid.getSegments(), (Arr<double>{3, 4}));
  EXPECT_EQ(grid.getOffset(), 5);
  EXPECT_EQ(grid.getShift(), 6);
  EXPECT_EQ(grid.getOriginAsUV(), UV(0, 7));
  pattern = read(3, [](gfx::StoredPart& part) { part.set("m_grids", Arr<FillGrid>{}); });
  EXPECT_TRUE(pattern->isSolidFill());
}

TEST_F(FillPatterns, FoundByName) {
  struct Table : FillPatternTableInterface {
    // Id 2 has no pattern, which the cache must skip. Ids 1 and 3 share one pattern and so one
    // name, and the later id wins. Names are compared with case, and an unknown name gives a
    // default ElementId.
    FillPattern const* getFillPattern(ElementId id) const override { return id == ElementId(2) ? nullptr : &pattern; }
    void getAllFillPatternIds(Arr<ElementId>* ids) const override { *ids = {ElementId(1), ElementId(2), ElementId(3)}; }
    FillPattern pattern{"lines", Target::Drafting, Orientation::ToView, 0, 1};
  } const table;
  FillPatternByNameCache const cache(&table);
  EXPECT_EQ(cache.findFillPatternByName("lines"), ElementId(3));
  EXPECT_EQ(cache.findFillPatternByName("Lines"), ElementId());
}
