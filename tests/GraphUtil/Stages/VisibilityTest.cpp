/*
 * Checks which boxes GStage finds visible in a viewport of 800 by 600 pixels, and what it says
 * about drawing them: inside, as a box or point, without faces. The fixture makes an element from
 * two corners, keeps it alive and gathers the out-parameters of a GStage call in a Findings. Tests
 * with the plan view have numbers that can be worked out by hand; several change the viewport or
 * options step by step, so the order of their lines matters. The last test compares two settings
 * of the same random view and so needs no expected values.
 */
#include "GraphUtil/Stages/GStage.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "examples/house/views/ClipPlanes.h"
#include "gensrc/DebugModes.h"
#include "platform/geometry/Outline2d.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestDisplay.h"
#include "tests/support/TestPlan.h"
#include "tests/support/TestView.h"
#include <random>
#include <tuple>

// A foot is 12 pixels; the page reaches from (0, 0) to (66.7, -50).
class VisibilityTest : public HostTest {
protected:
  struct Findings {
    bool isVisible = false, isInside = false, drawBBox = false, drawPoint = false, dropFaces = false, drawLine = false;
    bool drawsAgain = false;  // when the view stands still
    unsigned maxDim = 0;
    Outline2d outline;
    // The outline is left out of the comparison, because the overload that works as a stage does
    // passes null for it.
    bool operator==(Findings const& o) const {
      auto const all = [](Findings const& f) {
        return std::tuple(f.isVisible, f.isInside, f.drawBBox, f.drawPoint, f.dropFaces, f.drawLine, f.drawsAgain,
                          f.maxDim);
      };
      return all(*this) == all(o);
    }
  };
  // The raw pointer goes to m_elements, which owns the element as long as the fixture lives, so
  // callers may drop the holder earlier.
  GRepHolder addBox(XYZ const& lower, XYZ const& upper, int tag = 1, ObjectType type = ObjType_Model) {
    GElement* const element = new GElement;
    double const box[2][3] = {{lower.x, lower.y, lower.z}, {upper.x, upper.y, upper.z}};
    element->setBBox(box);
    element->setObjectType(type);
    element->setTag(tag);
    m_elements.append(Owner<GElement>(element));
    return GRepHolder(element);
  }
  // testGRep answers whether to reject the element, hence the negation; getGRepVisible in the
  // other overload answers the opposite.
  Findings test(GRepHolder const& record, GDisplayManager* display = nullptr) {
    Findings f;
    f.isVisible = !GStage::testGRep(viewport, &view, record, true, &f.outline, &f.isInside, &f.drawBBox, &f.drawPoint,
                                    &f.dropFaces, &f.drawLine, &f.maxDim, display);
    return f;
  }
  Findings test(GView const& from, GRep const* element, GDisplayManager* display) {  // as a stage does
    Findings f;
    f.isVisible = GStage::getGRepVisible(viewport, &from, element, false, nullptr, &f.isInside, &f.drawBBox,
                                         &f.drawPoint, &f.dropFaces, &f.drawLine, &f.maxDim, display);
    // Reading the flag and clearing it lets the next call on this display start from false.
    // Otherwise one dropped element would mark those that follow. The display must not be null
    // here.
    f.drawsAgain = display->getManipModeDrawing();
    display->setManipModeDrawing(false);
    return f;
  }
  bool isVisible(XYZ const& lower, XYZ const& upper) { return test(addBox(lower, upper)).isVisible; }

  // The viewport takes the addresses of canvas and view, so both are declared before it: they are
  // built earlier and destroyed later.
  TestPlanView view;
  GContextCanvasInfo canvas{nullptr, 800, 600, CRect(0, 0, 800, 600)};
  GContextViewportInfo viewport{&canvas, CRect(0, 0, 800, 600), &view};
private:
  OwnerArr<GElement> m_elements;
};

