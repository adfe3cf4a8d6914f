/*
 * Checks how a view converts points between local and page coordinates, and the scales and
 * directions that go with it. Each test sets up its own views, changes them through layout regions
 * or nested transforms where needed, and compares the results with values worked out by hand. With
 * a TestView the local origin lands at (400, 300) on the page and the first argument is the number
 * of page units per foot, so most expected positions read as 400 or 300 plus a product. Changes to
 * a view last for the checks after them, so the order of calls within a test matters.
 */
#include "tests/support/HostTest.h"
#include "tests/support/TestView.h"
#include <cmath>

namespace {

class View : public HostTest {
protected:
  static void expectNear(XYZ const& a, XYZ const& b) { EXPECT_TRUE((a - b).length() < 1e-9) << a.x << ' ' << a.y << ' ' << a.z; }
  // Source and target are the same array here and in toLocal, so the conversions have to cope with
  // overwriting their input.
  static XYZ toPage(GView const& view, XYZ p) { view.localToPage(p.data(), p.data()); return p; }
  static XYZ toLocal(GView const& view, XYZ p) { view.pageToLocal(p.data(), p.data()); return p; }
};

}

TEST_F(View, isTheIdentityAtFirst) {
  GView const view;
  expectNear(toPage(view, {1, 2, 3}), {1, 2, 3});
  EXPECT_EQ(view.localToPageScale(), 1);
  EXPECT_EQ(view.screenFtToPageScale(), 304.8);
}

TEST_F(View, takesPointsToThePageAndBack) {
  TestView const plan(12), front(10, {0, -1, 0}, {0, 0, 1}), near(10, {0, -1, 0}, {0, 0, 1}, 50);
  expectNear(toPage(plan, {10, -20, 5}), {520, 60, 60});
  // The front view has x to the right and z upwards. y = 7 lies away from the viewer, which makes
  // the depth -7 * 10 = -70.
  expectNear(toPage(front, {3, 7, 4}), {430, 340, -70});
  // The eye is 50 in front of the origin, so y = 50 is 100 away from it and 10 page units per foot
  // shrink to 5: 400 + 3 * 5 = 415. Only x and y are compared.
  XYZ const beside = toPage(near, {3, 0, 4}), behind = toPage(near, {3, 50, 4});
  expectNear({beside.x, beside.y, 0}, {430, 340, 0});
  expectNear({behind.x, behind.y, 0}, {415, 320, 0});              // twice as far away
  for (GView const* view : {static_cast<GView const*>(&plan), static_cast<GView const*>(&front), static_cast<GView const*>(&near)})
    expectNear(toLocal(*view, toPage(*view, {3, 7, 4})), {3, 7, 4});

  double right[3], up[3], dir[3], at[3] = {0, -20, 0};
  front.getViewVectors(right, up, dir);
  expectNear(XYZ(right), {1, 0, 0});
  expectNear(XYZ(up), {0, 0, 1});
  expectNear(XYZ(dir), {0, -1, 0});
  near.getViewDirOrLocalEyePos(dir);
  expectNear(XYZ(dir), {0, -50, 0});
  // dir still holds the eye position from the call before and is both input and output.
  near.getViewDirThruPointInLocalCoords(dir, dir);
  expectNear(XYZ(dir), {1, 0, 0});                                   // the eye itself
  near.getViewDirThruPointInLocalCoords(at, dir);
  expectNear(XYZ(dir), {0, -1, 0});
}

