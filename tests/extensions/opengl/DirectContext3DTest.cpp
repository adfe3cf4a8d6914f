/*
 * Reads single pixels back to check how geometry that outside code draws through DirectContext3D
 * appears in a picture. A test hands its drawing code to show, which keeps it in outside, puts a
 * GDirectContext3D node into the picture and paints it once. The hooks before and after run on
 * either side of that node, to set up the context or to probe what is left of it. drawOne fills
 * the buffers and flushes them. Outside code may call paintAnother, which runs the same hooks and
 * code again, nested, so such a test needs a stop of its own.
 */
#include "GNodes/Placement/GDirectContext3D.h"
#include "GraphUtil/Contexts/GOutput.h"
#include "GraphUtil/DirectContext3D/DirectContext3D.h"
#include "GraphUtil/DirectContext3D/DirectContext3DEffectInstance.h"
#include "GraphUtil/DirectContext3D/DirectContext3DIndexBuffer.h"
#include "GraphUtil/DirectContext3D/DirectContext3DVertexBuffer.h"
#include "platform/geometry/Outline.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/HostTest.h"
#include "tests/support/OutsideCode.h"
#include <optional>
#include <utility>
#include <vector>

namespace {

constexpr std::uint32_t white = 0xFFFFFF, red = 0xFF0000, green = 0x00FF00, blue = 0x0000FF;  // pixels: 0xTTRRGGBB
using Bits = DirectContext3DVertexFormatBits;
using Type = DirectContext3DPrimitiveType;

// The window shows 66.7 x 50 feet round the origin, 12 pixels a foot. The eye is above.
class GlDirectContext3DTest : public HostTest {
protected:
  // The function stored in picture.draw holds place by reference, and a default or temporary place
  // is gone once show has returned, so the picture can be painted again only from within show.
  // Hooks and algorithm are read during painting; set them before the call.
  void show(std::function<void()> draw, Trf const& place = {}) {
    outside.emplace(std::move(draw));
    picture.prepare = [this](GContextViewportInfo& viewport) {
      // An address with no object behind it, so whatever gets this view must not read through it.
      viewport.setDBView(reinterpret_cast<DBView const*>(8));
      viewport.setDrawingAlgorithm(algorithm);
    };
    picture.draw = [&](GContextZBuffer& context) {
      before(context);
      GDirectContext3D const node("application", "source", Outline(), &place);
      context.drawRenderNode(GDirectContext3DRenderNode(&node));
      after(context);
    };
    picture.update();
  }
  // Meant for outside code, while picture is still being painted. The copied functions refer to
  // the same hooks, algorithm and place, so those take effect a second time inside the first run.
  void paintAnother() {  // window that shows the same
    DepthPicture other(&view);
    other.prepare = picture.prepare;
    other.draw = picture.draw;
    other.update();
  }
  std::uint32_t pixel(int x, int y) { return picture.pixel(x, y); }

