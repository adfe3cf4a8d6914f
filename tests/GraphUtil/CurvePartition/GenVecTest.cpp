/*
 * Checks vector arithmetic where the result is also an operand, then misuse that must be reported
 * and survived. With {3, 4}, 2a + a gives {9, 12}, whose norm is 15.
 */
#include "GraphUtil/CurvePartition/GenVec.h"
#include "tests/support/HostTest.h"

using GenVecTest = HostTest;

TEST_F(GenVecTest, ResultsMayBeOperandsAndMisuseIsReported) {
  GenVec a(Arr<double>{3, 4}), tiny(Arr<double>{1e-5, 0}), none;
  double norm, product;
  EXPECT_EQ(GenVec::linCom(2, a, 1, a, &a), 0);
  EXPECT_TRUE(a.isAlmostEqual(GenVec(Arr<double>{9, 12})));
  EXPECT_EQ(a.normalize(&norm), 0);
  EXPECT_DOUBLE_EQ(norm, 15);
  EXPECT_DOUBLE_EQ(a[1], 0.8);
  // A norm of 1e-5 is too small to divide by, so the vector stays as it was.
  EXPECT_EQ(tiny.normalize(&norm), 1);
  EXPECT_EQ(tiny[0], 1e-5);
  EXPECT_FALSE(a.isAlmostEqual(none));
  EXPECT_EQ(host.takeReports(), "");

  a[2] = 5;
  EXPECT_EQ(GenVec::innerProd(a, none, &product), 5);
  EXPECT_EQ(none.norm(), 0);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GCurvePartition: Invalid GenVec or index for operator [].\n"
            "5 GraphUtil/GCurvePartition: Invalid input for GenVec::innerProd.\n"
            "8 GraphUtil/GCurvePartition: Invalid GenVec.\n");
}
