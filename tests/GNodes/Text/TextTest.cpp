/*
 * Tests plain text built from fragments, system text, and rich text built from RTF: their boxes,
 * alignment, transforms, old stored forms and failures. Most tests make a text, change it and
 * compare measures with numbers worked out by hand. Messages gather in the host until takeReports
 * hands them over and empties the record, so the place of that call decides which steps a check
 * covers. The hooks of textEngineDoubles are shared state, and a test that sets one puts it back
 * before it needs a real document again.
 */
#include "GNodes/Text/GSystem.h"
#include "platform/diagnostics/Journal.h"
#include "platform/objects/ObjectStore.h"
#include "platform/services/Options.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"
#include "tests/support/TestTexts.h"
#include "tests/support/TestView.h"

namespace {

using Texts = HostTest;

std::string getText(GText const& text, bool lineBreaks = true) {
  AString all;
  text.getText(&all, lineBreaks);
  return all.toUtf8();
}

// The text as an old file has it: in another version, and with a former member in place of its fragments
template<class Value> Owner<GText> readOld(int version, char const* member, Value const& value) {
  // An empty text is stored in today's form and then altered, so that the other members of the
  // part keep valid values.
  gfx::StoredData data = gfx::storeObject(*makeText(""));
  gfx::StoredPart& part = data.part("GText");
  part.version = version;
  // With the fragments gone, the reader has to build them from the member set below.
  part.remove("m_textFragments");
  part.set(member, value);
  Owner<GText> read;
  gfx::readObject(data, &read);
  return read;
}

}

TEST_F(Texts, BeginCenteredAndLevel) {
  // No directions are given, and the text still gets its base along x and its up along y.
  GText text("Hall", 1. / 96, 0.01, 0xFF, nullptr, nullptr, 0, true, false, true, 0, 20);
  XYZ base, up;
  text.getOrient(base.data(), up.data());
  EXPECT_EQ(base, XYZ(1, 0, 0));
  EXPECT_EQ(up, XYZ(0, 1, 0));
  EXPECT_EQ(text.getTextAlignRaw(), 0x2E);
  EXPECT_EQ(text.getWidthScale(), 1);
  // The size 1 / 96 divided by the scale 0.01.
  EXPECT_NEAR(text.getModelLineHeightMinusAscender(), 100. / 96, 1e-12);
  EXPECT_EQ(text.getNumLines(), 1);

  text.setTextJustify(TextAlign(0xC0));
  text.setRightToLeftReadingOrder(true);
  text.setTextAlign(TextAlign_Center);
  // 0xC0 is the justification set first; it outlasts the two later setters, which account for the
  // other 0x106.
  EXPECT_EQ(text.getTextAlignRaw(), 0x1C6);
  // The import setter replaces the whole word and derives the justification from the alignment.
  // Nothing is left of 0x1C6 but what the new value has itself: 6 gives 0x46, without the 0x100
  // set before.
  for (auto [align, word] : {std::pair(6, 0x46), {2, 0x82}, {8, 8}}) {
    text.setTextAlignAndJustifyDirectlyForImport(TextAlign(align));
    EXPECT_EQ(text.getTextAlignRaw(), word);
  }
}

TEST_F(Texts, SayWhatTheirFragmentsSay) {
  Arr<UniformTextFragment> fragments{UniformTextFragment("A"), UniformTextFragment("B"), UniformTextFragment("C")};
  // The flag stands for the break before a fragment. B joins A, while C keeps the default and
  // starts the second line.
  fragments[1].setNewLine(false);
  GText const text("", &fragments, 1. / 96, 1, 1. / 24, 0, nullptr, nullptr, 0, false, false, false, 0, 1);
  EXPECT_EQ(getText(text), "AB\r\nC");
  EXPECT_EQ(getText(text, false), "ABC");
  EXPECT_EQ(text.getNumLines(), 2);
  // Two lines with their spacing stay below two and a half times the height of the text.
  EXPECT_LT(text.getModelMultiLineHeight(), 2.5 * text.getHeight());
  // The width 1 / 24 is too narrow for two of these words, so each gets a line of its own.
  EXPECT_EQ(makeText("one two three", TextAlign(0), 1. / 24)->getNumLines(), 3);
}

