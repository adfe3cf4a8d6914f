/*
 * Draws blocks and lines as elements with numbers and checks what the drawer makes of visibility,
 * picks and retouching. One test paints the numbers themselves and reads back which elements can
 * be seen. Another compares whole pictures to find where a highlighted face or an invisible edge
 * has changed them, with the body nested in two instances. The last draws a part that depends on
 * its element being picked. The fixture owns the elements; drawers and records refer to them by
 * plain pointers, so they must stay alive during painting.
 */
#include "GNodes/Placement/GInstance.h"
#include "GNodes/Tree/GElement.h"
#include "GraphUtil/Contexts/Recording/GContextStorage.h"
#include "GraphUtil/Contexts/Recording/GRenderNodeStorageElement.h"
#include "GraphUtil/Drawer/GCanvasAlgo.h"
#include "GraphUtil/Drawer/GViewportAlgo.h"
#include "GraphUtil/Picking/RetouchTable.h"
#include "GraphUtil/Stages/GStageOcclusion.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Traversal/OcclusionMgrBase.h"
#include "examples/house/views/ViewTraversal.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/DepthPicture.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestLayer.h"
#include "tests/support/TestMaterials.h"
#include "tests/support/TestPlan.h"

namespace {

// Blocks seen from above, 12 pixels a foot, each an element of its own: 1, 2 ...
class PickedBodies : public HostTest {
protected:
  GElement& addBlock(double x0, double y0, double x1, double y1, double z) {
    GElement& element = *elements.emplace_back(new GElement);
    // Taken after the element was added, so the first block is 1; the tests know the blocks by
    // these numbers.
    element.setTag(int(elements.size()));
    element.setObjectType(ObjType_Model);
    element.attachSubNode(extrude({rectangle(x0, y0, x1, y1)}, Trf(XYZ(0, 0, z)), 1).release(), -1);
    int tag = 0;
    GBRep& body = static_cast<GBRep&>(*element.getSubNode(0));
    for (GFaceIter it(&body, false, false); !it.isDone(); it.increment()) {
      // Faces and edges share a counter and edges get 100 more, so their tags can't clash. If the
      // edges come without tags, face 0 is followed by edges 101 to 104 and then by face 5. An
      // edge belongs to two faces; the second one finds it tagged and leaves it.
      it.data()->setTag(tag++);
      for (GEdgeIter edges(it.data()); !edges.isDone(); edges.increment())
        if (!edges.data()->hasValidTag()) edges.data()->setTag(100 + tag++);
    }
    element.setBBox(static_cast<DBView const*>(nullptr));
    return element;
  }
  void prepare(Drawer& drawer, GContextZBuffer& context) {
    drawer.getContextAttr(&context);
    drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
    drawer.setTraversal(new ViewTraversal);
  }
  Arr<GRepHolder> getRecords() const {
    Arr<GRepHolder> records;
    for (auto const& element : elements) records.append(GRepHolder(element.get(), SL_ModelDefault | SL_AllKinds));
    return records;
  }

  std::vector<std::unique_ptr<GElement>> elements;
  // Declared before settings, which is built from it. The pointer is kept so that a test can add a
  // style later.
  CategoryTable* const categories = new CategoryTable;
  StyleSettings settings{categories, new TestMaterials, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr};
  WindowView view;
  DepthPicture picture{&view};
};

// Records each element anew
class BodyLayer : public TestLayer {
public:
  using TestLayer::TestLayer;
  // Points the drawer at a recorder for the time of one traversal, so that the element's output
  // goes to storage and not to the screen. The recorder dies with the inner block, so the drawer
  // must get its former context back before anything else is drawn.
  void recordGRep(Drawer* drawer, GRepHolder const& record, GRenderNodeStorage* storage) override {
    GContext* const context = drawer->getContext();
    {
      GContextStorage recorder(drawer, storage, drawer->getCacheAttributeType());
      drawer->setContext(&recorder);
      drawer->resetForNewGRep(record.getGRep(), nullptr);
      drawer->getTraversal()->directTraverse(*record.getGRep());
    }
    drawer->setContext(context);
  }
  // Takes over the contents of storage by a swap. The layer owns a single element, so the pointer
  // returned is good only until the next call.
  GRenderNodeStorageElement* createStorage(Drawer*, GRepHolder const&, GRenderNodeStorage* storage) override {
    m_element.reset(new GRenderNodeStorageElement);
    m_element->swap(*storage);
    return m_element.get();
  }
private:
  std::unique_ptr<GRenderNodeStorageElement> m_element;
};

}

