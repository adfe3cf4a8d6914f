/*
 * Tests texts, GUIDs, the matching of function signatures and the checks of names and numbers. For
 * the exceptions, small classes imitate the library's pairs of a public function and an
 * implementation with an underscore behind its name. The public one gives its signature, the other
 * a FunctionId, and isImplementationOf compares the two.
 */
#include "platform/foundation/AString.h"
#include "platform/foundation/Exceptions.h"
#include "platform/foundation/GUIDvalue.h"
#include <cmath>
#include <gtest/gtest.h>

namespace texts {  // exceptions name it: unnamed ones are spelled otherwise by each compiler

TEST(AStringTest, ConvertsUtf8) {
  char const* const text = "aä€😀";
  EXPECT_EQ(AString(text).text(), u"aä€😀");
  EXPECT_EQ(AString(text).toUtf8(), text);
  // A byte that begins nothing, a cut character, an overlong one, a surrogate, one beyond the last
  EXPECT_EQ(AString("\x80z"), u"\uFFFDz");
  // Broken input gives one U+FFFD for each byte, not one for each sequence: two bytes here, four
  // for the number beyond the last.
  EXPECT_EQ(AString("\xE2\x82"), u"\uFFFD\uFFFD");
  EXPECT_EQ(AString("\xC0\x80"), u"\uFFFD\uFFFD");
  EXPECT_EQ(AString("\xED\xA0\x80"), u"\uFFFD\uFFFD\uFFFD");
  EXPECT_EQ(AString("\xF4\x90\x80\x80"), u"\uFFFD\uFFFD\uFFFD\uFFFD");
  // A lone surrogate becomes U+FFFD, which is EF BF BD in UTF-8. The literal is split because the
  // a would otherwise count as a further hex digit.
  EXPECT_EQ(AString(std::u16string{0xD800, u'a'}).toUtf8(),
            "\xEF\xBF\xBD"
            "a");
}

TEST(AStringTest, ComparesCutsAndParses) {
  EXPECT_EQ(AString("WÄNDE").compareNoCase("wände"), 0);
  EXPECT_LT(AString("Wand"), AString("wand"));
  EXPECT_GT(AString("b").compareNoCase("A"), 0);
  EXPECT_LT(AString("a").compareNoCase("AB"), 0);

  AString text("abcdef");
  // The start plus this count doesn't fit into an int, so the count has to be cut without adding
  // them first.
  EXPECT_EQ(text.mid(4, INT_MAX), "ef");
  // Covers the positions -2, -1 and 0, of which only the last exists.
  EXPECT_EQ(text.mid(-2, 3), "a");
  EXPECT_EQ(text.mid(9, 1), "");
  EXPECT_EQ(text.left(-1), "");
  text.replace('a', 'b');
  text.remove('b');
  EXPECT_EQ(text, "cdef");
  EXPECT_EQ(AString::format("%s, %d", "Küche", 3), "Küche, 3");

  int number = 5;
  // Nothing, trailing letters, a leading blank, a number too large and a plus sign are refused,
  // and the variable keeps its value.
  for (char const* wrong : {"", "12x", " 1", "99999999999", "+1"}) EXPECT_FALSE(AString(wrong).toInt(&number)) << wrong;
  EXPECT_EQ(number, 5);
  EXPECT_TRUE(AString("-12").toInt(&number));
  EXPECT_EQ(number, -12);
  EXPECT_TRUE(AString("fF").toInt(&number, 16));
  EXPECT_EQ(number, 255);

  Arr<AString> parts;
  splitString("a;;b;", ';', &parts);
  EXPECT_EQ(parts, (Arr<AString>{"a", "", "b", ""}));
  // An empty text has no parts, not one empty part, and the parts of the former call are gone.
  splitString("", ';', &parts);
  EXPECT_TRUE(parts.empty());
}

TEST(GUIDvalueTest, StoresItsFieldsLittleEndian) {
  constexpr GUIDvalue guid("{EDC9F62D-48E4-4A9E-ABB9-22C8664C012C}");
  // Only the first three fields are turned round, EDC9F62D into 2D F6 C9 ED. The last eight bytes
  // stay in the order of the text.
  std::array<std::uint8_t, 16> const bytes = {0x2D, 0xF6, 0xC9, 0xED, 0xE4, 0x48, 0x9E, 0x4A,
                                              0xAB, 0xB9, 0x22, 0xC8, 0x66, 0x4C, 0x01, 0x2C};
  EXPECT_EQ(guid.bytes, bytes);
}

// A public function tells its signature; its implementation throws.
struct Color {
  Color(char const** signature) { *signature = __PRETTY_FUNCTION__; }
  virtual ~Color() { destroyed = __PRETTY_FUNCTION__; }
  virtual char const* setBlue(std::string const&, void (*)(int)) const { return __PRETTY_FUNCTION__; }
  char const* setBlue(int) const { return __PRETTY_FUNCTION__; }
  FunctionId setBlue_(std::string const&, void (*)(int)) { return FUNCTION_ID; }
  static FunctionId constructor_(char const**) { return FUNCTION_ID; }
  FunctionId destructor_() const { return FUNCTION_ID; }
  // Static, since the destructor's signature is read when its object no longer exists.
  static inline std::string destroyed;
};

TEST(ExceptionsTest, KnowsTheImplementationOfAFunction) {
  // The object made in the block below is destroyed at once, so both the constructor's and the
  // destructor's signatures are known before they are compared.
  char const* constructor;
  { Color const made(&constructor); }
  char const* ignored;
  Color color(&ignored);
  EXPECT_TRUE(color.setBlue_("", nullptr).isImplementationOf(color.setBlue("", nullptr)));
  EXPECT_FALSE(color.setBlue_("", nullptr).isImplementationOf(color.setBlue(1)));  // other arguments
  // An implementation isn't its own implementation: the other name has to lack the underscore.
  EXPECT_FALSE(color.setBlue_("", nullptr).isImplementationOf(color.setBlue_("", nullptr).getSignature()));
  EXPECT_TRUE(Color::constructor_(nullptr).isImplementationOf(constructor));
  EXPECT_TRUE(color.destructor_().isImplementationOf(Color::destroyed.c_str()));
  EXPECT_FALSE(Color::constructor_(nullptr).isImplementationOf("Other::Other(const char**)"));
  // Return type, virtual, const and spacing don't matter. The parentheses within the return type
  // must not be taken for the list of parameters.
  EXPECT_TRUE(FunctionId("", 0, "std::map<int, std::function<void(int)> >* ns::C::f_(int)")
                  .isImplementationOf("virtual char *ns::C::f(int) const"));
}

struct Pen {
  // Offers a way out for each case: a negative width throws from here, 0 from a helper, one above
  // 9 a standard exception, and 1 to 9 return.
  void setWidth_(int width) {
    if (width < 0) throw ArgumentOutOfRangeException(FUNCTION_ID, "width", "Negative.");
    if (width == 0) helper();
    if (width > 9) throw std::bad_alloc();
  }
  void helper() { throw InvalidOperationException(FUNCTION_ID, "Not now."); }
  void setWidth(int width) {
    gfx::callImplementation(__PRETTY_FUNCTION__, [&] { setWidth_(width); });
  }
};

TEST(ExceptionsTest, HidesForeignExceptions) {
  Pen pen;
  EXPECT_NO_THROW(pen.setWidth(1));
  EXPECT_THROW(pen.setWidth(-1), ArgumentOutOfRangeException);
  EXPECT_THROW(pen.setWidth(10), std::bad_alloc);
  try {
    pen.setWidth(0);
    FAIL();
  } catch (InternalException const& e) {
    // The exception came from the helper, not from setWidth's own implementation, so callers get
    // an InternalException. It still names the function that threw.
    EXPECT_STREQ(e.getFunctionId().getSignature(), "void texts::Pen::helper()");
    EXPECT_STREQ(e.getFunctionId().getFile(), "tests/platform/foundation/TextAndExceptionsTest.cpp");
  }
}

TEST(ExceptionsTest, ValidatesNamesAndLengths) {
  EXPECT_TRUE(AStringValidation::isValidName_("Wall, 24 cm (Ä)"));
  for (char const* name : {"a/b", "a\\b", "a:b", "a\nb", "a|b", "a\x7F"})
    EXPECT_FALSE(AStringValidation::isValidName_(name)) << name;
  EXPECT_FALSE(AStringValidation::isNonEmpty_(""));
  EXPECT_TRUE(DoubleValidation::isLength_(-30000));
  // The limit of 30000 itself is allowed, on both sides of zero.
  for (double value : {30000.1, double(NAN)}) EXPECT_FALSE(DoubleValidation::isLength_(value));
  // NaN isn't less than 0 either, so a check for negative values alone would let it pass.
  EXPECT_FALSE(DoubleValidation::isNonnegative_(NAN));
}

}
