/*
 * Checks the rich text document, its reading and writing of RTF, and the engine that lays the text
 * out and draws it. Most tests work on a Text, which holds a document made from plain text or from
 * RTF. To measure or draw, it writes the document as RTF and gives that to a new engine, so these
 * tests pass through the writer and the reader as well. Sizes are in hundredths of a millimetre,
 * while drawings are judged by the box of their ink on a small canvas at 96 dpi.
 */
#include "platform/richtext/TextModel.h"
#include "tests/platform/gdi/Canvas.h"
#include <cmath>
#include <cstring>
#include <gtest/gtest.h>
#include <numbers>
#include <sys/resource.h>

namespace {

// Heights are in feet: 12 / 96 of an inch is an eighth, or nine points.
constexpr double eighthInch = 1. / 96;
// One above the largest colour of 24 bits, so it can't be mistaken for a real one.
constexpr COLORREF none = 0x1000000;

struct Text {
  // Gives the whole text one font and height, on which the measured sizes in the tests rest.
  explicit Text(char const* text) {
    document->setPlainText(text);
    document->setCharacterFormat(CharacterFormat("Arial", eighthInch, false, false, false, none));
  }
  // Reading may fail here without ending the test; isRead keeps the outcome.
  explicit Text(std::string const& rtf) { isRead = document->setRtf(toRtf(rtf)) == ErrNone; }

  static RtfData toRtf(std::string const& text) {
    return {reinterpret_cast<unsigned char const*>(text.data()), int(text.size())};
  }
  std::string getRtf() const {
    RtfData rtf;
    document->getRtf(&rtf);
    return {reinterpret_cast<char const*>(rtf.getRtf()), std::size_t(rtf.getSize())};
  }
  std::string getPlain() const {
    AString text;
    document->getPlainText(&text);
    return text.toUtf8();
  }
  // With a width of 0 lines end only where the text says so, and the image takes its own size.
  Owner<IRichTextImage> layOut(int width = 0, int height = 0) const {
    Owner<IRichTextLayoutEngine> const engine = TextEngine::createRichTextLayoutEngine();
    Owner<IRichTextImage> image;
    engine->setRtf(toRtf(getRtf()));
    engine->layout(width, height, &image);
    return image;
  }
  CSize getSize(int width = 0, int height = 0) const {
    CSize size;
    layOut(width, height)->getSize(&size.cx, &size.cy);
    return size;
  }
  // At 96 dpi, from the pixel (10, 10) on
  void draw(Canvas* canvas, int width = 0, RichTextRenderingOptions const& options = {},
            CRect const& clip = {0, 0, 200, 100}) const {
    canvas->dc.SetWorldTransform({});
    layOut(width)->draw(&canvas->dc, {10, 10}, clip, options);
  }
  // Draws on a canvas of its own, 200 by 100 pixels. Ink beyond that or outside the clip isn't
  // counted.
  CRect getInk(int width = 0, RichTextRenderingOptions const& options = {},
               CRect const& clip = {0, 0, 200, 100}) const {
    Canvas canvas(200, 100);
    draw(&canvas, width, options, clip);
    return canvas.getInkBox();
  }

  Owner<IRichTextDocument> document = TextEngine::createRichTextDocument();
  bool isRead = true;
};

// The mask says which fields count; the others leave the paragraph as it is.
ParagraphFormat numbered(int kind, int mask = PFM_NUMBERING | PFM_NUMBERINGSTYLE) {
  ParagraphFormat format;
  format.dwMask = std::uint32_t(mask);
  format.wNumbering = std::uint16_t(kind);
  format.wNumberingStyle = PFNS_PERIOD;
  return format;
}
ParagraphFormat aligned(int alignment, bool rightToLeft = false) {
  ParagraphFormat format;
  format.dwMask = PFM_ALIGNMENT | PFM_RTLPARA;
  format.wAlignment = std::uint16_t(alignment);
  format.wEffects = rightToLeft ? PFE_RTLPARA : 0;
  return format;
}

}

