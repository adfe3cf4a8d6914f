/*
 * Checks rectangle arithmetic, transform order, rounding, pixel storage and region combining
 * against numbers worked out by hand. Each test makes its own objects, but its steps build on one
 * another: the bitmap is created again and again, and the regions carry the result of one
 * combination into the next. The order of the lines therefore matters.
 */
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Region.h"
#include <climits>
#include <gtest/gtest.h>

namespace {

TEST(Rect, IntersectAndSubtract) {
  CRect const a{0, 0, 10, 10};
  CRect r;
  EXPECT_TRUE(r.IntersectRect(a, {5, -5, 20, 3}));
  EXPECT_EQ(r, (CRect{5, 0, 10, 3}));
  EXPECT_FALSE(r.IntersectRect(a, {10, 0, 20, 10}));  // touching
  EXPECT_EQ(r, CRect());
  // The rest is a single rectangle only where b spans the full width or height of a and reaches
  // one of its sides. {5, 5, 20, 20} bites off a corner and {0, 4, 10, 6} a middle band, so a
  // comes back whole.
  struct {
    CRect b, rest;
  } const cases[] = {{{5, -5, 20, 20}, {0, 0, 5, 10}},
                     {{-5, -5, 5, 20}, {5, 0, 10, 10}},
                     {{0, 0, 10, 4}, {0, 4, 10, 10}},
                     {{0, 4, 10, 10}, {0, 0, 10, 4}},
                     {{5, 5, 20, 20}, a},
                     {{0, 4, 10, 6}, a},
                     {{20, 20, 30, 30}, a},
                     {{-1, -1, 11, 11}, {}}};
  for (auto const& [b, rest] : cases) {
    EXPECT_EQ(r.SubtractRect(a, b), rest != CRect());
    EXPECT_EQ(r, rest);
  }
}

TEST(Rect, TransformsAndRatios) {
  XFORM const flip{1, 0, 0, -1, 0, 0}, move{1, 0, 0, 1, 5, 7};
  // The left factor acts first: a flip followed by a move keeps the offset (5, 7), while the
  // reverse order flips the offset too, to (5, -7).
  EXPECT_EQ(flip * move, (XFORM{1, 0, 0, -1, 5, 7}));
  EXPECT_EQ(move * flip, (XFORM{1, 0, 0, -1, 5, -7}));
  EXPECT_EQ(MulDiv(10, 96, 72), 13);
  EXPECT_EQ(MulDiv(5, 1, 2), 3);
  EXPECT_EQ(MulDiv(-5, 1, 2), -3);
  EXPECT_EQ(MulDiv(5, 1, -2), -3);
  EXPECT_EQ(MulDiv(1, 1, 0), -1);
  EXPECT_EQ(MulDiv(INT_MAX, 2, 1), -1);
  EXPECT_EQ(MulDiv(INT_MIN, INT_MIN, INT_MIN), INT_MIN);
}

TEST(Bitmap, HasPixelsOrNone) {
  CBitmap bitmap;
  EXPECT_TRUE(bitmap.CreateDIBSection(3, 2, 24));
  // Three pixels take 9 bytes, padded to a multiple of 4. Row 0 is stored last, so its byte 2 is
  // bits[12 + 2].
  EXPECT_EQ(bitmap.bytesPerRow, 12);
  bitmap.row(0)[2] = 0x80;
  EXPECT_EQ(bitmap.bits[14], 0x80);
  EXPECT_EQ(bitmap.pixel(0, 0), 0x800000u);
  for (auto [width, height, depth] : {std::array{0, 1, 32}, {1, -1, 32}, {1, 1, 8}, {INT_MAX, INT_MAX, 32}}) {
    EXPECT_FALSE(bitmap.CreateDIBSection(width, height, depth));
    EXPECT_EQ(bitmap.width + bitmap.height + bitmap.bitsPerPixel + bitmap.bytesPerRow + int(bitmap.bits.size()), 0);
  }
  gfx::bitmapsToFail = 1;
  EXPECT_FALSE(bitmap.CreateDIBSection(3, 2, 24));
  EXPECT_TRUE(bitmap.CreateDIBSection(1, 1, 16));
  // 0x8410 splits into 5, 6 and 5 bits: 16, 32 and 16. Repeating their high bits below widens them
  // to 0x84, 0x82 and 0x84.
  bitmap.bits = {0x10, 0x84, 0, 0};
  EXPECT_EQ(bitmap.pixel(0, 0), 0x848284u);
}

TEST(Region, CombinesPixels) {
  CRgn a(CRect{10, 10, 0, 0}), none;
  EXPECT_TRUE(a && !none);
  EXPECT_TRUE(a.CombineRgn(CRgn(CRect{5, 5, 15, 15}), RGN_AND));
  EXPECT_EQ(a.GetRgnBox(), (CRect{5, 5, 10, 10}));
  CRgn copy = a;
  EXPECT_TRUE(copy.CombineRgn(CRgn(CRect{5, 5, 10, 8}), RGN_DIFF));
  EXPECT_EQ(copy.GetRgnBox(), (CRect{5, 8, 10, 10}));
  EXPECT_TRUE(copy.CombineRgn(CRgn(CRect{0, 0, 1, 1}), RGN_OR));
  EXPECT_EQ(copy.GetRgnBox(), (CRect{0, 0, 10, 10}));
  EXPECT_EQ(a.GetRgnBox(), (CRect{5, 5, 10, 10}));
  EXPECT_TRUE(a.CombineRgn(CRgn(CRect{0, 0, 3, 0}), RGN_AND));
  EXPECT_TRUE(a && a.isEmpty());
  // A failed combination costs a its region: the last check of this test finds it false.
  EXPECT_FALSE(a.CombineRgn(none, RGN_OR));

  // Polygons are painted only as far as they matter
  CPoint const triangle[] = {{0, 0}, {INT_MAX, 0}, {0, INT_MAX}};
  int const three = 3;
  CRgn const far(triangle, &three, 1, WINDING);
  CRgn all(CRect{INT_MIN, INT_MIN, INT_MAX, INT_MAX}), some(CRect{-5, -5, 7, 9});
  EXPECT_TRUE(all.CombineRgn(far, RGN_AND));
  EXPECT_EQ(all.GetRgnBox().left, 0);
  EXPECT_TRUE(some.CombineRgn(far, RGN_AND));
  EXPECT_EQ(some.GetRgnBox(), (CRect{0, 0, 7, 9}));
  EXPECT_TRUE(some.CombineRgn(far, RGN_DIFF));
  EXPECT_TRUE(some.isEmpty());
  EXPECT_FALSE(a);
}

}
