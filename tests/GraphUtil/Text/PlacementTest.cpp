/*
 * Checks where texts come to stand and which way they read in plans, 3D views, perspectives and
 * mirrored symbols. The views at the top are constants shared by the tests; a test that needs a
 * mirrored one copies a view and pushes a reflection onto the copy. Layouts come back as an
 * origin, a vector along the line and one upwards, which are compared with expected vectors, with
 * the text's outline or with directions on the page.
 */
#include "GraphUtil/Text/TextPlacement.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Outline2d.h"
#include "platform/geometry/Trf.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"
#include "tests/support/TestTexts.h"
#include "tests/support/TestView.h"

namespace {

using TextPlacement = HostTest;

constexpr XYZ x(1, 0, 0), y(0, 1, 0), z(0, 0, 1), none;

struct View : TestView {
  View(ViewType type, XYZ const& toViewer, XYZ const& up, ViewportRotation::Enum turn = ViewportRotation::None,
       double eyeDistance = 0)
    : TestView(12, toViewer, up, eyeDistance) {
    setViewType(type);
    setViewportOrientation(turn);
  }
};
View const plan(VT_Plan, z, y), ceiling(VT_Plan, -z, y);  // ceiling: from below, with x to the left
View const clockwise(VT_Plan, z, y, ViewportRotation::Clockwise);
View const counterclockwise(VT_Plan, z, y, ViewportRotation::Counterclockwise);
View const above(VT_3d, z, y), below(VT_3d, -z, y), aslant(VT_3d, {0, -1, 1}, z),
    aslantFromBelow(VT_3d, {0, -1, -1}, z);
// Both are at right angles to the direction towards the viewer: for aslant, (0, -1, 1) times (0,
// 0.71, 0.71) is -0.71 + 0.71 = 0.
XYZ const upAslant(0, std::sqrt(0.5), std::sqrt(0.5)), upFromBelow(0, -upAslant.y, upAslant.z);  // on the screen

// The box that a layout covers
Outline findBox(XYZ const& origin, XYZ const& along, XYZ const& up) {
  // The origin is the top left corner as the text reads and the box hangs down from it, hence the
  // minus. Two opposite corners are enough as long as the text runs along an axis.
  Outline box;
  for (XYZ const& p : {origin, origin + along - up}) box.addPoint(p.data());
  return box;
}

}

