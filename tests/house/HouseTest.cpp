/*
 * Draws small models as plans and as views in depth, and checks the pixels. Most tests draw the
 * same scene in two ways, such as with one thread and many, or near the origin and far from it,
 * and count the pixels that differ. Others read the colour where a known point of the model
 * appears, to tell sun from shade. The fixture's single picture is overwritten by each drawing
 * through its helpers, so pixels have to be read or copied before the next one.
 */
#include "GNodes/Curves/GLine.h"
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "GraphUtil/Display/GraphicService.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "GraphUtil/Progressive/GIncrementalDrawTask.h"
#include "examples/house/bodies/Body.h"
#include "examples/house/bodies/BodyFace.h"
#include "examples/house/model/House.h"
#include "examples/house/model/HouseBodies.h"
#include "examples/house/model/PlanDetails.h"
#include "examples/house/views/Camera.h"
#include "examples/house/views/Canvas.h"
#include "examples/house/views/ClipPlanes.h"
#include "examples/house/views/Mesh.h"
#include "examples/house/views/ModelPicture.h"
#include "examples/house/views/PlanPicture.h"
#include "gensrc/DebugModes.h"
#include "platform/gdi/RasterImage.h"
#include "platform/services/Options.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestPlan.h"
#include <set>
#include <thread>

class HouseTest : public HostTest {
protected:
  static constexpr int width = 900, height = 800;
  // Returns a copy of the pixels, which stays as it is when the next drawing overwrites m_picture.
  std::vector<std::uint8_t> draw(PlanPicture& plan) {
    EXPECT_EQ(plan.draw(&m_picture), GRR_GoOn);
    return m_picture.getBitmap()->bits;
  }
  std::vector<std::uint8_t> draw(ModelPicture& bodies) {
    EXPECT_TRUE(bodies.draw(&m_picture));
    return m_picture.getBitmap()->bits;
  }
  std::vector<std::uint8_t> drawShaded(ViewedModel const& model, Camera const& camera) {
    ModelPicture bodies(model, camera, width, height, ModelPicture::Shaded);
    return draw(bodies);
  }
  // A pixel takes four bytes, of which the first three are compared; the fourth doesn't count.
  // Both pictures need the same size, since b is read at the places of a.
  static int countDifferent(std::vector<std::uint8_t> const& a, std::vector<std::uint8_t> const& b) {
    int count = 0;
    for (std::size_t i = 0; i < a.size(); i += 4) count += !std::equal(&a[i], &a[i + 3], &b[i]);
    return count;
  }
  // Reads the picture drawn last, which must have been drawn with this camera and must contain the
  // point. Page coordinates run upwards and rows downwards, hence the minus: a page y of -400.5 is
  // row 400. Green is the second lowest byte of a pixel.
  unsigned findGreen(Camera const& camera, XYZ const& point) {
    XYZ page;
    camera.localToPage(point.data(), page.data());
    return m_picture.getBitmap()->pixel(int(page.x), int(-page.y)) >> 8 & 0xFF;
  }
  ARasterImage m_picture{width, height};
};

TEST_F(HouseTest, LooksTheSameHoweverItIsDrawn) {
  Model town;  // enough elements for many threads
  // Three rows of three houses: number 5 goes to x = 5 % 3 * 70 = 140 and y = 5 / 3 * -62 = -62.
  for (int i = 0; i < 9; ++i) addHouse(town, Trf(XYZ(i % 3 * 70, i / 3 * -62, 0)));
  PlanPicture serial(town, width, height, 290, XYZ(93, -49, 0)), parallel(town, width, height, 290, XYZ(93, -49, 0));
  serial.setParallel(false);
  auto const picture = draw(serial);
  EXPECT_TRUE(picture == draw(parallel)) << "with many threads";
  // Without this, pixels left by the drawing before could hide what is missing from the
  // recordings.
  m_picture.clean({0, 0, width, height}, false, 0);
  EXPECT_TRUE(picture == draw(parallel)) << "from recordings";
  // Only element 2 loses its recording, so old and new recordings have to fit together in one
  // picture.
  parallel.invalidate(2);
  EXPECT_TRUE(picture == draw(parallel)) << "with one element recorded anew";
}

// Such as one that prints beside the windows. Facets and the like are shared, and given up when there are too many.
TEST_F(HouseTest, LooksTheSameWhenOtherThreadsDrawIt) {
  Model town;
  for (int i = 0; i < 9; ++i) addHouse(town, Trf(XYZ(i % 3 * 70, i / 3 * -62, 0)));
  // Hides the fixture's draw() on purpose: two threads call this one at the same time, so each
  // call needs a picture and a plan of its own.
  auto const draw = [&](bool isParallel) {
    ARasterImage picture(width, height);
    PlanPicture plan(town, width, height, isParallel ? 290 : 60, XYZ(93, -49, 0));
    plan.setParallel(isParallel);
    plan.draw(&picture);
    return picture.getBitmap()->bits;
  };
  DebugModes::UseParallelTraverseForAnySize.set(true);
  // So low a limit makes the shared data be given up again and again while the other thread draws.
  // The limit is static, so the old value is kept to be put back.
  auto const limit = std::exchange(GNodeViewSpecificDataManager::s_totalMemoryLimit, 10000);
  auto const drawOften = [&](bool isParallel) {
    auto const expected = draw(isParallel);
    int numWrong = 0;
    // Counts instead of expecting in the loop, so a failure is reported once for each thread.
    for (int i = 0; i < 20; ++i) numWrong += draw(isParallel) != expected;
    EXPECT_EQ(numWrong, 0) << isParallel;
  };
  std::thread other(drawOften, false);
  drawOften(true);
  // The limit may only be restored after this, as the other thread still draws under it until
  // then.
  other.join();
  GNodeViewSpecificDataManager::s_totalMemoryLimit = limit;
}

