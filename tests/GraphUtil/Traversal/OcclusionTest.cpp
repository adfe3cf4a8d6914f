/*
 * Paints element numbers as colours into a tiny bitmap and checks which elements the occlusion
 * manager then reports as visible. The manager reads the rectangle it is given, turns colours back
 * into numbers and calls recordVisibleElement, which is overridden here to write a log of viewport
 * and number. An id manager, set beforehand, tells which numbers exist.
 */
#include "GraphUtil/Stages/GRepHolderIdManager.h"
#include "GraphUtil/Traversal/OcclusionMgrBase.h"
#include "platform/gdi/Bitmap.h"
#include "tests/support/HostTest.h"

namespace {

class Manager : public OcclusionMgrBase {
public:
  void recordVisibleElement(int viewport, int id) override {
    log += std::to_string(viewport) + ":" + std::to_string(id) + " ";
  }
  std::string take() { return std::exchange(log, {}); }
  std::string log;
};

class OcclusionTest : public HostTest {
protected:
  OcclusionTest() {
    ids.number(records, ElementId());
    manager.setGRepHolderIdManager(&ids);
    bitmap.CreateDIBSection(4, 3, 32);
  }
  // The lowest row is read first
  bool read(std::initializer_list<std::uint32_t> colors, CRect const& rect = {0, 0, 4, 3}) {
    int i = 0;
    for (std::uint32_t const color : colors) {
      // The pixels hold red and blue in the opposite order from the number. The top byte is filled
      // to show that it does not count. Pixels that are not given keep what the last picture left
      // there.
      reinterpret_cast<std::uint32_t*>(bitmap.row(2 - i / 4))[i % 4] = gfx::swapRedAndBlue(color) | 0x7F000000;
      ++i;
    }
    return manager.readBitmap(&bitmap, rect, 2);
  }
  Arr<GRepHolder> records = [] {
    Arr<GRepHolder> some;
    some.resize(300);
    return some;
  }();
  GRepHolderIdManager ids;
  Manager manager;
  CBitmap bitmap;
};

}

TEST_F(OcclusionTest, ReadsNumbersFromColors) {
  constexpr std::uint32_t white = 0xFFFFFF, black = 0;
  EXPECT_TRUE(read({white, black, white, white}));
  EXPECT_EQ(manager.take(), "");
  EXPECT_TRUE(read({7, 7, 8, 7, 300, 0x100, white, 7, white, white, white, 9}));
  // White and black are no elements. Neighbours with the same number are reported once, so 7, 7,
  // 8, 7 becomes 7, 8, 7, while a number that returns later is reported again.
  EXPECT_EQ(manager.take(), "2:7 2:8 2:7 2:300 2:256 2:7 2:9 ");
  EXPECT_TRUE(read({9, 9, 9, 9}, {-5, 2, 100, 100}));  // what ended the last picture is seen in this one, too
  EXPECT_EQ(manager.take(), "2:9 ");
  EXPECT_TRUE(read({1, 2, 3, 4, 5, 6, 7, 8}, {1, 1, 3, 2}));
  // The rectangle covers columns 1 and 2 of the middle row, which holds 5 to 8.
  EXPECT_EQ(manager.take(), "2:6 2:7 ");

  // Column 4 is already past the right edge, so nothing remains of the rectangle.
  EXPECT_FALSE(read({}, {4, 0, 9, 9}));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/OcclusionMgrBase: Invalid rectangle for Occlusion Manager.\n");
  EXPECT_FALSE(manager.readBitmap(nullptr, {}, 0));
  EXPECT_NE(host.takeReports().find("Assertion failed"), std::string::npos);
  CBitmap empty;
  EXPECT_FALSE(manager.readBitmap(&empty, {}, 0));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/OcclusionMgrBase: Invalid 32 bitmap.\n");
}

// When in doubt, nothing is left out.
TEST_F(OcclusionTest, WrongNumbersMakeAllVisible) {
  records.resize(4);
  ids.reset();
  ids.number(records, ElementId());
  EXPECT_TRUE(read({2, 5, 3, 3}));
  // The 2 is recorded normally. The 5 exceeds the four records, so 1 to 4 are all recorded and
  // reading stops before the 3s.
  EXPECT_EQ(manager.take(), "2:2 2:1 2:2 2:3 2:4 ");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/OcclusionMgrBase: The id color in occlusion bitmap is out of range!\n");
  manager.setGRepHolderIdManager(nullptr);
  EXPECT_FALSE(read({2}));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/OcclusionMgrBase: Cannot use occlusion information!\n");
  unsigned flags[] = {0, 3, 0, 1};
  manager.recordVisibleElements(1, flags, 4);
  // Any flag but zero counts, and numbers start at 1, so places 1 and 3 become 2 and 4.
  EXPECT_EQ(manager.take(), "1:2 1:4 ");
}

TEST_F(OcclusionTest, KnowsWhichViewportsAreValid) {
  manager.prepareVisibilityStructure(2);
  manager.setViewportVisibilityInfoValid(1, true);
  // A viewport's own mark counts only while the information as a whole is valid.
  EXPECT_FALSE(manager.isViewportVisibilityInfoValid(1));
  manager.setVisibilityInfoValid(true);
  EXPECT_TRUE(manager.isViewportVisibilityInfoValid(1) && !manager.isViewportVisibilityInfoValid(0));
  for (int const outside : {-1, 2}) {
    manager.setViewportVisibilityInfoValid(outside, true);
    EXPECT_FALSE(manager.isViewportVisibilityInfoValid(outside));
  }
  Manager copy(manager);
  copy.setViewportVisibilityInfoValid(0, true);
  // A copy has marks of its own, so changing them leaves the first manager as it was.
  EXPECT_FALSE(manager.isViewportVisibilityInfoValid(0));
}
