/*
 * Tests single conditions against hand-made views: by direction, height of the cut, numbers,
 * bounds and selection, and then how they move and print. Conditions ask a GFilterTestData for
 * what they compare, except for the view mode, which is static in GConditionBase and has to be put
 * back. Negation isn't a plain reversal: data without a view direction satisfies neither form.
 * Unsuitable comparisons are reported, so the tests also empty the host's record as they go.
 */
#include "GNodes/Tree/GConditionClip.h"
#include "GNodes/Tree/GConditionCut.h"
#include "GNodes/Tree/GConditionInt.h"
#include "GNodes/Tree/GConditionSelected.h"
#include "tests/GNodes/Tree/Conditions.h"
#include "tests/support/HostTest.h"
#include <cmath>

namespace {

class Conditions : public HostTest {};

XYZ const up(0, 0, 1), down(0, 0, -1), x(1, 0, 0), null;
// Equal to pi / 1800. The cases of GC_NotEqual lie on both sides of it, with 0.001 accepted and
// 0.002 refused.
double const eps = 0.0017453292519943279;

}

TEST_F(Conditions, CompareTheViewDirection) {
  double const c = std::sqrt(0.5);
  // The result expected of the plain condition; the negated one has to give the opposite. For
  // directions GC_NotEqual means perpendicular. The azimuth ignores z, and its quadrant reaches 45
  // degrees to either side: (1, 1, -9) lies on the edge and passes, (1, 1.1, 0) is at 47.7 degrees
  // and fails.
  struct {
    GCComp comp;
    XYZ dir;
    ViewType type;
    XYZ viewDir;
    bool expected;
  } const cases[] = {
      {GC_Parallel, {0, 0, 2}, VT_Plan, up, true},
      {GC_Parallel, up, VT_Plan, down, false},
      {GC_Parallel, up, VT_RPlan, down, true},  // seen in a mirror
      {GC_AntiParallel, up, VT_Plan, down, true},
      {GC_AntiParallel, up, VT_Plan, up, false},
      {GC_ParOrAnti, up, VT_Plan, down, true},
      {GC_ParOrAnti, up, VT_Plan, x, false},
      {GC_NotEqual, up, VT_Elevation, {1, 0, 0.001}, true},
      {GC_NotEqual, up, VT_Elevation, {1, 0, 0.002}, false},
      {GC_SameHemisphere, up, VT_3d, {0, 0, eps}, true},
      {GC_SameHemisphere, up, VT_3d, {1, 0, 0}, false},
      {GC_OppositeHemisphere, up, VT_3d, {0, 0, -eps}, true},
      {GC_OppositeHemisphere, up, VT_3d, up, false},
      {GC_AzimuthSameQuadrant, x, VT_3d, {1, 1, -9}, true},
      {GC_AzimuthSameQuadrant, x, VT_3d, {1, 1.1, 0}, false},
      {GC_AzimuthSameQuadrant, x, VT_3d, down, false},  // has no azimuth
      {GC_AzimuthOppositeQuadrant, x, VT_3d, {-c, c, 0}, true},
      {GC_AzimuthOppositeQuadrant, x, VT_3d, {1, 0, 0}, false},
      {GC_Parallel, up, VT_3d, up, false},  // 3D views look anywhere
      {GC_Equal, up, VT_Plan, up, false},   // isn't for directions
      {GC_Parallel, up, VT_Plan, null, false},
  };
  for (auto const& test : cases) {
    GFilterTestData const data = viewing(test.type, test.viewDir);
    GConditionDir const plain(test.comp, test.dir.data(), false, false),
        negated(test.comp, test.dir.data(), true, false);
    // A failure prints the index of its case in the table.
    EXPECT_EQ(plain.isSatisfied(data), test.expected) << &test - cases;
    EXPECT_EQ(negated.isSatisfied(data), !test.expected) << &test - cases;
  }
  // No direction at all, unlike the zero vector in the last case: here the negated condition isn't
  // satisfied either.
  GFilterTestData const unknown(VT_Plan, nullptr, nullptr, true, ViewDetailLevel::Fine, nullptr, nullptr);
  EXPECT_FALSE(GConditionDir(GC_Parallel, up.data(), true, false).isSatisfied(unknown));
  EXPECT_FALSE(GConditionCut(GC_Parallel, up.data(), true, 0, 1).isSatisfied(unknown));

  // The last argument accepts a zero vector silently; without it the same vector is reported.
  GConditionDir(GC_Parallel, null.data(), false, true);
  EXPECT_EQ(host.takeReports(), "");
  GConditionDir(GC_Parallel, null.data(), false, false);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GCondition: vecUnit() failed\n");
}

