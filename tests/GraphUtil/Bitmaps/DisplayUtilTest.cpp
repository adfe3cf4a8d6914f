/*
 * Tests the bitmap helpers and the raster image class built around such bitmaps. Small bitmaps are
 * filled with words that tell their position, an operation runs on a rectangle, and single pixels
 * are compared, so a shifted or flipped copy shows up at once. Two conventions run through the
 * expectations: colors passed as arguments have red in the low byte while pixels have blue there,
 * and a top byte of 0xFF in a 32-bit pixel means transparent. Refused calls are judged by the one
 * report they leave with the host, which is taken before the next call.
 */
#include "GraphUtil/Bitmaps/DisplayUtil.h"
#include "platform/foundation/AString.h"
#include "platform/foundation/Arr.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/RasterImage.h"
#include "tests/support/HostTest.h"
#include <cstring>
#include <filesystem>
#include <numeric>
#include <vector>

namespace {

constexpr char const* warning = "8 GraphUtil/DisplayUtil: ";

class DisplayUtilTest : public HostTest {
protected:
  // The one report since the last call must begin so
  void expectReport(std::string const& start, int line = __builtin_LINE()) {
    // Taking the reports also clears them, so each refused call needs its own check before the
    // next report can arrive.
    std::string const reports = host.takeReports();
    // The first line break must be the last character, which means exactly one report. With no
    // report both sides of that comparison are npos, so it is the prefix that catches this case.
    EXPECT_TRUE(reports.starts_with(start) && reports.find('\n') == reports.size() - 1)
        << "line " << line << ": " << reports;
  }
  // The default argument picks up the caller's line here and must be handed on, or failures would
  // point at this helper.
  void expectAssertion(int line = __builtin_LINE()) { expectReport("Assertion failed: line ", line); }
};

CBitmap makeBitmap(int width, int height, int bits) {
  CBitmap bitmap;
  // EXPECT is used because ASSERT returns without a value and does not compile in a function that
  // returns a bitmap.
  EXPECT_TRUE(bitmap.CreateDIBSection(width, height, bits));
  return bitmap;
}

void setPixel(CBitmap& bitmap, int x, int y, std::uint32_t word) {
  // Copies as many bytes as a pixel has: with 24 bits the top byte of the word is dropped, and the
  // neighbor to the right stays whole.
  std::memcpy(bitmap.row(y) + x * (bitmap.bitsPerPixel / 8), &word, bitmap.bitsPerPixel / 8);
}

// Each pixel has its own word: column + 16 * row + 1
CBitmap makeNumbered(int width, int height, int bits = 32) {
  // Adding 1 keeps all words apart from the 0 of a fresh bitmap. The words are unique only up to a
  // width of 16; a wider bitmap would repeat them in the next row.
  CBitmap bitmap = makeBitmap(width, height, bits);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) setPixel(bitmap, x, y, x + 16 * y + 1);
  return bitmap;
}

TEST_F(DisplayUtilTest, CreatesBitmaps) {
  EXPECT_FALSE(DisplayUtil::createBitmap(0, 5, 32));
  expectReport(std::string(warning) + "Invalid size of bitmap.");

  // Short of memory once, then twice
  for (int fails : {1, 2}) {
    // After one failure the second attempt succeeds; after two the caller gets a bitmap object of
    // width 0, not null. Either way there is a single report.
    gfx::bitmapsToFail = fails;
    EXPECT_EQ(DisplayUtil::createBitmap(5, 6, 24)->width, fails == 1 ? 5 : 0);
    expectReport(std::string(warning) +
                 "Could not create a 5x6x24 bitmap. Probably memory is low. Trying to free triangles memory.");
  }

  CBitmap const bitmap = makeBitmap(5, 3, 24);
  int width, height;
  BITMAPINFO info;
  EXPECT_EQ(DisplayUtil::getBitmapInfo(&bitmap, &width, &height, &info), bitmap.bits.data());
  // Rows are padded to four bytes: 5 pixels of 3 bytes make 15, padded to 16, and three rows make
  // 48.
  EXPECT_TRUE(width == 5 && height == 3 && info.biWidth == 5 && info.biHeight == 3 && info.biBitCount == 24 &&
              info.biSizeImage == 48);
  // Null is answered without a report; otherwise the next expectReport would find two.
  EXPECT_EQ(DisplayUtil::getBitmapInfo(nullptr, &width, &height, &info), nullptr);

  EXPECT_EQ(DisplayUtil::duplicateBitmap(&bitmap)->bits, bitmap.bits);
  EXPECT_FALSE(DisplayUtil::duplicateBitmap(nullptr));
  expectReport(std::string(warning) + "Invalid bitmap.");
  CBitmap const coarse = makeBitmap(5, 3, 16);
  EXPECT_FALSE(DisplayUtil::duplicateBitmap(&coarse));
  expectReport(std::string(warning) + "Invalid format of bitmap to copy.");
}

