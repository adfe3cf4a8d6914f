/*
 * Checks how a pick is built, read, compared, moved between documents and stored. A pick is a row
 * of elements, each with tags and perhaps details of its last node. Pushing a tag either extends
 * the current element or, after an instance or a link, begins the next one. Wrong calls are mostly
 * expected to leave a report and an unchanged pick, so many tests take the reports right after the
 * calls that cause them; otherwise those would turn up in the next expectation.
 */
#include "platform/foundation/Exceptions.h"
#include "platform/objects/ObjectStore.h"
#include "tests/GraphUtil/Picking/Picks.h"
#include "tests/support/DamagedData.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"
#include <regex>

namespace {

class PickTest : public HostTest {
protected:
  // What was reported, without the lines of the source
  std::string takeReports() {
    // The reports of assertions name a source line. Removing it keeps the expected texts valid
    // when lines are added to the source.
    return std::regex_replace(host.takeReports(), std::regex(" (at )?line [0-9]+ of GraphUtil/Pick"), "");
  }
};

// Takes the pick by value, so the change is made to a copy and shared const picks can be passed
// in.
template<class T> Pick with(Pick pick, T const& change) {
  change(pick);
  return pick;
}
// A linear part takes the first value: the dump in the next test shows 0.25.
double const uv[2] = {0.25, 0.75};

}

TEST_F(PickTest, TagsMakeSteps) {
  Pick pick;
  // Without an element there is nothing a tag or an edge could belong to, so both are refused and
  // the pick stays empty.
  EXPECT_FALSE(pick.pushTag(-1));
  EXPECT_FALSE(pick.pushCutEdge(1, 2, 3, ElementId(4)));
  EXPECT_TRUE(pick.empty() && !pick.isElement());
  EXPECT_TRUE(pick.pushElementId(ElementId(5)));
  EXPECT_TRUE(pick.isElement());
  pick.pushTag(7);
  pick.setLinear(2, uv);
  EXPECT_EQ(
      dumped(pick),
      "  Pick sequence of 1 elements\n    Local ElemPick id: 5, type=1, 1 tags\n       Tags= 7\n"
      "       LinearSubPick: m_subTag=2 m_hasParam=1 m_param=0.250000 \n  m_hasGlobalPoint=0. Global point: 0 0 0\n");
  Pick edge(ElementId(5));
  // The arguments are tag, sub tag, index of the edge and owner view. The text puts the index, 3,
  // before the sub tag, 2.
  EXPECT_TRUE(edge.pushCutEdge(7, 2, 3, ElementId(4)));
  EXPECT_EQ(edge.toString(), "5-7-CUTEDGE#3-2");
  EXPECT_EQ(edge.getOwnerDBView(), ElementId(4));
  // An element id can begin a pick but not continue it; further elements are reached by tags after
  // an instance or a link.
  EXPECT_FALSE(pick.pushElementId(ElementId(12)));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/Pick: Improper pushElementId call\n");

  // Going on, the details of the last node are dropped. After an instance comes an element, ...
  pick.pushTag(8);
  EXPECT_EQ(pick.getElemPickType(0), ElemPick_None);
  EXPECT_EQ(pick.getSubTag(0, 0), -1);
  pick.setInstance();
  pick.pushTag(40);
  EXPECT_EQ(pick.numElements(), 2);
  EXPECT_EQ(pick.getElemId(1), ElementId(40));
  EXPECT_FALSE(pick.isForeign());
  // ... after a link a foreign one, and behind it even those of instances
  Pick foreign = linked({3});
  foreign.setInstance();
  foreign.pushTag(41);
  EXPECT_TRUE(foreign.isForeign());
  EXPECT_EQ(foreign.getLinkedElementId(), ElementId(77));
  // Element 2 belongs to the other document, so asking for it as a local id gives an invalid one.
  // Its 41 is returned as a foreign reference instead.
  EXPECT_EQ(foreign.getElemId(2), ElementId());
  EXPECT_EQ(foreign.getForeignElemRef(0, true), ForeignElemRef(ElementId(41)));
  // A pick can go through one link at most, so the second is reported.
  foreign.setKvoLink(ElementId(9));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/Pick: Trying to create a transitive foreign pick.\n");

  // There are four steps to take back: 5, 7, 8 and the 40 behind the instance. The depth leaves
  // out the leading element, so it goes 2, 1, 0 and is 0 again for the empty pick.
  for (int size = 4; size-- > 0;) {  // tag 8, tag 7, element 5
    pick.popTag();
    EXPECT_EQ(pick.depth(), std::max(0, size - 1)) << size;
  }
  EXPECT_TRUE(pick.empty());
  pick.popTag();
  pick.popElement();
  pick.setInstance();
  pick.dropFirstElement();
  EXPECT_EQ(takeReports(), "Assertion failed:\nAssertion failed:\nAssertion failed:\n");
}