TEST_F(Conditions, CompareTheHeightOfTheCut) {
  // From lo up to but without hi if lo is the smaller. If the bounds are swapped, what lies
  // outside counts: with 20 and 10, heights from 20 up and those below 10 pass, while 10 and 15
  // don't.
  struct {
    double lo, hi, height;
    bool expected;
  } const cases[] = {
      {10, 20, 10, true}, {10, 20, 19.999, true}, {10, 20, 20, false}, {10, 20, 9, false},  {20, 10, 25, true},
      {20, 10, 20, true}, {20, 10, 5, true},      {20, 10, 10, false}, {20, 10, 15, false},
  };
  for (auto const& test : cases)
    for (bool negate : {false, true}) {
      // The height is taken along up, so the 7s in x and y have no influence.
      GConditionCut const cut(GC_AntiParallel, up.data(), negate, test.lo, test.hi);
      EXPECT_EQ(cut.isSatisfied(viewing(VT_Plan, down, {7, 7, test.height})), test.expected != negate) << test.height;
      // A wrong direction, a 3D view, or a view that doesn't use the cut makes the plain condition
      // fail whatever the height, and so the negated one holds.
      EXPECT_EQ(cut.isSatisfied(viewing(VT_Plan, up, {7, 7, test.height})), negate);
      EXPECT_EQ(cut.isSatisfied(viewing(VT_3d, down, {7, 7, test.height})), negate);
      EXPECT_EQ(cut.isSatisfied(viewing(VT_Plan, down, {7, 7, test.height}, false)), negate);
    }
  EXPECT_FALSE(GConditionCut(GC_Equal, up.data(), false, 0, 9).isSatisfied(viewing(VT_Plan, up, {0, 0, 1})));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GCondition: Comparison type not applicable\n");
}

TEST_F(Conditions, CompareNumbersOfTheView) {
  GFilterTestData data(VT_Legend, nullptr, nullptr, false, ViewDetailLevel::Medium, nullptr, nullptr);
  data.setHiliteCode(HiliteCode_Prehilite);
  // Isn't part of the test data but shared by all conditions, hence the reset after the loop.
  GConditionBase::setViewModeType(GViewModeType(4));
  struct {
    GCType type;
    int value;
  } const cases[] = {{GCT_ViewType, VT_Legend}, {GCT_DetailLevel, 2}, {GCT_ViewMode, 4}, {GCT_HiliteCode, 2}};
  // Equal and unequal are both asked with the right number and with the next one, so a condition
  // that ignores its comparison or its number is noticed.
  for (auto const& test : cases) {
    EXPECT_TRUE(GConditionInt(test.type, GC_Equal, test.value).isSatisfied(data)) << test.type;
    EXPECT_FALSE(GConditionInt(test.type, GC_NotEqual, test.value).isSatisfied(data));
    EXPECT_FALSE(GConditionInt(test.type, GC_Equal, test.value + 1).isSatisfied(data));
    EXPECT_TRUE(GConditionInt(test.type, GC_NotEqual, test.value + 1).isSatisfied(data));
  }
  GConditionBase::setViewModeType(GViewModeType(0));
  EXPECT_EQ(host.takeReports(), "");

  // The data has no number for a view id. It reports that and answers 0, which then equals the 0
  // asked for.
  EXPECT_TRUE(GConditionInt(GCT_ViewId, GC_Equal, 0).isSatisfied(data));
  EXPECT_TRUE(
      host.takeReports().starts_with("Unexpected parameter type requested from GFilterTestData::getValue() at line "));
  // Order isn't a valid comparison for these numbers; the answer is false, with a report.
  EXPECT_FALSE(GConditionInt(GCT_ViewType, GC_Less, 99).isSatisfied(data));
  EXPECT_TRUE(host.takeReports().starts_with("Invalid GCondition at line "));
}

