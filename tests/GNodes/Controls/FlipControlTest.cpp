/*
 * Draws flip controls into an output that counts lines and fills and keeps their bounding box in
 * pixels, then compares these with the values expected for each style. Most drawing uses a plan
 * view of scale 12, where adaptive sizes shrink by the factor k. Other tests cover directions that
 * point at the viewer, the width of rings, and what a control keeps when it is transformed,
 * copied, stored and read again.
 */
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "platform/geometry/Outline.h"
#include "platform/services/Options.h"
#include "tests/support/DamagedData.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestView.h"

namespace {

// Keeps what is drawn, in pixels from the middle of the page.
class Page : public GOutput {
public:
  explicit Page(GView const& view) : m_view(view) {}
  void drawLine(double const* from, double const* to, double const*) override {
    ++numLines;
    add(from);
    add(to);
  }
  void drawPolyline(Arr<double[3]> const& points, double const*, double const*, bool filled) override {
    EXPECT_TRUE(filled);
    // A filled outline has to arrive closed, its last point repeating the first.
    EXPECT_EQ(XYZ(points[0]), XYZ(points.back()));
    ++numFills;
    starts.push_back(XYZ(points[0]));
    for (auto const& point : points) add(point);
  }
  int numLines = 0, numFills = 0;
  std::vector<XYZ> starts;  // of what is filled
  Outline box;
private:
  void add(double const* point) {
    double onPage[3];
    m_view.localToPage(point, onPage);
    // The middle of the page is (400, 300). Subtracting the point's own z leaves 0, so the boxes
    // can be compared as flat ones.
    box.addPoint((XYZ(onPage) - XYZ(400, 300, onPage[2])).data());
  }
  GView const& m_view;
};

class FlipControl : public HostTest {
protected:
  // HasItsSizeInPixels turns this global on. Resetting it here covers every way out of a test.
  ~FlipControl() override { UseOldScalingOfControls = false; }
  static void expectBox(Page const& page, XYZ const& low, XYZ const& high, int which) {
    EXPECT_TRUE((page.box[0] - low).length() < 1e-6 && (page.box[1] - high).length() < 1e-6)
        << which << ": " << page.box[0].x << ' ' << page.box[0].y << " to " << page.box[1].x << ' ' << page.box[1].y;
  }
};

double const origin[3] = {}, x[3] = {1, 0, 0}, y[3] = {0, 1, 0}, up[3] = {0, 0, 1};
GFlipControl arrow(int style, double const* dir, double length = 20, double offset = 0) {
  return GFlipControl(origin, dir, ElementId(), 7, ArrowStyle(style), length, offset, false);
}

}

