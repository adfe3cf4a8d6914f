/*
 * Checks the yes-or-no questions that guard curve input: on single curves, on lists of them, and
 * on plain lengths, angles and point counts. Tables pair each input with the expected answers.
 * Questions about a null curve throw, while an ellipse asked whether it is level leaves a report
 * with the host, which the test must take and compare.
 */
#include "GNodes/Curves/GNodeInputValidation.h"
#include "GNodes/Faces/TessEpsCntrl.h"
#include "tests/GNodes/Curves/CurveTest.h"
#include "tests/support/Thrown.h"

namespace {

using In = GNodeInputValidation;
using Made = GNodeCreationValidation;

double const origin[3] = {0, 0, 0}, xAxis[3] = {1, 0, 0}, yAxis[3] = {0, 1, 0}, down[3] = {0, 0, -1};

TEST_F(CurveTest, SingleCurvesAreValidated) {
  auto const line = [](double x, double z) {
    double const ends[2][3] = {{0, 0, 0}, {x, 0, z}};
    return GLine(ends, -1);
  };
  // A rise of 1e-10 over length 1 still counts as horizontal, a rise of 1e-8 does not.
  GLine const level = line(1, 1e-10), slanted = line(1, 1e-8), point = line(0, 0), shortLine = line(1e-4, 0);
  // With -1 as last argument and no angles, the two circles are unbound; a normal pointing down
  // still leaves a circle horizontal.
  GArc const arc = makeArc(1, 0, 1), circle(origin, down, xAxis, 1, -1), upright(origin, yAxis, xAxis, 1, -1);
  // Bound, yet not open, since a full turn brings the end back to the start.
  GEllipse const ellipse(origin, 2, 1, xAxis, yAxis, 0, gfx::fullTurn);
  Owner<GCylindricalHelix> const helix = GCylindricalHelix::create(1, 0, 1, 0, 1, nullptr);
  struct {
    char const* what;
    GCurve const& curve;
    bool bound, degenerate, open, level;
  } const cases[] = {
      {"level line", level, true, false, true, true},  {"slanted line", slanted, true, false, true, false},
      {"point", point, true, true, false, true},       {"arc", arc, true, false, true, true},
      {"circle", circle, false, false, false, true},   {"upright circle", upright, false, false, false, false},
      {"ellipse", ellipse, true, false, false, false},
  };
  for (auto const& c : cases) {
    EXPECT_EQ(In::isBoundCurve(&c.curve), c.bound) << c.what;
    EXPECT_EQ(In::isCurveNotDegenerate(&c.curve), !c.degenerate) << c.what;
    EXPECT_EQ(In::isCurveOpen(&c.curve), c.open) << c.what;
    EXPECT_EQ(In::isLineOrArcOnHorizontalPlane(&c.curve), c.level) << c.what;
    EXPECT_TRUE(In::isNonHelicalCurve(&c.curve));
  }
  // One report for the whole table: the ellipse is the one curve here that is neither line nor
  // arc.
  EXPECT_EQ(host.takeReports(), "8 GNodes/GNodeInputValidation: The curve is not line or arc\n");
  EXPECT_TRUE(In::isCurveOpenOrShort(&shortLine) && !In::isCurveOpen(&shortLine));
  EXPECT_FALSE(In::isNonHelicalCurve(helix.get()));

  for (auto* question : {&In::isBoundCurve, &In::isCurveNotDegenerate, &In::isCurveOpen, &In::isCurveOpenOrShort})
    EXPECT_EQ(thrownBy([&] { question(nullptr); }), "null curve");
  EXPECT_EQ(thrownBy([] { In::isLineOrArcOnHorizontalPlane(nullptr); }), "null pCurve");
  EXPECT_EQ(thrownBy([] { In::isNonHelicalCurve(nullptr); }), "null pCurve");
}

TEST_F(CurveTest, ListsAndNumbersAreValidated) {
  GArc const arc = makeArc(1, 0, 1), circle(origin, down, xAxis, 1, -1);
  Owner<GCylindricalHelix> const helix = GCylindricalHelix::create(1, 0, 1, 0, 1, nullptr);
  using List = Arr<GCurve const*>;
  struct {
    List curves;
    bool present, boundLinesAndArcs, noHelix;
  } const cases[] = {
      {{}, true, true, true},
      {{nullptr}, false, false, true},
      {{&arc}, true, true, true},
      {{&arc, &circle}, true, false, true},
      {{&arc, helix.get()}, true, false, false},
  };
  // An empty list passes the first three checks and fails the last. A null entry fails the first
  // two, but does not count as a helix.
  for (auto const& c : cases) {
    EXPECT_EQ(In::allCurvesArePresent(c.curves), c.present);
    EXPECT_EQ(In::areBoundLineArcCurves(c.curves), c.boundLinesAndArcs);
    EXPECT_EQ(In::hasNoHelicalCurves(c.curves), c.noHelix);
    EXPECT_EQ(In::isNonEmptyGCurveArr(c.curves), !c.curves.empty());
  }
  OwnerArr<GCurve> owned;
  owned.append(arc.copy());
  EXPECT_TRUE(In::hasNoHelicalCurves(owned) && In::isNonHelicalCurve(owned[0]));
  owned.append(helix->copy());
  EXPECT_FALSE(In::hasNoHelicalCurves(owned));

  // The limit itself is already too short.
  double const shortest = TessEpsCntrl().getShortCurveTol();
  EXPECT_TRUE(!In::isNotTooShortLengthForCurve(shortest) && In::isNotTooShortLengthForCurve(1.001 * shortest));
  EXPECT_TRUE(!Made::areStartEndAnglesValid(0, 1e-9) && Made::areStartEndParametersValid(0, 2e-9));
  // A full turn is allowed; 6.283185309 exceeds it by about 2e-9 and is refused.
  EXPECT_TRUE(Made::areStartEndAnglesValidForArc(0, gfx::fullTurn));
  EXPECT_FALSE(Made::areStartEndAnglesValidForArc(0, 6.283185309));
  // Two points suffice even where they coincide.
  EXPECT_TRUE(!Made::areHermiteControlPointsValid({XYZ()}) && Made::areHermiteControlPointsValid({XYZ(), XYZ()}));
}

}
