/*
 * Tests how one walk of a GOutliner serves several accumulators, and which boxes end up in nodes
 * and elements. An accumulator has its own visibility mask, exclusions, filter data, box and flag
 * for screen graphics, reached by index; index 0 belongs to the outliner from the start. Settings
 * go in before traverse(), results come from getOutline() afterwards, and a walk extends the box
 * already there until resetOutline(). computeOutline() and computeAndSetBBox() do the whole round
 * for one node in a single call.
 */
#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GCurveDisplayOffset.h"
#include "GNodes/Curves/GPolyLine.h"
#include "GNodes/Tree/GLinkFilter.h"
#include "Standard/GraphicsHigherDLLAccess.h"
#include "gensrc/DebugModes.h"
#include "platform/objects/MemberList.h"
#include "tests/GraphUtil/Outlines/Outlines.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestTexts.h"

namespace {

// Its own address serves as a view that differs from null; the tests only pass it on and compare
// it.
DBView const* const someView = reinterpret_cast<DBView const*>(&someView);

// Turns down nodes with one tag. The walk doesn't collect what a rejected node holds either, so
// tagging a group or filter drops its contents for that accumulator.
class WithoutTag : public GOutlinerExclusionMgr {
public:
  explicit WithoutTag(int tag) : m_tag(tag) {}
  bool acceptsNode(GNode const& node) const override { return node.getTag() != m_tag; }
private:
  int m_tag;
};

// Shows what an outliner keeps to itself
class OpenAccumulator : public GOutlinerAccumulator {
public:
  // The destructor writes through isGone, so the flag must outlive the accumulator. This is how a
  // test sees that the outliner deletes what it was given.
  explicit OpenAccumulator(bool& isGone) : m_isGone(isGone) {}
  ~OpenAccumulator() override { m_isGone = true; }
  void drawLine(double const* p0, double const* p1, double const* params) override {
    // Noted while a line arrives, because the depth is back at 0 once the walk ends.
    deepest = std::max(deepest, getInside());
    GOutlinerAccumulator::drawLine(p0, p1, params);
  }
  void drawPoint(double const*) override { ADD_FAILURE() << "a line's ends aren't points of their own"; }
  using GOutlinerAccumulator::getInside;
  using GOutlinerAccumulator::isSuspended;
  int deepest = 0;
private:
  bool& m_isGone;
};

// Returns the node so that the call can stand inside a list for fill().
GNode* tagged(int tag, GNode* node) {
  node->setTag(tag);
  return node;
}

// Points at x = 0, 1 and so on to numPoints - 1, so chain(25) ends at x = 24. Whoever calls it has
// to hand the new node to an owner.
GPolyLine* chain(int numPoints) {
  Arr<XYZ> points;
  for (int i = 0; i < numPoints; ++i) points.append(XYZ(i, 0, 0));
  GPolyLine* const polyLine = new GPolyLine;
  polyLine->setCoord(points);
  return polyLine;
}

}

TEST_F(Outlines, TellWhetherThereIsAnythingToSee) {
  GGroup group;
  // This value and the box below differ from what the calls should give, which reveals what they
  // write: with nothing to see the box stays untouched, but the flag is still set to false.
  bool ignoreBBox = true;
  Outline box(XYZ(7, 7, 7), XYZ(8, 8, 8));
  EXPECT_FALSE(GOutliner::computeOutline(&group, nullptr, &box, nullptr, &ignoreBBox));
  EXPECT_FALSE(GOutliner::computeOutline(nullptr, nullptr, &box));
  EXPECT_TRUE(isBox(box, {7, 7, 7}, {8, 8, 8}));
  EXPECT_FALSE(ignoreBBox);

  fill(&group,
       {tagged(1, lineFromTo({0, 5, 0}, {1, 0, 0})), fill(new GGroup, {tagged(2, lineFromTo({0, 0, -3}, {0, 9, 0}))})});
  EXPECT_TRUE(GOutliner::computeOutline(&group, nullptr, &box));
  // The result replaces the old box instead of extending it, or the high corner would still reach
  // 8 in x and z.
  EXPECT_TRUE(isBox(box, {0, 0, -3}, {1, 9, 0}));
  EXPECT_TRUE(GOutliner::computeOutline(&group, nullptr, nullptr));

  group.getSubNode(0)->setVisibleType(VisType_Never);
  EXPECT_TRUE(isBox(measure(group), {0, 0, -3}, {0, 9, 0}));
  WithoutTag const exclusions(2);
  // The first line is never visible now and the second has the excluded tag, so nothing is left.
  EXPECT_FALSE(GOutliner::computeOutline(&group, nullptr, &box, &exclusions));
}

