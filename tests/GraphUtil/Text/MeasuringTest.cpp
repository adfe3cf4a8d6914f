/*
 * Checks measuring, wrapping and the choice of fonts on a device context. The fixture selects one
 * Arial font into it, and the helpers run the functions under test and turn their many output
 * parameters into a string or a struct that can be compared. Expected widths mostly come from
 * getWidth on the same context, so they follow whatever font the system supplies. Calls that are
 * meant to complain are checked through host.takeReports afterwards.
 */
#include "GraphUtil/Text/TextMeasuring.h"
#include "GraphUtil/Text/TextWrapping.h"
#include "gensrc/DebugModes.h"
#include "platform/gdi/DeviceContext.h"
#include "platform/gdi/Font.h"
#include "tests/support/HostTest.h"
#include <random>

namespace {

class TextMeasuring : public HostTest {
protected:
  TextMeasuring() {
    LOGFONTW description;
    OldFontUtil::populateLogFontStructure(description, "Arial", false, false, false);
    description.lfHeight = 1000;
    font = CFont(description);
    dc.SelectObject(&font);
  }
  int getWidth(char const* text) const { return dc.GetTextExtentPoint32W(AString(text).text()).cx; }

  // The lines as "one|two"
  std::string wrap(char const* text, int width, bool breaksWords = false) {
    AString const source(text);
    Arr<UniformTextFragment> lines;
    computeWrapping(&dc, &source, nullptr, width, 1, &lines, &widest, &first, &last, breaksWords);
    std::string result;
    // The first line gets no bar, but later ones do even if nothing but empty lines came before,
    // so blank lines stay countable.
    for (UniformTextFragment const& line : lines)
      result += (result.empty() && &line == lines.begin() ? "" : "|") + line.getText().toUtf8();
    return result;
  }

  struct Sizes {
    double width, height, descent, ascent, multiLineHeight, maxWidth, leading, first = -1, last = -1;
    Arr<UniformTextFragment> fragments;
  };
  // computeSizes uses the array both ways: with fragmentsGiven it measures the fragments passed
  // in, otherwise it fills the array from the text. Working on a copy leaves the caller's array
  // unchanged.
  static Sizes measure(char const* text, double lineWidth, bool fragmentsGiven = false,
                       Arr<UniformTextFragment> const& fragments = {}, double size = 1. / 128, double widthScale = 1) {
    Sizes s;
    s.fragments = fragments;
    computeSizes(text, "Arial", size, 0.01, lineWidth, 1. / 24, &s.width, &s.height, &s.descent, &s.ascent,
                 &s.multiLineHeight, &s.maxWidth, &s.leading, &s.fragments, fragmentsGiven, false, false, false,
                 widthScale, false, &s.first, &s.last);
    return s;
  }

  // Members are destroyed in reverse order, so the device context goes before the font that is
  // selected into it. Keep the font declared first.
  CFont font;
  CDC dc;
  // wrap writes these, so they describe the latest call only.
  int widest = 0, first = 0, last = 0;
};

}

TEST_F(TextMeasuring, GivesOneLineAndFragmentsTheSameWidth) {
  Sizes const line = measure("Hello, World", 0);
  EXPECT_NEAR(line.height, 1.107266, 1e-6);
  EXPECT_NEAR(line.descent, 0.209775, 1e-6);
  EXPECT_NEAR(line.width, 5.397, 1e-3);
  EXPECT_EQ(line.multiLineHeight, 0);
  EXPECT_EQ(line.first, -1);  // not written
  ASSERT_EQ(line.fragments.size(), 1);

  Sizes const given = measure("Hello, World", 0, true, line.fragments);
  EXPECT_NEAR(given.width, line.width, line.width * 1e-3);
  EXPECT_NEAR(given.maxWidth, line.width, line.width * 1e-3);
  EXPECT_NEAR(given.multiLineHeight, line.height + line.leading, 1e-9);
  EXPECT_NEAR(given.fragments[0].getSheetExtent(), line.width * 0.01, 1e-4);

  // On the sheet the text is about 5.397 * 0.01 = 0.054 wide, so a limit of 0.04 breaks it at its
  // blank.
  Sizes const wrapped = measure("Hello, World", 0.04);
  EXPECT_EQ(wrapped.fragments.size(), 2);
  EXPECT_NEAR(wrapped.multiLineHeight, 2 * given.multiLineHeight, 1e-9);
  // first and last are widths on the sheet; dividing by the scale of 0.01 gives the width.
  EXPECT_NEAR(wrapped.width, std::max(wrapped.first, wrapped.last) * 100, 1e-9);
  Sizes const again = measure("", 0, true, wrapped.fragments);
  EXPECT_NEAR(again.first, wrapped.first, 1e-9);
  EXPECT_NEAR(again.last, wrapped.last, 1e-9);
  EXPECT_NEAR(measure("Hello, World", 0, false, {}, 1. / 128, 0.5).width, line.width / 2, 0.01);

  measure("a", 0, false, line.fragments);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/TextMeasuring: This is highly suspect; we are ignoring 'pTextFragments' input data\n");
}