TEST(RichText, KeepsEverythingInItsFile) {
  Text text("Hall \\ {1}\rKüche\tund 𝄞 Ende\vzweite Zeile");
  // 1 / 128 of a foot is 6.75 points. The usual size counts half points and can only say 14, so
  // the exact height is written beside it as 6750 thousandths. The colour has red in its lowest
  // byte: 255, 128, 0.
  CharacterFormat format("Times New Roman", 1. / 128, true, true, true, 0x0080FF);
  format.setSuperscript(true);
  EXPECT_EQ(text.document->setCharacterFormat(2, 5, format), ErrNone);
  format = {};
  format.setSubscript(true);
  // The range reaches far past the end of the text, which is accepted.
  EXPECT_EQ(text.document->setCharacterFormat(12, 1000, format), ErrNone);
  // A twelfth of a foot is an inch, 1440 twips.
  text.document->setTabSize(1. / 12);
  text.document->setParagraphFormat(0, 1, numbered(0x2022));
  text.document->setParagraphFormat(12, 1, numbered(3));
  // A length of 0 still reaches the paragraph around the place. Place 12 is the second letter of
  // "Küche", as the first paragraph takes 0 to 10.
  text.document->setParagraphFormat(12, 0, aligned(PFA_RIGHT, true));

  std::string const rtf = text.getRtf();
  // The clef lies beyond 16 bits and is written as its two surrogates, each as a signed number:
  // 0xD834 is 55348, less 65536 gives -10188.
  for (char const* part :
       {"\\fs14\\fsmilli6750", "\\deftab1440", "{\\*\\pn\\pnlvlblt{\\pntxtb\\u8226?}}",
        "{\\*\\pn\\pnlvlbody\\pnlcltr\\pnstart1{\\pntxta .}}", "\\rtlpar\\qr", "\\red255\\green128\\blue0",
        "\\u-10188?\\u-8930?", "ll \\\\ ", "\\{1\\}", "\\tab und", "\\line zweite"})
    EXPECT_NE(rtf.find(part), rtf.npos) << part << " in " << rtf;
  // Reading and writing once more must change nothing. The plain text gains the end of its last
  // paragraph.
  Text const copy(rtf);
  EXPECT_EQ(copy.getRtf(), rtf);
  EXPECT_EQ(copy.getPlain(), "Hall \\ {1}\rKüche\tund 𝄞 Ende\vzweite Zeile\r");
}

TEST(RichText, ReadsWhatOtherProgramsWrite) {
  Text const text(std::string(
      R"({\rtf1\ansi\ansicpg1252\deff1{\fonttbl{\f0\fnil\fcharset0 Arial;}{\f1{\*\panose 0202}\fswiss Times{\*\falt T};}}
{\colortbl ;\red0\green0\blue255;}{\stylesheet{\s0 Normal;}}{\*\generator Someone 1.0;}{\info{\author Me}}
\viewkind4\uc2\pard\qc\b Bold\b0  and \cf1 blue\'80 \u8364 !!{\i slanted} \ldblquote x\rdblquote\par
{\pict\bin5 }}}}}}{\listtext 1.\tab}\pard {\*\unknown hidden}Last~line\~})"));
  EXPECT_EQ(text.getPlain(), "Bold and blue€ €slanted “x”\r1.\tLast~line\u00A0\r");
  std::string const rtf = text.getRtf();
  EXPECT_NE(rtf.find("\\pard\\qc\\plain\\f0\\fs24\\b Bold\\plain\\f0\\fs24  and \\plain\\f0\\fs24\\cf1 blue"), rtf.npos)
      << rtf;
  // Fonts get new numbers when written: the default font, 1 in the source, is 0 here.
  EXPECT_NE(rtf.find("{\\f0 Times;}"), rtf.npos);
}

TEST(RichText, KeepsNumbersFontsAndTabsOfOtherPrograms) {
  std::string const start = "{\\rtf1\\deff1{\\fonttbl{\\f0 Courier New;}{\\f1 Arial;}}\\deftab1000\\pard";
  // One text has its numbers from the list format, the other has them typed in with the same fonts
  // and tabs. Both must give the same pixels.
  Text const list(start + "{\\*\\pn\\pnlvlbody\\pndec\\pnstart5{\\pntxta .}}\\f0 a\\plain\\tab b\\par c}"),
      typed(start + "\\f0 5.\\tab a\\f1\\tab b\\par 6.\\tab c}");
  Canvas drawn(200, 100), wanted(200, 100);
  list.draw(&drawn);
  typed.draw(&wanted);
  EXPECT_TRUE(drawn.bitmap.bits == wanted.bitmap.bits);
  // 1000 twips of 1440 to the inch are 66 whole pixels. The number takes the first tab stop and
  // the tab in the text the second, so the ink ends near 10 + 132 + 8 = 150.
  int const tab = 1000 * 96 / 1440;
  EXPECT_NEAR(list.getInk().right, 10 + 2 * tab + 8, 2);
  list.document->setPlainText("a\tb");
  EXPECT_NEAR(list.getInk().right, 10 + 2 * tab + 8, 2);  // still a list
}

