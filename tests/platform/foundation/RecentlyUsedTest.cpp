/*
 * Tests a cache for three entries: find makes an entry the most recent, a fourth one pushes out
 * the oldest, and the others keep their addresses.
 */
#include "platform/foundation/RecentlyUsed.h"
#include <gtest/gtest.h>
#include <string>

TEST(RecentlyUsed, DropsWhatWasNotUsedForLongest) {
  RecentlyUsed<int, std::string, 3> cache;
  std::string const& one = cache.add(1, "one");
  cache.add(2, "two");
  cache.add(3, "three");
  EXPECT_EQ(cache.find(1), &one);  // now 2 is the oldest
  cache.add(4, "four");
  EXPECT_EQ(cache.size(), 3);
  EXPECT_EQ(cache.find(2), nullptr);
  EXPECT_EQ(cache.find(1), &one);
  ASSERT_NE(cache.find(3), nullptr);
  EXPECT_EQ(*cache.find(3), "three");
  EXPECT_EQ(cache.begin()->key, 3);
}
