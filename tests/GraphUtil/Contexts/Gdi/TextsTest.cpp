/*
 * Checks what plain and rich texts look like by their pixels. Most tests hand a node to
 * TextPictures::draw(), which puts it alone into a test plan, draws that and returns the box of
 * the ink; the result is then held against the outline of the node or against another picture. The
 * plan and its image are shared by all drawings of a test, so the pixels are copied before the
 * next one, and expectInkInBox() judges the node drawn last. Tests about views, colors and device
 * state draw on a Sheet of their own.
 */
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Text/GSystem.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Outlines/GOutliner.h"
#include "platform/gdi/DeviceCallRecord.h"
#include "platform/services/Options.h"
#include "tests/GraphUtil/Contexts/Gdi/Sheet.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestPlan.h"
#include "tests/support/TestTexts.h"
#include <numbers>

// What texts look like

namespace {

// Texts are made for a scale of 1 to 96, so one foot on paper is 96 feet in the model.
constexpr double viewScale = 1. / 96;
// In feet. The plan shows 12 pixels to a foot, so this is column 396, row 300.
constexpr XYZ middle(33, -25, 0);

// The up vector is the direction of writing turned a quarter to the left, so the letters stand
// upright on a slanting line. The caller gets a new node.
GText* text(AString const& letters, int align = 0, double angle = 0, double lineWidth = 0) {
  XYZ const along(std::cos(angle), std::sin(angle), 0), up(-along.y, along.x, 0);
  GText* const node =
      new GText(letters, testTextSize, viewScale, 0, along.data(), up.data(), lineWidth, false, false, false, 1, 1);
  node->setTextAlignAndJustifyDirectlyForImport(TextAlign(align));
  node->setCoord(middle.data());
  return node;
}

// size: as many times that of the other texts here
GNode* richText(AString const& letters, RichTextLook const& look = {}, double size = 1) {
  // The note is made in paper size and has to be enlarged by 1 / viewScale = 96 to match a plain
  // text of the same scale. The owner holds it until that is done.
  Owner<GRichText> node = makeRichText(makeRtf(letters), 0, look);
  double const scale = size / viewScale;
  node->transform(Trf({scale, 0, 0}, {0, scale, 0}, {0, 0, scale}, middle));
  return node.release();
}

// The letters come from the pieces, so the text itself is empty. As used here, justify is 0 for
// left, 0x40 for the centre and 0x80 for right.
GText* textOfPieces(Arr<UniformTextFragment> pieces, int justify, int rightToLeft) {
  GText* const node =
      new GText("", &pieces, testTextSize, viewScale, 1. / 24, 0, nullptr, nullptr, 0, false, false, false, 1, 1);
  node->setTextAlign(TextAlign(0));
  node->setTextJustify(TextAlign(justify));
  node->setRightToLeftReadingOrder(rightToLeft);
  node->setCoord(middle.data());
  return node;
}

class TextPictures : public HostTest {
protected:
  // The pixels that aren't white
  CRect draw(GNode* node) {
    // Without this the nodes of earlier calls would be drawn again and their ink counted.
    m_plan.records.clear();
    // Kept for findBox(), which asks this element for its outline.
    m_element = m_plan.add({node});
    m_element->setObjectType(ObjType_Drafting);
    m_plan.draw();
    return findInk(m_plan.image);
  }
  static CRect findInk(ARasterImage& image, int top = 0) {
    CBitmap const& pixels = *image.getBitmap();
    // The box starts inside out, so the first pixel with ink sets all four sides. Without any ink
    // it stays that way and counts as empty. Right and bottom are exclusive: a single pixel at (5,
    // 7) gives 5, 7, 6, 8.
    CRect ink{pixels.width, pixels.height, 0, 0};
    for (int y = top; y < pixels.height; ++y)
      for (int x = 0; x < pixels.width; ++x)
        if ((pixels.pixel(x, y) & 0xFFFFFF) != 0xFFFFFF)
          ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1), std::max(ink.bottom, y + 1)};
    return ink;
  }
  CRect findBox() const {  // where the outline of the node says that it is
    Outline box;
    GOutliner::computeOutline(m_element, nullptr, &box);
    constexpr int pixels = 12;
    // Model y points up and rows count down, so the top comes from the upper corner of the
    // outline. One is added at the right and bottom because int() cuts off: 34.5 feet are 414
    // pixels, which gives 415.
    return {int(box[0].x * pixels), int(-box[1].y * pixels), int(box[1].x * pixels) + 1, int(-box[0].y * pixels) + 1};
  }
  // Call it after draw(), whose element it measures. The edge is the number of pixels by which ink
  // may stick out.
  void expectInkInBox(CRect const& ink, std::string const& what, int edge = 2) const {
    CRect const box = findBox();
    EXPECT_FALSE(ink.IsRectEmpty()) << what;
    EXPECT_TRUE(ink.left >= box.left - edge && ink.right <= box.right + edge && ink.top >= box.top - edge &&
                ink.bottom <= box.bottom + edge)
        << what << ": ink " << ink.left << " " << ink.top << " " << ink.right << " " << ink.bottom << ", box "
        << box.left << " " << box.top << " " << box.right << " " << box.bottom;
    // A box far too large would pass the test above, so the ink also has to fill more than half of
    // its width.
    EXPECT_GT(ink.Width() * 2, box.Width()) << what;
  }
  TestPlan m_plan;
  GElement* m_element = nullptr;
};

}