TEST_F(DisplayUtilTest, CopiesPixels) {
  for (int const bits : {24, 32}) {
    CBitmap const from = makeNumbered(6, 5, bits);
    CBitmap to = makeBitmap(7, 4, bits);
    // Right and bottom are exclusive, so both rectangles are 2 by 3 and the pixel (3, 1) comes
    // from (1, 0).
    DisplayUtil::copyBitmap(&to, {3, 1, 5, 4}, &from, {1, 0, 3, 3});
    for (int y = 0; y < 4; ++y)
      for (int x = 0; x < 7; ++x) EXPECT_EQ(to.pixel(x, y), x >= 3 && x < 5 && y >= 1 ? from.pixel(x - 2, y - 1) : 0);
  }
  CBitmap from = makeNumbered(6, 5), to = makeBitmap(2, 2, 24);
  setPixel(from, 3, 2, 0xFF112233);
  // The rectangle has four rows but the target only two, and the lower ones are taken: row 0 comes
  // from row 2, row 1 from row 3.
  DisplayUtil::copyBitmap32to24(&from, &to, {3, 0, 5, 4});
  EXPECT_EQ(to.pixel(0, 0), 0x112233u);
  EXPECT_EQ(to.pixel(1, 1), from.pixel(4, 3));

  std::vector<std::uint32_t> words(4);
  DisplayUtil::copyBitmapToRawData(&from, {3, 1, 5, 3}, words.data(), GRasterOperation_Copy);
  // Raw data begins with the bottom row, so row 2 precedes row 1. Copying also inverts the top
  // byte: 0xFF112233 becomes 0x00112233, and the numbered pixels gain 0xFF.
  EXPECT_EQ(words, (std::vector<std::uint32_t>{0x00112233, 0xFF000000 | from.pixel(4, 2), 0xFF000000 | from.pixel(3, 1),
                                               0xFF000000 | from.pixel(4, 1)}));
  DisplayUtil::copyBitmapToRawData(&from, {3, 2, 4, 3}, words.data(), GRasterOperation_Xor);
  // With this operation the top byte arrives as it was in the bitmap.
  EXPECT_EQ(words[0], 0xFF112233);
  std::iota(words.begin(), words.end(), 100);
  DisplayUtil::copyRawDataToBitmap(&from, {0, 0, 2, 2}, words.data());
  // The way back is bottom row first as well: 100 and 101 fill row 1, 102 and 103 fill row 0. Here
  // the top byte is not inverted.
  EXPECT_EQ(from.pixel(0, 1), 100u);
  EXPECT_EQ(from.pixel(1, 0), 103u);
}

TEST_F(DisplayUtilTest, FillsAndCombines) {
  CBitmap bitmap = makeNumbered(6, 5), other = makeBitmap(6, 5, 32);
  DisplayUtil::cleanBitmap32(&bitmap, {0, 0, 6, 1}, true, 0x112233);
  // Red and blue change places on the way from the argument to the pixel, and true sets the top
  // byte.
  EXPECT_EQ(bitmap.pixel(5, 0), 0xFF332211);
  EXPECT_EQ(bitmap.pixel(0, 1), 17u);
  DisplayUtil::cleanBitmap32Transparent(&bitmap, {1, 1, 2, 2});
  // Only the top byte changes; the color 1 + 16 + 1 = 18 survives underneath.
  EXPECT_EQ(bitmap.pixel(1, 1), 0xFF000000 | 18);

  DisplayUtil::cleanBitmap32(&other, {0, 0, 6, 5}, false, 0x0000FF);
  DisplayUtil::combineBitmaps(&other, &bitmap, {0, 0, 3, 2}, GRasterOperation_Copy);
  EXPECT_EQ(other.pixel(0, 0), 0xFF0000u);  // nothing to see there
  // An opaque pixel replaces the target, while (3, 1) lies just outside the rectangle and keeps
  // its color.
  EXPECT_EQ(other.pixel(0, 1), 17u);
  EXPECT_EQ(other.pixel(3, 1), 0xFF0000u);
  DisplayUtil::combineBitmaps(&other, &bitmap, {0, 1, 1, 2}, GRasterOperation_Xor);
  // Both bitmaps hold 17 here after the copy, and 17 xor 17 is 0.
  EXPECT_EQ(other.pixel(0, 1), 0u);
}

