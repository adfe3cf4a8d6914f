/*
 * The test draws one circular edge of a cylinder, whole and trimmed, and checks where the division
 * parameters held by the context's GGeomContext cut it. Each render node is drawn into the
 * context's text log, and the logged polylines are turned back into parameters along the edge.
 * Divisions are added first and take effect only after they are switched on.
 */
#include "GraphUtil/Contexts/GGeomContext.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestView.h"
#include <sstream>

// The arcs of a column, as the commands of its edges draw them: "0-0.25 ", or "all " for the whole.
TEST(EdgeDivisionTest, EdgesAreDrawnInPieces) {
  gfx::TestHost const host;
  Owner<Body> const column = cylinder(Trf(), 2, 10);
  GEdge const& edge = ::edge(face(*column, 0), 0);
  ASSERT_GT(edge.numEdgePnts(), 2);
  TestView view;
  PlainContext context(&view);
  GGeomContext& state = *context.getGeomContext();

  auto const piecesOf = [&](GRenderNode const& command) {
    context.drawRenderNode(command);
    std::string pieces;
    std::istringstream lines(context.log.take());
    for (std::string line; std::getline(lines, line);) {
      // the ends of the arc, by their angles
      double x[2], y[2];
      std::size_t const last = line.rfind('(');
      std::sscanf(line.c_str(), "polyline (%lf, %lf", &x[0], &y[0]);
      std::sscanf(line.c_str() + last, "(%lf, %lf", &x[1], &y[1]);
      double params[2];
      for (int i : {0, 1}) {
        XYZ start;
        edge.evalXyz(0, start.data());
        // Both points lie on the circle of radius 2, so their dot product over 4 is the cosine of
        // the angle from the edge's start, and half a turn maps to 0 to 1. Without the clamp,
        // rounding could push the cosine past 1 and acos would give NaN.
        params[i] = std::acos(std::clamp((x[i] * start.x + y[i] * start.y) / 4, -1.0, 1.0)) / pi;
      }
      char text[40];
      std::snprintf(text, sizeof text, "%.2f-%.2f ", params[0], params[1]);
      pieces += text;
    }
    return pieces;
  };
  auto const draw = [&](GEdge const& edge, double from, double to, bool isLinear = false) {
    return piecesOf(GFaceEdgeRenderNode(&edge, isLinear)) + "| " +
           piecesOf(GTrimmedFaceEdgeRenderNode(&edge, from, to, isLinear));
  };
  state.addEdgeDivision(edge, 0.5);
  state.addEdgeDivision(edge, 0.25);
  EXPECT_EQ(draw(edge, 0.1, 0.9), "0.00-1.00 | 0.10-0.90 ");  // not switched on
  state.setForwEdgeDivision(true);
  // The second round shows that drawing does not use the divisions up. The pieces come in rising
  // order although 0.5 was added before 0.25.
  for (int i = 0; i < 2; ++i)
    EXPECT_EQ(draw(edge, 0.1, 0.9), "0.00-0.25 0.25-0.50 0.50-1.00 | 0.10-0.25 0.25-0.50 0.50-0.90 ");
  // A trim that starts and ends on divisions yields one piece, with no empty ones beside it.
  EXPECT_EQ(draw(edge, 0.25, 0.5), "0.00-0.25 0.25-0.50 0.50-1.00 | 0.25-0.50 ");
  EXPECT_EQ(piecesOf(GTrimmedFaceEdgeRenderNode(&edge, 0.1, 0.9, true)), "0.10-0.90 ");
  state.clearMap();
  EXPECT_EQ(draw(edge, 0.1, 0.9), "0.00-1.00 | 0.10-0.90 ");
}