TEST_F(TextMeasuring, SurvivesSizesOfNoUse) {
  EXPECT_EQ(measure("Hall", 0, false, {}, 0).height, 0);
  for (double size : {1e9, 1e-9, 1e300, double(NAN)}) {
    measure("Hall", 0, false, {}, size);
    measure("Hall way", 1, false, {}, size);
  }
  Arr<UniformTextFragment> far{UniformTextFragment("Hall")};
  // The next tab stop after INT_MAX doesn't fit into an int.
  far[0].setTabStopNumber(INT_MAX);
  measure("Hall", 0, true, far);
}

TEST_F(TextMeasuring, BreaksLinesAtBlanksAndIdeographs) {
  // The full stop makes the limit a little wider than two ideographs but leaves no room for a
  // third.
  int const word = getWidth("aaa"), two = getWidth("平面.");  // in any font, or in boxes
  struct Case {
    char const* text;
    int width;
    bool breaksWords;
    char const* lines;
  };
  for (Case const& one : {
           Case{"aaa aaa", getWidth("aaa a"), false, "aaa|aaa"},
           Case{"a\n\nb", 9999999, false, "a||b"},
           Case{"a\n", 9999999, false, "a"},
           Case{"aaa   ", 9999999, false, "aaa"},
           Case{"aaaaaa b", word, false, "aaaaaa|b"},
           Case{"aaaaaa b", word, true, "aaa|aaa|b"},
           Case{"aaa", 1, true, "a|a|a"},
           Case{"aaa\uFFA0aaa aaa", word, false, "aaa aaa|aaa"},
           Case{"𝄞𝄞", 1, true, "𝄞|𝄞"},
           Case{"", 1, true, ""},
           Case{"平面图平面", two, false, "平面|图平|面"},
           Case{"平面", 1, false, "平|面"},
           Case{"平面，图", two, false, "平|面，|图"},
           Case{"平（面图", two, false, "平|（面|图"},
           Case{"a平面 图bbbbbbbbb面", two, false, "a平|面 图|bbbbbbbbb|面"},
           Case{"平\uFFA0面图", two, false, "平 面|图"},
       })
    EXPECT_EQ(wrap(one.text, one.width, one.breaksWords), one.lines) << one.text;
  wrap("aaaa b aa", 1);
  EXPECT_EQ(widest, getWidth("aaaa"));
  EXPECT_EQ(first, widest);
  EXPECT_EQ(last, getWidth("aa"));
}

TEST_F(TextMeasuring, KeepsTheFormatsOfWrappedFragments) {
  Arr<UniformTextFragment> fragments{UniformTextFragment("mmmm two"), UniformTextFragment(" three"),
                                     UniformTextFragment("four")};
  fragments[1].setNewLine(false);
  fragments[1].setBoldOverride(true);
  Arr<UniformTextFragment> lines;
  // The extra tenth leaves room for " three" in bold, which is wider than getWidth says, yet "mmmm
  // two" is still too long and breaks. That makes three lines in four fragments, the middle line
  // consisting of "two" and " three".
  computeWrapping(&dc, nullptr, &fragments, getWidth("two three") * 11 / 10, 0.5, &lines, &widest, nullptr, nullptr,
                  false);
  ASSERT_EQ(lines.size(), 4);
  char const* const texts[] = {"mmmm", "two", " three", "four"};
  for (int i = 0; i < 4; ++i) {
    EXPECT_EQ(lines[i].getText(), texts[i]);
    EXPECT_EQ(lines[i].getNewLine(), i != 2);
    EXPECT_EQ(lines[i].getBoldOverride(), i == 2);
  }
  EXPECT_EQ(lines[1].getSheetExtent(), getWidth("two") * 0.5);
  EXPECT_GT(lines[2].getSheetExtent(), getWidth(" three") * 0.5);  // bold

  // However they are cut and wherever they are empty, no letter gets lost, and nothing is read beyond the ends.
  std::minstd_rand random(1);
  for (int i = 0; i < 2000; ++i) {
    fragments.clear();
    std::string all;
    for (unsigned k = random() % 5; k-- > 0;) {
      std::string text;
      for (unsigned n = random() % 5; n-- > 0;) text += "ab \n"[random() % 4];
      fragments.append(UniformTextFragment(text.c_str()));
      fragments.back().setNewLine(random() % 2);
      all += text;
    }
    // The same array is input and output, so the old fragments must not be overwritten before they
    // have been read.
    computeWrapping(&dc, nullptr, &fragments, int(random() % 3000), 1, &fragments, &widest, &first, &last,
                    random() % 2);
    std::string wrapped;
    for (UniformTextFragment const& fragment : fragments) {
      wrapped += fragment.getText().toUtf8();
      EXPECT_EQ(fragment.getSheetExtent(), getWidth(fragment.getText().toUtf8().c_str()));
    }
    auto const isBlank = [](char c) { return c == ' ' || c == '\n'; };
    std::erase_if(all, isBlank);
    std::erase_if(wrapped, isBlank);
    ASSERT_EQ(wrapped, all);
  }
}