TEST_F(VisibilityTest, FollowsFromTheBoundingBox) {
  // Sizes become pixels by the factor 12: 0.04 is 0.48 pixels and gives nothing, 0.12 is 1.44 and
  // gives box and point, 0.2 is 2.4 and gives the box alone. A box without extent isn't rejected
  // as small, and stays visible even 46.8 pixels left of the page.
  struct {
    char const* what;
    XYZ lower, upper;
    std::string expected;
  } const cases[] = {
      {"in the middle", {10, -20, 0}, {20, -10, 9}, "visible inside"},
      {"across the border", {-1, -20, 0}, {5, -10, 9}, "visible"},
      {"touches the border", {-1, -20, 0}, {0, -10, 9}, "visible"},
      {"only its lines reach it", {-5, -20, 0}, {-0.2, -10, 9}, "visible"},
      {"beside it", {-8, -20, 0}, {-5, -10, 9}, ""},
      {"a symbol whose place lies beside it", {-3.9, -20, 0}, {-3.9, -20, 0}, "visible"},
      {"half a pixel", {10, -20, 0}, {10.04, -19.96, 0}, ""},
      {"one and a half", {10, -20, 0}, {10.12, -19.88, 0}, "visible inside box point"},
      {"two and a half", {10, -20, 0}, {10.2, -19.8, 0}, "visible inside box"},
      {"a point", {10, -20, 0}, {10, -20, 0}, "visible inside"},
      {"a sheet of paper", {10, -20, 0}, {10.02, -10, 0}, "visible inside without faces"},
  };
  for (auto const& [what, lower, upper, expected] : cases) {
    Findings const f = test(addBox(lower, upper));
    std::string found;
    // The other flags count only for a visible element, so a hidden one yields an empty string
    // whatever else was written.
    for (auto const& [is, word] : {std::pair(f.isVisible, "visible"),
                                   {f.isInside, "inside"},
                                   {f.drawBBox, "box"},
                                   {f.drawPoint, "point"},
                                   {f.dropFaces, "without faces"},
                                   {f.drawLine, "line"}})
      if (is && (f.isVisible || word == std::string("visible")))
        found += (found.empty() ? "" : " ") + std::string(word);
    EXPECT_EQ(found, expected) << what;
  }
  // Both boxes lie off the page, 60 pixels to its left and 72 below it. A model box with the first
  // one's x range is hidden in the table above.
  for (auto const& [lower, upper] : {std::pair(XYZ(-8, -20, 0), XYZ(-5, -20, 9)), {XYZ(0, -56, 0), XYZ(40, -56, 12)}})
    EXPECT_TRUE(test(addBox(lower, upper, 1, ObjType_Drafting)).isVisible)
        << "texts are drawn at their full size, however they lie";
  Findings const wall = test(addBox({10, -20, 0}, {10.02, -10, 30}));
  EXPECT_EQ(wall.maxDim, 1u);  // seen from above its height doesn't count
  // The outline is in pixels, with y falling from 0 at the top: -20 * 12 = -240.
  EXPECT_NEAR(wall.outline.yMin, -240, 1e-9);
  EXPECT_NEAR(wall.outline.yMax, -120, 1e-9);
}

TEST_F(VisibilityTest, LeavesSmallThingsAloneWhenAskedTo) {
  GRepHolder const small = addBox({10, -20, 0}, {10.04, -19.96, 0});
  viewport.setUseSizeRejection(false);
  Findings const f = test(small);
  EXPECT_TRUE(f.isVisible);
  EXPECT_FALSE(f.drawBBox || f.drawPoint || f.dropFaces);
  viewport.setUseSizeRejection(true);
  g_drawVerySmallObjects = 1;
  EXPECT_TRUE(test(small).isVisible);
  // Setting this back hides the box again, so the last check depends on the drawing algorithm
  // alone.
  g_drawVerySmallObjects = 0;
  EXPECT_FALSE(test(small).isVisible);
  viewport.setDrawingAlgorithm(DA_AllVisible);
  EXPECT_TRUE(test(small).isVisible);
}

TEST_F(VisibilityTest, DependsOnNothingThatWasDrawnBefore) {
  GRepHolder const wall = addBox({10, -20, 0}, {10.25, -10, 0});  // three pixels thick
  view.setTesselationScale(0.01);                                 // of an element far away
  EXPECT_FALSE(test(wall).dropFaces);
}

