/*
 * Checks which parts of a face are drawn, in which pass and in which colour: its surface, its two
 * filling patterns and its silhouettes. The fixture builds one face with a style and a material,
 * and draw() takes it through a FaceDrawer in fixed steps. The context turns the render nodes it
 * receives into a short text, which most tests compare as a whole. Attribute nodes come before the
 * geometry they apply to, so the context remembers the latest of each kind it needs. Settings of
 * the face and the drawer last from one draw() to the next, so later expectations in a test build
 * on earlier ones.
 */
#include "GNodes/Fillings/GFilling.h"
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Drawer/FaceDrawer.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "GraphUtil/FillPatterns/FillPattern.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Styles/GStyleCutOrProjOverrider.h"
#include "GraphUtil/Styles/GStyleStackOverrider.h"
#include "GraphUtil/Styles/GraphicOverrides.h"
#include "examples/house/views/ViewTraversal.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestMaterials.h"
#include "tests/support/TestView.h"

namespace {

// Writes down the surfaces and lines of patterns with what they are drawn with, and the other geometry:
// "Face 0000FF/102 blended FaceFilling 00FF00 "
class SurfaceLog : public PlainContext {
public:
  using PlainContext::PlainContext;
  GraphicsAPIType api = API_ZBuffer;
  std::string text;
  bool overridesFillColor = false;  // what the last surface was drawn with
  GraphicsAPIType getAPIType() override { return api; }
  // A node without a material counts as opaque.
  float getMaterialTransparency(GMaterialRenderNode const& node) override {
    return node.getMaterial() ? node.getMaterial()->getTransparency() : 0;
  }
  GRenderResults drawRenderNode(GRenderNode const& node) override {
    auto const& kind = gfx::renderNodeKinds[node.getType()];
    // The attributes are copied, so the log does not depend on a node living longer than this
    // call.
    if (node.getType() == RNT_ZBufferAttr) m_state = static_cast<GZBufferAttrRenderNode const&>(node);
    if (node.getType() == RNT_Color) m_color = static_cast<GColorRenderNode const&>(node);
    if (node.getType() == RNT_Style)
      m_overridesFillColor = static_cast<GStyleRenderNode const&>(node).getOverFillPenColor();
    if (node.getType() == RNT_FillingGroup) m_fillings = static_cast<GFillingGroupRenderNode const&>(node);
    // Attribute nodes have left their mark above and end here; what follows writes text for
    // geometry alone.
    if (kind.role != gfx::RenderNodeRole::Geometry) return GRR_GoOn;
    // Drops the first four characters of the name, which leaves the "Face" or "FaceFilling" that
    // the tests expect.
    text += kind.name + 4;
    if (node.getType() == RNT_Face) {
      overridesFillColor = m_overridesFillColor;
      log.write(" %06X/%d%s%s", m_color.getColor(), m_color.getTransparency(),
                m_state.getEnableBlend() ? " blended" : "", m_state.getEnableStencilTest() ? " marked" : "");
      text += log.take();
    }
    if (node.getType() == RNT_FaceFilling) {
      auto const& lines = static_cast<GFaceFillingRenderNode const&>(node);
      bool const isBehind = lines.getIsBackground();
      // A filling must be the very one that the group node announced for its side. The group also
      // supplies the colour, so it has to arrive before the first filling; m_fillings is empty
      // until then.
      EXPECT_EQ(&lines.getFilling(), isBehind ? m_fillings->getBackgroundFilling() : m_fillings->getFilling());
      log.write(" %06X", isBehind ? m_fillings->getBgLnColor() : m_fillings->getLnColor());
      text += log.take();
    }
    text += " ";
    return GRR_GoOn;
  }
private:
  GColorRenderNode m_color;
  GZBufferAttrRenderNode m_state;
  std::optional<GFillingGroupRenderNode> m_fillings;
  bool m_overridesFillColor = false;
};

class FaceDrawerTest : public HostTest {
protected:
  FaceDrawerTest() {
    materials->add(1, "Brick", 0x0000FF);
    // On the scale of 0 to 255 in the log, 0.4 becomes 102.
    materials->add(2, "Glass", 0xFF0000)->setTransparency(0.4f);
    for (int const style : {5, 6})  // in 0x555555 and 0x666666
      categories->addStyle(style, 100, GStyleType_Projection,
                           GStyle(1, COLORREF(style * 0x111111), ElementId(), ElementId(), false));
    face.setGStyleId(ElementId(5));
    face.setRenderStyleId(ElementId(1));
    drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
    drawer.setDisplayStyle(DisplayStyle::ShadingWithEdges);
    drawer.setLighting(true);
    drawer.setTraversal(new ViewTraversal);
  }
  // Works through a drawer nested for the face. The fillings are set up first, then each question
  // about what to draw is answered and stored in its flag, and draw() acts on these flags. The
  // text is handed out and emptied, so each call reports its own output alone. With styleNodes the
  // style nodes go out as well, which overridesFillColor relies on.
  std::string draw(bool styleNodes = false) {
    Drawer ofFace(drawer, &face);
    ofFace.adjustPen();
    FaceDrawer faceDrawer(face, &ofFace);
    faceDrawer.setupFillings(true);
    faceDrawer.drawsFace = faceDrawer.shouldDrawFace();
    faceDrawer.drawsFillings = faceDrawer.shouldDrawFillings(false);
    faceDrawer.drawsSilhouettes = faceDrawer.shouldDrawSilhouettes();
    // The mask ~6u leaves out the bits with the values 2 and 4. Any other flag that drawing
    // changes has to be put back, or the nodes drawn afterwards would inherit it.
    std::uint32_t const flags = drawer.zBufferAttrNode()->getFlags();
    faceDrawer.draw(styleNodes);
    EXPECT_EQ(drawer.zBufferAttrNode()->getFlags() & ~6u, flags & ~6u);  // only the polygon offset stays
    return std::exchange(context.text, {});
  }

