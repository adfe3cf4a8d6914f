/*
 * Sets up what the drawer tests share: a view, a context that logs what arrives, and a drawer
 * bound to both, with small traversals, stages and filters to hand to it. The traversal and the
 * filter count their living instances in static counters, so a test can tell when an owner has
 * copied or released one.
 */
#pragma once
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GFilterTestData.h"
#include "GNodes/Tree/GRep.h"
#include "GraphUtil/Drawer/DrawFilter.h"
#include "GraphUtil/Drawer/GDrawProvider.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestLayer.h"
#include "tests/support/TestView.h"

class TestTraversal : public GTraversal {
public:
  TestTraversal() { ++numAlive; }
  ~TestTraversal() override { --numAlive; }
  void traverse(GNode const&) const override {}
  void directTraverse(GNode const&) const override {}
  static inline int numAlive = 0;
};

class TestStage : public GStage {
public:
  using GStage::GStage;
  GRenderResults drawGReps(Drawer*, Arr<GRepHolder>&) override { return GRR_GoOn; }
};

// Refuses one node, or one style.
class TestFilter : public DrawFilter {
public:
  explicit TestFilter(GNode const* refused, int status = 2) : refused(refused), status(status) { ++numAlive; }
  // Copies count too: clone() raises numAlive by one through this constructor, and the destructor
  // of the copy lowers it again.
  TestFilter(TestFilter const& other) : DrawFilter(other), refused(other.refused), status(other.status) { ++numAlive; }
  ~TestFilter() override { --numAlive; }
  bool allowGNode(GNode const* node, DBView const*) const override { return node != refused; }
  bool isGStyleExcluded(ElementId gStyle) const override { return gStyle == ElementId(9); }
  int willParse() const override { return status; }
  Owner<DrawFilter> clone() const override { return Owner<DrawFilter>(new TestFilter(*this)); }
  GNode const* refused;
  int status;
  static inline int numAlive = 0;
};

// A context of any kind that writes down what arrives
class KindContext : public TestContext {
public:
  using TestContext::TestContext;
  GraphicsAPIType api = API_Gdi;
  GraphicsAPIType getAPIType() override { return api; }
};

class DrawerTest : public HostTest {
protected:
  // The members exist before this body runs, so whatever their construction logged is dropped and
  // a test starts with an empty log.
  DrawerTest() { context.log.take(); }
  static Owner<GLine> makeLine(VisibleType type = VisType_Ordinary, int tag = -1) {
    XYZ const ends[] = {{0, 0, 0}, {1, 0, 0}};
    Owner<GLine> line(new GLine(ends, tag));
    line->setTag(tag);
    line->setVisibleType(type);
    return line;
  }
  static inline DBView* const someView = reinterpret_cast<DBView*>(8);  // known by address only
  // The order of these three matters: context takes the address of view, and drawer those of both.
  TestView view;
  KindContext context{&view};
  TestDrawer drawer{&view, &context};
};