TEST_F(DisplayUtilTest, ReportsWhatDoesNotFitAndChangesNothing) {
  CBitmap const untouched = makeNumbered(6, 5);
  CBitmap bitmap = untouched, small = makeBitmap(4, 4, 32), colored = makeBitmap(6, 5, 24);
  std::uint32_t words[64] = {};
  // One rectangle for each way to be wrong: too wide, starting before 0, too tall, left beyond
  // right, top beyond bottom.
  for (CRect const& rect : {CRect{0, 0, 7, 5}, {-1, 0, 3, 3}, {0, 0, 2, 6}, {4, 0, 2, 5}, {0, 3, 2, 1}}) {
    SCOPED_TRACE(testing::Message() << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom);
    DisplayUtil::copyBitmap(&bitmap, rect, &bitmap, rect);
    expectAssertion();
    DisplayUtil::copyBitmapToRawData(&bitmap, rect, words, GRasterOperation_Copy);
    expectAssertion();
    DisplayUtil::copyRawDataToBitmap(&bitmap, rect, words);
    expectAssertion();
    DisplayUtil::cleanBitmap32(&bitmap, rect, true, 0);
    expectAssertion();
    DisplayUtil::combineBitmaps(&bitmap, &bitmap, rect, GRasterOperation_Xor);
    expectAssertion();
    DisplayUtil::prepareTranspBitmap(&bitmap, rect, 0xFF, 0);
    expectAssertion();
    DisplayUtil::invertBitmapTransparency(&bitmap, rect);
    expectAssertion();
    EXPECT_FALSE(DisplayUtil::cropBitmap(&bitmap, rect));
    expectAssertion();
    // For a rectangle that does not fit, the answer is "empty", besides the assertion.
    EXPECT_TRUE(DisplayUtil::isBitmapEmpty(&bitmap, rect));
    expectAssertion();
  }
  CRect const inside{0, 0, 3, 3};
  // Each rectangle fits its bitmap, but their heights differ, 3 against 4.
  DisplayUtil::copyBitmap(&bitmap, inside, &small, {0, 0, 3, 4});
  expectAssertion();
  DisplayUtil::copyBitmap(&bitmap, inside, &colored, inside);
  expectAssertion();
  // The rectangle lies inside both bitmaps; combining still refuses because the bitmaps differ in
  // size.
  DisplayUtil::combineBitmaps(&bitmap, &small, inside, GRasterOperation_Copy);
  expectAssertion();
  DisplayUtil::copyBitmap32to24(&small, &colored, {0, 0, 4, 4});
  expectAssertion();
  DisplayUtil::prepareTranspBitmap(&colored, inside, 0xFF, 0);
  expectAssertion();
  DisplayUtil::cleanBitmap32(nullptr, inside, true, 0);
  expectAssertion();
  // Compared once after all refused calls, so a write by one of them would show here.
  EXPECT_EQ(bitmap.bits, untouched.bits);

  // A bitmap without pixels gets a warning that names the operation, unlike the null passed to
  // cleanBitmap32 above, which is an assertion.
  CBitmap none;
  DisplayUtil::copyBitmap(&bitmap, inside, nullptr, inside);
  expectReport(std::string(warning) + "Invalid bitmap to copy.");
  DisplayUtil::combineBitmaps(&none, &bitmap, inside, GRasterOperation_Copy);
  expectReport(std::string(warning) + "Invalid bitmap to combine.");
  DisplayUtil::cleanBitmap32(&none, inside, true, 0);
  expectReport(std::string(warning) + "Invalid 32 bitmap.");
  EXPECT_FALSE(DisplayUtil::cropBitmap(&none, inside));
  expectReport(std::string(warning) + "Invalid bitmap to crop.");
}