TEST_F(PickedBodies, WhatStandsBehindAWallIsFoundToBeHidden) {
  addBlock(-15, -15, 15, 15, 0);    // the wall
  addBlock(-5, -5, 5, 5, -10);      // behind it
  addBlock(10, -3, 20, 3, -10);     // half of it
  addBlock(-2, -2, 2, 2, 5);        // before it
  addBlock(-1, -1, 1, 1, 3);        // between the two
  // 0.1 feet are 1.2 pixels. The block reaches from column 604 to 605.2 and from row 178.8 to 180,
  // so it contains the centre of a single pixel.
  addBlock(17, 10, 17.1, 10.1, 0);  // as small as a pixel
  struct Manager : OcclusionMgrBase {
    // Called for numbers found in the picture; a hidden element is simply missing from the set.
    void recordVisibleElement(int, int id) override { visible.insert(id); }
    crs::Set<int> visible;
  } manager;
  BodyLayer layer;
  GStageOcclusion stage(&layer, SL_ModelDefault | SL_AllKinds, true);  // knows the numbers
  picture.prepare = [](GContextViewportInfo& viewport) { viewport.setDrawingAlgorithm(DA_OcclusionCulling); };
  picture.draw = [&](GContextZBuffer& context) {
    TestDrawer drawer(&view, &context, &settings);
    drawer.setViewportInfo(context.getViewportInfo());
    prepare(drawer, context);
    drawer.setDisplayStyle(DisplayStyle::Shading);
    drawer.setOcclusionMgr(&manager);
    Arr<GRepHolder> records = getRecords();
    stage.drawGReps(&drawer, records);
    context.present({0, 0, 800, 600});
  };
  picture.update();
  // The numbers are read from the finished picture, so this has to come after update.
  EXPECT_TRUE(manager.readBitmap(&picture.window.picture, {0, 0, 800, 600}, 0));
  std::string text;
  for (int const id : manager.visible) text += std::to_string(id) + " ";
  // 2 lies wholly behind the wall. 3 reaches past its edge, from x = 15 to 20. 5 is before the
  // wall but hidden by 4, which is nearer and wider.
  EXPECT_EQ(text, "1 3 4 6 ");
}

