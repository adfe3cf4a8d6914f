/*
 * Sends one small model through the export and the render traversal and compares what a recording
 * context receives. The drawer hands facets and lines to the context's output, which carries every
 * point back to model coordinates with the view's current transform and files triangles under the
 * material that is active at that moment. Both runs must deliver the same triangles, and only the
 * export run delivers curves. Because the geometry lies in nested symbols, a lost, doubled or
 * wrongly ordered transform shows up in the coordinates.
 */
#include "GNodes/Placement/GInstance.h"
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/StyleTables/StyleSettings.h"
#include "GraphUtil/Traversal/GTraversalExport.h"
#include "GraphUtil/Traversal/GTraversalRender.h"
#include "tests/GNodes/Faces/Bodies.h"
#include "tests/GNodes/Tree/Nodes.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/NodeInfos.h"
#include "tests/support/TestContext.h"
#include "tests/support/TestDrawer.h"
#include "tests/support/TestMaterials.h"
#include "tests/support/TestMeshes.h"
#include "tests/support/TestView.h"
#include <set>

namespace {

// Collects what an exporter or a renderer gets, in the coordinates of the model.
class Receiver : public PlainContext {
public:
  Receiver(GView* view, GraphicsAPIType api) : PlainContext(view), m_view(*view), m_api(api) {
    getGeomContext()->setLod(GLod::ofFacets().setDrawType(LodDraw_Mesh));
  }
  GOutput* output() override { return &m_output; }
  GraphicsAPIType getAPIType() override { return m_api; }

  std::map<int, Triangles> triangles;  // by material
  Arr<XYZ> lines;                      // their middles
private:
  struct Output : PrimitiveLog {
    explicit Output(Receiver& receiver) : receiver(receiver) {}
    // The transform is read at the moment of drawing, since it changes with each instance the
    // traversal enters. Points kept as they came could not be converted later.
    XYZ toModel(double const* point) const { return receiver.m_view.getLocalToGlobalTrf().transformPoint(XYZ(point)); }
    void drawPolymesh(GFacetedTopology const* mesh) override {
      Triangles& triangles = receiver.triangles[receiver.getMaterialNode().getMaterialId().asInteger()];
      for (int i = 0; i < mesh->getFacetedTopology().numFacets(); ++i) {
        double corners[3][3];
        mesh->getFacetedTopology().getFacetData(i, nullptr, corners, nullptr, nullptr, nullptr);
        triangles.push_back({toModel(corners[0]), toModel(corners[1]), toModel(corners[2])});
      }
    }
    void drawLine(double const* p0, double const* p1, double const*) override {
      receiver.lines.append(0.5 * (toModel(p0) + toModel(p1)));
    }
    // This is bound before m_view, which is declared further down, so the constructor of Output
    // may only store the reference and must not draw or convert points.
    Receiver& receiver;
  } m_output{*this};
  GView const& m_view;
  GraphicsAPIType const m_api;
};

}

// A box of material 1 is a symbol. Another symbol holds it, ten feet to the right, beside a square of material 2. That
// one stands in the model, turned by a quarter and five feet higher.
TEST_F(HostTest, ExportersAndRenderersGetEachTriangleAndCurveOnce) {
  GElement boxes, squares, host;
  Body* const box = extrude({unitSquare}, Trf(), 1).release();
  for (GFaceIter it(box, false, false); !it.isDone(); it.increment()) it.data()->setRenderStyleId(ElementId(1));
  attach(boxes, box);
  GPolyMesh* const square = new GPolyMesh;
  addTo(*square, {{0, 0, 0}, {0, 0, 1}, {0, 1, 0}, {0, 1, 1}}, {{0, 1, 2}, {1, 3, 2}});
  square->setMaterialID(ElementId(2));
  attach(squares, square);
  TestInstInfo const right(&boxes, Trf(XYZ(10, 0, 0))), up(&squares, Trf({0, 1, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, 5}));
  attach(squares, new GInstance(&right));
  attach(host, new GInstance(&up));

  TestMaterials* const materials = new TestMaterials;
  materials->add(1, "Plaster");
  materials->add(2, "Soil");
  StyleSettings const settings(new CategoryTable, materials, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                               nullptr);
  for (GraphicsAPIType const api : {API_Export, API_Render}) {
    TestView view;
    Receiver receiver(&view, api);
    TestDrawer drawer(&view, &receiver, &settings);
    drawer.setDirectTraverse(true);
    drawer.setCullBackFaces(false);
    // Default layer and all kinds together let the faces, the mesh and the curves through in a
    // single pass.
    drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
    if (api == API_Export) drawer.setTraversal(new GTraversalExport(true));
    else drawer.setTraversal(new GTraversalRender);
    drawer.getTraversal()->directTraverse(host);

    Triangles const &ofBox = receiver.triangles[1], &ofSquare = receiver.triangles[2];
    // The two lookups above create entries 1 and 2 if they are missing, so this finds triangles of
    // a third material. Missing ones are found by the counts of 12 (six faces of two) and 2.
    EXPECT_EQ(receiver.triangles.size(), 2u);
    EXPECT_EQ(ofBox.size(), 12u);
    EXPECT_TRUE(isClosed(ofBox));
    EXPECT_NEAR(volume(ofBox), 1, 1e-9);
    for (auto const& corners : ofBox)
      for (XYZ const& p : corners)
        EXPECT_TRUE(isNear(XYZ(std::abs(p.x + 0.5), std::abs(p.y - 10.5), std::abs(p.z - 5.5)), {0.5, 0.5, 0.5}));
    ASSERT_EQ(ofSquare.size(), 2u);
    // Corner 1 of the second triangle is vertex 3, (0, 1, 1), which the turn and the lift take to
    // (-1, 0, 6).
    EXPECT_TRUE(isNear(ofSquare[1][1], {-1, 0, 6}));

    std::set<std::array<long, 3>> places;  // of the edges
    for (XYZ const& p : receiver.lines)
      places.insert({std::lround(2 * p.x), std::lround(2 * p.y), std::lround(2 * p.z)});
    EXPECT_EQ(receiver.lines.size(), api == API_Export ? 12 : 0);
    EXPECT_EQ(places.size(), std::size_t(receiver.lines.size()));
  }
}