TEST_F(Texts, TakeTheirFontFromTheModel) {
  TextSettings const settings;
  // The id selects the font in the settings: 2 is twice as large as 1, and 3 has no font.
  auto const make = [&](StyleSettings const* from, int id) {
    return GText("Hall", from, ElementId(id), 1, 0, nullptr, nullptr, 0, false, false, false, 0, 1, nullptr);
  };
  GText const small = make(&settings, 1), large = make(&settings, 2);
  EXPECT_NEAR(large.getHeight(), 2 * small.getHeight(), 0.002);
  AString face;
  COLORREF color;
  large.getFontInfo(&settings, &face, &color);
  EXPECT_EQ(face, "Times New Roman");
  EXPECT_EQ(color, 0xFFu);
  // Without settings the answer falls back to Arial and no color. This isn't reported, as the
  // empty record below shows.
  large.getFontInfo(nullptr, &face, &color);
  EXPECT_EQ(face, "Arial");
  EXPECT_EQ(color, gfx::noColor);
  EXPECT_EQ(host.takeReports(), "");
  // A missing font gives the height 1 / 128 and a report. The check comes after the record was
  // found empty, so the report can't stem from the texts above.
  EXPECT_EQ(make(&settings, 3).getModelLineHeightMinusAscender(), 1. / 128);
  EXPECT_NE(host.takeReports().find("A text has no font."), std::string::npos);
}

TEST_F(Texts, SurviveMissingInput) {
  double const x[3] = {1, 0, 0};
  // Null fragments leave the text with one empty fragment; the string "Hall" isn't used in their
  // place. Of the two directions just one is given.
  GText const text("Hall", nullptr, 1, 1, 1, 0, x, nullptr, 0, false, false, false, 0, 1);
  EXPECT_EQ(text.getTextFragments().size(), 1);
  EXPECT_EQ(getText(text), "");
  text.getText(nullptr, true);
  EXPECT_FALSE(text.getTextBoxPoints(static_cast<FixedArr<XYZ, 4>*>(nullptr)));
  // A message takes one line, so this counts four messages from the constructor and the calls
  // above together.
  EXPECT_EQ(std::ranges::count(host.takeReports(), '\n'), 4);
}

TEST_F(Texts, HaveABoxAboutTheirPoint) {
  // Right and bottom alignment put the text's point at the lower right corner, so the box reaches
  // from it to the left and up.
  Owner<GText> const text = makeText("Hall", TextAlign(TextAlign_Right | TextAlign_Bottom));
  text->setCoord(XYZ(5, 5, 0).data());
  double const width = text->getModelWidth(), height = text->getHeight();
  FixedArr<XYZ, 4> corners;
  ASSERT_TRUE(text->getTextBoxPoints(&corners));
  // The corners run from the upper left down to the lower left and on to the lower right.
  EXPECT_TRUE(isNear(corners[0], {5 - width, 5 + height, 0}));
  EXPECT_TRUE(isNear(corners[1], {5 - width, 5, 0}));
  EXPECT_TRUE(isNear(corners[2], {5, 5, 0}));
  XYZ center;
  text->getCenterPoint(center.data());
  EXPECT_TRUE(isNear(center, {5 - width / 2, 5 + height / 2, 0}));
  // Zero directions span no box. The center then falls back to the text's own point instead of
  // half the size away from it.
  text->setOrient(XYZ().data(), XYZ().data());
  EXPECT_FALSE(text->getTextBoxPoints(&corners));
  text->getCenterPoint(center.data());
  EXPECT_EQ(center, XYZ(5, 5, 0));
}

