/*
 * Tests filters, which own a list of conditions and pass a view that satisfies all of them.
 * Conditions are added, copied, moved and stored, and old stored forms are built by editing the
 * data of a current object before it is read again. Further tests follow the test data that
 * conditions ask, through detail levels and transforms, and two related nodes, the tag and the
 * link filter. Lists of conditions are compared by their dumps.
 */
#include "GNodes/Tree/GConditionClip.h"
#include "GNodes/Tree/GConditionCut.h"
#include "GNodes/Tree/GConditionInt.h"
#include "GNodes/Tree/GConditionSelected.h"
#include "GNodes/Tree/GFilter.h"
#include "GNodes/Tree/GGTag.h"
#include "GNodes/Tree/GLinkFilter.h"
#include "GraphUtil/Styles/GraphicOverrides.h"
#include "tests/GNodes/Tree/Conditions.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/DamagedData.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestView.h"

// An application's own measuring; the library has no such class.
class GViewOutliner {
public:
  // The class can pass the key itself, so the tests can ask for what the filter shows to this
  // friend alone.
  static bool isWithoutHeight(GFilter const& filter) {
    return filter.verticalExtentUndefined(FriendOf<GViewOutliner>());
  }
};

namespace {

class Filter : public HostTest {
protected:
  // The message of a failed assertion; lines move
  void expectCrash(std::string const& text) { EXPECT_TRUE(host.takeReports().starts_with(text + " at line ")) << text; }
};

double const up[3] = {0, 0, 1}, null[3] = {};

// One condition of each kind
void addAllKinds(GFilter& filter) {
  // The filter takes over the conditions made here. Tests below rely on there being five, and on
  // the bounds 4 and 8 of the cut.
  filter.addCondition(new GConditionInt(GCT_DetailLevel, GC_NotEqual, 1));
  filter.addCondition(new GConditionDir(GC_SameHemisphere, up, true, false));
  filter.addCondition(new GConditionCut(GC_Parallel, up, false, 4, 8));
  filter.addCondition(new GConditionClip(GC_All, points({{1, 2, 3}, {4, 5, 6}})));
  filter.addCondition(new GConditionSelected(ElementId(77)));
}

}

TEST_F(Filter, PassesViewsThatSatisfyAllConditions) {
  GFilter filter;
  GFilterTestData const plan = viewing(VT_Plan, {0, 0, 1}), ceiling = viewing(VT_RPlan, {0, 0, 1});
  // Without conditions nothing can fail, so an empty filter passes the plan.
  EXPECT_TRUE(filter.isGoodView(plan) && !filter.hasAnyConditions() && !GViewOutliner::isWithoutHeight(filter));
  filter.addCondition(GCT_ViewType, GC_Equal, VT_Plan);
  EXPECT_TRUE(filter.isGoodView(plan) && !filter.isGoodView(ceiling) && GViewOutliner::isWithoutHeight(filter));
  // Contradicts the first condition, so that no view type can satisfy both.
  filter.addCondition(GCT_ViewType, GC_NotEqual, VT_Plan);
  EXPECT_FALSE(filter.isGoodView(plan) || filter.isGoodView(ceiling));
  // Stands behind conditions that fail already, and isGoodView stops at the first failure.
  filter.addCondition(GCT_ViewType, GC_Less, 0);  // would be reported if it were asked
  EXPECT_FALSE(filter.isGoodView(plan));

  filter.nukeConditions();
  filter.addCondition(GCT_ViewType, GC_NotEqual, VT_Plan);
  // Demanding a plan leaves the height undefined; merely excluding plans doesn't.
  EXPECT_FALSE(GViewOutliner::isWithoutHeight(filter));
}

TEST_F(Filter, MakesConditionsOfMostTypes) {
  GFilter filter;
  // Null is ignored and adds nothing to the list.
  filter.addCondition(nullptr);
  filter.addCondition(GCT_ViewMode, GC_Equal, 3);
  filter.addDirCondition(GCT_Direction, GC_NotEqual, up, true);
  // For hemispheres parallel and antiparallel become the same and the opposite hemisphere, and the
  // conditions come out not negated although true is passed.
  filter.addDirCondition(GCT_Hemisphere, GC_Parallel, up, true);
  filter.addDirCondition(GCT_Hemisphere, GC_AntiParallel, up, true);
  EXPECT_EQ(conditions(filter),
            "(GConditionInt, ==) (VMODETYPE, 3) (GConditionDir, !=) negated  dir=(0, 0, 1) "
            "(GConditionDir, SAME_HEMISPHERE) non-negated  dir=(0, 0, 1) (GConditionDir, OPPOSITE_HEMISPHERE) "
            "non-negated  dir=(0, 0, 1) ");
  EXPECT_EQ(host.takeReports(), "");
  // This overload doesn't make conditions on the detail level. The call is reported and the list
  // stays at four, as it does for a hemisphere that is parallel or anti.
  filter.addCondition(GCT_DetailLevel, GC_Equal, 2);
  expectCrash("Unimplemented GCondition");
  filter.addDirCondition(GCT_Hemisphere, GC_ParOrAnti, up, false);
  expectCrash("Unexpected hemisphere GCondition");
  EXPECT_EQ(filter.getConditions().size(), 4);
  filter.addDirCondition(GCT_Direction, GC_Parallel, null, false);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GCondition: vecUnit() failed\n");
}