  Owner<Body> const body = extrude({rectangle(0, 0, 10, 8)}, Trf(), 1);
  // The leading :: is needed because the member hides the function of the same name. The reference
  // points into body, which therefore comes first and must live as long.
  GFace& face = ::face(*body, 0);
  // Both tables are declared before settings, which receives their pointers when it is built.
  TestMaterials* const materials = new TestMaterials;
  CategoryTable* const categories = new CategoryTable;
  StyleSettings settings{categories, materials, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr};
  TestView view;
  SurfaceLog context{&view};
  TestDrawer drawer{&view, &context, &settings};
  FillPattern const lines{"lines", FillPatternTarget::Model, FillPatternHostOrientation::ToHost, 0, 1};
};

TEST_F(FaceDrawerTest, DrawsTransparentSurfacesInAPassOfTheirOwn) {
  EXPECT_EQ(draw(), "Face 0000FF/0 ");
  face.setRenderStyleId(ElementId(2));
  EXPECT_EQ(draw(), "Face FF0000/0 ") << "materials are transparent in 3d views only";
  face.setTransparentSurface(true);
  EXPECT_EQ(draw(), "");
  // Although nothing was drawn, the drawer now knows that a transparent surface is waiting for the
  // other pass.
  EXPECT_TRUE(drawer.getTransparent());
  drawer.setSiftLayer(SL_ModelTransparent | SL_AllKinds);
  EXPECT_EQ(draw(), "Face FF0000/102 blended ");
  // Brick is opaque, so the transparent pass has nothing to draw, even with the face still marked
  // as a transparent surface.
  face.setRenderStyleId(ElementId(1));
  EXPECT_EQ(draw(), "");
  context.api = API_Export;  // at once, and again later
  face.setRenderStyleId(ElementId(2));
  drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
  // The first 15 characters reach just past the transparency: 5 for "Face ", 6 for the colour and
  // 4 for "/102". What follows is left open.
  EXPECT_EQ(draw().substr(0, 15), "Face FF0000/102");
}

TEST_F(FaceDrawerTest, LetsWhatLiesBehindHighlightedSurfacesShine) {
  drawer.setSiftLayer(SL_ModelTransparent | SL_AllKinds);
  drawer.setSemiTransparent(true);
  drawer.setHiliteCode(HiliteCode_Hilite);
  // The opaque Brick turns up in the transparent pass with 76, about 0.3 of 255. The Glass below
  // gets 127, about half, instead of its own 102. The colour is not compared.
  EXPECT_NE(draw().find("/76 blended"), std::string::npos);
  face.setTransparentSurface(true);
  face.setRenderStyleId(ElementId(2));
  EXPECT_NE(draw().find("/127 blended"), std::string::npos);
}

TEST_F(FaceDrawerTest, DrawsSolidFillingsAsTheFaceInTheirColor) {
  // A pattern of lines is drawn over the surface, which keeps the colour of its material.
  face.getForegroundFillingForWrite()->initFaceHatching({}, &lines, ElementId(7), 0x00FF00);
  EXPECT_EQ(draw(), "Face 0000FF/0 FaceFilling 00FF00 ");
  FillPattern const solid;
  ASSERT_TRUE(solid.isSolidFill());
  // A solid pattern adds no FaceFilling of its own: it changes the colour of the surface, and the
  // lines in front still follow.
  face.getBackgroundFillingForWrite()->initFaceHatching({}, &solid, ElementId(8), 0x00FFFF);
  EXPECT_EQ(draw(), "Face 00FFFF/0 FaceFilling 00FF00 ");
  face.clearForegroundFilling();
  EXPECT_EQ(draw(), "Face 00FFFF/0 ");
  face.getForegroundFillingForWrite()->initFaceHatching({}, &solid, ElementId(8), 0x00FF00);
  EXPECT_EQ(draw(), "Face 00FF00/0 ") << "it hides the other one";
  // From here on surfaces are drawn with the stencil test on, which the log shows as "marked".
  drawer.setPreserveLines(true);
  EXPECT_EQ(draw(), "Face 00FF00/0 marked ");
  face.setCutType(GFace::CutType(1));
  EXPECT_EQ(draw(), "Face 0000FF/0 marked ") << "colours of cuts are drawn elsewhere";
  face.setCutType(GFace::NotCut);
  drawer.resetElementDimLevel(1);  // halftone
  // Halftone moves each channel halfway to 255: 00 becomes 7F, as 255 / 2 is cut to 127, and FF
  // stays FF.
  EXPECT_EQ(draw(), "Face 7FFF7F/0 marked ");
  drawer.resetElementDimLevel(0);
  drawer.setBlackTextAndLines(true);
  // Without a colour of its own the filling takes that of style 5, which the face has: 5 *
  // 0x111111 = 0x555555.
  face.getForegroundFillingForWrite()->initFaceHatching({}, &solid, ElementId(8), gfx::noColor);
  EXPECT_EQ(draw(), "Face 555555/0 marked ") << "the colour of its style, in which lines are black";
}

TEST_F(FaceDrawerTest, TellsWhoseColorIsOverridden) {
  FillPattern const solid;
  face.getForegroundFillingForWrite()->initFaceHatching({}, &lines, ElementId(7), 0x00FF00);
  face.getBackgroundFillingForWrite()->initFaceHatching({}, &solid, ElementId(8), 0x00FFFF);
  for (bool isForeground : {false, true}) {
    GFillColorOverrider const color(0x123456, isForeground);
    // The overrider is pushed by address and must be popped before this round of the loop ends and
    // destroys it.
    drawer.pushGStyleOverrider(&color);
    EXPECT_EQ(draw(true), isForeground ? "Face 00FFFF/0 FaceFilling 123456 " : "Face 123456/0 FaceFilling 00FF00 ");
    EXPECT_EQ(context.overridesFillColor, !isForeground) << "the surface has the colour of the background";
    drawer.popGStyleOverrider();
  }
}

// As lines are, but under a key of their own: the face has other lines, too
TEST_F(FaceDrawerTest, DrawsSilhouettesAsTheUserHasRetouchedThem) {
  Owner<Body> const column = cylinder(Trf(), 2, 5);
  GFace const& round = ::face(*column, 0);
  GElement element;
  element.setTag(7);
  Pick pick(ElementId(7));
  // The pick leads from the element with tag 7 to the face, so its entries in the table match the
  // path of the nested drawers below.
  pick.pushTag(round.getTag());
  ElementId const invisible(100), notSilhouette(101), other(102);
  RetouchTable table(invisible, notSilhouette);
  context.api = API_Gdi;
  drawer.setRetouchTable(&table);
  // No style or notSilhouette leaves silhouettes to the regular pass, another style moves them to
  // the retouch pass, and the invisible one takes them out of both.
  struct {
    ElementId style;
    bool regular, retouched;  // the passes that draw them
  } const cases[] = {
      {ElementId(), true, false}, {notSilhouette, true, false}, {other, false, true}, {invisible, false, false}};
  for (auto const& [style, regular, retouched] : cases) {
    table.setGStyleId({pick, RetouchTableKey::Silhouette}, style);
    // The entry for the whole face is the same in each case, so differences can come from the
    // silhouette entry alone.
    table.setGStyleId({pick, RetouchTableKey::Whole}, notSilhouette);
    // The entries have just changed, so the drawer starts the element anew before the nested
    // drawers go down to the face.
    drawer.resetForNewGRep(&element, nullptr);
    Drawer const atElement(drawer, &element);
    Drawer atFace(atElement, &round);
    for (bool const isRetouchPass : {false, true}) {
      atFace.setDrawRetouched(isRetouchPass);
      EXPECT_EQ(FaceDrawer(round, &atFace).shouldDrawSilhouettes(), isRetouchPass ? retouched : regular)
          << style.asInteger();
    }
  }
}

// Surfaces and cuts have overrides of their own, and so have the two patterns of a face.
TEST_F(FaceDrawerTest, OverridesReachTheirPattern) {
  struct Provider : GDrawProvider {
    Provider() : GDrawProvider(nullptr) {}
    // Answers from the pushed overriders for exactly the type and side asked about.
    ElementId getFillingOverride(DBView const*, GRepHolder const&, GStyleStackOverrider const& styles, GStyleType type,
                                 int side) const override {
      ElementId id;
      styles.getFillPatternId(type, FgOrBkg(side), &id);
      return id;
    }
  };
  drawer.setDrawProvider(new Provider);
  drawer.setDBView(reinterpret_cast<DBView*>(8), ElementId(3));  // known by address only
  ElementId const walls(100);
  face.getForegroundFillingForWrite()->initFaceHatching({}, &lines, ElementId(7), 0x00FF00);
  face.getBackgroundFillingForWrite()->initFaceHatching({}, &lines, ElementId(8), gfx::noColor);
  // The background pattern has no colour, so it shows that of style 6, 0x666666, until an override
  // covers its side.
  face.getBackgroundFillingForWrite()->setGStyleId(ElementId(6));

  GraphicOverrides overrides;
  overrides.setFillColor(walls, 0x111111, GStyleType_Projection, FgOrBkg_Foreground);
  overrides.setFillColor(walls, 0x222222, GStyleType_Cut, FgOrBkg_Foreground);
  overrides.setFillColor(walls, 0x333333, GStyleType_Cut, FgOrBkg_Background);
  auto const drawOverridden = [&] {
    // The overrider is fetched again for each drawing, after the latest changes to the overrides.
    drawer.pushGStyleOverrider(overrides.getCategoryGStyleOverrider(walls, settings));
    std::string const text = draw();
    drawer.popGStyleOverrider();
    return text;
  };
  // The background pattern goes first, so the foreground lies on top of it. It has no override for
  // projection and keeps 666666.
  EXPECT_EQ(drawOverridden(), "Face 0000FF/0 FaceFilling 666666 FaceFilling 111111 ");
  face.setCutType(GFace::CutType(1));
  EXPECT_EQ(drawOverridden(), "Face 0000FF/0 FaceFilling 333333 FaceFilling 222222 ");
  drawer.resetElementDimLevel(1);  // halftone
  // Halfway to 255 again: 33 is 51, and (51 + 255) / 2 = 153 is 99; 22 is 34, and (34 + 255) / 2
  // is cut to 144, which is 90. The surface keeps the colour of its material.
  EXPECT_EQ(drawOverridden(), "Face 0000FF/0 FaceFilling 999999 FaceFilling 909090 ");
  overrides.setFillHidden(walls, true, GStyleType_Cut, FgOrBkg_Background);
  EXPECT_EQ(drawOverridden(), "Face 0000FF/0 FaceFilling 909090 ");
}

}
