/*
 * Exercises GView from its default state through nested transforms, perspective, broken layouts
 * and clipping. Points mostly travel from local coordinates to the page and back, and expected
 * page positions are worked out from a scale in pixels a foot plus the page centre. Pushed
 * transforms, clip planes and scales belong together, so the nesting tests check that they enter
 * and leave in step. Further tests cover pick tolerances, what elements cover on the page,
 * copying, debug modes and moving curves along normals.
 */
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Traversal/LinearInterpolationOfNormals.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "GraphUtil/Views/GViewPageClipper.h"
#include "examples/house/views/ClipPlanes.h"
#include "gensrc/DebugModes.h"
#include "platform/gdi/Rect.h"
#include "platform/geometry/Outline.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestView.h"
#include <cmath>

namespace {

class View : public HostTest {
protected:
  static void expectNear(XYZ const& a, XYZ const& b) {
    EXPECT_TRUE((a - b).length() < 1e-9) << a.x << ' ' << a.y << ' ' << a.z;
  }
  // Takes p by value and converts it in place, so input and output are the same buffer here and
  // the caller's point is untouched.
  static XYZ toPage(GView const& view, XYZ p) {
    view.localToPage(p.data(), p.data());
    return p;
  }
  static XYZ toLocal(GView const& view, XYZ p) {
    view.pageToLocal(p.data(), p.data());
    return p;
  }
  static void expectNear(Outline const& box, XYZ const& low, XYZ const& high) {
    expectNear(box[0], low);
    expectNear(box[1], high);
  }
};

// A plan at 1:96 on 800 x 600 pixels of 96 dpi, that is 12 pixels a foot
class PlanView : public GView {
public:
  // The two scales multiply: 1/96 from model to sheet and 1152 page units for a foot of the sheet
  // make 12 a foot. The combined transform is set last, after the parts it depends on.
  PlanView() {
    setProjectionMethodType(Projection_Parallel);
    viewParameters().setGlobalToViewFrameParams(Trf(), 1.0 / 96);
    viewParameters().setProjToPageTrf(Trf(XYZ(1152, 0, 0), XYZ(0, 1152, 0), XYZ(0, 0, 1152), XYZ(400, -300, 0)));
    viewParameters().setProjToPageScale(1152);
    setPageToMMScale(25.4 / 96);
    double const low[3] = {0, -600, 0}, high[3] = {800, 0, 0};
    setPageRect(low, high);
    setCombinedTrf();
  }
};

Owner<GElement> elementWithBox(XYZ const& low, XYZ const& high, ObjectType type = ObjType_Model) {
  Owner<GElement> element(new GElement);
  element->setObjectType(type);
  double const box[2][3] = {{low.x, low.y, low.z}, {high.x, high.y, high.z}};
  element->setBBox(box);
  return element;
}

}

TEST_F(View, IsTheIdentityAtFirst) {
  GView const view;
  expectNear(toPage(view, {1, 2, 3}), {1, 2, 3});
  EXPECT_EQ(view.localToPageScale(), 1);
  // A page unit starts out as a millimetre, and a foot has 304.8 of them. PlanView makes it
  // 25.4/96 mm, which turns the same foot into 1152.
  EXPECT_EQ(view.screenFtToPageScale(), 304.8);
}

TEST_F(View, OfAPlanKnowsItsScales) {
  PlanView const view;
  // 400 + 10 * 12 = 520 and -300 + 5 * 12 = -240.
  expectNear(toPage(view, {10, 5, 0}), {520, -240, 0});
  double low[3], high[3];
  view.getLocalRect(low, high);
  expectNear(XYZ(low), {-400 / 12.0, -25, 0});
  expectNear(XYZ(high), {400 / 12.0, 25, 0});
  EXPECT_NEAR(view.localToPageScale(), 12, 1e-12);
  EXPECT_NEAR(view.screenFtToPageScale(), 1152, 1e-9);
  // 2 / (25.4 / 96) = 7.559 page units; divided by 12 a foot, that gives the local and global
  // tolerances below.
  EXPECT_NEAR(view.getPagePickEps(), 7.559, 1e-3);  // 2 mm
  EXPECT_NEAR(view.getLocalPickEps(nullptr, nullptr), 7.559 / 12, 1e-4);
  EXPECT_NEAR(view.getGlobalPickEps({1, 2, 3}, nullptr), 7.559 / 12, 1e-4);
}

