/*
 * Draws text and pictures on small canvases and inspects the pixels. Logical y runs upwards on a
 * fresh canvas while bitmap rows run downwards, so a drawing at y = -40 shows up at row 40, and
 * pictures get negative heights to stand upright. Expected places come from the font's own
 * measures, or from pictures whose pixels encode their position. Letter ordering and the record of
 * device calls are compared as strings.
 */
#include "platform/gdi/DeviceCallRecord.h"
#include "platform/gdi/Font.h"
#include "platform/gdi/LetterOrder.h"
#include "tests/platform/gdi/Canvas.h"
#include <gtest/gtest.h>
#include <thread>

namespace {

CFont makeFont(int height, int escapement = 0, bool underline = false) {
  LOGFONTW description;
  description.lfHeight = height;
  description.lfEscapement = description.lfOrientation = escapement;
  description.lfUnderline = underline;
  return CFont(description);
}

TEST(Text, StandsUprightAtItsPoint) {
  Canvas canvas;
  CFont font = makeFont(20);
  canvas.dc.SelectObject(&font);
  canvas.dc.SetBkMode(TRANSPARENT);
  int const width = canvas.dc.GetTextExtentPoint32W(u"HL").cx, ascent = canvas.dc.GetTextMetricsW().tmAscent;

  canvas.dc.ExtTextOutW(30, -40, u"HL");
  CRect const top = canvas.getInkBox();
  EXPECT_NEAR(top.left, 31, 1.5);
  EXPECT_EQ(top.bottom, 40 + ascent);  // letters stand on the base line
  // L has its foot below
  EXPECT_GT(canvas.getRow(top.bottom - 1, 30, width).find_last_not_of('.'), std::size_t(width / 2));

  canvas.clear();
  canvas.dc.SetTextAlign(TA_RIGHT | TA_BASELINE);
  canvas.dc.ExtTextOutW(30 + width, -40 - ascent, u"HL");
  EXPECT_EQ(canvas.getInkBox(), top);

  // Upwards
  canvas.clear();
  CFont turned = makeFont(20, 900);
  canvas.dc.SelectObject(&turned);
  canvas.dc.SetTextAlign(TA_LEFT | TA_BASELINE);
  canvas.dc.ExtTextOutW(60, -100, u"HL");
  // 900 tenths of a degree make a quarter turn. What was a distance to the right of x = 30 becomes
  // a distance up from row 100, and the height above the base line extends to the left of x = 60.
  EXPECT_EQ(canvas.getInkBox(),
            (CRect{60 - (top.bottom - top.top), 100 - (top.right - 30), 60, 100 - (top.left - 30)}));
}

// Views are drawn in tiles, on several threads, and again and again.
TEST(Text, LooksTheSameInEveryTile) {
  auto const draw = [](Canvas& canvas, CPoint origin) {
    canvas.dc.SetBkMode(TRANSPARENT);
    canvas.dc.SetViewportOrg(origin);
    for (int size : {9, 20, 200}) {
      CFont font = makeFont(size, size);
      canvas.dc.SelectObject(&font);
      canvas.dc.ExtTextOutW(-5, -60 - size / 20, u"The same g&@");
    }
  };
  Canvas whole(200, 200);
  draw(whole, {});
  // The threads are declared last, so their destructors join them before whole and draw, which
  // they use by reference, go away.
  std::vector<std::jthread> threads;
  for (int t = 0; t < 4; ++t)
    threads.emplace_back([&, t] {
      for (int i = 0; i < 40; ++i) {
        // Corners stay below 150, so a tile of 50 pixels lies within the 200 of whole.
        CPoint const corner{(i * 37 + t * 11) % 150, (i * 23 + t * 29) % 150};
        Canvas tile(50, 50);
        draw(tile, {-corner.x, -corner.y});
        int different = 0;
        for (int y = 0; y < 50; ++y)
          for (int x = 0; x < 50; ++x)
            different += tile.bitmap.pixel(x, y) != whole.bitmap.pixel(corner.x + x, corner.y + y);
        EXPECT_EQ(different, 0) << corner.x << ' ' << corner.y;
      }
    });
}

TEST(Text, FillsItsCellAndUnderlines) {
  Canvas canvas;
  CFont font = makeFont(20, 0, true);
  canvas.dc.SelectObject(&font);
  constexpr COLORREF red = 0x0000FF, yellow = 0x00FFFF;
  canvas.dc.SetTextColor(red);
  canvas.dc.SetBkColor(yellow);
  int const advances[] = {30, 40};
  canvas.dc.ExtTextOutW(10, -10, u"  ", advances);
  EXPECT_EQ(canvas.getInkBox(), (CRect{10, 10, 80, 30}));
  // Spaces leave no ink of their own, so red comes from the underline alone, in whole rows of 30 +
  // 40 pixels. Red and yellow together fill the cell, 1400 pixels, with no mixed colours.
  EXPECT_EQ(canvas.count(red) + canvas.count(yellow), 70 * 20);
  EXPECT_EQ(canvas.count(red) % 70, 0);
  EXPECT_GT(canvas.count(red), 0);

  gfx::DeviceCallRecord record;
  canvas.dc.ExtTextOutW(1, 2, u"a\u00E4", advances);
  canvas.dc.ExtTextOutW(1, 2, u"a");
  EXPECT_EQ(record.take(),
            (std::vector<std::string>{"ExtTextOutW(1, 2, \"a\u00E4\", 30, 40)", "ExtTextOutW(1, 2, \"a\")"}));
}

TEST(Text, OrdersAndJoinsLetters) {
  auto const order = [](std::u16string_view line, bool rightToLeft) {
    std::u16string result;
    for (auto const& letter : gfx::orderLetters(line, rightToLeft)) result += letter.shape;
    return result;
  };
  EXPECT_EQ(order(u"ab (c)", false), u"ab (c)");
  // A sign without a direction at the end of a line follows the direction of the line, which here
  // puts it at the left end.
  EXPECT_EQ(order(u"ab!", true), u"!ab");
  EXPECT_EQ(order(u"a \u05D0\u05D1(", false), u"a \u05D1\u05D0(");
  EXPECT_EQ(order(u"\u05D0(", true), u")\u05D0");
  EXPECT_EQ(order(u"\u0628\u0628", false), u"\uFE90\uFE91");  // final and initial form
  EXPECT_EQ(gfx::orderLetters(u"\u0628\u0628", false)[0].index, 1);
  // U+FEFF has no width; it keeps the result at two letters for two characters.
  EXPECT_EQ(order(u"\u0644\u0627", true), u"\uFEFB\uFEFF");              // lam and alef are one sign
  EXPECT_EQ(order(u"\u05D0\u05B8\u05D1", true), u"\u05D1\u05B8\u05D0");  // a vowel mark, on the left of its letter
}

TEST(Text, LeavesNoGapsBetweenJoinedLetters) {
  Canvas canvas;
  CFont font = makeFont(40);
  canvas.dc.SelectObject(&font);
  canvas.dc.SetBkMode(TRANSPARENT);
  std::u16string_view const word = u"\u0633\u0644\u0645";
  int edges[3];
  canvas.dc.GetTextExtentExPointW(word, edges);
  EXPECT_EQ(edges[2], canvas.dc.GetTextExtentPoint32W(word).cx);
  int const advances[] = {edges[0], edges[1] - edges[0], edges[2] - edges[1]};
  // The letters must join both with the font's advances and with the same advances given by the
  // caller. The cast gives both list elements one type, which the loop needs.
  for (int const* given : {static_cast<int const*>(nullptr), advances}) {
    canvas.clear();
    canvas.dc.ExtTextOutW(10, -10, word, given);
    CRect const ink = canvas.getInkBox();
    EXPECT_NEAR(ink.Width(), edges[2], 4);
    for (int x = ink.left; x < ink.right; ++x) {
      bool isEmpty = true;
      for (int y = ink.top; y < ink.bottom; ++y) isEmpty &= (canvas.bitmap.pixel(x, y) & 0xFFFFFF) == 0xFFFFFF;
      EXPECT_FALSE(isEmpty) << x;
    }
  }
}

CBitmap makeChessboard(int size, int bitsPerPixel) {
  CBitmap board;
  board.CreateDIBSection(size, size, bitsPerPixel);
  // A colour is three bytes at either depth; the fourth byte of a 32-bit pixel is left as it was
  // created.
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) std::fill_n(board.row(y) + x * bitsPerPixel / 8, 3, (x + y) % 2 ? 0xFF : 0);
  return board;
}