TEST_F(TextMeasuring, MeasuresEachCharacter) {
  Arr<UniformTextFragment> const fragments{UniformTextFragment(std::string(450, 'i').c_str()),
                                           UniformTextFragment("b")};
  AString const text("x");
  AString combined;
  Arr<CharacterRange> ranges;
  Arr<int> coordinates;
  int count = 0;
  // The fragments are joined, and the line end between them counts as a character: 450 + 1 + 1 =
  // 452, with the "b" at index 451. Coordinates hold the right edge of a character and run on
  // across the line end, which adds no width.
  getCharCoords(&dc, &text, &fragments, &ranges, &coordinates, &combined, &count);
  EXPECT_NE(host.takeReports().find("pAStringToWrap will be IGNORED."), std::string::npos);
  EXPECT_EQ(count, 452);
  EXPECT_EQ(ranges[1].first, 451);
  EXPECT_EQ(coordinates[449], 450 * getWidth("i"));
  EXPECT_EQ(coordinates[451], coordinates[449] + getWidth("b"));
}

TEST_F(TextMeasuring, ChoosesTheFontOfAFragment) {
  UniformTextFragment fragment("2");
  LOGFONTW description = dc.getLogFont();
  EXPECT_FALSE(createFragmentFont(fragment, &dc, &description, nullptr, 1, nullptr));
  fragment.setBaseLineOffsetFlag(UTF_Subscript);
  fragment.setItalicOverride(true);
  for (int height : {30, -30}) {
    description = dc.getLogFont();
    description.lfHeight = height;
    int difference = 0;
    CFont* const before = createFragmentFont(fragment, &dc, &description, &difference, 1, nullptr);
    EXPECT_EQ(description.lfHeight, height > 0 ? 21 : -19);
    EXPECT_EQ(difference, height - description.lfHeight);
    EXPECT_TRUE(dc.getLogFont().lfItalic);
    EXPECT_EQ(before, &font);
    // Puts the fixture's font back, since the next round reads its description from the context
    // and expects this font as the former one.
    dc.SelectObject(before);
  }

  DebugModes::UseTaBaseline.set(true);
  int difference = 0, above = 24;
  auto const find = [&](UTFBaselineFlags baseline, int* heightAboveBaseline) {
    fragment.setBaseLineOffsetFlag(baseline);
    description.lfHeight = 30;
    dc.SelectObject(createFragmentFont(fragment, &dc, &description, &difference, 1, heightAboveBaseline));
    return difference;
  };
  dc.SetTextAlign(TA_BASELINE);
  EXPECT_EQ(find(UTF_Subscript, &above), 1);  // 6 - 6 * 0.7
  // The 24 units above the baseline shrink to 24 * 0.7 = 16.8, and the shift of 7.2 is cut to 7,
  // with the opposite sign.
  EXPECT_EQ(find(UTF_Superscript, &above), -7);
  EXPECT_EQ(host.takeReports(), "");
  EXPECT_EQ(find(UTF_Superscript, nullptr), 0);
  dc.SetTextAlign(TA_LEFT);
  find(UTF_Subscript, &above);
  EXPECT_EQ(
      host.takeReports(),
      "8 GraphUtil/TextMeasuring: Callers requesting HeightDiff to be calculated must pass pHeightAboveBaseline.\n"
      "8 GraphUtil/TextMeasuring: Subscript and Superscript calculations only support TA_BASELINE aligned fonts.\n");
}