TEST_F(View, TakesPointsToThePageAndBack) {
  // These views have the page centre at (400, 300). The near one has its eye 50 feet from the
  // projection plane y = 0, at y = -50, and shows 10 pixels a foot in that plane.
  TestView const plan(12), front(10, {0, -1, 0}, {0, 0, 1}), near(10, {0, -1, 0}, {0, 0, 1}, 50);
  expectNear(toPage(plan, {10, -20, 5}), {520, 60, 60});
  expectNear(toPage(front, {3, 7, 4}), {430, 340, -70});
  XYZ const beside = toPage(near, {3, 0, 4}), behind = toPage(near, {3, 50, 4});
  // Depth is left out of the comparison, as it does not follow the simple scale in perspective.
  expectNear({beside.x, beside.y, 0}, {430, 340, 0});
  expectNear({behind.x, behind.y, 0}, {415, 320, 0});  // twice as far away
  for (GView const* view :
       {static_cast<GView const*>(&plan), static_cast<GView const*>(&front), static_cast<GView const*>(&near)})
    expectNear(toLocal(*view, toPage(*view, {3, 7, 4})), {3, 7, 4});

  double right[3], up[3], dir[3], at[3] = {0, -20, 0};
  front.getViewVectors(right, up, dir);
  expectNear(XYZ(right), {1, 0, 0});
  expectNear(XYZ(up), {0, 0, 1});
  expectNear(XYZ(dir), {0, -1, 0});
  near.getViewDirOrLocalEyePos(dir);
  expectNear(XYZ(dir), {0, -50, 0});
  // Input and output are the same array, still holding the eye position from the call before. No
  // direction leads from the eye to itself, so a fixed one comes back.
  near.getViewDirThruPointInLocalCoords(dir, dir);
  expectNear(XYZ(dir), {1, 0, 0});  // the eye itself
  // From y = -20 the eye is further along -y, so the direction runs from the point towards the
  // eye.
  near.getViewDirThruPointInLocalCoords(at, dir);
  expectNear(XYZ(dir), {0, -1, 0});
}

TEST_F(View, KnowsWhatABoxCoversOnATurnedSheet) {
  TestView view(12);
  view.turnOnSheet(0.7);
  Outline const wall({-9, -1, 0}, {9, 1, 0});
  Outline page, corners;
  view.localToPage(wall, &page);
  // Turned by 0.7, two opposite corners no longer span the page box, so all eight are taken to the
  // page for comparison.
  for (int i = 0; i < 8; ++i) corners.addPoint(toPage(view, wall.getCorner(i)).data());
  expectNear(page, corners[0], corners[1]);
}

TEST_F(View, FollowsBrokenLayouts) {
  TestView view(1152);  // a foot of the model is one of the sheet
  ViewLayout layout;
  for (double shift : {0.0, -3.0}) {
    // The first part covers x from 0 to 1 and stays; the second covers 5 to 6 and moves left by 3.
    layout.regions.emplace_back();
    layout.regions.back().part.addPoint(UV(shift ? 5 : 0, 0).data());
    layout.regions.back().part.addPoint(UV(shift ? 6 : 1, 1).data());
    layout.regions.back().shift = UV(shift, 0);
  }
  view.setViewLayout(layout);
  // With the region index the view starts with, the shift of the second part is not applied.
  expectNear(toPage(view, {5, 0, 0}), {400 + 5 * 1152, 300, 0});
  // With -1 the region follows from the point itself: 5 lies in the second part and lands at 5 - 3
  // = 2. The way back has to undo the same shift.
  view.setViewRegionIndex(-1);
  expectNear(toPage(view, {5, 0, 0}), {400 + 2 * 1152, 300, 0});
  expectNear(toLocal(view, {400 + 2 * 1152, 300, 0}), {5, 0, 0});
  Outline page;
  view.localToPage(Outline({5.25, 0, 0}, {5.75, 1, 0}), &page);
  expectNear(page, {400 + 2.25 * 1152, 300, 0}, {400 + 2.75 * 1152, 300 + 1152, 0});
}

