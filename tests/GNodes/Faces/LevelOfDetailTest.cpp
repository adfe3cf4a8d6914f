/*
 * Checks the word into which a GLod packs its fields, the rule by which cached facets serve a
 * request, and the debug settings that override single fields. Values too large for a field are
 * cut to its width and must not run into the next one.
 */
#include "GNodes/Faces/GLod.h"
#include <gtest/gtest.h>

TEST(LevelOfDetail, PacksItsFields) {
  GLod lod;
  EXPECT_EQ(lod.getWord(), 0x11000001u);
  EXPECT_EQ(lod.getFacetValidity(), Facets_Lod);
  EXPECT_TRUE(lod.getUseSizeRejection() && lod.getClip());
  EXPECT_FALSE(lod.getUseVhlr() || lod.getUseLod() || lod.getExport() || lod.getSkipSmallLoops());

  lod.setLod(17).setDrawType(GLodDrawType(18)).setExport(true);
  // The level and the draw type have four bits each: 17 becomes 1 in bits 20 to 23 and 18 becomes
  // 2 in bits 16 to 19. Export is bit 27.
  EXPECT_EQ(lod.getWord(), 0x19120001u);
  EXPECT_EQ(lod.getLod(), 1u);
  EXPECT_EQ(lod.getDrawType(), LodDraw_Mesh);

  GLod const all(GLodDrawType(0xFF), FacetValidity(0xFFF), true, true, true, 0xFF, GTextureWrappingType(0xFFF), true,
                 true, true);
  // The fields take up 30 bits; the upper two stay clear whatever is passed.
  EXPECT_EQ(all.getWord(), 0x3FFFFFFFu);
  EXPECT_EQ(GLod::ofFacets().getWord(), 0x11020001u);
  EXPECT_EQ(GLod::ofFacets(Facets_None).getWord(), 0x11020000u);
  EXPECT_EQ(GLod::ofFacets(Facets_UV, 9, true, true).getWord(), 0x35920002u);
}

TEST(LevelOfDetail, TellsWhichFacetsWillDo) {
  GLod const cached = GLod::ofFacets(Facets_Lod, 8, false), none = GLod::ofFacets(Facets_None);
  GLod request;
  EXPECT_TRUE(cached.servesRequest(request, 8, LodDependency_PerLod));
  EXPECT_FALSE(cached.servesRequest(request, 7, LodDependency_PerLod));
  EXPECT_TRUE(cached.servesRequest(request, 7, LodDependency_None));
  // Having no facets serves nobody, even where the level does not matter.
  EXPECT_FALSE(none.servesRequest(request, 0, LodDependency_None));
  request.setUseLod(true).setSkipSmallLoops(true);
  // Facets with all loops do not serve a request that skips the small ones.
  EXPECT_FALSE(cached.servesRequest(request, 8, LodDependency_PerLod));
  GLod const withoutSmallLoops = GLod::ofFacets(Facets_Lod, 8, true, true);
  EXPECT_TRUE(withoutSmallLoops.servesRequest(request, 8, LodDependency_PerLod));
  request.setExport(true);
  EXPECT_FALSE(withoutSmallLoops.servesRequest(request, 8, LodDependency_PerLod)) << "exports have all loops";
  EXPECT_TRUE(cached.servesRequest(request, 8, LodDependency_PerLod));
  EXPECT_FALSE(cached.servesRequest(GLod().setFacetValidity(Facets_UV), 8, LodDependency_PerLod));
}

TEST(LevelOfDetail, CanBeForced) {
  struct {
    int force, validity, useLod, level;
    // Without force nothing changes, and -1 leaves a field alone while 0 is applied. Larger values
    // are cut: level 20 becomes 4 and validity 0x102 becomes 2.
    std::uint32_t word;
  } const cases[] = {{0, 5, 1, 7, 0x11000001},
                     {1, -1, -1, -1, 0x11000001},
                     {1, -1, -1, 20, 0x11400001},
                     {1, 0x102, 3, -1, 0x15000002},
                     {1, 0, 0, 0, 0x11000000}};
  for (auto const& c : cases) {
    g_dbgForceLodSettings = c.force;
    g_dbgLodFacetValidity = c.validity;
    g_dbgUseLod = c.useLod;
    g_dbgLodScale = c.level;
    GLod lod;
    lod.adjustForForcedLodSettings();
    EXPECT_EQ(lod.getWord(), c.word) << &c - cases;
    EXPECT_EQ(GLod::forceLodSettings(), c.force != 0);
  }
  g_dbgForceLodSettings = g_dbgLodFacetValidity = g_dbgUseLod = g_dbgLodScale = 0;
}