// Texts that aren't billboards keep their direction unless they would be mirror writing.
// Billboards turn to be read and face the viewer; with use3D they keep their own plane, though not
// in plans.
TEST_F(TextPlacement, TurnsTextsToBeRead) {
  struct {
    char const* what;
    View const& view;
    XYZ base, up;
    bool billboard, use3D;
    XYZ reading, readingUp;
    // 1 means that the reading direction was reversed, 2 the up direction and 3 both: (-x, -y) in
    // a plan becomes (x, y) with 3, while (x, -y) only needs 2.
    int inverted;
  } const cases[] = {
      {"stays", plan, x, y, false, false, x, y, 0},
      {"stays on its head", plan, -x, -y, false, false, -x, -y, 0},
      {"stays in its plane", aslant, x, y, false, false, x, y, 0},
      {"is no mirror writing", ceiling, x, y, false, false, -x, y, 1},
      {"reads from behind", ceiling, x, -y, false, false, x, -y, 0},
      {"is no mirror writing from aslant, either", aslantFromBelow, x, y, false, false, -x, y, 1},
      {"has no direction", plan, none, y, false, false, x, y, 0},
      {"has no up", plan, y, none, false, false, x, y, 0},

      {"stays readable", plan, x, y, true, false, x, y, 0},
      {"isn't on its head", plan, -x, -y, true, false, x, y, 3},
      {"isn't mirrored and on its head", plan, x, -y, true, false, x, y, 2},
      {"reads upwards", plan, -y, x, true, false, y, -x, 3},
      {"lies end on", plan, z, y, true, false, x, y, 0},
      {"reads from below", ceiling, x, y, true, false, -x, y, 1},
      {"faces the viewer", aslant, x, y, true, false, x, upAslant, 0},
      {"hangs to the same side from behind", aslantFromBelow, x, y, true, false, x, upFromBelow, 2},
      {"reads upwards on a turned page", clockwise, x, y, true, false, x, y, 0},
      {"and on one turned the other way", counterclockwise, x, y, true, false, -x, -y, 3},
      {"reads to the right there", counterclockwise, y, -x, true, false, y, -x, 0},

      {"keeps its plane in 3D", aslant, x, y, true, true, x, y, 0},
      {"but not in plans", plan, -x, -y, true, true, x, y, 3},
      {"is on its head in 3D", above, -x, -y, false, true, -x, -y, 0},
      {"isn't on its head in 3D", above, -x, -y, true, true, x, y, 3},
      {"reads upwards in 3D", above, -y, x, true, true, y, -x, 3},
      {"reads from below in 3D", below, x, y, true, true, -x, y, 1},
      {"isn't on its head from below", below, -x, -y, true, true, -x, y, 2},
  };
  for (auto const& one : cases) {
    XYZ reading, up;
    GTextInvertFlags inverted;
    computeNormScreenVecs(&one.view, one.base.data(), one.up.data(), reading.data(), up.data(), one.billboard,
                          &inverted, one.use3D);
    EXPECT_TRUE(isNear(reading, one.reading, 1e-9)) << one.what;
    EXPECT_TRUE(isNear(up, one.readingUp, 1e-9)) << one.what;
    EXPECT_EQ(inverted, one.inverted) << one.what;
  }

  XYZ reading, up;
  computeNormScreenVecsNoGView(x.data(), y.data(), z.data(), (-x).data(), nullptr, reading.data(), up.data(), true,
                               nullptr);
  EXPECT_EQ(reading, x);
  EXPECT_EQ(up, y);
  // Only a text that isn't a billboard needs the up vector. Without it the call reports and leaves
  // the direction at -x instead of turning it.
  computeNormScreenVecsNoGView(x.data(), y.data(), z.data(), (-x).data(), nullptr, reading.data(), up.data(), false,
                               nullptr);
  EXPECT_EQ(reading, -x);
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/TextPlacement: upVec must be provided for non-billboard text\n");
}

TEST_F(TextPlacement, KeepsTextsInTheirOutlineAndReadable) {
  View mirrored = plan;
  mirrored.pushLocalTrf(Trf(-x, y, z, {}), 1, true, ScaleControl_Model);
  View const* const views[] = {&plan, &ceiling, &clockwise, &counterclockwise, &above, &below, &mirrored};
  for (double lineWidth : {0., 1. / 24})
    for (int flags : {0, 2})  // 2: turns to be read
      for (auto const& [base, up] : {std::pair(x, y), {-x, -y}, {y, -x}, {x, -y}})
        for (int align : {0x00, 0x0A, 0x1E, 0x28, 0x2A, 0x2E, 0x38}) {
          GText text("Happy living room", testTextSize, 1, flags, base.data(), up.data(), lineWidth, false, false,
                     false, 0, 1);
          text.setTextAlign(TextAlign(align));
          text.setCoord(XYZ(3, 4, 0).data());
          double corners[4][3];
          getTextBoundingPoints(text, corners);
          // The bounding points are found without a view, so the layout has to cover this same box
          // in each view, from whichever end it is read.
          Outline outline;
          for (double const* corner : corners) outline.addPoint(corner);
          for (int i = 0; i < int(std::size(views)); ++i) {
            XYZ origin, along, upwards;
            text.computeLayout(views[i], origin.data(), along.data(), upwards.data());
            EXPECT_TRUE(isBox(findBox(origin, along, upwards), outline[0], outline[1], 1e-9))
                << "view " << i << ", alignment " << align << ", flags " << flags << ", " << base << up;
            // Texts without the flag may stand on their head, and on a turned page other
            // directions are readable, so only the box is checked for these.
            if (flags == 0 || views[i]->getViewportOrientation() != ViewportRotation::None) continue;
            XYZ direction;
            getTextPageDirection(views[i], along.data(), direction.data(), nullptr, nullptr);
            EXPECT_TRUE(isNear(direction, x) || isNear(direction, y)) << "view " << i << ", " << base << up;
          }
        }
}