TEST_F(DisplayUtilTest, CropsAndResizes) {
  CBitmap bitmap = makeNumbered(6, 5, 24);
  ASSERT_TRUE(DisplayUtil::cropBitmap(&bitmap, {2, 1, 5, 3}));
  // The crop happens in place: the new corner is the old (2, 1), 2 + 16 + 1 = 19, and the opposite
  // one the old (4, 2), 4 + 32 + 1 = 37.
  EXPECT_TRUE(bitmap.width == 3 && bitmap.height == 2 && bitmap.pixel(0, 0) == 19 && bitmap.pixel(2, 1) == 37);

  // The picture fills the largest rectangle of its proportions
  struct {
    int width, height, newWidth, newHeight;
    // 100 by 50 shrinks to 40 by 20 and leaves 10 rows above and below. In the fifth row 30 by 20
    // becomes 15 by 10; half of the remaining 25 is rounded down, so the picture starts at column
    // 12.
    CRect picture;
  } const rows[] = {
      {100, 50, 40, 40, {0, 10, 40, 30}}, {50, 100, 40, 40, {10, 0, 30, 40}}, {10, 10, 40, 20, {10, 0, 30, 20}},
      {10, 10, 20, 40, {0, 10, 20, 30}},  {30, 20, 40, 10, {12, 0, 27, 10}},  {20, 30, 10, 40, {0, 12, 10, 27}},
  };
  for (auto const& row : rows) {
    SCOPED_TRACE(testing::Message() << row.width << " x " << row.height << " to " << row.newWidth << " x "
                                    << row.newHeight);
    CBitmap picture = makeBitmap(row.width, row.height, 32);
    DisplayUtil::cleanBitmap32(&picture, {0, 0, row.width, row.height}, false, 0x0000FF);
    Owner<CBitmap> const result = DisplayUtil::resizeBitmap(&picture, row.newWidth, row.newHeight, true, true);
    for (int y = 0; y < row.newHeight; ++y)
      for (int x = 0; x < row.newWidth; ++x) {
        bool const inside =
            x >= row.picture.left && x < row.picture.right && y >= row.picture.top && y < row.picture.bottom;
        // With these flags the picture gets a top byte of 0xFF although its source had 0, and the
        // margins stay 0.
        ASSERT_EQ(result->pixel(x, y), inside ? 0xFFFF0000 : 0) << x << ", " << y;
      }
  }
  CBitmap const numbered = makeNumbered(4, 4, 24);
  Owner<CBitmap> const doubled = DisplayUtil::resizeBitmap(&numbered, 8, 8, false, false);
  // Without smoothing, halving the target position and rounding down gives the source: (7, 1)
  // comes from (3, 0), (2, 7) from (1, 3).
  EXPECT_TRUE(doubled->pixel(0, 0) == numbered.pixel(0, 0) && doubled->pixel(7, 1) == numbered.pixel(3, 0) &&
              doubled->pixel(2, 7) == numbered.pixel(1, 3));

  EXPECT_FALSE(DisplayUtil::resizeBitmap(&numbered, 0, 8, true, true));
  expectReport(std::string(warning) + "Invalid Arguments");
  EXPECT_FALSE(DisplayUtil::resizeBitmap(nullptr, 8, 8, true, true));
  expectReport(std::string(warning) + "Invalid bitmap to copy.");
}

TEST_F(DisplayUtilTest, TurnsKeyColorAndGreysIntoTransparency) {
  CBitmap icon = makeBitmap(2, 1, 24);
  setPixel(icon, 0, 0, 0x008080);
  // One step of blue away from the key color 0x008080, which is enough to count as an ordinary
  // pixel.
  setPixel(icon, 1, 0, 0x008081);
  Owner<CBitmap> const transparent = DisplayUtil::makeTransparentBitmap(&icon, 0xFF112233, 0x400000);
  EXPECT_EQ(transparent->pixel(0, 0), 0xFF332211);
  // The last argument is added to ordinary pixels after its red and blue are swapped: 0x81 + 0x40
  // = 0xC1 in the blue byte.
  EXPECT_EQ(transparent->pixel(1, 0), 0x0080C1u);
  EXPECT_FALSE(DisplayUtil::makeTransparentBitmap(nullptr, 0, 0));
  expectAssertion();

  CBitmap greys = makeBitmap(4, 1, 32);
  // A grey gives up its brightness to the top byte as 255 minus the level, so 0xFF gives 0x00 and
  // 0x01 gives 0xFE, and takes the given color. Black stays 0, and a pixel whose top byte is
  // already set is left alone.
  std::uint32_t const before[] = {0xFFFFFF, 0x010101, 0, 0x80FFFFFF}, after[] = {0xFF0000, 0xFEFF0000, 0, 0x80FFFFFF};
  for (int x = 0; x < 4; ++x) setPixel(greys, x, 0, before[x]);
  DisplayUtil::prepareTranspBitmap(&greys, {0, 0, 4, 1}, 0x0000FF, 0);
  for (int x = 0; x < 4; ++x) EXPECT_EQ(greys.pixel(x, 0), after[x]) << x;
  DisplayUtil::prepareTranspBitmap(&greys, {0, 0, 1, 1}, 0x0000FF, 0xFFFFFFFF);
  EXPECT_EQ(greys.pixel(0, 0), 0xFFFF0000);
}

