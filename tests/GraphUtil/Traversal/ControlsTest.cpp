/*
 * Checks when images, imposters, add-in graphics and control symbols reach the drawing context.
 * Each test draws a node, reads the log and changes one setting of the drawer at a time, such as
 * API, pass, highlight or detail. Settings stay in the drawer until they are set back, so the
 * order of the steps matters.
 */
#include "GNodes/Controls/GBiFlipControl.h"
#include "GNodes/Controls/GBitmap.h"
#include "GNodes/Controls/GFlipControl.h"
#include "GNodes/Placement/GDirectContext3D.h"
#include "GNodes/Placement/GImage.h"
#include "GNodes/Placement/GImposter.h"
#include "examples/house/views/ViewTraversal.h"
#include "platform/services/RenderingAsset.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/NodeInfos.h"

namespace {

constexpr double place[3] = {}, right[3] = {1, 0, 0};

// What an application writes to show the graphics of add-ins
class AddInTraversal : public GVisitorOf<AddInTraversal, ViewTraversal> {
public:
  AddInTraversal() = default;
  AddInTraversal(AddInTraversal const& parent, GNode const& node) : GVisitorOf(parent, node) {}
  // Without this override the node leaves nothing in the log, as the last draw in the first check
  // of SymbolsOfControls shows.
  void drawGDirectContext3D(GDirectContext3D const& node) override {
    getDrawer().drawDirectContext3D(GDirectContext3DRenderNode(&node));
  }
};

}

TEST_F(TraversalTest, ImagesShowWhereNothingHasDepth) {
  TestImageInfo const info;
  GImage const image(&info);
  EXPECT_EQ(draw(image), "Image ");
  drawer.setHiliteCode(HiliteCode_Prehilite);
  EXPECT_EQ(draw(image), "");
  drawer.setHiliteCode(HiliteCode_None);
  for (GraphicsAPIType api : {API_ZBuffer, API_Vhlr}) {
    context.api = api;
    // With these APIs an image is left out of ordinary graphics and comes only within a detail.
    EXPECT_EQ(draw(image), "");
    drawer.setIsInDetailGRep(true);
    EXPECT_EQ(draw(image), "Image ");
    // Once: again in the pass for glass only where all of the element may have been put off
    drawer.setSiftLayer(SL_ModelTransparent | SL_AllKinds);
    EXPECT_EQ(draw(image), "");
    drawer.setSemiTransparent(true);
    EXPECT_EQ(draw(image), "Image ");
    drawer.setSemiTransparent(false);
    drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
    drawer.setIsInDetailGRep(false);
  }
  // The pass is right but the kinds are limited to curve lines, and an image isn't one of them.
  drawer.setSiftLayer(SL_ModelDefault | SL_CurveLines);
  EXPECT_EQ(draw(image), "");
}

TEST_F(TraversalTest, ImpostersShowInThePassForLights) {
  GImposter imposter;
  imposter.setAsset(Owner<RenderingAsset>(new RenderingAsset("Tree", RenderingAssetType::Appearance)).get());
  EXPECT_EQ(draw(imposter), "");
  drawer.setSiftLayer(SL_Lights | SL_AllKinds);
  EXPECT_EQ(draw(imposter), "Imposter ");
  // Still in the pass for lights, so it's the missing asset that keeps this one out.
  EXPECT_EQ(draw(GImposter()), "");
}

TEST_F(TraversalTest, ApplicationsShowWhatAddInsDraw) {
  drawer.setTraversal(new AddInTraversal);
  GGroup group;
  EXPECT_EQ(draw(*fill(&group, {new GDirectContext3D})), "Group{ DirectContext3D } ");
}

TEST_F(TraversalTest, SymbolsOfControls) {
  GBitmap const equal(BitmapType::Bitmap_Graphics_Equal, 0), drag(BitmapType::Bitmap_Graphics_Drag, 0);
  GFlipControl flip(place, right, ElementId(), 7, Arrow_Solid, 20, 5, false);
  GBiFlipControl const biFlip(place, right, ElementId(), 7, 20, false);
  EXPECT_EQ(draw(equal) + draw(flip) + draw(biFlip) + draw(GDirectContext3D()), "Bitmap FlipControl BiFlipControl ");

  // A colour of their own holds for them alone
  flip.setColorOverride(0x123456);
  // The override must not outlast the node: after the draw the overrider is empty and controls are
  // blue again.
  draw(flip);
  EXPECT_TRUE(drawer.getGStyleOverrider().isEmpty() && drawer.getControlsInBlue());

  // Handles that must be seen keep theirs
  drawer.setHiliteCode(HiliteCode_Prehilite);
  draw(equal);
  EXPECT_EQ(drawer.colorNode()->getColor(), 0x853276u);
  // Drawn second on purpose: the colour node still holds the value from the equal sign, so the
  // check also proves that it was set anew.
  draw(drag);
  EXPECT_NE(drawer.colorNode()->getColor(), 0x853276u);
}
