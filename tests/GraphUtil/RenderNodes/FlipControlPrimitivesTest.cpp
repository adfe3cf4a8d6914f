/*
 * Checks the shapes that flip controls draw and the attributes around them. A control command sets
 * its own colour, line width and depth buffer attributes, draws, and puts back what was there
 * before, so the tests set unusual values first and compare the whole log. The last test compares
 * the command with the control's own segments.
 */
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GraphUtil/Contexts/GContextCanvasInfo.h"
#include "tests/GraphUtil/RenderNodes/LoggedContext.h"

class FlipControlTest : public ReplayTest {};

// A triangle of 12 pixels that points to the right, at (401.2, 298.8) on the page
static GFlipControl triangle() {
  double const origin[3] = {0.1, -0.1, 0}, right[3] = {1, 0, 0};
  return GFlipControl(origin, right, ElementId(), 0, Arrow_Triangle, 12, 0, false);
}

TEST_F(FlipControlTest, FilledShapesAreTranslucentWithAnOutline) {
  GFlipControl const control = triangle();
  GZBufferAttrRenderNode zBuffer;
  zBuffer.setEnableStencilTest(true);
  draw(GColorRenderNode(0x0000FF), GLineWidthRenderNode(5), zBuffer);
  // In pixels the corners are (1, -4), (1, 2) and (10, -1). The origin at (1.2, -1.2) has moved to
  // the whole pixel (1, -1), which keeps the edges sharp.
  std::string const shape =
      " (0.0833333, -0.333333, 0) (0.0833333, 0.166667, 0) (0.833333, -0.0833333, 0) (0.0833333, -0.333333, 0) at 0 1 "
      "range 0 1\n";
  std::string const stencil = "drawZBufferAttrNode with stencil test\n";
  // The fill comes first, without the stencil test, then a black outline one pixel wide with
  // antialiasing. The stencil attributes come back twice because both the outline and the control
  // restore them.
  auto const expected = [&](std::string const& transparency) {
    return "drawColorNode 0000FF, transparency " + transparency + "\ndrawZBufferAttrNode\npolygon" + shape +
           "drawColorNode 0000FF, transparency 0\ndrawColorNode 000000, transparency " + transparency +
           "\ndrawLineWidthNode 1 on the screen\ndrawZBufferAttrNode with antialiasing\npolyline" + shape + stencil +
           stencil + "drawColorNode 0000FF, transparency 0\ndrawLineWidthNode 5\n";
  };
  EXPECT_EQ(draw(GFlipControlRenderNode(&control)), expected("96"));

  GContextCanvasInfo canvas;
  canvas.setPrehilited(true);
  context.setViewportInfo(GContextViewportInfo(&canvas, CRect(), &view));
  // A highlighted control loses its transparency; the order of commands stays the same.
  EXPECT_EQ(draw(GFlipControlRenderNode(&control)), expected("0"));
}

TEST_F(FlipControlTest, ABiFlipControlHasTwoArrows) {
  double const origin[3] = {0, 0, 0}, right[3] = {1, 0, 0}, toViewer[3] = {0, 0, 1};
  // 8 feet
  GBiFlipControl const control(origin, right, ElementId(), 0, 96, false),
      unseen(origin, toViewer, ElementId(), 0, 96, false);
  // At 12 pixels per unit 96 pixels are 8 units, so each shaft runs from 4 to -4 or back.
  EXPECT_EQ(
      draw(GBiFlipControlRenderNode(&control)),
      "line (4, 1, 0) (-4, 1, 0) at 0 1\nline (-2, 2.6, 0) (-4, 1, 0) at 0 1\nline (-2, -0.6, 0) (-4, 1, 0) at 0 1\n"
      "line (-4, -1, 0) (4, -1, 0) at 0 1\nline (2, -2.6, 0) (4, -1, 0) at 0 1\nline (2, 0.6, 0) (4, -1, 0) at 0 1\n");
  EXPECT_EQ(draw(GBiFlipControlRenderNode(&unseen)), "");
}

TEST_F(FlipControlTest, PerspectiveViewsMoveNothing) {
  TestView perspective(12, {0, 0, 1}, {0, 1, 0}, 100);
  context.setViewportInfo(GContextViewportInfo(nullptr, CRect(), &perspective));
  double const origin[3] = {0.1, -0.1, 0}, right[3] = {1, 0, 0};
  GFlipControl const arrow(origin, right, ElementId(), 0, 12, false, false);
  PrimitiveLog own;
  // The segments come straight from the control here, so equal logs mean that the command hasn't
  // shifted them to whole pixels.
  arrow.drawSegs(own, perspective);
  EXPECT_EQ(draw(GFlipControlRenderNode(&arrow)), own.take());
}
