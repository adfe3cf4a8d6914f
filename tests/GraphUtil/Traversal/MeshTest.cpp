/*
 * Draws a two-triangle square under many settings and compares the commands that reach the
 * context, as text. The fixture's drawer and context serve the tests that only ask which commands
 * come. Tests about colours or shadows build a drawer of their own around a context that remembers
 * the last state node it got and notes it with the next geometry. Settings stay on the drawer and
 * the mesh between draws, so within a test the order of the steps matters.
 */
#include "gensrc/DebugModes.h"
#include "tests/GraphUtil/Traversal/TraversalTest.h"
#include "tests/support/CategoryTable.h"
#include "tests/support/TestMaterials.h"
#include "tests/support/TestMeshes.h"

// Which drawing commands a mesh becomes, and in which colours

namespace {

class MeshTraversalTest : public TraversalTest {
protected:
  // The triangles share the diagonal from 0 to 2, which gives the mesh an internal edge besides
  // its four boundary edges. Without it the two edge commands could not be told apart.
  MeshTraversalTest() { addTo(mesh, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {{0, 1, 2}, {0, 2, 3}}); }
  GPolyMesh mesh;
  // The second string is built from the first, so their order of declaration must stay.
  std::string const edges = "PolymeshBoundary PolymeshInternalEdges ", all = "Polymesh " + edges;
};

// Writes down geometry with its colour, and before it the colour of a material: "Material 0000FF, Polymesh 0000FF, "
class ColorLog : public PlainContext {
public:
  using PlainContext::PlainContext;
  GraphicsAPIType api = API_ZBuffer;
  GraphicsAPIType getAPIType() override { return api; }
  GRenderResults drawRenderNode(GRenderNode const& node) override {
    // Colours arrive as nodes of their own ahead of the geometry they apply to, so the last one is
    // kept until another replaces it, even across draws. The offset of 4 into the name drops the
    // prefix, so that RNT_Polymesh is logged as Polymesh.
    auto const& kind = gfx::renderNodeKinds[node.getType()];
    if (node.getType() == RNT_Color) m_color = static_cast<GColorRenderNode const&>(node).getColor();
    if (node.getType() == RNT_Material)
      log.write("Material %06X, ", static_cast<GMaterialRenderNode const&>(node).getMaterialColor() & 0xFFFFFF);
    if (kind.role == gfx::RenderNodeRole::Geometry) log.write("%s %06X, ", kind.name + 4, m_color);
    return GRR_GoOn;
  }
private:
  COLORREF m_color = 0;
};

}