TEST_F(View, EntersNestedCoordinates) {
  TestView view(12);
  Trf placed;  // mirrored, doubled and moved
  placed.setColumn(0, {-2, 0, 0});
  placed.setColumn(1, {0, 2, 0});
  placed.setColumn(2, {0, 0, 2});
  placed.setTranslation({10, 0, 0});
  // Scale and mirroring are passed beside the transform and have to agree with it: columns of
  // length 2, the first one reversed.
  view.pushLocalTrf(placed, 2, true, ScaleControl_Sheet);
  // x becomes 10 - 2 * 1 = 8 and y becomes 2 before the view's 12 pixels a foot apply.
  expectNear(toPage(view, {1, 1, 0}), {400 + 8 * 12, 300 + 2 * 12, 0});
  EXPECT_EQ(view.localToPageScale(), 24);
  double right[3];
  view.getViewVectors(right, nullptr, nullptr);
  expectNear(XYZ(right), {-1, 0, 0});
  EXPECT_TRUE(view.getMirror());
  // Changes the current level instead of adding one, so the first pop below removes it together
  // with placed. Local (0, 1, 0) now stands where (1, 1, 0) was.
  view.appendLocalTrf(Trf(XYZ(1, 0, 0)));
  expectNear(toPage(view, {0, 1, 0}), {400 + 8 * 12, 300 + 2 * 12, 0});
  view.popLocalTrf(true);
  view.popLocalTrf(false);  // the view's own level stays
  expectNear(toPage(view, {1, 0, 0}), {412, 300, 0});
  EXPECT_FALSE(view.getMirror());
}

TEST_F(View, ScalesThingsForTheScreen) {
  TestView plan(12), near(10, {0, -1, 0}, {0, 0, 1}, 50);
  struct {
    GView const& view;
    ScaleControl control;
    XYZ at;
    bool answer;
    double scale;
  } const cases[] = {
      {plan, ScaleControl_Model, {}, true, 1},
      {plan, ScaleControl_Sheet, {}, true, 1 / 12.0},
      {plan, ScaleControl_Adaptive, {}, true, std::log(1 + 1 / 12.0)},
      {plan, ScaleControl(3), {}, false, 1},
      {near, ScaleControl_Sheet, {}, true, 1 / 10.0},
      {near, ScaleControl_Sheet, {0, 50, 0}, true, 1 / 5.0},
      {near, ScaleControl_Sheet, {0, -50, 0}, false, 1},  // the eye
  };
  for (auto const& test : cases) {
    // Starts at a value no case expects, which shows that 1 is written even where the answer is
    // false.
    double scale = 7;
    EXPECT_EQ(test.view.computeScreenScale(test.control, test.at, &scale), test.answer) << &test - cases;
    EXPECT_NEAR(scale, test.scale, 1e-12) << &test - cases;
  }
  plan.setModelSizeForAdaptiveScaling(20);  // at most 0.05
  EXPECT_FALSE(plan.computeScreenScale(ScaleControl_Adaptive, {}, nullptr));
  double scale;
  // Both levels have an identity transform and scale 1, so geometry stays as it was and just their
  // scale controls can matter.
  plan.pushLocalTrf(Trf(), 1, false, ScaleControl_Adaptive);
  plan.pushLocalTrf(Trf(), 1, false, ScaleControl_Sheet);
  EXPECT_TRUE(plan.computeScreenScale(ScaleControl_Adaptive, {}, &scale));
  EXPECT_NEAR(scale, 1 / 1152.0, 1e-12);
}

TEST_F(View, PicksByWhatIsSeen) {
  TestView near(10, {0, -1, 0}, {0, 0, 1}, 50);
  double const eps = near.getPagePickEps();
  XYZ const farAway(0, 50, 0), up(0, 0, 1);
  // At y = 50 the point is 100 from the eye, twice as far as the projection plane, so a foot is 5
  // pixels instead of 10.
  EXPECT_NEAR(near.getGlobalPickEps(farAway, &up), eps / 5, 1e-9);
  EXPECT_NEAR(near.getLocalPickEps(&farAway, nullptr), eps / 5, 1e-9);
  Trf turned;  // to the right is up in here, 1 is 2 outside
  turned.setToRotation({0, 1, 0}, M_PI / 2);
  turned.scaleLeft(2);
  near.pushLocalTrf(turned, 2, false, ScaleControl_Model);
  EXPECT_NEAR(near.getGlobalPickEps(farAway, nullptr), eps / 5, 1e-9);
  XYZ const local = near.getGlobalToLocalTrf().transformPoint(farAway);
  // One local unit is 2 outside and therefore 10 pixels here, which halves the local tolerance
  // while the global one stays.
  EXPECT_NEAR(near.getLocalPickEps(&local, nullptr), eps / 10, 1e-9);
}

