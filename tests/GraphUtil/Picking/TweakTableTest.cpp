/*
 * Tests a table of pairs of child and parent that can be searched, removed and remapped from
 * either side. Beside the pairs it keeps marks that say for which elements a node is uncleaned;
 * these have a life of their own and outlast clear and remapIds. The fixture's helpers turn
 * numbers into ElementIds, so that the tests can compare plain sets.
 */
#include "GNodes/Tree/GGroup.h"
#include "GraphUtil/Picking/MergeIdMaps.h"
#include "GraphUtil/Picking/TweakTable.h"
#include "platform/diagnostics/Diagnostics.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostTest.h"

namespace {

using Ids = TweakTable::Ids;

Ids ids(std::initializer_list<int> numbers) {
  Ids result;
  for (int number : numbers) result.insert(ElementId(number));
  return result;
}

class TweakTableTest : public HostTest {
protected:
  Ids childrenOf(int parent) const {
    Ids found;
    table.getChildren(ElementId(parent), &found);
    return found;
  }
  Ids parentsOf(int child) const {
    Ids found;
    table.getParents(ElementId(child), &found);
    return found;
  }
  void insert(int child, int parent) { table.insert(ElementId(child), ElementId(parent)); }
  // -1 makes an invalid id, which asks whether the node is marked for any element at all.
  bool isUncleaned(GNode const& node, int element) const { return table.isUncleaned(&node, ElementId(element)); }
  TweakTable table;
  GGroup a, b;
};

}

TEST_F(TweakTableTest, FindsRelationsFromBothSides) {
  insert(1, 10);
  insert(2, 10);
  insert(1, 11);
  // Inserting a pair again changes nothing.
  insert(1, 10);
  insert(10, 20);
  EXPECT_EQ(childrenOf(10), ids({1, 2}));
  EXPECT_EQ(parentsOf(1), ids({10, 11}));
  EXPECT_EQ(childrenOf(1), ids({}));

  Ids found = ids({7});
  // Results are added to the set, so 7 stays. 10 brings 1 and 2, and 20 brings 10.
  table.getChildren(ids({10, 20}), &found);
  EXPECT_EQ(found, ids({1, 2, 7, 10}));
  found = ids({7});
  table.getParents(ids({2, 10}), &found);
  EXPECT_EQ(found, ids({7, 10, 20}));
  Arr<ElementId> listed;
  table.getParents(ElementId(1), &listed);
  EXPECT_EQ(listed, (Arr<ElementId>{ElementId(10), ElementId(11)}));

  table.dbgPrint();
  dbgPrintf("\n");
  // Pairs are printed as child and parent, sorted by child first.
  EXPECT_NE(host.takeLog(gfx::LogEntry::Kind::Debug).find("<1, 10> <1, 11> <2, 10> <10, 20> "), std::string::npos);
}

TEST_F(TweakTableTest, TellsOwnTweaksFromOthers) {
  // An element may tweak itself. With true as the second argument such pairs are left out, so 5
  // counts as a child only after it also gets parent 6, and still not as a parent.
  insert(5, 5);
  EXPECT_TRUE(table.isAChild(ElementId(5), false) && table.isAParent(ElementId(5), false));
  EXPECT_FALSE(table.isAChild(ElementId(5), true) || table.isAParent(ElementId(5), true));
  insert(5, 6);
  EXPECT_TRUE(table.isAChild(ElementId(5), true));
  EXPECT_FALSE(table.isAParent(ElementId(5), true));
  EXPECT_FALSE(table.isAChild(ElementId(4), false) || table.isAChild(ElementId(6), false));
}

TEST_F(TweakTableTest, RemovesRelationsFromBothSides) {
  insert(1, 10);
  insert(1, 11);
  insert(2, 11);
  insert(3, 12);
  insert(3, 13);
  // Both pairs of child 1 go, and 10 has no other child, so it is no parent any more. The pair of
  // 3 and 12 survives, since 12 is looked for among the children only.
  table.removeChildren(ids({1, 12}));  // 12 is only a parent
  EXPECT_FALSE(table.isAParent(ElementId(10), false));
  EXPECT_EQ(childrenOf(11), ids({2}));
  table.removeParents(ids({12, 11}));
  EXPECT_FALSE(table.isAChild(ElementId(2), false));
  EXPECT_EQ(parentsOf(3), ids({13}));
  table.clear();
  EXPECT_FALSE(table.isAChild(ElementId(3), false) || table.isAParent(ElementId(13), false));
}

