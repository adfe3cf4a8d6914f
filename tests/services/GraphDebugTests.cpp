/*
 * Checks what dbgDrawGNode passes to the installed debug drawing function and which number it
 * returns when nothing is drawn. The function put in by SetUp leaves the node in s_drawn, which
 * the tests compare by address.
 */
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Display/GraphDebug.h"
#include "tests/support/HostTest.h"
#include <stdexcept>

namespace {

GNode const* s_drawn;

class DebugDrawing : public HostTest {
protected:
  void SetUp() override {
    s_drawn = nullptr;
    gfx::setDebugDrawing([](GRep const* graphics) { s_drawn = graphics->numSubNodes() ? graphics->getSubNode(0) : graphics; return 0; });
  }
  void TearDown() override {
    gfx::setDebugDrawing(nullptr);
    HostTest::TearDown();
  }
};

TEST_F(DebugDrawing, NodesAreDrawnInGraphicsOfTheirOwnAndStayTheCallers) {
  GLine line;
  line.setModelGNode(true);
  EXPECT_EQ(dbgDrawGNode(&line), 0);
  EXPECT_EQ(s_drawn, &line);
  // The flag set before the call is expected to be cleared on the caller's own node.
  EXPECT_FALSE(line.isModelGNode());

  GElement element;
  EXPECT_EQ(dbgDrawGNode(&element), 0);
  EXPECT_EQ(s_drawn, &element);
}

TEST_F(DebugDrawing, AnswersWhyNothingIsDrawn) {
  GRep symbol;
  symbol.makeItGSymbol();
  EXPECT_EQ(dbgDrawGNode(nullptr), 5);
  EXPECT_EQ(dbgDrawGNode(&symbol), 7);
  EXPECT_EQ(s_drawn, nullptr);

  GLine line;
  gfx::setDebugDrawing([](GRep const*) -> int { throw std::runtime_error("no view"); });
  // An exception in the drawing function and having no function both give 1.
  EXPECT_EQ(dbgDrawGNode(&line), 1);
  gfx::setDebugDrawing(nullptr);
  EXPECT_EQ(dbgDrawGNode(&line), 1);
}

}
