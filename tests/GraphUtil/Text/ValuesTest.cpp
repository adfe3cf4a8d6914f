/*
 * Checks the small value types and helpers around texts: fragments, fonts, character sets,
 * alignments and parameter strings. readBack sends an object through storage as if an older
 * version had written it, and describe shows how fragments fall into lines. Wrong arguments are
 * expected to leave reports, which the tests collect after the calls.
 */
#include "GraphUtil/Text/CharacterSets.h"
#include "GraphUtil/Text/Font.h"
#include "GraphUtil/Text/ParamString.h"
#include "GraphUtil/Text/TextAlign.h"
#include "GraphUtil/Text/TextWrapping.h"
#include "platform/gdi/Font.h"
#include "platform/objects/ObjectStore.h"
#include "tests/support/Dumped.h"
#include "tests/support/HostTest.h"

namespace {

using TextValues = HostTest;

// The object is written in the current form and only the version number of its own class is
// changed, so the reader follows its path for old data.
template<class T> T readBack(T const& object, int version) {
  gfx::StoredData data = gfx::storeObject(object);
  data.part(T::s_GetARunTimeClass()->getName()).version = version;
  Owner<T> read;
  gfx::readObject(data, &read);
  return *read;
}

std::string describe(Arr<UniformTextFragment> const& fragments) {
  std::string text;
  for (UniformTextFragment const& fragment : fragments)
    text += (fragment.getNewLine() ? "|" : "+") + fragment.getText().toUtf8();
  return text;
}

}

TEST_F(TextValues, FragmentsKeepTheirBitsApart) {
  UniformTextFragment fragment("Hall");
  EXPECT_TRUE(fragment.getNewLine());
  fragment.setParaNumStyle(9);
  // 6 is binary 110 and too large for the field: the dump shows 2, its low bits, and the other
  // flags stay untouched.
  fragment.setBaseLineOffsetFlag(UTFBaselineFlags(6));
  fragment.setBoldOverride(true);
  EXPECT_EQ(dumped(fragment),
            "UniformTextFragment :\n    m_text='Hall', m_trimmedText=''\n"
            "    m_sheetExtent=0.000000, m_tabStopNumber=0\n flags = 2 1 1 0 0 0 1\n");
  UniformTextFragment other = fragment;
  EXPECT_TRUE(other == fragment);
  other.setSheetExtent(0.0001);
  EXPECT_FALSE(other == fragment);
  // From data of version 1 the bold override isn't read and stays false.
  EXPECT_TRUE(readBack(fragment, 2).getBoldOverride());
  EXPECT_FALSE(readBack(fragment, 1).getBoldOverride());
}

TEST_F(TextValues, FontsHaveNamesThatFit) {
  std::string const name(31, 'x');
  EXPECT_EQ(Font((name).c_str(), 1, 0).getName().size(), 31);
  // A face name has room for 31 characters and the terminator, so the 32nd is reported and cut
  // off.
  Font font((name + "y").c_str(), 0, 5);
  EXPECT_EQ(host.takeReports(), "5 GraphUtil/Font: Invalid Font Name\n");
  EXPECT_EQ(font.getName(), AString(name.c_str()));
  Font same = font;
  same.setFontSize(1e-12);
  EXPECT_TRUE(same.isEqual(font));
  same.setFontColor(6);
  EXPECT_FALSE(same.isEqual(font));
  EXPECT_EQ(readBack(font, 1).getFontSize(), 1. / 128);
  EXPECT_EQ(readBack(font, 2).getFontSize(), 0);
}

TEST_F(TextValues, LettersNeedACharacterSet) {
  struct Case {
    char const* text;
    int charSet;
  };
  for (Case const& one :
       {Case{"", 1}, Case{"abc 123", 1}, Case{"漢かな", 128}, Case{"한글", 129}, Case{"漢字", 136}, Case{"שלום", 177},
        Case{"שלום\u3000", 136}, Case{"مرحبا", 178}, Case{"Привет", 204}, Case{"ไทย", 222}, Case{"Ελλάδα", 161}})
    EXPECT_EQ(getCharSetFromString(one.text), one.charSet) << one.text;
  // Han characters alone fit several character sets, so the list of languages decides, in its
  // order: 0x409 says nothing about them and 0x804 leads to 134, while below 0x411 comes before
  // 0x412 and gives 128.
  gfx::languages() = {0x409, 0x804};
  EXPECT_EQ(getCharSetFromString("漢字"), 134);
  gfx::languages() = {0x411, 0x412};
  EXPECT_EQ(getCharSetFromString("漢字"), 128);

  AString face;
  getSubstitutionFontNameForCharSet(134, &face);
  EXPECT_EQ(face, "宋体");
  getSubstitutionFontNameForCharSet(1, nullptr);
  getSubstitutionFontNameForCharSet(1, &face);
  EXPECT_EQ(face, "Microsoft Sans Serif");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/CharacterSets: unknown charset\n");
}