TEST_F(Texts, StayReadableWhenTheyAreMirrored) {
  Owner<GText> const text = makeText("Hall", TextAlign_JustifyCenter);
  text->setTextAlign(TextAlign_Middle);
  double const width = text->getModelWidth();
  // Maps x to 10 - x. The base would point to -x and the letters would be reversed, so the text
  // keeps its base and changes its alignment instead. A text that ran from 0 to its width now ends
  // at 10, which is right alignment at the new point.
  text->transform(Trf({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {10, 0, 0}));
  XYZ base, up, point;
  text->getOrient(base.data(), up.data());
  text->getCoord(point.data());
  EXPECT_EQ(base, XYZ(1, 0, 0));
  EXPECT_EQ(point, XYZ(10, 0, 0));
  EXPECT_EQ(text->getTextAlign(), TextAlign_Right | TextAlign_Middle);
  text->transform(Trf({2, 0, 0}, {0, 2, 0}, {0, 0, 2}, {}));
  // Scaling is carried out but reported. It is the sole message, so the mirroring above passed
  // silently.
  EXPECT_EQ(host.takeReports(), "5 GNodes/GText: Scaling GText\n");
  EXPECT_NEAR(text->getModelWidth(), 2 * width, 1e-12);
  EXPECT_NEAR(text->getSheetTabSize(), 1. / 12, 1e-12);
}

TEST_F(Texts, AreReadFromOldFiles) {
  // One string holds the whole text in version 2, and its line feed becomes a break between lines.
  Owner<GText> text = readOld(2, "m_string", AString("one\ntwo"));
  EXPECT_EQ(getText(*text), "one\r\ntwo");
  EXPECT_NEAR(text->getModelLineHeightMinusAscender(), text->getHeight() * 7 / 12, 1e-12);
  // In version 7 an entry of the array is a line. The tab in the first one doesn't appear in the
  // text that is read.
  text = readOld(7, "m_textLines", Arr<AString>{"a\tb", "c"});
  EXPECT_EQ(getText(*text), "ab\r\nc");
}

TEST_F(Texts, KeepTheirSizeOnTheScreen) {
  TestView const view(12), closer(120), perspective(12, {0, 0, 1}, {0, 1, 0}, 20);
  TextSettings const settings;
  // Narrow enough to break between the words, so that the height of several lines is tested below.
  Owner<GText> const text = makeText("Dining hall", TextAlign(0), 1. / 24);  // two lines
  double const width = text->getModelWidth();
  double small[4][3], fitted[4][3], fittedCloser[4][3];
  // These corners go round otherwise than those of getTextBoxPoints: 0 to 1 is the width, and 1 to
  // 2 goes down the height.
  auto const getWidth = [](double(&corners)[4][3]) { return corners[1][0] - corners[0][0]; };
  ASSERT_TRUE(text->getTextBoxPoints_WithChangeDims(small, &view, &settings));
  EXPECT_NEAR(getWidth(small), width, 1e-12);
  text->setTextFixedScreenSize(TextSize_ScreenWhenControl);
  ASSERT_TRUE(text->getTextBoxPoints_WithChangeDims(fitted, &view, &settings));
  EXPECT_NEAR(getWidth(fitted), width, 1e-12);  // it is none
  text->setTextFixedScreenSize(TextSize_Screen);
  // Kept to show at the end that fitting the box to a view changes the output and not the text.
  gfx::StoredData const stored = gfx::storeObject(*text);
  // Set after the text was made, since the size in points is looked up when a box is fitted.
  getOptionsForWrite().tempDimTextFontSizeInPoints = 10;
  ASSERT_TRUE(text->getTextBoxPoints_WithChangeDims(fitted, &view, &settings));
  ASSERT_TRUE(text->getTextBoxPoints_WithChangeDims(fittedCloser, &closer, &settings));
  // The closer view shows the model ten times as large, so the same size on the screen needs a
  // tenth of the width in the model.
  EXPECT_NEAR(getWidth(fitted), 10 * getWidth(fittedCloser), 1e-9);
  // pixels: the cell of a font of 13
  EXPECT_NEAR((fitted[1][1] - fitted[2][1]) * 12, 15 * text->getModelMultiLineHeight() / text->getHeight(), 1e-9);
  double inPerspective[4][3];  // as large, with the margin that letters have on the page
  ASSERT_TRUE(text->getTextBoxPoints_WithChangeDims(inPerspective, &perspective, &settings));
  EXPECT_NEAR(getWidth(inPerspective), 1.1 * getWidth(fitted), 1e-8);
  EXPECT_EQ(gfx::storeObject(*text), stored);
  // Without a view there is no scale to fit to; the call fails and reports it, leaving the other
  // calls above without a message.
  EXPECT_FALSE(text->getTextBoxPoints_WithChangeDims(fitted, nullptr, &settings));
  EXPECT_EQ(host.takeReports(), "8 GNodes/GText: GView and StyleSettings must be provided\n");
}

TEST_F(Texts, OfTheSystemKnowTheirParameter) {
  TextSettings const settings;
  GSystem const text(SystemParameter_FilePath, "Path", &settings, ElementId(1), 1, 0, nullptr, nullptr, 0.5, false,
                     false, false, 0);
  EXPECT_EQ(text.getLineWidth(), 0.5);
  EXPECT_EQ(text.getRuntimeClass_()->getBaseClass(), GText::s_GetARunTimeClass());
  gfx::StoredData data = gfx::storeObject(text);
  // A part of version 0 gets its line width from the text when it is read: the model width and one
  // percent more, in place of the 0.5 stored.
  data.part("GSystem").version = 0;
  Owner<GSystem> old;
  gfx::readObject(data, &old);
  EXPECT_NEAR(old->getLineWidth(), text.getModelWidth() * 1.01, 1e-12);

  // Has to be asked before the option is set, as the path is read from the options at each call.
  EXPECT_EQ(GSystem::getCurrentFilePath(), "");
  getOptionsForWrite().activeDocumentPath = "/house.doc";
  EXPECT_EQ(GSystem::getCurrentFilePath(), "/house.doc");
  // The time differs from run to run, so just its form is checked: there is a space in it.
  EXPECT_NE(GSystem::getCurrentTime().text().find(u' '), std::u16string::npos);
  EXPECT_FALSE(GSystem::useConstantDateTimeStamp());
  // Playing a journal switches to the constant stamp, so the opposite check has to come first.
  JournalData::setPlaying("2.0");
  EXPECT_TRUE(GSystem::useConstantDateTimeStamp());
}

// --- Rich text

TEST_F(Texts, BecomeRichText) {
  Arr<UniformTextFragment> fragments{UniformTextFragment("ab\n"), UniformTextFragment("cd"), UniformTextFragment("e"),
                                     UniformTextFragment("f")};
  // Overrides invert what the text has. The text is bold, so this fragment loses its bold and
  // gains italics: the RTF below has \i without \b for "ab" and \b for the others.
  fragments[0].setBoldOverride(true);
  fragments[0].setItalicOverride(true);
  fragments[1].setParaNumStyle(2);
  fragments[2].setParaNumStyle(3);  // the list goes on as it began
  fragments[2].setUnderlineOverride(true);
  fragments[2].setBaseLineOffsetFlag(UTF_Superscript);
  fragments[3].setParaNumStyle(3);
  // Joins "f" to the paragraph of "e", so the two differ in format but not in paragraph.
  fragments[3].setNewLine(false);
  fragments[3].setBaseLineOffsetFlag(UTF_Subscript);
  GText text("", &fragments, 1. / 96, 1, 1. / 24, 0, nullptr, nullptr, 0, true, false, false, 0, 1);
  text.setRightToLeftReadingOrder(true);
  // In RTF \fs counts half points, and 1 / 96 of a foot is 864 / 96 = 9 points, hence the \fs18
  // below.
  Owner<RtfData> const rtf = text.convertToRtf("Arial", 1. / 96 / OldFontUtil::getEmToAscentRatio("Arial"), 0xFF);
  ASSERT_TRUE(rtf);
  // The length is passed along, so the string doesn't depend on a terminating null.
  std::string const bytes(reinterpret_cast<char const*>(rtf->getRtf()), std::size_t(rtf->getSize()));
  // Decimal numbers from 1, each followed by a full stop. It stands once in the RTF, at the
  // paragraph where the list begins.
  std::string const list = "{\\*\\pn\\pnlvlbody\\pndec\\pnstart1{\\pntxta .}}";
  EXPECT_NE(bytes.find("\\pard\\rtlpar\\qc\\plain\\f0\\fs18\\i\\cf1 ab\\par\n\\pard\\rtlpar\\qc" + list +
                       "\\plain\\f0\\fs18\\b\\cf1 cd\\par\n\\plain\\f0\\fs18\\b\\ul\\super\\cf1 "
                       "e\\plain\\f0\\fs18\\b\\sub\\cf1 f\\plain\\f0\\fs18\\b\\cf1\\par\n}"),
            bytes.npos)
      << bytes;
  // The line feed that ends the first fragment and the new line of the second make one paragraph
  // end, not two.
  EXPECT_EQ(makeRichText(*rtf)->getPlainText(), "ab\rcd\ref\r");

  struct Counter : GText {  // says something else than what it was made with
    using GText::GText;
    Arr<UniformTextFragment> const& getTextFragments() const override { return now; }
    Arr<UniformTextFragment> now{UniformTextFragment("12")};
  };
  // The conversion must ask the virtual getter. Reading the stored fragments directly would give
  // "?" instead of "12".
  Counter const counter("?", testTextSize, 1, 0, nullptr, nullptr, 0, false, false, false, 0, 1);
  Owner<GRichText> const rich = makeRichText(*counter.convertToRtf("Arial", testTextSize, 0xFF));
  EXPECT_EQ(rich->getPlainText(), "12\r");
  double const width = makeText("12")->getModelWidth();
  // Plain and rich text are measured in different ways, so one percent is allowed.
  EXPECT_NEAR(rich->getModelDocumentWidth(), width, width / 100);  // as large as it was

  // A size of zero can't be put into a character format, so there is no RTF at all.
  EXPECT_FALSE(text.convertToRtf("Arial", 0, 0xFF));
  gfx::textEngineDoubles().document = [] { return Owner<IRichTextDocument>(); };
  EXPECT_FALSE(text.convertToRtf("Arial", 1, 0xFF));
  // Put back, or texts made later would get no document either.
  gfx::textEngineDoubles().document = nullptr;
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/TextToRtf: couldn't set character format\n8 GraphUtil/TextToRtf: couldn't create the rich "
            "text doc\n");
}

