/*
 * Looks at meshes from the side of an output, through a wrapper that adds what the stored mesh
 * lacks. Texture coordinates come from the mesh, or from a calculator if it has none, and then
 * pass through an optional texture wrapper. Colours are handed out per facet or per corner as the
 * flag of the mesh says. The last test goes the whole way from a render command through a context
 * to the output.
 */
#include "GraphUtil/FacetedTopology/GFacetedTopology.h"
#include "GraphUtil/Materials/GTextureWrapper.h"
#include "tests/GraphUtil/FacetedTopology/PlainMesh.h"
#include "tests/support/HostTest.h"
#include "tests/support/TestContext.h"

// Meshes as outputs receive them.

namespace {

// Doubling shows how often the coordinates were wrapped: 1.25 becomes 2.5 after one pass and would
// become 5 after two.
struct Doubled : GTextureWrapper {
  template<class Real> static Arr<Real[2]>* twice(Arr<Real[2]> const* in, Arr<Real[2]>* out) {
    out->resize(in->size());
    for (int i = 0; i < in->size(); ++i)
      for (int k = 0; k < 2; ++k) (*out)[i][k] = 2 * (*in)[i][k];
    return out;
  }
  Arr<float[2]>* transformFloatUVs(Arr<float[2]> const* in, Arr<float[2]>* out) const override {
    return twice(in, out);
  }
  Arr<double[2]>* transformUVs(Arr<double[2]> const* in, Arr<double[2]>* out) const override { return twice(in, out); }
};

}

using DrawnMeshTest = HostTest;

TEST_F(DrawnMeshTest, TextureCoordinatesAreOwnOrCalculatedAndThenWrapped) {
  Doubled const wrapper;
  GUVCalculator const calculator;
  Owner<FacetedTopology> const with = build(cube(), FTO_FloatUVs), without = build(cube(), 0);
  // The mesh's own coordinates win over the calculator: the second row is twice the first,
  // although a calculator is there as well. Without own ones the calculator gives {0, 2}, and the
  // wrapper makes {0, 4} of it.
  struct {
    FacetedTopology const* mesh;
    GTextureWrapper const* wrapper;
    GUVCalculator const* calculator;
    UV expected;  // of point 5
  } const cases[] = {
      {with.get(), nullptr, nullptr, {1.25, -2.5}},
      {with.get(), &wrapper, &calculator, {2.5, -5}},
      {without.get(), nullptr, &calculator, {0, 2}},
      {without.get(), &wrapper, &calculator, {0, 4}},
  };
  for (auto const& test : cases) {
    GFacetedTopologyRaw const mesh(test.mesh, true, test.wrapper, test.calculator);
    EXPECT_EQ(mesh.numUVs(), 9);
    // The second round asks the same object again and must get the same numbers, in both
    // precisions.
    for (int time = 0; time < 2; ++time) {  // wrapped once only
      double const(&uv)[2] = (*mesh.getUVsDouble())[5];
      float const(&floatUV)[2] = (*mesh.getUVsFloat())[5];
      EXPECT_EQ(UV(uv[0], uv[1]), test.expected);
      EXPECT_EQ(UV(floatUV[0], floatUV[1]), test.expected);
    }
    double uvs[3][2];
    // Point 5 is the third corner of this facet, hence the index 2 below.
    mesh.getFacetDataDouble(11, nullptr, nullptr, nullptr, uvs);  // 1, 7, 5
    EXPECT_EQ(UV(uvs[2][0], uvs[2][1]), test.expected);
  }

  // A wrapper alone makes no coordinates, so with neither own nor calculated ones there are none.
  GFacetedTopologyRaw const none(without.get(), true, &wrapper, nullptr);
  EXPECT_FALSE(none.hasUVs());
  EXPECT_EQ(none.getUVsDouble()->size() + none.numUVs(), 0);
  // Filled with ones, so that the zero found afterwards must have been written by the call.
  float uvs[3][2] = {{1, 1}, {1, 1}, {1, 1}};
  none.getFacetDataFloat(0, nullptr, nullptr, nullptr, uvs);
  EXPECT_EQ(uvs[2][1], 0);
  EXPECT_NE(host.takeReports().find("No UVs for this facet"), std::string::npos);
}

