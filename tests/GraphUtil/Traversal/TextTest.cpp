/*
 * Checks when texts are drawn, with which visibility test, in which colour and whether they are
 * marked in the stencil buffer. Each test changes switches on the drawer or the context and then
 * draws plain or rich texts through the base fixture. The results are read from the command log,
 * or from the drawer's attribute nodes where colours are concerned.
 */
#include "GNodes/Text/GSystem.h"
#include "GraphUtil/Styles/GStyle.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/Near.h"
#include "tests/support/TestTexts.h"

namespace {

struct TextTraversalTest : TraversalTest {
  Owner<GText> text = makeText("Hall");
};

}

TEST_F(TextTraversalTest, TextsShowInDetailsAndAnnotationPasses) {
  EXPECT_EQ(draw(*text), "Text ");  // drafting graphics
  EXPECT_EQ(draw(*makeRichText("Hall")), "RichText ");
  // In model graphics a plain text needs a reason to show: a detail drawing or an annotation pass.
  // The lights pass at the end is neither.
  drawer.setObjectType(ObjType_Model);
  EXPECT_EQ(draw(*text), "");
  drawer.setIsInDetailGRep(true);
  EXPECT_EQ(draw(*text), "Text ");
  drawer.setIsInDetailGRep(false);
  drawer.setSiftLayer(SL_DefaultAnnotation | SL_AllKinds);
  EXPECT_EQ(draw(*text), "Text ");
  drawer.setSiftLayer(SL_Lights | SL_AllKinds);
  EXPECT_EQ(draw(*text), "");
}

TEST_F(TextTraversalTest, OtherContextsAskWhetherTextsAreHidden) {
  drawer.setObjectType(ObjType_Model);
  drawer.setDisplayStyle(DisplayStyle::HLR);
  context.api = API_ZBuffer;
  // Pairs the passes of the drawer with the layer that the visibility command must name. An added
  // bit can change it: 0x40 gives 298, but 0x44 gives 302.
  for (auto const& [passes, layer] : {std::pair(0x40, 298), {0x44, 302}, {0x800, 296}, {0x1000, 40}}) {
    drawer.setSiftLayer(SiftLayer(passes) | SL_AllKinds);
    EXPECT_EQ(draw(*text), "TextVisi " + std::to_string(layer) + "{ Text } ");
  }
  XYZ middle;
  text->getCenterPoint(middle.data());
  EXPECT_TRUE(isNear(context.testPoint, middle));
  // Draw order spares the z-buffer the question, but Vhlr still asks it. The layer is 40 because
  // the loop's last pass is still set.
  drawer.setUseDrawOrder(true);
  EXPECT_EQ(draw(*text), "Text ");
  context.api = API_Vhlr;
  EXPECT_EQ(draw(*text), "TextVisi 40{ Text } ");
  drawer.setDisplayStyle(DisplayStyle::Wireframe);
  EXPECT_EQ(draw(*text), "Text ");
}

// Fillings that come later leave them alone.
TEST_F(TextTraversalTest, TextsAreMarkedWhereLinesAre) {
  context.api = API_ZBuffer;
  Owner<GRichText> const rich = makeRichText("Hall");
  Owner<GNode> const after(line());
  GNode const* const texts[] = {text.get(), rich.get()};
  for (GNode const* node : texts) {
    drawer.setPreserveLines(true);
    EXPECT_TRUE(draw(*node).ends_with("Text marked "));
    drawer.setPreserveLines(false);
    // The log remembers the stencil state between draws, so a text that left it on would turn this
    // into "Line marked ".
    EXPECT_EQ(draw(*after), "Line ");
  }
}

TEST_F(TextTraversalTest, TextsCanBeReadOnAnyBackground) {
  Owner<GRichText> const rich = makeRichText("Hall");
  // Draws both kinds of text and insists that they agree, then hands back the common colour.
  auto const getColor = [&] {
    draw(*rich);
    COLORREF const ofRich = drawer.colorNode()->getColor();
    draw(*text);
    EXPECT_EQ(drawer.commAttrNode()->getTextColor(), ofRich);
    return ofRich;
  };
  EXPECT_EQ(getColor(), 0u);
  drawer.setBkColor(0);
  EXPECT_EQ(getColor(), 0xFFFFFFu);
  drawer.setBkColor(0x808000);
  drawer.setBlackTextAndLines(true);
  // The opposite of the background: 0xFFFFFF - 0x808000 = 0x7F7FFF. Dimming then turns it grey.
  EXPECT_EQ(getColor(), 0x7F7FFFu);
  drawer.incElementDimLevel(0);
  EXPECT_EQ(getColor(), 0x7F7F7Fu);

  context.listsAttributes = true;
  std::string const commands = draw(*text);
  EXPECT_TRUE(commands.ends_with("CommAttr Color Text CommAttr ")) << commands;  // the background is put back
}

TEST_F(TextTraversalTest, TextsHaveTheColorOfTheirFont) {
  TextSettings const settings;
  GStyle const blackLines(1, 0, ElementId(), ElementId(), false);
  drawer.setStyleSettings(&settings);
  drawer.setOverrideGStyle(&blackLines);
  draw(GText("Hall", &settings, ElementId(2), 1, 0, nullptr, nullptr, 0, false, false, false, 0, 1, nullptr));
  // This is red, as a COLORREF has red in its low byte. The black override style does not win over
  // the font.
  EXPECT_EQ(drawer.commAttrNode()->getTextColor(), 0x0000FFu);
}

TEST_F(TextTraversalTest, SomeTextsAreLeftOut) {
  drawer.setHiliteCode(HiliteCode_Prehilite);
  EXPECT_EQ(draw(*text), "");
  drawer.setHiliteCode(HiliteCode_None);
  // An empty string is still sent, whereas a text of zero height is refused with a report.
  EXPECT_EQ(draw(*makeText("", TextAlign(0))), "Text ");
  Owner<GText> const flat(static_cast<GText*>(GText::createObject()));
  EXPECT_EQ(draw(*flat), "");
  EXPECT_EQ(host.takeReports(), "8 GraphUtil/GTraversalBaseText: Cannot draw GText of zero height\n");

  Owner<GSystem> const system(static_cast<GSystem*>(GSystem::createObject()));
  // The counter is shared by all traversals, so only the difference says anything.
  int const before = GTraversal::getNumVisitedGNodes();
  draw(*system);
  EXPECT_EQ(GTraversal::getNumVisitedGNodes(), before + 2);
  host.takeReports();
}
