#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GNodeViewSpecificData.h"
#include "examples/house/bodies/Body.h"
#include "examples/house/bodies/BodyFace.h"
#include "examples/house/model/House.h"
#include "examples/house/model/HouseBodies.h"
#include "examples/house/views/Camera.h"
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
  std::vector<std::uint8_t> draw(PlanPicture& plan) {
    EXPECT_EQ(plan.draw(&m_picture), GRR_GoOn);
    return m_picture.getBitmap()->bits;
  }
  ARasterImage m_picture{width, height};
};

TEST_F(HouseTest, LooksTheSameHoweverItIsDrawn) {
  Model town;  // enough elements for many threads
  for (int i = 0; i < 9; ++i) addHouse(town, Trf(XYZ(i % 3 * 70, i / 3 * -62, 0)));
  PlanPicture serial(town, width, height, 290, XYZ(93, -49, 0)), parallel(town, width, height, 290, XYZ(93, -49, 0));
  serial.setParallel(false);
  auto const picture = draw(serial);
  EXPECT_TRUE(picture == draw(parallel)) << "with many threads";
  EXPECT_TRUE(picture == draw(parallel)) << "from recordings";
  parallel.invalidate(town.getElements()[1]);
  EXPECT_TRUE(picture == draw(parallel)) << "with one element recorded anew";
}

// Such as one that prints beside the windows. Facets and the like are shared, and given up when there are too many.
TEST_F(HouseTest, LooksTheSameWhenOtherThreadsDrawIt) {
  Model town;
  for (int i = 0; i < 9; ++i) addHouse(town, Trf(XYZ(i % 3 * 70, i / 3 * -62, 0)));
  auto const draw = [&](bool isParallel) {
    ARasterImage picture(width, height);
    PlanPicture plan(town, width, height, isParallel ? 290 : 60, XYZ(93, -49, 0));
    plan.setParallel(isParallel);
    plan.draw(&picture);
    return picture.getBitmap()->bits;
  };
  DebugModes::UseParallelTraverseForAnySize.set(true);
  auto const limit = std::exchange(GNodeViewSpecificDataManager::s_totalMemoryLimit, 10000);
  auto const drawOften = [&](bool isParallel) {
    auto const expected = draw(isParallel);
    int numWrong = 0;
    for (int i = 0; i < 20; ++i) numWrong += draw(isParallel) != expected;
    EXPECT_EQ(numWrong, 0) << isParallel;
  };
  std::thread other(drawOften, false);
  drawOften(true);
  other.join();
  GNodeViewSpecificDataManager::s_totalMemoryLimit = limit;
}

TEST_F(HouseTest, RedrawsWhatHasChanged) {
  Model house;
  addHouse(house, Trf());
  PlanPicture plan(house, width, height, 60, XYZ(23, 13, 0)), other(house, width, height, 60, XYZ(23, 13, 0));
  auto const before = draw(plan);
  EXPECT_EQ(plan.redraw(&m_picture), GRR_GoOn);
  EXPECT_TRUE(m_picture.getBitmap()->bits == before);
  for (GElement const* element : house.getElements()) {
    house.setColor(element, 0x8000FF);
    plan.invalidate(element);
    EXPECT_EQ(plan.redraw(&m_picture), GRR_GoOn);
    auto const redrawn = m_picture.getBitmap()->bits;
    other.invalidate(element);
    EXPECT_TRUE(redrawn == draw(other)) << "element " << element->getTag();
  }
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
  GLine* const moved[] = {addLine({22, 15, 0}, {22.1, 15, 0}), addLine({10, 10, 0}, {14, 15, 0})};  // one is a dot
  for (int i = -30; i < 60; ++i) addLine({-90, -1.7 * i, 0}, {140, 3.1 * i, 0});  // what runs through may not bend
  PlanPicture plan(model, width, height, 96, XYZ(23, 13, 0));
  draw(plan);
  for (int i : {0, 1}) {
    GElement* const element = const_cast<GElement*>(model.getElement(i + 1));
    plan.invalidate(element);
    moved[i]->transform(Trf(XYZ(-8, 5, 0)), nullptr);
    measure(element);
    plan.invalidate(element);
    EXPECT_EQ(plan.redraw(&m_picture), GRR_GoOn);
    auto const redrawn = m_picture.getBitmap()->bits;
    EXPECT_TRUE(redrawn == draw(plan)) << i;
  }
}