TEST_F(View, followsBrokenLayouts) {
  TestView view(1152);                                               // a foot of the model is one of the sheet
  ViewLayout layout;
  for (double shift : {0.0, -3.0}) {
    layout.regions.emplace_back();
    layout.regions.back().part.addPoint(UV(shift ? 5 : 0, 0).data());
    layout.regions.back().part.addPoint(UV(shift ? 6 : 1, 1).data());
    layout.regions.back().shift = UV(shift, 0);
  }
  view.setViewLayout(layout);
  // The point belongs to the second region, but that region's shift counts only after the index is
  // set to -1: 5 - 3 = 2.
  expectNear(toPage(view, {5, 0, 0}), {400 + 5 * 1152, 300, 0});
  view.setViewRegionIndex(-1);
  expectNear(toPage(view, {5, 0, 0}), {400 + 2 * 1152, 300, 0});
  expectNear(toLocal(view, {400 + 2 * 1152, 300, 0}), {5, 0, 0});
}

TEST_F(View, entersNestedCoordinates) {
  TestView view(12);
  Trf placed;                                                        // mirrored, doubled and moved
  placed.setColumn(0, {-2, 0, 0}), placed.setColumn(1, {0, 2, 0}), placed.setColumn(2, {0, 0, 2}), placed.setTranslation({10, 0, 0});
  view.pushLocalTrf(placed, 2, true, ScaleControl_Sheet);
  // placed takes (1, 1, 0) to (10 - 2, 2, 0), and the view multiplies that by 12.
  expectNear(toPage(view, {1, 1, 0}), {400 + 8 * 12, 300 + 2 * 12, 0});
  EXPECT_EQ(view.localToPageScale(), 24);
  double right[3];
  view.getViewVectors(right, nullptr, nullptr);
  expectNear(XYZ(right), {-1, 0, 0});
  EXPECT_TRUE(view.getMirror());
  view.appendLocalTrf(Trf(XYZ(1, 0, 0)));
  // The appended move acts before placed, so (0, 1, 0) first becomes (1, 1, 0) and lands where
  // that point did. In the other order x would be 11 instead of 8.
  expectNear(toPage(view, {0, 1, 0}), {400 + 8 * 12, 300 + 2 * 12, 0});
  view.popLocalTrf(true);
  view.popLocalTrf(false);                                           // the view's own level stays
  expectNear(toPage(view, {1, 0, 0}), {412, 300, 0});
  EXPECT_FALSE(view.getMirror());
}

TEST_F(View, scalesThingsForTheScreen) {
  TestView plan(12), near(10, {0, -1, 0}, {0, 0, 1}, 50);
  struct { GView const& view; ScaleControl control; XYZ at; bool answer; double scale; } const cases[] = {
    {plan, ScaleControl_Model, {}, true, 1},
    {plan, ScaleControl_Sheet, {}, true, 1 / 12.0},
    {plan, ScaleControl_Adaptive, {}, true, std::log(1 + 1 / 12.0)},
    {plan, ScaleControl(3), {}, false, 1},
    {near, ScaleControl_Sheet, {}, true, 1 / 10.0},
    {near, ScaleControl_Sheet, {0, 50, 0}, true, 1 / 5.0},
    {near, ScaleControl_Sheet, {0, -50, 0}, false, 1},               // the eye
  };
  for (auto const& test : cases) {
    // No case expects 7, so a refused one must still have written its 1.
    double scale = 7;
    EXPECT_EQ(test.view.computeScreenScale(test.control, test.at, &scale), test.answer) << &test - cases;
    EXPECT_NEAR(scale, test.scale, 1e-12) << &test - cases;
  }
  plan.setModelSizeForAdaptiveScaling(20);                           // at most 0.05
  // log(1 + 1 / 12) is about 0.08 and exceeds the limit, so the answer is no.
  EXPECT_FALSE(plan.computeScreenScale(ScaleControl_Adaptive, {}, nullptr));
  double scale;
  // Neither level moves or scales a point, yet their controls turn the refusal above into an
  // answer.
  plan.pushLocalTrf(Trf(), 1, false, ScaleControl_Adaptive);
  plan.pushLocalTrf(Trf(), 1, false, ScaleControl_Sheet);
  EXPECT_TRUE(plan.computeScreenScale(ScaleControl_Adaptive, {}, &scale));
  EXPECT_NEAR(scale, 1 / 1152.0, 1e-12);
}
