/*
 * Sets up a drawer on a screen with small, known tables of pens, line patterns, categories and
 * styles, so that a test can name a style and read off the pen the drawer picks for it. The
 * fixture's constructor fills the tables, the style settings pass them to the drawer, and a second
 * drawer made for one line node settles the pen, which is then written as text. The tables stay
 * reachable through the fixture's pointers, so a test can change them before it asks for a pen.
 */
#pragma once
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/StyleTables/LinePattern.h"
#include "GraphUtil/StyleTables/LinePatternTableInterface.h"
#include "GraphUtil/StyleTables/PenWidthTable.h"
#include "GraphUtil/StyleTables/PenWidthTableGetterInterface.h"
#include "platform/foundation/HostTypes.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"

// Pen n is n/100 wide on drafting objects, n/10 on model objects, and n in perspective views.
class TestPenWidths : public PenWidthTableGetterInterface {
public:
  // For one pen the three widths differ by factors of ten, so a width tells which kind of table it
  // came from: pen 2 is 0.02, 0.2 or 2.
  TestPenWidths() {
    table.addScale(1.0 / 96);
    for (int pen = 1; pen <= 16; ++pen) {
      table.setDraftPen(pen, pen / 100.0);
      table.setModelPen(pen, 1.0 / 96, pen / 10.0);
      table.setPerspectiveModelPen(pen, pen);
    }
  }
  PenWidthTable const* getPenWidthTable() const override { return &table; }
  PenWidthTable* getPenWidthTableForWrite() override { return &table; }
  PenWidthTable table;
};

class TestLinePatterns : public LinePatternTableInterface {
public:
  // Null stands for an id without a pattern. The pointer leads into the map, whose entries stay in
  // place when others are added.
  LinePattern const* getLinePattern(ElementId id) const override {
    auto const found = patterns.find(id);
    return found == patterns.end() ? nullptr : &found->second;
  }
  // Appends to what the array already holds, in the order of the ids.
  void getAllLinePatternIds(Arr<ElementId>& ids) const override {
    for (auto const& [id, pattern] : patterns) ids.append(id);
  }
  std::map<ElementId, LinePattern> patterns;
};

// A context that may ask for styles and categories, of any API.
class PenContext : public PlainContext {
public:
  using PlainContext::PlainContext;
  GraphicsAPIType getAPIType() override { return api; }
  int getAuxOperations() const override { return auxOperations; }
  GraphicsAPIType api = API_Gdi;
  int auxOperations = 0;
};

// A COLORREF keeps red in its lowest byte.
enum : int { red = 0x0000FF, white = 0xFFFFFF };
enum Styles : int {
  Red = 1,
  White,
  Black,
  RedOfCuts,
  Dashed,
  Pixels,
  ScreenSized,
  NoPen,
  NoColor,
  Displaced,
  AlwaysDashed
};
enum Patterns : int { DashedPattern = 50, PixelPattern, OneDash, BuiltInDashed = -3000020 };
enum Categories : int { Walls = 100, Doors = 101, Handles = 102 };

// Draws on white at 1:96, on a screen. Styles have pen 2 and belong to the walls, unless their name says something
// else.
class PenTest : public HostTest {
protected:
  PenTest() {
    categories->addCategory(Walls);
    categories->addCategory(Doors);
    categories->addCategory(Handles, Doors);
    ElementId const none;
    // With type 2 and pen 5, RedOfCuts shows by its width that it was taken: 0.05 on drafting
    // objects, where pen 2 gives 0.02. The category of Displaced is not among those added above.
    struct {
      int id;
      COLORREF color;
      int pen;
      ElementId pattern;
      bool isScreenSized;
      int category, type;
    } const styles[] = {{Red, red, 2, none, false, Walls, 1},
                        {White, white, 2, none, false, Walls, 1},
                        {Black, 0, 2, none, false, Handles, 1},
                        {RedOfCuts, red, 5, none, false, Walls, 2},
                        {Dashed, red, 2, ElementId(DashedPattern), false, Walls, 1},
                        {Pixels, red, 2, ElementId(PixelPattern), false, Walls, 1},
                        {ScreenSized, red, 2, none, true, Walls, 1},
                        {NoPen, 0x00FF00, -1, none, false, Walls, 1},
                        {NoColor, gfx::noColor, 2, none, false, Walls, 1},
                        {Displaced, red, 2, ElementId(DashedPattern), false, -2000223, 1},
                        {AlwaysDashed, red, 2, ElementId(BuiltInDashed), false, Walls, 1}};
    for (auto const& s : styles)
      categories->addStyle(s.id, s.category, s.type, GStyle(s.pen, s.color, s.pattern, none, s.isScreenSized));

    Arr<LineSeg> const dashes{LineSeg(LineSegType::Dash, 0.5), LineSeg(LineSegType::Space, 0.25)};
    // Both ids get the same dashes, so a difference between their styles cannot come from the
    // segments.
    for (int id : {int(DashedPattern), int(BuiltInDashed)}) linePatterns->patterns[ElementId(id)].setSegments(dashes);
    linePatterns->patterns[ElementId(PixelPattern)].setPixelPattern(0xF0F0);
    linePatterns->patterns[ElementId(OneDash)].setSegments({LineSeg(LineSegType::Dash, 0.5)});
    drawer.setPrintMode(PrintMode_Screen);
  }

  // The pen of a node in that style, right below the drawer: "0000FF 0.02 dashed pixels screen thick thin"
  std::string penOf(Drawer& parent, int style) {
    GLine line;
    line.setGStyleId(ElementId(style));
    Drawer below(parent, &line);
    below.adjustPen();
    return toText(*below.getCrPen());
  }
  static std::string toText(CanvasPen const& pen) {
    char text[100];
    std::snprintf(text, sizeof text, "%06X %.4g", pen.getPenColor(), pen.getPenWidth());
    // The words are appended in this order, so an expected text has to name them in the same one.
    struct {
      bool isSet;
      char const* name;
    } const flags[] = {{!static_cast<CanvasPen const&>(pen).getLinePatternSegmentLengths().empty(), " dashed"},
                       {pen.getPixelPattern() != 0, " pixels"},
                       {pen.getScreenSized(), " screen"},
                       {pen.getThick(), " thick"},
                       {pen.getThin(), " thin"}};
    std::string result = text;
    for (auto const& flag : flags) result += flag.isSet ? flag.name : "";
    return result;
  }

  // Members are made from top to bottom: the settings take the three tables, the context takes the
  // view, and the drawer takes all of these, so the order of the declarations must stay. The
  // drawer is also the first to be destroyed.
  CategoryTable* const categories = new CategoryTable;
  TestPenWidths* const penWidths = new TestPenWidths;
  TestLinePatterns* const linePatterns = new TestLinePatterns;
  StyleSettings settings{categories, nullptr, penWidths, linePatterns, nullptr, nullptr, nullptr, nullptr, nullptr};
  AUnits units;
  TestView view{12};
  PenContext context{&view};
  TestDrawer drawer{&view, &context, &settings, &units};
};
