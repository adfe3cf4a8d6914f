/*
 * Turns render nodes into text that a test can compare, and offers a fixture that draws them. A
 * macro expanded over the list of output operations makes one override per operation: it writes
 * the operation's name, lets a describe overload add details, and takes the result from answer.
 * The fixture draws nodes directly or by way of a storage, and takes the text from the same log
 * either way. After each test it checks that the geometry context is back in its resting state.
 */
#pragma once
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestView.h"

// Writes down what arrives, one operation a line, with what tells commands apart:
//   drawColorNode 0000FF, transparency 96
//   drawGeomNode Line at 1 0 0                  where the view's local origin lies in the model
class LoggedContext : public PlainContext {
public:
  using PlainContext::PlainContext;
  bool isVisible = true;        // what drawVisiNode answers
  bool getsPrimitives = false;  // writes these instead of drawGeomNode

// With getsPrimitives only drawGeomNode goes unlogged, since the base class then breaks the node
// down and the primitives write their own lines.
#define DRAW_OPERATION(drawNode, Node)                                 \
  GRenderResults drawNode(Node const& node) override {                 \
    if (!getsPrimitives || #drawNode != std::string("drawGeomNode")) { \
      log.write("%s", #drawNode);                                      \
      describe(node);                                                  \
      log.write("\n");                                                 \
    }                                                                  \
    return answer(node);                                               \
  }
#include "GraphUtil/Contexts/OutputOperations.def"
  GZBufferAttrRenderNode const& getZBufferAttrNode() const override { return m_zBuffer; }

private:
  // Skips the first four characters of the kind's name, so each name in the table needs at least
  // that many.
  void describe(GRenderNode const& node) { log.write(" %s", gfx::renderNodeKinds[node.getType()].name + 4); }
  void describe(GAttrRenderNode const&) {}
  void describe(GColorRenderNode const& node) {
    log.write(" %06X, transparency %d", node.getColor(), node.getTransparency());
  }
  void describe(GLineWidthRenderNode const& node) {
    log.write(" %g%s%s", node.getLineWidth(), node.getScreenSized() ? " on the screen" : "",
              node.getRoundLinesEnd() ? "" : ", square ends");
  }
  void describe(GZBufferAttrRenderNode const& node) {
    log.write("%s%s", node.getEnableStencilTest() ? " with stencil test" : "",
              node.getEnableAntialiasing() ? " with antialiasing" : "");
  }
  void describe(GGeomRenderNode const& node) {
    // The cast picks the general overload; without it this function would call itself without end.
    describe(static_cast<GRenderNode const&>(node));
    if (!getGView()) return;
    XYZ const origin = getGView()->getLocalToGlobalTrf().getTranslation();
    log.write(" at %g %g %g", origin.x, origin.y, origin.z);
  }

  // Compares exact types at compile time, so a node class derived from one of these falls through
  // to GRR_GoOn.
  template<class Node> GRenderResults answer(Node const& node) {
    if constexpr (std::is_same_v<Node, GGeomRenderNode>)
      return getsPrimitives ? PlainContext::drawGeomNode(node) : GRenderResults(node.getType());
    else if constexpr (std::is_same_v<Node, GVisiRenderNode>) return isVisible ? GRR_GoOn : GRR_Stopped;
    else if constexpr (std::is_same_v<Node, GZBufferAttrRenderNode>) return m_zBuffer = node, GRR_GoOn;
    else if constexpr (std::is_same_v<Node, GColorRenderNode>) return PlainContext::drawColorNode(node);
    else if constexpr (std::is_same_v<Node, GLineWidthRenderNode>) return PlainContext::drawLineWidthNode(node);
    else return GRR_GoOn;
  }
  // Copy of the last node that drawZBufferAttrNode received, handed back by getZBufferAttrNode.
  GZBufferAttrRenderNode m_zBuffer;
};

// Forgets the lines that arrive, so that allocations can be counted.
class SilentContext : public PlainContext {
public:
  using PlainContext::PlainContext;
  GOutput* output() override { return &m_lines; }
private:
  struct Lines : GOutput {
    void drawLine(double const*, double const*, double const*) override {}
    void drawPolyline(Arr<double[3]> const&, double const*, double const*, bool) override {}
  } m_lines;
};

// A context with a view from above, 12 pixels a foot.
class ReplayTest : public HostTest {
protected:
  TestView view;
  // Declared after the view it points to, and before the reference taken from it, because members
  // are built in this order.
  LoggedContext context{&view};
  GGeomContext& geomContext = *context.getGeomContext();

  // A test that leaves a group, an instance or a saving state open fails here, even if its own
  // comparisons passed.
  void TearDown() override {
    EXPECT_EQ(geomContext.getNumEnds(), 0);
    EXPECT_EQ(geomContext.getGroups().size(), 0);
    EXPECT_FALSE(geomContext.getSaving());
    EXPECT_EQ(geomContext.getInstanceNesting(), 0);
    EXPECT_EQ(context.getSiftLayerCode(), 15);
    HostTest::TearDown();
  }
  template<class... Nodes> std::string draw(Nodes const&... nodes) {
    (context.drawRenderNode(nodes), ...);
    return context.log.take();
  }
  // The same commands from a recording
  template<class... Nodes> std::string replay(Nodes const&... nodes) {
    // Lives until the text has been taken, so the recorded nodes outlast their replay.
    GRenderNodeStorage storage;
    (storage.append(nodes), ...);
    context.drawStorage(&storage);
    return context.log.take();
  }
  static GRawLineRenderNode line() {
    double const ends[2][3] = {{0, 0, 0}, {1, 0, 0}};
    return GRawLineRenderNode(ends[0], ends[1]);
  }
};