TEST_F(Filter, HasConditionsOfItsOwn) {
  GFilter filter;
  std::string expected;
  {
    // The source is destroyed at the end of the block, so shared conditions would be left dangling
    // when the filter is dumped below.
    GFilter source;
    addAllKinds(source);
    expected = conditions(source);
    filter.addCondition(GCT_ViewType, GC_Equal, VT_Plan);
    // Replaces the view type condition added above; the result is the source's list alone.
    filter.assignGConditions(&source);
    EXPECT_NE(filter.getConditions()[0].get(), source.getConditions()[0].get());
  }
  // Assigning a filter to itself must not clear the list before it is copied.
  filter.assignGConditions(&filter);
  EXPECT_EQ(conditions(filter), expected);

  filter.attachSubNode(new GFilter, -1);
  std::string const text = dumped(filter);
  // The conditions come on one line after their number, ahead of the subnodes, which are indented
  // further.
  EXPECT_NE(text.find("\n  5 condition(s): " + expected + "\n    GFilter Tag"), std::string::npos) << text;

  // The cut of 4 to 8 is measured along z and moves up to 14 to 18.
  Trf raised(XYZ(0, 0, 10));
  filter.transformConditions(raised);
  EXPECT_NE(conditions(filter).find("Range=[14, 18]"), std::string::npos);
}

TEST_F(Filter, IsStoredWithItsConditions) {
  GFilter filter;
  addAllKinds(filter);
  filter.setTag(5);
  filter.attachSubNode(new GGTag, -1);
  gfx::StoredData data = gfx::storeObject(filter);
  Owner<GNode> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  // Comparing the stored forms covers the tag, the conditions and the subnode at once.
  EXPECT_EQ(gfx::storeObject(*read), data);

  // A class that the reader doesn't know costs just that condition. Reading succeeds, the other
  // four remain, and a report is left.
  data.part("GConditionSelected").className = "GConditionOfTomorrow";
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(static_cast<GFilter&>(*read).getConditions().size(), 4);
  EXPECT_NE(host.takeReports(), "");

  // Uses the filters that come out of damaged data in the ways that touch their conditions:
  // asking, moving, copying and dumping. Getting through without a crash is the test.
  int const numRead = useDamaged(filter, [](GFilter& damaged) {
    damaged.isGoodView(viewing(VT_Plan, {0, 0, 1}));
    damaged.transformConditions(Trf(XYZ(1, 2, 3)));
    GFilter copy;
    copy.assignGConditions(&damaged);
    dumped(copy);
  });
  // Without a lower bound the test would also succeed if no damaged filter could be read.
  EXPECT_GT(numRead, 100);
}

TEST_F(Filter, ReadsFourOldConditions) {
  // Of the four records two become conditions. Type 1 with comparison 3 becomes the view type
  // equal to 2, VT_RPlan, and type 4 with comparison 6 the parallel direction. Types 0 and 6 give
  // none and are left out of the list.
  struct {
    int type, comp, test;
    double const* dir;
    int version;
  } const records[4] = {{1, 3, 2, null, 2}, {4, 6, 0, null, 1}, {0, 3, 2, null, 2}, {6, 3, 2, null, 2}};
  gfx::StoredList list(4);
  for (int i = 0; i < 4; ++i) {
    gfx::StoredPart part{"GCondition", records[i].version, {}};
    part.set("m_dir", null);
    part.set("m_type", records[i].type);
    part.set("m_comp", records[i].comp);
    part.set("m_test", records[i].test);
    // Records of version 1 lack this member, so the direction condition read from one isn't
    // negated.
    if (part.version > 1) part.set("m_negateDirCondition", true);
    list[std::size_t(i)].content = gfx::StoredObject{part};
  }
  gfx::StoredData data = gfx::storeObject(GFilter());
  gfx::StoredPart& part = data.part("GFilter");
  // The list is taken from m_conditions for this version, so the member that holds it today is
  // removed.
  part.version = 2;
  part.remove("m_oConditions");
  part.setValue("m_conditions", {list});
  Owner<GFilter> filter;
  ASSERT_EQ(gfx::readObject(data, &filter), ErrNone);
  EXPECT_EQ(conditions(*filter),
            "(GConditionInt, ==) (VTYPE, VT_RPlan) (GConditionDir, PARALLEL) non-negated  dir=(0, 0, 0) ");
}