TEST_F(View, FindsWhatElementsCoverOnThePage) {
  PlanView plan;
  Owner<GElement> const element = elementWithBox({-1, -2, 0}, {3, 4, 10}),
                        outside = elementWithBox({100, 0, 0}, {101, 1, 1}), empty(new GElement);
  Outline page;
  EXPECT_FALSE(plan.getPageOutline(empty.get(), &page));
  EXPECT_FALSE(plan.getPageOutline(nullptr, &page));
  ASSERT_TRUE(plan.getPageOutline(element.get(), &page));
  // x from 400 - 12 to 400 + 36, y from -300 - 24 to -300 + 48, and depth 10 * 12.
  expectNear(page, {388, -324, 0}, {436, -252, 120});
  ASSERT_TRUE(plan.getPageOutline(outside.get(), &page));  // added
  expectNear(page, {388, -324, 0}, {1612, -252, 120});

  // Unlike getPageOutline, which adds to the box, localToPage replaces it: page is filled on entry
  // and must end up empty.
  for (GView const& view : {GView(plan), GView(TestView(10, {0, -1, 0}, {0, 0, 1}, 50))}) {
    view.localToPage(Outline(), &page);
    EXPECT_FALSE(page.isNonEmpty());
  }

  CRect rect;
  // No clip rectangle has been set yet, so there is nothing to clip against.
  EXPECT_FALSE(plan.getPageClippedRect(element.get(), rect));
  plan.setCurPageClipRect({400.5, -600, 800, 0});
  ASSERT_TRUE(plan.getPageClippedRect(element.get(), rect));
  // The left side is cut to 400.5, rounded down to 400, and then each side moves out by one pixel:
  // 399, -325, 437, -251.
  EXPECT_EQ(rect, (CRect{399, -325, 437, -251}));
  // The answer is true although the element lies right of the clip rectangle: callers have to look
  // for an empty rectangle too.
  ASSERT_TRUE(plan.getPageClippedRect(outside.get(), rect));
  EXPECT_TRUE(rect.IsRectEmpty());

  // The section box takes model graphics away, but not details.
  Arr<double[3]> const planes = ClipPlanes::box({50, -50, -50}, {150, 50, 50});
  plan.setModelClipper(new GViewModelClipper(planes, new ClipPlanes(planes)));
  EXPECT_FALSE(plan.getPageOutline(element.get(), &page));
  EXPECT_TRUE(plan.getPageOutline(outside.get(), &page));
  EXPECT_TRUE(plan.getPageOutline(elementWithBox({0, 0, 0}, {1, 1, 1}, ObjType_Drafting).get(), &page));
  // The same element failed above with this clipper in place; being a detail is what lets it
  // through.
  element->setDetail(true);
  EXPECT_TRUE(plan.getPageOutline(element.get(), &page));
}

TEST_F(View, FindsTheExtremesOfTheCornersInParallelViews) {
  // The infinite x of the last box meets nonzero coefficients alone, so no zero times infinity
  // turns a sum into NaN, which would never compare equal.
  Trf4 const turned = Trf({0.36, 0.48, -0.8}, {-0.8, 0.6, 0}, {0.48, 0.64, 0.6}, {1e3 / 3, -7, 0.1});
  for (Outline const& from : {Outline({0.1, 0.2, 0.3}, {1e5 / 3, 0.7, 11}), Outline({-5.3, 1, 2}, {-5.3, 1, 2}),
                              Outline({-HUGE_VAL, 0, 0}, {1, 1, 1})}) {
    Outline corners, box = from;
    for (int i = 0; i < 8; ++i) corners.addPoint(turned.transformPoint(from.getCorner(i)).data());
    // Exact equality means the fast way has to round just like transforming the eight corners one
    // by one.
    GView::transformOrthoOutlineFromGlobalToProjFast(turned, box);
    for (int side : {0, 1}) EXPECT_EQ(box[side], corners[side]);  // to the last bit
  }
}

