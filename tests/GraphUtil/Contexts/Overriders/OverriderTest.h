/*
 * Gives the overrider tests a bottom context that writes down each command and a fixture that
 * sends commands in at the top. A command goes from draw() to the drawer's present context,
 * through the overriders stacked there, and what is left of it arrives in ZBufferContext and its
 * log. Z-buffer attributes and colours are also kept, since overriders ask for them; other
 * attributes are just written down.
 */
#pragma once
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"

// A z-buffer context that keeps its attributes and writes down what arrives, one command a line, with the values that
// overriders change:
//   drawColorNode 0000FF
//   drawZBufferAttrNode stencil 0 0 0 7 0 0 0, depth 1, flags 11D81018       mask, reference, function mask, function,
//   operations
class ZBufferContext : public PlainContext {
public:
  using PlainContext::PlainContext;
  // Can be changed by a test, to see what is sent when there is no z-buffer.
  GraphicsAPIType api = API_ZBuffer;
  GZBufferAttrRenderNode zBuffer;
  GRenderNode const* last = nullptr;  // only good for a comparison
  // Lets a test tell an answer passed on from one that an overrider made up.
  static constexpr GRenderResults answer = GRenderResults(7);

// Makes an override for each operation in the list. The overload of describe() is chosen by the
// node's type, and the kinds without one leave just their name in the log.
#define DRAW_OPERATION(drawNode, Node)                 \
  GRenderResults drawNode(Node const& node) override { \
    last = &node;                                      \
    log.write("%s", #drawNode);                        \
    describe(node);                                    \
    log.write("\n");                                   \
    return answer;                                     \
  }
#include "GraphUtil/Contexts/OutputOperations.def"
  // Gives the state that arrived last, which an overrider can read to restore it later.
  GZBufferAttrRenderNode const& getZBufferAttrNode() const override { return zBuffer; }
  GraphicsAPIType getAPIType() override { return api; }

private:
  void describe(GRenderNode const&) {}
  void describe(GZBufferAttrRenderNode const& node) {
    // Kept before it is written down, so that getZBufferAttrNode() agrees with the log.
    zBuffer = node;
    unsigned reference, mask;
    GStencilOperation depthFail, depthPass;
    int const function = node.getStencilFunction(&reference, &mask),
              fail = node.getStencilOperation(&depthFail, &depthPass);
    log.write(" stencil %X %X %X %d %d %d %d, depth %d, flags %X", node.getStencilMask(), reference, mask, function,
              fail, int(depthFail), int(depthPass), int(node.getDepthFunction()), node.getFlags());
  }
  void describe(GColorRenderNode const& node) {
    // Keeps getColorNode() in step with what was drawn. With something in the top byte the text
    // below has eight digits instead of six, such as 607F7F7F.
    colorNode()->assign(node);
    log.write(" %06X", node.getColorRGBA());
  }
  void describe(GCommAttrRenderNode const& node) { log.write(" %06X", node.getTextColor()); }
  void describe(GMaterialRenderNode const& node) { log.write(" %06X", node.getMaterialColor()); }
  void describe(GLineWidthRenderNode const& node) {
    log.write(" %g%s%s", node.getLineWidth(), node.getScreenSized() ? " on the screen" : "",
              node.getThick() ? ", thick" : "");
  }
  void describe(GLinePatternRenderNode const& node) {
    log.write(" %d, %d segments", node.getLinePatternId().asInteger(), node.getLinePatternSegments().size());
  }
};

class OverriderTest : public HostTest {
protected:
  // The members are complete by now, and making the drawer has already sent commands that no test
  // should see.
  OverriderTest() { context.log.take(); }  // what a new drawer says
  // The order counts: the context needs the view and the drawer needs both, and they are destroyed
  // the other way round.
  TestView view;
  ZBufferContext context{&view};
  TestDrawer drawer{&view, &context};

  // What the drawer's context makes of commands
  template<class... Nodes> std::string draw(Nodes const&... nodes) {
    (drawer.getContext()->drawRenderNode(nodes), ...);
    // Holds just what got through to the bottom context.
    return context.log.take();
  }
};
