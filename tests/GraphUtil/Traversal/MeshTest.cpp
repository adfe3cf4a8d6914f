#include "gensrc/DebugModes.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/TestMeshes.h"

// Which drawing commands a mesh becomes

namespace {

class MeshTraversalTest : public TraversalTest {
protected:
  MeshTraversalTest() { addTo(mesh, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {{0, 1, 2}, {0, 2, 3}}); }
  GPolyMesh mesh;
  std::string const edges = "PolymeshBoundary PolymeshInternalEdges ", all = "Polymesh " + edges;
};

}

TEST_F(MeshTraversalTest, DependOnTheContext) {
  struct {
    GraphicsAPIType api;
    DisplayStyle::Enum style;
    bool hlr, hasOutline, usesFlags;
    std::string expected;
  } const cases[] = {
      {API_Gdi, DisplayStyle::Wireframe, false, true, false, edges},
      {API_Gdi, DisplayStyle::Wireframe, false, false, true, ""},
      {API_Vhlr, DisplayStyle::HLR, true, true, false, all},
      {API_Vhlr, DisplayStyle::HLR, false, true, false, "Polymesh "},
      {API_Vhlr, DisplayStyle::Wireframe, true, true, false, edges},
      {API_ZBuffer, DisplayStyle::HLR, true, true, false, all},
      {API_ZBuffer, DisplayStyle::HLR, true, false, false, "Polymesh "},
      {API_ZBuffer, DisplayStyle::HLR, true, false, true, all},
      {API_ZBuffer, DisplayStyle::Wireframe, true, true, false, edges},
  };
  for (auto const& test : cases) {
    context.api = test.api;
    drawer.setDisplayStyle(test.style);
    drawer.setHlr(test.hlr);
    mesh.setDoNotDisplayBoundaryAndSilhouets(!test.hasOutline);
    mesh.setDoUseEdgeVisibilityData(test.usesFlags);
    EXPECT_EQ(draw(mesh), test.expected) << test.api << test.style << test.hlr << test.hasOutline << test.usesFlags;
  }

  mesh.setDoNotDisplayBoundaryAndSilhouets(false);
  DebugModes::EmulatePolymeshSilhouettesInstancing.set(true);
  EXPECT_EQ(draw(mesh), "PolymeshBoundary PolymeshSilhouettes PolymeshInternalEdges ");
  drawer.setDrawingAlgorithm(DA_OcclusionCulling);
  EXPECT_EQ(draw(mesh), "Polymesh ");
  drawer.setSiftLayer(SL_AllKinds | SL_Lights);
  EXPECT_EQ(draw(mesh), "");
}

TEST_F(MeshTraversalTest, PrehighlightedOnesAreOutlines) {
  drawer.setHiliteCode(HiliteCode_Prehilite);
  EXPECT_EQ(draw(mesh), "PolymeshBoundary ");
  mesh.setDoNotPrehighlight(true);
  EXPECT_EQ(draw(mesh), "");
  drawer.setHiliteCode(HiliteCode_None);
  EXPECT_EQ(draw(mesh), edges);
}

TEST_F(MeshTraversalTest, TransparentOnesComeLater) {
  drawer.setDisplayStyle(DisplayStyle::HLR);
  drawer.setHlr(true);
  for (GraphicsAPIType const api : {API_Vhlr, API_ZBuffer}) {
    context.api = api;
    for (bool const isTransparent : {false, true}) {
      mesh.setUseTransparency(isTransparent);
      drawer.setTransparent(false);
      EXPECT_EQ(draw(mesh), isTransparent ? edges : all) << api;
      EXPECT_EQ(drawer.getTransparent(), isTransparent);
      drawer.setSiftLayer(SL_ModelTransparent | SL_AllKinds);
      EXPECT_EQ(draw(mesh), isTransparent ? all : edges) << api;
      drawer.setSiftLayer(SL_ModelDefault | SL_AllKinds);
    }
  }
}

TEST_F(MeshTraversalTest, TheStateOfTheDepthBufferComesBack) {
  context.api = API_ZBuffer;
  drawer.setDisplayStyle(DisplayStyle::HLR);
  drawer.setLighting(true);
  drawer.setExtTransp(0.5);
  drawer.setSiftLayer(SL_ModelTransparent | SL_AllKinds);
  GZBufferAttrRenderNode expected = *drawer.zBufferAttrNode();
  expected.setPolygonOffsetFill(GPolygonOffsetFill(1));
  draw(mesh);
  EXPECT_TRUE(drawer.zBufferAttrNode()->equals(expected));
  EXPECT_EQ(drawer.materialNode()->getMaterialColor() >> 24, 127u);
}