TEST_F(MeshTraversalTest, DependOnTheContext) {
  struct {
    GraphicsAPIType api;
    DisplayStyle::Enum style;
    // The flags matter only together with the rest: without an outline but with edge flags, GDI in
    // wireframe draws nothing, while the Z-buffer in HLR style still draws the fill and both kinds
    // of edges.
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

  // From here on each step builds on the one before, starting from the last case: Z-buffer,
  // wireframe. Occlusion culling then asks for the fill alone although the style is still
  // wireframe, and a pass for lights gets nothing.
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
  // Without prehighlighting the mesh's refusal has no effect, and its edges return although the
  // flag is still set.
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
      // Drawing a transparent mesh in the default pass raises this flag on the drawer, so it has
      // to be lowered before each round for the check below to mean anything.
      drawer.setTransparent(false);
      EXPECT_EQ(draw(mesh), isTransparent ? edges : all) << api;
      EXPECT_EQ(drawer.getTransparent(), isTransparent);
      drawer.setSiftLayer(SL_ModelTransparent | SL_AllKinds);
      // Only the fill waits for the transparent pass; the edges come in both. An opaque mesh is
      // the mirror image, with its fill in the default pass and edges alone here.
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
  // A copy, because the drawer's own node changes while the mesh is drawn. The polygon offset is
  // the one attribute that is expected to differ afterwards.
  GZBufferAttrRenderNode expected = *drawer.zBufferAttrNode();
  expected.setPolygonOffsetFill(GPolygonOffsetFill(1));
  draw(mesh);
  EXPECT_TRUE(drawer.zBufferAttrNode()->equals(expected));
  // An external transparency of 0.5 gives 0.5 * 255 = 127.5, cut to 127 in the top byte.
  EXPECT_EQ(drawer.materialNode()->getMaterialColor() >> 24, 127u);
}

TEST_F(MeshTraversalTest, CloseTheirShadowsThemselvesWhereTheyAreSeeThrough) {
  struct Context : ColorLog {
    using ColorLog::ColorLog;
    GRenderResults drawRenderNode(GRenderNode const& node) override {
      // The request travels in the depth buffer attributes, ahead of the mesh. Noting its value at
      // each mesh shows what was in force then, and also that each traversal draws the mesh just
      // once.
      if (node.getType() == RNT_ZBufferAttr)
        isAsked = static_cast<GZBufferAttrRenderNode const&>(node).getDrawSelfForShadowVolume();
      if (node.getType() == RNT_Polymesh) wasAsked.push_back(isAsked);
      return GRR_GoOn;
    }
    bool isAsked = false;
    std::vector<bool> wasAsked;
  } shadows(&view);
  TestDrawer own(&view, &shadows, nullptr);
  own.setTraversal(new LineTraversal);
  own.setSiftLayer(SL_ModelDefault | SL_AllKinds);
  own.setDisplayStyle(DisplayStyle::Shading);
  own.setDrawingAlgorithm(DA_GroundAndSun);
  own.setSemiTransparent(true);
  for (HiliteCode const code : {HiliteCode_None, HiliteCode_Hilite}) {
    own.setHiliteCode(code);
    own.getTraversal()->directTraverse(mesh);
  }
  // Semitransparency is on in both rounds, yet only the highlighted round asks the mesh to draw
  // itself for the shadow volume. The request must be withdrawn afterwards.
  EXPECT_EQ(shadows.wasAsked, (std::vector<bool>{false, true}));
  EXPECT_FALSE(own.zBufferAttrNode()->getDrawSelfForShadowVolume());
  own.setTraversal(nullptr);
}

TEST_F(MeshTraversalTest, HaveTheColorsOfMaterialViewOrOverride) {
  Owner<CategoryTable> categories(new CategoryTable);
  categories->addStyle(5, 1, 1, GStyle(1, 0x800000, ElementId(), ElementId(), false));
  Owner<TestMaterials> materials(new TestMaterials);
  materials->add(1, "Brick", 0x0000FF);
  StyleSettings const settings(categories.release(), materials.release(), nullptr, nullptr, nullptr, nullptr, nullptr,
                               nullptr, nullptr);
  ColorLog colors(&view);
  TestDrawer own(&view, &colors, &settings);  // on white
  own.setTraversal(new LineTraversal);
  own.setSiftLayer(SL_ModelDefault | SL_AllKinds);
  own.setHlr(true);
  mesh.setMaterialID(ElementId(1));
  auto const drawOwn = [&] {
    own.getTraversal()->directTraverse(mesh);
    return colors.log.take();
  };

  // Refused still pushes the green override but the mesh does not allow it. Missing allows one but
  // none is pushed. Only Green has both, so the first two tell a refusal from an absence.
  enum Override { Refused, Missing, Green };  // what the mesh says to it, and whether there is one
  std::string const white = "Polymesh FFFFFF, ", red = "Polymesh 0000FF, ", green = "Polymesh 00FF00, ",
                    litRed = "Material 0000FF, " + red, litGreen = "Material 00FF00, " + green;
  struct {
    DisplayStyle::Enum style;
    bool isLit;
    Override fill;
    // The two differ just for Missing: lit, VHLR uses a white material where the Z-buffer keeps
    // the red one, and in wireframe VHLR fills in white where the Z-buffer draws no fill.
    std::string onVhlr, onZBuffer;
  } const cases[] = {
      {DisplayStyle::HLR, false, Refused, white, white},
      {DisplayStyle::HLR, false, Missing, white, white},
      {DisplayStyle::HLR, false, Green, green, green},
      {DisplayStyle::FlatColors, false, Refused, red, red},
      {DisplayStyle::FlatColors, false, Green, green, green},
      {DisplayStyle::ShadingWithEdges, true, Refused, litRed, litRed},
      {DisplayStyle::ShadingWithEdges, true, Missing, "Material FFFFFF, " + white, litRed},
      {DisplayStyle::ShadingWithEdges, true, Green, litGreen, litGreen},
      {DisplayStyle::Wireframe, false, Refused, "", ""},
      {DisplayStyle::Wireframe, false, Missing, white, ""},
      {DisplayStyle::Wireframe, false, Green, green, green},
  };
  GFillColorOverrider const override(0x00FF00, true);
  // Without outlines only the fill is logged, so each expected text is about one colour.
  mesh.setDoNotDisplayBoundaryAndSilhouets(true);
  for (auto const& test : cases) {
    own.setDisplayStyle(test.style);
    own.setLighting(test.isLit);
    mesh.setAllowSolidFillPatternOverride(test.fill != Refused);
    if (test.fill != Missing) own.pushGStyleOverrider(&override);
    for (GraphicsAPIType const api : {API_Vhlr, API_ZBuffer}) {
      colors.api = api;
      EXPECT_EQ(drawOwn(), api == API_Vhlr ? test.onVhlr : test.onZBuffer) << test.style << test.fill << " on " << api;
    }
    // Pops under the same condition as the push, so that the next case starts with no override
    // left over.
    if (test.fill != Missing) own.popGStyleOverrider();
  }

  mesh.setDoNotDisplayBoundaryAndSilhouets(false);
  // The last case left overrides allowed but none pushed, so the fill is white as in the Missing
  // row for HLR. Style 5 colours only the internal edges; the boundary stays black.
  mesh.setInteriorGStyleID(ElementId(5));
  for (GraphicsAPIType const api : {API_Vhlr, API_ZBuffer}) {
    colors.api = api;
    own.setDisplayStyle(DisplayStyle::HLR);
    EXPECT_EQ(drawOwn(), white + "PolymeshBoundary 000000, PolymeshInternalEdges 800000, ");
  }
}
