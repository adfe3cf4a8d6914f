/*
 * Checks that getInstance keeps returning the object that was made first: later and copied ones
 * neither replace it nor unregister it when they die, and null comes back once the first is gone.
 */
#include "Standard/GraphicsHigherDLLAccess.h"
#include "tests/support/HostTest.h"
#include <memory>

namespace {

struct Higher : DLLAccess_HaldorFoundation {
  bool isNodeVisible(GNode const&, DBView const*) override { return true; }
  bool polygonsOverlap(Arr<double[2]> const&, Arr<double[2]> const&) override { return false; }
  bool usesStylePenSizing(DBView const*) override { return false; }
  Selection* copySelection(Selection const*) override { return nullptr; }
  void freeSelection(Selection*) override {}
};

class HigherLibrary : public HostTest {};

TEST_F(HigherLibrary, TheFirstObjectIsTheOne) {
  EXPECT_EQ(DLLAccess_HaldorFoundation::getInstance(), nullptr);
  auto first = std::make_unique<Higher>();
  {
    Higher const second;
    EXPECT_EQ(host.takeReports(),
              "10 Standard/GraphicsHigherDLLAccess: Multiple instances of DLLAccess_HaldorFoundation detected.\n");
    Higher const copy(*first);
    EXPECT_EQ(DLLAccess_HaldorFoundation::getInstance(), first.get());
  }
  EXPECT_EQ(DLLAccess_HaldorFoundation::getInstance(), first.get());
  // Destroyed by hand, since the last check needs the first object gone while the test still runs.
  first.reset();
  EXPECT_EQ(DLLAccess_HaldorFoundation::getInstance(), nullptr);
}

}