TEST_F(TextPictures, HaveTheirInkInTheirOutline) {
  // Level, slanting, upright, and turned so far that the letters hang over.
  for (double angle : {0., 0.5, std::numbers::pi / 2, -2.}) {
    XYZ const along(std::cos(angle), std::sin(angle), 0), up(-along.y, along.x, 0);
    expectInkInBox(draw(richText("Happy\rliving room", {.x = along, .y = up})), "rich at " + std::to_string(angle));
    for (int align : {0x00, 0x02, 0x06, 0x08, 0x0A, 0x0E, 0x18, 0x1A, 0x1E, 0x28, 0x2A, 0x2E, 0x38, 0x3A, 0x3E})
      for (char const* letters : {"Happy", "Happy living room"}) {
        // Those that lie a descent off their edge stand a millimetre farther off at a slant.
        bool const isFartherOff = angle == 0.5 || angle == -2.;
        // letters[5] is the closing zero of "Happy" but a blank in the longer text, so just the
        // longer one gets a line width and can wrap.
        expectInkInBox(draw(text(letters, align, angle, letters[5] ? 1. / 24 : 0)),
                       std::to_string(align) + " at " + std::to_string(angle) + letters, isFartherOff ? 6 : 2);
      }
  }
}

TEST_F(TextPictures, LookTheSameWhateverScaleTheyWereMadeFor) {
  Arr<UniformTextFragment> pieces{UniformTextFragment("Happy living"), UniformTextFragment("one"),
                                  UniformTextFragment("two"), UniformTextFragment("six")};
  // The second and third of the small pieces go on in the line that "one" begins; the last one
  // stands at a tab stop.
  pieces[2].setNewLine(false);
  pieces[2].setBoldOverride(true);
  pieces[3].setNewLine(false);
  pieces[3].setTabStopNumber(3);
  // size and scale: as many times those of the other texts here
  auto const make = [&](double size, double scale) {
    GText* const node = new GText("", &pieces, size * testTextSize, scale * viewScale, size / 24, 0, nullptr, nullptr,
                                  0, false, false, false, 1, 1);
    node->setTextAlign(TextAlign(0));
    return node;
  };
  XYZ const place = middle + XYZ(0.04, -0.04, 0);  // between pixels
  Trf const larger({4, 0, 0}, {0, 4, 0}, {0, 0, 4}, place);
  // The size in the model is size / scale, times what is applied later: 1 / 1, 4 / 4 and 1 / 4 * 4
  // all come to the same, as does the quarter-sized text in the instance enlarged four times.
  GText *const asMade = make(1, 1), *const forAnotherScale = make(4, 4), *const scaled = make(1, 4);
  asMade->setCoord(place.data());
  forAnotherScale->setCoord(place.data());
  scaled->transform(larger);
  // Scaling a plain text is reported, which is expected for this one node.
  EXPECT_EQ(host.takeReports(), "5 GNodes/GText: Scaling GText\n");
  GRep symbol;
  symbol.attachSubNode(make(0.25, 1), -1);
  TestInstInfo const info(&symbol, larger);

  expectInkInBox(draw(asMade), "as made");
  // A copy, since the image is drawn over by the texts that follow.
  std::vector<std::uint8_t> const wanted = m_plan.image.getBitmap()->bits;
  std::pair<char const*, GNode*> const others[] = {
      {"made for another scale", forAnotherScale}, {"scaled", scaled}, {"in a scaled instance", new GInstance(&info)}};
  for (auto const& [what, node] : others) {
    draw(node);
    EXPECT_TRUE(m_plan.image.getBitmap()->bits == wanted) << what;
  }
}