TEST_F(HouseTest, RedrawsWhatHasChanged) {
  Model house;
  addHouse(house, Trf());
  // The first plan redraws only what was invalidated, the second always draws in full. Equal
  // pixels show that redrawing leaves nothing stale.
  PlanPicture plan(house, width, height, 60, XYZ(23, 13, 0)), other(house, width, height, 60, XYZ(23, 13, 0));
  auto const before = draw(plan);
  // Nothing was invalidated, so redrawing has to keep the picture as it is.
  EXPECT_EQ(plan.redraw(&m_picture), GRR_GoOn);
  EXPECT_TRUE(m_picture.getBitmap()->bits == before);
  for (GElement const* element : house.getElements()) {
    house.setColor(element, 0x8000FF);
    plan.invalidate(element->getTag());
    EXPECT_EQ(plan.redraw(&m_picture), GRR_GoOn);
    // Has to be copied before draw(other) overwrites the picture. The next round then redraws on
    // top of the other plan's pixels, which are the same as long as the test holds.
    auto const redrawn = m_picture.getBitmap()->bits;
    other.invalidate(element->getTag());
    EXPECT_TRUE(redrawn == draw(other)) << "element " << element->getTag();
  }
  // Makes sure that the new colours were visible at all; otherwise the loop would have compared
  // unchanged pictures.
  EXPECT_FALSE(m_picture.getBitmap()->bits == before);
}

TEST_F(HouseTest, RedrawsWhereAnElementWasAndWhereItIs) {
  Model model;
  auto const addLine = [&](XYZ const& from, XYZ const& to) {
    XYZ const ends[] = {from, to};
    GLine* const line = new GLine(ends, -1);
    line->setGStyleId(styleOf(OST_Walls));
    model.addElement(line);
    return line;
  };
  // These two are added first and so become elements 1 and 2, which the loop below relies on.
  GLine* const moved[] = {addLine({22, 15, 0}, {22.1, 15, 0}), addLine({10, 10, 0}, {14, 15, 0})};  // one is a dot
  // The 90 lines fan out from one point: y is zero for every i at 1.7 / 4.8 of the way, near x =
  // -8.5. Many of them cross the areas that are redrawn, and each has to meet its old pixels there
  // exactly.
  for (int i = -30; i < 60; ++i) addLine({-90, -1.7 * i, 0}, {140, 3.1 * i, 0});  // what runs through may not bend
  PlanPicture plan(model, width, height, 96, XYZ(23, 13, 0));
  draw(plan);
  for (int i : {0, 1}) {
    GElement* const element = const_cast<GElement*>(model.getElement(i + 1));
    moved[i]->transform(Trf(XYZ(-8, 5, 0)), nullptr);
    // The line was moved without the element's knowledge, so the element is measured again before
    // the plan hears of the change.
    measure(element);
    plan.invalidate(i + 1);
    EXPECT_EQ(plan.redraw(&m_picture), GRR_GoOn);
    auto const redrawn = m_picture.getBitmap()->bits;
    // The full drawing is the reference: a trace at the old place, or a gap at the new one, would
    // differ.
    EXPECT_TRUE(redrawn == draw(plan)) << i;
  }
}

TEST_F(HouseTest, RecordsAnewForAnotherView) {
  TestPlan kept, fresh;
  for (TestPlan* const plan : {&kept, &fresh})
    plan->add({TestPlan::line({2, -3, 0}, {14, -9, 0}, OST_Site)});  // dashed
  kept.draw();
  // One plan has already drawn with its first view, the other hasn't. Equal pixels show that
  // nothing recorded for the old view is used for the new one.
  for (TestPlan* const plan : {&kept, &fresh}) plan->view = new PlanView(800, 600, 24, XYZ(8, -6, 0));
  EXPECT_TRUE(kept.takePixels() == fresh.takePixels());
}

TEST_F(HouseTest, ShowsWhatAPlanShows) {
  Model house;
  addHouse(house, Trf());
  PlanPicture plan(house, width, height, 96, XYZ(23, 13, 0));
  draw(plan);
  std::set<std::uint32_t> colors;
  m_picture.getBitmap()->forEachPixel(CRect(0, 0, width, height), [&](std::uint32_t pixel) { colors.insert(pixel); });
  EXPECT_TRUE(colors.contains(0x202020)) << "walls";
  EXPECT_TRUE(colors.contains(0xD06020)) << "the sofa has a colour of its own";
  EXPECT_FALSE(colors.contains(0xFF0000)) << "ceilings are hidden";

  for (int const dpi : {96, 192}) {
    // The number serves both as scale and as resolution: 12 * 96 / 96 and 12 * 192 / 192 pixels a
    // foot are the same, so only the margin changes.
    PlanPicture printed(house, width, height, dpi, XYZ(23, 13, 0), dpi);  // always 12 pixels a foot
    draw(printed);
    // The crop region ends a quarter of an inch above the lower edge: row 776 at 96 dots per inch,
    // row 752 at 192. Everything from there on has to be white, and the row just above must not
    // be.
    int const bottom = height - dpi / 4;
    auto const isWhite = [&](CRect const& area) {
      bool isWhite = true;
      m_picture.getBitmap()->forEachPixel(area, [&](std::uint32_t pixel) { isWhite &= pixel == 0xFFFFFF; });
      return isWhite;
    };
    EXPECT_TRUE(isWhite({0, bottom, width, height})) << "the garden path ends at the crop region";
    EXPECT_FALSE(isWhite({0, bottom - 1, width, bottom})) << dpi;
  }
}