TEST_F(Filter, ReadsConditionsOfOldClasses) {
  struct {
    char const* name;
    char const* member;
    char const* read;
  } const cases[] = {
      {"GConditionViewType", "m_test", "(GConditionViewType, ==) (VTYPE, VT_RPlan) "},
      {"GConditionVModeType", "m_viewModeType", "(GConditionVModeType, ==) (VMODETYPE, 2) "},
      {"GConditionViewDetailLevel", "m_detailLevel", "(GConditionViewDetailLevel, ==) (VSCALE, VDL_Medium) "},
  };
  for (auto const& test : cases) {
    // The base part holds no type and the value 0, so what is dumped below must come from the part
    // of the old class.
    gfx::StoredData data = gfx::storeObject(GConditionInt(GCT_None, GC_Equal, 0));
    data.objects[0].push_back({test.name, 1, {}});
    data.part(test.name).set(test.member, 2);
    Owner<GConditionBase> read;
    ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
    EXPECT_EQ(dumped(*read), test.read);
    // The old class lasts only until the condition is cloned; the clone is a plain GConditionInt
    // with the same content.
    EXPECT_STREQ(read->clone()->debugGetClassName(), "GConditionInt");
    data = gfx::storeObject(*read);  // today's version keeps what it has
    // The part now has today's version, for which its own member is no longer read. Changing it to
    // 1 therefore leaves the condition as it was.
    data.part(test.name).set(test.member, 1);
    ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
    EXPECT_EQ(dumped(*read), test.read);
  }

  gfx::StoredData data = gfx::storeObject(GConditionDir(GC_Parallel, up, true, false));
  // This part has no members. The comparison and the negation are in the GConditionDir part and
  // survive the clone.
  data.objects[0].push_back({"GConditionHemisphere", 2, {}});
  Owner<GConditionBase> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(dumped(*read->clone()), "(GConditionDir, PARALLEL) negated  dir=(0, 0, 1) ");
}

TEST_F(Filter, TurnsOldCutConditionsUpwards) {
  double const down[3] = {0, 0, -1};
  // Version 1 turns a direction that points down to point up and swaps parallel for antiparallel
  // to match, while the end of the range stays 2. Version 2 is read as it is.
  for (int version : {1, 2}) {
    gfx::StoredData data = gfx::storeObject(GConditionCut(GC_Parallel, down, false, 1, 2));
    data.part("GConditionCut").version = version;
    Owner<GConditionBase> read;
    ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
    EXPECT_EQ(read->getGCComp(), version == 1 ? GC_AntiParallel : GC_Parallel);
    double dir[3], range[2];
    read->getDirAndRange(dir, range);
    EXPECT_EQ(dir[2], version == 1 ? 1 : -1);
    EXPECT_EQ(range[1], 2);
  }
}

TEST_F(Filter, TestDataKeepsTheDetailLevelOfTheView) {
  CategoryTable* const table = new CategoryTable;
  table->addCategory(1);
  // Style 10 belongs to category 1, whose level is overridden below. Style 11 is not in the table.
  table->addStyle(10, 1, GStyleType_Projection, GStyle());
  StyleSettings const styles = makeStyleSettings(table);
  GraphicOverrides overrides;
  overrides.setDetailLevel(ElementId(1), ViewDetailLevel::Fine, styles);

  GFilterTestData data(VT_Plan, nullptr, nullptr, false, ViewDetailLevel::Coarse, &overrides, &styles);
  GGroup node;
  struct {
    int style, level;
  } const cases[] = {{10, ViewDetailLevel::Fine}, {11, ViewDetailLevel::Coarse}, {-1, ViewDetailLevel::Coarse}};
  for (auto const& test : cases) {
    node.setGStyleId(ElementId(test.style));
    // Each reset starts from the level of the view and not from the last result, or the Coarse
    // expected after style 10 would still be Fine.
    data.resetDetailLevel(&node);
    EXPECT_EQ(data.getViewDetailLevel(), test.level) << test.style;
  }
  // A category can be given directly instead of a node; null brings back the level of the view.
  data.resetDetailLevel(ElementId(1));
  EXPECT_EQ(data.getValue(GCT_DetailLevel), ViewDetailLevel::Fine);
  data.resetDetailLevel(nullptr);
  EXPECT_EQ(data.getValue(GCT_DetailLevel), ViewDetailLevel::Coarse);
}