// The two boxes differ only in their tags, 20 and 21, so it is the tag that decides which one is
// left out.
TEST_F(VisibilityTest, LeavesOutMoreWhileTheViewMoves) {
  // three pixels
  GRepHolder const kept = addBox({10, -20, 0}, {10.25, -19.75, 0}, 20),
                   dropped = addBox({10, -20, 0}, {10.25, -19.75, 0}, 21);
  TestDisplay display;
  EXPECT_TRUE(test(dropped, &display).isVisible);
  EXPECT_FALSE(display.getManipModeDrawing());
  display.setManipModeOptimization(true);
  EXPECT_FALSE(test(dropped, &display).isVisible);
  EXPECT_TRUE(display.getManipModeDrawing());  // draw again when it stands still
  EXPECT_TRUE(test(kept, &display).isVisible);
  DebugModes::GfxDrawSmallObjectsInManipMode.set(true);
  EXPECT_TRUE(test(dropped, &display).isVisible);
}

TEST_F(VisibilityTest, EndsAtTheCropRegion) {
  // The region is in pixels. Its diagonal runs from (0, 0) to (600, -600), so a point is inside
  // when y <= -x: (10, -30) is, (30, -20) is not.
  Arr<UV> triangle;
  // below the diagonal
  for (auto const& [u, v] : {std::pair(0.0, 0.0), {0.0, -600.0}, {600.0, -600.0}}) triangle.append(UV(u, v));
  viewport.setNonRectCropRegion(triangle);
  EXPECT_TRUE(isVisible({10, -30, 0}, {11, -29, 0}));  // a whole element inside
  EXPECT_FALSE(isVisible({30, -20, 0}, {31, -19, 0}));
  EXPECT_TRUE(isVisible({29.5, -31, 0}, {30.5, -29, 0}));  // on the diagonal
  EXPECT_TRUE(isVisible({1, -49, 0}, {49, -1, 0}));        // around it
  // The crop region doesn't hide elements of this layer: the same box was hidden just before.
  viewport.setSiftLayer(SL_ModelAnnotation);
  EXPECT_TRUE(isVisible({30, -20, 0}, {31, -19, 0}));
}

TEST_F(VisibilityTest, ReachesAsFarAsTheShadow) {
  viewport.setDrawingAlgorithm(DA_GroundAndSun);
  SolarCalculatorImpl sun;
  sun.setSunDirection({std::sqrt(0.5), 0, -std::sqrt(0.5)});  // from the left, 45 degrees
  viewport.setSolarInformation(sun);
  // At 45 degrees a shadow is as long as the box is high. From x = -7 a height of 8 reaches x = 1,
  // on the page; a height of 2 ends at -5, beside it.
  EXPECT_TRUE(isVisible({-12, -20, 0}, {-7, -10, 8}));
  EXPECT_FALSE(isVisible({-12, -20, 0}, {-7, -10, 2}));
  EXPECT_FALSE(isVisible({10, -20, -8}, {20, -10, -4}));  // under the ground
}

TEST_F(VisibilityTest, OfElementsThatAreDrawnTogether) {
  GRepHolder const near = addBox({10, -20, 0}, {20, -10, 9}), far = addBox({-10, -20, 0}, {-5, -10, 9});
  GRepHolder group(near.getGRep());
  group.getConsolidatedGReps() = {far, near};
  // One visible member makes the group visible, but a member outside the page keeps it from being
  // inside.
  EXPECT_TRUE(test(group).isVisible);
  EXPECT_FALSE(test(group).isInside);
  group.getConsolidatedGReps() = {far, far};
  // The group was made from the visible near, yet only its consolidated members count.
  EXPECT_FALSE(test(group).isVisible);
  getOptionsForWrite().gRepRejectDepthPixels = 2;
  group.getConsolidatedGReps() = {near, addBox({30, -20, 0}, {30.1, -10, 0})};  // too thin to be drawn
  // The thin member still widens the outline: 30.1 * 12 = 361.2, where near alone would end at
  // 240.
  EXPECT_NEAR(test(group).outline.xMax, 361.2, 1e-9);

  Arr<GRepHolder> found;
  Arr<Outline2d> outlines;
  // The element off the page and the empty holder drop out, while the duplicate stays. Outlines
  // keep the same index as the elements found.
  EXPECT_EQ(GStage::clipGRepsArray(viewport, {near, far, GRepHolder(), near}, false, &found, &outlines), 2);
  EXPECT_EQ(found.size(), 2);
  EXPECT_TRUE(found[1].getInside());
  EXPECT_NEAR(outlines[1].xMax, 240, 1e-9);
  group.getConsolidatedGReps() = {near};
  // An element that passes on its own above yields nothing as a consolidated member here. The list
  // of outlines may be null.
  EXPECT_EQ(GStage::clipGRepsArray(viewport, {group}, false, &found, nullptr), 0);
}

