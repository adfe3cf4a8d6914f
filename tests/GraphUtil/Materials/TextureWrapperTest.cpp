/*
 * Computes where a texture coordinate lies once the surface, the pattern and the offset of the
 * material have acted on it, in that order. Two small faces supply the derivatives that turn
 * parameters into lengths. The last test shifts decals by the same material offset and stacks them
 * on the material's own asset.
 */
#include "GNodes/Fillings/GFilling.h"
#include "GraphUtil/Materials/GTextureWrapperParametric.h"
#include "GraphUtil/Materials/Material.h"
#include "examples/house/bodies/BodyFace.h"
#include "tests/support/HostTest.h"
#include "tests/support/Near.h"

// Where textures come to lie on surfaces, and decals on them.

namespace {

struct Column : CylinderFace {
  using CylinderFace::CylinderFace;
  // Takes the point at parameters (0, 0) as its reference.
  Err evaluateAtReferencePoint(double* point, double (*d1)[3], double* normal) const override {
    double const uv[2] = {};
    return evaluate(uv, point, d1, normal);
  }
};

// Neither a plane nor a cylinder; v runs aslant.
struct SlantedFace : PlaneFace {
  SurfaceType getSurfaceType() const override { return Surf_Ruled; }
  // Fills in the derivatives alone; point and normal stay unwritten.
  Err evaluateAtReferencePoint(double*, double (*d1)[3], double*) const override {
    // The lengths are 2 and 5 and the cosine between them is 3/5. For (1, 2) this gives u = 1*2 +
    // 2*5*3/5 = 8 and v = 2*5 = 10. A pattern along v turns that by the direction (0.6, 0.8): 4.8
    // + 8 = 12.8 and 6 - 6.4 = -0.4.
    double const along[2][3] = {{2, 0, 0}, {3, 4, 0}};
    std::copy_n(along[0], 6, d1[0]);
    return ErrNone;
  }
};

// Sends the coordinate through both precisions, which must agree. The doubles are transformed in
// place, the floats into a second array, so both ways of calling are covered.
UV wrapped(GTextureWrapper const& wrapper, UV const& uv) {
  Arr<double[2]> uvs;
  uvs.append({uv.u, uv.v});
  Arr<float[2]> in, out;
  in.append({float(uv.u), float(uv.v)});
  EXPECT_EQ(wrapper.transformUVs(&uvs, &uvs), &uvs);
  EXPECT_EQ(wrapper.transformFloatUVs(&in, &out), &out);
  EXPECT_NEAR(out[0][0], uvs[0][0], 1e-6);
  EXPECT_NEAR(out[0][1], uvs[0][1], 1e-6);
  return {uvs[0][0], uvs[0][1]};
}
testing::AssertionResult isNearUV(UV const& a, UV const& b) { return isNear(XYZ(a.u, a.v, 0), XYZ(b.u, b.v, 0), 1e-6); }

}

using TextureWrapperTest = HostTest;