TEST_F(Texts, ThatAreRichHaveTheirSizeFromTheLayout) {
  Owner<GRichText> const text = makeRichText("Hello, World");
  // The layout measures in hundredths of a millimeter, and a foot has 30480 of them.
  EXPECT_NEAR(text->getModelDocumentWidth(), 1730 / 30480., 1e-12);
  double const width = text->getModelDocumentWidth(), height = text->getModelDocumentHeight();
  // The origin is the upper left corner and the text runs downwards, so y is negative.
  EXPECT_TRUE(isNear(text->getCenter(), {width / 2, -height / 2, 0}));
  FixedArr<XYZ, 4> corners;
  text->getTextDocumentVertices(true, &corners);
  // The document corners lie 0.01 outside the text on every side; corner 0 is the upper left and
  // corner 2 the lower right.
  EXPECT_TRUE(isNear(corners[0], {-0.01, 0.01, 0}));
  EXPECT_TRUE(isNear(corners[2], {width + 0.01, -height - 0.01, 0}));
  TestView const view;
  text->getTextVertices(&view, &corners);
  // With a view the corners come from other measures, 100 by 50 units here, and not from the
  // document width of 1730.
  EXPECT_TRUE(isNear(corners[2], {100 / 30480., -50 / 30480., 0}));
  text->getBBoxVertices(nullptr);
  EXPECT_EQ(host.takeReports(), "8 GNodes/GRichText: invalid arguments\n");

  text->transform(Trf({2, 0, 0}, {0, 2, 0}, {0, 0, 2}, {1, 0, 0}));
  EXPECT_NEAR(text->getModelDocumentWidth(), 2 * width, 1e-12);
  // The factor 2 goes into the size, so the direction stays a unit vector.
  EXPECT_TRUE(isNear(text->getXUnitVec(), {1, 0, 0}));
}