TEST_F(DisplayUtilTest, KnowsEmptyBitmapsAndGreys) {
  CBitmap bitmap = makeNumbered(6, 5);
  DisplayUtil::invertBitmapTransparency(&bitmap, {0, 0, 6, 5});
  EXPECT_EQ(bitmap.pixel(1, 0), 0xFF000002);
  // Empty means that each pixel in the rectangle has the top byte 0xFF, whatever its color; a
  // single opaque pixel ends that.
  EXPECT_TRUE(DisplayUtil::isBitmapEmpty(&bitmap, {0, 0, 6, 5}));
  setPixel(bitmap, 3, 0, 7);
  EXPECT_FALSE(DisplayUtil::isBitmapEmpty(&bitmap, {0, 0, 6, 5}));
  EXPECT_TRUE(DisplayUtil::isBitmapEmpty(&bitmap, {0, 1, 6, 5}));
  EXPECT_TRUE(DisplayUtil::isBitmapEmpty(nullptr, {}));
  expectReport(std::string(warning) + "Invalid bitmap.");

  // The weights are 0.299 for red, 0.587 for green and 0.114 for blue, times 255 and rounded down.
  // Red is the low byte of the argument.
  EXPECT_EQ(DisplayUtil::convertColorToMonochrome(0x0000FF), 76);
  EXPECT_EQ(DisplayUtil::convertColorToMonochrome(0x00FF00), 149);
  EXPECT_EQ(DisplayUtil::convertColorToMonochrome(0xFF0000), 29);
  CBitmap colors = makeBitmap(1, 1, 24), words = makeBitmap(1, 1, 32);
  for (CBitmap* each : {&colors, &words}) {
    setPixel(*each, 0, 0, 0xFF0000);
    DisplayUtil::convertToMonochrome(each);
  }
  EXPECT_EQ(colors.pixel(0, 0), 0x4C4C4Cu);
  // Only the 24-bit bitmap is converted; the 32-bit one keeps its red.
  EXPECT_EQ(words.pixel(0, 0), 0xFF0000u);
}

TEST_F(DisplayUtilTest, ComparesBitmaps) {
  auto const compare = [](CBitmap const& a, CBitmap const& b, int tolerance, double ratio,
                          CompareBitmapsMode mode = CompareBitmapsMode(0)) {
    // The comparison may write its result into the second bitmap, so it works on a copy and the
    // caller's stays usable.
    CBitmap second = b;
    return DisplayUtil::compareBitmaps(&a, &second, mode, tolerance, ratio);
  };
  CBitmap const first = makeNumbered(5, 4, 24);
  CBitmap second = first;
  EXPECT_TRUE(compare(first, second, 0, 0) && compare(first, second, 10, 0));
  // 19 becomes 29, so a single channel of a single pixel differs by 10.
  setPixel(second, 2, 1, first.pixel(2, 1) + 10);
  EXPECT_FALSE(compare(first, second, 0, 0));
  // Without a tolerance the unit is the row, whatever the text says: 4 rows, 1 of them different.
  // That is why a ratio of 0.25 is enough below.
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Journal),
            "Image Comparison Tolerance2: Total Pixels: 4, Different Pixels: 1\n");
  EXPECT_TRUE(compare(first, second, 0, 0.25) && compare(first, second, 10, 0));
  EXPECT_FALSE(compare(first, second, 9, 0));
  // With a tolerance the channels are counted: 5 * 4 * 3 = 60. The comparisons that passed before
  // this one left nothing in the log.
  EXPECT_EQ(host.takeLog(gfx::LogEntry::Journal),
            "Image Comparison Tolerance: Max Difference in the Channels for this Row is: 10\n"
            "Image Comparison Tolerance2: Total Pixels: 60, Different Pixels: 1\n");

  // The mask goes to a copy because the second call needs the original differences and then
  // overwrites them.
  CBitmap mask = second;
  DisplayUtil::compareBitmaps(&first, &mask, CompareBitmaps_Mask, 0, 1);
  DisplayUtil::compareBitmaps(&first, &second, CompareBitmaps_Xor, 0, 1);
  EXPECT_TRUE(mask.pixel(2, 1) == 0xFF && mask.pixel(1, 1) == 0);
  EXPECT_TRUE(second.pixel(2, 1) == (first.pixel(2, 1) ^ (first.pixel(2, 1) + 10)) && second.pixel(1, 1) == 0);

  // A ratio of 1 would forgive any difference in pixels, so it is the format that fails here. The
  // two refusals leave one report between them.
  EXPECT_FALSE(compare(first, makeNumbered(5, 4, 32), 0, 1));
  EXPECT_FALSE(compare(first, makeBitmap(5, 4, 16), 0, 1));
  expectReport(std::string(warning) + "Bitmaps have illegal format and can not be compared.");
}