TEST_F(FlipControl, HasItsSizeInPixels) {
  // About 0.9605, so 10 adaptive pixels take about 9.6 on the page.
  double const k = std::log(1 + 1 / 12.0) * 12;  // pixels that one pixel of the adaptive symbols takes at this scale
  // from and to run along the arrow's direction, halfWidth across it. Style 1 with length 20 and
  // offset 5 goes from 5 - 10 = -5 to 5 + 10 = 15. Styles 3, 4 and 8 stay centred on the origin in
  // spite of their offset.
  struct {
    int style;
    double offset;
    int lines, fills;
    double from, to, halfWidth;
  } const cases[] = {
      {0, 0, 3, 0, -10, 10, 4},
      {1, 5, 3, 0, -5, 15, 4},
      {14, 0, 3, 0, -10, 10, 4},
      {-1, 0, 3, 0, -10, 10, 4},
      {2, 5, 0, 1, 5, 20, 5},
      {3, 5, 0, 2, -12.5, 12.5, 5},
      {4, 5, 0, 2, -25, 25, 5},
      {5, 0, 0, 3, -10 * k, 10 * k, 1.6 * k},
      {7, 10, 0, 1, 0, 12 * k, 0.2 * k},
      {8, 5, 0, 20, -20 * k, 20 * k, 20 * k},
      {9, 0, 0, 1, -20 * k, 20 * k, 20 * k},
      {10, 5, 7, 0, 5, 25, 10},
      {11, 0, 13, 1, -6.25, 0.707 * 12.5 + 20, 6.25},
      {12, 0, 13, 1, -6.25, 26.25, 6.25},
      {13, 0, 16, 1, -6.25, 0.707 * 12.5 + 20, 6.25},
  };
  TestView const plan(12);
  for (auto const& test : cases) {
    Page page(plan);
    EXPECT_TRUE(arrow(test.style, x, 20, test.offset).drawSegs(page, plan)) << test.style;
    EXPECT_EQ(page.numLines, test.lines) << test.style;
    EXPECT_EQ(page.numFills, test.fills) << test.style;
    expectBox(page, {test.from, -test.halfWidth, 0}, {test.to, test.halfWidth, 0}, test.style);
  }
  Page corner(plan);
  // A corner between two directions: its box runs from 5 * k to 20 * k on both axes. The last
  // argument of expectBox, here 6, only labels a failure.
  EXPECT_TRUE(GFlipControl(7, origin, x, y, 20, 5).drawSegs(corner, plan));
  expectBox(corner, {5 * k, 5 * k, 0}, {20 * k, 20 * k, 0}, 6);

  getOptionsForWrite().displayScalePercent = 150;
  Page large(plan);
  EXPECT_TRUE(arrow(0, x).drawSegs(large, plan));
  // At 150 percent the 10 and 4 pixels of style 0 become 15 and 6.
  expectBox(large, {-15, -6, 0}, {15, 6, 0}, 0);
  double end[3];
  arrow(0, x, 20, 4).getAdjOrigin(end, 12);
  EXPECT_EQ(end[0], 3);
  arrow(0, x, 20, 4).getAdjOrigin(end, 0);
  EXPECT_EQ(end[0], 0);

  UseOldScalingOfControls = true;  // then no size adapts to the scale
  Page old(plan);
  EXPECT_TRUE(GFlipControl(7, origin, 10).drawSegs(old, plan));
  // The screen's 150 percent still counts, but k doesn't: 10 * 1.5 = 15.
  expectBox(old, {-15, -15, 0}, {15, 15, 0}, 9);
}

TEST_F(FlipControl, IsHiddenWhenItPointsAtTheViewer) {
  TestView const plan(12), near(12, {0, 0, 1}, {0, 1, 0}, 100);
  for (GView const* view : {static_cast<GView const*>(&plan), static_cast<GView const*>(&near)})
    for (int style = 0; style <= 13; ++style) {
      Page page(*view);
      // Seen end on, most styles draw nothing and drawSegs answers false. Styles 11 to 13 keep 10
      // lines and one fill, losing the rest of their lines (style 11 has 13 from the side). The
      // round styles 8 and 9 keep all their fills.
      bool const isGrip = style >= 11, isRound = style == 8 || style == 9;
      EXPECT_EQ(arrow(style, up).drawSegs(page, *view), isGrip || isRound) << style;
      EXPECT_EQ(page.numLines, isGrip ? 10 : 0) << style;
      EXPECT_EQ(page.numFills, isGrip || style == 9 ? 1 : isRound ? 20 : 0) << style;
    }

  // How long its direction is doesn't matter: here 2, at 45 degrees.
  double const slanted[3] = {std::sqrt(2.0), 0, std::sqrt(2.0)};
  double side[3], onScreen[3], length, offset;
  // Pixels become model lengths through the view's scale: 24 / 12 = 2 and 6 / 12 = 0.5. The slant
  // changes neither, and onScreen comes back with length 1.
  ASSERT_TRUE(GFlipControl::computeModelParam(plan, origin, slanted, 24, 6, side, onScreen, &length, &offset));
  EXPECT_NEAR(onScreen[0], 1, 1e-12);
  EXPECT_NEAR(side[1], -1, 1e-12);
  EXPECT_NEAR(length, 2, 1e-12);
  EXPECT_NEAR(offset, 0.5, 1e-12);
  // The length is set to 0 even though the answer is false, and the offset may be null.
  EXPECT_FALSE(GFlipControl::computeModelParam(plan, origin, up, 24, 6, side, onScreen, &length, nullptr));
  EXPECT_EQ(length, 0);
  Page page(plan);
  EXPECT_TRUE(arrow(7, slanted).drawSegs(page, plan));  // lies in the model, so it is foreshortened
  double const k = std::log(1 + 1 / 12.0) * 12;
  // In the table above, style 7 with offset 10 begins at 0, so with offset 0 it begins at -10 * k.
  // Seen at 45 degrees that shrinks by sqrt(0.5), to about -6.79.
  EXPECT_NEAR(page.box[0].x, -10 * k * std::sqrt(0.5), 1e-9);
}

