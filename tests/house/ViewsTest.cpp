/*
 * Draws small models into pictures of 300 by 200 pixels, or multiples of that, and checks what
 * plans and perspective or parallel views show. No stored pictures are needed: most tests draw a
 * scene twice with one thing changed and compare the bytes, and others look at single pixels,
 * brightness or what picking finds. The fixture supplies the boxes, the cones and the drawing into
 * a fresh picture. A test builds its model first, measures elements whose parts it attached
 * itself, and then draws.
 */
#include "GNodes/Curves/GLine.h"
#include "GNodes/Meshes/GPolyMesh.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Text/GText.h"
#include "GraphUtil/Picking/Pick.h"
#include "examples/house/model/HouseBodies.h"
#include "examples/house/model/Model.h"
#include "examples/house/views/Camera.h"
#include "examples/house/views/Mesh.h"
#include "examples/house/views/ModelPicture.h"
#include "examples/house/views/PlanPicture.h"
#include "platform/gdi/RasterImage.h"
#include "tests/support/HostTest.h"
#include "tests/support/NodeInfos.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <set>

// What must hold for the pictures that applications copy, whatever the model is

namespace {

// Some tests use fixed pixel positions that fit this size, so a change here means working those
// out again.
constexpr int width = 300, height = 200;

class ViewsTest : public HostTest {
protected:
  // The scale enlarges the picture alone, so the caller must build the view for the same multiple
  // of the size. The bytes are returned by value and outlive the picture; the tests read them as
  // four a pixel, row after row without gaps.
  static std::vector<std::uint8_t> draw(auto&& view, int scale = 1) {
    ARasterImage picture(scale * width, scale * height);
    view.draw(&picture);
    return picture.getBitmap()->bits;
  }
  static GPolyMesh* makeBox(XYZ const& low, XYZ const& high) {
    XYZ points[8];
    // The bits of i choose the corner: bit 0 for x, bit 1 for y, bit 2 for z. So point 5 has the
    // high x, the low y and the high z.
    for (int i = 0; i < 8; ++i) points[i] = {(i & 1 ? high : low).x, (i & 2 ? high : low).y, (i & 4 ? high : low).z};
    // Two triangles a side, with their corners counterclockwise when seen from outside. {0, 2, 1},
    // for example, belongs to the bottom and faces down. Whoever changes the order of the points
    // must keep this direction.
    Triangle const triangles[] = {{0, 2, 1}, {1, 2, 3}, {4, 5, 6}, {5, 7, 6}, {0, 1, 4}, {1, 5, 4},
                                  {1, 3, 5}, {3, 7, 5}, {3, 2, 7}, {2, 6, 7}, {2, 0, 6}, {0, 4, 6}};
    return makeMesh(points, triangles);
  }
  // The base has a radius of 12 and stays open, so this is a sheet and no solid. Point 0 is the
  // tip, and point i + 1 is number i of the ring. With hasInside, each triangle is there a second
  // time with the opposite direction.
  static GPolyMesh* makeCone(int numSides, double top, bool hasInside = false) {
    std::vector<XYZ> points{{0, 0, top}};
    std::vector<Triangle> triangles;
    for (int i = 0; i < numSides; ++i) {
      double const angle = 2 * M_PI * i / numSides;
      points.emplace_back(12 * std::cos(angle), 12 * std::sin(angle), 0);
      // The remainder closes the ring: with 24 sides, the last triangle has i = 23 and goes from
      // point 24 back to point 1.
      triangles.push_back({0, i + 1, (i + 1) % numSides + 1});
      if (hasInside) triangles.push_back({0, (i + 1) % numSides + 1, i + 1});
    }
    return makeMesh(points, triangles);
  }
};

TEST_F(ViewsTest, ShowPaperWhereNothingIs) {
  Model nothing, model;
  PlanPicture plan(nothing, width, height, 96, XYZ());
  ModelPicture view(nothing, Camera(width, height, {0, -30, 10}, {}, 12, true), width, height,
                    ModelPicture::HiddenLines);
  // None of these numbers belongs to an element of the empty model. The views must put up with
  // them and still draw bare paper below.
  for (int const number : {-1, 0, 1, 2'000'000'000}) {
    plan.invalidate(number);
    view.invalidate(number);
    view.highlight(number);
  }
  std::vector<std::uint8_t> const paper = draw(plan);
  EXPECT_EQ(std::set(paper.begin(), paper.end()), (std::set<std::uint8_t>{0, 255}));
  EXPECT_TRUE(draw(view) == paper);
  // The rectangle reaches beyond the picture on all sides, which picking has to accept as well.
  EXPECT_TRUE(plan.pick({-9, -9, 999, 999}).empty() && view.pick({-9, -9, 999, 999}).empty());

  model.addElement(makeBox({-9, -9, 0}, {9, 9, 9}));
  ARasterImage stamp(40, 40);  // smaller than the margins
  PlanPicture(model, 40, 40, 96, XYZ()).draw(&stamp);
  // The 40 * 40 pixels are compared with the first 6400 bytes of the larger paper. The rows do not
  // line up, but that makes no difference as long as the paper is the same everywhere.
  EXPECT_TRUE(std::equal(stamp.getBitmap()->bits.begin(), stamp.getBitmap()->bits.end(), paper.begin()));
}

TEST_F(ViewsTest, SayThatAPictureIsTooLarge) {
  // That makes 3,600,000,000 pixels, more than a signed number of 32 bits can hold, and four times
  // as many bytes. Both views must report it by the result of draw.
  constexpr int size = 60'000;
  Model model;
  model.addElement(makeBox({-9, -9, 0}, {9, 9, 9}));
  ARasterImage picture(size, size);
  EXPECT_EQ(PlanPicture(model, size, size, 96, XYZ(), 1200).draw(&picture), GRR_Stopped);
  Camera const camera(size, size, {0, -30, 10}, {}, 12, true, 1200);
  EXPECT_FALSE(ModelPicture(model, camera, size, size, ModelPicture::Shaded).draw(&picture));
}

TEST_F(ViewsTest, ConesAreBrightInTheSunUpToTheirTip) {
  for (auto const& [numSides, top] : {std::pair(24, 8), {24, 20}, {12, 8}}) {  // the steep one has a dark side, too
    Model model;
    model.addElement(makeCone(numSides, top));
    ARasterImage picture(width, height);
    ModelPicture(model, Camera(width, height, {24, -30, 20}, {0, 0, top / 2.0}, 6, true), width, height,
                 ModelPicture::Shaded)
        .draw(&picture);
    auto const findColor = [&](int y) { return picture.getBitmap()->pixel(width / 2, y); };
    // Goes down the middle column until the color is no longer that of the top row, which is the
    // background. It stops at row 100 at the latest, so tip + 60 below stays inside the picture.
    int tip = 0;
    while (tip < height / 2 && findColor(tip) == findColor(0)) ++tip;
    // Shortly below the tip, the lowest color byte must keep more than 88 percent of its value
    // farther down. A tip that is shaded too dark fails here.
    EXPECT_GT(int(findColor(tip + 10) & 0xFF), 0.88 * int(findColor(tip + 60) & 0xFF)) << top;

    // close to the border of the shade, in a picture that cuts it
    ModelPicture(model, Camera(width, height, {30, 24, 20}, {0, 0, 0.8 * top}, 80, true), width, height,
                 ModelPicture::Shaded)
        .draw(&picture);
    auto const findBrightness = [&](int x) { return int(picture.getBitmap()->pixel(x, height / 2) & 0xFF); };
    // Neighbors in the middle row may differ by 3 at most, so the light has to fade gradually,
    // with no visible edges between the flat sides of the cone.
    for (int x = 1; x < width; ++x) EXPECT_NEAR(findBrightness(x), findBrightness(x - 1), 3) << top << " " << x;
  }
}

TEST_F(ViewsTest, ThinSheetsLookTheSameWhenTheyAreGivenFromBothSides) {
  std::vector<std::uint8_t> pictures[2];
  for (bool const hasInside : {false, true}) {
    Model model;
    model.addElement(makeCone(24, 20, hasInside));
    pictures[hasInside] = draw(ModelPicture(model, Camera(width, height, {30, 24, 20}, {0, 0, 10}, 6, true), width,
                                            height, ModelPicture::Shaded));
  }
  int numChanged = 0;
  // Steps of four bytes compare one color byte of each pixel. Fewer than 20 of the 60,000 pixels
  // may change by more than 4.
  for (std::size_t i = 0; i < pictures[0].size(); i += 4) numChanged += std::abs(pictures[0][i] - pictures[1][i]) > 4;
  EXPECT_LT(numChanged, 20);
}

TEST_F(ViewsTest, SectionsLeaveTheLightAsItIsOnWhatStays) {
  for (double const top : {8, 30}) {
    Model model;
    model.addElement(makeCone(24, top));
    // A section plane takes two entries: a point on it, then a direction towards what stays. Here
    // the plane lies at 0.8 of the height, so of the cone with height 30 the part above 24 goes
    // away.
    Arr<double[3]> section;
    std::copy_n(XYZ(0, 0, 0.8 * top).data(), 3, *section.extend());
    std::copy_n(XYZ(0, 0, -1).data(), 3, *section.extend());
    for (XYZ const& eye : {XYZ(-30, 30, 25), XYZ(0, -40, 25)}) {
      Camera const camera(width, height, eye, {0, 0, top / 2}, 6, true);
      ARasterImage whole(width, height), cut(width, height);
      ModelPicture(model, camera, width, height, ModelPicture::Shaded).draw(&whole);
      ModelPicture(model, camera, width, height, ModelPicture::Shaded, section).draw(&cut);
      int numChanged = 0;
      // The camera looks at half the height of the cone, below the cut. So the lower half of the
      // picture shows what stays, and its light must not depend on the missing tip.
      for (int y = height / 2; y < height; ++y)
        for (int x = 0; x < width; ++x)
          numChanged +=
              std::abs(int(whole.getBitmap()->pixel(x, y) & 0xFF) - int(cut.getBitmap()->pixel(x, y) & 0xFF)) > 4;
      EXPECT_LT(numChanged, 5) << top << " " << eye.x;
    }
  }
}

TEST_F(ViewsTest, OnePartOfAnElementLightsUpAfterTheOther) {
  Model model;
  GElement* const element = model.addElement();
  for (int const tag : {1, 2}) {
    // The tag also serves as y, so the two lines lie apart and can be told from each other in the
    // picture.
    XYZ const ends[] = {{-5, double(tag), 0}, {5, double(tag), 0}};
    element->attachSubNode(new GLine(ends, tag), -1);
  }
  measure(element);
  PlanPicture plan(model, width, height, 96, XYZ());
  // Equal pictures fall together in a set. Two remain only if the second pick lights up something
  // else than the first one did.
  std::set<std::vector<std::uint8_t>> pictures;
  for (int const tag : {1, 2}) {
    Pick part(ElementId(1));
    part.pushTag(tag);
    plan.setPicks({&part});
    pictures.insert(draw(plan));
  }
  EXPECT_EQ(pictures.size(), 2u);
}

// In the model it is hardly there.
TEST_F(ViewsTest, TextsThatKeepTheirSizeLightUpAsAWhole) {
  GText* const text =
      new GText("To be built next year", 1e-5, 1. / 96, 0, nullptr, nullptr, 0, false, false, false, 0, 1);
  text->setTextFixedScreenSize(TextSize_Screen);
  Model model;
  model.addElement(text)->setObjectType(ObjType_Drafting);
  PlanPicture plan(model, width, height, 96, XYZ());
  ARasterImage picture(width, height);
  plan.draw(&picture);
  auto const plain = picture.getBitmap()->bits;
  Pick pick(ElementId(1));
  plan.setPicks({&pick});
  plan.redraw(&picture);
  EXPECT_FALSE(picture.getBitmap()->bits == plain);
  // Drawing anew over the plain picture must give the same as drawing from scratch. If only the
  // tiny place that the text takes in the model were renewed, the rest of the letters would stay
  // plain.
  EXPECT_TRUE(picture.getBitmap()->bits == draw(plan));
}

// Seen from above, what reads upwards lies beside its place.
TEST_F(ViewsTest, TextsOnWallsAreWholeInPlans) {
  XYZ const along(0, 0, 1), up(0, 1, 0);
  GText* const text = new GText("Room", 1. / 48, 1. / 96, 0, along.data(), up.data(), 0, false, false, false, 0, 1);
  Model model;
  GElement* const symbol = model.addSymbol();
  symbol->attachSubNode(text, -1);
  GElement* const element = model.addInstance(symbol, Trf());
  for (GElement* const graphics : {symbol, element}) graphics->setObjectType(ObjType_Drafting);
  PlanPicture plan(model, width, height, 96, XYZ());
  ARasterImage picture(width, height);
  // The same plan and picture serve both places, so the second round also shows whether the text
  // is gone from where it was before.
  for (double const x : {0, -9}) {
    text->setCoord(XYZ(x, 0, 0).data());
    // The order matters: the text has moved, then the symbol is measured before the instance that
    // shows it, and after that the plan hears that element 1 has changed. Symbols take no number
    // among the elements, so the instance is number 1.
    for (GElement* const graphics : {symbol, element}) measure(graphics);
    plan.invalidate(1);
    plan.redraw(&picture);
    EXPECT_TRUE(picture.getBitmap()->bits == draw(PlanPicture(model, width, height, 96, XYZ())));
    std::set<int> columns;
    // Picks in strips one pixel wide and as high as the picture, and so finds the columns that the
    // text covers for picking. More than 60 of them means that the whole word can be hit.
    for (int i = 0; i < width; ++i)
      if (!plan.pick({i, 0, i + 1, height}).empty()) columns.insert(i);
    EXPECT_GT(columns.size(), 60u);
  }
}

// Who clicks takes the last one: it lies on top.
TEST_F(ViewsTest, FindElementsInTheOrderOfTheirNumbers) {
  Model model;
  // All boxes share one center and grow with their number, from 0.06 by 0.04 to 18 by 12, so that
  // many of them lie in the picked rectangle together.
  for (int i = 1; i <= 300; ++i) model.addElement(makeBox({-0.03 * i, -0.02 * i, 0}, {0.03 * i, 0.02 * i, 1}));
  Arr<int> const found = PlanPicture(model, width, height, 96, XYZ()).pick({0, 0, width, height});
  EXPECT_GT(found.size(), 50);
  EXPECT_TRUE(std::ranges::is_sorted(found));
}

// Boxes with others in them, one of glass, a placed symbol, and a column and a roof that are cut off
TEST_F(ViewsTest, WhatIsFoundAtAPixelLightsUpThereAndNothingElse) {
  Model model;
  // Each round adds an outer box with an odd number and one inside it with the next even number.
  // For i = 5, the outer box starts at (-4.9, 6, 0) and is number 11, the inner one is 12.
  for (int i = 0; i < 8; ++i) {
    XYZ const low(5.1 * (i % 4) - 10, 6 * (i / 4), 0), size(4, 4, 4), inset(0.5, 0.5, 0.5);
    model.addElement(makeBox(low, low + size));
    model.addElement(makeBox(low + inset, low + size - inset));
  }
  GPolyMesh* const glass = makeBox({11, 0, 0}, {14, 3, 3});
  glass->setMaterialID(ElementId(Glass));
  model.addElement(glass);
  GElement* const symbol = model.addSymbol();
  symbol->attachSubNode(makeBox({0, 0, 0}, {3, 3, 3}), -1);
  measure(symbol);
  model.addInstance(symbol, Trf(XYZ(-15, 6, 0)));
  model.addElement(makeBox({-12, -4, 0}, {-11, -3, 20}));
  model.addElement(makeBox({-20, -20, 20}, {20, 20, 21}));
  Arr<double[3]> section;
  for (XYZ const& entry : {XYZ(0, 0, 6), XYZ(0, 0, -1)}) std::copy_n(entry.data(), 3, *section.extend());
  Camera const camera(width, height, {-5, -30, 25}, {0, 3, 2}, 8, true);
  ModelPicture view(model, camera, width, height, ModelPicture::Shaded, section);
  std::vector<int> found;  // by pixels, from the lowest row on
  // This is the order in which the picture stores its rows, so that one index serves for both:
  // pixel number place has its color at byte 4 * place.
  for (int y = height - 1; y >= 0; --y)
    for (int x = 0; x < width; ++x) found.push_back(view.pick(x, y));
  // 0 stands for pixels where nothing is. The even numbers to 16 are hidden in their boxes, 17 is
  // the glass, 18 the placed symbol and 19 the column below the cut. The roof, 20, lies above the
  // section and must not be found.
  EXPECT_EQ(std::set(found.begin(), found.end()), (std::set{0, 1, 3, 5, 7, 9, 11, 13, 15, 17, 18, 19}));
  // Tells whether one of the eight neighbors belongs to another element. Edges are drawn and
  // smoothed there, so such pixels say nothing about the highlight.
  auto const isBorder = [&](int place) {
    for (int const row : {-width, 0, width})
      for (int const column : {-1, 0, 1})
        if (found[std::size_t(place + row + column)] != found[std::size_t(place)]) return true;
    return false;
  };
  auto const plain = draw(view);
  for (int i = 1; i <= model.numElements(); ++i) {
    view.highlight(i);
    auto const highlighted = draw(view);
    int numWrong = 0;
    // Leaves out the outermost pixels, as isBorder reads a row and a column to each side. The
    // first place is 301, whose lowest neighbor is 0; the last is 59,698, whose highest is 59,999.
    for (int place = width + 1; place < (height - 1) * width - 1; ++place) {
      // Compares the three color bytes and leaves out the fourth. The loop also runs over hidden
      // elements and the roof, for which no pixel away from a border may change.
      bool const isLit = !std::equal(&plain[4 * place], &plain[4 * place + 3], &highlighted[4 * place]);
      numWrong += isLit != (found[std::size_t(place)] == i) && !isBorder(place);
    }
    EXPECT_EQ(numWrong, 0) << i;
  }
  view.highlight(0);
  EXPECT_TRUE(draw(view) == plain);
}

TEST_F(ViewsTest, SectionsTakeTheLabelsOfWhatTheyCutAway) {
  // Draws a floor with one label for each height, cut at z = 4. The height is also the x of the
  // label, so the one at 5 stands aside and would show if it were not taken away.
  auto const drawLabels = [](std::initializer_list<double> heights) {
    Model model;
    model.addElement(makeBox({-9, -9, -1}, {9, 9, 0}));
    GElement* const labels = model.addElement();
    labels->setObjectType(ObjType_Drafting);
    for (double const z : heights) {
      GText* const label = new GText("Room", 1. / 48, 1. / 48, 0, nullptr, nullptr, 0, true, false, false, 0, 1);
      label->setCoord(XYZ(z, 0, z).data());
      labels->attachSubNode(label, -1);
    }
    measure(labels);
    Arr<double[3]> section;
    for (XYZ const& entry : {XYZ(0, 0, 4), XYZ(0, 0, -1)}) std::copy_n(entry.data(), 3, *section.extend());
    Camera const camera(width, height, {0, -20, 20}, {}, 10, true);
    return draw(ModelPicture(model, camera, width, height, ModelPicture::Shaded, section));
  };
  auto const below = drawLabels({0});
  // Makes sure that a label below the cut is visible at all; otherwise the comparison after it
  // would prove nothing.
  EXPECT_FALSE(below == drawLabels({}));
  EXPECT_TRUE(below == drawLabels({0, 5}));
}

// Three times as many pixels an inch
TEST_F(ViewsTest, PrintsLookLikeTheScreen) {
  struct Ink {
    // The borders start the wrong way round, so that the first dark pixel sets all four. In an
    // empty picture left stays greater than right, which expectSame reports.
    double left = width, right = 0, top = height, bottom = 0, amount = 0;
  };
  auto const findInk = [](std::vector<std::uint8_t> const& pixels, int scale) {
    Ink ink;
    for (int y = 0; y < scale * height; ++y)
      for (int x = 0; x < scale * width; ++x) {
        double const darkness = 1 - pixels[std::size_t(y * scale * width + x) * 4 + 1] / 255.0;
        // Everything is counted in pixels of the screen: at scale 3, nine pixels of the print make
        // up one. Faint pixels add to the amount but do not move the borders.
        ink.amount += darkness / (scale * scale);
        if (darkness < 0.5) continue;
        ink.left = std::min(ink.left, double(x) / scale);
        // The far edge of the pixel counts, not its start. Columns 30 to 32 of the print thus
        // reach from 10 to 11, just like column 10 of the screen.
        ink.right = std::max(ink.right, (x + 1.0) / scale);
        ink.top = std::min(ink.top, double(y) / scale);
        ink.bottom = std::max(ink.bottom, (y + 1.0) / scale);
      }
    return ink;
  };
  auto const expectSame = [&](char const* what, auto const& makeView) {
    Ink const screen = findInk(draw(makeView(1)), 1), print = findInk(draw(makeView(3), 3), 3);
    EXPECT_LT(screen.left, screen.right) << what;
    EXPECT_NEAR(print.left, screen.left, 1.5) << what;
    EXPECT_NEAR(print.right, screen.right, 1.5) << what;
    EXPECT_NEAR(print.top, screen.top, 1.5) << what;
    EXPECT_NEAR(print.bottom, screen.bottom, 1.5) << what;
    EXPECT_NEAR(print.amount / screen.amount, 1, 0.1) << what;
  };
  Model lines, labels, bodies;
  XYZ const ends[] = {{-8, -3, 0}, {8, 5, 0}}, along(0.8, 0.6, 0), up(-0.6, 0.8, 0);
  GLine* const line = new GLine(ends, -1);
  line->setGStyleId(styleOf(OST_Walls));
  lines.addElement(line);
  GText* const label = new GText("Hall", 1. / 48, 1. / 48, 0, along.data(), up.data(), 0, true, false, false, 0, 1);
  labels.addElement(label)->setObjectType(ObjType_Drafting);
  GPolyMesh* const box = makeBox({-5, -5, 0}, {5, 5, 5});
  box->setGStyleId(styleOf(OST_Walls));
  bodies.addElement(box);
  // The scale of the plan stays 96, while the size of the picture and the resolution grow
  // together. Anything that is sized in pixels and ignores the resolution would come out too small
  // in the print.
  for (Model const* model : {&lines, &labels})
    expectSame(model == &lines ? "line" : "label",
               [&](int scale) { return PlanPicture(*model, scale * width, scale * height, 96, XYZ(), scale * 96); });
  for (bool const isPerspective : {false, true})
    expectSame(isPerspective ? "perspective" : "in depth", [&](int scale) {
      Camera const camera(scale * width, scale * height, {-10, -30, 15}, {}, scale * 12, isPerspective, scale * 96);
      return ModelPicture(bodies, camera, scale * width, scale * height, ModelPicture::HiddenLines);
    });
}

TEST_F(ViewsTest, PlansOfSmallerScalesHaveThinnerLines) {
  Model model;
  XYZ const ends[] = {{-20, 0, 0}, {20, 0, 0}};
  GLine* const line = new GLine(ends, -1);
  line->setGStyleId(styleOf(OST_Walls));
  model.addElement(line);
  for (int const scale : {48, 192}) {
    ARasterImage picture(width, height);
    PlanPicture(model, width, height, scale, XYZ()).draw(&picture);
    int thickness = 0;
    // The line runs level through the picture, so the dark pixels in the middle column are its
    // thickness.
    for (int y = 0; y < height; ++y) thickness += (picture.getBitmap()->pixel(width / 2, y) & 0xFF) < 0x80;
    // A scale four times smaller halves the thickness here; it does not shrink the line to a
    // quarter.
    EXPECT_EQ(thickness, scale == 48 ? 6 : 3);
  }
}

// Letters stand upright there: half of them would hang in the sun, and the others lie in the shade.
TEST_F(ViewsTest, LabelsAreAsBrightInTheShade) {
  Model model;
  model.addElement(makeBox({-20, -20, -1}, {20, 20, 0}));
  model.addElement(makeBox({-20, -6, 0}, {20, -5, 3}));  // throws a shadow on the floor behind it
  GElement* const roundThing = model.addSymbol();
  roundThing->attachSubNode(makeCone(24, 20), -1);
  measure(roundThing);
  model.addInstance(roundThing, Trf(XYZ(-50, -20, -20)));
  ARasterImage pixels(4, 4);
  pixels.getBitmap()->forEachPixel({0, 0, 4, 4}, [](std::uint32_t& pixel) { pixel = 0x803060C0; });
  TestImageInfo info;  // beside the label, and see-through
  info.image = &pixels;
  info.setWidth(4);
  info.setHeight(2);
  info.getTrfForWrite()->setTranslation({-3, 0, 0.1});
  model.addElement(new GImage(&info))->setDetail(true);
  GText* const label = new GText("Reception", 1. / 48, 1. / 48, 0, nullptr, nullptr, 0, true, false, false, 1, 1);
  label->setCoord(XYZ(0, -3.8, 0).data());
  label->setGStyleId(styleOf(OST_Ceilings));
  model.addElement(label)->setObjectType(ObjType_Drafting);
  ARasterImage picture(width, height);
  ModelPicture(model, Camera(width, height, {8, -1, 2.5}, {0, -3.8, 0}, 20, true), width, height, ModelPicture::Shaded)
      .draw(&picture);
  int numDark = 0, numBright = 0;
  picture.getBitmap()->forEachPixel({0, 0, width, height}, [&](std::uint32_t color) {
    // Takes pure red alone, with no green or blue, as the color of the letters. 0xFF0000 is bright
    // and 0x800000 dark, while 0xFF8080, a blend with the ground, counts as neither.
    bool const isRed = (color & 0xFFFF) == 0 && (color & 0xFF0000) != 0;
    if (isRed) ++((color & 0xFF0000) == 0xFF0000 ? numBright : numDark);
  });
  // Without enough bright pixels, a label that is missing or hidden would pass the check for dark
  // ones.
  EXPECT_GT(numBright, 500);
  EXPECT_EQ(numDark, 0);
}

TEST_F(ViewsTest, LabelsHideTheLinesUnderThemAlsoBesideSeeThroughImages) {
  ARasterImage pixels(4, 4);
  pixels.getBitmap()->forEachPixel({0, 0, 4, 4}, [](std::uint32_t& pixel) { pixel = 0x803060C0; });
  TestImageInfo info(&pixels, 4, 4);
  info.getTrfForWrite()->setTranslation({8, 0, 1});
  std::vector<std::uint8_t> labels[2];
  for (bool const hasImage : {false, true}) {
    Model model;
    model.addElement(makeBox({-20, -20, -1}, {20, 20, 0}));
    XYZ const ends[] = {{-12, 0, 0}, {4, 0, 0}};
    GLine* const line = new GLine(ends, -1);
    line->setGStyleId(styleOf(OST_Walls));
    model.addElement(line);
    GText* const label = new GText("Hall", 1. / 16, 1. / 48, 0, nullptr, nullptr, 0, true, false, false, 0, 1);
    label->setCoord(XYZ(-4, -1, 0).data());
    model.addElement(label)->setObjectType(ObjType_Drafting);
    if (hasImage) model.addElement(new GImage(&info))->setDetail(true);
    ARasterImage picture(width, height);
    ModelPicture(model, Camera(width, height, {0, -20, 6}, {}, 12, true), width, height, ModelPicture::Shaded)
        .draw(&picture);
    // The image stands at x = 8, right of the middle, so the left half holds just the label, the
    // line and the floor. The top byte of the pixels is left out.
    picture.getBitmap()->forEachPixel({0, 0, width / 2, height}, [&](std::uint32_t color) {
      for (int const shift : {0, 8, 16}) labels[hasImage].push_back(std::uint8_t(color >> shift));
    });
  }
  EXPECT_TRUE(labels[0] == labels[1]);
}

TEST_F(ViewsTest, ImagesLookTheSameInOneElementWithGlass) {
  for (std::uint32_t const color : {0x3060C0u, 0x803060C0u}) {  // the second one is see-through
    ARasterImage pixels(4, 4);
    pixels.getBitmap()->forEachPixel({0, 0, 4, 4}, [&](std::uint32_t& pixel) { pixel = color; });
    TestImageInfo info(&pixels, 12, 8);
    info.getTrfForWrite()->setTranslation({0, 0, 1});
    std::vector<std::uint8_t> pictures[2];
    for (bool const isApart : {false, true}) {
      Model model;
      model.addElement(makeBox({-10, -10, 0}, {10, 10, 1}));
      model.addElement(makeBox({-4, -5, 1}, {0, -4, 5}));  // throws a shadow on the image
      GElement* const sign = model.addElement(new GImage(&info));
      sign->setDetail(true);
      GPolyMesh* const glass = makeBox({1, -2, 2}, {5, 3, 3});
      glass->setMaterialID(ElementId(Glass));
      // The glass is either an element of its own or a part of the sign. Both ways must give the
      // same bytes, although one element then holds an image and something see-through.
      if (isApart) model.addElement(glass);
      else sign->attachSubNode(glass, -1);
      measure(sign);
      pictures[isApart] = draw(
          ModelPicture(model, Camera(width, height, {5, -20, 25}, {}, 14, true), width, height, ModelPicture::Shaded));
    }
    EXPECT_TRUE(pictures[0] == pictures[1]) << color;
  }
}

// So that trees have no halos before glass and shade
TEST_F(ViewsTest, GlassAndShadeAreSeenThroughImagesThatAreNearlyClear) {
  ARasterImage pixels(4, 4);
  // The top byte says how clear a pixel is: 0 covers fully, and 0xFC lets nearly everything
  // through. Black like this should take about 3 from a white of 255, so the limit of 6 below
  // leaves some room.
  pixels.getBitmap()->forEachPixel({0, 0, 4, 4}, [](std::uint32_t& pixel) { pixel = 0xFC000000; });
  TestImageInfo info(&pixels, 30, 30);
  info.getTrfForWrite()->setTranslation({0, 0, 8});
  Model model;
  model.addElement(makeBox({-10, -10, 0}, {10, 10, 1}));
  model.addElement(makeBox({-4, -5, 1}, {0, -4, 5}));
  GPolyMesh* const glass = makeBox({1, -2, 2}, {5, 3, 3});
  glass->setMaterialID(ElementId(Glass));
  model.addElement(glass);
  Camera const camera(width, height, {5, -20, 25}, {}, 14, true);
  auto const plain = draw(ModelPicture(model, camera, width, height, ModelPicture::Shaded));
  model.addElement(new GImage(&info))->setDetail(true);
  auto const veiled = draw(ModelPicture(model, camera, width, height, ModelPicture::Shaded));
  // The veil must change something, or the limit after it would also hold for an image that is not
  // drawn.
  EXPECT_FALSE(veiled == plain);
  int most = 0;
  for (std::size_t i = 0; i < plain.size(); ++i) most = std::max(most, std::abs(plain[i] - veiled[i]));
  EXPECT_LT(most, 6);
}

TEST_F(ViewsTest, TerrainThrowsNoShadowAndMayBeWater) {
  // Looks straight down on a sheet that floats above a floor. At 12 pixels a unit, the sheet
  // covers columns 90 to 210 and rows 40 to 160: (150, 150) is on it, (70, 20) just outside where
  // its shadow falls, and (290, 190) far from both.
  auto const drawUnder = [&](ElementId category, HouseMaterial material) {
    Model model;
    model.addElement(makeBox({-20, -20, -1}, {20, 20, 0}));
    GPolyMesh* const sheet = makeBox({-5, -5, 5}, {5, 5, 5.5});
    sheet->setGStyleId(styleOf(category));
    sheet->setMaterialID(ElementId(material));
    model.addElement(sheet);
    ARasterImage picture(width, height);
    ModelPicture(model, Camera(width, height, {0, 0, 40}, {}, 12, false), width, height, ModelPicture::Shaded)
        .draw(&picture);
    // on the sheet, in its shadow, and beside both
    return std::array{picture.getBitmap()->pixel(150, 150), picture.getBitmap()->pixel(70, 20),
                      picture.getBitmap()->pixel(290, 190)};
  };
  // The wall proves that the second pixel does lie in a shadow. Its color beside the sheet then
  // serves as the measure for the terrain, under which the floor must look just as bright.
  auto const [wall, inItsShadow, beside] = drawUnder(OST_Walls, Lawn);
  EXPECT_TRUE(wall != beside && inItsShadow != beside);
  for (HouseMaterial const material : {Lawn, Glass}) {
    auto const [terrain, below, besideIt] = drawUnder(OST_Topography, material);
    EXPECT_TRUE(terrain != beside && below == beside && besideIt == beside) << material;
  }
}

}
