/*
 * Checks what the debug drawing functions hand to the callback installed with
 * gfx::setDebugDrawing, and which number they return. The callbacks can't capture anything, so
 * they leave their findings in the namespace variables s_drawn and s_shown, which a test has to
 * clear before it reads them. A return of 0 means that the request succeeded, even if there was
 * nothing to show.
 */
#include "GNodes/Curves/GArc.h"
#include "GNodes/Curves/GLine.h"
#include "GNodes/PointClouds/GPoint.h"
#include "GNodes/Splines/GHermiteSpline.h"
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Display/GraphDebug.h"
#include "platform/geometry/Outline.h"
#include "tests/GNodes/Faces/Bodies.h"
#include <stdexcept>

namespace {

// Compared by address only; the node may be gone by the time of the next test.
GNode const* s_drawn;

class DebugDrawing : public HostTest {
protected:
  void SetUp() override {
    s_drawn = nullptr;
    gfx::setDebugDrawing([](GRep const* graphics) {
      // Takes the first child, or the graphics itself if it has none, so that wrapped nodes and
      // empty graphics can both be recognized.
      s_drawn = graphics->numSubNodes() ? graphics->getSubNode(0) : graphics;
      return 0;
    });
  }
  void TearDown() override {
    gfx::setDebugDrawing(nullptr);
    HostTest::TearDown();
  }
};

TEST_F(DebugDrawing, NodesAreDrawnInGraphicsOfTheirOwnAndStayTheCallers) {
  // Lives on the stack, so the graphics around it must give it up again and not delete it.
  GLine line;
  line.setModelGNode(true);
  EXPECT_EQ(dbgDrawGNode(&line), 0);
  EXPECT_EQ(s_drawn, &line);
  // Drawing has cleared the flag that was set above.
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
  // Both were turned away before the callback was called.
  EXPECT_EQ(s_drawn, nullptr);

  GHermiteSpline const unmade({}, {}, {}, false);
  EXPECT_EQ(dbgDrawCurveInternal(&unmade, 0), 5);  // has no copy to bound
  // The first report is from the constructor, the second from the attempt to copy the curve for
  // drawing.
  EXPECT_EQ(host.takeReports(),
            "8 GNodes/GHermiteSpline: Invalid input for GHermiteSpline constructor.\n"
            "8 GNodes/GHermiteSpline: Attempt to copy an invalid Hermite spline.\n");

  GLine line;
  gfx::setDebugDrawing([](GRep const*) -> int { throw std::runtime_error("no view"); });
  // An exception from the callback is caught and answered with 1, the same as having no callback.
  EXPECT_EQ(dbgDrawGNode(&line), 1);
  gfx::setDebugDrawing(nullptr);
  EXPECT_EQ(dbgDrawGNode(&line), 1);
}

// Kinds of the nodes drawn one after the other, and the places of points
std::string s_shown;
int show(GRep const* graphics) {
  GNode const& node = *graphics->getSubNode(0);
  // The second letter tells the kinds apart: L for GLine, A for GArc, P for GPoint.
  s_shown += node.debugGetClassName()[1];
  if (auto const* point = dynamic_cast<GPoint const*>(&node))
    s_shown += std::to_string(int(point->getCoord()[0])) + " ";
  return 0;
}

TEST_F(DebugDrawing, ShowsCurvesWithAnEndAndBoxesByTheirEdges) {
  gfx::setDebugDrawing(show);
  double const center[3] = {5, 0, 0}, x[3] = {1, 0, 0}, z[3] = {0, 0, 1};
  GArc const circle(center, z, x, 2, -1);
  XYZ const ends[2] = {{1, 0, 0}, {4, 0, 0}};
  GLine line(ends, -1);
  struct {
    std::function<int()> draw;
    char const* shown;
  } const cases[] = {
      {[&] { return dbgDrawCurveInternal(&line, 1); }, "LP4 "},
      {[&] {
         // Changes the line that the case before uses, so these two must stay in this order. The
         // end mark moves from 4 to 2.
         line.unBoundCurve();
         return dbgDrawCurveInternal(&line, 1);
       },
       "LP2 "},
      {[&] { return dbgDrawCurveInternal(&circle, 0); }, "AP7 P5 "},
      {[&] {
         Outline const box({0, 0, 0}, {1, 1, 1});
         return dbgDrawOutlineInternal(&box);
       },
       "LLLLLLLLLLLL"},
      {[&] {
         // No height, so four edges are left of the twelve. With no extent at all the box becomes
         // a single point.
         Outline const box({0, 0, 0}, {1, 1, 0});
         return dbgDrawOutlineInternal(&box);
       },
       "LLLL"},
      {[&] {
         Outline const box({3, 0, 0}, {3, 0, 0});
         return dbgDrawOutlineInternal(&box);
       },
       "P3 "},
      {[&] {
         Outline const box;
         return dbgDrawOutlineInternal(&box);
       },
       ""},
  };
  for (auto const& c : cases) {
    s_shown.clear();
    EXPECT_EQ(c.draw(), 0);
    EXPECT_EQ(s_shown, c.shown);
  }
}

// Faces and loops by their edges, each with a point at its end
TEST_F(DebugDrawing, ShowsTheEdgesOfBodies) {
  gfx::setDebugDrawing([](GRep const* graphics) {
    for (int i = 0; i < graphics->numSubNodes(); ++i)
      s_shown += std::string(graphics->getSubNode(i)->debugGetClassName(), 0, 6);
    // One space for each call of the callback, which shows what was drawn together.
    s_shown += " ";
    return 0;
  });
  Owner<Body> const box = extrude({unitSquare}, Trf(), 1);
  GFace const& top = face(*box, 0);
  s_shown.clear();
  EXPECT_EQ(dbgDrawFaceInternal(&top), 0);
  // All four edges of the face arrive in one call, while the single edge below takes two, one for
  // its point.
  EXPECT_EQ(s_shown, "GPolyLGPointGPolyLGPointGPolyLGPointGPolyLGPoint ");
  s_shown.clear();
  EXPECT_EQ(dbgDrawEdgeInternal(&edge(top, 0)), 0);
  EXPECT_EQ(s_shown, "GPolyL GPoint ");
  s_shown.clear();
  EXPECT_EQ(dbgDrawEdgeWithFacesInternal(&edge(top, 0)), 0);
  // Two calls for the edge and one for each of the two faces that meet there.
  EXPECT_EQ(std::count(s_shown.begin(), s_shown.end(), ' '), 4);
  BodyLoop const loop;
  EXPECT_EQ(dbgDrawGNode(&loop), 5);
  EXPECT_EQ(host.takeReports(),
            "8 GraphUtil/GraphDebug: Invalid input for attachGEdgeLoopCopy: GEdgeLoop has no face.\n");
  s_shown.clear();
  double const origin[3] = {0, 0, 0}, axes[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  EXPECT_EQ(dbgDrawCSysInternal(origin, axes[0], axes[1], axes[2], nullptr, nullptr), 0);
  EXPECT_EQ(s_shown, "GLine GLine GLine ");
}

}
