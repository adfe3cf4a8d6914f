/*
 * Checks how polylines are broken into dashes, and a few smaller drawing helpers, by comparing
 * what comes out with expected text and values. The dash tests hand points, a pattern and a view
 * to GContextUtil, and the lines it draws land in a Dashes recorder, which turns each into a short
 * piece of text. The expected strings therefore fix the order and direction of the pieces as well
 * as their ends. The tests built on HostTest itself ask about arcs, sorting, colours and names
 * directly. Messages reported on the way are read back from host.
 */
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Tree/GElement.h"
#include "GNodes/Tree/GRepHolder.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/Contexts/SetResetTempGraphics.h"
#include "gensrc/DebugModes.h"
#include "platform/diagnostics/Journal.h"
#include "platform/foundation/AString.h"
#include "platform/geometry/Outline2d.h"
#include "tests/GraphUtil/Contexts/Gdi/Sheet.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"

namespace {

// Writes down dashes along the x axis, as "0-0.75 1.75-2.75"; elsewhere with both coordinates
class Dashes : public GOutput {
public:
  void drawLine(double const* p0, double const* p1, double const*) override {
    char piece[100];
    bool const isOnAxis = p0[1] == 0 && p1[1] == 0;
    if (isOnAxis) std::snprintf(piece, sizeof piece, "%g-%g", p0[0], p1[0]);
    else std::snprintf(piece, sizeof piece, "%g,%g-%g,%g", p0[0], p0[1], p1[0], p1[1]);
    // The blank goes between pieces, not before the first. A search for " 5.5-6.5" with its
    // leading blank thus can't match the tail of 15.5-6.5.
    text += (text.empty() ? "" : " ") + std::string(piece);
    ++count;
  }
  std::string text;
  int count = 0;
};

// Each XYZ becomes a plain array of three doubles, the form the drawing calls take. An empty list
// gives an empty array.
Arr<double[3]> points(std::initializer_list<XYZ> list) {
  Arr<double[3]> result;
  for (XYZ const& p : list) std::copy_n(p.data(), 3, *result.extend());
  return result;
}

class DashedLines : public HostTest {
protected:
  // Each call records into a fresh Dashes, so its text holds one drawing only, while the view is
  // shared by all calls of a test.
  std::string draw(std::initializer_list<XYZ> list, Arr<double> const& pattern, bool paper = false) {
    Dashes dashes;
    GContextUtil::drawDashedPolyLine(&view, points(list), pattern, paper, &dashes);
    return dashes.text;
  }
  SheetView view{10};
};

TEST_F(DashedLines, BeginAndEndWithEqualDashes) {
  // The period is 2. Five gaps and four whole dashes take 9 of the 10.5, and the remaining 1.5 is
  // halved into end dashes of 0.75.
  EXPECT_EQ(draw({{0, 0, 0}, {10.5, 0, 0}}, {1, 1}), "0-0.75 1.75-2.75 3.75-4.75 5.75-6.75 7.75-8.75 9.75-10.5");
  // the longest dash is shared by both ends
  EXPECT_EQ(draw({{10, 0, 0}, {0, 0, 0}}, {1, 1, 3, 1}), "10-6.5 5.5-4.5 3.5-0");
  // One gap of 1 would leave only 0.45 for each end.
  EXPECT_EQ(draw({{0, 0, 0}, {1.9, 0, 0}}, {1, 1}), "0-1.9");                                        // too short for it
  // The dash from 2 to 4 along the path is drawn as two pieces that meet in the corner, and the
  // repeated point adds no piece of its own.
  EXPECT_EQ(draw({{0, 0, 0}, {3, 0, 0}, {3, 0, 0}, {3, 3, 0}}, {2, 1}), "0-1 2-3 3,0-3,1 3,2-3,3");  // round a corner
}

TEST_F(DashedLines, GoOnAlongManyShortLines) {
  // Draws half-unit lines one call at a time, from number first on, where a negative step walks
  // back towards 0. With takesTurns the odd lines run backwards, so neighbours meet at either end
  // and not just end to start.
  auto const drawRow = [&](int first, int step, bool takesTurns = false) {
    Dashes dashes;
    for (int i = first; 0 <= i && i < 10; i += step) {
      XYZ ends[2] = {{0.5 * i, 0, 0}, {0.5 * i + 0.5, 0, 0}};
      if (takesTurns && i % 2 == 1) std::swap(ends[0], ends[1]);
      GContextUtil::drawDashedPolyLine(&view, points({ends[0], ends[1]}), {1, 1}, false, &dashes);
    }
    return dashes.text;
  };
  EXPECT_EQ(drawRow(0, 1), "0-0.5 0.5-1 1-1.5 2-2.5 2.5-3 4-4.5 4.5-5");
  EXPECT_EQ(drawRow(9, -1), "4.5-5 4-4.5 3.5-4 3-3.5 2.5-3 1-1.5 0.5-1");
  EXPECT_EQ(drawRow(0, 1, true), "0-0.5 1-0.5 1-1.5 2-2.5 2.5-3 4-4.5 4.5-5");
  EXPECT_EQ(drawRow(1, 1, true), "1-0.5 1-1.5 2-1.5 2.5-2 3-2.5 4.5-4 5-4.5");
  EXPECT_EQ(drawRow(0, 2), "0-0.5 1-1.5 2-2.5 3-3.5 4-4.5") << "they don't meet";
}

TEST_F(DashedLines, AreMadeNearThePageOnly) {
  auto const drawAll = [&](XYZ const& from, XYZ const& to) {
    Dashes dashes;
    GContextUtil::drawDashedPolyLine(&view, points({from, to}), {1, 1}, false, &dashes);
    return dashes;
  };
  // Both lines are centred on 0 and their lengths differ by 199960, a multiple of the period 2, so
  // dashes near the page must lie at the same places. Dashed from end to end, the long one would
  // need about 100000 dashes, hence the upper limit on the count.
  Dashes const all = drawAll({-100000.25, 0, 0}, {100000.25, 0, 0}), onPage = drawAll({-20.25, 0, 0}, {20.25, 0, 0});
  EXPECT_GT(all.count, 10);
  EXPECT_LT(all.count, 500);
  EXPECT_NE(all.text.find(" 5.5-6.5 7.5-8.5"), std::string::npos) << all.text;
  EXPECT_NE(onPage.text.find(" 5.5-6.5 7.5-8.5"), std::string::npos) << onPage.text;

  ViewLayout broken;  // shows what lies far left, too
  // The two regions leave out what lies between -100 and 0. Dashes are expected from both sides of
  // that hole, and their number must still stay small.
  broken.regions = {{{-1e6, -9, -100, 9}, {105, 0}}, {{0, -9, 1e6, 9}, {}}};
  view.setViewLayout(broken);
  view.setViewRegionIndex(-1);
  Dashes const inParts = drawAll({-100000.25, 0, 0}, {100000.25, 0, 0});
  EXPECT_LT(inParts.count, 500);
  for (char const* const dashes : {" -104.5--103.5 -102.5--101.5", " 5.5-6.5 7.5-8.5"})
    EXPECT_NE(inParts.text.find(dashes), std::string::npos) << inParts.text;

  // The line holds just 50 repeats of this pattern, but they would make 500000 dashes, so the
  // length of the pattern has to be limited as well as the repeats.
  Arr<double> pattern;  // of very many dashes
  for (int i = 0; i < 20000; ++i) pattern.append(1);
  EXPECT_EQ(draw({{0, 0, 0}, {1e6, 0, 0}}, pattern), "0-1e+06");
  EXPECT_NE(host.takeReports().find("Too many segments in dashed lines"), std::string::npos);
}

TEST_F(DashedLines, StretchUntilAClosedLineFits) {
  // The way round is 10.4, or 5.2 periods. Five repeats fit when scaled by 1.04, and the dash from
  // 2.08 to 3.12 is split at the corner at 2.6.
  std::string const dashes = draw({{0, 0, 0}, {2.6, 0, 0}, {2.6, 2.6, 0}, {0, 2.6, 0}, {0, 0, 0}}, {1, 1});
  EXPECT_EQ(dashes.substr(0, 19), "0-1.04 2.08-2.6 2.6");
  EXPECT_TRUE(dashes.ends_with("0,2.08-0,1.04")) << dashes;  // the last gap ends at the start
  // Here 13.44 is 6.72 periods. Seven repeats need a scale of 0.96 and six would need 1.12, so the
  // pattern shrinks.
  std::string const shrunk = draw({{0, 0, 0}, {3.36, 0, 0}, {3.36, 3.36, 0}, {0, 3.36, 0}, {0, 0, 0}}, {1, 1});
  EXPECT_TRUE(shrunk.starts_with("0-0.96 ")) << shrunk;  // whichever is less
  DebugModes::DontStretchPatternOnClosedCurves.set(true);
  // Without stretching, a closed line is treated like an open one: 5.2 less two gaps and one dash
  // leaves 2.2, or 1.1 for each end.
  EXPECT_EQ(draw({{0, 0, 0}, {2.6, 0, 0}, {0, 0, 0}}, {1, 1}).substr(0, 5), "0-1.1");
}

TEST_F(DashedLines, AreSolidWithoutVisibleGaps) {
  std::initializer_list<XYZ> const line = {{0, 0, 0}, {4, 0, 0}, {9, 0, 0}};
  // A solid polyline is drawn from its last segment to its first, though each segment keeps its
  // direction.
  std::string const solid = "4-9 0-4";
  EXPECT_EQ(draw(line, {1}), solid);
  EXPECT_EQ(draw(line, {1, 0.09}), solid);  // less than a pixel
  EXPECT_EQ(draw(line, {0, 0}), solid);
  EXPECT_EQ(draw({}, {1, 1}), "");
  EXPECT_EQ(draw({{0, 0, 0}, {1e6, 0, 0}}, {1, 1}), "0-1e+06");
  // Exactly one report is expected, so the other solid lines above must come about silently.
  EXPECT_EQ(host.takeReports(),
            "5 GraphUtil/GContextUtil: Too many segments in dashed lines. Use solid one instead.\n");
  // a pattern counts once, however many dashes it has
  EXPECT_TRUE(draw({{0, 0, 0}, {6e5, 0, 0}}, {1, 1, 1, 1, 1, 1}).starts_with("0-0.5 1.5-2.5 "));
}

TEST_F(DashedLines, BeginAtTheStartInOldJournals) {
  JournalData::setPlaying("1.563");
  // Journals up to this version start with a whole dash and cut the last one off where the line
  // ends, with no evening out. The next check shows that gaps below a pixel are kept there, too.
  EXPECT_EQ(draw({{0, 0, 0}, {4.5, 0, 0}}, {1, 1}), "0-1 2-3 4-4.5");
  EXPECT_EQ(draw({{0, 0, 0}, {0.2, 0, 0}}, {0.05, 0.05}), "0-0.05 0.1-0.15");
  EXPECT_EQ(draw({{0, 0, 0}, {4, 0, 0}}, {0, 0}), "0-4");  // such a pattern never gets there
  EXPECT_EQ(host.takeReports(),
            "5 GraphUtil/GContextUtil: Too many segments in dashed lines. Use solid one instead.\n");
  JournalData::setPlaying("1.564");
  EXPECT_EQ(draw({{0, 0, 0}, {4, 0, 0}}, {1, 1}), "0-0.5 1.5-2.5 3.5-4");
}

TEST_F(DashedLines, MayLieSideBySide) {
  DebugModes::UseGlobalDashedLines.set(true);
  // Dashes are laid out from the origin of the axis and not from the start of the line. With a
  // period of 3 they cover 0 to 2 and 3 to 5, and the line cuts the first to 0.5-2. Its direction
  // therefore makes no difference.
  EXPECT_EQ(draw({{0.5, 0, 0}, {6, 0, 0}}, {2, 1}), "0.5-2 3-5");
  EXPECT_EQ(draw({{6, 0, 0}, {0.5, 0, 0}}, {2, 1}), "0.5-2 3-5");
  EXPECT_EQ(draw({{-3.5, 0, 0}, {0.5, 0, 0}}, {2, 1}), "-3--1 0-0.5");
  EXPECT_EQ(draw({{2, 2, 0}, {2, 2, 0}}, {2, 1}), "");
}

TEST_F(DashedLines, KeepTheirSizeInsideInstances) {
  Arr<double> local;
  // The instance doubles all lengths, so the pattern has to be halved to look the same.
  view.pushLocalTrf(Trf({2, 0, 0}, {0, 2, 0}, {0, 0, 2}, {7, 0, 0}), 2, false, ScaleControl_Model);
  GContextUtil::setLocalLinePattern(&view, {4, 2}, &local, false);
  EXPECT_EQ(local, (Arr<double>{2, 1}));

  SheetView perspective(1, {0, 0, 1}, 100);  // there, patterns are lengths on the sheet
  // Measures a dash as it is seen: the local pattern is worked out at p, then p and a point one
  // dash further along x are both mapped to the page. A length of 1/12 must give 96 pixels at any
  // depth and inside a scaled instance.
  auto const getPixels = [&](XYZ const& p) {
    GContextUtil::setLocalLinePatternPerspective(&perspective, {1.0 / 12}, &local, points({p, p}));
    XYZ a, b;
    perspective.localToPage(p.data(), a.data());
    perspective.localToPage((p + XYZ(local[0], 0, 0)).data(), b.data());
    return b.x - a.x;
  };
  EXPECT_NEAR(getPixels({5, 5, -100}), 96, 1e-6);
  perspective.pushLocalTrf(Trf({3, 0, 0}, {0, 3, 0}, {0, 0, 3}, {0, 0, -200}), 3, false, ScaleControl_Model);
  EXPECT_NEAR(getPixels({5, 5, -10}), 96, 1e-6);
  local = {5};
  // With no points there is no depth to measure at, and the pattern passed in stays as it was.
  GContextUtil::setLocalLinePatternPerspective(&perspective, {1}, &local, {});
  EXPECT_EQ(local, Arr<double>{5});
}

TEST_F(DashedLines, FollowThePixelsOfThePage) {
  SheetView page(2);
  // Hides the draw of the fixture, because this pattern is a mask of 16 bits and not a list of
  // lengths.
  auto const draw = [&](XYZ const& p0, XYZ const& p1, unsigned short pattern) {
    Dashes dashes;
    GContextUtil::drawLineWithPixelPattern(&page, p0.data(), p1.data(), pattern, &dashes);
    return dashes.text;
  };
  // Bits are used from the highest down, one per pixel, with two pixels to a unit. Four set bits
  // give 0-2, four clear ones the gap up to 4, and after 16 pixels, at 8, the mask starts again.
  EXPECT_EQ(draw({0, 0, 0}, {9, 0, 0}, 0xF0F0), "0-2 4-6 8-9");
  // Each repeat that starts with a clear bit still draws a piece of no length at its start, as at
  // 0 and 8.
  EXPECT_EQ(draw({0, 0, 0}, {9, 0, 0}, 0x0FFF), "0-0 2-8 8-8");
  EXPECT_EQ(draw({0, 0, 0}, {9, 0, 0}, 0xFFFF), "0-8 8-9");
  EXPECT_EQ(draw({0, 0, 0}, {9, 0, 0}, 0), "0-0 8-8");
  EXPECT_EQ(draw({-10, 0, 0}, {5, 0, 0}, 0xF0F0), "-10-2 4-5");  // begins where the page does
  EXPECT_EQ(draw({0, 5, 0}, {9, 5, 0}, 0xF0F0), "");
  EXPECT_EQ(draw({5, 0, 0}, {5, 0, 9}, 0xF0F0), "");  // seen as a point
  // Passes if it merely returns, since all pointers are null.
  GContextUtil::drawLineWithPixelPattern(nullptr, nullptr, nullptr, 1, nullptr);
}

TEST_F(HostTest, ArcsTurnAsTheyAreSeen) {
  SheetView view, behind(1, {0, 0, -1}), fromTheSide(1, {1, 0, 0});
  auto const ask = [](GView const& view, GArc const& arc, ElementId pattern = {}) {
    // The start value 7 is no valid answer, so a yes that leaves the direction unset would show up
    // as 7.
    int dir = 7;
    return GContextUtil::canUseGdiArc(arc, &view, pattern, &dir) ? dir : 99;  // 99: no
  };
  auto const circle = [](double radius, bool filled) {
    GArc arc(XYZ().data(), XYZ(0, 0, 1).data(), XYZ(1, 0, 0).data(), radius, -1);
    arc.setFilled(filled);
    return arc;
  };
  // Circles that aren't filled are accepted from 2 to 1000. Filled ones are also accepted just
  // outside of that, but then with direction 0.
  struct Case {
    double radius;
    int empty, filled;
  } const cases[] = {{0.9, 99, 99}, {1.5, 99, 0}, {2, 1, 1}, {1000, 1, 1}, {1001, 99, 0}};
  for (Case const& c : cases) {
    EXPECT_EQ(ask(view, circle(c.radius, false)), c.empty) << c.radius;
    EXPECT_EQ(ask(view, circle(c.radius, true)), c.filled) << c.radius;
  }
  // Seen from behind the turn is reversed, and seen from the side the circle is only a line.
  EXPECT_EQ(ask(behind, circle(10, false)), -1);
  EXPECT_EQ(ask(fromTheSide, circle(10, false)), 99);
  EXPECT_EQ(ask(view, circle(10, false), ElementId(7)), 99);  // dashes
  EXPECT_EQ(ask(view, circle(10, true), ElementId(7)), 1);
  view.pushLocalTrf(Trf({-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0, 0, 0}), 1, true, ScaleControl_Model);
  EXPECT_EQ(ask(view, circle(10, false)), -1);  // mirrored
}

TEST_F(HostTest, LargeElementsAreDrawnFirst) {
  SheetView view;
  view.setCurPageClipRect({0, -200, 200, 0});
  // Owns the elements the holders point to. It is declared before the holders and so is destroyed
  // after them.
  OwnerArr<GElement> elements;
  Arr<GRepHolder> holders;
  for (double width : {10, 30, 20}) {
    GElement* const element = new GElement;
    double const box[2][3] = {{0, -10, 0}, {width, 0, 0}};
    element->setBBox(box);
    // The style id repeats the width, so it serves as a label in the resulting order and as the id
    // to be put first.
    element->setGStyleId(ElementId(int(width)));
    elements.append(Owner<GElement>(element));
    holders.append(GRepHolder(element));
  }
  holders.append(GRepHolder());
  auto const sort = [&](ElementId first) {
    GContextUtil::sortGRepsByProjectedOutlines(&view, holders, first);
    std::string order;
    for (GRepHolder const& holder : holders)
      order += holder.getGRep() ? std::to_string(holder.getGRep()->getGStyleId().asInteger()) + " " : "none ";
    return order;
  };
  EXPECT_EQ(sort(ElementId()), "30 20 10 none ");
  EXPECT_EQ(sort(ElementId(10)), "10 30 20 none ");
  // The last sort left 10, 30, 20 and the empty holder. That one now takes in 30 and 20, which is
  // enough to move it from the end to the front.
  holders[3].getConsolidatedGReps().append(holders[1]);
  holders[3].getConsolidatedGReps().append(holders[2]);
  EXPECT_FALSE(elements[0]->getViewSpecificData());
  DebugModes::Gfx_UsesStatisticsDuringDrawing.set(true);
  EXPECT_EQ(sort(ElementId()), "none 30 20 10 ");
  EXPECT_TRUE(elements[0]->getViewSpecificData());
}

TEST_F(HostTest, SmallQuestionsOfContexts) {
  EXPECT_FALSE(GContextUtil::isColorDark(0xFFFFFF));
  // Channels don't weigh the same: full green alone is not dark, while 0xFF0000 is.
  EXPECT_FALSE(GContextUtil::isColorDark(0x00FF00));
  EXPECT_TRUE(GContextUtil::isColorDark(0xFF0000));
  EXPECT_TRUE(GContextUtil::isColorDark(0));

  EXPECT_FALSE(SetResetTempGraphics::getTempGraphics());
  {
    // The state lasts as long as this object, so the inner block ends it.
    Owner<SetResetTempGraphics> const drawing(GContextUtil::newSetResetTempGraphics());
    EXPECT_TRUE(SetResetTempGraphics::getTempGraphics());
  }
  EXPECT_FALSE(SetResetTempGraphics::getTempGraphics());

  AString name("as it was");
  GContextUtil::makeSymbolName(nullptr, &name);
  GContextUtil::makeGKvoLinkName(nullptr, &name);
  EXPECT_EQ(name, AString("as it was"));
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GContextUtil: Invalid symbol.\n8 GraphUtil/GContextUtil: Invalid link.\n");
  GElement symbol;
  // The link name is an L followed by this number in hexadecimal.
  TestInstInfo const info(&symbol, Trf(), 0x2F);
  GContextUtil::makeGKvoLinkName(&info, &name);
  EXPECT_EQ(name, AString("L2F"));
  EXPECT_EQ(GContextUtil::getSymbolGRep(nullptr, GInstance(&info)), &symbol);
}

}
