/*
 * Checks how surface fillings are drawn: which lines arrive, in which colour, and when a filling
 * is so dense that a plain colour takes its place. The fixture builds fillings with a chosen line
 * distance on a square of 4 x 4 and wraps them in a filling group, which sets colours at its
 * beginning and restores them at its end. Other tests leave the group out and ask the commands
 * directly, for other output types, single lines and small scales.
 */
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "tests/GraphUtil/RenderNodes/LoggedContext.h"
#include "tests/support/Count.h"
#include "tests/support/TestFace.h"

class FillingCommands : public ReplayTest {
protected:
  FillingCommands() {
    context.setViewportInfo(GContextViewportInfo(nullptr, CRect(0, -600, 800, 0), &view));
    context.getsPrimitives = true;
  }
  Owner<GFilling> filled(double offset) const {
    FillPattern const pattern("lines", FillPatternTarget::Model, FillPatternHostOrientation::ToHost, 0, offset);
    Owner<GFilling> filling(new GFilling(&face));
    filling->initFaceHatching({}, &pattern, ElementId(7), 0);
    return filling;
  }
  // What arrives for a surface filling, and one behind it or null
  std::string drawGroup(GFilling const& front, GFilling const* back = nullptr) {
    // The holder for the back is made even when there is no filling behind, but the group gets
    // null then. The filling behind has to be drawn before the front one, and both before the
    // group ends.
    RefPtr<GFillingHolder> const frontHolder(new GFillingHolderConst(&front)),
        backHolder(new GFillingHolderConst(back));
    std::string log = draw(GFillingGroupRenderNode(&face, frontHolder.get(), back ? backHolder.get() : nullptr,
                                                   0x0000FF, 0x00FF00, 0xFFFFFF, false, false));
    if (back) log += draw(GFaceFillingRenderNode(back, false, true));
    return log += draw(GFaceFillingRenderNode(&front, false, false), GFillingGroupEndRenderNode());
  }
  TestFace const face{{{{0, 0}, {4, 0}, {4, 4}, {0, 4}}}};
};

TEST_F(FillingCommands, LinesHaveAColorOfTheirOwn) {
  Owner<GFilling> const one = filled(1), two = filled(2), dense = filled(0.01);
  std::string log = drawGroup(*one);
  // At distance 1 the lines lie at 1, 2 and 3; those on the border of the square don't count. At
  // distance 2 just one is left, so both fillings together give 3 + 1 = 4.
  EXPECT_EQ(count(log, "line ("), 3);
  EXPECT_EQ(count(log, "drawColorNode"), 2);  // and back again
  double const weight = one->getLineColorWeight(&view, geomContext.getRealPageLineWidth());
  EXPECT_EQ(
      count(log, AString::format("drawColorNode %06X", one->getBlendedColor(weight, 0x0000FF, 0xFFFFFF)).toUtf8()), 1);

  log = drawGroup(*one, two.get());  // on the colour that the lines behind give the face
  EXPECT_EQ(count(log, "line ("), 4);
  double const width = geomContext.getRealPageLineWidth();
  // The lines behind are mixed with the white background. The front lines are mixed with the
  // colour that the whole back filling gives the surface, which is why white no longer serves as
  // their ground.
  COLORREF const behind = two->getBlendedColor(two->getLineColorWeight(&view, width), 0x00FF00, 0xFFFFFF),
                 surface = two->getSolidFaceColor(&view, width, 0x00FF00, 0xFFFFFF);
  for (COLORREF const color : {behind, one->getBlendedColor(weight, 0x0000FF, surface)})
    EXPECT_EQ(count(log, AString::format("drawColorNode %06X", color).toUtf8()), 1) << log;

  EXPECT_EQ(count(drawGroup(*dense), "line ("), 0);
  EXPECT_EQ(count(drawGroup(*one, dense.get()), "line ("), 3);
  // A dense front filling covers the surface, so not even the lines of the filling behind it are
  // drawn.
  EXPECT_EQ(count(drawGroup(*dense, one.get()), "line ("), 0);
}