TEST(Picture, TakesTheMeanWhenItShrinks) {
  for (int depth : {24, 32}) {
    Canvas canvas(30, 30, depth);
    // 56 - depth is the other depth, so both conversions are covered. A target pixel covers two
    // black and two white ones: 510 / 4 = 127.5, rounded up to 0x80.
    canvas.dc.StretchBlt(0, 0, 20, -20, makeChessboard(40, 56 - depth), {0, 0, 40, 40});
    EXPECT_EQ(canvas.count(0x808080), 400);
    EXPECT_EQ(canvas.getInkBox(), (CRect{0, 0, 20, 20}));
  }
}

TEST(Picture, StaysUprightUnderTheFlip) {
  CBitmap picture;
  picture.CreateDIBSection(8, 8, 32);
  // The two hex digits of a pixel tell its column and row: 0x53 is column 5, row 3.
  for (int y = 0; y < 8; ++y)
    for (int x = 0; x < 8; ++x) reinterpret_cast<std::uint32_t*>(picture.row(y))[x] = x * 16 + y;
  Canvas canvas(40, 40);
  canvas.dc.StretchBlt(10, -10, 4, -3, picture, {2, 1, 6, 4});
  EXPECT_EQ(canvas.getInkBox(), (CRect{10, 10, 14, 13}));
  EXPECT_EQ(canvas.bitmap.pixel(10, 10), 0x21u);
  EXPECT_EQ(canvas.bitmap.pixel(13, 12), 0x53u);
  canvas.dc.StretchBlt(20, -20, 16, -16, picture, {0, 0, 8, 8});  // each pixel four times
  EXPECT_EQ(canvas.bitmap.pixel(35, 35), 0x77u);
  EXPECT_EQ(canvas.bitmap.pixel(22, 25), 0x12u);

  // A quarter turn, counter-clockwise on the device
  canvas.clear();
  // Maps (x, y) to (10 + y, 30 - x), so the pixel in column 7 of source row 0 lands in column 10
  // of device row 22.
  canvas.dc.SetWorldTransform({0, -1, 1, 0, 10, 30});
  canvas.dc.StretchBlt(0, 0, 8, 8, picture, {0, 0, 8, 8});
  EXPECT_EQ(canvas.getInkBox(), (CRect{10, 22, 18, 30}));
  EXPECT_EQ(canvas.bitmap.pixel(10, 29), 0u);
  EXPECT_EQ(canvas.bitmap.pixel(10, 22), 0x70u);
  EXPECT_EQ(canvas.bitmap.pixel(17, 29), 0x07u);

  // Within one bitmap, over itself
  canvas.dc.SetWorldTransform({});
  // Source and target overlap, and the source reaches one pixel beyond the canvas. The picture
  // must move by (-1, -1) without reading pixels that were already overwritten.
  canvas.dc.StretchBlt(0, 0, 40, 40, canvas.bitmap, {1, 1, 41, 41});
  EXPECT_EQ(canvas.bitmap.pixel(9, 28), 0u);
  EXPECT_EQ(canvas.bitmap.pixel(9, 21), 0x70u);
}