TEST_F(DrawnMeshTest, CalculatedCoordinatesLookAtTheLargestSide) {
  struct {
    XYZ size;
    UV expected;  // of the far corner
  } const cases[] = {{{2, 1, 0}, {1, 2}}, {{0, 1, 2}, {1, 2}}, {{2, 0, 1}, {2, 1}}, {{2, 2, 1}, {2, 2}}};
  for (auto const& test : cases) {
    PlainMesh plain;
    plain.points = {{{5, 6, 7}, {0, 0, 1}, {}, 0, {}}, {XYZ(5, 6, 7) + test.size, {0, 0, 1}, {}, 0, {}}};
    Owner<FacetedTopology> const topology = build(plain, 0);
    GUVCalculator const calculator;
    GFacetedTopologyRaw const mesh(topology.get(), true, nullptr, &calculator);
    double const(&uv)[2] = (*mesh.getUVsDouble())[1];
    EXPECT_EQ(UV(uv[0], uv[1]), test.expected);
  }
}

TEST_F(DrawnMeshTest, ColorsOfAFacetFollowTheFlag) {
  for (int flag = CF_OneRefPerFacet; flag <= CF_ByMaterial; ++flag) {
    PlainMesh plain = cube();
    plain.colors = ColorsFlag(flag);
    Owner<FacetedTopology> const topology = build(plain, FTO_Colors);
    GFacetedTopologyRaw const mesh(topology.get(), false, nullptr, nullptr);
    COLORREF colors[3] = {99, 99, 99};
    mesh.getFacetDataFloat(4, nullptr, nullptr, nullptr, nullptr, colors);  // 0, 1, 5
    // One row for each flag, in the order of the flags. References give 0, as nobody resolves them
    // here. Facet 4 has 12 as its one colour, or 12, 13 and 14 at its corners; points 0, 1 and 5
    // have 0x10000 plus their index. By material, the array is left as it was.
    COLORREF const expected[6][3] = {{0, 0, 0},   {0, 0, 0}, {12, 12, 12}, {12, 13, 14}, {0x10000, 0x10001, 0x10005},
                                     {99, 99, 99}};
    for (int k = 0; k < 3; ++k) EXPECT_EQ(colors[k], expected[flag][k]) << flag;
    // Sums of 1 for a colour per facet, 2 for three per facet, 4 for one per point and 8 for false
    // colours. Three per facet is thus 2 + 8 = 10, and by material is 0.
    int const kinds[6] = {9, 12, 9, 10, 12, 0};
    int const kind = mesh.isPerFacetColor() + 2 * mesh.isPerFacetThreeColors() + 4 * mesh.isPerPointColor();
    EXPECT_EQ(kind + 8 * mesh.isFalseColor(), kinds[flag]);
  }
}

// The command draws the mesh as it was when it was made.
TEST_F(DrawnMeshTest, AMeshWithoutNodeIsDrawnByItsCommand) {
  struct Context : PlainContext {
    struct Output : PrimitiveLog {
      void drawPolymesh(GFacetedTopology const* mesh) override {
        expectSame(mesh->getFacetedTopology(), cube());
        write("%d facets, two-sided %d, %d UVs\n", mesh->numFacets(), mesh->isTwoSided(), mesh->numUVs());
      }
    } meshes;
    GOutput* output() override { return &meshes; }
  } context;
  Owner<FacetedTopology> mesh = build(cube(), FTO_Tiny | FTO_DoublePoints);
  // The mesh is cleared after this and later freed, so the command and its copy have to work from
  // data that do not depend on it.
  GRawTopolRenderNode const command(*mesh, true);
  mesh->clear();
  GRawTopolRenderNode const copy = command;
  EXPECT_EQ(copy.getFacetedTopology().getOptions(), mesh->getOptions());
  mesh = nullptr;
  context.drawRenderNode(copy);
  EXPECT_EQ(context.meshes.take(), "12 facets, two-sided 1, 0 UVs\n");

  // The wrapping is chosen when the command is drawn, not when it is made: the same copy now comes
  // with 9 calculated coordinates, one for each point.
  context.getGeomContext()->getLod().setTextureWrapperType(TextureWrapping_Parametric);
  context.drawRenderNode(copy);
  EXPECT_EQ(context.meshes.take(), "12 facets, two-sided 1, 9 UVs\n");
  // A type that does not exist is reported, and the mesh is still drawn, without coordinates.
  context.getGeomContext()->getLod().setTextureWrapperType(GTextureWrappingType(2));
  context.drawRenderNode(copy);
  EXPECT_EQ(context.meshes.take(), "12 facets, two-sided 1, 0 UVs\n");
  EXPECT_NE(host.takeReports().find("Invalid texture wrapper type"), std::string::npos);
}
