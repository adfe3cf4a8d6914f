/*
 * Checks that the limit on work holds within a symbol's graphics, but not for an element's own
 * content, and that linked models start afresh.
 */
#include "GraphUtil/Traversal/WalkLevel.h"
#include "tests/support/HostTest.h"

TEST_F(HostTest, EachElementHasItsOwnBudgetOfWork) {
  using gfx::WalkLevel;
  {
    WalkLevel const element;
    gfx::addWork(gfx::longestWalk);  // it may be as large as it likes
    EXPECT_FALSE(WalkLevel().isTooFar());
    WalkLevel const symbol(WalkLevel::Graphics);
    gfx::addWork(gfx::longestWalk);
    // Asked twice, because the report must come only once.
    for (int i : {0, 1}) EXPECT_TRUE(WalkLevel().isTooFar()) << i;
    gfx::ElementWalk const inLinkedModel;
    EXPECT_FALSE(WalkLevel().isTooFar());
  }
  EXPECT_FALSE(WalkLevel().isTooFar());
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GVisitor: Symbols and arrays repeat more than can be drawn. The rest is left out.\n");
}