TEST_F(View, CutsBoxesAtTheProjectionPlane) {
  TestView view(10, {0, -1, 0}, {0, 0, 1}, 50);  // the plane is y = 0
  Outline page;
  // Cut at y = 0, x = 1 lands at 410. At y = -10, 40 from the eye, the scale would be 12.5 and the
  // edge 412.5.
  view.localToPage(Outline({-1, -10, 0}, {1, 50, 2}), &page);  // nearer than the plane it would look larger
  expectNear({page[0].x, page[0].y, 0}, {390, 300, 0});
  expectNear({page[1].x, page[1].y, 0}, {410, 320, 0});
  view.localToPage(Outline({-1, -10, 0}, {1, -1, 2}), &page);
  EXPECT_FALSE(page.isNonEmpty());
  EXPECT_FALSE(view.getPageOutline(elementWithBox({-1, -10, 0}, {1, -1, 2}).get(), &page));

  Owner<GElement> const farAway = elementWithBox({-1, 49, -1}, {1, 51, 1});
  view.setTesselationScale(farAway.get());
  // 5 is the scale at the middle of the box, 100 from the eye; its near face at y = 49 would give
  // 500 / 99, about 5.05.
  EXPECT_NEAR(view.getLocalToPixelScale(), 5, 1e-9);
  // The element lies wholly before the projection plane, so nothing of it is seen and the scale
  // goes back to 1.
  view.setTesselationScale(elementWithBox({0, -2, 0}, {0, -1, 0}).get());
  EXPECT_EQ(view.getTesselationScale(), 1);
  EXPECT_EQ(PlanView().getOutlineTesselationScale(Outline({0, 0, 0}, {1, 1, -50})), 1);

  Outline box({0, 0, 0}, {1, 1, 1});
  // Without a projection type the box is emptied rather than left untransformed, and an assertion
  // is reported.
  GView::transformOutlineFromGlobalToProjFast(Projection_None, XYZ().data(), XYZ().data(), Trf4(), box);
  EXPECT_FALSE(box.isNonEmpty());
  EXPECT_NE(host.takeReports().find("Assertion failed"), std::string::npos);
}

TEST_F(View, TakesClipPlanesAlong) {
  PlanView view;
  Arr<double[3]> planes;
  // A plane takes two entries, a point on it and then its direction, so entry 0 is the point that
  // clipsAt reads.
  std::copy_n(XYZ(10, 0, 0).data(), 3, *planes.extend());
  std::copy_n(XYZ(1, 0, 0).data(), 3, *planes.extend());
  view.setModelClipper(new GViewModelClipper(planes, new ClipPlanes(planes)));
  auto const clipsAt = [&] { return XYZ(view.getModelClipper()->getClipPlanes()[0]).x; };
  // Planes are kept in local coordinates: moving the origin by 4 brings the plane from 10 to 6,
  // and the next steps to 5 and 4.
  view.pushLocalTrf(Trf(XYZ(4, 0, 0)), 1, false, ScaleControl_Model);
  EXPECT_EQ(clipsAt(), 6);
  view.appendLocalTrf(Trf(XYZ(1, 0, 0)));
  EXPECT_EQ(clipsAt(), 5);
  view.pushLocalTrf(Trf(XYZ(1, 0, 0)), 1, false, ScaleControl_Model);
  EXPECT_EQ(clipsAt(), 4);

  GView const copy = view;  // goes on by itself, where the view is
  view.popLocalTrf(false);
  EXPECT_EQ(clipsAt(), 5);
  view.popLocalTrf(false);
  EXPECT_EQ(clipsAt(), 10);
  EXPECT_EQ(XYZ(copy.getModelClipper()->getClipPlanes()[0]).x, 4);
  // Frustum planes do not follow the nesting; they stay at 10 while the clip planes are at 4.
  EXPECT_EQ(XYZ(copy.getModelClipper()->getFrustumPlanes()[0]).x, 10);
  // The copy keeps all three moves, 4 + 1 + 1 = 6 feet, though the view has popped its levels
  // since.
  expectNear(toPage(copy, {0, 0, 0}), {400 + 6 * 12, -300, 0});

  // Ownership passes to the caller and the view is left without a clipper.
  Owner<GViewModelClipper> const clipper = view.acquireModelClipper();
  EXPECT_EQ(view.getModelClipper(), nullptr);
  view.setModelClipper(new GViewModelClipper(*clipper));
  // The view already owns this clipper; taking it a second time would lead to deleting it twice,
  // so it throws.
  EXPECT_THROW(view.setModelClipper(view.getModelClipperForWrite()), DualOwnership);
}