TEST_F(Outlines, FollowTheViewWhenTheApplicationKnowsIt) {
  // Hides nodes with tag 1, but in someView alone. It takes effect while an instance exists;
  // without one, the first pass of the loop, the long line still counts and x reaches 9.
  struct Application : DLLAccess_HaldorFoundation {
    bool isNodeVisible(GNode const& node, DBView const* view) override {
      return view != someView || node.getTag() != 1;
    }
    bool polygonsOverlap(Arr<double[2]> const&, Arr<double[2]> const&) override { return false; }
    bool usesStylePenSizing(DBView const*) override { return false; }
    Selection* copySelection(Selection const*) override { return nullptr; }
    void freeSelection(Selection*) override {}
  };
  GRep element;
  fill(&element, {tagged(1, lineFromTo({0, 0, 0}, {9, 0, 0})), lineFromTo({0, 0, 0}, {1, 1, 1})});
  double box[2][3];
  for (bool isPresent : {false, true}) {
    std::optional<Application> application;
    if (isPresent) application.emplace();
    element.setBBox(someView);
    element.getBBox(box);
    EXPECT_EQ(box[1][0], isPresent ? 1 : 9);
  }
}

TEST_F(Outlines, OfSeveralAccumulatorsComeFromOneWalk) {
  GGroup group;
  GNode* const secret = fill(new GGroup, {lineFromTo({0, 0, 0}, {5, 0, 0})});
  secret->setVisibleType(VisType_Secret);
  GNode* const cleaned = lineFromTo({0, 0, 0}, {0, 2, 0});
  cleaned->setVisibleType(VisType_Cleaned);  // counts as ordinary
  fill(&group, {secret, cleaned});

  bool isGone = false;
  {
    GOutliner outliner;
    OpenAccumulator* const second = new OpenAccumulator(isGone);
    EXPECT_EQ(outliner.addAccumulator(second), 1);
    // Mask 1 makes the second accumulator skip the secret group and with it the line to x = 5.
    outliner.setTraverseVisTypes(1, 1);
    outliner.traverse(group);
    EXPECT_TRUE(isBox(outliner.getOutline(0), {0, 0, 0}, {5, 2, 0}));
    EXPECT_TRUE(isBox(outliner.getOutline(1), {0, 0, 0}, {0, 2, 0}));
    // Entering and leaving must balance even though this accumulator skipped a group on the way,
    // or the next walk would start at a wrong depth.
    EXPECT_TRUE(second->deepest == 1 && second->getInside() == 0 && !second->isSuspended());

    group.setVisibleType(VisType_Secret);  // only the first takes it now; the other has exactly what it had
    outliner.traverse(group);
    EXPECT_TRUE(isBox(outliner.getOutline(1), {0, 0, 0}, {0, 2, 0}));

    Outline const start(XYZ(-1, -1, -1), XYZ(0, 0, 0));
    // Raised just to show that resetOutline() clears it along with the box.
    outliner.setIgnoreBBoxBecauseOfScreenGraphics(true, 0);
    outliner.resetOutline(&start, 0);
    EXPECT_FALSE(outliner.ignoreBBoxBecauseOfScreenGraphics(0));
    outliner.traverse(group);
    // The low corner comes from the start box and the high one from the nodes.
    EXPECT_TRUE(isBox(outliner.accruedOutline(0), {-1, -1, -1}, {5, 2, 0}));
    outliner.resetOutline(nullptr, 0);
    EXPECT_TRUE(isEmpty(outliner.getOutline(0)));
  }
  EXPECT_TRUE(isGone);
}

