/*
 * Checks a context that writes what is drawn to a text file and hands it on to a wrapped context.
 * Each test draws through the debug context and lets it go, then compares the file with the
 * expected text and the log of the wrapped context with the calls that should have arrived. The
 * file is found by comparing the journal folder with its content before the test, so the debug
 * context may only be created after the fixture.
 */
#include "GNodes/Curves/GLine.h"
#include "GraphUtil/Contexts/GContextDebug.h"
#include "GraphUtil/Contexts/GContextElementInfo.h"
#include "platform/services/Files.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include <filesystem>
#include <sstream>
#include <unistd.h>

namespace {

struct DebugContextTest : HostTest {
  std::string const computer = [] {
    // Large enough for the longest name and its closing zero.
    char name[HOST_NAME_MAX + 1] = {};
    gethostname(name, sizeof name);
    return std::string(name);
  }();
  std::filesystem::path const folder = AutoName::journalDirectory().toUtf8();
  // Filled by files(), which reads folder, so it has to be declared after it.
  std::set<std::filesystem::path> const before = files();
  std::set<std::filesystem::path> files() const { return {std::filesystem::directory_iterator(folder), {}}; }

  // The text of the only new file, which is removed
  std::string takeDump() {
    std::string text;
    // files() returns a finished set, so removing files inside the loop doesn't disturb it. If
    // there were several new files, their texts would be joined and the comparison would fail.
    for (auto const& path : files()) {
      if (before.contains(path)) continue;
      EXPECT_TRUE(path.filename().string().starts_with("dump." + computer)) << path;
      EXPECT_EQ(path.extension(), ".txt");
      std::stringstream content;
      content << std::ifstream(path).rdbuf();
      text += content.str();
      std::filesystem::remove(path);
    }
    return text;
  }
};

TEST_F(DebugContextTest, WritesPrimitivesAndHandsThemOn) {
  TestContext wrapped;
  {
    // The inner block ends the debug context before the file is read, since its last line is
    // written on destruction.
    GContextDebug debug(&wrapped);
    double const points[3][3] = {{0, 0, 0}, {1, 0, 0}, {1, 1.5, 0}}, params[2] = {0, 1};
    Arr<double[3]> triangle, single;
    for (auto const& p : points) triangle.append(p);
    single.append(points[2]);
    GOutput* const output = debug.output();
    output->drawLine(points[0], points[1], params);
    output->drawPoint(points[2]);
    output->drawTriangle(points[0], points[1], points[2]);
    output->drawPolyline(triangle, params, params, true);
    output->drawPolyline(single, params, params, false);
    // This one is only handed on: it appears in the log below but not in the file.
    output->drawOutline(Outline());
    debug.solidOutput()->drawPoint(points[0]);
    // While the clipping stays the same, the same output object is returned.
    EXPECT_EQ(output, debug.output());
    GClippingRenderNode clipping;
    clipping.setModelClipping(true);
    // The clipping is set on the wrapped context directly, past the debug context. The next call
    // of output() has to notice it and return a clipped output, and the file says nothing about
    // the node.
    wrapped.drawClippingNode(clipping);
    EXPECT_TRUE(dynamic_cast<GDebugClippedOutput*>(debug.output()));
    EXPECT_TRUE(dynamic_cast<GDebugClippedOutput*>(debug.solidOutput()));
  }
  EXPECT_EQ(
      takeDump(),
      "Inititalize Debug context\n"
      "Draw Line: (0.000000, 0.000000, 0.000000) (1.000000, 0.000000, 0.000000); parameter (0.000000, 1.000000)\n"
      "Draw Point: (1.000000, 1.500000, 0.000000) \n"
      "Draw Triangle: (0.000000, 0.000000, 0.000000) (1.000000, 0.000000, 0.000000) (1.000000, 1.500000, 0.000000)\n"
      "Draw Polyline: num points 3, filed 1\n"
      "(0.000000, 0.000000, 0.000000)\n(1.000000, 0.000000, 0.000000)\n(1.000000, 1.500000, 0.000000)\n"
      "Draw Polyline: num points 1, filed 0\n"
      "Draw Point: (0.000000, 0.000000, 0.000000) \n"
      "Destroy Debug context\n");
  EXPECT_EQ(wrapped.log.take(),
            "line (0, 0, 0) (1, 0, 0) at 0 1\npoint (1, 1.5, 0)\ntriangle (0, 0, 0) (1, 0, 0) (1, 1.5, 0)\n"
            "polygon (0, 0, 0) (1, 0, 0) (1, 1.5, 0) at 0 1 range 0 1\npolyline (1, 1.5, 0) at 0 1 range 0 1\n"
            "outline (1e+30, 1e+30, 1e+30) (-1e+30, -1e+30, -1e+30)\npoint (0, 0, 0)\ndrawClippingNode\n");
}

TEST_F(DebugContextTest, WritesElementsAndNodes) {
  TestContext wrapped;
  RefPtr<GContextElementInfo> element(new GContextElementInfo(nullptr, nullptr));
  element->setElementId(ElementId(42));
  RefPtr<GContextViewportInfo> viewport(new GContextViewportInfo);
  XYZ const ends[2] = {{0, 0, 0}, {1, 0, 0}};
  GLine const line(ends, 5);
  {
    GContextDebug debug(&wrapped);
    // The viewport is another thing that is handed on without a line in the file.
    debug.drawViewportNodeBegin(GViewportRenderNode(viewport.get()));
    EXPECT_FALSE(debug.isViewportInfoValid());
    EXPECT_EQ(&debug.getViewportInfo(), viewport.get());
    debug.drawElementNodeBegin(GElementRenderNode(element.get()));
    debug.drawGeomNode(GCurveRenderNode(&line));
    // With a current node pushed, the dump of that node follows the point. The points in the test
    // above have no current node and no such dump.
    debug.pushCrNode(&line);
    debug.output()->drawPoint(ends[0].data());
    debug.popCrNode();
    debug.drawElementNodeEnd(GElementRenderNode(element.get()));
    debug.incNumEnt();
  }
  // The expected dumps are made from the same objects instead of being spelled out, so the test
  // doesn't depend on their format.
  std::ostringstream node, command;
  ADumpContext nodeDump(node), commandDump(command);
  line.dump(nodeDump);
  static_cast<GGeomRenderNode const&>(GCurveRenderNode(&line)).dump(commandDump);  // kind, size and flags
  EXPECT_EQ(takeDump(), "Inititalize Debug context\nBegin Element Node: 42\nDraw Geom Node\nGeom dump\n" +
                            command.str() + "GNode dump\n" + node.str() +
                            "Draw Point: (0.000000, 0.000000, 0.000000) \nGNode dump\n" + node.str() +
                            "End Element Node: 42\nDestroy Debug context\n");
  // Counted through the debug context, but kept by the wrapped one.
  EXPECT_EQ(wrapped.getNumEnt(), 1);
  // Shows what the node logs without a debug context between, which must be the same.
  TestContext direct;
  direct.drawGeomNode(GCurveRenderNode(&line));
  EXPECT_EQ(wrapped.log.take(), "drawViewportNodeBegin\ndrawElementNodeBegin\n" + direct.log.take() +
                                    "point (0, 0, 0)\ndrawElementNodeEnd\n");
}

}
