/*
 * Paints small scenes one after another and compares the pictures bit by bit, to find state that
 * leaks from one into the next. Each scene relies on something that could be left behind, such as
 * blending, line width, stencil bits or clip planes. The fixture's show paints one picture, with a
 * viewport for each scene it is given, and returns a copy of the pixels. The scenes don't undo all
 * they set, as that is what the tests are about.
 */
#include "GraphUtil/Contexts/Overriders/ZBufferSettings.h"
#include "GraphUtil/Views/GViewModelClipper.h"
#include "examples/house/views/ClipPlanes.h"
#include "tests/extensions/opengl/Drawing.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/HostTest.h"

// Pictures and viewports that follow each other share buffers, a context and the device. What one of them leaves there
// must not show in the next.

namespace {

void drawWideLine(GContextZBuffer& context) {
  fill(context, greenColor, {-30, -20, 0}, {30, 20, 0});
  // Has to follow the fill, which sets a colour too; otherwise the line would be green.
  setPen(context, 0, 5);
  line(context, {-25, 0, 1}, {25, 0, 1});
}
void drawGlass(GContextZBuffer& context) {
  fill(context, blueColor, {-10, 0, 0}, {10, 10, 0}, 127);
  setPen(context, redColor, 5, 127);
  line(context, {-25, 5, 1}, {25, 5, 1});
}

// What is seen of the red rectangle depends on a single stencil bit, which is written only if
// hasMarks. A bit left over from an earlier picture would therefore show in the scene without
// marks.
void drawBesideMarks(GContextZBuffer& context, bool hasMarks) {
  constexpr unsigned mark = 0x40;
  GZBufferAttrRenderNode attributes;
  if (hasMarks) {
    gfx::StencilSetting{mark, mark, 0, Stencil_Always, StencilOp_Replace}.applyTo(&attributes);
    context.drawRenderNode(attributes);
    fill(context, greenColor, {-10, -10, 0}, {10, 10, 0});
  }
  gfx::StencilSetting{0, mark, mark, Stencil_NotEqual, StencilOp_Keep}.applyTo(&attributes);
  context.drawRenderNode(attributes);
  fill(context, redColor, {-20, -15, 1}, {20, 15, 1});
}

// The sun shines along (1, 0, -1), so the roof, 20 feet up, casts its shadow 20 feet to the right,
// on x from 10 to 30. Without a roof the darkening is still drawn, so old marks would become
// visible.
void drawGround(GContextZBuffer& context, bool hasRoof) {
  fill(context, greenColor, {-33, -25, 0}, {33, 25, 0});
  drawShadows(context, [&] {
    if (hasRoof) drawMesh(context, *makeSquare(0, 20));
  });
  context.clearStencil(0);
}

void drawSection(GContextZBuffer& context) {
  GClippingRenderNode clipping;
  clipping.setModelClipping(true);
  context.drawRenderNode(clipping);
  fill(context, blueColor, {-30, -20, 0}, {30, 20, 0});
}
// The box cuts the blue rectangle at left: -5 leaves x from -5 to 30, and 10 leaves 10 to 30. The
// two scenes differ in nothing else, so planes kept from the other one are noticed.
void drawSectionOfView(GContextZBuffer& context, double left) {
  Arr<double[3]> const planes = ClipPlanes::box({left, -50, -50}, {50, 50, 50});
  context.getGView()->setModelClipper(new GViewModelClipper({}, new ClipPlanes(planes)));
  drawSection(context);
}
void drawSectionOfContext(GContextZBuffer& context) {
  context.setClipPlanes(ClipPlanes::box({-50, 3, -50}, {50, 50, 50}));
  drawSection(context);
}

using Draw = std::function<void(GContextZBuffer&)>;
struct {
  char const* name;
  Draw draw;
} const scenes[] = {
    {"a wide line", drawWideLine},
    {"glass", drawGlass},
    {"marks", [](auto& context) { drawBesideMarks(context, true); }},
    {"no marks", [](auto& context) { drawBesideMarks(context, false); }},
    {"a shadow", [](auto& context) { drawGround(context, true); }},
    {"no shadow", [](auto& context) { drawGround(context, false); }},
    {"a section", [](auto& context) { drawSectionOfView(context, -5); }},
    {"another section", [](auto& context) { drawSectionOfView(context, 10); }},
    {"the context's own section", drawSectionOfContext},
};

class PicturesInARow : public HostTest {
protected:
  PicturesInARow() {
    picture.prepare = [](GContextViewportInfo& viewport) { setSun(viewport, {1, 0, -1}); };
  }
  // A picture with a viewport for each, which covers the one before
  std::vector<std::uint8_t> show(std::initializer_list<Draw> viewports) {
    picture.drawContent = [&](GContext* context, CRect const& rect) {
      for (Draw const& draw : viewports) {
        // The clipper is a setting of the view, which outlives the picture, so it is taken off
        // before each scene.
        view.setModelClipper(nullptr);
        picture.draw = draw;
        drawViewport(context, rect);
      }
    };
    picture.update();
    return picture.window.picture.bits;
  }

  static constexpr CSize size{200, 150};
  WindowView view{3, {0, 0, 1}, {0, 1, 0}, 0, size};
  DepthPicture picture{&view, size};
  // Keeps the picture's original drawContent, which show replaces and still needs for each
  // viewport. It must be declared after picture.
  std::function<void(GContext*, CRect const&)> const drawViewport = picture.drawContent;
};

}

TEST_F(PicturesInARow, DontDependOnEachOther) {
  for (auto const& [name, draw] : scenes) {
    // Painted once beforehand, so that the picture to compare with already follows another one.
    show({draw});
    auto const again = show({draw});
    for (auto const& [formerName, drawFormer] : scenes) {
      show({drawFormer});
      EXPECT_TRUE(show({draw}) == again) << name << " after " << formerName;
      // Both viewports fill the same rectangle, so nothing of the former scene may be left.
      EXPECT_TRUE(show({drawFormer, draw}) == again) << name << " over " << formerName;
    }
  }
}

TEST_F(PicturesInARow, EndAlikeWhenTheyWereShownUnfinished) {
  for (auto const& [name, draw] : scenes) {
    // Drawn twice here as well, so that the present in between is the only difference from the
    // picture below.
    auto const drawn = show({[&](auto& context) {
      draw(context);
      draw(context);
    }});
    auto const shownMeanwhile = show({[&](auto& context) {
      draw(context);
      context.present({});
      draw(context);
    }});
    EXPECT_TRUE(shownMeanwhile == drawn) << name;
  }
}
