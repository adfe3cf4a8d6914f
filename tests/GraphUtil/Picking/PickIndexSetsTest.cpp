/*
 * Checks two maps between picks and numbers, one keyed by number and one keyed by pick, each with
 * lookups in both directions. Lookups by value return the first match in key order, plain
 * insertion keeps an existing entry, and setOrInsert replaces its value. Iterators and storing are
 * covered as well.
 */
#include "GraphUtil/Picking/PickIndexSets.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/HostTest.h"
#include <vector>

class PickIndexSetsTest : public HostTest {
protected:
  Pick const m_wall{ElementId(5)}, m_door{ElementId(7)};
};

TEST_F(PickIndexSetsTest, FindPicksByNumber) {
  IndexPickPairSet set;
  EXPECT_TRUE(set.insert(3, m_wall));
  EXPECT_FALSE(set.insert(3, m_door));
  Pick pick;
  EXPECT_EQ(set.lookupPick(3, &pick), ErrNone);
  EXPECT_TRUE(pick.equalTo(m_wall)) << "an insertion keeps what is there";
  set.setOrInsert(3, m_door);
  set.lookupPick(3, &pick);
  EXPECT_TRUE(pick.equalTo(m_door));
  EXPECT_EQ(set.lookupPick(4, &pick), ErrFailed);
  EXPECT_TRUE(pick.equalTo(m_door)) << "unchanged when nothing is found";

  set.insert(2, m_door);
  set.insert(9, Pick());
  int index = -1;
  // The door now stands at 2 and at 3.
  EXPECT_EQ(set.lookupIndex(m_door, &index), ErrNone);
  EXPECT_EQ(index, 2) << "the lowest number";
  EXPECT_EQ(set.lookupIndex(m_wall, &index), ErrFailed);
  // A failed search for a number resets it to 0, unlike lookupPick, which leaves its result alone.
  // The next line passes null, which is allowed.
  EXPECT_EQ(index, 0);
  EXPECT_EQ(set.lookupIndex(m_wall, nullptr), ErrFailed);

  Arr<Pick> picks{m_wall};
  set.getPicks(&picks, true);
  EXPECT_EQ(picks.size(), 2) << "without the empty pick";
  set.erase(2);
  // The old content is there to show that getIndices replaces it.
  Arr<int> indices{1, 2, 3};
  set.getIndices(&indices);
  EXPECT_EQ(indices, (Arr<int>{3, 9}));
}

TEST_F(PickIndexSetsTest, FindNumbersByPick) {
  PickIndexPairSet set;
  EXPECT_TRUE(set.insert(m_door, 1));
  EXPECT_FALSE(set.insert(m_door, 2));
  set.setOrInsert(m_wall, 1);
  int index = 0;
  EXPECT_EQ(set.lookupIndex(m_door, &index), ErrNone);
  EXPECT_EQ(index, 1);
  Pick pick;
  // Wall and door both have number 1. The picks are ordered, and element 5 comes before element 7.
  EXPECT_EQ(set.lookupId(1, &pick), ErrNone);
  EXPECT_TRUE(pick.equalTo(m_wall)) << "the first of both";
  EXPECT_EQ(set.lookupId(2, &pick), ErrFailed);
  Pick inView = m_wall;
  inView.setOwnerDBView(ElementId(30));
  // The owner view does not count in comparisons, so this finds the entry of the wall. Its number
  // becomes 4, and the stored key keeps having no view.
  set.setOrInsert(inView, 4);
  EXPECT_EQ(set.lookupId(4, &pick), ErrNone);
  EXPECT_FALSE(pick.getOwnerDBView().isValid()) << "only the number changes";
  set.setOrInsert(m_wall, 1);

  PickIndexPairSet const other;
  PickIndexPairSetIter place(set), elsewhere(other), next = place;
  next.increment();
  place.assign(next);
  EXPECT_TRUE(place.getPick().equalTo(m_door));
  // An iterator takes over a position within its own set. One of another set is reported, and the
  // old place is kept.
  place.assign(elsewhere);
  EXPECT_TRUE(host.takeReports().ends_with(" of GraphUtil/PickUtil\n"));
  EXPECT_TRUE(place.getPick().equalTo(m_door));
}

TEST_F(PickIndexSetsTest, AreStored) {
  IndexPickPairSet byIndex;
  byIndex.insert(3, m_wall);
  byIndex.insert(-4, m_door);
  PickIndexPairSet byPick;
  byPick.insert(m_wall, 8);
  Owner<IndexPickPairSet> byIndexBack;
  Owner<PickIndexPairSet> byPickBack;
  ASSERT_EQ(gfx::readObject(gfx::storeObject(byIndex), &byIndexBack), ErrNone);
  ASSERT_EQ(gfx::readObject(gfx::storeObject(byPick), &byPickBack), ErrNone);
  EXPECT_TRUE(gfx::sameMembers(byIndex, *byIndexBack) && byIndexBack->contains(-4));
  EXPECT_TRUE(gfx::sameMembers(byPick, *byPickBack) && byPickBack->contains(m_wall));
}