TEST_F(TextPlacement, KeepsNotesInTheirPlaneReadableInMirroredSymbols) {
  for (View const* const view : {&above, &below, &aslant, &aslantFromBelow}) {
    View mirrored = *view;
    mirrored.pushLocalTrf(Trf(-x, y, z, {}), 1, true, ScaleControl_Model);
    for (auto const& [base, up] : {std::pair(x, y), {-x, -y}, {x, -y}}) {
      XYZ origin, along, upwards, direction, upDirection;
      computeLayout(&mirrored, TextAlign(0), TextAlign(0), none.data(), base.data(), up.data(), /*billboard=*/true, 4,
                    2, 0.5, origin.data(), along.data(), upwards.data(), /*use3D=*/true);
      // The direction along the line would also fit a text that is flipped top to bottom; together
      // with the up direction it rules out mirror writing.
      getTextPageDirection(&mirrored, along.data(), direction.data(), nullptr, nullptr);
      getTextPageDirection(&mirrored, upwards.data(), upDirection.data(), nullptr, nullptr);
      EXPECT_TRUE(isNear(direction, x) && isNear(upDirection, y)) << base << up;
    }
  }
}

TEST_F(TextPlacement, LaysBoxesAboutTheirPoint) {
  XYZ origin, along, up;
  auto const layOut = [&](GView const& view, int align, int justify, XYZ const& base, XYZ const& baseUp) {
    computeLayout(&view, TextAlign(align), TextAlign(justify), XYZ(1, 1, 0).data(), base.data(), baseUp.data(), false,
                  4, 2, 0.5, origin.data(), along.data(), up.data(), false);
  };
  // Half the width of 4 goes to the left of the point and the box stands 0.5 above it: 1 - 2 = -1,
  // and the top is at 1 + 0.5 + 2 = 3.5.
  layOut(plan, 0x2E, 0, x, y);
  EXPECT_TRUE(isNear(origin, {-1, 3.5, 0}));
  EXPECT_TRUE(isNear(along, {4, 0, 0}));
  EXPECT_TRUE(isNear(up, {0, 2, 0}));
  // The second alignment's own offset of (-4, 2) is taken off again: -1 + 4 = 3 and 3.5 - 2 = 1.5.
  layOut(plan, 0x2E, 0x0A, x, y);  // shifted back by an alignment of its own
  EXPECT_TRUE(isNear(origin, {3, 1.5, 0}));

  // Texts at a slant stand a millimetre of the sheet farther off.
  XYZ const slanted(std::sqrt(0.5), std::sqrt(0.5), 0), slantedUp(-slanted.y, slanted.x, 0);
  layOut(plan, 0x28, 0, slanted, slantedUp);
  // A foot has 304.8 millimetres, so at a scale of 96 one on the sheet is about 0.315 feet in the
  // model.
  double const millimetre = 96 / 304.8;
  EXPECT_TRUE(isNear(origin, XYZ(1, 1, 0) + (2.5 + millimetre) * slantedUp, 1e-9));

  View mirrored = plan;  // reads from the far end
  mirrored.pushLocalTrf(Trf(-x, y, z, {}), 1, true, ScaleControl_Model);
  layOut(mirrored, 0, 0, x, y);
  EXPECT_TRUE(isNear(origin, {5, 1, 0}));
  EXPECT_TRUE(isNear(along, {-4, 0, 0}));
  EXPECT_TRUE(isNear(up, {0, 2, 0}));
}

TEST_F(TextPlacement, FindsBoxesOnThePage) {
  XYZ const along = 10 * x, up = 5 * y;
  // The text lies in the plane through the origin, so the perspective shows it at the same size.
  // 10 * 12 * 1.1 = 132 gives the width and 5 * 12 * 1.1 = 66 the height.
  for (GView const& view : {TestView(), TestView(12, z, y, 20)}) {
    Outline2d box;  // larger by a tenth, away from the origin
    computeTextPageOutline(&view, none.data(), along.data(), up.data(), &box, gfx::textBoxMargin);
    EXPECT_EQ(box.xMin, 400);
    EXPECT_EQ(box.xMax, 532);
    EXPECT_EQ(box.yMin, 234);
    EXPECT_EQ(box.yMax, 300);
    Arr<double[3]> corners;
    computeTextPageBBoxPoints(&view, none.data(), along.data(), up.data(), &corners, gfx::textBoxMargin);
    XYZ const expected[] = {{400, 300, 0}, {532, 300, 0}, {532, 234, 0}, {400, 234, 0}};
    for (int i = 0; i < 4; ++i) EXPECT_TRUE(isNear(XYZ(corners[i]), expected[i], 1e-8));
  }
  EXPECT_TRUE(isTextPlaneParallelToView(&plan, x.data(), y.data()));
  EXPECT_TRUE(isTextPlaneParallelToView(&ceiling, x.data(), y.data()));
  EXPECT_FALSE(isTextPlaneParallelToView(&aslant, x.data(), y.data()));
}