TEST_F(Outlines, HoldOnlyWhatTheirOwnAccumulatorTakes) {
  auto* const filter = new GLinkFilter;
  filter->attachSubNode(lineFromTo({0, 0, 0}, {5, 0, 0}));
  auto* const offset = new GCurveDisplayOffset(lineFromTo({0, 0, 0}, {0, 6, 0}), nullptr, nullptr);
  EXPECT_NE(host.takeReports(), "");  // it lies on no face
  GText* const note = makeText("Hall").release();
  // Such text has no fixed size in the model, so it raises the flag checked at the end. The second
  // accumulator excludes it and keeps its flag down.
  note->setTextFixedScreenSize(TextSize_Screen);
  note->setCoord(XYZ(1, 1, 0).data());
  GGroup group;
  fill(&group, {tagged(7, filter), tagged(7, offset), tagged(7, new GScreenPlacer), tagged(7, note),
                lineFromTo({0, 0, 0}, {1, 1, 1})});
  WithoutTag const exclusions(7);
  GOutliner outliner;
  auto* const second = new GOutlinerAccumulator;
  second->setExclusionMgr(&exclusions);
  outliner.addAccumulator(second);
  outliner.traverse(group);
  // x = 5 comes from inside the link filter, y = 6 from the curve in the offset and z = 1 from the
  // untagged line.
  EXPECT_TRUE(isBox(outliner.getOutline(0), {0, 0, 0}, {5, 6, 1}));
  EXPECT_TRUE(isBox(outliner.getOutline(1), {0, 0, 0}, {1, 1, 1}));
  EXPECT_TRUE(outliner.ignoreBBoxBecauseOfScreenGraphics(0));
  EXPECT_FALSE(outliner.ignoreBBoxBecauseOfScreenGraphics(1));
}

TEST_F(Outlines, SurviveWrongIndicesAndASixthAccumulator) {
  GOutliner outliner;
  for (int i = 1; i < 5; ++i) EXPECT_EQ(outliner.addAccumulator(new GOutlinerAccumulator), i);
  // A refused accumulator stays with the caller, so this one can live on the stack, unlike the
  // accepted ones, which the outliner deletes.
  GOutlinerAccumulator sixth;
  EXPECT_EQ(outliner.addAccumulator(&sixth), -1);
  std::string const warning = "8 GraphUtil/GOutliner: Invalid accumulator index\n";
  EXPECT_EQ(host.takeReports(), warning);

  // A wrong index still yields an outline that can be written to, but the point must not turn up
  // in the next answer.
  outliner.accruedOutline(5).addPoint(XYZ(1, 1, 1).data());
  EXPECT_TRUE(isEmpty(outliner.getOutline(-1)));
  outliner.resetOutline(nullptr, 5);
  outliner.setTraverseVisTypes(1, 5);
  outliner.setGFilterTestData(nullptr, 5);
  outliner.setIgnoreBBoxBecauseOfScreenGraphics(true, 5);
  EXPECT_FALSE(outliner.ignoreBBoxBecauseOfScreenGraphics(5));
  std::string seven;
  // One warning for each of the seven calls above, whether it reads or writes.
  for (int i = 0; i < 7; ++i) seven += warning;
  EXPECT_EQ(host.takeReports(), seven);
}

TEST_F(Outlines, KnowAllKindsOfVisibility) {
  // Types 0 to 8 get the bit with their own number, so type 3 gives 8. Types 9 and 10 count as
  // ordinary and share the bit of type 0.
  std::uint32_t const expected[] = {1, 2, 4, 8, 16, 32, 64, 128, 256, 1, 1};
  for (int type = 0; type <= 10; ++type)
    EXPECT_EQ(GOutlinerVisTypeMask::convertToMask(VisibleType(type)), expected[type]);
  // An unknown type gets the next free bit, 1 << 9, so it can't pass for one of the known kinds.
  EXPECT_EQ(GOutlinerVisTypeMask::convertToMask(VisibleType(11)), 512u);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GOutliner: GOutlinerVisTypeMask::convertToMask not implemented for VisibleType\n");
}

TEST_F(Outlines, OfPlanGraphicsHaveAHeightOnlyWhereNothingElseHasOne) {
  auto const plan = [](std::initializer_list<GNode*> nodes) { return onlyIn(VT_Plan, nodes); };
  GGroup alone, beside;
  fill(&alone, {plan({lineFromTo({0, 0, 4}, {3, 0, 9})}), plan({lineFromTo({0, 0, 2}, {0, 5, 2})})});
  EXPECT_TRUE(isBox(measure(alone), {0, 0, 2}, {3, 5, 4}));  // from the lowest point of one filter to that of the other
  fill(&beside, {plan({lineFromTo({0, 0, 4}, {3, 0, 9})}), lineFromTo({0, 0, 0}, {1, 1, 1})});
  // The ordinary line alone settles the height, 0 to 1, though the plan line lies at 4 to 9; x = 3
  // still comes from the plan line.
  EXPECT_TRUE(isBox(measure(beside), {0, 0, 0}, {3, 1, 1}));

  Owner<GFilter> const filter(plan({lineFromTo({0, 0, 4}, {3, 0, 9})}));
  GOutliner outliner;
  outliner.traverse(*filter);  // no group around it: a box without height
  EXPECT_FALSE(outliner.getOutline(0).isNonEmpty());
  EXPECT_EQ(outliner.getOutline(0)[1].x, 3);
}

