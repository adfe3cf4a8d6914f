#include "GNodes/Controls/GScreenPlacer.h"
#include "GNodes/Controls/GViewportBox.h"
#include "GraphUtil/Traversal/GTraversalExport.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/NodeInfos.h"

TEST_F(TraversalTest, ExportersGetNoScreenGraphics) {
  GElement element;
  GScreenPlacer* const placer = new GScreenPlacer;
  placer->acquireGNode(line());
  double const offset[3] = {};
  fill(&element, {fill(new GGroup, {line()}), placer, new GViewportBox(SheetViewport(), offset, false, 1, Outline())});
  EXPECT_EQ(draw(element), "Group{ Line } ScreenPlacer{ Line } ViewportBox{ } ");
  drawer.setTraversal(new GTraversalExport);
  EXPECT_EQ(draw(element), "Group{ Line } ");
  drawer.setTraversal(new GTraversalExport(true));
  EXPECT_EQ(draw(element), "Group{ Line } ScreenPlacer{ Line } ");
  drawer.getTraversal()->traverse(element);  // by another traversal, which isn't in full
  EXPECT_EQ(context.take(), "Group{ Line } ");
}
