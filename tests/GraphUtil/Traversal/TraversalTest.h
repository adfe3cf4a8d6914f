#pragma once
#include "GNodes/Curves/GLine.h"
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Traversal/GTraversalBase.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestView.h"

// Takes the drawing commands and writes down the geometry and the brackets: "Group{ Line Instance{ Arc } } ". What
// is marked in the stencil buffer says so: "Text marked ".
class CommandLog : public PlainContext {
public:
  using PlainContext::PlainContext;
  GraphicsAPIType api = API_Gdi;
  bool listsAttributes = false;  // "Color" and the others, too
  XYZ testPoint;                 // of the last geometry that is only drawn when it can be seen
  std::string take() { return log.take(); }

  GraphicsAPIType getAPIType() override { return api; }
  GRenderResults drawRenderNode(GRenderNode const& node) override {
    auto const& kind = gfx::renderNodeKinds[node.getType()];
    char const* const name = kind.name + 4;  // without RNT_
    bool const opens = kind.role == gfx::RenderNodeRole::Begin ||
                       (kind.role == gfx::RenderNodeRole::Matrix && node.getType() == RNT_MatrixGroup);
    if (kind.role == gfx::RenderNodeRole::Attribute) {
      if (node.getType() == RNT_ZBufferAttr)
        m_isMarked = static_cast<GZBufferAttrRenderNode const&>(node).getEnableStencilTest();
      if (listsAttributes) log.write("%s ", name);
      return GRR_GoOn;
    }
    if (kind.role != gfx::RenderNodeRole::Geometry && !opens) return log.write("} "), GRR_GoOn;
    log.write("%s", name);
    describe(node);
    log.write(opens ? "{ " : m_isMarked ? " marked " : " ");
    return GRR_GoOn;
  }

private:
  void point(XYZ const& p) { log.write("(%g,%g,%g)", p[0], p[1], p[2]); }
  void describe(GRenderNode const& node) {
    switch (node.getType()) {
    case RNT_EndPoint: return point(static_cast<GEndPointRenderNode const&>(node).getPoint());
    case RNT_RawLine:
      point(static_cast<GRawLineRenderNode const&>(node).getPoint1());
      return point(static_cast<GRawLineRenderNode const&>(node).getPoint2());
    case RNT_TrimmedCurve: {
      auto const range = static_cast<GTrimmedCurveRenderNode const&>(node).getParams();
      return log.write("[%g,%g]", range[0], range[1]);
    }
    case RNT_Visi:
    case RNT_TextVisi:
      testPoint = static_cast<GVisiRenderNode const&>(node).getModelTestPoint();
      return log.write(" %d", static_cast<GVisiRenderNode const&>(node).getSiftLayer());
    default: return;
    }
  }
  bool m_isMarked = false;
};

// What an application writes to draw lines
class LineTraversal : public GVisitorOf<LineTraversal, GTraversalBase> {
public:
  LineTraversal() = default;
  LineTraversal(GTraversalBase const& parent, GNode const& node) : GVisitorOf(parent, node) {}
  void drawGFace(GFace const& face) override {}
  void drawGFilling(GFilling const& filling) override {}
};

class TraversalTest : public HostTest {
protected:
  TraversalTest() {
    drawer.setTraversal(new LineTraversal);
    drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
  }
  std::string draw(GNode const& node) {
    drawer.getTraversal()->directTraverse(node);
    return context.take();
  }

  static GLine* line(double x = 0) {
    double const ends[2][3] = {{x, 0, 0}, {x + 1, 0, 0}};
    return new GLine(ends, -1);
  }
  // A group of nodes that it takes over; null is allowed
  template<class Group> static Group* fill(Group* group, std::initializer_list<GNode*> nodes) {
    group->attachSubNodes(Arr<GNode*>(nodes));
    return group;
  }

  TestView view;
  CommandLog context{&view};
  TestDrawer drawer{&view, &context};
};