TEST_F(HouseTest, LinesAreAsThickInAllPictures) {
  Model model;
  for (double const y : {-5, 5}) {
    XYZ const ends[] = {{-9, y, 0}, {9, y, 0}};
    GLine* const line = new GLine(ends, -1);
    line->setGStyleId(styleOf(OST_Walls));  // 6 pixels at 1:48
    model.addElement(line)->setObjectType(y < 0 ? ObjType_Drafting : ObjType_Model);
  }
  for (int const dpi : {96, 192}) {
    // Walks down the middle column, which crosses both lines. The upper half counts into
    // numDark[1] and holds the model line at y = 5; the lower half counts into numDark[0] and
    // holds the drafting line at y = -5. The expected thickness is 6 pixels at 96 dots per inch
    // and 12 at 192.
    auto const expectThick = [&](char const* picture) {
      int numDark[2] = {};
      for (int y = 0; y < height; ++y)
        numDark[y < height / 2] += (m_picture.getBitmap()->pixel(width / 2, y) & 0xFF) < 0x80;
      EXPECT_EQ(numDark[0], dpi / 16) << picture << ", drafting, " << dpi;
      EXPECT_EQ(numDark[1], dpi / 16) << picture << ", model, " << dpi;
    };
    PlanPicture plan(model, width, height, 48, XYZ(), dpi);
    draw(plan);
    expectThick("plan");
    for (bool const isPerspective : {false, true}) {
      // A scale of dpi / 4 is that of the plan: 12 * 96 / 48 = 24 pixels a foot. Both lines lie at
      // the level of the target, where it also holds in perspective.
      Camera const fromAbove(width, height, XYZ(0, 0, 40), XYZ(), dpi / 4, isPerspective, dpi);
      ModelPicture view(model, fromAbove, width, height, ModelPicture::HiddenLines);
      draw(view);
      expectThick(isPerspective ? "perspective" : "in depth");
    }
  }
}

TEST_F(HouseTest, StandsInTheSun) {
  Model house;
  addBodies(house);
  Arr<double[3]> belowFiveFeet;
  // A section is given as rows of three numbers, here a point at the level of 5 feet and the
  // direction downwards, the side that is kept.
  for (XYZ const& p : {XYZ(0, 0, 5), XYZ(0, 0, -1)}) std::copy_n(p.data(), 3, *belowFiveFeet.extend());
  struct {
    char const* where;
    XYZ eye, target;
    Arr<double[3]> section;
    XYZ lit, shaded;  // of the same material, and level
    unsigned green;   // where it is lit, at a slant
  } const views[] = {
      {"on the lawn, past the far side of the roof", {-21, -29, 13}, {20, 11, 5}, {}, {20, -9, -1}, {-6, 36, -1}, 158},
      {"on the porch and in the open house", {-8, -26, 40}, {21, 13, 0}, belowFiveFeet, {28, -5, 0}, {10, 10, 0}, 171},
      {"below a window, from inside", {6, 4, 5}, {20, -10, 0}, {}, {13, 4.5, 0}, {12, 2, 0}, 171},
  };
  for (auto const& view : views) {
    Camera const camera(width, height, view.eye, view.target, 11, true);
    // The view has to be drawn, or the colours below would be read from the picture before it.
    ASSERT_TRUE(ModelPicture(house, camera, width, height, ModelPicture::Shaded, view.section).draw(&m_picture));
    EXPECT_EQ(findGreen(camera, view.lit), view.green) << view.where;
    // Shade keeps 0.7 of the light: where the lit point has 171, the shaded one should have about
    // 120. This only holds for points of the same material and slope.
    EXPECT_NEAR(findGreen(camera, view.shaded), 0.7 * view.green, 2) << view.where;
  }
}

// Cameras tell where they look, not how far.
TEST_F(HouseTest, LooksTheSameHoweverFarTheTargetIs) {
  Model house;
  addBodies(house);
  struct {
    char const* where;
    XYZ eye, forward;
  } const views[] = {{"in the garden", {-21, -29, 13}, {41, 40, -8}},
                     {"close to a wall inside", {2, 2, 5}, {18, 12, -1}}};
  for (auto const& [where, eye, forward] : views)
    for (bool const isPerspective : {true, false}) {
      auto const drawTarget = [&](double distance) {
        // The scale applies at the target, so in perspective it has to shrink as the target moves
        // away: twice as far takes 5.5 instead of 11 for the same picture. A parallel view has one
        // scale at all depths.
        return drawShaded(house, Camera(width, height, eye, eye + distance * forward,
                                        isPerspective ? 11 / distance : 11, isPerspective));
      };
      auto const expected = drawTarget(1);
      // From the garden, the forward vector is about 58 feet long, so the nearest target is less
      // than a foot from the eye and the farthest some 3,700 feet.
      for (double const distance : {1 / 64.0, 64.0}) {
        // Rounding may shift a few pixels at edges; 100 of the 720,000 are allowed for that.
        EXPECT_LT(countDifferent(drawTarget(distance), expected), 100) << where << " " << distance;
      }
      // Blank pictures would be equal too, so the picture has to contain more than 20 different
      // byte values.
      EXPECT_GT(std::set<std::uint8_t>(expected.begin(), expected.end()).size(), 20u) << where;
    }
}

// Such as those that were imported in national coordinates
TEST_F(HouseTest, LooksTheSameBesideElementsFarAway) {
  Model house, accompanied;
  for (Model* const model : {&house, &accompanied}) addBodies(*model);
  XYZ const far(1640419.9, 17716535.4, 0);
  // One small triangle on either side stretches the extent of the model over millions of feet. The
  // house between them must lose no precision in depth or in its shadows.
  for (XYZ const& place : {far, -far}) {
    XYZ const points[] = {place, place + XYZ(4, 0, 0), place + XYZ(0, 0, 6)};
    Triangle const triangles[] = {{0, 1, 2}};
    accompanied.addElement(makeMesh(points, triangles));
  }
  for (bool const isPerspective : {true, false}) {
    Camera const camera(width, height, {-21, -29, 13}, {20, 11, 5}, 11, isPerspective);
    EXPECT_LT(countDifferent(drawShaded(accompanied, camera), drawShaded(house, camera)), 100) << isPerspective;
  }
}