TEST_F(DisplayUtilTest, ComparesFiles) {
  std::string folder = testing::TempDir() + "graphics-XXXXXX";
  // mkdtemp replaces the X's in place, so the string must be writable and is the real folder name
  // only from here on.
  ASSERT_TRUE(mkdtemp(folder.data()));
  AString const a((folder + "/a.png").c_str()), b((folder + "/b.BMP").c_str());
  CBitmap bitmap = makeNumbered(6, 5, 24);
  ASSERT_TRUE(DisplayUtil::saveBitmap(&bitmap, a));
  // The word of a pixel depends on its place and not on the size of the bitmap, so the common 4 by
  // 5 part is equal.
  bitmap = makeNumbered(4, 9, 24);
  ASSERT_TRUE(DisplayUtil::saveBitmap(&bitmap, b));
  AString message;
  EXPECT_TRUE(DisplayUtil::compareBitmaps(a, b, true, 0, &message)) << message.toUtf8();  // what they share is the same
  setPixel(bitmap, 0, 0, 0xFFFFFF);
  ASSERT_TRUE(DisplayUtil::saveBitmap(&bitmap, b));
  EXPECT_FALSE(DisplayUtil::compareBitmaps(a, b, true, 0, &message));
  EXPECT_EQ(message.toUtf8(), "Images are not equal");

  char16_t text[8], *place = text;
  EXPECT_FALSE(compareBitmaps(a.c_str(), u"missing", false, 0, &place, 8));
  // The buffer holds 8 units, so the message is cut to 7 and closed with a zero.
  EXPECT_EQ(std::u16string(text), u"Can not");
  EXPECT_FALSE(compareBitmaps(nullptr, nullptr, false, 0, nullptr, 0));

  // Names decide the format
  AString const odd((folder + "/c.xyz").c_str());
  // An unknown ending costs a report but the file is written all the same, and it can be loaded
  // below; Targa is refused and leaves no file.
  EXPECT_TRUE(DisplayUtil::saveBitmap(&bitmap, odd));
  expectReport("5 GraphUtil/DisplayUtil: Couldn't get image format");
  EXPECT_FALSE(DisplayUtil::saveBitmap(&bitmap, (folder + "/d.TGA").c_str()));
  expectReport(std::string(warning) + "Obsolete Targa case");
  EXPECT_FALSE(std::filesystem::exists(folder + "/d.TGA"));
  EXPECT_FALSE(DisplayUtil::saveBitmap(nullptr, a));
  CBitmap loaded = bitmap;
  EXPECT_FALSE(DisplayUtil::loadBitmap(&loaded, "missing.png"));
  // A failed load leaves the old pixels in the bitmap.
  EXPECT_EQ(loaded.bits, bitmap.bits);
  EXPECT_TRUE(DisplayUtil::loadBitmap(&loaded, odd));
  std::filesystem::remove_all(folder);
}

TEST_F(DisplayUtilTest, FindsRegionsOfDifferences) {
  CBitmap differences = makeBitmap(300, 200, 24);
  Arr<BitmapDiff> diffs;
  EXPECT_EQ(DisplayUtil::findDiffs(&differences, &diffs), 0);
  // The first three touch only at corners and still form one region of 3 pixels.
  for (CPoint const p : {CPoint{5, 5}, {6, 6}, {7, 5}, {299, 199}}) setPixel(differences, p.x, p.y, 0x010000);
  for (int x = 20; x < 280; ++x) setPixel(differences, x, 50, 1);
  diffs.append({1000, 0, 0, 1, 1});
  // The entry that was there beforehand stays and is included in the returned 4. The regions
  // follow from the largest to the smallest.
  ASSERT_EQ(DisplayUtil::findDiffs(&differences, &diffs), 4);
  auto const asArray = [](BitmapDiff const& d) { return std::array{d.pixels, d.left, d.top, d.right, d.bottom}; };
  // The bounds are inclusive, unlike those of the rectangles elsewhere: columns 20 to 279 are 260
  // pixels.
  EXPECT_EQ(asArray(diffs[1]), (std::array{260, 20, 50, 279, 50}));
  EXPECT_EQ(asArray(diffs[2]), (std::array{3, 5, 5, 7, 6}));
  EXPECT_EQ(asArray(diffs[3]), (std::array{1, 299, 199, 299, 199}));
  EXPECT_EQ(DisplayUtil::findDiffs(nullptr, &diffs), 0);
  expectReport(std::string(warning) + "Invalid bitmap to find a difference.");
}

TEST_F(DisplayUtilTest, FindsTheNextCell) {
  // 3 columns and 3 rows; differences in the cells (column, row)
  auto const find = [](std::initializer_list<CPoint> cells, CPoint start, bool reverse) {
    CBitmap differences = makeBitmap(120, 130, 32);
    // Cells are 50 pixels wide and high, and the last ones are cut off at 120 and 130. For column
    // 2 and row 2 this offset gives (119, 129), the very last pixel, so the incomplete cells are
    // tested up to their edge.
    for (CPoint const cell : cells) setPixel(differences, cell.x * 50 + 19, cell.y * 50 + 29, 0x0100);
    CPoint found;
    return DisplayUtil::findNextDiff(&differences, start.x, start.y, &found.x, &found.y, reverse)
               ? CPoint{found.x / 50, found.y / 50}
               : CPoint{-1, -1};
  };
  CPoint const nothing{-1, -1}, middle{60, 70};
  // The cell of the start is never an answer, even when the search has gone all the way round.
  for (bool const reverse : {false, true}) EXPECT_EQ(find({{1, 1}}, middle, reverse), nothing);
  // The search goes down a column before it moves to the next: from (1, 1) to (1, 2), then (2, 0),
  // and after (2, 2) on to (0, 0). Reverse takes the same path backwards.
  EXPECT_EQ(find({{1, 2}, {2, 0}}, middle, false), (CPoint{1, 2}));
  EXPECT_EQ(find({{2, 0}, {0, 0}}, middle, false), (CPoint{2, 0}));
  EXPECT_EQ(find({{0, 1}}, middle, false), (CPoint{0, 1}));
  EXPECT_EQ(find({{0, 0}, {2, 2}}, middle, true), (CPoint{0, 0}));
  EXPECT_EQ(find({{2, 0}, {2, 2}}, middle, true), (CPoint{2, 2}));
  // A start outside the bitmap is moved to the nearest cell, here (0, 0), so the next one is (0,
  // 1).
  EXPECT_EQ(find({{0, 1}}, {-1000, -5}, false), (CPoint{0, 1}));
  EXPECT_EQ(find({{0, 0}}, {99999, 99999}, true), (CPoint{0, 0}));
}