TEST_F(Filter, TestDataFollowsTransforms) {
  double const origin[3] = {1, 2, 3};
  GFilterTestData data;
  EXPECT_FALSE(data.getViewDir() || data.getCutPlaneOrigin() || data.getDirection(nullptr, nullptr));
  data.setViewDir(up, origin);
  // Shifts the origin from 3 to 13 in z, while the direction, being a vector, stays.
  data.transform(Trf(XYZ(0, 0, 10)));
  Owner<GFilterTestData> const copy = data.copy();
  double dir[3], moved[3];
  ASSERT_TRUE(copy->getDirection(dir, moved));
  EXPECT_EQ(XYZ(dir), XYZ(0, 0, 1));
  EXPECT_EQ(XYZ(moved), XYZ(1, 2, 13));
  // An origin alone isn't enough: without a direction getDirection fails.
  data.setViewDir(nullptr, origin);
  EXPECT_FALSE(data.getDirection(dir, moved));

  // A draw takes both from its view, wherever that has descended to.
  TestView view(12, {0, -1, 0}, {0, 0, 1});
  data.initCutPlaneOrigin(origin);
  for (int level : {0, 1, 2}) {
    if (level) view.pushLocalTrf(Trf(XYZ(0, 0, 10)), 1, false, ScaleControl_Sheet);
    // Called twice to show that update starts from the initial origin. If the shifts added up, the
    // second call would move it again.
    data.update(view);
    data.update(view);
    ASSERT_TRUE(data.getDirection(dir, moved));
    EXPECT_EQ(XYZ(dir), XYZ(0, -1, 0));
    // The origin is expressed in the local coordinates, so a push by 10 lowers it: 3, -7, -17.
    EXPECT_EQ(XYZ(moved), XYZ(1, 2, 3 - 10 * level));
  }
}

TEST_F(Filter, TagKeepsItsTestPoint) {
  GGTag tag;
  EXPECT_TRUE(tag.shouldCheckVisibility() && tag.getVisibleType() == VisType_Tag);
  double const point[3] = {1, 2, 3};
  tag.setModelTestPoint(point);
  tag.setSelectByModelTestPoint(true);
  tag.setDetail(true);
  EXPECT_FALSE(tag.shouldCheckVisibility());
  Owner<GGTag> read;
  ASSERT_EQ(gfx::readObject(gfx::storeObject(tag), &read), ErrNone);
  EXPECT_EQ(XYZ(read->getModelTestPoint()), XYZ(point));
  // The use of the point was not set directly; it came with the setters above and is stored too.
  EXPECT_TRUE(read->getSelectByModelTestPoint() && read->getUseModelTestPoint());
  read->setDetail(false);
  read->setUseModelTestPoint(false);
  // Stays false although detail and the use of the point are both off again.
  EXPECT_FALSE(read->shouldCheckVisibility());
}

TEST_F(Filter, LinkFilterWrapsOneNode) {
  GLinkFilter link;
  // The single place counts even while it is empty.
  EXPECT_EQ(link.numSubNodes(), 1);
  EXPECT_EQ(link.getSubNode(0), nullptr);
  EXPECT_EQ(dumped(link), "Link Filter\n");
  GNode* const tag = new GGTag;
  link.attachSubNode(new GGroup);
  // Takes the place of the group attached before.
  link.attachSubNode(tag);
  // The link owns the tag already. Attaching it again throws, and the tag stays where it was.
  EXPECT_THROW(link.attachSubNode(tag), DualOwnership);
  EXPECT_EQ(link.getLinkFilterSubNode(), tag);

  gfx::StoredData const data = gfx::storeObject(link);
  Owner<GLinkFilter> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(gfx::storeObject(*read), data);

  EXPECT_EQ(host.takeReports(), "");
  // An index beyond the one place is reported, but still gives the node.
  EXPECT_EQ(link.getSubNode(1), tag);
  EXPECT_TRUE(host.takeReports().starts_with("Assertion failed: line "));
  // The ownership passes to the temporary result, so tag must not be used after this statement.
  EXPECT_EQ(link.detachSubNode(tag).get(), tag);
  EXPECT_EQ(link.getLinkFilterSubNode(), nullptr);
}