TEST_F(TextPlacement, TurnsTextsByTheEyeInPerspectives) {
  TestView const fromBelow(12, {0, -1, -0.2}, z, 20);  // the eye is 4 feet below the origin
  // At -10 the text is below the eye and seen from above, at 10 it is over the eye and seen from
  // beneath. Only the second has to be turned, although the view as a whole looks up.
  for (double const height : {-10, 10}) {
    XYZ origin, along, up;
    computeLayout(&fromBelow, TextAlign(0), TextAlign(0), XYZ(0, 0, height).data(), x.data(), y.data(), false, 2, 1, 0,
                  origin.data(), along.data(), up.data(), false);
    EXPECT_TRUE(isNear(along, height < 0 ? 2 * x : -2 * x)) << height;
  }

  // Lines that run away from the viewer come together: on the screen this one runs to the left on one side.
  View const fromAbove(VT_3d, {0, -1, 0.2}, z, ViewportRotation::None, 20);
  // A unit vector, 0.01 + 0.99 = 1, that leans slightly to the right. At 8 to the right of the
  // middle the pull towards the vanishing point outweighs this, and the text is turned round.
  XYZ const away(0.1, std::sqrt(0.99), 0), upwards(-away.y, away.x, 0);
  for (double const side : {-8, 8}) {
    XYZ origin, along, up;
    computeLayout(&fromAbove, TextAlign(0), TextAlign(0), XYZ(side, 0, 0).data(), away.data(), upwards.data(), true, 2,
                  1, 0, origin.data(), along.data(), up.data(), true);
    EXPECT_TRUE(isNear(along, side < 0 ? 2 * away : -2 * away)) << side;
  }
}

TEST_F(TextPlacement, FindsDirectionsOnThePage) {
  // The eye is right above the origin, so a line towards it spreads outwards on the page: to the
  // right from 5x, to the left from -5x. In a plan it shrinks to a point, and x is the fallback.
  TestView const perspective(12, z, y, 20);
  XYZ const right = 5 * x, left = -5 * x;
  struct {
    GView const& view;
    XYZ dir;
    double const* place;  // null: it doesn't matter
    XYZ onPage;
    int escapement;
  } const cases[] = {
      {plan, 3 * x, nullptr, x, 0},
      {plan, 3 * y, nullptr, y, 900},
      {plan, {-3, 0, 0}, nullptr, -x, 1800},
      {plan, -y, nullptr, -y, -900},
      {plan, z, nullptr, x, 0},  // seen end on
      {perspective, z, right.data(), x, 0},
      {perspective, z, left.data(), -x, 1800},
  };
  for (auto const& one : cases) {
    XYZ dir, place;
    getTextPageDirection(&one.view, one.dir.data(), dir.data(), one.place, place.data());
    EXPECT_TRUE(isNear(dir, one.onPage)) << one.dir;
    EXPECT_EQ(gfx::getEscapement(dir.x, dir.y), one.escapement) << one.dir;
  }
}

TEST_F(TextPlacement, CanKeepAllRichTextsInTheirPlane) {
  // Column 1 is the up direction. The arguments are the same both times, so the debug mode alone
  // turns it from the screen's up to the text's own.
  auto const findUp = [] { return GRichText::getTrf(&aslant, {}, x, y, 2, 1, true, false).getColumn(1); };
  EXPECT_TRUE(isNear(findUp(), upAslant));
  DebugModes::Text_Render3DOrientation.set(true);
  EXPECT_TRUE(isNear(findUp(), y));
}