TEST_F(HouseTest, RecordsAnewForAnotherView) {
  TestPlan kept, fresh;
  for (TestPlan* const plan : {&kept, &fresh})
    plan->add({TestPlan::line({2, -3, 0}, {14, -9, 0}, OST_Site)});  // dashed
  kept.draw();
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

  colors.clear();
  m_picture.getBitmap()->forEachPixel(CRect(0, height - 24, width, height),
                                      [&](std::uint32_t pixel) { colors.insert(pixel); });
  EXPECT_EQ(colors, std::set<std::uint32_t>{0xFFFFFF}) << "the garden path ends at the crop region";
}

TEST_F(HouseTest, StandsInTheSun) {
  Model house;
  addBodies(house);
  Arr<double[3]> belowFiveFeet;
  for (XYZ const& p : {XYZ(0, 0, 5), XYZ(0, 0, -1)}) std::copy_n(p.data(), 3, *belowFiveFeet.extend());
  struct {
    char const* where;
    XYZ eye, target;
    Arr<double[3]> section;
    XYZ lit, shaded;  // of the same material, and level
    unsigned green;   // where it is lit, at a slant
  } const views[] = {
      {"on the lawn, past the far side of the roof", {-21, -29, 13}, {20, 11, 5}, {}, {20, -9, -1}, {-6, 36, -1}, 158},
      {"on the porch and in the open house", {-8, -26, 40}, {21, 13, 0}, belowFiveFeet, {28, -5, 0}, {10, 10, 0}, 172},
      {"below a window, from inside", {6, 4, 5}, {20, -10, 0}, {}, {13, 4.5, 0}, {12, 2, 0}, 172},
  };
  for (auto const& view : views) {
    Camera const camera(width, height, view.eye, view.target, 11, true);
    ASSERT_TRUE(ModelPicture(house, camera, width, height, ModelPicture::Shaded, view.section).draw(&m_picture));
    auto const green = [&](XYZ const& point) {
      XYZ page;
      camera.localToPage(point.data(), page.data());
      return m_picture.getBitmap()->pixel(int(page.x), int(-page.y)) >> 8 & 0xFF;
    };
    EXPECT_EQ(green(view.lit), view.green) << view.where;
    EXPECT_NEAR(green(view.shaded), 0.7 * view.green, 2) << view.where;
  }
}

// What was recorded of an element refers to its nodes.
TEST_F(HouseTest, ShowsBodiesThatHaveChanged) {
  Model house;
  addBodies(house);
  Camera const camera(width, height, {-21, -29, 13}, {20, 11, 5}, 11, true);
  ModelPicture kept(house, camera, width, height, ModelPicture::Shaded);
  ASSERT_TRUE(kept.draw(&m_picture));
  kept.pick(0, 0);
  for (int number = 1; number <= house.numElements(); number += 5) {
    GElement* const element = const_cast<GElement*>(house.getElement(number));
    element->deleteSubNodes();
    XYZ const corner(number, -12, 0);
    XYZ const points[] = {corner, corner + XYZ(4, 0, 0), corner + XYZ(0, 0, 6)};
    Triangle const triangles[] = {{0, 1, 2}};
    element->attachSubNode(makeMesh(points, triangles), -1);
    measure(element);
    kept.invalidate(element);
    ASSERT_TRUE(kept.draw(&m_picture));
    auto const picture = m_picture.getBitmap()->bits;
    ASSERT_TRUE(ModelPicture(house, camera, width, height, ModelPicture::Shaded).draw(&m_picture));
    EXPECT_TRUE(picture == m_picture.getBitmap()->bits) << "element " << number;
    XYZ page;
    camera.localToPage((corner + XYZ(1, 0, 2)).data(), page.data());
    EXPECT_EQ(kept.pick(int(page.x), int(-page.y)), number);
  }
}

