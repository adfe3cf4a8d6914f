/*
 * Draws one plan with texts, rich text, pictures, a point cloud, controls and bitmaps, and demands
 * the same pixels however it is drawn: recorded, replayed, directly, in tiles or scrolled. The
 * fixture builds the plan from the add functions, each of which fills its own part of the page. A
 * foot of the model is 12 pixels, since 96 pixels per inch are drawn at a scale of 1/96, so the
 * page of 800 x 600 shows x from 0 to 66.7 and y from 0 down to -50. Reports from building the
 * plan are taken away before the drawing starts.
 */
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/PointClouds/GPointCloud.h"
#include "GNodes/Text/GSystem.h"
#include "GraphUtil/Traversal/GTraversalBase.h"
#include "GraphUtil/Traversal/GTraversalFactory.h"
#include "platform/pointclouds/PointClouds.h"
#include "platform/services/Options.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestPlan.h"
#include "tests/support/TestTexts.h"
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <optional>

// A plan with everything on it that isn't a line. SHEET=/tmp/sheet.png keeps the picture.

namespace {

constexpr double pi = std::numbers::pi, viewScale = 1. / 96;

class Traversal : public GVisitorOf<Traversal, GTraversalBase> {
public:
  Traversal() = default;
  Traversal(Traversal const& parent, GNode const& node) : GVisitorOf(parent, node) {}
  // Faces and fillings are left out of the picture.
  void drawGFace(GFace const&) override {}
  void drawGFilling(GFilling const&) override {}
};
struct Traversals : GTraversalFactory {
  RefPtr<GTraversal> createTraversal(Drawer*, SiftLayer) override { return RefPtr<GTraversal>(new Traversal); }
};

class AnnotatedPlan : public HostTest {
protected:
  AnnotatedPlan() {
    m_plan.layer.setTraversalFactory(new Traversals);
    m_plan.setUp = [](Drawer&, GContextViewportInfo& info) {
      info.setUseSizeRejection(false);
    };  // no dots for controls
    // Otherwise the text with the date and time could change between two pictures that must be
    // equal. The flag is global, so the destructor has to turn it off for the tests that follow.
    g_dbgUseConstantDateTimeStamp = true;
  }
  ~AnnotatedPlan() override { g_dbgUseConstantDateTimeStamp = false; }

  void annotate(std::initializer_list<GNode*> texts) { m_plan.add(texts)->setObjectType(ObjType_Drafting); }
  // Marks the point that a text is aligned to, with arms of half a foot, or 6 pixels.
  void addCross(XYZ const& at) {
    constexpr double arm = 0.5;
    m_plan.add({TestPlan::line(at - XYZ(arm, 0, 0), at + XYZ(arm, 0, 0), OST_Doors),
                TestPlan::line(at - XYZ(0, arm, 0), at + XYZ(0, arm, 0), OST_Doors)});
  }
  static GText* text(AString const& letters, XYZ const& at, int align = 0, double angle = 0, double lineWidth = 0) {
    // The up vector is the direction of the text turned by 90 degrees to the left, so the letters
    // are never skewed or mirrored here.
    XYZ const along(std::cos(angle), std::sin(angle), 0), up(-along.y, along.x, 0);
    GText* const node =
        new GText(letters, testTextSize, viewScale, 0, along.data(), up.data(), lineWidth, false, false, false, 1, 1);
    node->setTextAlignAndJustifyDirectlyForImport(TextAlign(align));
    node->setCoord(at.data());
    return node;
  }

  void addTexts();
  void addRichText();
  void addPictures();
  void addControls();
  void addBitmaps();
  void addAll() {
    addTexts();
    addRichText();
    addPictures();
    addControls();
    addBitmaps();
    // What is reported from here on comes from drawing.
    host.takeReports();
  }

  // How many pixels of an area show something else than before, when all was moved by so much
  int countChanged(CBitmap const& before, CRect const& area, CPoint moved = {}) {
    int count = 0;
    for (int y = area.top; y < area.bottom; ++y)
      for (int x = area.left; x < area.right; ++x)
        count += m_plan.image.getBitmap()->pixel(x, y) != before.pixel(x - moved.x, y - moved.y);
    // A pixel that is now at x was at x - moved.x before. The caller has to choose the area so
    // that this still lies within the old picture.
    return count;
  }