TEST_F(TextValues, BoxesLieAboutTheirPoint) {
  struct Case {
    int align, invert;
    double x, y;
  };
  // Reversing mirrors the offset within the box: x becomes -4 - x and y becomes 2 - y. So 0x2E
  // goes from (-2, 2.5) to (-2, -0.5) with 3, and 0x0A from -4 to 0 with 1.
  for (Case const& one : {Case{0x2E, 0, -2, 2.5}, Case{0x2E, 3, -2, -0.5}, Case{0x0A, 0, -4, 2}, Case{0x0A, 1, 0, 2},
                          Case{0x18, 0, 0, 1.5}, Case{0x38, 2, 0, 1}}) {
    double offsets[2];
    computeTextOriginOffsets(TextAlign(one.align), 4, 2, 0.5, offsets, GTextInvertFlags(one.invert));
    EXPECT_EQ(offsets[0], one.x) << one.align;
    EXPECT_EQ(offsets[1], one.y) << one.align;
  }
  double offsets[2] = {7, 8};
  getTextOriginOffsets(TextAlign(0x14), 4, 2, offsets);
  EXPECT_EQ(offsets[0] + offsets[1], 15);
  EXPECT_EQ(std::ranges::count(host.takeReports(), '\n'), 2);
}

TEST_F(TextValues, ParagraphsAlignByFlags) {
  using namespace TextElementFlags;
  // The bits of the other direction are set as well and must be ignored: 0xE00 belongs to the
  // vertical alignment, 0x1C0 to the horizontal one.
  for (auto alignment :
       {HorizontalTextAlignment::Left, HorizontalTextAlignment::Center, HorizontalTextAlignment::Right})
    EXPECT_EQ(toHorizontalAlignmentEnum(fromHorizontalAlignmentEnum(alignment) | 0xE00), alignment);
  for (auto alignment : {VerticalTextAlignment::Top, VerticalTextAlignment::Middle, VerticalTextAlignment::Bottom})
    EXPECT_EQ(toVerticalAlignmentEnum(fromVerticalAlignmentEnum(alignment) | 0x1C0), alignment);
  EXPECT_EQ(fromVerticalAlignmentEnum(VerticalTextAlignment::Middle), 0x400);
  // Two horizontal bits at once aren't an alignment; Left is the fallback.
  EXPECT_EQ(toHorizontalAlignmentEnum(0x180), HorizontalTextAlignment::Left);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/TextAlign: Unexpected alignment flag\n");
}

TEST_F(TextValues, ParametersStandBetweenPrefixAndSuffix) {
  AString const prefix("No. "), value("12 a"), suffix(" m");
  AString text;
  Arr<UniformTextFragment> fragments;
  formatParamString(false, 2, &prefix, &value, nullptr, &suffix, &text, &fragments, false);
  EXPECT_EQ(text, "  No. 12 a m");
  EXPECT_EQ(describe(fragments), "|  No. +12 a+ m");
  formatParamString(true, 2, nullptr, &value, nullptr, nullptr, &text, &fragments, true);
  EXPECT_EQ(text, "  No. 12 a m\n12\uFFA0a");
  EXPECT_EQ(describe(fragments), "|  No. +12 a+ m|12\uFFA0a");

  Arr<UniformTextFragment> const two{UniformTextFragment("a"), UniformTextFragment("b")};
  fragments.clear();
  formatParamString(false, 0, &prefix, nullptr, &two, nullptr, nullptr, &fragments, false);
  EXPECT_EQ(describe(fragments), "|No. +a|b");  // the prefix begins the line now
  EXPECT_EQ(host.takeReports(), "");

  // Each of the four calls breaks one rule: no output, no value, fragments without an array to
  // return them in, and a negative number of spaces. After the first three the text is still the
  // old one.
  formatParamString(false, 0, nullptr, &value, nullptr, nullptr, nullptr, nullptr, false);
  formatParamString(false, 0, nullptr, nullptr, nullptr, nullptr, &text, nullptr, false);
  formatParamString(false, 0, nullptr, &value, &two, nullptr, &text, nullptr, false);
  EXPECT_EQ(text, "  No. 12 a m\n12\uFFA0a");
  formatParamString(false, -1, nullptr, &value, nullptr, nullptr, &text, nullptr, false);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/ParamString: Caller did not provide a way to return the formatted param value!\n"
            "8 GraphUtil/ParamString: Caller did not provide a valid the parameter value.\n"
            "8 GraphUtil/ParamString: Caller must provide a valid UTF output array.\n"
            "8 GraphUtil/ParamString: There must be a non-negative number of leading spaces for the ParamString\n");
}