// The eye of a parallel view may stand anywhere, and one point of a damaged mesh far behind all else.
TEST_F(HouseTest, LooksTheSameFromFarAwayAndBeforeAStrayPoint) {
  Model house, damaged;
  for (Model* const model : {&house, &damaged}) addBodies(*model);
  XYZ const middle(20, 11, 5), toEye(-41, -40, 8);
  // The stray point lies straight behind the middle, about 5.8 million feet away. Along this line
  // of sight the triangle is seen from its edge and covers no area, so only a loss of precision
  // could change the picture.
  XYZ const points[] = {middle, middle + XYZ(1, 0, 0), middle - 1e5 * toEye};
  Triangle const triangles[] = {{0, 1, 2}};
  damaged.addElement(makeMesh(points, triangles));
  for (auto const style : {ModelPicture::HiddenLines, ModelPicture::Shaded}) {
    auto const drawFrom = [&](double distance, Model const& model) {
      Camera const camera(width, height, middle + distance * toEye, middle, 11, false);
      ModelPicture view(model, camera, width, height, style);
      return draw(view);
    };
    auto const expected = drawFrom(1, house);
    int const most = style == ModelPicture::Shaded ? 3000 : 100;  // the edges of shadows may move by a pixel
    EXPECT_LT(countDifferent(drawFrom(1, damaged), expected), most) << style;
    // At 3000 times the distance the eye is some 170,000 feet away, which in a parallel view must
    // not matter.
    EXPECT_LT(countDifferent(drawFrom(3000, house), expected), most) << style;
  }
}

TEST_F(HouseTest, SectionBoxesCutInNationalCoordinatesToo) {
  // Mesh, eye, target and box all move with the origin, so the picture should be the same wherever
  // that is.
  auto const drawCut = [&](XYZ const& origin, bool isPerspective) {
    Model model;
    // A pyramid, 40 feet wide and 30 high. The box cuts it on all sides, below at 2 feet and above
    // at 15.
    XYZ points[] = {{-20, -20, 0}, {20, -20, 0}, {20, 20, 0}, {-20, 20, 0}, {0, 0, 30}};
    for (XYZ& point : points) point = origin + point;
    Triangle const triangles[] = {{0, 1, 4}, {1, 2, 4}, {2, 3, 4}, {3, 0, 4}, {0, 2, 1}, {0, 3, 2}};
    model.addElement(makeMesh(points, triangles));
    Camera const camera(width, height, origin + XYZ(-40, -70, 50), origin, 11, isPerspective);
    ModelPicture view(model, camera, width, height, ModelPicture::Shaded,
                      ClipPlanes::box(origin + XYZ(-15, -12, 2), origin + XYZ(18, 25, 15)));
    return draw(view);
  };
  for (bool const isPerspective : {false, true}) {
    auto const expected = drawCut({}, isPerspective);
    // Compares with a picture in which every byte equals the first one, from the corner. A picture
    // that is white all over would have no difference and fail.
    EXPECT_GT(countDifferent(expected, std::vector(expected.size(), expected[0])), 20000) << "it is seen";
    EXPECT_LT(countDifferent(drawCut({1640419.9, 17716535.4, 328.1}, isPerspective), expected), 100) << isPerspective;
  }
}

TEST_F(HouseTest, SectionsThatCutNothingChangeNothing) {
  constexpr int oddWidth = 301, oddHeight = 201;
  Model model;
  XYZ const points[] = {{-90, 0, -90}, {90, 0, -90}, {90, 0, 90}, {-90, 0, 90}};
  model.addElement(makeMesh(points, std::array{Triangle{0, 1, 2}, Triangle{0, 2, 3}}));
  for (bool const isPerspective : {false, true}) {
    Camera const camera(oddWidth, oddHeight, {0, -40, 0}, {0, 0, 0}, 11, isPerspective);
    ARasterImage whole(oddWidth, oddHeight), cut(oddWidth, oddHeight);
    ASSERT_TRUE(ModelPicture(model, camera, oddWidth, oddHeight, ModelPicture::Shaded).draw(&whole));
    // The wall stands at y = 0 and reaches 90 feet, well within a box of 5 and 99. The planes cut
    // nothing, and here not even one pixel may differ.
    ASSERT_TRUE(ModelPicture(model, camera, oddWidth, oddHeight, ModelPicture::Shaded,
                             ClipPlanes::box({-99, -5, -99}, {99, 5, 99}))
                    .draw(&cut));
    EXPECT_EQ(countDifferent(cut.getBitmap()->bits, whole.getBitmap()->bits), 0) << isPerspective;
  }
}