TEST(RichText, ReadsLettersOfOtherCodePages) {
  // The first two fonts bring a character set of their own, Russian and Hebrew. The third has none
  // and follows the Greek code page of the document.
  Text const text(
      std::string(R"({\rtf1\ansi\ansicpg1253{\fonttbl{\f0\fcharset204 \'d8\'f0;}{\f1\fcharset177 David;}{\f2 Times;}}
\f0\'cf\'eb\'e0\'ed \f1\'e1\'c8\f2\'d3 {\f0\'d0}\'81})"));
  EXPECT_EQ(text.getPlain(), "План בָΣ Р\u0081\r");  // the last byte means nothing there
  // The name of the font is itself in the font's character set, and is written back as Unicode.
  EXPECT_NE(text.getRtf().find("{\\f0\\u1064?\\u1088?;}"), std::string::npos) << text.getRtf();
}

// As the document's or the font's, escaped or as they are, and cut into runs
TEST(RichText, ReadsLettersOfEveryCodePage) {
  struct Case {
    // Two ways to name one encoding: the page for the whole document, the character set for a
    // font.
    int page, characterSet;
    char const *bytes, *text;
  };
  for (auto const& [page, characterSet, bytes, wanted] : {
           Case{874, 222, "\xCB\xE9\xCD\xA7", "ห้อง"},
           Case{932, 128, "\x95\\\x83\\\x96{\x96}\x83\x41\xB6", "表ソ本凡アｶ"},
           Case{936, 134, "\xC6\xBD\xC3\xE6\xCD\xBC\x81\\\x80", "平面图乗€"},
           Case{949, 129, "\xC6\xF2\xB8\xE9\xB5\xB5\x8C\x63", "평면도똠"},
           Case{950, 136, "\xA5\\\xAF\xE0\xB3\\", "功能許"},
           Case{1250, 238, "\xA3", "Ł"},
           Case{1251, 204, "\xD8", "Ш"},
           Case{1252, 0, "\xD8", "Ø"},
           Case{1253, 161, "\xD3", "Σ"},
           Case{1254, 162, "\xFE", "ş"},
           Case{1255, 177, "\xE1\xC8", "בָ"},
           Case{1256, 178, "\xC8", "ب"},
           Case{1257, 186, "\xE0", "ą"},
           Case{1258, 163, "Vi\xEA\xF2t", "Vi\u00EA\u0323t"},
       }) {
    // Four spellings under two kinds of heading make eight readings for each of the 14 pages.
    std::string escaped, cut, marked;
    for (char const* byte = bytes; *byte; ++byte) {
      char hex[8];
      // Without the cast a byte above 127 would be a negative char and print as eight digits.
      std::snprintf(hex, sizeof hex, "\\'%02x", unsigned(static_cast<unsigned char>(*byte)));
      escaped += hex;
      // The two bytes of one letter end up in different groups and still have to join.
      cut += std::string("{\\b") + hex + "}";
      // The second byte of a letter can be a backslash or a brace: the first Japanese letter is 95
      // 5C. Here it is escaped, in the fourth spelling it stands bare and must not be taken for a
      // sign of the format.
      marked += std::strchr("\\{}", *byte) ? std::string{'\\', *byte} : std::string{*byte};
    }
    std::string const number = std::to_string(page), set = std::to_string(characterSet);
    for (std::string const& letters : {escaped, cut, marked, std::string(bytes)})
      for (std::string const& start :
           {"{\\rtf1\\ansicpg" + number + " ", "{\\rtf1{\\fonttbl{\\f0 A;}{\\f1\\fcharset" + set + " B;}}\\f1 "}) {
        Text const text(start + letters + " 1}");
        // The 1 at the end shows that the reader is in step again after the last letter.
        EXPECT_EQ(text.getPlain(), std::string(wanted) + " 1\r") << start << letters;
      }
  }
}

// In a process of its own, where no other test has read such letters.
TEST(RichText, ReadsLettersWithoutAFileHandle) {
  // This style starts the test program anew for the child, so nothing read earlier is still in
  // memory.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto const read = [] {
    // From here on no file can be opened, so whatever the letters need must be there without one.
    rlimit const none{0, 0};
    setrlimit(RLIMIT_NOFILE, &none);
    gfx::TextModel note;  // not through a document: sanitizers look at virtual calls, and need file handles for that
    gfx::readRtf(Text::toRtf("{\\rtf1\\ansicpg936 \\'c6\\'bd\\'c3\\'e6}"), &note);
    // Leaves at once, without destructors or exit handlers. The exit code carries the result, as a
    // failed check in the child wouldn't count in the parent.
    std::_Exit(note.text == u"平面\r" ? 0 : 1);
  };
  EXPECT_EXIT(read(), testing::ExitedWithCode(0), "");
}

TEST(RichText, SurvivesDamagedFiles) {
  // More open groups than the reader accepts.
  std::string const deep(200, '{');
  Text text("as it was");
  // Each of these is refused as a whole, and the document must keep the text it had.
  for (std::string const& bad : {std::string(), std::string("{\\rt"), std::string("Hello"), "{\\rtf1" + deep})
    EXPECT_EQ(text.document->setRtf(Text::toRtf(bad)), ErrFailed) << bad;
  EXPECT_EQ(text.getPlain(), "as it was\r");

  // Odd, but readable: too many or too few braces, numbers out of range, half a surrogate pair.
  // The letter must survive, and what is written must read back the same.
  for (char const* odd : {"{\\rtf1 a", "{\\rtf1 a}}}}", "{\\rtf1 a\\", "{\\rtf1 a\\'", "{\\rtf1 a\\bin99999999999 b",
                          "{\\rtf1\\fs0\\fs-5\\fs99999999999\\f77\\cf-3 a", "{\\rtf1\\uc99999999 a\\u55357?",
                          "{\\rtf1{\\*\\pn\\pnstart-5\\pndec}\\deftab0 a", "{\\rtf1 a\\par\\par\\par"}) {
    Text const read{std::string(odd)};
    EXPECT_TRUE(read.isRead) << odd;
    EXPECT_EQ(read.getPlain()[0], 'a') << odd;
    EXPECT_EQ(Text(read.getRtf()).getRtf(), read.getRtf()) << odd;
    EXPECT_GT(read.getSize(10).cy, 0) << odd;  // every letter on a line of its own
  }
  // Letters whose second byte is missing, or means nothing
  EXPECT_EQ(
      Text(std::string("{\\rtf1\\ansicpg936{\\info Ren\\'e9}a\\'c6 b\\'c6\\par\\'c6\\'ff{\\'c6}1\\'c6}")).getPlain(),
      "a� b�\r��1\r");
  // A font name of any length is cut, so the output stays small.
  EXPECT_LT(Text("{\\rtf1{\\fonttbl{\\f0 " + std::string(9999, 'A') + ";}}a}").getRtf().size(), 500u);
  std::string const whole = Text("One\rtwo {three}").getRtf();
  // Cuts the file after each byte. The result isn't checked, only that reading and layout come to
  // an end.
  for (std::size_t length = 5; length < whole.size(); ++length) Text(whole.substr(0, length)).getSize(500);
}

TEST(RichText, RefusesFormatsThatMeanNothing) {
  Text text("Hall");
  std::string const before = text.getRtf();
  CharacterFormat format;
  EXPECT_NE(text.document->setCharacterFormat(-1, 2, format), ErrNone);
  EXPECT_NE(text.document->setParagraphFormat(0, -2, numbered(2)), ErrNone);
  // NaN is neither above nor below any limit, so a plain comparison with 0 would let it pass.
  for (double height : {0., -1., 1e9, double(NAN)}) {
    format.height = height;
    EXPECT_NE(text.document->setCharacterFormat(format), ErrNone) << height;
    EXPECT_NE(text.document->setTabSize(height), ErrNone) << height;
  }
  // None of the refused calls may have changed a part of the document.
  EXPECT_EQ(text.getRtf(), before);
}

TEST(RichText, TellsWhatParagraphsShare) {
  Text text("one\rtwo\rthree");
  text.document->setParagraphFormat(aligned(PFA_CENTER));
  // Place 4 is the start of the second paragraph, as "one" and its end take 0 to 3.
  text.document->setParagraphFormat(4, 1, numbered(2));
  ParagraphFormat format;
  text.document->getParagraphFormat(&format);
  EXPECT_EQ(format.wAlignment, PFA_CENTER);
  // The mask names what all paragraphs have in common. Only the second is a list, so the kind and
  // style of numbering are missing.
  EXPECT_EQ(format.dwMask, std::uint32_t(PFM_ALIGNMENT | PFM_RTLPARA | PFM_NUMBERINGSTART));
  // A range of two characters touches two paragraphs and so changes both as a whole; the third
  // stays centred.
  text.document->setParagraphFormat(3, 2, aligned(PFA_LEFT));  // the end of one, and the start of two
  text.document->getParagraphFormat(&format);
  // Where paragraphs differ, the field has the value of the first, and the missing bit in the mask
  // tells that it isn't shared.
  EXPECT_EQ(format.wAlignment, PFA_LEFT);
  EXPECT_FALSE(format.dwMask & PFM_ALIGNMENT);
}

TEST(RichText, IsLaidOutInTheSameLinesEverywhere) {
  Text const text("Hello, World");
  // A line is about 365.14 high and sizes are rounded up: 366 for one line, 731 for two.
  EXPECT_EQ(text.getSize(), (CSize{1730, 366}));
  EXPECT_EQ(text.getSize(1500), (CSize{1500, 731}));
  // Rounding must not make a text break when it gets exactly the width it asked for.
  EXPECT_EQ(text.getSize(1730), (CSize{1730, 366}));  // its own size
  EXPECT_EQ(text.getSize(3000, 2000), (CSize{3000, 2000}));
  // Spaces at the end of a line take no width.
  EXPECT_EQ(Text("Hello, World   ").getSize(), text.getSize());
  EXPECT_EQ(Text("").getSize().cy, 366);

  int const two = Text("平面.").getSize().cx;  // in any font, or in boxes
  struct Case {
    char const* text;
    int width, lines;
  };
  // A word too long for the line is broken inside, but never between the halves of a surrogate
  // pair. Chinese breaks between any two letters, yet a comma may not begin a line: the second
  // letter goes down with it, which makes three lines instead of two.
  for (Case const& one :
       {Case{"aaa bbb", 700, 2}, Case{"aaabbbccc", 700, 3}, Case{"aaa\vb\v\vc", 0, 4}, Case{"a\r\rb", 0, 3},
        Case{"𝄞𝄞𝄞", 1, 3}, Case{"a b c", 1, 3}, Case{"平面图平面图", two, 3}, Case{"平面，图", two, 3}})
    EXPECT_EQ(std::lround(Text(one.text).getSize(one.width).cy / 365.14), one.lines) << one.text;

  Text raised("m2");
  CharacterFormat format;
  format.setSuperscript(true);
  raised.document->setCharacterFormat(1, 1, format);
  // The raised letter is smaller and sits higher, but must not make its line higher.
  EXPECT_EQ(raised.getSize().cy, 366);
  EXPECT_LT(raised.getSize().cx, Text("m2").getSize().cx);
  EXPECT_LT(raised.getInk().top, Text("mm").getInk().top);
}

TEST(RichText, AlignsItsLines) {
  // 4000 hundredths of a millimetre are 151 whole pixels.
  int const width = 4000, pixels = int(width * 96 / 2540.);
  auto const getInk = [&](ParagraphFormat const& format, char const* content = "Hall") {
    Text text(content);
    text.document->setParagraphFormat(format);
    return text.getInk(width);
  };
  struct Case {
    char const* words;
    double place;  // of the ink: 0 at the left, 1 at the right
  };
  for (auto const& [words, place] :
       {Case{"", 0}, Case{"\\ql", 0}, Case{"\\qc", 0.5}, Case{"\\qr", 1}, Case{"\\qj", 0}, Case{"\\rtlpar", 1},
        Case{"\\rtlpar\\ql", 0}, Case{"\\rtlpar\\qc", 0.5}, Case{"\\rtlpar\\qr", 1}, Case{"\\rtlpar\\qj", 1},
        Case{"\\qr\\rtlpar", 1}, Case{"\\ql\\rtlpar", 1},  // formerly stored so
        Case{"\\rtlpar\\ltrpar", 0}, Case{"\\qr\\ltrpar", 1}}) {
    CRect const ink = Text("{\\rtf1\\pard" + std::string(words) + " Hall}").getInk(width);
    // The share of the free room that lies left of the ink. Ink 31 pixels wide leaves 120, so
    // centred it would begin at about 10 + 60.
    EXPECT_NEAR((ink.left - 10.) / (pixels - ink.Width()), place, 0.03) << words;
  }
  ParagraphFormat onlyDirection = aligned(PFA_LEFT, true);
  // The left alignment is still in its field but no longer counts, so the direction alone moves
  // the text to the right edge.
  onlyDirection.dwMask = PFM_RTLPARA;
  EXPECT_NEAR(getInk(onlyDirection).right, 10 + pixels, 2);
  for (bool rightToLeft : {false, true}) {
    // The box spans all lines, so the last one, which needn't be stretched, does no harm.
    CRect const lines = getInk(aligned(PFA_JUSTIFY, rightToLeft), "Hall Hall Hall Hall Hall Hall Hall");
    EXPECT_NEAR(lines.left, 10, 2);
    EXPECT_NEAR(lines.right, 10 + pixels, 2);
  }

  // A list: the number at the edge, the text at the first tab stop
  CRect const list = getInk(numbered(2));
  EXPECT_NEAR(list.left, 10, 3);
  // The default tab stop is half an inch, 48 pixels, by which the text moves against one without a
  // number.
  EXPECT_NEAR(list.right - getInk(aligned(PFA_LEFT)).right, 48, 2);
  Text fromRight("Hall");
  fromRight.document->setParagraphFormat(aligned(PFA_RIGHT, true));
  // Numbering comes second and has only its own bits in the mask, so the direction set before
  // stays.
  fromRight.document->setParagraphFormat(numbered(2));
  CRect const mirrored = fromRight.getInk(width);
  EXPECT_NEAR(mirrored.right, 10 + pixels, 3);
  EXPECT_NEAR(mirrored.Width(), list.Width(), 2);
}

TEST(RichText, IsDrawnAsTheOptionsSay) {
  Text const text("HHHHH");
  CRect const level = text.getInk();
  EXPECT_NEAR(level.left, 11, 1);
  // Ink reaches the clip's edge exactly, so the text is cut there and not left out as a whole.
  EXPECT_EQ(text.getInk(0, {}, {0, 0, 30, 100}).right, 30);
  RichTextRenderingOptions options;
  options.scaleX = 2;
  EXPECT_NEAR(text.getInk(0, options).Width(), 2 * level.Width(), 2);
  options = {};
  options.rotation = std::numbers::pi / 2;  // downwards, with the letters' feet to the left
  // The turned letters lie left of the starting point, so the clip has to reach further to the
  // left. Height and width change places.
  CRect const turned = text.getInk(0, options, {-100, 0, 200, 100});
  EXPECT_NEAR(turned.Height(), level.Width(), 1);
  EXPECT_LE(turned.right, 10);
  options = {};
  options.shear = 0.5;
  EXPECT_GT(text.getInk(0, options).Width(), level.Width() + 2);

  options = {};
  options.overrideBackground(0xFF0000);
  Canvas canvas;
  text.draw(&canvas, 0, options);
  // The option has red in its lowest byte and the bitmap has blue there, so 0xFF0000 comes out as
  // 0x0000FF, blue in both.
  EXPECT_EQ(canvas.bitmap.pixel(10, 10), 0x0000FFu);
  EXPECT_TRUE(canvas.dc.GetClipRgn().isEmpty());  // none, as before

  double left = 0, right = 0;
  // In italics the tail of the j reaches out before the start of the line and the top of the f
  // past its end.
  Text slanted("jf");
  CharacterFormat italic("Times New Roman", eighthInch, false, true, false, none);
  slanted.document->setCharacterFormat(italic);
  slanted.layOut()->getOverhangs(&left, &right);
  EXPECT_GT(left, 0.1);
  EXPECT_GT(right, 0.1);
}