  WindowView view;
  DepthPicture picture{&view};
  std::optional<OutsideCode> outside;
  DrawingAlgorithm algorithm = DA_Default;
  // The empty hook is copied into after, so before must be declared first. Thanks to it, show can
  // call both without asking whether they are set.
  std::function<void(GContextZBuffer&)> before = [](GContextZBuffer&) {}, after = before;
};

// Maps seven units a point whatever the format, so the three points of drawOne take 21, the whole
// of its buffer. Each format has a stream and a vertex type of its own, hence the generic addAll.
// The normal points down, away from the eye.
void add(DirectContext3DVertexBuffer& buffer, Bits::Enum bits, std::vector<XYZ> const& points) {
  ColorWithTransparency const color(0, 0, 255, 0);
  XYZ const normal(0, 0, -1);
  buffer.map(int(7 * points.size()));
  auto const addAll = [&](auto stream, auto const& makeVertex) {
    for (XYZ const& point : points) stream.addVertex(makeVertex(point));
  };
  using Position = DirectContext3DVertexPosition;
  using Colored = DirectContext3DVertexPositionColored;
  using Normal = DirectContext3DVertexPositionNormal;
  using NormalColored = DirectContext3DVertexPositionNormalColored;
  switch (bits) {
  case Bits::Position: addAll(buffer.getVertexStreamPosition(), [&](XYZ p) { return Position(p); }); break;
  case Bits::PositionColored:
    addAll(buffer.getVertexStreamPositionColored(), [&](XYZ p) { return Colored(p, color); });
    break;
  case Bits::PositionNormal:
    addAll(buffer.getVertexStreamPositionNormal(), [&](XYZ p) { return Normal(p, normal); });
    break;
  case Bits::PositionNormalColored:
    addAll(buffer.getVertexStreamPositionNormalColored(), [&](XYZ p) { return NormalColored(p, normal, color); });
    break;
  }
  buffer.unmap();
}

// A red triangle, line or point round there; blue when its vertices have a colour
void drawOne(Bits::Enum bits, Type::Enum type, XYZ const& at, double transparency = 0) {
  // The corners lie round the given place, two at y - 2 and one at y + 2. The line joins the lower
  // two and the point is the upper one: with at.y = 5 the line is at y = 3, with at.y = 10 the
  // point is at y = 12. The tests choose their pixels by this.
  DirectContext3DVertexBuffer vertices(21);
  add(vertices, bits, {at + XYZ(-2, -2, 0), at + XYZ(2, -2, 0), at + XYZ(0, 2, 0)});
  DirectContext3DIndexBuffer indices(3);
  indices.map(3);
  if (type == Type::TriangleList) indices.getIndexStreamTriangle().addTriangle({0, 1, 2});
  if (type == Type::LineList) indices.getIndexStreamLine().addLine({0, 1});
  if (type == Type::PointList) indices.getIndexStreamPoint().addPoint(DirectContext3DIndexPoint(2));
  indices.unmap();
  DirectContext3DVertexFormat format(bits);
  DirectContext3DEffectInstance effect(bits);
  // COLORREF keeps red in its lowest byte, so this is what a pixel shows as 0xFF0000.
  effect.setColor(0x0000FF);
  effect.setTransparency(transparency);
  // Three indices are announced for every type, though the line fills two and the point one. What
  // gets drawn is set by the last two arguments: one primitive, from the start.
  DirectContext3D::flushBuffer(&vertices, 3, &indices, 3, &format, &effect, type, 0, 1);
}

TEST_F(GlDirectContext3DTest, DrawsAllKindsOfVerticesWhereNothingHidesThem) {
  Bits::Enum const kinds[] = {Bits::Position, Bits::PositionColored, Bits::PositionNormal, Bits::PositionNormalColored};
  // It spans y from -20 to -5 at z = 5 and so covers the second set of shapes, at y = -10 and z =
  // 0. They stay hidden only if outside geometry is tested against the depth of what was drawn
  // earlier.
  before = [](GContextZBuffer& context) {  // a floor, over the lower row
    context.drawRenderNode(GColorRenderNode(green));
    Arr<double[3]> floor;
    for (XYZ const& p : {XYZ(-30, -20, 5), {30, -20, 5}, {30, -5, 5}, {-30, -5, 5}})
      std::copy_n(p.data(), 3, *floor.extend());
    context.output()->drawRegion({4}, floor);
  };
  // No colour is set here on purpose: the line turns out green only if the context's colour has
  // survived the outside code.
  after = [](GContextZBuffer& context) {  // goes on in the colour of the floor
    context.output()->drawLine(XYZ(-20, 20, 0).data(), XYZ(20, 20, 0).data(), nullptr);
  };
  show([&] {
    for (int i = 0; i < 4; ++i)
      for (int type = 0; type < 3; ++type) {
        drawOne(kinds[i], Type::Enum(type), {-20.0 + 10 * i, 5.0 * type, 0});
        drawOne(kinds[i], Type::Enum(type), {-20.0 + 10 * i, -10, 0});
      }
  });
  for (int i = 0; i < 4; ++i) {
    // Columns 160, 280, 400 and 520. Kinds 2 and 3 have normals and are lit; kinds 1 and 3 have
    // colours, which win over the red of the effect.
    int const x = 400 + 12 * (-20 + 10 * i);
    bool const isLit = i >= 2;
    auto const look = [&](int column, int row) {  // lit surfaces are darker, where the sun doesn't reach them
      std::uint32_t const found = pixel(column, row);
      // Light changes the shade, so for a lit pixel only the hue counts: any blue in it makes it
      // blue, otherwise it is taken for red. White stays white, so a missing shape is still
      // noticed.
      return isLit && found != white ? (found & 0xFF ? blue : red) : found;
    };
    std::uint32_t const expected = i % 2 ? blue : red;
    EXPECT_EQ(look(x, 300), expected) << i;
    // This line is at y = 3, on the border of rows 263 and 264; the upper one is read.
    EXPECT_EQ(look(x, 299 - 12 * 3), expected) << i;   // the line
    EXPECT_EQ(look(x, 299 - 12 * 12), expected) << i;  // the point
    EXPECT_EQ(look(x, 300 - 12 * 14), white) << i;
    EXPECT_EQ(pixel(x, 300 + 12 * 10), green) << i;  // below the floor
  }
  EXPECT_EQ(pixel(400, 299 - 12 * 20), green);
}

TEST_F(GlDirectContext3DTest, ShowsWhatLiesBehindGlass) {
  for (Bits::Enum const bits : {Bits::Position, Bits::PositionColored}) {
    show([bits] {
      for (double height : {10, 0})  // the nearer one first
        drawOne(bits, Type::TriangleList, {0, 0, height}, 0.5);
    });
    // Neither red nor blue adds to the green byte, so it tells how much white is left: 255, then
    // 127.5, then 63.75. If the near triangle hid the far one, about 128 would remain.
    EXPECT_NEAR(int(pixel(400, 300) >> 8 & 0xFF), 64, 2) << bits;  // a quarter of the white ground is left
  }
}

TEST_F(GlDirectContext3DTest, HighlightsAllThatIsSelected) {
  before = [](GContextZBuffer& context) { context.setHilited(true); };
  show([] {
    drawOne(Bits::Position, Type::TriangleList, {0, 0, 0});
    drawOne(Bits::Position, Type::LineList, {10, 0, 0});
  });
  EXPECT_NE(pixel(400, 300), red);
  // This line is at y = -2, on the border of rows 323 and 324. It must differ from white too, or a
  // line that wasn't drawn would pass.
  EXPECT_NE(pixel(520, 323), red);
  EXPECT_NE(pixel(520, 323), white);
}

TEST_F(GlDirectContext3DTest, HasTheNumberOfItsElementWhereNumbersAreDrawn) {
  // Read as COLORREF this is a red of 7, which is 0x070000 in a pixel; hence the swap before
  // counting.
  constexpr COLORREF number = 0x000007;
  algorithm = DA_OcclusionCulling;
  before = [](GContextZBuffer& context) { context.drawRenderNode(GColorRenderNode(number)); };
  show([] {
    for (int type = 0; type < 3; ++type)
      drawOne(Bits::PositionNormalColored, Type::Enum(type), {0, 5.0 * type, 0}, /*transparency=*/0.5);
  });
  int const numPixels = picture.count(gfx::swapRedAndBlue(number));
  // The triangle alone covers 4 x 4 / 2 = 8 square feet of 144 pixels each, 1152 in all.
  EXPECT_GT(numPixels, 1000);
  // Every pixel is either exactly the number or white. Light, vertex colour or blending at the
  // edges or through the transparency would make a third value, and so the number of some other
  // element.
  EXPECT_EQ(numPixels + picture.count(white), 800 * 600);
}

// While outside code draws, the application may paint another window that shows some, too.
TEST_F(GlDirectContext3DTest, PutsBackWhatOthersHaveSet) {
  COLORREF color = 0x123456, found = 0;
  DirectContext3D::setOverrideColor(&color);
  bool isInner = false;
  show([&] {
    // The first run sets the flag and goes on. The run nested in paintAnother finds it set and
    // returns, which ends the recursion.
    if (std::exchange(isInner, true)) return;
    paintAnother();
    // Asked after the nested painting, so that a camera lost or changed by it is noticed.
    EXPECT_EQ(DirectContext3D::getCamera().getHorizontalExtent(), 100);
    drawOne(Bits::Position, Type::TriangleList, {0, 0, 0});
  });
  // The override must be out of force while outside code draws, or the triangle would have its
  // colour, and back in force afterwards.
  EXPECT_EQ(pixel(400, 300), red);
  EXPECT_TRUE(DirectContext3D::getOverrideColor(&found) && found == color);
  // The override belongs to no window or fixture and would last into the tests that follow.
  DirectContext3D::setOverrideColor(nullptr);
}

TEST_F(GlDirectContext3DTest, TellsTheHighlightOfItsOwnWindow) {
  std::vector<bool> areHighlighted;
  // The list is empty when the outer picture begins, so that one is highlighted. Its code adds
  // true and then paints the other window, where the hook finds an entry and turns the highlight
  // off. The inner code adds false and, with two entries, stops.
  before = [&](GContextZBuffer& context) { context.setHilited(areHighlighted.empty()); };
  show([&] {
    COLORREF color;
    areHighlighted.push_back(DirectContext3D::getOverrideColor(&color));
    if (areHighlighted.size() == 1) paintAnother();
  });
  EXPECT_EQ(areHighlighted, (std::vector{true, false}));
}

TEST_F(GlDirectContext3DTest, ReadsNothingBeyondItsBuffers) {
  int const wild[] = {-2147483647 - 1, -1, 0, 1, 3, 2147483647};
  show([&] {
    DirectContext3DVertexBuffer vertices(9);
    add(vertices, Bits::Position, {{0, 0, 0}});
    DirectContext3DIndexBuffer indices(6);
    indices.map(6);
    // With one vertex in the buffer only index 0 is valid, so both triangles reach outside it.
    indices.getIndexStreamTriangle().addTriangles({{0, 1, 65535}, {0, -1, 2}});
    DirectContext3DVertexFormat format(Bits::Position);
    DirectContext3DEffectInstance effect(Bits::Position);
    DirectContext3DVertexBuffer const unmapped(2147483647);  // no memory is taken before it is mapped
    // Six values in four places make 1296 calls. The remainder is taken before the absolute value,
    // as the lowest int has no positive counterpart: it yields -2 and thus type 2, while 3 yields
    // 0 and 2147483647 yields 1, so all three types occur.
    for (int vertexCount : wild)
      for (int indexCount : wild)
        for (int start : wild)
          for (int count : wild)
            DirectContext3D::flushBuffer(&vertices, vertexCount, &indices, indexCount, &format, &effect,
                                         Type::Enum(std::abs(count % 3)), start, count);
  });
  EXPECT_EQ(pixel(100, 100), white);
}

TEST_F(GlDirectContext3DTest, TellsClipPlanesInTheCoordinatesOfOutsideCode) {
  before = [&](GContextZBuffer& context) {  // nothing is seen on the left; then an instance begins
    GClippingRenderNode clipping;
    clipping.setModelClipping(true);
    context.drawRenderNode(clipping);
    Arr<double[3]> planes;
    // One plane takes two entries, a point on it and its normal, which points to the side that
    // stays.
    for (XYZ const& each : {XYZ(0, 0, 0), XYZ(1, 0, 0)}) std::copy_n(each.data(), 3, *planes.extend());
    context.setClipPlanes(planes);
    // Pushed after the planes are set, which are therefore meant in the coordinates outside the
    // instance.
    view.pushLocalTrf(Trf(XYZ(5, 0, 0)), 1, false, ScaleControl_Sheet);
    context.drawRenderNode(GMatrixRenderNode());
  };
  Arr<ClipPlane> planes;
  show(
      [&] {
        planes = DirectContext3D::getClipPlanes();
        drawOne(Bits::Position, Type::TriangleList, {-15, 0, 0});
      },
      Trf(XYZ(10, 0, 0)));
  // Undoes the push in the hook, which ran once because show paints one picture.
  view.popLocalTrf(false);
  ASSERT_EQ(planes.size(), 1);
  // The instance moves outside code by 5 and place by another 10, so the plane at x = 0 is at -15
  // for it. The triangle drawn there is cut through its middle: white just left of column 400, red
  // just right of it.
  EXPECT_EQ(planes[0].getOrigin().x, -15);
  EXPECT_EQ(planes[0].getNormal().x, 1);
  EXPECT_EQ(pixel(396, 300), white);
  EXPECT_EQ(pixel(404, 300), red);
}

// Turned and moved, under a camera 50 feet above the origin: it draws a see-through line to below the eye.
TEST_F(GlDirectContext3DTest, ShowsOutsideCodeWhereTheEyeIs) {
  WindowView near(12, {0, 0, 1}, {0, 1, 0}, 50);
  DepthPicture other(&near);
  Trf const place({0, 1, 0}, {-1, 0, 0}, {0, 0, 1}, {10, 0, 5});
  XYZ eye;
  OutsideCode const code([&] {
    eye = DirectContext3D::getCamera().getEyePosition();
    // The 2 makes up for the line lying at y - 2, so it passes right under the eye, and z = -5
    // with the 5 of place gives height 0. Place makes a quarter turn, so a line along x stands
    // upright in the picture; hence three rows of one column are read.
    drawOne(Bits::Position, Type::LineList, {eye.x, eye.y + 2, -5}, /*transparency=*/0.5);
  });
  other.prepare = [](GContextViewportInfo& viewport) { viewport.setDBView(reinterpret_cast<DBView const*>(8)); };
  other.draw = [&](GContextZBuffer& context) {
    GDirectContext3D const node("application", "source", Outline(), &place);
    context.drawRenderNode(GDirectContext3DRenderNode(&node));
  };
  other.update();
  EXPECT_NEAR((place.transformPoint(eye) - XYZ(0, 0, 50)).length(), 0, 1e-9);
  for (int y : {290, 300, 310}) EXPECT_NEAR(int(other.pixel(400, y) & 0xFF), 0x80, 1) << y;
  EXPECT_EQ(other.pixel(410, 300), white);
}

TEST_F(GlDirectContext3DTest, ShowsOutsideCodeHowItIsSeen) {
  DirectContext3DCamera camera;
  ScreenRectangle window;
  Trf const place(XYZ(10, 0, 0));
  before = [](GContextZBuffer& context) {
    GContextViewportInfo viewport = context.getViewportInfo();
    double const low[2] = {-10, -5}, high[2] = {50, 25};
    viewport.setFrustum(low, high, -100, 100);
    context.setViewportInfo(viewport);
  };
  show(
      [&] {
        camera = DirectContext3D::getCamera();
        window = DirectContext3D::getViewRectangle();
        EXPECT_TRUE(DirectContext3D::getClipPlanes().empty());
        EXPECT_FALSE(DirectContext3D::isInterrupted());
        DirectContext3D::setWorldTransform(Trf(XYZ(0, 10, 0)));
        drawOne(Bits::Position, Type::TriangleList, {0, 0, 0});
      },
      place);
  // The world transform moves the triangle 10 feet up the picture and place 10 feet to the right;
  // the pixel is red only if both apply.
  EXPECT_EQ(pixel(400 + 120, 300 - 120), red);
  EXPECT_EQ(window.right, 800);
  EXPECT_NEAR(camera.getViewDirection().z, -1, 1e-9);
  EXPECT_NEAR(camera.getUpDirection().y, 1, 1e-9);
  // From -10 to 50 is 60 wide with the middle at 20; from -5 to 25 is 30 high with the middle at
  // 10.
  EXPECT_TRUE(camera.getHorizontalExtent() == 60 && camera.getHorizontalOffset() == 20);
  EXPECT_TRUE(camera.getVerticalExtent() == 30 && camera.getVerticalOffset() == 10);
  EXPECT_FALSE(DirectContext3D::isAvailable());
  // An exception from outside code has to reach the caller of the painting and still leave
  // DirectContext3D unavailable, as after a normal end.
  EXPECT_THROW(show([] { throw std::runtime_error("outside"); }), std::runtime_error);
  EXPECT_FALSE(DirectContext3D::isAvailable());
}

}