TEST_F(Texts, ThatAreRichAreAlignedAnewWhenTheyAreMirrored) {
  // Mirrors x and doubles the size in one step, so both effects are tested together.
  Trf const mirror({-2, 0, 0}, {0, 2, 0}, {0, 0, 2}, {});
  Owner<GRichText> const text = makeRichText("Hall", 3000);
  IRichTextImage const* const before = text->getImage().get();
  text->transform(mirror);
  // The alignment is part of the RTF, so a change to it needs a new layout and with it a new
  // image.
  EXPECT_NE(text->getImage().get(), before);
  std::string const rtf(reinterpret_cast<char const*>(text->getRawRtf().data()), std::size_t(text->getRawRtf().size()));
  // \qr aligns a paragraph to the right, which is where the left edge lands in a mirror.
  EXPECT_NE(rtf.find("\\qr"), rtf.npos);

  // What can't be aligned is still moved and scaled.
  gfx::textEngineDoubles().document = [] { return Owner<IRichTextDocument>(); };
  text->transform(mirror);
  gfx::textEngineDoubles().document = nullptr;
  EXPECT_EQ(host.takeReports(), "8 GNodes/GRichText: couldn't create the rich text doc\n");
  // Both transforms count, also the one that failed to align: 1 / 2 / 2 = 0.25.
  EXPECT_NEAR(text->getModelToSheetScale(), 0.25, 1e-12);
}