// Light makes a surface darker than its material: no colour that is mixed with that one would suit.
TEST_F(FillingCommands, LitSurfacesShineThroughPaleLines) {
  // The kind of API decides between mixing the colour beforehand and blending. This context
  // reports a depth buffer, so the pure line colour arrives with a transparency instead: a weight
  // of 0.25 would give int(255 * 0.75) = 191.
  struct : LoggedContext {
    using LoggedContext::LoggedContext;
    GraphicsAPIType getAPIType() override { return API_ZBuffer; }
  } inDepth{&view};
  inDepth.setViewportInfo(context.getViewportInfo());
  Owner<GFilling> const filling = filled(1);
  RefPtr<GFillingHolder> const holder(new GFillingHolderConst(filling.get()));
  inDepth.drawRenderNode(GFillingGroupRenderNode(&face, holder.get(), nullptr, 0x0000FF, 0, 0xFFFFFF, false, false));
  inDepth.drawRenderNode(GFaceFillingRenderNode(filling.get(), false, false));
  inDepth.drawRenderNode(GFillingGroupEndRenderNode());
  double const weight = filling->getLineColorWeight(&view, inDepth.getGeomContext()->getRealPageLineWidth());
  std::string const log = inDepth.log.take();
  EXPECT_EQ(count(log, AString::format("drawColorNode 0000FF, transparency %d", int(255 * (1 - weight))).toUtf8()), 1)
      << log;
  // The end of the group has to undo both the colour and the blending, or later commands would be
  // drawn translucent.
  EXPECT_EQ(inDepth.getColorNode().getColor(), 0u);
  EXPECT_FALSE(inDepth.getZBufferAttrNode().getEnableBlend());
}

TEST_F(FillingCommands, OtherOutputsGetTheFace) {
  Owner<GFilling> const dense = filled(0.01);
  geomContext.getLod().setDrawType(LodDraw_Region);
  EXPECT_EQ(count(drawGroup(*dense), "region 8: (0, 0, 0) (4, 0, 0) (4, 0, 0) (4, 4, 0)"), 1);
  geomContext.getLod().setDrawType(LodDraw_Lines);
  GTrimmedFaceFillingRenderNode(dense.get(), false, {}, {}, {}, false)._getDrawData_(&context);
  // One point and one parameter pair, each with a single value that isn't zero, show which array
  // is read. A pair goes out as a point whose third coordinate is 0.
  Arr<double[3]> points;
  Arr<double[2]> uvs;
  points.extend()[0][2] = 7;
  uvs.extend()[0][1] = 8;
  GTrimmedFaceFillingRenderNode const trimmed(dense.get(), false, {1}, points, uvs, false);
  trimmed.getTrimmedXYZ(&context.log);
  trimmed.getTrimmedUV(&context.log);
  EXPECT_EQ(context.log.take(), "region 1: (0, 0, 7)\nregion 1: (0, 8, 0)\n");
  geomContext.getLod().setDrawType(GLodDrawType(5));
  GFaceFillingRenderNode(dense.get(), false, false)._getDrawData_(&context);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GRenderNode: Line output for trimmed fill pattern is not implemented.\n"
            "8 GraphUtil/GRenderNode: Invalid lod draw type.\n");
}

TEST_F(FillingCommands, OneLine) {
  Owner<GFilling> const filling = filled(1);
  // The holder owns a copy of the filling. Line number -3 at distance 1 is the line at y = 3, and
  // a tag that fits no line draws nothing.
  RefPtr<GFillingHolder> const holder(new GFillingHolderOwner(new GFilling(*filling)));
  EXPECT_EQ(draw(GFaceFillingLineRenderNode(holder.get(), filling->getTagByDirAndLineNum(0, -3))),
            "line (0, 3, 0) (4, 3, 0) at 0 1\n");
  EXPECT_EQ(draw(GFaceFillingLineRenderNode(holder.get(), -7)), "");
}

TEST_F(FillingCommands, FarAwayInPerspectiveNothingIsWorthIt) {
  Owner<GFilling> const filling = filled(1);
  GFaceFillingRenderNode const node(filling.get(), false, false);
  // The pixels are measured along the diagonal: 5.66 x 0.2 = 1.1 and 5.66 x 0.6 = 3.4. The
  // perspective view gives up the smaller one, while the parallel view prepares both.
  for (double scale : {0.2, 0.6}) {  // of 4 x 4 feet: 1.1 and 3.4 pixels across
    TestView parallel(scale), perspective(scale, {0, 0, 1}, {0, 1, 0}, 100);
    PlainContext plain(&parallel), deep(&perspective);
    EXPECT_TRUE(node.prepareDraw(&plain));
    EXPECT_EQ(node.prepareDraw(&deep), scale > 0.4);
  }
}