// On dark blue paper, over a line
TEST_F(TextPictures, CoverWhatIsBelowWhereTheyAreOpaque) {
  using Prepare = void (*)(Drawer&);
  Prepare const none = [](Drawer&) {};
  // Text that is opaque by itself must not hide anything in these two modes.
  Prepare const onlyLines = [](Drawer& drawer) { drawer.setShowLinesOnly(true); };
  Prepare const underMouse = [](Drawer& drawer) { drawer.setHiliteCode(HiliteCode_Prehilite); };
  struct {
    char const* what;
    bool isRich, isOpaque;
    Prepare prepare;
    bool covers;
  } const cases[] = {{"transparent", false, false, none, false},
                     {"opaque", false, true, none, true},
                     {"where only lines are shown", false, true, onlyLines, false},
                     {"rich, transparent", true, false, none, false},
                     {"rich, opaque", true, true, none, true},
                     {"rich, under the mouse", true, true, underMouse, false}};
  // The color has blue in its high byte, the bitmap has it in the low one, so this paper is read
  // back as 0x000080.
  m_plan.paper = 0x800000;
  for (auto const& c : cases) {
    Owner<GText> plain(text("H      H"));
    plain->setBackGround(!c.isOpaque);
    // release() is reached for plain texts alone; for rich ones the owner disposes of the unused
    // node.
    GNode* const node = c.isRich ? richText("H      H", {.isTransparent = !c.isOpaque}) : plain.release();
    // The line runs 0.8 feet below the point of the text, at 300 + 9.6, so it crosses row 309,
    // from which the pixel is read below.
    XYZ const below = middle - XYZ(0, 0.8, 0);
    m_plan.records.clear();
    // The line is added before the text, so the text is drawn over it.
    m_plan.add({TestPlan::line(below, below + XYZ(9, 0, 0)), node})->setObjectType(ObjType_Drafting);
    m_plan.layer.prepare = [&](Drawer* drawer, GRepHolder const&) { c.prepare(*drawer); };
    m_plan.draw();
    // Column 410 lies in the wide gap between the two letters. An opaque text has painted the
    // color of the paper there, while otherwise the line shows through.
    std::uint32_t const betweenLetters = m_plan.image.getBitmap()->pixel(410, 309);
    EXPECT_EQ(betweenLetters == 0x000080, c.covers) << c.what;
  }
}

TEST_F(TextPictures, AreAsWideAsTheirLettersAreStretched) {
  auto const findWidths = [&](double stretch) {
    // Letters of ten times the usual size, so that rounding to pixels hardly shows in the
    // comparison of widths.
    GText* const plain =
        new GText("H", 10 * testTextSize, viewScale, 0, nullptr, nullptr, 0, false, false, false, 1, stretch);
    plain->setCoord(middle.data());
    return std::pair(draw(plain).Width(), draw(richText("H", {.widthScale = stretch}, 10)).Width());
  };
  auto const [plain, rich] = findWidths(1);
  auto const [widerPlain, widerRich] = findWidths(2);
  EXPECT_NEAR(widerPlain, 2 * plain, 3);
  EXPECT_NEAR(widerRich, 2 * rich, 3);
}

