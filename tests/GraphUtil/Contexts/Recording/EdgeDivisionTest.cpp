#include "GraphUtil/Contexts/GGeomContext.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"

namespace {

// Stands for an edge command: writes down the pieces that it is asked to draw.
struct EdgeCommand {
  GEdge const* edge;
  bool linear = false;
  mutable std::string pieces = {};
  GEdge const& getEdge() const { return *edge; }
  bool getLinear() const { return linear; }
  void drawEdgeImpl(GRenderOutput*) const { pieces += "all "; }
  void drawEdgeImpl(double const* range, GRenderOutput*) const {
    char text[40];
    std::snprintf(text, sizeof text, "%g-%g ", range[0], range[1]);
    pieces += text;
  }
};

TEST(EdgeDivisionTest, EdgesAreDrawnInPieces) {
  PlainContext context;
  GGeomContext& state = *context.getGeomContext();
  int places[2];  // edges are only told apart
  GEdge const* const edge = reinterpret_cast<GEdge const*>(&places[0]);
  GEdge const* const other = reinterpret_cast<GEdge const*>(&places[1]);
  auto const draw = [&](EdgeCommand const& command, double from, double to) {
    double const range[] = {from, to};
    state.drawEdgeDivision(command, &context);
    state.drawEdgeDivision(command, range, &context);
    return std::exchange(command.pieces, {});
  };
  state.addEdgeDivision(*edge, 0.5);
  state.addEdgeDivision(*edge, 0.25);
  EXPECT_EQ(draw({edge}, 0.1, 0.9), "all 0.1-0.9 ");  // not switched on
  state.setForwEdgeDivision(true);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(draw({edge}, 0.1, 0.9), "0-0.25 0.25-0.5 0.5-1 0.1-0.25 0.25-0.5 0.5-0.9 ");
  EXPECT_EQ(draw({edge}, 0.25, 0.5), "0-0.25 0.25-0.5 0.5-1 0.25-0.5 ");
  EXPECT_EQ(draw({edge, true}, 0.1, 0.9), "all 0.1-0.9 ");
  EXPECT_EQ(draw({other}, 0.1, 0.9), "all 0.1-0.9 ");
  state.clearMap();
  EXPECT_EQ(draw({edge}, 0.1, 0.9), "all 0.1-0.9 ");
}

}
