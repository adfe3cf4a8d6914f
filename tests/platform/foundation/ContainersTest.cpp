/*
 * Tests the owning pointers, arrays, maps and sets of the foundation. Things count themselves in a
 * shared counter, by which the tests see when objects are destroyed, and the fixture checks after
 * each test that none is left. The array test runs for numbers and texts, each with and without
 * room inside the array.
 */
#include "platform/foundation/AString.h"
#include "platform/foundation/MapAndSet.h"
#include "platform/foundation/RefPtr.h"
#include "platform/foundation/TemporaryValueSetter.h"
#include "tests/support/HostTest.h"
#include <numeric>

namespace {

int alive = 0;
struct Thing {
  Thing() { ++alive; }
  // The copy starts with a reference count of its own and doesn't take over the other's, since the
  // pointers that share the original don't hold the copy.
  Thing(Thing const&) { ++alive; }
  // Must be virtual, as a SpecialThing is deleted through an Owner<Thing>.
  virtual ~Thing() { --alive; }
  ThreadSafeReferenceCount& getRefCt() const { return m_refCount; }
  mutable ThreadSafeReferenceCount m_refCount;
};
struct SpecialThing : Thing {
  Owner<Thing> child;
};

class ContainersTest : public HostTest {
  void TearDown() override {
    // The exchange sets the counter back even when the check fails, so one leak doesn't fail the
    // following tests as well.
    EXPECT_EQ(std::exchange(alive, 0), 0);
    HostTest::TearDown();
  }
};

TEST_F(ContainersTest, OwnersHoldOneObject) {
  Owner<Thing> owner = Owner(new SpecialThing);
  Thing* const thing = owner.get();
  // An assignment that throws must leave the owner as it was.
  EXPECT_THROW(owner = thing, DualOwnership);
  EXPECT_EQ(owner.get(), thing);
  Owner<Thing> other(new Thing);
  owner = std::move(other);
  EXPECT_FALSE(other);
  // The SpecialThing went when the owner took the other object.
  EXPECT_EQ(alive, 1);
  // Through a second name the owner is moved into itself, and must not delete what it holds.
  Owner<Thing>& same = owner;
  owner = std::move(same);
  EXPECT_TRUE(owner);
  // After release nobody owns the object, and without this delete TearDown would count one.
  delete owner.release();
}

TEST_F(ContainersTest, SharedObjectsGoWithTheLast) {
  RefPtr<Thing> a(new Thing), b = a;
  RefPtr<Thing const> c(b.get());
  EXPECT_EQ(a->getRefCt().get(), 3);
  EXPECT_EQ(Thing(*a).getRefCt().get(), 0);
  a = a.get();
  a = nullptr;
  // a is already null here, so b lets go as well and c alone keeps the object.
  b = std::move(a);
  EXPECT_EQ(alive, 1);
  EXPECT_EQ(ThreadSafeReferenceCount().decrement(), -1);
  EXPECT_NE(host.takeReports().find("Tasks/ThreadSafe"), std::string::npos);
}

TEST_F(ContainersTest, TemporaryValuesGoBack) {
  int value = 1;
  {
    // A setter without a variable has nothing to restore when it ends.
    TemporaryValueSetter<int> outer;
    {
      TemporaryValueSetter<int> inner(value, 2);
      // The duty to restore goes along: the value stays 2 until the block ends, then becomes 1
      // again.
      TemporaryValueSetter<int> moved(std::move(inner));
      EXPECT_EQ(value, 2);
    }
    EXPECT_EQ(value, 1);
  }
  EXPECT_EQ(value, 1);
}

// The same walk for items of several kinds, in arrays with and without room inside.
template<class Array> class ArrTest : public ContainersTest {};
using Arrays = testing::Types<Arr<int>, Arr<AString>, gfx::InlineArr<int, 3>, gfx::InlineArr<AString, 3>>;
TYPED_TEST_SUITE(ArrTest, Arrays);

TYPED_TEST(ArrTest, HoldsItsItems) {
  using T = std::remove_cvref_t<decltype(std::declval<TypeParam>()[0])>;
  auto const item = [](int i) {
    if constexpr (std::is_same_v<T, int>) return i;
    else return AString::format("a text that isn't short: %d", i);
  };
  // In the expected list a negative number stands for a default item, that is 0 or an empty text.
  auto const sequence = [&](TypeParam const& array, std::initializer_list<int> expected) {
    return std::equal(array.begin(), array.end(), expected.begin(), expected.end(),
                      [&](T const& a, int b) { return a == (b < 0 ? T() : item(b)); });
  };
  TypeParam a;
  for (int i = 0; i < 3; ++i) a.append(item(i));
  a.append(a[0]);  // grows while it reads its own item
  a.append(a);
  EXPECT_TRUE(sequence(a, {0, 1, 2, 0, 0, 1, 2, 0}));
  // The second argument is a count: of 0 1 2 0 0 1 2 0 the items 1 to 5 go, and 0 2 0 stay.
  a.remove(1, 5);
  *a.insert(1) = item(7);
  EXPECT_TRUE(sequence(a, {0, 7, 2, 0}));
  a.resize(6);
  a.insert(0, 2);
  EXPECT_TRUE(sequence(a, {-1, -1, 0, 7, 2, 0, -1, -1}));
  a.resize(-1);
  EXPECT_TRUE(a.empty());

  TypeParam b;
  b.append(item(1));
  a = b;
  EXPECT_TRUE(a == b);
  a.append(item(2));
  a.swap(b);
  EXPECT_TRUE(sequence(a, {1}) && sequence(b, {1, 2}));
  a = std::move(b);
  EXPECT_TRUE(sequence(a, {1, 2}) && b.empty());
  // An array that was moved from is empty, but can be filled again.
  b.append(item(5));
  TypeParam c(std::move(a));
  EXPECT_TRUE(sequence(c, {1, 2}) && a.empty() && sequence(b, {5}));
}

TEST_F(ContainersTest, ArraysOfPoints) {
  Arr<double[3]> points;
  double const point[3] = {1, 2, 3};
  EXPECT_EQ(points.data(), nullptr);
  EXPECT_EQ(points.memorySize(), 0u);
  points.append(point);
  EXPECT_EQ((*points.extend())[2], 0);
  points.append(points[0]);
  // Removes the zeros that extend made. Two points of 1 + 2 + 3 stay, hence the sum of 12.
  points.remove(1);
  EXPECT_EQ(points.size(), 2);
  EXPECT_EQ(points.back()[2], 3);
  double sum = 0;
  for (double const(&p)[3] : points) sum = std::accumulate(p, p + 3, sum);
  EXPECT_EQ(sum, 12);
  Arr<char[3]> exact;
  exact.resize(5);
  EXPECT_EQ(exact.memorySize(), 32u);  // 16 for the head, 15 for the items, in whole words
}

TEST_F(ContainersTest, ArraysOwnAndMayHoldEachOther) {
  OwnerArr<Thing> things;
  for (int i = 0; i < 5; ++i) things.append(Owner(new Thing));
  things.remove(0, 2);
  EXPECT_EQ(alive, 3);
  // Makes room for two null pointers, so the number of living things only rises with the
  // assignment below.
  things.insert(0, 2);
  things[0] = new SpecialThing;
  EXPECT_EQ(alive, 4);

  struct Tree {
    Arr<Tree> children;
    int number = 0;
  };
  Tree tree;
  tree.children.resize(2);
  tree.children[1].children.extend()->number = 5;
  tree.children = tree.children[1].children;  // what is copied lies in what goes
  EXPECT_EQ(tree.children[0].number, 5);
  tree.children[0].children.extend()->number = 6;
  tree.children = std::move(tree.children[0].children);
  EXPECT_EQ(tree.children[0].number, 6);
}

TEST_F(ContainersTest, WrongIndicesEndTheProgram) {
  Arr<int> array{1, 2};
  EXPECT_DEATH(array[2], "");
  EXPECT_DEATH(array[-1], "");
  EXPECT_DEATH(Arr<int>().back(), "");
  // Two items from index 1 on would reach index 2, one past the last.
  EXPECT_DEATH(array.remove(1, 2), "");
}

TEST_F(ContainersTest, MapsMakeTheirTreeWhenTheyNeedIt) {
  static_assert(sizeof(crs::Map<int, AString>) == sizeof(void*));
  crs::Map<int, AString> map;
  EXPECT_EQ(map.begin(), map.end());
  EXPECT_EQ(map.find(1), map.end());
  EXPECT_EQ(map.erase(1), 0);
  EXPECT_EQ(map.get(1), nullptr);
  map[2] = "two";
  // insert leaves an existing entry alone, which is why the map still says "two" at the end.
  EXPECT_FALSE(map.insert({2, "2"}).second);
  map.insert({1, "one"});
  crs::Map<int, AString> copy = map;
  EXPECT_TRUE(copy == map);
  *copy.get(1) = "eins";
  EXPECT_FALSE(copy == map);
  // erase returns the entry after the erased one.
  EXPECT_EQ(copy.erase(copy.begin())->first, 2);
  copy.erase(2);
  EXPECT_TRUE((copy == crs::Map<int, AString>()));  // emptied, or never filled
  EXPECT_EQ(map.lower_bound(2)->second, "two");

  crs::Set<AString> names;
  for (char const* name : {"b", "a", "b"}) names.insert(name);
  EXPECT_EQ(names.size(), 2);
  EXPECT_EQ(*names.begin(), "a");
}

}