TEST(Picture, CombinesAndMixes) {
  CBitmap source;
  source.CreateDIBSection(4, 1, 32);
  std::uint32_t const words[] = {0x00FF0000, 0xFF123456, 0x80FFFFFF, 0x7F00FF00};
  std::copy(std::begin(words), std::end(words), reinterpret_cast<std::uint32_t*>(source.row(0)));
  auto const draw = [&](PictureOp operation) {
    CBitmap target;
    target.CreateDIBSection(4, 1, 32);
    target.forEachPixel({0, 0, 4, 1}, [](std::uint32_t& word) { word = 0xC0000010; });
    CDC dc;
    dc.SelectObject(&target);
    dc.StretchBlt(0, 0, 4, 1, source, {0, 0, 4, 1}, operation);
    return std::vector<std::uint32_t>{target.pixel(0, 0), target.pixel(1, 0), target.pixel(2, 0), target.pixel(3, 0)};
  };
  EXPECT_EQ(draw(SRCCOPY), (std::vector<std::uint32_t>{0x00FF0000, 0xFF123456, 0x80FFFFFF, 0x7F00FF00}));
  EXPECT_EQ(draw(SRCAND), (std::vector<std::uint32_t>{0, 0xC0000010, 0x80000010, 0x40000000}));
  EXPECT_EQ(draw(SRCPAINT), (std::vector<std::uint32_t>{0xC0FF0010, 0xFF123456, 0xC0FFFFFF, 0xFF00FF10}));
  // The source's top byte is the share of the target that remains, out of 255. 0x80 gives blue
  // (255 * 127 + 16 * 128) / 255 = 135 = 0x87. 0xFF leaves the target word as it was; in the other
  // results the top byte is 0.
  EXPECT_EQ(draw(SRCMIX), (std::vector<std::uint32_t>{0xFF0000, 0xC0000010, 0x7F7F87, 0x008008}));
}

}
