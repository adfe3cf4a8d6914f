/*
 * Checks what the drawer sends to its context, and in which order. A colour is held back until
 * geometry or a request for direct output needs it, while line widths and patterns go out at once.
 * The context logs each call, and taking the log empties it, so each comparison covers the steps
 * since the last one. Further tests cover viewports, mirrored groups, replayed storage, category
 * info, and operations that need a hardware context.
 */
#include "GraphUtil/Contexts/GContextRender.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorage.h"
#include "tests/GraphUtil/Drawer/DrawerTest.h"
#include "tests/support/HardwareContext.h"

namespace {

class DrawerOutputTest : public DrawerTest {
protected:
  GRawLineRenderNode const line{XYZ(0, 0, 0).data(), XYZ(1, 0, 0).data()};
};

TEST_F(DrawerOutputTest, AttributesGoBeforeGeometry) {
  // The colour normally goes out before geometry; with DA_GroundAndSun it does not, though direct
  // output still sends it. API_ZBuffer puts its own attributes in front in each row.
  struct {
    GraphicsAPIType api;
    DrawingAlgorithm algorithm;
    char const *geometry, *text;
  } const cases[] = {
      {API_Gdi, DA_Default, "drawColorNode\ndrawGeomNode\n", "drawColorNode\n"},
      {API_Gdi, DA_GroundAndSun, "drawGeomNode\n", "drawColorNode\n"},
      {API_ZBuffer, DA_Default, "drawZBufferAttrNode\ndrawColorNode\ndrawGeomNode\n",
       "drawZBufferAttrNode\ndrawColorNode\n"},
      {API_ZBuffer, DA_GroundAndSun, "drawZBufferAttrNode\ndrawGeomNode\n", "drawZBufferAttrNode\ndrawColorNode\n"},
  };
  for (auto const& [api, algorithm, geometry, text] : cases) {
    context.api = api;
    drawer.setDrawingAlgorithm(algorithm);
    drawer.drawColorNode(0xFF0000, 0.5f);
    // Setting the colour sends nothing yet.
    EXPECT_EQ(context.log.take(), "");
    drawer.drawGeomNode(line);
    EXPECT_EQ(context.log.take(), std::string(geometry) + "line (0, 0, 0) (1, 0, 0) at 0 1\n");
    // Asking for the direct output sends the attributes again, even though geometry has just been
    // drawn with them.
    EXPECT_EQ(drawer.solidOutput(), &context.log);
    EXPECT_EQ(context.log.take(), text);
    // The transparency is in the top byte: 0.5 of 255 is cut to 127, which is 7F.
    EXPECT_EQ(context.getColorNode().getColorRGBA(), 0x7FFF0000u);
    drawer.drawMaterialNode(nullptr, ElementId(7), 0, true, nullptr);
    EXPECT_EQ(context.log.take(), algorithm == DA_GroundAndSun ? ""
                                  : api == API_ZBuffer         ? "drawZBufferAttrNode\ndrawMaterialNode\n"
                                                               : "drawMaterialNode\n");
  }
}

TEST_F(DrawerOutputTest, OtherAttributesGoOutAtOnce) {
  drawer.drawLineWidthNode(2, true, false, true);
  // A reference to the node the context holds, so it also shows the effect of the two calls
  // further down.
  GLineWidthRenderNode const& width = context.getLineWidthNode();
  EXPECT_TRUE(width.getLineWidth() == 2 && width.getScreenSized() && !width.getThick() && width.getThin() &&
              width.getGlobalThin());
  drawer.drawLineWidthNodeRoundLinesEnd(false);
  drawer.drawLineWidthNodeLines3D(true);
  EXPECT_TRUE(!width.getRoundLinesEnd() && width.getLines3D());
  drawer.drawLinePatternNode(ElementId(3), {1, 2}, 5, true);
  // This one is a copy, as the next call overwrites the pattern in the context and the copy is
  // sent back afterwards.
  GLinePatternRenderNode const dashed = context.getLinePatternNode();
  EXPECT_TRUE(dashed.getLinePatternSegments().size() == 2 && dashed.getPixelLinePattern() == 5 &&
              dashed.getScreenSized());
  // With an empty pattern id the segments passed along are dropped.
  drawer.drawLinePatternNode(ElementId(), {1, 2}, 0, false);
  EXPECT_TRUE(context.getLinePatternNode().getLinePatternSegments().empty());
  drawer.drawLinePatternNode(dashed);
  EXPECT_TRUE(context.getLinePatternNode().equals(dashed));
  EXPECT_EQ(context.log.take(),
            "drawLineWidthNode\ndrawLineWidthNode\ndrawLineWidthNode\ndrawLinePatternNode\ndrawLinePatternNode\ndrawLin"
            "ePatternNode\n");
}

TEST_F(DrawerOutputTest, AViewportSetsTheAttributes) {
  // Goes straight to the context, past the drawer, whose own colour therefore stays 0 until the
  // viewport begins and it takes over 0xFF.
  context.drawRenderNode(GColorRenderNode(0xFF));
  EXPECT_EQ(drawer.colorNode()->getColor(), 0u);
  RefPtr<GContextViewportInfo> const info(new GContextViewportInfo(nullptr, CRect(), &view));
  drawer.drawViewportNodeBegin(GViewportRenderNode(info.get()));
  EXPECT_EQ(drawer.colorNode()->getColor(), 0xFFu);
  EXPECT_EQ(&context.getViewportInfo(), info.get());
  drawer.drawViewportNodeEnd(GViewportEndRenderNode());
}

TEST_F(DrawerOutputTest, MirroredPartsShowTheirOtherSide) {
  Trf const trf;
  // The last argument marks the group as mirrored, which turns the front side of faces round.
  GMatrixGroupRenderNode const begin(&trf, 1, true);
  auto const orientation = [&] { return int(drawer.zBufferAttrNode()->getFrontFaceOrientation()); };
  context.api = API_ZBuffer;
  int const before = orientation();
  drawer.drawMatrixGroupNodeBegin(begin, true);
  EXPECT_NE(orientation(), before);
  // The end of the group has to restore the orientation, or faces drawn after it would show the
  // wrong side.
  drawer.drawMatrixGroupNodeEnd(GMatrixGroupEndRenderNode(true), true);
  EXPECT_EQ(orientation(), before);
  // Without a z-buffer the same group leaves the orientation alone.
  context.api = API_Gdi;
  drawer.drawMatrixGroupNodeBegin(begin, true);
  EXPECT_EQ(orientation(), before);
  drawer.drawMatrixGroupNodeEnd(GMatrixGroupEndRenderNode(true), true);
}

TEST_F(DrawerOutputTest, ReplaysTheWantedLayers) {
  GRenderNodeStorage storage;
  storage.append(line);  // a curve line
  // The storage holds nothing but a curve line, so a replay of the meshes sends nothing.
  drawer.drawStorage(&storage, SL_Meshes);
  EXPECT_EQ(context.log.take(), "");
  drawer.drawStorage(&storage, SL_CurveLines);
  EXPECT_NE(context.log.take(), "");
  EXPECT_EQ(context.getSiftLayerCode(), 15);
}

TEST_F(DrawerOutputTest, CategoriesAreHandedDown) {
  RefPtr<GContextCategoryInfo> const walls(new GContextCategoryInfo(ElementId(1), ElementId(), "Walls", "")),
      before(new GContextCategoryInfo);
  drawer.styleNode()->setDrawInfo(walls.get());
  drawer.restoreParentCategoryInfo(before.get());
  // The info on the style node becomes the parent and replaces the one restored just before.
  drawer.preserveParentCategoryInfo();
  EXPECT_EQ(drawer.getParentCategoryInfo(), walls.get());
  drawer.resetCategoryInfo();
  // One reference is left, the one held by walls here, so both the drawer and its style node have
  // let go.
  EXPECT_TRUE(!drawer.getParentCategoryInfo() && walls->getRefCt().get() == 1);
}

TEST_F(DrawerOutputTest, OnlyHardwareHasItsOperations) {
  // Returns how many clip planes can be read back: none from the ordinary context, where setting
  // them has no effect, and both from the hardware one.
  auto const useAll = [](Drawer& drawer) {
    drawer.updateMatrix3d();
    drawer.updateMatrix2d();
    drawer.updateMatrixAnn();
    drawer.clearDepth(0.5);
    drawer.clearStencil(3);
    drawer.clearColor(0xFF);
    Arr<double[3]> planes, back;
    planes.resize(2);
    drawer.setClipPlanes(planes);
    drawer.getClipPlanes(back);
    return back.size();
  };
  EXPECT_EQ(useAll(drawer), 0);
  EXPECT_EQ(context.log.take(), "");
  EXPECT_EQ(drawer.getRenderSettings(), nullptr);
  HardwareContext hardware;
  drawer.setContext(&hardware);
  EXPECT_EQ(useAll(drawer), 2);
  // The three clearing calls each send the z-buffer attributes first; the matrix updates do not.
  EXPECT_EQ(hardware.log.take(),
            "3d\n2d\nannotation\ndrawZBufferAttrNode\ndepth 0.5\ndrawZBufferAttrNode\nstencil "
            "3\ndrawZBufferAttrNode\ncolor FF\n");
  // hardware is local to the test and dies before the drawer, which must not be left pointing at
  // it.
  drawer.setContext(&context);
}

}
