/*
 * Checks the predicates that tell whether a pick or a whole element belongs to a selection. Most
 * tests share two picks, one of a whole element and one of a part, and ask about picks above,
 * below and beside them. The slow and the fast lookup must give the same answers, a set of whole
 * elements passed by the caller takes precedence over the picks, and the last tests check in which
 * order accepted picks and ids are listed.
 */
#include "GraphUtil/Picking/PickPredicates.h"
#include "tests/GraphUtil/Picking/Picks.h"
#include "tests/support/HostTest.h"

namespace {

// Element 7 as a whole, and tag 3 of element 9
class PickPredicatesTest : public HostTest {
protected:
  static Arr<int> idsOf(Arr<Pick*> const& picks) {
    Arr<int> ids;
    for (Pick const* pick : picks) ids.append(pick->getElemId().asInteger());
    return ids;
  }
  static crs::Set<ElementId> setOf(std::initializer_list<int> ids) {
    crs::Set<ElementId> set;
    for (int const id : ids) set.insert(ElementId(id));
    return set;
  }
  // The first number is the element, those after it are tags.
  Pick whole = pickOf({7}), part = pickOf({9, 3});
  Arr<Pick*> picks{&whole, &part};
};

}

TEST_F(PickPredicatesTest, WhatIsInsideAPickCounts) {
  Pick other = pickOf({9, 1}), deeper = pickOf({9, 3, 5, 6});  // neither hides the part from those that look it up
  picks.append(&other);
  picks.append(&deeper);
  PickOrTotalPickIsInArrSlowLookup const slow(picks);
  PickOrTotalPickIsInArrFastLookup const fast(picks, nullptr);
  // A pick is in if it equals a selected one or goes on from it: 9-3-5 lies inside the part 9-3.
  // The shorter 9 does not, as it covers more than was selected.
  struct {
    Pick pick;
    bool isIn;
  } const cases[] = {{pickOf({7}), true},       {pickOf({7, 1, 2}), true},
                     {pickOf({9}), false},      {pickOf({9, 3}), true},
                     {pickOf({9, 3, 5}), true}, {pickOf({9, 3, 5, 7}), true},
                     {pickOf({9, 3, 9}), true}, {pickOf({9, 4}), false},
                     {pickOf({8, 3}), false},   {Pick(), false}};
  for (PickPredicate const* predicate : {(PickPredicate const*)&slow, (PickPredicate const*)&fast}) {
    for (auto const& c : cases) EXPECT_EQ((*predicate)(c.pick), c.isIn) << c.pick.toString().toUtf8();
    crs::Closure1<ElementId, bool> const isPicked = PickedTotalElemId(*predicate);
    // An element is in if it was picked as a whole. Of 9 there are just parts, so 7 is the one
    // accepted.
    for (int const id : {7, 8, 9}) {
      EXPECT_EQ((*predicate)(ElementId(id)), id == 7);
      EXPECT_EQ(isPicked(ElementId(id)), id == 7);
    }
  }
  // Goes by the element alone, so the part of 9 passes in spite of its tag.
  PickMatchesElementIdPredicate const nine([](ElementId id) { return id == ElementId(9); });
  EXPECT_TRUE(nine(part) && nine(ElementId(9)) && !nine(whole));
}

TEST_F(PickPredicatesTest, LargeSelectionsTakeTheGivenElements) {
  crs::Set<ElementId> const seven = setOf({7}), more = setOf({7, 8}), others = setOf({8});
  // The first set agrees with the picks, where 7 is the whole element. The second has 8 in
  // addition, the third has 8 and lacks 7.
  PickOrTotalPickIsInArrFastLookup const good(picks, &seven), large(picks, &more), lacking(picks, &others);
  EXPECT_TRUE(good(whole) && good(part));
  // All three lookups exist by now, so building them reports nothing. The warning below comes with
  // the questions.
  EXPECT_EQ(host.takeReports(), "");
  std::string const warning =
      "8 GraphUtil/PickPredicates: PickOrTotalPickIsInArrFastLookup:inconsistent input. See journal for details\n";
  for (auto const* predicate : {&large, &lacking}) {
    // The given set decides: 8 is accepted although no pick names it, and the whole pick of 7 is
    // refused by the lookup whose set lacks 7.
    EXPECT_TRUE((*predicate)(ElementId(8)));
    EXPECT_EQ((*predicate)(whole), predicate == &large);
    EXPECT_EQ(host.takeReports(), warning);  // once
  }
  Arr<ElementId> const elements{ElementId(5), ElementId(3)};
  // The same holds for a list of ids: 5 is in the list but not in the set, so it is refused.
  EXPECT_FALSE(PickOrTotalPickIsInArrFastLookup(elements, &seven)(ElementId(5)));
  PickOrTotalPickIsInArrFastLookup const ids(elements, nullptr);
  EXPECT_TRUE(ids(pickOf({5, 1})) && !ids(whole));
  // Picks made from ids keep the given order, 5 before 3, without sorting.
  EXPECT_EQ(idsOf(ids.getPicks_deprecated()), (Arr<int>{5, 3}));
  EXPECT_EQ(ids.getElementIdArr_deprecated(), elements);
  // Element 9 is missing here because it was not picked as a whole.
  EXPECT_EQ(good.getElementIdArr_deprecated(), Arr<ElementId>{ElementId(7)});
}

TEST_F(PickPredicatesTest, ListWhatTheyAccept) {
  crs::Set<ElementId> const elements = setOf({4, 2}), seven = setOf({7});
  PickIsMemberOfElementIdSet const members(elements), one(seven), same(seven);
  EXPECT_TRUE(members(pickOf({4, 1})) && members(ElementId(2)) && !members(whole));
  // The order is that of the set, not the 4, 2 it was filled with.
  EXPECT_EQ(idsOf(members.getPicks_deprecated()), (Arr<int>{2, 4}));
  AlwaysFalseMovePickPredicate const none;
  EXPECT_FALSE(none(whole) || none(ElementId(7)));
  DisjunctionMovePickPredicate const both(one, members), twice(one, same), alone(none, one);
  EXPECT_TRUE(both(whole) && both(ElementId(4)) && !both(part));
  // The picks of the first predicate come before those of the second. The ids on the next line are
  // sorted instead.
  EXPECT_EQ(idsOf(both.getPicks_deprecated()), (Arr<int>{7, 2, 4}));
  EXPECT_EQ(both.getElementIdArr_deprecated(), (Arr<ElementId>{ElementId(2), ElementId(4), ElementId(7)}));
  // Both predicates accept element 7, which must be listed once.
  EXPECT_EQ(idsOf(twice.getPicks_deprecated()), Arr<int>{7});
  EXPECT_EQ(idsOf(alone.getPicks_deprecated()), Arr<int>{7});
}