TEST_F(DisplayUtilTest, ConvertsToTilesAndSetsContextsUp) {
  CRect const view{100, 0, 300, 100}, tile{0, 10, 50, 30};
  // 50 of 200 units, scaled to 50, are 12.5, rounded down.
  EXPECT_EQ(DisplayUtil::convertViewToTileX(150, {100, 0, 300, 0}, {0, 0, 50, 0}), 12);
  // A view without width gives the tile's left edge instead of a division by zero.
  EXPECT_EQ(DisplayUtil::convertViewToTileX(7, {5, 0, 5, 9}, tile), 0);
  // The product 80000 * 200000 does not fit into 32 bits, so the calculation has to be wider.
  EXPECT_EQ(DisplayUtil::convertViewToTileX(80000, {0, 0, 100000, 0}, {0, 0, 200000, 0}), 160000);
  CRect rect{100, 0, 300, 50};
  DisplayUtil::convertViewToTile(&rect, view, tile);
  // Vertically 100 units map to rows 10 to 30, so 50 becomes 10 + 50 * 20 / 100 = 20.
  EXPECT_EQ(rect, (CRect{0, 10, 50, 20}));
  CPoint point{200, 100};
  DisplayUtil::convertViewToTile(&point, view, tile);
  EXPECT_EQ(point, (CPoint{25, 30}));

  CPreviewDC dc;
  XFORM const flip{1, 0, 0, -1, 0, 0};
  DisplayUtil::prepareOutputDCToDraw(&dc);
  EXPECT_EQ(dc.GetWorldTransform(), flip);
  DisplayUtil::clearVertFlipWorldTransform(&dc, true);
  EXPECT_EQ(dc.GetWorldTransform(), XFORM());
  DisplayUtil::setVertFlipWorldTransform(&dc, false);
  EXPECT_EQ(dc.GetWorldTransform(), flip);

  EXPECT_EQ(DisplayUtil::getPrintMode(&dc), PrintMode_Screen);
  // The flag alone does not decide: the same value means a preview for a CPreviewDC and a print
  // for a plain CDC.
  dc.m_bPrinting = true;
  EXPECT_EQ(DisplayUtil::getPrintMode(&dc), PrintMode_Preview);
  CDC printer;
  printer.m_bPrinting = true;
  EXPECT_EQ(DisplayUtil::getPrintMode(&printer), PrintMode_Print);
  EXPECT_EQ(DisplayUtil::getPrintMode(nullptr), PrintMode_Screen);
  expectAssertion();
}

// Images that are drawn

class RasterImageTest : public HostTest {
protected:
  RasterImageTest() {
    for (int y = 0; y < 3; ++y)
      for (int x = 0; x < 4; ++x) setPixel(*image.getBitmap(), x, y, 0x100000 * (x + 1) + y);
    // One pixel is transparent and one has the key color; the others tell their column in the red
    // byte and their row in the blue one.
    setPixel(*image.getBitmap(), 0, 0, 0xFF123456);
    setPixel(*image.getBitmap(), 1, 0, 0x008080);
  }
  ARasterImage image{4, 3};
};