TEST_F(TweakTableTest, FollowsMergedDocuments) {
  struct Tens : MergeIdMaps {
    // Rounds down to tens, so 11 and 12 both become 10, and 21 and 22 become 20. The first two
    // pairs below thus fall together into one.
    ElementId mapElementId(ElementId old) const override { return ElementId(old.asInteger() / 10 * 10); }
  } tens;
  insert(11, 21);
  insert(12, 22);
  insert(31, 21);
  table.setUncleaned(&a, ElementId(11));
  table.remapIds(tens);
  EXPECT_EQ(childrenOf(20), ids({10, 30}));
  EXPECT_EQ(parentsOf(10), ids({20}));
  // The marks are not remapped: the node is still found under 11.
  EXPECT_TRUE(isUncleaned(a, 11));
}

TEST_F(TweakTableTest, MarksNodesForElements) {
  table.setUncleaned(&a, ElementId(5));
  table.setUncleaned(&a, ElementId(6));
  table.setUncleaned(&b, ElementId(6));
  table.setUncleaned(&b, ElementId(7));
  // clear drops the pairs but not the marks, as the next lines expect.
  table.clear();
  EXPECT_TRUE(isUncleaned(a, 5) && isUncleaned(a, -1));
  EXPECT_FALSE(isUncleaned(b, 5) || isUncleaned(a, 8) || table.isUncleaned(nullptr, ElementId(5)));
  EXPECT_EQ(gfx::countAllocations([&] {
              isUncleaned(a, 5);
              isUncleaned(a, 8);
              isUncleaned(b, -1);
            }),
            0u);

  // Clearing one element also takes the general mark from its nodes, while b, marked for 6 and 7,
  // isn't touched. Element 8 has no marks and is ignored.
  table.clearUncleaned(ElementId(5));
  table.clearUncleaned(ElementId(8));
  EXPECT_TRUE(isUncleaned(a, 6) && isUncleaned(b, -1));
  EXPECT_FALSE(isUncleaned(a, 5) || isUncleaned(a, -1));  // although 6 still lists it
  table.clearUncleaned(ids({6, 7, 8}));
  EXPECT_FALSE(isUncleaned(a, 6) || isUncleaned(b, 7) || isUncleaned(b, -1));
}

TEST_F(TweakTableTest, HandlesSeeOnlyTheirElements) {
  insert(1, 10);
  insert(2, 10);
  insert(3, 10);
  Ids const elements = ids({2, 4});
  // The access shows only children in the given set: of 1, 2 and 3 only 2 is added. Marking isn't
  // limited that way, as 10 is not in the set and can still be marked and cleared.
  TweakTableAccess access = table.giveAccess(elements);
  Ids found = ids({9});
  access.addTweakingChildren(ElementId(10), &found);
  EXPECT_EQ(found, ids({2, 9}));
  access.setUncleaned(&a, ElementId(10));
  EXPECT_TRUE(isUncleaned(a, 10));
  access.clearUncleaned(ElementId(10));
  EXPECT_FALSE(isUncleaned(a, 10));
}

TEST_F(TweakTableTest, SurvivesWrongCalls) {
  // A mark needs both a node and a valid id; without either the call is reported and marks
  // nothing.
  table.setUncleaned(&a, ElementId());
  table.setUncleaned(nullptr, ElementId(5));
  EXPECT_FALSE(isUncleaned(a, -1));
  insert(1, 2);
  insert(2, 3);
  // The array should come in empty. If it doesn't, the call is reported, and the parent is still
  // appended behind what is there.
  Arr<ElementId> listed{ElementId(9)};
  table.getParents(ElementId(1), &listed);
  EXPECT_EQ(listed, (Arr<ElementId>{ElementId(9), ElementId(2)}));
  Ids both = ids({1});
  // The same set serves as input and output, so a loop over the input would see it grow. Such a
  // call is reported but must still find parent 2.
  table.getParents(both, &both);
  table.getChildren(both, &both);
  EXPECT_TRUE(both.contains(ElementId(2)));
  std::string const reports = host.takeReports();
  // One line for each of the five wrong calls: two marks, one array that isn't empty, and two
  // shared sets.
  EXPECT_EQ(std::count(reports.begin(), reports.end(), '\n'), 5) << reports;
  for (char const* part : {"Insufficient data", "line 65", "line 96", "line 107"})
    EXPECT_NE(reports.find(part), std::string::npos) << part;
}