TEST_F(TextureWrapperTest, TexturesFollowTheSurfaceItsPatternAndTheMaterial) {
  PlaneFace const plane;
  Column const column({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, 2, 0);
  SlantedFace const slanted;
  struct {
    char const* name;
    GFace const* face;
    // The origin is subtracted first: (1, 2) from (1, 1) is (0, 1). Only the direction of dir
    // counts, so (0, 5) turns (1, 2) to (2, -1) just as (0, 1) would, and mirroring flips v to
    // give (2, 1).
    double origin[2], dir[2];  // of the pattern; dir (0, 0): there is none
    bool isMirrored;
    // The offset is added after the turn, along the pattern: (2, -1) plus (0.5, 0.25) is (2.5,
    // -0.75).
    UV offset, expected;  // of (1, 2)
  } const cases[] = {
      {"a plane", &plane, {}, {}, false, {}, {1, 2}},
      {"no face", nullptr, {}, {}, false, {0.5, 0.25}, {1.5, 2.25}},
      {"moved by the material", &plane, {}, {}, false, {0.5, 0.25}, {1.5, 2.25}},
      {"lengths on a column", &column, {}, {}, false, {}, {2, 2}},
      {"from the pattern's origin", &plane, {1, 1}, {1, 0}, false, {}, {0, 1}},
      {"along the pattern", &plane, {0, 0}, {0, 5}, false, {}, {2, -1}},
      {"in a mirrored pattern", &plane, {0, 0}, {0, 5}, true, {}, {2, 1}},
      {"the offset turns along", &plane, {0, 0}, {0, 1}, false, {0.5, 0.25}, {2.5, -0.75}},
      {"angles are kept", &slanted, {}, {}, false, {}, {8, 10}},
      {"also those of the pattern", &slanted, {0, 0}, {0, 1}, false, {}, {12.8, -0.4}},
  };
  for (auto const& test : cases) {
    Material material;
    RenderingAsset look(RenderingAsset::GENERIC, RenderingAssetType::Appearance);
    look.set("PatternOffset", test.offset);
    material.setRenderingAsset(&look);
    GFilling filling(test.face);
    filling.initFaceHatching(FillPatternPlacer(test.origin, test.dir, 1, test.isMirrored, false), nullptr, {}, 0);
    // A zero direction can't orient a pattern, so the wrapper then gets no filling at all.
    bool const hasPattern = test.dir[0] != 0 || test.dir[1] != 0;
    GTextureWrapperParametric const wrapper(TextureWrapping_Parametric, test.face, hasPattern ? &filling : nullptr,
                                            &material);
    EXPECT_TRUE(isNearUV(wrapped(wrapper, {1, 2}), test.expected)) << test.name;
  }
  GTextureWrapperParametric const wrapper(TextureWrapping_Parametric, nullptr, nullptr, nullptr);
  EXPECT_EQ(wrapper.transformUVs(nullptr, nullptr), nullptr);
  EXPECT_NE(host.takeReports().find("input or out is null"), std::string::npos);
}

TEST_F(TextureWrapperTest, DecalsAreLaidOnTheMaterial) {
  Material material;
  RenderingAsset look(RenderingAsset::GENERIC, RenderingAssetType::Appearance);
  look.set("PatternOffset", UV(10, 20));
  material.setRenderingAsset(&look);
  GTextureWrapperParametric const wrapper(TextureWrapping_Parametric, nullptr, nullptr, &material);
  RenderingAsset lower("Lower", RenderingAssetType::Appearance), upper("Upper", RenderingAssetType::Appearance);
  lower.set("bottom_left-1", UV(1, 2));
  upper.set("top_right-1", UV(3, 4));
  Arr<RenderingAsset> below;
  below.append(lower);
  // The lower decal has to be in place before the call, which treats the whole stack at once.
  upper.set("surface_material", below);

  EXPECT_TRUE(GTextureWrapperParametric::buildSurfaceMaterialProperty(&material, &wrapper, &upper));
  // Corners of decals move by the offset of the material: (3, 4) plus (10, 20).
  EXPECT_EQ(*upper.find<UV>("top_right-1"), UV(13, 24));
  RenderingAsset const& fitted = (*upper.find<Arr<RenderingAsset>>("surface_material"))[0];
  EXPECT_EQ(*fitted.find<UV>("bottom_left-1"), UV(11, 22));
  // The material's asset goes beneath the lowest decal, so the stack is upper, lower, look.
  EXPECT_EQ((*fitted.find<Arr<RenderingAsset>>("surface_material"))[0], look);

  // Without a material the call succeeds, but there is nothing to put underneath.
  EXPECT_TRUE(GTextureWrapperParametric::buildSurfaceMaterialProperty(nullptr, nullptr, &lower));
  EXPECT_EQ(lower.find<Arr<RenderingAsset>>("surface_material"), nullptr);
  EXPECT_FALSE(GTextureWrapperParametric::buildSurfaceMaterialProperty(&material, &wrapper, nullptr));
  // A decal may lie on one asset only; with two in the list the call refuses.
  below.append(lower);
  upper.set("surface_material", below);
  EXPECT_FALSE(GTextureWrapperParametric::buildSurfaceMaterialProperty(&material, &wrapper, &upper));
  EXPECT_NE(host.takeReports().find("NULL reference is not allowed"), std::string::npos);
}