// A slab whose top reaches from pixel (280, 240) to (520, 360), and a block on it. The slab is a symbol, of which
// another symbol has an instance.
TEST_F(PickedBodies, PicksLightUpOneFaceAndRetouchOneEdge) {
  addBlock(-10, -5, 10, 5, 0);
  addBlock(-2, -2, 2, 2, 1);
  // An empty host takes the slab's place in elements, so the slab is reached only through the
  // instances: host 1, instance 3, outer 78, slabInstance 2, slab 79. The block remains an element
  // of its own.
  std::unique_ptr<GElement> const slab = std::exchange(elements[0], std::make_unique<GElement>());
  GElement &host = *elements[0], outer;
  host.setTag(1);
  host.setObjectType(ObjType_Model);
  outer.setTag(78);
  slab->setTag(79);
  // The two moves cancel each other, so the slab appears where it was built. If one were left out,
  // it would be shifted by 10 feet, 120 pixels, and the rectangles below would not fit.
  TestInstInfo const inOuter(slab.get(), Trf(XYZ(10, 0, 0)), 79), inHost(&outer, Trf(XYZ(-10, 0, 0)), 78);
  GNode* const slabInstance = attach(outer, new GInstance(&inOuter));
  GNode* const instance = attach(host, new GInstance(&inHost));
  slabInstance->setTag(2);
  instance->setTag(3);

  GBRep const& body = static_cast<GBRep const&>(*slab->getSubNode(0));
  GFace const& face = ::face(body, 0);
  // A pick is the whole path from the host down to the face or edge, in the order of nesting. The
  // same slab in another instance would have another path.
  auto const pick = [&](GNode const& node) {
    Pick result;
    for (GNode const* each :
         std::initializer_list<GNode const*>{&host, instance, &outer, slabInstance, slab.get(), &body, &node})
      result.pushGNode(*each, -1, nullptr);
    return result;
  };
  Pick top = pick(face), edge;
  for (GEdge const* each : all(ConstGEdgeIter(&face))) {
    XYZ middle;
    each->evalXyz(0.5, middle.data());
    // The middles of the four edges have y = -5, 0, 0 and 5, so just one edge passes: the lower
    // one in the picture.
    if (middle.y < -4) edge = pick(*each);
  }

  using Change = std::function<void(Drawer&)>;
  // Paints everything once with change and, if further is given, once more over it with a new
  // drawer, so settings don't carry over from one pass to the next. The bitmap is returned as a
  // copy, since the next call paints over the picture.
  auto const drawPicture = [&](Change const& change, Change const& further) {
    picture.draw = [&](GContextZBuffer& context) {
      for (Change const& each : {change, further}) {
        if (!each) continue;
        TestDrawer drawer(&view, &context, &settings);
        prepare(drawer, context);
        drawer.setDisplayStyle(DisplayStyle::HLR);
        drawer.setHlr(true);
        drawer.setKeepPicksInfo(true);
        drawer.setDirectTraverse(true);
        // Comes after the common settings, so a change can override them, and before the traversal
        // that uses them.
        each(drawer);
        for (auto const& element : elements) {
          drawer.setCurrentElementId(ElementId(element->getTag()));
          drawer.getTraversal()->directTraverse(*element);
        }
      }
    };
    picture.update();
    return picture.window.picture;
  };
  // The rectangle of all pixels that differ
  auto const findChanges = [](CBitmap const& a, CBitmap const& b) {
    // Starts inside out, so that the first difference sets all four sides. Without any, the width
    // is -800 and fails the checks. The right and bottom sides are the last changed pixels
    // themselves: columns 280 to 519 give a width of 239.
    CRect area(800, 600, 0, 0);
    for (int y = 0; y < 600; ++y)
      for (int x = 0; x < 800; ++x)
        if (a.pixel(x, y) != b.pixel(x, y))
          area = {std::min(area.left, x), std::min(area.top, y), std::max(area.right, x), std::max(area.bottom, y)};
    return area;
  };
  Change const plain = [](Drawer&) {};
  CBitmap const before = drawPicture(plain, nullptr);

  // The second pass draws nothing but the picked face, over the plain picture, so only its
  // highlight can make a difference.
  CBitmap const lit = drawPicture(plain, [&](Drawer& drawer) {
    drawer.setPicks({&top});
    drawer.setDrawNonPicks(false);
    drawer.setHiliteCode(HiliteCode_Hilite);
  });
  CRect const face1 = findChanges(before, lit);
  EXPECT_TRUE(face1.left >= 279 && face1.top >= 238 && face1.right <= 521 && face1.bottom <= 361);
  EXPECT_TRUE(face1.Width() > 235 && face1.Height() > 115);
  EXPECT_EQ(lit.pixel(400, 300), before.pixel(400, 300)) << "the block stands before it";

  categories->addStyle(100, 1, GStyleType_Projection, GStyle());
  RetouchTable table(ElementId(100), ElementId(101));
  table.setGStyleId(edge, ElementId(100));  // invisible
  // The retouching belongs in the first pass here: a second one could paint over the edge, but not
  // take it away. The edge at y = -5 lies at row 360, so the change must be a flat strip there.
  CRect const edge1 = findChanges(before, drawPicture(
                                              [&](Drawer& drawer) {
                                                drawer.setRetouchTable(&table);
                                                drawer.setCurrentGRepIsRetouched(true);
                                              },
                                              nullptr));
  EXPECT_TRUE(edge1.left >= 279 && edge1.right <= 521 && edge1.top >= 358 && edge1.bottom <= 362);
  EXPECT_GT(edge1.Width(), 235);
}

TEST_F(PickedBodies, SomePartsAreShownOnlyWhileTheirElementIsPicked) {
  TestPlan plan;
  GNode* const part = TestPlan::line({10, -10, 0}, {20, -10, 0});
  part->setVisibleType(VisType_PickedOrRetouched);
  Pick pick(ElementId(plan.add({part})->getTag()));
  DepthWindow window;
  window.drawContent = [&](GContext* context, CRect const& area) {
    // What isn't white counts as drawn, so the ground is laid anew at each update.
    context->clearBackground(area, 0xFFFFFF);
    plan.drawInto(context);
  };
  // The last round shows that the part vanishes again once the pick is gone.
  for (bool const isPicked : {false, true, false}) {
    plan.layer.setPicks(isPicked ? Arr<Pick*>{&pick} : Arr<Pick*>());
    window.update();
    EXPECT_EQ(window.count(0xFFFFFF) < 800 * 600, isPicked);
  }
}