  TestPlan m_plan;
  // The image nodes get the address of this raster, and the points below are used in the same way.
  // Both are read when the plan is drawn, long after addPictures has returned, so they can't be
  // locals there.
  ARasterImage m_flag{60, 40};
  std::optional<gfx::PointCloudInMemory> m_points;
};

}

void AnnotatedPlan::addTexts() {
  // Rows and columns use different bits, so each combination of the two gives one of nine
  // alignments.
  int const rows[] = {0x00, 0x08, 0x38}, columns[] = {0x00, 0x06, 0x02};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      XYZ const at(8 + 9 * column, -3 - 4 * row, 0);
      addCross(at);
      annotate({text("Hall", at, rows[row] | columns[column])});
    }
  // The extra 0.4 keeps all four directions off the pixel grid, at about 23, 113, 203 and 293
  // degrees.
  for (int i = 0; i < 4; ++i) annotate({text("Turned", {6, -20, 0}, 0, i * pi / 2 + 0.4)});
  GText* const mirrored = text("Mirrored", {14, -16, 0});
  // Maps x to 36 - x, so the text starts at 22 instead of 14 and runs to the left.
  mirrored->transform(Trf({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {36, 0, 0}));
  // The wrapped text gets 1/24 foot, which is half an inch on paper. After it come Hebrew and
  // Arabic around a number, which changes the direction within the line, and characters beyond
  // U+FFFF, which take two UTF-16 units each.
  annotate({mirrored, text("A text that is wrapped at a line width of half an inch", {14, -18, 0}, 0, 0, 1. / 24),
            text(AString(u"\u05E9\u05DC\u05D5\u05DD (1) \u0627\u0644\u0633\u0644\u0627\u0645"), {1, -29, 0}),
            text(AString(u"beyond: \U0001D400\U0001D49C\U0001D538 and \U00020000"), {1, -31, 0})});
  // The second and third piece stay on the line of the first, at tab stops 1 and 2.
  Arr<UniformTextFragment> pieces{UniformTextFragment("tab"), UniformTextFragment("stops"), UniformTextFragment("two")};
  for (int i : {1, 2}) {
    pieces[i].setNewLine(false);
    pieces[i].setTabStopNumber(i);
  }
  GText* const tabbed =
      new GText("", &pieces, testTextSize, viewScale, 1. / 24, 0, nullptr, nullptr, 0, false, false, false, 1, 1);
  tabbed->setTextAlignAndJustifyDirectlyForImport(TextAlign(0));
  tabbed->setCoord(XYZ(1, -27, 0).data());
  annotate({tabbed});
  TextSettings const settings;
  GSystem* const time = new GSystem(SystemParameter_DateAndTime, GSystem::getConstantDateTimeStamp(), &settings,
                                    ElementId(), viewScale, 0, nullptr, nullptr, 0, false, false, false, 1);
  time->setTextAlignAndJustifyDirectlyForImport(TextAlign(0));
  time->setCoord(XYZ(1, -33, 0).data());
  annotate({time});
}

void AnnotatedPlan::addRichText() {
  RtfData const rtf = makeRtf("Bold italic underlined H2O m2\rfirst\rsecond\rcentered red");
  Owner<IRichTextDocument> const document = TextEngine::createRichTextDocument();
  document->setRtf(rtf);
  CharacterFormat bold, italic, underlined, lowered, raised, red;
  bold.setBold(true);
  italic.setItalic(true);
  underlined.setUnderline(true);
  lowered.setSubscript(true);
  raised.setSuperscript(true);
  red.color = 0x0000FF;
  // Positions and lengths count characters, and each \r counts as one: "Bold" is 0 to 3, the 2 of
  // H2O is at 24, that of m2 at 28, and "red" starts at 52. Whoever changes the text has to move
  // them all.
  document->setCharacterFormat(0, 4, bold);
  document->setCharacterFormat(5, 6, italic);
  document->setCharacterFormat(12, 10, underlined);
  document->setCharacterFormat(24, 1, lowered);
  document->setCharacterFormat(28, 1, raised);
  document->setCharacterFormat(52, 3, red);
  // The range from 30 to 39 touches "first" and "second", and a paragraph that is touched is
  // numbered as a whole. In the same way the one character at 45 centres the last line.
  document->setParagraphFormat(30, 10,
                               {.dwMask = PFM_NUMBERING | PFM_NUMBERINGSTYLE | PFM_NUMBERINGSTART,
                                .wNumbering = 2,
                                .wNumberingStyle = PFNS_PERIOD});
  document->setParagraphFormat(45, 1, {.dwMask = PFM_ALIGNMENT, .wAlignment = PFA_CENTER});
  RtfData formatted;
  document->getRtf(&formatted);
  Owner<GRichText> note = makeRichText(formatted, 4500);
  // The note is laid out in paper size, so it is enlarged by 96 to make up for the scale of the
  // view.
  note->transform(Trf({96, 0, 0}, {0, 96, 0}, {0, 0, 96}, {1, -36, 0}));
  annotate({note.release()});
}

