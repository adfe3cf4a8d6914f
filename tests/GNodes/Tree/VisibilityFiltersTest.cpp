/*
 * Checks how packed visibility words turn into filters, and what those filters mean for views.
 * Most expectations compare the conditions of a filter, written out as text; a few ask a filter
 * about a concrete view instead. The last test hangs a line under such a filter inside an element
 * and asks whether the element has a part that is not symbolic. That answer also depends on a
 * global debug mode, which the test has to put back.
 */
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GConditionSelected.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GFilter.h"
#include "GraphUtil/StyleTables/FamElemVisibility.h"
#include "gensrc/DebugModes.h"
#include "tests/GNodes/Tree/Conditions.h"
#include "tests/support/HostTest.h"

namespace {

class VisibilityFilters : public HostTest {};

double const x[3] = {1, 0, 0}, up[3] = {0, 0, 1};

// Tells a missing filter, "null", from a filter without conditions, which gives an empty string.
std::string conditions(Owner<GFilter> const& filter) { return filter ? conditions(*filter) : "null"; }

}

TEST_F(VisibilityFilters, OfFamilyElementsKeepToDetailLevels) {
  struct {
    // The bits 0x2000, 0x4000 and 0x8000 stand for coarse, medium and fine. One bit gives an
    // equality, two give an inequality with the missing level: 0xC000 is medium and fine, hence
    // not coarse. All three or none give no condition.
    int word;
    char const* expected;
  } const cases[] = {
      {0x2000, "(GConditionInt, ==) (VSCALE, VDL_Coarse) "},
      {0x4000, "(GConditionInt, ==) (VSCALE, VDL_Medium) "},
      {0x8000, "(GConditionInt, ==) (VSCALE, VDL_Fine) "},
      {0xC000, "(GConditionInt, !=) (VSCALE, VDL_Coarse) "},
      {0xA000, "(GConditionInt, !=) (VSCALE, VDL_Medium) "},
      {0x6000, "(GConditionInt, !=) (VSCALE, VDL_Fine) "},
      {0xE000, ""},
      {0, ""},
  };
  for (auto const& test : cases)
    EXPECT_EQ(conditions(FamElemVisibility(test.word).createDetailLevelOnlyGFilter()), test.expected)
        << std::hex << test.word;
}

TEST_F(VisibilityFilters, OfFamilyElementsKeepToDirections) {
  // The words with 0xE000 allow all detail levels, so their filters show no VSCALE condition;
  // those with 0x2000 are limited to coarse.
  FamElemVisibility const fromTheSide(0xE02A), inPlan(0x200A), symbolic(0x2000), onlyWhenCut(0xE040);
  EXPECT_EQ(conditions(fromTheSide.createProjGFilterForGeom(false)),
            "(GConditionDir, PARORANTI) negated  dir=(0, 1, 0) ");
  EXPECT_EQ(conditions(fromTheSide.createProjGFilterForGeom(true)), "");
  EXPECT_EQ(conditions(symbolic.createViewDirSpecificGFilter(x)),
            "(GConditionDir, PARORANTI) non-negated  dir=(1, 0, 0) (GConditionInt, ==) (VSCALE, VDL_Coarse) ");
  // Here the caller chooses the comparison, where the function above settles on parallel or
  // antiparallel. The range 1 to 2 goes unused unless the word asks for a cut, as the next one
  // does.
  EXPECT_EQ(conditions(symbolic.createViewDirSpecificGFilterInSym(x, GC_Parallel, 1, 2)),
            "(GConditionDir, PARALLEL) non-negated  dir=(1, 0, 0) (GConditionInt, ==) (VSCALE, VDL_Coarse) ");
  EXPECT_EQ(conditions(onlyWhenCut.createViewDirSpecificGFilterInSym(up, GC_AntiParallel, 1, 2)),
            "(GConditionCut, ANTIPARALLEL) non-negated  dir=(0, 0, 1) Range=[1, 2] ");

  // Uncut and cut graphics take turns as the cut plane moves.
  Owner<GFilter> const uncut = inPlan.createProjGFilterForGeom(false),
                       cut = inPlan.createCutGFilterForGeom(true, uncut.get(), 0, 10);
  // The range includes its start and excludes its end: 0 and 9 cut, -1 and 10 do not. At each
  // height exactly one of the two filters passes.
  for (double height : {-1, 0, 9, 10}) {
    GFilterTestData plan = viewing(VT_Plan, XYZ(up), {0, 0, height});
    // The word has the coarse bit only, so the view is given the level that suits it.
    plan.setViewDetailLevel(ViewDetailLevel::Coarse);
    bool const isCut = height == 0 || height == 9;
    EXPECT_EQ(cut->isGoodView(plan), isCut) << height;
    EXPECT_EQ(uncut->isGoodView(plan), !isCut) << height;
  }
  EXPECT_EQ(conditions(fromTheSide.createCutGFilterForGeom(false, nullptr, 0, 10)),
            "(GConditionCut, ANTIPARALLEL) non-negated  dir=(0, 0, 1) Range=[0, 10] ");
}