TEST_F(TextMeasuring, CondensesAndExpands) {
  EXPECT_TRUE(allowedTextWidthScale(0.1) && allowedTextWidthScale(10));
  EXPECT_FALSE(allowedTextWidthScale(0.0999) || allowedTextWidthScale(10.001) || allowedTextWidthScale(NAN));
  LOGFONTW description = dc.getLogFont();
  CFont other, wide = font;
  EXPECT_FALSE(createAndSelectCondensedOrExpandedFont(&other, &description, &font, &dc, 1));
  EXPECT_FALSE(createAndSelectCondensedOrExpandedFont(&other, &description, &wide, &dc, 2));  // isn't selected
  int const before = getWidth("Hall");
  EXPECT_TRUE(createAndSelectCondensedOrExpandedFont(&other, &description, &font, &dc, 2));
  EXPECT_NEAR(getWidth("Hall"), 2 * before, 8);
}

TEST_F(TextMeasuring, SpreadsLettersEvenly) {
  // Gives what each letter gains over its plain width. The texts may hold nothing but "i", because
  // getWidth("i") is taken off for each letter. The 1e-9 keeps the scaled total from falling just
  // below the whole number.
  auto const getGrowth = [&](char const* text, int more, double sheetExtent = 0) {
    UniformTextFragment fragment(text);
    fragment.setSheetExtent(sheetExtent);
    int const total = getWidth(text);
    Arr<int> widths;
    computeScaledCharWidths(&dc, fragment, &widths, double(total + more) / total + 1e-9, 1);
    std::string growth;
    for (int width : widths) growth += std::to_string(width - getWidth("i")) + " ";
    return growth;
  };
  EXPECT_EQ(getGrowth("iii", 10), "3 3 3 ");
  // Each letter gets the whole part of its share, 10 / 4 = 2, and the third gets one more; as with
  // three letters, 9 of the 10 units are given out.
  EXPECT_EQ(getGrowth("iiii", 10), "2 2 3 2 ");
  EXPECT_EQ(getGrowth("iiii", -10), "-2 -2 -3 -2 ");
  EXPECT_EQ(getGrowth("ii", 99, getWidth("ii") + 4), "2 2 ");  // as wide as it was measured
  Arr<int> widths;
  computeScaledCharWidths(&dc, UniformTextFragment(), &widths, 1, 1);
  EXPECT_EQ(widths, Arr<int>{0});
}

TEST_F(TextMeasuring, FindsFragmentsInTheirLines) {
  Arr<UniformTextFragment> fragments{UniformTextFragment("a"), UniformTextFragment("b"), UniformTextFragment("c"),
                                     UniformTextFragment("d")};
  for (int i = 0; i < 4; ++i) fragments[i].setSheetExtent(10 + i);
  fragments[1].setNewLine(false);
  fragments[2].setNewLine(false);
  fragments[2].setTabStopNumber(3);
  // "a", "b" and "c" share a line, "d" has its own. "b" starts behind "a" at 7 + 10 * 2 = 27. "c"
  // stands at tab stop 3, 3 * 100 = 300, whatever is before it, and ends the line at 300 + 12 * 2
  // = 324.
  EXPECT_EQ(getFragmentOffset(fragments, 1, 7, 100, 2), 27);
  EXPECT_EQ(getFragmentOffset(fragments, 2, 7, 100, 2), 300);
  EXPECT_EQ(getPageLineWidth(fragments, 0, 100, 2), 324);
  EXPECT_EQ(getPageLineWidth(fragments, 3, 100, 2), 26);
  EXPECT_EQ(host.takeReports(), "");
  // Indices 4 and -1 are outside the array, and 1 doesn't begin a line; each call brings a report.
  EXPECT_EQ(getFragmentOffset(fragments, 4, 7, 100, 2), 0);
  EXPECT_EQ(getPageLineWidth(fragments, -1, 100, 2), 0);
  getPageLineWidth(fragments, 1, 100, 2);
  EXPECT_EQ(std::ranges::count(host.takeReports(), '\n'), 3);

  int offset;
  EXPECT_EQ(getJustifyTextAlignAndOffset(TextAlign_JustifyCenter, 10, true, 3, &offset), TA_CENTER | TA_RTLREADING);
  EXPECT_EQ(offset, 15);
  EXPECT_EQ(getAdjustmentRatio(&dc, {}, 5, 1, 1, 1, 1), 1);
}
