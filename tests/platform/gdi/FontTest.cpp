/*
 * Checks text measuring and letter drawing against fixed numbers, so a change in font lookup,
 * rounding or remembering shows as another width, box or picture. describe() builds a request,
 * CFont turns it into metrics and advances, and getWidth() adds these up; other tests ask
 * gfx::FontFace directly and look at the pixels it paints. Faces and drawn letters stay remembered
 * within the process, so some tests repeat their calls on purpose and one runs in a fresh process.
 */
#include "platform/foundation/AString.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Font.h"
#include "platform/services/TestHost.h"
#include "tests/support/Allocations.h"
#include <array>
#include <cmath>
#include <gtest/gtest.h>
#include <iostream>
#include <limits>
#include <set>
#include <sys/resource.h>
#include <thread>

namespace {

// At most 31 units of the name are copied, and copy() writes no terminator, so the zero behind the
// name has to be in the LOGFONTW already.
LOGFONTW describe(int height, int width, std::u16string_view face = u"Arial", int weight = 400) {
  LOGFONTW font;
  font.lfHeight = height;
  font.lfWidth = width;
  font.lfWeight = weight;
  face.copy(font.lfFaceName, 31);
  return font;
}

int getWidth(CFont const& font, std::u16string_view text = u"Hello, World") {
  int width = 0;
  for (char16_t const c : text) width += font.advance(c);
  return width;
}

// A positive lfHeight is the height of the whole cell, a negative one leaves out the internal
// leading: -100 gives 112, of which 12 are leading. Ascent and descent add up to the height, as in
// 91 + 21 = 112. A width other than 0 sets the average: 535 is half of the natural 1070, so the
// text shrinks from 9983 to 4994 while the vertical numbers stay.
TEST(Font, HasTheSameNumbersOnEveryMachine) {
  struct {
    int lfHeight, lfWidth, height, ascent, descent, internalLeading, externalLeading, average, widest, text;
  } const rows[] = {
      {100, 0, 100, 81, 19, 10, 3, 52, 91, 489},
      {-100, 0, 112, 91, 21, 12, 3, 58, 102, 545},
      {-13, 0, 15, 12, 3, 2, 0, 8, 13, 70},
      {2048, 0, 2048, 1660, 388, 215, 60, 1070, 1861, 9983},
      {2048, 535, 2048, 1660, 388, 215, 60, 535, 931, 4994},
  };
  for (auto const& row : rows) {
    SCOPED_TRACE(testing::Message() << row.lfHeight << ", " << row.lfWidth);
    CFont const font(describe(row.lfHeight, row.lfWidth));
    TEXTMETRICW const& metrics = font.getMetrics();
    EXPECT_EQ(metrics.tmHeight, row.height);
    EXPECT_EQ(metrics.tmAscent, row.ascent);
    EXPECT_EQ(metrics.tmDescent, row.descent);
    EXPECT_EQ(metrics.tmInternalLeading, row.internalLeading);
    EXPECT_EQ(metrics.tmExternalLeading, row.externalLeading);
    EXPECT_EQ(metrics.tmAveCharWidth, row.average);
    EXPECT_EQ(metrics.tmMaxCharWidth, row.widest);
    EXPECT_EQ(getWidth(font), row.text);
  }
}

TEST(Font, FindsFacesByName) {
  EXPECT_EQ(getWidth(CFont(describe(2048, 0, u"Arial", 700))), 10692);
  EXPECT_EQ(getWidth(CFont(describe(2048, 0, u"Times New Roman"))), 9759);
  EXPECT_EQ(getWidth(CFont(describe(2048, 0, u"Courier New"))), 13020);
  EXPECT_EQ(getWidth(CFont(describe(2048, 0, u"A font that nobody has"))), 9983);
  EXPECT_EQ(getWidth(CFont(describe(2048, 0, u""))), 9983);

  // find() returns a reference, so equal addresses show that two names lead to one shared face.
  // Case doesn't matter, and a different third argument gives a different face.
  auto const find = [](std::u16string_view name) { return &gfx::FontFace::find(name, false, true); };
  EXPECT_EQ(find(u"Arial"), find(u"Liberation Sans"));
  EXPECT_EQ(find(u"times new roman"), find(u"Times"));
  EXPECT_EQ(find(u"Courier"), find(u"LIBERATION MONO"));
  EXPECT_NE(find(u"Arial"), &gfx::FontFace::find(u"Arial", false, false));
}

// What was found is remembered, so this needs a process of its own.
TEST(Font, FindsFacesAsSoonAsFilesCanBeOpened) {
  // The threadsafe style starts the test program anew for the child, so no face found by earlier
  // tests is in its memory.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto const search = [](bool knowsArial) {
    gfx::TestHost host;
    auto const measure = [] {  // a letter of its own, and two of other fonts
      gfx::FontFace const& face = gfx::FontFace::find(u"Times New Roman", false, false);
      return std::array{face.advance(u'M'), face.advance(u'\u2603'), face.advance(U'\U0001F600')};
    };
    // With this, one face is found while files can still be opened. Without it the first search
    // already meets the limit, and the report is expected.
    if (knowsArial) gfx::FontFace::find(u"Arial", false, false);
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    // The soft limit of 0 makes new opens fail. The hard limit stays as it was, since an ordinary
    // process couldn't raise it again afterwards.
    rlimit const none{0, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    measure();
    auto const substitutes = measure();
    setrlimit(RLIMIT_NOFILE, &before);
    auto const found = measure();
    std::cerr << host.takeReports();
    // "other" means that a failed search was not kept as final: once files open again, the real
    // fonts give different widths.
    for (int i = 0; i < 3; ++i) std::cerr << (found[i] == substitutes[i] ? "same " : "other ");
    std::_Exit(0);
  };
  EXPECT_EXIT(search(true), testing::ExitedWithCode(0), "other other other $");
  EXPECT_EXIT(search(false), testing::ExitedWithCode(0),
              "5 platform/FontFace: There is no font that can be opened: texts show nothing.\nother other other $");
}

TEST(Font, SurvivesAnySize) {
  // The last value is the smallest int. It has no positive counterpart, so code that turns
  // negative heights round must expect it.
  for (int const size : {0, 1, -1, 0x7FFFFFFF, -0x7FFFFFFF - 1}) {
    CFont const font(describe(size, size));
    EXPECT_GE(font.getMetrics().tmHeight, 1);
    EXPECT_GE(font.advance(u'W'), 0);
  }
  EXPECT_EQ(CFont().getMetrics().tmHeight, 16);
  LOGFONTW endless;
  // Fills the array to its end without a terminator, so reading the name has to stop at the
  // array's size.
  for (char16_t& c : endless.lfFaceName) c = u'x';
  EXPECT_EQ(CFont(endless).getMetrics().tmHeight, 16);
}

TEST(Font, MeasuresEveryCharacter) {
  gfx::FontFace const& face = gfx::FontFace::find(u"Arial", false, false);
  for (char16_t const c : {u'\0', u'\n', u'\t', char16_t(0x80), char16_t(0x200F), char16_t(0xFEFF)})
    EXPECT_EQ(face.advance(c), 0) << int(c);
  // In no installed font, or in another one
  for (char16_t const c : {char16_t(0x4E2D), char16_t(0x0939), char16_t(0xE123), char16_t(0xFFFF)})
    EXPECT_GT(face.advance(c), 0) << int(c);
  // Surrogates are measured one unit at a time. The low half counts 0, so the high half carries
  // the width and a sum over units comes out right.
  EXPECT_GT(face.advance(0xD83D) + face.advance(0xDE00), 0);
  EXPECT_EQ(face.advance(0xDE00), 0);

  // Beyond 16 bits: two units, one letter
  CDC dc;
  std::u16string_view const letters = u"x\U0001D400\U0001F600";
  // One edge per unit: x takes one, the other two letters take two each. Both halves of a pair
  // share an edge, so no position falls inside a letter.
  int edges[5];
  dc.GetTextExtentExPointW(letters, edges);
  EXPECT_TRUE(edges[0] < edges[1] && edges[1] == edges[2] && edges[2] < edges[3] && edges[3] == edges[4]);
  EXPECT_EQ(dc.GetTextExtentPoint32W(letters).cx, edges[4]);
  EXPECT_EQ(face.advance(0x1D400), face.advance(0x1D400));

  int left, right;
  gfx::FontFace::find(u"Arial", false, true).getInk(u'f', &left, &right);
  EXPECT_GT(right, gfx::FontFace::find(u"Arial", false, true).advance(u'f'));
  face.getInk(u'M', &left, &right);
  EXPECT_TRUE(0 < left && left < right && right < face.advance(u'M'));
  for (char16_t const blank : {u' ', u'\uFFA0'}) {  // the second one is for blanks at which no line ends
    face.getInk(blank, &left, &right);
    EXPECT_TRUE(left == 0 && right == 0);
    EXPECT_EQ(face.advance(blank), 569);
  }
}

// The box of what a letter paints, with its origin at (50, 50)
CRect getPainted(char16_t c, double const (&matrix)[4], double x = 50, double y = 50) {
  CBitmap bitmap;
  bitmap.CreateDIBSection(100, 100, 24);
  CDC dc;
  dc.SelectObject(&bitmap);
  gfx::FontFace::find(u"Arial", false, false).draw(&dc, c, x, y, matrix, 0xFFFFFF);
  // Starts inside out, so a letter that paints nothing leaves exactly this box. Right and bottom
  // lie one past the last painted pixel. Even a faintly covered pixel counts, which is why the
  // expected edges are rounded outwards.
  CRect box{100, 100, 0, 0};
  for (int row = 0; row < 100; ++row)
    for (int column = 0; column < 100; ++column)
      if (bitmap.pixel(column, row))
        box = {std::min(box.left, column), std::min(box.top, row), std::max(box.right, column + 1),
               std::max(box.bottom, row + 1)};
  return box;
}

TEST(Font, DrawsLettersTurnedAndMirrored) {
  gfx::FontFace const& face = gfx::FontFace::find(u"Arial", false, false);
  int left, right;
  face.getInk(u'L', &left, &right);
  // Makes a capital 40 pixels high, so with its baseline at 50 it spans rows 10 to 49. Upright
  // letters need the negative vertical factor because fonts count upwards and bitmap rows
  // downwards.
  double const scale = 40. / face.capHeight;
  int const from = int(left * scale), to = int(std::ceil(right * scale));
  EXPECT_EQ(getPainted(u'L', {scale, 0, 0, -scale}), (CRect{50 + from, 10, 50 + to, 50}));
  EXPECT_EQ(getPainted(u'L', {-scale, 0, 0, -scale}), (CRect{50 - to, 10, 50 - from, 50}));
  EXPECT_EQ(getPainted(u'L', {scale, 0, 0, scale}), (CRect{50 + from, 50, 50 + to, 90}));
  EXPECT_EQ(getPainted(u'L', {0, scale, scale, 0}), (CRect{50, 50 + from, 90, 50 + to}));  // a quarter turn

  CRect const nothing{100, 100, 0, 0};
  EXPECT_EQ(getPainted(u' ', {scale, 0, 0, -scale}), nothing);
  EXPECT_EQ(getPainted(u'\n', {scale, 0, 0, -scale}), nothing);
  EXPECT_EQ(getPainted(u'L', {0, 0, 0, 0}), nothing);
  EXPECT_EQ(getPainted(u'L', {scale, 0, 0, -scale}, -1e300, 50), nothing);
  EXPECT_EQ(getPainted(u'L', {scale, 0, 0, -scale}, 50, std::numeric_limits<double>::quiet_NaN()), nothing);
  // The capital is 20,000 pixels high here. The offset puts the left edge of its stem at column
  // -10, and the baseline at row 5000 lets the stem cover the whole bitmap.
  EXPECT_EQ(getPainted(u'L', {scale * 500, 0, 0, -scale * 500}, -left * scale * 500 - 10, 5000),
            (CRect{0, 0, 100, 100}));  // much larger than the bitmap
}

TEST(Font, TellsTheLettersApartThatItRemembers) {
  struct Letter {
    char16_t const *letter = u"H", *face = u"Arial";
    bool bold = false;
    double x = 50, y = 50, width = 0.02, height = 0.02;
  };
  std::set<std::vector<std::uint8_t>> pictures;
  for (int round = 0; round < 2; ++round)
    for (Letter const& one : {Letter(),
                              {.letter = u"N"},
                              {.face = u"Times"},
                              {.bold = true},
                              {.x = 50.5},
                              {.y = 50.5},
                              {.width = 0.025},
                              {.height = 0.025}}) {
      CBitmap bitmap;
      bitmap.CreateDIBSection(100, 100, 24);
      CDC dc;
      dc.SelectObject(&bitmap);
      double const matrix[] = {one.width, 0, 0, -one.height};
      gfx::FontFace::find(one.face, one.bold, false).draw(&dc, *one.letter, one.x, one.y, matrix, 0xFFFFFF);
      pictures.insert(bitmap.bits);
    }
  // Sixteen drawings make eight pictures. Fewer would mean that two different letters were taken
  // for one, more that the second round painted something other than the first.
  EXPECT_EQ(pictures.size(), 8u);
}

// Those that are remembered are painted without an allocation.
TEST(Font, RemembersTheLettersThatItDrewLast) {
  CBitmap bitmap;
  bitmap.CreateDIBSection(100, 100, 24);
  CDC dc;
  dc.SelectObject(&bitmap);
  gfx::FontFace const& face = gfx::FontFace::find(u"Arial", false, false);
  auto const countAllocations = [&](int size) {
    // A tiny step makes each size a set of letters of its own: 58 characters at 101 sizes are 5858
    // pictures.
    double const scale = 0.1 + size * 1e-5;
    return gfx::countAllocations([&] {
      for (char16_t c = u'A'; c <= u'z'; ++c) face.draw(&dc, c, 0, 100, {scale, 0, 0, -scale}, 0);
    });
  };
  constexpr int last = 100;
  for (int size = 0; size <= last; ++size) countAllocations(size);
  countAllocations(last);  // the others may have been forgotten in the middle of them
  EXPECT_EQ(countAllocations(last), 0u);
  // Without a counter the check for 0 passes by itself, but the one below would fail.
  if (gfx::numAllocations() == 0) return;  // nobody counts them
  EXPECT_GT(countAllocations(0), 0u) << "all sizes together would fill the memory";
}

TEST(Font, WorksOnAllThreads) {
  std::vector<std::jthread> threads;
  for (int t = 0; t < 4; ++t)
    threads.emplace_back([t] {
      for (int i = 0; i < 2000; ++i) {
        // Every third round asks for an unknown name, so failing searches run beside lookups of a
        // known face. Both end at Arial and the 489 from the table for height 100.
        std::u16string const name = i % 3 ? u"Arial" : std::u16string(u"Unknown ") + char16_t(u'A' + i % 26);
        EXPECT_EQ(getWidth(CFont(describe(100, 0, name))), 489);
        int left, right;
        gfx::FontFace::find(u"Courier", t % 2, i % 2).getInk(char16_t(0x3000 + i), &left, &right);
      }
    });
}

TEST(Font, ComesFromTheSizeOnTheSheet) {
  LOGFONTW font;
  font.lfHeight = 7;
  font.lfWidth = 3;
  font.lfItalic = true;
  OldFontUtil::setLogFontToDefault(font, "A name that has more than thirty-one characters");
  EXPECT_EQ(font.lfHeight, 7);
  EXPECT_EQ(font.lfWidth, 0);
  EXPECT_FALSE(font.lfItalic);
  EXPECT_EQ(std::u16string_view(font.lfFaceName), u"A name that has more than thirt");

  OldFontUtil::populateLogFontStructure(font, StockFont::getStockFontFaceName(), true, true, true);
  EXPECT_EQ(font.lfHeight, 2048);
  EXPECT_EQ(font.lfWeight, 700);
  EXPECT_TRUE(font.lfItalic && font.lfUnderline);
  EXPECT_EQ(std::u16string_view(font.lfFaceName), u"Arial");

  // 2048 / 0.5 is 4096. Scale 0 can't be divided by and gives the result for 1/128 instead.
  EXPECT_EQ(OldFontUtil::getSheetToPageScaleForTextMetricsCalculations(0.5), 4096);
  EXPECT_EQ(OldFontUtil::getSheetToPageScaleForTextMetricsCalculations(0), 2048 * 128);
  EXPECT_NEAR(OldFontUtil::getCapMHeightToAscentRatio("Arial"), 0.873, 0.0005);

  // A text of size 1/128 at view scale 0.01
  CFont const measuring(describe(2048, 0));
  // The reference height comes to 1445, the ascent 1660 less the internal leading 215. That makes
  // unit 0.78125 / 1445, about 0.00054066, and 2048 of them are 1.107266.
  double const unit = 1. / 128 / 0.01 / OldFontUtil::getReferenceHeight(measuring.getMetrics());
  EXPECT_NEAR(measuring.getMetrics().tmHeight * unit, 1.107266, 1e-6);
  EXPECT_NEAR(measuring.getMetrics().tmDescent * unit, 0.209775, 1e-6);
  EXPECT_NEAR(getWidth(measuring) * unit, 5.397, 0.001);
  // Empty metrics give 1 and not 0, so dividing by the result, as above, stays defined.
  EXPECT_EQ(OldFontUtil::getReferenceHeight({}), 1);
}

}
