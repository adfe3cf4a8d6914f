/*
 * Checks how a FacetCntrl takes over, copies and loses its triangle tester on assignment, and how
 * forced settings and the limit for new points act on it.
 */
#include "GNodes/Faces/FacetCntrl.h"
#include "tests/support/HostTest.h"

namespace {
using FacetControl = HostTest;

struct Tester : FaceFacetingTriangleTester {
  explicit Tester(bool copies) : canBeCopied(copies) {}
  Owner<FaceFacetingTriangleTester> copy() const override {
    // An empty result stands for a tester that cannot be copied.
    return Owner<FaceFacetingTriangleTester>(canBeCopied ? new Tester(true) : nullptr);
  }
  bool triangleIsAcceptable(UV* const) const override { return true; }
  bool canBeCopied;
};

Owner<FaceFacetingTriangleTester> tester(bool canBeCopied) {
  return Owner<FaceFacetingTriangleTester>(new Tester(canBeCopied));
}
}

TEST_F(FacetControl, CopiesItsTester) {
  FacetCntrl a, b;
  Owner<FaceFacetingTriangleTester> owner = tester(true);
  a.setTriangleTester(owner);
  a.chordalEps = 7;
  EXPECT_FALSE(owner);
  b = a;
  EXPECT_TRUE(b.getTriangleTester() && b.getTriangleTester() != a.getTriangleTester() && b.chordalEps == 7);
  b = FacetCntrl();
  // Assigning a control without a tester keeps the one b has, while the plain values are replaced.
  EXPECT_TRUE(b.getTriangleTester() && b.chordalEps == 1.0 / 24);
  owner = tester(false);
  a.setTriangleTester(owner);
  b = a;
  // When the copy fails, b loses its former tester too, and this is reported.
  EXPECT_FALSE(b.getTriangleTester());
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/FacetCntrl: Cannot copy FaceFacetingTriangleTester; face triangulation may not satisfy input "
            "requirements.\n");
}

TEST_F(FacetControl, CanBeForced) {
  FacetCntrl control;
  control.minAngle = control.faceLod = 5;
  g_dbgTriangleMaxSize = 3;
  control.adjustForForcedSettings();
  // The setting is global, so it is put back before anything is checked.
  g_dbgTriangleMaxSize = 0;
  EXPECT_TRUE(control.minAngle == FacetCntrl::standardMinAngle && control.maxSize == 3 && control.faceLod == 5);
  EXPECT_TRUE(!control.increaseMaxNumNewPoints(20000) && control.increaseMaxNumNewPoints(20001));
}