TEST_F(HouseTest, ShowsTheNearestGlassBeforeAllOther) {
  struct Panes : ViewedModel {
    explicit Panes(bool isRedFirst) {
      for (int i : {0, 1}) {
        // The order of the elements changes but their places don't: the red pane is at y = 10 and
        // the blue one at y = 0, whichever is added first.
        bool const isRed = (i == 0) == isRedFirst;
        double const y = isRed ? 10 : 0;
        XYZ const points[] = {{-9, y, -9}, {9, y, -9}, {9, y, 9}, {-9, y, 9}};
        Triangle const triangles[] = {{0, 1, 2}, {0, 2, 3}};
        GPolyMesh* const pane = makeMesh(points, triangles);
        pane->setMaterialID(ElementId(isRed ? 2 : 3));
        // A tag has to be the number by which getElement() finds the element, and numbers start at
        // 1.
        elements[i].setTag(i + 1);
        elements[i].setObjectType(ObjType_Model);
        elements[i].attachSubNode(pane, -1);
        measure(&elements[i]);
      }
    }
    int numElements() const override { return 2; }
    GRep const* getElement(int number) const override { return &elements[number - 1]; }
    StyleSettings const& getStyles() const override { return styles; }
    GElement elements[2];
    StyleSettings const styles = makeStyles({}, {{ElementId(1), "Stone", 0xFFFFFF},
                                                 {ElementId(2), "Red", 0x0000FF, 0.5},
                                                 {ElementId(3), "Blue", 0xFF0000, 0.5}});
  };
  Camera const camera(width, height, {0, -40, 0}, {0, 0, 0}, 11, true);
  auto const picture = drawShaded(Panes(true), camera);
  // Has to be read before the second model is drawn into the same picture.
  std::uint32_t const middle = m_picture.getBitmap()->pixel(width / 2, height / 2);
  // Styles keep red in the lowest byte, as 0x0000FF for the red pane, but pixels keep blue there.
  // So this asks for more blue than red.
  EXPECT_GT(middle & 0xFF, middle >> 16 & 0xFF) << "the blue one is nearer";
  EXPECT_TRUE(picture == drawShaded(Panes(false), camera));
}

TEST_F(HouseTest, ShadowsFallFromAnyHeightToAnyGround) {
  constexpr double ground = -100;
  for (double const height : {10, 900}) {
    Model model;
    auto const addSquare = [&](XYZ const& corner, double size) {
      XYZ const points[] = {corner, corner + XYZ(size, 0, 0), corner + XYZ(size, size, 0), corner + XYZ(0, size, 0)};
      Triangle const triangles[] = {{0, 1, 2}, {0, 2, 3}};
      model.addElement(makeMesh(points, triangles));
    };
    addSquare({-30, -30, ground}, 60);
    // The square stands toward the sun from the origin, 0.75 feet in x and -0.9375 in y for each
    // foot of height. At 10 feet its centre is at (7.5, -9.375), at 900 feet at (675, -843.75);
    // its shadow falls around the origin either way.
    addSquare({-5 + height * 0.75, -5 - height * 0.9375, ground + height}, 10);
    Camera const camera(width, height, {0, -40, ground + 20}, {0, 0, ground}, 11, true);
    drawShaded(model, camera);
    // The shadow reaches about 5 feet from the origin, so the point at y = -14 lies in the sun and
    // serves as the reference.
    EXPECT_NEAR(findGreen(camera, {0, 0, ground}), 0.7 * findGreen(camera, {0, -14, ground}), 2) << height;
  }
}

// Elements whose recording may be disturbed
struct DisturbedHouse : ViewedModel {
  int numElements() const override { return house.numElements(); }
  GRep const* getElement(int number) const override { return house.getElement(number); }
  StyleSettings const& getStyles() const override { return house.getStyles(); }
  COLORREF getColor(GRep const* element) const override {
    // Recording an element asks for its colour, so this breaks off a drawing halfway.
    if (fails) throw std::runtime_error("no memory");
    return house.getColor(element);
  }
  Model house;
  bool fails = false;
};