TEST_F(Conditions, ComparePointsWithTheBoundsOfTheView) {
  // Pairs of a point on a plane and the normal that points to the visible side.
  Arr<double[3]> const bounds = points({{0, 0, 0}, {1, 0, 0}, {10, 0, 0}, {-1, 0, 0}});  // 0 <= x <= 10
  GFilterTestData bounded, endless;
  bounded.setViewBoundaryPlanes(bounds);
  // Points on a plane count as inside. Without points there isn't one that lies inside, but also
  // none outside, so GC_All holds.
  struct {
    Arr<double[3]> points;
    bool one, all;
  } const cases[] = {
      {points({{0, 5, 5}, {10, 0, 0}}), true, true},
      {points({{-1, 0, 0}, {1, 0, 0}}), true, false},
      {points({{-1, 0, 0}, {11, 0, 0}}), false, false},
      {points({}), false, true},
  };
  for (auto const& test : cases) {
    GConditionClip const one(GC_AtLeastOne, test.points), all(GC_All, test.points);
    EXPECT_EQ(one.isSatisfied(bounded), test.one);
    EXPECT_EQ(all.isSatisfied(bounded), test.all);
    // A view without bounds hides nothing, so even points beyond 10 pass.
    EXPECT_TRUE(all.isSatisfied(endless));
  }
  EXPECT_FALSE(GConditionClip(GC_Equal, bounds).isSatisfied(bounded));
  EXPECT_TRUE(host.takeReports().starts_with("Invalid GCondition at line "));
}

TEST_F(Conditions, AskForTheSelectionOrOneView) {
  GFilterTestData data = inView(ElementId(5));
  EXPECT_TRUE(GConditionSelected(ElementId(5)).isSatisfied(data));
  EXPECT_FALSE(GConditionSelected(ElementId(6)).isSatisfied(data));
  // Being selected has no effect until the data is also said to know the selection; then it
  // satisfies the condition in a view with another id.
  data.setIsElementSelected(true);
  EXPECT_FALSE(GConditionSelected(ElementId(6)).isSatisfied(data));
  data.setKnowSelection(true);
  EXPECT_TRUE(GConditionSelected(ElementId(6)).isSatisfied(data));
  // An invalid id doesn't match data that has no view, though neither names one.
  EXPECT_FALSE(GConditionSelected(ElementId()).isSatisfied(GFilterTestData()));
}

TEST_F(Conditions, MoveWithTheirNode) {
  Trf turned;  // z becomes x, two units long, and all moves by 5
  turned.setToRotation({0, 1, 0}, std::acos(0.0));
  turned.scaleLeft(2);
  // Set after the scaling, so the 5 isn't doubled.
  turned.setTranslation({5, 0, 0});
  GConditionCut cut(GC_Parallel, up.data(), false, 1, 3);
  cut.transform(turned);
  double dir[3], range[2];
  ASSERT_TRUE(cut.getDirAndRange(dir, range));
  EXPECT_NEAR(dir[0], 1, 1e-12);
  // The range is carried along the new direction: 1 * 2 + 5 = 7 and 3 * 2 + 5 = 11.
  EXPECT_NEAR(range[0], 7, 1e-12);
  EXPECT_NEAR(range[1], 11, 1e-12);
  // Here dir merely serves as two numbers for a new range.
  cut.setRange(dir);
  // Either output is optional, so null leaves out the direction.
  cut.getDirAndRange(nullptr, range);
  EXPECT_EQ(range[0], dir[0]);

  GConditionDir plain(GC_Parallel, up.data(), false, false);
  // A condition on the direction has no range: setting one is reported, and asking for one returns
  // false.
  plain.setRange(range);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GCondition: setRange not implemented for this GCondition\n");
  EXPECT_FALSE(plain.getDirAndRange(dir, range));
  // Flattens the direction to zero length, which can't be made a unit vector.
  plain.transform(Trf(null, null, null, null));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GCondition: vecUnit() failed\n");
}

// Types and comparisons without a name print as ERROR, and a view type without one prints as its
// number, so dumping copes with values outside the enums.
TEST_F(Conditions, AreDumpedInOneLine) {
  EXPECT_EQ(dumped(GConditionInt(GCT_ViewType, GC_Equal, VT_RPlan)), "(GConditionInt, ==) (VTYPE, VT_RPlan) ");
  EXPECT_EQ(dumped(GConditionInt(GCT_ViewType, GC_NotEqual, VT_Elevation)), "(GConditionInt, !=) (VTYPE, 3) ");
  EXPECT_EQ(dumped(GConditionInt(GCT_DetailLevel, GC_Equal, 3)), "(GConditionInt, ==) (VSCALE, VDL_Fine) ");
  EXPECT_EQ(dumped(GConditionInt(GCType(99), GCComp(9), -7)), "(GConditionInt, ERROR) (ERROR, -7) ");
  EXPECT_EQ(dumped(GConditionCut(GC_ParOrAnti, up.data(), true, 1.5, 4)),
            "(GConditionCut, PARORANTI) negated  dir=(0, 0, 1) Range=[1.5, 4] ");
  EXPECT_EQ(dumped(GConditionSelected(ElementId(5))), "(GConditionSelected, ERROR) ");
}