TEST_F(Texts, ThatAreRichNeedAllTheirParts) {
  RtfData const rtf = makeRtf("Hall");
  EXPECT_FALSE(makeRichText(rtf, 0, {.y = {0, 0, 0}}));
  Font const font;
  // Takes the parts that can be missing as parameters. Each of the four calls below spoils one and
  // keeps the others valid, so every report has a single cause.
  auto const make = [&](RtfData const& data, Font const* with, Owner<IRichTextImage> image, double scale) {
    return GRichText::create(data, std::move(image), with, false, false, false, HorizontalTextAlignment::Left,
                             VerticalTextAlignment::Top, {}, {1, 0, 0}, {0, 1, 0}, 0, 0, 0, 0, scale, false, false, 1,
                             0, false, 0, true, 1, false, false);
  };
  EXPECT_FALSE(make(rtf, &font, layOut(rtf), 0));
  EXPECT_FALSE(make(rtf, &font, nullptr, 1));
  EXPECT_FALSE(make(rtf, nullptr, layOut(rtf), 1));
  EXPECT_FALSE(make(RtfData(rtf.getRtf(), 1), &font, layOut(rtf), 1));
  std::string const file = "8 GNodes/GRichText: ";
  EXPECT_EQ(host.takeReports(), file + "bad vector\n" + file + "bad view scale\n" + file + "missing oImage\n" + file +
                                    "Unable to get font\n" + file + "Invalid rtfData\n");

  // Three bytes are enough to be accepted together with a finished image, but they can't be laid
  // out again.
  Owner<GRichText> const damaged = make(RtfData(rtf.getRtf(), 3), &font, layOut(rtf), 1);
  // The copy has to make its image from the RTF, which fails here. It still exists and answers
  // with null and an empty string instead of crashing.
  Owner<GRichText> const read = copyObject(damaged.get());  // without the image
  EXPECT_FALSE(read->getImage());
  EXPECT_EQ(read->getPlainText(), "");
  EXPECT_EQ(host.takeReports(), file + "Unable to set RTF data\n" + file + "Unable to recreate image from RTF data\n" +
                                    file + "missing image\n" + file + "Unable to create Rich Text Document\n");
}