TEST_F(Outlines, LeaveOutWhatFiltersHide) {
  GGroup group;
  fill(&group, {lineFromTo({0, 0, 0}, {1, 1, 1}), onlyIn(VT_Elevation, {lineFromTo({0, 0, 0}, {7, 0, 0})})});
  GOutliner outliner;
  outliner.addAccumulator(new GOutlinerAccumulator);
  outliner.addAccumulator(new GOutlinerAccumulator);
  GFilterTestData plan(VT_Plan, nullptr, nullptr, false, ViewDetailLevel::Fine, nullptr, nullptr), elevation = plan;
  elevation.initWithData(VT_Elevation, nullptr, nullptr, false, ViewDetailLevel::Fine, nullptr, nullptr);
  outliner.setGFilterTestData(&plan, 1);
  outliner.setGFilterTestData(&elevation, 2);
  outliner.traverse(group);
  // Without filter data the first accumulator doesn't test conditions and sees the line to x = 7,
  // as does the third with its elevation data. The plan data of the second hides it.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(outliner.getOutline(i)[1].x, i == 1 ? 1 : 7) << i;
}

TEST_F(Outlines, AreStoredInElementsAndTheirLargeNodes) {
  for (bool isOff : {false, true}) {
    DebugModes::TurnOffOutlineSelectionSpeedUp.set(isOff);
    GRep element;
    // The two chains straddle the limit: 24 points are too few for a stored box, 25 are enough.
    // Likewise this group with two sub-nodes gets none, while the one below with 25 does.
    GGroup* const small = fill(new GGroup, {chain(24), chain(25)});
    GGroup* const large = new GGroup;
    for (int i = 0; i < 25; ++i) fill(large, {lineFromTo({0, 0, 0}, {1, 1, double(i)})});
    double const center[3] = {}, up[3] = {0, 0, 1}, right[3] = {1, 0, 0};
    GArc* const circle = new GArc(center, up, right, 5, -1);
    GArc* const spiral = new GArc(center, up, right, 5, -1);
    spiral->boundCurve(0, 40);  // six turns
    fill(&element, {small, large, circle, spiral});
    GOutliner::computeAndSetBBox(&element, nullptr, nullptr);

    double box[2][3];
    EXPECT_TRUE(element.getBBox(box));
    EXPECT_EQ(box[1][0], 24);
    // The last of the 25 lines ends at z = 24. The element gets its box whether or not the debug
    // mode keeps boxes out of the nodes.
    EXPECT_EQ(box[1][2], 24);
    EXPECT_FALSE(element.getTightBBox(box));
    Outline rough;
    EXPECT_FALSE(small->getBoundingBox(nullptr));
    EXPECT_FALSE(small->getSubNode(0)->getBoundingBox(nullptr));
    EXPECT_EQ(small->getSubNode(1)->getBoundingBox(&rough), !isOff);
    EXPECT_FALSE(circle->getBoundingBox(nullptr));
    EXPECT_EQ(spiral->getBoundingBox(nullptr), !isOff);
    EXPECT_EQ(large->getBoundingBox(&rough), !isOff);
    // A rough box may be larger than its contents but has to cover them without any tolerance.
    EXPECT_TRUE(isOff || rough.containsOtherOutline(Outline({0, 0, 0}, {1, 1, 24}), 0));

    fill(large, {lineFromTo({0, 0, 0}, {1e6, 0, 0})});  // too large for a rough box: the old one mustn't stay
    GOutliner::computeAndSetBBox(&element, nullptr, nullptr);
    EXPECT_FALSE(large->getBoundingBox(nullptr));
  }
}

TEST_F(Outlines, AllocateNothingANode) {
  GRep element;
  // The cast picks the overload that takes a view, as a bare nullptr would fit the one for a plain
  // array too.
  auto const measureAll = [&] { element.setBBox(static_cast<DBView const*>(nullptr)); };
  auto const grow = [&] {
    for (int i = 0; i < 100; ++i)
      fill(&element, {fill(new GGroup, {lineFromTo({0, 0, 0}, {1, 1, 1}), chain(30), onlyIn(VT_3d, {new GGroup})})});
  };
  grow();
  // An uncounted first run, so that allocations made just once don't enter the comparison.
  measureAll();
  std::size_t const few = gfx::countAllocations(measureAll);
  grow();
  // The number of nodes has doubled since the first count, so equal counts show that none of the
  // allocations grows with the nodes.
  EXPECT_EQ(gfx::countAllocations(measureAll), few);
  EXPECT_LE(few, 2u);
}