TEST_F(PickTest, PositionsAreTagsAndThenThePart) {
  Pick pick = pickOf({5, 7, 9});
  // A sub tag of -1 adds no position. With 3 there is one more, behind the tags 7 and 9.
  pick.setLinear(-1, uv);
  EXPECT_EQ(pick.depth(), 2);
  pick.setLinear(3, nullptr);
  EXPECT_EQ(pick.depth(), 3);
  EXPECT_EQ(pick.getTag(0, 2), 3);
  // With both flags set, position 0 is the last real tag, 9, and not the sub tag 3.
  EXPECT_EQ(pick.getTag(0, 0, true, true), 9);
  EXPECT_EQ(pick.getLastTag(), 9);
  EXPECT_EQ(pick.numSubTags(0), 1);
  EXPECT_EQ(pick.getTag(0, 3), -1);
  EXPECT_EQ(pick.getTag(0, -1), -1);
  // With one argument the position counts from 1 through the tags of all elements, so 0 is
  // outside.
  EXPECT_EQ(pick.getTag(0), -1);
  std::string const outside = "Tried to get an out-of-bounds tag.\n";
  EXPECT_EQ(takeReports(), outside + outside + outside);
  Pick two = pickOf({5, 7, 9});
  two.setInstance();
  two.pushTag(40);
  two.pushTag(1);
  // The tags 7, 9 and 1 have the positions 1, 2 and 3. The 40 is an element and has none.
  EXPECT_EQ(two.getTag(3), 1);
  EXPECT_EQ(two.getTag(4), -1);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/Pick: Pick::getTag() called with invalid depth\n");
  // There is no such step
  for (int const i : {-1, 2, INT_MIN, INT_MAX}) {
    EXPECT_EQ(two.getElemId(i), ElementId());
    EXPECT_EQ(two.getTag(i, 0), -1);
    EXPECT_EQ(two.numTags(i, true), 0);
  }
  two.substituteTagForEquivalentPick(0, 1, 90);
  EXPECT_EQ(two.getTag(0, 1), 90);
  // First there is no element 2, then element 1 has a single tag and no position 1. Each case has
  // its own report.
  two.substituteTagForEquivalentPick(2, 0, 90);
  two.substituteTagForEquivalentPick(1, 1, 90);
  EXPECT_EQ(takeReports(), "Element out of bounds in pick.\nTried to substitute an out-of-bounds tag.\n");
}

TEST_F(PickTest, OrderAndSets) {
  Pick const picks[] = {
      // in the strict order
      Pick(),         pickOf({5}),     pickOf({5, 1}), pickOf({5, 1, 2}), pickOf({5, 1, 2, 3}), pickOf({5, 1, 3}),
      pickOf({5, 2}), pickOf({77, 3}), linked({}),     linked({3})};
  int const numPicks = std::size(picks);
  // Each pair is compared in both directions, so the array has to stay sorted and free of equal
  // picks.
  for (int i = 0; i < numPicks; ++i) {
    for (int j = 0; j < numPicks; ++j) {
      EXPECT_EQ(picks[i] < picks[j], i < j) << i << " " << j;
      EXPECT_EQ(picks[i].equalTo(picks[j]), i == j) << i << " " << j;
    }
  }
  // The numbers a and b are positions in the array above. For 3 and 4, the picks 5-1-2 and
  // 5-1-2-3, the longer one is greater if depth counts, and neither is less if it does not.
  struct {
    int a, b;
    CompareSetResult result;
    bool less0, less1;
  } const cases[] = {// loosely: with depth, without
                     {0, 0, CompareSet_BothEmpty, false, false},  {0, 1, CompareSet_ThisEmpty, true, true},
                     {1, 0, CompareSet_OtherEmpty, false, false}, {3, 4, CompareSet_OtherDeeper, true, false},
                     {4, 3, CompareSet_Deeper, false, false},     {3, 5, CompareSet_Unrelated, true, true},
                     {2, 2, CompareSet_Equal, false, false},      {7, 9, CompareSet_Unrelated, false, false},
                     {9, 7, CompareSet_Unrelated, false, false},  {8, 9, CompareSet_OtherDeeper, true, false}};
  for (auto const& [a, b, result, less0, less1] : cases) {
    EXPECT_EQ(picks[a].compareSet(picks[b]), result) << a << " " << b;
    EXPECT_EQ(CompPickLoose<0>()(picks[a], picks[b]), less0) << a << " " << b;
    EXPECT_EQ(CompPickLoose<1>()(picks[a], picks[b]), less1) << a << " " << b;
  }

  // A part counts like a tag, types only for cut edges, owner view and place not at all
  Pick const tag = pickOf({5, 1, 4});
  // Sub tag 4 takes the place of a third tag, which makes this equal to 5-1-4.
  Pick const part = with(pickOf({5, 1}), [](Pick& p) {
    p.setLinear(4, uv);
    p.setOwnerDBView(ElementId(8));
  });
  Pick const surface = with(pickOf({5, 1}), [](Pick& p) { p.setSurface(4, nullptr); });
  Pick const cutEdge = with(pickOf({5, 1}), [](Pick& p) { p.setCutEdge(4, nullptr, 0); });
  EXPECT_TRUE(tag.equalTo(part) && part.equalTo(surface) && !(tag < part) && !(part < tag));
  EXPECT_EQ(tag.compareSet(part), CompareSet_Equal);
  EXPECT_FALSE(part.equalTo(cutEdge));

  // The picks differ in the last tag, 9 and 7. The list gives other tags that count as a match
  // there: with two entries 9 is among them, with one there is just 8.
  ElemPick const a = pickOf({5, 1, 9}).getElemPick(0), b = pickOf({5, 1, 7}).getElemPick(0);
  int const equivalent[] = {8, 9};
  EXPECT_EQ(a.compareSet(b, 2, equivalent), CompareSet_Equal);
  EXPECT_EQ(a.compareSet(b, 1, equivalent), CompareSet_Unrelated);
  EXPECT_EQ(ElemPick(ElementId(5)).compareSet(b, 2, equivalent), CompareSet_OtherDeeper);
}