TEST_F(TextPictures, AreReadInMirroredInstances) {
  XYZ const place = middle + XYZ(0.04, -0.04, 0);
  for (bool isRich : {false, true}) {
    // a text that begins at a point, or ends there
    auto const make = [&](XYZ const& at, bool ends) -> GNode* {
      if (isRich) {
        Owner<GRichText> rich = makeRichText("Happy\rliving room");
        // A note is moved by its own width to end at the point, where a plain text can simply be
        // aligned to the right.
        double const width = 96 * rich->getModelDocumentWidth();
        rich->transform(Trf({96, 0, 0}, {0, 96, 0}, {0, 0, 96}, at - XYZ(ends ? width : 0, 0, 0)));
        return rich.release();
      }
      GText* const plain = text("Happy living room", 0, 0, 1. / 24);
      plain->setTextAlign(ends ? TextAlign_Right : TextAlign_Left);
      plain->setCoord(at.data());
      return plain;
    };
    // This is the picture that the mirrored instance has to match: an ordinary text that ends at
    // the place.
    expectInkInBox(draw(make(place, true)), "as it is");
    std::vector<std::uint8_t> const wanted = m_plan.image.getBitmap()->bits;
    GRep symbol;
    // The text in the symbol begins at the origin. Mirroring turns its extent to the left, so it
    // ends at the place, but its letters must still be readable.
    symbol.attachSubNode(make(XYZ(), false), -1);
    TestInstInfo const info(&symbol, Trf({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, place));
    draw(new GInstance(&info));
    EXPECT_TRUE(m_plan.image.getBitmap()->bits == wanted) << isRich;
  }
}

TEST_F(TextPictures, PutFragmentsSideBySide) {
  // Also from right to left: no piece leaves the box, and there are no gaps.
  for (int rightToLeft : {0, 0x100}) {
    for (int justify : {0, 0x40, 0x80}) {
      Arr<UniformTextFragment> pieces{UniformTextFragment("Happy living room"), UniformTextFragment("one"),
                                      UniformTextFragment("two"), UniformTextFragment("six")};
      // Pieces two and three go on in the second line, one of them in bold, so that pieces of
      // different widths meet.
      pieces[2].setNewLine(false);
      pieces[2].setBoldOverride(true);
      pieces[3].setNewLine(false);
      GText* const node = textOfPieces(pieces, justify, rightToLeft);
      std::string const what = std::to_string(justify + rightToLeft);
      expectInkInBox(draw(node), what);

      // The second line: where it begins and ends, and its widest gap
      CBitmap const& pixels = *m_plan.image.getBitmap();
      // The rows of the second line: one text height below the point, with a few left out at the
      // top so that nothing of the first line is met.
      int const top = int(-middle.y * 12 + node->getHeight() * 12) + 3, bottom = top + 9;
      int first = 0, last = 0, gap = 0;
      for (int x = 300; x < 700; ++x) {
        bool hasInk = false;
        for (int y = top; y < bottom; ++y) hasInk |= (pixels.pixel(x, y) & 0xFFFFFF) != 0xFFFFFF;
        if (!hasInk) continue;
        // Neighbouring columns differ by 1, so a gap of 1 means none. A first of 0 stands for no
        // ink yet, which is unambiguous as columns start at 300.
        if (first) gap = std::max(gap, x - last);
        else first = x;
        last = x;
      }
      int const left = int(middle.x * 12), right = left + int(node->getModelWidth() * 12);
      EXPECT_LT(gap, 5) << what;
      // The first line is the longest. The short second one has to touch the left edge of the box,
      // its centre or its right edge.
      int const wanted = justify == 0 ? left : justify == 0x40 ? (left + right) / 2 : right;
      EXPECT_NEAR(justify == 0 ? first : justify == 0x40 ? (first + last) / 2 : last, wanted, 3) << what;
    }
  }
}

// Paragraphs of two lines, as plain texts and as the notes that are made of them
TEST_F(TextPictures, StandAtTheSideTheyName) {
  struct Case {
    int rightToLeft, align;
    double place;  // of the shorter line: 0 at the left, 1 at the right
  };
  for (auto const& [rightToLeft, align, place] :
       {Case{0, TextAlign_Left, 0}, Case{0, TextAlign_Center, 0.5}, Case{0, TextAlign_Right, 1},
        Case{1, TextAlign_Left, 0}, Case{1, TextAlign_Center, 0.5}, Case{1, TextAlign_Right, 1}}) {
    // The longer line comes first and spans the box, so the shorter one below shows the side.
    Arr<UniformTextFragment> const lines{UniformTextFragment(rightToLeft ? "חדר מגורים גדול" : "Happy living room"),
                                         UniformTextFragment(rightToLeft ? "אחת" : "one")};
    GText* const plain = textOfPieces(lines, 0, 0);
    plain->setTextAlignAndJustifyDirectlyForImport(TextAlign(align));
    plain->setRightToLeftReadingOrder(rightToLeft);
    Owner<GRichText> note = makeRichText(*plain->convertToRtf("Arial", testTextSize, gfx::noColor));
    note->transform(Trf({96, 0, 0}, {0, 96, 0}, {0, 0, 96}, middle));
    for (GNode* const node : {static_cast<GNode*>(plain), static_cast<GNode*>(note.release())}) {
      CRect const box = draw(node);
      // The lowest quarter of a box of two lines holds nothing but the second one.
      CRect const line = findInk(m_plan.image, box.bottom - box.Height() / 4);
      // The room left of the short line as a share of all the room beside it: 40 free pixels at
      // the left in a box of 100 with a line of 20 give 40 / 80 = 0.5.
      EXPECT_NEAR(double(line.left - box.left) / (box.Width() - line.Width()), place, 0.05)
          << rightToLeft << " " << align << (node == plain ? " plain" : " note");
    }
  }
}

TEST_F(TextPictures, PutSubscriptsBelowSuperscripts) {
  auto const findTop = [&](UTFBaselineFlags place) {
    UniformTextFragment piece("2");
    piece.setBaseLineOffsetFlag(place);
    return draw(textOfPieces({piece}, 0, 0)).top;
  };
  // Rows count down, so the lower text has the larger top.
  EXPECT_GT(findTop(UTF_Subscript), findTop(UTF_Superscript));
}

// The box of a text that keeps its size on the screen knows nothing of tabs.
TEST_F(TextPictures, DoNotPrintPiecesOnEachOther) {
  std::vector<std::uint8_t> pictures[2];
  for (int justify : {0, 0x80}) {
    Arr<UniformTextFragment> pieces{UniformTextFragment("1"), UniformTextFragment("Hall"),
                                    UniformTextFragment("Happy living room")};
    // All three pieces share one line, the last two at the first and second tab stop.
    for (int i = 1; i < 3; ++i) {
      pieces[i].setNewLine(false);
      pieces[i].setTabStopNumber(i);
    }
    GText* const node = textOfPieces(pieces, justify, 0);
    node->setTextFixedScreenSize(TextSize_Screen);
    // Two empty pictures would be equal too, so there has to be ink before they are compared.
    EXPECT_FALSE(draw(node).IsRectEmpty());
    pictures[justify != 0] = m_plan.image.getBitmap()->bits;
  }
  EXPECT_TRUE(pictures[0] == pictures[1]);  // too wide for its box, the line begins at the left
}

TEST_F(TextPictures, BeginWithALineAlsoWhereTheirFirstFragmentDoesNotSaySo) {
  for (int rightToLeft : {0, 0x100})
    for (int justify : {0, 0x40, 0x80}) {
      std::vector<std::uint8_t> pictures[2];
      // The flag serves as an index as well: picture 0 is without the new line, picture 1 with it.
      for (bool saysSo : {false, true}) {
        Arr<UniformTextFragment> pieces{UniformTextFragment("one"), UniformTextFragment("two"),
                                        UniformTextFragment("Happy living room")};
        pieces[0].setNewLine(saysSo);
        pieces[1].setNewLine(false);
        EXPECT_FALSE(draw(textOfPieces(pieces, justify, rightToLeft)).IsRectEmpty());
        pictures[saysSo] = m_plan.image.getBitmap()->bits;
      }
      EXPECT_TRUE(pictures[0] == pictures[1]) << justify + rightToLeft;
    }
}

// The second line of this note begins within its second format.
TEST_F(TextPictures, AreWrappedWhateverTheirFormats) {
  // The same words twice: once for the text to break by its width, once with "room" given as a
  // line of its own.
  Arr<UniformTextFragment> const words{UniformTextFragment("Happy "), UniformTextFragment("living room")},
      lines{UniformTextFragment("Happy "), UniformTextFragment("living"), UniformTextFragment("room")};
  TextSettings const settings;
  for (int style = 0; style < 3; ++style) {
    // Two words have the style: as their own in a plain text, or because the first one lacks that of its text.
    auto const draw = [&](Arr<UniformTextFragment> pieces, bool isWrapped) {
      bool const hasStyle = !isWrapped;
      pieces[1].setNewLine(false);
      // Wrapped, the text is without the style and "living room" is given it. With given lines the
      // text has the style and the override takes it from "Happy ". Either way the same two words
      // show it.
      UniformTextFragment& other = pieces[hasStyle ? 0 : 1];
      other.setBoldOverride(style == 0);
      other.setItalicOverride(style == 1);
      other.setUnderlineOverride(style == 2);
      GText* const note =
          new GText("", &pieces, &settings, ElementId(1), viewScale, 1. / 24, 0, nullptr, nullptr, 1. / 12,
                    hasStyle && style == 0, hasStyle && style == 1, hasStyle && style == 2, 1, 1, isWrapped);
      note->setTextAlign(TextAlign_Bottom);
      note->setCoord(middle.data());
      expectInkInBox(TextPictures::draw(note), isWrapped ? "wrapped" : "given lines");
      return m_plan.image.getBitmap()->bits;
    };
    EXPECT_EQ(draw(words, true), draw(lines, false)) << style;
  }
}

TEST_F(TextPictures, AreDrawnInTheirFont) {
  TextSettings const settings;
  std::vector<std::uint8_t> pictures[2];
  // The order matters: once setUp is assigned it stays with the plan, so the text without fonts
  // has to be drawn first.
  for (bool knowsFonts : {false, true}) {
    if (knowsFonts) m_plan.setUp = [&](Drawer& drawer, GContextViewportInfo&) { drawer.setStyleSettings(&settings); };
    GText* const node = new GText("Hall", &settings, ElementId(2), viewScale, 0, nullptr, nullptr, 0, false, false,
                                  false, 1, 1, nullptr);
    node->setCoord(middle.data());
    EXPECT_FALSE(draw(node).IsRectEmpty());
    pictures[knowsFonts] = m_plan.image.getBitmap()->bits;
  }
  EXPECT_TRUE(pictures[0] != pictures[1]);  // who knows none takes the stock font
}

TEST_F(TextPictures, ShowNonBreakingBlanksAsBlanks) {
  draw(text("a b"));
  std::vector<std::uint8_t> const wanted = m_plan.image.getBitmap()->bits;
  draw(text("a\uFFA0b"));
  // Whole pictures are compared, so the blank has to be as wide as the usual one and not just
  // invisible.
  EXPECT_TRUE(m_plan.image.getBitmap()->bits == wanted);
}

TEST_F(TextPictures, HaveTheCurrentColorWhereRichTextHasNone) {
  constexpr COLORREF red = 0x0000FF, blue = 0xFF0000, none = gfx::noColor;
  struct {
    COLORREF ofLetters, ofText, expected;
  } const cases[] = {{none, 0, red}, {none, red, red}, {none, none, red}, {blue, blue, red}, {blue, none, blue}};
  // Underlined, so that the line under the letters is checked for its color too.
  bool const isUnderlined = true;
  Owner<GText> const plain = makeText("Hall");
  plain->setTextStyle(nullptr, nullptr, &isUnderlined);
  for (auto const& [ofLetters, ofText, expected] : cases) {
    // A new sheet for each case, as the check below looks at all of its pixels.
    Sheet sheet;
    Owner<GRichText> const rich =
        makeRichText(*plain->convertToRtf("Arial", testTextSize, ofLetters), 0, {.defaultColor = ofText});
    rich->transform(Trf({1152, 0, 0}, {0, 1152, 0}, {0, 0, 1152}, {0, 0, 0}));
    sheet.context.drawRenderNode(GColorRenderNode(red));
    GContextUtil::drawRichText(GRichTextRenderNode(rich.get(), HiliteCode_None), sheet.context, &sheet.view,
                               sheet.context.getDC(), {20, 20}, {0, 0, 200, 200});
    EXPECT_GT(sheet.countInk(), 20) << ofLetters << " " << ofText;
    // Swapped because the bitmap has red in its high byte. A pale edge such as 0xFF8080 still has
    // full red, so no pixel may lack any of the expected channel; a letter in another color would.
    std::uint32_t const channel = gfx::swapRedAndBlue(expected);  // full in letters, their edges and the paper
    EXPECT_EQ(sheet.count([=](std::uint32_t pixel) { return (pixel & channel) != channel; }), 0)
        << ofLetters << " " << ofText;
  }
}

TEST_F(TextPictures, AreWholeWhereTheyTurnToTheViewer) {
  Owner<GRichText> const rich = makeRichText(makeRtf("Hall"), 0, {.defaultColor = 0, .keepReadable = true});
  rich->transform(Trf({1152, 0, 0}, {0, 1152, 0}, {0, 0, 1152}, {0, 0, 0}));
  // The second view looks almost along the plane of the text, where letters that didn't turn would
  // shrink to a thin line.
  SheetView above, aslant(1, {0, -1, 0.1}, 0, {0, 0, 1});
  int ink[2];
  for (int i = 0; i < 2; ++i) {
    Sheet sheet(200, 200, i == 0 ? &above : &aslant);
    sheet.context.drawRenderNode(GRichTextRenderNode(rich.get(), HiliteCode_None));
    ink[i] = sheet.countInk();
  }
  EXPECT_GT(ink[0], 20);
  // Turned to the viewer, the text has to leave exactly as much ink as from above.
  EXPECT_EQ(ink[1], ink[0]);
}

TEST_F(TextPictures, LookAsTheirPlaneDoesFromAside) {
  Owner<GRichText> const rich = makeRichText(makeRtf("HF"), 0, {.defaultColor = 0, .keepsPlaneIn3d = true});
  rich->transform(Trf({9000, 0, 0}, {0, 9000, 0}, {0, 0, 9000}, {70, 0, 0}));
  struct View3d : SheetView {
    explicit View3d(XYZ const& toViewer) : SheetView(1, toViewer) { setViewType(VT_3d); }
  } above({0, 0, 1}), aside({-1, -1, 1.5});
  Sheet fromAbove(200, 200, &above), fromAside(200, 200, &aside);
  for (Sheet* const sheet : {&fromAbove, &fromAside})
    sheet->context.drawRenderNode(GRichTextRenderNode(rich.get(), HiliteCode_None));
  // Takes a point of the text's plane to the page through the view of that sheet, so the same spot
  // of a letter is looked up in both pictures. Darker than half counts as ink.
  auto const isInk = [](Sheet& sheet, XYZ const& point) {
    XYZ page;
    sheet.context.getGView()->localToPage(point.data(), page.data());
    return (sheet.image.getBitmap()->pixel(int(page.x), int(-page.y)) & 0xFF) < 0x80;
  };
  int numInk = 0, numWrong = 0;
  for (int x = 70; x < 200; ++x)
    for (int y = 0; y < 100; ++y) {
      // The centre of a pixel as seen from above, which keeps clear of the borders between pixels.
      XYZ const point(x + 0.5, -y - 0.5, 0);
      numInk += isInk(fromAbove, point);
      numWrong += isInk(fromAbove, point) != isInk(fromAside, point);
    }
  EXPECT_GT(numInk, 2000);
  // Up to a fifth may differ, as the edges of the letters fall on other pixels when seen from
  // aside.
  EXPECT_LT(numWrong, numInk / 5);
}

TEST_F(TextPictures, AreSmallerWhereTheyAreFartherAway) {
  constexpr double eye = 1;  // feet from the sheet, and from there on to the texts
  for (bool isRich : {false, true}) {
    int heights[4], i = 0;
    for (double distance : {eye, 2 * eye, 4 * eye, -eye}) {
      // The offset grows with the distance, so in perspective each text in front of the eye starts
      // at the same spot: 0.1 feet at 1000 pixels to a foot, or (100, -100). The last distance
      // puts the text behind the eye, where nothing may be drawn.
      XYZ const place(0.1 * distance, -0.1 * distance, eye - distance);
      SheetView view(1000, {0, 0, 1}, eye);
      Sheet sheet(200, 200, &view);
      if (isRich) {
        Owner<GRichText> const rich = makeRichText("Hall");
        rich->transform(Trf({4, 0, 0}, {0, 4, 0}, {0, 0, 4}, place));
        sheet.context.drawRenderNode(GRichTextRenderNode(rich.get(), HiliteCode_None));
      } else {
        // Made for a scale of 1 and four times the size, which matches the note enlarged four
        // times above.
        RefPtr<GTextHolder> const holder = new GTextHolderOwner(
            new GText("Hall", 4 * testTextSize, 1, 0, nullptr, nullptr, 0, false, false, false, 0, 1));
        const_cast<GText*>(holder->getText())->setCoord(place.data());
        sheet.context.drawRenderNode(GTextRenderNode(holder.get(), nullptr));
      }
      CRect const ink = findInk(sheet.image);
      heights[i++] = ink.IsRectEmpty() ? 0 : ink.Height();
    }
    EXPECT_NEAR(heights[0], 2 * heights[1], 3) << isRich;
    EXPECT_NEAR(heights[1], 2 * heights[2], 3) << isRich;
    // Without this, heights that are all near zero would pass the two comparisons above.
    EXPECT_GT(heights[2], 5) << isRich;
    EXPECT_EQ(heights[3], 0) << isRich;
  }
}

TEST_F(TextPictures, AreTheSameDirectlyAndFromARecording) {
  for (bool isRich : {false, true}) {
    expectInkInBox(draw(isRich ? richText("Happy\rliving room") : text("Happy living room", 0x06, 0.3, 1. / 24)),
                   isRich ? "rich" : "plain");
    std::vector<std::uint8_t> const recorded = m_plan.image.getBitmap()->bits;
    // The same plan is drawn again without a recording in between. The flag is put back
    // afterwards, since the second kind of text has to start with a recording too.
    m_plan.layer.drawsDirectly = true;
    EXPECT_EQ(m_plan.takePixels(), recorded);
    m_plan.layer.drawsDirectly = false;
  }
}

// Such a view has an empty page clip rectangle in place of none.
TEST_F(TextPictures, AreSeenInCopiedViews) {
  TestPlanView const view;
  m_plan.view = new TestPlanView(view);
  expectInkInBox(draw(text("Hall")), "copied");
}

TEST_F(TextPictures, OfTheSystemSayWhatHoldsNow) {
  TextSettings const settings;
  Sheet sheet;
  auto const draw = [&](GSystemParameterType parameter) {
    // The "?" is what the node holds as its letters; what reaches the device has to be the present
    // value of the parameter.
    RefPtr<GTextHolder> const holder = new GTextHolderOwner(
        new GSystem(parameter, "?", &settings, ElementId(1), 1, 0, nullptr, nullptr, 0, false, false, false, 1));
    gfx::DeviceCallRecord record;
    sheet.context.drawRenderNode(GSystemRenderNode(holder.get(), nullptr));
    // The letters are cut from the first text call, from its first quote to its last, with both
    // included. Without such a call the result is empty and the comparison fails.
    for (std::string const& call : record.take())
      if (call.starts_with("ExtTextOutW")) return call.substr(call.find('"'), call.rfind('"') - call.find('"') + 1);
    return std::string();
  };
  getOptionsForWrite().activeDocumentPath = "/house.doc";
  EXPECT_EQ(draw(SystemParameter_FilePath), "\"/house.doc\"");
  g_dbgUseConstantDateTimeStamp = true;
  EXPECT_EQ(draw(SystemParameter_DateAndTime), "\"01/01/1970 11:12:13 AM\"");
  // The flag is global and would freeze the time for later tests, so it is put back.
  g_dbgUseConstantDateTimeStamp = false;
}

// In all else they are as other texts: here one of two lines, turned, with its point at a corner.
TEST_F(TextPictures, OfTheSystemStandWhereOthersWould) {
  TextSettings const settings;
  // The plain text is given the very letters that the system text will show, so the two can differ
  // in nothing but where and how they stand.
  AString const now = GSystem::getConstantDateTimeStamp();
  // Two unit vectors at a right angle: 0.8 * -0.6 + 0.6 * 0.8 = 0. The width makes the stamp wrap.
  double const along[3] = {0.8, 0.6, 0}, up[3] = {-0.6, 0.8, 0}, width = 1. / 12;
  g_dbgUseConstantDateTimeStamp = true;
  for (int const style : {0, 1, 2}) {
    bool const bold = style == 0, italic = style == 1, underline = style == 2;
    GText* const texts[] = {
        new GText(now, &settings, ElementId(1), viewScale, 0, along, up, width, bold, italic, underline, 1, 1, nullptr),
        new GSystem(SystemParameter_DateAndTime, "?", &settings, ElementId(1), viewScale, 0, along, up, width, bold,
                    italic, underline, 1)};
    std::vector<std::uint8_t> pictures[2];
    for (int i : {0, 1}) {
      // A corner for the point and centred lines, so that a wrong width or number of lines would
      // shift the picture.
      texts[i]->setTextAlign(TextAlign(TextAlign_Right | TextAlign_Bottom));
      texts[i]->setTextJustify(TextAlign_JustifyCenter);
      texts[i]->setCoord(middle.data());
      EXPECT_FALSE(draw(texts[i]).IsRectEmpty());
      pictures[i] = m_plan.image.getBitmap()->bits;
    }
    EXPECT_EQ(pictures[0], pictures[1]) << style;
  }
  g_dbgUseConstantDateTimeStamp = false;
}

TEST_F(TextPictures, LeaveTheDeviceAsItWas) {
  Sheet sheet;
  // Taken before anything is drawn, to be compared after each of the two texts.
  XFORM const transform = sheet.context.getDC()->GetWorldTransform();
  RefPtr<GTextHolder> const holder = new GTextHolderOwner(makeText("Hall").release());
  const_cast<GText*>(holder->getText())->transform(Trf({5000, 0, 0}, {0, 5000, 0}, {0, 0, 5000}, {20, -20, 0}));
  // The report is taken here so that the later check finds just its own.
  EXPECT_EQ(host.takeReports(), "5 GNodes/GText: Scaling GText\n");
  Font const font("Courier New", 1, 0);
  // A setting that drawing has to put back to what it was, and not to some default.
  sheet.context.getDC()->SetTextAlign(TA_RIGHT);
  sheet.context.drawRenderNode(GTextRenderNode(holder.get(), &font));
  EXPECT_GT(sheet.countInk(), 20);
  EXPECT_EQ(sheet.context.getDC()->GetWorldTransform(), transform);
  EXPECT_EQ(sheet.context.getDC()->GetTextAlign(), TA_RIGHT);
  // An empty face name means that the font passed to the node is no longer selected.
  EXPECT_EQ(sheet.context.getDC()->getLogFont().lfFaceName[0], 0);

  Owner<GRichText> const rich = makeRichText("Hall");
  // Without a resolution the note can't be laid out. This way out has to report it and leave the
  // transform alone as well.
  sheet.context.getDC()->dpi = 0;
  sheet.context.drawRenderNode(GRichTextRenderNode(rich.get(), HiliteCode_None));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GContextUtil: Invalid DC resolution\n");
  EXPECT_EQ(sheet.context.getDC()->GetWorldTransform(), transform);
}
