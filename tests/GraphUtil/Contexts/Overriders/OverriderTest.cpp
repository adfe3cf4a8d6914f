/*
 * Sends commands through overriders and compares what reaches the context underneath. An overrider
 * puts itself on top of the drawer's context when it is made and takes itself off when it is
 * destroyed, so the blocks in these tests decide which ones are in force. The first test finds out
 * for each overrider which kinds of commands it changes, drops or answers itself; the others check
 * the values, the state shared along a stack and what is put back at the end. Expected texts have
 * the form that ZBufferContext writes.
 */
#include "tests/GraphUtil/Contexts/Overriders/OverriderTest.h"
#include "GraphUtil/Contexts/GContextUtil.h"
#include "GraphUtil/Contexts/Overriders/GIdColorOverrider.h"
#include "GraphUtil/Contexts/Overriders/GOverriderColorMaskControl.h"
#include "GraphUtil/Contexts/Overriders/GOverriderFading.h"
#include "GraphUtil/Contexts/Overriders/GOverriderShowLinesOnly.h"
#include "GraphUtil/Contexts/Overriders/GOverriderStructHiddenLines.h"
#include "tests/support/AllRenderNodes.h"
#include <functional>
#include <set>

namespace {

// Sends every kind of command through the overrider. The answer names the operations that arrive with another command
// than the one sent ("drawColorNode*") or not at all ("drawColorNode-"), and those whose result isn't the context's
// ("drawColorNode=").
std::set<std::string> effects(GContext& overrider, ZBufferContext& context) {
  std::set<std::string> changes;
  // Goes by the address of the node: a copy with equal values still counts as another command. The
  // pointer is cleared first, so null afterwards means that nothing arrived.
  auto const send = [&](char const* operation, GRenderNode const& node, auto const& draw) {
    context.last = nullptr;
    GRenderResults const result = draw();
    if (!context.last) changes.insert(std::string(operation) + "-");
    else if (context.last != &node) changes.insert(std::string(operation) + "*");
    // What arrives must bring back the context's answer, and what is dropped must answer GRR_GoOn.
    if (result != (context.last ? context.answer : GRR_GoOn)) changes.insert(std::string(operation) + "=");
  };
  int numOperations = 0;
  // For each sample node the list of operations is expanded in full, and the type test keeps those
  // that accept the node. A node whose type derives from several accepted ones is sent more than
  // once, so the counter counts sendings and not kinds.
  AllRenderNodes().forEach([&]<class T>(T const& node) {
#define DRAW_OPERATION(drawNode, Node)      \
  if constexpr (std::is_base_of_v<Node, T>) \
    ++numOperations, send(#drawNode, node, [&] { return overrider.drawNode(node); });
#include "GraphUtil/Contexts/OutputOperations.def"
  });
  // Without this, an empty list of nodes or operations would look like an overrider that changes
  // nothing.
  EXPECT_GE(numOperations, 28);
  // Throws away the text of all these commands, so that later checks don't find it.
  context.log.take();
  return changes;
}
using Names = std::set<std::string>;

}

TEST_F(OverriderTest, EachChangesWhatItIsForAndPassesOnTheRest) {
  { EXPECT_EQ(effects(*std::make_unique<GOverrider>(&drawer), context), Names()); }
  {
    // Attributes, text and images end here; the other kinds of commands reach the context
    // untouched.
    GNullOverrider overrider(&drawer);
    EXPECT_EQ(
        effects(overrider, context),
        (Names{"drawColorNode-", "drawLineWidthNode-", "drawLinePatternNode-", "drawCommAttrNode-", "drawMaterialNode-",
               "drawZBufferAttrNode-", "drawStyleNode-", "drawTextNode-", "drawImageNode-", "drawCustomAttrNode-"}));
  }
  {
    // A colour is both replaced and answered by the overrider itself. Z-buffer attributes do
    // arrive as sent, but the answer isn't the context's.
    GIdColorOverrider overrider(&drawer);
    EXPECT_EQ(effects(overrider, context),
              (Names{"drawColorNode*", "drawColorNode=", "drawLineWidthNode*", "drawLinePatternNode*",
                     "drawCommAttrNode-", "drawMaterialNode-", "drawZBufferAttrNode=", "drawStyleNode-",
                     "drawTextNode-", "drawImageNode-", "drawCustomAttrNode-"}));
  }
  {
    // Just the three kinds of nodes that carry a colour to fade are replaced.
    GOverriderFading overrider(&drawer);
    EXPECT_EQ(effects(overrider, context), (Names{"drawColorNode*", "drawCommAttrNode*", "drawMaterialNode*"}));
  }
  Names const zBufferOnly = {"drawZBufferAttrNode*"};
  {
    GOverriderColorMaskControl overrider(&drawer);
    // Until the mask is disabled the overrider lets everything through.
    EXPECT_EQ(effects(overrider, context), Names());
    overrider.disableColorMask(true);
    EXPECT_EQ(effects(overrider, context), zBufferOnly);
  }
  {
    GOverriderStructHiddenLines overrider(&drawer);
    // Outside the settings 1 to 12, from which a later test takes its samples, z-buffer attributes
    // pass unchanged.
    for (int const setting : {-1, 0, 13}) {
      overrider.setBufferSetting(GOverriderStructHiddenLines::BufferSetting(setting));
      EXPECT_EQ(effects(overrider, context), Names());
    }
    overrider.setBufferSetting(GOverriderStructHiddenLines::Buffer_Depth);
    EXPECT_EQ(effects(overrider, context), zBufferOnly);
  }
  {
    GOverriderShowLinesOnly5 overrider(&drawer);
    EXPECT_EQ(effects(overrider, context), zBufferOnly);
  }
}

TEST_F(OverriderTest, HasCountersAndViewportOfItsOwnButShowsTheContexts) {
  GOverrider overrider(&drawer);
  // The counter stays with the overrider, so the context still says 0.
  overrider.setNumEnt(5);
  EXPECT_EQ(context.getNumEnt(), 0);
  // Setting a viewport here doesn't show in the getter, which goes on returning the very object of
  // the context.
  overrider.setViewportInfo(GContextViewportInfo());
  EXPECT_EQ(&overrider.getViewportInfo(), &context.getViewportInfo());
  EXPECT_EQ(overrider.getGView(), &view);
  EXPECT_EQ(overrider.getDC(), nullptr);
  EXPECT_EQ(draw(GColorRenderNode(0xFF)), "drawColorNode 0000FF\n");
}

TEST_F(OverriderTest, StacksUnwindToTheContextBefore) {
  drawer.setShowAllHiddenLines(true);
  // Level 1 and a white background mix each colour half and half with white, once for each fading
  // overrider in the stack.
  drawer.resetViewDimLevel(1);
  drawer.setBkColor(0xFFFFFF);
  {
    GOverriderFading first(&drawer);
    EXPECT_EQ(draw(GColorRenderNode()), "drawColorNode 7F7F7F\n");
    {
      GOverriderFading second(&drawer);
      EXPECT_EQ(drawer.getContext(), &second);
      EXPECT_EQ(context.getTopContext(), &second);
      // Faded twice: 00 becomes 7F, and (7F + FF) / 2 cut to a whole number is BF.
      EXPECT_EQ(draw(GColorRenderNode()), "drawColorNode BFBFBF\n");
      GIdColorOverrider third(&drawer);  // the last one made comes first
      third.setId(0x102030);
      // The number replaces the black first and is then faded by both others. For the first
      // channel 10 becomes 87 and then C3.
      EXPECT_EQ(draw(GColorRenderNode()), "drawColorNode C3C7CB\n");
      // The setting was made before any overrider existed, and every level of the stack has to
      // know it.
      for (GContext const* c : {drawer.getContext(), static_cast<GContext*>(&second), static_cast<GContext*>(&first),
                                static_cast<GContext*>(&context)}) {
        EXPECT_TRUE(c->getShowAllHiddenLines());
      }
      // Made at the top, this change must get down to the contexts that outlive the top one.
      drawer.setShowAllHiddenLines(false);
    }
    EXPECT_EQ(drawer.getContext(), &first);
    EXPECT_EQ(context.getTopContext(), &first);
    EXPECT_FALSE(first.getShowAllHiddenLines());
    EXPECT_FALSE(context.getShowAllHiddenLines());
  }
  EXPECT_EQ(drawer.getContext(), &context);
  EXPECT_EQ(context.getTopContext(), &context);
}

TEST_F(OverriderTest, FadingKnowsWhatTheContextChangesByItself) {
  GOverriderFading overrider(&drawer);
  RefPtr<GContextViewportInfo> const info(new GContextViewportInfo);
  GViewportRenderNode const viewport(info.get());
  // Calls in which the context may change its colour without a colour command passing through the
  // overrider, which then has to take the colour over.
  std::function<void()> const changes[] = {[&] { overrider.reset(); }, [&] { overrider.drawBegin(); },
                                           [&] { overrider.drawEnd(); },
                                           [&] { overrider.drawViewportNodeBegin(viewport); }};
  // The comparison is with whatever the context holds after the call, not with a fixed value.
  for (COLORREF color = 0x112233; auto const& change : changes) {
    change();
    EXPECT_EQ(overrider.getColorNode().getColor(), context.getColorNode().getColor());
    // Goes around the overrider, so its colour is out of date until the next call in the list. The
    // number grows each time, as a repeated colour would hide a missed update.
    context.drawColorNode(GColorRenderNode(++color));
  }
}

TEST_F(OverriderTest, FadesColorsTowardsTheBackground) {
  // Channels are mixed separately and fractions cut off: half of FF is 7F. At 50 percent, level 3
  // keeps a quarter of the colour and not an eighth: FF gives 3F, and three quarters of the
  // background's FF give BF. Levels of 0 and below change nothing, a percentage outside 0 to 100
  // counts as 50, and the largest level must not overflow but ends at FE.
  struct {
    int level, percent;
    COLORREF color, background, expected;
  } const cases[] = {
      {0, 0, 0x123456, 0xFFFFFF, 0x123456},   {1, 50, 0, 0xFFFFFF, 0x7F7F7F},
      {3, 50, 0x0000FF, 0xFF0000, 0xBF003F},  {1, 0, 0x123456, 0xABCDEF, 0xABCDEF},
      {1, 100, 0x123456, 0xABCDEF, 0x123456}, {1, 25, 0, 0xFFFFFF, 0xBFBFBF},
      {1, 75, 0, 0xFFFFFF, 0x3F3F3F},         {1, -1, 0, 0xFFFFFF, 0x7F7F7F},
      {1, 101, 0, 0xFFFFFF, 0x7F7F7F},        {-1, 50, 0x123456, 0xFFFFFF, 0x123456},
      {INT_MAX, 50, 0, 0xFFFFFF, 0xFEFEFE},
  };
  for (auto const& [level, percent, color, background, expected] : cases) {
    EXPECT_EQ(GContextUtil::makeDimColor(level, percent, color, background), expected) << level << " " << percent;
  }
  drawer.resetViewDimLevel(1);
  drawer.setBkColor(0xFFFFFF);
  GOverriderFading fading(&drawer);
  // The top byte, 60 for the colour and 99 for the material, comes through as sent; fading touches
  // the three colour channels.
  EXPECT_EQ(draw(GColorRenderNode(0, 0x60), GCommAttrRenderNode(),
                 GMaterialRenderNode(nullptr, ElementId(1), 0x99000000, nullptr)),
            "drawColorNode 607F7F7F\ndrawCommAttrNode 7F7F7F\ndrawMaterialNode 997F7F7F\n")
      << "glass stays as clear as it was";
  // These nodes come from the overrider and are faded already. Treated like others, 7F would
  // become BF.
  EXPECT_EQ(draw(fading.getColorNode(), fading.getCommAttrNode(), fading.getMaterialNode()),
            "drawColorNode 607F7F7F\ndrawCommAttrNode 7F7F7F\ndrawMaterialNode 997F7F7F\n")
      << "what is put back isn't faded twice";
}

TEST_F(OverriderTest, DrawsElementsInTheColorsOfTheirNumbers) {
  GIdColorOverrider overrider(&drawer);
  // Both layers get a solid pattern and a z-buffer state; the flags differ in the bits 18, which
  // the annotations lack.
  overrider.initializeContext(SL_ModelDefault);
  overrider.initializeContext(SL_ViewportAnnotation);
  EXPECT_EQ(
      context.log.take(),
      "drawLinePatternNode -3000010, 0 segments\ndrawZBufferAttrNode stencil 0 0 0 7 0 0 0, depth 1, flags 11D8101A\n"
      "drawLinePatternNode -3000010, 0 segments\ndrawZBufferAttrNode stencil 0 0 0 7 0 0 0, depth 1, flags 11D81002\n");
  overrider.setId(0x0A0B0C);
  // The number replaces the colour and the top byte is gone, though 100 was sent in it: mixed with
  // what lies behind, it would read as another number. The width stays, while the two segments
  // give way to a solid line.
  EXPECT_EQ(draw(GColorRenderNode(0xFF, 100), GLineWidthRenderNode(2, true, true, false),
                 GLinePatternRenderNode(ElementId(5), {1, 2})),
            "drawColorNode 0A0B0C\ndrawLineWidthNode 2 on the screen\ndrawLinePatternNode -1, 0 segments\n");
}

TEST_F(OverriderTest, SetsUpTheZBufferForEachPass) {
  GZBufferAttrRenderNode const node;
  {
    GOverriderColorMaskControl overrider(&drawer);
    // Takes the bits 10001000 from the flags of a default node, 11D81018, and leaves the stencil
    // and depth values.
    overrider.disableColorMask(true);
    EXPECT_EQ(draw(node), "drawZBufferAttrNode stencil 0 0 0 7 0 0 0, depth 1, flags 1D80018\n");
  }
  {
    GOverriderStructHiddenLines overrider(&drawer);
    // Settings 4 and 10 give states that LineDrawingTest expects for single passes, so a change to
    // them shows in both tests.
    struct {
      int setting;
      char const* state;
    } const cases[] = {{1, "0 0 0 7 0 0 0, depth 4, flags 1D80018"},
                       {2, "0 1 1 5 0 0 0, depth 1, flags 1D84018"},
                       {4, "0 3 3 5 0 0 0, depth 1, flags 11D85000"},
                       {10, "C0 0 C1 5 0 0 5, depth 1, flags 1D84000"},
                       {12, "1 1 1 7 0 0 1, depth 1, flags 1D84008"}};
    for (auto const& [setting, state] : cases) {
      // The same overrider and the same node serve all cases, so nothing may remain of the setting
      // before.
      overrider.setBufferSetting(GOverriderStructHiddenLines::BufferSetting(setting));
      EXPECT_EQ(draw(node), std::string("drawZBufferAttrNode stencil ") + state + "\n") << setting;
    }
  }
  // Afterwards the context has its own state again
  context.zBuffer = node;
  // A mask that no other state here has. Drawing overwrites the context's attributes with the ones
  // that arrive, so the overrider can bring 33 back just from what it kept beforehand.
  context.zBuffer.setStencilMask(0x33);
  {
    GOverriderShowLinesOnly4 overrider(&drawer);
    EXPECT_EQ(draw(node), "drawZBufferAttrNode stencil 0 0 0 7 0 0 0, depth 4, flags 1D80018\n");
  }
  // draw() has already taken its text, so this is what the end of the overrider sends.
  EXPECT_EQ(context.log.take(), "drawZBufferAttrNode stencil 33 0 0 7 0 0 0, depth 1, flags 11D81018\n");
}