TEST_F(FlipControl, RingNeedsSomeWidth) {
  TestView const plan(12);
  struct {
    double outer, inner;
    // A width of 10 - 9 = 1 is just enough, 0.9 is not. A negative radius is refused even when the
    // width would do, as with -1 and -3.
    bool isDrawn;
  } const cases[] = {{10, 9, true}, {10, 9.1, false}, {10, 0, true}, {10, -1, false}, {-1, -3, false}};
  for (auto const& test : cases) {
    Page page(plan);
    EXPECT_EQ(GFlipControl(7, origin, test.outer, test.inner).drawSegs(page, plan), test.isDrawn) << test.inner;
    EXPECT_EQ(page.numFills, test.isDrawn ? 20 : 0);
    // Neighbouring pieces have to meet: fills 1 and 2 start at the same point, and so on up to 17
    // and 18. Fills 0 and 19 have no partner here.
    for (int i = 1; i + 1 < page.numFills; i += 2) EXPECT_EQ(page.starts[i], page.starts[i + 1]);
  }
}

TEST_F(FlipControl, IsMovedCopiedAndStored) {
  double const twice[3] = {2, 0, 0};
  GFlipControl control(x, twice, ElementId(5), 7, 20, true, true);
  EXPECT_TRUE(control.isControl() && control.isDblClkControl());
  EXPECT_FALSE(control.useGStyleForColor());
  control.setColorOverride(0x123456);
  Trf trf(XYZ(0, 0, 1));
  trf.scaleLeft(2);
  // The shift by 1 in z comes first, then the scaling: the origin (1, 0, 0) goes to (1, 0, 1) and
  // on to (2, 0, 2). The base is a direction, so it is only scaled, from 2 to 4.
  control.transform(trf);
  Owner<GControl> const copy = control.copy();
  GFlipControl const& copied = static_cast<GFlipControl const&>(*copy);
  double at[3], base[3];
  copied.getOrigin(at);
  copied.getBase(base);
  EXPECT_EQ(XYZ(at), XYZ(2, 0, 2));
  EXPECT_EQ(XYZ(base), XYZ(4, 0, 0));
  EXPECT_EQ(copied.getGStyleId(), ElementId(5));
  EXPECT_TRUE(gfx::sameMembers(copied, control));

  gfx::StoredData data = gfx::storeObject(control);
  Owner<GControl> read;
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_EQ(gfx::storeObject(*read), data);
  control.clearColorOverride();
  // Clearing drops only the flag; the old colour can still be read, so ask getHasColorOverride
  // first.
  EXPECT_TRUE(!control.getHasColorOverride() && control.getColorOverride() == 0x123456);

  // The data was stored while the colour was set, so the false below has to come from reading
  // version 4 without the two members.
  gfx::StoredPart& part = data.part("GFlipControl");  // before there were colours
  part.version = 4;
  part.remove("m_hasColorOverride");
  part.remove("m_colorOverride");
  ASSERT_EQ(gfx::readObject(data, &read), ErrNone);
  EXPECT_FALSE(static_cast<GFlipControl&>(*read).getHasColorOverride());

  GBiFlipControl both(x, twice, ElementId(5), 7, 12, false);
  both.transform(trf);
  ASSERT_EQ(gfx::readObject(gfx::storeObject(*both.copy()), &read), ErrNone);
  EXPECT_TRUE(gfx::sameMembers(static_cast<GBiFlipControl&>(*read), both));
  // The transformation doubles lengths in the model, but a length in pixels stays as it was.
  EXPECT_EQ(both.getPixelLength(), 12);

  TestView const plan(12);
  // No picture is checked here: drawSegs only has to come back, whatever members it finds.
  int const numRead = useDamaged(control, [&](GFlipControl& damaged) {
    GOutput nowhere;
    damaged.drawSegs(nowhere, plan);
  });
  EXPECT_GT(numRead, 100);
}