void AnnotatedPlan::addPictures() {
  for (int y = 0; y < 40; ++y)
    for (int x = 0; x < 60; ++x) {
      // A transparent disc in the middle, where the page must show through. The colours outside it
      // change from pixel to pixel, so a picture shifted by one would be noticed; 6 * 39 and 4 *
      // 59 still fit a byte.
      bool const isHole = std::hypot(x - 30, y - 20) < 8;
      m_flag.clean({x, y, x + 1, y + 1}, isHole, x < 30 ? COLORREF(6 * y) : COLORREF(0xFF0000 | 4 * x));
    }
  TestImageInfo info(&m_flag, 12, 8);
  Trf* const place = info.getTrfForWrite();
  place->setToRotation({0, 0, 1}, 0.3);
  place->setTranslation({42, -6, 0});
  GImage* const turned = new GImage(&info);
  // Only the place changes, the rotation stays. The page ends at x = 800 / 12 = 66.7.
  place->setTranslation({65, -14, 0});  // partly beside the page
  m_plan.add({turned, new GImage(&info)});

  Arr<GColoredPoint> ball;
  for (int i = 0; i < 6000; ++i) {
    // Equal steps in height, with a turn by the golden angle after each, spread the points evenly
    // over a sphere. Starting half a step in keeps them off the poles. The radius is 5 around (45,
    // -22, 0), which is just what the outline below encloses.
    double const height = 1 - 2 * (i + 0.5) / 6000, angle = i * 2.39996, radius = std::sqrt(1 - height * height);
    ball.append({float(45 + 5 * radius * std::cos(angle)), float(-22 + 5 * height), float(5 * radius * std::sin(angle)),
                 std::uint32_t(0x80 + 0x7F * height) << 8 | std::uint32_t(0x80 + 0x7F * radius * std::cos(angle))});
  }
  m_points.emplace(ball);
  TestPointCloudInfo cloud;
  cloud.access = &*m_points;
  GPointCloud* const node = new GPointCloud(&cloud, Outline({40, -27, -5}, {50, -17, 5}));
  // Both planes pass through the ball, 2 below its centre and 3 to the right of it, so each filter
  // has points on either side.
  node->setClipFilter(MultiPlaneFilter::createMultiPlaneFilter(Arr<SimplePlane>{{{0, -24, 0}, {0, 1, 0}}}).release());
  node->setHiliteFilter(MultiPlaneFilter::createMultiPlaneFilter(Arr<SimplePlane>{{{48, 0, 0}, {1, 0, 0}}}).release());
  m_plan.add({node});
}

void AnnotatedPlan::addControls() {
  double const right[3] = {1, 0, 0}, up[3] = {0, 1, 0};
  // Two rows of seven: style 9 is in column 2 of the second row, at x = 30 + 5 * 2 = 40 and y =
  // -36. Corner, ring and circle have constructors of their own, the other styles share one.
  for (int style = 0; style < 14; ++style) {
    XYZ const at(30 + 5 * (style % 7), -32 - 4 * (style / 7), 0);
    GFlipControl* const control = style == Arrow_Corner   ? new GFlipControl(7, at.data(), right, up, 20, 5)
                                  : style == Arrow_Ring   ? new GFlipControl(7, at.data(), 12, 8)
                                  : style == Arrow_Circle ? new GFlipControl(7, at.data(), 12)
                                                          : new GFlipControl(at.data(), right, styleOf(OST_Furniture),
                                                                             7, ArrowStyle(style), 20, 5, false);
    control->setGStyleId(styleOf(OST_Furniture));
    // Every third style has its own colour instead of that of the style; the test below looks for
    // it.
    if (style % 3 == 0) control->setColorOverride(0x0080FF);
    m_plan.add({control});
  }
  m_plan.add({new GBiFlipControl(XYZ(30, -41, 0).data(), right, styleOf(OST_Furniture), 7, 20, false)});
}