// Most elements are judged by an estimate. The same view takes the long way when it may be broken.
TEST_F(VisibilityTest, NeedsNoExactRectangleForMostElements) {
  std::mt19937 random(1);
  auto const pick = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
  auto const pickPoint = [&](double size) { return XYZ(pick(-size, size), pick(-size, size), pick(-size, size)); };
  TestDisplay display;
  int numHidden = 0, numSmall = 0, numInside = 0, numCut = 0;
  for (int i = 0; i < 300; ++i) {
    // i % 10 == 3 holds only for odd i, so each perspective view is a turned one too.
    bool const isTurned = i % 2, isPerspective = i % 10 == 3;
    // With a power of two, 0.5 / scale is exact in binary, so the corners below can lie exactly on
    // the grid.
    double const scale = std::exp2(int(pick(-3, 8)));
    TestView quick(scale, isTurned ? pickPoint(1) : XYZ(0, 0, 1), isTurned ? pickPoint(1) : XYZ(0, 1, 0),
                   isPerspective ? pick(10, 100) : 0);
    if (i % 7 == 0) quick.turnOnSheet(pick(0, 7));
    if (i % 3 == 0)
      quick.setModelClipper(new GViewModelClipper({}, new ClipPlanes(ClipPlanes::box({-9, -9, -9}, {9, 9, 9}))));
    if (i % 5 == 0) {
      Trf place;
      place.setToRotation(pickPoint(1), pick(0, 6));
      place.setTranslation(pickPoint(i % 20 ? 10 : 1e7));
      quick.pushLocalTrf(place, 1, false, ScaleControl_Model);
    }
    // Copied after the last change to the view, so that only the region index differs.
    TestView exact = quick;
    exact.setViewRegionIndex(-1);
    display.setManipModeOptimization(i % 4 == 0);
    for (int k = 0; k < 300; ++k) {
      // corners on a grid of half a pixel: many touch the border, or are as large as a limit
      XYZ corners[2];
      quick.pageToLocal(pickPoint(1000).data(), corners[0].data());
      // In steps of half a pixel, two thirds of the boxes stay below 4 pixels, near the size
      // limits; the rest reach up to 100.
      double const grid = 0.5 / scale, size = k % 3 ? 8 : 200;
      for (int axis : {0, 1, 2}) {
        double& low = corners[0][axis];
        if (k % 2) low = std::round(low / grid) * grid;
        corners[1][axis] = low + (k % 2 ? int(pick(0, size)) * grid : pick(0, size * grid));
      }
      if (k == 0) corners[1].x = HUGE_VAL;
      // The tag k matters, since it takes part in what is left out while the view moves.
      GRep const* const element = addBox(corners[0], corners[1], k).getGRep();
      const_cast<GRep*>(element)->setObjectType(ObjType_Model);
      Findings const found = test(quick, element, &display), expected = test(exact, element, &display);
      ASSERT_EQ(found, expected) << "view " << i << ", element " << k;
      ++(!found.isVisible ? numHidden : found.drawBBox ? numSmall : found.isInside ? numInside : numCut);
    }
  }
  // Equal findings would prove little if nearly all boxes were hidden. Each of the 90,000 falls
  // into one of four groups, and none of these may be nearly empty.
  for (int number : {numHidden, numSmall, numInside, numCut}) EXPECT_GT(number, 500);
}