// A mesh and a face over a lawn, both without thickness and with their backs to the sun
TEST_F(HouseTest, ThinRoofsKeepTheSunOff) {
  Model model;
  auto const addMesh = [&](std::array<XYZ, 4> const& corners) {
    model.addElement(makeMesh(corners, std::array{Triangle{0, 1, 2}, Triangle{0, 2, 3}}));
  };
  addMesh({{{-30, -30, 0}, {30, -30, 0}, {30, 30, 0}, {-30, 30, 0}}});
  addMesh({{{-20, 0, 10}, {-20, 10, 10}, {-10, 10, 10}, {-10, 0, 10}}});
  XYZ const corners[] = {{10, 0, 10}, {10, 10, 10}, {20, 10, 10}, {20, 0, 10}};
  Body::Edges edges;
  for (int i = 0; i < 4; ++i) edges.push_back({corners[i], corners[(i + 1) % 4]});
  PlaneFace* const face = new PlaneFace(corners[0], {0, 1, 0}, {1, 0, 0});
  face->setTwoSidedGraphicsOnly(true);
  model.addElement(new Body(edges, {{face, {{0, 1, 2, 3}}}}));

  Camera const camera(width, height, {0, -40, 60}, {0, 10, 0}, 11, true);
  ASSERT_TRUE(ModelPicture(model, camera, width, height, ModelPicture::Shaded).draw(&m_picture));
  auto const green = [&](XYZ const& point) {
    XYZ page;
    camera.localToPage(point.data(), page.data());
    return m_picture.getBitmap()->pixel(int(page.x), int(-page.y)) >> 8 & 0xFF;
  };
  for (double const x : {-25, 5}) EXPECT_NEAR(green({x, 14, 0}), 0.7 * green({x, -14, 0}), 2) << x;
}

TEST_F(HouseTest, FindsAndHighlightsWhatIsSeenAtAPixel) {
  Model house;
  addBodies(house);
  Camera const camera(width, height, XYZ(-21, -29, 13), XYZ(20, 11, 5), 11, true);
  ModelPicture view(house, camera, width, height, ModelPicture::Shaded);
  auto const at = [&](XYZ const& point) {
    XYZ page;
    camera.localToPage(point.data(), page.data());
    return std::pair(int(page.x), int(-page.y));
  };
  auto const [x, y] = at({23, -6.4, 4});  // a column of the porch: an instance
  auto const [roofX, roofY] = at({20, 5, 13});
  int const column = view.pick(x, y), roof = view.pick(roofX, roofY);
  EXPECT_EQ(column, house.numElements() - 1);
  EXPECT_TRUE(roof > 0 && roof != column);
  EXPECT_EQ(view.pick(1, 1), 0) << "the sky";
  EXPECT_EQ(view.pick(x, height), 0) << "below the window";

  auto const isBlue = [&](int pixelX, int pixelY) {
    std::uint32_t const color = m_picture.getBitmap()->pixel(pixelX, pixelY);
    return (color & 0xFF) > 2 * (color >> 16 & 0xFF);
  };
  for (int const picked : {column, roof, 0}) {
    view.highlight(picked);
    ASSERT_TRUE(view.draw(&m_picture));
    EXPECT_EQ(isBlue(x, y), picked == column);
    EXPECT_EQ(isBlue(roofX, roofY), picked == roof);
  }
}

TEST_F(HouseTest, ImportedMeshesShowTheirCreases) {
  XYZ const points[] = {{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}, {0, 0, 5}, {9, 0, 5}};
  Triangle const triangles[] = {{0, 1, 2}, {0, 2, 3}, {1, 0, 4}, {1, 4, 5}};  // two squares that meet at a right angle
  Owner<GPolyMesh> const mesh(makeMesh(points, triangles));
  std::string sides;
  for (int i = 0; i < 4; ++i) sides += std::to_string(int(mesh->getFacetedTopology().getEdgeVisFlags(i))) + " ";
  EXPECT_EQ(sides, "3 6 3 6 ") << "all but the diagonals";
}
