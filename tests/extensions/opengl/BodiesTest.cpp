/*
 * Draws a wall and a column through a TestDrawer into a picture with depth and compares pixels, so
 * that hiding, styles, places far away and silhouettes are checked together. The constructor
 * builds the bodies at the origin, and build may replace them at another place. Then draw makes a
 * new picture for one view and style and renders it at once, after which pixel and the counts read
 * it. Nothing may be read before the first draw, as the picture is empty until then.
 */
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/Contexts/GGeomContext.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "GraphUtil/Stages/GRepsTraverse.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "examples/house/views/ViewTraversal.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestMaterials.h"

// A wall with a door and a window, hatched, and a column before it, seen from the front at a slant.

namespace {

constexpr std::uint32_t white = 0xFFFFFF, black = 0;
// without sun
constexpr std::uint32_t dim(std::uint32_t color) {
  // The half that is added rounds to the nearest value: 0xF0 is 240, which gives 144.5 and so 144,
  // or 0x90. By channels 0xF0C090 becomes 0x907356.
  auto const channel = [&](int shift) { return std::uint32_t((color >> shift & 0xFF) * 0.6 + 0.5) << shift; };
  return channel(16) | channel(8) | channel(0);
}

class DrawnBodies : public HostTest {
protected:
  DrawnBodies() {
    // Materials have red in the lowest byte, pixels have blue there: 0x90C0F0 is looked for as
    // 0xF0C090.
    materials->add(1, "Plaster", 0x90C0F0);
    materials->add(2, "Stone", 0xE0A060);
    build({});
  }
  void build(XYZ const& place) {
    // Upright: x to the right, z up, seen from -y
    wall = extrude({{{0, 0}, {3, 0}, {3, 10}, {8, 10}, {8, 0}, {30, 0}, {30, 16}, {0, 16}}, hole(12, 5, 18, 11)},
                   Trf({1, 0, 0}, {0, 0, 1}, {0, -1, 0}, place + XYZ(-15, 0, -8)), 1);
    column = cylinder(Trf({1, 0, 0}, {0, 1, 0}, {0, 0, 1}, place + XYZ(9, -6, -8)), 2, 14);
    for (auto const& [body, material] : {std::pair(wall.get(), 1), {column.get(), 2}})
      for (GFaceIter it(body, false, false); !it.isDone(); it.increment())
        it.data()->setRenderStyleId(ElementId(material));
    // Only this face gets the hatch, so black pixels on the column could only be lines that shine
    // through it.
    face(*wall, 0).getForegroundFillingForWrite()->initFaceHatching({}, &bricks, ElementId(7), 0x4060A0);
  }
  void draw(GView& view, DisplayStyle::Enum style, bool parallelSilhouettes = false) {
    // Drops the picture of the former call, so its pixels must be copied before if they are still
    // needed.
    picture.emplace(&view);
    picture->draw = [&, style, parallelSilhouettes](GContextZBuffer& context) {
      TestDrawer drawer(&view, &context, &settings);
      drawer.getContextAttr(&context);
      drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
      drawer.setDisplayStyle(style);
      // ShadingWithEdges gets both hidden lines and lighting, each of the other two styles only
      // one of them.
      drawer.setHlr(style != DisplayStyle::Shading);
      drawer.setLighting(style != DisplayStyle::HLR);
      drawer.setTraversal(new ViewTraversal);
      GGeomContext& state = *context.getGeomContext();
      OwnerArr<GSilhouettesDrawInfo> later;
      state.setUseParallelCalculationForSilhouetts(parallelSilhouettes);
      // The list collects silhouettes that are put off. It must be popped before it goes out of
      // scope, and drawn before that.
      state.pushSilhouettesDrawInfo(&later);
      for (Body* const body : {wall.get(), column.get()}) drawer.getTraversal()->directTraverse(*body);
      // One entry for each body when the work is shared among threads. Otherwise they were drawn
      // during the traversal and nothing is left over.
      EXPECT_EQ(later.size(), parallelSilhouettes ? 2 : 0);
      GRepsTraverse::drawSilhouettes(&drawer, nullptr);
      state.popSilhouettesDrawInfo();
    };
    picture->update();
  }
  // Where a point of the model is shown
  std::uint32_t pixel(GView const& view, XYZ const& point) const {
    XYZ onPage;
    view.localToPage(point.data(), onPage.data());
    return picture->pixel(int(onPage.x), int(-onPage.y));
  }