TEST_F(PickTest, GoesIntoLinkedDocumentsAndBack) {
  // The same place seen from two documents: from its own, beginning with element 77, and from the
  // one that holds link 300.
  Pick const inside = pickOf({77, 3}), outside = linked({3});
  EXPECT_TRUE(inside.createLinkPick(ElementId(300), ElementId(301))->equalTo(outside));
  EXPECT_EQ(inside.createLinkPick(ElementId(300), ElementId(301))->getReferencedElemId(0), ElementId(301));
  EXPECT_TRUE(outside.createPickInLink()->equalTo(inside));
  // A pick that already goes through a link can't be put behind another, and one without a link
  // has nothing to leave. Both throw instead of reporting.
  EXPECT_THROW(outside.createLinkPick(ElementId(1), ElementId(2)), InvalidOperationException);
  EXPECT_THROW(inside.createPickInLink(), InvalidOperationException);
  // Element 77 moves to the front here but is still read as a foreign reference.
  EXPECT_EQ(with(outside, [](Pick& p) { p.makeLocal(true); }).getForeignElemRef(0), ForeignElemRef(ElementId(77)));
  EXPECT_TRUE(with(outside, [](Pick& p) { p.makeKvoLinkPrefix(); }).equalTo(Pick(ElementId(300))));
  EXPECT_TRUE(with(outside, [](Pick& p) { p.dropFirstElement(); }).equalTo(inside));
  EXPECT_TRUE(with(inside, [](Pick& p) { p.dropFirstElement(); }).empty());

  // Nothing follows the link yet, so this pick counts as local, just like one without a link.
  Pick const linkOnly = with(Pick(ElementId(300)), [](Pick& p) { p.setKvoLink(ElementId()); });
  for (Pick const& pick : {inside, linkOnly}) {
    EXPECT_TRUE(with(pick, [](Pick& p) {
                  p.makeLocal(false);
                  p.makeKvoLinkPrefix();
                }).equalTo(pick));
    EXPECT_EQ(host.takeReports(),
              "8 GraphUtil/Pick: makeLocal() called on local Pick.\n8 GraphUtil/Pick: makeKvoLinkPrefix() called on "
              "local Pick.\n");
  }
  // The pick is foreign already, so it is reported and left as it was.
  EXPECT_TRUE(with(outside, [&](Pick& p) { p.makeForeign(linkOnly); }).equalTo(outside));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/Pick: Trying to create a transitive foreign pick.\n");
}

TEST_F(PickTest, StoredWithoutPlaces) {
  Pick pick = linked({3});
  pick.setSurface(6, uv);
  pick.setOwnerDBView(ElementId(8));
  gfx::StoredData data = gfx::storeObject(pick);
  Owner<Pick> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_TRUE(read->equalTo(pick));
  EXPECT_EQ(read->getOwnerDBView(), ElementId(8));
  EXPECT_EQ(read->getReferencedElemId(0), ElementId(301));
  // The parameters are lost when storing: the pick still has one at element 1, the one read back
  // gives 0.
  EXPECT_TRUE(pick.hasParam(1) && !read->hasParam(1));
  EXPECT_EQ(read->getParam(1), 0);
  EXPECT_GT(useDamaged(pick,
                       [](Pick const& p) {
                         dumped(p);
                         p.compareSet(p);
                         p.copy();
                       }),
            100);

  // One element and its tags, as up to version 1
  gfx::StoredData old = gfx::storeObject(Pick());
  // A reference into the stored data, so the changes further down affect the second reading as
  // well.
  gfx::StoredPart& part = old.part("Pick");
  part.version = 1;
  part.remove("m_elemPicks");
  part.set("m_id", ElementId(12));
  part.set("m_tags", Arr<int>{3, 4});
  ASSERT_EQ(gfx::readObject(old, &read), ErrNone);
  EXPECT_TRUE(read->equalTo(pickOf({12, 3, 4})));
  // An invalid id without tags must become an empty pick, not a pick with one invalid element.
  part.set("m_id", ElementId());
  part.set("m_tags", Arr<int>());
  ASSERT_EQ(gfx::readObject(old, &read), ErrNone);
  EXPECT_TRUE(read->empty());
}