TEST_F(View, CopiesItsPageRectangles) {
  PlanView view;
  GView const plain = view;
  // A view without a clip rectangle returns an empty one and not null, so test isNonEmpty rather
  // than the pointer.
  ASSERT_NE(plain.getCurPageClipRect(), nullptr);
  EXPECT_FALSE(plain.getCurPageClipRect()->isNonEmpty());
  EXPECT_FALSE(plain.getPageClipper()->getDisplayClipRect()->isNonEmpty());
  view.setCurPageClipRect({1, 2, 3, 4});
  view.getPageClipperForWrite()->addPageClipRect({5, 6, 7, 8});
  GView const copy = view;
  // Changed after copying, to show that the copy has rectangles of its own.
  view.setCurPageClipRect({0, 0, 0, 0});
  EXPECT_EQ(copy.getCurPageClipRect()->xMax, 3);
  EXPECT_EQ(copy.getPageClipper()->getAllPageClipRects()[0]->yMax, 8);
}

TEST_F(View, AllocatesNothingWhileItDraws) {
  PlanView view;
  auto const nest = [&] {
    for (int i = 0; i < 3; ++i) view.pushLocalTrf(Trf(XYZ(1, 0, 0)), 1, false, ScaleControl_Model);
    toLocal(view, toPage(view, {1, 2, 3}));
    for (int i = 0; i < 3; ++i) view.popLocalTrf(false);
  };
  // The first run may allocate while storage grows to three levels; the second needs the same
  // depth and must find it there.
  nest();
  EXPECT_EQ(gfx::countAllocations(nest), 0u);
}

TEST_F(View, ValidatesNestedTransforms) {
  Trf doubled, uneven;
  // Scaling by -2 along three axes gives the size 2 and, since an odd number of axes is reversed,
  // a mirror image.
  doubled.scaleLeft(-2);
  uneven.setColumn(0, {2, 0, 0});
  double scale;
  bool mirrored;
  EXPECT_TRUE(GView::validateTrf(doubled, true, &scale, &mirrored));
  EXPECT_EQ(scale, 2);
  EXPECT_TRUE(mirrored);
  // The second argument decides whether scaling is allowed: the same transform is refused without
  // it, while a plain move passes.
  EXPECT_FALSE(GView::validateTrf(doubled, false, &scale, &mirrored));
  // Just one axis is stretched, so no single scale describes the transform, whatever is allowed.
  EXPECT_FALSE(GView::validateTrf(uneven, true, &scale, &mirrored));
  EXPECT_TRUE(GView::validateTrf(Trf(XYZ(1, 2, 3)), false, &scale, &mirrored));
}

TEST_F(View, SaysWhichCommandsWorkInPerspective) {
  using namespace DebugModes;
  // Each bit stands for one mode, so the 8 runs cover every combination. Editing is refused in one
  // of them, modes = 2, where valid commands are disabled and neither other mode is on.
  for (int modes = 0; modes < 8; ++modes) {
    bool const all = modes & 1, notValid = modes & 2, editing = modes & 4;
    EnableAllCommandsInPerspective.set(all);
    DisableValidCommandsInPerspective.set(notValid);
    EnableEditingInPerspective.set(editing);
    EXPECT_EQ(enableWorkInPerspective(), all);
    EXPECT_EQ(enableValidWorkInPerspective(), !notValid);
    EXPECT_EQ(enableEditingInPerspective(), all || !notValid || editing);
  }
}

TEST_F(View, MovesCurvesOffTheirFaces) {
  LinearInterpolationOfNormals const normals({0, 10}, {XYZ(0, 0, 1), XYZ(0, 0, -1)});
  Arr<double[3]> points;
  points.extend(3);
  double const params[2] = {0, 4};
  PlanView const plan;  // a page unit is 1/12 foot
  // The offsets add up, as the same points go through all three calls: one page unit, then two.
  offsetPointsAlongNormals(&normals, &plan, params, &points);
  for (auto const& p : points) expectNear(XYZ(p), {0, 0, 1 / 12.0});
  double const behind[2] = {6, 10};  // these normals point away from the viewer, the first one is missing
  offsetPointsAlongNormals(&normals, &plan, behind, &points);
  for (auto const& p : points) expectNear(XYZ(p), {0, 0, 2 / 12.0});
  double const across[2] = {0, 10};
  // At parameter 5 the opposite normals cancel out. The first point has already moved to 3/12 by
  // then and is not put back, while the last stays at 2/12.
  offsetPointsAlongNormals(&normals, &plan, across, &points);  // no normal in the middle: the rest stays
  expectNear(XYZ(points[0]), {0, 0, 3 / 12.0});
  expectNear(XYZ(points[2]), {0, 0, 2 / 12.0});
}