void AnnotatedPlan::addBitmaps() {
  // Each of the four kinds comes three times, 2.5 feet or 30 pixels apart.
  for (int i = 0; i < 12; ++i) {
    BitmapType::Enum const types[] = {BitmapType::Bitmap_Graphics_Warning, BitmapType::Bitmap_Graphics_Equal,
                                      BitmapType::Bitmap_Graphics_Drag, BitmapType::Bitmap_Graphics_Locked};
    GBitmap* const bitmap = new GBitmap(types[i % 4], 0);
    bitmap->setCoord(XYZ(36 + 2.5 * i, -41, 0).data());
    m_plan.add({bitmap});
  }
}

TEST_F(AnnotatedPlan, IsTheSameDirectlyAndFromARecording) {
  addAll();
  std::vector<std::uint8_t> const recorded = m_plan.takePixels();
  if (char const* path = std::getenv("SHEET")) m_plan.image.save(path);
  // The pixel is 40 feet to the right and 36 down, the place of style 9. The override 0x0080FF has
  // red in the low byte and so reads as 0xFF8000.
  EXPECT_EQ(m_plan.image.getBitmap()->pixel(480, 432), 0xFF8000u);  // the colour that the circle has of its own
  EXPECT_EQ(m_plan.takePixels(), recorded);                         // replayed
  // From here on the layer draws without a recording, and the pixels must not change.
  m_plan.layer.drawsDirectly = true;
  EXPECT_EQ(m_plan.takePixels(), recorded);
  EXPECT_EQ(host.takeReports(), "");
}

TEST_F(AnnotatedPlan, LooksTheSameInTiles) {
  getOptionsForWrite().displayScalePercent = 200;  // symbols reach farther out of their places
  addAll();
  m_plan.draw();
  // A copy, since the tiles are drawn into the same image.
  CBitmap const whole = *m_plan.image.getBitmap();
  // Captured by reference: the value set in the loop is read when the plan is drawn.
  CRect tile;
  m_plan.setUp = [&](Drawer&, GContextViewportInfo& info) {
    // This function replaces the one from the fixture, so the size rejection has to be turned off
    // again.
    info.setUseSizeRejection(false);
    info.setViewClipRect(tile);
  };
  for (int i = 0; i < 20; ++i)
    for (CRect const& strip : {CRect(40 * i, 0, 40 * i + 40, 600), CRect(0, 30 * i, 800, 30 * i + 30)}) {
      tile = strip;
      m_plan.draw();
      EXPECT_EQ(countChanged(whole, tile), 0) << tile.left << ", " << tile.top;
    }
}

// What the upper and the left edge of the window cut doesn't move. Lines may, by a pixel.
TEST_F(AnnotatedPlan, LooksTheSameAfterScrolling) {
  // The controls are left out, and with them addAll, so the reports are taken away here.
  addTexts();
  addRichText();
  addPictures();
  addBitmaps();
  host.takeReports();
  for (double start : {0., 0.06}) {  // in feet: at whole pixels, and between them
    auto const scroll = [&](CPoint by) {
      // 100/3 and -25 are the centre of the page in feet. A negative shift moves the view to the
      // right or down and the picture to the left or up, by whole pixels: -37 is 37/12 feet. A
      // start of 0.06 feet is 0.72 pixels.
      m_plan.view = new PlanView(800, 600, 96, XYZ(100 / 3.0 + start - by.x / 12., -25 + start + by.y / 12., 0));
      m_plan.draw();
    };
    scroll({0, 0});
    CBitmap const before = *m_plan.image.getBitmap();
    for (int i = 1; i < 20; ++i)
      for (CPoint const by : {CPoint{-37 * i, 0}, CPoint{0, -29 * i}}) {
        scroll(by);
        // The right and lower limits shrink with the shift, so only what was already visible is
        // compared. In the last step, by 19 * 37 = 703 pixels, columns 1 to 96 remain.
        EXPECT_EQ(countChanged(before, {1, 1, 800 + by.x, 600 + by.y}, by), 0) << start << ": " << by.x << ", " << by.y;
      }
  }
}
