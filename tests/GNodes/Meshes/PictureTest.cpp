/*
 * Draws a torus into a bitmap and through a depth buffer, and counts the dark lines in one column
 * of pixels. Both tests go through draw(), which sets up styles, a filter and a traversal for a
 * drawer and sends the torus through it. Four lines show in wireframe; with surfaces one of them
 * is hidden. A last comparison checks the light of the sun.
 */
#include "GraphUtil/Contexts/Gdi/GContextStdGdi.h"
#include "GraphUtil/Drawer/DrawFilter.h"
#include "GraphUtil/Traversal/GTraversalBase.h"
#include "platform/gdi/RasterImage.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestMaterials.h"
#include "tests/support/TestMeshes.h"

// A torus, seen aslant from above, with its silhouettes and without the edges inside. It covers the farther rim of its
// hole.

namespace {

struct Traversal : GVisitorOf<Traversal, GTraversalBase> {
  Traversal() = default;
  Traversal(GTraversalBase const& parent, GNode const& node) : GVisitorOf(parent, node) {}
  void drawGFace(GFace const&) override {}
  void drawGFilling(GFilling const&) override {}
};

class MeshPictureTest : public HostTest {
protected:
  MeshPictureTest() { addTorus(torus, 15, 90, 40); }
  void draw(GContext& context, DisplayStyle::Enum style) {
    // Style 5 is given to the torus as its interior style, and the filter excludes just that
    // style, which takes away the edges inside. clone can hand out a new object, as the filter has
    // no state.
    struct NoEdgesInside : DrawFilter {
      bool allowGNode(GNode const*, DBView const*) const override { return true; }
      Owner<DrawFilter> clone() const override { return Owner<DrawFilter>(new NoEdgesInside); }
      bool isGStyleExcluded(ElementId gStyle) const override { return gStyle == ElementId(5); }
    } const filter;
    torus.setInteriorGStyleID(ElementId(5));
    Owner<CategoryTable> categories(new CategoryTable);
    categories->addStyle(5, 1, 1, GStyle());
    StyleSettings const styles(categories.release(), new TestMaterials, nullptr, nullptr, nullptr, nullptr, nullptr,
                               nullptr, nullptr);
    // The filter and the styles are declared before the drawer, which gets pointers to them, so
    // they are destroyed after it.
    TestDrawer drawer(&view, &context, &styles);
    drawer.setDisplayStyle(style);
    drawer.setHlr(true);
    drawer.setLighting(style == DisplayStyle::Shading);
    drawer.setViewsExclusionMgr(&filter);
    drawer.setTraversal(new Traversal);
    drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
    drawer.getTraversal()->directTraverse(torus);
    drawer.setTraversal(nullptr);
  }
  WindowView view{12, {0, -1, 0.4}, {0, 0, 1}};
  GPolyMesh torus;
};

// The lines in a column of the picture, to the left of the hole, from above
template<class Pixel> std::vector<int> findLines(Pixel const& pixel) {
  std::vector<int> rows;
  // A row counts when it is four or more below the last one counted, so a line up to four pixels
  // thick counts once: after 100, rows 101 to 103 are skipped.
  for (int y = 0; y < 600; ++y)
    if ((pixel(300, y) & 0xFF) < 128 && (rows.empty() || y > rows.back() + 3)) rows.push_back(y);
  return rows;
}

}

TEST_F(MeshPictureTest, LinesShowThrough) {
  ARasterImage image(800, 600);
  GContextStdGdi context(&image);
  context.setViewRect(800, 600);
  context.drawBegin();
  context.clearBackground({0, 0, 800, 600}, 0xFFFFFF);
  RefPtr<GContextViewportInfo> const info(new GContextViewportInfo(nullptr, {0, 0, 800, 600}, &view));
  context.drawRenderNode(GViewportRenderNode(info.get()));
  draw(context, DisplayStyle::Wireframe);
  context.drawRenderNode(GViewportEndRenderNode());
  context.drawEnd();
  EXPECT_EQ(findLines([&](int x, int y) { return image.getBitmap()->pixel(x, y); }).size(), 4u);
}

TEST_F(MeshPictureTest, SurfacesHideWhatLiesBehind) {
  DepthPicture picture(&view);
  picture.prepare = [](GContextViewportInfo& viewport) {
    SolarCalculatorImpl sun;
    sun.setSunDirection({0.5, 1, -1});
    viewport.setSolarInformation(sun);
  };
  DisplayStyle::Enum style = DisplayStyle::HLR;
  // The style is captured by reference, so that the change further down takes effect at the next
  // update.
  picture.draw = [&](GContextZBuffer& context) { draw(context, style); };
  picture.update();
  EXPECT_EQ(findLines([&](int x, int y) { return picture.pixel(x, y); }).size(), 3u);

  style = DisplayStyle::Shading;
  picture.update();
  EXPECT_GT(picture.pixel(400, 330), picture.pixel(400, 410));  // the side turned to the sun, and the one below
}