TEST_F(HouseTest, IsDrawnAgainAfterAnException) {
  DisturbedHouse model;
  addHouse(model.house, Trf());
  PlanPicture plan(model, width, height, 60, {23, 13, 0}), undisturbed(model, width, height, 60, {23, 13, 0});
  auto const expectedPlan = draw(undisturbed);
  model.fails = true;
  EXPECT_THROW(plan.draw(&m_picture), std::runtime_error);
  model.fails = false;
  // Nothing was invalidated since, so the plan has to know by itself that its last drawing never
  // finished, and draw everything.
  EXPECT_EQ(plan.redraw(&m_picture), GRR_GoOn);
  EXPECT_TRUE(m_picture.getBitmap()->bits == expectedPlan);

  DisturbedHouse bodies;
  addBodies(bodies.house);
  Camera const camera(width, height, {-21, -29, 13}, {20, 11, 5}, 11, true);
  auto const expected = drawShaded(bodies, camera);
  ModelPicture view(bodies, camera, width, height, ModelPicture::Shaded);
  bodies.fails = true;
  // Unlike a plan, a view in depth doesn't let the exception through but returns false.
  EXPECT_FALSE(view.draw(&m_picture));
  bodies.fails = false;
  EXPECT_TRUE(draw(view) == expected);
  EXPECT_FALSE(ModelPicture(bodies, camera, 100'000, 1, ModelPicture::Shaded).draw(&m_picture));
  EXPECT_NE(host.takeReports(), "") << "it is too large";
  // The view made earlier still has to draw after another one was refused for its size.
  EXPECT_TRUE(draw(view) == expected);
}

TEST_F(HouseTest, IsCompleteAlsoWhileOtherWindowsAreHalfDrawn) {
  struct Window : Canvas {
    void redraw(CRect const&) override {
      // Breaks off in the middle of the window's drawing, so the request returns while the window
      // is unfinished.
      GIncrementalDrawTask::getGIncrementalDrawTask()->switchToMainThreadAndBack();
      isDrawn = true;
    }
    bool isDrawn = false;
  } windows[2];
  Model house;
  addBodies(house);
  Camera const camera(width, height, {-21, -29, 13}, {20, 11, 5}, 11, true);
  auto const expected = drawShaded(house, camera);
  for (Window& window : windows)
    GIncrementalDrawTask::getGIncrementalDrawTask()->requestDrawingInBackgroundThread(&window, {0, 0, 9, 9}, false);
  EXPECT_FALSE(windows[1].isDrawn);
  // Drawing the view needs the work of the windows to be done first, so both are finished when it
  // returns, and the view itself is complete.
  EXPECT_TRUE(drawShaded(house, camera) == expected);
  EXPECT_TRUE(windows[0].isDrawn && windows[1].isDrawn);

  struct Asking : Canvas {
    void redraw(CRect const&) override {
      ask();
      // The drawing thread waits here while the main thread asks, so drawing for it would have to
      // wait for a thread that waits itself.
      GIncrementalDrawTask::executeInMainThread(ask);
    }
    std::function<void()> ask;
  } asking;
  ModelPicture view(house, camera, width, height, ModelPicture::Shaded);
  std::vector<bool> answers;
  asking.ask = [&] { answers.push_back(view.draw(&m_picture)); };
  GIncrementalDrawTask::getGIncrementalDrawTask()->requestDrawingInBackgroundThread(&asking, {0, 0, 9, 9}, false);
  EXPECT_EQ(answers, std::vector(2, false)) << "on the drawing thread, and while it waits for the answer";
}

TEST_F(HouseTest, SaysThatThereIsNoDriver) {
  GraphicService::deleteGraphicService();  // it may have loaded one
  // Yields no driver when asked for one. It stays registered until the end of the test, which
  // covers the drawing and picking below.
  gfx::ExtensionRegistration const broken("GrphZEG3", [] { return nullptr; });
  Model house;
  addBodies(house);
  ModelPicture view(house, Camera(width, height, {-21, -29, 13}, {20, 11, 5}, 11, true), width, height,
                    ModelPicture::Shaded);
  EXPECT_NE(host.takeReports(), "");
  EXPECT_FALSE(view.draw(&m_picture));
  // Elements are numbered from 1, so 0 means that nothing was found.
  EXPECT_EQ(view.pick(width / 2, height / 2), 0);
}

TEST_F(HouseTest, LeavesOutElementsWithoutTheirNumber) {
  Model house, less;
  for (Model* const model : {&house, &less}) addHouse(*model, Trf());
  for (int const tag : {-1, 1234567}) {
    // One tag lies below all valid numbers and one far above. Either could lead outside the
    // elements if it were used as an index.
    const_cast<GElement*>(house.getElement(1))->setTag(tag);
    PlanPicture plan(house, width, height, 60, {23, 13, 0});
    EXPECT_EQ(host.takeReports(), "8 views/ModelLayer: Element 1 isn't drawn: its tag has to be its number.\n");
    // The plan still has to draw the other elements.
    draw(plan);
  }
}

// A mesh and a face over a lawn, both without thickness and with their backs to the sun
TEST_F(HouseTest, ThinRoofsKeepTheSunOff) {
  Model model;
  auto const addMesh = [&](std::array<XYZ, 4> const& corners) {
    model.addElement(makeMesh(corners, std::array{Triangle{0, 1, 2}, Triangle{0, 2, 3}}));
  };
  addMesh({{{-30, -30, 0}, {30, -30, 0}, {30, 30, 0}, {-30, 30, 0}}});
  // Its corners run clockwise seen from above, so its front looks down; those of the lawn run the
  // other way.
  addMesh({{{-20, 0, 10}, {-20, 10, 10}, {-10, 10, 10}, {-10, 0, 10}}});
  XYZ const corners[] = {{10, 0, 10}, {10, 10, 10}, {20, 10, 10}, {20, 0, 10}};
  Body::Edges edges;
  for (int i = 0; i < 4; ++i) edges.push_back({corners[i], corners[(i + 1) % 4]});
  // The axes are y and then x, whose cross product points down, so this face too turns its back to
  // the sun.
  PlaneFace* const face = new PlaneFace(corners[0], {0, 1, 0}, {1, 0, 0});
  face->setTwoSidedGraphicsOnly(true);
  model.addElement(new Body(edges, {{face, {{0, 1, 2, 3}}}}));

  Camera const camera(width, height, {0, -40, 60}, {0, 10, 0}, 11, true);
  ASSERT_TRUE(ModelPicture(model, camera, width, height, ModelPicture::Shaded).draw(&m_picture));
  // The shadow of something 10 feet up moves by (-7.5, 9.375). The mesh shades x from -27.5 to
  // -17.5 and the face x from 2.5 to 12.5, both y from 9.375 to 19.375. The points at y = 14 lie
  // within, those at y = -14 outside.
  for (double const x : {-25, 5})
    EXPECT_NEAR(findGreen(camera, {x, 14, 0}), 0.7 * findGreen(camera, {x, -14, 0}), 2) << x;
}

TEST_F(HouseTest, KeepsTheSunFromWhatStandsRightBeforeTheEyeInADarkRoom) {
  // 0xC6 is 198, and 0.7 of it is 138.6, which is cut to 138.
  constexpr unsigned inShade = 0.7 * 0xC6;
  for (bool const isPerspective : {true, false})
    for (double const distance : {1.3, 2.0, 6.0}) {
      Model model;
      auto const addMesh = [&](std::array<XYZ, 4> const& corners) {
        model.addElement(makeMesh(corners, std::array{Triangle{0, 1, 2}, Triangle{0, 2, 3}}));
      };
      addMesh({{{-60, -60, 10}, {60, -60, 10}, {60, 60, 10}, {-60, 60, 10}}});
      // Reaches from 3 to 7 feet with the eye at 5, so it covers the middle of the picture at each
      // distance. The ceiling above extends 60 feet to all sides and keeps the sun off.
      addMesh({{{-1, distance, 3}, {1, distance, 3}, {1, distance, 7}, {-1, distance, 7}}});
      drawShaded(model, Camera(width, height, {0, 0, 5}, {0, 10, 5}, 11, isPerspective));
      EXPECT_EQ(m_picture.getBitmap()->pixel(width / 2, height / 2) >> 8 & 0xFF, inShade) << distance;
    }
}

// The eye stands within the box of the hilly one.
TEST_F(HouseTest, HidesWhatStandsBehindAWallAlsoFarAwayOverALargeTerrain) {
  for (double const hill : {0, 2000}) {
    Model models[2];
    for (bool const hasMore : {false, true}) {
      auto const addWall = [&](double width, double low, double high, double y) {
        XYZ const corners[] = {{-width, y, low}, {width, y, low}, {width, y, high}, {-width, y, high}};
        models[hasMore].addElement(makeMesh(corners, std::array{Triangle{0, 1, 2}, Triangle{0, 2, 3}}));
      };
      XYZ const ground[] = {{-2e4, -2e4, 0}, {2e4, -2e4, 0}, {2e4, 2e4, 0}, {-2e4, 2e4, 0}, {0, 1.9e4, hill}};
      models[hasMore].addElement(makeMesh(ground, std::array{Triangle{0, 1, 2}, Triangle{0, 2, 3}, Triangle{2, 3, 4}}));
      addWall(20, 0, 20, 0);
      // Stands half a foot behind the first wall and is narrower and lower, so it can't be seen.
      // From some 2,000 feet away, above a terrain of 40,000 feet, depths have to be fine enough
      // to tell the two apart.
      if (hasMore) addWall(10, 5, 15, 0.5);
    }
    Camera const camera(width, height, {0, -2000, 600}, {0, 0, 10}, 11, true);
    EXPECT_EQ(countDifferent(drawShaded(models[0], camera), drawShaded(models[1], camera)), 0) << hill;
  }
}

// As after a storey was hidden
TEST_F(HouseTest, FindsTheSameElementsWhereOthersAreLeftOut) {
  struct Rest : ViewedModel {
    int numElements() const override { return house.numElements(); }
    // Elements that are left out are null but keep their numbers, and numElements() still counts
    // them. Whoever numbers only what is there would find elements that are off by 3.
    GRep const* getElement(int number) const override { return number > 3 ? house.getElement(number) : nullptr; }
    StyleSettings const& getStyles() const override { return house.getStyles(); }
    Model house;
  } rest;
  addBodies(rest.house);
  Camera const camera(width, height, XYZ(-21, -29, 13), XYZ(20, 11, 5), 11, true);
  ModelPicture view(rest, camera, width, height, ModelPicture::HiddenLines);
  Arr<int> const found = view.pick(CRect(0, 0, width, height));
  EXPECT_FALSE(found.empty());
  EXPECT_FALSE(std::ranges::any_of(found, [](int number) { return number <= 3; }));
  // The last number is the one that would be missed if the elements were counted without the gaps.
  EXPECT_TRUE(std::ranges::find(found, rest.numElements()) != found.end()) << "a column of the porch";
}

TEST_F(HouseTest, FindsWhatStandsOnHatchedFloorsInAPlan) {
  Model house;
  addHatches(house);
  // The hatches come first and have the numbers up to this one, so a larger number found later
  // belongs to the house.
  int const numHatches = house.numElements();
  addHouse(house, Trf());
  PlanPicture plan(house, width, height, 48, XYZ(32.6, 17.8, 0));  // the side of the tub
  // An area of 5 by 5 pixels around the middle. The floor's hatch lies there too, but only the
  // element that stands on it may be found.
  Arr<int> const found = plan.pick(CRect(width / 2 - 2, height / 2 - 2, width / 2 + 3, height / 2 + 3));
  ASSERT_EQ(found.size(), 1);
  EXPECT_GT(found[0], numHatches);
  EXPECT_TRUE(plan.pick(CRect(0, 0, 20, height)).empty()) << "beside the crop region";
}

TEST_F(HouseTest, ImportedMeshesShowTheirCreasesAndAreRoundElsewhere) {
  struct {
    // A square that stands upright makes a crease at the common side, and a slope of 2 in 9
    // doesn't. Bits 1, 2 and 4 stand for a triangle's first, second and third side: 3 leaves out
    // the diagonal 2-0 of the first triangle, and 2 leaves out the common side 0-1 as well.
    XYZ turned;  // the far side of a square that meets another, which is level
    char const* sides;
    int numPoints;
    // The steeper normal is (0, 0.217, 0.976). Added to the level one, (0, 0, 1), and brought to
    // length 1, it has a y of 0.109. At a crease the normals aren't mixed, so y stays 0.
    double slope;                                    // of the normal where they meet
  } const cases[] = {{{0, 0, 9}, "3 6 3 6 ", 8, 0},  // all but the diagonals
                     {{0, -9, 2}, "2 6 2 6 ", 6, 0.109}};
  for (auto const& [turned, expectedSides, numPoints, slope] : cases) {
    XYZ const points[] = {{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}, turned, turned + XYZ(9, 0, 0)};
    Triangle const triangles[] = {{0, 1, 2}, {0, 2, 3}, {1, 0, 4}, {1, 4, 5}};
    std::vector<XYZ> ownPoints;  // as in files that give each triangle its own, with some noise
    std::vector<Triangle> ownTriangles;
    for (Triangle const& t : triangles) {
      int const first = int(ownPoints.size());
      ownTriangles.push_back({first, first + 1, first + 2});
      // The noise keeps points that belong together from being equal, so they have to be matched
      // within a tolerance.
      for (int const point : t) ownPoints.push_back(points[point] + 1e-12 * XYZ(first, -first, first));
    }
    std::vector<Triangle> bothSides(std::begin(triangles), std::end(triangles));  // of a thin sheet
    for (auto const& [a, b, c] : triangles) bothSides.push_back({c, b, a});
    std::vector<Triangle> twice(std::begin(triangles), std::end(triangles));
    twice.insert(twice.end(), std::begin(triangles), std::end(triangles));
    // In the last two cases each triangle occurs twice, turned over or as it is. Each sheet should
    // then get its own points, hence numSheets times as many, and the sides of the first one
    // should look as if it were alone.
    for (auto const& [made, numSheets] : {std::pair(makeMesh(points, triangles), 1),
                                          {makeMesh(ownPoints, ownTriangles), 1},
                                          {makeMesh(points, bothSides), 2},
                                          {makeMesh(points, twice), 2}}) {
      Owner<GPolyMesh> const mesh(made);
      FacetedTopology const& facets = mesh->getFacetedTopology();
      std::string sides;
      for (int i = 0; i < 4; ++i) sides += std::to_string(int(facets.getEdgeVisFlags(i))) + " ";
      EXPECT_EQ(sides, expectedSides);
      EXPECT_EQ(facets.numPoints(), numSheets * numPoints);
      double normal[3];
      facets.getNormal(0, normal);
      EXPECT_NEAR(normal[1], slope, 0.001);
    }
  }
}

// Their tops are level, and there is a side below each.
TEST_F(HouseTest, ImportedCupboardsThatTouchHaveALineBetweenThem) {
  XYZ const points[] = {{0, 0, 9}, {9, 0, 9}, {9, 9, 9}, {0, 9, 9}, {9, 0, 0}, {9, 9, 0}, {18, 0, 9}, {18, 9, 9}};
  // The side from point 1 to point 2 belongs to four triangles: two tops in one plane and two
  // sides back to back. If the tops were paired with each other they would look smooth, and the
  // line would vanish.
  Triangle const triangles[] = {{0, 1, 2}, {0, 2, 3}, {1, 4, 5}, {1, 5, 2}, {1, 6, 7}, {1, 7, 2}, {1, 5, 4}, {1, 2, 5}};
  Owner<GPolyMesh> const mesh(makeMesh(points, triangles));
  EXPECT_EQ(mesh->getFacetedTopology().getEdgeVisFlags(0), 3);  // all but the diagonal
  EXPECT_EQ(mesh->getFacetedTopology().getEdgeVisFlags(5), 6);
}

// Their creases part corners: there are more than 65,535, of fewer points.
TEST_F(HouseTest, LargeImportedMeshesAreWhole) {
  std::vector<XYZ> points;
  std::vector<Triangle> triangles;
  for (int i = 0; i < 10'000; ++i) {  // tents
    double const x = 2.0 * i;
    points.insert(points.end(), {{x, 0, 0}, {x + 1, 0, 0}, {x, 1, 0}, {x, 0, 1}});
    // The four faces of a tent meet at creases, so each has three corners of its own: 12 for 4
    // points, or 120,000 for 40,000 in all.
    for (Triangle const& t : {Triangle{0, 2, 1}, {0, 1, 3}, {0, 3, 2}, {1, 2, 3}})
      triangles.push_back({4 * i + t[0], 4 * i + t[1], 4 * i + t[2]});
  }
  Owner<GPolyMesh> const mesh(makeMesh(points, triangles));
  int corners[3];
  double ends[3][3];
  // The last triangle has the highest numbers, which would wrap around if they were kept in 16
  // bits.
  mesh->getFacetedTopology().getFacetData(int(triangles.size()) - 1, corners, ends, nullptr, nullptr, nullptr);
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(XYZ(ends[i]) == points[triangles.back()[i]]) << i;
}

TEST_F(HouseTest, ThinSheetsShowTheirHatchOnBothSides) {
  XYZ const corners[] = {{-10, 0, 0}, {10, 0, 0}, {10, 0, 10}, {-10, 0, 10}};
  Body::Edges edges;
  for (int i = 0; i < 4; ++i) edges.push_back({corners[i], corners[(i + 1) % 4]});
  // The cross product of the axes points to -y, so the first camera below sees the front and the
  // second one the back.
  PlaneFace* const face = new PlaneFace(corners[0], {1, 0, 0}, {0, 0, 1});
  face->setTwoSidedGraphicsOnly(true);
  Owner<Body> body(new Body(edges, {{face, {{0, 1, 2, 3}}}}));
  OwnerArr<FillGrid> grids;
  grids.append(Owner(new FillGrid(0, 1)));
  FillPattern const lines("Lines", FillPatternTarget::Model, 0, grids, 1, FillPatternHostOrientation::ToHost);
  face->getForegroundFillingForWrite()->placeFaceHatching(XYZ().data(), XYZ(1, 0, 0).data(), 1, false, &lines,
                                                          ElementId(1), 0, false);
  Model model;
  model.addElement(body.release());
  int inked[2];
  for (int const side : {0, 1}) {
    Camera const camera(width, height, {0, side ? 40. : -40., 15}, {0, 0, 5}, 20, true);
    ModelPicture sheet(model, camera, width, height, ModelPicture::HiddenLines);
    // Counts what isn't white, which is the outline and the hatch.
    inked[side] = countDifferent(draw(sheet), std::vector<std::uint8_t>(4 * width * height, 0xFF));
  }
  // Two bare sides would be equal as well, so the front needs enough ink before the back is
  // compared with it.
  EXPECT_GT(inked[0], 5000);
  EXPECT_NEAR(inked[1], inked[0], 100);
}

TEST_F(HouseTest, ImportedMeshesKeepNationalCoordinates) {
  XYZ const corner(1640419.9, 17716535.4, 328.1);  // 500 km east, 5,400 km north
  // Single precision can't hold this triangle: beyond 16,777,216 its steps are 2 feet, and the
  // sides here are 0.3.
  XYZ const points[] = {corner, corner + XYZ(0.3, 0, 0), corner + XYZ(0, 0.3, 0)};
  Triangle const triangles[] = {{0, 1, 2}};
  Owner<GPolyMesh> const mesh(makeMesh(points, triangles));
  for (int i = 0; i < 3; ++i) {
    double point[3];
    mesh->getFacetedTopology().getPoint(i, point);
    EXPECT_TRUE(XYZ(point) == points[i]) << i;
  }
}