  Owner<Body> wall, column;
  FillPattern const bricks{"bricks", FillPatternTarget::Model, FillPatternHostOrientation::ToHost, 0, 1};
  // Stands before settings, whose initializer reads it.
  TestMaterials* const materials = new TestMaterials;
  StyleSettings settings{new CategoryTable, materials, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr};
  std::optional<DepthPicture> picture;
};

}

TEST_F(DrawnBodies, HideWhatIsBehindThem) {
  WindowView slanted(18, {0.3, -1, 0.4}, {0, 0, 1}), perspective(18, {0.3, -1, 0.4}, {0, 0, 1}, 60);
  for (GView* const view : {static_cast<GView*>(&slanted), static_cast<GView*>(&perspective)})
    for (DisplayStyle::Enum const style : {DisplayStyle::HLR, DisplayStyle::ShadingWithEdges, DisplayStyle::Shading}) {
      draw(*view, style);
      bool const isShaded = style != DisplayStyle::HLR, hasLines = style != DisplayStyle::Shading;
      std::uint32_t const plaster = isShaded ? dim(0xF0C090) : white, stone = isShaded ? dim(0x60A0E0) : white;
      EXPECT_EQ(pixel(*view, {0, 0, 4.5}), plaster);
      EXPECT_EQ(pixel(*view, {0, 0.5, 0}), white) << "the window";
      EXPECT_EQ(pixel(*view, {-10, 0.5, -3}), white) << "the door";
      EXPECT_EQ(pixel(*view, {9.4, -8, 0.3}), stone);
      int numLines = 0, numHidden = 0;  // of the hatch, on the wall and behind the column
      // Steps of 0.02 feet are about a third of a pixel at 18 pixels a foot, so no line is stepped
      // over. Samples are counted, not lines.
      for (double z = -7; z < 3; z += 0.02) {
        numLines += pixel(*view, {5, 0, z}) == black;
        numHidden += pixel(*view, {9.4, -8, z}) == black;
      }
      EXPECT_EQ(numLines > 10, hasLines);
      EXPECT_EQ(numHidden, 0);
    }
}

// Coordinates are stored far from the origin of many a survey.
TEST_F(DrawnBodies, LookTheSameFarFromTheOrigin) {
  int const numViews = 40;
  std::vector<int> numBlack;  // pixels of lines
  for (XYZ const& place : {XYZ(), XYZ(21000.7, -18000.3, 300.1)}) {
    build(place);
    for (int i = 0; i < numViews; ++i) {
      double const angle = 2 * pi * i / numViews;
      WindowView elevation(18, {std::sin(angle), -std::cos(angle), 0}, {0, 0, 1});
      // Takes the place off again, so that both rounds should show the bodies in the middle of the
      // window.
      elevation.pushLocalTrf(Trf(-1 * place), 1, false, ScaleControl_Sheet);
      draw(elevation, DisplayStyle::HLR);
      elevation.popLocalTrf(false);
      numBlack.push_back(picture->count(black));
    }
  }
  // The first 40 entries belong to the origin, the next 40 to the far place, in the same order of
  // angles.
  for (int i = 0; i < numViews; ++i) EXPECT_NEAR(numBlack[i], numBlack[numViews + i], 20) << i;
}

TEST_F(DrawnBodies, HaveTheSameSilhouettesWhenSeveralThreadsComputeThem) {
  WindowView perspective(18, {0.3, -1, 0.4}, {0, 0, 1}, 60);
  draw(perspective, DisplayStyle::HLR);
  std::vector<std::uint8_t> const serial = picture->window.picture.bits;
  draw(perspective, DisplayStyle::HLR, true);
  EXPECT_EQ(picture->window.picture.bits, serial);
  draw(perspective, DisplayStyle::Shading);
  // Shows that the comparison above can fail: without edges the bytes differ.
  EXPECT_NE(picture->window.picture.bits, serial);
}