TEST_F(RasterImageTest, ChangesPixels) {
  EXPECT_TRUE(image.getTransparent());
  ARasterImage other(6, 2);
  // Rectangles that reach beyond the image are cut to it here, whereas the functions of
  // DisplayUtil refuse them.
  other.clean({-5, -5, 100, 100}, false, 0x0000FF);
  EXPECT_FALSE(other.getTransparent());
  other.combine(image, {0, 0, 100, 100});
  // The source is transparent here, so the background stays; at (4, 1) it stays because the source
  // has only four columns.
  EXPECT_EQ(other.getBitmap()->pixel(0, 0), 0xFF0000u);
  EXPECT_EQ(other.getBitmap()->pixel(3, 1), 0x400001u);
  EXPECT_EQ(other.getBitmap()->pixel(4, 1), 0xFF0000u);
  other.invertTransparency({5, 1, 9, 9});
  EXPECT_EQ(other.getBitmap()->pixel(5, 1), 0xFFFF0000);

  ASSERT_TRUE(image.rotate90(true));
  EXPECT_TRUE(image.getWidth() == 3 && image.getHeight() == 4);
  // A clockwise turn takes the upper left corner to the upper right, and the lower right (3, 2) to
  // the lower left (0, 3).
  EXPECT_EQ(image.getBitmap()->pixel(2, 0), 0xFF123456);
  EXPECT_EQ(image.getBitmap()->pixel(0, 3), 0x400002u);
  ASSERT_TRUE(image.rotate90(false));
  EXPECT_EQ(image.getBitmap()->pixel(0, 0), 0xFF123456);
  EXPECT_EQ(image.getBitmap()->pixel(3, 2), 0x400002u);

  // An image without a bitmap answers false or null and ignores drawing calls.
  ARasterImage none;
  EXPECT_FALSE(none.getValid() || none.rotate90(true) || none.getTransparent());
  EXPECT_FALSE(none.createMaskImage() || none.createTransparentImage(0, 0) || none.createTransparentImage2(0));
  none.clean({0, 0, 9, 9}, true, 0);
  none.combine(image, {0, 0, 9, 9});
}

TEST_F(RasterImageTest, MakesMasks) {
  Owner<ARasterImage> const icon = image.createTransparentImage(0xFFFFFFFF, 0x40);
  EXPECT_EQ(icon->getBitmap()->pixel(1, 0), 0xFFFFFFFF);
  // 0x40 is added to red, which is the third byte of the pixel: 0x30 + 0x40 = 0x70.
  EXPECT_EQ(icon->getBitmap()->pixel(2, 0), 0x700000u);
  Owner<ARasterImage> const mask = image.createMaskImage();
  EXPECT_EQ(mask->getBitmap()->pixel(0, 0), 0xFFFFFFFF);
  // The mask follows the top byte only, so the key color counts as opaque.
  EXPECT_EQ(mask->getBitmap()->pixel(1, 0), 0u);
  Owner<ARasterImage> const faded = image.createTransparentImage2(155);
  EXPECT_EQ(faded->getBitmap()->pixel(0, 0), 0u);
  // Channels are scaled by 255 - 155 = 100 out of 255 and rounded down: 0x30 becomes 18, and the
  // blue 1 becomes 0.
  EXPECT_EQ(faded->getBitmap()->pixel(2, 1), std::uint32_t(0x30 * 100 / 255) << 16);
}

TEST_F(RasterImageTest, IsDrawnUprightAndLeavesWhatIsAround) {
  CBitmap target = makeBitmap(20, 20, 32);
  DisplayUtil::cleanBitmap32(&target, {0, 0, 20, 20}, false, 0xFFFFFF);
  CDC dc;
  dc.SelectObject(&target);
  // After this the y axis points up, so rows of the bitmap are addressed by negative y below.
  DisplayUtil::prepareOutputDCToDraw(&dc);
  image.draw(&dc, {4, -5, 12, -11}, {0, 2, 3, 0});  // twice as large: columns 4 to 11, rows 5 to 10
  EXPECT_EQ(target.pixel(4, 5), 0xFFFFFFu);
  EXPECT_EQ(target.pixel(6, 6), 0x008080u);
  EXPECT_EQ(target.pixel(11, 10), 0x400002u);
  EXPECT_EQ(target.pixel(12, 10), 0xFFFFFFu);
  EXPECT_EQ(target.pixel(11, 11), 0xFFFFFFu);

  // An icon in two steps
  image.createTransparentImage(0xFFFFFFFF, 0)->bitBlit(&dc, 0, 0, 4, -3, SRCAND);
  // The first step ANDs ones at the key pixel, which keeps the target, and the color elsewhere,
  // which white lets through. This one ORs 0 at the key pixel and the color again elsewhere.
  image.createTransparentImage(0, 0)->bitBlit(&dc, 0, 0, 4, -3, SRCPAINT);
  EXPECT_EQ(target.pixel(1, 0) & 0xFFFFFF, 0xFFFFFFu);
  EXPECT_EQ(target.pixel(3, 2), 0x400002u);

  Owner<ARasterImage> const before = image.selectToDC(&dc);
  // The flip is still set and would move the rectangle off the top of the bitmap.
  dc.SetWorldTransform({});
  dc.FillSolidRect({0, 0, 1, 1}, 0);
  EXPECT_EQ(image.getBitmap()->pixel(0, 0), 0u);
  before->restoreBitmapInDC(&dc);
  // SelectObject returns what was selected before, which proves that the target had been put back.
  EXPECT_EQ(dc.SelectObject(image.getBitmap()), &target);
}

}