TEST_F(VisibilityFilters, OfWrongKindsOfWordsAreReported) {
  FamElemVisibility const undefined, model(true), symbolic(false);
  // Words of the wrong kind still yield a filter, not null, so callers can go on after the report.
  EXPECT_EQ(conditions(symbolic.createProjGFilterForGeom(false)), "");
  EXPECT_EQ(conditions(undefined.createCutGFilterForGeom(true, nullptr, 0, 1)), "");
  EXPECT_EQ(conditions(undefined.createDetailLevelOnlyGFilter()), "");
  EXPECT_NE(conditions(model.createViewDirSpecificGFilter(x)), "");
  EXPECT_NE(conditions(model.createViewDirSpecificGFilterInSym(x, GC_Parallel, 0, 1)), "");
  // Taken once after all calls, so the order and the number of the reports count too.
  EXPECT_EQ(host.takeReports(),
            "5 GraphUtil/GeomVisibility: Not a model visibility\n"
            "8 GraphUtil/GeomVisibility: Vis is undefined\n"
            "8 GraphUtil/GeomVisibility: Not a model visibility\n"
            "8 GraphUtil/GeomVisibility: Not a model visibility\n"
            "5 GraphUtil/GeomVisibility: Not a model visibility\n");
}

TEST_F(VisibilityFilters, OfExtrusionsPassKindsOfViews) {
  // No view can be a plan and not a plan, so this pair of conditions blocks all of them.
  std::string const never = "(GConditionInt, ==) (VTYPE, VT_Plan) (GConditionInt, !=) (VTYPE, VT_Plan) ";
  struct {
    // The low four bits choose kinds of views, the next three detail levels. 125 is 0x7D and lacks
    // bit 2, so only VT_RPlan is ruled out; 0x70 has no kind and 0xF no level, so neither is ever
    // shown.
    int word;
    std::string expected;
  } const cases[] = {
      {125, "(GConditionInt, !=) (VTYPE, VT_RPlan) "},
      {0x70, never},
      {0xF, never},
      {0x12,
       "(GConditionInt, !=) (VTYPE, VT_Plan) (GConditionInt, !=) (VTYPE, 3) (GConditionInt, !=) (VTYPE, VT_3d) "
       "(GConditionInt, ==) (VSCALE, VDL_Coarse) "},
  };
  for (auto const& test : cases)
    EXPECT_EQ(conditions(ExtrusionElemVisibility(test.word).createFilter(true)), test.expected) << test.word;
  // Everything is allowed, so no filter is needed; with false the caller gets an empty one to
  // attach nodes to.
  EXPECT_EQ(conditions(ExtrusionElemVisibility(127).createFilter(true)), "null");
  EXPECT_EQ(conditions(ExtrusionElemVisibility(127).createFilter(false)), "");
}

TEST_F(VisibilityFilters, DecideWhetherAnElementIsSymbolic) {
  XYZ const ends[2] = {{0, 0, 0}, {1, 0, 0}};
  struct {
    int word;
    // 0x77 lacks bit 8, the one for 3D views, and counts as symbolic; 0x78 and 0x18 have it.
    bool alwaysShown, isSymbolic;
  } const cases[] = {{0x77, false, true}, {0x78, false, false}, {0x18, false, false}, {0x77, true, false}};
  for (auto const& test : cases) {
    DebugModes::DontSkipSymbolicInstancesIn3dViews.set(test.alwaysShown);
    GElement element;
    Owner<GFilter> filter = ExtrusionElemVisibility(test.word).createFilter(false);
    filter->attachSubNode(new GLine(ends, -1), -1);
    // release() gives up ownership, so the Owner does not delete a node that now hangs in the
    // element.
    element.attachSubNode(filter.release(), -1);
    EXPECT_EQ(element.hasNonSymbolicPart(), !test.isSymbolic && !test.alwaysShown) << std::hex << test.word;
  }

  // The last row switched this global mode on, and it would distort the checks below.
  DebugModes::DontSkipSymbolicInstancesIn3dViews.set(false);
  // Some 3D view will look that way, or show it selected.
  double const up[3] = {0, 0, 1};
  for (bool const isForPlans : {false, true}) {
    GElement element;
    GFilter* const filter = new GFilter;
    filter->addDirCondition(GCT_Hemisphere, GC_Parallel, up, false);
    filter->addCondition(new GConditionSelected(ElementId(5)));
    // A condition on plans rules out 3D views altogether, which makes the line symbolic.
    if (isForPlans) filter->addCondition(GCT_ViewType, GC_Equal, VT_Plan);
    filter->attachSubNode(new GLine(ends, -1), -1);
    element.attachSubNode(filter, -1);
    EXPECT_EQ(element.hasNonSymbolicPart(), !isForPlans);
  }
}
